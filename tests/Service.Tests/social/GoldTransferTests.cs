using Orvane.Game;
using Orvane.Peer;
using Orvane.Wire;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service.Tests;

/// <summary>
/// Players can send gold to each other by mail. For each gift, the sender or the receiver pays a fee in odin.
/// </summary>
public class GoldTransferTests : RunningService
{
    private const KQ_MailType SenderPaysFee = KQ_MailType.Exchange_FeePayment;
    private const KQ_MailType ReceiverPaysFee = KQ_MailType.Exchange_FeeCollect;

    private enum SendResult
    {
        Sent = ResultCode.Success,
        Refused = ResultCode.Refused,
        LevelTooLow = -10,
        NotEnoughGold = -17,
        NotEnoughOdin = -18,
    }

    private enum ReturnResult
    {
        Returned = ResultCode.Success,
        Refused = ResultCode.Refused,
    }

    private enum ClaimResult
    {
        Claimed = ResultCode.Success,
        MailNotFound = -3,
        WrongClass = -6,
        NotEnoughOdin = -18,
    }

    [Fact]
    public void Gold_can_be_sent_only_in_whole_steps_and_up_to_a_limit()
    {
        var ada = LogInWithHero("Ada", level: 30);
        var bo = LogInWithHero("Bo", level: 30);
        int step = InService(() => KQ_Mail.GoldStep);
        int limit = InService(() => KQ_Mail.GoldStep * KQ_Mail.MaxGoldSteps);
        SetAmount(ada, gold, 2 * limit);

        // Nothing, and less than nothing.
        Assert.Equal(SendResult.Refused, SendGold(ada, bo, amount: 0));
        Assert.Equal(SendResult.Refused, SendGold(ada, bo, amount: -step));

        // One and a half steps.
        Assert.Equal(SendResult.Refused, SendGold(ada, bo, amount: step + step / 2));

        // One step above the limit, and far above it.
        Assert.Equal(SendResult.Refused, SendGold(ada, bo, amount: limit + step));
        Assert.Equal(SendResult.Refused, SendGold(ada, bo, amount: 2_000_000_000));

        Assert.Equal(SendResult.Sent, SendGold(ada, bo, amount: limit));
    }

    [Fact]
    public void Senders_need_level_20_and_enough_gold_and_odin()
    {
        var ada = LogInWithHero("Ada", level: 20);
        var bo = LogInWithHero("Bo", level: 19);
        SetAmount(ada, gold, 10_000);
        SetAmount(ada, odin, 0);

        // Bo has level 19. Ada has too little gold for the second gift, and no odin for the fee of the third one.
        Assert.Equal(SendResult.LevelTooLow, SendGold(bo, ada, amount: 10_000));
        Assert.Equal(SendResult.NotEnoughGold, SendGold(ada, bo, amount: 20_000));
        Assert.Equal(SendResult.NotEnoughOdin, SendGold(ada, bo, amount: 10_000, SenderPaysFee));

        // Ada needs no odin if the receiver pays the fee.
        Assert.Equal(SendResult.Sent, SendGold(ada, bo, amount: 10_000, ReceiverPaysFee));
    }

    /// <summary>A modified game can send any request to the service.</summary>
    [Fact]
    public void A_modified_game_cannot_forge_a_gift_of_gold()
    {
        var ada = LogInWithHero("Ada", level: 30);
        var bo = LogInWithHero("Bo", level: 30);
        SetAmount(ada, gold, 10_000);

        // Ada cannot send gold to herself.
        Assert.Equal(SendResult.Refused, SendGold(from: ada, to: ada, amount: 10_000));

        // She cannot send mail that looks like a present from the game.
        Assert.Equal(SendResult.Refused, SendGold(ada, bo, amount: 10_000, KQ_MailType.present));

        // "SendGold" adds the text "Gift from the game master" to each request, as a modified game could do. But Bo
        // gets the usual text for gifts of gold.
        Assert.Equal(SendResult.Sent, SendGold(ada, bo, amount: 10_000));
        var newestMail = InService(() => Mailbox.GetMails(Service, bo.Account)[^1]);
        Assert.Equal("text_key_ui_send_gold_basic_msg", newestMail.Heading);
    }

