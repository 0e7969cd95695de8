namespace P6NetCommon;

/// <summary>A line for the whole world or a notice for the guild; group chat travels as a broadcast.</summary>
public sealed class CS_CHAT_REQ : CS_MESSAGE
{
    public GROUP_TYPE eType;
    public string strChat = "";
    public SHOW_TYPE eShowType;
    public long lUnitID;
    public byte btGuild;
}

/// <summary>A line that the server hands out.</summary>
public sealed class CS_CHAT_ACK : CS_MESSAGE
{
    public GROUP_TYPE eType;
    public SHOW_TYPE eShowType;
    public string strName = "";
    public string strChat = "";
    public long lUnitID;
}

/// <summary>An achievement announced in chat; travels both ways.</summary>
public sealed class CS_SHOWOFF : CS_MESSAGE
{
    public long lUserID;
    public string strName = "";
    public GROUP_TYPE eType;
    public SHOW_TYPE eShowType;
    public byte btShowKind;
    public byte btGuild;
    public string strShowKey = "";
    public byte btAction;
    public int iValue1;
    public int iValue2;
    public string strValue1 = "";
    public string strValue2 = "";
}

/// <summary>A private line.</summary>
public sealed class CS_WHISPER_REQ : CS_MESSAGE
{
    public long lTarget;
    public string strText = "";
}

/// <summary>A private line, delivered.</summary>
public sealed class CS_WHISPER_ACK : CS_MESSAGE
{
    public long lSender;
    public string strSenderName = "";
    public string strText = "";
}

/// <summary>Forgets a private conversation.</summary>
public sealed class CS_WHISPERDEL_REQ : CS_MESSAGE
{
    public long lTarget;
}

/// <summary>Opens a private conversation.</summary>
public sealed class CS_WHISPERVIEW_REQ : CS_MESSAGE
{
    public long lTargetID;
}

/// <summary>Calls a friend into the player's room.</summary>
public sealed class CS_FRIENDINVITE_REQ : CS_MESSAGE
{
    public long lTargetID;
    public int nGroupID;
    public int nMapID;
}

/// <summary>That call, delivered.</summary>
public sealed class CS_FRIENDINVITE_ACK : CS_MESSAGE
{
    public string strName = "";
    public int nGroupID;
    public int nMapID;
    public long lFriendID;
}

/// <summary>Somebody has followed such a call, and is on his way into this room.</summary>
public sealed class CS_GUESTCOMING_ACK : CS_MESSAGE
{
    public long lUserID;
    public string strName = "";

    /// <summary>The one that is kept for him.</summary>
    public byte btTeam;
}

/// <summary>Tells a player of a change in the friendship.</summary>
public sealed class CS_FRIEND_REQ : CS_MESSAGE
{
    public byte btType;
    public long lTargetID;
}

/// <summary>That change, delivered.</summary>
public sealed class CS_FRIEND_ACK : CS_MESSAGE
{
    public byte btType;
    public string strName = "";
}

/// <summary>Reserved: which friends are in town.</summary>
public sealed class CS_FRIENDINSQUARE_REQ : CS_MESSAGE
{
    public List<long> lstFriend = [];
}

/// <summary>Answers <see cref="CS_FRIENDINSQUARE_REQ"/>.</summary>
public sealed class CS_FRIENDINSQUARE_ACK : CS_MESSAGE
{
    public List<long> lstFriend = [];
}
