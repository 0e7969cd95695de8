using static Orvane.Game.KQ_StageType;

namespace Orvane.Game.Tests;

/// <summary>Tests which screen, panel or window receives a message.</summary>
public sealed class MessageRoutingTests : IDisposable
{
    private readonly GameClient client = new();
    private readonly KQ_NetworkCtrl network = KQ_ResMGR.a_inst.a_vNetworkCtrl;

    private static List<string> Heard => Client.State<List<string>>();

    private KQ_Session Room => network.GetHost(GROUP_TYPE.GAME_ROOM)!;

    public void Dispose() => client.Dispose();

    [Theory]
    [InlineData(true, 7, 3, "invited 3")]
    [InlineData(true, 7, 2, "scene 2")]
    [InlineData(true, 0, 0, "scene 0")]
    [InlineData(true, 0, 5, "")]
    [InlineData(false, 7, 3, "")]
    public void A_started_town_reacts_to_room_changes_with_an_invitation_or_a_scene_change(
        bool started,
        long inviter,
        int map,
        string expected
    )
    {
        Add<Town>().Started = started;

        Assert.Equal(expected, Deliver(new CS_CHANGEGROUP_ACK { lTargetID = inviter, nMapID = map }));
    }

    [Theory]
    [InlineData(freefight, true, "channel 9, bot 4")]
    [InlineData(melee, true, "channel 9")]
    [InlineData(subjugate, true, "channel 9, list of subjugate")]
    [InlineData(battlefield, true, "channel 9, list of battlefield")]
    [InlineData(battlefield, false, "list of battlefield")]
    [InlineData(mission, true, "")]
    public void A_stage_receives_only_the_messages_for_its_mode(KQ_StageType kind, bool started, string expected)
    {
        Add<Stage>().Begin(kind, started);

        Assert.Equal(
            expected,
            Deliver(new CS_CHANGEGROUP_ACK { nMapID = 9 }, new CS_BOTADD_ACK { lUnitID = 4 }, new CS_INVITELIST_ACK())
        );
    }

    [Theory]
    [InlineData(true, 5, "vote, reset, exit True")]
    [InlineData(true, 6, "vote, reset")]
    [InlineData(false, 5, "vote, reset, failed 5")]
    public void A_successful_kick_vote_removes_only_the_player_it_was_about(bool agreed, long target, string expected)
    {
        KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.a_lSerialNO = 5;
        var stage = Add<Stage>();
        stage.Begin(battlefield, started: true);

        Assert.Equal(
            expected,
            Deliver(new CS_KICKVOTESTART_ACK(), new CS_KICKVOTE_ACK { bAgree = agreed, lTarget = target })
        );
        Assert.Equal(expected.Contains("exit"), KQ_ResMGR.a_inst.a_bKickState);
        Assert.False(stage.a_vGamePanel!.a_vKickVoteCtrl!.Owner.Active);
    }

    [Theory]
    [InlineData(true, 0)]
    [InlineData(true, 1)]
    [InlineData(false, 0)]
    [InlineData(false, 1)]
    public void The_game_room_changes_only_if_a_match_or_duel_was_accepted(bool arena, byte result)
    {
        Add<Town>();
        Room.InitConnect();
        CS_MESSAGE answer = arena
            ? new CS_PVP_ACK
            {
                btResult = result,
                nGroup = 8,
                nMapID = 9,
            }
            : new CS_RTDUEL_ANSWER_ACK
            {
                btResult = result,
                nGroup = 8,
                nMapID = 9,
            };

        Assert.Equal($"{(arena ? "match" : "duel")} {result}", Deliver(answer));
        Assert.Equal(
            result == 0 ? (8, 9, SOCK_ERROR.SELF) : (0, 0, SOCK_ERROR.NONE),
            (Room.a_iGroupID, Room.a_iMapID, Room.GetSockError())
        );
    }

    [Fact]
    public void A_chat_channel_change_updates_the_label_clears_the_chat_and_then_announces_it()
    {
        Add<Town>().a_vChattingCTRL = Add<Chat>();

        Assert.Equal(
            "label 7, emptied, notice 7",
            Deliver(new CS_CHANGEGROUP_ACK { eType = GROUP_TYPE.CHAT_CHANNEL, nGroup = 7 })
        );
    }

