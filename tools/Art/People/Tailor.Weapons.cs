namespace Orvane.Art.People;

/// <summary>Weapons are modelled around the grip, pointing along +z, with the cutting edge down.</summary>
internal sealed partial class Tailor
{
    /// <summary>
    /// Through stations along it: how far the middle has curved up there, and half the width. The core runs down its
    /// middle.
    /// </summary>
    public void Blade(
        Paint steel,
        Paint core,
        float thickness,
        params (float Z, float Curve, float Width)[] stations
    ) => Blade(steel, core, thickness, Palette.Silver * 1.3f, stations);

    public void Blade(
        Paint steel,
        Paint core,
        float thickness,
        Paint edge,
        params (float Z, float Curve, float Width)[] stations
    )
    {
        (float Across, float Thick, Paint Paint)[] section =
        [
            (-1, 0, edge),
            (-0.62f, 1, steel),
            (-0.2f, 1, core),
            (0.2f, 1, steel),
            (0.62f, 1, edge),
            (1, 0, edge),
        ];
        Shape.Mirrored(() =>
        {
            foreach (var (near, far) in stations.Zip(stations.Skip(1)))
            {
                for (int i = 0; i + 1 < section.Length; i++)
                {
                    Corner At((float Z, float Curve, float Width) station, int line) =>
                        Shape.At(
                            new(
                                section[line].Thick * Math.Min(thickness, station.Width),
                                station.Curve + section[line].Across * station.Width,
                                station.Z
                            ),
                            paint: section[i].Paint
                        );
                    Shape.Quad(At(near, i), At(near, i + 1), At(far, i + 1), At(far, i));
                }
            }
        });
    }

    public void Shaft(float from, float to, float radius, Paint paint) =>
        Shape.With(paint).Rod(Vector3.UnitZ * from, Vector3.UnitZ * to, radius, sides: 5);

    /// <summary>Two arms that sweep towards the point, or away from it.</summary>
    public void Quillons(float z, float span, float sweep, float width, Paint paint)
    {
        foreach (float side in (float[])[-1, 1])
        {
            Lock(
                new(0, 0, z),
                new(0, side * span * 0.75f, z - sweep * 0.15f),
                new(0, side * span, z + sweep),
                width,
                -Vector3.UnitZ,
                paint,
                depth: 1
            );
        }
    }
}
