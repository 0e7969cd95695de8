namespace Orvane.Engine;

/// <summary>
/// The window's size. The interface lives in a space of its own: origin in the middle of the window, y up, at least
/// 1280 by 720 units large, and wider or higher where the window has another shape.
/// </summary>
public sealed class Screen
{
    public static readonly Vector2 DesignSize = new(1280f, 720f);

    private Vector2 pixels = DesignSize;

    /// <summary>In pixels.</summary>
    public static int Width => (int)Pixels.X;

    /// <summary>In pixels.</summary>
    public static int Height => (int)Pixels.Y;

    /// <summary>Pixels to one unit of the interface.</summary>
    public static float Scale => MathF.Min(Pixels.X / DesignSize.X, Pixels.Y / DesignSize.Y);

    /// <summary>In units of the interface.</summary>
    public static Vector2 Size => Pixels / Scale;

    public static Rect Bounds => Rect.Around(Vector2.Zero, Size);

    private static Vector2 Pixels => Client.State<Screen>().pixels;

    public static void Resize(int width, int height) =>
        Client.State<Screen>().pixels = Vector2.Max(Vector2.One, new(width, height));

    /// <summary>
    /// The box with its edges between two pixels, so that others that share an edge with it leave no seam.
    /// </summary>
    public static Rect OnPixels(Rect box) => Rect.Between(OnPixels(box.Min), OnPixels(box.Max));

    /// <summary>A point of the interface as shares of the window, (0, 0) being its lower left corner.</summary>
    public static Vector2 ToViewport(Vector2 point) => point / Size + new Vector2(0.5f);

    public static Vector2 FromViewport(Vector2 share) => (share - new Vector2(0.5f)) * Size;

    private static Vector2 OnPixels(Vector2 point) => (Vector2.Round((point + Size / 2) * Scale) - Pixels / 2) / Scale;
}
