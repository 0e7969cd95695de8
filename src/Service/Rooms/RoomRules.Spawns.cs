namespace Orvane.Service;

// What some game has to bring for all.
internal partial class RoomRules
{
    /// <summary>After that a game that has been asked hangs, or its line is dead.</summary>
    private static readonly TimeSpan LongestSilence = TimeSpan.FromSeconds(5);

    private RoomMember? asked;
    private TimeSpan askedAt;

    /// <summary>
    /// The groups of the level that have to come now; none once they are there. The longest present is asked for them,
    /// and the next if that one leaves or stays silent.
    /// </summary>
    protected virtual int[] DueSpawnGroups => [];

    /// <summary>To be called when something has become due. The room does so for each who comes or goes.</summary>
    public void RequestDueSpawns()
    {
        if (asked != null && Room.Members.Contains(asked) && Service.Clock.Elapsed - askedAt < LongestSilence)
            return;
        if (DueSpawnGroups is { Length: > 0 } groups)
            RequestSpawns(groups);
        else
            asked = null;
    }

    protected void RequestSpawns(params int[] groups)
    {
        var ready = Room.Members.FindAll(member => member.IsReady);
        if (ready.Count == 0)
            return;
        (asked, askedAt) = (ready[(ready.IndexOf(asked!) + 1) % ready.Count], Service.Clock.Elapsed);
        Array.ForEach(groups, group => asked.Connection.Send(new CS_MONSPAWN_ACK { iSpawnID = group }));
        Room.After(LongestSilence, RequestDueSpawns);
    }
}
