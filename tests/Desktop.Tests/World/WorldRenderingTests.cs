namespace Orvane.Desktop.Tests;

/// <summary>
/// Draws small scenes in a real window, and checks the colours of single points. The background is green. "figure:red"
/// and "figure:blue" are squares with a side of one metre, and the model "figure" shows the red one. Without a graphics
/// card, the scene behind a menu is drawn once and then kept as a picture: the cached background. The subject of the
/// camera is what players need to see, here the hero.
/// </summary>
[Collection("window")]
public sealed class WorldRenderingTests : IDisposable
{
    private const int Width = 1280;
    private const int Height = 720;

    // The camera is 5 m in front of the origin. There, the picture is 10 m high.
    private const string CameraSettings =
        "position='0 0 -5' fieldOfView='90' backdrop='colour' backdropColour='#00FF00'";
    private const int PixelsPerMetre = Height / 10;
    private const float Pixel = 1f / PixelsPerMetre;

    // Positions in the picture, in metres from its middle.
    private const float MiddleOfRightHalf = (float)Width / 4 / PixelsPerMetre;
    private const float MiddleOfUpperHalf = (float)Height / 4 / PixelsPerMetre;

    // If the sun is behind the camera, there are no visible shadows.
    private const string SunBehindCamera = "<Atmosphere SunBearing='180' SunHeight='0'/>";

    private static readonly int[] QualityLevels = [0, 1, 2, 3, 4];
    private static readonly int[] QualityLevelsWithShadows = [2, 3, 4];

    private readonly TestClient game = new();
    private readonly GameWindow window = new("test", (Width, Height), hidden: true);

    // The last picture that the test has taken.
    private Screenshot? picture;

    public WorldRenderingTests()
    {
        var moveTo3 = TestModels.Slide("moveTo3", seconds: 1, from: 3, to: 3);
        TestModels.Open(TestModels.Figure(moveTo3));
    }

    public void Dispose()
    {
        picture?.Dispose();
        window.Dispose();
        game.Dispose();
    }

    [Fact]
    public void Figures_are_drawn_where_their_animation_moves_them_at_every_quality_level()
    {
        // The figure is a red square, 2 metres above the middle. Its animation moves it 3 metres to the right.
        CreateStage("""<model src="figure" play="moveTo3" position="0 2 0" />""");

        foreach (int level in QualityLevels)
        {
            Quality.Level = level;
            TakePicture();
            Assert.Equal("red", ColourAt(x: 3, y: 2));
            // Without the animation, it would be here.
            Assert.Equal("green", ColourAt(x: 0, y: 2));
        }
    }

    /// <summary>Mirroring swaps the front and the back of an object. The game must swap them again.</summary>
    [Fact]
    public void Only_the_front_of_a_surface_is_drawn_even_if_the_object_is_mirrored()
    {
        // The first square shows its back to the camera. The second one shows its front, and is mirrored.
        CreateStage(
            """
            <object position="0 0 0" rotation="0 180 0"><MeshRenderer Mesh="figure:blue" /></object>
            <object position="3 0 0" scale="-1 1 1"><MeshRenderer Mesh="figure:blue" /></object>
            """
        );

        foreach (int level in QualityLevels)
        {
            Quality.Level = level;
            TakePicture();
            Assert.Equal("green", ColourAt(x: 0, y: 0));
            Assert.Equal("blue", ColourAt(x: 3, y: 0));
        }
    }

    [Fact]
    public void Figures_move_in_front_of_a_cached_background()
    {
        // The hero is a red figure. The blue square beside them is no figure, so it belongs to the green background.
        var stage = CreateStageWithCachedBackground(
            """
            <model name="hero" src="figure" />
            <object position="3 0 0"><MeshRenderer Mesh="figure:blue" /></object>
            """
        );
        var hero = stage.FindChild("hero")!;

        foreach (int level in QualityLevels)
        {
            Quality.Level = level;
            hero.Position = Vector3.Zero;
            AssertNextPicture(middle: "red", above: "green", right: "blue");

            // The hero moves up.
            hero.Position = new Vector3(0, 2, 0);
            AssertNextPicture(middle: "green", above: "red", right: "blue");
        }
    }

