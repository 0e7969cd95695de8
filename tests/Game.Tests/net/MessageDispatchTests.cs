namespace Orvane.Game.Tests;

/// <summary>
/// Tests how the network controller handles packets, which the test creates. Tests that need a server are in the
/// Scenarios project.
/// </summary>
public sealed class MessageDispatchTests : IDisposable
{
    private const long IdOfObject = 8;
    private const KQ_NetOBJType UnknownType = (KQ_NetOBJType)9;

    /// <summary>The room in which the player is after <see cref="EnterGameRoom"/>.</summary>
    private const int PresentRoom = 1;

    /// <summary>If more messages arrive between two frames, the client drops all of them.</summary>
    private const int MaxMessages = 201;

    // Reasons for which the server refuses a login.
    private const int AnyReason = 3;
    private const int AccountUsedElsewhere = 5;

    private readonly GameClient client = new();
    private readonly KQ_NetworkCtrl network = KQ_ResMGR.a_inst.a_vNetworkCtrl;
    private ListeningScreen screen = new SceneObject("screen").Add<ListeningScreen>();

    private KQ_Session GameRoom => network.GetHost(GROUP_TYPE.GAME_ROOM)!;

    private KQ_Session Chat => network.GetHost(GROUP_TYPE.CHAT_CHANNEL)!;

    private KQ_Session GuildChat => network.GetHost(GROUP_TYPE.CHAT_GUILD)!;

    public void Dispose() => client.Dispose();

    [Fact]
    public void The_client_handles_each_message_that_the_server_sends_and_no_other()
    {
        var allMessages = Enum.GetValues<CS_PROTOCOL>();

        // The names of messages from the server end with "_ACK". But it never sends four of these, and two messages
        // from the server have other names.
        var sentByServer = allMessages
            .Where(message => $"{message}".EndsWith("_ACK"))
            .Except([
                CS_PROTOCOL.CS_ROOMINFO_ACK,
                CS_PROTOCOL.CS_CONNECTGUILD_ACK,
                CS_PROTOCOL.CS_HEARTBEAT_ACK,
                CS_PROTOCOL.CS_BATTLEMAPLIST_ACK,
            ])
            .Concat([CS_PROTOCOL.CS_SHOWOFF, CS_PROTOCOL.CS_OBJACTIONLIST]);

        var handled = allMessages.Where(message => MessageTable.Find(message) != null);

        Assert.Equal(sentByServer.Order(), handled);
    }

    [Fact]
    public void Messages_that_arrive_between_two_screens_wait_for_the_next_one()
    {
        // The old screen is closed, and the message arrives before the next one opens.
        screen.Owner.Destroy();
        client.Step();
        Receive(GameRoom, new CS_LEAVE_ACK { strName = "Ada" });
        client.Step(3);

        screen = new SceneObject("next screen").Add<ListeningScreen>();
        client.Step(2);

        // The new screen has got the message.
        Assert.Equal(["Ada has left"], screen.Received);
    }

    [Fact]
    public void After_a_message_that_causes_an_exception_the_next_ones_are_handled()
    {
        // The game writes to its log which message has failed.
        client.ExpectError("CS_LEAVE_ACK");

        Receive(GameRoom, new CS_LEAVE_ACK { strName = ListeningScreen.NameThatCausesException });
        Receive(GameRoom, new CS_LEAVE_ACK { strName = "Ada" });
        client.Step(2);

        Assert.Equal(["Ada has left"], screen.Received);
    }

    [Fact]
    public void A_player_who_leaves_the_chat_does_not_leave_the_game_room()
    {
        // From the game room, the same message would reach the screen.
        Receive(Chat, new CS_LEAVE_ACK { strName = "Ada" });
        client.Step(2);

        Assert.Empty(screen.Received);
    }

    [Fact]
    public void Messages_from_a_connection_that_was_replaced_by_a_new_one_are_ignored()
    {
        // The new connection has taken over the session of the old one.
        const KQ_Session? sessionOfOldConnection = null;

        Receive(sessionOfOldConnection, new CS_BROADCASTING(new CC_CHAT()));
        client.Step(2);

        Assert.Empty(screen.Received);
    }

