namespace Orvane.Service;

internal enum LoginResult
{
    Accepted = 0,
    Unknown = 1,

    /// <summary>The stage is closed, or the fight is over. The client shows the result.</summary>
    Over = 2,
    Kicked = 3,

    /// <summary>The battle has not begun. The client returns to the guild's territory.</summary>
    NotStarted = 4,
    OtherDevice = 5,
    WrongVersion = 6,
}

/// <summary>Decides who may enter a room, and leads players from one room to another.</summary>
internal static class Admission
{
    /// <summary>Stands for the size of the second team if a room has no teams.</summary>
    private const int NoSecondTeam = 255;

    // Values in CS_CHANGEGROUP_REQ. The player either follows another one, or names a channel.
    private const long NobodyToFollow = 0;
    private const int AnyChannel = 0;

    // Values of btResult in CS_CHANGEGROUP_ACK.
    private const byte ChangeAccepted = 0;
    private const byte ChangeRefused = 1;

    /// <summary>
    /// Logs a client in to a room: checks the player, chooses the room, and adds the player to it. The client gets
    /// either a place or the reason of the refusal.
    /// </summary>
    public static void LogIn(Connection connection, CS_LOGIN_REQ request)
    {
        var server = connection.Server;
        var pass = RoomPass.Find(server.Service.Db, request.lUserID);
        var playerResult = CheckPlayer(connection, request, pass);
        if (playerResult != LoginResult.Accepted)
        {
            Refuse(connection, request, playerResult);
            return;
        }

        // All players of a room get a message about each player who joins or leaves, so frequent logins would disturb
        // them.
        bool isRateExceeded = !server.RateLimitOf(request.lUserID).TryAddLogin();
        if (isRateExceeded)
        {
            connection.Close(atOnce: true);
            return;
        }

        EndEarlierSession(server, request);
        var joinRequest = new RoomJoinRequest(pass!, request);
        var requestedKey = CreateKey(pass!, request.eType, request.nMapID, request.nGroupID);
        var chosenKey = ChooseRoom(server, requestedKey, joinRequest);

        // A new room is only opened when the player enters. If the player is refused, nothing of it remains.
        var room = server.FindOrCreateUnopened(chosenKey);
        var entryResult = room.Rules.CheckEntry(joinRequest);
        if (entryResult != LoginResult.Accepted)
        {
            Refuse(connection, request, entryResult, room.Rules.ResultRecords);
            return;
        }

        // Guests who log in to a chat on the way to a game room keep their place there.
        if (request.eType == GROUP_TYPE.GAME_ROOM)
            GiveUpPlaceInOtherRoom(server, room, joinRequest.Account);
        Enter(connection, room, joinRequest);
    }

    /// <summary>Leaves the room for good, so that no place is kept.</summary>
    [Receives]
    public static void Leave(RoomMember sender, CS_LEAVE_REQ request) =>
        sender.Connection.Close(atOnce: false, forGood: true);

    /// <summary>
    /// Answers a player who wants to go to another room. The request names that room, or another player to follow. If
    /// the player may go there, the reply has the room's address. The client then connects again and names that room in
    /// its login.
    /// </summary>
    [Receives]
    public static void ChangeRoom(RoomMember sender, CS_CHANGEGROUP_REQ request)
    {
        var joinRequest = new RoomJoinRequest(sender.Pass);
        var destination = FindDestination(sender, request);
        bool mayEnter =
            destination != null && sender.Server.FindOrCreateUnopened(destination.Value).Rules.HasPlaceFor(joinRequest);
        var reply = new CS_CHANGEGROUP_ACK
        {
            eType = sender.Room.Key.Type,
            lTargetID = request.lTargetID,
            btResult = mayEnter ? ChangeAccepted : ChangeRefused,
        };
        if (mayEnter)
        {
            var key = destination!.Value;
            reply.btTeam = sender.Team;
            reply.lSeqNo = sender.Pass.Sequence;
            (reply.nGroup, reply.nMapID, reply.strIP, reply.nPort) = sender.Server.AddressOf(key);

            // From now on, the client ignores messages of the old room. Notices for the player wait until they are in
            // the new one.
            sender.IsChangingRoom = true;

            // A player who follows another one has accepted an invitation, so the room keeps a place while they load.
            bool followsPlayer = request.lTargetID != NobodyToFollow;
            if (followsPlayer)
                sender.Server.FindRoom(key)?.ExpectGuest(joinRequest);
        }

        sender.Connection.Send(reply);
    }