    [Fact]
    public void A_cached_background_is_drawn_again_if_the_camera_moves_or_an_object_replaces_another_one()
    {
        // At first, only one of the two blue squares is visible.
        var stage = CreateStageWithCachedBackground(
            """
            <object name="old" position="3 0 0"><MeshRenderer Mesh="figure:blue" /></object>
            <object name="new" position="3 -3 0" active="false"><MeshRenderer Mesh="figure:blue" /></object>
            """
        );
        Quality.Level = 3; // Any level would do.
        TakePicture();
        Assert.Equal("blue", ColourAt(x: 3, y: 0));

        // Move the camera to the right, so that the square is in the middle of the picture.
        Camera.Main!.Owner.Position += new Vector3(3, 0, 0);
        TakePicture();
        Assert.Equal("blue", ColourAt(x: 0, y: 0));
        Assert.Equal("green", ColourAt(x: 3, y: 0));

        // Replace the square by the other one, which is lower.
        stage.FindChild("old")!.SetActive(false);
        stage.FindChild("new")!.SetActive(true);
        TakePicture();
        Assert.Equal("green", ColourAt(x: 0, y: 0));
        Assert.Equal("blue", ColourAt(x: 0, y: -3));
    }

    /// <summary>
    /// The background must not be kept while the glow of the last fight is still fading, or while the picture is
    /// coarser because of many figures.
    /// </summary>
    [Fact]
    public void A_cached_background_contains_no_traces_of_the_fight_before_it()
    {
        // In front of a wall, 50 glowing figures fight for some frames.
        var stage = CreateStage("<object name='wall' scale='0.4'><MeshRenderer Mesh='figure:blue' /></object>");
        var fight = AddGlowingFigures(stage, count: 50);
        // At this quality level, things glow, and many figures make the picture coarser.
        Quality.Level = 2;
        RunAndDrawFrames(4);

        // The fight is over, and a menu opens. The camera now keeps the wall as a picture.
        fight.SetActive(false);
        Camera.Main!.LiveRange = 1;
        game.Step();
        using var afterFight = window.Capture();

        // Another quality level discards this picture. So the next one is drawn without a fight before it.
        Quality.Level = 1;
        TakePicture();
        Quality.Level = 2;
        using var withoutFight = window.Capture();

        // Compare the middle row of pixels.
        for (int x = 0; x < Width; x++)
            Assert.Equal(withoutFight[x, Height / 2], afterFight[x, Height / 2]);
    }

    [Fact]
    public void The_hero_is_visible_through_scenery()
    {
        // A large red square stands between the camera and the blue hero.
        var stage = CreateStage(
            $"""
            {BlueHero}
            <object position="0 0 -2" scale="4"><MeshRenderer Mesh="figure:red" /></object>
            """
        );

        foreach (int level in QualityLevels)
        {
            Quality.Level = level;
            Camera.Main!.Subject = null;
            TakePicture();
            Assert.Equal("red", ColourInMiddle());

            Camera.Main.Subject = stage.FindChild("hero");
            TakePicture();
            Assert.Equal("blue", ColourInMiddle());
            AssertSolidRedBesideHero(x: 0.75f);
        }
    }

    [Fact]
    public void The_hero_is_visible_through_figures_only_if_the_camera_allows_it()
    {
        // A red figure stands between the camera and the blue hero.
        var stage = CreateStage(
            $"""
            {BlueHero}
            <model src="figure" position="0 0 -2" scale="2" />
            """
        );
        Camera.Main!.Subject = stage.FindChild("hero");

        TakePicture();
        Assert.Equal("red", ColourInMiddle());

        // The town does this, because many heroes stand close together there.
        Camera.Main.SeesThroughFigures = true;
        TakePicture();
        Assert.Equal("blue", ColourInMiddle());
    }

    /// <summary>In the town, the hero is also visible through figures, which is computed in another way.</summary>
    [Fact]
    public void In_the_town_the_hero_is_visible_through_scenery_too()
    {
        // A large red square stands between the camera and the blue hero.
        var stage = CreateStage(
            $"""
            {BlueHero}
            <object position="0 0 -2" scale="4"><MeshRenderer Mesh="figure:red" /></object>
            """
        );
        Camera.Main!.Subject = stage.FindChild("hero");
        Camera.Main.SeesThroughFigures = true;

        TakePicture();

        Assert.Equal("blue", ColourInMiddle());
        AssertSolidRedBesideHero(x: 1);
    }

