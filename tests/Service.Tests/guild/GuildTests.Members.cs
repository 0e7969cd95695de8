using Orvane.Game;
using Orvane.Peer;

namespace Orvane.Service.Tests;

/// <summary>Tests the rights of members, notices, skills, settings and the notice board of the guild "Dawn".</summary>
public partial class GuildTests
{
    private const byte PositionChanged = (byte)KQ_GuildCSAction.position;

    private int writtenPosts;

    private enum Position
    {
        Member = 0,
        Elder = 100,
        ViceOwner = 200,
        Owner = 255,
    }

    private enum MemberResult
    {
        Success = ResultCode.Success,
        SkillChangeRefused = -103,
        NotAllowed = -110,
        NoSuchMember = -1104,
    }

    private enum SettingsResult
    {
        Success = ResultCode.Success,
        NotAllowed = -1,
        TooManyChanges = -2,
        InvalidSettings = -3,
    }

    [Fact]
    public void Normal_members_and_elders_cannot_remove_others()
    {
        var owner = LogInOwner("Ada");
        var bo = LogInMember("Bo");
        var cy = LogInMember("Cy");

        Assert.Equal(MemberResult.NotAllowed, Remove(by: bo, cy));

        Appoint(by: owner, bo, Position.Elder);
        Assert.Equal(MemberResult.NotAllowed, Remove(by: bo, cy));
    }

    [Fact]
    public void The_vice_owner_can_remove_members_but_not_the_owner()
    {
        var owner = LogInOwner("Ada");
        var viceOwner = LogInViceOwner("Bo", promotedBy: owner);
        var cy = LogInMember("Cy");

        Assert.Equal(MemberResult.NotAllowed, Remove(by: viceOwner, owner));
        Assert.Equal(MemberResult.Success, Remove(by: viceOwner, cy));
    }

    [Fact]
    public void Players_outside_a_guild_can_neither_remove_its_members_nor_be_removed()
    {
        var owner = LogInOwner("Ada");
        var bo = LogInMember("Bo");
        var outsider = LogInWithHero("Di", level: 20);

        Assert.Equal(MemberResult.NotAllowed, Remove(by: outsider, bo));
        Assert.Equal(MemberResult.NoSuchMember, Remove(by: owner, outsider));
    }

    [Fact]
    public void A_member_must_become_an_elder_before_becoming_the_vice_owner()
    {
        var owner = LogInOwner("Ada");
        var bo = LogInMember("Bo");

        Assert.Equal(MemberResult.NotAllowed, Appoint(by: owner, bo, Position.ViceOwner));

        Assert.Equal(MemberResult.Success, Appoint(by: owner, bo, Position.Elder));
        Assert.Equal(MemberResult.Success, Appoint(by: owner, bo, Position.ViceOwner));
    }

    [Fact]
    public void Members_cannot_get_a_position_that_does_not_exist()
    {
        const Position Unknown = (Position)7;
        var owner = LogInOwner("Ada");
        var bo = LogInMember("Bo");

        Assert.Equal(MemberResult.NotAllowed, Appoint(by: owner, bo, Unknown));
    }

    [Fact]
    public void Only_the_owner_can_make_another_member_the_owner()
    {
        var formerOwner = LogInOwner("Ada");
        var viceOwner = LogInViceOwner("Bo", promotedBy: formerOwner);
        var newOwner = LogInMember("Cy");

        Assert.Equal(MemberResult.NotAllowed, Appoint(by: viceOwner, newOwner, Position.Owner));
        Assert.Equal(MemberResult.Success, Appoint(by: formerOwner, newOwner, Position.Owner));

        // A guild has only one owner.
        Assert.Equal(Position.Owner, PositionOf(newOwner));
        Assert.Equal(Position.Member, PositionOf(formerOwner));
    }

    [Fact]
    public void Any_member_can_take_over_the_guild_after_the_owner_has_been_away_for_a_week()
    {
        var absentOwner = LogInOwner("Ada");
        var successor = LogInMember("Bo");
        Assert.Equal(MemberResult.NotAllowed, TakeOver(successor));

        Service.AdvanceClock(TimeSpan.FromDays(7));
        Assert.Equal(MemberResult.Success, TakeOver(successor));

        Assert.Equal(Position.Owner, PositionOf(successor));
        Assert.NotEqual(Position.Owner, PositionOf(absentOwner));

        static MemberResult TakeOver(BarePlayer player) => ChangeMember(player, GuildMemberAction.Succeed, player);
    }

