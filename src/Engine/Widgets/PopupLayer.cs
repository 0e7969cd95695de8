namespace Orvane.Engine;

/// <summary>Marks the veil of a popup. A popup covers everything behind it.</summary>
internal sealed class PopupLayer : Component
{
    /// <summary>When the popup opened, by <see cref="Time.CappedNow"/>.</summary>
    public float Since { get; private set; }

    /// <summary>
    /// The focus in this popup, which comes back if the popup only makes way for another window. Null if the player has
    /// closed the popup.
    /// </summary>
    public FocusLayer? Focus { get; set; }

    protected override void OnShown()
    {
        base.OnShown();
        Since = Time.CappedNow;
    }
}
