using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the guild hall. Players without a guild look for one there or create their own, and members manage theirs.
/// Most tests use the guilds of the residents, who are simulated players.
/// </summary>
public sealed class GuildScenarios
{
    private const string Hall = KQ_Constant.m_strSceneGuild;
    private const string OK = "text_key_ui_ok";
    private const int PriceOfGuild = 10_000;

    private static ServiceSetup WithResidents => new() { Residents = true };

    /// <summary>
    /// The first visit to the guild hall, from the search for a guild to the name above the hero in town. All guilds
    /// belong to residents, who are simulated players.
    /// </summary>
    [Fact]
    public void A_new_player_can_find_and_join_a_guild_take_it_over_and_visit_all_tabs_of_its_hall()
    {
        using var scenario = new Scenario(setup: WithResidents);
        var ada = scenario.StartInTown("Ada", level: 20);

        // The first visit explains guilds. A guild that invites new players is on top of the list, in row 0.
        ada.TapSideButton("guild");
        ada.RunTo(Hall).WaitForText("Invites you!");
        ada.WaitForText("Up to twenty players");
        ada.Idle().Back();
        ada.Idle().Picture("search");
        Assert.Equal("0", ada.ScrollToRow("Dawn Patrol").Name);

        // Search for a name that no guild has, and then for one that exists. The first name contains a tag for bold
        // text, which must appear as it is.
        SearchFor(ada, "no [b]ody");
        ada.WaitForText("No guild named 'no [b]ody' found.");
        ada.Idle().Back();
        SearchFor(ada, "old oak inn");
        ada.WaitFor(() => !ada.Shows("Dawn Patrol"));

        // Look at the guild and its members, and join it. Then it has six members.
        ada.Idle().TapInRow("Old Oak Inn", "details");
        ada.WaitForText("9d ago");
        ada.WaitForText("Lv. 4");
        ada.Idle().Picture("details");
        ada.Back();
        ada.Idle().TapInRow("Old Oak Inn", "join");
        ada.WaitForText("6 / 20");
        ada.WaitFor(() => ada.IsOnline(GROUP_TYPE.CHAT_GUILD) && ada.HasRead("Ada has joined the guild."));
        ada.Idle().Picture("members");

        // The master has not played for days, so every member can take over.
        ada.Tap("takeOver");
        ada.WaitAndTap("OK");
        ada.WaitFor(() => ada.GuildPosition == KQ_GuildMemberPositionType.owner && ada.Find("takeOver") == null);

        // Visit all tabs. In the one for the guild war, Ada is asked to choose the guild's targets, and puts that off.
        ada.Idle().Tap("nextCategory");
        ada.WaitForText("Plunder");
        ada.Tap("warTab");
        ada.WaitForText("Snows of Valour");
        ada.Idle().Tap("aimByHand");
        ada.Tap("rankingTab");
        ada.WaitForText("Iron Crown");
        ada.Idle().Picture("ranking");
        ada.Tap("boardTab");
        ada.WaitForText("Gone travelling");

        // Y opens the chat, and Escape closes it.
        ada.Idle().Press(Key.Y);
        ada.WaitFor(() => ada.Find("popup_chat") != null);
        ada.Idle().Back();
        ada.WaitFor(() => ada.Find("popup_chat") == null);

        // The name of the guild is above the hero in town. The help page doesn't open a second time.
        ada.Idle().Back();
        ada.SettleInTown().WaitForText("<Old Oak Inn>");
        ada.Picture("town");
        ada.TapSideButton("territory");
        ada.RunTo(Hall).WaitForText("Snows of Valour");
        Assert.Null(ada.Find("popup_inapp_webview"));
    }

