using System.Net;
using System.Net.Sockets;

namespace Orvane.Service;

/// <summary>
/// Accepts the connections of the clients to towns, stages and chats, and passes their messages to the rooms. All of
/// its state belongs to the service thread.
/// </summary>
public sealed class RoomServer : IDisposable
{
    /// <summary>A connection without any message for this long is closed.</summary>
    private const int IdleMilliseconds = 45000;

    // PERF: without collecting messages, a full room takes three times as much processor time, and with half of this
    // time nearly twice as much.
    private const int LongestBatchMilliseconds = 33;

    /// <summary>
    /// If more messages of a connection are waiting, nothing more is read from it until the service has caught up.
    /// </summary>
    private const int MaxWaitingMessages = 64;

    private readonly ServiceThread thread;
    private readonly HashSet<Connection> connections = [];
    private readonly HashSet<Connection> unflushedConnections = [];
    private readonly Dictionary<long, MessageRateLimit> rateLimits = [];
    private readonly Dictionary<RoomKey, Room> rooms = [];
    private TimeSpan nextFlush;
    private Socket? listener;
    private Task accepting = Task.CompletedTask;

    internal RoomServer(LocalService service, ServiceThread thread)
    {
        Service = service;
        this.thread = thread;
    }

    /// <summary>Raised on the service thread for each message of a player.</summary>
    public event Action<CS_PROTOCOL>? MessageReceived;

    /// <summary>Only for the service thread.</summary>
    public int ConnectionCount => connections.Count;

    /// <summary>
    /// Number of sessions that are logged in. A session that has been replaced by a newer one of the same player no
    /// longer counts, even if its connection is still open.
    /// </summary>
    public int MemberCount => Members.Count();

    internal LocalService Service { get; }

    /// <summary>The notices of the ticker, separated by backslashes.</summary>
    internal string Advertisement { get; private set; } = "";

    /// <summary>The invitations of the players, with the room of the host and the time.</summary>
    internal Dictionary<(long Host, long Guest), (RoomKey Room, TimeSpan At)> Invitations { get; } = [];

    /// <summary>
    /// What the bosses of a stage have dropped for a player. The list is not part of the room, because the room may
    /// close while the player is disconnected.
    /// </summary>
    internal Dictionary<(long Account, int Map), CS_MONITEMDROP_ACK> Drops { get; } = [];

    /// <summary>For each player, the town channel in which they were last.</summary>
    internal Dictionary<long, int> TownChannels { get; } = [];

    internal Hires Hires => field ??= new(Service);

    internal Trials Trials => field ??= new(this);

    internal Matchmaker Matchmaker => field ??= new(Service);

    /// <summary>
    /// All sessions that are logged in. A player can have one in a town or stage, and others in a chat channel and the
    /// guild chat.
    /// </summary>
    internal IEnumerable<RoomMember> Members =>
        connections.Select(connection => connection.Member).OfType<RoomMember>();

    /// <summary>
    /// One session for each player, for notices. It is the session of the town or stage if there is one, so that a
    /// notice arrives in the right order with the hits of a fight.
    /// </summary>
    internal IEnumerable<RoomMember> PlayerSessions =>
        Members.OrderBy(member => member.Room.Key.Type).DistinctBy(member => member.Account);

    internal IEnumerable<Room> Rooms => rooms.Values;

    /// <summary>
    /// Tells every player that the service is going to restart. Players who are disconnected at the moment are told
    /// when they come back.
    /// </summary>
    public void AnnounceMaintenance() => thread.Post(() => PersonalNotices.SendToAll(Service, new CS_MAINTAIN_ACK()));

    /// <summary>Sets the notices of the ticker for all players. They are separated by backslashes.</summary>
    public void Advertise(string notices) =>
        thread.Post(() =>
        {
            Advertisement = notices;
            SendToEachPlayer(new CS_ADVERTISEMENT_ACK { strAD = notices });
        });

    /// <summary>Breaks connections without a message to the clients, as a network failure would.</summary>
    /// <param name="account">The player to disconnect, or null for all players.</param>
    /// <param name="type">The type of session to disconnect, or null for all types.</param>
    public void Disconnect(long? account = null, GROUP_TYPE? type = null) =>
        thread.Post(() =>
        {
            var matchingMembers = Members
                .Where(member => account == null || member.Account == account)
                .Where(member => type == null || member.Room.Key.Type == type)
                .ToList();
            foreach (var member in matchingMembers)
                member.Connection.Close(atOnce: true);
        });

    /// <summary>
    /// Sends the messages that wait for a player's town or stage, and returns how many packets that session has sent
    /// and received. Returns null if the player is in no town or stage. Only for the service thread.
    /// </summary>
    public (uint Sent, uint Received)? FlushRoomOf(long account)
    {
        var member = Members.FirstOrDefault(member =>
            member.Account == account && member.Room.Key.Type == GROUP_TYPE.GAME_ROOM
        );
        member?.Connection.Session.Flush();
        return member?.Connection.Session.Traffic;
    }

