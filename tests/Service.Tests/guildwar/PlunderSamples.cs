/*
 * Brings the service into the state in which a plunder call can succeed, then returns the fields
 * to send with that call.
 */
using Orvane.Game;
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

internal static class PlunderSamples
{
    [Sample(kq_guild_plunder_start, MovesClock = true)]
    public static object StartAttack(Caller caller)
    {
        AdvanceTo(caller.Service, 18);
        return caller.Service.RunInTransaction(() =>
        {
            var guild = Guilds.JoinOrCreate(caller.Service, caller.Account, $"Raid{caller.Account}");
            // The target is the other side: a guild in team 0 attacks side 1, and any other guild
            // attacks side 0.
            int side = KQ_Guild.GetTeamNumber(Leagues.StandingOf(guild)!.Team == 0 ? 1 : 0);
            Assert.True(PlunderCalls.TryGrantPlace(caller.Service, caller.Account, side));
            return new { iStageID = PlunderDays.StageOfToday(caller.Service), btAttack = 1 };
        });
    }

    [Sample(kq_guild_plunder_result, MovesClock = true)]
    public static object FinishAttack(Caller caller)
    {
        // The argument is evaluated first, so the clock and the place are ready before the start
        // is sent.
        caller.Send(kq_guild_plunder_start, StartAttack(caller));
        return new { };
    }

    [Sample(kq_plunderpoint_exchange)]
    public static object ExchangePoints(Caller caller)
    {
        // A key costs 20 points, so 45 buy two and leave 5.
        caller.Service.RunInTransaction(() => PlunderFighters.AddPlunderPoints(caller.Service.Db, caller.Account, 45));
        return new { };
    }

    /// <summary>
    /// Subtracting times of day wraps around midnight, so the clock never goes back: from 20:00 to
    /// hour 18 it advances 22 hours.
    /// </summary>
    private static void AdvanceTo(LocalService service, int hour) =>
        service.AdvanceClock(new TimeOnly(hour, 0) - TimeOnly.FromDateTime(service.Now));
}
