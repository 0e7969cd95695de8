namespace Orvane.Service;

/// <summary>The Tower of Kaya. Each floor has a reward for every victory, and more rewards for the first one.</summary>
[RulesFor(KQ_StageType.kaya)]
internal sealed class TowerRules : RunRules
{
    /// <summary>The rank of the shop row that holds a floor's reward for every victory.</summary>
    private const int RegularReward = 0;

    /// <summary>
    /// Returns what a victory on a floor of the tower will bring: the regular reward of the floor, and at the first
    /// victory also its other rewards. A buff can raise the regular one.
    /// </summary>
    protected override PromisedReward DrawReward(RunRequest request)
    {
        bool isFirstVictory = !StageRecords.HasCleared(request.Hero, request.Stage);
        float bonusPercent = Buffs.GetBonusPercent(request.Hero, KQ_BuffOptionType.kaya_reward);
        int floor = request.Stage.a_iMission;
        var rewards = FindShopRows(request, KQ_ShopTabType.kaya, difficulty: floor)
            .Where(row => row.Rank == RegularReward || isFirstVictory);

        // The regular reward has the lowest rank. It must come last, because the result window shows the bonus of the
        // last one separately.
        return new([.. rewards.OrderByDescending(row => row.Rank).Select(WithBonus)], ItemRows: []);

        PromisedGoods WithBonus(ShopRow row)
        {
            int bonus = row.Rank == RegularReward ? (int)(row.Count * bonusPercent / 100) : 0;
            return new PromisedGoods(row.Goods, row.Count + bonus);
        }
    }

    protected override void OnWon(StageRun run, Ledger ledger)
    {
        Missions.AddProgress(ledger.Service.Db, ledger.Account, KQ_MissionConditionType.kaya_complete);
        Missions.AddProgress(
            ledger.Service.Db,
            ledger.Account,
            KQ_MissionConditionType.kaya_floor,
            run.Stage.a_iMission
        );
    }
}