    private static bool HasPlayers(Room? room) => room?.Party.Count > 0;

    /// <summary>
    /// Sends the list of channels to which the player can change, with the number of players in each. Channels are the
    /// numbered copies of a town or field.
    /// </summary>
    [Receives]
    public static void ListChannels(RoomMember sender, CS_GAMEROOMLIST_REQ request)
    {
        var server = sender.Server;
        var ownKey = sender.Room.Key;
        var channels = server
            .Rooms.Where(room => room.Key.IsChannelBeside(ownKey))
            .Where(room => room.Rules.IsOpenToEverybody && HasPlayers(room))
            .ToList();

        // The list always has one empty channel, so that players can be alone if they want to.
        var emptyChannel = ownKey.FirstChannel(key => !HasPlayers(server.FindRoom(key)));
        channels.Add(server.FindOrCreateUnopened(emptyChannel));

        var reply = new CS_GAMEROOMLIST_ACK { iMapID = ownKey.Map };
        foreach (var channel in channels.OrderBy(channel => channel.Key.Id))
        {
            // Without teams, the first number is that of all players. With or without teams, players who have just lost
            // the connection count too, because they keep their place.
            bool hasTeams = channel.Rules.HasTeams;
            reply.lstGroup.Add(channel.Key.Id);
            reply.lstTeam1.Add(hasTeams ? channel.SizeOfTeam(0) : channel.Party.Count);
            reply.lstTeam2.Add(hasTeams ? channel.SizeOfTeam(1) : NoSecondTeam);
            reply.lstCanEnter.Add(!channel.IsFull);
        }

        sender.Connection.Send(reply);
    }

    /// <summary>Refuses the login, and logs the reason.</summary>
    private static void Refuse(
        Connection connection,
        CS_LOGIN_REQ request,
        LoginResult result,
        params IEnumerable<CC_RECORD> fightResult
    )
    {
        Log.Warning($"The room login of account {request.lUserID} is refused: {result}.");
        connection.RefuseLogin(result, fightResult);
    }

    /// <summary>
    /// Checks a login against what the web server has stored at the player's sign-in, because the login itself contains
    /// no password or other proof.
    /// </summary>
    private static LoginResult CheckPlayer(Connection connection, CS_LOGIN_REQ request, RoomPass? pass)
    {
        if (request.nCSVersion != Constants.CS_VERSION || connection.Server.Service.FaultInjection.RefusesVersion)
            return LoginResult.WrongVersion;

        bool isKnown =
            pass != null
            && pass.Nickname != ""
            && pass.Nickname == request.strName
            && pass.Address == connection.Address;
        if (!isKnown)
            return LoginResult.Unknown;

        // The sequence number rises when another device takes over the account. A login with an older one comes from
        // the former device. The first login to a room has no number yet.
        const long noSequence = 0;
        if (request.lSeqNo != noSequence && request.lSeqNo != pass!.Sequence)
            return LoginResult.OtherDevice;

        return request.eType switch
        {
            GROUP_TYPE.GAME_ROOM or GROUP_TYPE.CHAT_CHANNEL => LoginResult.Accepted,
            GROUP_TYPE.CHAT_GUILD when pass!.HasGuild && request.nGroupID == pass.Guild => LoginResult.Accepted,
            _ => LoginResult.Unknown,
        };
    }

    /// <summary>
    /// Ends the player's earlier session of the same type. A client that reconnects ignores its old connection. So if
    /// somebody reads this message, it is a second client of the same player, which must not connect again.
    /// </summary>
    private static void EndEarlierSession(RoomServer server, CS_LOGIN_REQ request)
    {
        var earlierSession = server.Members.FirstOrDefault(member =>
            member.Account == request.lUserID && member.Room.Key.Type == request.eType
        );
        earlierSession?.Connection.RefuseLogin(LoginResult.OtherDevice);
    }

