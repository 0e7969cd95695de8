/*
 * Holds one row of the stage table and answers questions about it, such as its price or the grade
 * of a victory. The row is completed in steps: Load reads its own columns, ArrangeData then turns
 * stored ids into references to other rows, and KQ_GlobalChartMGR hands in the rows of bots and
 * battlefields that name this stage. Until these later steps have run, the references and the bot
 * list are null. What depends on the kind of stage, such as titles and prices, is delegated to
 * StageMode. The hero's progress is not kept here but in KQ_StageDB, which refers to this row.
 */
namespace Orvane.Game;

/// <summary>
/// Row of the stage table: scene and level of a stage, its limits, prices and rewards, and the stages before and after
/// it.
/// </summary>
[ChartRow(KQ_ChartType.Stage)]
[EnumColumn("btAddRewardsType", typeof(KQ_ExtraRewardTYPE))]
[EnumColumn("iDropGradeMIN", typeof(KQ_ItemGradeType))]
[EnumColumn("iDropGradeMAX", typeof(KQ_ItemGradeType))]
[EnumColumn("iAddRewardID", typeof(KQ_ShopGoodsType))]
public partial class KQ_StageData : KQ_ChartData
{
    private const int m_iBossCount = 4;

    private string? m_strScenePath;
    private string? m_strChartPath;
    private string? m_strNameKey;
    private string? m_strStageImageNameKey;
    /// <summary>
    /// Indexed by grade, so its length must stay KQ_StageResult.Count. Until Load replaces the
    /// zeros, CalcResult gives NotBad for any time from 0 seconds up.
    /// </summary>
    private float[] m_vTimeLimit = new float[(int)KQ_StageResult.Count];
    private bool m_bUseNET;
    private long m_lGoldinfo;
    private long m_lEXPinfo;
    private long m_lGold;
    private long m_lEXP;
    private long m_lUseAdventurePoint;
    private float m_fRevivalRemainSec;
    private int m_iRevivalCost;

    [Column("iSpawnAnim")]
    private int m_iSpawnAnimID = 100;
    private int m_iSpawnBlend;

    [Column("iCamCenter")]
    private int m_iCamCenterUNIT;

    /// <summary>
    /// Has no property: ArrangeData uses the id to look up m_vDropGroup, which is what callers get.
    /// </summary>
    [Column("iDropGroup")]
    private int m_iDropGroupID;
    private int m_iDropMAX;
    private int m_iDropGradeMIN;
    private int m_iDropGradeMAX;
    private int m_iGambleGroup;
    private int m_iAddRewardID;
    /// <summary>
    /// The required, previous and next ids are only input for ArrangeData. Callers get the rows
    /// themselves through a_vRequired, a_vPrev and a_vNext.
    /// </summary>
    private int m_iRequiredID;
    private int m_iPrevID;
    private int m_iNextID;
    private int m_iLevelREV;
    private int m_iChapter;
    private int m_iMission;
    private int m_iCoreLevel = 1;
    private float m_fRewardRate = 1;
    private float m_fCenterDIR;
    private float m_fCamPitch;
    private float m_fCamDIR;

    [Column("btPotion")]
    private byte m_btServiceablePotion;

    [Column("fPotionTime")]
    private float m_fRechargePotionTime;

    [Column("btRevival")]
    private byte m_btRevivalLimitCount;
    private int m_iNpcCount;

    [Column("strNpcTalkkey")]
    private string m_strNPCTalkKey = "";

    [Column("strNpcSprite")]
    private string m_strNPCSprite = "";
    private string m_strTabIcon = "";

    [Column("iMsgNPCIndex", DefaultValue = 0)]
    private int m_iMsgNPCSprite = 255;
    private string m_strMsgText = "";
    private string m_strGainMaxGrade = "";
    /// <summary>
    /// Position 0 belongs to column iBossID1. Load also adds the zeros of columns that name no
    /// boss, so readers must expect 0 among the ids.
    /// </summary>
    private readonly List<int> m_vBossID = [];
    private int m_iAcceptCost;
    private KQ_Difficulty m_eDifficulty;
    private KQ_StageType m_eType;
    private KQ_StageCamType m_eCamType;
    private KQ_ItemGroupData? m_vDropGroup;
    private KQ_StageData? m_vRequired;
    private KQ_StageData? m_vPrev;
    private KQ_StageData? m_vNext;

