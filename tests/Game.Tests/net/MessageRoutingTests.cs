/*
 * Feeds messages of the room server into the network controller and checks which screen, panel or
 * window reacts. A test opens a screen made for the purpose, passes messages to Receive, which
 * packs each one and hands it to DoSESSION_MSG, and then compares the list Reactions with the
 * entries it expects. The screens override methods of the game's own classes and add a line to
 * that list when they are called, so the list shows who was called and in which order. A screen
 * has to be open before the message arrives, and the list has to be cleared between two rounds in
 * one test. Results that no screen reports, such as the room of the next connection, are read from
 * the session or from the shared managers.
 */
using static Orvane.Game.KQ_StageType;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests which screen, panel or window receives a message from the room server. The screens of this class only write
/// down what they are told.
/// </summary>
public sealed class MessageRoutingTests : IDisposable
{
    // Results of a request.
    private const byte Accepted = 0;
    /// <summary>
    /// Replies carry this in btResult. The test of a refused raid uses 3 instead, because its error
    /// text shows the number.
    /// </summary>
    private const byte Refused = 1;

    /// <summary>The player whose invitation was accepted. Without an invitation, the target is 0.</summary>
    private const long Inviter = 7;
    /// <summary>
    /// This is also the default of a long, so a message that leaves out lTargetID counts as one
    /// without an invitation.
    /// </summary>
    private const long Nobody = 0;

    // The town, and a room in which players prepare a raid. All maps from 3 on are stages.
    private const int TownMap = 0;
    private const int RaidRoomMap = 2;
    /// <summary>
    /// This is the lowest map that is a stage. Together with RaidRoomMap = 2 it tests both sides of
    /// the border: with an invitation, 2 loads a part of the town and 3 starts a stage.
    /// </summary>
    private const int StageMap = 3;

    /// <summary>
    /// Expected texts contain the name of the enum value, not of this constant. For Trial, the list
    /// of players therefore reports "players to invite to subjugate".
    /// </summary>
    private const KQ_StageType Adventure = mission;
    private const KQ_StageType Trial = subjugate;

    // The room to which a reply sends the player, and its map.
    private const int NewRoom = 8;
    /// <summary>
    /// It differs from NewRoom and from 0, so a test notices if room and map are swapped or if
    /// neither was set.
    /// </summary>
    private const int NewMap = 9;

    // Rankings of mercenaries.
    private const byte WeeklyRanking = 0;
    private const byte RankingOfCommanders = 3;
    private const byte UnknownRanking = 4;

    /// <summary>Class of the account's second hero.</summary>
    private const byte Saber = 2;

    /// <summary>
    /// ReceiveVoteResult gives this number to the account, so a vote against 5 concerns the player
    /// and a vote against 6 does not.
    /// </summary>
    private const long ThisPlayer = 5;
    private const long OtherPlayer = 6;

    /// <summary>
    /// Field initializers run from top to bottom, so the client exists before the next line asks
    /// the resource manager for its network controller.
    /// </summary>
    private readonly GameClient client = new();
    private readonly KQ_NetworkCtrl network = KQ_ResMGR.a_inst.a_vNetworkCtrl;

    /// <summary>What the screens and their parts were told so far.</summary>
    private static List<string> Reactions => Client.State<List<string>>();

    /// <summary>
    /// The session is looked up at each use, so a check after a message sees the host that the
    /// controller has at that moment.
    /// </summary>
    private KQ_Session GameRoom => network.GetHost(GROUP_TYPE.GAME_ROOM)!;

    private KQ_Session ChatSession => network.GetHost(GROUP_TYPE.CHAT_CHANNEL)!;

    /// <summary>A message has no session if a new connection has replaced the one from which it came.</summary>
    private const KQ_Session? ReplacedSession = null;

    /// <summary>
    /// xUnit creates an instance of this class for each test case and disposes it afterwards, so
    /// each case works with a client of its own.
    /// </summary>
    public void Dispose() => client.Dispose();

    [Fact]
    public void An_invited_player_in_town_goes_to_the_stage_of_the_inviter()
    {
        Open<Town>();

        ReceiveMove(StageMap, Inviter);

        // The comparison covers the whole list, so it would also fail if the town loaded one of
        // its own parts in addition.
        Assert.Equal([$"start stage {StageMap}"], Reactions);
    }

    [Theory]
    [InlineData(TownMap, Nobody)]
    [InlineData(RaidRoomMap, Inviter)] // In this part of the town, players prepare a raid.
    public void A_player_in_town_goes_to_another_part_of_the_town_with_or_without_an_invitation(int map, long inviter)
    {
        Open<Town>();

        ReceiveMove(map, inviter);

        Assert.Equal([$"load part {map} of the town"], Reactions);
    }

    /// <summary>
    /// The message differs from that of the first test only in its target, 0 instead of 7. For a
    /// stage, the invitation alone makes the difference.
    /// </summary>
    [Fact]
    public void Without_an_invitation_a_player_in_town_does_not_go_to_a_stage()
    {
        Open<Town>();

        ReceiveMove(StageMap, Nobody);

        Assert.Empty(Reactions);
    }

