using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Veteran players that the test cases of a class share, because a sign-in takes as long as a test of one view. After a
/// failed case, its player is not used again, and the next case gets a new one.
/// </summary>
public sealed class SharedHeroes : IDisposable
{
    private readonly List<Scenario> scenarios = [];
    private readonly Dictionary<bool, (Scenario Scenario, Player Player)> free = [];

    public void Lend(bool inGuild, Action<Scenario, Player> use)
    {
        if (!free.Remove(inGuild, out var hero))
            hero = Start(inGuild);
        use(hero.Scenario, hero.Player);
        Assert.Empty(hero.Scenario.Service.Errors);
        free[inGuild] = hero;
    }

    public void Dispose() => scenarios.ForEach(scenario => scenario.Dispose());

    private (Scenario Scenario, Player Player) Start(bool inGuild)
    {
        var scenario = new Scenario(setup: new() { Timetable = true });
        scenarios.Add(scenario);
        return (scenario, scenario.StartHero(level: 40, prepare: (hero, ledger) =>
            {
                ledger.Grant(KQ_ResourceType.ancient_bless, 10);
                if (inGuild)
                    hero.JoinGuild("Nightjar");
            }));
    }
}
