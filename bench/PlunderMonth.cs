using System.Diagnostics;
using Orvane.Service;
using Orvane.Testing;

namespace Orvane.Bench;

/// <summary>
/// With 200 guilds beside the residents' own, a jump of the clock by 30 days must be settled within a second.
/// </summary>
public sealed class PlunderMonth : Topic
{
    private const int GuildCount = 200;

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
                    Guilds.Admit(
                        service,
                        Veterans.CreatePlayer(service, $"Hero{i}", 1, $"device{i}").Account,
                        $"Guild{i}"
                    );
                }
            })
        );

        foreach (string which in (string[])["the first", "the second"])
        {
            var (watch, used) = (Stopwatch.StartNew(), Environment.CpuUsage.TotalTime);
            service.Advance(TimeSpan.FromDays(30));
            used = Environment.CpuUsage.TotalTime - used;
            Report(
                $"{which} 30 days",
                $"{watch.Elapsed.TotalMilliseconds, 9:F0} ms, {used.TotalMilliseconds:F0} ms of all cores' time"
            );
        }
    }
}
