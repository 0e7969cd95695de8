using System.Diagnostics;
using Orvane.Desktop;

namespace Orvane.App;

/// <summary>Once a second, shows and prints what an average frame has cost.</summary>
internal sealed class StatsDisplay
{
    private readonly List<FrameCost> frames = new(512);
    private readonly Label label = new() { Anchor = Vector2.UnitY, Pivot = Vector2.UnitY };
    private float since = Time.Running;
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
            Console.WriteLine($"First frame after {(DateTime.Now - Process.GetCurrentProcess().StartTime).TotalSeconds:F2} s");

        // The garbage of this display's own new text is not the game's.
        frames.Add(justChanged ? frame with { Bytes = 0 } : frame);
        justChanged = Time.Running - since >= 1;
        if (!justChanged)
            return;
        label.Text = $"{frames.Count / (Time.Running - since):F0} fps   game {Mean(cost => cost.Game):F2} ms   "
            + $"3D {Mean(cost => cost.World):F2} ms   "
            + $"2D {Mean(cost => cost.Interface):F2} ms   showing {Mean(cost => cost.Showing):F2} ms   "
            + $"{frame.DrawCalls} draws   {frame.Triangles:N0} triangles   {frames.Average(cost => cost.Bytes):N0} bytes a frame";
        Console.WriteLine($"{Scenes.Current}: {label.Text}");
        frames.Clear();
        since = Time.Running;
    }

    private double Mean(Func<FrameCost, TimeSpan> part) => frames.Average(cost => part(cost).TotalMilliseconds);
}
