namespace P6NetCommon;

/// <summary>
/// Sends a chat line to the whole world, or a notice to the guild. Lines to a room use <see cref="CC_CHAT"/> instead.
/// </summary>
public sealed class CS_CHAT_REQ : CS_MESSAGE
{
    public GROUP_TYPE eType;
    public string strChat = "";
    public SHOW_TYPE eShowType;
    public long lUnitID;
    public byte btGuild;
}

/// <summary>A chat line that the service delivers to players.</summary>
public sealed class CS_CHAT_ACK : CS_MESSAGE
{
    public GROUP_TYPE eType;
    public SHOW_TYPE eShowType;
    public string strName = "";
    public string strChat = "";
    public long lUnitID;
}

/// <summary>Announces a player's achievement in the chat. Clients send and receive this message.</summary>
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

/// <summary>Sends a private chat line to a player.</summary>
public sealed class CS_WHISPER_REQ : CS_MESSAGE
{
    public long lTarget;
    public string strText = "";
}

/// <summary>Delivers a private chat line to its receiver.</summary>
public sealed class CS_WHISPER_ACK : CS_MESSAGE
{
    public long lSender;
    public string strSenderName = "";
    public string strText = "";
}

/// <summary>Deletes a private conversation from the player's list.</summary>
public sealed class CS_WHISPERDEL_REQ : CS_MESSAGE
{
    public long lTarget;
}

/// <summary>Tells the service that the player has opened a private conversation.</summary>
public sealed class CS_WHISPERVIEW_REQ : CS_MESSAGE
{
    public long lTargetID;
}

/// <summary>Invites a friend to the player's room.</summary>
public sealed class CS_FRIENDINVITE_REQ : CS_MESSAGE
{
    public long lTargetID;
    public int nGroupID;
    public int nMapID;
}

/// <summary>Delivers an invitation to the invited player.</summary>
public sealed class CS_FRIENDINVITE_ACK : CS_MESSAGE
{
    public string strName = "";
    public int nGroupID;
    public int nMapID;
    public long lFriendID;
}

/// <summary>Reports a change in a friendship. The service ignores this, because it sends the notices itself.</summary>
public sealed class CS_FRIEND_REQ : CS_MESSAGE
{
    public byte btType;
    public long lTargetID;
}

/// <summary>Tells a player about a new friend request, mail or similar news.</summary>
public sealed class CS_FRIEND_ACK : CS_MESSAGE
{
    public byte btType;
    public string strName = "";
}

/// <summary>Asks which friends are in town.</summary>
public sealed class CS_FRIENDINSQUARE_REQ : CS_MESSAGE
{
    public List<long> lstFriend = [];
}

/// <summary>Replies to <see cref="CS_FRIENDINSQUARE_REQ"/>.</summary>
public sealed class CS_FRIENDINSQUARE_ACK : CS_MESSAGE
{
    public List<long> lstFriend = [];
}
