namespace Orvane.Service;

/// <summary>
/// Web calls of the ancient force: applying a set, registering its pieces, offering materials to it, liberating it, and
/// unlocking the passive skills.
/// </summary>
internal static class AncientCalls
{
    /// <summary>
    /// Chooses the ancient set whose pieces a hero collects from now on. The first set is free, and so is the same one
    /// again. Another set costs a ticket, whatever the request says.
    /// </summary>
    [Answers(KQ_API.kq_save_char_ancient)]
    private static Reply ApplySet(WebCall call)
    {
        var (hero, requestedSet, ledger) = ReadRequest(call);
        bool isAppliedAlready = requestedSet.a_bApplying;
        if (isAppliedAlready)
        {
            // The client of a new hero asks for the first set once more, which changes nothing. But a request with a
            // ticket must name another set.
            bool paysTicket = call.Int("useTicket") != 0;
            Refusal.ThrowUnless(!paysTicket, KQ_AccountCtrl.SameSetSelected);
            return CreateReply();
        }

        bool hasOtherSet = hero.Record.a_vAncientForce != null;
        if (hasOtherSet)
        {
            ledger.Charge(KQ_ResourceType.ancient_change_ticket, 1, KQ_AccountCtrl.NotEnoughAncientTickets);

            // These missions count the pieces of the applied set, which changes now.
            RestartMissionsToCollectPieces(hero);
        }

        MarkAsApplied(hero, requestedSet.a_iSetGroupID);
        return CreateReply();

        Reply CreateReply() => new Reply().AddTable(AncientForce.RowsOf(hero)).AddTable(ledger.ChangedResources);
    }

    /// <summary>Stores which ancient set a hero applies. All others are no longer applied.</summary>
    private static void MarkAsApplied(Hero hero, int setId)
    {
        var db = hero.Service.Db;
        db.Execute($"INSERT OR IGNORE INTO ancient_force (character, set_id) VALUES ({hero.Serial}, {setId})");
        db.Execute($"UPDATE ancient_force SET applying = (set_id = {setId}) WHERE character = {hero.Serial}");
    }

    /// <summary>
    /// Registers items as pieces of an ancient set, which needs one for each part of the body. The items are used up.
    /// The request can name several at once.
    /// </summary>
    [Answers(KQ_API.kq_save_item_ancient)]
    private static Reply RegisterPieces(WebCall call)
    {
        var (hero, ancientSet, ledger) = ReadRequest(call);
        var registeredBefore = ancientSet.a_eRegPart;
        const long noItem = 0;
        for (var part = KQ_EquipPart.weapon; part < KQ_EquipPart.count; part++)
        {
            long serial = call.Long($"lReleaseItemGUID{(int)part + 1}");
            if (serial == noItem)
                continue;

            var piece = GetPiece(hero, ancientSet, part, serial);
            ledger.RemoveItem(hero, piece);
            ancientSet.a_eRegPart |= KQ_AncientForce.EquipPartToAncientPartFlag(part);
        }

        bool hasNewPiece = ancientSet.a_eRegPart != registeredBefore;
        Refusal.ThrowUnless(hasNewPiece);
        return SaveAndReply(hero, ancientSet).AddTable(ledger.RemovedItems);
    }

    /// <summary>Returns an item of the hero that is the set's missing piece for a part of the body.</summary>
    private static KQ_GearItem GetPiece(Hero hero, KQ_AncientForce ancientSet, KQ_EquipPart part, long serial)
    {
        bool hasPart = KQ_AncientForce.IsRegPart(part, ancientSet.a_eRegPart);
        Refusal.ThrowUnless(!hasPart, KQ_AccountCtrl.PartAlreadyRegistered);
        var piece = hero.GetItem(serial);
        bool canBeRegistered = AncientSets.CanRegister(hero.Record, piece, ancientSet.a_iSetGroupID);
        Refusal.ThrowUnless(canBeRegistered && piece.a_vItemData!.a_eEquipPartID == part);
        return piece;
    }

    /// <summary>
    /// Gives materials (tributes) to an ancient set, and charges gold for each. When the set has all pieces and
    /// materials, the player can liberate it for its bonuses. Materials beyond what the set still needs are not
    /// charged.
    /// </summary>
    [Answers(KQ_API.kq_save_resource_ancient)]
    private static Reply AddMaterials(WebCall call)
    {
        var (hero, ancientSet, ledger) = ReadRequest(call);
        long[] acceptedAmounts = ReadAcceptedAmounts(call, ancientSet);
        long totalAmount = acceptedAmounts.Sum();
        Refusal.ThrowUnless(!ancientSet.a_bLiberate && totalAmount > 0);

        var materialTypes = AncientSets.FindLiberationCosts(ancientSet.a_iSetGroupID)!.a_eMaterialIDs;
        for (int material = 0; material < acceptedAmounts.Length; material++)
        {
            ledger.Charge(materialTypes[material], acceptedAmounts[material], KQ_AccountCtrl.NotEnoughTributes);
            ancientSet.a_lResources[material] += (int)acceptedAmounts[material];
        }

        ledger.Charge(
            KQ_ResourceType.gold,
            AncientSets.GetTributePrice(totalAmount),
            KQ_AccountCtrl.NotEnoughGoldForTributes
        );
        Missions.AddProgress(call.Db, hero.Account, KQ_MissionConditionType.tribute_use, (int)totalAmount);
        return SaveAndReply(hero, ancientSet).AddTable(ledger.ChangedResources);
    }

