namespace Orvane.Game;

/// <summary>
/// What steers a unit. The player's reads the stick on screen and tells the room of its changes; another player's
/// answers from the last message. Directions are whole steps relative to the camera, so that they stay true while the
/// camera swings round its centre.
/// </summary>
public class KQ_Netstick
{
    public const int m_iDirectionCount = KQ_JoystickCtrl.FacingSteps;

    private const int NoDirection = KQ_JoystickCtrl.m_iDirectionNone;

    private static readonly string[] m_vKeyNames = ["Attack", "Skill1", "Skill2", "Skill3", "Skill4", "Craze", "Dodge"];

    private readonly CC_JOYCMD m_vJOYCMD = new();
    private readonly bool[] m_vCMDs = new bool[(int)KQ_JoyCMD.Count];
    private KQ_JoystickCtrl? m_vJoystickCtrl;
    private KQ_CameraCtrl? m_vCameraCtrl;
    private KQ_UnitBase? m_vCenter;
    private KQ_CamTYPE m_eCamTYPE;
    private float m_fCenterDIR;
    private float m_fCamDIR;
    private bool m_bUseNET;
    private int m_iMoveDIR = NoDirection;
    private int m_iDIR;

    public KQ_JoystickCtrl? a_vJoystickCtrl => m_vJoystickCtrl.OrNull();

    /// <summary>It drives its unit in this frame.</summary>
    public bool a_bEnableCMD { get; set; }

    public bool a_bPaused { get; set; }

