using Orvane.Service;
using Position = Orvane.Game.KQ_GuildMemberPositionType;

namespace Orvane.Scenarios;

/// <summary>Tests that open windows of the guild hall show what other members change.</summary>
public sealed class GuildHallUpdateScenarios : IDisposable
{
    private const string GuildName = "Nightjar";
    private const int FramesToReconnect = 3000;

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    /// <summary>Deputies can change the settings of the guild, and elders can only read them.</summary>
    [Fact]
    public void Open_guild_settings_follow_the_members_position_and_keep_unsaved_text()
    {
        var master = EnterHall("Bo");
        var member = EnterHall("Ada");

        // Make the member a deputy ("subowner"). Only elders can become deputies.
        master.AppointInGuild(member, Position.elder);
        master.AppointInGuild(member, Position.subowner);

        // The member is writing a new description. Meanwhile, the master makes them an elder again.
        member.WaitUntilIdle().Tap("manage");
        member.WaitUntilIdle().Tap("motto");
        member.Type("Raids at ni");
        master.AppointInGuild(member, Position.elder);
        member.WaitFor(() => !member.CanTap("apply") && member.Shows("Only the guild master"));

        // As a deputy, the member can go on writing.
        master.AppointInGuild(member, Position.subowner);
        member.WaitFor(() => member.CanTap("apply"));
        Assert.Equal("Raids at ni", member.Widget("motto").Get<TextField>()!.Text);
    }

    /// <summary>
    /// Only the guild master can level up guild skills. Each level costs the guild a point, and a reset gives all
    /// points back.
    /// </summary>
    [Fact]
    public void The_open_list_of_guild_skills_updates_after_each_change_and_when_there_is_a_new_master()
    {
        var master = EnterHall("Bo");
        var member = EnterHall("Ada");
        master.WaitUntilIdle().Tap("guildSkills");
        member.WaitUntilIdle().Tap("guildSkills");

        // The member has no button that levels up a skill.
        Assert.Null(member.WaitUntilIdle().Find("raiseArmor"));

        // The new level costs one of three points.
        LevelUpArmourcraftInList(master);
        member.WaitFor(() => member.ChatContains("Armourcraft is now level 1."));
        Assert.Equal("2", member.TextOf("points"));

        // After the reset, only the weapon skill has a level. Every guild has that from the beginning.
        ResetSkills(master);
        member.WaitFor(() => member.TextOf("points") == "3" && SumOfSkillLevels(member) == 1);

        // The new master gets the button that the old master loses.
        master.WaitUntilIdle().AppointInGuild(member, Position.owner);
        member.WaitFor(() => member.CanTap("raiseArmor") && !master.CanTap("raiseArmor"));
    }

    /// <summary>Members earn honour, which counts for themselves and for their guild.</summary>
    [Fact]
    public void Honour_earned_by_a_member_appears_at_once_in_the_guild_hall_and_in_open_rankings()
    {
        var bo = EnterHall("Bo");
        var ada = EnterHall("Ada");

        // Bo earns honour. Ada sees it at once, and also after a new visit.
        EarnHonour(bo, 7);
        WaitForHonourInHall(ada, member: "Bo", honour: "7");
        ada.GoTo(KQ_Constant.m_strSceneTown).ArriveInTown().OpenGuildHall();
        WaitForHonourInHall(ada, member: "Bo", honour: "7");
        Assert.Equal("0", GetHonourInList(ada, of: "Ada"));

        // Ada earns 5 honour too, so the guild has 12. The ranking in town shows that twice: in the list, and below it
        // for the player's own guild.
        OpenGuildRankings(inHall: ada, inTown: bo);
        EarnHonour(ada, 5);
        ada.WaitFor(() => ada.TextOf("guildHonour") == "12" && ada.TextOf("ownHonour") == "5");
        bo.WaitFor(() => bo.Texts.Count(text => text == "12") == 2);
        ada.Picture("ranking");
    }

