namespace Orvane.Game.Tests;

/// <summary>
/// Tests where the camera looks. It follows a hero in the middle of an empty scene. Usually it is south of the hero and
/// looks to the north, which is the positive Z direction.
/// </summary>
public sealed class CameraTests : IDisposable
{
    private const float HeightOfHero = 1.8f;
    private const float HeightOfBoss = 3.5f;

    /// <summary>The angle at which a centred camera usually looks down, in degrees.</summary>
    private const float UsualPitch = 30;

    /// <summary>How long the camera needs to turn to another direction.</summary>
    private const float SecondsToTurn = 1;

    // Directions in degrees.
    private const float North = 0;
    private const float East = 90;

    // Heights on the screen, from 0 at the bottom to 1 at the top.
    private const float TopOfButtons = 0.18f;
    private const float MiddleOfScreen = 0.5f;
    private const float BottomOfHealthBars = 0.87f;

    // Directions of the stick.
    private static readonly Vector2 Up = Vector2.UnitY;
    private static readonly Vector2 NoDirection = Vector2.Zero;

    private readonly TestClient game = new();
    private readonly KQ_UnitBase hero = new SceneObject("hero").Add(new KQ_UnitBase { m_fHeight = HeightOfHero });
    private readonly KQ_CameraCtrl camera = new SceneObject("camera").Add(
        new KQ_CameraCtrl
        {
            m_fDistance = 10,
            m_fPitchStart = 5,
            m_fPitchLength = 10,
            m_fWarpTime = SecondsToTurn,
        }
    );
    private readonly KQ_JoystickCtrl joystick = new SceneObject("joystick").Add<KQ_JoystickCtrl>();
    private readonly KQ_Netstick stick = new();

    private float DirectionOfCamera => Rotations.Bearing(camera.Owner.Forward);

    /// <summary>The direction to which the stick turns the hero.</summary>
    private float DirectionOfHero =>
        Rotations.Bearing(Vector3.Transform(Vector3.UnitZ, stick.GetDIR(hero.Owner.Position)));

    public void Dispose() => game.Dispose();

    [Fact]
    public void The_camera_is_off_until_it_has_a_unit_to_follow()
    {
        Assert.False(camera.Owner.Active);

        camera.SetCamTarget(hero);

        Assert.True(camera.Owner.Active);
    }

    [Theory]
    [InlineData(3)]
    [InlineData(10)]
    [InlineData(20)]
    public void A_centred_camera_looks_past_the_hero_to_the_centre_of_the_field(float metresToCentre)
    {
        LookAtCentre(eastOfHero: metresToCentre);
        game.Step();

        // Without a centre, the camera would look north.
        Assert.Equal(East, camera.Owner.Euler.Y, 0.01f);
    }

    /// <summary>The pitch is the angle at which the camera looks down. It changes by up to 30 percent.</summary>
    [Theory]
    [InlineData(3, 1.3f * UsualPitch)]
    [InlineData(10, UsualPitch)]
    [InlineData(20, 0.7f * UsualPitch)]
    public void A_centred_camera_looks_down_more_steeply_if_the_hero_is_near_the_centre(
        float metresToCentre,
        float expectedPitch
    )
    {
        LookAtCentre(eastOfHero: metresToCentre);
        game.Step();

        Assert.Equal(expectedPitch, camera.Owner.Euler.X, 0.01f);
    }

    /// <summary>Health bars cover the top of the screen, and buttons the bottom.</summary>
    [Theory]
    [InlineData(3)]
    [InlineData(12)]
    [InlineData(22)]
    public void The_camera_shows_a_boss_ahead_up_to_the_head_and_the_hero_down_to_the_feet(float metresToBoss)
    {
        var boss = FollowHeroWithBoss(Vector3.UnitZ * metresToBoss);

        game.Wait(3);

        var feetOfHero = hero.Owner.Position;
        Assert.InRange(PlaceInView(feetOfHero).Y, TopOfButtons, MiddleOfScreen);
        Assert.InRange(PlaceInView(HeadOf(boss)).Y, MiddleOfScreen, BottomOfHealthBars);
    }

    [Fact]
    public void The_camera_keeps_a_dead_boss_in_view_until_it_disappears()
    {
        var deadBoss = FollowHeroWithBoss(Vector3.UnitZ * 6, new DeadUnit());
        game.Wait(3);
        Assert.InRange(PlaceInView(HeadOf(deadBoss)).Y, MiddleOfScreen, BottomOfHealthBars);

        // The dead boss disappears.
        var placeBefore = camera.Owner.Position;
        deadBoss.Owner.SetActive(false);
        game.Wait(3);

        // Now there is only the hero to show, so the camera has moved back to its usual place.
        float movedMetres = Vector3.Distance(placeBefore, camera.Owner.Position);
        Assert.True(movedMetres > 0.5f);
    }

