using System.Diagnostics;
using SDL;
using Silk.NET.OpenGL;
using static SDL.SDL3;

namespace Orvane.Desktop;

/// <summary>
/// The window of the game. It runs the client's frames, draws them, and passes on the player's input.
/// </summary>
public sealed unsafe class GameWindow : IDisposable
{
    /// <summary>Shorter waiting times, in milliseconds, are used for the next frame instead.</summary>
    private const double MinWaitMilliseconds = 3;

    private const float MaxSecondsPerFrame = 0.1f;
    private const int MinimisedFrameRate = 30;

    private readonly GarbageCollector collector = new();
    private readonly Client client;
    private readonly SDL_Window* window;
    private readonly TextShaper shaper = new();
    private readonly WorldRenderer world;
    private readonly InterfaceRenderer widgets;
    private readonly WindowInput input;

    /// <summary>True if a frame has been drawn, but is not visible in the window yet.</summary>
    private bool isFrameWaiting;

    /// <summary>Time that <see cref="BeginDrawing"/> needed in this frame.</summary>
    private TimeSpan beginTime;

    /// <summary>Time spent on making drawn frames visible since the last frame was measured.</summary>
    private TimeSpan presentTime;

    /// <summary>Milliseconds by which the last frame began too early. The next one waits for them, too.</summary>
    private double earlyMilliseconds;

    /// <summary>
    /// Opens the window for the current client. If there is no desktop or no OpenGL, prints a message and ends the
    /// process.
    /// </summary>
    /// <param name="size">Size in pixels, or null for a size that suits the monitor.</param>
    public GameWindow(string title, (int Width, int Height)? size = null, bool hidden = false)
    {
        client = Client.Current;
        window = Open(title, size, hidden);
        world = new WorldRenderer();
        widgets = new InterfaceRenderer(shaper, world);
        input = new WindowInput(window);
        Ui.Current.Metrics = shaper;
        Device.Current.Clipboard = new WindowClipboard();
        Time.LongestStep = MaxSecondsPerFrame;
        Scenes.Loaded += WindowSystem.ReturnFreedMemory;
        UpdateScreenSize();
    }

    /// <summary>What the last frame cost.</summary>
    public FrameCost LastFrame { get; private set; }

    /// <summary>Called when the player presses F12. Null in the normal game, where F12 does nothing.</summary>
    public Action? Inspected
    {
        get => input.Inspected;
        set => input.Inspected = value;
    }

    /// <summary>Runs frames until the player closes the window or the game quits.</summary>
    /// <param name="shouldContinue">Called after each frame. Returns false to stop.</param>
    public void Run(Func<bool>? shouldContinue = null)
    {
        using var speakers = new Speakers();
        Sounds.Output = speakers;
        client.Draw = DrawFrame;
        long frameStart = Stopwatch.GetTimestamp();
        var timer = new FrameTimer(TimeProvider.System);
        while (!input.IsClosed && !client.WantsToQuit)
        {
            WaitForNextFrame(frameStart);
            input.Poll();

            // After the computer was asleep, the client is paused for one frame, so that the game notices it.
            bool wasAsleep = timer.Update();
            client.SetPaused(wasAsleep);
            client.SetMinimised(HasFlag(SDL_WindowFlags.SDL_WINDOW_MINIMIZED));
            client.SetFocused(input.CanReceiveInput);
            speakers.UpdateVolume();
            frameStart = Stopwatch.GetTimestamp();
            RunFrame(timer.TakeSeconds());

            // Updated in every frame, because the player may have changed the computer's clock.
            Time.DeviceNow = DateTime.Now;
            if (shouldContinue != null && !shouldContinue())
                break;
        }

        PresentWaitingFrame();
        Sounds.Output = null;
        client.Draw = null;
    }

