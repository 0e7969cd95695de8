/*
 * Supplies the shop's art in two groups: small icons stored by name, and wide posters listed with
 * their path, size and recipe. Page, Banner and Advert each fix the size, subject place and scale
 * of one poster format and pass them to Poster, which paints a shared backdrop, lets the subject
 * draw itself, and adds sparks on top. Subjects such as Smith are written once in their own units
 * and reused in several formats. The extensions at the end draw single objects for the icons and
 * the subjects.
 */
using static Orvane.Art.Icons.IconMaterial;
using static Orvane.Art.Icons.Outline;

namespace Orvane.Art.Icons;

/// <summary>
/// Recipes expect a pen whose origin is the middle of the sheet, as Sheet.Pen gives it: the frames
/// run from -32 to 32, or half the poster's size each way.
/// </summary>
internal static class ShopArt
{
    /// <summary>
    /// The three box pieces set a Frame, which turns off the fitting in Sheet. Without it each
    /// piece would be shrunk and centred by its own bounds, and lid and body would no longer line
    /// up when laid over each other. The other icons set no frame and are fitted to their square.
    /// </summary>
    public static IconRecipes Icons =>
        new()
        {
            ["shop_draw_free"] = pen => pen.Turned(8).Card(Steel, Green).At(0, 0, scale: 0.62f).Gift(Ivory, Red),
            ["shop_draw_friends"] = pen =>
                pen.Turned(8).Card(Steel, Rose).At(0, 0, scale: 0.52f).FacetedPart(Motifs.HeartShape, Ivory),
            ["shop_draw_plain"] = pen => pen.Turned(8).Card(Steel, Blue).At(0, 1, scale: 0.6f).Sword(),
            ["shop_draw_fine"] = pen =>
                pen.Turned(8).Card(Gold, Violet).Spark(-8, -15, size: 5).At(0, 2, scale: 0.56f).Crown(Red),
            ["shop_gift"] = pen => pen.Gift(Blue, Gold).InFront().Brilliants((19, 19, 0.42f, 18)),
            ["shop_club"] = pen => pen.Badge(),
            ["shop_sets"] = pen =>
                pen.DrawCopies(
                        sword => sword.InFront().Sword(Ice),
                        (0, 0, Scale: 1, Turn: -38),
                        (0, 0, Scale: 1, Turn: 38)
                    )
                    .InFront()
                    .At(0, 3, scale: 0.78f)
                    .Shield(Gold, Violet)
                    .Jewel(0, 0, size: 11, material: Teal),
            ["box_body"] = pen => pen.Frame(Box(-32, -32, width: 64, height: 64)).Chest(Violet, Gold),
            ["box_lid"] = pen =>
                pen.Frame(Box(-32, -32, width: 64, height: 64))
                    .RoundedPart(Symmetric("M0 -18H15Q25 -17 26 2"), Violet)
                    .BothSides(side => side.Trim("M13 -20H18Q21 -10 20 3H15Q16 -10 13 -20Z", Gold))
                    .Jewel(0, -8, size: 6, material: Teal),
            ["box_lid_open"] = pen =>
                pen.Frame(Box(-32, -32, width: 64, height: 64))
                    .Lid(Violet)
                    .Halo(0, -2, radius: 22, colour: Sunlight.Bright, opacity: 1),
        };

    /// <summary>
    /// Name and subject are separate arguments, so one drawing can serve several formats with the
    /// same mood. The formats put different prefixes before the name, which keeps paths apart:
    /// smith yields package_smith, banner_smith and advert_smith.
    /// </summary>
    public static IEnumerable<(string Path, int Width, int Height, Action<Pen> Recipe)> Posters =>
        [
            Page("starter", Blue, Starter),
            Page("smith", Fire, Smith),
            Page("supply", Green, Supply),
            Page("club", Violet, Club),
            Page("challenge", Teal, MountainWithFlag),
            Banner("smith", Fire, Smith),
            Banner("supply", Green, Supply),
            Banner("club", Violet, Club),
            Advert("starter", Blue, Starter),
            Advert("supply", Green, Supply),
            Advert("sets", Red, Sets),
            Advert("guide", Slate, BookWithCrystals),
            Advert("gift", Blue, Present),
            Advert("smith", Fire, Smith),
        ];

