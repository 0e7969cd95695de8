namespace Orvane.Game;

// Messages about duels, arena matches and votes, each for the screen that can show it.
public partial class KQ_Session
{
    public virtual void OnCS_RTDUEL_INVITE_ACK(CS_RTDUEL_INVITE_ACK vMSG) =>
        (CurrentScreen as KQ_SquareUI).OrNull()?.ShowRTDuelInviteMsg(vMSG);

    public virtual void OnCS_RTDUEL_ANSWER_ACK(CS_RTDUEL_ANSWER_ACK vMSG) =>
        (CurrentScreen as KQ_SquareUI).OrNull()?.CompleteRTDuel_ANSWER_MSG(vMSG.btResult);

    public virtual void OnCS_PVP_ACK(CS_PVP_ACK vMSG)
    {
        if (CurrentScreen.OrNull() is KQ_SquareUI vTown)
            vTown.ArenaMatchingResult(vMSG);
        else if (CurrentScreen.OrNull() is KQ_PlayUI vStage)
            vStage.ArenaMatchResult(vMSG);
    }

    public virtual void OnCS_KICKVOTESTART_ACK(CS_KICKVOTESTART_ACK vMSG) =>
        (CurrentScreen as KQ_PlayUI).OrNull()?.a_vGamePanel.OrNull()?.StartKickVote(vMSG);

    /// <summary>
    /// Shows the result of a vote. If the others have voted against the player, the player's fight ends.
    /// </summary>
    public virtual void OnCS_KICKVOTE_ACK(CS_KICKVOTE_ACK vMSG)
    {
        var vStage = CurrentScreen.OrNull() as KQ_PlayUI;
        var vPanel = vStage?.a_vGamePanel.OrNull();
        var vVote = vPanel?.a_vKickVoteCtrl.OrNull();
        if (vStage == null || vPanel == null || vVote == null)
            return;

        vStage.StopKickVote();
        vVote.Owner.SetActive(false);
        vVote.ResetUI();
        if (!vMSG.bAgree)
        {
            vPanel.KickFailMessage(vMSG.lTarget);
            return;
        }

        // Each client ends only the fight of its own player.
        bool bPlayerIsVotedOut = vMSG.lTarget == Account.a_lSerialNO;
        if (bPlayerIsVotedOut)
        {
            // The town then tells the player about the vote.
            KQ_ResMGR.a_inst.a_bKickState = true;
            vStage.ShowExitResultWindow(bKick: true);
        }
    }
}
