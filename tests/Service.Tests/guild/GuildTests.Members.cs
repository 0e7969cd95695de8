using Orvane.Game;
using Orvane.Peer;
using static Orvane.Game.KQ_GuildMemberPositionType;

namespace Orvane.Service.Tests;

/// <summary>Tests the rights of members, notices, skills, settings and the notice board of the guild "Dawn".</summary>
public partial class GuildTests
{
    private int writtenPosts;

    private enum MemberResult
    {
        Success = ResultCode.Success,
        SkillNotAvailable = -103,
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
    public void Only_members_with_a_higher_position_can_remove_others()
    {
        var owner = LogInMember("Ada");
        var bo = LogInMember("Bo");
        var cy = LogInMember("Cy");
        var stranger = LogInWithHero("Di", level: 20);

        // Di is not in the guild, and Bo and Cy have the same position.
        Assert.Equal(MemberResult.NotAllowed, Remove(by: stranger, bo));
        Assert.Equal(MemberResult.NoSuchMember, Remove(by: owner, stranger));
        Assert.Equal(MemberResult.NotAllowed, Remove(by: bo, cy));

        // Elders cannot remove anybody either, but the vice owner can.
        Appoint(by: owner, bo, elder);
        Assert.Equal(MemberResult.NotAllowed, Remove(by: bo, cy));
        Appoint(by: owner, bo, subowner);
        Assert.Equal(MemberResult.NotAllowed, Remove(by: bo, owner));
        Assert.Equal(MemberResult.Success, Remove(by: bo, cy));
    }

    [Fact]
    public void The_owner_promotes_members_step_by_step()
    {
        const KQ_GuildMemberPositionType UnknownPosition = (KQ_GuildMemberPositionType)7;
        var owner = LogInMember("Ada");
        var bo = LogInMember("Bo");

        // Bo has to become an elder before he can become the vice owner.
        Assert.Equal(MemberResult.NotAllowed, Appoint(by: owner, bo, subowner));
        Assert.Equal(MemberResult.NotAllowed, Appoint(by: owner, bo, UnknownPosition));
        Assert.Equal(MemberResult.Success, Appoint(by: owner, bo, elder));
        Assert.Equal(MemberResult.Success, Appoint(by: owner, bo, subowner));
    }

    [Fact]
    public void Only_the_owner_can_hand_the_guild_over_and_is_a_normal_member_then()
    {
        var owner = LogInMember("Ada");
        var viceOwner = LogInMember("Bo");
        var cy = LogInMember("Cy");

        // Nobody can become the vice owner without having been an elder.
        Appoint(by: owner, viceOwner, elder);
        Appoint(by: owner, viceOwner, subowner);

        Assert.Equal(MemberResult.NotAllowed, Appoint(by: viceOwner, cy, KQ_GuildMemberPositionType.owner));
        Assert.Equal(MemberResult.Success, Appoint(by: owner, cy, KQ_GuildMemberPositionType.owner));

        Assert.Equal(KQ_GuildMemberPositionType.owner, PositionOf(cy));
        Assert.Equal(member, PositionOf(owner));
    }

    [Fact]
    public void Any_member_can_take_over_the_guild_after_the_owner_has_been_away_for_a_week()
    {
        // The first member owns the guild.
        var absentOwner = LogInMember("Ada");
        var successor = LogInMember("Bo");
        Assert.Equal(MemberResult.NotAllowed, TakeOver(successor));

        Service.Advance(TimeSpan.FromDays(7));
        Assert.Equal(MemberResult.Success, TakeOver(successor));

        Assert.Equal(owner, PositionOf(successor));
        Assert.NotEqual(owner, PositionOf(absentOwner));

        static MemberResult TakeOver(BarePlayer player) => ChangeMember(player, GuildMemberAction.Succeed, player);
    }

    [Fact]
    public void The_owner_can_leave_only_as_the_last_member_and_the_guild_ends_then()
    {
        var guildOwner = LogInMember("Ada");
        var lastMember = LogInMember("Bo");
        int guild = GuildOf(guildOwner);
        Assert.Equal(MemberResult.NotAllowed, Leave(guildOwner));

        Leave(lastMember);
        Assert.Equal(MemberResult.Success, Leave(guildOwner));

        // Nobody can join the guild any more.
        var stranger = LogInWithHero("Di", level: 20);
        Assert.Equal(JoinResult.NoSuchGuild, AskToJoin(stranger, guild));
    }

