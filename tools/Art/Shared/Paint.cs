namespace Orvane.Art;

/// <summary>The look of a surface. The colour is in sRGB. All values are from 0 to 1.</summary>
/// <param name="Sway">
/// On plants, how far the wind moves the surface. On figures, marks surfaces that the game can dye (see
/// content/MODELS.md).
/// </param>
public readonly record struct Paint(Vector3 Colour, float Metal = 0, float Gloss = 0.1f, float Glow = 0, float Sway = 0)
{
    public static implicit operator Paint(int rgb) => new(Rgb(rgb));

    /// <summary>Makes the colour lighter (factor above 1) or darker (factor below 1).</summary>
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
            float.Lerp(from.Sway, to.Sway, share)
        );
}

/// <summary>
/// The one or two bones that move a vertex, as indices in the skeleton. The weights of both bones add up to 1.
/// </summary>
public readonly record struct Binding(int Bone, int SecondBone = 0, float SecondWeight = 0)
{
    public static implicit operator Binding(int bone) => new(bone);

    /// <summary>Returns the position of a point of the mesh after its bones have moved.</summary>
    /// <param name="boneTransforms">The matrices from <see cref="SolvedPose.SkinTransforms"/>.</param>
    public Vector3 TransformPoint(Vector3 point, Matrix4x4[] boneTransforms)
    {
        var position = Vector3.Transform(point, boneTransforms[Bone]);
        if (SecondWeight <= 0)
            return position;
        return Vector3.Lerp(position, Vector3.Transform(point, boneTransforms[SecondBone]), SecondWeight);
    }
}

/// <summary>
/// A vertex of a triangle. Vertices with the same position and smoothing group share their normal, so that the surface
/// looks smooth. Triangles of group 0 have flat shading.
/// </summary>
public record struct Vertex(Vector3 Position, Paint Paint, Binding Binding, int SmoothingGroup)
{
    /// <summary>The normal, or zero until <see cref="Shape.AddMissingNormals"/> calculates it.</summary>
    public Vector3 Normal { get; set; }

    /// <summary>Share of the sky that is visible from the vertex, from 0 to 1 (ambient occlusion).</summary>
    public float Openness { get; set; } = 1;
}

/// <summary>
/// A cross-section of a <see cref="Shape.Loft"/>, such as an oval. "Side", "Front" and "Back" are the distances from
/// its centre to its sides, its front and its back.
/// </summary>
public readonly record struct Ring(Vector3 Centre, float Side, float Front, float Back)
{
    public Ring(Vector3 centre, float radius)
        : this(centre, radius, radius, radius) { }

    public Quaternion Turn { get; init; } = Quaternion.Identity;

    /// <summary>The shape of the cross-section: 2 is an ellipse, and 4 is nearly a rectangle.</summary>
    public float Squareness { get; init; } = 2.2f;

    /// <summary>Paint of the surface at this ring. Null to use the paint of the shape.</summary>
    public Paint? Paint { get; init; }

    /// <summary>The bones that move this ring. Null to use the bones of the shape.</summary>
    public Binding? Binding { get; init; }

    /// <summary>
    /// Returns the point on the edge of the cross-section in a direction: 0 degrees is +x, and 90 degrees is +z (the
    /// front). Both are relative to <see cref="Turn"/>.
    /// </summary>
    public Vector3 PointAt(float degrees)
    {
        var (z, x) = MathF.SinCos(float.DegreesToRadians(degrees));
        float scale = MathF.Pow(
            MathF.Pow(MathF.Abs(x), Squareness) + MathF.Pow(MathF.Abs(z), Squareness),
            -1 / Squareness
        );
        float depth = z > 0 ? Front : Back;
        return Centre + Vector3.Transform(new Vector3(x * Side, 0, z * depth) * scale, Turn);
    }
}
