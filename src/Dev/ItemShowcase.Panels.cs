namespace Orvane.Dev;

// Shows panels about a hero and their items.
public sealed partial class ItemShowcase
{
    private const long HeroExperience = 900_000;
    private const long OtherHeroExperience = 36_000_000;

    /// <summary>Contains the panels about the player's hero.</summary>
    [Needed]
    public SceneObject m_vPanels = null!;

    /// <summary>Contains the comparison with another player's item.</summary>
    [Needed]
    public SceneObject m_vComparison = null!;

    /// <summary>Shows the stats of the hero.</summary>
    [Needed]
    public KQ_CharacterInfoCtrl m_vSheet = null!;

    /// <summary>Shows the effects of complete sets.</summary>
    [Needed]
    public KQ_ChemistrySetEffectCtrl m_vLines = null!;

    [Needed]
    public KQ_MineralInfoCtrl m_vMinerals = null!;

    /// <summary>Shows the other player's item.</summary>
    [Needed]
    public KQ_UserItemInfoCtrl m_vTheirs = null!;

    /// <summary>Shows the panels about the hero.</summary>
    /// <param name="iScrolled">
    /// How far the stats are scrolled down. With 0, the hero wears a complete ancient set, otherwise a mixture of gear.
    /// </param>
    public void ShowPanels(int iScrolled)
    {
        Clear();
        EquipGear(bWholeSet: iScrolled == 0);
        AddSampleCostume();
        Hero.a_lEXP = HeroExperience;
        Hero.UpdateSTATs();
        SetSampleMinerals();

        m_vPanels.SetActive(true);
        a_vTargetItem = Hero.GetGearItem(KQ_EquipPart.armor);
        m_vSheet.ResetCharacterInfo();
        m_vSheet.m_vName.Text = "Aldric";
        var vOther = KQ_CharacterDB.CreateDB(KQ_ClassType.saber, OtherHeroExperience);
        m_vSheet.ResetCompareInfoArrow(vOther);
        m_vSheet.m_vScrollView.ScrollTo(iScrolled);
        m_vLines.ResetUI();
        m_vMinerals.ResetINFO();
    }

    /// <summary>Shows an item of another player beside the hero's own.</summary>
    public void ShowComparison()
    {
        Clear();
        m_vComparison.SetActive(true);
        m_vTheirs.ResetItemInfo(CreateGear(AncientSword + 100, KQ_ItemGradeType.legend, 20, 12), "Oriana");
    }

    /// <summary>Opens the description of an item's skill.</summary>
    public void ShowItemSkill() =>
        AddPopup<KQ_ItemSkillInfoCtrl>(KQ_ItemSkillInfoCtrl.Template)
            ?.ResetINFO(CreateGear(AncientSword, KQ_ItemGradeType.legend, iLevel: 9).a_vItemSkill);

    /// <summary>
    /// Equips an item on each part of the hero's body: either a complete ancient set, or parts of three sets.
    /// </summary>
    private static void EquipGear(bool bWholeSet)
    {
        for (int iPart = 0; iPart < (int)KQ_EquipPart.count; iPart++)
        {
            int iFirstItemOfSet;
            if (bWholeSet || iPart is 0 or 3 or 5)
                iFirstItemOfSet = AncientSword;
            else
                iFirstItemOfSet = iPart < 7 ? PlainSword + 10 : PlainSword;

            Hero.EquipGEAR(CreateGear(iFirstItemOfSet + iPart, KQ_ItemGradeType.legend, iLevel: 12));
        }
    }

    /// <summary>Gives the hero a costume that raises three stats.</summary>
    private static void AddSampleCostume()
    {
        var vRows = KQ_GlobalChartMGR.a_inst.GetRows<KQ_CostumeItemData>(KQ_ChartType.CostumeItem);
        var vCostume = KQ_CostumeItem.CreateCostume<KQ_CostumeItem>(vRows.First())!;
        vCostume.a_lGUID = 1;
        vCostume.m_eGrade = KQ_ItemGradeType.legend;
        vCostume.m_bSelected[0] = true;
        vCostume.a_vUseSTATs[0] = KQ_StatType.AP;
        vCostume.a_vUseSTATs[1] = KQ_StatType.HP;
        vCostume.a_vUseSTATs[2] = KQ_StatType.CriticalAP;
        vCostume.UpdateSTATs();
        Hero.AddCOSTUME(vCostume, bNew: false);
    }

    /// <summary>Sets how many minerals of each type the player has, from none to thousands.</summary>
    private static void SetSampleMinerals()
    {
        int[] vCounts = [0, 7, 45, 160, 9000, 12, 3, 0, 40];
        for (int i = 0; i < vCounts.Length; i++)
            SampleGame.Account.SetResources(KQ_ResourceData.GetMineralResourceType((KQ_MineralType)i), vCounts[i]);
    }
}
