using System.Collections;
using System.Runtime.CompilerServices;

namespace Orvane.Wire;

public enum JsonKind : byte
{
    Scalar,
    Object,
    Array,
}

/// <summary>
/// One node of a JSON document. Objects keep the order of their members, every scalar is text, and whatever is missing
/// reads as null, so that look-ups chain: <c>reply["table0"]?[0]?["Result"]</c>.
/// </summary>
public sealed class JsonNode : IEnumerable<JsonNode>
{
    private readonly List<JsonNode>? children;

    // The names of an object's members, in the order of its children. Rows read from a file share them until one
    // changes its own.
    private OrderedDictionary<string, bool>? names;
    private bool sharesNames;

    private JsonNode(string text, List<JsonNode>? children, OrderedDictionary<string, bool>? names)
    {
        Text = text;
        this.children = children;
        this.names = names;
    }

    public JsonKind Kind =>
        names != null ? JsonKind.Object
        : children != null ? JsonKind.Array
        : JsonKind.Scalar;

    /// <summary>The text of a scalar; empty for an object or array.</summary>
    public string Text { get; }

    /// <summary>The number of members or elements; 0 for a scalar.</summary>
    public int Count => children?.Count ?? 0;

    /// <summary>
    /// Hears every name that is looked up. The content tool learns from it which columns the game reads.
    /// </summary>
    public Action<string>? Asked { get; set; }

    public IEnumerable<KeyValuePair<string, JsonNode>> Members => names?.Keys.Zip(children!, KeyValuePair.Create) ?? [];

    /// <summary>
    /// A member by name. Setting replaces it in place or adds it at the end; setting null removes it.
    /// </summary>
    public JsonNode? this[string name]
    {
        get
        {
            Asked?.Invoke(name);
            return this[PlaceOf(name)];
        }
        set
        {
            if (value == null)
            {
                Remove(name);
            }
            else if (PlaceOf(name) is >= 0 and var place)
            {
                children![place] = value;
            }
            else
            {
                OwnNames().Add(name, true);
                children!.Add(value);
            }
        }
    }

    /// <summary>An element or member by position.</summary>
    public JsonNode? this[int position] => (uint)position < (uint)Count ? children![position] : null;

    public static JsonNode Object(int capacity = 0) => new("", new(capacity), new(capacity));

    public static JsonNode Array(params IEnumerable<JsonNode> elements) => new("", [.. elements], null);

    public static JsonNode Scalar(string text) => new(text, null, null);

    /// <summary>Reads a document; null when the text holds no object or array.</summary>
    /// <exception cref="InvalidDataException">The text begins a document but is malformed or cut off.</exception>
    public static JsonNode? Parse(string? text) => JsonText.Parse(text);

    public void Add(JsonNode element) =>
        (Kind == JsonKind.Array ? children! : throw new InvalidOperationException($"A {Kind} has no elements.")).Add(
            element
        );

    public bool Remove(string name)
    {
        var place = PlaceOf(name);
        if (place >= 0)
        {
            OwnNames().RemoveAt(place);
            children!.RemoveAt(place);
        }

        return place >= 0;
    }

    /// <summary>The elements of the array member <paramref name="name"/>; none when it is missing.</summary>
    public IReadOnlyList<JsonNode> Rows(string name) =>
        this[name] is { Kind: JsonKind.Array } rows ? rows.children! : [];

    /// <summary>Walks the elements of an array or the values of an object.</summary>
    public IEnumerator<JsonNode> GetEnumerator() => (children ?? Enumerable.Empty<JsonNode>()).GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    /// <summary>The node as compact JSON text, every scalar a string.</summary>
    public override string ToString() => JsonText.Print(this);

    /// <summary>An object of these members; a repeated name replaces the earlier one.</summary>
    internal static JsonNode Object(ReadOnlySpan<string> memberNames, List<JsonNode> values, JsonNode? neighbour)
    {
        // PERF: a table of names for every row would be most of a big file's memory, and of the time to open it.
        if (neighbour != null && neighbour.HasNames(memberNames))
        {
            neighbour.sharesNames = true;
            return new JsonNode("", values, neighbour.names) { sharesNames = true };
        }

        var node = Object(values.Count);
        for (var i = 0; i < values.Count; i++)
            node[memberNames[i]] = values[i];

        return node;
    }

    private int PlaceOf(string name) => names?.IndexOf(name) ?? -1;

    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private bool HasNames(ReadOnlySpan<string> others)
    {
        var same = names?.Count == others.Length;
        for (var i = 0; same && i < others.Length; i++)
            same = names!.GetAt(i).Key == others[i];

        return same;
    }

    private OrderedDictionary<string, bool> OwnNames()
    {
        if (sharesNames)
            (names, sharesNames) = (new(names!), false);

        return names ?? throw new InvalidOperationException($"A {Kind} has no members.");
    }
}
