namespace P6NetCommon;

/// <summary>Opens an arena match.</summary>
public sealed class CS_PVP_REQ : CS_MESSAGE
{
    public long lTargetID;
    public int nMapID;
    public int iArenaSerialNo;
}

/// <summary>Answers <see cref="CS_PVP_REQ"/>.</summary>
public sealed class CS_PVP_ACK : CS_MESSAGE
{
    public byte btResult;
    public int iArenaSerialNo;
    public int nGroup;
    public int nMapID;
    public string strIP = "";
    public int nPort;
}

/// <summary>Challenges a player.</summary>
public sealed class CS_RTDUEL_INVITE_REQ : CS_MESSAGE
{
    public long lTargetID;
}

/// <summary>A challenge, delivered.</summary>
public sealed class CS_RTDUEL_INVITE_ACK : CS_MESSAGE
{
    public long lInvitorID;
}

/// <summary>Result 0 takes a challenge up.</summary>
public sealed class CS_RTDUEL_ANSWER_REQ : CS_MESSAGE
{
    public byte btResult;
    public long lInvitorID;
    public int nMapID;
}

/// <summary>Answers <see cref="CS_RTDUEL_ANSWER_REQ"/>.</summary>
public sealed class CS_RTDUEL_ANSWER_ACK : CS_MESSAGE
{
    public byte btResult;
    public int nGroup;
    public int nMapID;
    public string strIP = "";
    public int nPort;
}

/// <summary>Proposes to throw a player out.</summary>
public sealed class CS_KICKVOTESTART_REQ : CS_MESSAGE
{
    public long lTargetID;
}

/// <summary>Answers <see cref="CS_KICKVOTESTART_REQ"/>.</summary>
public sealed class CS_KICKVOTESTART_ACK : CS_MESSAGE
{
    public byte btResult;
    public long lTargetID;
}

/// <summary>One player's ballot.</summary>
public sealed class CS_KICKVOTE_REQ : CS_MESSAGE
{
    public bool bAgree;
}

/// <summary>How the vote went.</summary>
public sealed class CS_KICKVOTE_ACK : CS_MESSAGE
{
    public bool bAgree;
    public long lTarget;
}

/// <summary>Phase and clock of the battlefield.</summary>
public sealed class CS_BATTLEFIELDSTATUS_ACK : CS_MESSAGE
{
    public byte btStatus;
    public int iSecond;
    public int iGenSecond;
}

/// <summary>Reserved: when battles take place.</summary>
public sealed class CS_BATTLESCHEDULE_REQ : CS_MESSAGE;

/// <summary>When battles take place.</summary>
public sealed class CS_BATTLESCHEDULE_ACK : CS_MESSAGE
{
    public List<int> iStart = [];
    public List<int> iDuration = [];
}

/// <summary>Reserved: which battle maps there are.</summary>
public sealed class CS_BATTLEMAPLIST_REQ : CS_MESSAGE
{
    public byte btMapType;
}

/// <summary>Answers <see cref="CS_BATTLEMAPLIST_REQ"/>.</summary>
public sealed class CS_BATTLEMAPLIST_ACK : CS_MESSAGE
{
    public byte btMapType;
    public List<int> nMapID = [];
    public List<int> nCount = [];
}

/// <summary>A bot joins the free fight.</summary>
public sealed class CS_BOTADD_ACK : CS_MESSAGE
{
    public long lUnitID;
    public byte btTeam;
}

/// <summary>Phase and clock of the free fight.</summary>
public sealed class CS_MELEESTATUS_ACK : CS_MESSAGE
{
    public byte btStatus;
    public int iSecond;
}

/// <summary>Somebody gained a free-fight buff.</summary>
public sealed class CS_MELEEBUFF_ACK : CS_MESSAGE
{
    public long lAccountNo;
    public int iBuffID;
    public int iDuration;
    public int iMode;
}

/// <summary>Bids for the next free-fight buff.</summary>
public sealed class CS_MELEEBETTING_REQ : CS_MESSAGE
{
    public int iGameDB;
}

/// <summary>Answers <see cref="CS_MELEEBETTING_REQ"/>.</summary>
public sealed class CS_MELEEBETTING_ACK : CS_MESSAGE
{
    public int nResult;
    public byte btBetCount;
    public int iTicketCount;
    public long lAccountNo;
}

/// <summary>Announces the next free-fight buff.</summary>
public sealed class CS_MELEENOTICE_ACK : CS_MESSAGE
{
    public byte btType;
    public int iSecond;
    public long lValue;
}

/// <summary>When free fights take place.</summary>
public sealed class CS_MELEESTARTTIME_ACK : CS_MESSAGE
{
    public List<int> iStart = [];
    public List<int> iDuration = [];
}
