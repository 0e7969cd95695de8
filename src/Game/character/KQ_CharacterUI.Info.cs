namespace Orvane.Game;

// Information about the selected hero, and the ancient set with which a new hero begins.
public partial class KQ_CharacterUI
{
    // Drawings that show the strengths of a class.
    [AssetName(typeof(Drawing))]
    private const string BursterDiagram = "Buster";

    [AssetName(typeof(Drawing))]
    private const string SaberDiagram = "Saber";

    [AssetName(typeof(Drawing))]
    private const string BladeDiagram = "Pain";

    /// <summary>Parts of the information. The index is a <see cref="CharacterInfo_Type"/>.</summary>
    public SceneObject?[]? m_vCharInfos;

    /// <summary>Colour of the ancient set's mark, by <see cref="KQ_ElementType"/>.</summary>
    public Colour[] m_vElementColor = [];

    /// <summary>Button that chooses another ancient set for a new hero.</summary>
    public Sprite? m_vAncientChangeBTN;

    // The language of the texts. Some of them are put together here, so they must be updated after a change.
    private string? m_strLanguage;

    /// <summary>Parts of the information about a hero.</summary>
    public enum CharacterInfo_Type
    {
        name,
        detail,
        lv,
        exp,
        expbar,
        ap,
        dp,
        hp,

        /// <summary>Parent of the stats. Shown for heroes that exist.</summary>
        statset,

        /// <summary>Picture of the class's strengths. Shown for heroes that the player can create.</summary>
        diagram,

        /// <summary>Parent of the information about the ancient set.</summary>
        sel_ancientforce,
        ancientforce_title,
        ancientforce_ap,
        ancientforce_dp,
        ancientforce_stat1,
        ancientforce_stat2,
        ancientforce_notice,
        mark,
        count,
    }

    /// <summary>
    /// Returns the id of a random ancient set for the hero's class. Returns 0 if there is no other than the excluded
    /// one.
    /// </summary>
    /// <param name="iExcept">Id of the ancient set that must not be returned.</param>
    public static int GetAncientForceGroupID(KQ_CharacterDB vRecord, int iExcept = 0)
    {
        var vIDs = new List<int>();
        foreach (var (eCategory, vSetsOfCategory) in KQ_ItemGroupData.a_dicCategoryDATA)
        {
            if (eCategory is <= KQ_InfluenceType.None or >= KQ_InfluenceType.Count)
                continue;

            // One set for each element.
            var vSets = vSetsOfCategory
                .Where(vSet => vRecord.CheckClassCode(vSet.a_iClassCode) && vSet.a_eElement < KQ_ElementType.Count)
                .DistinctBy(vSet => vSet.a_eElement);
            vIDs.AddRange(vSets.Select(vSet => vSet.a_iID));
        }

        vIDs.RemoveAll(iID => iID == iExcept);
        return vIDs.Count > 0 ? vIDs[LocalRandom.Range(0, vIDs.Count)] : 0;
    }

    public SceneObject? GetCharInfos(CharacterInfo_Type eType) => m_vCharInfos?.ElementAtOrDefault((int)eType).OrNull();

    /// <summary>Picks another ancient set at random, and dresses the hero, who is not created yet, in it.</summary>
    public void DoChangeAncientForce()
    {
        if (m_bBusy || SelectedHero is not { } vHero)
            return;

        var iID = GetAncientForceGroupID(vHero, iExcept: m_vAncientID[m_btSlotIndex]);
        if (iID <= 0)
            return;

        m_vAncientID[m_btSlotIndex] = iID;
        KQ_GlobalChartMGR.a_inst.EquipItemForAncientforce(vHero, iID);
        a_vCHAR?.ResetGEARs();
        ResetAncientForceInfo(vHero);
    }

    /// <summary>
    /// Shows the information about the selected hero: the stats if the hero exists, or the strengths of the class if
    /// the player can create the hero.
    /// </summary>
    public virtual void ResetCharInfo()
    {
        // OnFrame calls this again when the player has changed the language.
        m_strLanguage = Localization.Language;
        if (SelectedHero is not { a_vClassData: { } vClass } vHero)
            return;

        ResetLocalizeKEY(GetInfo<LocalizedLabel>(CharacterInfo_Type.name), vHero.a_strNameKey);
        ResetLocalizeKEY(GetInfo<LocalizedLabel>(CharacterInfo_Type.detail), vClass.a_strDetailInfoKey);
        ShowLevelAndStats(vHero);
        ResetAncientForceInfo(vHero);
        ShowDiagram((KQ_ClassType)vClass.a_iID);

        // One of these is enough: the service gives a number only to existing heroes, and only they can have played.
        var bHasNumber = vHero.a_lSerialNO != 0;
        var bHasPlayed = vHero.a_iLevel > 1;
        ShowPartsFor(bExists: bHasNumber || bHasPlayed);
    }

