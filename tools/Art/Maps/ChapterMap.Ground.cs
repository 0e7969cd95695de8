/*
 * Paints the land of a chapter map: the hills behind, the road with its bridges, and the dark
 * trees or spikes in front. Hills are built row by row from the horizon down, each covering the
 * lower part of the one before. The road reads bridgeIndices, which PaintRiver fills, so the
 * rivers must be painted first. The foreground belongs on top of the scenery, whose PaintRipple
 * leaves out glints that it would hide.
 */
using Orvane.Art.Icons;
using static Orvane.Art.Icons.Outline;
using static Orvane.Art.Maps.MapRegion;

namespace Orvane.Art.Maps;

public sealed partial class ChapterMap
{
    private void PaintHills()
    {
        // Must stay sorted from far to near, because each row is painted over the previous one.
        float[] crests = [Horizon + 2, -84, -40, 24, 104, 196, 300];
        foreach (var (row, y) in crests.Index())
        {
            float phase = RandomBetween(0, 9);
            float waveHeight = 7 + row * 4.5f;
            var ridge = CreateRidge(row, y, phase, waveHeight);
            // Reaches below the deepest valley of the next ridge, so no gap opens between rows.
            // For row 0 this is 23 below the next crest line, while that ridge dips by at most 1.1
            // * 11.5, about 12.7.
            float lowerEdge = row + 1 < crests.Length ? crests[row + 1] + waveHeight + 16 : Bottom;
            PaintHillRow(ridge, row, y, lowerEdge);
            PaintFacets(ridge, hillHeight: lowerEdge - y);
        }
    }

    private List<Vector2> CreateRidge(int row, float y, float phase, float waveHeight)
    {
        var ridge = new List<Vector2>();
        for (float x = Left - 40; x < Right + 90; x += RandomBetween(36, 64) + row * 5)
        {
            // The phase is fixed for a row, so its points lie on one smooth curve. Nearer rows
            // have longer waves: the divisor grows from 70 to 166.
            float wave = MathF.Sin(x / (70 + row * 16) + phase) * 0.8f + MathF.Sin(x / 47 + phase * 3) * 0.3f;
            ridge.Add(new(x, y + waveHeight * wave));
        }

        return ridge;
    }

    private void PaintHillRow(List<Vector2> ridge, int row, float y, float lowerEdge)
    {
        const int steps = 5;
        // Haze fades with nearness: 0.5, 0.33 and 0.16 for the first three rows, then 0.
        float hazeShare = MathF.Max(0, 0.5f - row * 0.17f);
        for (int step = 0; step < steps; step++)
        {
            // Step 0 has distance 0, so the first layer keeps the exact ridge. Later layers start
            // lower and are darker, the last about 0.62 of the way down.
            float distanceBelowRidge = step * (lowerEdge - y) / (steps + 1.5f);
            float shadeShare = row * 0.045f + step * 0.13f;
            var edge = ridge
                .Select(point => point + new Vector2(0, distanceBelowRidge * RandomBetween(0.8f, 1.2f)))
                .ToList();
            FillWithRegions(
                Polygon([.. edge, new(Right + 90, lowerEdge), new(Left - 40, lowerEdge)]),
                blendDistance: 70,
                region => Mix(Mix(region.Ground.Lit, region.Ground.Shade, shadeShare), region.Haze, hazeShare)
            );
        }
    }

    private void PaintFacets(List<Vector2> ridge, float hillHeight)
    {
        foreach (var (from, to) in ridge.Zip(ridge.Skip(1)))
        {
            float tipX = RandomBetween(from.X, to.X + 30);
            var tip = new Vector2(tipX, to.Y + hillHeight * RandomBetween(0.2f, 0.5f));
            // Y grows downwards, so a smaller Y means that the slope rises to the right and faces
            // the light on the left.
            bool isLit = to.Y < from.Y;
            int colour = isLit ? IconMaterial.White : RegionAt(to.X).Shadow;
            pen.Fill(Polygon([from, to, tip]), colour, opacity: isLit ? 0.1f : 0.08f);
        }
    }

