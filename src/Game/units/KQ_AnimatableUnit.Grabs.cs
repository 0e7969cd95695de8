namespace Orvane.Game;

// Grabbing other units, and being grabbed. Events in the animation of a grab say when the hands reach for the target,
// when they pull it and when they let go.
public partial class KQ_AnimatableUnit
{
    /// <summary>Hands or other parts that can grab a target. Animation events use the index.</summary>
    public KQ_GrabCtrl?[]? m_vGrabs;

    /// <summary>Grab animations that work on this unit. If there are none, it cannot be grabbed.</summary>
    public int[]? m_vGrabHit;

    /// <summary>
    /// If true, the unit is released as soon as its health is 0, and not only at the end of the grab.
    /// </summary>
    public bool m_bCanBeDieOnGrabHit;

    private KQ_GrabCtrl[] m_vSortedGrabs = [];

    private bool IsGrabbing => IsGrab(m_iActiveAnimState) || IsGrab(m_iLazeAnimState);

    /// <summary>
    /// Sorts the grabbing parts so that parents are updated before their children. Moving a parent moves its children.
    /// </summary>
    public virtual void InitGrabs()
    {
        // Parts with the same number of children stay in reverse order.
        m_vSortedGrabs =
        [
            .. (m_vGrabs ?? [])
                .OfType<KQ_GrabCtrl>()
                .Reverse()
                .OrderByDescending(vGrab => vGrab.Owner.FindAll<KQ_GrabCtrl>(alsoInactive: true).Count),
        ];
    }

    public virtual bool IsGrab(int iAnimState) => iAnimState == m_iAnimGrab && m_vSortedGrabs.Length > 0;

    /// <summary>Returns true if the part is holding or reaching for a target, and this unit is alive.</summary>
    public virtual bool IsActiveGrab(KQ_GrabCtrl? vGrab) => vGrab.Exists() && vGrab.a_vTarget.Exists() && !IsDead();

    public override List<int>? GetAvailGrab(IReadOnlyDictionary<int, int>? dicBlends, int iCountMAX)
    {
        if (dicBlends == null || m_vGrabHit == null)
            return null;

        var iLimit = iCountMAX > 0 ? iCountMAX : int.MaxValue;
        var vBlends = m_vGrabHit.Where(dicBlends.ContainsKey).Take(iLimit).ToList();
        return vBlends.Count > 0 ? vBlends : null;
    }

    /// <summary>
    /// Uses a skill that grabs its target. If the target cannot be grabbed, the skill is used without a grab. Returns
    /// false if the unit cannot use the skill now.
    /// </summary>
    public virtual bool InvokeGrab(KQ_UIBaseEx? vHostUI, KQ_SkillBase? vSkill, KQ_AnimatableUnit? vTarget)
    {
        if (vSkill == null || !vHostUI.Exists() || !vTarget.Exists() || !vTarget.CanBeSkillTarget())
            return false;

        // Draws one of the animations that can grab this target, or selects one without a grab if there is none. With
        // the shared random numbers, all clients draw the same one.
        UseSharedRandomNumbers();
        var isGrabbed = vSkill.ResetGrabBlend(vTarget);
        if (!ResetAnimation(vSkill.GetAnimState(), vSkill.GetBlend()))
            return false;

        ReleaseAllGrab();
        vSkill.Invoke(this);
        foreach (var vGrab in m_vSortedGrabs)
            vGrab.a_vTarget = isGrabbed ? vTarget : null;

        TellLevelScript(KQ_TriggerType.usingskill);
        return true;
    }

    /// <summary>
    /// Lets a grab begin that has been requested in this frame. Returns true if there is one, even if all targets
    /// escape.
    /// </summary>
    public virtual bool UpdateGrabTarget()
    {
        // In the next frame, the grab plays, and the unit cannot be controlled until its end.
        var isRequested = IsGrab(m_iCurAnimState) && CanControl();
        if (isRequested)
            BeginGrab();

        return isRequested;
    }

    /// <summary>Makes the targets show that they have been grabbed, and turns the unit to them.</summary>
    private void BeginGrab()
    {
        // The targets play the same variant of the grab as this unit: that of its skill, or else the requested one.
        var iBlend = m_vActiveSkill?.GetBlend() ?? m_iCurBlend;
        var vPositionSum = Vector3.Zero;
        var iGrabbedCount = 0;
        foreach (var vGrab in m_vSortedGrabs)
        {
            if (!IsActiveGrab(vGrab))
                continue;

            var vTarget = vGrab.a_vTarget!;
            var isGrabbed = vTarget.DoGrabHit(Owner.Position, iBlend);
            if (isGrabbed)
            {
                vPositionSum += vTarget.Owner.Position;
                iGrabbedCount++;
            }
            else
            {
                // The target goes on walking. If the hand lifted it anyway, it would hang in the air.
                vGrab.a_vTarget = null;
            }
        }

        if (iGrabbedCount > 0)
            LookAt(vPositionSum / iGrabbedCount);
    }

