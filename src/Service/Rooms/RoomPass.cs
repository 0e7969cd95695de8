namespace Orvane.Service;

/// <summary>
/// What the web server has stored about a player at the sign-in. The room server checks each login to a room against
/// it, because the login itself contains no proof of who the player is.
/// </summary>
/// <param name="Address">The only network address from which the player may enter a room.</param>
/// <param name="Guild">The guild whose chat the player may enter, or 0.</param>
/// <param name="Sequence">
/// Rises whenever another device takes over the account. Sessions with an older number are refused.
/// </param>
public sealed record RoomPass(long Account, int World, string Nickname, string Address, int Guild, long Sequence)
{
    [Migration("room_pass")]
    internal const string Tables = """
        CREATE TABLE room_pass (
            account INTEGER PRIMARY KEY,
            world INTEGER NOT NULL,
            nickname TEXT NOT NULL,
            address TEXT NOT NULL,
            guild INTEGER NOT NULL DEFAULT 0,
            sequence INTEGER NOT NULL DEFAULT 1)
        """;

    public bool HasGuild => Guild != 0;

    /// <summary>
    /// Lets the account enter rooms from the caller's address. Called at every login to the web server, and when the
    /// nickname is chosen.
    /// </summary>
    public static void Issue(WebCall call, long account, string? nickname) =>
        call.Db.Execute(
            $"""
            INSERT INTO room_pass (account, world, nickname, address) VALUES ({account}, {call.World}, {nickname
                ?? ""}, {call.SenderAddress})
            ON CONFLICT DO UPDATE SET world = excluded.world, nickname = excluded.nickname, address = excluded.address
            """
        );

    /// <summary>
    /// Ends all sessions of the device that had the account until now, because another device has taken it over. A
    /// session that is disconnected at the moment is refused when it comes back.
    /// </summary>
    public static void RevokeOldDevice(WebCall call, long account)
    {
        call.Db.Execute($"UPDATE room_pass SET sequence = sequence + 1 WHERE account = {account}");
        call.Db.AfterCommit(() => call.Service.RoomServer.DisconnectOldDevice(account));
    }

    /// <summary>Ends all sessions of a deleted account, and admits it to no room any more.</summary>
    public static void Delete(WebCall call, long account)
    {
        call.Db.Execute($"DELETE FROM room_pass WHERE account = {account}");
        call.Db.AfterCommit(() => call.Service.RoomServer.Disconnect(account));
    }

    /// <summary>
    /// Sets the guild whose chat the account may enter, or 0 for none. Returns 0 if the account has no pass.
    /// </summary>
    public static int SetGuild(Database db, long account, int guild) =>
        db.Execute($"UPDATE room_pass SET guild = {guild} WHERE account = {account}");

    /// <summary>Returns the pass of an account, or null if it has never logged in.</summary>
    internal static RoomPass? Find(Database db, long account) =>
        db.Query(
                $"SELECT world, nickname, address, guild, sequence FROM room_pass WHERE account = {account}",
                row => new RoomPass(
                    account,
                    row.Int("world"),
                    row.Text("nickname"),
                    row.Text("address"),
                    row.Int("guild"),
                    row.Long("sequence")
                )
            )
            .FirstOrDefault();
}
