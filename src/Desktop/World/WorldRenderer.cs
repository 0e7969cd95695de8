using System.Diagnostics;
using System.Runtime.InteropServices;
using Silk.NET.OpenGL;
using Material = Orvane.Engine.Material;

namespace Orvane.Desktop;

/// <summary>
/// Draws the 3D scene as the cameras of the current client see it. Create it when the window is open, and dispose of it
/// before the window is closed.
/// </summary>
public sealed unsafe partial class WorldRenderer : IDisposable
{
    /// <summary>Without a graphics card, other threads begin to paint after this number of triangles.</summary>
    private const int TrianglesPerFlush = 15_000;

    /// <summary>
    /// How much smaller the picture is drawn if there are twice as many figures as a crowd has at least. It is then
    /// enlarged. Only without a graphics card.
    /// </summary>
    private const float CrowdShrinking = 0.2f;

    /// <summary>
    /// When a figure is hit, it flashes. Figures up to this size flash completely, which includes heroes and goblins.
    /// Length from corner to corner in metres.
    /// </summary>
    private const float MaxFlashingSize = 2.2f;

    private const float FlashBrightness = 1.4f;

    /// <summary>How much brighter the edge of a large figure flashes, because the rest of it does not.</summary>
    private const float EdgeFlashStrength = 9;

    private readonly Gl gl = new();
    private readonly GeometryBuffers geometry;
    private readonly SceneUniforms scene = new();
    private readonly DrawList drawList;
    private readonly List<Camera> cameras = [];
    private readonly WorldTextures textures;
    private readonly BoneBuffer bones;
    private EffectBatch? effects;
    private QualityProfile? quality;
    private WorldPrograms? programs;
    private PictureChain? pictures;

    /// <summary>
    /// Size of the next picture compared with its full size. It is smaller if there are many figures.
    /// </summary>
    private float nextPictureScale = 1;

    public WorldRenderer()
    {
        geometry = new GeometryBuffers(gl);
        textures = new WorldTextures(gl);
        bones = new BoneBuffer(gl);
        drawList = new DrawList(gl.IsSoftware);
    }

    internal Gl Gl => gl;

    /// <summary>Number of draw calls in the last frame.</summary>
    public int DrawCalls { get; private set; }

    /// <summary>Number of triangles in the last frame, with those for shadows.</summary>
    public int Triangles { get; private set; }

    /// <summary>
    /// Time that the last frame spent on deciding what to draw. The rest of the time was spent in OpenGL.
    /// </summary>
    public TimeSpan OwnTime { get; private set; }

    /// <summary>
    /// Does the part of the work that does not change the bound framebuffer. <see cref="Draw"/> does the rest. Both
    /// need the size of the window in pixels.
    /// </summary>
    public void Begin(int width, int height)
    {
        DrawCalls = 0;
        Triangles = 0;
        OwnTime = TimeSpan.Zero;
        geometry.EndFrame();
        textures.EndFrame();
        SortCameras();
        if (HasNothingToDo(width, height))
            return;

        uint window = GetBoundFramebuffer();
        UpdateQuality(width, height);
        if (cameras.Count > 0 && !HasMenuBackground)
            PrepareFirstCamera();
        gl.BindFramebuffer(window);
    }

    /// <summary>
    /// Draws the scene into the framebuffer that is bound, which must have depths. Returns false if there is no camera:
    /// the caller must then clear the framebuffer.
    /// </summary>
    public bool Draw(int width, int height)
    {
        if (HasNothingToDo(width, height))
            return false;

        uint window = GetBoundFramebuffer();
        textures.Bind(ShaderProgram.NoiseSlot, textures.Noise);
        if (cameras.Count == 0)
            WarmUp(window);
        else if (HasMenuBackground)
            DrawMenu(cameras[0], window);
        else
            DrawCameras(window);
        RestoreState(window, width, height);
        return cameras.Count > 0;
    }

    /// <summary>
    /// Without a graphics card, lets other cores paint what was drawn, and returns true. Does nothing otherwise.
    /// </summary>
    public bool StartPaintingOnOtherCores()
    {
        if (gl.IsSoftware)
            gl.Flush();
        return gl.IsSoftware;
    }

    public void Dispose()
    {
        menuBackground?.Dispose();
        DisposeFigures();
        pictures?.Dispose();
        programs?.Dispose();
        effects?.Dispose();
        textures.Dispose();
        bones.Dispose();
        geometry.Dispose();
    }

    private uint GetBoundFramebuffer() => (uint)gl.GetInteger(GetPName.DrawFramebufferBinding);

    /// <summary>Lists the visible cameras in the order in which they draw.</summary>
    private void SortCameras()
    {
        cameras.Clear();
        foreach (var camera in ComponentRegistry<Camera>.Shown)
        {
            int index = cameras.Count;
            while (index > 0 && cameras[index - 1].Order > camera.Order)
                index--;
            cameras.Insert(index, camera);
        }
    }

