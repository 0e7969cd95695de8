using static Orvane.Art.Icons.Outline;
using static Orvane.Art.Icons.Stuff;

namespace Orvane.Art.Icons;

/// <summary>
/// What tells the gear of one ancient influence from another's: its metals, and the crest that stands behind each
/// piece.
/// </summary>
/// <param name="Weapon">The number of its weapons' pictures.</param>
/// <param name="Edge">The stuff of those weapons that an element takes the place of.</param>
internal sealed record Influence(
    string Name,
    int Weapon,
    Stuff Edge,
    Stuff Plate,
    Stuff Fittings,
    Action<Pen, Stuff> Crest
)
{
    public static readonly Influence[] All =
    [
        new("andarasa", 4, Teal, Bronze, Ivory, (pen, _) =>
            pen.Both(side =>
                side.Soft("M8 20C30 16 35 -8 25 -30C25 -12 20 2 6 6Z", Ivory.Shadowed).Crease("M22 4 31 7M25 -6 33 -6")
            )
        ),
        new("britrah", 5, Violet, Slate, Steel, (pen, tone) =>
            pen.Both(side =>
                side.Part("M4 -8 17 -31 21 -19 32 -21 27 -8 33 2 24 6 27 21 4 14Z", Obsidian.Shadowed)
                    .Line("M12 -4 18 -23M14 0 28 -17M14 4 28 2", tone.Body, 1.3f)
            )
        ),
        new("deva", 6, Gold, Steel, Gold, (pen, _) =>
            pen.Part(Star(12, 32, 24), Gold.Shadowed).Trim(Circle(0, 0, 22), Wood.Shadowed)
        ),
        new("legend", 7, Fire, Gold, Obsidian, (pen, tone) =>
            pen.Both(side => side.At(8, -6, 0.95f, -12).Wing(tone.Shadowed)).At(0, 3, 1.15f).Laurel(Gold.Shadowed)
        ),
    ];

    /// <summary>Draws the crest, and answers the pen for the piece in front of it.</summary>
    public Pen Backing(Pen pen, Stuff tone)
    {
        Crest(pen, tone);
        return pen.InFront().At(0, 0, 0.95f);
    }

    /// <summary>The pen, with the influence's metals in place of the common ones.</summary>
    public Pen Forging(Pen pen) => pen.Dye(Steel, Plate).Dye(Bronze, Plate).Dye(Gold, Fittings);
}
