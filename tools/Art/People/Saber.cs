namespace Orvane.Art.People;

/// <summary>The slim duellist in teal, with a copper ponytail and a sabre in each hand.</summary>
internal sealed partial class Saber : Hero
{
    protected override string Name => "saber";

    protected override Physique Physique { get; } =
        new(Chest: 0.88f, Waist: 0.8f, Hips: 0.98f, Limbs: 0.86f, Bust: 0.025f);

    protected override Features Face { get; } =
        new(0xE8B094, 0xB84428, 0x38C890)
        {
            Eyes = 0.021f,
            Frown = 0.007f,
            Nose = 0.8f,
            Lashes = true,
        };

    protected override Palette[] Palettes { get; } =
    [
        new(0x14747C, 0x28303E, Palette.Iron, Palette.Bronze, 0x70462C, Paint.Metallic(0x14747C)),
        new(0x28704C, 0x5C5444, Palette.Bronze, Palette.Gold, 0x4A3024, Paint.Glowing(0x38C040, 0.4f)),
        new(0x107C98, 0x182444, Palette.Silver, Palette.Gold, 0x2C3458, Paint.Glowing(0x10C0C0, 0.5f)),
    ];

    protected override float WeaponLength => 0.92f;

    protected override Edge[] Edges { get; } =
    [new("weapon", 0.15f, 1.05f, "#60F0E0F2"), new("weapon_l", 0.15f, 1.05f, "#60F0E0F2")];

    protected override Tint Light { get; } = new("#60F0E0", "#0878A8");

    protected override Skeleton AddOwnBones(Skeleton skeleton) =>
        skeleton
            .Add("hair_1", "head", Physique.Chin + new Vector3(0, 0.36f, -0.2f))
            .Add("hair_2", "hair_1", Physique.Chin + new Vector3(0, 0.14f, -0.29f))
            .Lag(
                new Chain(["hair_1", "hair_2"], Physique.Chin + new Vector3(0, -0.16f, -0.28f))
                {
                    Stiffness = 70,
                    Weight = 0.35f,
                    Avoids = [("cape_1", 0.1f)],
                }
            );

    protected override void Hair(Tailor tailor, Skeleton skeleton)
    {
        tailor.HairCap(Face.Hair);
        tailor.Strand(Face, 112, 92, 0.175f);
        tailor.Strand(Face, 95, 66, 0.185f, 0.044f);
        tailor.Strand(Face, 70, 42, 0.16f, 0.044f);
        tailor.Strand(Face, 128, 132, 0.18f);
        tailor.Both(() => tailor.Strand(Face, 35, 22, 0.02f, 0.036f, 0.004f));
        tailor.Shape.With(Palette.Gold).Rod(new(0, 0.29f, -0.1f), new(0, 0.345f, -0.15f), 0.042f, 0.036f);

        Ring Tail(float y, float z, float radius, Binding binding, float shade) =>
            new(new(0, y, z), radius) { Binding = binding, Paint = Face.Hair * shade };
        tailor.Shape.Tube(
            [
                Tail(0.33f, -0.135f, 0.03f, skeleton["head"], 0.8f),
                Tail(0.365f, -0.185f, 0.052f, skeleton["head"], 1.1f),
                Tail(0.35f, -0.25f, 0.07f, skeleton.Between("head", "hair_1", 0.6f), 1.15f),
                Tail(0.27f, -0.295f, 0.078f, skeleton["hair_1"], 1),
                Tail(0.14f, -0.295f, 0.07f, skeleton.Between("hair_1", "hair_2"), 0.9f),
                Tail(-0.02f, -0.27f, 0.042f, skeleton["hair_2"], 0.85f),
                Tail(-0.18f, -0.31f, 0, skeleton["hair_2"], 1.1f),
            ],
            8,
            Vector3.UnitX,
            capFirst: false,
            capLast: false
        );
        tailor.Shape.Binding = skeleton["hair_1"];
        tailor.Both(() =>
            tailor.Lock(
                new(0.02f, 0.35f, -0.22f),
                new(0.1f, 0.31f, -0.3f),
                new(0.105f, 0.08f, -0.29f),
                0.04f,
                Vector3.UnitX,
                Face.Hair,
                Face.DarkHair
            )
        );
    }

