using System.Diagnostics;
using System.Text;
using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>A network fault that a test can apply to a single request.</summary>
public enum Mishap
{
    None,

    /// <summary>The request never reaches the service.</summary>
    Refused,

    /// <summary>The service refuses the request with an error code.</summary>
    Denied,

    /// <summary>The service carries the request out, but its reply is lost.</summary>
    Lost,

    /// <summary>Only the first half of the reply arrives.</summary>
    Cut,

    /// <summary>The reply takes a few seconds.</summary>
    Slow,

    /// <summary>The reply never arrives, and the connection stays open.</summary>
    Stalled,

    /// <summary>The request reaches the service twice.</summary>
    Repeated,
}

/// <summary>
/// Makes test runs repeatable, however busy the machine is. Everything that the players send in a frame is delivered
/// before the next frame: first the messages, then the web calls. The players get their replies in a fixed order.
/// </summary>
public sealed class Lockstep(LocalService service)
{
    /// <summary>Game time that a reply takes with <see cref="Mishap.Slow"/>.</summary>
    private const float SlowSeconds = 2.5f;

    /// <summary>How long a delivery can take on a busy machine. After that, the test fails.</summary>
    private static readonly TimeSpan LongestDelivery = TimeSpan.FromMinutes(2);

    private static readonly byte[] Denial = Encoding.UTF8.GetBytes(
        Reply.CreateWithResult(Refusal.UnspecifiedReason).ToString()
    );

    private readonly List<Connection> connections = [];

    /// <summary>
    /// What the service had done and the players had sent when everything had arrived last. As long as both are the
    /// same, nothing new has to arrive.
    /// </summary>
    private (long Work, long Traffic) settled = (-1, 0);

    /// <summary>Chooses the fault for each request to the service, by player and name of the call.</summary>
    public Func<Player, string, Mishap> Fate { get; set; } = (_, _) => Mishap.None;

    public void Add(Player player)
    {
        player.IsInLockstep = true;
        connections.Add(new Connection(player));
    }

    /// <summary>
    /// Stops holding back a player's web calls. Call this before the game shuts down: it then runs its last frames by
    /// itself, so no step would deliver the calls.
    /// </summary>
    public void LetGo(Player player)
    {
        if (connections.Find(connection => connection.Player == player) is not { } connection)
            return;
        connection.IsLetGo = true;
        foreach (var request in connection.Requests.ToList())
        {
            if (request.Mishap == null)
                Send(connection, request);
            connection.Finish(request);
        }
    }

    public void Remove(Player player) => connections.RemoveAll(connection => connection.Player == player);

    /// <summary>Waits until all messages have arrived and the service has nothing left to do.</summary>
    public void Settle()
    {
        var current = Client.Current;
        connections.ForEach(connection => connection.WatchSessions());
        current.MakeCurrent();
        Await(IsQuiet);
    }

    /// <summary>
    /// Delivers everything that the players have sent in the last frame, and all replies that are due.
    /// </summary>
    /// <param name="seconds">Game time that has passed in this frame.</param>
    public void Deliver(float seconds)
    {
        Settle();
        foreach (var connection in connections)
        {
            foreach (var request in connection.Requests.ToList())
            {
                if (request.Mishap == null)
                {
                    Send(connection, request);
                    Settle();
                }

                request.Waited += seconds;
                bool isDue = request.Mishap switch
                {
                    Mishap.Stalled => false,
                    Mishap.Slow => request.Waited >= SlowSeconds,
                    _ => true,
                };
                if (isDue)
                    connection.Finish(request);
            }
        }

        Await(() => connections.TrueForAll(connection => !connection.Player.Client.HasBackgroundWork));
        connections.ForEach(connection => connection.HandOverMessages());
    }

    /// <summary>Waits in real time, without a frame.</summary>
    private static void Await(Func<bool> condition)
    {
        long start = Stopwatch.GetTimestamp();
        for (int round = 0; !condition(); round++)
        {
            if (Stopwatch.GetElapsedTime(start) > LongestDelivery)
                throw new TestFailure("Something that was sent does not arrive");

            // Most deliveries take less time than the shortest sleep.
            if (round < 4)
                Thread.Yield();
            else
                Thread.Sleep(1);
        }
    }

    /// <summary>Chooses the fault of the request, sends it to the service, and keeps the reply.</summary>
    private void Send(Connection connection, Request request)
    {
        string address = request.Transfer.Address.Split('?')[0];
        bool isLocalFile = address.StartsWith(Uri.UriSchemeFile, StringComparison.Ordinal);
        request.Mishap = isLocalFile ? Mishap.None : Fate(connection.Player, Path.GetFileNameWithoutExtension(address));
        try
        {
            int sendCount = request.Mishap switch
            {
                Mishap.Refused or Mishap.Denied => 0,
                Mishap.Repeated => 2,
                _ => 1,
            };
            for (int i = 0; i < sendCount; i++)
            {
                request.Reply = connection
                    .Transport(request.Transfer, abort: default)
                    .WaitAsync(LongestDelivery)
                    .GetAwaiter()
                    .GetResult();
            }

            request.Reply = request.Mishap switch
            {
                Mishap.Denied => Denial,
                Mishap.Lost => null,
                Mishap.Cut => request.Reply![..(request.Reply!.Length / 2)],
                _ => request.Reply,
            };
        }
        catch (Exception failure) when (failure is HttpRequestException or IOException)
        {
            request.Reply = null;
            request.Failure = failure;
        }
    }

