namespace Orvane.Game;

// The inventory and the gear worn in the three sets. These change the record only; the web calls make the server agree.
public partial class KQ_CharacterDB
{
    public readonly List<KQ_ItemBase> m_vITEMs = [];
    public readonly KQ_GearItem?[] m_vGEARs = new KQ_GearItem?[SetCount * PartCount];
    public int m_iInvenCountMAX;
    public int m_iInvenNeedOdin;
    public int m_iInvenNextCount;
    public bool m_bNewItem;

    public List<KQ_ItemBase> a_vITEMs => m_vITEMs;
    public KQ_GearItem?[] a_vGEARs => m_vGEARs;
    public int a_iInvenCountMAX
    {
        get => m_iInvenCountMAX;
        set => m_iInvenCountMAX = value;
    }

    /// <summary>The price of the next inventory extension.</summary>
    public int a_iInvenNeedOdin
    {
        get => m_iInvenNeedOdin;
        set => m_iInvenNeedOdin = value;
    }

    /// <summary>The places that the next inventory extension adds.</summary>
    public int a_iInvenNextCount
    {
        get => m_iInvenNextCount;
        set => m_iInvenNextCount = value;
    }

    public bool a_bNewItem
    {
        get => m_bNewItem;
        set => m_bNewItem = value;
    }

    public virtual KQ_GearItem? GetGearItem(KQ_EquipPart ePart, KQ_GearSetType eSet) =>
        At(m_vGEARs, GetGearIndex(eSet, ePart));

    public virtual KQ_GearItem? GetGearItem(KQ_EquipPart ePart) => GetGearItem(ePart, m_eGearSetID);

    /// <summary>For the model only: an empty part shows the class's default gear, which gives no stats.</summary>
    public virtual KQ_GearItem? GetGearItem(KQ_MeshPart ePart, KQ_GearSetType eSet)
    {
        if (ePart >= KQ_MeshPart.count || eSet >= KQ_GearSetType.count)
            return null;

        return GetGearItem((KQ_EquipPart)ePart, eSet) ?? m_vClassData?.a_vGEARs[(int)ePart];
    }

    public virtual KQ_GearItem? GetGearItem(KQ_MeshPart ePart) => GetGearItem(ePart, m_eGearSetID);

    public virtual void EquipGEAR(KQ_GearItem? vGear, KQ_GearSetType eSet)
    {
        if (vGear?.a_vItemData is { } vRow)
            SetGear(vRow.a_eEquipPartID, eSet, vGear);
    }

    public virtual void EquipGEAR(KQ_GearItem? vGear) => EquipGEAR(vGear, m_eGearSetID);

    public virtual void EquipGearAll(KQ_GearItem? vGear)
    {
        foreach (var eSet in GearSets)
            EquipGEAR(vGear, eSet);
    }

    public virtual void ReleaseGEAR(KQ_EquipPart ePart, KQ_GearSetType eSet)
    {
        if (ePart == KQ_EquipPart.weapon && GetGearItem(ePart, eSet)?.a_bEquip == KQ_EquipType.currentslot)
            EquipSkill(null, KQ_SkillSLOT.ancient_Active);
        SetGear(ePart, eSet, null);
    }

    public virtual void ReleaseGEAR(KQ_EquipPart ePart) => ReleaseGEAR(ePart, m_eGearSetID);

    public virtual bool IsEquipped(KQ_GearItem? vGear, KQ_GearSetType eSet) =>
        vGear?.a_vItemData is { } vRow && GetGearItem(vRow.a_eEquipPartID, eSet) == vGear;

    public virtual bool IsEquipped(KQ_GearItem? vGear) => IsEquipped(vGear, m_eGearSetID);

    /// <summary>Takes the weapon out of the first set and leaves the stats as they are.</summary>
    public void AncitenWaeponClear() => m_vGEARs[0] = null;

    public virtual void AddITEM(KQ_ItemBase? vItem, bool bNew)
    {
        if (vItem?.a_vItemData == null)
            return;

        m_bNewItem = bNew;
        vItem.a_bNew = bNew;
        m_vITEMs.Add(vItem);
    }

    public virtual void RemoveITEM(KQ_ItemBase? vItem)
    {
        if (vItem?.a_vItemData != null)
            m_vITEMs.Remove(vItem);
    }

    public virtual int GetInventoryMaxCount()
    {
        if (
            m_iInvenCountMAX == 0
            && KQ_FormulaData.GetFormulaData(KQ_StatType.InvenFirstLevel)?.a_vParam is [var fFirstSize, ..]
        )
        {
            m_iInvenCountMAX = (int)fFirstSize;
        }
        return m_iInvenCountMAX;
    }

    public virtual bool IsFullInventory() => IsFullInventory(1);

    /// <summary>True when so many more items do not fit.</summary>
    public virtual bool IsFullInventory(int iCount) => GetInventoryMaxCount() < m_vITEMs.Count + iCount;

    public virtual void ClearInventory()
    {
        Array.Clear(m_vGEARs);
        Array.Clear(m_vItemSTATs);
        Array.Clear(m_vElementAP);
        Array.Clear(m_vElementDP);
        m_vITEMs.Clear();
    }

    private ReadOnlySpan<KQ_GearItem?> GearOf(KQ_GearSetType eSet) =>
        eSet < KQ_GearSetType.count ? m_vGEARs.AsSpan((int)eSet * PartCount, PartCount) : [];

    private void SetGear(KQ_EquipPart ePart, KQ_GearSetType eSet, KQ_GearItem? vGear)
    {
        int iIndex = GetGearIndex(eSet, ePart);
        if (iIndex < 0)
            return;

        m_vGEARs[iIndex] = vGear;
        UpdateItemSTATs(eSet);
    }
}
