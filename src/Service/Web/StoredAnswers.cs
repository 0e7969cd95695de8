namespace Orvane.Service;

/// <summary>
/// What each device was told during its current update, so that a request whose answer got lost is not applied a second time.
/// The address alone identifies a request: the sequence number rises even when a reply arrives unreadable.
/// </summary>
internal sealed class StoredAnswers(Database db)
{
    public const string Tables = """
        CREATE TABLE device_update (device TEXT PRIMARY KEY, version TEXT NOT NULL);
        CREATE TABLE stored_answer (
            device TEXT NOT NULL REFERENCES device_update ON DELETE CASCADE,
            request BLOB NOT NULL,
            answer TEXT NOT NULL,
            PRIMARY KEY (device, request))
        """;

    /// <summary>Forgets a device's answers when it begins something new. A retried update carries the version that it had before.</summary>
    public void Notice(WebCall call)
    {
        string? version = call.Name switch
        {
            nameof(KQ_API.kq_begin_update) => call.Text("lVerFILE"),
            nameof(KQ_API.kq_begin_save) or nameof(KQ_API.kq_login) => "",
            _ => null,
        };
        if (version == null)
            return;
        db.Execute($"DELETE FROM device_update WHERE device = {call.Device} AND (version <> {version} OR version = '')");
        db.Execute($"INSERT OR IGNORE INTO device_update VALUES ({call.Device}, {version})");
    }

    public string? Find(WebCall call) =>
        db.Scalar<string>($"SELECT answer FROM stored_answer WHERE device = {call.Device} AND request = {call.Fingerprint}");

    public void Keep(WebCall call, string answer)
    {
        db.Execute($"INSERT OR IGNORE INTO device_update VALUES ({call.Device}, '')");
        db.Execute($"INSERT INTO stored_answer VALUES ({call.Device}, {call.Fingerprint}, {answer})");
    }
}
