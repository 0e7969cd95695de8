using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Orvane.Desktop;

/// <summary>Keeps the monitor awake while the game asks for it, by telling the system now and then that someone is there.</summary>
internal sealed unsafe class ScreenKeeper
{
    private const string X11 = "libX11.so.6";
    private const string MacServices = "/System/Library/Frameworks/CoreServices.framework/CoreServices";
    private const uint WindowsDisplayRequired = 2;
    private const byte MacUserActivity = 1;

    // Systems wait a minute at the least.
    private static readonly TimeSpan Interval = TimeSpan.FromSeconds(20);

    private long last = Stopwatch.GetTimestamp();

    public void Follow()
    {
        if (!Device.Current.KeepScreenAwake || Stopwatch.GetElapsedTime(last) < Interval)
            return;
        last = Stopwatch.GetTimestamp();
        if (OperatingSystem.IsLinux())
            ResetScreenSaver();
        else if (OperatingSystem.IsWindows() && Export("kernel32.dll", "SetThreadExecutionState") is not 0 and var setState)
            ((delegate* unmanaged<uint, uint>)setState)(WindowsDisplayRequired);
        else if (OperatingSystem.IsMacOS() && Export(MacServices, "UpdateSystemActivity") is not 0 and var report)
            ((delegate* unmanaged<byte, short>)report)(MacUserActivity);
    }

    private static void ResetScreenSaver()
    {
        var open = (delegate* unmanaged<nint, nint>)Export(X11, "XOpenDisplay");
        if (open == null || open(0) is not (not 0 and var display))
            return;
        ((delegate* unmanaged<nint, int>)Export(X11, "XResetScreenSaver"))(display);
        ((delegate* unmanaged<nint, int>)Export(X11, "XCloseDisplay"))(display);
    }

    private static nint Export(string library, string name) =>
        NativeLibrary.TryLoad(library, out nint handle) && NativeLibrary.TryGetExport(handle, name, out nint export) ? export : 0;
}
