namespace Orvane.Game;

/// <summary>A row of the formula table: how one stat is computed, or the parameters of one tuning value.</summary>
[ChartRow(KQ_ChartType.Formula)]
public partial class KQ_FormulaData : KQ_ChartData
{
    private const int m_iPartCount = 10;
    private const int m_iOptionRateSteps = 10000;
    private const string m_strOptionGrades = "CBAS";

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

    private float[] m_vEquipRate = new float[m_iPartCount];
    private float[] m_vOptionRate = new float[m_iPartCount];
    private float[]? m_vParam;
    private float m_fCharRate;
    private float m_fChemiRate;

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

    // The other stats (speeds, skill, reflect and crowd-control values) are always 0.
    private bool Computes =>
        (KQ_StatType)(a_iID - 1)
            is (>= KQ_StatType.AP and <= KQ_StatType.ExtraHP and not KQ_StatType.AS and not KQ_StatType.MS)
                or (>= KQ_StatType.pvpAP and <= KQ_StatType.pveDP);

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        byte btBasic = KQ_JSONCtrl.GetBYTE(vData, "btBasicStat", 0);
        m_eBasicSTAT = btBasic == 0 ? KQ_StatType.None : (KQ_StatType)(btBasic - 1);
        m_vParam = NullIfEmpty(ReadFloats(vData, "fParam", KQ_JSONCtrl.GetINT(vData, "iParamCount", 0)));
        m_vEquipRate = ReadFloats(vData, "fEquipRate", m_iPartCount);
        m_vOptionRate = ReadFloats(vData, "fOptionRate", m_iPartCount);
    }

    public virtual int CalcValue(float fBasic, float fRate, int iCoreLevel)
    {
        if (!Computes || m_vParam is not [var fOffset, var fSlope, ..])
            return 0;
        return Math.Max(1, (int)(fBasic * fRate * (KQ_CoreLevelData.GetLC(iCoreLevel) * fSlope + fOffset)));
    }

    public static KQ_FormulaData? GetFormulaData(KQ_StatType eFormula) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_FormulaData>(KQ_ChartType.Formula, (int)eFormula + 1);

    public static string GetStatTypename(KQ_StatType eType) =>
        (uint)eType < m_strStatName.Length ? m_strStatName[(int)eType] : "";

    public static string GetStatIcon(KQ_StatType eTYPE) =>
        KQ_FormulaDB.IsStat(eTYPE) ? GetFormulaData(eTYPE)?.m_strIcon ?? "" : "";

    public static string GetOptionRATEtoSTR(float fCurRate) =>
        m_strOptionGrades.Substring(GetOptionRATEtoINDEX(fCurRate), 1);

    public static int GetOptionRATEtoINDEX(float fCurRate)
    {
        if (
            Params(KQ_StatType.OptionRateLimit) is not [var fLimitC, var fLimitB, var fLimitA, ..]
            || !(fCurRate >= fLimitC)
        )
        {
            return 0;
        }
        if (fCurRate < fLimitB)
            return 1;
        // The third limit is the best ordinary draw, so it still belongs to "A".
        return fCurRate <= fLimitA ? 2 : 3;
    }

    /// <summary>Draws the rating of a new option. Three draws in a hundred may exceed the ordinary range.</summary>
    public static float GetOptionPerformanceRate()
    {
        if (Params(KQ_StatType.OptionPerforRate) is not [var fLow, var fHigh, ..])
            return 0;
        if (KQ_Util.Random(100) >= 3)
        {
            if (Params(KQ_StatType.OptionRateLimit) is not [_, _, var fOrdinary, ..])
                return 0;
            fHigh = fOrdinary;
        }
        return KQ_Util.Random((int)(fLow * m_iOptionRateSteps), (int)(fHigh * m_iOptionRateSteps) + 1)
            / (float)m_iOptionRateSteps;
    }

    public static float PickRANGE(KQ_StatType eFormula, float fValue) =>
        DrawShare(eFormula) is var (iShare, lWhole) ? iShare * fValue / lWhole : fValue;

    public static long PickRANGE(KQ_StatType eFormula, long lValue) =>
        DrawShare(eFormula) is var (iShare, lWhole) ? lValue * iShare / lWhole : lValue;

    public static float CheckBOUND(KQ_StatType eFormula, float fValue) => Bound(eFormula, fValue);

    public static long CheckBOUND(KQ_StatType eFormula, long lValue) => Bound(eFormula, lValue);

    /// <summary>Rolls a hit or a critical hit from the attacker's and the defender's level and basic value.</summary>
    public static bool CheckRATE(KQ_StatType eFormula, int iAL, float fBAL, int iDL, float fBDL)
    {
        if (
            iAL <= 0
            || eFormula is not (KQ_StatType.HR or KQ_StatType.CriticalHR)
            || Params(eFormula) is not [var fSlope, var fLeast, var fSpan, var fBasicShare, ..]
        )
        {
            return false;
        }
        float fRatio = (iAL - fBasicShare * fBAL) / (iDL - fBasicShare * fBDL);
        float fShare = fSlope * (fRatio - 1) + 0.5f;
        // Nothing against nothing is an even match, not a sure miss.
        fShare = float.IsNaN(fShare) ? 0.5f : Math.Clamp(fShare, 0, 1);
        return KQ_Util.Random(100) < (int)(fLeast + fShare * fSpan);
    }

    public static bool IsShowNextStageMsg() =>
        LocalRandom.Range(0f, 1f) <= Param(KQ_StatType.TryNextStage, 0, 0.2f, iExactCount: 1);

    private static (int Share, long Whole)? DrawShare(KQ_StatType eFormula)
    {
        if (
            eFormula is < KQ_StatType.DI or > KQ_StatType.ReflectDI
            || Params(eFormula) is not [var fMin, var fMax, var fWhole, ..]
            || (long)fWhole == 0
        )
        {
            return null;
        }
        return (KQ_Util.Random((int)fMin, (int)fMax), (long)fWhole);
    }

    private static T Bound<T>(KQ_StatType eFormula, T vValue)
        where T : INumber<T>
    {
        if (
            eFormula is < KQ_StatType.DB or > KQ_StatType.ReflectDB
            || Params(eFormula) is not [var fUseMin, var fMin, var fUseMax, var fMax, ..]
        )
        {
            return vValue;
        }
        if (fUseMin > 0)
            vValue = T.Max(vValue, T.CreateSaturating(fMin));
        return fUseMax > 0 ? T.Min(vValue, T.CreateSaturating(fMax)) : vValue;
    }
}
