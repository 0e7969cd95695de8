namespace Orvane.Engine.Tests;

/// <summary>Records the calls of its hooks as "object.hook", for example "door.shown".</summary>
public sealed class Probe : Component
{
    /// <summary>The recorded calls of all probes.</summary>
    public static List<string> Calls => Client.State<List<string>>();

    /// <summary>Runs during each hook, with the name of the hook.</summary>
    public Action<string>? OnHook { get; set; }

    /// <summary>Returns the calls that were recorded since the last time, separated by spaces.</summary>
    public static string TakeCalls()
    {
        string calls = string.Join(' ', Calls);
        Calls.Clear();
        return calls;
    }

    public void Record(string hook)
    {
        Calls.Add($"{Owner.Name}.{hook}");
        OnHook?.Invoke(hook);
    }

    protected override void OnCreate() => Record("created");

    protected override void OnShown() => Record("shown");

    protected override void OnFirstFrame() => Record("firstFrame");

    protected override void OnFixedFrame() => Record("fixedFrame");

    protected override void OnFrame() => Record("frame");

    protected override void OnLateFrame() => Record("lateFrame");

    protected override void OnHidden() => Record("hidden");

    protected override void OnDestroyed() => Record("destroyed");

    protected override void OnAppPause(bool paused) => Record(paused ? "paused" : "resumed");
}
