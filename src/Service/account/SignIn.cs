using System.Security.Cryptography;
using System.Text;

namespace Orvane.Service;

/// <summary>
/// Replaces the sign-in with an online account. Everybody who uses this machine may play as any of its players, so
/// there are no passwords. The player is chosen once on each device, which then stays signed in until the player signs
/// out.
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

    /// <summary>
    /// Returns a new token if the device is signed in. Otherwise returns the players of this machine, so that one can
    /// be chosen. The last one who has played comes first, but those who are signed in on another device come last.
    /// </summary>
    [Answers(SignInCalls.Current, RunsWhenRepeated = true)]
    public static Reply Current(WebCall call)
    {
        var tokenReply = TryIssueToken(call);
        if (tokenReply != null)
            return tokenReply;

        // A player can have an account with another nickname in each world. The list shows all of them.
        var players = call.Db.QueryRows(
            $"""
            SELECT id AS Player, replace(group_concat(DISTINCT nickname), ',', ' · ') AS Name,
                id IN (SELECT player FROM sign_in) AS "On Other Device"
            FROM local_player JOIN account ON login_id = user_id
            WHERE nickname IS NOT NULL GROUP BY id ORDER BY "On Other Device", max(last_login) DESC, id
            """
        );
        return Reply.CreateWithResult(NotSignedIn).AddTable(players);
    }

    /// <summary>
    /// Signs the device in as one of the players of this machine, or as a new one, and returns a token.
    /// </summary>
    [Answers(SignInCalls.Choose, RunsWhenRepeated = true)]
    public static Reply Choose(WebCall call)
    {
        long player = call.Long("lPlayer");
        if (call.Device == "")
            throw Refusal.BadRequest("It names no device.");

        // If the reply to an earlier request was lost, the device is signed in already.
        var earlierSignIn = TryIssueToken(call);
        if (earlierSignIn != null)
            return earlierSignIn;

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
        return TryIssueToken(call) ?? throw Refusal.BadRequest("There is no such player.");
    }

    /// <summary>Returns the id of the player for the token that the device has got at the sign-in.</summary>
    [Answers(SignInCalls.Verify)]
    public static Reply Verify(WebCall call)
    {
        string? userId = call.Db.QueryScalar<string>(
            $"""
            SELECT user_id FROM sign_in JOIN local_player ON id = player
            WHERE device = {call.Device} AND token_hash = {Hash(call.Text("strToken"))}
            """
        );
        if (userId == null)
            throw Refusal.BadRequest("The token is not this device's.");
        return new Reply(new ReplyRow { ["User ID"] = userId });
    }

    [Answers(SignInCalls.Leave)]
    public static Reply Leave(WebCall call)
    {
        call.Db.Execute($"DELETE FROM sign_in WHERE device = {call.Device}");
        return new Reply();
    }

    /// <summary>
    /// Signs a device in as a new player, and returns the id with which that player logs in to the worlds.
    /// </summary>
    public static string Register(Database db, string device)
    {
        string userId = NewSecret();
        long player = db.Insert($"INSERT INTO local_player (user_id) VALUES ({userId})");
        db.Execute($"INSERT OR REPLACE INTO sign_in (device, player) VALUES ({device}, {player})");
        return userId;
    }

    /// <summary>
    /// Returns a reply with a new token, which replaces the earlier one. Returns null if the device is not signed in.
    /// </summary>
    private static Reply? TryIssueToken(WebCall call)
    {
        string token = NewSecret();
        int changedRows = call.Db.Execute(
            $"UPDATE sign_in SET token_hash = {Hash(token)} WHERE device = {call.Device}"
        );
        bool isSignedIn = changedRows > 0;
        return isSignedIn ? new Reply(new ReplyRow { ["Token"] = token }) : null;
    }

    private static string NewSecret() => RandomNumberGenerator.GetHexString(SecretLength, lowercase: true);

    private static byte[] Hash(string token) => SHA256.HashData(Encoding.UTF8.GetBytes(token));
}
