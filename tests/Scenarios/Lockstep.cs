using System.Diagnostics;
using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>A network fault that a test can apply to a single request.</summary>
public enum Mishap
{
    None,
    Refused,
    Lost,
    Cut,
    Slow,
    Stalled,
    Repeated,
}

/// <summary>
/// Makes test runs repeatable, however busy the machine is. Everything that the players send in a frame is delivered
/// before the next frame: first the messages, then the web calls. The players get their answers in a fixed order.
/// </summary>
public sealed class Lockstep(LocalService service)
{
    private const float SlowSeconds = 2.5f;

    private static readonly TimeSpan LongestDelivery = TimeSpan.FromMinutes(2);

    private readonly List<Line> lines = [];
    private (long Work, long Traffic) settled = (-1, 0);

    /// <summary>Chooses the fault for each request to the service, by player and name of the call.</summary>
    public Func<Player, string, Mishap> Fate { get; set; } = (_, _) => Mishap.None;

    public void Add(Player player)
    {
        player.IsInLockstep = true;
        lines.Add(new Line(player));
    }

    /// <summary>
    /// Stops holding back a player's web calls. Call this before the game shuts down: it then runs its last frames by
    /// itself, so no step would deliver the calls.
    /// </summary>
    public void LetGo(Player player)
    {
        if (lines.Find(line => line.Player == player) is not { } line)
            return;
        line.IsLetGo = true;
        foreach (var request in line.Requests.ToList())
        {
            if (request.Mishap == null)
                Send(line, request);
            line.Finish(request);
        }
    }

    public void Remove(Player player) => lines.RemoveAll(line => line.Player == player);

    /// <summary>Waits until all messages have arrived and the service has nothing left to do.</summary>
    public void Settle()
    {
        var current = Client.Current;
        lines.ForEach(line => line.WatchSessions());
        current.MakeCurrent();
        Await(IsQuiet);
    }

    public void Deliver(float seconds)
    {
        Settle();
        foreach (var line in lines)
        {
            foreach (var request in line.Requests.ToList())
            {
                if (request.Mishap == null)
                {
                    Send(line, request);
                    Settle();
                }

                request.Waited += seconds;
                if (
                    request.Mishap != Mishap.Stalled
                    && (request.Mishap != Mishap.Slow || request.Waited >= SlowSeconds)
                )
                {
                    line.Finish(request);
                }
            }
        }

        Await(() => lines.TrueForAll(line => !line.Player.Client.HasBackgroundWork));
        lines.ForEach(line => line.HandOverMessages());
    }

    private static void Await(Func<bool> done)
    {
        long began = Stopwatch.GetTimestamp();
        for (int round = 0; !done(); round++)
        {
            if (Stopwatch.GetElapsedTime(began) > LongestDelivery)
                throw new TestFailure("Something that was sent does not arrive");
            if (round < 4)
                Thread.Yield();
            else
                Thread.Sleep(1);
        }
    }

    private void Send(Line line, Request request)
    {
        string address = request.Transfer.Address.Split('?')[0];
        bool isLocalFile = address.StartsWith(Uri.UriSchemeFile, StringComparison.Ordinal);
        request.Mishap = isLocalFile ? Mishap.None : Fate(line.Player, Path.GetFileNameWithoutExtension(address));
        try
        {
            for (
                int i = request.Mishap switch
                {
                    Mishap.Refused => 0,
                    Mishap.Repeated => 2,
                    _ => 1,
                };
                i > 0;
                i--
            )
            {
                request.Answer = line.Transport(request.Transfer, default)
                    .WaitAsync(LongestDelivery)
                    .GetAwaiter()
                    .GetResult();
            }
            request.Answer = request.Mishap switch
            {
                Mishap.Lost => null,
                Mishap.Cut => request.Answer![..(request.Answer!.Length / 2)],
                _ => request.Answer,
            };
        }
        catch (Exception failure) when (failure is HttpRequestException or IOException)
        {
            (request.Answer, request.Failure) = (null, failure);
        }
    }

