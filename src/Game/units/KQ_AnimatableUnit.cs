namespace Orvane.Game;

/// <summary>Unit that plays animations and uses skills. A player's stick or the AI controls it.</summary>
public partial class KQ_AnimatableUnit : KQ_UnitBase
{
    /// <summary>Seconds for which the unit remembers which skill has hit it.</summary>
    public const float m_fLastHitDelay = 2;

    /// <summary>Root of the skeleton for the meshes of gear and costumes.</summary>
    public SceneObject? m_vRootBone;

    /// <summary>Texts, or their keys, that the unit says at random.</summary>
    public string[]? m_vSpeechList;

    /// <summary>Effect that marks the position to which automatic play returns.</summary>
    public SceneObject? m_vFixLocation;

    /// <summary>Plays the cutscenes that are called by animation events.</summary>
    public KQ_CutsceneCtrl? m_vCutsceneCtrl;

    private readonly Action m_vCancel;
    private readonly Action m_vCheckSkillBreak;
    private SceneObject? m_vFixLocationOBJ;
    private int m_iLastHitSKILL;
    private int m_iLastHitUNIT;
    private float m_fLastHitTIME;

    public KQ_AnimatableUnit()
    {
        // PERF: created once, so that a fight allocates nothing.
        m_vCancel = RequestCancel;
        m_vCheckSkillBreak = DoCheckSkillBreak;
    }

    public override int a_iLastHitSKILL => m_iLastHitSKILL;

    public override int a_iLastHitUNIT => m_iLastHitUNIT;

    public KQ_CutsceneCtrl? a_vCutsceneCtrl
    {
        get => m_vCutsceneCtrl.OrNull();
        set => m_vCutsceneCtrl = value;
    }

    /// <summary>True if the player has pinned the position to which automatic play returns.</summary>
    public bool a_IsFixLoaction => m_vFixLocationOBJ.Exists();

    /// <summary>True while a unit is appearing. It can be attacked in a moment.</summary>
    internal bool IsAppearing => m_bIsSpawnANI && base.CanAttack();

    /// <summary>True if the name plate is hidden, because the unit is appearing, grabbed or dead.</summary>
    private bool IsPlateHidden => m_bIsSpawnANI || m_iActiveAnimState is m_iAnimGrabHit or m_iAnimDie or m_iAnimDead;

