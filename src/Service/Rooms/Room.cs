namespace Orvane.Service;

/// <summary>
/// Names a group. Its id on the wire is the channel, from 1, or the guild's number; only game rooms have a map.
/// </summary>
internal readonly record struct RoomKey(int World, GROUP_TYPE Type, int Map, int Id)
{
    public bool IsChannel =>
        Id > 0 && Id <= (Type == GROUP_TYPE.CHAT_CHANNEL ? Chat.HighestChannel : Room.HighestChannel);

    /// <summary>The lowest channel of the same map that suits.</summary>
    public RoomKey FirstChannel(Func<RoomKey, bool> suits)
    {
        var like = this;
        return Enumerable.Range(1, Room.HighestChannel).Select(id => like with { Id = id }).First(suits);
    }
}

/// <summary>
/// A town channel, stage room, chat channel or guild chat. It exists while somebody is in it or is waited for.
/// </summary>
internal sealed class Room
{
    public const int HighestChannel = 99999;

    /// <summary>For so long a place is kept for one who is on his way.</summary>
    public static readonly TimeSpan ReconnectTime = TimeSpan.FromMinutes(2);

    private readonly List<ClockTimer> timers = [];
    private ClockTimer? closing;

    public Room(RoomServer server, RoomKey key)
    {
        (Server, Key) = (server, key);
        (Objects, Fight, Rules) = (new SharedObjects(this), new Fight(this), RoomRules.For(this));
    }

    public RoomServer Server { get; }

    public RoomKey Key { get; }

    public RoomRules Rules { get; }

    /// <summary>
    /// Those who take part, in the order in which they came. Whoever is cut off or starts his game again still counts
    /// for so long: he keeps his place and his side, and what is decided meanwhile is decided with him.
    /// </summary>
    public List<Fighter> Party =>
        [
            .. Fight.Heroes.Values.Where(hero =>
                !hero.IsBot && (hero.Player != null || Server.Service.Clock.Elapsed - hero.LeftAt < ReconnectTime)
            ),
        ];

    /// <summary>Those of the party who are here, and can be told of something.</summary>
    public List<RoomMember> Members => [.. Fight.Heroes.Values.Select(hero => hero.Player).OfType<RoomMember>()];

    public SharedObjects Objects { get; }

    public Fight Fight { get; }

    public List<Challenge> Challenges { get; } = [];

    /// <summary>
    /// Who has said yes to an invitation, and what the others have been told of him. He takes part from then on.
    /// </summary>
    public Dictionary<long, CS_GUESTCOMING_ACK> ExpectedGuests { get; } = [];

    public bool IsFull => Party.Count >= Rules.MaxPlayers;

    public RoomMember? Find(long account) => Fight.Heroes.GetValueOrDefault(account)?.Player;

    public bool IsInParty(long account) => Party.Exists(one => one.Id == account);

    public RoomMember Add(Connection connection, RoomJoinRequest joinRequest)
    {
        closing?.Cancel();
        ExpectedGuests.Remove(joinRequest.Account);
        if (!joinRequest.IsReconnect)
            Rules.ForgetDrops(joinRequest.Account);
        var hero = Fight.Heroes.GetValueOrDefault(joinRequest.Account);
        if (hero == null || !joinRequest.IsReconnect)
        {
            byte team = IsInParty(joinRequest.Account) ? hero!.Team : Rules.TeamOf(joinRequest);
            hero = Fight.Heroes[joinRequest.Account] = new Fighter(joinRequest.Account)
            {
                Owner = joinRequest.Account,
                Team = team,
            };
        }

        return hero.Player = new RoomMember(connection, joinRequest, this, hero);
    }

