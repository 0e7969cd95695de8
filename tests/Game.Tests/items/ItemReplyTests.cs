using static Orvane.Game.KQ_AccountCtrl.STEP;
using static Orvane.Game.KQ_GearSetType;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests what the account does with replies of the service about items. At first, the hero has two weapons: one is
/// equipped in the first and the third gear set, the other is spare.
/// </summary>
public class ItemReplyTests : RecordTest
{
    // Serial numbers of items. The service identifies each item by its number.
    private const long Equipped = 1;
    private const long Spare = 2;
    private const long New = 3;
    private const long Unknown = 404;

    // Rows of a reply. A later value replaces an earlier one of the same column.
    private const string EquippedRow = "Slot Index=0;GUID=1;Item ID=500;Upgrade=1";
    private const string SpareRow = "Slot Index=0;GUID=2;Item ID=600;Upgrade=1";
    private const string NewRow = "Slot Index=0;GUID=3;Item ID=600;Upgrade=1";

    // Invalid parts of a reply.
    private const string NoItem = "";
    private const string ItemOfUnknownHero = "Slot Index=2;GUID=1";
    private const string ItemWithoutHero = "GUID=3;Item ID=500";

    private readonly KQ_CharacterDB hero;

    public ItemReplyTests()
    {
        hero = OwnHero();
        Account.LoadITEMs(Rows($"{EquippedRow};Gear SET0=1;Gear SET2=1", SpareRow));
    }

    private IEnumerable<long> OwnedItems => hero.a_vITEMs.Select(item => item.a_lGUID);

    /// <summary>The weapon that the game offers to equip because it is better.</summary>
    private static KQ_GearItem? OfferedWeapon => KQ_ShiftItemMGR.a_inst.Candidates[(int)KQ_EquipPart.weapon];

    [Fact]
    public void Loading_items_replaces_all_former_ones_with_their_gear_sets()
    {
        // Before, the hero also had an equipped weapon. The reply contains only the spare one, which is in the second
        // gear set now.
        Assert.True(Account.LoadITEMs(Rows($"{SpareRow};Gear SET1=1")));

        Assert.Equal([Spare], OwnedItems);
        AssertWeapons(first: null, second: Spare, third: null);

        // The weapon counts for the attack value of that set.
        Assert.NotEqual(0, hero.GetItemSTAT(KQ_StatType.AP, set_1));

        // Only items that the player has found since then are marked as new.
        Assert.False(hero.a_vITEMs[0].a_bNew);
    }

