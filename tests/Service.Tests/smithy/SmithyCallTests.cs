using Orvane.Game;
using Orvane.Peer;
using static Orvane.Game.KQ_ItemGradeType;
using static Orvane.Game.KQ_ResourceType;
using static Orvane.Peer.BarePlayer;
using static Orvane.Peer.ResultCode;
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

/// <summary>
/// In the smithy, players improve an item, the target. Most kinds of work use up other items, the materials. Levelling
/// up raises the item's level, and combining two items gives a new one. An upgrade gives an item the next grade, and
/// transcending raises its highest level. Reinforcement improves an item in steps from 0 to 20, in a standard or a
/// premium way, and reforging changes the step at random. An option is a bonus for one stat, which can be moved to
/// another item. Each refused request is checked to change neither the items nor the resources of the player.
/// </summary>
public sealed class SmithyCallTests : RunningService
{
    // IDs of items for the class of the hero, a burster.
    private const int Sword = 100110;
    private const int BetterSword = 100200;
    private const int Armour = 100101;
    private const int SwordOfASet = 2110100;

    private const int MaxLevel = 20;

    /// <summary>The game calls reforging "back".</summary>
    private const KQ_ReinforceCostType Reforging = KQ_ReinforceCostType.back;

    /// <summary>Stands in a request for no item.</summary>
    private const long NoItem = 0;

    private readonly Caller caller;

    public SmithyCallTests()
    {
        caller = new Caller(Service, "Ada");
        caller.ChangeAccount(
            (_, ledger) =>
            {
                ledger.Grant(odin, 50_000);
                ledger.Grant(gold, 50_000_000);
                ledger.Grant(ticket_B, 50_000);
                ledger.Grant(ticket_C, 50_000);
                ledger.Grant(ticket_P, 50_000);
            }
        );
    }

    private enum MoveOptionResult
    {
        Refused = ResultCode.Refused,
        NotOwned = -30,
        ItemsDoNotMatch = -101,
        StatAlreadyPresent = -102,
        NotEnoughOdin = -103,
    }

    [Fact]
    public void Locked_and_equipped_items_cannot_be_materials()
    {
        long target = Add(Sword, normal);
        long material = Add(Sword, normal);
        long locked = Add(Sword, normal, change: item => item.a_bLock = true);
        long equipped = caller.ChangeAccount((hero, _) => hero.Record.GetGearItem(KQ_EquipPart.weapon)!.a_lGUID);

        Assert.Equal(Refused, LevelUp(target, material, locked));
        Assert.Equal(Refused, LevelUp(target, equipped));

        Assert.Equal(Success, LevelUp(target, material));
    }

    [Fact]
    public void An_item_cannot_be_its_own_material()
    {
        long target = Add(Sword, normal);

        Assert.Equal(Refused, LevelUp(target, target));
    }

    [Fact]
    public void The_same_item_cannot_be_used_up_twice()
    {
        long target = Add(Sword, normal);
        long material = Add(Sword, normal);

        Assert.Equal(Refused, LevelUp(target, material, material));

        // For many materials, the game has another call with a list.
        Assert.Equal(Refused, LevelUpFromList(target, $"{material},{material}", count: 2));
    }

    [Fact]
    public void A_level_up_request_with_a_wrong_number_of_materials_is_refused()
    {
        long target = Add(Sword, normal);
        long material = Add(Sword, normal);

        // This request has no material at all.
        Assert.Equal(Refused, LevelUp(target));

        // The other two announce two materials, but contain only one. "x" is not an item.
        Assert.Equal(Refused, LevelUpFromList(target, $"{material},x", count: 2));
        var request = new
        {
            lBaseSerialNo = target,
            lMatSerialNo1 = material,
            btMatCnt = 2,
        };
        Assert.Equal(Refused, Request(kq_item_grow, request));
    }

    [Fact]
    public void An_item_of_the_highest_level_cannot_be_levelled_up()
    {
        long target = Add(Sword, rare, MaxLevel);
        long material = Add(Sword, normal);

        Assert.Equal(Refused, LevelUp(target, material));
    }

