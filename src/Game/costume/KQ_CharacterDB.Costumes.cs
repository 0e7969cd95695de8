namespace Orvane.Game;

// In each gear set a costume can be worn (its looks), selected (its stats) and element-equipped (its element on three
// parts).
public partial class KQ_CharacterDB
{
    public readonly List<KQ_CostumeItem> m_vCOSTUMEITEMs = [];
    public readonly KQ_CostumeItem?[] m_vCOSTUMEs = new KQ_CostumeItem?[SetCount * CostumePartCount];
    public readonly KQ_CostumeItem?[] m_vEquipElementCOSTUMEs = new KQ_CostumeItem?[SetCount];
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

    public virtual void EquipCOSTUME(KQ_CostumeItem? vCostume, KQ_GearSetType eSet)
    {
        if (vCostume?.a_vCostumeItemData is { } vRow)
            Put(m_vCOSTUMEs, GetCostumeIndex(eSet, vRow.a_eCostumePartID), vCostume);
    }

    public virtual void EquipCOSTUME(KQ_CostumeItem? vCostume) => EquipCOSTUME(vCostume, m_eGearSetID);

    public virtual void ReleaseCOSTUME(KQ_CostumePart ePart, KQ_GearSetType eSet) =>
        Put(m_vCOSTUMEs, GetCostumeIndex(eSet, ePart), null);

    public virtual void ReleaseCOSTUME(KQ_CostumePart ePart) => ReleaseCOSTUME(ePart, m_eGearSetID);

    public virtual bool IsCostumeEquipped(KQ_CostumeItem? vCostume, KQ_GearSetType eSet) =>
        vCostume?.a_vCostumeItemData is { } vRow && GetCostumeItem(vRow.a_eCostumePartID, eSet) == vCostume;

    public virtual bool IsCostumeEquipped(KQ_CostumeItem? vCostume) => IsCostumeEquipped(vCostume, m_eGearSetID);

    public virtual bool canEquipCostume(KQ_CostumeItem vCostume) => !IsCostumeEquipped(vCostume);

    public virtual void EquipElementCOSTUME(KQ_CostumeItem? vCostume, KQ_GearSetType eSet)
    {
        if (vCostume != null)
            Put(m_vEquipElementCOSTUMEs, (int)eSet, vCostume);
    }

    public virtual void EquipElementCOSTUME(KQ_CostumeItem? vCostume) => EquipElementCOSTUME(vCostume, m_eGearSetID);

    public virtual void ReleaseElementCOSTUME() => Put(m_vEquipElementCOSTUMEs, (int)m_eGearSetID, null);

    /// <summary>The element that the current set's element costume gives a part; None where it gives none.</summary>
    public KQ_ElementType GetCostumeElement(KQ_EquipPart ePart) =>
        At(m_vEquipElementCOSTUMEs, (int)m_eGearSetID) is { } vCostume && vCostume.GetElementEquipState(m_eGearSetID)
            ? vCostume.GetElementType(ePart)
            : KQ_ElementType.None;

    /// <summary>True when a worn costume covers that part of the model.</summary>
    public virtual bool CheckHideMesh(KQ_MeshPart ePart, KQ_GearSetType eSet)
    {
        for (var eWorn = KQ_CostumePart.body; eWorn < KQ_CostumePart.count; eWorn++)
        {
            if (GetCostumeItem(eWorn, eSet)?.a_vCostumeItemData is { } vRow && At(vRow.a_vHideMesh, (int)ePart))
                return true;
        }
        return false;
    }

    public virtual bool CheckHideMesh(KQ_MeshPart ePart) => CheckHideMesh(ePart, m_eGearSetID);

    public virtual void AddCOSTUME(KQ_CostumeItem? vCostume, bool bNew)
    {
        if (vCostume?.a_vCostumeItemData == null)
            return;

        m_bNewItem = bNew;
        vCostume.a_bNew = bNew;
        m_vCOSTUMEITEMs.Add(vCostume);
        foreach (var eSet in GearSets)
        {
            var dicSelected = m_dicSelectCOSTUMEs[(int)eSet];
            if (vCostume.GetSelect(eSet) && dicSelected.Count < KQ_FormulaData.GetCostumeMaxCOUNT())
                dicSelected[vCostume.a_lGUID] = vCostume;
        }
    }

    public KQ_CostumeItem? GetCostume(long lGUID) => m_vCOSTUMEITEMs.Find(vCostume => vCostume.a_lGUID == lGUID);

    /// <summary>Adds a costume that is in use as its flags say.</summary>
    public void GiveCOSTUME(KQ_CostumeItem vCostume, bool bNew)
    {
        bool bHadNews = m_bNewItem;
        AddCOSTUME(vCostume, bNew);
        m_bNewItem |= bHadNews;
        vCostume.UpdateSTATs();
        PlaceCOSTUME(vCostume);
    }

    /// <summary>
    /// Makes the worn slots, selections and element costumes of all three sets follow a costume's flags.
    /// </summary>
    public void PlaceCOSTUME(KQ_CostumeItem vCostume)
    {
        foreach (var eSet in GearSets)
        {
            if (vCostume.a_bGearSet[(int)eSet])
                EquipCOSTUME(vCostume, eSet);
            else if (IsCostumeEquipped(vCostume, eSet))
                ReleaseCOSTUME(vCostume.a_vCostumeItemData!.a_eCostumePartID, eSet);

            var dicSelected = m_dicSelectCOSTUMEs[(int)eSet];
            if (!vCostume.GetSelect(eSet))
                dicSelected.Remove(vCostume.a_lGUID);
            else if (dicSelected.Count < KQ_FormulaData.GetCostumeMaxCOUNT())
                dicSelected[vCostume.a_lGUID] = vCostume;

            if (vCostume.GetElementEquipState(eSet))
                EquipElementCOSTUME(vCostume, eSet);
            else if (m_vEquipElementCOSTUMEs[(int)eSet] == vCostume)
                m_vEquipElementCOSTUMEs[(int)eSet] = null;
        }
    }

    public void RemoveCOSTUME(KQ_CostumeItem vCostume)
    {
        Array.Clear(vCostume.m_bGearSet);
        Array.Clear(vCostume.m_bSelected);
        Array.Clear(vCostume.m_bEquipElement);
        PlaceCOSTUME(vCostume);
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
