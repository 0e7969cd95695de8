namespace Orvane.Engine;

/// <summary>A service of the system that may be missing or in need of repair.</summary>
public interface IOptionalService
{
    bool IsAvailable { get; }

    /// <summary>Tries to make the service available, then calls <paramref name="ended"/> on the main thread.</summary>
    void Repair(Action ended);
}

/// <summary>Gives the token under which the game's servers can send push messages to this device.</summary>
public interface IPushService : IOptionalService
{
    /// <summary>Raised on the main thread whenever a token is obtained or renewed.</summary>
    event Action<string> TokenReceived;
}

/// <summary>A desktop receives no push messages.</summary>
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