    [Fact]
    public void Only_the_current_guild_master_can_delete_and_pin_posts_on_the_open_board()
    {
        var oldMaster = EnterHall("Bo");
        var newMaster = EnterHall("Ada");
        oldMaster.WaitUntilIdle().Tap("boardTab");
        newMaster.WaitUntilIdle().Tap("boardTab");
        oldMaster.WritePost("Meet at nine");
        oldMaster.Tap("post");

        // Ada can't delete the post of another member until she is the master.
        newMaster.WaitForText("Meet at nine");
        Assert.False(newMaster.CanTap("delete"));
        oldMaster.AppointInGuild(newMaster, Position.owner);
        newMaster.WaitFor(() => newMaster.CanTap("delete"));

        // She can also pin a new post, until she gives the guild back.
        newMaster.Tap("write");
        Assert.True(newMaster.WaitUntilIdle().CanTap("pin"));
        var pinButton = newMaster.Widget("pin").Get<Button>()!;
        Assert.True(pinButton.Usable);
        newMaster.AppointInGuild(oldMaster, Position.owner);
        newMaster.WaitFor(() => !pinButton.Usable);
    }

    [Fact]
    public void The_guild_hall_shows_changes_missed_during_a_disconnect()
    {
        var master = EnterHall("Bo");
        var leavingMember = EnterHall("Cy");
        var viewer = EnterHall("Ada");
        viewer.WaitUntilIdle().Tap("guildSkills");

        // The guild has three of 20 members.
        viewer.WaitForText("3 / 20");

        // While Ada's guild chat is disconnected, the guild loses a member and levels up a skill.
        scenario.Disconnect(viewer, GROUP_TYPE.CHAT_GUILD);
        master.LevelUpArmourcraft();
        leavingMember.RemoveFromGuild(leavingMember);
        master.WaitForText("2 / 20");

        // Ada's game shows both: two members are left, and the new level has cost one of three skill points.
        viewer.WaitFor(() => viewer.Shows("2 / 20") && viewer.TextOf("points") == "2");
    }

    /// <summary>
    /// Guild skills, such as armourcraft, are bonuses for all members. The guild's chat tells their games about new
    /// levels.
    /// </summary>
    [Fact]
    public void Members_who_were_not_in_the_guild_chat_get_new_levels_of_guild_skills_later()
    {
        var master = EnterHall("Bo");

        // The member is still selecting a hero when the skill is levelled up. Nobody is in a chat there.
        var member = scenario.StartHero(
            KQ_ResMGR.CharacterScene,
            level: 30,
            prepare: (hero, _) => hero.JoinGuild(GuildName),
            nickname: "Ada"
        );
        master.LevelUpArmourcraft();
        master.WaitFor(() => LevelOfArmourcraft(master) == 1);
        member.GoTo(KQ_Constant.m_strSceneTown).WaitFor(() => member.IsConnectedTo(GROUP_TYPE.CHAT_GUILD));
        Assert.Equal(1, LevelOfArmourcraft(member.WaitUntilIdle()));

        // The member's chat is disconnected when the skill is levelled up again. The game knows the new level after it
        // has reconnected, even in the inventory.
        member.GoTo(KQ_Constant.m_strSceneInven).WaitUntilIdle();
        scenario.Disconnect(member, GROUP_TYPE.CHAT_GUILD);
        master.LevelUpArmourcraft();
        member.WaitFor(() => LevelOfArmourcraft(member) == 2, FramesToReconnect);
    }

    [Fact]
    public void The_draft_of_a_guild_post_is_not_lost_when_another_post_arrives_or_the_service_refuses_it()
    {
        var ada = EnterHall("Ada");
        ada.Tap("boardTab");

        // Sending the first post takes a while. When it appears, Ada is already writing the second one.
        MakeSlow(KQ_API.kq_save_guild_notice_1);
        WritePostAtOnce(ada, "First");
        ada.Tap("post");
        ada.Wait(0.3f);
        WritePostAtOnce(ada, "Second");
        ada.WaitForText("First");
        Assert.Equal("Second", GetDraftTitle(ada));

        // The service refuses the second post. It is still there when Ada opens the form again.
        FailToPost(ada);
        ada.WaitUntilIdle().Tap("write");
        Assert.Equal("Second", GetDraftTitle(ada));
    }

