/*
 * Places and paints the waters, lairs, buildings and plants of a chapter map. PaintWaters must run
 * before PaintObjects, because it records the road, lairs, rivers and lakes in occupiedCircles,
 * which later placements test through IsFree. Buildings and trees add their own circles as they
 * are placed. Standing objects are only queued in objects and are painted at the end in order of
 * depth, while water and tufts are painted at once and so lie beneath them.
 */
using Orvane.Art.Icons;
using static Orvane.Art.Icons.Outline;
using static Orvane.Art.Maps.MapRegion;

namespace Orvane.Art.Maps;

public sealed partial class ChapterMap
{
    /// <summary>Indices in <see cref="MapRoad.Points"/> at which the road crosses a river.</summary>
    private readonly List<int> bridgeIndices = [];

    /// <summary>
    /// Ground areas already taken, in map coordinates. Entries are only added here, so what is
    /// placed first has priority.
    /// </summary>
    private readonly List<(Vector2 Centre, float Radius)> occupiedCircles = [];

    /// <summary>
    /// Y is the foot of the object and decides the order of painting.
    /// </summary>
    private readonly List<(float Y, Action Paint)> objects = [];

    public (Vector2 Foot, float Scale) LairOf(int region)
    {
        // The last lair is larger and stands up and to the right of its stage; the others stand up
        // and to the left.
        var stage = Road.BossStageOf(region);
        bool isLast = region == 2;
        return isLast ? (stage + new Vector2(14, -62), 1.2f) : (stage + new Vector2(-18, -56), 0.86f);
    }

    private bool IsFree(Vector2 spot, float radius)
    {
        // Upward distances count 1.5 times, so a circle acts as a flat ellipse on the ground: a
        // spot 30 above a centre counts as 45 away.
        var perspective = new Vector2(1, 1.5f);
        return occupiedCircles.TrueForAll(other =>
            ((spot - other.Centre) * perspective).Length() > other.Radius + radius
        );
    }

    private bool WouldTreeCoverRoadOrLair(Vector2 foot, float scale)
    {
        var crown = foot - new Vector2(0, 30 * scale);
        return Road.Points.Exists(point => Vector2.Distance(point, crown) < 10 + 20 * scale)
            || Road.Stages.Any(stage => Vector2.Distance(stage, crown) < 44)
            || Enumerable.Range(0, 3).Select(LairOf).Any(IsCovered);

        bool IsCovered((Vector2 Foot, float Scale) lair)
        {
            // Only a tree with its foot lower on the map is painted after the lair and can hide
            // it. One behind may stand close.
            bool isInFront = foot.Y > lair.Foot.Y;
            return isInFront && Vector2.Distance(lair.Foot, crown) < 66 * lair.Scale;
        }
    }

    private void PaintWaters()
    {
        OccupyRoadAndLairs();

        var regions = Chapter.Regions;
        // A middle region with lava supplies both rivers; otherwise each river takes the look of
        // the outer region beside it.
        PaintRiver(border: 0, regions[1].HasLava ? regions[1] : regions[0]);
        PaintRiver(border: 1, regions[1].HasLava ? regions[1] : regions[2]);

        int lakes = 0;
        // The first lake goes on the left and the second on the right. They share 200 tries, so a
        // crowded map may get fewer than two.
        for (int tries = 0; tries < 200 && lakes < 2; tries++)
        {
            float x = lakes == 0 ? RandomBetween(-620, -380) : RandomBetween(420, 640);
            var spot = new Vector2(x, RandomBetween(-60, 250));
            if (!IsFree(spot, radius: 84 * ScaleAt(spot.Y)))
                continue;

            lakes++;
            PaintLake(spot, lakes);
        }
    }

