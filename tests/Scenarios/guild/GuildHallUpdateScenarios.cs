using Orvane.Service;
using Position = Orvane.Game.KQ_GuildMemberPositionType;

namespace Orvane.Scenarios;

/// <summary>Tests that open windows of the guild hall show what other members change.</summary>
public sealed class GuildHallUpdateScenarios : IDisposable
{
    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Open_guild_windows_update_when_the_members_position_changes()
    {
        var (master, member) = (Enter("Bo"), Enter("Ada"));
        Appoint(master, member, Position.elder);
        Appoint(master, member, Position.subowner);
        member.Idle().Tap("manage");
        member.Idle().Tap("motto");
        member.Type("Raids at ni");
        Appoint(master, member, Position.elder);
        member.WaitFor(() => !member.CanTap("apply") && member.Shows("Only the guild master"));
        Appoint(master, member, Position.subowner);
        member.WaitFor(() => member.CanTap("apply"));
        Assert.Equal("Raids at ni", member.Widget("motto").Get<TextField>()!.Text);
        member.Back();

        member.Idle().Tap("guildSkills");
        master.Idle().Tap("guildSkills");
        Assert.True(master.CanTap("raiseArmor") && !member.CanTap("raiseArmor"));
        Appoint(master, member, Position.owner);
        member.WaitFor(() => member.CanTap("raiseArmor") && !master.CanTap("raiseArmor"));
    }

    [Fact]
    public void Honour_earned_by_a_member_updates_the_guild_total_and_the_member_list()
    {
        var (bo, ada) = (Enter("Bo"), Enter("Ada"));
        long mate = bo.Account.a_lSerialNO;
        scenario.InService(service => Guild.FindByMember(service, mate)!.AddHonour(mate, 7));
        ada.WaitFor(() => Honours(ada) is "7 Bo 7, Ada 0");
        ada.GoTo(KQ_Constant.m_strSceneTown).GoTo(KQ_Constant.m_strSceneGuild).Idle();
        ada.WaitFor(() => Honours(ada) is "7 Bo 7, Ada 0");

        long own = ada.Account.a_lSerialNO;
        ada.Idle().Tap("rankingTab");
        bo.GoTo(KQ_Constant.m_strSceneTown)
            .Ask(() => bo.Town)
            .SelectOpenTotalRanking(KQ_TotalRankMainCategory.Guild, 0);
        bo.Idle().Picture("rankings");
        ada.Idle();
        scenario.InService(service => Guild.FindByMember(service, own)!.AddHonour(own, 5));
        ada.WaitFor(() => (ada.TextOf("guildHonour"), ada.TextOf("ownHonour")) is ("12", "5"));
        bo.WaitFor(() => bo.Texts.Count(text => text == "12") == 2);
        ada.Picture("ranking");

        string Honours(Player player) =>
            $"{player.TextOf("honour")} "
            + string.Join(
                ", ",
                player.Ask(() =>
                    Scenes
                        .FindAll<KQ_GuildMemberItemCtrl>()
                        .ConvertAll(row => $"{row.a_vGuildMember!.a_strMemberName} {row.m_vHonor.PlainText}")
                )
            );
    }

    [Fact]
    public void The_open_guild_board_gives_a_new_master_the_delete_and_pin_buttons()
    {
        var (master, member) = (Enter("Bo"), Enter("Ada"));
        foreach (var player in new[] { master, member })
            player.Idle().Tap("boardTab");
        master.Idle().Tap("write");
        master.Idle().Type("Meet at nine");
        master.Press(Key.Enter);
        master.Type("By the old gate.");
        master.Tap("post");
        member.WaitForText("Meet at nine");
        Assert.False(member.CanTap("delete"));
        Appoint(master, member, Position.owner);
        member.WaitFor(() => member.CanTap("delete"));

        member.Tap("write");
        Assert.True(member.Idle().CanTap("pin") && member.Widget("pin").Get<Button>()!.Usable);
        Appoint(member, master, Position.owner);
        member.WaitFor(() => !member.Widget("pin").Get<Button>()!.Usable);
    }

