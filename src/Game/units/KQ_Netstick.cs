namespace Orvane.Game;

/// <summary>
/// Stick that moves a unit. For this client's player, it reads the stick and the buttons on the screen, and tells the
/// room about changes. For another player, it contains the values of the last message.
/// </summary>
/// <remarks>
/// All directions are relative to the camera. So they stay right on other clients while the camera moves around the
/// centre of a field. They are whole steps, clockwise from the camera's direction.
/// </remarks>
public class KQ_Netstick
{
    /// <summary>Steps in a full turn.</summary>
    public const int m_iDirectionCount = KQ_JoystickCtrl.FacingSteps;

    private const int NoDirection = KQ_JoystickCtrl.m_iDirectionNone;

    /// <summary>Receiver of messages for the whole room.</summary>
    private const long Everyone = 0;

    /// <summary>Distance in metres that a running hero covers before the next message about a turn.</summary>
    private const float DistanceBetweenTurnMessages = 1;

    /// <summary>Names of the buttons. The index is a value of <see cref="KQ_JoyCMD"/>.</summary>
    private static readonly string[] m_vKeyNames = ["Attack", "Skill1", "Skill2", "Skill3", "Skill4", "Craze", "Dodge"];

    /// <summary>Last message that was sent to the whole room.</summary>
    private readonly CC_JOYCMD m_vJOYCMD = new();

    private KQ_JoystickCtrl? m_vJoystickCtrl;
    private KQ_CameraCtrl? m_vCameraCtrl;
    private bool m_bUseNET;

    // Values from the messages of another player.
    private readonly bool[] m_vCMDs = new bool[(int)KQ_JoyCMD.Count];
    private KQ_UnitBase? m_vCenter;
    private KQ_CamTYPE m_eCamTYPE;
    private float m_fCenterDIR;
    private float m_fCamDIR;
    private int m_iMoveDIR = NoDirection;
    private int m_iDIR;

    /// <summary>Stick on the screen. Null for another player.</summary>
    public KQ_JoystickCtrl? a_vJoystickCtrl => m_vJoystickCtrl.OrNull();

    /// <summary>True if the stick moves the unit in this frame, false if the AI does.</summary>
    public bool a_bEnableCMD { get; set; }

    public bool a_bPaused { get; set; }

    /// <summary>True if the player's keys move the unit now.</summary>
    public bool TakesKeys => !a_bPaused && a_vJoystickCtrl is { TakesKeys: true };

