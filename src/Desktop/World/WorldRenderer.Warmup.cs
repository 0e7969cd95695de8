using System.Diagnostics;
using Silk.NET.OpenGL;
using Material = Orvane.Engine.Material;

namespace Orvane.Desktop;

// While a scene is loaded, the renderer prepares the shader programs that the scene will need. Drivers finish a program
// only when it first draws something, and only for the settings that are active then. So each program draws an
// invisible triangle here, into the same pictures that the cameras will use.
public sealed partial class WorldRenderer
{
    private static readonly TimeSpan WarmUpTimePerFrame = TimeSpan.FromMilliseconds(60);

    /// <summary>Combinations that nearly every scene needs. Others are prepared when they are first drawn.</summary>
    private static readonly MeshFeatures[] CommonFeatures =
    [
        MeshFeatures.Grainy,
        MeshFeatures.None,
        MeshFeatures.Skinned,
        MeshFeatures.Skinned | MeshFeatures.FourBones,
        MeshFeatures.Unlit,
        MeshFeatures.Skinned | MeshFeatures.Dissolve,
        MeshFeatures.Skinned | MeshFeatures.FourBones | MeshFeatures.Dissolve,
        MeshFeatures.Grainy | MeshFeatures.HidesSubject,
        MeshFeatures.HidesSubject,
    ];

    /// <summary>A triangle whose corners are all at the same position.</summary>
    private readonly MeshDraw invisibleTriangle = new()
    {
        Geometry = new Geometry(vertices: [default], indices: [0, 0, 0]),
        Material = new Material(),
    };

    /// <summary>
    /// Number of warm-up steps that are done: one for each of the common features, and a last one for everything else.
    /// </summary>
    private int warmUpStep;

    /// <summary>Prepares some programs, and continues in the next frame.</summary>
    private void WarmUp(uint window)
    {
        long start = Stopwatch.GetTimestamp();
        while (warmUpStep <= CommonFeatures.Length && Stopwatch.GetElapsedTime(start) < WarmUpTimePerFrame)
        {
            PrepareForOpaqueMeshes();
            if (warmUpStep < CommonFeatures.Length)
                WarmUpMeshes(CommonFeatures[warmUpStep], window);
            else
                WarmUpOtherPrograms(window);
            gl.Disable(EnableCap.DepthTest);
            warmUpStep++;
        }
    }

    /// <summary>Prepares the programs for meshes with the given features, and for their shadows.</summary>
    private void WarmUpMeshes(MeshFeatures features, uint window)
    {
        if (pictures!.ShadowMap is { } shadowMap)
        {
            var boneFeatures = features & (MeshFeatures.Skinned | MeshFeatures.FourBones);
            DrawShadowMap(shadowMap, [invisibleTriangle with { Features = boneFeatures | MeshFeatures.Depth }]);
        }

        pictures.BindForCameras(window);
        if (features == MeshFeatures.Unlit)
        {
            // Meshes without light are transparent.
            gl.DepthMask(false);
            EnableBlending(changesAlpha: false);
        }

        DrawMeshes([invisibleTriangle with { Features = features }]);
    }

    /// <summary>Prepares the programs for the sky, for effects, and for the finished picture.</summary>
    private void WarmUpOtherPrograms(uint window)
    {
        pictures!.BindForCameras(window);
        gl.DepthMask(false);
        programs!.Sky.Use(scene);
        programs.CoverViewport();
        EnableBlending(changesAlpha: false);
        UseEffectProgram();
        effects!.DrawEmptyQuad();
        gl.Disable(EnableCap.DepthTest);
        gl.Disable(EnableCap.Blend);
        if (gl.IsSoftware && quality!.SimplifiesCrowds)
        {
            // With many figures, the picture is smaller, and another program enlarges it.
            pictures.Scale = 1 - CrowdShrinking;
            pictures.CopyToWindow(programs, window, bloomThreshold: 0);
            pictures.Scale = 1;
        }

        pictures.CopyToWindow(programs, window, bloomThreshold: 0);
    }
}
