namespace Orvane.Game;

/// <summary>
/// Values of a grade: how strong items and costumes of the grade are, and what it costs to improve them.
/// </summary>
[ChartRow(KQ_ChartType.ItemGrade)]
public partial class KQ_ItemGradeData : KQ_ChartData
{
    private const KQ_ItemGradeType HighestUpgradableGrade = KQ_ItemGradeType.mythology;

    /// <summary>Core level that the grade adds to an item of level 1.</summary>
    public int m_iCoreLevel;

    /// <summary>Core level that each further level of the item adds.</summary>
    public float m_fCoreINC;

    /// <summary>Number of the item's stats that work at this grade.</summary>
    public int m_iStatCount;
    public int m_iOptionCount;
    public byte m_btCreateSkill;
    public int m_iOptionSuccessfloor;

    /// <summary>Price in gold for each material that is used to level up an item.</summary>
    public int m_iLevelupCost;

    /// <summary>Price in odin for each material of a fast level-up.</summary>
    public int m_iCashLevelupCost;
    public int m_iGradeupCost;

    /// <summary>Number of halcons (stones of an element) that an upgrade to the next grade costs.</summary>
    public int m_iGradeupItem;
    public int m_iMixCost;

    /// <summary>Chance in percent that combining two items succeeds.</summary>
    public float m_fMixRate;

    /// <summary>Price in odin for combining two items without a risk.</summary>
    public int m_iSafeMixCost;
    public int m_iTranscendCost;

    /// <summary>Price in odin for moving an option to another item.</summary>
    public int m_iRemodelCost;

    /// <summary>Chance in percent that an option can be moved.</summary>
    public float m_fRemodelRate;

    /// <summary>Number of costume stones for each level of a costume.</summary>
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
    /// Returns the highest grade from which an item can be upgraded with the given number of halcons, or "none" if the
    /// halcons are not enough for any upgrade.
    /// </summary>
    public static KQ_ItemGradeType GetPossibleGradeType(int iHave)
    {
        var eFirstTooExpensive = FindFirstGradeNeedingMoreThan(iHave);
        if (eFirstTooExpensive == null)
            return HighestUpgradableGrade;
        if (eFirstTooExpensive == KQ_ItemGradeType.normal)
            return KQ_ItemGradeType.none;

        return eFirstTooExpensive.Value - 1;
    }

    /// <summary>
    /// Returns the lowest grade whose upgrade costs more halcons than the player has. That is the upgrade for which the
    /// player is saving.
    /// </summary>
    public static KQ_ItemGradeType GetNextGoalGradeType(int iHave) =>
        FindFirstGradeNeedingMoreThan(iHave) ?? HighestUpgradableGrade;

    /// <summary>
    /// Returns the core level of an item or costume of this grade. It is not rounded, because callers add more to it
    /// first.
    /// </summary>
    /// <param name="iRowCoreLevel">The core level in the item's own row.</param>
    public float CoreLevelAt(int iUpgrade, int iRowCoreLevel) =>
        (m_iCoreLevel + iRowCoreLevel) + (iUpgrade - 1) * m_fCoreINC;

    private static KQ_ItemGradeType? FindFirstGradeNeedingMoreThan(int iHalconCount)
    {
        for (var eGrade = KQ_ItemGradeType.normal; eGrade <= HighestUpgradableGrade; eGrade++)
        {
            if (GetItemGradeData(eGrade)?.m_iGradeupItem > iHalconCount)
                return eGrade;
        }
        return null;
    }
}
