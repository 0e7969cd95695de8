/*
 * Builds the look of one hero: his hair, his weapon and gear in three tiers, and the colours and
 * proportions they share. HeroFigure drives it: it reads the properties, adds the hair to the body
 * once, and calls the other Add methods with a new modeller, a tier from 1 to 3 and a palette. The
 * tier chooses the shape and the palette gives colours, so AddWeapon also serves the costume
 * weapons. AddHelmet runs attached to the head. AddShoulder, AddGauntlet and AddShoe run inside
 * BothSides and model one side, while AddArmour and AddHelmet mirror their own details.
 */
namespace Orvane.Art.People;

/// <summary>The warrior, whose sword is as long as he is tall.</summary>
internal sealed partial class Burster : HeroFigure
{
    /// <summary>
    /// Edges the side skirts, shoulder plates, cuffs and boots of tier 2, and makes its scarf. It
    /// doesn't come from the palette, so it stays the same when the palette is dyed.
    /// </summary>
    private static readonly Paint Fur = 0xB8AC98;

    /// <summary>
    /// Also completes the path of the cutscene that HeroFigure starts in "skill_9", here
    /// ancient_burster, so a new name needs a cutscene to match.
    /// </summary>
    protected override string Name => "burster";

    protected override BodyShape BodyShape { get; } = new(Chest: 1.26f, Waist: 1.12f, Hips: 1.08f, Limbs: 1.25f);

    /// <summary>
    /// FacePainter turns Frown into the slant of the brows: 0.012 lowers their inner ends by 12 mm
    /// and lifts the outer ends by 0.4 * 12 = 4.8 mm. Hair also colours the beard and the locks,
    /// and Skin the bare arms of tier 2.
    /// </summary>
    protected override FaceFeatures Face { get; } =
        new(Skin: 0xD89C78, Hair: 0xA87438, Iris: 0x3C96E8)
        {
            JawWidth = 1,
            HalfEyeHeight = 0.016f,
            Frown = 0.012f,
            BrowThickness = 0.0075f,
            NoseSize = 1.3f,
            Smile = 0.002f,
        };

    /// <summary>
    /// In the order of the tiers: HeroFigure reads the entries 0, 1 and 2 by index for tiers 1, 2
    /// and 3, and makes the last two dyeable.
    /// </summary>
    protected override Palette[] TierPalettes { get; } =
    [
        new(
            Cloth: 0xA02428,
            Under: 0x303650,
            Metal: Palette.Iron,
            Trim: Palette.Bronze,
            Leather: 0x64402A,
            Glow: Paint.Metallic(0xB42A2E)
        ),
        new(
            Cloth: 0x9C3420,
            Under: 0x3A2C2C,
            Metal: Paint.Metallic(rgb: 0x44424E, gloss: 0.55f),
            Trim: Palette.Bronze,
            Leather: 0x4A2E22,
            Glow: Paint.Glowing(rgb: 0xF04810, glow: 0.5f)
        ),
        new(
            Cloth: 0x981830,
            Under: 0x232A54,
            Metal: Palette.Silver,
            Trim: Palette.Gold,
            Leather: 0x50302A,
            Glow: Paint.Glowing(rgb: 0x1C88F0, glow: 0.55f)
        ),
    ];

    /// <summary>
    /// One value for every tier. It also scales the shards round the ancient weapon, which float
    /// from 0.25 * 1.4 = 0.35 to 0.9 * 1.4 = 1.26 along it.
    /// </summary>
    protected override float WeaponLength => 1.4f;

    /// <summary>
    /// The bone must be the one that AddWeapon attaches to, because HeroFigure also hangs the
    /// shards of the ancient weapon on the bone of each trail. All tiers share this range, though
    /// their blades end at 1.44, 1.55 and 1.62.
    /// </summary>
    protected override WeaponTrail[] Trails { get; } = [new("weapon", From: 0.3f, To: 1.6f, Colour: "#FFB060F2")];

    protected override Tint EffectTint { get; } = new("#FF7C34", "#D82804");

