/*
 * Stores melee points for the caller's account first, then returns request fields with the same
 * number of points.
 */
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

internal static class MeleeSamples
{
    [Sample(kq_melee_reward)]
    public static object Claim(Caller caller)
    {
        caller.ChangeAccount((hero, _) => MeleeRewards.StoreGrade(hero, 4000));
        return new { iPoint = 4000 };
    }

    [Sample(kq_melee_point_reward)]
    public static object OpenBox(Caller caller)
    {
        // The lookup must find the hero's account, since its result is passed on without a null
        // check.
        caller.ChangeAccount(
            (hero, ledger) => MeleeRewards.Melee(hero.Service, Account.FindById(hero.Service.Db, hero.Account)!, 6000)
        );
        return new { iPoint = 6000 };
    }
}
