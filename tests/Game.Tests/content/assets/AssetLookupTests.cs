namespace Orvane.Game.Tests;

/// <summary>
/// Tests how the game finds assets in its bundles. There are three: "base" is needed in all scenes, "cave" and "ice"
/// belong to stages. Each template is an object with the name of its bundle.
/// </summary>
public sealed class AssetLookupTests : IDisposable
{
    private const string Box = "Prefabs/Box";
    private const string Bat = "Prefabs/Bat";
    private const string Yeti = "Prefabs/Yeti";

    // This template is in two bundles.
    private const string Shared = "Prefabs/Shared";
    private const string Missing = "Prefabs/Missing";

    private readonly TempFolder data = new();
    private readonly TestClient game = new();

    public AssetLookupTests()
    {
        game.UseDevice(data.Path, data.Path);
        var directory = JsonNode.Object();
        AddBundle(directory, "base", scenes: [], assets: [Box, Shared]);
        AddBundle(directory, "cave", scenes: ["cave_1", "cave_2"], assets: [Bat, Shared]);
        AddBundle(directory, "ice", scenes: ["ice_1"], assets: [Yeti]);
        KQ_JSONCtrl.SaveToFile(KQ_ResMGR.a_strAssetBundleConfigPath, directory);
        game.Run(Resources.InitializeAssetBundle());
    }

    private static KQ_ResMGR Resources => KQ_ResMGR.a_inst;

    private static IEnumerable<string> OpenBundles => Assets.OpenBundles.Select(bundle => bundle.Name);

    public void Dispose()
    {
        game.Dispose();
        data.Dispose();
    }

    [Fact]
    public void An_asset_is_loaded_only_once_and_opens_its_bundle()
    {
        var bat = Resources.Load<SceneObject>(Bat);

        Assert.Same(bat, Resources.Load<SceneObject>(Bat));
        // Bats are in the bundle for caves.
        Assert.Equal(["cave"], OpenBundles);
    }

    [Fact]
    public void An_asset_that_is_in_two_bundles_comes_from_the_first()
    {
        // This asset is in the bundles "base" and "cave". The object is named after the one from which it comes.
        Assert.Equal("base", Resources.Instantiate<SceneObject>(Shared)!.Name);
    }

    [Fact]
    public void An_asset_is_not_found_under_another_path_or_as_another_type()
    {
        Assert.Null(Resources.Load<SceneObject>(Missing));

        // This asset is an object, not a text.
        Assert.Null(Resources.Load<TextAsset>(Bat));
    }

    [Fact]
    public void A_scene_change_closes_the_bundles_of_stages()
    {
        // Bats are in the bundle "cave" of a stage, and boxes in the bundle "base", which all scenes need.
        var bat = Resources.Load<SceneObject>(Bat);
        Resources.Load<SceneObject>(Box);
        Assert.Equal(["cave", "base"], OpenBundles);

        // The game does this when it changes the scene.
        Resources.CachingDataClear(bUnloadAll: false);

        Assert.Equal(["base"], OpenBundles);

        // Objects that still use the old template keep it, but the next stage loads another one.
        Assert.True(bat.Exists());
        Assert.NotSame(bat, Resources.Load<SceneObject>(Bat));
    }

    [Fact]
    public void A_global_asset_stays_the_same_in_all_scenes()
    {
        var bat = Resources.LoadGlobalOBJ<SceneObject>(Bat);

        // The game does this when it changes the scene.
        Resources.CachingDataClear(bUnloadAll: false);

        Assert.Same(bat, Resources.Load<SceneObject>(Bat));
    }

    [Fact]
    public void A_missing_global_asset_is_searched_for_again_only_after_the_global_bundles_were_closed()
    {
        Resources.LoadGlobalOBJ<SceneObject>(Missing);

        // Now the asset exists, but the game remembers that it was missing, even in the next scene.
        game.AddLayouts((Missing, "<object />"));
        Resources.CachingDataClear(bUnloadAll: false);
        Assert.Null(Resources.Load<SceneObject>(Missing));

        // This closes the global bundles, and forgets what was missing.
        Resources.ClearGlobalAssetBundles();

        Assert.NotNull(Resources.Load<SceneObject>(Missing));
    }

    [Fact]
    public void Global_assets_are_destroyed_when_the_global_bundles_are_closed()
    {
        var box = Resources.LoadGlobalOBJ<SceneObject>(Box);

        Resources.ClearGlobalAssetBundles();

        Assert.False(box.Exists());
    }

