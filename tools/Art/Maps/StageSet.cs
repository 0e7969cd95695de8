namespace Orvane.Art.Maps;

/// <summary>The template of a chapter: its painting, what moves on it, and the twelve stages.</summary>
internal static class StageSet
{
    private const string Parts = "Prefabs/UI/Stage/";

    public static string Of(Painting map)
    {
        int chapter = map.Chapter.Number;
        var nodes = map.Route.Stages.Select(
            (spot, i) =>
                $"""
                    <use id="stage{i + 1}" template="{Parts}{(i % 4 == 3 ? "stage_node_boss" : "stage_node")}"
                        position="{At(spot)}">
                        <change of="#node" a_iStageID="{chapter * 10000 + (i + 1) * 100}" />
                        <change of="#number" text="{i + 1}" />
                      </use>
                    """
        );
        return $"""
            <object name="chapter_{chapter}" size="1280 720">
              <KQ_StageBtnSetCtrl m_vBtnSet="{string.Join(' ', map.Route.Stages.Select((_, i) => $"#stage{i + 1}"))}" />
              <sprite name="land" sprite="map_chapter_{chapter}" />
              {string.Join("\n  ", Motions(map, new Random(map.Chapter.Seed)).Concat(nodes))}
            </object>

            """;
    }

    private static string At(Vector2 spot) => $"{spot.X:0} {-spot.Y:0} 0";

    private static IEnumerable<string> Motions(Painting map, Random dice)
    {
        float Between(float least, float most) => MathF.Round(float.Lerp(least, most, dice.NextSingle()), 2);
        string Sway(string kind, object from, object to, float seconds) =>
            $"""<{kind}Tween from="{from}" to="{to}" duration="{seconds}" ease="sineInOut" style="pingPong" />""";
        string Drift(Vector2 from, Vector2 by, float seconds) => Sway("Move", At(from), At(from + by), seconds);

        foreach (var (hub, scale) in map.Sails)
        {
            yield return $"""<sprite sprite="map_sails" size="{80 * scale:0}" position="{At(hub)}">"""
                + """<TurnTween to="0 0 -360" duration="9" ease="linear" style="loop" /></sprite>""";
        }

        foreach (var spot in map.Glints)
        {
            yield return $"""<sprite sprite="map_glint" size="16" position="{At(spot)}">"""
                + $"{Sway("Fade", -1, 0.9f, Between(0.9f, 2.2f))}</sprite>";
        }

        for (int third = 0; third < 3; third++)
        {
            var (foot, scale) = map.Landmark(third);
            yield return $"""<sprite sprite="glow" size="160" effect="glow" colour="#{map.Chapter[third].Light:X6}" """
                + $"""position="{At(foot - new Vector2(0, 24 * scale))}">"""
                + $"""{Sway("Fade", 0, 0.16f, Between(1.4f, 2.2f))}</sprite>""";
        }

        for (int i = 0; i < 6; i++)
        {
            var spot = new Vector2(i * 250 - 660 + Between(-60, 60), Between(-280, -190));
            yield return $"""<sprite sprite="map_cloud" scale="{Between(0.62f, 1.1f)}" alpha="0.55" """
                + $"""colour="#{map.RegionAt(spot.X).Cloud:X6}">"""
                + $"""{Drift(spot, new(i % 3 == 1 ? -150 : 170, 0), Between(22, 40))}</sprite>""";
        }

        var flock = new Vector2(-760, Between(-190, -150));
        yield return """<object name="birds"><MoveTween """
            + $"""from="{At(flock)}" to="{At(flock + new Vector2(1800, -90))}" """
            + """duration="60" ease="linear" style="loop" />"""
            + string.Concat(
                Enumerable
                    .Range(0, 4)
                    .Select(i =>
                        $"""
                            <sprite sprite="map_bird" size="16 8" colour="#242848"
                                position="{-i * 17} {i % 2 * 14 - i * 3} 0">
                            """ + $"""{Sway("Scale", "1 1 1", "1 -0.5 1", Between(0.36f, 0.5f))}</sprite>"""
                    )
            )
            + "</object>";

        for (int i = 0; i < 30; i++)
        {
            var spot = new Vector2(Between(-640, 640), Between(-80, 280));
            yield return $"""<sprite sprite="map_mote" colour="#{map.RegionAt(spot.X).Mote:X6}">"""
                + Drift(spot, new(Between(-40, 40), Between(-60, -24)), Between(4, 8))
                + $"{Sway("Fade", -0.4f, 0.9f, Between(1.5f, 3))}</sprite>";
        }
    }
}
