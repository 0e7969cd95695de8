using Orvane.Game;

namespace Orvane.Content;

internal sealed class CatalogueRule : TableRule
{
    private const int FirstIdOutsideShop = ((int)KQ_ShopTabType.count + 1) * 1000;

    private static readonly string[] PurchaseLimitColumns = ["iPerDay", "iPerWeek", "btOnce"];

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

    private static bool HasRewardCard(TableRow stage) =>
        (KQ_ExtraRewardTYPE)stage.Int("btAddRewardsType", byte.MaxValue)
            is KQ_ExtraRewardTYPE.equipment
                or KQ_ExtraRewardTYPE.random_halcon;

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

        if (IsInTab(row, KQ_ShopTabType.Arena) && row["iPrice"] != null)
            Report(row, "The prices of the arena are in row 130 of formula/tuning.csv and in resource.csv");

        if (row["iPartOf"] != null)
        {
            CheckPart(row, rowsById.GetValueOrDefault(row.Int("iPartOf")));
        }
        else if (row.Id < FirstIdOutsideShop)
        {
            bool hasPrice = row.Int("iPrice") > 0 && row["strPriceType"] != null;
            bool hasLimit = PurchaseLimitColumns.Any(column => row.Int(column) > 0);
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

    private void CheckAdvert(TableRow advert, Dictionary<int, TableRow> rowsById)
    {
        string picture = $"banners/{advert["strFile"]}.svg";
        Require(HasSource(picture), advert, $"There is no picture {picture}");
        if (advert["strPage"] is { } page)
            Require(HasSource($"pages/en/{page}"), advert, $"There is no page pages/en/{page}");
        if (advert["iPackage"] == null)
            return;

        bool canBeAnyRow = advert["strKind"] == nameof(KQ_WebDownloadType.town_package);
        var row = rowsById.GetValueOrDefault(advert.Int("iPackage"));
        Require(
            row != null && (canBeAnyRow || row["strSubIcon"] != null),
            advert,
            "iPackage must be a package with a strSubIcon, or any row of the shop if strKind is town_package"
        );
    }

    private bool HasSource(string name) => Build.Sources.Any(source => source.Name == name);

    private void CheckPart(TableRow part, TableRow? bundleOrPackage)
    {
        bool isSameTab = bundleOrPackage != null && bundleOrPackage.Id / 1000 == part.Id / 1000;
        Require(isSameTab, part, "iPartOf must be a row of the same tab");
        if (bundleOrPackage == null)
            return;

        if (IsInTab(part, KQ_ShopTabType.package))
        {
            bool isMailedLater = bundleOrPackage["iDays"] != null || part["iRank"] != null;
            if (part["iDraw"] != null && isMailedLater)
                Report(part, "A random item can't be sent by day or level");
        }
        else
        {
            bool hasSamePrice =
                part["iPrice"] == bundleOrPackage["iPrice"] && part["strPriceType"] == bundleOrPackage["strPriceType"];
            Require(hasSamePrice, part, "It must have the same price as the row in iPartOf");
        }
    }
}
