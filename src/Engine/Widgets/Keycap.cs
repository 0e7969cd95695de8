namespace Orvane.Engine;

/// <summary>
/// Shows which key or gamepad button the player has to press for an action. Nothing is shown if the player uses a
/// device without such a key.
/// </summary>
public sealed class Keycap : Component, ILayoutListener
{
    // Sum of the space to the left and right of the letters.
    private const float Padding = 14;

    [Needed]
    public Sprite? Plate { get; set; }

    [Needed]
    public Label? Letters { get; set; }

    /// <summary>The name of the key in <see cref="KeyPrompts"/>.</summary>
    public string Sign { get; set; } = "";

    public float LeastWidth { get; set; }

    /// <summary>
    /// The drawing for players who touch the screen, such as a finger in a tutorial. Empty on buttons, because there
    /// the player simply touches the button.
    /// </summary>
    [AssetName(typeof(Drawing))]
    public string Touched { get; set; } = "";

    /// <summary>Shows the key of the device that the player uses now. Runs in each frame.</summary>
    void ILayoutListener.Arrange()
    {
        if (!Plate.Exists() || !Letters.Exists())
            return;

        // Gamepad buttons and the buttons on a touch screen have a drawing instead of letters. Their text is a single
        // special character.
        string text = KeyPrompts.Of(Sign);
        string? drawing = text.Length == 1 ? KeyPrompts.DrawingOf(text[0]) : null;
        if (drawing == null)
        {
            Letters.Text = text;
            Plate.SpriteName = text.Length > 0 ? "keycap" : "";
            Plate.Width = MathF.Max(LeastWidth, Letters.TextSize.X + Padding);
            return;
        }

        var drawingSize = KeyPrompts.SizeOf(text[0]);
        Letters.Text = "";
        Plate.SpriteName = Input.IsUsingTouch ? Touched : drawing;
        Plate.Width = Plate.Height * drawingSize.X / drawingSize.Y;
    }
}
