namespace Orvane.Engine;

/// <summary>Keeps the widget on its object as wide as a label's text and some padding: title plates, badges, key caps.</summary>
public sealed class TextPlate : Component, IArranged
{
    [Needed]
    public Label? Label { get; set; }

    /// <summary>Both sides together.</summary>
    public float Padding { get; set; }

    public float LeastWidth { get; set; }

    void IArranged.Arrange()
    {
        if (!Label.Exists() || Owner.Get<Widget>().OrNone() is not { } plate)
            return;

        // The label lies below and would learn its new text only after the plate has taken its width.
        if (Label.Owner.Get<LocalizedLabel>().OrNone() is IArranged localized and Component { IsShown: true })
            localized.Arrange();
        plate.Width = MathF.Max(LeastWidth, Label.TextSize.X + Padding);
    }
}
