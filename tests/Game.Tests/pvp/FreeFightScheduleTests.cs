namespace Orvane.Game.Tests;

public sealed class FreeFightScheduleTests
{
    private const int SecondsOfDay = 24 * 3600;
    private const int Duration = 600;

    /// <summary>
    /// The list of free fights and the time of the next one come in two messages, and can differ by a few minutes. In
    /// this test, this computer's clock shows a full hour between them.
    /// </summary>
    [Theory]
    [InlineData(-60, 60)]
    [InlineData(60, -60)]
    public void The_schedule_marks_the_next_free_fight_also_at_a_full_hour(int listed, int next)
    {
        using var game = new ScreenClient();
        int fullHour = SecondsUntilHour(13);
        int[] starts = [fullHour - 2 * 3600, fullHour + listed, fullHour + 2 * 3600];
        KQ_ResMGR.a_inst.a_iMeleeStart = starts;
        KQ_ResMGR.a_inst.a_iMeleeDuration = [Duration, Duration, Duration];
        AnnounceNext(game.Screen, start: fullHour + next);

        var schedule = game.Screen.AddPopup<KQ_FreeFightScheduleCtrl>(KQ_Constant.m_strFreefightSchedule)!;
        Assert.True(schedule.ResetCTRL());
        game.Step();

        var rows = schedule.Owner.FindAll<KQ_FreeFightSequenceCtrl>();
        Assert.Equal([false, true, false], rows.Select(row => row.m_vCurrentIcon.Active));
    }

    /// <summary>
    /// Returns the seconds from the service's midnight until the clock of this computer shows an hour.
    /// </summary>
    private static int SecondsUntilHour(int hour)
    {
        var serviceNow = KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.GetServerDateNow();
        var midnight = Time.DeviceNow - serviceNow.TimeOfDay;
        double seconds = (midnight.Date.AddHours(hour) - midnight).TotalSeconds;
        return ((int)Math.Round(seconds) + SecondsOfDay) % SecondsOfDay;
    }

    private static void AnnounceNext(KQ_UIBase screen, int start)
    {
        int[] starts = new int[(int)KQ_BattleScheduleType.count];
        int[] durations = new int[starts.Length];
        starts[(int)KQ_BattleScheduleType.melee] = start;
        durations[(int)KQ_BattleScheduleType.melee] = Duration;
        screen.OnBattleSchedule(starts, durations);
    }
}
