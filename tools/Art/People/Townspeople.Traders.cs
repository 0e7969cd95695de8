/*
 * Builds four more figures in the pattern of a face, clothes, measures and poses handed to
 * CreatePerson with a callback that models the parts. Each callback works from the head to the
 * clothes, then to what lies over them, and last to the tool, whose pieces are placed along Z
 * around the "weapon" bone. Many pieces are simple solids that overlap a little so that their
 * joints don't show, which ties their numbers together. Shape also carries state between calls: a
 * piece drawn without With depends on the paint that is current by then, so such calls can't be
 * moved freely.
 */
namespace Orvane.Art.People;

internal static partial class Townspeople
{
    private static Figure CreateSmith()
    {
        var face = new FaceFeatures(Skin: 0xCC8A58, Hair: 0x6A4026, Iris: 0x8A5A2A)
        {
            JawWidth = 1,
            HalfEyeHeight = 0.014f,
            Frown = 0.006f,
            BrowThickness = 0.009f,
            NoseSize = 1.6f,
        };
        var hammer = Pose.Rest.RightHand(0.3f, -0.2f, 0.52f, pitch: -135, yaw: -10);
        // The pose for use doesn't place the right hand as hammer does; it starts from Pose.Rest
        // and swings the right arm, with the trunk bowed by 24.
        return CreatePerson(
            "smith",
            bodyShape: new(Chest: 1.3f, Waist: 1.3f, Hips: 1.12f, Limbs: 1.36f),
            face,
            holdingTool: hammer,
            usingTool: Pose.Rest.BendTrunk(bow: 24, twist: -10, sink: 0.08f).SwingRight(pitch: 5, yaw: -10),
            modeller =>
            {
                modeller.AttachToHead(() =>
                {
                    modeller.Beard(face, length: 0.09f, fullness: 0.022f);
                    modeller.Moustache(face, reach: 0.07f, droop: 0.045f);
                    modeller.Headband(paint: 0x3BA85C, clearance: 0.01f);
                });
                // SimpleClothes is used as it is, with no recoloured copy, so a change to it shows
                // here directly. Passing the skin for the forearms leaves them bare above the
                // cuffs.
                AddClothes(modeller, palette: SimpleClothes, forearms: face.Skin, hands: SimpleClothes.Leather * 0.8f);
                AddApron(modeller, paint: 0x7C4C2C, hem: 0x54301C);
                // The cuff starts at 1.5, halfway down the forearm, as the middle joint is at 1
                // and the end of the limb at 2. Multiplying a paint scales its colour, so 1.3
                // gives a rim lighter than the leather.
                modeller.BothSides(() =>
                    modeller.Cuff(
                        from: 1.5f,
                        flare: 0.022f,
                        paint: SimpleClothes.Leather,
                        rim: SimpleClothes.Leather * 1.3f
                    )
                );
                modeller.AttachTo("weapon", () =>
                {
                    modeller.Shaft(from: -0.12f, to: 0.6f, radius: 0.022f, paint: Palette.Wood);
                    // The head is centred at Z 0.56 and the shaft ends at 0.6, so the shaft stops
                    // inside the head and doesn't show beyond it.
                    modeller.Shape.With(Palette.Iron).Box(new(0, 0, 0.56f), new(0.14f, 0.3f, 0.14f), bevel: 0.022f);
                });
            }
        );
    }

