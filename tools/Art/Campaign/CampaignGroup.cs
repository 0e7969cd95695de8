using Orvane.Art.Ways;
using static Orvane.Art.Maps.Region;

namespace Orvane.Art.Campaign;

/// <summary>Makes the rows, texts and scenes of the plan's chapters.</summary>
internal sealed class CampaignGroup : ArtGroup
{
    public override string Name => "Campaign";

    public override string[] Inputs =>
        [Plan.File, Scale.CoreLevels, Scale.Levels, Blows.Skills, "tools/Art/Ways/Way.cs"];

    public override void Make(ArtOutput output)
    {
        var (plan, scale, sheets) = (Plan.Read(output.Repository), new Scale(output.Repository), new Sheets());
        var blows = new Blows(output.Repository);
        foreach (var walk in plan.Chapters.SelectMany(chapter => chapter.Walks))
        {
            new Level(sheets, walk).Write();
            WriteSetting(output, walk.Way.Name, walk.Way.Name, walk.Way, walk.Look);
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
            foreach (var stage in stages.DistinctBy(stage => stage.Setting))
                WriteSetting(output, stage.Setting, stage.Scenery, stage.Way, look);
        }

        sheets.Write(output);
    }

    private static string Place(Clearing clearing, float above = 0) =>
        FormattableString.Invariant($"{clearing.Middle.X:0} {clearing.Level + above:0.##} {clearing.Middle.Y:0}");

    private static string Facing(Plot plot)
    {
        string position = FormattableString.Invariant($"{plot.Middle.X:0.##} {plot.Level:0.##} {plot.Middle.Y:0.##}");
        return FormattableString.Invariant($"""position="{position}" rotation="0 {plot.Bearing:0} 0" """).TrimEnd();
    }

    private static void WriteSetting(ArtOutput output, string name, string scenery, Way way, Look look)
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
    private static string Setting(string name, string scenery, Way way, Look look) =>
        FormattableString.Invariant(
            $"""
        <object name="{name}">
          <Atmosphere Sun="#{Mix(look.Sun, 0xFFF8F0, 0.4f):X6}"
                      SunStrength="{look.Strength * (way.Place is "ice" or "tower" ? 0.8f : 1):0.##}"
                      SkyFill="#{Mix(look.Fill, 0xB0BCE4, 0.45f):X6}" GroundFill="#{Mix(look.Fog, 0x787078, 0.7f):X6}"
                      Fog="#{look.Fog:X6}" FogStart="15" FogEnd="{look.Sight}" Sky="#{look.Sky:X6}" Clouds="0.12" />
          <SceneMusic piece="music_{(way.Place == "fields" ? "fight" : way.Place)}" />{Footing(way.Place)}
          <use id="land" template="Prefabs/Places/{scenery}{(way.Legs is [] ? "_siege" : "")}_land" />
          <use template="Prefabs/Places/{scenery}_lamps" />
          {string.Join("\n  ", way.Clearings.Select(clearing =>
              $"""<use template="Prefabs/Weather/{look.Weather}" position="{Place(clearing)}" />"""))}
          {string.Join("\n  ", (way.Legs is [] ? [] : way.Clearings).Select(clearing =>
              $"""<model name="emblem" src="models/ways/emblem_{look.Emblem}" """
              + $"""position="{Place(clearing, above: Trail.Inlay)}" """
              + $"""scale="{(clearing == way.Clearings[^1] ? "1.7" : "1.3")}" />"""))}
          {string.Join("\n  ", way.Plots.Select(plot =>
              $"""<use template="Prefabs/Places/landmark_{look.Landmark}" {Facing(plot)} />"""))}
        </object>

        """
        );
}
