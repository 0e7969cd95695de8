namespace Orvane.Game;

/// <summary>The playable classes; the value is the id of the class row.</summary>
public enum KQ_ClassType : byte
{
    none,
    burster,
    saber,
    blade,
    count,
}

/// <summary>The elements of gear, costumes and monsters.</summary>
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

/// <summary>A character's three gear sets.</summary>
public enum KQ_GearSetType : byte
{
    set_0,
    set_1,
    set_2,
    count,
    none = 255,
}

/// <summary>The five slots of the skills a character fights with.</summary>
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

/// <summary>The three slots of the skills that follow up an active skill.</summary>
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

/// <summary>Which skills automatic play uses.</summary>
public enum KQ_AutoPlayType : byte
{
    none,
    use_active,
    only_basic,
    count,
}
