namespace Orvane.Game;

// What the sessions ask of the panel, and what they tell it. The shared battles fill these in.
public partial class KQ_GamePanelCtrl
{
    /// <summary>Loads the stage anew, in the channel that the player has moved to.</summary>
    public KQ_StageCtrl? m_vWorldLocal;

    public KQ_KickVoteCtrl? a_vKickVoteCtrl { get; protected set; }

    public FieldPlayerList? a_vBattlefieldPlayerListCtrl { get; protected set; }

    public FieldPlayerList? a_vSubjugatePlayerListCtrl { get; protected set; }

    public virtual void DoChangeChannel(int iMapID)
    {
        if (iMapID > 0)
            m_vWorldLocal.OrNone()?.LoadStage(iMapID);
    }

    public virtual void StartKickVote(CS_KICKVOTESTART_ACK vMSG) { }

    public virtual void KickFailMessage(long lTarget) { }
}