    [Fact]
    public void A_town_that_is_still_loading_ignores_an_invitation()
    {
        // The constructor of Town marks it as loaded, so the flag has to be taken back after the
        // town was opened and before the message arrives.
        Open<Town>().IsLoaded = false;

        ReceiveMove(StageMap, Inviter);

        Assert.Empty(Reactions);
    }

    /// <summary>A shared stage without an end has several channels, each with its own players.</summary>
    [Theory]
    [InlineData(freefight)]
    [InlineData(melee)]
    [InlineData(Trial)]
    [InlineData(battlefield)]
    public void A_player_in_a_shared_stage_without_an_end_can_be_moved_to_another_channel(KQ_StageType type)
    {
        OpenStage(type);

        ReceiveMove(NewMap, Nobody);

        // This entry comes from the panel of the stage, not from the stage itself: the move has to
        // be passed on to DoChangeChannel with the map, here 9.
        Assert.Equal([$"change channel {NewMap}"], Reactions);
    }

    /// <summary>Players are alone in an adventure, so it has no channels. Only shared stages have some.</summary>
    [Fact]
    public void A_player_in_an_adventure_cannot_be_moved_to_another_channel()
    {
        // The stage has started and has a panel, as in the test before. Only its type differs, so
        // the type must be what stops the move.
        OpenStage(Adventure);

        ReceiveMove(NewMap, inviter: Nobody);

        Assert.Empty(Reactions);
    }

    [Fact]
    public void A_player_whose_stage_has_not_started_cannot_be_moved_to_another_channel()
    {
        // A battlefield that has started does change the channel, so the empty list below is due
        // to the start flag.
        OpenStage(battlefield, hasStarted: false);

        ReceiveMove(NewMap, Nobody);

        Assert.Empty(Reactions);
    }

    [Fact]
    public void The_server_can_add_a_bot_to_a_free_fight()
    {
        const int bot = 4;
        OpenStage(freefight);

        Receive(new CS_BOTADD_ACK { lUnitID = bot });

        Assert.Equal([$"add bot {bot}"], Reactions);
    }

    [Theory]
    [InlineData(melee)]
    [InlineData(Trial)]
    [InlineData(battlefield)]
    [InlineData(Adventure)]
    public void The_server_cannot_add_a_bot_to_any_other_stage(KQ_StageType type)
    {
        OpenStage(type);

        // The unit keeps the default number 0. If a stage did add the bot, the list would contain
        // "add bot 0".
        Receive(new CS_BOTADD_ACK());

        Assert.Empty(Reactions);
    }

    [Theory]
    [InlineData(Trial)]
    [InlineData(battlefield)]
    public void The_list_of_players_to_invite_is_shown_in_the_player_list_of_the_mode(KQ_StageType type)
    {
        // Players can invite others even before the stage has started.
        OpenStage(type, hasStarted: false);

        Receive(new CS_INVITELIST_ACK());

        // The panel creates the lists of both modes whatever the type of the stage, so this also
        // shows that the message did not go to the list of the other mode.
        Assert.Equal([$"players to invite to {type}"], Reactions);
    }

    [Theory]
    [InlineData(freefight)]
    [InlineData(melee)]
    [InlineData(Adventure)]
    public void Free_fights_melees_and_adventures_show_no_players_to_invite(KQ_StageType type)
    {
        OpenStage(type);

        Receive(new CS_INVITELIST_ACK());

        // Both player lists exist in these stages too. The list of reactions is empty because
        // neither of them got the message, not because there was nobody to get it.
        Assert.Empty(Reactions);
    }

    /// <summary>In other modes, players invite others during the fight, from a list in the stage.</summary>
    [Fact]
    public void The_room_in_which_players_prepare_a_raid_has_its_own_list_of_players_to_invite()
    {
        Open<RaidRoom>();

        Receive(new CS_INVITELIST_ACK());

        // This list of the test writes down that it has got the message.
        Assert.Equal(["players to invite to the raid"], Reactions);
    }

    [Fact]
    public void The_panel_of_a_vote_to_kick_a_player_closes_when_the_result_arrives()
    {
        // The object that carries the vote is fetched first, because its Active property tells
        // below whether the panel is open.
        var votePanel = OpenStage(battlefield).a_vGamePanel!.a_vKickVoteCtrl!.Owner;

        Receive(new CS_KICKVOTESTART_ACK());
        Assert.Equal(["start vote"], Reactions);
        Assert.True(votePanel.Active);

        ReceiveVoteResult(isSuccessful: false, OtherPlayer);
        // The list still begins with "start vote", so this looks for one entry instead of
        // comparing everything.
        Assert.Contains("end vote", Reactions);
        Assert.False(votePanel.Active);
    }

