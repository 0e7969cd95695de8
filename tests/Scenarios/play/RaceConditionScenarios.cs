namespace Orvane.Scenarios;

/// <summary>Tests events that happen within a frame or two of each other.</summary>
public sealed class RaceConditionScenarios : IDisposable
{
    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void The_result_window_replaces_a_pause_window_opened_at_the_moment_of_victory()
    {
        var player = Paused();

        player.Stage.Start(player.Stage.ExitMission(null, null));

        player.WaitFor(() => player.Stage.a_vResultUI.OrNull()?.a_eResult == KQ_StageResult.Perfect);
        Assert.Equal(1, Time.Scale);
    }

    [Fact]
    public void Clicking_exit_just_after_resume_does_not_end_the_run()
    {
        var player = Paused();
        var window = player.Stage.a_vResultUI!;

        window.Resume();
        window.MissionStageExit();

        player.WaitFor(() => !window.Exists());
        Assert.False(player.Account.GetCharacterDB()!.m_bEarningsSubmitted);
    }

    [Fact]
    public void Points_and_keys_are_up_to_date_after_computer_sleep()
    {
        var player = scenario.StartInTown(
            prepare: (_, ledger) =>
            {
                foreach (
                    var type in (KQ_ResourceType[])
                        [KQ_ResourceType.adv_point, KQ_ResourceType.arena_key, KQ_ResourceType.Plunder_key]
                )
                {
                    ledger.Charge(type, ledger.AmountOf(type));
                }
            }
        );

        foreach (int minutes in (int[])[100, 500])
        {
            scenario.Advance(TimeSpan.FromMinutes(minutes));
            player.Step();
            player.AssertInSync();
        }
    }

    private Player Paused()
    {
        var player = scenario.StartHero(level: 10).EnterStage(StageIds.Adventure);
        player.WaitAndTap("pause", Player.FramesToAScene);
        player.WaitFor(() => player.CanTap("resume"));
        return player;
    }
}
