namespace P6NetCommon;

/// <summary>Everything that other clients need to show a hero who has entered the room.</summary>
public sealed class CC_ENTER : CC_RECORD
{
    public List<CC_CHAR_TRIGGER> m_vTRIGGERs = [];
    public List<CC_CHAR_ACTION> m_vACTIONs = [];
    public List<CC_SKILL> m_vSKILLs = [];
    public List<CC_ITEM> m_vITEMs = [];
    public List<CC_COSTUME> m_vCOSTUMEs = [];
    public CC_UNIT_DATA m_vDATA = new();
    public byte m_btTEAM;
    public long m_lUnitID;
    public int m_iClassID;
    public bool m_bReply;
    public bool m_bAuto;
    public int m_iGuildSymbolID;
    public string m_strGuildName = "";
    public string m_strNickName = "";
    public int m_iKillCount;
    public int m_iDeathCount;
    public long m_lDamage;
    public bool m_isDead;
    public int m_iCurrRealTimeRaidStep;
    public List<CC_ANCIENT> m_vANCIENTs = [];
    public int m_iGuildLeague;
    public long m_lHostID;
    public bool m_bMercenarySkill = true;
    public string m_strMercenaryTitle = "";
    public bool m_bBot;
    public CC_BUFF m_vBuffChar = new();
    public CC_BUFF m_vBuffDB = new();

    public CC_ENTER() { }

    public CC_ENTER(CC_UNIT_DATA? vDATA) => m_vDATA = vDATA ?? m_vDATA;
}

/// <summary>Position, health and next action of a unit.</summary>
public sealed class CC_UNIT_DATA
{
    public float m_fPosX;
    public float m_fPosY;
    public float m_fPosZ;
    public float m_fRotX;
    public float m_fRotY;
    public float m_fRotZ;
    public long m_lEXP;
    public int m_iHP;
    public int m_iAI;
    public byte m_btTargetTYPE;
    public long m_lTargetID;
    public int m_iSKILL;
    public int m_iSEED;
    public int m_iRevival;
    public float m_fOverforceRate;
    public float m_fRevivalRemain;
    public long m_lHostID;
}

/// <summary>A skill of a hero who has entered the room.</summary>
public sealed class CC_SKILL
{
    public List<int> m_vLevels = [];
    public int m_iSkillID;
    public bool m_bEquip;
}

/// <summary>An equipped item of a hero who has entered the room.</summary>
public sealed class CC_ITEM
{
    public int m_iItemID;
    public int m_iTranscendence;
    public int m_iReinforce;
    public int m_iUpgrade;
    public List<int> m_iOption = [];
    public List<float> m_fOptionRate = [];
    public byte m_btGrade;
}

/// <summary>A costume of a hero who has entered the room.</summary>
public sealed class CC_COSTUME
{
    public long m_lGUID;
    public int m_iCosutmeID;
    public int m_iUpgrade;
    public byte m_btGrade;
    public byte m_btElementType;
    public List<int> m_iSTATs = [];
    public List<int> m_iPARTs = [];
    public bool usePART;
    public bool useSTAT;
    public bool isEquip;
}

/// <summary>A set of ancient gear of a hero who has entered the room.</summary>
public sealed class CC_ANCIENT
{
    public int m_iGroupID;
    public bool m_bApplying;
    public bool m_bLiberate;
}

/// <summary>Active buffs and their remaining durations. Both lists have one element for each buff.</summary>
public sealed class CC_BUFF
{
    public List<int> m_vBuffIDs = [];
    public List<int> m_iDurations = [];
}

/// <summary>Tells other clients that a player has moved the stick or pressed a button.</summary>
public sealed class CC_JOYCMD : CC_RECORD
{
    public List<bool> m_vCMDs = [];
    public int m_iLocalDIR;
    public int m_iMoveDIR = -1;
    public float m_fCenterDIR;
    public float m_fCamDIR;
    public float m_fPosX;
    public float m_fPosY;
    public float m_fPosZ;
    public byte m_btCenterTYPE;
    public byte m_btUnitTYPE;
    public byte m_btCamTYPE;
    public long m_lCenterID;
    public long m_lUnitID;
}

