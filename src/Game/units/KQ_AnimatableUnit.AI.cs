namespace Orvane.Game;

// What a unit does when no stick drives it: keep a chosen skill and its target, use it when it can, and choose the
// next.
public partial class KQ_AnimatableUnit
{
    /// <summary>Seconds between two steps of a unit that only its AI drives.</summary>
    public const float m_fAIDelay = 0.7f;

    /// <summary>A follower sets off beyond the first distance and stops within the second.</summary>
    public const float m_fAutoNavOUT = 3.5f,
        m_fAutoNavIN = 2.5f;

    /// <summary>Within this it is at home.</summary>
    public const float m_fBaseNavIN = 1;

    /// <summary>Seconds between two looks for enemies on the way back to a pinned place.</summary>
    public const float m_fPickTargetDelay = 2;

    /// <summary>Now and then it turns to a random heading and chooses anew.</summary>
    public bool m_bUsingResetTarget;

    /// <summary>Seconds between two chances of that.</summary>
    public float m_fResetTargetTime = 6;

    /// <summary>The chance in per cent.</summary>
    public int m_fResetTargetRate = 100;

    protected KQ_SkillStatus m_eAISkill = KQ_SkillStatus.None;

    private float m_fAITime;
    private float m_fPickTargetTIME;
    private float m_fResetTargetTimeleft;

    /// <summary>Lets the next <see cref="ResetAITime"/> end the wait.</summary>
    [NotContent]
    public bool a_bResetAITime { get; set; }

    /// <summary>One step; answers the target of the chosen skill.</summary>
    public virtual KQ_AnimatableUnit? UpdateAI()
    {
        if (KQ_UIBaseEx.a_vCurrent3D.OrNull() is not { } vHostUI)
            return null;

        var (bApplyRevise, fDelta) = (ApplyRevise(), KQ_TimeMGR.a_inst.a_fDelta);
        m_vSquadGate = a_vSquadGate;
        m_fAITime -= m_fAITime > 0 ? fDelta : 0;
        m_fPickTargetTIME -= m_fPickTargetTIME > 0 ? fDelta : 0;
        ReviewTargets(vHostUI, bApplyRevise);
        m_eAISkill =
            m_vAISkill == null ? KQ_SkillStatus.None
            : m_vActiveSkill != null && (!m_vActiveSkill.CanBreak() || m_vActiveSkill == m_vAISkill)
                ? KQ_SkillStatus.Waiting
            : m_vAISkill.GetStatus(this, m_vTarget, bApplyRevise);

        // Who has his back to the wall uses what should keep the other at a distance, or he would stand there for good.
        if (m_eAISkill == KQ_SkillStatus.TooClose && !CanRetreatFrom(m_vTarget!))
            m_eAISkill = m_vAISkill!.IsReady() ? KQ_SkillStatus.Ready : KQ_SkillStatus.NotReady;

        if (KQ_UIBase.a_bCanPlay && m_fAITime <= 0)
        {
            UseChoice(vHostUI);
            if (m_vUnitBaseDB != null && (!m_vNetstick.CanUSE() || a_isAutoPlay))
                ChooseNext(vHostUI, bApplyRevise);
        }

        if (m_vNetstick.CanUSE())
            m_vNetstick.ResetDIR(Owner.Rotation, Owner.Position);

        return m_vTarget.OrNull();
    }

    public virtual KQ_SkillBase? PickSkill() =>
        m_vNetstick.CanUSE() && !a_isAutoPlay ? null : m_vUnitBaseDB?.PickSkill();

