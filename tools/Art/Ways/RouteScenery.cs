using Orvane.Art.Places;

namespace Orvane.Art.Ways;

/// <summary>
/// Builds a route's scenery round its ground plan. Only the clearings' obstacles stand on the ground; all else is
/// beside it.
/// </summary>
internal sealed class RouteScenery
{
    /// <summary>How far above the ground a clearing's emblem lies.</summary>
    public const float InlayHeight = Land.InlayHeight;

    private const float Cell = 1;

    private readonly Route way;
    private readonly RouteStyle country;
    private readonly Site site;
    private readonly Vector2 reach;
    private readonly List<(Vector2 Spot, float Room)> taken = [];

    public RouteScenery(string name, Route way, RouteStyle country)
    {
        (this.way, this.country) = (way, country);
        taken.AddRange(way.LandmarkSpots.Select(plot => (plot.Centre, LandmarkSpot.Radius)));
        reach = way.Clearings.Select(clearing => Vector2.Abs(clearing.Centre)).Aggregate(Vector2.Max) + new Vector2(17);

        // A chapter's own land is also laid out anew.
        int seed = Array.IndexOf(Route.All, way) + 60 + (name == way.Name ? 0 : name.Sum(letter => letter));
        site = new Site(name, country.Palette, way.Clearings[0].Outline, seed)
        {
            TerrainHeight = Height,
            WalkHeight = way.HeightAt,
            Start = way.Start,
        };
    }

    public Site Site => site;

    public Route Way => way;

    private bool IsAloft => country.IsBuilt && country.IsIslands;

    public Site Build()
    {
        foreach (var (leg, next) in way.Passages.Zip(way.Clearings.Skip(1)))
        {
            site.AddWalkableArea(leg.Section(from: 0, Passage.GapStart));
            foreach (var piece in leg.WalkableAreas)
                site.AddWalkableArea(piece);
            site.AddWalkableArea(next.Outline);
        }

        if (!IsAloft)
            Spread(site.Floor, Cell, spot => site.Floor.At(spot.AtHeight(Height(spot)), paint: Turf(spot)));
        Spread(site.Liquid, cell: 1.7f, spot =>
            site.Liquid.At(
                spot.AtHeight(-country.LiquidDepth + (IsAloft ? Noise(spot, size: 9, seed: 2) * 4 - 2 : 0)),
                paint: country.Liquid.Dark.MixedWith(
                    country.Liquid.Light,
                    SmoothStep(0.3f, 0.72f, Noise(spot, size: IsAloft ? 9 : 3.2f, seed: 2))
                )
            )
        );
        var stones = Land.Flagstones(reach: 12, size: country.IsBuilt ? 1.4f : 1.15f).ToList();
        foreach (var clearing in way.Clearings)
            site.BuildRaised(_ => clearing.Height, () => Lay(clearing, stones));
        Adorn(way.Clearings[^1]);
        foreach (var leg in way.Passages)
            Lay(leg);
        site.AddAmbience("drop", way.CliffEdge.AtHeight(way.Clearings[1].Height), way.CliffBearing);
        country.AddLandmarks?.Invoke(this);
        foreach (
            var (number, bridge) in way.Passages.Where(leg => leg.IsBridge && way.Place is "fields" or "ice").Index()
        )
        {
            SetAfloat(number, bridge);
        }
        foreach (var clearing in country.Breakables == "" || country.IsBuilt ? [] : way.Clearings)
            PutBreakables(clearing);
        Grow();
        if (!IsAloft)
            site.AddMountains(distance: 95, height: 34, country.Palette.Rock * 0.6f, country.Palette.Cover);
        return site;
    }

    /// <summary>
    /// Puts something beside a clearing, so far beyond its edge and facing it, unless the landmark stands there.
    /// Nothing grows within that room.
    /// </summary>
    public void AddBesideClearing(
        int clearing,
        float bearing,
        float beyond,
        Action model,
        float room = 2,
        float scale = 1,
        float turn = 0
    )
    {
        var from = way.Clearings[clearing];
        var spot = from.Centre + Polar(bearing, from.Radius + beyond);
        if (Array.Exists(way.LandmarkSpots, plot => plot.DistanceOutside(spot) < room * 0.6f))
            return;
        taken.Add((spot, room));
        site.BuildAt(spot.AtHeight(Height(spot)), bearing: bearing + turn, model, scale);
    }

