namespace Orvane.Game;

/// <summary>What happened between two friends.</summary>
public enum KQ_FriendItemEventAction
{
    Req,
    Accept,
    Refuse,
    Delete,
}
