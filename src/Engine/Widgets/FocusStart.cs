namespace Orvane.Engine;

/// <summary>
/// Declares where the keyboard focus starts on a screen, popup or page. Without this component, it starts on the
/// default button, or else on the selected tab or row, or else on the first control.
/// </summary>
public sealed class FocusStart : Component
{
    /// <summary>
    /// The focus starts on the first of these objects that is shown and can be used. If the object is part of a
    /// control, such as the icon of a button, the whole control gets the focus. If the object is a group of controls,
    /// the best one in the group gets the focus, such as the selected row of a list.
    /// </summary>
    public List<SceneObject?> Controls { get; set; } = [];

    protected override void OnShown()
    {
        base.OnShown();
        Ui.Current.FocusStarts.Add(this);
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        Ui.Current.FocusStarts.Remove(this);
    }
}