    /// <summary>
    /// Creates pictures and programs again if the player has changed the quality or the window's size.
    /// </summary>
    private void UpdateQuality(int width, int height)
    {
        var newQuality = QualityProfile.Of(Quality.Level);
        bool hasQualityChanged = newQuality != quality;
        if (hasQualityChanged || pictures!.WindowWidth != width || pictures.WindowHeight != height)
        {
            pictures?.Dispose();
            pictures = new PictureChain(gl, newQuality, width, height);
        }

        if (hasQualityChanged)
        {
            programs?.Dispose();
            programs = new WorldPrograms(gl, newQuality);
            quality = newQuality;
            warmUpStep = 0;
            nextPictureScale = 1;
        }

        effects ??= new EffectBatch(gl, textures.ParticleOutlines);
    }

    private bool HasNothingToDo(int width, int height)
    {
        bool isWindowEmpty = width <= 0 || height <= 0;
        bool isSceneEmpty = cameras.Count == 0 && ComponentRegistry<ShaderWarmup>.Shown.IsEmpty;
        return isWindowEmpty || isSceneEmpty;
    }

    /// <summary>Prepares the first camera. If it sees a crowd, the next picture will be smaller.</summary>
    private void PrepareFirstCamera()
    {
        gl.Disable(EnableCap.DepthTest);
        gl.Disable(EnableCap.Blend);
        pictures!.Begin(programs!, cameras[0].BloomThreshold);
        pictures.Scale = nextPictureScale;
        PrepareCamera(cameras[0], DrawnObjects.All);
        nextPictureScale = 1 - CrowdShrinking * (drawList.Crowding - 1);
    }

    /// <summary>Draws all cameras and copies the result into the window. The first camera must be prepared.</summary>
    private void DrawCameras(uint window)
    {
        for (int i = 0; i < cameras.Count; i++)
        {
            bool isFirst = i == 0;
            if (!isFirst)
                PrepareCamera(cameras[i], DrawnObjects.All);
            DrawCamera(cameras[i], window, isFirst);
            cameras[i].AnnounceRender(done: true);
        }

        gl.Disable(EnableCap.DepthTest);
        gl.Disable(EnableCap.Blend);
        pictures!.CopyToWindow(programs!, window, cameras[0].BloomThreshold);
    }

    /// <summary>Returns the part of the picture that a camera fills, in pixels from the lower left.</summary>
    private (int X, int Y, int Width, int Height) AreaOf(Camera camera)
    {
        var pictureSize = new Vector2(pictures!.Width, pictures.Height);
        var min = Vector2.Round(camera.Viewport.Min * pictureSize);
        var max = Vector2.Round(camera.Viewport.Max * pictureSize);
        int x = (int)min.X;
        int y = (int)min.Y;
        return (x, y, Math.Max((int)max.X - x, 1), Math.Max((int)max.Y - y, 1));
    }

    /// <summary>Collects what a camera sees, and draws its shadow map.</summary>
    private void PrepareCamera(Camera camera, DrawnObjects drawnObjects)
    {
        camera.AnnounceRender(done: false);
        var (x, y, width, height) = AreaOf(camera);
        long start = Stopwatch.GetTimestamp();
        scene.Update(camera, quality!);
        scene.UpdateSubject(camera, new Rect(x, y, width, height));
        drawList.Collect(camera, scene, quality!, height, drawnObjects);
        effects!.Collect(camera, scene, quality!);
        OwnTime += Stopwatch.GetElapsedTime(start);
        bones.Upload(drawList.BoneColumns);
        effects.Upload();

        PrepareForOpaqueMeshes();
        if (pictures!.ShadowMap is { } shadowMap)
            DrawShadowMap(shadowMap, drawList.ShadowCasters);
    }

    /// <summary>
    /// Draws what a camera sees: first opaque objects, then the sky, and then transparent objects and effects.
    /// </summary>
    private void DrawCamera(Camera camera, uint window, bool isFirst)
    {
        var (x, y, width, height) = AreaOf(camera);
        PrepareForOpaqueMeshes();
        pictures!.BindForCameras(window);
        if (isFirst)
            Clear(Colour.Black, ClearBufferMask.ColorBufferBit | ClearBufferMask.DepthBufferBit);
        gl.Viewport(x, y, width, height);

        bool hasBackgroundColour = camera.Backdrop == Backdrop.Colour;
        if (!isFirst || hasBackgroundColour)
        {
            // Only the area of this camera is cleared.
            gl.Enable(EnableCap.ScissorTest);
            gl.Scissor(x, y, width, height);
            var colourBuffer = hasBackgroundColour ? ClearBufferMask.ColorBufferBit : ClearBufferMask.None;
            Clear(camera.BackdropColour, ClearBufferMask.DepthBufferBit | colourBuffer);
            gl.Disable(EnableCap.ScissorTest);
        }

        DrawMeshes(drawList.Solid);
        if (!drawList.Veils.IsEmpty)
        {
            DrawMarksBelowVeils();
            DrawVeils();
        }

        gl.DepthMask(false);
        if (camera.Backdrop == Backdrop.Sky)
            DrawSky(camera);
        DrawTransparentObjects(changesAlpha: false);
    }

