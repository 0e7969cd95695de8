namespace Orvane.Art.People;

/// <summary>Those who keep the town going. Each has a trade in the right hand, and greets with the left.</summary>
internal static class Townspeople
{
    private static readonly Palette Homespun = new(
        Palette.Ivory,
        0x4A4038,
        Palette.Iron,
        Palette.Bronze,
        0x64402A,
        Palette.Bronze
    );

    public static IEnumerable<Func<Figure>> All => [Smith, Merchant, Captain, Innkeeper, Sage, Herald, Scout, Warden];

    private static Figure Smith()
    {
        var face = new Features(0xCC8A58, 0x6A4026, 0x8A5A2A)
        {
            Jaw = 1,
            Eyes = 0.014f,
            Frown = 0.006f,
            Brows = 0.009f,
            Nose = 1.6f,
        };
        var hammer = Pose.Rest.Right(0.3f, -0.2f, 0.52f, -135, -10);
        return Person(
            "smith",
            new(1.3f, 1.3f, 1.12f, 1.36f),
            face,
            hammer,
            Pose.Rest.Trunk(24, -10, 0.08f).Cut(5, -10),
            tailor =>
            {
                tailor.OnHead(() =>
                {
                    tailor.Beard(face, 0.09f, 0.022f);
                    tailor.Moustache(face, 0.07f, 0.045f);
                    tailor.Headband(0x3BA85C, ease: 0.01f);
                });
                Clothe(tailor, Homespun, face.Skin, Homespun.Leather * 0.8f);
                Apron(tailor, 0x7C4C2C, 0x54301C);
                tailor.Both(() => tailor.Cuff(1.5f, 0.022f, Homespun.Leather, Homespun.Leather * 1.3f));
                tailor.On("weapon", () =>
                {
                    tailor.Shaft(-0.12f, 0.6f, 0.022f, Palette.Wood);
                    tailor.Shape.With(Palette.Iron).Box(new(0, 0, 0.56f), new(0.14f, 0.3f, 0.14f), bevel: 0.022f);
                });
            }
        );
    }

    private static Figure Merchant()
    {
        var face = new Features(0xC8905E, 0x30262A, 0x7A4A22)
        {
            Jaw = 0.9f,
            Eyes = 0.017f,
            Frown = -0.008f,
            Brows = 0.006f,
            Nose = 1.5f,
            Smile = 0.01f,
        };
        var silks = Homespun with
        {
            Cloth = 0xB87424,
            Under = 0x7A2440,
            Trim = Palette.Gold,
            Glow = Paint.Glowing(0x40D8A0, 0.4f),
        };
        var purse = Pose.Rest.Right(0.3f, -0.42f, 0.55f, -85);
        return Person(
            "merchant",
            new(1.1f, 1.55f, 1.3f, 1.08f),
            face,
            purse,
            Pose.Rest.Trunk(12, 0, 0.03f).Arms(0.6f, -0.2f, 0.65f, -85, 30),
            tailor =>
            {
                tailor.OnHead(() =>
                {
                    tailor.HairCap(face.Hair, ears: 0.13f);
                    tailor.Moustache(face, 0.095f, -0.02f);
                    tailor.Lock(
                        new(0, 0.03f, 0.112f),
                        new(0, -0.01f, 0.13f),
                        new(0, -0.06f, 0.14f),
                        0.026f,
                        Vector3.UnitZ,
                        face.Hair
                    );
                    tailor
                        .Shape.With(Palette.Ivory)
                        .Ball(new(0, 0.29f, -0.012f), new(0.18f, 0.088f, 0.18f), 10, 5, Turns.Euler(-10));
                    tailor
                        .Shape.With(silks.Under)
                        .Ball(new(0, 0.35f, -0.025f), new(0.1f, 0.095f, 0.1f), 8, 3, lowest: 0);
                    tailor.Brooch(new(0, 0.31f, 0.17f), 0.042f, silks);
                    tailor.Lock(
                        new(0, 0.33f, 0.16f),
                        new(0, 0.5f, 0.18f),
                        new(0.02f, 0.53f, 0.04f),
                        0.035f,
                        Vector3.UnitZ,
                        0x2E9C94
                    );
                });
                Clothe(tailor, silks, silks.Cloth, face.Skin, 0.03f);
                tailor.Lapels(silks.Trim, silks.Under);
                tailor.Skirt(0, 360, 0.55f, silks.Cloth, silks.Under, 0.16f);
                tailor.Pouch(150, silks.Leather, 1.4f);
                tailor.On("weapon", () =>
                {
                    tailor.Shape.With(0x9A6034).Ball(new(0, 0, -0.15f), new(0.09f, 0.09f, 0.105f));
                    tailor.Shape.Rod(new(0, 0, -0.06f), new(0, 0, 0.1f), 0.02f, 0.045f);
                });
            }
        );
    }

