namespace Orvane.Game.Tests;

/// <summary>
/// Tests where the camera looks. It follows a hero in the middle of an empty scene. A second unit is an enemy or the
/// centre of a field.
/// </summary>
public sealed class CameraTests : IDisposable
{
    private const float HeightOfHero = 1.8f;
    private const float HeightOfBoss = 3.5f;

    private readonly TestClient game = new();
    private readonly KQ_UnitBase hero = new SceneObject("hero").Add(new KQ_UnitBase { m_fHeight = HeightOfHero });
    private readonly KQ_UnitBase other = new SceneObject("other unit").Add<KQ_UnitBase>();
    private readonly KQ_CameraCtrl camera = new SceneObject("camera").Add(
        new KQ_CameraCtrl
        {
            m_fDistance = 10,
            m_fPitchStart = 5,
            m_fPitchLength = 10,
            m_fWarpTime = 1,
        }
    );

    public void Dispose() => game.Dispose();

    /// <summary>
    /// A centred camera always looks at the centre of the field. The pitch is the angle at which it looks down, in
    /// degrees. Ten metres from the centre it is 30, as usual.
    /// </summary>
    [Theory]
    [InlineData(3, 39)]
    [InlineData(10, 30)]
    [InlineData(20, 21)]
    public void A_centred_camera_looks_past_the_hero_to_the_centre_and_less_steeply_from_further_away(
        float distanceToCentre,
        float expectedPitch
    )
    {
        // The camera is off until it has a unit to follow.
        Assert.False(camera.Owner.Active);

        // The centre is east of the hero.
        LookAtCentre(Vector3.UnitX * distanceToCentre);
        game.Step();

        const float eastwards = 90;
        Assert.Equal(eastwards, camera.Owner.Euler.Y, 0.01f);
        Assert.Equal(expectedPitch, camera.Owner.Euler.X, 0.01f);
    }

    [Theory]
    [InlineData(3)]
    [InlineData(12)]
    [InlineData(22)]
    public void The_camera_shows_a_boss_ahead_up_to_the_head_and_the_hero_down_to_the_feet(float distanceToBoss)
    {
        // The other unit is the boss, whose health the panel shows.
        camera.a_vGaugeTarget = other;
        Follow(otherUnitAt: Vector3.UnitZ * distanceToBoss, HeightOfBoss);

        game.Wait(3);

        // The view goes from 0 at the bottom to 1 at the top. The control buttons are at the bottom, and the health
        // bars are at the top.
        Assert.InRange(PlaceInView(hero.Owner.Position).Y, 0.18f, 0.5f);
        Assert.InRange(PlaceInView(TopOf(other)).Y, 0.5f, 0.87f);
    }

    [Fact]
    public void The_camera_keeps_a_dead_boss_in_view_until_it_disappears()
    {
        var deadBoss = other.Owner.Add(new DeadUnit { m_fHeight = HeightOfBoss });

        // The boss stands six metres in front of the hero.
        camera.a_vGaugeTarget = deadBoss;
        Follow(otherUnitAt: Vector3.UnitZ * 6, HeightOfBoss);
        game.Wait(3);

        // The head is in the upper half of the screen, but below the health bars.
        Assert.InRange(PlaceInView(TopOf(deadBoss)).Y, 0.5f, 0.87f);

        // The dead boss disappears.
        var placeBefore = camera.Owner.Position;
        deadBoss.Owner.SetActive(false);
        game.Wait(3);

        // Now there is only the hero to show, so the camera has moved back to its usual place.
        Assert.True(Vector3.Distance(placeBefore, camera.Owner.Position) > 0.5f);
    }

    [Theory]
    [InlineData(15.5f)]
    [InlineData(-15.5f)]
    public void The_camera_shows_a_distant_enemy_and_keeps_the_hero_clear_of_lists_and_buttons(float metresToTheRight)
    {
        // The enemy is the opponent in a duel.
        camera.a_vRival = other;
        Follow(otherUnitAt: Vector3.UnitX * metresToTheRight, HeightOfHero);

        game.Wait(3);

        // The view goes from 0 at the left to 1 at the right. Lists and buttons cover a quarter of it on each side.
        Assert.InRange(PlaceInView(hero.Owner.Position).X, 0.25f, 0.75f);
        Assert.InRange(PlaceInView(other.Owner.Position).X, 0.05f, 0.95f);
    }

    /// <summary>
    /// The arena ends about 12 metres from its middle. Behind its wall, there are only stands. The expected place is a
    /// share of the screen's width: near the right wall, the hero is on the right, and the ground fills the rest.
    /// </summary>
    [Theory]
    [InlineData(3, 0.5f)]
    [InlineData(11, 0.74f)]
    [InlineData(-11, 0.26f)]
    public void At_the_arena_wall_the_camera_shows_more_of_the_ground_than_of_the_stands(
        float metresFromMiddle,
        float expectedPlaceOfHero
    )
    {
        hero.Owner.Position = Vector3.UnitX * metresFromMiddle;
        camera.a_vRival = other;
        Follow(otherUnitAt: new Vector3(metresFromMiddle, 0, 2), HeightOfHero);

        game.Wait(3);

        Assert.Equal(expectedPlaceOfHero, PlaceInView(hero.Owner.Position).X, 0.05f);
    }

