/*
 * Builds four complete figures, each from a face, a palette copied from SimpleClothes, body
 * measures, two poses and a modelling callback. Face, palette and first pose are locals because
 * CreatePerson takes the face and the pose, while the callback captures the face and the colours.
 * The callbacks share one order: pieces on the head, then AddClothes, then what lies over the
 * clothes, then the tool, laid out along Z around the "weapon" bone. The methods don't call one
 * another and have only SimpleClothes and the static helpers in common, so one figure can be
 * changed alone, but a change to SimpleClothes reaches every colour that a method leaves out.
 */
namespace Orvane.Art.People;

internal static partial class Townspeople
{
    private static Figure CreateCaptain()
    {
        // The three colours are given to the constructor and the rest by initialiser; a feature
        // that isn't named, such as HasLashes here, keeps the default of FaceFeatures.
        var face = new FaceFeatures(Skin: 0xDDA273, Hair: 0x54382A, Iris: 0x5A88B8)
        {
            JawWidth = 0.8f,
            HalfEyeHeight = 0.015f,
            Frown = 0.009f,
            BrowThickness = 0.007f,
            NoseSize = 1.3f,
            Smile = 0,
        };
        // The with expression makes a copy, so SimpleClothes stays as it is for the other figures.
        // Leather and Glow aren't named and keep its values, which is why the gloves below,
        // painted in livery.Leather, follow SimpleClothes.
        var livery = SimpleClothes with
        {
            Cloth = 0x2C54A8,
            Under = 0x2C3044,
            Metal = Palette.Silver,
            Trim = Palette.Gold,
        };
        var spear = Pose.Rest.RightHand(0.5f, -0.5f, 0.42f, pitch: -89);
        // The pose for using the tool starts from Pose.Rest again, not from spear, so nothing set
        // in spear carries over into that chain. It bends the trunk back and places only the left
        // hand.
        return CreatePerson(
            "captain",
            bodyShape: new(Chest: 1.14f, Waist: 1.05f, Hips: 1.03f, Limbs: 1.12f),
            face,
            holdingTool: spear,
            usingTool: Pose.Rest.BendTrunk(bow: -5, twist: 0, sink: 0.01f)
                .LeftHand(0.45f, -0.15f, 0.5f, pitch: -60, yaw: 60),
            modeller =>
            {
                modeller.AttachToHead(() =>
                {
                    // No HairCap is modelled, since the helmet and its neck guard go round the
                    // skull; the moustache gets its colour from the face.
                    modeller.Moustache(face, reach: 0.065f, droop: 0.02f);
                    // The bands run from the inside outwards and up, and each paint holds from its
                    // band to the next. The first step goes from the skull (clearance 0) out to
                    // 0.05 while sinking from 0.21 to 0.2, which makes the dark underside of a
                    // brim; the second comes back in to 0.02 as its gold top; the rest is the
                    // metal bowl. Changing the order of the bands would fold the surface.
                    modeller.WrapAround(
                        PersonModeller.SkullRing,
                        sides: 12,
                        (At: 0.21f, Clearance: 0, livery.Under),
                        (At: 0.2f, Clearance: 0.05f, livery.Trim),
                        (At: 0.228f, Clearance: 0.02f, livery.Metal),
                        (At: 0.282f, Clearance: 0.024f, livery.Metal),
                        (At: 0.31f, Clearance: 0.03f, livery.Metal),
                        (At: 0.33f, Clearance: 0.035f, livery.Metal)
                    );
                    // The neck guard spans 220 degrees, from 160 round the back to 380, and leaves
                    // the 140 degrees centred on 90, the face, open. Its upper edge is at 0.21,
                    // the height where the helmet starts, so the two meet; move one and the other
                    // has to follow.
                    modeller.WrapArc(
                        PersonModeller.SkullRing,
                        sides: 8,
                        from: 160,
                        to: 380,
                        (At: 0.05f, Clearance: 0.055f, livery.Metal),
                        (At: 0.21f, Clearance: 0.02f, livery.Metal)
                    );
                    // Three tufts on the middle line (X is 0) form a crest that falls away to the
                    // back. The roots step back through Z 0.04, 0 and -0.04, while the tips sink
                    // through Y 0.5, 0.35 and 0.2, so each tuft ends behind and below the one
                    // before it.
                    for (int tuft = 0; tuft < 3; tuft++)
                    {
                        modeller.Tuft(
                            root: new(0, 0.34f, 0.04f - tuft * 0.04f),
                            bend: new(0, 0.56f - tuft * 0.05f, -tuft * 0.09f),
                            tip: new(0, 0.5f - tuft * 0.15f, -0.2f - tuft * 0.05f),
                            width: 0.05f,
                            outwards: Vector3.UnitZ,
                            paint: 0xC82830,
                            depth: 1
                        );
                    }
                });
                AddClothes(modeller, palette: livery, forearms: livery.Under, hands: livery.Leather);
                modeller.Breastplate(livery.Metal, livery.Trim);
                // A full turn, 0 to 360, closes the skirt; the herald and the scout use shorter
                // arcs to leave theirs open.
                modeller.Skirt(from: 0, to: 360, length: 0.36f, paint: livery.Cloth, hem: livery.Trim);
                modeller.BothSides(() =>
                    modeller.ShoulderPlate(size: 0.11f, plates: 0, paint: livery.Metal, livery.Trim)
                );
                // Places along a limb run from 0 to 2 with the middle joint at 1, so 1.4 starts
                // the cuff two fifths of the way down the forearm.
                modeller.BothSides(() => modeller.Cuff(from: 1.4f, flare: 0.018f, paint: livery.Metal, livery.Trim));
                modeller.AttachTo("weapon", () =>
                {
                    // The tool lies along Z with the grip at the origin, so this shaft reaches
                    // 1.06 behind the hand and 0.95 in front of it. The gem and the blade are
                    // placed by that front end and must move with it.
                    modeller.Shaft(from: -1.06f, to: 0.95f, radius: 0.019f, paint: Palette.Wood);
                    modeller.Gem(new(0, 0, 0.93f), new(0.04f, 0.07f, 0.05f), livery.Trim);
                    // The blade starts at Z 0.95, exactly where the shaft ends, with a half width
                    // of 0.02 against the shaft's radius of 0.019, so there is no step at the
                    // joint. It widens to 0.06 and closes to a point where the half width is 0.
                    modeller.Blade(
                        livery.Metal,
                        core: Palette.Iron,
                        thickness: 0.012f,
                        (Z: 0.95f, Curve: 0, HalfWidth: 0.02f),
                        (Z: 1.05f, Curve: 0, HalfWidth: 0.06f),
                        (Z: 1.32f, Curve: 0, HalfWidth: 0)
                    );
                });
            }
        );
    }