    /// <summary>
    /// Covers the land beside the way with a crop in furrows that run north, and leaves lanes. Within the clearings'
    /// edges it is trampled.
    /// </summary>
    public void AddCropField(Prop crop, Prop trampled, float width, float length)
    {
        var half = new Vector2(0, length / 2);
        for (float x = -reach.X; x < reach.X; x += width)
        {
            for (float z = -reach.Y; z < reach.Y; z += length)
            {
                var spot = new Vector2(x, z);
                bool isLane = MathF.Abs(x % 13) < 0.9f || Noise(spot, size: 15, seed: 50) > 0.66f;
                float off = MathF.Min(OffWay(spot - half), OffWay(spot + half));
                bool isTrampled = off < 0.7f;
                if (
                    !isLane
                    && off is > -1.7f and < 11
                    && Gulf(spot) == 0
                    && IsFree(spot, room: 0.6f)
                    && !(
                        isTrampled
                        && (way.Passages.Any(leg => leg.DistanceOutside(spot) < 2.2f) || site.RandomFloat() < 0.25f)
                    )
                )
                {
                    site.PlaceProp(
                        isTrampled ? trampled : crop,
                        spot.AtHeight(Height(spot) - 0.03f),
                        scale: 1,
                        Turns.Euler(pitch: 0, yaw: isTrampled ? site.RandomFloat(-30, 30) : site.RandomFloat(-8, 8))
                    );
                }
            }
        }
    }

    private bool IsFree(Vector2 spot, float room) =>
        taken.TrueForAll(other => Vector2.Distance(other.Spot, spot) > other.Room + room);

    private float OffWay(Vector2 spot, bool countsBridges = true)
    {
        float least = float.MaxValue;
        foreach (var clearing in way.Clearings)
            least = MathF.Min(least, clearing.DistanceOutside(spot));
        foreach (var leg in way.Passages)
            least = leg.IsBridge && !countsBridges ? least : MathF.Min(least, leg.DistanceOutside(spot));
        return least;
    }

    /// <summary>
    /// From 0 on the land to 1 in the depths: under the bridges, beyond the drop, and between islands.
    /// </summary>
    private float Gulf(Vector2 spot)
    {
        float cut = Vector2.Distance(spot, way.CliffEdge + Polar(way.CliffBearing, 4.5f)) - 7;
        foreach (var leg in way.Passages.Where(leg => leg.IsBridge))
        {
            cut = MathF.Min(
                cut,
                MathF.Max(
                    leg.DistanceFromCentre(spot).Y - 2.6f + (Noise(spot, size: 6, seed: 4) - 0.5f) * 3,
                    leg.DistanceFromCentre(spot).X - 34
                )
            );
        }
        float off = OffWay(spot, countsBridges: false);
        float open = SmoothStep(0.6f, -0.8f, cut);
        if (country.IsIslands)
        {
            open = MathF.Max(
                open,
                SmoothStep(2, 3.6f, off - Noise(spot, size: 4, seed: 5) * 2)
                    * SmoothStep(0.56f, 0.48f, Noise(spot, size: 11, seed: 6) * SmoothStep(4, 8, off))
            );
        }
        float shore = float.Lerp(0.5f, 1.3f, SmoothStep(3.5f, 6, Vector2.Distance(spot, way.CliffEdge)));
        return open * SmoothStep(shore, shore + 1.2f, off) * SmoothStep(0, 1.4f, OffPlots(spot));
    }

    private float OffPlots(Vector2 spot) =>
        way.LandmarkSpots.Select(plot => plot.DistanceOutside(spot)).Append(float.MaxValue).Min();

    private float Height(Vector2 spot)
    {
        float off = OffWay(spot);
        if (IsAloft)
            return off < 1 ? way.HeightAt(spot) : Terrace(spot) - country.LiquidDepth;
        float hills =
            (
                Noise(spot, size: 5, seed: 2) * 0.9f * SmoothStep(1.5f, 5, off)
                + Noise(spot, size: 16, seed: 3) * 4 * SmoothStep(9, 36, off)
            ) * SmoothStep(-0.5f, 2, OffPlots(spot));
        float level = Terrace(spot) + Land.GroundHeight - (country.IsBuilt ? Land.PavingDepth : 0.02f);
        return float.Lerp(level + hills, -country.LiquidDepth - 0.7f, Gulf(spot));
    }