    private void OccupyRoadAndLairs()
    {
        occupiedCircles.AddRange(Road.Points.Select(point => (point + new Vector2(0, 10), 26f)));
        occupiedCircles.AddRange(Road.Stages.Select(stage => (stage + new Vector2(0, 10), 52f)));
        for (int region = 0; region < 3; region++)
        {
            var (foot, scale) = LairOf(region);
            // Two circles side by side cover the foot of the lair and two above cover its height,
            // so that nothing is placed behind the drawing either.
            occupiedCircles.Add((foot + new Vector2(-44, -14) * scale, 58 * scale));
            occupiedCircles.Add((foot + new Vector2(44, -14) * scale, 58 * scale));
            occupiedCircles.Add((foot + new Vector2(0, -70) * scale, 50 * scale));
            occupiedCircles.Add((foot + new Vector2(0, -130) * scale, 50 * scale));
        }
    }

    private void PaintRiver(int border, MapRegion region)
    {
        int bridge = Road.BorderIndex(border);
        bridgeIndices.Add(bridge);
        var crossing = Road.Points[bridge];
        var course = CreateRiverCourse(crossing);
        if (region.HasLava)
        {
            // The glow goes beneath the river, at one point in five, so that the overlapping halos
            // don't grow too bright.
            foreach (var point in course.Where((_, index) => index % 5 == 2))
                pen.Halo(point.X, point.Y, radius: 84 * ScaleAt(point.Y), region.Light, opacity: 0.35f);
        }

        int middleTone = Mix(region.Water.Shade, region.Water.Lit, 0.5f);
        pen.Fill(Ribbon(course, index => HalfWidthAt(index) * 1.2f + 2), region.Shore, opacity: 0.85f)
            .Fill(Ribbon(course, HalfWidthAt), region.Water.Shade)
            .Fill(Ribbon(course, index => HalfWidthAt(index) * 0.72f), middleTone)
            .Fill(
                Ribbon(course, index => HalfWidthAt(index) * (0.3f + 0.16f * MathF.Sin(index * 0.45f))),
                region.Water.Lit
            );
        foreach (var (index, point) in course.Index())
        {
            occupiedCircles.Add((point, HalfWidthAt(index) + 6));
            // Ripples start at index 9, where the river is wider. Of these only the even indices
            // can glint: 12, 18, 24 and so on. None does within 40 of the crossing, where the
            // bridge lies.
            bool hasRipple = index % 3 == 0 && index > 6;
            if (!hasRipple)
                continue;

            var ripple = point + new Vector2(RandomBetween(-0.5f, 0.5f) * HalfWidthAt(index), 0);
            bool isAtBridge = Vector2.Distance(point, crossing) <= 40;
            PaintRipple(ripple, hasGlint: !isAtBridge && index % 2 == 0);
        }

        float HalfWidthAt(int index)
        {
            float widthAtSource = 3 + index * 1.3f;
            float widthByDepth = 8 + (course[index].Y - Horizon) / 24;
            // Near the source the index sets the limit, and farther down the depth does: 240 below
            // the horizon the half width is at most 18 plus the ripple of 1.2. It stays above 1.8,
            // so the ribbon can't turn inside out.
            return MathF.Min(widthAtSource, widthByDepth) + MathF.Sin(index * 0.7f) * 1.2f;
        }
    }

    private List<Vector2> CreateRiverCourse(Vector2 crossing)
    {
        int firstBend = RandomBetween(0, 1) < 0.5f ? -1 : 1;
        var course = new List<Vector2>();
        for (float y = Horizon + 4; y < Bottom + 20; y += 3 + 6 * ScaleAt(y))
        {
            // The sine is 0 at the height of the crossing, so the river passes right under the
            // bridge. The square root stretches the bends as they come nearer. It needs a crossing
            // no higher than the horizon.
            float bend = MathF.Sin((MathF.Sqrt(y - Horizon) - MathF.Sqrt(crossing.Y - Horizon)) * 0.85f);
            float bendWidth = y < -50 ? 34 : 20;
            course.Add(new(crossing.X + firstBend * bend * bendWidth, y));
        }

        return course;
    }