    [Fact]
    public void A_beginner_is_told_which_stage_unlocks_joining_and_creating_a_guild()
    {
        using var scenario = new Scenario(setup: WithResidents);

        // Beginners have no button for the guild hall in town yet.
        var ada = scenario.StartInTown("Ada", level: 2).SkipGuildHelp().GoTo(Hall).Idle();

        ada.TapInRow("Old Oak Inn", "join");
        ada.WaitForText("Clear Wolf Hollow (1-3) to join a guild.");
        ada.Idle().Back();

        // To create a guild, the hero must have cleared a later stage.
        OpenFormForNewGuild(ada, "Newcomers");
        ada.Tap("found");
        ada.WaitForText("Clear The Ogre's Ring (1-8) to create a guild.");
    }

    /// <summary>Residents are simulated players. One of their guilds invites everybody who is new.</summary>
    [Fact]
    public void Resident_guilds_invite_and_greet_Korean_players_in_Korean()
    {
        using var scenario = new Scenario(setup: WithResidents);
        var ada = EnterHall(scenario);
        Localization.Language = "한국어";

        // The description of the guild welcomes new players.
        ada.TapInRow("Dawn Patrol", "details");
        ada.WaitForText("오르베인은 처음인가요? 우리도 그랬어요.\n누구나 환영하고, 무엇이든 물어봐도 됩니다.");
        ada.Idle().Picture("greeting");
        ada.Back();

        // Accept the invitation, which makes Ada the seventh member, and read the first post on the board.
        ada.Idle().TapInRow("Dawn Patrol", "accept");
        ada.WaitForText("7 / 20");
        ada.Idle().Tap("boardTab");
        ada.WaitForText("먼저 읽어 주세요");
        ada.Idle().Picture("greeting_board");
    }

    [Fact]
    public void Join_requests_can_be_cancelled_and_are_accepted_while_the_player_is_in_town()
    {
        using var scenario = new Scenario(setup: WithResidents);
        var ada = EnterHall(scenario);

        // Ada's level is too low for the first guild.
        ada.TapInRow("Stormwatch", "ask");
        ada.WaitForText("Stormwatch only accepts heroes of level 40 or higher.");
        ada.Back();

        // Find the second guild by its name. After the request, the list shows all guilds again.
        SearchFor(ada, "ember pact");
        ada.WaitFor(() => !ada.Shows("Dawn Patrol"));
        ada.Idle().TapInRow("Ember Pact", "ask");
        ada.WaitForText("You've asked to join Ember Pact.");
        ada.WaitForText("Dawn Patrol");

        // Cancel the request in the list of own requests, and then ask again.
        ada.Idle().Tap("myRequests");
        ada.WaitFor(() => ada.CanTap("withdraw"));
        ada.Picture("own_requests");
        ada.Tap("withdraw");
        ada.WaitForText("No requests sent yet.");
        ada.Idle().Back();
        ada.Idle().TapInRow("Ember Pact", "ask");

        // The guild belongs to residents (simulated players), who accept Ada after a moment.
        ada.Idle().GoTo(KQ_Constant.m_strSceneTown).SettleInTown();
        scenario.Advance(TimeSpan.FromSeconds(30));
        ada.WaitForText("<Ember Pact>");
        ada.WaitFor(() => ada.IsOnline(GROUP_TYPE.CHAT_GUILD));
    }

    /// <summary>
    /// After the request, the list shows other guilds. The invitation of one of them is then under the pointer.
    /// </summary>
    [Fact]
    public void A_double_click_on_a_request_does_not_join_another_guild()
    {
        const string HasInvitedAda = "Dawn Patrol";
        using var scenario = new Scenario(setup: WithResidents);
        var ada = EnterHall(scenario);
        SearchFor(ada, "ember pact");
        ada.WaitFor(() => !ada.Shows(HasInvitedAda));
        ada.Idle().RequireReactionTime();

        DoubleClick(ada, ada.Widget("ask").Get<Widget>()!.ScreenBounds.Centre);

        // The invitation is visible, but has not been accepted.
        Assert.True(ada.Shows(HasInvitedAda));
        Assert.True(ada.CanTap("accept"));
    }

