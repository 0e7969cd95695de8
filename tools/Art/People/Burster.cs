namespace Orvane.Art.People;

/// <summary>The broad warrior in plate, with a red cape and a sword as long as himself.</summary>
internal sealed partial class Burster : Hero
{
    private static readonly Paint Fur = 0xB8AC98;

    protected override string Name => "burster";

    protected override Physique Physique { get; } = new(Chest: 1.26f, Waist: 1.12f, Hips: 1.08f, Limbs: 1.25f);

    protected override Features Face { get; } =
        new(0xD89C78, 0xA87438, 0x3C96E8)
        {
            Jaw = 1,
            Eyes = 0.016f,
            Frown = 0.012f,
            Brows = 0.0075f,
            Nose = 1.3f,
            Smile = 0.002f,
        };

    protected override Palette[] Palettes { get; } =
    [
        new(0xA02428, 0x303650, Palette.Iron, Palette.Bronze, 0x64402A, Paint.Metallic(0xB42A2E)),
        new(
            0x9C3420,
            0x3A2C2C,
            Paint.Metallic(0x44424E, 0.55f),
            Palette.Bronze,
            0x4A2E22,
            Paint.Glowing(0xF04810, 0.5f)
        ),
        new(0x981830, 0x232A54, Palette.Silver, Palette.Gold, 0x50302A, Paint.Glowing(0x1C88F0, 0.55f)),
    ];

    protected override float WeaponLength => 1.4f;

    protected override Edge[] Edges { get; } = [new("weapon", 0.3f, 1.6f, "#FFB060F2")];

    protected override Tint Light { get; } = new("#FF7C34", "#D82804");

    protected override void Hair(Tailor tailor, Skeleton skeleton)
    {
        tailor.HairCap(Face.Hair * 0.9f, ease: 0.02f);
        tailor.Beard(Face with { Hair = Face.Hair * 0.85f }, 0.03f, 0.011f);

        // A mane swept back from the brow: each lock lies on the next, and only its end lifts off.
        (Vector3 Root, Vector3 Bend, Vector3 Tip)[] mane =
        [
            (new(0.05f, 0.25f, 0.105f), new(0.085f, 0.385f, 0.1f), new(0.115f, 0.395f, -0.07f)),
            (new(0.1f, 0.235f, 0.06f), new(0.155f, 0.31f, 0.02f), new(0.18f, 0.32f, -0.12f)),
            (new(0.04f, 0.3f, 0.02f), new(0.07f, 0.38f, -0.08f), new(0.08f, 0.37f, -0.22f)),
            (new(0.115f, 0.2f, -0.01f), new(0.155f, 0.22f, -0.09f), new(0.15f, 0.2f, -0.21f)),
            (new(0.05f, 0.28f, -0.06f), new(0.075f, 0.29f, -0.17f), new(0.075f, 0.23f, -0.26f)),
            (new(0.06f, 0.19f, -0.1f), new(0.075f, 0.12f, -0.15f), new(0.07f, 0.03f, -0.18f)),
        ];
        tailor.Both(() => Array.ForEach(mane, Sweep));
        Sweep((new(0, 0.25f, 0.11f), new(0, 0.41f, 0.16f), new(0, 0.435f, -0.04f)));
        Sweep((new(0, 0.31f, -0.03f), new(0, 0.35f, -0.14f), new(0, 0.31f, -0.28f)));
        Sweep((new(0, 0.22f, -0.11f), new(0, 0.17f, -0.18f), new(0, 0.08f, -0.23f)));

        void Sweep((Vector3 Root, Vector3 Bend, Vector3 Tip) path) =>
            tailor.Lock(
                path.Root,
                path.Bend,
                path.Tip,
                0.064f,
                path.Bend - new Vector3(0, 0.16f, 0),
                Face.Hair * 0.85f,
                Face.Hair * 1.35f,
                0.55f
            );
    }

