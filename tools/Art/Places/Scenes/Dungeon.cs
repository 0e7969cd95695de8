using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

/// <summary>
/// The hall of a buried king: torchlit arcades and tombs round a seal, a throne to the north, a chasm to the south.
/// </summary>
internal static class Dungeon
{
    private const int Sides = 16;
    private const float Radius = 17.6f;
    private const float WallHeight = 11.2f;
    private const float Seal = 4.6f;

    private static readonly Paint Ghostly = Paint.Glowing(0x389C94, 0.4f);

    public static Site Compose()
    {
        var site = new Site("dungeon", Palette.Dungeon, Polygon.Regular(Sides, Radius - 1), seed: 41);
        Tiles(site);
        Arcades(site);
        Throne(site);
        Graves(site);
        Chasm(site);
        foreach (var spot in (Vector2[])[new(-7.2f, 6), new(7.2f, 6), new(-7.2f, -6), new(7.2f, -6)])
        {
            // Painted on, since only eight lamps shine at a time, and torches and braziers take them all.
            site.At(spot.Lifted(Land.Inlay), 0, () => Grate(site));
            foreach (ref var corner in site.Floor.Corners)
            {
                corner.Paint = corner.Paint.Towards(
                    0xE0945C,
                    0.6f * Ramp(3.6f, 0, Vector2.Distance(corner.Position.Spot(), spot))
                );
            }
        }

        foreach (float x in (float[])[-7, 1, 9])
            site.Sunbeam(new(x, 0, 13), new(x - 8, 13, 11), 1.8f, 0x6C8CE0, 0.25f);
        return site;
    }

    private static void Tiles(Site site)
    {
        const float tile = 1.2f;
        var hall = Polygon.Regular(Sides, Radius + 0.3f);
        site.Floor.With(0x1A1E30).Lathe(Up(-0.1f), Sides, (Radius + 0.6f, 0), (0, 0));
        site.PaveRings([1.6f, 2.7f, 3.7f, Seal], 1.3f, (ring, _) => site.AnyStone() * (ring == 2 ? 0.7f : 1.05f));
        for (int cell = 0; cell < 32 * 32; cell++)
        {
            var low = new Vector2(cell % 32 - 16, cell / 32 - 16) * tile;
            var square = Polygon.Between(low, low + new Vector2(tile));
            var fitted = square
                .Within(hall)
                .Cut(-Vector2.Normalize(square.Middle), 0.05f - Seal)
                .WithoutEdgesUnder(0.1f);
            var stone = (site.AnyStone() * ((cell + cell / 32) % 2 == 0 ? 1 : 0.86f)).Towards(
                site.Palette.Cover,
                Ramp(0.52f, 0.75f, Noise(low, 4, 3)) * 0.7f
            );
            if (fitted.Area > 0.1f)
                Pave(site, fitted, stone);
        }

        site.Into(site.Floor, () =>
        {
            site.Floor.With(Ghostly with { Glow = 0.2f }).Band(Up(Land.Inlay), 2.7f, 0.06f);
            site.Floor.Band(Up(Land.Inlay), 3.7f, 0.06f);
            foreach (float bearing in Around(18))
                site.Rune(Polar(bearing, 3.2f).Lifted(Land.Inlay), bearing, 0.62f);
            site.Floor.With(0x9A7A40).Star(Up(Land.Inlay), 8, 1.45f, 0.5f);
        });
        Carpet(site, Seal + 0.5f, 14.8f);
        Carpet(site, -16.5f, -Seal - 0.5f);
    }

    private static void Pave(Site site, Polygon tile, Paint stone)
    {
        var crack = Polar(site.Roll(0, 360), 1);
        float line = Vector2.Dot(tile.Middle, crack) + 0.1f;
        Polygon[] pieces =
            tile.Area > 1.4f && site.Roll() < 0.13f ? [tile.Cut(crack, line), tile.Cut(-crack, -line)] : [tile];
        foreach (var piece in pieces)
            site.Slab(piece.WithoutEdgesUnder(0.1f), stone);
    }

    private static void Carpet(Site site, float from, float to)
    {
        var cloth = site.Palette.Cloth;
        (float Left, float Right, Paint Paint)[] stripes =
        [
            (-1.4f, -1.2f, cloth),
            (-1.2f, -1.06f, 0xA8823E),
            (-1.06f, 1.06f, cloth),
            (1.06f, 1.2f, 0xA8823E),
            (1.2f, 1.4f, cloth),
        ];
        foreach (var (left, right, paint) in stripes)
        {
            site.Floor.Sheet(1, 9, (column, row) =>
                site.Floor.At(
                    new(column == 0 ? left : right, Land.Inlay, float.Lerp(from, to, row / 9f)),
                    paint: paint * (0.8f + 0.25f * Hash(column, row, 4))
                )
            );
        }

        foreach (float z in Steps(from + 1.3f, to - 1.3f, 4))
            site.Floor.With(0xA8823E).Star(new(0, Land.Inlay + 0.012f, z), 4, 0.55f, 0.18f);
    }

    // Bars over a furnace: warmth in the middle of the hall from something that can be walked on.
    private static void Grate(Site site)
    {
        var shape = site.Brush;
        shape.With(Paint.Glowing(0xE8480E, 0.5f)).Lathe(default, 12, (0.8f, 0), (0, 0));
        shape.With(Iron).Lathe(default, 12, (1, -0.04f), (0.95f, 0.05f), (0.78f, 0.05f), (0.78f, 0));
        foreach (float x in Steps(-0.56f, 0.56f, 5))
            shape.Box(new(x, 0.02f, 0), new(0.13f, 0.05f, 2 * MathF.Sqrt(0.7f - x * x)));
        shape.Box(Up(0.025f), new(1.6f, 0.05f, 0.13f));
        site.Fit("sparks", default);
    }

