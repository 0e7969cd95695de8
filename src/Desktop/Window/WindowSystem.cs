using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Orvane.Desktop;

/// <summary>Opens and closes native windows. Explains to the player why no window can be opened.</summary>
public static unsafe class WindowSystem
{
    /// <summary>Exit code of the process if there is no desktop, or a library is missing.</summary>
    public const int Unavailable = 3;

    /// <summary>Environment variable of Linux that names the player's input method, such as "@im=nabi".</summary>
    internal const string InputMethodVariable = "XMODIFIERS";

    private const string ProgramName = "Orvane";
    private const string CLibrary = "libc.so.6";

    private const string NoDisplay =
        "Orvane finds no display to open its window on. For a picture without one, start it with \"xvfb-run -a\" and "
        + "the option \"--picture game.png\".";

    private const string NoOpenGl =
        "Orvane needs OpenGL 3.3, which this machine's graphics driver does not offer.\n"
        + "Update the driver, or on Linux install Mesa (libgl1).";

    private const string NoOpenSsl = "Orvane needs OpenSSL.\nInstall the package \"openssl\" of your system.";

    /// <summary>
    /// The reason why no window can be opened, or null. Only finds reasons that are known without opening a window.
    /// </summary>
    public static string? UnavailableReason
    {
        get
        {
            if (!OperatingSystem.IsLinux())
                return null;

            bool hasDisplay = IsVariableSet("DISPLAY") || IsVariableSet("WAYLAND_DISPLAY");
            if (!hasDisplay)
                return NoDisplay;

            bool hasOpenSsl = HasLibrary("libssl.so.3") || HasLibrary("libssl.so.1.1");
            return hasOpenSsl ? null : NoOpenSsl;
        }
    }

    /// <summary>
    /// Prints why no window can be opened. Players who have started the game with a double click see no console, so
    /// they get a message box.
    /// </summary>
    public static void Explain(string reason)
    {
        Console.Error.WriteLine(reason);

        // A double click passes no options. Automatic runs have some, and nobody would close the box there.
        if (Environment.GetCommandLineArgs().Length == 1)
            SDL_ShowSimpleMessageBox(SDL_MessageBoxFlags.SDL_MESSAGEBOX_ERROR, ProgramName, reason, window: null);
    }

    private static bool IsVariableSet(string name) => !string.IsNullOrEmpty(Environment.GetEnvironmentVariable(name));

    private static bool HasLibrary(string name) => NativeLibrary.TryLoad(name, out _);