    [Fact]
    public void Loading_items_skips_invalid_rows_but_needs_a_table()
    {
        const string ofUnknownHero = "Slot Index=1;Item ID=500";
        const string ofNoHero = "Item ID=500";
        const string ofUnknownKind = "Slot Index=0;Item ID=404";
        const string notGear = "Slot Index=0;Item ID=900";

        // Only the last row is valid.
        Assert.True(Account.LoadITEMs(Rows(ofUnknownHero, ofNoHero, ofUnknownKind, notGear, SpareRow)));

        Assert.Equal([Spare], OwnedItems);
        Assert.Equal(4, Game.LogLines.Count(line => line.Contains("is ignored")));

        // Without a table, loading fails.
        Assert.False(Account.LoadITEMs(vDATA: null));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Equipping_a_weapon_releases_the_old_one_in_this_gear_set(bool isNewWeaponFirstInReply)
    {
        // The spare weapon is now equipped in the first gear set, which has the number 0.
        string[] rows = [$"{EquippedRow};Gear SET2=1", $"{SpareRow};Gear SET0=1"];
        if (isNewWeaponFirstInReply)
            Array.Reverse(rows);

        const string releasedInThisSet = "Result=0;Release GUID=1";
        Receive(API_ITEM_EQUIP, items: Rows(rows), details: Rows(releasedInThisSet));

        // The old weapon is still equipped in the third gear set.
        AssertWeapons(first: Spare, second: null, third: Equipped);

        // The account goes on with its next step, because the call has succeeded.
        Assert.Equal(Next, Account.m_eSTEP);
    }

    [Fact]
    public void The_old_weapon_can_also_be_released_in_all_gear_sets()
    {
        const string releasedInAllSets = "Result=1;Release GUID=1";

        // The spare weapon is now equipped in the first gear set. The old one was in the first and the third.
        Receive(API_ITEM_EQUIP, items: Rows(EquippedRow, $"{SpareRow};Gear SET0=1"), details: Rows(releasedInAllSets));

        AssertWeapons(first: Spare, second: null, third: null);
    }

    [Fact]
    public void Levelling_up_an_item_costs_gold_updates_every_gear_set_and_consumes_the_material()
    {
        int attackBefore = hero.GetItemSTAT(KQ_StatType.AP, set_0);

        // The reply contains the gold that is left, the item with its new level, and the items that were used up. The
        // hero never had the last of them, which must not matter.
        Receive(
            API_ITEM_GROW,
            amounts: Rows("Type=1;Count=40"),
            items: Rows($"{EquippedRow};Upgrade=5;Gear SET0=1;Gear SET2=1"),
            details: Rows($"Delete GUID={Spare}", $"Delete GUID={Unknown}")
        );

        Assert.Equal(40, Account.a_lGold);
        Assert.Equal([Equipped], OwnedItems);

        // The item is in the first and the third gear set.
        Assert.True(hero.GetItemSTAT(KQ_StatType.AP, set_0) > attackBefore);
        Assert.Equal(hero.GetItemSTAT(KQ_StatType.AP, set_0), hero.GetItemSTAT(KQ_StatType.AP, set_2));

        // The account goes on with its next step, because the call has succeeded.
        Assert.Equal(Next, Account.m_eSTEP);
    }

    /// <summary>With the second call, combining two items can fail, but here it succeeds.</summary>
    [Theory]
    [InlineData(API_ITEM_MIX)]
    [InlineData(API_ITEM_RATE_MIX)]
    public void Combining_two_items_adds_a_new_one_and_offers_to_equip_it(KQ_AccountCtrl.STEP call)
    {
        Receive(call, items: Rows(NewRow), details: Rows($"Delete GUID={Spare}"));

        Assert.Equal([Equipped, New], OwnedItems);
        Assert.True(hero.a_vITEMs[^1].a_bNew);
        Assert.True(KQ_MixItemCtrl.a_IsSuccess);
        Assert.Equal(New, KQ_MixItemCtrl.a_lResultNewSerialNo);
        Assert.Equal(New, OfferedWeapon?.a_lGUID);
    }

    [Fact]
    public void If_combining_two_items_fails_the_first_one_remains()
    {
        // The reply contains the first item instead of a new one. The second item is lost.
        Receive(API_ITEM_RATE_MIX, items: Rows($"{SpareRow};GUID={Equipped}"), details: Rows($"Delete GUID={Spare}"));

        Assert.Equal([Equipped], OwnedItems);
        Assert.False(hero.a_vITEMs[^1].a_bNew);
        Assert.False(KQ_MixItemCtrl.a_IsSuccess);
        Assert.Equal(Equipped, KQ_MixItemCtrl.a_lResultNewSerialNo);
        Assert.Null(OfferedWeapon);
    }

    [Fact]
    public void A_reward_does_not_hide_the_better_gear_that_was_found_before_it()
    {
        const long foundArmour = 7;

        // The hero has found armour that is better than the equipped one.
        KQ_ShiftItemMGR.a_inst.ClearCache();
        KQ_ShiftItemMGR.a_inst.AddShiftITEM(Gear(IceSet + (int)KQ_EquipPart.armor, $"GUID={foundArmour}"));

        // Then the hero gets a better weapon as a reward.
        Account.OnAPI_ITEM_ADD(Rows(NewRow), bERROR: false, strERROR: null, API_ITEM_MIX);

        Assert.Equal(New, OfferedWeapon?.a_lGUID);
        Assert.Equal(foundArmour, KQ_ShiftItemMGR.a_inst.Candidates[(int)KQ_EquipPart.armor]?.a_lGUID);
    }

    [Fact]
    public void Better_gear_from_an_earlier_run_is_offered_again_after_a_worse_find_is_declined()
    {
        const long better = 3;
        const long worse = 4;
        FindInNewRun($"{SpareRow};GUID={better};Upgrade=9");
        FindInNewRun($"{SpareRow};GUID={worse};Upgrade=2");

        // At first, the game offers only what the last run has brought.
        Assert.Equal(worse, OfferedWeapon?.a_lGUID);

        DeclineOffer();
        Assert.Equal(better, OfferedWeapon?.a_lGUID);

        DeclineOffer();
        Assert.Null(OfferedWeapon);

        static void FindInNewRun(string row)
        {
            KQ_ShiftItemMGR.a_inst.ClearCache();
            Account.OnAPI_ITEM_ADD(Rows(row), bERROR: false, strERROR: null, API_BEGIN_UPDATE);
        }

        static void DeclineOffer()
        {
            KQ_ShiftItemMGR.a_inst.ForgetWorseItems(OfferedWeapon!);
            KQ_ShiftItemMGR.a_inst.OfferFoundItemsAgain();
        }
    }

    [Fact]
    public void Auto_equip_replaces_all_gear_of_the_current_set()
    {
        hero.EquipGEAR(Gear(FireSet + (int)KQ_EquipPart.armor));

        // The service has chosen the spare weapon, and an item that the hero does not have.
        Receive(API_ITEM_EQUIP_AUTO, Rows($"Serial No={Spare}", $"Serial No={Unknown}"));

        // The reply names no armour, so the hero takes it off. Other gear sets keep their weapon.
        AssertWeapons(first: Spare, second: null, third: Equipped);
        Assert.Null(hero.GetGearItem(KQ_EquipPart.armor));
    }

    [Fact]
    public void Auto_equip_without_a_result_keeps_the_current_set()
    {
        hero.EquipGEAR(Gear(FireSet + (int)KQ_EquipPart.armor));

        // The reply names no items to equip.
        Receive(API_ITEM_EQUIP_AUTO, Rows());

        AssertWeapons(first: Equipped, second: null, third: Equipped);
        Assert.NotNull(hero.GetGearItem(KQ_EquipPart.armor));

        // The account goes on with its next step, because the call has succeeded.
        Assert.Equal(Next, Account.m_eSTEP);
    }

    [Fact]
    public void The_ancient_skill_is_available_only_in_the_gear_set_that_unlocks_it()
    {
        Charts.AddAllSkill(hero);

        // In the first gear set, the hero wears the whole fire set, which unlocks its ancient skill.
        WearSet(hero, FireSet, "Grade=7");
        hero.a_dicAncientForce[FireSet] = new KQ_AncientForce(FireSet, bApplying: true, bLiberate: true);

        // Gear sets are counted from 0.
        SelectGearSet(0);
        Assert.NotNull(hero.GetSKILL(KQ_SkillSLOT.ancient_Active));

        // In the second gear set, the hero does not wear the fire set.
        SelectGearSet(1);
        Assert.Null(hero.GetSKILL(KQ_SkillSLOT.ancient_Active));

        SelectGearSet(0);
        Assert.NotNull(hero.GetSKILL(KQ_SkillSLOT.ancient_Active));

        static void SelectGearSet(int number)
        {
            var reply = Row("result=0");
            reply["table0"] = Rows($"Result=0;SetID={number};SlotID=0");
            Account.m_eSTEP = API_GEARSET_CHANGE;
            Account.OnAPI_GEARSET_CHANGE(reply, false, null);
        }
    }

    [Theory]
    [InlineData(API_ITEM_GROW, NoItem)]
    [InlineData(API_ITEM_TRANS, ItemOfUnknownHero)]
    [InlineData(API_ITEM_MIX, NoItem)]
    [InlineData(API_ITEM_MIX, ItemWithoutHero)]
    public void A_missing_or_invalid_item_fails_the_reply_before_anything_is_deleted(
        KQ_AccountCtrl.STEP call,
        string invalidItem
    )
    {
        var items = invalidItem == NoItem ? Rows() : Rows(invalidItem);

        Receive(call, items: items, details: Rows($"Delete GUID={Spare}"));

        // The reply also says that the spare item was deleted, but the hero still has it.
        Assert.Equal([Equipped, Spare], OwnedItems);
        Assert.True(Account.m_bAPIResultFail);
        Assert.NotEqual(Next, Account.m_eSTEP);
    }

    [Fact]
    public void A_mission_can_count_only_new_items_of_certain_grades()
    {
        // A goal of 35 means the grades from 3 to 5.
        DefineMission((KQ_MissionConditionType.earn_gear, 9), (KQ_MissionConditionType.condition_itemgrade, 35));

        Account.OnAPI_ITEM_ADD(
            Rows($"{SpareRow};Grade=2", $"{SpareRow};Grade=3", $"{SpareRow};Grade=5", $"{SpareRow};Grade=6"),
            bERROR: false,
            strERROR: null,
            API_BEGIN_UPDATE
        );

        // Two of the four items have such a grade.
        AssertProgressOfMission(2);
    }

    [Fact]
    public void A_mission_can_ask_for_a_certain_level_of_a_weapon()
    {
        // The mission asks for level 20.
        DefineMission((KQ_MissionConditionType.weapon_lv, 20));

        Receive(API_ITEM_GROW, items: Rows($"{EquippedRow};Upgrade=7"));

        // The progress is the new level of the weapon, which the reply calls "Upgrade".
        AssertProgressOfMission(7);
    }

    private void AssertWeapons(long? first, long? second, long? third)
    {
        Assert.Equal(first, hero.GetGearItem(KQ_EquipPart.weapon, set_0)?.a_lGUID);
        Assert.Equal(second, hero.GetGearItem(KQ_EquipPart.weapon, set_1)?.a_lGUID);
        Assert.Equal(third, hero.GetGearItem(KQ_EquipPart.weapon, set_2)?.a_lGUID);
    }

    /// <summary>Gives the account one mission. Its first condition counts the progress.</summary>
    private void DefineMission(params (KQ_MissionConditionType Type, int Goal)[] conditions)
    {
        Fill(KQ_ChartType.Mission, $"iID,btType\n1,{(int)KQ_MissionType.challenge}");
        var rows = conditions.Select(
            (condition, index) => $"{index + 1},1,{(int)condition.Type},{condition.Goal},{(index == 0 ? 1 : 0)}"
        );
        Fill(
            KQ_ChartType.MissionCondition,
            $"iID,iMissionID,btConditionType,lGoalCount,btProgress\n{string.Join('\n', rows)}"
        );
        KQ_MissionMGR.a_inst.LoadMISSIONs(Rows("Mission ID=1;GUID=1"));
    }

    private static void AssertProgressOfMission(int expected)
    {
        KQ_MissionMGR.a_inst.ProgressMission();
        Assert.Equal(expected, Assert.Single(KQ_MissionMGR.a_inst.Missions).a_iProgressValue);
    }

    /// <summary>Receives a successful reply to a call about items.</summary>
    /// <param name="call">The call.</param>
    /// <param name="amounts">The new amounts of gold and others. For auto-equip, the items to equip.</param>
    /// <param name="items">The items that were changed or added.</param>
    /// <param name="details">Which items were released or deleted.</param>
    private static void Receive(
        KQ_AccountCtrl.STEP call,
        JsonNode? amounts = null,
        JsonNode? items = null,
        JsonNode? details = null
    )
    {
        var reply = Row("result=0");
        reply["table0"] = Rows("Result=0");
        reply["table1"] = amounts;
        reply["table2"] = items;
        reply["table3"] = details;
        Account.m_eSTEP = call;
        Account.OnAPI_ITEM_RESULT(reply, false, null);
    }
}
