/*
 * Maps buff names to recipes that draw their icons, each made of a background with an emblem on
 * it. Plate gives the square background and Button the round one, which the arena entries use.
 * Attack, Defence, Recovery, Haste, Thorns and Kingship each serve both backgrounds, so a change
 * to one of them alters two icons. The helpers extend Pen and are chained from back to front;
 * those that return nothing can stand only at the end of a chain.
 */
using static Orvane.Art.Icons.IconMaterial;
using static Orvane.Art.Icons.Outline;

namespace Orvane.Art.Icons;

/// <summary>
/// Coordinates are measured from the middle of the icon, with negative y towards the top. An emblem
/// has to fit the field inside the rim, which reaches 23.5 from the centre on a plate and 24.5 on a
/// button.
/// </summary>
internal static class BuffIcons
{
    /// <summary>
    /// DrawCopies with a single copy keeps the scale and turn inside its lambda. In buff_gold the
    /// coin is drawn at 0.7, yet the arrow after it is still placed in the plate's own units. After
    /// At the opposite holds: in buff_ancient_soul the eyes share the flame's scale of 0.84, so a
    /// corner at x = 9 lands at 7.56 and stays fixed to the flame.
    /// </summary>
    public static IconRecipes All =>
        new()
        {
            ["buff_blessing"] = pen =>
                pen.Plate(Blue)
                    .BothSides(side => side.At(8, 2, scale: 0.62f).Wing(Ivory))
                    .RoundedPart(Box(-11, -3, width: 22, height: 20), Red)
                    .Trim(Box(-3, -4, width: 6, height: 22), Gold)
                    .At(0, -6, scale: 0.78f)
                    .Bow(Gold),
            ["buff_gold"] = pen =>
                pen.Plate(Green).DrawCopies(coin => coin.Coin(), (-2, -2, Scale: 0.7f, Turn: 0)).Rising(),
            ["buff_gold_down"] = pen =>
                pen.Plate(Iron)
                    .DrawCopies(coin => coin.Coin(), (-2, -2, Scale: 0.7f, Turn: 0))
                    .InFront()
                    .At(17, 17, scale: 1, turn: 180)
                    .Arrow(Red),
            ["buff_damage"] = pen =>
                pen.Plate(Red)
                    .DrawCopies(fire => fire.Flame(Fire, Sunlight), (0, -2, Scale: 0.86f, Turn: 0))
                    .At(0, 1, scale: 0.72f)
                    .Sword(),
            ["buff_ancient_soul"] = pen =>
                pen.Plate(Violet)
                    .At(0, 0, scale: 0.84f)
                    .Flame(Violet, Ice)
                    .BothSides(side => side.Fill("M2 11 9 6Q10 14 5 14Z", Ink)),
            ["buff_attack"] = pen => pen.Plate(Red).Attack().Rising(),
            ["buff_defence"] = pen => pen.Plate(Blue).Defence().Rising(),
            ["buff_recovery"] = pen => pen.Plate(Green).Recovery(),
            ["buff_cooldown"] = pen => pen.Plate(Teal).Haste(),
            ["buff_meteor"] = pen => pen.Plate(Violet).At(0, -1, scale: 0.8f, turn: 40).Meteor(),
            ["buff_reflect"] = pen => pen.Plate(Fire).Thorns(),
            ["buff_king"] = pen => pen.Plate(Red).Kingship(),
            ["buff_summit"] = pen =>
                pen.Plate(Blue)
                    .ThickLine("M0 -4V-21", Ivory, thickness: 2)
                    .RoundedPart("M1 -22 16 -17 1 -11Z", Red)
                    .FacetedPart(Symmetric("M0 -7 20 20"), Slate)
                    .Trim("M0 -10 12 7 5 5 1 10 -4 5 -11 8Z", Ice),

            ["buff_arena01"] = pen => pen.Button(Fire).Thorns(),
            ["buff_arena02"] = pen => pen.Button(Teal).Haste(),
            ["buff_arena03"] = pen => pen.Button(Green).Recovery(),
            ["buff_arena05"] = pen => pen.Button(Blue).Defence(),
            ["buff_arena06"] = pen => pen.Button(Red).Attack(),
            ["buff_arena07"] = pen => pen.Button(Violet).Kingship(),
            ["buff_arena08"] = pen => pen.Button(Green).At(0, -1, scale: 0.72f).MeleeGrade(),
        };

