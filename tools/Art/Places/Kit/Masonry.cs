namespace Orvane.Art.Places;

internal static class Masonry
{
    /// <param name="askew">Maximum angle by which the stone is randomly turned around each axis, in degrees.</param>
    public static void AddStone(
        this Site site,
        Vector3 centre,
        Vector3 size,
        float askew = 1.5f,
        Quaternion? turn = null
    )
    {
        var wobble = Turns.Euler(
            pitch: site.RandomFloat(-askew, askew),
            yaw: site.RandomFloat(-askew, askew),
            roll: site.RandomFloat(-askew, askew)
        );
        site.Shape.With(site.RandomStonePaint())
            .BevelledBox(centre, size, (turn ?? Quaternion.Identity) * wobble, bevel: MathF.Min(0.06f, size.Y / 4));
    }

    /// <summary>Adds a stone wall that runs from west to east.</summary>
    /// <param name="ruin">
    /// How damaged the wall is, from 0 to 1. Above 0, stones are missing along the top, most of all near the two ends.
    /// </param>
    /// <param name="course">Height of a row of stones.</param>
    public static void AddWall(
        this Site site,
        float length,
        float height,
        float ruin = 0,
        float course = 0.45f,
        float thickness = 0.75f
    )
    {
        int seed = (int)site.RandomFloat(0, 1000);
        int stonesInRow = (int)MathF.Round(length / (course * 2));
        for (int row = 0; row * course < height - 0.01f; row++)
        {
            float[] joints = CreateJoints(row);
            foreach (var (left, right) in joints.Zip(joints.Skip(1)))
            {
                bool isMissing = row > 0 && row * course >= HeightAt((left + right) / 2);
                if (!isMissing)
                    AddStoneBetween(left, right, row);
            }
        }

        float HeightAt(float x)
        {
            float unevenness = Noise(new(x, 0), size: 2.2f, seed) * 0.8f;
            float lossAtEnds = MathF.Pow(MathF.Abs(x) * 2 / length, 2) * 0.7f;
            return height * (1 - ruin * (unevenness + lossAtEnds));
        }

        float[] CreateJoints(int row)
        {
            bool isShifted = row % 2 == 1;
            int innerJoints = isShifted ? stonesInRow : stonesInRow - 1;
            var shares = Enumerable
                .Range(1, innerJoints)
                .Select(joint => (joint - (isShifted ? 0.5f : 0) + site.RandomFloat(-0.14f, 0.14f)) / stonesInRow);
            return [.. shares.Prepend(0).Append(1).Select(share => (share - 0.5f) * length)];
        }

        void AddStoneBetween(float left, float right, int row)
        {
            var centre = new Vector3((left + right) / 2, (row + 0.5f) * course - 0.05f, 0);
            bool isAtTop = ruin > 0 && (row + 1) * course >= HeightAt(centre.X);
            site.Shape.BuildPainted(
                () =>
                {
                    var size = new Vector3(right - left, course, thickness * site.RandomFloat(0.94f, 1.08f));
                    site.AddStone(centre, size, askew: 0.6f + ruin * 3);
                },
                (point, paint) =>
                {
                    bool isCovered = isAtTop && point.Y > centre.Y + course * 0.42f;
                    return isCovered ? paint.MixedWith(site.Palette.Cover, 0.7f) : paint;
                }
            );
        }
    }

    /// <summary>
    /// Adds a wall that faces south. Its flat stones need far fewer triangles than the stones of <see cref="AddWall"/>.
    /// </summary>
    public static void AddPaintedWall(this Site site, float length, float height, float course = 0.7f)
    {
        var shape = site.Shape;
        shape.With(site.Palette.OtherStone * 0.8f).Box(new(0, height / 2, 0.52f), new(length, height, 1));
        for (int row = 0; row * course < height - 0.01f; row++)
        {
            float low = row * course + 0.018f;
            float high = MathF.Min((row + 1) * course, height) - 0.018f;
            for (float x = -length / 2 - row % 2 * course; x < length / 2 - 0.1f; x += course * 2)
            {
                float left = MathF.Max(x, -length / 2) + 0.018f;
                float right = MathF.Min(x + course * 2, length / 2) - 0.018f;
                float z = site.RandomFloat(-0.05f, -0.02f);
                shape
                    .With(site.RandomStonePaint())
                    .Face(new(left, low, z), new(left, high, z), new(right, high, z), new(right, low, z));
            }
        }
    }