    [Fact]
    public void A_player_who_was_voted_out_leaves_the_stage()
    {
        OpenStage(battlefield);

        ReceiveVoteResult(isSuccessful: true, ThisPlayer);

        // The order counts: the vote has to end before the stage shows its exit window. The second
        // entry also proves that the window was told about the kick, since it would otherwise read
        // "unexpected".
        Assert.Equal(["end vote", "leave the stage"], Reactions);

        // The game remembers the reason, and tells it to the player in town.
        Assert.True(KQ_ResMGR.a_inst.a_bKickState);
    }

    [Fact]
    public void A_player_stays_in_the_stage_if_somebody_else_was_voted_out()
    {
        OpenStage(battlefield);

        // The vote succeeds, but its target is 6 while the account has the number 5. Success alone
        // must not remove the player.
        ReceiveVoteResult(isSuccessful: true, OtherPlayer);

        Assert.Equal(["end vote"], Reactions);
        Assert.False(KQ_ResMGR.a_inst.a_bKickState);
    }

    [Fact]
    public void A_player_stays_in_the_stage_if_the_vote_against_them_fails()
    {
        OpenStage(battlefield);

        // Here the target is the player but the vote fails, the reverse of the test before. Both
        // conditions have to hold before a player leaves.
        ReceiveVoteResult(isSuccessful: false, ThisPlayer);

        Assert.Equal(["end vote", "vote failed"], Reactions);
        Assert.False(KQ_ResMGR.a_inst.a_bKickState);
    }

    [Fact]
    public void If_an_opponent_was_found_the_player_goes_to_the_room_of_the_arena_match()
    {
        Open<Town>();
        // Gives the room a connection, so that the last check can tell whether the reply ended it.
        GameRoom.InitConnect();

        Receive(
            new CS_PVP_ACK
            {
                btResult = Accepted,
                nGroup = NewRoom,
                nMapID = NewMap,
            }
        );

        // The screen is told the result as well, so the reply has two effects: this entry and the
        // new target of the session.
        Assert.Equal([$"arena match: {Accepted}"], Reactions);
        AssertNextSceneConnectsTo(NewRoom, NewMap);
    }

    [Fact]
    public void Without_an_opponent_for_an_arena_match_the_player_stays_in_the_same_room()
    {
        Open<Town>();
        GameRoom.InitConnect();

        // A refusal also contains a room, but it does not count.
        Receive(
            new CS_PVP_ACK
            {
                btResult = Refused,
                nGroup = NewRoom,
                nMapID = NewMap,
            }
        );

        Assert.Equal([$"arena match: {Refused}"], Reactions);
        // The reply named room 8 and map 9, but the session must still have 0 for both, and its
        // connection must not have been ended.
        AssertPlayerStaysInSameRoom();
    }

    [Fact]
    public void If_a_duel_was_accepted_the_player_goes_to_its_room()
    {
        Open<Town>();
        GameRoom.InitConnect();

        Receive(
            new CS_RTDUEL_ANSWER_ACK
            {
                btResult = Accepted,
                nGroup = NewRoom,
                nMapID = NewMap,
            }
        );

        // The town gets the result of a duel in either case, "duel: 0" here and "duel: 1" after a
        // refusal. Only the change of room depends on it.
        Assert.Equal([$"duel: {Accepted}"], Reactions);
        AssertNextSceneConnectsTo(NewRoom, NewMap);
    }

    [Fact]
    public void If_a_duel_was_refused_the_player_stays_in_the_same_room()
    {
        Open<Town>();
        GameRoom.InitConnect();

        Receive(
            new CS_RTDUEL_ANSWER_ACK
            {
                btResult = Refused,
                nGroup = NewRoom,
                nMapID = NewMap,
            }
        );

        Assert.Equal([$"duel: {Refused}"], Reactions);
        AssertPlayerStaysInSameRoom();
    }

    /// <summary>In town, the same message is the answer to a search for an opponent.</summary>
    [Fact]
    public void After_an_arena_match_the_stage_is_told_whether_the_opponent_wants_a_rematch()
    {
        // Prepare is not called, so the stage has the default type and was given no panel. The
        // answer goes to the stage itself and needs neither.
        Open<Stage>();

        Receive(new CS_PVP_ACK { btResult = Refused });

        Assert.Equal(["answer to a rematch"], Reactions);
    }

    [Fact]
    public void The_notice_about_a_new_chat_channel_appears_after_the_old_messages_were_deleted()
    {
        const int newChannel = 7;
        // The chat has to be attached to the town before the message arrives, since the chat is
        // the part that writes down the three steps.
        Open<Town>().a_vChattingCTRL = Add<Chat>();

        // The group type turns this into a change of the chat channel, with the channel in nGroup.
        // ReceiveMove leaves the type at its default and uses nMapID. The message still arrives
        // through the session of the game room.
        Receive(new CS_CHANGEGROUP_ACK { eType = GROUP_TYPE.CHAT_CHANNEL, nGroup = newChannel });

        // An earlier notice would be deleted together with the old messages.
        Assert.Equal(
            [$"label of channel {newChannel}", "delete messages", $"notice of channel {newChannel}"],
            Reactions
        );
    }

