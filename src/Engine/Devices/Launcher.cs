using System.ComponentModel;
using System.Diagnostics;

namespace Orvane.Engine;

/// <summary>Starts other programs of the desktop. All methods return false if the program is not installed.</summary>
internal static class Launcher
{
    public static bool TryRun(string program, params string[] arguments) =>
        TryStart(new ProcessStartInfo(program, arguments));

    /// <summary>Opens an address with the program that the system uses for it, such as the browser.</summary>
    public static bool TryOpen(Uri address) =>
        TryStart(new ProcessStartInfo(address.AbsoluteUri) { UseShellExecute = true });

    private static bool TryStart(ProcessStartInfo start)
    {
        try
        {
            Process.Start(start)?.Dispose();
            return true;
        }
        catch (Win32Exception)
        {
            return false;
        }
    }
}
