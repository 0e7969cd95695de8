namespace Orvane.Game;

// A character's stage records and what the running stage has earned so far.
public partial class KQ_CharacterDB
{
    private const int m_iStoneKinds = 5;
    private static readonly DateTime m_dtFirstStoneDay = new(2016, 1, 1);

    // By run index: 0 for a played stage, the repetition in a sweep.
    public readonly OrderedDictionary<byte, List<KQ_ItemBase>> m_vStageITEMs = [];
    public readonly OrderedDictionary<byte, long> m_vStageGOLDs = [];
    public readonly OrderedDictionary<byte, long> m_vStageEXPs = [];
    public readonly OrderedDictionary<byte, long> m_vStageBoostGOLDs = [];
    public readonly OrderedDictionary<byte, long> m_vStageBoostEXPs = [];
    public readonly OrderedDictionary<byte, long> m_vStageEventGOLDs = [];
    public readonly OrderedDictionary<byte, long> m_vStageEventEXPs = [];
    public readonly OrderedDictionary<byte, long> m_vStageAutoSellCOSTs = [];
    public readonly OrderedDictionary<byte, List<byte>> m_vStageItemRates = [];
    public readonly OrderedDictionary<KQ_ShopGoodsType, List<int>> m_vStageAddRewards = [];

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
    public float m_fEXP;
    public int m_iStageItemMAX;

    /// <summary>
    /// The totals have been paid into the account, or given up. They stay readable until the next stage starts.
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

    /// <summary>What grade, boosts and events have added to the gold of the stage.</summary>
    public long a_lBonusGold => m_lRewardGold + m_lBoostGold + m_lEventGold;

    public long a_lBonusEXP => m_lRewardEXP + m_lBoostEXP + m_lEventEXP;

    public long a_lTerritoryPoint => m_lTerritoryPoint;
    public long a_lPlunderPoint => m_lPlunderPoint;
    public long a_lBattlePoint => m_lBattlePoint;

    /// <summary>The stage of the world map that he was last at, whatever he has done since. It is not saved.</summary>
    public int a_iLastAdventureID { get; set; }

    /// <summary>The records of the adventure.</summary>
    internal IEnumerable<KQ_StageDB> Missions =>
        m_dicSTAGEs.Values.Where(vStage => vStage.a_vStageData?.a_eType == KQ_StageType.mission);

    public long GetTotalStageGold() => m_lStageGold + m_lEventGold;

    public long GetTotalStageExp() => m_lStageEXP + m_lEventEXP;

    /// <summary>The record of a stage, made when first asked for: never call this while walking the records.</summary>
    public virtual KQ_StageDB? GetStageDB(int iStageID)
    {
        if (m_dicSTAGEs.TryGetValue(iStageID, out var vStage))
            return vStage;

        vStage = KQ_StageDB.CreateStageDB<KQ_StageDB>(
            KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, iStageID)
        );
        if (vStage != null)
            m_dicSTAGEs.Add(iStageID, vStage);

        return vStage;
    }

    public bool HasCleared(KQ_StageData vStage) => m_dicSTAGEs.GetValueOrDefault(vStage.a_iID)?.IsCleared ?? false;

    /// <summary>A stage can be started once it or the one before it has been cleared.</summary>
    public bool MayStart(KQ_StageData vStage) =>
        HasCleared(vStage) || vStage.a_vPrev == null || HasCleared(vStage.a_vPrev);

    /// <summary>Forgets what the last run was promised and has brought, before the next is paid for.</summary>
    public void ForgetRun()
    {
        m_vStageITEMs.Clear();
        m_vStageItemRates.Clear();
        m_vStageAddRewards.Clear();
        m_vStageGOLDs.Clear();
        m_vStageEXPs.Clear();
    }

    /// <summary>Forgets the earnings of the last run before a stage starts.</summary>
    public override void ResetSTAGE(int iStageID)
    {
        base.ResetSTAGE(iStageID);
        if (GetStageDB(iStageID)?.a_vStageData is not { } vData)
            return;

        ResetTotals(vData.a_iDropMAX);
        m_vStageGOLDs.Clear();
        m_vStageEXPs.Clear();
        m_vStageBoostGOLDs.Clear();
        m_vStageBoostEXPs.Clear();
        m_vStageEventGOLDs.Clear();
        m_vStageEventEXPs.Clear();
        m_vStageAutoSellCOSTs.Clear();

        if (!StageMode.Get(vData).KeepsEarlierDrops)
            m_vStageITEMs.Clear();
    }

    /// <summary>Starts the next repetition of a sweep; what the earlier ones earned stays.</summary>
    public void ResetSuppressTime(int iStageID)
    {
        base.ResetSTAGE(iStageID);
        ResetTotals(GetStageDB(iStageID)?.a_vStageData?.a_iDropMAX ?? 0);
    }

    /// <summary>The upgrade stone that the daily dungeon gives today.</summary>
    public virtual KQ_ShopGoodsType GetTodayReward() => GetTodayReward(Account.GetServerDateNow());

    public KQ_ShopGoodsType GetTodayReward(DateTime dtNow) =>
        KQ_ShopGoodsType.UpgradeStone_fire + (dtNow - m_dtFirstStoneDay).Days % m_iStoneKinds;

    public virtual int GetFinalClearStageID() =>
        Missions.Where(vStage => vStage.GetBestRank() < KQ_StageResult.Count).Max(vStage => vStage.a_vStageData?.a_iID)
        ?? 0;

    public virtual KQ_StageDB? GetFinalClearStageDB() => GetStageDB(GetFinalClearStageID());

    /// <summary>The stars of all chapters up to and including this one.</summary>
    public virtual int GetChapterTotalStarCnt(int iChapter) =>
        Missions.Where(vStage => vStage.a_vStageData?.a_iChapter <= iChapter).Sum(vStage => vStage.a_iStarCnt);

    private void ResetTotals(int iItemMAX)
    {
        m_iStageItemMAX = iItemMAX;
        m_lRewardGold = m_lStageGold = m_lBoostGold = m_lEventGold = 0;
        m_lRewardEXP = m_lStageEXP = m_lBoostEXP = m_lEventEXP = 0;
        m_lTerritoryPoint = m_lPlunderPoint = m_lBattlePoint = 0;
        m_fEXP = 0;
        m_bEarningsSubmitted = false;
    }
}
