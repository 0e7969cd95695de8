namespace Orvane.Engine;

/// <summary>Shows a key as the player finds it under his hands. Where they have none that does the same, it is gone.</summary>
public sealed class Keycap : Component, IArranged
{
    private const float Padding = 14;

    [Needed]
    public Sprite? Plate { get; set; }

    [Needed]
    public Label? Letters { get; set; }

    /// <summary>What <see cref="KeySigns"/> calls the key.</summary>
    public string Sign { get; set; } = "";

    public float LeastWidth { get; set; }

    /// <summary>
    /// What is drawn for whoever touches the screen, where a lesson tells the key. On a button there is nothing: it is its own sign.
    /// </summary>
    [AssetName(typeof(Drawing))]
    public string Touched { get; set; } = "";

    void IArranged.Arrange()
    {
        if (!Plate.Exists() || !Letters.Exists())
            return;
        string sign = KeySigns.Of(Sign);
        string? drawing = sign.Length == 1 ? KeySigns.DrawingOf(sign[0]) : null;
        if (drawing != null && Input.ByFinger)
            drawing = Touched;
        Letters.Text = drawing == null ? sign : "";
        Plate.SpriteName = drawing ?? (sign.Length > 0 ? "keycap" : "");
        Plate.Width = drawing == null ? MathF.Max(LeastWidth, Letters.TextSize.X + Padding)
            : Plate.Height * KeySigns.SizeOf(sign[0]).X / KeySigns.SizeOf(sign[0]).Y;
    }
}
