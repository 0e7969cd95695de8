using Orvane.Art.Icons;
using static Orvane.Art.Maps.Region;

namespace Orvane.Art.Maps;

/// <summary>A page of the world map: the places of its stages 1 to 4, 5 to 8 and 9 to 12, and the seed that lays the land out.</summary>
public sealed record Chapter(int Number, int Seed, Region First, Region Second, Region Third)
{
    public Region this[int third] => third == 0 ? First : third == 1 ? Second : Third;
}

internal sealed class MapGroup : ArtGroup
{
    private static readonly Chapter[] Chapters =
    [
        new(1, 3, Fields, Fields, Dungeon),
        new(2, 12, Ice, Tower, Ember),
    ];

    public override string Name => "Maps";

    public override void Make(ArtOutput output)
    {
        Parallel.ForEach(Chapters, chapter =>
        {
            var painting = new Painting(chapter);
            output.Write($"art/map/map_chapter_{chapter.Number}.svg", painting.Svg);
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
}
