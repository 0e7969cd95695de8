namespace Orvane.Engine;

/// <summary>
/// Makes the widget on its object as wide as the text of a label, plus some padding. Used for titles, badges and
/// keycaps.
/// </summary>
public sealed class TextPlate : Component, ILayoutListener
{
    [Needed]
    public Label? Label { get; set; }

    /// <summary>Sum of the space to the left and right of the text.</summary>
    public float Padding { get; set; }

    /// <summary>The width for short texts.</summary>
    public float LeastWidth { get; set; }

    /// <summary>Adapts the width to the current text. Runs in each frame.</summary>
    void ILayoutListener.Arrange()
    {
        var plate = Owner.Get<Widget>().OrNull();
        if (!Label.Exists() || plate == null)
            return;

        // Objects are laid out before their children. So the label would get a new text only after this plate has
        // measured the old one.
        var localizedLabel = Label.Owner.Get<LocalizedLabel>().OrNull();
        if (localizedLabel is { IsShown: true })
            ((ILayoutListener)localizedLabel).Arrange();

        plate.Width = MathF.Max(LeastWidth, Label.TextSize.X + Padding);
    }
}
