using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the window with all rankings, and the hall of honour, which lists how long each arena champion has reigned.
/// </summary>
public sealed class RankingScenarios : IDisposable
{
    private const string OK = "text_key_ui_ok";

    private readonly Scenario scenario = new(setup: new() { Residents = true });

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Clicking_a_ranked_hero_item_or_mercenary_shows_the_details()
    {
        var ada = OpenRankings(level: 20);
        ada.Picture("heroes");

        // The best hero has a profile, which covers the ranking.
        string bestHero = ListedNames(ada)[0];
        OpenProfile(ada, bestHero, picture: "profile");
        Assert.Equal(bestHero, KQ_TotalRankingItemCtrl.a_strNickName);
        Assert.False(ada.CanTap("nextPage"));
        ada.PressEscape();
        AssertOwnRowOpensNoProfile(ada);

        // Look at the best item.
        TurnToGear(ada);
        ada.TapInRow(ListedNames(ada)[0]);
        ada.WaitFor(() => ada.Town.a_vUserItemInfoCTRL.Exists());
        ada.WaitUntilIdle().Picture("item");
        ada.PressEscape();

        // Look at the best mercenary.
        ChooseMercenariesFromCategories(ada);
        ada.TapInRow(ListedNames(ada)[0]);
        ada.WaitFor(() => ada.Town.ShowsProfile);
    }

    /// <summary>A page lists twenty heroes.</summary>
    [Fact]
    public void Players_can_turn_the_pages_of_a_ranking()
    {
        var ada = OpenRankings(level: 20);
        string bestHero = ListedNames(ada)[0];

        // There is no page before the first one.
        ada.Tap("prevPage");
        ada.AnswerMessageBox("text_key_ui_rank_first_page", OK);

        // The right shoulder button of a gamepad turns to the second page.
        ada.WaitUntilIdle().Press(Key.PadRightShoulder);
        Assert.Equal("2", ada.WaitUntilIdle().TextOf("page"));
        Assert.True(ada.Shows("21"));
        Assert.DoesNotContain(bestHero, ListedNames(ada));
    }

    /// <summary>Each class of heroes has its own ranking. Ada's only hero is an assassin.</summary>
    [Fact]
    public void The_ranking_of_another_class_begins_with_its_first_page_and_has_no_rank_for_the_own_hero()
    {
        var ada = OpenRankings(level: 20);
        ada.Tap("nextPage");

        ada.WaitUntilIdle().Tap("subCategory");
        ada.WaitUntilIdle().Tap(Localization.Get("text_key_class_saber"));

        Assert.Equal("1", ada.WaitUntilIdle().TextOf("page"));

        // The row below the list still shows Ada's assassin, who has no rank among the sabers.
        Assert.Equal("-- ", OwnRow(ada).m_vRank.m_vNumber.Text);
        Assert.Equal("ui_face_assassin", OwnRow(ada).m_vClassIcon.SpriteName);
    }

    /// <summary>Commanders are players who hire mercenaries.</summary>
    [Fact]
    public void The_mercenary_menu_opens_the_rankings_with_the_best_commanders_of_the_week()
    {
        var ada = scenario.StartInTown("Ada", level: 20);

        // The menu has a button that does the same.
        ada.Town.SelectOpenTotalRanking(KQ_TotalRankMainCategory.Mercenary, (int)KQ_MercenaryKindType.Command);

        ada.WaitUntilIdle().Picture("week");
        Assert.Equal("Commander, this week", ada.TextOf("listName"));

        // Only the first three have a medal.
        var rows = ListedRows(ada);
        Assert.All(rows.Take(3), row => Assert.True(row.m_vMercenaryGrade.Owner.Active));
        Assert.False(rows[3].m_vMercenaryGrade.Owner.Active);

        // It is the normal window of all rankings: players can turn to the guilds, and close it with Escape.
        ada.Tap("prevCategory");
        Assert.Equal(Localization.Get("text_key_ui_lobby_guild"), ada.WaitUntilIdle().TextOf("categoryName"));
        ada.PressEscape();
        Assert.Null(ada.WaitUntilIdle().Town.a_vTotalRankingCTRL);
    }

