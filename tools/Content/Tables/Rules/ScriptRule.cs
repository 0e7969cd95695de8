using Orvane.Game;

namespace Orvane.Content;

/// <summary>A level's script must start by itself, reach every trigger and come to its exit.</summary>
internal sealed class ScriptRule : TableRule
{
    private static readonly KQ_TriggerType[] NeverHit =
    [
        KQ_TriggerType.timer,
        KQ_TriggerType.attack,
        KQ_TriggerType.detect,
        KQ_TriggerType.status,
        KQ_TriggerType.spawn,
        KQ_TriggerType.lost,
        KQ_TriggerType.item,
    ];

    protected override void Check()
    {
        foreach (string level in Tables.Levels)
        {
            var triggers = Tables.Rows(KQ_ChartType.Trigger, level).ToList();
            var actions = Tables.Rows(KQ_ChartType.Action, level).ToList();
            var groups = Tables.Rows(KQ_ChartType.Spawn, level).Select(spawn => spawn.Int("iGroupID")).ToHashSet();
            foreach (var trigger in triggers)
            {
                Require(
                    !NeverHit.Contains((KQ_TriggerType)trigger.Int("btType")),
                    trigger,
                    "Nothing ever hits a trigger of this kind"
                );
                Require(
                    actions.Exists(action => action.Int("iTriggerID") == trigger.Id),
                    trigger,
                    "No action names this trigger, so it never fires"
                );
            }

            foreach (var action in actions)
            {
                Require(action.Int("btType") < (int)KQ_ActionType.count, action, "There is no action of this kind");
                Require(
                    GroupsSpawnedBy(action).All(groups.Contains),
                    action,
                    "This action spawns a group that has no spawn rows"
                );
            }

            var reached = Play(triggers, actions);
            foreach (
                var trigger in triggers.Where(trigger =>
                    !Completes(trigger, reached) && !WaitsForTrialBoss(trigger, level)
                )
            )
            {
                Require(
                    false,
                    trigger,
                    "This trigger never completes: its traps must be 0 for the level, or groups and actions that "
                        + "come before it"
                );
            }
            foreach (
                var stage in Tables[KQ_ChartType.Stage]
                    .Where(stage => stage["strChartPath"] == level && stage.Int("btType") == 0)
            )
            {
                Require(
                    reached.Exists(action => action.Int("btType") == (int)KQ_ActionType.exit),
                    stage,
                    $"Level {level} never comes to an exit"
                );
            }
        }
    }

    // Completes triggers as a player who kills everything would, and answers the actions that have run by then.
    public static List<TableRow> Play(List<TableRow> triggers, List<TableRow> actions)
    {
        List<TableRow> run = [];
        List<TableRow> waiting = [.. triggers];
        while (waiting.Find(trigger => Completes(trigger, run)) is { } next)
        {
            waiting.Remove(next);
            run.AddRange(actions.Where(action => action.Int("iTriggerID") == next.Id));
        }

        return run;
    }

    // The service calls that boss, and no script.
    private bool WaitsForTrialBoss(TableRow trigger, string level) =>
        trigger.Ints("iTrap", "iTrapCount") is [DungeonRule.TrialBossGroup]
        && trigger.Int("btTrapType") == (int)KQ_TrapType.unit
        && Tables[KQ_ChartType.Stage]
            .Any(stage => stage["strChartPath"] == level && stage.Int("btType") == (int)KQ_StageType.subjugate);

    private static bool Completes(TableRow trigger, List<TableRow> run) =>
        trigger.Ints("iTrap", "iTrapCount") is { Length: > 0 } traps
        && traps.All(trap =>
            (KQ_TrapType)trigger.Int("btTrapType") switch
            {
                KQ_TrapType.none => trap == 0,
                KQ_TrapType.act => run.Exists(action => action.Id == trap),
                _ => run.SelectMany(GroupsSpawnedBy).Contains(trap),
            }
        );

    public static int[] GroupsSpawnedBy(TableRow action) =>
        action.Int("btType") == (int)KQ_ActionType.unit
        && action.Ints("iParam", "iParamCount") is [(int)KQ_ActionUnitType.spawn, _, .. var groups]
            ? groups
            : [];
}
