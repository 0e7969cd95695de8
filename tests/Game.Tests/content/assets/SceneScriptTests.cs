namespace Orvane.Game.Tests;

/// <summary>
/// Tests small scripts that scenes use for decoration: lights, banners, spinning wheels and so on. Cutscenes contain
/// placeholders, and the game creates an actor under each of them.
/// </summary>
public sealed class SceneScriptTests : IDisposable
{
    private readonly GameClient game = new();

    public void Dispose() => game.Dispose();

    [Fact]
    public void A_track_of_a_cutscene_moves_the_actor_instead_of_its_placeholder()
    {
        game.AddLayouts(("Prefabs/Hero", """<object name="hero" />"""));

        // In the layout, the track can only name the placeholder, because there is no actor yet.
        var cutscene = game.CreateFromLayout(
            """
            <object>
              <KQ_ActorLoaderCtrl m_vActorGroup="#track" />
              <ActorTrack id="track" Actor="#placeholder" />
              <object id="placeholder"><KQ_ActorDescCtrl m_vActor="Prefabs/Hero" /></object>
            </object>
            """
        );

        var actor = Assert.Single(cutscene.FindChild("placeholder")!.Children);
        Assert.Equal(actor, cutscene.Get<ActorTrack>()!.Actor);
    }

    [Fact]
    public void A_placeholder_without_an_actor_leaves_a_gap_in_the_list_of_its_track()
    {
        game.AddLayouts(("Prefabs/Hero", """<object name="hero" />"""));

        var cutscene = game.CreateFromLayout(
            """
            <object>
              <KQ_ActorLoaderCtrl m_vMultiActorGroup="#track" />
              <MultiActorTrack id="track" Actors="#placeholder #empty" />
              <object id="placeholder"><KQ_ActorDescCtrl m_vActor="Prefabs/Hero" /></object>
              <object id="empty" />
            </object>
            """
        );

        var actor = Assert.Single(cutscene.FindChild("placeholder")!.Children);
        Assert.Equal([actor, null], cutscene.Get<MultiActorTrack>()!.Actors);
    }

    /// <summary>Usually, the layout also has a track, which moves the actor.</summary>
    [Fact]
    public void A_cutscene_can_have_an_actor_without_a_track()
    {
        game.AddLayouts(("Prefabs/Hero", """<object name="hero" />"""));

        var cutscene = game.CreateFromLayout(
            """
            <object>
              <KQ_ActorLoaderCtrl m_vActorDESC="#placeholder" />
              <object id="placeholder"><KQ_ActorDescCtrl m_vActor="Prefabs/Hero" /></object>
            </object>
            """
        );

        Assert.Single(cutscene.FindChild("placeholder")!.Children);
    }

    [Fact]
    public void A_flickering_light_swings_between_its_limits()
    {
        var light = CreateLight("""flashingFlg="true" minLight="0.2" maxLight="1" """);
        light.Intensity = 0.5f;

        // Watch the light for four seconds.
        var intensities = new List<float>();
        for (int i = 0; i < 400; i++)
        {
            game.Step(1, secondsPerFrame: 0.01f);
            intensities.Add(light.Intensity);
        }

        Assert.Equal(0.2f, intensities.Min(), 0.02f);
        Assert.Equal(1, intensities.Max(), 0.02f);
    }

    [Fact]
    public void After_flickering_a_light_flashes_once_and_fades_out()
    {
        // After one second, the intensity is 3. Then it falls by 2 each second.
        var light = CreateLight(
            """flashingFlg="true" flashingOff="1" flashingOffIntensity="3" flashingOffPower="2" """
        );
        game.WaitFor(() => light.Intensity == 3, secondsPerFrame: 0.1f);

        // Half a second later, it is 2.
        game.Step(5, secondsPerFrame: 0.1f);
        Assert.Equal(2, light.Intensity, 0.001f);

        // In the end, the light is dark.
        game.Wait(5);
        Assert.Equal(0, light.Intensity, 0.05f);
    }

