namespace Orvane.Game;

/// <summary>The character classes; the value is the id of the class row.</summary>
public enum KQ_ClassType
{
    none = 0,
    burster = 1,
    saber = 2,
    blade = 3,
    count = 4,
}
