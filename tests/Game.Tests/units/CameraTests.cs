namespace Orvane.Game.Tests;

public sealed class CameraTests : IDisposable
{
    private readonly TestClient game = new();
    private readonly KQ_UnitBase hero = new SceneObject("hero").Add<KQ_UnitBase>();
    private readonly KQ_UnitBase centre = new SceneObject("centre").Add<KQ_UnitBase>();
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

    [Theory]
    [InlineData(3, 39)]
    [InlineData(10, 30)]
    [InlineData(20, 21)]
    public void A_centred_camera_looks_past_the_hero_and_tilts_less_with_distance(float distance, float pitch)
    {
        Assert.False(camera.Owner.Active);
        centre.Owner.Position = Vector3.UnitX * distance;
        camera.InitCamera(KQ_CamTYPE.centered, centre, 30, 0, 0);
        camera.SetCamTarget(hero);
        game.Step();

        Assert.Equal(pitch, camera.Owner.Euler.X, 0.01f);
        Assert.Equal(90, camera.Owner.Euler.Y, 0.01f);
    }

    [Theory]
    [InlineData(3)]
    [InlineData(12)]
    [InlineData(22)]
    public void The_camera_shows_a_boss_ahead_up_to_the_head_and_the_hero_down_to_the_feet(float distance)
    {
        var view = ViewOf(camera.a_vGaugeTarget = centre, 3.5f, Vector3.UnitZ * distance);
        game.Wait(3);

        // The control buttons are at the bottom of the screen, and the health bars are at the top.
        Assert.InRange(view.WorldToViewport(hero.Owner.Position).Y, 0.18f, 0.5f);
        Assert.InRange(view.WorldToViewport(centre.Owner.Position + Vector3.UnitY * 3.5f).Y, 0.5f, 0.87f);
    }

    [Fact]
    public void The_camera_keeps_a_dead_boss_in_view_until_it_disappears()
    {
        var chief = centre.Owner.Add<Corpse>();
        var view = ViewOf(camera.a_vGaugeTarget = chief, 3.5f, Vector3.UnitZ * 6);
        game.Wait(3);
        Assert.InRange(view.WorldToViewport(chief.Owner.Position + Vector3.UnitY * 3.5f).Y, 0.5f, 0.87f);

        var before = camera.Owner.Position;
        chief.Owner.SetActive(false);
        game.Wait(3);
        Assert.True(Vector3.Distance(before, camera.Owner.Position) > 0.5f);
    }

    [Theory]
    [InlineData(15.5f)]
    [InlineData(-15.5f)]
    public void The_camera_shows_a_distant_enemy_and_keeps_the_hero_clear_of_lists_and_buttons(float distance)
    {
        var view = ViewOf(camera.a_vRival = centre, 1.8f, Vector3.UnitX * distance);
        game.Wait(3);

        Assert.InRange(view.WorldToViewport(hero.Owner.Position).X, 0.25f, 0.75f);
        Assert.InRange(view.WorldToViewport(centre.Owner.Position).X, 0.05f, 0.95f);
    }

    [Theory]
    [InlineData(11, 0.74f)]
    [InlineData(-11, 0.26f)]
    [InlineData(3, 0.5f)]
    public void The_camera_shows_more_ground_than_stands_when_the_hero_fights_at_the_arena_wall(
        float east,
        float heroAt
    )
    {
        hero.Owner.Position = Vector3.UnitX * east;
        var view = ViewOf(camera.a_vRival = centre, 1.8f, new Vector3(east, 0, 2));
        game.Wait(3);

        Assert.Equal(heroAt, view.WorldToViewport(hero.Owner.Position).X, 0.05f);
    }

    [Fact]
    public void The_camera_shows_both_duelling_heroes_even_if_the_nearer_one_is_knocked_down()
    {
        var rival = centre.Owner.Add<KQ_CharacterCtrl>();
        var view = ViewOf(camera.a_vRival = rival, 1.8f, Vector3.UnitZ * -3);
        game.Wait(3);

        Assert.InRange(view.WorldToViewport(rival.Owner.Position - Vector3.UnitZ * 1.8f).Y, 0.1f, 0.5f);
    }

    [Fact]
    public void The_camera_moves_around_a_giant_that_hides_the_hero_without_changing_a_held_direction()
    {
        var view = ViewOf(camera.a_vGaugeTarget = centre, 3.5f, Vector3.UnitZ * -2.5f);
        var (joystick, stick) = (new SceneObject("stick").Add<KQ_JoystickCtrl>(), new KQ_Netstick());
        stick.ResetJoystickCtrl(joystick);
        stick.ResetCamera(camera);

        Assert.Equal(0, Facing(Vector2.UnitY), 0.1f);
        Assert.Equal(0, Bearing(), 0.1f);
        Assert.Equal(0, Facing(Vector2.Zero), 0.1f);
        Assert.InRange(MathF.Abs(view.WorldToViewport(centre.Owner.Position).X - 0.5f), 0.1f, 0.4f);
        float seen = Bearing();
        Assert.Equal(seen, Facing(Vector2.UnitY), 0.1f);
        Assert.Equal(seen, Bearing(), 0.1f);

        float Bearing() => Rotations.Bearing(camera.Owner.Forward);

        float Facing(Vector2 held)
        {
            joystick.UpdateDIR(held * joystick.m_fBound, true);
            for (int frame = 0; frame < 300; frame++)
            {
                stick.OnUPDATE(null, hero);
                game.Step();
            }

            return Rotations.Bearing(Vector3.Transform(Vector3.UnitZ, stick.GetDIR(hero.Owner.Position)));
        }
    }

    [Theory]
    [InlineData(true, 90)]
    [InlineData(false, 10)]
    public void A_freed_camera_turns_to_its_own_direction_or_keeps_the_current_one(bool keeps, float yaw)
    {
        centre.Owner.Position = Vector3.UnitX * 10;
        camera.InitCamera(KQ_CamTYPE.centered, centre, 30, 10, 0);
        camera.SetCamTarget(hero);
        game.Step();

        camera.ResetKeepDIR(keeps);
        camera.ToFreeTYPE();
        game.Step(2);
        Assert.Equal(90, camera.Owner.Euler.Y, 3f);
        game.Wait(1.1f);
        Assert.Equal(yaw, camera.Owner.Euler.Y, 0.01f);
    }

    /// <summary>Returns a free camera that follows the hero, and moves the other unit to the given place.</summary>
    private Camera ViewOf(KQ_UnitBase other, float height, Vector3 place)
    {
        (hero.m_fHeight, other.m_fHeight, other.Owner.Position) = (1.8f, height, place);
        camera.InitCamera(KQ_CamTYPE.free, null, 34, 0, 0);
        camera.SetCamTarget(hero);
        return camera.Owner.Add<Camera>();
    }

    private sealed class Corpse : KQ_UnitBase
    {
        public override bool IsDead() => true;
    }
}
