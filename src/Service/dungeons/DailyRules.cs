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

    protected override KQ_MissionConditionType? Attempt => KQ_MissionConditionType.daydungeon_try;

    protected override bool IsFree(WebCall call, Hero hero, KQ_StageData stage) =>
        stage.a_eDifficulty == KQ_Difficulty.easy && TutorialForms.IsFree(call, hero, TutorialForms.Daily);

    protected override List<Price> PriceOf(RunOrder order) =>
        [EntryPriceOf(order), new(odin, MultiplierOf(order).Price, OdinShort)];

    protected override Spoils Promise(RunOrder order)
    {
        int count = Catalogue.Draw(order.Hero, ShopRowOf(order))[0].Count * MultiplierOf(order).Rate;
        var service = order.Hero.Service;
        int bonusPercent = RunLimits.EventBonus(service, KQ_EventType.hottime_advancestone, service.Now);
        return new([new(HalconOf(order), count + count * bonusPercent / 100)], []);
    }

    protected override void OnWon(StageRun run, Ledger ledger) =>
        Missions.Count(ledger.Service.Db, ledger.Account, KQ_MissionConditionType.daydungeon_complete);

    private static Price EntryPriceOf(RunOrder order)
    {
        if (order.IsFree)
            return new(daily_key, 0);

        bool payWithKey = IsOfToday(order) && order.Ledger.Amount(daily_key) > 0;
        return payWithKey ? new(daily_key, 1) : new(odin, ShopRowOf(order).Price, OdinShort);
    }

    private static KQ_ShopGoodsType HalconOf(RunOrder order) => (KQ_ShopGoodsType)order.Stage.a_iAddRewardID;

    private static bool IsOfToday(RunOrder order)
    {
        var record = order.Hero.Record;
        var now = order.Hero.Service.Now;
        var halcon = HalconOf(order);
        return halcon == record.GetTodayReward(now) || halcon == record.GetTodayReward(now - MidnightTolerance);
    }

    /// <summary>Returns the shop row with the price in odin and the reward of a stage.</summary>
    private static ShopRow ShopRowOf(RunOrder order) =>
        Tab(order, KQ_ShopTabType.daily_dungeon, (int)order.Stage.a_eDifficulty)
            .FirstOrDefault(row => row.Goods == HalconOf(order))
        ?? throw new Refusal();

    private static DungeonFee MultiplierOf(RunOrder order) =>
        order.Hero.Service.Tables.Rows<DungeonFee>()
            .FirstOrDefault(fee => fee.Difficulty == (int)order.Stage.a_eDifficulty && fee.Rate == order.Rate)
        ?? throw new Refusal();
}
