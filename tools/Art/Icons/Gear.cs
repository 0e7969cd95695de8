/*
 * Builds tables of recipes for plain and ancient equipment. `Plain` and `Ancient` take their
 * armour from `Pieces` and leave the drawing to `Draw`, which either recolours a recipe from
 * `Armour` or calls `Duellist` or `Mage`. `Ancient` also adds jewels and weapons, reusing
 * `Jewellery` and `Weapons` through `Dye`. The recipes run only when a caller invokes them, and
 * each paints from back to front, so the order of the calls decides what is visible.
 */
using static Orvane.Art.Icons.Outline;
using static Orvane.Art.Icons.Stuff;

namespace Orvane.Art.Icons;

/// <summary>
/// The worn things of the three classes: plain in the colours of their meshes, ancient in those of the elements.
/// </summary>
internal static class Gear
{
    /// <summary>
    /// The index is the `kind` passed through `Pieces` and `Draw`, where 0 means a recoloured
    /// recipe, 1 `Duellist` and 2 `Mage`. It must match the rows of `Cloths`.
    /// </summary>
    private static readonly string[] Classes = ["burster", "saber", "blade"];
    /// <summary>
    /// Every name must have a recipe in `Armour` for each tier, because the first class looks its
    /// parts up there.
    /// </summary>
    private static readonly string[] Parts = ["armor", "helmet", "shoulder", "cape", "gauntlet", "shoes"];
    private static readonly string[] Jewels = ["amulet", "earring", "ring"];
    /// <summary>
    /// Each entry pairs the word used in the icon name with the material that the item takes on.
    /// </summary>
    private static readonly (string Name, Stuff Tone)[] Elements =
    [
        ("fire", Fire),
        ("ice", Ice),
        ("thunder", Blue),
        ("poison", Green),
        ("dark", Violet),
    ];

    // By class, then tier.
    private static readonly Stuff[][] Cloths =
    [
        [Red, Red, Red],
        [Teal, Green, Blue],
        [Violet, Blue, Rose],
    ];

    /// <summary>
    /// Each read builds a new table with 54 entries: 3 classes, 6 parts and 3 tiers.
    /// </summary>
    public static Recipes Plain
    {
        get
        {
            var all = new Recipes();
            // Tiers count from 1 but the columns of `Cloths` from 0, hence tier - 1. The blade
            // helmet of tier 3 gets `Cloths[2][2]`, which is rose.
            foreach (var (kind, part, tier) in Pieces(1))
                all[$"item_{Classes[kind]}_{part}_{tier}"] = pen => Draw(pen, kind, part, tier, Cloths[kind][tier - 1]);
            return all;
        }
    }

    /// <summary>
    /// A set's two variants wear the upper two tiers. Of its two weapons only the second bears the crest.
    /// </summary>
    public static Recipes Ancient(Influence influence)
    {
        var all = new Recipes();
        foreach (var (element, tone) in Elements)
        {
            // Prepares the pen for armour and jewels: first `Backing` paints behind the item, then
            // `Forging` changes the pen for what follows. It is declared inside the loop so that
            // it uses the tone of the current element.
            Pen Worn(Pen pen) => influence.Forging(influence.Backing(pen, tone));

            foreach (var (kind, part, tier) in Pieces(2))
            {
                // `Worn` runs inside the lambda and not here, so the backing is painted once for
                // each icon drawn, on that icon's own pen.
                all[$"item_{Classes[kind]}_{part}_{tier}_{element}_{influence.Name}"] = pen =>
                    Draw(Worn(pen), kind, part, tier, tone);
            }
            // Expands the three jewels to six recipe names, from `item_amulet_2` to `item_ring_3`.
            foreach (string name in Jewels.SelectMany(jewel => (string[])[$"item_{jewel}_2", $"item_{jewel}_3"]))
            {
                // The jewel recipes use green, blue and ice for their stones, so all three are
                // dyed to give the jewel a single element colour.
                all[$"{name}_{element}_{influence.Name}"] = pen =>
                    Jewellery.All[name](Worn(pen).Dye(Green, tone).Dye(Blue, tone).Dye(Ice, tone));
            }

            foreach (string kind in (string[])["gs", "sabre", "staff"])
            {
                // This name serves both as the start of the icon key and as the key for the lookup
                // in `Weapons`, so a change to its format affects both.
                string name = $"weapon_{kind}_0{influence.Weapon}";
                all[$"{name}_{element}"] = pen => Weapon(pen, name, influence, tone);
                // The backing is painted at scale 0.8. The weapon then gets 1.35 on top of that,
                // about 1.08 in total, so it extends beyond the backing.
                all[$"{name}_{element}_{influence.Name}"] = pen =>
                    Weapon(influence.Backing(pen.At(0, 0, 0.8f), tone).At(0, 0, 1.35f), name, influence, tone);
            }
        }

        return all;
    }

