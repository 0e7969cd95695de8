using Orvane.Service;

namespace Orvane.Scenarios;

public sealed class GuildScenarios
{
    private const string Hall = KQ_Constant.m_strSceneGuild;
    private const string OK = "text_key_ui_ok";

    private static ServiceSetup Peopled => new() { Residents = true };

    [Fact]
    public void A_new_player_can_search_for_a_guild_join_it_and_show_its_name_in_town()
    {
        using var scenario = new Scenario(setup: Peopled);
        var ada = scenario.StartInTown("Ada", 20);
        ada.TapSideButton("guild");
        ada.RunTo(Hall).WaitForText("Invites you!");
        ada.WaitForText("Up to twenty players");
        ClosePage(ada).Picture("search");
        Assert.Equal("0", ada.ScrollToRow("Dawn Patrol").Name);

        Search(ada, "no [b]ody");
        ada.WaitForText("No guild named 'no [b]ody' found.");
        ada.Idle().Back();
        Search(ada, "old oak inn");
        ada.WaitFor(() => !ada.Shows("Dawn Patrol"));
        ada.Idle().TapInRow("Old Oak Inn", "details");
        ada.WaitForText("9d ago");
        ada.WaitForText("Lv. 4");
        ada.Idle().Picture("details");
        ada.Back();
        ada.Idle().TapInRow("Old Oak Inn", "join");
        ada.WaitForText("6 / 20");
        ada.WaitFor(() => ada.IsOnline(GROUP_TYPE.CHAT_GUILD) && ada.HasRead("Ada has joined the guild."));
        ada.Idle().Picture("members");

        ada.Tap("takeOver");
        ada.WaitAndTap("OK");
        ada.WaitFor(() =>
            ada.Account.a_vGuildPersonalInfo.a_ePosition == KQ_GuildMemberPositionType.owner
            && ada.Find("takeOver") == null
        );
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

        ada.Idle().Press(Key.Y);
        ada.WaitFor(() => ada.Find("popup_chat") != null);
        ada.Idle().Back();
        ada.WaitFor(() => ada.Find("popup_chat") == null);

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
        using var scenario = new Scenario(setup: Peopled);
        var ada = ClosePage(scenario.StartInTown("Ada", 2).GoTo(Hall));
        ada.TapInRow("Old Oak Inn", "join");
        ada.WaitForText("Clear Wolf Hollow (1-3) to join a guild.");
        ada.Idle().Back();
        ada.Idle().Tap("createTab");
        ada.Idle().Tap("guildName");
        ada.Type("Newcomers");
        ada.Tap("found");
        ada.WaitForText("Clear The Ogre's Ring (1-8) to create a guild.");
    }

    [Fact]
    public void Resident_guilds_invite_and_greet_Korean_players_in_Korean()
    {
        using var scenario = new Scenario(setup: Peopled);
        var ada = Enter(scenario, "Ada");
        Localization.Language = "한국어";
        ada.TapInRow("Dawn Patrol", "details");
        ada.WaitForText("오르베인은 처음인가요? 우리도 그랬어요.\n누구나 환영하고, 무엇이든 물어봐도 됩니다.");
        ada.Idle().Picture("greeting");
        ada.Back();
        ada.Idle().TapInRow("Dawn Patrol", "accept");
        ada.WaitForText("7 / 20");
        ada.Idle().Tap("boardTab");
        ada.WaitForText("먼저 읽어 주세요");
        ada.Idle().Picture("greeting_board");
    }

