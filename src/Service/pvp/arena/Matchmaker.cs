namespace Orvane.Service;

/// <summary>A character who looks for a live opponent.</summary>
internal sealed record Seeker(long Account, long Character, int World, TimeSpan Since);

/// <summary>
/// Two who have been found for each other. It is granted, with a room, when one of them asks for that.
/// </summary>
internal sealed record Pairing(int Serial, Seeker First, Seeker Second)
{
    public bool IsGranted { get; set; }

    public Seeker Against(long account) => First.Account == account ? Second : First;
}

/// <summary>The arena's queue. It lasts seconds, so it is kept in memory.</summary>
internal sealed class Matchmaker(LocalService service)
{
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(10);

    private readonly List<Seeker> queue = [];
    private readonly Dictionary<long, Pairing> pairings = [];
    private int lastSerial = service.Db.QueryScalar<int>($"SELECT max(serial) FROM arena_entry");

    [Receives]
    public static void Request(RoomMember sender, CS_PVP_REQ request) =>
        sender.Server.Matchmaker.Grant(sender, request);

    public int NextSerial() => ++lastSerial;

    public Pairing? PairingOf(long account) =>
        pairings.GetValueOrDefault(account) is { } pairing && service.Clock.Elapsed - pairing.Second.Since <= Patience
            ? pairing
            : null;

    /// <summary>None if he has to wait.</summary>
    public Pairing? Seek(Hero hero, int world)
    {
        if (PairingOf(hero.Account) is { IsGranted: false } open)
            return open;

        Leave(hero.Account);
        queue.RemoveAll(other => service.Clock.Elapsed - other.Since > Patience);
        var own = new Seeker(hero.Account, hero.Serial, world, service.Clock.Elapsed);
        if (queue.Find(other => other.World == world && SessionOf(other.Account) != null) is not { } partner)
        {
            queue.Add(own);
            return null;
        }

        queue.Remove(partner);
        return pairings[own.Account] = pairings[partner.Account] = new Pairing(NextSerial(), partner, own);
    }

    public void Leave(long account)
    {
        queue.RemoveAll(seeker => seeker.Account == account);
        if (pairings.Remove(account, out var pairing) && !pairing.IsGranted)
            pairings.Remove(pairing.Against(account).Account);
    }

    /// <summary>
    /// Who leaves the town has given up his search, and nobody should pay to wait for him in the ring.
    /// </summary>
    [EventListener]
    private static void EndSearch(RoomMemberLeft left)
    {
        if (Hires.IsTown(left.Member.Room))
            left.Member.Server.Matchmaker.Leave(left.Member.Account);
    }

    // After a fight against a copy a player has no room, only his chat.
    private RoomMember? SessionOf(long account) =>
        service.RoomServer.Players.FirstOrDefault(member =>
            member.Account == account && member.Room.Key.Type != GROUP_TYPE.CHAT_GUILD
        );

    private void Grant(RoomMember sender, CS_PVP_REQ request)
    {
        var pairing = PairingOf(sender.Account);
        bool isSound =
            pairing?.Serial == request.iArenaSerialNo && pairing.Against(sender.Account).Character == request.lTargetID;

        // Both have asked, and the answer to the first is on its way to this one too.
        if (isSound && pairing!.IsGranted)
            return;
        if (!isSound || SessionOf(pairing!.Against(sender.Account).Account) is not { } partner)
        {
            Leave(sender.Account);
            sender.Connection.Send(new CS_PVP_ACK { btResult = 1 });
            return;
        }

        foreach (var side in (Seeker[])[pairing.First, pairing.Second])
        {
            new ArenaEntry(
                side.Account,
                side.Character,
                pairing.Serial,
                pairing.Against(side.Account).Character,
                true
            ).Open(service);
        }
        var room = service.RoomServer.Reserve(
            sender.Pass.World,
            ArenaMatching.StageID,
            pairing.First.Account,
            pairing.Second.Account
        );
        (((ArenaRules)room.Rules).Serial, pairing.IsGranted) = (pairing.Serial, true);
        var answer = new CS_PVP_ACK { iArenaSerialNo = pairing.Serial };
        (answer.nGroup, answer.nMapID, answer.strIP, answer.nPort) = service.RoomServer.AddressOf(room.Key);
        sender.Connection.Send(answer);
        partner.Connection.Send(answer);
    }
}
