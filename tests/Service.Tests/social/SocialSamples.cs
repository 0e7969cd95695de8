/*
 * Builds example values for the social calls of the game. The attribute on each method names the
 * call, and the method returns an anonymous object with values for it. Where a call needs a mail,
 * a friend or a second player, the method first creates them in the service.
 */
using Orvane.Game;

namespace Orvane.Service.Tests;

internal static class SocialSamples
{
    /// <summary>
    /// The mail is sent while the object is being built, and v5 takes the result of SendMail, so
    /// the claim names a mail that exists.
    /// </summary>
    [Sample(KQ_API.kq_mail_getreward)]
    public static object ClaimMail(Caller caller) =>
        new
        {
            DATA = Caller.Rows(
                new
                {
                    v3 = caller.Account,
                    v4 = caller.HeroSerial,
                    v5 = caller.ChangeAccount((_, ledger) => ledger.SendMail(new Mail("", KQ_ResourceType.gold, 500))),
                    v6 = 0,
                }
            ),
        };

    [Sample(KQ_API.kq_use_odin)]
    public static object BuyWorldMessage(Caller caller) => new { lOdin = 50 };

    /// <summary>
    /// With this mail type the sender pays the fee, so the caller needs odin besides the 10,000
    /// gold, and level 20.
    /// </summary>
    [Sample(KQ_API.kq_send_gold, MayBeForeign = ["lReceiveAccNo"])]
    public static object SendGold(Caller caller) =>
        new
        {
            btMailType = KQ_MailType.Exchange_FeePayment,
            lReceiveAccNo = GetOtherPlayer(caller),
            iResourceID = 1,
            iCount = 10_000,
        };

    [Sample(KQ_API.kq_friendinvite_game, MayBeForeign = ["lFriendNo"])]
    public static object AskForFriendship(Caller caller) => new { lFriendNo = GetOtherPlayer(caller) };

    [Sample(KQ_API.kq_friend, MayBeForeign = ["lFriendNo"])]
    public static object SendPoints(Caller caller)
    {
        // Points can go only to a friend, so the friendship must exist before the request is made.
        long friend = GetOtherPlayer(caller);
        caller.ChangeAccount((hero, _) => Friends.AddFriendship(caller.Service, friend, hero.Account));
        return new { lFriendNo = friend };
    }

    [Sample(KQ_API.kq_frienddetailinfo, MayBeForeign = ["lFriendNo"])]
    public static object LoadProfile(Caller caller) => new { lFriendNo = GetOtherPlayer(caller) };

    /// <summary>Returns the account of another player, who is created at the first call.</summary>
    private static long GetOtherPlayer(Caller caller) =>
        caller.Service.RunInTransaction(() =>
        {
            // The name is derived from the caller's, so "Ada" always gets "Ada2", and later calls
            // find the same player instead of creating another.
            string name = $"{caller.Player.Name}2";
            return Account.FindByNickname(caller.Service.Db, name)?.Serial
                ?? Veterans.CreatePlayer(caller.Service, name, level: 1, device: name).Account;
        });
}
