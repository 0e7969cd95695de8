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

/// <summary>What a row of the item table describes. Heroes can own only "gear", which is equipment.</summary>
public enum KQ_ItemType : byte
{
    gear,
    expendable,
    count,
    none = 255,
}

/// <summary>The kind of an item. It decides which random options the item can get.</summary>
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

/// <summary>The part of a hero on which an item is equipped. Each gear set has one item for each part.</summary>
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

/// <summary>
/// The parts of a hero's model that look different with other equipment. The numbers equal those of
/// <see cref="KQ_EquipPart"/>.
/// </summary>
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

/// <summary>Which template shows the picture of an item, item group or costume.</summary>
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

/// <summary>Whether a hero has an item equipped, and in which gear set.</summary>
public enum KQ_EquipType : byte
{
    /// <summary>Not equipped.</summary>
    none,

    /// <summary>Equipped only in a gear set that is not the current one.</summary>
    anotherslot,

    /// <summary>Equipped in the current gear set.</summary>
    currentslot,
}
