using Orvane.Game;
using static Orvane.Game.KQ_ItemGradeType;
using static Orvane.Game.KQ_ResourceType;
using static Orvane.Peer.BarePlayer;
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

public sealed class SmithyCallTests : RunningService
{
    private const int Sword = 100100;
    private const int BetterSword = 100200;
    private const int Armour = 100101;
    private const int SetSword = 2110100;

    private readonly Caller caller;

    public SmithyCallTests()
    {
        caller = new Caller(Service, "Ada");
        caller.Arrange(
            (_, ledger) =>
            {
                foreach (var type in (KQ_ResourceType[])[odin, ticket_B, ticket_C, ticket_P])
                    ledger.Pay(type, 50_000);
                ledger.Pay(gold, 50_000_000);
            }
        );
    }

    [Fact]
    public void Invalid_smithy_requests_are_refused_and_change_nothing()
    {
        long young = Give(normal),
            ripe = Give(rare, 20),
            top = Give(imperishability, 20),
            old = Give(ancient);
        long locked = Give(rare, 20, change: item => item.a_bLock = true);
        long worn = caller.Arrange((hero, _) => hero.Record.GetGearItem(KQ_EquipPart.weapon)!.a_lGUID);
        long spare = caller.Spares[0],
            last = Give(imperishability, change: item => item.a_iReinforce = 20);
        long perfect = Give(imperishability, 40, change: item => item.a_iTranscendence = 10);
        long nearlyLast = Give(imperishability, change: item => item.a_iReinforce = 17);
        var options = Look(old).a_dicItemOptions;
        long twin = Give(ancient, change: item => item.a_dicItemOptions = options);
        (KQ_API Call, object Values, int Code)[] cases =
        [
            (kq_item_grow, new { lBaseSerialNo = ripe }, -1),
            (kq_item_grow, new { lBaseSerialNo = young, lMatSerialNo1 = young }, -1),
            (
                kq_item_grow,
                new
                {
                    lBaseSerialNo = young,
                    lMatSerialNo1 = spare,
                    lMatSerialNo2 = spare,
                    btMatCnt = 2,
                },
                -1
            ),
            (
                kq_item_grow,
                new
                {
                    lBaseSerialNo = young,
                    lMatSerialNo1 = spare,
                    lMatSerialNo2 = locked,
                    btMatCnt = 2,
                },
                -1
            ),
            (kq_item_grow, new { lBaseSerialNo = young, lMatSerialNo1 = worn }, -1),
            (kq_item_grow, new { lBaseSerialNo = young, btMatCnt = 2 }, -1),
            (
                kq_item_grow,
                new
                {
                    lBaseSerialNo = young,
                    lMatSerialNo1 = 0,
                    btMatCnt = 0,
                },
                -1
            ),
            (kq_item_grow, new { lBaseSerialNo = young, btTutorial = 1 }, -1),
            (
                kq_item_grow_new,
                new
                {
                    lBaseSerialNo = young,
                    strMatIDs = $"{spare},x",
                    btMatCnt = 2,
                },
                -1
            ),
            (
                kq_item_grow_new,
                new
                {
                    lBaseSerialNo = young,
                    strMatIDs = $"{spare},{spare}",
                    btMatCnt = 2,
                },
                -1
            ),
            (kq_item_mix, new { lBaseSerialNo = ripe, lMatSerialNo = Give(rare, 19) }, -1),
            (kq_item_mix, new { lBaseSerialNo = ripe, lMatSerialNo = Give(advanced, 20) }, -1),
            (kq_item_mix, new { lBaseSerialNo = ripe, lMatSerialNo = Give(rare, 20, Armour) }, -1),
            (kq_item_rate_mix, new { lBaseSerialNo = locked, lMatSerialNo = ripe }, -1),
            (kq_item_advance, new { lBaseSerialNo = young }, -1),
            (kq_item_advance, new { lBaseSerialNo = top }, -1),
            (kq_item_advance, new { lBaseSerialNo = Give(mythology, 20) }, -1),
            (kq_item_trans, new { lBaseSerialNo = last, lMatSerialNo = top }, -1),
            (kq_item_trans, new { lBaseSerialNo = top, lMatSerialNo = old }, -1),
            (kq_item_trans, new { lBaseSerialNo = top, lMatSerialNo = Give(imperishability, 1, SetSword) }, -1),
            (kq_item_trans, new { lBaseSerialNo = perfect, lMatSerialNo = top }, -1),
            (
                kq_reinforce,
                new
                {
                    lBaseSerialNo = old,
                    iTicket1 = 601,
                    iTicket2 = 602,
                },
                -1
            ),
            (
                kq_reinforce,
                new
                {
                    lBaseSerialNo = ripe,
                    iTicket1 = 602,
                    iTicket2 = 601,
                },
                -1
            ),
            (
                kq_reinforce,
                new
                {
                    lBaseSerialNo = old,
                    iTicket1 = 603,
                    btBack = 1,
                },
                -1
            ),
            (
                kq_reinforce,
                new
                {
                    lBaseSerialNo = last,
                    iTicket1 = 603,
                    btBack = 1,
                },
                -1
            ),
            (
                kq_reinforce,
                new
                {
                    lBaseSerialNo = nearlyLast,
                    iTicket1 = 602,
                    iTicket2 = 601,
                },
                -1
            ),
            (kq_option_trans, new { lBaseSerialNo = ripe, lMatSerialNo = old }, -101),
            (kq_option_trans, new { lBaseSerialNo = top, lMatSerialNo = old }, -101),
            (kq_option_trans, new { lBaseSerialNo = old, lMatSerialNo = Give(ancient, 1, Armour) }, -101),
            (
                kq_option_trans,
                new
                {
                    lBaseSerialNo = old,
                    lMatSerialNo = twin,
                    btBaseOption = 3,
                },
                -101
            ),
            (
                kq_option_trans,
                new
                {
                    lBaseSerialNo = old,
                    lMatSerialNo = twin,
                    btMatOption = 3,
                },
                -101
            ),
            (
                kq_option_trans,
                new
                {
                    lBaseSerialNo = old,
                    lMatSerialNo = twin,
                    btBaseOption = 1,
                },
                -102
            ),
            (kq_option_trans, new { lBaseSerialNo = old, lMatSerialNo = old }, -1),
            (kq_option_trans, new { lBaseSerialNo = old, lMatSerialNo = 999_999 }, -30),
        ];

        string before = Holdings();
        Assert.All(cases, one => Assert.Equal(one.Code, ResultOf(caller.Send(one.Call, one.Values))));
        Assert.Equal(before, Holdings());

        caller.Arrange((_, ledger) => ledger.Charge(odin, ledger.AmountOf(odin)));
        Assert.Equal(-103, ResultOf(caller.Send(kq_option_trans, new { lBaseSerialNo = old, lMatSerialNo = twin })));
    }

