/*
 * Paints a chapter's three places as one wide landscape held as SVG text. The constructor does the
 * whole job: it lays the road, finds the two borders between the places, then paints from the sky
 * forwards, later layers covering earlier ones. Colours pass from place to place through Blend,
 * while RegionAt picks a single place where a yes or no is needed. Coordinates start at the middle
 * of the picture, y downwards; FillAcross and FadeDown shift their shapes to the sheet's top left
 * origin. One seeded Random serves road and painting, so the order of draws is part of the result.
 */
using Orvane.Art.Icons;
using static Orvane.Art.Icons.Outline;
using static Orvane.Art.Maps.Region;

namespace Orvane.Art.Maps;

/// <summary>
/// A chapter as one landscape, its three places from left to right. It is larger than the screen, for windows of other
/// shapes.
/// </summary>
public sealed partial class Painting
{
    public const int Width = 1720;
    public const int Height = 960;

    /// <summary>
    /// Half the width, so x runs from -860 to 860. The division is in whole numbers, so an odd size
    /// would lose half a unit.
    /// </summary>
    private const float Right = Width / 2;
    private const float Bottom = Height / 2;
    /// <summary>
    /// Negative because it lies above the middle. Peaks stand on it, the first crest starts 2 below
    /// it and ScaleAt measures from it.
    /// </summary>
    private const float Horizon = -112;

    private readonly Sheet sheet = new(Width, Height);
    private readonly Pen pen;
    private readonly Random dice;
    /// <summary>
    /// The x of the two borders, left to right. Blend and RegionAt read them, so they must be set
    /// before the first Paint call.
    /// </summary>
    private readonly float[] borders;

    public Painting(Chapter chapter)
    {
        (Chapter, pen, dice) = (chapter, sheet.Pen, new Random(chapter.Seed));
        // The route takes its draws before the painting does. One draw more or less, here or in a
        // Paint method, changes whatever is drawn by chance after it.
        Route = new Route(dice);
        borders = [Route.Road[Route.Border(0)].X, Route.Road[Route.Border(1)].X];
        pen.Frame(Box(-Right, -Bottom, Width, Height));
        PaintSky();
        PaintPeaks();
        PaintGround();
        PaintWaters();
        PaintRoad();
        PaintWhatStands();
        PaintNearEdge();
    }

    public Chapter Chapter { get; }

    public Route Route { get; }

    public string Svg => sheet.ToString();

    /// <summary>What lies round the landmark of one of its places, in a picture of that size.</summary>
    public string CutOut(int third, int width, int height)
    {
        // Map units for one unit of the cut-out, so a picture 200 wide shows 500 units of the
        // landscape.
        const float shown = 2.5f;
        var (foot, scale) = Landmark(third);
        // Centres the frame a little above the landmark's foot, in sheet coordinates, then pushes
        // it back inside the sheet. The limits are in order only up to a width of 688 and a height
        // of 384, as 2.5 times that fills the sheet.
        var corner = Vector2.Clamp(
            foot + new Vector2(Right, Bottom - 46 * scale) - new Vector2(width, height) * shown / 2,
            Vector2.Zero,
            new Vector2(Width, Height) - new Vector2(width, height) * shown
        );
        string frame = FormattableString.Invariant($"{corner.X:0} {corner.Y:0} {width * shown:0} {height * shown:0}");
        // The search text must match the sheet's own header to the letter. Replace reports no
        // miss: it would return the whole landscape at full size.
        return Svg.Replace(
            $"viewBox=\"0 0 {Width} {Height}\" width=\"{Width}\" height=\"{Height}\"",
            $"viewBox=\"{frame}\" width=\"{width}\" height=\"{height}\""
        );
    }

    /// <summary>Where the sails of windmills turn, and how large they are.</summary>
    public List<(Vector2 Hub, float Scale)> Sails { get; } = [];

    /// <summary>Places on rivers and lakes.</summary>
    public List<Vector2> Glints { get; } = [];

