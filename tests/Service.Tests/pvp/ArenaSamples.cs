using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

internal static class ArenaSamples
{
    [Sample(kq_1vs1arena_start_payment)]
    public static object Pay(Caller caller) =>
        new
        {
            btPayType = 1,
            iSerialNo = KQ_JSONCtrl.GetINT(caller.Send(kq_1vs1arena_bot)["table0"]![0], "Serial No"),
            btTutorial = 0,
        };

    [Sample(kq_1vs1arena_result)]
    public static object Win(Caller caller) => new { iArenaSerialNo = Enter(caller), btWin = 1 };

    [Sample(kq_1vs1arena_win_maintain)]
    public static object KeepStreak(Caller caller)
    {
        caller.Arrange(
            (hero, _) => ArenaStandings.Save(caller.Service.Db, new ArenaStanding(hero.Serial, hero.Account, Streak: 2))
        );
        int serial = Enter(caller);
        caller.Send(kq_1vs1arena_result, new { iArenaSerialNo = serial, btWin = 0 });
        return new { iSerialNo = serial, lOdin = 0L };
    }

    [Sample(kq_arena_load_charbase, MayBeForeign = ["lCharNo"])]
    [Sample(kq_arena_load_charpowerinfo, MayBeForeign = ["lCharNo"])]
    public static object Look(Caller caller) => new { };

    private static int Enter(Caller caller)
    {
        int serial = KQ_JSONCtrl.GetINT(caller.Send(kq_1vs1arena_bot)["table0"]![0], "Serial No");
        caller.Send(
            kq_1vs1arena_start_payment,
            new
            {
                btPayType = 1,
                iSerialNo = serial,
                btTutorial = 0,
            }
        );
        return serial;
    }
}
