using System.Diagnostics;
using Orvane.Peer;
using Orvane.Service;
using Orvane.Testing;
using P6NetCommon;

namespace Orvane.Bench;

/// <summary>A full room at the service's own process, so that the processor time is the service's alone.</summary>
public sealed class BusyRoom : Topic
{
    private const int Members = 30;
    private const int MessagesASecond = 10;

    public override void Run()
    {
        using var folder = new TempFolder();
        var starting = Stopwatch.StartNew();
        using var lease = ServiceLease.Join(folder.Path, Repository.BuiltContent).GetAwaiter().GetResult();
        Report("start the service and join it", $"{starting.ElapsedMilliseconds,9} ms");
        new BarePlayer(lease.Address, "First").Call(Wire.KQ_API.kq_service_status, 9);
        Report("until its first answer", $"{starting.ElapsedMilliseconds,9} ms");

        var sessions = Enumerable.Range(0, Members).Select(i => new BarePlayer(lease.Address, $"P{i}").LogIn().Enter()).ToList();
        sessions.ForEach(session => session.IsDeaf = true);
        using var service = Process.GetProcessById(int.Parse(File.ReadAllText(Path.Combine(folder.Path, "running")).Split()[2]));
        Chatter(sessions, seconds: 6);
        var before = service.TotalProcessorTime;
        var took = Chatter(sessions, seconds: 8);
        service.Refresh();
        double share = (service.TotalProcessorTime - before) / took;
        Report($"{Members} members, {MessagesASecond} messages a second each: share of a core (under 10 %)", $"{share,12:P1}");
        sessions.ForEach(session => session.Dispose());
    }

    private static TimeSpan Chatter(List<BareSession> sessions, int seconds)
    {
        var watch = Stopwatch.StartNew();
        for (int sent = 0; sent < seconds * Members * MessagesASecond; sent++)
        {
            Thread.Sleep((int)Math.Max(0, (sent * 1000L / (Members * MessagesASecond)) - watch.ElapsedMilliseconds));
            var sender = sessions[sent % Members];
            sender.Broadcast(new CC_JOYCMD { m_vCMDs = [.. new bool[7]], m_lUnitID = sender.Login.lUserID });
        }

        return watch.Elapsed;
    }
}
