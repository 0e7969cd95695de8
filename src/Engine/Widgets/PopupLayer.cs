namespace Orvane.Engine;

/// <summary>
/// Marks the dark area behind a popup (in layouts: "veil"). It keeps clicks and keys from everything behind the popup.
/// </summary>
internal sealed class PopupLayer : Component
{
    /// <summary>When the popup opened, by <see cref="Time.CappedNow"/>.</summary>
    public float Since { get; private set; }

    /// <summary>
    /// The keyboard focus in this popup. If the popup is hidden while another window is open, the focus returns to the
    /// same control afterwards. Null if the player has closed the popup, so that the focus starts again.
    /// </summary>
    public FocusLayer? Focus { get; set; }

    protected override void OnShown()
    {
        base.OnShown();
        Since = Time.CappedNow;
    }
}