    /// <summary>
    /// Sends all waiting messages, and returns how many packets each session has sent and received. Only for the
    /// service thread.
    /// </summary>
    public List<(uint Sent, uint Received)> FlushAll()
    {
        foreach (var connection in connections)
            connection.Session.Flush();
        return
        [
            .. connections
                .Where(connection => !connection.HasEnded)
                .Select(connection => connection.Session.IsValid() ? connection.Session.Traffic : (uint.MaxValue, 0)),
        ];
    }

    public void Dispose()
    {
        listener?.Dispose();
        accepting.Wait();
        thread.Post(() =>
        {
            foreach (var connection in connections)
                connection.Session.Close();
            connections.Clear();
        });
    }

    /// <summary>
    /// Begins to accept connections, and returns the port. For port 0, the system chooses a free one.
    /// </summary>
    internal int Listen(int port)
    {
        listener?.Dispose();
        listener = new Socket(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp);
        listener.Bind(new IPEndPoint(IPAddress.Loopback, port));
        listener.Listen();
        accepting = AcceptConnections(listener);
        return ((IPEndPoint)listener.LocalEndPoint!).Port;
    }

    /// <summary>
    /// Ends all sessions of an account because another device has taken it over. The clients show that as the reason.
    /// </summary>
    internal void DisconnectOldDevice(long account)
    {
        foreach (var member in Members.Where(member => member.Account == account).ToList())
            member.Connection.RefuseLogin(LoginResult.OtherDevice);
    }

    /// <summary>
    /// Returns the rate limit of an account. It is the same for all sessions of a player, also for later ones.
    /// </summary>
    internal MessageRateLimit RateLimitOf(long account)
    {
        if (!rateLimits.TryGetValue(account, out var rateLimit))
        {
            rateLimit = new MessageRateLimit(Service.Clock);
            rateLimits.Add(account, rateLimit);
        }

        return rateLimit;
    }

    /// <summary>Returns what a game needs to connect to a room.</summary>
    internal (int Group, int Map, string Host, int Port) AddressOf(RoomKey room) =>
        (room.Id, room.Map, LocalService.Host, Service.RoomPort);

    internal Room? FindRoom(RoomKey key) => rooms.GetValueOrDefault(key);

    /// <summary>
    /// Returns an open room, or a new one that is not open yet. The new one can only answer questions about its rules,
    /// until <see cref="OpenRoom"/> is called.
    /// </summary>
    internal Room FindOrCreateUnopened(RoomKey key) => FindRoom(key) ?? new Room(this, key);

    /// <summary>Opens a room if it is not open yet, and returns it.</summary>
    internal Room OpenRoom(Room room)
    {
        bool isNew = rooms.TryAdd(room.Key, room);
        if (isNew)
            room.Rules.OnOpened();
        return room;
    }

    /// <summary>
    /// Opens a room that only certain players may enter, on a free channel. The room closes again if nobody comes.
    /// </summary>
    internal Room ReserveRoom(int world, int map, params long[] guests)
    {
        var anyChannel = new RoomKey(world, GROUP_TYPE.GAME_ROOM, map, Id: 0);
        var room = new Room(this, anyChannel.FirstChannel(key => FindRoom(key) == null));
        room.Rules.AllowedAccounts = [.. guests];
        OpenRoom(room);
        room.CloseUnlessEnteredWithin(Room.ReconnectTime);
        return room;
    }

    /// <summary>Returns the rules of all open rooms of a mode, in all worlds.</summary>
    internal List<T> GetRooms<T>()
        where T : RoomRules => [.. Rooms.Select(room => room.Rules).OfType<T>()];

    internal void CloseRoom(Room room)
    {
        // The room may have been closed before, and another one opened with the same key.
        if (FindRoom(room.Key) != room)
            return;
        rooms.Remove(room.Key);
        room.CancelTimers();
    }

    /// <summary>Sends the buffered messages of a connection together with those of other connections.</summary>
    internal void FlushSoon(Connection connection)
    {
        if (unflushedConnections.Count == 0)
            thread.PostAt(nextFlush, Flush);
        unflushedConnections.Add(connection);
    }

    internal void SendToEachPlayer(CS_MESSAGE message)
    {
        var packet = message.ToPacket();
        foreach (var member in PlayerSessions)
            member.Connection.Send(packet);
    }

    /// <summary>
    /// Sends all buffered messages. The next time is one millisecond later for each connection that had messages, so a
    /// few players get their messages at once, and a full room saves processor time.
    /// </summary>
    private void Flush()
    {
        int pause = Math.Min(unflushedConnections.Count, LongestBatchMilliseconds);
        nextFlush = thread.Uptime + TimeSpan.FromMilliseconds(pause);
        foreach (var connection in unflushedConnections)
            connection.Session.Flush();
        unflushedConnections.Clear();
    }

    /// <summary>Accepts the connections of clients until the listening socket is closed.</summary>
    private async Task AcceptConnections(Socket listeningSocket)
    {
        while (true)
        {
            try
            {
                var socket = await listeningSocket.AcceptAsync().ConfigureAwait(false);
                bool isPosted = thread.Post(() => AddConnection(socket));
                if (!isPosted)
                    socket.Dispose();
            }
            catch (ObjectDisposedException)
            {
                return;
            }
            catch (SocketException)
            {
                // Either a single connection has failed, or the listening socket has been closed. In the second case,
                // the next attempt throws an ObjectDisposedException.
                await Task.Delay(1).ConfigureAwait(false);
            }
        }
    }

