using Orvane.Engine;
using Orvane.Peer;

namespace Orvane.Service.Tests;

/// <summary>Starts a separate service for each test, and fails the test if the service logs an error.</summary>
public abstract class RunningService : IDisposable
{
    private readonly TempFolder folder = new();
    private readonly List<string> warnings = [];

    protected RunningService(ServiceSetup? setup = null)
    {
        Service = new LocalService(folder.Path, Repository.BuiltContent, setup);
        Service.RunInTransaction(() =>
            Client.Current.Log.Written += (level, line) => warnings.AddRange(level == LogLevel.Warning ? [line] : [])
        );
    }

    protected LocalService Service { get; }

    /// <summary>Warnings that the service logged before its first restart.</summary>
    protected List<string> Warnings => OnRules(warnings.ToList);

    public void Dispose()
    {
        GC.SuppressFinalize(this);
        Service.Dispose();
        folder.Dispose();
        Assert.Empty(Service.Errors);
    }

    protected BarePlayer LogIn(string name, int world = 1) => new BarePlayer(Service.AddressOf(world), name).LogIn();

    /// <summary>Logs in a player, and returns them with the serial of their hero of the given level.</summary>
    protected (BarePlayer Player, long Hero) LogInVeteran(string name, int level, byte slot = 0)
    {
        var player = LogIn(name);
        return (player, OnRules(() => Veterans.CreateHero(Service, player.Account, level, slot).Serial));
    }

    /// <summary>Closes the connections without a logout, and waits until the rooms have noticed.</summary>
    protected void Crash(params IReadOnlyList<BareSession> sessions)
    {
        // A connection that was replaced by a newer one still counts for a while.
        int left = CountMembers() - sessions.Count;
        foreach (var session in sessions)
            session.Dispose();
        Assert.True(SpinWait.SpinUntil(() => CountMembers() == left, TimeSpan.FromSeconds(30)));

        int CountMembers() => OnRules(() => Service.RoomServer.MemberCount);
    }

    protected void AdvanceTo(int hour, int minute = 0) =>
        Service.Advance(new TimeOnly(hour, minute) - TimeOnly.FromDateTime(Service.Now));

    protected long AmountOf(long account, Game.KQ_ResourceType type) =>
        OnRules(() => new Ledger(Service, account, "test").AmountOf(type));

    protected T OnRules<T>(Func<T> work) => Service.RunInTransaction(work);
}
