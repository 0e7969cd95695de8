namespace Orvane.Game;

// A character's mercenary points, and the title they put over its head.
public partial class KQ_CharacterDB
{
    public KQ_MercenaryData m_vMercenaryData = new();
    public readonly List<KQ_MercenaryTitleData> m_vMercenaryTitleDatas = [];

    public KQ_MercenaryData a_vMercenaryData => m_vMercenaryData;
    public List<KQ_MercenaryTitleData> a_vMercenaryTitleDatas => m_vMercenaryTitleDatas;

    public virtual void ParseMercenaryData(JsonNode? vData)
    {
        if (IsOwnRow(vData, "mercenary"))
            m_vMercenaryData = new KQ_MercenaryData(vData);
    }

    /// <summary>The text key of a title; empty when the tables have none for it.</summary>
    public string GetTitle(bool bWeek, KQ_MercenaryKindType eKindType, KQ_MercenaryGradeType eGrade)
    {
        if (!bWeek)
            return KQ_MercenaryGradeData.GetMercenaryGradeData(eKindType, eGrade)?.a_strGradeName ?? "";

        int rank = eKindType switch
        {
            KQ_MercenaryKindType.Selection => KQ_MercenaryGradeType.Selection_end - eGrade,
            KQ_MercenaryKindType.Command => KQ_MercenaryGradeType.Command_end - eGrade,
            _ => 0,
        };
        return KQ_WeekMercenaryGradeData.GetMercenaryGradeData(eKindType, rank)?.a_strRankTitleKEY ?? "";
    }

    /// <summary>
    /// The text key of the title to show for the account's current character: the chosen one, or the remembered choice brought up to
    /// date with the latest ranks and points. <paramref name="bChange"/> is cleared when the chosen title is shown already.
    /// </summary>
    public string GetCurrentTitle(ref bool bChange, KQ_MercenaryTitleData? vChosen)
    {
        var resources = KQ_ResMGR.a_inst;
        byte slot = Account.a_btSlotIndex;
        if (!resources.a_bTitleSET || slot >= resources.a_eTitleMercenaryType.Length)
            return "";

        var kind = resources.a_eTitleMercenaryType[slot];
        bool weekly = resources.a_bTitleMercenaryWeek[slot];
        if (vChosen?.a_eKindType == kind && vChosen.a_bWeek == weekly && vChosen.a_eGradeType == resources.a_eTitleMercenaryGradeType[slot])
            bChange = false;

        if ((vChosen ?? m_vMercenaryTitleDatas.Find(held => held.a_bWeek == weekly && held.a_eKindType == kind)) is { } title)
        {
            resources.SaveMercenaryTitle(slot, title.a_eKindType, title.a_bWeek, title.a_eGradeType);
            return GetTitle(title.a_bWeek, title.a_eKindType, title.a_eGradeType);
        }

        // A weekly title goes with its rank; a total one falls back to what the points give.
        if (weekly)
        {
            resources.SaveMercenaryTitle(slot, KQ_MercenaryKindType.None, false, KQ_MercenaryGradeType.None);
            return "";
        }

        int points = kind == KQ_MercenaryKindType.Selection ? m_vMercenaryData.a_iMercenaryPoint : m_vMercenaryData.a_iCommandPoint;
        if (KQ_MercenaryGradeData.GetMercenaryGradeData(kind, points) is not { } grade)
            return "";

        resources.SaveMercenaryTitle(slot, kind, false, grade.a_eGrade);
        return grade.a_strGradeName;
    }
}
