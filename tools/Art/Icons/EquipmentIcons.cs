/*
 * Builds the recipe tables for worn armour, jewellery and weapons, with names put together from
 * class, part, tier, element and influence. `Pieces` lists the armour combinations, and `DrawPart`
 * sends each one to the drawing code of its class. Some items reuse recipes from
 * `BursterArmourIcons`, `JewelleryIcons` and `WeaponIcons` with materials replaced; the others are
 * drawn here. Nothing is drawn while a table is built, because each entry is a lambda that runs
 * later with the caller's pen.
 */
using static Orvane.Art.Icons.IconMaterial;
using static Orvane.Art.Icons.Outline;

namespace Orvane.Art.Icons;

/// <summary>
/// Icons of ordinary equipment have the colours of the 3D model. Icons of ancient equipment have the colour of an
/// element, such as orange for fire.
/// </summary>
internal static class EquipmentIcons
{
    /// <summary>
    /// The position in this array is the class number used throughout: it selects the row in
    /// `Cloths` and the branch in `DrawPart`. A new order would give the classes each other's
    /// armour.
    /// </summary>
    private static readonly string[] Classes = ["burster", "saber", "blade"];
    /// <summary>
    /// The names go into the icon keys and also select the `switch` branches. "shoes" has no case
    /// of its own and is drawn by `default`, as any new name would be for saber and blade.
    /// </summary>
    private static readonly string[] Parts = ["armor", "helmet", "shoulder", "cape", "gauntlet", "shoes"];
    /// <summary>
    /// Each name is combined with tiers 2 and 3, and the result, such as `item_ring_2`, must be a
    /// key in `JewelleryIcons.All`.
    /// </summary>
    private static readonly string[] Jewels = ["amulet", "earring", "ring"];
    /// <summary>
    /// The name becomes part of the icon key, and the tone replaces the item's main colours.
    /// </summary>
    private static readonly (string Name, IconMaterial Tone)[] Elements =
    [
        ("fire", Fire),
        ("ice", Ice),
        ("thunder", Blue),
        ("poison", Green),
        ("dark", Violet),
    ];

    /// <summary>
    /// Main colours of armour that has no element. The first index is the hero class, in the order of
    /// <see cref="Classes"/>. The second index is the tier minus 1.
    /// </summary>
    private static readonly IconMaterial[][] Cloths =
    [
        [Red, Red, Red],
        [Teal, Green, Blue],
        [Violet, Blue, Rose],
    ];

    /// <summary>
    /// Gives 3 classes * 6 parts * 3 tiers = 54 icons, without jewellery or weapons.
    /// </summary>
    public static IconRecipes Ordinary
    {
        get
        {
            var all = new IconRecipes();
            foreach (var (heroClass, part, tier) in Pieces(1))
            {
                // Each pass of the loop has its own variables, so every stored lambda keeps its
                // own piece. For example, `item_saber_cape_2` reads `Cloths[1][1]`, which is
                // green, at the time it is drawn.
                all[$"item_{Classes[heroClass]}_{part}_{tier}"] = pen =>
                    DrawPart(pen, heroClass, part, tier, cloth: Cloths[heroClass][tier - 1]);
            }
            return all;
        }
    }

