/*
 * Works in two passes: first it checks the id and stat of each option alone, then it goes through
 * all pairs of class and item kind that GearRule lists. A pair with too few usable groups is
 * reported on the table, since no single row is to blame.
 */
using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// Checks the table of options, which are random bonuses of items. Each kind of item needs at least three options for
/// different stats, because an item can have three.
/// </summary>
internal sealed class OptionRule : TableRule
{
    protected override void Check()
    {
        var options = Tables[KQ_ChartType.ItemOption];
        foreach (var option in options)
        {
            Require(
                option.Id < KQ_ItemBase.OptionPackDivisor,
                option,
                "An option's id must stay below 1000, because the game sends only three digits of it to the service"
            );
            // The column is one above the enum value, as are the formula ids in NeededRowsRule.
            var stat = (KQ_StatType)(option.Int("btStatID") - 1);
            Require(KQ_FormulaDB.IsStat(stat), option, "btStatID must be a stat");
        }

        foreach (var type in GearRule.Classes)
        {
            foreach (int kind in GearRule.AllParts)
            {
                Require(
                    CountGroupsWithUniqueStat(options, type, kind) >= KQ_ItemBase.OptionCount,
                    KQ_ChartType.ItemOption,
                    $"A {type}'s {(KQ_ItemKind)kind} needs three option groups with different stats"
                );
            }
        }
    }

    private static int CountGroupsWithUniqueStat(IEnumerable<TableRow> options, KQ_ClassType type, int kind)
    {
        var possibleOptions = options.Where(row =>
        {
            bool isForClass = (row.Int("iClassCode") & GearRule.BitOf(type)) != 0;
            return isForClass && row.HasBit("iItemKindCode", kind);
        });
        var groupsByStat = possibleOptions.ToLookup(row => row.Int("btStatID"), row => row.Int("iGroupID"));
        // Counts only stats that belong to a single group, and each group once. If stat 5 is in
        // groups 1 and 2, it is dropped. If stats 6 and 7 are only in group 3, they count as one,
        // because they share that group.
        return groupsByStat
            .Where(groups => groups.Distinct().Count() == 1)
            .DistinctBy(groups => groups.First())
            .Count();
    }
}
