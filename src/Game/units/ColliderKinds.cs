namespace Orvane.Game;

/// <summary>Directions in which a hit can push a unit.</summary>
public enum KQ_PushDIR
{
    None,

    /// <summary>Where the attacker is looking.</summary>
    Attacker,

    /// <summary>Backwards, as seen by the hit unit.</summary>
    Defender,

    /// <summary>Straight away from the attacker.</summary>
    Radiate,
    Count,
}

/// <summary>Tells how the triggers of a level see a unit.</summary>
public enum KQ_TriggerUnitType
{
    None,

    /// <summary>Hero of this client's player.</summary>
    Main,

    /// <summary>Hero of another player.</summary>
    Char,
    Count,
}

public enum KQ_AreaType
{
    None,
    Fall,
    Wall,
    Count,
}

/// <summary>Tells whether a fall area bends pushes towards one of its sides or towards both.</summary>
public enum KQ_SideForceType
{
    None,
    OneDIR,
    TwoDIR,
    Count,
}
