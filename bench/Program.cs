using System.Runtime;
using Orvane.Bench;

// As in the game.
GCSettings.LatencyMode = GCLatencyMode.SustainedLowLatency;

// Runs the topics whose names contain an argument, or all of them.
var topics = typeof(Topic).Assembly.GetTypes().Where(type => type.IsSubclassOf(typeof(Topic))).OrderBy(type => type.Name);
foreach (var type in topics.Where(type => args.Length == 0
    || args.Any(word => type.Name.Contains(word, StringComparison.OrdinalIgnoreCase))))
{
    Console.WriteLine(type.Name);
    ((Topic)Activator.CreateInstance(type)!).Run();
}
