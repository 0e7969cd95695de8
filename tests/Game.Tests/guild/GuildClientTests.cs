using static Orvane.Game.KQ_GuildCSAction;
using static Orvane.Game.KQ_GuildListItemType;
using static Orvane.Game.KQ_GuildMemberPositionType;
using Part = Orvane.Game.KQ_GuildListItemCtrl.KQ_GameObj;

namespace Orvane.Game.Tests;

/// <summary>Tests lists of guilds and members, and the notices that a guild gets from the service.</summary>
public sealed class GuildClientTests : IDisposable
{
    private const int DaySeconds = 24 * 60 * 60;
    private const int SecondsInNotices = 40;
    private const int TeamOfGuild = 4;

    // Numbers of guilds and bronze teams in lists. Those of bronze teams are counted down from the highest integer.
    private const int OwnGuild = 3;
    private const int OtherGuild = 7;
    private const int OwnBronzeTeam = int.MaxValue - TeamOfGuild;
    private const int OtherBronzeTeam = int.MaxValue;

    private const int SymbolWithKnownParts = 0x01020304;
    private const int SymbolWithUnknownParts = -1;

    private readonly AccountClient client = new();

    private static KQ_UIBase Screen => KQ_UIBase.a_vCurrentUI!;

    public void Dispose() => client.Dispose();

    /// <summary>Most tiers have several levels. Members without any honour have no level yet.</summary>
    [Theory]
    [InlineData(0, 1, "Recruit")]
    [InlineData(19, 1, "Recruit 2")]
    [InlineData(50, 2, "Recruit 3")]
    [InlineData(60, 3, "Soldier 1")]
    [InlineData(99_999, 10, "Paragon 3")]
    public void Honour_determines_the_grade_of_a_guild_and_the_tier_of_a_member(
        int honour,
        int expectedGrade,
        string expectedTier
    )
    {
        Assert.Equal(expectedGrade, KQ_GuildChartDataMgr.GetGrade(honour));
        Assert.Equal(expectedTier, KQ_GuildChartDataMgr.GetTier(honour));
    }

