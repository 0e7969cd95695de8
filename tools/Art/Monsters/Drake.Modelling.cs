/*
 * Builds the Drake's mesh from tubes, spikes, leaves and balls, each tied to the bones that move
 * it. ModelBody leads: it makes one tube from tail to throat, darkens its upper side, and only
 * then adds scales, tail blade, legs, wings and head. With sets the paint and bone that later
 * calls on the shared Body use, so the order of calls decides how a part is coloured and what it
 * follows. Here y is up and z is forward, and paired parts are described once, at positive x,
 * inside BothSides.
 */
namespace Orvane.Art.Monsters;

// All lengths in this file are in centimetres.
internal sealed partial class Drake
{
    private static readonly Paint Hide = new(Paint.Rgb(0x962026), Gloss: 0.35f);
    private static readonly Paint Char = new(Paint.Rgb(0x42182A), Gloss: 0.35f);
    private static readonly Paint Belly = 0xD89440;
    private static readonly Paint Ember = Paint.Glowing(rgb: 0xF06A1A, glow: 0.35f);

    protected override void ModelBody()
    {
        Ring Section(Ring ring, string bone, string? next = null) =>
            ring with
            {
                Binding = Bones.Blend(bone, next ?? bone, share: 0.4f),
            };
        // Runs from tail to head, an order Scales relies on to tell forwards from backwards. The
        // centres follow the joints in DrakeBones, such as the ring at height 123 and z -62 for
        // the hips at 122 and -62, so moving a joint means moving its ring too.
        Ring[] rings =
        [
            Section(CrossSection(82, -318, side: 5, front: 5, back: 5), "tail_4"),
            Section(CrossSection(74, -272, side: 10, front: 11, back: 10), "tail_4", "tail_3"),
            Section(CrossSection(82, -218, side: 15, front: 17, back: 15), "tail_3", "tail_2"),
            Section(CrossSection(102, -160, side: 22, front: 24, back: 22), "tail_2", "tail_1"),
            Section(CrossSection(119, -104, side: 34, front: 33, back: 33), "tail_1", "hips"),
            Section(CrossSection(123, -62, side: 44, front: 40, back: 42), "hips"),
            Section(CrossSection(124, -16, side: 46, front: 44, back: 48), "hips", "chest"),
            Section(CrossSection(128, 30, side: 54, front: 52, back: 58), "chest"),
            Section(CrossSection(146, 70, side: 43, front: 40, back: 50), "chest", "neck"),
            Section(CrossSection(172, 94, side: 31, front: 29, back: 34), "neck"),
            Section(CrossSection(200, 109, side: 25, front: 24, back: 27), "throat", "neck"),
            Section(CrossSection(234, 124, side: 23, front: 22, back: 23), "head", "throat"),
        ];
        // The direction given here makes Front the half of each ring towards the spine and Back
        // the half towards the belly, which Scales depends on.
        With(Hide).Tube(rings, sides: 14, new Vector3(0, 1, -0.3f));
        // Has to run while Body holds just the bare hide, because it repaints every vertex and
        // would wipe out the paint of scales or horns. The normals must be filled in first, since
        // the shading reads them.
        foreach (ref var corner in Body.AddMissingNormals().Vertices)
        {
            // Darkens whatever faces up and slightly back. A normal pointing straight up gives 0.9
            // * 1.5 - 0.6 = 0.75 towards Char, while a sideways one gives -0.6 and is clamped to
            // plain Hide.
            corner.Paint = Paint.Mix(
                Hide,
                Char,
                Math.Clamp(Vector3.Dot(corner.Normal, new(0, 0.9f, -0.4f)) * 1.5f - 0.6f, 0, 0.8f)
            );
        }
        // Scales needs a ring on either side, so with 12 rings i runs from 1 to 10, and the
        // stretch between the first two stays free of scales where the tail blade is rooted.
        for (int i = 1; i + 1 < rings.Length; i++)
            Scales(rings[i - 1], rings[i], rings[i + 1]);
        // The last Scales call leaves the bone set near the head, so the tail bone must be named
        // again or the blade would follow the neck.
        With(Char, "tail_4");
        Leaf(
            root: new(0, 80, -306),
            bend: new(0, 84, -335),
            tip: new(0, 100, -378),
            width: 26,
            thickness: 6,
            front: Vector3.UnitY,
            tipPaint: Ember,
            sides: 6
        );
        BothSides(() =>
        {
            Legs();
            BatWing(
                Char,
                skinPaint: 0xD85A26,
                thickness: 8,
                flank: new(30, 156, -48),
                new(300, 262, -14),
                new(262, 196, -66),
                new(170, 160, -84)
            );
        });
        AttachTo("head", Head, scale: 1.2f);
    }