    /// <summary>Returns how much of each material is offered, but not more than the ancient set still needs.</summary>
    private static long[] ReadAcceptedAmounts(WebCall call, KQ_AncientForce ancientSet)
    {
        long[] acceptedAmounts = new long[ancientSet.a_lResources.Length];
        for (int material = 0; material < acceptedAmounts.Length; material++)
        {
            long offeredAmount = call.Long($"iResourceValue{material}");
            Refusal.ThrowUnless(offeredAmount is >= 0 and <= Ledger.LargestAmount);
            acceptedAmounts[material] = Math.Min(offeredAmount, ancientSet.GetMissingAmount(material));
        }

        return acceptedAmounts;
    }

    /// <summary>Liberates an ancient set that has all pieces and materials. The hero learns the set's skill.</summary>
    [Answers(KQ_API.kq_save_liberate_ancient)]
    private static Reply LiberateSet(WebCall call)
    {
        var (hero, ancientSet, ledger) = ReadRequest(call, heroParameter: "SerialNo");
        Refusal.ThrowUnless(ancientSet.CanBeLiberated());
        int setId = ancientSet.a_iSetGroupID;
        ledger.Charge(KQ_ResourceType.gold, AncientSets.FindLiberationCosts(setId)!.a_lLiberateCost);
        var skill = AncientForce.Liberate(hero.Record, setId);
        Missions.AddProgress(call.Db, hero.Account, KQ_MissionConditionType.ancient_active_liberate);
        return SaveAndReply(hero, hero.Record.GetAncientProgress(setId))
            .AddTable(ledger.ChangedResources)
            .AddTable(SkillCalls.RowOf(hero, skill, column: "isLearn", value: true));
    }

    /// <summary>
    /// Unlocks a passive skill for gold. There is one for each category of ancient sets, and a last one for all
    /// categories together.
    /// </summary>
    [Answers(KQ_API.kq_save_passive_ancient)]
    private static Reply UnlockPassive(WebCall call)
    {
        var hero = Hero.GetForUpdate(call, "lSerialNo");
        var category = (KQ_InfluenceType)call.Byte("btCategory");
        bool isKnownCategory = category is >= KQ_InfluenceType.Andarasa and <= KQ_InfluenceType.Final;
        Refusal.ThrowUnless(isKnownCategory && hero.Record.CanOpenAncientPassive(category));

        var ledger = call.LedgerOf(hero.Account);
        ledger.Charge(KQ_ResourceType.gold, GetPassivePrice(category), KQ_AccountCtrl.NotEnoughGoldForPassive);
        var skill = AncientForce.UnlockPassive(hero.Record, category);
        hero.Save();

        // "Final" stands for the last skill. The mission only counts the skills of single categories.
        bool isSkillOfCategory = category != KQ_InfluenceType.Final;
        if (isSkillOfCategory)
            Missions.AddProgress(call.Db, hero.Account, KQ_MissionConditionType.ancient_category_passive_liberate);

        return new Reply()
            .AddTable(new ReplyRow { ["AncientPassive"] = (byte)hero.Record.a_eAncientPassive })
            .AddTable(ledger.ChangedResources)
            .AddTable(SkillCalls.RowOf(hero, skill, column: "isLearn", value: true));
    }

    /// <summary>
    /// Returns how much gold the passive skill of a category costs. The table of the liberation costs has these prices
    /// too, under the numbers of the categories.
    /// </summary>
    private static long GetPassivePrice(KQ_InfluenceType category) =>
        AncientSets.FindLiberationCosts((int)category)!.a_lLiberateCost;

    /// <summary>
    /// Returns the hero that a call names, what this hero has of the ancient set that the call names, and the ledger.
    /// Refuses a set that does not exist or belongs to another class.
    /// </summary>
    private static (Hero Hero, KQ_AncientForce AncientSet, Ledger Ledger) ReadRequest(
        WebCall call,
        string heroParameter = "lSerialNo"
    )
    {
        var hero = Hero.GetForUpdate(call, heroParameter);
        var set = KQ_ItemGroupData.GetItemGroupData(call.Int("iSetGroupID")) ?? throw new Refusal();
        var ownClass = hero.Record.a_vClassData!;
        bool isOfOwnClass = AncientForce.FindSet(ownClass, set.a_eCategoryID, (int)set.a_eElement) == set;
        Refusal.ThrowUnless(isOfOwnClass);
        return (hero, hero.Record.GetAncientProgress(set.a_iID), call.LedgerOf(hero.Account));
    }

    /// <summary>
    /// Starts the missions again for which the hero collects pieces of the applied set, because the set has changed.
    /// The client can't do this, since its reports never lower the progress of a mission.
    /// </summary>
    private static void RestartMissionsToCollectPieces(Hero hero)
    {
        var db = hero.Service.Db;
        foreach (var mission in Missions.Load(db, hero.Account))
        {
            if (!mission.Rewarded && AncientSets.CountsRegisteredItems(mission.Data, hero.Slot))
                Missions.Store(db, hero.Account, mission with { Complete = false, Progress = 0 });
        }
    }

    /// <summary>Saves what the hero has of an ancient set, and creates a reply with the row of this set.</summary>
    private static Reply SaveAndReply(Hero hero, KQ_AncientForce ancientSet)
    {
        hero.Record.m_dicAncientForce[ancientSet.a_iSetGroupID] = ancientSet;
        hero.Save();
        var rowOfSet = AncientForce
            .RowsOf(hero)
            .Where(row => KQ_JSONCtrl.GetINT(row.Node, KQ_AncientForce.m_strGroupIDKEY) == ancientSet.a_iSetGroupID);
        return new Reply().AddTable(rowOfSet);
    }
}
