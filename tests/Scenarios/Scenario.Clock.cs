namespace Orvane.Scenarios;

public sealed partial class Scenario
{
    /// <summary>Moves the service's clock and every player's with it. Otherwise both run with the frames.</summary>
    public void Advance(TimeSpan span)
    {
        Service.Advance(span);
        foreach (var player in players)
        {
            player.Ask(() => Time.DeviceNow += span);
            player.Account.SetServerDateNow(Service.Now);
        }
    }

    /// <summary>To the next time of day.</summary>
    public void AdvanceTo(int hour, int minute = 0) =>
        Advance(new TimeOnly(hour, minute) - TimeOnly.FromDateTime(Service.Now));
}
