using Orvane.Art.Places;

namespace Orvane.Art.Ways;

/// <summary>
/// Builds a route's scenery round its ground plan. Only the clearings' obstacles stand on the ground; all else is
/// beside it.
/// </summary>
internal sealed class Trail
{
    /// <summary>How far above the ground a clearing's emblem lies.</summary>
    public const float Inlay = Land.Inlay;

    private const float Cell = 1;

    private readonly Way way;
    private readonly Country country;
    private readonly Site site;
    private readonly Vector2 reach;
    private readonly List<(Vector2 Spot, float Room)> taken = [];

    public Trail(string name, Way way, Country country)
    {
        (this.way, this.country) = (way, country);
        taken.AddRange(way.Plots.Select(plot => (plot.Middle, Plot.Radius)));
        reach = way.Clearings.Select(clearing => Vector2.Abs(clearing.Middle)).Aggregate(Vector2.Max) + new Vector2(17);

        // A chapter's own land is also laid out anew.
        int seed = Array.IndexOf(Way.All, way) + 60 + (name == way.Name ? 0 : name.Sum(letter => letter));
        site = new Site(name, country.Palette, way.Clearings[0].Outline, seed)
        {
            Height = Height,
            Level = way.LevelAt,
            Start = way.Start,
        };
    }

    public Site Site => site;

    public Way Way => way;

    private bool IsAloft => country.IsBuilt && country.IsIslands;

    public Site Compose()
    {
        foreach (var (leg, next) in way.Legs.Zip(way.Clearings.Skip(1)))
        {
            site.AddGround(leg.Stretch(0, Leg.GapFrom));
            foreach (var piece in leg.Ground)
                site.AddGround(piece);
            site.AddGround(next.Outline);
        }

        if (!IsAloft)
            Spread(site.Floor, Cell, spot => site.Floor.At(spot.Lifted(Height(spot)), paint: Turf(spot)));
        Spread(site.Liquid, 1.7f, spot =>
            site.Liquid.At(
                spot.Lifted(-country.Depth + (IsAloft ? Noise(spot, 9, 2) * 4 - 2 : 0)),
                paint: country.Liquid.Dark.Towards(
                    country.Liquid.Light,
                    Ramp(0.3f, 0.72f, Noise(spot, IsAloft ? 9 : 3.2f, 2))
                )
            )
        );
        var stones = Land.Flagstones(12, country.IsBuilt ? 1.4f : 1.15f).ToList();
        foreach (var clearing in way.Clearings)
            site.Raised(_ => clearing.Level, () => Lay(clearing, stones));
        Adorn(way.Clearings[^1]);
        foreach (var leg in way.Legs)
            Lay(leg);
        site.Fit("drop", way.Drop.Lifted(way.Clearings[1].Level), way.DropBearing);
        country.Landmarks?.Invoke(this);
        foreach (var (number, bridge) in way.Legs.Where(leg => leg.IsBridge && way.Place is "fields" or "ice").Index())
            SetAfloat(number, bridge);
        foreach (var clearing in country.Breaks == "" || country.IsBuilt ? [] : way.Clearings)
            PutBreakables(clearing);
        Grow();
        if (!IsAloft)
            site.Mountains(95, 34, country.Palette.Rock * 0.6f, country.Palette.Cover);
        return site;
    }

    /// <summary>
    /// Puts something beside a clearing, so far beyond its edge and facing it, unless the landmark stands there.
    /// Nothing grows within that room.
    /// </summary>
    public void Stand(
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
        var spot = from.Middle + Polar(bearing, from.Radius + beyond);
        if (Array.Exists(way.Plots, plot => plot.Outside(spot) < room * 0.6f))
            return;
        taken.Add((spot, room));
        site.At(spot.Lifted(Height(spot)), bearing + turn, model, scale);
    }

