namespace Orvane.Game;

/// <summary>Ways in which a camera follows its target.</summary>
public enum KQ_CamTYPE
{
    /// <summary>The camera keeps its direction.</summary>
    free,

    /// <summary>The camera looks past the target at the centre of a field.</summary>
    centered,
}

/// <summary>Camera of a 3D screen. It follows a unit, usually the player's hero. Without one, it is inactive.</summary>
public class KQ_CameraCtrl : KQ_Component
{
    // How quickly a shake fades away, and how quickly the camera nods during it.
    private const float ShakeDecay = 14;
    private const float ShakeFrequency = 55;

    /// <summary>
    /// How the camera catches up with its target. From the elapsed share of the time to the covered share of the way.
    /// </summary>
    public Curve m_vFollow = new(new CurveKey(0, 0, 0, 1), new CurveKey(1, 1, 1, 0));

    /// <summary>
    /// How the pitch depends on the distance to the centre. From the position between <see cref="m_fPitchStart"/> and
    /// its end to a factor of the pitch that is added.
    /// </summary>
    public Curve m_vPitch = new(new CurveKey(0, 0.3f, 1, 0), new CurveKey(1, -0.3f, 0, 1));

    /// <summary>Listener for sounds. It stays at the target.</summary>
    public SoundListener? m_vAudioListener;

    /// <summary>Way in which the camera follows its target at first.</summary>
    public KQ_CamTYPE m_eCamTYPE;

    /// <summary>Centre of a field for players who start at its front.</summary>
    public KQ_UnitBase? m_vFront;

    /// <summary>Centre of a field for players who start at its end.</summary>
    public KQ_UnitBase? m_vEnd;

    /// <summary>Metres over which the pitch changes with the distance to the centre. 0 for no change.</summary>
    public float m_fPitchLength;

    /// <summary>Distance to the centre in metres at which the pitch begins to change.</summary>
    public float m_fPitchStart;

    /// <summary>Seconds in which the camera catches up with its target.</summary>
    public float m_fFollowTime;

    /// <summary>Degrees by which the camera looks to the side of the centre.</summary>
    public float m_fCenterDIR;

    /// <summary>Seconds in which the camera moves to another type or centre.</summary>
    public float m_fWarpTime;

    /// <summary>Metres between the camera and the point at which it looks.</summary>
    public float m_fDistance;

    /// <summary>If true, a centered camera that becomes free keeps its current direction.</summary>
    public bool m_bKeepDIR;

    /// <summary>Degrees that are added to the pitch.</summary>
    public float m_fBasePitch;

    /// <summary>If true, the camera follows its target without any delay.</summary>
    public bool m_bIgnoreFollow;

    private KQ_UnitBase? m_vTarget;
    private KQ_UnitBase? m_vCenter;

    /// <summary>Seconds until the camera has moved to another type or centre.</summary>
    private float m_fWarpTIME;

    /// <summary>Direction of the free camera in degrees.</summary>
    private float m_fDIR;

    private Vector3 m_vROT;

    /// <summary>Current strength of a shake in degrees.</summary>
    private float m_fShake;

    private bool m_bInitialized;

    /// <summary>Number of cutscenes that control the camera.</summary>
    private int m_iHolderCount;

    [NotContent]
    public KQ_UnitBase? a_vCenter
    {
        get => m_vCenter.OrNull();
        set => ResetCenter(value);
    }

    /// <summary>Unit that the camera follows.</summary>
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

    /// <summary>Direction of the free camera in degrees, to which the stick relates.</summary>
    public float a_fDIR => m_fDIR;

    public Vector3 a_vCenterPOS => m_vCenter.OrNull()?.Owner.Position ?? Vector3.Zero;
    public KQ_UnitType a_eCenterTYPE => m_vCenter.OrNull()?.m_eUnitTYPE ?? KQ_UnitType.None;
    public long a_lCenterID => m_vCenter.OrNull()?.a_lUnitID ?? 0;