    [Fact]
    public void Join_requests_can_be_cancelled_and_are_accepted_while_the_player_is_in_town()
    {
        using var scenario = new Scenario(setup: Peopled);
        var ada = Enter(scenario, "Ada");
        ada.TapInRow("Stormwatch", "ask");
        ada.WaitForText("Stormwatch only accepts heroes of level 40 or higher.");
        ada.Back();
        Search(ada.Idle(), "ember pact");
        ada.WaitFor(() => !ada.Shows("Dawn Patrol"));
        ada.Idle().TapInRow("Ember Pact", "ask");
        ada.WaitForText("You've asked to join Ember Pact.");
        ada.WaitForText("Dawn Patrol");
        ada.Idle().Tap("myRequests");
        ada.WaitFor(() => ada.CanTap("withdraw"));
        ada.Picture("own_requests");
        ada.Tap("withdraw");
        ada.WaitForText("No requests sent yet.");
        ada.Idle().Back();
        ada.Idle().TapInRow("Ember Pact", "ask");

        ada.Idle().GoTo("ui_castle_town01").SettleInTown();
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
        using var scenario = new Scenario(setup: Peopled);
        var ada = Enter(scenario, "Ada");
        Search(ada.Idle(), "ember pact");
        ada.WaitFor(() => !ada.Shows(HasInvitedAda));
        ada.Idle().RequireReactionTime();

        DoubleClick(ada, ada.Widget("ask").Get<Widget>()!.ScreenBounds.Centre);

        Assert.True(ada.Shows(HasInvitedAda));
        Assert.True(ada.CanTap("accept"));
    }

    /// <summary>The next guild moves up to where the player is clicking. Leaving it would cost a day.</summary>
    [Fact]
    public void A_double_click_that_refuses_an_invitation_does_not_join_the_next_guild()
    {
        const string Refused = "Dawn Patrol";
        using var scenario = new Scenario(setup: Peopled);
        var ada = Enter(scenario, "Ada");
        var refuse = ada.ScrollToRow(Refused).FindAll<Button>().Single(button => button.Owner.Name == "refuse");
        var place = refuse.Owner.Get<Widget>()!.ScreenBounds.Centre;
        ada.RequireReactionTime();

        DoubleClick(ada, place);
        Assert.False(ada.Shows(Refused));
        Assert.Null(ada.Account.a_vGuild);

        // A later click at the same place joins the next guild.
        ada.TapAt(place);
        ada.WaitForText("6 / 20");
    }

