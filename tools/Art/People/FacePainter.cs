/*
 * Builds the eyes, brows, lips and nose of a face as small coloured surfaces that follow the curve
 * of the head. PaintAll runs everything and switches the shape's Binding between the "eyes" and
 * "head" bones. That state applies to whatever is added next, so the order of its steps matters.
 * PaintOval and PaintLine turn flat outlines into triangles and quads, whose corners At and
 * PointOnFace place on the face. Higher layers lie further forwards and cover lower ones.
 */
namespace Orvane.Art.People;

/// <summary>Paints a face as thin layers above the skin. Positions are in metres from the chin.</summary>
internal sealed class FacePainter(Shape shape, Skeleton skeleton, FaceFeatures face)
{
    /// <summary>
    /// Surfaces at the same depth would flicker through each other, so each layer is 1.1 mm in
    /// front of the one below.
    /// </summary>
    private const float MetresBetweenLayers = 0.0011f;
    private const float HalfEyeWidth = 0.029f;
    /// <summary>
    /// The eye on the side of positive X. AddMirrored makes the other one.
    /// </summary>
    private static readonly Vector2 Eye = new(0.057f, BodyShape.EyeLevel);
    private static readonly Paint Ink = new(Paint.Rgb(0x24141C), Gloss: 0);

    public void PaintAll()
    {
        shape.AddMirrored(() =>
        {
            // The eyes have their own bone, so that animations can close them.
            shape.Binding = skeleton["eyes"];
            PaintEye();
            shape.Binding = skeleton["head"];
            // The brows sit above the upper edge of the eye, so taller eyes push them up. Frown
            // lowers the inner end, at X = 0.024, and raises the outer one.
            float browHeight = Eye.Y + face.HalfEyeHeight + 0.021f;
            PaintLine(
                layer: 2,
                paint: face.Hair * 0.55f,
                (0.024f, browHeight - face.Frown, face.BrowThickness),
                (0.05f, browHeight + 0.004f - face.Frown * 0.3f, face.BrowThickness),
                (0.074f, browHeight + 0.005f, HalfWidth: face.BrowThickness * 0.8f),
                (0.094f, browHeight - 0.004f + face.Frown * 0.4f, HalfWidth: 0.001f)
            );
        });

        // The light comes from one side, so its reflection is on the same side of each eye.
        shape.Binding = skeleton["eyes"];
        // Not mirrored: the 0.006 is added on both sides after the sign, so the reflections are at
        // X = 0.06 and -0.048. Layer 4 puts them above the pupils.
        foreach (float side in (float[])[-1, 1])
        {
            PaintOval(
                centre: new(side * (Eye.X - 0.003f) + 0.006f, Eye.Y + face.HalfEyeHeight * 0.3f),
                size: new(0.0048f),
                sides: 5,
                layer: 4,
                _ => Paint.Glowing(rgb: 0xFFFFFF, glow: 0.3f)
            );
        }

        shape.Binding = skeleton["head"];
        Paint lips = face.HasLashes ? 0xB0484C : 0x7A3A30;
        // The corner at positive X is 1 mm higher and gets 1.3 times the smile, which makes the
        // mouth slightly uneven.
        PaintLine(
            layer: 1,
            paint: lips,
            (-0.026f, 0.05f + face.Smile, HalfWidth: 0.0008f),
            (-0.012f, 0.049f, HalfWidth: 0.0026f),
            (0, 0.048f, HalfWidth: 0.003f),
            (0.012f, 0.049f, HalfWidth: 0.0026f),
            (0.026f, 0.051f + face.Smile * 1.3f, HalfWidth: 0.0008f)
        );
        PaintNose();
    }

    /// <summary>
    /// Stacks the white, the iris, the pupil and the line of the upper lid on layers 1 to 4. It
    /// paints one eye and relies on its caller for the mirroring and the bone.
    /// </summary>
    private void PaintEye()
    {
        var size = new Vector2(HalfEyeWidth, face.HalfEyeHeight);
        // Only the upper half darkens, as if shaded by the lid: negative heights are clamped to 0
        // and keep the plain white.
        PaintOval(Eye, size, sides: 10, layer: 1, height =>
            Paint.Mix(Paint.Glowing(rgb: 0xF4F0EA, glow: 0.06f), to: 0xB8B4C4, Math.Max(height, 0))
        );
        var iris = Eye - new Vector2(0.003f, 0);
        var bright = face.Iris with { Glow = 0.12f };
        // Maps the height from -1..1 to 0..1, so the iris is bright at the bottom and darkest
        // under the lid.
        PaintOval(iris, size: new(0.0175f, face.HalfEyeHeight * 0.96f), sides: 10, layer: 2, height =>
            Paint.Mix(bright, face.Iris * 0.3f, height * 0.5f + 0.5f)
        );
        PaintOval(
            centre: iris + new Vector2(0, 0.001f),
            size: new(0.008f, face.HalfEyeHeight * 0.52f),
            sides: 6,
            layer: 3,
            _ => Ink
        );

        float top = Eye.Y + face.HalfEyeHeight;
        // Lashes draw the outer end of the lid line out by 8 mm and up by 0.008 * 1.4 = 11.2 mm.
        float flick = face.HasLashes ? 0.008f : 0;
        PaintLine(
            layer: 4,
            paint: Ink,
            (Eye.X - HalfEyeWidth - 0.002f, Eye.Y - 0.001f, HalfWidth: 0.001f),
            (Eye.X - 0.019f, top - 0.006f - face.Frown * 0.3f, HalfWidth: 0.0036f),
            (Eye.X, top - 0.001f, HalfWidth: 0.0046f),
            (Eye.X + 0.02f, top - 0.004f, HalfWidth: 0.0048f + flick * 0.2f),
            (Eye.X + HalfEyeWidth + 0.003f + flick, Eye.Y + flick * 1.4f, HalfWidth: 0.001f)
        );
    }