    protected override void Weapon(Tailor tailor, int tier, Palette palette) => tailor.On("weapon", () =>
        {
            tailor.Shaft(-0.26f, 0.12f, 0.024f, palette.Leather);
            tailor.Gem(new(0, 0, -0.28f), new(0.045f, 0.05f, 0.06f), palette.Trim);
            tailor
                .Shape.With(palette.Trim)
                .Box(new(0, 0, 0.135f), new(0.07f, tier == 1 ? 0.34f : 0.2f, 0.07f), bevel: 0.018f);
            tailor.Gem(new(0, 0, 0.15f), new(0.062f, 0.045f, 0.06f), palette.Glow);
            switch (tier)
            {
                case 1:
                    tailor.Blade(
                        palette.Metal,
                        palette.Metal * 0.6f,
                        0.018f,
                        (0.16f, 0, 0.095f),
                        (1.24f, 0, 0.105f),
                        (1.44f, 0, 0)
                    );
                    break;
                case 2:
                    tailor.Quillons(0.13f, 0.24f, -0.12f, 0.04f, Palette.Ivory);
                    tailor.Blade(
                        palette.Metal,
                        palette.Glow,
                        0.02f,
                        (0.16f, 0, 0.085f),
                        (0.42f, 0, 0.085f),
                        (0.44f, -0.025f, 0.125f),
                        (0.9f, 0, 0.115f),
                        (1.3f, 0, 0.16f),
                        (1.55f, 0.15f, 0)
                    );
                    break;
                default:
                    tailor.Quillons(0.13f, 0.27f, 0.2f, 0.048f, palette.Trim);
                    tailor.Blade(
                        palette.Metal,
                        palette.Glow,
                        0.02f,
                        (0.16f, 0, 0.08f),
                        (0.34f, 0, 0.14f),
                        (0.44f, 0, 0.095f),
                        (1.18f, 0, 0.115f),
                        (1.3f, 0, 0.145f),
                        (1.62f, 0, 0)
                    );
                    break;
            }
        });

    protected override void Armour(Tailor tailor, int tier, Palette palette)
    {
        tailor.Wrap(
            tailor.Trunk,
            12,
            (0.8f, -0.05f, palette.Under),
            (0.92f, 0, palette.Under),
            (1.05f, 0.004f, tier == 1 ? palette.Cloth : palette.Metal * 0.75f),
            (1.17f, 0.012f, palette.Under)
        );
        tailor.Breastplate(palette.Metal, palette.Trim);
        tailor.Sleeves(tier == 2 ? Face.Skin : palette.Cloth, tier == 2 ? Face.Skin : palette.Under);
        tailor.Trousers(palette.Under, 0.008f);
        tailor.Belt(palette, 0.075f);
        tailor.Skirt(
            62,
            118,
            0.3f + tier * 0.08f,
            palette.Cloth,
            tier == 1 ? palette.Cloth * 0.7f : palette.Trim,
            0.12f,
            0.08f,
            0.006f
        );
        tailor.Both(() =>
            tailor.Skirt(
                -62,
                56,
                tier == 3 ? 0.33f : 0.27f,
                tier == 1 ? palette.Leather : palette.Metal,
                tier == 2 ? Fur : palette.Trim,
                0.25f,
                0.06f
            )
        );
        if (tier == 1)
        {
            tailor.Baldric(palette.Leather, 0.044f);
            return;
        }

        tailor.ChestBrooch(palette, 0.036f, 0.07f);
        tailor.Both(() =>
            tailor.Lock(
                new(0.02f, 1.28f, 0.204f),
                new(0.13f, 1.29f, 0.2f),
                new(0.19f, 1.4f, 0.1f),
                0.034f,
                Vector3.UnitZ,
                tier == 2 ? Palette.Ivory : palette.Trim
            )
        );
    }