    /// <summary>
    /// Returns the icons of an ancient set: armour, jewellery and weapons. Each item has an icon for each element, such
    /// as an orange one for fire.
    /// </summary>
    public static IconRecipes AncientSet(AncientInfluence influence)
    {
        // For each element the set gets 36 armour icons, 6 jewels and 6 weapon icons, so 240 for
        // the five elements.
        var all = new IconRecipes();
        foreach (var (element, colour) in Elements)
        {
            // Ancient armour starts at tier 2, so each part has two variants, 2 and 3.
            foreach (var (heroClass, part, tier) in Pieces(lowestTier: 2))
            {
                // The crest is drawn when the recipe runs and before the part, so it lies behind
                // the armour.
                all[$"item_{Classes[heroClass]}_{part}_{tier}_{element}_{influence.Name}"] = pen =>
                    DrawPart(WithCrest(pen, colour), heroClass, part, tier, cloth: colour);
            }
            foreach (string jewel in Jewels)
            {
                AddJewel($"item_{jewel}_2", element, colour);
                AddJewel($"item_{jewel}_3", element, colour);
            }
            foreach (string weapon in (string[])["gs", "sabre", "staff"])
                AddWeapon($"weapon_{weapon}_0{influence.WeaponNumber}", element, colour);
        }
        return all;

        // The crest is drawn first with the pen as it came, and only then does `WithMetals`
        // prepare the pen for the item. In the other order, the change of metals would also apply
        // to the crest.
        Pen WithCrest(Pen pen, IconMaterial colour) => influence.WithMetals(influence.DrawCrest(pen, colour));

        // Looks up the jewel when the icon is drawn, so a name missing from `JewelleryIcons.All`
        // does not show while the table is built.
        void AddJewel(string name, string element, IconMaterial colour) =>
            all[$"{name}_{element}_{influence.Name}"] = pen =>
            {
                // Green, blue and ice in the reused drawing all become the colour of the element.
                // Since the three have the same target, their order does not matter.
                var jewelPen = WithCrest(pen, colour)
                    .ReplaceMaterial(Green, colour)
                    .ReplaceMaterial(Blue, colour)
                    .ReplaceMaterial(Ice, colour);
                JewelleryIcons.All[name](jewelPen);
            };

        // Adds two icons for each weapon: one without a crest, and one with a crest and the
        // influence name in its key. Neither goes through `WithMetals`, unlike armour and jewels.
        void AddWeapon(string name, string element, IconMaterial colour)
        {
            all[$"{name}_{element}"] = pen => DrawWeapon(pen, name, influence, colour);
            all[$"{name}_{element}_{influence.Name}"] = pen =>
            {
                // The first scale makes the crest smaller, and the second makes the weapon larger
                // again, to 0.8 * 1.35 = 1.08, so that it stands out from the crest.
                var weaponPen = influence.DrawCrest(pen.At(0, 0, scale: 0.8f), colour).At(0, 0, scale: 1.35f);
                DrawWeapon(weaponPen, name, influence, colour);
            };
        }
    }

    private static void DrawWeapon(Pen pen, string name, AncientInfluence influence, IconMaterial elementColour)
    {
        // A name without a recipe in `WeaponIcons` gets a greatsword, whatever kind of weapon the
        // name says. `DrawGreatsword` draws it upright, so the pen is turned by 45 first.
        if (!WeaponIcons.All.TryGetValue(name, out var drawWeapon))
        {
            DrawGreatsword(pen.Turned(45), influence.WeaponNumber, elementColour);
            return;
        }

        // The blade always takes the colour of the element. Red parts normally take it too, but if
        // the blade was gold they become gold instead, so the weapon keeps some gold and the two
        // stay distinct.
        bool hadGoldenBlade = influence.OriginalBlade == Gold;
        var colourOfRedParts = hadGoldenBlade ? Gold : elementColour;
        drawWeapon(pen.ReplaceMaterial(influence.OriginalBlade, elementColour).ReplaceMaterial(Red, colourOfRedParts));
    }

    /// <summary>
    /// The upper tier is always 3, because the count is 4 - lowestTier: 1 gives tiers 1, 2, 3 and 2
    /// gives 2, 3. A value of 4 gives no pieces, and a larger one makes `Enumerable.Range` throw.
    /// </summary>
    private static IEnumerable<(int HeroClass, string Part, int Tier)> Pieces(int lowestTier) =>
        from heroClass in Enumerable.Range(0, Classes.Length)
        from part in Parts
        from tier in Enumerable.Range(lowestTier, 4 - lowestTier)
        select (heroClass, part, tier);

    /// <summary>
    /// Burster armour is an existing drawing in new colours, while saber and blade armour is drawn
    /// here with a second material that depends on the tier.
    /// </summary>
    private static void DrawPart(Pen pen, int heroClass, string part, int tier, IconMaterial cloth)
    {
        if (heroClass == 0)
        {
            // The red parts of a cape become obsidian instead of the cloth colour, so they still
            // contrast with the rest of it.
            var bursterPen = pen.ReplaceMaterial(Green, cloth)
                .ReplaceMaterial(Blue, cloth)
                .ReplaceMaterial(Red, part == "cape" ? Obsidian : cloth);
            BursterArmourIcons.All[$"item_{part}_{tier}"](bursterPen);
        }
        else if (heroClass == 1)
        {
            // Indexed by tier minus 1, so the tier must be from 1 to 3.
            IconMaterial[] plates = [Leather, Bronze, Steel];
            DrawSaberPart(pen, part, tier, cloth, plates[tier - 1], trim: tier == 1 ? Iron : Gold);
        }
        else
        {
            IconMaterial[] trims = [Leather, Steel, Gold];
            DrawBladePart(pen, part, tier, cloth, trims[tier - 1]);
        }
    }

