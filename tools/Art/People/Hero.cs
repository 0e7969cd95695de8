namespace Orvane.Art.People;

/// <summary>
/// One of the classes that players choose from. Looks 1 to 3 of each part are the tiers of gear; 4 and 5 of armour,
/// cape and weapon are the festival and the royal costume; weapon 6 is an ancient one whose set has been liberated. The
/// last look of those three parts is the winter costume.
/// </summary>
internal abstract class Hero
{
    private const float DodgeMetres = 4.2f;

    /// <summary>
    /// The cape is crumpled under the back: in its full length it would have to stand up to get out of the ground. The
    /// front of a robe lies flat on stretched legs: over a bent knee it would be a tent.
    /// </summary>
    private static readonly Pose Flat = Pose
        .Rest.Scale("cape_1", 0.8f, 0.2f, 0.2f)
        .Scale("apron_1", 1, 1, 0.25f)
        .Both(side => side.Scale("apron_1_r", 1, 1, 0.25f))
        .Step("foot_l", 0, -0.13f, 0);

    private static readonly Palette Festival = new(
        0xC83870,
        Palette.Ivory,
        Palette.Silver,
        Palette.Gold,
        0x1C8488,
        Paint.Glowing(0xF03888, 0.4f)
    );
    private static readonly Palette Royal = new(
        0x48248C,
        Palette.Ivory,
        Palette.Gold,
        Palette.Gold,
        0xA02034,
        Paint.Glowing(0x9040F0, 0.5f)
    );
    private static readonly Palette Winter = new(
        0x1E7C9C,
        0xD4DCE8,
        Paint.Glowing(0x58B8E0, 0.25f),
        Palette.Silver,
        0x1C2C5C,
        Paint.Glowing(0x40E0E8, 0.5f)
    );

    private static readonly Palette Awakened = new Palette(
        Palette.Ivory,
        Palette.Ivory,
        Paint.Glowing(0xF0C060, 0.35f),
        Palette.Gold,
        0x281830,
        Paint.Glowing(0xFF7018, 0.9f)
    ).Dyeable;

    protected abstract string Name { get; }

    protected abstract Physique Physique { get; }

    protected abstract Features Face { get; }

    /// <summary>One for each tier.</summary>
    protected abstract Palette[] Palettes { get; }

    /// <summary>From the grip to the point, which stays above the ground.</summary>
    protected abstract float WeaponLength { get; }

    protected abstract Edge[] Edges { get; }

    /// <summary>
    /// The light of its class, that of the weapon: it breaks out with a charged skill, and stands round whoever enters.
    /// </summary>
    protected abstract Tint Light { get; }

    /// <summary>
    /// What each of <see cref="Blows"/> does. It reaches as far as its skill's range and the hero's radius together.
    /// </summary>
    protected abstract Blow[] Strikes { get; }

    protected abstract Bearing Bearing { get; }

    /// <summary>The tier whose shape the winter weapon takes in ice.</summary>
    protected virtual int WinterWeaponTier => 1;

    /// <summary>The sounds of its weapon, taken in turn.</summary>
    protected virtual string[] Swishes => ["swing_1", "swing_2", "swing_3"];