    [Fact]
    public void The_owner_can_leave_only_as_the_last_member_and_the_guild_ends_then()
    {
        var owner = LogInOwner("Ada");
        var otherMember = LogInMember("Bo");
        int guild = GuildOf(owner);
        Assert.Equal(MemberResult.NotAllowed, Leave(owner));

        Leave(otherMember);
        Assert.Equal(MemberResult.Success, Leave(owner));

        // Nobody can join the guild any more.
        var stranger = LogInWithHero("Di", level: 20);
        Assert.Equal(JoinResult.NoSuchGuild, AskToJoin(stranger, guild));
    }

    /// <summary>
    /// When the owner promotes a member, her game asks the service to tell the whole guild. The service knows itself
    /// what has happened.
    /// </summary>
    [Fact]
    public void A_game_that_asks_for_a_guild_notice_cannot_forge_it()
    {
        const long AnotherAccount = 77;
        var owner = LogInOwner("Ada");
        var bo = LogInMember("Bo");
        var ownerInChat = EnterGuildChat(owner);
        var boInChat = EnterGuildChat(bo);
        Appoint(by: owner, bo, Position.Elder);

        // The request claims that another player has become the owner.
        new CS_GUILD_REQ
        {
            btAction = PositionChanged,
            lTarget = AnotherAccount,
            iValue = (int)Position.Owner,
            strName = "Forged",
        }.Send(ownerInChat);

        // The notice says that Bo has become an elder.
        var notice = boInChat.Receive<CS_GUILD_ACK>();
        Assert.Equal(bo.Account, notice.lTarget);
        Assert.Equal((int)Position.Elder, notice.iValue);
        Assert.Equal("Bo", notice.strName);
    }

    [Fact]
    public void Only_the_game_of_the_player_who_has_changed_something_can_ask_for_the_guild_notice()
    {
        var owner = LogInOwner("Ada");
        var bo = LogInMember("Bo");
        var ownerInChat = EnterGuildChat(owner);
        var boInChat = EnterGuildChat(bo);
        Appoint(by: owner, bo, Position.Elder);

        // Bo was promoted, but he has not promoted anybody.
        new CS_GUILD_REQ { btAction = PositionChanged, lTarget = bo.Account }.Send(boInChat);
        Assert.Empty(boInChat.ReadWaitingMessages());

        new CS_GUILD_REQ { btAction = PositionChanged, lTarget = bo.Account }.Send(ownerInChat);
        Assert.Equal(PositionChanged, boInChat.Receive<CS_GUILD_ACK>().btAction);
    }

    /// <summary>
    /// When the owner removes a member, her game should ask the service to tell the guild. Here, it never does.
    /// </summary>
    [Fact]
    public void A_guild_notice_that_no_game_asks_for_is_sent_after_three_seconds()
    {
        var owner = LogInOwner("Ada");
        var bo = LogInMember("Bo");
        var boInChat = EnterGuildChat(bo);

        Remove(by: owner, bo);
        Assert.Empty(boInChat.ReadWaitingMessages());

        Service.AdvanceClock(TimeSpan.FromSeconds(3));
        Assert.Equal(KQ_GuildCSAction.KickOut, (KQ_GuildCSAction)boInChat.Receive<CS_GUILD_ACK>().btAction);
    }

    [Fact]
    public void A_removed_member_gets_a_letter_that_names_the_guild()
    {
        var owner = LogInOwner("Ada");
        var bo = LogInMember("Bo");

        Remove(by: owner, bo);

        var mails = InService(() => Mailbox.GetMails(Service, bo.Account));
        Assert.Equal("Dawn", mails.Single(mail => mail.Heading == "text_key_mail_guild_farewell").Title);
    }

    [Fact]
    public void A_removed_member_has_to_leave_the_guild_chat()
    {
        var owner = LogInOwner("Ada");
        var bo = LogInMember("Bo");
        var boInChat = EnterGuildChat(bo);

        // The service waits up to three seconds before it acts, so that it can tell Bo first.
        Remove(by: owner, bo);
        Service.AdvanceClock(TimeSpan.FromSeconds(3));

        boInChat.WaitUntilClosed();
        Assert.Equal(RoomLogin.Refused, EnterGuildChat(bo).LoginResult());
    }

