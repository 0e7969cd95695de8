namespace Orvane.Game;

// Data of a unit: the parts of its template, its identity, and values that screens and modes store in it.
public partial class KQ_UnitBase
{
    /// <summary>Seconds after an immortal skill in which only ancient skills can hit the unit.</summary>
    public const float m_fSkillTailDELAY = 0.7f;

    /// <summary>Kind of the unit in messages to the room.</summary>
    public KQ_NetOBJType m_eNetHostTYPE = KQ_NetOBJType.Unit;

    /// <summary>Kind of the unit. The registry has a range of IDs for each.</summary>
    public KQ_UnitType m_eUnitTYPE;

    /// <summary>What the player does on the melee field.</summary>
    public KQ_MeleeBattleType m_eMeleeBattleType;

    /// <summary>Root object of the unit's template. Null if it is the object of this component.</summary>
    public SceneObject? m_vROOT;

    /// <summary>ID of the unit in messages to the room. For a hero, it is the account number of the player.</summary>
    public long m_lUnitID;

    /// <summary>Team in modes with several teams.</summary>
    public byte m_btTEAM;

    /// <summary>Tells whether the triggers of the level react to this unit.</summary>
    public KQ_TriggerUnitType m_eTriggerUnitTYPE;

    /// <summary>Tells the unit's weapons whose attacks they are.</summary>
    public KQ_ColliderHostCtrl? m_vColliderHost;

    /// <summary>Effect of a new level.</summary>
    public SceneObject? m_vLevelUpFX;

    /// <summary>Effect of a potion.</summary>
    public SceneObject? m_vPotionFX;

    /// <summary>Effect that is played when another player's hero enters the room.</summary>
    public SceneObject? m_vEnterFX;

    /// <summary>Object at which the camera looks. Null means the unit itself.</summary>
    public SceneObject? m_vCamTarget;

    /// <summary>Distance from that object to the point at which the camera looks.</summary>
    public Vector3 m_vCamOffset;

    /// <summary>Colliders of the weapons. Animation events use the index.</summary>
    public KQ_ColliderCtrl?[]? m_vWeapons;

    /// <summary>
    /// Docking points, to which effects and hands are attached. [0] is the point at which missiles aim.
    /// </summary>
    public SceneObject?[]? m_vDocks;

    /// <summary>
    /// Colours of the unit's element for effects with <see cref="ElementColours"/>: [0] light, [1] dark.
    /// </summary>
    public Colour[] m_vElementColours = [];

    /// <summary>
    /// Points to which other units walk if they cannot reach the unit itself, such as the front of a gate.
    /// </summary>
    public SceneObject?[]? m_vContectPoints;

    /// <summary>Height in metres before scaling.</summary>
    public float m_fHeight;

    /// <summary>Radius in metres before scaling. Distances are measured between the edges of units.</summary>
    public float m_fRadius;

    /// <summary>
    /// Effect of a protected unit. While it is active, nothing can hit the unit. It must have a timer that hides it.
    /// </summary>
    public SceneObject? m_vImmotalFX;

    /// <summary>Tells whether the health is a tug of war between two teams.</summary>
    public KQ_TwoWayGaugeType m_eTwoWayGaugeType;

    /// <summary>Registry ID of another unit. When that one dies, this one dies too. 0 for none.</summary>
    public int m_iSharingDestinyUnitID;

    /// <summary>If true, the unit's gauges in the panel disappear when it dies.</summary>
    public bool m_bHideUnitUIOnDIE;

    /// <summary>True for a hero that the AI of a client plays.</summary>
    [NotContent]
    public bool m_bBot;

    /// <summary>
    /// True while the unit waits for the room to confirm a run to another unit. Its AI does nothing then.
    /// </summary>
    [NotContent]
    public bool m_bRunTO;

    /// <summary>Damage that each player has done to this boss. Null before the first hit.</summary>
    [NotContent]
    public OrderedDictionary<long, int>? m_dicMonSpawnDamage;

    /// <summary>False if the unit must not be on automatic play (see <see cref="a_isAutoPlay"/>).</summary>
    [NotContent]
    public bool m_bAutoPlay = true;

    /// <summary>Distance in metres within which a bot looks for enemies.</summary>
    [NotContent]
    public float m_fMeleeBotRange;

    [NotContent]
    public bool m_bMercenaryReward;

    [NotContent]
    public bool m_isCrystalHit;

    [NotContent]
    public bool m_isHITOBJ;

