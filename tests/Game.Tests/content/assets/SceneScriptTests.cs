namespace Orvane.Game.Tests;

public sealed class SceneScriptTests : IDisposable
{
    private readonly GameClient game = new();

    public void Dispose() => game.Dispose();

    [Fact]
    public void A_cutscene_gets_a_copy_of_each_actor_under_its_placeholder()
    {
        game.AddLayouts(("Prefabs/Hero", """<object name="hero" />"""));
        var cutscene = game.Make(
            """
            <object>
              <KQ_ActorLoaderCtrl m_vMultiActorGroup="#crowd" m_vActorGroup="#lead" m_vActorDESC="#extra" />
              <MultiActorTrack id="crowd" Actors="#left #empty" />
              <ActorTrack id="lead" Actor="#right" />
              <object id="left"><KQ_ActorDescCtrl m_vActor="Prefabs/Hero" /></object>
              <object id="right"><KQ_ActorDescCtrl m_vActor="Prefabs/Hero" /></object>
              <object id="extra"><KQ_ActorDescCtrl m_vActor="Prefabs/Hero" /></object>
              <object id="empty" />
            </object>
            """
        );

        Assert.Equal([cutscene.FindChild("left")!.FindChild("hero")!, null], cutscene.Get<MultiActorTrack>()!.Actors);
        Assert.Equal("right", cutscene.Get<ActorTrack>()!.Actor!.Parent!.Name);
        Assert.Single(cutscene.FindChild("extra")!.Children);
    }

    [Fact]
    public void A_flickering_light_swings_between_its_bounds_and_then_fades_out()
    {
        var light = game.Make(
                """
                <object>
                  <PointLight />
                  <Lighting flashingFlg="true" minLight="0.2" flashingOff="4" flashingOffPower="2"
                      flashingOffIntensity="3"
                      />
                </object>
                """
            )
            .Get<PointLight>()!;
        var seen = Enumerable.Range(0, 39).Select(_ => StepAndRead(() => light.Intensity)).ToList();
        Assert.InRange(seen.Min(), 0.09f, 0.21f);
        Assert.InRange(seen.Skip(20).Max(), 0.99f, 1.11f);

        game.WaitFor(() => light.Intensity == 3, seconds: 0.1f);
        game.Step(5, 0.1f);
        Assert.Equal(2, light.Intensity, 0.001f);
        game.Step(50, 0.1f);
        Assert.InRange(light.Intensity, -0.21f, 0);
    }

    [Fact]
    public void Cloth_animates_its_own_copy_of_the_mesh()
    {
        var shared = new Mesh(
            new MeshChunk(0, new Geometry([new(Vector3.Zero), new(Vector3.UnitZ), new(Vector3.UnitX)], [0, 1, 2]))
        );
        var banner = new SceneObject("banner");
        var renderer = banner.Add(new MeshRenderer { Mesh = shared });
        banner.Add<Cloth>();
        game.Step(7, 0.1f);

        Assert.Equal(0.3f * MathF.Sin(1.4f), renderer.Mesh!.GetPositions()[0].Y, 1e-4f);
        Assert.Equal(Vector3.Zero, shared.GetPositions()[0]);
    }

