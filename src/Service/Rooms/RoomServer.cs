using System.Net;
using System.Net.Sockets;

namespace Orvane.Service;

/// <summary>
/// The real-time side: one port for all three kinds of session. Its state belongs to the rules thread.
/// </summary>
public sealed class RoomServer : IDisposable
{
    private const int IdleMilliseconds = 45000;

    // PERF: a full room takes three times the processor without any gathering, and nearly twice with half as long.
    private const int LongestGathering = 33;

    // With more of its messages than this in the queue, a connection is not read until they have had their turn.
    private const int MostWaiting = 64;

    private readonly RulesThread rules;
    private readonly HashSet<Connection> connections = [];
    private readonly HashSet<Connection> unflushed = [];
    private readonly Dictionary<long, MessageRateLimit> allowances = [];
    private readonly Dictionary<RoomKey, Room> rooms = [];
    private TimeSpan nextFlush;
    private Socket? listener;
    private Task accepting = Task.CompletedTask;

    internal RoomServer(LocalService service, RulesThread rules) => (Service, this.rules) = (service, rules);

    /// <summary>Runs on the rules thread for each message from a member.</summary>
    public event Action<CS_PROTOCOL>? Heard;

    /// <summary>For the rules thread only.</summary>
    public int ConnectionCount => connections.Count;

    /// <summary>Without those that a newer one of the same player has replaced.</summary>
    public int MemberCount => Members.Count();

    internal LocalService Service { get; }

    internal string Advertisement { get; private set; } = "";

    /// <summary>Who has asked whom to come to his room, and when.</summary>
    internal Dictionary<(long Host, long Guest), (RoomKey Room, TimeSpan At)> Invitations { get; } = [];

    /// <summary>
    /// What the bosses of a map have dropped for a player in his stage. A room may close while he is cut off.
    /// </summary>
    internal Dictionary<(long Account, int Map), CS_MONITEMDROP_ACK> Drops { get; } = [];

    internal Hires Hires => field ??= new(Service);

    internal Trials Trials => field ??= new(this);

    internal IEnumerable<RoomMember> Members =>
        connections.Select(connection => connection.Member).OfType<RoomMember>();

    /// <summary>
    /// One session a player: the game room's where there is one, so that a notice keeps its order with the hits.
    /// </summary>
    internal IEnumerable<RoomMember> Players =>
        Members.OrderBy(member => member.Room.Key.Type).DistinctBy(member => member.Account);

    internal Matchmaker Matchmaker => field ??= new(Service);

    internal IEnumerable<Room> Rooms => rooms.Values;

    /// <summary>
    /// Tells every player, once, that the servers are going down; who is away for a moment, when he is back.
    /// </summary>
    public void AnnounceMaintenance() => rules.Post(() => PersonalNotices.SendToAll(Service, new CS_MAINTAIN_ACK()));

    /// <summary>
    /// Sets the ticker's notices, separated by backslashes, for those who are here and those who come.
    /// </summary>
    public void Advertise(string notices) =>
        rules.Post(() => SendToEachPlayer(new CS_ADVERTISEMENT_ACK { strAD = Advertisement = notices }));

    /// <summary>Cuts sessions without a word: those of one account or of all, of one kind or of all.</summary>
    public void Disconnect(long? account = null, GROUP_TYPE? type = null) =>
        rules.Post(() =>
        {
            foreach (var member in Members.Where(member => member.Account == (account ?? member.Account)).ToList())
            {
                if (member.Room.Key.Type == (type ?? member.Room.Key.Type))
                    member.Connection.Close(atOnce: true);
            }
        });

    /// <summary>
    /// For the rules thread only: sends what has gathered for a player's game room, and gives that session's counts.
    /// </summary>
    public (uint Sent, uint Received)? FlushRoomOf(long account)
    {
        var member = Members.FirstOrDefault(member =>
            member.Account == account && member.Room.Key.Type == GROUP_TYPE.GAME_ROOM
        );
        member?.Connection.Session.Flush();
        return member?.Connection.Session.Traffic;
    }

