namespace Orvane.Engine;

/// <summary>A service of the system that may be missing or out of date.</summary>
public interface IOptionalService
{
    bool IsAvailable { get; }

    /// <summary>
    /// Tries to install or update the service, and then calls <paramref name="ended"/> on the main
    /// thread.
    /// </summary>
    void Repair(Action ended);
}

/// <summary>Receives push messages from the game's servers, which need a token of this device for that.</summary>
public interface IPushService : IOptionalService
{
    /// <summary>Raised on the main thread when there is a new token.</summary>
    event Action<string> TokenReceived;
}

/// <summary>Receives nothing. Used on desktops.</summary>
public sealed class NoPushService : IPushService
{
    public event Action<string> TokenReceived
    {
        add { }
        remove { }
    }

    public bool IsAvailable => false;

    public void Repair(Action ended) => ended();
}