    public void Remove(RoomMember member, bool forGood)
    {
        (member.Fighter.Player, member.Fighter.LeftAt) = (null, Server.Service.Clock.Elapsed);
        Challenges.RemoveAll(challenge => challenge.Concerns(member));
        Send(new CS_LEAVE_ACK { lUserID = member.Account, strName = member.Pass.Nickname });
        foreach (var bot in Fight.Heroes.Values.Where(hero => hero.IsBot && hero.Owner == member.Account).ToList())
            Fight.RemoveBot(bot.Id);
        if (forGood || Rules.ReconnectTime == TimeSpan.Zero)
            Fight.Heroes.Remove(member.Account);
        else
            After(ReconnectTime, () => GiveUp(member));
        Rules.OnLeft(member);
        Rules.RequestDueSpawns();

        // Whoever has lost the connection may come back, and the other guests of a reserved room may still be on their
        // way.
        if (Members.Count == 0)
        {
            CloseUnlessEnteredWithin(
                Fight.Heroes.Count > 0 ? Rules.ReconnectTime
                : Rules.AllowedAccounts != null ? ReconnectTime
                : TimeSpan.Zero
            );
        }
    }

    /// <summary>Keeps a guest's place while he is on his way, and tells the others of him.</summary>
    public void Expect(RoomJoinRequest guest)
    {
        if (IsInParty(guest.Account))
            return;
        var hero = new Fighter(guest.Account)
        {
            Owner = guest.Account,
            Team = Rules.TeamOf(guest),
            LeftAt = Server.Service.Clock.Elapsed,
        };
        Fight.Heroes[guest.Account] = hero;
        var news = ExpectedGuests[guest.Account] = new()
        {
            lUserID = guest.Account,
            strName = guest.Pass.Nickname,
            btTeam = hero.Team,
        };
        Send(news);
        After(ReconnectTime, () =>
        {
            // He may have been here and be on his way once more.
            if (ExpectedGuests.GetValueOrDefault(guest.Account) == news)
                StopExpecting(guest.Account);
        });
    }

    /// <summary>He has gone elsewhere after all, or has not come in time.</summary>
    public void StopExpecting(long account)
    {
        if (!ExpectedGuests.Remove(account, out var guest))
            return;
        Fight.Heroes.Remove(account);
        Send(new CS_LEAVE_ACK { lUserID = account, strName = guest.strName });
        if (Members.Count == 0 && Fight.Heroes.Count == 0)
            Server.Forget(this);
    }

    public void CloseUnlessEnteredWithin(TimeSpan wait)
    {
        closing?.Cancel();
        if (wait > TimeSpan.Zero)
            closing = After(wait, () => Server.Forget(this));
        else
            Server.Forget(this);
    }

    public int SizeOfTeam(byte team) => Party.Count(one => one.Team == team);

    /// <summary>
    /// For a choice between rooms or sides: those who are here come first, and whoever is away counts only between
    /// equals. Nobody is led to where all have gone while somebody waits elsewhere.
    /// </summary>
    public (int Here, int All) CountPlayers(byte? team = null)
    {
        var party = Party.FindAll(one => one.Team == (team ?? one.Team));
        return (party.Count(one => one.Player != null), party.Count);
    }

    public bool HasPlaceInTeam(byte team, int places, long account) => SizeOfTeam(team) < places || IsInParty(account);

    /// <summary>Runs work after a time on the service's clock, unless the group is gone by then.</summary>
    public ClockTimer After(TimeSpan delay, Action work)
    {
        timers.RemoveAll(timer => !timer.IsWaiting);
        timers.Add(Server.Service.Clock.After(delay, work));
        return timers[^1];
    }

    public void CancelTimers() => timers.ForEach(timer => timer.Cancel());

    public void Send(CS_MESSAGE message) => Send(message.ToPacket());

    /// <summary>To everyone, or to the one member whom a positive target names.</summary>
    public void Send(CPacket packet, long target = 0)
    {
        foreach (var member in Members)
        {
            if (target <= 0 || member.Account == target)
                member.Connection.SendSoon(packet);
        }
    }

    /// <summary>
    /// His place was kept for as long as it can be. For the mode he leaves now, unless he has come back or left since.
    /// </summary>
    private void GiveUp(RoomMember member)
    {
        if (IsInParty(member.Account) || Fight.Heroes.GetValueOrDefault(member.Account) != member.Fighter)
            return;
        Rules.OnLeft(member);
        Rules.RequestDueSpawns();
    }
}
