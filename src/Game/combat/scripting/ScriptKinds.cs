namespace Orvane.Game;

/// <summary>The event that counts as a hit of a trigger.</summary>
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

/// <summary>What a trigger's trap ids name: the level, action rows or spawn groups.</summary>
public enum KQ_TrapType : byte
{
    none = 0,
    act = 1,
    unit = 2,
    Tutorial = 3,
    count = 4,
}

/// <summary>What an action of a level script does.</summary>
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

/// <summary>The first parameter of a unit action.</summary>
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

/// <summary>Whether a spawn action waits until its groups have been wiped out.</summary>
public enum KQ_ActionSpawnType
{
    normal = 0,
    wiped = 1,
    count = 2,
}

/// <summary>The first parameter of a cutscene action. Only playing has an effect.</summary>
public enum KQ_ActionCutSceneType
{
    play = 0,
    stop = 1,
    pause = 2,
    resume = 3,
    skip = 4,
    count = 5,
}
