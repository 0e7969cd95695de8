using static Orvane.Game.KQ_AccountCtrl.STEP;
using static Orvane.Game.KQ_GearSetType;

namespace Orvane.Game.Tests;

public class ItemReplyTests : RecordTest
{
    private const string Worn = "Slot Index=0;GUID=1;Item ID=500;Upgrade=1";
    private const string Spare = "Slot Index=0;GUID=2;Item ID=600;Upgrade=1";

    private readonly KQ_CharacterDB hero;

    public ItemReplyTests()
    {
        hero = OwnHero();
        Account.LoadITEMs(Rows(Worn + ";Gear SET0=1;Gear SET2=1", Spare));
    }

    private IEnumerable<long> Serials => hero.a_vITEMs.Select(item => item.a_lGUID);

    private IEnumerable<long?> Weapons =>
        KQ_CharacterDB.GearSets.ToArray().Select(set => hero.GetGearItem(KQ_EquipPart.weapon, set)?.a_lGUID);

    [Fact]
    public void Loading_items_replaces_the_bag_and_skips_invalid_rows()
    {
        Assert.True(
            Account.LoadITEMs(
                Rows(
                    "Slot Index=1;Item ID=500",
                    "Item ID=500",
                    "Slot Index=0;Item ID=404",
                    "Slot Index=0;Item ID=900",
                    Spare + ";Gear SET1=1"
                )
            )
        );

        Assert.Equal([2L], Serials);
        Assert.Equal([null, 2, null], Weapons);
        Assert.Equal(250, hero.GetItemSTAT(KQ_StatType.AP, set_1));
        Assert.False(hero.a_vITEMs[0].a_bNew);
        Assert.Equal(4, Game.LogLines.Count(line => line.Contains("is ignored")));
        Assert.False(Account.LoadITEMs(null));
    }

    [Theory]
    [InlineData(false, 0)]
    [InlineData(true, 0)]
    [InlineData(false, 1)]
    [InlineData(true, 1)]
    public void Equipping_a_weapon_replaces_the_old_one_in_either_row_order(bool newRowFirst, int releaseAll)
    {
        string[] rows = [Worn + (releaseAll == 1 ? "" : ";Gear SET2=1"), Spare + ";Gear SET0=1"];

        Answer(
            API_ITEM_EQUIP,
            null,
            Rows(newRowFirst ? [rows[1], rows[0]] : rows),
            Rows($"Result={releaseAll};Release GUID=1")
        );

        Assert.Equal([2, null, releaseAll == 1 ? null : 1], Weapons);
        Assert.Equal(Next, Account.m_eSTEP);
    }

    [Fact]
    public void Levelling_up_an_item_costs_gold_updates_every_gear_set_and_consumes_the_material()
    {
        Answer(
            API_ITEM_GROW,
            Rows("Type=1;Count=40"),
            Rows(Worn + ";Upgrade=5;Gear SET0=1;Gear SET2=1"),
            Rows("Delete GUID=2", "Delete GUID=404")
        );

        Assert.Equal([1L], Serials);
        Assert.Equal(
            (40, 300, 300),
            (Account.a_lGold, hero.GetItemSTAT(KQ_StatType.AP, set_0), hero.GetItemSTAT(KQ_StatType.AP, set_2))
        );
        Assert.Equal(Next, Account.m_eSTEP);
    }

    [Theory]
    [InlineData(API_ITEM_MIX, 3, true)]
    [InlineData(API_ITEM_RATE_MIX, 3, true)]
    [InlineData(API_ITEM_RATE_MIX, 1, false)]
    public void Combining_adds_the_result_only_if_it_is_a_new_item(KQ_AccountCtrl.STEP step, long serial, bool success)
    {
        Answer(step, null, Rows($"{Spare};GUID={serial}"), Rows("Delete GUID=2"));

        Assert.Equal(success ? [1, 3] : [1], Serials);
        Assert.Equal(
            (serial, success, success),
            (KQ_MixItemCtrl.a_lResultNewSerialNo, KQ_MixItemCtrl.a_IsSuccess, hero.a_vITEMs[^1].a_bNew)
        );
        Assert.Equal(success ? serial : null, KQ_ShiftItemMGR.a_inst.Candidates[0]?.a_lGUID);
    }

    [Fact]
    public void A_reward_does_not_hide_the_better_gear_that_was_found_before_it()
    {
        KQ_ShiftItemMGR.a_inst.ClearCache();
        KQ_ShiftItemMGR.a_inst.AddShiftITEM(Gear(IceSet + 1, "GUID=7"));

        Account.OnAPI_ITEM_ADD(Rows($"{Spare};GUID=3"), false, null, API_ITEM_MIX);

        Assert.Equal([3, 7], KQ_ShiftItemMGR.a_inst.Candidates.Take(2).Select(gear => gear?.a_lGUID));
    }

