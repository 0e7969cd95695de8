/*
 * Models what a chief wears or carries, from his hoard of gold to his bare ribs, as groups of
 * coloured solids. The methods are extensions of Monster that can be called one by one; they
 * return nothing and add to the body of the monster they are given. Use sets the paint, and with a
 * second argument the bone, and this choice lasts until the next Use, so the order of the calls
 * within a method matters. Loops and small tables of positions repeat a shape, while Placed and
 * Mirrored move, turn or reflect a whole group. Nothing is random, so the shapes depend on the
 * constants and, for the gauntlet, on a joint of the monster.
 */
using Orvane.Art.Monsters;
using static Orvane.Art.Monsters.Monster;

namespace Orvane.Art.Chiefs;

/// <summary>What a chief carries about his body.</summary>
internal static class Burdens
{
    /// <summary>The best of his gold, on a chain round his neck, and the seal that he guards.</summary>
    public static void Hoard(this Monster on)
    {
        on.Use(Gold, "neck")
            .Placed(new(0, 180, 98), Turns.Euler(28), 1, () =>
            {
                // Counting from -4 to 4 keeps the large coin in the middle at angle 0, with four
                // small ones on either side. Another count must stay symmetric, and stay under 360
                // degrees at 32 per step.
                for (int coin = -4; coin <= 4; coin++)
                {
                    var (x, z) = MathF.SinCos(float.DegreesToRadians(coin * 32));
                    var (way, size) = (new Vector3(x, 0, z), coin == 0 ? 17 : 8.5f);
                    var drop = Vector3.UnitY * size * -0.6f;
                    // Start and end differ by 6 units along the coin's own direction, so the rod
                    // is a thin disc seen face on from outside.
                    on.Body.Rod(way * 31 + drop, way * 37 + drop, size, sides: coin == 0 ? 10 : 6);
                }

                // Set last, because the glowing paint would otherwise colour the coins too. The
                // ball is centred almost exactly on the outer face of the large coin, at y = -10.2
                // and z = 37.
                on.Use(Paint.Glowing(0x50D0FF, 0.7f)).Ball(new(0, -10, 37), new(8, 8, 4), 6, 2);
            });
    }

    public static void Mushrooms(this Monster on)
    {
        on.Use(Ink, "chest");
        // The caps are placed one by one rather than mirrored, so the two shoulders differ in size
        // and height.
        foreach (
            var (x, y, z, size) in ((float, float, float, float)[])
                [(46, 246, -14, 22), (66, 240, 8, 14), (-14, 252, -40, 26), (-40, 252, -28, 15)]
        )
        {
            on.Mushroom(new(x, y, z), size);
        }
    }

    /// <summary>The weather about his shoulders.</summary>
    public static void Cloud(this Monster on)
    {
        for (int puff = 0; puff < 9; puff++)
        {
            // The arc covers 8 steps of 30.5, which is 244 degrees, and passes behind the neck at
            // -Z. More puffs or a wider step would close the opening of 116 degrees at +Z.
            var (z, x) = MathF.SinCos(float.DegreesToRadians(148 + puff * 30.5f));
            float size = 14 + puff * 5 % 7;
            // Height alternates between 222 and 230, and the ring is an ellipse, 34 wide and 25
            // deep, moved back by 2. Puffs are flattened to 0.85 of their width.
            on.Use(Paint.Mix(0x343C58, 0x8490B0, puff % 3 / 2f), "chest")
                .Ball(new(x * 34, 222 + puff % 2 * 8, z * 25 - 2), new(size, size * 0.85f, size), 7, 4);
        }
    }