    [Fact]
    public void Materials_cost_gold_and_give_experience()
    {
        long target = Add(Sword, normal);
        long goldBefore = Amount(gold);

        // A sword of the lowest grade costs 150 gold as material.
        LevelUp(target, Add(Sword, normal));
        Assert.Equal(goldBefore - 150, Amount(gold));

        // Its experience raises the target from level 1 to 9, and 60 points of it remain for the next level.
        Assert.Equal(9, Find(target).a_iUpgrade);
        Assert.Equal(60, Find(target).a_lEXP);
    }

    [Fact]
    public void Materials_can_be_paid_for_with_odin_instead_of_gold()
    {
        long target = Add(Sword, normal);
        long firstMaterial = Add(Sword, normal);
        long secondMaterial = Add(Sword, normal);
        long goldBefore = Amount(gold);
        long odinBefore = Amount(odin);

        LevelUpFromList(target, $"{firstMaterial},{secondMaterial}", count: 2, payWithOdin: true);

        // Each material costs one odin.
        Assert.Equal(odinBefore - 2, Amount(odin));
        Assert.Equal(goldBefore, Amount(gold));
    }

    [Fact]
    public void Experience_beyond_the_highest_level_is_lost()
    {
        long target = Add(Sword, normal);

        // Twelve of these better swords give more experience than the target needs for the highest level.
        const int Count = 12;
        var materials = Enumerable.Range(0, Count).Select(_ => Add(SwordOfASet, legend)).ToList();
        LevelUpFromList(target, string.Join(',', materials), Count);

        Assert.Equal(MaxLevel, Find(target).a_iUpgrade);
        Assert.Equal(0, Find(target).a_lEXP);
    }

    /// <summary>The tutorial levels up an item with a material that the player does not own.</summary>
    [Fact]
    public void The_tutorial_levels_up_an_item_for_free_but_only_once()
    {
        long target = Add(Sword, normal);
        long goldBefore = Amount(gold);

        Assert.Equal(Success, LevelUpInTutorial(target, ownMaterial: NoItem));
        Assert.Equal(MaxLevel, Find(target).a_iUpgrade);

        // Players who repeat the tutorial can finish it each time, but the next item stays as it is.
        long nextTarget = Add(Sword, normal);
        Assert.Equal(Success, LevelUpInTutorial(nextTarget, ownMaterial: NoItem));
        Assert.Equal(1, Find(nextTarget).a_iUpgrade);

        Assert.Equal(goldBefore, Amount(gold));
    }

    [Fact]
    public void The_tutorial_uses_up_no_items_of_the_player()
    {
        long target = Add(Sword, normal);
        long ownSword = Add(Sword, normal);

        Assert.Equal(Refused, LevelUpInTutorial(target, ownMaterial: ownSword));
    }

    [Fact]
    public void Two_items_can_be_combined_only_if_both_have_level_20_and_the_same_kind_and_grade()
    {
        long target = Add(Sword, rare, level: 20);
        long ofLowerLevel = Add(Sword, rare, level: 19);
        long ofOtherGrade = Add(Sword, advanced, level: 20);
        long ofOtherKind = Add(Armour, rare, level: 20);
        long suitable = Add(Sword, rare, level: 20);

        Assert.Equal(Refused, Combine(target, ofLowerLevel));
        Assert.Equal(Refused, Combine(target, ofOtherGrade));
        Assert.Equal(Refused, Combine(target, ofOtherKind));

        Assert.Equal(Success, Combine(target, suitable));
    }

    [Fact]
    public void A_locked_item_cannot_be_combined()
    {
        long locked = Add(Sword, rare, MaxLevel, item => item.a_bLock = true);
        long unlocked = Add(Sword, rare, MaxLevel);

        Assert.Equal(Refused, Combine(locked, unlocked));

        // Players can also combine items at the risk that it fails. This is refused, too.
        Assert.Equal(Refused, CombineWithRisk(locked, unlocked));
    }

    /// <summary>The grade above "normal" is "advanced". Only items of high grades belong to sets.</summary>
    [Fact]
    public void Combining_two_normal_items_gives_an_advanced_one_without_a_set()
    {
        var result = CombineAndFind(Add(Sword, normal, MaxLevel), Add(Sword, normal, MaxLevel));

        Assert.Equal(advanced, result.a_eGrade);
        Assert.Equal(0, result.a_vItemData!.a_iSetGroup);
    }

