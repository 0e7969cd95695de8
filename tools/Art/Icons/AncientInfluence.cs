/*
 * Describes how each ancient influence changes a weapon's icon: the metals that it swaps in and
 * the crest that it draws. DrawCrest paints the crest and returns the pen for what comes in front,
 * while WithMetals returns a pen with the metals replaced.
 */
using static Orvane.Art.Icons.IconMaterial;
using static Orvane.Art.Icons.Outline;

namespace Orvane.Art.Icons;

internal sealed record AncientInfluence(
    string Name,
    int WeaponNumber,
    IconMaterial OriginalBlade,
    IconMaterial Plate,
    IconMaterial Fittings,
    Action<Pen, IconMaterial> Crest
)
{
    /// <summary>
    /// Crests that ignore the element's colour take it as _, so they look the same for all
    /// elements.
    /// </summary>
    public static readonly AncientInfluence[] All =
    [
        new("andarasa", WeaponNumber: 4, OriginalBlade: Teal, Plate: Bronze, Fittings: Ivory, (pen, _) =>
            pen.BothSides(side =>
                side.RoundedPart("M8 20C30 16 35 -8 25 -30C25 -12 20 2 6 6Z", Ivory.Shadowed)
                    .Crease("M22 4 31 7M25 " + "-6 33 -6")
            )
        ),
        new("britrah", WeaponNumber: 5, OriginalBlade: Violet, Plate: Slate, Fittings: Steel, (pen, elementColour) =>
            pen.BothSides(side =>
                side.FacetedPart("M4 -8 17 -31 21 -19 32 -21 27 -8 33 2 24 6 27 21 4 14Z", Obsidian.Shadowed)
                    .Line("M12 -4 18 -23M14 0 28 -17M14 4 28 2", elementColour.Body, thickness: 1.3f)
            )
        ),
        new("deva", WeaponNumber: 6, OriginalBlade: Gold, Plate: Steel, Fittings: Gold, (pen, _) =>
            pen.FacetedPart(Star(points: 12, outer: 32, inner: 24), Gold.Shadowed)
                .Trim(Circle(0, 0, radius: 22), Wood.Shadowed)
        ),
        new("legend", WeaponNumber: 7, OriginalBlade: Fire, Plate: Gold, Fittings: Obsidian, (pen, elementColour) =>
            pen.BothSides(side => side.At(8, -6, scale: 0.95f, turn: -12).Wing(elementColour.Shadowed))
                .At(0, 3, scale: 1.15f)
                .Laurel(Gold.Shadowed)
        ),
    ];

    /// <summary>
    /// The crest has to be drawn before InFront, so that whatever the caller draws with the
    /// returned pen covers it.
    /// </summary>
    public Pen DrawCrest(Pen pen, IconMaterial elementColour)
    {
        Crest(pen, elementColour);
        return pen.InFront().At(0, 0, scale: 0.95f);
    }

    /// <summary>
    /// Steel and bronze both turn into the plate's material, so a drawing that tells them apart
    /// loses that contrast.
    /// </summary>
    public Pen WithMetals(Pen pen) =>
        pen.ReplaceMaterial(Steel, Plate).ReplaceMaterial(Bronze, Plate).ReplaceMaterial(Gold, Fittings);
}