    /// <summary>Point at which the camera looks.</summary>
    private Vector3 LookPoint => m_vTarget.OrNull()?.a_vCamTarget ?? Vector3.Zero;

    /// <summary>
    /// Returns the position that the camera would have with this type, if it followed without a delay.
    /// </summary>
    public virtual Vector3 GetCamPOS(KQ_CamTYPE eCamTYPE) =>
        LookPoint - Vector3.Transform(Vector3.UnitZ * m_fDistance, Rotations.FromEuler(GetAngles(eCamTYPE)));

    /// <summary>
    /// Sets the direction of a free camera: its own, or that which it would have if it were centered.
    /// </summary>
    public virtual void ResetDIR(bool bKeepDIR)
    {
        if (m_eCamTYPE != KQ_CamTYPE.free)
            return;

        m_fDIR = bKeepDIR ? Rotations.Bearing(LookPoint - GetCamPOS(KQ_CamTYPE.centered)) : m_vROT.Y;
    }

    /// <summary>Sets up the camera. Called by the screen, maybe before the camera has been created.</summary>
    public virtual void InitCamera(
        KQ_CamTYPE eCamTYPE,
        KQ_UnitBase? vCenter,
        float fPitch,
        float fYaw,
        float fCenterDIR
    )
    {
        m_eCamTYPE = eCamTYPE;
        m_vCenter = vCenter;
        m_fCenterDIR = fCenterDIR;
        m_fDIR = fYaw;
        m_vROT = new Vector3(fPitch, fYaw, 0);
        m_bInitialized = true;
    }

    /// <summary>Selects the centre for the side on which the player starts.</summary>
    public virtual void InitCameraBothSide(bool bFront)
    {
        if (m_vFront.Exists() && m_vEnd.Exists())
            m_vCenter = bFront ? m_vFront : m_vEnd;
    }

    /// <summary>Turns the camera immediately. A free camera keeps the new direction.</summary>
    public void TurnTo(float fYaw)
    {
        m_vROT.Y = fYaw;
        ResetDIR(bKeepDIR: false);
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

    /// <summary>Makes the camera follow a unit, and activates it.</summary>
    public virtual void SetCamTarget(KQ_UnitBase? vTarget)
    {
        m_vTarget = vTarget;
        Owner.SetActive(true);
    }

    /// <summary>Lets the camera move to its new place within the next <see cref="m_fWarpTime"/> seconds.</summary>
    public void SetWarpTIME() => m_fWarpTIME = m_fWarpTime;

    /// <summary>
    /// Lets a cutscene control the camera, or ends that. A cutscene may begin before the last one has ended, so the
    /// camera follows its target again when all have ended.
    /// </summary>
    public void Hold(bool bHold)
    {
        m_iHolderCount += bHold ? 1 : -1;
        Enabled = m_iHolderCount == 0;
    }

    /// <summary>Shakes the camera for a moment. A weaker shake has no effect on one that is stronger.</summary>
    public void Shake(float fDegrees) => m_fShake = MathF.Max(m_fShake, fDegrees);

    /// <summary>Takes over the rotation of the template, unless the screen has set up the camera already.</summary>
    protected override void OnCreate()
    {
        base.OnCreate();

        // The screen may have been created before the camera, and have set it up already.
        if (!m_bInitialized)
            m_vROT = Owner.Euler;

        ResetDIR(bKeepDIR: false);
        Owner.SetActive(m_vTarget.Exists());
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        Owner.Position = GetCamPOS(m_eCamTYPE);
    }

    /// <summary>Follows the target after it has moved.</summary>
    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        Owner.Get<Camera>().OrNull()?.Subject = m_vTarget.OrNull()?.Owner;
        if (!m_vTarget.Exists())
            return;

        SeeThroughAllies(m_vTarget);
        MoveToTarget();
        UpdateShake();

        if (m_vAudioListener.Exists() && m_vAudioListener.Owner != Owner)
            m_vAudioListener.Owner.Position = LookPoint;
    }

