using System.Diagnostics.CodeAnalysis;

namespace Orvane.Engine;

/// <summary>The system's web browser.</summary>
public interface IBrowser
{
    /// <summary>Shows a page; false when it could not be handed over.</summary>
    bool Open(string address);
}

public sealed class NoBrowser : IBrowser
{
    public bool Open(string address) => false;
}

public sealed class SystemBrowser : IBrowser
{
    /// <summary>Addresses also come from the service, and the desktop would run a program as readily as it opens a page.</summary>
    public static bool IsWebAddress(string address, [NotNullWhen(true)] out Uri? page) =>
        Uri.TryCreate(address, UriKind.Absolute, out page) && (page.Scheme == Uri.UriSchemeHttps || page.Scheme == Uri.UriSchemeHttp);

    public bool Open(string address)
    {
        if (!IsWebAddress(address, out var page))
        {
            Log.Warning("Only http and https addresses are opened in the browser.");
            return false;
        }

        if (!Launcher.TryOpen(page))
        {
            Log.Warning($"No browser could be started for a page of {page.Host}.");
            return false;
        }

        return true;
    }
}
