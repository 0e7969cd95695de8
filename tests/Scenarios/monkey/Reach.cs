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

    private readonly SortedDictionary<(string Kind, string Name), int> runs = [];

    /// <summary>
    /// Records something that was reached. The lock is needed because the service calls this method on its own thread.
    /// </summary>
    public void Note(string kind, string name)
    {
        lock (runs)
            runs[(kind, name)] = 1;
    }

    public void Add(Reach run)
    {
        foreach (var key in run.runs.Keys)
            runs[key] = runs.GetValueOrDefault(key) + 1;
    }

    public override string ToString() =>
        string.Join(
            "\n\n",
            Tell(Screens, Files("scenes", "ui_*.xml")),
            Tell(Stages, Enum.GetNames<KQ_StageType>().SkipLast(2)),
            Tell(Results, []),
            Tell(Popups, Files("templates", "popup_*.xml")),
            Tell(Calls, CallRouter.Answered.Select(CallTable.NameOf)),
            Tell(Messages, Enum.GetNames<CS_PROTOCOL>().Where(name => name.EndsWith("_REQ", StringComparison.Ordinal)))
        );

    private static IEnumerable<string> Files(string folder, string pattern) =>
        Directory
            .GetFiles(Path.Combine(Repository.Root, "content", folder), pattern, SearchOption.AllDirectories)
            .Select(file => Path.GetFileNameWithoutExtension(file));

    private string Tell(string kind, IEnumerable<string> all)
    {
        var reached = runs.Where(one => one.Key.Kind == kind).ToList();
        string missed = string.Join(", ", all.Except(reached.Select(one => one.Key.Name)).Order());
        return $"{kind}: {string.Join(", ", reached.Select(one => $"{one.Key.Name} {one.Value}"))}"
            + (missed == "" ? "" : $"\n  Not reached: {missed}");
    }
}