    [Fact]
    public void The_hall_of_honour_keeps_the_shown_list_and_its_heading_if_the_other_list_cannot_be_loaded()
    {
        const string TimeInFirstList = "12d13h0m0s";
        var ada = scenario.StartInTown("Ada", level: 20);
        OpenHallOfHonour(ada);
        string oldHeading = GetHeading();

        // The player turns to another list. The service refuses the request for it, and the automatic retry too.
        scenario.Faults.Fail(KQ_API.kq_load_hall_of_honor, Fault.Refused, times: 2);
        ada.Tap("prevList");
        ada.AnswerMessageBox("text_key_error_connect", "text_key_ui_ignore");
        ada.Wait(1);

        // The first list is still there.
        Assert.Equal(oldHeading, GetHeading());
        Assert.True(ada.Shows(TimeInFirstList));

        string GetHeading() => ada.Town.a_vSculptureExplanCTRL!.m_vHall.m_vCategoryName.Owner.Get<Label>()!.Text;
    }

    [Fact]
    public void The_current_page_stays_open_if_the_next_one_is_empty_or_cannot_be_loaded()
    {
        RankOnlyAsManyHeroesAsFitOnOnePage();
        var ada = OpenRankings(level: 20);
        var oldNames = ListedNames(ada);

        // The second page is empty.
        ada.Tap("nextPage");
        ada.AnswerMessageBox("text_key_ui_rank_last_page", OK).WaitUntilIdle();
        AssertFirstPageIsOpen();

        // Now the service refuses the request for the second page, and the automatic retry too.
        scenario.Faults.Fail(KQ_API.kq_ranking_character, Fault.Refused, times: 2);
        ada.Tap("nextPage");
        ada.AnswerMessageBox("text_key_error_connect", "text_key_ui_ignore").WaitUntilIdle();
        AssertFirstPageIsOpen();

        void AssertFirstPageIsOpen()
        {
            Assert.Equal("1", ada.TextOf("page"));
            Assert.Equal(0, ada.Town.a_vTotalRankingCTRL!.a_iCurrentPage);
            Assert.Equal(oldNames, ListedNames(ada));
        }
    }

    /// <summary>Players can turn to another ranking before the last one has been loaded.</summary>
    [Fact]
    public void A_late_reply_does_not_replace_the_ranking_that_is_open_now()
    {
        var ada = OpenRankings(level: 20);
        var window = ada.Town.a_vTotalRankingCTRL!;

        // Turn to the gear, and at once to the guilds.
        window.ChangeCategoryTab(KQ_TotalRankMainCategory.Equipment);
        window.ChangeCategoryTab(KQ_TotalRankMainCategory.Guild);

        // The service sends the gear first. But the first page that appears must be that of the guilds.
        ada.WaitFor(() => window.m_vPage.Active);
        const string BestGuild = "Iron Crown";
        Assert.Equal(BestGuild, ListedRows(ada)[0].m_vGuildName.Text);
    }

    /// <summary>Memory that is allocated in every frame would make the game stutter when it is freed.</summary>
    [Fact]
    public void Open_rankings_allocate_no_memory_while_nothing_happens()
    {
        var ada = OpenRankings(level: 20, KQ_TotalRankMainCategory.Guild);

        // Some of the measured periods contain messages, so only the lowest value counts.
        long leastBytes = Enumerable.Range(0, 8).Min(_ => ada.BytesAllocatedInFrames(10));

        Assert.Equal(0, leastBytes);
    }

    [Fact]
    public void Players_can_join_a_guild_from_the_ranking_if_they_meet_its_conditions()
    {
        var ada = OpenRankings(level: 30, KQ_TotalRankMainCategory.Guild);
        ada.Picture("guilds");

        // The first guild requires level 40.
        ada.TapInRow("Stormwatch", "join");
        ada.WaitForText("Stormwatch only accepts heroes of level 40 or higher.");
        ada.WaitUntilIdle().PressEscape();

        // The second guild accepts everybody when Ada looks at it. Before she clicks "join", it changes its rules, and
        // now decides about each new member. So Ada can only send a request.
        LookAtGuild(ada, "Old Oak Inn");
        RequireRequestToJoin("Old Oak Inn");
        ada.WaitUntilIdle().TapInRow("Old Oak Inn", "join");
        ada.AnswerMessageBox("text_key_ui_send_guild_enter_msg", OK);

        // The third guild accepts everybody at once.
        ada.WaitUntilIdle().TapInRow("Dawn Patrol", "join");
        ada.WaitUntilIdle().AnswerMessageBox("text_key_ui_enter_guild_success", OK);
        AssertIsMember(ada, "Dawn Patrol");
    }

