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
)
{
    public bool IsOfShop => Kind is KQ_WebDownloadType.banner or KQ_WebDownloadType.shop_popup;
}

/// <summary>Web calls that load the advertisements of the shop and of the town.</summary>
internal static class Adverts
{
    // When each advertisement of the town was first loaded by an account.
    [Migration("town_advert")]
    internal const string Tables = """
        CREATE TABLE town_advert (
            account INTEGER NOT NULL REFERENCES account, advert INTEGER NOT NULL, since TEXT NOT NULL, PRIMARY KEY (account, advert))
        """;

    [Answers(KQ_API.kq_load_banner)]
    public static Reply LoadForShop(WebCall call) =>
        Reply.CreateWithoutResult().AddTable(CreateRows(call, Account.GetCaller(call).Serial, forShop: true));

    [Answers(KQ_API.kq_load_button_img)]
    public static Reply LoadForTown(WebCall call) =>
        Reply
            .CreateWithoutResult()
            .AddTable(CreateRows(call, Hero.GetForRead(call).Account, forShop: false))
            .AddTable(new ReplyRow { ["Now"] = call.Now });

    /// <summary>Creates a row for each advertisement of the shop or town that the player gets to see now.</summary>
    private static IEnumerable<ReplyRow> CreateRows(WebCall call, long account, bool forShop)
    {
        var purchases = PurchaseHistory.Load(call.Db, account);
        int pictureVersion = call.Service.Patches.BannerVersion();
        foreach (var advert in call.Service.Tables.Rows<Advert>())
        {
            if (advert.IsOfShop != forShop || !IsShownTo(purchases, call, advert))
                continue;

            if (!forShop)
                StoreFirstLoad(call, account, advert);
            yield return CreateRow(call.Service, advert, pictureVersion);
        }
    }

    /// <summary>
    /// Returns true if an advertisement is for this player. It can be limited to a part of the campaign, and is hidden
    /// once the player can no longer buy what it offers.
    /// </summary>
    private static bool IsShownTo(PurchaseHistory purchases, WebCall call, Advert advert)
    {
        const int anyStage = 0;
        if (advert.AfterStage != anyStage && !StageRecords.HasCleared(call.Db, purchases.Account, advert.AfterStage))
            return false;
        if (advert.UntilStage != anyStage && StageRecords.HasCleared(call.Db, purchases.Account, advert.UntilStage))
            return false;

        var package = Catalogue.Find(call.Service, advert.Package);
        if (package != null && purchases.Get(package).IsUsedUp)
            return false;

        // Advertisements in the shop stay there. The others open by themselves in town, so players no longer get those
        // that they had already loaded before their last login.
        return advert.IsOfShop || !WasLoadedBeforeLogin(call.Db, purchases.Account, advert);
    }

    private static bool WasLoadedBeforeLogin(Database db, long account, Advert advert) =>
        db.QueryScalar<bool>(
            $"""
            SELECT since < last_login FROM town_advert JOIN account ON serial = account
            WHERE account = {account} AND advert = {advert.Id}
            """
        );

    private static void StoreFirstLoad(WebCall call, long account, Advert advert) =>
        call.Db.Execute(
            $"INSERT OR IGNORE INTO town_advert (account, advert, since) VALUES ({account}, {advert.Id}, {call.Now})"
        );

    /// <summary>
    /// Creates the row from which the client downloads the picture of an advertisement and learns where it leads: to a
    /// package of the shop, an entry of the item book, or a web page.
    /// </summary>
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
            ["Link"] = LinkOf(advert),

            // The chance in per cent that the picture opens by itself.
            ["btEnableRate"] = advert.Rate,
            ["Label"] = leadsToPage ? address + WebServer.PagePath + advert.Page : advert.Caption,
        };
    }

    /// <summary>
    /// Returns the number of what an advertisement leads to: a package, or an entry of the item book.
    /// </summary>
    private static int LinkOf(Advert advert)
    {
        // For popups, the client takes the tab of the shop from the last two digits.
        if (advert.Kind == KQ_WebDownloadType.shop_popup)
            return advert.Package * 100 + (int)advert.Tab + 1;
        return advert.Package != 0 ? advert.Package : advert.Book;
    }
}
