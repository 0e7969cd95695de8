namespace Orvane.Game;

/// <summary>
/// Skill of a hero. It has a level for each of its stats. Active skills also have an overforce charge, which makes the
/// next use stronger. Passive skills have no class of their own.
/// </summary>
public class KQ_CharSkillBase : KQ_SkillBase
{
    public const string m_strSkillLevelKEY = "StatLevel";
    public const string m_strLearning = "Learning";

    /// <summary>Damage factor without an overforce charge.</summary>
    public const float m_fBasicMagnification = 1;

    public const float m_fFullChargingGaugeValue = 1;

    /// <summary>Passive skill that shortens the cooldown and the charging time of the ancient active skill.</summary>
    public const int m_iAncientCoolTimeSkillID = 1000005;

    private int[]? m_iSkillLevel;
    private bool m_isLearning;
    private bool m_isEquip;
    private KQ_CharSkillData? m_vCharSkillData;

    /// <summary>
    /// Levels of the stats in <see cref="KQ_SkillBaseData.a_eUseSTATs"/>, in the same order. Null without such stats.
    /// </summary>
    public int[]? a_iSkillLevel
    {
        get => m_iSkillLevel;
        set => m_iSkillLevel = value;
    }

    /// <summary>True once the hero has learned the skill.</summary>
    public bool a_IsLearning
    {
        get => m_isLearning;
        set => m_isLearning = value;
    }

    /// <summary>True if the player has put the skill into a slot. Always false for the ancient skill.</summary>
    public bool a_IsEquip
    {
        get => m_isEquip && !a_bAncient;
        set => m_isEquip = value;
    }
    public virtual KQ_CharSkillData? a_vCharSkillData => m_vCharSkillData;
    public override KQ_SkillBaseData? a_vSkillBaseData => m_vCharSkillData;
    public override bool a_bAncient => GetSkillGROUP() == KQ_SkillGroup.Active_Ancient;
    public override float a_fOverforceCoolTime => m_fOverforceCoolTime;

    /// <summary>
    /// Creates the skill of a table row. Returns null without a row, for a follow-up step of a series, and if the skill
    /// is of another class than <typeparamref name="T"/>.
    /// </summary>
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

    /// <summary>Returns the level of the stat with this index, or 0 if the skill has fewer stats.</summary>
    public virtual int GetSkillLevel(int iIndex)
    {
        var hasLevel = iIndex >= 0 && iIndex < m_iSkillLevel?.Length;
        return hasLevel ? m_iSkillLevel![iIndex] : 0;
    }

    /// <summary>
    /// Returns the core level from which a stat of the skill is calculated. It grows with the level of the stat.
    /// Returns 0 if the skill doesn't use the stat.
    /// </summary>
    public virtual int GetCoreLevel(KQ_StatType eType)
    {
        if (m_vCharSkillData == null)
            return 0;

        var iIndex = m_vCharSkillData.IndexOfSTAT(eType);
        if (iIndex == KQ_SkillBaseData.StatNotUsed)
            return 0;

        var iLevelsGained = GetSkillLevel(iIndex) - 1;
        return m_vCharSkillData.a_iCoreLevel + (int)m_vCharSkillData.a_fCoreINC * iLevelsGained;
    }

    public override int CalcSTAT(KQ_StatType eType)
    {
        var iCoreLevel = GetCoreLevel(eType);
        return iCoreLevel >= 1 ? CalcSTAT(eType, iCoreLevel) : 0;
    }

    public override float GetBASIC(KQ_StatType eType)
    {
        var isInTable = (uint)eType < (uint)KQ_StatType.BasicCount;
        return m_vCharSkillData != null && isInTable ? m_vCharSkillData.a_vSTATs[(int)eType] : base.GetBASIC(eType);
    }

    /// <summary>Returns how much of a stat formula's result the skill adds, or 0 if it doesn't use the stat.</summary>
    public override float GetStatRate(KQ_FormulaData? vFormula)
    {
        if (vFormula == null || m_vCharSkillData == null)
            return 0;

        // The formula table counts the stats from 1.
        var eStat = (KQ_StatType)(vFormula.a_iID - 1);
        var iIndex = m_vCharSkillData.IndexOfSTAT(eStat);
        return iIndex != KQ_SkillBaseData.StatNotUsed ? m_vCharSkillData.a_fSTATRates![iIndex] : 0;
    }

    public override KQ_SkillGroup GetSkillGROUP() => m_vCharSkillData?.a_eGroup ?? KQ_SkillGroup.None;

    public override bool CanBreak() => GetSkillGROUP() == KQ_SkillGroup.Basic || base.CanBreak();

    public override int GetFinisherID() => m_vCharSkillData?.a_iLastID ?? 0;

    public override bool IsReTARGET() => m_vCharSkillData?.a_bReTarget ?? false;

    public override bool NeedLastHIT() => m_vCharSkillData?.a_bNeedLastHIT ?? false;

    public override KQ_SkillBase? CreateNEXT(KQ_SkillBase? vHost) =>
        LinkNEXT(vHost, m_vCharSkillData?.a_iNextID ?? 0, iID =>
            KQ_CharSeriesSkill.CreateCharSeriesSkill(
                vHost,
                KQ_GlobalChartMGR.a_inst.GetData<KQ_CharSkillData>(KQ_ChartType.CharSkill, iID)
            )
        );

    /// <summary>Counts down the cooldown, except while the tutorial explains this skill.</summary>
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

