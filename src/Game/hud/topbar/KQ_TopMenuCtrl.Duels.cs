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

    // The player to whom the friend request button belongs.
    private KQ_CharacterCtrl? m_vFriendCandidate;

    // Shown while a challenged player has not answered yet.
    private SceneObject? m_vRTDuelMessageBox;
    private float m_fRTDuelWaitingTime;

    private static KQ_UserInformationCtrl? Profile => CurrentScreen?.a_vUserInformationCTRL.OrNull();

    /// <summary>Shows or hides the buttons, except for the live duel. The screen controls that one.</summary>
    public void SetUserAction(bool bAction)
    {
        m_vUserAction.At((int)KQ_DetailInfoUserActionType.DuelPve)?.SetActive(bAction);
        UserInfoActionButtonEnable(bAction, KQ_DetailInfoUserActionType.AddFriend);
    }

    public void UserInfoActionButtonEnable(bool bEnable, KQ_DetailInfoUserActionType eBUTTON)
    {
        if (eBUTTON == KQ_DetailInfoUserActionType.DuelPvp)
            m_vUserAction.At((int)eBUTTON)?.SetActive(bEnable);
        else if (eBUTTON == KQ_DetailInfoUserActionType.AddFriend)
            ResetFriendCandidate(bEnable ? m_vUserCtrl.OrNull() : null);
    }

    /// <summary>Called when the friend list has been loaded for the given player's profile.</summary>
    public void OnFriendListLoaded(KQ_CharacterCtrl vPlayer)
    {
        // A different profile may have been opened since then.
        if (!vPlayer.Exists() || vPlayer != m_vFriendCandidate)
            return;

        var bIsFriend = Account.IsFriend(vPlayer.m_strNickName) ?? false;
        ShowAddFriendButton(!bIsFriend);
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
        if (Town is not { } vTown)
            return;

        // If the challenged player leaves, the challenge counts as refused.
        vTown.a_lRTDuelTartgetID = lTargetID;
        StaysOpenWhile.Set(
            m_vRTDuelMessageBox,
            isTrue: () => vTown.FindCHAR(lTargetID).Exists(),
            onFalse: () => vTown.CompleteRTDuel_ANSWER_MSG(DuelAnswer.Refused)
        );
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

    /// <summary>Shows the friend request button if the player is not a friend yet. Hides it for null.</summary>
    private void ResetFriendCandidate(KQ_CharacterCtrl? vPlayer)
    {
        m_vFriendCandidate = vPlayer;
        if (vPlayer == null)
        {
            ShowAddFriendButton(false);
            return;
        }

        if (Account.IsFriend(vPlayer.m_strNickName) is { } bIsFriend)
        {
            ShowAddFriendButton(!bIsFriend);
            return;
        }

        // The friend list has to be loaded first.
        ShowAddFriendButton(false);
        var onLoaded = CreateEventDelegate(this, nameof(OnFriendListLoaded), vPlayer);
        Start(Account.DoAPI_LOAD_FRIEND_GAME(onLoaded, vResponse: null));
    }

    private void ShowAddFriendButton(bool bShow) =>
        m_vUserAction.At((int)KQ_DetailInfoUserActionType.AddFriend)?.SetActive(bShow);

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
