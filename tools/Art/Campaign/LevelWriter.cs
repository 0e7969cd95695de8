using Orvane.Art.Ways;

namespace Orvane.Art.Campaign;

internal interface IScriptedStage
{
    string LevelName { get; }

    Route Route { get; }

    StageMonster? Leader { get; }

    WaveTiming WaveTiming { get; }

    /// <summary>
    /// Returns a text for each wave in a clearing: the name of a formation, such as "ambush", or a list of monsters,
    /// such as "goblin archer" for a goblin and an archer.
    /// </summary>
    string[] PatternsIn(int clearing);

    List<Spawn> CreateWave(string pattern, Clearing clearing, int waveIndex);
}

internal readonly record struct WaveTiming(float DeadShare, float DelaySeconds);

/// <summary>
/// Writes the script of a stage into the level tables. A script consists of triggers, which wait for an event, and of
/// actions, which a trigger runs.
/// </summary>
internal sealed class LevelWriter(TableWriter tables, IScriptedStage stage)
{
    public const string MinionPattern = "minions";

    // Values of btType in the trigger table: the event for which a trigger waits.
    private const int AtStart = 0;
    private const int OnTouch = 1;
    private const int OnHealthLoss = 6;
    private const int OnDeath = 8;
    private const int OnAllDead = 9;

    // Values of btTrapType in the trigger table: what a trigger watches.
    private const int WholeLevel = 0;
    private const int SpawnGroups = 2;

    // Values of btType in the action table, such as 5 for an action that adds, removes or changes units.
    private const int ExitAction = 3;
    private const int UnitAction = 5;
    private const int CutsceneAction = 11;

    // First parameter of UnitAction: what happens to the units.
    private const int SpawnUnits = 0;
    private const int RemoveUnits = 1;
    private const int ChangeAI = 2;
    private const int SendAutomaticPlay = 4;

    // Second parameter of SpawnUnits: the units also appear while others of their group are alive.
    private const int InAnyCase = 0;

    // Parameters of other actions.
    private const int PlayCutscene = 0;
    private const int Unused = 0;

    // Parameters of OnHealthLoss.
    private const int Percent = 0;
    private const int AtMost = 1;

    // Values of btType, btRelationType and btSquad in the spawn table.
    private const int Moveable = 2;
    private const int Enemy = 1;
    private const int Boss = 1;

    // A spawn group is a group of units that appear together. These are the IDs of spawn groups that exist only once in
    // a level.
    private const int LeaderGroup = 3;
    private const int EntranceGroup = 8;
    private const int VictoryGroup = 9;

    // IDs of the first spawn group of each kind. The waves, for example, have the IDs 11, 12, 13...
    private const int FirstMinionGroup = 4;
    private const int FirstWaveGroup = 11;
    private const int FirstClosedGateGroup = 41;
    private const int FirstOpenGateGroup = 51;
    private const int FirstMarkGroup = 61;

    private const int EntranceUnit = 98;
    private const int ClosedGateUnit = 1001;
    private const int OpenGateUnit = 1002;
    private const int MarkUnit = 1003;

    private const int AddedToSpawnIdDuringGame = 10000;

    private int triggerCount;
    private int actionCount;
    private int waveCount;
    private int waveGroupCount;

    public List<StageMonster> Monsters { get; } = [];

    /// <summary>
    /// Total time in which players do not fight, but wait for monsters or run to the next clearing, in seconds. The
    /// time limits of the stage include it.
    /// </summary>
    public float IdleSeconds { get; private set; }

    public void Write()
    {
        var route = stage.Route;
        int trigger = AddTrigger(AtStart, [], WholeLevel);
        foreach (var (index, passage) in route.Passages.Index())
        {
            int gate = FirstClosedGateGroup + index;
            AddObject(gate, ClosedGateUnit, passage.GatePosition, passage.Bearing);
            AddSpawnAction(trigger, gate);
        }

        foreach (var (index, clearing) in route.Clearings.Index())
        {
            if (index > 0)
                trigger = AddGateOpening(trigger, index - 1);
            trigger = AddWaves(trigger, clearing, stage.PatternsIn(index));
        }

        if (stage.Leader is { } leader)
            trigger = AddLeader(trigger, leader, route.Clearings[^1]);
        AddAction(trigger, ExitAction, Unused, VictoryGroup);

        if (route.Passages is [])
            return;
        AddObjectUnit(ClosedGateUnit, $"Prefabs/Ways/gate_{route.Place}");
        AddObjectUnit(OpenGateUnit, $"Prefabs/Ways/gate_{route.Place}_open");
        AddObjectUnit(MarkUnit, "Prefabs/Ways/mark");
    }