    [Fact]
    public void Each_adventure_that_a_member_wins_brings_honour_and_twenty_bring_points_for_skills()
    {
        var ada = LogInMember("Ada");
        int pointsBefore = GetGuild(ada).Points;

        // A sweep finishes many adventures at once, and each of them counts as won. The lost adventure brings nothing.
        PlayAdventure(ada, sweeps: 19);
        PlayAdventure(ada, isWon: false);
        Assert.Equal(19, GetGuild(ada).Honour);
        Assert.Equal(pointsBefore, GetGuild(ada).Points);

        // This is the twentieth one. It brings three points for skills.
        PlayAdventure(ada);
        Assert.Equal(20, GetGuild(ada).Honour);
        Assert.Equal(pointsBefore + 3, GetGuild(ada).Points);
    }

    /// <summary>The armour skill of a guild gives its members more experience when they level up armour.</summary>
    [Fact]
    public void Each_level_of_the_armour_skill_costs_the_guild_a_point_and_gives_2_per_cent_more_experience()
    {
        const int PointsOfNewGuild = 3;
        var owner = LogInOwner("Ada");

        for (int point = 0; point < PointsOfNewGuild; point++)
            Assert.Equal(MemberResult.Success, RaiseSkill(owner, KQ_GuildSkillKind.ArmorBuff));

        // No point is left for a fourth level.
        Assert.Equal(MemberResult.SkillChangeRefused, RaiseSkill(owner, KQ_GuildSkillKind.ArmorBuff));

        Assert.Equal(PointsOfNewGuild * 2, GetExperienceBonus(owner, KQ_ItemTabType.armor));
        Assert.Equal(0, GetExperienceBonus(owner, KQ_ItemTabType.sub_weapon));
    }

    [Fact]
    public void A_reset_of_the_guild_skills_gives_all_points_back()
    {
        var owner = LogInOwner("Ada");
        int pointsBefore = GetGuild(owner).Points;

        // No skill has been raised yet, so there is nothing to reset.
        Assert.Equal(MemberResult.SkillChangeRefused, ResetSkills(owner));

        RaiseSkill(owner, KQ_GuildSkillKind.ArmorBuff);
        RaiseSkill(owner, KQ_GuildSkillKind.ArmorBuff);
        Assert.Equal(MemberResult.Success, ResetSkills(owner));

        Assert.Equal(pointsBefore, GetGuild(owner).Points);
        Assert.Equal(0, GetExperienceBonus(owner, KQ_ItemTabType.armor));
    }

    /// <summary>The weapon skill of a guild gives its members more experience when they level up a weapon.</summary>
    [Fact]
    public void The_weapon_skill_rises_with_the_honour_of_the_guild()
    {
        var ada = LogInMember("Ada");

        // The skill begins with level 1. Each level gives 2 per cent more experience.
        Assert.Equal(2, GetExperienceBonus(ada, KQ_ItemTabType.weapon));

        // With 20 points of honour, the skill reaches level 2.
        var guild = GetGuild(ada);
        InService(() => guild.AddHonour(ada.Account, 20));

        Assert.Equal(4, GetExperienceBonus(ada, KQ_ItemTabType.weapon));
    }

    [Fact]
    public void The_weapon_skill_cannot_be_raised_for_points()
    {
        var owner = LogInOwner("Ada");

        // It rises by itself with the honour of the guild.
        Assert.Equal(MemberResult.NotAllowed, RaiseSkill(owner, KQ_GuildSkillKind.WeaponBuff));
    }

    [Fact]
    public void The_owner_can_change_the_description_of_the_guild_five_times_a_day()
    {
        var owner = LogInOwner("Ada");

        for (int time = 0; time < 5; time++)
            Assert.Equal(SettingsResult.Success, ChangeDescription(owner, "Welcome"));
        Assert.Equal(SettingsResult.TooManyChanges, ChangeDescription(owner, "Welcome"));

        Service.AdvanceClock(TimeSpan.FromDays(1));
        Assert.Equal(SettingsResult.Success, ChangeDescription(owner, "Welcome"));
    }

    [Fact]
    public void A_normal_member_cannot_change_the_description_of_the_guild()
    {
        LogInOwner("Ada");
        var member = LogInMember("Bo");

        Assert.Equal(SettingsResult.NotAllowed, ChangeDescription(member, "Welcome"));
    }

