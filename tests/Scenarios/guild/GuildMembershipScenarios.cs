using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>Tests that the game updates at once when a player joins a guild or is removed from it.</summary>
public sealed class GuildMembershipScenarios : IDisposable
{
    private const string GuildName = "Nightjar";

    private readonly Scenario scenario = new(setup: new() { Timetable = true });

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Joining_a_guild_shows_the_plunder_button_and_the_guild_chat_tab()
    {
        var master = StartMember("Bo");
        var guest = StartWithoutGuild("Ada");

        // The plunder begins, a battle between guilds. Only their members see its button.
        scenario.AdvanceTo(18);
        master.WaitFor(() => master.CanTap("plunder"));
        Assert.False(guest.CanTap("plunder"));

        // Once Ada is a member, her game shows the button and the tab.
        Join(guest, master);

        guest.WaitFor(() => guest.CanTap("plunder"));
        guest.Tap("chat");
        guest.WaitFor(() => guest.CanTap("guildTab"));
    }

    [Fact]
    public void An_open_chat_window_gets_the_guild_tab_when_the_player_joins_a_guild()
    {
        var master = StartMember("Bo");
        var guest = StartWithoutGuild("Ada");
        guest.Tap("chat");

        // Each guild has a chat of its own, with a tab for its members.
        Join(guest, master);

        guest.WaitFor(() => guest.CanTap("guildTab"));
    }

    [Fact]
    public void The_plunder_button_disappears_after_a_guild_kick()
    {
        var master = StartMember("Bo");
        var member = StartMember("Ada");

        // The plunder begins, a battle between guilds. Only their members see its button.
        scenario.AdvanceTo(18);
        member.WaitFor(() => member.CanTap("plunder"));

        master.RemoveFromGuild(member);

        member.WaitFor(() => !member.CanTap("plunder"));
        member.Answer("text_key_guild_expelled", "text_key_ui_ok");
    }

