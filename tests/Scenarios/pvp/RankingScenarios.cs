using Orvane.Service;

namespace Orvane.Scenarios;

public sealed class RankingScenarios : IDisposable
{
    private const string OK = "text_key_ui_ok";

    private readonly Scenario scenario = new(setup: new() { Residents = true });

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Rankings_list_heroes_gear_and_mercenaries_and_clicking_a_row_shows_its_details()
    {
        var ada = Open(20);
        string best = Rows(ada)[0];
        ada.Picture("heroes");
        ada.Tap("prevPage");
        ada.Answer("text_key_ui_rank_first_page", OK).Idle().Tap("ownRank");
        ada.Answer("text_key_ui_filter_my_nickname", OK).Idle().TapInRow(best);
        ada.WaitFor(() => ada.Town.ShowsProfile);
        ada.Idle().Picture("profile");
        Assert.Equal((best, false), (KQ_TotalRankingItemCtrl.a_strNickName, ada.CanTap("nextPage")));
        ada.Back();
        ada.Idle().Press(Key.PadRightShoulder);
        Assert.Equal(("2", true, false), (ada.Idle().TextOf("page"), ada.Shows("21"), Rows(ada).Contains(best)));

        ada.Tap("subCategory");
        ada.Idle().Tap(Localization.Get("text_key_class_saber"));
        Assert.Equal("1", ada.Idle().TextOf("page"));
        Assert.Equal(("-- ", "ui_face_assassin"), (Own(ada).m_vRank.m_vNumber.Text, Own(ada).m_vClassIcon.SpriteName));

        ada.Tap("nextCategory");
        ada.Idle().Picture("gear");
        ada.TapInRow(Rows(ada)[0]);
        ada.WaitFor(() => ada.Town.a_vUserItemInfoCTRL.Exists());
        ada.Idle().Picture("item");
        ada.Back();

        ada.Idle().Tap("category");
        ada.Idle().Picture("categories");
        ada.Tap("tab3");
        ada.Idle().Picture("mercenaries");
        ada.TapInRow(Rows(ada)[0]);
        ada.WaitFor(() => ada.Town.ShowsProfile);
        ada.Idle().Back();
        ada.Idle().Tap("prevCategory");
        Assert.Equal(Localization.Get("text_key_ui_lobby_guild"), ada.Idle().TextOf("categoryName"));
        ada.Back();
        Assert.Null(ada.Idle().Town.a_vTotalRankingCTRL);

        ada.Town.SelectOpenTotalRanking(KQ_TotalRankMainCategory.Mercenary, 1);
        ada.Idle().Picture("week");
        Assert.Equal("Commander, this week", ada.TextOf("listName"));
        Assert.Equal([true, true, true, false], Listed(ada).Take(4).Select(row => row.m_vMercenaryGrade.Owner.Active));
    }

    [Fact]
    public void The_hall_of_honour_keeps_the_heading_of_the_shown_list_after_a_failed_load()
    {
        var ada = scenario.StartInTown("Ada", 20);
        ada.TapAt(ada.PointAt(ada.Town.a_vChampionCTRL!.Owner.Find<KQ_CharacterCtrl>()!));
        ada.WaitFor(() => ada.Find("ownReign") != null);
        ada.Idle();
        var hall = ada.Town.a_vSculptureExplanCTRL!.m_vHall;
        string before = hall.m_vCategoryName.Owner.Get<Label>()!.Text;
        scenario.Faults.Fail(KQ_API.kq_load_hall_of_honor, Fault.Refused, 2);
        ada.Tap("prevList");
        ada.Answer("text_key_error_connect", "text_key_ui_ignore");
        ada.Wait(1);
        Assert.True(ada.Shows("12d13h0m0s"));
        Assert.Equal(before, hall.m_vCategoryName.Owner.Get<Label>()!.Text);
    }

    [Fact]
    public void An_empty_or_failed_page_keeps_the_current_one_and_outdated_replies_are_ignored()
    {
        scenario.InService(service =>
            service.Db.Execute(
                $"UPDATE account SET nickname = NULL WHERE serial NOT IN (SELECT serial FROM account WHERE world = 1 LIMIT 19)"
            )
        );
        var ada = Open(20);
        var first = Rows(ada);
        ada.Tap("nextPage");
        ada.Answer("text_key_ui_rank_last_page", OK).Idle();
        Assert.Equal(0, ada.Town.a_vTotalRankingCTRL!.a_iCurrentPage);

        scenario.Faults.Fail(KQ_API.kq_ranking_character, Fault.Refused, 2);
        ada.Tap("nextPage");
        ada.Answer("text_key_error_connect", "text_key_ui_ignore").Idle();
        Assert.Equal((0, "1"), (ada.Town.a_vTotalRankingCTRL!.a_iCurrentPage, ada.TextOf("page")));
        Assert.Equal(first, Rows(ada));

        // The reply for the gear ranking is still on its way when the window already shows the guild ranking.
        ada.Town.a_vTotalRankingCTRL!.ChangeCategoryTab(KQ_TotalRankMainCategory.Equipment);
        ada.Town.a_vTotalRankingCTRL!.ChangeCategoryTab(KQ_TotalRankMainCategory.Guild);
        ada.WaitFor(() => ada.Town.a_vTotalRankingCTRL!.m_vPage.Active);
        Assert.Equal("Iron Crown", Listed(ada)[0].m_vGuildName.Text);
        ada.Idle();
        Assert.Equal(0, Enumerable.Range(0, 8).Min(_ => ada.BytesOfFrames(10)));
    }

