using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service;

/// <summary>The stone of the day costs a key, all others odin, and so does a larger share of any.</summary>
[RulesFor(KQ_StageType.daily)]
internal sealed class DailyRules : RunRules
{
    private static readonly TimeSpan LongestWay = TimeSpan.FromSeconds(10);

    protected override KQ_MissionConditionType? Attempt => KQ_MissionConditionType.daydungeon_try;

    protected override bool IsFree(WebCall call, Hero hero, KQ_StageData stage) =>
        stage.a_eDifficulty == KQ_Difficulty.easy && TutorialForms.IsFree(call, hero, TutorialForms.Daily);

    protected override List<Price> PriceOf(RunOrder order) =>
    [
        order.IsFree ? new(daily_key, 0)
        : IsOfToday(order) && order.Ledger.Amount(daily_key) > 0 ? new(daily_key, 1)
        : new(odin, OfferOf(order).Price, OdinShort),
        new(odin, FeeOf(order).Price, OdinShort),
    ];

    protected override Spoils Promise(RunOrder order)
    {
        int count = Catalogue.Draw(order.Hero, OfferOf(order))[0].Count * FeeOf(order).Rate;
        int hotTime = RunLimits.EventBonus(order.Hero.Service, KQ_EventType.hottime_advancestone, order.Hero.Service.Now);
        return new([new(HalconOf(order), count + count * hotTime / 100)], []);
    }

    protected override void OnWon(StageRun run, Ledger ledger) =>
        Missions.Count(ledger.Service.Db, ledger.Account, KQ_MissionConditionType.daydungeon_complete);

    private static KQ_ShopGoodsType HalconOf(RunOrder order) => (KQ_ShopGoodsType)order.Stage.a_iAddRewardID;

    /// <summary>Who has started at the last moment of a day, for a key, must not be charged odin because his call came after it.</summary>
    private static bool IsOfToday(RunOrder order)
    {
        var (record, now) = (order.Hero.Record, order.Hero.Service.Now);
        return HalconOf(order) == record.GetTodayReward(now) || HalconOf(order) == record.GetTodayReward(now - LongestWay);
    }

    private static ShopRow OfferOf(RunOrder order) =>
        Tab(order, KQ_ShopTabType.daily_dungeon, (int)order.Stage.a_eDifficulty).FirstOrDefault(row => row.Goods == HalconOf(order))
        ?? throw new Refusal();

    private static DungeonFee FeeOf(RunOrder order) => order.Hero.Service.Tables.Rows<DungeonFee>()
        .FirstOrDefault(fee => fee.Difficulty == (int)order.Stage.a_eDifficulty && fee.Rate == order.Rate) ?? throw new Refusal();
}
