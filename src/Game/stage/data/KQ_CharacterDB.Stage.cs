namespace Orvane.Game;

// The hero's records of all stages, and the earnings of the current stage.
public partial class KQ_CharacterDB
{
    private const int m_iStoneKinds = 5;

    // Day on which the daily dungeon gave the first kind of stones.
    private static readonly DateTime m_dtFirstStoneDay = new(2016, 1, 1);

    // Earnings of each run. The dictionary key is the index of the run in a sweep, or 0 for a run that is played.
    public readonly OrderedDictionary<byte, List<KQ_ItemBase>> m_vStageITEMs = [];
    public readonly OrderedDictionary<byte, long> m_vStageGOLDs = [];
    public readonly OrderedDictionary<byte, long> m_vStageEXPs = [];
    public readonly OrderedDictionary<byte, long> m_vStageBoostGOLDs = [];
    public readonly OrderedDictionary<byte, long> m_vStageBoostEXPs = [];
    public readonly OrderedDictionary<byte, long> m_vStageEventGOLDs = [];
    public readonly OrderedDictionary<byte, long> m_vStageEventEXPs = [];
    public readonly OrderedDictionary<byte, long> m_vStageAutoSellCOSTs = [];

    /// <summary>Grades that the service has fixed for the items of each run.</summary>
    public readonly OrderedDictionary<byte, List<byte>> m_vStageItemRates = [];

    /// <summary>Goods that the service has promised at the start of the run.</summary>
    public readonly OrderedDictionary<KQ_ShopGoodsType, List<int>> m_vStageAddRewards = [];

    /// <summary>
    /// Gold and experience by source: reward for the grade, monsters and the stage itself, boosts, and bonus events.
    /// </summary>
    public long m_lRewardGold;
    public long m_lRewardEXP;
    public long m_lStageGold;
    public long m_lStageEXP;
    public long m_lBoostGold;
    public long m_lBoostEXP;
    public long m_lEventGold;
    public long m_lEventEXP;
    public long m_lTerritoryPoint;
    public long m_lPlunderPoint;
    public long m_lBattlePoint;

    /// <summary>Fraction of experience that is left from earlier gains.</summary>
    public float m_fEXP;

    /// <summary>Greatest number of items that a run can drop.</summary>
    public int m_iStageItemMAX;

    /// <summary>
    /// True if the service has the earnings, or they are lost. They can still be read until the next stage starts.
    /// </summary>
    public bool m_bEarningsSubmitted;

    private readonly OrderedDictionary<int, KQ_StageDB> m_dicSTAGEs = [];

    public OrderedDictionary<int, KQ_StageDB> a_dicSTAGEs => m_dicSTAGEs;
    public OrderedDictionary<byte, List<KQ_ItemBase>> a_vStageITEMs => m_vStageITEMs;
    public OrderedDictionary<byte, long> a_vStageGOLDs => m_vStageGOLDs;
    public OrderedDictionary<byte, long> a_vStageEXPs => m_vStageEXPs;
    public OrderedDictionary<byte, long> a_vStageBoostGOLDs => m_vStageBoostGOLDs;
    public OrderedDictionary<byte, long> a_vStageBoostEXPs => m_vStageBoostEXPs;
    public OrderedDictionary<byte, long> a_vStageEventGOLDs => m_vStageEventGOLDs;
    public OrderedDictionary<byte, long> a_vStageEventEXPs => m_vStageEventEXPs;
    public OrderedDictionary<byte, long> a_vStageAutoSellCOSTs => m_vStageAutoSellCOSTs;
    public OrderedDictionary<byte, List<byte>> a_vStageItemRates => m_vStageItemRates;
    public OrderedDictionary<KQ_ShopGoodsType, List<int>> a_vStageAddRewards => m_vStageAddRewards;
    public long a_lRewardGold => m_lRewardGold;
    public long a_lRewardEXP => m_lRewardEXP;
    public long a_lStageGold => m_lStageGold;
    public long a_lStageEXP => m_lStageEXP;
    public long a_lBoostGold => m_lBoostGold;
    public long a_lBoostEXP => m_lBoostEXP;
    public long a_lEventGold => m_lEventGold;
    public long a_lEventEXP => m_lEventEXP;

    /// <summary>Gold that the grade, boosts and events have added.</summary>
    public long a_lBonusGold => m_lRewardGold + m_lBoostGold + m_lEventGold;

    /// <summary>Experience that the grade, boosts and events have added.</summary>
    public long a_lBonusEXP => m_lRewardEXP + m_lBoostEXP + m_lEventEXP;

    public long a_lTerritoryPoint => m_lTerritoryPoint;
    public long a_lPlunderPoint => m_lPlunderPoint;
    public long a_lBattlePoint => m_lBattlePoint;

    /// <summary>The adventure stage that the player has opened last. It is not saved.</summary>
    public int a_iLastAdventureID { get; set; }

    /// <summary>Records of all adventure stages that the hero has opened.</summary>
    internal IEnumerable<KQ_StageDB> Missions =>
        m_dicSTAGEs.Values.Where(vStage => vStage.a_vStageData?.a_eType == KQ_StageType.mission);

    /// <summary>Gold that the stage has brought, with the bonus of events.</summary>
    public long GetTotalStageGold() => m_lStageGold + m_lEventGold;

