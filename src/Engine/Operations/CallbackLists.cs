using System.Buffers;

namespace Orvane.Engine;

public static class CallbackLists
{
    /// <summary>Runs, in order, those that the list holds now: the callbacks are free to change it.</summary>
    public static void Run(this List<Callback>? callbacks)
    {
        if (callbacks is not { Count: > 0 and var count })
            return;
        var due = ArrayPool<Callback>.Shared.Rent(count);
        callbacks.CopyTo(due);
        callbacks.RemoveAll(static callback => callback is { Once: true });
        for (int i = 0; i < count; i++)
            due[i]?.Run();
        ArrayPool<Callback>.Shared.Return(due, clearArray: true);
    }
}
