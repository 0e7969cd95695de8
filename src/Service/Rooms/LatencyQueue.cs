namespace Orvane.Service;

/// <summary>
/// Delays the messages of one direction of a connection by <see cref="FaultInjection.Delay"/>, and keeps their order.
/// </summary>
internal sealed class LatencyQueue(LocalService service)
{
    private readonly Queue<Action> held = [];

    public bool IsSlow => service.FaultInjection.Delay > TimeSpan.Zero || held.Count > 0;

    // A timer lets go of the oldest message, whichever it was set for.
    public void Hold(Action delivery)
    {
        held.Enqueue(delivery);
        service.Clock.After(
            (service.FaultInjection.Delay + service.FaultInjection.Jitter * LocalRandom.Range(-1f, 1f)) / 2,
            () => held.Dequeue()()
        );
    }
}
