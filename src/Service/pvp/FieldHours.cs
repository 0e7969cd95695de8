namespace Orvane.Service;

/// <summary>
/// The last phase of a battlefield's or a free fight's round is over, or the clock has jumped out of it. It is raised
/// once a round, before the players are told.
/// </summary>
internal sealed record RoundEnded(LocalService Service, string Name);

/// <summary>
/// Tells the players when battlefield and free fight open and close. A client acts on every status that it gets, so
/// each is sent once: at a change, and after a login to a game room.
/// </summary>
internal static class FieldHours
{
    public const string BattlefieldName = "battlefield";
    public const string FreeFightName = "freefight";

    /// <summary>Without a timetable it is always open.</summary>
    public static KQ_BattleStatusType Battlefield(LocalService service) =>
        service.Setup.Timetable
            ? service.Timetable.PhaseOf<KQ_BattleStatusType>(BattlefieldName)
            : KQ_BattleStatusType.start;

    public static KQ_FreeFightStatusType FreeFight(LocalService service) =>
        service.Timetable.PhaseOf<KQ_FreeFightStatusType>(FreeFightName);

    [EventListener]
    internal static void Greet(RoomMemberJoined joined)
    {
        var member = joined.Member;
        if (member.Room.Key.Type != GROUP_TYPE.GAME_ROOM || !member.Service.Setup.Timetable)
            return;
        TellSchedule(member);
        member.Connection.Send(StatusOf(BattlefieldName, member));
        member.Connection.Send(StatusOf(FreeFightName, member));
    }

    [EventListener]
    internal static void Begin(PhaseBegan began)
    {
        if (began.Occurrence.Row.Name is not (BattlefieldName or FreeFightName))
            return;
        foreach (var member in began.Service.RoomServer.Players)
        {
            TellSchedule(member);
            member.Connection.Send(StatusOf(began.Occurrence.Row.Name, member));
        }
    }

    [EventListener]
    internal static void End(PhaseEnded ended)
    {
        var (service, name) = (ended.Service, ended.Occurrence.Row.Name);
        if (
            name is not (BattlefieldName or FreeFightName)
            || service.Timetable.Running.Any(next =>
                next.Row.Name == name && next.PeriodStart == ended.Occurrence.PeriodStart
            )
        )
        {
            return;
        }

        Events.Raise(new RoundEnded(service, name));
        foreach (var member in service.RoomServer.Players)
        {
            TellSchedule(member);
            member.Connection.Send(name == BattlefieldName ? new CS_BATTLEFIELDSTATUS_ACK() : new CS_MELEESTATUS_ACK());
        }
    }

    private static void TellSchedule(RoomMember member)
    {
        member.Connection.Send(BattleSchedule.Of(member.Service));
        member.Connection.Send(BattleSchedule.RoundsOf(member.Service));
    }

    private static CS_MESSAGE StatusOf(string name, RoomMember member)
    {
        var service = member.Service;
        var running = service.Timetable.Running.FirstOrDefault(one => one.Row.Name == name);
        int left = running == null ? 0 : (int)Math.Ceiling((running.End - service.Now).TotalSeconds);
        if (name == FreeFightName)
            return new CS_MELEESTATUS_ACK { btStatus = (byte)FreeFight(service), iSecond = left };

        var status = Battlefield(service);
        return new CS_BATTLEFIELDSTATUS_ACK
        {
            btStatus = (byte)status,
            iSecond =
                left + (status == KQ_BattleStatusType.start ? (int)BattleSchedule.ExtraTime(service).TotalSeconds : 0),
            iGenSecond = (member.Room.Rules as BattlefieldRules)?.FuryAge ?? 0,
        };
    }
}