    [Fact]
    public void A_message_that_is_cut_off_anywhere_is_dropped()
    {
        CPacket[] messages =
        [
            new CS_LOGIN_ACK { lSeqNo = 5 }.ToPacket(),
            new CS_BROADCASTING(new CC_CHAT { m_strMSG = "a" }).ToPacket(),
        ];

        foreach (var message in messages)
        {
            for (int size = CPacket.m_wHeaderSize; size < message.GetSize(); size++)
            {
                var cutMessage = CopyOf(message);
                cutMessage.SetSize((ushort)size);
                network.OnSESSION_MSG(cutMessage);
                client.Step();
            }
        }

        // With a complete reply to the login, the game room would be ready.
        Assert.False(GameRoom.a_bReady);

        // A complete chat message would reach the screen.
        Assert.Empty(screen.Received);
    }

    /// <summary>Older versions of the game don't know the fields that were added to a message later.</summary>
    [Fact]
    public void A_chat_message_is_accepted_even_if_all_its_fields_are_missing()
    {
        var message = CopyOf(new CS_BROADCASTING(new CC_CHAT { m_strMSG = "a" }).ToPacket());

        // After the header, two bytes contain the length of all fields. Set it to 0, and cut off the fields.
        const int bytesOfLength = 2;
        message.GetBuffer().AsSpan(CPacket.m_wHeaderSize, bytesOfLength).Clear();
        message.SetSize(CPacket.m_wHeaderSize + bytesOfLength);

        network.OnSESSION_MSG(message);
        client.Step();

        Assert.Equal(["CC_CHAT"], screen.Received);
    }

    [Fact]
    public void As_many_messages_as_allowed_can_arrive_between_two_frames()
    {
        EnterGameRoom();

        ReceiveFromNetworkThread(MaxMessages);

        Assert.Equal(MaxMessages, screen.Received.Count);

        // The player is still in the room.
        Assert.True(GameRoom.a_bReady);
    }

    /// <summary>A client that has fallen so far behind connects again instead of catching up.</summary>
    [Fact]
    public void If_too_many_messages_arrive_between_two_frames_all_are_dropped_and_the_sessions_are_closed()
    {
        EnterGameRoom();

        ReceiveFromNetworkThread(MaxMessages + 1);

        Assert.Empty(screen.Received);

        // The player is not in the room any more.
        Assert.False(GameRoom.a_bReady);
    }

    /// <summary>Without this report, the client would not connect again.</summary>
    [Fact]
    public void The_end_of_a_session_is_reported_even_if_too_many_messages_arrive_with_it()
    {
        for (int i = 0; i < MaxMessages; i++)
            Receive(GameRoom, new CS_LEAVE_ACK());

        // This is one message too many, so all others are dropped.
        network.OnSESSION_MSG(new CPacket((short)LOCAL_EVENT.SESSION_CLOSE, new CSession { Host = GameRoom }));
        client.Step(2);

        Assert.Equal(["session closed"], screen.Received);
    }

    /// <summary>Each action of an object should have a higher number than the one before.</summary>
    [Fact]
    public void Actions_are_delivered_even_if_their_numbers_are_in_the_wrong_order_or_their_object_is_unknown()
    {
        ReceiveActions(
            CreateAction(KQ_NetOBJType.Trigger, number: 5),
            CreateAction(KQ_NetOBJType.Trigger, number: 3),
            CreateAction(UnknownType, number: 7)
        );

        Assert.Equal(
            [
                $"action of Trigger {IdOfObject}",
                $"action of Trigger {IdOfObject}",
                $"action of {UnknownType} {IdOfObject}",
            ],
            screen.Received
        );
    }

    /// <summary>The next action that the client sends for the object gets the following number.</summary>
    [Fact]
    public void The_client_remembers_the_highest_number_of_an_objects_actions()
    {
        ReceiveActions(CreateAction(KQ_NetOBJType.Trigger, number: 5), CreateAction(KQ_NetOBJType.Trigger, number: 3));

        Assert.Equal(5, GetHighestNumber(KQ_NetOBJType.Trigger));
    }

    /// <summary>
    /// All players count the actions of an object together. So the client remembers the last number, and gives its own
    /// next action the following one. But it never sends actions of unknown objects.
    /// </summary>
    [Fact]
    public void The_client_remembers_no_numbers_of_actions_of_unknown_objects()
    {
        ReceiveActions(CreateAction(UnknownType, number: 7));

        Assert.Equal(0, GetHighestNumber(UnknownType));
    }

    /// <summary>After the highest integer, the numbers continue with the lowest.</summary>
    [Theory]
    [InlineData(5, 6)]
    [InlineData(int.MaxValue, int.MinValue)]
    public void The_next_action_of_an_object_has_the_next_number(int lastNumber, int expectedNumber)
    {
        ReceiveActions(CreateAction(KQ_NetOBJType.Unit, lastNumber));

        GameRoom.SendCS_OBJACTION(KQ_NetOBJType.Unit, IdOfObject, new CC_UNIT());

        // The screen also gets the actions that the client sends.
        Assert.Equal($"sent action number {expectedNumber}", screen.Received.Last());
    }

