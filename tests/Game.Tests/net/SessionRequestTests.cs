using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;

namespace Orvane.Game.Tests;

/// <summary>Tests how a session's requests arrive at the other end of its socket.</summary>
public sealed class SessionRequestTests : IDisposable
{
    private readonly AccountClient client = new();
    private readonly TcpListener listener = new(IPAddress.Loopback, 0);
    private readonly ConcurrentQueue<CPacket> arrived = new();
    private CSession? server;

    public void Dispose()
    {
        client.Dispose();
        server?.Close();
        listener.Dispose();
    }

    [Theory]
    [InlineData(GROUP_TYPE.GAME_ROOM, KQ_StageType.plunder, true, 9)]
    [InlineData(GROUP_TYPE.GAME_ROOM, KQ_StageType.battlefield, true, 0)]
    [InlineData(GROUP_TYPE.CHAT_CHANNEL, KQ_StageType.plunder, false, 9)]
    public void The_login_request_contains_the_player_the_room_and_the_state_of_the_game(
        GROUP_TYPE type,
        KQ_StageType kind,
        bool started,
        int plundered
    )
    {
        new SceneObject("stage").Add<Stage>().Begin(kind);
        client.Account.a_lPlunderGuildID = (1L << 32) + 9;

        Connect(type);

        Expect(
            new CS_LOGIN_REQ
            {
                eType = type,
                lUserID = AccountClient.Serial,
                strName = "Aldric",
                nGroupID = 3,
                nMapID = 4,
                bGameStarted = started,
                nTerriGuildID = plundered,
                nCSVersion = 552,
            }
        );
    }

    [Fact]
    public void Request_methods_write_their_arguments_to_the_matching_message_fields()
    {
        var room = Connect(GROUP_TYPE.GAME_ROOM);
        Next();
        KQ_ResMGR.a_inst.a_iCurrentStageID = 77;
        (Action Send, CS_MESSAGE Record)[] requests =
        [
            (() => room.SendCS_PLUNDER_REQ(1, 2), new CS_PLUNDER_REQ { iMapID = 1, iGuildNo = 2 }),
            (
                () => room.SendCS_PVP_REQ(1, 2, 3),
                new CS_PVP_REQ
                {
                    nMapID = 1,
                    lTargetID = 2,
                    iArenaSerialNo = 3,
                }
            ),
            (
                () => room.SendCS_CHANGEGROUP_REQ(1, 2, 3),
                new CS_CHANGEGROUP_REQ
                {
                    nGroup = 1,
                    nMapID = 2,
                    lTargetID = 3,
                }
            ),
            (
                () => room.SendCS_RTDUEL_ANSWER_REQ(1, 2, 3),
                new CS_RTDUEL_ANSWER_REQ
                {
                    btResult = 1,
                    lInvitorID = 2,
                    nMapID = 3,
                }
            ),
            (
                () => room.SendCS_PLUNDERPOINT_REQ(1, 2, 3, 4, 5, true, 6),
                new CS_PLUNDERPOINT_REQ
                {
                    lAccountNo = 1,
                    iPoint = 2,
                    iPlunderPoint = 3,
                    iGuildNo = 4,
                    iBattlePoint = 5,
                    btWin = 1,
                    iDefGuildNo = 6,
                }
            ),
            (
                () => room.SendCS_FRIENDINVITE_REQ(1),
                new CS_FRIENDINVITE_REQ
                {
                    lTargetID = 1,
                    nGroupID = 3,
                    nMapID = 77,
                }
            ),
            (room.SendCS_MELEEBETTING_REQ, new CS_MELEEBETTING_REQ { iGameDB = 7 }),
            (room.SendCS_OBJACT_LIST_REQ, new CS_OBJACT_LIST_REQ()),
        ];

        foreach (var (send, record) in requests)
        {
            send();
            Expect(record);
        }
    }

    [Fact]
    public void A_broadcast_has_a_single_recipient_only_if_the_target_is_positive()
    {
        var room = Connect(GROUP_TYPE.GAME_ROOM);
        Next();

        room.SendCS_BROADCASTING(-1, new CC_CHAT());
        room.SendCS_BROADCASTING(8, new CC_CHAT());

        Assert.Equal((0, 8), (CS_BROADCASTING.GetTarget(Next()), CS_BROADCASTING.GetTarget(Next())));
    }

    [Fact]
    public void The_chat_session_sends_hero_data_on_request_and_leaves_the_room_it_logged_in_to()
    {
        var chat = Connect(GROUP_TYPE.CHAT_CHANNEL);
        Next();
        var hero = client.Account.GetCharacterDB()!;
        (hero.a_lEXP, KQ_ResMGR.a_inst.a_eMercenaryType) = (90, KQ_MercenaryType.Guild);
        int rating = hero.a_vAverageRating!.a_iRatingCodeAndLevel;

        server!.Send(new CS_CHARINFO_ACK().ToPacket());
        Expect(
            new CS_CHARINFO_REQ
            {
                btClass = 1,
                lExp = 90,
                iBattleLevel = rating,
                btMercenaryType = 2,
                iGameDB = 7,
            }
        );

        chat.OnLogin(6, 0);
        chat.a_iGroupID = 8;
        chat.SendCS_OBJACT_LIST_REQ();
        chat.SendCS_LEAVE_REQ();
        Expect(new CS_LEAVE_REQ { nGroupID = 6 });
        Assert.False(chat.a_bConnect || chat.a_bReady);
    }

    private KQ_Session Connect(GROUP_TYPE type)
    {
        var session = KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(type)!;
        (session.a_iGroupID, session.a_iMapID) = (3, 4);
        listener.Start();
        session.Connect("127.0.0.1", ((IPEndPoint)listener.LocalEndpoint).Port);
        server = new CSession(listener.AcceptSocket());
        server.SetEventCallback(packet =>
        {
            if (packet.GetID() >= (short)CS_PROTOCOL.CS_BASE)
                arrived.Enqueue(packet);
        });
        server.Start();
        return session;
    }

    private CPacket Next()
    {
        client.WaitFor(() => !arrived.IsEmpty, frames: 3000);
        Assert.True(arrived.TryDequeue(out var packet));
        return packet;
    }

    private void Expect(CS_MESSAGE expected)
    {
        var packet = Next();
        Assert.Equal(expected.Id, (CS_PROTOCOL)packet.GetID());
        Assert.Equal(expected.ToPacket().Bytes[CPacket.m_wHeaderSize..], packet.Bytes[CPacket.m_wHeaderSize..]);
    }

    private sealed class Stage : KQ_PlayUI
    {
        public void Begin(KQ_StageType kind)
        {
            a_vStageDB = KQ_StageDB.CreateStageDB<KQ_StageDB>(TestTables.Make<KQ_StageData>($"btType={(int)kind}"));
            a_bGameStarted = true;
        }
    }
}