    /// <summary>Cloth moves up and down in waves. Other objects may show the same mesh, and must not move.</summary>
    [Fact]
    public void Cloth_moves_its_own_copy_of_the_mesh()
    {
        // These are the defaults of the script. A wave reaches its top after a quarter of a full turn.
        const float HeightOfWaves = 0.3f;
        const float RadiansPerSecond = 2;
        const float SecondsToTopOfWave = MathF.PI / 2 / RadiansPerSecond;

        var sharedMesh = new Mesh(
            new MeshChunk(0, new Geometry([new(Vector3.Zero), new(Vector3.UnitZ), new(Vector3.UnitX)], [0, 1, 2]))
        );
        var banner = new SceneObject("banner");
        var renderer = banner.Add(new MeshRenderer { Mesh = sharedMesh });
        banner.Add<Cloth>();

        game.Step(1, secondsPerFrame: SecondsToTopOfWave);

        Assert.Equal(HeightOfWaves, renderer.Mesh!.GetPositions()[0].Y, 1e-4f);
        Assert.Equal(Vector3.Zero, sharedMesh.GetPositions()[0]);
    }

    [Fact]
    public void The_frame_rate_display_shows_the_time_for_a_frame_and_the_frames_per_second()
    {
        game.CreateFromLayout("""<object><ShowFps1 updateInterval="1.99" /></object>""");

        // The time begins in the first frame, which counts as well. Each of the other 120 frames takes a sixtieth of a
        // second, so the display is updated after exactly two seconds.
        game.Step(121);

        // 121 frames in two seconds are 60.5 frames per second.
        Assert.Equal("16.5ms 60.50FPS", Scenes.Find<Label>()!.Text);
    }

    [Fact]
    public void The_frame_rate_display_disappears_with_its_script()
    {
        var script = game.CreateFromLayout("""<object><ShowFps1 updateInterval="1" /></object>""");
        game.Wait(2);
        Assert.NotNull(Scenes.Find<Label>());

        script.SetActive(false);

        Assert.Null(Scenes.Find<Label>());
    }

    [Fact]
    public void A_prop_that_a_weapon_touches_breaks_into_pieces()
    {
        // The barrel has a lid, which cannot move on its own yet.
        var barrel = CreateBarrel();
        var lid = barrel.FindChild("lid")!;

        TouchBarrel(isWeapon: true);

        // The lid can fly off now, and there is dust.
        Assert.Equal(RigidBodyConstraints.None, lid.Get<RigidBody>()!.Constraints);
        Assert.NotNull(barrel.FindChild("dust"));
    }

    [Fact]
    public void The_pieces_of_a_broken_prop_stop_after_three_seconds_and_disappear_after_nine()
    {
        var barrel = CreateBarrel();
        var lid = barrel.FindChild("lid")!;
        TouchBarrel(isWeapon: true);

        // Without a body, the lid no longer moves.
        game.Wait(3.1f);
        Assert.Null(lid.Get<RigidBody>());

        game.Wait(6);
        Assert.False(barrel.Exists());
    }

    [Fact]
    public void A_prop_does_not_break_if_anything_but_a_weapon_touches_it()
    {
        var barrel = CreateBarrel();
        var lid = barrel.FindChild("lid")!;

        TouchBarrel(isWeapon: false);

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
        var sequence = game.CreateFromLayout("""<object><Sequencer Length="5" /><EndsAtAnyPress /></object>""")
            .Get<Sequencer>()!;
        sequence.Play();
        game.Step(3);
        Assert.True(sequence.IsPlaying);

        game.InputQueue.KeyDown(Key.J);
        game.Step();
        Assert.False(sequence.IsPlaying);
    }

    [Fact]
    public void A_prop_can_move_back_and_forth()
    {
        // The prop moves one metre a second, and only sideways.
        var prop = game.CreateFromLayout("""<object><Rulemovement x_length="2" x_speed="1" y_speed="0" /></object>""");
        prop.Position = new Vector3(5, 0, 0);

        // It moves away by two metres …
        Assert.Equal(6, PositionAfterOneSecond());
        Assert.Equal(7, PositionAfterOneSecond());

        // … comes back …
        Assert.Equal(6, PositionAfterOneSecond());
        Assert.Equal(5, PositionAfterOneSecond());

        // … and moves away again.
        Assert.Equal(6, PositionAfterOneSecond());

        float PositionAfterOneSecond()
        {
            game.Step(1, secondsPerFrame: 1);
            return prop.Position.X;
        }
    }

