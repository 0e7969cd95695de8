namespace Orvane.Service;

/// <summary>
/// Raised once at the end of each round of the battlefield or the free fight, before the players are told. It is also
/// raised if the clock jumps past the end.
/// </summary>
internal sealed record RoundEnded(LocalService Service, string Name);

/// <summary>
/// Tells players when the battlefield and the free fight open and close. Clients react to each status that they get. So
/// each is sent only once: when it changes, and when a player enters a room.
/// </summary>
internal static class FieldHours
{
    // Names of the modes in the timetable.
    public const string BattlefieldName = "battlefield";
    public const string FreeFightName = "freefight";

    /// <summary>Returns the present phase of the battlefield. Without a timetable, it is always open.</summary>
    public static KQ_BattleStatusType GetBattlefieldStatus(LocalService service) =>
        service.Setup.Timetable
            ? service.Timetable.CurrentPhaseOf<KQ_BattleStatusType>(BattlefieldName)
            : KQ_BattleStatusType.start;

    public static KQ_FreeFightStatusType GetFreeFightStatus(LocalService service) =>
        service.Timetable.CurrentPhaseOf<KQ_FreeFightStatusType>(FreeFightName);

    /// <summary>Sends the schedule and the present status of both modes to a player who has entered a room.</summary>
    [EventListener]
    internal static void SendOnEntry(RoomMemberJoined joined)
    {
        var member = joined.Member;
        if (member.Room.Key.Type != GROUP_TYPE.GAME_ROOM || !member.Service.Setup.Timetable)
            return;

        SendSchedule(member);
        member.Connection.Send(CreateStatusMessage(BattlefieldName, member));
        member.Connection.Send(CreateStatusMessage(FreeFightName, member));
    }

    /// <summary>Tells all players that the battlefield or the free fight has entered its next phase.</summary>
    [EventListener]
    internal static void OnPhaseBegan(PhaseBegan began)
    {
        string name = began.Occurrence.Row.Name;
        if (name is not (BattlefieldName or FreeFightName))
            return;

        foreach (var member in began.Service.RoomServer.PlayerSessions)
        {
            SendSchedule(member);
            member.Connection.Send(CreateStatusMessage(name, member));
        }
    }

    /// <summary>
    /// Ends a round of the battlefield or the free fight after its last phase, and tells all players that the mode is
    /// closed. A round is the time for which a mode is open. It has several phases, one after the other.
    /// </summary>
    [EventListener]
    internal static void OnPhaseEnded(PhaseEnded ended)
    {
        var service = ended.Service;
        string name = ended.Occurrence.Row.Name;
        if (name is not (BattlefieldName or FreeFightName))
            return;

        // The next phase of the round, if there is one, is already running. It has the same PeriodStart.
        bool hasNextPhase = service.Timetable.Running.Any(next =>
            next.Row.Name == name && next.PeriodStart == ended.Occurrence.PeriodStart
        );
        if (hasNextPhase)
            return;

        Events.Raise(new RoundEnded(service, name));
        foreach (var member in service.RoomServer.PlayerSessions)
        {
            SendSchedule(member);
            member.Connection.Send(CreateClosedMessage(name));
        }
    }

    /// <summary>
    /// Creates the message that a mode is closed. For the client, the status "normal" means that.
    /// </summary>
    private static CS_MESSAGE CreateClosedMessage(string name) =>
        name == BattlefieldName
            ? new CS_BATTLEFIELDSTATUS_ACK { btStatus = (byte)KQ_BattleStatusType.normal }
            : new CS_MELEESTATUS_ACK { btStatus = (byte)KQ_FreeFightStatusType.normal };

    private static void SendSchedule(RoomMember member)
    {
        member.Connection.Send(BattleSchedule.CreateMessage(member.Service));
        member.Connection.Send(BattleSchedule.CreateFreeFightMessage(member.Service));
    }

    /// <summary>Creates the message with the phase of a mode and how many seconds it still lasts.</summary>
    private static CS_MESSAGE CreateStatusMessage(string name, RoomMember member) =>
        name == BattlefieldName ? CreateBattlefieldMessage(member) : CreateFreeFightMessage(member.Service);

    private static CS_MELEESTATUS_ACK CreateFreeFightMessage(LocalService service) =>
        new() { btStatus = (byte)GetFreeFightStatus(service), iSecond = SecondsLeftInPhase(service, FreeFightName) };

    /// <summary>
    /// Creates the message with the phase of the battlefield, and how many seconds it still lasts. Players on a
    /// battlefield also learn its age, from which clients work out the fury that multiplies damage.
    /// </summary>
    private static CS_BATTLEFIELDSTATUS_ACK CreateBattlefieldMessage(RoomMember member)
    {
        var service = member.Service;
        var status = GetBattlefieldStatus(service);

        // After the main phase, there is some time left to defeat the last boss. Clients count it as a part of this
        // phase.
        int secondsLeft = SecondsLeftInPhase(service, BattlefieldName);
        bool isMainPhase = status == KQ_BattleStatusType.start;
        if (isMainPhase)
            secondsLeft += (int)BattleSchedule.GetTimeForLastBoss(service).TotalSeconds;

        return new CS_BATTLEFIELDSTATUS_ACK
        {
            btStatus = (byte)status,
            iSecond = secondsLeft,
            iGenSecond = (member.Room.Rules as BattlefieldRules)?.FuryAge ?? 0,
        };
    }

    /// <summary>Returns how long the present phase of a mode still lasts, or 0 if the mode is closed.</summary>
    private static int SecondsLeftInPhase(LocalService service, string name)
    {
        var phase = service.Timetable.Running.FirstOrDefault(occurrence => occurrence.Row.Name == name);
        return phase == null ? 0 : (int)Math.Ceiling((phase.End - service.Now).TotalSeconds);
    }
}
