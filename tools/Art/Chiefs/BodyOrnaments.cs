/*
 * Builds ornaments for boss monsters, such as a gold chain, powder kegs or a gravestone, from
 * simple solids whose measures stand in the code. Each method extends Monster, returns nothing and
 * leaves its shapes in the monster's body. With chooses the paint, and the bone where one is
 * named, for the shapes that follow, so a call on boss.Body without With reuses the last choice.
 * Each method chooses a paint before its first shape and so doesn't depend on the paint that
 * another one left. Nested calls of AttachTo, AddMirrored and AddPlaced decide how the coordinates
 * inside them are read, so their nesting matters.
 */
using Orvane.Art.Monsters;
using static Orvane.Art.Monsters.Monster;

namespace Orvane.Art.Chiefs;

internal static class BodyOrnaments
{
    /// <summary>
    /// Nine coins form an open ring in a frame tilted by 28 degrees at the neck. Coin 0 is twice as
    /// large as the others and has more sides, because its outline is easier to see.
    /// </summary>
    public static void GoldChain(this Monster boss)
    {
        boss.With(Gold, "neck")
            .AddPlaced(position: new(0, 180, 98), turn: Turns.Euler(28), scale: 1, () =>
            {
                for (int coin = -4; coin <= 4; coin++)
                {
                    // The sine goes to x, so coin 0 points along +Z. Steps of 32 degrees reach
                    // from -128 to 128, which leaves a gap of 104 degrees on the -Z side.
                    var (x, z) = MathF.SinCos(float.DegreesToRadians(coin * 32));
                    var (direction, size) = (new Vector3(x, 0, z), coin == 0 ? 17 : 8.5f);
                    // Lowers a coin by 0.6 of its radius, so that it hangs from the ring instead
                    // of being centred on it: 10.2 for the large coin and 5.1 for a small one.
                    var drop = Vector3.UnitY * size * -0.6f;
                    // A rod of length 6 along the direction from the centre makes a flat disc that
                    // faces outwards.
                    boss.Body.Rod(
                        from: direction * 31 + drop,
                        to: direction * 37 + drop,
                        radius: size,
                        sides: coin == 0 ? 10 : 6
                    );
                }

                // The gem lies on the outer face of the large coin, which is at z = 37 and about
                // 10 below the ring. Move it together with the radius 37 or the drop.
                boss.With(Paint.Glowing(rgb: 0x50D0FF, glow: 0.7f))
                    .Ball(centre: new(0, -10, 37), radii: new(8, 8, 4), sides: 6, bands: 2);
            });
    }

    public static void Mushrooms(this Monster boss)
    {
        // Mushroom receives just a position and a cap radius, so the bone must be chosen before
        // the loop.
        boss.With(Ink, "chest");
        foreach (
            var (x, y, z, capRadius) in ((float, float, float, float)[])
                [(46, 246, -14, 22), (66, 240, 8, 14), (-14, 252, -40, 26), (-40, 252, -28, 15)]
        )
        {
            boss.Mushroom(new(x, y, z), capRadius);
        }
    }

    public static void StormClouds(this Monster boss)
    {
        // Nine puffs make a horseshoe round the shoulders. Neighbours are at most about 18 apart
        // sideways and have radii of at least 14, so they merge into one bank of cloud.
        for (int puff = 0; puff < 9; puff++)
        {
            // Here the sine goes to z, unlike in GoldChain, so 90 degrees is +Z. The angles run
            // from 148 to 392, through 270, and leave the +Z side open between 32 and 148.
            var (z, x) = MathF.SinCos(float.DegreesToRadians(148 + puff * 30.5f));
            // The product is taken before the remainder, which scatters the sizes without a random
            // source: 14, 19, 17, 15, 20, 18, 16, 14, 19. The result is the same in each run.
            float size = 14 + puff * 5 % 7;
            // The remainder divided by 2f gives mixes of 0, 0.5 and 1, so the two colours and
            // their middle take turns.
            boss.With(Paint.Mix(0x343C58, to: 0x8490B0, puff % 3 / 2f), "chest")
                .Ball(
                    centre: new(x * 34, 222 + puff % 2 * 8, z * 25 - 2),
                    radii: new(size, size * 0.85f, size),
                    sides: 7,
                    bands: 4
                );
        }
    }