    [Fact]
    public void The_guild_hall_shows_changes_missed_during_a_disconnect()
    {
        var (master, other, member) = (Enter("Bo"), Enter("Cy"), Enter("Ada"));
        member.Idle().Tap("guildSkills");
        member.WaitForText("3 / 20");
        scenario.Service.RoomServer.Disconnect(member.Account.a_lSerialNO, GROUP_TYPE.CHAT_GUILD);
        RaiseArmour(master);
        Remove(other, other);
        master.WaitForText("2 / 20");
        member.WaitFor(() => member.Shows("2 / 20") && member.TextOf("points") == "2");
    }

    [Fact]
    public void A_guild_skill_levelled_up_during_a_disconnect_also_counts_outside_the_hall()
    {
        var (master, member) = (Enter("Bo"), Enter("Ada"));
        member.GoTo("ui_scene_inventory").Idle();
        scenario.Service.RoomServer.Disconnect(member.Account.a_lSerialNO, GROUP_TYPE.CHAT_GUILD);
        RaiseArmour(master);
        member.WaitFor(() => member.Account.a_vGuild!.SkillOf(KQ_GuildSkillKind.ArmorBuff)!.a_btLevel == 1, 3000);
    }

    [Fact]
    public void A_guild_skill_levelled_up_during_a_members_hero_selection_counts_afterwards()
    {
        var master = Enter("Bo");
        var member = scenario.StartHero(
            KQ_ResMGR.CharacterScene,
            30,
            prepare: (hero, _) => Guilds.JoinOrCreate(hero.Service, hero.Account, "Nightjar"),
            nickname: "Ada"
        );
        RaiseArmour(master);
        master.Idle();
        member.GoTo(KQ_Constant.m_strSceneTown).WaitFor(() => member.IsOnline(GROUP_TYPE.CHAT_GUILD));
        Assert.Equal(1, member.Idle().Account.a_vGuild!.SkillOf(KQ_GuildSkillKind.ArmorBuff)!.a_btLevel);
    }

    [Fact]
    public void A_new_post_can_be_written_while_the_last_one_is_sent_and_failed_drafts_return()
    {
        var ada = Enter("Ada");
        string save = CallTable.NameOf(KQ_API.kq_save_guild_notice_1);
        ada.Tap("boardTab");
        scenario.Lockstep.Fate = (_, call) => call == save ? Mishap.Slow : Mishap.None;
        Write("First");
        Write("Second", posts: false);
        ada.WaitForText("First");
        Assert.Equal("Second", ada.Idle().Widget("subject").Get<TextField>()!.Text);

        ada.Faults.Fail(KQ_API.kq_save_guild_notice_1, Fault.Refused, 2);
        ada.Tap("post");
        ada.Answer("text_key_error_connect", "text_key_ui_ignore").Idle().Tap("write");
        Assert.Equal("Second", ada.Idle().Widget("subject").Get<TextField>()!.Text);

        void Write(string title, bool posts = true)
        {
            ada.WaitAndTap("write");
            ada.Wait(0.3f);
            ada.Type(title);
            ada.Press(Key.Enter);
            ada.Type("Words");
            if (posts)
                ada.Tap("post");
            ada.Wait(0.3f);
        }
    }

    [Fact]
    public void A_draft_post_stays_pinned_until_it_is_posted()
    {
        var ada = Enter("Ada");
        ada.Tap("boardTab");
        ada.Idle().Tap("write");
        ada.Idle().Type("Gate at nine");
        ada.Tap("pin");
        ada.Back();
        ada.Idle().Tap("write");
        Assert.True(IsPinned());

        ada.Idle().Tap("words");
        ada.Type("Bring potions.");
        ada.Faults.Fail(KQ_API.kq_save_guild_notice_1, Fault.Refused, 2);
        ada.Tap("post");
        ada.Answer("text_key_error_connect", "text_key_ui_ignore").Idle().Tap("write");
        Assert.True(IsPinned());
        ada.Idle().Tap("post");
        ada.WaitForText("Gate at nine");
        ada.Idle().Tap("write");
        Assert.False(IsPinned());

        bool IsPinned() => ada.Idle().Widget("pin").Get<Toggle>()!.Value;
    }

