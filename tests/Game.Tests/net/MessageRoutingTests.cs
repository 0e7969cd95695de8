using static Orvane.Game.KQ_StageType;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests which screen, panel or window receives a message from the room server. The screens of this class only write
/// down what they are told. Map 0 is the town, and raids are prepared in the maps 1 and 2. All others are stages.
/// </summary>
public sealed class MessageRoutingTests : IDisposable
{
    private const byte Accepted = 0;
    private const byte Refused = 1;

    /// <summary>The player whose invitation was accepted. Without an invitation, the target is 0.</summary>
    private const long Inviter = 7;

    // The address of a room to which a reply leads.
    private const int NewGroup = 8;
    private const int NewMap = 9;

    private readonly GameClient client = new();
    private readonly KQ_NetworkCtrl network = KQ_ResMGR.a_inst.a_vNetworkCtrl;

    /// <summary>What the screens and their parts were told so far.</summary>
    private static List<string> Reactions => Client.State<List<string>>();

    private KQ_Session GameRoom => network.GetHost(GROUP_TYPE.GAME_ROOM)!;

    public void Dispose() => client.Dispose();

    [Fact]
    public void An_invited_player_in_town_goes_to_the_stage_of_the_inviter()
    {
        Add<Town>();

        // The message names the player who has sent the invitation. Map 3 is a stage.
        Receive(new CS_CHANGEGROUP_ACK { lTargetID = Inviter, nMapID = 3 });

        Assert.Equal(["go to stage 3"], Reactions);
    }

    /// <summary>
    /// Map 0 is the town itself, and raids are prepared in map 2. Without an invitation, the number of the inviter is
    /// 0.
    /// </summary>
    [Theory]
    [InlineData(0, 0)]
    [InlineData(Inviter, 2)]
    public void A_player_in_town_goes_to_another_part_of_the_town_with_or_without_an_invitation(long inviter, int map)
    {
        Add<Town>();

        Receive(new CS_CHANGEGROUP_ACK { lTargetID = inviter, nMapID = map });

        Assert.Equal([$"go to town {map}"], Reactions);
    }

    [Fact]
    public void Without_an_invitation_a_player_in_town_does_not_go_to_a_stage()
    {
        Add<Town>();

        // The message names no inviter, and map 5 is a stage.
        Receive(new CS_CHANGEGROUP_ACK { lTargetID = 0, nMapID = 5 });

        Assert.Empty(Reactions);
    }

    [Fact]
    public void A_town_that_is_still_loading_ignores_an_invitation()
    {
        Add<Town>().IsStarted = false;

        // Map 3 is a stage, to which the player would go from a loaded town.
        Receive(new CS_CHANGEGROUP_ACK { lTargetID = Inviter, nMapID = 3 });

        Assert.Empty(Reactions);
    }

    /// <summary>"Subjugate" is a trial. An adventure ("mission") is not shared, and it has an end.</summary>
    [Theory]
    [InlineData(freefight, true)]
    [InlineData(melee, true)]
    [InlineData(subjugate, true)]
    [InlineData(battlefield, true)]
    [InlineData(mission, false)]
    public void Shared_stages_without_an_end_can_change_their_channel(KQ_StageType type, bool canChange)
    {
        Add<Stage>().Start(type);

        // The server names the new channel.
        Receive(new CS_CHANGEGROUP_ACK { nMapID = 9 });

        Assert.Equal(canChange ? ["change channel 9"] : [], Reactions);
    }

    [Fact]
    public void A_stage_that_has_not_started_does_not_change_its_channel()
    {
        Add<Stage>().Start(battlefield, isRunning: false);

        // The server names the new channel.
        Receive(new CS_CHANGEGROUP_ACK { nMapID = 9 });

        Assert.Empty(Reactions);
    }

    /// <summary>The server asks the game to add a bot with the number 4.</summary>
    [Theory]
    [InlineData(freefight, true)]
    [InlineData(melee, false)]
    [InlineData(subjugate, false)]
    [InlineData(battlefield, false)]
    [InlineData(mission, false)]
    public void Bots_are_added_only_to_free_fights(KQ_StageType type, bool isAdded)
    {
        Add<Stage>().Start(type);

        Receive(new CS_BOTADD_ACK { lUnitID = 4 });

        Assert.Equal(isAdded ? ["add bot 4"] : [], Reactions);
    }

