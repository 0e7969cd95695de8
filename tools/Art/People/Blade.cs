/*
 * Supplies HeroFigure with the mage's proportions, colours, extra bones and modelling steps for
 * hair, staff and clothes. The steps write their geometry into the PersonModeller they are given
 * and vary it by tier, where 1 and 2 are tested for and the remaining case is treated as 3.
 * AddOwnBones creates "light" and "hair_1", which AddWeapon and AddHair then refer to by name, so
 * the bones must exist before those steps run. The blade of light depends on three places
 * agreeing: the bone, the shrunken model in AddWeapon and the enlarged pose LightBladeDrawn.
 */
namespace Orvane.Art.People;

/// <summary>The mage, whose staff creates a blade of light.</summary>
internal sealed partial class Blade : HeroFigure
{
    /// <summary>Distance in metres from the hand to the top of the staff.</summary>
    private const float StaffHead = 0.88f;

    /// <summary>
    /// Attacks enlarge the blade of light by this factor. At its normal size, the blade is hidden inside the staff.
    /// </summary>
    private const float LightGrowth = 20;

    protected override string Name => "blade";

    protected override BodyShape BodyShape { get; } =
        new(Chest: 0.88f, Waist: 0.84f, Hips: 0.96f, Limbs: 0.84f, Bust: 0.02f);

    /// <summary>
    /// Hair and Iris also feed AddHair, where the long locks fade towards the iris colour, and Skin
    /// colours the bare hands of tier 1.
    /// </summary>
    protected override FaceFeatures Face { get; } =
        new(Skin: 0xE8B8A4, Hair: 0xA8ACDC, Iris: 0xA868F8)
        {
            HalfEyeHeight = 0.024f,
            Frown = -0.001f,
            BrowThickness = 0.0036f,
            NoseSize = 0.75f,
            HasLashes = true,
        };

    /// <summary>
    /// Ordered from tier 1 to tier 3. Cloth and Under are not fixed to outer and inner garments: in
    /// tier 3 the robe, hat and boots take Under, so the pale 0xD0CCD8 becomes the main colour and
    /// the purple Cloth the lining.
    /// </summary>
    protected override Palette[] TierPalettes { get; } =
    [
        new(
            Cloth: 0x4C3098,
            Under: 0x282040,
            Metal: Palette.Bronze,
            Trim: 0xC8A860,
            Leather: 0x64402C,
            Glow: Paint.Glowing(rgb: 0x8040F0, glow: 0.55f)
        ),
        new(
            Cloth: 0x283480,
            Under: 0x98B0E0,
            Metal: Palette.Silver,
            Trim: Palette.Silver,
            Leather: 0x2C2848,
            Glow: Paint.Glowing(rgb: 0x2090F0, glow: 0.55f)
        ),
        new(
            Cloth: 0x5C2090,
            Under: 0xD0CCD8,
            Metal: Palette.Gold,
            Trim: Palette.Gold,
            Leather: 0x38204C,
            Glow: Paint.Glowing(rgb: 0xE030B0, glow: 0.55f)
        ),
    ];

    /// <summary>
    /// Counts only the staff; the blade of light beyond it is left out.
    /// </summary>
    protected override float WeaponLength => StaffHead;

    /// <summary>
    /// Measured along the "weapon" bone, which attacks do not scale. The blade starts at StaffHead,
    /// 0.88, and is 1.4 long, so its tip lies at 2.28, and the trail from 0.8 to 2.3 just covers
    /// it. Change these numbers together with the blade's outline.
    /// </summary>
    protected override WeaponTrail[] Trails { get; } = [new("weapon", From: 0.8f, To: 2.3f, Colour: "#C090FFF2")];

    protected override Tint EffectTint { get; } = new("#C090FF", "#5818D8");

    /// <summary>
    /// "light" sits at the top of the staff because scaling happens about the bone: the blade then
    /// grows out of the crown and not out of the hand. "hair_1" starts behind the head and its
    /// chain ends 0.41 lower. The chain keeps clear of "cape_1" and "cape_2", which are not added
    /// here and must come with the skeleton.
    /// </summary>
    protected override Skeleton AddOwnBones(Skeleton skeleton) =>
        skeleton
            .AddBone("light", "weapon", skeleton.PositionOf("weapon") + Vector3.UnitZ * StaffHead)
            .AddBone("hair_1", "head", BodyShape.Chin + new Vector3(0, 0.17f, -0.14f))
            .AddChain(
                new BoneChain(["hair_1"], BodyShape.Chin + new Vector3(0, -0.24f, -0.21f))
                {
                    Stiffness = 80,
                    GravityShare = 0.4f,
                    Avoids = [("cape_1", Distance: 0.07f), ("cape_2", Distance: 0.05f)],
                }
            );

