namespace Orvane.Game;

/// <summary>
/// The character sheet: level, ancient set, bonuses from costumes and chemistry, and all stats of a hero. It can also
/// compare two heroes.
/// </summary>
public class KQ_CharacterInfoCtrl : KQ_SimpleComp
{
    [AssetName(typeof(SceneObject))]
    public const string Template = "Prefabs/UI/Character/ui_character_info";

    /// <summary>Factor between a part of 1 and a percentage.</summary>
    private const int PercentFactor = 100;

    [Needed]
    public Label m_vName = null!;

    [Needed]
    public Label m_vLevel = null!;

    [Needed]
    public ProgressBar m_vEXP = null!;

    [Needed]
    public Label m_vEXPText = null!;

    [Needed]
    public Label m_vAttack = null!;

    [Needed]
    public Label m_vDefense = null!;

    [Needed]
    public Label m_vHP = null!;

    [Needed]
    public Label m_vItemRating = null!;

    [Needed]
    public Label m_vAverageRating = null!;

    [Needed]
    public SheetSection m_vCurrentAncientStatObject = null!;

    [Needed]
    public SheetSection m_vCostumeStatObject = null!;

    [Needed]
    public SheetSection m_vChemiStatObject = null!;

    [Needed]
    public SheetSection m_vBaseStatObject = null!;

    [Needed]
    public ScrollView m_vScrollView = null!;

    /// <summary>Arranges the sections below each other.</summary>
    [Needed]
    public Table m_vTable = null!;

    /// <summary>An object that is shown again when the sheet closes.</summary>
    public SceneObject? m_vUserItemInfo;

    public bool m_bShowCostumeSTAT = true;

    // Values and rows of the sections, so that they can be compared with another hero.
    private readonly OrderedDictionary<KQ_StatType, (int Value, SheetRow Row)> m_StatComparevDic = [];
    private readonly List<KQ_CharacterChemiUpDownData> m_vChemiCompareList = [];
    private readonly List<(KQ_StatType Stat, int Total, SheetRow Row)> m_vCostumeRows = [];
    private KQ_CharacterDB? m_vOtherHero;

    [NotContent]
    public bool ShowCostumeSTAT
    {
        set => m_bShowCostumeSTAT = value;
    }

    /// <summary>The player's selected hero.</summary>
    public KQ_CharacterDB? a_vBasicDB => Account.GetCharacterDB();

    /// <summary>The hero that the sheet shows.</summary>
    public KQ_CharacterDB? a_vDB => m_vOtherHero ?? a_vBasicDB;

    /// <summary>Shows the player's selected hero and the player's name.</summary>
    public void ResetCharacterInfo()
    {
        m_vName.Text = Account.a_strNickName ?? "";
        ResetCharacterInfo(vDB: null);
    }

    /// <summary>Shows a hero, or the player's selected hero if it is null. The caller shows the name.</summary>
    public void ResetCharacterInfo(KQ_CharacterDB? vDB)
    {
        m_vOtherHero = vDB;
        if (a_vDB is { } vShown)
            ResetCharacterDetailInfo(vShown);
    }

    /// <summary>
    /// Shows arrows that point up where the shown hero has a higher stat than the other one. For chemistry, they always
    /// compare the player's selected hero with the other one.
    /// </summary>
    public void ResetCompareInfoArrow(KQ_CharacterDB? vOther)
    {
        if (vOther == null || a_vBasicDB is not { } vOwn)
            return;

        foreach (var (eStat, (iValue, vRow)) in m_StatComparevDic)
        {
            if (iValue != 0)
                vRow.ShowArrow((long)iValue - vOther.GetSTAT(eStat));
        }

        ResetChemiInfoArrow(vOwn, vOther);
    }

    /// <summary>
    /// Shows arrows that point up where the shown hero, which belongs to another player, is better than the player's
    /// selected hero.
    /// </summary>
    public void CompareWithOwn()
    {
        if (a_vDB is not { } vShown || a_vBasicDB is not { } vOwn)
            return;

        ResetChemiInfoArrow(vShown, vOwn);

        foreach (var (eStat, (_, vRow)) in m_StatComparevDic)
            vRow.ShowArrow((long)vShown.GetSTAT(eStat) - vOwn.GetSTAT(eStat));

        var vOwnCostumes = GetCostumesByStat(vOwn);
        foreach (var (eStat, iTotal, vRow) in m_vCostumeRows)
        {
            var iOwnTotal = vOwnCostumes[eStat].Sum(vCostume => vCostume.GetSTAT(eStat));
            vRow.ShowArrow(iTotal - iOwnTotal);
        }
    }

    public void CloseInfoCtrl()
    {
        m_vUserItemInfo.OrNull()?.SetActive(true);
        Owner.SetActive(false);
    }