    /// <summary>A chat has no units or other objects that could be hit.</summary>
    [Fact]
    public void Only_the_session_of_the_game_room_can_report_hits_objects_and_players_who_leave()
    {
        // The damages 1, 2 and 3 tell the hits apart. The last message carries two of them, so
        // four messages lead to five entries.
        CS_MESSAGE[] messages =
        [
            new CS_LEAVE_ACK(),
            new CS_OBJACT_LIST_ACK(),
            Hit(damage: 1),
            new CS_DEFENDLIST_ACK { lstDefend = [Hit(damage: 2), Hit(damage: 3)] },
        ];
        Open<AnyScreen>();

        Receive(ChatSession, messages);
        Receive(ReplacedSession, messages);
        // One check covers both sessions, because neither of them may add anything.
        Assert.Empty(Reactions);

        Receive(GameRoom, messages);
        Assert.Equal(["left", "objects", "hit 1", "hit 2", "hit 3"], Reactions);
    }

    [Fact]
    public void Game_room_and_chat_can_report_drops_bosses_and_schedules_but_a_replaced_session_cannot()
    {
        (CS_MESSAGE Message, string Reaction)[] reports =
        [
            (new CS_MONITEMDROP_ACK(), "drop"),
            (new CS_MONSPAWN_ACK(), "spawn"),
            (new CS_BOSSSPAWN_ACK(), "boss"),
            (new CS_MAINTAIN_ACK(), "maintenance"),
            (new CS_GAMEROOMLIST_ACK(), "rooms"),
            (new CS_BATTLESCHEDULE_ACK { iStart = [4], iDuration = [5] }, "schedule from 4 for 5"),
            (new CS_BATTLEFIELDSTATUS_ACK(), "battlefield"),
            (new CS_MELEESTATUS_ACK(), "free fight"),
            (new CS_CONQUESTSTATUS_ACK(), "conquest"),
        ];
        // Messages and expected entries come from the same pairs, so both arrays keep the same
        // order. A new report needs just one more pair.
        CS_MESSAGE[] messages = [.. reports.Select(report => report.Message)];
        string[] expectedReactions = [.. reports.Select(report => report.Reaction)];
        Open<AnyScreen>();

        Receive(ReplacedSession, messages);
        Assert.Empty(Reactions);

        Receive(GameRoom, messages);
        Assert.Equal(expectedReactions, Reactions);

        // Without this, the entries of the game room would still be there, and the nine of the
        // chat would come on top of them.
        Reactions.Clear();
        Receive(ChatSession, messages);
        Assert.Equal(expectedReactions, Reactions);
    }

    /// <summary>Most other messages are ignored if a new session has replaced the one from which they came.</summary>
    [Fact]
    public void Every_session_can_report_the_host_of_a_raid_and_a_hired_mercenary()
    {
        const byte guildMercenary = 2;
        Open<AnyScreen>();

        // The cast gives the list a type that allows null, which stands for a session that was
        // replaced.
        foreach (var session in (KQ_Session?[])[GameRoom, ChatSession, ReplacedSession])
        {
            // Each round starts empty, so the two entries below must come from the session of this
            // round.
            Reactions.Clear();
            Receive(session, [new CS_RAIDHOST_ACK(), new CS_MERCENARY_ACK { btType = guildMercenary }]);
            Assert.Equal(["raid host", "hired Guild"], Reactions);
        }
    }

    [Fact]
    public void Messages_for_a_town_a_stage_or_the_chat_are_ignored_on_other_screens()
    {
        // This screen derives straight from the common base class. It is neither a town nor a
        // stage and has no chat, so these messages find nobody to handle them.
        Open<AnyScreen>();

        Receive(
            new CS_RTDUEL_INVITE_ACK(),
            new CS_KICKVOTESTART_ACK(),
            new CS_KICKVOTE_ACK(),
            new CS_PVP_ACK { btResult = Refused },
            new CS_INVITELIST_ACK(),
            new CS_BOTADD_ACK(),
            new CS_CHAT_ACK()
        );

        Assert.Empty(Reactions);
    }

    [Fact]
    public void Messages_that_the_server_should_never_send_are_ignored()
    {
        Open<AnyScreen>();

        // Ignoring a message also means that no exception leaves DoSESSION_MSG, since that would
        // fail the test before the check.
        Receive(new CS_HEARTBEAT_ACK(), new CS_LEAVE_REQ());

        Assert.Empty(Reactions);
    }

    [Fact]
    public void An_advertisement_is_shown_on_any_screen()
    {
        Open<AnyScreen>();

        Receive(new CS_ADVERTISEMENT_ACK { strAD = "notice" });

        // All screens show the advertisements in this list.
        Assert.Equal(["notice"], KQ_ChattingMGR.a_inst.a_vBMInfoLog);
    }

