using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>Tests that the game updates at once when a player joins a guild or is removed from it.</summary>
public sealed class GuildMembershipScenarios : IDisposable
{
    private readonly Scenario scenario = new(setup: new() { Timetable = true });

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Joining_a_guild_shows_the_plunder_button_and_the_guild_chat_tab()
    {
        var (master, guest) = (Enter("Bo", "Nightjar"), Enter("Ada"));
        scenario.AdvanceTo(18);
        master.WaitFor(() => master.CanTap("plunder"));
        Assert.False(guest.CanTap("plunder"));
        Join(guest, master);
        guest.WaitFor(() => guest.CanTap("plunder"));
        guest.Tap("chat");
        guest.WaitFor(() => guest.CanTap("guildTab"));
    }

    [Fact]
    public void An_open_chat_window_gets_the_guild_tab_when_the_player_joins_a_guild()
    {
        var (master, guest) = (Enter("Bo", "Nightjar"), Enter("Ada"));
        guest.Tap("chat");
        Join(guest, master);
        guest.WaitFor(() => guest.CanTap("guildTab"));
    }

    [Fact]
    public void The_plunder_button_disappears_after_a_guild_kick()
    {
        var (master, member) = (Enter("Bo", "Nightjar"), Enter("Ada", "Nightjar"));
        scenario.AdvanceTo(18);
        member.WaitFor(() => member.CanTap("plunder"));
        Expel(member, master);
        member.WaitFor(() => !member.CanTap("plunder"));
        member.Answer("text_key_guild_expelled", "text_key_ui_ok");
    }

    [Fact]
    public void Kicks_and_master_changes_while_the_game_was_closed_are_reported_at_the_next_start()
    {
        var (master, member, heir) = (Enter("Bo", "Nightjar"), Enter("Ada", "Nightjar"), Enter("Cy", "Nightjar"));
        var (guild, expelled) = (master.Account.a_vGuildPersonalInfo.a_iGuildNo, member.Account.a_lSerialNO);
        scenario.Quit(member);
        Act(master, GuildMemberAction.Remove, guild, expelled);
        Return(member).Answer("text_key_guild_expelled", "text_key_ui_ok");

        scenario.Quit(master);
        heir.Wait(1);
        scenario.Advance(TimeSpan.FromDays(8));
        Act(heir, GuildMemberAction.Succeed, guild, heir.Account.a_lSerialNO);
        master = Return(master);
        master.WaitFor(() => master.HasRead("Cy's new position: "));

        Player Return(Player player)
        {
            // The service holds the notice back for up to three seconds, to wait for the client that has caused it.
            heir.Wait(4);
            scenario.Service.Restart();
            player = scenario.Start(Path.GetFileName(player.DataFolder));
            player.AcceptQuestionsUntil(() => player.ScenesSeen.Contains(KQ_Constant.m_strSceneTown));
            return player;
        }
    }

    [Fact]
    public void A_guild_chat_draft_is_not_sent_after_a_kick_unless_another_channel_is_chosen()
    {
        const string Draft = "Is anybody there?";
        var (master, member) = (Enter("Bo", "Nightjar"), Enter("Ada", "Nightjar"));
        member.WaitFor(() => member.IsOnline(GROUP_TYPE.CHAT_GUILD));
        member.Tap("chat");
        member.WaitAndTap("guildTab");
        member.Wait(0.3f);
        member.Type(Draft);
        Expel(member, master);
        member.Answer("text_key_guild_expelled", "text_key_ui_ok");
        member.Wait(0.5f);
        member.Press(Key.Enter);
        member.WaitForText("You're no longer in a guild");
        member.Wait(1);
        Assert.False(master.HasRead(Draft));

        member.Tap("countdown");
        member.WaitAndTap("group");
        member.WaitAndTap("toChannel");
        member.Press(Key.Enter);
        master.WaitFor(() => master.HasRead(Draft));
    }

