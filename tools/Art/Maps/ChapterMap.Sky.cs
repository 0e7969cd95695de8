/*
 * Paints the backdrop of a chapter map, from the top edge down to the mountains along the horizon.
 * The constructor calls PaintSky first and PaintMountains right after it, and within both the
 * later layers cover the earlier ones. Colours go through BlendRegions, which fades between the
 * three regions around their borders, so the road and the borders must exist before anything is
 * painted here. Scattered positions and sizes come from the one seeded random generator, so
 * adding, removing or reordering a draw changes what the same seed gives from there on.
 */
using Orvane.Art.Icons;
using static Orvane.Art.Icons.Outline;
using static Orvane.Art.Maps.MapRegion;

namespace Orvane.Art.Maps;

public sealed partial class ChapterMap
{
    private void PaintSky()
    {
        // Bottom equals -Top, so this height ends the box 30 below the horizon: -480 + (480 - 112
        // + 30) = -82. The overlap keeps sky behind the feet of the mountains.
        FillWithRegions(Box(Left, Top, Width, Bottom + Horizon + 30), blendDistance: 260, region => region.Zenith);
        // 1720 / 215 is 8, so nine glows reach from edge to edge. Their radius is larger than the
        // step, which merges them into one band.
        for (float x = Left; x <= Right; x += 215)
        {
            int colour = BlendRegions(x, blendDistance: 200, region => region.Sky);
            pen.At(x, Horizon).Scaled(1.5f, 1).Halo(0, 0, radius: 290, colour, opacity: 0.85f);
        }

        // Haze comes second, so that it lies over the sky colour in a flatter band near the
        // horizon.
        for (float x = Left; x <= Right; x += 215)
        {
            int colour = BlendRegions(x, blendDistance: 200, region => region.Haze);
            pen.At(x, Horizon - 10).Scaled(2, 1).Halo(0, 0, radius: 170, colour, opacity: 0.85f);
        }

        PaintStars();
        PaintSunAndMoon();
        for (int region = 0; region < 3; region++)
        {
            if (Chapter.Regions[region].HasAurora)
                PaintAurora(region);
        }

        // Clouds come last and veil the stars, sun, moon and aurora.
        for (int cloud = 0; cloud < 14; cloud++)
        {
            float x = RandomBetween(Left, Right);
            float y = RandomBetween(-330, -170);
            var cloudPen = pen.At(x, y, RandomBetween(0.6f, 1.3f));
            int colour = BlendRegions(x, blendDistance: 160, region => region.Cloud);
            MapSprites.Cloud(cloudPen, colour, opacity: 0.4f);
        }
    }

    private void PaintStars()
    {
        // 170 is the number of tries, not of stars, because those that fall on a sunny region are
        // skipped.
        for (int star = 0; star < 170; star++)
        {
            float x = RandomBetween(Left, Right);
            float y = RandomBetween(Top, -215);
            // The random shift makes the stars thin out near a border instead of stopping at a
            // line. A star 60 beyond the border is looked up on the other side in a quarter of the
            // cases.
            bool isDay = RegionAt(x + RandomBetween(-120, 120)).HasSun;
            if (isDay)
                continue;

            // Star is built around the origin and must be moved into place, while Circle takes its
            // centre directly.
            var shape =
                star % 14 == 0
                    ? Star(points: 4, outer: 6, inner: 1.2f).Transformed(Matrix3x2.CreateTranslation(x, y))
                    : Circle(x, y, RandomBetween(0.6f, 1.4f));
            pen.Fill(shape, colour: 0xFFF8E8, opacity: 0.75f);
        }
    }

    private void PaintSunAndMoon()
    {
        // Leave the upper left corner free, because the game shows the title of the chapter there.
        var leftPosition = new Vector2(RandomBetween(-150, -60), -236);
        // Both positions are drawn even if one stays unused, so the sun and moon flags do not
        // change how many random numbers this method takes.
        var rightPosition = new Vector2(RandomBetween(250, 310), -244);
        var regions = Chapter.Regions;
        // The left place can lie in the first or the second region, depending on the border. A
        // moon of the third region goes to the right; otherwise one of the second region takes the
        // left place, unless the first region has the sun there.
        if (RegionAt(leftPosition.X).HasSun || regions[0].HasSun)
            PaintSun(leftPosition);
        if (regions[2].HasMoon)
            PaintMoon(rightPosition);
        else if (regions[1].HasMoon && !regions[0].HasSun)
            PaintMoon(leftPosition);
    }

    /// <summary>
    /// The rays are thin triangles that meet in the centre, so the white glow and the disc must
    /// follow them to cover that point.
    /// </summary>
    private void PaintSun(Vector2 position) =>
        pen.At(position.X, position.Y)
            .Halo(0, 0, radius: 250, colour: 0xFFF2C0, opacity: 0.75f)
            .DrawAround(count: 14, ray => ray.Fill("M0 0 -11 -210H11Z", colour: 0xFFF8D8, opacity: 0.07f))
            .Halo(0, 0, radius: 64, IconMaterial.White)
            .Fill(Circle(0, 0, radius: 25), colour: 0xFFFDF0);

