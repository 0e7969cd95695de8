using Orvane.Game;
using Orvane.Peer;
using static Orvane.Game.KQ_ResourceType;
using static Orvane.Peer.BarePlayer;
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

public sealed class StageCallTests : RunningService
{
    private const int Intro = 10100;
    private const int Cleared = 10200;
    private const int Boss = 10400;
    private const int Locked = 10500;

    private BarePlayer player;

    // The first three stages are cleared, with three stars.
    public StageCallTests() => player = LogInWithHero("Ada", level: 4);

    private long Experience => InService(() => Hero.FindById(Service, player.Hero)!.Experience);

    [Theory]
    [InlineData(Locked, 0, 0, item, -1)]
    [InlineData(Boss, 1, 0, item, -1)]
    [InlineData(Cleared, -1, 0, item, -1)]
    [InlineData(Cleared, 0, 1, item, -1)]
    [InlineData(Cleared, 2, 0, suppress_boost, -60)]
    [InlineData(Cleared, 0, KQ_StageConsumables.m_iPrice, gold, -40)]
    [InlineData(Cleared, 2, 0, adv_point, -30)]
    public void A_refused_stage_start_costs_nothing_and_opens_no_run(
        int stage,
        int sweeps,
        int cost,
        KQ_ResourceType lacking,
        int code
    )
    {
        if (lacking != item)
            Hold(lacking, 1);
        var before = (Amount(suppress_boost), Amount(gold), Amount(adv_point), Amount(gold_boost));

        Assert.Equal(code, ResultOf(Start(stage, sweeps, cost, boosts: 1)));

        Assert.Equal(before, (Amount(suppress_boost), Amount(gold), Amount(adv_point), Amount(gold_boost)));
        Assert.Equal(ResultCode.Refused, ResultOf(Finish(stage, 100, 10, runs: Math.Max(1, sweeps))));
    }

    [Fact]
    public void A_start_whose_reply_was_lost_is_charged_once_including_its_consumables()
    {
        Hold(gold_boost, 5);
        long ownedGold = Amount(gold);
        long points = Amount(adv_point);

        Start(Cleared, cost: KQ_StageConsumables.m_iPrice, boosts: 1);
        Start(Cleared, cost: KQ_StageConsumables.m_iPrice, boosts: 1);

        Assert.Equal(ownedGold - KQ_StageConsumables.m_iPrice, Amount(gold));
        Assert.Equal(4, Amount(gold_boost));
        Assert.Equal(points - Row(Cleared).a_lUseAdventurePoint, Amount(adv_point));
    }

    [Fact]
    public void An_adventure_is_free_during_its_tutorial()
    {
        long points = Amount(adv_point);
        Start(Cleared, tutorial: 1);
        Assert.Equal(points, Amount(adv_point));
    }

    [Fact]
    public void A_sweep_charges_every_run_and_uses_boosts_while_they_last()
    {
        Hold(suppress_boost, 5);
        Hold(gold_boost, 2);
        Hold(exp_boost, 9);
        var (row, points) = (Row(Cleared), Amount(adv_point));

        var start = Start(Cleared, sweeps: 3, boosts: 1);

        Assert.Equal((2, 0, 6), (Amount(suppress_boost), Amount(gold_boost), Amount(exp_boost)));
        Assert.Equal(points - 3 * row.a_lUseAdventurePoint, Amount(adv_point));
        Assert.Equal((2, 3), (Number(start, 3, "Used Gold Boost"), Number(start, 3, "Used Exp Boost")));
        Assert.Equal([0, 0, 1, 1, 2, 2], start.Rows("table2").Select(drop => KQ_JSONCtrl.GetINT(drop, "Time Index")));
        Assert.All(Grades(start), grade => Assert.InRange(grade, row.a_iDropGradeMIN, row.a_iDropGradeMAX));
        Assert.Equal(ResultCode.Refused, ResultOf(Finish(Cleared, 0, 0, runs: 4)));
        Assert.Equal(1 + 3, Number(Finish(Cleared, 0, 0, runs: 3, second: 0), 3, "Perfect"));
    }

