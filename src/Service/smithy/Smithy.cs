using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service;

/// <summary>
/// Web calls of the smithy: mixing, advancing, transcending and reinforcing items, and transferring an option from one
/// item to another.
/// </summary>
internal static class Smithy
{
    private enum MixRisk
    {
        /// <summary>The client has asked for a mix that never fails.</summary>
        None,

        /// <summary>The player pays odin, the paid currency, for a certain success.</summary>
        Insured,

        CanFail,
    }

    /// <summary>Returns the table rows of normal gear of one kind that belongs to no set and fits the hero.</summary>
    internal static IEnumerable<KQ_ItemData> GetPlainGear(Hero hero, KQ_ItemKind kind) =>
        GetGearFor(hero, kind, KQ_ItemData.a_vSpecialItemData).Where(row => row.a_iSetGroup == 0);

    /// <summary>
    /// Removes an item from the bag that is used up for the target, and returns it. If a request names an item twice,
    /// the second removal refuses it.
    /// </summary>
    internal static KQ_GearItem RemoveMaterial(Ledger ledger, Hero hero, KQ_GearItem target, long serial)
    {
        var material = hero.GetItem(serial);
        Refusal.ThrowUnless(material != target);
        ledger.RemoveItem(hero, material);
        return material;
    }

    /// <summary>Saves the hero, and adds the changed resources and items to the reply.</summary>
    internal static Reply SaveAndReply(Reply reply, Ledger ledger, Hero hero, KQ_GearItem target)
    {
        hero.Save();
        return reply.AddTable(ledger.ChangedResources).AddTable(hero.ItemRowOf(target)).AddTable(ledger.RemovedItems);
    }

    [Answers(KQ_API.kq_item_mix)]
    private static Reply Mix(WebCall call) => Mix(call, MixRisk.None);

    /// <summary>
    /// Mixes two items with a chance of failure. The player can pay odin to make the success certain.
    /// </summary>
    [Answers(KQ_API.kq_item_rate_mix)]
    private static Reply MixWithRisk(WebCall call)
    {
        bool isInsured = call.Byte("btUseSafe") != 0;
        return Mix(call, isInsured ? MixRisk.Insured : MixRisk.CanFail);
    }

    /// <summary>
    /// Combines two items of the same kind and grade into a new one of the next grade. There is none above the highest
    /// grade, so two items of that grade make one of the grade below. After a failure, only the second item is lost.
    /// </summary>
    /// <param name="risk">
    /// None for the call that never fails. Insured if the player pays odin so that the mix cannot fail. Otherwise
    /// CanFail.
    /// </param>
    private static Reply Mix(WebCall call, MixRisk risk)
    {
        var (hero, target) = Hero.GetItemForUpdate(call, "lBaseSerialNo");
        var ledger = call.LedgerOf(hero.Account);
        var grade = Smithing.GetGradeRow(target);

        // If the mix is refused below, the player keeps the material, because a refusal undoes all changes.
        var material = RemoveMaterial(ledger, hero, target, call.Long("lMatSerialNo"));
        bool isTargetUsable = !target.a_bLock && target.IsEquipped(hero.Record) == KQ_EquipType.none;
        Refusal.ThrowUnless(Smithing.CanMix(target, material) && isTargetUsable);

        ledger.Charge(gold, Smithing.GetMixPrice(target));
        if (risk == MixRisk.Insured)
            ledger.Charge(odin, grade.a_iSafeMixCost);
        AddMissionProgress(hero, KQ_MissionConditionType.gear_mix, KQ_MissionConditionType.gear_mixadv);

        bool hasFailed = risk == MixRisk.CanFail && !DrawSuccess(grade.a_fMixRate);
        if (hasFailed)
            return SaveAndReply(new Reply(), ledger, hero, target);

        ReplaceWithMixedItem(ledger, hero, target, material);
        return new Reply()
            .AddTable(ledger.ChangedResources)
            .AddTable(ledger.GrantedItems)
            .AddTable(ledger.RemovedItems);
    }

    /// <summary>Takes the first item of a successful mix from the hero, and gives them the new one.</summary>
    private static void ReplaceWithMixedItem(Ledger ledger, Hero hero, KQ_GearItem target, KQ_GearItem material)
    {
        ledger.RemoveItem(hero, target);
        bool isInBag = ledger.GrantItem(hero, CreateMixedItem(hero, target, material));
        Refusal.ThrowUnless(isInBag);
    }