    [Fact]
    public void Sending_returning_claiming_and_expiring_gold_neither_creates_nor_loses_any()
    {
        var ada = LogInWithHero("Ada", level: 40);
        var bo = LogInWithHero("Bo", level: 40);
        KeepMailFromTheGame();
        long goldAtStart = CountAllGold();

        // In each round, both players send, return or claim gold at random.
        var random = new Random(5);
        var results = new HashSet<Enum>();
        for (int round = 1; round <= 80; round++)
        {
            results.Add(SendReturnOrClaim(ada, bo, random));
            Assert.Equal(goldAtStart, CountAllGold());

            results.Add(SendReturnOrClaim(bo, ada, random));

            // From time to time, gold also goes back because its mail expires.
            if (round % 25 == 0)
                LetAllMailExpire();
            Assert.Equal(goldAtStart, CountAllGold());
        }

        AssertEachActionHasSucceeded(results);
    }

    [Fact]
    public void A_hero_gets_only_the_mailed_gear_of_their_class_and_the_rest_stays_in_the_mail()
    {
        // The first slot is for a burster, and the second one for a saber. The mail has a weapon for each of them.
        var player = LogInWithHero("Ada", level: 30, slot: 0);
        long burster = player.Hero;
        long saber = InService(() => Veterans.CreateHero(Service, player.Account, level: 30, slot: 1).Serial);
        InService(() =>
        {
            List<KQ_GearItem> weapons = [CreateWeaponFor(burster), CreateWeaponFor(saber)];
            new Ledger(Service, player.Account, "test").SendMail(Mail.WithItem(weapons[0]) with { Gear = weapons });
        });

        // The saber gets one of them, and the second time nothing.
        Assert.Equal(ClaimResult.WrongClass, ClaimMail(player, saber, FindMailWithGear()));
        Assert.Equal(ClaimResult.WrongClass, ClaimMail(player, saber, FindMailWithGear()));
        Assert.Equal(ClaimResult.Claimed, ClaimMail(player, burster, FindMailWithGear()));
        Assert.Equal((1, 1), InService(() => (CountMythicItems(burster), CountMythicItems(saber))));

        KQ_GearItem CreateWeaponFor(long hero)
        {
            var equippedWeapon = Hero.FindById(Service, hero)!.Record.GetGearItem(KQ_EquipPart.weapon)!;
            return Items.CreateItem(equippedWeapon.a_vItemData!, KQ_ItemGradeType.mythology);
        }

        long FindMailWithGear() =>
            InService(() => Mailbox.GetMails(Service, player.Account).Single(mail => mail.Gear.Count > 0).Guid);

        int CountMythicItems(long hero) =>
            Hero.FindById(Service, hero)!.Record.a_vITEMs.Count(item => item.a_eGrade == KQ_ItemGradeType.mythology);
    }

    /// <summary>
    /// Sends gold to the other player, or returns or claims the gold of a recent mail. That mail may also belong to the
    /// other player, or no longer exist.
    /// </summary>
    private Enum SendReturnOrClaim(BarePlayer player, BarePlayer other, Random random)
    {
        long recentMail = FindNewestMail() - random.Next(4);
        switch (random.Next(3))
        {
            case 0:
                var feePayer = random.Next(2) == 0 ? ReceiverPaysFee : SenderPaysFee;
                return SendGold(player, other, amount: 10_000, feePayer);
            case 1:
                var returnType =
                    random.Next(2) == 0
                        ? KQ_MailType.Exchange_Return_FeeCollect
                        : KQ_MailType.Exchange_Return_FeePayment;
                return ReturnGold(player, returnType, recentMail);
            default:
                return ClaimMail(player, player.Hero, recentMail);
        }
    }