    /// <summary>
    /// Weapons use only the edge colour of the influence and do not pass through `Forging`.
    /// </summary>
    private static void Weapon(Pen pen, string name, Influence influence, Stuff tone)
    {
        // Dyes the edge with the element. If the edge was gold, red parts turn gold so that they
        // do not merge with the blade; otherwise they take the element as well. A name without a
        // recipe falls through to the greatsword, which is drawn upright and therefore turned by
        // 45.
        if (Weapons.All.TryGetValue(name, out var recipe))
            recipe(pen.Dye(influence.Edge, tone).Dye(Red, influence.Edge == Gold ? Gold : tone));
        else
            Greatsword(pen.Turned(45), influence.Weapon, tone);
    }

    /// <summary>
    /// `Enumerable.Range` takes a start and a count, so 4 - lowestTier makes tier 3 the last one: a
    /// start of 2 gives a count of 2, for tiers 2 and 3.
    /// </summary>
    private static IEnumerable<(int Kind, string Part, int Tier)> Pieces(int lowestTier) =>
        from kind in Enumerable.Range(0, Classes.Length)
        from part in Parts
        from tier in Enumerable.Range(lowestTier, 4 - lowestTier)
        select (kind, part, tier);

    /// <summary>
    /// Chooses the drawing code by class and the metals by tier. The caller has already chosen the
    /// cloth, so the same code serves plain and ancient items.
    /// </summary>
    private static void Draw(Pen pen, int kind, string part, int tier, Stuff cloth)
    {
        if (kind == 0)
        {
            // On a cape the red areas turn obsidian, because with the cloth colour they would have
            // the same tone as the rest.
            Armour.All[$"item_{part}_{tier}"](
                pen.Dye(Green, cloth).Dye(Blue, cloth).Dye(Red, part == "cape" ? Obsidian : cloth)
            );
        }
        else if (kind == 1)
        {
            // The plate goes from leather to bronze to steel; the trim is iron at tier 1 and gold
            // above it.
            Duellist(
                pen,
                part,
                tier,
                cloth,
                tier switch
                {
                    1 => Leather,
                    2 => Bronze,
                    _ => Steel,
                },
                tier == 1 ? Iron : Gold
            );
        }
        else
        {
            // There is only one metal here, so the trim alone shows the tier: leather, steel, then
            // gold.
            Mage(
                pen,
                part,
                tier,
                cloth,
                tier switch
                {
                    1 => Leather,
                    2 => Steel,
                    _ => Gold,
                }
            );
        }
    }