    /// <summary>
    /// Raises an item of the highest level to the next grade. That costs gold and halcons, a material of which there is
    /// one kind for each element.
    /// </summary>
    [Answers(KQ_API.kq_item_advance)]
    private static Reply Advance(WebCall call)
    {
        var (hero, target) = Hero.GetItemForUpdate(call, "lBaseSerialNo");
        var element = target.GetElementType(bCostumeApplied: false);
        bool hasElement = element < KQ_ElementType.Count;
        Refusal.ThrowUnless(Smithing.CanAdvance(target) && hasElement);

        var ledger = call.LedgerOf(hero.Account);
        var halcon = fire_halcon + (int)element;
        ledger.Charge(gold, Smithing.GetAdvancePrice(target));
        ledger.Charge(halcon, Smithing.GetGradeRow(target).a_iGradeupItem);
        Smithing.Advance(target);
        AddMissionProgress(hero, KQ_MissionConditionType.gear_advanced, KQ_MissionConditionType.gear_mixadv);
        return SaveAndReply(new Reply(), ledger, hero, target);
    }

    /// <summary>Raises the highest possible level of an item, by using up another item of the same set.</summary>
    [Answers(KQ_API.kq_item_trans)]
    private static Reply Transcend(WebCall call)
    {
        var (hero, target) = Hero.GetItemForUpdate(call, "lBaseSerialNo");
        var ledger = call.LedgerOf(hero.Account);
        var material = RemoveMaterial(ledger, hero, target, call.Long("lMatSerialNo"));
        Refusal.ThrowUnless(Smithing.CanTranscend(target, material));

        ledger.Charge(gold, Smithing.GetTranscendPrice(target));
        target.a_iTranscendence++;
        AddMissionProgress(hero, KQ_MissionConditionType.gear_transcend);
        return SaveAndReply(new Reply(), ledger, hero, target);
    }

    /// <summary>
    /// Tries to raise the reinforcement of an item by one step. There are three ways with different prices: normal,
    /// premium, and "back", a gamble that can win or lose several steps.
    /// </summary>
    [Answers(KQ_API.kq_reinforce)]
    private static Reply Reinforce(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        var item = hero.GetItem(call.Long("lBaseSerialNo"));
        var way = ReadReinforcementWay(call);
        int step = item.a_iReinforce;

        // The row of the next step has the prices of all three ways. So at the highest step, none of them is possible.
        var nextStep = KQ_ReinforceData.GetData(step + 1) ?? throw new Refusal();
        Refusal.ThrowUnless(CanReinforce(item, way, nextStep));

        var ledger = call.LedgerOf(hero.Account);
        foreach (var (type, amount) in Reinforcement.GetPrice(way, nextStep))
            ledger.Charge(type, amount);

        int newStep = step + DrawStepChange(way, step, nextStep);
        item.a_iReinforce = Math.Clamp(newStep, 0, KQ_ReinforceData.a_vDATA.Count);
        hero.Save();
        return new Reply(new ReplyRow { ["Changed"] = item.a_iReinforce - step }).AddTable(ledger.ChangedResources);
    }

    private static bool CanReinforce(KQ_GearItem item, KQ_ReinforceCostType way, KQ_ReinforceData nextStep)
    {
        // This way adds or takes steps at random, so the item must have a step to lose.
        if (way == KQ_ReinforceCostType.back)
            return item.a_iReinforce > 0;
        if (way == KQ_ReinforceCostType.premium)
            return true;

        bool isOnlyPremium = nextStep.a_btPremium == 1;
        return Reinforcement.HasGradeFor(item, nextStep) && !isOnlyPremium;
    }

    /// <summary>Refuses the call if an option of one item cannot be copied to the named row of another.</summary>
    private static void CheckTransfer(
        KQ_GearItem target,
        int targetOptionIndex,
        KQ_GearItem material,
        int materialOptionIndex
    )
    {
        bool hasGrades = target.a_eGrade >= KQ_ItemGradeType.ancient && material.a_eGrade >= target.a_eGrade;

        // The copy replaces an option of the target, or is added in the next free row.
        bool isValidTargetIndex =
            targetOptionIndex <= target.a_dicItemOptions.Count && targetOptionIndex < KQ_ItemBase.OptionCount;
        bool isValidMaterialIndex = materialOptionIndex < material.a_dicItemOptions.Count;
        bool isPossible =
            hasGrades && Smithing.IsSameKind(target, material) && isValidTargetIndex && isValidMaterialIndex;
        Refusal.ThrowUnless(isPossible, OptionTransferResult.ItemsDoNotMatch);
    }