    /// <summary>
    /// Two quads meet along the ridge from the bridge over the tip to the underside. Size scales
    /// the width and the rise but only part of the height: at 1.3 the bridge is at 0.1 + 0.039 =
    /// 0.139 and the tip stands out by 0.017 * 1.3 = 0.0221. The shared smoothing group keeps the
    /// ridge soft.
    /// </summary>
    private void PaintNose()
    {
        float size = face.NoseSize;
        int smoothingGroup = shape.NewSmoothingGroup();
        Vertex At(float x, float y, float rise, float shade = 1) =>
            shape.VertexAt(
                PointOnFace(new(x * size, y), layer: 0) + Vector3.UnitZ * rise * size,
                smoothingGroup,
                face.Skin * shade
            );
        var (bridge, tip, under) = (
            At(0, 0.1f + 0.03f * size, rise: 0),
            At(0, 0.088f, rise: 0.017f),
            At(0, 0.076f, rise: 0, shade: 0.8f)
        );
        var (left, right) = (
            At(-0.014f, 0.084f, rise: -0.003f, shade: 0.9f),
            At(0.014f, 0.084f, rise: -0.003f, shade: 0.9f)
        );
        shape.Quad(tip, bridge, left, under);
        shape.Quad(tip, under, right, bridge);
    }

    /// <param name="paint">Returns the colour at a height from -1 (bottom of the oval) to 1 (top).</param>
    private void PaintOval(Vector2 centre, Vector2 size, int sides, int layer, Func<float, Paint> paint)
    {
        Vertex Rim(Vector3 direction) =>
            At(centre + size * new Vector2(direction.X, direction.Z), layer, paint(direction.Z));
        for (int side = 0; side < sides; side++)
        {
            // A fan round the centre. The last triangle ends at 360 degrees, where the first
            // began, so the oval is closed.
            shape.Triangle(
                At(centre, layer, paint(0)),
                Rim(PersonModeller.Direction(360f * side / sides)),
                Rim(PersonModeller.Direction(360f * (side + 1) / sides))
            );
        }
    }

    /// <summary>
    /// Joins each point to the next with a quad, so five points make four quads and a single point
    /// makes nothing. Descending X would turn the quads over, to face into the head.
    /// </summary>
    private void PaintLine(int layer, Paint paint, params (float X, float Y, float HalfWidth)[] pointsByAscendingX)
    {
        Vertex Edge((float X, float Y, float HalfWidth) point, int side) =>
            At(new(point.X, point.Y + point.HalfWidth * side), layer, paint);
        foreach (var (from, to) in pointsByAscendingX.Zip(pointsByAscendingX.Skip(1)))
            shape.Quad(Edge(from, side: -1), Edge(to, side: -1), Edge(to, side: 1), Edge(from, side: 1));
    }

    /// <summary>
    /// Replaces the normal with one that depends only on the position, so that all layers are lit
    /// like one smooth, gently curved surface.
    /// </summary>
    private Vertex At(Vector2 point, int layer, Paint paint) =>
        shape.VertexAt(PointOnFace(point, layer), paint: paint) with
        {
            Normal = Vector3.Normalize(new Vector3(point.X * 5, 0.1f, 1)),
        };

    /// <summary>
    /// Solves the superellipse of the head's cross-section for its depth: the full Front at X = 0
    /// and none at X = Side. With a squareness of 2 and X at 0.6 of Side, it is 0.8 of Front. X
    /// must not exceed Side, where the root would be of a negative number.
    /// </summary>
    private Vector3 PointOnFace(Vector2 point, int layer)
    {
        var ring = PersonModeller.FaceRing(point.Y, face);
        float depth =
            ring.Front * MathF.Pow(1 - MathF.Pow(Math.Abs(point.X) / ring.Side, ring.Squareness), 1 / ring.Squareness);
        return BodyShape.Chin + new Vector3(point, depth + layer * MetresBetweenLayers);
    }
}
