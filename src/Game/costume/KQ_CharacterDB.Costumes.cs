namespace Orvane.Game;

// The hero's costumes. A hero can use a costume in three independent ways, and in each gear set differently: equip it
// to change the hero's looks, select it to get its stats, and apply its element to three parts of the gear.
public partial class KQ_CharacterDB
{
    /// <summary>All costumes of the hero.</summary>
    public readonly List<KQ_CostumeItem> m_vCOSTUMEITEMs = [];

    /// <summary>
    /// Equipped costumes: all parts of the first gear set, then those of the second and third. See
    /// <see cref="GetCostumeIndex"/>.
    /// </summary>
    public readonly KQ_CostumeItem?[] m_vCOSTUMEs = new KQ_CostumeItem?[SetCount * CostumePartCount];

    /// <summary>The costume that gives its element, by gear set.</summary>
    public readonly KQ_CostumeItem?[] m_vEquipElementCOSTUMEs = new KQ_CostumeItem?[SetCount];

    /// <summary>The costumes that give their stats, by gear set. The dictionary key is the serial number.</summary>
    public readonly OrderedDictionary<long, KQ_CostumeItem>[] m_dicSelectCOSTUMEs =
    [
        [],
        [],
        [],
    ];

    public List<KQ_CostumeItem> a_vCOSTUMEITEMs => m_vCOSTUMEITEMs;
    public KQ_CostumeItem?[] a_vCOSTUMEs => m_vCOSTUMEs;
    public KQ_CostumeItem?[] a_vEquipElementCOSTUMEs => m_vEquipElementCOSTUMEs;
    public OrderedDictionary<long, KQ_CostumeItem>[] a_dicSelectCOSTUMEs => m_dicSelectCOSTUMEs;

    public virtual KQ_CostumeItem? GetCostumeItem(KQ_CostumePart ePart, KQ_GearSetType eSet) =>
        At(m_vCOSTUMEs, GetCostumeIndex(eSet, ePart));

    public virtual KQ_CostumeItem? GetCostumeItem(KQ_CostumePart ePart) => GetCostumeItem(ePart, m_eGearSetID);

    /// <summary>Equips a costume in place of another one at the same part.</summary>
    public virtual void EquipCOSTUME(KQ_CostumeItem? vCostume, KQ_GearSetType eSet)
    {
        if (vCostume?.a_vCostumeItemData is { } vRow)
            SetAt(m_vCOSTUMEs, GetCostumeIndex(eSet, vRow.a_eCostumePartID), vCostume);
    }

    public virtual void EquipCOSTUME(KQ_CostumeItem? vCostume) => EquipCOSTUME(vCostume, m_eGearSetID);

    /// <summary>Removes the costume from a part.</summary>
    public virtual void ReleaseCOSTUME(KQ_CostumePart ePart, KQ_GearSetType eSet) =>
        SetAt(m_vCOSTUMEs, GetCostumeIndex(eSet, ePart), null);

    public virtual void ReleaseCOSTUME(KQ_CostumePart ePart) => ReleaseCOSTUME(ePart, m_eGearSetID);

    public virtual bool IsCostumeEquipped(KQ_CostumeItem? vCostume, KQ_GearSetType eSet) =>
        vCostume?.a_vCostumeItemData is { } vRow && GetCostumeItem(vRow.a_eCostumePartID, eSet) == vCostume;

    public virtual bool IsCostumeEquipped(KQ_CostumeItem? vCostume) => IsCostumeEquipped(vCostume, m_eGearSetID);

    public virtual bool canEquipCostume(KQ_CostumeItem vCostume) => !IsCostumeEquipped(vCostume);

    /// <summary>Lets a costume give its element to the gear set.</summary>
    public virtual void EquipElementCOSTUME(KQ_CostumeItem? vCostume, KQ_GearSetType eSet)
    {
        if (vCostume != null)
            SetAt(m_vEquipElementCOSTUMEs, (int)eSet, vCostume);
    }

    public virtual void EquipElementCOSTUME(KQ_CostumeItem? vCostume) => EquipElementCOSTUME(vCostume, m_eGearSetID);

    public virtual void ReleaseElementCOSTUME() => SetAt(m_vEquipElementCOSTUMEs, (int)m_eGearSetID, null);

    /// <summary>
    /// Returns the element that a costume gives to a part of the current gear set. None if no costume does.
    /// </summary>
    public KQ_ElementType GetCostumeElement(KQ_EquipPart ePart)
    {
        var vCostume = At(m_vEquipElementCOSTUMEs, (int)m_eGearSetID);
        if (vCostume == null || !vCostume.GetElementEquipState(m_eGearSetID))
            return KQ_ElementType.None;

        return vCostume.GetElementType(ePart);
    }

