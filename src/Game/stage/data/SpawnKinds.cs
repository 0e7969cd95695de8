namespace Orvane.Game;

/// <summary>Space of a spawn position: the whole level, or relative to the object that has caused the spawn.</summary>
public enum KQ_PositionType : byte
{
    world = 0,
    local = 1,
}

/// <summary>Ways in which a spawned unit can move.</summary>
public enum KQ_SpawnType : byte
{
    Fixed = 0,
    Turret = 1,
    Moveable = 2,
}

/// <summary>Role of a spawned unit in its level.</summary>
public enum KQ_Squad : byte
{
    None = 0,
    Boss = 1,
    Gate = 2,
}
