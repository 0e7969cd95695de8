namespace Orvane.Game;

/// <summary>
/// A row of the formula table. It says how a stat is computed, or contains the tuning values of a feature.
/// </summary>
[ChartRow(KQ_ChartType.Formula)]
[EnumColumn("btBasicStat", typeof(KQ_StatType), IsPlusOne = true)]
public partial class KQ_FormulaData : KQ_ChartData
{
    private const int m_iPartCount = 10;

    /// <summary>Ratings of options are drawn in steps of 1/10000.</summary>
    private const int m_iOptionRateSteps = 10000;

    /// <summary>Percentage of new options whose rating can be "S".</summary>
    private const int LuckyOptionPercent = 3;

    /// <summary>The letters for ratings of options, from the worst to the best.</summary>
    private const string m_strOptionGrades = "CBAS";

    /// <summary>Text keys of the stats' names. The index is a <see cref="KQ_StatType"/>.</summary>
    private static readonly string[] m_strStatName =
    [
        .. new[]
        {
            "AP",
            "DP",
            "HP",
            "AR",
            "DR",
            "AS",
            "CriticalAR",
            "CriticalDR",
            "MS",
            "CriticalAP",
            "CriticalDP",
            "ElementAP",
            "ExtraAP",
            "PierceAP",
            "BloodAP",
            "ElementDP",
            "ExtraDP",
            "PierceDP",
            "BloodDP",
            "Recover",
            "ExtraHP",
            "ExtraMS",
            "ExtraAS",
            "SS",
            "SkillAP",
            "SkillDP",
            "ReflectAP",
            "ReflectDP",
            "KnockDownAP",
            "DisorderAP",
            "StunAP",
            "KnockDownDP",
            "DisorderDP",
            "StunDP",
            "pvpAP",
            "pvpDP",
            "pveAP",
            "pveDP",
            "maxLvup",
            "cooldown",
        }.Select(strName => "text_key_status_" + strName),
    ];

    /// <summary>Factor of the stat for items. The index is a <see cref="KQ_EquipPart"/>.</summary>
    private float[] m_vEquipRate = new float[m_iPartCount];

    /// <summary>
    /// Factor of the stat for random options. The index is the <see cref="KQ_EquipPart"/> of their item.
    /// </summary>
    private float[] m_vOptionRate = new float[m_iPartCount];

    /// <summary>For a stat: an offset and a factor. Otherwise the tuning values of a feature.</summary>
    private float[]? m_vParam;

    /// <summary>Factor of the stat for heroes.</summary>
    private float m_fCharRate;

    /// <summary>Factor of the stat for chemistry.</summary>
    private float m_fChemiRate;

    /// <summary>The basic stat from which the stat is computed.</summary>
    [NoColumn]
    private KQ_StatType m_eBasicSTAT = KQ_StatType.None;
    private string? m_strIcon;

    public float[] a_vEquipRate => m_vEquipRate;
    public float[] a_vOptionRate => m_vOptionRate;
    public float[]? a_vParam => m_vParam;
    public float a_fCharRate => m_fCharRate;
    public float a_fChemiRate => m_fChemiRate;
    public KQ_StatType a_eBasicSTAT => m_eBasicSTAT;
    public string? a_strIcon => m_strIcon;

