namespace Orvane.Desktop;

/// <summary>
/// The pixel grid on which one widget is painted. Its y axis points down. If the widget is neither turned nor zoomed,
/// the grid is the one of the window, so that nothing gets blurred.
/// </summary>
internal readonly struct PixelFrame
{
    private const float Tolerance = 0.001f;

    private readonly Vector2 origin;

    /// <summary>Creates the pixel grid for a widget.</summary>
    /// <param name="toWindow">Converts positions of the widget's own space into pixels of the window.</param>
    /// <param name="windowScale">Pixels per unit of the interface.</param>
    public PixelFrame(in Matrix3x2 toWindow, float windowScale)
    {
        // The density changes only when the widget's zoom doubles or halves. Otherwise a widget that grows slowly would
        // have to be painted again in every frame. Nobody notices if a picture is enlarged by a quarter of a doubling.
        const float unnoticed = 0.25f;
        const float maxDoublings = 2f;
        float zoom = MathF.Max(toWindow.X.Length(), toWindow.Y.Length()) / windowScale;
        float doublings = Math.Clamp(MathF.Ceiling(MathF.Log2(zoom) - unnoticed), -maxDoublings, maxDoublings);
        Density = windowScale * MathF.Pow(2f, doublings);

        var ownGridToWindow = Matrix3x2.CreateScale(1f / Density, -1f / Density) * toWindow;
        float turnAndZoom =
            Vector2.Distance(ownGridToWindow.X, Vector2.UnitX) + Vector2.Distance(ownGridToWindow.Y, Vector2.UnitY);
        bool usesGridOfWindow = turnAndZoom < Tolerance;
        Transform = usesGridOfWindow ? Matrix3x2.Identity : ownGridToWindow;
        origin = usesGridOfWindow ? toWindow.Translation : Vector2.Zero;
    }

    /// <summary>Pixels of this grid per unit of the widget.</summary>
    public float Density { get; }

    /// <summary>Converts positions on this grid into pixels of the window.</summary>
    public Matrix3x2 Transform { get; }

    /// <summary>Returns a colour as four bytes, red first, multiplied by the alpha.</summary>
    public static uint PackColour(Colour colour, float alpha)
    {
        var premultiplied = new Vector4(colour.R, colour.G, colour.B, 1f) * alpha;
        var bytes = Vector4.Clamp(premultiplied, Vector4.Zero, Vector4.One) * 255f + new Vector4(0.5f);
        return (uint)bytes.X | (uint)bytes.Y << 8 | (uint)bytes.Z << 16 | (uint)bytes.W << 24;
    }

    public static Vector2 Ceiling(Vector2 pixels) => Vector2.Round(pixels, MidpointRounding.ToPositiveInfinity);

    /// <summary>Converts a point of the widget's own space into a position on this grid.</summary>
    public Vector2 ToPixels(Vector2 point) => origin + point * new Vector2(Density, -Density);

    /// <summary>
    /// Converts a box of the widget's own space into whole pixels. The size in pixels does not depend on the position,
    /// so that a sprite that moves needs only one picture.
    /// </summary>
    public Rect ToPixels(Rect box)
    {
        var topLeft = ToPixels(new Vector2(box.Min.X, box.Max.Y));
        var corner = Vector2.Round(topLeft + new Vector2(0.5f), MidpointRounding.ToNegativeInfinity);
        var size = Ceiling(box.Size * Density - new Vector2(0.25f));
        return Rect.Between(corner, corner + size);
    }
}