    /// <summary>If another room expects the player as a guest, tells that room not to wait any longer.</summary>
    private static void GiveUpPlaceInOtherRoom(RoomServer server, Room room, long account)
    {
        var otherRoom = server.Rooms.FirstOrDefault(other =>
            other != room && other.ExpectedGuests.ContainsKey(account)
        );
        otherRoom?.StopExpectingGuest(account);
    }

    /// <summary>Adds the player to the room and replies to the login.</summary>
    private static void Enter(Connection connection, Room room, RoomJoinRequest joinRequest)
    {
        var server = connection.Server;
        var member = server.OpenRoom(room).Add(connection, joinRequest);
        connection.Member = member;
        if (Hires.IsTown(room))
            server.TownChannels[member.Account] = room.Key.Id;
        connection.Send(
            new CS_LOGIN_ACK
            {
                lUserID = member.Account,
                nGroupID = room.Key.Id,
                btTeam = member.Team,
                lSeqNo = member.Pass.Sequence,
            }
        );
        if (room.Key.Type == GROUP_TYPE.GAME_ROOM && server.Advertisement != "")
            connection.Send(new CS_ADVERTISEMENT_ACK { strAD = server.Advertisement });

        room.Rules.OnJoined(member);
        Events.RaiseIsolated(server.Service, new RoomMemberJoined(member));
    }

    private static RoomKey CreateKey(RoomPass pass, GROUP_TYPE type, int map, int id)
    {
        // Chats are the same on all maps.
        int mapOfRoom = type == GROUP_TYPE.GAME_ROOM ? map : 0;
        return new RoomKey(pass.World, type, mapOfRoom, id);
    }

    /// <summary>Lets the mode choose between the channels. A guild chat has only one.</summary>
    private static RoomKey ChooseRoom(RoomServer server, RoomKey requestedKey, RoomJoinRequest joinRequest)
    {
        if (requestedKey.Type == GROUP_TYPE.CHAT_GUILD)
            return requestedKey;

        // Players who come back to the town return to their channel, where their friends may be.
        if (requestedKey is { Type: GROUP_TYPE.GAME_ROOM, Map: 0, Id: AnyChannel })
            requestedKey = requestedKey with { Id = server.TownChannels.GetValueOrDefault(joinRequest.Account) };
        return server.FindOrCreateUnopened(requestedKey).Rules.ChooseRoom(joinRequest);
    }

    /// <summary>
    /// Returns the room to which a player wants to change: that of a player whom they follow, a certain channel, or any
    /// channel of a map. Returns null if they may not go there.
    /// </summary>
    private static RoomKey? FindDestination(RoomMember sender, CS_CHANGEGROUP_REQ request)
    {
        var ownKey = sender.Room.Key;

        // There is only one chat for the player's guild.
        if (ownKey.Type == GROUP_TYPE.CHAT_GUILD)
            return null;

        if (request.lTargetID != NobodyToFollow)
            return FindRoomOfFollowedPlayer(sender, request.lTargetID);

        var requestedKey = CreateKey(sender.Pass, ownKey.Type, request.nMapID, request.nGroup);
        if (request.nGroup == AnyChannel)
            return ChooseRoom(sender.Server, requestedKey, new RoomJoinRequest(sender.Pass));
        return requestedKey.IsChannel ? requestedKey : null;
    }

    /// <summary>
    /// Returns the room of the player whom the sender wants to follow, or null if the sender may not go there.
    /// </summary>
    private static RoomKey? FindRoomOfFollowedPlayer(RoomMember sender, long account)
    {
        var ownKey = sender.Room.Key;
        var followedPlayer = sender.Server.Members.FirstOrDefault(other =>
            other.Account == account && other.Room.Key.Type == ownKey.Type && other.Pass.World == ownKey.World
        );
        bool canFollow = followedPlayer != null && followedPlayer.Room.Rules.CanFollow(sender, followedPlayer);
        return canFollow ? followedPlayer!.Room.Key : null;
    }
}