    [Fact]
    public void The_new_item_is_as_strong_as_the_better_one_of_the_two()
    {
        var result = CombineAndFind(Add(Sword, normal, MaxLevel), Add(BetterSword, normal, MaxLevel));

        // The core level says how strong items of a kind are.
        Assert.Equal(CoreLevelOf(BetterSword), result.a_vItemData!.a_iCoreLevel);
    }

    /// <summary>The grade above "hero" is "ancient". From there on, combined items belong to sets.</summary>
    [Fact]
    public void Combining_two_items_of_the_hero_grade_gives_an_ancient_one_of_a_set()
    {
        var result = CombineAndFind(
            Add(Sword, KQ_ItemGradeType.hero, MaxLevel),
            Add(BetterSword, KQ_ItemGradeType.hero, MaxLevel)
        );

        Assert.Equal(ancient, result.a_eGrade);
        AssertBelongsToAnySet(result);
    }

    /// <summary>
    /// Combining two items usually gives one of the next grade. There is none after the highest one, "imperishability".
    /// So its items give one of the grade below, "mythology".
    /// </summary>
    [Fact]
    public void Combining_two_items_of_the_highest_grade_gives_one_of_the_grade_below()
    {
        // Only items of the other grades need level 20.
        var result = CombineAndFind(Add(Sword, imperishability, level: 1), Add(BetterSword, imperishability, level: 1));

        Assert.Equal(mythology, result.a_eGrade);
        AssertBelongsToAnySet(result);
    }

    /// <summary>If it fails, the first item stays, and the second one is lost.</summary>
    [Fact]
    public void Combining_with_risk_can_lose_the_material()
    {
        // The chance is 30 percent, so of fifteen attempts, some must succeed and some must fail.
        var hasSucceeded = Enumerable.Range(0, 15).Select(_ => TryCombineWithRisk(isInsured: false)).ToList();

        Assert.Contains(true, hasSucceeded);
        Assert.Contains(false, hasSucceeded);
    }

    [Fact]
    public void Combining_with_risk_never_fails_with_an_insurance_for_odin()
    {
        const int Price = 400;
        long odinBefore = Amount(odin);

        // Without the insurance, only 30 percent of these attempts succeed.
        for (int attempt = 1; attempt <= 6; attempt++)
        {
            Assert.True(TryCombineWithRisk(isInsured: true));
            Assert.Equal(odinBefore - attempt * Price, Amount(odin));
        }
    }

    [Fact]
    public void Items_below_level_20_or_of_the_highest_grade_cannot_be_upgraded()
    {
        long ofLevel19 = Add(Sword, normal, level: 19);
        long ofHighestGrade = Add(Sword, imperishability, level: 20);

        Assert.Equal(Refused, Upgrade(ofLevel19));
        Assert.Equal(Refused, Upgrade(ofHighestGrade));
    }

    [Fact]
    public void An_upgrade_needs_halcons()
    {
        long item = Add(Sword, mythology, MaxLevel);

        // Halcons are stones of an element. This sword needs those of fire, but the player has none yet.
        Assert.Equal(Refused, Upgrade(item));

        caller.ChangeAccount((_, ledger) => ledger.Grant(ice_halcon, 1000));
        Assert.Equal(Success, Upgrade(item));
    }

    [Fact]
    public void An_item_can_be_transcended_only_at_its_highest_level_and_at_most_ten_times()
    {
        long material = Add(Sword, imperishability);
        long ofLowLevel = Add(Sword, imperishability, level: 1);

        // Transcending this item ten times has raised its highest level from 20 to 40.
        long transcendedTenTimes = Add(Sword, imperishability, level: 40, item => item.a_iTranscendence = 10);

        long suitable = Add(Sword, imperishability, MaxLevel);

        Assert.Equal(Refused, Transcend(ofLowLevel, material));
        Assert.Equal(Refused, Transcend(transcendedTenTimes, material));

        Assert.Equal(Success, Transcend(suitable, material));
    }

    [Fact]
    public void Transcending_uses_up_an_item_of_the_highest_grade_and_of_the_same_set()
    {
        long target = Add(Sword, imperishability, MaxLevel);
        long ofLowerGrade = Add(Sword, ancient);
        long ofOtherSet = Add(SwordOfASet, imperishability);

        // Neither this sword nor the target belongs to a set. This counts as the same set.
        long suitable = Add(Sword, imperishability);

        Assert.Equal(Refused, Transcend(target, ofLowerGrade));
        Assert.Equal(Refused, Transcend(target, ofOtherSet));

        Assert.Equal(Success, Transcend(target, suitable));
    }

