/*
 * Assembles a complete hero figure from what a derived class supplies: proportions, face,
 * palettes, models, motions and attacks. CreateFigure is the entry point. It makes the skeleton,
 * models the head and hair into the body, then fills the exchangeable parts, the weapon trails,
 * the motions and the attacks. AddParts calls the abstract Add methods once per tier and adds
 * costumes that all heroes share. The later steps look up motions by name, so they depend on what
 * the earlier ones have added.
 */
namespace Orvane.Art.People;

internal abstract class HeroFigure
{
    private const float DodgeMetres = 4.2f;

    /// <summary>
    /// Flattens the clothes of dead heroes, who lie on their backs. The cape must stay hidden under the body, and a
    /// robe must not stand up like a tent.
    /// </summary>
    private static readonly Pose FlattenedClothes = Pose
        .Rest.Scale("cape_1", 0.8f, 0.2f, 0.2f)
        .Scale("apron_1", 1, 1, 0.25f)
        .BothSides(side => side.Scale("apron_1_r", 1, 1, 0.25f))
        .PlaceFoot("foot_l", 0, -0.13f, 0);

    /// <summary>
    /// The costume palettes are used as they are, without Dyeable or WithMetalDyedLikeCloth, unlike
    /// those of the upper tiers and their weapons.
    /// </summary>
    private static readonly Palette Festival = new(
        Cloth: 0xC83870,
        Under: Palette.Ivory,
        Metal: Palette.Silver,
        Trim: Palette.Gold,
        Leather: 0x1C8488,
        Glow: Paint.Glowing(rgb: 0xF03888, glow: 0.4f)
    );

    private static readonly Palette Royal = new(
        Cloth: 0x48248C,
        Under: Palette.Ivory,
        Metal: Palette.Gold,
        Trim: Palette.Gold,
        Leather: 0xA02034,
        Glow: Paint.Glowing(rgb: 0x9040F0, glow: 0.5f)
    );

    private static readonly Palette Winter = new(
        Cloth: 0x1E7C9C,
        Under: 0xD4DCE8,
        Metal: Paint.Glowing(rgb: 0x58B8E0, glow: 0.25f),
        Trim: Palette.Silver,
        Leather: 0x1C2C5C,
        Glow: Paint.Glowing(rgb: 0x40E0E8, glow: 0.5f)
    );

    /// <summary>
    /// Passed to the tier 2 weapon of each hero, which gives that shape its own colours. Its Glow
    /// also colours the floating shards.
    /// </summary>
    private static readonly Palette UnlockedAncient = new Palette(
        Palette.Ivory,
        Under: Palette.Ivory,
        Metal: Paint.Glowing(rgb: 0xF0C060, glow: 0.35f),
        Trim: Palette.Gold,
        Leather: 0x281830,
        Glow: Paint.Glowing(rgb: 0xFF7018, glow: 0.9f)
    ).Dyeable;

    protected abstract string Name { get; }

    /// <summary>
    /// Read again for the skeleton and for every part, so it must give the same proportions each
    /// time, or the clothes would not fit the body.
    /// </summary>
    protected abstract BodyShape BodyShape { get; }

    protected abstract FaceFeatures Face { get; }

    /// <summary>
    /// Needs at least three entries, for tiers 1, 2 and 3. Fewer make ModelTiers fail, and it
    /// ignores any more.
    /// </summary>
    protected abstract Palette[] TierPalettes { get; }

    /// <summary>
    /// Distance in metres from the hand to the tip of the weapon. Animations keep the tip above the ground.
    /// </summary>
    protected abstract float WeaponLength { get; }

    /// <summary>
    /// Besides drawing trails, they tell AddUnlockedAncientWeapon which bones carry a weapon.
    /// </summary>
    protected abstract WeaponTrail[] Trails { get; }

    protected abstract Tint EffectTint { get; }

    /// <summary>Hit zones and effects of the <see cref="AttackMotions"/>, in the same order.</summary>
    protected abstract Attack[] Attacks { get; }

    protected abstract PersonMotions Motions { get; }

    /// <summary>The winter costume uses the weapon model of this tier.</summary>
    protected virtual int WinterWeaponTier => 1;

    /// <summary>
    /// The attacks take these in turn and start again after the last. It must not be empty, because
    /// the index is a remainder of its length.
    /// </summary>
    protected virtual string[] SwingSounds => ["swing_1", "swing_2", "swing_3"];