    /// <summary>He has tried them all on.</summary>
    public static void Crowns(this Monster on) => on.On("weapon", () =>
        {
            for (int crown = 0; crown < 3; crown++)
            {
                // The crowns are 19 apart along Z. Yaw turns each by 40 degrees against the one
                // before, so their six tines don't line up.
                on.Body.Placed(new(0, 0, 62 + crown * 19), Turns.Euler(90, crown * 40, crown * 14 - 14), 1, () =>
                {
                    float radius = 15 - crown * 1.5f;
                    // The band flares by 8 percent towards its rim at height 6, and later crowns
                    // are darker, which sets them apart where they overlap.
                    on.Use(Gold * (1 - crown * 0.12f))
                        .Tube([Round(Vector3.Zero, radius), Round(new(0, 6, 0), radius * 1.08f)], 8);
                    for (int tine = 0; tine < 6; tine++)
                    {
                        var (z, x) = MathF.SinCos(tine * MathF.Tau / 6);
                        on.Thorn(new(x * radius, 5, z * radius), new(x * 3, 11, z * 3), 4);
                    }
                });
            }
        });

    /// <summary>His left fist, and what it cost.</summary>
    public static void Gauntlet(this Monster on)
    {
        on.On("weapon_l", () =>
        {
            // A squareness of 3 is given just for the fist, while the fingers below keep the
            // default form of a ball.
            on.Use(Gold).Ball(new(0, 0, 4), new(30, 28, 32), 8, 4, squareness: 3);
            for (int finger = -1; finger <= 2; finger++)
                on.Use(Gold * 0.85f).Ball(new(2, -22, finger * 14 - 4), new(22, 12, 7.5f), 6, 3);
            // The gem's centre at x = -28 lies inside the fist, whose surface ends at -30, so it
            // is set into the metal and stands out by 3.
            on.Use(Paint.Glowing(0xFFE860, 0.8f)).Ball(new(-28, 4, 4), new(5, 12, 12), 6, 3);
        });
        // The joint is read here because the cuff is drawn on the forearm in the coordinates of
        // the joints. Fixed numbers would leave it behind if the hand moved.
        var wrist = on.Joint("hand_l");
        on.Use(Gold * 0.9f, "forearm_l")
            .Tube([Round(wrist + new Vector3(0, 4, 0), 24), Round(wrist + new Vector3(2, 34, -4), 33)], 9);
    }

    /// <summary>Thunder, by the barrel.</summary>
    public static void Kegs(this Monster on) =>
        on.On("chest", () => on.Body.Mirrored(() => on.Body.Placed(new(34, 100, -60), Turns.Euler(-10, 0, -30), 1, () =>
                {
                    // Three sections give the keg its belly: 19 at both ends and 25 in the middle.
                    // The last one is darker, which marks the lid.
                    on.Use(Wood)
                        .Loft([Cut(-36, 0, 19, 19, 19), Cut(0, 0, 25, 25, 25), Cut(36, 0, 19, 19, 19, Wood * 0.8f)], 9);
                    foreach (int hoop in (int[])[-28, 0, 28])
                    {
                        // Takes 0.007 of the squared height from 26, so hoops near the ends shrink
                        // with the keg: 26 - 784 * 0.007 is about 20.5.
                        float size = 26 - hoop * hoop * 0.007f;
                        on.Use(Iron * 0.6f).Rod(new(0, hoop - 3, 0), new(0, hoop + 3, 0), size, sides: 9);
                    }

                    on.Use(Ink).Spike(new(0, 35, 0), new(0, 56, 0), new(10, 60, 4), 2.4f, 2.4f, sides: 3);
                    on.Use(Paint.Glowing(0xFFE040)).Ball(new(10, 60, 4), new(5), 5, 3);
                })));

    /// <summary>Foul air.</summary>
    public static void Sacs(this Monster on)
    {
        Paint gas = Paint.Glowing(0xA8D828, 0.35f);
        foreach (
            var (bone, x, y, z, size) in ((string, float, float, float, float)[])
                [
                    ("throat", 9, 186, 134, 20),
                    ("throat", 20, 202, 126, 12),
                    ("neck", 16, 168, 124, 15),
                    ("chest", 30, 170, 34, 17),
                    ("chest", 38, 164, 2, 13),
                    ("hips", 30, 160, -42, 15),
                ]
        )
        {
            // Mirroring one sac at a time lets each row name its own bone. Rows need a positive x,
            // since a sac at x = 0 would coincide with its mirror image.
            on.Body.Mirrored(() => on.Use(gas, bone).Ball(new(x, y, z), new(size), 7, 4));
        }
    }

