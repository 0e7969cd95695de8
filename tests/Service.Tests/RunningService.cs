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
    protected List<string> Warnings => InService(warnings.ToList);

    public void Dispose()
    {
        GC.SuppressFinalize(this);
        Service.Dispose();
        folder.Dispose();
        Assert.Empty(Service.Errors);
    }

    protected BarePlayer LogIn(string name, int world = 1) => new BarePlayer(Service.AddressOf(world), name).LogIn();

    /// <summary>
    /// Logs in a player who has one hero, with the gear, skills, resources and cleared stages of that level.
    /// </summary>
    /// <param name="slot">Each slot is for one class: 0 for the burster, 1 for the saber, 2 for the blade.</param>
    protected BarePlayer LogInWithHero(string name, int level, byte slot = 0)
    {
        var player = LogIn(name);
        player.Hero = InService(() => Veterans.CreateHero(Service, player.Account, level, slot).Serial);
        return player;
    }

    /// <summary>Closes the connections without a logout, and waits until the rooms have noticed.</summary>
    protected void Disconnect(params IReadOnlyList<BareSession> sessions)
    {
        int left = CountMembers() - sessions.Count;
        foreach (var session in sessions)
            session.Dispose();
        Assert.True(SpinWait.SpinUntil(() => CountMembers() == left, TimeSpan.FromSeconds(30)));

        int CountMembers() => InService(() => Service.RoomServer.MemberCount);
    }

    protected void AdvanceClockTo(int hour, int minute = 0) =>
        Service.AdvanceClock(new TimeOnly(hour, minute) - TimeOnly.FromDateTime(Service.Now));

    protected long AmountOf(long account, Game.KQ_ResourceType type) =>
        InService(() => new Ledger(Service, account, "test").AmountOf(type));

    /// <summary>Pays or charges the player, so that they then have exactly this amount.</summary>
    protected void SetAmount(BarePlayer player, Game.KQ_ResourceType type, long amount) =>
        InService(() =>
        {
            var ledger = new Ledger(Service, player.Account, "test");
            ledger.Charge(type, ledger.AmountOf(type));
            ledger.Grant(type, amount);
        });

    /// <summary>
    /// Runs the function on the service's thread, in one transaction. Tests need this to use its database and tables.
    /// </summary>
    protected T InService<T>(Func<T> work) => Service.RunInTransaction(work);

    protected void InService(Action work) => Service.RunInTransaction(work);
}
