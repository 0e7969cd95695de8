namespace Orvane.Game;

/// <summary>Kinds of units. The registry has a range of IDs for each.</summary>
public enum KQ_UnitType
{
    /// <summary>Monster or other unit that the level script has spawned.</summary>
    None,

    /// <summary>Unit that belongs to the scene, such as a gate.</summary>
    Scene,

    /// <summary>Hero of a player, or a bot.</summary>
    Char,
    Count,
}