    /// <summary>Each byte of the number is the index of a part of the symbol.</summary>
    [Theory]
    [InlineData(SymbolWithKnownParts, "guild_mark_sun", "guild_frame_banner")]
    [InlineData(SymbolWithUnknownParts, "guild_mark_crown", "guild_frame_shield")]
    public void A_guild_symbol_shows_its_parts_or_the_first_ones_if_they_are_unknown(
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

    /// <summary>Players can select another guild or team, but not their own.</summary>
    [Theory]
    [InlineData(TerriRanking, OtherGuild, "top3_above territory_point select_box")]
    [InlineData(TerriRanking, OwnGuild, "top3_above territory_point")]
    [InlineData(TerriRankingState, OtherGuild, "top3_above territory_point")]
    [InlineData(PlunderBronze, OtherBronzeTeam, "select_box bronze_team member_label")]
    [InlineData(PlunderBronze, OwnBronzeTeam, "bronze_team member_label")]
    [InlineData(
        PlunderMaster,
        OtherGuild,
        "top3_above select_box plunder_point demote_count_1 demote_count_2 demote_count_3"
    )]
    [InlineData(BronzeTeamInfo, OtherGuild, "top3_below plunder_point")]
    [InlineData(PlunderRanking, OtherGuild, "top3_below plunder_point league_icon_master")]
    public void Guild_war_ranking_rows_show_the_parts_for_their_kind(
        KQ_GuildListItemType kind,
        int number,
        string expectedParts
    )
    {
        Part[] partsOfAllKinds = [Part.grade, Part.symbol_frame, Part.symbol_mark, Part.name, Part.btn_information];
        JoinGuild();

        // This guild has come last five times, but a row has at most three marks for that.
        var row = AddListRow(kind, number, row =>
        {
            row.a_vGuildTerriRankingData = new()
            {
                a_iRank = 3,
                a_iTerriPoint = 50,
                a_strGuildName = "Dusk",
            };
            row.a_vGuildPlunderDailyRankData = new()
            {
                a_iLeagueRank = 2,
                a_iTotalRank = 4,
                a_iTeam = 100,
                a_btDemote = 5,
                a_strGuildName = "Dusk",
            };
            row.a_vGuildPlunderDailyRankDATAs = [];
        });
        client.Picture($"{kind}");

        var shownParts = Enum.GetValues<Part>()
            .Except(partsOfAllKinds)
            .Where(part => row.GetActiveOBJ(part)?.Active == true);
        Assert.Equal(expectedParts, string.Join(' ', shownParts));

        // Only rows with this box react to a tap.
        Assert.Equal(expectedParts.Contains("select_box"), row.m_vSelectCollider.Enabled);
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

    [Fact]
    public void In_a_ranking_the_first_three_members_have_a_medal_before_their_name()
    {
        const int roomForMedal = 70;
        var row = AddMemberRow();
        float usualPlaceOfName = row.m_vWho.LocalPosition.X;

        // The third place is the last one with a medal.
        ShowRank(3);
        Assert.True(row.m_vMedal.Owner.Active);

        // This ranking is about territory points, so they replace the honour of the member.
        Assert.Equal("1,200", row.m_vHonor.Text);
        Assert.Equal(usualPlaceOfName + roomForMedal, row.m_vWho.LocalPosition.X);

        // The names stay below each other, and a reused row does not move its name again.
        ShowRank(4);
        Assert.False(row.m_vMedal.Owner.Active);
        Assert.Equal(usualPlaceOfName + roomForMedal, row.m_vWho.LocalPosition.X);

        void ShowRank(int rank) =>
            row.ResetITEM(
                new KQ_GuildTerriRankMemberData
                {
                    a_iRanking = rank,
                    a_iHonor = 9,
                    a_iTerriPoint = 1200,
                },
                null
            );
    }

    [Fact]
    public void A_member_can_be_removed_from_a_formation()
    {
        const string name = "Bo";
        var row = AddMemberRow();
        row.ResetITEM(new KQ_GuildMember { a_strMemberName = name }, client.Account.GetCharacterDB()!);

        // The row shows the member, and a button that frees the place.
        Assert.Contains(name, client.Texts);
        Assert.NotNull(client.Find("vacate"));

        // The player frees the place of this member.
        row.OnClickInActiveSlot();

        Assert.DoesNotContain(name, client.Texts);
        Assert.NotNull(client.Find("occupy"));
        Assert.Null(row.a_vGuildMember);
    }

    /// <summary>Notices appear as lines in the chat.</summary>
    [Theory]
    [InlineData(skillreset)]
    [InlineData(skillup)]
    [InlineData(CoreGen)]
    [InlineData(LeagueChange)]
    [InlineData(requests)]
    public void Players_without_a_guild_see_no_notice_about_its_progress(KQ_GuildCSAction notice) =>
        Assert.Equal("", Receive(notice, target: 3));

    [Fact]
    public void A_new_level_of_a_guild_skill_is_applied_and_appears_in_chat()
    {
        const long unknownSkill = 9;
        const long armourcraft = 3;
        var guild = JoinGuild();

        // The guild does not have the first of these skills, so that notice is ignored.
        Receive(skillup, unknownSkill, value: 1);
        Assert.Equal("Armourcraft is now level 2.", Receive(skillup, armourcraft, value: 2));

        // The first skill already had level 2, and armourcraft is the third one.
        Assert.Equal([2, 0, 2, 0], guild.a_vSKILLs.Select(skill => (int)skill.a_btLevel));
    }

    [Fact]
    public void A_new_grade_of_the_guild_appears_in_chat_and_raises_the_weapon_skill()
    {
        var guild = JoinGuild();

        Assert.Equal("The guild has reached grade 3!", Receive(level, target: 0, value: 3));

        // The weapon skill is the first one. It now has the same level as the guild's grade.
        Assert.Equal(3, guild.a_vSKILLs[0].a_btLevel);
    }

    [Fact]
    public void A_new_position_of_the_player_is_applied_even_if_the_members_are_not_loaded()
    {
        JoinGuild();

        // The game has loaded the guild, but not the list of its members.
        Receive(position, client.Account.a_lSerialNO, value: (int)elder);

        Assert.Equal(elder, client.Account.a_vGuildPersonalInfo.a_ePosition);
    }

    /// <summary>In a plunder, each guild defends its core against the others.</summary>
    [Fact]
    public void What_happens_to_cores_in_a_plunder_appears_in_chat()
    {
        const long fifthBronzeTeam = int.MaxValue - 4;
        JoinGuild();

        // Each notice names Forged as the other guild.
        Assert.Equal("Forged is attacking us!", Receive(Attack, target: 0));
        Assert.StartsWith("We held our core", Receive(CoreAlive, target: 1));
        Assert.Equal("Team 5's core has been destroyed.", Receive(CoreGen, fifthBronzeTeam));

        // The notices also contain the time of the own core.
        Assert.Equal(SecondsInNotices, KQ_ResMGR.a_inst.a_iMyGuildCoreTime);
    }

    [Fact]
    public void Only_a_change_of_the_league_appears_in_chat()
    {
        const int lastBronzeTeam = 99;
        const int masterLeague = 100;
        var guild = JoinGuild();

        // The guild is in the bronze league already, so a notice about another bronze team changes nothing.
        Assert.Equal("", Receive(LeagueChange, lastBronzeTeam));
        Assert.Equal(TeamOfGuild, guild.a_iTeam);

        // Number 100 stands for another league.
        Assert.Equal("Your guild has moved up to the master league!", Receive(LeagueChange, masterLeague));
        Assert.Equal(masterLeague, guild.a_iTeam);
    }

    /// <summary>Players who leave a guild cannot join another one for a day.</summary>
    [Fact]
    public void The_wait_before_joining_another_guild_ends_without_a_reload()
    {
        const int hour = 3600;
        client.Plan(KQ_API.kq_guild_load, AccountClient.Reply($"My DeletedSecond={hour}"));
        client.Run(client.Account.DoAPI_GUILD_LOAD(null));

        // The value is the time since the player has left the last guild.
        client.Step(seconds: 2 * hour);
        Assert.InRange(client.Account.a_vGuildPersonalInfo.a_iDeletedSecond, 3 * hour, 3 * hour + 10);

        // After a day, it is 0, which means that the player can join again.
        client.Step(seconds: 21 * hour);
        Assert.Equal(0, client.Account.a_vGuildPersonalInfo.a_iDeletedSecond);
    }

    [Fact]
    public void Unknown_guild_error_codes_show_a_general_message_and_change_nothing()
    {
        const string unknownError = "Result=-5";
        var guild = JoinGuild();

        // Try to remove a member. The screen is not told that the member has gone.
        client.Plan(KQ_API.kq_guild_save_member, AccountClient.Reply(unknownError));
        client.Run(
            client.Account.DoAPI_GUILD_SAVE_MEMBER(
                GuildMemberAction.Remove,
                iGuildNo: 3,
                lAccNo: 9,
                btGrade: 0,
                iSkillID: 0,
                client.Completion
            )
        );
        client.Answer("text_key_ui_guild_error_default", "text_key_ui_ok");
        Assert.Equal(0, client.Completions);

        // Try to change the description of the guild, which is empty.
        client.Plan(KQ_API.kq_guild_save_information, AccountClient.Reply(unknownError));
        client.Run(
            client.Account.DoAPI_GUILD_SAVE_INFORMATION(
                iRecruitRegion: 0,
                btRecruitType: 0,
                btRecruitLevel: 0,
                strDescription: "New"
            )
        );
        client.WaitForBox("text_key_ui_guild_error_default");
        Assert.Equal("", guild.a_strDescription);
    }

    private static KQ_GuildMemberItemCtrl AddMemberRow() =>
        Screen.AddItem<KQ_GuildMemberItemCtrl>(KQ_GuildManagementInnerFrame.m_strGuildListItem, null)!;

    private static KQ_GuildListItemCtrl AddListRow(
        KQ_GuildListItemType kind,
        int number,
        Action<KQ_GuildListItemCtrl> setData
    )
    {
        var row = Screen.AddItem<KQ_GuildListItemCtrl>(KQ_Constant.m_strGuildListItem, null)!;
        setData(row);
        row.ResetITEM(kind, number, null, null);
        return row;
    }

    /// <summary>Receives a notice, and returns the line that it adds to the chat.</summary>
    private static string Receive(KQ_GuildCSAction notice, long target, int value = 0)
    {
        var chat = KQ_ChattingMGR.a_inst.a_vChatLog;
        int linesBefore = chat.Count;
        var network = KQ_ResMGR.a_inst.a_vNetworkCtrl;
        network.OnCS_GUILD_ACK(
            network.GetHost(GROUP_TYPE.CHAT_GUILD),
            new()
            {
                btAction = (byte)notice,
                lTarget = target,
                iValue = value,
                strName = "Forged",
                iSecond = SecondsInNotices,
            }
        );
        return string.Concat(chat.Skip(linesBefore).Select(line => ColourTags.Strip(line.a_strMSG)));
    }

    /// <summary>
    /// Makes the player a member of a guild of grade 2. The first of its skills, the weapon skill, has the same level.
    /// The others have level 0.
    /// </summary>
    private KQ_Guild JoinGuild()
    {
        client.Plan(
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
