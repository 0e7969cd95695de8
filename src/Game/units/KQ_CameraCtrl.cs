namespace Orvane.Game;

/// <summary>Whether a camera keeps a direction of its own or looks past its target at a centre.</summary>
public enum KQ_CamTYPE
{
    free,
    centered,
}

/// <summary>The camera of a 3D screen. It is inactive until it has a unit to follow.</summary>
public partial class KQ_CameraCtrl : KQ_Component
{
    private const float JoltDecay = 14,
        JoltBeat = 55;

    /// <summary>From the share of the follow or warp time to the share of the way.</summary>
    public Curve m_vFollow = new(new CurveKey(0, 0, 0, 1), new CurveKey(1, 1, 1, 0));

    /// <summary>
    /// From the place in the distance band to the pitch that is added, as a multiple of the base pitch.
    /// </summary>
    public Curve m_vPitch = new(new CurveKey(0, 0.3f, 1, 0), new CurveKey(1, -0.3f, 0, 1));

    /// <summary>Kept at the target.</summary>
    public SoundListener? m_vAudioListener;

    /// <summary>The type that it starts in.</summary>
    public KQ_CamTYPE m_eCamTYPE;

    /// <summary>The centres of the two sides of a field.</summary>
    public KQ_UnitBase? m_vFront,
        m_vEnd;

    /// <summary>The band of distances to the centre over which the pitch changes; no length, no change.</summary>
    public float m_fPitchLength,
        m_fPitchStart;

    /// <summary>Seconds in which it catches up.</summary>
    public float m_fFollowTime;

    /// <summary>Degrees added to the direction of the centre.</summary>
    public float m_fCenterDIR;

    /// <summary>Seconds of the glide after a change of type or centre.</summary>
    public float m_fWarpTime;

    /// <summary>Metres from the target's camera point.</summary>
    public float m_fDistance;

    /// <summary>Turning free, it keeps the direction that it had.</summary>
    public bool m_bKeepDIR;

    /// <summary>Degrees added to the pitch.</summary>
    public float m_fBasePitch;

    /// <summary>It never trails.</summary>
    public bool m_bIgnoreFollow;

    private KQ_UnitBase? m_vTarget;
    private KQ_UnitBase? m_vCenter;
    private float m_fWarpTIME;
    private float m_fDIR;
    private Vector3 m_vROT;
    private float m_fJolt;
    private bool m_bPrepared;
    private int m_iHolders;

    [NotContent]
    public KQ_UnitBase? a_vCenter
    {
        get => m_vCenter.OrNull();
        set => ResetCenter(value);
    }

    [NotContent]
    public KQ_UnitBase? a_vTarget
    {
        get => m_vTarget.OrNull();
        set => SetCamTarget(value);
    }
    public float a_fDistance
    {
        get => m_fDistance;
        set => m_fDistance = value;
    }
    public float a_fCenterDIR
    {
        get => m_fCenterDIR;
        set => m_fCenterDIR = value;
    }
    public float a_fFollowTime
    {
        get => m_fFollowTime;
        set => m_fFollowTime = value;
    }
    public float a_fWarpTime
    {
        get => m_fWarpTime;
        set => m_fWarpTime = value;
    }
    public float a_fBasePitch
    {
        get => m_fBasePitch;
        set => m_fBasePitch = value;
    }
    public bool a_bIgnoreFollow
    {
        get => m_bIgnoreFollow;
        set => m_bIgnoreFollow = value;
    }
    public KQ_CamTYPE a_eCamTYPE => m_eCamTYPE;

    /// <summary>Of a free camera, as steering knows it.</summary>
    public float a_fDIR => m_fDIR + m_fRoundKnown;

    public Vector3 a_vCenterPOS => m_vCenter.OrNull()?.Owner.Position ?? Vector3.Zero;
    public KQ_UnitType a_eCenterTYPE => m_vCenter.OrNull()?.m_eUnitTYPE ?? KQ_UnitType.None;
    public long a_lCenterID => m_vCenter.OrNull()?.a_lUnitID ?? 0;

    private Vector3 CamPoint =>
        (m_vTarget.OrNull()?.a_vCamTarget ?? Vector3.Zero) + Vector3.Transform(new(m_vView.X, 0, m_vView.Y), Heading);

    /// <summary>Turns what is level.</summary>
    private Quaternion Heading => Rotations.FromEuler(Vector3.UnitY * AnglesOf(m_eCamTYPE).Y);

    /// <summary>Where it would stand in that type if it did not trail.</summary>
    public virtual Vector3 GetCamPOS(KQ_CamTYPE eCamTYPE)
    {
        var vAngles = AnglesOf(eCamTYPE) - Vector3.UnitX * m_vView.W;
        return CamPoint - Vector3.Transform(Vector3.UnitZ * (m_fDistance + m_vView.Z), Rotations.FromEuler(vAngles));
    }

    public virtual void ResetDIR(bool bKeepDIR)
    {
        if (m_eCamTYPE == KQ_CamTYPE.free)
            m_fDIR = bKeepDIR ? Rotations.Bearing(CamPoint - GetCamPOS(KQ_CamTYPE.centered)) : m_vROT.Y;
    }

