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

    private const string InBaseAndCave = "Prefabs/Shared";
    private const string Missing = "Prefabs/Missing";

    private readonly TempFolder data = new();
    private readonly TestClient game = new();

    public AssetLookupTests()
    {
        game.UseDevice(data.Path, data.Path);
        var directory = JsonNode.Object();
        AddBundle(directory, "base", scenes: [], assets: [Box, InBaseAndCave]);
        AddBundle(directory, "cave", scenes: ["cave_1", "cave_2"], assets: [Bat, InBaseAndCave]);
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
    public void An_asset_that_is_in_two_bundles_comes_from_the_first_one()
    {
        var copy = Resources.Instantiate<SceneObject>(InBaseAndCave)!;

        // Each object in these bundles has the name of its bundle.
        Assert.Equal("base", copy.Name);
    }

    [Fact]
    public void An_asset_that_is_missing_or_has_another_type_is_not_found()
    {
        Assert.Null(Resources.Load<SceneObject>(Missing));

        // The bat is an object, not a text.
        Assert.Null(Resources.Load<TextAsset>(Bat));
    }

    [Fact]
    public void A_scene_change_closes_the_bundles_of_stages()
    {
        // Bats are in the bundle "cave" of a stage, and boxes in the bundle "base", which all scenes need.
        Resources.Load<SceneObject>(Bat);
        Resources.Load<SceneObject>(Box);
        Assert.Equal(["cave", "base"], OpenBundles);

        // The game does this when it changes the scene.
        Resources.CachingDataClear(bUnloadAll: false);

        Assert.Equal(["base"], OpenBundles);
    }

    /// <summary>An object of the old scene can survive the change, and still needs its assets.</summary>
    [Fact]
    public void After_a_scene_change_an_asset_is_loaded_again_but_the_old_one_stays_valid()
    {
        var oldBat = Resources.Load<SceneObject>(Bat);

        Resources.CachingDataClear(bUnloadAll: false);

        Assert.NotSame(oldBat, Resources.Load<SceneObject>(Bat));
        Assert.True(oldBat.Exists());
    }

    [Fact]
    public void A_global_asset_stays_the_same_in_all_scenes()
    {
        var bat = Resources.LoadGlobalOBJ<SceneObject>(Bat);

        Resources.CachingDataClear(bUnloadAll: false);

        Assert.Same(bat, Resources.Load<SceneObject>(Bat));
    }

    /// <summary>Global assets stay the same in all scenes. The game also remembers which of them are missing.</summary>
    [Fact]
    public void A_missing_global_asset_stays_missing_until_the_global_bundles_are_closed()
    {
        Assert.Null(Resources.LoadGlobalOBJ<SceneObject>(Missing));

        // Now the asset exists. But the game does not look for it again, not even in the next scene.
        game.AddLayouts((Missing, "<object />"));
        Resources.CachingDataClear(bUnloadAll: false);
        Assert.Null(Resources.Load<SceneObject>(Missing));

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
        string bundle = Resources.GetBundlePath(Yeti)!;
        byte[] validBytes = File.ReadAllBytes(bundle);
        File.WriteAllText(bundle, "damaged");
        Assert.Null(Resources.Load<SceneObject>(Yeti));

        File.WriteAllBytes(bundle, validBytes);

        Assert.NotNull(Resources.Load<SceneObject>(Yeti));
    }

    [Fact]
    public void Capital_and_small_letters_make_no_difference_in_the_path_of_an_asset()
    {
        string? bundle = Resources.GetBundlePath("PREFABS/yeti");

        Assert.NotNull(bundle);
        Assert.Equal(Resources.GetBundlePath("Prefabs/Yeti"), bundle);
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
        game.Run(LoadInAdvance(Bat, Yeti));

        // Close all bundles, but keep what was loaded from them.
        foreach (var bundle in Assets.OpenBundles.ToList())
            bundle.Unload(destroyLoaded: false);

        Assert.NotNull(Resources.Load<SceneObject>(Bat));
        Assert.NotNull(Resources.Load<SceneObject>(Yeti));
        Assert.Empty(OpenBundles);
    }

    [Fact]
    public void When_assets_are_loaded_in_advance_half_of_the_progress_is_for_opening_their_bundles()
    {
        // These are three assets from two bundles. The missing asset counts, but empty and repeated paths don't.
        // So each bundle is worth 25 percent, and each asset almost 17.
        var percents = RecordLoadingBar(LoadInAdvance(Bat, "", null, Yeti, Bat, Missing));

        Assert.Equal(
            [
                0,
                25, // One of the two bundles is open.
                67, // The second bundle is open, and one of the three assets is loaded.
                83, // Two of the three assets are loaded.
                100,
            ],
            percents
        );
    }

    [Fact]
    public void Loading_assets_in_advance_can_fill_only_a_part_of_the_loading_bar()
    {
        // This may fill 40 percent of the bar, from 20 percent on.
        var percents = RecordLoadingBar(Resources.PreLoadOBJs([Bat], fMIN: 0.2f, fRANGE: 0.4f));

        Assert.Equal(20, percents.First());
        Assert.Equal(20 + 40, percents.Last());
    }

    [Fact]
    public void A_copy_gets_the_position_of_its_template_either_in_the_world_or_relative_to_its_parent()
    {
        var parent = new SceneObject("parent") { Position = new Vector3(10, 0, 0) };
        var template = SceneObject.NewTemplate("template");
        template.LocalPosition = new Vector3(0, 1, 0);

        var copyInWorld = Resources.Instantiate(template, parent, bWorldPOS: true)!;
        Assert.Equal(template.LocalPosition, copyInWorld.Position);

        var copyInParent = Resources.Instantiate(template, parent, bWorldPOS: false)!;
        Assert.Equal(parent.Position + template.LocalPosition, copyInParent.Position);
    }

    [Fact]
    public void Without_a_template_there_is_no_copy() =>
        Assert.Null(Resources.Instantiate(vTemplate: null, new SceneObject("parent"), bWorldPOS: false));

    /// <summary>Loads assets for the current scene, which fills the whole loading bar.</summary>
    private static IEnumerator LoadInAdvance(params string?[] paths) =>
        Resources.PreLoadOBJs(paths, fMIN: 0, fRANGE: 1);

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

    /// <summary>Runs some work, and returns all values that the loading bar shows meanwhile, in percent.</summary>
    private List<int> RecordLoadingBar(IEnumerator work)
    {
        var percents = new List<int>();
        var running = Resources.Start(work);
        game.WaitFor(() =>
        {
            percents.Add((int)MathF.Round(100 * KQ_Progress.a_inst.a_fValue));
            return running.IsDone;
        });

        return [.. percents.Distinct()];
    }
}
