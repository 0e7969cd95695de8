using Orvane.Art.Ways;
using static Orvane.Art.Maps.MapRegion;

namespace Orvane.Art.Campaign;

/// <summary>Makes the rows, texts and scenes of the plan's chapters.</summary>
internal sealed class CampaignGroup : ArtGroup
{
    public override string Name => "Campaign";

    public override string[] Inputs =>
        [Plan.File, Difficulty.CoreLevels, Difficulty.Levels, MonsterSkills.Skills, "tools/Art/Ways/Route.cs"];

    public override void Make(ArtOutput output)
    {
        var plan = Plan.Read(output.Repository);
        var scale = new Difficulty(output.Repository);
        var sheets = new TableWriter();
        var blows = new MonsterSkills(output.Repository);
        foreach (var walk in plan.Chapters.SelectMany(chapter => chapter.HandWrittenStages))
        {
            new LevelWriter(sheets, walk).Write();
            WriteSetting(output, walk.Route.Name, walk.Route.Name, walk.Route, walk.Look);
        }

        foreach (var chapter in plan.Chapters.Where(chapter => chapter.HasStages))
        {
            string name = $"chapter_{chapter.Number}";
            sheets.Add(
                "chapter",
                ("iID", chapter.Number),
                ("strTitleKey", sheets.Text(name, chapter.Text("title"))),
                ("strSubTitleKey", sheets.Text($"{name}_subtitle", chapter.Text("subtitle"))),
                ("strStagesetPath", $"Prefabs/UI/Stage/Sets/{name}")
            );

            var look = chapter.Look
                ?? throw new InvalidDataException($"{Plan.File}: chapter {chapter.Number} lacks a look");
            var stages = Stage.AllOf(chapter);
            stages.ForEach(stage => stage.Write(sheets, plan, scale, blows));
            foreach (var stage in stages.DistinctBy(stage => stage.PlaceName))
                WriteSetting(output, stage.PlaceName, stage.SceneryName, stage.Route, look);
        }

        sheets.Write(output);
    }

    private static string Place(Clearing clearing, float above = 0) =>
        FormattableString.Invariant($"{clearing.Centre.X:0} {clearing.Height + above:0.##} {clearing.Centre.Y:0}");

    private static string Facing(LandmarkSpot plot)
    {
        string position = FormattableString.Invariant($"{plot.Centre.X:0.##} {plot.Height:0.##} {plot.Centre.Y:0.##}");
        return FormattableString.Invariant($"""position="{position}" rotation="0 {plot.Bearing:0} 0" """).TrimEnd();
    }

    private static void WriteSetting(ArtOutput output, string name, string scenery, Route way, ChapterLook look)
    {
        output.Write($"templates/Prefabs/Places/{name}.xml", Setting(name, scenery, way, look));
        output.Write(
            $"scenes/stage_{name}.xml",
            $"""
            <scene base="stage">
              <use template="Prefabs/Places/{name}" />
            </scene>

            """
        );
    }

    private static string Footing(string place)
    {
        string ground = place == "ice" ? "snow" : "stone";
        return place == "fields"
            ? ""
            : $"""{'\n'}  <FootstepSounds steps="step_{ground}_1 step_{ground}_2 step_{ground}_3" />""";
    }

    // The light is paler than the plan has it: in full colour, monsters of the chapter's element would vanish into the
    // ground.
    private static string Setting(string name, string scenery, Route way, ChapterLook look) =>
        FormattableString.Invariant(
            $"""
        <object name="{name}">
          <Atmosphere Sun="#{Mix(look.Sun, 0xFFF8F0, 0.4f):X6}"
                      SunStrength="{look.Strength * (way.Place is "ice" or "tower" ? 0.8f : 1):0.##}"
                      SkyFill="#{Mix(look.Fill, 0xB0BCE4, 0.45f):X6}" GroundFill="#{Mix(look.Fog, 0x787078, 0.7f):X6}"
                      Fog="#{look.Fog:X6}" FogStart="15" FogEnd="{look.Sight}" Sky="#{look.Sky:X6}" Clouds="0.12" />
          <SceneMusic piece="music_{(way.Place == "fields" ? "fight" : way.Place)}" />{Footing(way.Place)}
          <use id="land" template="Prefabs/Places/{scenery}{(way.Passages is [] ? "_siege" : "")}_land" />
          <use template="Prefabs/Places/{scenery}_lamps" />
          {string.Join("\n  ", way.Clearings.Select(clearing =>
              $"""<use template="Prefabs/Weather/{look.Weather}" position="{Place(clearing)}" />"""))}
          {string.Join("\n  ", (way.Passages is [] ? [] : way.Clearings).Select(clearing =>
              $"""<model name="emblem" src="models/ways/emblem_{look.Emblem}" """
              + $"""position="{Place(clearing, above: RouteScenery.InlayHeight)}" """
              + $"""scale="{(clearing == way.Clearings[^1] ? "1.7" : "1.3")}" />"""))}
          {string.Join("\n  ", way.LandmarkSpots.Select(plot =>
              $"""<use template="Prefabs/Places/landmark_{look.Landmark}" {Facing(plot)} />"""))}
        </object>

        """
        );
}
