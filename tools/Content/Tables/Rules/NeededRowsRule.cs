/*
 * Reports which rows of a fixed set of ids are missing, with one report per table that names all
 * of its missing ids. The ids of formulas and buffs come from the game's enums, so a new enum
 * member also requires a new row.
 */
using Orvane.Game;

namespace Orvane.Content;

internal sealed class NeededRowsRule : TableRule
{
    private static readonly (KQ_ChartType Type, int[] Ids)[] NeededRows =
    [
        (KQ_ChartType.Class, [1, 2, 3]),
        (KQ_ChartType.Formula, FormulaIds()),
        (KQ_ChartType.Language, [2]),
        (KQ_ChartType.ItemGrade, [.. Enumerable.Range(1, 8)]),
        (KQ_ChartType.ItemGroup, [9000, 10001, 10002, 10003]),
        (KQ_ChartType.ItemChemi, [.. Enumerable.Range(1, 18)]),
        (KQ_ChartType.ChemiGrade, [.. Enumerable.Range(1, 9)]),
        (KQ_ChartType.CharSkill, [KQ_SkillBase.m_iMoveSkillID, KQ_SkillBase.m_iReturnSkillID]),
        (KQ_ChartType.Stage, [KQ_Constant.m_iIntroStageID]),
        (KQ_ChartType.Buff, BuffIds()),
    ];

    protected override void Check()
    {
        foreach (var (type, ids) in NeededRows)
        {
            // Extra rows are no mistake, because Except only looks for needed ids without a row.
            int[] missingIds = [.. ids.Except(Tables[type].Select(row => row.Id))];
            Require(missingIds.Length == 0, type, $"The game needs rows with iID {string.Join(", ", missingIds)}");
        }
    }

    private static int[] FormulaIds()
    {
        var stats = Enum.GetValues<KQ_StatType>().Where(stat => stat is not (KQ_StatType.Count or KQ_StatType.None));
        // Row ids are one above the enum values, so value 0 needs row 1. Distinct is for enum
        // names that share a value, which GetValues returns more than once.
        return [.. stats.Select(stat => (int)stat + 1).Distinct()];
    }

    private static int[] BuffIds() =>
        [.. Enum.GetValues<KQ_BuffID>().Where(buff => buff != KQ_BuffID.Count).Select(buff => (int)buff)];
}
