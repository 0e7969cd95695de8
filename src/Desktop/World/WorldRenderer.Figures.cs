using Silk.NET.OpenGL;

namespace Orvane.Desktop;

// Figures in the interface, such as the hero in the inventory. Each is drawn into a picture of its own, which the
// interface then shows like a sprite.
public sealed unsafe partial class WorldRenderer
{
    /// <summary>
    /// Number of frames for which the picture of a hidden figure is kept. Its window may still be closing.
    /// </summary>
    private const int FramesUntilFigureIsFreed = 60;

    private const int MaxFigurePictureSide = 4096;

    /// <summary>
    /// A quality without bloom, because bloom uses the alpha for glowing pixels. Here it says what the figure covers.
    /// </summary>
    private static readonly QualityProfile FigureQuality = QualityProfile.Of(1) with { PixelError = 0.3f };

    private readonly Atmosphere figureAtmosphere = new()
    {
        SunBearing = -145,
        SunHeight = 35,
        FillStrength = 1.15f,
        FogStart = 200,
    };
    private readonly Dictionary<FigureView, (RenderTarget Picture, long LastDrawnFrame)> figurePictures = [];
    private WorldPrograms? figurePrograms;

    /// <summary>
    /// Draws all visible figures of the interface. Afterwards, the same framebuffer is bound as before.
    /// </summary>
    /// <param name="width">Width of the window in pixels.</param>
    /// <param name="height">Height of the window in pixels.</param>
    public void DrawFigures(int width, int height)
    {
        foreach (ref readonly var placed in Ui.Current.Canvas.Widgets)
        {
            if (placed.Widget is not FigureView view || view.Bounds.IsEmpty)
                continue;
            uint window = GetBoundFramebuffer();
            DrawFigure(view, GetFigurePicture(view));
            RestoreState(window, width, height);
        }

        FreeHiddenFigures();
    }

    /// <summary>
    /// Returns the picture of a figure, or 0 if the figure was not drawn. Its colours are multiplied by their alpha,
    /// and its first row is at the bottom.
    /// </summary>
    internal uint TextureOf(FigureView view) => figurePictures.GetValueOrDefault(view).Picture?.Texture ?? 0;

    private void FreeHiddenFigures()
    {
        foreach (var (view, entry) in figurePictures)
        {
            if (Time.Frame - entry.LastDrawnFrame <= FramesUntilFigureIsFreed)
                continue;
            entry.Picture.Dispose();
            figurePictures.Remove(view);
        }
    }

    /// <summary>
    /// Returns the picture into which a figure is drawn. Creates another one if its size has changed.
    /// </summary>
    private RenderTarget GetFigurePicture(FigureView view)
    {
        // At higher qualities, the picture is twice as large as the figure. It is shrunk in the window, which smooths
        // edges.
        int oversize = Quality.Level >= 2 ? 2 : 1;
        var size = Vector2.Clamp(
            Vector2.Round(view.Size * Screen.Scale) * oversize,
            Vector2.One,
            new Vector2(MaxFigurePictureSide)
        );
        int width = (int)size.X;
        int height = (int)size.Y;
        var picture = figurePictures.GetValueOrDefault(view).Picture;
        if (picture == null || picture.Width != width || picture.Height != height)
        {
            picture?.Dispose();
            picture = RenderTarget.Color(gl, width, height, withDepth: true);
        }

        figurePictures[view] = (picture, Time.Frame);
        return picture;
    }

    /// <summary>Draws a figure of the interface into its own picture, with a transparent background.</summary>
    private void DrawFigure(FigureView view, RenderTarget picture)
    {
        view.Aim();
        var camera = view.Camera!;
        effects ??= new EffectBatch(gl, textures.ParticleOutlines);
        scene.Update(camera, FigureQuality, figureAtmosphere);
        drawList.Collect(camera, scene, FigureQuality, picture.Height, DrawnObjects.All);
        effects.Collect(camera, scene, FigureQuality);
        bones.Upload(drawList.BoneColumns);
        effects.Upload();

        // All drawing methods use the programs in this field.
        var programsOfScene = programs;
        figurePrograms ??= new WorldPrograms(gl, FigureQuality);
        programs = figurePrograms;
        textures.Bind(ShaderProgram.NoiseSlot, textures.Noise);
        picture.Bind();
        PrepareForOpaqueMeshes();
        gl.ClearColor(0, 0, 0, 0);
        gl.Clear(ClearBufferMask.ColorBufferBit | ClearBufferMask.DepthBufferBit);
        DrawMeshes(drawList.Solid);
        gl.DepthMask(false);
        DrawTransparentObjects(changesAlpha: true);
        gl.Disable(EnableCap.DepthTest);
        programs = programsOfScene;
    }

    private void DisposeFigures()
    {
        figurePrograms?.Dispose();
        foreach (var (picture, _) in figurePictures.Values)
            picture.Dispose();
    }
}
