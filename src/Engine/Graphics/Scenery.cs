namespace Orvane.Engine;

/// <summary>What is shown and is neither a figure nor something that one sees through.</summary>
public static class Scenery
{
    /// <summary>
    /// Whether nothing stands on the straight way between two points. Looks at each triangle near it: ask once, not in
    /// every frame.
    /// </summary>
    public static bool HasLineOfSight(Vector3 start, Vector3 end)
    {
        foreach (var renderer in ComponentRegistry<Renderer>.Shown)
        {
            if (renderer is SkinnedMeshRenderer || renderer.IsDetail || renderer.Mesh.OrNull() is not { } mesh)
                continue;
            Matrix4x4.Invert(renderer.Owner.WorldMatrix, out var toMesh);
            var (from, to) = (Vector3.Transform(start, toMesh), Vector3.Transform(end, toMesh));
            foreach (var chunk in mesh.Chunks)
            {
                var material = renderer.Materials.ElementAtOrDefault(chunk.MaterialSlot).OrNull();
                if (
                    material?.Shading is not (Shading.Blend or Shading.Additive)
                    && chunk.Bounds.Meets(from, to)
                    && Cuts(chunk.Levels[0], from, to - from)
                )
                {
                    return false;
                }
            }
        }

        return true;
    }

    /// <summary>The first of some views that hides nothing, or else the one that hides least.</summary>
    public static T Clearest<T>(IEnumerable<T> views, Func<T, int> countHidden)
    {
        var (best, least) = (default(T)!, int.MaxValue);
        foreach (var view in views)
        {
            int hidden = countHidden(view);
            if (hidden == 0)
                return view;
            if (hidden < least)
                (best, least) = (view, hidden);
        }

        return best;
    }

    private static bool Cuts(Geometry geometry, Vector3 start, Vector3 way)
    {
        var (vertices, indices) = (geometry.Vertices, geometry.Indices);
        for (int i = 0; i < indices.Length; i += 3)
        {
            var corner = vertices[indices[i]].Position;
            var (first, second) = (
                vertices[indices[i + 1]].Position - corner,
                vertices[indices[i + 2]].Position - corner
            );
            var (across, fromCorner) = (Vector3.Cross(way, second), start - corner);
            float size = Vector3.Dot(first, across);
            float along = Vector3.Dot(fromCorner, across) / size;
            var side = Vector3.Cross(fromCorner, first);
            float aside = Vector3.Dot(way, side) / size,
                share = Vector3.Dot(second, side) / size;
            if (along >= 0 && aside >= 0 && along + aside <= 1 && share is >= 0 and <= 1)
                return true;
        }

        return false;
    }
}