    /// <summary>The next guild moves up to where the player is clicking. Leaving it would cost a day.</summary>
    [Fact]
    public void A_double_click_that_refuses_an_invitation_does_not_join_the_next_guild()
    {
        const string Refused = "Dawn Patrol";
        using var scenario = new Scenario(setup: WithResidents);
        var ada = EnterHall(scenario);
        var refuse = ada.ScrollToRow(Refused).FindAll<Button>().Single(button => button.Owner.Name == "refuse");
        var position = refuse.Owner.Get<Widget>()!.ScreenBounds.Centre;

        // From now on, presses on something that has just appeared do not count.
        ada.RequireReactionTime();

        DoubleClick(ada, position);
        Assert.False(ada.Shows(Refused));
        Assert.False(ada.IsInGuild);

        // A later click at the same position joins the next guild, which has moved up there, and then has six members.
        ada.TapAt(position);
        ada.WaitForText("6 / 20");
    }

    /// <summary>
    /// Members earn honour for their guild with each victory. Afterwards, the player looks at the settings, and leaves
    /// the guild.
    /// </summary>
    [Fact]
    public void A_player_accepted_into_a_guild_during_a_fight_earns_honour_and_gets_its_bonus()
    {
        using var scenario = new Scenario(setup: WithResidents);
        var ada = EnterHall(scenario);
        ada.TapInRow("Ember Pact", "ask");

        // The guild accepts Ada during a stage. The victory already brings honour.
        ada.Idle().EnterStage(StageIds.Adventure);
        scenario.Advance(TimeSpan.FromSeconds(30));
        ada.WaitFor(() => ada.IsInGuild && ada.IsOnline(GROUP_TYPE.CHAT_GUILD));
        int oldHonour = ada.Account.a_vGuild!.a_iHonor;
        ada.Fight().LeaveStage();

        // The guild's skill counts when Ada levels up a weapon.
        ada.GoTo(KQ_Constant.m_strSceneInven).SettleInInventory();
        ada.TapItem(ada.Account.GetCharacterDB()!.GetGearItem(KQ_EquipPart.weapon)!);
        ada.WaitAndTap("grow");
        ada.WaitForText("Guild Weaponcraft: +12%");

        // The victory has brought one honour, which counts for the guild and for Ada.
        ada.GoTo(Hall).WaitForText("7 / 20");
        Assert.Equal(oldHonour + 1, ada.Account.a_vGuild!.a_iHonor);
        Assert.Equal(1, ada.Account.a_vMyGuildMember!.a_iHonor);

        // An ordinary member can read the settings, but not change them.
        ada.Idle().Tap("manage");
        ada.Idle().Picture("settings_read");
        Assert.Null(ada.Find("apply"));

        // A player who presses Enter twice stays in the guild.
        ada.PressByKeys(ada.Widget("Leave").FindAbove<Button>()!.Owner);
        ada.Wait(1);
        ada.Press(Key.Enter);
        Assert.True(ada.Idle().IsInGuild);

        ada.Tap("Leave");
        ada.Answer("text_key_ui_delete_guild_message", OK).WaitForText("My requests");
        Assert.True(ada.HasRead("Ada has left the guild."));
        Assert.False(ada.IsOnline(GROUP_TYPE.CHAT_GUILD));
    }

