using Orvane.Testing;

namespace Orvane.Bench;

/// <summary>
/// A frame of a scene with very many objects, which must take less than 2 ms. For comparison, a loop does only the
/// calculations that are unavoidable.
/// </summary>
public sealed class SteadyFrame : Topic
{
    private const float FrameSeconds = 1f / 60;

    /// <summary>Measures a frame of the engine, and a loop with the same poses and movements.</summary>
    public override void Run()
    {
        using var client = new Client();
        BusyWorld.Build();
        double engineMilliseconds = Measure("2,000 objects, 300 hooks, 50 routines, 100 agents, 50 animators", () =>
            client.Frame(FrameSeconds)
        );

        var clip = BusyWorld.Skeleton().Clips[0];
        var poses = new LocalTransform[BusyWorld.Animators * BusyWorld.Bones];
        var places = new Vector3[BusyWorld.Hooks + BusyWorld.Routines + BusyWorld.Agents];
        float time = 0;
        double loopMilliseconds = Measure(
            "bare loop: the same poses sampled, the same points moved, no paths or contacts",
            () =>
            {
                time = (time + FrameSeconds) % 1;
                for (int figure = 0; figure < BusyWorld.Animators; figure++)
                    clip.Sample(time, poses.AsSpan(figure * BusyWorld.Bones, BusyWorld.Bones));

                foreach (ref var place in places.AsSpan())
                    place += Vector3.UnitY * FrameSeconds;
            }
        );
        Report("engine to bare loop", $"{engineMilliseconds / loopMilliseconds, 9:F1} x");
    }
}