    private static KQ_Session? Room =>
        KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM) is { a_bReady: true } vRoom ? vRoom : null;

    public virtual void ResetJoystickCtrl(KQ_JoystickCtrl? vJoystickCtrl) => m_vJoystickCtrl = vJoystickCtrl;

    public virtual void ResetCamera(KQ_CameraCtrl? vCameraCtrl) => m_vCameraCtrl = vCameraCtrl;

    public virtual void ResetUseNET(bool bUseNET) => m_bUseNET = bUseNET;

    public virtual bool UseNET() => m_bUseNET && !KQ_ResMGR.a_inst.a_bOFFLINE;

    public virtual bool CanUseNET() => UseNET() && Room != null;

    public virtual bool CanUSE() => m_vJoystickCtrl.Exists() || UseNET();

    public virtual bool GetTouched(KQ_JoyCMD eJoyCMD) =>
        m_vJoystickCtrl.Exists()
            ? ButtonOf(eJoyCMD).OrNull()?.GetTouched() == true
            : eJoyCMD < KQ_JoyCMD.Count && m_vCMDs[(int)eJoyCMD];

    public virtual bool RandomTouch(KQ_JoyCMD eJoyCMD) => ButtonOf(eJoyCMD).OrNull()?.RandomTouch() == true;

    public virtual void ResetTouched(KQ_JoyCMD eJoyCMD)
    {
        if (eJoyCMD == KQ_JoyCMD.Dodge)
            m_vCMDs[(int)eJoyCMD] = false;

        ButtonOf(eJoyCMD).OrNull()?.ResetTouched();
    }

    /// <summary>The button's last press has had its blow.</summary>
    public void MarkServed(KQ_JoyCMD eJoyCMD) => ButtonOf(eJoyCMD).OrNull()?.MarkServed();

    /// <summary>A press that has not had its blow is not forgotten yet, unless it is older than that.</summary>
    public void KeepTouched(KQ_JoyCMD eJoyCMD, float fPatience = float.PositiveInfinity) =>
        ButtonOf(eJoyCMD).OrNull()?.KeepTouched(fPatience);

    public virtual int GetMoveDIR() => m_vJoystickCtrl.OrNull()?.a_iDIR ?? m_iMoveDIR;

    /// <summary>The facing of a unit that stands there.</summary>
    public virtual Quaternion GetDIR(Vector3 vPOS)
    {
        var iStep = m_vJoystickCtrl.OrNull()?.a_iLocalDIR ?? m_iDIR;
        return Rotations.FromEuler(new Vector3(0, ReferenceYaw(vPOS) + iStep * 360f / m_iDirectionCount, 0));
    }

    /// <summary>The step that comes nearest to that facing.</summary>
    public virtual int CalcLocalDIR(Quaternion vROT, Vector3 vPOS)
    {
        var fAngle = (Rotations.ToEuler(vROT).Y - ReferenceYaw(vPOS)) % 360;
        return (int)((fAngle < 0 ? fAngle + 360 : fAngle) * m_iDirectionCount / 360 + 0.5f) % m_iDirectionCount;
    }

    public virtual void InitDIR(Quaternion vROT, Vector3 vPOS)
    {
        m_iDIR = CalcLocalDIR(vROT, vPOS);
        m_vJoystickCtrl.OrNull()?.a_iLocalDIR = m_iDIR;
    }

    /// <summary>
    /// Follows a unit that has turned by itself, which is no news for the room. A direction that is held stays.
    /// </summary>
    public virtual void ResetDIR(Quaternion vROT, Vector3 vPOS)
    {
        if (GetMoveDIR() != NoDirection)
            return;

        InitDIR(vROT, vPOS);
        if (m_vJoystickCtrl.Exists())
            m_vJOYCMD.m_iLocalDIR = m_iDIR;
    }

    public virtual void ReleaseALL() => m_vJoystickCtrl.OrNull()?.ReleaseALL();

    public virtual void ReleaseDIR() => m_vJoystickCtrl.OrNull()?.ReleaseDIR();

    public virtual void EnableJoystickCtrl(bool bEnable) => m_vJoystickCtrl.OrNull()?.EnableJoystickCtrl(bEnable);

    public virtual void ResetJoystickVisible(bool bVisible) => m_vJoystickCtrl.OrNull()?.ResetVisible(bVisible);

    public virtual void ResetSKILL(KQ_SkillSLOT eSlot, KQ_CharSkillBase? vSkill, bool bTutorial)
    {
        if (!m_vJoystickCtrl.Exists())
            return;

        vSkill?.a_UseTutorial = bTutorial;
        m_vJoystickCtrl.ResetSKILL(eSlot, vSkill);
    }

    public void ResetTutorialPad(KQ_TutorialStageType eStep, KQ_SkillSLOT eSlot, KQ_CharSkillBase? vSkill) =>
        m_vJoystickCtrl.OrNull()?.ResetPad(eStep, eSlot, vSkill);

    public virtual void OnUPDATE(KQ_UIBaseEx? vHostUI, KQ_UnitBase? vUnit)
    {
        if (!m_vJoystickCtrl.Exists() || a_bPaused)
            return;

        m_vJoystickCtrl.OnUPDATE(vHostUI, vUnit);
        m_vCameraCtrl.OrNull()?.Steer(m_vJoystickCtrl.a_iDIR != NoDirection);
        vUnit.OrNull()?.UpdateRandomDodge();
        UpdateCMD(vUnit);
    }

    public virtual void OnLateUPDATE(KQ_UnitBase? vUnit)
    {
        if (!m_vJoystickCtrl.Exists() || a_bPaused)
            return;

        m_vJoystickCtrl.OnLateUPDATE();
        UpdateCMD(vUnit);
    }

    /// <summary>Buttons, camera and stops go out at once; turns during a run at most once a metre.</summary>
    public virtual void UpdateCMD(KQ_UnitBase? vUnit)
    {
        if (!UseNET() || !vUnit.Exists() || !m_vCameraCtrl.Exists() || m_vJoystickCtrl.OrNull() is not { } vStick)
            return;

        var bTurned = vStick.a_iLocalDIR != m_vJOYCMD.m_iLocalDIR || vStick.a_iDIR != m_vJOYCMD.m_iMoveDIR;
        var vSentPOS = new Vector3(m_vJOYCMD.m_fPosX, m_vJOYCMD.m_fPosY, m_vJOYCMD.m_fPosZ);
        if (
            CheckCMD()
            || (
                bTurned
                && (vStick.a_iDIR == NoDirection || Vector3.DistanceSquared(vUnit.Owner.Position, vSentPOS) >= 1)
            )
        )
        {
            SendCC_JOYCMD(vUnit);
        }
    }

    /// <summary>Whether a button or the camera differs from what was sent last.</summary>
    public virtual bool CheckCMD()
    {
        if (
            m_vCameraCtrl.OrNull() is { } vCamera
            && (
                m_vJOYCMD.m_btCenterTYPE,
                m_vJOYCMD.m_btCamTYPE,
                m_vJOYCMD.m_lCenterID,
                m_vJOYCMD.m_fCenterDIR,
                m_vJOYCMD.m_fCamDIR
            )
                != (
                    (byte)vCamera.a_eCenterTYPE,
                    (byte)vCamera.a_eCamTYPE,
                    vCamera.a_lCenterID,
                    vCamera.a_fCenterDIR,
                    vCamera.a_fDIR
                )
        )
        {
            return true;
        }

        for (var eJoyCMD = KQ_JoyCMD.Attack; eJoyCMD < KQ_JoyCMD.Count; eJoyCMD++)
        {
            if (Holds(m_vJOYCMD, eJoyCMD) != GetTouched(eJoyCMD))
                return true;
        }

        return false;
    }

    /// <param name="lTargetID">A newcomer whom alone it concerns; it then does not count as sent.</param>
    public virtual void SendCC_JOYCMD(KQ_UnitBase? vUnit, long lTargetID = 0)
    {
        if (
            Room is not { } vRoom
            || !vUnit.Exists()
            || m_vCameraCtrl.OrNull() is not { } vCamera
            || !m_vJoystickCtrl.Exists()
        )
        {
            return;
        }

        var (vMSG, vPOS) = (lTargetID > 0 ? new CC_JOYCMD() : m_vJOYCMD, vUnit.Owner.Position);
        (vMSG.m_btCamTYPE, vMSG.m_fCamDIR, vMSG.m_fCenterDIR) = (
            (byte)vCamera.a_eCamTYPE,
            vCamera.a_fDIR,
            vCamera.a_fCenterDIR
        );
        (vMSG.m_btCenterTYPE, vMSG.m_lCenterID) = ((byte)vCamera.a_eCenterTYPE, vCamera.a_lCenterID);
        (vMSG.m_iLocalDIR, vMSG.m_iMoveDIR) = (m_vJoystickCtrl.a_iLocalDIR, m_vJoystickCtrl.a_iDIR);
        (vMSG.m_fPosX, vMSG.m_fPosY, vMSG.m_fPosZ) = (vPOS.X, vPOS.Y, vPOS.Z);
        (vMSG.m_btUnitTYPE, vMSG.m_lUnitID) = ((byte)vUnit.a_eUnitTYPE, vUnit.a_lUnitID);
        vMSG.m_vCMDs.Clear();
        for (var eJoyCMD = KQ_JoyCMD.Attack; eJoyCMD < KQ_JoyCMD.Count; eJoyCMD++)
            vMSG.m_vCMDs.Add(GetTouched(eJoyCMD));

        vRoom.SendCS_BROADCASTING(lTargetID, vMSG);
    }

    public virtual void OnCC_JOYCMD(KQ_UIBaseMMO vHostUI, CC_JOYCMD vMSG)
    {
        // The press and the release of a dodge often arrive in one frame.
        for (var eJoyCMD = KQ_JoyCMD.Attack; eJoyCMD < KQ_JoyCMD.Count; eJoyCMD++)
            m_vCMDs[(int)eJoyCMD] = Holds(vMSG, eJoyCMD) || (eJoyCMD == KQ_JoyCMD.Dodge && m_vCMDs[(int)eJoyCMD]);

        m_eCamTYPE = (KQ_CamTYPE)vMSG.m_btCamTYPE;
        m_vCenter =
            m_eCamTYPE == KQ_CamTYPE.centered && vMSG.m_lCenterID > 0
                ? vHostUI.FindUNIT<KQ_UnitBase>((KQ_UnitType)vMSG.m_btCenterTYPE, vMSG.m_lCenterID)
                : null;
        (m_iMoveDIR, m_iDIR) = (vMSG.m_iMoveDIR, vMSG.m_iLocalDIR % m_iDirectionCount);
        if (float.IsFinite(vMSG.m_fCenterDIR + vMSG.m_fCamDIR))
            (m_fCenterDIR, m_fCamDIR) = (vMSG.m_fCenterDIR, vMSG.m_fCamDIR);
    }

    /// <summary>No goal stops the run.</summary>
    public virtual void RunTO(KQ_AnimatableUnit? vUnit, KQ_AnimatableUnit? vGoal)
    {
        if (UseNET())
            SendCC_RUN_TO(vUnit, vGoal);
        else
            vUnit.OrNull()?.RunTO(vGoal);
    }

    /// <summary>The run starts when the message comes back; the unit's AI rests until then.</summary>
    public virtual void SendCC_RUN_TO(KQ_AnimatableUnit? vUnit, KQ_AnimatableUnit? vGoal)
    {
        if (!vUnit.Exists() || Room is not { } vRoom)
            return;

        var vPOS = vUnit.Owner.Position;
        vUnit.a_bRunTO = true;
        vRoom.SendCS_BROADCASTING(
            0,
            new CC_RUN_TO
            {
                m_btUnitType = (byte)vUnit.a_eUnitTYPE,
                m_btGoalType = (byte)(vGoal.OrNull()?.a_eUnitTYPE ?? KQ_UnitType.Count),
                m_lUnitID = vUnit.a_lUnitID,
                m_lGoalID = vGoal.OrNull()?.a_lUnitID ?? 0,
                m_fPosX = vPOS.X,
                m_fPosY = vPOS.Y,
                m_fPosZ = vPOS.Z,
            }
        );
    }

    private static bool Holds(CC_JOYCMD vMSG, KQ_JoyCMD eJoyCMD) =>
        (int)eJoyCMD < vMSG.m_vCMDs?.Count && vMSG.m_vCMDs[(int)eJoyCMD];

    private KQ_JoyButtonCtrl? ButtonOf(KQ_JoyCMD eJoyCMD) =>
        eJoyCMD < KQ_JoyCMD.Count ? m_vJoystickCtrl.OrNull()?.GetButtonCtrl(m_vKeyNames[(int)eJoyCMD]) : null;

    /// <summary>The bearing that step 0 has at that place.</summary>
    private float ReferenceYaw(Vector3 vPOS)
    {
        var (eType, fCamDIR, fCenterDIR, vCenterPOS) = m_vCameraCtrl.OrNull() is { } vCamera
            ? (vCamera.a_eCamTYPE, vCamera.a_fDIR, vCamera.a_fCenterDIR, vCamera.a_vCenterPOS)
            : (m_eCamTYPE, m_fCamDIR, m_fCenterDIR, m_vCenter.OrNull()?.Owner.Position ?? Vector3.Zero);
        return fCenterDIR + (eType == KQ_CamTYPE.centered ? Rotations.Bearing(vCenterPOS - vPOS) : fCamDIR);
    }
}
