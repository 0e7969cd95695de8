/*
 * Builds four monumental figures: a mossy stone head, a snowy mammoth, an empty robe on a throne
 * and a bone hand around a glowing soul. Each public method draws through site.Shape, handing the
 * larger body parts to private helpers that work in the same coordinates, so the numbers in one
 * helper must fit those in another. Faces and details point towards -z. Two figures pass their
 * parts through BuildPainted, which recolours them by position; whatever must keep its own colour
 * is drawn outside that call. Random values vary shades, strands and skulls.
 */
using Orvane.Art.Places;

namespace Orvane.Art.Landmarks;

internal static class StatueLandmarks
{
    private static readonly Paint Moss = 0x5C7C38;

    public static void BuildStoneKing(this Site site)
    {
        var shape = site.Shape;
        Paint stone = 0x98948C;
        // The body is built inside BuildPainted so that one function can lay moss over all its
        // parts.
        shape.AddPlaced(new(0, -0.75f, 0.35f), Turns.Euler(pitch: -10, yaw: 12, roll: 7), scale: 1, () =>
            shape.BuildPainted(
                () =>
                {
                    AddStoneFace(site, stone);
                    AddStoneBeard(site, stone);
                    AddStoneCrown(site, stone);
                    // The dark sockets are described for +x and mirrored. They belong to the mossy
                    // pass; the glowing eyes do not.
                    shape.AddMirrored(() =>
                        shape
                            .With(stone * 0.35f)
                            .Ball(new(0.62f, 2.12f, -1.22f), new(0.42f, 0.26f, 0.2f), sides: 8, bands: 4)
                    );
                },
                (point, paint) =>
                    paint.MixedWith(
                        Moss,
                        SmoothStep(2.3f, 4, point.Y + (Noise(point.XZ() * 2, size: 1.4f, seed: 8) - 0.5f) * 4) * 0.8f
                    )
            )
        );
        // The eyes repeat the placement of the head because they are drawn outside BuildPainted,
        // where moss can't dull their glow. Position and turn must equal those above, or the eyes
        // leave their sockets. At z -1.38 they sit in front of the socket centres at -1.22.
        shape.AddPlaced(new(0, -0.75f, 0.35f), Turns.Euler(pitch: -10, yaw: 12, roll: 7), scale: 1, () =>
            shape.AddMirrored(() =>
                shape
                    .With(Paint.Glowing(0x40D8C0, glow: 0.7f))
                    .Ball(new(0.62f, 2.1f, -1.38f), new(0.26f, 0.12f, 0.1f), sides: 8, bands: 3)
            )
        );
        site.AddBoulders((100, 2.3f, 0.75f), (-115, 2.2f, 0.9f), (-160, 2.1f, 0.5f), (150, 2, 0.45f));
        site.AddLamp(new(0, 1.6f, -2.2f), colour: 0x58E0C8, range: 3, intensity: 0.25f, halo: 0);
    }

    private static void AddStoneFace(Site site, Paint stone)
    {
        var shape = site.Shape;
        // Brow and nose choose no paint and rely on this stone paint, so a With between them would
        // recolour them. The head's front is at z -1.45; the brow reaches about -1.51 and the
        // mouth about -1.6, so each part stands out from the face.
        shape.With(stone).Ball(Up(1.9f), new(1.6f, 2, 1.45f), sides: 16, bands: 9, squareness: 2.8f);
        shape.BevelledBox(new(0, 2.52f, -1.2f), new(2.35f, 0.4f, 0.62f), bevel: 0.12f);
        shape.BevelledBox(new(0, 1.95f, -1.55f), new(0.52f, 1.05f, 0.6f), Turns.Euler(pitch: 16), bevel: 0.14f);
        shape.With(stone * 0.9f).BevelledBox(new(0, 1.18f, -1.38f), new(1.7f, 0.3f, 0.45f), bevel: 0.1f);
    }