    [Column("fStart")]
    private Vector3 m_vStartPOS;

    [Column("fRot")]
    private Vector3 m_vStartROT;
    /// <summary>
    /// Stays null until the first bot is entered, but is emptied rather than set to null when the
    /// bots are arranged again. Readers must accept both null and an empty list as "no bots".
    /// </summary>
    private List<KQ_StageBotData>? m_vStageBotData;
    private KQ_BattleFieldData? m_vStageBattleFieldData;
    private KQ_ExtraRewardDATA? m_vExtraRewardDATA;

    public string? a_strScenePath => m_strScenePath;
    public string? a_strChartPath => m_strChartPath;
    public string? a_strNameKey => m_strNameKey;
    public string? a_strStageImageNameKey => m_strStageImageNameKey;
    public float[] a_vTimeLimit => m_vTimeLimit;
    public bool a_bUseNET => m_bUseNET;
    public long a_lGoldinfo => m_lGoldinfo;
    public long a_lEXPinfo => m_lEXPinfo;
    public long a_lGold => m_lGold;
    public long a_lEXP => m_lEXP;
    public long a_lUseAdventurePoint => m_lUseAdventurePoint;
    public float a_fRevivalRemainSec => m_fRevivalRemainSec;
    public int a_iRevivalCost => m_iRevivalCost;
    public int a_iSpawnAnimID => m_iSpawnAnimID;
    public int a_iSpawnBlend => m_iSpawnBlend;
    public int a_iCamCenterUNIT => m_iCamCenterUNIT;
    public int a_iDropMAX => m_iDropMAX;
    public int a_iDropGradeMIN => m_iDropGradeMIN;
    public int a_iDropGradeMAX => m_iDropGradeMAX;
    public int a_iGambleGroup => m_iGambleGroup;
    public int a_iAddRewardID => m_iAddRewardID;
    public int a_iLevelREV => m_iLevelREV;
    public int a_iChapter => m_iChapter;
    public int a_iMission => m_iMission;
    public int a_iCoreLevel => m_iCoreLevel;
    public float a_fRewardRate => m_fRewardRate;
    public float a_fCenterDIR => m_fCenterDIR;
    public float a_fCamPitch => m_fCamPitch;
    public float a_fCamDIR => m_fCamDIR;
    public byte a_btServiceablePotion => m_btServiceablePotion;
    public float a_fRechargePotionTime => m_fRechargePotionTime;
    public byte a_btRevivalLimitCount => m_btRevivalLimitCount;
    public int a_iNpcCount => m_iNpcCount;
    public string a_strNPCTalkKey => m_strNPCTalkKey;
    public string a_strNPCSprite => m_strNPCSprite;
    public string a_strTabIcon => m_strTabIcon;
    public int a_iMsgNPCSprite => m_iMsgNPCSprite;
    public string a_strMsgText => m_strMsgText;
    public string a_strGainMaxGrade => m_strGainMaxGrade;
    public List<int> a_vBossID => m_vBossID;
    public int a_iAcceptCost => m_iAcceptCost;
    public KQ_Difficulty a_eDifficulty => m_eDifficulty;
    public KQ_StageType a_eType => m_eType;
    public KQ_StageCamType a_eCamType => m_eCamType;
    public KQ_ItemGroupData? a_vDropGroup => m_vDropGroup;
    public KQ_StageData? a_vRequired => m_vRequired;
    /// <summary>
    /// Null marks the first stage of a sequence: KQ_CharacterDB.MayStart then lets the hero in
    /// without any earlier victory.
    /// </summary>
    public KQ_StageData? a_vPrev => m_vPrev;
    public KQ_StageData? a_vNext => m_vNext;
    public Vector3 a_vStartPOS => m_vStartPOS;
    public Vector3 a_vStartROT => m_vStartROT;
    /// <summary>
    /// Hands out the list itself, not a copy. ArrangeStageBot relies on this to clear the old bots
    /// through the property before it enters them again.
    /// </summary>
    public List<KQ_StageBotData>? a_vStageBotData => m_vStageBotData;
    public KQ_BattleFieldData? a_vStageBattleFieldData => m_vStageBattleFieldData;
    public KQ_ExtraRewardDATA? a_vExtraRewardDATA => m_vExtraRewardDATA;

