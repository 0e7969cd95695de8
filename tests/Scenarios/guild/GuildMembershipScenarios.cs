using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>Tests that the game updates at once when a player joins a guild or is removed from it.</summary>
public sealed class GuildMembershipScenarios : IDisposable
{
    private const string GuildName = "Nightjar";

    private readonly Scenario scenario = new(setup: new() { Timetable = true });

    public void Dispose() => scenario.Dispose();

    /// <summary>In a plunder, guilds attack each other. It begins every day at 18:00.</summary>
    [Fact]
    public void Only_guild_members_see_the_plunder_button()
    {
        var master = StartMember("Bo");
        var guest = StartWithoutGuild("Ada");

        // Nobody sees the button before the plunder begins.
        Assert.False(master.CanTap("plunder"));
        scenario.AdvanceClockTo(18);
        master.WaitFor(() => master.CanTap("plunder"));
        Assert.False(guest.CanTap("plunder"));

        // The button appears when Ada joins the guild.
        Join(guest, master);
        guest.WaitFor(() => guest.CanTap("plunder"));

        // It disappears when she is kicked. The chat tells her that.
        master.RemoveFromGuild(guest);
        guest.WaitFor(() => !guest.CanTap("plunder") && guest.ChatContains("Ada was kicked from the guild."));
    }

    /// <summary>Each guild has a chat of its own. It has a tab in the chat window of the members.</summary>
    [Fact]
    public void The_chat_window_gets_a_guild_tab_when_the_player_joins_a_guild()
    {
        var master = StartMember("Bo");
        var guest = StartWithoutGuild("Ada");
        guest.Tap("chat");
        Assert.False(guest.WaitUntilIdle().CanTap("guildTab"));

        // The tab appears in the open window.
        Join(guest, master);
        guest.WaitFor(() => guest.CanTap("guildTab"));

        // It is still there when the window opens again.
        guest.PressEscape();
        guest.WaitUntilIdle().Tap("chat");
        guest.WaitFor(() => guest.CanTap("guildTab"));
    }

    /// <summary>If the master of a guild has been away for a week, another member can take over.</summary>
    [Fact]
    public void Players_learn_at_the_next_start_that_they_were_replaced_as_the_guild_master()
    {
        var master = StartMember("Bo");
        var successor = StartMember("Cy");

        // Cy takes over the guild while the master's game is closed.
        scenario.QuitGame(master);
        successor.Wait(1);
        scenario.AdvanceClock(TimeSpan.FromDays(8));
        TakeOverGuild(successor);

        // The service must not forget the news when it restarts.
        scenario.Service.Restart();
        master = StartAgain(master);
        master.WaitFor(() => master.ChatContains("Cy's new position: "));
    }

    /// <summary>Words for the guild must not reach strangers by mistake.</summary>
    [Fact]
    public void What_a_kicked_member_has_typed_for_the_guild_chat_is_not_sent_to_another_chat_by_itself()
    {
        const string Line = "Is anybody there?";
        var master = StartMember("Bo");
        var member = StartMember("Ada");
        TypeInGuildChat(member, Line);

        // The master kicks Ada before she sends the line.
        master.RemoveFromGuild(member);
        member.WaitFor(() => member.ChatContains("Ada was kicked from the guild."));
        member.Wait(0.5f);

        // Enter doesn't send it, but shows a message.
        member.Press(Key.Enter);
        member.WaitForText("You're no longer in a guild");
        member.Wait(1);
        Assert.False(master.ChatContains(Line));

        // Ada herself chooses the chat of the town, which everybody there can read. Now Enter sends the line.
        CloseMessageAndChooseTownChat(member);
        member.Press(Key.Enter);
        master.WaitFor(() => master.ChatContains(Line));
    }