    private static void AddStoneBeard(Site site, Paint stone)
    {
        var shape = site.Shape;
        // Each lock swings out to 1.1 times its x and then in to 0.8, so the outermost goes from
        // 1.25 to 1.375 to 1. That narrows the beard towards its tip, while random shades keep the
        // locks apart.
        foreach (float x in EvenlySpaced(first: -1.25f, last: 1.25f, count: 8))
        {
            shape
                .With(stone * site.RandomFloat(0.8f, 0.95f))
                .Spike(
                    new(x, 1.35f, -1.1f),
                    new(x * 1.1f, 0.7f, -1.9f),
                    new(x * 0.8f, 0, -1.45f),
                    width: 0.26f,
                    thickness: 0.24f,
                    steps: 4,
                    sides: 5
                );
        }
    }

    private static void AddStoneCrown(Site site, Paint stone)
    {
        var shape = site.Shape;
        // Each pair is a radius and a height above 2.95. The last pair turns inward to 1.4 at the
        // same height, forming the flat top that the blocks stand on.
        shape.With(stone * 1.05f).Lathe(Up(2.95f), sides: 16, (1.6f, 0), (1.72f, 0.05f), (1.72f, 0.45f), (1.4f, 0.45f));
        foreach (float bearing in EvenBearings(count: 9, first: 180))
        {
            // Blocks are 0.62 tall and centred at 3.65, so they start at 3.34, sunk 0.06 into the
            // band that ends at 3.4. They choose no paint and depend on the band's.
            site.BuildAt(Polar(bearing, 1.52f).AtHeight(3.65f), bearing, () =>
                shape.BevelledBox(Vector3.Zero, new(0.62f, 0.62f, 0.34f), bevel: 0.08f)
            );
        }
    }

    public static void BuildMammoth(this Site site)
    {
        var shape = site.Shape;
        Paint fur = 0x64442C;
        Paint snow = 0xA8C0DC;
        // Snow depends on height and starts at 2.75, blending in fully by 3.3. Noise makes the
        // edge ragged: a noise value of 1 adds 0.7, so there the snow already begins at 2.05.
        Paint Snowed(Vector3 point, Paint paint) =>
            paint.MixedWith(snow, SmoothStep(2.75f, 3.3f, point.Y + Noise(point.XZ() * 3, size: 1.5f, seed: 4) * 0.7f));
        // Calling the four helpers inside one BuildPainted gives body, fur, legs and trunk a
        // continuous snow line.
        shape.BuildPainted(
            () =>
            {
                AddMammothBody(site, fur);
                AddMammothFur(site, fur);
                AddMammothLegs(site, fur);
                AddMammothTrunk(site, fur);
            },
            Snowed
        );
        // Tusks, eye, crystals and ground snow come after the painted pass, so the height rule
        // doesn't whiten them.
        AddMammothTusks(site);
        shape.With(0x140C0C).Ball(new(1.62f, 2.35f, -0.78f), new(0.09f), sides: 6, bands: 3);
        (float X, float Z, float Size)[] crystals =
        [
            (-2.9f, -0.9f, 0.75f),
            (-0.6f, -1.5f, 0.5f),
            (1.6f, 0.9f, 0.7f),
            (-2.6f, 0.9f, 0.95f),
        ];
        // Size is the scale given to BuildAt, so it enlarges the whole cluster. The base at -0.1
        // sinks the crystals slightly into the ground.
        foreach (var (x, z, size) in crystals)
        {
            site.BuildAt(
                new(x, -0.1f, z),
                bearing: 0,
                () => site.AddCrystals(root: 0x4C7CB8, Paint.Glowing(0xA8DCFF, glow: 0.15f), count: 5),
                size
            );
        }
        shape.With(snow).Ball(new(0, -0.1f, 0.1f), new(3.1f, 0.4f, 1.7f), sides: 14, bands: 3, lowest: 0);
    }

    private static void AddMammothBody(Site site, Paint fur)
    {
        var shape = site.Shape;
        // Four overlapping balls form the trunk of the body, the head, its dome and the shoulder
        // hump. The last two choose no paint and rely on the lighter fur of the head.
        shape.With(fur).Ball(new(-0.9f, 1.75f, 0.2f), new(1.75f, 1.25f, 1.15f), sides: 14, bands: 8, squareness: 2.3f);
        shape.With(fur * 1.1f).Ball(new(1.15f, 2.2f, -0.1f), new(0.95f, 1.05f, 0.9f), sides: 12, bands: 7);
        shape.Ball(new(1.05f, 3, -0.05f), new(0.55f, 0.45f, 0.55f), sides: 9, bands: 5);
        shape.Ball(new(0.1f, 2.65f, 0.15f), new(0.9f, 0.65f, 0.8f), sides: 10, bands: 5);
    }

