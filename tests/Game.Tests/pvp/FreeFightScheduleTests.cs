namespace Orvane.Game.Tests;

public sealed class FreeFightScheduleTests
{
    private const int SecondsOfHour = 3600;

    /// <summary>
    /// The list and the time of the next free fight come in two messages, and can differ by a few minutes.
    /// </summary>
    [Theory]
    [InlineData(13 * SecondsOfHour, 13 * SecondsOfHour)]
    [InlineData(13 * SecondsOfHour - 60, 13 * SecondsOfHour)]
    [InlineData(13 * SecondsOfHour, 13 * SecondsOfHour - 60)]
    public void The_schedule_marks_the_next_free_fight_also_at_a_full_hour(int listedStart, int nextStart)
    {
        using var game = new ScreenClient();
        int[] starts = [10 * SecondsOfHour, listedStart, 20 * SecondsOfHour];
        KQ_ResMGR.a_inst.a_iMeleeStart = starts;
        KQ_ResMGR.a_inst.a_iMeleeDuration = [600, 600, 600];
        AnnounceNext(game.Screen, nextStart);

        var schedule = game.Screen.AddPopup<KQ_FreeFightScheduleCtrl>(KQ_Constant.m_strFreefightSchedule)!;
        Assert.True(schedule.ResetCTRL());
        game.Step();

        var rows = schedule.Owner.FindAll<KQ_FreeFightSequenceCtrl>();
        Assert.Equal([false, true, false], rows.Select(row => row.m_vCurrentIcon.Active));
    }

    private static void AnnounceNext(KQ_UIBase screen, int start)
    {
        int[] starts = new int[(int)KQ_BattleScheduleType.count];
        int[] durations = new int[starts.Length];
        starts[(int)KQ_BattleScheduleType.melee] = start;
        durations[(int)KQ_BattleScheduleType.melee] = 600;
        screen.OnBattleSchedule(starts, durations);
    }
}
