using System.Runtime.CompilerServices;
using System.Runtime.Intrinsics;

namespace Orvane.Desktop;

/// <summary>The space that a camera sees. What is outside of it need not be drawn.</summary>
internal readonly struct ViewFrustum
{
    private const int PlaneCount = 6;

    private readonly Planes planes;

    public ViewFrustum(in Matrix4x4 viewProjection)
    {
        // In the projection of a visible point, x, y and z are each between -w and w.
        var columns = Matrix4x4.Transpose(viewProjection);
        for (int axis = 0; axis < 3; axis++)
        {
            planes[axis * 2] = columns.W + columns[axis];
            planes[axis * 2 + 1] = columns.W - columns[axis];
        }
    }

    /// <summary>
    /// Returns true if the box may be visible. It can also be true for a box close to an edge of the frustum.
    /// </summary>
    /// <param name="movement">If given, the result is also true if the box would be visible after a part of it.</param>
    public bool Intersects(in Box3 box, Vector3 movement = default)
    {
        var centre = new Vector4(box.Centre, 1);
        var halfSize = new Vector4(box.Size / 2, 0);
        foreach (var plane in planes)
        {
            float distance = Vector4.Dot(plane, centre);
            float reachOfBox = Vector4.Dot(Vector4.Abs(plane), halfSize);
            float reachOfMovement = MathF.Max(Vector3.Dot(plane.AsVector3(), movement), 0);
            if (distance + reachOfBox + reachOfMovement < 0)
                return false;
        }

        return true;
    }

    /// <summary>
    /// Returns true if any triangle of the geometry is visible. This takes longer than testing its box, but the box of
    /// large scenery is visible nearly always.
    /// </summary>
    /// <param name="toWorld">Matrix of the object that has the geometry.</param>
    /// <param name="outsidePlanes">Memory for this method: one byte for each vertex.</param>
    public bool Intersects(Geometry geometry, in Matrix4x4 toWorld, Span<byte> outsidePlanes)
    {
        // PERF: Moving the six planes to the mesh is faster than moving all vertices to the world. Planes are moved by
        // the transposed matrix of the opposite direction.
        var toMesh = Matrix4x4.Transpose(toWorld);
        Planes planesOfMesh = default;
        for (int i = 0; i < PlaneCount; i++)
            planesOfMesh[i] = Vector4.Transform(planes[i], toMesh);

        var vertices = geometry.Vertices;
        planesOfMesh.FindOutsidePlanes(vertices, outsidePlanes);
        var indices = geometry.Indices;
        for (int i = 0; i < indices.Length; i += 3)
        {
            int a = indices[i];
            int b = indices[i + 1];
            int c = indices[i + 2];

            // Each plane has a bit. If all three corners are beyond the same plane, the triangle is invisible.
            bool isBeyondOnePlane = (outsidePlanes[a] & outsidePlanes[b] & outsidePlanes[c]) != 0;
            if (
                !isBeyondOnePlane
                && planesOfMesh.Intersect(vertices[a].Position, vertices[b].Position, vertices[c].Position)
            )
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>The six sides of the frustum. A point is inside if its distance to each plane is positive.</summary>
    [InlineArray(PlaneCount)]
    private struct Planes
    {
        private Vector4 firstPlane;

        /// <summary>
        /// Writes for each vertex beyond which planes it is, with one bit for each plane. A visible vertex has no bits.
        /// </summary>
        public readonly void FindOutsidePlanes(ReadOnlySpan<Vertex> vertices, Span<byte> planeBits)
        {
            // PERF: The planes are the columns of two matrices, so that each transformation returns the distances to
            // four planes at once. The sign bit of a negative distance is set.
            var firstFour = Matrix4x4.Transpose(
                new Matrix4x4
                {
                    X = this[0],
                    Y = this[1],
                    Z = this[2],
                    W = this[3],
                }
            );
            var lastTwo = Matrix4x4.Transpose(new Matrix4x4 { X = this[4], Y = this[5] });
            for (int i = 0; i < vertices.Length; i++)
            {
                var position = new Vector4(vertices[i].Position, 1);
                uint firstBits = Vector4.Transform(position, firstFour).AsVector128().ExtractMostSignificantBits();
                uint lastBits = Vector4.Transform(position, lastTwo).AsVector128().ExtractMostSignificantBits();
                planeBits[i] = (byte)(firstBits | lastBits << 4);
            }
        }

        /// <summary>
        /// Returns true if a part of the triangle is inside all planes. Each plane cuts off what is beyond it.
        /// </summary>
        public readonly bool Intersect(Vector3 a, Vector3 b, Vector3 c)
        {
            // Each of the six planes can add one corner to the three of the triangle. Rounding errors can add more.
            const int maxCorners = 12;
            Span<Vector4> corners = stackalloc Vector4[maxCorners];
            Span<Vector4> cornersLeft = stackalloc Vector4[maxCorners];
            corners[0] = new Vector4(a, 1);
            corners[1] = new Vector4(b, 1);
            corners[2] = new Vector4(c, 1);
            int count = 3;
            foreach (var plane in this)
            {
                int countLeft = 0;
                for (int i = 0; i < count; i++)
                {
                    // With this many corners, something must be left of the triangle.
                    if (countLeft + 2 > maxCorners)
                        return true;

                    var start = corners[i];
                    var end = corners[(i + 1) % count];
                    float startDistance = Vector4.Dot(plane, start);
                    float endDistance = Vector4.Dot(plane, end);
                    bool isStartInside = startDistance >= 0;
                    bool isEndInside = endDistance >= 0;
                    if (isStartInside)
                    {
                        cornersLeft[countLeft] = start;
                        countLeft++;
                    }

                    if (isStartInside != isEndInside)
                    {
                        // The edge is cut where it passes through the plane.
                        cornersLeft[countLeft] = Vector4.Lerp(
                            start,
                            end,
                            startDistance / (startDistance - endDistance)
                        );
                        countLeft++;
                    }
                }

                if (countLeft == 0)
                    return false;
                cornersLeft[..countLeft].CopyTo(corners);
                count = countLeft;
            }

            return true;
        }
    }
}
