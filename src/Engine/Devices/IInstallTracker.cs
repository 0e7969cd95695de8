namespace Orvane.Engine;

/// <summary>Counts installations for the publisher.</summary>
public interface IInstallTracker
{
    void Start(int appId, string appKey);
}

/// <summary>The desktop game reports its installation to nobody.</summary>
public sealed class NoInstallTracker : IInstallTracker
{
    public void Start(int appId, string appKey) { }
}
