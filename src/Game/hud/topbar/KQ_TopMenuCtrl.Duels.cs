namespace Orvane.Game;

public enum KQ_DetailInfoUserActionType
{
    DuelPve = 0,
    AddFriend = 1,
    DuelPvp = 2,
}

// Buttons for the player whose profile is open: duels and friend requests.
public partial class KQ_TopMenuCtrl
{
    /// <summary>The index is a <see cref="KQ_DetailInfoUserActionType"/>.</summary>
    public SceneObject?[]? m_vUserAction;

    // Shown while a challenged player has not answered yet.
    private SceneObject? m_vRTDuelMessageBox;
    private float m_fRTDuelWaitingTime;

    private static KQ_UserInformationCtrl? Profile => CurrentScreen?.a_vUserInformationCTRL.OrNull();

    /// <summary>Shows or hides the buttons, except for the live duel. The screen controls that one.</summary>
    public void SetUserAction(bool bAction)
    {
        m_vUserAction.At((int)KQ_DetailInfoUserActionType.DuelPve)?.SetActive(bAction);
        m_vUserAction.At((int)KQ_DetailInfoUserActionType.AddFriend)?.SetActive(bAction);
    }

    public void UserInfoActionButtonEnable(bool bEnable, KQ_DetailInfoUserActionType eBUTTON)
    {
        if (eBUTTON is KQ_DetailInfoUserActionType.AddFriend or KQ_DetailInfoUserActionType.DuelPvp)
            m_vUserAction.At((int)eBUTTON)?.SetActive(bEnable);
    }

    public void OnTryDuelRequest_PVE(KQ_StageCtrl? vStageCTRL)
    {
        if (!vStageCTRL.Exists() || Profile is not { } vProfile)
            return;

        var onYes = CreateEventDelegate(vProfile, nameof(vProfile.BattleRequest), vStageCTRL);
        AskForDuel("text_key_ui_ask_battle_request", onYes);
    }

    public void OnTryDuelRequest_PVP(KQ_StageCtrl? vStageCTRL)
    {
        if (!vStageCTRL.Exists() || Profile is not { } vProfile)
            return;

        var onYes = CreateEventDelegate(this, nameof(SendCS_RTDuel_Invite), vProfile.a_lBackUpID);
        AskForDuel("text_key_ui_realtime_ask", onYes);
    }

    public void OnAddFriend() => Town?.FindFriend();

    /// <summary>
    /// Challenges a player to a live duel. While the game waits for the answer, it shows a message, which replaces that
    /// of an earlier challenge.
    /// </summary>
    public void SendCS_RTDuel_Invite(long lTargetID)
    {
        if (KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM) is not { } vRoom)
            return;

        vRoom.SendCS_RTDUEL_INVITE_REQ(lTargetID);
        CancelRTDuelMessage();
        m_vRTDuelMessageBox = ShowMessage(KQ_MBType.NoneButton, "text_key_realtime_duel_waiting");
        m_fRTDuelWaitingTime = 0;

        // The player cannot close the message, because that would not cancel the challenge.
        KQ_MessageBoxCtrl.RequireAnswer(m_vRTDuelMessageBox);
        Town?.a_lRTDuelTartgetID = lTargetID;
    }

    /// <summary>Loads the stage of the live duel.</summary>
    public void InsertRTDuel()
    {
        var vButton = m_vUserAction.At((int)KQ_DetailInfoUserActionType.DuelPvp);
        vButton?.Get<KQ_StageCtrl>().OrNull()?.LoadScene();
    }

    public void CancelRTDuelMessage()
    {
        CurrentScreen?.DestroyUI(m_vRTDuelMessageBox);
        m_vRTDuelMessageBox = null;
    }

    private static void AskForDuel(string strTextKey, Callback? onYes) =>
        CurrentScreen?.AskToConfirm(Localization.Get(strTextKey), onYes);

    private static SceneObject? ShowMessage(KQ_MBType eType, string strTextKey) =>
        CurrentScreen?.MessageBox(eType, Localization.Get(strTextKey), [m_strOkKEY]);

    /// <summary>Shows how long the challenged player can still answer. Then withdraws the challenge.</summary>
    private void UpdateDuelCountdown()
    {
        var vMessage = m_vRTDuelMessageBox.OrNull()?.Get<KQ_MessageBoxCtrl>();
        if (!vMessage.Exists())
            return;

        var fTimeLimit = KQ_FormulaData.GetRTDuelWaitingTime();
        m_fRTDuelWaitingTime += Time.Delta;
        vMessage.UpdateRTDuelTimeLabel((int)fTimeLimit - (int)m_fRTDuelWaitingTime);
        if (m_fRTDuelWaitingTime <= fTimeLimit)
            return;

        CancelRTDuelMessage();
        ShowMessage(KQ_MBType.OneButton, "text_key_realtime_duel_fail");

        // The challenger withdraws by refusing their own challenge.
        if (Town is { } vTown)
            vTown.AcceptRTDuelInvite(DuelAnswer.Refused, vTown.a_lRTDuelTartgetID, KQ_Constant.m_iRTDuelStageID);
    }
}