    [Fact]
    public void If_the_server_accepts_a_raid_the_player_goes_to_its_room()
    {
        Open<AnyScreen>();
        GameRoom.InitConnect();

        Receive(
            new CS_RAIDSTART_ACK
            {
                btResult = Accepted,
                nGroup = NewRoom,
                nMapID = NewMap,
            }
        );

        Assert.Equal(["start raid"], Reactions);
        AssertNextSceneConnectsTo(NewRoom, NewMap);
    }

    [Fact]
    public void If_the_server_refuses_a_raid_an_error_appears_and_the_player_stays_in_the_same_room()
    {
        // A number other than 0 and 1 shows that the text contains the number from the reply:
        // "Something went wrong. (Error 3)". NoteMessageBox puts "message: " in front of it.
        const byte anyError = 3;
        Open<AnyScreen>();
        GameRoom.InitConnect();

        Receive(
            new CS_RAIDSTART_ACK
            {
                btResult = anyError,
                nGroup = NewRoom,
                nMapID = NewMap,
            }
        );

        Assert.Equal([$"message: Something went wrong. (Error {anyError})"], Reactions);
        AssertPlayerStaysInSameRoom();
    }

    /// <summary>In a plunder, guilds attack each other. Each plunder has a room of its own.</summary>
    [Fact]
    public void If_the_server_accepts_a_plunder_the_player_goes_to_its_room()
    {
        // Leaves a callback with the screen that writes "start plunder". The reply can start the
        // plunder only through this callback, so the request has to come first.
        Open<AnyScreen>().RequestPlunder();

        // Create a connection to the old room, which the next scene will replace.
        GameRoom.InitConnect();

        Receive(
            new CS_PLUNDER_ACK
            {
                btResult = Accepted,
                nGroup = NewRoom,
                nMapID = NewMap,
            }
        );

        Assert.Equal(["start plunder"], Reactions);
        AssertNextSceneConnectsTo(NewRoom, NewMap);
    }

    [Fact]
    public void If_the_server_refuses_a_plunder_the_player_stays_in_the_same_room()
    {
        Open<AnyScreen>().RequestPlunder();

        Receive(
            new CS_PLUNDER_ACK
            {
                btResult = Refused,
                nGroup = NewRoom,
                nMapID = NewMap,
            }
        );

        // The callback was waiting and would have written "start plunder" if the refusal had run
        // it.
        Assert.Empty(Reactions);
        AssertPlayerStaysInSameRoom();
    }

    [Fact]
    public void Only_the_first_reply_to_a_request_for_a_plunder_counts()
    {
        var screen = Open<AnyScreen>();

        // A plunder that was accepted twice starts once.
        screen.RequestPlunder();
        // The first reply uses up the waiting callback, so the second one finds nothing to run and
        // the list has one entry instead of two.
        Receive(new CS_PLUNDER_ACK { btResult = Accepted }, new CS_PLUNDER_ACK { btResult = Accepted });
        Assert.Equal(["start plunder"], Reactions);

        // A plunder that was refused at first does not start.
        Reactions.Clear();
        // A new request is needed, because the callback of the last one is gone. Otherwise the
        // empty list below would prove nothing.
        screen.RequestPlunder();
        Receive(new CS_PLUNDER_ACK { btResult = Refused }, new CS_PLUNDER_ACK { btResult = Accepted });
        Assert.Empty(Reactions);
    }

    /// <summary>Invitations of other players have nothing to do with the channel that this player has chosen.</summary>
    [Fact]
    public void If_a_new_channel_is_refused_an_error_appears_and_invitations_stay_open()
    {
        var town = Open<Town>();
        town.a_vInviteMessage.Add(new SceneObject("invitation"));

        // The target is left at 0, so the refusal concerns a channel that the player chose. The
        // same refusal with a target concerns an invitation and has another text.
        Receive(new CS_CHANGEGROUP_ACK { btResult = Refused, nGroup = NewRoom });

        Assert.Equal(["message: You can't enter that channel. Please choose another."], Reactions);
        Assert.Single(town.a_vInviteMessage);
        AssertPlayerStaysInSameRoom();
    }

    [Fact]
    public void If_a_player_cannot_follow_an_invitation_an_error_appears_and_all_invitations_are_closed()
    {
        var town = Open<Town>();
        town.a_vInviteMessage.Add(new SceneObject("invitation"));

        Receive(
            new CS_CHANGEGROUP_ACK
            {
                btResult = Refused,
                lTargetID = Inviter,
                nGroup = NewRoom,
            }
        );

        // The target 7 in the reply selects this text, and it also makes the town close its
        // invitations.
        Assert.Equal(["message: You can't join that player right now."], Reactions);
        Assert.Empty(town.a_vInviteMessage);
        AssertPlayerStaysInSameRoom();
    }