    [Fact]
    public void A_post_with_a_lost_reply_is_not_posted_twice_unless_it_is_written_again()
    {
        var ada = Enter("Ada");
        Write(ada, "Gate at nine");
        ada.Faults.Fail(KQ_API.kq_save_guild_notice_1, Fault.Lost, 2);
        ada.Tap("post");
        ada.Answer("text_key_error_connect", "text_key_ui_ignore");
        ada.Idle().Tap("write");
        ada.Idle().Tap("post");
        Assert.Equal(1, ada.Idle().Texts.Count(text => text == "Gate at nine"));

        Write(ada, "Gate at nine");
        ada.Tap("post");
        Assert.Equal(2, ada.Idle().Texts.Count(text => text == "Gate at nine"));
    }

    [Fact]
    public void The_selected_ranking_stays_open_when_guild_members_change()
    {
        var (master, member, other) = (Enter("Bo"), Enter("Ada"), Enter("Cy"));
        member.Idle().Tap("nextCategory");
        string category = member.Idle().TextOf("category");
        Appoint(master, other, Position.elder);
        Remove(master, other);
        member.WaitForText("2 / 20");
        Assert.Equal(category, member.Idle().TextOf("category"));
    }

    [Fact]
    public void An_accepted_player_is_a_member_at_once_even_if_the_notice_precedes_the_reply()
    {
        var (master, guest) = (Enter("Bo"), Enter("Ada", null));
        var (guild, own) = (GuildOf(master), guest.Account.a_lSerialNO);
        scenario.InService(service =>
            service.Db.Execute($"INSERT INTO guild_application VALUES ({own}, {guild}, 0, {service.Now})")
        );
        master.Idle().Tap("manage");
        master.Idle().Tap("requestsTab");
        master.WaitForText("Ada");
        master.Idle();
        scenario.Lockstep.Fate = (_, call) =>
            call == CallTable.NameOf(KQ_API.kq_guild_save_invite) ? Mishap.Slow : Mishap.None;
        master.TapInRow("Ada", "accept");
        master.WaitFor(() => !master.Shows("Ada"));
        master.WaitFor(() => master.Account.IsSyncAPI());
        master.Wait(0.25f);
        Assert.NotNull(guest.Account.a_vGuild);
    }

    [Fact]
    public void A_late_list_reply_does_not_restore_a_cancelled_join_request()
    {
        const string Guest = "Ada";
        var (master, guest) = (Enter("Bo"), Enter(Guest, null));
        int guild = GuildOf(master);
        scenario.InService(service =>
            service.Db.Execute($"UPDATE guild SET recruit_type = {KQ_GuildRecruitType.request}")
        );
        Ask(GuildInviteAction.Ask);
        master.WaitFor(() => master.Account.a_bHasGuildRequests);
        master.Idle().Tap("manage");
        scenario.Lockstep.Fate = (_, call) =>
            call == CallTable.NameOf(KQ_API.kq_guild_load_charinfo) ? Mishap.Slow : Mishap.None;
        master.Idle().Tap("requestsTab");
        master.Wait(0.5f);
        Ask(GuildInviteAction.Refuse);
        master.WaitFor(() => !master.Account.a_bHasGuildRequests);
        Assert.False(master.Idle().Shows(Guest));

        void Ask(GuildInviteAction action) =>
            guest.Idle().Ask(() => guest.Account.Start(guest.Account.DoAPI_GUILD_SAVE_INVITE(action, guild, null)));
    }

    [Fact]
    public void Deleting_an_account_removes_its_guild_join_request()
    {
        var (master, guest) = (Enter("Bo"), Enter("Ada", null));
        int guild = GuildOf(master);
        scenario.InService(service =>
            service.Db.Execute($"UPDATE guild SET recruit_type = {KQ_GuildRecruitType.request}")
        );
        guest.Ask(() => guest.Account.Start(guest.Account.DoAPI_GUILD_SAVE_INVITE(GuildInviteAction.Ask, guild, null)));
        master.WaitFor(() => master.Account.a_bHasGuildRequests);
        master.Idle().Tap("manage");
        master.Idle().Tap("requestsTab");
        master.WaitForText("Ada");
        guest.Idle().Ask(() => guest.Account.Start(guest.Account.DoAPI_DELETE_ACCOUNT()));
        master.WaitFor(() => !master.Account.a_bHasGuildRequests && !master.Shows("Ada"));
    }

