namespace Orvane.Game;

/// <summary>
/// A player's skill, with a level for each stat it uses and the overforce charge. Passive skills are of this very
/// class.
/// </summary>
public class KQ_CharSkillBase : KQ_SkillBase
{
    public const string m_strSkillLevelKEY = "StatLevel";
    public const string m_strLearning = "Learning";
    public const float m_fBasicMagnification = 1;
    public const float m_fFullChargingGaugeValue = 1;

    /// <summary>The ancient passive that shortens the cooldown and the charge of the ancient active skill.</summary>
    public const int m_iAncientCoolTimeSkillID = 1000005;

    private int[]? m_iSkillLevel;
    private bool m_isLearning;
    private bool m_isEquip;
    private KQ_CharSkillData? m_vCharSkillData;

    public int[]? a_iSkillLevel
    {
        get => m_iSkillLevel;
        set => m_iSkillLevel = value;
    }
    public bool a_IsLearning
    {
        get => m_isLearning;
        set => m_isLearning = value;
    }
    public bool a_IsEquip
    {
        get => m_isEquip && !a_bAncient;
        set => m_isEquip = value;
    }
    public virtual KQ_CharSkillData? a_vCharSkillData => m_vCharSkillData;
    public override KQ_SkillBaseData? a_vSkillBaseData => m_vCharSkillData;
    public override bool a_bAncient => GetSkillGROUP() == KQ_SkillGroup.Active_Ancient;
    public override float a_fOverforceCoolTime => m_fOverforceCoolTime;

    public static T? CreateSkill<T>(KQ_CharSkillData? vData)
        where T : KQ_CharSkillBase
    {
        var vSkill = vData?.a_eType switch
        {
            null or KQ_SkillType.series => null,
            KQ_SkillType.item => new KQ_ItemSkill(),
            KQ_SkillType.active => new KQ_ActiveSkill(),
            _ => new KQ_CharSkillBase(),
        };
        vSkill?.Initialize(vData);
        return vSkill as T;
    }

    public virtual void Initialize(KQ_CharSkillData? vData)
    {
        m_vCharSkillData = vData;
        m_iSkillLevel = CreateLevels(_ => 1);
        m_isLearning = vData?.a_IsLearning ?? false;
        InitSERIES();
        InitBlend();
    }

    public virtual int GetSkillLevel(int iIndex) =>
        iIndex >= 0 && iIndex < m_iSkillLevel?.Length ? m_iSkillLevel[iIndex] : 0;

    public virtual int GetCoreLevel(KQ_StatType eType) =>
        m_vCharSkillData?.IndexOfSTAT(eType) is >= 0 and int iIndex
            ? m_vCharSkillData.a_iCoreLevel + (int)m_vCharSkillData.a_fCoreINC * (GetSkillLevel(iIndex) - 1)
            : 0;

    public override int CalcSTAT(KQ_StatType eType) =>
        GetCoreLevel(eType) is >= 1 and var iCoreLevel ? CalcSTAT(eType, iCoreLevel) : 0;

    public override float GetBASIC(KQ_StatType eType) =>
        m_vCharSkillData != null && (uint)eType < (uint)KQ_StatType.BasicCount
            ? m_vCharSkillData.a_vSTATs[(int)eType]
            : base.GetBASIC(eType);

    public override float GetStatRate(KQ_FormulaData? vFormula) =>
        vFormula != null && m_vCharSkillData?.IndexOfSTAT((KQ_StatType)(vFormula.a_iID - 1)) is >= 0 and int iIndex
            ? m_vCharSkillData.a_fSTATRates![iIndex]
            : 0;

    public override KQ_SkillGroup GetSkillGROUP() => m_vCharSkillData?.a_eGroup ?? KQ_SkillGroup.None;

    public override bool CanBreak() => GetSkillGROUP() == KQ_SkillGroup.Basic || base.CanBreak();

    public override int GetLastID() => m_vCharSkillData?.a_iLastID ?? 0;

    public override bool IsReTARGET() => m_vCharSkillData?.a_bReTarget ?? false;

    public override bool NeedLastHIT() => m_vCharSkillData?.a_bNeedLastHIT ?? false;

    public override KQ_SkillBase? CreateNEXT(KQ_SkillBase? vHost) =>
        LinkNEXT(vHost, m_vCharSkillData?.a_iNextID ?? 0, iID =>
            KQ_CharSeriesSkill.CreateCharSeriesSkill(
                vHost,
                KQ_GlobalChartMGR.a_inst.GetData<KQ_CharSkillData>(KQ_ChartType.CharSkill, iID)
            )
        );