    [Theory]
    [InlineData(subjugate)]
    [InlineData(battlefield)]
    public void The_list_of_players_to_invite_is_shown_in_the_player_list_of_the_mode(KQ_StageType type)
    {
        // Players can invite others even before the stage has started.
        Add<Stage>().Start(type, isRunning: false);

        Receive(new CS_INVITELIST_ACK());

        Assert.Equal([$"players to invite to {type}"], Reactions);
    }

    /// <summary>Only the battlefield, the trials and the raid rooms have a list of such players.</summary>
    [Theory]
    [InlineData(freefight)]
    [InlineData(melee)]
    [InlineData(mission)]
    public void Other_modes_show_no_players_to_invite(KQ_StageType type)
    {
        Add<Stage>().Start(type);

        Receive(new CS_INVITELIST_ACK());

        Assert.Empty(Reactions);
    }

    [Fact]
    public void Raid_rooms_have_their_own_list_of_players_to_invite()
    {
        // Players prepare a raid in such a room.
        Add<RaidRoom>();

        Receive(new CS_INVITELIST_ACK());

        Assert.Equal(["players to invite to the raid"], Reactions);
    }

    [Fact]
    public void A_vote_to_kick_a_player_opens_a_panel_and_closes_it_at_the_end()
    {
        var stage = Add<Stage>();
        stage.Start(battlefield);

        Receive(new CS_KICKVOTESTART_ACK());
        Assert.Equal(["start vote"], Reactions);

        // This message contains the result of the vote.
        Receive(new CS_KICKVOTE_ACK());
        Assert.Contains("end vote", Reactions);
        Assert.False(stage.a_vGamePanel!.a_vKickVoteCtrl!.Owner.Active);
    }

    [Theory]
    [InlineData(true, true, "leave the stage")]
    [InlineData(true, false, null)]
    [InlineData(false, true, "vote failed")]
    public void A_successful_vote_removes_only_the_player_it_was_about(
        bool isSuccessful,
        bool isAboutThisPlayer,
        string? expectedReaction
    )
    {
        const long thisPlayer = 5;
        const long otherPlayer = 6;
        KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.a_lSerialNO = thisPlayer;
        Add<Stage>().Start(battlefield);

        Receive(new CS_KICKVOTE_ACK { bAgree = isSuccessful, lTarget = isAboutThisPlayer ? thisPlayer : otherPlayer });

        // In any case, the vote ends. This test is about what else happens.
        Assert.Equal(expectedReaction, Reactions.Find(reaction => reaction != "end vote"));

        // The game remembers this, because it tells the player in town.
        Assert.Equal(isSuccessful && isAboutThisPlayer, KQ_ResMGR.a_inst.a_bKickState);
    }

    [Fact]
    public void An_arena_match_moves_the_game_room_if_an_opponent_was_found()
    {
        Add<Town>();
        GameRoom.InitConnect();

        // The reply contains the room of the match. The next scene will connect to it.
        Receive(
            new CS_PVP_ACK
            {
                btResult = Accepted,
                nGroup = NewGroup,
                nMapID = NewMap,
            }
        );

        Assert.Equal([$"arena match: {Accepted}"], Reactions);
        AssertGameRoomMoves();
    }

    [Fact]
    public void Without_an_opponent_in_the_arena_the_game_room_stays()
    {
        Add<Town>();
        GameRoom.InitConnect();

        // A refusal also contains a room, but it does not count.
        Receive(
            new CS_PVP_ACK
            {
                btResult = Refused,
                nGroup = NewGroup,
                nMapID = NewMap,
            }
        );

        Assert.Equal([$"arena match: {Refused}"], Reactions);
        AssertGameRoomStays();
    }