    /// <summary>
    /// The level of the land: that of the way beside it, and a slope from one piece of the way to the next.
    /// </summary>
    private float Terrace(Vector2 spot)
    {
        float sum = 0f;
        float weights = 0f;
        foreach (var clearing in way.Clearings)
            Weigh(outside: clearing.DistanceOutside(spot), clearing.Height);
        foreach (var leg in way.Passages)
        {
            // Sunk under the stairs, where it would show between the treads.
            float along = leg.DistanceAlong(spot);
            float stairs = SmoothStep(1.6f, 2.6f, along) * SmoothStep(leg.SlopeEnd + 0.6f, leg.SlopeEnd - 0.4f, along);
            Weigh(
                outside: leg.DistanceOutside(spot),
                level: leg.HeightAt(along, withArch: false) - (leg.Rise == 0 ? 0 : 0.25f * stairs)
            );
        }

        return sum / weights;

        void Weigh(float outside, float level)
        {
            float weight = 1 / MathF.Pow(MathF.Max(outside - 0.9f, 0) + 0.15f, 3);
            (sum, weights) = (sum + weight * level, weights + weight);
        }
    }

    private float Trodden(Vector2 spot)
    {
        float off = way
            .Clearings.Zip(way.Clearings.Skip(1), (from, to) =>
            {
                var line = to.Centre - from.Centre;
                return Vector2.Distance(
                    spot,
                    from.Centre + line * Math.Clamp(Vector2.Dot(spot - from.Centre, line) / line.LengthSquared(), 0, 1)
                );
            })
            .Concat(way.Clearings.Select(clearing => Vector2.Distance(spot, clearing.Centre) - clearing.Radius * 0.4f))
            .Min();
        return SmoothStep(1.4f + Noise(spot, size: 2.5f, seed: 31) * 2, 0.8f, off);
    }

    private Paint Turf(Vector2 spot) =>
        country
            .Turf.Dark.MixedWith(
                country.Turf.Light,
                SmoothStep(0.3f, 0.7f, Noise(spot, size: 7, seed: 20) * 0.6f + Noise(spot, size: 2, seed: 23) * 0.4f)
            )
            .MixedWith(country.TrackPaint * (0.85f + 0.3f * Noise(spot, size: 1.6f, seed: 33)), Trodden(spot))
            .MixedWith(country.Palette.Rock * (0.6f + 0.4f * Noise(spot, size: 1.2f, seed: 34)), Gulf(spot) * 5)
            .MixedWith(country.Liquid.Dark, SmoothStep(0.5f, 1, Gulf(spot)));

    /// <summary>Fine round the route, and ever coarser out to the mountains.</summary>
    private void Spread(Shape shape, float cell, Func<Vector2, Corner> cornerAt)
    {
        const int coarse = 10;
        int across = (int)(reach.X / cell);
        int along = (int)(reach.Y / cell);
        float Line(int index, int fine) =>
            MathF.Sign(index) * (Math.Abs(index) * cell + 0.4f * MathF.Pow(Math.Max(Math.Abs(index) - fine, 0), 2.3f));
        var corners = new Corner?[(across + coarse) * 2 + 1, (along + coarse) * 2 + 1];
        shape.Sheet(columns: (across + coarse) * 2, rows: (along + coarse) * 2, (column, row) =>
            corners[column, row] ??= cornerAt(
                new Vector2(Line(index: column - across - coarse, across), Line(index: row - along - coarse, along))
                    + new Vector2(CellRandom(column, row, seed: 1) - 0.5f, CellRandom(column, row, seed: 2) - 0.5f)
                        * cell
                        * 0.3f
            )
        );
    }