    private static Figure CreateMerchant()
    {
        var face = new FaceFeatures(Skin: 0xC8905E, Hair: 0x30262A, Iris: 0x7A4A22)
        {
            JawWidth = 0.9f,
            HalfEyeHeight = 0.017f,
            Frown = -0.008f,
            BrowThickness = 0.006f,
            NoseSize = 1.5f,
            Smile = 0.01f,
        };
        // Glow is set because the brooch on the turban takes the whole palette: its setting is
        // painted in Trim and its stone in Glow.
        var silks = SimpleClothes with
        {
            Cloth = 0xB87424,
            Under = 0x7A2440,
            Trim = Palette.Gold,
            Glow = Paint.Glowing(rgb: 0x40D8A0, glow: 0.4f),
        };
        var purse = Pose.Rest.RightHand(0.3f, -0.42f, 0.55f, pitch: -85);
        // A waist above about 1.11 pushes the belly out more than the sides, because trunkGirth
        // multiplies the front by Waist * 0.9 once more. At height 1.05 a waist of 1.55 gives
        // 0.105 * 1.395 * 1.55, about 0.227, where a waist of 1 gives 0.105.
        return CreatePerson(
            "merchant",
            bodyShape: new(Chest: 1.1f, Waist: 1.55f, Hips: 1.3f, Limbs: 1.08f),
            face,
            holdingTool: purse,
            usingTool: Pose.Rest.BendTrunk(bow: 12, twist: 0, sink: 0.03f)
                .BothHands(0.6f, -0.2f, 0.65f, pitch: -85, yaw: 30),
            modeller =>
            {
                modeller.AttachToHead(() =>
                {
                    modeller.HairCap(face.Hair, ears: 0.13f);
                    modeller.Moustache(face, reach: 0.095f, droop: -0.02f);
                    // A small beard on the middle line of the chin, drawn as one tuft instead of
                    // by Beard.
                    modeller.Tuft(
                        root: new(0, 0.03f, 0.112f),
                        bend: new(0, -0.01f, 0.13f),
                        tip: new(0, -0.06f, 0.14f),
                        width: 0.026f,
                        outwards: Vector3.UnitZ,
                        paint: face.Hair
                    );
                    modeller
                        .Shape.With(Palette.Ivory)
                        .Ball(
                            centre: new(0, 0.29f, -0.012f),
                            radii: new(0.18f, 0.088f, 0.18f),
                            sides: 10,
                            bands: 5,
                            turn: Turns.Euler(-10)
                        );
                    // The upper part of the turban is centred at Y 0.35, below the top of the
                    // lower part at about 0.29 + 0.088 = 0.378, so it grows out of it. Lowering
                    // the lower part alone would open a gap.
                    modeller
                        .Shape.With(silks.Under)
                        .Ball(
                            centre: new(0, 0.35f, -0.025f),
                            radii: new(0.1f, 0.095f, 0.1f),
                            sides: 8,
                            bands: 3,
                            lowest: 0
                        );
                    // The front of the turban lies near Z -0.012 + 0.18 = 0.168, so 0.17 sets the
                    // brooch on its surface. The feather after it is rooted slightly higher and
                    // behind, at 0.16, where the brooch hides its base.
                    modeller.Brooch(new(0, 0.31f, 0.17f), size: 0.042f, silks);
                    modeller.Tuft(
                        root: new(0, 0.33f, 0.16f),
                        bend: new(0, 0.5f, 0.18f),
                        tip: new(0.02f, 0.53f, 0.04f),
                        width: 0.035f,
                        outwards: Vector3.UnitZ,
                        paint: 0x2E9C94
                    );
                });
                AddClothes(modeller, palette: silks, forearms: silks.Cloth, hands: face.Skin, puff: 0.03f);
                modeller.Lapels(silks.Trim, silks.Under);
                modeller.Skirt(from: 0, to: 360, length: 0.55f, paint: silks.Cloth, hem: silks.Under, flare: 0.16f);
                modeller.Pouch(150, silks.Leather, size: 1.4f);
                modeller.AttachTo("weapon", () =>
                {
                    modeller.Shape.With(0x9A6034).Ball(new(0, 0, -0.15f), new(0.09f, 0.09f, 0.105f));
                    // The neck of the purse names no paint and relies on the one left by the call
                    // before it, so keep the two together. It starts at Z -0.06, inside the bag,
                    // whose top is at -0.15 + 0.105 = -0.045, and widens to 0.045 at its mouth.
                    modeller.Shape.Rod(from: new(0, 0, -0.06f), to: new(0, 0, 0.1f), radius: 0.02f, endRadius: 0.045f);
                });
            }
        );
    }

