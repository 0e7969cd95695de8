using System.Diagnostics;

namespace Orvane.Desktop;

/// <summary>
/// Draws the widgets of the interface, from back to front, over the picture that is already in the framebuffer.
/// </summary>
internal sealed class InterfaceRenderer : IDisposable
{
    private static readonly TimeSpan PreloadTimePerFrame = TimeSpan.FromMilliseconds(2);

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

    /// <summary>Number of draw calls in the last frame.</summary>
    public int DrawCalls => batch.DrawCalls;

    /// <summary>Time that the last frame spent in OpenGL's draw calls.</summary>
    public TimeSpan DriverTime => batch.DriverTime;

    /// <summary>Draws all visible widgets, and paints some pictures that the player may need soon.</summary>
    public void Draw()
    {
        if (scale != Screen.Scale)
        {
            // All pictures are painted for one scale, so they must be painted again.
            scale = Screen.Scale;
            atlas.Clear();
            sprites.ClearLargePictures();
        }

        // The interface has its origin in the middle and y up. The window has its origin at the top left and y down.
        var toWindow =
            Matrix3x2.CreateScale(scale, -scale) * Matrix3x2.CreateTranslation(Screen.Width / 2f, Screen.Height / 2f);
        batch.Begin(Screen.Width, Screen.Height);
        foreach (ref readonly var placed in Ui.Current.Canvas.Drawn)
            DrawWidget(placed, toWindow);

        PreloadPictures(toWindow);
        batch.End();
        sprites.EndFrame();
        pictures.EndFrame();
    }

    public void Dispose()
    {
        pictures.Dispose();
        sprites.ClearLargePictures();
        atlas.Dispose();
        batch.Dispose();
    }

    /// <summary>
    /// Paints the widgets of popups that the player may open soon, so that opening them takes no longer than usual.
    /// </summary>
    private void PreloadPictures(in Matrix3x2 toWindow)
    {
        long start = Stopwatch.GetTimestamp();
        while (
            Stopwatch.GetElapsedTime(start) < PreloadTimePerFrame
            && Ui.Current.Preloader.TryTake(out var expectedWidget)
        )
        {
            var frame = new PixelFrame(expectedWidget.ToScreen * toWindow, scale);
            bool isPaintedOnOtherThreads =
                expectedWidget.Widget is Sprite sprite && sprites.TryPreloadLarge(sprite, frame);

            // These widgets have an alpha of 0. Drawing them shows nothing, but adds their pictures to the atlas.
            if (!isPaintedOnOtherThreads)
                DrawWidget(expectedWidget, toWindow);
        }
    }

    /// <summary>Draws a figure, picture, sprite or label, cut to the area in which it is visible.</summary>
    private void DrawWidget(in PlacedWidget placed, in Matrix3x2 toWindow)
    {
        batch.ClipTo(placed.Clip.Transformed(toWindow));
        var frame = new PixelFrame(placed.ToScreen * toWindow, scale);
        switch (placed.Widget)
        {
            case FigureView figure:
                // The rows of this texture run upwards, so it is drawn upside down.
                DrawTexture(placed, world.TextureOf(figure), uv: new Rect(0, 1, 1, -1), frame);
                break;
            case Sprite { Texture: { } picture } when picture.Exists():
                DrawTexture(placed, pictures.TextureOf(picture), uv: new Rect(0, 0, 1, 1), frame);
                break;
            case Sprite sprite:
                sprites.Draw(sprite, frame, placed.Alpha);
                break;
            case Label label:
                labels.Draw(label, frame, placed);
                break;
        }
    }

    /// <summary>Fills the bounds of a widget with a texture. Draws nothing if the texture is 0.</summary>
    private void DrawTexture(in PlacedWidget placed, uint texture, Rect uv, in PixelFrame frame)
    {
        if (texture == 0)
            return;
        uint tint = PixelFrame.PackColour(placed.Widget.Colour, placed.Alpha);
        batch.Add(texture, frame.ToPixels(placed.Widget.Bounds), uv, tint, frame.Transform);
    }
}