    private void Lay(Clearing clearing, List<Polygon> stones)
    {
        var middle = clearing.Centre;
        var rim = Polygon.Regular(sides: 8, radius: clearing.Radius + 0.7f, clearing.Centre);
        bool isLast = clearing == way.Clearings[^1];
        float seal = isLast ? 4.8f : 2.4f;
        LayHeart(middle, isLast, seal);
        foreach (
            var stone in stones.Where(stone =>
                country.IsBuilt
                || country.CentrePaving == CentrePaving.Slabs && stone.Centre.Length() < seal
                || site.RandomFloat()
                    < country.PavedShare * SmoothStep(clearing.Radius + 1, seal, stone.Centre.Length())
            )
        )
        {
            var fitted =
                country.CentrePaving == CentrePaving.Slabs
                    ? stone.Inset(0.03f)
                    : stone.Clip(-Vector2.Normalize(stone.Centre), limit: 0.05f - seal);
            fitted = new Polygon([.. fitted.Corners.Select(corner => corner + middle)])
                .Intersect(rim)
                .WithoutShortEdges(0.12f);
            if (fitted.Area > 0.25f)
            {
                site.AddPavingStone(
                    fitted,
                    (
                        AnySlab(fitted)
                        * (country.CentrePaving == CentrePaving.Slabs && stone.Centre.Length() < 1.7f ? 0.55f : 0.88f)
                    ).MixedWith(
                        site.Palette.Cover,
                        SmoothStep(0.52f, 0.75f, Noise(fitted.Centre, size: 4, seed: 3)) * 0.6f
                    )
                );
            }
        }

        if (IsAloft)
            Pedestal(clearing);
        foreach (var plot in IsAloft ? way.LandmarkSpots.Where(plot => plot.Clearing == clearing) : [])
            Pedestal(new(plot.Centre, Radius: LandmarkSpot.Radius - 1.2f, Heading: 0));
        foreach (float bearing in country.IsBuilt ? EvenBearings(8) : [])
        {
            var edge = middle + Polar(bearing, clearing.Radius);
            if (
                Vector2.Distance(edge, way.CliffEdge) > 1
                && way.Passages.All(leg => leg.DistanceOutside(edge) > 1)
                && !Array.Exists(way.LandmarkSpots, plot => plot.Clearing == clearing && plot.Bearing == bearing)
            )
            {
                site.BuildAt((edge + Polar(bearing, 0.8f)).AtHeight(0), bearing, () =>
                    Parapet(length: (clearing.Radius + 0.8f) * 0.828f, bearing)
                );
            }
        }
    }

    /// <summary>Here and there one in the colour of the inlays.</summary>
    private Paint AnySlab(Polygon slab) =>
        country.InlayPaint is { } inlay && Noise(slab.Centre, size: 2.4f, seed: 45) > 0.6f
            ? site.RandomStonePaint().MixedWith(inlay, 0.6f)
            : site.RandomStonePaint();

    private void LayHeart(Vector2 middle, bool isLast, float reach)
    {
        switch (country.CentrePaving)
        {
            case CentrePaving.Cobbles:
                float[] rings =
                [
                    isLast ? 1.9f : 1.5f,
                    .. EvenlySpaced(first: isLast ? 2.4f : 1.95f, reach, count: isLast ? 5 : 2),
                ];
                site.AddPavingRings(
                    rings,
                    length: 0.75f,
                    (ring, _) => site.RandomStonePaint() * (ring == 0 ? 0.55f : site.RandomFloat(0.66f, 0.92f)),
                    middle
                );
                break;
            case CentrePaving.Planks:
                var rim = Polygon.Regular(sides: 14, reach, middle);
                foreach (var (near, far) in Pieces(first: -reach, reach, about: 0.5f))
                {
                    foreach (var (left, right) in Pieces(first: -reach - site.RandomFloat(0, 1.4f), reach, about: 2.6f))
                    {
                        var plank = Polygon
                            .Rectangle(middle + new Vector2(left, near), middle + new Vector2(right, far))
                            .Intersect(rim);
                        if (plank.Area > 0.08f)
                            site.AddPavingStone(plank, Palette.Wood * site.RandomFloat(0.6f, 0.82f), bevel: 0.03f);
                    }
                }

                site.Floor.With(Palette.Wood * 0.4f)
                    .Lathe(middle.AtHeight(0.027f), sides: 24, (isLast ? 1.75f : 1.35f, 0), (0, 0));
                break;
            case CentrePaving.Rings:
                site.AddPavingRings(
                    isLast ? [1.9f, 2.6f, 3.7f, reach] : [1.5f, reach],
                    length: 1.4f,
                    (ring, _) =>
                        ring > 0 && ring % 2 == 1 && country.InlayPaint is { } inlay
                            ? inlay * site.RandomFloat(0.85f, 1.05f)
                            : site.RandomStonePaint()
                                * (
                                    ring == 0 ? 0.55f
                                    : ring % 2 == 1 ? 0.7f
                                    : 0.88f
                                ),
                    middle
                );
                site.BuildInto(site.Floor, () =>
                {
                    site.Floor.With(site.Palette.Glow * 0.8f);
                    foreach (float bearing in isLast ? EvenBearings(14) : [])
                        site.AddRune((middle + Polar(bearing, 2.25f)).AtHeight(Land.InlayHeight), bearing, size: 0.55f);
                });
                break;
        }
    }

