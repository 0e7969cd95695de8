using System.Diagnostics;
using Silk.NET.OpenGL;
using Material = Orvane.Engine.Material;

namespace Orvane.Desktop;

// Drivers finish a shader only when it first draws, and for the very state it draws in. So each program draws a
// triangle without area here, into the pictures that the cameras will use.
public sealed partial class WorldRenderer
{
    private static readonly TimeSpan WarmUpTimePerFrame = TimeSpan.FromMilliseconds(60);

    // What nearly every place and fight needs. Rarer combinations wait for their first use.
    private static readonly MeshFeatures[] UsualMeshes =
    [
        MeshFeatures.Grainy,
        MeshFeatures.None,
        MeshFeatures.Skinned,
        MeshFeatures.Skinned | MeshFeatures.FourBones,
        MeshFeatures.Unlit,
        MeshFeatures.Skinned | MeshFeatures.Dissolve,
        MeshFeatures.Skinned | MeshFeatures.FourBones | MeshFeatures.Dissolve,
        MeshFeatures.Grainy | MeshFeatures.Parted,
        MeshFeatures.Parted,
    ];

    private readonly MeshDraw nothing = new()
    {
        Geometry = new Geometry([default], [0, 0, 0]),
        Material = new Material(),
    };
    private int warmedUp;

    private void WarmUp(uint window)
    {
        long start = Stopwatch.GetTimestamp();
        for (; warmedUp <= UsualMeshes.Length && Stopwatch.GetElapsedTime(start) < WarmUpTimePerFrame; warmedUp++)
        {
            gl.Enable(EnableCap.DepthTest);
            gl.DepthMask(true);
            gl.Disable(EnableCap.Blend);
            if (warmedUp < UsualMeshes.Length)
                WarmUpMesh(UsualMeshes[warmedUp], window);
            else
                WarmUpTheRest(window);
            gl.Disable(EnableCap.DepthTest);
        }
    }

    private void WarmUpMesh(MeshFeatures features, uint window)
    {
        if (chain!.ShadowMap is { } shadowMap)
        {
            DrawShadows(
                shadowMap,
                [
                    nothing with
                    {
                        Features = features & (MeshFeatures.Skinned | MeshFeatures.FourBones) | MeshFeatures.Depth,
                    },
                ]
            );
        }
        chain.BindForCameras(window);
        if (features == MeshFeatures.Unlit)
        {
            gl.DepthMask(false);
            BlendOver();
        }

        DrawMeshes([nothing with { Features = features }]);
    }

    private void WarmUpTheRest(uint window)
    {
        chain!.BindForCameras(window);
        gl.DepthMask(false);
        programs!.Sky.Use(scene);
        programs.CoverViewport();
        BlendOver();
        UseEffectProgram();
        effects!.DrawNothing();
        gl.Disable(EnableCap.DepthTest);
        gl.Disable(EnableCap.Blend);
        if (gl.IsSoftware && quality!.SparesCrowds)
        {
            // The first crowd is enlarged by a program of its own.
            chain.Share = 1 - SparedInCrowds;
            chain.Present(programs, window, bloomThreshold: 0);
            chain.Share = 1;
        }

        chain.Present(programs, window, bloomThreshold: 0);
    }
}
