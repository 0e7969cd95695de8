using Orvane.Service;
using Position = Orvane.Game.KQ_GuildMemberPositionType;

namespace Orvane.Scenarios;

/// <summary>Tests that open windows of the guild hall show what other members change.</summary>
public sealed class GuildHallUpdateScenarios : IDisposable
{
    private const string GuildName = "Nightjar";

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Open_guild_windows_update_when_the_members_position_changes()
    {
        var master = EnterHall("Bo");
        var member = EnterHall("Ada");

        // The member becomes an elder, and then a deputy ("subowner"). Deputies can change the settings, and elders
        // can't. While the position changes, the text that the member is writing is kept.
        master.AppointInGuild(member, Position.elder);
        master.AppointInGuild(member, Position.subowner);
        member.Idle().Tap("manage");
        member.Idle().Tap("motto");
        member.Type("Raids at ni");
        master.AppointInGuild(member, Position.elder);
        member.WaitFor(() => !member.CanTap("apply") && member.Shows("Only the guild master"));
        master.AppointInGuild(member, Position.subowner);
        member.WaitFor(() => member.CanTap("apply"));
        Assert.Equal("Raids at ni", member.Widget("motto").Get<TextField>()!.Text);
        member.Back();

        // Only the master can level up guild skills.
        member.Idle().Tap("guildSkills");
        master.Idle().Tap("guildSkills");
        Assert.True(master.CanTap("raiseArmor"));
        Assert.False(member.CanTap("raiseArmor"));
        master.AppointInGuild(member, Position.owner);
        member.WaitFor(() => member.CanTap("raiseArmor") && !master.CanTap("raiseArmor"));
    }

    /// <summary>Members earn honour, which counts for themselves and for their guild.</summary>
    [Fact]
    public void Honour_earned_by_a_member_updates_the_open_guild_hall_and_the_open_rankings()
    {
        var bo = EnterHall("Bo");
        var ada = EnterHall("Ada");

        // Bo earns honour, which Ada sees at once and after a new visit.
        EarnHonour(bo, 7);
        ada.WaitFor(() => DescribeHonour(ada) == "7 in total: Bo 7, Ada 0");
        ada.GoTo(KQ_Constant.m_strSceneTown).SettleInTown().OpenGuildHall();
        ada.WaitFor(() => DescribeHonour(ada) == "7 in total: Bo 7, Ada 0");

        // Ada earns honour, while she looks at the ranking in the hall, and Bo at the one in town.
        ada.Idle().Tap("rankingTab");
        bo.GoTo(KQ_Constant.m_strSceneTown);
        bo.Town.SelectOpenTotalRanking(KQ_TotalRankMainCategory.Guild, iIndex: 0);
        bo.Idle().Picture("rankings");
        ada.Idle();

        // Together, they have earned 12 honour.
        EarnHonour(ada, 5);
        ada.WaitFor(() => ada.TextOf("guildHonour") == "12" && ada.TextOf("ownHonour") == "5");
        ada.Picture("ranking");

        // The ranking in town shows the guild twice: in the list, and below it as the player's own guild.
        bo.WaitFor(() => bo.Texts.Count(text => text == "12") == 2);

        void EarnHonour(Player player, int amount)
        {
            long account = player.Account.a_lSerialNO;
            scenario.InService(service => Guild.FindByMember(service, account)!.AddHonour(account, amount));
        }

        static string DescribeHonour(Player viewer)
        {
            var rows = viewer.Ask(Scenes.FindAll<KQ_GuildMemberItemCtrl>);
            var members = rows.ConvertAll(row => $"{row.a_vGuildMember!.a_strMemberName} {row.m_vHonor.PlainText}");
            return $"{viewer.TextOf("honour")} in total: {string.Join(", ", members)}";
        }
    }

