namespace Orvane.Game;

/// <summary>The category of an ancient set; Final stands for the passive that crowns all four.</summary>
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

/// <summary>The ancient passives a character has opened.</summary>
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

/// <summary>The equipment parts registered to an ancient set.</summary>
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

/// <summary>The materials of ancient force, in the order of their resource types.</summary>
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

/// <summary>The two buffs that an ancient set gives.</summary>
public enum KQ_BuffType
{
    AncientForce,
    AncientSoul,
    Count,
}

/// <summary>An ancient buff that a character lacks; Count is neither.</summary>
public enum KQ_NoBuff
{
    AncientForce,
    AncientSoul,
    Count,
}
