using System.Runtime.InteropServices;

namespace Orvane.Engine;

public enum NavPathResult
{
    /// <summary>Start or goal lie too far from any walkable ground.</summary>
    None,

    /// <summary>The goal cannot be reached; the path ends as near to it as one can get.</summary>
    Partial,

    Complete,
}

/// <summary>A way over the ground. Keep one and have it filled again: that makes no garbage.</summary>
public sealed class NavPath
{
    internal List<Vector3> Points { get; } = new(32);

    public NavPathResult Result { get; internal set; }

    /// <summary>The start, every turn, and the end.</summary>
    public ReadOnlySpan<Vector3> Corners => CollectionsMarshal.AsSpan(Points);

    public void Clear()
    {
        Points.Clear();
        Result = NavPathResult.None;
    }
}
