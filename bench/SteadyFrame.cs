using Orvane.Testing;

namespace Orvane.Bench;

/// <summary>
/// A whole frame of a busy world, which must stay under 2 ms, beside the bare arithmetic on as much data.
/// </summary>
public sealed class SteadyFrame : Topic
{
    private const float Seconds = 1f / 60;

    public override void Run()
    {
        using var client = new Client();
        BusyWorld.Build();
        double engine = Measure("2,000 objects, 300 hooks, 50 routines, 100 agents, 50 animators", () =>
            client.Frame(Seconds)
        );

        var clip = BusyWorld.Skeleton().Clips[0];
        var poses = new LocalTransform[BusyWorld.Animators * BusyWorld.Bones];
        var places = new Vector3[BusyWorld.Hooks + BusyWorld.Routines + BusyWorld.Agents];
        float time = 0;
        double bare = Measure("bare loop: the same poses sampled, the same points moved, no paths or contacts", () =>
        {
            time = (time + Seconds) % 1;
            for (int figure = 0; figure < BusyWorld.Animators; figure++)
                clip.Sample(time, poses.AsSpan(figure * BusyWorld.Bones, BusyWorld.Bones));
            foreach (ref var place in places.AsSpan())
                place += Vector3.UnitY * Seconds;
        });
        Report("engine to bare loop", $"{engine / bare, 9:F1} x");
    }
}