    /// <summary>Number of enemies that the hero has killed in this stage.</summary>
    [NotContent]
    public int m_iKILL;

    /// <summary>Number of deaths of the hero in this stage.</summary>
    [NotContent]
    public int m_iDEATH;

    [NotContent]
    public int m_iKICKDEATH;

    /// <summary>Number of monsters that the hero has killed in this stage.</summary>
    [NotContent]
    public int m_iMonsterKILL;

    [NotContent]
    public float m_fNOTATTACKTIME = 180;

    /// <summary>Damage that the hero has done in this stage.</summary>
    [NotContent]
    public long m_lDAMAGE;

    /// <summary>Damage that the hero has done to the boss of this stage.</summary>
    [NotContent]
    public long m_lDmgCrystal;

    /// <summary>Share of the boss's health that the hero has taken, from 0 to 1.</summary>
    [NotContent]
    public float m_fPlunderContribution;

    [NotContent]
    public int m_iContinuityKILL;

    [NotContent]
    public int m_iBestContinuityKILL;

    [NotContent]
    public float m_fFreeFightPoint;

    [NotContent]
    public int m_iFreeFightAttackCount;

    [NotContent]
    public int m_iGuildSymbolID;

    [NotContent]
    public string m_strNickName = "";

    [NotContent]
    public string m_strGuildName = "";

    protected KQ_UnitBaseDB? m_vUnitBaseDB;
    protected KQ_SpawnData? m_vSpawnData;
    protected Vector3 m_vBasePOS;
    protected int m_iID;

    public float a_fMeleeBotRange
    {
        get => m_fMeleeBotRange;
        set => m_fMeleeBotRange = value;
    }
    public bool a_bMercenaryReward
    {
        get => m_bMercenaryReward;
        set => m_bMercenaryReward = value;
    }
    public bool a_isCrystalHit
    {
        get => m_isCrystalHit;
        set => m_isCrystalHit = value;
    }
    public bool a_isHITOBJ
    {
        get => m_isHITOBJ;
        set => m_isHITOBJ = value;
    }
    public int a_iKILL
    {
        get => m_iKILL;
        set => m_iKILL = value;
    }
    public int a_iDEATH
    {
        get => m_iDEATH;
        set => m_iDEATH = value;
    }
    public int a_iKICK_DEATH
    {
        get => m_iKICKDEATH;
        set => m_iKICKDEATH = value;
    }
    public int a_iMonsterKILL
    {
        get => m_iMonsterKILL;
        set => m_iMonsterKILL = value;
    }
    public float a_fNOTATTACKTIME
    {
        get => m_fNOTATTACKTIME;
        set => m_fNOTATTACKTIME = value;
    }
    public long a_lDAMAGE
    {
        get => m_lDAMAGE;
        set => m_lDAMAGE = value;
    }
    public long a_lDmgCrystal
    {
        get => m_lDmgCrystal;
        set => m_lDmgCrystal = value;
    }
    public float a_fPlunderContribution
    {
        get => m_fPlunderContribution;
        set => m_fPlunderContribution = value;
    }
    public int a_iContinuityKILL
    {
        get => m_iContinuityKILL;
        set => m_iContinuityKILL = value;
    }
    public int a_iBestContinuityKILL
    {
        get => m_iBestContinuityKILL;
        set => m_iBestContinuityKILL = value;
    }
    public float a_fFreeFightPoint
    {
        get => m_fFreeFightPoint;
        set => m_fFreeFightPoint = value;
    }
    public int a_iFreeFightAttackCount
    {
        get => m_iFreeFightAttackCount;
        set => m_iFreeFightAttackCount = value;
    }
    public int a_iGuildSymbolID
    {
        get => m_iGuildSymbolID;
        set => m_iGuildSymbolID = value;
    }
    public string a_strNickName
    {
        get => m_strNickName;
        set => m_strNickName = value;
    }
    public string a_strGuildName
    {
        get => m_strGuildName;
        set => m_strGuildName = value;
    }
    public bool a_bBot
    {
        get => m_bBot;
        set => m_bBot = value;
    }
    public bool a_bRunTO
    {
        get => m_bRunTO;
        set => m_bRunTO = value;
    }
    public long a_lUnitID
    {
        get => m_lUnitID;
        set => m_lUnitID = value;
    }
    public byte a_vTeam
    {
        get => m_btTEAM;
        set => m_btTEAM = value;
    }
    public KQ_UnitType a_eUnitTYPE
    {
        get => m_eUnitTYPE;
        set => m_eUnitTYPE = value;
    }
    public KQ_MeleeBattleType a_eMeleeBattleType
    {
        get => m_eMeleeBattleType;
        set => m_eMeleeBattleType = value;
    }
    public KQ_TriggerUnitType a_eTriggerUnitTYPE
    {
        get => m_eTriggerUnitTYPE;
        set => m_eTriggerUnitTYPE = value;
    }
    public KQ_TwoWayGaugeType a_eTwoWayGaugeType
    {
        get => m_eTwoWayGaugeType;
        set => m_eTwoWayGaugeType = value;
    }
    public bool a_bHideUnitUIOnDIE
    {
        get => m_bHideUnitUIOnDIE;
        set => m_bHideUnitUIOnDIE = value;
    }
    public int a_iSharingDestinyUnitID
    {
        get => m_iSharingDestinyUnitID;
        set => m_iSharingDestinyUnitID = value;
    }
    public Vector3 a_vBasePOS
    {
        get => m_vBasePOS;
        set => m_vBasePOS = value;
    }
    public OrderedDictionary<long, int>? a_dicMonSpawnDamage
    {
        get => m_dicMonSpawnDamage;
        set => m_dicMonSpawnDamage = value;
    }
    public int a_iFreeFightPoint => (int)m_fFreeFightPoint;

