namespace Orvane.Engine;

/// <summary>The system's web browser.</summary>
public interface IBrowser
{
    /// <summary>Shows a page (see <see cref="PageAddress"/>); false when it could not be handed over.</summary>
    bool Open(string address);
}

public sealed class NoBrowser : IBrowser
{
    public bool Open(string address) => false;
}

public sealed class SystemBrowser : IBrowser
{
    public bool Open(string address)
    {
        if (PageAddress.Resolve(address) is not { } page)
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
