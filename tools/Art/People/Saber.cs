/*
 * Describes the figure's proportions, face, colours and extra bones, and models its hair, sabres
 * and clothing by overriding members of HeroFigure. The modelling methods receive a tier from 1 to
 * 3 and the palette to paint with; where they branch, the last case stands for tier 3. AddOwnBones
 * has to run before AddHair, which looks up the hair bones in the skeleton. Symmetrical parts are
 * described once and mirrored by BothSides, while parts meant for one side are added outside it.
 */
namespace Orvane.Art.People;

/// <summary>The duellist, with a sabre in each hand.</summary>
internal sealed partial class Saber : HeroFigure
{
    protected override string Name => "saber";

    /// <summary>
    /// AddOwnBones measures from the Chin of this shape, so the hair bones move along when the
    /// proportions change.
    /// </summary>
    protected override BodyShape BodyShape { get; } =
        new(Chest: 0.88f, Waist: 0.8f, Hips: 0.98f, Limbs: 0.86f, Bust: 0.025f);

    /// <summary>
    /// The colours are used beyond the face: AddHair paints all hair from Hair and DarkHair, and
    /// the tier 2 sleeves use Skin to show bare arms.
    /// </summary>
    protected override FaceFeatures Face { get; } =
        new(Skin: 0xE8B094, Hair: 0xB84428, Iris: 0x38C890)
        {
            HalfEyeHeight = 0.021f,
            Frown = 0.007f,
            NoseSize = 0.8f,
            HasLashes = true,
        };

    /// <summary>
    /// One palette for each tier, in ascending order. The first has a metallic Glow in the same
    /// colour as its Cloth, so change both values together; the other two really glow, at 0.4 and
    /// 0.5.
    /// </summary>
    protected override Palette[] TierPalettes { get; } =
    [
        new(
            Cloth: 0x14747C,
            Under: 0x28303E,
            Metal: Palette.Iron,
            Trim: Palette.Bronze,
            Leather: 0x70462C,
            Glow: Paint.Metallic(0x14747C)
        ),
        new(
            Cloth: 0x28704C,
            Under: 0x5C5444,
            Metal: Palette.Bronze,
            Trim: Palette.Gold,
            Leather: 0x4A3024,
            Glow: Paint.Glowing(rgb: 0x38C040, glow: 0.4f)
        ),
        new(
            Cloth: 0x107C98,
            Under: 0x182444,
            Metal: Palette.Silver,
            Trim: Palette.Gold,
            Leather: 0x2C3458,
            Glow: Paint.Glowing(rgb: 0x10C0C0, glow: 0.5f)
        ),
    ];

    /// <summary>
    /// One length for all tiers, although the modelled blades end at 0.88, 0.92 and 1.03. It equals
    /// the tip of the middle one.
    /// </summary>
    protected override float WeaponLength => 0.92f;

    /// <summary>
    /// One trail for each hand. The range starts beyond the crossguard at 0.08 and ends just past
    /// the longest blade tip at 1.03, so a longer blade in AddWeapon needs a larger To. The first
    /// six digits of the colour repeat the first colour of EffectTint; keep them equal so that
    /// trails and effects match.
    /// </summary>
    protected override WeaponTrail[] Trails { get; } =
    [
        new("weapon", From: 0.15f, To: 1.05f, Colour: "#60F0E0F2"),
        new("weapon_l", From: 0.15f, To: 1.05f, Colour: "#60F0E0F2"),
    ];

    protected override Tint EffectTint { get; } = new("#60F0E0", "#0878A8");

    /// <summary>
    /// Adds a swinging ponytail: hair_1 hangs from the head, hair_2 from hair_1, and the chain ends
    /// at the third point. All three positions are offsets from the chin, not from the parent bone.
    /// They follow the centre line of the tube in AddHair, so move both together or the hair will
    /// bend away from its joints. The cape bone is listed under Avoids because the tail hangs down
    /// in front of the cape's path.
    /// </summary>
    protected override Skeleton AddOwnBones(Skeleton skeleton) =>
        skeleton
            .AddBone("hair_1", "head", BodyShape.Chin + new Vector3(0, 0.36f, -0.2f))
            .AddBone("hair_2", "hair_1", BodyShape.Chin + new Vector3(0, 0.14f, -0.29f))
            .AddChain(
                new BoneChain(["hair_1", "hair_2"], BodyShape.Chin + new Vector3(0, -0.16f, -0.28f))
                {
                    Stiffness = 70,
                    GravityShare = 0.35f,
                    Avoids = [("cape_1", Distance: 0.1f)],
                }
            );

