using static Orvane.Game.KQ_GuildCSAction;
using static Orvane.Game.KQ_GuildListItemType;
using static Orvane.Game.KQ_GuildMemberPositionType;
using Part = Orvane.Game.KQ_GuildListItemCtrl.KQ_GameObj;

namespace Orvane.Game.Tests;

/// <summary>Tests lists of guilds and members, and the notices that a guild gets from the service.</summary>
public sealed class GuildClientTests : IDisposable
{
    private const int DaySeconds = 24 * 60 * 60;
    private const int TeamOfGuild = 4;

    // Numbers of guilds and bronze teams in lists. Those of bronze teams are counted down from the highest integer.
    private const int OwnGuild = 3;
    private const int OtherGuild = 7;
    private const int FirstBronzeTeam = int.MaxValue;
    private const int OwnBronzeTeam = FirstBronzeTeam - TeamOfGuild;
    private const int OtherBronzeTeam = FirstBronzeTeam;

    private const int SymbolWithKnownParts = 0x01020304;
    private const int SymbolWithUnknownParts = -1;

    // Parts of a row that show the rank.
    private const Part Medal = Part.top3_above;
    private const Part RankNumber = Part.top3_below;

    private const string UnknownError = "Result=-5";

    private readonly AccountClient client = new();

    private static KQ_UIBase Screen => KQ_UIBase.a_vCurrentUI!;

    /// <summary>The lines of the chat without their colours.</summary>
    private static IEnumerable<string> ChatLines =>
        KQ_ChattingMGR.a_inst.a_vChatLog.Select(line => ColourTags.Strip(line.a_strMSG));

    public void Dispose() => client.Dispose();

    /// <summary>A guild needs 20 honour for grade 2, and 60 for grade 3. Grade 10 is the highest.</summary>
    [Theory]
    [InlineData(0, 1)]
    [InlineData(19, 1)]
    [InlineData(20, 2)]
    [InlineData(59, 2)]
    [InlineData(60, 3)]
    [InlineData(99_999, 10)]
    public void The_grade_of_a_guild_rises_with_its_honour(int honour, int expectedGrade) =>
        Assert.Equal(expectedGrade, KQ_GuildChartDataMgr.GetGrade(honour));

    /// <summary>
    /// Members begin as apprentices, without a level. They are "Apprentice 2" with 11 to 25 honour, "Apprentice 3" with
    /// 26 to 50, and "Soldier 1" with 51 to 80. "Paragon 3" is the highest tier.
    /// </summary>
    [Theory]
    [InlineData(0, "Apprentice")]
    [InlineData(19, "Apprentice 2")]
    [InlineData(50, "Apprentice 3")]
    [InlineData(60, "Soldier 1")]
    [InlineData(99_999, "Paragon 3")]
    public void The_tier_of_a_guild_member_rises_with_their_honour(int honour, string expectedTier) =>
        Assert.Equal(expectedTier, KQ_GuildChartDataMgr.GetTier(honour));

    /// <summary>
    /// The symbol of a guild is a number that selects a mark and a frame. The first mark is a crown, and the first
    /// frame is a shield.
    /// </summary>
    [Theory]
    [InlineData(SymbolWithKnownParts, "guild_mark_sun", "guild_frame_banner")]
    [InlineData(SymbolWithUnknownParts, "guild_mark_crown", "guild_frame_shield")]
    public void In_a_guild_symbol_unknown_parts_are_replaced_by_the_first_ones(
        int symbol,
        string expectedMark,
        string expectedFrame
    )
    {
        var row = AddListRow(GuildRanking, number: 1, row =>
            row.a_vGuildRankingData = new() { a_iSymbolID = symbol, a_iRank = 1 }
        );

        Assert.Equal(expectedMark, row.GetActiveOBJ(Part.symbol_mark)!.Get<Sprite>()!.SpriteName);
        Assert.Equal(expectedFrame, row.GetActiveOBJ(Part.symbol_frame)!.Get<Sprite>()!.SpriteName);
    }

    /// <summary>In a plunder, for example, players select whom they want to attack.</summary>
    [Theory]
    [InlineData(TerriRanking, OtherGuild, true)]
    [InlineData(TerriRanking, OwnGuild, false)]
    [InlineData(PlunderMaster, OtherGuild, true)]
    [InlineData(PlunderBronze, OtherBronzeTeam, true)]
    [InlineData(PlunderBronze, OwnBronzeTeam, false)]
    public void Players_can_select_other_guilds_and_teams_in_a_ranking_but_not_their_own(
        KQ_GuildListItemType ranking,
        int guildOrTeam,
        bool canBeSelected
    )
    {
        JoinGuild();

        var row = AddRankingRow(ranking, guildOrTeam);

        Assert.Equal(canBeSelected, row.GetActiveOBJ(Part.select_box)!.Active);
        Assert.Equal(canBeSelected, row.m_vSelectCollider.Enabled);
    }

