namespace Orvane.Engine;

/// <summary>
/// Shows a key as the player finds it under his hands. Where they have none that does the same, it is gone.
/// </summary>
public sealed class Keycap : Component, ILayoutListener
{
    private const float Padding = 14;

    [Needed]
    public Sprite? Plate { get; set; }

    [Needed]
    public Label? Letters { get; set; }

    /// <summary>What <see cref="KeyPrompts"/> calls the key.</summary>
    public string Sign { get; set; } = "";

    public float LeastWidth { get; set; }

    /// <summary>
    /// What is drawn for whoever touches the screen, where a lesson tells the key. On a button there is nothing: it is
    /// its own sign.
    /// </summary>
    [AssetName(typeof(Drawing))]
    public string Touched { get; set; } = "";

    void ILayoutListener.Arrange()
    {
        if (!Plate.Exists() || !Letters.Exists())
            return;
        string sign = KeyPrompts.Of(Sign);
        string? drawing = sign.Length == 1 ? KeyPrompts.DrawingOf(sign[0]) : null;
        if (drawing != null && Input.IsUsingTouch)
            drawing = Touched;
        Letters.Text = drawing == null ? sign : "";
        Plate.SpriteName = drawing ?? (sign.Length > 0 ? "keycap" : "");
        Plate.Width =
            drawing == null
                ? MathF.Max(LeastWidth, Letters.TextSize.X + Padding)
                : Plate.Height * KeyPrompts.SizeOf(sign[0]).X / KeyPrompts.SizeOf(sign[0]).Y;
    }
}
