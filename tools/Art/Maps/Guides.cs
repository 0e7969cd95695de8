/*
 * Draws small portraits of guides and returns them as SVG text. Guides.All lists the names with
 * their Guide records, and Guide.Paint turns one record into a picture. Paint stacks background,
 * body and face, hands the pen and the record itself to the Head delegate for hair or headwear,
 * and then draws the border over everything. The delegates are the private methods of Guides,
 * which rely on the head being where Paint puts it, and some of them call Fringe first to put hair
 * under a hat.
 */
using Orvane.Art.Icons;
using static Orvane.Art.Icons.Outline;
using static Orvane.Art.Icons.Stuff;

namespace Orvane.Art.Maps;

/// <summary>The portrait of somebody who says a word about a stage.</summary>
internal sealed record Guide(Stuff Ground, Stuff Skin, Stuff Clothes, Stuff Hair, Action<Pen, Guide> Head)
{
    /// <summary>
    /// Only decides whether hair falls behind the neck and shoulders, so it combines with any Head.
    /// </summary>
    public bool HasLongHair { get; init; }

    /// <summary>
    /// Left null for a face without a beard; otherwise it is painted in the material of the hair.
    /// </summary>
    public Outline? Beard { get; init; }

    public string Paint()
    {
        var sheet = new Sheet(128, 128);
        // Only the right half is written down, from the top middle to the bottom. Even mirrors it,
        // so the frame spans -58 to 58 in a sheet of 128 and leaves 6 on each side for the border.
        var frame = Even("M0 -58H26L58 -26V26L26 58");
        var pen = sheet
            .Pen.Frame(frame.By(Matrix3x2.CreateScale(1.085f)))
            .Wash(frame, Ground.Body, Ground.Dark)
            .Flat(Circle(0, -4, 46), White, 0.1f);
        // Has to come before clothes, neck and face, since each of them covers a part of it.
        if (HasLongHair)
            pen.Soft(Even("M0 -40C26 -40 33 -18 31 6Q38 26 28 40"), Hair);
        // Goes from the back to the front: clothes, neck, ears, face, and then the features.
        // Within an eye, the white, the coloured ring and the pupil shrink from 5.6 to 3.5 to 1.9,
        // so their order matters as well.
        pen.Soft(Even("M0 32H12C30 35 42 40 44 44L27 59"), Clothes)
            .Soft(Even("M0 18H10V33L0 43"), Skin)
            .InFront()
            .Both(side => side.Soft("M22 -6C32 -10 31 9 22 9Z", Skin))
            .Soft(Even("M0 -34Q24 -34 24 -16V2C24 16 10 29 0 29"), Skin)
            .Both(side =>
                side.Flat(Oval(11, -1, 5.6f, 4), White)
                    .Flat(Circle(10.4f, -1, 3.5f), Ground.Body)
                    .Flat(Circle(10.4f, -1, 1.9f), Ink)
                    .Line("M4.5 -2Q11 -8 17.5 -2", Ink, 2.2f)
                    .Line("M5 -10Q11 -14 18 -10", Hair.Dark, 3)
                    .Flat(Oval(15, 9, 4.5f, 2.6f), 0xF06858, 0.25f)
            )
            .Flat(Circle(-12, -2.6f, 1.1f) + Circle(9.2f, -2.6f, 1.1f), White)
            .Flat("M0 0 4 10Q0 13 -4 10Z", Skin.Dark, 0.5f);
        // A full beard reaches from the cheeks to y = 47, far below the chin at 29, so it must
        // follow both face and clothes.
        if (Beard != null)
            pen.Soft(Beard, Hair);
        // Passing this lets a static method use the colours of the guide. The mouth is drawn while
        // the argument is evaluated, and so before Head runs.
        Head(pen.Line("M-6 18Q0 22.5 6 18", 0x7A3326, 2.4f), this);
        // The border comes last, to cover whatever reaches the edge of the frame, such as the
        // shoulders.
        pen.Line(frame, 0x0A0C15, 10)
            .Line(frame, 0xCF9C55, 5)
            .Line(frame.By(Matrix3x2.CreateTranslation(-0.8f, -0.8f)), 0xFBE2A8, 1.6f);
        return sheet.ToString();
    }
}

internal static class Guides
{
    /// <summary>
    /// The tones of a skin run from the lightest to the darkest.
    /// </summary>
    private static readonly Stuff Fair = new(0xFFE9D0, 0xFBD8B4, 0xF3C197, 0xDFA273);
    private static readonly Stuff Tanned = new(0xF4C89C, 0xE4AC7C, 0xD09464, 0xA86C44);
    private static readonly Stuff Brown = new(0xC8906C, 0xAC7450, 0x905C3C, 0x6C4028);

    private static readonly Outline Moustache = Even("M0 11Q12 8 18 20Q7 20 0 15");
    /// <summary>
    /// Joined with the moustache into one outline, so that Paint handles both as a single beard.
    /// Moustache has to be declared first, or it would still be null here.
    /// </summary>
    private static readonly Outline FullBeard = Even("M0 23Q17 24 24 4C28 20 22 28 18 36L12 35Q8 44 0 47") + Moustache;