    [Fact]
    public void A_draft_post_stays_pinned_until_it_is_posted()
    {
        var ada = EnterHall("Ada");
        ada.Tap("boardTab");
        ada.WritePost("Gate at nine");
        ada.Tap("pin");

        // The draft stays pinned when the form is closed and opened again.
        ada.PressEscape();
        ada.WaitUntilIdle().Tap("write");
        Assert.True(IsDraftPinned(ada));

        // It also stays pinned when the service refuses the post.
        FailToPost(ada.WaitUntilIdle());
        ada.WaitUntilIdle().Tap("write");
        Assert.True(IsDraftPinned(ada));

        // Now the post is sent. The next draft is not pinned.
        ada.WaitUntilIdle().Tap("post");
        ada.WaitForText("Gate at nine");
        ada.WaitUntilIdle().Tap("write");
        Assert.False(IsDraftPinned(ada));
    }

    [Fact]
    public void A_post_with_a_lost_reply_is_not_posted_twice_unless_it_is_written_again()
    {
        var ada = EnterHall("Ada");
        ada.WaitUntilIdle().Tap("boardTab");

        // The post arrives, but the replies to it and to the automatic retry don't. So Ada's game believes that it has
        // failed.
        ada.WritePost("Gate at nine");
        ada.Faults.Fail(KQ_API.kq_save_guild_notice_1, Fault.Lost, times: 2);
        ada.Tap("post");
        ada.AnswerMessageBox("text_key_error_connect", "text_key_ui_ignore");

        // The draft is still in the form, and Ada sends it again.
        ada.WaitUntilIdle().Tap("write");
        ada.WaitUntilIdle().Tap("post");
        Assert.Single(ada.WaitUntilIdle().ListedPosts, "Gate at nine");

        // A new post with the same words is another post.
        ada.WritePost("Gate at nine");
        ada.Tap("post");
        Assert.Equal(2, ada.WaitUntilIdle().ListedPosts.Count(title => title == "Gate at nine"));
    }

    /// <summary>The guild hall lists the members, and on further pages their ranks in the guild war.</summary>
    [Fact]
    public void The_open_page_of_the_member_list_stays_open_when_guild_members_change()
    {
        var master = EnterHall("Bo");
        var viewer = EnterHall("Ada");
        var changedMember = EnterHall("Cy");
        viewer.WaitUntilIdle().Tap("nextCategory");
        string openPage = viewer.WaitUntilIdle().TextOf("category");

        // Cy gets a new position, and is then removed from the guild. Two members are left.
        master.AppointInGuild(changedMember, Position.elder);
        master.RemoveFromGuild(changedMember);
        viewer.WaitForText("2 / 20");

        Assert.Equal(openPage, viewer.WaitUntilIdle().TextOf("category"));
    }

    /// <summary>
    /// The service replies to the master's game, which then tells the accepted player. This must also work if the
    /// request has already disappeared from the master's list.
    /// </summary>
    [Fact]
    public void An_accepted_player_is_a_member_at_once_even_if_the_request_disappears_before_the_reply()
    {
        const string Guest = "Ada";
        var master = EnterHall("Bo");
        var guest = EnterHallWithoutGuild(Guest);
        AskToJoin(guest, master);
        master.OpenJoinRequests();
        master.WaitForText(Guest);
        master.WaitUntilIdle();

        // The master accepts the guest. The reply is slow, so a notice to all members removes the request from the list
        // first.
        MakeSlow(KQ_API.kq_guild_save_invite);
        master.TapInRow(Guest, "accept");
        master.WaitFor(() => !master.Shows(Guest));
        Assert.False(guest.IsInGuild);

        // The reply arrives. A moment later, the guest is a member.
        master.WaitFor(() => master.Account.IsSyncAPI());
        master.Wait(0.25f);
        Assert.True(guest.IsInGuild);
    }

