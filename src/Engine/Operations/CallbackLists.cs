using System.Buffers;

namespace Orvane.Engine;

public static class CallbackLists
{
    /// <summary>
    /// Runs all callbacks of the list in order. The callbacks may change the list: those that they add don't run yet,
    /// and those that they remove still do.
    /// </summary>
    public static void Run(this List<Callback>? callbacks)
    {
        if (callbacks == null || callbacks.Count == 0)
            return;

        // PERF: A rented array costs no new memory for each click.
        int count = callbacks.Count;
        var callbacksToRun = ArrayPool<Callback>.Shared.Rent(count);
        callbacks.CopyTo(callbacksToRun);
        callbacks.RemoveAll(static callback => callback is { Once: true });
        for (int i = 0; i < count; i++)
            callbacksToRun[i]?.Run();
        ArrayPool<Callback>.Shared.Return(callbacksToRun, clearArray: true);
    }
}