    /// <summary>
    /// The game of the player who has changed something asks for the notice when it is ready. It cannot choose the
    /// contents.
    /// </summary>
    [Fact]
    public void Guild_notices_are_written_by_the_service()
    {
        const byte PositionChanged = (byte)KQ_GuildCSAction.position;
        var guildOwner = LogInMember("Ada");
        var bo = LogInMember("Bo");
        var ownerInChat = EnterGuildChat(guildOwner);
        var boInChat = EnterGuildChat(bo);
        Appoint(by: guildOwner, bo, elder);

        // Bo has changed nothing, so his game cannot cause a notice.
        new CS_GUILD_REQ { btAction = PositionChanged, lTarget = bo.Account }.Send(boInChat);
        Assert.Empty(boInChat.Drain());

        // The owner has promoted Bo, so her game can cause a notice. The service replaces the false contents.
        new CS_GUILD_REQ
        {
            btAction = PositionChanged,
            lTarget = 77,
            iValue = (int)owner,
            strName = "Forged",
        }.Send(ownerInChat);
        var notice = boInChat.Next<CS_GUILD_ACK>();
        Assert.Equal(bo.Account, notice.lTarget);
        Assert.Equal((int)elder, notice.iValue);
        Assert.Equal("Bo", notice.strName);
    }

