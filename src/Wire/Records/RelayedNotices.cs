namespace P6NetCommon;

/// <summary>Replaces a record whose kind is not known, so that readers need no null check.</summary>
public sealed class CC_NONE : CC_RECORD;

/// <summary>A chat line to everybody in the sender's room.</summary>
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

/// <summary>Tells the opponent that a player has given up the fight.</summary>
public sealed class CC_ARENAGIVEUP : CC_RECORD
{
    public long m_lUnitID;
}

/// <summary>
/// The damage that each player has done on the battlefield. Both lists have one element for each player.
/// </summary>
public sealed class CC_BATTLEFIELDINFO : CC_RECORD
{
    public List<long> m_lstUserID = [];
    public List<int> m_iDamage = [];
}

/// <summary>
/// The damage that each player has done in the Trial of Valour. Both lists have one element for each player.
/// </summary>
public sealed class CC_SUBJUGATE_INFO : CC_RECORD
{
    public List<long> m_lstUserID = [];
    public List<int> m_iDamage = [];
}

/// <summary>The guild name and badge that are shown above a hero.</summary>
public sealed class CC_GUILD_LEAGUE : CC_RECORD
{
    public long m_lUnitID;
    public int m_iGuildLeague;
    public int m_iGuildSymbolID;
    public string m_strGuildName = "";
}

/// <summary>Tells players which hero a mercenary fights for.</summary>
public sealed class CC_MERCENARYSTATE : CC_RECORD
{
    public long lUnitID;
    public long lTargetID;
    public bool bMercenarySKILL;
    public bool bReply;
    public byte btNotifyType = 255;
    public bool bComeBackPlayer;
}

/// <summary>The mercenary title that is shown above a hero.</summary>
public sealed class CC_MERCENARY_TITLE : CC_RECORD
{
    public long m_lUnitID;
    public string m_strTitleKEY = "";
}

/// <summary>The points and kills of a player in the free fight.</summary>
public sealed class CC_FREE_FIGHT_DATA : CC_RECORD
{
    public long m_lUnitID;
    public int m_iContinuityKILL;
    public int m_iBestContinuityKILL;
    public float m_fFreeFightPoint;
    public int m_iAttackCount;
}

/// <summary>Tells players that somebody has begun or stopped watching a melee fight.</summary>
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

/// <summary>Challenges a player to a fight in the melee field.</summary>
public sealed class CC_MELEE_BATTLE_REQUEST : CC_RECORD
{
    public long m_lUnitID;
    public string m_strName = "";
}

/// <summary>Accepts or declines a challenge in the melee field.</summary>
public sealed class CC_MELEE_BATTLE_REQUEST_REPLY : CC_RECORD
{
    public long m_lUnitID;
    public string m_strName = "";
    public bool m_bBattle;
}
