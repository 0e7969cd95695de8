/*
 * Builds blades, shafts and crossguards from quads, rods and tufts. None of these methods sets
 * Shape.Binding, so the caller must choose the bone first, for example by calling them inside
 * AttachTo.
 */
namespace Orvane.Art.People;

// Weapons point along the z axis, with the hand at the origin and the cutting edge below.
internal sealed partial class PersonModeller
{
    /// <param name="core">Paint of a stripe that runs from the hand to the tip.</param>
    public void Blade(
        Paint steel,
        Paint core,
        float thickness,
        params (float Z, float Curve, float HalfWidth)[] stations
    ) => Blade(steel, core, thickness, edge: Palette.Silver * 1.3f, stations);

    /// <summary>
    /// Needs at least two stations, since each pair of neighbours makes one stretch and a single
    /// station draws nothing. List them with rising z, because the corner order of the quads, and
    /// so the side they face, depends on it.
    /// </summary>
    public void Blade(
        Paint steel,
        Paint core,
        float thickness,
        Paint edge,
        params (float Z, float Curve, float HalfWidth)[] stations
    )
    {
        (float Across, float Thick, Paint Paint)[] section =
        [
            (Across: -1, Thick: 0, edge),
            (Across: -0.62f, Thick: 1, steel),
            (Across: -0.2f, Thick: 1, core),
            (Across: 0.2f, Thick: 1, steel),
            (Across: 0.62f, Thick: 1, edge),
            (Across: 1, Thick: 0, edge),
        ];
        // Only the half with x of 0 or more is modelled. Thick is 0 at both edges, so the mirrored
        // half meets it there.
        Shape.AddMirrored(() =>
        {
            foreach (var (near, far) in stations.Zip(stations.Skip(1)))
            {
                for (int i = 0; i + 1 < section.Length; i++)
                {
                    // Limiting the thickness to the half width lets a station of width 0 close to
                    // a point. Both lines of a strip use the paint of section[i], which keeps
                    // colour borders sharp.
                    Vertex At((float Z, float Curve, float HalfWidth) station, int line) =>
                        Shape.VertexAt(
                            new(
                                section[line].Thick * Math.Min(thickness, station.HalfWidth),
                                station.Curve + section[line].Across * station.HalfWidth,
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
        Shape.With(paint).Rod(from: Vector3.UnitZ * from, to: Vector3.UnitZ * to, radius, sides: 5);

    /// <summary>If "sweep" is positive, the crossguard bends towards the tip of the blade.</summary>
    public void Crossguard(float z, float span, float sweep, float width, Paint paint)
    {
        foreach (float side in (float[])[-1, 1])
        {
            // With z = 0.1 and sweep = 0.04, the bend is at 0.094 and the tip at 0.14, so each arm
            // dips slightly before it curves forwards.
            Tuft(
                root: new(0, 0, z),
                bend: new(0, side * span * 0.75f, z - sweep * 0.15f),
                tip: new(0, side * span, z + sweep),
                width,
                outwards: -Vector3.UnitZ,
                paint,
                depth: 1
            );
        }
    }
}