    /// <summary>Chooses the skill with its best target; without one the way home, or nothing.</summary>
    /// <param name="bCheckAdvRate">The AI is choosing, which spares its strong skills for worthy targets while life is
    /// not low.</param>
    public virtual void PickSkill(KQ_UIBaseEx? vHostUI, KQ_SkillBase? vSkill, bool bApplyRevise, bool bCheckAdvRate)
    {
        var bSparing = bCheckAdvRate && vSkill?.IsAdvSKILL() == true && a_fHPpercentage >= a_fLowHP;
        (m_vAISkill, m_vTarget) = (vSkill, BestTarget(vHostUI, vSkill, bSparing, GetSeekRange()));
        if (!m_vTarget.Exists() && bCheckAdvRate && Roams)
        {
            m_vTarget = vSkill
                ?.PickTargets<KQ_MonsterCtrl>(
                    vHostUI,
                    this,
                    Owner.Position,
                    Vector3.Zero,
                    0,
                    float.MaxValue,
                    bSparing,
                    null
                )
                ?[0];
        }

        if (!m_vTarget.Exists())
        {
            m_vAISkill = KQ_SkillBase.GetReturnSkill();
            m_vTarget =
                IsOwnBot ? BestTarget(vHostUI, m_vAISkill, bSparing, m_fMeleeBotRange)
                : bCheckAdvRate && a_isAutoPlay && IsAutoNavMode() ? a_vAutoNavTARGET.OrNull() ?? this
                : null;
        }

        if (m_vAISkill == null || !m_vTarget.Exists())
            DropChoice();

        m_eAISkill = m_vAISkill?.GetStatus(this, m_vTarget, bApplyRevise) ?? KQ_SkillStatus.None;
        m_fAIOverforceRate = m_vAISkill?.GetOverforceRate() ?? 1;
    }

    /// <summary>The best first; none when there are none.</summary>
    public List<KQ_AnimatableUnit>? GetTargets(
        KQ_UIBaseEx? vHostUI,
        KQ_SkillBase? vSkill,
        bool bCheckAdvRate,
        float fRange
    ) =>
        vSkill?.PickTargets<KQ_AnimatableUnit>(
            vHostUI,
            this,
            Owner.Position,
            Vector3.Zero,
            0,
            fRange,
            bCheckAdvRate,
            null
        );

    /// <summary>The target, if the unit still has that skill and the skill still takes it.</summary>
    public virtual KQ_AnimatableUnit? CheckTarget(KQ_SkillBase? vSkill, KQ_AnimatableUnit? vTarget) =>
        vSkill != null
        && vTarget.Exists()
        && !vTarget.IsDead()
        && m_vUnitBaseDB?.FindSKILL(vSkill.GetHostSkillID()) != null
        && (vSkill.IsReturnSKILL() || vSkill.CheckTarget(this, vTarget))
            ? vTarget
            : null;

    /// <summary>
    /// Automatic play also gives up the way back: for an enemy, on arriving, or for a gate that bars it.
    /// </summary>
    public virtual KQ_AnimatableUnit? CheckTarget(
        KQ_UIBaseEx? vHostUI,
        KQ_SkillBase? vSkill,
        KQ_AnimatableUnit? vTarget
    ) =>
        vHostUI.Exists() && vSkill?.IsReturnSKILL() == true && a_isAutoPlay && GivesUpReturn(vHostUI)
            ? null
            : CheckTarget(vSkill, vTarget);

    /// <summary>Whether it is too far from the one it follows to take on new enemies.</summary>
    public virtual bool NeedToGoAutoNavBASE() =>
        a_vAutoNavBASE.OrNull() is { } vBase && (DistanceTo(vBase) > GetSeekRange() || !CanMoveTo(vBase));

    /// <summary>Whether it has somewhere to go back to. In a room only a pinned place calls it back.</summary>
    public virtual bool IsAutoNavMode() =>
        a_vAutoNavTARGET.OrNull() is { } vGoal
            ? DistanceTo(vGoal) > m_fAutoNavOUT
            : Vector3.DistanceSquared(m_vBasePOS, Owner.Position) >= m_fBaseNavIN
                && (!KQ_UIBase.a_bCanUseNET || a_IsFixLoaction);

    public void PickAutoTarget(Vector3 vTargetPOS) => m_vBasePOS = vTargetPOS;

