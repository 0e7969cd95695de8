namespace Orvane.Service;

/// <summary>
/// Marks <c>static void Handler(LevelGained gain)</c> as a listener to the event <c>LevelGained</c>. The listener runs
/// in the transaction that raised the event.
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class EventListenerAttribute : Attribute;

/// <summary>
/// Calls the listeners to an event, so that features can react to each other. Any record can be an event.
/// </summary>
public static class Events
{
    /// <summary>
    /// Calls all listeners. If one of them throws, the others are not called, and the caller fails too.
    /// </summary>
    public static void Raise<T>(T eventData)
    {
        foreach (var listener in Listeners<T>.All)
            listener(eventData);
    }

    /// <summary>
    /// Calls each listener in a transaction of its own. If one of them fails, its changes are rolled back, the error is
    /// logged, and the others are still called. Resets and other events of the clock are raised like this.
    /// </summary>
    internal static void RaiseIsolated<T>(LocalService service, T eventData)
        where T : notnull
    {
        service.Setup.EventObserver?.Invoke(eventData);
        foreach (var listener in Listeners<T>.All)
            SafeCall.Run(() => service.Db.InTransaction(() => listener(eventData)), $"listener to {typeof(T).Name}");
    }

    private static class Listeners<T>
    {
        public static readonly Action<T>[] All =
        [
            .. AttributeScanner
                .FindMethods<EventListenerAttribute>()
                .Where(found => found.Method.GetParameters()[0].ParameterType == typeof(T))
                .Select(found => found.Method.CreateDelegate<Action<T>>()),
        ];
    }
}
