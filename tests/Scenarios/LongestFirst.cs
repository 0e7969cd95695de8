using Xunit.Abstractions;

[assembly: TestCollectionOrderer("Orvane.Scenarios.LongestFirst", "Orvane.Scenarios")]

namespace Orvane.Scenarios;

/// <summary>
/// Starts the classes that take minutes before all others, so that none of them is left to run alone at the end.
/// </summary>
public sealed class LongestFirst : ITestCollectionOrderer
{
    private static readonly Type[] Longest =
    [
        typeof(AbsentPlayerOutcomeScenarios),
        typeof(ClosedGameScenarios),
        typeof(StoredResultScenarios),
        typeof(MercenaryHireScenarios),
        typeof(BattlefieldScenarios),
        typeof(LiveRaidScenarios),
        typeof(SharedFightScenarios),
        typeof(WorldMapScenarios),
        typeof(InputStyleScenarios),
        typeof(MisclickGuardScenarios),
        typeof(ViewUpdateScenarios),
        typeof(ViewReloadScenarios),
        typeof(SharedDungeonScenarios),
        typeof(InputResponseScenarios),
        typeof(DoublePaymentScenarios),
        typeof(PlunderScenarios),
        typeof(FullPlaythroughScenario),
        typeof(AbsentPartyMemberScenarios),
        typeof(TownFocusScenarios),
    ];

    public IEnumerable<ITestCollection> OrderTestCollections(IEnumerable<ITestCollection> collections) =>
        collections.OrderBy(collection => (uint)Array.FindIndex(Longest, type => IsOf(type, collection)));

    // Each class is a collection that is named after it.
    private static bool IsOf(Type type, ITestCollection collection) =>
        collection.DisplayName.EndsWith($" {type.FullName}", StringComparison.Ordinal);
}