    /// <summary>
    /// False for stats that are always 0: attack speed, movement speed, and those for skills, reflection and crowd
    /// control.
    /// </summary>
    private bool IsUsed
    {
        get
        {
            var eStat = (KQ_StatType)(a_iID - 1);
            bool isSpeed = eStat is KQ_StatType.AS or KQ_StatType.MS;
            bool isFightStat = eStat is >= KQ_StatType.AP and <= KQ_StatType.ExtraHP && !isSpeed;
            return isFightStat || eStat is >= KQ_StatType.pvpAP and <= KQ_StatType.pveDP;
        }
    }

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        byte btBasicStatPlusOne = KQ_JSONCtrl.GetBYTE(vData, "btBasicStat", 0);
        m_eBasicSTAT = btBasicStatPlusOne == 0 ? KQ_StatType.None : (KQ_StatType)(btBasicStatPlusOne - 1);
        m_vParam = NullIfEmpty(ReadFloats(vData, "fParam", KQ_JSONCtrl.GetINT(vData, "iParamCount", 0)));
        m_vEquipRate = ReadFloats(vData, "fEquipRate", m_iPartCount);
        m_vOptionRate = ReadFloats(vData, "fOptionRate", m_iPartCount);
    }

    /// <summary>
    /// Computes the stat. It is at least 1, except for unused stats and those without parameters, which are 0.
    /// </summary>
    /// <param name="fBasic">Value of the basic stat.</param>
    /// <param name="fRate">Factor for what has the stat, such as a hero or an item.</param>
    public virtual int CalcValue(float fBasic, float fRate, int iCoreLevel)
    {
        if (!IsUsed || m_vParam is not [var fOffset, var fFactor, ..])
            return 0;

        return Math.Max(1, (int)(fBasic * fRate * (KQ_CoreLevelData.GetLC(iCoreLevel) * fFactor + fOffset)));
    }

    public static KQ_FormulaData? GetFormulaData(KQ_StatType eFormula) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_FormulaData>(KQ_ChartType.Formula, (int)eFormula + 1);

    /// <summary>Returns the text key of a stat's name, or an empty text if it has none.</summary>
    public static string GetStatTypename(KQ_StatType eType) =>
        (uint)eType < m_strStatName.Length ? m_strStatName[(int)eType] : "";

    public static string GetStatIcon(KQ_StatType eTYPE) =>
        KQ_FormulaDB.IsStat(eTYPE) ? GetFormulaData(eTYPE)?.m_strIcon ?? "" : "";

    /// <summary>Returns the letter that players see for the rating of an option, from C to S.</summary>
    public static string GetOptionRATEtoSTR(float fCurRate) =>
        m_strOptionGrades.Substring(GetOptionRATEtoINDEX(fCurRate), 1);

    /// <summary>Returns a number for the rating of an option: 0 for C, 1 for B, 2 for A, 3 for S.</summary>
    public static int GetOptionRATEtoINDEX(float fCurRate)
    {
        if (Params(KQ_StatType.OptionRateLimit) is not [var fEndOfC, var fEndOfB, var fEndOfA, ..])
            return 0;

        // An invalid rating (NaN) is neither smaller nor greater than any limit, and must count as C too.
        bool isAboveC = fCurRate >= fEndOfC;
        if (!isAboveC)
            return 0;
        if (fCurRate < fEndOfB)
            return 1;

        // The upper limit belongs to A, because it is the best rating that an option can have without luck.
        return fCurRate <= fEndOfA ? 2 : 3;
    }

    /// <summary>Draws the rating of a new option. Only three of a hundred options can be better than A.</summary>
    public static float GetOptionPerformanceRate()
    {
        if (Params(KQ_StatType.OptionPerforRate) is not [var fLowest, var fHighest, ..])
            return 0;

        bool isLucky = KQ_Util.Random(100) < LuckyOptionPercent;
        if (!isLucky)
        {
            if (Params(KQ_StatType.OptionRateLimit) is not [_, _, var fEndOfA, ..])
                return 0;

            fHighest = fEndOfA;
        }

        int iMin = (int)(fLowest * m_iOptionRateSteps);
        int iMax = (int)(fHighest * m_iOptionRateSteps);
        return KQ_Util.Random(iMin, iMax + 1) / (float)m_iOptionRateSteps;
    }

    /// <summary>Varies a value at random, for example a hit's damage by up to 10 %.</summary>
    /// <param name="eFormula">The row with the range. Other rows leave the value as it is.</param>
    public static float PickRANGE(KQ_StatType eFormula, float fValue)
    {
        var (iShare, lWhole) = DrawShare(eFormula);
        return lWhole == 0 ? fValue : iShare * fValue / lWhole;
    }

    /// <summary>Varies a value at random, for example a hit's damage by up to 10 %.</summary>
    /// <param name="eFormula">The row with the range. Other rows leave the value as it is.</param>
    public static long PickRANGE(KQ_StatType eFormula, long lValue)
    {
        var (iShare, lWhole) = DrawShare(eFormula);
        return lWhole == 0 ? lValue : lValue * iShare / lWhole;
    }

    /// <summary>Limits a value to the smallest and largest one that a row allows.</summary>
    public static float CheckBOUND(KQ_StatType eFormula, float fValue) => Bound(eFormula, fValue);

    /// <summary>Limits a value to the smallest and largest one that a row allows.</summary>
    public static long CheckBOUND(KQ_StatType eFormula, long lValue) => Bound(eFormula, lValue);

    /// <summary>Decides at random whether an attack hits, or whether a hit is critical.</summary>
    /// <param name="eFormula">HR for a hit, CriticalHR for a critical hit. Everything else returns false.</param>
    /// <param name="iAL">The attacker's accuracy or critical chance.</param>
    /// <param name="fBAL">The part of it that the attacker has without equipment.</param>
    /// <param name="iDL">The defender's evasion or critical evasion.</param>
    /// <param name="fBDL">The part of it that the defender has without equipment.</param>
    public static bool CheckRATE(KQ_StatType eFormula, int iAL, float fBAL, int iDL, float fBDL)
    {
        if (iAL <= 0 || eFormula is not (KQ_StatType.HR or KQ_StatType.CriticalHR))
            return false;
        if (Params(eFormula) is not [var fSlope, var fMinPercent, var fPercentRange, var fIgnoredBasicShare, ..])
            return false;

        // What the heroes have without equipment counts only in part.
        float fAttack = iAL - fIgnoredBasicShare * fBAL;
        float fDefence = iDL - fIgnoredBasicShare * fBDL;

        // From 0 to 1. If both sides are equal, this is 0.5.
        float fAdvantage = Compare(fAttack, fDefence, fSlope);
        int iChancePercent = (int)(fMinPercent + fAdvantage * fPercentRange);
        return KQ_Util.Random(100) < iChancePercent;
    }

    /// <summary>
    /// Returns how much stronger one value is than the other, from 0 to 1. If they are equal, this is 0.5.
    /// </summary>
    /// <param name="fSlope">How fast the result rises with the ratio of the values.</param>
    private static float Compare(float fAttack, float fDefence, float fSlope)
    {
        float fShare = fSlope * (fAttack / fDefence - 1) + 0.5f;

        // If both values are 0, the division has no result. Then both sides are equally strong.
        return float.IsNaN(fShare) ? 0.5f : Math.Clamp(fShare, 0, 1);
    }

    /// <summary>Decides at random whether the town suggests the next stage when the player arrives.</summary>
    public static bool IsShowNextStageMsg() =>
        LocalRandom.Range(0f, 1f) <= Param(KQ_StatType.TryNextStage, 0, 0.2f, iExactCount: 1);

    /// <summary>
    /// Draws a share from the range of a row, such as 95 of 100. Returns 0 of 0 if the row has no range.
    /// </summary>
    private static (int Share, long Whole) DrawShare(KQ_StatType eFormula)
    {
        bool hasRange = eFormula is >= KQ_StatType.DI and <= KQ_StatType.ReflectDI;
        if (!hasRange || Params(eFormula) is not [var fMin, var fMax, var fWhole, ..] || (long)fWhole == 0)
            return (0, 0);

        return (KQ_Util.Random((int)fMin, (int)fMax), (long)fWhole);
    }

    private static T Bound<T>(KQ_StatType eFormula, T vValue)
        where T : INumber<T>
    {
        bool hasLimits = eFormula is >= KQ_StatType.DB and <= KQ_StatType.ReflectDB;
        if (!hasLimits || Params(eFormula) is not [var fUseMin, var fMin, var fUseMax, var fMax, ..])
            return vValue;

        if (fUseMin > 0)
            vValue = T.Max(vValue, T.CreateSaturating(fMin));
        return fUseMax > 0 ? T.Min(vValue, T.CreateSaturating(fMax)) : vValue;
    }
}