    /// <summary>He means to eat in your town.</summary>
    public static void Spoon(this Monster on) =>
        on.On("chest", () => on.Body.Placed(new(0, 40, -62), Turns.Euler(-6, 0, -36), 1.3f, () =>
            {
                // The handle thickens from 5 to 7 towards the bowl. With the bowl the spoon is 230
                // long, or about 299 after the scale of 1.3.
                on.Use(Wood).Rod(new(0, -50, 0), new(0, 110, 0), 5, 7);
                on.Body.Ball(new(0, 140, 0), new(30, 40, 10), 9, 4);
                on.Use(Wood * 0.5f).Ball(new(0, 142, 5), new(22, 30, 7), 9, 3);
            }));

    /// <summary>What holds him together, still hot from the forge.</summary>
    public static void Hoops(this Monster on)
    {
        foreach (
            var (bone, y, z, size) in ((string, float, float, float)[])
                [("neck", 165, 89, 41), ("neck", 186, 102, 35), ("throat", 208, 113, 31)]
        )
        {
            on.Use(Iron * 0.55f, bone)
                .Placed(new(0, y, z), Turns.Euler(30), 1, () =>
                {
                    on.Body.Tube([Round(new(0, -6, 0), size), Round(new(0, 6, 0), size * 0.95f)], 10);
                    // This tube has to be both longer and narrower than the iron one. If it were
                    // as wide, the glow would cover the iron; if it were as short, it would be
                    // hidden.
                    on.Use(Paint.Glowing(0xF08018, 0.7f))
                        .Tube([Round(new(0, -9, 0), size * 0.95f), Round(new(0, 9, 0), size * 0.9f)], 10);
                });
        }
    }

    public static void Corals(this Monster on)
    {
        Paint coral = 0xE0486C,
            tip = 0xFFB8B0;
        on.Body.Mirrored(() =>
        {
            on.Use(coral, "chest");
            foreach (
                var (x, y, z, way) in ((float, float, float, float)[])
                    [(38, 206, -18, 20), (46, 204, -2, 46), (28, 210, -34, -8)]
            )
            {
                on.Body.Placed(new(x, y, z), Turns.Euler(0, 0, -way), 1, () =>
                {
                    // The stem has five sides and stands straight, so the branches below can start
                    // on x = 0 and z = 0 without leaving a gap.
                    on.Body.Spike(Vector3.Zero, new(0, 24, 0), new(0, 56, 0), 7, 7, tipPaint: tip, steps: 2, sides: 5);
                    on.Body.Spike(new(0, 20, 0), new(14, 28, 6), new(20, 48, 8), 5, 5, tipPaint: tip, steps: 2);
                    on.Body.Spike(new(0, 28, 0), new(-10, 36, -4), new(-16, 54, -6), 4, 4, tipPaint: tip, steps: 2);
                });
            }
        });
    }

    /// <summary>The forest that has grown on him, in all these winters.</summary>
    public static void Firs(this Monster on)
    {
        Paint needles = 0x2C5C48,
            snow = 0xE8F4FF;
        foreach (var (x, z, size) in ((float, float, float)[])[(40, -22, 1.15f), (58, -4, 0.7f), (-46, -16, 0.9f)])
        {
            on.Use(Wood * 0.6f, "chest")
                .Placed(new(x, 202, z), Turns.Euler(-8, 0, -x * 0.2f), size, () =>
                {
                    // The trunk ends at 24, which is 8 units inside the lowest tier, so its top is
                    // never seen. Trees are 86 high before scaling, such as 60 at a size of 0.7.
                    on.Body.Rod(Vector3.Zero, new(0, 24, 0), 5);
                    for (int tier = 0; tier < 3; tier++)
                    {
                        on.Use(needles)
                            .Tube(
                                [
                                    Round(new(0, 16 + tier * 20, 0), 26 - tier * 6),
                                    Round(new(0, 46 + tier * 20, 0), 2, snow),
                                ],
                                7
                            );
                    }
                });
        }
    }