    public static void AddBattlements(this Site site, float length, float height)
    {
        site.AddStone(new(0, height, 0.4f), new(length, 0.35f, 1.5f), askew: 0);
        var merlons = EvenlySpaced(first: 0.7f - length / 2, last: length / 2 - 0.7f, count: (int)(length / 1.5f));
        foreach (float x in merlons)
            site.AddStone(new(x, height + 0.5f, 0), new(0.9f, 0.75f, 0.55f), askew: 0.5f);
    }

    public static void AddPillar(this Site site, float height, bool isWhole = true, float radius = 0.5f)
    {
        // The base.
        site.AddStone(Up(0.15f), new(radius * 3.1f, 0.5f, radius * 3.1f), askew: 0.5f);
        site.AddStone(Up(0.5f), new(radius * 2.5f, 0.22f, radius * 2.5f), askew: 0.5f);

        int drums = (int)MathF.Ceiling((height - 0.6f) / 1.1f);
        float each = (height - 0.6f) / drums;
        for (int drum = 0; drum < drums; drum++)
        {
            site.BuildAt(Up(0.6f + drum * each), bearing: site.RandomFloat(-5, 5), () =>
                site.AddPillarDrum(radius: radius * (1 - drum * 0.025f), each)
            );
        }
        if (!isWhole)
        {
            site.Shape.With(site.Palette.Cover)
                .Ball(Up(height - 0.03f), new(radius * 0.85f, 0.16f, radius * 0.85f), sides: 7, bands: 2, lowest: 0);
            return;
        }

        // The capital.
        site.AddStone(Up(height + 0.1f), new(radius * 2.3f, 0.22f, radius * 2.3f), askew: 0.3f);
        site.AddStone(Up(height + 0.35f), new(radius * 2.9f, 0.3f, radius * 2.9f), askew: 0.3f);
    }

    public static void AddFallenPillar(this Site site)
    {
        foreach (float x in EvenlySpaced(first: -1.6f, last: 0.7f, count: 3))
        {
            site.Shape.AddPlaced(
                new(x, 0.36f, site.RandomFloat(-0.15f, 0.15f)),
                Turns.Euler(pitch: 90, yaw: site.RandomFloat(78, 102)),
                scale: 1,
                () => site.AddPillarDrum(radius: 0.46f, height: 1)
            );
        }
    }

    public static void AddRubble(this Site site)
    {
        foreach (float bearing in EvenBearings(count: 3, first: site.RandomFloat(0, 120)))
        {
            site.AddStone(
                Polar(bearing, site.RandomFloat(0.3f, 0.6f)).AtHeight(0.12f),
                new Vector3(0.7f, 0.4f, 0.5f) * site.RandomFloat(0.6f, 1.1f),
                askew: 14,
                Turns.Euler(pitch: 0, yaw: bearing)
            );
        }
    }

    public static void AddArch(
        this Site site,
        Vector3 baseCentre,
        float radius,
        float thickness,
        float depth,
        int stones = 11
    )
    {
        float centre = radius + thickness / 2;
        foreach (float angle in EvenlySpaced(first: -90 + 90f / stones, last: 90 - 90f / stones, stones))
        {
            var size = new Vector3(
                MathF.PI * (centre + thickness * 0.25f) / stones,
                thickness,
                depth * site.RandomFloat(0.95f, 1.05f)
            );
            var place = Polar(angle, centre);
            site.AddStone(
                baseCentre + new Vector3(place, 0),
                MathF.Abs(angle) < 1 ? size * new Vector3(1.1f, 1.45f, 1.15f) : size,
                askew: 0.6f,
                Turns.Euler(pitch: 0, yaw: 0, roll: -angle)
            );
        }
    }