    [Fact]
    public void Join_requests_mark_the_guild_masters_buttons_and_appear_in_the_open_list()
    {
        var (master, guest, other) = (Enter("Bo", "Nightjar"), Enter("Ada"), Enter("Cy"));
        scenario.InService(service =>
            service.Db.Execute($"UPDATE guild SET recruit_type = {KQ_GuildRecruitType.request}")
        );
        Assert.False(Marked(master, "more") || Marked(master, "guild"));

        // The guest sends the request while the guild master is disconnected. The master sees it after reconnecting.
        scenario.Service.RoomServer.Disconnect(master.Account.a_lSerialNO, GROUP_TYPE.CHAT_GUILD);
        Ask(guest, master);
        master.WaitFor(() => Marked(master, "more") && Marked(master, "guild"));
        master.TapSideButton("guild");
        master.RunTo(KQ_Constant.m_strSceneGuild).Idle().Back();
        master.WaitFor(() => Marked(master, "manage"));
        master.Picture("marked");
        master.Idle().Tap("manage");
        master.Idle().Picture("marked_tab");
        Assert.True(Marked(master, "requestsTab"));
        master.Tap("requestsTab");
        master.WaitForText("Ada");

        Ask(other, master);
        master.WaitForText("Cy");
        Ask(guest, master, GuildInviteAction.Refuse);
        master.WaitFor(() => !master.Shows("Ada"));
        master.Idle().TapInRow("Cy", "accept");
        master.WaitForText("No join requests.");
        Assert.False(Marked(master, "requestsTab") || Marked(master, "manage"));
    }

    [Fact]
    public void Pending_join_requests_leave_no_mark_for_a_kicked_member()
    {
        var (master, member, guest) = (Enter("Bo", "Nightjar"), Enter("Ada", "Nightjar"), Enter("Cy"));
        scenario.InService(service =>
            service.Db.Execute($"UPDATE guild SET recruit_type = {KQ_GuildRecruitType.request}")
        );
        Ask(guest, master);
        member.WaitFor(() => member.Account.a_iGuildRequests == 1);
        Expel(member, master);
        Assert.False(member.Account.a_bHasGuildRequests);
    }

    [Fact]
    public void A_guild_invitation_is_announced_in_chat_marked_and_can_be_accepted()
    {
        var (master, guest) = (Enter("Bo", "Nightjar"), Enter("Ada"));
        var (host, friend, guild) = (
            master.Account.a_lSerialNO,
            guest.Account.a_lSerialNO,
            master.Account.a_vGuildPersonalInfo.a_iGuildNo
        );
        scenario.InService(service => Friends.AddFriendship(service, host, friend));
        master.Ask(() =>
            master.Account.Start(master.Account.DoAPI_GUILD_SAVE_INVITE(GuildInviteAction.Invite, friend, guild, null))
        );
        guest.WaitFor(() =>
            guest.HasRead("The guild Nightjar invites you") && Marked(guest, "more") && Marked(guest, "guild")
        );

        guest.TapSideButton("guild");
        guest.RunTo(KQ_Constant.m_strSceneGuild).Idle().Back();
        guest.Idle().TapInRow("Nightjar", "accept");
        guest.WaitFor(() => guest.Account.a_vGuild != null, 1200);
        Assert.False(guest.Account.a_bHasGuildRequests);
    }

    [Fact]
    public void Accepting_a_request_in_the_open_list_makes_the_player_a_member_at_once()
    {
        var (master, guest, other) = (Enter("Bo", "Nightjar"), Enter("Ada"), Enter("Cy"));
        scenario.InService(service =>
            service.Db.Execute($"UPDATE guild SET recruit_type = {KQ_GuildRecruitType.request}")
        );
        Ask(guest, master);
        Ask(other, master);
        master.GoTo(KQ_Constant.m_strSceneGuild).Idle().Back();
        master.Idle().Tap("manage");
        master.Idle().Tap("requestsTab");
        foreach (var (name, player) in new[] { ("Ada", guest), ("Cy", other) })
        {
            master.WaitForText(name);
            master.Idle().TapInRow(name, "accept");
            player.WaitFor(() => player.Account.a_vGuild != null, 60);
            master.WaitFor(() => !master.Shows(name), 60);
        }
    }