    [Fact]
    public void The_frame_rate_display_shows_frames_per_second_and_disappears_with_its_script()
    {
        var script = game.Make("""<object><ShowFps1 updateInterval="1.99" /></object>""");
        game.Step(121);
        Assert.Matches(@"^16\.\dms 60\.\d\dFPS$", Scenes.Find<Label>()!.Text);

        script.SetActive(false);
        Assert.Null(Scenes.Find<Label>());
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Props_break_only_when_a_weapon_hits_them(bool weapon)
    {
        game.AddLayouts(("Prefabs/Dust", """<object name="dust" />"""));
        var prop = game.Make("""<object><destroyobject effect="Prefabs/Dust" /><object name="lid" /></object>""");
        var lid = prop.FindChild("lid")!;
        var striker = new SceneObject("striker");
        striker.Add<SphereCollider>();
        striker.Add<KQ_ColliderCtrl>().a_bIsWeapon = weapon;
        game.Step(3);
        striker.Destroy();

        Assert.Equal(weapon ? RigidBodyConstraints.None : RigidBodyConstraints.All, lid.Get<RigidBody>()!.Constraints);
        Assert.Equal(weapon ? 1 : 0, prop.Children.Count(child => child.Name == "dust"));
        game.Wait(3.1f);
        Assert.Equal(weapon, lid.Get<RigidBody>() == null);
        game.Wait(6);
        Assert.Equal(weapon, !prop.Exists());
    }

    [Fact]
    public void Any_key_press_ends_a_skippable_sequence()
    {
        var sequence = game.Make("""<object><Sequencer Length="5" /><EndsAtAnyPress /></object>""").Get<Sequencer>()!;
        sequence.Play();
        game.Step(3);
        Assert.True(sequence.IsPlaying);

        game.Feed.KeyDown(Key.J);
        game.Step();
        Assert.False(sequence.IsPlaying);
    }

    [Fact]
    public void Props_spin_and_swing_with_game_time()
    {
        var wheel = game.Make("""<object><Rotate Rot="30" /><Rulemovement x_length="2" y_speed="0" /></object>""");
        wheel.Position = new Vector3(5, 0, 0);
        var places = Enumerable.Range(0, 5).Select(_ => StepAndRead(() => wheel.Position.X, 1));

        Assert.Equal([6, 7, 6, 5, 6], places.ToList());
        Assert.Equal(150, wheel.Euler.Y, 0.01f);
    }

    [Fact]
    public void Props_rotate_around_their_own_axes_and_billboards_face_the_camera()
    {
        var camera = new SceneObject("camera") { Euler = new Vector3(30, 45, 0) }.Add<Camera>();
        var sign = game.Make("""<object><BillBoard /></object>""");
        var (wheel, rock) = (Lying(new AutoRotary { vector = new Vector3(0, 90, 0) }), Lying(new Red_randomRotation()));
        game.Step(10, 0.1f);

        Assert.Equal(camera.Owner.Rotation, sign.Rotation);
        Assert.All([wheel, rock], prop => Assert.Equal(1, prop.Up.Z, 1e-4f));
        Assert.Equal(1, wheel.Forward.X, 1e-4f);

        static SceneObject Lying(Component script) =>
            new SceneObject("prop") { Euler = new Vector3(90, 0, 0) }
                .Add(script)
                .Owner;
    }

    [Theory]
    [InlineData("Destroy", 2)]
    [InlineData("Red_destroyThisTimed", 5)]
    public void Timed_destroy_scripts_destroy_their_object(string script, float seconds)
    {
        var spark = game.Make($"<object><{script} /></object>");
        game.Wait(seconds - 0.1f);
        Assert.True(spark.Exists());
        game.Wait(0.2f);
        Assert.False(spark.Exists());
    }

    [Theory]
    [InlineData(new[] { Key.Right }, 2, 0)]
    [InlineData(new[] { Key.Right, Key.Control }, 0, 5)]
    public void The_free_camera_moves_with_the_arrow_keys_and_zooms_with_Control(Key[] held, float x, float z)
    {
        var flier = game.Make(
            """<object><RigidBody UsesGravity="false" /><CameraController moveSpeed="2" zoomSpeed="5" /></object>"""
        );
        Array.ForEach(held, game.Feed.KeyDown);
        game.Wait(1);

        Assert.Equal(new Vector3(x, 0, z), flier.Get<RigidBody>()!.Velocity);
    }

    [Fact]
    public void The_first_tap_hides_the_background_and_the_second_shows_it_again()
    {
        new SceneObject("camera").Add<Camera>();
        var backdrop = game.Make(
            """<object position="0 0 5"><BoxCollider /><VisibleBG BG="#sky" /><object id="sky" /></object>"""
        );
        var background = backdrop.FindChild("sky")!;
        game.TapAt(Vector2.Zero);
        Assert.False(background.Active);
        game.TapAt(Vector2.Zero);
        Assert.True(background.Active);
    }

    private float StepAndRead(Func<float> read, float seconds = 0.1f)
    {
        game.Step(1, seconds);
        return read();
    }
}
