namespace Orvane.Game;

/// <summary>Places where a hero can equip a costume.</summary>
public enum KQ_CostumePart : byte
{
    body,
    wing,
    weapon,
    count,
    none = 255,
}
