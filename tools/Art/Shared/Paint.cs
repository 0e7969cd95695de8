namespace Orvane.Art;

/// <summary>What a surface is made of. The colour is as seen on screen; the other values run from 0 to 1.</summary>
public readonly record struct Paint(Vector3 Colour, float Metal = 0, float Gloss = 0.1f, float Glow = 0, float Sway = 0)
{
    public static implicit operator Paint(int rgb) => new(Rgb(rgb));

    /// <summary>Lighter or darker.</summary>
    public static Paint operator *(Paint paint, float factor) =>
        paint with
        {
            Colour = Vector3.Min(paint.Colour * factor, Vector3.One),
        };

    public static Vector3 Rgb(int rgb) => new Vector3(rgb >> 16 & 255, rgb >> 8 & 255, rgb & 255) / 255;

    public static Paint Metallic(int rgb, float gloss = 0.7f) => new(Rgb(rgb), 0.85f, gloss);

    public static Paint Glowing(int rgb, float glow = 1) => new(Rgb(rgb), 0, 0.4f, glow);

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
/// The one or two bones that move a corner, by their place in the skeleton; the share is the second one's.
/// </summary>
public readonly record struct Binding(int Bone, int Other = 0, float Share = 0)
{
    public static implicit operator Binding(int bone) => new(bone);

    /// <summary>Where a point of the skin goes when its bones move by <see cref="Posture.Frames"/>.</summary>
    public Vector3 Carry(Vector3 point, Matrix4x4[] frames)
    {
        var place = Vector3.Transform(point, frames[Bone]);
        return Share > 0 ? Vector3.Lerp(place, Vector3.Transform(point, frames[Other]), Share) : place;
    }
}

/// <summary>A corner of a triangle. Corners of one patch that meet share their normal; patch 0 is faceted.</summary>
public record struct Corner(Vector3 Position, Paint Paint, Binding Binding, int Patch)
{
    /// <summary>Zero until <see cref="Shape.Finish"/> works it out, unless the modeller has set one.</summary>
    public Vector3 Normal { get; set; }

    /// <summary>How much of the sky it sees, from 0 to 1.</summary>
    public float Openness { get; set; } = 1;
}

/// <summary>
/// A cross-section of a loft, lying in its own x-z plane. Squareness 2 is an ellipse, 4 nearly a box.
/// </summary>
public readonly record struct Ring(Vector3 Centre, float Side, float Front, float Back)
{
    public Ring(Vector3 centre, float radius)
        : this(centre, radius, radius, radius) { }

    public Quaternion Turn { get; init; } = Quaternion.Identity;

    public float Squareness { get; init; } = 2.2f;

    /// <summary>The shape's own, if none is given; the binding too.</summary>
    public Paint? Paint { get; init; }

    public Binding? Binding { get; init; }

    /// <summary>Degrees: 0 is +x, 90 the front.</summary>
    public Vector3 PointAt(float degrees)
    {
        var (z, x) = MathF.SinCos(float.DegreesToRadians(degrees));
        float reach = MathF.Pow(
            MathF.Pow(MathF.Abs(x), Squareness) + MathF.Pow(MathF.Abs(z), Squareness),
            -1 / Squareness
        );
        return Centre + Vector3.Transform(new Vector3(x * Side, 0, z * (z > 0 ? Front : Back)) * reach, Turn);
    }
}
