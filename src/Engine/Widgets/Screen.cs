namespace Orvane.Engine;

/// <summary>
/// The size of the window, in pixels and in units of the interface. The interface is at least 1280 by 720 units large,
/// whatever the number of pixels. In a wider or higher window it has more units in that direction. The origin is the
/// middle of the window, and Y points upwards.
/// </summary>
public sealed class Screen
{
    public static readonly Vector2 DesignSize = new(1280f, 720f);

    private Vector2 pixels = DesignSize;

    /// <summary>The width in pixels.</summary>
    public static int Width => (int)Pixels.X;

    /// <summary>The height in pixels.</summary>
    public static int Height => (int)Pixels.Y;

    /// <summary>Number of pixels per unit of the interface.</summary>
    public static float Scale => MathF.Min(Pixels.X / DesignSize.X, Pixels.Y / DesignSize.Y);

    /// <summary>The size in units of the interface.</summary>
    public static Vector2 Size => Pixels / Scale;

    /// <summary>The rectangle of the window, in units of the interface.</summary>
    public static Rect Bounds => Rect.Around(Vector2.Zero, Size);

    private static Vector2 Pixels => Client.State<Screen>().pixels;

    /// <summary>Changes the size. The window calls this with its size in pixels.</summary>
    public static void Resize(int width, int height) =>
        Client.State<Screen>().pixels = Vector2.Max(Vector2.One, new(width, height));

    /// <summary>
    /// Moves the edges of a rectangle to the nearest borders between pixels. Otherwise a thin gap could appear between
    /// rectangles that touch each other.
    /// </summary>
    public static Rect AlignToPixels(Rect box) => Rect.Between(AlignToPixels(box.Min), AlignToPixels(box.Max));

    /// <summary>
    /// Converts a point of the interface to a share of the window: (0, 0) is bottom left, (1, 1) is top right.
    /// </summary>
    public static Vector2 ToViewport(Vector2 point) => point / Size + new Vector2(0.5f);

    /// <summary>Converts a share of the window to a point of the interface.</summary>
    public static Vector2 FromViewport(Vector2 share) => (share - new Vector2(0.5f)) * Size;

    private static Vector2 AlignToPixels(Vector2 point) =>
        (Vector2.Round((point + Size / 2) * Scale) - Pixels / 2) / Scale;
}
