using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the guild hall. Players without a guild look for one there or create their own, and members manage theirs.
/// Most tests use the guilds of the residents, who are simulated players.
/// </summary>
public sealed class GuildScenarios
{
    private const string Hall = KQ_Constant.m_strSceneGuild;
    private const string HelpPage = "popup_inapp_webview";
    private const string OK = "text_key_ui_ok";
    private const int PriceOfGuild = 10_000;

    private static ServiceSetup WithResidents => new() { Residents = true };

    [Fact]
    public void The_guild_hall_explains_guilds_only_on_the_first_visit()
    {
        using var scenario = new Scenario(setup: WithResidents);
        var ada = scenario.StartInTown("Ada", level: 20);

        ada.TapSideButton("guild");
        ada.WaitForScene(Hall).WaitForText("Up to twenty players");
        Assert.NotNull(ada.Find(HelpPage));

        // Close the help page, go back to town, and come again.
        ada.WaitUntilIdle().PressEscape();
        ada.WaitUntilIdle().PressEscape();
        ada.ArriveInTown().TapSideButton("guild");
        ada.WaitForScene(Hall).WaitForText("Dawn Patrol");
        Assert.Null(ada.WaitUntilIdle().Find(HelpPage));
    }

    [Fact]
    public void Players_can_find_a_guild_by_its_name_look_at_its_members_and_join_it()
    {
        using var scenario = new Scenario(setup: WithResidents);
        var ada = EnterHall(scenario);
        SearchForUnknownGuild(ada);

        // This guild exists. The list shows no other one.
        SearchFor(ada, "old oak inn");
        ada.WaitFor(() => !ada.Shows("Dawn Patrol"));

        // One of the members has level 4, and the whole guild has been away for nine days.
        ada.WaitUntilIdle().TapInRow("Old Oak Inn", "details");
        ada.WaitForText("Lv. 4");
        ada.WaitForText("9d ago");
        CloseDetails(ada);

        // Join the guild as its sixth member. In town, its name is above the hero.
        ada.WaitUntilIdle().TapInRow("Old Oak Inn", "join");
        ada.WaitForText("6 / 20");
        ada.WaitFor(() => ada.IsConnectedTo(GROUP_TYPE.CHAT_GUILD) && ada.ChatContains("Ada has joined the guild."));
        ReturnToTown(ada);
        ada.WaitForText("<Old Oak Inn>");
        ada.Picture("town");
    }

    [Fact]
    public void Guild_members_can_visit_all_tabs_of_the_guild_hall_and_open_the_chat_there()
    {
        using var scenario = new Scenario(setup: WithResidents);
        var ada = EnterHall(scenario, "Ada", "Old Oak Inn");

        // The tab with the members has a second page, which shows their results in the plunder.
        ada.Tap("nextCategory");
        ada.WaitForText("Plunder");

        // The guild war is about territories such as this one.
        ada.Tap("warTab");
        ada.WaitForText("Snows of Valour");

        // Iron Crown is the best guild.
        ada.WaitUntilIdle().Tap("rankingTab");
        ada.WaitForText("Iron Crown");
        ada.WaitUntilIdle().Picture("ranking");

        // A member has written this on the board.
        ada.Tap("boardTab");
        ada.WaitForText("Gone travelling");

        // Y opens the chat, and Escape closes it.
        ada.WaitUntilIdle().Press(Key.Y);
        ada.WaitFor(() => ada.Find("popup_chat") != null);
        ada.WaitUntilIdle().PressEscape();
        ada.WaitFor(() => ada.Find("popup_chat") == null);
    }

    [Fact]
    public void A_beginner_is_told_which_stage_unlocks_joining_and_creating_a_guild()
    {
        using var scenario = new Scenario(setup: WithResidents);

        // Beginners have no button for the guild hall in town yet.
        var ada = scenario
            .StartInTown("Ada", level: 2, prepare: (_, ledger) => ledger.TopUp(KQ_ResourceType.gold, PriceOfGuild))
            .SkipGuildHelp()
            .GoTo(Hall)
            .WaitUntilIdle();

        ada.TapInRow("Old Oak Inn", "join");
        ada.WaitForText("Clear Wolf Hollow to join a guild.");
        ada.WaitUntilIdle().PressEscape();

        // To create a guild, the hero must have cleared a later stage.
        OpenFormForNewGuild(ada, "Newcomers");
        ada.Tap("found");
        ada.WaitForText("Clear The Ogre's Ring to create a guild.");
    }

