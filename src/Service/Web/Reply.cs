namespace Orvane.Service;

/// <summary>
/// A row of a reply: <c>new ReplyRow { ["Type"] = type, ["Count"] = 5 }</c>. Columns with the value null are left out.
/// </summary>
public sealed class ReplyRow
{
    public ReplyRow() => Node = JsonNode.Object();

    /// <summary>Creates a row from the JSON that a record of the game has written with <c>ToJSON</c>.</summary>
    public ReplyRow(JsonNode encoded) => Node = encoded;

    /// <summary>The row as JSON. A record of the game can read it with <c>FromJSON</c>.</summary>
    public JsonNode Node { get; }

    /// <summary>Sets a column. Booleans are sent as 1 and 0, and enum values as their numbers.</summary>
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
/// The reply to a web call. It has the member "result", which is 0 if the service could handle the request, and then
/// numbered tables. The first row of "table0" normally has the "Result" of the call itself, such as an error code.
/// </summary>
public sealed class Reply
{
    private readonly JsonNode root = JsonNode.Object();

    /// <summary>Creates the reply to a successful call.</summary>
    /// <param name="head">Further columns for the row with the "Result".</param>
    public Reply(ReplyRow? head = null)
        : this(envelopeResult: 0) => AddResult(0, head);

    private Reply(long envelopeResult) => KQ_JSONCtrl.Set(root, "result", envelopeResult);

    /// <summary>
    /// Creates a reply with another result than 0, without rolling back the changes of the call. The result can be a
    /// status, or a failure that costs something, such as a failed upgrade. To refuse a call, throw a
    /// <see cref="Refusal"/>.
    /// </summary>
    public static Reply CreateWithResult(int result, ReplyRow? head = null) =>
        CreateWithoutResult().AddResult(result, head);

    /// <summary>Creates a reply without tables, for calls that have data in "table0".</summary>
    public static Reply CreateWithoutResult() => new(envelopeResult: 0);

    /// <summary>Creates the reply to a call that has sent a list of rows. It contains one reply for each row.</summary>
    public static Reply CreateList(params IEnumerable<Reply> replies)
    {
        var list = CreateWithoutResult();
        list.root["DATA"] = JsonNode.Array(replies.Select(reply => reply.root));
        return list;
    }

    /// <summary>Adds the next numbered table, and returns this reply.</summary>
    public Reply AddTable(params IEnumerable<ReplyRow> rows)
    {
        // The first member is "result", and all others are tables.
        int tableNumber = root.Count - 1;
        root[$"table{tableNumber}"] = JsonNode.Array(rows.Select(row => row.Node));
        return this;
    }

    public override string ToString() => root.ToString();

    /// <summary>
    /// Creates the reply to a request that the service could not handle. The client asks the player whether to try
    /// again.
    /// </summary>
    internal static Reply Failure() => new(envelopeResult: -1);

    private Reply AddResult(int result, ReplyRow? head)
    {
        head ??= new ReplyRow();
        head["Result"] = result;
        return AddTable(head);
    }
}