    /// <summary>
    /// Follows a new guild until it has three members. The other two are residents, who are simulated players.
    /// </summary>
    [Fact]
    public void A_new_guild_keeps_its_emblem_and_description_and_accepts_members()
    {
        // The name looks like a tag for bold text and a placeholder.
        const string OddName = "[b]{0} Co";
        using var scenario = new Scenario(setup: WithResidents);
        var ada = EnterHall(scenario);
        long oldGold = ada.Account.a_lGold;
        OpenFormForNewGuild(ada, OddName);
        SelectForEmblem("markColours", index: 2);
        SelectForEmblem("frames", index: 3);
        SelectForEmblem("frameColours", index: 7);
        SelectForEmblem("marks", index: 9);

        // The regions form a circle, so the last one comes before the first one.
        const int LastRegion = 3;
        ada.Tap("nextType");
        ada.Tap("prevRegion");

        // The new guild must never look as if it had no members, not even for one frame.
        ada.Press(Key.Enter);
        ada.WaitFor(() =>
        {
            Assert.True(ada.Hides("text_key_guild_no_members"));
            Assert.DoesNotContain("0 / 20", ada.Texts);
            return ada.Shows("1 / 20");
        });
        var guild = ada.Account.a_vGuild!;
        Assert.Equal(OddName, guild.a_strGuildName);
        Assert.Equal(LastRegion, guild.a_iGuildRecruitRegion);

        // The emblem is stored as one number, with two digits for each of the four selected parts.
        Assert.Equal(0x07_03_02_09, guild.a_iSymbolID);
        Assert.Equal(oldGold - PriceOfGuild, ada.Account.a_lGold);

        // Write a description of two lines.
        ada.Idle().Tap("manage");
        ada.Idle().Tap("motto");
        ada.Type("First line");
        ada.Press(Key.Enter);
        ada.Type("둘째 줄");
        ada.Picture("settings");
        SaveSettings(ada);

        // Residents ask to join. Refuse the first one, and accept the second one.
        scenario.Advance(TimeSpan.FromMinutes(2));
        ada.OpenJoinRequests();
        ada.WaitFor(() => ada.Find("accept") != null);
        ada.Idle().Picture("requests");
        var requests = ada.Widget("players").FindAll<KQ_GuildPlayerListItemCtrl>();
        string refusedPlayer = requests[0].m_vName.Text;
        string acceptedPlayer = requests[1].m_vName.Text;
        ada.TapInRow(refusedPlayer, "refuse");
        ada.Idle().TapInRow(acceptedPlayer, "accept");
        ada.WaitForText("No join requests.");
        ada.WaitForText("2 / 20");
        ada.Idle().Back();

        // Look at the profile of the new member, and send a friend request. Some residents send one to every new
        // player. Delete these, so that Ada can send one to any resident.
        ada.Idle().TapInRow(acceptedPlayer, "look");
        ada.WaitFor(() => ada.CanTap("addFriend"));
        ada.Picture("profile", afterSeconds: 1);
        scenario.InService(service => service.Db.Execute($"DELETE FROM friend_request"));
        ada.Tap("addFriend");
        ada.Answer("text_key_complete_invite_friend", OK);
        ada.Idle().Back();

        // The refused player becomes a friend, so Ada can invite them after all.
        long account = ada.Account.a_lSerialNO;
        scenario.InService(service =>
            Friends.AddFriendship(service, account, Account.FindByNickname(service.Db, refusedPlayer, world: 1)!.Serial)
        );
        ada.Idle().Tap("invite");
        ada.WaitFor(() => ada.CanTap("send"));
        ada.Picture("invite");
        ada.Tap("send");
        ada.WaitForText("No friends to invite right now.");
        ada.Idle().Back();
        scenario.Advance(TimeSpan.FromSeconds(30));
        ada.WaitForText("3 / 20");
        ada.AssertInSync();

        // The description is still there after the service and the game have restarted.
        scenario.Service.Restart();
        ada = scenario.Restart(ada);
        ada.AcceptQuestionsUntil(() => ada.Account?.a_vGuild != null);
        Assert.Equal("First line\n둘째 줄", ada.Account.a_vGuild!.a_strDescription);

        void SelectForEmblem(string tab, int index)
        {
            ada.Tap(tab);
            ada.Idle().Tap(ada.Widget("cells").Get<ListView>()!.FindRow<KQ_GuildSymbolItemCtrl>(index)!.Owner);
            ada.Picture(tab);
        }
    }

