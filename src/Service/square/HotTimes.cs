namespace Orvane.Service;

/// <summary>
/// Tells players of the timetable's hot times. What a run may earn in one is taken from the same rows.
/// </summary>
internal static class HotTimes
{
    private const string Name = "hottime";
    private const byte AllStages = 7,
        AllButBattlefield = 3;

    /// <summary>Also an empty list: it replaces what the client remembers.</summary>
    [EventListener]
    public static void List(RoomMemberJoined joined)
    {
        var member = joined.Member;
        if (member.Room.Key.Type != GROUP_TYPE.GAME_ROOM)
            return;

        var events = member
            .Service.Timetable.Running.Where(IsHotTime)
            .Select(one => Describe(member.Service, one, runs: true))
            .ToList();
        member.Connection.Send(
            new CS_ENABLEEVENT_ACK
            {
                iID = events.ConvertAll(one => one.iID),
                btType = events.ConvertAll(one => one.btType),
                btTarget = events.ConvertAll(one => one.btTarget),
                iValue = events.ConvertAll(one => one.iValue),
                dDuration = events.ConvertAll(one => one.dDuration),
            }
        );
    }

    [EventListener]
    public static void Begin(PhaseBegan phase) => Announce(phase.Service, phase.Occurrence, runs: true);

    [EventListener]
    public static void End(PhaseEnded phase) => Announce(phase.Service, phase.Occurrence, runs: false);

    private static bool IsHotTime(Occurrence occurrence) => occurrence.Row.Name == Name;

    private static void Announce(LocalService service, Occurrence occurrence, bool runs)
    {
        if (IsHotTime(occurrence))
            service.RoomServer.SendToEachPlayer(Describe(service, occurrence, runs));
    }

    /// <summary>No gear drops on a battlefield, so its menu must not promise more or better gear.</summary>
    private static byte TargetOf(KQ_EventType type) =>
        type is KQ_EventType.hottime_itemboost or KQ_EventType.hottime_itemgraderate ? AllButBattlefield : AllStages;

    private static CS_EVENT_ACK Describe(LocalService service, Occurrence occurrence, bool runs) =>
        new()
        {
            iID = occurrence.Row.Id,
            btType = (byte)Enum.Parse<KQ_EventType>(occurrence.Row.Phase),
            btTarget = TargetOf(Enum.Parse<KQ_EventType>(occurrence.Row.Phase)),
            iValue = occurrence.Row.Value,
            bEnable = runs,
            dDuration = runs ? (occurrence.End - service.Now).TotalSeconds : 0,
        };
}