    [Fact]
    public void A_late_list_reply_does_not_restore_a_cancelled_join_request()
    {
        const string Guest = "Ada";
        var master = EnterHall("Bo");
        var guest = EnterHallWithoutGuild(Guest);
        AskToJoin(guest, master);

        // The master opens the list. While it is still loading, the guest cancels the request.
        master.WaitUntilIdle().Tap("manage");
        MakeSlow(KQ_API.kq_guild_load_charinfo);
        master.WaitUntilIdle().Tap("requestsTab");
        master.Wait(0.5f);
        guest.CancelJoinRequest(master);
        master.WaitFor(() => !master.Account.a_bHasGuildRequests);

        // The late reply still contains the request, but the list does not show it.
        Assert.False(master.WaitUntilIdle().Shows(Guest));
    }

    [Fact]
    public void The_open_list_of_join_requests_contains_only_players_who_still_want_to_join()
    {
        var master = EnterHall("Bo");
        var ada = EnterHallWithoutGuild("Ada");
        var cy = EnterHallWithoutGuild("Cy");
        AskToJoin(ada, master);
        master.OpenJoinRequests();
        master.WaitForText("Ada");

        // Cy asks to join too, and Ada cancels her request.
        cy.AskToJoinGuildOf(master);
        master.WaitForText("Cy");
        ada.CancelJoinRequest(master);
        master.WaitFor(() => !master.Shows("Ada"));

        // The master's game gets no notice when Cy's request is deleted, but returning to the tab updates the list.
        DeleteAllJoinRequests();
        LeaveRequestsAndReturn(master);
        master.WaitForText("No join requests.");

        // Cy asks again, and then deletes his account. The mark for new requests disappears too.
        cy.AskToJoinGuildOf(master);
        master.WaitForText("Cy");
        DeleteAccount(cy);
        master.WaitFor(() => !master.Shows("Cy") && !master.Account.a_bHasGuildRequests);
    }

    /// <summary>The game gets no notice when a request or an invitation is deleted.</summary>
    [Fact]
    public void A_click_on_a_deleted_join_request_or_invitation_tells_why_it_has_no_effect()
    {
        var guest = EnterHallWithoutGuild("Ada");

        // Ada withdraws a request that has been deleted.
        AddApplication(guest, isInvitation: false);
        guest.WaitUntilIdle().Tap("myRequests");
        guest.WaitForText(GuildName);
        DeleteAllJoinRequests();
        guest.WaitUntilIdle().Tap("withdraw");
        guest.AnswerMessageBox("text_key_ui_guild_error_1104", "text_key_ui_ok");
        guest.WaitUntilIdle().PressEscape();

        // She refuses an invitation of a guild that has been deleted.
        AddApplication(guest, isInvitation: true);
        guest.WaitUntilIdle().Tap("refresh");
        guest.WaitFor(() => guest.CanTap("refuse"));
        scenario.InService(service => service.Db.Execute($"DELETE FROM guild"));
        guest.WaitUntilIdle().TapInRow(GuildName, "refuse");
        guest.AnswerMessageBox("text_key_ui_guild_error_1102", "text_key_ui_ok");
    }

    private static int SumOfSkillLevels(Player member) =>
        member.Account.a_vGuild!.a_vSKILLs.Sum(skill => skill.a_btLevel);

    private static void LevelUpArmourcraftInList(Player master)
    {
        master.WaitUntilIdle().Tap("raiseArmor");
        master.WaitAndTap("Yes");
    }

    private static void ResetSkills(Player master)
    {
        master.WaitUntilIdle().Picture("skills");
        master.Tap("Reset");
        master.WaitAndTap("Yes");
    }

    private static byte LevelOfArmourcraft(Player member) =>
        member.Account.a_vGuild!.SkillOf(KQ_GuildSkillKind.ArmorBuff)!.a_btLevel;

    /// <summary>Returns the honour that the open list of members shows for one of them.</summary>
    private static string GetHonourInList(Player viewer, string of)
    {
        var rows = viewer.InGame(Scenes.FindAll<KQ_GuildMemberItemCtrl>);
        return rows.Find(row => row.a_vGuildMember!.a_strMemberName == of)?.m_vHonor.PlainText ?? "";
    }

    /// <summary>Waits until the hall shows this honour for the whole guild, and in the list for the member.</summary>
    private static void WaitForHonourInHall(Player viewer, string member, string honour) =>
        viewer.WaitFor(() => viewer.TextOf("honour") == honour && GetHonourInList(viewer, of: member) == honour);

