using System.Diagnostics;
using Orvane.Game;
using Orvane.Peer;
using Orvane.Service;
using Orvane.Testing;
using P6NetCommon;

namespace Orvane.Bench;

/// <summary>
/// The processor time of the service with ten full rooms. The service runs in a process of its own, so that the time of
/// the players does not count.
/// </summary>
public sealed class BusyRoom : Topic
{
    private const int RoomCount = 10;
    private const int PlayersPerRoom = 30;
    private const int PlayerMessagesPerSecond = 10;

    /// <summary>Fills the rooms, lets all players send messages, and prints how busy the service is.</summary>
    public override void Run()
    {
        using var folder = new TempFolder();
        using var lease = StartService(folder.Path);

        var sessions = Enumerable
            .Range(0, RoomCount * PlayersPerRoom)
            .Select(i => new BarePlayer(lease.Address, $"P{i}").LogIn().EnterRoom())
            .ToList();

        // Nothing here reads the replies. Without this, they would fill the memory.
        sessions.ForEach(session => session.IgnoresMessages = true);

        // The third word of this file is the process id of the service.
        string runningFile = File.ReadAllText(Path.Combine(folder.Path, "running"));
        using var service = Process.GetProcessById(int.Parse(runningFile.Split()[2]));

        // The first messages are not measured, because the service still compiles its code.
        SendMessages(sessions, seconds: 6);
        var processorTimeBefore = service.TotalProcessorTime;
        var duration = SendMessages(sessions, seconds: 8);
        service.Refresh();
        double share = (service.TotalProcessorTime - processorTimeBefore) / duration;
        Report(
            $"{RoomCount} rooms of {PlayersPerRoom}, {PlayerMessagesPerSecond} messages a second each: share of a core",
            $"{share, 12:P1}"
        );
        sessions.ForEach(session => session.Dispose());
    }

    /// <summary>Starts the service, and prints how long that takes.</summary>
    private static ServiceLease StartService(string folder)
    {
        var watch = Stopwatch.StartNew();
        var lease = ServiceLease.Join(folder, Repository.BuiltContent).GetAwaiter().GetResult();
        Report("start the service and join it", $"{watch.ElapsedMilliseconds, 9} ms");
        new BarePlayer(lease.Address, "First").Call(Wire.KQ_API.kq_service_status, KQ_ResMGR.a_iTrialNO);
        Report("until its first answer", $"{watch.ElapsedMilliseconds, 9} ms");
        return lease;
    }

    /// <summary>
    /// Lets all players send messages for some time, as in a fight. Returns how long that has really taken.
    /// </summary>
    private static TimeSpan SendMessages(List<BareSession> sessions, int seconds)
    {
        var watch = Stopwatch.StartNew();
        int totalPerSecond = sessions.Count * PlayerMessagesPerSecond;
        for (int sent = 0; sent < seconds * totalPerSecond; sent++)
        {
            long dueMilliseconds = sent * 1000L / totalPerSecond;
            Thread.Sleep((int)Math.Max(0, dueMilliseconds - watch.ElapsedMilliseconds));

            var (round, sender) = Math.DivRem(sent, sessions.Count);
            SendMessage(sessions[sender], round);
        }

        return watch.Elapsed;
    }

    /// <summary>
    /// Sends one of four kinds of messages in turn: hits, the hero's state, a monster's state, or the stick.
    /// </summary>
    private static void SendMessage(BareSession sender, int round)
    {
        const int monsterId = 10001;

        long id = sender.LoginReply.lUserID;
        switch (round % 4)
        {
            case 0:
                var hit = new CS_DEFEND_REQ
                {
                    m_btAttackTYPE = (byte)KQ_UnitType.Char,
                    m_lAttackHost = id,
                    m_lTargetID = monsterId,
                    m_vDT = [(int)KQ_DamageType.normal],
                    m_vDV = [9],
                };
                new CS_DEFENDLIST_REQ([hit, hit]).Send(sender);
                break;
            case 1:
                sender.Broadcast(new CC_CHAR_UNIT(null, id, bAuto: false));
                break;
            case 2:
                sender.ReportObjectState(
                    KQ_NetOBJType.Unit,
                    monsterId,
                    new CC_UNIT(new() { m_iHP = 100, m_lHostID = id })
                );
                break;
            default:
                bool[] noButtons = new bool[(int)KQ_JoyCMD.Count];
                sender.Broadcast(new CC_JOYCMD { m_vCMDs = [.. noButtons], m_lUnitID = id });
                break;
        }
    }
}
