namespace Orvane.Engine;

/// <summary>
/// Adds walkable ground to the scene. The ground is where the object is when it is shown. Surfaces whose edges meet are
/// connected.
/// </summary>
public sealed class NavSurface : RegisteredComponent<NavSurface>
{
    /// <summary>A model whose <see cref="Engine.Model.Ground"/> is used.</summary>
    public Model? Model;

    /// <summary>
    /// More polygons, in the space of the object. Layouts write "x y z, x y z, x y z; x y z, …" with the corners of
    /// each polygon.
    /// </summary>
    public NavOutlines? Polygons;

    internal IEnumerable<Vector3[]> GetWorldPolygons()
    {
        var polygons = (Model.OrNull()?.Ground ?? []).Concat(Polygons?.Corners ?? []);
        return polygons.Select(corners => Array.ConvertAll(corners, Owner.ToWorld));
    }

    protected override void OnShown()
    {
        base.OnShown();
        Navigation.ForgetMap();
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        Navigation.ForgetMap();
    }
}

/// <summary>Polygons of walkable ground that are written in a layout.</summary>
public sealed class NavOutlines : ISharedValue
{
    private const StringSplitOptions SplitOptions =
        StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries;

    private NavOutlines(Vector3[][] corners) => Corners = corners;

    /// <summary>The corners of each polygon.</summary>
    internal Vector3[][] Corners { get; }

    /// <summary>
    /// Returns true if the corners form a polygon that has an area and never bends inwards, seen from above.
    /// </summary>
    public static bool IsUsable(ReadOnlySpan<Vector3> corners) => NavPolygon.IsConvex(corners);

    public static NavOutlines Parse(string text) => new(Array.ConvertAll(text.Split(';', SplitOptions), ParsePolygon));

    private static Vector3[] ParsePolygon(string text)
    {
        var corners = Array.ConvertAll(text.Split(',', SplitOptions), ParseCorner);
        if (!IsUsable(corners))
            throw new FormatException($"\"{text}\" is no convex polygon: cut it into several");
        return corners;
    }

    private static Vector3 ParseCorner(string text)
    {
        float[] numbers = Array.ConvertAll(text.Split(' ', SplitOptions), float.Parse);
        if (numbers.Length != 3)
            throw new FormatException($"\"{text}\" is no corner: write x y z");
        return new Vector3(numbers[0], numbers[1], numbers[2]);
    }
}
