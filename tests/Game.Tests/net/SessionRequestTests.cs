using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests what a session of the client sends. Requests are compared with all their fields, which are unset by default.
/// </summary>
public sealed class SessionRequestTests : IDisposable
{
    /// <summary>The name that <see cref="AccountClient"/> gives to the player.</summary>
    private const string PlayerName = "Aldric";

    /// <summary>The room and map to which each session connects.</summary>
    private const int Room = 3;
    private const int Map = 4;

    /// <summary>The number of the account's database, as the service has sent it.</summary>
    private const int GameDatabase = 7;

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

    [Fact]
    public void The_login_request_contains_the_player_and_the_room()
    {
        // The server refuses clients that use another version of the messages.
        const int versionOfMessages = 552;

        Connect(GROUP_TYPE.CHAT_CHANNEL);

        AssertReceived(
            new CS_LOGIN_REQ
            {
                eType = GROUP_TYPE.CHAT_CHANNEL,
                lUserID = AccountClient.AccountNumber,
                strName = PlayerName,
                nGroupID = Room,
                nMapID = Map,
                nCSVersion = versionOfMessages,
            }
        );
    }

    [Theory]
    [InlineData(GROUP_TYPE.GAME_ROOM, true)]
    [InlineData(GROUP_TYPE.CHAT_CHANNEL, false)]
    public void Only_the_game_room_learns_that_the_stage_has_started(GROUP_TYPE type, bool isTold)
    {
        // The stage has started before the client connects.
        new SceneObject("stage").Add<Stage>().Start(KQ_StageType.battlefield);

        Connect(type);

        Assert.Equal(isTold, ReceiveLogin().bGameStarted);
    }

    [Theory]
    [InlineData(GROUP_TYPE.GAME_ROOM)]
    [InlineData(GROUP_TYPE.CHAT_CHANNEL)]
    public void In_a_plunder_each_login_names_the_attacked_guild(GROUP_TYPE session)
    {
        const int attackedGuild = 9;
        new SceneObject("stage").Add<Stage>().Start(KQ_StageType.plunder);

        // The message has room for only 32 bits of this number, so the bit above them gets lost.
        client.Account.a_lPlunderGuildID = (1L << 32) + attackedGuild;

        Connect(session);

        Assert.Equal(attackedGuild, ReceiveLogin().nTerriGuildID);
    }

    [Fact]
    public void In_other_stages_than_a_plunder_the_login_names_no_guild()
    {
        const int noGuild = 0;
        new SceneObject("stage").Add<Stage>().Start(KQ_StageType.battlefield);

        // This is the guild of the last plunder.
        client.Account.a_lPlunderGuildID = 9;

        Connect(GROUP_TYPE.GAME_ROOM);

        Assert.Equal(noGuild, ReceiveLogin().nTerriGuildID);
    }

    /// <summary>
    /// The arguments are 1, 2, 3 and so on, so that a message shows which argument is in which field.
    /// </summary>
    [Fact]
    public void Request_methods_write_their_arguments_to_the_matching_message_fields()
    {
        var room = Connect(GROUP_TYPE.GAME_ROOM);
        SkipLogin();

        AssertSends(() => room.SendCS_PLUNDER_REQ(1, 2), new CS_PLUNDER_REQ { iMapID = 1, iGuildNo = 2 });
        AssertSends(
            () => room.SendCS_PVP_REQ(1, 2, 3),
            new CS_PVP_REQ
            {
                nMapID = 1,
                lTargetID = 2,
                iArenaSerialNo = 3,
            }
        );
        AssertSends(
            () => room.SendCS_CHANGEGROUP_REQ(1, 2, 3),
            new CS_CHANGEGROUP_REQ
            {
                nGroup = 1,
                nMapID = 2,
                lTargetID = 3,
            }
        );
        AssertSends(
            () => room.SendCS_RTDUEL_ANSWER_REQ(1, 2, 3),
            new CS_RTDUEL_ANSWER_REQ
            {
                btResult = 1,
                lInvitorID = 2,
                nMapID = 3,
            }
        );
        AssertSends(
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
        );
        AssertSends(room.SendCS_OBJACT_LIST_REQ, new CS_OBJACT_LIST_REQ());
    }

    [Fact]
    public void An_invitation_contains_the_room_and_the_stage_of_the_player()
    {
        const int invitedPlayer = 1;
        const int currentStage = 77;
        var room = Connect(GROUP_TYPE.GAME_ROOM);
        SkipLogin();
        KQ_ResMGR.a_inst.a_iCurrentStageID = currentStage;

        AssertSends(
            () => room.SendCS_FRIENDINVITE_REQ(invitedPlayer),
            new CS_FRIENDINVITE_REQ
            {
                lTargetID = invitedPlayer,
                nGroupID = Room,
                nMapID = currentStage,
            }
        );
    }

