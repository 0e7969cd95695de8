namespace Orvane.Service;

/// <summary>A picture that leads to a package, into the item book or to a page.</summary>
/// <param name="Tab">The tab at whose opening a popup of the shop shows, in <paramref name="Rate"/> percent of the
/// cases.</param>
/// <param name="AfterStage">It spares an account none of whose heroes has cleared that stage.</param>
/// <param name="UntilStage">It is for beginners, and spares an account one of whose heroes has cleared that
/// stage.</param>
[ServiceTable("shop_advert")]
public sealed record Advert(
    int Id,
    KQ_WebDownloadType Kind,
    string File,
    string Caption,
    int Package,
    KQ_ShopTabType Tab,
    int Rate,
    int Book,
    string Page,
    int AfterStage,
    int UntilStage
);

/// <summary>The advertisements of the shop and of the town.</summary>
internal static class Adverts
{
    [Answers(KQ_API.kq_load_banner)]
    public static Reply LoadForShop(WebCall call) => Reply.CreateWithoutResult().AddTable(RowsOf(call, ofShop: true));

    [Answers(KQ_API.kq_load_button_img)]
    public static Reply LoadForTown(WebCall call) =>
        Reply.CreateWithoutResult().AddTable(RowsOf(call, ofShop: false)).AddTable(new ReplyRow { ["Now"] = call.Now });

    private static IEnumerable<ReplyRow> RowsOf(WebCall call, bool ofShop)
    {
        long account = Account.GetCaller(call).Serial;
        var (service, purchases) = (call.Service, Purchase.AllOf(call.Db, account));
        string address = $"http://{LocalService.Host}:{service.WebPort}";
        int version = service.Patches.BannerVersion();
        return from advert in service.Tables.Rows<Advert>()
            where advert.Kind is KQ_WebDownloadType.banner or KQ_WebDownloadType.shop_popup == ofShop
            where advert.AfterStage == 0 || StageRecords.HasCleared(call.Db, account, advert.AfterStage)
            where advert.UntilStage == 0 || !StageRecords.HasCleared(call.Db, account, advert.UntilStage)
            where Catalogue.Find(service, advert.Package) is not { } package || !purchases(package).IsUsedUp
            select new ReplyRow
            {
                ["ID"] = advert.Id,
                ["FileName"] = advert.File,
                ["URL"] = $"{address}/{WebServer.BannerFolder}",
                ["Type"] = advert.Kind,

                // A game keeps no version for links, and would fetch any later one at every start.
                ["Version"] = advert.Page == "" ? version : 0,
                ["Index"] = advert.Id,
                ["Link"] =
                    advert.Kind == KQ_WebDownloadType.shop_popup
                        ? advert.Package * 100 + (int)advert.Tab + 1
                        : advert.Package + advert.Book,
                ["btEnableRate"] = advert.Rate,
                ["Label"] = advert.Page == "" ? advert.Caption : address + WebServer.PagePath + advert.Page,
            };
    }
}
