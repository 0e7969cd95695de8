namespace Orvane.Service;

/// <summary>Where up to three players gather for the real-time raid. A member's team is his seat.</summary>
[RulesFor(KQ_Constant.m_iREALTIMERAIDROOM_AUTO)]
[RulesFor(KQ_Constant.m_iREALTIMERAIDROOM_INVITE)]
internal sealed class RaidRoomRules : RoomRules
{
    private const int Seats = 3;

    private const byte NotTheHost = 1;

    private static readonly TimeSpan Introductions = TimeSpan.FromSeconds(3);

    private readonly HashSet<long> asking = [];
    private ClockTimer? lastCall;
    private Group? raid;

    // Who has left nobody behind but a guest on his way.
    private CS_LEAVE_ACK? gone;

    public override int Places => Seats;

    public override bool TakesGuests => true;

    public override TimeSpan Patience => Group.Absence;

    private bool IsPublic => Room.Key.Map == KQ_Constant.m_iREALTIMERAIDROOM_AUTO;

    /// <summary>A full room asks by itself. It waits for all three, so that each has met the others before the raid counts them.</summary>
    [Receives]
    public static void Start(Member sender, CS_RAIDSTART_REQ request)
    {
        var (rules, room) = (sender.Rules<RaidRoomRules>(), sender.Group);
        if (rules.raid != null)
            return;
        bool isComplete = room.Members.Count == Seats;
        if (!isComplete && sender != room.Members[0])
            sender.Connection.Send(new CS_RAIDSTART_ACK { btResult = NotTheHost });
        else if (!isComplete || (rules.asking.Add(sender.Account) && rules.asking.Count == Seats))
            rules.Grant();
        else
            rules.lastCall ??= room.After(Introductions, rules.Grant);
    }

    /// <summary>Whoever has been asked to come may still do so while the others count down to the raid.</summary>
    public override bool HasPlaceFor(Arrival arrival) => Room.TakesPart(arrival.Account) || (base.HasPlaceFor(arrival)
        && (raid == null
            ? IsPublic || Room.Party.Count == 0 || Room.Fight.Heroes.ContainsKey(arrival.Account) || IsInvited(arrival.Account)
            : Room.Members.Count > 0 && IsInvited(arrival.Account)));

    public override GroupKey Choose(Arrival arrival)
    {
        if (Room.Key.IsChannel && HasPlaceFor(arrival))
            return Room.Key;

        // Whoever is led back to his raid must not take a place among those who wait for another. And beside two who have gone, one would
        // sit alone in a full room.
        bool isAlone = !IsPublic || RaidOf(arrival.Account) != null;
        var waiting = Room.Server.Of<RaidRoomRules>()
            .Where(other => !isAlone && other.Room.Key with { Id = Room.Key.Id } == Room.Key && other.HasPlaceFor(arrival)
                && (other.Room.TakesPart(arrival.Account) || other.Room.Turnout() != (0, Seats - 1)));
        return waiting.MaxBy(other => other.Room.Turnout())?.Room.Key ?? Room.Key.FirstChannel(key => Room.Server.Find(key) == null);
    }

    public override LoginResult Admit(Arrival arrival) =>
        Hero.Current(Service, arrival.Account)?.Level >= KQ_FormulaData.GetRealTimeRaidUseLimitLevel()
            ? base.Admit(arrival)
            : LoginResult.Unknown;

    public override byte TeamOf(Arrival arrival) => (byte)Enumerable.Range(0, Seats).First(seat => Room.SizeOfTeam((byte)seat) == 0);

    public override void Joined(Member member)
    {
        TellHost();
        if (Room.Members.Count == 1 && gone != null)
            member.Connection.Send(gone);
        gone = null;
        if (raid?.Rules.Guests is { } guests && !guests.Contains(member.Account))
            guests.Add(member.Account);
        if ((raid ?? (Room.Party.Count > 1 ? null : RaidOf(member.Account))) is { } fight)
            member.Connection.Send(CallTo(fight));
    }

    public override void Left(Member member)
    {
        lastCall?.Cancel();
        lastCall = null;
        asking.Clear();

        // Whoever is only ahead on the way to the raid is still its host.
        if (raid != null)
            return;
        TellHost();
        if (Room.Members.Count == 0 && Room.Coming.Count > 0)
            gone = new() { lUserID = member.Account, strName = member.Pass.Nickname };
    }

    private bool IsInvited(long account) => Room.Server.Invitations.Any(sent => sent.Key.Guest == account && sent.Value.Room == Room.Key);

    private void TellHost()
    {
        if (Room.Members is [var host, ..])
            Room.Send(new CS_RAIDHOST_ACK { btSlot = host.Team });
    }

    /// <summary>Whoever is on his way follows through this room, however long his game takes to load.</summary>
    private void Grant()
    {
        lastCall?.Cancel();
        raid = Room.Server.Reserve(Room.Key.World, KQ_Constant.m_iREALTIMERAIDSTAGE, [.. Room.Party.Select(one => one.Id)]);
        Room.Send(CallTo(raid));
    }

    /// <summary>Leads a player who has started his game again back to his raid.</summary>
    private Group? RaidOf(long account) => Room.Server.Of<RealTimeRaidRules>().Find(left => left.Expects(account))?.Room;

    private CS_RAIDSTART_ACK CallTo(Group fight)
    {
        var call = new CS_RAIDSTART_ACK();
        (call.nGroup, call.nMapID, call.strIP, call.nPort) = Room.Server.AddressOf(fight.Key);
        return call;
    }
}
