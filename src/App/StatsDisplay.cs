using System.Diagnostics;
using Orvane.Desktop;

namespace Orvane.App;

/// <summary>Once a second, shows and prints what an average frame has cost.</summary>
internal sealed class StatsDisplay
{
    private readonly List<FrameCost> frames = new(512);
    private readonly Label label = new()
    {
        Anchor = Vector2.UnitY,
        Pivot = Vector2.UnitY,
        Align = Vector2.UnitY,
    };
    private float since = Time.UnscaledNow;
    private TimeSpan processorBefore = Environment.CpuUsage.TotalTime;
    private bool justChanged;

    public StatsDisplay()
    {
        var root = new SceneObject("stats");
        root.Add(new UiRoot { Depth = int.MaxValue });
        root.KeepAcrossScenes();
        label.Apply(Theme.Texts["namePlate"]);
        new SceneObject("text", root) { LocalPosition = new Vector3(8, -4, 0) }.Add(label);
    }

    public void Count(FrameCost frame)
    {
        if (Time.Frame == 1)
        {
            Console.WriteLine(
                $"First frame after {(DateTime.Now - Process.GetCurrentProcess().StartTime).TotalSeconds:F2} s"
            );
        }

        // The garbage of this display's own new text is not the game's.
        frames.Add(justChanged ? frame with { Bytes = 0 } : frame);
        justChanged = Time.UnscaledNow - since >= 1;
        if (!justChanged)
            return;
        double processor = (Environment.CpuUsage.TotalTime - processorBefore).TotalMilliseconds / frames.Count;
        label.Text =
            $"{frames.Count / (Time.UnscaledNow - since):F0} fps   "
            + $"own {Mean(cost => cost.Game + cost.World + cost.Interface):F2} ms "
            + $"(game {Mean(cost => cost.Game):F2}, 3D {Mean(cost => cost.World):F2}, 2D "
            + $"{Mean(cost => cost.Interface):F2})   "
            + $"driver {Mean(cost => cost.Driver):F1} ms   showing {Mean(cost => cost.Showing):F1} ms   all cores "
            + $"{processor:F0} ms\n"
            + $"{frame.DrawCalls} draws   {frame.Triangles:N0} triangles   {frames.Average(cost => cost.Bytes):N0} "
            + "bytes a frame";
        Console.WriteLine($"{Scenes.Current}: {label.Text.Replace("\n", "   ")}");
        frames.Clear();
        (since, processorBefore) = (Time.UnscaledNow, Environment.CpuUsage.TotalTime);
    }

    private double Mean(Func<FrameCost, TimeSpan> part) => frames.Average(cost => part(cost).TotalMilliseconds);
}
