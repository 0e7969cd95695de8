using Orvane.Game;

namespace Orvane.Content;

/// <summary>An item draws up to three option groups, and each must be able to give a stat of its own.</summary>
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
                "An option's id must stay below 1000: uploads keep only three digits of it"
            );
            Require(
                KQ_FormulaDB.IsStat((KQ_StatType)(option.Int("btStatID") - 1)),
                option,
                "btStatID must be a stat type plus 1"
            );
        }

        foreach (var type in GearRule.Classes)
        {
            foreach (int kind in GearRule.AllParts)
            {
                var allowed = options.Where(row =>
                    (row.Int("iClassCode") & GearRule.CodeOf(type)) != 0 && (row.Int("iItemKindCode") >> kind & 1) != 0
                );
                var groupsByStat = allowed.ToLookup(row => row.Int("btStatID"), row => row.Int("iGroupID"));
                int groupsWithOwnStat = groupsByStat
                    .Where(groups => groups.Distinct().Count() == 1)
                    .DistinctBy(groups => groups.First())
                    .Count();
                Require(
                    groupsWithOwnStat >= KQ_ItemBase.OptionCount,
                    KQ_ChartType.ItemOption,
                    $"A {type}'s {(KQ_ItemKind)kind} needs three option groups with different stats"
                );
            }
        }
    }
}