    [Fact]
    public void The_description_of_a_guild_has_at_most_120_letters()
    {
        var owner = LogInOwner("Ada");

        Assert.Equal(SettingsResult.Success, ChangeDescription(owner, new string('x', 120)));
        Assert.Equal(SettingsResult.InvalidSettings, ChangeDescription(owner, new string('x', 121)));
    }

    [Fact]
    public void The_description_of_a_guild_can_have_several_lines()
    {
        var owner = LogInOwner("Ada");

        // The game sends a line break as a backslash and an "n".
        ChangeDescription(owner, @"First line\nSecond line");

        var guild = owner.Call(KQ_API.kq_guild_load, 1, owner.Account)["table1"]![0];
        Assert.Equal("First line\nSecond line", KQ_JSONCtrl.Get(guild, "Description", ""));
    }

    [Fact]
    public void Only_members_can_read_and_write_on_the_notice_board()
    {
        var ada = LogInMember("Ada");
        var stranger = LogInWithHero("Cy", level: 20);

        WritePost(stranger);
        Assert.Empty(LoadPosts(ada));

        WritePost(ada);
        Assert.Single(LoadPosts(ada));
        Assert.Empty(LoadPosts(stranger));
    }

    [Fact]
    public void A_normal_member_cannot_pin_a_post_to_the_notice_board()
    {
        LogInOwner("Ada");
        var member = LogInMember("Bo");

        WritePost(member, isPinned: true);

        // The service refuses the whole post.
        Assert.Empty(LoadPosts(member));
    }

    [Fact]
    public void The_newest_three_pinned_posts_stay_above_all_others()
    {
        var owner = LogInOwner("Ada");

        // Posts are numbered from 1. The first four are pinned, and the fifth is not.
        for (int post = 1; post <= 4; post++)
            WritePost(owner, isPinned: true);
        WritePost(owner);

        // Only three posts can be pinned, so the first one has become a normal post.
        Assert.Equal([4, 3, 2, 5, 1], LoadPosts(owner));
    }

    [Fact]
    public void The_notice_board_has_pages_of_seven_posts_and_pinned_ones_are_only_on_the_first_page()
    {
        var owner = LogInOwner("Ada");

        // Posts are numbered from 1. Only the first one is pinned.
        WritePost(owner, isPinned: true);
        for (int post = 2; post <= 9; post++)
            WritePost(owner);

        Assert.Equal([1, 9, 8, 7, 6, 5, 4], LoadPosts(owner));
        Assert.Equal([3, 2], LoadPosts(owner, olderThan: 4));
    }

    [Fact]
    public void Members_can_delete_their_own_posts_and_the_owner_all()
    {
        var owner = LogInOwner("Ada");
        var bo = LogInMember("Bo");

        // The first post is by the owner, and the other two are by Bo.
        WritePost(owner);
        WritePost(bo);
        WritePost(bo);

        // Bo cannot delete the first one.
        DeletePost(by: bo, 1);
        Assert.Equal([3, 2, 1], LoadPosts(bo));
        DeletePost(by: bo, 2);
        Assert.Equal([3, 1], LoadPosts(bo));
        DeletePost(by: owner, 3);
        Assert.Equal([1], LoadPosts(bo));
    }

    [Fact]
    public void The_notice_board_keeps_the_newest_hundred_posts()
    {
        var ada = LogInMember("Ada");

        for (int post = 1; post <= 101; post++)
            WritePost(ada);

        // The first post was deleted, so only the second one is older than the third.
        Assert.Equal([2], LoadPosts(ada, olderThan: 3));
    }

    /// <summary>Logs in the first member of the guild "Dawn", who becomes its owner.</summary>
    private BarePlayer LogInOwner(string name)
    {
        var owner = LogInMember(name);
        Assert.Equal(Position.Owner, PositionOf(owner));
        return owner;
    }

    /// <summary>Logs in a member, whom the owner makes an elder and then the vice owner.</summary>
    private BarePlayer LogInViceOwner(string name, BarePlayer promotedBy)
    {
        var player = LogInMember(name);
        Appoint(promotedBy, player, Position.Elder);
        Appoint(promotedBy, player, Position.ViceOwner);
        return player;
    }

    private Guild GetGuild(BarePlayer player) => InService(() => Guild.FindByMember(Service, player.Account)!);

    private Position? PositionOf(BarePlayer player) =>
        (Position?)InService(() => Guild.FindByMember(Service, player.Account)?.PositionOf(player.Account));

