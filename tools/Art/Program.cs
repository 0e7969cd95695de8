using System.Diagnostics;
using Orvane.Art;
using Orvane.Tools;

// Programs are built into build/bin/PROJECT/any.
string repository = Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../../.."));
var groups = ArtGroup.All();
var chosen = args is [] or ["all"]
    ? groups
    : groups.FindAll(group => args.Contains(group.Name, StringComparer.OrdinalIgnoreCase));
if (chosen.Count == 0)
{
    Console.WriteLine("Without a word, makes what is missing or out of date in content/generated.");
    Console.WriteLine($"Makes anew: all, {string.Join(", ", groups.Select(group => group.Name.ToLowerInvariant()))}");
    return 2;
}

return Shortage.Tell(() =>
{
    using var turn = Turn.Take(Path.Combine(repository, "build", "content-cache"));
    System.Threading.Tasks.Parallel.ForEach(chosen, group =>
    {
        var output = new ArtOutput(repository, group);
        if (args is [] && output.IsUpToDate)
            return;
        var watch = Stopwatch.StartNew();
        group.Make(output);
        Console.WriteLine($"{group.Name}: {output.Finish()} in {watch.Elapsed.TotalSeconds:F1} s");
    });
    return 0;
});
