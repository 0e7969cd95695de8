/*
 * Holds the recipes for the shop's icons and builds its posters in three formats. Page, Banner and
 * Advert each fix a size, a folder and a place for the subject, then pass them to Poster, which
 * returns a path, a size and a recipe that paints when it is run. That recipe lays the backdrop,
 * hands a moved and scaled pen to a subject such as Smith or Supply, and sprinkles stars on top.
 * The subjects therefore draw around their own origin and know nothing of the format, and one
 * subject can serve several posters. The small extension methods at the end are props for icons
 * and subjects.
 */
using static Orvane.Art.Icons.Outline;
using static Orvane.Art.Icons.Stuff;

namespace Orvane.Art.Icons;

/// <summary>
/// The shop's own icons, and its posters: a still life on the right, and calm ground on the left for the words.
/// </summary>
internal static class Wares
{
    /// <summary>
    /// On the cards, the emblem is chained after Turned and Card, so it leans by the same 8
    /// degrees. The box pieces frame one and the same 64 by 64 square, which keeps body and lids in
    /// register when they are laid over each other.
    /// </summary>
    public static Recipes Icons =>
        new()
        {
            ["shop_draw_free"] = pen => pen.Turned(8).Card(Steel, Green).At(0, 0, 0.62f).Gift(Ivory, Red),
            ["shop_draw_friends"] = pen =>
                pen.Turned(8).Card(Steel, Rose).At(0, 0, 0.52f).Part(Motifs.HeartShape, Ivory),
            ["shop_draw_plain"] = pen => pen.Turned(8).Card(Steel, Blue).At(0, 1, 0.6f).Sword(),
            ["shop_draw_fine"] = pen => pen.Turned(8).Card(Gold, Violet).Spark(-8, -15, 5).At(0, 2, 0.56f).Crown(Red),
            ["shop_gift"] = pen => pen.Gift(Blue, Gold).InFront().Brilliants((19, 19, 0.42f, 18)),
            ["shop_club"] = pen => pen.Badge(),
            ["shop_sets"] = pen =>
                pen.Each(sword => sword.InFront().Sword(Ice), (0, 0, 1, -38), (0, 0, 1, 38))
                    .InFront()
                    .At(0, 3, 0.78f)
                    .Shield(Gold, Violet)
                    .Jewel(0, 0, 11, Teal),
            ["box_body"] = pen => pen.Frame(Box(-32, -32, 64, 64)).Chest(Violet, Gold),
            ["box_lid"] = pen =>
                pen.Frame(Box(-32, -32, 64, 64))
                    .Soft(Even("M0 -18H15Q25 -17 26 2"), Violet)
                    .Both(side => side.Trim("M13 -20H18Q21 -10 20 3H15Q16 -10 13 -20Z", Gold))
                    .Jewel(0, -8, 6, Teal),
            ["box_lid_open"] = pen => pen.Frame(Box(-32, -32, 64, 64)).Lid(Violet).Halo(0, -2, 22, Sunlight.Bright, 1),
        };

    /// <summary>
    /// Smith and Supply appear in three formats and Starter and Club in two, so a change to one of
    /// them has to be checked in each. A name may recur because the format adds its own prefix to
    /// the path.
    /// </summary>
    public static IEnumerable<(string Path, int Width, int Height, Action<Pen> Recipe)> Posters =>
        [
            Page("starter", Blue, Starter),
            Page("smith", Fire, Smith),
            Page("supply", Green, Supply),
            Page("club", Violet, Club),
            Page("challenge", Teal, Summit),
            Banner("smith", Fire, Smith),
            Banner("supply", Green, Supply),
            Banner("club", Violet, Club),
            Advert("starter", Blue, Starter),
            Advert("supply", Green, Supply),
            Advert("sets", Red, Sets),
            Advert("guide", Slate, Guide),
            Advert("gift", Blue, Present),
            Advert("smith", Fire, Smith),
        ];

    private static (string, int, int, Action<Pen>) Page(string name, Stuff mood, Action<Pen> subject) =>
        Poster($"art/shop/package_{name}", 467, 192, mood, new(112, 2), 1, subject);

