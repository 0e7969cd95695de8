namespace P6NetCommon;

/// <summary>Reports a hit of one unit on another to the room server, which checks it.</summary>
public sealed class CS_DEFEND_REQ : CS_MESSAGE
{
    public byte m_btAction;
    public byte m_btAttackTYPE;
    public long m_lAttackHost;
    public byte m_btTargetTYPE;
    public long m_lTargetID;
    public int m_iDamage;
    public byte m_btTeam;
    public List<int> m_vDT = [];
    public List<int> m_vDV = [];
    public float m_fFreeFightAttackRate;
}

/// <summary>Tells all players in the room about a hit that the room server has accepted.</summary>
public sealed class CS_DEFEND_ACK : CS_MESSAGE
{
    public byte m_btAction;
    public byte m_btAttackTYPE;
    public long m_lAttackHost;
    public byte m_btTargetTYPE;
    public long m_lTargetID;
    public int m_iDamage;
    public byte m_btTeam;
    public List<int> m_vDT = [];
    public List<int> m_vDV = [];
    public float m_fFreeFightAttackRate;
}

/// <summary>Reports all hits of one frame in one message.</summary>
public sealed class CS_DEFENDLIST_REQ : CS_MESSAGE
{
    public List<CS_DEFEND_REQ> lstDefend = [];

    public CS_DEFENDLIST_REQ() { }

    public CS_DEFENDLIST_REQ(IEnumerable<CS_DEFEND_REQ> vRequests) => lstDefend.AddRange(vRequests);
}

/// <summary>Tells a player about several accepted hits in one message.</summary>
public sealed class CS_DEFENDLIST_ACK : CS_MESSAGE
{
    public List<CS_DEFEND_ACK> lstDefend = [];
}

/// <summary>Carries several complete <see cref="CS_OBJACTION"/> messages in one message.</summary>
public sealed class CS_OBJACTIONLIST : CS_MESSAGE
{
    public List<CPacket> lstObjAction = [];
}

/// <summary>Asks for the last state of every shared object in the room. A client sends this after entering.</summary>
public sealed class CS_OBJACT_LIST_REQ : CS_MESSAGE;

/// <summary>Tells a client that it has received the state of all shared objects in the room.</summary>
public sealed class CS_OBJACT_LIST_ACK : CS_MESSAGE;

/// <summary>
/// Submits the gold, experience and potions of a run. The values are totals since the start of the run.
/// </summary>
public sealed class CS_SAVESTAGERESOURCE_REQ : CS_MESSAGE
{
    public int nGameDB;
    public long lCharNo;
    public int nIndex;
    public long lGold;
    public long lExp;
    public long lPotion;
    public byte btEnd;
    public int nStageID;
}

/// <summary>Replies to <see cref="CS_SAVESTAGERESOURCE_REQ"/> with the totals that the service has paid.</summary>
public sealed class CS_SAVESTAGERESOURCE_ACK : CS_MESSAGE
{
    public int nResult;
    public int nIndex;
    public long lExp;
    public long lGold;
}

/// <summary>Submits an item that the hero has found during a run, so that the service stores it.</summary>
public sealed class CS_SAVESTAGEITEM_REQ : CS_MESSAGE
{
    public int iGameDB;
    public long lCharNo;
    public int nIndex;
    public int iItemID;
    public long lExp;
    public byte btGrade;
    public byte btLevel;
    public byte btTranscend;
    public byte btReinforce;
    public byte btLocked;
    public byte btGearSet0;
    public byte btGearSet1;
    public byte btGearSet2;
    public int iOption1;
    public int iOption2;
    public int iOption3;
    public float fOptionRate1;
    public float fOptionRate2;
    public float fOptionRate3;
}

/// <summary>Replies to <see cref="CS_SAVESTAGEITEM_REQ"/> with the id of the stored item.</summary>
public sealed class CS_SAVESTAGEITEM_ACK : CS_MESSAGE
{
    public int nResult;
    public int nIndex;
    public long lGUID;
}

/// <summary>Asks what a dead boss has dropped for the player.</summary>
public sealed class CS_MONITEMDROP_REQ : CS_MESSAGE
{
    public int iSpawnID;
    public List<long> lstUserID = [];
}

/// <summary>Lists what bosses have dropped for the player. All lists have one element for each drop.</summary>
public sealed class CS_MONITEMDROP_ACK : CS_MESSAGE
{
    public List<int> lstType = [];
    public List<int> lstCount = [];
    public List<byte> lstUIType = [];
    public List<int> lstGain = [];
}

/// <summary>Tells the client to spawn the monsters of a spawn group.</summary>
public sealed class CS_MONSPAWN_ACK : CS_MESSAGE
{
    public int iSpawnID;
}

/// <summary>Tells players that a boss has appeared in a channel, or that it is gone.</summary>
public sealed class CS_BOSSSPAWN_ACK : CS_MESSAGE
{
    public int iMapID;
    public int iChannel;
    public byte btAction;
    public int nSpawnID;
}