    [Theory]
    [InlineData(0, "Perfect")]
    [InlineData(1, "Good")]
    public void A_first_clear_is_graded_paid_once_and_has_its_extra_reward_claimed_once(int late, string grade)
    {
        var (row, held, experience, gems, potions) = (
            Row(Boss),
            Amount(gold),
            Experience,
            Amount(odin),
            Amount(hp_potion)
        );
        Start(Boss);
        Assert.Equal((long)KQ_ExtraRewardTYPE.none, Number(Claim(Boss), 2, "RewardsTYPE"));
        Service.Restart();

        var result = Finish(Boss, row.a_lGoldinfo, row.a_lEXPinfo, second: (int)row.a_vTimeLimit[0] + late, potions: 2);

        Assert.Equal((1, 1), (Number(result, 3, grade), Number(result, 3, "btClearReward")));
        Assert.Equal(ResultCode.Refused, ResultOf(Finish(Boss, row.a_lGoldinfo, row.a_lEXPinfo)));
        Assert.Equal(
            (held + row.a_lGoldinfo, experience + row.a_lEXPinfo, potions - 2),
            (Amount(gold), Experience, Amount(hp_potion))
        );
        Assert.Equal(2, Number(Claim(Boss), 1, "btClearReward"));
        Start(Boss);
        Finish(Boss, 0, 0);
        Assert.Equal((long)KQ_ExtraRewardTYPE.none, Number(Claim(Boss), 2, "RewardsTYPE"));
        Assert.Equal(gems + row.a_vExtraRewardDATA!.a_iRewardsCount, Amount(odin));
    }

    [Fact]
    public void A_card_waits_until_the_bag_has_room_for_its_item()
    {
        const int WithCard = 11200;
        Arrange(
            (holder, ledger) =>
            {
                var record = holder.Record.GetStageDB(WithCard)!;
                (record.a_iSucceeded[0], record.a_eExtraRewardSTATE) = (1, KQ_ExtraRewardSTATE.waiting);
                while (!holder.Record.IsFullInventory())
                {
                    ledger.GrantItem(
                        holder,
                        Items.CreateItem(holder.Record.a_vITEMs[0].a_vItemData!, KQ_ItemGradeType.normal)
                    );
                }
            }
        );
        var early = Claim(WithCard);
        Assert.Equal(
            (1, (long)KQ_ExtraRewardTYPE.none),
            (Number(early, 1, "btClearReward"), Number(early, 2, "RewardsTYPE"))
        );

        Arrange((holder, ledger) => ledger.RemoveItem(holder, (KQ_GearItem)holder.Record.a_vITEMs[^1]));
        var reply = Claim(WithCard);
        Assert.Equal((2, 1), (Number(reply, 1, "btClearReward"), reply.Rows("table3").Count));
    }

    [Theory]
    [InlineData(1_000_000_000)]
    [InlineData(-5_000)]
    public void Gold_and_experience_stay_within_what_the_stage_can_give(long claimed)
    {
        var (row, held, experience) = (Row(Cleared), Amount(gold), Experience);
        Start(Cleared);

        Assert.Equal(ResultCode.Success, ResultOf(Finish(Cleared, claimed, claimed)));

        Assert.InRange(Amount(gold) - held, 0, 2 * row.a_lGoldinfo);
        Assert.InRange(Experience - experience, 0, 2 * row.a_lEXPinfo);
    }