    [Fact]
    public void A_giant_is_drawn_transparent_where_it_hides_the_hero()
    {
        // The red figure is three times as large as the blue hero, and stands between them and the camera.
        var stage = CreateStage(
            $"""
            {BlueHero}
            <model src="figure" position="0 0 -2" scale="3" />
            """
        );

        AssertRedFigureIsTransparentInFrontOf(stage.FindChild("hero")!);
    }

    [Fact]
    public void A_teammate_is_drawn_transparent_where_they_hide_the_hero()
    {
        // A red teammate stands between the camera and the blue hero.
        var stage = CreateStage(
            $"""
            {BlueHero}
            <model name="teammate" src="figure" position="0 0 -2" scale="2.5" />
            """
        );
        // The camera makes giants transparent by itself, but teammates are smaller.
        Camera.Main!.SeeThroughObjects.Add(stage.FindChild("teammate")!);

        AssertRedFigureIsTransparentInFrontOf(stage.FindChild("hero")!);
    }

    /// <summary>A marker shows, for example, where a monster will hit.</summary>
    [Fact]
    public void A_marker_can_be_visible_through_teammates_and_other_effects()
    {
        // A blue marker is behind a red effect, and both are behind a red teammate.
        var stage = CreateStageWithMarkerBehindEffectAndTeammate();
        var marker = stage.FindChild("marker")!.Get<ParticleEmitter>()!;
        var teammate = stage.FindChild("teammate")!;

        foreach (int level in QualityLevels)
        {
            Quality.Level = level;

            // Normally, the effect hides the marker.
            teammate.SetActive(false);
            marker.ShowsThrough = false;
            Assert.False(IsMarkerVisible());

            // This setting makes the marker visible through the effect.
            marker.ShowsThrough = true;
            Assert.True(IsMarkerVisible());

            // It is also visible through the teammate.
            teammate.SetActive(true);
            Assert.True(IsMarkerVisible());
        }
    }

    [Fact]
    public void A_figure_in_the_interface_is_drawn_over_the_scene()
    {
        CreateStage("");
        var screen = game.CreateFromLayout("""<ui><figure size="400" metres="5" level="0" turn="180" /></ui>""");

        // Show a red square in the middle of the screen.
        screen.Find<FigureView>()!.Show(game.CreateFromLayout("""<model src="figure" />"""));
        TakePicture();

        Assert.Equal("red", ColourAt(x: 0, y: 0));
        Assert.Equal("green", ColourAt(x: 2, y: 2));
    }

    [Fact]
    public void A_figure_in_the_interface_turns_when_it_is_dragged()
    {
        CreateStage("");
        var screen = game.CreateFromLayout(
            """<ui><figure id="hero" size="400" metres="5" level="0" turn="180" /></ui>"""
        );
        screen.Find<FigureView>()!.Show(game.CreateFromLayout("""<model src="figure" />"""));
        TakePicture();
        Assert.Equal("red", ColourAt(x: 0, y: 0));

        // Drag the figure by 180 units. Each one turns it by a degree.
        game.Drag("hero", new Vector2(180, 0));
        TakePicture();

        // The figure is flat, and invisible from behind.
        Assert.Equal("green", ColourAt(x: 0, y: 0));
    }

    [Fact]
    public void Closing_a_screen_also_removes_its_figures()
    {
        var screen = game.CreateFromLayout("""<ui><figure size="400" metres="5" /></ui>""");
        screen.Find<FigureView>()!.Show(game.CreateFromLayout("""<model src="figure" />"""));
        game.Step();
        // A figure is drawn in the world, and not by the interface.
        Assert.NotEmpty(Scenes.FindAll<Renderer>());

        screen.Destroy();
        game.Step(2);

        Assert.Empty(Scenes.FindAll<Renderer>());
    }

    [Fact]
    public void A_second_camera_shows_its_own_layer_in_its_own_part_of_the_window()
    {
        // The red square fills the whole picture of the first camera. The second camera shows only the layer
        // "DefaultEX", with a small blue square on a green background, in the upper right quarter of the window.
        CreateStage(
            $"""
            <object scale="30"><MeshRenderer Mesh="figure:red" /></object>
            <object layer="DefaultEX" position="0 0 1"><MeshRenderer Mesh="figure:blue" /></object>
            <camera {CameraSettings} order="1" layers="DefaultEX" viewport="0.5 0.5 0.5 0.5" />
            """
        );

        TakePicture();

        Assert.Equal("red", ColourAt(x: -1, y: -1));
        Assert.Equal("green", ColourAt(x: 1, y: 1));
        Assert.Equal("blue", ColourAt(MiddleOfRightHalf, MiddleOfUpperHalf));
    }