    protected override void Weapon(Tailor tailor, int tier, Palette palette) =>
        tailor.Both(() => tailor.On("weapon", () =>
            {
                tailor.Shaft(-0.1f, 0.08f, 0.018f, palette.Leather);
                tailor.Gem(new(0, 0, -0.11f), new(0.028f, 0.03f, 0.04f), palette.Trim);
                tailor.Quillons(0.08f, 0.07f + tier * 0.022f, tier == 2 ? -0.1f : tier * 0.03f, 0.026f, palette.Trim);
                tailor.Gem(new(0, 0, 0.09f), new(0.036f, 0.034f, 0.04f), palette.Glow);
                (float, float, float)[][] blades =
                [
                    [(0.08f, 0, 0.034f), (0.42f, 0.012f, 0.04f), (0.7f, 0.055f, 0.048f), (0.88f, 0.135f, 0)],
                    [(0.08f, 0, 0.026f), (0.42f, 0.005f, 0.036f), (0.72f, 0.05f, 0.072f), (0.92f, 0.19f, 0)],
                    [(0.08f, 0, 0.056f), (0.34f, -0.012f, 0.036f), (0.74f, 0.045f, 0.05f), (1.03f, 0.17f, 0)],
                ];
                tailor.Blade(
                    tier == 1 ? palette.Metal : Palette.Silver,
                    tier == 1 ? palette.Metal * 0.7f : palette.Glow,
                    0.012f,
                    blades[tier - 1]
                );
            }));

    protected override void Armour(Tailor tailor, int tier, Palette palette)
    {
        tailor.Tunic(tier == 2 ? palette.Leather : palette.Cloth, palette.Under, palette.Under);
        tailor.Sleeves(tier == 1 ? Palette.Ivory : palette.Cloth, tier == 2 ? Face.Skin : palette.Under, 0.008f);
        tailor.Trousers(palette.Under);
        tailor.Belt(palette);
        switch (tier)
        {
            case 1:
                tailor.Lapels(palette.Trim, Palette.Ivory);
                tailor.Wrap(
                    tailor.Trunk,
                    12,
                    (1.05f, 0.016f, palette.Leather * 0.8f),
                    (1.17f, 0.016f, palette.Trim),
                    (1.185f, 0.012f, palette.Trim)
                );
                tailor.Both(() => tailor.Skirt(-88, 84, 0.3f, palette.Cloth, Palette.Ivory, 0.28f, 0.1f));
                tailor.Pouch(150, palette.Leather);
                break;
            case 2:
                tailor.Lapels(palette.Cloth, Palette.Ivory);
                tailor.Baldric(palette.Leather * 1.7f, 0.022f);
                tailor.ChestBrooch(palette, 0.026f, 0.04f, 1.25f);
                tailor.Skirt(60, 120, 0.28f, palette.Leather, palette.Trim, 0.12f, 0.1f);
                for (int leaf = 0; leaf < 5; leaf++)
                {
                    tailor.Skirt(
                        120 + leaf * 60,
                        180 + leaf * 60,
                        0.46f - Math.Abs(leaf - 2) * 0.05f,
                        palette.Cloth * (1 - leaf % 2 * 0.25f),
                        palette.Trim,
                        0.25f,
                        0.16f
                    );
                }
                break;
            default:
                tailor.Breastplate(palette.Metal, palette.Trim, 1.19f, 0.018f);
                tailor.ChestBrooch(palette, 0.022f, 0.045f);
                tailor.Both(() => tailor.Skirt(-88, 40, 0.58f, palette.Cloth, palette.Trim, 0.24f, 0.26f));
                tailor.Skirt(66, 114, 0.27f, Palette.Ivory, palette.Trim, 0.1f, 0.1f);
                break;
        }
    }