    /// <summary>
    /// `tier` changes the shapes as well as the colours: the checks for tier &gt; 1 and tier == 3
    /// add jewels, wings and fins to a common base.
    /// </summary>
    private static void Duellist(Pen pen, string part, int tier, Stuff cloth, Stuff plate, Stuff trim)
    {
        switch (part)
        {
            case "armor":
                pen.Soft("M-10 6H12L20 28 8 22 2 29 -6 22 -19 27Z", cloth)
                    .Part(Even("M0 -14 6 -26 13 -24Q13 -14 18 -10Q15 0 10 9"), cloth)
                    .Trim(Even("M0 -12Q9 -16 19 -8L10 10H0"), plate)
                    .Line("M-3 -7 3 -3 -3 1 3 5", trim.Light, 1.5f)
                    .Soft("M-12 6 13 8 13 13 -13 12Z", trim);
                // The shoulder caps and the jewel lie over the finished chest, so this must stay
                // after the chain above.
                if (tier > 1)
                {
                    pen.Both(side => side.Soft("M11 -25Q22 -26 26 -15L16 -14Z", tier == 3 ? trim : plate))
                        .Jewel(0, 10, 5, cloth);
                }
                break;
            case "helmet":
                pen.Soft("M12 0Q28 2 29 22L22 15 19 26Q18 10 9 8Z", cloth);
                // The wings go between plume and cap: in front of the first, with their roots
                // hidden by the second.
                if (tier == 3)
                    pen.Both(side => side.At(11, -5, 0.66f, -24).Wing(plate));
                pen.Soft("M-23 -8Q0 -20 23 -8L22 6Q0 -3 -22 6Z", cloth)
                    .Part(
                        tier == 1 ? Box(-11, -13, 22, 13) : Even("M0 -25 7 -13 20 -13 13 -2 0 7"),
                        tier == 1 ? trim : plate
                    );
                if (tier > 1)
                    pen.Jewel(0, -7, 7, cloth);
                break;
            case "shoulder":
                pen.Turned(-24).Cord("M-4 0 -22 16", Wood, 5);
                // Counts down so that the largest leaf is painted last and overlaps the others.
                // Each step down moves a leaf by (3, 8) and shrinks it by 0.12, so leaf 2 is at
                // (6, 7) with scale 0.76.
                for (int leaf = tier; leaf >= 0; leaf--)
                {
                    pen.Turned(-24)
                        .At(leaf * 3, leaf * 8 - 9, 1 - leaf * 0.12f)
                        .Soft("M-20 4Q-16 -16 6 -14L27 -18Q20 6 -20 4Z", leaf % 2 == 0 ? plate : cloth);
                }

                pen.Ball(-9, -7, 5, trim);
                break;
            case "cape":
                pen.Soft("M-4 -12Q22 -8 29 12L20 9 21 20Q8 2 -6 -2Z", tier == 3 ? plate : cloth)
                    .Soft("M-14 -10Q6 0 6 28L-2 21 -10 28Q-8 8 -19 -4Z", cloth)
                    .Trim("M-14 17 8 14V32H-14Z", tier == 1 ? cloth : trim)
                    .Soft("M-26 -22Q-10 -30 8 -22L9 -10Q-9 0 -26 -11Z", cloth)
                    .Crease("M-24 -16Q-9 -10 7 -17");
                if (tier > 1)
                    pen.Soft(Circle(-9, -8, 3 + tier * 1.5f), trim).Jewel(-9, -8, 4, plate);
                break;
            case "gauntlet":
                // The fins, the hand and the cuff are separate chains from this one pen, so they
                // keep the same angle.
                var arm = pen.Turned(-32);
                for (int fin = 0; fin < tier - 1; fin++)
                    arm.At(8, 4 + fin * 10).Soft("M0 -6Q12 -4 18 10L0 4Z", trim);
                // The hand comes after the fins and before the cuff, which has to cover the wrist.
                arm.At(0, -12, 0.78f).Hand(Obsidian);
                arm.Part("M-9 -4H10L13 29H-11Z", cloth)
                    .Trim(Even("M0 -2 7 4 8 22 0 28"), plate)
                    .Crease("M-11 8H12M-11 18H12");
                break;
            default:
                pen.Soft("M-15 -24H5L0 8Q8 16 26 19Q22 26 4 25L-5 21V27H-13Q-12 0 -15 -24Z", tier == 1 ? plate : cloth)
                    .Trim("M-3 -26H8L3 9 28 17V30L-4 15Z", plate)
                    .Crease("M-14 -6 2 -3M-13 2 1 5")
                    .Soft("M-18 -27 9 -30 7 -17 -5 -13 -17 -18Z", tier == 1 ? cloth : trim);
                // The wing is mirrored to spread to the left, because the toe of the shoe points
                // to the right.
                if (tier == 3)
                    pen.At(-11, 10, 0.55f).Mirrored.Wing(trim);
                break;
        }
    }