    /// <summary>
    /// Starts the session of a new connection. Its messages arrive on other threads, and are handled on the service
    /// thread. If too many are waiting there, the session stops reading for a while.
    /// </summary>
    private void AddConnection(Socket socket)
    {
        string address = $"{(socket.RemoteEndPoint as IPEndPoint)?.Address}";
        var connection = new Connection(this, new CSession(socket), address);
        var session = connection.Session;
        connections.Add(connection);

        // The thread of the session adds the messages, and the service thread handles them. Each connection has a count
        // of its own, so that a client that sends too much only slows down itself.
        int waitingMessages = 0;
        session.SetEventCallback(PostMessage);
        session.WaitBeforeRead = WaitIfOverloaded;

        session.KeepAlive(IdleMilliseconds);
        session.StartTimer();
        session.Start();

        void PostMessage(CPacket packet)
        {
            Interlocked.Increment(ref waitingMessages);
            thread.Post(() =>
            {
                Interlocked.Decrement(ref waitingMessages);
                ReceiveAfterSimulatedLatency(connection, packet);
            });
        }

        Task WaitIfOverloaded()
        {
            bool isOverloaded = Volatile.Read(ref waitingMessages) > MaxWaitingMessages;
            return isOverloaded ? WaitForServiceThread() : Task.CompletedTask;
        }
    }

    /// <summary>
    /// Handles a message, or an event of the session. If a developer simulates a slow connection, that happens later.
    /// </summary>
    private void ReceiveAfterSimulatedLatency(Connection connection, CPacket packet)
    {
        connection.HasEnded |= packet.GetID() == (short)LOCAL_EVENT.SESSION_CLOSE;
        if (connection.IncomingLatency.IsActive)
            connection.IncomingLatency.Enqueue(() => Receive(connection, packet));
        else
            Receive(connection, packet);
    }

    /// <summary>
    /// Returns a task that ends when the service thread has done everything that is waiting there now. It does its work
    /// in order, so a new piece of work is the last.
    /// </summary>
    private Task WaitForServiceThread() => thread.Run(() => true);

    /// <summary>
    /// Handles a message of a client, or an event of its session, such as the end of the connection. Both arrive as
    /// packets.
    /// </summary>
    private void Receive(Connection connection, CPacket packet)
    {
        if (!connections.Contains(connection))
            return;

        switch ((LOCAL_EVENT)packet.GetID())
        {
            case LOCAL_EVENT.SESSION_CLOSE:
                connections.Remove(connection);
                connection.Close(atOnce: true);
                break;
            case LOCAL_EVENT.SESSION_CONNECT:
            case LOCAL_EVENT.SESSION_ALIVE_REQ:
                // The session itself has already done all that is necessary.
                break;
            default:
                ReceiveMessage(connection, packet);
                break;
        }
    }

    private void ReceiveMessage(Connection connection, CPacket packet)
    {
        if (connection.Member is { } member)
        {
            MessageReceived?.Invoke((CS_PROTOCOL)packet.GetID());
            ReceiveFromMember(member, packet);
        }
        else if (!connection.IsClosing)
        {
            ReceiveBeforeLogin(connection, packet);
        }
    }

    /// <summary>
    /// Passes a player's message to its handler, or drops it if the player sends too many. If they go on, the session
    /// is closed.
    /// </summary>
    private void ReceiveFromMember(RoomMember member, CPacket packet)
    {
        var rateLimit = RateLimitOf(member.Account);
        bool isWithinLimit = rateLimit.TryAdd(packet);
        if (isWithinLimit)
            MessageRouter.Route(member, packet);
        else
            member.Connection.LogDropped((CS_PROTOCOL)packet.GetID(), MessageRateLimit.Exceeded);

        if (!rateLimit.IsFlooding || member.Connection.IsClosing)
            return;
        Log.Warning($"A session of {member.Pass.Nickname} is closed: it floods the room.");
        member.Connection.Close(atOnce: true);
    }

    /// <summary>
    /// Handles the login. All other messages before it are dropped. Only a CS_LEAVE_REQ is normal here: a client sends
    /// it if the player leaves before the login.
    /// </summary>
    private void ReceiveBeforeLogin(Connection connection, CPacket packet)
    {
        var id = (CS_PROTOCOL)packet.GetID();
        if (id == CS_PROTOCOL.CS_LEAVE_REQ)
            return;
        if (id != CS_PROTOCOL.CS_LOGIN_REQ)
        {
            connection.LogDropped(id, "The session has not logged in.");
            return;
        }

        var login = packet.Read(new CS_LOGIN_REQ());
        if (packet.IsCutShort)
            connection.LogDropped(id, "It is cut short.");
        else
            Service.Db.InTransaction(() => Admission.LogIn(connection, login));
    }
}