    /// <summary>
    /// Uses up an item to copy one of its options (random bonuses) to another item, for odin. The copy can fail. The
    /// used item and the odin are lost then, too.
    /// </summary>
    [Answers(KQ_API.kq_option_trans)]
    private static Reply TransferOption(WebCall call)
    {
        var (hero, target) = Hero.GetItemForUpdate(call, "lBaseSerialNo", OptionTransferResult.NotOwned);
        var material = hero.GetItem(call.Long("lMatSerialNo"), OptionTransferResult.NotOwned);
        int targetOptionIndex = call.Byte("btBaseOption");
        int materialOptionIndex = call.Byte("btMatOption");
        CheckTransfer(target, targetOptionIndex, material, materialOptionIndex);

        var (stat, option) = material.a_dicItemOptions.GetAt(materialOptionIndex);
        Refusal.ThrowUnless(
            Smithing.CanTakeOption(target, targetOptionIndex, stat),
            OptionTransferResult.StatAlreadyPresent
        );

        var ledger = call.LedgerOf(hero.Account);
        var grade = Smithing.GetGradeRow(target);
        RemoveMaterial(ledger, hero, target, material.a_lGUID);
        ledger.Charge(odin, grade.a_iRemodelCost, OptionTransferResult.NotEnoughOdin);
        if (!DrawSuccess(grade.a_fRemodelRate))
            return SaveAndReply(Reply.CreateWithResult(OptionTransferResult.Failed), ledger, hero, target);

        Smithing.SetOption(target, targetOptionIndex, option);
        return SaveAndReply(new Reply(), ledger, hero, target);
    }

    private static void AddMissionProgress(Hero hero, params ReadOnlySpan<KQ_MissionConditionType> conditions)
    {
        foreach (var condition in conditions)
            Missions.AddProgress(hero.Service.Db, hero.Account, condition);
    }

    /// <summary>Finds the way of reinforcement by the tickets that a request names for it.</summary>
    private static KQ_ReinforceCostType ReadReinforcementWay(WebCall call)
    {
        var tickets = (call.Int("iTicket1"), call.Int("iTicket2"), call.Byte("btBack"));
        foreach (var way in Enum.GetValues<KQ_ReinforceCostType>())
        {
            if (Reinforcement.GetTicketParameters(way) == tickets)
                return way;
        }

        throw new Refusal();
    }

    /// <summary>
    /// Draws by how many steps an attempt changes the reinforcement. The number is negative for a loss.
    /// </summary>
    private static int DrawStepChange(KQ_ReinforceCostType way, int step, KQ_ReinforceData nextStep)
    {
        if (way == KQ_ReinforceCostType.back)
            return LocalRandom.Range(-Reinforcement.MaxReforgeSteps, Reinforcement.MaxReforgeSteps + 1);
        if (DrawSuccess(Reinforcement.GetChance(way, nextStep)))
            return 1;

        bool losesStep = way == KQ_ReinforceCostType.normal && step >= Reinforcement.FirstRiskyStep;
        return losesStep ? -1 : 0;
    }

    /// <summary>
    /// Creates the new item when two are combined. From the ancient grade on, it is a random piece of a set. Below, it
    /// is plain gear, which belongs to no set.
    /// </summary>
    private static KQ_GearItem CreateMixedItem(Hero hero, KQ_GearItem target, KQ_GearItem material)
    {
        var kind = target.a_vItemData!.a_eKind;
        var grade = Smithing.GetMixedGrade(target.a_eGrade);

        // Plain gear is as strong as possible, but no stronger than the better of the two items. The core level is the
        // strength.
        int maxCoreLevel = Math.Max(target.a_vItemData.a_iCoreLevel, material.a_vItemData!.a_iCoreLevel);

        // The item book lists the pieces of all sets.
        List<KQ_ItemData> possibleRows =
            grade >= KQ_ItemGradeType.ancient
                ? [.. GetGearFor(hero, kind, KQ_ItemData.a_vBookItemData)]
                : GetStrongestPlainGear(hero, kind, maxCoreLevel);
        Refusal.ThrowUnless(possibleRows.Count > 0);
        return Items.CreateItem(possibleRows[LocalRandom.Range(0, possibleRows.Count)], grade);
    }

    private static List<KQ_ItemData> GetStrongestPlainGear(Hero hero, KQ_ItemKind kind, int maxCoreLevel)
    {
        var rows = GetPlainGear(hero, kind).Where(row => row.a_iCoreLevel <= maxCoreLevel).ToList();
        int bestCoreLevel = rows.Select(row => row.a_iCoreLevel).DefaultIfEmpty().Max();
        return rows.FindAll(row => row.a_iCoreLevel == bestCoreLevel);
    }

    private static IEnumerable<KQ_ItemData> GetGearFor(Hero hero, KQ_ItemKind kind, List<KQ_ItemData> rows) =>
        rows.Where(row =>
            row.a_eType == KQ_ItemType.gear && row.a_eKind == kind && hero.Record.CheckClassCode(row.a_iClassCode)
        );

    private static bool DrawSuccess(float chancePercent) => LocalRandom.Value * 100 < chancePercent;
}
