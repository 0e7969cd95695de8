namespace Orvane.Game;

public partial class KQ_GlobalChartMGR
{
    private const int ThirdOptionPercent = 10;

    public KQ_ItemOptionData? GetOption(int iOptionID) =>
        GetData<KQ_ItemOptionData>(KQ_ChartType.ItemOption, iOptionID);

    /// <summary>Draws the option groups of a new item: two different ones, now and then three.</summary>
    public int[]? PickGroup(KQ_ClassType eClass, KQ_ItemKind eKind)
    {
        if (OptionGroups(eClass, eKind) is not { } dicGroups)
            return null;

        int iCount = Math.Min(KQ_Util.Random(100) < ThirdOptionPercent ? 3 : 2, dicGroups.Count);
        var vPicked = new List<int>(iCount);
        while (vPicked.Count < iCount)
        {
            int id = dicGroups.GetAt(KQ_Util.Random(dicGroups.Count)).Key;
            if (!vPicked.Contains(id))
                vPicked.Add(id);
        }
        return [.. vPicked];
    }

    public KQ_ItemOptionData? PickOption(KQ_ClassType eClass, KQ_ItemKind eKind, int iGroupID) =>
        OptionGroups(eClass, eKind)?.GetValueOrDefault(iGroupID) is { Length: > 0 } vRows
            ? vRows[KQ_Util.Random(vRows.Length)]
            : null;

    private static OrderedDictionary<int, KQ_ItemOptionData[]>? OptionGroups(KQ_ClassType eClass, KQ_ItemKind eKind) =>
        KQ_ItemOptionData.a_dicOptionBundle.GetValueOrDefault(eClass)?.ElementAtOrDefault((int)eKind);

    protected virtual void ArrangeItemOption()
    {
        var dicBundle = KQ_ItemOptionData.a_dicOptionBundle;
        dicBundle.Clear();
        var vOptions = GetRows<KQ_ItemOptionData>(KQ_ChartType.ItemOption).ToList();
        if (vOptions.Count == 0)
            return;

        for (var eType = KQ_ClassType.burster; eType < KQ_ClassType.count; eType++)
        {
            if (KQ_ClassData.GetClassData(eType) is not { } vClassRow)
                continue;

            var vAllowed = vOptions.FindAll(vOption => vClassRow.CheckClassCode(vOption.a_iClassCode));
            dicBundle[eType] =
            [
                .. Enumerable
                    .Range(0, (int)KQ_ItemKind.count)
                    .Select(iKind => GroupOptions(vAllowed, (KQ_ItemKind)iKind)),
            ];
        }
    }

    private static OrderedDictionary<int, KQ_ItemOptionData[]> GroupOptions(
        List<KQ_ItemOptionData> vOptions,
        KQ_ItemKind eKind
    ) =>
        new(
            vOptions
                .Where(vOption => vOption.CheckItemKind(eKind))
                .GroupBy(vOption => vOption.a_iGroupID, (id, vRows) => KeyValuePair.Create(id, vRows.ToArray()))
        );

    protected virtual void ArrangeItemGroup()
    {
        var vBound = GetRows<KQ_ItemExtData>(KQ_ChartType.ItemExt).Where(vEntry => vEntry.ResetItemData());
        foreach (var vEntries in vBound.GroupBy(vEntry => vEntry.a_iGroupID))
            KQ_ItemGroupData.GetItemGroupData(vEntries.Key)?.a_vItemExtData = [.. vEntries];
    }

    protected virtual void ArrangeBookData()
    {
        var dicCategories = KQ_ItemGroupData.a_dicCategoryDATA;
        dicCategories.Clear();
        foreach (var vGroup in GetRows<KQ_ItemGroupData>(KQ_ChartType.ItemGroup))
        {
            dicCategories.TryAdd(vGroup.a_eCategoryID, []);
            if (
                vGroup.a_eCategoryID != KQ_InfluenceType.None
                || KQ_CharacterDB.m_vStdChemiGroupID.Contains(vGroup.a_iID)
            )
            {
                dicCategories[vGroup.a_eCategoryID].Add(vGroup);
            }
        }
    }

    protected virtual void ArrangeItemData()
    {
        var vBook = KQ_ItemData.a_vBookItemData;
        var vSpecial = KQ_ItemData.a_vSpecialItemData;
        vBook.Clear();
        vSpecial.Clear();
        foreach (var vItem in GetRows<KQ_ItemData>(KQ_ChartType.Item))
            (vItem.a_bBook ? vBook : vSpecial).Add(vItem);
    }

    protected virtual void ArrangeReinforceInfoData()
    {
        KQ_ReinforceData.a_vDATA.Clear();
        KQ_ReinforceData.a_vDATA.AddRange(GetRows<KQ_ReinforceData>(KQ_ChartType.Reinforce));
    }
}
