namespace Orvane.Game;

/// <summary>The prize of a mystery box, or a fake. It is an item, or an amount of a resource.</summary>
/// <param name="IsHit">True for an especially good prize.</param>
/// <param name="IsFake">True for a prize that the player only sees, but does not get.</param>
/// <param name="Item">The item, or null for a resource.</param>
/// <param name="Resource">The resource. "count" for an item.</param>
public sealed record MysteryResult(bool IsHit, bool IsFake, KQ_GearItem? Item, KQ_ResourceType Resource, int Count)
{
    private const byte ResourceKind = 0;
    private const byte ItemKind = 1;
    private const KQ_ResourceType NoResource = KQ_ResourceType.count;

    /// <summary>False for an item, and for a resource that this version of the game does not know.</summary>
    public bool HasKnownResource => Resource < KQ_ResourceType.count;

    /// <summary>Name of the item in the colour of its grade, or name and amount of the resource.</summary>
    public string Name
    {
        get
        {
            if (Item?.a_vItemData != null)
            {
                string strItemName = Localization.Get(Item.a_vItemData.a_strNameKey);
                return $"[{KQ_ItemCtrl.GetGradeColorHex(Item.a_eGrade)}]{strItemName}[-]";
            }

            string strResourceName = Localization.Get(KQ_ResourceData.GetData(Resource)?.a_strNameKey);
            return Localization.Format("text_key_extra_reward_format", strResourceName, Count);
        }
    }

    /// <summary>Reads a result. Returns null if its kind or its item is unknown.</summary>
    public static MysteryResult? Read(JsonNode vRow)
    {
        bool isHit = KQ_JSONCtrl.GetBYTE(vRow, "HIT") == 1;
        bool isFake = KQ_JSONCtrl.GetBYTE(vRow, "Fake") == 1;
        int iID = KQ_JSONCtrl.GetINT(vRow, "ID");
        int iCount = KQ_JSONCtrl.GetINT(vRow, "Count");
        switch (KQ_JSONCtrl.GetBYTE(vRow, "Type"))
        {
            case ResourceKind:
                return new(isHit, isFake, Item: null, (KQ_ResourceType)iID, iCount);
            case ItemKind:
                var vItem = ReadItem(vRow, iID);
                return vItem == null ? null : new(isHit, isFake, vItem, NoResource, iCount);
            default:
                return null;
        }
    }

    /// <summary>Reads an item with its options. Returns null if the item table does not have it.</summary>
    private static KQ_GearItem? ReadItem(JsonNode vRow, int iItemId)
    {
        var vItem = KQ_ItemBase.CreateItem<KQ_GearItem>(KQ_ItemData.GetItemData(iItemId));
        if (vItem == null)
            return null;

        for (int i = 0; i < KQ_ItemBase.OptionCount; i++)
        {
            int iOptionId = KQ_JSONCtrl.GetINT(vRow, $"OptionID{i}");
            if (KQ_GlobalChartMGR.a_inst.GetOption(iOptionId) is not { } vOptionData)
                continue;

            // This member contains a rating, although its name says id.
            float fRating = KQ_JSONCtrl.GetFLOAT(vRow, $"OptionRateID{i}");
            var vOption = KQ_ItemOptionBase.CopyOption<KQ_ItemOptionBase>(vOptionData, vItem.a_vItemData, fRating);
            // An item has at most one option for a stat.
            vItem.a_dicItemOptions.TryAdd(vOptionData.a_eStatType, vOption);
        }

        vItem.a_eGrade = (KQ_ItemGradeType)KQ_JSONCtrl.GetBYTE(vRow, "Grade");
        vItem.a_lGUID = KQ_JSONCtrl.GetLONG(vRow, "GUID");
        vItem.CreateItemSkill();
        vItem.UpdateSTATs();
        return vItem;
    }
}
