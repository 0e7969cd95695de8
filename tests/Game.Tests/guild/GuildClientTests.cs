using static Orvane.Game.KQ_GuildListItemType;
using Part = Orvane.Game.KQ_GuildListItemCtrl.KQ_GameObj;

namespace Orvane.Game.Tests;

public sealed class GuildClientTests : IDisposable
{
    private readonly AccountClient client = new();

    private static KQ_UIBase Screen => KQ_UIBase.a_vCurrentUI!;

    public void Dispose() => client.Dispose();

    [Theory]
    [InlineData(0, 1, "Recruit")]
    [InlineData(19, 1, "Recruit 2")]
    [InlineData(50, 2, "Recruit 3")]
    [InlineData(60, 3, "Soldier 1")]
    [InlineData(99_999, 10, "Paragon 3")]
    public void Guild_grades_use_the_last_threshold_reached_and_tiers_the_next_one(
        int honour,
        int grade,
        string tier
    ) => Assert.Equal((grade, tier), (KQ_GuildChartDataMgr.GetGrade(honour), KQ_GuildChartDataMgr.GetTier(honour)));

    [Theory]
    [InlineData(0x01020304, "guild_mark_sun", "guild_frame_banner")]
    [InlineData(-1, "guild_mark_crown", "guild_frame_shield")]
    public void Guild_symbol_parts_outside_their_list_use_the_first_row(int symbol, string mark, string frame)
    {
        var row = ListRow(GuildRanking, 1, row =>
            row.a_vGuildRankingData = new() { a_iSymbolID = symbol, a_iRank = 1 }
        );
        Assert.Equal(
            [mark, frame],
            new[] { Part.symbol_mark, Part.symbol_frame }.Select(part =>
                row.GetActiveOBJ(part)!.Get<Sprite>()!.SpriteName
            )
        );
    }

