namespace Orvane.Art.People;

/// <summary>
/// The silver-haired mage in violet robes and a pointed hat, who draws a blade of light from her staff.
/// </summary>
internal sealed partial class Blade : Hero
{
    /// <summary>From the grip to the stone.</summary>
    private const float StaffHead = 0.88f;

    /// <summary>The blade of light is modelled so small that it hides in the stone, and grows by this much.</summary>
    private const float LightGrowth = 20;

    protected override string Name => "blade";

    protected override Physique Physique { get; } =
        new(Chest: 0.88f, Waist: 0.84f, Hips: 0.96f, Limbs: 0.84f, Bust: 0.02f);

    protected override Features Face { get; } =
        new(0xE8B8A4, 0xA8ACDC, 0xA868F8)
        {
            Eyes = 0.024f,
            Frown = -0.001f,
            Brows = 0.0036f,
            Nose = 0.75f,
            Lashes = true,
        };

    protected override Palette[] Palettes { get; } =
    [
        new(0x4C3098, 0x282040, Palette.Bronze, 0xC8A860, 0x64402C, Paint.Glowing(0x8040F0, 0.55f)),
        new(0x283480, 0x98B0E0, Palette.Silver, Palette.Silver, 0x2C2848, Paint.Glowing(0x2090F0, 0.55f)),
        new(0x5C2090, 0xD0CCD8, Palette.Gold, Palette.Gold, 0x38204C, Paint.Glowing(0xE030B0, 0.55f)),
    ];

    protected override float WeaponLength => StaffHead;

    protected override Edge[] Edges { get; } = [new("weapon", 0.8f, 2.3f, "#C090FFF2")];

    protected override Tint Light { get; } = new("#C090FF", "#5818D8");

    protected override Skeleton AddOwnBones(Skeleton skeleton) =>
        skeleton
            .Add("light", "weapon", skeleton.At("weapon") + Vector3.UnitZ * StaffHead)
            .Add("hair_1", "head", Physique.Chin + new Vector3(0, 0.17f, -0.14f))
            .Lag(
                new Chain(["hair_1"], Physique.Chin + new Vector3(0, -0.24f, -0.21f))
                {
                    Stiffness = 80,
                    Weight = 0.4f,
                    Avoids = [("cape_1", 0.07f), ("cape_2", 0.05f)],
                }
            );

    protected override void Hair(Tailor tailor, Skeleton skeleton)
    {
        tailor.HairCap(Face.Hair, ears: 0.1f, nape: 0.05f, ease: 0.02f);
        tailor.Strand(Face, 90, 90, 0.168f, 0.034f);
        tailor.Both(() =>
        {
            tailor.Strand(Face, 76, 66, 0.185f);
            tailor.Strand(Face, 52, 42, 0.165f);
            tailor.Lock(
                new(0.11f, 0.26f, 0.04f),
                new(0.175f, 0.08f, 0.06f),
                new(0.1f, -0.18f, 0.135f),
                0.044f,
                new(1, 0, 0.6f),
                Face.Hair,
                Face.Hair * 0.85f
            );
        });
        tailor.Shape.Changed(
            () =>
            {
                for (int degrees = 170; degrees <= 370; degrees += 25)
                {
                    var way = Tailor.Towards(degrees);
                    var tip = new Vector3(way.X * 0.17f, -0.1f + way.Z * 0.16f, -0.15f + way.Z * 0.08f);
                    tailor.Lock(
                        Tailor.Scalp(degrees, 0.25f, -0.01f),
                        Tailor.Scalp(degrees, 0.17f, 0.06f) with
                        {
                            Y = 0.08f,
                        },
                        tip,
                        0.066f,
                        way,
                        Face.Hair,
                        Paint.Mix(Face.Hair, Face.Iris, 0.35f),
                        0.4f
                    );
                }
            },
            corner => corner with { Binding = Hanging(skeleton.At("hair_1").Y - corner.Position.Y) }
        );

        Binding Hanging(float drop) => skeleton.Between("head", "hair_1", Math.Clamp(drop * 5, 0, 1));
    }

    // The first staff is of wood.
    protected override int WinterWeaponTier => 3;

    protected override void Weapon(Tailor tailor, int tier, Palette palette)
    {
        tailor.On("weapon", () =>
        {
            tailor.Shaft(-0.85f, StaffHead - 0.14f, 0.024f, tier == 1 ? Palette.Wood : palette.Leather);
            tailor.Shaft(-0.12f, 0.32f, 0.03f, palette.Cloth);
            tailor.Gem(new(0, 0, -0.86f), new(0.034f, 0.034f, 0.09f), palette.Metal);
            tailor.Gem(new(0, 0, StaffHead - 0.16f), new(0.05f, 0.05f, 0.07f), palette.Metal);
        });
        tailor.On("light", () => StaffCrown(tailor, tier, palette), Turns.Euler(90));
        tailor.On(
            "light",
            () =>
                tailor.Blade(
                    palette.Glow,
                    Paint.Glowing(0xFFFFFF),
                    0.025f,
                    palette.Glow with
                    {
                        Glow = 1,
                    },
                    (0, 0, 0.02f),
                    (0.28f, 0, 0.14f),
                    (0.42f, 0, 0.09f),
                    (1.1f, 0, 0.085f),
                    (1.4f, 0, 0)
                ),
            scale: 1 / LightGrowth
        );
    }