    [Fact]
    public void A_prop_can_turn_by_some_degrees_each_second()
    {
        var wheel = game.CreateFromLayout("""<object><Rotate Rot="30" /></object>""");

        game.Step(5, secondsPerFrame: 1);

        Assert.Equal(5 * 30, wheel.Euler.Y, 0.01f);
    }

    [Fact]
    public void A_wheel_that_lies_on_its_side_turns_around_its_own_axis()
    {
        var wheel = new SceneObject("wheel") { Euler = new Vector3(90, 0, 0) };
        wheel.Add(new AutoRotary { vector = new Vector3(0, 90, 0) });
        var axis = wheel.Up;

        game.Step(10, secondsPerFrame: 0.1f);

        // In this second, the wheel has turned by 90 degrees: its front no longer points down, but to the right.
        Assert.Equal(1, wheel.Forward.X, 1e-4f);

        // Its axis still points in the same direction.
        Assert.Equal(0, Vector3.Distance(axis, wheel.Up), 1e-3f);
    }

    [Fact]
    public void A_random_rotation_turns_a_prop_only_around_its_own_axis()
    {
        // The rock lies on its side.
        var rock = new SceneObject("rock") { Euler = new Vector3(90, 0, 0) };
        rock.Add(new Red_randomRotation());
        var front = rock.Forward;
        var axis = rock.Up;

        game.Step();

        // The rock has turned.
        Assert.NotEqual(front, rock.Forward);

        // The axis still points in the same direction.
        Assert.Equal(0, Vector3.Distance(axis, rock.Up), 1e-3f);
    }

    [Fact]
    public void A_billboard_faces_the_camera()
    {
        var camera = new SceneObject("camera") { Euler = new Vector3(30, 45, 0) }.Add<Camera>();
        var sign = game.CreateFromLayout("""<object><BillBoard /></object>""");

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
        var spark = game.CreateFromLayout($"<object><{script} /></object>");
        game.Wait(seconds - 0.1f);
        Assert.True(spark.Exists());
        game.Wait(0.2f);
        Assert.False(spark.Exists());
    }

    [Fact]
    public void The_free_camera_moves_with_the_arrow_keys_and_zooms_if_Control_is_held_as_well()
    {
        var camera = game.CreateFromLayout(
            """<object><RigidBody UsesGravity="false" /><CameraController moveSpeed="2" zoomSpeed="5" /></object>"""
        );

        game.InputQueue.KeyDown(Key.Right);
        game.Wait(1);

        // The camera moves to the right, at its speed of 2.
        Assert.Equal(new Vector3(2, 0, 0), camera.Get<RigidBody>()!.Velocity);

        game.InputQueue.KeyDown(Key.Control);
        game.Wait(1);

        // Now it moves forwards instead, at its zoom speed of 5.
        Assert.Equal(new Vector3(0, 0, 5), camera.Get<RigidBody>()!.Velocity);
    }

    [Fact]
    public void The_first_tap_hides_the_background_and_the_second_shows_it_again()
    {
        new SceneObject("camera").Add<Camera>();
        var touchArea = game.CreateFromLayout(
            """<object position="0 0 5"><BoxCollider /><VisibleBG BG="#sky" /><object id="sky" /></object>"""
        );
        var background = touchArea.FindChild("sky")!;

        // The touch area is in the middle of the screen.
        game.TapAt(Vector2.Zero);
        Assert.False(background.Active);
        game.TapAt(Vector2.Zero);
        Assert.True(background.Active);
    }

    /// <param name="settings">Attributes of the script that lets the light flicker.</param>
    private PointLight CreateLight(string settings) =>
        game.CreateFromLayout($"<object><PointLight /><Lighting {settings} /></object>").Get<PointLight>()!;

    private SceneObject CreateBarrel()
    {
        game.AddLayouts(("Prefabs/Dust", """<object name="dust" />"""));
        return game.CreateFromLayout(
            """<object><destroyobject effect="Prefabs/Dust" /><object name="lid" /></object>"""
        );
    }

    /// <summary>Something touches the barrel for three frames.</summary>
    private void TouchBarrel(bool isWeapon)
    {
        var thing = new SceneObject("thing");
        thing.Add<SphereCollider>();
        thing.Add<KQ_ColliderCtrl>().a_bIsWeapon = isWeapon;
        game.Step(3);
        thing.Destroy();
    }
}
