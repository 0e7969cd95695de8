namespace Orvane.Service;

/// <summary>
/// Tells players when bonus events begin and end. The rewards of a run are worked out from the same rows of the
/// timetable.
/// </summary>
internal static class HotTimes
{
    private const string TimetableName = "hottime";

    // Which stages an event applies to. The client shows the event in the menus of these stages.
    private const byte AllStages = 7;
    private const byte AllButBattlefield = 3;

    /// <summary>
    /// Sends the running bonus events (hours with higher rewards) to a player who has entered a room. The list is also
    /// sent when it is empty, because it replaces the events that the client remembers.
    /// </summary>
    [EventListener]
    public static void SendRunningEvents(RoomMemberJoined joined)
    {
        var member = joined.Member;
        if (member.Room.Key.Type != GROUP_TYPE.GAME_ROOM)
            return;

        var events = member
            .Service.Timetable.Running.Where(IsBonusEvent)
            .Select(occurrence => CreateMessage(member.Service, occurrence, isRunning: true))
            .ToList();
        member.Connection.Send(
            new CS_ENABLEEVENT_ACK
            {
                iID = events.ConvertAll(message => message.iID),
                btType = events.ConvertAll(message => message.btType),
                btTarget = events.ConvertAll(message => message.btTarget),
                iValue = events.ConvertAll(message => message.iValue),
                dDuration = events.ConvertAll(message => message.dDuration),
            }
        );
    }

    [EventListener]
    public static void AnnounceBeginning(PhaseBegan phase) =>
        Announce(phase.Service, phase.Occurrence, isRunning: true);

    [EventListener]
    public static void AnnounceEnd(PhaseEnded phase) => Announce(phase.Service, phase.Occurrence, isRunning: false);

    private static bool IsBonusEvent(Occurrence occurrence) => occurrence.Row.Name == TimetableName;

    private static void Announce(LocalService service, Occurrence occurrence, bool isRunning)
    {
        if (IsBonusEvent(occurrence))
            service.RoomServer.SendToEachPlayer(CreateMessage(service, occurrence, isRunning));
    }

    /// <summary>
    /// Creates the message that tells clients that a bonus event (hours with higher rewards) is running or has ended.
    /// </summary>
    private static CS_EVENT_ACK CreateMessage(LocalService service, Occurrence occurrence, bool isRunning)
    {
        // In the timetable, the phase of a bonus event is the name of its type.
        var type = Enum.Parse<KQ_EventType>(occurrence.Row.Phase);

        // No gear drops on a battlefield, so its menu must not promise more or better gear.
        bool raisesGearDrops = type is KQ_EventType.hottime_itemboost or KQ_EventType.hottime_itemgraderate;
        return new()
        {
            iID = occurrence.Row.Id,
            btType = (byte)type,
            btTarget = raisesGearDrops ? AllButBattlefield : AllStages,
            iValue = occurrence.Row.Value,
            bEnable = isRunning,
            dDuration = isRunning ? (occurrence.End - service.Now).TotalSeconds : 0,
        };
    }
}