    [Fact]
    public void Standard_reinforcement_ends_at_step_17()
    {
        long atStep17 = Add(Sword, imperishability, change: item => item.a_iReinforce = 17);

        Assert.Equal(Refused, Reinforce(atStep17, KQ_ReinforceCostType.normal));
        Assert.Equal(Success, Reinforce(atStep17, KQ_ReinforceCostType.premium));
    }

    [Fact]
    public void Items_below_the_hero_grade_cannot_be_reinforced_in_the_standard_way()
    {
        // The grade below "hero" is "rare".
        long ofLowerGrade = Add(Sword, rare, MaxLevel);

        Assert.Equal(Refused, Reinforce(ofLowerGrade, KQ_ReinforceCostType.normal));
    }

    [Fact]
    public void An_item_without_reinforcement_or_at_the_last_step_cannot_be_reforged()
    {
        long notReinforced = Add(Sword, ancient);
        long atLastStep = Add(Sword, imperishability, change: item => item.a_iReinforce = 20);

        Assert.Equal(Refused, Reforge(notReinforced));
        Assert.Equal(Refused, Reforge(atLastStep));
    }

    /// <summary>
    /// There are several ways to reinforce an item. A request has no number for them, but names the tickets that the
    /// chosen way costs.
    /// </summary>
    [Fact]
    public void A_reinforcement_request_with_swapped_tickets_is_refused()
    {
        // The standard way costs the tickets B and C, in this order.
        var request = new
        {
            lBaseSerialNo = Add(Sword, ancient),
            iTicket1 = ticket_C,
            iTicket2 = ticket_B,
        };

        Assert.Equal(Refused, Request(kq_reinforce, request));
    }

    [Fact]
    public void Standard_reinforcement_can_lose_a_step_from_step_10_on()
    {
        // A failure at step 9 changes nothing.
        Assert.Equal([0, 1], PossibleStepChanges(KQ_ReinforceCostType.normal, step: 9));

        // A failure at step 10 costs a step.
        Assert.Equal([-1, 1], PossibleStepChanges(KQ_ReinforceCostType.normal, step: 10));
    }

    [Fact]
    public void Premium_reinforcement_is_certain_up_to_step_9_and_never_loses_a_step()
    {
        // The step from 8 to 9 always succeeds.
        Assert.Equal([1], PossibleStepChanges(KQ_ReinforceCostType.premium, step: 8));

        // A later one can fail, but then the item stays as it is.
        Assert.Equal([0, 1], PossibleStepChanges(KQ_ReinforceCostType.premium, step: 17));
    }

    [Fact]
    public void Reforging_gains_or_loses_up_to_two_steps_between_0_and_20()
    {
        // From step 1, an item can lose only one step, and from step 19, it can gain only one.
        Assert.Equal([-1, 0, 1, 2], PossibleStepChanges(Reforging, step: 1));
        Assert.Equal([-2, -1, 0, 1], PossibleStepChanges(Reforging, step: 19));
    }

    [Fact]
    public void An_option_can_be_moved_only_between_items_of_the_same_kind_and_not_to_a_higher_grade()
    {
        long ancientSword = Add(Sword, ancient);
        long ancientArmour = Add(Armour, ancient);
        long swordOfHigherGrade = Add(Sword, imperishability);

        Assert.Equal(MoveOptionResult.ItemsDoNotMatch, MoveOption(from: ancientArmour, to: ancientSword));
        Assert.Equal(MoveOptionResult.ItemsDoNotMatch, MoveOption(from: ancientSword, to: swordOfHigherGrade));
    }

    [Fact]
    public void Items_below_the_ancient_grade_cannot_get_options_of_others()
    {
        long ancientSword = Add(Sword, ancient);
        long rareSword = Add(Sword, rare);

        Assert.Equal(MoveOptionResult.ItemsDoNotMatch, MoveOption(from: ancientSword, to: rareSword));
    }

