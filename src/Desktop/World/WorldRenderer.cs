using System.Diagnostics;
using Silk.NET.OpenGL;
using Material = Orvane.Engine.Material;

namespace Orvane.Desktop;

/// <summary>
/// Draws the current client's cameras. Make it after the window has opened, and dispose of it before the window closes.
/// </summary>
public sealed unsafe partial class WorldRenderer : IDisposable
{
    private const int PaintedAtOnce = 15_000;

    /// <summary>A crowd of twice the figures with which it begins is drawn so much smaller, and enlarged.</summary>
    private const float SparedInCrowds = 0.2f;

    /// <summary>From corner to corner of its box, in metres. About a goblin or a hero with his weapon.</summary>
    private const float LargestToFlash = 2.2f;

    private const float FlashOfRims = 9;

    private readonly Gl gl = new();
    private readonly GeometryBuffers geometry;
    private readonly SceneUniforms scene = new();
    private readonly DrawList list;
    private readonly List<Camera> cameras = [];
    private readonly WorldTextures textures;
    private readonly BoneBuffer bones;
    private EffectBatch? effects;
    private QualityProfile? quality;
    private WorldPrograms? programs;
    private PictureChain? chain;
    private float share = 1;

    public WorldRenderer() =>
        (geometry, textures, bones, list) = (
            new GeometryBuffers(gl),
            new WorldTextures(gl),
            new BoneBuffer(gl),
            new DrawList(gl.IsSoftware)
        );

    internal Gl Gl => gl;

    /// <summary>Of the last frame.</summary>
    public int DrawCalls { get; private set; }

    /// <summary>Of the last frame, with those of the shadow map.</summary>
    public int Triangles { get; private set; }

    /// <summary>
    /// What the last frame spent on choosing, sorting and posing what to draw. The rest of its time is the driver's.
    /// </summary>
    public TimeSpan OwnTime { get; private set; }

    /// <summary>
    /// Does all of a picture that leaves the framebuffer alone which is bound. <see cref="Draw"/> does the rest.
    /// </summary>
    public void Begin(int width, int height)
    {
        (DrawCalls, Triangles, OwnTime) = (0, 0, TimeSpan.Zero);
        geometry.EndFrame();
        textures.EndFrame();
        OrderCameras();
        if (IsIdle(width, height))
            return;

        uint window = (uint)gl.GetInteger(GetPName.DrawFramebufferBinding);
        Prepare(width, height);
        if (cameras.Count > 0 && !IsOverStill)
            BeginCameras();
        gl.BindFramebuffer(window);
    }

    /// <summary>
    /// Fills the framebuffer that is bound, which must have a depth buffer, and leaves it bound. False when no camera
    /// is shown: the caller then has to clear the framebuffer.
    /// </summary>
    public bool Draw(int width, int height)
    {
        if (IsIdle(width, height))
            return false;

        uint window = (uint)gl.GetInteger(GetPName.DrawFramebufferBinding);
        textures.Bind(ShaderProgram.NoiseSlot, textures.Noise);
        if (cameras.Count == 0)
            WarmUp(window);
        else if (IsOverStill)
            DrawOverStill(cameras[0], window);
        else
            DrawCameras(window);
        Restore(window, width, height);
        return cameras.Count > 0;
    }

    /// <summary>
    /// Has the processor paint what was drawn, on its other cores. False with a graphics card, which needs no telling.
    /// </summary>
    public bool PaintBesides()
    {
        if (gl.IsSoftware)
            gl.Flush();
        return gl.IsSoftware;
    }

    public void Dispose()
    {
        still?.Dispose();
        DisposeFigures();
        chain?.Dispose();
        programs?.Dispose();
        effects?.Dispose();
        textures.Dispose();
        bones.Dispose();
        geometry.Dispose();
    }

    private void OrderCameras()
    {
        cameras.Clear();
        foreach (var camera in ComponentRegistry<Camera>.Shown)
        {
            int at = cameras.Count;
            while (at > 0 && cameras[at - 1].Order > camera.Order)
                at--;
            cameras.Insert(at, camera);
        }
    }

    private void Prepare(int width, int height)
    {
        var wanted = QualityProfile.Of(Quality.Level);
        if (wanted != quality || chain!.WindowWidth != width || chain.WindowHeight != height)
        {
            chain?.Dispose();
            chain = new PictureChain(gl, wanted, width, height);
        }

        if (wanted != quality)
        {
            programs?.Dispose();
            (quality, programs, warmedUp, share) = (wanted, new WorldPrograms(gl, wanted), 0, 1);
        }

        effects ??= new EffectBatch(gl, textures.ParticleOutlines);
    }

    private bool IsIdle(int width, int height) =>
        cameras.Count == 0 && ComponentRegistry<ShaderWarmup>.Shown.IsEmpty || width <= 0 || height <= 0;

    private bool IsOverStill => gl.IsSoftware && cameras is [{ LiveRange: > 0 }];