    /// <summary>One of the resident guilds invites everybody who is new.</summary>
    [Fact]
    public void Resident_guilds_invite_and_greet_Korean_players_in_Korean()
    {
        using var scenario = new Scenario(setup: WithResidents);
        var ada = EnterHall(scenario);
        Localization.Language = "한국어";

        // The description of the guild welcomes new players.
        ada.TapInRow("Dawn Patrol", "details");
        ada.WaitForText("오르베인은 처음인가요? 우리도 그랬어요.\n누구나 환영하고, 무엇이든 물어봐도 됩니다.");
        ada.WaitUntilIdle().Picture("greeting");
        ada.PressEscape();

        // Accept the invitation, which makes Ada the seventh member, and read the first post on the board.
        ada.WaitUntilIdle().TapInRow("Dawn Patrol", "accept");
        ada.WaitForText("7 / 20");
        ada.WaitUntilIdle().Tap("boardTab");
        ada.WaitForText("먼저 읽어 주세요");
        ada.WaitUntilIdle().Picture("greeting_board");
    }

    /// <summary>
    /// Some guilds only accept players who ask first. A guild can also require a level. The members of these guilds are
    /// simulated, and answer after half a minute.
    /// </summary>
    [Fact]
    public void A_join_request_needs_the_guilds_level_and_can_be_cancelled_before_it_is_accepted()
    {
        using var scenario = new Scenario(setup: WithResidents);
        var ada = EnterHall(scenario);

        // Ada has level 20, which is too low for the first guild.
        ada.TapInRow("Stormwatch", "ask");
        ada.WaitForText("Stormwatch only accepts heroes of level 40 or higher.");
        ada.PressEscape();

        // She can ask the second one. Then she cancels her request.
        ada.WaitUntilIdle().TapInRow("Ember Pact", "ask");
        ada.WaitForText("You've asked to join Ember Pact.");
        CancelOnlyRequest(ada);

        // She asks again, and the guild accepts her. Its name appears above her hero in town.
        ada.WaitUntilIdle().TapInRow("Ember Pact", "ask");
        ada.WaitUntilIdle().GoTo(KQ_Constant.m_strSceneTown).ArriveInTown();
        scenario.AdvanceClock(TimeSpan.FromSeconds(30));
        ada.WaitForText("<Ember Pact>");
        ada.WaitFor(() => ada.IsConnectedTo(GROUP_TYPE.CHAT_GUILD));
    }

    [Fact]
    public void A_guild_that_the_player_has_asked_to_join_leaves_the_list()
    {
        using var scenario = new Scenario(setup: WithResidents);
        var ada = EnterHall(scenario);

        // After this search, the list shows only Ember Pact.
        SearchFor(ada, "ember pact");
        ada.WaitFor(() => !ada.Shows("Dawn Patrol"));
        ada.WaitUntilIdle().Tap("ask");

        ada.WaitForText("No guilds to show.");
        Assert.False(ada.IsInGuild);
    }

    /// <summary>
    /// After the first click, the next guild moves up. Then its button "Join" is where the player has just clicked.
    /// </summary>
    [Fact]
    public void A_double_click_that_refuses_an_invitation_does_not_join_the_next_guild()
    {
        const string InvitingGuild = "Dawn Patrol";
        using var scenario = new Scenario(setup: WithResidents);
        var ada = EnterHall(scenario);
        ada.RequireReactionTime();

        // The invitation is in the first row of the list.
        var row = ada.ScrollToRow(InvitingGuild);
        Assert.Equal("0", row.Name);
        var refuseButton = row.FindDescendant("refuse")!.Get<Widget>()!;
        var position = refuseButton.ScreenBounds.Centre;

        DoubleClick(ada, position);
        Assert.False(ada.Shows(InvitingGuild));
        Assert.False(ada.IsInGuild);

        // A later click at the same position joins the next guild. Ada is its sixth member.
        ada.TapAt(position);
        ada.WaitForText("6 / 20");
    }

    /// <summary>
    /// Members earn honour for their guild with each victory. The guild's skills are bonuses for all its members.
    /// </summary>
    [Fact]
    public void A_player_accepted_into_a_guild_during_a_fight_earns_honour_and_gets_its_bonus()
    {
        using var scenario = new Scenario(setup: WithResidents);
        var ada = EnterHall(scenario);
        ada.TapInRow("Ember Pact", "ask");

        // The guild accepts Ada after half a minute. By then, she is in a stage.
        ada.WaitUntilIdle().EnterStage(StageIds.Adventure);
        scenario.AdvanceClock(TimeSpan.FromSeconds(30));
        ada.WaitFor(() => ada.IsInGuild && ada.IsConnectedTo(GROUP_TYPE.CHAT_GUILD));
        int oldHonour = ada.Account.a_vGuild!.a_iHonor;
        ada.Fight().LeaveStage();

        // Ada levels up her weapon. The panel for that shows the bonus of this guild, which is 12 %.
        ada.GoTo(KQ_Constant.m_strSceneInven).WaitForInventory();
        var weapon = ada.Account.GetCharacterDB()!.GetGearItem(KQ_EquipPart.weapon)!;
        ada.TapItem(weapon);
        ada.WaitAndTap("grow");
        ada.WaitForText("Guild Weaponcraft: +12%");

        // Ada is the seventh member. Her victory has earned one honour, which counts for the guild and for herself.
        ada.GoTo(Hall).WaitForText("7 / 20");
        Assert.Equal(oldHonour + 1, ada.Account.a_vGuild!.a_iHonor);
        Assert.Equal(1, ada.Account.a_vMyGuildMember!.a_iHonor);
    }

