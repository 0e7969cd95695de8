using System.Diagnostics;
using Orvane.Peer;
using Orvane.Service;
using Orvane.Testing;
using P6NetCommon;

namespace Orvane.Bench;

/// <summary>Ten full rooms at the service's own process, so that the processor time is the service's alone.</summary>
public sealed class BusyRoom : Topic
{
    private const int Rooms = 10;
    private const int Members = 30;
    private const int MessagesASecond = 10;

    public override void Run()
    {
        using var folder = new TempFolder();
        var starting = Stopwatch.StartNew();
        using var lease = ServiceLease.Join(folder.Path, Repository.BuiltContent).GetAwaiter().GetResult();
        Report("start the service and join it", $"{starting.ElapsedMilliseconds, 9} ms");
        new BarePlayer(lease.Address, "First").Call(Wire.KQ_API.kq_service_status, 9);
        Report("until its first answer", $"{starting.ElapsedMilliseconds, 9} ms");

        var sessions = Enumerable
            .Range(0, Rooms * Members)
            .Select(i => new BarePlayer(lease.Address, $"P{i}").LogIn().Enter())
            .ToList();
        sessions.ForEach(session => session.IsDeaf = true);
        using var service = Process.GetProcessById(
            int.Parse(File.ReadAllText(Path.Combine(folder.Path, "running")).Split()[2])
        );
        Chatter(sessions, seconds: 6);
        var before = service.TotalProcessorTime;
        var took = Chatter(sessions, seconds: 8);
        service.Refresh();
        double share = (service.TotalProcessorTime - before) / took;
        Report(
            $"{Rooms} rooms of {Members}, {MessagesASecond} messages a second each: share of a core",
            $"{share, 12:P1}"
        );
        sessions.ForEach(session => session.Dispose());
    }

    private static TimeSpan Chatter(List<BareSession> sessions, int seconds)
    {
        var watch = Stopwatch.StartNew();
        for (int sent = 0; sent < seconds * sessions.Count * MessagesASecond; sent++)
        {
            Thread.Sleep(
                (int)Math.Max(0, (sent * 1000L / (sessions.Count * MessagesASecond)) - watch.ElapsedMilliseconds)
            );
            var sender = sessions[sent % sessions.Count];
            long id = sender.Login.lUserID;
            var hit = new CS_DEFEND_REQ
            {
                m_btAttackTYPE = 2,
                m_lAttackHost = id,
                m_lTargetID = 10001,
                m_vDT = [1],
                m_vDV = [9],
            };
            switch (sent / sessions.Count % 4)
            {
                case 0:
                    new CS_DEFENDLIST_REQ([hit, hit]).Send(sender);
                    break;
                case 1:
                    sender.Broadcast(new CC_CHAR_UNIT(null, id, false));
                    break;
                case 2:
                    sender.Act(KQ_NetOBJType.Unit, 10001, new CC_UNIT(new() { m_iHP = 100, m_lHostID = id }));
                    break;
                default:
                    sender.Broadcast(new CC_JOYCMD { m_vCMDs = [.. new bool[7]], m_lUnitID = id });
                    break;
            }
        }

        return watch.Elapsed;
    }
}
