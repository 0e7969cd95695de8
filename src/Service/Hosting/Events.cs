namespace Orvane.Service;

/// <summary>
/// Marks <c>static void Handler(LevelGained gain)</c> as a listener to the event that its parameter names. It runs
/// inside the transaction that raised the event.
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class EventListenerAttribute : Attribute;

/// <summary>Lets a feature act on what another one does. Any record can be an event.</summary>
public static class Events
{
    public static void Raise<T>(T happening)
    {
        foreach (var listener in Listeners<T>.All)
            listener(happening);
    }

    /// <summary>
    /// For the clock's events: a listener that fails is undone and logged, and keeps nobody else from their turn.
    /// </summary>
    internal static void RaiseIsolated<T>(LocalService service, T happening)
        where T : notnull
    {
        service.Setup.Witness?.Invoke(happening);
        foreach (var listener in Listeners<T>.All)
            SafeCall.Run(() => service.Db.InTransaction(() => listener(happening)), $"listener to {typeof(T).Name}");
    }

    private static class Listeners<T>
    {
        public static readonly Action<T>[] All =
        [
            .. AttributeScanner
                .Methods<EventListenerAttribute>()
                .Where(found => found.Method.GetParameters()[0].ParameterType == typeof(T))
                .Select(found => found.Method.CreateDelegate<Action<T>>()),
        ];
    }
}
