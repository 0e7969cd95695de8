/*
 * Paints portraits of guides as SVG pictures, each a head and shoulders in an eight-sided frame.
 * GuidePortraits.All pairs a name with a GuidePortrait that holds the materials, the options and
 * the method for hair or hat. Paint builds the picture from back to front, calls that method once
 * the face is done, and closes with the border. The hair and hat methods share the coordinates of
 * Paint, with the origin in the middle of the face, so moving the head means moving them too.
 */
using Orvane.Art.Icons;
using static Orvane.Art.Icons.IconMaterial;
using static Orvane.Art.Icons.Outline;

namespace Orvane.Art.Maps;

/// <summary>
/// The first four values have the same type, so the compiler does not notice if they are swapped.
/// Ground colours the background and also the eyes, and Hair also colours the brows and the beard.
/// </summary>
internal sealed record GuidePortrait(
    IconMaterial Ground,
    IconMaterial Skin,
    IconMaterial Clothes,
    IconMaterial Hair,
    Action<Pen, GuidePortrait> PaintHairOrHat
)
{
    /// <summary>
    /// Adds only the hair behind the head. What lies on the forehead is up to PaintHairOrHat.
    /// </summary>
    public bool HasLongHair { get; init; }

    /// <summary>
    /// Null means no beard. The outline uses portrait coordinates and is filled with Hair.
    /// </summary>
    public Outline? Beard { get; init; }

    /// <summary>
    /// Starts a new sheet on every call, so a portrait can be painted repeatedly.
    /// </summary>
    public string Paint()
    {
        var sheet = new SvgSheet(width: 128, height: 128);
        // The path gives the right half, and mirroring it makes the octagon. The larger frame for
        // the pen reaches 58 * 1.085, about 63, which matches the outer edge of the border line:
        // 58 plus half of 10.
        var frame = Symmetric("M0 -58H26L58 -26V26L26 58");
        var pen = sheet
            .Pen.Frame(frame.Transformed(Matrix3x2.CreateScale(1.085f)))
            .VerticalGradient(frame, Ground.Body, Ground.Dark)
            .Fill(Circle(0, -4, radius: 46), White, opacity: 0.1f);

        // Paint long hair first, because it is behind the head.
        if (HasLongHair)
            pen.RoundedPart(Symmetric("M0 -40C26 -40 33 -18 31 6Q38 26 28 40"), Hair);

        // The ears start at x = 22 and the face reaches 24, so the face must come later to cover
        // their inner edge. The glints in the eyes stay out of BothSides, because they sit to the
        // left of both pupils and mirroring would move one to the right.
        pen.RoundedPart(Symmetric("M0 32H12C30 35 42 40 44 44L27 59"), Clothes)
            .RoundedPart(Symmetric("M0 18H10V33L0 43"), Skin)
            .InFront()
            .BothSides(side => side.RoundedPart("M22 -6C32 -10 31 9 22 9Z", Skin))
            .RoundedPart(Symmetric("M0 -34Q24 -34 24 -16V2C24 16 10 29 0 29"), Skin)
            .BothSides(side =>
                side.Fill(Oval(11, -1, wide: 5.6f, high: 4), White)
                    .Fill(Circle(10.4f, -1, radius: 3.5f), Ground.Body)
                    .Fill(Circle(10.4f, -1, radius: 1.9f), Ink)
                    .Line("M4.5 -2Q11 -8 17.5 -2", Ink, thickness: 2.2f)
                    .Line("M5 -10Q11 -14 18 -10", Hair.Dark, thickness: 3)
                    .Fill(Oval(15, 9, wide: 4.5f, high: 2.6f), colour: 0xF06858, opacity: 0.25f)
            )
            .Fill(Circle(-12, -2.6f, radius: 1.1f) + Circle(9.2f, -2.6f, radius: 1.1f), White)
            .Fill("M0 0 4 10Q0 13 -4 10Z", Skin.Dark, opacity: 0.5f);
        // The beard lies over the chin but under the mouth, which would otherwise vanish behind
        // it.
        if (Beard != null)
            pen.RoundedPart(Beard, Hair);

        // The argument is evaluated first, so the mouth is drawn before the hair or hat.
        PaintHairOrHat(pen.Line("M-6 18Q0 22.5 6 18", colour: 0x7A3326, thickness: 2.4f), this);

        // Each line is thinner than the one before: 5 on 10 leaves a dark rim of 2.5 on both
        // sides. The last is shifted up and left as a highlight.
        pen.Line(frame, colour: 0x0A0C15, thickness: 10)
            .Line(frame, colour: 0xCF9C55, thickness: 5)
            .Line(frame.Transformed(Matrix3x2.CreateTranslation(-0.8f, -0.8f)), colour: 0xFBE2A8, thickness: 1.6f);
        return sheet.ToString();
    }
}

/// <summary>Guides are people who comment on the stages of the campaign.</summary>
internal static class GuidePortraits
{
    private static readonly IconMaterial Fair = new(Light: 0xFFE9D0, Bright: 0xFBD8B4, Body: 0xF3C197, Dark: 0xDFA273);
    private static readonly IconMaterial Tanned = new(
        Light: 0xF4C89C,
        Bright: 0xE4AC7C,
        Body: 0xD09464,
        Dark: 0xA86C44
    );
    private static readonly IconMaterial Brown = new(Light: 0xC8906C, Bright: 0xAC7450, Body: 0x905C3C, Dark: 0x6C4028);

