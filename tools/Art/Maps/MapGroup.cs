/*
 * Writes the SVG and XML files for the campaign maps. Generate reads the campaign plan, turns each
 * chapter's places and look into a MapChapter, and lets a ChapterMap supply the map, the lair
 * picture and the stage template. The loose sprites and the guide portraits follow one after
 * another, once the parallel chapter work has finished.
 */
using Orvane.Art.Campaign;
using Orvane.Art.Icons;
using static Orvane.Art.Maps.MapRegion;

namespace Orvane.Art.Maps;

/// <summary>The three regions contain the stages 1 to 4, 5 to 8, and 9 to 12.</summary>
public sealed record MapChapter(int Number, int Seed, MapRegion[] Regions);

internal sealed class MapGroup : ArtGroup
{
    public override string Name => "Maps";

    public override string[] Inputs => [CampaignPlan.File, "tools/Art/Campaign/CampaignPlan.cs", "tools/Art/Icons"];

    public override void Generate(ArtOutput output)
    {
        var chapters = CampaignPlan.Read(output.Repository).Chapters.Select(CreateMapChapter);
        // The Select is lazy, so each MapChapter is built while this loop enumerates. The body
        // runs on several threads, which means output.Write gets concurrent calls and nothing in
        // here may depend on chapter order.
        Parallel.ForEach(chapters, chapter =>
        {
            var map = new ChapterMap(chapter);
            string name = $"chapter_{chapter.Number}";
            output.Write($"art/map/map_{name}.svg", map.Svg);
            output.Write($"art/map/picture_{name}.svg", map.PictureOfLair(region: 0, width: 192, height: 108));
            output.Write($"templates/Prefabs/UI/Stage/Sets/{name}.xml", StageSet.CreateTemplate(map));
        });

        foreach (var (name, width, height, draw) in MapSprites.All)
        {
            var sheet = new SvgSheet(width, height);
            // Sprites are drawn around the origin, so a 220 by 60 sheet spans -110 to 110 and -30
            // to 30.
            sheet.Pen.Frame(Outline.Box(-width / 2f, -height / 2f, width, height));
            draw(sheet.Pen);
            output.Write($"art/map/{name}.svg", sheet.ToString());
        }

        foreach (var (name, portrait) in GuidePortraits.All)
            output.Write($"art/guide/{name}.svg", portrait.Paint());
    }

    private static MapChapter CreateMapChapter(ChapterPlan plan)
    {
        var regions = Array.ConvertAll(plan.Places, place => ApplyLook(plan.Look, RegionOf(place)));
        return new MapChapter(plan.Number, plan.Seed, regions);
    }

    /// <summary>
    /// Any name without an arm of its own becomes Tower, so a new place needs an arm here.
    /// </summary>
    private static MapRegion RegionOf(string place) =>
        place switch
        {
            "fields" => Fields,
            "ice" => Ice,
            "ember" => Ember,
            "dungeon" => Dungeon,
            _ => Tower,
        };

    private static MapRegion ApplyLook(StageLook? look, MapRegion region)
    {
        if (look == null)
            return region;

        // The copy leaves the shared static region untouched. Light, Mote, Water, Road and Walls
        // keep the region's own colours.
        return region with
        {
            Zenith = Mix(region.Zenith, look.Sky, 0.8f),
            Sky = Mix(region.Sky, look.Fog, 0.75f),
            Haze = Mix(region.Haze, look.Sun, 0.7f),
            Cloud = Mix(region.Cloud, look.SkyLight, 0.5f),
            Peaks = MixTones(region.Peaks, share: 0.45f),
            Ground = MixTones(region.Ground, share: 0.28f),
            Rock = MixTones(region.Rock, share: 0.25f),
        };

        // For Ground, a share of 0.28 moves Lit by 0.196, Shade by 0.28 and Extra by 0.14.
        Tones MixTones(Tones tones, float share) =>
            new(
                Lit: Mix(tones.Lit, look.Sun, share * 0.7f),
                Shade: Mix(tones.Shade, look.Fog, share),
                Extra: Mix(tones.Extra, look.Sky, share * 0.5f)
            );
    }
}