    /// <summary>Every key of the house, at his belt.</summary>
    public static void Keys(this Monster on) =>
        on.On("hips", () => on.Body.Placed(new(-50, 0, 38), Turns.Euler(0, -30), 0.84f, () =>
            {
                on.Use(Iron * 0.7f).Hoop(new(0, 0, 4), 17, 2.6f);
                for (int key = -1; key <= 1; key++)
                {
                    // For key -1, 0 and 1, x is -10, 0 and 10, and y is -10, -14 and -10. The turn
                    // applies round the upper end of the key, so the long shafts spread more than
                    // the handles.
                    on.Body.Placed(new(key * 10, -14 + Math.Abs(key) * 4, 8), Turns.Euler(0, 0, key * 22), 1, () =>
                    {
                        on.Use(key == 0 ? Gold : Steel).Ball(new(0, -6, 0), new(8, 8, 3), 6, 2);
                        // Shaft and bits keep the metal chosen for the handle: gold for the middle
                        // key and steel for its neighbours. The shaft starts at -10, inside the
                        // handle, which ends at -14.
                        on.Body.Rod(new(0, -10, 0), new(0, -48, 0), 2.6f, sides: 4);
                        on.Body.Box(new(6, -44, 0), new(12, 5, 3));
                        on.Body.Box(new(5, -35, 0), new(9, 4, 3));
                    });
                }
            }));

    /// <summary>He has brought it along.</summary>
    public static void Gravestone(this Monster on) =>
        on.On("chest", () => on.Body.Placed(new(0, 92, -66), Turns.Euler(-10, 0, 7), 1, () =>
            {
                Paint stone = 0x7C8494,
                    moss = 0x5C7440;
                on.Use(stone).Box(new(0, -6, 0), new(96, 112, 16), bevel: 4);
                // The rod lies along Z, so that its round side forms the arch. Its radius and
                // length fit the slab, which is 96 wide and 16 deep with its upper edge at 50.
                on.Body.Rod(new(0, 50, -8), new(0, 50, 8), 48, sides: 14);
                on.Use(stone * 0.45f).Hoop(new(0, 70, 8), 13, 3);
                // The lines are bars 3 thick, centred on the face, so half of that stands out.
                // They keep the paint of the ring above.
                foreach (int line in (int[])[0, 1])
                    on.Body.Box(new(0, 46 - line * 14, 8), new(56 - line * 18, 6, 3));
                on.Use(moss).Ball(new(-30, 88, 0), new(20, 8, 12), 6, 3);
                on.Body.Ball(new(40, 66, 0), new(9, 14, 12), 6, 3);
            }));

    /// <summary>They grew back before the rest of him did.</summary>
    public static void Ribs(this Monster on)
    {
        Paint bone = 0xEFE4C6;
        on.Body.Mirrored(() =>
        {
            for (int rib = 0; rib < 4; rib++)
            {
                float up = 232 - rib * 18;
                // The ribs start near the spine at x = 8, swing outwards and back to z = -70, and
                // come round to z = 30. Six steps keep this wide curve smooth. Lower ribs bend
                // less far out, from 118 down to 94, while their tips move out from 84 to 102.
                on.Use(bone * (1 - rib * 0.08f), "chest")
                    .Spike(
                        new(8, 200 - rib * 8, -24),
                        new(118 - rib * 8, up + 74 - rib * 30, -70),
                        new(84 + rib * 6, up - rib * 22 + 20, 30),
                        6.5f,
                        6.5f,
                        tipPaint: Ivory,
                        steps: 6,
                        sides: 5
                    );
            }
        });
    }
}