    private static Figure CreateHerald()
    {
        var face = new FaceFeatures(Skin: 0xF0BE98, Hair: 0xC86A2C, Iris: 0x2EAC84)
        {
            HalfEyeHeight = 0.024f,
            Frown = -0.004f,
            NoseSize = 0.75f,
            Smile = 0.01f,
            HasLashes = true,
        };
        // Metal, Leather and Glow stay those of SimpleClothes.
        var livery = SimpleClothes with { Cloth = 0x2860C0, Under = 0x343C5C, Trim = Palette.Gold };
        var scroll = Pose.Rest.RightHand(0.2f, -0.5f, 0.5f, pitch: -60, yaw: -30);
        return CreatePerson(
            "herald",
            bodyShape: new(Chest: 0.88f, Waist: 0.86f, Hips: 0.95f, Limbs: 0.86f, Bust: 0.012f),
            face,
            holdingTool: scroll,
            usingTool: Pose.Rest.BendTrunk(bow: -6, twist: -12, sink: 0.02f)
                .RightHand(0.6f, 0.5f, 0.55f, pitch: -70, yaw: 30),
            modeller =>
            {
                modeller.AttachToHead(() =>
                {
                    modeller.HairCap(face.Hair, ears: 0.1f);
                    // The fringe is uneven on purpose of shape: these strands aren't inside
                    // BothSides, and their angles don't mirror about 90. The first two overlap
                    // between 100 and 105 degrees, so no gap opens between them.
                    modeller.HairStrand(face, from: 70, to: 105, height: 0.185f, width: 0.05f);
                    modeller.HairStrand(face, from: 100, to: 138, height: 0.17f, width: 0.045f);
                    modeller.HairStrand(face, from: 62, to: 52, height: 0.18f);
                    // Eleven strands go round the sides and back, at 160, 182 and so on up to 380.
                    // The span of 220 is ten steps of 22, so the last one lands on the end; with a
                    // step that doesn't divide it, the hair would stop short on one side. From and
                    // to are equal, so a strand hangs without sweeping sideways.
                    for (int degrees = 160; degrees <= 380; degrees += 22)
                    {
                        modeller.HairStrand(
                            face,
                            from: degrees,
                            to: degrees,
                            height: -0.02f,
                            width: 0.06f,
                            stand: 0.025f
                        );
                    }
                    modeller.Tuft(
                        root: new(-0.13f, 0.27f, 0.07f),
                        bend: new(-0.18f, 0.4f, 0.05f),
                        tip: new(-0.26f, 0.44f, -0.04f),
                        width: 0.04f,
                        outwards: Vector3.UnitZ,
                        paint: Palette.Ivory,
                        depth: 0.3f
                    );
                    // The gem shares X and Y with the root of the feather and sits 0.015 further
                    // forward, so it covers the place where the feather begins.
                    modeller.Gem(new(-0.13f, 0.27f, 0.085f), new(0.03f), livery.Trim);
                });
                AddClothes(modeller, palette: livery, forearms: livery.Cloth, hands: face.Skin, puff: 0.026f);
                modeller.Lapels(Palette.Ivory, livery.Cloth * 0.6f);
                modeller.ChestBrooch(livery, clearance: 0.012f, size: 0.04f, height: 1.36f);
                // The arc runs from 92 to 448, which is 356 degrees, and leaves a slit of 4
                // degrees centred on 90, the front.
                modeller.Skirt(
                    from: 92,
                    to: 448,
                    length: 0.4f,
                    paint: livery.Cloth,
                    hem: livery.Trim,
                    flare: 0.28f,
                    point: 0.1f
                );
                modeller.AttachTo("weapon", () =>
                {
                    modeller.Shaft(from: -0.14f, to: 0.26f, radius: 0.036f, paint: Palette.Ivory);
                    // The ribbon's radius of 0.041 is larger than the scroll's 0.036; at an equal
                    // radius the two surfaces would coincide.
                    modeller.Shaft(from: 0.1f, to: 0.14f, radius: 0.041f, paint: 0xC82830);
                });
            }
        );
    }

