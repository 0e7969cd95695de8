namespace Orvane.Game;

/// <summary>Gear and costumes of the hero in a profile. Arrows compare the gear with the player's own.</summary>
public partial class KQ_UserItemEquipStateCtrl : KQ_SimpleComp
{
    /// <summary>Gear slots. The index is a <see cref="KQ_EquipPart"/>.</summary>
    [Needed]
    public KQ_ItemCtrl[] m_vEquipSLOTs = [];

    /// <summary>Comparison arrows. The index is a <see cref="KQ_EquipPart"/>.</summary>
    [Needed]
    public Sprite[] m_vUpArrowSprite = [];

    /// <summary>Lines between gear slots that have chemistry with each other.</summary>
    [Needed]
    public KQ_ChemistrySetEffectCtrl m_vLines = null!;

    /// <summary>Costume slots. The index is a <see cref="KQ_CostumePart"/>.</summary>
    public KQ_CostumeCtrl[] m_vCostumeCTRL = [];

    /// <summary>Stats of the player's own hero, opened for comparison.</summary>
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
        for (var iPart = 0; iPart < m_vCostumeCTRL.Length; iPart++)
            m_vCostumeCTRL[iPart].ResetITEM(vUnit, m_vUserDB?.GetCostumeItem((KQ_CostumePart)iPart), vShopBase: null);
    }

    public void Enable() => Owner.SetActive(true);

    public void Close()
    {
        Owner.SetActive(false);
        m_vCharInfoCtrl.OrNull()?.CloseInfoCtrl();
    }

    /// <summary>
    /// Returns the <see cref="KQ_EquipPart"/> of a gear slot, or its <c>count</c> for any other object.
    /// </summary>
    public int GetPartsIndex(SceneObject? vOBJ)
    {
        var iPart = Array.FindIndex(m_vEquipSLOTs, vSlot => vSlot.Owner == vOBJ);
        return iPart >= 0 ? iPart : (int)KQ_EquipPart.count;
    }

    /// <summary>
    /// Shows the gear of the hero, with arrows that compare it with the player's own, and the lines between pieces that
    /// match.
    /// </summary>
    public void ResetEquipSLOTs()
    {
        for (var ePart = KQ_EquipPart.weapon; ePart < KQ_EquipPart.count; ePart++)
        {
            var vSlot = m_vEquipSLOTs[(int)ePart];
            var vGear = m_vUserDB?.GetGearItem(ePart);
            vSlot.Owner.SetActive(vGear != null);
            if (vGear != null)
                vSlot.ShowEquipped(vGear, m_vUserDB!);

            ResetArrow(vGear, ePart);
        }

        m_vLines.Show(m_vUserDB);
    }

    /// <summary>Compares an item's main stat with the item that the player's own hero has equipped.</summary>
    public void ResetArrow(KQ_GearItem? vGear, KQ_EquipPart ePart)
    {
        var lDifference = 0L;
        if (vGear != null && Account.GetCharacterDB() is { } vOwnHero)
        {
            var vOwnGear = vOwnHero.GetGearItem(ePart);
            lDifference = vGear.a_iPureMainSTAT - (vOwnGear?.a_iPureMainSTAT ?? 0);
        }

        SheetRow.PointArrow(m_vUpArrowSprite[(int)ePart], lDifference);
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
