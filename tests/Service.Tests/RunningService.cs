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

    /// <summary>A player who has logged in, and the serial of his hero of that level.</summary>
    protected (BarePlayer Player, long Hero) LogInVeteran(string name, int level, byte slot = 0)
    {
        var player = LogIn(name);
        return (player, OnRules(() => Veterans.Give(Service, player.Account, level, slot).Serial));
    }

    protected T OnRules<T>(Func<T> work) => Service.Do(work);
}