    /// <summary>Makes allies transparent in front of the target, so that they don't hide it.</summary>
    private void SeeThroughAllies(KQ_UnitBase vTarget)
    {
        if (Owner.Get<Camera>().OrNull() is not { } vCamera || KQ_UIBaseEx.a_vCurrent3D.OrNull() is not { } vStage)
            return;

        vCamera.SeeThroughObjects.Clear();
        foreach (var (_, vUnit) in vStage.a_dicUNIT)
        {
            if (vStage.FilterUnit<KQ_CharacterCtrl>(vTarget, vUnit, KQ_RelationType.alliance, bCheckAlive: true))
                vCamera.SeeThroughObjects.Add(vUnit.Owner);
        }
    }

    /// <summary>Moves the camera a part of the way to its place, and turns it to the target.</summary>
    private void MoveToTarget()
    {
        var hasDelay = !m_bIgnoreFollow && m_fFollowTime > 0;
        var fUsualShare = hasDelay ? Time.Delta / m_fFollowTime : 1;

        // When the camera has got another type or centre, it moves to its new place within a fixed time (a warp).
        var isWarping = m_fWarpTIME > 0;
        var fShareOfTime = isWarping ? AdvanceWarp() : fUsualShare;

        // With or without a warp, the curve turns the share of the time into a share of the way.
        var fShareOfWay = m_vFollow.Evaluate(fShareOfTime);
        Owner.Position = Vector3.Lerp(Owner.Position, GetCamPOS(m_eCamTYPE), fShareOfWay);
        Owner.LookAt(LookPoint);
    }

    /// <summary>
    /// Returns which share of the time of a warp has elapsed, and counts this frame. In each frame, the camera covers
    /// this growing share of the way that is left, so it arrives in time.
    /// </summary>
    private float AdvanceWarp()
    {
        var fDuration = m_fWarpTime;
        var fTimeLeft = m_fWarpTIME;
        m_fWarpTIME -= Time.Delta;
        return 1 - fTimeLeft / fDuration;
    }

    private void UpdateShake()
    {
        const float fWeakestShake = 0.01f;
        m_fShake = m_fShake > fWeakestShake ? m_fShake * MathF.Exp(-ShakeDecay * Time.Delta) : 0;
        if (m_fShake <= 0)
            return;

        var fNod = m_fShake * MathF.Sin(Time.Now * ShakeFrequency);
        Owner.Rotation *= Rotations.FromEuler(new Vector3(fNod, 0, 0));
    }

    /// <summary>
    /// Returns the angles in degrees that the camera would have with this type: X is how far it looks down, Y its
    /// direction. A centered camera looks from the target to the centre of the field.
    /// </summary>
    private Vector3 GetAngles(KQ_CamTYPE eCamTYPE)
    {
        if (eCamTYPE != KQ_CamTYPE.centered)
            return new Vector3(m_fBasePitch + m_vROT.X, m_fDIR, 0);

        var vToCentre = (a_vCenterPOS - (m_vTarget.OrNull()?.Owner.Position ?? Vector3.Zero)) with { Y = 0 };
        return new Vector3(GetCenteredPitch(vToCentre.Length()), Rotations.Bearing(vToCentre) + m_fCenterDIR, 0);
    }

    /// <summary>
    /// Returns how far a centered camera looks down. It can look down more near the centre, and less far from it.
    /// </summary>
    private float GetCenteredPitch(float fDistanceToCentre)
    {
        var fPitch = m_fBasePitch + m_vROT.X;
        if (m_fPitchLength <= 0)
            return fPitch;

        // 0 where the pitch begins to change, 1 where it has changed completely.
        var fShare = (fDistanceToCentre - MathF.Max(m_fPitchStart, 0)) / m_fPitchLength;

        // The curve says which part of the camera's own pitch is added, for example 0.3 or -0.3.
        return fPitch + m_vPitch.Evaluate(fShare) * m_vROT.X;
    }
}