    /// <summary>
    /// Builds the cap and fringe first, then the clasp and the ponytail, and finally two loose
    /// tufts. The coordinates are relative to the chin, like those of the hair bones.
    /// </summary>
    protected override void AddHair(PersonModeller modeller, Skeleton skeleton)
    {
        modeller.HairCap(Face.Hair);
        modeller.HairStrand(Face, from: 112, to: 92, height: 0.175f);
        modeller.HairStrand(Face, from: 95, to: 66, height: 0.185f, width: 0.044f);
        modeller.HairStrand(Face, from: 70, to: 42, height: 0.16f, width: 0.044f);
        modeller.HairStrand(Face, from: 128, to: 132, height: 0.18f);
        modeller.BothSides(() =>
            modeller.HairStrand(Face, from: 35, to: 22, height: 0.02f, width: 0.036f, stand: 0.004f)
        );
        // Clasp around the root of the ponytail. The first ring of the tube lies inside it, which
        // hides the tube's open end.
        modeller
            .Shape.With(Palette.Gold)
            .Rod(from: new(0, 0.29f, -0.1f), to: new(0, 0.345f, -0.15f), radius: 0.042f, endRadius: 0.036f);

        // Keeps each ring on the centre plane, x = 0, and scales the hair colour by shade, so
        // values above 1 give lighter bands and values below 1 darker ones.
        Ring Tail(float y, float z, float radius, Binding binding, float shade) =>
            new(new(0, y, z), radius) { Binding = binding, Paint = Face.Hair * shade };
        // The bindings pass from head to hair_1 to hair_2 down the tail. The rings near the joints
        // blend two bones so that the tube bends there instead of creasing. No caps are needed:
        // the clasp covers the first ring, and the last has radius 0 and closes to a point. The
        // path runs in the plane x = 0, so the X axis is perpendicular to it everywhere and gives
        // a front direction that can't flip.
        modeller.Shape.Tube(
            rings:
            [
                Tail(0.33f, -0.135f, radius: 0.03f, binding: skeleton["head"], shade: 0.8f),
                Tail(0.365f, -0.185f, radius: 0.052f, binding: skeleton["head"], shade: 1.1f),
                Tail(
                    0.35f,
                    -0.25f,
                    radius: 0.07f,
                    binding: skeleton.Blend("head", "hair_1", share: 0.6f),
                    shade: 1.15f
                ),
                Tail(0.27f, -0.295f, radius: 0.078f, binding: skeleton["hair_1"], shade: 1),
                Tail(0.14f, -0.295f, radius: 0.07f, binding: skeleton.Blend("hair_1", "hair_2"), shade: 0.9f),
                Tail(-0.02f, -0.27f, radius: 0.042f, binding: skeleton["hair_2"], shade: 0.85f),
                Tail(-0.18f, -0.31f, radius: 0, binding: skeleton["hair_2"], shade: 1.1f),
            ],
            sides: 8,
            front: Vector3.UnitX,
            capFirst: false,
            capLast: false
        );
        // The rings above carry their own bindings, but the tufts take the current one. It stays
        // set from here on, so hair that should follow the head must be added before this line.
        modeller.Shape.Binding = skeleton["hair_1"];
        modeller.BothSides(() =>
            modeller.Tuft(
                root: new(0.02f, 0.35f, -0.22f),
                bend: new(0.1f, 0.31f, -0.3f),
                tip: new(0.105f, 0.08f, -0.29f),
                width: 0.04f,
                outwards: Vector3.UnitX,
                paint: Face.Hair,
                tipPaint: Face.DarkHair
            )
        );
    }

