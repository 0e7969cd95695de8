using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service;

/// <summary>
/// The daily dungeon, where each stage brings halcons of one element. The stage of today's element costs a key, all
/// others cost odin. The player can also pay odin to multiply the reward.
/// </summary>
[RulesFor(KQ_StageType.daily)]
internal sealed class DailyRules : RunRules
{
    /// <summary>
    /// How long after midnight the stage of the day before still costs a key, because the player may have started
    /// before.
    /// </summary>
    private static readonly TimeSpan MidnightTolerance = TimeSpan.FromSeconds(10);

    protected override bool IsFree(WebCall call, Hero hero, KQ_StageData stage) =>
        stage.a_eDifficulty == KQ_Difficulty.easy
        && TutorialProgress.BeginAndCheckIfFree(call, hero, TutorialProgress.Daily);

    protected override List<Price> PriceOf(RunRequest request) =>
        [EntryPriceOf(request), new(odin, MultiplierOf(request).Price, NotEnoughOdin)];

    protected override PromisedReward CreateReward(RunRequest request)
    {
        int count = Catalogue.DrawPrizes(request.Hero, ShopRowOf(request))[0].Count * MultiplierOf(request).Rate;
        var service = request.Hero.Service;
        int bonusPercent = RunLimits.GetEventBonusPercent(service, KQ_EventType.hottime_advancestone, service.Now);
        return new(Goods: [new(HalconOf(request), count + count * bonusPercent / 100)], ItemRows: []);
    }

    protected override void OnWon(StageRun run, Ledger ledger) =>
        Missions.AddProgress(ledger.Service.Db, ledger.Account, KQ_MissionConditionType.daydungeon_complete);

    private static Price EntryPriceOf(RunRequest request)
    {
        if (request.IsFree)
            return new(daily_key, 0);

        var (key, keyCount) = request.Stage.GetPrice();
        return IsPaidWithKey(request) ? new(key, keyCount) : new(odin, ShopRowOf(request).Price, NotEnoughOdin);
    }

    private static KQ_ShopGoodsType HalconOf(RunRequest request) => (KQ_ShopGoodsType)request.Stage.a_iAddRewardID;

    private static bool IsPaidWithKey(RunRequest request)
    {
        var now = request.Hero.Service.Now;
        return IsPaidWithKeyAt(now) || IsPaidWithKeyAt(now - MidnightTolerance);

        bool IsPaidWithKeyAt(DateTime time) =>
            request.Hero.Record.IsDailyRunPaidWithKey(HalconOf(request), time, request.Ledger.AmountOf(daily_key));
    }

    /// <summary>Returns the shop row with the price in odin and the reward of a stage.</summary>
    private static ShopRow ShopRowOf(RunRequest request) =>
        FindShopRows(request, KQ_ShopTabType.daily_dungeon, (int)request.Stage.a_eDifficulty)
            .FirstOrDefault(row => row.Goods == HalconOf(request))
        ?? throw new Refusal();

    private static DungeonFee MultiplierOf(RunRequest request) =>
        request
            .Hero.Service.Tables.Rows<DungeonFee>()
            .FirstOrDefault(fee => fee.Difficulty == (int)request.Stage.a_eDifficulty && fee.Rate == request.Choice)
        ?? throw new Refusal();
}