    [Fact]
    public void An_ordinary_member_can_leave_the_guild_but_not_change_its_settings()
    {
        using var scenario = new Scenario(setup: WithResidents);
        var ada = EnterHall(scenario, "Ada", "Ember Pact");

        // The settings can be read, but there is no button that saves changes.
        ada.Tap("manage");
        ada.WaitUntilIdle().Picture("settings_read");
        Assert.Null(ada.Find("apply"));

        // The game asks whether Ada really wants to leave. The focus is on "Cancel", so a second press of Enter keeps
        // her in the guild.
        var leaveButton = ada.Widget("Leave").FindAbove<Button>()!.Owner;
        ada.FocusAndPress(leaveButton);
        ada.Wait(1);
        ada.Press(Key.Enter);
        Assert.True(ada.WaitUntilIdle().IsInGuild);

        // This time, she confirms it. The hall shows the tabs for players without a guild.
        ada.Tap("Leave");
        ada.AnswerMessageBox("text_key_ui_delete_guild_message", OK).WaitForText("My requests");
        Assert.True(ada.ChatContains("Ada has left the guild."));
        Assert.False(ada.IsConnectedTo(GROUP_TYPE.CHAT_GUILD));
    }

    [Fact]
    public void A_new_guild_keeps_its_name_emblem_and_settings_after_a_restart()
    {
        // The name looks like a tag for bold text and a placeholder, but must stay as it is.
        const string OddName = "[b]{0} Co";
        using var scenario = new Scenario();
        var ada = EnterHall(scenario);
        OpenFormForNewGuild(ada, OddName);
        int emblem = ChooseEmblem(ada);
        int region = ChooseLastRegion(ada);
        CreateGuild(ada, () => ada.Press(Key.Enter));
        ChangeSettings(ada, "First line", "둘째 줄");

        scenario.Service.Restart();
        ada = scenario.RestartGame(ada);
        ada.AcceptQuestionsUntil(() => ada.Account?.a_vGuild != null);

        var guild = ada.Account.a_vGuild!;
        Assert.Equal(OddName, guild.a_strGuildName);
        Assert.Equal(emblem, guild.a_iSymbolID);
        Assert.Equal(region, guild.a_iGuildRecruitRegion);
        Assert.Equal(KQ_GuildRecruitType.request, guild.a_eGuildRecruitType);
        Assert.Equal(10, KQ_GuildChartDataMgr.RequiredLevelAt(guild.a_btGuildRecruitLevel));
        Assert.Equal("First line\n둘째 줄", guild.a_strDescription);
    }

    /// <summary>Some residents ask to join each new guild.</summary>
    [Fact]
    public void A_guild_master_can_accept_refuse_and_invite_residents()
    {
        using var scenario = new Scenario(setup: WithResidents);
        var ada = EnterHall(scenario);
        CreateGuildWithJoinRequests(ada);

        // After two minutes, two residents have asked.
        scenario.AdvanceClock(TimeSpan.FromMinutes(2));
        var (refusedPlayer, acceptedPlayer) = OpenTwoJoinRequests(ada);
        ada.TapInRow(refusedPlayer, "refuse");
        ada.WaitUntilIdle().TapInRow(acceptedPlayer, "accept");
        ada.WaitForText("No join requests.");
        ada.WaitForText("2 / 20");
        ada.WaitUntilIdle().PressEscape();
        SendFriendRequest(scenario, ada, acceptedPlayer);

        // Only friends can be invited, so make the refused player a friend. Residents accept after half a minute.
        MakeFriends(scenario, ada, refusedPlayer);
        InviteOnlyFriend(ada);
        scenario.AdvanceClock(TimeSpan.FromSeconds(30));
        ada.WaitForText("3 / 20");
        ada.AssertSameDataAsService();
    }

