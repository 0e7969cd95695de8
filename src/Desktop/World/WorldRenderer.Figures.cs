using Silk.NET.OpenGL;

namespace Orvane.Desktop;

// Figures inside the interface: each is drawn into a picture of its own, which the 2D pass then treats like a sprite.
public sealed unsafe partial class WorldRenderer
{
    // Long enough for the closing motion of its window.
    private const int FramesAFigureIsKept = 60;

    // Without bloom, alpha is free to say what the figure covers.
    private static readonly QualityProfile FigureQuality = QualityProfile.Of(1) with { PixelError = 0.3f };

    private readonly Atmosphere studio = new()
    {
        SunBearing = -145,
        SunHeight = 35,
        FillStrength = 1.15f,
        FogStart = 200,
    };
    private readonly Dictionary<FigureView, (RenderTarget Picture, long LastDrawn)> figures = [];
    private WorldPrograms? figurePrograms;

    /// <summary>
    /// Draws the figures of the interface as it is laid out, and leaves OpenGL as <see cref="Draw"/> does.
    /// </summary>
    public void DrawFigures(int width, int height)
    {
        foreach (ref readonly var placed in Ui.Current.Canvas.Widgets)
        {
            if (placed.Widget is not FigureView view || view.Bounds.IsEmpty)
                continue;
            uint window = (uint)gl.GetInteger(GetPName.DrawFramebufferBinding);
            DrawFigure(view, PictureFor(view));
            Restore(window, width, height);
        }

        foreach (var (view, kept) in figures)
        {
            if (Time.Frame - kept.LastDrawn <= FramesAFigureIsKept)
                continue;
            kept.Picture.Dispose();
            figures.Remove(view);
        }
    }

    /// <summary>
    /// Its colours are multiplied by their alpha, and its rows run upwards. 0 if the figure has not been drawn.
    /// </summary>
    internal uint TextureOf(FigureView view) => figures.GetValueOrDefault(view).Picture?.Texture ?? 0;

    private RenderTarget PictureFor(FigureView view)
    {
        // Twice the size, halved again on its way to the window, smooths the edges.
        var size = Vector2.Clamp(
            Vector2.Round(view.Size * Screen.Scale) * (Quality.Level >= 2 ? 2 : 1),
            Vector2.One,
            new Vector2(4096)
        );
        var picture = figures.GetValueOrDefault(view).Picture;
        if (picture == null || (picture.Width, picture.Height) != ((int)size.X, (int)size.Y))
        {
            picture?.Dispose();
            picture = RenderTarget.Color(gl, (int)size.X, (int)size.Y, withDepth: true);
        }

        figures[view] = (picture, Time.Frame);
        return picture;
    }

    private void DrawFigure(FigureView view, RenderTarget picture)
    {
        view.Aim();
        effects ??= new EffectBatch(gl, textures.ParticleOutlines);
        scene.Look(view.Camera!, FigureQuality, studio);
        list.Gather(view.Camera!, scene, FigureQuality, picture.Height, Subjects.All);
        effects.Gather(view.Camera!, scene, FigureQuality);
        bones.Fill(list.Columns);
        effects.Upload();

        var usual = programs;
        programs = figurePrograms ??= new WorldPrograms(gl, FigureQuality);
        textures.Bind(ShaderProgram.NoiseSlot, textures.Noise);
        picture.Bind();
        gl.Enable(EnableCap.DepthTest);
        gl.DepthMask(true);
        gl.Disable(EnableCap.Blend);
        gl.ClearColor(0, 0, 0, 0);
        gl.Clear(ClearBufferMask.ColorBufferBit | ClearBufferMask.DepthBufferBit);
        DrawMeshes(list.Solid);
        gl.DepthMask(false);
        DrawSeeThrough(alsoCovers: true);
        gl.Disable(EnableCap.DepthTest);
        programs = usual;
    }

    private void DisposeFigures()
    {
        figurePrograms?.Dispose();
        foreach (var (picture, _) in figures.Values)
            picture.Dispose();
    }
}
