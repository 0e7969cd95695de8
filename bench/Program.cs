/*
 * Finds the topics by reflection, so a new subclass of Topic with a parameterless constructor
 * needs no registration. The selected ones run one after another in the order of their names.
 */
using System.Runtime;
using Orvane.Bench;
using Orvane.Desktop;

// The game uses the same mode.
GCSettings.LatencyMode = GCLatencyMode.SustainedLowLatency;

// Runs the topics whose names contain an argument, or all of them.
var topics = typeof(Topic)
    .Assembly.GetTypes()
    .Where(type => type.IsSubclassOf(typeof(Topic)))
    .OrderBy(type => type.Name)
    .ToList();
// Checks the arguments before the first topic runs, so a mistyped last word costs no measuring
// time.
string? unknownName = args.FirstOrDefault(word => !topics.Exists(type => IsNamed(type, word)));
if (unknownName != null)
{
    string names = string.Join(", ", topics.Select(type => type.Name));
    Console.Error.WriteLine($"No topic is named like {unknownName}. There are {names}.");
    return 1;
}

foreach (var type in topics)
{
    bool isSelected = args.Length == 0 || args.Any(word => IsNamed(type, word));
    if (!isSelected)
        continue;

    Console.WriteLine(type.Name);
    var topic = (Topic)Activator.CreateInstance(type)!;
    if (topic.NeedsDisplay && WindowSystem.UnavailableReason != null)
        Console.WriteLine("  needs a display: try xvfb-run");
    else
        topic.Run();
}

return 0;

// A part of a name is enough, in upper or lower case: "on" selects both MissionCounts and
// PlunderMonth.
static bool IsNamed(Type type, string word) => type.Name.Contains(word, StringComparison.OrdinalIgnoreCase);