    [Fact]
    public void A_duel_moves_the_game_room_if_it_was_accepted()
    {
        Add<Town>();
        GameRoom.InitConnect();

        // The reply contains the room of the duel. The next scene will connect to it.
        Receive(
            new CS_RTDUEL_ANSWER_ACK
            {
                btResult = Accepted,
                nGroup = NewGroup,
                nMapID = NewMap,
            }
        );

        Assert.Equal([$"duel: {Accepted}"], Reactions);
        AssertGameRoomMoves();
    }

    [Fact]
    public void If_a_duel_was_refused_the_game_room_stays()
    {
        Add<Town>();
        GameRoom.InitConnect();

        // A refusal also contains a room, but it does not count.
        Receive(
            new CS_RTDUEL_ANSWER_ACK
            {
                btResult = Refused,
                nGroup = NewGroup,
                nMapID = NewMap,
            }
        );

        Assert.Equal([$"duel: {Refused}"], Reactions);
        AssertGameRoomStays();
    }

    [Fact]
    public void A_stage_is_told_about_the_answer_to_a_rematch()
    {
        Add<Stage>();

        // The opponent has refused a rematch. The stage gets any answer. In town, the same message would be about a new
        // match.
        Receive(new CS_PVP_ACK { btResult = Refused });

        Assert.Equal(["answer to a rematch"], Reactions);
    }

    [Fact]
    public void A_chat_channel_change_updates_the_label_clears_the_chat_and_then_announces_it()
    {
        Add<Town>().a_vChattingCTRL = Add<Chat>();

        // The server has moved the player to channel 7 of the chat.
        Receive(new CS_CHANGEGROUP_ACK { eType = GROUP_TYPE.CHAT_CHANNEL, nGroup = 7 });

        Assert.Equal(["label of channel 7", "clear chat", "notice of channel 7"], Reactions);
    }

    [Fact]
    public void Some_messages_are_ignored_if_they_come_from_another_session_than_usual()
    {
        // These are the reactions to one message of each kind, by the sessions from which the kind may come.
        string[] fromGameRoom = ["left", "objects", "hit 1", "hit 2", "hit 3"];
        string[] fromGameRoomOrChat =
        [
            "drop",
            "spawn",
            "boss",
            "maintenance",
            "rooms",
            "schedule 4 5",
            "battlefield",
            "free fight",
            "conquest",
        ];
        string[] fromAnywhere = ["raid host", "hired Guild"];
        Add<AnyScreen>();

        Receive(GameRoom, MessagesForAnyScreen);
        Assert.Equal([.. fromGameRoom, .. fromGameRoomOrChat, .. fromAnywhere], Reactions);

        Reactions.Clear();
        Receive(network.GetHost(GROUP_TYPE.CHAT_CHANNEL), MessagesForAnyScreen);
        Assert.Equal([.. fromGameRoomOrChat, .. fromAnywhere], Reactions);

        // A message has no session if its connection was replaced by a new one.
        Reactions.Clear();
        Receive(session: null, MessagesForAnyScreen);
        Assert.Equal(fromAnywhere, Reactions);
    }

    [Fact]
    public void Messages_for_other_screens_and_for_the_server_are_ignored()
    {
        // This screen is neither a town nor a stage.
        Add<AnyScreen>();

        Receive(
            new CS_RTDUEL_INVITE_ACK(),
            new CS_KICKVOTESTART_ACK(),
            new CS_KICKVOTE_ACK(),
            new CS_PVP_ACK { btResult = Refused },
            new CS_INVITELIST_ACK(),
            new CS_BOTADD_ACK(),
            new CS_HEARTBEAT_ACK(),
            new CS_LEAVE_REQ(),
            new CS_CHAT_ACK()
        );

        Assert.Empty(Reactions);
    }

    [Fact]
    public void An_advertisement_is_shown_on_any_screen()
    {
        Add<AnyScreen>();

        Receive(new CS_ADVERTISEMENT_ACK { strAD = "notice" });

        // All screens show the advertisements in this list.
        Assert.Equal(["notice"], KQ_ChattingMGR.a_inst.a_vBMInfoLog);
    }