    private static Figure Captain()
    {
        var face = new Features(0xDDA273, 0x54382A, 0x5A88B8)
        {
            Jaw = 0.8f,
            Eyes = 0.015f,
            Frown = 0.009f,
            Brows = 0.007f,
            Nose = 1.3f,
            Smile = 0,
        };
        var livery = Homespun with { Cloth = 0x2C54A8, Under = 0x2C3044, Metal = Palette.Silver, Trim = Palette.Gold };
        var spear = Pose.Rest.Right(0.5f, -0.5f, 0.42f, -89);
        return Person(
            "captain",
            new(1.14f, 1.05f, 1.03f, 1.12f),
            face,
            spear,
            Pose.Rest.Trunk(-5, 0, 0.01f).Left(0.45f, -0.15f, 0.5f, -60, 60),
            tailor =>
            {
                tailor.OnHead(() =>
                {
                    tailor.Moustache(face, 0.065f, 0.02f);
                    tailor.Wrap(
                        Tailor.Skull,
                        12,
                        (0.21f, 0, livery.Under),
                        (0.2f, 0.05f, livery.Trim),
                        (0.228f, 0.02f, livery.Metal),
                        (0.282f, 0.024f, livery.Metal),
                        (0.31f, 0.03f, livery.Metal),
                        (0.33f, 0.035f, livery.Metal)
                    );
                    tailor.WrapArc(
                        Tailor.Skull,
                        8,
                        160,
                        380,
                        (0.05f, 0.055f, livery.Metal),
                        (0.21f, 0.02f, livery.Metal)
                    );
                    for (int tuft = 0; tuft < 3; tuft++)
                    {
                        tailor.Lock(
                            new(0, 0.34f, 0.04f - tuft * 0.04f),
                            new(0, 0.56f - tuft * 0.05f, -tuft * 0.09f),
                            new(0, 0.5f - tuft * 0.15f, -0.2f - tuft * 0.05f),
                            0.05f,
                            Vector3.UnitZ,
                            0xC82830,
                            depth: 1
                        );
                    }
                });
                Clothe(tailor, livery, livery.Under, livery.Leather);
                tailor.Breastplate(livery.Metal, livery.Trim);
                tailor.Skirt(0, 360, 0.36f, livery.Cloth, livery.Trim);
                tailor.Both(() => tailor.Pauldron(0.11f, 0, livery.Metal, livery.Trim));
                tailor.Both(() => tailor.Cuff(1.4f, 0.018f, livery.Metal, livery.Trim));
                tailor.On("weapon", () =>
                {
                    tailor.Shaft(-1.06f, 0.95f, 0.019f, Palette.Wood);
                    tailor.Gem(new(0, 0, 0.93f), new(0.04f, 0.07f, 0.05f), livery.Trim);
                    tailor.Blade(
                        livery.Metal,
                        Palette.Iron,
                        0.012f,
                        (0.95f, 0, 0.02f),
                        (1.05f, 0, 0.06f),
                        (1.32f, 0, 0)
                    );
                });
            }
        );
    }