    /// <summary>
    /// Within reach of a weapon from the edge of the ground, and never between the camera and a fight.
    /// </summary>
    private void PutBreakables(Clearing clearing)
    {
        var spots = new float[] { 82, -82, 38, -38, 60, -60, 12, -12 }
            .Select(bearing => (Bearing: bearing, Spot: clearing.Centre + Polar(bearing, clearing.Radius + 1)))
            .Where(at =>
                OffWay(at.Spot) > 0.85f
                && Vector2.Distance(at.Spot, way.CliffEdge) > 4.5f
                && way.Passages.All(leg => Vector2.Distance(leg.GatePosition, at.Spot) > 3.4f)
                && IsFree(at.Spot, room: 0.4f)
            );
        foreach (var (bearing, spot) in spots.Take(2).ToList())
        {
            taken.Add((spot, 1.1f));
            site.AddAmbience($"break_{country.Breakables}", spot.AtHeight(clearing.Height), bearing);
        }
    }

    /// <summary>Driftwood in the brook, and floes between the ice.</summary>
    private void SetAfloat(int number, Passage bridge)
    {
        foreach (int side in BothSides)
        {
            var spot = bridge.PointAt(along: bridge.Length / 2, across: side * site.RandomFloat(4.6f, 6.4f));
            site.BuildDriftingPart(
                $"afloat_{number}_{(side < 0 ? "west" : "east")}",
                spot.AtHeight(-country.LiquidDepth - 0.05f),
                new(1.6f, 0.1f),
                new(0.22f, 0.09f),
                () =>
                {
                    if (way.Place == "ice")
                    {
                        site.Shape.With(site.Palette.Cover)
                            .Lathe(Vector3.Zero, sides: 6, (0.9f, -0.2f), (0.95f, 0.16f), (0, 0.2f));
                    }
                    else
                    {
                        site.Shape.With(Palette.Wood * 0.7f)
                            .Rod(new(-0.9f, 0.08f, 0), new(0.9f, 0.08f, 0.2f), radius: 0.17f, endRadius: 0.14f);
                        site.Shape.With(0x5C8C44).Lathe(new(0.3f, 0.03f, -0.55f), sides: 8, (0.34f, 0), (0, 0.02f));
                        site.Shape.With(0xE8A0B8).FlatStar(new(0.3f, 0.07f, -0.55f), rays: 6, outer: 0.2f, inner: 0.1f);
                    }
                }
            );
        }
    }

    private void Adorn(Clearing last)
    {
        foreach (float bearing in (float[])[-22.5f, 22.5f, -67.5f, 67.5f])
        {
            site.BuildAt(
                (last.Centre + Polar(bearing, last.Radius + 2.1f)).AtHeight(last.Height),
                bearing,
                MathF.Abs(bearing) < 45 ? site.AddBrazier : () => site.AddBanner()
            );
        }
    }

    private void Pedestal(Clearing clearing)
    {
        foreach (var (from, to) in Polygon.Regular(sides: 8, radius: clearing.Radius + 1.5f).Edges)
        {
            (float Share, float Height)[] profile =
            [
                (0, -0.07f),
                (1, -0.07f),
                (1, -0.8f),
                (0.8f, -2.4f),
                (0.62f, -4),
                (0.62f, -19),
            ];
            foreach (var (upper, lower) in profile.Zip(profile.Skip(1)))
            {
                Vector3 At(Vector2 corner, (float Share, float Height) level) =>
                    (clearing.Centre + corner * level.Share).AtHeight(level.Height);
                var paint = site.Palette.OtherStone * (upper.Share == 0 ? 0.7f : site.RandomFloat(0.85f, 1));
                (upper.Share == 0 ? site.Floor : site.Shape)
                    .With(paint)
                    .Face(At(from, lower), At(to, lower), At(to, upper), At(from, upper));
            }
        }
    }

