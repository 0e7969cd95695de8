namespace Orvane.Game;

/// <summary>
/// The sheet of a character: who it is, its ancient set, what costumes and chemistry give, and all its stats.
/// </summary>
public class KQ_CharacterInfoCtrl : KQ_SimpleComp
{
    [AssetName(typeof(SceneObject))]
    public const string Template = "Prefabs/UI/Character/ui_character_info";

    private const int Percent = 100;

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

    /// <summary>Stacks the sections.</summary>
    [Needed]
    public Table m_vTable = null!;

    /// <summary>Shown again when the sheet closes.</summary>
    public SceneObject? m_vUserItemInfo;

    public bool m_bShowCostumeSTAT = true;

    private readonly OrderedDictionary<KQ_StatType, (int Value, SheetRow Row)> m_StatComparevDic = [];
    private readonly List<KQ_CharacterChemiUpDownData> m_vChemiCompareList = [];
    private readonly List<(KQ_StatType Stat, int Total, SheetRow Row)> m_vCostumeRows = [];
    private KQ_CharacterDB? m_vSelectUserDB;

    [NotContent]
    public bool ShowCostumeSTAT
    {
        set => m_bShowCostumeSTAT = value;
    }

    public KQ_CharacterDB? a_vBasicDB => Account.GetCharacterDB();

    public KQ_CharacterDB? a_vDB => m_vSelectUserDB ?? a_vBasicDB;

    /// <summary>Shows the account's current character, under the player's name.</summary>
    public void ResetCharacterInfo()
    {
        m_vName.Text = Account.a_strNickName ?? "";
        ResetCharacterInfo(null);
    }

    /// <summary>Shows another character; its name is the caller's to write.</summary>
    public void ResetCharacterInfo(KQ_CharacterDB? vDB)
    {
        m_vSelectUserDB = vDB;
        if (a_vDB is { } vShown)
            ResetCharacterDetailInfo(vShown);
    }

    /// <summary>
    /// Stats are held against the other character; chemistry is always the own character's against it.
    /// </summary>
    public void ResetCompareInfoArrow(KQ_CharacterDB? vOther)
    {
        if (vOther == null || a_vBasicDB is not { } vOwn)
            return;

        foreach (var (eStat, (iValue, vRow)) in m_StatComparevDic)
            vRow.ShowArrow((long)iValue - ShownValue(vOther, eStat));

        ResetChemiInfoArrow(vOwn, vOther);
    }

    /// <summary>For the sheet of another character: an arrow points up where that one is ahead of the own.</summary>
    public void CompareWithOwn()
    {
        if (a_vDB is not { } vShown || a_vBasicDB is not { } vOwn)
            return;

        ResetChemiInfoArrow(vShown, vOwn);
        foreach (var (eStat, (_, vRow)) in m_StatComparevDic)
            vRow.ShowArrow((long)vShown.GetSTAT(eStat) - vOwn.GetSTAT(eStat));
        foreach (var (eStat, iTotal, vRow) in m_vCostumeRows)
            vRow.ShowArrow(iTotal - CostumesByStat(vOwn)[eStat].Sum(vCostume => vCostume.GetSTAT(eStat)));
    }

    public void CloseInfoCtrl()
    {
        m_vUserItemInfo.OrNull()?.SetActive(true);
        Owner.SetActive(false);
    }

    private void ResetCharacterDetailInfo(KQ_CharacterDB vShown)
    {
        // A record holds the chemistry of whichever set was computed last.
        vShown.UpdateItemSTATs();
        ResetIdentity(vShown);
        ResetCurrentAncientInfo(vShown);
        ResetCostumeInfo(vShown);
        ResetChemiInfo(vShown);
        ResetStatInfo(vShown);
        m_vTable.RepositionNow();
        m_vScrollView.ResetToStart();
    }

    /// <summary>An arrow points up where the first character's chemistry gives more.</summary>
    private void ResetChemiInfoArrow(KQ_CharacterDB vFirst, KQ_CharacterDB vSecond)
    {
        vFirst.UpdateItemSTATs();
        vSecond.UpdateItemSTATs();
        foreach (var vLine in m_vChemiCompareList)
            vLine.a_vRow.ShowArrow((long)vLine.ValueOf(vFirst) - vLine.ValueOf(vSecond));
    }

    // The formula never gives less than 1, which therefore means nothing.
    private static int ShownValue(KQ_CharacterDB vDB, KQ_StatType eStat) =>
        vDB.GetSTAT(eStat) is not 1 and var iValue ? iValue : 0;

    private static ILookup<KQ_StatType, KQ_CostumeItem> CostumesByStat(KQ_CharacterDB vDB) =>
        (
            from vCostume in vDB.m_dicSelectCOSTUMEs.ElementAtOrDefault((int)vDB.a_eGearSetID)?.Values.AsEnumerable()
                ?? []
            from eStat in vCostume.a_vUseSTATs.Take(vCostume.a_iUseSTATs)
            select (eStat, vCostume)
        ).ToLookup(vPair => vPair.eStat, vPair => vPair.vCostume);

    private static SheetRow AddStat(SheetSection vSection, KQ_StatType eStat, long? lValue) =>
        vSection.Add(KQ_FormulaData.GetStatIcon(eStat)).Show(eStat, lValue);

    private static SheetRow AddElement(SheetSection vSection, KQ_ElementType eElement, KQ_StatType eStat, long? lValue)
    {
        var vRow = vSection.Add(KQ_ItemCtrl.GetElementTypeIconName(eElement)).Show(eStat, lValue);
        vRow.m_vName.SetFormat(KQ_ResMGR.GetElementStatName(eElement, eStat));
        vRow.Tint(KQ_ItemCtrl.GetElementTypeColor(eElement));
        return vRow;
    }