    protected override void AddHair(PersonModeller modeller, Skeleton skeleton)
    {
        modeller.HairCap(Face.Hair, ears: 0.1f, nape: 0.05f, clearance: 0.02f);
        // This strand lies on the centre line, so it stays outside BothSides, which would
        // otherwise lay a second one over it.
        modeller.HairStrand(Face, from: 90, to: 90, height: 0.168f, width: 0.034f);
        modeller.BothSides(() =>
        {
            modeller.HairStrand(Face, from: 76, to: 66, height: 0.185f);
            modeller.HairStrand(Face, from: 52, to: 42, height: 0.165f);
            modeller.Tuft(
                root: new(0.11f, 0.26f, 0.04f),
                bend: new(0.175f, 0.08f, 0.06f),
                tip: new(0.1f, -0.18f, 0.135f),
                width: 0.044f,
                outwards: new(1, 0, 0.6f),
                paint: Face.Hair,
                tipPaint: Face.Hair * 0.85f
            );
        });
        // Modelled through AddChanged so that each corner of the long locks gets its own binding
        // from its height, which lets one lock be stiff at the root and swing at the tip.
        modeller.Shape.AddChanged(
            () =>
            {
                // Places nine locks from 170 to 370 degrees, centred on 270, the back of the head;
                // 90 is the front. The range passes 360 so that it can run on without a break.
                for (int degrees = 170; degrees <= 370; degrees += 25)
                {
                    var direction = PersonModeller.Direction(degrees);
                    // Locks at the back hang longer than those at the sides. At 270 degrees
                    // direction.Z is -1 and the tip lies at height -0.26; at 170 it is about 0.17
                    // and the tip ends near -0.07.
                    var tip = new Vector3(
                        direction.X * 0.17f,
                        -0.1f + direction.Z * 0.16f,
                        -0.15f + direction.Z * 0.08f
                    );
                    // The root's negative clearance sinks it into the scalp so that no gap shows.
                    // The bend takes its X and Z from the scalp but a fixed height, so the locks
                    // all turn downwards at one level.
                    modeller.Tuft(
                        PersonModeller.ScalpPoint(degrees, height: 0.25f, clearance: -0.01f),
                        bend: PersonModeller.ScalpPoint(degrees, height: 0.17f, clearance: 0.06f) with
                        {
                            Y = 0.08f,
                        },
                        tip,
                        width: 0.066f,
                        outwards: direction,
                        paint: Face.Hair,
                        tipPaint: Paint.Mix(Face.Hair, Face.Iris, share: 0.35f),
                        depth: 0.4f
                    );
                }
            },
            corner => corner with { Binding = Hanging(skeleton.PositionOf("hair_1").Y - corner.Position.Y) }
        );

        // Corners level with or above "hair_1" follow the head alone, those 0.1 below it are
        // shared half and half, and from 0.2 downwards they follow "hair_1" alone. The clamp keeps
        // the share between 0 and 1 for corners outside that band.
        Binding Hanging(float drop) => skeleton.Blend("head", "hair_1", Math.Clamp(drop * 5, 0, 1));
    }

    protected override int WinterWeaponTier => 3;

    protected override void AddWeapon(PersonModeller modeller, int tier, Palette palette)
    {
        // The shaft stops at 0.74, short of StaffHead, to leave room for the crown. The last gem,
        // centred at 0.72, covers the joint where the crown's prongs start.
        modeller.AttachTo("weapon", () =>
        {
            modeller.Shaft(
                from: -0.85f,
                to: StaffHead - 0.14f,
                radius: 0.024f,
                paint: tier == 1 ? Palette.Wood : palette.Leather
            );
            modeller.Shaft(from: -0.12f, to: 0.32f, radius: 0.03f, paint: palette.Cloth);
            modeller.Gem(new(0, 0, -0.86f), new(0.034f, 0.034f, 0.09f), palette.Metal);
            modeller.Gem(new(0, 0, StaffHead - 0.16f), new(0.05f, 0.05f, 0.07f), palette.Metal);
        });
        // StaffCrown models with Y pointing up, and the quarter turn lays that axis along the
        // staff's Z. Its root at -0.17 thereby lands at 0.71, just inside the end of the shaft.
        modeller.AttachTo("light", () => StaffCrown(modeller, tier, palette), Turns.Euler(90));
        // The outline is written at full size and shrunk by the scale. At rest the blade is 1.4 /
        // 20 = 0.07 long and at most 0.014 wide, small enough to vanish in the crown's gem. A half
        // width of 0 closes the tip to a point. Unlike the crown, it must stay bound to "light" to
        // grow.
        modeller.AttachTo(
            "light",
            () =>
                modeller.Blade(
                    palette.Glow,
                    core: Paint.Glowing(0xFFFFFF),
                    thickness: 0.025f,
                    edge: palette.Glow with
                    {
                        Glow = 1,
                    },
                    (Z: 0, Curve: 0, HalfWidth: 0.02f),
                    (Z: 0.28f, Curve: 0, HalfWidth: 0.14f),
                    (Z: 0.42f, Curve: 0, HalfWidth: 0.09f),
                    (Z: 1.1f, Curve: 0, HalfWidth: 0.085f),
                    (Z: 1.4f, Curve: 0, HalfWidth: 0)
                ),
            scale: 1 / LightGrowth
        );
    }