    /// <summary>
    /// Models one sabre along its own Z axis, with the grip around the origin, and lets BothSides
    /// supply the second. The tier must be 1, 2 or 3, because blades[tier - 1] throws for anything
    /// else.
    /// </summary>
    protected override void AddWeapon(PersonModeller modeller, int tier, Palette palette) =>
        modeller.BothSides(() => modeller.AttachTo("weapon", () =>
            {
                modeller.Shaft(from: -0.1f, to: 0.08f, radius: 0.018f, paint: palette.Leather);
                modeller.Gem(new(0, 0, -0.11f), new(0.028f, 0.03f, 0.04f), palette.Trim);
                // The span grows with the tier: 0.092, 0.114, 0.136. The sweep is 0.03 and 0.09
                // for tiers 1 and 3 but -0.1 for tier 2, which bends that guard the other way.
                modeller.Crossguard(
                    0.08f,
                    span: 0.07f + tier * 0.022f,
                    sweep: tier == 2 ? -0.1f : tier * 0.03f,
                    width: 0.026f,
                    paint: palette.Trim
                );
                // One row per tier, each point giving the position along the blade, the sideways
                // curve and the width. Rows start at 0.08, where the crossguard sits, and end with
                // width 0 to form the point.
                modeller.Gem(new(0, 0, 0.09f), new(0.036f, 0.034f, 0.04f), palette.Glow);
                (float, float, float)[][] blades =
                [
                    [(0.08f, 0, 0.034f), (0.42f, 0.012f, 0.04f), (0.7f, 0.055f, 0.048f), (0.88f, 0.135f, 0)],
                    [(0.08f, 0, 0.026f), (0.42f, 0.005f, 0.036f), (0.72f, 0.05f, 0.072f), (0.92f, 0.19f, 0)],
                    [(0.08f, 0, 0.056f), (0.34f, -0.012f, 0.036f), (0.74f, 0.045f, 0.05f), (1.03f, 0.17f, 0)],
                ];
                // Tier 1 is plain metal with a darker core. The higher tiers use silver regardless
                // of the palette's Metal, which is bronze in tier 2, and let the core take the
                // Glow paint.
                modeller.Blade(
                    steel: tier == 1 ? palette.Metal : Palette.Silver,
                    core: tier == 1 ? palette.Metal * 0.7f : palette.Glow,
                    thickness: 0.012f,
                    blades[tier - 1]
                );
            }));

    /// <summary>
    /// Puts the shared clothes on first, then adds what distinguishes the tier. Skirt angles are in
    /// degrees around the body, with 90 at the front.
    /// </summary>
    protected override void AddArmour(PersonModeller modeller, int tier, Palette palette)
    {
        modeller.Tunic(tier == 2 ? palette.Leather : palette.Cloth, palette.Under, palette.Under);
        modeller.Sleeves(
            tier == 1 ? Palette.Ivory : palette.Cloth,
            tier == 2 ? Face.Skin : palette.Under,
            puff: 0.008f
        );
        modeller.Trousers(palette.Under);
        modeller.Belt(palette);
        switch (tier)
        {
            case 1:
                modeller.Lapels(palette.Trim, Palette.Ivory);
                // The At values are heights on the trunk: a broad darkened leather band from 1.05
                // to 1.17, finished by a narrow trim edge up to 1.185. Its smaller clearance at
                // the end tucks the edge in.
                modeller.WrapAround(
                    modeller.TrunkRing,
                    sides: 12,
                    (At: 1.05f, Clearance: 0.016f, Paint: palette.Leather * 0.8f),
                    (At: 1.17f, Clearance: 0.016f, palette.Trim),
                    (At: 1.185f, Clearance: 0.012f, palette.Trim)
                );
                // Each panel spans 172 degrees, so together with its mirror image it leaves only
                // 16 of 360 degrees open: 12 at the front and 4 at the back.
                modeller.BothSides(() =>
                    modeller.Skirt(
                        from: -88,
                        to: 84,
                        length: 0.3f,
                        paint: palette.Cloth,
                        hem: Palette.Ivory,
                        flare: 0.28f,
                        point: 0.1f
                    )
                );
                modeller.Pouch(150, palette.Leather);
                break;
            case 2:
                modeller.Lapels(palette.Cloth, Palette.Ivory);
                modeller.ShoulderStrap(palette.Leather * 1.7f, clearance: 0.022f);
                modeller.ChestBrooch(palette, clearance: 0.026f, size: 0.04f, height: 1.25f);
                modeller.Skirt(
                    from: 60,
                    to: 120,
                    length: 0.28f,
                    paint: palette.Leather,
                    hem: palette.Trim,
                    flare: 0.12f,
                    point: 0.1f
                );
                // Five leaves of 60 degrees run from 120 to 420, which is 60 again, so they close
                // the circle with the leather front panel from 60 to 120. The lengths are 0.36,
                // 0.41, 0.46, 0.41 and 0.36, longest at the back. Odd leaves are painted at 0.75
                // of the cloth colour to set them apart from their neighbours.
                for (int leaf = 0; leaf < 5; leaf++)
                {
                    modeller.Skirt(
                        from: 120 + leaf * 60,
                        to: 180 + leaf * 60,
                        length: 0.46f - Math.Abs(leaf - 2) * 0.05f,
                        paint: palette.Cloth * (1 - leaf % 2 * 0.25f),
                        hem: palette.Trim,
                        flare: 0.25f,
                        point: 0.16f
                    );
                }
                break;
            default:
                modeller.Breastplate(palette.Metal, palette.Trim, bottom: 1.19f, clearance: 0.018f);
                modeller.ChestBrooch(palette, clearance: 0.022f, size: 0.045f);
                // The side panels stop at 40 degrees and leave the front open from 40 to 140. The
                // ivory panel from 66 to 114 fills the middle, with a gap of 26 degrees on either
                // side.
                modeller.BothSides(() =>
                    modeller.Skirt(
                        from: -88,
                        to: 40,
                        length: 0.58f,
                        paint: palette.Cloth,
                        hem: palette.Trim,
                        flare: 0.24f,
                        point: 0.26f
                    )
                );
                modeller.Skirt(
                    from: 66,
                    to: 114,
                    length: 0.27f,
                    paint: Palette.Ivory,
                    hem: palette.Trim,
                    flare: 0.1f,
                    point: 0.1f
                );
                break;
        }
    }

