namespace Orvane.Game;

// Indexes of the item tables, which are built after the tables have been loaded, and random draws from them.
public partial class KQ_GlobalChartMGR
{
    private const int UsualOptionCount = 2;
    private const int RareOptionCount = 3;
    private const int RareOptionCountPercent = 10;

    public KQ_ItemOptionData? GetOption(int iOptionID) =>
        GetData<KQ_ItemOptionData>(KQ_ChartType.ItemOption, iOptionID);

    /// <summary>
    /// Picks two groups of options at random, or rarely three. A new item gets one option, which is a bonus on a stat,
    /// from each of them.
    /// </summary>
    /// <returns>Ids of the groups, or null if there are no options for the class and kind.</returns>
    public int[]? PickGroup(KQ_ClassType eClass, KQ_ItemKind eKind)
    {
        if (FindOptionGroups(eClass, eKind) is not { } dicGroups)
            return null;

        bool isRare = KQ_Util.Random(100) < RareOptionCountPercent;
        int iCount = Math.Min(isRare ? RareOptionCount : UsualOptionCount, dicGroups.Count);
        var vPickedIds = new List<int>(iCount);
        while (vPickedIds.Count < iCount)
        {
            int iGroupId = dicGroups.GetAt(KQ_Util.Random(dicGroups.Count)).Key;
            if (!vPickedIds.Contains(iGroupId))
                vPickedIds.Add(iGroupId);
        }
        return [.. vPickedIds];
    }

    /// <summary>Draws an option of a group. Returns null if the group has none for the class and kind.</summary>
    public KQ_ItemOptionData? PickOption(KQ_ClassType eClass, KQ_ItemKind eKind, int iGroupID)
    {
        var vOptions = FindOptionGroups(eClass, eKind)?.GetValueOrDefault(iGroupID);
        if (vOptions is not { Length: > 0 })
            return null;

        return vOptions[KQ_Util.Random(vOptions.Length)];
    }

    /// <summary>
    /// Returns the options for a class and a kind of item. The dictionary keys are the ids of their groups.
    /// </summary>
    private static OrderedDictionary<int, KQ_ItemOptionData[]>? FindOptionGroups(
        KQ_ClassType eClass,
        KQ_ItemKind eKind
    ) => KQ_ItemOptionData.a_dicOptionBundle.GetValueOrDefault(eClass)?.ElementAtOrDefault((int)eKind);

    /// <summary>Sorts the item options, which are random bonuses on stats, by class, kind of item and group.</summary>
    protected virtual void ArrangeItemOption()
    {
        var dicBundle = KQ_ItemOptionData.a_dicOptionBundle;
        dicBundle.Clear();
        var vOptions = GetRows<KQ_ItemOptionData>(KQ_ChartType.ItemOption).ToList();
        if (vOptions.Count == 0)
            return;

        for (var eClass = KQ_ClassType.burster; eClass < KQ_ClassType.count; eClass++)
        {
            if (KQ_ClassData.GetClassData(eClass) is not { } vClassData)
                continue;

            var vOptionsOfClass = vOptions.FindAll(vOption => vClassData.CheckClassCode(vOption.a_iClassCode));
            var vKinds = Enumerable.Range(0, (int)KQ_ItemKind.count).Select(iKind => (KQ_ItemKind)iKind);
            dicBundle[eClass] = [.. vKinds.Select(eKind => GroupOptions(vOptionsOfClass, eKind))];
        }
    }

    private static OrderedDictionary<int, KQ_ItemOptionData[]> GroupOptions(
        List<KQ_ItemOptionData> vOptions,
        KQ_ItemKind eKind
    )
    {
        var vGroups = vOptions.Where(vOption => vOption.CheckItemKind(eKind)).GroupBy(vOption => vOption.a_iGroupID);
        return new(vGroups.Select(vGroup => KeyValuePair.Create(vGroup.Key, vGroup.ToArray())));
    }

    /// <summary>Gives each item group its entries. Entries of items that do not exist are left out.</summary>
    protected virtual void ArrangeItemGroup()
    {
        var vValidEntries = new List<KQ_ItemExtData>();
        foreach (var vEntry in GetRows<KQ_ItemExtData>(KQ_ChartType.ItemExt))
        {
            bool bItemExists = vEntry.ResetItemData();
            if (bItemExists)
                vValidEntries.Add(vEntry);
        }

        foreach (var vEntries in vValidEntries.GroupBy(vEntry => vEntry.a_iGroupID))
            KQ_ItemGroupData.GetItemGroupData(vEntries.Key)?.a_vItemExtData = [.. vEntries];
    }

    /// <summary>
    /// Lists the sets of each ancient category for the item book. The category "None" gets only the groups that the
    /// chemistry of ordinary equipment is computed from.
    /// </summary>
    protected virtual void ArrangeBookData()
    {
        var dicCategories = KQ_ItemGroupData.a_dicCategoryDATA;
        dicCategories.Clear();
        foreach (var vGroup in GetRows<KQ_ItemGroupData>(KQ_ChartType.ItemGroup))
        {
            dicCategories.TryAdd(vGroup.a_eCategoryID, []);
            bool isAncientSet = vGroup.a_eCategoryID != KQ_InfluenceType.None;
            if (isAncientSet || KQ_CharacterDB.m_vStdChemiGroupID.Contains(vGroup.a_iID))
                dicCategories[vGroup.a_eCategoryID].Add(vGroup);
        }
    }

    /// <summary>Divides the item table into items that the item book lists, and all other items.</summary>
    protected virtual void ArrangeItemData()
    {
        var vBookItems = KQ_ItemData.a_vBookItemData;
        var vOtherItems = KQ_ItemData.a_vSpecialItemData;
        vBookItems.Clear();
        vOtherItems.Clear();
        foreach (var vItem in GetRows<KQ_ItemData>(KQ_ChartType.Item))
        {
            if (vItem.a_bBook)
                vBookItems.Add(vItem);
            else
                vOtherItems.Add(vItem);
        }
    }

    protected virtual void ArrangeReinforceInfoData()
    {
        KQ_ReinforceData.a_vDATA.Clear();
        KQ_ReinforceData.a_vDATA.AddRange(GetRows<KQ_ReinforceData>(KQ_ChartType.Reinforce));
    }
}
