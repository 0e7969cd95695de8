using System.Diagnostics;
using Orvane.Game;
using Orvane.Peer;
using Orvane.Scenarios;
using Orvane.Service;
using P6NetCommon;
using P6NetLib;

namespace Orvane.Bench;

/// <summary>
/// Two players take part in the Trial of Valour with 60 frames a second, first alone and then together with programs
/// that send harmful messages. No frame should take much longer because of them, and no player should lose the
/// connection. The environment variable ORVANE_MINUTES says how long this takes.
/// </summary>
public sealed class HostileRoom : Topic
{
    private const int TrialStageId = 1010100;
    private const int HeroLevel = 90;
    private const int AttackerCount = 3;
    private const float FrameSeconds = 1f / 60;
    private const double SlowFrameMilliseconds = 50;

    private static readonly double Minutes = double.Parse(Environment.GetEnvironmentVariable("ORVANE_MINUTES") ?? "1");

    /// <summary>Plays without attackers first, and then with them.</summary>
    public override void Run()
    {
        using var scenario = new Scenario { RealTime = true };
        Player[] players = [Enter("Ada"), Enter("Bo")];
        Play(scenario, players, "alone", TimeSpan.FromMinutes(Math.Min(1, Minutes)));

        using var end = new CancellationTokenSource();
        var attackers = Enumerable
            .Range(0, AttackerCount)
            .Select(seed => new Thread(() => SendHarmfulMessages(scenario, seed, end.Token)) { IsBackground = true })
            .ToList();
        attackers.ForEach(attacker => attacker.Start());
        Play(scenario, players, $"with {AttackerCount} attackers", TimeSpan.FromMinutes(Minutes));
        end.Cancel();
        attackers.ForEach(attacker => attacker.Join());

        Player Enter(string name) => scenario.StartHero(level: HeroLevel, nickname: name).EnterStage(TrialStageId);
    }

    /// <summary>
    /// Lets the players fight automatically for some time, and prints slow frames and lost connections.
    /// </summary>
    private static void Play(Scenario scenario, Player[] players, string how, TimeSpan duration)
    {
        int frames = 0;
        int slowFrames = 0;
        int lostSessions = 0;
        double maxProcessorTime = 0;
        double maxFrameTime = 0;
        var watch = Stopwatch.StartNew();
        while (watch.Elapsed < duration)
        {
            foreach (var player in players)
            {
                bool wasOnline = player.IsConnectedTo(GROUP_TYPE.GAME_ROOM);
                double processorStart = ProcessorTime();
                long start = Stopwatch.GetTimestamp();
                player.Client.Frame(FrameSeconds);
                double processorTime = ProcessorTime() - processorStart;
                double frameTime = Stopwatch.GetElapsedTime(start).TotalMilliseconds;

                maxProcessorTime = Math.Max(maxProcessorTime, processorTime);
                maxFrameTime = Math.Max(maxFrameTime, frameTime);
                if (processorTime > SlowFrameMilliseconds)
                    slowFrames++;

                if (wasOnline && !player.IsConnectedTo(GROUP_TYPE.GAME_ROOM))
                    lostSessions++;

                player.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.use_active;
            }

            scenario.Service.Clock.PassTime(TimeSpan.FromSeconds(FrameSeconds));
            double dueMilliseconds = frames * 1000 * FrameSeconds;
            Thread.Sleep((int)Math.Max(0, dueMilliseconds - watch.Elapsed.TotalMilliseconds));
            frames++;
        }

        Report(
            $"{how}: {frames} frames; longest on the processor, and by the clock",
            $"{maxProcessorTime, 6:F1} ms {maxFrameTime, 6:F1} ms"
        );
        Report($"{how}: frames over 50 ms, and sessions lost", $"{slowFrames, 6} {lostSessions, 6}");
    }

