using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service;

/// <summary>Mixing, advancing, transcending and reinforcing items, and moving an option.</summary>
internal static class Smithy
{
    internal static IEnumerable<KQ_ItemData> PlainGear(Hero hero, KQ_ItemKind kind) =>
        GearFor(hero, kind, KQ_ItemData.a_vSpecialItemData).Where(row => row.a_iSetGroup == 0);

    /// <summary>
    /// Takes a material out of the bag. One that is named twice is gone the second time, which refuses the call.
    /// </summary>
    internal static KQ_GearItem UseUp(Ledger ledger, Hero hero, KQ_GearItem target, long serial)
    {
        var material = hero.Item(serial);
        Refusal.ThrowUnless(material != target);
        ledger.Remove(hero, material);
        return material;
    }

    internal static Reply Changed(Reply reply, Ledger ledger, Hero hero, KQ_GearItem target)
    {
        hero.Save();
        return reply.AddTable(ledger.ChangedResources).AddTable(hero.RowOf(target)).AddTable(ledger.RemovedItems);
    }

    [Answers(KQ_API.kq_item_mix)]
    private static Reply Mix(WebCall call) => Mix(call, insured: false, canFail: false);

    /// <summary>Odin insures against a failure.</summary>
    [Answers(KQ_API.kq_item_rate_mix)]
    private static Reply MixByRate(WebCall call) =>
        call.Byte("btUseSafe") != 0
            ? Mix(call, insured: true, canFail: false)
            : Mix(call, insured: false, canFail: true);

    private static Reply Mix(WebCall call, bool insured, bool canFail)
    {
        var (hero, target) = Hero.GetItemForUpdate(call, "lBaseSerialNo");
        var (ledger, grade) = (call.LedgerOf(hero.Account), Smithing.GradeOf(target));
        var material = UseUp(ledger, hero, target, call.Long("lMatSerialNo"));
        Refusal.ThrowUnless(
            Smithing.CanMix(target, material) && !target.a_bLock && target.IsEquipped(hero.Record) == KQ_EquipType.none
        );
        ledger.Charge(gold, Smithing.MixPrice(target));
        if (insured)
            ledger.Charge(odin, grade.a_iSafeMixCost);
        Count(hero, KQ_MissionConditionType.gear_mix, KQ_MissionConditionType.gear_mixadv);
        if (canFail && !Succeeds(grade.a_fMixRate))
            return Changed(new Reply(), ledger, hero, target);

        ledger.Remove(hero, target);
        Refusal.ThrowUnless(ledger.Grant(hero, Mixture(hero, target, material)));
        return new Reply()
            .AddTable(ledger.ChangedResources)
            .AddTable(ledger.GrantedItems)
            .AddTable(ledger.RemovedItems);
    }

    [Answers(KQ_API.kq_item_advance)]
    private static Reply Advance(WebCall call)
    {
        var (hero, target) = Hero.GetItemForUpdate(call, "lBaseSerialNo");
        var element = target.GetElementType(false);
        Refusal.ThrowUnless(Smithing.CanAdvance(target) && element < KQ_ElementType.Count);
        var ledger = call.LedgerOf(hero.Account);
        ledger.Charge(gold, Smithing.AdvancePrice(target));
        ledger.Charge(fire_halcon + (int)element, Smithing.GradeOf(target).a_iGradeupItem);
        Smithing.Advance(target);
        Count(hero, KQ_MissionConditionType.gear_advanced, KQ_MissionConditionType.gear_mixadv);
        return Changed(new Reply(), ledger, hero, target);
    }

    [Answers(KQ_API.kq_item_trans)]
    private static Reply Transcend(WebCall call)
    {
        var (hero, target) = Hero.GetItemForUpdate(call, "lBaseSerialNo");
        var ledger = call.LedgerOf(hero.Account);
        Refusal.ThrowUnless(Smithing.CanTranscend(target, UseUp(ledger, hero, target, call.Long("lMatSerialNo"))));
        ledger.Charge(gold, Smithing.TranscendPrice(target));
        target.a_iTranscendence++;
        Count(hero, KQ_MissionConditionType.gear_transcend);
        return Changed(new Reply(), ledger, hero, target);
    }