    [Theory]
    [InlineData(
        GROUP_TYPE.GAME_ROOM,
        "left, objects, hit 1, hit 2, hit 3, drop, spawn, boss, maintenance, rooms, schedule 4 5, "
            + "battlefield, free fight, conquest, host, hired Guild"
    )]
    [InlineData(
        GROUP_TYPE.CHAT_CHANNEL,
        "drop, spawn, boss, maintenance, rooms, schedule 4 5, " + "battlefield, free fight, conquest, host, hired Guild"
    )]
    [InlineData(GROUP_TYPE.COUNT, "host, hired Guild")]
    public void The_session_of_a_message_decides_which_screens_receive_it(GROUP_TYPE session, string expected)
    {
        Add<AnyScreen>();
        CS_MESSAGE[] messages =
        [
            new CS_LEAVE_ACK(),
            new CS_OBJACT_LIST_ACK(),
            Hit(1),
            new CS_DEFENDLIST_ACK { lstDefend = [Hit(2), Hit(3)] },
            new CS_MONITEMDROP_ACK(),
            new CS_MONSPAWN_ACK(),
            new CS_BOSSSPAWN_ACK(),
            new CS_MAINTAIN_ACK(),
            new CS_GAMEROOMLIST_ACK(),
            new CS_BATTLESCHEDULE_ACK { iStart = [4], iDuration = [5] },
            new CS_BATTLEFIELDSTATUS_ACK(),
            new CS_MELEESTATUS_ACK(),
            new CS_CONQUESTSTATUS_ACK(),
            new CS_RAIDHOST_ACK(),
            new CS_MERCENARY_ACK { btType = 2 },
            // These messages are for other screens, or for no screen.
            new CS_RTDUEL_INVITE_ACK(),
            new CS_KICKVOTESTART_ACK(),
            new CS_KICKVOTE_ACK(),
            new CS_PVP_ACK { btResult = 1 },
            new CS_INVITELIST_ACK(),
            new CS_BOTADD_ACK(),
            new CS_HEARTBEAT_ACK(),
            new CS_LEAVE_REQ(),
            new CS_CHAT_ACK(),
            new CS_ADVERTISEMENT_ACK { strAD = "notice" },
        ];

        Assert.Equal(expected, Deliver(network.GetHost(session), messages));
        Assert.Equal(["notice"], KQ_ChattingMGR.a_inst.a_vBMInfoLog);

        static CS_DEFEND_ACK Hit(int damage) => new() { m_iDamage = damage };
    }

    [Theory]
    [InlineData(true, 0, "raid")]
    [InlineData(true, 3, "Something went wrong. (Error 3)")]
    [InlineData(false, 0, "plunder")]
    [InlineData(false, 3, "")]
    public void A_raid_or_plunder_enters_its_room_only_if_the_server_accepts_it(bool raid, byte result, string expected)
    {
        Add<AnyScreen>().AwaitPlunder();
        CS_MESSAGE answer = raid
            ? new CS_RAIDSTART_ACK
            {
                btResult = result,
                nGroup = 8,
                nMapID = 9,
            }
            : new CS_PLUNDER_ACK
            {
                btResult = result,
                nGroup = 8,
                nMapID = 9,
            };

        Assert.Equal(expected, Deliver(answer));
        Assert.Equal(result == 0 ? (8, 9) : (0, 0), (Room.a_iGroupID, Room.a_iMapID));
        if (!raid)
            Assert.Equal(expected, Deliver(new CS_PLUNDER_ACK()));
    }

    [Theory]
    [InlineData(0, 1, "text_key_ui_fail_invite")]
    [InlineData(7, 0, "text_key_ui_fail_changeroom")]
    public void A_refused_room_change_shows_an_error_and_clears_invitations_only_if_it_used_one(
        long inviter,
        int kept,
        string key
    )
    {
        var town = Add<Town>();
        town.a_vInviteMessage.Add(new SceneObject("invitation"));

        Assert.Equal(
            Localization.Get(key),
            Deliver(
                new CS_CHANGEGROUP_ACK
                {
                    btResult = 1,
                    lTargetID = inviter,
                    nGroup = 8,
                }
            )
        );
        Assert.Equal((kept, 0), (town.a_vInviteMessage.Count, Room.a_iGroupID));
    }

