namespace Orvane.Game;

// What is told about the hero in front, and the ancient set that a new hero begins with.
public partial class KQ_CharacterUI
{
    [AssetName(typeof(Drawing))]
    private const string BursterDiagram = "Buster";

    [AssetName(typeof(Drawing))]
    private const string SaberDiagram = "Saber";

    [AssetName(typeof(Drawing))]
    private const string BladeDiagram = "Pain";

    /// <summary>The parts of the information, by <see cref="CharacterInfo_Type"/>.</summary>
    public SceneObject?[]? m_vCharInfos;

    /// <summary>The tint of the set's mark, by element.</summary>
    public Colour[] m_vElementColor = [];

    /// <summary>Draws another ancient set.</summary>
    public Sprite? m_vAncientChangeBTN;

    /// <summary>
    /// Of the texts that are put together here, which can't follow a change of language by themselves.
    /// </summary>
    private string? m_strLanguage;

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
        statset,
        diagram,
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

    /// <summary>Any ancient set of the record's class but the given one; 0 when there is none.</summary>
    public static int GetAncientForceGroupID(KQ_CharacterDB vRecord, int iExcept = 0)
    {
        var vSets = KQ_ItemGroupData
            .a_dicCategoryDATA.Where(vCategory => vCategory.Key is > KQ_InfluenceType.None and < KQ_InfluenceType.Count)
            .SelectMany(vCategory =>
                vCategory
                    .Value.Where(vSet =>
                        vRecord.CheckClassCode(vSet.a_iClassCode) && vSet.a_eElement < KQ_ElementType.Count
                    )
                    .DistinctBy(vSet => vSet.a_eElement)
            )
            .Where(vSet => vSet.a_iID != iExcept)
            .ToList();
        return vSets.Count > 0 ? vSets[LocalRandom.Range(0, vSets.Count)].a_iID : 0;
    }

    public SceneObject? GetCharInfos(CharacterInfo_Type eType) => m_vCharInfos?.ElementAtOrDefault((int)eType).OrNull();

    public void DoChangeAncientForce()
    {
        if (
            m_bBusy
            || RecordInFront is not { } vRecord
            || GetAncientForceGroupID(vRecord, m_vAncientID[m_btSlotIndex]) is not (> 0 and var iID)
        )
        {
            return;
        }

        m_vAncientID[m_btSlotIndex] = iID;
        KQ_GlobalChartMGR.a_inst.EquipItemForAncientforce(vRecord, iID);
        a_vCHAR?.ResetGEARs();
        ResetAncientForceInfo(vRecord);
    }

    public virtual void ResetCharInfo()
    {
        m_strLanguage = Localization.Language;
        if (RecordInFront is not { a_vClassData: { } vClass } vRecord)
            return;

        var lPercent = vRecord.a_lMaxEXP > 0 ? vRecord.a_lLevelEXP * 100 / vRecord.a_lMaxEXP : 0;
        ResetLocalizeKEY(Info<LocalizedLabel>(CharacterInfo_Type.name), vRecord.a_strNameKey);
        ResetLocalizeKEY(Info<LocalizedLabel>(CharacterInfo_Type.detail), vClass.a_strDetailInfoKey);
        Info<Label>(CharacterInfo_Type.lv)?.Text = $"Lv. {vRecord.a_iLevel}";
        ResetFormatKEY(Info<Label>(CharacterInfo_Type.exp), "text_key_ui_format_val_rate", lPercent);
        Info<ProgressBar>(CharacterInfo_Type.expbar)?.Value = lPercent / 100f;
        ResetWealth(Info<Label>(CharacterInfo_Type.ap), vRecord.GetSTAT(KQ_StatType.AP));
        ResetWealth(Info<Label>(CharacterInfo_Type.dp), vRecord.GetSTAT(KQ_StatType.DP));
        ResetWealth(Info<Label>(CharacterInfo_Type.hp), vRecord.GetSTAT(KQ_StatType.HP));
        ResetAncientForceInfo(vRecord);

        var bExists = vRecord.a_iLevel > 1 || vRecord.a_lSerialNO != 0;
        ResetLocalizeKEY(m_vStartCaption, bExists ? "text_key_ui_character_select" : "text_key_ui_character_create");
        GetCharInfos(CharacterInfo_Type.statset)?.SetActive(bExists);
        GetCharInfos(CharacterInfo_Type.diagram)?.SetActive(!bExists);
        GetCharInfos(CharacterInfo_Type.sel_ancientforce)?.SetActive(!bExists || m_vAncientID[m_btSlotIndex] > 0);
        if (
            vClass.a_iID switch
            {
                1 => BursterDiagram,
                2 => SaberDiagram,
                3 => BladeDiagram,
                _ => null,
            } is
            { } strDiagram
        )
        {
            Info<Sprite>(CharacterInfo_Type.diagram)?.SpriteName = strDiagram;
        }
    }

    public virtual void ResetAncientForceInfo(KQ_CharacterDB vRecord)
    {
        m_vAncientChangeBTN.OrNull()?.Owner.SetActive(vRecord.a_vAncientForce == null);
        if (KQ_ItemGroupData.GetItemGroupData(m_vAncientID[m_btSlotIndex]) is not { } vSet)
            return;

        var strSet = Localization.Get(vSet.a_strNameSetKey);
        ResetFormatKEY(
            Info<Label>(CharacterInfo_Type.ancientforce_title),
            "text_key_ui_ancient_force_descendants",
            strSet
        );
        Info<Label>(CharacterInfo_Type.ancientforce_ap)?.Text = KQ_ResMGR.GetElementAP(vSet.a_eElement);
        Info<Label>(CharacterInfo_Type.ancientforce_dp)?.Text = KQ_ResMGR.GetElementDP(vSet.a_eElement);
        ResetLocalizeKEY(
            Info<LocalizedLabel>(CharacterInfo_Type.ancientforce_stat1),
            KQ_FormulaData.GetStatTypename(vSet.a_eSetStat1)
        );
        ResetLocalizeKEY(
            Info<LocalizedLabel>(CharacterInfo_Type.ancientforce_stat2),
            KQ_FormulaData.GetStatTypename(vSet.a_eSetStat2)
        );
        ResetFormatKEY(
            Info<Label>(CharacterInfo_Type.ancientforce_notice),
            "text_key_ui_create_char_ancient_info",
            strSet,
            KQ_FormulaData.GetChemiStatByAncientForce(0)
        );
        if (Info<Sprite>(CharacterInfo_Type.mark) is { } vMark)
        {
            vMark.SpriteName = KQ_ResMGR.GetAncientMarkICOM((int)vSet.a_eCategoryID - 1);
            vMark.Colour = m_vElementColor.ElementAtOrDefault((int)vSet.a_eElement);
        }
    }

    private T? Info<T>(CharacterInfo_Type eType)
        where T : Component => GetCharInfos(eType)?.Get<T>();
}
