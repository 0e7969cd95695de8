using System.Diagnostics;
using System.Runtime.CompilerServices;
using Silk.NET.OpenGL;

namespace Orvane.Desktop;

// PERF: without a graphics card a whole place costs three of a menu's frames, so behind a menu it is drawn once and
// kept.
public sealed unsafe partial class WorldRenderer
{
    private RenderTarget? still;
    private (Camera?, Matrix4x4, int Things, PictureChain?) stillOf;

    /// <summary>Tells which things stand and glow in the world, in whatever order. Sparks that pass are none.</summary>
    private static int Things()
    {
        int sum = 0;
        foreach (var renderer in ComponentRegistry<Renderer>.Shown)
            sum += RuntimeHelpers.GetHashCode(renderer);
        foreach (var emitter in ComponentRegistry<ParticleEmitter>.Shown)
            sum += emitter.Loop ? RuntimeHelpers.GetHashCode(emitter) : 0;
        return sum;
    }

    private void DrawOverStill(Camera camera, uint window)
    {
        var (width, height) = (chain!.WindowWidth, chain.WindowHeight);
        var wanted = (camera, camera.ViewMatrix * camera.Projection, Things(), chain);
        if (wanted != stillOf)
        {
            still?.Dispose();
            (still, stillOf) = (RenderTarget.Color(gl, width, height, withDepth: true), wanted);
            foreach (var emitter in ComponentRegistry<ParticleEmitter>.Shown)
                emitter.RunIn();

            // It is kept for long, so it is drawn in full and takes no light from the picture before.
            chain.Share = 1;
            BeginCamera(camera, Subjects.Background);
            DrawCameras(still.Id);
        }

        long start = Stopwatch.GetTimestamp();
        scene.Look(camera, quality!);
        list.Gather(camera, scene, quality!, height, Subjects.FiguresInFront);
        OwnTime += Stopwatch.GetElapsedTime(start);
        bones.Fill(list.Columns);

        still!.CopyTo(window, width, height);
        gl.Enable(EnableCap.DepthTest);
        gl.DepthMask(true);
        gl.Disable(EnableCap.Blend);
        if (chain.ShadowMap is { } shadowMap)
            DrawShadows(shadowMap, list.Casters);
        gl.BindFramebuffer(window);
        gl.Viewport(0, 0, width, height);
        gl.Clear(ClearBufferMask.DepthBufferBit);
        DrawMeshes(list.Solid);
        gl.Disable(EnableCap.DepthTest);
    }
}