    /// <summary>Players can join guilds from the rankings when they have reached the third chapter.</summary>
    [Fact]
    public void Players_are_told_which_stage_they_have_to_clear_before_they_can_join_a_guild_from_the_rankings()
    {
        const int LastStageOfSecondChapter = 21200;
        var ada = OpenRankings(level: 40, KQ_TotalRankMainCategory.Guild);

        // This hero has already cleared the stage. Pretend for a moment that they have not.
        var clearedStages = ada.Account.GetCharacterDB()!.a_dicSTAGEs;
        clearedStages.Remove(LastStageOfSecondChapter, out var clearedStage);

        ada.TapInRow("Dawn Patrol", "join");
        ada.WaitForText("Clear Ygrath's Roost (2-12) first.");

        // The game has not even asked the service.
        Assert.Equal(0, scenario.Faults.CountOf(KQ_API.kq_guild_save_invite));
        ada.PressEscape();

        // With the stage, the same button works.
        clearedStages[LastStageOfSecondChapter] = clearedStage!;
        ada.WaitUntilIdle().TapInRow("Dawn Patrol", "join");
        ada.WaitUntilIdle().AnswerMessageBox("text_key_ui_enter_guild_success", OK);
    }

    /// <summary>In each new world, eight heroes have already been the best of the arena for certain times.</summary>
    [Fact]
    public void The_hall_of_honour_lists_the_total_reigns_of_all_champions_and_their_longest_single_ones()
    {
        const string TotalOfSecond = "12d13h0m0s";
        const string LongestReignOfSecond = "7d0h0m0s";
        var ada = scenario.StartInTown("Ada", level: 20);
        OpenHallOfHonour(ada);
        ada.Picture("statue");

        // The present champion has reigned longest in total.
        Assert.Equal(8, Champions(ada).Count);
        Assert.Equal(GetChampion(ada, index: 0), ada.TextOf("reigning"));
        string second = GetChampion(ada, index: 1);
        Assert.True(ada.Shows(TotalOfSecond));

        // Ada has never been the champion, so her own row contains no time.
        Assert.True(ada.Shows("No record yet"));

        // The second champion has had the longest single reign. A click shows their profile.
        ada.Tap("prevList");
        ada.WaitUntilIdle().Picture("longest");
        Assert.Equal(second, GetChampion(ada, index: 0));
        Assert.True(ada.Shows(LongestReignOfSecond));
        OpenProfile(ada, second, picture: "honoured");
    }

    /// <summary>The statue of the champion in town can bless other heroes, who then do more damage.</summary>
    [Fact]
    public void Players_can_get_the_champions_blessing_every_four_hours()
    {
        var ada = scenario.StartInTown("Ada", level: 20);
        OpenHallOfHonour(ada);
        Assert.True(ada.Shows("Damage +10%"));

        // The blessing closes the window.
        ada.Tap("bless");
        ada.WaitForText("The champion's blessing is upon you.");
        Assert.Null(ada.WaitUntilIdle().Town.a_vSculptureExplanCTRL);

        // The next one is not available yet.
        OpenHallOfHonour(ada);
        ada.Picture("resting");
        Assert.StartsWith("Available in 3h 59m", ada.TextOf("coolTime"));
        ada.Tap("resting");
        ada.WaitForMessageBox("text_key_ui_arena_sculpture_buff_warning");

        scenario.AdvanceClock(TimeSpan.FromHours(4));
        ada.WaitFor(() => ada.CanTap("bless"));
    }

    /// <summary>Clicks on the champion's statue in town.</summary>
    private static void OpenHallOfHonour(Player player)
    {
        player.TapAt(player.ScreenPositionOf(player.Town.a_vChampionCTRL!.Owner.Find<KQ_CharacterCtrl>()!));
        player.WaitFor(() => player.Find("ownReign") != null);
        player.WaitUntilIdle();
    }