    private static void Arcades(Site site)
    {
        float side = 2 * Radius * MathF.Tan(MathF.PI / Sides);
        var bay = site.Prop("bay", () =>
        {
            site.Rampart(side + 0.3f, WallHeight, 0.8f);
            site.At(new(0, -6.4f, 1.1f), 180, () => site.Rampart(side + 0.45f, 12.8f, 0.8f));
            site.Brush.With(0x12162A).Opening(new(0, 0, -0.12f), 1.55f, 2.7f);
            site.Arch(new(0, 2.7f, -0.25f), 1.5f, 0.6f, 0.7f, 9);
            foreach (int end in BothSides)
                site.At(new(end * 1.8f, 0, -0.25f), 0, () => site.Wall(0.62f, 2.7f, course: 0.55f, thickness: 0.7f));
            foreach (float x in Steps(-1.2f, 1.2f, 7))
                site.Brush.With(Iron).Rod(new(x, 0, -0.25f), new(x, 4, -0.25f), 0.04f, sides: 4);
            site.Brush.Box(new(0, 2.5f, -0.25f), new(3, 0.12f, 0.1f));
            site.Brush.Box(new(0, 0.9f, -0.25f), new(3, 0.12f, 0.1f));
            site.Stone(new(0, 5.7f, -0.1f), new(side, 0.35f, 0.6f), 0);
            site.Arch(new(0, 6.4f, -0.5f), side / 2 - 0.75f, 0.7f, 1.2f);
        });
        var pillar = site.Prop("pillar", () => site.Pillar(6, radius: 0.62f));
        foreach (float bearing in Steps(-90, 90, 9))
            site.Plant(bay, Polar(bearing, Radius), 1, bearing);
        foreach (var (index, bearing) in Steps(-101.25f, 101.25f, 10).Index())
        {
            site.Plant(pillar, Polar(bearing, Radius - 0.5f), 1, bearing);
            site.At(Polar(bearing, Radius - 1.2f).Lifted(0), bearing, () =>
            {
                if (index is 0 or 2 or 7 or 9)
                    site.At(Up(5.5f), 0, () => site.Hanging(), 1.15f);
                else
                    site.Torch(new(0, 2.7f, -0.3f));
            });
        }
    }

    private static void Throne(Site site)
    {
        site.Put(new(0, 14.7f), 0, () =>
        {
            site.Stairs(5.4f, 3, 1.4f);
            site.Stone(new(0, 1.15f, 2), new(1.9f, 0.7f, 1.2f), 0);
            site.Stone(new(0, 2.3f, 2.5f), new(1.9f, 3, 0.45f), 0);
            site.Brush.With(site.Palette.Cloth).Block(new(0, 2.3f, 2.28f), new(1.2f, 1.9f, 0.12f));
            foreach (int side in BothSides)
                site.Stone(new(side * 1.05f, 1.45f, 1.95f), new(0.4f, 1.3f, 1.3f), 0);
            site.At(new(0, 3.6f, 2.1f), 0, () => site.Skull(Ghostly, isHorned: true), 1.3f);
        });
        foreach (int side in BothSides)
            site.Put(new(side * 5.6f, 14.9f), side * 20, () => site.Sword(Steel, Gold), scale: 2.9f);
    }

    private static void Graves(Site site)
    {
        var tomb = site.Prop("tomb", site.Tomb);
        foreach (float bearing in (float[])[-112, -90, -45, 45, 67, 112])
            site.Plant(tomb, Polar(bearing, 16.1f), 1, bearing + 90);
        site.PutFacing(-67, 16.1f, site.Wares);
        site.PutFacing(90, 16.1f, site.FallenPillar);
        var rubble = site.Props("rubble", 2, site.Rubble);
        foreach (var spot in site.Scatter(10, 15.7f, 16.6f, 0.6f))
            site.Plant(site.Pick(rubble), spot, 0.9f);
        Prop[] litter = [site.Prop("bones", site.Bones), site.Prop("chips", site.Pebbles)];
        foreach (var spot in site.Scatter(18, 7, 15, 1, spot => MathF.Abs(spot.X) > 2.2f))
            site.Sow(site.Pick(litter), spot);
    }

    private static void Chasm(Site site)
    {
        float side = 2 * Radius * MathF.Tan(MathF.PI / Sides);
        var edge = site.Prop("parapet", () =>
        {
            site.Wall(side, 1.35f, ruin: 0.6f);
            site.At(new(0, -6, 0.4f), 180, () => site.Rampart(side + 0.2f, 5.9f, 0.85f));
        });
        foreach (float bearing in Steps(112.5f, 247.5f, 7))
            site.Plant(edge, Polar(bearing, Radius), 1, bearing);
        foreach (float bearing in (float[])[142, 218])
            site.PutFacing(bearing, 16.2f, site.Brazier);

        site.Liquid.With(Paint.Glowing(0x102830, 0.25f)).Lathe(Up(-5.5f), 16, (70, 0), (30, 0), (0, 0));
        var crags = site.Props("crag", 2, () => site.Rock(2));
        foreach (var spot in site.Scatter(26, 21, 34, 1.6f, spot => spot.Y < 0))
            site.Hang(site.Pick(crags), spot.Lifted(-5.8f), site.Roll(1, 2));
        site.Mountains(52, 40, 0x1C2238, 0x262E4A);
    }
}
