using System.Globalization;

namespace Orvane.Service;

/// <summary>The command that shows or changes the time of the running service.</summary>
internal static class ClockCommand
{
    private static readonly TimeSpan LongestJump = TimeSpan.FromDays(3660);

    /// <summary>Answers with the time, or moves the clock forward. Returns null if the argument is invalid.</summary>
    [ServiceCommand("tells the time, or moves it forward for good: by +30s, +5m, +2h or +7d, or to the next 18:00")]
    public static string? Clock(LocalService service, string? move = null)
    {
        if (move == null)
            return $"It is {Format(service.Now)}.";

        var span = ParseMove(move, service.Now);
        if (span == null || span > LongestJump)
            return null;

        // A jump can't be rolled back, so it has to wait until the command's transaction has ended.
        var target = service.Now + span.Value;
        service.Db.AfterCommit(() => service.Clock.Advance(span.Value));
        return $"It is now {Format(target)}. A running game learns that at its next sign-in, or when it next enters "
            + "the town.";
    }

    private static string Format(DateTime time) =>
        time.ToString("dddd, yyyy-MM-dd HH:mm", CultureInfo.InvariantCulture);

    /// <summary>
    /// Returns how far a developer wants to move the service's clock, or null if the text is invalid. It can be a time
    /// of day, such as "18:00", which means the next one, or a time span, such as "+30s".
    /// </summary>
    private static TimeSpan? ParseMove(string move, DateTime now)
    {
        // The difference of two TimeOnly values is never negative: if the time has passed today, it is that of
        // tomorrow.
        if (TimeOnly.TryParseExact(move, "H:mm", CultureInfo.InvariantCulture, DateTimeStyles.None, out var time))
            return time - TimeOnly.FromDateTime(now);

        if (move.Length < 3 || move[0] != '+' || !ushort.TryParse(move[1..^1], out ushort count))
            return null;
        return move[^1] switch
        {
            's' => TimeSpan.FromSeconds(count),
            'm' => TimeSpan.FromMinutes(count),
            'h' => TimeSpan.FromHours(count),
            'd' => TimeSpan.FromDays(count),
            _ => null,
        };
    }
}