    /// <summary>
    /// The number of borders left of x is the index of the place: 0, 1 or 2. An x exactly on a
    /// border still belongs to the place on its left.
    /// </summary>
    public Region RegionAt(float x) => Chapter[borders.Count(border => border < x)];

    /// <summary>
    /// Size grows evenly down the picture: 0.46 at the horizon, 0.96 at y = 168 and 1.46 at y =
    /// 448.
    /// </summary>
    private static float ScaleAt(float y) => 0.46f + (y - Horizon) / 560;

    private float Between(float least, float most) => float.Lerp(least, most, dice.NextSingle());

    /// <summary>A colour that passes from one place's to the next within so much of their border.</summary>
    private int Blend(float x, float reach, Func<Region, int> colour)
    {
        // Goes from 0 at reach left of the border to 1 at reach right of it, so the passage is
        // twice reach wide. With a reach of 60, a point 30 to the right gives 30 / 120 + 0.5 =
        // 0.75. Reach must be above 0.
        float Past(float border) => Math.Clamp((x - border) / (2 * reach) + 0.5f, 0, 1);
        return Mix(Mix(colour(Chapter[0]), colour(Chapter[1]), Past(borders[0])), colour(Chapter[2]), Past(borders[1]));
    }

    private void FillAcross(Outline shape, float reach, Func<Region, int> colour, float opacity = 1)
    {
        // SVG gradients take fixed stops, so Blend is sampled at 26 places, 68.8 units apart. The
        // gradient spans the sheet and not the shape, which makes shapes with the same colours and
        // reach agree at the same x.
        var stops = Enumerable
            .Range(0, 26)
            .Select(i => new Stop(i / 25f, Blend(i / 25f * Width - Right, reach, colour)));
        sheet.Fill(OnSheet(shape), sheet.Linear(Vector2.Zero, new(Width, 0), stops), opacity);
    }

    private void FadeDown(Outline shape, float from, float to, int colour, float above, float below) =>
        sheet.Fill(
            OnSheet(shape),
            sheet.Linear(new(0, from + Bottom), new(0, to + Bottom), [new(0, colour, above), new(1, colour, below)])
        );

    private static Outline OnSheet(Outline shape) => shape.By(Matrix3x2.CreateTranslation(Right, Bottom));

    private void PaintSky()
    {
        // Reaches 30 below the horizon, so that no gap shows between the sky and the land painted
        // over it.
        FillAcross(Box(-Right, -Bottom, Width, Bottom + Horizon + 30), 260, land => land.Zenith);
        for (float x = -Right; x <= Right; x += 215)
            pen.At(x, Horizon).Stretched(1.5f, 1).Halo(0, 0, 290, Blend(x, 200, land => land.Sky), 0.85f);
        for (float x = -Right; x <= Right; x += 215)
            pen.At(x, Horizon - 10).Stretched(2, 1).Halo(0, 0, 170, Blend(x, 200, land => land.Haze), 0.85f);

        for (int i = 0; i < 170; i++)
        {
            // The place is looked up at a shifted x, which makes the stars thin out round the
            // border of a sunny place instead of ending at a line. The number of draws depends on
            // HasSun, so changing that flag also moves what is painted later.
            var (x, y) = (Between(-Right, Right), Between(-Bottom, -215));
            if (!RegionAt(x + Between(-120, 120)).HasSun)
            {
                pen.Flat(
                    i % 14 == 0
                        ? Star(4, 6, 1.2f).By(Matrix3x2.CreateTranslation(x, y))
                        : Circle(x, y, Between(0.6f, 1.4f)),
                    0xFFF8E8,
                    0.75f
                );
            }
        }

        // The left of the sky lies behind the chapter's title.
        var (first, last) = (new Vector2(Between(-150, -60), -236), new Vector2(Between(250, 310), -244));
        // Both tests lead to the same spot, so a sunny first place has its sun drawn away from the
        // left edge.
        if (RegionAt(first.X).HasSun || Chapter[0].HasSun)
            Sun(first);
        // The && binds before the ||. A moon in the third place wins and hangs on the right; a
        // moon of the middle place alone takes the spot at first, and gives way if the first place
        // is sunny.
        if (Chapter[1].HasMoon && !Chapter[0].HasSun || Chapter[2].HasMoon)
            Moon(Chapter[2].HasMoon ? last : first);
        foreach (int third in Enumerable.Range(0, 3).Where(third => Chapter[third].HasAurora))
        {
            pen.At(third * 400 - 360, -250)
                .Each(
                    veil => veil.Flat("M-300 10C-160 -70 -40 50 260 -60C-20 84 -160 -34 -300 10Z", 0x7CFFD8, 0.16f),
                    (0, 0, 1, 0),
                    (10, -8, 1.05f, 0),
                    (30, -18, 1.1f, -1),
                    (-40, 22, 0.8f, 2)
                );
        }

        for (int i = 0; i < 14; i++)
        {
            var (x, y) = (Between(-Right, Right), Between(-330, -170));
            Pieces.Cloud(pen.At(x, y, Between(0.6f, 1.3f)), Blend(x, 160, land => land.Cloud), 0.4f);
        }
    }

