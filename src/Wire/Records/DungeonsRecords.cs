namespace P6NetCommon;

/// <summary>Starts a real-time raid.</summary>
public sealed class CS_RAIDSTART_REQ : CS_MESSAGE;

/// <summary>Answers <see cref="CS_RAIDSTART_REQ"/>.</summary>
public sealed class CS_RAIDSTART_ACK : CS_MESSAGE
{
    public byte btResult;
    public int nGroup;
    public int nMapID;
    public string strIP = "";
    public int nPort;
}

/// <summary>Who hosts the raid.</summary>
public sealed class CS_RAIDHOST_ACK : CS_MESSAGE
{
    public byte btSlot;
}

/// <summary>Phase and clock of a subjugation map.</summary>
public sealed class CS_CONQUESTSTATUS_ACK : CS_MESSAGE
{
    public byte btStatus;
    public int iSecond;
    public int iGenSecond;
}

/// <summary>Asks for the head count of a subjugation map.</summary>
public sealed class CS_CONQUESTPLAYER_REQ : CS_MESSAGE
{
    public int iMapID;
}

/// <summary>Answers <see cref="CS_CONQUESTPLAYER_REQ"/>.</summary>
public sealed class CS_CONQUESTPLAYER_ACK : CS_MESSAGE
{
    public int iMapID;
    public int iCount;
}

/// <summary>Asks what has been won in a kind of stage.</summary>
public sealed class CS_CONQUESTREWARD_REQ : CS_MESSAGE
{
    public byte btStageType;
}

/// <summary>Answers <see cref="CS_CONQUESTREWARD_REQ"/>.</summary>
public sealed class CS_CONQUESTREWARD_ACK : CS_MESSAGE
{
    public byte btStatus;
    public int iStage;
    public List<int> lstType = [];
    public List<int> lstCount = [];
}

/// <summary>Collects what has been won in a kind of stage.</summary>
public sealed class CS_TAKEITEM_REQ : CS_MESSAGE
{
    public bool bOdin;
    public byte btStageType;
}

/// <summary>Answers <see cref="CS_TAKEITEM_REQ"/>.</summary>
public sealed class CS_TAKEITEM_ACK : CS_MESSAGE
{
    public byte btResult;
    public bool bUseMail;
    public List<int> lstType = [];
    public List<int> lstCount = [];
}

/// <summary>The subjugation is over.</summary>
public sealed class CS_THEEND_ACK : CS_MESSAGE;

/// <summary>Asks whom the player could invite.</summary>
public sealed class CS_INVITELIST_REQ : CS_MESSAGE
{
    public byte btType;
}

/// <summary>Answers <see cref="CS_INVITELIST_REQ"/>.</summary>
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

/// <summary>Changes the player's mercenary role.</summary>
public sealed class CS_MERCENARY_REQ : CS_MESSAGE
{
    public byte btType;
}

/// <summary>Answers <see cref="CS_MERCENARY_REQ"/>.</summary>
public sealed class CS_MERCENARY_ACK : CS_MESSAGE
{
    public byte btType;
}

/// <summary>The ranks that earn the player's characters a title.</summary>
public sealed class CS_MERCENARYRANK_ACK : CS_MESSAGE
{
    public List<byte> btClass = [];
    public List<byte> btType = [];
    public List<int> iRank = [];
}
