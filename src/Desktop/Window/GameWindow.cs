using System.Diagnostics;
using Raylib_cs;

namespace Orvane.Desktop;

/// <summary>The native window: it runs a client's frames, draws them, and feeds the client what the player does.</summary>
public sealed class GameWindow : IDisposable
{
    /// <summary>Less is not worth sleeping for, in milliseconds.</summary>
    private const double LeastRest = 3;

    private const float LongestStep = 0.1f;
    private const float MonitorShare = 0.9f;
    private const int FrameRateUnseen = 30;

    private readonly Collector collector = new();
    private readonly Client client;
    private readonly TextShaper shaper = new();
    private readonly WorldRenderer world;
    private readonly InterfaceRenderer widgets;
    private readonly WindowInput input;
    private readonly ScreenKeeper keeper = new();
    private bool isUnshown;
    private TimeSpan beginning, showing;

    /// <summary>How many milliseconds before its time the last frame has begun.</summary>
    private double lead;

    /// <summary>Opens the window for the current client. Without a desktop or OpenGL it says so and ends the process.</summary>
    /// <param name="size">In pixels; none for the size that suits the monitor.</param>
    public GameWindow(string title, (int Width, int Height)? size = null, bool hidden = false)
    {
        client = Client.Current;
        Open(title, size, hidden);
        world = new WorldRenderer();
        widgets = new InterfaceRenderer(shaper, world);
        input = new WindowInput();
        Ui.Current.Metrics = shaper;
        Device.Current.Clipboard = new WindowClipboard();
        Time.LongestStep = LongestStep;
        Scenes.Loaded += WindowSystem.ReturnFreedMemory;
        FollowSize();
    }

    /// <summary>What the last frame cost.</summary>
    public FrameCost LastFrame { get; private set; }

    /// <summary>Runs when F12 goes down. A player's F12 does nothing.</summary>
    public Action? Inspected { get => input.Inspected; set => input.Inspected = value; }

    /// <summary>Runs frames until the player closes the window, the game quits, or <paramref name="goOn"/> says no after a frame.</summary>
    public void Run(Func<bool>? goOn = null)
    {
        using var speakers = new Speakers();
        (Sounds.Output, client.Draw) = (speakers, DrawNext);
        long last = Stopwatch.GetTimestamp();
        var timer = new FrameTimer(TimeProvider.System);
        while (!input.IsClosed && !client.WantsToQuit)
        {
            WaitForNextFrame(last);
            input.Poll();
            client.SetPaused(timer.Look());
            client.SetMinimised(Raylib.IsWindowMinimized());
            client.SetFocused(input.HasKeys);
            speakers.Follow();
            last = Stopwatch.GetTimestamp();
            RunFrame(timer.TakeSeconds());

            // The player may have set it.
            Time.DeviceNow = DateTime.Now;
            if (goOn?.Invoke() == false)
                break;
        }

        Show();
        (Sounds.Output, client.Draw) = (null, null);
    }

    /// <summary>Draws the client as it stands, in its screen's size, into a picture.</summary>
    public Snapshot Capture()
    {
        Ui.Layout();
        var target = Raylib.LoadRenderTexture(Screen.Width, Screen.Height);
        Raylib.BeginTextureMode(target);
        Begin();
        Draw();
        Raylib.EndTextureMode();
        var snapshot = Snapshot.Of(target.Texture);
        Raylib.UnloadRenderTexture(target);
        return snapshot;
    }

    public void Dispose()
    {
        Scenes.Loaded -= WindowSystem.ReturnFreedMemory;
        input.Dispose();
        widgets.Dispose();
        world.Dispose();
        Raylib.CloseWindow();
        Device.Current.Clipboard = new PrivateClipboard();
        Ui.Current.Metrics = new EstimatedTextMetrics();
        shaper.Dispose();
    }

    private static void Open(string title, (int Width, int Height)? size, bool hidden)
    {
        var flags = ConfigFlags.ResizableWindow | ConfigFlags.AlwaysRunWindow | ConfigFlags.VSyncHint;

        // Only there is a window measured in anything but pixels.
        flags |= OperatingSystem.IsMacOS() ? ConfigFlags.HighDpiWindow : 0;
        var (width, height) = size ?? ((int)Screen.DesignSize.X, (int)Screen.DesignSize.Y);
        WindowSystem.Open(width, height, title, hidden ? flags | ConfigFlags.HiddenWindow : flags);

        // Raylib keeps the flags of the process's earlier windows.
        if (!hidden && Raylib.IsWindowHidden())
            Raylib.ClearWindowState(ConfigFlags.HiddenWindow);
        Raylib.SetExitKey(KeyboardKey.Null);
        Raylib.SetWindowMinSize((int)Screen.DesignSize.X / 2, (int)Screen.DesignSize.Y / 2);
        if (size == null && !hidden && !OperatingSystem.IsMacOS())
            SuitMonitor();
    }

