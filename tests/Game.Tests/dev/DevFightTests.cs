/*
 * Runs the scene dev_crowd with a recording sound output, and checks its object counts, the bytes
 * its frames allocate and its blows.
 */
namespace Orvane.Game.Tests;

public class DevFightTests
{
    [Fact]
    public void TheCrowdCarriesItsFullLoadWithoutGarbage()
    {
        using var game = new GameClient();
        var ears = new Ears();
        Sounds.Output = ears;
        game.GoTo("dev_crowd");
        game.Step(2);
        var fight = Scenes.Find<DevFight>()!;

        Assert.Equal(40, fight.Fighters.Count);
        Assert.InRange(Scenes.FindAll<Sprite>().Count, 150, 170);
        Assert.Equal(60, Scenes.FindAll<Label>().Count);
        Assert.Equal(0, game.BytesOfFrames(900));
        // Zero bytes would prove little if nobody fought, so blows and a goblin's cry are required
        // too.
        Assert.True(fight.Blows > 100, $"{fight.Blows} blows");
        Assert.Contains(Assets.Find<SoundClip>("goblin_hurt"), ears.Heard);
    }
}
