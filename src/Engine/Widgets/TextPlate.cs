namespace Orvane.Engine;

/// <summary>
/// Keeps the widget on its object as wide as a label's text and some padding: title plates, badges, key caps.
/// </summary>
public sealed class TextPlate : Component, ILayoutListener
{
    [Needed]
    public Label? Label { get; set; }

    /// <summary>Both sides together.</summary>
    public float Padding { get; set; }

    public float LeastWidth { get; set; }

    void ILayoutListener.Arrange()
    {
        if (!Label.Exists() || Owner.Get<Widget>().OrNull() is not { } plate)
            return;

        // The label lies below and would learn its new text only after the plate has taken its width.
        if (Label.Owner.Get<LocalizedLabel>().OrNull() is ILayoutListener localized and Component { IsShown: true })
            localized.Arrange();
        plate.Width = MathF.Max(LeastWidth, Label.TextSize.X + Padding);
    }
}
