namespace Orvane.Scenarios;

/// <summary>Tests events that happen within a frame or two of each other.</summary>
public sealed class RaceConditionScenarios : IDisposable
{
    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void The_result_window_replaces_a_pause_window_opened_at_the_moment_of_victory()
    {
        var player = scenario.StartHero(level: 10).EnterStage(StageIds.Adventure).PauseStage();

        player.WinStage();

        player.WaitFor(() => player.HasWonStage);

        // The game is not paused any more.
        Assert.Equal(1, Time.Scale);
    }

    [Fact]
    public void Clicking_exit_just_after_resume_does_not_end_the_run()
    {
        var player = scenario.StartHero(level: 10).EnterStage(StageIds.Adventure).PauseStage();
        var window = player.Stage.a_vResultUI!;

        // Call what the two buttons call, because a test can't click twice in one frame.
        window.Resume();
        window.MissionStageExit();

        player.WaitFor(() => !window.Exists());

        // The end of a run would send what the hero has earned.
        Assert.False(player.HeroRecord.m_bEarningsSubmitted);
    }

    [Fact]
    public void Points_and_keys_that_refill_with_time_are_up_to_date_after_computer_sleep()
    {
        KQ_ResourceType[] refilling =
        [
            KQ_ResourceType.adv_point,
            KQ_ResourceType.arena_key,
            KQ_ResourceType.Plunder_key,
        ];

        // The player has used up all of them.
        var player = scenario.StartInTown(
            prepare: (hero, _) => Array.ForEach(refilling, type => hero.SetAmount(type, 0))
        );

        // After a short sleep, some are back. After a long one, all are.
        AssertGameAndServiceAgreeAfterSleep(TimeSpan.FromMinutes(100));
        AssertGameAndServiceAgreeAfterSleep(TimeSpan.FromMinutes(500));

        void AssertGameAndServiceAgreeAfterSleep(TimeSpan duration)
        {
            // The time passes without a single frame, as when the computer sleeps.
            scenario.AdvanceClock(duration);
            player.Step();
            player.AssertSameDataAsService();
        }
    }
}
