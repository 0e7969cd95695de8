namespace Orvane.Service;

/// <summary>
/// Creates the messages that tell clients when modes are open. The values are those that the client's
/// <see cref="KQ_BattleSchedule"/> reads.
/// </summary>
internal static class BattleSchedule
{
    /// <summary>
    /// The modes in the order of <see cref="KQ_BattleScheduleType"/>, each with its rows in the timetable.
    /// </summary>
    private static readonly (string Name, string Phase, bool IsEveryOtherHour)[] Modes =
    [
        ("battlefield", "start", true),
        ("plunder", "Plunder", false),
        ("trial", "start", true),
        ("freefight", "start", false),
    ];

    /// <summary>
    /// Creates the message that tells a client when each mode opens next, or has opened if it is open now.
    /// </summary>
    public static CS_BATTLESCHEDULE_ACK CreateMessage(LocalService service)
    {
        var message = new CS_BATTLESCHEDULE_ACK();
        foreach (var (name, phase, isEveryOtherHour) in Modes)
        {
            var row = service.Timetable.GetRow(name, phase);
            var start = row.CurrentOrNextOccurrenceAt(service.Now).Start;
            var length = row.Length;

            // A battlefield stays open a little longer, until its last boss is defeated. Clients count this time too.
            if (name == FieldHours.BattlefieldName)
                length += GetTimeForLastBoss(service);

            // Clients work out all openings of a day. If a mode opens every other hour, they need the minute, and
            // whether the hours are even or odd. Otherwise, they need the time of day in seconds.
            int startValue = isEveryOtherHour ? EncodeMinuteAndParity(start) : (int)start.TimeOfDay.TotalSeconds;
            message.iStart.Add(startValue);
            message.iDuration.Add((int)length.TotalSeconds);
        }

        return message;
    }

    /// <summary>Creates the message with all free fights of a day, in seconds after midnight.</summary>
    public static CS_MELEESTARTTIME_ACK CreateFreeFightMessage(LocalService service)
    {
        var row = service.Timetable.GetRow(FieldHours.FreeFightName, "start");
        var message = new CS_MELEESTARTTIME_ACK();
        for (var start = row.Offset; start.TotalDays < 1; start += row.Period)
        {
            message.iStart.Add((int)start.TotalSeconds);
            message.iDuration.Add((int)row.Length.TotalSeconds);
        }

        return message;
    }

    /// <summary>
    /// Returns how long players can still fight the last boss of a battlefield after its usual end. Clients count this
    /// time as a part of the opening.
    /// </summary>
    public static TimeSpan GetTimeForLastBoss(LocalService service) =>
        service.Timetable.GetRow(FieldHours.BattlefieldName, nameof(KQ_BattleStatusType.addition)).Length;

    /// <summary>
    /// Returns the seconds after the full hour, followed by one more digit: 0 for even hours, 1 for odd ones.
    /// </summary>
    private static int EncodeMinuteAndParity(DateTime start) => start.Minute * 60 * 10 + start.Hour % 2;
}
