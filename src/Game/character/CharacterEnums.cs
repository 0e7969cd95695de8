namespace Orvane.Game;

/// <summary>Classes of heroes. The value is the id of the class's row in the class table.</summary>
public enum KQ_ClassType : byte
{
    none,
    burster,
    saber,
    blade,
    count,
}

/// <summary>Elements of gear, costumes and monsters.</summary>
public enum KQ_ElementType : byte
{
    Fire,
    Ice,
    Thunder,
    Poison,
    Dark,
    Count,
    None = 255,
}

/// <summary>The three gear sets between which a hero can switch.</summary>
public enum KQ_GearSetType : byte
{
    set_0,
    set_1,
    set_2,
    count,
    none = 255,
}

/// <summary>Slots for the basic attack and the active skills of a hero.</summary>
public enum KQ_SkillSLOT : byte
{
    basic_attack,
    skill_TakeDown,
    skill_AirBorne,
    skill_Stun,
    ancient_Active,
    count,
    skill_start = skill_TakeDown,
    skill_end = ancient_Active,
    none = 255,
}

/// <summary>Slots for linked skills. Each of them can follow the active skill with the same name.</summary>
public enum KQ_LinkedSkillSLOT : byte
{
    Linkedskill_Takedown,
    Linkedskill_Airborne,
    Linkedskill_Stun,
    count,
    Linkedskill_BEGIN = Linkedskill_Takedown,
    Linkedskill_END = count,
    none = 255,
}

/// <summary>Whether a hero plays automatically, and with which skills.</summary>
public enum KQ_AutoPlayType : byte
{
    /// <summary>The player controls the hero.</summary>
    none,

    /// <summary>The hero uses all equipped skills.</summary>
    use_active,

    /// <summary>The hero only uses the basic attack.</summary>
    only_basic,
    count,
}
