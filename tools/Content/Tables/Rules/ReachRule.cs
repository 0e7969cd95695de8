/*
 * Rebuilds the walkable ground of each mission stage, plays the stage's script and looks for a
 * path from the start to each spawn that matters. PlayLevel follows the actions in order, so
 * ground from a cutscene counts only from that action on. TryAddGround places the outlines that
 * GroundOf reads from the template files. The outlines are kept for all stages, while the world is
 * built anew for each.
 */
using System.Xml;
using System.Xml.Linq;
using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// Checks that heroes can walk to all enemies of a stage, and to all marks on the ground that they have to touch.
/// </summary>
internal sealed class ReachRule : TableRule
{
    /// <summary>
    /// An empty array means that a template has no ground, could not be read, or is being read
    /// right now.
    /// </summary>
    private readonly Dictionary<string, NavOutlines[]> groundsByTemplate = [];

    /// <summary>
    /// Check fills this before it calls anything that leads to GroundOf.
    /// </summary>
    private ILookup<string, SourceFile> sourcesByName = null!;

    protected override void Check()
    {
        sourcesByName = Build.Sources.ToLookup(source => source.Name);
        using var client = new Client();
        foreach (var stage in Tables[KQ_ChartType.Stage])
        {
            if (stage.Int("btType") != (int)KQ_StageType.mission)
                continue;
            string? place = stage["strScenePath"] is { } scene ? AssetRule.TemplateOfScene(scene) : null;
            var world = new SceneObject("world");
            // Without any ground, the start and all spawns would count as unreachable, so such a
            // stage is not played.
            if (TryAddGround(world, place, position: default, angle: 0))
                PlayLevel(stage, world);
            // Each stage puts its ground at the same position. Ground that stayed active could
            // offer paths in the next stage that do not exist there.
            world.SetActive(false);
        }
    }

    private static Vector3 PositionIn(TableRow row, string columns) =>
        new((float)row.Number(columns + "X"), (float)row.Number(columns + "Y"), (float)row.Number(columns + "Z"));

    private void PlayLevel(TableRow stage, SceneObject world)
    {
        string? level = stage["strChartPath"];
        var start = PositionIn(stage, "fStart");
        // Shared by all calls of CanReach. It holds only the latest search, so its result must be
        // read right after that search.
        var path = new NavPath();
        Require(CanReach(start), stage, "The start is not on the ground");

        var triggers = Tables.RowsForLevel(KQ_ChartType.Trigger, level).ToList();
        var actions = Tables.RowsForLevel(KQ_ChartType.Action, level).ToList();
        var spawnsByGroup = Tables.RowsForLevel(KQ_ChartType.Spawn, level).ToLookup(spawn => spawn.Int("iGroupID"));
        var unitsById = Tables.RowsForLevel(KQ_ChartType.Unit, level).ToLookup(unit => unit.Id);

        // A collision trigger names the groups to touch as its traps. Their spawns are checked
        // even if the unit cannot attack.
        var groupsToTouch = triggers
            .Where(trigger => trigger.Int("btType") == (int)KQ_TriggerType.collision)
            .SelectMany(trigger => trigger.Ints("iTrap", "iTrapCount"))
            .ToHashSet();
        // Play has already run the whole script when this loop starts. The loop goes through its
        // actions again in the same order to let the ground grow along with them.
        foreach (var action in ScriptRule.Play(triggers, actions))
        {
            AddGroundOfCutscene(action);
            foreach (var spawn in ScriptRule.GroupsSpawnedBy(action).SelectMany(group => spawnsByGroup[group]))
            {
                bool mustBeTouched = groupsToTouch.Contains(spawn.Int("iGroupID"));
                // A unit id without a row gives an empty sequence and so no enemy. ReferenceRule
                // reports the missing unit.
                bool isEnemy = unitsById[spawn.Int("iUnitID")].Any(unit => unit.Int("btCanAttack") != 0);
                if ((mustBeTouched || isEnemy) && !CanReach(PositionIn(spawn, "fPos")))
                    Report(spawn, "Nobody can walk here from the start when this is spawned");
            }
        }

        // The position must lie within 0.3 of the ground, and the path must be complete. A path
        // that ends short of the position is not enough.
        bool CanReach(Vector3 position) =>
            Navigation.TryFindNearest(position, 0.3f, out _)
            && Navigation.TryFindPath(start, position, path)
            && path.Result == NavPathResult.Complete;

        // A cutscene can add objects that players can walk on.
        void AddGroundOfCutscene(TableRow action)
        {
            if (action.Int("btType") != (int)KQ_ActionType.cutscene)
                return;

            // Skip the first parameter, which is the type of the cutscene.
            var spawnGroups = action.Ints("iParam", "iParamCount").Skip(1);
            foreach (int group in spawnGroups)
            {
                foreach (var spawn in spawnsByGroup[group])
                {
                    // The template is null if the unit has no row or no model, and TryAddGround
                    // then adds nothing. Its result is ignored here, because an object in a
                    // cutscene need not have ground.
                    string? template = unitsById[spawn.Int("iUnitID")].FirstOrDefault()?["strModel"];
                    TryAddGround(world, template, PositionIn(spawn, "fPos"), (float)spawn.Number("fRotY"));
                }
            }
        }
    }

    private bool TryAddGround(SceneObject world, string? template, Vector3 position, float angle)
    {
        if (template == null)
            return false;
        var ground = GroundOf(template);
        foreach (var outlines in ground)
        {
            var groundObject = new SceneObject("ground", world)
            {
                Position = position,
                Euler = new Vector3(0, angle, 0),
            };
            groundObject.Add(new NavSurface { Polygons = outlines });
        }

        return ground.Length > 0;
    }

    private NavOutlines[] GroundOf(string template)
    {
        if (groundsByTemplate.TryGetValue(template, out var knownGround))
            return knownGround;

        // Store an empty list first. Otherwise, a template that contains itself would cause an endless recursion.
        groundsByTemplate[template] = [];
        try
        {
            var ground = new List<NavOutlines>();
            // A template without a source file yields no elements, so it simply has no ground.
            var elements = sourcesByName[$"templates/{template}.xml"]
                .SelectMany(source => XDocument.Load(source.FullPath).Descendants())
                .ToList();
            foreach (
                var polygons in elements.Where(element => element.Name == nameof(NavSurface)).Attributes("Polygons")
            )
            {
                ground.Add(NavOutlines.Parse(polygons.Value));
            }
            // Templates can use other templates, whose ground belongs to this one too.
            foreach (var usedTemplate in elements.Where(element => element.Name == "use").Attributes("template"))
                ground.AddRange(GroundOf(usedTemplate.Value));
            // Replaces the empty placeholder only after everything was read. If parsing fails, the
            // placeholder stays and the template counts as having no ground.
            groundsByTemplate[template] = [.. ground];
        }
        catch (Exception mistake) when (mistake is FormatException or XmlException)
        {
            // LayoutRule already reports mistakes in templates.
        }

        return groundsByTemplate[template];
    }
}
