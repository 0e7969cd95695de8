namespace Orvane.Service;

/// <summary>
/// One socket at the room server. Until it has logged in, nothing else that it sends is heeded. What is sent to it
/// inside a transaction leaves after the commit, or not at all.
/// </summary>
internal sealed class Connection(RoomServer server, CSession session, string address)
{
    private const int MostComplaints = 50;

    private readonly HashSet<CS_PROTOCOL> complainedOf = [];
    private readonly LatencyQueue outward = new(server.Service);

    public RoomServer Server => server;

    public LatencyQueue Inward { get; } = new(server.Service);

    public CSession Session => session;

    public string Address => address;

    public RoomMember? Member { get; set; }

    public bool IsClosing { get; private set; }

    /// <summary>The socket is gone, though a delay may still hold the news back from its room.</summary>
    public bool HasEnded { get; set; }

    public void Send(CS_MESSAGE message) => Send(message.ToPacket());

    public void Send(CPacket packet) =>
        server.Service.Db.AfterCommit(() =>
        {
            Hold(packet);
            session.Flush();
        });

    // PERF: in a full room a system call for every message and member costs far more than all else, so relayed ones
    // leave together.
    public void SendSoon(CPacket packet) =>
        server.Service.Db.AfterCommit(() =>
        {
            Hold(packet);
            server.FlushSoon(this);
        });

    /// <summary>Logs why a message is dropped; once for each id, or a flood of them would fill the disk.</summary>
    public void Complain(CS_PROTOCOL id, string why)
    {
        if (complainedOf.Count < MostComplaints && complainedOf.Add(id))
            Log.Warning($"Message {id} of {Member?.Pass.Nickname ?? address} is dropped: {why}");
    }

    /// <param name="outcome">Of the fight that he would have come back to.</param>
    public void Refuse(LoginResult result, params IEnumerable<CC_RECORD> outcome)
    {
        foreach (var record in outcome)
            session.Send(new CS_BROADCASTING(record).ToPacket());
        session.Send(new CS_LOGIN_ACK { nResult = (int)result }.ToPacket());
        Close(atOnce: false);
    }

    /// <summary>Takes the player out of the group and ends the session.</summary>
    /// <param name="forGood">The player has left of his own will, so that nothing waits for his return.</param>
    public void Close(bool atOnce, bool forGood = false)
    {
        IsClosing = true;
        server.Service.Db.AfterCommit(() => session.Shutdown(atOnce));
        if (Member is not { } member)
            return;
        Member = null;
        member.Room.Remove(member, forGood);
        Events.RaiseIsolated(server.Service, new RoomMemberLeft(member));
    }

    // More can be received than sent: relaying such a message would end the session of everyone it was meant for.
    private void Hold(CPacket packet)
    {
        if (packet.IsOverflowed || packet.GetSize() > CSession.MaxSendSize)
        {
            Log.Warning(
                $"Message {(CS_PROTOCOL)packet.GetID()} was dropped: it does not fit into {CSession.MaxSendSize} bytes."
            );
        }
        else if (outward.IsSlow)
        {
            SendLate(packet);
        }
        else
        {
            session.Hold(packet);
        }
    }

    private void SendLate(CPacket packet) => outward.Hold(() => session.Send(packet));
}

/// <summary>
/// A session that has logged in. A player's id, the id of the player's unit and the account number are one.
/// </summary>
internal sealed class RoomMember(Connection connection, RoomJoinRequest joinRequest, Room room, Fighter fighter)
{
    public Connection Connection => connection;

    public RoomJoinRequest JoinRequest => joinRequest;

    public RoomPass Pass => joinRequest.Pass;

    public Room Room => room;

    public Fighter Fighter => fighter;

    public byte Team => fighter.Team;

    public long Account => Pass.Account;

    /// <summary>He has been sent the room's objects.</summary>
    public bool IsReady { get; set; }

    /// <summary>
    /// He has been let into another group of this kind, and his game drops what still comes on this session.
    /// </summary>
    public bool IsMoving { get; set; }

    /// <summary>For whom he is on offer as a mercenary.</summary>
    public KQ_MercenaryType MercenaryType => Server.Hires.OfferOf(Account);

    /// <summary>When he wrote his last few lines in this session.</summary>
    public List<TimeSpan> Spoke { get; } = [];

    /// <summary>The account whose whispers he has open; 0 for none.</summary>
    public long Reading { get; set; }

    public RoomServer Server => Connection.Server;

    public LocalService Service => Server.Service;

    /// <summary>The rules of his room; a message that belongs to another mode is refused.</summary>
    public T Rules<T>()
        where T : RoomRules => room.Rules as T ?? throw Refusal.BadRequest("It does not belong in this room.");
}

/// <summary>A session of any kind has been admitted and answered.</summary>
internal sealed record RoomMemberJoined(RoomMember Member);

/// <summary>A session of any kind has ended.</summary>
internal sealed record RoomMemberLeft(RoomMember Member);
