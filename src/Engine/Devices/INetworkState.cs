using System.Net.NetworkInformation;

namespace Orvane.Engine;

public enum Reachability
{
    None,
    CarrierData,
    LocalNetwork,
}

/// <summary>Tells whether and how the service can be reached.</summary>
public interface INetworkState
{
    Reachability Reachability { get; }
}

public sealed record FixedNetworkState(Reachability Reachability) : INetworkState;

/// <summary>A desktop's network is never metered, and a service on the same machine needs no network at all.</summary>
public sealed class DesktopNetworkState(string serviceAddress) : INetworkState
{
    private readonly bool serviceIsLocal =
        Uri.TryCreate(serviceAddress, UriKind.Absolute, out var address) && address.IsLoopback;

    public Reachability Reachability =>
        serviceIsLocal || NetworkInterface.GetIsNetworkAvailable() ? Reachability.LocalNetwork : Reachability.None;
}
