using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

/// <summary>
/// What the guilds fight over: a bridge across the moat, a gate that has been broken, and a courtyard before the great tower.
/// The gate's wall is low, since the camera looks over it at whoever has just come through.
/// </summary>
internal static class Keep
{
    private const float Side = 13.5f, Front = -13.5f, Back = 17.5f;
    private const float BridgeSide = 6.4f, BridgeEnd = -31, MoatLevel = -1.7f;
    private const float WallHeight = 4.2f;

    private enum Floor { Runner, Diamonds, Embers }

    private sealed record Look(string Name, Floor Floor, string Emblem, Palette Palette, Paint Roof, Shades Ground, Shades Moat,
        Paint Peaks, Action<Site> Growth);

    public static Site InMeadows() => Compose(new(
        "keep_1", Floor.Runner, "shield", Palette.Fields, Houses.BlueRoof, new(0x4C7034, 0x8CA048), new(0x1E5468, 0x3C8C98), 0x8898BC,
        site => site.Tree(site.Pick(Nature.Green, Nature.Orange))));

    public static Site InSnow() => Compose(new(
        "keep_2", Floor.Diamonds, "snowflake", Palette.Ice, 0x8E2C34, new(0x84A4D8, 0xB0C8F0), new(0x40628C, 0x7CA4D0), 0xD8E4F4,
        site => site.Pine(0x173E44, 0x2F6A62, site.Palette.Cover)));

    public static Site InAshes() => Compose(new(
        "keep_3", Floor.Embers, "flame", Palette.Ember with { Stone = 0x686274, OtherStone = 0x504C5E }, 0x6E1C22, new(0x34303E, 0x58505E),
        new(Paint.Glowing(0x701408, 0.3f), Paint.Glowing(0xFF5410, 0.6f)), 0x58406C, site => site.DeadTree(0x2C2430, 0x5A3430)));

    private static Site Compose(Look look)
    {
        var site = new Site(look.Name, look.Palette, Polygon.Between(new(1.2f - Side, Front + 1.5f), new(Side - 1.2f, Back - 2)), seed: 61)
        {
            Height = Height,
        };
        site.AddGround(Polygon.Between(new(1 - BridgeSide, BridgeEnd), new(BridgeSide - 1, Front + 1.5f)));
        site.Terrain(spot => look.Ground.Dark.Towards(look.Ground.Light, Noise(spot, 4, 7)), cell: 1.5f);
        site.Liquid.Sheet(48, 16, (column, row) =>
        {
            var spot = new Vector2((column - 24) * (1 + MathF.Abs(column - 24) / 10), Front + 1 - (16 - row) * 1.4f);
            var paint = look.Moat.Dark.Towards(look.Moat.Light, Ramp(0.3f, 0.7f, Noise(spot, 3, 5))) with { Gloss = 0.6f };
            return site.Liquid.At(spot.Lifted(MoatLevel), paint: paint);
        });
        Paving(site, look);
        Gate(site, look.Roof);
        Walls(site, look.Roof);
        GreatTower(site, look.Roof);
        var trees = site.Props("tree", 2, () => look.Growth(site));
        bool IsOutside(Vector2 spot) => spot.Y > Front + 5 && (MathF.Abs(spot.X) > Side + 6 || spot.Y > Back + 16);
        foreach (var spot in site.Scatter(50, 22, 60, 2, IsOutside))
            site.Plant(site.Pick(trees), spot, site.Roll(1, 1.6f));
        site.Mountains(120, 44, look.Ground.Dark, look.Peaks);
        return site;
    }

    private static float Height(Vector2 spot) => Land.Level - Land.Bed
        - 3.2f * Ramp(Front + 0.5f, Front - 1, spot.Y) * Ramp(BridgeEnd - 5, BridgeEnd - 1, spot.Y)
        + Noise(spot, 16, 3) * 6 * Ramp(24, 55, spot.Length()) * Ramp(Front, Front + 12, spot.Y);

    private static void Paving(Site site, Look look)
    {
        Courses(site, look.Floor, Side, Front, Back);
        Courses(site, look.Floor, BridgeSide, BridgeEnd - 6, Front);
        var (floor, height) = (site.Floor, Land.Inlay);
        floor.With(site.Palette.Cloth * 0.85f).Lathe(Up(height - 0.006f), 40, (3.5f, 0), (0, 0));
        floor.With(Gold).Band(Up(height), 3.5f, 0.14f);
        floor.Band(Up(height), 4.7f, 0.07f);
        floor.Emblem(look.Emblem, Up(height), 3);
        site.Into(floor, () =>
        {
            foreach (float bearing in Around(20))
                site.Rune(Polar(bearing, 4.12f).Lifted(height), bearing, 0.65f);
        });
    }

