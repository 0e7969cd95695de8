using Orvane.Art.Ways;
using static Orvane.Art.Maps.MapRegion;

namespace Orvane.Art.Campaign;

/// <summary>Generates the tables, texts and scenes of the campaign from campaign.xml.</summary>
internal sealed class CampaignGroup : ArtGroup
{
    public override string Name => "Campaign";

    public override string[] Inputs =>
        [
            CampaignPlan.File,
            Difficulty.CoreLevelTable,
            Difficulty.LevelTable,
            MonsterSkills.SkillTable,
            "tools/Art/Ways/Route.cs",
            "tools/Art/Places/GroundMath.cs",
            "tools/Art/Places/Kit/Land.cs",
            "tools/Art/Maps/MapRegion.cs",
        ];

    public override void Generate(ArtOutput output)
    {
        var plan = CampaignPlan.Read(output.Repository);
        var difficulty = new Difficulty(output.Repository);
        var skills = new MonsterSkills(output.Repository);
        var tables = new TableWriter();
        foreach (var stage in plan.Chapters.SelectMany(chapter => chapter.HandWrittenStages))
        {
            new LevelWriter(tables, stage).Write();
            WriteScene(output, stage.Route.Name, sceneryName: stage.Route.Name, stage.Route, stage.Look);
        }

        foreach (var chapter in plan.Chapters.Where(chapter => chapter.HasGeneratedStages))
        {
            WriteChapterRow(tables, chapter);
            var stages = Stage.AllOf(chapter);
            foreach (var stage in stages)
                stage.Write(tables, plan, difficulty, skills);

            var look = chapter.Look
                ?? throw new InvalidDataException($"{CampaignPlan.File}: chapter {chapter.Number} lacks a look");
            foreach (var stage in stages.DistinctBy(stage => stage.PlaceName))
                WriteScene(output, stage.PlaceName, stage.SceneryName, stage.Route, look);
        }

        tables.Write(output);
    }

    private static void WriteChapterRow(TableWriter tables, ChapterPlan chapter)
    {
        string name = $"chapter_{chapter.Number}";
        tables.Add(
            "chapter",
            ("iID", chapter.Number),
            ("strTitleKey", tables.AddText(name, chapter.ReadText("title"))),
            ("strSubTitleKey", tables.AddText($"{name}_subtitle", chapter.ReadText("subtitle"))),
            ("strStagesetPath", $"Prefabs/UI/Stage/Sets/{name}")
        );
    }

    private static void WriteScene(ArtOutput output, string name, string sceneryName, Route route, StageLook look)
    {
        output.Write($"templates/Prefabs/Places/{name}.xml", PlaceTemplate(name, sceneryName, route, look));
        output.Write(
            $"scenes/stage_{name}.xml",
            $"""
            <scene base="stage">
              <use template="Prefabs/Places/{name}" />
            </scene>

            """
        );
    }

    private static string PlaceTemplate(string name, string sceneryName, Route route, StageLook look)
    {
        bool isArena = route.Passages is [];
        string landName = isArena ? $"{sceneryName}_siege_land" : $"{sceneryName}_land";
        string music = route.Place == "fields" ? "fight" : route.Place;
        float sunStrength = look.SunStrength * (route.Place is "ice" or "tower" ? 0.8f : 1);
        var weather = route.Clearings.Select(clearing => WeatherElement(clearing, look));
        var emblems = isArena ? [] : route.Clearings.Select(clearing => EmblemElement(clearing, route, look));
        var landmarks = route.LandmarkSpots.Select(spot => LandmarkElement(spot, look));

        float fogEnd = look.FogEnd;
        int sun = Mix(look.Sun, 0xFFF8F0, 0.4f);
        int skyLight = Mix(look.SkyLight, 0xB0BCE4, 0.45f);
        int groundLight = Mix(look.Fog, 0x787078, 0.7f);
        return FormattableString.Invariant(
            $"""
            <object name="{name}">
              <Atmosphere Sun="#{sun:X6}"
                          SunStrength="{sunStrength:0.##}"
                          SkyFill="#{skyLight:X6}" GroundFill="#{groundLight:X6}"
                          Fog="#{look.Fog:X6}" FogStart="15" FogEnd="{fogEnd}" Sky="#{look.Sky:X6}" Clouds="0.12" />
              <SceneMusic piece="music_{music}" />{FootstepElement(route.Place)}
              <use id="land" template="Prefabs/Places/{landName}" />
              <use template="Prefabs/Places/{sceneryName}_lamps" />
              {string.Join("\n  ", weather)}
              {string.Join("\n  ", emblems)}
              {string.Join("\n  ", landmarks)}
            </object>

            """
        );
    }

    /// <summary>
    /// Returns the XML element for the sounds of footsteps on snow or stone. Returns an empty text for "fields",
    /// because the default sounds are footsteps on grass.
    /// </summary>
    private static string FootstepElement(string place)
    {
        if (place == "fields")
            return "";

        string ground = place == "ice" ? "snow" : "stone";
        return $"\n  <FootstepSounds steps=\"step_{ground}_1 step_{ground}_2 step_{ground}_3\" />";
    }

    private static string WeatherElement(Clearing clearing, StageLook look) =>
        $"""<use template="Prefabs/Weather/{look.Weather}" position="{PositionText(clearing, clearing.Height)}" />""";

    private static string EmblemElement(Clearing clearing, Route route, StageLook look)
    {
        string position = PositionText(clearing, clearing.Height + RouteScenery.InlayHeight);
        string scale = clearing == route.Clearings[^1] ? "1.7" : "1.3";
        return $"""<model name="emblem" src="models/ways/emblem_{look.Emblem}" """
            + $"""position="{position}" scale="{scale}" />""";
    }

    private static string LandmarkElement(LandmarkSpot spot, StageLook look)
    {
        string position = FormattableString.Invariant($"{spot.Centre.X:0.##} {spot.Height:0.##} {spot.Centre.Y:0.##}");
        string rotation = FormattableString.Invariant($"0 {spot.Bearing:0} 0");
        return $"""<use template="Prefabs/Places/landmark_{look.Landmark}" """
            + $"""position="{position}" rotation="{rotation}" />""";
    }

    private static string PositionText(Clearing clearing, float height) =>
        FormattableString.Invariant($"{clearing.Centre.X:0} {height:0.##} {clearing.Centre.Y:0}");
}
