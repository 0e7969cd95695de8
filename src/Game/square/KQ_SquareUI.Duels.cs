namespace Orvane.Game;

// Another player's challenge to a duel, and how it ends for either of the two.
public partial class KQ_SquareUI
{
    /// <summary>The buttons of the request box: the first accepts, the second refuses.</summary>
    public SceneObject?[]? m_vRTDuelInviteEvent;

    /// <summary>Whom the player has challenged. Who challenges him is kept by the buttons of the request box.</summary>
    [NotContent]
    public long a_lRTDuelTartgetID { get; set; }

    private SceneObject? DuelBox => GetSquareUIObject(KQ_SquareUIGroupType.RTDuel_msgbox);

    public virtual void ShowRTDuelInviteMsg(CS_RTDUEL_INVITE_ACK vMSG)
    {
        if (
            DuelBox.OrNull() is not { } vBox
            || GetSquareUIObject(KQ_SquareUIGroupType.RTDuel_label).OrNull() is not { } vText
        )
        {
            return;
        }

        if (KQ_ResMGR.a_inst.a_bRealtimeDuelInvite || CheckArenaMatching() || vBox.Active)
        {
            AcceptRTDuelInvite(DuelAnswer.Refused, vMSG.lInvitorID, KQ_Constant.m_iRTDuelStageID);
            return;
        }

        if (FindCHAR(vMSG.lInvitorID).OrNull() is not { } vChallenger)
            return;

        ResetFormatKEY(
            vText.Get<Label>(),
            "text_key_ui_format_realtime_duel_msg",
            ColourTags.Escape(vChallenger.a_strNickName)
        );
        vBox.SetActive(true);
        StaysOpenWhile.Set(
            vBox,
            () => FindCHAR(vMSG.lInvitorID).Exists(),
            () => CompleteRTDuel_ANSWER_MSG(DuelAnswer.Withdrawn)
        );
        for (byte btAnswer = 0; btAnswer < m_vRTDuelInviteEvent?.Length; btAnswer++)
        {
            if (m_vRTDuelInviteEvent[btAnswer].OrNull()?.Get<KQ_RTDuelAcceptCtrl>().OrNull() is { } vButton)
            {
                (vButton.a_btResult, vButton.a_lTargetID, vButton.a_iStageID) = (
                    btAnswer,
                    vMSG.lInvitorID,
                    KQ_Constant.m_iRTDuelStageID
                );
            }
        }
    }

    /// <summary>Sends an answer, either one. A challenger takes his challenge back by refusing it himself.</summary>
    public void AcceptRTDuelInvite(byte btResult, long lInvitorID, int iMapID) =>
        KQ_ResMGR
            .a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM)
            ?.SendCS_RTDUEL_ANSWER_REQ(btResult, lInvitorID, iMapID);

    /// <summary>Two may have challenged each other, so only the box whose challenge is over goes away.</summary>
    public virtual void CompleteRTDuel_ANSWER_MSG(byte btResult)
    {
        if (btResult != DuelAnswer.Refused)
            DuelBox.OrNull()?.SetActive(false);
        if (btResult != DuelAnswer.Withdrawn)
            a_vTopMenu.OrNull()?.CancelRTDuelMessage();
        if (btResult != DuelAnswer.Accepted)
            ShowBriefMessage(Localization.Get("text_key_ui_realtime_deny"));
        else
            a_vTopMenu.OrNull()?.InsertRTDuel();
    }
}
