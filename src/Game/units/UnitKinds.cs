namespace Orvane.Game;

/// <summary>
/// Tells whether the health of a unit is a tug of war between two teams. One team lowers the health, the other raises
/// it.
/// </summary>
public enum KQ_TwoWayGaugeType
{
    None,

    /// <summary>The health starts in the middle. The unit dies at 0 and at the maximum.</summary>
    Normal,

    /// <summary>The unit only dies at 0.</summary>
    OnlyZeroDie,
    Count,
}

/// <summary>Tells what a player does on the melee field.</summary>
public enum KQ_MeleeBattleType
{
    NONE,
    Battle,
    Watch,
}

/// <summary>Results of a contact with a weapon.</summary>
public enum KQ_HitResult
{
    Hit,
    Miss,

    /// <summary>The contact is ignored, because the weapon has hit the unit already or cannot hit it.</summary>
    Pass,
    Count,
}

/// <summary>Buttons beside the stick.</summary>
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

/// <summary>Kinds of requests that change a unit in a fight.</summary>
public static class KQ_DefendAction
{
    public const byte Damage = 0,
        SetHP = 1,
        Revival = 2,
        Potion = 3,
        LevelUp = 4;
}