    private void Scales(Ring previous, Ring start, Ring end)
    {
        foreach (float share in (float[])[0, 0.5f])
        {
            // At a ring the direction spans both neighbouring stretches, which smooths the bend;
            // halfway along it uses its own stretch. Crossing it with the x axis points out of the
            // back: up where the body is level, backwards where the neck climbs.
            var along = Vector3.Normalize(end.Centre - (share == 0 ? previous : start).Centre);
            var up = Vector3.Cross(along, Vector3.UnitX);
            var centre = Vector3.Lerp(start.Centre, end.Centre, share);
            var size = Vector3.Lerp(
                new(start.Side, start.Front, start.Back),
                new(end.Side, end.Front, end.Back),
                share
            );
            var root = centre + up * size.Y * 0.88f;
            // Wide parts get tall spikes, and the halfway ones are shorter. At the ring with Side
            // 54 the height is 18 + 27 = 45; halfway to the next ring, where Side is 48.5, it is
            // 18 + 24.25 - 6 = 36.25.
            float tall = 18 + size.X * 0.5f - share * 12;
            Body.With(Char, (share == 0 ? start : end).Binding);
            Body.Spike(
                root,
                bend: root + up * tall * 0.7f,
                tip: root + (up - along * 0.6f) * tall,
                width: tall * 0.5f,
                thickness: tall * 0.2f,
                front: Vector3.UnitX,
                tipPaint: Ember,
                steps: 2
            );
        }

        Ring Plate(Ring of, Vector3 direction, float swell, Paint paint) =>
            of with
            {
                Side = of.Side * swell,
                Back = of.Back * swell,
                Turn = Turns.Along(direction, new Vector3(0, 1, -0.3f)),
                Paint = paint,
            };
        var onwards = end.Centre - start.Centre;
        // Each plate starts at 1.12 times the ring and ends at 1.02, so where two meet, the next
        // stands out over the end of the last. The plates keep the rings' bindings and so bend
        // with the skin.
        Body.Loft(
            rings:
            [
                Plate(start, direction: end.Centre - previous.Centre, swell: 1.12f, paint: Belly),
                Plate(end, direction: onwards, swell: 1.02f, paint: Belly * 0.72f),
            ],
            sides: 6,
            capFirst: false,
            capLast: false,
            arc: (From: 216, To: 324)
        );
    }

    private void Legs()
    {
        // The ring centres lie close to the leg joints in DrakeBones, so the tube bends where the
        // bones do. The top ring starts inside the trunk, which hides the join.
        AlongBones(["arm_r", "forearm_r", "hand_r"], softness: 14, () =>
            With(Hide)
                .Tube(
                    [
                        RoundSection(new(38, 146, 50), radius: 12),
                        new(Centre: new(47, 118, 47), Side: 21, Front: 28, Back: 28),
                        new(Centre: new(56, 68, 32), Side: 15, Front: 17, Back: 19),
                        RoundSection(new(55, 44, 40), radius: 15),
                        RoundSection(new(54, 12, 52), radius: 12, Char),
                    ],
                    sides: 9
                )
        );
        With(Char);
        Paw("hand_r", ahead: 10, radii: new(20, 13, 26), claws: Ivory);
        AlongBones(["thigh_r", "shin_r", "foot_r"], softness: 14, () =>
            With(Hide)
                .Tube(
                    [
                        RoundSection(new(32, 146, -70), radius: 13),
                        new(Centre: new(44, 114, -62), Side: 24, Front: 36, Back: 34),
                        new(Centre: new(54, 76, -42), Side: 18, Front: 20, Back: 24),
                        RoundSection(new(54, 40, -76), radius: 13),
                        RoundSection(new(54, 10, -70), radius: 12, Char),
                    ],
                    sides: 9
                )
        );
        With(Char);
        Paw("foot_r", ahead: 20, radii: new(20, 13, 28), claws: Ivory);
        Plates("arm_r", new(58, 132, 48), width: 24);
        Plates("thigh_r", new(56, 130, -62), width: 29);
        With(Char, "forearm_r")
            .Spike(
                root: new(57, 68, 20),
                bend: new(60, 72, 4),
                tip: new(62, 88, -8),
                width: 8,
                thickness: 8,
                tipPaint: Ember,
                steps: 2
            );
    }

