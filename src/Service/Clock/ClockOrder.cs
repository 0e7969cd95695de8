/*
 * Answers a service command that tells the clock's time or moves it forward: the argument becomes
 * a time span, which is checked against a limit and applied once the transaction has been
 * committed.
 */
using System.Globalization;

namespace Orvane.Service;

internal static class ClockOrder
{
    private static readonly TimeSpan LongestJump = TimeSpan.FromDays(3660);

    [ServiceCommand("tells the time, or moves it forward for good: by +30s, +5m, +2h or +7d, or to the next 18:00")]
    public static string? Clock(LocalService service, string? move = null)
    {
        if (move == null)
            return $"It is {Spelt(service.Now)}.";
        // The limit itself is allowed: "+3660d" passes, while "+3661d" gets null, like text that
        // can't be parsed.
        if (SpanOf(move, service.Now) is not { } span || span > LongestJump)
            return null;

        // The jump can't be undone, so it must not lie inside the order's transaction.
        var target = service.Now + span;
        service.Db.AfterCommit(() => service.Clock.Advance(span));
        return $"It is now {Spelt(target)}. A running game learns that at its next sign-in, or when it next enters "
            + "the town.";
    }

    private static string Spelt(DateTime time) => time.ToString("dddd, yyyy-MM-dd HH:mm", CultureInfo.InvariantCulture);

    private static TimeSpan? SpanOf(string move, DateTime now)
    {
        // Subtracting TimeOnly values wraps around midnight, so the span is never negative: at
        // 19:00, "18:00" gives 23 hours.
        if (TimeOnly.TryParseExact(move, "H:mm", CultureInfo.InvariantCulture, DateTimeStyles.None, out var time))
            return time - TimeOnly.FromDateTime(now);
        // Without digits, as in "+m", or above 65535, parsing fails and the result is null.
        if (move is not ['+', .. var digits, var unit] || !ushort.TryParse(digits, out ushort count))
            return null;
        return unit switch
        {
            's' => TimeSpan.FromSeconds(count),
            'm' => TimeSpan.FromMinutes(count),
            'h' => TimeSpan.FromHours(count),
            'd' => TimeSpan.FromDays(count),
            _ => null,
        };
    }
}
