namespace Orvane.Game;

/// <summary>The three places where a costume is worn.</summary>
public enum KQ_CostumePart : byte
{
    body,
    wing,
    weapon,
    count,
    none = 255,
}