    private void BeginCameras()
    {
        gl.Disable(EnableCap.DepthTest);
        gl.Disable(EnableCap.Blend);
        chain!.Begin(programs!, cameras[0].BloomThreshold);
        chain.Share = share;
        BeginCamera(cameras[0], Subjects.All);
        share = 1 - SparedInCrowds * (list.Crowding - 1);
    }

    /// <summary>The first of them has begun.</summary>
    private void DrawCameras(uint window)
    {
        for (int i = 0; i < cameras.Count; i++)
        {
            if (i > 0)
                BeginCamera(cameras[i], Subjects.All);
            DrawCamera(cameras[i], window, isFirst: i == 0);
            cameras[i].AnnounceRender(done: true);
        }

        gl.Disable(EnableCap.DepthTest);
        gl.Disable(EnableCap.Blend);
        chain!.Present(programs!, window, cameras[0].BloomThreshold);
    }

    /// <summary>Where the camera draws, in pixels.</summary>
    private (int X, int Y, int Width, int Height) PlaceOf(Camera camera)
    {
        var size = new Vector2(chain!.Width, chain.Height);
        var (corner, end) = (Vector2.Round(camera.Viewport.Min * size), Vector2.Round(camera.Viewport.Max * size));
        var (x, y) = ((int)corner.X, (int)corner.Y);
        return (x, y, Math.Max((int)end.X - x, 1), Math.Max((int)end.Y - y, 1));
    }

    private void BeginCamera(Camera camera, Subjects subjects)
    {
        camera.AnnounceRender(done: false);
        var (x, y, width, height) = PlaceOf(camera);
        long start = Stopwatch.GetTimestamp();
        scene.Look(camera, quality!);
        scene.KeepInSight(camera, new Vector2(x, y), new Vector2(width, height));
        list.Gather(camera, scene, quality!, height, subjects);
        effects!.Gather(camera, scene, quality!);
        OwnTime += Stopwatch.GetElapsedTime(start);
        bones.Fill(list.Columns);
        effects.Upload();

        gl.Enable(EnableCap.DepthTest);
        gl.DepthMask(true);
        gl.Disable(EnableCap.Blend);
        if (chain!.ShadowMap is { } shadowMap)
            DrawShadows(shadowMap, list.Casters);
    }

    private void DrawCamera(Camera camera, uint window, bool isFirst)
    {
        var (x, y, width, height) = PlaceOf(camera);
        gl.Enable(EnableCap.DepthTest);
        gl.DepthMask(true);
        gl.Disable(EnableCap.Blend);
        chain!.BindForCameras(window);
        if (isFirst)
            Clear(Colour.Black, ClearBufferMask.ColorBufferBit | ClearBufferMask.DepthBufferBit);
        gl.Viewport(x, y, width, height);
        if (!isFirst || camera.Backdrop == Backdrop.Colour)
        {
            gl.Enable(EnableCap.ScissorTest);
            gl.Scissor(x, y, width, height);
            var colour = camera.Backdrop == Backdrop.Colour ? ClearBufferMask.ColorBufferBit : ClearBufferMask.None;
            Clear(camera.BackdropColour, ClearBufferMask.DepthBufferBit | colour);
            gl.Disable(EnableCap.ScissorTest);
        }

        DrawMeshes(list.Solid);
        if (!list.Veils.IsEmpty)
        {
            DrawMarks();
            DrawVeils();
        }

        gl.DepthMask(false);
        if (camera.Backdrop == Backdrop.Sky)
            DrawSky(camera);
        DrawSeeThrough();
    }

    // First the depth alone, so that of each giant only the foremost surface is laid on.
    private void DrawVeils()
    {
        gl.ColorMask(false, false, false, false);
        DrawMeshes(list.Veils);
        gl.ColorMask(true, true, true, true);
        BlendOver();
        DrawMeshes(list.Veils);
        gl.Disable(EnableCap.Blend);
    }

    // With bloom, alpha is how strongly a pixel glows; without, it goes into the window and must be solid.
    private void Clear(Colour colour, ClearBufferMask buffers)
    {
        gl.ClearColor(colour.R, colour.G, colour.B, quality!.Blooms ? 0 : 1);
        gl.Clear(buffers);
    }

    private void DrawShadows(RenderTarget shadowMap, ReadOnlySpan<MeshDraw> casters)
    {
        gl.BindTexture(ShaderProgram.ShadowSlot, 0);
        shadowMap.Bind();
        gl.Clear(ClearBufferMask.DepthBufferBit);
        gl.Enable(EnableCap.PolygonOffsetFill);
        gl.PolygonOffset(1.5f, 2);
        DrawMeshes(casters);
        gl.Disable(EnableCap.PolygonOffsetFill);
        gl.BindTexture(ShaderProgram.ShadowSlot, shadowMap.Texture);
    }

