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
/// A value of a JSON document: an object, an array or a scalar, which is always a text. Objects keep the order of their
/// members. A member or element that does not exist is null, so that accesses can be chained:
/// <c>reply["table0"]?[0]?["Result"]</c>.
/// </summary>
public sealed class JsonNode : IEnumerable<JsonNode>
{
    // The elements of an array or the values of an object. Null in a scalar.
    private readonly List<JsonNode>? children;

    // The names of an object's members, in the order of its children. Null in an array or scalar. Several rows of a
    // file can share one table of names, until a row adds or removes a member.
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

    /// <summary>The text of a scalar. Empty if this is an object or array.</summary>
    public string Text { get; }

    /// <summary>Number of members or elements. 0 if this is a scalar.</summary>
    public int Count => children?.Count ?? 0;

    /// <summary>
    /// Called with the name of each member that is read. Shows which columns of a table or reply the game needs.
    /// </summary>
    public Action<string>? OnMemberRead { get; set; }

    /// <summary>The members of an object, in their order. Empty if this is an array or scalar.</summary>
    public IEnumerable<KeyValuePair<string, JsonNode>> Members => names?.Keys.Zip(children!, KeyValuePair.Create) ?? [];

    /// <summary>
    /// A member of an object, or null if there is none with this name. A new member is added at the end. Assigning null
    /// removes the member.
    /// </summary>
    public JsonNode? this[string name]
    {
        get
        {
            OnMemberRead?.Invoke(name);
            return this[IndexOf(name)];
        }
        set
        {
            if (value == null)
            {
                Remove(name);
                return;
            }

            var index = IndexOf(name);
            if (index >= 0)
            {
                children![index] = value;
            }
            else
            {
                GetOwnNames().Add(name, true);
                children!.Add(value);
            }
        }
    }

    /// <summary>An element or member by its index, or null if the index is out of range.</summary>
    public JsonNode? this[int index] => index >= 0 && index < Count ? children![index] : null;

    public static JsonNode Object(int capacity = 0) => new("", new(capacity), new(capacity));

    public static JsonNode Array(params IEnumerable<JsonNode> elements) => new("", [.. elements], names: null);

    public static JsonNode Scalar(string text) => new(text, children: null, names: null);

    /// <summary>Reads a document. Returns null if the text does not begin with an object or array.</summary>
    /// <exception cref="InvalidDataException">The text begins like a document but is wrong or incomplete.</exception>
    public static JsonNode? Parse(string? text) => JsonText.Parse(text);

    public void Add(JsonNode element)
    {
        if (Kind != JsonKind.Array)
            throw new InvalidOperationException($"A {Kind} has no elements.");

        children!.Add(element);
    }

    /// <summary>Removes a member of an object. Returns false if there is none with this name.</summary>
    public bool Remove(string name)
    {
        var index = IndexOf(name);
        if (index < 0)
            return false;

        GetOwnNames().RemoveAt(index);
        children!.RemoveAt(index);
        return true;
    }

    /// <summary>Returns the elements of a member that is an array. Empty if there is no such member.</summary>
    public IReadOnlyList<JsonNode> Rows(string name)
    {
        var member = this[name];
        return member is { Kind: JsonKind.Array } ? member.children! : [];
    }

    /// <summary>Enumerates the elements of an array or the values of an object.</summary>
    public IEnumerator<JsonNode> GetEnumerator() => (children ?? Enumerable.Empty<JsonNode>()).GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    /// <summary>Returns the value as JSON text without spaces. All scalars become strings.</summary>
    public override string ToString() => JsonText.Print(this);

    /// <summary>Creates an object from names and values. If a name is repeated, the last value counts.</summary>
    /// <param name="values">The values of the members, in the same order.</param>
    /// <param name="previousRow">Another object of the file, which often has the same names. Null if there is
    /// none.</param>
    internal static JsonNode Object(ReadOnlySpan<string> memberNames, List<JsonNode> values, JsonNode? previousRow)
    {
        // PERF: rows with the same names share one table of names. Separate tables would need most of the memory of a
        // large file, and most of the time to open it.
        if (previousRow != null && previousRow.HasNames(memberNames))
        {
            previousRow.sharesNames = true;
            return new JsonNode("", values, previousRow.names) { sharesNames = true };
        }

        var node = Object(values.Count);
        for (var i = 0; i < values.Count; i++)
            node[memberNames[i]] = values[i];

        return node;
    }

    private int IndexOf(string name) => names?.IndexOf(name) ?? -1;

    /// <summary>Returns whether the object has exactly these member names, in this order.</summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private bool HasNames(ReadOnlySpan<string> others)
    {
        if (names == null || names.Count != others.Length)
            return false;

        for (var i = 0; i < others.Length; i++)
        {
            if (names.GetAt(i).Key != others[i])
                return false;
        }

        return true;
    }

    /// <summary>Returns the table of names for changing it. If other objects share it, copies it first.</summary>
    private OrderedDictionary<string, bool> GetOwnNames()
    {
        if (sharesNames)
        {
            names = new OrderedDictionary<string, bool>(names!);
            sharesNames = false;
        }

        return names ?? throw new InvalidOperationException($"A {Kind} has no members.");
    }
}