    /// <summary>ID in the registry of the current screen. 0 while the unit is not registered.</summary>
    public int a_iID => m_iID;

    public override long a_lNetHostID => m_lUnitID;
    public override KQ_NetOBJType a_eNetHostTYPE
    {
        get => m_eNetHostTYPE;
        set => m_eNetHostTYPE = value;
    }
    public override KQ_ColliderHostCtrl? a_vColliderHost => m_vColliderHost.OrNull();

    public KQ_UnitBaseDB? a_vUnitBaseDB => m_vUnitBaseDB;
    public KQ_CharacterDB? a_vCharacterDB => m_vUnitBaseDB as KQ_CharacterDB;
    public KQ_UnitDB? a_vUnitDB => m_vUnitBaseDB as KQ_UnitDB;
    public long a_lEXP
    {
        get => m_vUnitBaseDB?.a_lEXP ?? 0;
        set => m_vUnitBaseDB?.a_lEXP = value;
    }
    public int a_iAI => m_vUnitBaseDB?.a_iAI ?? 0;
    public float a_fLowHP => m_vUnitBaseDB?.a_fLowHP ?? 0;
    public KQ_AnimatableUnit? a_vMercenaryHost => m_vUnitBaseDB?.a_vMercenaryHost;

    public bool a_bUseMercenarySKILL
    {
        get => m_vUnitBaseDB?.a_bUseMercenarySKILL ?? false;
        set => m_vUnitBaseDB?.a_bUseMercenarySKILL = value;
    }

    /// <summary>
    /// True if the unit is on automatic play: as a mercenary, or because the player has chosen a mode of automatic
    /// play. Setting it to false forbids both.
    /// </summary>
    public bool a_isAutoPlay
    {
        get
        {
            var hasAutoMode = a_vCharacterDB?.a_eAutoType is not (null or KQ_AutoPlayType.none);
            return m_bAutoPlay && (a_vMercenaryHost.Exists() || hasAutoMode);
        }
        set => m_bAutoPlay = value;
    }

    public KQ_SpawnData? a_vSpawnData => m_vSpawnData;
    public KQ_SpawnGroupData? a_vSpawnGroup => m_vSpawnData?.a_vSpawnGroup;
    public int a_iGroupID => m_vSpawnData?.a_iGroupID ?? 0;
    public KQ_SpawnType a_eSpawnType => GetSpawnType();

    /// <summary>Probability in percent that the AI uses a strong skill on this unit.</summary>
    public virtual int a_iAdvRate => m_vSpawnData?.a_iAdvRate ?? 0;

    public virtual KQ_SkillBase? a_vActiveSkill => null;

    /// <summary>Skill that the unit has chosen to use next.</summary>
    public virtual KQ_SkillBase? a_vAISkill => null;

    public virtual int a_iLastHitSKILL => 0;
    public virtual int a_iLastHitUNIT => 0;

    /// <summary>Current screen if it is a stage, otherwise null.</summary>
    protected static KQ_PlayUI? HostStage => KQ_UIBase.a_vCurrentUI as KQ_PlayUI;

    private static KQ_StageData? CurrentStageRow =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, KQ_ResMGR.a_inst.a_iCurrentStageID);
}