    public override void Update()
    {
        if (!a_UseTutorial)
            base.Update();
    }

    public override void UpdateTime()
    {
        base.UpdateTime();
        if (m_fOverforceCoolTime > 0)
            m_fOverforceCoolTime = Math.Max(0, m_fOverforceCoolTime - KQ_TimeMGR.a_inst.a_fDelta);
    }

    public void ResetOverforceCoolTime() => m_fOverforceCoolTime = GetOverforceChargingTime();

    public override float GetOverforceChargingTime()
    {
        float fTime = m_vCharSkillData?.a_fOverforceChargingTime ?? 0;
        return a_bAncient ? ShortenAncient(fTime, Account.GetCharacterDB()) : fTime;
    }

    /// <summary>
    /// The damage multiplier: 1 up to a threshold, then rising with the charge, and the final rate once it is full.
    /// </summary>
    public override float GetOverforceRate()
    {
        if (m_vCharSkillData == null)
            return base.GetOverforceRate();
        if (m_fOverforceCoolTime == 0)
            return m_fOverforceRate = m_vCharSkillData.a_fOverforceFinalRate;
        float fThreshold = KQ_FormulaData.Params(KQ_StatType.OverForceMinimumDB) is [var fFirst, ..] ? fFirst : 0;
        float fCharged = m_fFullChargingGaugeValue - m_fOverforceCoolTime / GetOverforceChargingTime();
        if (fCharged < fThreshold)
        {
            m_fOverforceRate = m_fBasicMagnification;
        }
        else if (fCharged > fThreshold)
        {
            // The detour over per cent decides the last digit.
            float fPercent = (fCharged - fThreshold) / (m_fFullChargingGaugeValue - fThreshold) * 100;
            m_fOverforceRate =
                (m_vCharSkillData.a_fOverforceChargingRate - m_fBasicMagnification) * fPercent / 100
                + m_fBasicMagnification;
        }
        return m_fOverforceRate;
    }

    public virtual void FromJSON(JsonNode? vData)
    {
        if (vData != null)
        {
            m_iSkillLevel = CreateLevels(i => KQ_JSONCtrl.GetINT(vData, m_strSkillLevelKEY + i, 1));
            m_isLearning = KQ_JSONCtrl.GetINT(vData, m_strLearning, 0) == 1;
        }
    }

    public virtual JsonNode? ToJSON()
    {
        if (m_vCharSkillData == null)
            return null;
        var vData = JsonNode.Object();
        for (int i = 0; i < m_iSkillLevel?.Length; i++)
            KQ_JSONCtrl.Set(vData, m_strSkillLevelKEY + i, m_iSkillLevel[i]);
        KQ_JSONCtrl.Set(vData, m_strLearning, m_isLearning ? "1" : "0");
        return vData;
    }

    public virtual JsonNode? ToAPI()
    {
        if (m_vCharSkillData == null)
            return null;
        var vData = JsonNode.Object();
        KQ_JSONCtrl.SetString(vData, KQ_Constant.m_strV5, m_vCharSkillData.a_iID);
        KQ_JSONCtrl.SetString(vData, KQ_Constant.m_strV6, m_isLearning ? "1" : "0");
        KQ_JSONCtrl.SetString(vData, KQ_Constant.m_strV8, GetSkillLevel(0));
        KQ_JSONCtrl.SetString(vData, KQ_Constant.m_strV9, GetSkillLevel(1));
        KQ_JSONCtrl.SetString(vData, KQ_Constant.m_strV10, GetSkillLevel(2));
        return vData;
    }

    /// <summary>A time of the ancient active skill after the cut that the character's ancient passive gives.</summary>
    public static float ShortenAncient(float fTime, KQ_CharacterDB? vCharacter) =>
        vCharacter?.FindSKILL(m_iAncientCoolTimeSkillID) is KQ_CharSkillBase { a_IsLearning: true } vPassive
            ? fTime + vPassive.GetSkillLevel(0) * KQ_FormulaData.GetAncientFinalPassiveCoolTimeCOUNT() * (fTime / -100)
            : fTime;

    private int[]? CreateLevels(Func<int, int> vLevelAt) =>
        m_vCharSkillData?.a_eUseSTATs.Length is > 0 and int iCount
            ? [.. Enumerable.Range(0, iCount).Select(vLevelAt)]
            : null;
}
