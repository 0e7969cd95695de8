namespace Orvane.Engine.Tests;

/// <summary>Records every component hook that is called, in a log of the current client.</summary>
public sealed class Probe : Component
{
    public static List<string> Diary => Client.State<List<string>>();

    public Action<string>? During { get; set; }

    /// <summary>Returns the hooks that were recorded since the last call.</summary>
    public static string Drain()
    {
        string written = string.Join(' ', Diary);
        Diary.Clear();
        return written;
    }

    public void Note(string what)
    {
        Diary.Add($"{Owner.Name}.{what}");
        During?.Invoke(what);
    }

    protected override void OnCreate() => Note("create");

    protected override void OnShown() => Note("shown");

    protected override void OnFirstFrame() => Note("first");

    protected override void OnFixedFrame() => Note("fixed");

    protected override void OnFrame() => Note("frame");

    protected override void OnLateFrame() => Note("late");

    protected override void OnHidden() => Note("hidden");

    protected override void OnDestroyed() => Note("destroyed");

    protected override void OnAppPause(bool paused) => Note(paused ? "pause" : "resume");
}
