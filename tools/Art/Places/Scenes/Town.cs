using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

/// <summary>
/// The square below the castle gate: a fountain for the champion's statue, houses on three sides, a canal on the
/// fourth.
/// </summary>
internal static class Town
{
    private const float Quay = -15;
    private const float CanalWidth = 6;
    private const float Gate = 21;

    /// <summary>
    /// How far from the middle the people stand who send players on their way; what tells their trade is behind them.
    /// </summary>
    private const float KeeperDistance = 12.2f;

    /// <summary>
    /// So much further stand the last on either side, or they would be between the camera and whoever is at the next.
    /// </summary>
    private const float Aside = 1.7f;

    private static readonly (string Id, float Bearing, float Further, Action<Site> Stand)[] Keepers =
    [
        ("npc_valor", -106, Aside, Trophy),
        ("npc_battlefield", -80, 0, WarTent),
        ("npc_arena", -52, 0, WeaponRack),
        ("npc_adventure", -24, 0, Signpost),
        ("npc_guild", 24, 0, Colours),
        ("npc_dayli", 52, 0, NoticeBoard),
        ("npc_kaya", 80, 0, RuneStone),
        ("npc_raid", 106, Aside, Portal),
    ];

    public static Site Compose()
    {
        var square = Polygon.Regular(12, 19).Cut(-Vector2.UnitY, -Quay - 1.2f);
        var site = new Site("town", Palette.Town, square, seed: 5) { Height = Height, Start = new(0, -8) };
        site.Terrain(Ground, cell: 1.7f);
        Paving(site);
        site.Put(default, 0, () => Fountain(site));
        foreach (var (id, bearing, further, stand) in Keepers)
        {
            site.Mark(id, Polar(bearing, KeeperDistance + further).Lifted(0), bearing + 180);

            // Turned half towards the camera, which would else see those at the sides edge on.
            site.Put(Polar(bearing, KeeperDistance + further + 2.8f), bearing * 0.55f, () => stand(site));
        }

        Streets(site);
        Walls(site);
        Canal(site);
        Market(site);
        Gardens(site);
        site.Drifting("balloon", new(-26, 15, 60), new(34, 1.6f), new(0.45f, 0.16f), () =>
            site.Balloon(0xC83C30, 0xE8D8B0)
        );
        site.Mountains(150, 46, 0x24385C, 0x8898BC);
        site.Into(site.Horizon, () => site.At(new(0, 3, 78), 0, () => site.Castle(Houses.BlueRoof), 0.8f));
        return site;
    }

    private static float Height(Vector2 spot) =>
        Land.Level
        - Land.Bed
        + 9 * Noise(spot, 25, 4) * Ramp(38, 80, spot.Length())
        - 2.5f * Ramp(CanalWidth / 2 + 1.7f, CanalWidth / 2 + 0.5f, MathF.Abs(spot.Y - Quay + CanalWidth / 2));

    private static Paint Ground(Vector2 spot) =>
        Blend(0x4C6C3A, 0x6C8442, Noise(spot, 6, 2))
            .Towards(0x80735E, spot.Y < Quay - CanalWidth ? 0 : Ramp(27, 23, spot.Length()));

    private static void Paving(Site site)
    {
        Paint brick = 0x8C6456;
        site.PaveRings([3.2f, 4.2f, 4.7f, 5.8f, 6.9f, 8, 8.5f, 9.3f], 1.3f, (ring, _) =>
            ring is 2 or 6 ? brick * site.Roll(0.88f, 1.05f) : site.AnyStone() * (ring == 7 ? 0.78f : 0.92f)
        );
        foreach (float bearing in Around(8, 22.5f))
            site.Floor.With(0x4C6490).Star(Polar(bearing, 6.35f).Lifted(Land.Inlay), 4, 0.8f, 0.26f, bearing);

        var streets = Polygon.Between(new(-40, Quay), new(40, Gate + 2));
        foreach (var stone in Land.Flagstones(21.5f, 1.05f))
        {
            var inwards = -Vector2.Normalize(stone.Middle);
            var fitted = stone.Within(streets).Cut(inwards, -9.27f).WithoutEdgesUnder(0.06f);
            bool isAvenue = MathF.Abs(stone.Middle.X) < 2.2f;
            if (fitted.Area > 0.1f)
            {
                site.Slab(
                    fitted,
                    site.AnyStone().Towards(0x8E7C62, isAvenue ? 0 : Noise(stone.Middle, 4, 9))
                        * (isAvenue ? 0.93f : 0.84f),
                    bevel: 0.045f
                );
            }
        }
    }