    [Fact]
    public void Better_gear_from_an_earlier_run_is_offered_again_after_a_worse_find_is_declined()
    {
        Find($"{Spare};GUID=3;Upgrade=9");
        Find($"{Spare};GUID=4;Upgrade=2");
        Assert.Equal(4, Offered!.a_lGUID);

        KQ_ShiftItemMGR.a_inst.ForgetWorseItems(Offered);
        KQ_ShiftItemMGR.a_inst.OfferFoundItemsAgain();
        Assert.Equal(3, Offered!.a_lGUID);

        KQ_ShiftItemMGR.a_inst.ForgetWorseItems(Offered);
        KQ_ShiftItemMGR.a_inst.OfferFoundItemsAgain();
        Assert.Null(Offered);

        static void Find(string row)
        {
            KQ_ShiftItemMGR.a_inst.ClearCache();
            Account.OnAPI_ITEM_ADD(Rows(row), false, null, API_BEGIN_UPDATE);
        }
    }

    [Fact]
    public void Auto_equip_first_unequips_the_current_set_unless_its_list_is_empty()
    {
        hero.EquipGEAR(Gear(FireSet + 1));
        Answer(API_ITEM_EQUIP_AUTO, Rows());
        Assert.Equal((Next, 2), (Account.m_eSTEP, hero.a_vGEARs[..10].Count(gear => gear != null)));

        Answer(API_ITEM_EQUIP_AUTO, Rows("Serial No=2", "Serial No=404"));
        Assert.Equal([2, null, 1], Weapons);
        Assert.Null(hero.GetGearItem(KQ_EquipPart.armor));
    }

    [Fact]
    public void The_ancient_skill_is_available_only_in_the_gear_set_that_unlocks_it()
    {
        Charts.AddAllSkill(hero);
        WearSet(hero, FireSet, "Grade=7");
        hero.a_dicAncientForce[FireSet] = new(FireSet, true, true);

        int? SkillIn(int set)
        {
            var reply = Row("result=0");
            reply["table0"] = Rows($"Result=0;SetID={set};SlotID=0");
            Account.m_eSTEP = API_GEARSET_CHANGE;
            Account.OnAPI_GEARSET_CHANGE(reply, false, null);
            return hero.GetSKILL(KQ_SkillSLOT.ancient_Active)?.a_iID;
        }

        Assert.Equal([5000, null, 5000], new[] { SkillIn(0), SkillIn(1), SkillIn(0) });
    }

    [Theory]
    [InlineData(API_ITEM_GROW, null)]
    [InlineData(API_ITEM_TRANS, "Slot Index=2;GUID=1")]
    [InlineData(API_ITEM_MIX, null)]
    [InlineData(API_ITEM_MIX, "GUID=3;Item ID=500")]
    public void An_invalid_item_row_fails_the_reply_before_anything_is_deleted(KQ_AccountCtrl.STEP step, string? row)
    {
        Answer(step, null, row == null ? Rows() : Rows(row), Rows("Delete GUID=2"));

        Assert.Equal([1, 2], Serials);
        Assert.True(Account.m_bAPIResultFail);
        Assert.NotEqual(Next, Account.m_eSTEP);
    }

    [Fact]
    public void Missions_count_new_items_by_grade_and_the_level_of_levelled_up_weapons()
    {
        Fill(KQ_ChartType.Mission, "iID,btType\n1,5\n2,5");
        Fill(
            KQ_ChartType.MissionCondition,
            "iID,iMissionID,btConditionType,lGoalCount,btProgress\n1,1,19,9,1\n2,1,47,35,0\n3,2,52,20,1"
        );
        KQ_MissionMGR.a_inst.LoadMISSIONs(Rows("Mission ID=1;GUID=1", "Mission ID=2;GUID=2"));

        Account.OnAPI_ITEM_ADD(
            Rows(Spare + ";Grade=2", Spare + ";Grade=3", Spare + ";Grade=5", Spare + ";Grade=6"),
            false,
            null,
            API_BEGIN_UPDATE
        );
        Answer(API_ITEM_GROW, null, Rows(Worn + ";Upgrade=7"));
        KQ_MissionMGR.a_inst.ProgressMission();

        Assert.Equal([2, 7], KQ_MissionMGR.a_inst.Missions.Select(mission => mission.a_iProgressValue));
    }

    private static KQ_GearItem? Offered => KQ_ShiftItemMGR.a_inst.Candidates[(int)KQ_EquipPart.weapon];

    private static void Answer(KQ_AccountCtrl.STEP step, params JsonNode?[] tables)
    {
        var reply = Row("result=0");
        reply["table0"] = Rows("Result=0");
        foreach (var (index, table) in tables.Index())
            reply[$"table{index + 1}"] = table;
        Account.m_eSTEP = step;
        Account.OnAPI_ITEM_RESULT(reply, false, null);
    }
}
