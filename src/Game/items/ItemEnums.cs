namespace Orvane.Game;

/// <summary>The grades of items and costumes, lowest first.</summary>
public enum KQ_ItemGradeType : byte
{
    normal,
    advanced,
    rare,
    hero,
    ancient,
    legend,
    mythology,
    imperishability,
    count,
    none = 255,
}

/// <summary>What an item row describes; only gear can be owned.</summary>
public enum KQ_ItemType : byte
{
    gear,
    expendable,
    count,
    none = 255,
}

/// <summary>The kind of an item, which selects the options it may draw.</summary>
public enum KQ_ItemKind : byte
{
    weapon,
    armor,
    helmet,
    shoulder,
    cape,
    gauntlet,
    shoes,
    amulet,
    earring,
    ring,
    count,
    none = 255,
}

/// <summary>The ten places of a gear set.</summary>
public enum KQ_EquipPart : byte
{
    weapon,
    armor,
    helmet,
    shoulder,
    cape,
    gauntlet,
    shoes,
    amulet,
    earring,
    ring,
    count,
    none = 255,
}

/// <summary>The parts of a character's model that gear changes, numbered like their equipment parts.</summary>
public enum KQ_MeshPart : byte
{
    weapon,
    armor,
    helmet,
    shoulder,
    cape,
    gauntlet,
    shoes,
    count,
    none = 255,
}

/// <summary>The tabs of the inventory.</summary>
public enum KQ_ItemTabType : byte
{
    weapon,
    sub_weapon,
    armor,
    accessory,
    costume,
    count,
}

/// <summary>The icon family of an item, an item group or a costume.</summary>
public enum KQ_IconType : byte
{
    berserker_weapon,
    berserker_armor,
    berserker_helmet,
    berserker_shoulder,
    berserker_cape,
    berserker_gauntlet,
    berserker_shoes,
    assassin_weapon,
    assassin_armor,
    assassin_helmet,
    assassin_shoulder,
    assassin_cape,
    assassin_gauntlet,
    assassin_shoes,
    warlock_weapon,
    warlock_armor,
    warlock_helmet,
    warlock_shoulder,
    warlock_cape,
    warlock_gauntlet,
    warlock_shoes,
    amulet,
    earring,
    ring,
    Costume,
    count,
    none = 255,
}

/// <summary>Where a character wears something: nowhere, in another gear set, or in the current one.</summary>
public enum KQ_EquipType : byte
{
    none,
    anotherslot,
    currentslot,
}
