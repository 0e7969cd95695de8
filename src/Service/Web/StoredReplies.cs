using System.Collections.Frozen;

namespace Orvane.Service;

/// <summary>
/// What a device was told about its changes, so that a request whose answer got lost is not applied a second time. The
/// address alone identifies a request: the sequence number rises even when a reply arrives unreadable.
/// </summary>
/// <remarks>
/// The answers of an update last until the next update begins, since Retry runs all of its calls again. Any other
/// change is repeated only directly, and may be meant anew later on, so its answer lasts until the device asks for
/// something else.
/// </remarks>
internal sealed class StoredReplies(WebCall call)
{
    [Migration("answers")]
    internal const string Tables = """
        CREATE TABLE device_update (device TEXT PRIMARY KEY, version TEXT NOT NULL);
        CREATE TABLE stored_answer (
            device TEXT NOT NULL REFERENCES device_update ON DELETE CASCADE,
            request BLOB NOT NULL,
            answer TEXT NOT NULL,
            PRIMARY KEY (device, request))
        """;

    [Migration("answers.last")]
    internal const string LastAnswerTable =
        "CREATE TABLE last_answer (device TEXT PRIMARY KEY, request BLOB NOT NULL, answer TEXT NOT NULL)";

    private static readonly FrozenSet<string> CallsOfUpdates = StepTable
        .Rows.Where(row => row.Route == StepRoute.Update)
        .Select(row => CallTable.NameOf(row.Call))
        .ToFrozenSet();

    private Database Db => call.Db;

    /// <summary>Somebody else has changed what the account was told last: asked for again, it is meant anew.</summary>
    public static void ForgetLast(Database db, long account) =>
        db.Execute(
            $"DELETE FROM last_answer WHERE device IN (SELECT device FROM account_device WHERE account = {account})"
        );

    /// <summary>
    /// Drops the answers that this request has outdated. A retried update carries the version that it had before.
    /// </summary>
    public void ForgetOutdated()
    {
        Db.Execute($"DELETE FROM last_answer WHERE device = {call.Device} AND request <> {call.Fingerprint}");
        if (call.Name == nameof(KQ_API.kq_begin_update))
        {
            Db.Execute(
                $"DELETE FROM device_update WHERE device = {call.Device} AND version <> {call.Text("lVerFILE")}"
            );
            Db.Execute(
                $"INSERT OR IGNORE INTO device_update (device, version) VALUES ({call.Device}, {call.Text("lVerFILE")})"
            );
        }
        else if (call.Name is nameof(KQ_API.kq_begin_save) or nameof(KQ_API.kq_login))
        {
            Db.Execute($"DELETE FROM device_update WHERE device = {call.Device}");
        }
    }

    public string? Find() =>
        Db.QueryScalar<string>(
            $"""
            SELECT answer FROM (SELECT * FROM stored_answer UNION ALL SELECT * FROM last_answer)
            WHERE device = {call.Device} AND request = {call.Fingerprint}
            """
        );

    public void Keep(string answer)
    {
        if (
            CallsOfUpdates.Contains(call.Name)
            && Db.QueryScalar<bool>($"SELECT 1 FROM device_update WHERE device = {call.Device}")
        )
        {
            Db.Execute(
                $"INSERT INTO stored_answer (device, request, answer) VALUES ({call.Device}, {call.Fingerprint}, {answer})"
            );
        }
        else
        {
            Db.Execute(
                $"INSERT INTO last_answer (device, request, answer) VALUES ({call.Device}, {call.Fingerprint}, {answer})"
            );
        }
    }
}
