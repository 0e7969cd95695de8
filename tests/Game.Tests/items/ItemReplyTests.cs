using static Orvane.Game.KQ_AccountCtrl.STEP;
using static Orvane.Game.KQ_GearSetType;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests what the account does with replies of the service about items. At first, the hero has two weapons: one is
/// equipped in the first and the third gear set, the other is spare. The hero uses the first gear set.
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

    // Parts of such a row. They say in which gear sets the item is equipped.
    private const string InFirstSet = "Gear SET0=1";
    private const string InSecondSet = "Gear SET1=1";
    private const string InThirdSet = "Gear SET2=1";

    // Parts of a reply. They say where the old item is no longer equipped.
    private const string ReleasedFromThisSet = "Result=0";
    private const string ReleasedFromAllSets = "Result=1";

    // Rows of items that belong to no hero of the account.
    private const string ItemOfUnknownHero = "Slot Index=2;GUID=1";
    private const string ItemWithoutHero = "GUID=3;Item ID=500";

    private const KQ_GearSetType FirstGearSet = set_0;
    private const KQ_GearSetType SecondGearSet = set_1;
    private const KQ_GearSetType ThirdGearSet = set_2;

    private const int FireArmour = FireSet + (int)KQ_EquipPart.armor;
    private const int IceArmour = IceSet + (int)KQ_EquipPart.armor;

    private readonly KQ_CharacterDB hero;

    public ItemReplyTests()
    {
        hero = CreateOwnHero();
        Account.LoadITEMs(Rows($"{EquippedRow};{InFirstSet};{InThirdSet}", SpareRow));
    }

    private IEnumerable<long> OwnedItems => hero.a_vITEMs.Select(item => item.a_lGUID);

    /// <summary>The weapon that the game offers to equip because it is better.</summary>
    private static KQ_GearItem? OfferedWeapon => KQ_ShiftItemMGR.a_inst.Candidates[(int)KQ_EquipPart.weapon];

    [Fact]
    public void Loading_items_replaces_all_former_ones()
    {
        Assert.Equal([Equipped, Spare], OwnedItems);

        Assert.True(Account.LoadITEMs(Rows(SpareRow)));

        Assert.Equal([Spare], OwnedItems);
        AssertEquippedWeapons(firstSet: null, secondSet: null, thirdSet: null);
    }

    [Fact]
    public void Loaded_items_are_equipped_in_their_gear_sets()
    {
        Account.LoadITEMs(Rows($"{SpareRow};{InSecondSet}"));

        AssertEquippedWeapons(firstSet: null, secondSet: Spare, thirdSet: null);

        // The weapon raises the attack value of this gear set.
        Assert.NotEqual(0, hero.GetItemSTAT(KQ_StatType.AP, SecondGearSet));
    }

    [Fact]
    public void Loaded_items_are_not_marked_as_new()
    {
        Account.LoadITEMs(Rows(SpareRow));

        Assert.False(Assert.Single(hero.a_vITEMs).a_bNew);
    }

    [Fact]
    public void Loading_items_skips_invalid_rows()
    {
        const string ofUnknownHero = "Slot Index=1;Item ID=500";
        const string ofNoHero = "Item ID=500";
        const string ofUnknownKind = "Slot Index=0;Item ID=404";
        const string notGear = "Slot Index=0;Item ID=900";

        Assert.True(Account.LoadITEMs(Rows(ofUnknownHero, ofNoHero, ofUnknownKind, notGear, SpareRow)));

        Assert.Equal([Spare], OwnedItems);
        Assert.Equal(4, Game.LogLines.Count(line => line.Contains("is ignored")));
    }

    [Fact]
    public void Loading_items_fails_without_a_table() => Assert.False(Account.LoadITEMs(vDATA: null));

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_newly_equipped_weapon_replaces_the_old_one_only_in_the_current_gear_set(bool isNewWeaponFirstInReply)
    {
        const long oldWeapon = Equipped;
        const long newWeapon = Spare;
        string oldRow = $"{EquippedRow};{InThirdSet}";
        string newRow = $"{SpareRow};{InFirstSet}";

        // The order of the rows must not matter.
        var items = isNewWeaponFirstInReply ? Rows(newRow, oldRow) : Rows(oldRow, newRow);

        Receive(API_ITEM_EQUIP, items: items, details: Rows($"{ReleasedFromThisSet};Release GUID={oldWeapon}"));

        AssertEquippedWeapons(firstSet: newWeapon, secondSet: null, thirdSet: oldWeapon);
        Assert.True(CallHasSucceeded);
    }

    /// <summary>The reply says whether the old weapon is removed only from the current gear set or from all.</summary>
    [Fact]
    public void When_a_new_weapon_is_equipped_the_old_one_can_also_be_removed_from_all_gear_sets()
    {
        const long oldWeapon = Equipped;
        const long newWeapon = Spare;

        Receive(
            API_ITEM_EQUIP,
            items: Rows(EquippedRow, $"{SpareRow};{InFirstSet}"),
            details: Rows($"{ReleasedFromAllSets};Release GUID={oldWeapon}")
        );

        AssertEquippedWeapons(firstSet: newWeapon, secondSet: null, thirdSet: null);
    }

    [Fact]
    public void Levelling_up_an_item_costs_gold_and_uses_up_the_material()
    {
        const string remainingGold = "Type=1;Count=40";

        Receive(
            API_ITEM_GROW,
            amounts: Rows(remainingGold),
            items: Rows(EquippedRow),
            details: Rows($"Delete GUID={Spare}")
        );

        Assert.Equal(40, Account.a_lGold);
        Assert.Equal([Equipped], OwnedItems);
        Assert.True(CallHasSucceeded);
    }

    [Fact]
    public void A_reply_succeeds_even_if_it_deletes_an_item_that_the_hero_does_not_have()
    {
        Receive(API_ITEM_GROW, items: Rows(EquippedRow), details: Rows($"Delete GUID={Unknown}"));

        Assert.Equal([Equipped, Spare], OwnedItems);
        Assert.True(CallHasSucceeded);
    }

    /// <summary>"Upgrade" is the level of an item.</summary>
    [Fact]
    public void Levelling_up_a_weapon_raises_the_attack_value_of_all_its_gear_sets()
    {
        int attackBefore = hero.GetItemSTAT(KQ_StatType.AP, FirstGearSet);

        Receive(API_ITEM_GROW, items: Rows($"{EquippedRow};Upgrade=5;{InFirstSet};{InThirdSet}"));

        int attack = hero.GetItemSTAT(KQ_StatType.AP, FirstGearSet);
        Assert.True(attack > attackBefore);
        Assert.Equal(attack, hero.GetItemSTAT(KQ_StatType.AP, ThirdGearSet));
    }

    /// <summary>The second kind of combination can fail, but here it succeeds.</summary>
    [Theory]
    [InlineData(API_ITEM_MIX)]
    [InlineData(API_ITEM_RATE_MIX)]
    public void Combining_items_adds_a_new_one_and_uses_up_the_material(KQ_AccountCtrl.STEP combination)
    {
        Receive(combination, items: Rows(NewRow), details: Rows($"Delete GUID={Spare}"));

        Assert.Equal([Equipped, New], OwnedItems);
        Assert.True(hero.a_vITEMs[^1].a_bNew);

        // The result window shows these values.
        Assert.True(KQ_MixItemCtrl.a_IsSuccess);
        Assert.Equal(New, KQ_MixItemCtrl.a_lResultNewSerialNo);
    }

    [Theory]
    [InlineData(API_ITEM_MIX)]
    [InlineData(API_ITEM_RATE_MIX)]
    public void The_game_offers_to_equip_a_better_item_that_was_made_by_combining_others(
        KQ_AccountCtrl.STEP combination
    )
    {
        // The new weapon is of a stronger kind than the equipped one.
        Receive(combination, items: Rows(NewRow), details: Rows($"Delete GUID={Spare}"));

        Assert.Equal(New, OfferedWeapon?.a_lGUID);
    }

    [Fact]
    public void If_combining_two_items_fails_one_of_them_remains()
    {
        // Instead of a new item, the reply contains the one that remains.
        Receive(API_ITEM_RATE_MIX, items: Rows(SpareRow), details: Rows($"Delete GUID={Equipped}"));

        Assert.Equal([Spare], OwnedItems);
        Assert.False(hero.a_vITEMs[0].a_bNew);

        // This weapon is better than the one that was equipped. If it were new, the game would offer to equip it.
        Assert.Null(OfferedWeapon);

        Assert.False(KQ_MixItemCtrl.a_IsSuccess);
        Assert.Equal(Spare, KQ_MixItemCtrl.a_lResultNewSerialNo);
    }

    /// <summary>The game offers to equip new gear that is better than the equipped one.</summary>
    [Fact]
    public void A_better_weapon_from_a_reward_is_offered_instead_of_better_armour_that_was_found_earlier()
    {
        var offers = KQ_ShiftItemMGR.a_inst;

        // The hero has no armour yet, so any armour is better.
        offers.AddShiftITEM(CreateGear(IceArmour, "GUID=7"));
        Assert.NotNull(offers.Candidates[(int)KQ_EquipPart.armor]);

        // The weapon from the reward is of a stronger kind than the equipped one.
        ReceiveNewItems(NewRow);

        Assert.Equal(New, OfferedWeapon?.a_lGUID);
        Assert.Null(offers.Candidates[(int)KQ_EquipPart.armor]);
    }

    [Fact]
    public void Auto_equip_replaces_all_gear_of_the_current_gear_set()
    {
        hero.EquipGEAR(CreateGear(FireArmour));

        // Auto equip has chosen the spare weapon, and no armour.
        ReceiveAutoEquip(Spare);

        AssertEquippedWeapons(firstSet: Spare, secondSet: null, thirdSet: Equipped);
        Assert.Null(hero.GetGearItem(KQ_EquipPart.armor));
    }

    [Fact]
    public void Auto_equip_ignores_items_that_the_hero_does_not_have()
    {
        ReceiveAutoEquip(Spare, Unknown);

        Assert.Equal(Spare, hero.GetGearItem(KQ_EquipPart.weapon)?.a_lGUID);
        Assert.True(CallHasSucceeded);
    }

    [Fact]
    public void If_auto_equip_finds_no_items_the_hero_keeps_the_equipped_ones()
    {
        hero.EquipGEAR(CreateGear(FireArmour));

        ReceiveAutoEquip();

        Assert.Equal(Equipped, hero.GetGearItem(KQ_EquipPart.weapon)?.a_lGUID);
        Assert.NotNull(hero.GetGearItem(KQ_EquipPart.armor));
        Assert.True(CallHasSucceeded);
    }

    /// <summary>
    /// A hero can switch between several gear sets, each with its own items. The skill of an ancient set, such as the
    /// fire set, needs all items of this set in the highest grade, which is 7.
    /// </summary>
    [Fact]
    public void The_ancient_skill_is_available_only_while_the_hero_uses_the_gear_set_with_all_ancient_items()
    {
        Charts.AddAllSkill(hero);
        hero.a_dicAncientForce[FireSet] = new KQ_AncientForce(FireSet, bApplying: true, bLiberate: true);

        // The hero uses the first gear set, so only that one gets the items.
        EquipSet(hero, FireSet, "Grade=7");

        SelectGearSet(FirstGearSet);
        Assert.NotNull(hero.GetSKILL(KQ_SkillSLOT.ancient_Active));

        SelectGearSet(SecondGearSet);
        Assert.Null(hero.GetSKILL(KQ_SkillSLOT.ancient_Active));

        SelectGearSet(FirstGearSet);
        Assert.NotNull(hero.GetSKILL(KQ_SkillSLOT.ancient_Active));

        static void SelectGearSet(KQ_GearSetType gearSet)
        {
            var reply = Row("result=0");
            reply["table0"] = Rows($"Result=0;SetID={(int)gearSet};SlotID=0");
            Account.m_eSTEP = API_GEARSET_CHANGE;
            Account.OnAPI_GEARSET_CHANGE(reply, bERROR: false, strERROR: null);
        }
    }

    [Theory]
    [InlineData(API_ITEM_GROW)]
    [InlineData(API_ITEM_MIX)]
    public void A_reply_without_the_expected_item_fails_before_anything_is_deleted(KQ_AccountCtrl.STEP call)
    {
        Receive(call, items: Rows(), details: Rows($"Delete GUID={Spare}"));

        Assert.Equal([Equipped, Spare], OwnedItems);
        Assert.True(Account.m_bAPIResultFail);
        Assert.False(CallHasSucceeded);
    }

    [Theory]
    [InlineData(API_ITEM_TRANS, ItemOfUnknownHero)]
    [InlineData(API_ITEM_MIX, ItemWithoutHero)]
    public void A_reply_with_an_item_of_no_known_hero_fails_before_anything_is_deleted(
        KQ_AccountCtrl.STEP call,
        string invalidItem
    )
    {
        Receive(call, items: Rows(invalidItem), details: Rows($"Delete GUID={Spare}"));

        Assert.Equal([Equipped, Spare], OwnedItems);
        Assert.True(Account.m_bAPIResultFail);
        Assert.False(CallHasSucceeded);
    }

    [Fact]
    public void A_mission_can_count_only_new_items_of_certain_grades()
    {
        // The mission is to get nine items of the grades 3 to 5, which the table writes as 35.
        DefineMission((KQ_MissionConditionType.earn_gear, 9), (KQ_MissionConditionType.condition_itemgrade, 35));

        ReceiveNewItems($"{SpareRow};Grade=2", $"{SpareRow};Grade=3", $"{SpareRow};Grade=5", $"{SpareRow};Grade=6");

        Assert.Equal(2, UpdateProgressOfMission());
    }

    [Fact]
    public void The_progress_of_a_mission_to_level_up_a_weapon_is_the_level_of_the_weapon()
    {
        const int requiredLevel = 20;
        DefineMission((KQ_MissionConditionType.weapon_lv, requiredLevel));

        // The reply calls the level of an item "Upgrade".
        Receive(API_ITEM_GROW, items: Rows($"{EquippedRow};Upgrade=7"));

        Assert.Equal(7, UpdateProgressOfMission());
    }

    /// <summary>True if the account has accepted the reply, and goes on with its next step.</summary>
    private static bool CallHasSucceeded => Account.m_eSTEP == Next;

    /// <summary>Checks which weapon is equipped in each of the three gear sets.</summary>
    private void AssertEquippedWeapons(long? firstSet, long? secondSet, long? thirdSet)
    {
        Assert.Equal(firstSet, hero.GetGearItem(KQ_EquipPart.weapon, FirstGearSet)?.a_lGUID);
        Assert.Equal(secondSet, hero.GetGearItem(KQ_EquipPart.weapon, SecondGearSet)?.a_lGUID);
        Assert.Equal(thirdSet, hero.GetGearItem(KQ_EquipPart.weapon, ThirdGearSet)?.a_lGUID);
    }

    /// <summary>Gives the account one mission. Its first condition counts the progress.</summary>
    private void DefineMission(params (KQ_MissionConditionType Type, int Goal)[] conditions)
    {
        ReplaceTable(KQ_ChartType.Mission, $"iID,btType\n1,{(int)KQ_MissionType.challenge}");
        var rows = conditions.Select(
            (condition, index) => $"{index + 1},1,{(int)condition.Type},{condition.Goal},{(index == 0 ? 1 : 0)}"
        );
        ReplaceTable(
            KQ_ChartType.MissionCondition,
            $"iID,iMissionID,btConditionType,lGoalCount,btProgress\n{string.Join('\n', rows)}"
        );
        KQ_MissionMGR.a_inst.LoadMISSIONs(Rows("Mission ID=1;GUID=1"));
    }

    private static int UpdateProgressOfMission()
    {
        KQ_MissionMGR.a_inst.ProgressMission();
        return Assert.Single(KQ_MissionMGR.a_inst.Missions).a_iProgressValue;
    }

    /// <summary>Receives new items, such as a reward.</summary>
    private static void ReceiveNewItems(params string[] rows) =>
        Account.OnAPI_ITEM_ADD(Rows(rows), bERROR: false, strERROR: null, API_BEGIN_UPDATE);

    /// <summary>Receives the items that auto-equip has chosen for the current gear set.</summary>
    private static void ReceiveAutoEquip(params long[] items) =>
        Receive(API_ITEM_EQUIP_AUTO, Rows([.. items.Select(item => $"Serial No={item}")]));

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
        Account.OnAPI_ITEM_RESULT(reply, bERROR: false, strERROR: null);
    }
}