    private void Sun(Vector2 at) =>
        pen.At(at.X, at.Y)
            .Halo(0, 0, 250, 0xFFF2C0, 0.75f)
            .Around(14, ray => ray.Flat("M0 0 -11 -210H11Z", 0xFFF8D8, 0.07f))
            .Halo(0, 0, 64, Stuff.White)
            .Flat(Circle(0, 0, 25), 0xFFFDF0);

    private void Moon(Vector2 at) =>
        pen.At(at.X, at.Y)
            .Halo(0, 0, 110, 0xDCE5FF, 0.45f)
            .Flat(Circle(0, 0, 26), 0xF8F2E4)
            .Flat(Circle(-8, -7, 6) + Circle(9, 8, 4.5f) + Circle(-5, 13, 3), 0xD4D0DC);

    private void PaintPeaks()
    {
        // The far row comes first, with more haze and a foot 16 units higher, so that the near row
        // overlaps it.
        foreach (
            var (foot, least, most, haze) in ((float, float, float, float)[])[(-8, 60, 120, 0.55f), (8, 40, 104, 0.12f)]
        )
        {
            var peaks = new List<(float X, float High)>();
            // The sine makes neighbouring peaks rise and fall together, by a factor from 0.5 to
            // 1.1. Adding foot shifts the wave between the rows, and the seed shifts it between
            // chapters.
            for (float x = -Right; x < Right + 80; x += Between(60, 130))
                peaks.Add((x, Between(least, most) * (0.8f + 0.3f * MathF.Sin(x / 130 + Chapter.Seed + foot))));
            // Tall peaks go first, or they would hide the lower ones beside them.
            foreach (var (x, high) in peaks.OrderByDescending(peak => peak.High))
            {
                int Tone(Func<Tones, int> tone) =>
                    Blend(x, 110, land => Mix(tone(land.Peaks), Mix(land.Haze, land.Sky, 0.5f), haze));
                float lean = Between(-0.12f, 0.12f);
                // Places a point in fractions of the peak's height, so one drawing fits peaks of
                // different heights. The lean grows with up: for a height of 100 and a lean of
                // 0.1, the top moves 12.5 to the right. A negative up lies below the foot, where
                // the ground covers it.
                Vector2 At(float across, float up) =>
                    new(x + (across + lean * up) * high * 1.25f, Horizon + foot - up * high);
                // These corners are shared by several polygons below. They are drawn by lot once
                // and kept, as a new draw for each polygon would tear the faces apart.
                var (top, fold, shoulder) = (
                    At(0, 1),
                    At(Between(0.04f, 0.14f), 0.62f),
                    At(Between(-0.5f, -0.36f), Between(0.5f, 0.62f))
                );
                pen.Flat(
                        Polygon([At(-1.2f, -0.2f), shoulder, At(-0.27f, 0.64f), top, At(0.6f, 0)]),
                        Tone(tones => tones.Lit)
                    )
                    .Flat(
                        Polygon([
                            top,
                            At(0.3f, 0.62f),
                            At(0.44f, 0.58f),
                            At(1.2f, -0.2f),
                            At(0.2f, -0.2f),
                            At(-0.06f, 0.32f),
                            fold,
                        ]) + Polygon([shoulder, At(-0.3f, 0.22f), At(-0.44f, -0.2f), At(-0.52f, 0.2f)]),
                        Tone(tones => tones.Shade)
                    )
                    .Flat(
                        Polygon([top, fold, At(-0.03f, 0.7f), At(-0.12f, 0.58f), At(-0.17f, 0.68f), At(-0.27f, 0.64f)]),
                        Tone(tones => tones.Top)
                    )
                    .Flat(
                        Polygon([top, At(0.24f, 0.69f), At(0.15f, 0.72f), fold]),
                        Tone(tones => Mix(tones.Top, tones.Shade, 0.5f))
                    );
            }

            for (float x = -Right; x <= Right; x += 172)
                pen.At(x, Horizon + foot + 4).Stretched(5, 1).Halo(0, 0, 44, Blend(x, 140, land => land.Haze), 0.6f);
        }
    }