    /// <summary>
    /// Each case paints from back to front, and higher tiers add parts or use richer materials.
    /// `plate` is the armour metal and `trim` the metal of edges and ornaments.
    /// </summary>
    private static void DrawSaberPart(
        Pen pen,
        string part,
        int tier,
        IconMaterial cloth,
        IconMaterial plate,
        IconMaterial trim
    )
    {
        switch (part)
        {
            case "armor":
                pen.RoundedPart("M-10 6H12L20 28 8 22 2 29 -6 22 -19 27Z", cloth)
                    .FacetedPart(Symmetric("M0 -14 6 -26 13 -24Q13 -14 18 -10Q15 0 10 9"), cloth)
                    .Trim(Symmetric("M0 -12Q9 -16 19 -8L10 10H0"), plate)
                    .Line("M-3 -7 3 -3 -3 1 3 5", trim.Light, thickness: 1.5f)
                    .RoundedPart("M-12 6 13 8 13 13 -13 12Z", trim);
                if (tier > 1)
                {
                    pen.BothSides(side => side.RoundedPart("M11 -25Q22 -26 26 -15L16 -14Z", tier == 3 ? trim : plate))
                        .Jewel(0, 10, size: 5, material: cloth);
                }
                break;
            case "helmet":
                // The plume, and the wings of tier 3, are drawn before the cap because the cap
                // must cover the places where they are attached.
                pen.RoundedPart("M12 0Q28 2 29 22L22 15 19 26Q18 10 9 8Z", cloth);
                if (tier == 3)
                    pen.BothSides(side => side.At(11, -5, scale: 0.66f, turn: -24).Wing(plate));
                pen.RoundedPart("M-23 -8Q0 -20 23 -8L22 6Q0 -3 -22 6Z", cloth)
                    .FacetedPart(
                        tier == 1 ? Box(-11, -13, width: 22, height: 13) : Symmetric("M0 -25 7 -13 20 -13 13 -2 0 7"),
                        tier == 1 ? trim : plate
                    );
                if (tier > 1)
                    pen.Jewel(0, -7, size: 7, material: cloth);
                break;
            case "shoulder":
                pen.Turned(-24).ThickLine("M-4 0 -22 16", Wood, thickness: 5);
                // Draws tier + 1 overlapping plates from the lowest and smallest to the top one.
                // At tier 3, leaf 3 is at (9, 15) with scale 0.64, and leaf 0 is at (0, -9) with
                // full size. Even leaves have the plate material, so the top one always does.
                for (int leaf = tier; leaf >= 0; leaf--)
                {
                    pen.Turned(-24)
                        .At(leaf * 3, leaf * 8 - 9, 1 - leaf * 0.12f)
                        .RoundedPart("M-20 4Q-16 -16 6 -14L27 -18Q20 6 -20 4Z", leaf % 2 == 0 ? plate : cloth);
                }

                pen.Ball(-9, -7, radius: 5, material: trim);
                break;
            case "cape":
                pen.RoundedPart("M-4 -12Q22 -8 29 12L20 9 21 20Q8 2 -6 -2Z", tier == 3 ? plate : cloth)
                    .RoundedPart("M-14 -10Q6 0 6 28L-2 21 -10 28Q-8 8 -19 -4Z", cloth)
                    .Trim("M-14 17 8 14V32H-14Z", tier == 1 ? cloth : trim)
                    .RoundedPart("M-26 -22Q-10 -30 8 -22L9 -10Q-9 0 -26 -11Z", cloth)
                    .Crease("M-24 -16Q-9 -10 7 -17");
                // The clasp grows with the tier: its radius is 6 at tier 2 and 7.5 at tier 3.
                if (tier > 1)
                    pen.RoundedPart(Circle(-9, -8, 3 + tier * 1.5f), trim).Jewel(-9, -8, size: 4, material: plate);
                break;
            case "gauntlet":
                // Glove, fins and cuff share this turned pen, so the arm leans as one piece.
                var arm = pen.Turned(-32);
                // Tier 1 has no fins, tier 2 has one at y = 4, and tier 3 has a second at y = 14.
                // They come before the cuff, which covers their inner ends.
                for (int fin = 0; fin < tier - 1; fin++)
                    arm.At(8, 4 + fin * 10).RoundedPart("M0 -6Q12 -4 18 10L0 4Z", trim);
                arm.At(0, -12, scale: 0.78f).Glove(Obsidian);
                arm.FacetedPart("M-9 -4H10L13 29H-11Z", cloth)
                    .Trim(Symmetric("M0 -2 7 4 8 22 0 28"), plate)
                    .Crease("M-11 8H12M-11 18H12");
                break;
            default:
                pen.RoundedPart(
                        "M-15 -24H5L0 8Q8 16 26 19Q22 26 4 25L-5 21V27H-13Q-12 0 " + "-15 -24Z",
                        tier == 1 ? plate : cloth
                    )
                    .Trim("M-3 -26H8L3 9 28 17V30L-4 15Z", plate)
                    .Crease("M-14 -6 2 -3M-13 2 1 5")
                    .RoundedPart("M-18 -27 9 -30 7 -17 -5 -13 -17 -18Z", tier == 1 ? cloth : trim);
                // The pen is mirrored so that the wing points backwards, away from the toe on the
                // right.
                if (tier == 3)
                    pen.At(-11, 10, scale: 0.55f).Mirrored.Wing(trim);
                break;
        }
    }

