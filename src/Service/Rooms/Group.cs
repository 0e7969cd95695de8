namespace Orvane.Service;

/// <summary>Names a group. Its id on the wire is the channel, from 1, or the guild's number; only game rooms have a map.</summary>
internal readonly record struct GroupKey(int World, GROUP_TYPE Type, int Map, int Id)
{
    public bool IsChannel => Id > 0 && Id <= (Type == GROUP_TYPE.CHAT_CHANNEL ? Chat.HighestChannel : Group.HighestChannel);

    /// <summary>The lowest channel of the same map that suits.</summary>
    public GroupKey FirstChannel(Func<GroupKey, bool> suits)
    {
        var like = this;
        return Enumerable.Range(1, Group.HighestChannel).Select(id => like with { Id = id }).First(suits);
    }
}

/// <summary>A town channel, stage room, chat channel or guild chat. It exists while somebody is in it or is waited for.</summary>
internal sealed class Group
{
    public const int HighestChannel = 99999;

    /// <summary>For so long a place is kept for one who is on his way.</summary>
    public static readonly TimeSpan Absence = TimeSpan.FromMinutes(2);

    private readonly List<ClockTimer> timers = [];
    private ClockTimer? closing;

    public Group(RoomServer server, GroupKey key)
    {
        (Server, Key) = (server, key);
        (Objects, Fight, Rules) = (new SharedObjects(this), new Fight(this), RoomRules.For(this));
    }

    public RoomServer Server { get; }

    public GroupKey Key { get; }

    public RoomRules Rules { get; }

    /// <summary>
    /// Those who take part, in the order in which they came. Whoever is cut off or starts his game again still counts for so long: he keeps
    /// his place and his side, and what is decided meanwhile is decided with him.
    /// </summary>
    public List<Fighter> Party => [.. Fight.Heroes.Values.Where(hero =>
        !hero.IsBot && (hero.Player != null || Server.Service.Clock.Elapsed - hero.LeftAt < Absence))];

    /// <summary>Those of the party who are here, and can be told of something.</summary>
    public List<Member> Members => [.. Fight.Heroes.Values.Select(hero => hero.Player).OfType<Member>()];

    public SharedObjects Objects { get; }

    public Fight Fight { get; }

    public List<Challenge> Challenges { get; } = [];

    /// <summary>Who has said yes to an invitation, and what the others have been told of him. He takes part from then on.</summary>
    public Dictionary<long, CS_GUESTCOMING_ACK> Coming { get; } = [];

    public bool IsFull => Party.Count >= Rules.Places;

    public Member? Find(long account) => Fight.Heroes.GetValueOrDefault(account)?.Player;

    public bool TakesPart(long account) => Party.Exists(one => one.Id == account);

    public Member Add(Connection connection, Arrival arrival)
    {
        closing?.Cancel();
        Coming.Remove(arrival.Account);
        if (!arrival.Returns)
            Rules.ForgetDrops(arrival.Account);
        var hero = Fight.Heroes.GetValueOrDefault(arrival.Account);
        if (hero == null || !arrival.Returns)
        {
            byte team = TakesPart(arrival.Account) ? hero!.Team : Rules.TeamOf(arrival);
            hero = Fight.Heroes[arrival.Account] = new Fighter(arrival.Account) { Owner = arrival.Account, Team = team };
        }

        return hero.Player = new Member(connection, arrival, this, hero);
    }

    public void Remove(Member member, bool forGood)
    {
        (member.Fighter.Player, member.Fighter.LeftAt) = (null, Server.Service.Clock.Elapsed);
        Challenges.RemoveAll(challenge => challenge.Concerns(member));
        Send(new CS_LEAVE_ACK { lUserID = member.Account, strName = member.Pass.Nickname });
        foreach (var bot in Fight.Heroes.Values.Where(hero => hero.IsBot && hero.Owner == member.Account).ToList())
            Fight.RemoveBot(bot.Id);
        if (forGood || Rules.Patience == TimeSpan.Zero)
            Fight.Heroes.Remove(member.Account);
        else
            After(Absence, () => GiveUp(member));
        Rules.Left(member);
        Rules.BringDue();

        // Whoever has lost the connection may come back, and the other guests of a reserved room may still be on their way.
        if (Members.Count == 0)
            CloseUnlessEnteredWithin(Fight.Heroes.Count > 0 ? Rules.Patience : Rules.Guests != null ? Absence : TimeSpan.Zero);
    }

    /// <summary>Keeps a guest's place while he is on his way, and tells the others of him.</summary>
    public void Expect(Arrival guest)
    {
        if (TakesPart(guest.Account))
            return;
        var hero = new Fighter(guest.Account)
        {
            Owner = guest.Account, Team = Rules.TeamOf(guest), LeftAt = Server.Service.Clock.Elapsed,
        };
        Fight.Heroes[guest.Account] = hero;
        var news = Coming[guest.Account] = new() { lUserID = guest.Account, strName = guest.Pass.Nickname, btTeam = hero.Team };
        Send(news);
        After(Absence, () =>
        {
            // He may have been here and be on his way once more.
            if (Coming.GetValueOrDefault(guest.Account) == news)
                StopExpecting(guest.Account);
        });
    }

    /// <summary>He has gone elsewhere after all, or has not come in time.</summary>
    public void StopExpecting(long account)
    {
        if (!Coming.Remove(account, out var guest))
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
    /// For a choice between rooms or sides: those who are here come first, and whoever is away counts only between equals. Nobody is led to
    /// where all have gone while somebody waits elsewhere.
    /// </summary>
    public (int Here, int All) Turnout(byte? team = null)
    {
        var party = Party.FindAll(one => one.Team == (team ?? one.Team));
        return (party.Count(one => one.Player != null), party.Count);
    }

    public bool HasPlaceInTeam(byte team, int places, long account) => SizeOfTeam(team) < places || TakesPart(account);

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

    /// <summary>His place was kept for as long as it can be. For the mode he leaves now, unless he has come back or left since.</summary>
    private void GiveUp(Member member)
    {
        if (TakesPart(member.Account) || Fight.Heroes.GetValueOrDefault(member.Account) != member.Fighter)
            return;
        Rules.Left(member);
        Rules.BringDue();
    }
}