    [Fact]
    public void Guild_changes_by_one_member_appear_at_once_for_the_others()
    {
        using var scenario = new Scenario();
        var ada = EnterHall(scenario, "Ada", "Dawn");
        var bo = EnterHall(scenario, "Bo", "Dawn");

        // Ada levels up a guild skill for one of three points, and takes it back. Bo sees both.
        ada.Idle().Tap("guildSkills");
        bo.Idle().Tap("guildSkills");
        ada.Idle().Tap("raiseArmor");
        ada.WaitAndTap("Yes");
        bo.WaitFor(() => bo.HasRead("Armourcraft is now level 1."));
        Assert.Equal("2", bo.TextOf("points"));
        Assert.Null(bo.Find("raiseArmor"));
        ada.Idle().Picture("skills");
        ada.Tap("Reset");
        ada.WaitAndTap("Yes");

        // Only the weapon skill is left, which every guild has from the beginning.
        bo.WaitFor(() => bo.TextOf("points") == "3" && SumOfSkillLevels(bo) == 1);
        bo.Idle().Back();
        ada.Idle().Back();

        // Ada gives Bo other positions. The focus begins on the button for a higher one.
        ada.GoTo(Hall).WaitForText("2 / 20");
        ada.Idle().PressByKeys(ada.Widget("Bo").FindAbove<Button>()!.Owner);
        ada.WaitFor(() => ada.FocusedControl?.Name == "promote");
        ChangePositionOfBo("promote", newPosition: "Elder");
        ChangePositionOfBo("promote", newPosition: "Deputy");
        ChangePositionOfBo("demote", newPosition: "Elder");

        // Ada makes Bo the new master, and becomes an ordinary member.
        ada.Idle().Picture("member");
        ada.Tap("handOver");
        ada.WaitAndTap("OK");
        bo.WaitFor(() => bo.GuildPosition == KQ_GuildMemberPositionType.owner);
        ada.WaitFor(() => ada.GuildPosition == KQ_GuildMemberPositionType.member && ada.Find("handOver") == null);

        // The master can't leave while there are other members.
        bo.Idle().Tap("manage");
        bo.Idle().Tap("leave");
        bo.Answer("text_key_ui_delete_guild_message", OK).Answer("text_key_ui_guild_dont_secede", OK);
        bo.Idle().Back();

        // Bo kicks Ada while she writes a post. She can't join again on the same day.
        ada.Idle().Tap("boardTab");
        ada.Idle().Tap("write");
        bo.Idle().TapInRow("Ada");
        bo.Idle().Tap("expel");
        bo.WaitAndTap("OK");
        ada.WaitFor(() => ada.Shows("My requests") && ada.HasRead("Ada was kicked"));
        ada.Answer("text_key_guild_expelled", OK);
        ada.Idle().TapInRow("Dawn", "join");
        ada.WaitForText("Try again in 23h 59m.");

        // Now Bo is alone, and can close the guild.
        bo.WaitForText("1 / 20");
        bo.Idle().Tap("manage");
        bo.Idle().Tap("Disband");
        bo.Answer("text_key_ui_delete_guild_message", OK).WaitForText("No guilds are recruiting.");

        static int SumOfSkillLevels(Player member) => member.Account.a_vGuild!.a_vSKILLs.Sum(skill => skill.a_btLevel);

        void ChangePositionOfBo(string button, string newPosition)
        {
            ada.Idle().Tap(button);
            bo.WaitFor(
                () => bo.Texts.Contains(newPosition) && bo.HasRead($"Bo's new position: {newPosition}."),
                frames: 150
            );
        }
    }

