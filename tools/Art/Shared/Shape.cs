using System.Runtime.InteropServices;

namespace Orvane.Art;

/// <summary>
/// A mesh being modelled in the game's space, as loose triangles whose cross(b - a, c - a) points outwards. Paint,
/// binding and placement are like a brush: they hold for all that is added after them.
/// </summary>
public sealed partial class Shape
{
    private readonly List<Corner> corners = [];
    private int patches;

    public Paint Paint { get; set; } = 0xCCCCCC;

    public Binding Binding { get; set; }

    public Matrix4x4 Placement { get; set; } = Matrix4x4.Identity;

    /// <summary>Whether the solids added from now on show their facets instead of being shaded as round.</summary>
    public bool Faceted { get; set; }

    /// <summary>
    /// Three a triangle. Keep its length as a mark, and what is added after it can be changed in place.
    /// </summary>
    public Span<Corner> Corners => CollectionsMarshal.AsSpan(corners);

    public int TriangleCount => corners.Count / 3;

    public Shape With(Paint paint, Binding? binding = null)
    {
        (Paint, Binding) = (paint, binding ?? Binding);
        return this;
    }

    /// <summary>A patch of its own for a smooth surface; every solid takes one by itself.</summary>
    public int NewPatch() => Faceted ? 0 : ++patches;

    public Corner At(Vector3 point, int patch = 0, Paint? paint = null, Binding? binding = null) =>
        new(Vector3.Transform(point, Placement), paint ?? Paint, binding ?? Binding, patch);

    public void Triangle(Corner a, Corner b, Corner c)
    {
        if (Vector3.Cross(b.Position - a.Position, c.Position - a.Position).LengthSquared() > 1e-16f)
            corners.AddRange(a, b, c);
    }

    public void Quad(Corner a, Corner b, Corner c, Corner d)
    {
        Triangle(a, b, c);
        Triangle(a, c, d);
    }

    /// <summary>Models with everything scaled, turned and moved, inside whatever placement holds already.</summary>
    public void Placed(Vector3 position, Quaternion turn, float scale, Action model)
    {
        var outer = Placement;
        Placement =
            Matrix4x4.CreateScale(scale)
            * Matrix4x4.CreateFromQuaternion(turn)
            * Matrix4x4.CreateTranslation(position)
            * outer;
        model();
        Placement = outer;
    }

    /// <summary>Models the right half, and adds its mirror image with each bone's twin.</summary>
    public void Mirrored(Action modelRightHalf, Func<int, int>? twinOf = null)
    {
        int start = corners.Count;
        modelRightHalf();
        twinOf ??= bone => bone;
        Matrix4x4.Invert(Placement, out var back);
        var mirror = back * Matrix4x4.CreateScale(-1, 1, 1) * Placement;
        var twins = new Dictionary<int, int> { [0] = 0 };
        for (int i = start, end = corners.Count; i < end; i += 3)
            corners.AddRange(Twin(corners[i]), Twin(corners[i + 2]), Twin(corners[i + 1]));

        Corner Twin(Corner corner) =>
            corner with
            {
                Position = Vector3.Transform(corner.Position, mirror),
                Normal = Vector3.TransformNormal(corner.Normal, mirror),
                Binding = corner.Binding with
                {
                    Bone = twinOf(corner.Binding.Bone),
                    Other = twinOf(corner.Binding.Other),
                },
                Patch = twins.TryGetValue(corner.Patch, out int twin) ? twin : twins[corner.Patch] = ++patches,
            };
    }

    /// <summary>Models, and then changes each corner of what was added.</summary>
    public void Changed(Action model, Func<Corner, Corner> change)
    {
        int start = corners.Count;
        model();
        foreach (ref var corner in Corners[start..])
            corner = change(corner);
    }

    /// <summary>Adds a copy of another shape at the current placement.</summary>
    public void Add(Shape other)
    {
        foreach (var corner in other.corners)
        {
            corners.Add(
                corner with
                {
                    Position = Vector3.Transform(corner.Position, Placement),
                    Normal =
                        corner.Normal == Vector3.Zero
                            ? Vector3.Zero
                            : Vector3.Normalize(Vector3.TransformNormal(corner.Normal, Placement)),
                    Patch = corner.Patch == 0 ? 0 : corner.Patch + patches,
                }
            );
        }

        patches += other.patches;
    }

    /// <summary>Works out the normals that are missing. Baking and writing do it by themselves.</summary>
    public Shape Finish()
    {
        var all = Corners;
        var sums = new Dictionary<(Vector3, int), Vector3>();
        for (int i = 0; i < all.Length; i++)
        {
            if (all[i].Normal == Vector3.Zero && all[i].Patch != 0)
            {
                CollectionsMarshal.GetValueRefOrAddDefault(sums, Meeting(all[i]), out _) +=
                    FaceNormal(all, i) * AngleAt(all, i);
            }
        }

        for (int i = 0; i < all.Length; i++)
        {
            if (all[i].Normal != Vector3.Zero)
                continue;
            var sum = sums.GetValueOrDefault(Meeting(all[i]));
            all[i].Normal = sum.LengthSquared() > 1e-8f ? Vector3.Normalize(sum) : FaceNormal(all, i);
        }

        return this;
    }

    // Adding zero turns a negative zero into the one that equals its neighbour.
    private static (Vector3, int) Meeting(in Corner corner) =>
        (Vector3.Round(corner.Position * 4000) + Vector3.Zero, corner.Patch);

    private static Vector3 Edge(Span<Corner> all, int from, int ahead) =>
        all[from - from % 3 + (from + ahead) % 3].Position - all[from].Position;

    private static Vector3 FaceNormal(Span<Corner> all, int corner)
    {
        int first = corner - corner % 3;
        var normal = Vector3.Cross(Edge(all, first, 1), Edge(all, first, 2));
        return normal.LengthSquared() > 1e-24f ? Vector3.Normalize(normal) : Vector3.UnitY;
    }

    private static float AngleAt(Span<Corner> all, int corner)
    {
        var (one, two) = (Edge(all, corner, 1), Edge(all, corner, 2));
        return MathF.Atan2(Vector3.Cross(one, two).Length(), Vector3.Dot(one, two));
    }
}