    /// <summary>
    /// The camera shows opponents up to a distance of 16 metres. Lists and buttons cover a quarter of the screen on
    /// each side, and they must not cover the hero.
    /// </summary>
    [Theory]
    [InlineData(15.5f)]
    [InlineData(-15.5f)]
    public void The_camera_shows_a_distant_opponent_and_keeps_the_hero_clear_of_lists_and_buttons(
        float metresToTheRight
    )
    {
        var opponent = FollowHeroWithOpponent(Vector3.UnitX * metresToTheRight);

        game.Wait(3);

        // The view goes from 0 at the left to 1 at the right.
        Assert.InRange(PlaceInView(hero.Owner.Position).X, 0.25f, 0.75f);
        Assert.InRange(PlaceInView(opponent.Owner.Position).X, 0.05f, 0.95f);
    }

    /// <summary>
    /// The wall of the arena is 12 metres from its middle. Behind it, there are only stands. The view goes from 0 at
    /// the left to 1 at the right.
    /// </summary>
    [Theory]
    [InlineData(3, 0.5f)] // Far from the wall, the hero is in the middle of the screen.
    [InlineData(11, 0.75f)] // The wall is on the right.
    [InlineData(-11, 0.25f)] // The wall is on the left.
    public void Near_the_arena_wall_the_hero_is_at_the_side_of_the_screen_so_that_the_ground_fills_most_of_it(
        float metresToTheRight,
        float expectedPlaceOfHero
    )
    {
        hero.Owner.Position = Vector3.UnitX * metresToTheRight;

        // The opponent is neither left nor right of the hero, so only the wall moves the camera to a side.
        var behindHero = hero.Owner.Position + Vector3.UnitZ * 2;
        FollowHeroWithOpponent(behindHero);

        game.Wait(3);

        Assert.Equal(expectedPlaceOfHero, PlaceInView(hero.Owner.Position).X, 0.05f);
    }

    [Fact]
    public void The_camera_shows_all_of_an_opponent_who_lies_on_the_ground_in_front_of_the_hero()
    {
        // The opponent is three metres closer to the camera than the hero.
        var opponent = FollowHeroWithOpponent(Vector3.UnitZ * -3, new KQ_CharacterCtrl());

        game.Wait(3);

        // The opponent may have fallen towards the camera.
        var headOnGround = opponent.Owner.Position - Vector3.UnitZ * HeightOfHero;
        const float AboveBottomOfScreen = 0.1f;
        Assert.InRange(PlaceInView(headOnGround).Y, AboveBottomOfScreen, MiddleOfScreen);
    }

    [Fact]
    public void The_camera_moves_around_a_giant_that_hides_the_hero()
    {
        var giant = FollowHeroBehindGiant();

        // The player does not steer.
        HoldStickForFiveSeconds(NoDirection);

        // The giant was in the middle of the screen. Now it is beside the hero, but still on the screen.
        float giantFromMiddle = MathF.Abs(PlaceInView(giant.Owner.Position).X - MiddleOfScreen);
        Assert.InRange(giantFromMiddle, 0.1f, 0.4f);
    }

    /// <summary>
    /// Usually, the camera moves around a giant that hides the hero. But a hero who runs ahead follows the direction of
    /// the camera, and would run in a curve then.
    /// </summary>
    [Fact]
    public void The_camera_does_not_move_around_a_giant_while_the_player_holds_a_direction()
    {
        FollowHeroBehindGiant();

        HoldStickForFiveSeconds(Up);

        Assert.Equal(North, DirectionOfCamera, 0.1f);
        Assert.Equal(North, DirectionOfHero, 0.1f);
    }

    [Fact]
    public void The_hero_follows_the_new_direction_of_the_camera_only_when_the_player_uses_the_stick_again()
    {
        FollowHeroBehindGiant();

        // At first, the hero runs north, and the camera does not move.
        HoldStickForFiveSeconds(Up);

        // The player lets go of the stick. Now the camera moves, but the hero does not turn.
        HoldStickForFiveSeconds(NoDirection);
        float newDirection = DirectionOfCamera;
        Assert.NotEqual(North, newDirection, 0.1f);
        Assert.Equal(North, DirectionOfHero, 0.1f);

        // Now "up" is the new direction of the camera.
        HoldStickForFiveSeconds(Up);
        Assert.Equal(newDirection, DirectionOfHero, 0.1f);
        Assert.Equal(newDirection, DirectionOfCamera, 0.1f);
    }