    [Fact]
    public void A_player_accepted_into_a_guild_during_a_fight_earns_honour_and_gets_its_bonus()
    {
        using var scenario = new Scenario(setup: Peopled);
        var ada = Enter(scenario, "Ada");
        ada.TapInRow("Ember Pact", "ask");
        ada.Idle()
            .EnterStage(StageIds.Adventure)
            .WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true }, Player.FramesToAScene);
        scenario.Advance(TimeSpan.FromSeconds(30));
        ada.WaitFor(() => ada.Account.a_vGuild != null && ada.IsOnline(GROUP_TYPE.CHAT_GUILD));
        int honour = ada.Account.a_vGuild!.a_iHonor;
        ada.Fight().LeaveStage();

        ada.GoTo(KQ_Constant.m_strSceneInven).SettleInInventory();
        ada.TapItem(ada.Account.GetCharacterDB()!.GetGearItem(KQ_EquipPart.weapon)!);
        ada.WaitAndTap("grow");
        ada.WaitForText("Guild Weaponcraft: +12%");

        ada.GoTo(Hall).WaitForText("7 / 20");
        Assert.Equal((honour + 1, 1), (ada.Account.a_vGuild!.a_iHonor, ada.Account.a_vMyGuildMember!.a_iHonor));
        ada.Idle().Tap("manage");
        ada.Idle().Picture("settings_read");
        Assert.Null(ada.Find("apply"));

        // A player who presses Enter twice stays in the guild.
        ada.PressByKeys(ada.Widget("Leave").FindAbove<Button>()!.Owner);
        ada.Wait(1);
        ada.Press(Key.Enter);
        ada.Idle();
        Assert.NotNull(ada.Account.a_vGuild);

        ada.Tap("Leave");
        ada.Answer("text_key_ui_delete_guild_message", OK).WaitForText("My requests");
        Assert.True(ada.HasRead("Ada has left the guild.") && !ada.IsOnline(GROUP_TYPE.CHAT_GUILD));
    }

    [Fact]
    public void A_new_guild_keeps_its_emblem_and_description_and_accepts_members()
    {
        using var scenario = new Scenario(setup: Peopled);
        var ada = Enter(scenario, "Ada");
        long gold = ada.Account.a_lGold;
        ada.Tap("createTab");
        ada.Idle().Tap("guildName");
        ada.Type("[b]{0} Co");
        foreach (var (tab, place) in new[] { ("markColours", 2), ("frames", 3), ("frameColours", 7), ("marks", 9) })
        {
            ada.Tap(tab);
            ada.Idle().Tap(ada.Widget("cells").Get<ListView>()!.FindRow<KQ_GuildSymbolItemCtrl>(place)!.Owner);
            ada.Picture(tab);
        }

        ada.Tap("nextType");
        ada.Tap("prevRegion");
        ada.Press(Key.Enter);
        ada.WaitFor(() =>
        {
            Assert.True(ada.Hides("text_key_guild_no_members"));
            Assert.DoesNotContain("0 / 20", ada.Texts);
            return ada.Shows("1 / 20");
        });
        var guild = ada.Account.a_vGuild!;
        Assert.Equal("[b]{0} Co", guild.a_strGuildName);
        Assert.Equal(0x07030209, guild.a_iSymbolID);
        Assert.Equal(3, guild.a_iGuildRecruitRegion);
        Assert.Equal(gold - 10_000, ada.Account.a_lGold);

        ada.Idle().Tap("manage");
        ada.Idle().Tap("motto");
        ada.Type("First line");
        ada.Press(Key.Enter);
        ada.Type("둘째 줄");
        ada.Picture("settings");
        ada.Tap("apply");
        ada.Answer("text_key_ui_guild_Infochange_ask", OK).WaitForText("Guild settings saved");

        scenario.Advance(TimeSpan.FromMinutes(2));
        ada.Idle().Tap("manage");
        ada.Idle().Tap("requestsTab");
        ada.WaitFor(() => ada.Find("accept") != null);
        ada.Idle().Picture("requests");
        var rows = ada.Widget("players").FindAll<KQ_GuildPlayerListItemCtrl>().Select(row => row.m_vName.Text).ToList();
        ada.TapInRow(rows[0], "refuse");
        ada.Idle().TapInRow(rows[1], "accept");
        ada.WaitForText("No join requests.");
        ada.WaitForText("2 / 20");
        ada.Idle().Back();
        ada.Idle().TapInRow(rows[1], "look");
        ada.WaitFor(() => ada.CanTap("addFriend"));
        ada.Picture("profile", 1);

        // Some residents send a friend request to every new player. Delete these requests, so that the player can send
        // one to any resident.
        scenario.InService(service => service.Db.Execute($"DELETE FROM friend_request"));
        ada.Tap("addFriend");
        ada.Answer("text_key_complete_invite_friend", OK);
        ada.Idle().Back();

        long own = ada.Account.a_lSerialNO;
        scenario.InService(service =>
            Friends.AddFriendship(service, own, Account.FindByNickname(service.Db, rows[0], 1)!.Serial)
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

        scenario.Service.Restart();
        ada = scenario.Restart(ada);
        ada.AcceptQuestionsUntil(() => ada.Account?.a_vGuild != null);
        Assert.Equal("First line\n둘째 줄", ada.Account.a_vGuild!.a_strDescription);
    }

    [Fact]
    public void Guild_changes_by_one_member_appear_at_once_for_the_others()
    {
        using var scenario = new Scenario();
        var (ada, bo) = (Enter(scenario, "Ada", "Dawn"), Enter(scenario, "Bo", "Dawn"));
        ada.Idle().Tap("guildSkills");
        bo.Idle().Tap("guildSkills");
        ada.Idle().Tap("raiseArmor");
        ada.WaitAndTap("Yes");
        bo.WaitFor(() => bo.HasRead("Armourcraft is now level 1."));
        Assert.Equal(("2", null), (bo.TextOf("points"), bo.Find("raiseArmor")));
        ada.Idle().Picture("skills");
        ada.Tap("Reset");
        ada.WaitAndTap("Yes");
        bo.WaitFor(() =>
            bo.TextOf("points") == "3" && bo.Account.a_vGuild!.a_vSKILLs.Sum(skill => skill.a_btLevel) == 1
        );
        bo.Idle().Back();
        ada.Idle().Back();

        ada.GoTo(Hall).WaitForText("2 / 20");
        ada.Idle().PressByKeys(ada.Widget("Bo").FindAbove<Button>()!.Owner);
        ada.WaitFor(() => ada.FocusedControl?.Name == "promote");
        foreach (var (button, position) in new[] { ("promote", "Elder"), ("promote", "Deputy"), ("demote", "Elder") })
        {
            ada.Idle().Tap(button);
            bo.WaitFor(() => bo.Texts.Contains(position) && bo.HasRead($"Bo's new position: {position}."), frames: 150);
        }

        ada.Idle().Picture("member");
        ada.Tap("handOver");
        ada.WaitAndTap("OK");
        bo.WaitFor(() => bo.Account.a_vGuildPersonalInfo.a_ePosition == KQ_GuildMemberPositionType.owner);
        ada.WaitFor(() =>
            ada.Account.a_vGuildPersonalInfo.a_ePosition == KQ_GuildMemberPositionType.member
            && ada.Find("handOver") == null
        );

        bo.Idle().Tap("manage");
        bo.Idle().Tap("leave");
        bo.Answer("text_key_ui_delete_guild_message", OK).Answer("text_key_ui_guild_dont_secede", OK);
        bo.Idle().Back();
        ada.Idle().Tap("boardTab");
        ada.Idle().Tap("write");
        bo.Idle().TapInRow("Ada");
        bo.Idle().Tap("expel");
        bo.WaitAndTap("OK");
        ada.WaitFor(() => ada.Shows("My requests") && ada.HasRead("Ada was kicked"));
        ada.Answer("You were kicked", "text_key_ui_ok");
        ada.Idle().TapInRow("Dawn", "join");
        ada.WaitForText("Try again in 23h 59m.");

        bo.WaitForText("1 / 20");
        bo.Idle().Tap("manage");
        bo.Idle().Tap("Disband");
        bo.Answer("text_key_ui_delete_guild_message", OK).WaitForText("No guilds are recruiting.");
    }

    [Fact]
    public void The_guild_board_keeps_pinned_posts_on_top_and_pages_both_ways()
    {
        using var scenario = new Scenario();
        var ada = Enter(scenario, "Ada", "Dawn");
        ada.Tap("boardTab");
        ada.WaitForText("No posts yet.");

        // Post 1 is written twice, because two identical posts in a row are allowed.
        foreach (int post in (int[])[0, 1, 1, 3, 4, 5, 6, 7, 8])
        {
            ada.Idle().Tap("write");
            ada.Idle().Type($"Title {post}");
            ada.Press(Key.Enter);
            ada.Type(post == 0 ? string.Concat(Enumerable.Repeat("A long notice that wraps. ", 9)) : "[FF0000]{0}");
            if (post == 0)
            {
                ada.Tap("pin");
                ada.Picture("writing");
            }

            ada.Tap("post");
        }

        ada.Idle().Picture("board");
        Assert.Equal([0, 8, 7, 6, 5, 4, 3], Titles());
        Assert.True(ada.Shows("[FF0000]{0}"));
        ada.Tap("nextPage");
        Assert.Equal([1, 1], Titles());
        ada.Tap("prevPage");
        ada.Idle().TapInRow("Title 8", "delete");
        ada.WaitAndTap("OK");
        Assert.Equal([0, 7, 6, 5, 4, 3, 1], Titles());

        List<int> Titles() =>
            [
                .. ada.Idle()
                    .Widget("posts")
                    .FindAll<KQ_GuildNoticeItemCtrl>()
                    .Select(row => row.a_vNoticeDATA.a_strTitle[^1] - '0'),
            ];
    }

    [Fact]
    public void Gamepad_players_get_a_suggested_guild_name()
    {
        using var scenario = new Scenario();
        var ada = Enter(scenario, "Ada");
        ada.RequireReactionTime();
        long gold = ada.Account.a_lGold;
        ada.PressByKeys(ada.Widget("createTab"), Key.PadSouth);
        ada.Wait(1);
        var name = ada.Widget("guildName").Get<TextField>()!;
        string first = name.Text;
        Assert.InRange(first.Length, 3, 12);
        ada.Picture("suggested");
        ada.Tap("searchTab");
        ada.Idle().PressByKeys(ada.Widget("createTab"), Key.PadSouth);
        Assert.Equal(first, name.Text);

        // While the name field has the focus, the A button suggests another name. Typed text replaces the suggestion
        // and is kept when the player changes the tab.
        ada.Press(Key.PadDown);
        ada.FocusedControl = name.Owner;
        name.Focus();
        Strike();
        Assert.NotEqual(first, name.Text);
        ada.Type("Pad Hall");
        Assert.Equal("Pad Hall", name.Text);
        ada.Tap("searchTab");
        ada.Idle().PressByKeys(ada.Widget("createTab"), Key.PadSouth);
        Assert.Equal("Pad Hall", name.Text);
        ada.PressByKeys(ada.Widget("found").Find<Button>()!.Owner, Key.PadSouth);
        ada.WaitForText("1 / 20");
        Assert.Equal(("Pad Hall", gold - 10_000), (ada.Account.a_vGuild!.a_strGuildName, ada.Account.a_lGold));

        void Strike()
        {
            for (int stroke = 0; stroke < 10; stroke++)
            {
                ada.Press(Key.PadSouth);
                ada.Wait(0.3f);
            }
        }
    }

    [Fact]
    public void Enter_finishes_the_guild_name_and_then_creates_the_guild()
    {
        using var scenario = new Scenario();
        var ada = Enter(scenario, "Ada");
        ada.RequireReactionTime();
        long gold = ada.Account.a_lGold;
        ada.PressByKeys(ada.Widget("createTab"));
        ada.Wait(1);
        ada.Widget("guildName").Get<TextField>()!.Focus();
        ada.Type("Moon Hall");

        ada.Press(Key.Enter);
        ada.Wait(0.4f);
        Assert.Equal(gold, ada.Account.a_lGold);

        ada.Press(Key.Enter);
        ada.WaitForText("1 / 20");
        Assert.Equal(gold - 10_000, ada.Account.a_lGold);
    }

    [Fact]
    public void Residents_join_an_open_guild_and_earn_honour_that_raises_its_grade()
    {
        using var scenario = new Scenario(setup: Peopled);
        var ada = Enter(scenario, "Ada");
        ada.Tap("createTab");
        ada.Idle().Tap("guildName");
        ada.Type("Newcomers");

        // The first press ends the text input, and the second one founds the guild.
        ada.Press(Key.Enter);
        ada.Press(Key.Enter);
        ada.WaitFor(() => ada.Shows("1 / 20") && ada.IsOnline(GROUP_TYPE.CHAT_GUILD));
        foreach (int members in new[] { 2, 3, 4, 5, 5 })
        {
            scenario.Advance(TimeSpan.FromSeconds(61));
            ada.Idle().WaitForText($"{members} / 20");
        }

        scenario.InService(service =>
            Assert.All(
                service.Db.QueryColumn<long>(
                    $"SELECT account FROM guild_member JOIN guild ON guild = id WHERE name = {"Newcomers"}"
                ),
                member => Assert.InRange(Orvane.Service.Presence.SecondsSinceOnline(service, member), 0, 600)
            )
        );
        scenario.Advance(TimeSpan.FromDays(3));
        ada.WaitFor(() => ada.HasRead("grade 2"));
        ada.Idle().Tap("guildSkills");
        Assert.Equal("6", ada.Idle().TextOf("points"));
    }

    [Fact]
    public void The_guild_ranking_keeps_its_page_and_plain_members_cannot_accept_requests()
    {
        using var scenario = new Scenario();
        scenario.InService(service =>
        {
            for (int number = 10; number < 31; number++)
            {
                Guilds.JoinOrCreate(
                    service,
                    Veterans.CreatePlayer(service, $"M{number}", 1, $"d{number}").Account,
                    $"Inn{number}"
                );
            }
            long asking = Veterans.CreatePlayer(service, "Cy", 20, "cy").Account;
            service.Db.Execute($"INSERT INTO guild_application VALUES ({asking}, 1, 0, {service.Now})");
        });
        var ada = Enter(scenario, "Ada", "Inn10");
        ada.Tap("rankingTab");
        ada.Idle().Tap("nextPage");
        ada.Idle().Tap("membersTab");
        ada.Idle().Tap("rankingTab");
        Assert.Equal(("2", true), (ada.Idle().TextOf("page"), ada.Shows("Inn30")));
        ada.Tap("nextPage");
        ada.Answer("text_key_ui_rank_last_page", OK).Idle().Tap("prevPage");
        Assert.Equal(("1", true), (ada.Idle().TextOf("page"), ada.Shows("Inn11")));

        ada.Tap("membersTab");
        ada.Idle().Tap("manage");
        ada.Idle().Tap("requestsTab");
        ada.Idle().TapInRow("Cy", "accept");
        ada.WaitForBox("text_key_have_none_authority").Picture("no_authority");
        Assert.Equal(0, scenario.Faults.CountOf(KQ_API.kq_guild_save_invite));

        ada.Tap("countdown");
        scenario.InService(service => service.Db.Execute($"DELETE FROM guild_application"));
        ada.Idle().Tap("settingsTab");
        ada.Idle().Tap("requestsTab");
        ada.WaitForText("No join requests.");
    }

    [Fact]
    public void The_screen_of_a_full_guild_allocates_nothing_while_idle()
    {
        using var scenario = new Scenario();
        scenario.InService(service =>
            Enumerable
                .Range(0, 19)
                .Select(n =>
                    Guilds.JoinOrCreate(service, Veterans.CreatePlayer(service, $"M{n}", 1, $"d{n}").Account, "Dawn")
                )
                .ToList()
        );
        var ada = Enter(scenario, "Ada", "Dawn");
        ada.WaitForText("20 / 20");

        // Some of the measured periods contain keep-alive messages, so only the lowest value counts.
        Assert.Equal(0, Enumerable.Range(0, 5).Min(_ => ada.BytesOfFrames(30)));
    }

    [Fact]
    public void The_guild_tutorial_opens_the_guild_hall_and_joining_counts_for_the_challenge()
    {
        using var scenario = new Scenario(setup: Peopled) { Meets = Meets.Tutorials };
        var ada = scenario.StartHero(level: 19, prepare: TutorialScenarios.Owing(KQ_TutorialTYPE.Guild));
        ada.RunTo("ui_castle_town01").Wait(6);
        TutorialScenarios.Follow(ada, KQ_TutorialTYPE.Guild);
        Assert.Equal(Hall, Scenes.Current);
        Assert.Null(ada.Find("popup_inapp_webview"));

        var counted = ada.Count(KQ_MissionConditionType.guild_join);
        ada.Idle().TapInRow("Dawn Patrol", "accept");
        ada.WaitForText("7 / 20");
        Assert.NotEqual([0], counted());
    }

    [Fact]
    public void Leaving_a_guild_while_the_chats_are_disconnected_takes_effect_after_a_reconnect()
    {
        using var scenario = new Scenario();
        var ada = Enter(scenario, "Ada", "Lanterns");
        scenario.Service.RoomServer.Disconnect();
        ada.WaitFor(() => !ada.IsOnline(GROUP_TYPE.CHAT_CHANNEL) && !ada.IsOnline(GROUP_TYPE.CHAT_GUILD));

        ada.Tap("manage");
        ada.WaitAndTap("settings/leave");
        ada.WaitAndTap("confirm");

        ada.WaitFor(() => ada.Account.a_vGuild == null, seconds: 0.1f);
        ada.AssertInSync();
    }

    private static Player Enter(
        Scenario scenario,
        string name,
        string? guild = null,
        KQ_GuildMemberPositionType? office = null
    )
    {
        var player = scenario.StartInTown(name, 20, prepare: (hero, _) =>
        {
            if (guild != null)
                Guilds.JoinOrCreate(hero.Service, hero.Account, guild);
            if (office is { } held)
                Guild.FindByMember(hero.Service, hero.Account)!.Appoint(hero.Account, held);
        });
        player
            .GoTo(Hall)
            .WaitFor(() =>
                player.Find("popup_inapp_webview") != null && (guild == null || player.IsOnline(GROUP_TYPE.CHAT_GUILD))
            );
        return ClosePage(player);
    }

    private static Player ClosePage(Player player)
    {
        player.Idle().Ask(() => KQ_GuildUI.Current!).CloseWebViewUI();
        return player.Idle();
    }

    /// <summary>Clicks twice at the same place, and waits until the guilds have been loaded again.</summary>
    private static void DoubleClick(Player player, Vector2 place)
    {
        new Hand(player, "mouse", place).PressRepeatedly(pace: 6, seconds: 0.3f);
        player.Wait(2);
    }

    private static void Search(Player player, string name)
    {
        player.Idle().Widget("wanted").Get<TextField>()!.Text = name;
        player.Tap("search");
    }
}