    private static void Courses(Site site, Floor floor, float side, float from, float to)
    {
        site.Floor.With(site.Palette.OtherStone * 0.5f).Box(new(0, -1.54f, (from + to) / 2), new(side * 2, 3, to - from));
        var (whole, middle) = (Polygon.Between(new(-side, from), new(side, to)), new Vector2(0, (from + to) / 2));
        if (floor == Floor.Runner)
            Rows(site, side, from, to);
        else if (floor == Floor.Diamonds)
            Diamonds(site, whole, middle);
        else
        {
            foreach (var stone in Land.Flagstones(new Vector2(side, (to - from) / 2).Length() + 2, 1.9f))
            {
                var slab = new Polygon([.. stone.Corners.Select(corner => corner + middle)]).Within(whole).WithoutEdgesUnder(0.12f);
                if (slab.Corners.Length < 3 || slab.Area < 0.1f)
                    continue;
                bool isHot = Noise(slab.Middle, 7, 12) > 0.56f;
                site.Slab(slab.Shrunk(isHot ? 0.035f : 0.01f), site.AnyStone() * 0.85f, isHot ? Paint.Glowing(0xD8380C, 0.4f) : null);
            }
        }
    }

    /// <summary>Dark and pale by turns, with snow blown over them.</summary>
    private static void Diamonds(Site site, Polygon whole, Vector2 middle)
    {
        const float half = 1.25f;
        for (int column = -24; column <= 24; column++)
        {
            for (int row = -24; row <= 24; row++)
            {
                var spot = middle + new Vector2(column - row, column + row) * half;
                var tile = new Polygon(spot - Vector2.UnitX * half, spot + Vector2.UnitY * half, spot + Vector2.UnitX * half,
                    spot - Vector2.UnitY * half)
                    .Within(whole);
                if (tile.Corners.Length < 3 || tile.Area < 0.1f)
                    continue;
                var stone = (column + row) % 2 == 0 ? site.Palette.OtherStone * site.Roll(0.84f, 0.92f) : site.Palette.Stone * site.Roll(1,
                    1.12f);
                float blown = Ramp(0.5f, 0.75f, Noise(tile.Middle, 4, 9)) * Ramp(2, 10, MathF.Abs(tile.Middle.X));
                site.Slab(tile.WithoutEdgesUnder(0.1f), stone.Towards(site.Palette.Cover, blown * 0.8f));
            }
        }
    }

    /// <summary>Slabs across the way, along which a strip in the banners' colour leads to the gate.</summary>
    private static void Rows(Site site, float side, float from, float to)
    {
        var lines = Steps(from, to, (int)((to - from) / 1.3f) + 1).ToList();
        foreach (var (row, (near, far)) in lines.Zip(lines.Skip(1)).Index())
        {
            for (float x = -side - row % 2 * 0.9f; x < side - 0.2f; x += 1.8f)
            {
                var slab = Polygon.Between(new(MathF.Max(x, -side), near), new(MathF.Min(x + 1.8f, side), far));
                var stone = MathF.Abs(slab.Middle.X) < 2.2f
                    ? site.AnyStone().Towards(site.Palette.Cloth, 0.55f) * 0.8f
                    : MathF.Abs(slab.Middle.X) < 3.4f ? site.AnyStone().Towards(Gold, 0.2f) * 0.8f : site.AnyStone() * 0.9f;
                float overgrown = Ramp(0.55f, 0.85f, Noise(slab.Middle, 3.5f, 9)) * Ramp(3, 11, MathF.Abs(slab.Middle.X));
                site.Slab(slab, stone.Towards(site.Palette.Cover, overgrown * 0.8f));
            }
        }
    }

    private static void Gate(Site site, Paint roof)
    {
        var rail = site.Prop("balustrade", () => site.Balustrade(3.2f));
        foreach (int side in BothSides)
        {
            foreach (float z in Steps(Front - 3.2f, Front - 3.2f * 6, 6))
                site.Hang(rail, new(side * (BridgeSide - 0.3f), 0, z), 1, Turns.Euler(0, 90));
            foreach (float z in (float[])[-20, -27])
            {
                site.Stone(new(side * (BridgeSide + 0.7f), -1.5f, z), new(1.6f, 3, 1.6f), 0);
                site.At(new(side * (BridgeSide + 0.7f), 0, z), 0, z < -25 ? site.Brazier : () => site.Banner());
            }

            site.At(new(side * 10.4f, -3, Front - 0.6f), 0, () => site.Rampart(6.4f, 3));
            site.At(new(side * 10.6f, 0, Front), 0, () => site.Wall(6, 1.4f, ruin: 0.4f));
            site.At(new(side * (BridgeSide + 0.5f), 0, Front), 0, () =>
            {
                site.Stone(Up(-1.5f), new(2.2f, 3, 2.2f), 0);
                site.Wall(1.9f, 2.7f, thickness: 1.8f);
                site.Stone(Up(2.8f), new(2.3f, 0.35f, 2.2f), 0);
                site.At(Up(2.95f), 0, site.Brazier, 0.8f);
                site.At(new(0, 2.5f, -1.02f), 0, () => site.Hanging(), 0.7f);
            });
            site.At(new(side * (BridgeSide - 0.5f), 0, Front + 0.9f), side * 24, () => Door(site));
            site.Turret(new(side * (Side + 2.4f), -3, Front), 2.3f, 8.5f, roof);
        }
    }