    /// <summary>
    /// Connects to the room server again and again, and sends random messages. Runs on a thread of its own.
    /// </summary>
    private static void SendHarmfulMessages(Scenario scenario, int seed, CancellationToken end)
    {
        var random = new Random(seed);
        var player = new BarePlayer(scenario.Service.Address, $"Eve{seed}").LogIn();
        scenario.InService(service => Veterans.CreateHero(service, player.Account, HeroLevel));
        while (!end.IsCancellationRequested)
        {
            try
            {
                // Every fourth time, the messages go to the chat instead of the trial.
                bool isChat = random.Next(4) == 0;
                using var session = player.EnterRoom(login =>
                {
                    login.nMapID = isChat ? 0 : TrialStageId;
                    login.eType = isChat ? GROUP_TYPE.CHAT_CHANNEL : GROUP_TYPE.GAME_ROOM;
                });
                session.IgnoresMessages = true;
                int messagesLeft = random.Next(200_000);
                while (messagesLeft > 0 && session.Traffic != null && !end.IsCancellationRequested)
                {
                    Send(session, player.Account, random);
                    if (messagesLeft % 100 == 0)
                        Thread.Sleep(1);

                    messagesLeft--;
                }
            }
            catch (InvalidOperationException)
            {
                // The service has refused the login, or has closed the connection at once. The loop tries again.
            }
        }
    }

    /// <summary>Sends a random message, and damages every third one.</summary>
    private static void Send(BareSession session, long ownId, Random random)
    {
        const int damagedBytes = 3;

        var packet = CreateMessage(ownId, random).ToPacket();
        bool isDamaged = random.Next(3) == 0 && packet.GetSize() > CPacket.m_wHeaderSize;
        for (int i = 0; isDamaged && i < damagedBytes; i++)
            packet.Bytes[random.Next(CPacket.m_wHeaderSize, packet.GetSize())] = (byte)random.Next(256);

        session.Send(packet);

        // Sometimes also changes the state of a monster, as if this player controlled it.
        if (random.Next(10) == 0)
        {
            session.ReportObjectState(
                KQ_NetOBJType.Unit,
                random.Next(10_000, 11_000),
                new CC_UNIT(new() { m_iHP = 1000, m_lHostID = ownId }) { m_iSpawnID = random.Next(100, 105) }
            );
        }
    }

    /// <summary>Creates messages with wrong ids, impossible damage, invalid numbers or too much data.</summary>
    private static CS_MESSAGE CreateMessage(long ownId, Random random)
    {
        const int monsterId = 10101;

        long otherId = random.Next(1, 5);
        return random.Next(12) switch
        {
            0 => new CS_BROADCASTING(
                new CC_ENTER
                {
                    m_lUnitID = ownId,
                    m_bReply = true,
                    m_iClassID = random.Next(5),
                }
            ),
            1 => new CS_BROADCASTING(
                new CC_EQUIPITEMINFO { m_lUnitID = ownId, m_iItemID = [.. Enumerable.Range(0, 200)] }
            ),
            2 => new CS_BROADCASTING(new CC_CHAT { m_strMSG = new string('W', random.Next(3000)) }),
            3 => new CS_BROADCASTING(
                new CC_RUN_TO
                {
                    m_lUnitID = monsterId,
                    m_lGoalID = otherId,
                    m_fPosX = float.NaN,
                }
            ),
            4 => new CS_DEFENDLIST_REQ([.. Enumerable.Repeat(CreateHit(10_000), 150)]),
            5 => CreateHit(100_000_000),
            6 => new CS_SHOWOFF
            {
                eShowType = SHOW_TYPE.Item,
                btShowKind = (byte)random.Next(10),
                strShowKey = "text_key_showoff",
            },
            7 => new CS_RTDUEL_INVITE_REQ { lTargetID = otherId },
            8 => new CS_OBJACT_LIST_REQ(),
            _ => new CS_BROADCASTING(
                new CC_JOYCMD
                {
                    m_lUnitID = ownId,
                    m_fPosX = random.Next(-20, 20),
                    m_vCMDs = [.. new bool[7]],
                }
            ),
        };

        CS_DEFEND_REQ CreateHit(int damage) =>
            new()
            {
                m_btAttackTYPE = (byte)random.Next(3),
                m_lAttackHost = random.Next(2) == 0 ? ownId : monsterId,
                m_btTargetTYPE = (byte)random.Next(3),
                m_lTargetID = random.Next(2) == 0 ? otherId : monsterId,
                m_iDamage = damage,
                m_vDT = [1],
                m_vDV = [damage],
            };
    }
}