    [Fact]
    public void The_guild_board_keeps_pinned_posts_on_top_and_pages_both_ways()
    {
        using var scenario = new Scenario();
        var ada = EnterHall(scenario, "Ada", "Dawn");
        ada.Tap("boardTab");
        ada.WaitForText("No posts yet.");

        // Pin the first post, which has a long text.
        WritePost("Pinned", string.Concat(Enumerable.Repeat("A long notice that wraps. ", 9)));
        ada.Tap("pin");
        ada.Picture("writing");
        ada.Tap("post");

        // Two identical posts in a row are allowed. A text that looks like a colour and a placeholder stays as it is.
        foreach (string title in (string[])["Twin", "Twin", "3", "4", "5", "6", "7", "8"])
        {
            WritePost(title, "[FF0000]{0}");
            ada.Tap("post");
        }

        // The newest posts come first, below the pinned one. A page has seven.
        ada.Idle().Picture("board");
        Assert.Equal(["Pinned", "8", "7", "6", "5", "4", "3"], ada.Idle().ListedPosts);
        Assert.True(ada.Shows("[FF0000]{0}"));
        ada.Tap("nextPage");
        Assert.Equal(["Twin", "Twin"], ada.Idle().ListedPosts);

        // After a post was deleted, the next one moves up.
        ada.Tap("prevPage");
        ada.Idle().TapInRow("8", "delete");
        ada.WaitAndTap("OK");
        Assert.Equal(["Pinned", "7", "6", "5", "4", "3", "Twin"], ada.Idle().ListedPosts);

        void WritePost(string title, string text)
        {
            ada.Idle().Tap("write");
            ada.Idle().Type(title);
            ada.Press(Key.Enter);
            ada.Type(text);
        }
    }

    [Fact]
    public void Gamepad_players_get_a_suggested_guild_name()
    {
        using var scenario = new Scenario();
        var ada = EnterHall(scenario);
        ada.RequireReactionTime();
        long oldGold = ada.Account.a_lGold;

        // The form already contains a name, which is kept when the player changes the tab.
        ada.PressByKeys(ada.Widget("createTab"), Key.PadSouth);
        ada.Wait(1);
        var nameField = ada.Widget("guildName").Get<TextField>()!;
        string suggestion = nameField.Text;

        // The name of a guild can have up to 12 characters.
        Assert.InRange(suggestion.Length, 3, 12);
        ada.Picture("suggested");
        ChangeTabAndComeBack();
        Assert.Equal(suggestion, nameField.Text);

        // While the name field has the focus, each press of A suggests another name.
        ada.Press(Key.PadDown);
        ada.FocusedControl = nameField.Owner;
        nameField.Focus();
        for (int press = 0; press < 10; press++)
        {
            ada.Press(Key.PadSouth);
            ada.Wait(0.3f);
        }

        Assert.NotEqual(suggestion, nameField.Text);

        // Typed text replaces the suggestion. It is kept too.
        ada.Type("Pad Hall");
        Assert.Equal("Pad Hall", nameField.Text);
        ChangeTabAndComeBack();
        Assert.Equal("Pad Hall", nameField.Text);

        // Create the guild with this name.
        ada.PressByKeys(ada.Widget("found").Find<Button>()!.Owner, Key.PadSouth);
        ada.WaitForText("1 / 20");
        Assert.Equal("Pad Hall", ada.Account.a_vGuild!.a_strGuildName);
        Assert.Equal(oldGold - PriceOfGuild, ada.Account.a_lGold);

        void ChangeTabAndComeBack()
        {
            ada.Tap("searchTab");
            ada.Idle().PressByKeys(ada.Widget("createTab"), Key.PadSouth);
        }
    }

    [Fact]
    public void Enter_finishes_the_guild_name_and_then_creates_the_guild()
    {
        using var scenario = new Scenario();
        var ada = EnterHall(scenario);
        ada.RequireReactionTime();
        long oldGold = ada.Account.a_lGold;
        ada.PressByKeys(ada.Widget("createTab"));
        ada.Wait(1);
        ada.Widget("guildName").Get<TextField>()!.Focus();
        ada.Type("Moon Hall");

        // The first press only ends the text input, and costs nothing.
        ada.Press(Key.Enter);
        ada.Wait(0.4f);
        Assert.Equal(oldGold, ada.Account.a_lGold);

        // The second press creates the guild, whose only member is Ada.
        ada.Press(Key.Enter);
        ada.WaitForText("1 / 20");
        Assert.Equal(oldGold - PriceOfGuild, ada.Account.a_lGold);
    }

