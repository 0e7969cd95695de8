namespace Orvane.Art;

/// <summary>The look of a surface. All values are from 0 to 1, and the colour is in sRGB.</summary>
/// <param name="SwayOrDye">
/// In places, how far the wind moves the surface. On heroes and monsters, 1 marks cloth and 0.5 marks armour that the
/// game can dye.
/// </param>
public readonly record struct Paint(
    Vector3 Colour,
    float Metal = 0,
    float Gloss = 0.1f,
    float Glow = 0,
    float SwayOrDye = 0
)
{
    public static implicit operator Paint(int rgb) => new(Rgb(rgb));

    public static Paint operator *(Paint paint, float factor) =>
        paint with
        {
            Colour = Vector3.Min(paint.Colour * factor, Vector3.One),
        };

    public static Vector3 Rgb(int rgb) => new Vector3(rgb >> 16 & 255, rgb >> 8 & 255, rgb & 255) / 255;

    public static Paint Metallic(int rgb, float gloss = 0.7f) => new(Rgb(rgb), Metal: 0.85f, gloss);

    public static Paint Glowing(int rgb, float glow = 1) => new(Rgb(rgb), Metal: 0, Gloss: 0.4f, glow);

    public static Paint Mix(Paint from, Paint to, float share) =>
        new(
            Vector3.Lerp(from.Colour, to.Colour, share),
            float.Lerp(from.Metal, to.Metal, share),
            float.Lerp(from.Gloss, to.Gloss, share),
            float.Lerp(from.Glow, to.Glow, share),
            float.Lerp(from.SwayOrDye, to.SwayOrDye, share)
        );
}

/// <summary>The one or two bones that move a vertex, as indices in <see cref="Skeleton.Bones"/>.</summary>
public readonly record struct Binding(int Bone, int SecondBone = 0, float SecondWeight = 0)
{
    public static implicit operator Binding(int bone) => new(bone);

    /// <param name="boneTransforms">The matrices from <see cref="SolvedPose.SkinTransforms"/>.</param>
    public Vector3 TransformPoint(Vector3 point, Matrix4x4[] boneTransforms)
    {
        var position = Vector3.Transform(point, boneTransforms[Bone]);
        if (SecondWeight <= 0)
            return position;
        return Vector3.Lerp(position, Vector3.Transform(point, boneTransforms[SecondBone]), SecondWeight);
    }
}

/// <param name="SmoothingGroup">
/// Triangles of the same group look like one smooth surface. Triangles of group 0 have flat shading.
/// </param>
public record struct Vertex(Vector3 Position, Paint Paint, Binding Binding, int SmoothingGroup)
{
    /// <summary>Zero until <see cref="Shape.AddMissingNormals"/> calculates the normal.</summary>
    public Vector3 Normal { get; set; }

    /// <summary>Share of the sky that is visible from the vertex, from 0 to 1 (ambient occlusion).</summary>
    public float Openness { get; set; } = 1;
}

public readonly record struct Ring(Vector3 Centre, float Side, float Front, float Back)
{
    public Ring(Vector3 centre, float radius)
        : this(centre, radius, radius, radius) { }

    public Quaternion Turn { get; init; } = Quaternion.Identity;

    /// <summary>2 makes this cross-section an ellipse, and 4 makes it nearly a rectangle.</summary>
    public float Squareness { get; init; } = 2.2f;

    /// <summary>Paint of the surface at this cross-section. Null to use <see cref="Shape.Paint"/>.</summary>
    public Paint? Paint { get; init; }

    /// <summary>Bones that move this cross-section. Null to use <see cref="Shape.Binding"/>.</summary>
    public Binding? Binding { get; init; }

    public Vector3 PointAt(float degreesFromRightToFront)
    {
        var (z, x) = MathF.SinCos(float.DegreesToRadians(degreesFromRightToFront));
        float scale = MathF.Pow(
            MathF.Pow(MathF.Abs(x), Squareness) + MathF.Pow(MathF.Abs(z), Squareness),
            -1 / Squareness
        );
        float depth = z > 0 ? Front : Back;
        return Centre + Vector3.Transform(new Vector3(x * Side, 0, z * depth) * scale, Turn);
    }
}