    /// <summary>Returns true if an equipped costume covers a part of the hero's figure.</summary>
    public virtual bool CheckHideMesh(KQ_MeshPart ePart, KQ_GearSetType eSet)
    {
        for (var eCostumePart = KQ_CostumePart.body; eCostumePart < KQ_CostumePart.count; eCostumePart++)
        {
            var vRow = GetCostumeItem(eCostumePart, eSet)?.a_vCostumeItemData;
            if (vRow != null && At(vRow.a_vHideMesh, (int)ePart))
                return true;
        }

        return false;
    }

    public virtual bool CheckHideMesh(KQ_MeshPart ePart) => CheckHideMesh(ePart, m_eGearSetID);

    /// <summary>
    /// Adds a costume. It gives its stats to the gear sets for which it is selected, if they do not have the highest
    /// number of costumes yet.
    /// </summary>
    /// <param name="bNew">True to mark the costume and the hero's bag as new for the player.</param>
    public virtual void AddCOSTUME(KQ_CostumeItem? vCostume, bool bNew)
    {
        if (vCostume?.a_vCostumeItemData == null)
            return;

        m_bNewItem = bNew;
        vCostume.a_bNew = bNew;
        m_vCOSTUMEITEMs.Add(vCostume);
        UseStatsOf(vCostume);
    }

    private void UseStatsOf(KQ_CostumeItem vCostume)
    {
        foreach (var eSet in GearSets)
        {
            var dicSelected = m_dicSelectCOSTUMEs[(int)eSet];
            if (vCostume.GetSelect(eSet) && dicSelected.Count < KQ_FormulaData.GetCostumeMaxCOUNT())
                dicSelected[vCostume.a_lGUID] = vCostume;
        }
    }

    public KQ_CostumeItem? GetCostume(long lGUID) => m_vCOSTUMEITEMs.Find(vCostume => vCostume.a_lGUID == lGUID);

    /// <summary>
    /// Adds a costume, and equips, selects and applies it in the gear sets for which the costume's flags say so.
    /// </summary>
    public void AddAndApplyCostume(KQ_CostumeItem vCostume, bool bNew)
    {
        // Adding an old costume must not hide that there is something new.
        var bHadNewItem = m_bNewItem;
        AddCOSTUME(vCostume, bNew);
        m_bNewItem |= bHadNewItem;
        vCostume.UpdateSTATs();
        ApplyCostumeFlags(vCostume);
    }

    /// <summary>
    /// For each gear set, the flags of a costume say whether the hero wears it, gets its stats and gets its element.
    /// Updates the hero after the flags have changed.
    /// </summary>
    public void ApplyCostumeFlags(KQ_CostumeItem vCostume)
    {
        foreach (var eSet in GearSets)
        {
            ApplyEquippedFlag(vCostume, eSet);
            ApplyStatsFlag(vCostume, eSet);
            ApplyElementFlag(vCostume, eSet);
        }
    }

    private void ApplyEquippedFlag(KQ_CostumeItem vCostume, KQ_GearSetType eSet)
    {
        if (vCostume.a_bGearSet[(int)eSet])
            EquipCOSTUME(vCostume, eSet);
        else if (IsCostumeEquipped(vCostume, eSet))
            ReleaseCOSTUME(vCostume.a_vCostumeItemData!.a_eCostumePartID, eSet);
    }

    private void ApplyStatsFlag(KQ_CostumeItem vCostume, KQ_GearSetType eSet)
    {
        var dicSelected = m_dicSelectCOSTUMEs[(int)eSet];
        if (!vCostume.GetSelect(eSet))
            dicSelected.Remove(vCostume.a_lGUID);
        else if (dicSelected.Count < KQ_FormulaData.GetCostumeMaxCOUNT())
            dicSelected[vCostume.a_lGUID] = vCostume;
    }

    private void ApplyElementFlag(KQ_CostumeItem vCostume, KQ_GearSetType eSet)
    {
        if (vCostume.GetElementEquipState(eSet))
            EquipElementCOSTUME(vCostume, eSet);
        else if (m_vEquipElementCOSTUMEs[(int)eSet] == vCostume)
            m_vEquipElementCOSTUMEs[(int)eSet] = null;
    }

    /// <summary>Takes a costume away from the hero, and out of all gear sets.</summary>
    public void RemoveCOSTUME(KQ_CostumeItem vCostume)
    {
        Array.Clear(vCostume.m_bGearSet);
        Array.Clear(vCostume.m_bSelected);
        Array.Clear(vCostume.m_bEquipElement);
        ApplyCostumeFlags(vCostume);
        m_vCOSTUMEITEMs.Remove(vCostume);
    }

    public virtual void ClearCostume()
    {
        ResetSelectedCostumes();
        Array.Clear(m_vCOSTUMEs);
        Array.Clear(m_vEquipElementCOSTUMEs);
        m_vCOSTUMEITEMs.Clear();
    }

    private void ResetSelectedCostumes()
    {
        for (int iSet = 0; iSet < SetCount; iSet++)
            m_dicSelectCOSTUMEs[iSet] = [];
    }
}