    /// <summary>Members can become elders, then deputies, and finally the master of the guild.</summary>
    [Fact]
    public void A_new_position_in_the_guild_is_shown_to_the_member_at_once()
    {
        using var scenario = new Scenario();
        var master = scenario.StartGuildMember("Ada", "Dawn");
        var bo = EnterHall(scenario, "Bo", "Dawn");

        OpenPanelOfBo(master);
        ChangePositionOfBo("promote", newPosition: "Elder");
        ChangePositionOfBo("promote", newPosition: "Deputy");
        ChangePositionOfBo("demote", newPosition: "Elder");

        // Bo becomes the new master, and Ada an ordinary member.
        HandOverGuild(master);
        bo.WaitFor(() => bo.GuildPosition == KQ_GuildMemberPositionType.owner);
        master.WaitFor(() =>
            master.GuildPosition == KQ_GuildMemberPositionType.member && master.Find("handOver") == null
        );

        void ChangePositionOfBo(string button, string newPosition)
        {
            master.WaitUntilIdle().Tap(button);
            bo.WaitFor(
                () => bo.Texts.Contains(newPosition) && bo.ChatContains($"Bo's new position: {newPosition}."),
                frames: 150
            );
        }
    }

    [Fact]
    public void A_guild_master_has_to_kick_all_members_before_closing_the_guild()
    {
        using var scenario = new Scenario();
        var master = scenario.StartGuildMember("Bo", "Dawn");
        var member = EnterHall(scenario, "Ada", "Dawn");
        master.OpenGuildHall();

        // The master can't leave the others behind.
        TryToLeaveGuild(master);
        master.AnswerMessageBox("text_key_ui_guild_dont_secede", OK);
        master.WaitUntilIdle().PressEscape();

        KickAdaWhileSheWritesPost(master, member);

        // Now the master is alone, and can close the guild.
        master.WaitForText("1 / 20");
        master.WaitUntilIdle().Tap("manage");
        master.WaitUntilIdle().Tap("Disband");
        master.AnswerMessageBox("text_key_ui_delete_guild_message", OK).WaitForText("No guilds to show.");
    }

    [Fact]
    public void The_guild_board_shows_seven_posts_per_page_with_pinned_ones_on_top()
    {
        using var scenario = new Scenario();
        var ada = EnterHall(scenario, "Ada", "Dawn");
        ada.Tap("boardTab");
        ada.WaitForText("No posts yet.");
        WritePinnedPost(ada, "Pinned");
        WritePosts(ada, "Twin", "Twin", "3", "4", "5", "6", "7", "8");

        // The newest posts come first, below the pinned one.
        Assert.Equal(["Pinned", "8", "7", "6", "5", "4", "3"], ada.ListedPosts);
        ada.Tap("nextPage");
        Assert.Equal(["Twin", "Twin"], ada.WaitUntilIdle().ListedPosts);

        // When a post is deleted, the next one moves up from the second page.
        ada.Tap("prevPage");
        ada.WaitUntilIdle().TapInRow("8", "delete");
        ada.WaitAndTap("OK");
        Assert.Equal(["Pinned", "7", "6", "5", "4", "3", "Twin"], ada.WaitUntilIdle().ListedPosts);
    }

    /// <summary>Typing with a gamepad is slow, so the form for a new guild suggests a name.</summary>
    [Fact]
    public void Gamepad_players_can_take_a_suggested_guild_name_or_type_their_own()
    {
        using var scenario = new Scenario();
        var ada = EnterHall(scenario);

        // The form opens with a suggestion. A guild's name can have up to 12 characters.
        var nameField = OpenFormWithGamepad(ada);
        string suggestion = nameField.Text;
        Assert.InRange(suggestion.Length, 3, 12);
        AssertNameIsKeptOnOtherTab(ada, nameField);

        // In the name field, each press of A suggests another name.
        PressAInNameField(ada, nameField, times: 10);
        Assert.NotEqual(suggestion, nameField.Text);

        // A typed name replaces the suggestion.
        ada.Type("Pad Hall");
        Assert.Equal("Pad Hall", nameField.Text);
        AssertNameIsKeptOnOtherTab(ada, nameField);

        var createButton = ada.Widget("found").Find<Button>()!.Owner;
        CreateGuild(ada, () => ada.FocusAndPress(createButton, Key.PadSouth));
        Assert.Equal("Pad Hall", ada.Account.a_vGuild!.a_strGuildName);
    }

    [Fact]
    public void Enter_finishes_the_guild_name_and_then_creates_the_guild()
    {
        using var scenario = new Scenario();
        var ada = EnterHall(scenario);
        ada.RequireReactionTime();
        ada.FocusAndPress(ada.Widget("createTab"));
        ada.Wait(1);
        ada.Widget("guildName").Get<TextField>()!.Focus();
        ada.Type("Moon Hall");
        long oldGold = ada.Account.a_lGold;

        // The first press only ends the text input, and costs nothing.
        ada.Press(Key.Enter);
        ada.Wait(0.4f);
        Assert.Equal(oldGold, ada.Account.a_lGold);

        // The second press creates the guild.
        CreateGuild(ada, () => ada.Press(Key.Enter));
    }

