namespace Orvane.Game;

/// <summary>A piece of equipment that a hero owns, or a sample of one.</summary>
public class KQ_GearItem : KQ_ItemBase
{
    /// <summary>
    /// Whether the current hero has this item equipped: in the current gear set, in another one, or not.
    /// </summary>
    public KQ_EquipType a_bEquip => IsEquipped(CurrentCharacter);

    /// <summary>
    /// Returns whether a hero has this item equipped: in the current gear set, only in another one, or not at all.
    /// </summary>
    public KQ_EquipType IsEquipped(KQ_CharacterDB? vCharacter)
    {
        if (vCharacter == null)
            return KQ_EquipType.none;
        if (vCharacter.IsEquipped(this))
            return KQ_EquipType.currentslot;

        foreach (var eSet in KQ_CharacterDB.GearSets)
        {
            if (vCharacter.IsEquipped(this, eSet))
                return KQ_EquipType.anotherslot;
        }
        return KQ_EquipType.none;
    }

    /// <summary>
    /// Reads an item of another player. Unlike <see cref="KQ_ItemBase.FromJSON"/>, it does not read the lock, and draws
    /// no random numbers.
    /// </summary>
    public void Parse(JsonNode vData)
    {
        ReadGrowth(vData);
        ParseOptions(vData);
    }

    /// <summary>Replaces the item's options by those of a row, and computes the item's stats.</summary>
    public void ParseOptions(JsonNode vData)
    {
        m_dicItemOptionBase.Clear();
        foreach (var (vOptionData, fRating) in ReadOptions(vData))
        {
            var vOption = KQ_ItemOptionBase.CopyOption<KQ_ItemOptionBase>(vOptionData, m_vItemData, fRating);
            m_dicItemOptionBase.TryAdd(vOptionData.a_eStatType, vOption);
        }
        UpdateSTATs();
    }
}
