using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using Microsoft.AspNetCore.WebUtilities;
using Microsoft.Extensions.Primitives;

namespace Orvane.Service;

/// <summary>
/// A request to the web server, with its parameters. If a parameter is missing or invalid, reading it refuses the
/// request.
/// </summary>
public sealed class WebCall(
    LocalService service,
    int world,
    string name,
    string query,
    string device,
    string senderAddress
)
{
    /// <summary>The most characters that a text can have, unless the handler allows another number.</summary>
    public const int LongestText = 1000;

    /// <summary>The most rows that the parameter "DATA" can have.</summary>
    public const int MostRows = 2000;

    private const int LongestLoggedQuery = 300;

    private readonly Dictionary<string, StringValues> parameters = QueryHelpers.ParseQuery(query);
    private IReadOnlyList<JsonNode>? rows;
    private DateTime? now;

    public LocalService Service => service;

    public Database Db => service.Db;

    /// <summary>
    /// The service's time in whole seconds. It stays the same for the whole call, even if the clock moves on.
    /// </summary>
    public DateTime Now => now ??= service.Now;

    /// <summary>The world that was called, from 1.</summary>
    public int World => world;

    public string Name => name;

    /// <summary>
    /// The account in the parameters, which calls spell in two ways. Null if the call has no such parameter.
    /// </summary>
    public long? AccountNo =>
        HasParameter("lAccNo") ? Long("lAccNo")
        : HasParameter("lAccountNo") ? Long("lAccountNo")
        : null;

    /// <summary>
    /// The id of the client's device, from the header "Device-Id". Empty if the client has not sent it.
    /// </summary>
    public string Device => device;

    /// <summary>The network address that the request came from, such as "127.0.0.1".</summary>
    public string SenderAddress => senderAddress;

    /// <summary>A hash of the world, the call and all parameters. It identifies a repeated request.</summary>
    internal byte[] Fingerprint => field ??= SHA256.HashData(Encoding.UTF8.GetBytes($"{world}/{name}{query}"));

    /// <summary>Returns a whole number from one of the <see cref="Rows"/>.</summary>
    public static long ParseNumber(JsonNode? row, string key) =>
        long.TryParse(KQ_JSONCtrl.GetString(row, key), CultureInfo.InvariantCulture, out long number)
            ? number
            : throw Malformed(key);

    /// <summary>Returns a finite number from one of the <see cref="Rows"/>.</summary>
    public static float Float(JsonNode? row, string key)
    {
        bool isNumber = float.TryParse(KQ_JSONCtrl.GetString(row, key), CultureInfo.InvariantCulture, out float number);
        return isNumber && float.IsFinite(number) ? number : throw Malformed(key);
    }

    /// <summary>Returns the ledger of an account. Its entries have the name of this call as their reason.</summary>
    public Ledger LedgerOf(long account) => new(service, account, name);

    /// <summary>Returns a parameter as it was sent. The request is refused if the text is too long.</summary>
    public string Text(string parameter, int longest = LongestText)
    {
        bool isSentOnce = parameters.TryGetValue(parameter, out var values) && values.Count == 1;
        if (isSentOnce && values[0] is { } text)
            return text.Length <= longest ? text : throw Malformed(parameter);

        // If the call has no such parameter at all, the handler is wrong, and not the request.
        if (CallTable.Find(name) != null && !HasParameter(parameter))
            throw new InvalidOperationException($"{name} has no parameter \"{parameter}\".");
        throw Malformed(parameter);
    }

    public byte Byte(string parameter) => ParseNumber<byte>(parameter);

    public int Int(string parameter) => ParseNumber<int>(parameter);

    public long Long(string parameter) => ParseNumber<long>(parameter);

    /// <summary>Returns a list of whole numbers that are separated by commas.</summary>
    public long[] Longs(string parameter, int longest = LongestText) =>
        Array.ConvertAll(Text(parameter, longest).Split(','), text =>
            long.TryParse(text, CultureInfo.InvariantCulture, out long number) ? number : throw new Refusal()
        );

    public float Float(string parameter)
    {
        float number = ParseNumber<float>(parameter);
        return float.IsFinite(number) ? number : throw Malformed(parameter);
    }

    /// <summary>Returns the rows of the parameter "DATA". All of their values are texts.</summary>
    /// <param name="most">The most rows that the game can need. The request is refused if it has more.</param>
    public IReadOnlyList<JsonNode> Rows(int most = MostRows)
    {
        rows ??= ParseRows(Text("DATA", longest: int.MaxValue));
        return rows.Count <= most ? rows : throw Malformed("DATA");
    }

    /// <summary>
    /// Handles each row of "DATA" in a transaction of its own. If a row is refused, only its changes are rolled back,
    /// and its part of the reply has the error code.
    /// </summary>
    public Reply AnswerEachRow(Func<JsonNode, Reply> answer) =>
        Reply.CreateList(
            Rows()
                .Select(row =>
                {
                    try
                    {
                        return Db.InTransaction(() => answer(row));
                    }
                    catch (Refusal refusal) when (refusal.BadRequestReason == null)
                    {
                        return refusal.ToReply();
                    }
                })
        );

    /// <summary>
    /// Returns the call and its parameters for the log, without those that somebody could use to sign in as the player.
    /// </summary>
    public override string ToString()
    {
        string shown = string.Join(
            '&',
            parameters.Where(pair => !IsSecret(pair.Key)).Select(pair => $"{pair.Key}={pair.Value}")
        );
        var printable = shown.Take(LongestLoggedQuery).Select(letter => char.IsControl(letter) ? ' ' : letter);
        return $"{name}?{string.Concat(printable)}";

        static bool IsSecret(string key) =>
            key is "strToken" or "strDeviceID" or "strAccID" or "strOldID" or "strNewID" or "DATA";
    }

    /// <summary>Returns the reply for a refusal. If the request itself is wrong, the reason is logged.</summary>
    internal Reply Refuse(Refusal refusal)
    {
        if (refusal.BadRequestReason != null)
            service.Post(() => Log.Warning($"The request {this} is turned away: {refusal.BadRequestReason}"));
        return refusal.ToReply();
    }

    /// <summary>True if the game's table of calls lists a parameter for this call.</summary>
    private bool HasParameter(string parameter) =>
        CallTable.Find(name) is { } call && CallTable.ParametersOf(call).Contains(parameter);

    private static Refusal Malformed(string parameter) =>
        Refusal.BadRequest($"\"{parameter}\" is missing, unreadable or too long.");

    /// <summary>
    /// Reads the JSON list of rows that a client sends in the parameter "DATA". Refuses malformed and long ones.
    /// </summary>
    private static IReadOnlyList<JsonNode> ParseRows(string text)
    {
        // Rows contain no other rows or lists, and nothing that players have written. So each row has one opening
        // bracket, and the list has one too. With more brackets, the text is refused before it costs time to parse it.
        int bracketCount = text.AsSpan().Count('{') + text.AsSpan().Count('[');
        if (bracketCount > MostRows + 1)
            throw Malformed("DATA");
        try
        {
            var parsed = JsonNode.Parse(text);
            bool isValid = parsed is { Kind: JsonKind.Array, Count: <= MostRows };
            return isValid ? [.. parsed!] : throw Malformed("DATA");
        }
        catch (InvalidDataException)
        {
            throw Malformed("DATA");
        }
    }

    private T ParseNumber<T>(string parameter)
        where T : IParsable<T> =>
        T.TryParse(Text(parameter), CultureInfo.InvariantCulture, out var number) ? number : throw Malformed(parameter);
}