    /// <summary>Residents join small guilds that are open to everybody.</summary>
    [Fact]
    public void Active_residents_join_an_open_guild_and_earn_honour_that_raises_its_grade()
    {
        using var scenario = new Scenario(setup: WithResidents);
        var ada = EnterHall(scenario);
        OpenFormForNewGuild(ada, "Newcomers");
        CreateGuild(ada, () => ada.Tap("found"));
        ada.WaitFor(() => ada.IsConnectedTo(GROUP_TYPE.CHAT_GUILD));

        // One resident joins every minute, until the guild has five members.
        foreach (int memberCount in (int[])[2, 3, 4, 5, 5])
        {
            scenario.AdvanceClock(TimeSpan.FromSeconds(61));
            ada.WaitUntilIdle().WaitForText($"{memberCount} / 20");
        }

        // All members have been online in the last ten minutes.
        const int TenMinutes = 600;
        Assert.Equal(5, ada.Account.a_vGuildMembers.Count);
        Assert.All(ada.Account.a_vGuildMembers, member => Assert.InRange(member.a_iLoginTime, 0, TenMinutes));

        // In three days, the residents earn enough honour for the next grade. It brings three more skill points to the
        // first three.
        scenario.AdvanceClock(TimeSpan.FromDays(3));
        ada.WaitFor(() => ada.ChatContains("grade 2"));
        ada.WaitUntilIdle().Tap("guildSkills");
        Assert.Equal("6", ada.WaitUntilIdle().TextOf("points"));
    }

    [Fact]
    public void The_guild_ranking_stays_on_its_page_until_the_player_turns_it()
    {
        // No guild has any honour yet, so the ranking lists the oldest one first. A page has twenty guilds, so only
        // Inn 21 is on the second page.
        using var scenario = new Scenario();
        for (int number = 1; number <= 21; number++)
            AddGuildMember(scenario, $"M{number}", $"Inn {number}");
        var ada = EnterHall(scenario, "Ada", "Inn 1");

        // Turn to the second page, look at another tab, and come back.
        ada.Tap("rankingTab");
        ada.WaitUntilIdle().Tap("nextPage");
        ada.WaitUntilIdle().Tap("membersTab");
        ada.WaitUntilIdle().Tap("rankingTab");
        Assert.Equal("2", ada.WaitUntilIdle().TextOf("page"));
        Assert.Contains("Inn 21", ada.Texts);

        // There is no third page, but the player can turn back to the first one. It lists Inn 2. (Inn 1 is Ada's own
        // guild, whose name is beside every page.)
        ada.Tap("nextPage");
        ada.AnswerMessageBox("text_key_ui_rank_last_page", OK).WaitUntilIdle().Tap("prevPage");
        Assert.Equal("1", ada.WaitUntilIdle().TextOf("page"));
        Assert.Contains("Inn 2", ada.Texts);
    }

    [Fact]
    public void Ordinary_guild_members_see_join_requests_but_cannot_accept_them()
    {
        using var scenario = new Scenario();
        AddGuildMember(scenario, "Bo", "Dawn");
        var ada = EnterHall(scenario, "Ada", "Dawn");
        AddJoinRequest(scenario, "Cy", "Dawn");

        // The game refuses by itself, without a request to the service.
        ada.OpenJoinRequests();
        ada.WaitUntilIdle().TapInRow("Cy", "accept");
        ada.WaitForMessageBox("text_key_have_none_authority").Picture("no_authority");
        int requestsToService = scenario.Faults.CountOf(KQ_API.kq_guild_save_invite);
        Assert.Equal(0, requestsToService);
    }

    [Fact]
    public void The_screen_of_a_full_guild_allocates_nothing_while_idle()
    {
        using var scenario = new Scenario();

        // A guild can have twenty members: nineteen others, and Ada.
        scenario.InService(service =>
        {
            for (int number = 0; number < 19; number++)
            {
                long member = Veterans.CreatePlayer(service, $"M{number}", level: 1, $"d{number}").Account;
                Guilds.JoinOrCreate(service, member, "Dawn");
            }
        });
        var ada = EnterHall(scenario, "Ada", "Dawn");
        ada.WaitForText("20 / 20");

        // The game sends a keep-alive message now and then, which allocates memory. So measure five times, and take the
        // lowest value.
        Assert.Equal(0, Enumerable.Range(0, 5).Min(_ => ada.BytesAllocatedInFrames(30)));
    }