    /// <summary>
    /// The hair belongs to the body and not to an exchangeable part, so it is made once and the
    /// helmets of all tiers have to fit over it.
    /// </summary>
    protected override void AddHair(PersonModeller modeller, Skeleton skeleton)
    {
        modeller.HairCap(Face.Hair * 0.9f, clearance: 0.02f);
        modeller.Beard(Face with { Hair = Face.Hair * 0.85f }, length: 0.03f, fullness: 0.011f);

        (Vector3 Root, Vector3 Bend, Vector3 Tip)[] locksCombedBack =
        [
            (new(0.05f, 0.25f, 0.105f), new(0.085f, 0.385f, 0.1f), new(0.115f, 0.395f, -0.07f)),
            (new(0.1f, 0.235f, 0.06f), new(0.155f, 0.31f, 0.02f), new(0.18f, 0.32f, -0.12f)),
            (new(0.04f, 0.3f, 0.02f), new(0.07f, 0.38f, -0.08f), new(0.08f, 0.37f, -0.22f)),
            (new(0.115f, 0.2f, -0.01f), new(0.155f, 0.22f, -0.09f), new(0.15f, 0.2f, -0.21f)),
            (new(0.05f, 0.28f, -0.06f), new(0.075f, 0.29f, -0.17f), new(0.075f, 0.23f, -0.26f)),
            (new(0.06f, 0.19f, -0.1f), new(0.075f, 0.12f, -0.15f), new(0.07f, 0.03f, -0.18f)),
        ];
        // The six locks are made on both sides. The three below have X = 0 and lie in the middle
        // of the head, so they are added once, outside BothSides, or they would be doubled.
        modeller.BothSides(() => Array.ForEach(locksCombedBack, Sweep));
        Sweep((new(0, 0.25f, 0.11f), new(0, 0.41f, 0.16f), new(0, 0.435f, -0.04f)));
        Sweep((new(0, 0.31f, -0.03f), new(0, 0.35f, -0.14f), new(0, 0.31f, -0.28f)));
        Sweep((new(0, 0.22f, -0.11f), new(0, 0.17f, -0.18f), new(0, 0.08f, -0.23f)));

        // The outward direction runs from a point 0.16 above the origin to the bend, so each lock
        // faces away from the inside of the skull. For the front middle lock that is (0, 0.41 -
        // 0.16, 0.16) = (0, 0.25, 0.16), up and forwards. The tips are lighter than the roots,
        // which makes single locks stand out.
        void Sweep((Vector3 Root, Vector3 Bend, Vector3 Tip) path) =>
            modeller.Tuft(
                path.Root,
                path.Bend,
                path.Tip,
                width: 0.064f,
                outwards: path.Bend - new Vector3(0, 0.16f, 0),
                paint: Face.Hair * 0.85f,
                tipPaint: Face.Hair * 1.35f,
                depth: 0.55f
            );
    }

