/*
 * Models landmark statues out of primitive solids, lofts and tubes drawn through the brush of the
 * site they extend. Each public method is independent: it takes that brush, picks paints, draws
 * the body from large masses down to details, and most finish by adding a light. Placement calls
 * take a callback, and shapes drawn inside it use local coordinates, so nesting decides where a
 * part lands. Work inside a shading callback is recoloured by position, while glowing or clean
 * parts are drawn after it. Faces and fronts look towards negative Z.
 */
using Orvane.Art.Places;

namespace Orvane.Art.Landmarks;

/// <summary>Bodies of stone, ice and bone.</summary>
internal static class Statues
{
    private static readonly Paint Moss = 0x5C7C38;

    /// <summary>
    /// The crowned head of a forgotten king, sunk into the ground to his beard. Something has opened his eyes.
    /// </summary>
    public static void StoneKing(this Site site)
    {
        var shape = site.Brush;
        Paint stone = 0x98948C;
        // The head is sunk by 0.75 and tilted as one piece, so the numbers inside describe an
        // upright head. The shading function at the end adds moss by height: noise of 0.5 leaves
        // the height as it is, while 0.75 adds (0.75 - 0.5) * 4 = 1, so a point at 2.3 is treated
        // as if it stood at 3.3. The factor 0.8 lets some stone show through even at full moss.
        shape.Placed(new(0, -0.75f, 0.35f), Turns.Euler(-10, 12, 7), 1, () => shape.Shaded(
                () =>
                {
                    shape.With(stone).Ball(Up(1.9f), new(1.6f, 2, 1.45f), 16, 9, squareness: 2.8f);
                    shape.Block(new(0, 2.52f, -1.2f), new(2.35f, 0.4f, 0.62f), bevel: 0.12f);
                    shape.Block(new(0, 1.95f, -1.55f), new(0.52f, 1.05f, 0.6f), Turns.Euler(16), 0.14f);
                    shape.With(stone * 0.9f).Block(new(0, 1.18f, -1.38f), new(1.7f, 0.3f, 0.45f), bevel: 0.1f);
                    // The locks of the beard spread and then gather, because the middle and tip
                    // scale x differently: a root at x = 1.25 bends out to 1.375 and ends at 1.0.
                    foreach (float x in Steps(-1.25f, 1.25f, 8))
                    {
                        shape
                            .With(stone * site.Roll(0.8f, 0.95f))
                            .Spike(
                                new(x, 1.35f, -1.1f),
                                new(x * 1.1f, 0.7f, -1.9f),
                                new(x * 0.8f, 0, -1.45f),
                                0.26f,
                                0.24f,
                                steps: 4,
                                sides: 5
                            );
                    }
                    // The pairs are radius and height above 2.95, so the flat top of this band
                    // lies at 3.4, between radii 1.4 and 1.72.
                    shape
                        .With(stone * 1.05f)
                        .Lathe(Up(2.95f), 16, (1.6f, 0), (1.72f, 0.05f), (1.72f, 0.45f), (1.4f, 0.45f));
                    foreach (float bearing in Around(9, 180))
                    {
                        // Each block is drawn at the origin and gets its place and facing from the
                        // enclosing call. Centred at 3.65 and 0.62 tall, it starts at 3.34 and so
                        // bites 0.06 into the band; raising it further would leave it floating.
                        site.At(Polar(bearing, 1.52f).Lifted(3.65f), bearing, () =>
                            shape.Block(default, new(0.62f, 0.62f, 0.34f), bevel: 0.08f)
                        );
                    }
                    shape.Mirrored(() =>
                        shape.With(stone * 0.35f).Ball(new(0.62f, 2.12f, -1.22f), new(0.42f, 0.26f, 0.2f), 8, 4)
                    );
                },
                (point, paint) =>
                    paint.Towards(Moss, Ramp(2.3f, 4, point.Y + (Noise(point.Spot() * 2, 1.4f, 8) - 0.5f) * 4) * 0.8f)
            ));
        // The placement repeats the one above number for number, and both must change together or
        // the eyes leave their sockets. They are drawn separately to keep moss off the glowing
        // paint. Their fronts reach z = -1.48 against -1.42 for the dark sockets, which keeps them
        // visible.
        shape.Placed(new(0, -0.75f, 0.35f), Turns.Euler(-10, 12, 7), 1, () =>
            shape.Mirrored(() =>
                shape.With(Paint.Glowing(0x40D8C0, 0.7f)).Ball(new(0.62f, 2.1f, -1.38f), new(0.26f, 0.12f, 0.1f), 8, 3)
            )
        );
        site.Footing((100, 2.3f, 0.75f), (-115, 2.2f, 0.9f), (-160, 2.1f, 0.5f), (150, 2, 0.45f));
        // The lamp stands in front of the face, beyond the brow and beard, and its colour is close
        // to that of the eyes.
        site.Lamp(new(0, 1.6f, -2.2f), 0x58E0C8, 3, 0.25f, halo: 0);
    }

