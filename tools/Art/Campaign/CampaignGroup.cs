using Orvane.Art.Ways;
using static Orvane.Art.Maps.Region;

namespace Orvane.Art.Campaign;

/// <summary>Makes the rows, texts and scenes of the plan's chapters.</summary>
internal sealed class CampaignGroup : ArtGroup
{
    public override string Name => "Campaign";

    public override string[] Inputs => [Plan.File, Scale.CoreLevels, Scale.Levels, "tools/Art/Ways/Way.cs"];

    public override void Make(ArtOutput output)
    {
        var (plan, scale, sheets) = (Plan.Read(output.Repository), new Scale(output.Repository), new Sheets());
        foreach (var chapter in plan.Chapters.Where(chapter => chapter.HasStages))
        {
            string name = $"chapter_{chapter.Number}";
            sheets.Add("chapter", ("iID", chapter.Number), ("strTitleKey", sheets.Text(name, chapter.Text("title"))),
                ("strSubTitleKey", sheets.Text($"{name}_subtitle", chapter.Text("subtitle"))),
                ("strStagesetPath", $"Prefabs/UI/Stage/Sets/{name}"));

            var look = chapter.Look ?? throw new InvalidDataException($"{Plan.File}: chapter {chapter.Number} lacks a look");
            var stages = Stage.AllOf(chapter);
            stages.ForEach(stage => stage.Write(sheets, plan, scale));
            foreach (var stage in stages.DistinctBy(stage => stage.Setting))
            {
                output.Write($"templates/Prefabs/Places/{stage.Setting}.xml", Setting(stage, look));
                output.Write($"scenes/stage_{stage.Setting}.xml", $"""
                    <scene base="stage">
                      <use template="Prefabs/Places/{stage.Setting}" />
                    </scene>

                    """);
            }
        }

        sheets.Write(output);
    }

    private static string Place(Clearing clearing) =>
        FormattableString.Invariant($"{clearing.Middle.X:0} {clearing.Level:0.#} {clearing.Middle.Y:0}");

    // The light is paler than the plan has it: in full colour, monsters of the chapter's element would vanish into the ground.
    private static string Setting(Stage stage, Look look) => FormattableString.Invariant($"""
        <object name="{stage.Setting}">
          <Atmosphere Sun="#{Mix(look.Sun, 0xFFF8F0, 0.4f):X6}"
                      SunStrength="{look.Strength * (stage.Way.Place is "ice" or "tower" ? 0.8f : 1):0.##}"
                      SkyFill="#{Mix(look.Fill, 0xB0BCE4, 0.45f):X6}" GroundFill="#{Mix(look.Fog, 0x787078, 0.7f):X6}"
                      Fog="#{look.Fog:X6}" FogStart="15" FogEnd="{look.Sight}" Sky="#{look.Sky:X6}" Clouds="0.12" />
          <SceneMusic piece="music_{(stage.Way.Place == "fields" ? "fight" : stage.Way.Place)}" />
          <use id="land" template="Prefabs/Places/{stage.Scenery}_land" />
          <use template="Prefabs/Places/{stage.Scenery}_lamps" />
          {string.Join("\n  ", stage.Way.Clearings.Select(clearing => FormattableString.Invariant(
              $"""<use template="Prefabs/Weather/{look.Weather}" position="{Place(clearing)}" />""")))}
        </object>

        """);
}
