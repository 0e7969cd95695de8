namespace Orvane.Game;

/// <summary>The unit rows of a real-time raid's bosses, in the order in which they come.</summary>
public enum KQ_RealTimeRaidBossID
{
    first = 5003,
    second = 5002,
    third = 5001,
    last = 10001,
}
