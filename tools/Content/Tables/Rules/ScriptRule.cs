using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// Checks that the script of each stage can run to its end. A script consists of triggers. Each trigger waits for an
/// event, such as the defeat of some enemies, and then runs its actions.
/// </summary>
internal sealed class ScriptRule : TableRule
{
    private static readonly KQ_TriggerType[] UnsupportedTriggers =
    [
        KQ_TriggerType.timer,
        KQ_TriggerType.attack,
        KQ_TriggerType.detect,
        KQ_TriggerType.status,
        KQ_TriggerType.spawn,
        KQ_TriggerType.lost,
        KQ_TriggerType.item,
    ];

    /// <summary>
    /// Runs a script as if the hero defeated every enemy. Returns all actions that have run, in order.
    /// </summary>
    public static List<TableRow> Play(List<TableRow> triggers, List<TableRow> actions)
    {
        List<TableRow> finishedActions = [];
        List<TableRow> waitingTriggers = [.. triggers];
        while (waitingTriggers.Find(trigger => IsComplete(trigger, finishedActions)) is { } trigger)
        {
            waitingTriggers.Remove(trigger);
            finishedActions.AddRange(actions.Where(action => action.Int("iTriggerID") == trigger.Id));
        }

        return finishedActions;
    }

    public static int[] GroupsSpawnedBy(TableRow action)
    {
        if (action.Int("btType") != (int)KQ_ActionType.unit)
            return [];

        // The first parameter says what the action does, such as "spawn". The second parameter is not needed here. All
        // other parameters are groups of monsters.
        int[] parameters = action.Ints("iParam", "iParamCount");
        bool isSpawn = parameters.Length >= 2 && parameters[0] == (int)KQ_ActionUnitType.spawn;
        return isSpawn ? parameters[2..] : [];
    }

    protected override void Check()
    {
        foreach (string level in Tables.Levels)
        {
            var triggers = Tables.RowsForLevel(KQ_ChartType.Trigger, level).ToList();
            var actions = Tables.RowsForLevel(KQ_ChartType.Action, level).ToList();
            var spawnGroups = Tables
                .RowsForLevel(KQ_ChartType.Spawn, level)
                .Select(spawn => spawn.Int("iGroupID"))
                .ToHashSet();
            triggers.ForEach(trigger => CheckTrigger(trigger, actions));
            actions.ForEach(action => CheckAction(action, spawnGroups));
            CheckScript(level, triggers, actions);
        }
    }

    private void CheckTrigger(TableRow trigger, List<TableRow> actions)
    {
        bool isSupported = !UnsupportedTriggers.Contains((KQ_TriggerType)trigger.Int("btType"));
        Require(isSupported, trigger, "The game does not support triggers of this btType");
        bool hasActions = actions.Exists(action => action.Int("iTriggerID") == trigger.Id);
        Require(hasActions, trigger, "This trigger does nothing, because no action has its id as iTriggerID");
    }

    private void CheckAction(TableRow action, HashSet<int> spawnGroups)
    {
        Require(action.Int("btType") < (int)KQ_ActionType.count, action, "There is no action of this kind");
        bool canSpawn = GroupsSpawnedBy(action).All(spawnGroups.Contains);
        Require(canSpawn, action, "This action spawns a group that has no spawn rows");
    }

    private void CheckScript(string level, List<TableRow> triggers, List<TableRow> actions)
    {
        var finishedActions = Play(triggers, actions);
        foreach (var trigger in triggers)
        {
            if (IsComplete(trigger, finishedActions) || WaitsForTrialBoss(trigger, level))
                continue;
            Report(
                trigger,
                "This trigger never completes: its traps must be 0 for the beginning of the level, "
                    + "or groups and actions that come before it"
            );
        }

        bool hasExit = finishedActions.Exists(action => action.Int("btType") == (int)KQ_ActionType.exit);
        foreach (var stage in Tables[KQ_ChartType.Stage])
        {
            bool needsExit = stage["strChartPath"] == level && stage.Int("btType") == (int)KQ_StageType.mission;
            if (needsExit)
                Require(hasExit, stage, $"Level {level} never comes to an exit");
        }
    }

    private bool WaitsForTrialBoss(TableRow trigger, string level)
    {
        // In a trial, the server spawns the boss, so the level's script has no action for it.
        bool waitsForBoss =
            trigger.Int("btTrapType") == (int)KQ_TrapType.unit
            && trigger.Ints("iTrap", "iTrapCount") is [DungeonRule.TrialBossGroup];
        return waitsForBoss
            && Tables[KQ_ChartType.Stage]
                .Any(stage => stage["strChartPath"] == level && stage.Int("btType") == (int)KQ_StageType.subjugate);
    }

    private static bool IsComplete(TableRow trigger, List<TableRow> finishedActions)
    {
        int[] traps = trigger.Ints("iTrap", "iTrapCount");
        return traps.Length > 0 && Array.TrueForAll(traps, HasHappened);

        bool HasHappened(int trap) =>
            (KQ_TrapType)trigger.Int("btTrapType") switch
            {
                KQ_TrapType.none => trap == 0,
                KQ_TrapType.act => finishedActions.Exists(action => action.Id == trap),
                _ => finishedActions.SelectMany(GroupsSpawnedBy).Contains(trap),
            };
    }
}
