/*
 * Supplies a table of drawing recipes keyed by buff name. Each recipe starts with Plate or Button,
 * which paint a rim and a darkened field, and then adds its emblem. Six emblems are extension
 * methods, so that one picture can stand on either background, while the others are written out in
 * the table. Nothing is painted when the table is read; a recipe paints when it is given a Pen.
 */
using static Orvane.Art.Icons.Outline;
using static Orvane.Art.Icons.Stuff;

namespace Orvane.Art.Icons;

/// <summary>Buffs are square plates with cut corners; those that hang over a fighter's head are round.</summary>
internal static class Buffs
{
    /// <summary>
    /// Placements are bare numbers in the order x, y, scale, turn, so (0, -2, 0.86f, 0) means two
    /// units up at 0.86 of full size with no turn. Wrapping the flame of buff_damage in Each keeps
    /// that placement from adding to the sword's own At. buff_gold_down spells out its arrow
    /// instead of calling Rising, because it needs a turn of 180 and another colour.
    /// </summary>
    public static Recipes All =>
        new()
        {
            ["buff_blessing"] = pen =>
                pen.Plate(Blue)
                    .Both(side => side.At(8, 2, 0.62f).Wing(Ivory))
                    .Soft(Box(-11, -3, 22, 20), Red)
                    .Trim(Box(-3, -4, 6, 22), Gold)
                    .At(0, -6, 0.78f)
                    .Bow(Gold),
            ["buff_gold"] = pen => pen.Plate(Green).Each(coin => coin.Coin(), (-2, -2, 0.7f, 0)).Rising(),
            ["buff_gold_down"] = pen =>
                pen.Plate(Iron).Each(coin => coin.Coin(), (-2, -2, 0.7f, 0)).InFront().At(17, 17, 1, 180).Arrow(Red),
            ["buff_damage"] = pen =>
                pen.Plate(Red).Each(fire => fire.Flame(Fire, Sunlight), (0, -2, 0.86f, 0)).At(0, 1, 0.72f).Sword(),
            ["buff_ancient_soul"] = pen =>
                pen.Plate(Violet)
                    .At(0, 0, 0.84f)
                    .Flame(Violet, Ice)
                    .Both(side => side.Flat("M2 11 9 6Q10 14 5 14Z", Ink)),
            ["buff_attack"] = pen => pen.Plate(Red).Attack().Rising(),
            ["buff_defence"] = pen => pen.Plate(Blue).Defence().Rising(),
            ["buff_recovery"] = pen => pen.Plate(Green).Recovery(),
            ["buff_cooldown"] = pen => pen.Plate(Teal).Haste(),
            ["buff_meteor"] = pen => pen.Plate(Violet).At(0, -1, 0.8f, 40).Meteor(),
            ["buff_reflect"] = pen => pen.Plate(Fire).Thorns(),
            ["buff_king"] = pen => pen.Plate(Red).Kingship(),
            ["buff_summit"] = pen =>
                pen.Plate(Blue)
                    .Cord("M0 -4V-21", Ivory, 2)
                    .Soft("M1 -22 16 -17 1 -11Z", Red)
                    .Part(Even("M0 -7 20 20"), Slate)
                    .Trim("M0 -10 12 7 5 5 1 10 -4 5 -11 8Z", Ice),

            ["buff_arena01"] = pen => pen.Button(Fire).Thorns(),
            ["buff_arena02"] = pen => pen.Button(Teal).Haste(),
            ["buff_arena03"] = pen => pen.Button(Green).Recovery(),
            ["buff_arena05"] = pen => pen.Button(Blue).Defence(),
            ["buff_arena06"] = pen => pen.Button(Red).Attack(),
            ["buff_arena07"] = pen => pen.Button(Violet).Kingship(),
            ["buff_arena08"] = pen => pen.Button(Green).At(0, -1, 0.72f).MeleeGrade(),
        };

    /// <summary>
    /// Steel fills the whole plate and the field then covers all but its edge. Only the right half
    /// of each outline is given, and Even completes it, so a change to a corner applies on both
    /// sides.
    /// </summary>
    private static Pen Plate(this Pen pen, Stuff field) =>
        pen.Soft(Even("M0 -27H19L27 -19V19L19 27"), Steel)
            .Trim(Even("M0 -23.5H17.5L23.5 -17.5V17.5L17.5 23.5"), Deep(field));

    /// <summary>
    /// Takes the same kind of argument as Plate and returns the pen in the same frame, so an emblem
    /// can follow either one unchanged.
    /// </summary>
    private static Pen Button(this Pen pen, Stuff field) =>
        pen.Soft(Circle(0, 0, 28), Gold).Trim(Circle(0, 0, 24.5f), Deep(field));

    /// <summary>
    /// Builds a new Stuff from the darker part of the given one and leaves the original as it was,
    /// since emblems may use the same constant: buff_ancient_soul has Violet in both its plate and
    /// its flame.
    /// </summary>
    private static Stuff Deep(Stuff field) => new(field.At(0.55f), field.At(0.75f), field.Dark, field.Dark);

    /// <summary>
    /// InFront comes before At and Arrow so that it applies to the arrow. Being void, this can only
    /// be the last call of a recipe.
    /// </summary>
    private static void Rising(this Pen pen) => pen.InFront().At(17, 17).Arrow(Green);

    /// <summary>
    /// Each is used here for one sword because it confines the scale and turn. With At, the
    /// returned pen would be turned as well, and the arrow of buff_attack would go astray.
    /// </summary>
    private static Pen Attack(this Pen pen) => pen.Each(sword => sword.Sword(), (0, 0, 0.82f, 45));

    /// <summary>
    /// The white cross is drawn after At, so it shrinks with the heart: its stroke of 5.5 comes out
    /// as 4.4.
    /// </summary>
    private static Pen Recovery(this Pen pen) =>
        pen.At(0, 0, 0.8f).Part(Motifs.HeartShape, Red).Line("M0 -6V10M-8 2H8", White, 5.5f);

    /// <summary>
    /// Returns a pen in the background's frame, which lets buff_defence add its arrow and
    /// buff_arena05 end here.
    /// </summary>
    private static Pen Defence(this Pen pen) => pen.Each(shield => shield.Shield(Gold, Steel), (0, 0, 0.74f, 0));

    /// <summary>
    /// The three strokes lie between x = -21 and -9, and the hourglass is moved 4 to the right to
    /// make room for them.
    /// </summary>
    private static void Haste(this Pen pen) =>
        pen.Line("M-19 -7H-11M-21 1H-9M-19 9H-13", White, 2.6f).At(4, 0, 0.72f, 16).Hourglass();

    /// <summary>
    /// Star takes the number of points, then the outer and the inner radius. The inner radius of 12
    /// is what the shield, at 0.6 of its size, has to cover.
    /// </summary>
    private static void Thorns(this Pen pen) =>
        pen.Gem(Star(10, 23, 12), Ivory, 0.02f).At(0, 1, 0.6f).Shield(Steel, Green);

    /// <summary>
    /// The crown is set 2 lower than the halo's centre and drawn over it. Its scale applies to the
    /// crown alone because At comes after Halo.
    /// </summary>
    private static void Kingship(this Pen pen) => pen.Halo(0, 0, 22, Gold.Bright).At(0, 2, 0.78f).Crown(Blue);
}