    /// <summary>A centred camera looks at the centre of the field. A free one only follows the hero.</summary>
    [Fact]
    public void A_camera_that_becomes_free_turns_to_its_usual_direction_within_a_second()
    {
        const float UsualDirection = 10;
        LookAtCentre(eastOfHero: 10, UsualDirection);
        game.Step();

        camera.ToFreeTYPE();

        // At first, the camera still looks almost to the east.
        game.Step(2);
        Assert.Equal(East, camera.Owner.Euler.Y, 3f);
        game.Wait(SecondsToTurn + 0.1f);
        Assert.Equal(UsualDirection, camera.Owner.Euler.Y, 0.01f);
    }

    [Fact]
    public void A_camera_that_becomes_free_can_keep_its_direction()
    {
        LookAtCentre(eastOfHero: 10, usualDirection: 10);
        game.Step();

        camera.ResetKeepDIR(bKeepDIR: true);
        camera.ToFreeTYPE();
        game.Wait(SecondsToTurn + 0.1f);

        Assert.Equal(East, camera.Owner.Euler.Y, 0.01f);
    }

    private static Vector3 HeadOf(KQ_UnitBase unit) => unit.Owner.Position + Vector3.UnitY * unit.m_fHeight;

    /// <summary>Lets the camera follow the hero and look at the centre of a field.</summary>
    /// <param name="eastOfHero">Metres from the hero to the centre.</param>
    /// <param name="usualDirection">Direction of the camera if it does not look at a centre.</param>
    private void LookAtCentre(float eastOfHero, float usualDirection = North)
    {
        var centre = new SceneObject("centre") { Position = Vector3.UnitX * eastOfHero }.Add<KQ_UnitBase>();
        camera.InitCamera(KQ_CamTYPE.centered, centre, UsualPitch, usualDirection, fCenterDIR: 0);
        camera.SetCamTarget(hero);
    }

    /// <summary>Lets the camera follow the hero, who fights against a boss.</summary>
    private KQ_UnitBase FollowHeroWithBoss(Vector3 place, KQ_UnitBase? boss = null)
    {
        boss ??= new KQ_UnitBase();
        boss.m_fHeight = HeightOfBoss;
        new SceneObject("boss") { Position = place }.Add(boss);
        camera.a_vGaugeTarget = boss;
        FollowHero();
        return boss;
    }

    /// <summary>Lets the camera follow the hero, who has a duel with another hero.</summary>
    private KQ_UnitBase FollowHeroWithOpponent(Vector3 place, KQ_UnitBase? opponent = null)
    {
        opponent ??= new KQ_UnitBase();
        opponent.m_fHeight = HeightOfHero;
        new SceneObject("opponent") { Position = place }.Add(opponent);
        camera.a_vRival = opponent;
        FollowHero();
        return opponent;
    }

    /// <summary>Lets the camera follow a hero with a stick. A giant is between the hero and the camera.</summary>
    private KQ_UnitBase FollowHeroBehindGiant()
    {
        stick.ResetJoystickCtrl(joystick);
        stick.ResetCamera(camera);
        return FollowHeroWithBoss(Vector3.UnitZ * -2.5f);
    }

    private void FollowHero()
    {
        camera.InitCamera(KQ_CamTYPE.free, vCenter: null, fPitch: 34, fYaw: North, fCenterDIR: 0);
        camera.SetCamTarget(hero);
        camera.Owner.Add<Camera>();
    }

    private void HoldStickForFiveSeconds(Vector2 direction)
    {
        joystick.UpdateDIR(direction * joystick.m_fBound, bJoystick: true);
        for (int frame = 0; frame < 300; frame++)
        {
            stick.OnUPDATE(vHostUI: null, hero);
            game.Step();
        }
    }

    /// <summary>
    /// Returns where a point is on the screen: from 0 at the left to 1 at the right, and from 0 at the bottom to 1 at
    /// the top.
    /// </summary>
    private Vector3 PlaceInView(Vector3 point) => camera.Owner.Get<Camera>()!.WorldToViewport(point);

    private sealed class DeadUnit : KQ_UnitBase
    {
        public override bool IsDead() => true;
    }
}