    /// <summary>
    /// Everything is relative to the "weapon" bone, with Z running along the sword: pommel at
    /// -0.28, grip up to 0.12, guard near 0.135, and the blade from 0.16, where the guard hides its
    /// start. HeroFigure also passes tier 2 for the festival and ancient weapons and tier 3 for the
    /// royal one, with their own palettes.
    /// </summary>
    protected override void AddWeapon(PersonModeller modeller, int tier, Palette palette) =>
        modeller.AttachTo("weapon", () =>
        {
            modeller.Shaft(from: -0.26f, to: 0.12f, radius: 0.024f, paint: palette.Leather);
            modeller.Gem(new(0, 0, -0.28f), new(0.045f, 0.05f, 0.06f), palette.Trim);
            // Tier 1 gets no Crossguard below, so this box is stretched from 0.2 to 0.34 across
            // the blade to serve as its guard.
            modeller
                .Shape.With(palette.Trim)
                .Box(new(0, 0, 0.135f), new(0.07f, tier == 1 ? 0.34f : 0.2f, 0.07f), bevel: 0.018f);
            modeller.Gem(new(0, 0, 0.15f), new(0.062f, 0.045f, 0.06f), palette.Glow);
            switch (tier)
            {
                case 1:
                    // Each row is a cross-section in ascending Z, and a last half-width of 0
                    // closes the blade in a point. This one stays almost parallel up to 1.24 and
                    // tapers over the last 0.2. Its core is darkened metal, so this tier glows
                    // only if the metal does.
                    modeller.Blade(
                        palette.Metal,
                        core: palette.Metal * 0.6f,
                        thickness: 0.018f,
                        (Z: 0.16f, Curve: 0, HalfWidth: 0.095f),
                        (Z: 1.24f, Curve: 0, HalfWidth: 0.105f),
                        (Z: 1.44f, Curve: 0, HalfWidth: 0)
                    );
                    break;
                case 2:
                    // Ivory is fixed here, so the festival and ancient weapons, which share this
                    // shape, have the same guard whatever their palettes say.
                    modeller.Crossguard(0.13f, span: 0.24f, sweep: -0.12f, width: 0.04f, paint: Palette.Ivory);
                    // The half-width jumps from 0.085 to 0.125 between Z = 0.42 and 0.44, which
                    // makes a hard step instead of a slope. Only the point has a large Curve, so
                    // the blade bends to one side just at its end.
                    modeller.Blade(
                        palette.Metal,
                        core: palette.Glow,
                        thickness: 0.02f,
                        (Z: 0.16f, Curve: 0, HalfWidth: 0.085f),
                        (Z: 0.42f, Curve: 0, HalfWidth: 0.085f),
                        (Z: 0.44f, Curve: -0.025f, HalfWidth: 0.125f),
                        (Z: 0.9f, Curve: 0, HalfWidth: 0.115f),
                        (Z: 1.3f, Curve: 0, HalfWidth: 0.16f),
                        (Z: 1.55f, Curve: 0.15f, HalfWidth: 0)
                    );
                    break;
                default:
                    modeller.Crossguard(0.13f, span: 0.27f, sweep: 0.2f, width: 0.048f, paint: palette.Trim);
                    // The blade swells to 0.14 shortly after the guard, narrows to 0.095, and is
                    // widest at 1.3 before its point, the longest of the three.
                    modeller.Blade(
                        palette.Metal,
                        core: palette.Glow,
                        thickness: 0.02f,
                        (Z: 0.16f, Curve: 0, HalfWidth: 0.08f),
                        (Z: 0.34f, Curve: 0, HalfWidth: 0.14f),
                        (Z: 0.44f, Curve: 0, HalfWidth: 0.095f),
                        (Z: 1.18f, Curve: 0, HalfWidth: 0.115f),
                        (Z: 1.3f, Curve: 0, HalfWidth: 0.145f),
                        (Z: 1.62f, Curve: 0, HalfWidth: 0)
                    );
                    break;
            }
        });

    /// <summary>
    /// Makes the armour of the tiers only, as the costumes have methods of their own in HeroFigure.
    /// It isn't called inside BothSides, so whatever comes in pairs is mirrored here.
    /// </summary>
    protected override void AddArmour(PersonModeller modeller, int tier, Palette palette)
    {
        // The negative clearance of the first ring pulls the lower edge inside the trunk, so that
        // no open rim shows below the wrap.
        modeller.WrapAround(
            modeller.TrunkRing,
            sides: 12,
            (At: 0.8f, Clearance: -0.05f, palette.Under),
            (At: 0.92f, Clearance: 0, palette.Under),
            (At: 1.05f, Clearance: 0.004f, tier == 1 ? palette.Cloth : palette.Metal * 0.75f),
            (At: 1.17f, Clearance: 0.012f, palette.Under)
        );
        modeller.Breastplate(palette.Metal, palette.Trim);
        // Tier 2 has bare arms: both paints of the sleeves are the skin colour.
        modeller.Sleeves(tier == 2 ? Face.Skin : palette.Cloth, tier == 2 ? Face.Skin : palette.Under);
        modeller.Trousers(palette.Under, puff: 0.008f);
        modeller.Belt(palette, width: 0.075f);
        // The front panel, centred on 90 degrees, which is straight ahead. It grows with the tier:
        // 0.38, 0.46 and 0.54.
        modeller.Skirt(
            from: 62,
            to: 118,
            length: 0.3f + tier * 0.08f,
            paint: palette.Cloth,
            hem: tier == 1 ? palette.Cloth * 0.7f : palette.Trim,
            flare: 0.12f,
            point: 0.08f,
            layer: 0.006f
        );
        // Mirroring turns an angle a into 180 - a, so the range from -62 to 56 also gives 124 to
        // 242. The two plates leave room for the front panel between 56 and 124, and an opening of
        // 56 degrees at the back, from 242 to 298.
        modeller.BothSides(() =>
            modeller.Skirt(
                from: -62,
                to: 56,
                length: tier == 3 ? 0.33f : 0.27f,
                paint: tier == 1 ? palette.Leather : palette.Metal,
                hem: tier == 2 ? Fur : palette.Trim,
                flare: 0.25f,
                point: 0.06f
            )
        );
        // Tier 1 ends here with a plain strap. The brooch and the pair of points beside it are for
        // tiers 2 and 3.
        if (tier == 1)
        {
            modeller.ShoulderStrap(palette.Leather, clearance: 0.044f);
            return;
        }

        modeller.ChestBrooch(palette, clearance: 0.036f, size: 0.07f);
        modeller.BothSides(() =>
            modeller.Tuft(
                root: new(0.02f, 1.28f, 0.204f),
                bend: new(0.13f, 1.29f, 0.2f),
                tip: new(0.19f, 1.4f, 0.1f),
                width: 0.034f,
                outwards: Vector3.UnitZ,
                paint: tier == 2 ? Palette.Ivory : palette.Trim
            )
        );
    }