    private void PaintLake(Vector2 centre, int number)
    {
        var region = RegionAt(centre.X);
        float size = 76 * ScaleAt(centre.Y);
        // Built once and used for both fills, so that the shore and the water have the same random
        // outline.
        var shore = Polygon(Enumerable.Range(0, 18).Select(ShorePoint));
        var lakePen = pen.At(centre.X, centre.Y);
        if (region.HasLava)
            lakePen.Scaled(1, 0.6f).Halo(0, 0, radius: size * 1.8f, region.Light, opacity: 0.6f);
        lakePen.At(0, 0, scale: 1.14f).Fill(shore, region.Shore, opacity: 0.85f);
        lakePen.VerticalGradient(shore, region.Water.Shade, region.Water.Lit);
        occupiedCircles.Add((centre, size));
        for (int ripple = 0; ripple < 6; ripple++)
        {
            // These ranges keep the ripples inside the shore even where it is narrowest.
            var offset = new Vector2(RandomBetween(-0.55f, 0.55f), RandomBetween(-0.22f, 0.22f)) * size;
            PaintRipple(centre + offset, hasGlint: ripple % 2 == 0);
        }

        Vector2 ShorePoint(int index)
        {
            var direction = new Vector2(float.CosPi(index / 9f), float.SinPi(index / 9f) * 0.42f);
            // Over 18 points the sine makes almost exactly three waves, since 18 * 1.05 is close
            // to 6 pi, so the outline closes without a step. The lake's number shifts the waves to
            // give each lake its own shape.
            float unevenness = 0.92f + 0.1f * MathF.Sin(index * 1.05f + number) + RandomBetween(0, 0.06f);
            return direction * size * unevenness;
        }
    }

    private void PaintRipple(Vector2 position, bool hasGlint)
    {
        pen.At(position.X, position.Y, ScaleAt(position.Y))
            .Line("M-6 0H6", IconMaterial.White, thickness: 1.8f, opacity: 0.55f);

        // Add no glints at the bottom of the map, because the dark foreground would hide them.
        if (hasGlint && position.Y < 280)
            Glints.Add(position);
    }

    private void PaintObjects()
    {
        // Placement goes from large to small: buildings need more room than plants and would find
        // little left after 4200 tries for plants.
        for (int region = 0; region < 3; region++)
            AddLair(region);
        for (int tries = 0; tries < 420; tries++)
            TryAddBuilding();
        for (int tries = 0; tries < 4200; tries++)
            TryAddPlant(canBeTuft: tries % 4 == 0);
        // Paint near objects last, so that they cover distant ones.
        foreach (var (_, paint) in objects.OrderBy(item => item.Y))
            paint();
    }

    private void AddLair(int index)
    {
        var regions = Chapter.Regions;
        var region = regions[index];
        // A region used twice would show the same lair twice, so the earlier place, or the middle
        // one, gets a castle. With regions A, B, A the first lair becomes the castle and the last
        // keeps its own.
        bool wouldLookLikeLast = index < 2 && region == regions[2];
        bool wouldLookLikeFirst = index == 1 && region == regions[0];
        var (foot, scale) = LairOf(index);
        var lair = wouldLookLikeLast || wouldLookLikeFirst ? BossLairs.Castle : region.Lair;
        AddObject(foot, scale, lair, region);
    }

    private void TryAddBuilding()
    {
        var spot = new Vector2(RandomBetween(Left, Right), RandomBetween(-70, 300));
        var region = RegionAt(spot.X);
        float scale = ScaleAt(spot.Y);
        var top = spot - new Vector2(0, 30 * scale);
        // The second test looks at the roof, which could otherwise cover a road or river behind
        // the building.
        if (!IsFree(spot, radius: 30 * scale) || !IsFree(top, radius: 16) || IsInWood(spot))
            return;

        bool hasSpaceForMill = MathF.Abs(spot.X) < 580 && spot.Y < 230 && IsFree(spot - new Vector2(0, 44), radius: 30);
        bool isMill = region.HasSun && MillSails.Count < 2 && hasSpaceForMill;
        // Every region needs at least one building, since an empty array would fail on this index.
        var paint = isMill ? MapScenery.Mill : region.Buildings[random.Next(region.Buildings.Length)];
        AddObject(spot, scale, paint, region);
        occupiedCircles.Add((spot, 40 * scale));
        // The hub of the sails is stored with the scale of the mill, and the count also limits the
        // map to two mills.
        if (isMill)
            MillSails.Add((spot - new Vector2(0, 42 * scale), scale));
    }