    [Fact]
    public void Marked_buttons_lead_the_guild_master_to_a_join_request()
    {
        var master = StartMember("Bo");
        var guest = StartWithoutGuild("Ada");
        scenario.RequireJoinRequests();

        // This button in town leads to the guild hall.
        Assert.False(IsMarked(master, "guild"));

        // Ada asks to join while the master is disconnected. The mark appears when the master is connected again.
        scenario.Disconnect(master, GROUP_TYPE.CHAT_GUILD);
        guest.AskToJoinGuildOf(master);
        master.WaitFor(() => IsMarked(master, "guild"));

        // In the guild hall, further marks lead to the list of requests. They disappear with the last request.
        FollowMarksToRequests(master.OpenGuildHall());
        AcceptLastRequest(master, "Ada");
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

    /// <summary>Members can invite their friends.</summary>
    [Fact]
    public void A_guild_invitation_is_announced_in_the_chat_and_marked_until_it_is_accepted()
    {
        var master = StartMember("Bo");
        var friend = StartWithoutGuild("Ada");
        scenario.MakeFriends(master, friend);

        InviteToGuild(friend, inviter: master);

        // In town, a marked button leads Ada to the invitation.
        friend.WaitFor(() => friend.ChatContains("The guild Nightjar invites you"));
        friend.WaitFor(() => IsMarked(friend, "guild"));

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

        // Cy, who is still in town, finds the guild in Ada's profile.
        long accountOfAda = firstGuest.Account.a_lSerialNO;
        secondGuest.Town.UserInfoBEGIN(secondGuest.Town.FindCHAR(accountOfAda));
        Assert.Equal(GuildName, secondGuest.TextOf("guildName"));

        void Accept(Player guest, string nickname)
        {
            const int FramesOfOneSecond = 60;
            master.WaitForText(nickname);
            master.WaitUntilIdle().TapInRow(nickname, "accept");
            guest.WaitFor(() => guest.IsInGuild, FramesOfOneSecond);
            master.WaitFor(() => !master.Shows(nickname), FramesOfOneSecond);
        }
    }

    [Fact]
    public void New_posts_appear_on_the_open_guild_board_without_disturbing_the_members()
    {
        var master = StartMember("Bo").OpenGuildHall();
        var member = StartMember("Ada").OpenGuildHall();
        OpenEmptyBoard(master, member);

        // Bo's post appears while Ada is writing one. She keeps the focus, and can go on.
        BeginPost(member, "Half a ti");
        Post(master, "Meet at nine");
        member.WaitFor(() => member.ListedPosts is ["Meet at nine"]);
        Assert.True(member.HasFocus);
        FinishPost(member, "tle");
        master.WaitFor(() => master.ListedPosts is ["Half a title", "Meet at nine"]);

        // Bo's next post moves hers down while the game asks whether to delete it. Still, the right one is deleted.
        BeginToDeletePost(member, "Half a title");
        Post(master, "At ten");
        member.WaitFor(() => member.ListedPosts.Length == 3);
        member.Tap("OK");
        master.WaitFor(() => master.ListedPosts is ["At ten", "Meet at nine"]);
        Assert.Equal(["At ten", "Meet at nine"], member.WaitUntilIdle().ListedPosts);

        // A post that was sent while Ada was disconnected appears when she is connected again.
        scenario.Disconnect(member, GROUP_TYPE.CHAT_GUILD);
        Post(master, "At eleven");
        member.WaitFor(() => member.ListedPosts is ["At eleven", "At ten", "Meet at nine"]);
    }

    /// <summary>Returns whether a button has the mark that leads players to something new.</summary>
    private static bool IsMarked(Player player, string button) =>
        player.Find(button)!.Children.Any(child => child.Active && child.Get<Sprite>()?.SpriteName == "mark_new");

    /// <summary>Opens the list of join requests in the guild hall, where each button on the way has a mark.</summary>
    private static void FollowMarksToRequests(Player master)
    {
        master.WaitFor(() => IsMarked(master, "manage"));
        master.Picture("marked");
        master.WaitUntilIdle().Tap("manage");
        master.WaitUntilIdle().Picture("marked_tab");
        Assert.True(IsMarked(master, "requestsTab"));
        master.Tap("requestsTab");
    }

    private static void AcceptLastRequest(Player master, string guest)
    {
        master.WaitForText(guest);
        master.WaitUntilIdle().TapInRow(guest, "accept");
        master.WaitForText("No join requests.");
    }

    private static void TypeInGuildChat(Player member, string line)
    {
        member.Tap("chat");
        member.WaitAndTap("guildTab");
        member.Wait(0.3f);
        member.Type(line);
    }

    /// <summary>Closes the message, whose button has a countdown, and chooses the town in the list of chats.</summary>
    private static void CloseMessageAndChooseTownChat(Player player)
    {
        player.Tap("countdown");
        player.WaitAndTap("group");
        player.WaitAndTap("toChannel");
    }

    private static void OpenEmptyBoard(Player master, Player member)
    {
        master.Tap("boardTab");
        member.Tap("boardTab");
        master.WaitForText("No posts yet.");
        member.WaitForText("No posts yet.");
    }

    private static void BeginPost(Player player, string beginOfTitle)
    {
        player.Tap("write");
        player.WaitUntilIdle().Type(beginOfTitle);
    }

    private static void FinishPost(Player player, string restOfTitle)
    {
        player.Type(restOfTitle);
        player.Press(Key.Enter);
        player.Type("And a body");
        player.Tap("post");
    }

    private static void Post(Player player, string title)
    {
        player.WritePost(title);
        player.Tap("post");
    }

    /// <summary>Taps the button that deletes the post. The game asks whether the player is sure.</summary>
    private static void BeginToDeletePost(Player player, string title)
    {
        player.WaitUntilIdle().TapInRow(title, "delete");
        player.WaitFor(() => player.CanTap("OK"));
    }

    private static void Join(Player guest, Player member)
    {
        guest.AskToJoinGuildOf(member);
        guest.WaitFor(() => guest.IsInGuild && guest.IsConnectedTo(GROUP_TYPE.CHAT_GUILD), frames: 1200);
    }

    /// <summary>Sends an invitation to the guild, as its panel for friends does.</summary>
    private static void InviteToGuild(Player friend, Player inviter)
    {
        long friendAccount = friend.Account.a_lSerialNO;
        inviter.Account.Start(
            inviter.Account.DoAPI_GUILD_SAVE_INVITE(
                GuildInviteAction.Invite,
                friendAccount,
                inviter.GuildId,
                vResult: null
            )
        );
    }

    private static void TakeOverGuild(Player successor)
    {
        successor.OpenGuildHall().Tap("takeOver");
        successor.WaitAndTap("OK");
        successor.WaitFor(() => successor.GuildPosition == KQ_GuildMemberPositionType.owner);
        successor.WaitFor(() => successor.Find("takeOver") == null);
    }

    /// <summary>Starts the closed game of a player again, and goes to the town.</summary>
    private Player StartAgain(Player player)
    {
        player = scenario.StartGame(Path.GetFileName(player.DataFolder));
        player.AcceptQuestionsUntil(() => player.ScenesSeen.Contains(KQ_Constant.m_strSceneTown));
        return player;
    }

    /// <summary>Starts a member in the town. The first one is the guild's master.</summary>
    private Player StartMember(string nickname) => scenario.StartGuildMember(nickname, GuildName);

    private Player StartWithoutGuild(string nickname)
    {
        var player = scenario.StartInTown(nickname, level: 30);
        player.WaitFor(() => player.IsConnectedTo(GROUP_TYPE.CHAT_CHANNEL));
        return player;
    }
}
