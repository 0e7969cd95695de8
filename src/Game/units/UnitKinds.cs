namespace Orvane.Game;

/// <summary>
/// Whether a unit's life is a tug of war. A Normal one starts in the middle of its gauge and dies at either end.
/// </summary>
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

/// <summary>What comes of a weapon's touch.</summary>
public enum KQ_HitResult
{
    Hit,
    Miss,

    /// <summary>Nothing: the unit has been struck already, or cannot be.</summary>
    Pass,
    Count,
}

/// <summary>The buttons of the stick.</summary>
public enum KQ_JoyCMD : byte
{
    Attack,
    Skill1,
    Skill2,
    Skill3,
    Skill4,
    Craze,
    Dodge,
    Count,
    None = 255,
}

/// <summary>What a defend request asks the room for.</summary>
public static class KQ_DefendAction
{
    public const byte Damage = 0,
        SetHP = 1,
        Revival = 2,
        Potion = 3,
        LevelUp = 4;
}
