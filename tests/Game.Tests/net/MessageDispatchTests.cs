namespace Orvane.Game.Tests;

/// <summary>
/// Tests the network controller with packets that the test creates. Tests that need a server are in the Scenarios
/// project.
/// </summary>
public sealed class MessageDispatchTests : IDisposable
{
    private readonly GameClient client = new();
    private readonly KQ_NetworkCtrl network = KQ_ResMGR.a_inst.a_vNetworkCtrl;
    private ListeningScreen screen = new SceneObject("screen").Add<ListeningScreen>();

    private KQ_Session Room => network.GetHost(GROUP_TYPE.GAME_ROOM)!;

    private KQ_Session Chat => network.GetHost(GROUP_TYPE.CHAT_CHANNEL)!;

    public void Dispose() => client.Dispose();

    [Fact]
    public void Every_message_from_the_server_has_a_handler_and_no_other_message_has_one()
    {
        CS_PROTOCOL[] neverSent =
        [
            CS_PROTOCOL.CS_ROOMINFO_ACK,
            CS_PROTOCOL.CS_CONNECTGUILD_ACK,
            CS_PROTOCOL.CS_HEARTBEAT_ACK,
            CS_PROTOCOL.CS_BATTLEMAPLIST_ACK,
        ];
        var all = Enum.GetValues<CS_PROTOCOL>();
        var sent = all.Where(id =>
                $"{id}".EndsWith("_ACK") || id is CS_PROTOCOL.CS_SHOWOFF or CS_PROTOCOL.CS_OBJACTIONLIST
            )
            .Except(neverSent);

        Assert.Equal(sent, all.Where(id => MessageTable.Find(id) != null));
    }

    [Fact]
    public void Messages_wait_for_a_screen_and_a_failing_handler_does_not_stop_the_next_ones()
    {
        screen.Owner.Destroy();
        client.Step();
        foreach (string name in new[] { "a", "fail", "b" })
            Deliver(Room, new CS_LEAVE_ACK { strName = name });
        Deliver(Chat, new CS_LEAVE_ACK { strName = "not the game room" });
        Deliver(null, new CS_BROADCASTING(new CC_CHAT()));
        client.Step(3);

        screen = new SceneObject("next screen").Add<ListeningScreen>();
        client.ExpectError("CS_LEAVE_ACK");
        client.Step(2);
        Assert.Equal(["left a", "left fail", "left b"], screen.Heard);
    }

    [Fact]
    public void Truncated_messages_are_dropped_but_shorter_records_of_older_clients_are_accepted()
    {
        Room.InitConnect();
        CPacket[] messages =
        [
            new CS_LOGIN_ACK { lSeqNo = 5 }.ToPacket(),
            new CS_BROADCASTING(new CC_CHAT { m_strMSG = "a" }).ToPacket(),
        ];
        foreach (var message in messages)
        {
            for (int size = CPacket.m_wHeaderSize; size < message.GetSize(); size++)
            {
                var cut = new CPacket(new CSession { Host = Room });
                cut.Copy(message);
                cut.SetSize((ushort)size);
                network.OnSESSION_MSG(cut);
                client.Step();
            }
        }

        Assert.Equal((false, 0), (Room.a_bReady, screen.Heard.Count));

        // The record's length says that its last fields are missing, as in a message from an older version.
        var older = new CPacket(new CSession { Host = Room });
        older.Copy(messages[1]);
        older.GetBuffer().AsSpan(CPacket.m_wHeaderSize, 2).Clear();
        older.SetSize(CPacket.m_wHeaderSize + 2);
        network.OnSESSION_MSG(older);
        client.Step();
        Assert.Equal(["CC_CHAT"], screen.Heard);
    }

    [Theory]
    [InlineData(201, 201, true)]
    [InlineData(202, 0, false)]
    public void An_overflowing_message_queue_is_dropped_and_closes_the_sessions(
        int messages,
        int dispatched,
        bool ready
    )
    {
        Room.OnLogin(1, 0);
        screen.Heard.Clear();
        var flood = new Thread(() =>
            Enumerable.Range(0, messages).ToList().ForEach(_ => Deliver(Room, new CS_LEAVE_ACK()))
        );
        flood.Start();
        flood.Join();
        client.Step(2);

        Assert.Equal((dispatched, ready), (screen.Heard.Count, Room.a_bReady));
    }

    [Fact]
    public void A_closed_session_is_reported_even_if_the_message_queue_overflows()
    {
        for (int i = 0; i < 201; i++)
            Deliver(Room, new CS_LEAVE_ACK());
        network.OnSESSION_MSG(new CPacket((short)LOCAL_EVENT.SESSION_CLOSE, new CSession { Host = Room }));
        client.Step(2);

        Assert.Equal(["closed"], screen.Heard);
    }

