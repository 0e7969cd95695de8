namespace Orvane.Game;

// Moving a session to another channel, map or room.
public partial class KQ_NetworkCtrl
{
    /// <summary>
    /// Map ids from this one on are stages. The lower ids are the town and two rooms in which raids are prepared.
    /// </summary>
    public const int FirstStageMap = 3;

    /// <summary>Called when the service has moved one of the sessions to another group, or has refused to.</summary>
    public virtual void OnCS_CHANGEGROUP_ACK(KQ_Session? vHOST, CS_CHANGEGROUP_ACK vMSG)
    {
        if (vHOST == null)
            return;

        if (vMSG.btResult != 0)
        {
            ShowMoveRefused(vMSG);
            return;
        }

        var vMovedSession = vMSG.eType == vHOST.a_eType ? vHOST : GetHost(vMSG.eType);
        if (vMovedSession != null)
            MoveSession(vMovedSession, vMSG);
    }

    /// <summary>Says that the player cannot follow another player or change the channel.</summary>
    private static void ShowMoveRefused(CS_CHANGEGROUP_ACK vMSG)
    {
        var hasTarget = vMSG.lTargetID != 0;
        if (hasTarget)
            (CurrentScreen as KQ_SquareUI).OrNull()?.ClearInviteMessages();

        string strKey = hasTarget ? "text_key_ui_fail_changeroom" : "text_key_ui_fail_invite";
        CurrentScreen?.ShowBriefMessage(Localization.Get(strKey));
    }

    /// <summary>
    /// Leads a player who is in town to their new place: into a stage, to which another player has called them, or to
    /// another channel.
    /// </summary>
    private static void MoveFromTown(KQ_SquareUI vTown, CS_CHANGEGROUP_ACK vMSG)
    {
        var isInvited = vMSG.lTargetID > 0;
        if (isInvited && vMSG.nMapID > 0)
            ServeAsMercenary(lHost: vMSG.lTargetID, vMSG.nMapID);

        // The lower map numbers are the town and the rooms in which raids are prepared.
        var isStage = vMSG.nMapID >= FirstStageMap;
        if (isStage && isInvited)
            vTown.StartInvitedScene(vMSG.nMapID);
        else if (!isStage && vMSG.nMapID >= 0)
            vTown.OnCompleteScene(vMSG.nMapID);
    }

    /// <summary>Notes for whom the player's hero fights, if they are registered as a mercenary.</summary>
    private static void ServeAsMercenary(long lHost, int iStageID)
    {
        // Players who fight each other cannot have mercenaries.
        var vStage = KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, iStageID);
        var isMercenary = KQ_ResMGR.a_inst.a_eMercenaryType != KQ_MercenaryType.None;
        if (isMercenary && !StageMode.Get(vStage).IsPvp)
            KQ_ResMGR.a_inst.a_lMercenaryHost = lHost;
    }

    /// <summary>Shows the new channel in the chat, and removes the lines of the old one.</summary>
    private static void ShowChatChannel(int nGroup)
    {
        if (CurrentScreen?.a_vChattingCTRL.OrNull() is not { } vChat)
            return;

        vChat.ResetChannelLabel(nGroup);
        vChat.ChangeChannelDeleteItem();
        vChat.ChangeChannelNotice(nGroup);
    }

    /// <summary>
    /// Leads a player who is in a shared stage to another channel or map. In a field, their earnings are submitted
    /// first.
    /// </summary>
    private void MoveFromStage(KQ_PlayUI vStage, int nMapID)
    {
        if (vStage.a_vGamePanel.OrNull() is not { } vPanel)
            return;

        if (vStage.a_bIsField)
        {
            var onSubmitted = CreateEventDelegate(vPanel, nameof(KQ_GamePanelCtrl.DoChangeChannel), nMapID);
            Start(vStage.SubmitEarnings(bWon: false, onSubmitted));
        }
        else if (vStage.Mode.JoinsRunningBattle)
        {
            vPanel.DoChangeChannel(nMapID);
        }
    }

    /// <summary>
    /// Moves a session to its new group: informs the screen, and connects to the server of that group.
    /// </summary>
    private void MoveSession(KQ_Session vSession, CS_CHANGEGROUP_ACK vMSG)
    {
        vSession.a_iGroupID = vMSG.nGroup;
        vSession.a_iMapID = vMSG.nMapID;
        m_lClientSeqNo = vMSG.lSeqNo;
        switch (vSession.a_eType)
        {
            case GROUP_TYPE.GAME_ROOM when CurrentScreen is KQ_SquareUI { a_bLobbyfirstStarted: true } vTown:
                MoveFromTown(vTown, vMSG);
                break;
            case GROUP_TYPE.GAME_ROOM when CurrentScreen is KQ_PlayUI { a_bGameStarted: true } vStage:
                MoveFromStage(vStage, vMSG.nMapID);
                break;
            case GROUP_TYPE.CHAT_CHANNEL:
                ShowChatChannel(vMSG.nGroup);
                break;
            case GROUP_TYPE.CHAT_GUILD when vMSG.nGroup == 0:
                // The player has left their guild.
                vSession.ShutDown(bAtOnce: false);
                break;
        }

        if (vMSG.strIP != "" && vMSG.nPort >= 1)
            ConnectTo(vSession, vMSG.strIP, vMSG.nPort);
    }

    private static void ConnectTo(KQ_Session vSession, string strIP, int iPort)
    {
        vSession.SetConnectionInfo(strIP, iPort);

        // A connected game room stays open until the next scene connects to the new place. SetErrorSelf only notes that
        // this client is the one who closes it then, so that nothing connects it again.
        if (vSession is { a_eType: GROUP_TYPE.GAME_ROOM, a_bReady: true })
            vSession.SetErrorSelf();
        else
            vSession.Connect();
    }

    /// <summary>
    /// Prepares the game room's session for a battle. The next scene connects it. The old connection counts as closed
    /// by the client, so that its end is not shown as a failure.
    /// </summary>
    private void MoveGameRoom(int nGroup, int nMapID, string strIP, int nPort)
    {
        var vRoom = m_vHOSTs[(int)GROUP_TYPE.GAME_ROOM];
        vRoom.a_iGroupID = nGroup;
        vRoom.a_iMapID = nMapID;
        vRoom.SetConnectionInfo(strIP, nPort);
        vRoom.SetErrorSelf();
    }
}