    /// <summary>Shows the parts for a hero that exists, or for one that the player can create.</summary>
    private void ShowPartsFor(bool bExists)
    {
        ResetLocalizeKEY(m_vStartCaption, bExists ? "text_key_ui_character_select" : "text_key_ui_character_create");
        GetCharInfos(CharacterInfo_Type.statset)?.SetActive(bExists);
        GetCharInfos(CharacterInfo_Type.diagram)?.SetActive(!bExists);

        var bHasAncientSet = m_vAncientID[m_btSlotIndex] > 0;
        GetCharInfos(CharacterInfo_Type.sel_ancientforce)?.SetActive(!bExists || bHasAncientSet);
    }

    /// <summary>
    /// Shows the name, stats and mark of the ancient set that the selected hero has or would begin with.
    /// </summary>
    /// <param name="vRecord">The selected hero.</param>
    public virtual void ResetAncientForceInfo(KQ_CharacterDB vRecord)
    {
        // Only a hero who is not created yet can get another set.
        m_vAncientChangeBTN.OrNull()?.Owner.SetActive(vRecord.a_vAncientForce == null);

        // m_vAncientID has the set of an existing hero, and the one with which a new hero would begin.
        if (KQ_ItemGroupData.GetItemGroupData(m_vAncientID[m_btSlotIndex]) is not { } vSet)
            return;

        var strSetName = Localization.Get(vSet.a_strNameSetKey);
        ResetFormatKEY(
            GetInfo<Label>(CharacterInfo_Type.ancientforce_title),
            "text_key_ui_ancient_force_descendants",
            strSetName
        );
        ResetFormatKEY(
            GetInfo<Label>(CharacterInfo_Type.ancientforce_notice),
            "text_key_ui_create_char_ancient_info",
            strSetName,
            KQ_FormulaData.AncientSetPercent
        );
        ShowStatsOfSet(vSet);
        ShowAncientMark(vSet);
    }

    private void ShowStatsOfSet(KQ_ItemGroupData vSet)
    {
        GetInfo<Label>(CharacterInfo_Type.ancientforce_ap)?.Text = KQ_ResMGR.GetElementAP(vSet.a_eElement);
        GetInfo<Label>(CharacterInfo_Type.ancientforce_dp)?.Text = KQ_ResMGR.GetElementDP(vSet.a_eElement);

        var strStat1KEY = KQ_FormulaData.GetStatTypename(vSet.a_eSetStat1);
        var strStat2KEY = KQ_FormulaData.GetStatTypename(vSet.a_eSetStat2);
        ResetLocalizeKEY(GetInfo<LocalizedLabel>(CharacterInfo_Type.ancientforce_stat1), strStat1KEY);
        ResetLocalizeKEY(GetInfo<LocalizedLabel>(CharacterInfo_Type.ancientforce_stat2), strStat2KEY);
    }

    private void ShowLevelAndStats(KQ_CharacterDB vHero)
    {
        var lPercent = vHero.a_lMaxEXP > 0 ? vHero.a_lLevelEXP * 100 / vHero.a_lMaxEXP : 0;
        GetInfo<Label>(CharacterInfo_Type.lv)?.Text = $"Lv. {vHero.a_iLevel}";
        ResetFormatKEY(GetInfo<Label>(CharacterInfo_Type.exp), "text_key_ui_format_val_rate", lPercent);
        GetInfo<ProgressBar>(CharacterInfo_Type.expbar)?.Value = lPercent / 100f;
        ResetWealth(GetInfo<Label>(CharacterInfo_Type.ap), vHero.GetSTAT(KQ_StatType.AP));
        ResetWealth(GetInfo<Label>(CharacterInfo_Type.dp), vHero.GetSTAT(KQ_StatType.DP));
        ResetWealth(GetInfo<Label>(CharacterInfo_Type.hp), vHero.GetSTAT(KQ_StatType.HP));
    }

    /// <summary>Shows the drawing with the strengths of a class.</summary>
    private void ShowDiagram(KQ_ClassType eClass)
    {
        var strDiagram = eClass switch
        {
            KQ_ClassType.burster => BursterDiagram,
            KQ_ClassType.saber => SaberDiagram,
            KQ_ClassType.blade => BladeDiagram,
            _ => null,
        };
        if (strDiagram != null)
            GetInfo<Sprite>(CharacterInfo_Type.diagram)?.SpriteName = strDiagram;
    }

    private void ShowAncientMark(KQ_ItemGroupData vSet)
    {
        if (GetInfo<Sprite>(CharacterInfo_Type.mark) is not { } vMark)
            return;

        vMark.SpriteName = KQ_ResMGR.GetAncientMarkICOM((int)vSet.a_eCategoryID - 1);
        vMark.Colour = m_vElementColor.ElementAtOrDefault((int)vSet.a_eElement);
    }

    private T? GetInfo<T>(CharacterInfo_Type eType)
        where T : Component => GetCharInfos(eType)?.Get<T>();
}
