using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// A formula row with the wrong number of parameters counts as missing, and the reward rates have two fixed values.
/// </summary>
internal sealed class FormulaRule : TableRule
{
    protected override void Check()
    {
        foreach (var row in Tables[KQ_ChartType.Formula])
        {
            var type = (KQ_StatType)(row.Id - 1);
            var (least, most) = ParametersOf(type);
            int count = row.Int("iParamCount");
            Require(
                count >= least && count <= most,
                row,
                $"{type} needs {(least == most ? "exactly" : "at least")} {least} parameters"
            );

            // The prepare window halves a stage's gold figure, and a sweep divides it by the first rate.
            Require(
                type != KQ_StatType.RewardRate || (row.Number("fParam0"), row.Number("fParam2")) == (2, 1),
                row,
                "The reward rate must be 2 for Perfect and 1 for NotBad"
            );
        }
    }

    private static (int Least, int Most) ParametersOf(KQ_StatType type) =>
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