    [Fact]
    public void New_mercenary_ranks_replace_the_titles_of_a_hero()
    {
        // The test keeps this list and looks at it again after the message, so the game has to
        // change its contents, not put another list in its place.
        var titles = GetTitlesOfSaber();
        var oldTitle = new KQ_MercenaryTitleData();
        titles.Add(oldTitle);
        Open<Town>();

        // The hero has a rank in two rankings, and gets a title for each.
        Receive(
            new CS_MERCENARYRANK_ACK
            {
                btClass = [Saber, Saber],
                btType = [WeeklyRanking, RankingOfCommanders],
                iRank = [1, 3],
            }
        );

        // The old title and two new ones would make three. A count of two, together with the next
        // line, shows that the old one was removed.
        Assert.Equal(2, titles.Count);
        Assert.DoesNotContain(oldTitle, titles);

        // The town updates the title over the hero. Before the first ranks arrive, it shows none.
        Assert.Equal(["new title"], Reactions);
        Assert.True(KQ_ResMGR.a_inst.a_bTitleSET);
    }

    /// <summary>
    /// There are two kinds of titles, each with eight grades. The first rank brings grade 8, the second one grade 7,
    /// and so on.
    /// </summary>
    [Theory]
    [InlineData(WeeklyRanking, 1, KQ_MercenaryKindType.Selection, KQ_MercenaryGradeType.Selection_8)]
    [InlineData(RankingOfCommanders, 3, KQ_MercenaryKindType.Command, KQ_MercenaryGradeType.Command_6)]
    [InlineData(UnknownRanking, 1, KQ_MercenaryKindType.None, KQ_MercenaryGradeType.None)]
    public void A_mercenary_title_depends_on_the_ranking_and_the_rank(
        byte ranking,
        int rank,
        KQ_MercenaryKindType expectedKind,
        KQ_MercenaryGradeType expectedGrade
    )
    {
        var titles = GetTitlesOfSaber();

        // The grade is 9 minus the rank: rank 1 gives 9 - 1 = 8, and rank 3 gives 9 - 3 = 6.
        ReceiveRankOfSaber(ranking, rank);

        // This holds for the unknown ranking as well. The hero still gets a title, but its kind
        // and grade are None.
        var title = Assert.Single(titles);
        Assert.Equal(expectedKind, title.a_eKindType);
        Assert.Equal(expectedGrade, title.a_eGradeType);
        // Only the weekly ranking sets this flag. The ranking of commanders and the unknown one
        // leave it false.
        Assert.Equal(ranking == WeeklyRanking, title.a_bWeek);
    }

    [Fact]
    public void Mercenary_ranks_of_other_heroes_and_incomplete_ones_bring_a_hero_no_title()
    {
        // Classes count from 1, so no hero belongs to class 0. The rank in this column must be
        // skipped without harm to the columns after it.
        const byte unknownClass = 0;
        const byte burster = 1;
        var titles = GetTitlesOfSaber();

        // Each column is a rank of a hero. In that of the saber, the type and the rank are missing.
        Receive(
            new CS_MERCENARYRANK_ACK
            {
                btClass = [unknownClass, burster, Saber],
                btType = [0, 0],
                iRank = [1, 1],
            }
        );

        // The column of the burster is complete, so this also shows that a rank goes to the hero
        // of its own class and not to the saber.
        Assert.Empty(titles);
    }

    /// <summary>Loads the tables, which the hero needs, and returns the hero's mercenary titles.</summary>
    private static List<KQ_MercenaryTitleData> GetTitlesOfSaber()
    {
        // The tables have to be loaded before the next line asks for the hero.
        TestTables.Load();
        // Classes count from 1 but heroes from 0, so Saber = 2 leads to the hero at index 1.
        return KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.GetCharacterDB(Saber - 1)!.a_vMercenaryTitleDatas;
    }

    /// <summary>
    /// The three lists describe one rank by position, so each of them needs exactly one entry here.
    /// </summary>
    private void ReceiveRankOfSaber(byte ranking, int rank) =>
        Receive(
            new CS_MERCENARYRANK_ACK
            {
                btClass = [Saber],
                btType = [ranking],
                iRank = [rank],
            }
        );

    private static CS_DEFEND_ACK Hit(int damage) => new() { m_iDamage = damage };

    /// <summary>
    /// Adding the component to a new object is enough to make it the screen that gets the messages.
    /// Tests send theirs right afterwards.
    /// </summary>
    private static T Open<T>()
        where T : KQ_UIBase, new() => Add<T>();

    /// <summary>
    /// The type cannot be passed to a constructor, because Open creates the stage without
    /// arguments. Prepare hands it over afterwards, before the first message.
    /// </summary>
    private static Stage OpenStage(KQ_StageType type, bool hasStarted = true)
    {
        var stage = Open<Stage>();
        stage.Prepare(type, hasStarted);
        return stage;
    }

    private static T Add<T>()
        where T : Component, new() => new SceneObject(typeof(T).Name).Add<T>();