    /// <summary>
    /// The subject stands 112 right of the middle at full size. Its ground at y 74 then falls at
    /// 76, inside the half height of 96.
    /// </summary>
    private static (string, int, int, Action<Pen>) Page(string name, IconMaterial mood, Action<Pen> subject) =>
        Poster(
            path: $"art/shop/package_{name}",
            width: 467,
            height: 192,
            mood,
            subjectPosition: new(112, 2),
            scale: 1,
            subject
        );

    /// <summary>
    /// At only 56 high, this strip needs the small scale: the ground at y 74 becomes 74 * 0.34 + 2,
    /// about 27, just inside the half height of 28. A larger scale would cut off the subject's
    /// feet.
    /// </summary>
    private static (string, int, int, Action<Pen>) Banner(string name, IconMaterial mood, Action<Pen> subject) =>
        Poster(
            path: $"banners/banner_{name}",
            width: 608,
            height: 56,
            mood,
            subjectPosition: new(170, 2),
            scale: 0.34f,
            subject
        );

    /// <summary>
    /// Nearly full size: the ground falls at 74 * 0.94 + 4, about 74, well inside the half height
    /// of 108.
    /// </summary>
    private static (string, int, int, Action<Pen>) Advert(string name, IconMaterial mood, Action<Pen> subject) =>
        Poster(
            path: $"banners/advert_{name}",
            width: 384,
            height: 216,
            mood,
            subjectPosition: new(84, 4),
            scale: 0.94f,
            subject
        );

    /// <summary>
    /// Returns the size at once but draws only when the recipe is invoked. The sheet must have the
    /// same width and height as given here, or the frame and the backdrop will not match it.
    /// </summary>
    private static (string, int, int, Action<Pen>) Poster(
        string path,
        int width,
        int height,
        IconMaterial mood,
        Vector2 subjectPosition,
        float scale,
        Action<Pen> subject
    ) => (path, width, height, pen =>
        {
            // Dividing by 2f matters for odd sizes: a width of 467 must start at -233.5 to be
            // centred.
            var canvas = Box(-width / 2f, -height / 2f, width, height);
            // Backdrop, from back to front. Up to the second At, sizes follow the poster's width;
            // after it they are in the subject's units and shrink with it. The rays are 550 long
            // to pass the farthest corner, 474 away sideways in the banner format. The dark halo
            // is placed from the subject, so on a page it sits at 112 - 350 = -238, close to the
            // left edge, and its radius of 280 fades out before the subject's centre.
            var stage = pen.Frame(canvas)
                .VerticalGradient(canvas, 0x10131F, 0x171B2B)
                .At(subjectPosition.X, subjectPosition.Y)
                .Halo(0, 0, radius: width * 0.72f, colour: mood.Dark, opacity: 1)
                .Halo(0, -6, radius: width * 0.3f, colour: mood.Body, opacity: 0.9f)
                .DrawAround(14, ray => ray.Turned(7).Fill("M0 0 -50 -550 50 -550Z", mood.Light, opacity: 0.05f))
                // The game shows text on the left side of the picture, so darken that side.
                .Halo(-width * 0.75f, 0, radius: width * 0.6f, colour: 0x141829, opacity: 1)
                .At(0, 0, scale)
                .Halo(0, -12, radius: 84, colour: mood.Light, opacity: 0.55f)
                .Fill(Oval(0, 74, wide: 108, high: 14), Ink, opacity: 0.3f)
                .Fill(Oval(0, 73, wide: 88, high: 9), Ink, opacity: 0.35f);
            // The subject gets a fresh layer, so its first object needs no InFront of its own and
            // its outline cannot slip beneath the backdrop.
            subject(stage.InFront());
            // Starts again from stage, so nothing the subject did to its pen matters here. The
            // sparks use the subject's units and therefore gather around it in each format.
            stage
                .InFront()
                .DrawCopies(
                    star => star.Spark(0, 0, size: 6, colour: mood.Light),
                    (-86, -50, Scale: 1, Turn: 0),
                    (-62, -76, Scale: 0.6f, Turn: 0),
                    (80, -64, Scale: 1.3f, Turn: 0),
                    (100, -22, Scale: 0.7f, Turn: 0),
                    (-104, 6, Scale: 0.55f, Turn: 0),
                    (52, -82, Scale: 0.6f, Turn: 0)
                );
        });

