namespace Orvane.Engine;

public interface IBrowser
{
    /// <summary>
    /// Opens a page in the browser. Returns false if the address is not allowed (see <see cref="PageAddress"/>) or the
    /// browser could not be started.
    /// </summary>
    bool Open(string address);
}

public sealed class NoBrowser : IBrowser
{
    public bool Open(string address) => false;
}

public sealed class SystemBrowser : IBrowser
{
    /// <summary>Opens a page, or logs a warning if that is not possible.</summary>
    public bool Open(string address)
    {
        var page = PageAddress.Resolve(address);
        if (page == null)
        {
            Log.Warning("Only http and https addresses and the game's own pages are opened in the browser.");
            return false;
        }

        if (!Launcher.TryOpen(page))
        {
            Log.Warning($"No browser could be started for \"{PageAddress.NameOf(page)}\".");
            return false;
        }

        return true;
    }
}
