using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Raylib_cs;

namespace Orvane.Desktop;

/// <summary>Opens the native window, and explains it where that can't be done.</summary>
public static unsafe class WindowSystem
{
    /// <summary>The exit code when there is no desktop or no OpenGL 3.3.</summary>
    public const int Unavailable = 3;

    internal const string InputMethodChoice = "XMODIFIERS";

    private const string NoDisplay =
        "Orvane finds no display to open its window on; for a picture without one, run: xvfb-run -a ./play --picture game.png";

    private const string NoOpenGl =
        "Orvane needs OpenGL 3.3, which this machine's graphics driver does not offer: "
        + "update the driver, or on Linux install Mesa (libgl1-mesa-dri).";

    /// <summary>Why no window can be opened, as far as that is known without trying.</summary>
    public static string? Obstacle =>
        OperatingSystem.IsLinux() && string.IsNullOrEmpty(Environment.GetEnvironmentVariable("DISPLAY")) ? NoDisplay : null;

    internal static void Open(int width, int height, string title, ConfigFlags flags)
    {
        if (OperatingSystem.IsLinux())
        {
            KeepFreedMemory();
            HaveDriverWorkBesides();
        }

        // The game asks the player's input method itself. Letters with accents are still the window's.
        string? choice = Environment.GetEnvironmentVariable(InputMethodChoice);
        if (OperatingSystem.IsLinux())
            _ = setenv(InputMethodChoice, "@im=none", 1);

        // Raylib reports such a failure and then crashes, so the report is the only chance to end in order.
        Raylib.SetTraceLogLevel(TraceLogLevel.Warning);
        Raylib.SetTraceLogCallback(&EndOnFailure);
        Raylib.SetConfigFlags(flags);
        Raylib.InitWindow(width, height, title);
        Raylib.SetTraceLogCallback(&PassToLog);
        if (OperatingSystem.IsLinux())
            _ = choice == null ? unsetenv(InputMethodChoice) : setenv(InputMethodChoice, choice, 1);
    }

    // PERF: a software renderer frees and takes back large blocks in every frame, and is up to three times faster if the
    // C library keeps them.
    private static void KeepFreedMemory()
    {
        const int trimThreshold = -1, topPad = -2, mapThreshold = -3;
        if (!NativeLibrary.TryLoad("libc.so.6", out nint library) || !NativeLibrary.TryGetExport(library, "mallopt", out nint export))
            return;
        var tune = (delegate* unmanaged<int, int, int>)export;
        tune(mapThreshold, 32 << 20);
        tune(trimThreshold, 512 << 20);
        tune(topPad, 64 << 20);
    }

    /// <summary>
    /// Gives back what it has kept, some 50 MB after a few scenes. It takes milliseconds, which are not noticed as a scene begins.
    /// </summary>
    internal static void ReturnFreedMemory()
    {
        if (OperatingSystem.IsLinux() && NativeLibrary.TryLoad("libc.so.6", out nint library)
            && NativeLibrary.TryGetExport(library, "malloc_trim", out nint export))
            ((delegate* unmanaged<nint, int>)export)(0);
    }

    // PERF: without a graphics card the driver lights every corner of a mesh itself. On a thread of its own it does so while the
    // next frame is thought out. The runtime's own environment does not reach the driver, and what the player has set stands.
    private static void HaveDriverWorkBesides()
    {
        bool hasCard = Directory.Exists("/dev/dri") && Directory.EnumerateFiles("/dev/dri", "renderD*").Any();
        if (hasCard)
            return;
        _ = setenv("mesa_glthread", "true", 0);

        // Or it would tell the player's terminal of the setting at every start.
        _ = setenv("MESA_DEBUG", "silent", 0);
    }

    [DllImport("libc.so.6")]
    private static extern int setenv(string name, string value, int replaces);

    [DllImport("libc.so.6")]
    private static extern int unsetenv(string name);

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void EndOnFailure(int level, sbyte* format, sbyte* values)
    {
        string message = Logging.GetLogMessage((nint)format, (nint)values);
        string? sentence = message.Contains("Error: 65550") || message.Contains("Failed to initialize GLFW") ? NoDisplay
            : message.Contains("Error: 65542") || message.Contains("Error: 65543") || message.Contains("Error: 65545")
                || message.Contains("Failed to initialize Window") ? NoOpenGl
            : null;
        if (sentence == null)
            return;
        Console.Error.WriteLine(sentence);
        Environment.Exit(Unavailable);
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void PassToLog(int level, sbyte* format, sbyte* values)
    {
        if (Client.HasCurrent)
            Log.Warning(Logging.GetLogMessage((nint)format, (nint)values));
    }
}