    [Fact]
    public void A_raid_enters_its_room_only_if_the_server_accepts_it()
    {
        const byte anyError = 3;
        Add<AnyScreen>();
        GameRoom.InitConnect();

        // The reply contains the room of the raid. After an error, it does not count.
        Receive(
            new CS_RAIDSTART_ACK
            {
                btResult = anyError,
                nGroup = NewGroup,
                nMapID = NewMap,
            }
        );
        Assert.Equal(["message: Something went wrong. (Error 3)"], Reactions);
        AssertGameRoomStays();

        // The next time, the server accepts the raid.
        Reactions.Clear();
        Receive(
            new CS_RAIDSTART_ACK
            {
                btResult = Accepted,
                nGroup = NewGroup,
                nMapID = NewMap,
            }
        );
        Assert.Equal(["start raid"], Reactions);
        AssertGameRoomMoves();
    }

    [Fact]
    public void A_plunder_enters_its_room_once_if_the_server_accepts_it()
    {
        Add<AnyScreen>().RequestPlunder();
        GameRoom.InitConnect();

        // The reply contains the room of the plunder.
        Receive(
            new CS_PLUNDER_ACK
            {
                btResult = Accepted,
                nGroup = NewGroup,
                nMapID = NewMap,
            }
        );
        Assert.Equal(["start plunder"], Reactions);
        AssertGameRoomMoves();

        // The screen has asked only once, so a second reply does nothing. An empty reply means that it was accepted.
        Receive(new CS_PLUNDER_ACK());
        Assert.Equal(["start plunder"], Reactions);
    }

    [Fact]
    public void A_refused_plunder_does_not_enter_its_room()
    {
        Add<AnyScreen>().RequestPlunder();

        // The reply contains the room of the plunder, but it does not count after a refusal.
        Receive(
            new CS_PLUNDER_ACK
            {
                btResult = Refused,
                nGroup = NewGroup,
                nMapID = NewMap,
            }
        );
        Assert.Empty(Reactions);
        AssertGameRoomStays();

        // The next reply accepts a plunder, but it belongs to no request.
        Receive(new CS_PLUNDER_ACK());
        Assert.Empty(Reactions);
    }

    [Fact]
    public void A_refused_channel_change_shows_an_error_and_keeps_invitations()
    {
        var town = Add<Town>();
        town.a_vInviteMessage.Add(new SceneObject("invitation"));

        // This change had nothing to do with an invitation.
        Receive(new CS_CHANGEGROUP_ACK { btResult = Refused, nGroup = NewGroup });

        Assert.Equal([$"message: {Localization.Get("text_key_ui_fail_invite")}"], Reactions);
        Assert.Single(town.a_vInviteMessage);
        AssertGameRoomStays();
    }

    [Fact]
    public void If_an_invited_player_is_refused_an_error_appears_and_all_invitations_are_cleared()
    {
        var town = Add<Town>();
        town.a_vInviteMessage.Add(new SceneObject("invitation"));

        // The player has accepted an invitation, but the server does not let them in.
        Receive(
            new CS_CHANGEGROUP_ACK
            {
                btResult = Refused,
                lTargetID = Inviter,
                nGroup = NewGroup,
            }
        );

        Assert.Equal([$"message: {Localization.Get("text_key_ui_fail_changeroom")}"], Reactions);
        Assert.Empty(town.a_vInviteMessage);
        AssertGameRoomStays();
    }

    [Fact]
    public void A_rank_notice_replaces_the_titles_of_the_heroes_it_names()
    {
        const byte otherClass = 0;
        const byte burster = 1;
        const byte saber = 2;
        TestTables.Load();
        var titles = KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.GetCharacterDB(1)!.a_vMercenaryTitleDatas;
        titles.Add(new KQ_MercenaryTitleData());
        Add<Town>();

        // All lists have an entry for each title, but some of the last ones are missing. The second hero is a saber.
        Receive(
            new CS_MERCENARYRANK_ACK
            {
                btClass = [saber, otherClass, burster, saber, saber, saber],
                btType = [0, 0, 0, 3, 4],
                iRank = [1, 1, 1, 3, 1],
            }
        );

        Assert.Equal(["new title"], Reactions);
        Assert.True(KQ_ResMGR.a_inst.a_bTitleSET);

        // Four entries are about sabers. The first is for the best rank of the week, the second for the third of all
        // ranks. The type of the third one is unknown, and the last one is incomplete.
        Assert.Equal(3, titles.Count);
        AssertTitle(titles[0], KQ_MercenaryKindType.Selection, isWeekly: true, KQ_MercenaryGradeType.Selection_8);
        AssertTitle(titles[1], KQ_MercenaryKindType.Command, isWeekly: false, KQ_MercenaryGradeType.Command_6);
        AssertTitle(titles[2], KQ_MercenaryKindType.None, isWeekly: false, KQ_MercenaryGradeType.None);

        static void AssertTitle(
            KQ_MercenaryTitleData title,
            KQ_MercenaryKindType kind,
            bool isWeekly,
            KQ_MercenaryGradeType grade
        )
        {
            Assert.Equal(kind, title.a_eKindType);
            Assert.Equal(isWeekly, title.a_bWeek);
            Assert.Equal(grade, title.a_eGradeType);
        }
    }