    /// <summary>One player opens the ranking of guilds in the guild hall, and another one that in town.</summary>
    private static void OpenGuildRankings(Player inHall, Player inTown)
    {
        inHall.WaitUntilIdle().Tap("rankingTab");
        inTown.GoTo(KQ_Constant.m_strSceneTown);
        inTown.Town.SelectOpenTotalRanking(KQ_TotalRankMainCategory.Guild, iIndex: 0);
        inTown.WaitUntilIdle().Picture("rankings");
        inHall.WaitUntilIdle();
    }

    /// <summary>Unlike WritePost, this doesn't wait until the last post has been sent.</summary>
    private static void WritePostAtOnce(Player player, string title)
    {
        player.WaitAndTap("write");
        player.Wait(0.3f);
        player.Type(title);
        player.Press(Key.Enter);
        player.Type("Words");
    }

    /// <summary>
    /// Tries to send the post in the open form. The service refuses it and the automatic retry, and the player ignores
    /// the message.
    /// </summary>
    private static void FailToPost(Player player)
    {
        player.Faults.Fail(KQ_API.kq_save_guild_notice_1, Fault.Refused, times: 2);
        player.Tap("post");
        player.AnswerMessageBox("text_key_error_connect", "text_key_ui_ignore");
    }

    private static string GetDraftTitle(Player player) =>
        player.WaitUntilIdle().Widget("subject").Get<TextField>()!.Text;

    private static bool IsDraftPinned(Player player) => player.WaitUntilIdle().Widget("pin").Get<Toggle>()!.Value;

    /// <summary>Deletes the requests in the service, without a notice to anybody.</summary>
    private void DeleteAllJoinRequests() =>
        scenario.InService(service => service.Db.Execute($"DELETE FROM guild_application"));

    /// <summary>Opens another tab of the guild's settings, and then the join requests again.</summary>
    private static void LeaveRequestsAndReturn(Player master)
    {
        master.WaitUntilIdle().Tap("settingsTab");
        master.WaitUntilIdle().Tap("requestsTab");
    }

    private static void DeleteAccount(Player player)
    {
        player.WaitUntilIdle();
        player.Account.Start(player.Account.DoAPI_DELETE_ACCOUNT());
    }

    private void EarnHonour(Player member, int amount)
    {
        long account = member.Account.a_lSerialNO;
        scenario.InService(service => Guild.FindByMember(service, account)!.AddHonour(account, amount));
    }

    /// <summary>Lets a player ask to join the master's guild, and waits until the master's game knows that.</summary>
    private void AskToJoin(Player guest, Player master)
    {
        scenario.RequireJoinRequests();
        guest.AskToJoinGuildOf(master);
        master.WaitFor(() => master.Account.a_bHasGuildRequests);
    }

    private Player EnterHall(string nickname) => scenario.StartGuildMember(nickname, GuildName).OpenGuildHall();

    private Player EnterHallWithoutGuild(string nickname) => scenario.StartInTown(nickname, level: 30).OpenGuildHall();

    /// <summary>From now on, replies to this call take two and a half seconds.</summary>
    private void MakeSlow(KQ_API slowCall)
    {
        string name = CallTable.NameOf(slowCall);
        scenario.Lockstep.Fate = (_, call) => call == name ? Mishap.Slow : Mishap.None;
    }

    /// <summary>
    /// Stores an invitation for this player or a request by them, and creates the guild if necessary. The player's game
    /// gets no notice of that.
    /// </summary>
    private void AddApplication(Player guest, bool isInvitation)
    {
        long account = guest.Account.a_lSerialNO;
        scenario.InService(service =>
        {
            var guild = Guild.FindByName(service, world: 1, GuildName);
            if (guild == null)
            {
                long master = Veterans.CreatePlayer(service, "Host", level: 1, "host").Account;
                guild = Guilds.JoinOrCreate(service, master, GuildName);
            }

            service.Db.Execute(
                $"INSERT INTO guild_application VALUES ({account}, {guild.Id}, {isInvitation}, {service.Now})"
            );
        });
    }
}
