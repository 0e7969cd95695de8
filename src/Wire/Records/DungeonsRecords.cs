namespace P6NetCommon;

/// <summary>Asks to start the live raid with the players who are in its waiting room.</summary>
public sealed class CS_RAIDSTART_REQ : CS_MESSAGE;

/// <summary>
/// Replies to <see cref="CS_RAIDSTART_REQ"/>, and tells all players of the waiting room which room to enter.
/// </summary>
public sealed class CS_RAIDSTART_ACK : CS_MESSAGE
{
    public byte btResult;
    public int nGroup;
    public int nMapID;
    public string strIP = "";
    public int nPort;
}

/// <summary>Tells the players of a waiting room which of them is the host, who can start the raid.</summary>
public sealed class CS_RAIDHOST_ACK : CS_MESSAGE
{
    public byte btSlot;
}

/// <summary>Tells players whether the Trial of Valour is open, and how many seconds remain.</summary>
public sealed class CS_CONQUESTSTATUS_ACK : CS_MESSAGE
{
    public byte btStatus;
    public int iSecond;
    public int iGenSecond;
}

/// <summary>Asks how many players take part in a stage of the Trial of Valour.</summary>
public sealed class CS_CONQUESTPLAYER_REQ : CS_MESSAGE
{
    public int iMapID;
}

/// <summary>Replies to <see cref="CS_CONQUESTPLAYER_REQ"/> with the number of players.</summary>
public sealed class CS_CONQUESTPLAYER_ACK : CS_MESSAGE
{
    public int iMapID;
    public int iCount;
}

/// <summary>Asks which drops the player can collect from stages of a certain mode.</summary>
public sealed class CS_CONQUESTREWARD_REQ : CS_MESSAGE
{
    public byte btStageType;
}

/// <summary>Lists the drops that the player can collect. Both lists have one element for each kind of drop.</summary>
public sealed class CS_CONQUESTREWARD_ACK : CS_MESSAGE
{
    public byte btStatus;
    public int iStage;
    public List<int> lstType = [];
    public List<int> lstCount = [];
}

/// <summary>Collects the drops of stages of a certain mode, and pays odin for them if they have a price.</summary>
public sealed class CS_TAKEITEM_REQ : CS_MESSAGE
{
    public bool bOdin;
    public byte btStageType;
}

/// <summary>
/// Replies to <see cref="CS_TAKEITEM_REQ"/> with the collected drops, or tells the player that they came by mail.
/// </summary>
public sealed class CS_TAKEITEM_ACK : CS_MESSAGE
{
    public byte btResult;
    public bool bUseMail;
    public List<int> lstType = [];
    public List<int> lstCount = [];
}

/// <summary>Tells players that the fight in their room is over.</summary>
public sealed class CS_THEEND_ACK : CS_MESSAGE;

/// <summary>Asks which players could be invited to the room.</summary>
public sealed class CS_INVITELIST_REQ : CS_MESSAGE
{
    public byte btType;
}

/// <summary>Lists the players who could be invited. All lists have one element for each player.</summary>
public sealed class CS_INVITELIST_ACK : CS_MESSAGE
{
    public byte btType;
    public List<long> lAccNo = [];
    public List<string> strName = [];
    public List<byte> btClass = [];
    public List<long> lExp = [];
    public List<int> iBattleLevel = [];
    public List<byte> btMercenaryType = [];
    public List<int> iGameDB = [];
    public List<byte> btRelation = [];
}

/// <summary>Offers the player as a mercenary of a certain type, or withdraws the offer.</summary>
public sealed class CS_MERCENARY_REQ : CS_MESSAGE
{
    public byte btType;
}

/// <summary>Replies to <see cref="CS_MERCENARY_REQ"/> with the mercenary type that is now valid.</summary>
public sealed class CS_MERCENARY_ACK : CS_MESSAGE
{
    public byte btType;
}

/// <summary>
/// Lists the mercenary ranks for which heroes of the player get a title. All lists have one element for each rank.
/// </summary>
public sealed class CS_MERCENARYRANK_ACK : CS_MESSAGE
{
    public List<byte> btClass = [];
    public List<byte> btType = [];
    public List<int> iRank = [];
}
