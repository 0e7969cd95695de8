namespace Orvane.Game;

/// <summary>
/// Base class of all skills of a unit. It has the cooldown, the range, the animation and the follow-up steps.
/// </summary>
/// <remarks>
/// A skill can begin a series: when one step ends, the next one may follow. A step whose next step is itself is an
/// attack chain. Each attack of the chain plays the next animation of the skill.
/// </remarks>
public partial class KQ_SkillBase : KQ_FormulaDB
{
    /// <summary>Common skill that runs to another unit.</summary>
    public const int m_iMoveSkillID = 10000000;

    /// <summary>Common skill that goes back to the unit's base position, or to the unit that it follows.</summary>
    public const int m_iReturnSkillID = 11000000;

    /// <summary>Stands for a dodge in messages to the room. No skill has this ID.</summary>
    public const int m_iDodgeSkillID = 20000000;

    protected float m_fReuseTime;

    /// <summary>Index of the current animation in <see cref="KQ_SkillBaseData.a_vBlends"/>.</summary>
    protected int m_iBlendINDEX;

    protected float m_fOverforceCoolTime;
    protected float m_fOverforceRate = 1;
    private OrderedDictionary<int, KQ_SkillBase>? m_dicSERIES;
    private KQ_SkillBase? m_vNEXT;
    private bool m_bUseTutorial;

    /// <summary>True for the skill of the ancient set. It hits through all protection.</summary>
    public virtual bool a_bAncient => false;

    public virtual KQ_SkillBaseData? a_vSkillBaseData => null;

    /// <summary>Seconds of cooldown that are left.</summary>
    public virtual float a_fReuseTime => m_fReuseTime;

    /// <summary>Seconds until the overforce charge is full. 0 during the cooldown, before the charge begins.</summary>
    public virtual float a_fOverforceCoolTime => 0;

    /// <summary>True if only ancient skills can hit the unit while it uses this skill.</summary>
    public virtual bool a_bImmortal => a_vSkillBaseData?.a_bImmortal ?? false;

    public virtual int a_iID => a_vSkillBaseData?.a_iID ?? 0;

    /// <summary>True while the tutorial explains this skill. The cooldown stands still then.</summary>
    public bool a_UseTutorial
    {
        get => m_bUseTutorial;
        set => m_bUseTutorial = value;
    }

    /// <summary>Follow-up steps of this skill by their ID. Null without any.</summary>
    public OrderedDictionary<int, KQ_SkillBase>? a_dicSERIES => m_dicSERIES;

    /// <summary>
    /// Index of the next attack of an attack chain. Always 0 for other skills, which ignore new values.
    /// </summary>
    public int a_iChainStep
    {
        get => IsAttackChain ? m_iBlendINDEX : 0;
        set
        {
            if (IsAttackChain)
                m_iBlendINDEX = value;
        }
    }

    private int BlendCount => a_vSkillBaseData?.a_vBlends?.Length ?? 0;

    private bool IsAttackChain => m_vNEXT == this;

    public static KQ_SkillBase? GetMoveSkill() =>
        Client.State<CommonSkills>().m_vMoveSkill ??= CreateCommonSkill(m_iMoveSkillID);

    public static KQ_SkillBase? GetReturnSkill() =>
        Client.State<CommonSkills>().m_vReturnSkill ??= CreateCommonSkill(m_iReturnSkillID);

    public static int GetDodgeSkillID() => m_iDodgeSkillID;

    /// <summary>Returns the skill if all units share it, otherwise null.</summary>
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

    /// <summary>Returns which units the skill can target. None means the user of the skill.</summary>
    public virtual KQ_RelationType GetTargetType() => a_vSkillBaseData?.a_eTargetType ?? KQ_RelationType.none;

    public virtual KQ_SkillType GetSkillType() => a_vSkillBaseData?.a_eType ?? KQ_SkillType.passive;

    /// <summary>Returns the ID of the first skill of the series, as the unit's record knows it.</summary>
    public virtual int GetHostSkillID() => a_iID;

    /// <summary>
    /// Returns the ID of the skill that can follow the last attack of an attack chain, or 0. It is the skill of a
    /// weapon.
    /// </summary>
    public virtual int GetFinisherID() => 0;