    public static void ArchedOpening(this Shape shape, Vector3 sill, float radius, float straightHeight) =>
        shape.Face([
            sill - Vector3.UnitX * radius,
            .. EvenlySpaced(first: -90, last: 90, count: 7)
                .Select(angle => sill + Up(straightHeight) + new Vector3(Polar(angle, radius), 0)),
            sill + Vector3.UnitX * radius,
        ]);

    /// <summary>The stairs lead up to the north. "landing" is the length of the platform at the top.</summary>
    public static void AddStairs(this Site site, float width, int steps, float landing)
    {
        for (int step = 0; step < steps; step++)
        {
            float depth = (steps - step) * 0.55f + landing;
            int count = (int)(width / 1.6f) + step % 2;
            var stones = EvenlySpaced(first: (width / count - width) / 2, last: (width - width / count) / 2, count);
            foreach (float x in stones)
            {
                site.AddStone(
                    new(x, step * 0.28f + 0.13f, step * 0.55f + depth / 2),
                    new(width / count, 0.3f, depth),
                    askew: 0.1f
                );
            }
        }
    }

    /// <summary>The balustrade runs from west to east.</summary>
    public static void AddBalustrade(this Site site, float length)
    {
        site.AddStone(Up(0.08f), new(length, 0.26f, 0.5f), askew: 0);
        site.AddStone(Up(0.86f), new(length, 0.18f, 0.42f), askew: 0);
        site.AddStone(new(-length / 2, 0.52f, 0), new(0.55f, 1.15f, 0.6f), askew: 0);
        site.Shape.Ball(new(-length / 2, 1.25f, 0), new(0.2f), sides: 7, bands: 4);
        var columns = EvenlySpaced(
            first: 0.65f - length / 2,
            last: length / 2 - 0.65f,
            count: (int)(length / 0.55f) - 1
        );
        foreach (float x in columns)
        {
            site.Shape.With(site.RandomStonePaint())
                .Loft(
                    [
                        new(new(x, 0.2f, 0), radius: 0.08f),
                        new(new(x, 0.4f, 0), radius: 0.15f),
                        new(new(x, 0.8f, 0), radius: 0.07f),
                    ],
                    sides: 6,
                    capFirst: false,
                    capLast: false
                );
        }
    }

    public static void AddTurret(this Site site, Vector3 foot, float radius, float height, Paint roof) =>
        site.BuildAt(foot, bearing: 0, () =>
        {
            var shape = site.Shape;
            AddTurretWall(site, radius, height);

            float eaves = height + radius * 0.7f;
            shape
                .With(site.Palette.Stone)
                .Lathe(
                    Vector3.Zero,
                    sides: 14,
                    (radius, height - radius * 0.25f),
                    (radius * 1.2f, height),
                    (radius * 1.2f, eaves)
                );
            shape.With(roof * 0.7f).Lathe(Up(eaves), sides: 14, (radius, 0), (radius * 1.45f, 0));
            AddTurretRoof(site, radius, roof, eaves);
            site.BuildAt(Up(eaves + radius * 2.4f), bearing: 0, site.AddPennant, scale: radius * 0.55f);
            AddTurretWindows(site, radius, height);
        });

    private static void AddTurretWall(Site site, float radius, float height)
    {
        var shape = site.Shape;
        int courses = (int)MathF.Min(height / 0.8f, 9);
        foreach (float low in EvenlySpaced(first: 0, last: height - height / courses, courses))
        {
            float RadiusAt(float at) => radius * (1 + 0.14f * SmoothStep(height * 0.3f, 0, at));
            shape
                .With(site.RandomStonePaint())
                .Lathe(
                    Vector3.Zero,
                    sides: 14,
                    (RadiusAt(low), low),
                    (RadiusAt(low + height / courses), low + height / courses)
                );
        }
    }

