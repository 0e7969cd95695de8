namespace Orvane.Service;

internal enum LoginResult
{
    Accepted = 0,
    Unknown = 1,

    /// <summary>The stage is closed or over; the client shows its result.</summary>
    Over = 2,
    Kicked = 3,

    /// <summary>The client goes back to the guild's territory.</summary>
    NotStarted = 4,
    OtherDevice = 5,
    WrongVersion = 6,
}

/// <summary>Who may come in, into which group, and how one moves to another.</summary>
internal static class Admission
{
    private const int NoSecondTeam = 255;

    public static void LogIn(Connection connection, CS_LOGIN_REQ request)
    {
        var server = connection.Server;
        var pass = RoomPass.Find(server.Service.Db, request.lUserID);
        if (IsRefused(connection, request, Judge(connection, request, pass)))
            return;

        // Everybody in a room hears of each who comes and goes.
        if (!server.AllowanceOf(request.lUserID).AdmitsLogin())
        {
            connection.Close(atOnce: true);
            return;
        }

        EndEarlierSession(server, request);
        var joinRequest = new RoomJoinRequest(pass!, request);
        var room = server.Look(
            Choose(server, KeyOf(joinRequest.Pass, request.eType, request.nMapID, request.nGroupID), joinRequest)
        );
        if (IsRefused(connection, request, room.Rules.Admit(joinRequest), room.Rules.ResultRecords))
            return;

        if (request.eType == GROUP_TYPE.GAME_ROOM)
        {
            server
                .Rooms.FirstOrDefault(other => other != room && other.ExpectedGuests.ContainsKey(joinRequest.Account))
                ?.StopExpecting(joinRequest.Account);
        }
        var member = connection.Member = server.Open(room).Add(connection, joinRequest);
        connection.Send(
            new CS_LOGIN_ACK
            {
                lUserID = member.Account,
                nGroupID = room.Key.Id,
                btTeam = member.Team,
                lSeqNo = member.Pass.Sequence,
            }
        );
        if (request.eType == GROUP_TYPE.GAME_ROOM && server.Advertisement != "")
            connection.Send(new CS_ADVERTISEMENT_ACK { strAD = server.Advertisement });
        foreach (var guest in room.ExpectedGuests.Values)
            connection.Send(guest);
        room.Rules.OnJoined(member);
        Events.RaiseIsolated(server.Service, new RoomMemberJoined(member));
    }

    [Receives]
    public static void Leave(RoomMember sender, CS_LEAVE_REQ request) =>
        sender.Connection.Close(atOnce: false, forGood: true);

    /// <summary>Names the group to go to. The client then connects anew and asks for it in its login.</summary>
    [Receives]
    public static void ChangeGroup(RoomMember sender, CS_CHANGEGROUP_REQ request)
    {
        var answer = new CS_CHANGEGROUP_ACK
        {
            eType = sender.Room.Key.Type,
            lTargetID = request.lTargetID,
            btResult = 1,
        };
        if (
            Destination(sender, request) is { } key
            && sender.Server.Look(key).Rules.HasPlaceFor(new RoomJoinRequest(sender.Pass))
        )
        {
            (answer.btResult, answer.btTeam, answer.lSeqNo) = (0, sender.Team, sender.Pass.Sequence);
            (answer.nGroup, answer.nMapID, answer.strIP, answer.nPort) = sender.Server.AddressOf(key);
            sender.IsMoving = true;
            if (request.lTargetID != 0)
                sender.Server.Find(key)?.Expect(new RoomJoinRequest(sender.Pass));
        }

        sender.Connection.Send(answer);
    }

