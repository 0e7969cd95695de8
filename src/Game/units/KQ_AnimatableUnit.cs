namespace Orvane.Game;

/// <summary>A unit that plays animations, and that a stick or its own AI makes use skills.</summary>
public partial class KQ_AnimatableUnit : KQ_UnitBase
{
    /// <summary>Seconds for which it remembers the skill that hit it.</summary>
    public const float m_fLastHitDelay = 2;

    /// <summary>The top of the skeleton that mesh packs are bound to.</summary>
    public SceneObject? m_vRootBone;

    /// <summary>What it may say: texts or their keys.</summary>
    public string[]? m_vSpeechList;

    /// <summary>Marks the place that automatic play returns to.</summary>
    public SceneObject? m_vFixLocation;

    /// <summary>Plays the cutscenes that its clips ask for.</summary>
    public KQ_CutsceneCtrl? m_vCutsceneCtrl;

    private readonly Action m_vCancel;
    private readonly Action m_vCheckSkillBreak;
    private SceneObject? m_vFixLocationOBJ;
    private int m_iLastHitSKILL;
    private int m_iLastHitUNIT;
    private float m_fLastHitTIME;

    public KQ_AnimatableUnit() => (m_vCancel, m_vCheckSkillBreak) = (RequestCancel, DoCheckSkillBreak);

    public override int a_iLastHitSKILL => m_iLastHitSKILL;

    public override int a_iLastHitUNIT => m_iLastHitUNIT;

    public KQ_CutsceneCtrl? a_vCutsceneCtrl
    {
        get => m_vCutsceneCtrl.OrNull();
        set => m_vCutsceneCtrl = value;
    }

    public bool a_IsFixLoaction => m_vFixLocationOBJ.Exists();

    private bool ShowsNothingOverhead =>
        m_bIsSpawnANI || m_iActiveAnimState is m_iAnimGrabHit or m_iAnimDie or m_iAnimDead;

    public override void ResetDB(
        KQ_UnitBaseDB? vDB,
        KQ_SpawnData? vSpawn,
        Vector3 vBasePOS,
        Vector3 vPOS,
        Vector3 vROT,
        int iSpawnAnimID,
        int iSpawnBlend
    )
    {
        base.ResetDB(vDB, vSpawn, vBasePOS, vPOS, vROT, iSpawnAnimID, iSpawnBlend);
        vDB?.ResetSKILLs(0);
        ResetAnimation(iSpawnAnimID, iSpawnBlend);
        OnPostUPDATE();
    }

    public override void OnPreUPDATE()
    {
        base.OnPreUPDATE();
        UpdateSKILLs();
        AwaitEcho();
        UpdateAnimation();
        KeepSkills();
        if ((m_fOpenChainTIME -= Time.Delta) <= 0)
            m_vOpenChain = null;

        // A dodge that cannot happen now must not happen later, when nobody wants it any more.
        m_vNetstick.ResetTouched(KQ_JoyCMD.Dodge);
    }

    public override void OnUPDATE()
    {
        base.OnUPDATE();
        UpdateGrabTarget();
    }

    public override void OnPostUPDATE()
    {
        base.OnPostUPDATE();
        if (m_iCurAnimState != m_iActiveAnimState)
        {
            SetAnimState(m_iCurAnimState);
            SetBlend(m_iCurBlend);
        }

        if (m_bCurBlock && Time.Now > m_fBlockedUntil)
            ReleaseBLOCK();

        SetBlock(m_bCurBlock);
    }

    public override void OnLateUPDATE()
    {
        base.OnLateUPDATE();
        UpdateActiveAnimState();
        if (m_bPastBreak)
            DoCheckSkillBreak();

        LateUpdateGrab();
        UpdateLastHIT();
        if (m_vDynamicGaugeCtrl.OrNull() is { } vPlate)
        {
            var bShown = !IsDie() && CanRenderDynamicCtrl();
            vPlate.a_vActiveGauge = bShown;
            vPlate.a_vActiveSymbol = bShown;
            vPlate.a_vActiveGuildInfo = !IsDie() && CanRenderDynamicGuildInfo();
        }
    }

    public override bool CanControl() => CanControl(m_iActiveAnimState) && CanControl(m_iLazeAnimState);

    public virtual bool CanControl(int iAnimState) =>
        iAnimState is not (m_iAnimGrab or m_iAnimGrabHit) && !m_bIsSpawnANI && base.CanControl();

    public override bool IsDead() => Plays(m_iAnimDie) || Plays(m_iAnimDead) || base.IsDead();

    public override bool CanAttack() => !Plays(m_iAnimGrab) && !m_bIsSpawnANI && base.CanAttack();

    /// <summary>Whoever lands can be attacked in a moment.</summary>
    internal bool IsLanding => m_bIsSpawnANI && base.CanAttack();

    /// <summary>While it holds somebody only an ancient skill reaches it.</summary>
    public override bool CanDefend(bool bAncient) =>
        Plays(m_iAnimGrab) ? bAncient && !IsDie() : base.CanDefend(bAncient);

    public override bool CanRevPOS() => !Plays(m_iAnimGrab) && !Plays(m_iAnimGrabHit) && base.CanRevPOS();

    public override bool CanAttachDamageCtrl() => !Plays(m_iAnimGrabHit) && base.CanAttachDamageCtrl();

    public override bool CanRenderDynamicCtrl() =>
        !ShowsNothingOverhead
        && (m_eUnitTYPE != KQ_UnitType.Char || HostStage.OrNull()?.GetType() == typeof(KQ_PlayUI))
        && base.CanRenderDynamicCtrl();

