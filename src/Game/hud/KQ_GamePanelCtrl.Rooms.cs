namespace Orvane.Game;

// What the sessions ask of the panel, and what they tell it. The shared battles fill these in.
public partial class KQ_GamePanelCtrl
{
    public KQ_KickVoteCtrl? a_vKickVoteCtrl { get; protected set; }

    public FieldPlayerList? a_vBattlefieldPlayerListCtrl { get; protected set; }

    public FieldPlayerList? a_vSubjugatePlayerListCtrl { get; protected set; }

    public virtual void DoChangeChannel(int iMapID) { }

    /// <summary>Sends what the stage has earned and the service does not know yet, before the player leaves for another channel.</summary>
    public virtual void SaveEarnings(Callback? onSaved) => ExecDelegate(onSaved);

    public virtual void StartKickVote(CS_KICKVOTESTART_ACK vMSG) { }

    public virtual void KickFailMessage(long lTarget) { }
}
