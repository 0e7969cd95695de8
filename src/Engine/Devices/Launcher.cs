using System.ComponentModel;
using System.Diagnostics;

namespace Orvane.Engine;

/// <summary>Hands work to other programs of the desktop, any of which may be missing.</summary>
internal static class Launcher
{
    public static bool TryRun(string program, params string[] arguments) =>
        TryStart(new ProcessStartInfo(program, arguments));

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