    [Fact]
    public void Only_possible_drops_are_granted_and_only_after_a_success()
    {
        var good = Rolled(Cleared);
        var (foreign, tooGood, overrated) = (Rolled(21200), Rolled(Cleared, KQ_ItemGradeType.legend), Rolled(Cleared));
        overrated.a_dicItemOptions.GetAt(0).Value.a_fOptionRating = 9;

        Start(Cleared);
        Report(Cleared, foreign, tooGood, overrated, good, good, good);
        var granted = Finish(Cleared, 0, 0).Rows("table5");

        Assert.Equal(Row(Cleared).a_iDropMAX, granted.Count);
        Assert.All(granted, row =>
            Assert.Equal(
                (good.a_vItemData!.a_iID, good.a_dicItemOptions.GetAt(0).Value.a_fOptionRating),
                (KQ_JSONCtrl.GetINT(row, "Item ID"), KQ_JSONCtrl.GetFLOAT(row, "OptionRateID0"))
            )
        );

        Start(Cleared);
        Report(Cleared, good);
        var failed = Finish(Cleared, 0, 0, success: 0);
        Assert.Equal((0, 1), (failed.Rows("table5").Count, Number(failed, 3, "Failed")));
        Start(Cleared);
        Assert.Empty(Finish(Cleared, 0, 0).Rows("table5"));
    }

    [Fact]
    public void The_intro_needs_no_start_until_cleared_and_an_interrupted_run_leaves_no_items()
    {
        player = LogInWithHero("Ben", level: 1);
        Report(Intro, Rolled(Intro), Rolled(Intro));
        player.LogIn();

        var result = Finish(Intro, 700, 90);

        Assert.Equal((0, 90), (result.Rows("table5").Count, Experience));
        Assert.Equal(ResultCode.Refused, ResultOf(Finish(Intro, 700, 90)));
    }

    [Fact]
    public void Earnings_submitted_during_a_run_are_paid_once_and_the_result_pays_the_rest()
    {
        long ownedGold = Amount(gold);
        Start(Boss);

        Earn(Boss, 30, 0);
        Assert.Equal(ownedGold + 30, Amount(gold));

        // An earlier total arrives late.
        Earn(Boss, 20, 0);
        Assert.Equal(ownedGold + 30, Amount(gold));

        Finish(Boss, 200, 0);
        Assert.Equal(ownedGold + 200, Amount(gold));
    }

    [Fact]
    public void An_intro_interrupted_by_a_crash_does_not_reduce_the_reward_of_the_next_run()
    {
        player = LogInWithHero("Ben", level: 1);
        Earn(Intro, 0, 20);
        player.LogIn();
        player.Call(kq_load_buffs, "01", player.Account, player.Hero);
        Earn(Intro, 0, 30);
        Finish(Intro, 0, 90);
        Assert.Equal(20 + 90, Experience);
    }

    [Fact]
    public void A_revival_costs_its_price_and_a_free_revival_also_returns_a_row()
    {
        const int PastTheFirstHour = 10900;
        Hold(odin, Row(PastTheFirstHour).a_iRevivalCost);

        Assert.Equal([0, -18], new[] { Revive(PastTheFirstHour), Revive(PastTheFirstHour) }.Select(ResultOf));
        Assert.Single(Revive(Intro).Rows("table1"));

        JsonNode Revive(int stage) => player.Change(kq_character_revival, "01", player.Name, player.Account, stage);
    }

    [Fact]
    public void Consumables_last_for_one_run_and_buffs_need_permission_and_have_a_cooldown()
    {
        const int soul = (int)KQ_BuffID.AncientSoul;
        Start(Cleared, cost: KQ_StageConsumables.m_iPrice);
        Assert.Equal([KQ_StageConsumables.m_iAttackBuff], Held());
        Finish(Cleared, 0, 0);
        Assert.Empty(Held());

        Assert.Equal([-1, -1, 0, -10], new[] { Ask(1), Ask(KQ_StageConsumables.m_iAttackBuff), Ask(soul), Ask(soul) });
        Service.Advance(TimeSpan.FromMinutes(119));
        Assert.Equal((-10, soul), (Ask(soul), Assert.Single(Held())));
        Service.Advance(TimeSpan.FromMinutes(2));
        Assert.Equal(0, Ask(soul));

        int Ask(int buff)
        {
            Held();
            return ResultOf(player.Call(kq_save_buffs, "01", player.Account, player.Hero, buff));
        }

        List<int> Held() =>
            [
                .. player
                    .Call(kq_load_buffs, "01", player.Account, player.Hero)
                    .Rows("table0")
                    .Select(row => KQ_JSONCtrl.GetINT(row, "BuffID")),
            ];
    }

