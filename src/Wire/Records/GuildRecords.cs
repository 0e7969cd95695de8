namespace P6NetCommon;

/// <summary>
/// Reports that something has changed in a guild. The meaning of the other fields depends on <see cref="btAction"/>.
/// </summary>
public sealed class CS_GUILD_REQ : CS_MESSAGE
{
    public byte btAction;
    public long lTarget;
    public int iValue;
    public string strName = "";
}

/// <summary>
/// Tells guild members what has happened. The meaning of the other fields depends on <see cref="btAction"/>.
/// </summary>
public sealed class CS_GUILD_ACK : CS_MESSAGE
{
    public byte btAction;
    public long lTarget;
    public int iValue;
    public string strName = "";
    public int iSecond;
}

/// <summary>Asks how many members of certain guilds are online.</summary>
public sealed class CS_GUILDMEMBERCON_REQ : CS_MESSAGE
{
    public List<int> iGuild = [];
}

/// <summary>Replies to <see cref="CS_GUILDMEMBERCON_REQ"/>. Both lists have one element for each guild.</summary>
public sealed class CS_GUILDMEMBERCON_ACK : CS_MESSAGE
{
    public List<int> iGuild = [];
    public List<int> iCount = [];
}

/// <summary>Asks how the fights of the plunder are going.</summary>
public sealed class CS_GUILDBATTLEINFO_REQ : CS_MESSAGE;

/// <summary>Lists the fights of the plunder. All lists have one element for each side.</summary>
public sealed class CS_GUILDBATTLEINFO_ACK : CS_MESSAGE
{
    public List<int> lstGuildNo = [];
    public List<string> lstGuildName = [];
    public List<int> lstSymbol = [];
    public List<int> lstTerritory = [];
    public List<byte> lstAtkCount = [];
    public List<byte> lstDefCount = [];
    public List<int> lstSecond = [];
    public int nPassSecond;
}

/// <summary>
/// Tells players whether a territory battle or a plunder is open, and how long the current core has been standing.
/// </summary>
public sealed class CS_TERRITORY_ACK : CS_MESSAGE
{
    public byte btBattle;
    public TimeSpan tStart;
    public TimeSpan tEnd;
    public byte btTheEnd;
    public int iGenSecond;
}

/// <summary>Reports that the core of the plunder fight has been destroyed.</summary>
public sealed class CS_TERRITORYEND_REQ : CS_MESSAGE
{
    public long lDefender;
}

/// <summary>
/// Tells players that the core of their plunder fight has been destroyed, so that they report their points.
/// </summary>
public sealed class CS_TERRITORYEND_ACK : CS_MESSAGE
{
    public int nGroupID;
    public int nTerriGuildID;
    public long lAttacker;
    public long lDefender;
}

/// <summary>
/// Tells guild members which rank the guild has reached in each territory. Both lists have one element for each
/// territory.
/// </summary>
public sealed class CS_TERRITORYREWARD_ACK : CS_MESSAGE
{
    public List<byte> lstTerritory = [];
    public List<int> lstRank = [];
}

/// <summary>Asks for a place in a plunder fight.</summary>
public sealed class CS_PLUNDER_REQ : CS_MESSAGE
{
    public int iMapID;
    public int iGuildNo;
}

/// <summary>Replies to <see cref="CS_PLUNDER_REQ"/> with the address of the room, or an error code.</summary>
public sealed class CS_PLUNDER_ACK : CS_MESSAGE
{
    public byte btResult;
    public int nGroup;
    public int nMapID;
    public string strIP = "";
    public int nPort;
}

/// <summary>Reports the points that a player has earned since the core appeared.</summary>
public sealed class CS_PLUNDERPOINT_REQ : CS_MESSAGE
{
    public long lAccountNo;
    public int iGuildNo;
    public int iPoint;
    public int iPlunderPoint;
    public int iBattlePoint;
    public int iDefGuildNo;
    public byte btWin;
}

/// <summary>Replies to <see cref="CS_PLUNDERPOINT_REQ"/> with the points and rank of the player's guild.</summary>
public sealed class CS_PLUNDERPOINT_ACK : CS_MESSAGE
{
    public long lAccountNo;
    public int iGuildPoint;
    public int iGuildRank;
}

/// <summary>Tells guild members the result of the plunder that has just ended.</summary>
public sealed class CS_PLUNDERRESULT_ACK : CS_MESSAGE
{
    public int iTeam;
    public int iRank;
    public int iBattlePoint;
    public int iGuildHonor;
}

/// <summary>Tells the members of the day's best guild that they get the plunder reward.</summary>
public sealed class CS_PLUNDERREWARD_ACK : CS_MESSAGE;