    /// <summary>
    /// Lid, coins and chest share the place (0, 6) and the scale 2.4 and must be changed together.
    /// The sword, the coins and the crystals are painted between lid and chest, so the chest front
    /// hides their lower ends and they seem to stand inside.
    /// </summary>
    private static void Starter(Pen pen) =>
        pen.DrawCopies(lid => lid.Lid(Red), (0, 6, Scale: 2.4f, Turn: 0))
            .DrawCopies(sword => sword.InFront().Turned(180).Sword(), (30, -24, Scale: 1.6f, Turn: 18))
            .DrawCopies(heap => heap.InFront().Heap(Gold), (0, 6, Scale: 2.4f, Turn: 0))
            .Brilliants((-30, -8, 1, -20), (-6, -16, 1.2f, 4))
            .DrawCopies(chest => chest.InFront().Chest(Red, Gold), (0, 6, Scale: 2.4f, Turn: 0))
            .DrawCopies(
                shield => shield.InFront().Shield(Steel, Blue).Jewel(0, -1, size: 9, material: Gold),
                (-66, 42, Scale: 1.25f, Turn: -12)
            )
            .DrawCopies(
                potion => potion.InFront().Potion(),
                (64, 50, Scale: 1, Turn: 6),
                (86, 57, Scale: 0.72f, Turn: 14)
            );

    /// <summary>
    /// The stump is 30 high and placed at y 44, so it ends at 74, on the shadow that Poster paints.
    /// Flames come first, to stay behind the anvil. Each ticket's anvil is drawn in the ticket's
    /// own frame and so tilts and scales with it.
    /// </summary>
    private static void Smith(Pen pen) =>
        pen.DrawCopies(fire => fire.Flame(Fire, Sunlight), (0, -30, Scale: 2.1f, Turn: 0))
            .DrawCopies(
                stump =>
                    stump
                        .InFront()
                        .RoundedPart(Symmetric("M0 0H44L50 30"), Wood)
                        .Crease("M-24 2V30M6 " + "2V30M30 2V30"),
                (6, 44, Scale: 1, Turn: 0)
            )
            .DrawCopies(anvil => anvil.InFront().Anvil(Iron), (0, 8, Scale: 2.9f, Turn: 0))
            .DrawCopies(
                hammer =>
                    hammer
                        .InFront()
                        .ThickLine("M0 -14V30", Leather, thickness: 5)
                        .RoundedPart(Symmetric("M0 -28H14L17 " + "-25V-15L14 -12"), Steel),
                (44, -44, Scale: 1.4f, Turn: -62)
            )
            .DrawCopies(
                ticket => ticket.InFront().Ticket(Steel, Blue).At(0, 0, scale: 0.62f).Anvil(Steel),
                (-70, 46, Scale: 1.1f, Turn: 0)
            )
            .DrawCopies(
                ticket => ticket.InFront().Ticket(Gold, Red).At(0, 0, scale: 0.62f).Anvil(Gold),
                (68, 50, Scale: 1.2f, Turn: 30)
            );

    /// <summary>
    /// The compasses lie between lid and chest, which share one place and scale, so they look
    /// packed inside. The larger middle one comes after its neighbours to overlap both. The coin is
    /// drawn in the sack's frame, at 1.2 * 0.46, about 0.55.
    /// </summary>
    private static void Supply(Pen pen) =>
        pen.DrawCopies(
                letter => letter.InFront().Letter(),
                (-54, -48, Scale: 1, Turn: -18),
                (56, -52, Scale: 1.1f, Turn: 14)
            )
            .DrawCopies(lid => lid.InFront().Lid(Green), (0, 14, Scale: 2.2f, Turn: 0))
            .DrawCopies(
                compass => compass.InFront().Compass(),
                (-30, 4, Scale: 1, Turn: -30),
                (30, 4, Scale: 1, Turn: 30),
                (0, -10, Scale: 1.4f, Turn: 0)
            )
            .DrawCopies(chest => chest.InFront().Chest(Green, Gold), (0, 14, Scale: 2.2f, Turn: 0))
            .DrawCopies(
                sack => sack.InFront().Sack(Leather).At(0, 9, scale: 0.46f).Coin(),
                (-72, 44, Scale: 1.2f, Turn: 0)
            )
            .DrawCopies(coins => coins.Stack(0, 0, coins: 6).Stack(14, 5, coins: 3), (68, 62, Scale: 1.3f, Turn: 0));