    public Figure Make()
    {
        var skeleton = AddOwnBones(Physique.MakeHeroSkeleton(WeaponLength));
        var figure = new Figure(Name, skeleton)
        {
            Role = Role.Hero,
            Speeds = (Bearing.RunSpeed, Bearing.DashSpeed),
            Tint = Light,
        };
        var tailor = new Tailor(figure.Body, skeleton, Physique);
        tailor.Head(Face, figure.Decals);
        tailor.OnHead(() => Hair(tailor, skeleton));

        Shape Cut(Action<Tailor> model)
        {
            var cutter = new Tailor(new Shape(), skeleton, Physique);
            model(cutter);
            return cutter.Shape;
        }

        Shape[] Tiers(Action<Tailor, int, Palette> model) =>
            [
                .. Palettes.Select(
                    (palette, i) => Cut(cutter => model(cutter, i + 1, i == 0 ? palette : palette.Dyeable))
                ),
            ];
        figure.Parts["weapon"] =
        [
            .. Tiers((cutter, tier, palette) => Weapon(cutter, tier, palette.Forged)),
            Cut(cutter => Weapon(cutter, 2, Festival)),
            Cut(cutter => Weapon(cutter, 3, Royal)),
            Cut(AwakenedWeapon),
            Cut(cutter => Weapon(cutter, WinterWeaponTier, Winter)),
        ];
        figure.Parts["armor"] = [.. Tiers(Armour), Cut(FestivalGarb), Cut(RoyalGarb), Cut(WinterGarb)];
        figure.Parts["helmet"] = Tiers((cutter, tier, palette) => cutter.OnHead(() => Helmet(cutter, tier, palette)));
        figure.Parts["shoulder"] = Tiers((cutter, tier, palette) => cutter.Both(() => Shoulder(cutter, tier, palette)));
        figure.Parts["cape"] =
        [
            .. Tiers(Cape),
            Cut(cutter => cutter.ButterflyWings(0xF0DC90, Festival.Cloth, Festival.Leather, 0x48284C)),
            Cut(cutter => cutter.FeatheredWings(0xE4E2E8, 0x9C78E0, Palette.Gold)),
            Cut(cutter => cutter.CrystalWings(Winter.Cloth, Winter.Metal, Paint.Glowing(0xD8F4FF, 0.3f))),
        ];
        figure.Parts["gauntlet"] = Tiers((cutter, tier, palette) => cutter.Both(() => Gauntlet(cutter, tier, palette)));
        figure.Parts["shoes"] = Tiers((cutter, tier, palette) => cutter.Both(() => Shoe(cutter, tier, palette)));
        Tailor.Weather(figure);
        figure.Edges.AddRange(Edges);
        figure.Motions.AddRange([
            Bearing.Breathing("idle", Bearing.Stance, 1.5f),
            Bearing.Run("move"),
            Bearing.Walk("ui_enter", 2),
            .. Shows(),
            Bearing.Flinch(),
            .. Bearing.Mishaps(),
            Bearing.Die(Flat),
            Bearing.Die(Flat).Ended("dead"),
        ]);
        figure.Motions.Single(motion => motion.Name == "emote_1").Event(0.4f, "Speech()");
        figure.Motions.Single(motion => motion.Name == "dodge").Travel(0, DodgeMetres, 0.56f).Effect(0, "fx_dust");
        foreach (var (i, (motion, blow)) in Blows().Zip(Strikes).Index())
            figure.Add(motion.Swishing(Swishes[i % Swishes.Length]), blow);

        // Begun any sooner, it would end as the skill's own pose takes over.
        figure
            .Motions.Single(motion => motion.Name == "skill_9")
            .Event(0.2f, $"ExecCutscene(@Prefabs/Cutscene/ancient_{Name})");
        figure.Add(Bearing.Grab(), new Blow(Zone.Ahead(1, 1), Impact.KnockDown, Flairs.Dust));
        return figure;
    }

    protected static T ByTier<T>(int tier, T first, T second, T third) =>
        tier == 1 ? first
        : tier == 2 ? second
        : third;

    protected static Blow Ancient(Flair flair) =>
        new(Zone.Around(5.5f), Impact.KnockDown, Flairs.Shock, Flairs.Rune, flair) { IsAncient = true, Jolt = 1.6f };

    protected virtual Skeleton AddOwnBones(Skeleton skeleton) => skeleton;

    /// <summary>The three attacks of the series, and the skills in the order of their blends in the tables.</summary>
    protected abstract IEnumerable<Motion> Blows();

