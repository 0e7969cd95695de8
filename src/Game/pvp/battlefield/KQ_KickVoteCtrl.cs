namespace Orvane.Game;

/// <summary>Labels of the panel for a vote.</summary>
public enum KQ_KickVoteLabelType
{
    title,
    timer,
    count,
}

/// <summary>
/// Panel that asks the player whether to remove an idle player from the team. It sends one vote. A player who does not
/// reply in time agrees.
/// </summary>
public class KQ_KickVoteCtrl : KQ_Component
{
    /// <summary>Index in <see cref="m_vButtons"/>.</summary>
    private const int DisagreeButton = 1;

    /// <summary>Labels, by <see cref="KQ_KickVoteLabelType"/>.</summary>
    public Label?[]? m_vLabels;

    /// <summary>[0] agree, [1] disagree.</summary>
    public Button[] m_vButtons = [];

    /// <summary>True until the player has voted.</summary>
    private bool m_bTimerCheck;

    /// <summary>Seconds that are left for the vote.</summary>
    private float m_fTime = KQ_BattleFieldData.VoteSeconds;

    /// <summary>Starts a vote about a player.</summary>
    public void Init(string strName)
    {
        ResetUI();
        ResetFormatKEY(
            m_vLabels.At((int)KQ_KickVoteLabelType.title),
            "text_key_ui_format_vote_title",
            ColourTags.Escape(strName)
        );
    }

    /// <summary>Prepares the panel for the next vote.</summary>
    public virtual void ResetUI()
    {
        m_bTimerCheck = true;
        m_fTime = KQ_BattleFieldData.VoteSeconds;
        Array.ForEach(m_vButtons, vButton => vButton.Usable = true);
    }

    /// <summary>Votes with one of the two buttons. Without a button, the time is over.</summary>
    [Irreversible]
    public void OnClickButton(KQ_IndexCtrl? vIndex)
    {
        if (!vIndex.Exists())
            OnTimeOver();
        else if (CheckSession(GROUP_TYPE.GAME_ROOM) is { } vRoom)
            Vote(vRoom, bAgrees: vIndex.m_iIndex != DisagreeButton);
    }

    /// <summary>Sends the player's vote. Only the first call counts.</summary>
    private void Vote(KQ_Session vRoom, bool bAgrees)
    {
        bool bHasVoted = !m_bTimerCheck;
        if (!bHasVoted)
            vRoom.SendCS_KICKVOTE_REQ(bAgrees);

        m_bTimerCheck = false;
        Array.ForEach(m_vButtons, vButton => vButton.Usable = false);
    }

    /// <summary>Closes the panel. A player who has not voted agrees.</summary>
    private void OnTimeOver()
    {
        var vRoom = CheckSession(GROUP_TYPE.GAME_ROOM);
        if (vRoom == null)
            return;

        Vote(vRoom, bAgrees: true);
        Owner.SetActive(false);
    }

    /// <summary>Counts the time of the vote down.</summary>
    protected override void OnFrame()
    {
        base.OnFrame();
        if (!m_bTimerCheck)
            return;

        m_fTime -= Time.Delta;
        m_vLabels
            .At((int)KQ_KickVoteLabelType.timer)
            .OrNull()
            ?.SetNumbers("text_key_seconds", Math.Max(0, (int)m_fTime));

        if (m_fTime < 0)
            OnTimeOver();
    }
}

public partial class KQ_GamePanelCtrl
{
    /// <summary>The panel for a vote. Hidden until a vote starts.</summary>
    public KQ_KickVoteCtrl? m_vKickVoteCtrl;

    /// <summary>Says that a vote has failed, and disappears by itself.</summary>
    public SceneObject? m_vKickFailMessage;

    public KQ_KickVoteCtrl? a_vKickVoteCtrl => m_vKickVoteCtrl;

    /// <summary>Shows the panel when a vote has started.</summary>
    public virtual void StartKickVote(CS_KICKVOTESTART_ACK vMSG)
    {
        var vStage = Stage.OrNull();
        var vTarget = vStage?.FindCHAR(vMSG.lTargetID).OrNull();
        bool bHasStarted = vMSG.btResult == 0;
        if (!bHasStarted || vStage == null || vTarget == null || !m_vKickVoteCtrl.Exists())
            return;

        m_vKickFailMessage.OrNull()?.SetActive(false);
        m_vKickVoteCtrl.Owner.SetActive(true);
        m_vKickVoteCtrl.Init(vTarget.m_strNickName);
        vStage.StartKickVote();
    }

    /// <summary>
    /// Says that a vote has failed. The player whom it was about has the full time to attack again, and their deaths
    /// are counted from zero.
    /// </summary>
    public virtual void KickFailMessage(long lTarget)
    {
        m_vKickFailMessage.OrNull()?.SetActive(true);
        m_vKickFailMessage.OrNull()?.Get<Tween>().OrNull()?.Restart();

        // Teams only vote about their own players. These are in the list on the left side of the screen.
        var vOwnTeam = m_vBattlefieldPlayerListCtrl.OrNull()?.a_vLeftPlayerList;
        var vChar = vOwnTeam?.a_vITEMs.Find(vEntry => vEntry.UnitID == lTarget).OrNull()?.a_vCharCtrl;
        var vRules = m_vStageData?.a_vStageBattleFieldData;
        if (vChar == null || vRules == null)
            return;

        vChar.a_fNOTATTACKTIME = vRules.a_fNoActionTime;
        vChar.a_iKICK_DEATH = 0;
    }
}
