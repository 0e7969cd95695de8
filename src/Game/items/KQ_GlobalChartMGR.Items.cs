namespace Orvane.Game;

public partial class KQ_GlobalChartMGR
{
    private const int ThirdOptionPercent = 10;

    public KQ_ItemOptionData? GetOption(int iOptionID) => GetData<KQ_ItemOptionData>(KQ_ChartType.ItemOption, iOptionID);

    /// <summary>Draws the option groups of a new item: two different ones, now and then three.</summary>
    public int[]? PickGroup(KQ_ClassType eClass, KQ_ItemKind eKind)
    {
        if (OptionGroups(eClass, eKind) is not { } groups)
            return null;

        int count = Math.Min(KQ_Util.Random(100) < ThirdOptionPercent ? 3 : 2, groups.Count);
        var picked = new List<int>(count);
        while (picked.Count < count)
        {
            int id = groups.GetAt(KQ_Util.Random(groups.Count)).Key;
            if (!picked.Contains(id))
                picked.Add(id);
        }
        return [.. picked];
    }

    public KQ_ItemOptionData? PickOption(KQ_ClassType eClass, KQ_ItemKind eKind, int iGroupID) =>
        OptionGroups(eClass, eKind)?.GetValueOrDefault(iGroupID) is { Length: > 0 } rows ? rows[KQ_Util.Random(rows.Length)] : null;

    private static OrderedDictionary<int, KQ_ItemOptionData[]>? OptionGroups(KQ_ClassType eClass, KQ_ItemKind eKind) =>
        KQ_ItemOptionData.a_dicOptionBundle.GetValueOrDefault(eClass)?.ElementAtOrDefault((int)eKind);

    protected virtual void ArrangeItemOption()
    {
        var bundle = KQ_ItemOptionData.a_dicOptionBundle;
        bundle.Clear();
        var options = GetRows<KQ_ItemOptionData>(KQ_ChartType.ItemOption).ToList();
        if (options.Count == 0)
            return;

        for (var type = KQ_ClassType.burster; type < KQ_ClassType.count; type++)
        {
            if (KQ_ClassData.GetClassData(type) is not { } classRow)
                continue;

            var allowed = options.FindAll(option => classRow.CheckClassCode(option.a_iClassCode));
            bundle[type] = [.. Enumerable.Range(0, (int)KQ_ItemKind.count).Select(kind => GroupOptions(allowed, (KQ_ItemKind)kind))];
        }
    }

    private static OrderedDictionary<int, KQ_ItemOptionData[]> GroupOptions(List<KQ_ItemOptionData> options, KQ_ItemKind kind) =>
        new(options
            .Where(option => option.CheckItemKind(kind))
            .GroupBy(option => option.a_iGroupID, (id, rows) => KeyValuePair.Create(id, rows.ToArray())));

    protected virtual void ArrangeItemGroup()
    {
        var bound = GetRows<KQ_ItemExtData>(KQ_ChartType.ItemExt).Where(entry => entry.ResetItemData());
        foreach (var entries in bound.GroupBy(entry => entry.a_iGroupID))
            KQ_ItemGroupData.GetItemGroupData(entries.Key)?.a_vItemExtData = [.. entries];
    }

    protected virtual void ArrangeBookData()
    {
        var categories = KQ_ItemGroupData.a_dicCategoryDATA;
        categories.Clear();
        foreach (var group in GetRows<KQ_ItemGroupData>(KQ_ChartType.ItemGroup))
        {
            categories.TryAdd(group.a_eCategoryID, []);
            if (group.a_eCategoryID != KQ_InfluenceType.None || KQ_CharacterDB.m_vStdChemiGroupID.Contains(group.a_iID))
                categories[group.a_eCategoryID].Add(group);
        }
    }

    protected virtual void ArrangeItemData()
    {
        var book = KQ_ItemData.a_vBookItemData;
        var special = KQ_ItemData.a_vSpecialItemData;
        book.Clear();
        special.Clear();
        foreach (var item in GetRows<KQ_ItemData>(KQ_ChartType.Item))
            (item.a_bBook ? book : special).Add(item);
    }

    protected virtual void ArrangeReinforceInfoData()
    {
        KQ_ReinforceData.a_vDATA.Clear();
        KQ_ReinforceData.a_vDATA.AddRange(GetRows<KQ_ReinforceData>(KQ_ChartType.Reinforce));
    }
}