    private static void SuitMonitor()
    {
        int monitor = Raylib.GetCurrentMonitor();
        var room = new Vector2(Raylib.GetMonitorWidth(monitor), Raylib.GetMonitorHeight(monitor));
        var most = room * MonitorShare / Screen.DesignSize;
        float zoom = MathF.Min(Raylib.GetWindowScaleDPI().X, MathF.Min(most.X, most.Y));
        if (zoom <= 1)
            return;
        var size = Screen.DesignSize * zoom;
        var corner = Raylib.GetMonitorPosition(monitor) + (room - size) / 2;
        Raylib.SetWindowSize((int)size.X, (int)size.Y);
        Raylib.SetWindowPosition((int)corner.X, (int)corner.Y);
    }

    private static void FollowSize() => Screen.Resize(Raylib.GetRenderWidth(), Raylib.GetRenderHeight());

    // The monitor's beat paces most machines. This holds the others, and stays a little short so as not to miss a beat.
    private void WaitForNextFrame(long lastStart)
    {
        int rate = client.IsMinimised ? FrameRateUnseen : Time.TargetFrameRate;
        double spare = 1000.0 / Math.Max(1, rate) + lead - Stopwatch.GetElapsedTime(lastStart).TotalMilliseconds;
        lead = 0;
        if (rate <= 0 || spare < 1)
            return;

        // PERF: where painting fills the frame, the next one is better thought out meanwhile than waited for. A later one rests for it.
        if (isUnshown && spare - LastFrame.Showing.TotalMilliseconds < LeastRest)
        {
            lead = spare;
            return;
        }

        long start = Stopwatch.GetTimestamp();
        Show();
        spare -= Stopwatch.GetElapsedTime(start).TotalMilliseconds;
        if (spare >= 1)
            Thread.Sleep((int)spare);
    }

    private void RunFrame(float seconds)
    {
        long bytes = GC.GetAllocatedBytesForCurrentThread();
        long start = Stopwatch.GetTimestamp();
        var shownBefore = showing;

        // Some systems call a minimised window 0 pixels wide.
        if (!client.IsMinimised)
        {
            FollowSize();
            keeper.Follow();
        }

        LastFrame = default;
        client.Frame(seconds);
        collector.AfterFrame();
        input.ShowPointer(Ui.Current.PointerShape);
        input.HeedWriting(Ui.Current.Typing);

        // PERF: without a graphics card the other cores still paint now, so the next frame is thought out before this one is shown.
        if (isUnshown && !world.PaintBesides())
            Show();
        LastFrame = LastFrame with
        {
            Game = Stopwatch.GetElapsedTime(start) - LastFrame.World - LastFrame.Interface - LastFrame.Driver - (showing - shownBefore),
            Showing = showing,
            Bytes = GC.GetAllocatedBytesForCurrentThread() - bytes,
        };
        showing = TimeSpan.Zero;
    }

    private void Show()
    {
        if (!isUnshown)
            return;
        long start = Stopwatch.GetTimestamp();
        Raylib.SwapScreenBuffer();
        (isUnshown, showing) = (false, showing + Stopwatch.GetElapsedTime(start));
    }

    private void DrawNext()
    {
        // PERF: without a graphics card the frame before is still being painted.
        Begin();
        Show();
        Draw();
        isUnshown = true;
    }

    private void Begin()
    {
        long start = Stopwatch.GetTimestamp();
        world.Begin(Screen.Width, Screen.Height);
        beginning = Stopwatch.GetElapsedTime(start);
    }

    private void Draw()
    {
        long start = Stopwatch.GetTimestamp();
        if (!world.Draw(Screen.Width, Screen.Height))
        {
            var ink = Theme.Colours["ink"];
            Raylib.ClearBackground(new Color(ink.R, ink.G, ink.B));
        }

        world.DrawFigures(Screen.Width, Screen.Height);
        long between = Stopwatch.GetTimestamp();
        widgets.Draw();
        LastFrame = new FrameCost
        {
            World = world.OwnTime,
            Interface = Stopwatch.GetElapsedTime(between) - widgets.DriverTime,
            Driver = beginning + Stopwatch.GetElapsedTime(start, between) - world.OwnTime + widgets.DriverTime,
            DrawCalls = world.DrawCalls + widgets.DrawCalls,
            Triangles = world.Triangles,
        };
    }

    private sealed class WindowClipboard : IClipboard
    {
        public string Text { get => Raylib.GetClipboardText_() ?? ""; set => Raylib.SetClipboardText(value); }
    }
}

/// <summary>
/// Where one frame's time went. The first three are our own side. "Driver" is the time in OpenGL's calls, and "Showing" the wait for
/// the graphics card and the monitor.
/// </summary>
public readonly record struct FrameCost(
    TimeSpan Game, TimeSpan World, TimeSpan Interface, TimeSpan Driver, TimeSpan Showing, int DrawCalls, int Triangles, long Bytes);
