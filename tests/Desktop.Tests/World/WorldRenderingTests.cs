namespace Orvane.Desktop.Tests;

/// <summary>Draws small scenes in a real window and checks single pixels.</summary>
[Collection("window")]
public sealed class WorldRenderingTests : IDisposable
{
    private const int Width = 1280,
        Height = 720;

    // At a distance of 5 m, the picture is 10 m high, so one metre is 72 pixels.
    private const string Lens = "position='0 0 -5' fieldOfView='90' backdrop='colour' backdropColour='#00FF00'";
    private const string SunBehindCamera = "<Atmosphere SunBearing='180' SunHeight='0'/>";

    private readonly TestClient game = new();
    private readonly GameWindow window = new("test", (Width, Height), hidden: true);

    public WorldRenderingTests() => TestModels.Open(TestModels.Figure(TestModels.Slide("aside", 1, 3, 3)));

    public void Dispose()
    {
        window.Dispose();
        game.Dispose();
    }

    [Fact]
    public void Every_quality_level_draws_positions_and_bones_correctly_and_skips_back_faces()
    {
        Stage(
            """
            <model src="figure" play="aside" position="0 2 0" />
            <object position="-3 0 0" scale="-1 1 1"><MeshRenderer Mesh="figure:blue" /></object>
            <object rotation="0 180 0"><MeshRenderer Mesh="figure:blue" /></object>
            """
        );
        for (int level = 0; level < 5; level++)
        {
            Quality.Level = level;
            Assert.Equal("red blue green green", Seen((3, 2), (-3, 0), (0, 0), (0, 2)));
        }
    }

    [Fact]
    public void Figures_move_over_a_cached_background_that_follows_the_camera()
    {
        var stage = Stage(
            """
            <model name="hero" src="figure" />
            <object name="near" position="3 0 0"><MeshRenderer Mesh="figure:blue" /></object>
            <object name="far" position="3 -3 0" active="false"><MeshRenderer Mesh="figure:blue" /></object>
            """
        );
        Camera.Main!.LiveRange = 6;
        for (Quality.Level = 0; Quality.Level < 4; Quality.Level++)
        {
            stage.FindChild("hero")!.Position = Vector3.Zero;
            Assert.Equal("red green blue", Seen((0, 0), (0, 2), (3, 0)));
            stage.FindChild("hero")!.Position = Vector3.UnitY * 2;
            Assert.Equal("green red blue", Seen((0, 0), (0, 2), (3, 0)));
        }

        Quality.Level = 3;
        Camera.Main.Owner.Position += Vector3.UnitX * 3;
        Assert.Equal("blue green", Seen((0, 0), (3, 0)));

        // An object that replaces another one in the background must appear, even if the number of objects stays the
        // same.
        stage.FindChild("near")!.SetActive(false);
        stage.FindChild("far")!.SetActive(true);
        Assert.Equal("green blue", Seen((0, 0), (0, -3)));
    }

    [Fact]
    public void A_cached_background_contains_nothing_of_the_fight_in_front_of_it()
    {
        var stage = Stage("<object name='wall' scale='0.4'><MeshRenderer Mesh='figure:blue' /></object>");
        var fight = new SceneObject("fight", stage);
        for (int i = 0; i < 50; i++)
        {
            fight.Add(
                new SkinnedMeshRenderer
                {
                    Mesh = Assets.Find<Mesh>("figure:red"),
                    Materials = [new Material { [MaterialProperty.Glow] = 1 }],
                }
            );
        }
        Quality.Level = 2;
        for (int i = 0; i < 4; i++)
        {
            game.Step();
            window.Capture().Dispose();
        }

        fight.SetActive(false);
        Camera.Main!.LiveRange = 1;
        game.Step();
        using var after = window.Capture();

        // Changing the quality level discards the cached background.
        Quality.Level = 1;
        window.Capture().Dispose();
        Quality.Level = 2;
        using var fresh = window.Capture();
        for (int x = 0; x < Width; x++)
            Assert.Equal((x, fresh[x, Height / 2]), (x, after[x, Height / 2]));
    }

    [Fact]
    public void The_hero_is_visible_through_scenery_and_only_if_enabled_through_figures()
    {
        var stage = Stage(
            """
            <object name="hero" position="0 -0.85 0"><object position="0 0.85 0"><MeshRenderer Mesh="figure:blue" />
            </object></object>
            <object name="wall" position="0 0 -2" scale="4"><MeshRenderer Mesh="figure:red" /></object>
            <model name="guard" src="figure" position="0 0 -2" scale="2" active="false" />
            """
        );
        const float Pixel = 1 / 72f;
        for (int level = 0; level < 5; level++)
        {
            Quality.Level = level;
            Camera.Main!.Subject = null;
            Assert.Equal("red red red", Seen((0.05f, 0), (0.75f, 0), (0.75f + Pixel, 0)));
            Camera.Main.Subject = stage.FindChild("hero");
            Assert.Equal("blue red red", Seen((0.05f, 0), (0.75f, 0), (0.75f + Pixel, 0)));
        }

        // In town, the hero is visible through figures, and must still be visible through scenery.
        Camera.Main!.SeesThroughFigures = true;
        Assert.Equal("blue red red", Seen((0.05f, 0), (1, 0), (1 + Pixel, 0)));
        Camera.Main.SeesThroughFigures = false;

        stage.FindChild("wall")!.SetActive(false);
        stage.FindChild("guard")!.SetActive(true);
        Assert.Equal("red", Seen((0.05f, 0)));
        Camera.Main.SeesThroughFigures = true;
        Assert.Equal("blue", Seen((0.05f, 0)));
    }

