namespace Orvane.Game;

/// <summary>One row of a mystery box's draw: a piece of gear or a resource. A fake is only shown.</summary>
public sealed record MysteryResult(bool IsHit, bool IsFake, KQ_GearItem? Item, KQ_ResourceType Resource, int Count)
{
    private const byte OfResource = 0;
    private const byte OfItem = 1;
    private const int Options = 3;

    public string Name =>
        Item is { a_vItemData: { } vRow }
            ? $"[{KQ_ItemCtrl.GetGradeColorHex(Item.a_eGrade)}]{Localization.Get(vRow.a_strNameKey)}[-]"
            : Localization.Format(
                "text_key_extra_reward_format",
                Localization.Get(KQ_ResourceData.GetData(Resource)?.a_strNameKey),
                Count
            );

    /// <summary>Null for a row of an unknown kind or item.</summary>
    public static MysteryResult? Read(JsonNode vRow)
    {
        var (bHit, bFake) = (KQ_JSONCtrl.GetBYTE(vRow, "HIT") == 1, KQ_JSONCtrl.GetBYTE(vRow, "Fake") == 1);
        var (iID, iCount) = (KQ_JSONCtrl.GetINT(vRow, "ID"), KQ_JSONCtrl.GetINT(vRow, "Count"));
        return KQ_JSONCtrl.GetBYTE(vRow, "Type") switch
        {
            OfResource => new(bHit, bFake, null, (KQ_ResourceType)iID, iCount),
            OfItem when ReadItem(vRow, iID) is { } vItem => new(bHit, bFake, vItem, KQ_ResourceType.count, iCount),
            _ => null,
        };
    }

    private static KQ_GearItem? ReadItem(JsonNode vRow, int iID)
    {
        if (KQ_ItemBase.CreateItem<KQ_GearItem>(KQ_ItemData.GetItemData(iID)) is not { } vItem)
            return null;

        for (var i = 0; i < Options; i++)
        {
            if (KQ_GlobalChartMGR.a_inst.GetOption(KQ_JSONCtrl.GetINT(vRow, $"OptionID{i}")) is not { } vOption)
                continue;

            var fRating = KQ_JSONCtrl.GetFLOAT(vRow, $"OptionRateID{i}");
            vItem.a_dicItemOptions.TryAdd(
                vOption.a_eStatType,
                KQ_ItemOptionBase.CopyOption<KQ_ItemOptionBase>(vOption, vItem.a_vItemData, fRating)
            );
        }

        (vItem.a_eGrade, vItem.a_lGUID) = (
            (KQ_ItemGradeType)KQ_JSONCtrl.GetBYTE(vRow, "Grade"),
            KQ_JSONCtrl.GetLONG(vRow, "GUID")
        );
        vItem.CreateItemSkill();
        vItem.UpdateSTATs();
        return vItem;
    }
}