    /// <summary>
    /// Draws figures that have become transparent in front of the subject. Their depths are drawn first, so that only
    /// the front of each figure is visible, and not its back through the front.
    /// </summary>
    private void DrawVeils()
    {
        gl.ColorMask(false, false, false, false);
        DrawMeshes(drawList.Veils);
        gl.ColorMask(true, true, true, true);
        EnableBlending(changesAlpha: false);
        DrawMeshes(drawList.Veils);
        gl.Disable(EnableCap.Blend);
    }

    private void Clear(Colour colour, ClearBufferMask buffers)
    {
        // With bloom, the alpha says how much a pixel glows. Without bloom, the picture must be opaque.
        float alpha = quality!.HasBloom ? 0 : 1;
        gl.ClearColor(colour.R, colour.G, colour.B, alpha);
        gl.Clear(buffers);
    }

    private void PrepareForOpaqueMeshes()
    {
        gl.Enable(EnableCap.DepthTest);
        gl.DepthMask(true);
        gl.Disable(EnableCap.Blend);
    }

    /// <summary>Draws the objects that have shadows, as the sun sees them.</summary>
    private void DrawShadowMap(RenderTarget shadowMap, ReadOnlySpan<MeshDraw> casters)
    {
        // The shadow map can't be read while it is drawn.
        gl.BindTexture(ShaderProgram.ShadowSlot, 0);
        shadowMap.Bind();
        gl.Clear(ClearBufferMask.DepthBufferBit);

        // The depths are a little too large. Otherwise surfaces would have shadows of their own triangles.
        gl.Enable(EnableCap.PolygonOffsetFill);
        gl.PolygonOffset(1.5f, 2);
        DrawMeshes(casters);
        gl.Disable(EnableCap.PolygonOffsetFill);
        gl.BindTexture(ShaderProgram.ShadowSlot, shadowMap.Texture);
    }

    /// <summary>Draws meshes in the given order. Changes programs and materials only where they differ.</summary>
    private void DrawMeshes(ReadOnlySpan<MeshDraw> draws)
    {
        ShaderProgram? program = null;
        MeshDraw previous = default;
        int boundColumn = -1;
        foreach (ref readonly var draw in draws)
        {
            bool isNewProgram = program == null || draw.Features != previous.Features;
            if (isNewProgram)
            {
                program = programs!.For(draw.Features);
                program.Use(scene);

                // The camera's matrix mirrors the scene, so the front of a triangle is clockwise. In a mirrored mesh,
                // it is the other way round.
                bool isMirrored = (draw.Features & MeshFeatures.Mirrored) != 0;
                gl.FrontFace(isMirrored ? FrontFaceDirection.Ccw : FrontFaceDirection.CW);
            }

            if (isNewProgram || draw.Material != previous.Material || draw.Dye != previous.Dye)
                ApplyMaterial(program!, draw);
            if (draw.FirstBoneColumn != boundColumn)
            {
                boundColumn = draw.FirstBoneColumn;
                bones.Bind(boundColumn);
            }

            geometry.Draw(draw.Geometry);
            CountDraw(triangles: draw.Geometry.Indices.Length / 3);
            previous = draw;
        }
    }

    /// <summary>Sets everything about a material that the shaders and OpenGL need to draw a mesh.</summary>
    private void ApplyMaterial(ShaderProgram program, in MeshDraw draw)
    {
        var material = draw.Material;
        if (material.TwoSided)
            gl.Disable(EnableCap.CullFace);
        else
            gl.Enable(EnableCap.CullFace);
        if ((draw.Features & MeshFeatures.Depth) != 0)
            return;
        if ((draw.Features & MeshFeatures.Textured) != 0)
            textures.Bind(ShaderProgram.PictureSlot, material.Texture!);

        // Light at the edges makes figures stand out from the scenery, so the scenery has less of it.
        bool isScenery = (draw.Features & (MeshFeatures.Skinned | MeshFeatures.Unlit)) == 0;
        float edgeLight = material[MaterialProperty.Rim] * (isScenery ? 0.2f : 1);

        // A giant that flashes completely would fill half the picture with white. So the larger a figure is, the more
        // only its edge flashes.
        float flashingShare = MathF.Pow(MathF.Min(MaxFlashingSize / draw.FigureSize, 1), 3);
        float flash = material.Flash * flashingShare;
        edgeLight += (material.Flash - flash) * EdgeFlashStrength;

        var look = new MaterialLook
        {
            Tint = material.Colour.ToVector(),
            FlashColour = material.FlashColour.ToVector().AsVector3() * FlashBrightness,
            Flash = flash,
            Dissolved = material.Dissolved,
            EdgeLight = edgeLight,
            Glow = material[MaterialProperty.Glow],
            Grain = material[MaterialProperty.Grain],
            Scroll = new Vector2(material[MaterialProperty.ScrollU], material[MaterialProperty.ScrollV]),
            Cover = material.Shading == Shading.Additive ? 0 : 1,
            IsDyed = draw.Dye == null ? 0 : 1,
            ClothDye = draw.Dye?.Cloth.ToVector() ?? default,
            PlateDye = draw.Dye?.Plate.ToVector() ?? default,
        };
        program.SetLook(MemoryMarshal.Cast<MaterialLook, Vector4>(new ReadOnlySpan<MaterialLook>(in look)));
    }

