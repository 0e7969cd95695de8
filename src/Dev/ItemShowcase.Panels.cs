namespace Orvane.Dev;

// The panels that tell of a character and its items.
public sealed partial class ItemShowcase
{
    private const long VeteranExperience = 900_000;

    [Needed]
    public SceneObject m_vPanels = null!;

    [Needed]
    public SceneObject m_vComparison = null!;

    [Needed]
    public KQ_CharacterInfoCtrl m_vSheet = null!;

    [Needed]
    public KQ_ChemistrySetEffectCtrl m_vLines = null!;

    [Needed]
    public KQ_MineralInfoCtrl m_vMinerals = null!;

    [Needed]
    public KQ_UserItemInfoCtrl m_vTheirs = null!;

    /// <summary>At the sheet's top the hero wears a whole ancient set, further down a mixture.</summary>
    public void ShowPanels(int iScrolled)
    {
        Clear();
        for (int iPart = 0; iPart < (int)KQ_EquipPart.count; iPart++)
        {
            int iFirst =
                iScrolled == 0 || iPart is 0 or 3 or 5 ? AncientSword
                : iPart < 7 ? PlainSword + 10
                : PlainSword;
            Hero.EquipGEAR(Gear(iFirst + iPart, KQ_ItemGradeType.legend, 12));
        }

        var vCostumes = KQ_GlobalChartMGR.a_inst.GetRows<KQ_CostumeItemData>(KQ_ChartType.CostumeItem);
        var vCostume = KQ_CostumeItem.CreateCostume<KQ_CostumeItem>(vCostumes.First())!;
        (vCostume.a_lGUID, vCostume.m_eGrade, vCostume.m_bSelected[0]) = (1, KQ_ItemGradeType.legend, true);
        ((KQ_StatType[])[KQ_StatType.AP, KQ_StatType.HP, KQ_StatType.CriticalAP]).CopyTo(vCostume.a_vUseSTATs, 0);
        vCostume.UpdateSTATs();
        Hero.AddCOSTUME(vCostume, false);
        Hero.a_lEXP = VeteranExperience;
        Hero.UpdateSTATs();
        foreach (var (i, iHeld) in ((int[])[0, 7, 45, 160, 9000, 12, 3, 0, 40]).Index())
            SampleGame.Account.SetResources(KQ_ResourceData.GetMineralResourceType((KQ_MineralType)i), iHeld);

        m_vPanels.SetActive(true);
        a_vTargetItem = Hero.GetGearItem(KQ_EquipPart.armor);
        m_vSheet.ResetCharacterInfo();
        m_vSheet.m_vName.Text = "Aldric";
        var vOther = KQ_CharacterDB.CreateDB(
            null,
            null,
            null,
            null,
            VeteranExperience * 40,
            (byte)KQ_ClassType.saber,
            0
        );
        m_vSheet.ResetCompareInfoArrow(vOther);
        m_vSheet.m_vScrollView.ScrollTo(iScrolled);
        m_vLines.ResetUI();
        m_vMinerals.ResetINFO();
    }

    public void ShowComparison()
    {
        Clear();
        m_vComparison.SetActive(true);
        m_vTheirs.ResetItemInfo(Gear(AncientSword + 100, KQ_ItemGradeType.legend, 20, 12), "Oriana");
    }

    public void ShowItemSkill() =>
        AddPopup<KQ_ItemSkillInfoCtrl>(KQ_ItemSkillInfoCtrl.Template)
            ?.ResetINFO(Gear(AncientSword, KQ_ItemGradeType.legend, 9).a_vItemSkill);
}