    /// <summary>Of the enemy's gates that it can reach, the nearest to that point.</summary>
    public KQ_AnimatableUnit? FindSquadGATE(Vector3 vTarget) =>
        KQ_UIBaseEx
            .a_vCurrent3D.OrNull()
            ?.GetUnitList<KQ_AnimatableUnit>(
                this,
                KQ_RelationType.enemy,
                bCheckAttackable: true,
                bCheckAlive: true,
                bCheckSpawnGroup: true,
                bExceptRelationNone: true,
                bSquadGate: true
            )
            ?.OrderBy(vGate => GetDistance(vTarget, vGate, true, true))
            .FirstOrDefault(vGate => CanMoveTo(vGate));

    public virtual float GetAIDelay() => m_vNetstick.CanUSE() ? 0 : m_fAIDelay;

    /// <summary>Whether it is on its way, and so goes on a little into a skill's range before it stops.</summary>
    public virtual bool ApplyRevise() => false;

    /// <summary>False when it has just turned away from its target.</summary>
    public virtual bool CheckResetTarget()
    {
        if (!m_bUsingResetTarget || CanREV() || (m_fResetTargetTimeleft -= Time.Delta) > 0)
            return true;

        m_fResetTargetTimeleft = m_fResetTargetTime;
        if (m_fResetTargetRate < LocalRandom.Range(1, 100))
            return true;

        Owner.Euler = new Vector3(0, LocalRandom.Range(0f, 360f), 0);
        return false;
    }

    public virtual void ResetAITime()
    {
        if (a_bResetAITime)
            (a_bResetAITime, m_fAITime) = (false, 0);
    }

    public override void ClearAI()
    {
        ReleaseAllGrab();

        // The clip of the blow that death has cut off still fades out, and must not draw the weapon again.
        m_bWeaponCollider = false;
        DropChoice();
        (m_vActiveSkill, m_vActiveTarget) = (null, null);
        base.ClearAI();
    }

    /// <summary>None stops the run.</summary>
    public override void RunTO(KQ_AnimatableUnit? vTO)
    {
        (m_vAISkill, m_vTarget) = (vTO.Exists() ? KQ_SkillBase.GetMoveSkill() : null, vTO.OrNull());
        base.RunTO(vTO);
    }

    public override void OnChangeAutoNavBASE(KQ_AnimatableUnit? vUNIT)
    {
        base.OnChangeAutoNavBASE(vUNIT);
        if (!vUNIT.Exists())
            StopRunning();
    }

    public virtual void LookAt(KQ_UnitBase? vTarget)
    {
        if (vTarget.Exists())
            LookAt(vTarget.Owner.Position);
    }

    protected virtual bool CanRetreatFrom(KQ_AnimatableUnit vTarget) => true;

    /// <summary>
    /// On a field or in a live raid nobody comes for him, and nothing calls him back: whoever has risen or been left
    /// far from the fight would stand there for good. He seeks monsters alone, since a player whom nobody fights may
    /// stand idle in his camp.
    /// </summary>
    private bool Roams =>
        a_isAutoPlay
        && KQ_UIBase.CurrentMode is FieldMode or LiveRaidMode
        && KQ_UIBase.a_bCanUseNET
        && !CanREV()
        && !a_IsFixLoaction
        && !a_vAutoNavBASE.Exists();

    protected float DistanceTo(KQ_UnitBase vUnit) => GetDistance(Owner.Position, vUnit, true, true);

    private void StopRunning()
    {
        if (!IsRemote)
            m_vNetstick.RunTO(this, null);
    }

