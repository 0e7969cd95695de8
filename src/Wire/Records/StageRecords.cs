namespace P6NetCommon;

/// <summary>A hit, as reported to the room.</summary>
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

/// <summary>A hit, as confirmed to everyone in the room.</summary>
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

/// <summary>The hits of one frame.</summary>
public sealed class CS_DEFENDLIST_REQ : CS_MESSAGE
{
    public List<CS_DEFEND_REQ> lstDefend = [];

    public CS_DEFENDLIST_REQ() { }

    public CS_DEFENDLIST_REQ(IEnumerable<CS_DEFEND_REQ> vRequests) => lstDefend.AddRange(vRequests);
}

/// <summary>Several confirmed hits.</summary>
public sealed class CS_DEFENDLIST_ACK : CS_MESSAGE
{
    public List<CS_DEFEND_ACK> lstDefend = [];
}

/// <summary>Whole object-action messages, batched.</summary>
public sealed class CS_OBJACTIONLIST : CS_MESSAGE
{
    public List<CPacket> lstObjAction = [];
}

/// <summary>Asks for the last action of every object in the room.</summary>
public sealed class CS_OBJACT_LIST_REQ : CS_MESSAGE;

/// <summary>Marks the end of the object list.</summary>
public sealed class CS_OBJACT_LIST_ACK : CS_MESSAGE;

/// <summary>Earnings of a running stage to be stored.</summary>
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

/// <summary>Answers <see cref="CS_SAVESTAGERESOURCE_REQ"/>.</summary>
public sealed class CS_SAVESTAGERESOURCE_ACK : CS_MESSAGE
{
    public int nResult;
    public int nIndex;
    public long lExp;
    public long lGold;
}

/// <summary>A find of a running stage to be stored.</summary>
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

/// <summary>Answers <see cref="CS_SAVESTAGEITEM_REQ"/>.</summary>
public sealed class CS_SAVESTAGEITEM_ACK : CS_MESSAGE
{
    public int nResult;
    public int nIndex;
    public long lGUID;
}

/// <summary>Claims a monster's loot for the players who share it.</summary>
public sealed class CS_MONITEMDROP_REQ : CS_MESSAGE
{
    public int iSpawnID;
    public List<long> lstUserID = [];
}

/// <summary>Answers <see cref="CS_MONITEMDROP_REQ"/>.</summary>
public sealed class CS_MONITEMDROP_ACK : CS_MESSAGE
{
    public List<int> lstType = [];
    public List<int> lstCount = [];
    public List<byte> lstUIType = [];
    public List<int> lstGain = [];
}

/// <summary>The server spawns a monster.</summary>
public sealed class CS_MONSPAWN_ACK : CS_MESSAGE
{
    public int iSpawnID;
}

/// <summary>News of a boss in some channel.</summary>
public sealed class CS_BOSSSPAWN_ACK : CS_MESSAGE
{
    public int iMapID;
    public int iChannel;
    public byte btAction;
    public int nSpawnID;
}