    /// <summary>Towards the camera it is a kerb, behind which nobody who has been knocked down would vanish.</summary>
    private void Parapet(float length, float outwards)
    {
        if (Polar(outwards, 1).Y < -0.1f)
            site.AddWall(length, height: 0.4f, course: 0.4f, thickness: 0.6f);
        else if (IsAloft)
            site.AddBalustrade(length);
        else
            site.AddWall(length, height: 1.1f, ruin: 0.5f, course: 0.55f);
    }

    private void Lay(Passage leg)
    {
        bool isWooden = leg.IsBridge && way.Place is "fields" or "ice";
        bool isPaved = leg.IsBridge || leg.Rise != 0 || country.IsBuilt;
        foreach (int side in BothSides)
        {
            site.BuildAt(
                leg.PointAt(along: (Passage.GapStart + Passage.GapEnd) / 2, across: side * (Passage.HalfWidth + 0.9f))
                    .AtHeight(leg.StartHeight - 0.05f),
                leg.Bearing,
                () =>
                {
                    site.AddStone(Up(0.3f), new(0.9f, 1.6f, 0.9f), askew: 0.5f);
                    site.AddStone(Up(1.2f), new(1.05f, 0.22f, 1.05f), askew: 0.5f);
                    site.Shape.BuildFaceted(() =>
                        site
                            .Shape.With(site.Palette.Glow)
                            .Lathe(Up(1.35f), sides: 6, (0, 0), (0.24f, 0.25f), (0, 0.65f))
                    );
                }
            );
        }

        site.AddLamp(
            leg.GatePosition.AtHeight(leg.StartHeight + 2.2f),
            colour: 0xFFC880,
            range: 8,
            intensity: 0.6f,
            halo: 0
        );
        if (!isPaved)
            return;

        float Level(Vector2 spot) => leg.HeightAt(leg.DistanceAlong(spot));
        site.BuildRaised(Level, () => Flank(leg, isWooden));
        Pave(leg, first: 0.7f, Passage.SlopeStart, isWooden, Level);
        Pave(leg, leg.SlopeEnd, last: leg.Length - 0.7f, isWooden, Level);
        if (leg.Rise == 0)
            Pave(leg, Passage.SlopeStart, leg.SlopeEnd, isWooden, Level);
        else
            Flight(leg);
    }

    /// <summary>The rails, and the deck beneath; in short pieces, which bend with the leg.</summary>
    private void Flank(Passage leg, bool isWooden)
    {
        foreach (var (from, to) in Pieces(first: 0.5f, last: leg.Length - 0.5f, about: 0.7f))
        {
            site.BuildAt(leg.PointAt((from + to) / 2).AtHeight(0), leg.Bearing, () =>
                site
                    .Shape.With(isWooden ? Palette.Timber : site.Palette.OtherStone * 0.7f)
                    .Box(Up(-0.44f), new(5.3f, 0.6f, to - from))
            );
        }

        foreach (
            var (from, to) in Pieces(
                first: Passage.SlopeStart - 0.2f,
                last: leg.Length - 0.8f,
                about: isWooden || !IsAloft ? 9 : 2.4f
            )
        )
        {
            foreach (int side in BothSides)
            {
                site.BuildAt(
                    leg.PointAt(along: (from + to) / 2, across: side * (Passage.HalfWidth + 0.6f)).AtHeight(0),
                    bearing: leg.Bearing + 90,
                    isWooden ? () => site.AddFence(to - from)
                        : country.IsBuilt ? () => Parapet(length: to - from, outwards: leg.Bearing + 90 * side)
                        : () =>
                            site.AddWall(length: to - from, height: 0.55f, ruin: 0.1f, course: 0.55f, thickness: 0.6f)
                );
            }
        }
    }

    private void Pave(Passage leg, float first, float last, bool isWooden, Func<Vector2, float> level) =>
        site.BuildRaised(level, () =>
        {
            foreach (var (from, to) in Pieces(first, last, about: isWooden ? 0.5f : 1))
            {
                foreach (var (left, right) in Pieces(first: -2.5f, last: 2.5f, about: isWooden ? 5 : 1.25f))
                {
                    site.AddPavingStone(
                        new(
                            leg.PointAt(from, left),
                            leg.PointAt(to, left),
                            leg.PointAt(to, right),
                            leg.PointAt(from, right)
                        ),
                        isWooden ? Palette.Wood * site.RandomFloat(0.8f, 1.05f) : site.RandomStonePaint() * 0.9f
                    );
                }
            }
        });

