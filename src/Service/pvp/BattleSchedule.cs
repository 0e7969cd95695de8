namespace Orvane.Service;

/// <summary>
/// The timetable in the form of <see cref="KQ_BattleSchedule"/>, which a client is sent after every room login.
/// </summary>
internal static class BattleSchedule
{
    /// <summary>In the order of <see cref="KQ_BattleScheduleType"/>.</summary>
    private static readonly (string Name, string Phase, bool EveryOtherHour)[] Entries =
    [
        ("battlefield", "start", true),
        ("plunder", "Plunder", false),
        ("trial", "start", true),
        ("freefight", "start", false),
    ];

    public static CS_BATTLESCHEDULE_ACK Of(LocalService service)
    {
        var schedule = new CS_BATTLESCHEDULE_ACK();
        foreach (var (name, phase, everyOtherHour) in Entries)
        {
            var row = service.Timetable.Row(name, phase);
            var start = row.RunningOrNextAt(service.Now).Start;
            schedule.iStart.Add(
                everyOtherHour ? start.Minute * 60 * 10 + start.Hour % 2 : (int)start.TimeOfDay.TotalSeconds
            );
            schedule.iDuration.Add(
                (int)(row.Length + (name == FieldHours.BattlefieldName ? ExtraTime(service) : default)).TotalSeconds
            );
        }

        return schedule;
    }

    /// <summary>All free fights of a day, in seconds after midnight.</summary>
    public static CS_MELEESTARTTIME_ACK RoundsOf(LocalService service)
    {
        var (row, rounds) = (service.Timetable.Row(FieldHours.FreeFightName, "start"), new CS_MELEESTARTTIME_ACK());
        for (var start = row.Offset; start.TotalDays < 1; start += row.Period)
        {
            rounds.iStart.Add((int)start.TotalSeconds);
            rounds.iDuration.Add((int)row.Length.TotalSeconds);
        }

        return rounds;
    }

    /// <summary>A battlefield's window includes it.</summary>
    public static TimeSpan ExtraTime(LocalService service) =>
        service.Timetable.Row(FieldHours.BattlefieldName, nameof(KQ_BattleStatusType.addition)).Length;
}
