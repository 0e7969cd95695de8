using Orvane.Game;

namespace Orvane.Content;

/// <summary>Every costume can be bought, seen and sold, and raising one to sell it never gains.</summary>
internal sealed class CostumeRule : TableRule
{
    protected override void Check()
    {
        var offers = Tables
            .OfService.GetValueOrDefault("shop")
            ?.Where(row => row.Id / 1000 == (int)KQ_ShopTabType.costume + 1)
            .ToList();
        foreach (var row in Tables[KQ_ChartType.CostumeItem])
        {
            Require(
                row["strMeshPack"] != null && row["strIconSprite"] != null,
                row,
                "A costume needs a mesh pack and an icon"
            );
            Require(
                offers?.Any(offer => offer.Int("iCostume") == row.Id) != false,
                row,
                "It needs a row in service/shop/9_costume.csv"
            );
        }

        var prices = Tables[KQ_ChartType.CostumePrice].ToLookup(row => row.Id);
        foreach (var grade in Tables[KQ_ChartType.ItemGrade])
        {
            for (int level = 1; level <= KQ_CostumeItem.MaxLevel; level++)
            {
                var (row, lower) = (PriceAt(level), PriceAt(level - 1));
                Require(row != null, KQ_ChartType.CostumePrice, $"Grade {grade.Id - 1} has no price at level {level}");
                if (row != null && lower != null)
                {
                    Require(
                        row.Int("iPrice") - lower.Int("iPrice") <= grade.Int("iCostumeStone"),
                        row,
                        "It pays more than it costs"
                    );
                }
            }

            TableRow? PriceAt(int level) =>
                prices[KQ_CostumePriceData.RowID((KQ_ItemGradeType)(grade.Id - 1), level)].FirstOrDefault();
        }
    }
}
