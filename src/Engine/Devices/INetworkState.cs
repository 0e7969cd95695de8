using System.Net.NetworkInformation;

namespace Orvane.Engine;

/// <summary>The kind of network connection.</summary>
public enum Reachability
{
    None,

    /// <summary>A mobile connection, which can cost money.</summary>
    CarrierData,

    /// <summary>A cable or wireless network.</summary>
    LocalNetwork,
}

/// <summary>Tells how the service can be reached.</summary>
public interface INetworkState
{
    Reachability Reachability { get; }
}

/// <summary>Always has the same connection.</summary>
public sealed record FixedNetworkState(Reachability Reachability) : INetworkState;

/// <summary>The connection of a desktop, which is never a mobile one.</summary>
public sealed class DesktopNetworkState(string serviceAddress) : INetworkState
{
    // A service on the same computer needs no network.
    private readonly bool isServiceLocal =
        Uri.TryCreate(serviceAddress, UriKind.Absolute, out var address) && address.IsLoopback;

    public Reachability Reachability
    {
        get
        {
            bool isReachable = isServiceLocal || NetworkInterface.GetIsNetworkAvailable();
            return isReachable ? Reachability.LocalNetwork : Reachability.None;
        }
    }
}
