namespace Orvane.Game.Tests;

public sealed class EnemiesInViewTests : IDisposable
{
    private readonly StageClient game = new();

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData(1280, 5, -1)]
    [InlineData(960, 4, -1)]
    [InlineData(1680, 4.4f, -1.3f)]
    [InlineData(1280, -1, -6)]
    [InlineData(1280, 3, -5)]
    [InlineData(1280, -3.7f, -3.3f)]
    public void The_camera_reveals_enemies_hidden_by_controls_or_the_screen_edge_and_then_stays_still(
        int width,
        float aside,
        float ahead
    )
    {
        Screen.Resize(width, 720);
        var (hero, view) = (game.Stage.a_vMainChar!, game.Stage.a_vCamera3D!.Owner.Get<Camera>()!);
        var (right, forward) = (view.Owner.Right, Vector3.Normalize(view.Owner.Forward with { Y = 0 }));
        game.Stage.a_vJoystickCtrl!.ResetStickFixed(true);
        var buttons = game
            .Stage.a_vGameUIs!.FindAll<Button>()
            .ConvertAll(button => button.Owner)
            .Append(game.Stage.a_vJoystickCtrl.a_vFixedStick!)
            .Select(button => button.Get<Widget>()!.ScreenBounds)
            .ToList();

        // The first enemy is visible from the beginning.
        var foes = ((Vector2[])[new(0, 3), new(aside, ahead), new(aside + 1, ahead - 0.5f)])
            .Select(
                (place, i) =>
                {
                    var foe = new SceneObject("foe")
                    {
                        Position = hero.Owner.Position + right * place.X + forward * place.Y,
                    }.Add<Foe>();
                    (foe.m_fHeight, game.Stage.a_dicUNIT[90 + i]) = (1.6f, foe);
                    return foe;
                }
            )
            .ToList();
        Assert.Contains(foes, IsUnseen);
        game.Wait(3);
        Assert.DoesNotContain(foes, IsUnseen);

        Sway();
        Sway();
        var rest = view.Owner.Position;
        Sway();
        Assert.Equal(0, Vector3.Distance(rest, view.Owner.Position), 0.1f);

        bool IsUnseen(KQ_UnitBase foe)
        {
            var seen = view.WorldToViewport(foe.Owner.Position + Vector3.UnitY * 0.8f);
            var point = Screen.FromViewport(new Vector2(seen.X, seen.Y));
            return !Screen.Bounds.Contains(point) || buttons.Exists(button => button.Contains(point));
        }

        void Sway()
        {
            foreach (float way in (float[])[0.4f, -0.4f, -0.4f, 0.4f])
            {
                foes.ForEach(foe => foe.Owner.Position += (right + forward) * way);
                game.Wait(0.5f);
            }
        }
    }

    [Theory]
    [InlineData(-3)]
    [InlineData(-5)]
    [InlineData(-7.5f)]
    public void A_giants_head_stays_clear_of_the_gauges_even_with_an_archer_behind_the_hero(float archer)
    {
        var giant = Place(90, 3, height: 4.5f);
        game.Stage.a_vCamera3D!.a_vGaugeTarget = giant;
        var behind = Place(91, archer);
        game.Wait(4);

        Assert.InRange(Seen(giant, 4.5f).Y, 0.5f, 0.87f);
        Assert.InRange(Seen(behind, 0.8f).Y, 0, 0.5f);
    }

    [Fact]
    public void A_distant_enemy_left_behind_does_not_keep_the_next_one_out_of_view()
    {
        var former = Place(90, -13);
        game.Wait(3);
        Assert.True(IsInView(former));

        former.Owner.Position -= Ahead * 40;
        game.Wait(3);
        var next = Place(91, -13);
        Assert.False(IsInView(next));
        game.Wait(3);
        Assert.True(IsInView(next));

        bool IsInView(KQ_UnitBase foe) => Seen(foe, 0.8f) is { Z: > 0, X: > 0 and < 1, Y: > 0 and < 1 };
    }

    private Vector3 Ahead => Vector3.Normalize(game.Stage.a_vCamera3D!.Owner.Forward with { Y = 0 });

    private Foe Place(int id, float ahead, float height = 1.6f)
    {
        var foe = new SceneObject("foe")
        {
            Position = game.Stage.a_vMainChar!.Owner.Position + Ahead * ahead,
        }.Add<Foe>();
        (foe.m_fHeight, game.Stage.a_dicUNIT[id]) = (height, foe);
        return foe;
    }

    private Vector3 Seen(KQ_UnitBase unit, float height) =>
        game.Stage.a_vCamera3D!.Owner.Get<Camera>()!.WorldToViewport(unit.Owner.Position + Vector3.UnitY * height);

    private sealed class Foe : KQ_AnimatableUnit
    {
        public override KQ_RelationType GetRelationType() => KQ_RelationType.enemy;

        public override KQ_RelationType GetRelationType(KQ_UnitBase? vUnit) => KQ_RelationType.enemy;

        public override bool CanAttack() => true;
    }
}