    protected override void AddHelmet(PersonModeller modeller, int tier, Palette palette)
    {
        modeller.Headband(tier == 1 ? palette.Cloth : palette.Metal, height: 0.212f, tier == 1 ? 0.036f : 0.05f);
        if (tier == 1)
        {
            // A small metal plate on the front of the headband: 30 degrees to each side of 90,
            // which is straight ahead.
            modeller.WrapArc(
                PersonModeller.SkullRing,
                sides: 4,
                from: 60,
                to: 120,
                (At: 0.21f, Clearance: 0.028f, palette.Metal),
                (At: 0.25f, Clearance: 0.028f, palette.Metal)
            );
            // The loose ends of the headband, in the same cloth. They start in the middle of the
            // back of the head and part from there.
            modeller.BothSides(() =>
                modeller.Tuft(
                    root: new(0, 0.23f, -0.16f),
                    bend: new(0.05f, 0.22f, -0.25f),
                    tip: new(0.07f, 0.06f, -0.27f),
                    width: 0.028f,
                    outwards: -Vector3.UnitZ,
                    paint: palette.Cloth,
                    depth: 0.3f
                )
            );
            return;
        }

        modeller.Brooch(new(0, 0.24f, 0.15f), size: 0.045f, palette);
        // The arc runs past 360 to 375, which is 15 degrees, so that it goes round the back of the
        // head in one piece and leaves the face open between 15 and 165.
        modeller.WrapArc(
            PersonModeller.SkullRing,
            sides: 8,
            from: 165,
            to: 375,
            (At: 0.06f, Clearance: 0.055f, palette.Trim),
            (At: 0.08f, Clearance: 0.044f, palette.Metal),
            (At: 0.215f, Clearance: 0.024f, palette.Metal)
        );
        // Cheek guards: they hang from the sides of the helmet and curve forwards and inwards,
        // from X = 0.142 to 0.105, towards the jaw.
        modeller.BothSides(() =>
            modeller.Tuft(
                root: new(0.142f, 0.22f, 0.04f),
                bend: new(0.155f, 0.1f, 0.05f),
                tip: new(0.105f, 0.02f, 0.105f),
                width: 0.042f,
                outwards: Vector3.UnitX,
                paint: palette.Metal,
                depth: 0.35f
            )
        );
        if (tier == 2)
        {
            // Horns that go out sideways to X = 0.34, then turn up and back in to 0.26.
            modeller.BothSides(() =>
                modeller
                    .Shape.With(Palette.Ivory * 0.7f)
                    .Spike(
                        root: new(0.12f, 0.24f, 0.02f),
                        bend: new(0.34f, 0.24f, 0.03f),
                        tip: new(0.26f, 0.48f, 0.1f),
                        width: 0.048f,
                        thickness: 0.048f,
                        tipPaint: Palette.Ivory,
                        steps: 4,
                        sides: 5
                    )
            );
        }
        else
        {
            modeller.HeadFeathers(feathers: 3, length: 0.27f, root: palette.Trim, tips: Palette.Ivory);
        }
    }

