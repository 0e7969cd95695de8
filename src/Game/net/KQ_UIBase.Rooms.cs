namespace Orvane.Game;

// What the sessions ask of the screens that are shared with other players, and what they tell them.
public partial class KQ_UIBase
{
    /// <summary>A stage whose game has begun, so that a login to its room is a return.</summary>
    public virtual bool a_bGameStarted => false;

    /// <summary>The player's unit on a shared screen.</summary>
    public virtual long a_lMainUnitID => 0;

    /// <summary>The game room has been given another group or map; town, stage and guild screen each go there in their own way.</summary>
    public virtual void OnGameRoomChanged(CS_CHANGEGROUP_ACK vMSG)
    {
    }

    /// <summary>For a screen with a chat window: show the new channel, drop the old lines, announce the change.</summary>
    public virtual void OnChatChannelChanged(int nGroup)
    {
    }

    /// <summary>The room of an inviting player could not be entered; the town drops its open invitations.</summary>
    public virtual void OnInvitationFailed()
    {
    }
}