    /// <summary>Dash, dodge, spawn, greeting, victory, and the poses of the menus.</summary>
    protected abstract IEnumerable<Motion> Shows();

    protected abstract void Hair(Tailor tailor, Skeleton skeleton);

    protected abstract void Weapon(Tailor tailor, int tier, Palette palette);

    protected abstract void Armour(Tailor tailor, int tier, Palette palette);

    protected abstract void Helmet(Tailor tailor, int tier, Palette palette);

    protected abstract void Shoulder(Tailor tailor, int tier, Palette palette);

    protected abstract void Cape(Tailor tailor, int tier, Palette palette);

    protected abstract void Gauntlet(Tailor tailor, int tier, Palette palette);

    protected abstract void Shoe(Tailor tailor, int tier, Palette palette);

    private static void FestivalGarb(Tailor tailor)
    {
        tailor.Tunic(Festival.Cloth, Festival.Under, Festival.Under);
        tailor.Sleeves(Festival.Under, Festival.Cloth, 0.035f);
        tailor.Trousers(Festival.Under, 0.025f);
        tailor.Lapels(Festival.Trim, Festival.Under);
        tailor.Belt(Festival, 0.11f);
        for (int petal = 0; petal < 6; petal++)
        {
            tailor.Skirt(
                petal * 60,
                petal * 60 + 60,
                0.42f,
                petal % 2 == 0 ? Festival.Leather : Festival.Cloth,
                Festival.Trim,
                0.3f,
                0.12f
            );
        }
    }

    private static void WinterGarb(Tailor tailor)
    {
        tailor.Tunic(Winter.Cloth, Winter.Leather, Winter.Under);
        tailor.Sleeves(Winter.Under, Winter.Cloth, 0.04f);
        tailor.Trousers(Winter.Leather, 0.015f);
        tailor.Scarf(Winter.Under, 0.06f);
        tailor.ChestBrooch(Winter, 0.028f, 0.07f, 1.22f);
        tailor.Belt(Winter, 0.08f);
        tailor.Skirt(105, 435, 0.52f, Winter.Cloth, Winter.Under, 0.3f);
        for (int icicle = 0; icicle < 8; icicle++)
            tailor.Skirt(icicle * 45, icicle * 45 + 45, 0.16f, Winter.Under, Winter.Metal, 0.14f, 0.5f, 0.012f);
    }

    private static void RoyalGarb(Tailor tailor)
    {
        tailor.Tunic(Royal.Cloth, Royal.Under, Royal.Trim);
        tailor.Sleeves(Royal.Cloth, Royal.Cloth * 0.85f, 0.018f);
        tailor.Trousers(Royal.Under);
        tailor.Lapels(Royal.Trim, Royal.Under);
        tailor.Baldric(Royal.Leather, 0.024f, 26);
        tailor.ChestBrooch(Royal, 0.028f, height: 1.24f);
        tailor.Belt(Royal);
        tailor.Skirt(60, 120, 0.34f, Royal.Leather, Royal.Trim, 0.1f, 0.08f, -0.006f);
        tailor.Skirt(115, 425, 0.64f, Royal.Cloth, Royal.Trim, 0.28f, 0.2f);
    }

    /// <summary>The ancient shape turned to light, in a coil of floating shards.</summary>
    private void AwakenedWeapon(Tailor tailor)
    {
        const int shards = 9;
        Weapon(tailor, 2, Awakened);
        foreach (var edge in Edges)
        {
            tailor.On(edge.Bone, () =>
            {
                for (int shard = 0; shard < shards; shard++)
                {
                    var (across, along) = MathF.SinCos(shard * 2.4f);
                    var place = new Vector3(across * 0.1f, along * 0.17f, 0.25f + 0.65f * shard / (shards - 1));
                    tailor.Gem(place * WeaponLength, new Vector3(0.02f, 0.02f, 0.065f) * WeaponLength, Awakened.Glow);
                }
            });
        }
    }
}