    [Fact]
    public void Kicks_and_master_changes_while_the_game_was_closed_are_reported_at_the_next_start()
    {
        var master = StartMember("Bo");
        var member = StartMember("Ada");
        var successor = StartMember("Cy");

        // The master kicks a member whose game is closed.
        long kickedAccount = member.Account.a_lSerialNO;
        scenario.Quit(member);
        master.ChangeGuild(GuildMemberAction.Remove, kickedAccount);
        StartAgain(member).Answer("text_key_guild_expelled", "text_key_ui_ok");

        // The master has not played for a week, so another member can take over the guild.
        scenario.Quit(master);
        successor.Wait(1);
        scenario.Advance(TimeSpan.FromDays(8));

        // The game of the old master is closed, and hears of the change only at its next start.
        successor.ChangeGuild(GuildMemberAction.Succeed, successor.Account.a_lSerialNO);
        master = StartAgain(master);
        master.WaitFor(() => master.HasRead("Cy's new position: "));

        Player StartAgain(Player player)
        {
            // The service holds the notice back for up to three seconds, to wait for the client that has caused it.
            successor.Wait(4);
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
        var master = StartMember("Bo");
        var member = StartMember("Ada");
        member.Tap("chat");
        member.WaitAndTap("guildTab");
        member.Wait(0.3f);
        member.Type(Draft);

        // The player is kicked while writing, and then presses Enter to send the text.
        master.RemoveFromGuild(member);
        member.Answer("text_key_guild_expelled", "text_key_ui_ok");
        member.Wait(0.5f);
        member.Press(Key.Enter);
        member.WaitForText("You're no longer in a guild");
        member.Wait(1);
        Assert.False(master.HasRead(Draft));

        // Close the message with its button, which shows a countdown. Then select the chat of the town's channel, which
        // everybody there can read.
        member.Tap("countdown");
        member.WaitAndTap("group");
        member.WaitAndTap("toChannel");
        member.Press(Key.Enter);
        master.WaitFor(() => master.HasRead(Draft));
    }

    [Fact]
    public void Join_requests_mark_the_guild_masters_buttons_and_appear_in_the_open_list()
    {
        var master = StartMember("Bo");
        var firstGuest = StartWithoutGuild("Ada");
        var secondGuest = StartWithoutGuild("Cy");
        scenario.RequireJoinRequests();

        // As long as nobody has asked to join, no button is marked.
        Assert.False(IsMarked(master, "more"));
        Assert.False(IsMarked(master, "guild"));

        // The guest sends the request while the guild master is disconnected. The master sees it after reconnecting.
        scenario.Disconnect(master, GROUP_TYPE.CHAT_GUILD);
        firstGuest.AskToJoinGuildOf(master);
        master.WaitFor(() => IsMarked(master, "more") && IsMarked(master, "guild"));

        // The marked buttons lead the master to the list of requests.
        master.OpenGuildHall();
        master.WaitFor(() => IsMarked(master, "manage"));
        master.Picture("marked");
        master.Idle().Tap("manage");
        master.Idle().Picture("marked_tab");
        Assert.True(IsMarked(master, "requestsTab"));
        master.Tap("requestsTab");
        master.WaitForText("Ada");

        // The open list shows a new request, and removes one that was cancelled.
        secondGuest.AskToJoinGuildOf(master);
        master.WaitForText("Cy");
        firstGuest.CancelJoinRequest(master);
        master.WaitFor(() => !master.Shows("Ada"));

        // Without requests, the marks disappear.
        master.Idle().TapInRow("Cy", "accept");
        master.WaitForText("No join requests.");
        Assert.False(IsMarked(master, "requestsTab"));
        Assert.False(IsMarked(master, "manage"));
    }

    [Fact]
    public void Pending_join_requests_leave_no_mark_for_a_kicked_member()
    {
        var master = StartMember("Bo");
        var member = StartMember("Ada");
        var guest = StartWithoutGuild("Cy");
        scenario.RequireJoinRequests();
        guest.AskToJoinGuildOf(master);

        // Every member hears of the request.
        member.WaitFor(() => member.Account.a_iGuildRequests == 1);

        // Only members need to know, so the mark disappears with the membership.
        master.RemoveFromGuild(member);

        Assert.False(member.Account.a_bHasGuildRequests);
    }

    [Fact]
    public void A_guild_invitation_is_announced_in_chat_marked_and_can_be_accepted()
    {
        var master = StartMember("Bo");
        var friend = StartWithoutGuild("Ada");
        long masterAccount = master.Account.a_lSerialNO;
        long friendAccount = friend.Account.a_lSerialNO;
        scenario.InService(service => Friends.AddFriendship(service, masterAccount, friendAccount));

        // The master invites a friend. In town, marks on two buttons lead the friend to the invitation.
        master.Account.Start(
            master.Account.DoAPI_GUILD_SAVE_INVITE(
                GuildInviteAction.Invite,
                friendAccount,
                master.GuildId,
                vResult: null
            )
        );
        friend.WaitFor(() => friend.HasRead("The guild Nightjar invites you"));
        friend.WaitFor(() => IsMarked(friend, "more") && IsMarked(friend, "guild"));

        // After the friend has accepted it, there is nothing new in the guild hall.
        friend.OpenGuildHall().TapInRow(GuildName, "accept");
        friend.WaitFor(() => friend.IsInGuild, frames: 1200);
        Assert.False(friend.Account.a_bHasGuildRequests);
    }

    [Fact]
    public void Accepting_a_request_in_the_open_list_makes_the_player_a_member_at_once()
    {
        var master = StartMember("Bo");
        var firstGuest = StartWithoutGuild("Ada");
        var secondGuest = StartWithoutGuild("Cy");
        scenario.RequireJoinRequests();
        firstGuest.AskToJoinGuildOf(master);
        secondGuest.AskToJoinGuildOf(master);
        master.OpenGuildHall();
        master.OpenJoinRequests();

        // Within a second, each guest is a member, and is no longer in the list of requests.
        Accept(firstGuest, "Ada");
        Accept(secondGuest, "Cy");

        void Accept(Player guest, string nickname)
        {
            const int FramesOfOneSecond = 60;
            master.WaitForText(nickname);
            master.Idle().TapInRow(nickname, "accept");
            guest.WaitFor(() => guest.IsInGuild, FramesOfOneSecond);
            master.WaitFor(() => !master.Shows(nickname), FramesOfOneSecond);
        }
    }

    [Fact]
    public void The_open_guild_board_updates_when_others_post_or_delete()
    {
        var master = StartMember("Bo").OpenGuildHall();
        var member = StartMember("Ada").OpenGuildHall();
        master.Tap("boardTab");
        member.Tap("boardTab");
        master.WaitForText("No posts yet.");
        member.WaitForText("No posts yet.");

        // The master posts something while the member is writing. That doesn't interrupt the member.
        member.Tap("write");
        member.Idle().Type("Half a ti");
        Post(master, "Meet at nine");
        member.WaitFor(() => member.ListedPosts is ["Meet at nine"]);
        Assert.True(member.HasFocus);

        // The text field still has the focus, so the member goes on writing, and sends the post.
        member.Type("tle");
        member.Press(Key.Enter);
        member.Type("And a body");
        member.Tap("post");
        master.WaitFor(() => master.ListedPosts is ["Half a title", "Meet at nine"]);

        // The master posts again, while the member is asked whether to delete a post. The right post is deleted.
        member.Idle().TapInRow("Half a title", "delete");
        member.WaitFor(() => member.CanTap("OK"));
        Post(master, "At ten");
        member.WaitFor(() => member.ListedPosts.Length == 3);
        member.Tap("OK");
        master.WaitFor(() => master.ListedPosts is ["At ten", "Meet at nine"]);
        Assert.Equal(["At ten", "Meet at nine"], member.Idle().ListedPosts);

        // The member also gets a post that was written during a disconnect.
        scenario.Disconnect(member, GROUP_TYPE.CHAT_GUILD);
        Post(master, "At eleven");
        member.WaitFor(() => member.ListedPosts is ["At eleven", "At ten", "Meet at nine"]);

        static void Post(Player player, string title)
        {
            player.WritePost(title);
            player.Tap("post");
        }
    }

    /// <summary>Returns whether a button has the mark that leads players to something new.</summary>
    private static bool IsMarked(Player player, string button) =>
        player.Find(button)!.Children.Any(child => child.Active && child.Get<Sprite>()?.SpriteName == "mark_new");

    private static void Join(Player guest, Player member)
    {
        guest.AskToJoinGuildOf(member);
        guest.WaitFor(() => guest.IsInGuild && guest.IsOnline(GROUP_TYPE.CHAT_GUILD), frames: 1200);
    }

    /// <summary>Starts a member in the town. The first one is the guild's master.</summary>
    private Player StartMember(string nickname) => scenario.StartGuildMember(nickname, GuildName);

    private Player StartWithoutGuild(string nickname)
    {
        var player = scenario.StartInTown(nickname, level: 30);
        player.WaitFor(() => player.IsOnline(GROUP_TYPE.CHAT_CHANNEL));
        return player;
    }
}
