namespace P6NetCommon;

/// <summary>Stands in for a record of unknown kind.</summary>
public sealed class CC_NONE : CC_RECORD;

/// <summary>A line for everyone in the sender's group.</summary>
public sealed class CC_CHAT : CC_RECORD
{
    public GROUP_TYPE m_eTYPE;
    public int m_iGameGroupID;
    public long m_lUnitID;
    public SHOW_TYPE m_eShowType;
    public SHOW_KIND m_eShowKind;
    public string m_strNAME = "";
    public string m_strMSG = "";
}

/// <summary>A player surrenders.</summary>
public sealed class CC_ARENAGIVEUP : CC_RECORD
{
    public long m_lUnitID;
}

/// <summary>Damage by player on the battlefield.</summary>
public sealed class CC_BATTLEFIELDINFO : CC_RECORD
{
    public List<long> m_lstUserID = [];
    public List<int> m_iDamage = [];
}

/// <summary>Damage by player in a subjugation.</summary>
public sealed class CC_SUBJUGATE_INFO : CC_RECORD
{
    public List<long> m_lstUserID = [];
    public List<int> m_iDamage = [];
}

/// <summary>The guild badge above a player.</summary>
public sealed class CC_GUILD_LEAGUE : CC_RECORD
{
    public long m_lUnitID;
    public int m_iGuildLeague;
    public int m_iGuildSymbolID;
    public string m_strGuildName = "";
}

/// <summary>Whom a mercenary serves.</summary>
public sealed class CC_MERCENARYSTATE : CC_RECORD
{
    public long lUnitID;
    public long lTargetID;
    public bool bMercenarySKILL;
    public bool bReply;
    public byte btNotifyType = 255;
    public bool bComeBackPlayer;
}

/// <summary>The title above a player.</summary>
public sealed class CC_MERCENARY_TITLE : CC_RECORD
{
    public long m_lUnitID;
    public string m_strTitleKEY = "";
}

/// <summary>A player's standing in the free fight.</summary>
public sealed class CC_FREE_FIGHT_DATA : CC_RECORD
{
    public long m_lUnitID;
    public int m_iContinuityKILL;
    public int m_iBestContinuityKILL;
    public float m_fFreeFightPoint;
    public int m_iAttackCount;
}

/// <summary>A melee spectator comes or goes.</summary>
public sealed class CC_MELEE_WATCH : CC_RECORD
{
    public long m_lUnitID;
    public bool m_bRemove;
    public string m_strName = "";
    public string m_strBattlelevel = "";
    public byte m_btClass;
    public byte m_btMeleeBattleType;
    public bool m_bReply;
}

/// <summary>A challenge in the melee.</summary>
public sealed class CC_MELEE_BATTLE_REQUEST : CC_RECORD
{
    public long m_lUnitID;
    public string m_strName = "";
}

/// <summary>Takes a melee challenge up or declines it.</summary>
public sealed class CC_MELEE_BATTLE_REQUEST_REPLY : CC_RECORD
{
    public long m_lUnitID;
    public string m_strName = "";
    public bool m_bBattle;
}
