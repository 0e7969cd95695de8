namespace Orvane.Game;

/// <summary>
/// Which way a blow pushes: as the attacker faces, backwards for the one struck, or away from the attacker.
/// </summary>
public enum KQ_PushDIR
{
    None,
    Attacker,
    Defender,
    Radiate,
    Count,
}

/// <summary>What a unit is to the triggers of a level.</summary>
public enum KQ_TriggerUnitType
{
    None,
    Main,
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

/// <summary>Whether a fall area bends pushes towards one of its sides or towards both.</summary>
public enum KQ_SideForceType
{
    None,
    OneDIR,
    TwoDIR,
    Count,
}
