using Orvane.Game;

namespace Orvane.Content;

/// <summary>Checks the parameters of formulas. The game ignores formulas with a wrong number of parameters.</summary>
internal sealed class FormulaRule : TableRule
{
    protected override void Check()
    {
        foreach (var row in Tables[KQ_ChartType.Formula])
        {
            var type = (KQ_StatType)(row.Id - 1);
            var (min, max) = ParameterCountOf(type);
            int count = row.Int("iParamCount");
            string expected = min == max ? "exactly" : "at least";
            Require(count >= min && count <= max, row, $"{type} needs {expected} {min} parameters");
            if (type != KQ_StatType.RewardRate)
                continue;

            double perfectRate = row.Number("fParam0");
            double notBadRate = row.Number("fParam2");
            Require(
                perfectRate == StageRule.PerfectRewardRate && notBadRate == 1,
                row,
                $"The reward rate must be {StageRule.PerfectRewardRate} for Perfect and 1 for NotBad"
            );
        }
    }

    private static (int Min, int Max) ParameterCountOf(KQ_StatType type) =>
        type switch
        {
            < KQ_StatType.Count or KQ_StatType.OptionPerforRate => (2, int.MaxValue),
            KQ_StatType.HR or KQ_StatType.CriticalHR or (>= KQ_StatType.DB and <= KQ_StatType.ReflectDB) => (
                4,
                int.MaxValue
            ),
            KQ_StatType.RewardRate or KQ_StatType.OptionRateLimit or (>= KQ_StatType.DI and <= KQ_StatType.ReflectDI) =>
                (3, int.MaxValue),
            KQ_StatType.TrySendMinimumLevel
            or KQ_StatType.ImmotalTime
            or KQ_StatType.ConsecutivelyExplorationWaittingTime
            or KQ_StatType.TryNextStage => (1, 1),
            KQ_StatType.AftereffectInfo => (2, 2),
            KQ_StatType.SendGoldInfo
            or KQ_StatType.BattlefieldDifficultyByRate
            or KQ_StatType.SubjugateDifficultyByRate => (3, 3),
            _ => (0, int.MaxValue),
        };
}
