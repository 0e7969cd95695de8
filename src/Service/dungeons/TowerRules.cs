namespace Orvane.Service;

/// <summary>The Tower of Kaya. Each floor has a reward for every victory, and more rewards for the first one.</summary>
[RulesFor(KQ_StageType.kaya)]
internal sealed class TowerRules : RunRules
{
    /// <summary>The rank of a floor's reward for every victory. Its other rewards have higher ranks.</summary>
    private const int RegularRank = 0;

    /// <summary>
    /// Returns what a victory on a floor of the tower will bring: the regular reward of the floor, and at the first
    /// victory also its other rewards. A buff can raise the regular one.
    /// </summary>
    protected override PromisedReward CreateReward(RunRequest request)
    {
        int floor = request.Stage.a_iMission;
        bool isFirstVictory = !StageRecords.HasCleared(request.Hero, request.Stage);
        float bonusPercent = Buffs.GetBonusPercent(request.Hero, KQ_BuffOptionType.kaya_reward);

        // The regular reward comes last, because the result window shows the bonus of the last one separately.
        var rewards = FindShopRows(request, KQ_ShopTabType.kaya, difficulty: floor)
            .Where(row => row.Rank == RegularRank || isFirstVictory)
            .OrderByDescending(row => row.Rank);
        return new([.. rewards.Select(WithBonus)], ItemRows: []);

        PromisedGoods WithBonus(ShopRow row)
        {
            int bonus = row.Rank == RegularRank ? (int)(row.Count * bonusPercent / 100) : 0;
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