    [Fact]
    public void A_field_save_pays_only_during_a_run_and_no_more_than_it_can_have_earned()
    {
        var before = (Gold: Amount(gold), Experience);
        Assert.Equal(before, Claim());

        Start(Cleared);
        var paid = Claim();
        var stage = InService(() => StageRun.FindStageData(Cleared)!);
        Assert.InRange(paid.Gold - before.Gold, stage.a_lGoldinfo, 2 * stage.a_lGoldinfo);
        Assert.InRange(paid.Experience - before.Experience, stage.a_lEXPinfo, 2 * stage.a_lEXPinfo);
        Assert.Equal(paid, Claim());

        (long Gold, long Experience) Claim()
        {
            player.Change(
                kq_save_stageresource_result,
                "01",
                player.Account,
                player.Hero,
                long.MaxValue,
                Amount(gold) + 1_000_000,
                0
            );
            return (Amount(gold), Experience);
        }
    }

    [Fact]
    public void A_room_pays_each_total_and_each_item_once_and_the_result_only_the_rest()
    {
        var (held, potions, drop) = (Amount(gold), Amount(hp_potion), Rolled(Cleared));
        using var room = player.Enter(login => login.nMapID = Cleared);
        Assert.Equal(1, Save(1, 100, potions).nResult);
        Start(Cleared);

        Assert.Equal(
            [100, 100, 250, 250],
            new[] { Save(1, 100, 999), Save(1, 100, 999), Save(2, 250, 1), Save(1, 100, 3) }.Select(Gold)
        );
        Assert.Equal((held + 250, 1), (Amount(gold), Amount(hp_potion)));
        long[] serials = [Keep(3), Keep(3), Keep(4), Keep(5)];
        Assert.Equal([serials[0], serials[0], serials[0] + 1, 0], serials);
        Assert.NotEqual(0, serials[0]);

        Report(Cleared, drop);
        Assert.Empty(Finish(Cleared, 400, 0, potions: (int)potions - 1).Rows("table5"));
        Assert.Equal((held + 400, 1), (Amount(gold), Amount(hp_potion)));

        // The web call has already paid this gold, so a delayed room request does not pay it again.
        Start(Cleared);
        player.Change(kq_save_stageresource_result, "01", player.Account, player.Hero, Experience, held + 700, 0);
        Assert.Equal((0, held + 700), (Save(6, 300, 1).nResult, Amount(gold)));

        static long Gold(CS_SAVESTAGERESOURCE_ACK answer) => answer.nResult == 0 ? answer.lGold : -1;

        CS_SAVESTAGERESOURCE_ACK Save(int index, long total, long stock)
        {
            new CS_SAVESTAGERESOURCE_REQ
            {
                nIndex = index,
                lGold = total,
                lPotion = stock,
            }.Send(room);
            return room.Next<CS_SAVESTAGERESOURCE_ACK>();
        }

        long Keep(int index)
        {
            new CS_SAVESTAGEITEM_REQ
            {
                nIndex = index,
                iItemID = drop.a_vItemData!.a_iID,
                btLevel = 1,
            }.Send(room);
            return room.Next<CS_SAVESTAGEITEM_ACK>() is { nResult: 0 } answer ? answer.lGUID : -1;
        }
    }