    [Theory]
    [InlineData(3, false)]
    [InlineData(2.5f, true)]
    public void A_giant_or_teammate_in_front_of_the_hero_is_drawn_transparent_where_it_hides_the_hero(
        float scale,
        bool isMate
    )
    {
        var stage = Stage(
            $"""
            <object name="hero" position="0 -0.85 0"><object position="0 0.85 0"><MeshRenderer Mesh="figure:blue" />
            </object></object>
            <model name="other" src="figure" position="0 0 -2" scale="{scale}" />
            """
        );
        if (isMate)
            Camera.Main!.SeeThroughObjects.Add(stage.FindChild("other")!);
        for (int level = 0; level < 5; level++)
        {
            Quality.Level = level;
            Camera.Main!.Subject = null;
            Assert.Equal("red", Seen((0.05f, 0)));
            Camera.Main.Subject = stage.FindChild("hero");
            const float Pixel = 1 / 72f;
            Assert.Equal("red red", Seen((1.6f, 0), (1.6f + Pixel, 0)));
            using var picture = window.Capture();
            var over = Array.ConvertAll([(0, 0), (Pixel, 0), (2 * Pixel, Pixel)], point => At(picture, point));
            Assert.All(over, colour => Assert.InRange(colour.R / colour.B, 0.1f, 0.6f));
        }
    }

    [Fact]
    public void A_marker_that_shows_through_is_visible_through_a_teammate_and_over_other_effects()
    {
        const string Spot = "burst='5' lifetime='100' fadeOut='0' look='spot' cover='1'";
        var stage = Stage(
            $"""
            <object name="hero" position="0 -0.85 0" />
            <model name="mate" src="figure" position="0 0 -2" scale="4" />
            <particles name="mark" position="0 0 0.1" size="2" colour="#0000FF" {Spot} />
            <particles name="glow" position="0 0 -0.1" size="4" colour="#FF0000" {Spot} />
            """
        );
        var (mate, mark) = (stage.FindChild("mate")!, stage.FindChild("mark")!.Get<ParticleEmitter>()!);
        Camera.Main!.Subject = stage.FindChild("hero");
        Camera.Main.SeeThroughObjects.Add(mate);
        for (int level = 0; level < 5; level++)
        {
            Quality.Level = level;
            foreach (var (shows, isHidden) in new[] { (false, false), (true, false), (true, true) })
            {
                mark.ShowsThrough = shows;
                mate.SetActive(isHidden);
                using var picture = window.Capture();
                var colour = At(picture, (0.05f, 0));
                Assert.Equal((level, isHidden, shows), (level, isHidden, colour.B > colour.R));
            }
        }
    }

    [Fact]
    public void A_figure_widget_shows_the_scene_around_it_turns_when_dragged_and_cleans_up()
    {
        Stage("");
        var screen = game.Make("""<ui><figure id="hero" size="400" metres="5" level="0" turn="180" /></ui>""");
        screen.Find<FigureView>()!.Show(game.Make("""<model src="figure" />"""));
        Assert.Equal("red green", Seen((0, 0), (2, 2)));

        game.Drag("hero", new Vector2(180, 0));
        Assert.Equal("green", Seen((0, 0)));

        screen.Destroy();
        game.Step(2);
        Assert.Empty(Scenes.FindAll<Renderer>());
    }

    [Fact]
    public void A_second_camera_shows_its_own_layer_in_its_own_viewport()
    {
        Stage(
            $"""
            <object scale="30"><MeshRenderer Mesh="figure:red" /></object>
            <object layer="DefaultEX" position="0 0 1"><MeshRenderer Mesh="figure:blue" /></object>
            <camera {Lens} order="1" layers="DefaultEX" viewport="0.5 0.5 0.5 0.5" />
            """
        );
        Assert.Equal("blue green red", Seen((4.44f, 2.5f), (1, 1), (-1, -1)));
    }

