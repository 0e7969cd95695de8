namespace Orvane.Art.Monsters;

internal sealed partial class Drake
{
    private static readonly Paint Hide = new(Paint.Rgb(0x962026), Gloss: 0.35f);
    private static readonly Paint Char = new(Paint.Rgb(0x42182A), Gloss: 0.35f);
    private static readonly Paint Belly = 0xD89440;
    private static readonly Paint Ember = Paint.Glowing(0xF06A1A, 0.35f);

    protected override void Model()
    {
        Ring Section(Ring ring, string bone, string? next = null) =>
            ring with
            {
                Binding = Bones.Between(bone, next ?? bone, 0.4f),
            };
        Ring[] rings =
        [
            Section(Cut(82, -318, 5, 5, 5), "tail_4"),
            Section(Cut(74, -272, 10, 11, 10), "tail_4", "tail_3"),
            Section(Cut(82, -218, 15, 17, 15), "tail_3", "tail_2"),
            Section(Cut(102, -160, 22, 24, 22), "tail_2", "tail_1"),
            Section(Cut(119, -104, 34, 33, 33), "tail_1", "hips"),
            Section(Cut(123, -62, 44, 40, 42), "hips"),
            Section(Cut(124, -16, 46, 44, 48), "hips", "chest"),
            Section(Cut(128, 30, 54, 52, 58), "chest"),
            Section(Cut(146, 70, 43, 40, 50), "chest", "neck"),
            Section(Cut(172, 94, 31, 29, 34), "neck"),
            Section(Cut(200, 109, 25, 24, 27), "throat", "neck"),
            Section(Cut(234, 124, 23, 22, 23), "head", "throat"),
        ];
        Use(Hide).Tube(rings, 14, new Vector3(0, 1, -0.3f));
        foreach (ref var corner in Body.Finish().Corners)
        {
            corner.Paint = Paint.Mix(
                Hide,
                Char,
                Math.Clamp(Vector3.Dot(corner.Normal, new(0, 0.9f, -0.4f)) * 1.5f - 0.6f, 0, 0.8f)
            );
        }
        for (int i = 1; i + 1 < rings.Length; i++)
            Scales(rings[i - 1], rings[i], rings[i + 1]);
        Use(Char, "tail_4");
        Leaf(new(0, 80, -306), new(0, 84, -335), new(0, 100, -378), 26, 6, Vector3.UnitY, Ember, 6);
        BothSides(() =>
        {
            Legs();
            Wing(Char, 0xD85A26, 8, new(30, 156, -48), new(300, 262, -14), new(262, 196, -66), new(170, 160, -84));
        });
        On("head", Head, 1.2f);
    }

    /// <summary>
    /// Armours the trunk between two sections: spines on the back, and overlapping plates on the belly.
    /// </summary>
    private void Scales(Ring before, Ring ring, Ring after)
    {
        foreach (float share in (float[])[0, 0.5f])
        {
            var along = Vector3.Normalize(after.Centre - (share == 0 ? before : ring).Centre);
            var up = Vector3.Cross(along, Vector3.UnitX);
            var centre = Vector3.Lerp(ring.Centre, after.Centre, share);
            var size = Vector3.Lerp(
                new(ring.Side, ring.Front, ring.Back),
                new(after.Side, after.Front, after.Back),
                share
            );
            var root = centre + up * size.Y * 0.88f;
            float tall = 18 + size.X * 0.5f - share * 12;
            Body.With(Char, (share == 0 ? ring : after).Binding);
            Body.Spike(
                root,
                root + up * tall * 0.7f,
                root + (up - along * 0.6f) * tall,
                tall * 0.5f,
                tall * 0.2f,
                Vector3.UnitX,
                Ember,
                2
            );
        }

        Ring Plate(Ring of, Vector3 way, float swell, Paint paint) =>
            of with
            {
                Side = of.Side * swell,
                Back = of.Back * swell,
                Turn = Turns.Along(way, new Vector3(0, 1, -0.3f)),
                Paint = paint,
            };
        var onwards = after.Centre - ring.Centre;
        Body.Loft(
            [Plate(ring, after.Centre - before.Centre, 1.12f, Belly), Plate(after, onwards, 1.02f, Belly * 0.72f)],
            6,
            false,
            false,
            (216, 324)
        );
    }