    /// <summary>In other rankings, players select the guild that they want to attack.</summary>
    [Theory]
    [InlineData(TerriRankingState)]
    [InlineData(BronzeTeamInfo)]
    [InlineData(PlunderRanking)]
    public void No_guild_can_be_selected_in_rankings_that_only_show_the_current_ranks(KQ_GuildListItemType ranking)
    {
        JoinGuild();

        var row = AddRankingRow(ranking, OtherGuild);

        Assert.False(row.GetActiveOBJ(Part.select_box)!.Active);
        Assert.False(row.m_vSelectCollider.Enabled);
    }

    [Theory]
    // The guild has rank 3 in the territory war.
    [InlineData(TerriRanking, new[] { Medal, Part.territory_point })]
    [InlineData(TerriRankingState, new[] { Medal, Part.territory_point })]
    // It has rank 2 in the master league.
    [InlineData(PlunderMaster, new[] { Medal, Part.plunder_point })]
    // It has rank 2 in a bronze team, but there are no medals within a team.
    [InlineData(BronzeTeamInfo, new[] { RankNumber, Part.plunder_point })]
    // It has rank 4 in both leagues together. This ranking also shows the league of each guild.
    [InlineData(PlunderRanking, new[] { RankNumber, Part.plunder_point, Part.league_icon_master })]
    public void Rankings_of_guilds_show_their_points_and_a_medal_for_the_first_three_ranks(
        KQ_GuildListItemType ranking,
        Part[] expectedParts
    )
    {
        var row = AddRankingRow(ranking, OtherGuild);

        client.Picture($"{ranking}");
        Assert.Equal(expectedParts, ShownDetails(row));
    }

    [Fact]
    public void The_list_of_bronze_teams_shows_the_number_of_each_team_and_its_players()
    {
        var row = AddRankingRow(PlunderBronze, OtherBronzeTeam);

        client.Picture("bronze team");
        Assert.Equal([Part.bronze_team, Part.member_label], ShownDetails(row));
    }

    /// <summary>A guild that comes last three times has to leave the master league.</summary>
    [Theory]
    [InlineData(PlunderMaster, 1, 1)]
    [InlineData(PlunderMaster, 5, 3)]
    [InlineData(PlunderRanking, 5, 0)] // This ranking contains both leagues, and has no such marks.
    [InlineData(BronzeTeamInfo, 5, 0)]
    public void In_the_master_league_up_to_three_marks_show_how_often_a_guild_came_last(
        KQ_GuildListItemType ranking,
        int timesLast,
        int expectedMarks
    )
    {
        Part[] marks = [Part.demote_count_1, Part.demote_count_2, Part.demote_count_3];

        var row = AddRankingRow(ranking, OtherGuild, timesLast);

        Assert.Equal(expectedMarks, marks.Count(mark => row.GetActiveOBJ(mark)!.Active));
    }

    [Theory]
    [InlineData(59, "<1m")]
    [InlineData(60, "1m ago")]
    [InlineData(DaySeconds + 3600, "1d ago")]
    public void Member_rows_show_when_a_member_was_last_there(int secondsAgo, string expectedText)
    {
        var row = AddMemberRow();

        row.ResetITEM(new KQ_GuildMember { a_iLoginTime = secondsAgo, a_eMemberPosition = member }, null, null);

        Assert.Equal(expectedText, row.m_vLoginTime!.PlainText);
    }

    /// <summary>The "owner" is the guild master, and the "subowner" is the deputy.</summary>
    [Theory]
    [InlineData(owner, 7 * DaySeconds - 1, false)]
    [InlineData(owner, 7 * DaySeconds, true)]
    [InlineData(subowner, 7 * DaySeconds, false)]
    public void Only_a_guild_master_who_was_away_for_a_week_can_be_replaced(
        KQ_GuildMemberPositionType position,
        int secondsAgo,
        bool canBeReplaced
    )
    {
        var row = AddMemberRow();

        row.ResetITEM(new KQ_GuildMember { a_iLoginTime = secondsAgo, a_eMemberPosition = position }, null, null);

        Assert.Equal(canBeReplaced, row.m_vSucceedOwnerBtn.Active);
    }