    [Fact]
    public void The_open_guild_board_gives_a_new_master_the_delete_and_pin_buttons()
    {
        var master = EnterHall("Bo");
        var member = EnterHall("Ada");
        master.Idle().Tap("boardTab");
        member.Idle().Tap("boardTab");
        master.WritePost("Meet at nine");
        master.Tap("post");

        // Only the master can delete the posts of others.
        member.WaitForText("Meet at nine");
        Assert.False(member.CanTap("delete"));

        // The master hands the guild over.
        master.AppointInGuild(member, Position.owner);
        member.WaitFor(() => member.CanTap("delete"));

        // Only the master can pin posts.
        member.Tap("write");
        Assert.True(member.Idle().CanTap("pin"));
        Assert.True(PinButton().Usable);

        // The new master gives the guild back.
        member.AppointInGuild(master, Position.owner);
        member.WaitFor(() => !PinButton().Usable);

        Button PinButton() => member.Widget("pin").Get<Button>()!;
    }

    [Fact]
    public void The_guild_hall_shows_changes_missed_during_a_disconnect()
    {
        var master = EnterHall("Bo");
        var leavingMember = EnterHall("Cy");
        var viewer = EnterHall("Ada");
        viewer.Idle().Tap("guildSkills");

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

    /// <summary>A guild has skills, which are bonuses for all its members.</summary>
    [Fact]
    public void A_guild_skill_levelled_up_during_a_disconnect_also_counts_outside_the_hall()
    {
        var master = EnterHall("Bo");
        var member = EnterHall("Ada");
        member.GoTo(KQ_Constant.m_strSceneInven).Idle();

        // The member is in the inventory, and misses the notice about the new level.
        scenario.Disconnect(member, GROUP_TYPE.CHAT_GUILD);
        master.LevelUpArmourcraft();

        // After the reconnect, the member's game knows the new level, without a visit to the hall.
        member.WaitFor(() => LevelOfArmourcraft(member) == 1, frames: 3000);
    }

    /// <summary>A guild has skills, which are bonuses for all its members.</summary>
    [Fact]
    public void A_guild_skill_levelled_up_during_a_members_hero_selection_counts_afterwards()
    {
        var master = EnterHall("Bo");

        // The member has started the game, but has not selected a hero yet.
        var member = scenario.StartHero(
            KQ_ResMGR.CharacterScene,
            level: 30,
            prepare: (hero, _) => Guilds.JoinOrCreate(hero.Service, hero.Account, GuildName),
            nickname: "Ada"
        );

        // The master's game learns the new level from the same notice as other members, so the notice has been sent.
        master.LevelUpArmourcraft();
        master.WaitFor(() => LevelOfArmourcraft(master) == 1);

        // Now the member enters the town with the hero.
        member.GoTo(KQ_Constant.m_strSceneTown).WaitFor(() => member.IsOnline(GROUP_TYPE.CHAT_GUILD));

        Assert.Equal(1, LevelOfArmourcraft(member.Idle()));
    }

    [Fact]
    public void A_new_post_can_be_written_while_the_last_one_is_sent_and_failed_drafts_return()
    {
        var ada = EnterHall("Ada");
        ada.Tap("boardTab");

        // The request with the first post takes a while. Meanwhile, Ada writes the second one.
        MakeSlow(KQ_API.kq_save_guild_notice_1);
        FillInPost("First");
        ada.Tap("post");
        ada.Wait(0.3f);
        FillInPost("Second");
        ada.WaitForText("First");
        Assert.Equal("Second", GetDraftTitle());

        // The service refuses the second post, and its automatic retry. When Ada opens the form again, it is still
        // there.
        ada.Faults.Fail(KQ_API.kq_save_guild_notice_1, Fault.Refused, times: 2);
        ada.Tap("post");
        ada.Answer("text_key_error_connect", "text_key_ui_ignore").Idle().Tap("write");
        Assert.Equal("Second", GetDraftTitle());

        // Unlike WritePost, this doesn't wait until the player is idle.
        void FillInPost(string title)
        {
            ada.WaitAndTap("write");
            ada.Wait(0.3f);
            ada.Type(title);
            ada.Press(Key.Enter);
            ada.Type("Words");
        }

        string GetDraftTitle() => ada.Idle().Widget("subject").Get<TextField>()!.Text;
    }

    [Fact]
    public void A_draft_post_stays_pinned_until_it_is_posted()
    {
        var ada = EnterHall("Ada");
        ada.Tap("boardTab");

        // Close the form and open it again.
        ada.Idle().Tap("write");
        ada.Idle().Type("Gate at nine");
        ada.Tap("pin");
        ada.Back();
        ada.Idle().Tap("write");
        Assert.True(IsPinned());

        // The service refuses the post, and its automatic retry. The draft is kept, and still has its pin.
        ada.Idle().Tap("words");
        ada.Type("Bring potions.");
        ada.Faults.Fail(KQ_API.kq_save_guild_notice_1, Fault.Refused, times: 2);
        ada.Tap("post");
        ada.Answer("text_key_error_connect", "text_key_ui_ignore").Idle().Tap("write");
        Assert.True(IsPinned());

        // The post has been sent, so the next one begins without a pin.
        ada.Idle().Tap("post");
        ada.WaitForText("Gate at nine");
        ada.Idle().Tap("write");
        Assert.False(IsPinned());

        bool IsPinned() => ada.Idle().Widget("pin").Get<Toggle>()!.Value;
    }

    [Fact]
    public void A_post_with_a_lost_reply_is_not_posted_twice_unless_it_is_written_again()
    {
        var ada = EnterHall("Ada");
        ada.Idle().Tap("boardTab");

        // The post arrives, but the replies to it and to the automatic retry don't. So Ada's game believes that it has
        // failed.
        ada.WritePost("Gate at nine");
        ada.Faults.Fail(KQ_API.kq_save_guild_notice_1, Fault.Lost, times: 2);
        ada.Tap("post");
        ada.Answer("text_key_error_connect", "text_key_ui_ignore");

        // The draft is still in the form, and Ada sends it again.
        ada.Idle().Tap("write");
        ada.Idle().Tap("post");
        Assert.Single(ada.Idle().ListedPosts, "Gate at nine");

        // A new post with the same words is another post.
        ada.WritePost("Gate at nine");
        ada.Tap("post");
        Assert.Equal(2, ada.Idle().ListedPosts.Count(title => title == "Gate at nine"));
    }

    [Fact]
    public void The_selected_ranking_stays_open_when_guild_members_change()
    {
        var master = EnterHall("Bo");
        var viewer = EnterHall("Ada");
        var changedMember = EnterHall("Cy");
        viewer.Idle().Tap("nextCategory");
        string selectedRanking = viewer.Idle().TextOf("category");

        // One member gets a new position, and is then removed from the guild. Two are left.
        master.AppointInGuild(changedMember, Position.elder);
        master.RemoveFromGuild(changedMember);
        viewer.WaitForText("2 / 20");

        Assert.Equal(selectedRanking, viewer.Idle().TextOf("category"));
    }

    [Fact]
    public void An_accepted_player_is_a_member_at_once_even_if_the_notice_precedes_the_reply()
    {
        var master = EnterHall("Bo");
        var guest = EnterHallWithoutGuild("Ada");
        int guild = master.GuildId;

        // Ada has asked to join the guild (the 0 means that she was not invited), and the master looks at the list of
        // requests.
        long account = guest.Account.a_lSerialNO;
        scenario.InService(service =>
            service.Db.Execute($"INSERT INTO guild_application VALUES ({account}, {guild}, 0, {service.Now})")
        );
        master.OpenJoinRequests();
        master.WaitForText("Ada");
        master.Idle();

        // The master accepts her. The reply to that takes longer than the notice to all members.
        MakeSlow(KQ_API.kq_guild_save_invite);
        master.TapInRow("Ada", "accept");
        master.WaitFor(() => !master.Shows("Ada"));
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
        scenario.RequireJoinRequests();
        guest.AskToJoinGuildOf(master);
        master.WaitFor(() => master.Account.a_bHasGuildRequests);

        // The master opens the list. While it is still loading, the guest cancels the request.
        master.Idle().Tap("manage");
        MakeSlow(KQ_API.kq_guild_load_charinfo);
        master.Idle().Tap("requestsTab");
        master.Wait(0.5f);
        guest.CancelJoinRequest(master);
        master.WaitFor(() => !master.Account.a_bHasGuildRequests);

        // The late reply still contains the request, but the list does not show it.
        Assert.False(master.Idle().Shows(Guest));
    }

    [Fact]
    public void Deleting_an_account_removes_its_guild_join_request()
    {
        var master = EnterHall("Bo");
        var guest = EnterHallWithoutGuild("Ada");
        scenario.RequireJoinRequests();
        guest.AskToJoinGuildOf(master);
        master.WaitFor(() => master.Account.a_bHasGuildRequests);
        master.OpenJoinRequests();
        master.WaitForText("Ada");

        // Ada deletes her account. Her request disappears from the open list, and so does the mark for new requests.
        guest.Idle();
        guest.Account.Start(guest.Account.DoAPI_DELETE_ACCOUNT());

        master.WaitFor(() => !master.Account.a_bHasGuildRequests && !master.Shows("Ada"));
    }

    [Fact]
    public void A_deleted_invitation_disappears_from_the_open_list_when_clicked()
    {
        var guest = EnterHallWithoutGuild("Ada");
        AddApplication(guest, isInvitation: true);
        guest.Idle().Tap("refresh");
        guest.WaitForText("Invites you!");

        // The guild disappears, and the game gets no notice of that.
        scenario.InService(service => service.Db.Execute($"DELETE FROM guild"));
        guest.Idle().TapInRow(GuildName, "refuse");

        // A message says that the guild no longer exists. Then the list is loaded again.
        guest.Answer("text_key_ui_guild_error_1102", "text_key_ui_ok");
        guest.WaitForText("No guilds are recruiting.");
    }

    [Fact]
    public void A_deleted_join_request_disappears_from_the_open_list_when_clicked()
    {
        var guest = EnterHallWithoutGuild("Ada");
        AddApplication(guest, isInvitation: false);
        guest.Idle().Tap("myRequests");
        guest.WaitForText(GuildName);

        // The request disappears, and the game gets no notice of that.
        scenario.InService(service => service.Db.Execute($"DELETE FROM guild_application"));
        guest.Idle().Tap("withdraw");

        // A message says that the request no longer exists. Then the list is loaded again.
        guest.Answer("text_key_ui_guild_error_1104", "text_key_ui_ok");
        guest.WaitForText("No requests sent yet.");
    }

    private static byte LevelOfArmourcraft(Player member) =>
        member.Account.a_vGuild!.SkillOf(KQ_GuildSkillKind.ArmorBuff)!.a_btLevel;

    private Player EnterHall(string nickname) => scenario.StartGuildMember(nickname, GuildName).OpenGuildHall();

    private Player EnterHallWithoutGuild(string nickname) => scenario.StartInTown(nickname, level: 30).OpenGuildHall();

    /// <summary>From now on, replies to this call take two and a half seconds.</summary>
    private void MakeSlow(KQ_API slowCall)
    {
        string name = CallTable.NameOf(slowCall);
        scenario.Lockstep.Fate = (_, call) => call == name ? Mishap.Slow : Mishap.None;
    }

    /// <summary>Creates a guild, with an invitation for this player or a request by them.</summary>
    private void AddApplication(Player guest, bool isInvitation)
    {
        long account = guest.Account.a_lSerialNO;
        scenario.InService(service =>
        {
            long master = Veterans.CreatePlayer(service, "Host", level: 1, "host").Account;
            int guild = Guilds.JoinOrCreate(service, master, GuildName).Id;
            service.Db.Execute(
                $"INSERT INTO guild_application VALUES ({account}, {guild}, {isInvitation}, {service.Now})"
            );
        });
    }
}