    [Fact]
    public void After_the_numbers_of_actions_were_cleared_an_object_begins_with_0_again()
    {
        ReceiveActions(CreateAction(KQ_NetOBJType.Unit, number: 5));

        // The game does this when the player enters a room.
        KQ_NetworkCtrl.ClearNetSEQ();

        Assert.Equal(0, GetHighestNumber(KQ_NetOBJType.Unit));
    }

    [Fact]
    public void If_the_game_room_refuses_the_login_the_screen_is_told_but_the_other_sessions_go_on()
    {
        RefuseLogin(GameRoom, AnyReason);

        Assert.Equal([$"login refused: {AnyReason}"], screen.Received);
        Assert.False(HaveAllSessionsEnded);
    }

    [Fact]
    public void If_the_chat_refuses_the_login_the_player_can_go_on_without_it()
    {
        RefuseLogin(Chat, AnyReason);

        // The screen is not told, because it does not need the chat.
        Assert.Empty(screen.Received);
        Assert.False(HaveAllSessionsEnded);
    }

    [Fact]
    public void If_the_chat_refuses_the_login_because_another_device_uses_the_account_all_sessions_end()
    {
        RefuseLogin(Chat, AccountUsedElsewhere);

        Assert.Equal([$"login refused: {AccountUsedElsewhere}"], screen.Received);
        Assert.True(HaveAllSessionsEnded);
    }

    [Fact]
    public void A_login_reply_is_ignored_if_the_client_closes_its_sessions_before_reading_it()
    {
        GameRoom.InitConnect();

        // The client would read this reply in the next frame.
        Receive(GameRoom, new CS_LOGIN_ACK());
        network.CloseAllSession();
        client.Step(2);

        Assert.False(GameRoom.a_bReady);

        // The chat connects only after a successful login to the game room.
        Assert.False(Chat.a_bConnect);
    }

    [Fact]
    public void A_player_who_gets_a_new_chat_channel_stays_in_the_game_room()
    {
        const int newChannel = 7;
        EnterGameRoom();

        Receive(GameRoom, new CS_CHANGEGROUP_ACK { eType = GROUP_TYPE.CHAT_CHANNEL, nGroup = newChannel });
        client.Step(2);

        Assert.Equal(newChannel, Chat.a_iGroupID);
        Assert.Equal(PresentRoom, GameRoom.a_iGroupID);

        // The chat connects only if the message also contains the address of the channel.
        Assert.False(Chat.a_bConnect);
    }

    /// <summary>The game room and the chat each have a session. The server can move it to another room.</summary>
    [Fact]
    public void A_message_that_moves_an_unknown_session_to_another_room_is_ignored()
    {
        const GROUP_TYPE unknownSession = GROUP_TYPE.COUNT;
        const int otherRoom = 8;
        EnterGameRoom();

        Receive(GameRoom, new CS_CHANGEGROUP_ACK { eType = unknownSession, nGroup = otherRoom });
        client.Step(2);

        Assert.Equal(PresentRoom, GameRoom.a_iGroupID);
    }

    [Fact]
    public void A_player_who_is_sent_to_a_new_room_stays_in_the_old_one_until_the_next_scene()
    {
        // Give the session a connection, which the next scene will replace.
        GameRoom.InitConnect();
        EnterGameRoom();

        ReceiveNewRoom(room: 9, map: 2);

        Assert.True(GameRoom.a_bReady);

        // From now on, the end of the old connection counts as wanted by the client itself. So the player sees no error
        // when the next scene replaces it.
        Assert.Equal(SOCK_ERROR.SELF, GameRoom.GetSockError());
    }

    /// <summary>Each scene sets its map before it connects. On an unexpected map, the server chooses a room.</summary>
    [Fact]
    public void The_next_scene_connects_to_the_new_room_only_if_it_shows_the_map_of_this_room()
    {
        const int newRoom = 9;
        const int mapOfNewRoom = 2;
        const int otherMap = 3;
        const int chosenByServer = 0;
        EnterGameRoom();
        ReceiveNewRoom(newRoom, mapOfNewRoom);

        network.ResetMapID(mapOfNewRoom);
        Assert.Equal(newRoom, GameRoom.a_iGroupID);

        network.ResetMapID(otherMap);
        Assert.Equal(chosenByServer, GameRoom.a_iGroupID);
    }