    /// <summary>
    /// Town and AnyScreen have different base classes, so they share this method instead of an
    /// override. It returns null because no window is created.
    /// </summary>
    private static SceneObject? NoteMessageBox(string? text)
    {
        Reactions.Add($"message: {text}");
        return null;
    }

    /// <summary>Also checks that the end of the old connection will not count as a failure.</summary>
    private void AssertNextSceneConnectsTo(int room, int map)
    {
        Assert.Equal(room, GameRoom.a_iGroupID);
        Assert.Equal(map, GameRoom.a_iMapID);
        Assert.Equal(SOCK_ERROR.SELF, GameRoom.GetSockError());
    }

    /// <summary>
    /// In these tests, nothing but an accepted reply sets a room and a map. The value 0 therefore
    /// means that the reply left the session alone.
    /// </summary>
    private void AssertPlayerStaysInSameRoom()
    {
        Assert.Equal(0, GameRoom.a_iGroupID);
        Assert.Equal(0, GameRoom.a_iMapID);
        Assert.Equal(SOCK_ERROR.NONE, GameRoom.GetSockError());
    }

    /// <summary>Receives a message that sends the player to another map.</summary>
    private void ReceiveMove(int map, long inviter) =>
        Receive(new CS_CHANGEGROUP_ACK { nMapID = map, lTargetID = inviter });

    /// <summary>Receives the result of a vote to kick a player.</summary>
    private void ReceiveVoteResult(bool isSuccessful, long player)
    {
        // The account needs its number before the message arrives, because the target of the vote
        // is compared with it at that moment.
        KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.a_lSerialNO = ThisPlayer;
        Receive(new CS_KICKVOTE_ACK { bAgree = isSuccessful, lTarget = player });
    }

    private void Receive(params CS_MESSAGE[] messages) => Receive(GameRoom, messages);

    /// <summary>
    /// Takes null as a session, which the tests use for a connection that was replaced. The
    /// messages are handled one after the other, in the order of the array.
    /// </summary>
    private void Receive(KQ_Session? session, CS_MESSAGE[] messages)
    {
        foreach (var message in messages)
        {
            // The host of the packet's session tells the controller where the message came from.
            // Each message gets a packet of its own.
            var packet = new CPacket(new CSession { Host = session });
            // The controller sees the packet and not the message object, so a field reaches the
            // screens only if ToPacket writes it.
            packet.Copy(message.ToPacket());
            // The message is handled within this call, so tests can check the reactions straight
            // away without waiting.
            network.DoSESSION_MSG(packet);
        }
    }

    private sealed class AnyScreen : KQ_UIBase
    {
        /// <summary>
        /// The callback names the method and its argument, and running it adds the entry. It holds
        /// the list itself, so it still works after a test has cleared the list.
        /// </summary>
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

        /// <summary>
        /// Serves single hits as well as those from a list of hits, which arrive here one by one.
        /// The damage tells them apart.
        /// </summary>
        public override void OnCS_DEFEND_ACK(KQ_Session vSession, CS_DEFEND_ACK vRecord) =>
            Reactions.Add($"hit {vRecord.m_iDamage}");

        public override void OnCS_MONITEMDROP_ACK(CS_MONITEMDROP_ACK vRecord) => Reactions.Add("drop");

        public override void OnCS_MONSPAWN_ACK(CS_MONSPAWN_ACK vRecord) => Reactions.Add("spawn");

        public override void OnCS_BOSSSPAWN_ACK(CS_BOSSSPAWN_ACK vRecord) => Reactions.Add("boss");

        public override void OnCS_MAINTAIN_ACK(KQ_Session vSession, CS_MAINTAIN_ACK vRecord) =>
            Reactions.Add("maintenance");

        public override void OnCS_GAMEROOMLIST_ACK(KQ_Session vSession, CS_GAMEROOMLIST_ACK vRecord) =>
            Reactions.Add("rooms");

        /// <summary>
        /// Reads the first entry of both arrays, so a message for this screen needs at least one
        /// start and one duration. Empty arrays would throw an exception.
        /// </summary>
        public override void OnBattleSchedule(int[] vStarts, int[] vDurations) =>
            Reactions.Add($"schedule from {vStarts[0]} for {vDurations[0]}");

        public override void ResetBattleFieldState(CS_BATTLEFIELDSTATUS_ACK vRecord) => Reactions.Add("battlefield");

        public override void ResetFreeFightState(CS_MELEESTATUS_ACK vRecord) => Reactions.Add("free fight");

        public override void OnConquestStatus(CS_CONQUESTSTATUS_ACK vRecord) => Reactions.Add("conquest");

        public override void RealTimeRaidHostACK(CS_RAIDHOST_ACK vRecord) => Reactions.Add("raid host");

        public override void RealTimeRaidStartACK() => Reactions.Add("start raid");

        /// <summary>
        /// Writes the name of the enum value, so the type 2 in the message has to arrive as Guild.
        /// </summary>
        public override void ExecMercenary(KQ_MercenaryType eType) => Reactions.Add($"hired {eType}");
    }

