namespace Orvane.Service.Tests;

public static class Books
{
    /// <summary>
    /// Checks that the ledger entries of an account add up to its balances. Call this on the service thread.
    /// </summary>
    public static void AssertBalanced(Database db, long account) =>
        Assert.Empty(
            db.QueryColumn<string>(
                $"""
                SELECT format('kind %d, subject %d is off by %d', kind, subject, sum(amount)) FROM (
                    SELECT kind, subject, -amount AS amount FROM ledger_entry WHERE account = {account}
                    UNION ALL SELECT {EntryKind.Resource}, type, amount FROM resource WHERE account = {account}
                    UNION ALL SELECT {EntryKind.Item}, guid, 1 FROM item JOIN character ON serial = character WHERE account = {account}
                    UNION ALL SELECT {EntryKind.Experience}, serial, exp FROM character WHERE account = {account}
                    UNION ALL SELECT {EntryKind.Mail}, guid, 1 FROM mail WHERE account = {account})
                GROUP BY kind, subject HAVING sum(amount) <> 0
                """
            )
        );
}
