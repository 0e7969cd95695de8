using System.Diagnostics;
using Orvane.Service;
using Orvane.Testing;

namespace Orvane.Bench;

/// <summary>
/// Moving the service's clock 30 days ahead, as after a long absence of the player. With 200 guilds besides those of
/// the residents, all plunders of this time must be calculated within a second.
/// </summary>
public sealed class PlunderMonth : Topic
{
    private const int GuildCount = 200;

    /// <summary>Creates the guilds, and twice moves the clock by 30 days.</summary>
    public override void Run()
    {
        using var folder = new TempFolder();
        using var service = new LocalService(
            folder.Path,
            Repository.BuiltContent,
            new ServiceSetup { Residents = true, Timetable = true }
        );
        service.RunInTransaction(() =>
            service.Db.InTransaction(() =>
            {
                for (int i = 0; i < GuildCount; i++)
                {
                    var founder = Veterans.CreatePlayer(service, $"Hero{i}", 1, $"device{i}");
                    Guilds.JoinOrCreate(service, founder.Account, $"Guild{i}");
                }
            })
        );

        foreach (string which in (string[])["the first", "the second"])
        {
            var watch = Stopwatch.StartNew();
            var processorTimeBefore = Environment.CpuUsage.TotalTime;
            service.Advance(TimeSpan.FromDays(30));
            var processorTime = Environment.CpuUsage.TotalTime - processorTimeBefore;
            Report(
                $"{which} 30 days",
                $"{watch.Elapsed.TotalMilliseconds, 9:F0} ms, {processorTime.TotalMilliseconds:F0} ms of all "
                    + "cores' time"
            );
        }
    }
}