    private static void Fountain(Site site)
    {
        var (shape, stone) = (site.Brush, site.Palette.Stone);
        shape.With(stone * 0.85f).Lathe(default, 16, (3.2f, -0.1f), (3.2f, 0.16f), (2.9f, 0.16f), (2.9f, 0.5f));
        shape
            .With(stone * 1.08f)
            .Lathe(default, 16, (2.9f, 0.5f), (3.02f, 0.54f), (3.02f, 0.68f), (2.55f, 0.68f), (2.55f, 0.2f));
        shape.With(stone).Lathe(default, 8, (1.45f, 0.2f), (1.45f, 0.62f), (1.15f, 0.75f), (1.05f, 1.35f));
        shape.With(Gold).Lathe(default, 8, (1.05f, 1.3f), (1.2f, 1.36f), (1.2f, 1.44f));
        shape.With(stone * 1.08f).Lathe(default, 8, (1.2f, 1.44f), (1.32f, 1.5f), (1.32f, 1.66f), (0, 1.66f));
        shape.Upright(new(0, 1.03f, -1.08f), () => shape.With(Gold).Star(default, 4, 0.27f, 0.09f));
        site.Liquid.Shaded(
            () => site.Liquid.Lathe(Up(0.48f), 16, (2.6f, 0), (2.05f, 0), (1.3f, 0)),
            (point, _) =>
                new Paint(Paint.Rgb(point.Spot().Length() is > 1.8f and < 2.3f ? 0x4890B0 : 0x28608C), 0.2f, 0.9f)
        );
        foreach (float bearing in Around(4, 45))
        {
            shape.With(Gold).Rod(Polar(bearing, 1).Lifted(1), Polar(bearing, 1.35f).Lifted(1.15f), 0.11f, 0.07f);
            site.Fit("spout", Polar(bearing, 1.35f).Lifted(1.15f), bearing);
        }

        shape.With(Gold).Star(Up(1.675f), 8, 0.95f, 0.4f);
        site.Mark("sculpture_pos", Up(1.66f), 180);
    }

    private static void Streets(Site site)
    {
        Prop[] houses =
        [
            site.Prop("house_1", () => site.House(5.6f, 2, 0xE8DCBC, Houses.BlueRoof, showsGable: true)),
            site.Prop("house_2", () => site.House(6.2f, 2, 0xE8C898, 0x40649C, showsGable: false)),
            site.Prop("house_3", () => site.House(5.2f, 3, 0xE4C8B8, 0x3C4F94, showsGable: true)),
        ];
        foreach (int side in BothSides)
        {
            foreach (var (index, bearing) in Steps(28, 108, 6).Index())
            {
                site.Plant(
                    houses[(index + (side < 0 ? 0 : 1)) % 3],
                    Polar(side * bearing, 22.3f + index % 2 * 0.6f),
                    1,
                    side * bearing
                );
            }
            foreach (float bearing in Steps(38, 104, 5))
            {
                site.Plant(
                    site.Pick(houses),
                    Polar(side * bearing, site.Roll(31, 33)),
                    1.15f,
                    side * bearing + site.Roll(-15, 15)
                );
            }
            foreach (float x in Steps(8, 24, 3))
            {
                site.Plant(site.Pick(houses), new(side * x, site.Roll(40, 46)), 1.1f, site.Roll(-20, 20));
                site.Plant(site.Pick(houses), new(side * (x - 3.5f), site.Roll(-37, -34)), 1, site.Roll(170, 190));
            }

            // Further out than the people, before whose heads they would stand, and none south of the last of them,
            // whom the camera sees from there. Those on the quay stand far apart: whoever arrives is seen from between
            // them.
            const float lanterns = KeeperDistance + 1.3f;
            foreach (float bearing in (float[])[38, 70, 94, 145])
                site.PutFacing(side * bearing, bearing > 140 ? 16.6f : lanterns, site.Lantern);
            site.Bunting(Polar(side * 38, lanterns).Lifted(3.2f), Polar(side * 46, 20).Lifted(5.2f));
            site.Bunting(Polar(side * 70, lanterns).Lifted(3.2f), Polar(side * 63, 19.4f).Lifted(5.2f));
            site.Bunting(Polar(side * 94, lanterns).Lifted(3.2f), Polar(side * 97, 19.4f).Lifted(5.2f));
        }
    }

