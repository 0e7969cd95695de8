namespace Orvane.Game;

/// <summary>The session of the chat channel.</summary>
public class KQ_ChatSession : KQ_Session;

/// <summary>The session of the guild chat; its group is the guild's number, and without one it stays closed.</summary>
public class KQ_GuildSession : KQ_ChatSession
{
    public override void Connect()
    {
        if (a_iGroupID != 0)
            base.Connect();
    }

    public override bool IsReady() => a_iGroupID == 0 || a_bReady;
}
