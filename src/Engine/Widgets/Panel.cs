namespace Orvane.Engine;

/// <summary>A widget that can clip what lies below it. At alpha 0 nothing below it takes a touch.</summary>
public sealed class Panel : Widget
{
    public bool Clips { get; set; }

    /// <summary>Shifts the clipping rectangle. Scrolling moves the object one way and this the other.</summary>
    public Vector2 ClipOffset { get; set; }

    /// <summary>What can be seen, in the object's own space.</summary>
    public Rect View => Bounds.Moved(ClipOffset);

    /// <summary>The same in the space of the interface. The bounds scroll with the contents.</summary>
    public Rect ScreenView => View.Transformed(UiCanvas.ToScreen(Owner));
}