    /// <summary>
    /// Has the same order from back to front as `DrawSaberPart`, but only one metal. Tier 2 often
    /// shows a moon and tier 3 a star.
    /// </summary>
    private static void DrawBladePart(Pen pen, string part, int tier, IconMaterial cloth, IconMaterial trim)
    {
        switch (part)
        {
            case "armor":
                pen.BothSides(side =>
                        side.RoundedPart("M7 -22Q18 -20 29 3L17 10 9 -8Z", cloth).Trim("M14 5 28 -3 32 6 18 14Z", trim)
                    )
                    .FacetedPart(Symmetric("M0 -19 6 -25 11 -21 8 -3Q16 10 19 28H0"), cloth)
                    .Trim(Symmetric("M0 -2 8 30H0"), tier == 1 ? Obsidian : Ivory)
                    .RoundedPart(Box(-9, -6, width: 18, height: 5), trim);
                if (tier > 1)
                {
                    pen.RoundedPart(Symmetric("M0 -19 8 -28 16 -20 0 -10"), trim)
                        .Jewel(0, -14, size: 5, material: cloth);
                }
                break;
            case "helmet":
                pen.RoundedPart("M-29 16Q0 2 29 16Q0 33 -29 16Z", cloth)
                    .RoundedPart("M-15 14Q-10 -8 -2 -24Q10 -30 23 -17Q12 -19 8 -14Q10 2 15 14Q0 20 -15 14Z", cloth)
                    .Trim("M-18 6Q0 12 18 6V22H-18Z", trim);
                // The sign on the hat is a sickle at tier 2 and a star at tier 3. The ball at the
                // tip has a radius of 5 or 6.
                if (tier > 1)
                {
                    pen.RoundedPart(
                            tier == 2
                                ? Sickle(radius: 8, thickness: 6, from: 60, to: 300)
                                : Star(points: 5, outer: 11, inner: 5),
                            trim
                        )
                        .Ball(23, -14, radius: 3 + tier, material: trim);
                }
                break;
            case "shoulder":
                // The spikes come before the shoulder piece, which hides their base. Their tip
                // moves outwards and up with the tier: (18, -23) at tier 2 and (21, -28) at tier
                // 3.
                if (tier > 1)
                {
                    pen.BothSides(side =>
                        side.RoundedPart($"M4 -8 {12 + tier * 3} {-13 - tier * 5}Q22 " + "-12 16 -2Z", trim)
                    );
                }
                pen.FacetedPart(Symmetric("M0 -4 9 -14Q24 -10 29 12L20 9 15 19 7 13 0 22"), cloth)
                    .Trim(Symmetric("M0 16 7 8 14 13 19 4 30 6V26H0"), trim)
                    .Ball(0, 0, radius: 3 + tier * 1.4f, material: tier == 1 ? Iron : Teal);
                break;
            case "cape":
                pen.FacetedPart(Symmetric("M0 -18H9Q20 0 27 25Q14 20 0 28"), cloth)
                    .Trim(Symmetric("M0 23Q14 15 30 20V32H0"), trim)
                    .RoundedPart(Symmetric("M0 -13 5 -20 18 -29Q18 -14 0 -8"), tier == 1 ? cloth : trim);
                if (tier > 1)
                {
                    pen.At(0, 7)
                        .Glow(
                            tier == 2
                                ? Sickle(radius: 9, thickness: 6, from: 60, to: 300)
                                : Star(points: 6, outer: 11, inner: 5),
                            Sunlight
                        );
                }
                break;
            case "gauntlet":
                var hand = pen.Turned(-10);
                hand.At(0, -3, scale: 0.9f).Glove(cloth);
                hand.RoundedPart("M-9 9H11L19 27Q0 21 -16 27Z", tier == 1 ? Ivory : cloth)
                    .RoundedPart(Box(-11, 7, width: 24, height: 5.5f), trim);
                if (tier > 1)
                {
                    hand.At(2, -3)
                        .RoundedPart(
                            tier == 2 ? Circle(0, 0, radius: 6.5f) : Star(points: 6, outer: 11, inner: 7),
                            trim
                        )
                        .Ball(0, 0, radius: 3.6f, material: Teal);
                }
                break;
            default:
                // The points of the cuff rise by 4 units for each tier, from y = -18 at tier 1 to
                // y = -26 at tier 3, and the ball on the toe grows with them.
                pen.RoundedPart("M-19 -14H-1L1 6Q12 16 20 6Q22 0 27 0Q31 22 8 24H-21Q-17 6 -19 -14Z", cloth)
                    .Trim(Box(-24, 19, width: 56, height: 8), trim)
                    .RoundedPart(
                        $"M-24 {-14 - tier * 4} -10 -17 5 {-14 - tier * 4} 1 -7 -10 -3 -21 -7Z",
                        tier == 1 ? Ivory : trim
                    )
                    .Ball(26, -2, radius: 2 + tier, material: trim);
                break;
        }
    }

