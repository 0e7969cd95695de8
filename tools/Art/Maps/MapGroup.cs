using Orvane.Art.Campaign;
using Orvane.Art.Icons;
using static Orvane.Art.Maps.Region;

namespace Orvane.Art.Maps;

/// <summary>
/// A page of the world map: the places of its stages 1 to 4, 5 to 8 and 9 to 12, and the seed that lays the land out.
/// </summary>
public sealed record Chapter(int Number, int Seed, Region First, Region Second, Region Third)
{
    public Region this[int third] =>
        third == 0 ? First
        : third == 1 ? Second
        : Third;
}

internal sealed class MapGroup : ArtGroup
{
    public override string Name => "Maps";

    public override string[] Inputs => [Plan.File];

    public override void Make(ArtOutput output)
    {
        Parallel.ForEach(Plan.Read(output.Repository).Chapters.Select(PageOf), chapter =>
        {
            var painting = new Painting(chapter);
            output.Write($"art/map/map_chapter_{chapter.Number}.svg", painting.Svg);
            output.Write($"art/map/picture_chapter_{chapter.Number}.svg", painting.CutOut(0, 192, 108));
            output.Write($"templates/Prefabs/UI/Stage/Sets/chapter_{chapter.Number}.xml", StageSet.Of(painting));
        });

        foreach (var (name, width, height, draw) in Pieces.All)
        {
            var sheet = new Sheet(width, height);
            sheet.Pen.Frame(Outline.Box(-width / 2f, -height / 2f, width, height));
            draw(sheet.Pen);
            output.Write($"art/map/{name}.svg", sheet.ToString());
        }

        foreach (var (name, guide) in Guides.All)
            output.Write($"art/guide/{name}.svg", guide.Paint());
    }

    private static Chapter PageOf(ChapterPlan plan)
    {
        var regions = Array.ConvertAll(plan.Places, place => Lit(
                plan.Look,
                place switch
                {
                    "fields" => Fields,
                    "ice" => Ice,
                    "ember" => Ember,
                    "dungeon" => Dungeon,
                    _ => Tower,
                }
            ));
        return new Chapter(plan.Number, plan.Seed, regions[0], regions[1], regions[2]);
    }

    private static Region Lit(Look? look, Region region)
    {
        if (look == null)
            return region;
        Tones Cast(Tones tones, float share) =>
            new(
                Mix(tones.Lit, look.Sun, share * 0.7f),
                Mix(tones.Shade, look.Fog, share),
                Mix(tones.Top, look.Sky, share * 0.5f)
            );
        return region with
        {
            Zenith = Mix(region.Zenith, look.Sky, 0.8f),
            Sky = Mix(region.Sky, look.Fog, 0.75f),
            Haze = Mix(region.Haze, look.Sun, 0.7f),
            Cloud = Mix(region.Cloud, look.Fill, 0.5f),
            Peaks = Cast(region.Peaks, 0.45f),
            Ground = Cast(region.Ground, 0.28f),
            Rock = Cast(region.Rock, 0.25f),
        };
    }
}
