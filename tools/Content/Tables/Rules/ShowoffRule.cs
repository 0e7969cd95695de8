using Orvane.Game;
using P6NetCommon;

namespace Orvane.Content;

/// <summary>
/// An announcement whose text asks for a value that it is not given would never be seen, and so would a row that none
/// finds.
/// </summary>
internal sealed class ShowoffRule : TableRule
{
    protected override void Check()
    {
        var rows = Tables[KQ_ChartType.Showoff];
        foreach (
            var pair in rows.GroupBy(row => (Type: (SHOW_TYPE)row.Int("btType"), Kind: (SHOW_KIND)row.Int("btKind")))
        )
        {
            foreach (var row in pair)
            {
                int given = KQ_ShowoffData.ArgumentsOf(pair.Key.Type, pair.Key.Kind, (GROUP_TYPE)row.Int("btGroup"));
                int needed = Build.TextArguments.GetValueOrDefault(row.Cells.GetValueOrDefault("strTextKEY", ""));
                Require(needed <= given, row, $"Its text needs {needed} values, but is given {given}");
            }

            foreach (
                var (above, row) in pair.Key is (SHOW_TYPE.Item, not SHOW_KIND.Level) ? pair.Zip(pair.Skip(1)) : []
            )
            {
                Require(
                    row.Int("iValue") < above.Int("iValue"),
                    row,
                    "An item's rows must descend, or the earlier one is always found"
                );
            }
        }
    }
}
