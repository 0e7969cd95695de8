using Orvane.Art.Icons;
using static Orvane.Art.Icons.Outline;
using static Orvane.Art.Maps.MapRegion;

namespace Orvane.Art.Maps;

// Paints rivers, lakes, the lairs of the bosses, buildings and trees. Only rivers may cross the road.
public sealed partial class ChapterMap
{
    /// <summary>Places where the road crosses a river, as indices of the road's points.</summary>
    private readonly List<int> bridges = [];

    /// <summary>
    /// Circles around the road and the objects on the map. New objects must be outside of these circles.
    /// </summary>
    private readonly List<(Vector2 Centre, float Radius)> occupied = [];

    /// <summary>Objects that are painted last, sorted by Y, so that near objects cover distant ones.</summary>
    private readonly List<(float Y, Action Paint)> objects = [];

    /// <summary>
    /// Returns the position and the scale of a boss's lair. The lair in the last region is the largest.
    /// </summary>
    public (Vector2 Foot, float Scale) LairOf(int region)
    {
        var stage = Road.BossStageOf(region);
        bool isLast = region == 2;
        return isLast ? (stage + new Vector2(14, -62), 1.2f) : (stage + new Vector2(-18, -56), 0.86f);
    }

    /// <summary>
    /// True if there is no object within this radius of a position. Vertical distances count 1.5 times, because the map
    /// is seen at an angle.
    /// </summary>
    private bool IsFree(Vector2 spot, float radius) =>
        occupied.TrueForAll(other => ((spot - other.Centre) * new Vector2(1, 1.5f)).Length() > other.Radius + radius);

    /// <summary>True if a tree at this position would cover the road, a stage or the front of a lair.</summary>
    private bool WouldTreeCoverRoad(Vector2 foot, float scale)
    {
        var crown = foot - new Vector2(0, 30 * scale);
        return Road.Points.Exists(point => Vector2.Distance(point, crown) < 10 + 20 * scale)
            || Road.Stages.Any(stage => Vector2.Distance(stage, crown) < 44)
            || Enumerable.Range(0, 3).Select(LairOf).Any(IsCovered);

        bool IsCovered((Vector2 Foot, float Scale) lair)
        {
            bool isInFront = foot.Y > lair.Foot.Y;
            return isInFront && Vector2.Distance(lair.Foot, crown) < 66 * lair.Scale;
        }
    }