    /// <summary>
    /// The order matters: the skeleton comes first because the body and all parts are bound to it,
    /// AdjustColours gets the figure once its models are there, and AddAttacks follows AddMotions.
    /// </summary>
    public Figure CreateFigure()
    {
        var skeleton = AddOwnBones(BodyShape.CreateHeroSkeleton(WeaponLength));
        var figure = new Figure(Name, skeleton)
        {
            Role = Role.Hero,
            Speeds = (PersonMotions.RunSpeed, PersonMotions.DashSpeed),
            EffectTint = EffectTint,
        };
        var modeller = new PersonModeller(figure.Body, skeleton, BodyShape);
        modeller.Head(Face, figure.Decals);
        // Head and hair go into the figure's body and not into a part, so they are the same with
        // every helmet.
        modeller.AttachToHead(() => AddHair(modeller, skeleton));
        AddParts(figure);
        PersonModeller.AdjustColours(figure);

        figure.Trails.AddRange(Trails);
        AddMotions(figure);
        AddAttacks(figure);
        return figure;
    }

    /// <summary>
    /// Any tier other than 1 or 2 gets the third value. All three arguments are evaluated before
    /// one is chosen.
    /// </summary>
    protected static T ByTier<T>(int tier, T first, T second, T third) =>
        tier == 1 ? first
        : tier == 2 ? second
        : third;

    /// <summary>
    /// The attack that ancient skills have in common, with a radius of 5.5 and a knock-down. Only
    /// the last effect layer differs between classes.
    /// </summary>
    protected static Attack AncientAttack(EffectLayer classEffect) =>
        new(Zone.Around(5.5f), Reaction: HitReaction.KnockDown, EffectLayers.Shock, EffectLayers.Rune, classEffect)
        {
            IsAncient = true,
            CameraShakeDegrees = 1.6f,
        };

    /// <summary>
    /// Runs before the figure is created. The skeleton it returns is the one used from then on, so
    /// an override must return the extended one.
    /// </summary>
    protected virtual Skeleton AddOwnBones(Skeleton skeleton) => skeleton;

    /// <summary>
    /// Returns the motions of all attacks and skills. Don't rename them: the column iBlend0 of the skill tables
    /// contains the numbers in their names, such as 3 for "skill_3".
    /// </summary>
    protected abstract IEnumerable<Motion> AttackMotions();

    /// <summary>
    /// Must contain exactly one "emote_1" and one "dodge": AddMotions looks for both with Single,
    /// which throws if there is none or more than one.
    /// </summary>
    protected abstract IEnumerable<Motion> OtherMotions();

    protected abstract void AddHair(PersonModeller modeller, Skeleton skeleton);

    /// <summary>
    /// Also called with costume palettes, at tier 2 for festival and ancient, 3 for royal, and
    /// WinterWeaponTier for winter. The tier therefore stands for the shape, and colours should
    /// come from the palette.
    /// </summary>
    protected abstract void AddWeapon(PersonModeller modeller, int tier, Palette palette);

    protected abstract void AddArmour(PersonModeller modeller, int tier, Palette palette);

    /// <summary>
    /// Runs inside AttachToHead, so positions are relative to the head, as in AddHair.
    /// </summary>
    protected abstract void AddHelmet(PersonModeller modeller, int tier, Palette palette);

    /// <summary>
    /// Runs inside BothSides, like AddGauntlet and AddShoe, so it models one side only.
    /// </summary>
    protected abstract void AddShoulder(PersonModeller modeller, int tier, Palette palette);

    protected abstract void AddCape(PersonModeller modeller, int tier, Palette palette);

    protected abstract void AddGauntlet(PersonModeller modeller, int tier, Palette palette);

    protected abstract void AddShoe(PersonModeller modeller, int tier, Palette palette);