    private static void Walls(Site site)
    {
        foreach (int side in BothSides)
        {
            site.Put(new(side * 5.2f, Gate), 0, () => site.Turret(Up(-0.1f), 2.1f, 7.2f, Houses.BlueRoof));
            site.At(new(side * 5.2f, 6.3f, Gate - 2.6f), 0, () => site.Hanging(), 1.7f);
            site.At(new(side * 15, 0, Gate + 4), side * 8, () =>
            {
                site.Rampart(18, 6.3f, 0.9f);
                site.Battlements(18, 6.4f);
            });
            site.Put(new(side * 2.6f, Gate - 1), 0, () => site.Wall(1, 2.7f, thickness: 1.2f));
            site.Put(new(side * 3, Gate - 4), 0, site.Brazier);
        }

        site.Put(new(0, Gate - 0.6f), 0, () =>
        {
            site.Rampart(7, 7);
            site.Battlements(7, 7.1f);
            site.Arch(new(0, 2.65f, -0.4f), 2.1f, 0.85f, 1.2f);
            site.Brush.With(Wood * 1.15f).Opening(new(0, 0, -0.15f), 2.15f, 2.65f);
            foreach (float x in Steps(-1.6f, 1.6f, 7))
                site.Brush.With(Timber).Box(new(x, 2.2f, -0.16f), new(x == 0 ? 0.12f : 0.05f, 4.4f, 0.04f));
            foreach (float height in Steps(0.7f, 3.3f, 3))
                site.Brush.With(Iron).Box(new(0, height, -0.2f), new(4.2f, 0.2f, 0.06f));
            site.Brush.Upright(new(0, 2, -0.27f), () => site.Brush.With(Gold).Star(default, 4, 0.9f, 0.28f));
        });
    }

    private static void Canal(Site site)
    {
        site.Liquid.With(new Paint(Paint.Rgb(0x2C6488), 0.2f, 0.9f))
            .Sheet(12, 1, (column, row) =>
                site.Liquid.At(new(column * 10 - 60, -0.9f, Quay - CanalWidth - 2 + row * (CanalWidth + 4)))
            );
        var rail = site.Prop("balustrade", () =>
        {
            site.Balustrade(4);
            site.Stone(new(0, -0.3f, 1.3f), new(4, 0.46f, 2.6f), 0);
            site.At(new(0, -1.4f, -0.35f), 0, () => site.Rampart(4, 1.38f, 0.46f));
        });
        foreach (float x in Steps(-32, 32, 17))
        {
            site.Hang(rail, new(x, 0, Quay + 0.2f), 1, Quaternion.Identity);
            site.Hang(rail, new(x, 0, Quay - CanalWidth), 1, Turns.Euler(0, 180));
        }
    }