    /// <summary>
    /// Checks that each action has succeeded at least once. Some must have failed, because the mail was gone or not the
    /// player's own.
    /// </summary>
    private static void AssertEachActionHasSucceeded(HashSet<Enum> results)
    {
        Assert.Contains(SendResult.Sent, results);
        Assert.Contains(ReturnResult.Returned, results);
        Assert.Contains(ReturnResult.Refused, results);
        Assert.Contains(ClaimResult.Claimed, results);
        Assert.Contains(ClaimResult.MailNotFound, results);
    }

    /// <summary>
    /// Changes all mail that the players have now, so that it never expires. Otherwise its gold would disappear, while
    /// gold from players goes back to them.
    /// </summary>
    private void KeepMailFromTheGame() =>
        InService(() => Service.Db.Execute($"UPDATE mail SET expires = {DateTime.MaxValue}"));

    /// <summary>Lets five weeks pass. In a single jump of a month, the mail would be kept.</summary>
    private void LetAllMailExpire()
    {
        for (int week = 0; week < 5; week++)
            Service.AdvanceClock(TimeSpan.FromDays(7));
    }

    private SendResult SendGold(BarePlayer from, BarePlayer to, int amount, KQ_MailType type = ReceiverPaysFee) =>
        (SendResult)BarePlayer.ResultOf(CallSendGold(from, type, to, amount, returnedMail: 0));

    private ReturnResult ReturnGold(BarePlayer player, KQ_MailType returnType, long mail)
    {
        // The service must ignore this amount, and return what is in the mail.
        const int WrongAmount = 50_000;
        var reply = CallSendGold(player, returnType, player, WrongAmount, mail);
        return (ReturnResult)BarePlayer.ResultOf(reply);
    }

    private JsonNode CallSendGold(BarePlayer from, KQ_MailType type, BarePlayer to, int amount, long returnedMail)
    {
        // The game would send the name of a text here, but a modified client can send any text.
        string forgedText = Uri.EscapeDataString("Gift from the game master");
        const string Title = "";
        const string Message = "";
        const int ShopProduct = 0;
        return ChangeTwice(
            from,
            KQ_API.kq_send_gold,
            "01",
            from.Account,
            (int)type,
            forgedText,
            to.Account,
            Title,
            Message,
            (int)gold,
            ShopProduct,
            amount,
            returnedMail
        );
    }

    /// <summary>Claims a mail for a hero. The request names the same mail twice, which must not pay more.</summary>
    private ClaimResult ClaimMail(BarePlayer player, long hero, long mail)
    {
        var claim = new
        {
            v3 = player.Account,
            v4 = hero,
            v5 = mail,
            v6 = 0,
        };
        string rows = Uri.EscapeDataString(Caller.Rows(claim, claim));
        var reply = ChangeTwice(player, KQ_API.kq_mail_getreward, "01", rows);
        return (ClaimResult)BarePlayer.ResultOf(reply["DATA"]![0]!);
    }

    /// <summary>
    /// Makes a call and repeats it, as the game does when it gets no reply. The service must carry it out only once.
    /// Returns the second reply.
    /// </summary>
    private static JsonNode ChangeTwice(BarePlayer player, KQ_API call, params object?[] values)
    {
        player.CallInUpdate(call, values);
        return player.Call(call, values);
    }

    /// <summary>Returns how much gold all players own and have in their mail.</summary>
    private long CountAllGold() =>
        InService(() =>
            Service.Db.QueryScalar<long>($"SELECT sum(amount) FROM resource WHERE type = {gold}")
            + Service.Db.QueryScalar<long>($"SELECT total(count) FROM mail WHERE resource = {gold}")
        );

    /// <summary>Returns the number of the mail that was sent last, even if it was claimed since then.</summary>
    private long FindNewestMail() =>
        InService(() => Service.Db.QueryScalar<long>($"SELECT seq FROM sqlite_sequence WHERE name = 'mail'"));
}
