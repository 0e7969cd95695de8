namespace Orvane.Desktop;

/// <summary>
/// The pixel grid on which one widget is painted: y down, <see cref="Density"/> pixels to a unit of the widget. For a
/// widget that is neither turned nor zoomed this is the window's own grid, so that nothing is blurred.
/// </summary>
internal readonly struct PixelFrame
{
    private const float Tolerance = 0.001f;

    private readonly Vector2 origin;

    /// <param name="toWindow">From the widget's own space to window pixels.</param>
    public PixelFrame(in Matrix3x2 toWindow, float windowScale)
    {
        // Zoom counts in doublings only: a widget that grows or shrinks is not painted anew in every frame.
        float zoom = MathF.Max(toWindow.X.Length(), toWindow.Y.Length()) / windowScale;
        Density = windowScale * MathF.Pow(2f, Math.Clamp(MathF.Ceiling(MathF.Log2(zoom) - 0.25f), -2f, 2f));
        Transform = Matrix3x2.CreateScale(1f / Density, -1f / Density) * toWindow;
        if (Vector2.Distance(Transform.X, Vector2.UnitX) + Vector2.Distance(Transform.Y, Vector2.UnitY) < Tolerance)
        {
            origin = toWindow.Translation;
            Transform = Matrix3x2.Identity;
        }
    }

    public float Density { get; }

    /// <summary>From this grid to window pixels.</summary>
    public Matrix3x2 Transform { get; }

    public static uint Pack(Colour colour, float alpha)
    {
        var bytes =
            Vector4.Clamp(new Vector4(colour.R, colour.G, colour.B, 1f) * alpha, Vector4.Zero, Vector4.One) * 255f
            + new Vector4(0.5f);
        return (uint)bytes.X | (uint)bytes.Y << 8 | (uint)bytes.Z << 16 | (uint)bytes.W << 24;
    }

    public static Vector2 Ceiling(Vector2 pixels) => Vector2.Round(pixels, MidpointRounding.ToPositiveInfinity);

    public Vector2 ToPixels(Vector2 point) => origin + point * new Vector2(Density, -Density);

    /// <summary>
    /// Whole pixels; the size does not depend on the place, so a sprite that moves keeps its picture.
    /// </summary>
    public Rect ToPixels(Rect box)
    {
        var corner = Vector2.Round(
            ToPixels(new Vector2(box.Min.X, box.Max.Y)) + new Vector2(0.5f),
            MidpointRounding.ToNegativeInfinity
        );
        return Rect.Between(corner, corner + Ceiling(box.Size * Density - new Vector2(0.25f)));
    }
}
