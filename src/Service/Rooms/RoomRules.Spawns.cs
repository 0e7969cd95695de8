namespace Orvane.Service;

// Monsters that the room wants to be spawned. The service cannot do that itself, so it asks one of the games.
internal partial class RoomRules
{
    /// <summary>
    /// A game that has not spawned the monsters by then does not respond, or its connection is broken.
    /// </summary>
    private static readonly TimeSpan LongestSpawnTime = TimeSpan.FromSeconds(5);

    /// <summary>The player whose game was asked last to spawn monsters, or null if everything is there.</summary>
    private RoomMember? askedMember;
    private TimeSpan askedAt;

    /// <summary>
    /// Groups of the level's monsters that have to be spawned now. Empty when they are there. The room asks the game of
    /// the first player, and the next one if that player leaves or the game does not respond.
    /// </summary>
    protected virtual int[] DueSpawnGroups => [];

    /// <summary>
    /// Asks the game of a player to spawn the monsters that the mode wants now, because the service cannot do that
    /// itself. Does nothing if a game was asked a moment ago and is still busy.
    /// </summary>
    /// <remarks>
    /// The room calls this when a player joins or leaves. A mode has to call it when <see cref="DueSpawnGroups"/>
    /// changes.
    /// </remarks>
    public void RequestDueSpawns()
    {
        bool isWaitingForGame =
            askedMember != null
            && Room.Members.Contains(askedMember)
            && Service.Clock.Elapsed - askedAt < LongestSpawnTime;
        if (isWaitingForGame)
            return;

        int[] groups = DueSpawnGroups;
        if (groups.Length > 0)
        {
            RequestSpawns(groups);
            return;
        }

        // All monsters are there. With null, the next RequestSpawns begins with the game of the first player again.
        askedMember = null;
    }

    /// <summary>
    /// Asks the game of a player to spawn groups of monsters, and checks a few seconds later whether they are there. If
    /// they are not, the next player's game is asked.
    /// </summary>
    protected void RequestSpawns(params int[] groups)
    {
        var candidates = Room.Members.FindAll(member => member.IsReady);
        if (candidates.Count == 0)
            return;

        // If nobody was asked before, or that player has left, the index is -1, and the first player is next.
        int lastIndex = candidates.IndexOf(askedMember!);
        askedMember = candidates[(lastIndex + 1) % candidates.Count];
        askedAt = Service.Clock.Elapsed;
        foreach (int group in groups)
            askedMember.Connection.Send(new CS_MONSPAWN_ACK { iSpawnID = group });
        Room.After(LongestSpawnTime, RequestDueSpawns);
    }
}
