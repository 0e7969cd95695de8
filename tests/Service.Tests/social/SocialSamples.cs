using Orvane.Game;

namespace Orvane.Service.Tests;

internal static class SocialSamples
{
    [Sample(KQ_API.kq_mail_getreward)]
    public static object Collect(Caller caller) =>
        new
        {
            DATA = Caller.Rows(
                new
                {
                    v3 = caller.Account,
                    v4 = caller.HeroSerial,
                    v5 = caller.Arrange((_, ledger) => ledger.SendMail(new Mail("", KQ_ResourceType.gold, 500))),
                    v6 = 0,
                }
            ),
        };

    [Sample(KQ_API.kq_use_odin)]
    public static object BuyWorldMessage(Caller caller) => new { lOdin = 50 };

    [Sample(KQ_API.kq_send_gold, MayBeForeign = ["lReceiveAccNo"])]
    public static object SendGold(Caller caller) =>
        new
        {
            btMailType = KQ_MailType.Exchange_FeePayment,
            lReceiveAccNo = Stranger(caller),
            iResourceID = 1,
            iCount = 10_000,
        };

    [Sample(KQ_API.kq_friendinvite_game, MayBeForeign = ["lFriendNo"])]
    public static object Ask(Caller caller) => new { lFriendNo = Stranger(caller) };

    [Sample(KQ_API.kq_friend, MayBeForeign = ["lFriendNo"])]
    public static object SendPoint(Caller caller)
    {
        long friend = Stranger(caller);
        caller.Arrange((hero, _) => Friends.AddFriendship(caller.Service, friend, hero.Account));
        return new { lFriendNo = friend };
    }

    [Sample(KQ_API.kq_frienddetailinfo, MayBeForeign = ["lFriendNo"])]
    public static object Look(Caller caller) => new { lFriendNo = Stranger(caller) };

    private static long Stranger(Caller caller) =>
        caller.Arrange(
            (hero, _) =>
                Account.FindByNickname(hero.Service.Db, $"{caller.Player.Name}2")?.Serial
                ?? Veterans.CreatePlayer(caller.Service, $"{caller.Player.Name}2", 1, $"{caller.Player.Name}2").Account
        );
}
