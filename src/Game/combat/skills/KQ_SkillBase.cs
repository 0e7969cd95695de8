namespace Orvane.Game;

/// <summary>
/// One skill that a unit holds: its cooldown, its reach, its animation blend and the steps of its series.
/// </summary>
public partial class KQ_SkillBase : KQ_FormulaDB
{
    public const int m_iMoveSkillID = 10000000;
    public const int m_iReturnSkillID = 11000000;
    public const int m_iDodgeSkillID = 20000000;

    protected float m_fReuseTime;
    protected int m_iBlendINDEX;
    protected float m_fOverforceCoolTime;
    protected float m_fOverforceRate = 1;
    private OrderedDictionary<int, KQ_SkillBase>? m_dicSERIES;
    private KQ_SkillBase? m_vNEXT;
    private bool m_bUseTutorial;

    public virtual bool a_bAncient => false;
    public virtual KQ_SkillBaseData? a_vSkillBaseData => null;

    /// <summary>Seconds of game time until the skill is ready.</summary>
    public virtual float a_fReuseTime => m_fReuseTime;

    /// <summary>Seconds of game time until the overforce charge is full.</summary>
    public virtual float a_fOverforceCoolTime => 0;

    public virtual bool a_bImmortal => a_vSkillBaseData?.a_bImmortal ?? false;
    public virtual int a_iID => a_vSkillBaseData?.a_iID ?? 0;
    public bool a_UseTutorial
    {
        get => m_bUseTutorial;
        set => m_bUseTutorial = value;
    }
    public OrderedDictionary<int, KQ_SkillBase>? a_dicSERIES => m_dicSERIES;

    /// <summary>Which blow of a repeating step comes next; any other step has only 0.</summary>
    public int a_iChainStep
    {
        get => Repeats ? m_iBlendINDEX : 0;
        set => m_iBlendINDEX = Repeats ? value : m_iBlendINDEX;
    }

    private int BlendCount => a_vSkillBaseData?.a_vBlends?.Length ?? 0;
    private bool Repeats => m_vNEXT == this;

    public static KQ_SkillBase? GetMoveSkill() =>
        Client.State<CommonSkills>().m_vMoveSkill ??= CreateCommon(m_iMoveSkillID);

    public static KQ_SkillBase? GetReturnSkill() =>
        Client.State<CommonSkills>().m_vReturnSkill ??= CreateCommon(m_iReturnSkillID);

    public static int GetDodgeSkillID() => m_iDodgeSkillID;

    public static KQ_SkillBase? FindCommonSKILL(int iID) =>
        iID switch
        {
            m_iMoveSkillID => GetMoveSkill(),
            m_iReturnSkillID => GetReturnSkill(),
            _ => null,
        };

    public virtual OrderedDictionary<int, int>? GetGrabBlends() => a_vSkillBaseData?.a_dicGrabBlends;

    public virtual KQ_SkillGroup GetSkillGROUP() => KQ_SkillGroup.None;

    public virtual KQ_ElementType GetElementType() => a_vSkillBaseData?.a_eElementType ?? KQ_ElementType.None;

    public virtual KQ_RelationType GetTargetType() => a_vSkillBaseData?.a_eTargetType ?? KQ_RelationType.none;

    public virtual KQ_SkillType GetSkillType() => a_vSkillBaseData?.a_eType ?? KQ_SkillType.passive;

    public virtual int GetHostSkillID() => a_iID;

    public virtual int GetLastID() => 0;

    public virtual int GetSKILLID() => a_vSkillBaseData?.a_iID ?? 0;

    public virtual int GetAnimState() => a_vSkillBaseData?.a_iAnimID ?? -1;

    public virtual int GetGrabCount() => a_vSkillBaseData?.a_iGrabCount ?? 0;

    public virtual bool IsReturnSKILL() => a_iID == m_iReturnSkillID;

    public virtual bool IsRunToSKILL() => a_iID == m_iMoveSkillID;

    public virtual bool IsMoveSKILL() => a_iID is m_iMoveSkillID or m_iReturnSkillID;

    public virtual bool IsAdvSKILL() =>
        GetSkillGROUP() is KQ_SkillGroup.TakeDown or KQ_SkillGroup.AirBorne or KQ_SkillGroup.Stun;

    public virtual bool IsFixDIR() => a_vSkillBaseData?.a_bFixDIR ?? false;

    public virtual bool IsReTARGET() => false;

    public virtual bool NeedLastHIT() => false;

    public virtual float GetDirCosMAX() => a_vSkillBaseData?.a_fDirCosMAX ?? 0;

    public virtual float GetDirCosMIN() => a_vSkillBaseData?.a_fDirCosMIN ?? 0;

    public virtual float GetDirWeight() => a_vSkillBaseData?.a_fDirWeight ?? 0;

    public virtual float GetReviseMIN() => 0;

    public virtual float GetReviseMAX() => 0;

    public virtual float GetRangeMIN() => 0;

    public virtual float GetRangeMAX() => 0;

