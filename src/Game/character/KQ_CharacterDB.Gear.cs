namespace Orvane.Game;

// The hero's inventory, and the gear that is equipped in the three gear sets. The methods only change this object. Web
// calls change the service's data.
public partial class KQ_CharacterDB
{
    public readonly List<KQ_ItemBase> m_vITEMs = [];

    /// <summary>
    /// The equipped gear: all parts of the first gear set, then those of the second and third. See
    /// <see cref="GetGearIndex"/>.
    /// </summary>
    public readonly KQ_GearItem?[] m_vGEARs = new KQ_GearItem?[SetCount * PartCount];

    /// <summary>Number of places in the inventory. 0 until it is known.</summary>
    public int m_iInvenCountMAX;
    public int m_iInvenNeedOdin;
    public int m_iInvenNextCount;

    /// <summary>True if the item that was added last is new to the player.</summary>
    public bool m_bNewItem;

    public List<KQ_ItemBase> a_vITEMs => m_vITEMs;
    public KQ_GearItem?[] a_vGEARs => m_vGEARs;
    public int a_iInvenCountMAX
    {
        get => m_iInvenCountMAX;
        set => m_iInvenCountMAX = value;
    }

    /// <summary>Price of the next extension of the inventory, in odin.</summary>
    public int a_iInvenNeedOdin
    {
        get => m_iInvenNeedOdin;
        set => m_iInvenNeedOdin = value;
    }

    /// <summary>Number of places that the next extension adds to the inventory.</summary>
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

    /// <summary>Returns null if nothing is equipped there.</summary>
    public virtual KQ_GearItem? GetGearItem(KQ_EquipPart ePart, KQ_GearSetType eSet) =>
        At(m_vGEARs, GetGearIndex(eSet, ePart));

    public virtual KQ_GearItem? GetGearItem(KQ_EquipPart ePart) => GetGearItem(ePart, m_eGearSetID);

    /// <summary>
    /// Returns the gear that the hero's figure shows at a part of its body. If nothing is equipped there, this is the
    /// default gear of the class, which has no stats.
    /// </summary>
    public virtual KQ_GearItem? GetGearItem(KQ_MeshPart ePart, KQ_GearSetType eSet)
    {
        if (ePart >= KQ_MeshPart.count || eSet >= KQ_GearSetType.count)
            return null;

        return GetGearItem((KQ_EquipPart)ePart, eSet) ?? m_vClassData?.a_vGEARs[(int)ePart];
    }

    public virtual KQ_GearItem? GetGearItem(KQ_MeshPart ePart) => GetGearItem(ePart, m_eGearSetID);

    /// <summary>Equips the gear in place of the one that the gear set has at the same part.</summary>
    public virtual void EquipGEAR(KQ_GearItem? vGear, KQ_GearSetType eSet)
    {
        if (vGear?.a_vItemData is { } vRow)
            SetGear(vRow.a_eEquipPartID, eSet, vGear);
    }

    public virtual void EquipGEAR(KQ_GearItem? vGear) => EquipGEAR(vGear, m_eGearSetID);

    /// <summary>Equips the gear in all three gear sets.</summary>
    public virtual void EquipGearAll(KQ_GearItem? vGear)
    {
        foreach (var eSet in GearSets)
            EquipGEAR(vGear, eSet);
    }

    /// <summary>
    /// Removes the gear from a part of a gear set. Without the weapon, the ancient skill is not equipped.
    /// </summary>
    public virtual void ReleaseGEAR(KQ_EquipPart ePart, KQ_GearSetType eSet)
    {
        var bWeaponInUse =
            ePart == KQ_EquipPart.weapon && GetGearItem(ePart, eSet)?.a_bEquip == KQ_EquipType.currentslot;
        if (bWeaponInUse)
            EquipSkill(null, KQ_SkillSLOT.ancient_Active);

        SetGear(ePart, eSet, null);
    }

    public virtual void ReleaseGEAR(KQ_EquipPart ePart) => ReleaseGEAR(ePart, m_eGearSetID);

    public virtual bool IsEquipped(KQ_GearItem? vGear, KQ_GearSetType eSet) =>
        vGear?.a_vItemData is { } vRow && GetGearItem(vRow.a_eEquipPartID, eSet) == vGear;

    public virtual bool IsEquipped(KQ_GearItem? vGear) => IsEquipped(vGear, m_eGearSetID);

    /// <summary>Removes the weapon from the first gear set, but does not update the stats.</summary>
    public void AncitenWaeponClear() => m_vGEARs[0] = null;

    /// <param name="bNew">True to mark the item as new for the player.</param>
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

    /// <summary>
    /// Returns the number of places in the inventory. Before the service has sent it, this is the number that new
    /// heroes have.
    /// </summary>
    public virtual int GetInventoryMaxCount()
    {
        if (m_iInvenCountMAX != 0)
            return m_iInvenCountMAX;

        var vParameters = KQ_FormulaData.GetFormulaData(KQ_StatType.InvenFirstLevel)?.a_vParam;
        if (vParameters is { Length: > 0 })
            m_iInvenCountMAX = (int)vParameters[0];

        return m_iInvenCountMAX;
    }

    public virtual bool IsFullInventory() => IsFullInventory(1);

    /// <summary>Returns true if the inventory has no room for this many more items.</summary>
    public virtual bool IsFullInventory(int iCount) => GetInventoryMaxCount() < m_vITEMs.Count + iCount;

    /// <summary>Removes all items, and the stats that they have given.</summary>
    public virtual void ClearInventory()
    {
        Array.Clear(m_vGEARs);
        Array.Clear(m_vItemSTATs);
        Array.Clear(m_vElementAP);
        Array.Clear(m_vElementDP);
        m_vITEMs.Clear();
    }

    /// <summary>Returns the gear of a gear set, by <see cref="KQ_EquipPart"/>. Empty parts are null.</summary>
    private ReadOnlySpan<KQ_GearItem?> GetEquippedGear(KQ_GearSetType eSet) =>
        eSet < KQ_GearSetType.count ? m_vGEARs.AsSpan((int)eSet * PartCount, PartCount) : [];

    /// <summary>Changes a part of a gear set, and updates the stats of the set.</summary>
    private void SetGear(KQ_EquipPart ePart, KQ_GearSetType eSet, KQ_GearItem? vGear)
    {
        int iIndex = GetGearIndex(eSet, ePart);
        if (iIndex < 0)
            return;

        m_vGEARs[iIndex] = vGear;
        UpdateItemSTATs(eSet);
    }
}
