using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Orvane.Desktop;

/// <summary>Opens the native window, and explains it where that can't be done.</summary>
public static unsafe class WindowSystem
{
    /// <summary>The exit code when there is no desktop or no OpenGL 3.3.</summary>
    public const int Unavailable = 3;

    internal const string InputMethodChoice = "XMODIFIERS";

    private const string Name = "Orvane";

    private const string NoDisplay =
        "Orvane finds no display to open its window on; for a picture without one, run: xvfb-run -a ./play --picture "
        + "game.png";

    private const string NoOpenGl =
        "Orvane needs OpenGL 3.3, which this machine's graphics driver does not offer: "
        + "update the driver, or on Linux install Mesa (libgl1-mesa-dri).";

    /// <summary>Why no window can be opened, as far as that is known without trying.</summary>
    public static string? UnavailableReason =>
        OperatingSystem.IsLinux() && !Array.Exists(["DISPLAY", "WAYLAND_DISPLAY"], IsSet) ? NoDisplay : null;

    private static bool IsSet(string variable) => !string.IsNullOrEmpty(Environment.GetEnvironmentVariable(variable));

    internal static SDL_Window* Open(int width, int height, string title, SDL_WindowFlags flags)
    {
        if (OperatingSystem.IsLinux())
        {
            KeepFreedMemory();

            // Or it would fill the terminal of a player without a sound device.
            _ = setenv("PIPEWIRE_DEBUG", "0", 0);

            // Where the desktop has no message bus SDL would start one, and wait for its address until the service
            // ends, which may have inherited the pipe.
            string? ownFolder = Environment.GetEnvironmentVariable("XDG_RUNTIME_DIR");
            _ = setenv("DBUS_SESSION_BUS_ADDRESS", $"unix:path={ownFolder}/bus", 0);

            // Every desktop has the first, if only beside the other, whose windows never learn that they were
            // minimised.
            SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "x11,wayland");

            // Or some desktops would lose their shadows and transparency for as long as the game runs.
            SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
        }

        // By this name the desktop groups the game's windows, and its mixer lists the game's sound.
        SDL_SetAppMetadata(Name, null, Name);
        SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
        SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
        SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
        SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
        SDL_SetHint(SDL_HINT_PEN_TOUCH_EVENTS, "0");
        SDL_SetHint(SDL_HINT_IME_IMPLEMENTED_UI, "composition");

        // Under X11 the game asks the player's input method itself. Letters with accents are still the window's.
        string? choice = Environment.GetEnvironmentVariable(InputMethodChoice);
        if (OperatingSystem.IsLinux())
            _ = setenv(InputMethodChoice, "@im=none", 1);
        if (!SDL_Init(SDL_InitFlags.SDL_INIT_VIDEO))
            End(NoDisplay);
        SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_GAMEPAD);
        if (SDL_GetCurrentVideoDriver() == "x11")
            X11InputContext.ForgiveErrors();
        if (OperatingSystem.IsLinux())
            _ = choice == null ? unsetenv(InputMethodChoice) : setenv(InputMethodChoice, choice, 1);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MINOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_PROFILE_MASK, (int)SDL_GLProfile.SDL_GL_CONTEXT_PROFILE_CORE);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_DEPTH_SIZE, 24);
        var window = SDL_CreateWindow(title, width, height, flags | SDL_WindowFlags.SDL_WINDOW_OPENGL);
        if (window == null || SDL_GL_CreateContext(window) == null)
            End(NoOpenGl);
        SDL_GL_SetSwapInterval(1);
        SDL_StopTextInput(window);
        return window;
    }

    internal static void Close(SDL_Window* window)
    {
        SDL_GL_DestroyContext(SDL_GL_GetCurrentContext());
        SDL_DestroyWindow(window);

        // It would wait for a sound device that hangs.
        if (SDL_WasInit(SDL_InitFlags.SDL_INIT_AUDIO) == 0)
            SDL_Quit();
    }

    private static void End(string sentence)
    {
        Console.Error.WriteLine(sentence);
        Console.Error.WriteLine(SDL_GetError());
        Environment.Exit(Unavailable);
    }

    // PERF: a software renderer frees and takes back large blocks in every frame, and is up to three times faster if
    // the C library keeps them.
    private static void KeepFreedMemory()
    {
        const int trimThreshold = -1,
            topPad = -2,
            mapThreshold = -3;
        if (
            !NativeLibrary.TryLoad("libc.so.6", out nint library)
            || !NativeLibrary.TryGetExport(library, "mallopt", out nint export)
        )
        {
            return;
        }
        var tune = (delegate* unmanaged<int, int, int>)export;
        tune(mapThreshold, 32 << 20);
        tune(trimThreshold, 512 << 20);
        tune(topPad, 64 << 20);
    }

    /// <summary>
    /// Gives back what it has kept, some 50 MB after a few scenes. It takes milliseconds, which are not noticed as a
    /// scene begins.
    /// </summary>
    internal static void ReturnFreedMemory()
    {
        if (
            OperatingSystem.IsLinux()
            && NativeLibrary.TryLoad("libc.so.6", out nint library)
            && NativeLibrary.TryGetExport(library, "malloc_trim", out nint export)
        )
        {
            ((delegate* unmanaged<nint, int>)export)(0);
        }
    }

    [DllImport("libc.so.6")]
    private static extern int setenv(string name, string value, int replaces);

    [DllImport("libc.so.6")]
    private static extern int unsetenv(string name);
}