    private static void AddMammothFur(Site site, Paint fur)
    {
        var shape = site.Shape;
        // Strands stand about 0.16 apart and are 0.24 wide, so they overlap into a coat. Odd ones
        // start 0.3 lower to break up the top line. They hang on the -z flank alone, as do the eye
        // and the ear, so that is the side to show.
        foreach (var (number, x) in EvenlySpaced(first: -2.45f, last: 1.6f, count: 26).Index())
        {
            // The strand's lower end, between 0.2 and 0.75, gives an uneven hem. The sideways
            // drift below runs from -0.25 to 0.1, so tips lean mostly away from the head.
            float fall = site.RandomFloat(0.2f, 0.75f);
            shape
                .With(fur * site.RandomFloat(0.6f, 1.05f))
                .Spike(
                    new(x, 1.75f - number % 2 * 0.3f, -0.72f),
                    new(x, 1.1f, -1.25f),
                    new(x + site.RandomFloat(-0.25f, 0.1f), fall, -0.95f),
                    width: 0.24f,
                    thickness: 0.16f,
                    steps: 3,
                    sides: 5
                );
        }
    }

    private static void AddMammothLegs(Site site, Paint fur)
    {
        var shape = site.Shape;
        // Legs start at 1.3 inside the body and end at -0.2 under the ground, which hides both
        // ends. They widen a little towards the foot.
        foreach (var (x, z) in new[] { (-2, -0.45f), (-1.9f, 0.8f), (0.35f, -0.5f), (0.45f, 0.7f) })
            shape.With(fur * 0.85f).Rod(new(x, 1.3f, z), new(x, -0.2f, z), radius: 0.42f, endRadius: 0.46f, sides: 9);
    }

    private static void AddMammothTrunk(Site site, Paint fur)
    {
        var shape = site.Shape;
        // The first ring lies inside the head ball, which reaches x 2.1, so the joint is covered.
        // The rings run from there to the tip and shrink from 0.42 to 0.17.
        shape
            .With(fur * 1.05f)
            .Tube(
                [
                    new(new(1.85f, 1.9f, -0.25f), radius: 0.42f),
                    new(new(2.3f, 1.2f, -0.4f), radius: 0.32f),
                    new(new(2.3f, 0.55f, -0.6f), radius: 0.24f),
                    new(new(2.65f, 0.25f, -0.9f), radius: 0.17f),
                ],
                sides: 8
            );
        // The ear is a ball flattened to 0.12 in z, placed at the side of the head and turned away
        // from it.
        shape
            .With(fur * 0.8f)
            .Ball(
                new(0.8f, 2.2f, -0.95f),
                new(0.42f, 0.5f, 0.12f),
                sides: 8,
                bands: 4,
                Turns.Euler(pitch: 0, yaw: 25, roll: 15)
            );
    }

    private static void AddMammothTusks(Site site)
    {
        var shape = site.Shape;
        // Each pair holds a tusk's starting z and its sideways swing. Opposite signs send the two
        // tusks apart.
        foreach (var (root, spread) in new[] { (-0.65f, -0.75f), (0.45f, 0.55f) })
        {
            // Follows a circle of radius 0.95 around (2.3, 1.75). Turn 0 gives x 1.35 at the head,
            // a quarter turn the lowest point at y 0.8, and 3.7 radians about (3.11, 2.25), so the
            // tusk dips, runs forward and curls up and back. The slower sine in z moves it outward
            // and then partly in again.
            Vector3 PointAt(float turn) =>
                new(
                    2.3f - 0.95f * MathF.Cos(turn),
                    1.75f - 0.95f * MathF.Sin(turn),
                    root + spread * MathF.Sin(turn * 0.75f)
                );
            // Radius falls from 0.2 to 0.2 - 0.05 * 3.7 = 0.015 at the tip. It would reach zero at
            // turn 4, so a longer curl needs a gentler taper.
            shape
                .With(Palette.Ivory)
                .Tube(
                    [
                        .. EvenlySpaced(first: 0, last: 3.7f, count: 10)
                            .Select(turn => new Ring(PointAt(turn), radius: 0.2f - 0.05f * turn)),
                    ],
                    sides: 7
                );
        }
    }

