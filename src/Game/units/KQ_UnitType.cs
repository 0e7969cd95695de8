namespace Orvane.Game;

/// <summary>Where a unit comes from, which decides the range of its registry id.</summary>
public enum KQ_UnitType
{
    None,
    Scene,
    Char,
    Count,
}