    /// <summary>It froze on its feet, with the snow of many winters on its back.</summary>
    public static void Mammoth(this Site site)
    {
        var shape = site.Brush;
        Paint fur = 0x64442C,
            snow = 0xA8C0DC;
        // Passed to the shading call below, this whitens by height with a ragged edge. Noise of
        // 0.5 adds 0.35, so there the snow begins at 2.4 rather than 2.75.
        Paint Snowed(Vector3 point, Paint paint) =>
            paint.Towards(snow, Ramp(2.75f, 3.3f, point.Y + Noise(point.Spot() * 3, 1.5f, 4) * 0.7f));
        shape.Shaded(
            () =>
            {
                shape.With(fur).Ball(new(-0.9f, 1.75f, 0.2f), new(1.75f, 1.25f, 1.15f), 14, 8, squareness: 2.3f);
                shape.With(fur * 1.1f).Ball(new(1.15f, 2.2f, -0.1f), new(0.95f, 1.05f, 0.9f), 12, 7);
                shape.Ball(new(1.05f, 3, -0.05f), new(0.55f, 0.45f, 0.55f), 9, 5);
                shape.Ball(new(0.1f, 2.65f, 0.15f), new(0.9f, 0.65f, 0.8f), 10, 5);
                // Strands hang along the flank at negative Z only. Odd ones start 0.3 lower, at
                // 1.45, which gives two overlapping rows, and each swings out to z = -1.25 before
                // its tip comes back in.
                foreach (var (number, x) in Steps(-2.45f, 1.6f, 26).Index())
                {
                    float fall = site.Roll(0.2f, 0.75f);
                    shape
                        .With(fur * site.Roll(0.6f, 1.05f))
                        .Spike(
                            new(x, 1.75f - number % 2 * 0.3f, -0.72f),
                            new(x, 1.1f, -1.25f),
                            new(x + site.Roll(-0.25f, 0.1f), fall, -0.95f),
                            0.24f,
                            0.16f,
                            steps: 3,
                            sides: 5
                        );
                }

                // The legs start inside the body at 1.3 and end 0.2 below ground, so neither end
                // shows.
                foreach (var (x, z) in new[] { (-2, -0.45f), (-1.9f, 0.8f), (0.35f, -0.5f), (0.45f, 0.7f) })
                    shape.With(fur * 0.85f).Rod(new(x, 1.3f, z), new(x, -0.2f, z), 0.42f, 0.46f, 9);
                shape
                    .With(fur * 1.05f)
                    .Tube(
                        [
                            new(new(1.85f, 1.9f, -0.25f), 0.42f),
                            new(new(2.3f, 1.2f, -0.4f), 0.32f),
                            new(new(2.3f, 0.55f, -0.6f), 0.24f),
                            new(new(2.65f, 0.25f, -0.9f), 0.17f),
                        ],
                        8
                    );
                shape
                    .With(fur * 0.8f)
                    .Ball(new(0.8f, 2.2f, -0.95f), new(0.42f, 0.5f, 0.12f), 8, 4, Turns.Euler(0, 25, 15));
            },
            Snowed
        );
        foreach (var (root, spread) in new[] { (-0.65f, -0.75f), (0.45f, 0.55f) })
        {
            // Traces one tusk as an arc of radius 0.95 around x = 2.3, y = 1.75. Turn 0 is the
            // root at x = 1.35; a quarter turn is the lowest point, y = 0.8; turn 3.7 ends near x
            // = 3.1, y = 2.25. The sideways swing peaks near turn 2.1 and then eases, so the tips
            // curl back inwards.
            Vector3 On(float turn) =>
                new(
                    2.3f - 0.95f * MathF.Cos(turn),
                    1.75f - 0.95f * MathF.Sin(turn),
                    root + spread * MathF.Sin(turn * 0.75f)
                );
            // Thickness falls from 0.2 to 0.015 at turn 3.7. It would reach zero at turn 4, so a
            // longer tusk needs a gentler taper.
            shape
                .With(Palette.Ivory)
                .Tube([.. Steps(0, 3.7f, 10).Select(turn => new Ring(On(turn), 0.2f - 0.05f * turn))], 7);
        }

        // Drawn outside the shading, like the tusks, so snow never tints it. Only the side at
        // negative Z has an eye.
        shape.With(0x140C0C).Ball(new(1.62f, 2.35f, -0.78f), new(0.09f), 6, 3);
        foreach (
            var (x, z, size) in new[]
            {
                (-2.9f, -0.9f, 0.75f),
                (-0.6f, -1.5f, 0.5f),
                (1.6f, 0.9f, 0.7f),
                (-2.6f, 0.9f, 0.95f),
            }
        )
        {
            site.At(new(x, -0.1f, z), 0, () => site.Crystals(0x4C7CB8, Paint.Glowing(0xA8DCFF, 0.15f), 5), size);
        }
        shape.With(snow).Ball(new(0, -0.1f, 0.1f), new(3.1f, 0.4f, 1.7f), 14, 3, lowest: 0);
    }

