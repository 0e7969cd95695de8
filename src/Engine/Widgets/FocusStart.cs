namespace Orvane.Engine;

/// <summary>
/// Declares where the keyboard focus starts in a screen, popup or page. When the object with this component is shown,
/// the focus moves to the start. When the object is hidden, the focus returns to where it was before.
/// </summary>
public sealed class FocusStart : Component
{
    /// <summary>
    /// The focus starts on the first of these objects that is shown and can be used. If the object is part of a
    /// control, such as the icon of a button, the whole control gets the focus. If the object is a group of controls,
    /// the best one in the group gets the focus, such as the selected row of a list.
    /// </summary>
    public List<SceneObject?> Controls { get; set; } = [];

    /// <summary>
    /// True if the player does one control after another, for example to fill free slots. After each click, the focus
    /// moves to the first control that can still be used.
    /// </summary>
    public bool IsChecklist { get; set; }

    /// <summary>
    /// True from the moment in which the object is shown until the focus has moved to the start, or the player has
    /// pressed another key.
    /// </summary>
    internal bool AwaitsFocus { get; set; }

    /// <summary>Where the focus returns when this page closes, or null.</summary>
    internal FocusPlace? Opener { get; private set; }

    /// <summary>Remembers where the focus was before it moved to a control on this page.</summary>
    internal void NoteEntry(FocusPlace lastFocus)
    {
        if (lastFocus.Control.IsInside(Owner))
            return;

        // The player may have come back to this page from another open page, with an arrow key. Both pages may close
        // together, so the focus can't return to the other page. It returns to where it was before this page opened. If
        // that is unknown, it returns to where it was before the other page opened.
        bool hasJustOpened = AwaitsFocus;
        if (!hasJustOpened && FindOpenerOfOtherPage(lastFocus) is { } openerOfOtherPage)
        {
            Opener ??= openerOfOtherPage;
            return;
        }

        // In all other cases, the focus returns to the control from which it has come.
        Opener = lastFocus;
    }

    /// <summary>
    /// If the focus was on another page, returns where that page had been opened. Both pages may close together, so the
    /// focus can't return to the other page. Returns null in all other cases.
    /// </summary>
    private FocusPlace? FindOpenerOfOtherPage(FocusPlace lastFocus)
    {
        var otherPage = lastFocus.Control.FindAbove<FocusStart>().OrNull();
        bool isAroundThisPage = otherPage != null && Owner.IsInside(otherPage.Owner);
        return isAroundThisPage ? null : otherPage?.Opener;
    }

    protected override void OnShown()
    {
        base.OnShown();
        AwaitsFocus = true;
        Opener = null;
        Ui.Current.FocusStarts.Insert(0, this);
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        Ui.Current.FocusStarts.Remove(this);
    }
}
