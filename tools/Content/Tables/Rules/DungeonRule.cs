using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// The menus pair each dungeon with rows of the catalogue, and shares of damage are measured against its boss.
/// </summary>
internal sealed class DungeonRule : TableRule
{
    public const int TrialBossGroup = 3;

    private const int Rates = 10;
    private const int Cards = 4;

    protected override void Check()
    {
        if (!Tables.OfService.TryGetValue("shop", out var catalogue))
            return;
        foreach (var stage in Tables[KQ_ChartType.Stage])
        {
            List<TableRow> Tab(KQ_ShopTabType tab, string column) =>
                catalogue.FindAll(row => row.Id / 1000 == (int)tab + 1 && row.Int("iDifficulty") == stage.Int(column));

            switch ((KQ_StageType)stage.Int("btType"))
            {
                case KQ_StageType.daily:
                    CheckDaily(stage, Tab(KQ_ShopTabType.daily_dungeon, "btDifficulty"));
                    break;
                case KQ_StageType.kaya:
                    Require(
                        Tab(KQ_ShopTabType.kaya, "iMission").Select(row => row.Int("iRank")).SequenceEqual([1, 0]),
                        stage,
                        "Tab 103 needs the floor's reward of rank 1, and after it that of rank 0"
                    );
                    break;
                case KQ_StageType.raid:
                    Require(
                        Tab(KQ_ShopTabType.raid, "iMission")
                            .Select(row => row.Id % 1000 / 100)
                            .SequenceEqual(Enumerable.Range(0, Cards)),
                        stage,
                        "Tab 102 needs one card of each kind for this difficulty"
                    );
                    Require(
                        Boss(stage) != null
                            && Tables[KQ_ChartType.BotData].Count(bot => bot.Int("iStageID") == stage.Id) == 2,
                        stage,
                        "A party raid needs a boss and two rows of bot_data"
                    );
                    break;
                case KQ_StageType.subjugate:
                    Require(
                        Boss(stage) is { } boss && boss.Int("iGroupID") == TrialBossGroup && boss.Int("btSquad") == 1,
                        stage,
                        $"The service calls spawn group {TrialBossGroup}, which must hold iBossID1 with btSquad 1"
                    );
                    break;
            }
        }
    }

    private TableRow? Boss(TableRow stage) =>
        Tables
            .Rows(KQ_ChartType.Spawn, stage["strChartPath"])
            .FirstOrDefault(spawn => spawn.Id == stage.Int("iBossID1"));

    private void CheckDaily(TableRow stage, List<TableRow> offers)
    {
        Require(
            offers.Count(row =>
                row["strGoods"] == $"{(KQ_ShopGoodsType)stage.Int("iAddRewardID")}" && row["strPriceType"] == "odin"
            ) == 1,
            stage,
            "Tab 100 needs one offer in odin for this element and difficulty"
        );
        var fees = (Tables.OfService.GetValueOrDefault("shop_fee") ?? []).Where(fee =>
            fee.Int("iDifficulty") == stage.Int("btDifficulty")
        );
        Require(
            fees.Select(fee => fee.Int("iRate")).SequenceEqual(Enumerable.Range(1, Rates)),
            stage,
            $"shop_fee needs the rates 1 to {Rates} of this difficulty, rising"
        );
    }
}
