namespace Orvane.Engine;

/// <summary>Reports to the publisher that the game has been installed.</summary>
public interface IInstallTracker
{
    void Start(int appId, string appKey);
}

/// <summary>Reports nothing. Used on desktops.</summary>
public sealed class NoInstallTracker : IInstallTracker
{
    public void Start(int appId, string appKey) { }
}
