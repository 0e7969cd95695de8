namespace Orvane.Service;

/// <summary>A row of a reply: <c>new Row { ["Type"] = type, ["Count"] = 5 }</c>. Null values are left out.</summary>
public sealed class ReplyRow
{
    public ReplyRow() => Node = JsonNode.Object();

    /// <summary>Begins with what a record of the game wrote with its <c>ToJSON</c>.</summary>
    public ReplyRow(JsonNode encoded) => Node = encoded;

    /// <summary>As the client gets it, and as a record's <c>FromJSON</c> reads it.</summary>
    public JsonNode Node { get; }

    /// <summary>Flags travel as 1 and 0, enumerations as their numbers.</summary>
    public object? this[string key]
    {
        set =>
            KQ_JSONCtrl.SetData(
                Node,
                key,
                value switch
                {
                    null => null,
                    bool flag => flag ? "1" : "0",
                    Enum choice => choice.ToString("D"),
                    _ => FieldText.Format(value),
                }
            );
    }
}

/// <summary>
/// The one writer of replies: "result", then "table0" with the call's own "Result", then the numbered tables.
/// </summary>
public sealed class Reply
{
    private readonly JsonNode root = JsonNode.Object();

    /// <summary>Success.</summary>
    /// <param name="head">Further members of the row that carries the "Result".</param>
    public Reply(ReplyRow? head = null)
        : this(envelopeResult: 0) => Head(0, head);

    private Reply(long envelopeResult) => KQ_JSONCtrl.Set(root, "result", envelopeResult);

    /// <summary>
    /// Another result than 0 for a call whose changes stand: a status, or a failure that has been paid for. To say no,
    /// throw a <see cref="Refusal"/>.
    /// </summary>
    public static Reply CreateWithResult(int result, ReplyRow? head = null) => CreateWithoutResult().Head(result, head);

    /// <summary>A reply without tables so far, for calls whose "table0" holds data.</summary>
    public static Reply CreateWithoutResult() => new(envelopeResult: 0);

    /// <summary>The answer to a list of rows: one reply each, under "DATA".</summary>
    public static Reply List(params IEnumerable<Reply> replies)
    {
        var list = CreateWithoutResult();
        list.root["DATA"] = JsonNode.Array(replies.Select(reply => reply.root));
        return list;
    }

    /// <summary>Adds the next numbered table.</summary>
    public Reply AddTable(params IEnumerable<ReplyRow> rows)
    {
        root[$"table{root.Count - 1}"] = JsonNode.Array(rows.Select(row => row.Node));
        return this;
    }

    public override string ToString() => root.ToString();

    /// <summary>The request itself could not be served; the client offers to try again.</summary>
    internal static Reply Failure() => new(envelopeResult: -1);

    private Reply Head(int result, ReplyRow? head)
    {
        head ??= new ReplyRow();
        head["Result"] = result;
        return AddTable(head);
    }
}