    /// <summary>
    /// Hangs three plates over each other like roof tiles. Each root is 20 lower and 8 further out
    /// than the one before, but each plate falls 48, so the first, rooted 22 above top, ends 26
    /// below it and covers the roots of the others at 2 and -18.
    /// </summary>
    private void Plates(string bone, Vector3 top, float width)
    {
        for (int plate = 0; plate < 3; plate++)
        {
            var root = top + new Vector3(-18 + plate * 8, 22 - plate * 20, 0);
            With(Char, bone);
            Leaf(
                root,
                bend: root + new Vector3(24 - plate * 4, -12, -2),
                tip: root + new Vector3(30 - plate * 6, -48, -10),
                width: width - plate * 4,
                thickness: 7,
                front: Vector3.UnitX,
                tipPaint: Hide,
                sides: 6
            );
        }
    }

    private void Head()
    {
        With(Hide, "head")
            .Tube(
                [
                    CrossSection(2, -18, side: 15, front: 14, back: 14),
                    CrossSection(4, 0, side: 27, front: 23, back: 19),
                    CrossSection(4, 20, side: 26, front: 21, back: 14),
                    CrossSection(0, 36, side: 18, front: 13, back: 9),
                    CrossSection(-1, 58, side: 16, front: 11, back: 8),
                    CrossSection(0, 70, side: 15, front: 13, back: 9),
                    CrossSection(-2, 78, side: 9, front: 7, back: 6),
                ],
                sides: 14,
                Vector3.UnitY
            );
        With(Char)
            .Spike(
                root: new(0, 9, 66),
                bend: new(0, 22, 70),
                tip: new(0, 30, 62),
                width: 5,
                thickness: 6,
                tipPaint: Ivory,
                steps: 2
            );
        BothSides(() =>
        {
            With(Ink, "head").Ball(centre: new(7.5f, 6, 74), radii: new(2.6f, 2.6f, 2.4f), sides: 4, bands: 2);
            Eye(
                position: new(17.5f, 13, 28),
                size: 6.8f,
                iris: Paint.Glowing(rgb: 0xFFD83A, glow: 0.8f),
                brow: Char,
                outwards: 48
            );
            With(Char);
            // Only these horns count as headgear. The paint is set before the test so that the
            // smaller spikes below are drawn in Char either way.
            if (!OmitsHeadgear)
            {
                Body.Spike(
                    root: new(14, 20, 4),
                    bend: new(26, 30, -28),
                    tip: new(26, 62, -46),
                    width: 9,
                    thickness: 9,
                    tipPaint: Ivory,
                    steps: 4,
                    sides: 6
                );
            }
            Body.Spike(
                root: new(22, 6, 0),
                bend: new(36, 8, -12),
                tip: new(44, 20, -32),
                width: 7,
                thickness: 5,
                tipPaint: Ember,
                steps: 2
            );
            Body.Spike(
                root: new(20, -6, 0),
                bend: new(32, -8, -8),
                tip: new(40, -6, -26),
                width: 6,
                thickness: 4,
                tipPaint: Ember,
                steps: 2
            );
            // Teeth in a row are 11 apart and the lower row sits 5 further back, at z 64 between
            // 69 and 58, so the rows interlock. The bone changes twice in each pass because the
            // lower teeth must swing with the jaw.
            for (int tooth = 0; tooth < 4; tooth++)
            {
                With(Ivory, "head");
                Thorn(
                    new(11 + tooth * 1.2f, -6, 69 - tooth * 11),
                    new(0.6f, tooth == 0 ? -15 : -9, 0),
                    tooth == 0 ? 3.6f : 2.8f
                );
                With(Ivory, "jaw");
                Thorn(new(8.6f + tooth * 1.5f, -15, 64 - tooth * 11), new(0.6f, 8, 0), radius: 2.6f);
            }
        });
        With(Belly, "jaw")
            .Tube(
                [
                    CrossSection(-12, 2, side: 21, front: 5, back: 12, paint: Hide),
                    CrossSection(-16, 32, side: 16, front: 3, back: 9),
                    CrossSection(-16, 62, side: 13, front: 2.5f, back: 7),
                    CrossSection(-15, 72, side: 8, front: 2, back: 5),
                ],
                sides: 8,
                Vector3.UnitY
            );
        With(Char)
            .Spike(
                root: new(0, -20, 56),
                bend: new(0, -30, 52),
                tip: new(0, -34, 38),
                width: 5,
                thickness: 5,
                steps: 2
            );
        // This glow drops with the jaw while the next one stays with the head, so the back of the
        // mouth stays lit when it opens.
        With(Ember).Ball(centre: new(0, -13, 36), radii: new(10, 3, 26), sides: 6, bands: 2);
        With(Ember, "head").Ball(centre: new(0, -9, 22), radii: new(15, 7, 20), sides: 6, bands: 2);
    }
}
