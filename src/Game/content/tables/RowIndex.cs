namespace Orvane.Game;

/// <summary>
/// One client's rows of a table, sorted into lists by a key; each list keeps the order in which its rows came.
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
