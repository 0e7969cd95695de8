using Orvane.Art.Icons;
using static Orvane.Art.Icons.Outline;
using static Orvane.Art.Maps.MapRegion;

namespace Orvane.Art.Maps;

/// <summary>
/// Paints the map of a chapter: one landscape with three regions from left to right. The picture is larger than most
/// screens, so that it fills windows of any shape. The origin is the centre, and y points down.
/// </summary>
public sealed partial class ChapterMap
{
    public const int Width = 1720;
    public const int Height = 960;

    // The right and the lower edge of the picture. The left and the upper edge are at the negative of these values.
    private const float Right = Width / 2;
    private const float Bottom = Height / 2;

    /// <summary>Y position at which land and sky meet.</summary>
    private const float Horizon = -112;

    private readonly SvgSheet sheet = new(Width, Height);
    private readonly Pen pen;
    private readonly Random random;

    /// <summary>X positions at which the second and the third region begin.</summary>
    private readonly float[] borders;

    public ChapterMap(MapChapter chapter)
    {
        Chapter = chapter;
        pen = sheet.Pen;
        random = new Random(chapter.Seed);
        Road = new MapRoad(random);
        borders = [Road.Points[Road.BorderIndex(0)].X, Road.Points[Road.BorderIndex(1)].X];
        pen.Frame(Box(-Right, -Bottom, Width, Height));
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
    /// Centres and scales of the windmill sails. The game shows a turning sprite at each of these positions.
    /// </summary>
    public List<(Vector2 Centre, float Scale)> MillSails { get; } = [];

    /// <summary>Positions on rivers and lakes at which the game shows a glint.</summary>
    public List<Vector2> Glints { get; } = [];

    public string Svg => sheet.ToString();

    /// <summary>Returns an SVG picture of a boss's lair and its surroundings.</summary>
    public string PictureOfLair(int region, int width, int height)
    {
        // The map is shrunk by this factor, so that the surroundings of the lair fit into the picture.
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

    /// <summary>
    /// Returns the scale of objects at this y position. Objects further down are nearer, so they are larger.
    /// </summary>
    private static float ScaleAt(float y) => 0.46f + (y - Horizon) / 560;

    private float RandomBetween(float min, float max) => float.Lerp(min, max, random.NextSingle());

    /// <summary>
    /// Returns a colour of the region at this x. Within <paramref name="blendDistance"/> of a border, the colour is
    /// mixed with that of the neighbouring region.
    /// </summary>
    private int BlendRegions(float x, float blendDistance, Func<MapRegion, int> colourOf)
    {
        var regions = Chapter.Regions;
        int firstTwo = Mix(colourOf(regions[0]), colourOf(regions[1]), ShareBeyond(borders[0]));
        return Mix(firstTwo, colourOf(regions[2]), ShareBeyond(borders[1]));

        float ShareBeyond(float border) => Math.Clamp((x - border) / (2 * blendDistance) + 0.5f, 0, 1);
    }

    /// <summary>
    /// Fills a shape with the colours of the regions. From left to right, each colour blends into the next.
    /// </summary>
    private void FillWithRegions(Outline shape, float blendDistance, Func<MapRegion, int> colourOf, float opacity = 1)
    {
        const int steps = 25;
        var stops = Enumerable
            .Range(0, steps + 1)
            .Select(step => (float)step / steps)
            .Select(share => new Stop(share, BlendRegions(share * Width - Right, blendDistance, colourOf)));
        sheet.Fill(OnSheet(shape), sheet.Linear(Vector2.Zero, new(Width, 0), stops), opacity);
    }

    /// <summary>
    /// Converts a shape from the map, whose origin is the centre, to the SVG sheet, whose origin is the top left
    /// corner.
    /// </summary>
    private static Outline OnSheet(Outline shape) => shape.Transformed(Matrix3x2.CreateTranslation(Right, Bottom));

    /// <summary>
    /// Returns a band along a line, such as a road or a river. The map shows the land at an angle, so the band is
    /// narrower where the line runs from left to right.
    /// </summary>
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