    [Fact]
    public void The_guild_tutorial_begins_in_the_guild_hall_where_joining_counts_for_a_challenge()
    {
        using var scenario = new Scenario(setup: WithResidents) { AutomaticPopups = AutomaticPopups.Tutorials };
        var ada = scenario.StartHero(level: 19, prepare: (hero, _) =>
        {
            // The tutorial about guilds is the last one, so the hero must have finished all others.
            for (var tutorial = KQ_TutorialTYPE.Adventure; tutorial < KQ_TutorialTYPE.Guild; tutorial++)
                TutorialProgress.MarkFinished(hero.Service.Db, hero.Account, tutorial);
        });
        ada.ArriveInTown().GoTo(Hall);

        // The tutorial has explained guilds, so the hall doesn't explain them again.
        TutorialScenarios.Follow(ada, KQ_TutorialTYPE.Guild);
        Assert.Equal(Hall, Scenes.Current);
        Assert.Null(ada.Find(HelpPage));

        // Accept the invitation of a guild with six members. This counts for the challenge to join a guild.
        var getProgress = ada.TrackMissionProgress(KQ_MissionConditionType.guild_join);
        ada.WaitUntilIdle().TapInRow("Dawn Patrol", "accept");
        ada.WaitForText("7 / 20");
        int progress = getProgress()[0];
        Assert.True(progress > 0);
    }

    [Fact]
    public void Players_can_fight_a_copy_of_a_guild_member_whose_profile_they_open_in_the_hall()
    {
        using var scenario = new Scenario();
        AddGuildMember(scenario, "Bo", "Lanterns");
        var ada = EnterHall(scenario, "Ada", "Lanterns");

        ada.WaitUntilIdle().TapInRow("Bo", "look");
        ada.WaitAndTap("duelCopy");
        ada.AnswerMessageBox("text_key_ui_ask_battle_request", OK);

        Assert.Equal("Bo", ada.WaitForDuel().Opponent.a_strNickName);
    }

    /// <summary>
    /// The guild's chat tells the games of all members who has left the guild. Even the game of the player who leaves
    /// waits for that.
    /// </summary>
    [Fact]
    public void Leaving_a_guild_while_the_chats_are_disconnected_takes_effect_after_a_reconnect()
    {
        using var scenario = new Scenario();
        var ada = EnterHall(scenario, "Ada", "Lanterns");
        scenario.Service.RoomServer.Disconnect();
        ada.WaitFor(() => !ada.IsConnectedTo(GROUP_TYPE.CHAT_CHANNEL) && !ada.IsConnectedTo(GROUP_TYPE.CHAT_GUILD));

        // Leave the guild.
        ada.Tap("manage");
        ada.WaitAndTap("settings/leave");
        ada.WaitAndTap("confirm");

        // The game connects to the chats again by itself. That takes a while, so use long frames.
        const float LongFrame = 0.1f;
        ada.WaitFor(() => !ada.IsInGuild, secondsPerFrame: LongFrame);
        ada.AssertSameDataAsService();
    }

    /// <summary>Opens the guild hall for a player of level 20.</summary>
    /// <param name="guild">The player's guild, or null if they have none.</param>
    private static Player EnterHall(Scenario scenario, string nickname = "Ada", string? guild = null)
    {
        var player =
            guild == null
                ? scenario.StartInTown(nickname, level: 20)
                : scenario.StartGuildMember(nickname, guild, level: 20);
        return player.OpenGuildHall();
    }

    /// <summary>Creates a player whose game isn't running, and makes them a member of this guild.</summary>
    private static void AddGuildMember(Scenario scenario, string nickname, string guild) =>
        scenario.InService(service =>
        {
            long account = Veterans.CreatePlayer(service, nickname, level: 1, device: nickname).Account;
            Guilds.JoinOrCreate(service, account, guild);
        });

    /// <summary>Creates a player whose game isn't running, and who has asked to join this guild.</summary>
    private static void AddJoinRequest(Scenario scenario, string nickname, string guild) =>
        scenario.InService(service =>
        {
            long account = Veterans.CreatePlayer(service, nickname, level: 20, device: nickname).Account;
            int guildId = Guild.FindByName(service, world: 1, guild)!.Id;
            const bool IsInvitation = false;
            service.Db.Execute(
                $"INSERT INTO guild_application VALUES ({account}, {guildId}, {IsInvitation}, {service.Now})"
            );
        });

    /// <summary>Makes a player and a resident friends.</summary>
    private static void MakeFriends(Scenario scenario, Player player, string resident)
    {
        long account = player.Account.a_lSerialNO;
        scenario.InService(service =>
            Friends.AddFriendship(service, account, Account.FindByNickname(service.Db, resident, world: 1)!.Serial)
        );
    }

    /// <summary>Creates a guild that accepts only players who ask first. This is the second type.</summary>
    private static void CreateGuildWithJoinRequests(Player founder)
    {
        OpenFormForNewGuild(founder, "Newcomers");
        founder.Tap("nextType");
        CreateGuild(founder, () => founder.Tap("found"));
    }