    private sealed class RaidRoom : KQ_RealTimeRaidUI
    {
        /// <summary>
        /// Puts a list that only takes notes in the place of the game's own one, on the same object
        /// as the room.
        /// </summary>
        public override KQ_RealTimeRaidInviteCtrl a_vRealTimeRaidInviteCtrl => Owner.GetOrAdd<Raiders>();
    }

    private sealed class Raiders : KQ_RealTimeRaidInviteCtrl
    {
        public override void OnCS_INVITELIST_ACK(CS_INVITELIST_ACK vMSG) =>
            Reactions.Add("players to invite to the raid");
    }

    private sealed class Town : KQ_SquareUI
    {
        /// <summary>
        /// Tests begin with a town that has finished loading, since a town that is still loading
        /// ignores invitations.
        /// </summary>
        public Town() => IsLoaded = true;

        public bool IsLoaded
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

        /// <summary>
        /// Stages and parts of the town start through two different methods. The different texts
        /// show which of them was chosen.
        /// </summary>
        public override void StartInvitedScene(int iMapID) => Reactions.Add($"start stage {iMapID}");

        public override void OnCompleteScene(int iID) => Reactions.Add($"load part {iID} of the town");

        /// <summary>
        /// Does not write down the title, which can be null. The tests read the titles from the
        /// account instead.
        /// </summary>
        public override void OnMercenaryTitleChange(KQ_MercenaryTitleData? vTitle) => Reactions.Add("new title");

        public override void ArenaMatchingResult(CS_PVP_ACK vMSG) => Reactions.Add($"arena match: {vMSG.btResult}");

        public override void CompleteRTDuel_ANSWER_MSG(byte btResult) => Reactions.Add($"duel: {btResult}");
    }

    private sealed class Stage : KQ_PlayUI
    {
        private KQ_StageType type;

        /// <summary>
        /// Answers with the type that the test has chosen, so one class can play the part of each
        /// mode.
        /// </summary>
        public override KQ_StageType a_eStageType => type;

        public void Prepare(KQ_StageType newType, bool hasStarted)
        {
            // Type and start flag are set before the panel is created, so code that reads them
            // during its creation already sees the final values.
            type = newType;
            a_bGameStarted = hasStarted;
            a_vGamePanel = Add<GamePanel>();
        }

        public override void ArenaMatchResult(CS_PVP_ACK vMSG) => Reactions.Add("answer to a rematch");

        public override void MeleeBotAdd(long lUnitID, byte btTeam) => Reactions.Add($"add bot {lUnitID}");

        /// <summary>
        /// A call without a kick gets a text that no test expects, so it makes the comparison fail.
        /// </summary>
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
            // The base class goes first, so its own setup cannot overwrite the parts that are
            // assigned below.
            base.OnCreate();
            m_vKickVoteCtrl = Add<Vote>();
            // Each list gets an object named after its mode, because Guests reports the name of
            // its owner. On a shared object, the two modes could not be told apart.
            m_vBattlefieldPlayerListCtrl = new SceneObject($"{battlefield}").Add<Teams>();
            m_vSubjugatePlayerListCtrl = new SceneObject($"{subjugate}").Add<Players>();
        }
    }

    private sealed class Vote : KQ_KickVoteCtrl
    {
        /// <summary>
        /// The entry marks the end of a vote. After the start of one, the list contains only "start
        /// vote", so a reset at that point would be noticed.
        /// </summary>
        public override void ResetUI() => Reactions.Add("end vote");
    }

    private sealed class Players : FieldPlayerList
    {
        /// <summary>
        /// The guests sit on the same object as this list, which is how they get the name of the
        /// mode, here "subjugate".
        /// </summary>
        public override KQ_InvitePlayerListCtrl a_vInvitePlayerListCtrl => Owner.GetOrAdd<Guests>();
    }

    private sealed class Teams : KQ_BattlefieldPlayerListCtrl
    {
        /// <summary>
        /// The same override as in Players, repeated because the two lists have different base
        /// classes.
        /// </summary>
        public override KQ_InvitePlayerListCtrl a_vInvitePlayerListCtrl => Owner.GetOrAdd<Guests>();
    }

    private sealed class Guests : KQ_InvitePlayerListCtrl
    {
        public override void OnCS_INVITELIST_ACK(CS_INVITELIST_ACK vMSG) =>
            Reactions.Add($"players to invite to {Owner.Name}");
    }

    private sealed class Chat : KQ_ChatCtrl
    {
        /// <summary>
        /// Replaces the setup of the base class with nothing. The test needs only the three methods
        /// below, which write down the order of the steps.
        /// </summary>
        protected override void Initialize() { }

        public override void ResetChannelLabel(int iChannel) => Reactions.Add($"label of channel {iChannel}");

        public override void ChangeChannelDeleteItem() => Reactions.Add("delete messages");

        public override void ChangeChannelNotice(int iChannel) => Reactions.Add($"notice of channel {iChannel}");
    }
}
