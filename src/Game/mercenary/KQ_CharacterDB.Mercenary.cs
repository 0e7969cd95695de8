namespace Orvane.Game;

// A hero's mercenary points, and the mercenary title that is shown above the hero.
public partial class KQ_CharacterDB
{
    public KQ_MercenaryData m_vMercenaryData = new();

    /// <summary>Titles that the hero has earned by ranks.</summary>
    public readonly List<KQ_MercenaryTitleData> m_vMercenaryTitleDatas = [];

    public KQ_MercenaryData a_vMercenaryData => m_vMercenaryData;
    public List<KQ_MercenaryTitleData> a_vMercenaryTitleDatas => m_vMercenaryTitleDatas;

    public virtual void ParseMercenaryData(JsonNode? vData)
    {
        if (IsOwnRow(vData, "mercenary"))
            m_vMercenaryData.Load(vData, bHasUnsavedTraining: Account.Trainee == this);
    }

    /// <summary>Returns the text key of a title, or an empty text if the tables do not contain the title.</summary>
    public string GetTitle(bool bWeek, KQ_MercenaryKindType eKindType, KQ_MercenaryGradeType eGrade)
    {
        if (!bWeek)
            return KQ_MercenaryGradeData.GetMercenaryGradeData(eKindType, eGrade)?.a_strGradeName ?? "";

        // Weekly titles belong to ranks, which are stored as grades.
        int iRank = KQ_MercenaryGradeData.RankOfGrade(eKindType, eGrade);
        return KQ_WeekMercenaryGradeData.GetMercenaryGradeData(eKindType, iRank)?.a_strRankTitleKEY ?? "";
    }

    /// <summary>
    /// Saves the title of the selected hero, and returns its text key. It is the one that the player has just chosen,
    /// or else the saved one, with the grade that the hero has now.
    /// </summary>
    /// <param name="bChange">
    /// True when this is called. Becomes false if the player has chosen the title that the hero already has.
    /// </param>
    /// <param name="vChosen">The title that the player has just chosen, or null.</param>
    public string GetCurrentTitle(ref bool bChange, KQ_MercenaryTitleData? vChosen)
    {
        byte btSlot = Account.a_btSlotIndex;
        bool bRanksAreKnown = KQ_ResMGR.a_inst.a_bTitleSET;
        if (!bRanksAreKnown || btSlot >= KQ_ResMGR.a_inst.a_eTitleMercenaryType.Length)
            return "";

        if (vChosen != null)
        {
            if (IsSavedTitle(vChosen, btSlot))
                bChange = false;

            return SaveTitle(vChosen, btSlot);
        }

        // Without the rank that has brought the saved title, the hero gets another one or none.
        var vSaved = FindSavedTitle(btSlot);
        return vSaved != null ? SaveTitle(vSaved, btSlot) : ReplaceLostTitle(btSlot);
    }

    /// <summary>Saves a title as the player's choice, and returns its text key.</summary>
    private string SaveTitle(KQ_MercenaryTitleData vTitle, byte btSlot)
    {
        KQ_ResMGR.a_inst.SaveMercenaryTitle(btSlot, vTitle.a_eKindType, vTitle.a_bWeek, vTitle.a_eGradeType);
        return GetTitle(vTitle.a_bWeek, vTitle.a_eKindType, vTitle.a_eGradeType);
    }

    private static bool IsSavedTitle(KQ_MercenaryTitleData vTitle, byte btSlot)
    {
        var vSettings = KQ_ResMGR.a_inst;
        return vTitle.a_eKindType == vSettings.a_eTitleMercenaryType[btSlot]
            && vTitle.a_bWeek == vSettings.a_bTitleMercenaryWeek[btSlot]
            && vTitle.a_eGradeType == vSettings.a_eTitleMercenaryGradeType[btSlot];
    }

    /// <summary>Finds the hero's title of the saved kind. Its grade follows from the hero's latest rank.</summary>
    private KQ_MercenaryTitleData? FindSavedTitle(byte btSlot)
    {
        var eKind = KQ_ResMGR.a_inst.a_eTitleMercenaryType[btSlot];
        bool bIsWeekly = KQ_ResMGR.a_inst.a_bTitleMercenaryWeek[btSlot];
        return m_vMercenaryTitleDatas.Find(vOwned => vOwned.a_bWeek == bIsWeekly && vOwned.a_eKindType == eKind);
    }

    /// <summary>
    /// Replaces a title after the hero has lost the rank that had brought it. The hero gets the title for their total
    /// points, or none if the lost one was a weekly title. Returns its text key.
    /// </summary>
    private string ReplaceLostTitle(byte btSlot)
    {
        var vSettings = KQ_ResMGR.a_inst;
        bool bWasWeekly = vSettings.a_bTitleMercenaryWeek[btSlot];
        if (bWasWeekly)
        {
            vSettings.SaveMercenaryTitle(
                btSlot,
                KQ_MercenaryKindType.None,
                bWeek: false,
                eGrade: KQ_MercenaryGradeType.None
            );
            return "";
        }

        return SaveTitleOfPoints(btSlot, vSettings.a_eTitleMercenaryType[btSlot]);
    }

    /// <summary>Saves the title that belongs to the hero's total points, and returns its text key.</summary>
    private string SaveTitleOfPoints(byte btSlot, KQ_MercenaryKindType eKind)
    {
        bool bIsForBeingHired = eKind == KQ_MercenaryKindType.Selection;
        int iPoints = bIsForBeingHired ? m_vMercenaryData.a_iMercenaryPoint : m_vMercenaryData.a_iCommandPoint;
        var vGrade = KQ_MercenaryGradeData.GetMercenaryGradeData(eKind, iPoints);
        if (vGrade == null)
            return "";

        KQ_ResMGR.a_inst.SaveMercenaryTitle(btSlot, eKind, bWeek: false, eGrade: vGrade.a_eGrade);
        return vGrade.a_strGradeName;
    }
}