    /// <summary>
    /// The field is drawn over the steel, which leaves a rim 27 - 23.5 = 3.5 wide. The inner
    /// corners are cut by 6 and the outer ones by 8, so that the rim keeps its width there too: (46
    /// - 41) / 1.414 is about 3.5. Change both outlines together.
    /// </summary>
    private static Pen Plate(this Pen pen, IconMaterial field) =>
        pen.RoundedPart(Symmetric("M0 -27H19L27 -19V19L19 27"), Steel)
            .Trim(Symmetric("M0 -23.5H17.5L23.5 -17.5V17.5L17.5 23.5"), Darkened(field));

    /// <summary>
    /// The radii 28 and 24.5 leave the same rim of 3.5 as on the square plate.
    /// </summary>
    private static Pen Button(this Pen pen, IconMaterial field) =>
        pen.RoundedPart(Circle(0, 0, radius: 28), Gold).Trim(Circle(0, 0, radius: 24.5f), Darkened(field));

    /// <summary>
    /// Uses neither Bright nor Light of the given material, so the background keeps its colour but
    /// stays quieter than an emblem drawn in the full range. The last two tones are equal, which
    /// leaves no step between them.
    /// </summary>
    private static IconMaterial Darkened(IconMaterial field) =>
        new(field.At(0.55f), field.At(0.75f), field.Dark, field.Dark);

    /// <summary>
    /// Sets the arrow at the lower right, above the emblem. It expects a pen in the plate's units.
    /// It returns nothing and so closes the chain.
    /// </summary>
    private static void Rising(this Pen pen) => pen.InFront().At(17, 17).Arrow(Green);

    /// <summary>
    /// The single copy keeps the turn of 45 away from the returned pen, which buff_attack needs
    /// because Rising follows.
    /// </summary>
    private static Pen Attack(this Pen pen) => pen.DrawCopies(sword => sword.Sword(), (0, 0, Scale: 0.82f, Turn: 45));

    /// <summary>
    /// The returned pen still carries the scale of 0.8, so a part added after this at x = 10 would
    /// land at 8.
    /// </summary>
    private static Pen Recovery(this Pen pen) =>
        pen.At(0, 0, scale: 0.8f).FacetedPart(Motifs.HeartShape, Red).Line("M0 -6V10M-8 2H8", White, thickness: 5.5f);

    /// <summary>
    /// The scale stays inside the copy, so that buff_defence can go on to place its arrow in the
    /// plate's units.
    /// </summary>
    private static Pen Defence(this Pen pen) =>
        pen.DrawCopies(shield => shield.Shield(Gold, Steel), (0, 0, Scale: 0.74f, Turn: 0));

    /// <summary>
    /// The speed lines must come before At. After it they would shrink and move to the right: x =
    /// -21 would become -21 * 0.72 + 4 = -11.1 even before the turn, under the hourglass.
    /// </summary>
    private static void Haste(this Pen pen) =>
        pen.Line("M-19 -7H-11M-21 1H-9M-19 9H-13", White, thickness: 2.6f).At(4, 0, scale: 0.72f, turn: 16).Hourglass();

    /// <summary>
    /// The star's points reach 23, just inside the plate's field of 23.5, so there is hardly any
    /// room to enlarge it. The shield is drawn last and covers the middle.
    /// </summary>
    private static void Thorns(this Pen pen) =>
        pen.Gem(Star(points: 10, outer: 23, inner: 12), Ivory, table: 0.02f).At(0, 1, scale: 0.6f).Shield(Steel, Green);

    /// <summary>
    /// The halo has to precede At to keep its radius of 22, and it lies behind the crown.
    /// </summary>
    private static void Kingship(this Pen pen) =>
        pen.Halo(0, 0, radius: 22, colour: Gold.Bright).At(0, 2, scale: 0.78f).Crown(Blue);
}
