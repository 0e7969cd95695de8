namespace Orvane.Game.Tests;

/// <summary>Tests how the camera shows the hero after a victory or a death.</summary>
public sealed class HeroCloseUpTests : IDisposable
{
    private readonly StageClient game = new();

    private KQ_CharacterCtrl Hero => game.Stage.a_vMainChar!;

    private SceneObject CameraObject => game.Stage.a_vCamera3D!.Owner;

    public void Dispose() => game.Dispose();

    [Fact]
    public void The_victory_camera_keeps_its_direction_if_nothing_blocks_the_view_of_the_hero()
    {
        Assert.False(DoesCameraTurn(after: ShowVictory));
    }

    [Fact]
    public void The_victory_camera_turns_until_nothing_blocks_the_view_of_the_hero()
    {
        AddWallInFrontOfHero();

        Assert.True(DoesCameraTurn(after: ShowVictory));

        var middleOfHero = Hero.Owner.Position + Vector3.UnitY;
        Assert.True(Scenery.HasLineOfSight(CameraObject.Position, middleOfHero));
    }

    [Fact]
    public void The_death_camera_turns_if_an_enemy_is_between_it_and_the_hero()
    {
        AddEnemy(isBehindHero: false);

        Assert.True(DoesCameraTurn(after: ShowDeath));
    }

    [Fact]
    public void The_death_camera_keeps_its_direction_if_the_enemy_is_behind_the_hero()
    {
        AddEnemy(isBehindHero: true);

        Assert.False(DoesCameraTurn(after: ShowDeath));
    }

    private bool DoesCameraTurn(Action after)
    {
        float directionBefore = CameraObject.Euler.Y;
        after();
        game.Wait(3);
        return MathF.Abs(CameraObject.Euler.Y - directionBefore) > 1;
    }

    private void ShowVictory()
    {
        var closeUp = Hero.Owner.Add<HeroCloseUp>();
        closeUp.Start(closeUp.ShowWinner());
    }

    private void ShowDeath()
    {
        Hero.SetHP(0);
        var closeUp = Hero.Owner.Add<HeroCloseUp>();
        closeUp.Start(closeUp.ShowLoser());
    }

    /// <summary>Adds a wall between the camera and the hero.</summary>
    private void AddWallInFrontOfHero()
    {
        var wall = new SceneObject("wall") { Position = Hero.Owner.Position + new Vector3(0, 1, -2) };
        wall.Add(new MeshRenderer { Mesh = new Mesh(new MeshChunk(0, TestModels.Square(3, Colour.White))) });
    }

    /// <summary>Adds an enemy one metre behind the hero, as the camera sees it, or in front of the hero.</summary>
    private void AddEnemy(bool isBehindHero)
    {
        var awayFromCamera = Vector3.Normalize(CameraObject.Forward with { Y = 0 });
        var place = Hero.Owner.Position + (isBehindHero ? awayFromCamera : -awayFromCamera);
        game.Stage.a_dicUNIT.Add(9, new SceneObject("enemy") { Position = place }.Add<KQ_AnimatableUnit>());
    }
}
