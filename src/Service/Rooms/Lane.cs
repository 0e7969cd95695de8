namespace Orvane.Service;

/// <summary>One direction of a connection while <see cref="Switches.Delay"/> is set: it holds messages back, in their order.</summary>
internal sealed class Lane(LocalService service)
{
    private readonly Queue<Action> held = [];

    public bool IsSlow => service.Switches.Delay > TimeSpan.Zero || held.Count > 0;

    // A timer lets go of the oldest message, whichever it was set for.
    public void Hold(Action delivery)
    {
        held.Enqueue(delivery);
        service.Clock.After((service.Switches.Delay + service.Switches.Jitter * Chance.Range(-1f, 1f)) / 2, () => held.Dequeue()());
    }
}