    private static void AddTurretRoof(Site site, float radius, Paint roof, float eaves)
    {
        var shape = site.Shape;
        (float Low, float High)[] roofTiers = [(1.45f, 0.95f), (1.02f, 0.55f), (0.62f, 0.24f), (0.3f, 0)];
        foreach (var (tier, (low, high)) in roofTiers.Index())
        {
            shape
                .With(roof * (0.92f + tier * 0.07f))
                .Lathe(
                    Up(eaves + tier * radius * 0.62f),
                    sides: 14,
                    (radius * low, 0),
                    (radius * high, radius * 0.64f)
                );
        }
    }

    private static void AddTurretWindows(Site site, float radius, float height)
    {
        var shape = site.Shape;
        foreach (float bearing in EvenBearings(7))
        {
            site.BuildAt(Vector3.Zero, bearing, () =>
                shape
                    .With(Paint.Glowing(0xC98A3C, glow: 0.25f))
                    .ArchedOpening(
                        new(0, height + radius * 0.14f, -radius * 1.21f),
                        radius: radius * 0.1f,
                        straightHeight: radius * 0.26f
                    )
            );
        }
    }

    /// <summary>The castle has few details, because players only see it from far away.</summary>
    public static void AddCastle(this Site site, Paint roof)
    {
        site.Shape.With(site.Palette.Stone).Box(Up(2), new(34, 16, 6));
        site.Shape.Box(new(0, 8, 4), new(15, 20, 8));
        foreach (float x in EvenlySpaced(first: -16, last: 16, count: 17))
            site.Shape.Box(new(x, 10.5f, -2.6f), new(1.1f, 1.1f, 0.8f));
        (int X, int Z, float Radius, int Height)[] turrets =
        [
            (0, 5, 4f, 33),
            (-8, 0, 2.6f, 24),
            (8, 1, 2.8f, 27),
            (3, -4, 2, 19),
            (-17, 0, 2.7f, 18),
            (17, 0, 2.7f, 19),
        ];
        foreach (var (x, z, radius, height) in turrets)
            site.AddTurret(new(x, -6, z), radius, height, roof);
    }

    public static void AddObelisk(this Site site, Paint glow)
    {
        var shape = site.Shape;
        site.AddStone(Up(0.2f), new(1.5f, 0.5f, 1.5f), askew: 0);
        shape.BuildFaceted(() =>
            shape.With(site.Palette.OtherStone * 0.8f).Lathe(Vector3.Zero, sides: 4, (0.74f, 0.4f), (0.5f, 3.4f))
        );
        shape.BuildFaceted(() =>
            shape.With(Palette.Gold).Lathe(Vector3.Zero, sides: 4, (0.5f, 3.3f), (0.6f, 3.35f), (0.6f, 3.5f), (0, 4.1f))
        );
        shape.With(glow);
        foreach (float height in EvenlySpaced(first: 1, last: 2.8f, count: 4))
        {
            shape.AddPlaced(new(0, height, height * 0.057f - 0.565f), Turns.Euler(pitch: -86.8f), scale: 1, () =>
                site.AddRune(Vector3.Zero, bearing: 0, size: 0.46f)
            );
        }
    }

    private static void AddPillarDrum(this Site site, float radius, float height)
    {
        var shape = site.Shape;
        var stone = site.RandomStonePaint();
        shape.With(stone * 0.75f).Lathe(Vector3.Zero, sides: 10, (0, 0), (radius * 0.9f, 0), (radius, 0.06f));
        shape.BuildFaceted(() =>
            shape.With(stone).Lathe(Vector3.Zero, sides: 10, (radius, 0.06f), (radius, height - 0.06f))
        );
        shape.Lathe(Vector3.Zero, sides: 10, (radius, height - 0.06f), (radius * 0.9f, height), (0, height));
    }
}
