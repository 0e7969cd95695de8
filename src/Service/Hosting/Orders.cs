/*
 * Lets a developer steer the running service with short text orders. Give runs in the caller's
 * process and posts the order to the service's web port, with the data folder in a header. Obey
 * carries the order out on the rules thread, by acting on the rooms, the switches or the database,
 * and returns the answer. Its null for an unknown order differs from every real answer, and Give
 * reports a bad request as a FormatException.
 */
using System.Net;

namespace Orvane.Service;

/// <summary>What a developer can tell the running service from outside, to watch the game cope with it.</summary>
public static class Orders
{
    /// <summary>
    /// Written by hand, so an order that is added to Obey also needs a line here.
    /// </summary>
    private const string Usage = """
        who                      lists the sessions that are logged in
        drop [room|chat|guild]   cuts all sessions, or those of one kind
        restart                  sends the maintenance notice, after which the players may come back
        maintenance              sends the notice and takes no logins until "open"
        close [SERVER]           closes the service, or server 1 or 2 of the list
        open                     ends maintenance and closure
        guild NICKNAME GUILD     puts a player into a guild, which the game learns when it next loads the account
        fail CALL FAULT          the next two requests of a call, such as kq_create_char, are refused, lost, cut, stalled or slow
        """;

    private const string Done = "Done.";

    // The game sends a failed call a second time before it tells the player.
    private const int AttemptsOfACall = 2;

    /// <summary>
    /// The position of a name is the number of its GROUP_TYPE. Obey converts from name to type and
    /// Describe from type to name, so the order must match the enum.
    /// </summary>
    private static readonly string[] SessionKinds = ["room", "chat", "guild"];

    /// <summary>Hands an order to the service that runs on a data folder, and returns its answer.</summary>
    /// <exception cref="FormatException">There is no such order.</exception>
    /// <exception cref="IOException">No service runs there.</exception>
    public static string Give(string dataFolder, string order) => Give(dataFolder, ServiceProcess.ReadPorts(dataFolder).Web, order);

    public static string Give(string dataFolder, int port, string order)
    {
        // The service is on this machine, so a proxy set up in the system must not get the
        // request.
        using var http = new HttpClient(new SocketsHttpHandler { UseProxy = false });
        using var request = new HttpRequestMessage(
            HttpMethod.Post, $"http://{LocalService.Host}:{port}{WebFront.OrderPath}?words={Uri.EscapeDataString(order)}");
        // The full path makes a relative folder comparable with the service's own. It is escaped
        // because headers do not take characters outside ASCII by default.
        request.Headers.Add(WebFront.FolderHeader, Uri.EscapeDataString(Path.GetFullPath(dataFolder)));
        try
        {
            // An error status throws here, so it ends in the same catch as a failed connection.
            using var response = http.Send(request).EnsureSuccessStatusCode();
            using var answer = new StreamReader(response.Content.ReadAsStream());
            return answer.ReadToEnd();
        }
        catch (HttpRequestException failure)
        {
            // StatusCode is null if no connection came about, so that case and all statuses other
            // than 400 become the IOException.
            throw failure.StatusCode == HttpStatusCode.BadRequest
                ? new FormatException($"The service knows no order \"{order}\".")
                : new IOException($"No service runs in {dataFolder}. Start the game first.");
        }
    }

    /// <summary>For the rules thread. Null when there is no such order.</summary>
    internal static string? Obey(LocalService service, string order)
    {
        var (switches, rooms) = (service.Switches, service.Rooms);
        // Extra spaces do not count, but the number of words and their case do: "drop  chat"
        // matches, while "drop chat now" and "Drop" reach the default and give null.
        switch (order.Split(' ', StringSplitOptions.RemoveEmptyEntries))
        {
            case ["help"]:
                return Usage;
            case ["who"]:
                return string.Join('\n', rooms.Members.Select(Describe).Order().DefaultIfEmpty("Nobody."));
            case ["drop"]:
                rooms.Drop();
                break;
            // The guard keeps unknown kinds away from IndexOf, which would return -1. "guild"
            // gives 2.
            case ["drop", var kind] when SessionKinds.Contains(kind):
                rooms.Drop(type: (GROUP_TYPE)SessionKinds.IndexOf(kind));
                break;
            case ["restart"]:
                rooms.AnnounceMaintenance();
                break;
            case ["maintenance"]:
                // Set before the notice, so that players who come back at once find the service in
                // maintenance.
                switches.Status = ServiceStatus.Maintenance;
                rooms.AnnounceMaintenance();
                break;
            case ["close"]:
                switches.Status = ServiceStatus.Closed;
                break;
            // Text that is no number, or a number outside the range such as 0, fails the guard and
            // ends as an unknown order.
            case ["close", var server] when int.TryParse(server, out int world) && world is >= 1 and <= LocalService.WorldCount:
                switches.ClosedWorld = world;
                break;
            case ["open"]:
                (switches.Status, switches.ClosedWorld) = (ServiceStatus.Open, 0);
                break;
            case ["guild", var nickname, var guild]:
                return Enlist(service.Db, nickname, guild);
            // Both the call and the fault are checked before anything is queued. Case is ignored
            // for the fault, so "lost" means Fault.Lost. Faults planned earlier for the same call
            // are used first.
            case ["fail", var call, var name] when CallRouter.Knows(call) && Enum.TryParse(name, ignoreCase: true, out Fault fault):
                switches.Fail(call, fault, AttemptsOfACall);
                break;
            default:
                return null;
        }

        // Reached by the orders that leave the switch with a break, which have nothing else to
        // report.
        return Done;
    }

    private static string Describe(Member member) =>
        $"{member.Pass.Nickname}: {SessionKinds[(int)member.Group.Key.Type]} {member.Group.Key.Id}";

    // Each server has its own nicknames; of two players with the same, the one who came last is meant.
    private static string Enlist(Database db, string nickname, string guild)
    {
        // Without a matching account the answer is a sentence and not null, since the order itself
        // was understood.
        if (db.Scalar<long?>($"SELECT serial FROM account WHERE nickname = {nickname} ORDER BY last_login DESC") is not { } account)
            return $"Nobody is called {nickname}.";
        Guilds.Admit(db, account, guild);
        return Done;
    }
}
