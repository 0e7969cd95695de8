namespace Orvane.Scenarios;

public sealed partial class Scenario
{
    /// <summary>
    /// Moves the clocks of the service and of all players forward. Without this call they advance only with the frames.
    /// </summary>
    public void AdvanceClock(TimeSpan span)
    {
        Service.AdvanceClock(span);
        foreach (var player in players)
        {
            player.InGame(() => Time.DeviceNow += span);
            player.Account.SetServerDateNow(Service.Now);
        }
    }

    /// <summary>Moves all clocks forward to the next occurrence of this time of day.</summary>
    public void AdvanceClockTo(int hour, int minute = 0) =>
        AdvanceClock(new TimeOnly(hour, minute) - TimeOnly.FromDateTime(Service.Now));
}
