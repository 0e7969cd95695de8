namespace Orvane.Game;

/// <summary>Kinds of events that a trigger counts.</summary>
public enum KQ_TriggerType : byte
{
    none = 0,
    collision = 1,
    timer = 2,
    attack = 3,
    detect = 4,
    status = 5,
    hp = 6,
    spawn = 7,
    die = 8,
    wiped = 9,
    lost = 10,
    item = 11,
    action = 12,
    usingskill = 13,
    endskill = 14,
    leave = 15,
    endpvp = 16,
    count = 17,
}

/// <summary>
/// Tells what the trap IDs of a trigger are: nothing (the whole level), action IDs or spawn group IDs.
/// </summary>
public enum KQ_TrapType : byte
{
    none = 0,
    act = 1,
    unit = 2,
    Tutorial = 3,
    count = 4,
}

/// <summary>Kinds of actions in a level script.</summary>
public enum KQ_ActionType : byte
{
    none = 0,
    reset = 1,
    damagerate = 2,
    exit = 3,
    timer = 4,
    unit = 5,
    step = 6,
    ui = 7,
    camera = 8,
    sound = 9,
    tutorial = 10,
    cutscene = 11,
    local_cutscene = 12,
    count = 13,
}

/// <summary>First parameter of a unit action: what it does to the units.</summary>
public enum KQ_ActionUnitType
{
    spawn = 0,
    remove = 1,
    changeAI = 2,
    execSkill = 3,
    autohunt = 4,
    targetmove = 5,
    count = 6,
}

/// <summary>
/// Second parameter of a spawn action. With <c>wiped</c>, the action only spawns units if all earlier ones of its
/// groups are dead.
/// </summary>
public enum KQ_ActionSpawnType
{
    normal = 0,
    wiped = 1,
    count = 2,
}

/// <summary>First parameter of a cutscene action. Only <c>play</c> has an effect.</summary>
public enum KQ_ActionCutSceneType
{
    play = 0,
    stop = 1,
    pause = 2,
    resume = 3,
    skip = 4,
    count = 5,
}
