namespace Orvane.Service;

/// <summary>A row of a reply: <c>new Row { ["Type"] = type, ["Count"] = 5 }</c>. Null values are left out.</summary>
public sealed class Row
{
    internal JsonNode Node { get; } = JsonNode.Object();

    /// <summary>Flags travel as 1 and 0, enumerations as their numbers.</summary>
    public object? this[string key]
    {
        set => KQ_JSONCtrl.SetData(Node, key, value switch
        {
            null => null,
            bool flag => flag ? "1" : "0",
            Enum choice => choice.ToString("D"),
            _ => FieldText.Of(value),
        });
    }
}

/// <summary>The one writer of replies: "result", then "table0" with the call's own "Result", then the numbered tables.</summary>
public sealed class Reply
{
    private readonly JsonNode root = JsonNode.Object();

    /// <param name="result">The call's own status.</param>
    /// <param name="head">Further members of the row that carries it.</param>
    public Reply(int result = 0, Row? head = null)
        : this(envelopeResult: 0)
    {
        head ??= new Row();
        head["Result"] = result;
        Table(head);
    }

    private Reply(long envelopeResult) => KQ_JSONCtrl.Set(root, "result", envelopeResult);

    /// <summary>A reply without tables so far, for calls whose "table0" holds data.</summary>
    public static Reply Bare() => new(envelopeResult: 0);

    /// <summary>The request itself could not be served; the client offers to try again.</summary>
    public static Reply Failure() => new(envelopeResult: -1);

    /// <summary>The answer to a list of rows: one reply each, under "DATA".</summary>
    public static Reply List(params IEnumerable<Reply> replies)
    {
        var list = Bare();
        list.root["DATA"] = JsonNode.Array(replies.Select(reply => reply.root));
        return list;
    }

    /// <summary>Adds the next numbered table.</summary>
    public Reply Table(params IEnumerable<Row> rows)
    {
        root[$"table{root.Count - 1}"] = JsonNode.Array(rows.Select(row => row.Node));
        return this;
    }

    public override string ToString() => root.ToString();
}

/// <summary>Thrown by a handler to undo whatever it has changed and send this reply instead.</summary>
public sealed class Refusal(Reply reply) : Exception
{
    public Refusal(int result)
        : this(new Reply(result))
    {
    }

    public Reply Reply { get; } = reply;
}