    [Fact]
    public void Residents_join_an_open_guild_and_earn_honour_that_raises_its_grade()
    {
        using var scenario = new Scenario(setup: WithResidents);
        var ada = EnterHall(scenario);
        OpenFormForNewGuild(ada, "Newcomers");

        // The first press ends the text input, and the second one creates the guild.
        ada.Press(Key.Enter);
        ada.Press(Key.Enter);
        ada.WaitFor(() => ada.Shows("1 / 20") && ada.IsOnline(GROUP_TYPE.CHAT_GUILD));

        // One resident (a simulated player) joins every minute, but no more than four.
        foreach (int memberCount in (int[])[2, 3, 4, 5, 5])
        {
            scenario.Advance(TimeSpan.FromSeconds(61));
            ada.Idle().WaitForText($"{memberCount} / 20");
        }

        // All of them have been online in the last ten minutes.
        scenario.InService(service =>
        {
            var members = service.Db.QueryColumn<long>(
                $"SELECT account FROM guild_member JOIN guild ON guild = id WHERE name = {"Newcomers"}"
            );
            const int TenMinutes = 600;
            Assert.All(members, member =>
                Assert.InRange(Orvane.Service.Presence.SecondsSinceOnline(service, member), 0, TenMinutes)
            );
        });

        // In three days, the residents earn enough honour for the next grade, which brings three more skill points to
        // the first three.
        scenario.Advance(TimeSpan.FromDays(3));
        ada.WaitFor(() => ada.HasRead("grade 2"));
        ada.Idle().Tap("guildSkills");
        Assert.Equal("6", ada.Idle().TextOf("points"));
    }

    [Fact]
    public void The_guild_ranking_keeps_its_page_and_plain_members_cannot_accept_requests()
    {
        // There are 21 guilds, so the last one is alone on the second page. Cy asks to join the first one, which has
        // the ID 1. The 0 means that he was not invited.
        using var scenario = new Scenario();
        scenario.InService(service =>
        {
            for (int number = 10; number <= 30; number++)
            {
                long master = Veterans.CreatePlayer(service, $"M{number}", level: 1, $"d{number}").Account;
                Guilds.JoinOrCreate(service, master, $"Inn{number}");
            }

            long guest = Veterans.CreatePlayer(service, "Cy", level: 20, "cy").Account;
            service.Db.Execute($"INSERT INTO guild_application VALUES ({guest}, 1, 0, {service.Now})");
        });
        var ada = EnterHall(scenario, "Ada", "Inn10");

        // Turn to the second page of the ranking. It is still open after a look at another tab.
        ada.Tap("rankingTab");
        ada.Idle().Tap("nextPage");
        ada.Idle().Tap("membersTab");
        ada.Idle().Tap("rankingTab");
        Assert.Equal("2", ada.Idle().TextOf("page"));
        Assert.True(ada.Shows("Inn30"));
        ada.Tap("nextPage");
        ada.Answer("text_key_ui_rank_last_page", OK).Idle().Tap("prevPage");
        Assert.Equal("1", ada.Idle().TextOf("page"));
        Assert.True(ada.Shows("Inn11"));

        // Ada sees the join request, but can't accept it. The game says so without asking the service.
        ada.Tap("membersTab");
        ada.OpenJoinRequests();
        ada.Idle().TapInRow("Cy", "accept");
        ada.WaitForBox("text_key_have_none_authority").Picture("no_authority");
        Assert.Equal(0, scenario.Faults.CountOf(KQ_API.kq_guild_save_invite));
        ada.Tap("countdown");

        // The list is loaded again when the player comes back to its tab.
        scenario.InService(service => service.Db.Execute($"DELETE FROM guild_application"));
        ada.Idle().Tap("settingsTab");
        ada.Idle().Tap("requestsTab");
        ada.WaitForText("No join requests.");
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

        // Some of the measured periods contain keep-alive messages, so only the lowest value counts.
        Assert.Equal(0, Enumerable.Range(0, 5).Min(_ => ada.BytesOfFrames(30)));
    }

