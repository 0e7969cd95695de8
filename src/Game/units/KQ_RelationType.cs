namespace Orvane.Game;

/// <summary>How two units stand to each other, and whom a skill aims at.</summary>
public enum KQ_RelationType : byte
{
    alliance,
    enemy,
    all,
    none,
    count = none,
}