    /// <summary>Opens the list of join requests, and returns the names in it.</summary>
    private static (string First, string Second) OpenTwoJoinRequests(Player master)
    {
        master.OpenJoinRequests();
        master.WaitFor(() => master.Find("accept") != null);
        master.WaitUntilIdle().Picture("requests");
        var requests = master.Widget("players").FindAll<KQ_GuildPlayerListItemCtrl>();
        return (requests[0].m_vName.Text, requests[1].m_vName.Text);
    }

    /// <summary>Sends a friend request from the profile of a member.</summary>
    private static void SendFriendRequest(Scenario scenario, Player player, string member)
    {
        // Residents may have sent the player a request before, so delete those.
        scenario.InService(service => service.Db.Execute($"DELETE FROM friend_request"));
        player.WaitUntilIdle().TapInRow(member, "look");
        player.WaitFor(() => player.CanTap("addFriend"));
        player.Picture("profile", afterSeconds: 1);
        player.Tap("addFriend");
        player.AnswerMessageBox("text_key_complete_invite_friend", OK);
        player.WaitUntilIdle().PressEscape();
    }

    /// <summary>Invites a friend to the guild. After that, the list of friends is empty.</summary>
    private static void InviteOnlyFriend(Player player)
    {
        player.WaitUntilIdle().Tap("invite");
        player.WaitFor(() => player.CanTap("send"));
        player.Picture("invite");
        player.Tap("send");
        player.WaitForText("No friends to invite right now.");
        player.WaitUntilIdle().PressEscape();
    }

    /// <summary>Opens the panel for Bo with the keyboard. The focus is on the button that promotes him.</summary>
    private static void OpenPanelOfBo(Player master)
    {
        master.OpenGuildHall();
        var rowOfBo = master.Widget("Bo").FindAbove<Button>()!.Owner;
        master.FocusAndPress(rowOfBo);
        master.WaitFor(() => master.FocusedControl?.Name == "promote");
    }

    /// <summary>Makes the member whose panel is open the new master.</summary>
    private static void HandOverGuild(Player master)
    {
        master.WaitUntilIdle().Picture("member");
        master.Tap("handOver");
        master.WaitAndTap("OK");
    }

    private static void TryToLeaveGuild(Player member)
    {
        member.Tap("manage");
        member.WaitUntilIdle().Tap("leave");
        member.AnswerMessageBox("text_key_ui_delete_guild_message", OK);
    }

    private static void KickAdaWhileSheWritesPost(Player master, Player ada)
    {
        ada.Tap("boardTab");
        ada.WaitUntilIdle().Tap("write");
        master.WaitUntilIdle().TapInRow("Ada");
        master.WaitUntilIdle().Tap("expel");
        master.WaitAndTap("OK");

        // Her hall shows the tabs for players without a guild.
        ada.WaitFor(() => ada.Shows("My requests") && ada.ChatContains("Ada was kicked"));

        // She can't join a guild again on the same day.
        ada.WaitUntilIdle().TapInRow("Dawn", "join");
        ada.WaitForText("Try again in 23h 59m.");
    }

    /// <summary>
    /// Sends the form for a new guild, and checks that the player pays for it. The new guild must never look as if it
    /// had no members, not even for one frame.
    /// </summary>
    private static void CreateGuild(Player founder, Action sendForm)
    {
        long oldGold = founder.Account.a_lGold;
        sendForm();
        founder.WaitFor(() =>
        {
            Assert.True(founder.IsTextAbsent("text_key_guild_no_members"));
            Assert.DoesNotContain("0 / 20", founder.Texts);
            return founder.Shows("1 / 20");
        });
        Assert.Equal(oldGold - PriceOfGuild, founder.Account.a_lGold);
    }

    /// <summary>Opens a tab with parts of the new guild's emblem, and selects one of them.</summary>
    private static void SelectForEmblem(Player founder, string tab, int index)
    {
        founder.Tap(tab);
        founder
            .WaitUntilIdle()
            .Tap(founder.Widget("cells").Get<ListView>()!.FindRow<KQ_GuildSymbolItemCtrl>(index)!.Owner);
        founder.Picture(tab);
    }

    /// <summary>
    /// Chooses the four parts of the emblem, and returns the number as which it is stored. It has two digits for each
    /// part.
    /// </summary>
    private static int ChooseEmblem(Player founder)
    {
        SelectForEmblem(founder, "frameColours", index: 7);
        SelectForEmblem(founder, "frames", index: 3);
        SelectForEmblem(founder, "markColours", index: 2);
        SelectForEmblem(founder, "marks", index: 9);
        return 0x07_03_02_09;
    }

    /// <summary>Chooses the last region for the new guild, and returns its number.</summary>
    private static int ChooseLastRegion(Player founder)
    {
        const int LastRegion = 3;

        // The regions form a circle, so the last one comes before the first one.
        founder.Tap("prevRegion");
        return LastRegion;
    }

