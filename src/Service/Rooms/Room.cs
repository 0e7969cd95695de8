namespace Orvane.Service;

/// <summary>Identifies a room.</summary>
/// <param name="Map">The stage, or another number for rooms without a stage, such as 0 for the town. Chats have
/// 0.</param>
/// <param name="Id">
/// The number of the channel, from 1, or the number of the guild for a guild chat. 0 stands for any channel.
/// </param>
internal readonly record struct RoomKey(int World, GROUP_TYPE Type, int Map, int Id)
{
    /// <summary>True if the id can be the number of a channel.</summary>
    public bool IsChannel
    {
        get
        {
            int highestChannel = Type == GROUP_TYPE.CHAT_CHANNEL ? Chat.HighestChannel : Room.HighestChannel;
            return Id > 0 && Id <= highestChannel;
        }
    }

    /// <summary>True if the rooms are channels of the same map and world, or the same room.</summary>
    public bool IsChannelBeside(RoomKey other) => this with { Id = other.Id } == other;

    /// <summary>Returns the channel of the same map with the lowest number that meets a condition.</summary>
    public RoomKey FirstChannel(Func<RoomKey, bool> condition)
    {
        var sameMap = this;
        return Enumerable.Range(1, Room.HighestChannel).Select(id => sameMap with { Id = id }).First(condition);
    }
}

/// <summary>
/// A town channel, a stage, a chat channel or a guild chat. A room exists while players are in it or expected.
/// </summary>
internal sealed class Room
{
    public const int HighestChannel = 99999;

    /// <summary>How long a player who is disconnected, or on the way to this room, keeps a place.</summary>
    public static readonly TimeSpan ReconnectTime = TimeSpan.FromMinutes(2);

    private readonly List<ClockTimer> timers = [];
    private ClockTimer? closingTimer;

    public Room(RoomServer server, RoomKey key)
    {
        Server = server;
        Key = key;
        Objects = new SharedObjects(this);
        Fight = new Fight(this);
        Rules = RoomRules.CreateFor(this);
    }

    public RoomServer Server { get; }

    public RoomKey Key { get; }

    public RoomRules Rules { get; }

    /// <summary>
    /// All players who take part, in the order in which they joined. This includes players who have been disconnected
    /// for less than <see cref="ReconnectTime"/>: they keep their place and their team.
    /// </summary>
    public List<Fighter> Party => [.. Fight.Heroes.Values.Where(IsInParty)];

    /// <summary>The players who are connected, so that messages can reach them.</summary>
    public List<RoomMember> Members => [.. Fight.Heroes.Values.Select(hero => hero.Player).OfType<RoomMember>()];

    public SharedObjects Objects { get; }

    public Fight Fight { get; }

    /// <summary>Challenges to a duel that have not been answered yet.</summary>
    public List<Challenge> Challenges { get; } = [];

    /// <summary>
    /// Players who have accepted an invitation and are loading the stage, by account. They already take part.
    /// </summary>
    public Dictionary<long, Fighter> ExpectedGuests { get; } = [];

    public bool IsFull => Party.Count >= Rules.MaxPlayers;

    /// <summary>Returns a connected player, or null if the player is not in this room.</summary>
    public RoomMember? FindMember(long account) => Fight.Heroes.GetValueOrDefault(account)?.Player;

    public bool IsInParty(long account) => Party.Exists(hero => hero.Id == account);

    /// <summary>
    /// Adds a player who has logged in. Players who come back after a lost connection play on with the same hero. All
    /// others get a new one, but stay in their team if the room has kept a place for them.
    /// </summary>
    public RoomMember Add(Connection connection, RoomJoinRequest joinRequest)
    {
        long account = joinRequest.Account;
        closingTimer?.Cancel();
        ExpectedGuests.Remove(account);

        // Forget what bosses have dropped for the player, because a game that enters again would show these drops
        // again. After a lost connection, a game only shows those that it has missed.
        if (!joinRequest.IsReconnect)
            Rules.ClearDrops(account);

        var hero = Fight.Heroes.GetValueOrDefault(account);
        if (hero == null || !joinRequest.IsReconnect)
        {
            bool hasPlace = hero != null && IsInParty(hero);
            byte team = hasPlace ? hero!.Team : Rules.ChooseTeam(joinRequest);
            hero = new Fighter(account) { Owner = account, Team = team };
            Fight.Heroes[account] = hero;
        }

        hero.Player = new RoomMember(connection, joinRequest, this, hero);
        return hero.Player;
    }