    [Answers(KQ_API.kq_reinforce)]
    private static Reply Reinforce(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        var item = hero.Item(call.Long("lBaseSerialNo"));
        var tickets = (call.Int("iTicket1"), call.Int("iTicket2"), call.Byte("btBack"));
        if (
            Array.FindAll(Enum.GetValues<KQ_ReinforceCostType>(), one => Reinforcement.TicketsOf(one) == tickets)
            is not [var way]
        )
        {
            throw new Refusal();
        }

        int step = item.a_iReinforce;
        var next = KQ_ReinforceData.GetData(step + 1) ?? throw new Refusal();
        Refusal.ThrowUnless(way != KQ_ReinforceCostType.back || step > 0);
        Refusal.ThrowUnless(
            way != KQ_ReinforceCostType.normal || (Reinforcement.HasGradeFor(item, next) && next.a_btPremium != 1)
        );
        var ledger = call.LedgerOf(hero.Account);
        foreach (var (type, amount) in Reinforcement.Price(way, next))
            ledger.Charge(type, amount);

        int change =
            way == KQ_ReinforceCostType.back
                ? LocalRandom.Range(-Reinforcement.WidestSwing, Reinforcement.WidestSwing + 1)
            : Succeeds(Reinforcement.ChanceOf(way, next)) ? 1
            : way == KQ_ReinforceCostType.normal && step >= Reinforcement.FirstRiskyStep ? -1
            : 0;
        item.a_iReinforce = Math.Clamp(step + change, 0, KQ_ReinforceData.a_vDATA.Count);
        hero.Save();
        return new Reply(new ReplyRow { ["Changed"] = item.a_iReinforce - step }).AddTable(ledger.ChangedResources);
    }

    [Answers(KQ_API.kq_option_trans)]
    private static Reply TransferOption(WebCall call)
    {
        var (hero, target) = Hero.GetItemForUpdate(call, "lBaseSerialNo", OptionTransferResult.NotOwned);
        var material = hero.Item(call.Long("lMatSerialNo"), OptionTransferResult.NotOwned);
        var (row, from) = (call.Byte("btBaseOption"), call.Byte("btMatOption"));
        Refusal.ThrowUnless(
            target.a_eGrade >= KQ_ItemGradeType.ancient
                && material.a_eGrade >= target.a_eGrade
                && Smithing.IsSameKind(target, material)
                && row <= target.a_dicItemOptions.Count
                && row < KQ_ItemBase.OptionCount
                && from < material.a_dicItemOptions.Count,
            OptionTransferResult.Unfit
        );
        var (stat, option) = material.a_dicItemOptions.GetAt(from);
        Refusal.ThrowUnless(Smithing.CanTakeOption(target, row, stat), OptionTransferResult.HeldTwice);

        var (ledger, grade) = (call.LedgerOf(hero.Account), Smithing.GradeOf(target));
        UseUp(ledger, hero, target, material.a_lGUID);
        ledger.Charge(odin, grade.a_iRemodelCost, OptionTransferResult.LacksOdin);
        if (!Succeeds(grade.a_fRemodelRate))
            return Changed(Reply.CreateWithResult(OptionTransferResult.Failed), ledger, hero, target);

        Smithing.PutOption(target, row, option);
        return Changed(new Reply(), ledger, hero, target);
    }

    private static void Count(Hero hero, params ReadOnlySpan<KQ_MissionConditionType> deeds)
    {
        foreach (var deed in deeds)
            Missions.Count(hero.Service.Db, hero.Account, deed);
    }

    private static KQ_GearItem Mixture(Hero hero, KQ_GearItem target, KQ_GearItem material)
    {
        var (kind, grade) = (target.a_vItemData!.a_eKind, Smithing.MixedGrade(target.a_eGrade));
        int tier = Math.Max(target.a_vItemData.a_iCoreLevel, material.a_vItemData!.a_iCoreLevel);
        var rows =
            grade >= KQ_ItemGradeType.ancient
                ? GearFor(hero, kind, KQ_ItemData.a_vBookItemData).ToList()
                : PlainGear(hero, kind)
                    .Where(row => row.a_iCoreLevel <= tier)
                    .GroupBy(row => row.a_iCoreLevel)
                    .MaxBy(one => one.Key)
                    ?.ToList();
        return rows is { Count: > 0 } ? Items.Make(rows[LocalRandom.Range(0, rows.Count)], grade) : throw new Refusal();
    }

    private static IEnumerable<KQ_ItemData> GearFor(Hero hero, KQ_ItemKind kind, List<KQ_ItemData> rows) =>
        rows.Where(row =>
            row.a_eType == KQ_ItemType.gear && row.a_eKind == kind && hero.Record.CheckClassCode(row.a_iClassCode)
        );

    private static bool Succeeds(float percent) => LocalRandom.Value * 100 < percent;
}