    private static KQ_Session? Room =>
        KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM) is { a_bReady: true } vRoom ? vRoom : null;

    public virtual void ResetJoystickCtrl(KQ_JoystickCtrl? vJoystickCtrl) => m_vJoystickCtrl = vJoystickCtrl;

    public virtual void ResetCamera(KQ_CameraCtrl? vCameraCtrl) => m_vCameraCtrl = vCameraCtrl;

    public virtual void ResetUseNET(bool bUseNET) => m_bUseNET = bUseNET;

    /// <summary>Returns true if the stick sends or receives messages.</summary>
    public virtual bool UseNET() => m_bUseNET && !KQ_ResMGR.a_inst.a_bOFFLINE;

    public virtual bool CanUseNET() => UseNET() && Room != null;

    /// <summary>Returns true if a player moves the unit with this stick, on this client or on another.</summary>
    public virtual bool CanUSE() => m_vJoystickCtrl.Exists() || UseNET();

    /// <summary>Returns true if a button is pressed, or if the unit has not reacted to its last press yet.</summary>
    public virtual bool GetTouched(KQ_JoyCMD eJoyCMD)
    {
        if (m_vJoystickCtrl.Exists())
            return FindButton(eJoyCMD).OrNull()?.GetTouched() == true;

        return eJoyCMD < KQ_JoyCMD.Count && m_vCMDs[(int)eJoyCMD];
    }

    /// <summary>Decides at random whether automatic play presses a button.</summary>
    public virtual bool RandomTouch(KQ_JoyCMD eJoyCMD) => FindButton(eJoyCMD).OrNull()?.RandomTouch() == true;

    /// <summary>Forgets the press of a button, because the unit has reacted to it.</summary>
    public virtual void ResetTouched(KQ_JoyCMD eJoyCMD)
    {
        if (eJoyCMD == KQ_JoyCMD.Dodge)
            m_vCMDs[(int)eJoyCMD] = false;

        FindButton(eJoyCMD).OrNull()?.ResetTouched();
    }

    /// <summary>Returns the direction in which the player holds the stick, or m_iDirectionNone.</summary>
    public virtual int GetMoveDIR() => m_vJoystickCtrl.OrNull()?.a_iDIR ?? m_iMoveDIR;

    /// <summary>Returns the rotation that the stick gives to a unit at a position.</summary>
    public virtual Quaternion GetDIR(Vector3 vPOS)
    {
        var iStep = m_vJoystickCtrl.OrNull()?.a_iLocalDIR ?? m_iDIR;
        var fDegrees = GetCameraDegrees(vPOS) + iStep * 360f / m_iDirectionCount;
        return Rotations.FromEuler(new Vector3(0, fDegrees, 0));
    }

    /// <summary>Returns the step that is nearest to the rotation of a unit at a position.</summary>
    public virtual int CalcLocalDIR(Quaternion vROT, Vector3 vPOS)
    {
        var fDegrees = (Rotations.ToEuler(vROT).Y - GetCameraDegrees(vPOS)) % 360;
        if (fDegrees < 0)
            fDegrees += 360;

        return (int)(fDegrees * m_iDirectionCount / 360 + 0.5f) % m_iDirectionCount;
    }

    /// <summary>Sets the direction of the stick to that of its unit.</summary>
    public virtual void InitDIR(Quaternion vROT, Vector3 vPOS)
    {
        m_iDIR = CalcLocalDIR(vROT, vPOS);
        m_vJoystickCtrl.OrNull()?.a_iLocalDIR = m_iDIR;
    }

    /// <summary>
    /// Updates the stick after its unit has turned by itself. This causes no message, because the unit turns on all
    /// clients. Does nothing while the player holds a direction.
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

    /// <summary>Assigns a skill to the button of a slot.</summary>
    /// <param name="bTutorial">True if the tutorial explains this skill.</param>
    public virtual void ResetSKILL(KQ_SkillSLOT eSlot, KQ_CharSkillBase? vSkill, bool bTutorial)
    {
        if (!m_vJoystickCtrl.Exists())
            return;

        vSkill?.a_UseTutorial = bTutorial;
        m_vJoystickCtrl.ResetSKILL(eSlot, vSkill);
    }

    public void ResetTutorialPad(KQ_TutorialStageType eStep, KQ_SkillSLOT eSlot, KQ_CharSkillBase? vSkill) =>
        m_vJoystickCtrl.OrNull()?.ResetPad(eStep, eSlot, vSkill);

    /// <summary>Reads the stick on the screen. Called in every frame before the units move.</summary>
    public virtual void OnUPDATE(KQ_UIBaseEx? vHostUI, KQ_UnitBase? vUnit)
    {
        if (!m_vJoystickCtrl.Exists() || a_bPaused)
            return;

        m_vJoystickCtrl.OnUPDATE(vHostUI, vUnit);
        vUnit.OrNull()?.UpdateRandomDodge();
        UpdateCMD(vUnit);
    }

    /// <summary>Called in every frame after the units have moved.</summary>
    public virtual void OnLateUPDATE(KQ_UnitBase? vUnit)
    {
        if (!m_vJoystickCtrl.Exists() || a_bPaused)
            return;

        m_vJoystickCtrl.OnLateUPDATE();
        UpdateCMD(vUnit);
    }

    /// <summary>
    /// Tells the room if something has changed. Presses of buttons, changes of the camera and stops are sent
    /// immediately. Turns of a running hero are sent once per metre.
    /// </summary>
    public virtual void UpdateCMD(KQ_UnitBase? vUnit)
    {
        if (!UseNET() || !vUnit.Exists() || !m_vCameraCtrl.Exists() || m_vJoystickCtrl.OrNull() is not { } vStick)
            return;

        if (CheckCMD() || IsTurnToSend(vStick, vUnit))
            SendCC_JOYCMD(vUnit);
    }

    /// <summary>Returns true if a button or the camera has changed since the last message (m_vJOYCMD).</summary>
    public virtual bool CheckCMD()
    {
        if (m_vCameraCtrl.OrNull() is { } vCamera && HasCameraChanged(vCamera))
            return true;

        for (var eJoyCMD = KQ_JoyCMD.Attack; eJoyCMD < KQ_JoyCMD.Count; eJoyCMD++)
        {
            if (IsPressed(m_vJOYCMD, eJoyCMD) != GetTouched(eJoyCMD))
                return true;
        }

        return false;
    }

    /// <summary>Sends the state of the stick, the buttons and the camera.</summary>
    /// <param name="lTargetID">ID of a player who has just entered the room, or 0 for everyone.</param>
    public virtual void SendCC_JOYCMD(KQ_UnitBase? vUnit, long lTargetID = Everyone)
    {
        if (Room is not { } vRoom || !vUnit.Exists())
            return;

        if (m_vCameraCtrl.OrNull() is not { } vCamera || m_vJoystickCtrl.OrNull() is not { } vStick)
            return;

        // Messages to everyone are remembered, to find out later what has changed.
        var vMSG = lTargetID > Everyone ? new CC_JOYCMD() : m_vJOYCMD;
        vMSG.m_btCamTYPE = (byte)vCamera.a_eCamTYPE;
        vMSG.m_fCamDIR = vCamera.a_fDIR;
        vMSG.m_fCenterDIR = vCamera.a_fCenterDIR;
        vMSG.m_btCenterTYPE = (byte)vCamera.a_eCenterTYPE;
        vMSG.m_lCenterID = vCamera.a_lCenterID;

        vMSG.m_iLocalDIR = vStick.a_iLocalDIR;
        vMSG.m_iMoveDIR = vStick.a_iDIR;

        var vPOS = vUnit.Owner.Position;
        vMSG.m_fPosX = vPOS.X;
        vMSG.m_fPosY = vPOS.Y;
        vMSG.m_fPosZ = vPOS.Z;
        vMSG.m_btUnitTYPE = (byte)vUnit.a_eUnitTYPE;
        vMSG.m_lUnitID = vUnit.a_lUnitID;

        vMSG.m_vCMDs.Clear();
        for (var eJoyCMD = KQ_JoyCMD.Attack; eJoyCMD < KQ_JoyCMD.Count; eJoyCMD++)
            vMSG.m_vCMDs.Add(GetTouched(eJoyCMD));

        vRoom.SendCS_BROADCASTING(lTargetID, vMSG);
    }

    /// <summary>Takes over the state of another player's stick.</summary>
    public virtual void OnCC_JOYCMD(KQ_UIBaseMMO vHostUI, CC_JOYCMD vMSG)
    {
        TakeOverButtons(vMSG);
        TakeOverCamera(vHostUI, vMSG);

        // Where the player holds the stick, if at all, and where the unit looks, which is one of the steps of a full
        // turn.
        m_iMoveDIR = vMSG.m_iMoveDIR;
        m_iDIR = vMSG.m_iLocalDIR % m_iDirectionCount;
    }

    private void TakeOverButtons(CC_JOYCMD vMSG)
    {
        // The messages about the press and the release of a dodge often arrive in the same frame. The press must not be
        // lost.
        var isDodgePressed = m_vCMDs[(int)KQ_JoyCMD.Dodge];
        for (var eJoyCMD = KQ_JoyCMD.Attack; eJoyCMD < KQ_JoyCMD.Count; eJoyCMD++)
            m_vCMDs[(int)eJoyCMD] = IsPressed(vMSG, eJoyCMD);

        m_vCMDs[(int)KQ_JoyCMD.Dodge] |= isDodgePressed;
    }

    /// <summary>Takes over the camera of another player, because the directions of their stick relate to it.</summary>
    private void TakeOverCamera(KQ_UIBaseMMO vHostUI, CC_JOYCMD vMSG)
    {
        m_eCamTYPE = (KQ_CamTYPE)vMSG.m_btCamTYPE;
        m_vCenter = null;
        if (m_eCamTYPE == KQ_CamTYPE.centered && vMSG.m_lCenterID > 0)
            m_vCenter = vHostUI.FindUNIT<KQ_UnitBase>((KQ_UnitType)vMSG.m_btCenterTYPE, vMSG.m_lCenterID);

        // A damaged message could contain values that are no numbers. Then their sum isn't one either.
        if (float.IsFinite(vMSG.m_fCenterDIR + vMSG.m_fCamDIR))
        {
            m_fCenterDIR = vMSG.m_fCenterDIR;
            m_fCamDIR = vMSG.m_fCamDIR;
        }
    }

    /// <summary>Makes a unit run to another one. Without a goal, it stops.</summary>
    public virtual void RunTO(KQ_AnimatableUnit? vUnit, KQ_AnimatableUnit? vGoal)
    {
        if (UseNET())
            SendCC_RUN_TO(vUnit, vGoal);
        else
            vUnit.OrNull()?.RunTO(vGoal);
    }

    /// <summary>
    /// Asks the room to let a unit run, or stop if there is no goal. When the message comes back, the unit runs on all
    /// clients. Until then, its AI does nothing.
    /// </summary>
    public virtual void SendCC_RUN_TO(KQ_AnimatableUnit? vUnit, KQ_AnimatableUnit? vGoal)
    {
        if (!vUnit.Exists() || Room is not { } vRoom)
            return;

        // Stands for no goal, because no unit has this type.
        const KQ_UnitType eNoGoal = KQ_UnitType.Count;

        var vPOS = vUnit.Owner.Position;
        vUnit.a_bRunTO = true;
        vRoom.SendCS_BROADCASTING(
            Everyone,
            new CC_RUN_TO
            {
                m_btUnitType = (byte)vUnit.a_eUnitTYPE,
                m_btGoalType = (byte)(vGoal.OrNull()?.a_eUnitTYPE ?? eNoGoal),
                m_lUnitID = vUnit.a_lUnitID,
                m_lGoalID = vGoal.OrNull()?.a_lUnitID ?? 0,
                m_fPosX = vPOS.X,
                m_fPosY = vPOS.Y,
                m_fPosZ = vPOS.Z,
            }
        );
    }

    private static bool IsPressed(CC_JOYCMD vMSG, KQ_JoyCMD eJoyCMD) =>
        (int)eJoyCMD < vMSG.m_vCMDs?.Count && vMSG.m_vCMDs[(int)eJoyCMD];

    private KQ_JoyButtonCtrl? FindButton(KQ_JoyCMD eJoyCMD) =>
        eJoyCMD < KQ_JoyCMD.Count ? m_vJoystickCtrl.OrNull()?.GetButtonCtrl(m_vKeyNames[(int)eJoyCMD]) : null;

    /// <summary>Returns true if the stick has stopped or turned, and the turn must be sent now.</summary>
    private bool IsTurnToSend(KQ_JoystickCtrl vStick, KQ_UnitBase vUnit)
    {
        var hasTurned = vStick.a_iLocalDIR != m_vJOYCMD.m_iLocalDIR || vStick.a_iDIR != m_vJOYCMD.m_iMoveDIR;
        if (!hasTurned)
            return false;

        var hasStopped = vStick.a_iDIR == NoDirection;
        var vSentPOS = new Vector3(m_vJOYCMD.m_fPosX, m_vJOYCMD.m_fPosY, m_vJOYCMD.m_fPosZ);
        var fSquaredDistance = Vector3.DistanceSquared(vUnit.Owner.Position, vSentPOS);
        return hasStopped || fSquaredDistance >= DistanceBetweenTurnMessages * DistanceBetweenTurnMessages;
    }

    private bool HasCameraChanged(KQ_CameraCtrl vCamera)
    {
        var isSameType = m_vJOYCMD.m_btCamTYPE == (byte)vCamera.a_eCamTYPE;
        var isSameCentre =
            m_vJOYCMD.m_btCenterTYPE == (byte)vCamera.a_eCenterTYPE && m_vJOYCMD.m_lCenterID == vCamera.a_lCenterID;
        var isSameDirection = m_vJOYCMD.m_fCenterDIR == vCamera.a_fCenterDIR && m_vJOYCMD.m_fCamDIR == vCamera.a_fDIR;
        return !isSameType || !isSameCentre || !isSameDirection;
    }

    /// <summary>
    /// Returns the direction of the camera in degrees, from which all directions of the stick are counted. A centered
    /// camera looks from the unit to the centre of the field, so its direction depends on the unit's position. Both
    /// kinds of camera can look some degrees to the side, which is added.
    /// </summary>
    private float GetCameraDegrees(Vector3 vPOS)
    {
        // The stick of another player has no camera here, only the values of the last message.
        var vCamera = m_vCameraCtrl.OrNull();
        var eType = vCamera?.a_eCamTYPE ?? m_eCamTYPE;
        var fToSide = vCamera?.a_fCenterDIR ?? m_fCenterDIR;
        if (eType != KQ_CamTYPE.centered)
            return fToSide + (vCamera?.a_fDIR ?? m_fCamDIR);

        var vCentre = vCamera?.a_vCenterPOS ?? m_vCenter.OrNull()?.Owner.Position ?? Vector3.Zero;
        return fToSide + Rotations.Bearing(vCentre - vPOS);
    }
}