    /// <summary>Figures walk on the slope through the middle of the treads.</summary>
    private void Flight(Passage leg)
    {
        foreach (var (step, (from, to)) in Pieces(Passage.SlopeStart, leg.SlopeEnd, about: 0.55f).Index())
        {
            float middle = (from + to) / 2;
            foreach (var (left, right) in Pieces(first: -2.4f, last: 2.4f, about: step % 2 == 0 ? 1.6f : 1.2f))
            {
                site.BuildAt(
                    leg.PointAt(middle, across: (left + right) / 2).AtHeight(leg.HeightAt(middle)),
                    leg.Bearing,
                    () => site.AddStone(Up(-0.22f), new(right - left, 0.5f, to - from + 0.08f), askew: 0.3f)
                );
            }
        }
    }

    private static IEnumerable<(float From, float To)> Pieces(float first, float last, float about)
    {
        float[] cuts = [.. EvenlySpaced(first, last, count: Math.Max(1, (int)MathF.Round((last - first) / about)) + 1)];
        return cuts.Zip(cuts.Skip(1));
    }

    /// <summary>Whether something that high would stand between the follow camera and a figure on the way.</summary>
    private bool HidesPlay(Vector2 spot, float height) =>
        EvenlySpaced(first: 0, last: height * 1.7f, count: 7).Any(ahead => OffWay(spot + new Vector2(0, ahead)) < 2.6f);

    private IEnumerable<Vector2> Scatter(int count, float room, Func<Vector2, bool> suits)
    {
        List<Vector2> found = [];
        for (int tries = count * 40; tries > 0 && found.Count < count; tries--)
        {
            var spot = new Vector2(site.RandomFloat(-1, 1), site.RandomFloat(-1, 1)) * (reach + new Vector2(14));
            if (
                found.TrueForAll(other => Vector2.Distance(other, spot) > room * 2)
                && IsFree(spot, room: room * 0.6f)
                && suits(spot)
            )
            {
                found.Add(spot);
            }
        }

        return found;
    }

    private void Grow()
    {
        var low = country.LowProps(site);
        var tall = country.TallProps(site);
        var litter = country.GroundProps(site);
        var edge = country.EdgePlants?.Invoke(site) ?? low;
        foreach (var (index, spot) in way.Clearings.SelectMany(clearing => clearing.Obstacles).Index())
            site.PlaceObstacle(low[(index + 1) % low.Length], spot, scale: 0.8f);

        bool IsLand(Vector2 spot) => IsAloft || Gulf(spot) < 0.12f;
        void AddBesideClearing(Prop prop, Vector2 spot, float scale) =>
            site.PlaceProp(prop, spot.AtHeight(Height(spot) - 0.05f), scale);
        foreach (
            var spot in Scatter(count: IsAloft ? 22 : 110, room: IsAloft ? 4 : 1.9f, spot =>
                OffWay(spot) < 24 && !HidesPlay(spot, height: 6.5f) && IsLand(spot)
            )
        )
        {
            AddBesideClearing(site.PickRandom(tall), spot, scale: site.RandomFloat(0.85f, 1.15f));
        }
        if (IsAloft)
            return;

        // The fringe tells where the ground ends.
        float fringe = country.IsBuilt ? 2.4f : 1.3f;
        foreach (
            var spot in Scatter(count: country.IsBuilt ? 30 : 260, room: 0.75f, spot =>
                OffWay(spot) - fringe is > 0 and < 1.1f
                && Gulf(spot) < 0.5f
                && Vector2.Distance(spot, way.CliffEdge) > 4
                && way.Passages.All(leg => Vector2.Distance(spot, leg.GatePosition) > 3.8f)
            )
        )
        {
            AddBesideClearing(site.PickRandom(edge), spot, scale: site.RandomFloat(0.55f, 0.85f));
        }
        foreach (var spot in Scatter(count: 50, room: 1.4f, spot => OffWay(spot) is > 3.5f and < 12 && IsLand(spot)))
            AddBesideClearing(site.PickRandom(edge), spot, scale: site.RandomFloat(0.7f, 1.25f));
        foreach (
            var spot in Scatter(count: litter.Length * 55, room: 0.55f, spot =>
                OffWay(spot) < 7 && Gulf(spot) == 0 && Trodden(spot) < 0.15f
            )
        )
        {
            site.PlaceOnSlope(site.PickRandom(litter), spot);
        }
    }
}