    public static void BuildHollowKing(this Site site)
    {
        var shape = site.Shape;
        Paint robe = 0x54487C;

        // The two slabs form steps with tops near 0.3 and 0.575; askew 0 keeps them straight under
        // the throne.
        site.AddStone(Up(0.1f), new(4.2f, 0.4f, 3.4f), askew: 0);
        site.AddStone(new(0, 0.4f, 0.3f), new(3.2f, 0.35f, 2.6f), askew: 0);
        AddThroneAndLimbs(site, robe);
        AddEmptyRobe(site, robe);
        // No head is built. The crown's base at 2.68 is well above the robe's collar, so it floats
        // where the head would be.
        site.BuildAt(new(0, 2.68f, 0.5f), bearing: 0, () =>
            site.AddCrown(radius: 0.5f, Paint.Glowing(0xE8A838, glow: 0.35f), Paint.Glowing(0xB058F8, glow: 0.8f))
        );
        // The star's z of 0.02 puts it just ahead of the robe's front, which at this height is at
        // about 0.5 - 0.45 = 0.05. Moving the robe forward would bury it.
        shape.BuildUpright(new(0, 1.75f, 0.02f), () =>
            shape.With(Palette.Gold).FlatStar(Vector3.Zero, rays: 7, outer: 0.26f, inner: 0.12f)
        );
        site.AddLamp(new(0, 2.7f, -0.6f), colour: 0xB070FF, range: 6, intensity: 0.8f, halo: 1.6f);
    }

    private static void AddThroneAndLimbs(Site site, Paint robe)
    {
        var shape = site.Shape;
        Paint stone = 0x787490;
        shape.With(stone * 0.7f).BevelledBox(new(0, 1.65f, 1.05f), new(2.5f, 2.7f, 0.45f), bevel: 0.1f);
        // Shapes are given for +x and mirrored, so armrests, knobs, arms, legs and hands come in
        // pairs. Anything placed on the centre line here would be drawn twice.
        shape.AddMirrored(() =>
        {
            shape.With(stone * 0.75f).BevelledBox(new(1.15f, 1.2f, 0.2f), new(0.42f, 0.3f, 1.6f), bevel: 0.06f);
            shape.BevelledBox(new(1.15f, 0.8f, -0.45f), new(0.36f, 0.7f, 0.36f), bevel: 0.05f);
            shape.With(Palette.Gold).Ball(new(1.15f, 3.12f, 1.05f), new(0.2f), sides: 7, bands: 4);
            // Shoulder, elbow and wrist. The wrist at height 1.42 lies along the armrest, whose
            // top is at 1.35, and the hand drawn last covers the tube's end at z -0.5.
            shape
                .With(stone)
                .Tube(
                    [
                        new(new(0.62f, 2.05f, 0.45f), radius: 0.3f),
                        new(new(1.05f, 1.55f, 0.2f), radius: 0.22f),
                        new(new(1.12f, 1.42f, -0.5f), radius: 0.17f),
                    ],
                    sides: 7
                );
            // Hip, knee and hem: the thigh stays level at 1.15 and then the robe drops to 0.45,
            // which gives the seated pose.
            shape
                .With(robe)
                .Tube(
                    [
                        new(new(0.4f, 1.15f, 0.4f), radius: 0.42f),
                        new(new(0.46f, 1.15f, -0.55f), radius: 0.36f),
                        new(new(0.48f, 0.45f, -0.75f), radius: 0.4f),
                    ],
                    sides: 8
                );
            shape.With(stone * 1.1f).Ball(new(1.14f, 1.45f, -0.72f), new(0.19f, 0.13f, 0.24f), sides: 7, bands: 4);
        });
    }

