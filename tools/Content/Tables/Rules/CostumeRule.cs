using Orvane.Game;

namespace Orvane.Content;

internal sealed class CostumeRule : TableRule
{
    protected override void Check()
    {
        bool hasShop = Tables.ServiceTables.ContainsKey("shop");
        var shopRows = ServiceRows("shop").Where(row => CatalogueRule.IsInTab(row, KQ_ShopTabType.costume)).ToList();
        foreach (var costume in Tables[KQ_ChartType.CostumeItem])
        {
            bool isVisible = costume["strMeshPack"] != null && costume["strIconSprite"] != null;
            Require(isVisible, costume, "A costume needs a mesh pack and an icon");
            bool canBeBought = shopRows.Exists(row => row.Int("iCostume") == costume.Id);
            if (hasShop)
                Require(canBeBought, costume, "It needs a row in service/shop/9_costume.csv");
        }

        var prices = Tables[KQ_ChartType.CostumePrice].ToLookup(row => row.Id);
        foreach (var gradeRow in Tables[KQ_ChartType.ItemGrade])
            CheckPrices(gradeRow, prices);
    }

    /// <summary>Checks that players cannot make a profit by upgrading a costume and then selling it.</summary>
    private void CheckPrices(TableRow gradeRow, ILookup<int, TableRow> prices)
    {
        var grade = (KQ_ItemGradeType)(gradeRow.Id - 1);
        int upgradeCost = gradeRow.Int("iCostumeStone");
        for (int level = 1; level <= KQ_CostumeItem.MaxLevel; level++)
        {
            var price = PriceAt(level);
            var priceBefore = PriceAt(level - 1);
            Require(price != null, KQ_ChartType.CostumePrice, $"Grade {(int)grade} has no price at level {level}");
            if (price == null || priceBefore == null)
                continue;
            int gain = price.Int("iPrice") - priceBefore.Int("iPrice");
            Require(gain <= upgradeCost, price, $"An upgrade costs {upgradeCost}, but raises the price by {gain}");
        }

        TableRow? PriceAt(int level) => prices[KQ_CostumePriceData.RowID(grade, level)].FirstOrDefault();
    }
}
