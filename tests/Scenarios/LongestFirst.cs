using Xunit.Abstractions;

[assembly: TestCollectionOrderer("Orvane.Scenarios.LongestFirst", "Orvane.Scenarios")]

namespace Orvane.Scenarios;

/// <summary>Starts the slowest test classes first, so that none of them runs alone at the end.</summary>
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
        typeof(MisclickGuardScenarios),
        typeof(ViewUpdateScenarios),
        typeof(TrialScenarios),
        typeof(InputResponseScenarios),
        typeof(DoublePaymentScenarios),
        typeof(PlunderScenarios),
        typeof(FullPlaythroughScenario),
        typeof(AbsentPartyMemberScenarios),
        typeof(TownFocusScenarios),
    ];

    public IEnumerable<ITestCollection> OrderTestCollections(IEnumerable<ITestCollection> collections) =>
        collections.OrderBy(collection =>
        {
            int rank = Array.FindIndex(Longest, type => IsOf(type, collection));
            bool isListed = rank >= 0;
            return isListed ? rank : Longest.Length;
        });

    // Each test class is a collection of its own, and the collection's name ends with the class name.
    private static bool IsOf(Type type, ITestCollection collection) =>
        collection.DisplayName.EndsWith($" {type.FullName}", StringComparison.Ordinal);
}