    protected override void AddArmour(PersonModeller modeller, int tier, Palette palette)
    {
        // Tier 3 swaps the two colours, so the code below speaks of robe and inner and needs no
        // further test for it. AddHelmet makes the same swap for the hat.
        var (robe, inner) = tier == 3 ? (palette.Under, palette.Cloth) : (palette.Cloth, palette.Under);
        modeller.Tunic(robe, palette.Leather, palette.Trim);
        modeller.Sleeves(robe, robe * 0.9f, 0.008f + tier * 0.006f);
        modeller.Trousers(palette.Leather * 0.7f);
        modeller.Lapels(palette.Trim, inner);
        modeller.Belt(palette, width: 0.08f);
        // Tier 1 ends here with one closed skirt and a front panel from 68 to 112 degrees, raised
        // by its layer so that it does not coincide with the skirt. The brooch and the double
        // skirt below are for the higher tiers.
        if (tier == 1)
        {
            modeller.Skirt(from: 0, to: 360, length: 0.66f, paint: robe, hem: palette.Trim);
            modeller.Skirt(
                from: 68,
                to: 112,
                length: 0.56f,
                paint: inner,
                hem: palette.Trim,
                point: 0.08f,
                layer: 0.02f
            );
            modeller.Pouch(20, palette.Leather);
            return;
        }

        modeller.ChestBrooch(palette, clearance: 0.012f, size: 0.042f, height: 1.33f);
        modeller.Skirt(
            from: 0,
            to: 360,
            length: tier == 2 ? 0.5f : 0.74f,
            paint: inner,
            hem: palette.Trim,
            flare: 0.17f
        );
        // The outer skirt runs from 118 round the back to 422, which is 62, and so leaves 56
        // degrees open at the front to show the inner one. In tier 2 it hangs lower than the inner
        // skirt, 0.76 against 0.5; in tier 3 the inner one shows beneath it, 0.74 against 0.58.
        modeller.Skirt(
            from: 118,
            to: 422,
            length: tier == 2 ? 0.76f : 0.58f,
            paint: robe,
            hem: palette.Trim,
            flare: 0.25f,
            point: 0.16f,
            layer: 0.012f
        );
    }

    protected override void AddHelmet(PersonModeller modeller, int tier, Palette palette) =>
        modeller.PointedHat(
            brim: 0.25f + tier * 0.028f,
            height: 0.26f + tier * 0.05f,
            paint: tier == 3 ? palette.Under : palette.Cloth,
            band: tier == 3 ? palette.Cloth : palette.Leather,
            edge: palette.Trim,
            () =>
            {
                modeller.Brooch(new(0, 0.055f, 0.152f), 0.035f + tier * 0.008f, palette);
                if (tier == 2)
                {
                    modeller.Tuft(
                        root: new(0.14f, 0.04f, 0.04f),
                        bend: new(0.24f, 0.26f, 0),
                        tip: new(0.26f, 0.3f, -0.24f),
                        width: 0.055f,
                        outwards: Vector3.UnitX,
                        paint: Palette.Ivory,
                        tipPaint: palette.Glow,
                        depth: 0.25f
                    );
                }
                // The tier test is part of the loop condition, so other tiers make no pass at all.
                // Tier 3 gets nine spikes from 10 to 330 degrees; nine steps of 40 close the
                // circle evenly, and the third spike, at 90, points to the front.
                for (int degrees = 10; degrees < 360 && tier == 3; degrees += 40)
                {
                    modeller
                        .Shape.With(palette.Trim)
                        .Spike(
                            root: PersonModeller.Direction(degrees) * 0.14f + Vector3.UnitY * 0.05f,
                            bend: PersonModeller.Direction(degrees) * 0.145f + Vector3.UnitY * 0.1f,
                            tip: PersonModeller.Direction(degrees) * 0.17f + Vector3.UnitY * 0.19f,
                            width: 0.036f,
                            thickness: 0.012f,
                            front: PersonModeller.Direction(degrees),
                            steps: 1
                        );
                }
            }
        );