    /// <summary>Fills all sections of the sheet, and scrolls to its start.</summary>
    private void ResetCharacterDetailInfo(KQ_CharacterDB vShown)
    {
        // A hero stores the chemistry of only one gear set. This makes it that of the current set.
        vShown.UpdateItemSTATs();
        ResetIdentity(vShown);
        ResetCurrentAncientInfo(vShown);
        ResetCostumeInfo(vShown);
        ResetChemiInfo(vShown);
        ResetStatInfo(vShown);
        m_vTable.RepositionNow();
        m_vScrollView.ResetToStart();
    }

    /// <summary>Shows arrows that point up where chemistry gives more to the first hero than to the second.</summary>
    private void ResetChemiInfoArrow(KQ_CharacterDB vFirst, KQ_CharacterDB vSecond)
    {
        vFirst.UpdateItemSTATs();
        vSecond.UpdateItemSTATs();
        foreach (var vLine in m_vChemiCompareList)
            vLine.a_vRow.ShowArrow((long)vLine.ValueOf(vFirst) - vLine.ValueOf(vSecond));
    }

    /// <summary>Returns the selected costumes of the current gear set, by the stats that they raise.</summary>
    private static ILookup<KQ_StatType, KQ_CostumeItem> GetCostumesByStat(KQ_CharacterDB vHero)
    {
        var vPairs = new List<(KQ_StatType Stat, KQ_CostumeItem Costume)>();
        var vSelected = vHero.m_dicSelectCOSTUMEs.ElementAtOrDefault((int)vHero.a_eGearSetID) ?? [];
        foreach (var (_, vCostume) in vSelected)
        {
            foreach (var eStat in vCostume.a_vUseSTATs.Take(vCostume.a_iUseSTATs))
                vPairs.Add((eStat, vCostume));
        }

        return vPairs.ToLookup(vPair => vPair.Stat, vPair => vPair.Costume);
    }

    /// <param name="lValue">Null to show only the name of the stat.</param>
    private static SheetRow AddStat(SheetSection vSection, KQ_StatType eStat, long? lValue) =>
        vSection.Add(KQ_FormulaData.GetStatIcon(eStat)).Show(eStat, lValue);

    /// <summary>Adds a row for attack or defence of an element, with its picture and in its colour.</summary>
    private static SheetRow AddElement(SheetSection vSection, KQ_ElementType eElement, KQ_StatType eStat, long? lValue)
    {
        var vRow = vSection.Add(KQ_ItemCtrl.GetElementTypeIconName(eElement)).Show(eStat, lValue);
        vRow.m_vName.SetFormat(KQ_ResMGR.GetElementStatName(eElement, eStat));
        vRow.Tint(KQ_ItemCtrl.GetElementTypeColor(eElement));
        return vRow;
    }

    /// <summary>Shows the hero's rating, level, experience and main stats, and the average grade of the gear.</summary>
    private void ResetIdentity(KQ_CharacterDB vHero)
    {
        if (vHero.a_vAverageRating is { } vRating)
            ShowAverageRating(vRating);

        m_vLevel.Text = $"Lv. {vHero.a_iLevel}";
        var lPercent = vHero.a_lMaxEXP > 0 ? vHero.a_lLevelEXP * PercentFactor / vHero.a_lMaxEXP : 0;
        m_vEXP.Value = lPercent / (float)PercentFactor;
        ResetFormatKEY(m_vEXPText, "text_key_ui_format_val_rate", lPercent);

        // ResetWealth shows any number with thousands separators.
        ResetWealth(m_vAttack, vHero.GetSTAT(KQ_StatType.AP));
        ResetWealth(m_vDefense, vHero.GetSTAT(KQ_StatType.DP));
        ResetWealth(m_vHP, vHero.GetSTAT(KQ_StatType.HP));
        ShowItemRating((KQ_ItemGradeType)vHero.a_iItemRating);
    }

    /// <summary>Shows the rating of the hero's stats in the colour of the rating.</summary>
    private void ShowAverageRating(KQ_CoreLevelData vRating)
    {
        var strColour = KQ_ResMGR.GetRatingColorHex((KQ_ItemGradeType)vRating.a_iRatingCode);
        var strRating = Localization.Get(vRating.a_strRatingKEY ?? "");
        ResetFormatKEY(
            m_vAverageRating,
            "text_key_format_rating_level_incolor",
            strColour,
            strRating,
            vRating.a_iRatingLevel
        );
    }

    /// <summary>Shows the average grade of the hero's gear, in the colour of the grade.</summary>
    private void ShowItemRating(KQ_ItemGradeType eGrade)
    {
        // If all items are transcended, the average is one more than the highest grade.
        var strGradeKEY =
            eGrade < KQ_ItemGradeType.count
                ? KQ_ItemCtrl.GetGradeName(eGrade)
                : "text_key_ui_inven_smith_menu_transcend";

        // This text calls it the chemistry grade, because it raises the chemistry bonus.
        ResetFormatKEY(
            m_vItemRating,
            "text_key_ui_chemi_effect",
            KQ_ItemCtrl.GetGradeColorHex(eGrade),
            new LocalizedText(strGradeKEY)
        );
    }

