namespace Orvane.Engine;

/// <summary>A widget that can clip its children. While its alpha is 0, its children get no touches.</summary>
public sealed class Panel : Widget
{
    /// <summary>True if children are visible only inside the panel.</summary>
    public bool Clips { get; set; }

    /// <summary>Moves the clipping rectangle away from the panel. See <see cref="ScrollView"/>.</summary>
    public Vector2 ClipOffset { get; set; }

    /// <summary>The visible rectangle, in the space of the object.</summary>
    public Rect View => Bounds.Moved(ClipOffset);

    /// <summary>
    /// The visible rectangle, in the space of the interface. It stays in place when the content scrolls.
    /// </summary>
    public Rect ScreenView => View.Transformed(UiCanvas.ToScreen(Owner));
}
