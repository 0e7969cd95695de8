namespace P6NetCommon;

/// <summary>Asks to open the room of an arena match.</summary>
public sealed class CS_PVP_REQ : CS_MESSAGE
{
    public long lTargetID;
    public int nMapID;
    public int iArenaSerialNo;
}

/// <summary>Replies to <see cref="CS_PVP_REQ"/> with the address of the room, or an error code.</summary>
public sealed class CS_PVP_ACK : CS_MESSAGE
{
    public byte btResult;
    public int iArenaSerialNo;
    public int nGroup;
    public int nMapID;
    public string strIP = "";
    public int nPort;
}

/// <summary>Challenges another player to a duel.</summary>
public sealed class CS_RTDUEL_INVITE_REQ : CS_MESSAGE
{
    public long lTargetID;
}

/// <summary>Tells a player who has challenged them to a duel.</summary>
public sealed class CS_RTDUEL_INVITE_ACK : CS_MESSAGE
{
    public long lInvitorID;
}

/// <summary>Accepts a challenge to a duel with result 0. Any other result declines it.</summary>
public sealed class CS_RTDUEL_ANSWER_REQ : CS_MESSAGE
{
    public byte btResult;
    public long lInvitorID;
    public int nMapID;
}

/// <summary>Tells both players whether the duel takes place, and in which room.</summary>
public sealed class CS_RTDUEL_ANSWER_ACK : CS_MESSAGE
{
    public byte btResult;
    public int nGroup;
    public int nMapID;
    public string strIP = "";
    public int nPort;
}

/// <summary>Asks the room to vote on removing a player.</summary>
public sealed class CS_KICKVOTESTART_REQ : CS_MESSAGE
{
    public long lTargetID;
}

/// <summary>Tells players that a vote on removing a player has begun, or why it cannot begin.</summary>
public sealed class CS_KICKVOTESTART_ACK : CS_MESSAGE
{
    public byte btResult;
    public long lTargetID;
}

/// <summary>Votes for or against removing a player from the room.</summary>
public sealed class CS_KICKVOTE_REQ : CS_MESSAGE
{
    public bool bAgree;
}

/// <summary>Tells the players of a room whether the vote has removed the player.</summary>
public sealed class CS_KICKVOTE_ACK : CS_MESSAGE
{
    public bool bAgree;
    public long lTarget;
}

/// <summary>Tells players whether the battlefield is open, and how many seconds remain.</summary>
public sealed class CS_BATTLEFIELDSTATUS_ACK : CS_MESSAGE
{
    public byte btStatus;
    public int iSecond;
    public int iGenSecond;
}

/// <summary>Asks for the opening hours of the battlefield.</summary>
public sealed class CS_BATTLESCHEDULE_REQ : CS_MESSAGE;

/// <summary>Lists the opening hours of the battlefield. Both lists have one element for each opening.</summary>
public sealed class CS_BATTLESCHEDULE_ACK : CS_MESSAGE
{
    public List<int> iStart = [];
    public List<int> iDuration = [];
}

/// <summary>Asks for a list of battle maps.</summary>
public sealed class CS_BATTLEMAPLIST_REQ : CS_MESSAGE
{
    public byte btMapType;
}

/// <summary>Replies to <see cref="CS_BATTLEMAPLIST_REQ"/>.</summary>
public sealed class CS_BATTLEMAPLIST_ACK : CS_MESSAGE
{
    public byte btMapType;
    public List<int> nMapID = [];
    public List<int> nCount = [];
}

/// <summary>Tells the host of a free fight to add a bot.</summary>
public sealed class CS_BOTADD_ACK : CS_MESSAGE
{
    public long lUnitID;
    public byte btTeam;
}

/// <summary>Tells players whether the free fight is open, and how many seconds remain.</summary>
public sealed class CS_MELEESTATUS_ACK : CS_MESSAGE
{
    public byte btStatus;
    public int iSecond;
}

/// <summary>Tells players who has won a buff in the free fight.</summary>
public sealed class CS_MELEEBUFF_ACK : CS_MESSAGE
{
    public long lAccountNo;
    public int iBuffID;
    public int iDuration;
    public int iMode;
}

/// <summary>Bets a ticket on the next buff card of the free fight.</summary>
public sealed class CS_MELEEBETTING_REQ : CS_MESSAGE
{
    public int iGameDB;
}

/// <summary>Replies to <see cref="CS_MELEEBETTING_REQ"/>, and tells the other players how many have bet.</summary>
public sealed class CS_MELEEBETTING_ACK : CS_MESSAGE
{
    public int nResult;
    public byte btBetCount;
    public int iTicketCount;
    public long lAccountNo;
}

/// <summary>Announces the next buff card of the free fight, or the player who will get the king's buff.</summary>
public sealed class CS_MELEENOTICE_ACK : CS_MESSAGE
{
    public byte btType;
    public int iSecond;
    public long lValue;
}

/// <summary>Lists the opening hours of the free fight. Both lists have one element for each opening.</summary>
public sealed class CS_MELEESTARTTIME_ACK : CS_MESSAGE
{
    public List<int> iStart = [];
    public List<int> iDuration = [];
}
