namespace Orvane.Game.Tests;

public sealed class SoundTests : IDisposable
{
    private readonly ControlsClient game = new();
    private readonly Ears ears = new();

    public SoundTests() => Sounds.Output = ears;

    private string[] Heard => [.. ears.Heard.Select(clip => clip.Name)];

    public void Dispose() => game.Dispose();

    [Fact]
    public void A_window_plays_its_opening_sound_but_not_while_its_screen_is_set_up()
    {
        var window = game.Make("""<ui><window size="300 200" titleText="" /></ui>""");
        window.SetActive(false);
        game.Wait(1);
        Assert.Empty(Heard);

        window.SetActive(true);
        game.Wait(1);
        Assert.Equal(["ui_open"], Heard);
    }

    [Fact]
    public void Light_footsteps_use_the_sound_of_the_ground_and_heavy_ones_their_own()
    {
        var feet = game.Make("<object><ClipSounds /></object>").Get<ClipSounds>()!;
        feet.PlaySound("step_grass_2");
        var ground = game.Make("""<object><FootstepSounds steps="step_snow_1 step_snow_2" /></object>""");
        Array.ForEach(["step_grass_1", "step_heavy", "step_grass_3"], feet.PlaySound);
        ground.SetActive(false);
        feet.PlaySound("step_grass_1");
        Assert.Equal(["step_grass_2", "step_snow_2", "step_heavy", "step_snow_2", "step_grass_1"], Heard);
    }

    [Fact]
    public void The_crowd_reacts_to_a_hero_death_and_only_a_bigger_event_interrupts_its_sound()
    {
        Spectators.Cheer(CheerReason.Death);
        var row = game.Make("<object><Spectators /></object>");
        Assert.InRange(Highest(), 0, 0.1f);
        game.Stage.Start(game.Hero.OnDIE());
        Assert.InRange(Highest(), 0.15f, 0.5f);
        Array.ForEach([CheerReason.Hit, CheerReason.Death, CheerReason.Victory, CheerReason.Death], Spectators.Cheer);
        Assert.Equal(
            ["crowd_fall", "crowd_victory"],
            Heard.Where(name => name.StartsWith("crowd", StringComparison.Ordinal))
        );

        float Highest() =>
            Enumerable
                .Range(0, 60)
                .Max(_ =>
                {
                    game.Step();
                    return row.LocalPosition.Y;
                });
    }
}