    public static void Crowns(this Monster boss) => boss.AttachTo("weapon", () =>
        {
            for (int crown = 0; crown < 3; crown++)
            {
                // The pitch of 90 degrees lays the crowns' upright axis along the weapon's Z axis,
                // where they sit at 62, 81 and 100. Yaw and roll differ for each, with rolls of
                // -14, 0 and 14, so the stack looks careless.
                boss.Body.AddPlaced(
                    position: new(0, 0, 62 + crown * 19),
                    turn: Turns.Euler(90, crown * 40, crown * 14 - 14),
                    scale: 1,
                    () =>
                    {
                        // Radii shrink from 15 to 13.5 and 12 along the stack, while the paint
                        // below darkens to 0.88 and 0.76.
                        float radius = 15 - crown * 1.5f;
                        boss.With(Gold * (1 - crown * 0.12f))
                            .Tube(
                                [RoundSection(Vector3.Zero, radius), RoundSection(new(0, 6, 0), radius * 1.08f)],
                                sides: 8
                            );
                        for (int tine = 0; tine < 6; tine++)
                        {
                            var (z, x) = MathF.SinCos(tine * MathF.Tau / 6);
                            // The tines start at height 5, just under the rim at 6, so that no gap
                            // shows between them and the band.
                            boss.Thorn(new(x * radius, 5, z * radius), new(x * 3, 11, z * 3), radius: 4);
                        }
                    }
                );
            }
        });

    public static void Gauntlet(this Monster boss)
    {
        boss.AttachTo("weapon_l", () =>
        {
            boss.With(Gold).Ball(centre: new(0, 0, 4), radii: new(30, 28, 32), sides: 8, bands: 4, squareness: 3);
            // Four fingers lie at z = -18, -4, 10 and 24. They are 14 apart but 15 thick, so they
            // touch. At y = -22 they stick out of the fist, whose surface ends at -28.
            for (int finger = -1; finger <= 2; finger++)
            {
                boss.With(Gold * 0.85f)
                    .Ball(centre: new(2, -22, finger * 14 - 4), radii: new(22, 12, 7.5f), sides: 6, bands: 3);
            }
            boss.With(Paint.Glowing(rgb: 0xFFE860, glow: 0.8f))
                .Ball(centre: new(-28, 4, 4), radii: new(5, 12, 12), sides: 6, bands: 3);
        });
        // The cuff belongs to the forearm, not to the attached fist, so its place is worked out
        // from the hand joint. It widens from radius 24 near the wrist to 33 further up, and
        // follows if the joint is moved.
        var wrist = boss.JointPosition("hand_l");
        boss.With(Gold * 0.9f, "forearm_l")
            .Tube(
                [
                    RoundSection(wrist + new Vector3(0, 4, 0), radius: 24),
                    RoundSection(wrist + new Vector3(2, 34, -4), radius: 33),
                ],
                sides: 9
            );
    }

    public static void PowderKegs(this Monster boss) =>
        boss.AttachTo("chest", () =>
            boss.Body.AddMirrored(() =>
                boss.Body.AddPlaced(
                    position: new(34, 100, -60),
                    turn: Turns.Euler(pitch: -10, yaw: 0, roll: -30),
                    scale: 1,
                    () =>
                    {
                        boss.With(Wood)
                            .Loft(
                                [
                                    CrossSection(-36, 0, side: 19, front: 19, back: 19),
                                    CrossSection(0, 0, side: 25, front: 25, back: 25),
                                    CrossSection(36, 0, side: 19, front: 19, back: 19, paint: Wood * 0.8f),
                                ],
                                sides: 9
                            );
                        foreach (int hoop in (int[])[-28, 0, 28])
                        {
                            // Squaring makes the hoops at -28 and 28 equal. They get about 20.5,
                            // just over the keg's radius of about 20.3 there, and the middle one
                            // gets 26 over 25. If the keg's sections change, this curve must
                            // change as well, or the hoops sink into the wood.
                            float size = 26 - hoop * hoop * 0.007f;
                            boss.With(Iron * 0.6f)
                                .Rod(from: new(0, hoop - 3, 0), to: new(0, hoop + 3, 0), radius: size, sides: 9);
                        }

                        // The fuse starts at 35, one unit below the lid at 36, so that it grows
                        // out of the wood. Its tip is also the centre of the spark below, and both
                        // must move together.
                        boss.With(Ink)
                            .Spike(
                                root: new(0, 35, 0),
                                bend: new(0, 56, 0),
                                tip: new(10, 60, 4),
                                width: 2.4f,
                                thickness: 2.4f,
                                sides: 3
                            );
                        boss.With(Paint.Glowing(0xFFE040))
                            .Ball(centre: new(10, 60, 4), radii: new(5), sides: 5, bands: 3);
                    }
                )
            )
        );