    /// <summary>Opens the form for a new guild, and types its name.</summary>
    private static void OpenFormForNewGuild(Player player, string name)
    {
        player.WaitUntilIdle().Tap("createTab");
        player.WaitUntilIdle().Tap("guildName");
        player.Type(name);
    }

    /// <summary>
    /// Opens the form for a new guild, and returns the field for its name. From now on, a press counts only if the
    /// player has had time to see what it does.
    /// </summary>
    private static TextField OpenFormWithGamepad(Player player)
    {
        player.RequireReactionTime();
        player.FocusAndPress(player.Widget("createTab"), Key.PadSouth);
        player.Wait(1);
        player.Picture("suggested");
        return player.Widget("guildName").Get<TextField>()!;
    }

    /// <summary>Opens another tab of the guild hall, and then the form again.</summary>
    private static void AssertNameIsKeptOnOtherTab(Player player, TextField nameField)
    {
        string name = nameField.Text;
        player.Tap("searchTab");
        player.WaitUntilIdle().FocusAndPress(player.Widget("createTab"), Key.PadSouth);
        Assert.Equal(name, nameField.Text);
    }

    private static void PressAInNameField(Player player, TextField nameField, int times)
    {
        player.Press(Key.PadDown);
        player.FocusedControl = nameField.Owner;
        nameField.Focus();
        for (int press = 0; press < times; press++)
        {
            player.Press(Key.PadSouth);
            player.Wait(0.3f);
        }
    }

    /// <summary>Writes a description. From now on, new members must send a request and have level 10.</summary>
    private static void ChangeSettings(Player master, string firstLine, string secondLine)
    {
        master.WaitUntilIdle().Tap("manage");
        master.WaitUntilIdle().Tap("nextType");
        master.Tap("nextLevel");
        master.Tap("nextLevel");
        master.Tap("motto");
        master.Type(firstLine);
        master.Press(Key.Enter);
        master.Type(secondLine);
        master.Picture("settings");
        SaveSettings(master);
    }

    private static void SaveSettings(Player player)
    {
        player.Tap("apply");
        player.AnswerMessageBox("text_key_ui_guild_Infochange_ask", OK).WaitForText("Guild settings saved");
    }

    /// <summary>Clicks twice at the same position, and waits for the service's reply.</summary>
    private static void DoubleClick(Player player, Vector2 position)
    {
        new Hand(player, "mouse", position).PressRepeatedly(pressesPerSecond: 6, seconds: 0.3f);
        player.Wait(2);
    }

    private static void SearchFor(Player player, string name)
    {
        player.WaitUntilIdle().Widget("wanted").Get<TextField>()!.Text = name;
        player.Tap("search");
    }

    private static void SearchForUnknownGuild(Player player)
    {
        // The message repeats the name as it is, although [b] is the tag for bold text.
        SearchFor(player, "no [b]ody");
        player.WaitForText("No guild named 'no [b]ody' found.");
        player.WaitUntilIdle().PressEscape();
    }

    private static void CloseDetails(Player player)
    {
        player.WaitUntilIdle().Picture("details");
        player.PressEscape();
    }

    private static void ReturnToTown(Player member)
    {
        member.WaitUntilIdle().Picture("members");
        member.WaitUntilIdle().PressEscape();
        member.ArriveInTown();
    }

    /// <summary>Cancels the player's only join request.</summary>
    private static void CancelOnlyRequest(Player player)
    {
        player.WaitUntilIdle().Tap("myRequests");
        player.WaitFor(() => player.CanTap("withdraw"));
        player.Picture("own_requests");
        player.Tap("withdraw");
        player.WaitForText("No requests sent yet.");
        player.WaitUntilIdle().PressEscape();
    }

    /// <summary>Opens the form for a new post, and fills it in.</summary>
    private static void FillInPost(Player player, string title, string text)
    {
        player.WaitUntilIdle().Tap("write");
        player.WaitUntilIdle().Type(title);
        player.Press(Key.Enter);
        player.Type(text);
    }

    private static void WritePinnedPost(Player player, string title)
    {
        string longText = string.Concat(Enumerable.Repeat("A long notice that wraps. ", 9));
        FillInPost(player, title, longText);
        player.Tap("pin");
        player.Picture("writing");
        player.Tap("post");
    }

    private static void WritePosts(Player player, params string[] titles)
    {
        // The text looks like a tag for red text and a placeholder, but must stay as it is.
        const string OddText = "[FF0000]{0}";
        foreach (string title in titles)
        {
            FillInPost(player, title, OddText);
            player.Tap("post");
        }

        player.WaitUntilIdle().Picture("board");
        Assert.True(player.WaitUntilIdle().Shows(OddText));
    }
}
