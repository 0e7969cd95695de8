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

    /// <summary>The longest present first.</summary>
    public List<Member> Members { get; } = [];

    public SharedObjects Objects { get; }

    public Fight Fight { get; }

    public List<Challenge> Challenges { get; } = [];

    public bool IsFull => Members.Count >= Rules.Places;

    public Member? Find(long account) => Members.Find(member => member.Account == account);

    public Member Add(Connection connection, Arrival arrival)
    {
        closing?.Cancel();
        if (!arrival.Returns)
            Rules.ForgetDrops(arrival.Account);
        if (!arrival.Returns || !Fight.Heroes.TryGetValue(arrival.Account, out var hero))
            hero = Fight.Heroes[arrival.Account] = new Fighter(arrival.Account) { Owner = arrival.Account, Team = Rules.TeamOf(arrival) };

        Members.Add(new Member(connection, arrival, this, hero));
        return Members[^1];
    }

    public void Remove(Member member, bool forGood)
    {
        Members.Remove(member);
        Challenges.RemoveAll(challenge => challenge.Concerns(member));
        Send(new CS_LEAVE_ACK { lUserID = member.Account, strName = member.Pass.Nickname });
        foreach (var bot in Fight.Heroes.Values.Where(hero => hero.IsBot && hero.Owner == member.Account).ToList())
            Fight.RemoveBot(bot.Id);
        if (forGood || Rules.Stage == null)
            Fight.Heroes.Remove(member.Account);
        Rules.Left(member);

        // Whoever has lost the connection may come back, and the other guests of a reserved room may still be on their way.
        if (Members.Count == 0)
            CloseUnlessEnteredWithin(Fight.Heroes.Count > 0 || Rules.Guests is [_, ..] ? Rules.Patience : TimeSpan.Zero);
    }

    public void CloseUnlessEnteredWithin(TimeSpan wait)
    {
        closing?.Cancel();
        if (wait > TimeSpan.Zero)
            closing = After(wait, () => Server.Forget(this));
        else
            Server.Forget(this);
    }

    public int SizeOfTeam(byte team) => Members.Count(member => member.Team == team);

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
}