    [Fact]
    public void A_changed_mesh_or_material_is_visible_in_the_next_frame()
    {
        var renderer = CreateStage("<model src='figure'/>").Find<SkinnedMeshRenderer>()!;
        TakePicture();
        Assert.Equal("red", ColourAt(0, 0));

        // Other figures can share this mesh, so use a copy, which can be changed.
        renderer.Mesh = Assets.Find<Mesh>("figure:blue")!.Copy();
        TakePicture();
        Assert.Equal("blue", ColourAt(0, 0));

        // Move all corners of the mesh up by 2 metres.
        var raisedPositions = renderer.Mesh.GetPositions().Select(position => position + new Vector3(0, 2, 0));
        renderer.Mesh.SetPositions([.. raisedPositions]);
        TakePicture();
        Assert.Equal("green", ColourAt(0, 0));
        Assert.Equal("blue", ColourAt(0, 2));

        // A material that has dissolved completely is invisible.
        var invisible = new Material { [MaterialProperty.Dissolve] = 1 };
        renderer.Materials = [invisible];
        TakePicture();
        Assert.Equal("green", ColourAt(0, 2));
    }

    [Fact]
    public void Light_is_added_to_the_background_and_smoke_covers_it()
    {
        // The first spot is light. The second one covers what is behind it, like smoke.
        CreateStage(
            """
            <particles position="-3 0 0" burst="1" size="2" look="spot" colour="#FF0000" />
            <particles position="3 0 0" burst="1" size="2" look="spot" colour="#FF0000" cover="1" />
            """
        );

        TakePicture();

        Assert.Equal("red+green", ColourAt(-3, 0));
        Assert.Equal("red", ColourAt(3, 0));
    }

    [Fact]
    public void A_white_mesh_has_the_colours_of_its_texture()
    {
        var whiteMesh = new Mesh(new MeshChunk(0, TestModels.Square(1, Colour.White)));
        // The texture has a single pixel.
        var blueTexture = new Texture(1, 1, [new Bytes4(0, 0, 255, 255)]);
        var renderer = new MeshRenderer { Mesh = whiteMesh, Materials = [new Material { Texture = blueTexture }] };
        CreateStage("").Add(renderer);

        TakePicture();

        Assert.Equal("blue", ColourAt(0, 0));
    }

    [Theory]
    [InlineData(1, false)]
    [InlineData(2, true)]
    [InlineData(4, true)]
    public void The_sun_casts_shadows_from_quality_level_2_on(int level, bool hasShadow)
    {
        Quality.Level = level;
        // The small blue square is in front of the large red one. The sun shines from the right, so the shadow of the
        // small square falls to the left.
        CreateStage(
            """
            <Atmosphere SunBearing="135" SunHeight="0" />
            <object scale="12"><MeshRenderer Mesh="figure:red" /></object>
            <object position="0 0 -2"><MeshRenderer Mesh="figure:blue" /></object>
            """
        );

        TakePicture();

        // Compare the large square on both sides of the small one.
        bool isLeftDarker = PixelAt(x: -2, y: 0).R < PixelAt(x: 2, y: 0).R - 0.1f;
        Assert.Equal(hasShadow, isLeftDarker);
    }

    /// <summary>
    /// Shadows are computed with simplified meshes. Here, the simplified mesh is in front of the detailed one, so it
    /// could cast a shadow on it.
    /// </summary>
    [Fact]
    public void A_figure_is_not_shaded_by_its_own_simplified_mesh()
    {
        var mesh = CreateMeshBehindItsSimplifiedVersion();
        var renderer = CreateStage("").Add(new SkinnedMeshRenderer { Mesh = mesh });

        foreach (int level in QualityLevelsWithShadows)
        {
            Quality.Level = level;
            renderer.CastsShadow = false;
            TakePicture();
            var colourWithoutShadow = PixelAt(x: 0, y: 0);

            renderer.CastsShadow = true;
            TakePicture();
            Assert.Equal(colourWithoutShadow, PixelAt(x: 0, y: 0));
        }
    }

