using System.Diagnostics;
using Orvane.Desktop;

namespace Orvane.App;

/// <summary>
/// Shows and prints each second how much time and memory an average frame has needed. See the option --stats.
/// </summary>
internal sealed class StatsDisplay
{
    private const int MaxFramesPerSecond = 512;
    private const float SecondsBetweenUpdates = 1;

    // The frames since the last update.
    private readonly List<FrameCost> frames = new(MaxFramesPerSecond);
    private readonly Label label = new()
    {
        Anchor = Vector2.UnitY,
        Pivot = Vector2.UnitY,
        Align = Vector2.UnitY,
    };
    private float lastUpdate = Time.UnscaledNow;
    private TimeSpan processorTimeAtUpdate = Environment.CpuUsage.TotalTime;
    private bool wasUpdatedInLastFrame;

    public StatsDisplay()
    {
        var root = new SceneObject("stats");
        root.Add(new UiRoot { Depth = int.MaxValue });
        root.KeepAcrossScenes();
        label.Apply(Theme.Texts["namePlate"]);
        new SceneObject("text", root) { LocalPosition = new Vector3(8, -4, 0) }.Add(label);
    }

    /// <summary>Adds a frame to the average. Updates the text once a second.</summary>
    public void Count(FrameCost frame)
    {
        if (Time.Frame == 1)
        {
            var startTime = DateTime.Now - Process.GetCurrentProcess().StartTime;
            Console.WriteLine($"First frame after {startTime.TotalSeconds:F2} s");
        }

        // Updating this text allocates memory, which must not count as the game's.
        frames.Add(wasUpdatedInLastFrame ? frame with { Bytes = 0 } : frame);
        float seconds = Time.UnscaledNow - lastUpdate;
        wasUpdatedInLastFrame = seconds >= SecondsBetweenUpdates;
        if (!wasUpdatedInLastFrame)
            return;

        var processorTime = Environment.CpuUsage.TotalTime;
        double processorMilliseconds = (processorTime - processorTimeAtUpdate).TotalMilliseconds / frames.Count;
        label.Text =
            $"{frames.Count / seconds:F0} fps   "
            + $"own {Average(cost => cost.Game + cost.World + cost.Interface):F2} ms "
            + $"(game {Average(cost => cost.Game):F2}, 3D {Average(cost => cost.World):F2}, 2D "
            + $"{Average(cost => cost.Interface):F2})   "
            + $"driver {Average(cost => cost.Driver):F1} ms   showing {Average(cost => cost.Showing):F1} ms   "
            + "all cores "
            + $"{processorMilliseconds:F0} ms\n"
            + $"{frame.DrawCalls} draws   {frame.Triangles:N0} triangles   {frames.Average(cost => cost.Bytes):N0} "
            + "bytes a frame";
        Console.WriteLine($"{Scenes.Current}: {label.Text.Replace("\n", "   ")}");
        frames.Clear();
        lastUpdate = Time.UnscaledNow;
        processorTimeAtUpdate = processorTime;
    }

    /// <summary>Returns the average time of a part of the frames, in milliseconds.</summary>
    private double Average(Func<FrameCost, TimeSpan> part) => frames.Average(cost => part(cost).TotalMilliseconds);
}
