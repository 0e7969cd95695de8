namespace Orvane.Service;

/// <summary>The row of the shop that is on sale this week, and by how many per cent it is cheaper.</summary>
public sealed record Sale(int RowId, int Percent);

/// <summary>
/// The goods of the shop: what they cost, and what a player gets for them. Mail, missions and dungeons use the same
/// rows for their rewards.
/// </summary>
public static class Catalogue
{
    public static IReadOnlyList<ShopRow> Rows(LocalService service) => service.Tables.Rows<ShopRow>();

    public static ShopRow? Find(LocalService service, int id) => Rows(service).FirstOrDefault(row => row.Id == id);

    /// <summary>Returns the goods from which a player can choose in a bundle, or the contents of a package.</summary>
    public static List<ShopRow> PartsOf(LocalService service, ShopRow whole) =>
        [.. Rows(service).Where(row => row.PartOf == whole.Id)];

    /// <summary>
    /// Returns the row with the given id. If that is a bundle, returns what the player has chosen from it instead. Null
    /// if there is no such row or choice.
    /// </summary>
    public static ShopRow? FindChosen(LocalService service, int id, long choice)
    {
        var row = Find(service, id);
        return row is { IsBundle: true } ? PartsOf(service, row).Find(part => part.Id == choice) : row;
    }

    /// <summary>
    /// Returns what is on sale now, or null if the timetable has no sale at this time. Some rows of the shop are marked
    /// for the sale, and take turns: in each period, it is the next one.
    /// </summary>
    public static Sale? FindSale(LocalService service)
    {
        var rowsForSale = Rows(service).Where(row => row.Sale).ToList();
        var running = service.Timetable.Running.FirstOrDefault(occurrence =>
            occurrence.Row is { Name: "shop", Phase: "sale" }
        );
        if (rowsForSale.Count == 0 || running == null)
            return null;

        long periodNumber = running.Start.Ticks / running.Row.Period.Ticks;
        int turn = (int)(periodNumber % rowsForSale.Count);
        int percentOff = running.Row.Value;
        return new Sale(rowsForSale[turn].Id, percentOff);
    }

    /// <summary>
    /// Returns by how many per cent a row is cheaper now. All choices of a bundle are on sale with it.
    /// </summary>
    public static int PercentOff(ShopRow row, Sale? sale)
    {
        bool isOnSale = sale != null && (sale.RowId == row.Id || sale.RowId == row.PartOf);
        return isOnSale ? sale!.Percent : 0;
    }

    /// <summary>
    /// Returns the price of a row, which is lower in a sale. The rows of the arena have no price, because a match costs
    /// what the arena's menu shows.
    /// </summary>
    public static int PriceOf(ShopRow row, int percentOff = 0)
    {
        int fullPrice = row.Tab == KQ_ShopTabType.Arena ? ArenaMatching.PriceOf(row.PriceType) : row.Price;
        return (int)(fullPrice * (100L - percentOff) / 100);
    }

    /// <summary>
    /// Draws the random prizes of a row, as many as its count says. The first one has at least the grade that the row
    /// promises.
    /// </summary>
    /// <param name="times">How many times the player gets the whole row.</param>
    public static List<DrawnPrize> DrawPrizes(Hero hero, ShopRow row, int times = 1)
    {
        var prizes = Prize.GetGroup(hero.Service, row.Draw);
        var promisedPrizes = row.AtLeast == null ? prizes : prizes.FindAll(prize => prize.Grade >= row.AtLeast);
        List<DrawnPrize> drawnPrizes = [];
        for (int i = 0; i < row.Count * times; i++)
        {
            bool isFirstOfRow = i % row.Count == 0;
            var prize = Prize.DrawOne(isFirstOfRow ? promisedPrizes : prizes);
            drawnPrizes.Add(prize.CreateFor(hero));
        }

        return drawnPrizes;
    }

    /// <summary>
    /// Gives a hero the goods of a row without a charge, and returns the prizes that were drawn for it. Refuses the
    /// call if the bag or the account has no room for them.
    /// </summary>
    public static List<DrawnPrize> Deliver(
        Ledger ledger,
        Hero hero,
        ShopRow row,
        int times = 1,
        int whenFull = Refusal.UnspecifiedReason
    )
    {
        if (row.GrantedResource is { } resource)
        {
            long amount = (long)(row.Count + row.BonusCount) * times;
            long paidAmount = ledger.Grant(resource, amount);
            Refusal.ThrowUnless(paidAmount == amount, whenFull);
            return [];
        }

        var prizes = DrawPrizes(hero, row, times);
        int itemCount = prizes.Count(prize => prize.Item != null);
        bool hasRoom = itemCount == 0 || !hero.Record.IsFullInventory(itemCount);
        Refusal.ThrowUnless(hasRoom, whenFull);
        foreach (var prize in prizes)
            prize.Give(ledger, hero);
        return prizes;
    }
}
