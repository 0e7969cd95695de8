namespace Orvane.Game;

// Holding other units, and being held. The clip of a grab tells the controllers when to grip, pull and let go.
public partial class KQ_AnimatableUnit
{
    /// <summary>The parts that reach for a victim, by the number that clips and grips use.</summary>
    public KQ_GrabCtrl?[]? m_vGrabs;

    /// <summary>The blends with which it can be grabbed. Without any nobody grabs it.</summary>
    public int[]? m_vGrabHit;

    /// <summary>It is let go as soon as its life runs out, and not only when the grab is over.</summary>
    public bool m_bCanBeDieOnGrabHit;

    private KQ_GrabCtrl[] m_vSortedGrabs = [];

    private bool IsGrabbing => IsGrab(m_iActiveAnimState) || IsGrab(m_iLazeAnimState);

    /// <summary>A controller moves those that hang below it, so it comes before them.</summary>
    public virtual void InitGrabs() =>
        m_vSortedGrabs = [
            .. (m_vGrabs ?? [])
                .OfType<KQ_GrabCtrl>()
                .Reverse()
                .OrderByDescending(vGrab => vGrab.Owner.FindAll<KQ_GrabCtrl>(alsoInactive: true).Count),
        ];

    public virtual bool IsGrab(int iAnimState) => iAnimState == m_iAnimGrab && m_vSortedGrabs.Length > 0;

    public virtual bool IsActiveGrab(KQ_GrabCtrl? vGrab) => vGrab.Exists() && vGrab.a_vTarget.Exists() && !IsDead();

    public override List<int>? GetAvailGrab(IReadOnlyDictionary<int, int>? dicBlends, int iCountMAX) =>
        dicBlends != null
        && m_vGrabHit?.Where(dicBlends.ContainsKey).Take(iCountMAX > 0 ? iCountMAX : int.MaxValue).ToList()
            is { Count: > 0 } vBlends
            ? vBlends
            : null;

    /// <summary>A target that cannot be grabbed leaves the hands empty, but the skill is used all the same.</summary>
    public virtual bool InvokeGrab(KQ_UIBaseEx? vHostUI, KQ_SkillBase? vSkill, KQ_AnimatableUnit? vTarget)
    {
        if (vSkill == null || !vHostUI.Exists() || !vTarget.Exists() || !vTarget.CanBeSkillTarget())
            return false;

        ApplyNetSEED();
        var bCaught = vSkill.ResetGrabBlend(vTarget);
        if (!ResetAnimation(vSkill.GetAnimState(), vSkill.GetBlend()))
            return false;

        ReleaseAllGrab();
        vSkill.Invoke(this);
        foreach (var vGrab in m_vSortedGrabs)
            vGrab.a_vTarget = bCaught ? vTarget : null;

        DoSpawnTRAP(KQ_TriggerType.usingskill);
        return true;
    }

    /// <summary>
    /// Works only in the frame of the request: from the next on the grabber is no longer under control.
    /// </summary>
    public virtual bool UpdateGrabTarget()
    {
        if (!IsGrab(m_iCurAnimState) || !CanControl())
            return false;

        var (vSum, iCount) = (Vector3.Zero, 0);
        foreach (var vGrab in m_vSortedGrabs)
        {
            if (!IsActiveGrab(vGrab))
                continue;

            var vVictim = vGrab.a_vTarget!;
            if (vVictim.DoGrabHit(Owner.Position, m_vActiveSkill?.GetBlend() ?? m_iCurBlend))
            {
                (vSum, iCount) = (vSum + vVictim.Owner.Position, iCount + 1);
            }
            else
            {
                // Who slips the hand goes on walking, and would be left hanging in the air if he were lifted all the
                // same.
                vGrab.a_vTarget = null;
            }
        }

        if (iCount > 0)
            LookAt(vSum / iCount);

        return true;
    }

    public virtual bool DoGrabHit(Vector3 vAttack, int iBlend)
    {
        if (!CanControl() || !ResetAnimation(m_iAnimGrabHit, iBlend))
            return false;

        m_fSkillTailTIME = 0;
        LookAt(vAttack);
        return true;
    }

    public virtual void LateUpdateGrab()
    {
        if (!IsGrabbing)
            return;

        var (bLostOne, bHoldsOne) = (false, false);
        foreach (var vGrab in m_vSortedGrabs)
        {
            if (vGrab.a_vTarget.OrNull() is { m_bCanBeDieOnGrabHit: true } vVictim && vVictim.IsDie())
            {
                vGrab.ReleaseGrab(true);
                vVictim.CancelAnimation();
                bLostOne = true;
            }

            bHoldsOne |= IsActiveGrab(vGrab);
        }

        if (bLostOne && !bHoldsOne)
        {
            CancelAnimation();
            return;
        }

        foreach (var vGrab in m_vSortedGrabs)
            vGrab.LateUpdatePull();

        foreach (var vGrab in m_vSortedGrabs)
            vGrab.LateUpdateGrab();
    }

    /// <param name="vDATA">Carries the grip.</param>
    public virtual KQ_GripCtrl? OnGrab(SceneObject? vDATA) =>
        vDATA.OrNull()?.Get<KQ_GripCtrl>().OrNull() is { } vGrip
        && m_vGrabs.At(vGrip.a_iGrab).OrNull()?.Grab(vGrip.a_vGrip) == true
            ? vGrip
            : null;

    public virtual KQ_Grip? OnGrabPull(int iGrab)
    {
        m_vGrabs.At(iGrab).OrNull()?.Pull();
        return m_vGrabs.At(iGrab).OrNull()?.a_vGrip;
    }

    public virtual void ReleaseGrab(int iGrab) => m_vGrabs.At(iGrab).OrNull()?.ReleaseGrab(false);

    public virtual void ReleasePull(int iGrab) => m_vGrabs.At(iGrab).OrNull()?.ReleasePull();

    /// <summary>Also puts the weapons away, and so ends whatever a skill has begun.</summary>
    public virtual void ReleaseAllGrab()
    {
        DisableWeapon();
        EnableNAV();
        foreach (var vGrab in m_vSortedGrabs)
            vGrab.ReleaseGrab(true);
    }

    /// <summary>Drops whoever it holds over an edge.</summary>
    public virtual void CheckGrabFall()
    {
        foreach (var vGrab in m_vSortedGrabs)
        {
            if (IsGrabbing && IsActiveGrab(vGrab) && vGrab.a_vTarget!.CanFall() && vGrab.a_vTarget.CheckFall())
                vGrab.ReleaseGrab(true);
        }
    }

    /// <summary>Lets the player aim a throw.</summary>
    public virtual void ApplyJoyDIR()
    {
        if (m_vNetstick.CanUSE())
            UpdateNetstickDIR(m_vNetstick.GetMoveDIR());

        foreach (var vGrab in m_vSortedGrabs)
        {
            if (IsGrabbing && IsActiveGrab(vGrab) && vGrab.a_vTarget!.CanLookAt())
                vGrab.a_vTarget.Owner.Forward = -Owner.Forward;
        }
    }

    /// <summary>Its holder has let go.</summary>
    public virtual void OnFinishGrip(KQ_Grip? vGrip) => EnableNAV();
}
