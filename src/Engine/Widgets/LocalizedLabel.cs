namespace Orvane.Engine;

/// <summary>Keeps the label on its object showing the text of a key, in whatever language is current.</summary>
public sealed class LocalizedLabel : Component, ILayoutListener
{
    private (string? Key, int Version) shown;
    private string? written;

    /// <summary>Without a key the label is left alone.</summary>
    [TextKey]
    public string? Key { get; set; } = "";

    /// <summary>Sets the text at once; otherwise a new key shows with the next picture.</summary>
    public void Refresh()
    {
        shown = (Key, Localization.Version);
        if (!string.IsNullOrEmpty(Key) && Owner.Get<Label>().OrNull() is { } label)
            label.Text = written = Localization.Get(Key);
    }

    void ILayoutListener.Arrange() => RefreshIfStale();

    protected override void OnShown()
    {
        base.OnShown();
        RefreshIfStale();
    }

    private void RefreshIfStale()
    {
        if (shown == (Key, Localization.Version))
            return;

        // What code has put in the place of the key's text outlasts the first showing and a change of language.
        if ((shown.Key ?? Key) == Key && Owner.Get<Label>().OrNull() is { } label && label.Text != (written ?? ""))
            shown = (Key, Localization.Version);
        else
            Refresh();
    }
}