    protected override void Helmet(Tailor tailor, int tier, Palette palette)
    {
        tailor.Shape.Placed(new(0, 0.035f, 0.085f), Turns.Euler(-24), 1, () =>
            tailor.Headband(ByTier(tier, palette.Cloth, palette.Leather, palette.Trim), 0.2f, 0.03f, 0.04f)
        );
        switch (tier)
        {
            case 1:
                tailor.Lock(
                    new(-0.16f, 0.21f, -0.04f),
                    new(-0.23f, 0.19f, -0.08f),
                    new(-0.21f, 0.04f, -0.1f),
                    0.03f,
                    -Vector3.UnitX,
                    palette.Cloth,
                    depth: 0.3f
                );
                tailor.Lock(
                    new(-0.16f, 0.21f, -0.04f),
                    new(-0.22f, 0.25f, -0.1f),
                    new(-0.25f, 0.15f, -0.18f),
                    0.03f,
                    -Vector3.UnitX,
                    palette.Cloth,
                    depth: 0.3f
                );
                break;
            case 2:
                tailor.Both(() =>
                    tailor
                        .Shape.With(palette.Trim)
                        .Rod(new(0.052f, 0.285f, 0.11f), new(0.06f, 0.305f, 0.16f), 0.046f, 0.042f, 8)
                );
                tailor.Both(() =>
                    tailor
                        .Shape.With(palette.Glow)
                        .Ball(new(0.06f, 0.305f, 0.16f), new(0.033f, 0.014f, 0.033f), 8, 1, Turns.Euler(68, 9), 0)
                );
                tailor.Lock(
                    new(0.16f, 0.22f, 0),
                    new(0.2f, 0.38f, -0.02f),
                    new(0.2f, 0.48f, -0.18f),
                    0.04f,
                    Vector3.UnitX,
                    Palette.Ivory,
                    palette.Cloth,
                    0.25f
                );
                break;
            default:
                tailor.Brooch(new(0, 0.3f, 0.155f), 0.055f, palette);
                tailor.TempleWings(3, 0.22f, palette.Metal, palette.Cloth * 1.3f);
                break;
        }
    }

    protected override void Shoulder(Tailor tailor, int tier, Palette palette) =>
        tailor.Pauldron(
            0.078f + tier * 0.007f,
            tier == 1 ? 0 : 1,
            tier == 1 ? palette.Leather : palette.Metal,
            palette.Trim,
            () =>
            {
                for (int i = -1; i <= 1 && tier > 1; i++)
                {
                    var tip =
                        tier == 2
                            ? new Vector3(1.9f, -0.1f, i * 0.9f)
                            : new Vector3(1.5f, 1.3f - Math.Abs(i) * 0.4f, i * 0.7f);
                    tailor.Lock(
                        new(0, 0.8f, i * 0.2f),
                        new(1, 0.85f, i * 0.6f),
                        tip,
                        0.42f,
                        Vector3.UnitY,
                        tier == 2 ? palette.Cloth : palette.Trim,
                        palette.Cloth * 1.3f,
                        0.3f
                    );
                }
            }
        );

    protected override void Cape(Tailor tailor, int tier, Palette palette)
    {
        tailor.Scarf(tier == 3 ? Palette.Ivory : palette.Cloth, 0.025f);
        if (tier == 1)
        {
            tailor.Cape(palette, 0.6f, 0.21f, side => Math.Abs(side) * 0.2f, Palette.Ivory);
        }
        else if (tier == 2)
        {
            tailor.Cape(palette, 0.85f, 0.28f, side =>
                Math.Abs(side) * 0.2f + 0.05f - MathF.Cos(side * 4 * MathF.PI) * 0.05f
            );
        }
        else
        {
            tailor.Cape(palette, 1.1f, 0.3f, side => Math.Abs(Math.Abs(side) - 0.75f) * 0.55f, palette.Trim);
        }
    }

    protected override void Gauntlet(Tailor tailor, int tier, Palette palette)
    {
        tailor.Fist(palette.Leather, tier == 3 ? palette.Metal : null);
        tailor.Cuff(
            1.6f - tier * 0.13f,
            0.01f + tier * 0.005f,
            tier == 1 ? palette.Leather : palette.Metal,
            ByTier(tier, palette.Cloth, palette.Leather, palette.Trim)
        );
        if (tier > 1)
        {
            tailor.Lock(
                tailor.Arm(1.85f, 0.01f).PointAt(0),
                tailor.Arm(1.4f, 0.03f).PointAt(0),
                tailor.Arm(1, 0.08f).PointAt(0),
                0.028f,
                Vector3.UnitX,
                palette.Cloth
            );
        }
    }

    protected override void Shoe(Tailor tailor, int tier, Palette palette)
    {
        tailor.Boot(
            ByTier(tier, 1.15f, 0.68f, 1.08f),
            tier == 3 ? palette.Metal : palette.Leather,
            tier == 3 ? palette.Trim : palette.Leather * 1.5f,
            tier == 1 ? palette.Leather * 0.75f : palette.Trim,
            0.02f
        );
        if (tier == 3)
            tailor.KneeGuard(palette.Metal, palette.Trim);
    }
}
