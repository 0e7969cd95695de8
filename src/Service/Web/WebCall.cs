using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using Microsoft.AspNetCore.WebUtilities;
using Microsoft.Extensions.Primitives;

namespace Orvane.Service;

/// <summary>
/// One request, as its handler sees it. Asking for a parameter that is missing or unreadable fails the request.
/// </summary>
public sealed class WebCall(LocalService service, int world, string name, string query, string device, string sender)
{
    /// <summary>The most characters of a text, unless its handler allows more.</summary>
    public const int LongestText = 1000;

    /// <summary>The most rows of a "DATA" parameter.</summary>
    public const int MostRows = 2000;

    private const int LongestLoggedQuery = 300;

    private readonly Dictionary<string, StringValues> parameters = QueryHelpers.ParseQuery(query);
    private IReadOnlyList<JsonNode>? rows;
    private DateTime? now;

    public LocalService Service => service;

    public Database Db => service.Db;

    /// <summary>The server's clock at the request's turn, in whole seconds.</summary>
    public DateTime Now => now ??= service.Now;

    /// <summary>Which server of the list was called, from 1.</summary>
    public int World => world;

    public string Name => name;

    /// <summary>The account that the call names, in either spelling; null for a call that names none.</summary>
    public long? AccountNo =>
        Has("lAccNo") ? Long("lAccNo")
        : Has("lAccountNo") ? Long("lAccountNo")
        : null;

    /// <summary>The "Device-Id" header; empty when there is none.</summary>
    public string Device => device;

    /// <summary>The numeric address that the request came from.</summary>
    public string Sender => sender;

    internal byte[] Fingerprint => field ??= SHA256.HashData(Encoding.UTF8.GetBytes($"{world}/{name}{query}"));

    /// <summary>A whole number in one of the rows.</summary>
    public static long Number(JsonNode? row, string key) =>
        long.TryParse(KQ_JSONCtrl.GetString(row, key), CultureInfo.InvariantCulture, out long number)
            ? number
            : throw Malformed(key);

    public static float Float(JsonNode? row, string key) =>
        float.TryParse(KQ_JSONCtrl.GetString(row, key), CultureInfo.InvariantCulture, out float number)
        && float.IsFinite(number)
            ? number
            : throw Malformed(key);

    /// <summary>The account's ledger, whose entries name this call as their reason.</summary>
    public Ledger LedgerOf(long account) => new(service, account, name);

    public string Text(string parameter, int longest = LongestText)
    {
        if (parameters.TryGetValue(parameter, out var value) && value is [{ } text])
            return text.Length <= longest ? text : throw Malformed(parameter);

        // Not the caller's fault but the handler's.
        if (CallTable.Find(name) != null && !Has(parameter))
            throw new InvalidOperationException($"{name} has no parameter \"{parameter}\".");
        throw Malformed(parameter);
    }

    public byte Byte(string parameter) => Number<byte>(parameter);

    public int Int(string parameter) => Number<int>(parameter);

    public long Long(string parameter) => Number<long>(parameter);

    /// <summary>Whole numbers with commas between them.</summary>
    public long[] Longs(string parameter, int longest = LongestText) =>
        Array.ConvertAll(Text(parameter, longest).Split(','), text =>
            long.TryParse(text, CultureInfo.InvariantCulture, out long number) ? number : throw new Refusal()
        );

    public float Float(string parameter) =>
        Number<float>(parameter) is var number && float.IsFinite(number) ? number : throw Malformed(parameter);

    /// <summary>The rows of the "DATA" parameter. Their values are plain text.</summary>
    /// <param name="most">As many as the game can have to send.</param>
    public IReadOnlyList<JsonNode> Rows(int most = MostRows) =>
        (rows ??= ParseRows(Text("DATA", int.MaxValue))).Count <= most ? rows : throw Malformed("DATA");

    /// <summary>
    /// Answers each row by itself: one that is refused is undone and gets its result, and the others stand.
    /// </summary>
    public Reply EachRow(Func<JsonNode, Reply> answer) =>
        Reply.List(
            Rows()
                .Select(row =>
                {
                    try
                    {
                        return Db.InTransaction(() => answer(row));
                    }
                    catch (Refusal refusal) when (refusal.Complaint == null)
                    {
                        return refusal.ToReply();
                    }
                })
        );

    /// <summary>For the log: the address, without what would let a reader pass for the player.</summary>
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

    internal Reply Refuse(Refusal refusal)
    {
        if (refusal.Complaint != null)
            service.Post(() => Log.Warning($"The request {this} is turned away: {refusal.Complaint}"));
        return refusal.ToReply();
    }

    private bool Has(string parameter) =>
        CallTable.Find(name) is { } call && CallTable.ParametersOf(call).Contains(parameter);

    private static Refusal Malformed(string what) =>
        Refusal.BadRequest($"\"{what}\" is missing, unreadable or too long.");

    // Rows are flat, so counting brackets bounds the work before any of it is done.
    private static IReadOnlyList<JsonNode> ParseRows(string text)
    {
        try
        {
            return
                text.AsSpan().Count('{') + text.AsSpan().Count('[') <= MostRows + 1
                && JsonNode.Parse(text) is { Kind: JsonKind.Array, Count: <= MostRows } parsed
                ? [.. parsed]
                : throw Malformed("DATA");
        }
        catch (InvalidDataException)
        {
            throw Malformed("DATA");
        }
    }

    private T Number<T>(string parameter)
        where T : IParsable<T> =>
        T.TryParse(Text(parameter), CultureInfo.InvariantCulture, out var number) ? number : throw Malformed(parameter);
}
