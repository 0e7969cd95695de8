namespace Orvane.Game;

// Challenges to a duel: shows them, answers them, and handles the answers of others.
public partial class KQ_SquareUI
{
    /// <summary>Buttons of the box with a challenge. [0] accept, [1] refuse.</summary>
    public SceneObject?[]? m_vRTDuelInviteEvent;

    /// <summary>The player whom this player has challenged.</summary>
    [NotContent]
    public long a_lRTDuelTartgetID { get; set; }

    private SceneObject? DuelBox => GetSquareUIObject(KQ_SquareUIGroupType.RTDuel_msgbox);

    /// <summary>
    /// Shows the challenge of another player. It is refused automatically if the player does not want challenges, or is
    /// busy with another one or with the arena.
    /// </summary>
    public virtual void ShowRTDuelInviteMsg(CS_RTDUEL_INVITE_ACK vMSG)
    {
        var vBox = DuelBox.OrNull();
        var vText = GetSquareUIObject(KQ_SquareUIGroupType.RTDuel_label).OrNull();
        if (vBox == null || vText == null)
            return;

        // Despite its name, this option is on if the player does not want to be invited.
        var bWantsNoDuels = KQ_ResMGR.a_inst.a_bRealtimeDuelInvite;
        var bIsBusy = CheckArenaMatching() || vBox.Active;
        if (bWantsNoDuels || bIsBusy)
        {
            RefuseDuel(vMSG.lInvitorID);
            return;
        }

        // A challenger who has left the town does not wait for an answer any more.
        if (FindCHAR(vMSG.lInvitorID).OrNull() is not { } vChallenger)
            return;

        var strChallenger = ColourTags.Escape(vChallenger.a_strNickName);
        ResetFormatKEY(vText.Get<Label>(), "text_key_ui_format_realtime_duel_msg", strChallenger);
        vBox.SetActive(true);
        WithdrawWhenGone(vBox, vMSG.lInvitorID);
        SetDuelButtons(vMSG.lInvitorID);
    }

    /// <summary>Withdraws a challenge if the challenger leaves the town.</summary>
    private void WithdrawWhenGone(SceneObject vBox, long lChallenger) =>
        StaysOpenWhile.Set(
            vBox,
            isTrue: () => FindCHAR(lChallenger).Exists(),
            onFalse: () => CompleteRTDuel_ANSWER_MSG(DuelAnswer.Withdrawn)
        );

    private void RefuseDuel(long lChallenger) =>
        AcceptRTDuelInvite(DuelAnswer.Refused, lChallenger, KQ_Constant.m_iRTDuelStageID);

    /// <summary>Accepts or refuses a challenge. A player withdraws their own challenge by refusing it.</summary>
    public void AcceptRTDuelInvite(byte btResult, long lInvitorID, int iMapID) =>
        KQ_ResMGR
            .a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM)
            ?.SendCS_RTDUEL_ANSWER_REQ(btResult, lInvitorID, iMapID);

    /// <summary>
    /// Handles the end of a challenge. Two players may have challenged each other, so a refusal ends only the challenge
    /// of this player, and a withdrawal only that of the other one.
    /// </summary>
    /// <param name="btResult">A <see cref="DuelAnswer"/>.</param>
    public virtual void CompleteRTDuel_ANSWER_MSG(byte btResult)
    {
        if (btResult != DuelAnswer.Refused)
            DuelBox.OrNull()?.SetActive(false);
        if (btResult != DuelAnswer.Withdrawn)
            a_vTopMenu.OrNull()?.CancelRTDuelMessage();

        if (btResult == DuelAnswer.Accepted)
            a_vTopMenu.OrNull()?.InsertRTDuel();
        else
            ShowBriefMessage(Localization.Get("text_key_ui_realtime_deny"));
    }

    /// <summary>Tells the buttons whose challenge they answer. Their index is their answer.</summary>
    private void SetDuelButtons(long lChallenger)
    {
        var vAnswerButtons = m_vRTDuelInviteEvent;
        for (byte btAnswer = 0; btAnswer < vAnswerButtons?.Length; btAnswer++)
        {
            var vButton = vAnswerButtons[btAnswer].OrNull()?.Get<KQ_RTDuelAcceptCtrl>();
            if (!vButton.Exists())
                continue;

            vButton.a_btResult = btAnswer;
            vButton.a_lTargetID = lChallenger;
            vButton.a_iStageID = KQ_Constant.m_iRTDuelStageID;
        }
    }
}
