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
    public void Rankings_list_heroes_gear_and_mercenaries_and_clicking_a_row_shows_its_details()
    {
        var ada = OpenRankings(level: 20);
        string bestHero = ListedNames(ada)[0];
        ada.Picture("heroes");

        // There is no page before the first one, and a click on the own row shows no profile.
        ada.Tap("prevPage");
        ada.Answer("text_key_ui_rank_first_page", OK);
        ada.Idle().Tap("ownRank");
        ada.Answer("text_key_ui_filter_my_nickname", OK);

        // A click on another hero shows the profile, which covers the ranking.
        ada.Idle().TapInRow(bestHero);
        ada.WaitFor(() => ada.Town.ShowsProfile);
        ada.Idle().Picture("profile");
        Assert.Equal(bestHero, KQ_TotalRankingItemCtrl.a_strNickName);
        Assert.False(ada.CanTap("nextPage"));
        ada.Back();

        // The right shoulder button turns to the second page, which begins with rank 21.
        ada.Idle().Press(Key.PadRightShoulder);
        Assert.Equal("2", ada.Idle().TextOf("page"));
        Assert.True(ada.Shows("21"));
        Assert.DoesNotContain(bestHero, ListedNames(ada));

        // In the list of another class, the player's own hero has no rank, but still the icon of its own class.
        ada.Tap("subCategory");
        ada.Idle().Tap(Localization.Get("text_key_class_saber"));
        Assert.Equal("1", ada.Idle().TextOf("page"));
        Assert.Equal("-- ", OwnRow(ada).m_vRank.m_vNumber.Text);
        Assert.Equal("ui_face_assassin", OwnRow(ada).m_vClassIcon.SpriteName);

        // Look at the best gear.
        ada.Tap("nextCategory");
        ada.Idle().Picture("gear");
        ada.TapInRow(ListedNames(ada)[0]);
        ada.WaitFor(() => ada.Town.a_vUserItemInfoCTRL.Exists());
        ada.Idle().Picture("item");
        ada.Back();

        // Go on to the mercenaries, and look at the best one.
        ada.Idle().Tap("category");
        ada.Idle().Picture("categories");
        ada.Tap("tab3");
        ada.Idle().Picture("mercenaries");
        ada.TapInRow(ListedNames(ada)[0]);
        ada.WaitFor(() => ada.Town.ShowsProfile);
        ada.Idle().Back();

        // The guilds come before the mercenaries. Escape closes the window.
        ada.Idle().Tap("prevCategory");
        Assert.Equal(Localization.Get("text_key_ui_lobby_guild"), ada.Idle().TextOf("categoryName"));
        ada.Back();
        Assert.Null(ada.Idle().Town.a_vTotalRankingCTRL);

        // The mercenary menu opens the window with its own list. The best three have a medal.
        ada.Town.SelectOpenTotalRanking(KQ_TotalRankMainCategory.Mercenary, iIndex: 1);
        ada.Idle().Picture("week");
        Assert.Equal("Commander, this week", ada.TextOf("listName"));
        var rows = ListedRows(ada);
        Assert.All(rows.Take(3), row => Assert.True(row.m_vMercenaryGrade.Owner.Active));
        Assert.False(rows[3].m_vMercenaryGrade.Owner.Active);
    }

    /// <summary>The hall of honour lists how long each champion of the arena has reigned.</summary>
    [Fact]
    public void The_hall_of_honour_keeps_the_heading_of_the_shown_list_after_a_failed_load()
    {
        var ada = scenario.StartInTown("Ada", level: 20);
        OpenHallOfHonour(ada);
        string oldHeading = GetHeading();

        // The player turns to another list. The service refuses the request for it, and the automatic retry too.
        scenario.Faults.Fail(KQ_API.kq_load_hall_of_honor, Fault.Refused, times: 2);
        ada.Tap("prevList");
        ada.Answer("text_key_error_connect", "text_key_ui_ignore");
        ada.Wait(1);

        // The first list is still there: its heading, and the longest time that a champion has reigned.
        Assert.Equal(oldHeading, GetHeading());
        Assert.True(ada.Shows("12d13h0m0s"));

        string GetHeading() => ada.Town.a_vSculptureExplanCTRL!.m_vHall.m_vCategoryName.Owner.Get<Label>()!.Text;
    }

    [Fact]
    public void An_empty_or_failed_page_keeps_the_current_one_and_outdated_replies_are_ignored()
    {
        // Accounts without a nickname are not ranked. With only 19 others, everybody fits on one page of 20 heroes.
        scenario.InService(service =>
            service.Db.Execute(
                $"UPDATE account SET nickname = NULL WHERE serial NOT IN (SELECT serial FROM account WHERE world = 1 LIMIT 19)"
            )
        );
        var ada = OpenRankings(level: 20);
        var oldNames = ListedNames(ada);

        // The second page is empty, so the first one stays open, which has the number 0.
        ada.Tap("nextPage");
        ada.Answer("text_key_ui_rank_last_page", OK).Idle();
        Assert.Equal(0, ada.Town.a_vTotalRankingCTRL!.a_iCurrentPage);

        // Now the service refuses the request for the second page, and the automatic retry too.
        scenario.Faults.Fail(KQ_API.kq_ranking_character, Fault.Refused, times: 2);
        ada.Tap("nextPage");
        ada.Answer("text_key_error_connect", "text_key_ui_ignore").Idle();
        Assert.Equal(0, ada.Town.a_vTotalRankingCTRL!.a_iCurrentPage);
        Assert.Equal("1", ada.TextOf("page"));
        Assert.Equal(oldNames, ListedNames(ada));

        // The reply for the gear ranking is still on its way when the window already shows the guild ranking. Iron
        // Crown is the best guild.
        ada.Town.a_vTotalRankingCTRL!.ChangeCategoryTab(KQ_TotalRankMainCategory.Equipment);
        ada.Town.a_vTotalRankingCTRL!.ChangeCategoryTab(KQ_TotalRankMainCategory.Guild);
        ada.WaitFor(() => ada.Town.a_vTotalRankingCTRL!.m_vPage.Active);
        Assert.Equal("Iron Crown", ListedRows(ada)[0].m_vGuildName.Text);

        // The open window allocates no memory while nothing happens. Some of the measured periods contain messages, so
        // only the lowest value counts.
        ada.Idle();
        Assert.Equal(0, Enumerable.Range(0, 8).Min(_ => ada.BytesOfFrames(10)));
    }

    [Fact]
    public void Guilds_can_be_viewed_and_joined_from_their_ranking_row()
    {
        var ada = OpenRankings(level: 30, KQ_TotalRankMainCategory.Guild);
        ada.Picture("guilds");

        // The first guild wants a higher level.
        ada.TapInRow("Stormwatch", "join");
        ada.WaitForText("Stormwatch only accepts heroes of level 40 or higher.");
        ada.Idle().Back();

        // Look at another guild. Since the list was loaded, this guild has changed its settings, and now requires a
        // request to join.
        ada.Idle().TapInRow("Old Oak Inn");
        ada.WaitFor(() => ada.Town.a_vGuildInfoCTRL != null);
        ada.Idle().Back();
        scenario.InService(service =>
            service.Db.Execute(
                $"UPDATE guild SET recruit_type = {KQ_GuildRecruitType.request} WHERE name = 'Old Oak Inn'"
            )
        );
        ada.Idle().TapInRow("Old Oak Inn", "join");
        ada.Answer("text_key_ui_send_guild_enter_msg", OK);

        // The third guild accepts everybody at once.
        ada.Idle().TapInRow("Dawn Patrol", "join");
        ada.Idle().Answer("text_key_ui_enter_guild_success", OK);
        ada.Idle().WaitFor(() => ada.IsOnline(GROUP_TYPE.CHAT_GUILD));
        ada.Idle().Picture("joined");
        Assert.Equal("Dawn Patrol", OwnRow(ada).m_vGuildName.Text);

        // Ada has a guild now, so she can't join another one.
        Assert.DoesNotContain(ListedRows(ada), row => row.m_vJoinButton.Usable);

        // The name of the guild is above the hero in town.
        ada.Back();
        ada.WaitForText("<Dawn Patrol>");
    }

    [Fact]
    public void Beginners_are_told_which_stage_unlocks_guilds()
    {
        var ada = OpenRankings(level: 12, KQ_TotalRankMainCategory.Guild);

        // Take back that the hero has cleared the required stage. The guild window requires the same one.
        int requiredStage = KQ_GuildChartDataMgr.Basic(KQ_GuildBasicType.TryJoinRequireStage);
        var clearedStages = ada.Account.GetCharacterDB()!.a_dicSTAGEs;
        clearedStages.Remove(requiredStage, out var record);

        ada.TapInRow("Dawn Patrol", "join");
        ada.WaitForText("Clear Wolf Hollow (1-3) to join a guild.");

        // The game has said so without asking the service.
        Assert.Equal(0, scenario.Faults.CountOf(KQ_API.kq_guild_save_invite));
        ada.Back();

        // When the hero has cleared the stage, the same button works.
        clearedStages[requiredStage] = record!;
        ada.Idle().TapInRow("Dawn Patrol", "join");
        ada.Idle().Answer("text_key_ui_enter_guild_success", OK);
    }

    /// <summary>
    /// The champion is the best player of the arena. The hall of honour lists how long each of them has reigned.
    /// </summary>
    [Fact]
    public void The_champions_statue_gives_a_buff_every_four_hours_and_shows_the_hall_of_honour()
    {
        var ada = scenario.StartInTown("Ada", level: 20);
        OpenHallOfHonour(ada);
        ada.Picture("statue");

        // The first list adds up all reigns of the eight heroes who have been champions. The present champion leads it,
        // and the player has never been one.
        var hall = ada.Widget("honoured").Get<ListView>()!;
        string longestInTotal = GetName(place: 0);
        string secondInTotal = GetName(place: 1);
        Assert.Equal(8, hall.Count);
        Assert.Equal(longestInTotal, ada.TextOf("reigning"));
        Assert.True(ada.Shows("12d13h0m0s"));
        Assert.True(ada.Shows("No champion yet"));
        Assert.True(ada.Shows("Damage +10%"));

        // In the list of the longest single reigns, somebody else is first. A click shows the profile.
        ada.Tap("prevList");
        ada.Idle().Picture("longest");
        Assert.Equal(secondInTotal, GetName(place: 0));
        Assert.True(ada.Shows("7d0h0m0s"));
        ada.TapInRow(secondInTotal);
        ada.WaitFor(() => ada.Town.ShowsProfile);
        ada.Idle().Picture("honoured");
        ada.Back();

        // Get the champion's blessing, which closes the window.
        ada.Idle().Tap("bless");
        ada.WaitForText("The champion's blessing is upon you.");
        Assert.Null(ada.Idle().Town.a_vSculptureExplanCTRL);

        // The next blessing is available after four hours.
        OpenHallOfHonour(ada);
        ada.Picture("resting");
        Assert.StartsWith("Available in 3h 59m", ada.TextOf("coolTime"));
        ada.Tap("resting");
        ada.WaitForBox("text_key_ui_arena_sculpture_buff_warning");
        scenario.Advance(TimeSpan.FromHours(4));
        ada.WaitFor(() => ada.CanTap("bless"));

        string GetName(int place) => hall.FindRow<KQ_HallOfHonorItemCtrl>(place)!.m_vNameLabel.Text;
    }

    /// <summary>Clicks on the champion's statue in town.</summary>
    private static void OpenHallOfHonour(Player player)
    {
        player.TapAt(player.PointAt(player.Town.a_vChampionCTRL!.Owner.Find<KQ_CharacterCtrl>()!));
        player.WaitFor(() => player.Find("ownReign") != null);
        player.Idle();
    }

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

    /// <summary>Opens the rankings in town, and turns to this category.</summary>
    private Player OpenRankings(int level, KQ_TotalRankMainCategory category = KQ_TotalRankMainCategory.Character)
    {
        var player = scenario.StartInTown("Ada", level);
        player.TapSideButton("rankings");
        for (int step = 0; step < (int)category; step++)
            player.Idle().Tap("nextCategory");
        return player.Idle();
    }
}
