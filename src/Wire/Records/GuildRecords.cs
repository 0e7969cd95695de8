namespace P6NetCommon;

/// <summary>Something happened in the guild; the action code gives the other fields their meaning.</summary>
public sealed class CS_GUILD_REQ : CS_MESSAGE
{
    public byte btAction;
    public long lTarget;
    public int iValue;
    public string strName = "";
}

/// <summary>Guild news, by action code.</summary>
public sealed class CS_GUILD_ACK : CS_MESSAGE
{
    public byte btAction;
    public long lTarget;
    public int iValue;
    public string strName = "";
    public int iSecond;
}

/// <summary>Asks how many members of some guilds are online.</summary>
public sealed class CS_GUILDMEMBERCON_REQ : CS_MESSAGE
{
    public List<int> iGuild = [];
}

/// <summary>Answers <see cref="CS_GUILDMEMBERCON_REQ"/>.</summary>
public sealed class CS_GUILDMEMBERCON_ACK : CS_MESSAGE
{
    public List<int> iGuild = [];
    public List<int> iCount = [];
}

/// <summary>Asks which guilds are fighting.</summary>
public sealed class CS_GUILDBATTLEINFO_REQ : CS_MESSAGE;

/// <summary>Answers <see cref="CS_GUILDBATTLEINFO_REQ"/>.</summary>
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

/// <summary>Phase and hours of the territory war.</summary>
public sealed class CS_TERRITORY_ACK : CS_MESSAGE
{
    public byte btBattle;
    public TimeSpan tStart;
    public TimeSpan tEnd;
    public byte btTheEnd;
    public int iGenSecond;
}

/// <summary>A fight for a territory is over.</summary>
public sealed class CS_TERRITORYEND_REQ : CS_MESSAGE
{
    public long lDefender;
}

/// <summary>Answers <see cref="CS_TERRITORYEND_REQ"/>.</summary>
public sealed class CS_TERRITORYEND_ACK : CS_MESSAGE
{
    public int nGroupID;
    public int nTerriGuildID;
    public long lAttacker;
    public long lDefender;
}

/// <summary>The guild's rank in each territory.</summary>
public sealed class CS_TERRITORYREWARD_ACK : CS_MESSAGE
{
    public List<byte> lstTerritory = [];
    public List<int> lstRank = [];
}

/// <summary>Sets out to plunder a guild.</summary>
public sealed class CS_PLUNDER_REQ : CS_MESSAGE
{
    public int iMapID;
    public int iGuildNo;
}

/// <summary>Answers <see cref="CS_PLUNDER_REQ"/>.</summary>
public sealed class CS_PLUNDER_ACK : CS_MESSAGE
{
    public byte btResult;
    public int nGroup;
    public int nMapID;
    public string strIP = "";
    public int nPort;
}

/// <summary>The score of one plunder fight.</summary>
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

/// <summary>Answers <see cref="CS_PLUNDERPOINT_REQ"/>.</summary>
public sealed class CS_PLUNDERPOINT_ACK : CS_MESSAGE
{
    public long lAccountNo;
    public int iGuildPoint;
    public int iGuildRank;
}

/// <summary>How the plunder ended for the guild.</summary>
public sealed class CS_PLUNDERRESULT_ACK : CS_MESSAGE
{
    public int iTeam;
    public int iRank;
    public int iBattlePoint;
    public int iGuildHonor;
}

/// <summary>There is plunder to collect.</summary>
public sealed class CS_PLUNDERREWARD_ACK : CS_MESSAGE;