    /// <summary>
    /// The wings go first so that the badge covers their roots. The crystals run from the outer
    /// pair to the middle one, growing from 0.9 to 1.35, so the largest lies on top.
    /// </summary>
    private static void Club(Pen pen) =>
        pen.BothSides(side => side.At(34, -14, scale: 2.2f, turn: 8).Wing(Ivory))
            .DrawCopies(badge => badge.InFront().Badge(), (0, -12, Scale: 2.3f, Turn: 0))
            .InFront()
            .Brilliants(
                (-70, 58, 0.9f, -24),
                (70, 58, 0.9f, 24),
                (-38, 60, 1.15f, -10),
                (38, 60, 1.15f, 10),
                (0, 60, 1.35f, 0)
            );

    /// <summary>
    /// The ice is a trim and must directly follow the main peak it is cut to; its tip at y -52
    /// would otherwise stand above the summit at -48. The pole starts at -44, below the summit, to
    /// leave no gap. The stars shrink from 0.7 to 0.5 as they climb, which gives depth.
    /// </summary>
    private static void MountainWithFlag(Pen pen) =>
        pen.FacetedPart("M-106 74 -58 -6 -10 74Z", Slate)
            .FacetedPart("M8 74 62 -18 108 74Z", Slate)
            .InFront()
            .FacetedPart(Symmetric("M0 -48 24 -12 32 -12 78 76"), Iron)
            .Trim("M0 -52 34 -8 16 -14 6 2 -8 -12 -18 -2 -34 -10Z", Ice)
            .Line("M-34 72C50 60 -44 42 12 28Q26 18 0 8", Gold.Bright, thickness: 4)
            .InFront()
            .ThickLine("M0 -44V-86", Gold, thickness: 3)
            .RoundedPart("M2 -86Q18 -90 40 -80L28 -73 38 -62Q18 -70 2 -65Z", Red)
            .DrawCopies(
                star => star.InFront().Gem(Star(points: 5, outer: 18, inner: 8.5f), Gold, table: 0.02f),
                (-40, 62, Scale: 0.7f, Turn: -10),
                (20, 44, Scale: 0.6f, Turn: 10),
                (-8, 16, Scale: 0.5f, Turn: 0)
            );

    /// <summary>
    /// The swords mirror each other in place and turn but differ in material, so they are two calls
    /// instead of one BothSides. The shield then hides the crossing.
    /// </summary>
    private static void Sets(Pen pen) =>
        pen.DrawCopies(sword => sword.InFront().Sword(Ice), (-8, -6, Scale: 2.7f, Turn: -40))
            .DrawCopies(sword => sword.InFront().Sword(Fire), (8, -6, Scale: 2.7f, Turn: 40))
            .DrawCopies(
                shield => shield.InFront().Shield(Gold, Obsidian).Jewel(0, -1, size: 11, material: Violet),
                (0, 16, Scale: 2.1f, Turn: 0)
            )
            .DrawCopies(crown => crown.InFront().Crown(Red), (0, -50, Scale: 1.3f, Turn: 0));

    /// <summary>
    /// The box is 19 * 3.4, about 65, wide to each side, so the crystals at x -50 and 54 overlap
    /// its front and must be drawn after it.
    /// </summary>
    private static void Present(Pen pen) =>
        pen.DrawCopies(gift => gift.InFront().Gift(Blue, Gold), (0, 4, Scale: 3.4f, Turn: 0))
            .InFront()
            .Brilliants(
                (-78, 56, 1, -20),
                (-50, 64, 1.3f, -6),
                (54, 62, 1.4f, 8),
                (82, 54, 1, 22),
                (-64, -34, 0.8f, -16),
                (70, -42, 0.9f, 18)
            );

