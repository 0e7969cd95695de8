namespace Orvane.Service;

/// <summary>The missions of an account. The client draws and counts them; what it sends holds once it is committed.</summary>
public static class Missions
{
    [SchemaStep("mission")]
    internal const string Tables = """
        CREATE TABLE mission (
            account INTEGER NOT NULL REFERENCES account,
            guid INTEGER NOT NULL,
            committed INTEGER NOT NULL,
            id INTEGER NOT NULL,
            complete INTEGER NOT NULL,
            rewarded INTEGER NOT NULL,
            created INTEGER NOT NULL,
            progress INTEGER NOT NULL,
            PRIMARY KEY (account, committed, guid))
        """;

    public static List<Row> Of(Database db, long account) => Read(db, account, committed: true);

    [Answers(KQ_API.kq_mission_update)]
    public static Reply Update(WebCall call)
    {
        var rows = call.Rows();
        long account = Account.HeldBy(call, WebCall.Number(rows.FirstOrDefault(), "v3")).Serial;
        call.Db.Execute($"DELETE FROM mission WHERE account = {account} AND NOT committed");
        foreach (var row in rows)
        {
            long Value(string key) => WebCall.Number(row, key);
            call.Db.Execute(
                $"""
                INSERT OR REPLACE INTO mission
                VALUES ({account}, {Value("v4")}, 0, {Value("v5")}, {Value("v6") == 1}, {Value("v7") == 1}, {Value("v8")}, {Value("v9")})
                """);
        }

        return Reply.List(rows.Select(_ => new Reply()));
    }

    [Answers(KQ_API.kq_commit_update_mission)]
    public static Reply Commit(WebCall call)
    {
        long account = Account.HeldBy(call).Serial;
        var rows = Read(call.Db, account, committed: false);
        call.Db.Execute($"UPDATE OR REPLACE mission SET committed = 1 WHERE account = {account} AND NOT committed");
        return new Reply().Table(rows);
    }

    private static List<Row> Read(Database db, long account, bool committed) => db.Rows(
        $"""
        SELECT id AS "Mission ID", guid AS GUID, complete AS Complete, rewarded AS Rewarded, created AS CreateTick, progress AS Progress
        FROM mission WHERE account = {account} AND committed = {committed} ORDER BY guid
        """);
}
