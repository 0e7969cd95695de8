namespace Orvane.Service;

/// <summary>A player who is looking for an opponent in the arena.</summary>
/// <param name="Character">Serial of the player's hero.</param>
/// <param name="Since">When the search began, on the service's clock.</param>
internal sealed record Seeker(long Account, long Character, int World, TimeSpan Since);

/// <summary>Two players who have been matched for a duel.</summary>
internal sealed record Pairing(int Serial, Seeker First, Seeker Second)
{
    /// <summary>True if the duel has a room. It gets one when the first of the two clients asks for it.</summary>
    public bool HasRoom { get; set; }

    public IReadOnlyList<Seeker> Players => [First, Second];

    public Seeker OpponentOf(long account) => First.Account == account ? Second : First;
}

/// <summary>
/// Matches players who look for an opponent in the arena. A search lasts only seconds, so nothing of it is stored.
/// </summary>
internal sealed class Matchmaker(LocalService service)
{
    // Result of CS_PVP_REQ.
    private const byte OpponentHasLeft = 1;

    /// <summary>
    /// How long a search or an unopened pairing stays valid. Clients repeat their search more often than that.
    /// </summary>
    private static readonly TimeSpan Validity = TimeSpan.FromSeconds(10);

    private readonly List<Seeker> seekers = [];
    private readonly Dictionary<long, Pairing> pairingsByAccount = [];
    private int lastSerial = service.Db.QueryScalar<int>($"SELECT max(serial) FROM arena_entry");

    [Receives]
    public static void OpenDuel(RoomMember sender, CS_PVP_REQ request) =>
        sender.Server.Matchmaker.OpenRequestedDuel(sender, request);

    /// <summary>Returns the number of a new duel.</summary>
    public int CreateSerial() => ++lastSerial;

    /// <summary>Returns the pairing of an account, or null if it has none or the pairing has expired.</summary>
    public Pairing? FindPairing(long account)
    {
        var pairing = pairingsByAccount.GetValueOrDefault(account);
        bool isValid = pairing != null && service.Clock.Elapsed - pairing.Second.Since <= Validity;
        return isValid ? pairing : null;
    }

    /// <summary>
    /// Matches a hero with another player of the same world who is looking for an opponent. If nobody is, the player
    /// waits for the next one, and null is returned.
    /// </summary>
    public Pairing? FindOpponent(Hero hero, int world)
    {
        // Another player may have found this one since the client last asked.
        var existingPairing = FindPairing(hero.Account);
        if (existingPairing is { HasRoom: false })
            return existingPairing;

        // This also removes the pairing of a duel that has a room already. A new search means that the player has given
        // that duel up.
        EndSearch(hero.Account);
        var ownSeeker = new Seeker(hero.Account, hero.Serial, world, Since: service.Clock.Elapsed);
        var opponent = TakeWaitingOpponent(world);
        if (opponent == null)
        {
            seekers.Add(ownSeeker);
            return null;
        }

        var pairing = new Pairing(CreateSerial(), opponent, ownSeeker);
        pairingsByAccount[opponent.Account] = pairing;
        pairingsByAccount[ownSeeker.Account] = pairing;
        return pairing;
    }

    /// <summary>
    /// Returns a player of the world who waits for an opponent, and ends that search. Returns null if nobody waits.
    /// </summary>
    private Seeker? TakeWaitingOpponent(int world)
    {
        // Clients repeat their search all the time, so an old one means that the player has stopped.
        var now = service.Clock.Elapsed;
        seekers.RemoveAll(seeker => now - seeker.Since > Validity);

        // Only players who are connected can be told about the duel.
        var opponent = seekers.Find(seeker => seeker.World == world && FindSession(seeker.Account) != null);
        if (opponent != null)
            seekers.Remove(opponent);
        return opponent;
    }

    /// <summary>
    /// Ends the search of a player. If the player has an opponent but no room yet, the opponent loses the pairing too,
    /// and can search again.
    /// </summary>
    public void EndSearch(long account)
    {
        seekers.RemoveAll(seeker => seeker.Account == account);
        bool hadPairing = pairingsByAccount.Remove(account, out var pairing);
        if (hadPairing && !pairing!.HasRoom)
            pairingsByAccount.Remove(pairing.OpponentOf(account).Account);
    }

    /// <summary>
    /// Ends the search of a player who leaves the town. Otherwise, an opponent could pay for a duel and wait for
    /// nothing.
    /// </summary>
    [EventListener]
    private static void EndSearchOnLeaving(RoomMemberLeft left)
    {
        if (Hires.IsTown(left.Member.Room))
            left.Member.Server.Matchmaker.EndSearch(left.Member.Account);
    }

    private static bool IsAbout(CS_PVP_REQ request, Pairing pairing, long sender) =>
        request.iArenaSerialNo == pairing.Serial && request.lTargetID == pairing.OpponentOf(sender).Character;

    private void RefuseDuel(RoomMember sender)
    {
        EndSearch(sender.Account);
        sender.Connection.Send(new CS_PVP_ACK { btResult = OpponentHasLeft });
    }

    /// <summary>
    /// Returns a connection through which the player can be told about a duel. After a duel against an AI, players are
    /// in no room and only have the chat of their channel.
    /// </summary>
    private RoomMember? FindSession(long account) =>
        service.RoomServer.PlayerSessions.FirstOrDefault(member =>
            member.Account == account && member.Room.Key.Type != GROUP_TYPE.CHAT_GUILD
        );

    /// <summary>
    /// Opens the room for a duel when the first of the two clients asks for it, and sends its address to both players.
    /// </summary>
    private void OpenRequestedDuel(RoomMember sender, CS_PVP_REQ request)
    {
        var pairing = FindPairing(sender.Account);
        if (pairing == null || !IsAbout(request, pairing, sender.Account))
        {
            RefuseDuel(sender);
            return;
        }

        // The opponent has asked first, and both players have been sent the address.
        if (pairing.HasRoom)
            return;

        var opponent = FindSession(pairing.OpponentOf(sender.Account).Account);
        if (opponent == null)
        {
            RefuseDuel(sender);
            return;
        }

        var room = OpenRoom(pairing, sender.Pass.World);
        var address = service.RoomServer.AddressOf(room.Key);
        var reply = new CS_PVP_ACK
        {
            iArenaSerialNo = pairing.Serial,
            nGroup = address.Group,
            nMapID = address.Map,
            strIP = address.Host,
            nPort = address.Port,
        };
        sender.Connection.Send(reply);
        opponent.Connection.Send(reply);
    }

    /// <summary>Stores the duel for both players, and reserves a room for them.</summary>
    private Room OpenRoom(Pairing pairing, int world)
    {
        // Each player has an entry of their own. Open also ends an earlier duel that the player has left.
        foreach (var player in pairing.Players)
        {
            long opponent = pairing.OpponentOf(player.Account).Character;
            var duel = new ArenaEntry(
                player.Account,
                player.Character,
                pairing.Serial,
                opponent,
                IsAgainstPlayer: true
            );
            duel.Open(service);
        }

        var room = service.RoomServer.ReserveRoom(
            world,
            ArenaMatching.StageID,
            pairing.First.Account,
            pairing.Second.Account
        );
        ((ArenaRules)room.Rules).Serial = pairing.Serial;
        pairing.HasRoom = true;
        return room;
    }
}