    [Theory]
    [InlineData(3, true)]
    [InlineData(4, false)]
    public void Only_the_first_three_members_in_a_ranking_have_a_medal(int rank, bool hasMedal)
    {
        var row = AddMemberRow();

        row.ResetITEM(new KQ_GuildTerriRankMemberData { a_iRanking = rank }, vGuild: null);

        Assert.Equal(hasMedal, row.m_vMedal.Owner.Active);
    }

    [Fact]
    public void In_the_ranking_of_the_territory_war_members_have_territory_points_instead_of_honour()
    {
        var row = AddMemberRow();

        row.ResetITEM(new KQ_GuildTerriRankMemberData { a_iHonor = 9, a_iTerriPoint = 1200 }, vGuild: null);

        Assert.Equal("1,200", row.m_vHonor.Text);
    }

    [Fact]
    public void A_member_row_makes_room_for_the_rank_only_once()
    {
        const int widthOfRank = 70;
        var row = AddMemberRow();
        float placeWithoutRank = row.m_vWho.LocalPosition.X;

        row.ResetITEM(new KQ_GuildTerriRankMemberData { a_iRanking = 3 }, vGuild: null);
        Assert.Equal(placeWithoutRank + widthOfRank, row.m_vWho.LocalPosition.X);

        // The list uses the same row for another member while the player scrolls.
        row.ResetITEM(new KQ_GuildTerriRankMemberData { a_iRanking = 4 }, vGuild: null);
        Assert.Equal(placeWithoutRank + widthOfRank, row.m_vWho.LocalPosition.X);
    }

    /// <summary>The members in the formation of a guild defend its territory.</summary>
    [Fact]
    public void After_a_member_is_removed_from_the_formation_their_place_is_free()
    {
        const string removeButton = "vacate";
        const string addButton = "occupy";
        var place = AddMemberRow();
        place.ResetITEM(new KQ_GuildMember { a_strMemberName = "Bo" }, client.Account.GetCharacterDB()!);
        Assert.Contains("Bo", client.Texts);

        client.Tap(removeButton);

        Assert.DoesNotContain("Bo", client.Texts);
        Assert.Null(place.a_vGuildMember);
        Assert.NotNull(client.Find(addButton));
    }

    /// <summary>When a player leaves a guild, a notice for its members may still be on the way to them.</summary>
    [Theory]
    [InlineData(skillreset)]
    [InlineData(skillup)]
    [InlineData(CoreGen)]
    [InlineData(LeagueChange)]
    [InlineData(requests)]
    public void Players_without_a_guild_see_no_notices_for_guild_members(KQ_GuildCSAction notice)
    {
        Receive(notice);

        Assert.Empty(ChatLines);
    }

    [Fact]
    public void A_new_level_of_a_guild_skill_is_applied_and_appears_in_chat()
    {
        var guild = JoinGuild();

        Receive(skillup, target: (long)KQ_GuildSkillKind.ArmorBuff, value: 5);

        Assert.Equal(["Armourcraft is now level 5."], ChatLines);
        Assert.Equal(5, guild.SkillOf(KQ_GuildSkillKind.ArmorBuff)!.a_btLevel);

        // The other skills keep their levels.
        Assert.Single(guild.a_vSKILLs, skill => skill.a_btLevel == 5);
    }

    [Fact]
    public void A_new_level_of_an_unknown_guild_skill_is_ignored()
    {
        const long unknownSkill = 9;
        var guild = JoinGuild();

        Receive(skillup, target: unknownSkill, value: 5);

        Assert.Empty(ChatLines);
        Assert.DoesNotContain(guild.a_vSKILLs, skill => skill.a_btLevel == 5);
    }

    [Fact]
    public void The_owner_of_a_guild_without_skill_points_is_told_so_even_if_the_skill_has_its_highest_level()
    {
        var guild = JoinGuild();
        client.Account.a_vGuildPersonalInfo.a_ePosition = owner;
        guild.a_btSkillPoint = 0;
        guild.SkillOf(KQ_GuildSkillKind.ArmorBuff)!.a_btLevel = 10;

        var panel = Screen.AddItem<KQ_GuildSkillMgrCtrl>("Prefabs/UI/Guild/panel_guild_skills", vParent: null)!;
        panel.OnUpgradeArmorBuff();

        client.WaitForMessageBox("text_key_ui_guild_skill_error_001");
    }