    [Fact]
    public void An_asset_in_a_damaged_bundle_is_found_once_the_bundle_is_repaired()
    {
        // Capital and small letters make no difference in a path.
        string file = Resources.GetBundlePath("PREFABS/yeti")!;
        byte[] validBundle = File.ReadAllBytes(file);
        File.WriteAllText(file, "damaged");
        Assert.Null(Resources.Load<SceneObject>(Yeti));

        File.WriteAllBytes(file, validBundle);

        Assert.NotNull(Resources.Load<SceneObject>(Yeti));
    }

    [Fact]
    public void The_bundle_of_a_scene_stays_open_until_a_scene_of_another_bundle_follows()
    {
        game.Run(Resources.PreLoadSceneBundle("cave_1"));
        var cave = Assert.Single(Assets.OpenBundles);

        // This scene is in the same bundle.
        game.Run(Resources.PreLoadSceneBundle("cave_2"));
        Assert.Same(cave, Assert.Single(Assets.OpenBundles));

        game.Run(Resources.PreLoadSceneBundle("ice_1"));
        Assert.Equal(["ice"], OpenBundles);

        game.Run(Resources.PreLoadSceneBundle("scene_without_bundle"));
        Assert.Empty(OpenBundles);
    }

    [Fact]
    public void Assets_that_were_loaded_in_advance_need_no_bundle_later()
    {
        game.Run(Resources.PreLoadOBJs([Bat, Yeti], fMIN: 0, fRANGE: 1));

        // Close all bundles, but keep what was loaded from them.
        foreach (var bundle in Assets.OpenBundles.ToList())
            bundle.Unload(destroyLoaded: false);

        // The yeti is still there. It is named after its bundle, "ice".
        Assert.Equal("ice", Resources.Load<SceneObject>(Yeti)!.Name);
    }

    [Fact]
    public void When_assets_are_loaded_in_advance_half_of_the_progress_is_for_opening_their_bundles()
    {
        // This work fills the loading bar from 20 to 60 percent.
        const float Start = 0.2f;
        const float Range = 0.4f;
        var progress = new List<float>();

        // There are two bundles and three assets. Empty paths and repeated ones don't count.
        var loading = Resources.Start(Resources.PreLoadOBJs([Bat, "", null, Yeti, Bat, Missing], Start, Range));
        game.WaitFor(() =>
        {
            progress.Add(MathF.Round((KQ_Progress.a_inst.a_fValue - Start) / Range, 2));
            return loading.IsDone;
        });

        Assert.Equal(
            [
                0,
                0.25f, // One of two bundles is open.
                0.67f, // Both are open, and one of three assets is loaded.
                0.83f,
                1,
            ],
            progress.Distinct()
        );
    }

    [Fact]
    public void A_copy_keeps_its_position_in_the_world_or_relative_to_its_parent()
    {
        var parent = new SceneObject("parent") { Position = new Vector3(10, 0, 0) };
        var template = SceneObject.NewTemplate("template");
        template.LocalPosition = new Vector3(0, 1, 0);

        var copyInWorld = Resources.Instantiate(template, parent, bWorldPOS: true)!;

        // It is where the template is, although the parent is ten metres away.
        Assert.Equal(new Vector3(0, 1, 0), copyInWorld.Position);

        var copyInParent = Resources.Instantiate(template, parent, bWorldPOS: false)!;
        Assert.Equal(new Vector3(10, 1, 0), copyInParent.Position);
    }

    [Fact]
    public void Without_a_template_there_is_no_copy() =>
        Assert.Null(Resources.Instantiate(null, new SceneObject("parent"), bWorldPOS: false));

    /// <summary>Writes a bundle, and lists in the directory what it contains.</summary>
    private static void AddBundle(JsonNode directory, string name, string[] scenes, string[] assets)
    {
        var layouts = assets.Concat(scenes.Select(scene => Scenes.Folder + scene));
        byte[] bundle = BundleFile.Of(layouts.Select(path => ($"{path}.layout", $"<object name=\"{name}\" />")));
        AtomicFile.Write(KQ_ResMGR.a_strAssetsPath + name, bundle);

        var entry = directory[name] = JsonNode.Object();
        entry["Scenes"] = ListOf(scenes);
        entry["Assets"] = ListOf(assets.Select(path => path.ToLowerInvariant()));

        static JsonNode ListOf(IEnumerable<string> names) =>
            JsonNode.Array(names.Select(each => JsonNode.Scalar(FieldText.Encode(each))));
    }
}
