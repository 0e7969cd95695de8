namespace Orvane.Engine;

/// <summary>
/// Adds walkable ground to the scene, where its object stands when it is shown. Surfaces whose edges meet join up.
/// </summary>
public sealed class NavSurface : RegisteredComponent<NavSurface>
{
    /// <summary>A model whose ground counts.</summary>
    public Model? Model;

    /// <summary>Convex polygons in the object's space: "x y z, x y z, x y z; x y z, …".</summary>
    public NavOutlines? Polygons;

    internal IEnumerable<Vector3[]> InWorld() =>
        (Model.OrNull()?.Ground ?? [])
            .Concat(Polygons?.Corners ?? [])
            .Select(corners => Array.ConvertAll(corners, Owner.ToWorld));

    protected override void OnShown()
    {
        base.OnShown();
        Navigation.Forget();
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        Navigation.Forget();
    }
}

/// <summary>Polygons of walkable ground as a layout writes them.</summary>
public sealed class NavOutlines : ISharedValue
{
    private const StringSplitOptions Tidy = StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries;

    private NavOutlines(Vector3[][] corners) => Corners = corners;

    internal Vector3[][] Corners { get; }

    /// <summary>Whether the corners, seen from above, enclose some ground and never bend inwards.</summary>
    public static bool IsUsable(ReadOnlySpan<Vector3> corners) => NavPolygon.IsConvex(corners);

    public static NavOutlines Parse(string text) => new(Array.ConvertAll(text.Split(';', Tidy), polygon =>
            {
                var corners = Array.ConvertAll(polygon.Split(',', Tidy), ParseCorner);
                return IsUsable(corners)
                    ? corners
                    : throw new FormatException($"\"{polygon}\" is no convex polygon: cut it into several");
            }));

    private static Vector3 ParseCorner(string text) =>
        Array.ConvertAll(text.Split(' ', Tidy), float.Parse) is [var x, var y, var z]
            ? new Vector3(x, y, z)
            : throw new FormatException($"\"{text}\" is no corner: write x y z");
}
