namespace Orvane.Engine;

/// <summary>Marks the veil of a popup, and remembers the popup's keyboard focus until the popup closes.</summary>
internal sealed class PopupLayer : Component
{
    /// <summary>When the popup opened, by <see cref="Time.CappedNow"/>.</summary>
    public float Since { get; private set; }

    /// <summary>
    /// Control that has the focus while this popup is in front. Without a focus, <see cref="Clicked"/> is forgotten
    /// too.
    /// </summary>
    public FocusedControl? Focused
    {
        get;
        set
        {
            field = value;
            if (value == null)
                Clicked = null;
        }
    }

    /// <summary>Control that the player's last key press has clicked, or null if that key did something else.</summary>
    public FocusedControl? Clicked { get; set; }

    protected override void OnShown()
    {
        base.OnShown();
        Since = Time.CappedNow;
    }
}
