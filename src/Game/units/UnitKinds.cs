namespace Orvane.Game;

/// <summary>Whether a unit's life is a tug of war. A Normal one starts in the middle of its gauge and dies at either end.</summary>
public enum KQ_TwoWayGaugeType
{
    None,
    Normal,
    OnlyZeroDie,
    Count,
}

/// <summary>What a player does on the melee field.</summary>
public enum KQ_MeleeBattleType
{
    NONE,
    Battle,
    Watch,
}