    /// <summary>Draws the current state of the client into a picture of the window's size.</summary>
    public Screenshot Capture()
    {
        Ui.Layout();
        using var target = RenderTarget.Color(world.Gl, Screen.Width, Screen.Height, withDepth: true);
        target.Bind();
        BeginDrawing();
        DrawWorldAndWidgets();
        var screenshot = Screenshot.OfFramebuffer(world.Gl, Screen.Width, Screen.Height);
        world.Gl.BindFramebuffer(0);
        return screenshot;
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

    /// <summary>
    /// Opens the native window. It can be shrunk to half the size for which the interface is designed.
    /// </summary>
    private static SDL_Window* Open(string title, (int Width, int Height)? size, bool hidden)
    {
        int designWidth = (int)Screen.DesignSize.X;
        int designHeight = (int)Screen.DesignSize.Y;
        var (width, height) = size ?? (designWidth, designHeight);
        var flags = SDL_WindowFlags.SDL_WINDOW_RESIZABLE | SDL_WindowFlags.SDL_WINDOW_HIGH_PIXEL_DENSITY;
        if (hidden)
            flags |= SDL_WindowFlags.SDL_WINDOW_HIDDEN;

        var window = WindowSystem.Open(width, height, title, flags);
        SDL_SetWindowMinimumSize(window, designWidth / 2, designHeight / 2);
        if (size == null && !hidden)
            WindowPlacement.FitToMonitor(window);
        return window;
    }

    private void UpdateScreenSize()
    {
        int width,
            height;
        SDL_GetWindowSizeInPixels(window, &width, &height);
        Screen.Resize(width, height);
    }

    private bool HasFlag(SDL_WindowFlags flag) => (SDL_GetWindowFlags(window) & flag) != 0;

    /// <summary>Turns the screen saver off while the game asks for that, for example in a fight.</summary>
    private void UpdateScreenSaver()
    {
        bool isAllowed = !Device.Current.KeepScreenAwake || client.IsMinimised;
        if (isAllowed == SDL_ScreenSaverEnabled())
            return;
        if (isAllowed)
            SDL_EnableScreenSaver();
        else
            SDL_DisableScreenSaver();
    }

    /// <summary>
    /// Waits so that the game does not run more frames per second than it wants. On most computers the monitor already
    /// limits the frame rate. The waiting time is therefore rounded down, so that the game is not late for the monitor.
    /// </summary>
    private void WaitForNextFrame(long lastFrameStart)
    {
        int frameRate = client.IsMinimised ? MinimisedFrameRate : Time.TargetFrameRate;
        double frameMilliseconds = 1000.0 / Math.Max(1, frameRate) + earlyMilliseconds;
        double waitMilliseconds = frameMilliseconds - Stopwatch.GetElapsedTime(lastFrameStart).TotalMilliseconds;
        earlyMilliseconds = 0;
        if (frameRate <= 0 || waitMilliseconds < 1)
            return;

        // PERF: Without a graphics card, other cores are still painting the last frame. If hardly any time would be
        // left after that, the next frame begins at once, and a later one waits longer.
        double freeMilliseconds = waitMilliseconds - LastFrame.Showing.TotalMilliseconds;
        if (isFrameWaiting && freeMilliseconds < MinWaitMilliseconds)
        {
            earlyMilliseconds = waitMilliseconds;
            return;
        }

        long start = Stopwatch.GetTimestamp();
        PresentWaitingFrame();
        waitMilliseconds -= Stopwatch.GetElapsedTime(start).TotalMilliseconds;
        if (waitMilliseconds >= 1)
            Thread.Sleep((int)waitMilliseconds);
    }

    /// <summary>Runs one frame of the client and measures what it costs.</summary>
    /// <param name="seconds">Real time since the last frame.</param>
    private void RunFrame(float seconds)
    {
        long allocatedBefore = GC.GetAllocatedBytesForCurrentThread();
        long start = Stopwatch.GetTimestamp();
        var presentTimeBefore = presentTime;

        // Some systems report a width of 0 for a minimised window.
        if (!client.IsMinimised)
            UpdateScreenSize();
        UpdateScreenSaver();

        // The client calls DrawFrame, which sets LastFrame. A paused or minimised game draws nothing.
        LastFrame = default;
        client.Frame(seconds);
        collector.AfterFrame();
        input.ShowPointer(Ui.Current.PointerShape);
        input.UpdateTextInput(Ui.Current.Typing);

        // PERF: Without a graphics card, other cores now paint the frame. It is presented later, so that the client can
        // run the next frame in the meantime.
        if (isFrameWaiting && !world.StartPaintingOnOtherCores())
            PresentWaitingFrame();

        var drawingTime = LastFrame.World + LastFrame.Interface + LastFrame.Driver;
        var ownPresentTime = presentTime - presentTimeBefore;
        LastFrame = LastFrame with
        {
            Game = Stopwatch.GetElapsedTime(start) - drawingTime - ownPresentTime,
            Showing = presentTime,
            Bytes = GC.GetAllocatedBytesForCurrentThread() - allocatedBefore,
        };
        presentTime = TimeSpan.Zero;
    }

    /// <summary>Makes the last drawn frame visible in the window, if it is not visible yet.</summary>
    private void PresentWaitingFrame()
    {
        if (!isFrameWaiting)
            return;
        long start = Stopwatch.GetTimestamp();
        SDL_GL_SwapWindow(window);
        isFrameWaiting = false;
        presentTime += Stopwatch.GetElapsedTime(start);
    }

    /// <summary>Draws a frame. The client calls this at the end of each frame.</summary>
    private void DrawFrame()
    {
        // PERF: Without a graphics card, the last frame may still be painted. Drawing can begin before it is finished.
        BeginDrawing();
        PresentWaitingFrame();
        DrawWorldAndWidgets();
        isFrameWaiting = true;
    }

    private void BeginDrawing()
    {
        long start = Stopwatch.GetTimestamp();
        world.Begin(Screen.Width, Screen.Height);
        beginTime = Stopwatch.GetElapsedTime(start);
    }

    /// <summary>Draws the 3D scene and then the widgets over it, and measures both.</summary>
    private void DrawWorldAndWidgets()
    {
        long start = Stopwatch.GetTimestamp();
        if (!world.Draw(Screen.Width, Screen.Height))
        {
            var background = Theme.Colours["ink"];
            world.Gl.ClearColor(background.R, background.G, background.B, 1);
            world.Gl.Clear(ClearBufferMask.ColorBufferBit | ClearBufferMask.DepthBufferBit);
        }

        world.DrawFigures(Screen.Width, Screen.Height);
        var worldTime = beginTime + Stopwatch.GetElapsedTime(start);
        long interfaceStart = Stopwatch.GetTimestamp();
        widgets.Draw();
        var interfaceTime = Stopwatch.GetElapsedTime(interfaceStart);
        LastFrame = new FrameCost
        {
            World = world.OwnTime,
            Interface = interfaceTime - widgets.DriverTime,
            Driver = worldTime - world.OwnTime + widgets.DriverTime,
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

/// <summary>How long each part of a frame took, and what it drew.</summary>
/// <param name="Game">The client's own code: rules, physics, animation and layout.</param>
/// <param name="World">Preparing the 3D scene.</param>
/// <param name="Interface">Preparing the widgets.</param>
/// <param name="Driver">Calls of OpenGL.</param>
/// <param name="Showing">Waiting for the graphics card and the monitor.</param>
/// <param name="Bytes">Memory that the frame allocated.</param>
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