    [Fact]
    public void Deleted_requests_and_invitations_disappear_from_the_open_list_when_clicked()
    {
        var guest = Enter("Ada", null);
        long own = guest.Account.a_lSerialNO;
        File(invited: true);
        guest.Idle().Tap("refresh");
        guest.WaitForText("Invites you!");
        scenario.InService(service => service.Db.Execute($"DELETE FROM guild"));
        guest.Idle().TapInRow("Nightjar", "refuse");
        guest.Answer("text_key_ui_guild_error_1102", "text_key_ui_ok");
        guest.WaitForText("No guilds are recruiting.");

        File(invited: false);
        guest.Idle().Tap("myRequests");
        guest.WaitForText("Nightjar");
        scenario.InService(service => service.Db.Execute($"DELETE FROM guild_application"));
        guest.Idle().Tap("withdraw");
        guest.Answer("text_key_ui_guild_error_1104", "text_key_ui_ok");
        guest.WaitForText("No requests sent yet.");

        void File(bool invited) =>
            scenario.InService(service =>
            {
                int guild = Guilds
                    .JoinOrCreate(
                        service,
                        Veterans.CreatePlayer(service, $"Host{invited}", 1, $"{invited}").Account,
                        "Nightjar"
                    )
                    .Id;
                service.Db.Execute($"INSERT INTO guild_application VALUES ({own}, {guild}, {invited}, {service.Now})");
            });
    }

    private static void Write(Player player, string title)
    {
        player.Idle().Tap("boardTab");
        player.Idle().Tap("write");
        player.Idle().Type(title);
        player.Press(Key.Enter);
        player.Type("Bring potions.");
    }

    private static int GuildOf(Player member) => member.Account.a_vGuildPersonalInfo.a_iGuildNo;

    private static void Appoint(Player master, Player member, Position position)
    {
        var (guild, serial) = (GuildOf(master), member.Account.a_lSerialNO);
        master
            .Idle()
            .Ask(() =>
                master.Account.Start(
                    master.Account.DoAPI_GUILD_SAVE_MEMBER(
                        GuildMemberAction.Appoint,
                        guild,
                        serial,
                        (byte)position,
                        0,
                        null
                    )
                )
            );
        member.WaitFor(() => member.Account.a_vGuildPersonalInfo.a_ePosition == position);
    }

    private static void RaiseArmour(Player master)
    {
        var (guild, serial) = (GuildOf(master), master.Account.a_lSerialNO);
        master.Ask(() =>
            master.Account.Start(
                master.Account.DoAPI_GUILD_SAVE_MEMBER(
                    GuildMemberAction.RaiseSkill,
                    guild,
                    serial,
                    0,
                    (int)KQ_GuildSkillKind.ArmorBuff,
                    null
                )
            )
        );
    }

    private static void Remove(Player actor, Player member)
    {
        var (guild, serial) = (GuildOf(actor), member.Account.a_lSerialNO);
        actor
            .Idle()
            .Ask(() =>
                actor.Account.Start(
                    actor.Account.DoAPI_GUILD_SAVE_MEMBER(GuildMemberAction.Remove, guild, serial, 0, 0, null)
                )
            );
        member.WaitFor(() => member.Account.a_vGuild == null);
    }

    private Player Enter(string name, string? guild = "Nightjar")
    {
        var player = scenario.StartInTown(name, 30, prepare: (hero, _) =>
        {
            if (guild != null)
                Guilds.JoinOrCreate(hero.Service, hero.Account, guild);
        });
        player.GoTo(KQ_Constant.m_strSceneGuild).WaitFor(() => guild == null || player.IsOnline(GROUP_TYPE.CHAT_GUILD));
        player.Idle().Back();
        return player.Idle();
    }
}
