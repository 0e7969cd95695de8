namespace Orvane.Game.Tests;

/// <summary>
/// Tests how the network controller handles packets, which the test creates. Tests that need a server are in the
/// Scenarios project.
/// </summary>
public sealed class MessageDispatchTests : IDisposable
{
    private const long IdOfObject = 8;

    // Reasons for which the server refuses a login.
    private const int AnyOtherReason = 3;
    private const int AccountUsedElsewhere = 5;

    private readonly GameClient client = new();
    private readonly KQ_NetworkCtrl network = KQ_ResMGR.a_inst.a_vNetworkCtrl;
    private ListeningScreen screen = new SceneObject("screen").Add<ListeningScreen>();

    private KQ_Session GameRoom => network.GetHost(GROUP_TYPE.GAME_ROOM)!;

    private KQ_Session Chat => network.GetHost(GROUP_TYPE.CHAT_CHANNEL)!;

    public void Dispose() => client.Dispose();

    [Fact]
    public void Every_message_from_the_server_has_a_handler_and_no_other_message_has_one()
    {
        // Messages from the server are replies, which end with "_ACK", and two others. But some replies are never sent.
        CS_PROTOCOL[] otherMessagesFromServer = [CS_PROTOCOL.CS_SHOWOFF, CS_PROTOCOL.CS_OBJACTIONLIST];
        CS_PROTOCOL[] neverSent =
        [
            CS_PROTOCOL.CS_ROOMINFO_ACK,
            CS_PROTOCOL.CS_CONNECTGUILD_ACK,
            CS_PROTOCOL.CS_HEARTBEAT_ACK,
            CS_PROTOCOL.CS_BATTLEMAPLIST_ACK,
        ];
        foreach (var message in Enum.GetValues<CS_PROTOCOL>())
        {
            bool isReply = $"{message}".EndsWith("_ACK");
            bool isFromServer = (isReply || otherMessagesFromServer.Contains(message)) && !neverSent.Contains(message);
            bool hasHandler = MessageTable.Find(message) != null;

            Assert.True(isFromServer == hasHandler, $"{message} has {(hasHandler ? "a" : "no")} handler.");
        }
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
        Assert.Equal(["Ada has left"], screen.Heard);
    }

    [Fact]
    public void A_failing_handler_does_not_stop_the_next_messages()
    {
        // The game writes to its log which message has failed.
        client.ExpectError("CS_LEAVE_ACK");

        Receive(GameRoom, new CS_LEAVE_ACK { strName = ListeningScreen.NameThatFails });
        Receive(GameRoom, new CS_LEAVE_ACK { strName = "Ada" });
        client.Step(2);

        Assert.Equal([$"{ListeningScreen.NameThatFails} has left", "Ada has left"], screen.Heard);
    }

    [Fact]
    public void Messages_about_the_game_room_are_ignored_if_they_come_from_another_or_an_old_session()
    {
        // A packet loses its session when a new connection replaces the old one.
        const KQ_Session? oldSession = null;

        Receive(Chat, new CS_LEAVE_ACK { strName = "Ada" });
        Receive(oldSession, new CS_BROADCASTING(new CC_CHAT()));
        client.Step(2);

        Assert.Empty(screen.Heard);
    }

    [Fact]
    public void A_message_that_is_cut_off_anywhere_is_dropped()
    {
        GameRoom.InitConnect();
        var login = new CS_LOGIN_ACK { lSeqNo = 5 }.ToPacket();
        var chat = new CS_BROADCASTING(new CC_CHAT { m_strMSG = "a" }).ToPacket();

        // Cut both messages after each of their bytes.
        foreach (var message in (CPacket[])[login, chat])
        {
            for (int size = CPacket.m_wHeaderSize; size < message.GetSize(); size++)
            {
                var cutMessage = CopyOf(message);
                cutMessage.SetSize((ushort)size);
                network.OnSESSION_MSG(cutMessage);
                client.Step();
            }
        }

        // A complete login would make the room ready, and a complete chat message would reach the screen.
        Assert.False(GameRoom.a_bReady);
        Assert.Empty(screen.Heard);
    }

    [Fact]
    public void A_record_from_an_older_client_that_has_fewer_fields_is_accepted()
    {
        var message = CopyOf(new CS_BROADCASTING(new CC_CHAT { m_strMSG = "a" }).ToPacket());

        // The content begins with the length of the record in two bytes. Here it is 0, so all fields are missing.
        message.GetBuffer().AsSpan(CPacket.m_wHeaderSize, 2).Clear();
        message.SetSize(CPacket.m_wHeaderSize + 2);
        network.OnSESSION_MSG(message);
        client.Step();

        // The header still says that this is a chat message.
        Assert.Equal(["CC_CHAT"], screen.Heard);
    }