    /// <summary>For the rules thread only: sends what has gathered for every session, and gives their counts.</summary>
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
        rules.Post(() =>
        {
            foreach (var connection in connections)
                connection.Session.Close();
            connections.Clear();
        });
    }

    /// <summary>Gives the port, which the system chooses for 0.</summary>
    internal int Listen(int port)
    {
        listener?.Dispose();
        listener = new Socket(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp);
        listener.Bind(new IPEndPoint(IPAddress.Loopback, port));
        listener.Listen();
        accepting = AcceptAll(listener);
        return ((IPEndPoint)listener.LocalEndPoint!).Port;
    }

    internal void Oust(long account)
    {
        foreach (var member in Members.Where(member => member.Account == account).ToList())
            member.Connection.Refuse(LoginResult.OtherDevice);
    }

    /// <summary>Who comes back goes on with what he has left.</summary>
    internal MessageRateLimit AllowanceOf(long account) =>
        allowances.TryGetValue(account, out var held)
            ? held
            : allowances[account] = new MessageRateLimit(Service.Clock);

    /// <summary>What tells a game the way to a room.</summary>
    internal (int Group, int Map, string Host, int Port) AddressOf(RoomKey room) =>
        (room.Id, room.Map, LocalService.Host, Service.RoomPort);

    internal Room? Find(RoomKey key) => rooms.GetValueOrDefault(key);

    /// <summary>The group, or else one that is not open, for asking its rules.</summary>
    internal Room Look(RoomKey key) => Find(key) ?? new Room(this, key);

    internal Room Open(Room room)
    {
        if (rooms.TryAdd(room.Key, room))
            room.Rules.OnOpened();
        return room;
    }

    /// <summary>Opens a room on a channel of its own, which waits for its guests and admits nobody else.</summary>
    internal Room Reserve(int world, int map, params long[] guests)
    {
        var room = new Room(
            this,
            new RoomKey(world, GROUP_TYPE.GAME_ROOM, map, 0).FirstChannel(key => Find(key) == null)
        );
        room.Rules.AllowedAccounts = [.. guests];
        Open(room).CloseUnlessEnteredWithin(Room.ReconnectTime);
        return room;
    }

    /// <summary>The open rooms of one mode, in all worlds.</summary>
    internal List<T> GetRooms<T>()
        where T : RoomRules => [.. Rooms.Select(room => room.Rules).OfType<T>()];

    internal void Forget(Room room)
    {
        if (Find(room.Key) != room)
            return;
        rooms.Remove(room.Key);
        room.CancelTimers();
    }

    internal void FlushSoon(Connection connection)
    {
        if (unflushed.Count == 0)
            rules.PostAt(nextFlush, Flush);
        unflushed.Add(connection);
    }

    // A few players get their echo at once; the more sockets a round had to write to, the longer the next one gathers.
    private void Flush()
    {
        nextFlush = rules.Uptime + TimeSpan.FromMilliseconds(Math.Min(unflushed.Count, LongestGathering));
        foreach (var connection in unflushed)
            connection.Session.Flush();
        unflushed.Clear();
    }

    internal void SendToEachPlayer(CS_MESSAGE message)
    {
        var packet = message.ToPacket();
        foreach (var member in Players)
            member.Connection.Send(packet);
    }

    private async Task AcceptAll(Socket from)
    {
        while (true)
        {
            try
            {
                var socket = await from.AcceptAsync().ConfigureAwait(false);
                if (!rules.Post(() => Welcome(socket)))
                    socket.Dispose();
            }
            catch (ObjectDisposedException)
            {
                return;
            }
            catch (SocketException)
            {
                // One failed handshake, or the listener was closed, which the next round learns for sure.
                await Task.Delay(1).ConfigureAwait(false);
            }
        }
    }

    private void Welcome(Socket socket)
    {
        var connection = new Connection(
            this,
            new CSession(socket),
            $"{(socket.RemoteEndPoint as IPEndPoint)?.Address}"
        );
        connections.Add(connection);
        int waiting = 0;
        connection.Session.SetEventCallback(packet =>
        {
            Interlocked.Increment(ref waiting);
            rules.Post(() =>
            {
                Interlocked.Decrement(ref waiting);
                connection.HasEnded |= packet.GetID() == (short)LOCAL_EVENT.SESSION_CLOSE;
                if (connection.Inward.IsSlow)
                    connection.Inward.Hold(() => Receive(connection, packet));
                else
                    Receive(connection, packet);
            });
        });
        connection.Session.Pace = () =>
            Volatile.Read(ref waiting) > MostWaiting ? rules.Run(() => true) : Task.CompletedTask;
        connection.Session.KeepAlive(IdleMilliseconds);
        connection.Session.StartTimer();
        connection.Session.Start();
    }

    private void Receive(Connection connection, CPacket packet)
    {
        if (!connections.Contains(connection) || packet.GetID() == (short)LOCAL_EVENT.SESSION_ALIVE_REQ)
            return;
        if (packet.GetID() == (short)LOCAL_EVENT.SESSION_CLOSE)
        {
            connections.Remove(connection);
            connection.Close(atOnce: true);
        }
        else if (connection.Member is { } member)
        {
            Heard?.Invoke((CS_PROTOCOL)packet.GetID());
            Hear(member, packet);
        }
        else if (!connection.IsClosing && packet.GetID() != (short)LOCAL_EVENT.SESSION_CONNECT)
        {
            Greet(connection, packet);
        }
    }

    private void Hear(RoomMember member, CPacket packet)
    {
        var allowance = AllowanceOf(member.Account);
        if (allowance.Admits(packet))
            MessageRouter.Route(member, packet);
        else
            member.Connection.Complain((CS_PROTOCOL)packet.GetID(), MessageRateLimit.Exceeded);

        if (!allowance.IsFlooded || member.Connection.IsClosing)
            return;
        Log.Warning($"A session of {member.Pass.Nickname} is closed: it floods the room.");
        member.Connection.Close(atOnce: true);
    }

    /// <summary>A client that goes on at once leaves before it has logged in.</summary>
    private void Greet(Connection connection, CPacket packet)
    {
        var id = (CS_PROTOCOL)packet.GetID();
        if (id == CS_PROTOCOL.CS_LOGIN_REQ && packet.Read(new CS_LOGIN_REQ()) is var login && !packet.IsCutShort)
            Service.Db.InTransaction(() => Admission.LogIn(connection, login));
        else if (id != CS_PROTOCOL.CS_LEAVE_REQ)
            connection.Complain(id, packet.IsCutShort ? "It is cut short." : "The session has not logged in.");
    }
}