    /// <summary>Paints a river at each border between two regions, and up to two lakes.</summary>
    private void PaintWaters()
    {
        OccupyRoadAndLairs();

        // If the middle region has lava, both rivers at its borders are lava, too.
        var regions = Chapter.Regions;
        PaintRiver(border: 0, regions[1].HasLava ? regions[1] : regions[0]);
        PaintRiver(border: 1, regions[1].HasLava ? regions[1] : regions[2]);

        int lakes = 0;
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

    /// <summary>Marks the road, the stages and the lairs as occupied, so that nothing else is placed there.</summary>
    private void OccupyRoadAndLairs()
    {
        occupied.AddRange(Road.Points.Select(point => (point + new Vector2(0, 10), 26f)));
        occupied.AddRange(Road.Stages.Select(stage => (stage + new Vector2(0, 10), 52f)));
        for (int region = 0; region < 3; region++)
        {
            var (foot, scale) = LairOf(region);
            occupied.Add((foot + new Vector2(-44, -14) * scale, 58 * scale));
            occupied.Add((foot + new Vector2(44, -14) * scale, 58 * scale));
            occupied.Add((foot + new Vector2(0, -70) * scale, 50 * scale));
            occupied.Add((foot + new Vector2(0, -130) * scale, 50 * scale));
        }
    }

    /// <summary>
    /// Paints a winding river from the horizon to the lower edge of the picture. The road crosses the river at the
    /// border between two regions.
    /// </summary>
    private void PaintRiver(int border, MapRegion region)
    {
        int bridge = Road.BorderIndex(border);
        bridges.Add(bridge);
        var crossing = Road.Points[bridge];
        var course = CreateRiverCourse(crossing);
        if (region.HasLava)
        {
            foreach (var point in course.Where((_, index) => index % 5 == 2))
                pen.Halo(point.X, point.Y, radius: 84 * ScaleAt(point.Y), region.Light, opacity: 0.35f);
        }

        // Paint the shore first, and then the water in three colours. The middle of the river is the brightest.
        int middleTone = Mix(region.Water.Shade, region.Water.Lit, 0.5f);
        pen.Fill(Ribbon(course, index => HalfWidthAt(index) * 1.2f + 2), region.Water.Top, opacity: 0.85f)
            .Fill(Ribbon(course, HalfWidthAt), region.Water.Shade)
            .Fill(Ribbon(course, index => HalfWidthAt(index) * 0.72f), middleTone)
            .Fill(
                Ribbon(course, index => HalfWidthAt(index) * (0.3f + 0.16f * MathF.Sin(index * 0.45f))),
                region.Water.Lit
            );
        foreach (var (index, point) in course.Index())
        {
            occupied.Add((point, HalfWidthAt(index) + 6));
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
            return MathF.Min(widthAtSource, widthByDepth) + MathF.Sin(index * 0.7f) * 1.2f;
        }
    }

    /// <summary>Returns the middle line of a river that runs through the given point of the road.</summary>
    private List<Vector2> CreateRiverCourse(Vector2 crossing)
    {
        int firstBend = RandomBetween(0, 1) < 0.5f ? -1 : 1;
        var course = new List<Vector2>();
        for (float y = Horizon + 4; y < Bottom + 20; y += 3 + 6 * ScaleAt(y))
        {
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
        var shore = Polygon(Enumerable.Range(0, 18).Select(ShorePoint));
        var lakePen = pen.At(centre.X, centre.Y);
        if (region.HasLava)
            lakePen.Scaled(1, 0.6f).Halo(0, 0, radius: size * 1.8f, region.Light, opacity: 0.6f);
        lakePen.At(0, 0, scale: 1.14f).Fill(shore, region.Water.Top, opacity: 0.85f);
        lakePen.VerticalGradient(shore, region.Water.Shade, region.Water.Lit);
        occupied.Add((centre, size));
        for (int ripple = 0; ripple < 6; ripple++)
        {
            var offset = new Vector2(RandomBetween(-0.55f, 0.55f), RandomBetween(-0.22f, 0.22f)) * size;
            PaintRipple(centre + offset, hasGlint: ripple % 2 == 0);
        }

        // Returns a point of an uneven ellipse around the origin.
        Vector2 ShorePoint(int index)
        {
            var direction = new Vector2(float.CosPi(index / 9f), float.SinPi(index / 9f) * 0.42f);
            float unevenness = 0.92f + 0.1f * MathF.Sin(index * 1.05f + number) + RandomBetween(0, 0.06f);
            return direction * size * unevenness;
        }
    }

    private void PaintRipple(Vector2 position, bool hasGlint)
    {
        pen.At(position.X, position.Y, ScaleAt(position.Y))
            .Line("M-6 0H6", IconMaterial.White, thickness: 1.8f, opacity: 0.55f);

        // Lower in the picture, the dark foreground would cover the glint.
        if (hasGlint && position.Y < 280)
            Glints.Add(position);
    }

    /// <summary>Chooses positions for lairs, buildings and trees, and paints them from the back to the front.</summary>
    private void PaintObjects()
    {
        for (int region = 0; region < 3; region++)
            AddLair(region);
        for (int tries = 0; tries < 420; tries++)
            TryAddBuilding();
        for (int tries = 0; tries < 4200; tries++)
            TryAddPlant(canBeTuft: tries % 4 == 0);
        foreach (var (_, paint) in objects.OrderBy(item => item.Y))
            paint();
    }

    /// <summary>
    /// Adds the lair of a region's boss. Each kind of region has its own lair. If a map has several regions of the same
    /// kind, only one of them gets this lair, and the others get a castle.
    /// </summary>
    private void AddLair(int index)
    {
        var regions = Chapter.Regions;
        var region = regions[index];
        bool isSameAsLast = index < 2 && region == regions[2];
        bool isSameAsFirst = index == 1 && region == regions[0];
        var (foot, scale) = LairOf(index);
        AddObject(foot, scale, isSameAsLast || isSameAsFirst ? BossLairs.Castle : region.Lair, region);
    }

    /// <summary>
    /// Tries to add a building or a rock at a random position. Does nothing if the position is occupied or in a wood.
    /// The first two buildings in daylight are windmills, if there is enough space.
    /// </summary>
    private void TryAddBuilding()
    {
        var spot = new Vector2(RandomBetween(-Right, Right), RandomBetween(-70, 300));
        var region = RegionAt(spot.X);
        float scale = ScaleAt(spot.Y);
        var top = spot - new Vector2(0, 30 * scale);
        if (!IsFree(spot, radius: 30 * scale) || !IsFree(top, radius: 16) || IsInWood(spot))
            return;

        bool hasSpaceForMill = MathF.Abs(spot.X) < 580 && spot.Y < 230 && IsFree(spot - new Vector2(0, 44), radius: 30);
        bool isMill = region.HasSun && MillSails.Count < 2 && hasSpaceForMill;
        var paint = isMill ? MapScenery.Mill : region.Buildings[random.Next(region.Buildings.Length)];
        AddObject(spot, scale, paint, region);
        occupied.Add((spot, 40 * scale));
        if (isMill)
            MillSails.Add((spot - new Vector2(0, 42 * scale), scale));
    }

    /// <summary>
    /// Tries to add a plant at a random position. In a wood, the plant is a tree. Elsewhere it is usually a tuft of
    /// grass, or nothing if "canBeTuft" is false.
    /// </summary>
    private void TryAddPlant(bool canBeTuft)
    {
        float x = RandomBetween(-Right, Right);
        var spot = new Vector2(x, Horizon + 14 + 450 * MathF.Pow(random.NextSingle(), 1.35f));
        var region = RegionAt(spot.X);
        float scale = ScaleAt(spot.Y) * RandomBetween(0.8f, 1.15f);
        if (!IsFree(spot, radius: 6 * scale) || WouldTreeCoverRoad(spot, scale))
            return;

        bool isTree = IsInWood(spot) || random.Next(30) == 0;
        if (isTree)
        {
            AddObject(spot, scale, PickTree(spot, region), region);
            occupied.Add((spot, region.TreeSpacing * scale));
        }
        else if (canBeTuft)
        {
            PaintTuft(pen.At(spot.X, spot.Y, scale), region);
        }
    }

    /// <summary>Returns one of the region's trees. Trees of the same kind often stand together.</summary>
    private Action<Pen, MapRegion> PickTree(Vector2 spot, MapRegion region)
    {
        float groupShare = (MathF.Sin(spot.X / 90 + spot.Y / 70) + 1) / 2;
        float share = groupShare + RandomBetween(-0.25f, 0.25f);
        int index = (int)(share * region.Trees.Length);
        return region.Trees[Math.Clamp(index, 0, region.Trees.Length - 1)];
    }

    /// <summary>True if a position belongs to a wood. There are more woods towards the edges of the picture.</summary>
    private bool IsInWood(Vector2 spot)
    {
        float pattern =
            MathF.Sin(spot.X / 83 + Chapter.Seed) * MathF.Sin(spot.Y / 47 + spot.X / 190 + Chapter.Seed * 2);
        float density =
            pattern - 0.15f + MathF.Max(0, MathF.Abs(spot.X) - 540) / 260 + MathF.Max(0, spot.Y - 240) / 120;
        return density > 0.1f;
    }

    /// <summary>Paints a tuft of grass. In daylight, half of the tufts are flowers.</summary>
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
            tuftPen.Fill("M-6 0 -7 -6 -3 -2 0 -9 2 -2 6 -6 5 0Z", region.Ground.Top, opacity: 0.25f);
        }
    }

    private void AddObject(Vector2 foot, float scale, Action<Pen, MapRegion> paint, MapRegion region) =>
        objects.Add((foot.Y, () => paint(pen.At(foot.X, foot.Y, scale), region)));
}
