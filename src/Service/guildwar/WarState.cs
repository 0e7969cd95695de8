namespace Orvane.Service;

/// <summary>Which of the two wars is fought: the plunder in its hours, else the one for the territories.</summary>
public static class WarState
{
    private const string Name = "plunder";

    /// <param name="coreSeconds">Of the receiver's plunder room: every such notice restarts his fury timer.</param>
    public static CS_TERRITORY_ACK Notice(LocalService service, int coreSeconds)
    {
        var hours = service.Timetable.Row(Name, nameof(KQ_GuildWarState.Plunder));
        var state = PlunderDays.Running(service) == null ? KQ_GuildWarState.Territory : KQ_GuildWarState.Plunder;
        return new() { btBattle = (byte)state, tStart = hours.Offset, tEnd = hours.Offset + hours.Length, iGenSecond = coreSeconds };
    }

    [On]
    internal static void Greet(MemberJoined joined)
    {
        if (joined.Member.Service.Setup.Timetable)
            Tell(joined.Member);
    }

    [On]
    internal static void Begin(PhaseBegan began) => TellAll(began.Service, began.Occurrence);

    [On]
    internal static void End(PhaseEnded ended) => TellAll(ended.Service, ended.Occurrence);

    private static void TellAll(LocalService service, Occurrence changed)
    {
        if (changed.Row.Name == Name)
            service.Rooms.Members.ToList().ForEach(Tell);
    }

    private static void Tell(Member member)
    {
        if (member.Group.Key.Type == GROUP_TYPE.CHAT_CHANNEL)
            member.Connection.Send(Notice(member.Service, PlunderRules.SecondsFor(member)));
    }
}