    private void PaintGround()
    {
        float[] crests = [Horizon + 2, -84, -40, 24, 104, 196, 300];
        foreach (var (row, y) in crests.Index())
        {
            // Haze fades row by row: 0.5, 0.33, 0.16, then 0 from the fourth row on, while the
            // swell grows from 7 to 34.
            var (phase, swell, haze) = (Between(0, 9), 7 + row * 4.5f, MathF.Max(0, 0.5f - row * 0.17f));
            var ridge = new List<Vector2>();
            for (float x = -Right - 40; x < Right + 90; x += Between(36, 64) + row * 5)
            {
                ridge.Add(
                    new(
                        x,
                        y
                            + swell
                                * (MathF.Sin(x / (70 + row * 16) + phase) * 0.8f + MathF.Sin(x / 47 + phase * 3) * 0.3f)
                    )
                );
            }
            // The strip runs on below the next crest by more than that crest can dip, so the next
            // hill hides its lower end. The last strip ends at the bottom of the picture.
            float end = row + 1 < crests.Length ? crests[row + 1] + swell + 16 : Bottom;
            int Tone(Region land, float shade) => Mix(Mix(land.Ground.Lit, land.Ground.Shade, shade), land.Haze, haze);

            // From the lit crest down into the shade of the next hill, in steps.
            const int Steps = 5;
            for (int step = 0; step < Steps; step++)
            {
                // Steps start ever lower, the last at 4 / 6.5 or about 62 percent of the way down.
                // They all reach down to end, so each covers the lower part of the one before.
                float sunk = step * (end - y) / (Steps + 1.5f);
                var edge = ridge.Select(point => point + new Vector2(0, sunk * Between(0.8f, 1.2f))).ToList();
                // The shade runs from 0 at the farthest crest to 6 * 0.045 + 4 * 0.13 = 0.79 at
                // the foot of the nearest hill.
                FillAcross(Polygon([.. edge, new(Right + 90, end), new(-Right - 40, end)]), 70, land =>
                    Tone(land, row * 0.045f + step * 0.13f)
                );
            }

            for (int i = 0; i + 1 < ridge.Count; i++)
            {
                var (from, to) = (ridge[i], ridge[i + 1]);
                var tip = new Vector2(Between(from.X, to.X + 30), to.Y + (end - y) * Between(0.2f, 0.5f));
                // With y downwards, a smaller y means that the ridge climbs to the right; such
                // slopes get a faint white and the others the dark ground tone.
                bool isLit = to.Y < from.Y;
                pen.Flat(
                    Polygon([from, to, tip]),
                    isLit ? Stuff.White : RegionAt(to.X).Ground.Top,
                    isLit ? 0.1f : 0.08f
                );
            }
        }
    }