    private static Figure CreateScout()
    {
        var face = new FaceFeatures(Skin: 0xD8A070, Hair: 0xB88A3C, Iris: 0x4C8A3C)
        {
            JawWidth = 0.4f,
            HalfEyeHeight = 0.02f,
            NoseSize = 0.9f,
            Smile = 0.009f,
            HasLashes = true,
        };
        // Trim isn't named, so the rims of the cuffs below take theirs from SimpleClothes.
        var greens = SimpleClothes with { Cloth = 0x3C7A3A, Under = 0x5A4630 };
        var staff = Pose.Rest.RightHand(0.45f, -0.45f, 0.5f, pitch: -90);
        return CreatePerson(
            "scout",
            bodyShape: new(Chest: 0.94f, Waist: 0.9f, Hips: 0.98f, Limbs: 0.92f, Bust: 0.015f),
            face,
            holdingTool: staff,
            usingTool: Pose.Rest.BendTrunk(bow: -4, twist: 14, sink: 0.02f)
                .LeftHand(0.2f, 0.45f, 0.5f, pitch: -150, yaw: 40),
            modeller =>
            {
                modeller.AttachToHead(() =>
                {
                    modeller.HairCap(face.Hair, ears: 0.12f);
                    modeller.BothSides(() => modeller.HairStrand(face, from: 84, to: 52, height: 0.18f, width: 0.045f));
                    // A single tuft on the middle line makes the ponytail: it starts at the back
                    // of the head, swings out to Z -0.24 and drops to Y -0.16.
                    modeller.Tuft(
                        root: new(0, 0.2f, -0.13f),
                        bend: new(0, 0.08f, -0.24f),
                        tip: new(0, -0.16f, -0.2f),
                        width: 0.05f,
                        outwards: Vector3.UnitX,
                        paint: face.Hair
                    );
                    modeller
                        .Shape.With(greens.Leather)
                        .Ball(
                            centre: new(0, 0.275f, 0),
                            radii: new(0.25f, 0.022f, 0.26f),
                            sides: 12,
                            bands: 3,
                            turn: Turns.Euler(-8)
                        );
                    // The crown's centre, at Y 0.28, lies within the thickness of the brim, which
                    // reaches from about 0.253 to 0.297, so the two pieces interlock without a
                    // gap. Raise both together.
                    modeller
                        .Shape.With(greens.Cloth)
                        .Ball(
                            centre: new(0, 0.28f, -0.01f),
                            radii: new(0.15f, 0.13f, 0.155f),
                            sides: 10,
                            bands: 3,
                            lowest: 0
                        );
                    modeller.Tuft(
                        root: new(0.13f, 0.31f, 0.04f),
                        bend: new(0.19f, 0.46f, -0.02f),
                        tip: new(0.2f, 0.5f, -0.2f),
                        width: 0.04f,
                        outwards: Vector3.UnitZ,
                        paint: 0xD8482C,
                        depth: 0.3f
                    );
                });
                AddClothes(modeller, palette: greens, forearms: Palette.Ivory, hands: greens.Leather);
                modeller.Lapels(greens.Leather * 1.3f, Palette.Ivory);
                // The arc of 340 degrees leaves 20 degrees open around 90, from 80 to 100, a wider
                // opening than the herald's.
                modeller.Skirt(
                    from: 100,
                    to: 440,
                    length: 0.34f,
                    paint: greens.Cloth,
                    hem: greens.Cloth * 0.7f,
                    flare: 0.22f
                );
                modeller.Pouch(150, greens.Leather, size: 1.2f);
                modeller.BothSides(() => modeller.Cuff(from: 1.4f, flare: 0.018f, paint: greens.Leather, greens.Trim));
                modeller.AttachTo("weapon", () =>
                {
                    modeller.Shaft(from: -1.05f, to: 0.6f, radius: 0.019f, paint: Palette.Wood * 1.2f);
                    modeller.Shaft(from: 0.4f, to: 0.48f, radius: 0.026f, paint: 0xD8482C);
                });
            }
        );
    }