    private static Figure Innkeeper()
    {
        var face = new Features(0xEEB894, 0x7A4628, 0x9A6A30)
        {
            Jaw = 0.35f,
            Frown = -0.005f,
            Nose = 0.9f,
            Smile = 0.011f,
            Lashes = true,
        };
        var dress = Homespun with { Under = 0x3C7A4C };
        var tankard = Pose.Rest.Right(0.3f, -0.45f, 0.55f, -88);
        return Person(
            "innkeeper",
            new(0.98f, 1.05f, 1.18f, 0.98f, 0.04f),
            face,
            tankard,
            Pose.Rest.Trunk(-8, -10, 0.02f).Right(0.35f, 0.5f, 0.7f, -88),
            tailor =>
            {
                tailor.OnHead(() =>
                {
                    tailor.HairCap(face.Hair, ears: 0.14f);
                    tailor.Both(() => tailor.Strand(face, 88, 48, 0.19f, 0.05f));
                    tailor.Both(() => tailor.Strand(face, 50, 20, 0.07f, 0.03f));
                    tailor.Shape.With(face.Hair).Ball(new(0, 0.35f, -0.1f), new(0.088f, 0.075f, 0.085f));
                    tailor
                        .Shape.With(0xC83C38)
                        .Ball(new(0, 0.315f, -0.075f), new(0.092f, 0.026f, 0.092f), 8, 3, Turns.Euler(-32));
                });
                Clothe(tailor, dress, face.Skin, face.Skin, 0.028f);
                tailor.Wrap(
                    tailor.Trunk,
                    12,
                    (1.05f, 0.01f, 0x8C2C30),
                    (1.16f, 0.01f, 0x8C2C30),
                    (1.25f, 0.01f, dress.Trim),
                    (1.265f, 0.006f, dress.Trim)
                );
                tailor.Skirt(0, 360, 0.78f, dress.Under, 0x8C2C30, 0.18f);
                tailor.Skirt(45, 135, 0.56f, Palette.Ivory, Palette.Ivory * 0.85f, 0.2f, 0.06f, 0.024f);
                tailor.On("weapon", () =>
                {
                    tailor
                        .Shape.With(Palette.Wood * 1.3f)
                        .Rod(new(-0.1f, 0, -0.09f), new(-0.1f, 0, 0.09f), 0.07f, 0.062f, 8);
                    tailor.Shape.With(0xF8F0DC).Ball(new(-0.1f, 0, 0.1f), new(0.072f, 0.072f, 0.042f));
                });
            }
        );
    }

    private static Figure Sage()
    {
        var face = new Features(0xE8B898, 0xE0E2EA, 0x6A9AC8)
        {
            Jaw = 0.4f,
            Eyes = 0.012f,
            Frown = -0.008f,
            Brows = 0.01f,
            Nose = 1.7f,
        };
        var robes = Homespun with { Cloth = 0x483C84, Trim = Palette.Gold, Glow = Paint.Glowing(0xF09830, 0.6f) };
        var staff = Pose.Rest.Right(0.4f, -0.3f, 0.6f, -92).Turn("chest", 13).Turn("head", -11);
        return Person(
            "sage",
            new(0.98f, 1.05f, 1, 0.92f),
            face,
            staff,
            Pose.Rest.Head(10, 0, 6).Left(0.3f, -0.05f, 0.45f, -80, 60).EyesShut(),
            tailor =>
            {
                tailor.OnHead(() =>
                {
                    tailor.Beard(face, 0.24f, 0.024f);
                    tailor.Moustache(face, 0.07f, 0.07f);
                    for (int degrees = 180; degrees <= 360; degrees += 30)
                        tailor.Strand(face, degrees, degrees, 0, 0.06f);
                    tailor.Wrap(
                        Tailor.Skull,
                        12,
                        (0.23f, 0, robes.Trim),
                        (0.228f, 0.034f, robes.Trim),
                        (0.26f, 0.04f, robes.Cloth),
                        (0.31f, 0.055f, robes.Cloth),
                        (0.33f, 0.09f, robes.Cloth)
                    );
                });
                Clothe(tailor, robes, robes.Cloth, face.Skin);
                tailor.Lapels(robes.Trim, Palette.Ivory);
                tailor.Skirt(0, 360, 0.86f, robes.Cloth, robes.Trim, 0.14f);
                tailor.Both(() => tailor.BellSleeve(robes, 0.06f));
                tailor.On("weapon", () =>
                {
                    tailor.Shaft(-1.17f, 0.5f, 0.021f, Palette.Wood);
                    tailor.Shape.Spike(
                        new(0, 0, 0.46f),
                        new(0, 0.08f, 0.95f),
                        new(0, -0.2f, 0.7f),
                        0.032f,
                        0.032f,
                        Vector3.UnitX,
                        steps: 5
                    );
                    tailor.Gem(new(0, -0.17f, 0.6f), new(0.05f, 0.05f, 0.08f), robes.Glow);
                });
            }
        );
    }