    /// <summary>
    /// The ornaments are placed in units of the plate and not in metres: a tip at 1.5 on a tier 3
    /// plate of 0.106 reaches about 0.16. Tier 1 adds no ornament, tier 2 a gem, and tier 3 a
    /// higher gem with a curved trim piece.
    /// </summary>
    protected override void AddShoulder(PersonModeller modeller, int tier, Palette palette) =>
        modeller.ShoulderPlate(
            size: 0.088f + tier * 0.006f,
            plates: 0,
            paint: tier == 2 ? palette.Metal : palette.Cloth * 0.8f,
            palette.Trim,
            () =>
            {
                if (tier > 1)
                    modeller.Gem(new(0.35f, tier == 2 ? 1 : 1.55f, 0), new(0.3f, 0.6f, 0.3f), palette.Glow);
                if (tier == 3)
                {
                    modeller.Tuft(
                        root: new(0.1f, 0.6f, 0),
                        bend: new(1.4f, 0.3f, 0),
                        tip: new(1.5f, 1.5f, 0),
                        width: 0.6f,
                        outwards: -Vector3.UnitY,
                        paint: palette.Trim,
                        depth: 0.35f
                    );
                }
            }
        );

    protected override void AddCape(PersonModeller modeller, int tier, Palette palette)
    {
        modeller.Scarf(
            ByTier(tier, first: palette.Cloth * 0.75f, second: Palette.Ivory, third: palette.Trim),
            tier == 2 ? 0.035f : 0.02f
        );
        // The darker cloth goes into a copy of the palette, so other parts keep their colour. The
        // hem function is symmetric in side: in tier 2 it gives 0.2 at the middle and 0 at a side
        // of 1 or -1, in the other tiers 0 at the middle and 0.16 there.
        modeller.Cape(
            palette: palette with
            {
                Cloth = palette.Cloth * 0.78f,
            },
            length: 0.5f + tier * 0.235f,
            width: 0.2f + tier * 0.06f,
            side => tier == 2 ? 0.2f - Math.Abs(side) * 0.2f : side * side * 0.16f,
            hem: palette.Trim
        );
    }

    protected override void AddGauntlet(PersonModeller modeller, int tier, Palette palette)
    {
        // Tier 1 has bare hands, hence the skin colour; the higher tiers are gloved.
        modeller.Fist(ByTier(tier, first: Face.Skin, second: palette.Leather, third: palette.Under));
        modeller.BellSleeve(palette, 0.03f + tier * 0.012f);
    }

    protected override void AddShoe(PersonModeller modeller, int tier, Palette palette) =>
        modeller.Boot(
            top: 1.55f - tier * 0.14f,
            paint: tier == 3 ? palette.Under : palette.Leather,
            palette.Trim,
            toe: tier == 1 ? palette.Leather : palette.Metal,
            flare: 0.016f,
            curl: 0.015f * tier
        );

    private static void StaffCrown(PersonModeller modeller, int tier, Palette palette)
    {
        // Must come before any crown geometry. The caller attaches the crown at "light" for its
        // position, but bound to that bone it would swell twentyfold with the blade; binding it to
        // "weapon" keeps its size in attacks.
        modeller.Shape.Binding = modeller.Bone("weapon");
        modeller.Gem(new(0, 0.03f, 0), new Vector3(0.055f, 0.1f, 0.055f) * (0.9f + tier * 0.12f), palette.Glow);
        var root = new Vector3(0, -0.17f, 0);
        // Three, two or four prongs, evenly spread around the staff. The cast is needed because
        // collection expressions have no type of their own for the conditional to settle on.
        foreach (
            float degrees in (float[])(
                tier == 1 ? [30, 150, 270]
                : tier == 2 ? [0, 180]
                : [0, 90, 180, 270]
            )
        )
        {
            var direction = PersonModeller.Direction(degrees);
            // In tier 2 the tip height depends on the angle: 0.16 for the prong at 0 degrees and
            // 0.16 + 180 / 1200 = 0.31 for the one at 180, which makes a lopsided crescent. The
            // other tiers have prongs of equal height.
            var (bulge, tip) =
                tier == 1 ? (0.2f, 0.13f)
                : tier == 2 ? (0.4f, 0.16f + degrees / 1200)
                : (0.26f, 0.26f);
            // The prongs swing out by bulge and return to 0.06 from the axis, so they form a cage
            // around the gem.
            modeller.Tuft(
                root,
                bend: direction * bulge - Vector3.UnitY * 0.06f,
                tip: direction * 0.06f + Vector3.UnitY * tip,
                width: 0.032f,
                outwards: direction,
                paint: tier == 1 ? Palette.Wood : palette.Metal,
                depth: 1
            );
            // Adds a second prong in each of the four directions, which spreads out to 0.24
            // instead of closing over the gem and ends in the glow colour.
            if (tier == 3)
            {
                modeller.Tuft(
                    root,
                    bend: root + direction * 0.14f,
                    tip: direction * 0.24f + Vector3.UnitY * 0.02f,
                    width: 0.028f,
                    outwards: -Vector3.UnitY,
                    paint: palette.Metal,
                    tipPaint: palette.Glow
                );
            }
        }
    }
}
