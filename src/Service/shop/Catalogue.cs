namespace Orvane.Service;

/// <summary>What the catalogue's rows cost and give. Mail, missions and dungeons hand out its rows too.</summary>
public static class Catalogue
{
    public static IReadOnlyList<ShopRow> Rows(LocalService service) => service.Tables.Rows<ShopRow>();

    public static ShopRow? Find(LocalService service, int id) => Rows(service).FirstOrDefault(row => row.Id == id);

    /// <summary>The choices of a bundle or the parts of a package.</summary>
    public static List<ShopRow> PartsOf(LocalService service, ShopRow whole) =>
        [.. Rows(service).Where(row => row.PartOf == whole.Id)];

    /// <summary>
    /// The row of that id, or of a bundle the one that the player has chosen; null when there is none.
    /// </summary>
    public static ShopRow? FindChosen(LocalService service, int id, long choice) =>
        Find(service, id) is { IsBundle: true } bundle
            ? PartsOf(service, bundle).Find(part => part.Id == choice)
            : Find(service, id);

    /// <summary>The row that is on sale now and its percentage off; null while the timetable runs no sale.</summary>
    public static (int Id, int Percent)? Sale(LocalService service)
    {
        var turns = Rows(service).Where(row => row.Sale).ToList();
        return
            turns.Count > 0
            && service.Timetable.Running.FirstOrDefault(one => one.Row is { Name: "shop", Phase: "sale" }) is { } sale
            ? (turns[(int)(sale.Start.Ticks / sale.Row.Period.Ticks % turns.Count)].Id, sale.Row.Value)
            : null;
    }

    /// <summary>The choices of a bundle are on sale with it.</summary>
    public static int PercentOff(ShopRow row, (int Id, int Percent)? sale) =>
        sale is var (id, percent) && (id == row.Id || id == row.PartOf) ? percent : 0;

    public static int PriceOf(ShopRow row, int percentOff) => (int)(row.Price * (100L - percentOff) / 100);

    /// <summary>The draws of a row, with the one of the promised grade first.</summary>
    public static List<Drawn> Draw(Hero hero, ShopRow row, int times = 1)
    {
        var prizes = Prize.Of(hero.Service, row.Draw);
        var sure = row.AtLeast is { } least ? prizes.FindAll(prize => prize.Grade >= least) : prizes;
        return
        [
            .. Enumerable
                .Range(0, row.Count * times)
                .Select(place => Prize.Among(place % row.Count == 0 ? sure : prizes).For(hero)),
        ];
    }

    /// <summary>Hands over a row's goods for nothing and gives what it drew; refuses when they do not fit.</summary>
    public static List<Drawn> Deliver(
        Ledger ledger,
        Hero hero,
        ShopRow row,
        int times = 1,
        int whenFull = Refusal.UnspecifiedReason
    )
    {
        if (row.GrantedResource is { } type)
        {
            long amount = (long)(row.Count + row.BonusCount) * times;
            Refusal.ThrowUnless(ledger.Pay(type, amount) == amount, whenFull);
            return [];
        }

        var drawn = Draw(hero, row, times);
        int pieces = drawn.Count(one => one.Item != null);
        Refusal.ThrowUnless(pieces == 0 || !hero.Record.IsFullInventory(pieces), whenFull);
        drawn.ForEach(one => one.Give(ledger, hero));
        return drawn;
    }
}