    protected override void Armour(Tailor tailor, int tier, Palette palette)
    {
        var (robe, inner) = tier == 3 ? (palette.Under, palette.Cloth) : (palette.Cloth, palette.Under);
        tailor.Tunic(robe, palette.Leather, palette.Trim);
        tailor.Sleeves(robe, robe * 0.9f, 0.008f + tier * 0.006f);
        tailor.Trousers(palette.Leather * 0.7f);
        tailor.Lapels(palette.Trim, inner);
        tailor.Belt(palette, 0.08f);
        if (tier == 1)
        {
            tailor.Skirt(0, 360, 0.66f, robe, palette.Trim);
            tailor.Skirt(68, 112, 0.56f, inner, palette.Trim, point: 0.08f, layer: 0.02f);
            tailor.Pouch(20, palette.Leather);
            return;
        }

        tailor.ChestBrooch(palette, 0.012f, 0.042f, 1.33f);
        tailor.Skirt(0, 360, tier == 2 ? 0.5f : 0.74f, inner, palette.Trim, 0.17f);
        tailor.Skirt(118, 422, tier == 2 ? 0.76f : 0.58f, robe, palette.Trim, 0.25f, 0.16f, 0.012f);
    }

    protected override void Helmet(Tailor tailor, int tier, Palette palette) =>
        tailor.PointedHat(
            0.25f + tier * 0.028f,
            0.26f + tier * 0.05f,
            tier == 3 ? palette.Under : palette.Cloth,
            tier == 3 ? palette.Cloth : palette.Leather,
            palette.Trim,
            () =>
            {
                tailor.Brooch(new(0, 0.055f, 0.152f), 0.035f + tier * 0.008f, palette);
                if (tier == 2)
                {
                    tailor.Lock(
                        new(0.14f, 0.04f, 0.04f),
                        new(0.24f, 0.26f, 0),
                        new(0.26f, 0.3f, -0.24f),
                        0.055f,
                        Vector3.UnitX,
                        Palette.Ivory,
                        palette.Glow,
                        0.25f
                    );
                }
                for (int degrees = 10; degrees < 360 && tier == 3; degrees += 40)
                {
                    tailor
                        .Shape.With(palette.Trim)
                        .Spike(
                            Tailor.Towards(degrees) * 0.14f + Vector3.UnitY * 0.05f,
                            Tailor.Towards(degrees) * 0.145f + Vector3.UnitY * 0.1f,
                            Tailor.Towards(degrees) * 0.17f + Vector3.UnitY * 0.19f,
                            0.036f,
                            0.012f,
                            Tailor.Towards(degrees),
                            steps: 1
                        );
                }
            }
        );

    protected override void Shoulder(Tailor tailor, int tier, Palette palette) =>
        tailor.Pauldron(0.088f + tier * 0.006f, 0, tier == 2 ? palette.Metal : palette.Cloth * 0.8f, palette.Trim, () =>
        {
            if (tier > 1)
                tailor.Gem(new(0.35f, tier == 2 ? 1 : 1.55f, 0), new(0.3f, 0.6f, 0.3f), palette.Glow);
            if (tier == 3)
            {
                tailor.Lock(
                    new(0.1f, 0.6f, 0),
                    new(1.4f, 0.3f, 0),
                    new(1.5f, 1.5f, 0),
                    0.6f,
                    -Vector3.UnitY,
                    palette.Trim,
                    depth: 0.35f
                );
            }
        });

    protected override void Cape(Tailor tailor, int tier, Palette palette)
    {
        tailor.Scarf(ByTier(tier, palette.Cloth * 0.75f, Palette.Ivory, palette.Trim), tier == 2 ? 0.035f : 0.02f);
        tailor.Cape(
            palette with
            {
                Cloth = palette.Cloth * 0.78f,
            },
            0.5f + tier * 0.235f,
            0.2f + tier * 0.06f,
            side => tier == 2 ? 0.2f - Math.Abs(side) * 0.2f : side * side * 0.16f,
            palette.Trim
        );
    }

    protected override void Gauntlet(Tailor tailor, int tier, Palette palette)
    {
        tailor.Fist(ByTier(tier, Face.Skin, palette.Leather, palette.Under));
        tailor.BellSleeve(palette, 0.03f + tier * 0.012f);
    }

    protected override void Shoe(Tailor tailor, int tier, Palette palette) =>
        tailor.Boot(
            1.55f - tier * 0.14f,
            tier == 3 ? palette.Under : palette.Leather,
            palette.Trim,
            tier == 1 ? palette.Leather : palette.Metal,
            0.016f,
            0.015f * tier
        );

    /// <summary>Around the stone, standing upright.</summary>
    private static void StaffCrown(Tailor tailor, int tier, Palette palette)
    {
        tailor.Shape.Binding = tailor.Bone("weapon");
        tailor.Gem(new(0, 0.03f, 0), new Vector3(0.055f, 0.1f, 0.055f) * (0.9f + tier * 0.12f), palette.Glow);
        var root = new Vector3(0, -0.17f, 0);
        foreach (
            float degrees in (float[])(
                tier == 1 ? [30, 150, 270]
                : tier == 2 ? [0, 180]
                : [0, 90, 180, 270]
            )
        )
        {
            var way = Tailor.Towards(degrees);
            var (bulge, tip) =
                tier == 1 ? (0.2f, 0.13f)
                : tier == 2 ? (0.4f, 0.16f + degrees / 1200)
                : (0.26f, 0.26f);
            tailor.Lock(
                root,
                way * bulge - Vector3.UnitY * 0.06f,
                way * 0.06f + Vector3.UnitY * tip,
                0.032f,
                way,
                tier == 1 ? Palette.Wood : palette.Metal,
                depth: 1
            );
            if (tier == 3)
            {
                tailor.Lock(
                    root,
                    root + way * 0.14f,
                    way * 0.24f + Vector3.UnitY * 0.02f,
                    0.028f,
                    -Vector3.UnitY,
                    palette.Metal,
                    palette.Glow
                );
            }
        }
    }
}