    /// <summary>The weapon skill of a guild always has the same level as the guild's grade.</summary>
    [Fact]
    public void A_new_grade_of_the_guild_appears_in_chat_and_raises_the_weapon_skill()
    {
        var guild = JoinGuild();

        Receive(level, value: 3);

        Assert.Equal(["The guild has reached grade 3!"], ChatLines);
        Assert.Equal(3, guild.SkillOf(KQ_GuildSkillKind.WeaponBuff)!.a_btLevel);
    }

    [Fact]
    public void A_new_position_of_the_player_is_applied_even_if_the_members_are_not_loaded()
    {
        JoinGuild();

        // The game has loaded the guild, but not the list of its members, which also contains their positions.
        Receive(position, target: client.Account.a_lSerialNO, value: (int)elder);

        Assert.Equal(elder, client.Account.a_vGuildPersonalInfo.a_ePosition);
    }

    /// <summary>In a plunder, each guild defends its core against the others.</summary>
    [Theory]
    [InlineData(Attack, "Forged is attacking us!")]
    [InlineData(CoreGen, "Forged's core has been destroyed.")] // It is also sent when a core returns.
    [InlineData(CoreAlive, "We held our core!")] // This notice is about the player's own guild.
    public void What_happens_to_cores_in_a_plunder_appears_in_chat(KQ_GuildCSAction notice, string expectedStart)
    {
        JoinGuild();

        Receive(notice, nameOfGuild: "Forged");

        Assert.StartsWith(expectedStart, Assert.Single(ChatLines));
    }

    /// <summary>In the bronze league, several guilds form a team, which has one core.</summary>
    [Fact]
    public void The_chat_names_the_team_whose_core_has_been_destroyed()
    {
        // In notices, the numbers of the teams are counted down.
        const int secondBronzeTeam = FirstBronzeTeam - 1;
        JoinGuild();

        Receive(CoreGen, target: secondBronzeTeam);

        Assert.Equal(["Team 2's core has been destroyed."], ChatLines);
    }

    /// <summary>
    /// The service sends this notice when a core is destroyed and when it is back. In the bronze league, the guild has
    /// a core together with its team.
    /// </summary>
    [Fact]
    public void A_notice_about_the_own_core_says_how_long_it_has_been_standing()
    {
        const int secondsStanding = 40;
        JoinGuild();

        Receive(CoreGen, target: OwnBronzeTeam, seconds: secondsStanding);

        Assert.Equal(secondsStanding, KQ_ResMGR.a_inst.a_iMyGuildCoreTime);
    }

    [Fact]
    public void A_move_to_the_master_league_is_applied_and_appears_in_chat()
    {
        // All guilds of the master league have this team number.
        const int masterTeam = 100;
        var guild = JoinGuild();

        Receive(LeagueChange, target: masterTeam);

        Assert.Equal(["Your guild has moved up to the master league!"], ChatLines);
        Assert.Equal(masterTeam, guild.a_iTeam);
    }

    [Fact]
    public void A_change_of_league_is_ignored_if_the_new_team_is_in_the_same_league()
    {
        const int otherBronzeTeam = 99;

        // This guild already plays in the bronze league.
        var guild = JoinGuild();

        Receive(LeagueChange, target: otherBronzeTeam);

        Assert.Empty(ChatLines);
        Assert.Equal(TeamOfGuild, guild.a_iTeam);
    }

    /// <summary>Players who leave a guild cannot join another one for a day.</summary>
    [Fact]
    public void The_wait_before_joining_another_guild_ends_without_a_reload()
    {
        const int hour = 3600;

        // The player left a guild one hour ago.
        client.PlanReply(KQ_API.kq_guild_load, AccountClient.Reply($"My DeletedSecond={hour}"));
        client.Run(client.Account.DoAPI_GUILD_LOAD(null));

        client.Step(secondsPerFrame: 22 * hour);
        Assert.Equal(23, SecondsSinceLeaving() / hour);

        // After 24 hours, the value is 0, which means that the player can join again.
        client.Step(secondsPerFrame: hour);
        Assert.Equal(0, SecondsSinceLeaving());

        int SecondsSinceLeaving() => client.Account.a_vGuildPersonalInfo.a_iDeletedSecond;
    }

    [Fact]
    public void If_removing_a_guild_member_fails_a_message_says_so_and_the_list_keeps_them()
    {
        client.PlanReply(KQ_API.kq_guild_save_member, AccountClient.Reply(UnknownError));

        client.Run(
            client.Account.DoAPI_GUILD_SAVE_MEMBER(
                GuildMemberAction.Remove,
                iGuildNo: OwnGuild,
                lAccNo: 9,
                btGrade: 0,
                iSkillID: 0,
                client.CountedCallback
            )
        );

        client.AnswerMessageBox("text_key_ui_guild_error_default", "text_key_ui_ok");

        // The list removes the member only if this callback runs.
        Assert.Equal(0, client.CallbackRuns);
    }