    private static Figure Herald()
    {
        var face = new Features(0xF0BE98, 0xC86A2C, 0x2EAC84)
        {
            Eyes = 0.024f,
            Frown = -0.004f,
            Nose = 0.75f,
            Smile = 0.01f,
            Lashes = true,
        };
        var livery = Homespun with { Cloth = 0x2860C0, Under = 0x343C5C, Trim = Palette.Gold };
        var scroll = Pose.Rest.Right(0.2f, -0.5f, 0.5f, -60, -30);
        return Person(
            "herald",
            new(0.88f, 0.86f, 0.95f, 0.86f, 0.012f),
            face,
            scroll,
            Pose.Rest.Trunk(-6, -12, 0.02f).Right(0.6f, 0.5f, 0.55f, -70, 30),
            tailor =>
            {
                tailor.OnHead(() =>
                {
                    tailor.HairCap(face.Hair, ears: 0.1f);
                    tailor.Strand(face, 70, 105, 0.185f, 0.05f);
                    tailor.Strand(face, 100, 138, 0.17f, 0.045f);
                    tailor.Strand(face, 62, 52, 0.18f);
                    for (int degrees = 160; degrees <= 380; degrees += 22)
                        tailor.Strand(face, degrees, degrees, -0.02f, 0.06f, 0.025f);
                    tailor.Lock(
                        new(-0.13f, 0.27f, 0.07f),
                        new(-0.18f, 0.4f, 0.05f),
                        new(-0.26f, 0.44f, -0.04f),
                        0.04f,
                        Vector3.UnitZ,
                        Palette.Ivory,
                        depth: 0.3f
                    );
                    tailor.Gem(new(-0.13f, 0.27f, 0.085f), new(0.03f), livery.Trim);
                });
                Clothe(tailor, livery, livery.Cloth, face.Skin, 0.026f);
                tailor.Lapels(Palette.Ivory, livery.Cloth * 0.6f);
                tailor.ChestBrooch(livery, 0.012f, 0.04f, 1.36f);
                tailor.Skirt(92, 448, 0.4f, livery.Cloth, livery.Trim, 0.28f, 0.1f);
                tailor.On("weapon", () =>
                {
                    tailor.Shaft(-0.14f, 0.26f, 0.036f, Palette.Ivory);
                    tailor.Shaft(0.1f, 0.14f, 0.041f, 0xC82830);
                });
            }
        );
    }

