using Xunit.Abstractions;

[assembly: TestCollectionOrderer("Orvane.Scenarios.LongestFirst", "Orvane.Scenarios")]

namespace Orvane.Scenarios;

/// <summary>Starts the classes that take minutes before all others, so that none of them is left to run alone at the end.</summary>
public sealed class LongestFirst : ITestCollectionOrderer
{
    private static readonly Type[] Longest =
    [
        typeof(AbsenceScenarios), typeof(FourPlayersScenarios), typeof(ProposalScenarios), typeof(HireScenarios),
        typeof(ClosedGameScenarios), typeof(StoredResultScenarios),
        typeof(OpenScreenScenarios), typeof(ReloadedScreenScenarios), typeof(SharedFightScenarios), typeof(LiveRaidScenarios),
        typeof(BattlefieldScenarios), typeof(WorldMapScenarios), typeof(PlunderScenarios), typeof(SharedDungeonScenarios),
        typeof(HasteScenarios), typeof(LifeScenario), typeof(ThriftScenarios), typeof(TownFrameScenarios),
    ];

    public IEnumerable<ITestCollection> OrderTestCollections(IEnumerable<ITestCollection> collections) =>
        collections.OrderBy(collection => (uint)Array.FindIndex(Longest, type => IsOf(type, collection)));

    // Each class is a collection that is named after it.
    private static bool IsOf(Type type, ITestCollection collection) =>
        collection.DisplayName.EndsWith($" {type.FullName}", StringComparison.Ordinal);
}
