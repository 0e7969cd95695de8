namespace Orvane.Service;

/// <summary>The orders that make the service misbehave.</summary>
internal static class TroubleOrders
{
    // The game sends a failed call a second time before it tells the player.
    private const int AttemptsOfACall = 2;

    private static readonly string[] SessionKinds = ["room", "chat", "guild"];

    [Order("lists the sessions that are logged in")]
    public static string Who(LocalService service) => string.Join('\n', service.Rooms.Members
        .Select(member => $"{member.Pass.Nickname}: {SessionKinds[(int)member.Group.Key.Type]} {member.Group.Key.Id}")
        .Order()
        .DefaultIfEmpty("Nobody."));

    [Order("cuts all sessions, or those of one kind: room, chat or guild")]
    public static string? Drop(LocalService service, string? kind = null)
    {
        if (kind != null && !SessionKinds.Contains(kind))
            return null;
        service.Rooms.Drop(type: kind == null ? null : (GROUP_TYPE)SessionKinds.IndexOf(kind));
        return Orders.Done;
    }

    [Order("delays all rooms' answers by so many milliseconds, give or take the jitter; 0 ends it")]
    public static string? Delay(LocalService service, int milliseconds, int? jitter = null)
    {
        if (milliseconds < 0 || jitter < 0 || jitter > milliseconds)
            return null;
        service.Switches.Delay = TimeSpan.FromMilliseconds(milliseconds);
        service.Switches.Jitter = TimeSpan.FromMilliseconds(jitter ?? milliseconds / 3);
        return Orders.Done;
    }

    [Order("sends the maintenance notice, after which the players may come back")]
    public static string Restart(LocalService service)
    {
        service.Rooms.AnnounceMaintenance();
        return Orders.Done;
    }

    [Order("sends the notice and takes no logins until \"open\"")]
    public static string Maintenance(LocalService service)
    {
        service.Switches.Status = ServiceStatus.Maintenance;
        return Restart(service);
    }

    [Order("closes the service, or server 1 or 2 of the list")]
    public static string? Close(LocalService service, int? server = null)
    {
        if (server is < 1 or > LocalService.WorldCount)
            return null;
        if (server is { } world)
            service.Switches.ClosedWorld = world;
        else
            service.Switches.Status = ServiceStatus.Closed;
        return Orders.Done;
    }

    [Order("ends maintenance and closure")]
    public static string Open(LocalService service)
    {
        (service.Switches.Status, service.Switches.ClosedWorld) = (ServiceStatus.Open, 0);
        return Orders.Done;
    }

    [Order("the next two requests of a call, such as kq_create_char, are refused, lost, cut, stalled or slow")]
    public static string? Fail(LocalService service, string call, Fault fault)
    {
        if (!CallRouter.Knows(call))
            return null;
        service.Switches.Fail(call, fault, AttemptsOfACall);
        return Orders.Done;
    }
}