    private static Figure Scout()
    {
        var face = new Features(0xD8A070, 0xB88A3C, 0x4C8A3C)
        {
            Jaw = 0.4f,
            Eyes = 0.02f,
            Nose = 0.9f,
            Smile = 0.009f,
            Lashes = true,
        };
        var greens = Homespun with { Cloth = 0x3C7A3A, Under = 0x5A4630 };
        var staff = Pose.Rest.Right(0.45f, -0.45f, 0.5f, -90);
        return Person(
            "scout",
            new(0.94f, 0.9f, 0.98f, 0.92f, 0.015f),
            face,
            staff,
            Pose.Rest.Trunk(-4, 14, 0.02f).Left(0.2f, 0.45f, 0.5f, -150, 40),
            tailor =>
            {
                tailor.OnHead(() =>
                {
                    tailor.HairCap(face.Hair, ears: 0.12f);
                    tailor.Both(() => tailor.Strand(face, 84, 52, 0.18f, 0.045f));
                    tailor.Lock(
                        new(0, 0.2f, -0.13f),
                        new(0, 0.08f, -0.24f),
                        new(0, -0.16f, -0.2f),
                        0.05f,
                        Vector3.UnitX,
                        face.Hair
                    );
                    tailor
                        .Shape.With(greens.Leather)
                        .Ball(new(0, 0.275f, 0), new(0.25f, 0.022f, 0.26f), 12, 3, Turns.Euler(-8));
                    tailor
                        .Shape.With(greens.Cloth)
                        .Ball(new(0, 0.28f, -0.01f), new(0.15f, 0.13f, 0.155f), 10, 3, lowest: 0);
                    tailor.Lock(
                        new(0.13f, 0.31f, 0.04f),
                        new(0.19f, 0.46f, -0.02f),
                        new(0.2f, 0.5f, -0.2f),
                        0.04f,
                        Vector3.UnitZ,
                        0xD8482C,
                        depth: 0.3f
                    );
                });
                Clothe(tailor, greens, Palette.Ivory, greens.Leather);
                tailor.Lapels(greens.Leather * 1.3f, Palette.Ivory);
                tailor.Skirt(100, 440, 0.34f, greens.Cloth, greens.Cloth * 0.7f, 0.22f);
                tailor.Pouch(150, greens.Leather, 1.2f);
                tailor.Both(() => tailor.Cuff(1.4f, 0.018f, greens.Leather, greens.Trim));
                tailor.On("weapon", () =>
                {
                    tailor.Shaft(-1.05f, 0.6f, 0.019f, Palette.Wood * 1.2f);
                    tailor.Shaft(0.4f, 0.48f, 0.026f, 0xD8482C);
                });
            }
        );
    }

    private static Figure Warden()
    {
        var face = new Features(0x9A6848, 0x20202C, 0xB070F0)
        {
            Jaw = 0.7f,
            Eyes = 0.015f,
            Frown = 0.008f,
            Brows = 0.007f,
            Smile = 0,
        };
        var mail = Homespun with
        {
            Cloth = 0x6A2470,
            Under = 0x24202E,
            Trim = Palette.Silver,
            Glow = Paint.Glowing(0xA050F0, 0.7f),
        };
        var key = Pose.Rest.Right(0.45f, -0.4f, 0.5f, -90);
        return Person(
            "warden",
            new(1.18f, 1.05f, 1.05f, 1.1f),
            face,
            key,
            Pose.Rest.Trunk(-6, 0, 0.02f).Right(0.4f, 0.3f, 0.6f, -90),
            tailor =>
            {
                tailor.OnHead(() =>
                {
                    tailor.HairCap(face.Hair, ears: 0.1f);
                    tailor.Beard(face, 0.06f, 0.016f);
                    tailor.Headband(mail.Trim, ease: 0.024f);
                    tailor.Both(() =>
                        tailor.Lock(
                            new(0.12f, 0.25f, 0.03f),
                            new(0.24f, 0.3f, 0.03f),
                            new(0.2f, 0.48f, -0.02f),
                            0.035f,
                            Vector3.UnitZ,
                            Palette.Ivory
                        )
                    );
                });
                Clothe(tailor, mail, mail.Under, mail.Under);
                tailor.Breastplate(mail.Metal, mail.Trim);
                tailor.Skirt(0, 360, 0.8f, mail.Cloth, mail.Trim, 0.15f);
                tailor.Both(() => tailor.Pauldron(0.13f, 0, mail.Metal, mail.Trim));
                tailor.On("weapon", () =>
                {
                    tailor.Shaft(-1.1f, 0.7f, 0.022f, Palette.Iron);
                    tailor.Gem(new(0, 0, 0.82f), new(0.08f, 0.08f, 0.15f), mail.Glow);
                    tailor.Both(() =>
                        tailor.Shape.With(mail.Trim).Rod(new(0, 0, 0.62f), new(0.14f, 0, 0.86f), 0.02f, 0.006f)
                    );
                });
            }
        );
    }