    public override bool CanRenderDynamicGuildInfo() => !ShowsNothingOverhead && base.CanRenderDynamicGuildInfo();

    public override bool DoDIE() => m_iCurAnimState != m_iAnimDie && ResetAnimation(m_iAnimDie, m_iBlendNone);

    /// <summary>Its dying is over.</summary>
    public virtual void OnDEAD() => OnLEAVE(false);

    /// <summary>A heavy blow throws it even when it misses; a light one does not stop a basic attack.</summary>
    public override DamageResult CheckAnimHit(int iAnimHit, DamageResult eDefault) =>
        iAnimHit switch
        {
            m_iAnimPowerHit => DamageResult.Success,
            m_iAnimHit when eDefault != DamageResult.Miss && Plays(m_iAnimAttack) => DamageResult.DamageOnly,
            _ => base.CheckAnimHit(iAnimHit, eDefault),
        };

    public override KQ_HitResult OnHIT(KQ_ColliderCtrl? vAttack)
    {
        if (base.OnHIT(vAttack) is not KQ_HitResult.Hit and var eRefusal)
            return eRefusal;

        var eResult = CalcDAMAGE(vAttack);
        if (eResult == DamageResult.Miss)
            return KQ_HitResult.Miss;

        if (eResult == DamageResult.Success && vAttack!.a_iHitAnimState != m_iAnimNone)
            ResetAnimation(vAttack.a_iHitAnimState, vAttack.a_iHitBlend);

        if (vAttack!.a_vColliderHost.OrNull() is { a_vActiveSkill: { } vSkill } vHost)
        {
            (m_iLastHitSKILL, m_iLastHitUNIT, m_fLastHitTIME) = (
                vSkill.GetHostSkillID(),
                vHost.a_vHostUnit!.a_iID,
                m_fLastHitDelay
            );
        }

        return KQ_HitResult.Hit;
    }

    public virtual void UpdateLastHIT()
    {
        m_fLastHitTIME = CountDown(m_fLastHitTIME);
        if (m_fLastHitTIME <= 0)
            m_iLastHitSKILL = m_iLastHitUNIT = 0;
    }

    /// <summary>
    /// The view finds the pack's bones in this figure by their names; what finds none follows the root bone.
    /// </summary>
    public override bool ResetMesh(
        SkinnedMeshRenderer? vRenderer,
        KQ_MeshPackCtrl? vMeshPack,
        KQ_MeshPartsCtrl?[]? vMeshPartsCtrls
    )
    {
        if (!base.ResetMesh(vRenderer, vMeshPack, vMeshPartsCtrls))
            return false;

        vRenderer!.RootBone = m_vRootBone;
        return true;
    }

    public virtual void ExecFX(SceneObject? vDATA) => InvokeFX(vDATA);

    /// <summary>Plays that one of the template's effects which has the element of the unit's ancient skill.</summary>
    public virtual void AncientExecFX(SceneObject? vDATA)
    {
        if (
            vDATA.OrNull()?.Get<KQ_AncientElementalCtrl>().OrNull() is { } vLooks
            && m_vUnitBaseDB?.GetSKILL(KQ_SkillSLOT.ancient_Active) is { } vSkill
            && KQ_GlobalChartMGR.a_inst.GetData<KQ_AncientSkillGroupData>(KQ_ChartType.Ancient_skillgroup, vSkill.a_iID)
                is { } vGroup
        )
        {
            InvokeFX(vLooks.a_vAncinetFXs.At((int)vGroup.a_eElementType));
        }
    }

    public void Speech()
    {
        if (m_vSpeechList is { Length: > 0 })
            m_vSpeechBubbleCtrl.OrNull()?.SetSpeechNPC(m_vSpeechList[LocalRandom.Range(0, m_vSpeechList.Length)]);
    }

    /// <summary>Pins automatic play to where the unit stands.</summary>
    public void OnEntryFixLocation()
    {
        OnDestroyFixLocation();
        if (!m_vFixLocation.Exists())
            return;

        m_vFixLocationOBJ = m_vFixLocation.Clone(Owner);
        m_vFixLocationOBJ.SetParent(Owner.Parent, keepWorldPlacement: true);
        ResetParticleSCALEs(m_vFixLocationOBJ, KQ_Util.GetMAX(Owner.WorldScale));
        m_vBasePOS = Owner.Position;
        m_fPickTargetTIME = m_fPickTargetDelay;
    }

    public void OnDestroyFixLocation()
    {
        m_vFixLocationOBJ.OrNull()?.Destroy();
        m_vFixLocationOBJ = null;
        m_fPickTargetTIME = 0;
    }

    public virtual void EnableNavAgent(bool bEnable) { }

    public virtual void EnableNAV() => EnableNavAgent(true);

    public virtual void DisableNAV() => EnableNavAgent(false);

    /// <summary>Whether that state is being entered, or has not been left yet.</summary>
    protected bool Plays(int iAnimState) => m_iActiveAnimState == iAnimState || m_iLazeAnimState == iAnimState;

    protected override void OnCreate()
    {
        base.OnCreate();
        m_vAnimator = Owner.Get<Animator>();
        m_vCutsceneCtrl = m_vCutsceneCtrl.OrNull() ?? InitCtrl<KQ_CutsceneCtrl>();
        InitGrabs();
        m_fResetTargetTimeleft = m_fResetTargetTime;
    }
}