    private void PaintMoon(Vector2 position)
    {
        // The craters stay within 17 of the centre, well inside the disc of radius 26.
        var craters = Circle(-8, -7, radius: 6) + Circle(9, 8, radius: 4.5f) + Circle(-5, 13, radius: 3);
        pen.At(position.X, position.Y)
            .Halo(0, 0, radius: 110, colour: 0xDCE5FF, opacity: 0.45f)
            .Fill(Circle(0, 0, radius: 26), colour: 0xF8F2E4)
            .Fill(craters, colour: 0xD4D0DC);
    }

    /// <summary>
    /// The centre depends on the index alone, not on the borders: -360, 40 or 440. Where all four
    /// veils overlap, their opacity adds up to 1 - 0.84^4, about 0.5.
    /// </summary>
    private void PaintAurora(int region) =>
        pen.At(region * 400 - 360, -250)
            .DrawCopies(
                veil =>
                    veil.Fill(
                        "M-300 10C-160 -70 -40 50 260 -60C-20 84 -160 -34 -300 10Z",
                        colour: 0x7CFFD8,
                        opacity: 0.16f
                    ),
                (0, 0, 1, 0),
                (10, -8, 1.05f, 0),
                (30, -18, 1.1f, -1),
                (-40, 22, 0.8f, 2)
            );

    private void PaintMountains()
    {
        // The far row comes first: its foot is higher, and it takes on more haze than the near row
        // that covers it.
        PaintMountainRow(footOffset: -8, minHeight: 60, maxHeight: 120, hazeShare: 0.55f);
        PaintMountainRow(footOffset: 8, minHeight: 40, maxHeight: 104, hazeShare: 0.12f);
    }

    private void PaintMountainRow(float footOffset, float minHeight, float maxHeight, float hazeShare)
    {
        var mountains = new List<(float X, float Height)>();
        for (float x = Left; x < Right + 80; x += RandomBetween(60, 130))
        {
            // The wave scales heights by 0.5 to 1.1. The foot offsets of the two rows differ by 16
            // radians, about two and a half turns, so one row tends to be high where the other is
            // low.
            float range = 0.8f + 0.3f * MathF.Sin(x / 130 + Chapter.Seed + footOffset);
            mountains.Add((x, RandomBetween(minHeight, maxHeight) * range));
        }

        // Paint high mountains first, so that they do not cover the low ones.
        foreach (var (x, height) in mountains.OrderByDescending(mountain => mountain.Height))
            PaintMountain(x, height, Horizon + footOffset, hazeShare);

        // This haze hides the feet of the row just painted, so it must come after its mountains
        // and before the next row.
        for (float x = Left; x <= Right; x += 172)
        {
            int colour = BlendRegions(x, blendDistance: 140, region => region.Haze);
            pen.At(x, Horizon + footOffset + 4).Scaled(5, 1).Halo(0, 0, radius: 44, colour, opacity: 0.6f);
        }
    }

    private void PaintMountain(float x, float height, float foot, float hazeShare)
    {
        // The lean grows with height, so the foot stays in place. At height 100 and lean 0.12, the
        // top moves 0.12 * 100 * 1.25 = 15 to the right.
        float lean = RandomBetween(-0.12f, 0.12f);
        var top = PointAt(0, 1);
        var fold = PointAt(RandomBetween(0.04f, 0.14f), 0.62f);
        var shoulder = PointAt(RandomBetween(-0.5f, -0.36f), RandomBetween(0.5f, 0.62f));
        // The lit side continues under the dark side, which is painted over it, so no gap opens
        // along the ridge. The snow reuses top and fold to meet on that same ridge.
        Vector2[] litSide = [PointAt(-1.2f, -0.2f), shoulder, PointAt(-0.27f, 0.64f), top, PointAt(0.6f, 0)];
        Vector2[] darkSide =
        [
            top,
            PointAt(0.3f, 0.62f),
            PointAt(0.44f, 0.58f),
            PointAt(1.2f, -0.2f),
            PointAt(0.2f, -0.2f),
            PointAt(-0.06f, 0.32f),
            fold,
        ];
        Vector2[] shadowOfShoulder = [shoulder, PointAt(-0.3f, 0.22f), PointAt(-0.44f, -0.2f), PointAt(-0.52f, 0.2f)];
        Vector2[] litSnow =
        [
            top,
            fold,
            PointAt(-0.03f, 0.7f),
            PointAt(-0.12f, 0.58f),
            PointAt(-0.17f, 0.68f),
            PointAt(-0.27f, 0.64f),
        ];
        Vector2[] darkSnow = [top, PointAt(0.24f, 0.69f), PointAt(0.15f, 0.72f), fold];
        pen.Fill(Polygon(litSide), ColourOf(tones => tones.Lit))
            .Fill(Polygon(darkSide) + Polygon(shadowOfShoulder), ColourOf(tones => tones.Shade))
            .Fill(Polygon(litSnow), ColourOf(tones => tones.Extra))
            .Fill(Polygon(darkSnow), ColourOf(tones => Mix(tones.Extra, tones.Shade, 0.5f)));

        // (0, 0) is the middle of the foot of the mountain, and (0, 1) is its top.
        Vector2 PointAt(float across, float up) => new(x + (across + lean * up) * height * 1.25f, foot - up * height);

        // Blending uses the x of the mountain's middle, so a face has one flat colour even when
        // the mountain stands across a border.
        int ColourOf(Func<Tones, int> toneOf) =>
            BlendRegions(x, blendDistance: 110, region =>
                Mix(toneOf(region.Peaks), Mix(region.Haze, region.Sky, 0.5f), hazeShare)
            );
    }
}