    private static void Clothe(Tailor tailor, Palette palette, Paint forearms, Paint hands, float puff = 0.012f)
    {
        tailor.Tunic(palette.Cloth, palette.Under, palette.Cloth * 0.8f);
        tailor.Sleeves(palette.Cloth, forearms, puff);
        tailor.Trousers(palette.Under, puff * 0.5f);
        tailor.Belt(palette);
        tailor.Fist(hands);
        tailor.OpenHand(hands);
        tailor.Both(() => tailor.Boot(1.3f, palette.Leather, palette.Leather * 1.3f, palette.Leather * 0.8f, 0.018f));
    }

    private static void Apron(Tailor tailor, Paint paint, Paint hem)
    {
        tailor.Patch(paint, 0.012f, 4, 1.35f, 1.03f, (u, v) => 90 + (u * 2 - 1) * float.Lerp(30, 52, v));
        tailor.Both(() => tailor.Patch(hem, 0.015f, 1, 1.45f, 1.33f, (u, v) => float.Lerp(48, 60, v) + u * 12));
        tailor.Skirt(25, 155, 0.56f, paint, hem, 0.2f, layer: 0.008f);
    }

    /// <param name="carry">How the tool of the trade is held.</param>
    /// <param name="trade">What is done with it for a customer.</param>
    private static Figure Person(
        string name,
        Physique physique,
        Features face,
        Pose carry,
        Pose trade,
        Action<Tailor> dress
    )
    {
        var figure = new Figure($"npc_{name}", physique.MakeSkeleton()) { ShadowRadius = 0.55f };
        var tailor = new Tailor(figure.Body, figure.Skeleton, physique);
        tailor.Head(face, figure.Decals);
        dress(tailor);
        Tailor.Weather(figure);

        var stance = Poses.Upright.With(carry);
        var bearing = new Bearing(stance, carry);
        var seated = Bearing.Seated(carry.Left(0.1f, -0.72f, 0.5f));
        var halfRaised = stance.Left(-0.3f, -0.3f, 0.45f, -90, -45);
        Pose Waving(float outwards) =>
            stance
                .Head(0, -6, 6)
                .Left(-0.46f - outwards * 0.13f, 0.16f, 0.26f, -175 - outwards * 14, -90)
                .Swivel("hand_l", 35);
        figure.Motions.AddRange(
            Bearing.Breathing("idle", stance),
            bearing.Walk("move"),
            bearing.Run("dash"),
            new Motion("emote", stance)
                .Key(0.2f, halfRaised)
                .Key(0.4f, Waving(1))
                .Key(0.6f, Waving(-1))
                .Key(0.8f, Waving(1))
                .Key(1, Waving(-1))
                .Key(1.2f, Waving(0.6f))
                .Key(1.45f, halfRaised)
                .Key(1.75f, stance)
                .Event(0.3f, "Speech()"),
            Bearing.Gesture("ui_action", stance, stance.Trunk(6, 8, 0.04f), stance.With(trade), 0.8f),
            Bearing.Breathing("ui_sit", seated),
            Bearing.Gesture("ui_sit_action", seated, seated.Head(6, 20), seated.Head(0, -25), 0.6f),
            new Motion("spawn", stance.Trunk(25, 0, 0.2f)).Key(0.5f, stance, Ease.Snap),
            new Motion("dodge", stance)
                .Key(0.15f, stance.Trunk(40, 20, 0.3f).Head(30).Left(0, 0.6f, 0.5f, -130).EyesShut(), Ease.Out)
                .Key(0.65f, stance),
            bearing
                .Blow(
                    "attack",
                    0.3f,
                    stance.Trunk(-10, 35, 0.04f).Right(0.5f, 0.6f, 0.2f, -120),
                    stance.Trunk(14, -10, 0.08f).Cut(-50, 0),
                    stance.Trunk(24, -25, 0.1f).Cut(-15, -10),
                    0.35f
                )
                .Swishing("swing_1"),
            bearing.Walk("ui_enter", 2),
            bearing.Flinch(),
            bearing.Die(),
            bearing.Die().Ended("dead")
        );
        figure.Motions.AddRange(bearing.Mishaps());
        return figure;
    }
}
