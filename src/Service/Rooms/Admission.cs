namespace Orvane.Service;

internal enum LoginResult
{
    Accepted = 0,
    Unknown = 1,
    OtherDevice = 5,
    WrongVersion = 6,
}

/// <summary>Who may come in, into which group, and how one moves to another.</summary>
internal static class Admission
{
    private const byte Rivals = 0;
    private const byte Heroes = 1;

    public static void LogIn(Connection connection, CS_LOGIN_REQ request)
    {
        var server = connection.Server;
        var pass = RoomPass.Find(server.Service.Db, request.lUserID);
        var result = Judge(connection, request, pass);
        if (result != LoginResult.Accepted || pass == null)
        {
            Log.Warning($"The room login of account {request.lUserID} is refused: {result}.");
            connection.Refuse(result);
            return;
        }

        EndEarlierSession(server, request);
        var group = server.Open(Choose(server, KeyOf(pass, request.eType, request.nMapID, request.nGroupID)));
        connection.Member = new Member(connection, pass, group, TeamIn(group));
        group.Members.Add(connection.Member);
        if (request.eType == GROUP_TYPE.GAME_ROOM)
            server.Service.Db.InTransaction(() => StageRun.Enter(server.Service, pass.Account, group.Key.Map));
        connection.Send(
            new CS_LOGIN_ACK { lUserID = pass.Account, nGroupID = group.Key.Id, btTeam = connection.Member.Team, lSeqNo = pass.Sequence });
        if (request.eType == GROUP_TYPE.GAME_ROOM && server.Advertisement != "")
            connection.Send(new CS_ADVERTISEMENT_ACK { strAD = server.Advertisement });
    }

    [Receives]
    public static void Leave(Member sender, CS_LEAVE_REQ request) => sender.Connection.Close(atOnce: false);

    /// <summary>Names the group to go to. The client then connects anew and asks for it in its login.</summary>
    [Receives]
    public static void ChangeGroup(Member sender, CS_CHANGEGROUP_REQ request)
    {
        var answer = new CS_CHANGEGROUP_ACK { eType = sender.Group.Key.Type, lTargetID = request.lTargetID, btResult = 1 };
        if (Destination(sender, request) is { } key && sender.Server.Find(key) is not { IsFull: true })
        {
            (answer.btResult, answer.nGroup, answer.nMapID) = (0, key.Id, key.Map);
            (answer.strIP, answer.nPort) = (LocalService.Host, sender.Server.Port);
            (answer.btTeam, answer.lSeqNo) = (sender.Team, sender.Pass.Sequence);
        }

        sender.Connection.Send(answer);
    }

    [Receives]
    public static void ListRooms(Member sender, CS_GAMEROOMLIST_REQ request)
    {
        var own = sender.Group.Key;
        var channels = sender.Server.Groups.Where(group => group.Key with { Id = own.Id } == own).ToList();

        // One empty channel is always on offer, or nobody could get away from the others.
        channels.Add(new Group(FirstChannel(own, key => sender.Server.Find(key) == null), sender.Service.Clock));
        var answer = new CS_GAMEROOMLIST_ACK { iMapID = own.Map };
        foreach (var channel in channels.OrderBy(channel => channel.Key.Id))
        {
            answer.lstGroup.Add(channel.Key.Id);
            answer.lstTeam1.Add(channel.SizeOfTeam(Rivals));
            answer.lstTeam2.Add(channel.SizeOfTeam(Heroes));
            answer.lstCanEnter.Add(!channel.IsFull);
        }

        sender.Connection.Send(answer);
    }

    private static LoginResult Judge(Connection connection, CS_LOGIN_REQ request, RoomPass? pass)
    {
        var switches = connection.Server.Service.Switches;
        if (switches.RoomLoginResult != 0)
            return (LoginResult)switches.RoomLoginResult;
        if (request.nCSVersion != Constants.CS_VERSION || switches.RefusesVersion)
            return LoginResult.WrongVersion;
        if (pass is not { Nickname.Length: > 0 } || pass.Nickname != request.strName || pass.Address != connection.Address)
            return LoginResult.Unknown;
        if (request.lSeqNo != 0 && request.lSeqNo != pass.Sequence)
            return LoginResult.OtherDevice;
        return request.eType switch
        {
            GROUP_TYPE.GAME_ROOM or GROUP_TYPE.CHAT_CHANNEL => LoginResult.Accepted,
            GROUP_TYPE.CHAT_GUILD when pass.Guild != 0 && request.nGroupID == pass.Guild => LoginResult.Accepted,
            _ => LoginResult.Unknown,
        };
    }

    // A client that reconnects no longer listens to its old socket. If somebody does, it is a second client, which must not come back.
    private static void EndEarlierSession(RoomServer server, CS_LOGIN_REQ request) => server.Members
        .FirstOrDefault(member => member.Account == request.lUserID && member.Group.Key.Type == request.eType)
        ?.Connection.Refuse(LoginResult.OtherDevice);

    private static GroupKey KeyOf(RoomPass pass, GROUP_TYPE type, int map, int id) =>
        new(pass.World, type, type == GROUP_TYPE.GAME_ROOM ? map : 0, id);

    private static bool IsChannel(int id) => id is > 0 and <= Group.HighestChannel;

    private static GroupKey Choose(RoomServer server, GroupKey wanted)
    {
        bool HasPlace(GroupKey key) => server.Find(key) is not { IsFull: true };
        return wanted.Type == GROUP_TYPE.CHAT_GUILD || (IsChannel(wanted.Id) && HasPlace(wanted)) ? wanted : FirstChannel(wanted, HasPlace);
    }

    private static GroupKey FirstChannel(GroupKey like, Func<GroupKey, bool> suits) =>
        Enumerable.Range(1, Group.HighestChannel).Select(id => like with { Id = id }).First(suits);

    private static GroupKey? Destination(Member sender, CS_CHANGEGROUP_REQ request)
    {
        var own = sender.Group.Key;
        if (own.Type == GROUP_TYPE.CHAT_GUILD)
            return null;
        if (request.lTargetID != 0)
        {
            return sender.Server.Members.FirstOrDefault(other =>
                other.Account == request.lTargetID && other.Group.Key.Type == own.Type && other.Pass.World == own.World)?.Group.Key;
        }

        var wanted = KeyOf(sender.Pass, own.Type, request.nMapID, request.nGroup);
        return request.nGroup == 0 ? Choose(sender.Server, wanted) : IsChannel(request.nGroup) ? wanted : null;
    }

    /// <summary>Players stand together, except on a battlefield, where a newcomer joins the smaller side.</summary>
    private static byte TeamIn(Group group)
    {
        bool hasSides = group.Key.Map != 0
            && KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, group.Key.Map)?.a_eType == KQ_StageType.battlefield;
        return hasSides && group.SizeOfTeam(Rivals) < group.SizeOfTeam(Heroes) ? Rivals : Heroes;
    }
}