    private static Figure CreateInnkeeper()
    {
        var face = new FaceFeatures(Skin: 0xEEB894, Hair: 0x7A4628, Iris: 0x9A6A30)
        {
            JawWidth = 0.35f,
            Frown = -0.005f,
            NoseSize = 0.9f,
            Smile = 0.011f,
            HasLashes = true,
        };
        var dress = SimpleClothes with { Under = 0x3C7A4C };
        var tankard = Pose.Rest.RightHand(0.3f, -0.45f, 0.55f, pitch: -88);
        // Bust is added to the front of the chest before Chest scales it: at height 1.28 that is
        // (0.135 + 0.04) * 0.98, about 0.17.
        return CreatePerson(
            "innkeeper",
            bodyShape: new(Chest: 0.98f, Waist: 1.05f, Hips: 1.18f, Limbs: 0.98f, Bust: 0.04f),
            face,
            holdingTool: tankard,
            usingTool: Pose.Rest.BendTrunk(bow: -8, twist: -10, sink: 0.02f).RightHand(0.35f, 0.5f, 0.7f, pitch: -88),
            modeller =>
            {
                modeller.AttachToHead(() =>
                {
                    modeller.HairCap(face.Hair, ears: 0.14f);
                    modeller.BothSides(() => modeller.HairStrand(face, from: 88, to: 48, height: 0.19f, width: 0.05f));
                    modeller.BothSides(() => modeller.HairStrand(face, from: 50, to: 20, height: 0.07f, width: 0.03f));
                    modeller.Shape.With(face.Hair).Ball(new(0, 0.35f, -0.1f), new(0.088f, 0.075f, 0.085f));
                    // The ribbon is a flattened ball round the foot of the bun. Its radius of
                    // 0.092 is just above the bun's 0.088, so a rim of it shows; a bigger bun
                    // needs a bigger ribbon.
                    modeller
                        .Shape.With(0xC83C38)
                        .Ball(
                            centre: new(0, 0.315f, -0.075f),
                            radii: new(0.092f, 0.026f, 0.092f),
                            sides: 8,
                            bands: 3,
                            turn: Turns.Euler(-32)
                        );
                });
                AddClothes(modeller, palette: dress, forearms: face.Skin, hands: face.Skin, puff: 0.028f);
                // TrunkRing is taken from this modeller, so the bodice follows this person's
                // measures. The ring at 1.16 repeats the paint of the one at 1.05: it changes no
                // colour but lets the cloth follow the waist instead of running straight up to
                // 1.25, where the trim begins.
                modeller.WrapAround(
                    modeller.TrunkRing,
                    sides: 12,
                    (At: 1.05f, Clearance: 0.01f, Paint: 0x8C2C30),
                    (At: 1.16f, Clearance: 0.01f, Paint: 0x8C2C30),
                    (At: 1.25f, Clearance: 0.01f, dress.Trim),
                    (At: 1.265f, Clearance: 0.006f, dress.Trim)
                );
                modeller.Skirt(from: 0, to: 360, length: 0.78f, paint: dress.Under, hem: 0x8C2C30, flare: 0.18f);
                // The apron covers the 90 degrees centred on the front. Its layer and wider flare
                // keep it off the dress beneath; without them the two would lie almost in one
                // surface.
                modeller.Skirt(
                    from: 45,
                    to: 135,
                    length: 0.56f,
                    paint: Palette.Ivory,
                    hem: Palette.Ivory * 0.85f,
                    flare: 0.2f,
                    point: 0.06f,
                    layer: 0.024f
                );
                modeller.AttachTo("weapon", () =>
                {
                    // The tankard stands at X -0.1, beside the grip at the origin and not around
                    // it. The foam has to keep the same X.
                    modeller
                        .Shape.With(Palette.Wood * 1.3f)
                        .Rod(
                            from: new(-0.1f, 0, -0.09f),
                            to: new(-0.1f, 0, 0.09f),
                            radius: 0.07f,
                            endRadius: 0.062f,
                            sides: 8
                        );
                    // The foam reaches from Z 0.058 to 0.142 and is wider than the tankard's upper
                    // radius of 0.062, so it covers the rim at 0.09.
                    modeller.Shape.With(0xF8F0DC).Ball(new(-0.1f, 0, 0.1f), new(0.072f, 0.072f, 0.042f));
                });
            }
        );
    }

