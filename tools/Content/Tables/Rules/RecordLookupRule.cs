using Orvane.Game;

namespace Orvane.Content;

/// <summary>What the lookups of chemistry pairs, costume prices and mercenary grades take for granted.</summary>
internal sealed class RecordLookupRule : TableRule
{
    protected override void Check()
    {
        HashSet<(int, int)> pairs = [];
        foreach (var row in Tables[KQ_ChartType.ItemChemi])
        {
            var (low, high) = (
                Math.Min(row.Int("iPartOne"), row.Int("iPartTwo")),
                Math.Max(row.Int("iPartOne"), row.Int("iPartTwo"))
            );
            Require(
                low >= 0 && low < high && high < (int)KQ_EquipPart.count,
                row,
                "A pair needs two different parts from 0 to 9"
            );
            Require(pairs.Add((low, high)), row, "This pair is listed already and would count twice");
        }

        foreach (var row in Tables[KQ_ChartType.CostumePrice])
        {
            int id = KQ_CostumePriceData.RowID((KQ_ItemGradeType)row.Int("btGrade"), row.Int("iUpLevel"));
            Require(row.Id == id, row, $"The price of this grade and level is looked up under iID {id}");
        }

        var pointGrades = Tables[KQ_ChartType.MercenaryGrade].Where(row => row.Int("btRankType") != 1);
        foreach (var kind in pointGrades.GroupBy(row => row.Int("btMercenaryType")))
        {
            foreach (var (lower, higher) in kind.Zip(kind.Skip(1)))
            {
                Require(
                    higher.Int("iPointValue") > lower.Int("iPointValue"),
                    higher,
                    "The grades of a kind must ascend by points"
                );
            }
        }
    }
}