    [Fact]
    public void Players_need_two_items_of_their_own_to_move_an_option()
    {
        const long UnknownItem = 999_999;
        long sword = Add(Sword, ancient);

        Assert.Equal(MoveOptionResult.Refused, MoveOption(from: sword, to: sword));
        Assert.Equal(MoveOptionResult.NotOwned, MoveOption(from: UnknownItem, to: sword));
    }

    [Fact]
    public void An_item_has_at_most_three_options()
    {
        long target = Add(Sword, ancient);
        long material = AddWithSameOptions(target);

        // Options are counted from 0.
        const int Fourth = 3;
        Assert.Equal(MoveOptionResult.ItemsDoNotMatch, MoveOption(from: material, to: target, toIndex: Fourth));
        Assert.Equal(MoveOptionResult.ItemsDoNotMatch, MoveOption(from: material, to: target, fromIndex: Fourth));
    }

    [Fact]
    public void An_item_cannot_have_two_options_for_the_same_stat()
    {
        long target = Add(Sword, ancient);
        long material = AddWithSameOptions(target);

        // The target already has this option at index 0. At index 1, it would have it a second time.
        var result = MoveOption(from: material, to: target, fromIndex: 0, toIndex: 1);

        Assert.Equal(MoveOptionResult.StatAlreadyPresent, result);
    }

    [Fact]
    public void Moving_an_option_costs_odin()
    {
        long target = Add(Sword, ancient);
        long material = AddWithSameOptions(target);
        SetAmount(caller.Player, odin, 0);

        Assert.Equal(MoveOptionResult.NotEnoughOdin, MoveOption(from: material, to: target));
    }

    /// <summary>Gives the hero a new item, and returns its serial number.</summary>
    private long Add(int id, KQ_ItemGradeType grade, int level = 1, Action<KQ_GearItem>? change = null) =>
        caller.ChangeAccount(
            (hero, ledger) =>
            {
                var item = Items.CreateItem(KQ_ItemData.GetItemData(id)!, grade);
                item.a_iUpgrade = level;
                change?.Invoke(item);
                Assert.True(ledger.GrantItem(hero, item));
                return item.a_lGUID;
            }
        );

    /// <summary>Gives the hero another ancient sword, which has the same options as an item.</summary>
    private long AddWithSameOptions(long original)
    {
        var options = Find(original).a_dicItemOptions;
        return Add(Sword, ancient, change: item => item.a_dicItemOptions = options);
    }

    private int CoreLevelOf(int itemId) => InService(() => KQ_ItemData.GetItemData(itemId)!.a_iCoreLevel);

    /// <summary>Checks that an item belongs to a set, and has the core level that the items of all sets have.</summary>
    private void AssertBelongsToAnySet(KQ_GearItem item)
    {
        Assert.NotEqual(0, item.a_vItemData!.a_iSetGroup);
        Assert.Equal(CoreLevelOf(SwordOfASet), item.a_vItemData.a_iCoreLevel);
    }

    private KQ_GearItem Find(long item) => caller.ChangeAccount((hero, _) => hero.GetItem(item));

    private long Amount(KQ_ResourceType type) => AmountOf(caller.Account, type);

    private int LevelUp(long target, params long[] materials)
    {
        var request = new Dictionary<string, string>
        {
            ["lBaseSerialNo"] = $"{target}",
            ["lMatSerialNo1"] = "0",
            ["btMatCnt"] = $"{materials.Length}",
        };
        foreach (var (index, material) in materials.Index())
            request[$"lMatSerialNo{index + 1}"] = $"{material}";
        return Request(kq_item_grow, request);
    }

    private int LevelUpFromList(long target, string materials, int count, bool payWithOdin = false) =>
        Request(
            kq_item_grow_new,
            new
            {
                lBaseSerialNo = target,
                strMatIDs = materials,
                btMatCnt = count,
                btCash = payWithOdin ? 1 : 0,
            }
        );

    private int LevelUpInTutorial(long target, long ownMaterial) =>
        Request(
            kq_item_grow,
            new
            {
                lBaseSerialNo = target,
                lMatSerialNo1 = ownMaterial,
                btTutorial = 1,
            }
        );

    private int Combine(long target, long material) =>
        Request(kq_item_mix, new { lBaseSerialNo = target, lMatSerialNo = material });