    [Fact]
    public void Level_up_costs_depend_on_grade_and_material_and_surplus_experience_is_lost()
    {
        long target = Give(normal),
            goldBefore = Amount(gold),
            odinBefore = Amount(odin);
        caller.Send(kq_item_grow, new { lBaseSerialNo = target, lMatSerialNo1 = Give(normal) });
        Assert.Equal((6, 90, goldBefore - 100), (Look(target).a_iUpgrade, Look(target).a_lEXP, Amount(gold)));

        string plenty = string.Join(',', Enumerable.Range(0, 12).Select(_ => Give(legend, 1, SetSword)));
        caller.Send(
            kq_item_grow_new,
            new
            {
                lBaseSerialNo = target,
                strMatIDs = plenty,
                btMatCnt = 12,
                btCash = 1,
            }
        );
        Assert.Equal((20, 0), (Look(target).a_iUpgrade, Look(target).a_lEXP));
        Assert.Equal((goldBefore - 100, odinBefore - 12), (Amount(gold), Amount(odin)));
    }

    [Fact]
    public void The_smithy_tutorial_levels_up_an_item_only_once()
    {
        long target = Give(normal),
            before = Amount(gold);
        var lesson = new
        {
            lBaseSerialNo = target,
            btTutorial = 1,
            lMatSerialNo1 = 0,
        };
        for (int time = 0; time < 3; time++)
        {
            Assert.Equal(0, KQ_JSONCtrl.GetINT(caller.Send(kq_item_grow, lesson)["table0"]![0], "Result", -1));
            Assert.Equal((6, before), (Look(target).a_iUpgrade, Amount(gold)));
        }
    }