    /// <summary>
    /// Do not change the order of the weapons, capes and so on: "burster_weapon_6" in an item table means the sixth
    /// weapon.
    /// </summary>
    private void AddParts(Figure figure)
    {
        // Numbers 1 to 3 are the tiers, 4 festival, 5 royal, 6 ancient and 7 winter. Armour and
        // capes have no ancient model, so their winter one is number 6.
        figure.Parts["weapon"] =
        [
            .. ModelTiers((modeller, tier, palette) => AddWeapon(modeller, tier, palette.WithMetalDyedLikeCloth)),
            ModelPart(modeller => AddWeapon(modeller, tier: 2, Festival)),
            ModelPart(modeller => AddWeapon(modeller, tier: 3, Royal)),
            ModelPart(AddUnlockedAncientWeapon),
            ModelPart(modeller => AddWeapon(modeller, WinterWeaponTier, Winter)),
        ];
        figure.Parts["armor"] =
        [
            .. ModelTiers(AddArmour),
            ModelPart(AddFestivalCostume),
            ModelPart(AddRoyalCostume),
            ModelPart(AddWinterCostume),
        ];
        figure.Parts["helmet"] = ModelTiers(
            (modeller, tier, palette) => modeller.AttachToHead(() => AddHelmet(modeller, tier, palette))
        );
        figure.Parts["shoulder"] = ModelTiers(
            (modeller, tier, palette) => modeller.BothSides(() => AddShoulder(modeller, tier, palette))
        );
        figure.Parts["cape"] =
        [
            .. ModelTiers(AddCape),
            ModelPart(modeller =>
                modeller.ButterflyWings(
                    middle: 0xF0DC90,
                    upper: Festival.Cloth,
                    lower: Festival.Leather,
                    edge: 0x48284C
                )
            ),
            ModelPart(modeller => modeller.FeatheredWings(root: 0xE4E2E8, tips: 0x9C78E0, edge: Palette.Gold)),
            ModelPart(modeller =>
                modeller.CrystalWings(
                    root: Winter.Cloth,
                    body: Winter.Metal,
                    tips: Paint.Glowing(rgb: 0xD8F4FF, glow: 0.3f)
                )
            ),
        ];
        figure.Parts["gauntlet"] = ModelTiers(
            (modeller, tier, palette) => modeller.BothSides(() => AddGauntlet(modeller, tier, palette))
        );
        figure.Parts["shoes"] = ModelTiers(
            (modeller, tier, palette) => modeller.BothSides(() => AddShoe(modeller, tier, palette))
        );

        // Each part gets a shape of its own, so that it can be exchanged, but shares the skeleton
        // and proportions of the figure, so that it fits and moves with the body.
        Shape ModelPart(Action<PersonModeller> model)
        {
            var modeller = new PersonModeller(new Shape(), figure.Skeleton, BodyShape);
            model(modeller);
            return modeller.Shape;
        }

        // The game shows the models of tiers 2 and 3 in several colours, so their palettes must be dyeable.
        Shape[] ModelTiers(Action<PersonModeller, int, Palette> model)
        {
            Palette[] palettes = [TierPalettes[0], TierPalettes[1].Dyeable, TierPalettes[2].Dyeable];
            // Tiers count from 1 and the palettes from 0, hence i + 1.
            return [.. palettes.Select((palette, i) => ModelPart(modeller => model(modeller, i + 1, palette)))];
        }
    }

    private void AddMotions(Figure figure)
    {
        // The death is made twice: once as the motion itself and once as "dead", which holds its
        // last pose. Both flatten the clothes in the same way, so nothing jumps when one follows
        // the other.
        figure.Motions.AddRange([
            PersonMotions.Breathing("idle", Motions.Stance, strength: 1.5f),
            Motions.Run("move"),
            Motions.Walk("ui_enter", stepsPerFoot: 2),
            .. OtherMotions(),
            Motions.Flinch(),
            .. Motions.HeavyHitReactions(),
            Motions.Die(FlattenedClothes),
            Motions.Die(FlattenedClothes).HoldLastPose("dead"),
        ]);

        var victory = figure.Motions.Single(motion => motion.Name == "emote_1");
        victory.Event(0.4f, "Speech()");
        var dodge = figure.Motions.Single(motion => motion.Name == "dodge");
        // Covers 4.2 m in 0.56 s, which is 7.5 m per second.
        dodge.Travel(0, DodgeMetres, seconds: 0.56f).ShowEffect(0, "fx_dust");
    }

    private void AddAttacks(Figure figure)
    {
        // Zip pairs motions and attacks by position and silently drops whatever has no partner, so
        // both lists need the same length and order. With three sounds, the fourth attack has i =
        // 3 and gets the first sound again.
        foreach (var (i, (motion, attack)) in AttackMotions().Zip(Attacks).Index())
            figure.AddAttack(motion.WithSwingSounds(SwingSounds[i % SwingSounds.Length]), attack);

        const float secondsUntilPreviousMotionHasFadedOut = 0.2f;
        // Looked up only after the loop, which is what adds the skills to the figure.
        var strongestSkill = figure.Motions.Single(motion => motion.Name == "skill_9");
        strongestSkill.Event(secondsUntilPreviousMotionHasFadedOut, $"ExecCutscene(@Prefabs/Cutscene/ancient_{Name})");

        // Added outside the loop, so it has no swing sound and needs no entry in Attacks.
        figure.AddAttack(
            Motions.Grab(),
            new Attack(Zone.Ahead(distance: 1, radius: 1), HitReaction.KnockDown, EffectLayers.Dust)
        );
    }