    /// <summary>
    /// Plays the animation of a unit that is grabbed. Returns false if the unit cannot be grabbed now.
    /// </summary>
    /// <param name="vAttack">Position of the attacker, to which the unit turns.</param>
    public virtual bool DoGrabHit(Vector3 vAttack, int iBlend)
    {
        if (!CanControl() || !ResetAnimation(m_iAnimGrabHit, iBlend))
            return false;

        m_fSkillTailTIME = 0;
        LookAt(vAttack);
        return true;
    }

    /// <summary>Moves the hands and their targets after the animations. Runs in every frame.</summary>
    public virtual void LateUpdateGrab()
    {
        if (!IsGrabbing)
            return;

        var hasReleased = ReleaseDeadTargets();
        if (hasReleased && !Array.Exists(m_vSortedGrabs, IsActiveGrab))
        {
            CancelAnimation();
            return;
        }

        // First all units are pulled to each other, and then the hands reach for where the targets are.
        foreach (var vGrab in m_vSortedGrabs)
            vGrab.LateUpdatePull();

        foreach (var vGrab in m_vSortedGrabs)
            vGrab.LateUpdateGrab();
    }

    /// <summary>Animation event: a hand takes hold of its target.</summary>
    /// <param name="vDATA">Object with a <see cref="KQ_GripCtrl"/>, which says which hand it is and how it
    /// grips.</param>
    public virtual KQ_GripCtrl? OnGrab(SceneObject? vDATA)
    {
        if (vDATA.OrNull()?.Get<KQ_GripCtrl>().OrNull() is not { } vGrip)
            return null;

        var hasGripped = m_vGrabs.At(vGrip.a_iGrab).OrNull()?.Grab(vGrip.a_vGrip) == true;
        return hasGripped ? vGrip : null;
    }

    /// <summary>Animation event: a hand begins to pull its target.</summary>
    public virtual KQ_Grip? OnGrabPull(int iGrab)
    {
        var vGrab = m_vGrabs.At(iGrab).OrNull();
        vGrab?.Pull();
        return vGrab?.a_vGrip;
    }

    /// <summary>Makes a hand let go of its target.</summary>
    public virtual void ReleaseGrab(int iGrab) => m_vGrabs.At(iGrab).OrNull()?.ReleaseGrab(bFinish: false);

    /// <summary>Animation event: a hand stops pulling its target, but still holds it.</summary>
    public virtual void ReleasePull(int iGrab) => m_vGrabs.At(iGrab).OrNull()?.ReleasePull();

    /// <summary>
    /// Releases all targets and switches the weapons off, which ends everything that a skill has begun.
    /// </summary>
    public virtual void ReleaseAllGrab()
    {
        DisableWeapon();
        EnableNAV();
        foreach (var vGrab in m_vSortedGrabs)
            vGrab.ReleaseGrab(bFinish: true);
    }

    /// <summary>Animation event: releases the targets that are over an edge, so that they fall.</summary>
    public virtual void CheckGrabFall()
    {
        foreach (var vGrab in m_vSortedGrabs)
        {
            if (!IsGrabbing || !IsActiveGrab(vGrab))
                continue;

            var vTarget = vGrab.a_vTarget!;
            if (vTarget.CanFall() && vTarget.CheckFall())
                vGrab.ReleaseGrab(bFinish: true);
        }
    }

    /// <summary>
    /// Animation event: turns the unit and its targets in the direction of the stick, so that the player can aim a
    /// throw.
    /// </summary>
    public virtual void ApplyJoyDIR()
    {
        if (HasStick)
            UpdateNetstickDIR(m_vNetstick.GetMoveDIR());

        foreach (var vGrab in m_vSortedGrabs)
        {
            if (IsGrabbing && IsActiveGrab(vGrab) && vGrab.a_vTarget!.CanLookAt())
                vGrab.a_vTarget.Owner.Forward = -Owner.Forward;
        }
    }

    /// <summary>Called on a grabbed unit when it is released.</summary>
    public virtual void OnFinishGrip(KQ_Grip? vGrip) => EnableNAV();

    /// <summary>
    /// Releases the targets that may die during a grab and have no health left. Returns true if there were any.
    /// </summary>
    private bool ReleaseDeadTargets()
    {
        var hasReleased = false;
        foreach (var vGrab in m_vSortedGrabs)
        {
            var vTarget = vGrab.a_vTarget.OrNull();
            if (vTarget is not { m_bCanBeDieOnGrabHit: true } || !vTarget.HasNoHealth)
                continue;

            vGrab.ReleaseGrab(bFinish: true);
            vTarget.CancelAnimation();
            hasReleased = true;
        }

        return hasReleased;
    }
}