    [Theory]
    [InlineData(normal, 20, advanced, false)]
    [InlineData(KQ_ItemGradeType.hero, 20, ancient, true)]
    [InlineData(imperishability, 1, mythology, true)]
    public void Combining_gives_a_new_item_of_the_next_grade(
        KQ_ItemGradeType grade,
        int level,
        KQ_ItemGradeType made,
        bool ofASet
    )
    {
        long target = Give(grade, level),
            material = Give(grade, level, BetterSword);
        var reply = caller.Send(kq_item_mix, new { lBaseSerialNo = target, lMatSerialNo = material });

        var item = Look(KQ_JSONCtrl.GetLONG(reply["table2"]![0], "GUID"));
        var row = item.a_vItemData!;
        Assert.Equal(made, item.a_eGrade);
        Assert.Equal(1, item.a_iUpgrade);
        Assert.Equal(KQ_ItemKind.weapon, row.a_eKind);
        Assert.Equal(1, row.a_iClassCode);
        Assert.Equal((ofASet, ofASet ? 10 : 4, 2), (row.a_iSetGroup != 0, row.a_iCoreLevel, reply["table3"]!.Count));
    }

    [Fact]
    public void Combining_by_chance_can_lose_the_material_but_never_fails_with_insurance()
    {
        bool Mix(int safe)
        {
            long target = Give(imperishability),
                material = Give(imperishability);
            var reply = caller.Send(
                kq_item_rate_mix,
                new
                {
                    lBaseSerialNo = target,
                    lMatSerialNo = material,
                    btUseSafe = safe,
                }
            );
            bool failed = KQ_JSONCtrl.GetLONG(reply["table2"]![0], "GUID") == target;
            Assert.Equal(failed ? 1 : 2, reply["table3"]!.Count);
            return !failed;
        }

        long before = Amount(odin);
        Assert.Equal([false, true], Enumerable.Range(0, 15).Select(_ => Mix(0)).Distinct().Order());
        Assert.All(Enumerable.Range(0, 6).Select(_ => Mix(1)), Assert.True);
        Assert.Equal(before - 6 * 400, Amount(odin));
    }

    [Theory]
    [InlineData(KQ_ReinforceCostType.normal, 9, new[] { 0, 1 })]
    [InlineData(KQ_ReinforceCostType.normal, 10, new[] { -1, 1 })]
    [InlineData(KQ_ReinforceCostType.premium, 8, new[] { 1 })]
    [InlineData(KQ_ReinforceCostType.premium, 17, new[] { 0, 1 })]
    [InlineData(KQ_ReinforceCostType.back, 1, new[] { -1, 0, 1, 2 })]
    [InlineData(KQ_ReinforceCostType.back, 19, new[] { -2, -1, 0, 1 })]
    public void Each_kind_of_reinforcement_has_its_own_possible_outcomes(
        KQ_ReinforceCostType way,
        int step,
        int[] outcomes
    )
    {
        long item = Give(imperishability);
        var (iTicket1, iTicket2, btBack) = Reinforcement.GetTicketParameters(way);
        var seen = new SortedSet<int>();
        for (int i = 0; i < 30; i++)
        {
            caller.Arrange((hero, _) => hero.GetItem(item).a_iReinforce = step);
            var reply = caller.Send(
                kq_reinforce,
                new
                {
                    lBaseSerialNo = item,
                    iTicket1,
                    iTicket2,
                    btBack,
                }
            );
            int changed = KQ_JSONCtrl.GetINT(reply["table0"]![0], "Changed");
            Assert.Equal(step + changed, Look(item).a_iReinforce);
            seen.Add(changed);
        }

        Assert.Equal(outcomes, seen);
    }

    private long Give(KQ_ItemGradeType grade, int level = 1, int id = Sword, Action<KQ_GearItem>? change = null) =>
        caller.Arrange(
            (hero, ledger) =>
            {
                var item = Items.CreateItem(KQ_ItemData.GetItemData(id)!, grade);
                item.a_iUpgrade = level;
                change?.Invoke(item);
                Assert.True(ledger.GrantItem(hero, item));
                return item.a_lGUID;
            }
        );

    private KQ_GearItem Look(long serial) => caller.Arrange((hero, _) => hero.GetItem(serial));

    private long Amount(KQ_ResourceType type) => caller.Arrange((_, ledger) => ledger.AmountOf(type));

    private string Holdings() =>
        caller.Arrange(
            (hero, ledger) => string.Concat(Items.RowsOf(hero).Concat(ledger.AllResources).Select(row => row.Node))
        );
}
