using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using Microsoft.AspNetCore.WebUtilities;
using Microsoft.Extensions.Primitives;

namespace Orvane.Service;

/// <summary>One request, as its handler sees it. Asking for a parameter that is missing or unreadable fails the request.</summary>
public sealed class WebCall(LocalService service, int world, string name, string query, string device, string sender)
{
    private readonly Dictionary<string, StringValues> parameters = QueryHelpers.ParseQuery(query);

    public LocalService Service => service;

    public Database Db => service.Db;

    /// <summary>The server's clock when the request came in, in whole seconds.</summary>
    public DateTime Now { get; } = service.Now;

    /// <summary>Which server of the list was called, from 1.</summary>
    public int World => world;

    public string Name => name;

    /// <summary>The "Device-Id" header; empty when there is none.</summary>
    public string Device => device;

    /// <summary>The numeric address that the request came from.</summary>
    public string Sender => sender;

    internal byte[] Fingerprint => field ??= SHA256.HashData(Encoding.UTF8.GetBytes($"{world}/{name}{query}"));

    public string Text(string parameter) =>
        parameters.TryGetValue(parameter, out var value) && value is [{ } text] ? text : throw Malformed();

    public byte Byte(string parameter) => Number<byte>(parameter);

    public int Int(string parameter) => Number<int>(parameter);

    public long Long(string parameter) => Number<long>(parameter);

    public float Float(string parameter) => Number<float>(parameter) is var number && float.IsFinite(number) ? number : throw Malformed();

    /// <summary>The rows of the "DATA" parameter. Their values are plain text.</summary>
    public IReadOnlyList<JsonNode> Rows()
    {
        try
        {
            return JsonNode.Parse(Text("DATA")) is { Kind: JsonKind.Array } rows ? [.. rows] : throw Malformed();
        }
        catch (InvalidDataException)
        {
            throw Malformed();
        }
    }

    /// <summary>A whole number in one of those rows.</summary>
    public static long Number(JsonNode? row, string key) =>
        long.TryParse(KQ_JSONCtrl.GetString(row, key), out long number) ? number : throw Malformed();

    private static Refusal Malformed() => new(Reply.Failure());

    private T Number<T>(string parameter)
        where T : IParsable<T> => T.TryParse(Text(parameter), CultureInfo.InvariantCulture, out var number) ? number : throw Malformed();
}