    [Theory]
    [InlineData(TerriRanking, 7, "top3_above territory_point select_box")]
    [InlineData(TerriRanking, 3, "top3_above territory_point")]
    [InlineData(TerriRankingState, 7, "top3_above territory_point")]
    [InlineData(PlunderBronze, int.MaxValue, "select_box bronze_team member_label")]
    [InlineData(PlunderBronze, int.MaxValue - 4, "bronze_team member_label")]
    [InlineData(PlunderMaster, 7, "top3_above select_box plunder_point demote_count_1 demote_count_2 demote_count_3")]
    [InlineData(BronzeTeamInfo, 7, "top3_below plunder_point")]
    [InlineData(PlunderRanking, 7, "top3_below plunder_point league_icon_master")]
    public void Guild_war_ranking_rows_show_the_parts_for_their_kind(
        KQ_GuildListItemType kind,
        int number,
        string parts
    )
    {
        JoinGuild();
        var row = ListRow(kind, number, row =>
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
        Part[] common = [Part.grade, Part.symbol_frame, Part.symbol_mark, Part.name, Part.btn_information];
        Assert.Equal(
            parts,
            string.Join(
                ' ',
                Enum.GetValues<Part>().Except(common).Where(part => row.GetActiveOBJ(part)?.Active == true)
            )
        );
        Assert.Equal(parts.Contains("select_box"), row.m_vSelectCollider.Enabled);
        client.Picture($"{kind}");
    }

    [Theory]
    [InlineData(604_799, KQ_GuildMemberPositionType.owner, "6d ago", false)]
    [InlineData(604_800, KQ_GuildMemberPositionType.owner, "7d ago", true)]
    [InlineData(604_800, KQ_GuildMemberPositionType.subowner, "7d ago", false)]
    [InlineData(59, KQ_GuildMemberPositionType.member, "<1m", false)]
    [InlineData(60, KQ_GuildMemberPositionType.member, "1m ago", false)]
    [InlineData(90_000, KQ_GuildMemberPositionType.member, "1d ago", false)]
    public void A_guild_master_can_be_replaced_only_after_a_week_away(
        int seconds,
        KQ_GuildMemberPositionType position,
        string seen,
        bool can
    )
    {
        var row = MemberRow();
        row.ResetITEM(new KQ_GuildMember { a_iLoginTime = seconds, a_eMemberPosition = position }, null, null);
        Assert.Equal((seen, can), (row.m_vLoginTime!.PlainText, row.m_vSucceedOwnerBtn.Active));
    }

    [Fact]
    public void Guild_member_rows_show_rankings_and_formation_slots()
    {
        var row = MemberRow();
        float before = row.m_vWho.LocalPosition.X;
        foreach (int rank in (int[])[3, 4])
        {
            row.ResetITEM(
                new KQ_GuildTerriRankMemberData
                {
                    a_iRanking = rank,
                    a_iHonor = 9,
                    a_iTerriPoint = 1200,
                },
                null
            );
            Assert.Equal(
                (rank == 3, "1,200", before + 70),
                (row.m_vMedal.Owner.Active, row.m_vHonor.Text, row.m_vWho.LocalPosition.X)
            );
        }

        const string Member = "Bo";
        row.ResetITEM(new KQ_GuildMember { a_strMemberName = Member }, client.Account.GetCharacterDB()!);
        Assert.True(client.Shows(Member) && client.Find("vacate") != null);
        row.OnClickInActiveSlot();
        Assert.True(!client.Shows(Member) && client.Find("occupy") != null && row.a_vGuildMember == null);
    }

    [Fact]
    public void Guild_notices_are_ignored_without_a_guild_and_otherwise_update_it_and_appear_in_chat()
    {
        foreach (byte action in (byte[])[4, 5, 8, 10, 11])
            Notice(action, 3);
        Assert.Empty(KQ_ChattingMGR.a_inst.a_vChatLog);

        var guild = JoinGuild();
        Notice(5, 9);
        Assert.Equal("Armourcraft is now level 2.", Notice(5, 3, 2));
        Assert.Equal([2, 0, 2, 0], guild.a_vSKILLs.Select(skill => (int)skill.a_btLevel));

        // These notices work without an open guild screen and without loaded guild members.
        Assert.Equal(("The guild has reached grade 3!", 3), (Notice(3, 0, 3), (int)guild.a_vSKILLs[0].a_btLevel));
        Notice(2, client.Account.a_lSerialNO, 100);
        Assert.Equal(KQ_GuildMemberPositionType.elder, client.Account.a_vGuildPersonalInfo.a_ePosition);
        Assert.Equal("Forged is attacking us!", Notice(7, 0));
        Assert.Equal(
            ("Team 5's core has been destroyed.", 40),
            (Notice(8, int.MaxValue - 4), KQ_ResMGR.a_inst.a_iMyGuildCoreTime)
        );
        Assert.StartsWith("We held our core", Notice(9, 1));
        Assert.Equal(("", 4), (Notice(10, 99), guild.a_iTeam));
        Assert.Equal(("Your guild has moved up to the master league!", 100), (Notice(10, 100), guild.a_iTeam));

        static string Notice(byte action, long target, int value = 0)
        {
            var (network, before) = (KQ_ResMGR.a_inst.a_vNetworkCtrl, KQ_ChattingMGR.a_inst.a_vChatLog.Count);
            network.OnCS_GUILD_ACK(
                network.GetHost(GROUP_TYPE.CHAT_GUILD),
                new()
                {
                    btAction = action,
                    lTarget = target,
                    iValue = value,
                    strName = "Forged",
                    iSecond = 40,
                }
            );
            return string.Concat(
                KQ_ChattingMGR.a_inst.a_vChatLog.Skip(before).Select(line => ColourTags.Strip(line.a_strMSG))
            );
        }
    }

    [Fact]
    public void The_wait_before_joining_another_guild_ends_without_a_reload()
    {
        client.Plan(KQ_API.kq_guild_load, AccountClient.Reply("My DeletedSecond=3600"));
        client.Run(client.Account.DoAPI_GUILD_LOAD(null));
        client.Step(seconds: 7200);
        Assert.InRange(client.Account.a_vGuildPersonalInfo.a_iDeletedSecond, 10_800, 10_810);
        client.Step(seconds: 75_600);
        Assert.Equal(0, client.Account.a_vGuildPersonalInfo.a_iDeletedSecond);
    }

    [Fact]
    public void Unknown_guild_error_codes_show_a_general_message_and_change_nothing()
    {
        var guild = JoinGuild();
        client.Plan(KQ_API.kq_guild_save_member, AccountClient.Reply("Result=-5"));
        client.Run(client.Account.DoAPI_GUILD_SAVE_MEMBER(GuildMemberAction.Remove, 3, 9, 0, 0, client.Completion));
        client.Answer("text_key_ui_guild_error_default", "text_key_ui_ok");
        client.Plan(KQ_API.kq_guild_save_information, AccountClient.Reply("Result=-5"));
        client.Run(client.Account.DoAPI_GUILD_SAVE_INFORMATION(0, 0, 0, "New"));
        client.WaitForBox("text_key_ui_guild_error_default");
        Assert.Equal((0, ""), (client.Completions, guild.a_strDescription));
    }

    private static KQ_GuildMemberItemCtrl MemberRow() =>
        Screen.AddItem<KQ_GuildMemberItemCtrl>(KQ_GuildManagementInnerFrame.m_strGuildListItem, null)!;

    private static KQ_GuildListItemCtrl ListRow(
        KQ_GuildListItemType kind,
        int number,
        Action<KQ_GuildListItemCtrl> give
    )
    {
        var row = Screen.AddItem<KQ_GuildListItemCtrl>(KQ_Constant.m_strGuildListItem, null)!;
        give(row);
        row.ResetITEM(kind, number, null, null);
        return row;
    }

    private KQ_Guild JoinGuild()
    {
        client.Plan(
            KQ_API.kq_guild_load,
            AccountClient.Reply(
                "GuildNo=3",
                "Name=Dawn, Team=4, Honor=20",
                "SkillID=1; SkillID=2; SkillID=3; SkillID=4"
            )
        );
        client.Run(client.Account.DoAPI_GUILD_LOAD(null));
        return client.Account.a_vGuild!;
    }
}
