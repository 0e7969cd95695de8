namespace Orvane.Game;

/// <summary>
/// Groups the rows of a table by a key, for example the steps of a message by the id of the message. Within a group,
/// the rows keep the order of the table. Each client has its own index.
/// </summary>
internal sealed class RowIndex<TKey, TRow>
    where TKey : notnull
{
    private readonly OrderedDictionary<TKey, List<TRow>> lists = [];

    public static OrderedDictionary<TKey, List<TRow>> Lists => Client.State<RowIndex<TKey, TRow>>().lists;

    public static void Add(TKey key, TRow row)
    {
        Lists.TryAdd(key, []);
        Lists[key].Add(row);
    }
}