    /// <summary>A stone king on his throne, whose crown floats where there is no head.</summary>
    public static void HollowKing(this Site site)
    {
        var shape = site.Brush;
        Paint robe = 0x54487C,
            stone = 0x787490;
        site.Stone(Up(0.1f), new(4.2f, 0.4f, 3.4f), 0);
        site.Stone(new(0, 0.4f, 0.3f), new(3.2f, 0.35f, 2.6f), 0);
        shape.With(stone * 0.7f).Block(new(0, 1.65f, 1.05f), new(2.5f, 2.7f, 0.45f), bevel: 0.1f);
        // Only the half at positive X is written out; the mirror supplies the other arm, leg and
        // side of the throne.
        shape.Mirrored(() =>
        {
            shape.With(stone * 0.75f).Block(new(1.15f, 1.2f, 0.2f), new(0.42f, 0.3f, 1.6f), bevel: 0.06f);
            shape.Block(new(1.15f, 0.8f, -0.45f), new(0.36f, 0.7f, 0.36f), bevel: 0.05f);
            shape.With(Palette.Gold).Ball(new(1.15f, 3.12f, 1.05f), new(0.2f), 7, 4);
            shape
                .With(stone)
                .Tube(
                    [
                        new(new(0.62f, 2.05f, 0.45f), 0.3f),
                        new(new(1.05f, 1.55f, 0.2f), 0.22f),
                        new(new(1.12f, 1.42f, -0.5f), 0.17f),
                    ],
                    7
                );
            shape
                .With(robe)
                .Tube(
                    [
                        new(new(0.4f, 1.15f, 0.4f), 0.42f),
                        new(new(0.46f, 1.15f, -0.55f), 0.36f),
                        new(new(0.48f, 0.45f, -0.75f), 0.4f),
                    ],
                    8
                );
            // The hand rests on the armrest: its underside is at 1.32 and the armrest's top at
            // 1.35, so it sinks in slightly instead of hovering.
            shape.With(stone * 1.1f).Ball(new(1.14f, 1.45f, -0.72f), new(0.19f, 0.13f, 0.24f), 7, 4);
        });
        shape
            .With(robe * 0.9f)
            .Loft(
                [
                    new(new(0, 0.95f, 0.45f), 0.8f, 0.55f, 0.5f),
                    new(new(0, 1.7f, 0.5f), 0.66f, 0.45f, 0.42f),
                    new(new(0, 2.15f, 0.5f), 0.88f, 0.48f, 0.42f),
                    new(new(0, 2.35f, 0.5f), 0.5f, 0.4f, 0.36f),
                ],
                12
            );
        // The profile rises to 0.14 at the collar and then drops back to the axis, which leaves a
        // dark dish where a neck would be.
        shape.With(0x100C1C).Lathe(new(0, 2.32f, 0.5f), 12, (0.44f, 0), (0.34f, 0.14f), (0.24f, 0.02f), (0, 0));
        shape.With(Palette.Gold).Lathe(new(0, 2.3f, 0.5f), 12, (0.52f, -0.06f), (0.5f, 0.1f));
        // The crown's base is at 2.68 and the dark collar peaks at 2.46. That gap of 0.22 is what
        // makes it float, so keep it when moving either.
        site.At(new(0, 2.68f, 0.5f), 0, () =>
            site.Crown(0.5f, Paint.Glowing(0xE8A838, 0.35f), Paint.Glowing(0xB058F8, 0.8f))
        );
        shape.Upright(new(0, 1.75f, 0.02f), () => shape.With(Palette.Gold).Star(default, 7, 0.26f, 0.12f));
        site.Lamp(new(0, 2.7f, -0.6f), 0xB070FF, 6, 0.8f, halo: 1.6f);
    }

