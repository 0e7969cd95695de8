namespace Orvane.Service;

/// <summary>One direction of a connection while <see cref="FaultInjection.Delay"/> is set: it holds messages back, in their
/// order.</summary>
internal sealed class LatencyQueue(LocalService service)
{
    private readonly Queue<Action> held = [];

    public bool IsSlow => service.FaultInjection.Delay > TimeSpan.Zero || held.Count > 0;

    // A timer lets go of the oldest message, whichever it was set for.
    public void Hold(Action delivery)
    {
        held.Enqueue(delivery);
        service.Clock.After((service.FaultInjection.Delay + service.FaultInjection.Jitter * LocalRandom.Range(-1f, 1f)) / 2,
            () => held.Dequeue()());
    }
}