    /// <summary>
    /// The order of the values is ground, skin, clothes, hair and head. The first guide thus has a
    /// blue ground, fair skin, steel clothes and a moustache in the wood material. Each read
    /// creates the list anew.
    /// </summary>
    public static (string Name, Guide Guide)[] All =>
        [
            ("npc_001", new(Blue, Fair, Steel, Wood, Helmet) { Beard = Moustache }),
            ("npc_002", new(Green, Tanned, Leather, Bronze, StrawHat) { HasLongHair = true }),
            ("npc_003", new(Teal, Brown, Green, Obsidian, Hood)),
            ("npc_004", new(Slate, Fair, Obsidian, Steel, Hood) { Beard = FullBeard }),
            ("npc_005", new(Red, Fair, Steel, Gold, Circlet) { HasLongHair = true }),
            ("npc_portrait_01", new(Blue, Tanned, Leather, Fire, FurCap) { Beard = FullBeard }),
            ("npc_portrait_02", new(Violet, Fair, Blue, Steel, PointedHat) { HasLongHair = true }),
            ("npc_portrait_03", new(Fire, Brown, Leather, Obsidian, Goggles) { Beard = FullBeard }),
            ("npc_portrait_04", new(Teal, Fair, Red, Red, Fringe) { HasLongHair = true }),
            ("npc_portrait_05", new(Green, Tanned, Violet, Obsidian, Circlet) { Beard = Moustache }),
            ("npc_portrait_06", new(Rose, Brown, Ivory, Obsidian, Helmet) { HasLongHair = true }),
        ];

    /// <summary>
    /// Covers the top of the head from ear to ear, and its lower edge leaves the brows and eyes
    /// free in the middle.
    /// </summary>
    private static void Fringe(Pen pen, Guide who) =>
        pen.Soft(
            "M-26 0C-36 -30 -16 -44 2 -43C22 -44 35 -28 26 0Q24 -16 12 -23Q0 -12 -10 -17L-8 -22Q-22 -16 -26 0Z",
            who.Hair
        );

    /// <summary>
    /// Ignores the guide, but needs the parameter to fit the type of Head.
    /// </summary>
    private static void Helmet(Pen pen, Guide who) =>
        pen.Part(Even("M0 -54Q8 -52 6 -40"), Red)
            .Part(Even("M0 -44Q28 -42 28 -14L27 12 21 6V-15L4 -14 0 -4"), Steel)
            .Trim(Box(-30, -22, 60, 6), Gold);

    private static void StrawHat(Pen pen, Guide who)
    {
        Fringe(pen, who);
        // The crown follows the brim, so that it stands on it, and the band comes last to cover
        // the seam.
        pen.Soft(Oval(0, -27, 44, 9), Gold)
            .Soft(Even("M0 -49Q21 -49 22 -27L0 -24"), Gold)
            .Trim(Box(-24, -33, 48, 10), Red);
    }

    /// <summary>
    /// The jewel at y = 44 lies on the chest below the neck, and takes the colour of the ground.
    /// </summary>
    private static void Hood(Pen pen, Guide who) =>
        pen.Part(Even("M0 -52C22 -44 38 -22 36 8Q34 28 14 38Q27 20 25 -4Q20 -20 0 -25"), who.Clothes)
            .Jewel(0, 44, 6, who.Ground);

    private static void Circlet(Pen pen, Guide who)
    {
        // The band must lie on the hair, so the hair is painted first.
        Fringe(pen, who);
        pen.Cord("M-27 -22Q0 -32 27 -22", Gold, 3.5f).Jewel(0, -28, 6, who.Ground);
    }

    /// <summary>
    /// Paints no hair on the forehead, because crown and edge cover it.
    /// </summary>
    private static void FurCap(Pen pen, Guide who) =>
        pen.Soft(Even("M0 -48Q26 -48 27 -24"), who.Clothes)
            .Soft(Even("M0 -31Q24 -33 31 -24Q35 -6 29 8L22 4 21 -16Q10 -20 0 -18"), Ivory);

    private static void PointedHat(Pen pen, Guide who)
    {
        Fringe(pen, who);
        // The crown is written out in full because its tip bends to the right, to x = 22, which a
        // mirrored half could not show. It comes after the brim, and the gold band then covers its
        // foot.
        pen.Soft(Oval(0, -26, 42, 8), who.Clothes)
            .Part("M-22 -27Q-12 -44 -4 -54L22 -52 12 -46 22 -27Q0 -21 -22 -27Z", who.Clothes)
            .Trim(Box(-24, -32, 48, 10), Gold);
    }

    /// <summary>
    /// One lens is described at x = 10, and Both adds its mirror image at -10. Glass of 5.5 in a
    /// circle of 9 leaves a bronze rim of 3.5.
    /// </summary>
    private static void Goggles(Pen pen, Guide who) =>
        pen.Cord("M-24 -21Q0 -27 24 -21", Wood, 5)
            .Both(side => side.Soft(Circle(10, -25, 9), Bronze).Ball(10, -25, 5.5f, Ice));
}