    /// <summary>Clicks a hero or champion in the open list, and waits for the profile.</summary>
    private static void OpenProfile(Player player, string name, string picture)
    {
        player.TapInRow(name);
        player.WaitFor(() => player.Town.ShowsProfile);
        player.WaitUntilIdle().Picture(picture);
    }

    /// <summary>Clicks the player's own row, which only opens the message "That's you!".</summary>
    private static void AssertOwnRowOpensNoProfile(Player player)
    {
        player.WaitUntilIdle().Tap("ownRank");
        player.AnswerMessageBox("text_key_ui_filter_my_nickname", OK);
    }

    private static void TurnToGear(Player player)
    {
        player.WaitUntilIdle().Tap("nextCategory");
        player.WaitUntilIdle().Picture("gear");
    }

    private static void ChooseMercenariesFromCategories(Player player)
    {
        player.WaitUntilIdle().Tap("category");
        player.WaitUntilIdle().Picture("categories");
        player.Tap("tab3");
        player.WaitUntilIdle().Picture("mercenaries");
    }

    /// <summary>Opens the information about a guild in the ranking, and closes it again.</summary>
    private static void LookAtGuild(Player player, string guild)
    {
        player.WaitUntilIdle().TapInRow(guild);
        player.WaitFor(() => player.Town.a_vGuildInfoCTRL != null);
        player.WaitUntilIdle().PressEscape();
    }

    /// <summary>
    /// Checks that the ranking and the town show the player's new guild, and that no other guild can be joined now.
    /// </summary>
    private static void AssertIsMember(Player player, string guild)
    {
        player.WaitUntilIdle().WaitFor(() => player.IsConnectedTo(GROUP_TYPE.CHAT_GUILD));
        player.WaitUntilIdle().Picture("joined");
        Assert.Equal(guild, OwnRow(player).m_vGuildName.Text);
        Assert.DoesNotContain(ListedRows(player), row => row.m_vJoinButton.Usable);
        player.PressEscape();
        player.WaitForText($"<{guild}>");
    }

    /// <summary>Returns the list of champions in the open hall of honour.</summary>
    private static ListView Champions(Player player) => player.Widget("honoured").Get<ListView>()!;

    private static string GetChampion(Player player, int index) =>
        Champions(player).FindRow<KQ_HallOfHonorItemCtrl>(index)!.m_vNameLabel.Text;

    /// <summary>Returns the player's own row, which is below the list.</summary>
    private static KQ_TotalRankingItemCtrl OwnRow(Player player) => player.Town.a_vTotalRankingCTRL!.m_vMyItem;

    /// <summary>Returns the rows of the open page.</summary>
    private static List<KQ_TotalRankingItemCtrl> ListedRows(Player player) =>
        [
            .. Enumerable
                .Range(0, KQ_Constant.m_iRankPageLength)
                .Select(player.Town.a_vTotalRankingCTRL!.m_vList.FindRow<KQ_TotalRankingItemCtrl>)
                .OfType<KQ_TotalRankingItemCtrl>(),
        ];

    private static List<string> ListedNames(Player player) =>
        ListedRows(player).ConvertAll(row => row.m_vNickname.Text);

    /// <summary>
    /// Takes the nicknames of all accounts but 19, because accounts without one are not ranked. A page has twenty rows,
    /// and the player of the test needs one.
    /// </summary>
    private void RankOnlyAsManyHeroesAsFitOnOnePage() =>
        scenario.InService(service =>
            service.Db.Execute(
                $"UPDATE account SET nickname = NULL WHERE serial NOT IN (SELECT serial FROM account WHERE world = 1 LIMIT 19)"
            )
        );

    /// <summary>Lets a guild accept new members only after a request.</summary>
    private void RequireRequestToJoin(string guild) =>
        scenario.InService(service =>
            service.Db.Execute($"UPDATE guild SET recruit_type = {KQ_GuildRecruitType.request} WHERE name = {guild}")
        );

    /// <summary>Opens the rankings in town, and turns to this category.</summary>
    private Player OpenRankings(int level, KQ_TotalRankMainCategory category = KQ_TotalRankMainCategory.Character)
    {
        var player = scenario.StartInTown("Ada", level);
        player.TapSideButton("rankings");
        for (int step = 0; step < (int)category; step++)
            player.WaitUntilIdle().Tap("nextCategory");
        return player.WaitUntilIdle();
    }
}