    private static void Market(Site site)
    {
        // Far out, or their awnings would hide who stands at the southern posts.
        site.Put(new(-15.4f, -9.6f), -70, () => site.Stall(site.Palette.Cloth, 0xC8342C, 0x8CB040, 0xE89A2C));
        site.Put(new(15.4f, -9.6f), 70, () => site.Stall(0x34609E, 0x8A4AC0, 0x3CB4C0, 0xD8485A));
        var wares = site.Props("wares", 2, site.Wares);
        foreach (float bearing in (float[])[-136, -96, -60, -37, 41, 69, 100, 136])
            site.Plant(site.Pick(wares), Polar(bearing, 18.2f), 1, bearing);
    }

    private static void Gardens(Site site)
    {
        Prop[] trees =
        [
            site.Prop("blossom_tree", () => site.Tree(Nature.Blossom)),
            site.Prop("green_tree", () => site.Tree(Nature.Green)),
        ];
        Prop[] flowers =
        [
            site.Prop("red_flowers", () => site.Flowers(0xE8506A, 8)),
            site.Prop("white_flowers", () => site.Flowers(0xF0E8D0, 8)),
        ];
        var bush = site.Prop("bush", () => site.Bush(Nature.Green, 0xF0D0DC));
        var bed = site.Prop("flower_bed", () =>
        {
            site.Brush.With(site.Palette.Stone)
                .Lathe(default, 12, (1.45f, 0), (1.45f, 0.42f), (1.38f, 0.48f), (1.18f, 0.48f), (1.18f, 0.36f));
            site.Brush.With(0x527A34).Lathe(default, 12, (1.2f, 0.4f), (0, 0.5f));
        });
        foreach (float bearing in (float[])[-141, -66, -38, 38, 66, 141])
        {
            bool isLow = MathF.Abs(bearing) > 120;
            var spot = isLow ? new Vector2(MathF.Sign(bearing) * 6.6f, -11.6f) : Polar(bearing, 15.6f);
            site.Plant(bed, spot);
            site.Hang(isLow ? bush : trees[MathF.Abs(bearing) < 50 ? 0 : 1], spot.Lifted(0.4f), isLow ? 0.8f : 0.95f);
            foreach (float side in Around(4, bearing))
                site.Hang(site.Pick(flowers), (spot + Polar(side, 0.7f)).Lifted(0.5f));
        }

        foreach (
            var spot in site.Scatter(44, 24, 66, 2.4f, spot =>
                !Land.HidesPlay(spot, 7) && Height(spot) > -0.2f && MathF.Abs(spot.X) > 4
            )
        )
        {
            site.Plant(trees[site.Roll() < 0.25f ? 0 : 1], spot, site.Roll(1.1f, 1.6f));
        }
        foreach (float x in Steps(-26, 26, 19))
        {
            site.Plant(
                bush,
                new(x + site.Roll(-0.8f, 0.8f), Quay - CanalWidth - site.Roll(2, 3.5f)),
                site.Roll(0.9f, 1.4f)
            );
        }
    }

    private static void Trophy(Site site)
    {
        site.Stone(Up(0.2f), new(2.4f, 0.5f, 2), 0);
        site.Stone(Up(0.7f), new(1.7f, 0.6f, 1.4f), 0);
        site.At(Up(1), 0, () => site.Skull(Paint.Glowing(0xFF5A28), isHorned: true), 1.4f);
    }

    private static void WarTent(Site site) =>
        site.At(new(0, 0, 0.6f), 0, () => site.Tent(site.Palette.Cloth, 0xE0D2B0));

