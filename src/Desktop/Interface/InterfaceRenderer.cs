using System.Diagnostics;

namespace Orvane.Desktop;

/// <summary>
/// The 2D pass: draws the widgets that the engine's layout has placed, back to front, over whatever is in the framebuffer.
/// </summary>
internal sealed class InterfaceRenderer : IDisposable
{
    private static readonly TimeSpan ForecastAFrame = TimeSpan.FromMilliseconds(2);

    private readonly QuadBatch batch = new();
    private readonly PictureAtlas atlas;
    private readonly SpritePainter sprites;
    private readonly LabelPainter labels;
    private float scale;

    public InterfaceRenderer(TextShaper shaper)
    {
        atlas = new PictureAtlas(batch);
        sprites = new SpritePainter(batch, atlas);
        labels = new LabelPainter(batch, atlas, shaper);
    }

    public int DrawCalls => batch.DrawCalls;

    public TimeSpan DriverTime => batch.DriverTime;

    public void Draw()
    {
        if (scale != Screen.Scale)
        {
            scale = Screen.Scale;
            atlas.Clear();
        }

        var toWindow = Matrix3x2.CreateScale(scale, -scale) * Matrix3x2.CreateTranslation(Screen.Width / 2f, Screen.Height / 2f);
        batch.Begin(Screen.Width, Screen.Height);
        foreach (ref readonly var placed in Ui.Current.Canvas.Drawn)
            Draw(placed, toWindow);

        // Drawn without a trace, which leaves their pictures in the atlas.
        long start = Stopwatch.GetTimestamp();
        while (Stopwatch.GetElapsedTime(start) < ForecastAFrame && Ui.Current.Forecast.TryTake(out var coming))
            Draw(coming, toWindow);
        batch.End();
    }

    public void Dispose()
    {
        atlas.Dispose();
        batch.Dispose();
    }

    private void Draw(in PlacedWidget placed, in Matrix3x2 toWindow)
    {
        batch.ClipTo(placed.Clip.Transformed(toWindow));
        var frame = new PixelFrame(placed.ToScreen * toWindow, scale);
        if (placed.Widget is Sprite sprite)
            sprites.Draw(sprite, frame, placed.Alpha);
        else if (placed.Widget is Label label)
            labels.Draw(label, frame, placed.Alpha);
    }
}
