namespace Orvane.Game;

/// <summary>Connection to the chat channel.</summary>
public class KQ_ChatSession : KQ_Session;

/// <summary>
/// Connection to the guild chat. Its group is the number of the guild. Players without a guild have no such connection.
/// </summary>
public class KQ_GuildSession : KQ_ChatSession
{
    public override void Connect()
    {
        if (a_iGroupID != 0)
            base.Connect();
    }

    public override bool IsReady() => a_iGroupID == 0 || a_bReady;
}