    /// <param name="bOnItsWay">It then looks where it is going, not at the target.</param>
    private void ReviewTargets(KQ_UIBaseEx vHostUI, bool bOnItsWay)
    {
        // A roll keeps its way, and who lies on the ground does not spin.
        var bMayTurn =
            m_vActiveSkill?.IsFixDIR() != true && m_iActiveAnimState != m_iAnimDodge && !IsPowerHit(m_iActiveAnimState);
        if (m_vActiveTarget.Exists())
        {
            m_vActiveTarget = CheckTarget(m_vActiveSkill, m_vActiveTarget);
            if (bMayTurn)
                LookAt(m_vActiveTarget);

            return;
        }

        var bOutOfReach =
            a_eSpawnType != KQ_SpawnType.Moveable && m_eAISkill is KQ_SkillStatus.TooClose or KQ_SkillStatus.TooFar;
        if (
            m_vTarget.OrNull() is not { } vTarget
            || m_vAISkill is not { } vSkill
            || bOutOfReach
            || !KQ_UIBase.a_bCanPlay
            || !CheckResetTarget()
            || !(a_isAutoPlay || vSkill.IsMoveSKILL() || !m_vNetstick.CanUSE() || vTarget.CanBeSkillTarget())
            || !CheckTarget(vHostUI, vSkill, vTarget).Exists()
        )
        {
            DropChoice();
        }
        else if (bMayTurn && !bOnItsWay)
        {
            LookAt(vTarget);
        }
    }

    private void UseChoice(KQ_UIBaseEx vHostUI)
    {
        if (m_vAISkill is not { } vSkill || !InvokeSkill(vHostUI))
            return;

        if (IsSkillState(vSkill.GetAnimState()))
            MakeActive(vSkill, m_vTarget);

        m_fAITime = GetAIDelay() + vSkill.GetDelay();
        m_fResetTargetTimeleft = m_fResetTargetTime;
        DropChoice();
    }

    private void ChooseNext(KQ_UIBaseEx vHostUI, bool bApplyRevise)
    {
        if (m_vAISkill == null)
        {
            if (m_vNetstick.CanUSE() && (m_vActiveSkill != null || m_iNetSKILL >= 1))
                return;

            PickSkill(vHostUI, PickSkill(), bApplyRevise, true);
        }
        else if (
            !m_vAISkill.IsReturnSKILL()
            && m_vUnitBaseDB!.GetReturnRange() is > 0 and var fRange
            && GetDistance(m_vBasePOS, m_vTarget, true, true) > fRange
        )
        {
            (m_vAISkill, m_vTarget) = (KQ_SkillBase.GetReturnSkill(), this);
        }
        else
        {
            return;
        }

        ResetNetSKILL();
        if (m_fAITime <= 0)
            m_fAITime = GetAIDelay();
    }

    private KQ_AnimatableUnit? BestTarget(
        KQ_UIBaseEx? vHostUI,
        KQ_SkillBase? vSkill,
        bool bCheckAdvRate,
        float fRange
    ) =>
        GetTargets(vHostUI, vSkill, bCheckAdvRate, fRange) is [var vBest, ..]
        && (vBest == a_vAutoNavTARGET || !NeedToGoAutoNavBASE())
            ? vBest
            : null;

    private bool GivesUpReturn(KQ_UIBaseEx vHostUI)
    {
        if (a_vAutoNavTARGET.OrNull() is not { } vGoal)
        {
            if (m_fPickTargetTIME <= 0)
                m_fPickTargetTIME = m_fPickTargetDelay;
            else if (a_IsFixLoaction)
                return false;

            return SeesEnemy(vHostUI);
        }

        if (DistanceTo(vGoal) <= m_fAutoNavIN)
        {
            StopRunning();
            return true;
        }

        return !CanMoveTo(vGoal) && (m_vSquadGate = FindSquadGATE(vGoal.Owner.Position)).Exists();
    }

    private bool SeesEnemy(KQ_UIBaseEx vHostUI)
    {
        foreach (var (_, vUnit) in vHostUI.a_dicUNIT)
        {
            if (
                vHostUI.FilterUnit<KQ_AnimatableUnit>(
                    this,
                    vUnit,
                    KQ_RelationType.enemy,
                    bCheckAttackable: true,
                    bCheckAlive: true,
                    bCheckSpawnGroup: true,
                    bExceptRelationNone: true,
                    fDistance: GetSeekRange()
                )
            )
            {
                return true;
            }
        }

        return false;
    }
}
