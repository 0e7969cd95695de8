/*
 * Checks the tables for mercenary training and for the points that raids and trials give. Check
 * makes four passes, over training grades, icons, raid rows and trial stages, and none needs the
 * result of another. If a training lacks rows in another table, the report goes to the grade that
 * needs them.
 */
using Orvane.Game;

namespace Orvane.Content;

internal sealed class MercenaryRule : TableRule
{
    protected override void Check()
    {
        foreach (var row in Tables[KQ_ChartType.MiniGame])
            CheckTrainingGrade(row);
        foreach (var row in Tables[KQ_ChartType.MiniGameIcon])
            CheckTrainingIcon(row);
        foreach (var row in Tables[KQ_ChartType.MercenaryExp])
        {
            if (row.Int("iStageType") == KQ_Constant.m_iREALTIMERAIDSTAGE)
                CheckRaidPoints(row);
        }

        foreach (var stage in Tables[KQ_ChartType.Stage])
        {
            if (stage.Int("btType") != (int)KQ_StageType.subjugate)
                continue;
            // Counts types and not rows: two rows of the same btMercenaryType count once, and a
            // row without points in iBoss1 does not count.
            int kindsOfPoints = Tables[KQ_ChartType.MercenaryExp]
                .Where(row => row.Int("iStageType") == stage.Id && row.Int("iBoss1") > 0)
                .DistinctBy(row => row.Int("btMercenaryType"))
                .Count();
            Require(kindsOfPoints == 2, stage, "mercenary_exp needs both kinds of points for this trial");
        }
    }

    private void CheckTrainingGrade(TableRow row)
    {
        Require(row.Id < (int)KQ_MiniGameLevelType.count, row, "The grades are 1 to 3");
        RequireWeights(row, "fBonusRate", "fEmptyRate", "fNormalRate", "fPauseRate");
        var hitIds = Tables[KQ_ChartType.MiniGameHit].Select(hit => hit.Id);
        // Except leaves the needed ids that have no row, so extra rows do no harm. Hits are
        // numbered from 1 and icon kinds from 0, hence the different starts of the two ranges.
        bool hasAllHits = !Enumerable.Range(1, (int)KQ_HitType.Count).Except(hitIds).Any();
        Require(hasAllHits, row, "The training needs the rows 1 to 4 of mini_game_hit");
        var iconKinds = Tables[KQ_ChartType.MiniGameIcon].Select(icon => icon.Int("btIconType"));
        bool hasAllIcons = !Enumerable.Range(0, (int)KQ_ItemIconType.count).Except(iconKinds).Any();
        Require(hasAllIcons, row, "The training needs a row of mini_game_icon for every btIconType");
    }

    private void CheckTrainingIcon(TableRow row)
    {
        var kind = (KQ_ItemIconType)row.Int("btIconType");
        RequireWeights(row, "fRate");
        Require(row.Number("fMin") <= row.Number("fMax"), row, "fMin must not be higher than fMax");

        // A decoy is a target that players must not touch, so it costs points.
        bool isDecoy = kind == KQ_ItemIconType.Empty;
        if (isDecoy)
            Require(row.Int("iValue") < 0, row, "iValue must be negative for a target of this btIconType");
        // A decoy also counts as a target here and needs a speed. Only Pause is exempt.
        bool isTarget = kind != KQ_ItemIconType.Pause;
        if (isTarget)
            Require(row.Number("fIconSpeed") > 0, row, "fIconSpeed must be above 0 for a target");
    }

    private void CheckRaidPoints(TableRow row)
    {
        int sum = 0;
        for (int boss = 1; boss <= 4; boss++)
        {
            int points = row.Int($"iBoss{boss}");
            // Points of 1, 2, 4, 8 pass, but 1, 2, 3 fails at the third boss, because 3 is not
            // above 1 + 2. This gives each combination of bosses a different total.
            Require(points > sum, row, $"iBoss{boss} must be higher than the sum of the bosses before it");
            sum += points;
        }
    }

    private void RequireWeights(TableRow row, params string[] columns)
    {
        foreach (string column in columns)
        {
            double weight = row.Number(column);
            // The remainder of a division by 1 is the fraction: 2 passes, 0.5 fails. Zero is
            // allowed.
            Require(weight >= 0 && weight % 1 == 0, row, $"{column} must be a whole number and not negative");
        }
    }
}