    private void TryAddPlant(bool canBeTuft)
    {
        float x = RandomBetween(Left, Right);
        // The power above 1 crowds plants towards the horizon, where they are small: a random
        // value of 0.5 gives about 190 below it rather than 239.
        var spot = new Vector2(x, Horizon + 14 + 450 * MathF.Pow(random.NextSingle(), 1.35f));
        var region = RegionAt(spot.X);
        float scale = ScaleAt(spot.Y) * RandomBetween(0.8f, 1.15f);
        if (!IsFree(spot, radius: 6 * scale) || WouldTreeCoverRoadOrLair(spot, scale))
            return;

        bool isTree = IsInWood(spot) || random.Next(30) == 0;
        if (isTree)
        {
            AddObject(spot, scale, PickTree(spot, region), region);
            // Tufts take no space, so trees may still be placed over them.
            occupiedCircles.Add((spot, region.TreeSpacing * scale));
        }
        else if (canBeTuft)
        {
            PaintTuft(pen.At(spot.X, spot.Y, scale), region);
        }
    }

    /// <summary>
    /// Returns a method that paints a tree of a random kind. Trees that are close together are often of the same kind.
    /// </summary>
    private Action<Pen, MapRegion> PickTree(Vector2 spot, MapRegion region)
    {
        float groupShare = (MathF.Sin(spot.X / 90 + spot.Y / 70) + 1) / 2;
        float share = groupShare + RandomBetween(-0.25f, 0.25f);
        int index = (int)(share * region.Trees.Length);
        // The share runs from -0.25 to 1.25, so the index must be clamped: with 4 trees, 0.6 gives
        // index 2 and 1.25 gives 5, which becomes 3. An empty list would make Clamp throw.
        return region.Trees[Math.Clamp(index, 0, region.Trees.Length - 1)];
    }

    private bool IsInWood(Vector2 spot)
    {
        float pattern =
            MathF.Sin(spot.X / 83 + Chapter.Seed) * MathF.Sin(spot.Y / 47 + spot.X / 190 + Chapter.Seed * 2);
        // Well inside the map the pattern must exceed 0.25 to make a wood. Towards the sides and
        // the bottom less is enough: at x 640 about -0.13. No random number is used, so buildings
        // and plants agree on where the woods are.
        float density =
            pattern - 0.15f + MathF.Max(0, MathF.Abs(spot.X) - 540) / 260 + MathF.Max(0, spot.Y - 240) / 120;
        return density > 0.1f;
    }

    private void PaintTuft(Pen tuftPen, MapRegion region)
    {
        bool hasFlowers = region.HasSun && random.Next(2) == 0;
        if (hasFlowers)
        {
            var flowers = Circle(0, 0, radius: 1.8f) + Circle(7, 3, radius: 1.6f) + Circle(-4, 5, radius: 1.5f);
            tuftPen.Fill(flowers, colour: random.Next(2) == 0 ? 0xFFF8E8 : 0xFFD84C);
        }
        else
        {
            tuftPen.Fill("M-6 0 -7 -6 -3 -2 0 -9 2 -2 6 -6 5 0Z", region.Shadow, opacity: 0.25f);
        }
    }

    private void AddObject(Vector2 foot, float scale, Action<Pen, MapRegion> paint, MapRegion region) =>
        objects.Add((foot.Y, () => paint(pen.At(foot.X, foot.Y, scale), region)));
}
