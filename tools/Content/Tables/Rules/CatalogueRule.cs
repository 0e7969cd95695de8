using Orvane.Game;

namespace Orvane.Content;

/// <summary>A row of the catalogue must lead somewhere, and nothing may be had for free without a limit.</summary>
internal sealed class CatalogueRule : TableRule
{
    private const int FirstPackage = ((int)KQ_ShopTabType.package + 1) * 1000;
    private const int FirstBeyondShop = ((int)KQ_ShopTabType.count + 1) * 1000;

    private static readonly string[] Limits = ["iPerDay", "iPerWeek", "btOnce"];

    protected override void Check()
    {
        if (!Tables.OfService.TryGetValue("shop", out var rows))
            return;
        var byId = rows.DistinctBy(row => row.Id).ToDictionary(row => row.Id);
        var cardStages = Tables[KQ_ChartType.Stage]
            .Where(stage =>
                (KQ_ExtraRewardTYPE)stage.Int("btAddRewardsType", byte.MaxValue)
                    is KQ_ExtraRewardTYPE.equipment
                        or KQ_ExtraRewardTYPE.random_halcon
            )
            .ToList();
        HashSet<int> draws =
        [
            .. (Tables.OfService.GetValueOrDefault("shop_draw") ?? []).Select(prize => prize.Int("iGroup")),
            .. cardStages.Select(stage => stage.Int("iAddRewardsID")),
        ];
        foreach (var row in rows)
        {
            Require(
                row["iDraw"] == null || draws.Contains(row.Int("iDraw")),
                row,
                "No row of shop_draw is of this iDraw"
            );
            Require(
                row["iBuff"] == null || Tables[KQ_ChartType.Buff].Any(buff => buff.Id == row.Int("iBuff")),
                row,
                "No such buff"
            );
            if (row["iPartOf"] != null)
            {
                CheckPart(row, byId.GetValueOrDefault(row.Int("iPartOf")));
            }
            else if (row.Id < FirstBeyondShop)
            {
                Require(
                    row.Int("iPrice") > 0 && row["strPriceType"] != null || Limits.Any(limit => row.Int(limit) > 0),
                    row,
                    "It is free"
                );
            }
            if (row["strGoods"] == nameof(KQ_ShopGoodsType.UpgradeStone_bundle))
            {
                Require(
                    HasChoices(row, KQ_ShopGoodsType.UpgradeStone_fire, 5),
                    row,
                    "Its five choices must follow it, from fire to dark"
                );
            }
            if (row["strGoods"] == nameof(KQ_ShopGoodsType.tribute_choice))
            {
                Require(
                    HasChoices(row, KQ_ShopGoodsType.ancient_bless, 6),
                    row,
                    "Its six choices must follow it, from bless to crystal"
                );
            }
        }

        foreach (var advert in Tables.OfService.GetValueOrDefault("shop_advert") ?? [])
        {
            Require(HasSource($"banners/{advert["strFile"]}.svg"), advert, "There is no such picture in banners/");
            Require(
                advert["strPage"] == null || HasSource($"pages/en/{advert["strPage"]}"),
                advert,
                "There is no such page"
            );
            Require(
                advert["iPackage"] == null
                    || byId.GetValueOrDefault(advert.Int("iPackage")) is { } entry
                        && (
                            entry["strSubIcon"] != null || advert["strKind"] == nameof(KQ_WebDownloadType.town_package)
                        ),
                advert,
                "iPackage must be a package with a page, or what the town leads to on another tab"
            );
        }

        foreach (var stage in cardStages)
        {
            Require(
                rows.Any(row =>
                    row.Id / 1000 == (int)KQ_ShopTabType.archive_mail + 1 && row["iDraw"] == stage["iAddRewardsID"]
                ),
                stage,
                "Its card needs a row in service/shop/200_archive_mail.csv with iAddRewardsID as iDraw"
            );
        }

        bool HasChoices(TableRow bundle, KQ_ShopGoodsType first, int count) =>
            rows.Where(row => row.Int("iPartOf") == bundle.Id)
                .Select(row => (row.Id, row["strGoods"]))
                .SequenceEqual(
                    Enumerable
                        .Range(0, count)
                        .Select(place => (bundle.Id + 1 + place, (string?)$"{first + (byte)place}"))
                );
    }

    private bool HasSource(string name) => Build.Sources.Any(source => source.Name == name);

    private void CheckPart(TableRow part, TableRow? whole)
    {
        Require(whole != null && whole.Id / 1000 == part.Id / 1000, part, "iPartOf must be a row of the same tab");
        if (whole == null)
            return;
        if (part.Id / 1000 == FirstPackage / 1000)
        {
            Require(
                part["iDraw"] == null || (whole["iDays"] ?? part["iRank"]) == null,
                part,
                "A draw can't be mailed by day or level"
            );
        }
        else
        {
            Require(
                part["iPrice"] == whole["iPrice"] && part["strPriceType"] == whole["strPriceType"],
                part,
                "It must cost as its bundle"
            );
        }
    }
}