    [Fact]
    public void Changed_meshes_vertices_and_materials_appear_in_the_next_frame()
    {
        var renderer = Stage("<model src='figure'/>").Find<SkinnedMeshRenderer>()!;
        Assert.Equal("red", Seen((0, 0)));

        renderer.Mesh = Assets.Find<Mesh>("figure:blue")!.Copy();
        Assert.Equal("blue", Seen((0, 0)));

        renderer.Mesh.SetPositions([.. renderer.Mesh.GetPositions().Select(point => point + Vector3.UnitY * 2)]);
        Assert.Equal("green blue", Seen((0, 0), (0, 2)));

        renderer.Materials = [new Material { [MaterialProperty.Dissolve] = 1 }];
        Assert.Equal("green", Seen((0, 2)));
    }

    [Fact]
    public void Textures_light_and_smoke_are_blended_with_the_background()
    {
        var stage = Stage(
            """
            <particles position="-3 0 0" burst="1" size="2" look="spot" colour="#FF0000" />
            <particles position="3 0 0" burst="1" size="2" look="spot" colour="#FF0000" cover="1" />
            """
        );
        var blue = new Texture(1, 1, [new Bytes4(0, 0, 255, 255)]);
        var white = new Mesh(new MeshChunk(0, TestModels.Square(1, Colour.White)));
        stage.Add(new MeshRenderer { Mesh = white, Materials = [new Material { Texture = blue }] });
        Assert.Equal("red+green red blue", Seen((-3, 0), (3, 0), (0, 0)));
    }

    [Theory]
    [InlineData(1, false)]
    [InlineData(2, true)]
    [InlineData(4, true)]
    public void The_sun_casts_shadows_from_quality_level_two_on(int level, bool shadow)
    {
        Quality.Level = level;
        Stage(
            """
            <Atmosphere SunBearing="135" SunHeight="0" />
            <object scale="12"><MeshRenderer Mesh="figure:red" /></object>
            <object position="0 0 -2"><MeshRenderer Mesh="figure:blue" /></object>
            """
        );
        using var picture = window.Capture();
        Assert.Equal(shadow, At(picture, (-2, 0)).R < At(picture, (2, 0)).R - 0.1f);
    }

    [Fact]
    public void A_hero_is_not_shaded_by_a_simplified_version_of_their_own_mesh()
    {
        var fine = TestModels.Square(1, Colour.White);
        var coarse = Array.ConvertAll(fine.Vertices, corner =>
            corner with
            {
                Position = corner.Position - Vector3.UnitZ / 2,
            }
        );
        var cape = new Mesh(new MeshChunk(0, fine, new Geometry(coarse, fine.Indices, 0.025f)));
        var renderer = Stage("").Add(new SkinnedMeshRenderer { Mesh = cape });
        foreach (int level in new[] { 2, 3, 4 })
        {
            Quality.Level = level;
            renderer.CastsShadow = true;
            using var shaded = window.Capture();
            renderer.CastsShadow = false;
            using var lit = window.Capture();
            Assert.Equal((level, At(lit, (0, 0))), (level, At(shaded, (0, 0))));
        }
    }

    [Fact]
    public void Lower_quality_levels_draw_fewer_triangles_and_no_level_allocates_or_draws_hidden_objects()
    {
        var square = TestModels.Square(1, Colour.White);
        Geometry Repeated(int times, float error) =>
            new(square.Vertices, [.. Enumerable.Repeat(square.Indices, times).SelectMany(all => all)], error);
        var mesh = new Mesh(new MeshChunk(0, Repeated(50, 0), Repeated(10, 0.01f), Repeated(1, 0.025f)));
        var stage = Stage("<particles rate='50' loop='true' position='0 0 -50'/><light position='0 0 -50'/>");
        foreach (float z in new[] { 0, -50 })
        {
            new SceneObject("thing", stage) { Position = new Vector3(0, 0, z) }.Add(
                new MeshRenderer { Mesh = mesh, CastsShadow = false }
            );
        }

        using var world = new WorldRenderer();
        game.Client.Draw = () =>
        {
            world.Begin(Width, Height);
            world.Draw(Width, Height);
        };
        foreach (var (level, triangles) in new[] { (0, 2), (1, 20), (3, 100) })
        {
            Quality.Level = level;
            Assert.Equal((0, triangles), (game.BytesOfFrames(4), world.Triangles));
        }
    }

    private static Colour At(Screenshot picture, (float X, float Y) metres) =>
        picture[(int)(Width / 2 + metres.X * 72), (int)(Height / 2 - metres.Y * 72)];

    private SceneObject Stage(string content)
    {
        var stage = game.Make($"<object><camera {Lens}/>{SunBehindCamera}{content}</object>");
        game.Step();
        return stage;
    }

    private string Seen(params (float X, float Y)[] points)
    {
        using var picture = window.Capture();
        return string.Join(
            ' ',
            points
                .Select(point => At(picture, point))
                .Select(colour =>
                    string.Join(
                        '+',
                        new[] { (colour.R, "red"), (colour.G, "green"), (colour.B, "blue") }
                            .Where(part => part.Item1 > 0.6f)
                            .Select(part => part.Item2)
                    )
                )
        );
    }
}
