namespace Orvane.Game.Tests;

/// <summary>Tests small scripts that scenes use for decoration: lights, banners, spinning wheels and so on.</summary>
public sealed class SceneScriptTests : IDisposable
{
    private readonly GameClient game = new();

    public void Dispose() => game.Dispose();

    [Fact]
    public void A_cutscene_gets_a_copy_of_each_actor_under_its_placeholder()
    {
        game.AddLayouts(("Prefabs/Hero", """<object name="hero" />"""));

        // Four placeholders are in the cutscene. Three of them name their actor, and one is empty.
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

        var leftHero = Assert.Single(cutscene.FindChild("left")!.Children);
        var rightHero = Assert.Single(cutscene.FindChild("right")!.Children);
        Assert.Single(cutscene.FindChild("extra")!.Children);

        // The tracks move the copies, not the placeholders.
        Assert.Equal([leftHero, null], cutscene.Get<MultiActorTrack>()!.Actors);
        Assert.Equal(rightHero, cutscene.Get<ActorTrack>()!.Actor);
    }

    [Fact]
    public void A_flickering_light_swings_between_its_limits_and_then_fades_out()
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

        // It flickers for four seconds, between 0.2 and 1.
        List<float> intensities = [];
        for (int i = 0; i < 39; i++)
        {
            game.Step(1, seconds: 0.1f);
            intensities.Add(light.Intensity);
        }

        // The light turns round after it has passed a limit, so it can be too dark or too bright by one step.
        Assert.InRange(intensities.Min(), 0.09f, 0.21f);
        Assert.InRange(intensities.Skip(20).Max(), 0.99f, 1.11f);