    /// <summary>Draws the sky where no object was drawn.</summary>
    private void DrawSky(Camera camera)
    {
        var owner = camera.Owner;
        var halfSize = camera.HalfSizeAtOneMetre;
        programs!.Sky.Use(scene);
        programs.Sky.SetLook(
            new Vector4(owner.Right * halfSize.X, 0),
            new Vector4(owner.Up * halfSize.Y, 0),
            new Vector4(owner.Forward, 0)
        );
        programs.CoverViewport();
        CountDraw(triangles: 1);
    }

    /// <summary>Draws transparent meshes and effects.</summary>
    private void DrawTransparentObjects(bool changesAlpha)
    {
        EnableBlending(changesAlpha);
        DrawMeshes(drawList.Transparent);
        if (effects!.QuadCount == 0)
            return;
        UseEffectProgram();
        effects.DrawEffects();
        effects.DrawMarks();
        CountDraw(triangles: effects.QuadCount * 2);
    }

    /// <summary>
    /// Draws the marks that players must not miss before transparent figures are drawn over them. All marks are drawn
    /// again after the other effects, but those behind such a figure are hidden by then.
    /// </summary>
    private void DrawMarksBelowVeils()
    {
        if (effects!.MarkCount == 0)
            return;
        gl.DepthMask(false);
        EnableBlending(changesAlpha: false);
        UseEffectProgram();
        effects.DrawMarks();
        gl.Disable(EnableCap.Blend);
        gl.DepthMask(true);
    }

    /// <summary>Draws the following objects over the picture according to their alpha.</summary>
    /// <param name="changesAlpha">
    /// True for figures of the interface, whose alpha says what they cover. In a scene, the alpha must stay, because it
    /// says how much a pixel glows.
    /// </param>
    private void EnableBlending(bool changesAlpha)
    {
        gl.Enable(EnableCap.Blend);
        gl.BlendFuncSeparate(
            BlendingFactor.One,
            BlendingFactor.OneMinusSrcAlpha,
            changesAlpha ? BlendingFactor.One : BlendingFactor.Zero,
            changesAlpha ? BlendingFactor.OneMinusSrcAlpha : BlendingFactor.One
        );
    }

    private void UseEffectProgram()
    {
        gl.Disable(EnableCap.CullFace);
        programs!.Effect.Use(scene);
        textures.Bind(ShaderProgram.PictureSlot, textures.ParticleSheet);
    }

    private void CountDraw(int triangles)
    {
        // PERF: A software renderer moves triangles into place on this thread, and paints them on others. They only
        // begin when they are told to, so this happens several times in each frame.
        bool isFlushDue = (Triangles + triangles) / TrianglesPerFlush > Triangles / TrianglesPerFlush;
        if (gl.IsSoftware && isFlushDue)
            gl.Flush();
        DrawCalls++;
        Triangles += triangles;
    }

    /// <summary>Binds the window's framebuffer again and releases all textures, as the interface expects it.</summary>
    private void RestoreState(uint window, int width, int height)
    {
        gl.BindFramebuffer(window);
        gl.Viewport(0, 0, width, height);
        for (int slot = ShaderProgram.PictureSlot; slot <= ShaderProgram.WideGlowSlot; slot++)
            gl.BindTexture(slot, 0);
        gl.DepthMask(true);
    }

    /// <summary>What the shaders know about a material. The order is that of light.glsl.</summary>
    [StructLayout(LayoutKind.Sequential)]
    private struct MaterialLook
    {
        public Vector4 Tint;
        public Vector3 FlashColour;
        public float Flash;
        public float Dissolved;
        public float EdgeLight;
        public float Glow;
        public float Grain;
        public Vector2 Scroll;
        public float Cover;
        public float IsDyed;
        public Vector4 ClothDye;
        public Vector4 PlateDye;
    }
}
