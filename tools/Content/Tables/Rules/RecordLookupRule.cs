/*
 * Checks three tables in which rows must fit together by their values: pairs of item parts,
 * costume prices and mercenary grades. Check runs one independent pass for each. A costume price
 * must have the id that KQ_CostumePriceData computes from its grade and level.
 */
using Orvane.Game;

namespace Orvane.Content;

internal sealed class RecordLookupRule : TableRule
{
    protected override void Check()
    {
        CheckPairs();
        foreach (var row in Tables[KQ_ChartType.CostumePrice])
        {
            int expectedId = KQ_CostumePriceData.RowID((KQ_ItemGradeType)row.Int("btGrade"), row.Int("iUpLevel"));
            Require(
                row.Id == expectedId,
                row,
                $"The price of this grade and level is looked up under iID {expectedId}"
            );
        }

        CheckMercenaryGrades();
    }

    private void CheckPairs()
    {
        HashSet<(int, int)> knownPairs = [];
        foreach (var row in Tables[KQ_ChartType.ItemChemi])
        {
            int one = row.Int("iPartOne");
            int two = row.Int("iPartTwo");
            // Sorting makes the order of the parts irrelevant: (5, 2) and (2, 5) both become (2,
            // 5), so the second is found as a duplicate.
            int low = Math.Min(one, two);
            int high = Math.Max(one, two);
            bool isValid = low >= 0 && low < high && high < (int)KQ_EquipPart.count;
            Require(isValid, row, "A pair needs two different parts");
            bool isNew = knownPairs.Add((low, high));
            Require(isNew, row, "This pair already exists and would count twice");
        }
    }

    private void CheckMercenaryGrades()
    {
        const int byRank = 1;
        // Grades by rank are left out, so their iPointValue may have any order.
        var gradesByPoints = Tables[KQ_ChartType.MercenaryGrade].Where(row => row.Int("btRankType") != byRank);
        foreach (var grades in gradesByPoints.GroupBy(row => row.Int("btMercenaryType")))
        {
            // Pairs each grade with the next in table order: 10, 20, 15 gives (10, 20) and (20,
            // 15), and the row with 15 is reported. A single grade gives no pair.
            foreach (var (lower, higher) in grades.Zip(grades.Skip(1)))
            {
                Require(
                    higher.Int("iPointValue") > lower.Int("iPointValue"),
                    higher,
                    "Each grade needs more points (iPointValue) than the one before"
                );
            }
        }
    }
}
