namespace Orvane.Game;

// From one channel, map or room to another.
public partial class KQ_NetworkCtrl
{
    /// <summary>The maps below it are the town and the two raid rooms.</summary>
    public const int FirstStageMap = 3;

    public virtual void OnCS_CHANGEGROUP_ACK(KQ_Session? vHOST, CS_CHANGEGROUP_ACK vMSG)
    {
        if (vHOST == null)
            return;
        if (vMSG.btResult != 0)
            RefuseGroupChange(vMSG);
        else if ((vMSG.eType == vHOST.a_eType ? vHOST : GetHost(vMSG.eType)) is { } vTarget)
            ChangeGroup(vTarget, vMSG);
    }

    private static void RefuseGroupChange(CS_CHANGEGROUP_ACK vMSG)
    {
        if (vMSG.lTargetID != 0)
            (CurrentScreen as KQ_SquareUI).OrNull()?.ClearInviteMessages();
        string strKey = vMSG.lTargetID != 0 ? "text_key_ui_fail_changeroom" : "text_key_ui_fail_invite";
        CurrentScreen?.ShowBriefMessage(Localization.Get(strKey));
    }

    private static void FollowInTown(KQ_SquareUI vTown, CS_CHANGEGROUP_ACK vMSG)
    {
        // A mercenary serves only whom he can really follow.
        if (
            vMSG is { lTargetID: > 0, nMapID: > 0 }
            && KQ_ResMGR.a_inst.a_eMercenaryType != KQ_MercenaryType.None
            && !StageMode.Get(KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, vMSG.nMapID)).IsPvp
        )
        {
            KQ_ResMGR.a_inst.a_lMercenaryHost = vMSG.lTargetID;
        }

        if (vMSG is { lTargetID: > 0, nMapID: >= FirstStageMap })
            vTown.StartInvitedScene(vMSG.nMapID);
        else if (vMSG.nMapID is >= 0 and < FirstStageMap)
            vTown.OnCompleteScene(vMSG.nMapID);
    }

    private static void ShowChatChannel(int nGroup)
    {
        if (CurrentScreen?.a_vChattingCTRL.OrNull() is not { } vChat)
            return;
        vChat.ResetChannelLabel(nGroup);
        vChat.ChangeChannelDeleteItem();
        vChat.ChangeChannelNotice(nGroup);
    }

    private void FollowInStage(KQ_PlayUI vStage, int nMapID)
    {
        if (vStage.a_vGamePanel.OrNull() is not { } vPanel)
            return;
        if (vStage.a_bIsField)
        {
            Start(
                vStage.SubmitEarnings(
                    bWon: false,
                    CreateEventDelegate(vPanel, nameof(KQ_GamePanelCtrl.DoChangeChannel), nMapID)
                )
            );
        }
        else if (vStage.Mode.JoinsRunningBattle)
        {
            vPanel.DoChangeChannel(nMapID);
        }
    }

    private void ChangeGroup(KQ_Session vTarget, CS_CHANGEGROUP_ACK vMSG)
    {
        (vTarget.a_iGroupID, vTarget.a_iMapID, m_lClientSeqNo) = (vMSG.nGroup, vMSG.nMapID, vMSG.lSeqNo);
        switch (vTarget.a_eType)
        {
            case GROUP_TYPE.GAME_ROOM when CurrentScreen is KQ_SquareUI { a_bLobbyfirstStarted: true } vTown:
                FollowInTown(vTown, vMSG);
                break;
            case GROUP_TYPE.GAME_ROOM when CurrentScreen is KQ_PlayUI { a_bGameStarted: true } vStage:
                FollowInStage(vStage, vMSG.nMapID);
                break;
            case GROUP_TYPE.CHAT_CHANNEL:
                ShowChatChannel(vMSG.nGroup);
                break;
            case GROUP_TYPE.CHAT_GUILD when vMSG.nGroup == 0:
                vTarget.ShutDown(bAtOnce: false);
                break;
        }

        if (vMSG.strIP == "" || vMSG.nPort < 1)
            return;
        vTarget.SetConnectionInfo(vMSG.strIP, vMSG.nPort);
        if (vTarget is { a_eType: GROUP_TYPE.GAME_ROOM, a_bReady: true })
            vTarget.SetErrorSelf();
        else
            vTarget.Connect();
    }

    /// <summary>
    /// Points the game room at a battle. The scene change that follows connects it; the close before is no failure.
    /// </summary>
    private void MoveGameRoom(int nGroup, int nMapID, string strIP, int nPort)
    {
        var vRoom = m_vHOSTs[(int)GROUP_TYPE.GAME_ROOM];
        (vRoom.a_iGroupID, vRoom.a_iMapID) = (nGroup, nMapID);
        vRoom.SetConnectionInfo(strIP, nPort);
        vRoom.SetErrorSelf();
    }
}