    /// <summary>
    /// Draws the sword upright with its tip at the top. `number` selects the blade, the hilt and
    /// the guard; 7 and any unknown number get the last blade shape.
    /// </summary>
    private static void DrawGreatsword(Pen pen, int number, IconMaterial elementColour)
    {
        var hilt = number switch
        {
            4 => Bronze,
            5 => Obsidian,
            _ => Gold,
        };
        pen.FacetedPart(
                Symmetric(
                    number switch
                    {
                        4 => "M0 -39 10 -28 7 -20 11 -16 7 -8 11 -4 7 12",
                        5 => "M0 -35 12 -39 12 -10 7 -4 8 12",
                        6 => "M0 -41Q15 -20 7 -2L9 12",
                        _ => "M0 -41 7 -28 12 -31 8 -15 14 -18 7 12",
                    }
                ),
                elementColour
            )
            .Trim(Symmetric("M0 -28 3 -20 2.5 12"), number == 5 ? Obsidian : Ivory)
            .At(0, 4)
            .Grip(elementColour);
        // Number 7 has golden wings in place of a guard, so it does not use `hilt`. These calls
        // start from `pen` again, without the shift of 4 units that applied to the grip.
        if (number == 7)
            pen.BothSides(side => side.At(1, 14, scale: 0.56f, turn: 20).Wing(Gold));
        else
            pen.RoundedPart(Symmetric(number == 5 ? "M0 9H12L17 2 16 17 0 18" : "M0 8 9 11 17 7 13 17 0 18"), hilt);
        pen.Jewel(0, 13, size: 5, material: elementColour);
    }
}