    /// <summary>
    /// Fans five crystals behind an open book; the book is painted last so that it covers whatever
    /// reaches down to it.
    /// </summary>
    private static void BookWithCrystals(Pen pen)
    {
        // The turns are -68, -34, 0, 34 and 68 degrees around (0, 26). Turning before moving up by
        // 78 is what makes an arc: the middle crystal lands at (0, -52), the last near (72, -3).
        // Each pass starts from pen again, so turns do not add up. The cast gives the list a type,
        // without which Index could not be called on it.
        foreach (var (place, element) in ((IconMaterial[])[Fire, Ice, Blue, Green, Violet]).Index())
            pen.At(0, 26).Turned(place * 34 - 68).At(0, -78, scale: 0.85f).InFront().Crystal(element);
        // The pages reach 64 to 74 sideways and the cover 70 to 82, which leaves a red rim. One
        // page with its creases is drawn and mirrored.
        pen.InFront()
            .RoundedPart(Symmetric("M0 10 70 2 82 68 10 70Q6 76 0 76"), Red)
            .BothSides(side =>
                side.RoundedPart("M0 6Q28 -14 64 -4L74 60Q32 52 0 68Z", Ivory)
                    .Crease("M12 14Q32 4 54 8M12 26Q34 16 56 20M12 38Q34 28 58 32M12 50Q26 43 40 43")
            );
    }

    /// <summary>
    /// The field is 4 smaller than the rim on each side, 16 against 20 across and 23 against 27
    /// along, which leaves an even border.
    /// </summary>
    private static Pen Card(this Pen pen, IconMaterial rim, IconMaterial field) =>
        pen.RoundedPart(Symmetric("M0 -27H16L20 -23V23L16 27"), rim)
            .Trim(Symmetric("M0 -23H14L16 " + "-21V21L14 23"), field);

    /// <summary>
    /// The bow comes first, so the lid hides its lower ends. Each band is a trim and must directly
    /// follow its own box: the first starts 1 above the box and ends 2 below it, and the surplus is
    /// cut away.
    /// </summary>
    private static Pen Gift(this Pen pen, IconMaterial paper, IconMaterial band) =>
        pen.BothSides(side => side.RoundedPart("M0 -10C4 -28 22 -26 17 -14Q14 -9 0 -10Z", band))
            .RoundedPart(Box(-19, -4, width: 38, height: 27), paper)
            .Trim(Box(-4, -5, width: 8, height: 30), band)
            .RoundedPart(Box(-22, -11, width: 44, height: 10), paper)
            .Trim(Box(-5, -12, width: 10, height: 12), band);

    /// <summary>
    /// The crown is placed by DrawCopies, so its scale does not carry over to the medal, which then
    /// covers its base. The cross shares the medal's frame and shrinks with it to 0.88.
    /// </summary>
    private static Pen Badge(this Pen pen) =>
        pen.DrawCopies(crown => crown.Crown(Red), (0, -19, Scale: 0.6f, Turn: 0))
            .At(0, 6, scale: 0.88f)
            .Medal(Gold, Violet)
            .FacetedPart(Symmetric("M0 -13H4.5V-4.5H13V4.5H4.5V13"), Sunlight);

    /// <summary>
    /// The seal sits at (0, 3), where the two folds meet, and covers their joint.
    /// </summary>
    private static Pen Letter(this Pen pen) =>
        pen.RoundedPart(Box(-21, -14, width: 42, height: 28), Ivory)
            .Crease("M-21 -14 0 3 21 -14")
            .Ball(0, 3, radius: 5, material: Red);

    /// <summary>
    /// The filling is a plain box that starts at y 1; as a trim it takes the bottle's round shape,
    /// so it must come before the stopper. Raising the level means changing both the box's top and
    /// its height.
    /// </summary>
    private static Pen Potion(this Pen pen) =>
        pen.RoundedPart(Symmetric("M0 -20H6V-10C24 -2 22 24 0 24"), Ice)
            .Trim(Box(-22, 1, width: 44, height: 26), Red)
            .RoundedPart(Box(-7.5f, -26, width: 15, height: 8), Leather);
}