    private void PaintRoad()
    {
        var road = Route.Road;
        // The wobble comes from the index and not from the dice, so the shadow and the surface,
        // both built with this, keep the same outline. At y = 30 the half width is about 10.6,
        // give or take 0.8.
        float HalfWidth(int i) => 12 * ScaleAt(road[i].Y) + MathF.Sin(i * 0.9f) * 0.8f + 2;
        FillAcross(
            Ribbon(road, i => HalfWidth(i) + 2.5f).By(Matrix3x2.CreateTranslation(0, 2)),
            60,
            land => land.Road.Shade,
            0.75f
        );
        FillAcross(Ribbon(road, HalfWidth), 60, land => land.Road.Lit);
        foreach (var point in road)
        {
            var stone = Oval(point.X + Between(-6, 6), point.Y + Between(-4, 4), Between(2, 4.5f), Between(1.2f, 2.2f));
            pen.Flat(stone, Blend(point.X, 60, land => land.Road.Top));
        }

        foreach (int at in bridges)
        {
            // The direction is taken across both neighbours, so a bridge can't stand on the first
            // or last point of the road.
            var along = road[at + 1] - road[at - 1];
            var walls = new Tones(0xE0B078, 0x6C4430, 0);
            pen.At(
                    road[at].X,
                    road[at].Y,
                    ScaleAt(road[at].Y) + 0.1f,
                    float.RadiansToDegrees(MathF.Atan2(along.Y, along.X)) * 0.8f
                )
                .Flat("M-38 10Q0 0 38 10V20H24Q0 4 -24 20H-38Z", walls.Shade)
                .Flat("M-38 -11Q0 -21 38 -11V11Q0 1 -38 11Z", Mix(walls.Lit, walls.Shade, 0.4f))
                .Line("M-24 -13V7M-12 -15V6M0 -15V5M12 -15V6M24 -13V7", walls.Shade, 1.2f, 0.6f)
                .Line("M-38 -12Q0 -22 38 -12M-38 10Q0 0 38 10", walls.Lit, 4.5f)
                .Both(side => side.Flat(Box(34, -20, 7, 11) + Box(34, 2, 7, 12), walls.Lit));
        }
    }

    /// <summary>A band along a line; seen from above at a slant, it is flatter where it runs across.</summary>
    private static Outline Ribbon(List<Vector2> line, Func<int, float> halfWidth)
    {
        Vector2 Side(int i)
        {
            // At the ends the point itself stands in for the missing neighbour. The two points
            // must differ, as a zero length can't be normalized.
            var along = Vector2.Normalize(line[Math.Min(i + 1, line.Count - 1)] - line[Math.Max(i - 1, 0)]);
            return new Vector2(-along.Y, along.X * 0.75f) * halfWidth(i);
        }

        // Goes out along one side and back along the other. Without Reverse the outline would
        // cross itself.
        return Polygon([
            .. line.Select((point, i) => point + Side(i)),
            .. line.Select((point, i) => point - Side(i)).Reverse(),
        ]);
    }

    private void PaintNearEdge()
    {
        FadeDown(Box(-Right, 220, Width, Bottom - 220), 220, 400, 0x0E1430, 0, 0.6f);
        foreach (var (foot, dark) in ((float, float)[])[(392, 0), (450, 0.5f), (520, 0.8f)])
        {
            for (float x = -Right; x < Right; x += Between(26, 60))
            {
                // Keeps the middle open and lets the plants tower at the sides: 0.03 at x = 320, 1
                // at 640 and, through the cap, about 1.6 from 704 outwards.
                float rise = MathF.Pow(MathF.Min(MathF.Abs(x) / 640, 1.1f), 5);
                int colour = Mix(Blend(x, 80, land => land.Ground.Top), 0x0A0C1C, dark);
                pen.At(x, foot + Between(0, 16), Between(1.2f, 1.7f) + rise * 1.5f)
                    .Flat(
                        RegionAt(x).WaterGlows
                            ? "M-22 40 -13 -20 -6 -9 -2 -46 6 -12 12 -26 24 40Z"
                            : "M0 -50 9 -33H5L13 -19H8L17 -4H11L26 40H-26L-11 -4H-17L-8 -19H-13L-5 -33H-9Z",
                        colour
                    );
            }
        }
    }
}