    [Fact]
    public void Lower_quality_levels_draw_fewer_triangles()
    {
        // The mesh has 100 triangles, and simplified versions with 20 and with 2.
        var mesh = CreateMeshWithThreeLevels();
        // The effect, the light and the second mesh are behind the camera, so they must add no triangles.
        var stage = CreateStage("<particles rate='50' loop='true' position='0 0 -50'/><light position='0 0 -50'/>");
        var behindCamera = new SceneObject("behind the camera", stage) { Position = new Vector3(0, 0, -50) };
        stage.Add(new MeshRenderer { Mesh = mesh, CastsShadow = false });
        behindCamera.Add(new MeshRenderer { Mesh = mesh, CastsShadow = false });
        using var world = DrawEachFrame();

        Assert.Equal(2, CountTriangles(level: 0));
        Assert.Equal(20, CountTriangles(level: 1));
        Assert.Equal(100, CountTriangles(level: 3));

        int CountTriangles(int level)
        {
            Quality.Level = level;
            game.Step(2);
            return world.Triangles;
        }
    }

    [Fact]
    public void Drawing_a_scene_allocates_no_memory_at_any_quality_level()
    {
        CreateStage(
            """
            <object><MeshRenderer Mesh="figure:blue" /></object>
            <particles rate="50" loop="true" />
            <light />
            """
        );
        using var world = DrawEachFrame();

        foreach (int level in QualityLevels)
        {
            Quality.Level = level;
            Assert.Equal(0, game.BytesAllocatedInFrames(4));
        }
    }

    // The feet of the hero are below the middle of the picture, and the blue square is in the middle.
    private const string BlueHero = """
        <object name="hero" position="0 -0.85 0"><object position="0 0.85 0"><MeshRenderer Mesh="figure:blue" />
        </object></object>
        """;

    /// <summary>Creates a white square. Its simplified version is half a metre closer to the camera.</summary>
    private static Mesh CreateMeshBehindItsSimplifiedVersion()
    {
        var detailed = TestModels.Square(1, Colour.White);
        var verticesInFront = Array.ConvertAll(detailed.Vertices, MoveForward);
        // The error is so small that the shadows of most objects would be computed with the simplified mesh.
        var simplified = new Geometry(verticesInFront, detailed.Indices, error: 0.025f);
        return new Mesh(new MeshChunk(materialSlot: 0, detailed, simplified));

        static Vertex MoveForward(Vertex vertex) =>
            vertex with
            {
                Position = vertex.Position - new Vector3(0, 0, 0.5f),
            };
    }

    /// <summary>
    /// Creates a mesh that has 100 triangles, 20 if it is simplified a little, and 2 if it is simplified more.
    /// </summary>
    private static Mesh CreateMeshWithThreeLevels()
    {
        var square = TestModels.Square(1, Colour.White);
        return new Mesh(
            new MeshChunk(0, RepeatSquare(50, error: 0), RepeatSquare(10, error: 0.01f), RepeatSquare(1, error: 0.025f))
        );

        // A square has two triangles.
        Geometry RepeatSquare(int times, float error)
        {
            var indices = Enumerable.Repeat(square.Indices, times).SelectMany(indices => indices);
            return new Geometry(square.Vertices, [.. indices], error);
        }
    }

    /// <summary>Checks that the blue hero is visible through the red figure in front of them.</summary>
    private void AssertRedFigureIsTransparentInFrontOf(SceneObject hero)
    {
        foreach (int level in QualityLevels)
        {
            Quality.Level = level;
            Camera.Main!.Subject = null;
            TakePicture();
            Assert.Equal("red", ColourInMiddle());

            Camera.Main.Subject = hero;
            TakePicture();

            // Every pixel is a mixture of both colours. Leaving out every second pixel would look worse.
            AssertMixed(PixelAt(0, 0));
            AssertMixed(PixelAt(Pixel, 0));
            AssertMixed(PixelAt(2 * Pixel, Pixel));

            AssertSolidRedBesideHero(x: 1.6f);
        }

        static void AssertMixed(Colour colour) => Assert.InRange(colour.R / colour.B, 0.1f, 0.6f);
    }

    /// <summary>
    /// Checks a part of the red object that is not in front of the hero. The game leaves out pixels only in front of
    /// them. Elsewhere, it must not even leave out every second one, so this looks at two neighbours.
    /// </summary>
    private void AssertSolidRedBesideHero(float x)
    {
        Assert.Equal("red", ColourAt(x, 0));
        Assert.Equal("red", ColourAt(x + Pixel, 0));
    }

