using System.Diagnostics;
using SDL;
using Silk.NET.OpenGL;
using static SDL.SDL3;

namespace Orvane.Desktop;

/// <summary>
/// The native window: it runs a client's frames, draws them, and feeds the client what the player does.
/// </summary>
public sealed unsafe class GameWindow : IDisposable
{
    /// <summary>Less is not worth sleeping for, in milliseconds.</summary>
    private const double LeastRest = 3;

    private const float LongestStep = 0.1f;
    private const int FrameRateUnseen = 30;

    private readonly GarbageCollector collector = new();
    private readonly Client client;
    private readonly SDL_Window* window;
    private readonly TextShaper shaper = new();
    private readonly WorldRenderer world;
    private readonly InterfaceRenderer widgets;
    private readonly WindowInput input;
    private bool isUnshown;
    private TimeSpan beginning,
        showing;

    /// <summary>How many milliseconds before its time the last frame has begun.</summary>
    private double lead;

    /// <summary>
    /// Opens the window for the current client. Without a desktop or OpenGL it says so and ends the process.
    /// </summary>
    /// <param name="size">In pixels; none for the size that suits the monitor.</param>
    public GameWindow(string title, (int Width, int Height)? size = null, bool hidden = false)
    {
        client = Client.Current;
        window = Open(title, size, hidden);
        world = new WorldRenderer();
        widgets = new InterfaceRenderer(shaper, world);
        input = new WindowInput(window);
        Ui.Current.Metrics = shaper;
        Device.Current.Clipboard = new WindowClipboard();
        Time.LongestStep = LongestStep;
        Scenes.Loaded += WindowSystem.ReturnFreedMemory;
        FollowSize();
    }

    /// <summary>What the last frame cost.</summary>
    public FrameCost LastFrame { get; private set; }

    /// <summary>Runs when F12 goes down. A player's F12 does nothing.</summary>
    public Action? Inspected
    {
        get => input.Inspected;
        set => input.Inspected = value;
    }

    /// <summary>Runs frames until the player closes the window, the game quits, or <paramref name="goOn"/> says no
    /// after a frame.</summary>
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
            client.SetMinimised(Has(SDL_WindowFlags.SDL_WINDOW_MINIMIZED));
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
    public Screenshot Capture()
    {
        Ui.Layout();
        using var target = RenderTarget.Color(world.Gl, Screen.Width, Screen.Height, withDepth: true);
        target.Bind();
        Begin();
        Draw();
        var snapshot = Screenshot.Of(world.Gl, Screen.Width, Screen.Height);
        world.Gl.BindFramebuffer(0);
        return snapshot;
    }

    public void Dispose()
    {
        Scenes.Loaded -= WindowSystem.ReturnFreedMemory;
        input.Dispose();
        widgets.Dispose();
        world.Dispose();
        WindowSystem.Close(window);
        Device.Current.Clipboard = new PrivateClipboard();
        Ui.Current.Metrics = new EstimatedTextMetrics();
        shaper.Dispose();
    }

    private static SDL_Window* Open(string title, (int Width, int Height)? size, bool hidden)
    {
        var flags = SDL_WindowFlags.SDL_WINDOW_RESIZABLE | SDL_WindowFlags.SDL_WINDOW_HIGH_PIXEL_DENSITY;
        var (width, height) = size ?? ((int)Screen.DesignSize.X, (int)Screen.DesignSize.Y);
        var window = WindowSystem.Open(
            width,
            height,
            title,
            hidden ? flags | SDL_WindowFlags.SDL_WINDOW_HIDDEN : flags
        );
        SDL_SetWindowMinimumSize(window, (int)Screen.DesignSize.X / 2, (int)Screen.DesignSize.Y / 2);
        if (size == null && !hidden)
            WindowPlace.Suit(window);
        return window;
    }

    private void FollowSize()
    {
        int width,
            height;
        SDL_GetWindowSizeInPixels(window, &width, &height);
        Screen.Resize(width, height);
    }

    private bool Has(SDL_WindowFlags flag) => (SDL_GetWindowFlags(window) & flag) != 0;

    private void HeedScreenSaver()
    {
        bool keepsAwake = Device.Current.KeepScreenAwake && !client.IsMinimised;
        if (keepsAwake == SDL_ScreenSaverEnabled())
            _ = keepsAwake ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
    }

    // The monitor's beat paces most machines. This holds the others, and stays a little short so as not to miss a beat.
    private void WaitForNextFrame(long lastStart)
    {
        int rate = client.IsMinimised ? FrameRateUnseen : Time.TargetFrameRate;
        double spare = 1000.0 / Math.Max(1, rate) + lead - Stopwatch.GetElapsedTime(lastStart).TotalMilliseconds;
        lead = 0;
        if (rate <= 0 || spare < 1)
            return;

        // PERF: where painting fills the frame, the next one is better thought out meanwhile than waited for. A later
        // one rests for it.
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
            FollowSize();
        HeedScreenSaver();
        LastFrame = default;
        client.Frame(seconds);
        collector.AfterFrame();
        input.ShowPointer(Ui.Current.PointerShape);
        input.HeedWriting(Ui.Current.Typing);

        // PERF: without a graphics card the other cores still paint now, so the next frame is thought out before this
        // one is shown.
        if (isUnshown && !world.PaintBesides())
            Show();
        LastFrame = LastFrame with
        {
            Game =
                Stopwatch.GetElapsedTime(start)
                - LastFrame.World
                - LastFrame.Interface
                - LastFrame.Driver
                - (showing - shownBefore),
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
        SDL_GL_SwapWindow(window);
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
            world.Gl.ClearColor(ink.R, ink.G, ink.B, 1);
            world.Gl.Clear(ClearBufferMask.ColorBufferBit | ClearBufferMask.DepthBufferBit);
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
        public string Text
        {
            get => SDL_GetClipboardText() ?? "";
            set => SDL_SetClipboardText(value);
        }
    }
}

/// <summary>
/// Where one frame's time went. The first three are our own side. "Driver" is the time in OpenGL's calls, and "Showing"
/// the wait for the graphics card and the monitor.
/// </summary>
public readonly record struct FrameCost(
    TimeSpan Game,
    TimeSpan World,
    TimeSpan Interface,
    TimeSpan Driver,
    TimeSpan Showing,
    int DrawCalls,
    int Triangles,
    long Bytes
);
