namespace Orvane.Service;

/// <summary>
/// Choosing, filling and liberating a set, and opening the passives. The bits that a device names are ignored.
/// </summary>
internal static class AncientCalls
{
    private const int Already = -50;
    private const int LacksGoldForPassive = -80;
    private const int LacksGoldToFeed = -90;
    private const int LacksGoods = -100;

    /// <summary>
    /// Naming the applied set is free, as a new hero does; any change costs a ticket, whatever the client offers.
    /// </summary>
    [Answers(KQ_API.kq_save_char_ancient)]
    private static Reply Apply(WebCall call)
    {
        var (hero, force, ledger) = Begin(call);
        if (force.a_bApplying)
        {
            Refusal.ThrowUnless(call.Int("useTicket") == 0, Already);
        }
        else if (hero.Record.a_vAncientForce != null)
        {
            ledger.Charge(KQ_ResourceType.ancient_change_ticket, 1, LacksGoods);

            // A device can only ever raise a mission's progress.
            foreach (var held in Missions.Read(call.Db, hero.Account))
            {
                if (!held.Rewarded && AncientSets.CollectsPieces(held.Data, hero.Slot))
                    Missions.Store(call.Db, hero.Account, held with { Complete = false, Progress = 0 });
            }
        }

        call.Db.Execute(
            $"INSERT OR IGNORE INTO ancient_force (character, set_id) VALUES ({hero.Serial}, {force.a_iSetGroupID})"
        );
        call.Db.Execute(
            $"UPDATE ancient_force SET applying = set_id = {force.a_iSetGroupID} WHERE character = {hero.Serial}"
        );
        return new Reply().AddTable(AncientForce.Of(hero)).AddTable(ledger.ChangedResources);
    }

    [Answers(KQ_API.kq_save_item_ancient)]
    private static Reply Register(WebCall call)
    {
        var (hero, force, ledger) = Begin(call);
        var before = force.a_eRegPart;
        for (var part = KQ_EquipPart.weapon; part < KQ_EquipPart.count; part++)
        {
            long serial = call.Long($"lReleaseItemGUID{(int)part + 1}");
            if (serial == 0)
                continue;
            Refusal.ThrowUnless(!KQ_AncientForce.IsRegPart(part, before), Already);
            var piece = hero.Item(serial);
            Refusal.ThrowUnless(
                AncientSets.IsOffering(hero.Record, piece, force.a_iSetGroupID)
                    && piece.a_vItemData!.a_eEquipPartID == part
            );
            ledger.Remove(hero, piece);
            force.a_eRegPart |= KQ_AncientForce.EquipPartToAncientPartFlag(part);
        }

        Refusal.ThrowUnless(force.a_eRegPart != before);
        return Saved(hero, force).AddTable(ledger.RemovedItems);
    }

    [Answers(KQ_API.kq_save_resource_ancient)]
    private static Reply Feed(WebCall call)
    {
        var (hero, force, ledger) = Begin(call);
        long[] offered = [.. force.a_lResources.Select((_, material) => call.Long($"iResourceValue{material}"))];
        long[] taken = [.. offered.Select((amount, material) => Math.Min(amount, force.GetMissingAmount(material)))];
        Refusal.ThrowUnless(
            !force.a_bLiberate && offered.All(amount => amount is >= 0 and <= Ledger.LargestAmount) && taken.Sum() > 0
        );
        foreach (var (material, amount) in taken.Index())
        {
            ledger.Charge(
                AncientSets.FindLiberationCosts(force.a_iSetGroupID)!.a_eMaterialIDs[material],
                amount,
                LacksGoods
            );
            force.a_lResources[material] += (int)amount;
        }

        ledger.Charge(KQ_ResourceType.gold, AncientSets.GoldFor(taken.Sum()), LacksGoldToFeed);
        Missions.Count(call.Db, hero.Account, KQ_MissionConditionType.tribute_use, (int)taken.Sum());
        return Saved(hero, force).AddTable(ledger.ChangedResources);
    }

    [Answers(KQ_API.kq_save_liberate_ancient)]
    private static Reply Liberate(WebCall call)
    {
        var (hero, force, ledger) = Begin(call, "SerialNo");
        Refusal.ThrowUnless(force.CanBeLiberated());
        ledger.Charge(KQ_ResourceType.gold, AncientSets.FindLiberationCosts(force.a_iSetGroupID)!.a_lLiberateCost);
        var skill = AncientForce.Liberate(hero.Record, force.a_iSetGroupID);
        Missions.Count(call.Db, hero.Account, KQ_MissionConditionType.ancient_active_liberate);
        return Saved(hero, hero.Record.AncientOrEmpty(force.a_iSetGroupID))
            .AddTable(ledger.ChangedResources)
            .AddTable(SkillCalls.RowOf(hero, skill, "isLearn", true));
    }

    [Answers(KQ_API.kq_save_passive_ancient)]
    private static Reply OpenPassive(WebCall call)
    {
        var hero = Hero.GetForUpdate(call, "lSerialNo");
        var (category, ledger) = ((KQ_InfluenceType)call.Byte("btCategory"), call.LedgerOf(hero.Account));
        Refusal.ThrowUnless(
            category is >= KQ_InfluenceType.Andarasa and <= KQ_InfluenceType.Final
                && hero.Record.CanOpenAncientPassive(category)
        );
        ledger.Charge(
            KQ_ResourceType.gold,
            AncientSets.FindLiberationCosts((int)category)!.a_lLiberateCost,
            LacksGoldForPassive
        );
        var skill = AncientForce.OpenPassive(hero.Record, category);
        if (category != KQ_InfluenceType.Final)
            Missions.Count(call.Db, hero.Account, KQ_MissionConditionType.ancient_category_passive_liberate);
        hero.Save();
        return new Reply()
            .AddTable(new ReplyRow { ["AncientPassive"] = (byte)hero.Record.a_eAncientPassive })
            .AddTable(ledger.ChangedResources)
            .AddTable(SkillCalls.RowOf(hero, skill, "isLearn", true));
    }

    private static (Hero Hero, KQ_AncientForce Force, Ledger Ledger) Begin(
        WebCall call,
        string heroParameter = "lSerialNo"
    )
    {
        var hero = Hero.GetForUpdate(call, heroParameter);
        var set = KQ_ItemGroupData.GetItemGroupData(call.Int("iSetGroupID"));
        if (
            set == null
            || AncientForce.FindSet(hero.Record.a_vClassData!, set.a_eCategoryID, (int)set.a_eElement) != set
        )
        {
            throw new Refusal();
        }
        return (hero, hero.Record.AncientOrEmpty(set.a_iID), call.LedgerOf(hero.Account));
    }

    private static Reply Saved(Hero hero, KQ_AncientForce force)
    {
        hero.Record.m_dicAncientForce[force.a_iSetGroupID] = force;
        hero.Save();
        return new Reply().AddTable(
            AncientForce
                .Of(hero)
                .Where(row => KQ_JSONCtrl.GetINT(row.Node, KQ_AncientForce.m_strGroupIDKEY) == force.a_iSetGroupID)
        );
    }
}