    [Fact]
    public void A_level_up_during_a_room_run_notifies_the_player_of_its_mail()
    {
        Arrange(
            (holder, ledger) =>
                ledger.AddExperience(holder, KQ_LevelData.GetLevelData(9)!.a_lTotalEXP - 1 - holder.Experience)
        );
        Start(Cleared);
        using var chat = player.Enter(login => (login.eType, login.nGroupID) = (GROUP_TYPE.CHAT_CHANNEL, 1));
        using var room = player.Enter(login => login.nMapID = Cleared);
        chat.Drain();
        new CS_SAVESTAGERESOURCE_REQ { nIndex = 1, lExp = 1 }.Send(room);
        room.Next<CS_SAVESTAGERESOURCE_ACK>();
        Assert.Contains(CS_PROTOCOL.CS_FRIEND_ACK, chat.Drain());
    }

    private static long Number(JsonNode reply, int table, string column) =>
        KQ_JSONCtrl.GetLONG(reply[$"table{table}"]?[0], column, -1);

    private static IEnumerable<int> Grades(JsonNode start) =>
        start.Rows("table2").Select(row => KQ_JSONCtrl.GetINT(row, "Item Grade"));

    private KQ_StageData Row(int stage) => InService(() => StageRun.FindStageData(stage)!);

    private long Amount(KQ_ResourceType type) => AmountOf(player.Account, type);

    private void Hold(KQ_ResourceType type, long amount) =>
        Arrange(
            (_, ledger) =>
            {
                ledger.Charge(type, ledger.AmountOf(type));
                ledger.Pay(type, amount);
            }
        );

    private void Arrange(Action<Hero, Ledger> change) =>
        InService(() =>
        {
            var holder = Hero.FindById(Service, player.Hero)!;
            change(holder, new Ledger(Service, player.Account, "test"));
            holder.Save();
            return true;
        });

    private KQ_GearItem Rolled(int stage, KQ_ItemGradeType grade = KQ_ItemGradeType.normal) =>
        InService(() =>
            Items.CreateItem(
                StageRun
                    .FindStageData(stage)!
                    .a_vDropGroup!.PickITEM(Hero.FindById(Service, player.Hero)!.Record.a_vClassData)!,
                grade
            )
        );

    private JsonNode Claim(int stage) =>
        player.Call(kq_get_additional_rewards, "01", player.Account, player.Hero, stage);

    private JsonNode Start(int stage, int sweeps = 0, int cost = 0, int boosts = 0, int tutorial = 0) =>
        player.Change(
            kq_stage_start,
            "01",
            player.Name,
            player.Account,
            player.Hero,
            stage,
            boosts,
            boosts,
            0,
            sweeps,
            0,
            cost,
            0,
            tutorial
        );

    private void Earn(int stage, long won, long experience) =>
        player.Call(
            CallTable.Find("kq_stage_earned")!.Value,
            "01",
            player.Account,
            player.Hero,
            stage,
            won,
            experience
        );

    private JsonNode Finish(
        int stage,
        long won,
        long experience,
        int success = 1,
        int second = 20,
        int runs = 1,
        int potions = 0
    ) =>
        player.Change(
            kq_stage_result,
            "01",
            player.Name,
            player.Account,
            player.Hero,
            stage,
            success,
            second,
            won,
            experience,
            2f,
            1.5f,
            1f,
            runs,
            0,
            potions,
            0L
        );

    private void Report(int stage, params KQ_GearItem[] items)
    {
        var rows = JsonNode.Array(
            items.Select(drop =>
            {
                var row = drop.ToAPIOption(JsonNode.Object(), 9)!;
                foreach (
                    var (place, value) in new[]
                    {
                        player.Account,
                        0,
                        stage,
                        0,
                        drop.a_vItemData!.a_iID,
                        (long)drop.a_eGrade,
                    }.Index()
                )
                {
                    KQ_JSONCtrl.SetString(row, $"v{3 + place}", value);
                }
                return row;
            })
        );
        Assert.Equal(
            ResultCode.Success,
            ResultOf(player.Change(kq_stage_result_item, "01", Uri.EscapeDataString(rows.ToString())))
        );
    }
}
