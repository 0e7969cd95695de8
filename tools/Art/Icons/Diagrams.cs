/*
 * Draws a web diagram for each class, with one corner for each strength. `All` gives `Web` a
 * colour and the strengths; `Web` builds the polygons and then puts the emblems around them. The
 * strengths and `Emblems` are matched by position alone, so both must keep the same order.
 */
using static Orvane.Art.Icons.Outline;
using static Orvane.Art.Icons.Stuff;

namespace Orvane.Art.Icons;

/// <summary>
/// Where each class is strong, as a web of attack, defence, health, accuracy and evasion. The differences are drawn
/// large.
/// </summary>
internal static class Diagrams
{
    public const int Size = 192;

    /// <summary>
    /// Distance from the centre to a corner, which stands for a strength of 1. The inner ring at
    /// half of it marks 0.5.
    /// </summary>
    private const float Radius = 60;

    public static Recipes All =>
        new()
        {
            ["Buster"] = pen => Web(pen, Red, [0.65f, 0.9f, 1, 0.55f, 0.35f]),
            ["Saber"] = pen => Web(pen, Teal, [0.75f, 0.45f, 0.45f, 0.75f, 1]),
            ["Pain"] = pen => Web(pen, Violet, [1, 0.5f, 0.5f, 0.85f, 0.55f]),
        };

    /// <summary>
    /// In order: attack, defence, health, accuracy, evasion. A strength without an emblem here
    /// would get a corner but no picture.
    /// </summary>
    private static Action<Pen>[] Emblems =>
        [
            pen => pen.Turned(45).Sword(),
            pen => pen.Shield(Gold, Blue),
            pen => pen.Part(Motifs.HeartShape, Red),
            pen => pen.Medal(Ivory, Red).Ball(0, 0, 9, Ivory),
            pen => pen.At(-13, 8, 1.15f).Wing(Ivory),
        ];

    private static void Web(Pen pen, Stuff colour, float[] strengths)
    {
        var corners = Regular(strengths.Length, Radius).Corners;
        // Pulls each corner towards the centre by its strength: 0.35 puts it at 60 * 0.35 = 21
        // units.
        var reach = Polygon(corners.Zip(strengths, (corner, strength) => corner * strength));
        pen.Flat(Polygon(corners), Ink, 0.75f)
            .Around(corners.Length, spoke => spoke.Line($"M0 0V{-Radius}", Iron.Body, 1.5f))
            .Line(Regular(corners.Length, Radius / 2) + Polygon(corners), Iron.Body, 1.5f)
            .Flat(reach, colour.Body, 0.6f)
            .Line(reach, colour.Bright, 3);
        // Emblems stand outside the web, 60 * 1.3 = 78 units from the centre.
        foreach (var (corner, emblem) in corners.Zip(Emblems))
            emblem(pen.At(corner.X * 1.3f, corner.Y * 1.3f, 0.52f));
    }
}