    /// <summary>
    /// True if the players and the service have received all messages, and the service has nothing left to do.
    /// </summary>
    private bool IsQuiet()
    {
        if (!service.IsRunning)
            return connections.TrueForAll(connection => connection.KnowsEverySession && !connection.Counters.Any());

        bool isUnchanged = settled == (service.PostedWorkCount, connections.Sum(connection => connection.Traffic));
        if (isUnchanged)
            return true;

        return service
            .Run(() =>
            {
                // Read these first, because more can arrive during the following checks.
                long work = service.PostedWorkCount;
                long traffic = connections.Sum(connection => connection.Traffic);

                // What one side has sent, the other must have received.
                var countersOfService = service.RoomServer.FlushAll().Order();
                var countersOfPlayers = connections
                    .SelectMany(connection => connection.Counters)
                    .Select(counter => (counter.Received, counter.Sent))
                    .Order();
                bool isQuiet =
                    connections.TrueForAll(connection => connection.KnowsEverySession)
                    && countersOfService.SequenceEqual(countersOfPlayers)
                    && service.PendingWorkCount == 0;
                if (isQuiet)
                    settled = (work, traffic);
                return isQuiet;
            })
            .GetAwaiter()
            .GetResult();
    }

    /// <summary>A web call or download that waits for its delivery.</summary>
    private sealed class Request(WebTransfer transfer)
    {
        public WebTransfer Transfer => transfer;

        public TaskCompletionSource<byte[]> Outcome { get; } = new();

        /// <summary>What goes wrong with the request, or null if it was not sent yet.</summary>
        public Mishap? Mishap { get; set; }

        public byte[]? Reply { get; set; }

        public Exception? Failure { get; set; }

        /// <summary>Game time since the request was sent, in seconds.</summary>
        public float Waited { get; set; }
    }

    /// <summary>
    /// The connections of one player. This class is also the clock of their sessions: it counts the sessions that are
    /// created, and keeps them from timing out.
    /// </summary>
    private sealed class Connection : TimeProvider
    {
        private readonly List<(GROUP_TYPE Type, CPacket Packet)> inbox = [];
        private readonly HashSet<CSession> connected = [];
        private KQ_NetworkCtrl? network;
        private KQ_Session[] hosts = [];
        private int createdCount;
        private int closedCount;

        public Connection(Player player)
        {
            Player = player;
            Transport = player.InGame(() => Web.Transport);
            Web.Transport = Hold;
        }

        public Player Player { get; }

        /// <summary>Sends a request to the service at once.</summary>
        public WebTransport Transport { get; }

        /// <summary>True if requests are sent at once, because no more frames deliver them.</summary>
        public bool IsLetGo { get; set; }

        public List<Request> Requests { get; } = [];

        /// <summary>How many messages the player has sent and received in each session.</summary>
        public IEnumerable<(uint Sent, uint Received)> Counters =>
            hosts.Select(host => host.Traffic).OfType<(uint, uint)>();

        /// <summary>Changes whenever the game sends something, or opens or closes a session.</summary>
        public long Traffic => ((long)createdCount << 40) + Counters.Sum(counter => counter.Sent + (1L << 32));

        /// <summary>True if the game has been told that its sessions were opened or closed.</summary>
        public bool KnowsEverySession
        {
            get
            {
                lock (inbox)
                    return createdCount - closedCount == connected.Count && connected.Count == Counters.Count();
            }
        }

        public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period)
        {
            createdCount++;
            return base.CreateTimer(_ => { }, null, dueTime, period);
        }

        /// <summary>Takes over the sessions of the game, which creates new ones when it restarts.</summary>
        public void WatchSessions()
        {
            var current = Player.InGame(() => KQ_SingletonOBJ<KQ_ResMGR>.a_vExisting?.a_vNetworkCtrl);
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

        /// <summary>Gives the game all messages that have arrived, in an order that is always the same.</summary>
        public void HandOverMessages()
        {
            lock (inbox)
            {
                foreach (var (_, packet) in inbox.OrderBy(message => message.Type))
                    network!.OnSESSION_MSG(packet);
                inbox.Clear();
            }
        }

        /// <summary>Gives the game the reply or the failure.</summary>
        public void Finish(Request request)
        {
            if (!Forget(request))
                return;
            if (request.Reply is { } reply)
            {
                request.Outcome.SetResult(reply);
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

        /// <summary>Removes a request from the list. Returns false if it was removed before.</summary>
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
                    closedCount++;
                }
            }
        }
    }
}