    protected override void AddHelmet(PersonModeller modeller, int tier, Palette palette)
    {
        // The placement tilts the whole headband by -24 degrees and shifts it, so its height is
        // measured in the tilted space, not in that of the ornaments below.
        modeller.Shape.AddPlaced(position: new(0, 0.035f, 0.085f), turn: Turns.Euler(-24), scale: 1, () =>
            modeller.Headband(
                ByTier(tier, first: palette.Cloth, second: palette.Leather, third: palette.Trim),
                height: 0.2f,
                width: 0.03f,
                clearance: 0.04f
            )
        );
        switch (tier)
        {
            // Two loose ends of the knotted band. They share one root and part from there, one
            // hanging and one standing out, and sit outside BothSides because the knot is on one
            // side only.
            case 1:
                modeller.Tuft(
                    root: new(-0.16f, 0.21f, -0.04f),
                    bend: new(-0.23f, 0.19f, -0.08f),
                    tip: new(-0.21f, 0.04f, -0.1f),
                    width: 0.03f,
                    outwards: -Vector3.UnitX,
                    paint: palette.Cloth,
                    depth: 0.3f
                );
                modeller.Tuft(
                    root: new(-0.16f, 0.21f, -0.04f),
                    bend: new(-0.22f, 0.25f, -0.1f),
                    tip: new(-0.25f, 0.15f, -0.18f),
                    width: 0.03f,
                    outwards: -Vector3.UnitX,
                    paint: palette.Cloth,
                    depth: 0.3f
                );
                break;
            case 2:
                modeller.BothSides(() =>
                    modeller
                        .Shape.With(palette.Trim)
                        .Rod(
                            from: new(0.052f, 0.285f, 0.11f),
                            to: new(0.06f, 0.305f, 0.16f),
                            radius: 0.046f,
                            endRadius: 0.042f,
                            sides: 8
                        )
                );
                // Lens in the end of the rod above: the centre is the rod's end point, and the
                // radius 0.033 fits inside the rim of 0.042. The turn aligns the flat side with
                // the rod, whose direction (0.008, 0.02, 0.05) leans about 68 degrees from
                // vertical and 9 degrees sideways. Recalculate both angles if the rod moves.
                modeller.BothSides(() =>
                    modeller
                        .Shape.With(palette.Glow)
                        .Ball(
                            centre: new(0.06f, 0.305f, 0.16f),
                            radii: new(0.033f, 0.014f, 0.033f),
                            sides: 8,
                            bands: 1,
                            turn: Turns.Euler(pitch: 68, yaw: 9),
                            lowest: 0
                        )
                );
                modeller.Tuft(
                    root: new(0.16f, 0.22f, 0),
                    bend: new(0.2f, 0.38f, -0.02f),
                    tip: new(0.2f, 0.48f, -0.18f),
                    width: 0.04f,
                    outwards: Vector3.UnitX,
                    paint: Palette.Ivory,
                    tipPaint: palette.Cloth,
                    depth: 0.25f
                );
                break;
            default:
                modeller.Brooch(new(0, 0.3f, 0.155f), size: 0.055f, palette);
                modeller.HeadFeathers(feathers: 3, length: 0.22f, root: palette.Metal, tips: palette.Cloth * 1.3f);
                break;
        }
    }