    /// <summary>
    /// Draws a crown standing on the local origin, so the caller places it. Every measure is a
    /// multiple of the radius: 0.5 gives a band 0.25 high and points that reach 0.675 up and 0.625
    /// out.
    /// </summary>
    private static void Crown(this Site site, float radius, Paint gold, Paint gem)
    {
        site.Brush.With(gold)
            .Lathe(
                default,
                14,
                (radius * 0.92f, 0),
                (radius, 0),
                (radius * 1.06f, radius * 0.5f),
                (radius * 0.92f, radius * 0.5f)
            );
        foreach (float bearing in Around(7, 180))
        {
            site.Brush.With(gold)
                .Spike(
                    Polar(bearing, radius).Lifted(radius * 0.35f),
                    Polar(bearing, radius * 1.1f).Lifted(radius * 0.8f),
                    Polar(bearing, radius * 1.25f).Lifted(radius * 1.35f),
                    radius * 0.3f,
                    radius * 0.12f,
                    Polar(bearing, 1).Lifted(0)
                );
            // At this height the band's radius is about 1.03 times the given one, so a gem centred
            // at 1.05 is nearly half sunk into the gold.
            site.Brush.With(gem).Ball(Polar(bearing, radius * 1.05f).Lifted(radius * 0.25f), new(radius * 0.13f), 6, 3);
        }
    }

