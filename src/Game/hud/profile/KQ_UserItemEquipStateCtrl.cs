namespace Orvane.Game;

/// <summary>What a profile's hero wears, with the lines of its chemistry and an arrow against one's own gear.</summary>
public partial class KQ_UserItemEquipStateCtrl : KQ_SimpleComp
{
    /// <summary>The ten slots, by <see cref="KQ_EquipPart"/>.</summary>
    [Needed] public KQ_ItemCtrl[] m_vEquipSLOTs = [];

    [Needed] public Sprite[] m_vUpArrowSprite = [];
    [Needed] public KQ_ChemistrySetEffectCtrl m_vLines = null!;

    /// <summary>By <see cref="KQ_CostumePart"/>.</summary>
    public KQ_CostumeCtrl[] m_vCostumeCTRL = [];

    /// <summary>One's own sheet, which opens for comparison.</summary>
    public KQ_CharacterInfoCtrl? m_vCharInfoCtrl;

    private KQ_CharacterDB? m_vUserDB;

    public void ResetEquipStateCtrl(KQ_CharacterCtrl vUnit)
    {
        m_vUserDB = vUnit.a_vCharacterDB;
        Enable();
        ResetEquipSLOTs();
        ResetCostumeSLOT(vUnit);
    }

    public void ResetCostumeSLOT(KQ_CharacterCtrl vUnit)
    {
        foreach (var (iPart, vSlot) in m_vCostumeCTRL.Index())
            vSlot.ResetITEM(vUnit, m_vUserDB?.GetCostumeItem((KQ_CostumePart)iPart), null);
    }

    public void Enable() => Owner.SetActive(true);

    public void Close()
    {
        Owner.SetActive(false);
        m_vCharInfoCtrl.OrNone()?.CloseInfoCtrl();
    }

    /// <summary>The part of a slot; <see cref="KQ_EquipPart.count"/> for any other object.</summary>
    public int GetPartsIndex(SceneObject? vOBJ) =>
        Array.FindIndex(m_vEquipSLOTs, vSlot => vSlot.Owner == vOBJ) is >= 0 and var iPart ? iPart : (int)KQ_EquipPart.count;

    public void ResetEquipSLOTs()
    {
        for (var ePart = KQ_EquipPart.weapon; ePart < KQ_EquipPart.count; ePart++)
        {
            var (vSlot, vGear) = (m_vEquipSLOTs[(int)ePart], m_vUserDB?.GetGearItem(ePart));
            vSlot.Owner.SetActive(vGear != null);
            if (vGear != null)
                vSlot.ShowWorn(vGear, m_vUserDB!);

            ResetArrow(vGear, ePart);
        }

        m_vLines.Show(m_vUserDB);
    }

    public void ResetArrow(KQ_GearItem? vGear, KQ_EquipPart ePart)
    {
        var vOwn = Account.GetCharacterDB();
        var lLead = vGear == null || vOwn == null ? 0L : vGear.a_iPureMainSTAT - (vOwn.GetGearItem(ePart)?.a_iPureMainSTAT ?? 0);
        SheetRow.Point(m_vUpArrowSprite[(int)ePart], lLead);
    }

    public void OnClickStatCompare()
    {
        if (!m_vCharInfoCtrl.Exists())
            return;

        m_vCharInfoCtrl.ShowCostumeSTAT = true;
        m_vCharInfoCtrl.Owner.SetActive(true);
        m_vCharInfoCtrl.ResetCharacterInfo();
        m_vCharInfoCtrl.ResetCompareInfoArrow(m_vUserDB);
    }
}
