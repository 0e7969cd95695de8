namespace Orvane.Engine;

/// <summary>
/// Finds out whether the scenery blocks a view. Scenery is everything with a mesh, except figures, grass and
/// transparent things.
/// </summary>
public static class Scenery
{
    /// <summary>
    /// Returns true if no scenery is between two points. This checks single triangles and is slow, so don't call it in
    /// every frame.
    /// </summary>
    public static bool HasLineOfSight(Vector3 start, Vector3 end)
    {
        foreach (var renderer in ComponentRegistry<Renderer>.Shown)
        {
            bool isScenery = renderer is not SkinnedMeshRenderer && !renderer.IsDetail;
            if (isScenery && Blocks(renderer, start, end))
                return false;
        }

        return true;
    }

    /// <summary>Returns the first view in which nothing is hidden, or else the one in which the least is.</summary>
    /// <param name="countHidden">Returns how much is hidden in a view.</param>
    public static T Clearest<T>(IEnumerable<T> views, Func<T, int> countHidden)
    {
        var best = default(T)!;
        int leastHidden = int.MaxValue;
        foreach (var view in views)
        {
            int hidden = countHidden(view);
            if (hidden == 0)
                return view;
            if (hidden < leastHidden)
            {
                best = view;
                leastHidden = hidden;
            }
        }

        return best;
    }

    /// <summary>Returns true if the mesh of a renderer is between two points.</summary>
    private static bool Blocks(Renderer renderer, Vector3 worldStart, Vector3 worldEnd)
    {
        var mesh = renderer.Mesh.OrNull();
        if (mesh == null)
            return false;

        Matrix4x4.Invert(renderer.Owner.WorldMatrix, out var worldToMesh);
        var start = Vector3.Transform(worldStart, worldToMesh);
        var end = Vector3.Transform(worldEnd, worldToMesh);
        foreach (var chunk in mesh.Chunks)
        {
            var material = renderer.Materials.ElementAtOrDefault(chunk.MaterialSlot).OrNull();
            bool isTransparent = material?.Shading is Shading.Blend or Shading.Additive;
            if (isTransparent || !chunk.Bounds.IntersectsLine(start, end))
                continue;
            if (IntersectsLine(chunk.Levels[0], start, end))
                return true;
        }

        return false;
    }

    /// <summary>
    /// Returns true if the line between two points goes through any triangle (Möller–Trumbore intersection).
    /// </summary>
    private static bool IntersectsLine(Geometry geometry, Vector3 start, Vector3 end)
    {
        var line = end - start;
        var vertices = geometry.Vertices;
        var indices = geometry.Indices;
        for (int i = 0; i < indices.Length; i += 3)
        {
            var corner = vertices[indices[i]].Position;
            var firstEdge = vertices[indices[i + 1]].Position - corner;
            var secondEdge = vertices[indices[i + 2]].Position - corner;
            var fromCorner = start - corner;

            // u and v say where the line crosses the plane of the triangle, measured along its two edges. Distance is
            // where on the line that is: 0 at the start, 1 at the end. If the line is parallel to the plane, they are
            // infinite or NaN, so none of the tests below is true.
            var lineCross = Vector3.Cross(line, secondEdge);
            var cornerCross = Vector3.Cross(fromCorner, firstEdge);
            float determinant = Vector3.Dot(firstEdge, lineCross);
            float u = Vector3.Dot(fromCorner, lineCross) / determinant;
            float v = Vector3.Dot(line, cornerCross) / determinant;
            float distance = Vector3.Dot(secondEdge, cornerCross) / determinant;

            bool isInTriangle = u >= 0 && v >= 0 && u + v <= 1;
            bool isBetweenPoints = distance is >= 0 and <= 1;
            if (isInTriangle && isBetweenPoints)
                return true;
        }

        return false;
    }
}