    /// <summary>
    /// Only 56 high, so the subject is cut to 0.34. With its centre at y 2, the subject's heights
    /// from about -88 to 76 fall on the canvas; what reaches lower runs off the edge.
    /// </summary>
    private static (string, int, int, Action<Pen>) Banner(string name, Stuff mood, Action<Pen> subject) =>
        Poster($"banners/banner_{name}", 608, 56, mood, new(170, 2), 0.34f, subject);

    private static (string, int, int, Action<Pen>) Advert(string name, Stuff mood, Action<Pen> subject) =>
        Poster($"banners/advert_{name}", 384, 216, mood, new(84, 4), 0.94f, subject);

    /// <summary>
    /// The place is measured from the centre of the canvas, and the scale applies to the subject
    /// and its stars but not to the backdrop. Nothing is painted here: the returned recipe keeps
    /// the arguments until it is run.
    /// </summary>
    private static (string, int, int, Action<Pen>) Poster(
        string path,
        int width,
        int height,
        Stuff mood,
        Vector2 place,
        float scale,
        Action<Pen> subject
    ) => (path, width, height, pen =>
        {
            var canvas = Box(-width / 2f, -height / 2f, width, height);
            // The first move puts the origin where the subject will stand, so glow and rays spread
            // from there. The 14 rays are about 26 degrees apart and 550 long, which passes the
            // farthest corner in all three formats. The dark halo has to follow the rays to cover
            // them: on a page it is centred at 112 - 350 = -238 and reaches to about x 42. The
            // scale comes after that, so only the light and the shadows under the subject are
            // sized with it.
            var stage = pen.Frame(canvas)
                .Wash(canvas, 0x10131F, 0x171B2B)
                .At(place.X, place.Y)
                .Halo(0, 0, width * 0.72f, mood.Dark, 1)
                .Halo(0, -6, width * 0.3f, mood.Body, 0.9f)
                .Around(14, ray => ray.Turned(7).Flat("M0 0 -50 -550 50 -550Z", mood.Light, 0.05f))
                // The words stand here, on an even ground.
                .Halo(-width * 0.75f, 0, width * 0.6f, 0x141829, 1)
                .At(0, 0, scale)
                .Halo(0, -12, 84, mood.Light, 0.55f)
                .Flat(Oval(0, 74, 108, 14), Ink, 0.3f)
                .Flat(Oval(0, 73, 88, 9), Ink, 0.35f);
            subject(stage.InFront());
            // Starts again from the stage, so the stars keep the subject's place and scale, and
            // comes after it so that they lie on top.
            stage
                .InFront()
                .Each(
                    star => star.Spark(0, 0, 6, mood.Light),
                    (-86, -50, 1, 0),
                    (-62, -76, 0.6f, 0),
                    (80, -64, 1.3f, 0),
                    (100, -22, 0.7f, 0),
                    (-104, 6, 0.55f, 0),
                    (52, -82, 0.6f, 0)
                );
        });

    /// <summary>
    /// Lid, coins and chest share one placing, (0, 6, 2.4), so they fit together as a single open
    /// box. The sword and the gems come between lid and chest, which makes them stick out of it;
    /// moving the chest earlier would lay the loot in front.
    /// </summary>
    private static void Starter(Pen pen) =>
        pen.Each(lid => lid.Lid(Red), (0, 6, 2.4f, 0))
            .Each(sword => sword.InFront().Turned(180).Sword(), (30, -24, 1.6f, 18))
            .Each(heap => heap.InFront().Heap(Gold), (0, 6, 2.4f, 0))
            .Brilliants((-30, -8, 1, -20), (-6, -16, 1.2f, 4))
            .Each(chest => chest.InFront().Chest(Red, Gold), (0, 6, 2.4f, 0))
            .Each(shield => shield.InFront().Shield(Steel, Blue).Jewel(0, -1, 9, Gold), (-66, 42, 1.25f, -12))
            .Each(potion => potion.InFront().Potion(), (64, 50, 1, 6), (86, 57, 0.72f, 14));

