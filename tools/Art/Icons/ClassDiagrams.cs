using static Orvane.Art.Icons.IconMaterial;
using static Orvane.Art.Icons.Outline;

namespace Orvane.Art.Icons;

/// <summary>
/// Radar charts with the strengths of the hero classes. They exaggerate the differences, so that players see them at a
/// glance.
/// </summary>
internal static class ClassDiagrams
{
    public const int Size = 192;

    private const float Radius = 60;

    public static IconRecipes All =>
        new()
        {
            ["Buster"] = pen => RadarChart(pen, Red, [0.65f, 0.9f, 1, 0.55f, 0.35f]),
            ["Saber"] = pen => RadarChart(pen, Teal, [0.75f, 0.45f, 0.45f, 0.75f, 1]),
            ["Pain"] = pen => RadarChart(pen, Violet, [1, 0.5f, 0.5f, 0.85f, 0.55f]),
        };

    /// <summary>Symbols at the corners of the radar chart: attack, defence, health, accuracy and evasion.</summary>
    private static Action<Pen>[] Emblems =>
        [
            pen => pen.Turned(45).Sword(),
            pen => pen.Shield(Gold, Blue),
            pen => pen.FacetedPart(Motifs.HeartShape, Red),
            pen => pen.Medal(Ivory, Red).Ball(0, 0, radius: 9, material: Ivory),
            pen => pen.At(-13, 8, scale: 1.15f).Wing(Ivory),
        ];

    private static void RadarChart(Pen pen, IconMaterial colour, float[] strengths)
    {
        var corners = RegularPolygon(strengths.Length, Radius).Corners;
        var reach = Polygon(corners.Zip(strengths, (corner, strength) => corner * strength));
        pen.Fill(Polygon(corners), Ink, opacity: 0.75f)
            .DrawAround(corners.Length, spoke => spoke.Line($"M0 0V{-Radius}", Iron.Body, thickness: 1.5f))
            .Line(RegularPolygon(corners.Length, Radius / 2) + Polygon(corners), Iron.Body, thickness: 1.5f)
            .Fill(reach, colour.Body, opacity: 0.6f)
            .Line(reach, colour.Bright, thickness: 3);
        foreach (var (corner, emblem) in corners.Zip(Emblems))
            emblem(pen.At(corner.X * 1.3f, corner.Y * 1.3f, scale: 0.52f));
    }
}
