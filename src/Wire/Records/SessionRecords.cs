namespace P6NetCommon;

/// <summary>
/// Asks the room server to let the player into a room. This is the first message of every connection.
/// </summary>
public sealed class CS_LOGIN_REQ : CS_MESSAGE
{
    public GROUP_TYPE eType;
    public long lUserID;
    public string strName = "";
    public int nGroupID;
    public int nMapID;
    public bool bGameStarted;
    public int nTerriGuildID;
    public int nCSVersion;
    public long lSeqNo;
    public int nGuildID;
}

/// <summary>
/// Replies to <see cref="CS_LOGIN_REQ"/>. Result 0 admits the player, 5 means that another device uses the account, and
/// 6 that the client has the wrong version.
/// </summary>
public sealed class CS_LOGIN_ACK : CS_MESSAGE
{
    public int nResult;
    public long lUserID;
    public int nGroupID;
    public byte btTeam;
    public long lSeqNo;
}

/// <summary>Asks for a place in another channel or room, or in the room of a certain player.</summary>
public sealed class CS_CHANGEGROUP_REQ : CS_MESSAGE
{
    public int nGroup;
    public int nMapID;
    public long lTargetID;
    public bool IsInvite;
}

/// <summary>
/// Tells the client which room it can enter. If the message contains an address, the client must connect again.
/// </summary>
public sealed class CS_CHANGEGROUP_ACK : CS_MESSAGE
{
    public int nGroup;
    public string strIP = "";
    public int nPort;
    public byte btTeam;
    public int nMapID;
    public GROUP_TYPE eType;
    public byte btResult;
    public long lTargetID;
    public long lSeqNo;
}

/// <summary>
/// Tells the room server that the player leaves for good. This is the last message before the session closes.
/// </summary>
public sealed class CS_LEAVE_REQ : CS_MESSAGE
{
    public int nGroupID;
}

/// <summary>Tells the other players that somebody has left the room.</summary>
public sealed class CS_LEAVE_ACK : CS_MESSAGE
{
    public long lUserID;
    public string strName = "";
}

/// <summary>Asks for the list of channels of the current map.</summary>
public sealed class CS_GAMEROOMLIST_REQ : CS_MESSAGE;

/// <summary>Lists the channels of a map. All lists have one element for each channel.</summary>
public sealed class CS_GAMEROOMLIST_ACK : CS_MESSAGE
{
    public int iMapID;
    public List<int> lstGroup = [];
    public List<int> lstTeam1 = [];
    public List<int> lstTeam2 = [];
    public List<bool> lstCanEnter = [];
}

/// <summary>Asks the client for the selected hero. The client answers with <see cref="CS_CHARINFO_REQ"/>.</summary>
public sealed class CS_CHARINFO_ACK : CS_MESSAGE;

/// <summary>Describes the player's selected hero for the invitation lists of other players.</summary>
public sealed class CS_CHARINFO_REQ : CS_MESSAGE
{
    public byte btClass;
    public long lExp;
    public int iBattleLevel;
    public byte btMercenaryType;
    public int iGameDB;
}

/// <summary>Warns players that the service is about to stop for maintenance.</summary>
public sealed class CS_MAINTAIN_ACK : CS_MESSAGE;

/// <summary>Contains the notices of the ticker, separated by backslashes.</summary>
public sealed class CS_ADVERTISEMENT_ACK : CS_MESSAGE
{
    public string strAD = "";
}

/// <summary>Keeps a connection alive. <see cref="CSession"/> has messages of its own for that.</summary>
public sealed class CS_HEARTBEAT_ACK : CS_MESSAGE;

/// <summary>Tells clients that a bonus event has begun or ended.</summary>
public sealed class CS_EVENT_ACK : CS_MESSAGE
{
    public int iID;
    public byte btType;
    public byte btTarget;
    public int iValue;
    public bool bEnable;
    public double dDuration;
}

/// <summary>Lists the bonus events that are running. All lists have one element for each event.</summary>
public sealed class CS_ENABLEEVENT_ACK : CS_MESSAGE
{
    public List<int> iID = [];
    public List<byte> btType = [];
    public List<byte> btTarget = [];
    public List<int> iValue = [];
    public List<double> dDuration = [];
}
