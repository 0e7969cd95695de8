using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>Counts the screens, stages and other things that monkeys have reached, and in how many runs.</summary>
public sealed class Reach
{
    public const string Screens = "Screens",
        Stages = "Stages",
        Results = "Results",
        Popups = "Popups",
        Calls = "Web calls",
        Messages = "Room messages";

    /// <summary>In how many runs a thing was reached.</summary>
    private readonly SortedDictionary<(string Kind, string Name), int> runCounts = [];

    /// <summary>
    /// Records something that was reached. The lock is needed because the service calls this method on its own thread.
    /// </summary>
    public void Note(string kind, string name)
    {
        lock (runCounts)
            runCounts[(kind, name)] = 1;
    }

    /// <summary>Adds what one run has reached.</summary>
    public void Add(Reach run)
    {
        foreach (var key in run.runCounts.Keys)
            runCounts[key] = runCounts.GetValueOrDefault(key) + 1;
    }

    public override string ToString() =>
        string.Join(
            "\n\n",
            Describe(Screens, Files("scenes", "ui_*.xml")),
            Describe(Stages, Enum.GetNames<KQ_StageType>().SkipLast(2)),
            Describe(Results, []),
            Describe(Popups, Files("templates", "popup_*.xml")),
            Describe(Calls, CallRouter.Answered.Select(CallTable.NameOf)),
            Describe(
                Messages,
                Enum.GetNames<CS_PROTOCOL>().Where(name => name.EndsWith("_REQ", StringComparison.Ordinal))
            )
        );

    private static IEnumerable<string> Files(string folder, string pattern) =>
        Directory
            .GetFiles(Path.Combine(Repository.Root, "content", folder), pattern, SearchOption.AllDirectories)
            .Select(file => Path.GetFileNameWithoutExtension(file));

    /// <summary>Lists what was reached of a kind, and what was not.</summary>
    /// <param name="all">The names of everything of this kind, or an empty list if they are unknown.</param>
    private string Describe(string kind, IEnumerable<string> all)
    {
        var reached = runCounts.Where(entry => entry.Key.Kind == kind).ToList();
        string counts = string.Join(", ", reached.Select(entry => $"{entry.Key.Name} {entry.Value}"));
        string missing = string.Join(", ", all.Except(reached.Select(entry => entry.Key.Name)).Order());
        return missing == "" ? $"{kind}: {counts}" : $"{kind}: {counts}\n  Not reached: {missing}";
    }
}