    /// <summary>Starts the overforce charge from zero.</summary>
    public void ResetOverforceCoolTime() => m_fOverforceCoolTime = GetOverforceChargingTime();

    public override float GetOverforceChargingTime()
    {
        var fSeconds = m_vCharSkillData?.a_fOverforceChargingTime ?? 0;
        return a_bAncient ? ShortenAncient(fSeconds, Account.GetCharacterDB()) : fSeconds;
    }

    /// <summary>
    /// Returns the damage factor of the overforce charge. It is 1 until the charge reaches a minimum, then it rises
    /// with the charge. A full charge has a higher factor of its own.
    /// </summary>
    public override float GetOverforceRate()
    {
        if (m_vCharSkillData == null)
            return base.GetOverforceRate();

        m_fOverforceRate = CalcOverforceRate(m_vCharSkillData);
        return m_fOverforceRate;
    }

    /// <summary>
    /// Returns the damage factor of the overforce charge. The longer the player waits with the skill, the higher it
    /// gets.
    /// </summary>
    private float CalcOverforceRate(KQ_CharSkillData vRow)
    {
        var fSecondsUntilFull = m_fOverforceCoolTime;
        if (fSecondsUntilFull == 0)
            return vRow.a_fOverforceFinalRate;

        // The charge rises from 0 to 1, the value of a full gauge. Up to a minimum, the skill does its normal damage.
        var fCharge = m_fFullChargingGaugeValue - fSecondsUntilFull / GetOverforceChargingTime();
        var fMinimum = KQ_FormulaData.GetOverforceMinimum();
        if (fCharge <= fMinimum)
            return m_fBasicMagnification;

        return CalcPartialOverforceRate(vRow.a_fOverforceChargingRate, fCharge, fMinimum);
    }

    /// <summary>Reads the stat levels, and whether the skill has been learned, from the data of the service.</summary>
    public virtual void FromJSON(JsonNode? vData)
    {
        if (vData == null)
            return;

        m_iSkillLevel = CreateLevels(i => KQ_JSONCtrl.GetINT(vData, m_strSkillLevelKEY + i, iDefault: 1));
        m_isLearning = KQ_JSONCtrl.GetINT(vData, m_strLearning, 0) == 1;
    }

    /// <summary>
    /// Returns the stat levels, and whether the skill has been learned, as <see cref="FromJSON"/> reads them.
    /// </summary>
    public virtual JsonNode? ToJSON()
    {
        if (m_vCharSkillData == null)
            return null;

        var vData = JsonNode.Object();
        for (var i = 0; i < m_iSkillLevel?.Length; i++)
            KQ_JSONCtrl.Set(vData, m_strSkillLevelKEY + i, m_iSkillLevel[i]);

        KQ_JSONCtrl.Set(vData, m_strLearning, m_isLearning ? "1" : "0");
        return vData;
    }

    /// <summary>Returns the skill as a parameter of a web call, or null for a skill without a table row.</summary>
    public virtual JsonNode? ToAPI()
    {
        if (m_vCharSkillData == null)
            return null;

        // Messages to the service have numbers instead of the names of these columns.
        const string IdColumn = KQ_Constant.m_strV5;
        const string IsLearnedColumn = KQ_Constant.m_strV6;
        string[] vLevelColumns = [KQ_Constant.m_strV8, KQ_Constant.m_strV9, KQ_Constant.m_strV10];

        var vData = JsonNode.Object();
        KQ_JSONCtrl.SetString(vData, IdColumn, m_vCharSkillData.a_iID);
        KQ_JSONCtrl.SetString(vData, IsLearnedColumn, m_isLearning ? "1" : "0");
        for (var i = 0; i < vLevelColumns.Length; i++)
            KQ_JSONCtrl.SetString(vData, vLevelColumns[i], GetSkillLevel(i));

        return vData;
    }

    /// <summary>
    /// Shortens a cooldown or charging time of the ancient active skill if the hero has learned the passive skill for
    /// that.
    /// </summary>
    public static float ShortenAncient(float fTime, KQ_CharacterDB? vCharacter)
    {
        if (vCharacter?.FindSKILL(m_iAncientCoolTimeSkillID) is not KQ_CharSkillBase { a_IsLearning: true } vPassive)
            return fTime;

        var fPercentOff = vPassive.GetSkillLevel(iIndex: 0) * KQ_FormulaData.GetAncientFinalPassiveCoolTimeCOUNT();
        return fTime - fPercentOff * (fTime / 100);
    }

    /// <summary>
    /// Returns the damage factor of a charge between the minimum and full. It rises evenly up to the given rate.
    /// </summary>
    private static float CalcPartialOverforceRate(float fHighestRate, float fCharge, float fMinimum)
    {
        // Don't simplify: without the percentage, rounding would change the damage of some hits by a point.
        var fPercent = (fCharge - fMinimum) / (m_fFullChargingGaugeValue - fMinimum) * 100;
        return (fHighestRate - m_fBasicMagnification) * fPercent / 100 + m_fBasicMagnification;
    }

    /// <summary>Creates a level for each stat of the skill. Returns null if the skill has no stats.</summary>
    private int[]? CreateLevels(Func<int, int> vGetLevel)
    {
        var iStatCount = m_vCharSkillData?.a_eUseSTATs.Length ?? 0;
        return iStatCount > 0 ? [.. Enumerable.Range(0, iStatCount).Select(vGetLevel)] : null;
    }
}