    public virtual float GetReuseTime(KQ_UnitBase? vUnit) => 0;

    public virtual float GetOverforceChargingTime() => 0;

    public virtual float GetOverforceRate() => 1;

    public virtual float GetDelay() => 0;

    public virtual int GetRate() => 0;

    public virtual bool CanBreak() => IsMoveSKILL();

    public virtual bool IsReady() => !(m_fReuseTime > 0);

    public virtual bool CheckDIR(Vector3 vUnitDIR, Vector3 vTargetDIR)
    {
        float fCos = Math.Clamp(Vector3.Dot(vUnitDIR, vTargetDIR), -1, 1);
        return fCos >= GetDirCosMIN() && fCos <= GetDirCosMAX();
    }

    public virtual void Invoke(KQ_UnitBase? vUnit) => StartCoolTime(GetReuseTime(vUnit));

    /// <summary>Holds the skill back for the time that follows every use of an ancient skill.</summary>
    public virtual void AncientGroupTime() =>
        StartCoolTime(Math.Max(m_fReuseTime, KQ_FormulaData.GetAncientSkillGroupCoolTime()));

    /// <summary>Holds an ancient skill back at the start of a stage.</summary>
    public virtual void AncinetFirstReuseTime() => StartCoolTime(KQ_FormulaData.GetAncientSkillAheadCoolTime());

    public virtual float ResetCoolTime() => m_fReuseTime = 0;

    public virtual void Update() => UpdateTime();

    public virtual void UpdateTime()
    {
        if (m_fReuseTime > 0)
            m_fReuseTime -= KQ_TimeMGR.a_inst.a_fDelta;
        if (m_fReuseTime < 0)
        {
            m_fReuseTime = 0;
            m_fOverforceCoolTime = GetOverforceChargingTime();
        }
    }

    public virtual void InitBlend()
    {
        if (BlendCount > 0)
            m_iBlendINDEX = Repeats ? 0 : KQ_Util.Random(BlendCount);
    }

    public virtual int GetBlend()
    {
        if (a_vSkillBaseData?.a_vBlends is not { } vBlends)
            return 0;
        if (m_iBlendINDEX >= vBlends.Length)
            m_iBlendINDEX = 0;
        return vBlends[m_iBlendINDEX];
    }

    public virtual float GetBlendRate() =>
        a_vSkillBaseData?.a_vBlendRates is { } vRates && m_iBlendINDEX < vRates.Length ? vRates[m_iBlendINDEX] : 0;

    /// <summary>The step that follows when this one ends. A repeating step plays each of its blends once.</summary>
    public virtual KQ_SkillBase? GetNextSKILL()
    {
        if (BlendCount == 0)
            return Repeats ? null : m_vNEXT;
        m_iBlendINDEX = Repeats ? m_iBlendINDEX + 1 : KQ_Util.Random(BlendCount);
        if (m_iBlendINDEX < BlendCount)
            return m_vNEXT;
        m_iBlendINDEX = 0;
        return null;
    }

    public virtual bool HasSERIES(KQ_SkillBase? vHost, int iID) =>
        vHost != null && (vHost.a_iID == iID || vHost.m_dicSERIES?.ContainsKey(iID) == true);

    public virtual void RegSERIES(KQ_SkillBase? vHost, KQ_SkillBase? vSeries)
    {
        if (vHost != null && vSeries != null && !HasSERIES(vHost, vSeries.a_iID))
            (vHost.m_dicSERIES ??= []).Add(vSeries.a_iID, vSeries);
    }

    public virtual void InitSERIES()
    {
        var vLatest = this;
        while (vLatest != null)
            vLatest = vLatest.CreateNEXT(this);
    }

    public virtual KQ_SkillBase? CreateNEXT(KQ_SkillBase? vHost) => null;

    /// <summary>
    /// Links the step with the given id behind this one and answers it; none when the chain ends or repeats here.
    /// </summary>
    protected KQ_SkillBase? LinkNEXT(KQ_SkillBase? vHost, int iNextID, Func<int, KQ_SkillBase?> vCreateStep)
    {
        if (vHost == null || iNextID <= 0)
            return null;
        if (iNextID == a_iID)
        {
            m_vNEXT = this;
            return null;
        }
        if (HasSERIES(vHost, iNextID))
            return null;
        m_vNEXT = vCreateStep(iNextID);
        RegSERIES(vHost, m_vNEXT);
        return m_vNEXT;
    }

    private static KQ_SkillBase? CreateCommon(int iID) =>
        KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(
            KQ_GlobalChartMGR.a_inst.GetData<KQ_CharSkillData>(KQ_ChartType.CharSkill, iID)
        );

    private void StartCoolTime(float fSeconds)
    {
        m_fReuseTime = fSeconds;
        m_fOverforceCoolTime = 0;
    }

    private sealed class CommonSkills
    {
        public KQ_SkillBase? m_vMoveSkill;
        public KQ_SkillBase? m_vReturnSkill;
    }
}