    /// <summary>
    /// Removes a player whose session has ended, and tells the others. Without <paramref name="forGood"/>, the place is
    /// kept until the player returns or <see cref="ReconnectTime"/> is over.
    /// </summary>
    public void Remove(RoomMember member, bool forGood)
    {
        // This also removes the player from Members.
        member.Fighter.Player = null;
        member.Fighter.LeftAt = Server.Service.Clock.Elapsed;
        Challenges.RemoveAll(challenge => challenge.Involves(member));
        Send(new CS_LEAVE_ACK { lUserID = member.Account, strName = member.Pass.Nickname });
        var bots = Fight.Heroes.Values.Where(hero => hero.IsBot && hero.Owner == member.Account).ToList();
        foreach (var bot in bots)
            Fight.RemoveBot(bot.Id);

        // A hero who stays in the list of heroes keeps the player's place.
        bool keepsPlace = !forGood && Rules.KeepsPlaces;
        if (keepsPlace)
            After(ReconnectTime, () => EndReconnectTime(member));
        else
            Fight.Heroes.Remove(member.Account);
        Rules.OnLeft(member);

        // If this player's game was spawning monsters, another one has to do it.
        Rules.RequestDueSpawns();
        if (Members.Count == 0)
            CloseUnlessEnteredWithin(GetWaitingTime());
    }

    /// <summary>Keeps a place for a player who has accepted an invitation and is loading the stage.</summary>
    public void ExpectGuest(RoomJoinRequest guest)
    {
        if (IsInParty(guest.Account))
            return;

        // LeftAt makes the room keep a place for ReconnectTime, as if the guest had just lost the connection.
        var hero = new Fighter(guest.Account)
        {
            Owner = guest.Account,
            Team = Rules.ChooseTeam(guest),
            LeftAt = Server.Service.Clock.Elapsed,
        };
        Fight.Heroes[guest.Account] = hero;
        ExpectedGuests[guest.Account] = hero;
        After(ReconnectTime, () =>
        {
            // The guest may have arrived, left and accepted another invitation. That one has its own timer.
            if (ExpectedGuests.GetValueOrDefault(guest.Account) == hero)
                StopExpectingGuest(guest.Account);
        });
    }

    /// <summary>Gives up the place of a guest who has gone to another room or has not arrived in time.</summary>
    public void StopExpectingGuest(long account)
    {
        if (!ExpectedGuests.Remove(account))
            return;

        Fight.Heroes.Remove(account);
        if (Members.Count == 0 && Fight.Heroes.Count == 0)
            Server.CloseRoom(this);
    }

    /// <summary>
    /// Closes the room after a time unless a player enters. With a time of 0, the room closes at once.
    /// </summary>
    public void CloseUnlessEnteredWithin(TimeSpan time)
    {
        closingTimer?.Cancel();
        if (time > TimeSpan.Zero)
            closingTimer = After(time, () => Server.CloseRoom(this));
        else
            Server.CloseRoom(this);
    }

    public int SizeOfTeam(byte team) => Party.Count(hero => hero.Team == team);

    /// <summary>
    /// Counts the players of the room or of one team, for choosing between rooms or teams. Compare the connected
    /// players first, so that nobody is led to a room that everybody has left while others are waiting elsewhere.
    /// </summary>
    public (int Connected, int All) CountPlayers(byte? team = null)
    {
        var players = Party.FindAll(hero => team == null || hero.Team == team);
        int connected = players.Count(hero => hero.Player != null);
        return (connected, players.Count);
    }

    /// <summary>True if the team has fewer players than places, or the account already takes part.</summary>
    public bool HasPlaceInTeam(byte team, int places, long account) => SizeOfTeam(team) < places || IsInParty(account);

    /// <summary>Runs work after a delay, unless the room is closed by then.</summary>
    public ClockTimer After(TimeSpan delay, Action work)
    {
        timers.RemoveAll(timer => !timer.IsWaiting);
        var timer = Server.Service.Clock.After(delay, work);
        timers.Add(timer);
        return timer;
    }

    public void CancelTimers() => timers.ForEach(timer => timer.Cancel());

    public void Send(CS_MESSAGE message) => Send(message.ToPacket());

    /// <summary>Sends a packet to all connected players, or only to one of them.</summary>
    /// <param name="target">The account of the only receiver. 0 and negative numbers stand for all players.</param>
    public void Send(CPacket packet, long target = 0)
    {
        foreach (var member in Members)
        {
            if (target <= 0 || member.Account == target)
                member.Connection.SendBatched(packet);
        }
    }

    /// <summary>True for a player who is connected, or for whom the room keeps a place.</summary>
    private bool IsInParty(Fighter hero)
    {
        if (hero.IsBot)
            return false;
        return hero.Player != null || Server.Service.Clock.Elapsed - hero.LeftAt < ReconnectTime;
    }

    /// <summary>Returns how long the room stays open without players.</summary>
    private TimeSpan GetWaitingTime()
    {
        // Players who have lost the connection may come back.
        if (Fight.Heroes.Count > 0)
            return Rules.LongestTimeEmpty;

        // In a room that is reserved for certain players, some of them may still be on their way.
        return Rules.AllowedAccounts != null ? ReconnectTime : TimeSpan.Zero;
    }

    /// <summary>
    /// Called when a disconnected player's place has been kept long enough. The mode is told a second time that the
    /// player has left, unless the player has come back or has left for good in the meantime.
    /// </summary>
    private void EndReconnectTime(RoomMember member)
    {
        bool hasNewHero = Fight.Heroes.GetValueOrDefault(member.Account) != member.Fighter;
        if (hasNewHero || IsInParty(member.Account))
            return;

        Rules.OnLeft(member);
        Rules.RequestDueSpawns();
    }
}