    [Fact]
    public void Guilds_can_be_viewed_and_joined_from_their_ranking_row()
    {
        var ada = Open(30, KQ_TotalRankMainCategory.Guild);
        ada.Picture("guilds");
        ada.TapInRow("Stormwatch", "join");
        ada.WaitForText("Stormwatch only accepts heroes of level 40 or higher.");
        ada.Idle().Back();
        ada.Idle().TapInRow("Old Oak Inn");
        ada.WaitFor(() => ada.Town.a_vGuildInfoCTRL != null);
        ada.Idle().Back();

        // Since the list was loaded, the guild has changed its settings, and now requires a request to join.
        scenario.InService(service =>
            service.Db.Execute($"UPDATE guild SET recruit_type = 1 WHERE name = 'Old Oak Inn'")
        );
        ada.Idle().TapInRow("Old Oak Inn", "join");
        ada.Answer("text_key_ui_send_guild_enter_msg", OK).Idle().TapInRow("Dawn Patrol", "join");
        ada.Idle()
            .Answer("text_key_ui_enter_guild_success", OK)
            .Idle()
            .WaitFor(() => ada.IsOnline(GROUP_TYPE.CHAT_GUILD));
        ada.Idle().Picture("joined");
        Assert.Equal("Dawn Patrol", Own(ada).m_vGuildName.Text);
        Assert.DoesNotContain(Listed(ada), row => row.m_vJoinButton.Usable);
        ada.Back();
        ada.WaitForText("<Dawn Patrol>");
    }

    [Fact]
    public void Beginners_are_told_which_stage_unlocks_guilds()
    {
        // The guild window requires the same stage.
        const KQ_GuildBasicType needed = KQ_GuildBasicType.TryJoinRequireStage;
        var ada = Open(12, KQ_TotalRankMainCategory.Guild);
        int stage = KQ_GuildChartDataMgr.Basic(needed);
        var cleared = ada.Account.GetCharacterDB()!.a_dicSTAGEs;
        var record = cleared[stage];
        cleared.Remove(stage);
        ada.TapInRow("Dawn Patrol", "join");
        ada.WaitForText("Clear Wolf Hollow (1-3) to join a guild.");
        Assert.Equal(0, scenario.Faults.CountOf(KQ_API.kq_guild_save_invite));

        ada.Back();
        cleared[stage] = record;
        ada.Idle().TapInRow("Dawn Patrol", "join");
        ada.Idle().Answer("text_key_ui_enter_guild_success", OK);
    }

    [Fact]
    public void The_champions_statue_gives_a_buff_every_four_hours_and_shows_the_hall_of_honour()
    {
        var ada = scenario.StartInTown("Ada", 20);
        Touch();
        ada.Picture("statue");
        var hall = ada.Widget("honoured").Get<ListView>()!;
        string Honoured(int place) => hall.FindRow<KQ_HallOfHonorItemCtrl>(place)!.m_vNameLabel.Text;
        var (first, second) = (Honoured(0), Honoured(1));
        Assert.Equal((8, ada.TextOf("reigning")), (hall.Count, first));
        Assert.True(ada.Shows("12d13h0m0s") && ada.Shows("No champion yet") && ada.Shows("Damage +10%"));
        ada.Tap("prevList");
        ada.Idle().Picture("longest");
        Assert.Equal((second, true), (Honoured(0), ada.Shows("7d0h0m0s")));
        ada.TapInRow(second);
        ada.WaitFor(() => ada.Town.ShowsProfile);
        ada.Idle().Picture("honoured");
        ada.Back();

        ada.Idle().Tap("bless");
        ada.WaitForText("The champion's blessing is upon you.");
        Assert.Null(ada.Idle().Town.a_vSculptureExplanCTRL);
        Touch();
        ada.Picture("resting");
        Assert.StartsWith("Available in 3h 59m", ada.TextOf("coolTime"));
        ada.Tap("resting");
        ada.WaitForBox("text_key_ui_arena_sculpture_buff_warning");
        scenario.Advance(TimeSpan.FromHours(4));
        ada.WaitFor(() => ada.CanTap("bless"));

        void Touch()
        {
            ada.TapAt(ada.PointAt(ada.Town.a_vChampionCTRL!.Owner.Find<KQ_CharacterCtrl>()!));
            ada.WaitFor(() => ada.Find("ownReign") != null);
            ada.Idle();
        }
    }

    private static KQ_TotalRankingItemCtrl Own(Player player) => player.Town.a_vTotalRankingCTRL!.m_vMyItem;

    private static List<KQ_TotalRankingItemCtrl> Listed(Player player) =>
        [
            .. Enumerable
                .Range(0, KQ_Constant.m_iRankPageLength)
                .Select(player.Town.a_vTotalRankingCTRL!.m_vList.FindRow<KQ_TotalRankingItemCtrl>)
                .OfType<KQ_TotalRankingItemCtrl>(),
        ];

    private static List<string> Rows(Player player) => Listed(player).ConvertAll(row => row.m_vNickname.Text);

    private Player Open(int level, KQ_TotalRankMainCategory category = KQ_TotalRankMainCategory.Character)
    {
        var player = scenario.StartInTown("Ada", level);
        player.TapSideButton("rankings");
        for (int step = 0; step < (int)category; step++)
            player.Idle().Tap("nextCategory");
        return player.Idle();
    }
}