    /// <summary>Messages that every screen understands.</summary>
    private static CS_MESSAGE[] MessagesForAnyScreen =>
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
        ];

    private static CS_DEFEND_ACK Hit(int damage) => new() { m_iDamage = damage };

    private static T Add<T>()
        where T : Component, new() => new SceneObject(typeof(T).Name).Add<T>();

    private static SceneObject? NoteMessageBox(string? text)
    {
        Reactions.Add($"message: {text}");
        return null;
    }

    /// <summary>The client has given up the old connection, and the next scene connects to the new room.</summary>
    private void AssertGameRoomMoves()
    {
        Assert.Equal(NewGroup, GameRoom.a_iGroupID);
        Assert.Equal(NewMap, GameRoom.a_iMapID);
        Assert.Equal(SOCK_ERROR.SELF, GameRoom.GetSockError());
    }

    private void AssertGameRoomStays()
    {
        Assert.Equal(0, GameRoom.a_iGroupID);
        Assert.Equal(0, GameRoom.a_iMapID);
        Assert.Equal(SOCK_ERROR.NONE, GameRoom.GetSockError());
    }

    private void Receive(params CS_MESSAGE[] messages) => Receive(GameRoom, messages);

    private void Receive(KQ_Session? session, CS_MESSAGE[] messages)
    {
        foreach (var message in messages)
        {
            var packet = new CPacket(new CSession { Host = session });
            packet.Copy(message.ToPacket());
            network.DoSESSION_MSG(packet);
        }
    }

    private sealed class AnyScreen : KQ_UIBase
    {
        public void RequestPlunder() =>
            m_OnPlunderReq = new Callback(Reactions, nameof(Reactions.Add), "start plunder");

        public override SceneObject? MessageBox(
            KQ_MBType eType,
            string? strMSG,
            string?[]? vKEYs,
            Callback?[]?[]? vDelegates = null,
            bool bTimer = false
        ) => NoteMessageBox(strMSG);

        public override void OnCS_LEAVE_ACK(KQ_Session vSession, CS_LEAVE_ACK vRecord) => Reactions.Add("left");

        public override void OnCS_OBJACT_LIST_ACK(KQ_Session vSession, CS_OBJACT_LIST_ACK vRecord) =>
            Reactions.Add("objects");

        public override void OnCS_DEFEND_ACK(KQ_Session vSession, CS_DEFEND_ACK vRecord) =>
            Reactions.Add($"hit {vRecord.m_iDamage}");

        public override void OnCS_MONITEMDROP_ACK(CS_MONITEMDROP_ACK vRecord) => Reactions.Add("drop");

        public override void OnCS_MONSPAWN_ACK(CS_MONSPAWN_ACK vRecord) => Reactions.Add("spawn");

        public override void OnCS_BOSSSPAWN_ACK(CS_BOSSSPAWN_ACK vRecord) => Reactions.Add("boss");

        public override void OnCS_MAINTAIN_ACK(KQ_Session vSession, CS_MAINTAIN_ACK vRecord) =>
            Reactions.Add("maintenance");

        public override void OnCS_GAMEROOMLIST_ACK(KQ_Session vSession, CS_GAMEROOMLIST_ACK vRecord) =>
            Reactions.Add("rooms");

        public override void OnBattleSchedule(int[] vStarts, int[] vDurations) =>
            Reactions.Add($"schedule {vStarts[0]} {vDurations[0]}");

        public override void ResetBattleFieldState(CS_BATTLEFIELDSTATUS_ACK vRecord) => Reactions.Add("battlefield");

        public override void ResetFreeFightState(CS_MELEESTATUS_ACK vRecord) => Reactions.Add("free fight");

        public override void OnConquestStatus(CS_CONQUESTSTATUS_ACK vRecord) => Reactions.Add("conquest");

        public override void RealTimeRaidHostACK(CS_RAIDHOST_ACK vRecord) => Reactions.Add("raid host");

        public override void RealTimeRaidStartACK() => Reactions.Add("start raid");

        public override void ExecMercenary(KQ_MercenaryType eType) => Reactions.Add($"hired {eType}");
    }

    private sealed class RaidRoom : KQ_RealTimeRaidUI
    {
        public override KQ_RealTimeRaidInviteCtrl a_vRealTimeRaidInviteCtrl => Owner.GetOrAdd<Raiders>();
    }

    private sealed class Raiders : KQ_RealTimeRaidInviteCtrl
    {
        public override void OnCS_INVITELIST_ACK(CS_INVITELIST_ACK vMSG) =>
            Reactions.Add("players to invite to the raid");
    }

    private sealed class Town : KQ_SquareUI
    {
        public Town() => IsStarted = true;

        /// <summary>False while the town is still loading.</summary>
        public bool IsStarted
        {
            set => m_bLobbyStarted = value;
        }

        public override SceneObject? MessageBox(
            KQ_MBType eType,
            string? strMSG,
            string?[]? vKEYs,
            Callback?[]?[]? vDelegates = null,
            bool bTimer = false
        ) => NoteMessageBox(strMSG);

        public override void StartInvitedScene(int iMapID) => Reactions.Add($"go to stage {iMapID}");

        public override void OnCompleteScene(int iID) => Reactions.Add($"go to town {iID}");

        public override void OnMercenaryTitleChange(KQ_MercenaryTitleData? vTitle) => Reactions.Add("new title");

        public override void ArenaMatchingResult(CS_PVP_ACK vMSG) => Reactions.Add($"arena match: {vMSG.btResult}");

        public override void CompleteRTDuel_ANSWER_MSG(byte btResult) => Reactions.Add($"duel: {btResult}");
    }

    private sealed class Stage : KQ_PlayUI
    {
        private KQ_StageType type;

        public override KQ_StageType a_eStageType => type;

        public void Start(KQ_StageType newType, bool isRunning = true)
        {
            type = newType;
            a_bGameStarted = isRunning;
            a_vGamePanel = Add<GamePanel>();
        }

        public override void ArenaMatchResult(CS_PVP_ACK vMSG) => Reactions.Add("answer to a rematch");

        public override void MeleeBotAdd(long lUnitID, byte btTeam) => Reactions.Add($"add bot {lUnitID}");

        public override void ShowExitResultWindow(bool bKick) =>
            Reactions.Add(bKick ? "leave the stage" : "unexpected");
    }

    private sealed class GamePanel : KQ_GamePanelCtrl
    {
        public override void DoChangeChannel(int iMapID) => Reactions.Add($"change channel {iMapID}");

        public override void StartKickVote(CS_KICKVOTESTART_ACK vMSG) => Reactions.Add("start vote");

        public override void KickFailMessage(long lTarget) => Reactions.Add("vote failed");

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
        public override void ResetUI() => Reactions.Add("end vote");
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
        public override void OnCS_INVITELIST_ACK(CS_INVITELIST_ACK vMSG) =>
            Reactions.Add($"players to invite to {Owner.Name}");
    }

    private sealed class Chat : KQ_ChatCtrl
    {
        protected override void Initialize() { }

        public override void ResetChannelLabel(int iChannel) => Reactions.Add($"label of channel {iChannel}");

        public override void ChangeChannelDeleteItem() => Reactions.Add("clear chat");

        public override void ChangeChannelNotice(int iChannel) => Reactions.Add($"notice of channel {iChannel}");
    }
}