    /// <summary>
    /// Takes a picture, and checks the colours in its middle, 2 metres above that, and 3 metres to the right.
    /// </summary>
    private void AssertNextPicture(string middle, string above, string right)
    {
        TakePicture();
        Assert.Equal(middle, ColourAt(x: 0, y: 0));
        Assert.Equal(above, ColourAt(x: 0, y: 2));
        Assert.Equal(right, ColourAt(x: 3, y: 0));
    }

    /// <summary>
    /// Creates a stage behind a menu. Only figures within 6 metres of the camera are drawn in every frame.
    /// </summary>
    private SceneObject CreateStageWithCachedBackground(string content)
    {
        var stage = CreateStage(content);
        Camera.Main!.LiveRange = 6;
        return stage;
    }

    private SceneObject CreateStageWithMarkerBehindEffectAndTeammate()
    {
        const string Disc = "look='spot' cover='1' burst='5' lifetime='100' fadeOut='0'";
        var stage = CreateStage(
            $"""
            <object name="hero" position="0 -0.85 0" />
            <particles name="marker" position="0 0 0.1" size="2" colour="#0000FF" {Disc} />
            <particles name="effect" position="0 0 -0.1" size="4" colour="#FF0000" {Disc} />
            <model name="teammate" src="figure" position="0 0 -2" scale="4" />
            """
        );
        // Teammates are transparent in front of the hero. The position of the hero is that of their feet, so their body
        // is where the marker is.
        Camera.Main!.Subject = stage.FindChild("hero");
        Camera.Main.SeeThroughObjects.Add(stage.FindChild("teammate")!);
        return stage;
    }

    private bool IsMarkerVisible()
    {
        TakePicture();
        var colour = PixelInMiddle();
        return colour.B > colour.R;
    }

    private static SceneObject AddGlowingFigures(SceneObject stage, int count)
    {
        var figures = new SceneObject("figures", stage);
        var glowing = new Material { [MaterialProperty.Glow] = 1 };
        for (int i = 0; i < count; i++)
            figures.Add(new SkinnedMeshRenderer { Mesh = Assets.Find<Mesh>("figure:red"), Materials = [glowing] });
        return figures;
    }

    private void RunAndDrawFrames(int count)
    {
        for (int frame = 0; frame < count; frame++)
        {
            game.Step();
            TakePicture();
        }
    }

    private SceneObject CreateStage(string content)
    {
        var stage = game.CreateFromLayout($"<object><camera {CameraSettings}/>{SunBehindCamera}{content}</object>");
        game.Step();
        return stage;
    }

    /// <summary>Draws the scene at the end of each frame from now on, without the interface.</summary>
    private WorldRenderer DrawEachFrame()
    {
        var world = new WorldRenderer();
        game.Client.Draw = () =>
        {
            world.Begin(Width, Height);
            world.Draw(Width, Height);
        };
        return world;
    }

    private void TakePicture()
    {
        picture?.Dispose();
        picture = window.Capture();
    }

    /// <summary>Returns the colour of a point in the last picture. The unit is metres from the middle.</summary>
    private Colour PixelAt(float x, float y) =>
        picture![(int)(Width / 2 + x * PixelsPerMetre), (int)(Height / 2 - y * PixelsPerMetre)];

    /// <summary>
    /// Returns the colour of the middle of the last picture. The exact middle is one of the few pixels that scenery in
    /// front of the hero keeps, so this is a few pixels beside it.
    /// </summary>
    private Colour PixelInMiddle() => PixelAt(0.05f, 0);

    private string ColourInMiddle() => NameOf(PixelInMiddle());

    /// <summary>Returns the name of a colour in the last picture. The unit is metres from the middle.</summary>
    private string ColourAt(float x, float y) => NameOf(PixelAt(x, y));

    /// <summary>Returns the name of a colour, such as "red", or "red+green" for yellow.</summary>
    private static string NameOf(Colour colour)
    {
        (string Name, float Strength)[] parts = [("red", colour.R), ("green", colour.G), ("blue", colour.B)];
        return string.Join('+', parts.Where(part => part.Strength > 0.6f).Select(part => part.Name));
    }
}
