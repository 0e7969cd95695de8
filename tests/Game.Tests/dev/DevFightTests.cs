namespace Orvane.Game.Tests;

public class DevFightTests
{
    [Fact]
    public void TheCrowdCarriesItsFullLoadWithoutGarbage()
    {
        using var game = new GameClient();
        var figure = TestModels.Figure(TestModels.Slide("attack", 0.6f, 0, 1, (0.2f, "EnableWeapon(0)"), (0.4f, "DisableWeapon(0)")));
        game.GoTo("dev_crowd");
        game.Step(2);
        var fight = Scenes.Find<DevFight>()!;
        fight.Fighters.ForEach(fighter => fighter.Animator.Model = figure);

        Assert.Equal(40, fight.Fighters.Count);
        Assert.InRange(Scenes.FindAll<Sprite>().Count, 150, 170);
        Assert.Equal(60, Scenes.FindAll<Label>().Count);
        Assert.Equal(0, game.BytesOfFrames(900));
        Assert.True(fight.Blows > 100, $"{fight.Blows} blows");
    }
}
