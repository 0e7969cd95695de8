namespace Orvane.Game;

/// <summary>
/// Size of a figure while it plays its gesture in a cutscene, and the angles from which it looks best.
/// <see cref="PortraitKeys"/> places the camera with it.
/// </summary>
public sealed class Portrait : KQ_CompBase
{
    /// <summary>Middle and size of the box around the figure, in its own space.</summary>
    public Vector3 Middle = new(0, 1, 0),
        Size = new(1.5f, 2, 1);

    /// <summary>Degrees between the front of the figure and the camera, at the beginning and at the end.</summary>
    public float From = 26,
        To = -10;

    /// <summary>Degrees by which the camera looks down on the figure.</summary>
    public float Above;
}