    protected override void Helmet(Tailor tailor, int tier, Palette palette)
    {
        tailor.Headband(tier == 1 ? palette.Cloth : palette.Metal, 0.212f, tier == 1 ? 0.036f : 0.05f);
        if (tier == 1)
        {
            tailor.WrapArc(Tailor.Skull, 4, 60, 120, (0.21f, 0.028f, palette.Metal), (0.25f, 0.028f, palette.Metal));
            tailor.Both(() =>
                tailor.Lock(
                    new(0, 0.23f, -0.16f),
                    new(0.05f, 0.22f, -0.25f),
                    new(0.07f, 0.06f, -0.27f),
                    0.028f,
                    -Vector3.UnitZ,
                    palette.Cloth,
                    depth: 0.3f
                )
            );
            return;
        }

        tailor.Brooch(new(0, 0.24f, 0.15f), 0.045f, palette);
        tailor.WrapArc(
            Tailor.Skull,
            8,
            165,
            375,
            (0.06f, 0.055f, palette.Trim),
            (0.08f, 0.044f, palette.Metal),
            (0.215f, 0.024f, palette.Metal)
        );
        tailor.Both(() =>
            tailor.Lock(
                new(0.142f, 0.22f, 0.04f),
                new(0.155f, 0.1f, 0.05f),
                new(0.105f, 0.02f, 0.105f),
                0.042f,
                Vector3.UnitX,
                palette.Metal,
                depth: 0.35f
            )
        );
        if (tier == 2)
        {
            tailor.Both(() =>
                tailor
                    .Shape.With(Palette.Ivory * 0.7f)
                    .Spike(
                        new(0.12f, 0.24f, 0.02f),
                        new(0.34f, 0.24f, 0.03f),
                        new(0.26f, 0.48f, 0.1f),
                        0.048f,
                        0.048f,
                        tipPaint: Palette.Ivory,
                        steps: 4,
                        sides: 5
                    )
            );
        }
        else
        {
            tailor.TempleWings(3, 0.27f, palette.Trim, Palette.Ivory);
        }
    }

    protected override void Shoulder(Tailor tailor, int tier, Palette palette) =>
        tailor.Pauldron(0.115f + tier * 0.016f, 1, palette.Metal, tier == 2 ? Fur : palette.Trim, () =>
        {
            for (int i = -1; i <= 1 && tier == 2; i++)
            {
                tailor
                    .Shape.With(Palette.Ivory)
                    .Spike(
                        new(0.15f, 0.6f, i * 0.45f),
                        new(0.3f, 1.2f, i * 0.7f),
                        new(0.1f, 1.75f - Math.Abs(i) * 0.3f, i * 0.85f),
                        0.24f,
                        0.24f,
                        steps: 2
                    );
            }
            for (int i = 0; i < 2 && tier == 3; i++)
            {
                tailor.Lock(
                    new(-0.3f + i * 0.6f, 0.75f - i * 0.2f, 0),
                    new(0.5f + i * 0.5f, 0.95f - i * 0.4f, 0),
                    new(0.9f + i * 0.6f, 1.75f - i * 0.7f, 0),
                    0.42f,
                    Vector3.UnitY,
                    palette.Trim
                );
            }
        });

    protected override void Cape(Tailor tailor, int tier, Palette palette)
    {
        tailor.Scarf(tier == 2 ? Fur : palette.Cloth, tier == 2 ? 0.07f : 0.045f);
        if (tier == 1)
            tailor.Cape(palette, 0.85f, 0.32f, side => side * side * 0.06f);
        else if (tier == 2)
            tailor.Cape(palette, 1.05f, 0.36f, side => 0.07f - MathF.Cos(side * 4 * MathF.PI) * 0.07f);
        else
            tailor.Cape(palette, 1.2f, 0.42f, side => Math.Abs(side) * 0.14f, palette.Trim);
    }

    protected override void Gauntlet(Tailor tailor, int tier, Palette palette)
    {
        tailor.Fist(palette.Leather, tier == 1 ? null : palette.Metal);
        tailor.Cuff(
            tier == 1 ? 1.4f : 1.22f,
            0.012f + tier * 0.007f,
            tier == 1 ? palette.Leather : palette.Metal,
            ByTier(tier, palette.Metal, Fur, palette.Trim)
        );
        if (tier > 1)
        {
            tailor.Lock(
                tailor.Arm(1.8f, 0.01f).PointAt(0),
                tailor.Arm(1.3f, 0.04f).PointAt(0),
                tailor.Arm(0.95f, 0.09f).PointAt(0),
                0.036f,
                Vector3.UnitX,
                tier == 2 ? Palette.Ivory : palette.Trim
            );
        }
    }

    protected override void Shoe(Tailor tailor, int tier, Palette palette)
    {
        tailor.Boot(
            tier == 1 ? 1.25f : 1.1f,
            tier == 3 ? palette.Metal : palette.Leather,
            ByTier(tier, palette.Leather * 1.3f, Fur, palette.Trim),
            tier == 3 ? palette.Trim : palette.Metal,
            tier == 2 ? 0.04f : 0.024f
        );
        tailor.KneeGuard(palette.Metal, ByTier<Paint?>(tier, null, Palette.Ivory, palette.Trim));
    }
}