    private void PaintRoad()
    {
        var points = Road.Points;
        var shadow = Ribbon(points, index => HalfWidthAt(index) + 2.5f).Transformed(Matrix3x2.CreateTranslation(0, 2));
        FillWithRegions(shadow, blendDistance: 60, region => region.Road.Shade, opacity: 0.75f);
        FillWithRegions(Ribbon(points, HalfWidthAt), blendDistance: 60, region => region.Road.Lit);
        foreach (var point in points)
        {
            var stone = Oval(
                point.X + RandomBetween(-6, 6),
                point.Y + RandomBetween(-4, 4),
                wide: RandomBetween(2, 4.5f),
                high: RandomBetween(1.2f, 2.2f)
            );
            pen.Fill(stone, BlendRegions(point.X, blendDistance: 60, region => region.RoadStones));
        }

        // Both neighbours of the index are read, so a bridge can't be at either end of the road.
        foreach (int index in bridgeIndices)
            PaintBridge(points[index], roadDirection: points[index + 1] - points[index - 1]);

        float HalfWidthAt(int index) => 12 * ScaleAt(points[index].Y) + MathF.Sin(index * 0.9f) * 0.8f + 2;
    }

    private void PaintBridge(Vector2 position, Vector2 roadDirection)
    {
        const int litWood = 0xE0B078;
        const int darkWood = 0x6C4430;
        // Bridges lean a little less than the road: a direction of 45 degrees gives a turn of 36.
        float turn = float.RadiansToDegrees(MathF.Atan2(roadDirection.Y, roadDirection.X)) * 0.8f;
        pen.At(position.X, position.Y, ScaleAt(position.Y) + 0.1f, turn)
            .Fill("M-38 10Q0 0 38 10V20H24Q0 4 -24 20H-38Z", darkWood)
            .Fill("M-38 -11Q0 -21 38 -11V11Q0 1 -38 11Z", Mix(litWood, darkWood, 0.4f))
            .Line("M-24 -13V7M-12 -15V6M0 -15V5M12 -15V6M24 -13V7", darkWood, thickness: 1.2f, opacity: 0.6f)
            .Line("M-38 -12Q0 -22 38 -12M-38 10Q0 0 38 10", litWood, thickness: 4.5f)
            .BothSides(side =>
                side.Fill(Box(34, -20, width: 7, height: 11) + Box(34, 2, width: 7, height: 12), litWood)
            );
    }

    private void PaintForeground()
    {
        const int darkness = 0x0E1430;
        const float fadeStart = 220;
        sheet.Fill(
            OnSheet(Box(Left, fadeStart, Width, Bottom - fadeStart)),
            sheet.Linear(
                new(0, fadeStart - Top),
                new(0, 400 - Top),
                [new(0, darkness, Opacity: 0), new(1, darkness, Opacity: 0.6f)]
            )
        );
        PaintForegroundRow(y: 392, darkShare: 0);
        PaintForegroundRow(y: 450, darkShare: 0.5f);
        PaintForegroundRow(y: 520, darkShare: 0.8f);
    }

    private void PaintForegroundRow(float y, float darkShare)
    {
        const string spike = "M-22 40 -13 -20 -6 -9 -2 -46 6 -12 12 -26 24 40Z";
        const string fir = "M0 -50 9 -33H5L13 -19H8L17 -4H11L26 40H-26L-11 -4H-17L-8 -19H-13L-5 -33H-9Z";
        for (float x = Left; x < Right; x += RandomBetween(26, 60))
        {
            // The fifth power keeps the middle of the map open and frames its sides: the extra is
            // 0.03 at x 320, 1 at x 640 and at most 1.61.
            float extraScale = MathF.Pow(MathF.Min(MathF.Abs(x) / 640, 1.1f), 5);
            int colour = BlendRegions(x, blendDistance: 80, region => region.Shadow);
            pen.At(x, y + RandomBetween(0, 16), RandomBetween(1.2f, 1.7f) + extraScale * 1.5f)
                .Fill(RegionAt(x).HasLava ? spike : fir, Mix(colour, 0x0A0C1C, darkShare));
        }
    }
}
