using Orvane.Art.Icons;
using static Orvane.Art.Icons.Outline;
using static Orvane.Art.Maps.MapRegion;

namespace Orvane.Art.Maps;

/// <summary>Paints the map of a chapter. The origin is the centre of the map, and y points down.</summary>
public sealed partial class ChapterMap
{
    // Every window shows at least the middle 1280 × 720 of the map.
    public const int Width = 1720;
    public const int Height = 960;

    private const float Left = -Width / 2;
    private const float Right = Width / 2;
    private const float Top = -Height / 2;
    private const float Bottom = Height / 2;

    private const float Horizon = -112;

    private readonly SvgSheet sheet = new(Width, Height);
    private readonly Pen pen;
    private readonly Random random;

    private readonly float[] borders;

    public ChapterMap(MapChapter chapter)
    {
        Chapter = chapter;
        pen = sheet.Pen;
        random = new Random(chapter.Seed);
        Road = new MapRoad(random);
        borders = [Road.Points[Road.BorderIndex(0)].X, Road.Points[Road.BorderIndex(1)].X];
        pen.Frame(Box(Left, Top, Width, Height));
        PaintSky();
        PaintMountains();
        PaintHills();
        PaintWaters();
        PaintRoad();
        PaintObjects();
        PaintForeground();
    }

    public MapChapter Chapter { get; }

    public MapRoad Road { get; }

    /// <summary>
    /// Positions and sizes of the sails of all windmills. The picture of the map contains no sails, because the game
    /// adds them as sprites that turn.
    /// </summary>
    public List<(Vector2 Centre, float Scale)> MillSails { get; } = [];

    public List<Vector2> Glints { get; } = [];

    public string Svg => sheet.ToString();

    public string PictureOfLair(int region, int width, int height)
    {
        const float zoomOut = 2.5f;
        var lair = LairOf(region);
        var size = new Vector2(width, height) * zoomOut;
        var centre = lair.Foot + new Vector2(Right, Bottom - 46 * lair.Scale);
        var corner = Vector2.Clamp(centre - size / 2, Vector2.Zero, new Vector2(Width, Height) - size);
        string viewBox = FormattableString.Invariant($"{corner.X:0} {corner.Y:0} {size.X:0} {size.Y:0}");
        return Svg.Replace(
            $"viewBox=\"0 0 {Width} {Height}\" width=\"{Width}\" height=\"{Height}\"",
            $"viewBox=\"{viewBox}\" width=\"{width}\" height=\"{height}\""
        );
    }

    public MapRegion RegionAt(float x) => Chapter.Regions[borders.Count(border => border < x)];

    private static float ScaleAt(float y) => 0.46f + (y - Horizon) / 560;

    private float RandomBetween(float min, float max) => float.Lerp(min, max, random.NextSingle());

    private int BlendRegions(float x, float blendDistance, Func<MapRegion, int> colourOf)
    {
        var regions = Chapter.Regions;
        int firstTwo = Mix(colourOf(regions[0]), colourOf(regions[1]), ShareBeyond(borders[0]));
        return Mix(firstTwo, colourOf(regions[2]), ShareBeyond(borders[1]));

        float ShareBeyond(float border) => Math.Clamp((x - border) / (2 * blendDistance) + 0.5f, 0, 1);
    }

    private void FillWithRegions(Outline shape, float blendDistance, Func<MapRegion, int> colourOf, float opacity = 1)
    {
        const int steps = 25;
        var stops = Enumerable
            .Range(0, steps + 1)
            .Select(step => (float)step / steps)
            .Select(share => new Stop(share, BlendRegions(Left + share * Width, blendDistance, colourOf)));
        sheet.Fill(OnSheet(shape), sheet.Linear(Vector2.Zero, new(Width, 0), stops), opacity);
    }

    /// <summary>
    /// Converts a shape from map coordinates to SVG coordinates. The origin of the map is its centre, but the origin of
    /// the SVG picture is its top left corner.
    /// </summary>
    private static Outline OnSheet(Outline shape) => shape.Transformed(Matrix3x2.CreateTranslation(-Left, -Top));

    /// <summary>Returns the outline of a road or river.</summary>
    private static Outline Ribbon(List<Vector2> line, Func<int, float> halfWidthAt)
    {
        var leftSide = line.Select((point, index) => point + OffsetAt(index));
        var rightSide = line.Select((point, index) => point - OffsetAt(index));
        return Polygon([.. leftSide, .. rightSide.Reverse()]);

        Vector2 OffsetAt(int index)
        {
            var previous = line[Math.Max(index - 1, 0)];
            var next = line[Math.Min(index + 1, line.Count - 1)];
            var direction = Vector2.Normalize(next - previous);
            return new Vector2(-direction.Y, direction.X * 0.75f) * halfWidthAt(index);
        }
    }
}