    [Fact]
    public void A_removed_member_is_told_within_three_seconds_and_must_leave_the_guild_chat()
    {
        var guildOwner = LogInMember("Ada");
        var bo = LogInMember("Bo");
        var boInChat = EnterGuildChat(bo);

        // The game that removes a member should ask for the notice. This one does not, so the service sends it itself.
        Remove(by: guildOwner, bo);
        Assert.Empty(boInChat.Drain());
        Service.Advance(TimeSpan.FromSeconds(3));

        Assert.Equal(KQ_GuildCSAction.KickOut, (KQ_GuildCSAction)boInChat.Next<CS_GUILD_ACK>().btAction);
        boInChat.AwaitClose();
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

    /// <summary>Guild skills give members more experience when they level up an item.</summary>
    [Fact]
    public void Guild_skills_are_raised_for_points_and_can_be_reset()
    {
        var ada = LogInMember("Ada");
        int pointsBefore = GetGuild(ada).Points;

        // No skill has been raised yet, so there is nothing to reset.
        Assert.Equal(MemberResult.SkillNotAvailable, ResetSkills());

        // Each level of the skill costs one point, and gives two per cent more experience for armour.
        for (int point = 0; point < pointsBefore; point++)
            Assert.Equal(MemberResult.Success, RaiseSkill(KQ_GuildSkillKind.ArmorBuff));
        Assert.Equal(MemberResult.SkillNotAvailable, RaiseSkill(KQ_GuildSkillKind.ArmorBuff));
        Assert.Equal(2 * pointsBefore, GetExperienceBonus(ada, KQ_ItemTabType.armor));
        Assert.Equal(0, GetExperienceBonus(ada, KQ_ItemTabType.sub_weapon));

        // A reset gives all the points back.
        Assert.Equal(MemberResult.Success, ResetSkills());
        Assert.Equal(pointsBefore, GetGuild(ada).Points);
        Assert.Equal(0, GetExperienceBonus(ada, KQ_ItemTabType.armor));

        MemberResult RaiseSkill(KQ_GuildSkillKind skill) =>
            ChangeMember(ada, GuildMemberAction.RaiseSkill, ada, skill: skill);

        MemberResult ResetSkills() => ChangeMember(ada, GuildMemberAction.ResetSkills, ada);
    }

    [Fact]
    public void The_skill_for_weapons_rises_with_the_honour_of_the_guild()
    {
        var ada = LogInMember("Ada");
        // Members get 2 % more experience when they level up a weapon, and 4 % after 20 points of honour.
        Assert.Equal(2, GetExperienceBonus(ada, KQ_ItemTabType.weapon));

        var guild = GetGuild(ada);
        InService(() => guild.AddHonour(ada.Account, 20));

        Assert.Equal(4, GetExperienceBonus(ada, KQ_ItemTabType.weapon));

        // Nobody can raise this skill for points, not even the owner.
        Assert.Equal(
            MemberResult.NotAllowed,
            ChangeMember(ada, GuildMemberAction.RaiseSkill, ada, skill: KQ_GuildSkillKind.WeaponBuff)
        );
    }

    [Fact]
    public void The_owner_can_change_the_description_five_times_a_day()
    {
        var guildOwner = LogInMember("Ada");
        var bo = LogInMember("Bo");

        // Bo is not the owner, and a description has at most 120 letters.
        Assert.Equal(SettingsResult.NotAllowed, Describe(bo, "Welcome"));
        Assert.Equal(SettingsResult.InvalidSettings, Describe(guildOwner, new string('x', 121)));

        for (int time = 0; time < 5; time++)
            Assert.Equal(SettingsResult.Success, Describe(guildOwner, "Welcome"));
        Assert.Equal(SettingsResult.TooManyChanges, Describe(guildOwner, "Welcome"));

        // The game sends a line break as two letters.
        Service.Advance(TimeSpan.FromDays(1));
        Assert.Equal(SettingsResult.Success, Describe(guildOwner, "First line\\nSecond line"));
        var guild = bo.Call(KQ_API.kq_guild_load, 1, bo.Account)["table1"]![0];
        Assert.Equal("First line\nSecond line", KQ_JSONCtrl.Get(guild, "Description", ""));

        static SettingsResult Describe(BarePlayer player, string text) =>
            (SettingsResult)
                BarePlayer.ResultOf(
                    player.Change(
                        KQ_API.kq_guild_save_information,
                        1,
                        player.Account,
                        1,
                        1,
                        1,
                        Uri.EscapeDataString(text)
                    )
                );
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
    public void Three_posts_that_the_owner_has_pinned_stay_above_all_others()
    {
        var guildOwner = LogInMember("Ada");
        var bo = LogInMember("Bo");

        // Bo is not the owner, so his pinned post is refused.
        WritePost(bo, isPinned: true);
        Assert.Empty(LoadPosts(bo));

        // The fourth pinned post replaces the first one.
        for (int post = 1; post <= 4; post++)
            WritePost(guildOwner, isPinned: true);
        for (int post = 5; post <= 9; post++)
            WritePost(bo);

        // A page has seven posts. The pinned ones come first, and then the newest.
        Assert.Equal([4, 3, 2, 9, 8, 7, 6], LoadPosts(bo));
        Assert.Equal([5, 1], LoadPosts(bo, before: 6));
    }

    [Fact]
    public void Members_can_delete_their_own_posts_and_the_owner_all()
    {
        var guildOwner = LogInMember("Ada");
        var bo = LogInMember("Bo");

        // The first post is by the owner, and the other two are by Bo.
        WritePost(guildOwner);
        WritePost(bo);
        WritePost(bo);

        // Bo cannot delete the first one.
        DeletePost(by: bo, 1);
        Assert.Equal([3, 2, 1], LoadPosts(bo));
        DeletePost(by: bo, 2);
        Assert.Equal([3, 1], LoadPosts(bo));
        DeletePost(by: guildOwner, 3);
        Assert.Equal([1], LoadPosts(bo));
    }

    [Fact]
    public void The_notice_board_keeps_the_newest_hundred_posts()
    {
        var ada = LogInMember("Ada");
        for (int post = 1; post <= 101; post++)
            WritePost(ada);

        // Below the third post there is only the second one. The first one was deleted.
        Assert.Equal([3, 2], LoadPosts(ada, before: 4));
    }

    private Guild GetGuild(BarePlayer player) => InService(() => Guild.FindByMember(Service, player.Account)!);

    private KQ_GuildMemberPositionType? PositionOf(BarePlayer player) =>
        InService(() => Guild.FindByMember(Service, player.Account)?.PositionOf(player.Account));

    private static MemberResult Leave(BarePlayer player) => Remove(by: player, player);

    private static MemberResult Remove(BarePlayer by, BarePlayer player) =>
        ChangeMember(by, GuildMemberAction.Remove, player);

    private static MemberResult Appoint(BarePlayer by, BarePlayer player, KQ_GuildMemberPositionType position) =>
        ChangeMember(by, GuildMemberAction.Appoint, player, position);

    private static MemberResult ChangeMember(
        BarePlayer caller,
        GuildMemberAction action,
        BarePlayer player,
        KQ_GuildMemberPositionType position = member,
        KQ_GuildSkillKind skill = 0
    )
    {
        // "Dawn" is the first guild of the world.
        const int Dawn = 1;
        var reply = caller.Change(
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

    private BareSession EnterGuildChat(BarePlayer player)
    {
        const int Dawn = 1;
        return player.Enter(login =>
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
    private static List<int> LoadPosts(BarePlayer player, int before = int.MaxValue) =>
        [
            .. player
                .Call(KQ_API.kq_load_guild_notice_1, 1, player.Account, before)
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
