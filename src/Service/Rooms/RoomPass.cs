namespace Orvane.Service;

/// <summary>
/// What the web side vouches for about an account. A room login carries no proof of its own, so it is held against
/// this.
/// </summary>
/// <param name="Sequence">The number that all sessions of the device that holds the account share.</param>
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

    /// <summary>
    /// At every web login and change of nickname: from now on the rooms admit this account from the caller's address.
    /// </summary>
    public static void Issue(WebCall call, long account, string? nickname) =>
        call.Db.Execute(
            $"""
            INSERT INTO room_pass (account, world, nickname, address) VALUES ({account}, {call.World}, {nickname
                ?? ""}, {call.Sender})
            ON CONFLICT DO UPDATE SET world = excluded.world, nickname = excluded.nickname, address = excluded.address
            """
        );

    /// <summary>
    /// Another device has taken the account: the sessions of the former one are told so, now or when they come back.
    /// </summary>
    public static void Renew(WebCall call, long account)
    {
        call.Db.Execute($"UPDATE room_pass SET sequence = sequence + 1 WHERE account = {account}");
        call.Db.AfterCommit(() => call.Service.RoomServer.Oust(account));
    }

    /// <summary>The account has been deleted.</summary>
    public static void Withdraw(WebCall call, long account)
    {
        call.Db.Execute($"DELETE FROM room_pass WHERE account = {account}");
        call.Db.AfterCommit(() => call.Service.RoomServer.Disconnect(account));
    }

    /// <summary>The one guild whose chat the account may enter; 0 for none.</summary>
    public static int SetGuild(Database db, long account, int guild) =>
        db.Execute($"UPDATE room_pass SET guild = {guild} WHERE account = {account}");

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