    /// <summary>
    /// Makes one shoulder. The plate grows with the tier, to 0.131, 0.147 and 0.163, and the
    /// callback adds the ornaments of tiers 2 and 3.
    /// </summary>
    protected override void AddShoulder(PersonModeller modeller, int tier, Palette palette) =>
        modeller.ShoulderPlate(
            size: 0.115f + tier * 0.016f,
            plates: 1,
            paint: palette.Metal,
            rim: tier == 2 ? Fur : palette.Trim,
            () =>
            {
                // The tier is part of the loop condition, so other tiers skip the loop. The three
                // spikes fan out along Z, and the middle one is the highest: its tip is at 1.75,
                // those of its neighbours at 1.75 - 0.3 = 1.45.
                for (int i = -1; i <= 1 && tier == 2; i++)
                {
                    modeller
                        .Shape.With(Palette.Ivory)
                        .Spike(
                            root: new(0.15f, 0.6f, i * 0.45f),
                            bend: new(0.3f, 1.2f, i * 0.7f),
                            tip: new(0.1f, 1.75f - Math.Abs(i) * 0.3f, i * 0.85f),
                            width: 0.24f,
                            thickness: 0.24f,
                            steps: 2
                        );
                }
                // Two feathers: the second starts further out and lower, at (0.3, 0.55) instead of
                // (-0.3, 0.75), and its tip reaches 1.05 instead of 1.75, so they spread like a
                // fan.
                for (int i = 0; i < 2 && tier == 3; i++)
                {
                    modeller.Tuft(
                        root: new(-0.3f + i * 0.6f, 0.75f - i * 0.2f, 0),
                        bend: new(0.5f + i * 0.5f, 0.95f - i * 0.4f, 0),
                        tip: new(0.9f + i * 0.6f, 1.75f - i * 0.7f, 0),
                        width: 0.42f,
                        outwards: Vector3.UnitY,
                        paint: palette.Trim
                    );
                }
            }
        );

    protected override void AddCape(PersonModeller modeller, int tier, Palette palette)
    {
        modeller.Scarf(tier == 2 ? Fur : palette.Cloth, tier == 2 ? 0.07f : 0.045f);
        // The function at the end of each call shapes the cape across its width and gives 0 in the
        // middle. At side = 1 it gives 0.06 for tier 1 and 0.14 for tier 3. The cosine of tier 2
        // makes a wave instead: 0 at 0, 0.5 and 1, and 0.14 at 0.25 and 0.75.
        if (tier == 1)
            modeller.Cape(palette, length: 0.85f, width: 0.32f, side => side * side * 0.06f);
        else if (tier == 2)
            modeller.Cape(palette, length: 1.05f, width: 0.36f, side => 0.07f - MathF.Cos(side * 4 * MathF.PI) * 0.07f);
        else
            modeller.Cape(palette, length: 1.2f, width: 0.42f, side => Math.Abs(side) * 0.14f, hem: palette.Trim);
    }

    protected override void AddGauntlet(PersonModeller modeller, int tier, Palette palette)
    {
        modeller.Fist(palette.Leather, tier == 1 ? null : palette.Metal);
        // The flare widens with the tier: 0.019, 0.026 and 0.033.
        modeller.Cuff(
            from: tier == 1 ? 1.4f : 1.22f,
            flare: 0.012f + tier * 0.007f,
            paint: tier == 1 ? palette.Leather : palette.Metal,
            rim: ByTier(tier, first: palette.Metal, second: Fur, third: palette.Trim)
        );
        if (tier > 1)
        {
            // A point along the outside of the forearm. The clearance grows from 0.01 to 0.09
            // towards the tip, so it lifts off the arm instead of lying on the cuff.
            modeller.Tuft(
                modeller.ArmRing(at: 1.8f, clearance: 0.01f).PointAt(0),
                bend: modeller.ArmRing(at: 1.3f, clearance: 0.04f).PointAt(0),
                tip: modeller.ArmRing(at: 0.95f, clearance: 0.09f).PointAt(0),
                width: 0.036f,
                outwards: Vector3.UnitX,
                paint: tier == 2 ? Palette.Ivory : palette.Trim
            );
        }
    }

    protected override void AddShoe(PersonModeller modeller, int tier, Palette palette)
    {
        modeller.Boot(
            top: tier == 1 ? 1.25f : 1.1f,
            paint: tier == 3 ? palette.Metal : palette.Leather,
            rim: ByTier(tier, first: palette.Leather * 1.3f, second: Fur, third: palette.Trim),
            toe: tier == 3 ? palette.Trim : palette.Metal,
            flare: tier == 2 ? 0.04f : 0.024f
        );
        // The type argument is written out because null has no type to infer from. Tier 1 passes
        // null, as it has no second paint.
        modeller.KneeGuard(
            palette.Metal,
            ByTier<Paint?>(tier, first: null, second: Palette.Ivory, third: palette.Trim)
        );
    }
}