    /// <summary>
    /// The flame is at the back and the anvil follows the stump, so it stands on top of it. The
    /// tickets reuse the anvil as their emblem at 0.62 of the ticket's own size.
    /// </summary>
    private static void Smith(Pen pen) =>
        pen.Each(fire => fire.Flame(Fire, Sunlight), (0, -30, 2.1f, 0))
            .Each(
                stump => stump.InFront().Soft(Even("M0 0H44L50 30"), Wood).Crease("M-24 2V30M6 2V30M30 2V30"),
                (6, 44, 1, 0)
            )
            .Each(anvil => anvil.InFront().Anvil(Iron), (0, 8, 2.9f, 0))
            .Each(
                hammer =>
                    hammer.InFront().Cord("M0 -14V30", Leather, 5).Soft(Even("M0 -28H14L17 -25V-15L14 -12"), Steel),
                (44, -44, 1.4f, -62)
            )
            .Each(ticket => ticket.InFront().Ticket(Steel, Blue).At(0, 0, 0.62f).Anvil(Steel), (-70, 46, 1.1f, 0))
            .Each(ticket => ticket.InFront().Ticket(Gold, Red).At(0, 0, 0.62f).Anvil(Gold), (68, 50, 1.2f, 30));

    /// <summary>
    /// Built like Starter, with the lid, the contents and then the chest on one placing. The middle
    /// compass is last of the three because it is larger and overlaps the others.
    /// </summary>
    private static void Supply(Pen pen) =>
        pen.Each(letter => letter.InFront().Letter(), (-54, -48, 1, -18), (56, -52, 1.1f, 14))
            .Each(lid => lid.InFront().Lid(Green), (0, 14, 2.2f, 0))
            .Each(compass => compass.InFront().Compass(), (-30, 4, 1, -30), (30, 4, 1, 30), (0, -10, 1.4f, 0))
            .Each(chest => chest.InFront().Chest(Green, Gold), (0, 14, 2.2f, 0))
            .Each(sack => sack.InFront().Sack(Leather).At(0, 9, 0.46f).Coin(), (-72, 44, 1.2f, 0))
            .Each(coins => coins.Stack(0, 0, 6).Stack(14, 5, 3), (68, 62, 1.3f, 0));

    /// <summary>
    /// One wing is drawn and mirrored. The gems are listed from the outside in, so the largest, in
    /// the middle, lies over its neighbours.
    /// </summary>
    private static void Club(Pen pen) =>
        pen.Both(side => side.At(34, -14, 2.2f, 8).Wing(Ivory))
            .Each(badge => badge.InFront().Badge(), (0, -12, 2.3f, 0))
            .InFront()
            .Brilliants(
                (-70, 58, 0.9f, -24),
                (70, 58, 0.9f, 24),
                (-38, 60, 1.15f, -10),
                (38, 60, 1.15f, 10),
                (0, 60, 1.35f, 0)
            );

    /// <summary>
    /// The side peaks come first and the main one overlaps them. The flagpole starts at y -44,
    /// below the summit at -48, so that no gap shows between them. The stars shrink from 0.7 to 0.5
    /// up the path to suggest distance.
    /// </summary>
    private static void Summit(Pen pen) =>
        pen.Part("M-106 74 -58 -6 -10 74Z", Slate)
            .Part("M8 74 62 -18 108 74Z", Slate)
            .InFront()
            .Part(Even("M0 -48 24 -12 32 -12 78 76"), Iron)
            .Trim("M0 -52 34 -8 16 -14 6 2 -8 -12 -18 -2 -34 -10Z", Ice)
            .Line("M-34 72C50 60 -44 42 12 28Q26 18 0 8", Gold.Bright, 4)
            .InFront()
            .Cord("M0 -44V-86", Gold, 3)
            .Soft("M2 -86Q18 -90 40 -80L28 -73 38 -62Q18 -70 2 -65Z", Red)
            .Each(
                star => star.InFront().Gem(Star(5, 18, 8.5f), Gold, 0.02f),
                (-40, 62, 0.7f, -10),
                (20, 44, 0.6f, 10),
                (-8, 16, 0.5f, 0)
            );

    /// <summary>
    /// The swords cross behind the shield, which hides the crossing, so it has to follow them.
    /// </summary>
    private static void Sets(Pen pen) =>
        pen.Each(sword => sword.InFront().Sword(Ice), (-8, -6, 2.7f, -40))
            .Each(sword => sword.InFront().Sword(Fire), (8, -6, 2.7f, 40))
            .Each(shield => shield.InFront().Shield(Gold, Obsidian).Jewel(0, -1, 11, Violet), (0, 16, 2.1f, 0))
            .Each(crown => crown.InFront().Crown(Red), (0, -50, 1.3f, 0));

