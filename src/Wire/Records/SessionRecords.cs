namespace P6NetCommon;

/// <summary>The first message of every connection.</summary>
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

/// <summary>Result 0 admits the session; 5 means another device took the account, 6 a refused version.</summary>
public sealed class CS_LOGIN_ACK : CS_MESSAGE
{
    public int nResult;
    public long lUserID;
    public int nGroupID;
    public byte btTeam;
    public long lSeqNo;
}

/// <summary>Asks for another channel or room, or for the one that a given player is in.</summary>
public sealed class CS_CHANGEGROUP_REQ : CS_MESSAGE
{
    public int nGroup;
    public int nMapID;
    public long lTargetID;
    public bool IsInvite;
}

/// <summary>Where to go next; with an address, the session has to connect anew.</summary>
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

/// <summary>The last message before a session shuts down.</summary>
public sealed class CS_LEAVE_REQ : CS_MESSAGE
{
    public int nGroupID;
}

/// <summary>Somebody left the group.</summary>
public sealed class CS_LEAVE_ACK : CS_MESSAGE
{
    public long lUserID;
    public string strName = "";
}

/// <summary>Asks which channels the current map has.</summary>
public sealed class CS_GAMEROOMLIST_REQ : CS_MESSAGE;

/// <summary>One entry a channel in each list.</summary>
public sealed class CS_GAMEROOMLIST_ACK : CS_MESSAGE
{
    public int iMapID;
    public List<int> lstGroup = [];
    public List<int> lstTeam1 = [];
    public List<int> lstTeam2 = [];
    public List<bool> lstCanEnter = [];
}

/// <summary>The server wants to know the current character.</summary>
public sealed class CS_CHARINFO_ACK : CS_MESSAGE;

/// <summary>The current character, as invitation lists show it.</summary>
public sealed class CS_CHARINFO_REQ : CS_MESSAGE
{
    public byte btClass;
    public long lExp;
    public int iBattleLevel;
    public byte btMercenaryType;
    public int iGameDB;
}

/// <summary>The servers are about to go down.</summary>
public sealed class CS_MAINTAIN_ACK : CS_MESSAGE;

/// <summary>The ticker's notices, separated by backslashes.</summary>
public sealed class CS_ADVERTISEMENT_ACK : CS_MESSAGE
{
    public string strAD = "";
}

/// <summary>Reserved; sessions keep themselves alive.</summary>
public sealed class CS_HEARTBEAT_ACK : CS_MESSAGE;

/// <summary>A change to one hot-time event.</summary>
public sealed class CS_EVENT_ACK : CS_MESSAGE
{
    public int iID;
    public byte btType;
    public byte btTarget;
    public int iValue;
    public bool bEnable;
    public double dDuration;
}

/// <summary>The hot-time events under way, one entry an event in each list.</summary>
public sealed class CS_ENABLEEVENT_ACK : CS_MESSAGE
{
    public List<int> iID = [];
    public List<byte> btType = [];
    public List<byte> btTarget = [];
    public List<int> iValue = [];
    public List<double> dDuration = [];
}