    /// <summary>Bits for all kinds of stages, as buffs use them.</summary>
    public static int GetAllStageFlag() => (1 << (int)KQ_StageType.count) - 1;

    /// <summary>
    /// True if a class is marked as the mode of this kind. A stage without one would load, but never begin.
    /// </summary>
    public static bool HasMode(KQ_StageType eType) => StageMode.Get(eType).Type == eType;

    public static string GetTitleKey(KQ_StageType eType) => StageMode.Get(eType).TitleKey;

    /// <summary>What a run costs. The menus show this price, and the service charges it.</summary>
    public (KQ_ResourceType Type, long Amount) GetPrice()
    {
        // The mode alone decides the type of resource, while PriceOf receives this row to work out
        // the amount.
        var vMode = StageMode.Get(this);
        return (vMode.Price, vMode.PriceOf(this));
    }

    /// <summary>
    /// Reads the row. Its columns are read by name; only those that several members share are read here.
    /// </summary>
    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_vTimeLimit = ReadFloats(vData, "fTime", (int)KQ_StageResult.Count);
        // Counts from 1 because the column names do: iBossID1 to iBossID4.
        for (int i = 1; i <= m_iBossCount; i++)
            m_vBossID.Add(KQ_JSONCtrl.GetINT(vData, "iBossID" + i, 0));

        // The fallback 0 is equipment, not none, so it leads to a reward object and not to null.
        var eReward = (KQ_ExtraRewardTYPE)KQ_JSONCtrl.GetBYTE(vData, "btAddRewardsType", 0);
        // Types 0 to 2 get an object. Values from count (3) up, such as none (255), give null, so
        // readers must check for it.
        m_vExtraRewardDATA = eReward < KQ_ExtraRewardTYPE.count ? new KQ_ExtraRewardDATA(eReward, vData) : null;
    }

    /// <summary>Connects the row with its drops and with other stages, after all tables have been loaded.</summary>
    public virtual void ArrangeData()
    {
        // These lookups can't move into Load, because a neighbouring stage or the drop group may
        // not have been read by then. Each reference is simply overwritten, so the method can run
        // again after a reload.
        var vCharts = KQ_GlobalChartMGR.a_inst;
        m_vDropGroup = vCharts.GetData<KQ_ItemGroupData>(KQ_ChartType.ItemGroup, m_iDropGroupID);
        m_vRequired = vCharts.GetData<KQ_StageData>(KQ_ChartType.Stage, m_iRequiredID);
        m_vPrev = vCharts.GetData<KQ_StageData>(KQ_ChartType.Stage, m_iPrevID);
        m_vNext = vCharts.GetData<KQ_StageData>(KQ_ChartType.Stage, m_iNextID);
    }

    /// <summary>
    /// Grade of a victory after some seconds. Even the slowest victory gets the lowest grade, not a failure.
    /// </summary>
    public virtual KQ_StageResult CalcResult(long lSeconds)
    {
        var eGrade = KQ_StageResult.Perfect;
        // With limits of 60 and 120 seconds, 59 gives Perfect, 60 already gives Good because the
        // limit itself is too late, and 120 gives NotBad. The loop stops at NotBad, so the third
        // limit is not read here. The limits must rise: with 100 and 50, no time would give Good.
        while (eGrade < KQ_StageResult.NotBad && lSeconds >= m_vTimeLimit[(int)eGrade])
            eGrade++;

        return eGrade;
    }

    /// <summary>Adds the place of a bot.</summary>
    public void EntryBotData(KQ_StageBotData? vBot)
    {
        if (vBot == null)
            return;

        // Nothing checks for duplicates here, so whoever enters the bots again must clear the list
        // first.
        m_vStageBotData ??= [];
        m_vStageBotData.Add(vBot);
    }

    /// <summary>
    /// Keeps one battlefield per stage: a later row replaces an earlier one, and null leaves the
    /// present one in place. Entering the same rows again therefore needs no clearing, unlike with
    /// bots.
    /// </summary>
    public void EntryBattleFieldData(KQ_BattleFieldData? vField) =>
        m_vStageBattleFieldData = vField ?? m_vStageBattleFieldData;
}
