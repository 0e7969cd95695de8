namespace Orvane.Game.Tests;

public sealed class AssetLookupTests : IDisposable
{
    private readonly TempFolder data = new();
    private readonly TestClient game = new();

    public AssetLookupTests()
    {
        game.UseDevice(data.Path, data.Path);
        var directory = JsonNode.Object();
        foreach (
            var (bundle, scenes, assets) in new (string, string[], string[])[]
            {
                ("base", [], ["Prefabs/Box", "Prefabs/Twice"]),
                ("cave", ["cave_1", "cave_2"], ["Prefabs/Bat", "Prefabs/Twice"]),
                ("ice", ["ice_1"], ["Prefabs/Yeti"]),
            }
        )
        {
            var layouts = assets.Concat(scenes.Select(scene => Scenes.Folder + scene));
            byte[] packed = BundleFile.Of(layouts.Select(path => ($"{path}.layout", $"<object name=\"{bundle}\" />")));
            AtomicFile.Write(KQ_ResMGR.a_strAssetsPath + bundle, packed);
            var entry = directory[bundle] = JsonNode.Object();
            entry["Scenes"] = JsonNode.Array(scenes.Select(scene => JsonNode.Scalar(FieldText.Encode(scene))));
            entry["Assets"] = JsonNode.Array(
                assets.Select(path => JsonNode.Scalar(FieldText.Encode(path.ToLowerInvariant())))
            );
        }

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
    public void Lookups_open_each_bundle_once_and_a_scene_change_keeps_only_global_bundles()
    {
        var bat = Resources.Load<SceneObject>("Prefabs/Bat");
        Assert.Same(bat, Resources.Load<SceneObject>("Prefabs/Bat"));
        Assert.Equal("base", Resources.Instantiate<SceneObject>("Prefabs/Twice")!.Name);
        Assert.Null(Resources.Load<SceneObject>("Prefabs/Nothing"));
        Assert.Null(Resources.Load<TextAsset>("Prefabs/Bat"));
        Assert.Equal(["cave", "base"], OpenBundles);

        Resources.CachingDataClear(false);
        Assert.Equal(["base"], OpenBundles);
        Assert.True(bat.Exists());
        Assert.NotSame(bat, Resources.Load<SceneObject>("Prefabs/Bat"));
    }

    [Fact]
    public void Global_assets_even_missing_ones_stay_cached_until_the_global_bundles_are_cleared()
    {
        var box = Resources.LoadGlobalOBJ<SceneObject>("Prefabs/Box");
        var bat = Resources.LoadGlobalOBJ<SceneObject>("Prefabs/Bat");
        Resources.LoadGlobalOBJ<SceneObject>("Prefabs/Late");
        game.AddLayouts(("Prefabs/Late", "<object />"));
        Resources.CachingDataClear(false);
        Assert.Same(bat, Resources.Load<SceneObject>("Prefabs/Bat"));
        Assert.Null(Resources.Load<SceneObject>("Prefabs/Late"));

        Resources.ClearGlobalAssetBundles();
        Assert.False(box.Exists());
        Assert.NotNull(Resources.Load<SceneObject>("Prefabs/Late"));
    }

    [Fact]
    public void A_damaged_bundle_returns_null_and_is_opened_again_on_the_next_lookup()
    {
        string file = Resources.GetBundlePath("PREFABS/yeti")!;
        byte[] whole = File.ReadAllBytes(file);
        File.WriteAllText(file, "torn");
        Assert.Null(Resources.Load<SceneObject>("Prefabs/Yeti"));

        File.WriteAllBytes(file, whole);
        Assert.NotNull(Resources.Load<SceneObject>("Prefabs/Yeti"));
    }

    [Fact]
    public void The_scene_bundle_is_replaced_only_for_a_scene_in_another_bundle()
    {
        game.Run(Resources.PreLoadSceneBundle("cave_1"));
        var cave = Assert.Single(Assets.OpenBundles);
        game.Run(Resources.PreLoadSceneBundle("cave_2"));
        Assert.Same(cave, Assert.Single(Assets.OpenBundles));

        game.Run(Resources.PreLoadSceneBundle("ice_1"));
        Assert.Equal(["ice"], OpenBundles);
        game.Run(Resources.PreLoadSceneBundle("built_in"));
        Assert.Empty(OpenBundles);
    }

    [Fact]
    public void Preloading_fills_the_cache_and_reports_half_its_progress_for_the_bundles()
    {
        var seen = new List<float>();
        string?[] paths = ["Prefabs/Bat", "", null, "Prefabs/Yeti", "Prefabs/Bat", "Prefabs/Nothing"];
        var loading = Resources.Start(Resources.PreLoadOBJs(paths, 0.2f, 0.4f));
        game.WaitFor(() =>
        {
            seen.Add(MathF.Round(KQ_Progress.a_inst.a_fValue, 4));
            return loading.IsDone;
        });

        Assert.Equal([0.2f, 0.3f, 0.4667f, 0.5333f, 0.6f], seen.Distinct());
        Assets.OpenBundles.ToList().ForEach(bundle => bundle.Unload(false));
        Assert.Equal("ice", Resources.Load<SceneObject>("Prefabs/Yeti")!.Name);
    }

    [Fact]
    public void A_copy_keeps_its_world_position_or_its_position_relative_to_the_parent()
    {
        var parent = new SceneObject("parent") { Position = new Vector3(10, 0, 0) };
        var template = SceneObject.NewTemplate("template");
        template.LocalPosition = Vector3.UnitY;

        Assert.Equal(Vector3.UnitY, Resources.Instantiate(template, parent, true)!.Position);
        Assert.Equal(new Vector3(10, 1, 0), Resources.Instantiate(template, parent, false)!.Position);
        Assert.Null(Resources.Instantiate(null, parent, false));
    }
}
