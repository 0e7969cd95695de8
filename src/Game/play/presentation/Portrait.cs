namespace Orvane.Game;

/// <summary>The room that a figure fills as it shows itself, and from where it is then seen.</summary>
public sealed class Portrait : KQ_CompBase
{
    /// <summary>Of the box round it, in its own space.</summary>
    public Vector3 Middle = new(0, 1, 0),
        Size = new(1.5f, 2, 1);

    /// <summary>The height of the highest thing that it then holds up.</summary>
    public float Top = 2;

    /// <summary>Degrees beside its front, at first and at last.</summary>
    public float From = 26,
        To = -10;

    /// <summary>Degrees by which the camera stands above its middle.</summary>
    public float Above;
}