    private static Figure CreateWarden()
    {
        var face = new FaceFeatures(Skin: 0x9A6848, Hair: 0x20202C, Iris: 0xB070F0)
        {
            JawWidth = 0.7f,
            HalfEyeHeight = 0.015f,
            Frown = 0.008f,
            BrowThickness = 0.007f,
            Smile = 0,
        };
        // Metal and Leather stay those of SimpleClothes. Glow is set for the head of the key, the
        // one piece here that names it.
        var mail = SimpleClothes with
        {
            Cloth = 0x6A2470,
            Under = 0x24202E,
            Trim = Palette.Silver,
            Glow = Paint.Glowing(rgb: 0xA050F0, glow: 0.7f),
        };
        var key = Pose.Rest.RightHand(0.45f, -0.4f, 0.5f, pitch: -90);
        return CreatePerson(
            "warden",
            bodyShape: new(Chest: 1.18f, Waist: 1.05f, Hips: 1.05f, Limbs: 1.1f),
            face,
            holdingTool: key,
            usingTool: Pose.Rest.BendTrunk(bow: -6, twist: 0, sink: 0.02f).RightHand(0.4f, 0.3f, 0.6f, pitch: -90),
            modeller =>
            {
                modeller.AttachToHead(() =>
                {
                    modeller.HairCap(face.Hair, ears: 0.1f);
                    modeller.Beard(face, length: 0.06f, fullness: 0.016f);
                    modeller.Headband(mail.Trim, clearance: 0.024f);
                    // Modelled for one side with a positive X and mirrored for the other, so a
                    // horn is edited once.
                    modeller.BothSides(() =>
                        modeller.Tuft(
                            root: new(0.12f, 0.25f, 0.03f),
                            bend: new(0.24f, 0.3f, 0.03f),
                            tip: new(0.2f, 0.48f, -0.02f),
                            width: 0.035f,
                            outwards: Vector3.UnitZ,
                            paint: Palette.Ivory
                        )
                    );
                });
                AddClothes(modeller, palette: mail, forearms: mail.Under, hands: mail.Under);
                modeller.Breastplate(mail.Metal, mail.Trim);
                modeller.Skirt(from: 0, to: 360, length: 0.8f, paint: mail.Cloth, hem: mail.Trim, flare: 0.15f);
                modeller.BothSides(() => modeller.ShoulderPlate(size: 0.13f, plates: 0, paint: mail.Metal, mail.Trim));
                modeller.AttachTo("weapon", () =>
                {
                    modeller.Shaft(from: -1.1f, to: 0.7f, radius: 0.022f, paint: Palette.Iron);
                    // The gem's centre lies 0.12 beyond the end of the shaft; its length of 0.15
                    // from the middle brings its lower point to 0.67, just inside the shaft's end
                    // at 0.7.
                    modeller.Gem(new(0, 0, 0.82f), new(0.08f, 0.08f, 0.15f), mail.Glow);
                    // Both prongs start on the middle line at Z 0.62, inside the shaft, whose
                    // radius of 0.022 hides their root of 0.02. Mirroring then spreads them to X
                    // 0.14 and -0.14 on either side of the gem.
                    modeller.BothSides(() =>
                        modeller
                            .Shape.With(mail.Trim)
                            .Rod(from: new(0, 0, 0.62f), to: new(0.14f, 0, 0.86f), radius: 0.02f, endRadius: 0.006f)
                    );
                });
            }
        );
    }
}
