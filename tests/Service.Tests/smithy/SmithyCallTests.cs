using Orvane.Game;
using Orvane.Peer;
using static Orvane.Game.KQ_ItemGradeType;
using static Orvane.Game.KQ_ResourceType;
using static Orvane.Peer.BarePlayer;
using static Orvane.Peer.ResultCode;
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

/// <summary>
/// In the smithy, players improve an item, the target. Most kinds of work use up another item, the material. Each
/// refused request is checked to change neither the items nor the resources of the player.
/// </summary>
public sealed class SmithyCallTests : RunningService
{
    // IDs of items for the class of the hero, a burster.
    private const int Sword = 100100;
    private const int BetterSword = 100200;
    private const int Armour = 100101;
    private const int SwordOfASet = 2110100;

    private const int MaxLevel = 20;

    private readonly Caller caller;

    public SmithyCallTests()
    {
        caller = new Caller(Service, "Ada");
        caller.Arrange(
            (_, ledger) =>
            {
                ledger.Pay(odin, 50_000);
                ledger.Pay(gold, 50_000_000);
                ledger.Pay(ticket_B, 50_000);
                ledger.Pay(ticket_C, 50_000);
                ledger.Pay(ticket_P, 50_000);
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

    /// <summary>Levelling up an item, the target, uses up other items, the materials.</summary>
    [Fact]
    public void Levelling_up_uses_up_only_unlocked_and_unequipped_items_and_each_once()
    {
        long target = Add(Sword, normal);
        long material = Add(Sword, normal);
        long locked = Add(Sword, normal, change: item => item.a_bLock = true);
        long equipped = caller.Arrange((hero, _) => hero.Record.GetGearItem(KQ_EquipPart.weapon)!.a_lGUID);

        // The material cannot be the target itself, an equipped or locked item, or the same item twice.
        Assert.Equal(Refused, LevelUp(target, target));
        Assert.Equal(Refused, LevelUp(target, equipped));
        Assert.Equal(Refused, LevelUp(target, material, locked));
        Assert.Equal(Refused, LevelUp(target, material, material));
        Assert.Equal(Refused, LevelUpFromList(target, $"{material},{material}", count: 2));

        Assert.Equal(Success, LevelUp(target, material));
    }

    /// <summary>Levelling up an item, the target, uses up other items, the materials.</summary>
    [Fact]
    public void A_level_up_request_with_a_wrong_number_of_materials_is_refused()
    {
        long target = Add(Sword, normal);
        long material = Add(Sword, normal);

        // The first request has no material, and the others name two but contain only one.
        Assert.Equal(Refused, LevelUp(target));
        Assert.Equal(Refused, LevelUpFromList(target, $"{material},x", count: 2));
        var requestWithWrongCount = new
        {
            lBaseSerialNo = target,
            lMatSerialNo1 = material,
            btMatCnt = 2,
        };
        Assert.Equal(Refused, Request(kq_item_grow, requestWithWrongCount));
    }

    /// <summary>Levelling up an item, the target, uses up other items, the materials.</summary>
    [Fact]
    public void An_item_of_the_highest_level_cannot_be_levelled_up() =>
        Assert.Equal(Refused, LevelUp(Add(Sword, rare, MaxLevel), Add(Sword, normal)));

    /// <summary>Levelling up an item, the target, uses up other items, the materials.</summary>
    [Fact]
    public void Materials_cost_gold_and_give_experience()
    {
        long target = Add(Sword, normal);
        long goldBefore = Amount(gold);

        LevelUp(target, Add(Sword, normal));

        // The tables set this price and this experience for a material of the lowest grade. The sword had level 1, and
        // now has level 6 and 90 points towards the next one.
        Assert.Equal(goldBefore - 100, Amount(gold));
        Assert.Equal(6, Find(target).a_iUpgrade);
        Assert.Equal(90, Find(target).a_lEXP);
    }

    /// <summary>Levelling up an item, the target, uses up other items, the materials.</summary>
    [Fact]
    public void Materials_can_be_paid_in_odin_and_experience_beyond_the_highest_level_is_lost()
    {
        long target = Add(Sword, normal);

        // Twelve of these better swords give more experience than the target needs for the highest level.
        const int Count = 12;
        var materials = Enumerable.Range(0, Count).Select(_ => Add(SwordOfASet, legend)).ToList();
        long goldBefore = Amount(gold);
        long odinBefore = Amount(odin);

        LevelUpFromList(target, string.Join(',', materials), Count, payWithOdin: true);

        // Each material costs one odin.
        Assert.Equal(odinBefore - Count, Amount(odin));
        Assert.Equal(goldBefore, Amount(gold));
        Assert.Equal(MaxLevel, Find(target).a_iUpgrade);
        Assert.Equal(0, Find(target).a_lEXP);
    }

    [Fact]
    public void The_tutorial_levels_up_an_item_for_free_but_only_once()
    {
        long target = Add(Sword, normal);
        long goldBefore = Amount(gold);

        // The tutorial raises the item to level 6, without an item of the player as material. A player who repeats it
        // can finish it, but the item stays as it is.
        for (int time = 1; time <= 3; time++)
        {
            Assert.Equal(Success, LevelUpInTutorial(target, ownMaterial: 0));
            Assert.Equal(6, Find(target).a_iUpgrade);
            Assert.Equal(goldBefore, Amount(gold));
        }
    }

    /// <summary>In the tutorial, the material is free. A request that names an item of the player is refused.</summary>
    [Fact]
    public void The_tutorial_uses_up_no_items_of_the_player() =>
        Assert.Equal(Refused, LevelUpInTutorial(Add(Sword, normal), ownMaterial: Add(Sword, normal)));

    /// <summary>Combining uses up two items, and gives a new one.</summary>
    [Fact]
    public void Only_items_of_the_same_kind_and_grade_and_level_20_can_be_combined()
    {
        long target = Add(Sword, rare, MaxLevel);

        Assert.Equal(Refused, Combine(target, Add(Sword, rare, level: 19)));
        Assert.Equal(Refused, Combine(target, Add(Sword, advanced, MaxLevel)));
        Assert.Equal(Refused, Combine(target, Add(Armour, rare, MaxLevel)));

        Assert.Equal(Success, Combine(target, Add(Sword, rare, MaxLevel)));
    }

    /// <summary>Combining uses up two items, and gives a new one.</summary>
    [Fact]
    public void A_locked_item_cannot_be_combined()
    {
        long locked = Add(Sword, rare, MaxLevel, item => item.a_bLock = true);
        long material = Add(Sword, rare, MaxLevel);

        // This call combines by chance. The target would be used up, too.
        Assert.Equal(Refused, Request(kq_item_rate_mix, new { lBaseSerialNo = locked, lMatSerialNo = material }));
    }

    /// <summary>"Hero" is one of the higher grades of items.</summary>
    [Fact]
    public void Combining_two_items_below_the_hero_grade_gives_one_without_a_set()
    {
        var result = CombineAndFind(Add(Sword, normal, MaxLevel), Add(BetterSword, normal, MaxLevel));

        Assert.Equal(advanced, result.a_eGrade);
        Assert.Equal(0, result.a_vItemData!.a_iSetGroup);

        // The new item is as strong as the better one of the two.
        int coreLevelOfBetterSword = InService(() => KQ_ItemData.GetItemData(BetterSword)!.a_iCoreLevel);
        Assert.Equal(coreLevelOfBetterSword, result.a_vItemData.a_iCoreLevel);
    }

    /// <summary>
    /// "Hero" is one of the higher grades of items. Those of the highest grade, imperishability, need no level, but the
    /// new item has a lower grade.
    /// </summary>
    [Theory]
    [InlineData(KQ_ItemGradeType.hero, MaxLevel, ancient)]
    [InlineData(imperishability, 1, mythology)]
    public void Combining_two_items_of_the_hero_grade_or_higher_gives_one_of_a_set(
        KQ_ItemGradeType grade,
        int level,
        KQ_ItemGradeType expectedGrade
    )
    {
        var result = CombineAndFind(Add(Sword, grade, level), Add(BetterSword, grade, level));

        Assert.Equal(expectedGrade, result.a_eGrade);
        Assert.NotEqual(0, result.a_vItemData!.a_iSetGroup);
        int coreLevelOfSets = InService(() => KQ_ItemData.GetItemData(SwordOfASet)!.a_iCoreLevel);
        Assert.Equal(coreLevelOfSets, result.a_vItemData.a_iCoreLevel);
    }

    /// <summary>
    /// Combining uses up two items, and gives a new one. If it fails, the first item stays, and the second one is lost.
    /// </summary>
    [Fact]
    public void Combining_by_chance_can_lose_the_material()
    {
        // Of fifteen attempts, some must succeed and some must fail.
        var outcomes = Enumerable.Range(0, 15).Select(_ => CombineByChance(isInsured: false)).ToList();

        Assert.Contains(true, outcomes);
        Assert.Contains(false, outcomes);
    }

    /// <summary>
    /// Combining uses up two items, and gives a new one. If it fails, the first item stays, and the second one is lost.
    /// </summary>
    [Fact]
    public void Combining_by_chance_never_fails_with_an_insurance_for_odin()
    {
        const int Price = 400;
        long odinBefore = Amount(odin);

        // Without the insurance, only 30 percent of these attempts succeed.
        for (int attempt = 1; attempt <= 6; attempt++)
        {
            Assert.True(CombineByChance(isInsured: true));
            Assert.Equal(odinBefore - attempt * Price, Amount(odin));
        }
    }

    /// <summary>An upgrade gives an item the next grade.</summary>
    [Fact]
    public void Only_items_of_level_20_can_be_upgraded_and_only_up_to_the_highest_grade()
    {
        // The first sword has level 1, and the second one already has the highest grade.
        Assert.Equal(Refused, Upgrade(Add(Sword, normal)));
        Assert.Equal(Refused, Upgrade(Add(Sword, imperishability, MaxLevel)));
    }

    [Fact]
    public void An_upgrade_needs_halcons()
    {
        long item = Add(Sword, mythology, MaxLevel);

        // Halcons are stones. The player has none yet.
        Assert.Equal(Refused, Upgrade(item));

        caller.Arrange((_, ledger) => ledger.Pay(fire_halcon, 1000));
        Assert.Equal(Success, Upgrade(item));
    }

    /// <summary>Transcending an item raises its highest level, and uses up another item.</summary>
    [Fact]
    public void An_item_is_transcended_at_its_highest_level_with_another_of_the_highest_grade_and_the_same_set()
    {
        long target = Add(Sword, imperishability, MaxLevel);
        long material = Add(Sword, imperishability);
        long fullyTranscended = Add(Sword, imperishability, level: 40, item => item.a_iTranscendence = 10);

        // The first target only has level 1, and the second one cannot be transcended any further.
        Assert.Equal(Refused, Transcend(Add(Sword, imperishability), material));
        Assert.Equal(Refused, Transcend(fullyTranscended, material));

        // The first material has a lower grade, and the second one belongs to another set.
        Assert.Equal(Refused, Transcend(target, Add(Sword, ancient)));
        Assert.Equal(Refused, Transcend(target, Add(SwordOfASet, imperishability)));

        Assert.Equal(Success, Transcend(target, material));
    }

    /// <summary>Reinforcement improves an item in steps, from 0 to 20.</summary>
    [Fact]
    public void Standard_reinforcement_needs_a_high_grade_and_ends_at_step_17()
    {
        long ofLowGrade = Add(Sword, rare, MaxLevel);
        long atStep17 = Add(Sword, imperishability, change: item => item.a_iReinforce = 17);

        Assert.Equal(Refused, Reinforce(ofLowGrade, KQ_ReinforceCostType.normal));
        Assert.Equal(Refused, Reinforce(atStep17, KQ_ReinforceCostType.normal));

        // From there on, only premium reinforcement is possible.
        Assert.Equal(Success, Reinforce(atStep17, KQ_ReinforceCostType.premium));
    }

    /// <summary>Reforging changes the step of a reinforced item at random. The last step is 20.</summary>
    [Fact]
    public void Only_items_between_the_first_and_the_last_step_can_be_reforged()
    {
        long notReinforced = Add(Sword, ancient);
        long fullyReinforced = Add(Sword, imperishability, change: item => item.a_iReinforce = 20);

        // The game calls reforging "back". The first item has step 0, and the second one the last step.
        Assert.Equal(Refused, Reinforce(notReinforced, KQ_ReinforceCostType.back));
        Assert.Equal(Refused, Reinforce(fullyReinforced, KQ_ReinforceCostType.back));
    }

    /// <summary>Reinforcement improves an item. It costs tickets.</summary>
    [Fact]
    public void A_reinforcement_request_must_name_the_tickets_in_the_right_order()
    {
        // These two tickets are the wrong way round.
        var request = new
        {
            lBaseSerialNo = Add(Sword, ancient),
            iTicket1 = ticket_C,
            iTicket2 = ticket_B,
        };

        Assert.Equal(Refused, Request(kq_reinforce, request));
    }

    /// <summary>
    /// Reinforcement tries to bring an item one step higher. Each line makes many attempts from the same step, and
    /// expects these changes.
    /// </summary>
    [Fact]
    public void Standard_reinforcement_can_lose_a_step_from_step_10_on()
    {
        // A failure at step 9 changes nothing.
        Assert.Equal([0, 1], PossibleStepChanges(KQ_ReinforceCostType.normal, step: 9));

        // A failure at step 10 costs a step.
        Assert.Equal([-1, 1], PossibleStepChanges(KQ_ReinforceCostType.normal, step: 10));
    }

    /// <summary>
    /// Reinforcement tries to bring an item one step higher. Each line makes many attempts from the same step, and
    /// expects these changes.
    /// </summary>
    [Fact]
    public void Premium_reinforcement_is_certain_up_to_step_9_and_never_loses_a_step()
    {
        // The step from 8 to 9 always succeeds.
        Assert.Equal([1], PossibleStepChanges(KQ_ReinforceCostType.premium, step: 8));

        // A later one can fail, but then the item stays as it is.
        Assert.Equal([0, 1], PossibleStepChanges(KQ_ReinforceCostType.premium, step: 17));
    }

    /// <summary>
    /// Reforging changes the step of a reinforced item at random. Each line makes many attempts from the same step, and
    /// expects these changes.
    /// </summary>
    [Fact]
    public void Reforging_gains_or_loses_up_to_two_steps_between_0_and_20()
    {
        // From step 1, an item can lose only one step, and from step 19, it can gain only one.
        Assert.Equal([-1, 0, 1, 2], PossibleStepChanges(KQ_ReinforceCostType.back, step: 1));
        Assert.Equal([-2, -1, 0, 1], PossibleStepChanges(KQ_ReinforceCostType.back, step: 19));
    }

    /// <summary>
    /// An option is a bonus of an item for one stat. Moving it to another item uses up the first one.
    /// </summary>
    [Fact]
    public void An_option_can_be_moved_only_from_an_item_of_the_same_kind_and_at_least_the_same_grade()
    {
        long ancientSword = Add(Sword, ancient);

        // Items below the ancient grade can't get options of others.
        Assert.Equal(MoveOptionResult.ItemsDoNotMatch, MoveOption(from: ancientSword, to: Add(Sword, rare)));

        // The first option comes from an item of a lower grade, because imperishability is the highest one. The second
        // option comes from another kind of item.
        Assert.Equal(MoveOptionResult.ItemsDoNotMatch, MoveOption(from: ancientSword, to: Add(Sword, imperishability)));
        Assert.Equal(MoveOptionResult.ItemsDoNotMatch, MoveOption(from: Add(Armour, ancient), to: ancientSword));

        // An item cannot give an option to itself, and the player does not own the last one.
        Assert.Equal(MoveOptionResult.Refused, MoveOption(from: ancientSword, to: ancientSword));
        Assert.Equal(MoveOptionResult.NotOwned, MoveOption(from: 999_999, to: ancientSword));
    }

    /// <summary>
    /// An option is a bonus of an item for one stat. Moving it to another item uses up the first one.
    /// </summary>
    [Fact]
    public void An_item_has_at_most_three_options_and_only_one_for_each_stat()
    {
        long target = Add(Sword, ancient);
        var options = Find(target).a_dicItemOptions;
        long sameOptions = Add(Sword, ancient, change: item => item.a_dicItemOptions = options);

        // Options are counted from 0, so number 3 would be a fourth one.
        Assert.Equal(MoveOptionResult.ItemsDoNotMatch, MoveOption(from: sameOptions, to: target, toIndex: 3));
        Assert.Equal(MoveOptionResult.ItemsDoNotMatch, MoveOption(from: sameOptions, to: target, fromIndex: 3));

        // The first two options of the target would then be for the same stat.
        Assert.Equal(
            MoveOptionResult.StatAlreadyPresent,
            MoveOption(from: sameOptions, to: target, fromIndex: 0, toIndex: 1)
        );

        SetAmount(caller.Player, odin, 0);
        Assert.Equal(MoveOptionResult.NotEnoughOdin, MoveOption(from: sameOptions, to: target));
    }

    /// <summary>Gives the hero a new item, and returns its serial number.</summary>
    private long Add(int id, KQ_ItemGradeType grade, int level = 1, Action<KQ_GearItem>? change = null) =>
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

    private KQ_GearItem Find(long item) => caller.Arrange((hero, _) => hero.GetItem(item));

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
    private bool CombineByChance(bool isInsured)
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
            caller.Arrange((hero, _) => hero.GetItem(item).a_iReinforce = step);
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
        caller.Arrange(
            (hero, ledger) => string.Concat(Items.RowsOf(hero).Concat(ledger.AllResources).Select(row => row.Node))
        );
}