    /// <summary>Lists the stats that the selected ancient set raises. Without one, the section stays hidden.</summary>
    private void ResetCurrentAncientInfo(KQ_CharacterDB vHero)
    {
        // This also hides the section, until it gets a row.
        var vSection = m_vCurrentAncientStatObject;
        vSection.Clear();

        // Another player's client may have sent the set of another class.
        var vSet = KQ_ItemGroupData.GetItemGroupData(vHero.a_vAncientForce?.a_iSetGroupID ?? 0);
        if (vSet == null || !vHero.CheckClassCode(vSet.a_iClassCode))
            return;

        ResetFormatKEY(vSection.m_vTitle, "text_key_ui_info_ancient", new LocalizedText(vSet.a_strNameSetKey));

        // Without values, the rows have only the names of the stats.
        AddElement(vSection, vSet.a_eElement, KQ_StatType.ElementAP, lValue: null);
        AddElement(vSection, vSet.a_eElement, KQ_StatType.ElementDP, lValue: null);
        AddStat(vSection, vSet.a_eSetStat1, lValue: null);
        AddStat(vSection, vSet.a_eSetStat2, lValue: null);
    }

    /// <summary>
    /// Lists what the selected costumes give to each stat, and how much that is of what costumes can give at most.
    /// </summary>
    private void ResetCostumeInfo(KQ_CharacterDB vHero)
    {
        m_vCostumeStatObject.Clear();
        m_vCostumeRows.Clear();
        if (!m_bShowCostumeSTAT)
            return;

        foreach (var vCostumes in GetCostumesByStat(vHero))
        {
            var eStat = vCostumes.Key;
            if (!KQ_FormulaDB.IsStat(eStat))
                continue;

            var iTotal = vCostumes.Sum(vCostume => vCostume.GetSTAT(eStat));

            // This is the maximum for all costumes together, so any of them can tell it.
            var iMaximum = vCostumes.First().GetMaxCoreStat(eStat);
            var vRow = AddStat(m_vCostumeStatObject, eStat, iTotal);
            ShowShareOfMaximum(vRow, iTotal, iMaximum);
            m_vCostumeRows.Add((eStat, iTotal, vRow));
        }
    }

    private void ShowShareOfMaximum(SheetRow vRow, int iTotal, int iMaximum)
    {
        var fShare = Math.Min(1, iTotal / (float)Math.Max(1, iMaximum));
        vRow.m_vGauge.OrNull()?.Value = fShare;
        var strShareKEY = fShare < 1 ? "text_key_ui_format_val_rate" : "text_key_ui_max";
        ResetFormatKEY(vRow.m_vShare, strShareKEY, (int)(fShare * PercentFactor));
    }

    /// <summary>
    /// Lists the bonuses for gear that matches (chemistry): first attack and defence of each element, then the stats
    /// that item sets raise.
    /// </summary>
    private void ResetChemiInfo(KQ_CharacterDB vHero)
    {
        m_vChemiStatObject.Clear();
        m_vChemiCompareList.Clear();
        for (var eElement = KQ_ElementType.Fire; eElement < KQ_ElementType.Count; eElement++)
        {
            AddElementChemistry(vHero, eElement, KQ_StatType.ElementAP);
            AddElementChemistry(vHero, eElement, KQ_StatType.ElementDP);
        }

        var vSetStats = vHero.a_dicChemiSetSTATs.Where(vPair => KQ_FormulaDB.IsStat(vPair.Key));
        foreach (var (eStat, iValue) in vSetStats.OrderBy(vPair => vPair.Key))
        {
            var vRow = AddStat(m_vChemiStatObject, eStat, iValue);
            m_vChemiCompareList.Add(new(KQ_CharacterChemiUpDownData.NoElement, eStat, vRow));
        }

        if (vHero.HasWholeAncientSet)
        {
            m_vChemiStatObject.ShowNote("text_key_ui_ancient_force_additional_info", KQ_FormulaData.AncientSetPercent);
        }
    }

    private void AddElementChemistry(KQ_CharacterDB vHero, KQ_ElementType eElement, KQ_StatType eStat)
    {
        var iValue = vHero.GetCharChemiElementSTAT(eStat, eElement);
        if (iValue == 0)
            return;

        var vRow = AddElement(m_vChemiStatObject, eElement, eStat, iValue);
        m_vChemiCompareList.Add(new(eElement, eStat, vRow));
    }

    /// <summary>Lists all stats that the hero has.</summary>
    private void ResetStatInfo(KQ_CharacterDB vHero)
    {
        m_vBaseStatObject.Clear();
        m_StatComparevDic.Clear();
        for (var eStat = KQ_StatType.AP; eStat < KQ_StatType.Count; eStat++)
        {
            // Stats that the hero does not have are left out, except for the defence against monsters.
            var iValue = vHero.GetSTAT(eStat);
            if (iValue == 0 && eStat != KQ_StatType.pveDP)
                continue;

            // The formula of some stats returns at least 1, so 1 means that the hero does not have this stat.
            if (iValue == 1)
                iValue = 0;

            m_StatComparevDic[eStat] = (iValue, AddStat(m_vBaseStatObject, eStat, iValue));
        }
    }
}
