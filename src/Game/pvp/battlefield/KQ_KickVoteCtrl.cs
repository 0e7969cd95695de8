namespace Orvane.Game;

public enum KQ_KickVoteLabelType
{
    title,
    timer,
    count,
}

/// <summary>Asks whether an idle teammate is to be sent away. It sends one ballot a vote, and silence agrees.</summary>
public class KQ_KickVoteCtrl : KQ_Component
{
    /// <summary>By <see cref="KQ_KickVoteLabelType"/>.</summary>
    public Label?[]? m_vLabels;

    /// <summary>To agree, and to disagree.</summary>
    public Button[] m_vButtons = [];

    private bool m_bTimerCheck;
    private float m_fTime = KQ_BattleFieldData.VoteSeconds;

    public void Init(string strName)
    {
        ResetUI();
        ResetFormatKEY(
            m_vLabels.At((int)KQ_KickVoteLabelType.title),
            "text_key_ui_format_vote_title",
            ColourTags.Escape(strName)
        );
    }

    /// <summary>Winds the countdown up for the next vote.</summary>
    public virtual void ResetUI()
    {
        (m_bTimerCheck, m_fTime) = (true, KQ_BattleFieldData.VoteSeconds);
        Array.ForEach(m_vButtons, vButton => vButton.Usable = true);
    }

    /// <param name="vIndex">0 agrees and 1 disagrees; none when the time is up.</param>
    [Irreversible]
    public void OnClickButton(KQ_IndexCtrl? vIndex)
    {
        if (CheckSession(GROUP_TYPE.GAME_ROOM) is not { } vRoom)
            return;

        if (m_bTimerCheck)
            vRoom.SendCS_KICKVOTE_REQ(vIndex.OrNull()?.m_iIndex != 1);

        m_bTimerCheck = false;
        Array.ForEach(m_vButtons, vButton => vButton.Usable = false);
        if (!vIndex.Exists())
            Owner.SetActive(false);
    }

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
            OnClickButton(null);
    }
}

public partial class KQ_GamePanelCtrl
{
    /// <summary>Hidden until a vote starts.</summary>
    public KQ_KickVoteCtrl? m_vKickVoteCtrl;

    /// <summary>Fades away by itself.</summary>
    public SceneObject? m_vKickFailMessage;

    public KQ_KickVoteCtrl? a_vKickVoteCtrl => m_vKickVoteCtrl;

    public virtual void StartKickVote(CS_KICKVOTESTART_ACK vMSG)
    {
        if (
            vMSG.btResult != 0
            || Stage.OrNull() is not { } vStage
            || !m_vKickVoteCtrl.Exists()
            || vStage.FindCHAR(vMSG.lTargetID).OrNull() is not { } vTarget
        )
        {
            return;
        }

        m_vKickFailMessage.OrNull()?.SetActive(false);
        m_vKickVoteCtrl.Owner.SetActive(true);
        m_vKickVoteCtrl.Init(vTarget.m_strNickName);
        vStage.StartKickVote();
    }

    public virtual void KickFailMessage(long lTarget)
    {
        m_vKickFailMessage.OrNull()?.SetActive(true);
        m_vKickFailMessage.OrNull()?.Get<Tween>().OrNull()?.Restart();
        var vEntry = m_vBattlefieldPlayerListCtrl
            .OrNull()
            ?.a_vLeftPlayerList.a_vITEMs.Find(vOne => vOne.UnitID == lTarget);
        if (vEntry.OrNull()?.a_vCharCtrl is { } vChar && m_vStageData?.a_vStageBattleFieldData is { } vField)
            (vChar.a_fNOTATTACKTIME, vChar.a_iKICK_DEATH) = (vField.a_fNoActionTime, 0);
    }
}
