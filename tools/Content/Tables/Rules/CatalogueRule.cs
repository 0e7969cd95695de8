using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// Checks the catalogue of the shop. Its rows must refer to things that exist. If something is free, there must be a
/// limit on how often players can get it. The catalogue also contains the prices and rewards of other features. The ID
/// of a row is (tab + 1) * 1000, plus a number from 0 to 999.
/// </summary>
internal sealed class CatalogueRule : TableRule
{
    /// <summary>First ID of the rows that are not sold in the shop, but belong to other features.</summary>
    private const int FirstIdOutsideShop = ((int)KQ_ShopTabType.count + 1) * 1000;

    /// <summary>Columns that limit how often a player can buy a row.</summary>
    private static readonly string[] LimitColumns = ["iPerDay", "iPerWeek", "btOnce"];

    public static bool IsInTab(TableRow row, KQ_ShopTabType tab) => row.Id / 1000 == (int)tab + 1;

    protected override void Check()
    {
        if (!Tables.ServiceTables.TryGetValue("shop", out var rows))
            return;
        var rowsById = rows.DistinctBy(row => row.Id).ToDictionary(row => row.Id);
        var stagesWithCard = Tables[KQ_ChartType.Stage].Where(HasRewardCard).ToList();
        var drawIds = ServiceRows("shop_draw")
            .Select(prize => prize.Int("iGroup"))
            .Concat(stagesWithCard.Select(stage => stage.Int("iAddRewardsID")))
            .ToHashSet();
        foreach (var row in rows)
            CheckRow(row, rows, rowsById, drawIds);
        foreach (var advert in ServiceRows("shop_advert"))
            CheckAdvert(advert, rowsById);
        foreach (var stage in stagesWithCard)
        {
            bool hasCard = rows.Any(row =>
                IsInTab(row, KQ_ShopTabType.archive_mail) && row["iDraw"] == stage["iAddRewardsID"]
            );
            Require(
                hasCard,
                stage,
                "Its card needs a row in service/shop/200_archive_mail.csv with iAddRewardsID as iDraw"
            );
        }
    }

    /// <summary>
    /// Returns true if the extra reward of a stage is a card. Players open the card to get a random item.
    /// </summary>
    private static bool HasRewardCard(TableRow stage) =>
        (KQ_ExtraRewardTYPE)stage.Int("btAddRewardsType", byte.MaxValue)
            is KQ_ExtraRewardTYPE.equipment
                or KQ_ExtraRewardTYPE.random_halcon;

    /// <summary>
    /// Checks the content and the price of a row. If the row is a bundle, also checks the choices in the bundle.
    /// </summary>
    private void CheckRow(
        TableRow row,
        IReadOnlyList<TableRow> rows,
        Dictionary<int, TableRow> rowsById,
        HashSet<int> drawIds
    )
    {
        bool hasKnownDraw = row["iDraw"] == null || drawIds.Contains(row.Int("iDraw"));
        Require(hasKnownDraw, row, $"No row of shop_draw has the iGroup {row["iDraw"]}");
        bool hasKnownBuff = row["iBuff"] == null || Tables[KQ_ChartType.Buff].Any(buff => buff.Id == row.Int("iBuff"));
        Require(hasKnownBuff, row, $"There is no buff {row["iBuff"]}");

        if (row["iPartOf"] != null)
        {
            CheckPart(row, rowsById.GetValueOrDefault(row.Int("iPartOf")));
        }
        else if (row.Id < FirstIdOutsideShop)
        {
            bool hasPrice = row.Int("iPrice") > 0 && row["strPriceType"] != null;
            bool hasLimit = LimitColumns.Any(column => row.Int(column) > 0);
            Require(hasPrice || hasLimit, row, "Players could buy this for free as often as they want");
        }

        if (row["strGoods"] == nameof(KQ_ShopGoodsType.UpgradeStone_bundle))
        {
            Require(
                HasChoices(row, rows, KQ_ShopGoodsType.UpgradeStone_fire, count: 5),
                row,
                "The next five rows must be its choices, from fire to dark"
            );
        }

        if (row["strGoods"] == nameof(KQ_ShopGoodsType.tribute_choice))
        {
            Require(
                HasChoices(row, rows, KQ_ShopGoodsType.ancient_bless, count: 6),
                row,
                "The next six rows must be its choices, from bless to crystal"
            );
        }
    }

    /// <summary>
    /// Returns true if the row of a bundle is followed by the rows of all its choices, in the right order. Players get
    /// one of these choices.
    /// </summary>
    private static bool HasChoices(
        TableRow bundle,
        IReadOnlyList<TableRow> rows,
        KQ_ShopGoodsType firstChoice,
        int count
    )
    {
        var choices = rows.Where(row => row.Int("iPartOf") == bundle.Id).ToList();
        if (choices.Count != count)
            return false;
        for (int i = 0; i < count; i++)
        {
            string expectedGoods = $"{firstChoice + (byte)i}";
            if (choices[i].Id != bundle.Id + 1 + i || choices[i]["strGoods"] != expectedGoods)
                return false;
        }

        return true;
    }

    /// <summary>Checks the picture of an advert, its web page, and the row of the shop that it opens.</summary>
    private void CheckAdvert(TableRow advert, Dictionary<int, TableRow> rowsById)
    {
        string picture = $"banners/{advert["strFile"]}.svg";
        Require(HasSource(picture), advert, $"There is no picture {picture}");
        string page = $"pages/en/{advert["strPage"]}";
        if (advert["strPage"] != null)
            Require(HasSource(page), advert, $"There is no page {page}");
        if (advert["iPackage"] == null)
            return;

        // A click on an advert opens a package. Adverts for the town can also open any other row of the shop.
        var row = rowsById.GetValueOrDefault(advert.Int("iPackage"));
        bool isPackage = row != null && row["strSubIcon"] != null;
        bool isForTown = advert["strKind"] == nameof(KQ_WebDownloadType.town_package);
        Require(
            isPackage || row != null && isForTown,
            advert,
            "iPackage must be a package with a strSubIcon, or any row of the shop if strKind is town_package"
        );
    }

    private bool HasSource(string name) => Build.Sources.Any(source => source.Name == name);

    /// <summary>
    /// Checks a row that players cannot buy by itself, because it belongs to another row: a choice in a bundle, or a
    /// part of a package.
    /// </summary>
    /// <param name="whole">The row of the bundle or package, or null if it does not exist.</param>
    private void CheckPart(TableRow part, TableRow? whole)
    {
        if (whole == null || whole.Id / 1000 != part.Id / 1000)
            Report(part, "iPartOf must be a row of the same tab");
        if (whole == null)
            return;

        if (IsInTab(part, KQ_ShopTabType.package))
        {
            bool isMailedLater = whole["iDays"] != null || part["iRank"] != null;
            if (part["iDraw"] != null && isMailedLater)
                Report(part, "A random item can't be sent by day or level");
        }
        else
        {
            bool hasSamePrice = part["iPrice"] == whole["iPrice"] && part["strPriceType"] == whole["strPriceType"];
            Require(hasSamePrice, part, "It must have the same price as the row in iPartOf");
        }
    }
}