    private static Figure CreateSage()
    {
        var face = new FaceFeatures(Skin: 0xE8B898, Hair: 0xE0E2EA, Iris: 0x6A9AC8)
        {
            JawWidth = 0.4f,
            HalfEyeHeight = 0.012f,
            Frown = -0.008f,
            BrowThickness = 0.01f,
            NoseSize = 1.7f,
        };
        var robes = SimpleClothes with
        {
            Cloth = 0x483C84,
            Trim = Palette.Gold,
            Glow = Paint.Glowing(rgb: 0xF09830, glow: 0.6f),
        };
        // The chest stoops by 13 and the head is turned back by 11, so the face stays nearly
        // level. The pose for use starts from Pose.Rest and doesn't inherit this stoop.
        var staff = Pose
            .Rest.RightHand(0.4f, -0.3f, 0.6f, pitch: -92)
            .Turn("chest", pitch: 13)
            .Turn("head", pitch: -11);
        return CreatePerson(
            "sage",
            bodyShape: new(Chest: 0.98f, Waist: 1.05f, Hips: 1, Limbs: 0.92f),
            face,
            holdingTool: staff,
            usingTool: Pose.Rest.TurnHead(nod: 10, turn: 0, tilt: 6)
                .LeftHand(0.3f, -0.05f, 0.45f, pitch: -80, yaw: 60)
                .CloseEyes(),
            modeller =>
            {
                modeller.AttachToHead(() =>
                {
                    modeller.Beard(face, length: 0.24f, fullness: 0.024f);
                    modeller.Moustache(face, reach: 0.07f, droop: 0.07f);
                    // Seven strands, at 180, 210 and so on to 360, cover the back half. There is
                    // no HairCap, so the hat has to hide the top of the head.
                    for (int degrees = 180; degrees <= 360; degrees += 30)
                        modeller.HairStrand(face, from: degrees, to: degrees, height: 0, width: 0.06f);
                    // The first step goes outwards almost level, from clearance 0 to 0.034, and
                    // closes the underside of the hat. From there it widens as it rises, with the
                    // trim up to 0.26 and cloth above.
                    modeller.WrapAround(
                        PersonModeller.SkullRing,
                        sides: 12,
                        (At: 0.23f, Clearance: 0, robes.Trim),
                        (At: 0.228f, Clearance: 0.034f, robes.Trim),
                        (At: 0.26f, Clearance: 0.04f, robes.Cloth),
                        (At: 0.31f, Clearance: 0.055f, robes.Cloth),
                        (At: 0.33f, Clearance: 0.09f, robes.Cloth)
                    );
                });
                AddClothes(modeller, palette: robes, forearms: robes.Cloth, hands: face.Skin);
                modeller.Lapels(robes.Trim, Palette.Ivory);
                modeller.Skirt(from: 0, to: 360, length: 0.86f, paint: robes.Cloth, hem: robes.Trim, flare: 0.14f);
                modeller.BothSides(() => modeller.BellSleeve(robes, wristClearance: 0.06f));
                modeller.AttachTo("weapon", () =>
                {
                    modeller.Shaft(from: -1.17f, to: 0.5f, radius: 0.021f, paint: Palette.Wood);
                    // The crook names no paint, so it relies on the wood that the shaft was drawn
                    // with and must follow it. It starts at Z 0.46, 0.04 inside the shaft, rises
                    // towards 0.95 and hooks back down to 0.7.
                    modeller.Shape.Spike(
                        root: new(0, 0, 0.46f),
                        bend: new(0, 0.08f, 0.95f),
                        tip: new(0, -0.2f, 0.7f),
                        width: 0.032f,
                        thickness: 0.032f,
                        front: Vector3.UnitX,
                        steps: 5
                    );
                    // The gem hangs just below the tip of the crook, at Y -0.17 and Z 0.6 against
                    // -0.2 and 0.7, so it has to move whenever the tip does.
                    modeller.Gem(new(0, -0.17f, 0.6f), new(0.05f, 0.05f, 0.08f), robes.Glow);
                });
            }
        );
    }
}
