using Orvane.Game;

namespace Orvane.Content;

internal sealed class DungeonRule : TableRule
{
    public const int TrialBossGroup = 3;

    private const int MaxRewardMultiplier = 10;
    private const int KindsOfRewardCards = 4;

    protected override void Check()
    {
        if (!Tables.ServiceTables.ContainsKey("shop"))
            return;
        foreach (var stage in Tables[KQ_ChartType.Stage])
        {
            switch ((KQ_StageType)stage.Int("btType"))
            {
                case KQ_StageType.daily:
                    CheckDailyDungeon(stage);
                    break;
                case KQ_StageType.kaya:
                    CheckTower(stage);
                    break;
                case KQ_StageType.raid:
                    CheckPartyRaid(stage);
                    break;
                case KQ_StageType.subjugate:
                    CheckTrial(stage);
                    break;
            }
        }
    }

    private List<TableRow> CatalogueRows(TableRow stage, KQ_ShopTabType tab, string difficultyColumn) =>
        ServiceRows("shop")
            .Where(row => CatalogueRule.IsInTab(row, tab) && row.Int("iDifficulty") == stage.Int(difficultyColumn))
            .ToList();

    private TableRow? FindBoss(TableRow stage) =>
        Tables
            .RowsForLevel(KQ_ChartType.Spawn, stage["strChartPath"])
            .FirstOrDefault(spawn => spawn.Id == stage.Int("iBossID1"));

    private void CheckDailyDungeon(TableRow stage)
    {
        string goods = $"{(KQ_ShopGoodsType)stage.Int("iAddRewardID")}";
        int rowCount = CatalogueRows(stage, KQ_ShopTabType.daily_dungeon, "btDifficulty")
            .Count(row => row["strGoods"] == goods && row["strPriceType"] == "odin");
        Require(
            rowCount == 1,
            stage,
            "service/shop/100_daily_dungeon.csv needs one row with a price in odin for this element and difficulty"
        );

        var rates = ServiceRows("shop_fee")
            .Where(fee => fee.Int("iDifficulty") == stage.Int("btDifficulty"))
            .Select(fee => fee.Int("iRate"));
        Require(
            rates.SequenceEqual(Enumerable.Range(1, MaxRewardMultiplier)),
            stage,
            $"service/shop_fee.csv needs the rates 1 to {MaxRewardMultiplier} of this difficulty, in this order"
        );
    }

    private void CheckTower(TableRow stage)
    {
        var ranks = CatalogueRows(stage, KQ_ShopTabType.kaya, "iMission").Select(row => row.Int("iRank"));
        Require(
            ranks.SequenceEqual([1, 0]),
            stage,
            "service/shop/103_kaya.csv needs a reward of rank 1 for this floor, and after it one of rank 0"
        );
    }

    private void CheckPartyRaid(TableRow stage)
    {
        // The id of a card ends with its kind and two more digits.
        var cardKinds = CatalogueRows(stage, KQ_ShopTabType.raid, "iMission").Select(row => row.Id / 100 % 10);
        Require(
            cardKinds.SequenceEqual(Enumerable.Range(0, KindsOfRewardCards)),
            stage,
            "service/shop/102_raid.csv needs one card of each kind for this difficulty"
        );
        int botCount = Tables[KQ_ChartType.BotData].Count(bot => bot.Int("iStageID") == stage.Id);
        Require(
            FindBoss(stage) != null && botCount == 2,
            stage,
            "A party raid needs a boss (iBossID1) and two rows of bot_data"
        );
    }

    private void CheckTrial(TableRow stage)
    {
        var boss = FindBoss(stage);
        Require(
            boss != null && boss.Int("iGroupID") == TrialBossGroup && boss.Int("btSquad") == 1,
            stage,
            $"The boss of a trial (iBossID1) must be in spawn group {TrialBossGroup} and have the btSquad Boss"
        );
    }
}