    private void DrawMeshes(ReadOnlySpan<MeshDraw> draws)
    {
        ShaderProgram? program = null;
        MeshDraw before = default;
        int boundColumn = -1;
        foreach (ref readonly var draw in draws)
        {
            bool switches = program == null || draw.Features != before.Features;
            if (switches)
            {
                program = programs!.For(draw.Features);
                program.Use(scene);

                // The mirror in the view matrix turns every triangle round.
                gl.FrontFace(
                    (draw.Features & MeshFeatures.Mirrored) == 0 ? FrontFaceDirection.CW : FrontFaceDirection.Ccw
                );
            }

            if (switches || draw.Material != before.Material || draw.Dye != before.Dye)
                Dress(program!, draw);
            if (draw.FirstColumn != boundColumn)
                bones.Bind(boundColumn = draw.FirstColumn);
            geometry.Draw(draw.Geometry);
            Count(draw.Geometry.Indices.Length / 3);
            before = draw;
        }
    }

    private void Dress(ShaderProgram program, in MeshDraw draw)
    {
        var (material, features) = (draw.Material, draw.Features);
        if (material.TwoSided)
            gl.Disable(EnableCap.CullFace);
        else
            gl.Enable(EnableCap.CullFace);
        if ((features & MeshFeatures.Depth) != 0)
            return;
        if ((features & MeshFeatures.Textured) != 0)
            textures.Bind(ShaderProgram.PictureSlot, material.Texture!);

        // Figures are to stand out from the scenery.
        float rim =
            material[MaterialProperty.Rim] * ((features & (MeshFeatures.Skinned | MeshFeatures.Unlit)) == 0 ? 0.2f : 1);

        // A flash all over a giant would bleach half the picture, so the larger a figure is, the more only its rim
        // lights up.
        float flash = material.Flash * MathF.Pow(MathF.Min(LargestToFlash / draw.Metres, 1), 3);
        rim += (material.Flash - flash) * FlashOfRims;
        float covers = material.Shading == Shading.Additive ? 0 : 1;
        program.SetLook(
            material.Colour.ToVector(),
            (material.FlashColour.ToVector() * 1.4f) with
            {
                W = flash,
            },
            new Vector4(material.Dissolved, rim, material[MaterialProperty.Glow], material[MaterialProperty.Grain]),
            new Vector4(
                material[MaterialProperty.ScrollU],
                material[MaterialProperty.ScrollV],
                covers,
                draw.Dye == null ? 0 : 1
            ),
            draw.Dye?.Cloth.ToVector() ?? default,
            draw.Dye?.Plate.ToVector() ?? default
        );
    }

    private void DrawSky(Camera camera)
    {
        var (owner, opening) = (camera.Owner, camera.HalfSizeAtOneMetre);
        programs!.Sky.Use(scene);
        programs.Sky.SetLook(
            new Vector4(owner.Right * opening.X, 0),
            new Vector4(owner.Up * opening.Y, 0),
            new Vector4(owner.Forward, 0)
        );
        programs.CoverViewport();
        Count(1);
    }

    private void DrawSeeThrough(bool alsoCovers = false)
    {
        BlendOver(alsoCovers);
        DrawMeshes(list.SeeThrough);
        if (effects!.QuadCount == 0)
            return;
        UseEffectProgram();
        effects.Draw();
        effects.DrawMarks();
        Count(effects.QuadCount * 2);
    }

    // They are drawn once more after all effects, but by then the veils lie before them.
    private void DrawMarks()
    {
        if (effects!.MarkCount == 0)
            return;
        gl.DepthMask(false);
        BlendOver();
        UseEffectProgram();
        effects.DrawMarks();
        gl.Disable(EnableCap.Blend);
        gl.DepthMask(true);
    }

    private void BlendOver(bool alsoCovers = false)
    {
        gl.Enable(EnableCap.Blend);
        var (ownCover, cover) = alsoCovers
            ? (BlendingFactor.One, BlendingFactor.OneMinusSrcAlpha)
            : (BlendingFactor.Zero, BlendingFactor.One);
        gl.BlendFuncSeparate(BlendingFactor.One, BlendingFactor.OneMinusSrcAlpha, ownCover, cover);
    }

    private void UseEffectProgram()
    {
        gl.Disable(EnableCap.CullFace);
        programs!.Effect.Use(scene);
        textures.Bind(ShaderProgram.PictureSlot, textures.ParticleSheet);
    }

    private void Count(int triangles)
    {
        // PERF: a software renderer places triangles on this thread and paints them on the others, but only once it is
        // told to begin.
        if (gl.IsSoftware && (Triangles + triangles) / PaintedAtOnce > Triangles / PaintedAtOnce)
            gl.Flush();
        DrawCalls++;
        Triangles += triangles;
    }

    private void Restore(uint window, int width, int height)
    {
        gl.BindFramebuffer(window);
        gl.Viewport(0, 0, width, height);
        for (int slot = ShaderProgram.PictureSlot; slot <= ShaderProgram.WideHaloSlot; slot++)
            gl.BindTexture(slot, 0);
        gl.DepthMask(true);
    }
}
