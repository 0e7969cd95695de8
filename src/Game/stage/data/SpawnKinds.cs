namespace Orvane.Game;

/// <summary>Whether a spawn position is absolute or relative to a host.</summary>
public enum KQ_PositionType : byte
{
    world = 0,
    local = 1,
}

/// <summary>How a spawned unit may move.</summary>
public enum KQ_SpawnType : byte
{
    Fixed = 0,
    Turret = 1,
    Moveable = 2,
}

/// <summary>The role of a spawned unit in its level.</summary>
public enum KQ_Squad : byte
{
    None = 0,
    Boss = 1,
    Gate = 2,
}
