using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// The training draws whole numbers and finds rows by id and kind; a boss pays only who holds less than its value.
/// </summary>
internal sealed class MercenaryRule : TableRule
{
    protected override void Check()
    {
        foreach (var row in Tables[KQ_ChartType.MiniGame])
        {
            Require(row.Id < (int)KQ_MiniGameLevelType.count, row, "The grades are 1 to 3");
            RequireWeights(row, "fBonusRate", "fEmptyRate", "fNormalRate", "fPauseRate");
            Require(
                Enumerable
                    .Range(1, (int)KQ_HitType.Count)
                    .All(id => Tables[KQ_ChartType.MiniGameHit].Any(hit => hit.Id == id)),
                row,
                "The training needs the hit rows 1 to 4"
            );
            Require(
                Enumerable
                    .Range(0, (int)KQ_ItemIconType.count)
                    .All(kind => Tables[KQ_ChartType.MiniGameIcon].Any(icon => icon.Int("btIconType") == kind)),
                row,
                "The training needs an icon row of every kind"
            );
        }

        foreach (var row in Tables[KQ_ChartType.MiniGameIcon])
        {
            var kind = (KQ_ItemIconType)row.Int("btIconType");
            RequireWeights(row, "fRate");
            Require(row.Number("fMin") <= row.Number("fMax"), row, "fMin lies above fMax");
            Require(
                kind != KQ_ItemIconType.Empty || row.Int("iValue") < 0,
                row,
                "What must not be touched needs a negative value"
            );
            Require(kind == KQ_ItemIconType.Pause || row.Number("fIconSpeed") > 0, row, "A ring needs a duration");
        }

        foreach (
            var row in Tables[KQ_ChartType.MercenaryExp]
                .Where(row => row.Int("iStageType") == KQ_Constant.m_iREALTIMERAIDSTAGE)
        )
        {
            int[] values = [.. Enumerable.Range(1, 4).Select(boss => row.Int($"iBoss{boss}"))];
            Require(
                values.Index().All(boss => boss.Item > values[..boss.Index].Sum()),
                row,
                "A boss must exceed the sum before it"
            );
        }

        foreach (var stage in Tables[KQ_ChartType.Stage].Where(row => row.Int("btType") == (int)KQ_StageType.subjugate))
        {
            var paying = Tables[KQ_ChartType.MercenaryExp]
                .Where(row => row.Int("iStageType") == stage.Id && row.Int("iBoss1") > 0);
            Require(
                paying.DistinctBy(row => row.Int("btMercenaryType")).Count() == 2,
                stage,
                "A trial needs both kinds of points"
            );
        }
    }

    private void RequireWeights(TableRow row, params string[] columns) =>
        Require(
            columns.All(column => row.Number(column) >= 0 && row.Number(column) % 1 == 0),
            row,
            "Weights are whole and not negative"
        );
}