    [Fact]
    public void All_object_actions_are_delivered_and_their_sequence_numbers_never_go_back()
    {
        CPacket Action(byte kind, int number)
        {
            var action = new CS_OBJACTION(new CC_TRIGGER());
            action.SetObj(kind, 8, number);
            return action.Make()!;
        }

        Deliver(
            Room,
            new CS_OBJACTIONLIST { lstObjAction = [Action(4, 5), Action(4, 3), Action(9, 7), Action(2, int.MaxValue)] }
        );
        client.Step(2);
        Room.SendCS_OBJACTION(KQ_NetOBJType.Trigger, 8, new CC_TRIGGER());
        Room.SendCS_OBJACTION(KQ_NetOBJType.Unit, 8, new CC_UNIT());

        Assert.Equal(["Trigger 8", "Trigger 8", "9 8", "Unit 8", "queued 6", $"queued {int.MinValue}"], screen.Heard);
        Assert.Equal(
            (int.MinValue, 0),
            (KQ_NetworkCtrl.GetNetSEQ(KQ_NetOBJType.Unit, 8), KQ_NetworkCtrl.GetNetSEQ((KQ_NetOBJType)9, 8))
        );
        KQ_NetworkCtrl.ClearNetSEQ();
        Assert.Equal(0, KQ_NetworkCtrl.GetNetSEQ(KQ_NetOBJType.Trigger, 8));
    }

    [Theory]
    [InlineData(GROUP_TYPE.GAME_ROOM, 3, true, 4)]
    [InlineData(GROUP_TYPE.CHAT_CHANNEL, 3, false, 4)]
    [InlineData(GROUP_TYPE.CHAT_CHANNEL, 5, true, 0)]
    public void A_refused_login_affects_its_session_or_the_whole_client_depending_on_the_code(
        GROUP_TYPE type,
        int result,
        bool told,
        int guildAfter
    )
    {
        network.ResetGuildID(4);
        Deliver(network.GetHost(type), new CS_LOGIN_ACK { nResult = result });
        client.Step(2);

        Assert.Equal(told ? [$"refused {result}"] : [], screen.Heard);
        Assert.Equal(guildAfter, network.GetHost(GROUP_TYPE.CHAT_GUILD)!.a_iGroupID);
    }

    [Fact]
    public void A_login_reply_that_arrives_after_the_session_was_closed_is_ignored()
    {
        Room.InitConnect();
        Deliver(Room, new CS_LOGIN_ACK());
        network.CloseAllSession();
        client.Step(2);

        Assert.False(Room.a_bReady || Chat.a_bConnect);
    }

    [Fact]
    public void A_room_change_message_moves_only_the_session_it_names()
    {
        Room.InitConnect();
        Room.OnLogin(1, 0);
        Deliver(Room, new CS_CHANGEGROUP_ACK { eType = GROUP_TYPE.CHAT_CHANNEL, nGroup = 7 });
        Deliver(Room, new CS_CHANGEGROUP_ACK { eType = GROUP_TYPE.COUNT, nGroup = 8 });
        Deliver(
            Room,
            new CS_CHANGEGROUP_ACK
            {
                nGroup = 9,
                nMapID = 2,
                strIP = "127.0.0.1",
                nPort = 1,
            }
        );
        client.Step(2);

        Assert.Equal((7, false), (Chat.a_iGroupID, Chat.a_bConnect));
        Assert.Equal((true, SOCK_ERROR.SELF), (Room.a_bReady, Room.GetSockError()));
        network.ResetMapID(2);
        Assert.Equal(9, Room.a_iGroupID);
        network.ResetMapID(3);
        Assert.Equal(0, Room.a_iGroupID);
    }

    [Fact]
    public void Only_the_first_of_two_pending_reconnects_is_attempted()
    {
        network.Start(network.DelayReconnect(Room, 1));
        network.Start(network.DelayReconnect(Room, 2));
        client.Wait(3);

        Assert.Equal((1, false), (Room.a_iDelayConnect, Room.a_bConnect));
    }

    private void Deliver(KQ_Session? host, CS_MESSAGE message)
    {
        var packet = new CPacket(new CSession { Host = host });
        packet.Copy(message.ToPacket());
        network.OnSESSION_MSG(packet);
    }

    private sealed class ListeningScreen : KQ_UIBase
    {
        public List<string> Heard { get; } = [];

        public override bool OnSessionLoginError(int iError)
        {
            Heard.Add($"refused {iError}");
            return false;
        }

        public override void OnSessionClose(KQ_Session vSession, SOCK_ERROR eError) => Heard.Add("closed");

        public override void OnCS_LEAVE_ACK(KQ_Session vSession, CS_LEAVE_ACK vRecord)
        {
            Heard.Add($"left {vRecord.strName}");
            Assert.NotEqual("fail", vRecord.strName);
        }

        public override void OnSESSION_MSG(CS_BROADCASTING vRecord, CC_PROTOCOL eKind) => Heard.Add($"{eKind}");

        public override void OnOBJACTION_MSG(
            CS_OBJACTION vRecord,
            CC_PROTOCOL eKind,
            KQ_NetOBJType eType,
            long lObjID
        ) => Heard.Add($"{eType} {lObjID}");

        public override void AddCS_OBJACTION(CS_OBJACTION vRecord)
        {
            var packet = new CPacket();
            packet.Copy(vRecord.Make()!);
            CS_OBJACTION.GetObj(packet, out _, out _, out int number);
            Heard.Add($"queued {number}");
        }
    }
}