    private static void AddEmptyRobe(Site site, Paint robe)
    {
        var shape = site.Shape;
        // The rings go from the waist up. Side is widest, 0.88, at height 2.15 for the shoulders
        // and then shrinks to 0.5 at the collar.
        shape
            .With(robe * 0.9f)
            .Loft(
                [
                    new(new(0, 0.95f, 0.45f), Side: 0.8f, Front: 0.55f, Back: 0.5f),
                    new(new(0, 1.7f, 0.5f), Side: 0.66f, Front: 0.45f, Back: 0.42f),
                    new(new(0, 2.15f, 0.5f), Side: 0.88f, Front: 0.48f, Back: 0.42f),
                    new(new(0, 2.35f, 0.5f), Side: 0.5f, Front: 0.4f, Back: 0.36f),
                ],
                sides: 12
            );
        // The profile rises to 0.14 and then runs inward and down to the axis, so the dark neck
        // opening is a hollow instead of a lid. The gold collar rings it at a larger radius and
        // hides its edge.
        shape.With(0x100C1C).Lathe(new(0, 2.32f, 0.5f), sides: 12, (0.44f, 0), (0.34f, 0.14f), (0.24f, 0.02f), (0, 0));
        shape.With(Palette.Gold).Lathe(new(0, 2.3f, 0.5f), sides: 12, (0.52f, -0.06f), (0.5f, 0.1f));
    }

    private static void AddCrown(this Site site, float radius, Paint gold, Paint gem)
    {
        // All measures are multiples of radius, so the crown keeps its proportions at any size.
        // With radius 0.5 the band is 0.25 high and flares from 0.5 to 0.53.
        site.Shape.With(gold)
            .Lathe(
                Vector3.Zero,
                sides: 14,
                (radius * 0.92f, 0),
                (radius, 0),
                (radius * 1.06f, radius * 0.5f),
                (radius * 0.92f, radius * 0.5f)
            );
        foreach (float bearing in EvenBearings(count: 7, first: 180))
        {
            // Each point starts at 0.35 of the radius, below the band's top at 0.5, so no gap
            // shows. With radius 0.5 the tips reach height 0.675 and lean out to 0.625.
            site.Shape.With(gold)
                .Spike(
                    Polar(bearing, radius).AtHeight(radius * 0.35f),
                    Polar(bearing, radius * 1.1f).AtHeight(radius * 0.8f),
                    Polar(bearing, radius * 1.25f).AtHeight(radius * 1.35f),
                    width: radius * 0.3f,
                    thickness: radius * 0.12f,
                    Polar(bearing, 1).AtHeight(0)
                );
            site.Shape.With(gem)
                .Ball(Polar(bearing, radius * 1.05f).AtHeight(radius * 0.25f), new(radius * 0.13f), sides: 6, bands: 3);
        }
    }

    public static void BuildSoulHand(this Site site)
    {
        var shape = site.Shape;
        var bone = Palette.Ivory * 0.85f;

        // Two bones of unequal thickness rise from below ground and converge slightly to end at
        // 0.85, under the palm ball centred at height 1.
        AddBone(shape, bone, new(-0.35f, -0.6f, 0.5f), new(-0.28f, 0.85f, 0.4f), thickness: 0.26f);
        AddBone(shape, bone, new(0.35f, -0.6f, 0.5f), new(0.28f, 0.85f, 0.4f), thickness: 0.22f);
        shape.With(bone * 0.95f).Ball(new(0, 1, 0.35f), new(0.75f, 0.35f, 0.5f), sides: 10, bands: 5);
        AddFingers(site, bone);
        AddSoul(site);
        AddSkullsAround(site);
        site.AddLamp(new(0, 1.9f, -0.9f), colour: 0xFF4838, range: 7, intensity: 1, halo: 2);
    }

