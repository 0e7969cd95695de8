using System.Diagnostics;

namespace Orvane.Desktop;

/// <summary>
/// The 2D pass: draws the widgets that the engine's layout has placed, back to front, over whatever is in the
/// framebuffer.
/// </summary>
internal sealed class InterfaceRenderer : IDisposable
{
    private static readonly TimeSpan ForecastAFrame = TimeSpan.FromMilliseconds(2);

    private readonly QuadBatch batch;
    private readonly TextureAtlas atlas;
    private readonly SpritePainter sprites;
    private readonly LabelPainter labels;
    private readonly PixelPictures pictures;
    private readonly WorldRenderer world;
    private float scale;

    public InterfaceRenderer(TextShaper shaper, WorldRenderer world)
    {
        this.world = world;
        batch = new QuadBatch(world.Gl);
        pictures = new PixelPictures(world.Gl);
        atlas = new TextureAtlas(world.Gl, batch);
        sprites = new SpritePainter(world.Gl, batch, atlas);
        labels = new LabelPainter(batch, atlas, shaper, sprites);
    }

    public int DrawCalls => batch.DrawCalls;

    public TimeSpan DriverTime => batch.DriverTime;

    public void Draw()
    {
        if (scale != Screen.Scale)
        {
            scale = Screen.Scale;
            atlas.Clear();
            sprites.ForgetLarge();
        }

        var toWindow =
            Matrix3x2.CreateScale(scale, -scale) * Matrix3x2.CreateTranslation(Screen.Width / 2f, Screen.Height / 2f);
        batch.Begin(Screen.Width, Screen.Height);
        foreach (ref readonly var placed in Ui.Current.Canvas.Drawn)
            Draw(placed, toWindow);

        // Drawn without a trace, which leaves their pictures in the atlas.
        long start = Stopwatch.GetTimestamp();
        while (Stopwatch.GetElapsedTime(start) < ForecastAFrame && Ui.Current.Preloader.TryTake(out var coming))
        {
            if (
                coming.Widget is not Sprite sprite
                || !sprites.PaintAhead(sprite, new PixelFrame(coming.ToScreen * toWindow, scale))
            )
            {
                Draw(coming, toWindow);
            }
        }

        batch.End();
        sprites.EndFrame();
        pictures.EndFrame();
    }

    public void Dispose()
    {
        pictures.Dispose();
        sprites.ForgetLarge();
        atlas.Dispose();
        batch.Dispose();
    }

    private void Draw(in PlacedWidget placed, in Matrix3x2 toWindow)
    {
        batch.ClipTo(placed.Clip.Transformed(toWindow));
        var frame = new PixelFrame(placed.ToScreen * toWindow, scale);
        if (placed.Widget is FigureView figure)
            DrawWhole(placed, world.TextureOf(figure), new Rect(0, 1, 1, -1), frame);
        else if (placed.Widget is Sprite { Texture: { } picture } && picture.Exists())
            DrawWhole(placed, pictures.TextureOf(picture), new Rect(0, 0, 1, 1), frame);
        else if (placed.Widget is Sprite sprite)
            sprites.Draw(sprite, frame, placed.Alpha);
        else if (placed.Widget is Label label)
            labels.Draw(label, frame, placed);
    }

    private void DrawWhole(in PlacedWidget placed, uint texture, Rect uv, in PixelFrame frame)
    {
        uint tint = PixelFrame.Pack(placed.Widget.Colour, placed.Alpha);
        if (texture != 0)
            batch.Add(texture, frame.ToPixels(placed.Widget.Bounds), uv, tint, frame.Transform);
    }
}