    private static readonly Outline Moustache = Symmetric("M0 11Q12 8 18 20Q7 20 0 15");
    /// <summary>
    /// Static fields are initialised from top to bottom, so Moustache must stay above this field.
    /// </summary>
    private static readonly Outline FullBeard =
        Symmetric("M0 23Q17 24 24 4C28 20 22 28 18 36L12 35Q8 44 0 47") + Moustache;

    /// <summary>
    /// Builds new portraits on every read, so keep the result if you need the same objects twice.
    /// </summary>
    public static (string Name, GuidePortrait Guide)[] All =>
        [
            ("npc_001", new(Blue, Fair, Steel, Wood, Helmet) { Beard = Moustache }),
            ("npc_002", new(Green, Tanned, Leather, Bronze, StrawHat) { HasLongHair = true }),
            ("npc_003", new(Teal, Brown, Green, Obsidian, Hood)),
            ("npc_004", new(Slate, Fair, Obsidian, Steel, Hood) { Beard = FullBeard }),
            ("npc_005", new(Red, Fair, Steel, Gold, Circlet) { HasLongHair = true }),
            ("npc_portrait_01", new(Blue, Tanned, Leather, Fire, FurCap) { Beard = FullBeard }),
            ("npc_portrait_02", new(Green, Fair, Ivory, Wood, Bun)),
            ("npc_portrait_03", new(Fire, Brown, Leather, Obsidian, Goggles) { Beard = FullBeard }),
            ("npc_portrait_04", new(Teal, Fair, Red, Red, Fringe) { HasLongHair = true }),
            ("npc_portrait_05", new(Green, Tanned, Violet, Obsidian, Circlet) { Beard = Moustache }),
            ("npc_portrait_06", new(Rose, Brown, Ivory, Obsidian, Helmet) { HasLongHair = true }),
        ];

    /// <summary>
    /// Serves both as a hairstyle of its own and as the hair under other headwear. It is drawn in
    /// full, not mirrored, because the parting is off centre.
    /// </summary>
    private static void Fringe(Pen pen, GuidePortrait who) =>
        pen.RoundedPart(
            "M-26 0C-36 -30 -16 -44 2 -43C22 -44 35 -28 26 0Q24 -16 12 -23Q0 -12 -10 -17L-8 -22Q-22 -16 -26 0Z",
            who.Hair
        );

    /// <summary>
    /// The crest ends at -40 and the shell starts at -44, so the shell must follow to cover its
    /// lower end. The colours are fixed, so hair shows only in brows, beard or long hair.
    /// </summary>
    private static void Helmet(Pen pen, GuidePortrait who) =>
        pen.FacetedPart(Symmetric("M0 -54Q8 -52 6 -40"), Red)
            .FacetedPart(Symmetric("M0 -44Q28 -42 28 -14L27 12 21 6V-15L4 -14 0 -4"), Steel)
            .Trim(Box(-30, -22, width: 60, height: 6), Gold);

    private static void StrawHat(Pen pen, GuidePortrait who)
    {
        // The hair goes first, so that the brim covers its top and leaves the strands below
        // visible.
        Fringe(pen, who);
        pen.RoundedPart(Oval(0, -27, wide: 44, high: 9), Gold)
            .RoundedPart(Symmetric("M0 -49Q21 -49 22 -27L0 -24"), Gold)
            .Trim(Box(-24, -33, width: 48, height: 10), Red);
    }

    /// <summary>
    /// Takes the material of the clothes, so that hood and shoulders look like one garment. No
    /// fringe is painted under it.
    /// </summary>
    private static void Hood(Pen pen, GuidePortrait who) =>
        pen.FacetedPart(Symmetric("M0 -52C22 -44 38 -22 36 8Q34 28 14 38Q27 20 25 -4Q20 -20 0 -25"), who.Clothes)
            .Jewel(0, 44, size: 6, who.Ground);

    private static void Circlet(Pen pen, GuidePortrait who)
    {
        Fringe(pen, who);
        // The middle of the curve lies halfway between its ends and its control point, at (-22 -
        // 32) / 2 = -27, so the jewel at -28 sits on the band.
        pen.ThickLine("M-27 -22Q0 -32 27 -22", Gold, thickness: 3.5f).Jewel(0, -28, size: 6, who.Ground);
    }

    /// <summary>
    /// The ivory edge comes second to cover the lower rim of the crown, and its flaps hang down
    /// over the ears.
    /// </summary>
    private static void FurCap(Pen pen, GuidePortrait who) =>
        pen.RoundedPart(Symmetric("M0 -48Q26 -48 27 -24"), who.Clothes)
            .RoundedPart(Symmetric("M0 -31Q24 -33 31 -24Q35 -6 29 8L22 4 21 -16Q10 -20 0 -18"), Ivory);

    private static void Bun(Pen pen, GuidePortrait who)
    {
        // The bun reaches down to -35, so the fringe painted after it hides where it joins the
        // head.
        pen.RoundedPart(Circle(0, -46, radius: 11), who.Hair);
        Fringe(pen, who);
    }

    /// <summary>
    /// The strap comes first, so that the lenses cover it. They rest on the forehead, above the
    /// eyes.
    /// </summary>
    private static void Goggles(Pen pen, GuidePortrait who) =>
        pen.ThickLine("M-24 -21Q0 -27 24 -21", Wood, thickness: 5)
            .BothSides(side => side.RoundedPart(Circle(10, -25, radius: 9), Bronze).Ball(10, -25, radius: 5.5f, Ice));
}
