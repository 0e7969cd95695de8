namespace Orvane.Service;

/// <summary>
/// Tells the clients which part of the guild war is on: the plunder during its hours, otherwise the territory war.
/// </summary>
public static class WarState
{
    private const string PlunderName = "plunder";

    /// <param name="coreSeconds">
    /// <see cref="Cores.SecondsStanding"/> for the core that the player is fighting over. Each notice restarts the
    /// client's fury timer with this value.
    /// </param>
    public static CS_TERRITORY_ACK CreateNotice(LocalService service, int coreSeconds)
    {
        var hours = service.Timetable.GetRow(PlunderName, nameof(KQ_GuildWarState.Plunder));
        bool isPlunder = PlunderDays.Running(service) != null;
        return new()
        {
            btBattle = (byte)(isPlunder ? KQ_GuildWarState.Plunder : KQ_GuildWarState.Territory),
            tStart = hours.Offset,
            tEnd = hours.Offset + hours.Length,
            iGenSecond = coreSeconds,
        };
    }

    [EventListener]
    internal static void SendAtLogin(RoomMemberJoined joined)
    {
        if (joined.Member.Service.Setup.Timetable)
            SendNotice(joined.Member);
    }

    [EventListener]
    internal static void SendWhenPlunderBegins(PhaseBegan began) => SendToAllIfPlunder(began.Service, began.Occurrence);

    [EventListener]
    internal static void SendWhenPlunderEnds(PhaseEnded ended) => SendToAllIfPlunder(ended.Service, ended.Occurrence);

    private static void SendToAllIfPlunder(LocalService service, Occurrence changedPhase)
    {
        if (changedPhase.Row.Name != PlunderName)
            return;

        foreach (var member in service.RoomServer.Members.ToList())
            SendNotice(member);
    }

    private static void SendNotice(RoomMember member)
    {
        if (member.Room.Key.Type == GROUP_TYPE.CHAT_CHANNEL)
            member.Connection.Send(CreateNotice(member.Service, PlunderRules.CoreSecondsFor(member)));
    }
}
