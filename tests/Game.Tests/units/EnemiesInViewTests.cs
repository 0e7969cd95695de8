namespace Orvane.Game.Tests;

/// <summary>Tests that the camera moves so that players see their enemies.</summary>
public sealed class EnemiesInViewTests : IDisposable
{
    /// <summary>Height in metres above the ground.</summary>
    private const float MiddleOfEnemy = 0.8f;

    private readonly StageClient game = new();

    private KQ_UnitBase Hero => game.Stage.a_vMainChar!;

    private Camera View => game.Stage.a_vCamera3D!.Owner.Get<Camera>()!;

    private Vector3 Right => View.Owner.Right;

    /// <summary>The direction on the ground in which the camera looks.</summary>
    private Vector3 Ahead => Vector3.Normalize(View.Owner.Forward with { Y = 0 });

    public void Dispose() => game.Dispose();

    [Theory]
    // A button hides one of the enemies. In other window sizes, the buttons are in other places.
    [InlineData(1280, 5, -1)]
    [InlineData(960, 4, -1)]
    [InlineData(1680, 4.4f, -1.3f)]
    // An enemy behind the hero is below the edge of the screen.
    [InlineData(1280, -1, -6)]
    [InlineData(1280, 3, -5)]
    [InlineData(1280, -3.7f, -3.3f)]
    public void The_camera_moves_until_it_shows_all_enemies_and_then_ignores_their_small_steps(
        int screenWidth,
        float metresToTheRight,
        float metresAhead
    )
    {
        Screen.Resize(screenWidth, 720);

        // This setting always shows the stick, so it can hide an enemy like the buttons.
        game.Stage.a_vJoystickCtrl!.ResetStickFixed(isFixed: true);

        // One enemy is in front of the hero. The two others are at a different place in each row.
        KQ_UnitBase[] enemies = [AddEnemy(metresAhead: 3), .. AddTwoEnemies(metresAhead, metresToTheRight)];
        Assert.Contains(enemies, IsHiddenByControlOrScreenEdge);

        game.Wait(3);
        Assert.DoesNotContain(enemies, IsHiddenByControlOrScreenEdge);

        // The enemies walk about, always the same way. The camera may still move until it can see all their steps.
        WalkToAndFro(enemies);
        WalkToAndFro(enemies);

        // From now on, it must rest, because a camera that always moves would disturb the player.
        var placeOfCamera = View.Owner.Position;
        WalkToAndFro(enemies);
        Near.Equal(placeOfCamera, View.Owner.Position, within: 0.1f);
    }

    /// <summary>
    /// To show an archer behind the hero, the camera could just look further down. But then the head of a giant in
    /// front of the hero would be behind the health bars at the top of the screen.
    /// </summary>
    [Theory]
    [InlineData(3)]
    [InlineData(5)]
    [InlineData(7.5f)]
    public void The_camera_shows_an_archer_behind_the_hero_and_still_keeps_a_giant_below_the_health_bars(
        float metresToArcher
    )
    {
        const float heightOfGiant = 4.5f;
        var giant = AddEnemy(metresAhead: 3, height: heightOfGiant);
        var archer = AddEnemy(metresAhead: -metresToArcher);

        // The giant is the boss, so one of the health bars belongs to it.
        game.Stage.a_vCamera3D!.a_vGaugeTarget = giant;

        game.Wait(4);

        // Heights on the screen, from 0 at the bottom to 1 at the top.
        const float bottom = 0;
        const float middle = 0.5f;
        const float healthBars = 0.87f;
        Assert.InRange(PlaceInView(giant, heightOfGiant).Y, middle, healthBars);
        Assert.InRange(PlaceInView(archer, MiddleOfEnemy).Y, bottom, middle);
    }

    /// <summary>
    /// If no enemy is near, the camera turns to a distant one. It can do so for only one enemy at a time, so it must
    /// forget those that are too far away.
    /// </summary>
    [Fact]
    public void The_camera_forgets_a_distant_enemy_left_behind_and_turns_to_the_next()
    {
        // The camera needs a moment to show an enemy who is 13 metres behind the hero.
        var firstEnemy = AddEnemy(metresAhead: -13);
        Assert.False(IsInView(firstEnemy));
        game.Wait(3);
        Assert.True(IsInView(firstEnemy));

        // Now this enemy is left far behind, and the camera returns to its usual place.
        firstEnemy.Owner.Position -= Ahead * 40;
        game.Wait(3);

        // The next enemy appears where the first one was.
        var nextEnemy = AddEnemy(metresAhead: -13);
        Assert.False(IsInView(nextEnemy));
        game.Wait(3);
        Assert.True(IsInView(nextEnemy));
    }

    /// <summary>Returns true if the player cannot see the middle of an enemy.</summary>
    private bool IsHiddenByControlOrScreenEdge(KQ_UnitBase enemy)
    {
        var place = Screen.FromViewport(PlaceInView(enemy, MiddleOfEnemy).AsVector2());
        return !Screen.Bounds.Contains(place) || PlacesOfControls().Exists(control => control.Contains(place));
    }

    /// <summary>Returns true if the middle of an enemy is on the screen.</summary>
    private bool IsInView(KQ_UnitBase enemy) =>
        PlaceInView(enemy, MiddleOfEnemy) is { Z: > 0, X: > 0 and < 1, Y: > 0 and < 1 };

    private void WalkToAndFro(KQ_UnitBase[] enemies)
    {
        var direction = Right + Ahead;
        foreach (float metres in (float[])[0.4f, -0.4f, -0.4f, 0.4f])
        {
            Array.ForEach(enemies, enemy => enemy.Owner.Position += direction * metres);
            game.Wait(0.5f);
        }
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

    /// <summary>Adds an enemy, and another one that is a little closer and further to the right.</summary>
    private Enemy[] AddTwoEnemies(float metresAhead, float metresToTheRight) =>
        [AddEnemy(metresAhead, metresToTheRight), AddEnemy(metresAhead - 0.5f, metresToTheRight + 1)];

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
