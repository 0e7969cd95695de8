namespace Orvane.Game;

// What the sessions tell the town. Invitations, duels and the arena fill these in.
public partial class KQ_SquareUI
{
    /// <summary>The invitations that are on show.</summary>
    public List<SceneObject> a_vInviteMessage { get; } = [];

    /// <summary>The player has arrived in a channel, so that a move to another is worth following.</summary>
    public bool a_bLobbyfirstStarted { get; protected set; }

    /// <summary>Starts the stage that another player has invited to.</summary>
    public virtual void StartInvitedScene(int iMapID) { }

    /// <summary>Goes to the town's other channel (0) or to a raid room (1, 2).</summary>
    public virtual void OnCompleteScene(int iID) { }

    public virtual void ShowRTDuelInviteMsg(CS_RTDUEL_INVITE_ACK vMSG) { }

    public virtual void CompleteRTDuel_ANSWER_MSG(byte btResult) { }

    public virtual void ArenaMatchingResult(CS_PVP_ACK vMSG) { }
}