    /// <summary>Returns the ID of the table row. For a follow-up step, this is the row of the first skill.</summary>
    public virtual int GetSKILLID() => a_vSkillBaseData?.a_iID ?? 0;

    public virtual int GetAnimState() => a_vSkillBaseData?.a_iAnimID ?? KQ_AnimatableUnit.m_iAnimNone;

    /// <summary>Returns in how many ways at most the skill can grab a target. 0 if it never grabs.</summary>
    public virtual int GetGrabCount() => a_vSkillBaseData?.a_iGrabCount ?? 0;

    public virtual bool IsReturnSKILL() => a_iID == m_iReturnSkillID;

    public virtual bool IsRunToSKILL() => a_iID == m_iMoveSkillID;

    public virtual bool IsMoveSKILL() => a_iID is m_iMoveSkillID or m_iReturnSkillID;

    /// <summary>
    /// Returns true for a strong skill. While the hero has enough health, automatic play uses it on worthy targets
    /// only.
    /// </summary>
    public virtual bool IsAdvSKILL() =>
        GetSkillGROUP() is KQ_SkillGroup.TakeDown or KQ_SkillGroup.AirBorne or KQ_SkillGroup.Stun;

    /// <summary>Returns true if the unit cannot turn during the skill.</summary>
    public virtual bool IsFixDIR() => a_vSkillBaseData?.a_bFixDIR ?? false;

    /// <summary>Returns true if the skill looks for another target than the step before it.</summary>
    public virtual bool IsReTARGET() => false;

    /// <summary>Returns true if the skill can only target units that the step before it has hit.</summary>
    public virtual bool NeedLastHIT() => false;

    public virtual float GetDirCosMAX() => a_vSkillBaseData?.a_fDirCosMAX ?? 0;

    public virtual float GetDirCosMIN() => a_vSkillBaseData?.a_fDirCosMIN ?? 0;

    public virtual float GetDirWeight() => a_vSkillBaseData?.a_fDirWeight ?? 0;

    /// <summary>Returns how many metres further than the minimum range a retreating unit goes.</summary>
    public virtual float GetReviseMIN() => 0;

    /// <summary>Returns how many metres closer than the maximum range an approaching unit goes.</summary>
    public virtual float GetReviseMAX() => 0;

    public virtual float GetRangeMIN() => 0;

    public virtual float GetRangeMAX() => 0;

    public virtual float GetReuseTime(KQ_UnitBase? vUnit) => 0;

    public virtual float GetOverforceChargingTime() => 0;

    public virtual float GetOverforceRate() => 1;

    /// <summary>
    /// Returns the seconds for which the AI waits after the use of this skill, in addition to its usual delay.
    /// </summary>
    public virtual float GetDelay() => 0;

    /// <summary>Returns the weight of the skill when the AI draws one of the skills that are ready.</summary>
    public virtual int GetRate() => 0;

    /// <summary>Returns true if another skill or a movement can interrupt this one.</summary>
    public virtual bool CanBreak() => IsMoveSKILL();

    public virtual bool IsReady() => m_fReuseTime <= 0;

    /// <summary>
    /// Returns true if a target in the second direction is within the skill's angle around the first one.
    /// </summary>
    public virtual bool CheckDIR(Vector3 vUnitDIR, Vector3 vTargetDIR)
    {
        var fCos = Math.Clamp(Vector3.Dot(vUnitDIR, vTargetDIR), -1, 1);
        return fCos >= GetDirCosMIN() && fCos <= GetDirCosMAX();
    }

    /// <summary>Starts the cooldown. Called when a unit uses the skill.</summary>
    public virtual void Invoke(KQ_UnitBase? vUnit) => StartCoolTime(GetReuseTime(vUnit));

    /// <summary>Starts the short cooldown that all skills of a hero get when the hero uses an ancient skill.</summary>
    public virtual void AncientGroupTime() =>
        StartCoolTime(Math.Max(m_fReuseTime, KQ_FormulaData.GetAncientSkillGroupCoolTime()));

    /// <summary>Starts the cooldown that an ancient skill has at the beginning of a stage.</summary>
    public virtual void AncinetFirstReuseTime() => StartCoolTime(KQ_FormulaData.GetAncientSkillAheadCoolTime());

    public virtual float ResetCoolTime() => m_fReuseTime = 0;

    public virtual void Update() => UpdateTime();

