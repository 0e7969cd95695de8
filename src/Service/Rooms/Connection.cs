namespace Orvane.Service;

/// <summary>
/// A client's connection to the room server. Before the login, all other messages of the client are ignored. Messages
/// to the client that are sent in a transaction leave after its commit, and are dropped if it is rolled back.
/// </summary>
internal sealed class Connection(RoomServer server, CSession session, string address)
{
    private const int MaxLoggedMessages = 50;

    private readonly HashSet<CS_PROTOCOL> loggedMessages = [];
    private readonly LatencyQueue outgoingLatency = new(server.Service);

    public RoomServer Server => server;

    public LatencyQueue IncomingLatency { get; } = new(server.Service);

    public CSession Session => session;

    /// <summary>The client's network address.</summary>
    public string Address => address;

    /// <summary>The player, or null before the login and after the end of the session.</summary>
    public RoomMember? Member { get; set; }

    public bool IsClosing { get; private set; }

    /// <summary>
    /// True if the client has disconnected. With a simulated delay, the room may not have been told yet.
    /// </summary>
    public bool HasEnded { get; set; }

    public void Send(CS_MESSAGE message) => Send(message.ToPacket());

    public void Send(CPacket packet) =>
        server.Service.Db.AfterCommit(() =>
        {
            AddToBuffer(packet);
            session.Flush();
        });

    // PERF: in a full room, one system call for each message and member would take far more time than everything else.
    // So messages that are passed on from player to player leave together.
    public void SendBatched(CPacket packet) =>
        server.Service.Db.AfterCommit(() =>
        {
            AddToBuffer(packet);
            server.FlushSoon(this);
        });

    /// <summary>
    /// Logs why a message of the client is dropped. Each type of message is logged only once, because a flood of
    /// warnings would fill the disk.
    /// </summary>
    public void LogDropped(CS_PROTOCOL message, string reason)
    {
        if (loggedMessages.Count < MaxLoggedMessages && loggedMessages.Add(message))
            Log.Warning($"Message {message} of {Member?.Pass.Nickname ?? address} is dropped: {reason}");
    }

    /// <summary>Replies that the login has failed, and closes the connection.</summary>
    /// <param name="fightResult">
    /// What the client needs to show the end of the fight, if the player wanted to return to a fight that is over.
    /// </param>
    public void RefuseLogin(LoginResult result, params IEnumerable<CC_RECORD> fightResult)
    {
        foreach (var record in fightResult)
            session.Send(new CS_BROADCASTING(record).ToPacket());
        session.Send(new CS_LOGIN_ACK { nResult = (int)result }.ToPacket());
        Close(atOnce: false);
    }

    /// <summary>Closes the connection and removes the player from the room.</summary>
    /// <param name="atOnce">False if messages that are still in the buffer should be sent first.</param>
    /// <param name="forGood">True if the player has left on purpose, so the room keeps no place for a return.</param>
    public void Close(bool atOnce, bool forGood = false)
    {
        IsClosing = true;
        server.Service.Db.AfterCommit(() => session.Shutdown(atOnce));
        var member = Member;
        if (member == null)
            return;

        Member = null;
        member.Room.Remove(member, forGood);
        Events.RaiseIsolated(server.Service, new RoomMemberLeft(member));
    }

    /// <summary>Adds a packet to those that the next flush sends. Packets that are too large are dropped.</summary>
    private void AddToBuffer(CPacket packet)
    {
        // A player can send a larger packet than the service may pass on. Sending it anyway would end the sessions of
        // all who receive it.
        bool isTooLarge = packet.IsOverflowed || packet.GetSize() > CSession.MaxSendSize;
        if (isTooLarge)
        {
            Log.Warning(
                $"Message {(CS_PROTOCOL)packet.GetID()} was dropped: it does not fit into {CSession.MaxSendSize} bytes."
            );
            return;
        }

        // Tests and developers can simulate a slow connection.
        if (outgoingLatency.IsActive)
            SendDelayed(packet);
        else
            session.TryQueue(packet);
    }

    // PERF: in a method of its own, because the lambda allocates an object whenever its method is entered.
    private void SendDelayed(CPacket packet) => outgoingLatency.Enqueue(() => session.Send(packet));
}
