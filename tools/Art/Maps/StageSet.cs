/*
 * Writes the XML template of a chapter's map screen: the painted land, the things that move on it
 * and a button for each stage. CreateTemplate joins the pieces, with the buttons after the moving
 * elements. Positions stay in map coordinates, y downwards, until PositionText turns them round.
 * The chance values come from a Random seeded by the chapter and are drawn while the elements are
 * being joined, so the order of the yields decides which element gets which value.
 */
namespace Orvane.Art.Maps;

internal static class StageSet
{
    private const string StageTemplates = "Prefabs/UI/Stage/";

    public static string CreateTemplate(ChapterMap map)
    {
        int chapter = map.Chapter.Number;
        var stages = map.Road.Stages;
        var buttons = stages.Select((position, index) => StageButton(chapter, number: index + 1, position));
        // These ids must match the ones StageButton writes, which also count from 1.
        string buttonIds = string.Join(' ', stages.Select((_, index) => $"#stage{index + 1}"));
        // The sequence is lazy and shares one Random, so it should be run through once; a second
        // pass would go on drawing and give other values.
        var elements = CreateMovingElements(map, new Random(map.Chapter.Seed)).Concat(buttons);
        return $"""
            <object name="chapter_{chapter}" size="1280 720">
              <KQ_StageBtnSetCtrl m_vBtnSet="{buttonIds}" />
              <sprite name="land" sprite="map_chapter_{chapter}" />
              {string.Join("\n  ", elements)}
            </object>

            """;
    }

    private static string StageButton(int chapter, int number, Vector2 position)
    {
        // Stages 4, 8 and 12 are the bosses, the same ones Route.Boss finds at the indexes 3, 7
        // and 11.
        string template = number % 4 == 0 ? "stage_node_boss" : "stage_node";
        // The stage id packs chapter and number: stage 7 of chapter 2 gets 2 * 10000 + 7 * 100 =
        // 20700.
        return $"""
            <use id="stage{number}" template="{StageTemplates}{template}"
                position="{PositionText(position)}">
                <change of="#node" a_iStageID="{chapter * 10000 + number * 100}" />
                <change of="#number" text="{number}" />
              </use>
            """;
    }

    /// <summary>
    /// Converts a position on the map to text for an XML template. On the map, y points down, but in templates, y
    /// points up.
    /// </summary>
    private static string PositionText(Vector2 position) => $"{position.X:0} {-position.Y:0} 0";

    private static IEnumerable<string> CreateMovingElements(ChapterMap map, Random random)
    {
        foreach (var (centre, scale) in map.MillSails)
        {
            yield return $"""<sprite sprite="map_sails" size="{80 * scale:0}" position="{PositionText(centre)}">"""
                + """<TurnTween to="0 0 -360" duration="9" ease="linear" style="loop" /></sprite>""";
        }

        foreach (var position in map.Glints)
        {
            yield return $"""<sprite sprite="map_glint" size="16" position="{PositionText(position)}">"""
                + $"{PingPong("Fade", -1, 0.9f, seconds: RandomBetween(0.9f, 2.2f))}</sprite>";
        }

        for (int region = 0; region < 3; region++)
        {
            var (foot, scale) = map.LairOf(region);
            // Subtracting moves the glow up from the lair's foot, as y still points down here.
            string position = PositionText(foot - new Vector2(0, 24 * scale));
            yield return $"""<sprite sprite="glow" size="160" effect="glow" """
                + $"""colour="#{map.Chapter.Regions[region].Light:X6}" position="{position}">"""
                + $"""{PingPong("Fade", 0, 0.16f, seconds: RandomBetween(1.4f, 2.2f))}</sprite>""";
        }

        for (int cloud = 0; cloud < 6; cloud++)
        {
            var position = new Vector2(cloud * 250 - 660 + RandomBetween(-60, 60), RandomBetween(-280, -190));
            // Clouds 1 and 4 drift to the left and the other four to the right. The tint is that
            // of the place where a cloud starts.
            float distance = cloud % 3 == 1 ? -150 : 170;
            yield return $"""<sprite sprite="map_cloud" scale="{RandomBetween(0.62f, 1.1f)}" alpha="0.55" """
                + $"""colour="#{map.RegionAt(position.X).Cloud:X6}">"""
                + $"{Drift(position, new(distance, 0), seconds: RandomBetween(22, 40))}</sprite>";
        }

        yield return CreateBirds();

        for (int mote = 0; mote < 30; mote++)
        {
            var position = new Vector2(RandomBetween(-640, 640), RandomBetween(-80, 280));
            // Both ends of the y range are negative, so motes rise.
            var way = new Vector2(RandomBetween(-40, 40), RandomBetween(-60, -24));
            yield return $"""<sprite sprite="map_mote" colour="#{map.RegionAt(position.X).Mote:X6}">"""
                + Drift(position, way, seconds: RandomBetween(4, 8))
                + $"{PingPong("Fade", -0.4f, 0.9f, seconds: RandomBetween(1.5f, 3))}</sprite>";
        }

        float RandomBetween(float min, float max) => MathF.Round(float.Lerp(min, max, random.NextSingle()), 2);

        string CreateBirds()
        {
            // The flight starts and ends outside the screen, whose half width is 640, so the jump
            // back at the end of the loop isn't seen. It covers 1800 units in 60 seconds, 30 a
            // second.
            var start = new Vector2(-760, RandomBetween(-190, -150));
            var end = start + new Vector2(1800, -90);
            string move =
                $"""<MoveTween from="{PositionText(start)}" to="{PositionText(end)}" """
                + """duration="60" ease="linear" style="loop" />""";
            return $"""
                <object name="birds">{move}{string.Concat(Enumerable.Range(0, 4).Select(CreateBird))}</object>
                """;
        }

        string CreateBird(int index)
        {
            // A negative y scale turns the bird upside down for part of the beat. Each bird draws
            // its own duration, so the flock doesn't flap in step.
            string wingBeat = PingPong("Scale", "1 1 1", "1 -0.5 1", seconds: RandomBetween(0.36f, 0.5f));
            // Offsets are relative to the flock and written directly, with y upwards. The birds
            // trail at x 0, -17, -34 and -51, with y 0, 11, -6 and 5.
            return $"""
                    <sprite sprite="map_bird" size="16 8" colour="#242848"
                        position="{-index * 17} {index % 2 * 14 - index * 3} 0">
                    """ + $"{wingBeat}</sprite>";
        }
    }

    private static string PingPong(string kind, object from, object to, float seconds) =>
        $"""<{kind}Tween from="{from}" to="{to}" duration="{seconds}" ease="sineInOut" style="pingPong" />""";

    /// <summary>
    /// The way is added in map coordinates, before the sign of y is turned, so a negative y moves
    /// up the screen.
    /// </summary>
    private static string Drift(Vector2 start, Vector2 way, float seconds) =>
        PingPong("Move", PositionText(start), PositionText(start + way), seconds);
}