    private int CombineWithRisk(long target, long material) =>
        Request(kq_item_rate_mix, new { lBaseSerialNo = target, lMatSerialNo = material });

    /// <summary>Combines two swords of the hero, and returns the new one. Both old ones must be gone.</summary>
    private KQ_GearItem CombineAndFind(long target, long material)
    {
        var reply = caller.Send(kq_item_mix, new { lBaseSerialNo = target, lMatSerialNo = material });

        var result = Find(KQ_JSONCtrl.GetLONG(reply["table2"]![0], "GUID"));
        Assert.Equal(1, result.a_iUpgrade);
        Assert.Equal(KQ_ItemKind.weapon, result.a_vItemData!.a_eKind);
        Assert.Equal(1, result.a_vItemData.a_iClassCode);
        Assert.Equal(2, RemovedItemCount(reply));
        return result;
    }

    /// <summary>
    /// Combines two new swords of the highest grade. Returns false if this has failed, so that only one sword is gone.
    /// </summary>
    private bool TryCombineWithRisk(bool isInsured)
    {
        long target = Add(Sword, imperishability);
        long material = Add(Sword, imperishability);
        var request = new
        {
            lBaseSerialNo = target,
            lMatSerialNo = material,
            btUseSafe = isInsured ? 1 : 0,
        };
        var reply = caller.Send(kq_item_rate_mix, request);

        bool hasNewItem = KQ_JSONCtrl.GetLONG(reply["table2"]![0], "GUID") != target;
        Assert.Equal(hasNewItem ? 2 : 1, RemovedItemCount(reply));
        return hasNewItem;
    }

    private static int RemovedItemCount(JsonNode smithyReply) => smithyReply["table3"]!.Count;

    private int Upgrade(long item) => Request(kq_item_advance, new { lBaseSerialNo = item });

    private int Transcend(long target, long material) =>
        Request(kq_item_trans, new { lBaseSerialNo = target, lMatSerialNo = material });

    private int Reinforce(long item, KQ_ReinforceCostType way) => ResultOf(CallReinforce(item, way));

    private int Reforge(long item) => Reinforce(item, Reforging);

    private JsonNode CallReinforce(long item, KQ_ReinforceCostType way)
    {
        var (iTicket1, iTicket2, btBack) = Reinforcement.GetTicketParameters(way);
        return CheckedSend(
            kq_reinforce,
            new
            {
                lBaseSerialNo = item,
                iTicket1,
                iTicket2,
                btBack,
            }
        );
    }

    /// <summary>
    /// Reinforces an item 30 times from the same step. Returns by how many steps it has changed, without duplicates.
    /// </summary>
    private SortedSet<int> PossibleStepChanges(KQ_ReinforceCostType way, int step)
    {
        long item = Add(Sword, imperishability);
        var changes = new SortedSet<int>();
        for (int attempt = 0; attempt < 30; attempt++)
        {
            caller.ChangeAccount((hero, _) => hero.GetItem(item).a_iReinforce = step);
            int change = KQ_JSONCtrl.GetINT(CallReinforce(item, way)["table0"]![0], "Changed");
            Assert.Equal(step + change, Find(item).a_iReinforce);
            changes.Add(change);
        }

        return changes;
    }

    /// <summary>Copies an option from one item to another. The first item is used up.</summary>
    private MoveOptionResult MoveOption(long from, long to, int fromIndex = 0, int toIndex = 0) =>
        (MoveOptionResult)Request(
            kq_option_trans,
            new
            {
                lBaseSerialNo = to,
                lMatSerialNo = from,
                btBaseOption = toIndex,
                btMatOption = fromIndex,
            }
        );

    private int Request(KQ_API call, object values) => ResultOf(CheckedSend(call, values));

    /// <summary>Makes a call, and checks that it has changed nothing if it was refused.</summary>
    private JsonNode CheckedSend(KQ_API call, object values)
    {
        string belongingsBefore = DescribeBelongings();
        var reply = caller.Send(call, values);
        if (ResultOf(reply) != Success)
            Assert.Equal(belongingsBefore, DescribeBelongings());
        return reply;
    }

    private string DescribeBelongings() =>
        caller.ChangeAccount(
            (hero, ledger) => string.Concat(Items.RowsOf(hero).Concat(ledger.AllResources).Select(row => row.Node))
        );
}
