using Orvane.Peer;

namespace Orvane.Service.Tests;

/// <summary>Gives each test a service of its own, and fails the test when that logs an error.</summary>
public abstract class RunningService : IDisposable
{
    private readonly TempFolder folder = new();

    protected RunningService(ServiceSetup? setup = null) => Service = new LocalService(folder.Path, Repository.BuiltContent, setup);

    protected LocalService Service { get; }

    public void Dispose()
    {
        GC.SuppressFinalize(this);
        Service.Dispose();
        folder.Dispose();
        Assert.Empty(Service.Errors);
    }

    protected BarePlayer LogIn(string name, int world = 1) => new BarePlayer(Service.AddressOf(world), name).LogIn();

    protected T OnRules<T>(Func<T> work) => Service.Do(work);
}
