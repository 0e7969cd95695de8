namespace Orvane.Game.Tests;

/// <summary>
/// Tests which sounds the game plays. They go to <see cref="RecordingSpeaker"/> instead of a loudspeaker.
/// </summary>
public sealed class SoundTests : IDisposable
{
    // What the crowd shouts.
    private const string ShoutAtDeath = "crowd_fall";
    private const string ShoutAtVictory = "crowd_victory";

    private readonly ControlsClient game = new();
    private readonly RecordingSpeaker ears = new();

    public SoundTests() => Sounds.Output = ears;

    /// <summary>The names of all sounds so far.</summary>
    private List<string> PlayedSounds => [.. ears.PlayedSounds.Select(clip => clip.Name)];

    private IEnumerable<string> SoundsOfCrowd => PlayedSounds.Where(name => name.StartsWith("crowd"));

    public void Dispose() => game.Dispose();

    [Fact]
    public void A_window_plays_its_opening_sound_but_not_while_its_screen_is_set_up()
    {
        var window = game.CreateFromLayout("""<ui><window size="300 200" titleText="" /></ui>""");

        // A new window is visible. Many screens hide it at once, and show it when the player needs it.
        window.SetActive(false);
        game.Wait(1);
        Assert.Empty(PlayedSounds);

        window.SetActive(true);
        game.Wait(1);
        Assert.Equal(["ui_open"], PlayedSounds);
    }

    [Fact]
    public void Footsteps_sound_like_the_ground_of_the_scene()
    {
        var feet = game.CreateFromLayout("<object><ClipSounds /></object>").Get<ClipSounds>()!;
        game.CreateFromLayout("""<object><FootstepSounds steps="step_snow_1 step_snow_2" /></object>""");

        // Animations ask for steps on grass, but this scene has snow.
        feet.PlaySound("step_grass_1");

        // One of the two sounds for snow is drawn at random.
        Assert.StartsWith("step_snow", Assert.Single(PlayedSounds));
    }

    [Fact]
    public void Footsteps_sound_like_grass_while_the_snow_of_the_scene_is_hidden()
    {
        var feet = game.CreateFromLayout("<object><ClipSounds /></object>").Get<ClipSounds>()!;
        var snow = game.CreateFromLayout("""<object><FootstepSounds steps="step_snow_1 step_snow_2" /></object>""");
        snow.SetActive(false);

        feet.PlaySound("step_grass_1");

        Assert.Equal(["step_grass_1"], PlayedSounds);
    }

    [Fact]
    public void Heavy_footsteps_sound_the_same_on_any_ground()
    {
        var feet = game.CreateFromLayout("<object><ClipSounds /></object>").Get<ClipSounds>()!;
        game.CreateFromLayout("""<object><FootstepSounds steps="step_snow_1 step_snow_2" /></object>""");

        // There is snow on the ground, but only light steps sound like it.
        feet.PlaySound("step_heavy");

        Assert.Equal(["step_heavy"], PlayedSounds);
    }

    [Fact]
    public void The_crowd_jumps_when_a_hero_dies()
    {
        var spectators = game.CreateFromLayout("<object><Spectators /></object>");

        // Without an event, the spectators only sway a little.
        Assert.InRange(HighestMetresInOneSecond(), 0, 0.1f);

        LetHeroDie();

        Assert.InRange(HighestMetresInOneSecond(), 0.15f, 0.5f);

        float HighestMetresInOneSecond()
        {
            float highest = 0;
            for (int frame = 0; frame < 60; frame++)
            {
                game.Step();
                highest = Math.Max(highest, spectators.LocalPosition.Y);
            }

            return highest;
        }
    }

    [Fact]
    public void The_crowd_shouts_when_a_hero_dies()
    {
        game.CreateFromLayout("<object><Spectators /></object>");
        game.Step();

        LetHeroDie();
        game.Wait(1);

        Assert.Equal([ShoutAtDeath], SoundsOfCrowd);
    }

    [Fact]
    public void Only_a_bigger_event_interrupts_the_sound_of_the_crowd()
    {
        game.CreateFromLayout("<object><Spectators /></object>");
        game.Step();

        // While the crowd shouts at a death, neither a hit nor another death matters.
        Spectators.Cheer(CheerReason.Death);
        Spectators.Cheer(CheerReason.Hit);
        Spectators.Cheer(CheerReason.Death);
        Assert.Equal([ShoutAtDeath], SoundsOfCrowd);

        // A victory is more exciting.
        Spectators.Cheer(CheerReason.Victory);
        Spectators.Cheer(CheerReason.Death);
        Assert.Equal([ShoutAtDeath, ShoutAtVictory], SoundsOfCrowd);
    }

    [Fact]
    public void Without_spectators_there_is_no_sound_of_a_crowd()
    {
        Spectators.Cheer(CheerReason.Death);

        Assert.Empty(SoundsOfCrowd);
    }

    private void LetHeroDie() => game.Stage.Start(game.Hero.OnDIE());
}