    /// <summary>One leaf, swung inwards on its hinge at the origin.</summary>
    private static void Door(Site site)
    {
        foreach (float z in Steps(0.2f, 1.8f, 5))
            site.Brush.With(Timber * site.Roll(1, 1.4f)).Block(new(0, 1.1f, z), new(0.16f, site.Roll(1.9f, 2.3f), 0.38f), bevel: 0.02f);
        foreach (float y in (float[])[0.5f, 1.6f])
            site.Brush.With(Iron).Box(new(0, y, 1), new(0.22f, 0.14f, 2));
    }

    private static void Walls(Site site, Paint roof)
    {
        const float Bay = (Back - Front) / 4;
        var bay = site.Prop("wall", () =>
        {
            site.Rampart(Bay, WallHeight);
            site.Battlements(Bay, WallHeight);
            site.Stone(new(Bay / 2, WallHeight / 2 - 0.3f, -0.1f), new(1, WallHeight - 0.6f, 0.8f), 0);
            site.At(new(0, WallHeight - 0.4f, -0.2f), 0, () => site.Hanging(), 0.9f);
        });
        foreach (int side in BothSides)
        {
            foreach (float z in Steps(Front + Bay / 2, Back - Bay / 2, 4))
                site.Hang(bay, new(side * Side, 0, z), 1, Turns.Euler(0, side * 90));
            site.Hang(bay, new(side * (Side - Bay / 2), 0, Back), 1, Quaternion.Identity);
            site.Turret(new(side * (Side + 1), -0.2f, Back + 1), 2.3f, 7.5f, roof);
            site.At(new(side * (Side - 0.8f), 0, -5.8f), 0, site.Brazier);
            site.At(new(side * (Side - 0.8f), 0, 9.8f), 0, site.Brazier);
            site.Put(new(side * (Side - 1.4f), 13.4f), side * 90, site.Wares);
            site.Barrel(new(side * (Side - 0.6f), 0, -1));
            site.Crate(new(side * (Side - 0.6f), 0, 0.2f), 8, 0.9f);
        }
    }

    private static void GreatTower(Site site, Paint roof) => site.At(new(0, 0, Back), 0, () =>
    {
        const float Width = 11.6f, High = 9.1f;
        site.At(new(0, 0, -1.8f), 0, () => site.Stairs(6.4f, 2, 0.8f));
        site.Rampart(Width, High);
        site.Battlements(Width, High);
        site.Brush.With(site.Palette.OtherStone).Box(new(0, High / 2, 5), new(Width, High, 8));
        site.Brush.With(site.Palette.Accent * 0.5f).Opening(new(0, 0.55f, -0.1f), 1.8f, 1.9f);
        site.Arch(new(0, 2.45f, -0.2f), 1.75f, 0.6f, 0.7f);
        foreach (float x in Steps(-1.4f, 1.4f, 6))
            site.Brush.With(Iron).Box(new(x, 2.3f, -0.16f), new(0.12f, 3.6f, 0.08f));
        foreach (float y in Steps(1.1f, 3.2f, 4))
            site.Brush.Box(new(0, y, -0.18f), new(3.5f, 0.1f, 0.08f));
        site.Turret(new(0, High - 1, 5), 3.2f, 6, roof);
        foreach (int side in BothSides)
        {
            site.Stone(new(side * 2.05f, 1.25f, -0.2f), new(0.62f, 2.5f, 0.7f), 0);
            site.At(new(side * 3.9f, 5.6f, -0.2f), 0, () => site.Hanging(), 1.3f);
            site.At(new(side * 4, 0, -1.1f), 0, site.Brazier);
            site.Turret(new(side * (Width / 2 + 0.2f), 0, 0.6f), 1.2f, High + 0.8f, roof);
        }
    });
}