    [Receives]
    public static void ListRooms(RoomMember sender, CS_GAMEROOMLIST_REQ request)
    {
        var own = sender.Room.Key;
        var channels = sender
            .Server.Rooms.Where(room =>
                room.Key with { Id = own.Id } == own && room.Rules.AllowedAccounts == null && room.Party.Count > 0
            )
            .ToList();

        // One empty channel is always on offer, or nobody could get away from the others.
        channels.Add(sender.Server.Look(own.FirstChannel(key => sender.Server.Find(key) is not { Party.Count: > 0 })));
        var answer = new CS_GAMEROOMLIST_ACK { iMapID = own.Map };
        foreach (var channel in channels.OrderBy(channel => channel.Key.Id))
        {
            answer.lstGroup.Add(channel.Key.Id);
            answer.lstTeam1.Add(channel.Rules.HasTeams ? channel.SizeOfTeam(0) : channel.Party.Count);
            answer.lstTeam2.Add(channel.Rules.HasTeams ? channel.SizeOfTeam(1) : NoSecondTeam);
            answer.lstCanEnter.Add(!channel.IsFull);
        }

        sender.Connection.Send(answer);
    }

    private static bool IsRefused(
        Connection connection,
        CS_LOGIN_REQ request,
        LoginResult result,
        params IEnumerable<CC_RECORD> outcome
    )
    {
        if (result == LoginResult.Accepted)
            return false;
        Log.Warning($"The room login of account {request.lUserID} is refused: {result}.");
        connection.Refuse(result, outcome);
        return true;
    }

    private static LoginResult Judge(Connection connection, CS_LOGIN_REQ request, RoomPass? pass)
    {
        if (request.nCSVersion != Constants.CS_VERSION || connection.Server.Service.FaultInjection.RefusesVersion)
            return LoginResult.WrongVersion;
        if (
            pass is not { Nickname.Length: > 0 }
            || pass.Nickname != request.strName
            || pass.Address != connection.Address
        )
        {
            return LoginResult.Unknown;
        }
        if (request.lSeqNo != 0 && request.lSeqNo != pass.Sequence)
            return LoginResult.OtherDevice;
        return request.eType switch
        {
            GROUP_TYPE.GAME_ROOM or GROUP_TYPE.CHAT_CHANNEL => LoginResult.Accepted,
            GROUP_TYPE.CHAT_GUILD when pass.Guild != 0 && request.nGroupID == pass.Guild => LoginResult.Accepted,
            _ => LoginResult.Unknown,
        };
    }

    // A client that reconnects no longer listens to its old socket. If somebody does, it is a second client, which must
    // not come back.
    private static void EndEarlierSession(RoomServer server, CS_LOGIN_REQ request) =>
        server
            .Members.FirstOrDefault(member =>
                member.Account == request.lUserID && member.Room.Key.Type == request.eType
            )
            ?.Connection.Refuse(LoginResult.OtherDevice);

    private static RoomKey KeyOf(RoomPass pass, GROUP_TYPE type, int map, int id) =>
        new(pass.World, type, type == GROUP_TYPE.GAME_ROOM ? map : 0, id);

    private static RoomKey Choose(RoomServer server, RoomKey wanted, RoomJoinRequest joinRequest) =>
        wanted.Type == GROUP_TYPE.CHAT_GUILD ? wanted : server.Look(wanted).Rules.ChooseRoom(joinRequest);

    private static RoomKey? Destination(RoomMember sender, CS_CHANGEGROUP_REQ request)
    {
        var own = sender.Room.Key;
        if (own.Type == GROUP_TYPE.CHAT_GUILD)
            return null;
        if (request.lTargetID != 0)
        {
            var leader = sender.Server.Members.FirstOrDefault(other =>
                other.Account == request.lTargetID && other.Room.Key.Type == own.Type && other.Pass.World == own.World
            );
            return leader?.Room.Rules.MayFollow(sender, leader) == true ? leader.Room.Key : null;
        }

        var wanted = KeyOf(sender.Pass, own.Type, request.nMapID, request.nGroup);
        return request.nGroup == 0 ? Choose(sender.Server, wanted, new RoomJoinRequest(sender.Pass))
            : wanted.IsChannel ? wanted
            : null;
    }
}
