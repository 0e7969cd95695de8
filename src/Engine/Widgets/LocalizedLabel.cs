namespace Orvane.Engine;

/// <summary>
/// Shows the text of a text key in the label on its object, and updates it when the language changes.
/// </summary>
public sealed class LocalizedLabel : Component, ILayoutListener
{
    // The key and the version of the texts that the label has shown last.
    private (string? Key, int Version) shown;

    // The text that this component has given to the label.
    private string? localizedText;

    /// <summary>The text key. If it is empty, this component does not change the label.</summary>
    [TextKey]
    public string? Key { get; set; } = "";

    /// <summary>Updates the text at once. Otherwise a new key has an effect in the next frame.</summary>
    public void Refresh()
    {
        shown = (Key, Localization.Version);
        var label = Owner.Get<Label>().OrNull();
        if (string.IsNullOrEmpty(Key) || label == null)
            return;

        localizedText = Localization.Get(Key);
        label.Text = localizedText;
    }

    void ILayoutListener.Arrange() => RefreshIfChanged();

    protected override void OnShown()
    {
        base.OnShown();
        RefreshIfChanged();
    }

    /// <summary>Updates the label if the key or the language has changed.</summary>
    private void RefreshIfChanged()
    {
        if (shown == (Key, Localization.Version))
            return;

        // Code may have given the label another text. That stays until a new key is set.
        bool hasNewKey = shown.Key != null && shown.Key != Key;
        var label = Owner.Get<Label>().OrNull();
        bool hasOtherText = label != null && label.Text != (localizedText ?? "");
        if (hasOtherText && !hasNewKey)
            shown = (Key, Localization.Version);
        else
            Refresh();
    }
}
