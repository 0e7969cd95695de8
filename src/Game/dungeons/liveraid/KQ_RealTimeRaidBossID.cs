namespace Orvane.Game;

/// <summary>Unit ids of the bosses of a live raid, in the order in which they appear.</summary>
public enum KQ_RealTimeRaidBossID
{
    first = 5003,
    second = 5002,
    third = 5001,
    last = 10001,
}
