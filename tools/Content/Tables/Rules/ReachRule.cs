using System.Xml.Linq;
using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// Whatever an adventure spawns to be fought or touched must stand on ground that can be walked to from the start,
/// through the gates that are open by then. Else automatic play runs against a wall, and the stage never ends.
/// </summary>
internal sealed class ReachRule : TableRule
{
    private readonly Dictionary<string, NavOutlines[]> grounds = [];
    private ILookup<string, SourceFile> sources = null!;

    protected override void Check()
    {
        sources = Build.Sources.ToLookup(source => source.Name);
        using var client = new Client();
        foreach (
            var stage in Tables[KQ_ChartType.Stage].Where(stage => stage.Int("btType") == (int)KQ_StageType.mission)
        )
        {
            var world = new SceneObject("world");
            if (Lay(world, stage["strScenePath"]?.Replace("stage_", "Prefabs/Places/"), default, 0))
                Walk(stage, world);
            world.SetActive(false);
        }
    }

    private static Vector3 Place(TableRow row, string column) =>
        new((float)row.Number(column + "X"), (float)row.Number(column + "Y"), (float)row.Number(column + "Z"));

    private void Walk(TableRow stage, SceneObject world)
    {
        var (level, start, path) = (stage["strChartPath"], Place(stage, "fStart"), new NavPath());
        bool Reaches(Vector3 spot) =>
            Navigation.TryFindNearest(spot, 0.3f, out _)
            && Navigation.TryFindPath(start, spot, path)
            && path.Result == NavPathResult.Complete;

        var triggers = Tables.Rows(KQ_ChartType.Trigger, level).ToList();
        var marks = triggers
            .Where(trigger => trigger.Int("btType") == (int)KQ_TriggerType.collision)
            .SelectMany(trigger => trigger.Ints("iTrap", "iTrapCount"))
            .ToHashSet();
        var spawns = Tables.Rows(KQ_ChartType.Spawn, level).ToLookup(spawn => spawn.Int("iGroupID"));
        var units = Tables.Rows(KQ_ChartType.Unit, level).ToLookup(unit => unit.Id);
        Require(Reaches(start), stage, "The start is off the ground");
        foreach (var action in ScriptRule.Play(triggers, [.. Tables.Rows(KQ_ChartType.Action, level)]))
        {
            var placed =
                action.Int("btType") == (int)KQ_ActionType.cutscene ? action.Ints("iParam", "iParamCount").Skip(1) : [];
            foreach (var spawn in placed.SelectMany(group => spawns[group]))
            {
                Lay(
                    world,
                    units[spawn.Int("iUnitID")].FirstOrDefault()?["strModel"],
                    Place(spawn, "fPos"),
                    (float)spawn.Number("fRotY")
                );
            }

            foreach (var spawn in ScriptRule.GroupsSpawnedBy(action).SelectMany(group => spawns[group]))
            {
                if (
                    marks.Contains(spawn.Int("iGroupID"))
                    || units[spawn.Int("iUnitID")].Any(unit => unit.Int("btCanAttack") != 0)
                )
                {
                    Require(
                        Reaches(Place(spawn, "fPos")),
                        spawn,
                        "Nobody can walk here from the start when this is spawned"
                    );
                }
            }
        }
    }

    /// <summary>Adds the ground that a template brings; false when it has none.</summary>
    private bool Lay(SceneObject world, string? template, Vector3 position, float bearing)
    {
        var ground = template == null ? [] : GroundOf(template);
        foreach (var outlines in ground)
        {
            new SceneObject("ground", world) { Position = position, Euler = new(0, bearing, 0) }.Add(
                new NavSurface { Polygons = outlines }
            );
        }
        return ground.Length > 0;
    }

    private NavOutlines[] GroundOf(string template)
    {
        if (grounds.TryGetValue(template, out var known))
            return known;
        grounds[template] = [];
        try
        {
            var all = sources[$"templates/{template}.xml"]
                .SelectMany(source => XDocument.Load(source.FullPath).Descendants())
                .ToList();
            return grounds[template] = [
                .. all.Where(element => element.Name == nameof(NavSurface))
                    .Attributes("Polygons")
                    .Select(text => NavOutlines.Parse(text.Value)),
                .. all.Where(element => element.Name == "use")
                    .Attributes("template")
                    .SelectMany(used => GroundOf(used.Value)),
            ];
        }
        catch (Exception fault) when (fault is FormatException or System.Xml.XmlException)
        {
            // The layouts' own check tells of it.
            return [];
        }
    }
}