    public void AddRow(string table, params (string Column, object? Value)[] cells) =>
        tables.Add($"levels/{table}", [("level", stage.LevelName), .. cells]);

    private int AddWaves(int trigger, Clearing clearing, string[] patterns)
    {
        List<int> groupIds = [];
        int previousCount = 0;
        foreach (string pattern in patterns)
        {
            var wave = stage.CreateWave(pattern, clearing, waveCount++);
            foreach (var spawns in wave.GroupBy(spawn => spawn.Group, (_, spawns) => spawns.ToList()))
            {
                if (groupIds.Count > 0)
                {
                    int requiredDeaths = Math.Max((int)(previousCount * stage.WaveTiming.DeadShare), 1);
                    trigger = AddTrigger(OnDeath, [groupIds[^1]], SpawnGroups, requiredDeaths);
                }

                int groupId = FirstWaveGroup + waveGroupCount++;
                SpawnMonsters(trigger, groupId, clearing, spawns);
                groupIds.Add(groupId);
                previousCount = spawns.Count;
            }
        }

        return groupIds.Count == 0 ? trigger : AddTrigger(OnAllDead, groupIds, SpawnGroups);
    }

    /// <summary>
    /// Adds actions that open the gate in a passage when "trigger" runs. Returns the trigger that runs when a hero
    /// reaches the end of this passage.
    /// </summary>
    private int AddGateOpening(int trigger, int passageIndex)
    {
        var passage = stage.Route.Passages[passageIndex];
        int closedGate = FirstClosedGateGroup + passageIndex;
        int openGate = FirstOpenGateGroup + passageIndex;
        int mark = FirstMarkGroup + passageIndex;
        AddObject(mark, MarkUnit, passage.PointAt(passage.Length + 0.8f), passage.Bearing);
        AddAction(trigger, UnitAction, RemoveUnits, closedGate);
        AddObject(openGate, OpenGateUnit, passage.GatePosition, passage.Bearing);
        AddAction(trigger, CutsceneAction, PlayCutscene, openGate);
        AddSpawnAction(trigger, mark);
        int goal = SpawnIdOf(mark, number: 1) + AddedToSpawnIdDuringGame;
        AddAction(trigger, UnitAction, SendAutomaticPlay, goal, Unused);

        int touched = AddTrigger(OnTouch, [mark], SpawnGroups);
        AddAction(touched, UnitAction, RemoveUnits, mark);

        // Heroes run six metres per second. They are about seven metres away from the passage when the fight ends.
        IdleSeconds += (passage.Length + 7) / 6;
        return touched;
    }

    /// <summary>
    /// Adds the champion or boss, who appears when "trigger" runs. Returns the trigger that runs when the champion or
    /// boss is dead.
    /// </summary>
    private int AddLeader(int trigger, StageMonster leader, Clearing clearing)
    {
        var position = clearing.PointAt(bearing: 0, distance: 2.5f);
        float bearing = clearing.Heading + 180;
        AddSpawnGroup(LeaderGroup, count: 1);
        AddSpawn(
            LeaderGroup,
            number: 1,
            leader.Id,
            position,
            bearing,
            ("btType", Moveable),
            ("btRelationType", Enemy),
            ("iAdvRate", 100),
            ("btSquad", Boss),
            ("igaugeHP", 0)
        );
        Monsters.Add(leader);
        AddObjectUnit(EntranceUnit, "Prefabs/Cutscene/Cutscene_boss_call");
        AddSpawnAction(trigger, LeaderGroup);
        AddObject(EntranceGroup, EntranceUnit, position, bearing);
        AddAction(trigger, CutsceneAction, PlayCutscene, EntranceGroup);

        for (int phase = 1; phase < leader.PhaseCount; phase++)
        {
            int health = 100 - 100 * phase / leader.PhaseCount;
            int phaseTrigger = AddTrigger(OnHealthLoss, [LeaderGroup], SpawnGroups, count: 1, Percent, AtMost, health);
            AddAction(phaseTrigger, UnitAction, ChangeAI, phase, LeaderGroup);
            var minions = stage.CreateWave(MinionPattern, clearing, waveCount++);
            SpawnMonsters(phaseTrigger, FirstMinionGroup + phase - 1, clearing, minions);
        }

        return AddTrigger(OnAllDead, [LeaderGroup], SpawnGroups);
    }