/// <summary>Tells other clients that a unit runs to a place or follows another unit.</summary>
public sealed class CC_RUN_TO : CC_RECORD
{
    public byte m_btUnitType;
    public byte m_btGoalType;
    public long m_lUnitID;
    public long m_lGoalID;
    public float m_fPosX;
    public float m_fPosY;
    public float m_fPosZ;
}

/// <summary>Corrects the position to which a unit returns after a fight.</summary>
public sealed class CC_FIXLOCATION : CC_RECORD
{
    public long m_lUnitID;
    public float m_fBasePosX;
    public float m_fBasePosY;
    public float m_fBasePosZ;
}

/// <summary>The new state of a player's hero.</summary>
public sealed class CC_CHAR_UNIT : CC_RECORD
{
    public CC_UNIT_DATA m_vDATA = new();
    public long m_lUnitID;
    public bool m_bAuto;

    public CC_CHAR_UNIT() { }

    public CC_CHAR_UNIT(CC_UNIT_DATA? vDATA, long lUnitID, bool bAuto)
    {
        m_vDATA = vDATA ?? m_vDATA;
        m_lUnitID = lUnitID;
        m_bAuto = bAuto;
    }
}

/// <summary>The new state of a trigger that belongs to a player's hero.</summary>
public sealed class CC_CHAR_TRIGGER : CC_RECORD
{
    public CC_TRIGGER m_vTrigger = new();
    public int m_iTriggerID;
    public long m_lUnitID;

    public CC_CHAR_TRIGGER() { }

    public CC_CHAR_TRIGGER(CC_TRIGGER? vTrigger) => m_vTrigger = vTrigger ?? m_vTrigger;
}

/// <summary>The new state of an action that belongs to a player's hero.</summary>
public sealed class CC_CHAR_ACTION : CC_RECORD
{
    public CC_ACTION m_vAction = new();
    public int m_iActionID;
    public long m_lUnitID;

    public CC_CHAR_ACTION() { }

    public CC_CHAR_ACTION(CC_ACTION? vAction) => m_vAction = vAction ?? m_vAction;
}

/// <summary>The gear that a player has just equipped. All lists have one element for each item.</summary>
public sealed class CC_EQUIPITEMINFO : CC_RECORD
{
    public long m_lUnitID;
    public List<int> m_iItemID = [];
    public List<int> m_iTranscendence = [];
    public List<int> m_iReinforce = [];
    public List<int> m_iUpgrade = [];
    public List<byte> m_btGrade = [];
    public List<long> m_lGUID = [];
    public List<List<int>> m_iOption = [];
    public List<List<float>> m_fOptionRate = [];
}

/// <summary>Base of all records about the room's shared objects.</summary>
public abstract class CC_OBJACTION : CC_RECORD
{
    public bool m_bDeleted;
}

/// <summary>The new state of a shared unit, such as a monster.</summary>
public sealed class CC_UNIT : CC_OBJACTION
{
    public CC_UNIT_DATA m_vDATA = new();
    public float m_fBaseX;
    public float m_fBaseY;
    public float m_fBaseZ;
    public float m_fSpawnDELAY;
    public int m_iSpawnID;

    public CC_UNIT() { }

    public CC_UNIT(CC_UNIT_DATA? vDATA) => m_vDATA = vDATA ?? m_vDATA;

    /// <summary>
    /// True if this record asks for the spawn of a monster. It then has no rate for the next skill, which the records
    /// about an existing unit always have.
    /// </summary>
    public bool IsAnnouncement => !m_bDeleted && m_vDATA.m_fOverforceRate == 0;
}

/// <summary>The new state of a shared trigger.</summary>
public sealed class CC_TRIGGER : CC_OBJACTION
{
    public List<int> m_vCounts = [];
}

/// <summary>The new state of a shared action.</summary>
public sealed class CC_ACTION : CC_OBJACTION
{
    public byte m_btNetHostTYPE;
    public long m_lNetHostID;
    public int m_iSEED;
}