    private static void WeaponRack(Site site)
    {
        var shape = site.Brush;
        shape.With(Wood).Box(Up(1.2f), new(2.6f, 0.14f, 0.14f));
        shape.Box(Up(0.15f), new(2.6f, 0.3f, 0.6f));
        shape.With(Timber).Mirrored(() => shape.Beam(new(1.25f, 0, 0.05f), new(1.25f, 2.5f, 0.05f), 0.18f));
        shape.Box(new(0, 2.35f, 0.05f), new(2.9f, 0.16f, 0.16f));
        foreach (float x in Steps(-0.8f, 0.8f, 3))
            site.At(new(x, 0.2f, -0.15f), 0, () => site.Sword(Steel, Gold));
        shape.Upright(new(0, 2.55f, -0.06f), () =>
        {
            shape.With(Gold).Lathe(default, 12, (0, 0), (0.55f, 0), (0.55f, 0.08f), (0.46f, 0.08f));
            shape.With(site.Palette.Cloth).Lathe(default, 12, (0.46f, 0.08f), (0, 0.16f));
            shape.With(Gold).Star(Up(0.17f), 4, 0.4f, 0.13f);
        });
    }

    private static void Signpost(Site site)
    {
        site.At(new(0.6f, 0, 0.9f), 15, site.Cart);
        site.Brush.With(Timber).Beam(new(-1.2f, 0, -0.4f), new(-1.2f, 3, -0.4f), 0.18f);
        foreach (var (height, bearing) in new[] { (2.65f, 10), (2.2f, 165), (1.75f, -25) })
        {
            site.At(new(-1.2f, height, -0.4f), bearing, () =>
            {
                site.Brush.With(Wood * 1.3f).Box(new(0.3f, 0, 0), new(1.1f, 0.32f, 0.22f));
                site.Brush.Box(new(0.85f, 0, 0), new(0.3f, 0.3f, 0.21f), Turns.Euler(0, 0, 45));
            });
        }
    }

    private static void Colours(Site site)
    {
        Paint[] cloths = [0x2B4E92, site.Palette.Cloth, 0x2E7048];
        foreach (var (cloth, x) in cloths.Zip(Steps(-1.35f, 1.35f, 3)))
            site.At(new(x, 0, x == 0 ? 0.4f : 0), 0, () => site.Banner(cloth), x == 0 ? 1.05f : 0.85f);
    }

    private static void NoticeBoard(Site site)
    {
        var shape = site.Brush;
        shape.With(Timber).Mirrored(() => shape.Beam(new(1.2f, 0, 0), new(1.2f, 2.6f, 0), 0.2f));
        shape.With(Wood).Box(Up(1.6f), new(2.4f, 1.5f, 0.1f));
        foreach (int side in BothSides)
            shape.With(Houses.BlueRoof).Box(new(0, 2.68f, side * 0.28f), new(3, 0.09f, 0.75f), Turns.Euler(side * 35));
        for (int note = 0; note < 7; note++)
        {
            var centre = new Vector3(note % 4 * 0.52f - 0.78f + note / 4 * 0.26f, 1.92f - note / 4 * 0.64f, -0.08f);
            shape
                .With(site.Pick<Paint>(0xE8DCBC, 0xD8C090))
                .Box(centre, new(0.4f, 0.52f, 0.02f), Turns.Euler(0, 0, site.Roll(-9, 9)));
        }
    }

    private static void RuneStone(Site site)
    {
        site.Obelisk(Palette.Tower.Accent);
        site.Turning("rune_ring", Up(3), new(0, 360, 0), 9, () =>
        {
            foreach (float bearing in Around(5))
            {
                site.Brush.With(Palette.Tower.Accent)
                    .Lathe(Polar(bearing, 1.05f).Lifted(0), 4, (0, -0.28f), (0.14f, 0), (0, 0.28f));
            }
        });
    }

    private static void Portal(Site site)
    {
        foreach (int side in BothSides)
            site.At(new(side * 1.3f, 0, 0), 0, () => site.Wall(0.62f, 1.8f, thickness: 0.8f));
        site.Arch(Up(1.75f), 1, 0.6f, 0.8f, 7);
        foreach (float bearing in Around(2))
        {
            site.At(default, bearing, () =>
                site.Brush.With(Paint.Glowing(0x301C60, 0.4f)).Opening(new(0, 0, -0.02f), 1.05f, 1.75f)
            );
        }
        site.Fit("portal", Up(1.4f));
    }
}