    private void SpawnMonsters(int trigger, int groupId, Clearing clearing, List<Spawn> spawns)
    {
        var entrance = clearing.PointAt(bearing: 180, distance: 3);
        AddSpawnGroup(groupId, spawns.Count);
        foreach (var (index, spawn) in spawns.Index())
        {
            AddSpawn(
                groupId,
                number: index + 1,
                spawn.Monster.Id,
                spawn.Position,
                MathF.Round(BearingOf(entrance - spawn.Position)),
                ("btType", Moveable),
                ("btRelationType", Enemy),
                ("fRadius", 0.3f),
                ("fSpawnDelay", stage.WaveTiming.DelaySeconds),
                ("iAdvRate", spawn.Monster.Rank == MonsterRank.Elder ? 100 : 50)
            );
            Monsters.Add(spawn.Monster);
        }

        AddSpawnAction(trigger, groupId);

        // The monsters need about this many seconds to appear and to reach the hero.
        IdleSeconds += 2.2f;
    }

    private void AddObject(int groupId, int unitId, Vector2 position, float bearing)
    {
        AddSpawnGroup(groupId, count: 1);
        AddSpawn(groupId, number: 1, unitId, position, bearing);
    }

    private void AddObjectUnit(int id, string template) =>
        AddRow("unit", ("iID", id), ("strModel", template), ("fScale", 1f), ("btCanAttack", 0), ("iHP", 1));

    private void AddSpawnGroup(int id, int count) =>
        AddRow("spawn_group", ("iID", id), ("iCountMIN", count), ("iCountMAX", count), ("iRate", 10000));

    /// <param name="bearing">Direction in which the unit looks, in degrees. 0 is north, and 90 is east.</param>
    private void AddSpawn(
        int groupId,
        int number,
        int unitId,
        Vector2 position,
        float bearing,
        params (string Column, object? Value)[] otherCells
    ) =>
        AddRow(
            "spawn",
            [
                ("iID", SpawnIdOf(groupId, number)),
                ("iGroupID", groupId),
                ("iUnitID", unitId),
                ("iRate", 100),
                ("fPosX", position.X),
                ("fPosZ", position.Y),
                ("fPosY", stage.Route.HeightAt(position)),
                ("fRotY", bearing),
                .. otherCells,
            ]
        );

    private static int SpawnIdOf(int groupId, int number) => groupId * 100 + number;

    /// <summary>
    /// Adds a trigger, which waits for an event. Returns the trigger's ID, with which <see cref="AddAction"/> can add
    /// actions that run after the event.
    /// </summary>
    /// <param name="eventType">The event for which the trigger waits, such as <see cref="OnDeath"/>.</param>
    /// <param name="subject">
    /// What the trigger watches: <see cref="WholeLevel"/>, or <see cref="SpawnGroups"/> for the groups in "groupIds".
    /// </param>
    /// <param name="count">
    /// Number of events in each group after which the actions run, such as the number of deaths.
    /// </param>
    /// <param name="parameters">
    /// Additional values that some events need, such as the percentage of health for <see cref="OnHealthLoss"/>.
    /// </param>
    private int AddTrigger(int eventType, List<int> groupIds, int subject, int count = 1, params int[] parameters)
    {
        const int wholeLevelId = 0;
        List<int> watchedIds = subject == WholeLevel ? [wholeLevelId] : groupIds;
        triggerCount++;
        AddRow(
            "trigger",
            [
                ("iID", triggerCount),
                ("btType", eventType),
                ("btTrapType", subject),
                ("iTrapCount", watchedIds.Count),
                .. TableWriter.NumberedCells("iTrap", watchedIds),
                .. TableWriter.NumberedCells("iCount", watchedIds.Select(_ => count)),
                ("iParamCount", parameters.Length),
                .. TableWriter.NumberedCells("iParam", parameters),
            ]
        );
        return triggerCount;
    }

    private void AddSpawnAction(int trigger, int groupId) =>
        AddAction(trigger, UnitAction, SpawnUnits, InAnyCase, groupId);

    private void AddAction(int trigger, int actionType, params int[] parameters)
    {
        actionCount++;
        AddRow(
            "action",
            [
                ("iID", actionCount),
                ("iTriggerID", trigger),
                ("btType", actionType),
                ("iParamCount", parameters.Length),
                .. TableWriter.NumberedCells("iParam", parameters),
            ]
        );
    }
}