    [Fact]
    public void The_camera_shows_a_duelling_opponent_who_lies_between_it_and_the_hero()
    {
        var rival = other.Owner.Add<KQ_CharacterCtrl>();
        camera.a_vRival = rival;

        // The opponent is three metres closer to the camera than the hero.
        Follow(otherUnitAt: Vector3.UnitZ * -3, HeightOfHero);

        game.Wait(3);

        // A hero who lies on the ground reaches this far towards the camera.
        var headOfLyingRival = rival.Owner.Position - Vector3.UnitZ * HeightOfHero;

        // That is in the lower half of the screen, but not below its edge.
        Assert.InRange(PlaceInView(headOfLyingRival).Y, 0.1f, 0.5f);
    }

    [Fact]
    public void The_camera_moves_around_a_giant_that_hides_the_hero_but_not_while_the_player_holds_a_direction()
    {
        camera.a_vGaugeTarget = other;

        // The giant stands between the camera and the hero.
        Follow(otherUnitAt: Vector3.UnitZ * -2.5f, HeightOfBoss);
        var joystick = new SceneObject("joystick").Add<KQ_JoystickCtrl>();
        var stick = new KQ_Netstick();
        stick.ResetJoystickCtrl(joystick);
        stick.ResetCamera(camera);

        // While the player holds "up", camera and hero keep their direction.
        HoldStickForFiveSeconds(Vector2.UnitY);
        Assert.Equal(0, DirectionOfCamera(), 0.1f);
        Assert.Equal(0, DirectionOfStick(), 0.1f);

        // Now the camera moves aside, until the giant is beside the hero. The stick still means the old direction.
        HoldStickForFiveSeconds(Vector2.Zero);
        float newDirection = DirectionOfCamera();
        float giantFromMiddleOfScreen = MathF.Abs(PlaceInView(other.Owner.Position).X - 0.5f);
        Assert.InRange(giantFromMiddleOfScreen, 0.1f, 0.4f);
        Assert.Equal(0, DirectionOfStick(), 0.1f);

        // The next push of the stick is as seen from the new place.
        HoldStickForFiveSeconds(Vector2.UnitY);
        Assert.Equal(newDirection, DirectionOfStick(), 0.1f);
        Assert.Equal(newDirection, DirectionOfCamera(), 0.1f);

        float DirectionOfCamera() => Rotations.Bearing(camera.Owner.Forward);

        float DirectionOfStick() =>
            Rotations.Bearing(Vector3.Transform(Vector3.UnitZ, stick.GetDIR(hero.Owner.Position)));

        void HoldStickForFiveSeconds(Vector2 direction)
        {
            joystick.UpdateDIR(direction * joystick.m_fBound, bJoystick: true);
            for (int frame = 0; frame < 300; frame++)
            {
                stick.OnUPDATE(null, hero);
                game.Step();
            }
        }
    }

    /// <summary>
    /// At first, the camera looks at the centre, in the direction of 90 degrees. Its usual direction is 10 degrees.
    /// </summary>
    [Theory]
    [InlineData(true, 90)]
    [InlineData(false, 10)]
    public void A_camera_that_leaves_the_centre_keeps_its_direction_or_turns_to_its_usual_one(
        bool keepsDirection,
        float expectedDirection
    )
    {
        const float directionOfCentre = 90;
        LookAtCentre(Vector3.UnitX * 10, usualDirection: 10);
        game.Step();

        // From now on, the camera only follows the hero.
        camera.ResetKeepDIR(keepsDirection);
        camera.ToFreeTYPE();

        // The camera turns slowly.
        game.Step(2);
        Assert.Equal(directionOfCentre, camera.Owner.Euler.Y, 3f);
        game.Wait(1.1f);
        Assert.Equal(expectedDirection, camera.Owner.Euler.Y, 0.01f);
    }

    /// <summary>Lets the camera follow the hero and look at the centre of a field.</summary>
    private void LookAtCentre(Vector3 centre, float usualDirection = 0)
    {
        other.Owner.Position = centre;
        camera.InitCamera(KQ_CamTYPE.centered, other, 30, usualDirection, 0);
        camera.SetCamTarget(hero);
    }

    /// <summary>Lets the camera follow the hero, and places the other unit.</summary>
    private void Follow(Vector3 otherUnitAt, float heightOfOther)
    {
        other.Owner.Position = otherUnitAt;
        foreach (var unit in other.Owner.FindAll<KQ_UnitBase>())
            unit.m_fHeight = heightOfOther;
        camera.InitCamera(KQ_CamTYPE.free, null, 34, 0, 0);
        camera.SetCamTarget(hero);
        camera.Owner.Add<Camera>();
    }

    /// <summary>
    /// Returns where a point is on the screen: from 0 at the left to 1 at the right, and from 0 at the bottom to 1 at
    /// the top.
    /// </summary>
    private Vector3 PlaceInView(Vector3 point) => camera.Owner.Get<Camera>()!.WorldToViewport(point);

    private static Vector3 TopOf(KQ_UnitBase unit) => unit.Owner.Position + Vector3.UnitY * unit.m_fHeight;

    private sealed class DeadUnit : KQ_UnitBase
    {
        public override bool IsDead() => true;
    }
}
