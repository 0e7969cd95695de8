namespace Orvane.Art.People;

/// <summary>
/// Lays eyes, brows, nose and mouth onto a head as thin layers of colour. Points are as seen from the front, from the
/// chin.
/// </summary>
internal sealed class FacePainter(Shape shape, Skeleton skeleton, Features face)
{
    private const float LayerThickness = 0.0011f;
    private const float EyeWidth = 0.029f;
    private static readonly Vector2 Eye = new(0.057f, Physique.EyeLevel);
    private static readonly Paint Ink = new(Paint.Rgb(0x24141C), Gloss: 0);

    public void PaintAll()
    {
        shape.Mirrored(() =>
        {
            shape.Binding = skeleton["eyes"];
            PaintEye();
            shape.Binding = skeleton["head"];
            float level = Eye.Y + face.Eyes + 0.021f;
            Stroke(
                2,
                face.Hair * 0.55f,
                (0.024f, level - face.Frown, face.Brows),
                (0.05f, level + 0.004f - face.Frown * 0.3f, face.Brows),
                (0.074f, level + 0.005f, face.Brows * 0.8f),
                (0.094f, level - 0.004f + face.Frown * 0.4f, 0.001f)
            );
        });

        // Both eyes catch the light on the same side.
        shape.Binding = skeleton["eyes"];
        foreach (float side in (float[])[-1, 1])
        {
            Oval(new(side * (Eye.X - 0.003f) + 0.006f, Eye.Y + face.Eyes * 0.3f), new(0.0048f), 5, 4, _ =>
                Paint.Glowing(0xFFFFFF, 0.3f)
            );
        }

        shape.Binding = skeleton["head"];
        Paint lips = face.Lashes ? 0xB0484C : 0x7A3A30;
        Stroke(
            1,
            lips,
            (-0.026f, 0.05f + face.Smile, 0.0008f),
            (-0.012f, 0.049f, 0.0026f),
            (0, 0.048f, 0.003f),
            (0.012f, 0.049f, 0.0026f),
            (0.026f, 0.051f + face.Smile * 1.3f, 0.0008f)
        );
        Nose();
    }

    private void PaintEye()
    {
        var size = new Vector2(EyeWidth, face.Eyes);
        Oval(Eye, size, 10, 1, height => Paint.Mix(Paint.Glowing(0xF4F0EA, 0.06f), 0xB8B4C4, Math.Max(height, 0)));
        var iris = Eye - new Vector2(0.003f, 0);
        var bright = face.Iris with { Glow = 0.12f };
        Oval(iris, new(0.0175f, face.Eyes * 0.96f), 10, 2, height =>
            Paint.Mix(bright, face.Iris * 0.3f, height * 0.5f + 0.5f)
        );
        Oval(iris + new Vector2(0, 0.001f), new(0.008f, face.Eyes * 0.52f), 6, 3, _ => Ink);

        float top = Eye.Y + face.Eyes;
        float flick = face.Lashes ? 0.008f : 0;
        Stroke(
            4,
            Ink,
            (Eye.X - EyeWidth - 0.002f, Eye.Y - 0.001f, 0.001f),
            (Eye.X - 0.019f, top - 0.006f - face.Frown * 0.3f, 0.0036f),
            (Eye.X, top - 0.001f, 0.0046f),
            (Eye.X + 0.02f, top - 0.004f, 0.0048f + flick * 0.2f),
            (Eye.X + EyeWidth + 0.003f + flick, Eye.Y + flick * 1.4f, 0.001f)
        );
    }

    private void Nose()
    {
        float size = face.Nose;
        int patch = shape.NewPatch();
        Corner At(float x, float y, float rise, float shade = 1) =>
            shape.At(Surface(new(x * size, y), 0) + Vector3.UnitZ * rise * size, patch, face.Skin * shade);
        var (bridge, tip, under) = (At(0, 0.1f + 0.03f * size, 0), At(0, 0.088f, 0.017f), At(0, 0.076f, 0, 0.8f));
        var (left, right) = (At(-0.014f, 0.084f, -0.003f, 0.9f), At(0.014f, 0.084f, -0.003f, 0.9f));
        shape.Quad(tip, bridge, left, under);
        shape.Quad(tip, under, right, bridge);
    }

    /// <summary>The paint is asked for by height, from -1 to 1.</summary>
    private void Oval(Vector2 centre, Vector2 size, int sides, int layer, Func<float, Paint> paint)
    {
        Corner Rim(Vector3 way) => At(centre + size * new Vector2(way.X, way.Z), layer, paint(way.Z));
        for (int side = 0; side < sides; side++)
        {
            shape.Triangle(
                At(centre, layer, paint(0)),
                Rim(Tailor.Towards(360f * side / sides)),
                Rim(Tailor.Towards(360f * (side + 1) / sides))
            );
        }
    }

    /// <summary>A line from left to right, swelling and thinning.</summary>
    private void Stroke(int layer, Paint paint, params (float X, float Y, float Width)[] points)
    {
        Corner Edge((float X, float Y, float Width) point, int side) =>
            At(new(point.X, point.Y + point.Width * side), layer, paint);
        foreach (var (from, to) in points.Zip(points.Skip(1)))
            shape.Quad(Edge(from, -1), Edge(to, -1), Edge(to, 1), Edge(from, 1));
    }

    private Corner At(Vector2 point, int layer, Paint paint) =>
        shape.At(Surface(point, layer), paint: paint) with
        {
            Normal = Vector3.Normalize(new Vector3(point.X * 5, 0.1f, 1)),
        };

    private Vector3 Surface(Vector2 point, int layer)
    {
        var ring = Tailor.FaceRing(point.Y, face);
        float depth =
            ring.Front * MathF.Pow(1 - MathF.Pow(Math.Abs(point.X) / ring.Side, ring.Squareness), 1 / ring.Squareness);
        return Physique.Chin + new Vector3(point, depth + layer * LayerThickness);
    }
}
