using Xunit.Abstractions;

[assembly: TestCollectionOrderer("Orvane.Scenarios.LongestFirst", "Orvane.Scenarios")]

namespace Orvane.Scenarios;

/// <summary>Starts the classes that take minutes before all others, so that none of them is left to run alone at the end.</summary>
public sealed class LongestFirst : ITestCollectionOrderer
{
    private static readonly Type[] Longest =
    [
        typeof(AbsenceScenarios), typeof(ClosedGameScenarios), typeof(StoredResultScenarios), typeof(HireScenarios),
        typeof(BattlefieldScenarios), typeof(LiveRaidScenarios), typeof(SharedFightScenarios), typeof(WorldMapScenarios),
        typeof(FourPlayersScenarios), typeof(MisclickGuardScenarios), typeof(OpenScreenScenarios), typeof(ReloadedScreenScenarios),
        typeof(SharedDungeonScenarios), typeof(HasteScenarios), typeof(ThriftScenarios), typeof(PlunderScenarios), typeof(LifeScenario),
        typeof(GapScenarios), typeof(TownFrameScenarios),
    ];

    public IEnumerable<ITestCollection> OrderTestCollections(IEnumerable<ITestCollection> collections) =>
        collections.OrderBy(collection => (uint)Array.FindIndex(Longest, type => IsOf(type, collection)));

    // Each class is a collection that is named after it.
    private static bool IsOf(Type type, ITestCollection collection) =>
        collection.DisplayName.EndsWith($" {type.FullName}", StringComparison.Ordinal);
}
