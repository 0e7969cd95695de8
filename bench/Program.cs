using System.Runtime;
using Orvane.Bench;

// As in the game.
GCSettings.LatencyMode = GCLatencyMode.SustainedLowLatency;

// Runs the topics whose names contain an argument, or all of them.
var topics = typeof(Topic)
    .Assembly.GetTypes()
    .Where(type => type.IsSubclassOf(typeof(Topic)))
    .OrderBy(type => type.Name)
    .ToList();
if (args.FirstOrDefault(word => !topics.Exists(type => IsNamed(type, word))) is { } unknown)
{
    Console.Error.WriteLine(
        $"No topic is named like {unknown}. There are {string.Join(", ", topics.Select(type => type.Name))}."
    );
    return 1;
}

foreach (var type in topics.Where(type => args.Length == 0 || args.Any(word => IsNamed(type, word))))
{
    Console.WriteLine(type.Name);
    ((Topic)Activator.CreateInstance(type)!).Run();
}

return 0;

static bool IsNamed(Type type, string word) => type.Name.Contains(word, StringComparison.OrdinalIgnoreCase);
