using System.Collections.Frozen;

namespace Orvane.Service;

/// <summary>
/// Stores the replies to changes, so that a request is not carried out twice if its first reply was lost. A repeated
/// request has the same address, with the same parameters.
/// <para>
/// An update of the account consists of several calls, and the client repeats all of them if one fails. So their
/// replies are stored until the next update begins. Other calls are only repeated immediately. The same request can be
/// a new one later, for example to buy the same item again, so their reply is deleted when the device sends another
/// request.
/// </para>
/// </summary>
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

    private static readonly FrozenSet<string> UpdateCalls = StepTable
        .Rows.Where(row => row.Route == StepRoute.Update)
        .Select(row => CallTable.NameOf(row.Call))
        .ToFrozenSet();

    private Database Db => call.Db;

    /// <summary>
    /// Deletes the last reply to a player whose data somebody else has changed. The same request is then carried out
    /// again.
    /// </summary>
    public static void ForgetLastReply(Database db, long account) =>
        db.Execute(
            $"DELETE FROM last_answer WHERE device IN (SELECT device FROM account_device WHERE account = {account})"
        );

    /// <summary>
    /// Deletes the stored replies that the device can't request again, now that it has sent this request. A device only
    /// repeats its last request, and the requests of its last update of the account.
    /// </summary>
    public void DeleteOutdated()
    {
        Db.Execute($"DELETE FROM last_answer WHERE device = {call.Device} AND request <> {call.Fingerprint}");
        if (call.Name == nameof(KQ_API.kq_begin_update))
            BeginUpdate(version: call.Text("lVerFILE"));

        // A client that begins something else does not repeat its last update any more.
        if (call.Name is nameof(KQ_API.kq_begin_save) or nameof(KQ_API.kq_login))
            Db.Execute($"DELETE FROM device_update WHERE device = {call.Device}");
    }

    /// <summary>Returns the reply to an earlier, identical request of the device, or null if there is none.</summary>
    public string? Find() =>
        Db.QueryScalar<string>(
            $"""
            SELECT answer FROM (SELECT * FROM stored_answer UNION ALL SELECT * FROM last_answer)
            WHERE device = {call.Device} AND request = {call.Fingerprint}
            """
        );

    /// <summary>
    /// Stores the reply to a request, in case the client never gets it and asks again. An update of the account
    /// consists of several calls, and the client repeats all of them, so their replies are kept in a table of their
    /// own. Otherwise only the last reply is needed.
    /// </summary>
    public void Add(string reply)
    {
        bool isPartOfUpdate =
            UpdateCalls.Contains(call.Name)
            && Db.QueryScalar<bool>($"SELECT 1 FROM device_update WHERE device = {call.Device}");
        if (isPartOfUpdate)
            AddToUpdate(reply);
        else
            AddAsLast(reply);
    }

    private void AddToUpdate(string reply) =>
        Db.Execute(
            $"INSERT INTO stored_answer (device, request, answer) VALUES ({call.Device}, {call.Fingerprint}, {reply})"
        );

    private void AddAsLast(string reply) =>
        Db.Execute(
            $"INSERT INTO last_answer (device, request, answer) VALUES ({call.Device}, {call.Fingerprint}, {reply})"
        );

    /// <summary>
    /// Begins to store the replies of an update, and deletes those of an earlier one together with its row. A repeated
    /// update has the same version as before, and keeps its replies.
    /// </summary>
    private void BeginUpdate(string version)
    {
        Db.Execute($"DELETE FROM device_update WHERE device = {call.Device} AND version <> {version}");
        Db.Execute($"INSERT OR IGNORE INTO device_update (device, version) VALUES ({call.Device}, {version})");
    }
}
