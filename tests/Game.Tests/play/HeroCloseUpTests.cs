namespace Orvane.Game.Tests;

public sealed class HeroCloseUpTests
{
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_victory_camera_turns_only_if_something_blocks_the_view_of_the_hero(bool walled)
    {
        using var game = new StageClient();
        var (hero, camera) = (game.Stage.a_vMainChar!.Owner, game.Stage.a_vCamera3D!.Owner);
        float before = camera.Euler.Y;
        if (walled)
        {
            var wall = new SceneObject("wall") { Position = hero.Position + new Vector3(0, 1, -2) };
            wall.Add(new MeshRenderer { Mesh = new Mesh(new MeshChunk(0, TestModels.Square(3, Colour.White))) });
        }

        var closeUp = hero.Add<HeroCloseUp>();
        closeUp.Start(closeUp.ShowWinner());
        game.Wait(3);

        Assert.Equal(walled, MathF.Abs(camera.Euler.Y - before) > 1);
        Assert.True(Scenery.HasLineOfSight(camera.Position, hero.Position + Vector3.UnitY));
    }

    [Theory]
    [InlineData(-1)]
    [InlineData(1)]
    public void The_death_camera_turns_if_an_enemy_blocks_the_view_of_the_hero(float ahead)
    {
        using var game = new StageClient();
        var (hero, camera) = (game.Stage.a_vMainChar!, game.Stage.a_vCamera3D!.Owner);
        float before = camera.Euler.Y;
        var way = Vector3.Normalize(camera.Forward with { Y = 0 });
        var foe = new SceneObject("foe") { Position = hero.Owner.Position + way * ahead }.Add<KQ_AnimatableUnit>();
        game.Stage.a_dicUNIT.Add(9, foe);
        hero.SetHP(0);

        var closeUp = hero.Owner.Add<HeroCloseUp>();
        closeUp.Start(closeUp.ShowFallen());
        game.Wait(3);

        Assert.Equal(ahead < 0, MathF.Abs(camera.Euler.Y - before) > 1);
    }
}