    [Fact]
    public void The_open_guild_board_updates_when_others_post_or_delete()
    {
        Player[] both = [Enter("Bo", "Nightjar"), Enter("Ada", "Nightjar")];
        foreach (var player in both)
        {
            player.GoTo(KQ_Constant.m_strSceneGuild).Idle().Back();
            player.Idle().Tap("boardTab");
            player.WaitForText("No posts yet.");
        }

        // Bo posts while Ada is writing a post, and again while Ada is asked to confirm the deletion of that post.
        var (master, member) = (both[0], both[1]);
        member.Tap("write");
        member.Idle().Type("Half a ti");
        Post(master, "Meet at nine");
        member.WaitFor(() => Titles(member) is ["Meet at nine"]);
        Assert.True(member.HasFocus);
        member.Type("tle");
        member.Press(Key.Enter);
        member.Type("And a body");
        member.Tap("post");
        master.WaitFor(() => Titles(master) is ["Half a title", "Meet at nine"]);

        member.Idle().TapInRow("Half a title", "delete");
        member.WaitFor(() => member.CanTap("OK"));
        Post(master, "At ten");
        member.WaitFor(() => Titles(member).Length == 3);
        member.Tap("OK");
        master.WaitFor(() => Titles(master) is ["At ten", "Meet at nine"]);
        Assert.Equal(Titles(master), Titles(member.Idle()));

        scenario.Service.RoomServer.Disconnect(member.Account.a_lSerialNO, GROUP_TYPE.CHAT_GUILD);
        Post(master, "At eleven");
        member.WaitFor(() => Titles(member).Length == 3);

        static void Post(Player player, string title)
        {
            player.Idle().Tap("write");
            player.Idle().Type(title);
            player.Press(Key.Enter);
            player.Type("By the old gate.");
            player.Tap("post");
        }

        static string[] Titles(Player player) =>
            [.. player.Widget("posts").FindAll<KQ_GuildNoticeItemCtrl>().Select(row => row.a_vNoticeDATA.a_strTitle)];
    }

    private static bool Marked(Player player, string button) =>
        player.Find(button)!.Children.Any(child => child.Active && child.Get<Sprite>()?.SpriteName == "mark_new");

    private static void Expel(Player member, Player master)
    {
        var (guild, serial) = (member.Account.a_vGuildPersonalInfo.a_iGuildNo, member.Account.a_lSerialNO);
        Act(master, GuildMemberAction.Remove, guild, serial);
        member.WaitFor(() => member.Account.a_vGuild == null, 1200);
    }

    private static void Act(Player actor, GuildMemberAction action, int guild, long member) =>
        actor.Ask(() => actor.Account.Start(actor.Account.DoAPI_GUILD_SAVE_MEMBER(action, guild, member, 0, 0, null)));

    private static void Join(Player guest, Player member)
    {
        Ask(guest, member);
        guest.WaitFor(() => guest.Account.a_vGuild != null && guest.IsOnline(GROUP_TYPE.CHAT_GUILD), 1200);
    }

    private static void Ask(Player guest, Player member, GuildInviteAction action = GuildInviteAction.Ask)
    {
        int guild = member.Account.a_vGuildPersonalInfo.a_iGuildNo;
        guest.Ask(() => guest.Account.Start(guest.Account.DoAPI_GUILD_SAVE_INVITE(action, guild, null)));
    }

    private Player Enter(string name, string? guild = null)
    {
        var player = scenario.StartInTown(name, 30, prepare: (hero, _) =>
        {
            if (guild != null)
                Guilds.JoinOrCreate(hero.Service, hero.Account, guild);
        });
        player.WaitFor(() => player.IsOnline(guild == null ? GROUP_TYPE.CHAT_CHANNEL : GROUP_TYPE.CHAT_GUILD));
        return player;
    }
}