    private void ResetIdentity(KQ_CharacterDB vDB)
    {
        if (vDB.a_vAverageRating is { } vRating)
        {
            string strColour = KQ_ResMGR.GetRatingColorHex((KQ_ItemGradeType)vRating.a_iRatingCode);
            string strRating = Localization.Get(vRating.a_strRatingKEY ?? "");
            ResetFormatKEY(
                m_vAverageRating,
                "text_key_format_rating_level_incolor",
                strColour,
                strRating,
                vRating.a_iRatingLevel
            );
        }

        m_vLevel.Text = $"Lv. {vDB.a_iLevel}";
        long lPercent = vDB.a_lMaxEXP > 0 ? vDB.a_lLevelEXP * Percent / vDB.a_lMaxEXP : 0;
        m_vEXP.Value = lPercent / (float)Percent;
        ResetFormatKEY(m_vEXPText, "text_key_ui_format_val_rate", lPercent);
        ResetWealth(m_vAttack, vDB.GetSTAT(KQ_StatType.AP));
        ResetWealth(m_vDefense, vDB.GetSTAT(KQ_StatType.DP));
        ResetWealth(m_vHP, vDB.GetSTAT(KQ_StatType.HP));

        var eGrade = (KQ_ItemGradeType)vDB.a_iItemRating;
        string strGrade =
            eGrade < KQ_ItemGradeType.count
                ? KQ_ItemCtrl.GetGradeName(eGrade)
                : "text_key_ui_inven_smith_menu_transcend";
        ResetFormatKEY(
            m_vItemRating,
            "text_key_ui_chemi_effect",
            KQ_ItemCtrl.GetGradeColorHex(eGrade),
            new LocalizedText(strGrade)
        );
    }

    private void ResetCurrentAncientInfo(KQ_CharacterDB vDB)
    {
        var vSection = m_vCurrentAncientStatObject;
        vSection.Clear();
        var vSet = KQ_ItemGroupData.GetItemGroupData(vDB.a_vAncientForce?.a_iSetGroupID ?? 0);
        if (vSet == null || !vDB.CheckClassCode(vSet.a_iClassCode))
            return;

        ResetFormatKEY(vSection.m_vTitle, "text_key_ui_info_ancient", new LocalizedText(vSet.a_strNameSetKey));
        AddElement(vSection, vSet.a_eElement, KQ_StatType.ElementAP, null);
        AddElement(vSection, vSet.a_eElement, KQ_StatType.ElementDP, null);
        AddStat(vSection, vSet.a_eSetStat1, null);
        AddStat(vSection, vSet.a_eSetStat2, null);
    }

    private void ResetCostumeInfo(KQ_CharacterDB vDB)
    {
        m_vCostumeStatObject.Clear();
        m_vCostumeRows.Clear();
        if (!m_bShowCostumeSTAT)
            return;

        foreach (var vGivers in CostumesByStat(vDB).Where(vGivers => KQ_FormulaDB.IsStat(vGivers.Key)))
        {
            int iTotal = vGivers.Sum(vCostume => vCostume.GetSTAT(vGivers.Key));
            float fShare = Math.Min(1, iTotal / (float)Math.Max(1, vGivers.First().GetMaxCoreStat(vGivers.Key)));
            var vRow = AddStat(m_vCostumeStatObject, vGivers.Key, iTotal);
            m_vCostumeRows.Add((vGivers.Key, iTotal, vRow));
            vRow.m_vGauge.OrNull()?.Value = fShare;
            ResetFormatKEY(
                vRow.m_vShare,
                fShare < 1 ? "text_key_ui_format_val_rate" : "text_key_ui_max",
                (int)(fShare * Percent)
            );
        }
    }

    private void ResetChemiInfo(KQ_CharacterDB vDB)
    {
        m_vChemiStatObject.Clear();
        m_vChemiCompareList.Clear();
        for (var eElement = KQ_ElementType.Fire; eElement < KQ_ElementType.Count; eElement++)
        {
            foreach (var eStat in (ReadOnlySpan<KQ_StatType>)[KQ_StatType.ElementAP, KQ_StatType.ElementDP])
            {
                if (vDB.GetCharChemiElementSTAT(eStat, eElement) is not 0 and var iValue)
                {
                    m_vChemiCompareList.Add(
                        new(eElement, eStat, AddElement(m_vChemiStatObject, eElement, eStat, iValue))
                    );
                }
            }
        }

        foreach (
            var (eStat, iValue) in vDB
                .a_dicChemiSetSTATs.Where(vPair => KQ_FormulaDB.IsStat(vPair.Key))
                .OrderBy(vPair => vPair.Key)
        )
        {
            m_vChemiCompareList.Add(new(KQ_ElementType.Count, eStat, AddStat(m_vChemiStatObject, eStat, iValue)));
        }
        if (vDB.AncientForceCheck(vDB))
        {
            m_vChemiStatObject.ShowNote(
                "text_key_ui_ancient_force_additional_info",
                KQ_FormulaData.GetChemiStatByAncientForce(0)
            );
        }
    }

    private void ResetStatInfo(KQ_CharacterDB vDB)
    {
        m_vBaseStatObject.Clear();
        m_StatComparevDic.Clear();
        for (var eStat = KQ_StatType.AP; eStat < KQ_StatType.Count; eStat++)
        {
            if (vDB.GetSTAT(eStat) != 0 || eStat == KQ_StatType.Count - 1)
            {
                m_StatComparevDic[eStat] = (
                    ShownValue(vDB, eStat),
                    AddStat(m_vBaseStatObject, eStat, ShownValue(vDB, eStat))
                );
            }
        }
    }
}