    private void Legs()
    {
        Jointed(["arm_r", "forearm_r", "hand_r"], 14, () =>
            Use(Hide)
                .Tube(
                    [
                        Round(new(38, 146, 50), 12),
                        new(new(47, 118, 47), 21, 28, 28),
                        new(new(56, 68, 32), 15, 17, 19),
                        Round(new(55, 44, 40), 15),
                        Round(new(54, 12, 52), 12, Char),
                    ],
                    9
                )
        );
        Use(Char);
        Paw("hand_r", 10, new(20, 13, 26), Ivory);
        Jointed(["thigh_r", "shin_r", "foot_r"], 14, () =>
            Use(Hide)
                .Tube(
                    [
                        Round(new(32, 146, -70), 13),
                        new(new(44, 114, -62), 24, 36, 34),
                        new(new(54, 76, -42), 18, 20, 24),
                        Round(new(54, 40, -76), 13),
                        Round(new(54, 10, -70), 12, Char),
                    ],
                    9
                )
        );
        Use(Char);
        Paw("foot_r", 20, new(20, 13, 28), Ivory);
        Plates("arm_r", new(58, 132, 48), 24);
        Plates("thigh_r", new(56, 130, -62), 29);
        Use(Char, "forearm_r").Spike(new(57, 68, 20), new(60, 72, 4), new(62, 88, -8), 8, 8, tipPaint: Ember, steps: 2);
    }

    /// <summary>Three great scales that overlap down a shoulder or a haunch.</summary>
    private void Plates(string bone, Vector3 top, float width)
    {
        for (int plate = 0; plate < 3; plate++)
        {
            var root = top + new Vector3(-18 + plate * 8, 22 - plate * 20, 0);
            Use(Char, bone);
            Leaf(
                root,
                root + new Vector3(24 - plate * 4, -12, -2),
                root + new Vector3(30 - plate * 6, -48, -10),
                width - plate * 4,
                7,
                Vector3.UnitX,
                Hide,
                6
            );
        }
    }

    private void Head()
    {
        Use(Hide, "head")
            .Tube(
                [
                    Cut(2, -18, 15, 14, 14),
                    Cut(4, 0, 27, 23, 19),
                    Cut(4, 20, 26, 21, 14),
                    Cut(0, 36, 18, 13, 9),
                    Cut(-1, 58, 16, 11, 8),
                    Cut(0, 70, 15, 13, 9),
                    Cut(-2, 78, 9, 7, 6),
                ],
                14,
                Vector3.UnitY
            );
        Use(Char).Spike(new(0, 9, 66), new(0, 22, 70), new(0, 30, 62), 5, 6, tipPaint: Ivory, steps: 2);
        BothSides(() =>
        {
            Use(Ink, "head").Ball(new(7.5f, 6, 74), new(2.6f, 2.6f, 2.4f), 4, 2);
            Eye(new(17.5f, 13, 28), 6.8f, Paint.Glowing(0xFFD83A, 0.8f), Char, 48);
            Use(Char);
            if (!IsBare)
            {
                Body.Spike(
                    new(14, 20, 4),
                    new(26, 30, -28),
                    new(26, 62, -46),
                    9,
                    9,
                    tipPaint: Ivory,
                    steps: 4,
                    sides: 6
                );
            }
            Body.Spike(new(22, 6, 0), new(36, 8, -12), new(44, 20, -32), 7, 5, tipPaint: Ember, steps: 2);
            Body.Spike(new(20, -6, 0), new(32, -8, -8), new(40, -6, -26), 6, 4, tipPaint: Ember, steps: 2);
            for (int tooth = 0; tooth < 4; tooth++)
            {
                Use(Ivory, "head");
                Thorn(
                    new(11 + tooth * 1.2f, -6, 69 - tooth * 11),
                    new(0.6f, tooth == 0 ? -15 : -9, 0),
                    tooth == 0 ? 3.6f : 2.8f
                );
                Use(Ivory, "jaw");
                Thorn(new(8.6f + tooth * 1.5f, -15, 64 - tooth * 11), new(0.6f, 8, 0), 2.6f);
            }
        });
        Use(Belly, "jaw")
            .Tube(
                [
                    Cut(-12, 2, 21, 5, 12, Hide),
                    Cut(-16, 32, 16, 3, 9),
                    Cut(-16, 62, 13, 2.5f, 7),
                    Cut(-15, 72, 8, 2, 5),
                ],
                8,
                Vector3.UnitY
            );
        Use(Char).Spike(new(0, -20, 56), new(0, -30, 52), new(0, -34, 38), 5, 5, steps: 2);
        Use(Ember).Ball(new(0, -13, 36), new(10, 3, 26), 6, 2);
        Use(Ember, "head").Ball(new(0, -9, 22), new(15, 7, 20), 6, 2);
    }
}