    /// <summary>Counts down the cooldown. When it ends, the overforce charge begins.</summary>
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

    /// <summary>Selects the first animation of an attack chain, or a random animation of any other skill.</summary>
    public virtual void InitBlend()
    {
        if (BlendCount > 0)
            m_iBlendINDEX = IsAttackChain ? 0 : KQ_Util.Random(BlendCount);
    }

    /// <summary>Returns the number by which the animator knows the current animation of the skill.</summary>
    public virtual int GetBlend()
    {
        if (a_vSkillBaseData?.a_vBlends is not { } vBlends)
            return 0;

        if (m_iBlendINDEX >= vBlends.Length)
            m_iBlendINDEX = 0;

        return vBlends[m_iBlendINDEX];
    }

    /// <summary>Returns the damage factor of the current animation.</summary>
    public virtual float GetBlendRate()
    {
        var vRates = a_vSkillBaseData?.a_vBlendRates;
        return vRates != null && m_iBlendINDEX < vRates.Length ? vRates[m_iBlendINDEX] : 0;
    }

    /// <summary>Moves on to the next step of the series, and returns it. Returns null at the end.</summary>
    public virtual KQ_SkillBase? GetNextSKILL() => IsAttackChain ? MoveToNextAttack() : MoveToNextStep();

    /// <summary>
    /// An attack chain is a single skill with several animations. It follows itself until all of them have been played.
    /// </summary>
    private KQ_SkillBase? MoveToNextAttack()
    {
        m_iBlendINDEX++;
        if (m_iBlendINDEX < BlendCount)
            return this;

        m_iBlendINDEX = 0;
        return null;
    }

    private KQ_SkillBase? MoveToNextStep()
    {
        // The next use of this step shows another animation.
        if (BlendCount > 0)
            m_iBlendINDEX = KQ_Util.Random(BlendCount);

        return m_vNEXT;
    }

    /// <summary>Returns true if the ID belongs to the first skill of a series or to one of its steps.</summary>
    public virtual bool HasSERIES(KQ_SkillBase? vHost, int iID)
    {
        if (vHost == null)
            return false;

        return vHost.a_iID == iID || vHost.m_dicSERIES?.ContainsKey(iID) == true;
    }

    /// <summary>Adds a step to the series of the first skill, unless it is in there already.</summary>
    public virtual void RegSERIES(KQ_SkillBase? vHost, KQ_SkillBase? vSeries)
    {
        if (vHost == null || vSeries == null || HasSERIES(vHost, vSeries.a_iID))
            return;

        vHost.m_dicSERIES ??= [];
        vHost.m_dicSERIES.Add(vSeries.a_iID, vSeries);
    }

    /// <summary>Creates all follow-up steps of this skill.</summary>
    public virtual void InitSERIES()
    {
        var vLastStep = this;
        while (vLastStep != null)
            vLastStep = vLastStep.CreateNEXT(this);
    }

    /// <summary>Creates the step after this one. Returns null if the series ends here.</summary>
    /// <param name="vHost">First skill of the series.</param>
    public virtual KQ_SkillBase? CreateNEXT(KQ_SkillBase? vHost) => null;

    /// <summary>
    /// Creates the step after this one. Returns null if the series ends here, or if this step follows itself.
    /// </summary>
    /// <param name="vHost">First skill of the series.</param>
    /// <param name="iNextID">Id of the next step, or 0 if this is the last one.</param>
    protected KQ_SkillBase? LinkNEXT(KQ_SkillBase? vHost, int iNextID, Func<int, KQ_SkillBase?> vCreateStep)
    {
        if (vHost == null || iNextID <= 0)
            return null;

        // A step that follows itself is an attack chain. It needs no new step.
        if (iNextID == a_iID)
        {
            m_vNEXT = this;
            return null;
        }

        // A step that is in the series already would make it endless. So the series ends here.
        var isInSeries = HasSERIES(vHost, iNextID);
        if (isInSeries)
            return null;

        m_vNEXT = vCreateStep(iNextID);
        RegSERIES(vHost, m_vNEXT);
        return m_vNEXT;
    }

    private static KQ_SkillBase? CreateCommonSkill(int iID)
    {
        var vRow = KQ_GlobalChartMGR.a_inst.GetData<KQ_CharSkillData>(KQ_ChartType.CharSkill, iID);
        return KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(vRow);
    }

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
