namespace Orvane.Game;

public enum KQ_DetailInfoUserActionType
{
    DuelPve = 0,
    AddFriend = 1,
    DuelPvp = 2,
}

// The challenger's side of a duel.
public partial class KQ_TopMenuCtrl
{
    /// <summary>The buttons beside another player's profile, by <see cref="KQ_DetailInfoUserActionType"/>.</summary>
    public SceneObject?[]? m_vUserAction;

    // Whom the player may ask for his friendship, if he turns out to be no friend yet.
    private KQ_CharacterCtrl? m_vStranger;

    private SceneObject? m_vRTDuelMessageBox;
    private float m_fRTDuelWaitingTime;

    private static KQ_UserInformationCtrl? Profile => Screen?.a_vUserInformationCTRL.OrNone();

    /// <summary>The live duel's button keeps its state, since only the screen knows whether the player is there.</summary>
    public void SetUserAction(bool bAction)
    {
        m_vUserAction.At((int)KQ_DetailInfoUserActionType.DuelPve).OrNone()?.SetActive(bAction);
        UserInfoActionButtonEnable(bAction, KQ_DetailInfoUserActionType.AddFriend);
    }

    public void UserInfoActionButtonEnable(bool bEnable, KQ_DetailInfoUserActionType eBUTTON)
    {
        if (eBUTTON == KQ_DetailInfoUserActionType.DuelPvp)
            m_vUserAction.At((int)eBUTTON).OrNone()?.SetActive(bEnable);
        else if (eBUTTON == KQ_DetailInfoUserActionType.AddFriend)
            OfferFriendship(bEnable ? m_vUserCtrl.OrNone() : null);
    }

    /// <param name="vWho">He may have made way for another meanwhile.</param>
    public void OnFriendsKnown(KQ_CharacterCtrl vWho)
    {
        if (vWho.Exists() && vWho == m_vStranger)
            ShowAddFriend(Account.IsFriend(vWho.m_strNickName) != true);
    }

    public void OnTryDuelRequest_PVE(KQ_StageCtrl? vStageCTRL)
    {
        if (vStageCTRL.Exists() && Profile is { } vProfile)
            AskForDuel("text_key_ui_ask_battle_request", CreateEventDelegate(vProfile, nameof(vProfile.BattleRequest), vStageCTRL));
    }

    public void OnTryDuelRequest_PVP(KQ_StageCtrl? vStageCTRL)
    {
        if (vStageCTRL.Exists() && Profile is { } vProfile)
            AskForDuel("text_key_ui_realtime_ask", CreateEventDelegate(this, nameof(SendCS_RTDuel_Invite), vProfile.a_lBackUpID));
    }

    public void OnAddFriend() => Town.OrNone()?.FindFriend();

    public void SendCS_RTDuel_Invite(long lTargetID)
    {
        if (KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM) is not { } vRoom)
            return;

        vRoom.SendCS_RTDUEL_INVITE_REQ(lTargetID);
        CancelRTDuelMessage();
        m_vRTDuelMessageBox = OpenBox(KQ_MBType.NoneButton, "text_key_realtime_duel_waiting");

        // Closing the box would not take the challenge back.
        KQ_MessageBoxCtrl.RequireAnswer(m_vRTDuelMessageBox);
        m_fRTDuelWaitingTime = 0;
        if (Town.OrNone() is not { } vTown)
            return;

        vTown.a_lRTDuelTartgetID = lTargetID;
        StandsWhile.Set(
            m_vRTDuelMessageBox, () => vTown.FindCHAR(lTargetID).Exists(),
            () => vTown.CompleteRTDuel_ANSWER_MSG(DuelAnswer.Refused));
    }

    public void InsertRTDuel() =>
        m_vUserAction.At((int)KQ_DetailInfoUserActionType.DuelPvp).OrNone()?.Get<KQ_StageCtrl>().OrNone()?.LoadScene();

    public void CancelRTDuelMessage()
    {
        Screen?.DestroyUI(m_vRTDuelMessageBox);
        m_vRTDuelMessageBox = null;
    }

    private void OfferFriendship(KQ_CharacterCtrl? vStranger)
    {
        m_vStranger = vStranger;
        var bFriend = vStranger == null ? true : Account.IsFriend(vStranger.m_strNickName);
        ShowAddFriend(bFriend == false);
        if (bFriend == null)
            Start(Account.DoAPI_LOAD_FRIEND_GAME(CreateEventDelegate(this, nameof(OnFriendsKnown), vStranger), null));
    }

    private void ShowAddFriend(bool bShow) => m_vUserAction.At((int)KQ_DetailInfoUserActionType.AddFriend).OrNone()?.SetActive(bShow);

    private static void AskForDuel(string strKEY, Callback? onYes) => Screen?.AskToConfirm(Localization.Get(strKEY), onYes);

    private static SceneObject? OpenBox(KQ_MBType eType, string strKEY) =>
        Screen?.MessageBox(eType, Localization.Get(strKEY), [m_strOkKEY]);

    private void WaitForOpponent(KQ_MessageBoxCtrl vBox)
    {
        var fPatience = KQ_FormulaData.GetRTDuelWaitingTime();
        m_fRTDuelWaitingTime += Time.Delta;
        vBox.UpdateRTDuelTimeLabel((int)fPatience - (int)m_fRTDuelWaitingTime);
        if (m_fRTDuelWaitingTime <= fPatience)
            return;

        CancelRTDuelMessage();
        OpenBox(KQ_MBType.OneButton, "text_key_realtime_duel_fail");
        if (Town.OrNone() is { } vTown)
            vTown.AcceptRTDuelInvite(DuelAnswer.Refused, vTown.a_lRTDuelTartgetID, KQ_Constant.m_iRTDuelStageID);
    }
}