    [Fact]
    public void Two_hundred_messages_can_wait_while_one_is_handled()
    {
        // The player has entered the room. Forget what the screen was told about that.
        GameRoom.OnLogin(iGroupID: 1, btTEAM: 0);
        screen.Heard.Clear();

        // All messages arrive before the next frame. The first one counts as being handled, so 200 are waiting.
        ReceiveFromNetworkThread(messages: 201);

        Assert.Equal(201, screen.Heard.Count);

        // The player is still in the room.
        Assert.True(GameRoom.a_bReady);
    }

    [Fact]
    public void If_more_than_200_messages_are_waiting_all_are_dropped_and_the_sessions_are_closed()
    {
        // The player has entered the room. Forget what the screen was told about that.
        GameRoom.OnLogin(iGroupID: 1, btTEAM: 0);
        screen.Heard.Clear();

        // All messages arrive before the next frame. The first one counts as being handled, so 201 are waiting, which
        // is one too many.
        ReceiveFromNetworkThread(messages: 202);

        // The screen gets none of them, not even the first.
        Assert.Empty(screen.Heard);

        // The player is not in the room any more.
        Assert.False(GameRoom.a_bReady);
    }

    [Fact]
    public void The_end_of_a_session_is_reported_even_if_too_many_messages_are_waiting()
    {
        // Together with the end of the session, these are too many messages.
        for (int i = 0; i < 201; i++)
            Receive(GameRoom, new CS_LEAVE_ACK());

        network.OnSESSION_MSG(new CPacket((short)LOCAL_EVENT.SESSION_CLOSE, new CSession { Host = GameRoom }));
        client.Step(2);

        // The other messages were dropped.
        Assert.Equal(["session closed"], screen.Heard);
    }

    [Fact]
    public void All_actions_in_a_list_are_delivered_whatever_their_sequence_numbers()
    {
        const byte unknownType = 9;
        Receive(
            GameRoom,
            new CS_OBJACTIONLIST
            {
                lstObjAction =
                [
                    CreateAction((byte)KQ_NetOBJType.Trigger, sequenceNumber: 5),
                    CreateAction((byte)KQ_NetOBJType.Trigger, sequenceNumber: 3),
                    CreateAction(unknownType, sequenceNumber: 7),
                ],
            }
        );
        client.Step(2);

        // The screen gets each action with the type and the ID of its object.
        Assert.Equal(["action of Trigger 8", "action of Trigger 8", "action of 9 8"], screen.Heard);

        // The client remembers the highest number of each object, but only for types that it knows.
        Assert.Equal(5, KQ_NetworkCtrl.GetNetSEQ(KQ_NetOBJType.Trigger, IdOfObject));
        Assert.Equal(0, KQ_NetworkCtrl.GetNetSEQ((KQ_NetOBJType)unknownType, IdOfObject));
    }

    /// <summary>After the highest integer, the numbers continue with the lowest.</summary>
    [Theory]
    [InlineData(5, 6)]
    [InlineData(int.MaxValue, int.MinValue)]
    public void The_next_action_of_an_object_has_the_next_sequence_number(int lastNumber, int expectedNumber)
    {
        Receive(GameRoom, new CS_OBJACTIONLIST { lstObjAction = [CreateAction((byte)KQ_NetOBJType.Unit, lastNumber)] });
        client.Step(2);
        screen.Heard.Clear();

        GameRoom.SendCS_OBJACTION(KQ_NetOBJType.Unit, IdOfObject, new CC_UNIT());

        Assert.Equal([$"sent action number {expectedNumber}"], screen.Heard);

        // When the numbers are cleared, the object begins with 0 again.
        KQ_NetworkCtrl.ClearNetSEQ();
        Assert.Equal(0, KQ_NetworkCtrl.GetNetSEQ(KQ_NetOBJType.Unit, IdOfObject));
    }

    [Fact]
    public void If_the_game_room_refuses_the_login_the_screen_is_told()
    {
        RefuseLogin(GROUP_TYPE.GAME_ROOM, AnyOtherReason);

        Assert.Equal([$"login refused: {AnyOtherReason}"], screen.Heard);

        // The other sessions go on.
        Assert.True(IsGuildChatPrepared);
    }

    [Fact]
    public void If_the_chat_refuses_the_login_the_player_can_go_on_without_it()
    {
        RefuseLogin(GROUP_TYPE.CHAT_CHANNEL, AnyOtherReason);

        Assert.Empty(screen.Heard);

        // The other sessions go on.
        Assert.True(IsGuildChatPrepared);
    }

    [Fact]
    public void If_another_device_uses_the_account_all_sessions_end()
    {
        RefuseLogin(GROUP_TYPE.CHAT_CHANNEL, AccountUsedElsewhere);

        Assert.Equal([$"login refused: {AccountUsedElsewhere}"], screen.Heard);

        // The guild chat has ended too, although only the other chat was refused.
        Assert.False(IsGuildChatPrepared);
    }