    /// <summary>Sets up a new unit, and starts its first animation.</summary>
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
        vDB?.ResetSKILLs(iSetID: 0);
        ResetAnimation(iSpawnAnimID, iSpawnBlend);
        OnPostUPDATE();
    }

    /// <summary>Handles the stick, the buttons and the AI.</summary>
    public override void OnPreUPDATE()
    {
        base.OnPreUPDATE();
        UpdateSKILLs();
        UpdateWaitForRoom();
        UpdateAnimation();

        // If the unit cannot dodge now, the press is forgotten. A later dodge would surprise the player.
        m_vNetstick.ResetTouched(KQ_JoyCMD.Dodge);
    }

    public override void OnUPDATE()
    {
        base.OnUPDATE();
        UpdateGrabTarget();
    }

    /// <summary>Sends the requested animation to the animator.</summary>
    public override void OnPostUPDATE()
    {
        base.OnPostUPDATE();
        var iRequested = m_iCurAnimState;
        var iPlaying = m_iActiveAnimState;
        if (iRequested != iPlaying)
        {
            SetAnimState(iRequested);
            SetBlend(m_iCurBlend);
        }

        // m_bCurBlock keeps the unit on the ground after a power hit, until an animation event or this time limit.
        if (m_bCurBlock && Time.Now > m_fBlockedUntil)
            ReleaseBLOCK();

        SetBlock(m_bCurBlock);
    }

    /// <summary>Reacts to what the animator has played in this frame.</summary>
    public override void OnLateUPDATE()
    {
        base.OnLateUPDATE();
        UpdateActiveAnimState();

        LateUpdateGrab();
        UpdateLastHIT();
        if (m_vDynamicGaugeCtrl.OrNull() is { } vPlate)
        {
            var isPlateShown = !HasNoHealth && CanRenderDynamicCtrl();
            vPlate.a_vActiveGauge = isPlateShown;
            vPlate.a_vActiveSymbol = isPlateShown;
            vPlate.a_vActiveGuildInfo = !HasNoHealth && CanRenderDynamicGuildInfo();
        }
    }

    public override bool CanControl() => CanControl(m_iActiveAnimState) && CanControl(m_iLazeAnimState);

    public virtual bool CanControl(int iAnimState)
    {
        var isInGrab = iAnimState is m_iAnimGrab or m_iAnimGrabHit;
        return !isInGrab && !m_bIsSpawnANI && base.CanControl();
    }

    public override bool IsDead() => Plays(m_iAnimDie) || Plays(m_iAnimDead) || base.IsDead();

    public override bool CanAttack() => !Plays(m_iAnimGrab) && !m_bIsSpawnANI && base.CanAttack();

    /// <summary>
    /// Returns true if hits count. While the unit is grabbing another one, only ancient skills can hit it.
    /// </summary>
    public override bool CanDefend(bool bAncient)
    {
        if (Plays(m_iAnimGrab))
            return bAncient && !HasNoHealth;

        return base.CanDefend(bAncient);
    }

    public override bool CanRevPOS() => !Plays(m_iAnimGrab) && !Plays(m_iAnimGrabHit) && base.CanRevPOS();

    public override bool CanAttachDamageCtrl() => !Plays(m_iAnimGrabHit) && base.CanAttachDamageCtrl();

    /// <summary>
    /// Returns true if health and team are shown over the unit. Heroes have them only in stages, not in the town.
    /// </summary>
    public override bool CanRenderDynamicCtrl()
    {
        if (IsPlateHidden)
            return false;

        var isInStage = HostStage.OrNull()?.GetType() == typeof(KQ_PlayUI);
        return (m_eUnitTYPE != KQ_UnitType.Char || isInStage) && base.CanRenderDynamicCtrl();
    }

    public override bool CanRenderDynamicGuildInfo() => !IsPlateHidden && base.CanRenderDynamicGuildInfo();

    public override bool DoDIE() => m_iCurAnimState != m_iAnimDie && ResetAnimation(m_iAnimDie, m_iBlendNone);

    /// <summary>Called when the death animation is over.</summary>
    public virtual void OnDEAD() => OnLEAVE(bEnableUI: false);

    /// <summary>
    /// Decides how the unit reacts to a hit. A power hit throws it to the ground, even if it does no damage. A normal
    /// hit doesn't interrupt a basic attack.
    /// </summary>
    public override DamageResult CheckAnimHit(int iAnimHit, DamageResult eDefault)
    {
        if (iAnimHit == m_iAnimPowerHit)
            return DamageResult.Success;

        var isAttacking = Plays(m_iAnimAttack);
        if (iAnimHit == m_iAnimHit && isAttacking && eDefault != DamageResult.Miss)
            return DamageResult.DamageOnly;

        return base.CheckAnimHit(iAnimHit, eDefault);
    }

    /// <summary>Takes a hit: calculates the damage, plays the animation and remembers the skill.</summary>
    public override KQ_HitResult OnHIT(KQ_ColliderCtrl? vAttack)
    {
        var eHit = base.OnHIT(vAttack);
        if (eHit != KQ_HitResult.Hit)
            return eHit;

        var eDamage = CalcDAMAGE(vAttack);
        if (eDamage == DamageResult.Miss)
            return KQ_HitResult.Miss;

        // Some hits do damage, but don't interrupt the unit.
        if (eDamage == DamageResult.Success && vAttack!.a_iHitAnimState != m_iAnimNone)
            ResetAnimation(vAttack.a_iHitAnimState, vAttack.a_iHitBlend);

        RememberHit(vAttack!.a_vColliderHost.OrNull());
        return KQ_HitResult.Hit;
    }

    /// <summary>Forgets the skill that has hit the unit, after a while.</summary>
    public virtual void UpdateLastHIT()
    {
        m_fLastHitTIME = CountDown(m_fLastHitTIME);
        if (m_fLastHitTIME > 0)
            return;

        m_iLastHitSKILL = 0;
        m_iLastHitUNIT = 0;
    }

    /// <summary>
    /// Shows a mesh on the unit. The renderer finds its bones in the skeleton by their names. Parts without a bone
    /// follow the root bone.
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

    /// <summary>Animation event: plays an effect.</summary>
    public virtual void ExecFX(SceneObject? vDATA) => InvokeFX(vDATA);

    /// <summary>Animation event: plays the effect that has the element of the unit's ancient skill.</summary>
    /// <param name="vDATA">Object with a <see cref="KQ_AncientElementalCtrl"/>, which has an effect for each
    /// element.</param>
    public virtual void AncientExecFX(SceneObject? vDATA)
    {
        var vEffects = vDATA.OrNull()?.Get<KQ_AncientElementalCtrl>().OrNull();
        var vSkill = m_vUnitBaseDB?.GetSKILL(KQ_SkillSLOT.ancient_Active);
        if (vEffects == null || vSkill == null)
            return;

        var vSkillGroup = KQ_GlobalChartMGR.a_inst.GetData<KQ_AncientSkillGroupData>(
            KQ_ChartType.Ancient_skillgroup,
            vSkill.a_iID
        );
        if (vSkillGroup != null)
            InvokeFX(vEffects.a_vAncinetFXs.At((int)vSkillGroup.a_eElementType));
    }

    /// <summary>Animation event: says one of the unit's texts in a speech bubble.</summary>
    public void Speech()
    {
        if (m_vSpeechList is not { Length: > 0 })
            return;

        var strText = m_vSpeechList[LocalRandom.Range(0, m_vSpeechList.Length)];
        m_vSpeechBubbleCtrl.OrNull()?.SetSpeechNPC(strText);
    }

    /// <summary>Pins the unit's current position, so that automatic play always returns there.</summary>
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

    /// <summary>Switches the movement on the ground on or off. Does nothing for a unit that cannot move.</summary>
    public virtual void EnableNavAgent(bool bEnable) { }

    public virtual void EnableNAV() => EnableNavAgent(true);

    public virtual void DisableNAV() => EnableNavAgent(false);

    /// <summary>Returns true if an animation begins, plays or ends.</summary>
    protected bool Plays(int iAnimState) => m_iActiveAnimState == iAnimState || m_iLazeAnimState == iAnimState;

    protected override void OnCreate()
    {
        base.OnCreate();
        m_vAnimator = Owner.Get<Animator>();
        m_vCutsceneCtrl = m_vCutsceneCtrl.OrNull() ?? InitCtrl<KQ_CutsceneCtrl>();
        InitGrabs();
        m_fResetTargetTimeleft = m_fResetTargetTime;
    }

    private void RememberHit(KQ_ColliderHostCtrl? vAttacker)
    {
        if (vAttacker?.a_vActiveSkill is not { } vSkill)
            return;

        m_iLastHitSKILL = vSkill.GetHostSkillID();
        m_iLastHitUNIT = vAttacker.a_vHostUnit!.a_iID;
        m_fLastHitTIME = m_fLastHitDelay;
    }
}