    private static void Present(Pen pen) =>
        pen.Each(gift => gift.InFront().Gift(Blue, Gold), (0, 4, 3.4f, 0))
            .InFront()
            .Brilliants(
                (-78, 56, 1, -20),
                (-50, 64, 1.3f, -6),
                (54, 62, 1.4f, 8),
                (82, 54, 1, 22),
                (-64, -34, 0.8f, -16),
                (70, -42, 0.9f, 18)
            );

    private static void Guide(Pen pen)
    {
        // Fans the crystals around (0, 26) at -68, -34, 0, 34 and 68 degrees, 78 units out; the
        // middle one lands at (0, -52). The 68 is half the spread of five, 34 * 4 / 2, and must
        // change with the number of elements. Each turn starts from the pen as it was passed in,
        // so the angles do not add up. The cast gives the list a type, which Index needs.
        foreach (var (place, element) in ((Stuff[])[Fire, Ice, Blue, Green, Violet]).Index())
            pen.At(0, 26).Turned(place * 34 - 68).At(0, -78, 0.85f).InFront().Crystal(element);
        // The book comes after the crystals so that it covers the point they spread from. The page
        // is drawn once and mirrored across the spine at x 0.
        pen.InFront()
            .Soft(Even("M0 10 70 2 82 68 10 70Q6 76 0 76"), Red)
            .Both(side =>
                side.Soft("M0 6Q28 -14 64 -4L74 60Q32 52 0 68Z", Ivory)
                    .Crease("M12 14Q32 4 54 8M12 26Q34 16 56 20M12 38Q34 28 58 32M12 50Q26 43 40 43")
            );
    }

    /// <summary>
    /// The field is 4 units smaller than the rim on each side, which leaves the border. The pen is
    /// returned unmoved so that an emblem can be centred on it.
    /// </summary>
    private static Pen Card(this Pen pen, Stuff rim, Stuff field) =>
        pen.Soft(Even("M0 -27H16L20 -23V23L16 27"), rim).Trim(Even("M0 -23H14L16 -21V21L14 23"), field);

    /// <summary>
    /// The bow comes first so that the lid covers its knot. The lid overlaps the box by 3 units and
    /// is wider, and its piece of band is 1 unit wider on each side to match.
    /// </summary>
    private static Pen Gift(this Pen pen, Stuff paper, Stuff band) =>
        pen.Both(side => side.Soft("M0 -10C4 -28 22 -26 17 -14Q14 -9 0 -10Z", band))
            .Soft(Box(-19, -4, 38, 27), paper)
            .Trim(Box(-4, -5, 8, 30), band)
            .Soft(Box(-22, -11, 44, 10), paper)
            .Trim(Box(-5, -12, 10, 12), band);

    /// <summary>
    /// The crown comes before the medal, which overlaps its base. The plus is chained after the
    /// medal and so shares its shift and scale.
    /// </summary>
    private static Pen Badge(this Pen pen) =>
        pen.Each(crown => crown.Crown(Red), (0, -19, 0.6f, 0))
            .At(0, 6, 0.88f)
            .Medal(Gold, Violet)
            .Part(Even("M0 -13H4.5V-4.5H13V4.5H4.5V13"), Sunlight);

    /// <summary>
    /// The seal sits on the point of the flap, (0, 3), and covers where the folds meet.
    /// </summary>
    private static Pen Letter(this Pen pen) =>
        pen.Soft(Box(-21, -14, 42, 28), Ivory).Crease("M-21 -14 0 3 21 -14").Ball(0, 3, 5, Red);

    /// <summary>
    /// The red box is wider and deeper than the bottle, so only its top edge, y 1, sets the level
    /// of the liquid; this relies on Trim keeping to the shape beneath. The stopper is last, over
    /// the neck.
    /// </summary>
    private static Pen Potion(this Pen pen) =>
        pen.Soft(Even("M0 -20H6V-10C24 -2 22 24 0 24"), Ice)
            .Trim(Box(-22, 1, 44, 26), Red)
            .Soft(Box(-7.5f, -26, 15, 8), Leather);
}