    /// <summary>
    /// Opens a window with an OpenGL context. If that is not possible, prints the reason and ends the process.
    /// </summary>
    internal static SDL_Window* Open(int width, int height, string title, SDL_WindowFlags flags)
    {
        if (OperatingSystem.IsLinux())
            PrepareLinux();
        SetHints();
        InitializeVideo();
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MINOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_PROFILE_MASK, (int)SDL_GLProfile.SDL_GL_CONTEXT_PROFILE_CORE);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_DEPTH_SIZE, 24);
        var window = SDL_CreateWindow(title, width, height, flags | SDL_WindowFlags.SDL_WINDOW_OPENGL);
        if (window == null || SDL_GL_CreateContext(window) == null)
            ExitWithMessage(NoOpenGl);
        SDL_GL_SetSwapInterval(1);
        SDL_StopTextInput(window);
        return window;
    }

    internal static void Close(SDL_Window* window)
    {
        SDL_GL_DestroyContext(SDL_GL_GetCurrentContext());
        SDL_DestroyWindow(window);

        // If sound is still on, its device does not respond, and SDL_Quit would wait for it for ever.
        if (SDL_WasInit(SDL_InitFlags.SDL_INIT_AUDIO) == 0)
            SDL_Quit();
    }

    /// <summary>
    /// Returns memory to the system that <see cref="KeepFreedMemory"/> has kept, which is about 50 MB after a few
    /// scenes. This takes some milliseconds. Nobody notices them while a scene is loaded.
    /// </summary>
    internal static void ReturnFreedMemory()
    {
        if (
            OperatingSystem.IsLinux()
            && NativeLibrary.TryLoad(CLibrary, out nint library)
            && NativeLibrary.TryGetExport(library, "malloc_trim", out nint trim)
        )
        {
            ((delegate* unmanaged<nint, int>)trim)(0);
        }
    }

    /// <summary>
    /// Changes settings of Linux before SDL starts, so that the game is fast and prints no unnecessary messages.
    /// </summary>
    private static void PrepareLinux()
    {
        KeepFreedMemory();

        // Otherwise the sound server prints many lines if there is no sound device.
        _ = setenv("PIPEWIRE_DEBUG", "0", replaces: 0);

        // SDL needs the address of the desktop's message bus. If it is not set, SDL starts a new bus and waits for its
        // address. This can take until the game's service ends, because the service keeps the same pipe open.
        string? runtimeFolder = Environment.GetEnvironmentVariable("XDG_RUNTIME_DIR");
        _ = setenv("DBUS_SESSION_BUS_ADDRESS", $"unix:path={runtimeFolder}/bus", replaces: 0);

        // X11 is preferred, because a window of Wayland does not notice that it was minimised. Desktops with Wayland
        // also have X11.
        SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "x11,wayland");

        // Otherwise some desktops turn off their shadows and transparency while the game runs.
        SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    }

    /// <summary>Sets options of SDL. This must be done before SDL starts.</summary>
    private static void SetHints()
    {
        // The desktop groups the game's windows by this name, and shows it in its volume control.
        SDL_SetAppMetadata(ProgramName, appversion: null, ProgramName);

        // EndSignals handles the signals of the system.
        SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
        SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");

        // Otherwise, a click into the game does nothing if another window had the focus until then.
        SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");

        // Without these hints, SDL reports each touch as a mouse click, too, and each click as a touch.
        SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
        SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
        SDL_SetHint(SDL_HINT_PEN_TOUCH_EVENTS, "0");

        // The game itself shows unfinished text of an input method.
        SDL_SetHint(SDL_HINT_IME_IMPLEMENTED_UI, "composition");
    }

    /// <summary>
    /// Starts SDL. With X11, SDL must not connect to the player's input method, because <see cref="X11InputMethod"/>
    /// does. SDL still combines accents and letters.
    /// </summary>
    private static void InitializeVideo()
    {
        string? inputMethod = Environment.GetEnvironmentVariable(InputMethodVariable);
        if (OperatingSystem.IsLinux())
            _ = setenv(InputMethodVariable, "@im=none", replaces: 1);
        if (!SDL_Init(SDL_InitFlags.SDL_INIT_VIDEO))
            ExitWithMessage(NoDisplay);
        SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_GAMEPAD);
        if (SDL_GetCurrentVideoDriver() == "x11")
            Xlib.IgnoreErrors();
        if (!OperatingSystem.IsLinux())
            return;
        if (inputMethod == null)
            _ = unsetenv(InputMethodVariable);
        else
            _ = setenv(InputMethodVariable, inputMethod, replaces: 1);
    }

    private static void ExitWithMessage(string message)
    {
        Explain($"{message}\n{SDL_GetError()}");
        Environment.Exit(Unavailable);
    }

    /// <summary>Makes the C library keep memory that was freed, instead of returning it to the system.</summary>
    // PERF: Without a graphics card, the driver allocates and frees large blocks of memory in every frame. It is up to
    // three times faster if the C library keeps these blocks instead of returning them to the system.
    private static void KeepFreedMemory()
    {
        const int trimThreshold = -1;
        const int topPad = -2;
        const int mapThreshold = -3;
        const int megabyte = 1 << 20;
        if (
            !NativeLibrary.TryLoad(CLibrary, out nint library)
            || !NativeLibrary.TryGetExport(library, "mallopt", out nint export)
        )
        {
            return;
        }

        var setOption = (delegate* unmanaged<int, int, int>)export;
        setOption(mapThreshold, 32 * megabyte);
        setOption(trimThreshold, 512 * megabyte);
        setOption(topPad, 64 * megabyte);
    }

    [DllImport(CLibrary)]
    private static extern int setenv(string name, string value, int replaces);

    [DllImport(CLibrary)]
    private static extern int unsetenv(string name);
}