    private static void AddFestivalCostume(PersonModeller modeller)
    {
        modeller.Tunic(Festival.Cloth, Festival.Under, Festival.Under);
        modeller.Sleeves(Festival.Under, Festival.Cloth, puff: 0.035f);
        modeller.Trousers(Festival.Under, puff: 0.025f);
        modeller.Lapels(Festival.Trim, Festival.Under);
        modeller.Belt(Festival, width: 0.11f);
        // Six petals of 60 degrees close the circle. Their number is even, so the two colours also
        // alternate where the last petal meets the first.
        for (int petal = 0; petal < 6; petal++)
        {
            modeller.Skirt(
                from: petal * 60,
                to: petal * 60 + 60,
                length: 0.42f,
                paint: petal % 2 == 0 ? Festival.Leather : Festival.Cloth,
                hem: Festival.Trim,
                flare: 0.3f,
                point: 0.12f
            );
        }
    }

    private static void AddWinterCostume(PersonModeller modeller)
    {
        modeller.Tunic(Winter.Cloth, Winter.Leather, Winter.Under);
        modeller.Sleeves(Winter.Under, Winter.Cloth, puff: 0.04f);
        modeller.Trousers(Winter.Leather, puff: 0.015f);
        modeller.Scarf(Winter.Under, fullness: 0.06f);
        modeller.ChestBrooch(Winter, clearance: 0.028f, size: 0.07f, height: 1.22f);
        modeller.Belt(Winter, width: 0.08f);
        // Runs from 105 past 360 to 435, which is 75 degrees, so the coat is open for 30 degrees
        // at the front, round 90.
        modeller.Skirt(from: 105, to: 435, length: 0.52f, paint: Winter.Cloth, hem: Winter.Under, flare: 0.3f);
        // Eight points of 45 degrees go all the way round, on a layer above the coat.
        for (int icicle = 0; icicle < 8; icicle++)
        {
            modeller.Skirt(
                from: icicle * 45,
                to: icicle * 45 + 45,
                length: 0.16f,
                paint: Winter.Under,
                hem: Winter.Metal,
                flare: 0.14f,
                point: 0.5f,
                layer: 0.012f
            );
        }
    }

    private static void AddRoyalCostume(PersonModeller modeller)
    {
        modeller.Tunic(Royal.Cloth, Royal.Under, Royal.Trim);
        modeller.Sleeves(Royal.Cloth, Royal.Cloth * 0.85f, puff: 0.018f);
        modeller.Trousers(Royal.Under);
        modeller.Lapels(Royal.Trim, Royal.Under);
        modeller.ShoulderStrap(Royal.Leather, clearance: 0.024f, widthDegrees: 26);
        modeller.ChestBrooch(Royal, clearance: 0.028f, height: 1.24f);
        modeller.Belt(Royal);
        // Fills the opening of the coat below, which runs from 115 to 425, or 65 degrees. They
        // overlap by 5 degrees on each side, and the negative layer keeps this panel underneath.
        modeller.Skirt(
            from: 60,
            to: 120,
            length: 0.34f,
            paint: Royal.Leather,
            hem: Royal.Trim,
            flare: 0.1f,
            point: 0.08f,
            layer: -0.006f
        );
        modeller.Skirt(
            from: 115,
            to: 425,
            length: 0.64f,
            paint: Royal.Cloth,
            hem: Royal.Trim,
            flare: 0.28f,
            point: 0.2f
        );
    }

    private void AddUnlockedAncientWeapon(PersonModeller modeller)
    {
        const int shards = 9;
        AddWeapon(modeller, tier: 2, UnlockedAncient);
        // A hero with trails on two bones gets a full coil of shards on each.
        foreach (var edge in Trails)
        {
            modeller.AttachTo(edge.Bone, () =>
            {
                for (int shard = 0; shard < shards; shard++)
                {
                    // A turn of 2.4 radians, about 137.5 degrees, keeps neighbouring shards from
                    // lining up, so nine of them look like a loose coil.
                    var (across, along) = MathF.SinCos(shard * 2.4f);
                    // Places are fractions of the weapon's length. Dividing by shards - 1 puts the
                    // first shard at 0.25, the middle one at 0.575 and the last exactly at 0.9.
                    // The coil is flattened: 0.1 across and 0.17 along Y.
                    var place = new Vector3(across * 0.1f, along * 0.17f, 0.25f + 0.65f * shard / (shards - 1));
                    modeller.Gem(
                        place * WeaponLength,
                        new Vector3(0.02f, 0.02f, 0.065f) * WeaponLength,
                        UnlockedAncient.Glow
                    );
                }
            });
        }
    }
}
