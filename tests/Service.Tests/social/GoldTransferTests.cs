using Orvane.Game;
using Orvane.Peer;
using Orvane.Wire;
using static Orvane.Game.KQ_MailType;

namespace Orvane.Service.Tests;

public class GoldTransferTests : RunningService
{
    [Fact]
    public void Players_can_send_only_whole_steps_of_their_own_gold_to_others()
    {
        var (ada, bo) = (LogInVeteran("Ada", 30).Player, LogInVeteran("Bo", 19).Player);
        OnRules(() =>
            Empty(KQ_ResourceType.odin) + Empty(KQ_ResourceType.gold) + Ledger().Pay(KQ_ResourceType.gold, 10_000)
        );

        Assert.All(new[] { 0, -10_000, 15_000, 2_000_000_000 }, amount =>
            Assert.Equal(-1, Send(ada, Exchange_FeeCollect, bo, amount))
        );
        Assert.Equal(
            [-1, -1, -10, -17, -18, 0],
            [
                Send(ada, present, bo),
                Send(ada, Exchange_FeeCollect, ada),
                Send(bo, Exchange_FeeCollect, ada),
                Send(ada, Exchange_FeeCollect, bo, 20_000),
                Send(ada, Exchange_FeePayment, bo),
                Send(ada, Exchange_FeeCollect, bo),
            ]
        );
        Assert.Equal(
            "text_key_ui_send_gold_basic_msg",
            OnRules(() => Mailbox.GetMails(Service, bo.Account)[^1].Heading)
        );

        Ledger Ledger() => new(Service, ada.Account, "test");

        long Empty(KQ_ResourceType type) => Ledger().TryCharge(type, Ledger().AmountOf(type)) ? 0 : 1;
    }

    [Theory]
    [InlineData(0, 0)]
    [InlineData(1, -1)]
    public void The_largest_gold_gift_is_limited_to_the_maximum_number_of_steps(int more, int result)
    {
        var (ada, bo) = (LogInVeteran("Ada", 30).Player, LogInVeteran("Bo", 19).Player);
        int amount = OnRules(() => KQ_Mail.GoldStep * (KQ_Mail.MaxGoldSteps + more));
        OnRules(() => new Ledger(Service, ada.Account, "test").Pay(KQ_ResourceType.gold, amount));
        Assert.Equal(result, Send(ada, Exchange_FeeCollect, bo, amount));
    }

    [Fact]
    public void Sending_returning_and_expiring_gold_neither_creates_nor_loses_any()
    {
        (BarePlayer Player, long Hero)[] players = [LogInVeteran("Ada", 40), LogInVeteran("Bo", 40)];
        OnRules(() => Service.Db.Execute($"UPDATE mail SET expires = {DateTime.MaxValue}"));
        var (random, before, results) = (new Random(5), AllGold(), new HashSet<(int, int)>());
        for (int turn = 0; turn < 160; turn++)
        {
            var ((player, hero), other) = (players[turn % 2], players[1 - turn % 2].Player);
            long mail =
                OnRules(() => Service.Db.QueryScalar<long>($"SELECT seq FROM sqlite_sequence WHERE name = 'mail'"))
                - random.Next(4);
            int move = random.Next(3);
            results.Add(
                (
                    move,
                    move switch
                    {
                        0 => Send(player, Exchange_FeeCollect + random.Next(2), other),
                        1 => Send(player, Exchange_Return_FeeCollect + random.Next(2), player, 50_000, mail),
                        _ => Collect(player, hero, mail),
                    }
                )
            );
            if (turn % 50 == 49)
                Service.Advance(TimeSpan.FromDays(31));
            Assert.Equal(before, AllGold());
        }

        Assert.Superset(new HashSet<(int, int)> { (0, 0), (1, 0), (1, -1), (2, 0), (2, -3) }, results);

        long AllGold() =>
            OnRules(() =>
                Service.Db.QueryScalar<long>(
                    $"SELECT (SELECT sum(amount) FROM resource WHERE type = 1) + (SELECT total(count) FROM mail WHERE resource = 1)"
                )
            );
    }

    [Fact]
    public void Mailed_gear_can_be_claimed_only_by_a_hero_of_its_class()
    {
        var (ada, saber) = LogInVeteran("Ada", 30);
        var (other, mail) = OnRules(() =>
        {
            var weapon = Hero.FindById(Service, saber)!.Record.GetGearItem(KQ_EquipPart.weapon)!.a_vItemData!;
            return (
                Veterans.CreateHero(Service, ada.Account, 30, slot: 1).Serial,
                new Ledger(Service, ada.Account, "test").SendMail(
                    Mail.WithItem(Items.CreateItem(weapon, KQ_ItemGradeType.rare))
                )
            );
        });
        Assert.Equal((-6, 0), (Collect(ada, other, mail), Collect(ada, saber, mail)));
    }

    private int Collect(BarePlayer player, long hero, long mail)
    {
        var row = new
        {
            v3 = player.Account,
            v4 = hero,
            v5 = mail,
            v6 = 0,
        };
        return BarePlayer.ResultOf(
            Twice(player, KQ_API.kq_mail_getreward, 1, Uri.EscapeDataString(Caller.Rows(row, row)))["DATA"]![0]!
        );
    }

    private int Send(BarePlayer from, KQ_MailType type, BarePlayer to, int amount = 10_000, long mail = 0) =>
        BarePlayer.ResultOf(
            Twice(from, KQ_API.kq_send_gold, 1, from.Account, (int)type, "mine", to.Account, "", "", 1, 0, amount, mail)
        );

    private JsonNode Twice(BarePlayer player, KQ_API call, params object?[] values)
    {
        player.Change(call, values);
        return player.Call(call, values);
    }
}