    [Fact]
    public void If_two_reconnects_are_planned_only_one_of_them_is_attempted()
    {
        network.Start(network.DelayReconnect(GameRoom, iWaitForSeconds: 1));
        network.Start(network.DelayReconnect(GameRoom, iWaitForSeconds: 2));

        client.Wait(3);

        int attempts = GameRoom.a_iDelayConnect;
        Assert.Equal(1, attempts);

        // The first attempt has failed, so the second one would have been possible.
        Assert.False(GameRoom.a_bConnect);
    }

    /// <summary>True if the guild chat has lost the group that it gets in <see cref="RefuseLogin"/>.</summary>
    private bool HaveAllSessionsEnded => GuildChat.a_iGroupID == 0;

    private void RefuseLogin(KQ_Session session, int reason)
    {
        // Give the guild chat a group, which it loses if all sessions end.
        network.ResetGuildID(4);
        Receive(session, new CS_LOGIN_ACK { nResult = reason });
        client.Step(2);
    }

    private void EnterGameRoom()
    {
        GameRoom.OnLogin(PresentRoom, btTEAM: 0);

        // Forget what the screen was told about the login.
        screen.Received.Clear();
    }

    /// <summary>Receives a message that sends the player to another room.</summary>
    private void ReceiveNewRoom(int room, int map)
    {
        Receive(
            GameRoom,
            new CS_CHANGEGROUP_ACK
            {
                nGroup = room,
                nMapID = map,
                strIP = "127.0.0.1",
                nPort = 1,
            }
        );
        client.Step(2);
    }

    private static CPacket CreateAction(KQ_NetOBJType typeOfObject, int number)
    {
        var action = new CS_OBJACTION(new CC_TRIGGER());
        action.SetObj((byte)typeOfObject, IdOfObject, number);
        return action.Make()!;
    }

    private static int GetHighestNumber(KQ_NetOBJType typeOfObject) =>
        KQ_NetworkCtrl.GetNetSEQ(typeOfObject, IdOfObject);

    private void ReceiveActions(params List<CPacket> actions)
    {
        Receive(GameRoom, new CS_OBJACTIONLIST { lstObjAction = actions });
        client.Step(2);
    }

    /// <summary>Receives all messages before the next frame, as if they came over the network.</summary>
    private void ReceiveFromNetworkThread(int messages)
    {
        var networkThread = new Thread(() =>
        {
            for (int i = 0; i < messages; i++)
                Receive(GameRoom, new CS_LEAVE_ACK());
        });
        networkThread.Start();
        networkThread.Join();
        client.Step(2);
    }

    private void Receive(KQ_Session? session, CS_MESSAGE message)
    {
        var packet = new CPacket(new CSession { Host = session });
        packet.Copy(message.ToPacket());
        network.OnSESSION_MSG(packet);
    }

    private CPacket CopyOf(CPacket message)
    {
        var copy = new CPacket(new CSession { Host = GameRoom });
        copy.Copy(message);
        return copy;
    }

    /// <summary>A screen that writes down what it is told.</summary>
    private sealed class ListeningScreen : KQ_UIBase
    {
        /// <summary>The handler fails if somebody with this name leaves the room.</summary>
        public const string NameThatCausesException = "fail";

        public List<string> Received { get; } = [];

        public override bool OnSessionLoginError(int iError)
        {
            Received.Add($"login refused: {iError}");
            return false;
        }

        public override void OnSessionClose(KQ_Session vSession, SOCK_ERROR eError) => Received.Add("session closed");

        public override void OnCS_LEAVE_ACK(KQ_Session vSession, CS_LEAVE_ACK vRecord)
        {
            Assert.NotEqual(NameThatCausesException, vRecord.strName);
            Received.Add($"{vRecord.strName} has left");
        }

        public override void OnSESSION_MSG(CS_BROADCASTING vRecord, CC_PROTOCOL eKind) => Received.Add($"{eKind}");

        public override void OnOBJACTION_MSG(
            CS_OBJACTION vRecord,
            CC_PROTOCOL eKind,
            KQ_NetOBJType eType,
            long lObjID
        ) => Received.Add($"action of {eType} {lObjID}");

        public override void AddCS_OBJACTION(CS_OBJACTION vRecord)
        {
            var packet = new CPacket();
            packet.Copy(vRecord.Make()!);
            CS_OBJACTION.GetObj(packet, out _, out _, out int number);
            Received.Add($"sent action number {number}");
        }
    }
}
