using System.Collections;

namespace Orvane.Wire;

public enum JsonKind : byte
{
    Scalar,
    Object,
    Array,
}

/// <summary>
/// One node of a JSON document. Objects keep the order of their members, every scalar is text, and whatever is missing reads as
/// null, so that look-ups chain: <c>reply["table0"]?[0]?["Result"]</c>.
/// </summary>
public sealed class JsonNode : IEnumerable<JsonNode>
{
    private readonly OrderedDictionary<string, JsonNode>? members;
    private readonly List<JsonNode>? elements;

    private JsonNode(string text, OrderedDictionary<string, JsonNode>? members, List<JsonNode>? elements)
    {
        Text = text;
        this.members = members;
        this.elements = elements;
    }

    public JsonKind Kind => members != null ? JsonKind.Object : elements != null ? JsonKind.Array : JsonKind.Scalar;

    /// <summary>The text of a scalar; empty for an object or array.</summary>
    public string Text { get; }

    /// <summary>The number of members or elements; 0 for a scalar.</summary>
    public int Count => members?.Count ?? elements?.Count ?? 0;

    /// <summary>Hears every name that is looked up. The content tool learns from it which columns the game reads.</summary>
    public Action<string>? Asked { get; set; }

    public IEnumerable<KeyValuePair<string, JsonNode>> Members => members ?? Enumerable.Empty<KeyValuePair<string, JsonNode>>();

    /// <summary>A member by name. Setting replaces it in place or adds it at the end; setting null removes it.</summary>
    public JsonNode? this[string name]
    {
        get
        {
            Asked?.Invoke(name);
            return members != null && members.TryGetValue(name, out var member) ? member : null;
        }
        set
        {
            if (value == null)
            {
                Remove(name);
                return;
            }

            (members ?? throw new InvalidOperationException($"Only an object has members; \"{name}\" was set on a {Kind}."))[name] = value;
        }
    }

    /// <summary>An element or member by position.</summary>
    public JsonNode? this[int position] => (uint)position >= (uint)Count ? null : elements?[position] ?? members!.GetAt(position).Value;

    public static JsonNode Object(int capacity = 0) => new("", new(capacity), null);

    public static JsonNode Array(params IEnumerable<JsonNode> elements) => new("", null, [.. elements]);

    public static JsonNode Scalar(string text) => new(text, null, null);

    /// <summary>Reads a document; null when the text holds no object or array.</summary>
    /// <exception cref="InvalidDataException">The text begins a document but is malformed or cut off.</exception>
    public static JsonNode? Parse(string? text) => JsonText.Parse(text);

    public void Add(JsonNode element) =>
        (elements ?? throw new InvalidOperationException($"Only an array has elements; one was added to a {Kind}.")).Add(element);

    public bool Remove(string name) => members?.Remove(name) ?? false;

    /// <summary>The elements of the array member <paramref name="name"/>; none when it is missing.</summary>
    public IReadOnlyList<JsonNode> Rows(string name) => this[name]?.elements ?? (IReadOnlyList<JsonNode>)[];

    /// <summary>Walks the elements of an array or the values of an object.</summary>
    public IEnumerator<JsonNode> GetEnumerator() => (elements ?? members?.Values ?? Enumerable.Empty<JsonNode>()).GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    /// <summary>The node as compact JSON text, every scalar a string.</summary>
    public override string ToString() => JsonText.Print(this);
}