    /// <summary>The service has told the client in which database the account is.</summary>
    [Fact]
    public void A_bet_on_a_melee_contains_the_database_of_the_account()
    {
        var room = Connect(GROUP_TYPE.GAME_ROOM);
        SkipLogin();

        AssertSends(room.SendCS_MELEEBETTING_REQ, new CS_MELEEBETTING_REQ { iGameDB = GameDatabase });
    }

    /// <summary>A chat has no objects, such as units.</summary>
    [Fact]
    public void The_client_does_not_ask_the_chat_for_objects()
    {
        var chat = Connect(GROUP_TYPE.CHAT_CHANNEL);
        SkipLogin();

        chat.SendCS_OBJACT_LIST_REQ();

        // The next message is the first one that the server gets.
        AssertSends(chat.SendCS_LEAVE_REQ, new CS_LEAVE_REQ());
    }

    [Fact]
    public void A_broadcast_goes_to_everybody_if_the_number_of_its_recipient_is_invalid()
    {
        const int everybody = 0;
        const int invalidPlayer = -1;
        const int otherPlayer = 8;
        var room = Connect(GROUP_TYPE.GAME_ROOM);
        SkipLogin();

        room.SendCS_BROADCASTING(otherPlayer, new CC_CHAT());
        Assert.Equal(otherPlayer, CS_BROADCASTING.GetTarget(ReceiveRequest()));

        room.SendCS_BROADCASTING(invalidPlayer, new CC_CHAT());
        Assert.Equal(everybody, CS_BROADCASTING.GetTarget(ReceiveRequest()));
    }

    [Fact]
    public void The_client_describes_its_hero_when_the_server_asks()
    {
        // The class of the hero in this test.
        const byte burster = 1;
        const long experience = 90;
        const byte guildMercenary = 2;
        Connect(GROUP_TYPE.CHAT_CHANNEL);
        SkipLogin();
        var hero = client.Account.GetCharacterDB()!;
        hero.a_lEXP = experience;
        KQ_ResMGR.a_inst.a_eMercenaryType = KQ_MercenaryType.Guild;

        // With this message, the server asks for the hero.
        server!.Send(new CS_CHARINFO_ACK().ToPacket());

        AssertReceived(
            new CS_CHARINFO_REQ
            {
                btClass = burster,
                lExp = experience,
                iBattleLevel = hero.a_vAverageRating!.a_iRatingCodeAndLevel,
                btMercenaryType = guildMercenary,
                iGameDB = GameDatabase,
            }
        );
    }

    [Fact]
    public void A_session_leaves_its_present_room_even_if_the_next_one_is_already_known()
    {
        const int presentRoom = 6;
        const int nextRoom = 8;
        var chat = Connect(GROUP_TYPE.CHAT_CHANNEL);
        SkipLogin();
        chat.OnLogin(presentRoom, btTEAM: 0);
        chat.a_iGroupID = nextRoom;

        AssertSends(chat.SendCS_LEAVE_REQ, new CS_LEAVE_REQ { nGroupID = presentRoom });

        // After that, the session is closed.
        Assert.False(chat.a_bConnect);
        Assert.False(chat.a_bReady);
    }

    /// <summary>Connects a session of the client to a server that only writes down what it receives.</summary>
    private KQ_Session Connect(GROUP_TYPE type)
    {
        var session = KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(type)!;
        session.a_iGroupID = Room;
        session.a_iMapID = Map;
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

    private CPacket ReceiveRequest()
    {
        client.WaitFor(() => !arrived.IsEmpty, frames: 3000);
        Assert.True(arrived.TryDequeue(out var packet));
        return packet;
    }

    /// <summary>Each session begins with a login, which most tests are not about.</summary>
    private void SkipLogin() => ReceiveRequest();

    private CS_LOGIN_REQ ReceiveLogin() => ReceiveRequest().Read(new CS_LOGIN_REQ());

    /// <summary>Waits for the next request, and compares all its fields.</summary>
    private void AssertReceived(CS_MESSAGE expected)
    {
        var packet = ReceiveRequest();
        Assert.Equal(expected.Id, (CS_PROTOCOL)packet.GetID());
        Assert.Equal(expected.ToPacket().Bytes[CPacket.m_wHeaderSize..], packet.Bytes[CPacket.m_wHeaderSize..]);
    }

    private void AssertSends(Action sendRequest, CS_MESSAGE expected)
    {
        sendRequest();
        AssertReceived(expected);
    }

    private sealed class Stage : KQ_PlayUI
    {
        public void Start(KQ_StageType type)
        {
            a_vStageDB = KQ_StageDB.CreateStageDB<KQ_StageDB>(
                TestTables.CreateRow<KQ_StageData>($"btType={(int)type}")
            );
            a_bGameStarted = true;
        }
    }
}