    /// <summary>
    /// Covers the land beside the way with a crop in furrows that run north, and leaves lanes. Within the clearings'
    /// edges it is trampled.
    /// </summary>
    public void Till(Prop crop, Prop trampled, float width, float length)
    {
        var half = new Vector2(0, length / 2);
        for (float x = -reach.X; x < reach.X; x += width)
        {
            for (float z = -reach.Y; z < reach.Y; z += length)
            {
                var spot = new Vector2(x, z);
                bool isLane = MathF.Abs(x % 13) < 0.9f || Noise(spot, 15, 50) > 0.66f;
                float off = MathF.Min(OffWay(spot - half), OffWay(spot + half));
                bool isTrampled = off < 0.7f;
                if (
                    !isLane
                    && off is > -1.7f and < 11
                    && Gulf(spot) == 0
                    && IsFree(spot, 0.6f)
                    && !(isTrampled && (way.Legs.Any(leg => leg.Outside(spot) < 2.2f) || site.Roll() < 0.25f))
                )
                {
                    site.Hang(
                        isTrampled ? trampled : crop,
                        spot.Lifted(Height(spot) - 0.03f),
                        1,
                        Turns.Euler(0, isTrampled ? site.Roll(-30, 30) : site.Roll(-8, 8))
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
            least = MathF.Min(least, clearing.Outside(spot));
        foreach (var leg in way.Legs)
            least = leg.IsBridge && !countsBridges ? least : MathF.Min(least, leg.Outside(spot));
        return least;
    }

    /// <summary>
    /// From 0 on the land to 1 in the depths: under the bridges, beyond the drop, and between islands.
    /// </summary>
    private float Gulf(Vector2 spot)
    {
        float cut = Vector2.Distance(spot, way.Drop + Polar(way.DropBearing, 4.5f)) - 7;
        foreach (var leg in way.Legs.Where(leg => leg.IsBridge))
        {
            cut = MathF.Min(
                cut,
                MathF.Max(leg.Beside(spot).Y - 2.6f + (Noise(spot, 6, 4) - 0.5f) * 3, leg.Beside(spot).X - 34)
            );
        }
        float off = OffWay(spot, countsBridges: false);
        float open = Ramp(0.6f, -0.8f, cut);
        if (country.IsIslands)
        {
            open = MathF.Max(
                open,
                Ramp(2, 3.6f, off - Noise(spot, 4, 5) * 2) * Ramp(0.56f, 0.48f, Noise(spot, 11, 6) * Ramp(4, 8, off))
            );
        }
        float shore = float.Lerp(0.5f, 1.3f, Ramp(3.5f, 6, Vector2.Distance(spot, way.Drop)));
        return open * Ramp(shore, shore + 1.2f, off) * Ramp(0, 1.4f, OffPlots(spot));
    }

    private float OffPlots(Vector2 spot) => way.Plots.Select(plot => plot.Outside(spot)).Append(float.MaxValue).Min();

    private float Height(Vector2 spot)
    {
        float off = OffWay(spot);
        if (IsAloft)
            return off < 1 ? way.LevelAt(spot) : Terrace(spot) - country.Depth;
        float hills =
            (Noise(spot, 5, 2) * 0.9f * Ramp(1.5f, 5, off) + Noise(spot, 16, 3) * 4 * Ramp(9, 36, off))
            * Ramp(-0.5f, 2, OffPlots(spot));
        float level = Terrace(spot) + Land.Level - (country.IsBuilt ? Land.Bed : 0.02f);
        return float.Lerp(level + hills, -country.Depth - 0.7f, Gulf(spot));
    }

    /// <summary>
    /// The level of the land: that of the way beside it, and a slope from one piece of the way to the next.
    /// </summary>
    private float Terrace(Vector2 spot)
    {
        var (sum, weights) = (0f, 0f);
        foreach (var clearing in way.Clearings)
            Weigh(clearing.Outside(spot), clearing.Level);
        foreach (var leg in way.Legs)
        {
            // Sunk under the stairs, where it would show between the treads.
            float along = leg.Along(spot),
                stairs = Ramp(1.6f, 2.6f, along) * Ramp(leg.SlopeTo + 0.6f, leg.SlopeTo - 0.4f, along);
            Weigh(leg.Outside(spot), leg.LevelAt(along, withArch: false) - (leg.Rise == 0 ? 0 : 0.25f * stairs));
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
                var line = to.Middle - from.Middle;
                return Vector2.Distance(
                    spot,
                    from.Middle + line * Math.Clamp(Vector2.Dot(spot - from.Middle, line) / line.LengthSquared(), 0, 1)
                );
            })
            .Concat(way.Clearings.Select(clearing => Vector2.Distance(spot, clearing.Middle) - clearing.Radius * 0.4f))
            .Min();
        return Ramp(1.4f + Noise(spot, 2.5f, 31) * 2, 0.8f, off);
    }

    private Paint Turf(Vector2 spot) =>
        country
            .Turf.Dark.Towards(
                country.Turf.Light,
                Ramp(0.3f, 0.7f, Noise(spot, 7, 20) * 0.6f + Noise(spot, 2, 23) * 0.4f)
            )
            .Towards(country.Track * (0.85f + 0.3f * Noise(spot, 1.6f, 33)), Trodden(spot))
            .Towards(country.Palette.Rock * (0.6f + 0.4f * Noise(spot, 1.2f, 34)), Gulf(spot) * 5)
            .Towards(country.Liquid.Dark, Ramp(0.5f, 1, Gulf(spot)));

    /// <summary>Fine round the route, and ever coarser out to the mountains.</summary>
    private void Spread(Shape shape, float cell, Func<Vector2, Corner> cornerAt)
    {
        const int coarse = 10;
        var (across, along) = ((int)(reach.X / cell), (int)(reach.Y / cell));
        float Line(int index, int fine) =>
            MathF.Sign(index) * (Math.Abs(index) * cell + 0.4f * MathF.Pow(Math.Max(Math.Abs(index) - fine, 0), 2.3f));
        var corners = new Corner?[(across + coarse) * 2 + 1, (along + coarse) * 2 + 1];
        shape.Sheet((across + coarse) * 2, (along + coarse) * 2, (column, row) =>
            corners[column, row] ??= cornerAt(
                new Vector2(Line(column - across - coarse, across), Line(row - along - coarse, along))
                    + new Vector2(Hash(column, row, 1) - 0.5f, Hash(column, row, 2) - 0.5f) * cell * 0.3f
            )
        );
    }

    private void Lay(Clearing clearing, List<Polygon> stones)
    {
        var (middle, rim) = (clearing.Middle, Polygon.Regular(8, clearing.Radius + 0.7f, clearing.Middle));
        bool isLast = clearing == way.Clearings[^1];
        float seal = isLast ? 4.8f : 2.4f;
        LayHeart(middle, isLast, seal);
        foreach (
            var stone in stones.Where(stone =>
                country.IsBuilt
                || country.Heart == Heart.Slabs && stone.Middle.Length() < seal
                || site.Roll() < country.Paving * Ramp(clearing.Radius + 1, seal, stone.Middle.Length())
            )
        )
        {
            var fitted =
                country.Heart == Heart.Slabs
                    ? stone.Shrunk(0.03f)
                    : stone.Cut(-Vector2.Normalize(stone.Middle), 0.05f - seal);
            fitted = new Polygon([.. fitted.Corners.Select(corner => corner + middle)])
                .Within(rim)
                .WithoutEdgesUnder(0.12f);
            if (fitted.Area > 0.25f)
            {
                site.Slab(
                    fitted,
                    (
                        AnySlab(fitted) * (country.Heart == Heart.Slabs && stone.Middle.Length() < 1.7f ? 0.55f : 0.88f)
                    ).Towards(site.Palette.Cover, Ramp(0.52f, 0.75f, Noise(fitted.Middle, 4, 3)) * 0.6f)
                );
            }
        }

        if (IsAloft)
            Pedestal(clearing);
        foreach (var plot in IsAloft ? way.Plots.Where(plot => plot.Clearing == clearing) : [])
            Pedestal(new(plot.Middle, Plot.Radius - 1.2f, 0));
        foreach (float bearing in country.IsBuilt ? Around(8) : [])
        {
            var edge = middle + Polar(bearing, clearing.Radius);
            if (
                Vector2.Distance(edge, way.Drop) > 1
                && way.Legs.All(leg => leg.Outside(edge) > 1)
                && !Array.Exists(way.Plots, plot => plot.Clearing == clearing && plot.Bearing == bearing)
            )
            {
                site.At((edge + Polar(bearing, 0.8f)).Lifted(0), bearing, () =>
                    Parapet((clearing.Radius + 0.8f) * 0.828f, bearing)
                );
            }
        }
    }

    /// <summary>Here and there one in the colour of the inlays.</summary>
    private Paint AnySlab(Polygon slab) =>
        country.Inlay is { } inlay && Noise(slab.Middle, 2.4f, 45) > 0.6f
            ? site.AnyStone().Towards(inlay, 0.6f)
            : site.AnyStone();

    private void LayHeart(Vector2 middle, bool isLast, float reach)
    {
        switch (country.Heart)
        {
            case Heart.Cobbles:
                float[] rings = [isLast ? 1.9f : 1.5f, .. Steps(isLast ? 2.4f : 1.95f, reach, isLast ? 5 : 2)];
                site.PaveRings(
                    rings,
                    0.75f,
                    (ring, _) => site.AnyStone() * (ring == 0 ? 0.55f : site.Roll(0.66f, 0.92f)),
                    middle
                );
                break;
            case Heart.Planks:
                var rim = Polygon.Regular(14, reach, middle);
                foreach (var (near, far) in Pieces(-reach, reach, 0.5f))
                {
                    foreach (var (left, right) in Pieces(-reach - site.Roll(0, 1.4f), reach, 2.6f))
                    {
                        var plank = Polygon
                            .Between(middle + new Vector2(left, near), middle + new Vector2(right, far))
                            .Within(rim);
                        if (plank.Area > 0.08f)
                            site.Slab(plank, Palette.Wood * site.Roll(0.6f, 0.82f), bevel: 0.03f);
                    }
                }

                site.Floor.With(Palette.Wood * 0.4f)
                    .Lathe(middle.Lifted(0.027f), 24, (isLast ? 1.75f : 1.35f, 0), (0, 0));
                break;
            case Heart.Rings:
                site.PaveRings(
                    isLast ? [1.9f, 2.6f, 3.7f, reach] : [1.5f, reach],
                    1.4f,
                    (ring, _) =>
                        ring > 0 && ring % 2 == 1 && country.Inlay is { } inlay
                            ? inlay * site.Roll(0.85f, 1.05f)
                            : site.AnyStone()
                                * (
                                    ring == 0 ? 0.55f
                                    : ring % 2 == 1 ? 0.7f
                                    : 0.88f
                                ),
                    middle
                );
                site.Into(site.Floor, () =>
                {
                    site.Floor.With(site.Palette.Accent * 0.8f);
                    foreach (float bearing in isLast ? Around(14) : [])
                        site.Rune((middle + Polar(bearing, 2.25f)).Lifted(Land.Inlay), bearing, 0.55f);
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
            .Select(bearing => (Bearing: bearing, Spot: clearing.Middle + Polar(bearing, clearing.Radius + 1)))
            .Where(at =>
                OffWay(at.Spot) > 0.85f
                && Vector2.Distance(at.Spot, way.Drop) > 4.5f
                && way.Legs.All(leg => Vector2.Distance(leg.Gate, at.Spot) > 3.4f)
                && IsFree(at.Spot, 0.4f)
            );
        foreach (var (bearing, spot) in spots.Take(2).ToList())
        {
            taken.Add((spot, 1.1f));
            site.Fit($"break_{country.Breaks}", spot.Lifted(clearing.Level), bearing);
        }
    }

    /// <summary>Driftwood in the brook, and floes between the ice.</summary>
    private void SetAfloat(int number, Leg bridge)
    {
        foreach (int side in BothSides)
        {
            var spot = bridge.At(bridge.Length / 2, side * site.Roll(4.6f, 6.4f));
            site.Drifting(
                $"afloat_{number}_{(side < 0 ? "west" : "east")}",
                spot.Lifted(-country.Depth - 0.05f),
                new(1.6f, 0.1f),
                new(0.22f, 0.09f),
                () =>
                {
                    if (way.Place == "ice")
                    {
                        site.Brush.With(site.Palette.Cover).Lathe(default, 6, (0.9f, -0.2f), (0.95f, 0.16f), (0, 0.2f));
                    }
                    else
                    {
                        site.Brush.With(Palette.Wood * 0.7f)
                            .Rod(new(-0.9f, 0.08f, 0), new(0.9f, 0.08f, 0.2f), 0.17f, 0.14f);
                        site.Brush.With(0x5C8C44).Lathe(new(0.3f, 0.03f, -0.55f), 8, (0.34f, 0), (0, 0.02f));
                        site.Brush.With(0xE8A0B8).Star(new(0.3f, 0.07f, -0.55f), 6, 0.2f, 0.1f);
                    }
                }
            );
        }
    }

    private void Adorn(Clearing last)
    {
        foreach (float bearing in (float[])[-22.5f, 22.5f, -67.5f, 67.5f])
        {
            site.At(
                (last.Middle + Polar(bearing, last.Radius + 2.1f)).Lifted(last.Level),
                bearing,
                MathF.Abs(bearing) < 45 ? site.Brazier : () => site.Banner()
            );
        }
    }

    private void Pedestal(Clearing clearing)
    {
        foreach (var (from, to) in Polygon.Regular(8, clearing.Radius + 1.5f).Edges)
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
                    (clearing.Middle + corner * level.Share).Lifted(level.Height);
                var paint = site.Palette.OtherStone * (upper.Share == 0 ? 0.7f : site.Roll(0.85f, 1));
                (upper.Share == 0 ? site.Floor : site.Brush)
                    .With(paint)
                    .Face(At(from, lower), At(to, lower), At(to, upper), At(from, upper));
            }
        }
    }

    /// <summary>Towards the camera it is a kerb, behind which nobody who has been knocked down would vanish.</summary>
    private void Parapet(float length, float outwards)
    {
        if (Polar(outwards, 1).Y < -0.1f)
            site.Wall(length, 0.4f, course: 0.4f, thickness: 0.6f);
        else if (IsAloft)
            site.Balustrade(length);
        else
            site.Wall(length, 1.1f, ruin: 0.5f, course: 0.55f);
    }

    private void Lay(Leg leg)
    {
        bool isWooden = leg.IsBridge && way.Place is "fields" or "ice";
        bool isPaved = leg.IsBridge || leg.Rise != 0 || country.IsBuilt;
        foreach (int side in BothSides)
        {
            site.At(
                leg.At((Leg.GapFrom + Leg.GapTo) / 2, side * (Leg.HalfWidth + 0.9f)).Lifted(leg.Level - 0.05f),
                leg.Bearing,
                () =>
                {
                    site.Stone(Up(0.3f), new(0.9f, 1.6f, 0.9f), 0.5f);
                    site.Stone(Up(1.2f), new(1.05f, 0.22f, 1.05f), 0.5f);
                    site.Brush.Facets(() =>
                        site.Brush.With(site.Palette.Accent).Lathe(Up(1.35f), 6, (0, 0), (0.24f, 0.25f), (0, 0.65f))
                    );
                }
            );
        }

        site.Lamp(leg.Gate.Lifted(leg.Level + 2.2f), 0xFFC880, 8, 0.6f, halo: 0);
        if (!isPaved)
            return;

        float Level(Vector2 spot) => leg.LevelAt(leg.Along(spot));
        site.Raised(Level, () => Flank(leg, isWooden));
        Pave(leg, 0.7f, Leg.SlopeFrom, isWooden, Level);
        Pave(leg, leg.SlopeTo, leg.Length - 0.7f, isWooden, Level);
        if (leg.Rise == 0)
            Pave(leg, Leg.SlopeFrom, leg.SlopeTo, isWooden, Level);
        else
            Flight(leg);
    }

    /// <summary>The rails, and the deck beneath; in short pieces, which bend with the leg.</summary>
    private void Flank(Leg leg, bool isWooden)
    {
        foreach (var (from, to) in Pieces(0.5f, leg.Length - 0.5f, 0.7f))
        {
            site.At(leg.At((from + to) / 2).Lifted(0), leg.Bearing, () =>
                site
                    .Brush.With(isWooden ? Palette.Timber : site.Palette.OtherStone * 0.7f)
                    .Box(Up(-0.44f), new(5.3f, 0.6f, to - from))
            );
        }

        foreach (var (from, to) in Pieces(Leg.SlopeFrom - 0.2f, leg.Length - 0.8f, isWooden || !IsAloft ? 9 : 2.4f))
        {
            foreach (int side in BothSides)
            {
                site.At(
                    leg.At((from + to) / 2, side * (Leg.HalfWidth + 0.6f)).Lifted(0),
                    leg.Bearing + 90,
                    isWooden ? () => site.Fence(to - from)
                        : country.IsBuilt ? () => Parapet(to - from, leg.Bearing + 90 * side)
                        : () => site.Wall(to - from, 0.55f, ruin: 0.1f, course: 0.55f, thickness: 0.6f)
                );
            }
        }
    }

    private void Pave(Leg leg, float first, float last, bool isWooden, Func<Vector2, float> level) =>
        site.Raised(level, () =>
        {
            foreach (var (from, to) in Pieces(first, last, isWooden ? 0.5f : 1))
            {
                foreach (var (left, right) in Pieces(-2.5f, 2.5f, isWooden ? 5 : 1.25f))
                {
                    site.Slab(
                        new(leg.At(from, left), leg.At(to, left), leg.At(to, right), leg.At(from, right)),
                        isWooden ? Palette.Wood * site.Roll(0.8f, 1.05f) : site.AnyStone() * 0.9f
                    );
                }
            }
        });

    /// <summary>Figures walk on the slope through the middle of the treads.</summary>
    private void Flight(Leg leg)
    {
        foreach (var (step, (from, to)) in Pieces(Leg.SlopeFrom, leg.SlopeTo, 0.55f).Index())
        {
            float middle = (from + to) / 2;
            foreach (var (left, right) in Pieces(-2.4f, 2.4f, step % 2 == 0 ? 1.6f : 1.2f))
            {
                site.At(leg.At(middle, (left + right) / 2).Lifted(leg.LevelAt(middle)), leg.Bearing, () =>
                    site.Stone(Up(-0.22f), new(right - left, 0.5f, to - from + 0.08f), 0.3f)
                );
            }
        }
    }

    private static IEnumerable<(float From, float To)> Pieces(float first, float last, float about)
    {
        float[] cuts = [.. Steps(first, last, Math.Max(1, (int)MathF.Round((last - first) / about)) + 1)];
        return cuts.Zip(cuts.Skip(1));
    }

    /// <summary>Whether something that high would stand between the follow camera and a figure on the way.</summary>
    private bool HidesPlay(Vector2 spot, float height) =>
        Steps(0, height * 1.7f, 7).Any(ahead => OffWay(spot + new Vector2(0, ahead)) < 2.6f);

    private IEnumerable<Vector2> Scatter(int count, float room, Func<Vector2, bool> suits)
    {
        List<Vector2> found = [];
        for (int tries = count * 40; tries > 0 && found.Count < count; tries--)
        {
            var spot = new Vector2(site.Roll(-1, 1), site.Roll(-1, 1)) * (reach + new Vector2(14));
            if (
                found.TrueForAll(other => Vector2.Distance(other, spot) > room * 2)
                && IsFree(spot, room * 0.6f)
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
        var (low, tall, litter) = (country.Low(site), country.Tall(site), country.Litter(site));
        var edge = country.Edge?.Invoke(site) ?? low;
        foreach (var (index, spot) in way.Clearings.SelectMany(clearing => clearing.Obstacles).Index())
            site.Plant(low[(index + 1) % low.Length], spot, 0.8f);

        bool IsLand(Vector2 spot) => IsAloft || Gulf(spot) < 0.12f;
        void Stand(Prop prop, Vector2 spot, float scale) => site.Hang(prop, spot.Lifted(Height(spot) - 0.05f), scale);
        foreach (
            var spot in Scatter(IsAloft ? 22 : 110, IsAloft ? 4 : 1.9f, spot =>
                OffWay(spot) < 24 && !HidesPlay(spot, 6.5f) && IsLand(spot)
            )
        )
        {
            Stand(site.Pick(tall), spot, site.Roll(0.85f, 1.15f));
        }
        if (IsAloft)
            return;

        // The fringe tells where the ground ends.
        float fringe = country.IsBuilt ? 2.4f : 1.3f;
        foreach (
            var spot in Scatter(country.IsBuilt ? 30 : 260, 0.75f, spot =>
                OffWay(spot) - fringe is > 0 and < 1.1f
                && Gulf(spot) < 0.5f
                && Vector2.Distance(spot, way.Drop) > 4
                && way.Legs.All(leg => Vector2.Distance(spot, leg.Gate) > 3.8f)
            )
        )
        {
            Stand(site.Pick(edge), spot, site.Roll(0.55f, 0.85f));
        }
        foreach (var spot in Scatter(50, 1.4f, spot => OffWay(spot) is > 3.5f and < 12 && IsLand(spot)))
            Stand(site.Pick(edge), spot, site.Roll(0.7f, 1.25f));
        foreach (
            var spot in Scatter(litter.Length * 55, 0.55f, spot =>
                OffWay(spot) < 7 && Gulf(spot) == 0 && Trodden(spot) < 0.15f
            )
        )
        {
            site.Sow(site.Pick(litter), spot);
        }
    }
}
