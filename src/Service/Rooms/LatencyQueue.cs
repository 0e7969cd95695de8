namespace Orvane.Service;

/// <summary>
/// Simulates a slow connection for tests: delays the messages of one direction by half of
/// <see cref="FaultInjection.Delay"/>, and keeps their order.
/// </summary>
internal sealed class LatencyQueue(LocalService service)
{
    private readonly Queue<Action> waitingDeliveries = [];

    /// <summary>
    /// True while messages have to go through this queue. That is also the case after the delay has been switched off,
    /// until the earlier messages have been delivered.
    /// </summary>
    public bool IsActive => service.FaultInjection.Delay > TimeSpan.Zero || waitingDeliveries.Count > 0;

    /// <summary>
    /// Delivers a message after the delay. With jitter, a later message can be due first. So each timer delivers the
    /// oldest waiting message, and not its own.
    /// </summary>
    public void Enqueue(Action deliver)
    {
        waitingDeliveries.Enqueue(deliver);
        var jitter = service.FaultInjection.Jitter * LocalRandom.Range(-1f, 1f);
        var delay = (service.FaultInjection.Delay + jitter) / 2;
        service.Clock.After(delay, () => waitingDeliveries.Dequeue().Invoke());
    }
}
