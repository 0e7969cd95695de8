using System.Runtime.CompilerServices;
using System.Runtime.Intrinsics;

namespace Orvane.Desktop;

/// <summary>The space that a projection shows, for leaving out what lies outside it.</summary>
internal readonly struct ViewFrustum
{
    private readonly Sides sides;

    public ViewFrustum(in Matrix4x4 viewProjection)
    {
        var columns = Matrix4x4.Transpose(viewProjection);
        for (int axis = 0; axis < 3; axis++)
        {
            sides[axis * 2] = columns.W + columns[axis];
            sides[axis * 2 + 1] = columns.W - columns[axis];
        }
    }

    /// <summary>Whether the box is in sight anywhere along the given way.</summary>
    public bool Reaches(in Box3 box, Vector3 way = default)
    {
        var centre = new Vector4(box.Centre, 1);
        var half = new Vector4(box.Size / 2, 0);
        foreach (var side in sides)
        {
            if (
                Vector4.Dot(side, centre)
                    + Vector4.Dot(Vector4.Abs(side), half)
                    + MathF.Max(Vector3.Dot(side.AsVector3(), way), 0)
                < 0
            )
            {
                return false;
            }
        }

        return true;
    }

    /// <summary>Whether any triangle of the geometry is in sight, and not just the box that holds them all.</summary>
    /// <param name="scratch">Room for a byte a corner.</param>
    public bool Reaches(Geometry geometry, in Matrix4x4 matrix, Span<byte> scratch)
    {
        // The six sides are brought to the corners, which are many.
        var toMesh = Matrix4x4.Transpose(matrix);
        Sides near = default;
        for (int side = 0; side < 6; side++)
            near[side] = Vector4.Transform(sides[side], toMesh);
        var first = Matrix4x4.Transpose(
            new Matrix4x4
            {
                X = near[0],
                Y = near[1],
                Z = near[2],
                W = near[3],
            }
        );
        var last = Matrix4x4.Transpose(new Matrix4x4 { X = near[4], Y = near[5] });
        var vertices = geometry.Vertices;
        for (int i = 0; i < vertices.Length; i++)
        {
            var corner = new Vector4(vertices[i].Position, 1);
            scratch[i] = (byte)(
                Vector4.Transform(corner, first).AsVector128().ExtractMostSignificantBits()
                | Vector4.Transform(corner, last).AsVector128().ExtractMostSignificantBits() << 4
            );
        }

        var indices = geometry.Indices;
        for (int i = 0; i < indices.Length; i += 3)
        {
            var (a, b, c) = (indices[i], indices[i + 1], indices[i + 2]);
            if (
                (scratch[a] & scratch[b] & scratch[c]) == 0
                && near.Cut(vertices[a].Position, vertices[b].Position, vertices[c].Position)
            )
            {
                return true;
            }
        }

        return false;
    }

    [InlineArray(6)]
    private struct Sides
    {
        private Vector4 side;

        /// <summary>Whether anything of a triangle is left when each side has cut off what lies beyond it.</summary>
        public readonly bool Cut(Vector3 a, Vector3 b, Vector3 c)
        {
            // A side adds one corner. Only a sliver that rounding has bent could get more.
            Span<Vector4> corners = stackalloc Vector4[12],
                left = stackalloc Vector4[12];
            (corners[0], corners[1], corners[2]) = (new Vector4(a, 1), new Vector4(b, 1), new Vector4(c, 1));
            int count = 3;
            foreach (var side in this)
            {
                int kept = 0;
                for (int i = 0; i < count; i++)
                {
                    if (kept + 2 > left.Length)
                        return true;
                    var (from, to) = (corners[i], corners[(i + 1) % count]);
                    float start = Vector4.Dot(side, from),
                        end = Vector4.Dot(side, to);
                    if (start >= 0)
                        left[kept++] = from;
                    if (start >= 0 != end >= 0)
                        left[kept++] = Vector4.Lerp(from, to, start / (start - end));
                }

                if (kept == 0)
                    return false;
                left[..kept].CopyTo(corners);
                count = kept;
            }

            return true;
        }
    }
}
