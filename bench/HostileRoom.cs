using System.Diagnostics;
using Orvane.Game;
using Orvane.Peer;
using Orvane.Scenarios;
using Orvane.Service;
using P6NetCommon;
using P6NetLib;

namespace Orvane.Bench;

/// <summary>
/// Two players fight through a trial at 60 frames a second, first among themselves and then beside peers who send
/// whatever does harm. ORVANE_MINUTES says for how long.
/// </summary>
public sealed class HostileRoom : Topic
{
    private const int Trial = 1010100;
    private const int Level = 90;
    private const int Peers = 3;
    private const float FrameSeconds = 1f / 60;

    private static readonly double Minutes = double.Parse(Environment.GetEnvironmentVariable("ORVANE_MINUTES") ?? "1");

    public override void Run()
    {
        using var scenario = new Scenario { RealTime = true };
        Player[] players = [Enter("Ada"), Enter("Bo")];
        Play(scenario, players, "alone", TimeSpan.FromMinutes(Math.Min(1, Minutes)));

        using var end = new CancellationTokenSource();
        var peers = Enumerable
            .Range(0, Peers)
            .Select(seed => new Thread(() => DoHarm(scenario, seed, end.Token)) { IsBackground = true })
            .ToList();
        peers.ForEach(peer => peer.Start());
        Play(scenario, players, $"beside {Peers} hostile peers", TimeSpan.FromMinutes(Minutes));
        end.Cancel();
        peers.ForEach(peer => peer.Join());

        Player Enter(string name) => scenario.StartHero(level: Level, nickname: name).EnterStage(Trial);
    }

    private static void Play(Scenario scenario, Player[] players, string how, TimeSpan span)
    {
        var (frames, worst, slow, longest, lost) = (0, 0.0, 0, 0.0, 0);
        for (var watch = Stopwatch.StartNew(); watch.Elapsed < span; frames++)
        {
            foreach (var player in players)
            {
                var (processor, start) = (ProcessorTime(), Stopwatch.GetTimestamp());
                bool wasOnline = player.IsOnline(GROUP_TYPE.GAME_ROOM);
                player.Client.Frame(FrameSeconds);
                double spent = ProcessorTime() - processor;
                (worst, longest) = (
                    Math.Max(worst, spent),
                    Math.Max(longest, Stopwatch.GetElapsedTime(start).TotalMilliseconds)
                );
                slow += spent > 50 ? 1 : 0;
                lost += wasOnline && !player.IsOnline(GROUP_TYPE.GAME_ROOM) ? 1 : 0;
                player.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.use_active;
            }

            scenario.Service.Clock.PassTime(TimeSpan.FromSeconds(FrameSeconds));
            Thread.Sleep((int)Math.Max(0, frames * 1000 * FrameSeconds - watch.Elapsed.TotalMilliseconds));
        }

        Report(
            $"{how}: {frames} frames; longest on the processor, and by the clock",
            $"{worst, 6:F1} ms {longest, 6:F1} ms"
        );
        Report($"{how}: frames over 50 ms, and sessions lost", $"{slow, 6} {lost, 6}");
    }

    private static void DoHarm(Scenario scenario, int seed, CancellationToken end)
    {
        var random = new Random(seed);
        var player = new BarePlayer(scenario.Service.Address, $"Eve{seed}").LogIn();
        scenario.InService(service => Veterans.CreateHero(service, player.Account, Level));
        while (!end.IsCancellationRequested)
        {
            try
            {
                using var session = player.Enter(login =>
                    (login.nMapID, login.eType) =
                        random.Next(4) == 0 ? (0, GROUP_TYPE.CHAT_CHANNEL) : (Trial, GROUP_TYPE.GAME_ROOM)
                );
                session.IsDeaf = true;
                for (
                    int sent = random.Next(200_000);
                    sent > 0 && session.Traffic != null && !end.IsCancellationRequested;
                    sent--
                )
                {
                    Send(session, player.Account, random);
                    if (sent % 100 == 0)
                        Thread.Sleep(1);
                }
            }
            catch (InvalidOperationException)
            {
                // The login was refused, or a close came in place of its answer.
            }
        }
    }

    private static void Send(BareSession session, long id, Random random)
    {
        long other = random.Next(1, 5);
        CS_MESSAGE message = random.Next(12) switch
        {
            0 => new CS_BROADCASTING(
                new CC_ENTER
                {
                    m_lUnitID = id,
                    m_bReply = true,
                    m_iClassID = random.Next(5),
                }
            ),
            1 => new CS_BROADCASTING(
                new CC_EQUIPITEMINFO { m_lUnitID = id, m_iItemID = [.. Enumerable.Range(0, 200)] }
            ),
            2 => new CS_BROADCASTING(new CC_CHAT { m_strMSG = new string('W', random.Next(3000)) }),
            3 => new CS_BROADCASTING(
                new CC_RUN_TO
                {
                    m_lUnitID = 10101,
                    m_lGoalID = other,
                    m_fPosX = float.NaN,
                }
            ),
            4 => new CS_DEFENDLIST_REQ([.. Enumerable.Repeat(Hit(10_000), 150)]),
            5 => Hit(100_000_000),
            6 => new CS_SHOWOFF
            {
                eShowType = SHOW_TYPE.Item,
                btShowKind = (byte)random.Next(10),
                strShowKey = "text_key_showoff",
            },
            7 => new CS_RTDUEL_INVITE_REQ { lTargetID = other },
            8 => new CS_OBJACT_LIST_REQ(),
            _ => new CS_BROADCASTING(
                new CC_JOYCMD
                {
                    m_lUnitID = id,
                    m_fPosX = random.Next(-20, 20),
                    m_vCMDs = [.. new bool[7]],
                }
            ),
        };
        var packet = message.ToPacket();
        for (
            int changes = random.Next(3) == 0 ? 3 : 0;
            changes > 0 && packet.GetSize() > CPacket.m_wHeaderSize;
            changes--
        )
        {
            packet.Bytes[random.Next(CPacket.m_wHeaderSize, packet.GetSize())] = (byte)random.Next(256);
        }
        session.Send(packet);
        if (random.Next(10) == 0)
        {
            session.Act(
                KQ_NetOBJType.Unit,
                random.Next(10_000, 11_000),
                new CC_UNIT(new() { m_iHP = 1000, m_lHostID = id }) { m_iSpawnID = random.Next(100, 105) }
            );
        }

        CS_DEFEND_REQ Hit(int damage) =>
            new()
            {
                m_btAttackTYPE = (byte)random.Next(3),
                m_lAttackHost = random.Next(2) == 0 ? id : 10101,
                m_btTargetTYPE = (byte)random.Next(3),
                m_lTargetID = random.Next(2) == 0 ? other : 10101,
                m_iDamage = damage,
                m_vDT = [1],
                m_vDV = [damage],
            };
    }
}
