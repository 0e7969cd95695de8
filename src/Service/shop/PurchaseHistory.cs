namespace Orvane.Service;

/// <summary>All that an account has bought in the shop.</summary>
internal sealed class PurchaseHistory
{
    private readonly Dictionary<int, (int Count, DateTime Last, int Level)> purchasesByRowId;

    private PurchaseHistory(long account, Dictionary<int, (int Count, DateTime Last, int Level)> purchasesByRowId)
    {
        Account = account;
        this.purchasesByRowId = purchasesByRowId;
    }

    public long Account { get; }

    public static PurchaseHistory Load(Database db, long account)
    {
        var purchases = db.Query($"SELECT * FROM shop_purchase WHERE account = {account}", row =>
            (RowId: row.Int("shop_id"), Purchase: (row.Int("count"), row.Date("last"), row.Int("level")))
        );
        return new(account, purchases.ToDictionary(stored => stored.RowId, stored => stored.Purchase));
    }

    /// <summary>Returns what the account has bought of a row. If that is nothing, the count is 0.</summary>
    public Purchase Get(ShopRow row) =>
        purchasesByRowId.TryGetValue(row.Id, out var stored)
            ? new Purchase(row, stored.Count, stored.Last, stored.Level)
            : new Purchase(row);
}
