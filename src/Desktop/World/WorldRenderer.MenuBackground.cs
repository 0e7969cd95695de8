using System.Diagnostics;
using System.Runtime.CompilerServices;
using Silk.NET.OpenGL;

namespace Orvane.Desktop;

// PERF: Some menus have a 3D scene in the background. Without a graphics card, drawing it takes as long as three frames
// of the menu. So it is drawn once and kept as a picture, and each frame only draws the figures in front.
public sealed unsafe partial class WorldRenderer
{
    private RenderTarget? menuBackground;

    /// <summary>What the background was drawn for. If anything of this changes, it is drawn again.</summary>
    private (Camera? Camera, Matrix4x4 ViewProjection, int ObjectHash, PictureChain? Pictures) menuBackgroundKey;

    private bool HasMenuBackground => gl.IsSoftware && cameras is [{ LiveRange: > 0 }];

    /// <summary>Copies the stored background into the window, and draws the figures in front of it.</summary>
    private void DrawMenu(Camera camera, uint window)
    {
        int width = pictures!.WindowWidth;
        int height = pictures.WindowHeight;
        var key = (camera, camera.ViewMatrix * camera.Projection, HashOfObjects(), pictures);
        if (key != menuBackgroundKey)
        {
            menuBackground?.Dispose();
            menuBackground = RenderTarget.Color(gl, width, height, withDepth: true);
            menuBackgroundKey = key;
            DrawMenuBackground(camera);
        }

        long start = Stopwatch.GetTimestamp();
        scene.Update(camera, quality!);
        drawList.Collect(camera, scene, quality!, height, DrawnObjects.FiguresInFront);
        OwnTime += Stopwatch.GetElapsedTime(start);
        bones.Upload(drawList.BoneColumns);

        menuBackground!.CopyTo(window, width, height);
        PrepareForOpaqueMeshes();
        if (pictures.ShadowMap is { } shadowMap)
            DrawShadowMap(shadowMap, drawList.ShadowCasters);
        gl.BindFramebuffer(window);
        gl.Viewport(0, 0, width, height);
        gl.Clear(ClearBufferMask.DepthBufferBit);
        DrawMeshes(drawList.Solid);
        gl.Disable(EnableCap.DepthTest);
    }

    private void DrawMenuBackground(Camera camera)
    {
        // The picture stays for a long time, so effects must look as they usually do, and it is drawn in full size.
        foreach (var emitter in ComponentRegistry<ParticleEmitter>.Shown)
            emitter.RunIn();
        pictures!.Scale = 1;
        PrepareCamera(camera, DrawnObjects.Background);
        DrawCameras(menuBackground!.Id);
    }

    /// <summary>
    /// Returns a number that changes when objects or permanent effects appear or disappear. Their order does not
    /// matter.
    /// </summary>
    private static int HashOfObjects()
    {
        int sum = 0;
        foreach (var renderer in ComponentRegistry<Renderer>.Shown)
            sum += RuntimeHelpers.GetHashCode(renderer);
        foreach (var emitter in ComponentRegistry<ParticleEmitter>.Shown)
        {
            if (emitter.Loop)
                sum += RuntimeHelpers.GetHashCode(emitter);
        }

        return sum;
    }
}
