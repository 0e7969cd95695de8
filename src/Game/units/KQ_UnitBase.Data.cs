namespace Orvane.Game;

// What a unit is made of, and what screens and modes keep on it.
public partial class KQ_UnitBase
{
    /// <summary>Seconds after an immortal skill in which only ancient skills hit.</summary>
    public const float m_fSkillTailDELAY = 0.7f;

    /// <summary>The kind under which records name the unit.</summary>
    public KQ_NetOBJType m_eNetHostTYPE = KQ_NetOBJType.Unit;

    /// <summary>Decides the range of the registry id.</summary>
    public KQ_UnitType m_eUnitTYPE;

    /// <summary>The role on the melee field.</summary>
    public KQ_MeleeBattleType m_eMeleeBattleType;

    /// <summary>The object that is placed and removed; the unit's own if there is none.</summary>
    public SceneObject? m_vROOT;

    /// <summary>The id under which the players of a room know the unit.</summary>
    public long m_lUnitID;

    /// <summary>0 or 1 where two teams meet.</summary>
    public byte m_btTEAM;

    /// <summary>What the level's triggers take it for.</summary>
    public KQ_TriggerUnitType m_eTriggerUnitTYPE;

    /// <summary>The record that the unit's weapons strike for.</summary>
    public KQ_ColliderHostCtrl? m_vColliderHost;

    /// <summary>Played when it gains a level.</summary>
    public SceneObject? m_vLevelUpFX;

    /// <summary>Played when it drinks.</summary>
    public SceneObject? m_vPotionFX;

    /// <summary>Played when another player's character first enters.</summary>
    public SceneObject? m_vEnterFX;

    /// <summary>What the camera looks at; the unit's own object if there is none.</summary>
    public SceneObject? m_vCamTarget;

    /// <summary>Added to that point.</summary>
    public Vector3 m_vCamOffset;

    /// <summary>The volumes that strike, by the number that clips switch on.</summary>
    public KQ_ColliderCtrl?[]? m_vWeapons;

    /// <summary>Where effects and grips take hold. The first is where it is hit.</summary>
    public SceneObject?[]? m_vDocks;

    /// <summary>The light and the deep colour of its element, for effects with <see cref="ElementColours"/>.</summary>
    public Colour[] m_vElementColours = [];

    /// <summary>Where others walk to, if its own place is off the ground.</summary>
    public SceneObject?[]? m_vContectPoints;

    /// <summary>Before scaling.</summary>
    public float m_fHeight;

    /// <summary>Before scaling. Ranges are measured from rim to rim.</summary>
    public float m_fRadius;

    /// <summary>While this is active the unit cannot be hit. Its own timer must hide it again.</summary>
    public SceneObject? m_vImmotalFX;

    /// <summary>Whether its life is a tug of war.</summary>
    public KQ_TwoWayGaugeType m_eTwoWayGaugeType;

    /// <summary>The registry id of a unit whose death kills this one; 0 for none.</summary>
    public int m_iSharingDestinyUnitID;

    /// <summary>Its panel displays go when it dies.</summary>
    public bool m_bHideUnitUIOnDIE;

    /// <summary>A player's character that the computer plays.</summary>
    [NotContent]
    public bool m_bBot;

    /// <summary>It has asked the room to run to a goal, and waits for the answer.</summary>
    [NotContent]
    public bool m_bRunTO;

    /// <summary>The damage that each player has dealt to this boss; none before the first hit.</summary>
    [NotContent]
    public OrderedDictionary<long, int>? m_dicMonSpawnDamage;

    [NotContent]
    public bool m_bAutoPlay = true;

    [NotContent]
    public float m_fMeleeBotRange;

    [NotContent]
    public bool m_bMercenaryReward;

    [NotContent]
    public bool m_isCrystalHit;

    [NotContent]
    public bool m_isHITOBJ;

    [NotContent]
    public int m_iKILL;

    [NotContent]
    public int m_iDEATH;

    [NotContent]
    public int m_iKICKDEATH;

    [NotContent]
    public int m_iMonsterKILL;

    [NotContent]
    public float m_fNOTATTACKTIME = 180;

    [NotContent]
    public long m_lDAMAGE;

    [NotContent]
    public long m_lDmgCrystal;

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

    /// <summary>The id in the current screen's registry; 0 while it is not registered.</summary>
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
    /// Writing only allows it: it plays by itself as a mercenary, or when its record has an automatic mode.
    /// </summary>
    public bool a_isAutoPlay
    {
        get =>
            m_bAutoPlay
            && (a_vMercenaryHost.Exists() || a_vCharacterDB?.a_eAutoType is not (null or KQ_AutoPlayType.none));
        set => m_bAutoPlay = value;
    }

    public KQ_SpawnData? a_vSpawnData => m_vSpawnData;
    public KQ_SpawnGroupData? a_vSpawnGroup => m_vSpawnData?.a_vSpawnGroup;
    public int a_iGroupID => m_vSpawnData?.a_iGroupID ?? 0;
    public KQ_SpawnType a_eSpawnType => GetSpawnType();

    /// <summary>The percentage of chance queries that find this unit.</summary>
    public virtual int a_iAdvRate => m_vSpawnData?.a_iAdvRate ?? 0;

    public virtual KQ_SkillBase? a_vActiveSkill => null;

    /// <summary>The skill that it has chosen to use next.</summary>
    public virtual KQ_SkillBase? a_vAISkill => null;

    public virtual int a_iLastHitSKILL => 0;
    public virtual int a_iLastHitUNIT => 0;

    /// <summary>The current screen, if it is a stage.</summary>
    protected static KQ_PlayUI? HostStage => KQ_UIBase.a_vCurrentUI as KQ_PlayUI;

    private static KQ_StageData? CurrentStageRow =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, KQ_ResMGR.a_inst.a_iCurrentStageID);
}
