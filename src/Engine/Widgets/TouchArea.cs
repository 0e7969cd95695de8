namespace Orvane.Engine;

/// <summary>
/// A component that reacts to touches and clicks on its object. After each press comes a release, even if the touch
/// area was disabled in the meantime. Drags only come between press and release.
/// </summary>
public interface ITouchListener
{
    /// <summary>Called with true when the object is pressed, and with false when it is released.</summary>
    void OnPress(bool pressed) { }

    /// <summary>Called when the pointer has moved while the object is pressed.</summary>
    /// <param name="delta">The movement in units of the interface. Y points upwards.</param>
    void OnDrag(Vector2 delta) { }

    /// <summary>Called after the release if the pointer is still on the object and has not scrolled a list.</summary>
    void OnClick() { }

    /// <summary>Called with true when the mouse enters the object, and with false when it leaves.</summary>
    void OnHover(bool over) { }

    /// <summary>Called on a right click.</summary>
    void OnDetails() { }
}

/// <summary>
/// A component on which a click has an effect only sometimes. The mouse pointer is a hand while it has.
/// </summary>
public interface IPointerHint
{
    bool OffersClick { get; }
}

public enum TouchShape
{
    Box,
    Circle,
}

/// <summary>
/// The area in which an object can be touched or clicked. If areas overlap, only the topmost one gets the touch. A
/// disabled area gets none.
/// </summary>
public sealed class TouchArea : Component
{
    public TouchShape Shape { get; set; }

    /// <summary>The size. If it is zero, the area is the rectangle of the widget on the same object.</summary>
    public Vector2 Size { get; set; }

    /// <summary>The centre of the area, relative to the object. Used only if <see cref="Size"/> is set.</summary>
    public Vector2 Offset { get; set; }

    /// <summary>
    /// True if the object itself reacts to drags, such as a slider. Otherwise a drag scrolls the list that contains the
    /// object.
    /// </summary>
    public bool KeepsDrag { get; set; }

    /// <summary>The area in the space of the object.</summary>
    public Rect Bounds =>
        Size != Vector2.Zero
            ? Rect.Around(Offset, Size)
            : Owner.Get<Widget>().OrNull() switch
            {
                Panel panel => panel.View,
                { } widget => widget.Bounds,
                _ => default,
            };
}

/// <summary>Shows a text while the mouse is on the object's widget, even if its touch area is disabled.</summary>
public sealed class Tooltip : Component
{
    /// <summary>A text key or the text itself. If it is empty, there is no tooltip.</summary>
    public string Text { get; set; } = "";

    /// <summary>Text keys of further lines. They stay when code changes the first line.</summary>
    public string[] More { get; set; } = [];
}
