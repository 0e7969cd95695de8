/*
 * Turns a developer's words into changes to the room server and to the settings in FaultInjection.
 * ServiceCommands finds the marked methods by reflection and takes the lowercase method name as
 * the command, so renaming a method renames its command. The words fill the parameters after the
 * service, and a null answer means that they make no sense. What a command sets in FaultInjection
 * outlasts the command, while planned faults are used up by requests.
 */
namespace Orvane.Service;

/// <summary>Commands with which developers make the service fail, to see how the game reacts.</summary>
internal static class FaultCommands
{
    // The game sends a failed call a second time before it shows an error.
    private const int AttemptsPerCall = 2;

    /// <summary>The names of the session types, in the order of <see cref="GROUP_TYPE"/>.</summary>
    private static readonly string[] SessionTypes = ["room", "chat", "guild"];

    [ServiceCommand("lists the sessions that are logged in")]
    public static string Who(LocalService service)
    {
        var sessions = service.RoomServer.Members.Select(member =>
            $"{member.Pass.Nickname}: {SessionTypes[(int)member.Room.Key.Type]} {member.Room.Key.Id}"
        );
        return string.Join('\n', sessions.Order().DefaultIfEmpty("Nobody."));
    }

    [ServiceCommand("cuts all sessions, or those of one kind: room, chat or guild")]
    public static string? Drop(LocalService service, string? kind = null)
    {
        // Unknown kinds must stop here, because IndexOf would give -1 for them below. "chat"
        // becomes the GROUP_TYPE with the number 1, and no kind at all becomes null, which stands
        // for all sessions.
        if (kind != null && !SessionTypes.Contains(kind))
            return null;
        service.RoomServer.Disconnect(type: kind == null ? null : (GROUP_TYPE)SessionTypes.IndexOf(kind));
        return ServiceCommands.Done;
    }

    [ServiceCommand("delays all rooms' answers by so many milliseconds, give or take the jitter; 0 ends it")]
    public static string? Delay(LocalService service, int milliseconds, int? jitter = null)
    {
        // Comparisons with a missing jitter are false, so it passes. A jitter above the delay
        // could make the wait negative.
        if (milliseconds < 0 || jitter < 0 || jitter > milliseconds)
            return null;
        service.FaultInjection.Delay = TimeSpan.FromMilliseconds(milliseconds);
        // Without a jitter, a third of the delay is used, rounded down: 200 gives 66, and 0 gives
        // 0.
        service.FaultInjection.Jitter = TimeSpan.FromMilliseconds(jitter ?? milliseconds / 3);
        return ServiceCommands.Done;
    }

    [ServiceCommand("sends the maintenance notice, after which the players may come back")]
    public static string Restart(LocalService service)
    {
        service.RoomServer.AnnounceMaintenance();
        return ServiceCommands.Done;
    }

    [ServiceCommand("sends the notice and takes no logins until \"open\"")]
    public static string Maintenance(LocalService service)
    {
        // The status changes before the notice goes out, so that players who return at once
        // already meet it.
        service.FaultInjection.Status = ServiceStatus.Maintenance;
        return Restart(service);
    }

    [ServiceCommand("closes the service, or server 1 or 2 of the list")]
    public static string? Close(LocalService service, int? server = null)
    {
        // A missing server matches neither bound and passes. It closes the whole service.
        if (server is < 1 or > LocalService.WorldCount)
            return null;
        // ClosedWorld holds a single number, so closing server 2 after server 1 leaves only server
        // 2 closed.
        if (server == null)
            service.FaultInjection.Status = ServiceStatus.Closed;
        else
            service.FaultInjection.ClosedWorld = server.Value;
        return ServiceCommands.Done;
    }

    [ServiceCommand("ends maintenance and closure")]
    public static string Open(LocalService service)
    {
        // Both settings are reset, because Close may have set either. Delays and planned faults
        // remain.
        service.FaultInjection.Status = ServiceStatus.Open;
        service.FaultInjection.ClosedWorld = 0;
        return ServiceCommands.Done;
    }

    [ServiceCommand("the next two requests of a call, such as kq_create_char, are refused, lost, cut, stalled or slow")]
    public static string? Fail(LocalService service, string call, Fault fault)
    {
        if (!CallRouter.IsKnown(call))
            return null;
        service.FaultInjection.Fail(call, fault, AttemptsPerCall);
        return ServiceCommands.Done;
    }
}