    /// <summary>
    /// Draws cloth shapes with a single trim material. As in `Duellist`, "shoes" is handled by
    /// `default`.
    /// </summary>
    private static void Mage(Pen pen, string part, int tier, Stuff cloth, Stuff trim)
    {
        switch (part)
        {
            case "armor":
                // The sleeves come first, so that the robe covers their inner edges at the
                // shoulders.
                pen.Both(side =>
                        side.Soft("M7 -22Q18 -20 29 3L17 10 9 -8Z", cloth).Trim("M14 5 28 -3 32 6 18 14Z", trim)
                    )
                    .Part(Even("M0 -19 6 -25 11 -21 8 -3Q16 10 19 28H0"), cloth)
                    .Trim(Even("M0 -2 8 30H0"), tier == 1 ? Obsidian : Ivory)
                    .Soft(Box(-9, -6, 18, 5), trim);
                if (tier > 1)
                    pen.Soft(Even("M0 -19 8 -28 16 -20 0 -10"), trim).Jewel(0, -14, 5, cloth);
                break;
            case "helmet":
                pen.Soft("M-29 16Q0 2 29 16Q0 33 -29 16Z", cloth)
                    .Soft("M-15 14Q-10 -8 -2 -24Q10 -30 23 -17Q12 -19 8 -14Q10 2 15 14Q0 20 -15 14Z", cloth)
                    .Trim("M-18 6Q0 12 18 6V22H-18Z", trim);
                // A sickle marks tier 2 and a star tier 3; tier 1 has a plain hat.
                if (tier > 1)
                    pen.Soft(tier == 2 ? Sickle(8, 6, 60, 300) : Star(5, 11, 5), trim).Ball(23, -14, 3 + tier, trim);
                break;
            case "shoulder":
                // Higher tiers get longer spikes: 12 + tier * 3 moves the tip out and -13 - tier *
                // 5 moves it up, to (18, -23) at tier 2. The shoulder cloth is painted over their
                // base.
                if (tier > 1)
                    pen.Both(side => side.Soft($"M4 -8 {12 + tier * 3} {-13 - tier * 5}Q22 -12 16 -2Z", trim));
                pen.Part(Even("M0 -4 9 -14Q24 -10 29 12L20 9 15 19 7 13 0 22"), cloth)
                    .Trim(Even("M0 16 7 8 14 13 19 4 30 6V26H0"), trim)
                    .Ball(0, 0, 3 + tier * 1.4f, tier == 1 ? Iron : Teal);
                break;
            case "cape":
                pen.Part(Even("M0 -18H9Q20 0 27 25Q14 20 0 28"), cloth)
                    .Trim(Even("M0 23Q14 15 30 20V32H0"), trim)
                    .Soft(Even("M0 -13 5 -20 18 -29Q18 -14 0 -8"), tier == 1 ? cloth : trim);
                // The sign is painted after the collar and 7 units below the centre, so that it
                // lies on the open cloth of the cape.
                if (tier > 1)
                    pen.At(0, 7).Glow(tier == 2 ? Sickle(9, 6, 60, 300) : Star(6, 11, 5), Sunlight);
                break;
            case "gauntlet":
                var hand = pen.Turned(-10);
                hand.At(0, -3, 0.9f).Hand(cloth);
                hand.Soft("M-9 9H11L19 27Q0 21 -16 27Z", tier == 1 ? Ivory : cloth).Soft(Box(-11, 7, 24, 5.5f), trim);
                // The ornament on the back of the hand is round at tier 2 and a star at tier 3,
                // and its stone is always teal, whatever the cloth.
                if (tier > 1)
                    hand.At(2, -3).Soft(tier == 2 ? Circle(0, 0, 6.5f) : Star(6, 11, 7), trim).Ball(0, 0, 3.6f, Teal);
                break;
            default:
                // The cuff path contains the tier: its points are at y = -18, -22 and -26 for
                // tiers 1 to 3. The ball on the toe has a radius of 3, 4 and 5.
                pen.Soft("M-19 -14H-1L1 6Q12 16 20 6Q22 0 27 0Q31 22 8 24H-21Q-17 6 -19 -14Z", cloth)
                    .Trim(Box(-24, 19, 56, 8), trim)
                    .Soft(
                        $"M-24 {-14 - tier * 4} -10 -17 5 {-14 - tier * 4} 1 -7 -10 -3 -21 -7Z",
                        tier == 1 ? Ivory : trim
                    )
                    .Ball(26, -2, 2 + tier, trim);
                break;
        }
    }

    /// <summary>
    /// The blade is built from its right half with `Even`, so each path must start on the axis x =
    /// 0. Only 4, 5 and 6 have blades of their own; other numbers share the last one.
    /// </summary>
    private static void Greatsword(Pen pen, int number, Stuff tone)
    {
        var hilt = number switch
        {
            4 => Bronze,
            5 => Obsidian,
            _ => Gold,
        };
        pen.Part(
                Even(
                    number switch
                    {
                        4 => "M0 -39 10 -28 7 -20 11 -16 7 -8 11 -4 7 12",
                        5 => "M0 -35 12 -39 12 -10 7 -4 8 12",
                        6 => "M0 -41Q15 -20 7 -2L9 12",
                        _ => "M0 -41 7 -28 12 -31 8 -15 14 -18 7 12",
                    }
                ),
                tone
            )
            .Trim(Even("M0 -28 3 -20 2.5 12"), number == 5 ? Obsidian : Ivory)
            .At(0, 4)
            .Grip(tone);
        // The guard, or the pair of wings for number 7, covers the joint between blade and grip.
        if (number == 7)
            pen.Both(side => side.At(1, 14, 0.56f, 20).Wing(Gold));
        else
            pen.Soft(Even(number == 5 ? "M0 9H12L17 2 16 17 0 18" : "M0 8 9 11 17 7 13 17 0 18"), hilt);
        // Painted last, over the middle of the guard, in the same tone as the blade.
        pen.Jewel(0, 13, 5, tone);
    }
}