    [Fact]
    public void Raid_rooms_receive_invitation_lists_and_stages_receive_rematches()
    {
        Add<RaidRoom>();
        Deliver(new CS_INVITELIST_ACK());
        Add<Stage>();

        Assert.Equal("raiders, rematch", Deliver(new CS_PVP_ACK { btResult = 1 }));
    }

    [Fact]
    public void A_rank_notice_replaces_the_titles_of_existing_heroes()
    {
        TestTables.Load();
        var titles = KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.GetCharacterDB(1)!.a_vMercenaryTitleDatas;
        titles.Add(new());
        Add<Town>();

        Assert.Equal(
            "title",
            Deliver(
                new CS_MERCENARYRANK_ACK
                {
                    btClass = [2, 0, 1, 2, 2, 2],
                    btType = [0, 0, 0, 3, 4],
                    iRank = [1, 1, 1, 3, 1],
                }
            )
        );
        Assert.Equal(
            ["Selection True Selection_8", "Command False Command_6", "None False None"],
            titles.Select(title => $"{title.a_eKindType} {title.a_bWeek} {title.a_eGradeType}")
        );
        Assert.True(KQ_ResMGR.a_inst.a_bTitleSET);
    }

    private static T Add<T>()
        where T : Component, new() => new SceneObject(typeof(T).Name).Add<T>();

    private static SceneObject? Box(string? text)
    {
        Heard.Add($"{text}");
        return null;
    }

    private string Deliver(params CS_MESSAGE[] messages) => Deliver(Room, messages);

    private string Deliver(KQ_Session? host, CS_MESSAGE[] messages)
    {
        foreach (var message in messages)
        {
            var packet = new CPacket(new CSession { Host = host });
            packet.Copy(message.ToPacket());
            network.DoSESSION_MSG(packet);
        }

        return string.Join(", ", Heard);
    }

    private sealed class AnyScreen : KQ_UIBase
    {
        public void AwaitPlunder() => m_OnPlunderReq = new Callback(Heard, nameof(Heard.Add), "plunder");

        public override SceneObject? MessageBox(
            KQ_MBType eType,
            string? strMSG,
            string?[]? vKEYs,
            Callback?[]?[]? vDelegates = null,
            bool bTimer = false
        ) => Box(strMSG);

        public override void OnCS_LEAVE_ACK(KQ_Session vSession, CS_LEAVE_ACK vRecord) => Heard.Add("left");

        public override void OnCS_OBJACT_LIST_ACK(KQ_Session vSession, CS_OBJACT_LIST_ACK vRecord) =>
            Heard.Add("objects");

        public override void OnCS_DEFEND_ACK(KQ_Session vSession, CS_DEFEND_ACK vRecord) =>
            Heard.Add($"hit {vRecord.m_iDamage}");

        public override void OnCS_MONITEMDROP_ACK(CS_MONITEMDROP_ACK vRecord) => Heard.Add("drop");

        public override void OnCS_MONSPAWN_ACK(CS_MONSPAWN_ACK vRecord) => Heard.Add("spawn");

        public override void OnCS_BOSSSPAWN_ACK(CS_BOSSSPAWN_ACK vRecord) => Heard.Add("boss");

        public override void OnCS_MAINTAIN_ACK(KQ_Session vSession, CS_MAINTAIN_ACK vRecord) =>
            Heard.Add("maintenance");

        public override void OnCS_GAMEROOMLIST_ACK(KQ_Session vSession, CS_GAMEROOMLIST_ACK vRecord) =>
            Heard.Add("rooms");

        public override void OnBattleSchedule(int[] vStarts, int[] vDurations) =>
            Heard.Add($"schedule {vStarts[0]} {vDurations[0]}");

        public override void ResetBattleFieldState(CS_BATTLEFIELDSTATUS_ACK vRecord) => Heard.Add("battlefield");

        public override void ResetFreeFightState(CS_MELEESTATUS_ACK vRecord) => Heard.Add("free fight");

        public override void OnConquestStatus(CS_CONQUESTSTATUS_ACK vRecord) => Heard.Add("conquest");