        // Then it flashes at 3, and loses 2 each second until it is dark.
        game.WaitFor(() => light.Intensity == 3, seconds: 0.1f);
        game.Step(5, seconds: 0.1f);
        Assert.Equal(2, light.Intensity, 0.001f);
        game.Step(50, seconds: 0.1f);
        Assert.InRange(light.Intensity, -0.21f, 0);
    }

    [Fact]
    public void Cloth_moves_its_own_copy_of_the_mesh()
    {
        var sharedMesh = new Mesh(
            new MeshChunk(0, new Geometry([new(Vector3.Zero), new(Vector3.UnitZ), new(Vector3.UnitX)], [0, 1, 2]))
        );
        var banner = new SceneObject("banner");
        var renderer = banner.Add(new MeshRenderer { Mesh = sharedMesh });
        banner.Add<Cloth>();

        // The mesh moves up and down in a wave, which is 0.3 metres high and moves by two radians a second.
        const float Seconds = 0.7f;
        game.Step(7, Seconds / 7);

        Assert.Equal(0.3f * MathF.Sin(2 * Seconds), renderer.Mesh!.GetPositions()[0].Y, 1e-4f);
        Assert.Equal(Vector3.Zero, sharedMesh.GetPositions()[0]);
    }

    [Fact]
    public void The_frame_rate_display_shows_frames_per_second_and_disappears_with_its_script()
    {
        var script = game.Make("""<object><ShowFps1 updateInterval="1.99" /></object>""");

        // This takes two seconds, and the display is updated a little earlier.
        game.Step(121);
        Assert.Matches(@"^16\.\dms 60\.\d\dFPS$", Scenes.Find<Label>()!.Text);

        script.SetActive(false);
        Assert.Null(Scenes.Find<Label>());
    }

    [Fact]
    public void A_prop_that_a_weapon_hits_breaks_and_disappears()
    {
        // The barrel has a lid, which cannot move on its own yet.
        var barrel = CreateBarrel();
        var lid = barrel.FindChild("lid")!;

        Hit(isWeapon: true);

        // The lid flies off, and there is dust.
        Assert.Equal(RigidBodyConstraints.None, lid.Get<RigidBody>()!.Constraints);
        Assert.NotNull(barrel.FindChild("dust"));

        // After three seconds, the parts stop moving. Later, they disappear.
        game.Wait(3.1f);
        Assert.Null(lid.Get<RigidBody>());
        game.Wait(6);
        Assert.False(barrel.Exists());
    }

    [Fact]
    public void A_prop_does_not_break_if_something_else_than_a_weapon_touches_it()
    {
        var barrel = CreateBarrel();
        var lid = barrel.FindChild("lid")!;

        Hit(isWeapon: false);

        // The lid still cannot move, and there is no dust.
        Assert.Equal(RigidBodyConstraints.All, lid.Get<RigidBody>()!.Constraints);
        Assert.Null(barrel.FindChild("dust"));

        // Nothing happens in the time in which a broken barrel would disappear.
        game.Wait(9.1f);
        Assert.NotNull(lid.Get<RigidBody>());
        Assert.True(barrel.Exists());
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
    public void A_prop_can_swing_from_side_to_side()
    {
        // It moves one metre a second, up to two metres away from its first position and back again.
        var pendulum = game.Make("""<object><Rulemovement x_length="2" y_speed="0" /></object>""");
        pendulum.Position = new Vector3(5, 0, 0);

        Assert.Equal(6, PositionAfterOneSecond());
        Assert.Equal(7, PositionAfterOneSecond());
        Assert.Equal(6, PositionAfterOneSecond());
        Assert.Equal(5, PositionAfterOneSecond());
        Assert.Equal(6, PositionAfterOneSecond());

        float PositionAfterOneSecond()
        {
            game.Step(1, seconds: 1);
            return pendulum.Position.X;
        }
    }

    [Fact]
    public void A_prop_can_turn_by_some_degrees_each_second()
    {
        var wheel = game.Make("""<object><Rotate Rot="30" /></object>""");

        game.Step(5, seconds: 1);

        Assert.Equal(5 * 30, wheel.Euler.Y, 0.01f);
    }

    [Fact]
    public void A_prop_that_lies_on_its_side_turns_around_its_own_axis()
    {
        var wheel = CreateLyingProp(new AutoRotary { vector = new Vector3(0, 90, 0) });
        var rock = CreateLyingProp(new Red_randomRotation());

        game.Step(10, seconds: 0.1f);

        // The axis still points to the same side.
        Assert.Equal(1, wheel.Up.Z, 1e-4f);
        Assert.Equal(1, rock.Up.Z, 1e-4f);

        // The wheel has made a quarter turn.
        Assert.Equal(1, wheel.Forward.X, 1e-4f);

        static SceneObject CreateLyingProp(Component script)
        {
            var prop = new SceneObject("prop") { Euler = new Vector3(90, 0, 0) };
            prop.Add(script);
            return prop;
        }
    }

    [Fact]
    public void A_billboard_faces_the_camera()
    {
        var camera = new SceneObject("camera") { Euler = new Vector3(30, 45, 0) }.Add<Camera>();
        var sign = game.Make("""<object><BillBoard /></object>""");

        game.Step();

        // The sign is turned like the camera.
        Assert.Equal(camera.Owner.Rotation, sign.Rotation);
    }

    [Theory]
    [InlineData("Destroy", 2)]
    [InlineData("Red_destroyThisTimed", 5)]
    public void Timed_destroy_scripts_destroy_their_object(string script, float seconds)
    {
        // The layout names no time, so each script uses its own.
        var spark = game.Make($"<object><{script} /></object>");
        game.Wait(seconds - 0.1f);
        Assert.True(spark.Exists());
        game.Wait(0.2f);
        Assert.False(spark.Exists());
    }

    [Fact]
    public void The_free_camera_moves_with_the_arrow_keys_and_zooms_if_Control_is_held_as_well()
    {
        var camera = game.Make(
            """<object><RigidBody UsesGravity="false" /><CameraController moveSpeed="2" zoomSpeed="5" /></object>"""
        );

        game.Feed.KeyDown(Key.Right);
        game.Wait(1);

        // The camera moves to the right, at its speed of 2.
        Assert.Equal(new Vector3(2, 0, 0), camera.Get<RigidBody>()!.Velocity);

        game.Feed.KeyDown(Key.Control);
        game.Wait(1);

        // Now it moves forwards instead, at its zoom speed of 5.
        Assert.Equal(new Vector3(0, 0, 5), camera.Get<RigidBody>()!.Velocity);
    }

    [Fact]
    public void The_first_tap_hides_the_background_and_the_second_shows_it_again()
    {
        new SceneObject("camera").Add<Camera>();
        var backdrop = game.Make(
            """<object position="0 0 5"><BoxCollider /><VisibleBG BG="#sky" /><object id="sky" /></object>"""
        );
        var background = backdrop.FindChild("sky")!;

        // The backdrop is in the middle of the screen.
        game.TapAt(Vector2.Zero);
        Assert.False(background.Active);
        game.TapAt(Vector2.Zero);
        Assert.True(background.Active);
    }

    private SceneObject CreateBarrel()
    {
        game.AddLayouts(("Prefabs/Dust", """<object name="dust" />"""));
        return game.Make("""<object><destroyobject effect="Prefabs/Dust" /><object name="lid" /></object>""");
    }

    /// <summary>Something touches the barrel for three frames.</summary>
    private void Hit(bool isWeapon)
    {
        var thing = new SceneObject("thing");
        thing.Add<SphereCollider>();
        thing.Add<KQ_ColliderCtrl>().a_bIsWeapon = isWeapon;
        game.Step(3);
        thing.Destroy();
    }
}
