namespace Orvane.Service;

/// <summary>
/// The waiting room where up to three players gather for the live raid. A player's seat is stored as their team. The
/// first player in the room is the host.
/// </summary>
[RulesFor(KQ_Constant.m_iREALTIMERAIDROOM_AUTO)]
[RulesFor(KQ_Constant.m_iREALTIMERAIDROOM_INVITE)]
internal sealed class RaidRoomRules : RoomRules
{
    private const int Seats = 3;

    // Result of CS_RAIDSTART_REQ.
    private const byte NotTheHost = 1;

    private static readonly TimeSpan MaxWaitForRequests = TimeSpan.FromSeconds(3);

    // The players of a full room whose clients have requested the start.
    private readonly HashSet<long> startRequests = [];
    private ClockTimer? startTimer;

    /// <summary>The room of the raid, once it has been started.</summary>
    private Room? raid;

    private bool HasStarted => raid != null;

    public override int MaxPlayers => Seats;

    public override bool AllowsInvitations => true;

    public override TimeSpan LongestTimeEmpty => Room.ReconnectTime;

    /// <summary>True if everybody can enter, false if players need an invitation.</summary>
    private bool IsPublic => Room.Key.Map == KQ_Constant.m_iREALTIMERAIDROOM_AUTO;

    /// <summary>
    /// Starts the raid for the players in its waiting room. In a full room, every client requests this by itself, and
    /// the raid starts when all have done so or after a short wait. In any other room, only the host can start it.
    /// </summary>
    [Receives]
    public static void Start(RoomMember sender, CS_RAIDSTART_REQ request)
    {
        var rules = sender.GetRules<RaidRoomRules>();
        if (rules.HasStarted)
            return;

        var members = sender.Room.Members;
        bool isHost = sender == members[0];
        if (members.Count == Seats)
            rules.AddStartRequest(sender.Account);
        else if (isHost)
            rules.StartRaid();
        else
            sender.Connection.Send(new CS_RAIDSTART_ACK { btResult = NotTheHost });
    }

    /// <summary>
    /// Returns true if a player can enter this waiting room. Players who still have their seat always can. Before the
    /// start, others can if the room is public or empty, or if they are invited or were here before. After the start,
    /// only invited players can.
    /// </summary>
    public override bool HasPlaceFor(RoomJoinRequest joinRequest)
    {
        if (Room.IsInParty(joinRequest.Account))
            return true;
        if (!base.HasPlaceFor(joinRequest))
            return false;

        // Invited players can still come while the others count down to the raid.
        if (HasStarted)
            return Room.Members.Count > 0 && IsInvited(joinRequest.Account);

        // Heroes also has the players who have lost their place because they were disconnected for too long.
        bool isEmpty = Room.Party.Count == 0;
        bool wasHereBefore = Room.Fight.Heroes.ContainsKey(joinRequest.Account);
        return IsPublic || isEmpty || wasHereBefore || IsInvited(joinRequest.Account);
    }

    public override RoomKey ChooseRoom(RoomJoinRequest joinRequest)
    {
        if (Room.Key.IsChannel && HasPlaceFor(joinRequest))
            return Room.Key;

        // A player who only comes here to be led back to a running raid must not take a seat from players who wait for
        // a new one.
        bool needsEmptyRoom = !IsPublic || FindRunningRaidOf(joinRequest.Account) != null;
        var room = needsEmptyRoom ? null : FindFullestRoomFor(joinRequest);
        return room?.Key ?? Room.Key.FirstChannel(key => Room.Server.FindRoom(key) == null);
    }

    public override LoginResult CheckEntry(RoomJoinRequest joinRequest)
    {
        var hero = Hero.FindCurrent(Service, joinRequest.Account);
        bool isStrongEnough = hero != null && hero.Level >= KQ_FormulaData.GetRealTimeRaidUseLimitLevel();
        return isStrongEnough ? base.CheckEntry(joinRequest) : LoginResult.Unknown;
    }