    /// <summary>
    /// The plate grows from 0.085 to 0.099 with the tier. Tier 1 is plain leather without extra
    /// plates. The tuft coordinates reach beyond 1, far more than the plate's size, because they
    /// are in the plate's own scaled space.
    /// </summary>
    protected override void AddShoulder(PersonModeller modeller, int tier, Palette palette) =>
        modeller.ShoulderPlate(
            size: 0.078f + tier * 0.007f,
            plates: tier == 1 ? 0 : 1,
            paint: tier == 1 ? palette.Leather : palette.Metal,
            palette.Trim,
            () =>
            {
                // The tier check in the loop condition skips the tufts for tier 1. Otherwise three
                // are made, fanned out by i = -1, 0 and 1.
                for (int i = -1; i <= 1 && tier > 1; i++)
                {
                    // Tier 2 droops outwards to a height of -0.1. Tier 3 stands up, with the
                    // middle tip at 1.3 and the outer ones at 0.9.
                    var tip =
                        tier == 2
                            ? new Vector3(1.9f, -0.1f, i * 0.9f)
                            : new Vector3(1.5f, 1.3f - Math.Abs(i) * 0.4f, i * 0.7f);
                    modeller.Tuft(
                        root: new(0, 0.8f, i * 0.2f),
                        bend: new(1, 0.85f, i * 0.6f),
                        tip,
                        width: 0.42f,
                        outwards: Vector3.UnitY,
                        paint: tier == 2 ? palette.Cloth : palette.Trim,
                        tipPaint: palette.Cloth * 1.3f,
                        depth: 0.3f
                    );
                }
            }
        );

    /// <summary>
    /// The function passed to Cape shapes the hem from the sideways position, and taking Math.Abs
    /// or a cosine of side keeps it symmetrical.
    /// </summary>
    protected override void AddCape(PersonModeller modeller, int tier, Palette palette)
    {
        modeller.Scarf(tier == 3 ? Palette.Ivory : palette.Cloth, fullness: 0.025f);
        if (tier == 1)
        {
            modeller.Cape(palette, length: 0.6f, width: 0.21f, side => Math.Abs(side) * 0.2f, hem: Palette.Ivory);
        }
        else if (tier == 2)
        {
            // Adds waves to the slope: the result is 0 at side 0, 0.15 at 0.25, 0.1 at 0.5 and 0.2
            // at 1. The constant 0.05 cancels the cosine in the middle, so the value never drops
            // below zero.
            modeller.Cape(palette, length: 0.85f, width: 0.28f, side =>
                Math.Abs(side) * 0.2f + 0.05f - MathF.Cos(side * 4 * MathF.PI) * 0.05f
            );
        }
        else
        {
            // The value is 0 at 0.75 on either side, about 0.41 in the middle and 0.14 at side 1,
            // which gives two points instead of one.
            modeller.Cape(
                palette,
                length: 1.1f,
                width: 0.3f,
                side => Math.Abs(Math.Abs(side) - 0.75f) * 0.55f,
                hem: palette.Trim
            );
        }
    }

    /// <summary>
    /// The cuff starts at 1.47, 1.34 and 1.21 for the three tiers and flares a little more each
    /// time. Only tier 3 passes metal to Fist; the others pass null.
    /// </summary>
    protected override void AddGauntlet(PersonModeller modeller, int tier, Palette palette)
    {
        modeller.Fist(palette.Leather, tier == 3 ? palette.Metal : null);
        modeller.Cuff(
            from: 1.6f - tier * 0.13f,
            flare: 0.01f + tier * 0.005f,
            paint: tier == 1 ? palette.Leather : palette.Metal,
            rim: ByTier(tier, first: palette.Cloth, second: palette.Leather, third: palette.Trim)
        );
        if (tier > 1)
        {
            // All three points are taken at angle 0 of the arm rings, so the fin runs straight
            // along the outside of the arm. The clearance grows from 0.01 to 0.08, which lifts its
            // tip off the sleeve.
            modeller.Tuft(
                modeller.ArmRing(at: 1.85f, clearance: 0.01f).PointAt(0),
                bend: modeller.ArmRing(at: 1.4f, clearance: 0.03f).PointAt(0),
                tip: modeller.ArmRing(at: 1, clearance: 0.08f).PointAt(0),
                width: 0.028f,
                outwards: Vector3.UnitX,
                paint: palette.Cloth
            );
        }
    }

    /// <summary>
    /// The boot height doesn't rise with the tier: tier 2 has the lowest at 0.68. Tier 3 is the
    /// only one in metal and adds the matching knee guard.
    /// </summary>
    protected override void AddShoe(PersonModeller modeller, int tier, Palette palette)
    {
        modeller.Boot(
            ByTier(tier, first: 1.15f, second: 0.68f, third: 1.08f),
            paint: tier == 3 ? palette.Metal : palette.Leather,
            rim: tier == 3 ? palette.Trim : palette.Leather * 1.5f,
            toe: tier == 1 ? palette.Leather * 0.75f : palette.Trim,
            flare: 0.02f
        );
        if (tier == 3)
            modeller.KneeGuard(palette.Metal, palette.Trim);
    }
}