    [Fact]
    public void A_login_reply_that_arrives_after_the_session_was_closed_is_ignored()
    {
        GameRoom.InitConnect();

        // The game handles messages in the next frame, and until then the sessions are closed.
        Receive(GameRoom, new CS_LOGIN_ACK());
        network.CloseAllSession();
        client.Step(2);

        Assert.False(GameRoom.a_bReady);

        // After a login to the game room, the chat would connect too.
        Assert.False(Chat.a_bConnect);
    }

    [Fact]
    public void A_message_about_a_new_channel_changes_only_the_session_it_names()
    {
        GameRoom.InitConnect();
        GameRoom.OnLogin(iGroupID: 1, btTEAM: 0);
        const GROUP_TYPE unknownSession = GROUP_TYPE.COUNT;

        // The first message is about the chat, and the second one about a session that does not exist.
        Receive(GameRoom, new CS_CHANGEGROUP_ACK { eType = GROUP_TYPE.CHAT_CHANNEL, nGroup = 7 });
        Receive(GameRoom, new CS_CHANGEGROUP_ACK { eType = unknownSession, nGroup = 8 });
        client.Step(2);

        // Only the chat gets a new channel. The player is still in the old game room.
        Assert.Equal(7, Chat.a_iGroupID);
        Assert.False(Chat.a_bConnect);
        Assert.Equal(1, GameRoom.a_iGroupID);
    }

    [Fact]
    public void A_connected_game_room_stays_open_until_the_next_scene_connects_to_the_new_room()
    {
        const int newMap = 2;
        const int otherMap = 3;
        GameRoom.InitConnect();
        GameRoom.OnLogin(iGroupID: 1, btTEAM: 0);

        Receive(
            GameRoom,
            new CS_CHANGEGROUP_ACK
            {
                nGroup = 9,
                nMapID = newMap,
                strIP = "127.0.0.1",
                nPort = 1,
            }
        );
        client.Step(2);
        Assert.True(GameRoom.a_bReady);

        // The end of the old connection will count as intended.
        Assert.Equal(SOCK_ERROR.SELF, GameRoom.GetSockError());

        // The next scene is on the new map, so it will connect to the new room.
        network.ResetMapID(newMap);
        Assert.Equal(9, GameRoom.a_iGroupID);

        // On another map, the service chooses the channel.
        network.ResetMapID(otherMap);
        Assert.Equal(0, GameRoom.a_iGroupID);
    }

    [Fact]
    public void Only_the_first_of_two_pending_reconnects_is_attempted()
    {
        // The second attempt is planned for one second after the first.
        network.Start(network.DelayReconnect(GameRoom, iWaitForSeconds: 1));
        network.Start(network.DelayReconnect(GameRoom, iWaitForSeconds: 2));

        client.Wait(3);

        // This is the number of attempts.
        Assert.Equal(1, GameRoom.a_iDelayConnect);
        Assert.False(GameRoom.a_bConnect);
    }

    /// <summary>False if all sessions were ended, because the guild chat has lost its group then.</summary>
    private bool IsGuildChatPrepared => network.GetHost(GROUP_TYPE.CHAT_GUILD)!.a_iGroupID != 0;

    private void RefuseLogin(GROUP_TYPE session, int reason)
    {
        // Give the guild chat a group, which it loses if all sessions end.
        network.ResetGuildID(4);
        Receive(network.GetHost(session), new CS_LOGIN_ACK { nResult = reason });
        client.Step(2);
    }

    private static CPacket CreateAction(byte typeOfObject, int sequenceNumber)
    {
        var action = new CS_OBJACTION(new CC_TRIGGER());
        action.SetObj(typeOfObject, IdOfObject, sequenceNumber);
        return action.Make()!;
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
        public const string NameThatFails = "fail";

        public List<string> Heard { get; } = [];

        public override bool OnSessionLoginError(int iError)
        {
            Heard.Add($"login refused: {iError}");
            return false;
        }

        public override void OnSessionClose(KQ_Session vSession, SOCK_ERROR eError) => Heard.Add("session closed");

        public override void OnCS_LEAVE_ACK(KQ_Session vSession, CS_LEAVE_ACK vRecord)
        {
            Heard.Add($"{vRecord.strName} has left");
            Assert.NotEqual(NameThatFails, vRecord.strName);
        }

        public override void OnSESSION_MSG(CS_BROADCASTING vRecord, CC_PROTOCOL eKind) => Heard.Add($"{eKind}");

        public override void OnOBJACTION_MSG(
            CS_OBJACTION vRecord,
            CC_PROTOCOL eKind,
            KQ_NetOBJType eType,
            long lObjID
        ) => Heard.Add($"action of {eType} {lObjID}");

        public override void AddCS_OBJACTION(CS_OBJACTION vRecord)
        {
            var packet = new CPacket();
            packet.Copy(vRecord.Make()!);
            CS_OBJACTION.GetObj(packet, out _, out _, out int number);
            Heard.Add($"sent action number {number}");
        }
    }
}