    private static MemberResult Leave(BarePlayer player) => Remove(by: player, player);

    private static MemberResult Remove(BarePlayer by, BarePlayer player) =>
        ChangeMember(by, GuildMemberAction.Remove, player);

    private static MemberResult Appoint(BarePlayer by, BarePlayer player, Position position) =>
        ChangeMember(by, GuildMemberAction.Appoint, player, position);

    private static MemberResult RaiseSkill(BarePlayer owner, KQ_GuildSkillKind skill) =>
        ChangeMember(owner, GuildMemberAction.RaiseSkill, owner, skill: skill);

    private static MemberResult ResetSkills(BarePlayer owner) =>
        ChangeMember(owner, GuildMemberAction.ResetSkills, owner);

    private static MemberResult ChangeMember(
        BarePlayer caller,
        GuildMemberAction action,
        BarePlayer player,
        Position position = Position.Member,
        KQ_GuildSkillKind skill = 0
    )
    {
        // "Dawn" is the first guild of the world.
        const int Dawn = 1;
        var reply = caller.CallInUpdate(
            KQ_API.kq_guild_save_member,
            1,
            (byte)action,
            Dawn,
            player.Account,
            (int)position,
            (int)skill
        );
        return (MemberResult)BarePlayer.ResultOf(reply);
    }

    private static SettingsResult ChangeDescription(BarePlayer player, string text)
    {
        const int Region = 1;
        const int RecruitType = 1;
        const int RequiredLevel = 1;
        var reply = player.CallInUpdate(
            KQ_API.kq_guild_save_information,
            1,
            player.Account,
            Region,
            RecruitType,
            RequiredLevel,
            Uri.EscapeDataString(text)
        );
        return (SettingsResult)BarePlayer.ResultOf(reply);
    }

    private BareSession EnterGuildChat(BarePlayer player)
    {
        const int Dawn = 1;
        return player.EnterRoom(login =>
        {
            login.eType = GROUP_TYPE.CHAT_GUILD;
            login.nGroupID = Dawn;
        });
    }

    private void PlayAdventure(BarePlayer player, int sweeps = 0, bool isWon = true) =>
        InService(() =>
        {
            var hero = Hero.FindCurrent(Service, player.Account)!;
            var run = StageRun.StartWithoutCharging(hero, StageRun.FindStageData(StageIds.Intro)!, sweeps);
            var ledger = new Ledger(Service, player.Account, "test");
            run.End(ledger, isWon ? KQ_StageResult.Perfect : KQ_StageResult.Count);
        });

    /// <summary>Returns how many per cent more experience the guild's skills give for levelling up an item.</summary>
    private float GetExperienceBonus(BarePlayer player, KQ_ItemTabType itemKind) =>
        InService(() =>
        {
            var request = new GrowthBonusRequested(Hero.FindCurrent(Service, player.Account)!, itemKind);
            Events.Raise(request);
            return request.Bonus.Skill;
        });

    /// <summary>Returns the numbers of a page of posts. The first post of a service has the number 1.</summary>
    private static List<int> LoadPosts(BarePlayer player, int olderThan = int.MaxValue) =>
        [
            .. player
                .Call(KQ_API.kq_load_guild_notice_1, 1, player.Account, olderThan)
                .Rows("table0")
                .Select(row => KQ_JSONCtrl.GetINT(row, "SeqNo")),
        ];

    private void WritePost(BarePlayer player, bool isPinned = false)
    {
        // The service would take the second of two equal calls for a repeated request.
        writtenPosts++;
        ChangePost(player, KQ_GuildNoticeAction.Entry, post: 0, isPinned, title: $"Post {writtenPosts}");
    }

    private static void DeletePost(BarePlayer by, int post) =>
        ChangePost(by, KQ_GuildNoticeAction.Remove, post, isPinned: false, title: "");

    private static void ChangePost(
        BarePlayer player,
        KQ_GuildNoticeAction action,
        int post,
        bool isPinned,
        string title
    )
    {
        var type = isPinned ? KQ_GuildNoticeType.Notice : KQ_GuildNoticeType.Normal;
        player.Call(
            KQ_API.kq_save_guild_notice_1,
            1,
            player.Account,
            (int)action,
            post,
            (int)type,
            Uri.EscapeDataString(title),
            "words"
        );
    }
}