    [Fact]
    public void The_guild_tutorial_opens_the_guild_hall_and_joining_counts_for_the_challenge()
    {
        using var scenario = new Scenario(setup: WithResidents) { Meets = Meets.Tutorials };
        var ada = scenario.StartHero(level: 19, prepare: TutorialScenarios.Owing(KQ_TutorialTYPE.Guild));
        ada.WaitForTown().Wait(6);

        // Read the texts, and click what the tutorial highlights. It has explained guilds, so the help page doesn't
        // open.
        TutorialScenarios.Follow(ada, KQ_TutorialTYPE.Guild);
        Assert.Equal(Hall, Scenes.Current);
        Assert.Null(ada.Find("popup_inapp_webview"));

        // Accept the invitation of a guild, which then has seven members. The game counts that for the challenge to
        // join one.
        var countedGuilds = ada.Count(KQ_MissionConditionType.guild_join);
        ada.Idle().TapInRow("Dawn Patrol", "accept");
        ada.WaitForText("7 / 20");
        Assert.NotEqual([0], countedGuilds());
    }

    [Fact]
    public void Leaving_a_guild_while_the_chats_are_disconnected_takes_effect_after_a_reconnect()
    {
        using var scenario = new Scenario();
        var ada = EnterHall(scenario, "Ada", "Lanterns");

        // The connections to the chats break, so no notice about the guild can arrive.
        scenario.Service.RoomServer.Disconnect();
        ada.WaitFor(() => !ada.IsOnline(GROUP_TYPE.CHAT_CHANNEL) && !ada.IsOnline(GROUP_TYPE.CHAT_GUILD));

        // Leave the guild.
        ada.Tap("manage");
        ada.WaitAndTap("settings/leave");
        ada.WaitAndTap("confirm");

        // After a reconnect, the game hears that Ada has left.
        ada.WaitFor(() => !ada.IsInGuild, seconds: 0.1f);
        ada.AssertInSync();
    }

    /// <summary>Opens the guild hall for a player of level 20.</summary>
    /// <param name="guild">The player's guild, or null if they have none.</param>
    /// <param name="position">The player's position there, or null for the one that they get by joining.</param>
    private static Player EnterHall(
        Scenario scenario,
        string nickname = "Ada",
        string? guild = null,
        KQ_GuildMemberPositionType? position = null
    )
    {
        if (guild == null)
            return scenario.StartInTown(nickname, level: 20).OpenGuildHall();

        var member = scenario.StartGuildMember(nickname, guild, level: 20, prepare: (hero, _) =>
        {
            if (position != null)
                Guild.FindByMember(hero.Service, hero.Account)!.Appoint(hero.Account, position.Value);
        });
        return member.OpenGuildHall();
    }

    /// <summary>Opens the form for a new guild, and types its name.</summary>
    private static void OpenFormForNewGuild(Player player, string name)
    {
        player.Idle().Tap("createTab");
        player.Idle().Tap("guildName");
        player.Type(name);
    }

    private static void SaveSettings(Player player)
    {
        player.Tap("apply");
        player.Answer("text_key_ui_guild_Infochange_ask", OK).WaitForText("Guild settings saved");
    }

    /// <summary>Clicks twice at the same position, and waits until the guilds have been loaded again.</summary>
    private static void DoubleClick(Player player, Vector2 position)
    {
        new Hand(player, "mouse", position).PressRepeatedly(pace: 6, seconds: 0.3f);
        player.Wait(2);
    }

    private static void SearchFor(Player player, string name)
    {
        player.Idle().Widget("wanted").Get<TextField>()!.Text = name;
        player.Tap("search");
    }
}
