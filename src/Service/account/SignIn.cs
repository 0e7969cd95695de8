using System.Security.Cryptography;
using System.Text;

namespace Orvane.Service;

/// <summary>
/// Stands in for a sign-in provider. Whoever sits at this machine may be any of its players, so there are no passwords:
/// a device picks a player once and stays signed in until it leaves.
/// </summary>
internal static class SignIn
{
    [Migration("sign_in")]
    internal const string Tables = """
        CREATE TABLE local_player (id INTEGER PRIMARY KEY AUTOINCREMENT, user_id TEXT NOT NULL UNIQUE);
        CREATE TABLE sign_in (device TEXT PRIMARY KEY, player INTEGER NOT NULL REFERENCES local_player, token_hash BLOB)
        """;

    private const int NotSignedIn = 1;
    private const int SecretLength = 32;

    [Answers(SignInCalls.Current, IsIdempotent = true)]
    public static Reply Current(WebCall call) =>
        IssueToken(call)
        ?? Reply
            .CreateWithResult(NotSignedIn)
            .AddTable(
                call.Db.QueryRows(
                    $"""
                    SELECT id AS Player, replace(group_concat(DISTINCT nickname), ',', ' · ') AS Name
                    FROM local_player JOIN account ON login_id = user_id
                    WHERE nickname IS NOT NULL GROUP BY id ORDER BY max(last_login) DESC, id
                    """
                )
            );

    [Answers(SignInCalls.Choose, IsIdempotent = true)]
    public static Reply Choose(WebCall call)
    {
        long player = call.Long("lPlayer");
        if (call.Device == "")
            throw Refusal.BadRequest("It names no device.");
        if (IssueToken(call) is { } signedInAlready)
            return signedInAlready;
        if (player == SignInCalls.NewPlayer)
        {
            Register(call.Db, call.Device);
        }
        else
        {
            call.Db.Execute(
                $"INSERT INTO sign_in (device, player) SELECT {call.Device}, id FROM local_player WHERE id = {player}"
            );
        }
        return IssueToken(call) ?? throw Refusal.BadRequest("There is no such player.");
    }

    [Answers(SignInCalls.Verify)]
    public static Reply Verify(WebCall call)
    {
        string? userId = call.Db.QueryScalar<string>(
            $"""
            SELECT user_id FROM sign_in JOIN local_player ON id = player
            WHERE device = {call.Device} AND token_hash = {Hash(call.Text("strToken"))}
            """
        );
        return new Reply(
            new ReplyRow { ["User ID"] = userId ?? throw Refusal.BadRequest("The token is not this device's.") }
        );
    }

    [Answers(SignInCalls.Leave)]
    public static Reply Leave(WebCall call)
    {
        call.Db.Execute($"DELETE FROM sign_in WHERE device = {call.Device}");
        return new Reply();
    }

    /// <summary>Signs the device in as a new player, and gives the id under which that player logs in.</summary>
    public static string Register(Database db, string device)
    {
        string userId = NewSecret();
        long player = db.Insert($"INSERT INTO local_player (user_id) VALUES ({userId})");
        db.Execute($"INSERT OR REPLACE INTO sign_in (device, player) VALUES ({device}, {player})");
        return userId;
    }

    private static Reply? IssueToken(WebCall call)
    {
        string token = NewSecret();
        bool signedIn =
            call.Db.Execute($"UPDATE sign_in SET token_hash = {Hash(token)} WHERE device = {call.Device}") > 0;
        return signedIn ? new Reply(new ReplyRow { ["Token"] = token }) : null;
    }

    private static string NewSecret() => RandomNumberGenerator.GetHexString(SecretLength, lowercase: true);

    private static byte[] Hash(string token) => SHA256.HashData(Encoding.UTF8.GetBytes(token));
}
