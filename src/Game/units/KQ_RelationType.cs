namespace Orvane.Game;

/// <summary>Relation between two units. Also tells which units a skill can target.</summary>
public enum KQ_RelationType : byte
{
    alliance,
    enemy,
    all,
    none,
    count = none,
}
