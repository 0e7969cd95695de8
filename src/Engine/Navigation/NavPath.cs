using System.Runtime.InteropServices;

namespace Orvane.Engine;

public enum NavPathResult
{
    /// <summary>There is no path, because the start or the goal is too far from any walkable ground.</summary>
    None,

    /// <summary>The goal cannot be reached. The path ends at the nearest point that can.</summary>
    Partial,

    Complete,
}

/// <summary>
/// A path over walkable ground. Keep the object and use it for the next search, too, so that searches allocate nothing.
/// </summary>
public sealed class NavPath
{
    internal List<Vector3> Points { get; } = new(32);

    public NavPathResult Result { get; internal set; }

    /// <summary>The start, all points where the path changes its direction, and the end.</summary>
    public ReadOnlySpan<Vector3> Corners => CollectionsMarshal.AsSpan(Points);

    public void Clear()
    {
        Points.Clear();
        Result = NavPathResult.None;
    }
}
