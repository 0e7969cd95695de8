namespace Orvane.Game.Tests;

/// <summary>Tests that the camera moves so that players see their enemies.</summary>
public sealed class EnemiesInViewTests : IDisposable
{
    private readonly StageClient game = new();

    private KQ_UnitBase Hero => game.Stage.a_vMainChar!;

    private Camera View => game.Stage.a_vCamera3D!.Owner.Get<Camera>()!;

    private Vector3 Right => View.Owner.Right;

    /// <summary>The direction on the ground in which the camera looks.</summary>
    private Vector3 Ahead => Vector3.Normalize(View.Owner.Forward with { Y = 0 });

    public void Dispose() => game.Dispose();

    /// <summary>The hidden enemies are this far from the hero. Negative distances are to the left or behind.</summary>
    [Theory]
    [InlineData(1280, 5, -1)]
    [InlineData(960, 4, -1)]
    [InlineData(1680, 4.4f, -1.3f)]
    [InlineData(1280, -1, -6)]
    [InlineData(1280, 3, -5)]
    [InlineData(1280, -3.7f, -3.3f)]
    public void The_camera_reveals_enemies_hidden_by_controls_or_the_screen_edge_and_then_stays_still(
        int screenWidth,
        float metresToTheRight,
        float metresAhead
    )
    {
        Screen.Resize(screenWidth, 720);

        // A fixed stick is always on the screen, so it can hide an enemy like the buttons.
        game.Stage.a_vJoystickCtrl!.ResetStickFixed(isFixed: true);
        var controls = PlacesOfControls();
        var visibleEnemy = AddEnemy(metresAhead: 3);
        var hiddenEnemy = AddEnemy(metresAhead, metresToTheRight);
        var anotherEnemy = AddEnemy(metresAhead - 0.5f, metresToTheRight + 1);
        KQ_UnitBase[] enemies = [visibleEnemy, hiddenEnemy, anotherEnemy];

        // At first, the player cannot see all enemies.
        Assert.Contains(enemies, IsHidden);

        game.Wait(3);
        Assert.DoesNotContain(enemies, IsHidden);

        // Once the camera knows how far the enemies move, it stays still.
        MoveEnemiesToAndFro();
        MoveEnemiesToAndFro();
        var placeOfCamera = View.Owner.Position;
        MoveEnemiesToAndFro();
        Assert.InRange(Vector3.Distance(placeOfCamera, View.Owner.Position), 0, 0.1f);

        bool IsHidden(KQ_UnitBase enemy)
        {
            // The player must see the middle of an enemy.
            var place = Screen.FromViewport(PlaceInView(enemy, height: 0.8f).AsVector2());
            return !Screen.Bounds.Contains(place) || controls.Exists(control => control.Contains(place));
        }

        void MoveEnemiesToAndFro()
        {
            var direction = Right + Ahead;
            foreach (float metres in (float[])[0.4f, -0.4f, -0.4f, 0.4f])
            {
                Array.ForEach(enemies, enemy => enemy.Owner.Position += direction * metres);
                game.Wait(0.5f);
            }
        }
    }

    [Theory]
    [InlineData(3)]
    [InlineData(5)]
    [InlineData(7.5f)]
    public void The_head_of_a_giant_stays_below_the_health_bars_even_with_an_archer_behind_the_hero(
        float metresToArcher
    )
    {
        const float heightOfGiant = 4.5f;

        // The giant is the boss whose health is shown at the top of the screen.
        var giant = AddEnemy(metresAhead: 3, height: heightOfGiant);
        game.Stage.a_vCamera3D!.a_vGaugeTarget = giant;
        var archer = AddEnemy(metresAhead: -metresToArcher);

        game.Wait(4);

        // The view goes from 0 at the bottom to 1 at the top. The health bars are above 0.87.
        Assert.InRange(PlaceInView(giant, heightOfGiant).Y, 0.5f, 0.87f);
        Assert.InRange(PlaceInView(archer, height: 0.8f).Y, 0, 0.5f);
    }

    [Fact]
    public void A_distant_enemy_left_behind_does_not_keep_the_next_one_out_of_view()
    {
        // The enemy is 13 metres behind the hero. The camera moves back until the player sees it.
        var firstEnemy = AddEnemy(metresAhead: -13);
        game.Wait(3);
        Assert.True(IsInView(firstEnemy));

        // This enemy is left far behind. The next one appears where the first one was.
        firstEnemy.Owner.Position -= Ahead * 40;
        game.Wait(3);
        var nextEnemy = AddEnemy(metresAhead: -13);

        // The camera had gone back to its usual place. It needs a moment to show this enemy as well.
        Assert.False(IsInView(nextEnemy));

        game.Wait(3);
        Assert.True(IsInView(nextEnemy));

        bool IsInView(KQ_UnitBase enemy) =>
            PlaceInView(enemy, height: 0.8f) is { Z: > 0, X: > 0 and < 1, Y: > 0 and < 1 };
    }

    /// <summary>Returns where the buttons and the stick are on the screen.</summary>
    private List<Rect> PlacesOfControls()
    {
        var stick = game.Stage.a_vJoystickCtrl!.a_vFixedStick!;
        var buttons = game.Stage.a_vGameUIs!.FindAll<Button>().Select(button => button.Owner);
        return [.. buttons.Append(stick).Select(control => control.Get<Widget>()!.ScreenBounds)];
    }

    /// <summary>
    /// Adds an enemy that stands still, at a distance from the hero as the player sees it. Negative distances are
    /// behind the hero or to the left.
    /// </summary>
    private Enemy AddEnemy(float metresAhead, float metresToTheRight = 0, float height = 1.6f)
    {
        var place = Hero.Owner.Position + Ahead * metresAhead + Right * metresToTheRight;
        var enemy = new SceneObject("enemy") { Position = place }.Add(new Enemy { m_fHeight = height });
        int freeId = 90 + game.Stage.a_dicUNIT.Count;
        game.Stage.a_dicUNIT[freeId] = enemy;
        return enemy;
    }

    /// <summary>
    /// Returns where a point of the unit is in the camera's view, from 0 to 1 in both directions. Z is the distance
    /// from the camera.
    /// </summary>
    private Vector3 PlaceInView(KQ_UnitBase unit, float height) =>
        View.WorldToViewport(unit.Owner.Position + Vector3.UnitY * height);

    private sealed class Enemy : KQ_AnimatableUnit
    {
        public override KQ_RelationType GetRelationType() => KQ_RelationType.enemy;

        public override KQ_RelationType GetRelationType(KQ_UnitBase? vUnit) => KQ_RelationType.enemy;

        public override bool CanAttack() => true;
    }
}