    private static void AddFingers(Site site, Paint bone)
    {
        var shape = site.Shape;

        (float Bearing, float Reach, float Height)[] fingersAndThumb =
        [
            (-78, 1.25f, 1.9f),
            (-32, 1.25f, 2.5f),
            (8, 1.25f, 2.75f),
            (46, 1.25f, 2.6f),
            (165, 1.15f, 1.85f),
        ];
        foreach (var (bearing, reach, height) in fingersAndThumb)
        {
            // Share is the part of reach measured from the hand's axis, rise a plain height. The
            // shift of 0.1 in z moves all finger joints together.
            Vector3 PointAt(float share, float rise) =>
                Polar(bearing, reach * share).AtHeight(rise) + new Vector3(0, 0, 0.1f);
            // Each bone ends at the point where the next begins, so a changed joint must be
            // changed in both calls. For bearing -32 the joints lie at radius 0.56, 1.25, 1.225
            // and 0.625 and heights 1.1, 1.655, 2.5 and 2.92: out, up, then inward over the soul.
            AddBone(
                shape,
                bone,
                PointAt(share: 0.45f, rise: 1.1f),
                PointAt(share: 1, rise: 1.2f + (height - 1.2f) * 0.35f),
                thickness: 0.2f
            );
            AddBone(
                shape,
                bone,
                PointAt(share: 1, rise: 1.2f + (height - 1.2f) * 0.35f),
                PointAt(share: 0.98f, height),
                thickness: 0.17f
            );
            AddBone(
                shape,
                bone,
                PointAt(share: 0.98f, height),
                PointAt(share: 0.5f, rise: height + 0.42f),
                thickness: 0.14f
            );
            // The claw starts at the last joint, goes further inward and drops to height - 0.22
            // below it in its final stretch, completing the grip.
            shape
                .With(0x3C3028)
                .Spike(
                    PointAt(share: 0.5f, rise: height + 0.42f),
                    PointAt(share: 0.32f, rise: height + 0.45f),
                    PointAt(share: 0.18f, rise: height + 0.2f),
                    width: 0.14f,
                    thickness: 0.1f,
                    steps: 3
                );
        }
    }

    private static void AddSoul(Site site)
    {
        var shape = site.Shape;
        var dark = Paint.Glowing(0x800818, glow: 0.5f);
        var light = Paint.Glowing(0xFF4030, glow: 0.9f);
        // Faceted building keeps the seven sides visible as flat faces, like a cut gem. Rings that
        // set no Paint take the dark one from With, so colour alternates between dark and light up
        // the shape. End radii of 0.05 and 0.03 are nearly points, which is why both caps can be
        // left off.
        shape.BuildFaceted(() =>
            shape
                .With(dark)
                .Loft(
                    [
                        new(Up(1.2f), radius: 0.05f),
                        new(Up(1.65f), radius: 0.62f) { Paint = light },
                        new(Up(2.15f), radius: 0.6f) { Paint = dark },
                        new(Up(2.85f), radius: 0.03f) { Paint = light },
                    ],
                    sides: 7,
                    capFirst: false,
                    capLast: false
                )
        );
    }

    private static void AddSkullsAround(Site site)
    {
        foreach (float bearing in EvenBearings(count: 9, first: 10))
        {
            // Distance, turn and size are random for each skull. The turn is within 60 degrees of
            // one common direction and doesn't follow the position around the hand, so the skulls
            // face roughly the same way.
            site.BuildAt(
                Polar(bearing, site.RandomFloat(1.3f, 2.2f)).AtHeight(-0.12f),
                bearing: site.RandomFloat(-60, 60),
                () => site.AddSkull(Paint.Glowing(0xE82818, glow: 0.5f), isHorned: false),
                scale: site.RandomFloat(0.42f, 0.62f)
            );
        }
    }

    /// <summary>
    /// Thickness scales the radii and isn't a diameter: 0.2 gives 0.25, 0.16, 0.15 and 0.24. The
    /// shaft keeps to the middle 60% of the length, and the thick ends overlap at shared joints and
    /// cover the seam.
    /// </summary>
    private static void AddBone(Shape shape, Paint bone, Vector3 from, Vector3 to, float thickness) =>
        shape
            .With(bone)
            .Tube(
                [
                    new(from, radius: thickness * 1.25f),
                    new(Vector3.Lerp(from, to, 0.2f), radius: thickness * 0.8f),
                    new(Vector3.Lerp(from, to, 0.8f), radius: thickness * 0.75f),
                    new(to, radius: thickness * 1.2f),
                ],
                sides: 7
            );
}
