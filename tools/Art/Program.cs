/*
 * Runs the art generator from the command line. The arguments choose the groups, which are then
 * generated in parallel while this process holds its turn on the cache folder. Exit code 2 means
 * that no group matched.
 */
using System.Diagnostics;
using Orvane.Art;
using Orvane.Tools;

string repository = Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../../.."));

bool onlyOutdated = args is [];
var groups = ArtGroup.All();
// A name that matches no group is ignored as long as another one matches.
var selectedGroups =
    onlyOutdated || args is ["all"]
        ? groups
        : groups.FindAll(group => args.Contains(group.Name, StringComparer.OrdinalIgnoreCase));
if (selectedGroups.Count == 0)
{
    string groupNames = string.Join(", ", groups.Select(group => group.Name.ToLowerInvariant()));
    Console.WriteLine("Without an argument, generates what is missing or out of date in content/generated.");
    Console.WriteLine($"To generate something again, name it: all, {groupNames}");
    return 2;
}

return Shortage.RunTool(() =>
{
    // Two builds at the same time must not write the same files.
    using var turn = Turn.Take(Path.Combine(repository, "build", "content-cache"));

    System.Threading.Tasks.Parallel.ForEach(selectedGroups, group =>
    {
        var output = new ArtOutput(repository, group);
        // Checked after taking the turn, so that work another build has just finished is not
        // repeated.
        if (onlyOutdated && output.IsUpToDate)
            return;

        var watch = Stopwatch.StartNew();
        group.Generate(output);
        Console.WriteLine($"{group.Name}: {output.Finish()} in {watch.Elapsed.TotalSeconds:F1} s");
    });
    return 0;
});
