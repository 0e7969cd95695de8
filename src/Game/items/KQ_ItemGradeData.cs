namespace Orvane.Game;

/// <summary>What a grade adds to an item or costume, and what improving one of that grade costs.</summary>
[ChartRow(KQ_ChartType.ItemGrade)]
public partial class KQ_ItemGradeData : KQ_ChartData
{
    public int m_iCoreLevel;
    public float m_fCoreINC;
    public int m_iStatCount;
    public int m_iOptionCount;
    public byte m_btCreateSkill;
    public int m_iOptionSuccessfloor;
    public int m_iLevelupCost;
    public int m_iCashLevelupCost;
    public int m_iGradeupCost;
    public int m_iGradeupItem;
    public int m_iMixCost;
    public float m_fMixRate;
    public int m_iSafeMixCost;
    public int m_iTranscendCost;
    public int m_iRemodelCost;
    public float m_fRemodelRate;
    public int m_iCostumeStone;
    public int m_iCostumePartChangeCost;
    public int m_iCostumeStatChangeCost;
    public int m_iRollbackCost;

    public int a_iCoreLevel => m_iCoreLevel;
    public float a_fCoreINC => m_fCoreINC;
    public int a_iStatCount => m_iStatCount;
    public int a_iOptionCount => m_iOptionCount;
    public byte a_btCreateSkill => m_btCreateSkill;
    public int a_iOptionSuccessfloor => m_iOptionSuccessfloor;
    public int a_iLevelupCost => m_iLevelupCost;
    public int a_iCashLevelupCost => m_iCashLevelupCost;
    public int a_iGradeupCost => m_iGradeupCost;
    public int a_iGradeupItem => m_iGradeupItem;
    public int a_iMixCost => m_iMixCost;
    public float a_fMixRate => m_fMixRate;
    public int a_iSafeMixCost => m_iSafeMixCost;
    public int a_iTranscendCost => m_iTranscendCost;
    public int a_iRemodelCost => m_iRemodelCost;
    public float a_fRemodelRate => m_fRemodelRate;
    public int a_iCostumeStone => m_iCostumeStone;
    public int a_iCostumePartChangeCost => m_iCostumePartChangeCost;
    public int a_iCostumeStatChangeCost => m_iCostumeStatChangeCost;
    public int a_iRollbackCost => m_iRollbackCost;

    public static KQ_ItemGradeData? GetItemGradeData(KQ_ItemGradeType eGrade) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_ItemGradeData>(KQ_ChartType.ItemGrade, (int)eGrade + 1);

    /// <summary>
    /// The highest grade that so many upgrade stones can advance; none when they do not suffice for the first.
    /// </summary>
    public static KQ_ItemGradeType GetPossibleGradeType(int iHave) =>
        FirstGradeNeedingMore(iHave) switch
        {
            null => KQ_ItemGradeType.mythology,
            KQ_ItemGradeType.normal => KQ_ItemGradeType.none,
            { } eGrade => eGrade - 1,
        };

    /// <summary>The grade to save upgrade stones for.</summary>
    public static KQ_ItemGradeType GetNextGoalGradeType(int iHave) =>
        FirstGradeNeedingMore(iHave) ?? KQ_ItemGradeType.mythology;

    /// <summary>
    /// The core level of a piece of this grade, fraction included: callers add their own share before they truncate.
    /// </summary>
    public float CoreLevelAt(int iUpgrade, int iRowCoreLevel) =>
        (m_iCoreLevel + iRowCoreLevel) + (iUpgrade - 1) * m_fCoreINC;

    private static KQ_ItemGradeType? FirstGradeNeedingMore(int iHave)
    {
        for (var eGrade = KQ_ItemGradeType.normal; eGrade <= KQ_ItemGradeType.mythology; eGrade++)
        {
            if (GetItemGradeData(eGrade)?.m_iGradeupItem > iHave)
                return eGrade;
        }
        return null;
    }
}
