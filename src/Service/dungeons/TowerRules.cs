using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service;

[RulesFor(KQ_StageType.kaya)]
internal sealed class TowerRules : RunRules
{
    protected override KQ_MissionConditionType? Attempt => KQ_MissionConditionType.kaya_try;

    protected override List<Price> PriceOf(RunOrder order) => [new(kaya_key, 1, KeyShort)];

    /// <summary>The reward of every clear comes last, since the result window splits the buff's share off the last one.</summary>
    protected override Spoils Promise(RunOrder order)
    {
        float bonus = Buffs.RateOf(order.Hero, KQ_BuffOptionType.kaya_reward);
        var due = Tab(order, KQ_ShopTabType.kaya, order.Stage.a_iMission)
            .Where(row => row.Rank == 0 || !StageRecords.HasCleared(order.Hero, order.Stage));
        return new(
            [
                .. due.OrderByDescending(row => row.Rank)
                    .Select(row => new Share(row.Goods, row.Count + (row.Rank == 0 ? (int)(row.Count * bonus / 100) : 0))),
            ],
            []);
    }

    protected override void OnWon(StageRun run, Ledger ledger)
    {
        Missions.Count(ledger.Service.Db, ledger.Account, KQ_MissionConditionType.kaya_complete);
        Missions.Count(ledger.Service.Db, ledger.Account, KQ_MissionConditionType.kaya_floor, run.Stage.a_iMission);
    }
}