    public virtual void InitCamera(
        KQ_CamTYPE eCamTYPE,
        KQ_UnitBase? vCenter,
        float fPitch,
        float fYaw,
        float fCenterDIR
    )
    {
        (m_eCamTYPE, m_vCenter, m_fCenterDIR, m_fDIR) = (eCamTYPE, vCenter, fCenterDIR, fYaw);
        (m_vROT, m_bPrepared) = (new Vector3(fPitch, fYaw, 0), true);
    }

    public virtual void InitCameraBothSide(bool bFront)
    {
        if (m_vFront.Exists() && m_vEnd.Exists())
            m_vCenter = bFront ? m_vFront : m_vEnd;
    }

    /// <summary>At once, and from now on, a free camera looks that way.</summary>
    public void TurnTo(float fYaw)
    {
        m_vROT.Y = fYaw;
        (m_fRoundGoal, m_fRound, m_fRoundKnown, m_fRoundSpeed) = (0, 0, 0, 0);
        ResetDIR(false);
        Owner.Position = GetCamPOS(m_eCamTYPE);
    }

    public virtual void ResetTYPE(KQ_CamTYPE eCamTYPE)
    {
        if (eCamTYPE == m_eCamTYPE)
            return;

        SetWarpTIME();
        m_eCamTYPE = eCamTYPE;
        ResetDIR(m_bKeepDIR);
    }

    public virtual void ResetCenter(KQ_UnitBase? vCenter)
    {
        if (vCenter != m_vCenter && m_eCamTYPE == KQ_CamTYPE.centered)
            SetWarpTIME();

        m_vCenter = vCenter;
    }

    public virtual void ResetKeepDIR(bool bKeepDIR) => m_bKeepDIR = bKeepDIR;

    public virtual void EnableKeepDIR() => ResetKeepDIR(true);

    public virtual void DisableKeepDIR() => ResetKeepDIR(false);

    public virtual void ToCenteredTYPE() => ResetTYPE(KQ_CamTYPE.centered);

    public virtual void ToFreeTYPE() => ResetTYPE(KQ_CamTYPE.free);

    public virtual void SetCamTarget(KQ_UnitBase? vTarget)
    {
        m_vTarget = vTarget;
        Owner.SetActive(true);
    }

    public void SetWarpTIME() => m_fWarpTIME = m_fWarpTime;

    /// <summary>Hands the camera to a cutscene, or takes it back. One may begin before the last has ended.</summary>
    public void Hold(bool bHold) => Enabled = (m_iHolders += bHold ? 1 : -1) == 0;

    /// <summary>A short nod of so many degrees, for a heavy blow.</summary>
    public void Jolt(float fDegrees) => m_fJolt = MathF.Max(m_fJolt, fDegrees);

    protected override void OnCreate()
    {
        base.OnCreate();

        // The screen may be created first, and have set the camera up already.
        if (!m_bPrepared)
            m_vROT = Owner.Euler;

        ResetDIR(false);
        Owner.SetActive(m_vTarget.Exists());
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        Owner.Position = GetCamPOS(m_eCamTYPE);
    }

    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        Owner.Get<Camera>().OrNull()?.Subject = m_vTarget.OrNull()?.Owner;
        if (!m_vTarget.Exists())
            return;

        KeepInView(m_vTarget);
        GoRound(m_vTarget);
        var fShare = !m_bIgnoreFollow && m_fFollowTime > 0 ? Passed / m_fFollowTime : 1;
        if (m_fWarpTIME > 0)
        {
            fShare = 1 - m_fWarpTIME / m_fWarpTime;
            m_fWarpTIME -= Time.Delta;
        }

        Owner.Position = Vector3.Lerp(Owner.Position, GetCamPOS(m_eCamTYPE), m_vFollow.Evaluate(fShare));
        Owner.LookAt(CamPoint);
        m_fJolt = m_fJolt > 0.01f ? m_fJolt * MathF.Exp(-JoltDecay * Time.Delta) : 0;
        if (m_fJolt > 0)
            Owner.Rotation *= Rotations.FromEuler(new Vector3(m_fJolt * MathF.Sin(Time.Now * JoltBeat), 0, 0));

        if (m_vAudioListener.Exists() && m_vAudioListener.Owner != Owner)
            m_vAudioListener.Owner.Position = CamPoint;
    }

    private Vector3 AnglesOf(KQ_CamTYPE eCamTYPE)
    {
        var vAngles = new Vector3(m_fBasePitch + m_vROT.X, m_fDIR + m_fRound, 0);
        if (eCamTYPE != KQ_CamTYPE.centered)
            return vAngles;

        var vWay = (a_vCenterPOS - (m_vTarget.OrNull()?.Owner.Position ?? Vector3.Zero)) with { Y = 0 };
        vAngles.Y = Rotations.Bearing(vWay) + m_fCenterDIR;
        if (m_fPitchLength > 0)
            vAngles.X += m_vROT.X * m_vPitch.Evaluate((vWay.Length() - MathF.Max(m_fPitchStart, 0)) / m_fPitchLength);

        return vAngles;
    }
}
