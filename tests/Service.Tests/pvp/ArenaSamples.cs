/*
 * Builds example request bodies for arena calls, using the caller to bring the service into the
 * state each one needs. A duel is drawn first, then paid for, and only then can its result be
 * reported.
 */
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

internal static class ArenaSamples
{
    /// <summary>
    /// Only draws the duel, since the sampled request is itself the payment.
    /// </summary>
    [Sample(kq_1vs1arena_start_payment)]
    public static object PayForDuel(Caller caller) => CreatePayment(ChooseAiOpponent(caller));

    [Sample(kq_1vs1arena_result)]
    public static object WinDuel(Caller caller) => new { iArenaSerialNo = StartDuel(caller), btWin = 1 };

    [Sample(kq_1vs1arena_win_maintain)]
    public static object KeepStreak(Caller caller)
    {
        // The streak must exist before the loss, because without one the service refuses to
        // restore anything.
        caller.ChangeAccount(
            (hero, _) => ArenaStandings.Save(caller.Service.Db, new ArenaStanding(hero.Serial, hero.Account, Streak: 2))
        );
        int lostDuel = StartDuel(caller);
        caller.Send(kq_1vs1arena_result, new { iArenaSerialNo = lostDuel, btWin = 0 });
        return new { iSerialNo = lostDuel, lOdin = 0L };
    }

    [Sample(kq_arena_load_charbase, MayBeForeign = ["lCharNo"])]
    [Sample(kq_arena_load_charpowerinfo, MayBeForeign = ["lCharNo"])]
    public static object LoadProfile(Caller caller) => new { };

    /// <summary>Pays for a duel against an AI, and returns its number.</summary>
    private static int StartDuel(Caller caller)
    {
        int duel = ChooseAiOpponent(caller);
        caller.Send(kq_1vs1arena_start_payment, CreatePayment(duel));
        return duel;
    }

    /// <summary>
    /// Returns the number of the new duel, not of the opponent.
    /// </summary>
    private static int ChooseAiOpponent(Caller caller) =>
        KQ_JSONCtrl.GetINT(caller.Send(kq_1vs1arena_bot)["table0"]![0], "Serial No");

    /// <summary>
    /// Pay type 1 charges a key rather than odin.
    /// </summary>
    private static object CreatePayment(int duel) =>
        new
        {
            btPayType = 1,
            iSerialNo = duel,
            btTutorial = 0,
        };
}