        public override void RealTimeRaidHostACK(CS_RAIDHOST_ACK vRecord) => Heard.Add("host");

        public override void RealTimeRaidStartACK() => Heard.Add("raid");

        public override void ExecMercenary(KQ_MercenaryType eType) => Heard.Add($"hired {eType}");
    }

    private sealed class RaidRoom : KQ_RealTimeRaidUI
    {
        public override KQ_RealTimeRaidInviteCtrl a_vRealTimeRaidInviteCtrl => Owner.GetOrAdd<Raiders>();
    }

    private sealed class Raiders : KQ_RealTimeRaidInviteCtrl
    {
        public override void OnCS_INVITELIST_ACK(CS_INVITELIST_ACK vMSG) => Heard.Add("raiders");
    }

    private sealed class Town : KQ_SquareUI
    {
        public bool Started
        {
            set => m_bLobbyStarted = value;
        }

        public override SceneObject? MessageBox(
            KQ_MBType eType,
            string? strMSG,
            string?[]? vKEYs,
            Callback?[]?[]? vDelegates = null,
            bool bTimer = false
        ) => Box(strMSG);

        public override void StartInvitedScene(int iMapID) => Heard.Add($"invited {iMapID}");

        public override void OnCompleteScene(int iID) => Heard.Add($"scene {iID}");

        public override void OnMercenaryTitleChange(KQ_MercenaryTitleData? vTitle) => Heard.Add("title");

        public override void ArenaMatchingResult(CS_PVP_ACK vMSG) => Heard.Add($"match {vMSG.btResult}");

        public override void CompleteRTDuel_ANSWER_MSG(byte btResult) => Heard.Add($"duel {btResult}");
    }

    private sealed class Stage : KQ_PlayUI
    {
        private KQ_StageType type;

        public override KQ_StageType a_eStageType => type;

        public void Begin(KQ_StageType kind, bool started) =>
            (type, a_bGameStarted, a_vGamePanel) = (kind, started, Add<GamePanel>());

        public override void ArenaMatchResult(CS_PVP_ACK vMSG) => Heard.Add("rematch");

        public override void MeleeBotAdd(long lUnitID, byte btTeam) => Heard.Add($"bot {lUnitID}");

        public override void ShowExitResultWindow(bool bKick) => Heard.Add($"exit {bKick}");
    }

    private sealed class GamePanel : KQ_GamePanelCtrl
    {
        public override void DoChangeChannel(int iMapID) => Heard.Add($"channel {iMapID}");

        public override void StartKickVote(CS_KICKVOTESTART_ACK vMSG) => Heard.Add("vote");

        public override void KickFailMessage(long lTarget) => Heard.Add($"failed {lTarget}");

        protected override void OnCreate()
        {
            base.OnCreate();
            m_vKickVoteCtrl = Add<Vote>();
            m_vBattlefieldPlayerListCtrl = new SceneObject($"{battlefield}").Add<Teams>();
            m_vSubjugatePlayerListCtrl = new SceneObject($"{subjugate}").Add<Players>();
        }
    }

    private sealed class Vote : KQ_KickVoteCtrl
    {
        public override void ResetUI() => Heard.Add("reset");
    }

    private sealed class Players : FieldPlayerList
    {
        public override KQ_InvitePlayerListCtrl a_vInvitePlayerListCtrl => Owner.GetOrAdd<Guests>();
    }

    private sealed class Teams : KQ_BattlefieldPlayerListCtrl
    {
        public override KQ_InvitePlayerListCtrl a_vInvitePlayerListCtrl => Owner.GetOrAdd<Guests>();
    }

    private sealed class Guests : KQ_InvitePlayerListCtrl
    {
        public override void OnCS_INVITELIST_ACK(CS_INVITELIST_ACK vMSG) => Heard.Add($"list of {Owner.Name}");
    }

    private sealed class Chat : KQ_ChatCtrl
    {
        protected override void Initialize() { }

        public override void ResetChannelLabel(int iChannel) => Heard.Add($"label {iChannel}");

        public override void ChangeChannelDeleteItem() => Heard.Add("emptied");

        public override void ChangeChannelNotice(int iChannel) => Heard.Add($"notice {iChannel}");
    }
}