    public static void PoisonSacs(this Monster boss)
    {
        Paint gas = Paint.Glowing(rgb: 0xA8D828, glow: 0.35f);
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
            // The table lists one side with positive x, and mirroring makes twelve sacs from its
            // six rows. Both halves hang on the same bone, which suits throat, neck, chest and
            // hips because these have no left or right.
            boss.Body.AddMirrored(() =>
                boss.With(gas, bone).Ball(centre: new(x, y, z), radii: new(size), sides: 7, bands: 4)
            );
        }
    }

    public static void Spoon(this Monster boss) =>
        boss.AttachTo("chest", () =>
            boss.Body.AddPlaced(
                position: new(0, 40, -62),
                turn: Turns.Euler(pitch: -6, yaw: 0, roll: -36),
                scale: 1.3f,
                () =>
                {
                    boss.With(Wood).Rod(from: new(0, -50, 0), to: new(0, 110, 0), radius: 5, endRadius: 7);
                    // The bowl reaches from y = 100 to 180, so the handle, which ends at 110, runs
                    // 10 units into it. The bowl keeps the paint of the handle.
                    boss.Body.Ball(centre: new(0, 140, 0), radii: new(30, 40, 10), sides: 9, bands: 4);
                    // A darker, smaller ball reaches z = 12, where the bowl ends at 10, and so
                    // reads as the hollow of the spoon.
                    boss.With(Wood * 0.5f).Ball(centre: new(0, 142, 5), radii: new(22, 30, 7), sides: 9, bands: 3);
                }
            )
        );

    public static void GlowingHoops(this Monster boss)
    {
        foreach (
            var (bone, y, z, size) in ((string, float, float, float)[])
                [("neck", 165, 89, 41), ("neck", 186, 102, 35), ("throat", 208, 113, 31)]
        )
        {
            boss.With(Iron * 0.55f, bone)
                .AddPlaced(position: new(0, y, z), turn: Turns.Euler(30), scale: 1, () =>
                {
                    boss.Body.Tube(
                        [RoundSection(new(0, -6, 0), size), RoundSection(new(0, 6, 0), size * 0.95f)],
                        sides: 10
                    );
                    // The glowing tube is narrower than the iron but 3 units longer at both ends,
                    // so just its edges show. For size 41, the iron goes from 41 to 38.95 and the
                    // glow from 38.95 to 36.9.
                    boss.With(Paint.Glowing(rgb: 0xF08018, glow: 0.7f))
                        .Tube(
                            [RoundSection(new(0, -9, 0), size * 0.95f), RoundSection(new(0, 9, 0), size * 0.9f)],
                            sides: 10
                        );
                });
        }
    }

    public static void Corals(this Monster boss)
    {
        Paint coral = 0xE0486C,
            tip = 0xFFB8B0;
        boss.Body.AddMirrored(() =>
        {
            // One choice of paint serves the three corals, since the spikes below change no more
            // than the colour of their tips.
            boss.With(coral, "chest");
            foreach (
                var (x, y, z, direction) in ((float, float, float, float)[])
                    [(38, 206, -18, 20), (46, 204, -2, 46), (28, 210, -34, -8)]
            )
            {
                boss.Body.AddPlaced(position: new(x, y, z), turn: Turns.Euler(0, yaw: 0, -direction), scale: 1, () =>
                {
                    boss.Body.Spike(
                        Vector3.Zero,
                        bend: new(0, 24, 0),
                        tip: new(0, 56, 0),
                        width: 7,
                        thickness: 7,
                        tipPaint: tip,
                        steps: 2,
                        sides: 5
                    );
                    // Both branches start on the axis of the upright stem, at heights 20 and 28,
                    // so their roots are hidden in it. They part to opposite sides and end below
                    // the stem's tip at 56.
                    boss.Body.Spike(
                        root: new(0, 20, 0),
                        bend: new(14, 28, 6),
                        tip: new(20, 48, 8),
                        width: 5,
                        thickness: 5,
                        tipPaint: tip,
                        steps: 2
                    );
                    boss.Body.Spike(
                        root: new(0, 28, 0),
                        bend: new(-10, 36, -4),
                        tip: new(-16, 54, -6),
                        width: 4,
                        thickness: 4,
                        tipPaint: tip,
                        steps: 2
                    );
                });
            }
        });
    }

    public static void Firs(this Monster boss)
    {
        Paint needles = 0x2C5C48,
            snow = 0xE8F4FF;
        foreach (var (x, z, size) in ((float, float, float)[])[(40, -22, 1.15f), (58, -4, 0.7f), (-46, -16, 0.9f)])
        {
            // Wood has to be chosen again for each tree, because the tiers of the previous one
            // leave the needles' paint behind. The roll depends on x: -8 at x = 40 but 9.2 at x =
            // -46, so the trees lean to opposite sides.
            boss.With(Wood * 0.6f, "chest")
                .AddPlaced(position: new(x, 202, z), turn: Turns.Euler(-8, yaw: 0, -x * 0.2f), scale: size, () =>
                {
                    boss.Body.Rod(Vector3.Zero, new(0, 24, 0), radius: 5);
                    for (int tier = 0; tier < 3; tier++)
                    {
                        // Tiers start at 16, 36 and 56 and are 30 high, so each overlaps the next
                        // by 10. The radii 26, 20 and 14 narrow to 2, where the section takes the
                        // snow's colour.
                        boss.With(needles)
                            .Tube(
                                [
                                    RoundSection(new(0, 16 + tier * 20, 0), 26 - tier * 6),
                                    RoundSection(new(0, 46 + tier * 20, 0), radius: 2, snow),
                                ],
                                sides: 7
                            );
                    }
                });
        }
    }

    public static void Keys(this Monster boss) =>
        boss.AttachTo("hips", () =>
            boss.Body.AddPlaced(position: new(-50, 0, 38), turn: Turns.Euler(pitch: 0, yaw: -30), scale: 0.84f, () =>
            {
                boss.With(Iron * 0.7f).Hoop(new(0, 0, 4), radius: 17, thickness: 2.6f);
                for (int key = -1; key <= 1; key++)
                {
                    // The outer keys hang 4 units higher than the middle one, which follows the
                    // curve of the ring, and turn by 22 degrees to either side.
                    boss.Body.AddPlaced(
                        position: new(key * 10, -14 + Math.Abs(key) * 4, 8),
                        turn: Turns.Euler(0, yaw: 0, key * 22),
                        scale: 1,
                        () =>
                        {
                            boss.With(key == 0 ? Gold : Steel)
                                .Ball(centre: new(0, -6, 0), radii: new(8, 8, 3), sides: 6, bands: 2);
                            boss.Body.Rod(from: new(0, -10, 0), to: new(0, -48, 0), radius: 2.6f, sides: 4);
                            // The bits start at or near the shaft's axis and stick out to +X: 12
                            // wide here, 9 wide for the next. A wider bit needs its centre moved
                            // by half the difference.
                            boss.Body.Box(new(6, -44, 0), new(12, 5, 3));
                            boss.Body.Box(new(5, -35, 0), new(9, 4, 3));
                        }
                    );
                }
            })
        );

    public static void Gravestone(this Monster boss) =>
        boss.AttachTo("chest", () =>
            boss.Body.AddPlaced(
                position: new(0, 92, -66),
                turn: Turns.Euler(pitch: -10, yaw: 0, roll: 7),
                scale: 1,
                () =>
                {
                    Paint stone = 0x7C8494,
                        moss = 0x5C7440;
                    boss.With(stone).Box(new(0, -6, 0), new(96, 112, 16), bevel: 4);
                    // Rounds off the top of the slab. The radius 48 is half of the slab's width of
                    // 96, the centre lies on its upper edge at 50, and the length 16 equals its
                    // depth. Change these together.
                    boss.Body.Rod(from: new(0, 50, -8), to: new(0, 50, 8), radius: 48, sides: 14);
                    // The ring and the two lines of writing share this dark paint and lie on the
                    // face at z = 8. The second line is 14 lower and 18 shorter.
                    boss.With(stone * 0.45f).Hoop(new(0, 70, 8), radius: 13, thickness: 3);
                    foreach (int line in (int[])[0, 1])
                        boss.Body.Box(new(0, 46 - line * 14, 8), new(56 - line * 18, 6, 3));
                    // The moss sits on the rim of the round top. It is 24 deep where the stone is
                    // 16, so it bulges from both faces.
                    boss.With(moss).Ball(centre: new(-30, 88, 0), radii: new(20, 8, 12), sides: 6, bands: 3);
                    boss.Body.Ball(centre: new(40, 66, 0), radii: new(9, 14, 12), sides: 6, bands: 3);
                }
            )
        );

    public static void Ribs(this Monster boss)
    {
        Paint bone = 0xEFE4C6;
        boss.Body.AddMirrored(() =>
        {
            for (int rib = 0; rib < 4; rib++)
            {
                // The base height falls by 18 for each rib, and the bend and the tip subtract
                // more. Bends therefore lie at 306, 258, 210 and 162, and tips at 252, 212, 172
                // and 132, while the roots are just 8 apart. This fans the ribs out.
                float up = 232 - rib * 18;
                boss.With(bone * (1 - rib * 0.08f), "chest")
                    .Spike(
                        root: new(8, 200 - rib * 8, -24),
                        bend: new(118 - rib * 8, up + 74 - rib * 30, -70),
                        tip: new(84 + rib * 6, up - rib * 22 + 20, 30),
                        width: 6.5f,
                        thickness: 6.5f,
                        tipPaint: Ivory,
                        steps: 6,
                        sides: 5
                    );
            }
        });
    }
}
