namespace Orvane.Service;

/// <summary>
/// A picture in the shop or in town that leads to a package, to an entry of the item book, or to a web page.
/// </summary>
/// <param name="Package">Row of the shop that the picture leads to, or 0. The picture is hidden once the player cannot
/// buy it any more.</param>
/// <param name="Tab">Tab of the shop whose opening can show the picture as a popup, in <paramref name="Rate"/> percent
/// of the cases.</param>
/// <param name="AfterStage">Stage that one of the player's heroes must have cleared before the picture is shown, or
/// 0.</param>
/// <param name="UntilStage">Stage after which the picture is not shown any more because it is for beginners, or
/// 0.</param>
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

/// <summary>Web calls that load the advertisements of the shop and of the town.</summary>
internal static class Adverts
{
    [Answers(KQ_API.kq_load_banner)]
    public static Reply LoadForShop(WebCall call) =>
        Reply.CreateWithoutResult().AddTable(CreateRows(call, forShop: true));

    [Answers(KQ_API.kq_load_button_img)]
    public static Reply LoadForTown(WebCall call) =>
        Reply
            .CreateWithoutResult()
            .AddTable(CreateRows(call, forShop: false))
            .AddTable(new ReplyRow { ["Now"] = call.Now });

    /// <summary>Creates a row for each advertisement of the shop or town that the player gets to see now.</summary>
    private static IEnumerable<ReplyRow> CreateRows(WebCall call, bool forShop)
    {
        var purchases = PurchaseHistory.Load(call.Db, Account.GetCaller(call).Serial);
        int pictureVersion = call.Service.Patches.BannerVersion();
        foreach (var advert in call.Service.Tables.Rows<Advert>())
        {
            bool isOfShop = advert.Kind is KQ_WebDownloadType.banner or KQ_WebDownloadType.shop_popup;
            if (isOfShop == forShop && IsShownTo(purchases, call, advert))
                yield return CreateRow(call.Service, advert, pictureVersion);
        }
    }

    private static bool IsShownTo(PurchaseHistory purchases, WebCall call, Advert advert)
    {
        if (advert.AfterStage != 0 && !StageRecords.HasCleared(call.Db, purchases.Account, advert.AfterStage))
            return false;
        if (advert.UntilStage != 0 && StageRecords.HasCleared(call.Db, purchases.Account, advert.UntilStage))
            return false;

        var package = Catalogue.Find(call.Service, advert.Package);
        return package == null || !purchases.Get(package).IsUsedUp;
    }

    /// <summary>Creates the row from which the client downloads a picture and learns where it leads.</summary>
    private static ReplyRow CreateRow(LocalService service, Advert advert, int pictureVersion)
    {
        string address = $"http://{LocalService.Host}:{service.WebPort}";
        bool leadsToPage = advert.Page != "";
        return new ReplyRow
        {
            ["ID"] = advert.Id,
            ["FileName"] = advert.File,
            ["URL"] = $"{address}/{WebServer.BannerFolder}",
            ["Type"] = advert.Kind,

            // The client stores no version for pictures that lead to a page. With any other number than 0, it would
            // download them at every start.
            ["Version"] = leadsToPage ? 0 : pictureVersion,
            ["Index"] = advert.Id,

            // The client takes the tab of a popup from the last two digits.
            ["Link"] =
                advert.Kind == KQ_WebDownloadType.shop_popup
                    ? advert.Package * 100 + (int)advert.Tab + 1
                    : advert.Package + advert.Book,
            ["btEnableRate"] = advert.Rate,
            ["Label"] = leadsToPage ? address + WebServer.PagePath + advert.Page : advert.Caption,
        };
    }
}
