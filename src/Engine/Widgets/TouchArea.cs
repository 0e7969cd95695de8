namespace Orvane.Engine;

/// <summary>
/// For components that want the touches of their object. Press and release come in pairs, with drags between them, even
/// when the area is switched off meanwhile. Deltas are in units of the interface, y up.
/// </summary>
public interface ITouchListener
{
    void OnPress(bool pressed) { }

    void OnDrag(Vector2 delta) { }

    /// <summary>After the release, if the touch ended on the object and did not scroll a list.</summary>
    void OnClick() { }

    void OnHover(bool over) { }

    /// <summary>The right mouse button.</summary>
    void OnDetails() { }
}

/// <summary>Tells whether a click does something, where that depends on the place or on what is shown.</summary>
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
/// Where its object can be touched. The topmost area takes a touch and hides it from all below; switched off, it takes
/// none.
/// </summary>
public sealed class TouchArea : Component
{
    public TouchShape Shape { get; set; }

    /// <summary>Zero for the rectangle of the widget on the same object.</summary>
    public Vector2 Size { get; set; }

    /// <summary>The centre, for an area with a size of its own.</summary>
    public Vector2 Offset { get; set; }

    /// <summary>
    /// Whether drags stay with this object, where they would otherwise scroll the list that it lies in.
    /// </summary>
    public bool KeepsDrag { get; set; }

    /// <summary>In the object's own space.</summary>
    public Rect Bounds =>
        Size != Vector2.Zero
            ? Rect.Around(Offset, Size)
            : Owner.Get<Widget>().OrNull() switch
            {
                Panel panel => panel.View,
                { } widget => widget.Bounds,
                _ => default,
            };

    /// <summary>When it has begun to take touches.</summary>
    internal float Since { get; private set; }

    protected override void OnShown()
    {
        base.OnShown();
        Since = Time.CappedNow;
    }
}

/// <summary>Shows a text while the mouse rests on the object's widget, also while its touch area is off.</summary>
public sealed class Tooltip : Component
{
    /// <summary>A text key, or the text itself; empty for no tooltip.</summary>
    public string Text { get; set; } = "";

    /// <summary>The text keys of further lines, which stay when the first changes.</summary>
    public string[] More { get; set; } = [];
}
