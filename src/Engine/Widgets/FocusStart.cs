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

    /// <summary>
    /// Remembers where the focus returns when this page closes. Call this when the focus has moved to a control on this
    /// page.
    /// </summary>
    internal void NoteEntry(FocusPlace lastFocus)
    {
        if (lastFocus.Control.IsInside(Owner))
            return;

        // Usually, the focus returns to where it came from.
        bool hasJustOpened = AwaitsFocus;
        var otherPage = FindPageBeside(lastFocus.Control);
        if (hasJustOpened || otherPage?.Opener == null)
        {
            Opener = lastFocus;
            return;
        }

        // But here, an arrow key has led the player from one open page to another. Both may close together, for example
        // with the window around them. So the focus must return to a place outside of both: the one that this page
        // remembers already, or else that of the other page.
        Opener ??= otherPage.Opener;
    }

    /// <summary>Finds the page of a control. Returns null if it has none, or if its page contains this page.</summary>
    private FocusStart? FindPageBeside(SceneObject control)
    {
        var page = control.FindAbove<FocusStart>().OrNull();
        bool isAroundThisPage = page != null && Owner.IsInside(page.Owner);
        return isAroundThisPage ? null : page;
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