    /// <summary>Returns the first free seat.</summary>
    public override byte ChooseTeam(RoomJoinRequest joinRequest) =>
        (byte)Enumerable.Range(0, Seats).First(seat => Room.SizeOfTeam((byte)seat) == 0);

    /// <summary>
    /// Tells everybody who the host of this waiting room is. If the raid has started, the player follows the others
    /// there. A player who has restarted the game during another raid returns to that one.
    /// </summary>
    public override void OnJoined(RoomMember member)
    {
        SendHost();
        if (raid == null)
        {
            ReturnToRunningRaid(member);
            return;
        }

        // The raid lets in the players who were here when it started. This one may have come later.
        var guests = raid.Rules.AllowedAccounts!;
        if (!guests.Contains(member.Account))
            guests.Add(member.Account);
        member.Connection.Send(CreateStartNotice(raid));
    }

    /// <summary>
    /// Leads a player back who has restarted the game during a raid. Such a player comes to an empty waiting room
    /// first.
    /// </summary>
    private void ReturnToRunningRaid(RoomMember member)
    {
        bool isAlone = Room.Party.Count <= 1;
        var runningRaid = isAlone ? FindRunningRaidOf(member.Account) : null;
        if (runningRaid != null)
            member.Connection.Send(CreateStartNotice(runningRaid));
    }

    public override void OnLeft(RoomMember member)
    {
        startTimer?.Cancel();
        startTimer = null;
        startRequests.Clear();

        // After the start, players leave this room for the raid, and the first of them is still the host.
        if (raid == null)
            SendHost();
    }

    private bool IsInvited(long account) =>
        Room.Server.Invitations.Any(sent => sent.Key.Guest == account && sent.Value.Room == Room.Key);

    private void SendHost()
    {
        if (Room.Members.Count > 0)
            Room.Send(new CS_RAIDHOST_ACK { btSlot = Room.Members[0].Team });
    }

    /// <summary>Returns the room of the same kind with the most players that has a place for a new one.</summary>
    private Room? FindFullestRoomFor(RoomJoinRequest joinRequest)
    {
        return Room.Server.GetRooms<RaidRoomRules>().Where(IsSuitable).MaxBy(other => other.Room.CountPlayers())?.Room;

        bool IsSuitable(RaidRoomRules other)
        {
            bool isSameKind = other.Room.Key.IsChannelBeside(Room.Key);
            return isSameKind && other.HasPlaceFor(joinRequest);
        }
    }

    private void AddStartRequest(long account)
    {
        startRequests.Add(account);
        if (startRequests.Count == Seats)
            StartRaid();
        else
            startTimer ??= Room.After(MaxWaitForRequests, StartRaid);
    }

    /// <summary>
    /// Opens the raid for everybody who takes part here, and sends them there. An invited player who is still loading
    /// follows through this room.
    /// </summary>
    private void StartRaid()
    {
        startTimer?.Cancel();
        long[] party = [.. Room.Party.Select(fighter => fighter.Id)];
        raid = Room.Server.ReserveRoom(Room.Key.World, KQ_Constant.m_iREALTIMERAIDSTAGE, party);
        Room.Send(CreateStartNotice(raid));
    }

    /// <summary>
    /// Returns the raid that a player has lost by restarting the game, if they can still return to it.
    /// </summary>
    private Room? FindRunningRaidOf(long account) =>
        Room.Server.GetRooms<RealTimeRaidRules>().Find(rules => rules.CanReturn(account))?.Room;

    private CS_RAIDSTART_ACK CreateStartNotice(Room raidRoom)
    {
        var address = Room.Server.AddressOf(raidRoom.Key);
        return new()
        {
            nGroup = address.Group,
            nMapID = address.Map,
            strIP = address.Host,
            nPort = address.Port,
        };
    }
}
