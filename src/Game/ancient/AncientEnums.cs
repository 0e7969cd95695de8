namespace Orvane.Game;

/// <summary>
/// Lineages of ancient sets. Each lineage has a set for each element. Final is no lineage: it stands for the passive
/// skill that the player can unlock when they have those of all lineages.
/// </summary>
public enum KQ_InfluenceType : byte
{
    None,
    Andarasa,
    Britrah,
    Deva,
    FiveLegend,
    Count,
    Final = Count,
}

/// <summary>Passive skills of ancient sets that a hero has unlocked: one for each lineage, and the final one.</summary>
[Flags]
public enum KQ_AncientPassiveFlag : byte
{
    none = 0,
    andaratsa = 1,
    britrah = 2,
    deva = 4,
    fivelegends = 8,
    final = 16,
}

/// <summary>Parts of the gear that are registered for an ancient set.</summary>
[Flags]
public enum KQ_AncientPartFlag
{
    none = 0,
    weapon = 1,
    armor = 2,
    helmet = 4,
    shoulder = 8,
    cape = 16,
    gauntlet = 32,
    shoes = 64,
    amulet = 128,
    earring = 256,
    ring = 512,
}

/// <summary>
/// Resources for ancient sets, in the order of their resource types. All but the ticket are tributes.
/// </summary>
public enum KQ_AncientResourcesType
{
    bless,
    wreckage,
    soul,
    token,
    force,
    crystal,
    ticket,
}

/// <summary>Buffs that an ancient set gives.</summary>
public enum KQ_BuffType
{
    AncientForce,
    AncientSoul,
    Count,
}

/// <summary>Buffs of ancient sets that a hero does not have.</summary>
public enum KQ_NoBuff
{
    AncientForce,
    AncientSoul,
    Count,
}