    /// <summary>A hand of bones that reaches out of the ground and will not let go of a soul.</summary>
    public static void SoulHand(this Site site)
    {
        var shape = site.Brush;
        var bone = Palette.Ivory * 0.85f;
        // Draws a bone with knobbed ends by swelling the tube at both tips and narrowing it
        // between 20 and 80 percent of the length. A girth of 0.2 gives radii of 0.25, 0.16, 0.15
        // and 0.24.
        void Bone(Vector3 from, Vector3 to, float girth) =>
            shape
                .With(bone)
                .Tube(
                    [
                        new(from, girth * 1.25f),
                        new(Vector3.Lerp(from, to, 0.2f), girth * 0.8f),
                        new(Vector3.Lerp(from, to, 0.8f), girth * 0.75f),
                        new(to, girth * 1.2f),
                    ],
                    7
                );
        // The forearm starts 0.6 below ground and ends at 0.85, inside the palm, which spans 0.65
        // to 1.35 and hides the joint.
        Bone(new(-0.35f, -0.6f, 0.5f), new(-0.28f, 0.85f, 0.4f), 0.26f);
        Bone(new(0.35f, -0.6f, 0.5f), new(0.28f, 0.85f, 0.4f), 0.22f);
        shape.With(bone * 0.95f).Ball(new(0, 1, 0.35f), new(0.75f, 0.35f, 0.5f), 10, 5);
        (float Bearing, float Reach, float Height)[] fingers =
        [
            (-78, 1.25f, 1.9f),
            (-32, 1.25f, 2.5f),
            (8, 1.25f, 2.75f),
            (46, 1.25f, 2.6f),
            (165, 1.15f, 1.85f),
        ];
        foreach (var (bearing, reach, height) in fingers)
        {
            // Gives a point on this finger from a share of its reach and an absolute height,
            // shifted 0.1 along Z towards the wrist.
            Vector3 On(float share, float rise) => Polar(bearing, reach * share).Lifted(rise) + new Vector3(0, 0, 0.1f);
            // Each bone starts exactly where the last one ended, so the repeated expressions must
            // be edited in pairs. A finger of height 2.5 has its first joint at 1.2 + 1.3 * 0.35 =
            // 1.655, the next at 2.5 and the last at 2.92, by then back at half its reach.
            Bone(On(0.45f, 1.1f), On(1, 1.2f + (height - 1.2f) * 0.35f), 0.2f);
            Bone(On(1, 1.2f + (height - 1.2f) * 0.35f), On(0.98f, height), 0.17f);
            Bone(On(0.98f, height), On(0.5f, height + 0.42f), 0.14f);
            // The claw continues from the last joint to 0.18 of the reach and dips again, closing
            // the cage over the soul.
            shape
                .With(0x3C3028)
                .Spike(
                    On(0.5f, height + 0.42f),
                    On(0.32f, height + 0.45f),
                    On(0.18f, height + 0.2f),
                    0.14f,
                    0.1f,
                    steps: 3
                );
        }

        var (dark, light) = (Paint.Glowing(0x800818, 0.5f), Paint.Glowing(0xFF4030, 0.9f));
        // The first ring has no paint of its own and takes the dark one; the others override it in
        // turn. The radii run from 0.05 through about 0.6 to 0.03, which leaves room inside the
        // fingers' reach of 1.15 to 1.25.
        shape.Facets(() =>
            shape
                .With(dark)
                .Loft(
                    [
                        new(Up(1.2f), 0.05f),
                        new(Up(1.65f), 0.62f) { Paint = light },
                        new(Up(2.15f), 0.6f) { Paint = dark },
                        new(Up(2.85f), 0.03f) { Paint = light },
                    ],
                    7,
                    false,
                    false
                )
        );
        // The skulls are spread around the hand by bearing, while distance, facing and size are
        // rolled for each. They are sunk by 0.12 so that they look half buried.
        foreach (float bearing in Around(9, 10))
        {
            site.At(
                Polar(bearing, site.Roll(1.3f, 2.2f)).Lifted(-0.12f),
                site.Roll(-60, 60),
                () => site.Skull(Paint.Glowing(0xE82818, 0.5f), isHorned: false),
                site.Roll(0.42f, 0.62f)
            );
        }
        site.Lamp(new(0, 1.9f, -0.9f), 0xFF4838, 7, 1, halo: 2);
    }
}
