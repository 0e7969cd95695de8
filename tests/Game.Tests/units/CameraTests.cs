namespace Orvane.Game.Tests;

/// <summary>
/// Tests where the camera looks. It follows a hero in the middle of an empty scene. Usually it is south of the hero and
/// looks to the north, which is the positive Z direction.
/// </summary>
public sealed class CameraTests : IDisposable
{
    private const float DistanceOfCamera = 10;

    /// <summary>The angle at which the camera usually looks down, in degrees.</summary>
    private const float UsualPitch = 30;

    /// <summary>How long the camera needs to turn to another direction.</summary>
    private const float SecondsToTurn = 1;

    // Directions in degrees.
    private const float North = 0;
    private const float East = 90;

    private readonly TestClient game = new();
    private readonly KQ_UnitBase hero = new SceneObject("hero").Add<KQ_UnitBase>();
    private readonly KQ_CameraCtrl camera = new SceneObject("camera").Add(
        new KQ_CameraCtrl
        {
            m_fDistance = DistanceOfCamera,
            m_fPitchStart = 5,
            m_fPitchLength = 10,
            m_fWarpTime = SecondsToTurn,
        }
    );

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

    [Fact]
    public void A_free_camera_follows_the_hero_at_a_fixed_distance_and_angle()
    {
        camera.InitCamera(KQ_CamTYPE.free, vCenter: null, UsualPitch, East, fCenterDIR: 0);
        camera.SetCamTarget(hero);
        game.Step();

        hero.Owner.Position = new Vector3(7, 1, -4);
        game.Step();

        Assert.Equal(DistanceOfCamera, Vector3.Distance(camera.Owner.Position, hero.a_vCamTarget), 0.01f);
        Assert.Equal(UsualPitch, camera.Owner.Euler.X, 0.01f);
        Assert.Equal(East, camera.Owner.Euler.Y, 0.01f);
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

    /// <summary>Lets the camera follow the hero and look at the centre of a field.</summary>
    /// <param name="eastOfHero">Metres from the hero to the centre.</param>
    /// <param name="usualDirection">Direction of the camera if it does not look at a centre.</param>
    private void LookAtCentre(float eastOfHero, float usualDirection = North)
    {
        var centre = new SceneObject("centre") { Position = Vector3.UnitX * eastOfHero }.Add<KQ_UnitBase>();
        camera.InitCamera(KQ_CamTYPE.centered, centre, UsualPitch, usualDirection, fCenterDIR: 0);
        camera.SetCamTarget(hero);
    }
}