    /// <summary>Experience that the stage has brought, with the bonus of events.</summary>
    public long GetTotalStageExp() => m_lStageEXP + m_lEventEXP;

    /// <summary>
    /// Returns the hero's record of a stage, or null if there is no such stage. Creates a missing record, so don't call
    /// this while you enumerate the records.
    /// </summary>
    public virtual KQ_StageDB? GetStageDB(int iStageID)
    {
        if (m_dicSTAGEs.TryGetValue(iStageID, out var vRecord))
            return vRecord;

        var vStage = KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, iStageID);
        vRecord = KQ_StageDB.CreateStageDB<KQ_StageDB>(vStage);
        if (vRecord != null)
            m_dicSTAGEs.Add(iStageID, vRecord);

        return vRecord;
    }

    public bool HasCleared(KQ_StageData vStage) => m_dicSTAGEs.GetValueOrDefault(vStage.a_iID)?.IsCleared ?? false;

    /// <summary>True if the stage is the first one, or the hero has cleared it or the one before it.</summary>
    public bool MayStart(KQ_StageData vStage) =>
        HasCleared(vStage) || vStage.a_vPrev == null || HasCleared(vStage.a_vPrev);

    /// <summary>Forgets everything that the last run has brought or promised, before the next one is paid.</summary>
    public void ForgetRun()
    {
        m_vStageITEMs.Clear();
        m_vStageItemRates.Clear();
        m_vStageAddRewards.Clear();
        m_vStageGOLDs.Clear();
        m_vStageEXPs.Clear();
    }

    /// <summary>Prepares the hero for a new stage: sets all earnings to 0.</summary>
    public override void ResetSTAGE(int iStageID)
    {
        base.ResetSTAGE(iStageID);
        if (GetStageDB(iStageID)?.a_vStageData is not { } vData)
            return;

        ResetTotals(vData.a_iDropMAX);

        // These lists hold what each run has earned, because a sweep consists of several runs.
        m_vStageGOLDs.Clear();
        m_vStageEXPs.Clear();
        m_vStageBoostGOLDs.Clear();
        m_vStageBoostEXPs.Clear();
        m_vStageEventGOLDs.Clear();
        m_vStageEventEXPs.Clear();
        m_vStageAutoSellCOSTs.Clear();

        // For example, a raid with several battles keeps the items of the battles before.
        if (!StageMode.Get(vData).KeepsEarlierDrops)
            m_vStageITEMs.Clear();
    }

    /// <summary>Prepares the hero for the next run of a sweep. The earnings of the runs before are kept.</summary>
    public void ResetSuppressTime(int iStageID)
    {
        base.ResetSTAGE(iStageID);
        ResetTotals(GetStageDB(iStageID)?.a_vStageData?.a_iDropMAX ?? 0);
    }

    /// <summary>Kind of upgrade stones that the daily dungeon gives today.</summary>
    public virtual KQ_ShopGoodsType GetTodayReward() => GetTodayReward(Account.GetServerDateNow());

    /// <summary>Kind of upgrade stones that the daily dungeon gives on a certain day.</summary>
    public KQ_ShopGoodsType GetTodayReward(DateTime dtNow) =>
        KQ_ShopGoodsType.UpgradeStone_fire + (dtNow - m_dtFirstStoneDay).Days % m_iStoneKinds;

    /// <summary>
    /// Returns true if a run of the daily dungeon costs a key: one for the stones of the day, while the player has any.
    /// All other runs cost odin. The menu and the service both ask this method.
    /// </summary>
    public bool IsDailyRunPaidWithKey(KQ_ShopGoodsType eStone, DateTime dtNow, long lKeys) =>
        eStone == GetTodayReward(dtNow) && lKeys > 0;

    /// <summary>Returns the id of the last adventure stage that the hero has cleared, or 0.</summary>
    public virtual int GetFinalClearStageID() =>
        Missions.Where(vStage => vStage.GetBestRank() < KQ_StageResult.Count).Max(vStage => vStage.a_vStageData?.a_iID)
        ?? 0;

    public virtual KQ_StageDB? GetFinalClearStageDB() => GetStageDB(GetFinalClearStageID());

    /// <summary>Number of stars in all chapters up to this one.</summary>
    public virtual int GetChapterTotalStarCnt(int iChapter) =>
        Missions.Where(vStage => vStage.a_vStageData?.a_iChapter <= iChapter).Sum(vStage => vStage.a_iStarCnt);

    /// <summary>Sets the earnings of the current run to 0.</summary>
    /// <param name="iItemMAX">Greatest number of items that the run can drop.</param>
    private void ResetTotals(int iItemMAX)
    {
        m_iStageItemMAX = iItemMAX;
        m_lRewardGold = 0;
        m_lStageGold = 0;
        m_lBoostGold = 0;
        m_lEventGold = 0;
        m_lRewardEXP = 0;
        m_lStageEXP = 0;
        m_lBoostEXP = 0;
        m_lEventEXP = 0;
        m_lTerritoryPoint = 0;
        m_lPlunderPoint = 0;
        m_lBattlePoint = 0;
        m_bEarningsSubmitted = false;

        // The fraction of an experience point that rounding has left over.
        m_fEXP = 0;
    }
}