    private bool IsQuiet()
    {
        if (!service.IsRunning)
            return lines.TrueForAll(line => line.HasHeardOfEverySession && !line.Ends.Any());
        if (settled == (service.PostedWorkCount, lines.Sum(line => line.Traffic)))
            return true;
        return service
            .Run(() =>
            {
                var (work, traffic) = (service.PostedWorkCount, lines.Sum(line => line.Traffic));
                var ends = service.RoomServer.FlushAll();
                bool quiet =
                    lines.TrueForAll(line => line.HasHeardOfEverySession)
                    && ends.Order()
                        .SequenceEqual(
                            lines.SelectMany(line => line.Ends).Select(end => (end.Received, end.Sent)).Order()
                        )
                    && service.PendingWorkCount == 0;
                settled = quiet ? (work, traffic) : settled;
                return quiet;
            })
            .GetAwaiter()
            .GetResult();
    }

    private sealed class Request(WebTransfer transfer)
    {
        public WebTransfer Transfer => transfer;

        public TaskCompletionSource<byte[]> Outcome { get; } = new();

        public Mishap? Mishap { get; set; }

        public byte[]? Answer { get; set; }

        public Exception? Failure { get; set; }

        public float Waited { get; set; }
    }

    /// <summary>
    /// The connections of one player. This class is also the clock of their sessions: it counts the sessions that are
    /// created, and keeps them from timing out.
    /// </summary>
    private sealed class Line : TimeProvider
    {
        private readonly List<(GROUP_TYPE Type, CPacket Packet)> inbox = [];
        private readonly HashSet<CSession> connected = [];
        private KQ_NetworkCtrl? network;
        private KQ_Session[] hosts = [];
        private int made,
            closed;

        public Line(Player player)
        {
            (Player, Transport) = (player, player.Ask(() => Web.Transport));
            Web.Transport = Hold;
        }

        public Player Player { get; }

        public WebTransport Transport { get; }

        public bool IsLetGo { get; set; }

        public List<Request> Requests { get; } = [];

        public IEnumerable<(uint Sent, uint Received)> Ends =>
            hosts.Select(host => host.Traffic).OfType<(uint, uint)>();

        /// <summary>Changes whenever the game sends something, or opens or closes a session.</summary>
        public long Traffic => ((long)made << 40) + Ends.Sum(end => end.Sent + (1L << 32));

        public bool HasHeardOfEverySession
        {
            get
            {
                lock (inbox)
                    return made - closed == connected.Count && connected.Count == Ends.Count();
            }
        }

        public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period)
        {
            made++;
            return base.CreateTimer(_ => { }, null, dueTime, period);
        }

        public void WatchSessions()
        {
            var current = Player.Ask(() => KQ_SingletonOBJ<KQ_ResMGR>.a_vExisting?.a_vNetworkCtrl);
            if (current == null || current == network)
                return;
            network = current;
            hosts = [.. Enumerable.Range(0, (int)GROUP_TYPE.COUNT).Select(type => current.GetHost((GROUP_TYPE)type)!)];
            foreach (var host in hosts)
            {
                host.Clock = this;
                host.SetEventCallback(packet => Receive(host.a_eType, packet));
            }
        }

        public void HandOverMessages()
        {
            lock (inbox)
            {
                foreach (var (_, packet) in inbox.OrderBy(message => message.Type))
                    network!.OnSESSION_MSG(packet);
                inbox.Clear();
            }
        }

        public void Finish(Request request)
        {
            if (!Forget(request))
                return;
            if (request.Answer is { } answer)
            {
                request.Outcome.SetResult(answer);
            }
            else
            {
                request.Outcome.SetException(
                    request.Failure ?? new HttpRequestException($"The request met a mishap: {request.Mishap}")
                );
            }
        }

        // Holds a web call back until the next step. No other thread works on the call in the meantime.
        private Task<byte[]> Hold(WebTransfer transfer, CancellationToken abort)
        {
            if (IsLetGo)
                return Transport(transfer, abort);
            var request = new Request(transfer);
            Requests.Add(request);
            Player.Client.EndBackgroundWork();
            abort.Register(() => Forget(request));
            return request.Outcome.Task;
        }

        private bool Forget(Request request)
        {
            bool wasHeld = Requests.Remove(request);
            if (wasHeld)
                Player.Client.BeginBackgroundWork();
            return wasHeld;
        }

        private void Receive(GROUP_TYPE type, CPacket packet)
        {
            lock (inbox)
            {
                inbox.Add((type, packet));
                if (packet.GetID() == (short)LOCAL_EVENT.SESSION_CONNECT)
                {
                    connected.Add(packet.Session!);
                }
                else if (packet.GetID() == (short)LOCAL_EVENT.SESSION_CLOSE)
                {
                    connected.Remove(packet.Session!);
                    closed++;
                }
            }
        }
    }
}
