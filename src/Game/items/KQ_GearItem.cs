namespace Orvane.Game;

/// <summary>An owned piece of equipment.</summary>
public class KQ_GearItem : KQ_ItemBase
{
    /// <summary>Where the account's current character wears this item.</summary>
    public KQ_EquipType a_bEquip => IsEquipped(CurrentCharacter);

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

    /// <summary>Reads another player's item: no lock, no skill, and no draw from the shared generator.</summary>
    public void Parse(JsonNode vData)
    {
        ReadGrowth(vData);
        ParseOptions(vData);
    }

    /// <summary>Replaces the options by those of a row, and computes the stats.</summary>
    public void ParseOptions(JsonNode vData)
    {
        m_dicItemOptionBase.Clear();
        foreach (var (vRow, fRating) in ReadOptions(vData))
        {
            m_dicItemOptionBase.TryAdd(
                vRow.a_eStatType,
                KQ_ItemOptionBase.CopyOption<KQ_ItemOptionBase>(vRow, m_vItemData, fRating)
            );
        }
        UpdateSTATs();
    }
}