    [Fact]
    public void If_saving_the_description_of_a_guild_fails_a_message_says_so_and_the_old_one_remains()
    {
        var guild = JoinGuild();
        string oldDescription = guild.a_strDescription;
        client.PlanReply(KQ_API.kq_guild_save_information, AccountClient.Reply(UnknownError));

        client.Run(
            client.Account.DoAPI_GUILD_SAVE_INFORMATION(
                iRecruitRegion: 0,
                btRecruitType: 0,
                btRecruitLevel: 0,
                strDescription: "New"
            )
        );

        client.WaitForMessageBox("text_key_ui_guild_error_default");
        Assert.Equal(oldDescription, guild.a_strDescription);
    }

    private static KQ_GuildMemberItemCtrl AddMemberRow() =>
        Screen.AddItem<KQ_GuildMemberItemCtrl>(KQ_GuildManagementInnerFrame.m_strGuildListItem, vParent: null)!;

    private static KQ_GuildListItemCtrl AddListRow(
        KQ_GuildListItemType kind,
        int number,
        Action<KQ_GuildListItemCtrl> setData
    )
    {
        var row = Screen.AddItem<KQ_GuildListItemCtrl>(KQ_Constant.m_strGuildListItem, vParent: null)!;
        setData(row);
        row.ResetITEM(kind, number, vParentView: null, vSelectDelegate: null);
        return row;
    }

    /// <summary>
    /// Adds a row to a ranking of the guild war. Its guild has rank 3 in the territory war. In the plunder, it has rank
    /// 2 in the master league and rank 4 in both leagues together.
    /// </summary>
    /// <param name="timesLast">How often the guild has come last in its league.</param>
    private static KQ_GuildListItemCtrl AddRankingRow(
        KQ_GuildListItemType ranking,
        int guildOrTeam,
        int timesLast = 0
    ) => AddListRow(ranking, guildOrTeam, row =>
        {
            row.a_vGuildTerriRankingData = new() { a_iRank = 3, a_iTerriPoint = 50 };
            row.a_vGuildPlunderDailyRankData = new()
            {
                a_iLeagueRank = 2,
                a_iTotalRank = 4,
                a_iTeam = KQ_Guild.m_iBronzeLeagueTeamCount,
                a_btDemote = (byte)timesLast,
            };
            row.a_vGuildPlunderDailyRankDATAs = [];
        });

    /// <summary>
    /// Returns the visible parts of a row, except those that all rankings have, and the box of selectable rows.
    /// </summary>
    private static IEnumerable<Part> ShownDetails(KQ_GuildListItemCtrl row)
    {
        Part[] ignored =
        [
            Part.grade,
            Part.symbol_frame,
            Part.symbol_mark,
            Part.name,
            Part.btn_information,
            Part.select_box,
        ];
        return Enum.GetValues<Part>().Except(ignored).Where(part => row.GetActiveOBJ(part)?.Active == true);
    }

    /// <summary>
    /// Receives a notice for the members of a guild. The meaning of the values depends on the notice.
    /// </summary>
    private static void Receive(
        KQ_GuildCSAction notice,
        long target = 0,
        int value = 0,
        string nameOfGuild = "",
        int seconds = 0
    )
    {
        var network = KQ_ResMGR.a_inst.a_vNetworkCtrl;
        network.OnCS_GUILD_ACK(
            network.GetHost(GROUP_TYPE.CHAT_GUILD),
            new()
            {
                btAction = (byte)notice,
                lTarget = target,
                iValue = value,
                strName = nameOfGuild,
                iSecond = seconds,
            }
        );
    }

    /// <summary>
    /// Makes the player a member of a guild of grade 2. The first of its skills, the weapon skill, has the same level.
    /// The others have level 0.
    /// </summary>
    private KQ_Guild JoinGuild()
    {
        client.PlanReply(
            KQ_API.kq_guild_load,
            AccountClient.Reply(
                $"GuildNo={OwnGuild}",
                $"Name=Dawn, Team={TeamOfGuild}, Honor=20",
                "SkillID=1; SkillID=2; SkillID=3; SkillID=4"
            )
        );
        client.Run(client.Account.DoAPI_GUILD_LOAD(null));
        return client.Account.a_vGuild!;
    }
}
