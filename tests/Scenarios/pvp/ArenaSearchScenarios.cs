using Orvane.Service;
using static Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Scenarios;

/// <summary>Tests the search for an arena opponent, and replies with IDs that the game's tables don't have.</summary>
public sealed class ArenaSearchScenarios
{
    private const string Searching = "Looking for an opponent";
    private const int UnknownId = 987654;
    private const int UnknownClass = 9;
    private const int KnownClass = (int)KQ_ClassType.burster;

    /// <summary>Residents are simulated players, who can be opponents and fill the rankings.</summary>
    private static ServiceSetup WithSimulatedPlayers => new() { Residents = true };

    [Fact]
    public void A_search_that_finds_no_opponent_says_so_and_costs_nothing()
    {
        // There are no simulated players, so there is nobody against whom the player could fight.
        using var scenario = new Scenario();
        var player = scenario.StartInTown(level: 30).OpenArena().SearchForOpponent();
        player.Wait(5);

        player.AnswerMessageBox("text_key_arena_mismatch", "text_key_ui_ok");

        // The player can search again, and has not paid for a match.
        player.WaitFor(() => player.CanTap("arenaStart"));
        Assert.Equal(0, CountRequests(scenario, KQ_API.kq_1vs1arena_start_payment));
    }

    [Fact]
    public void A_second_press_does_not_cancel_the_search_that_the_first_has_started()
    {
        using var scenario = new Scenario();
        var player = scenario.StartInTown(level: 30).OpenArena();
        player.FocusedControl = player.Widget("arenaStart/button");
        player.Press(Key.Enter);
        player.WaitForText(Searching);

        // Now there is a button to cancel the search in the same place. Enter must not press it.
        player.Press(Key.Enter);
        player.Picture("search", afterSeconds: 1);

        Assert.True(player.Shows(Searching));
        Assert.Equal(0, CountRequests(scenario, KQ_API.kq_1vs1arena_cancel));
    }

    [Fact]
    public void The_search_for_another_match_is_cancelled_by_Escape_but_not_by_a_second_press_of_Enter()
    {
        using var scenario = new Scenario(setup: WithSimulatedPlayers);
        var player = scenario.StartInTown(level: 30).OpenArena();

        // Win a match against a weakened opponent.
        player.Tap("arenaStart");
        player.WaitForDuel().Opponent.SetHP(1);
        player.Fight().WaitForDuelResult().Picture("victory", afterSeconds: 1.5f);
        Assert.True(player.Shows("Victory"));

        // Search for the next opponent.
        player.FocusedControl = player.Widget("fightAgain");
        player.Press(Key.Enter);
        player.WaitForText(Searching);

        player.Press(Key.Enter);
        player.Picture("search after a match", afterSeconds: 1);
        Assert.True(player.Shows(Searching));
        Assert.Equal(0, CountRequests(scenario, KQ_API.kq_1vs1arena_cancel));

        // Escape cancels the search, so the player could start another one.
        player.PressEscape();
        player.WaitFor(() => player.CanTap("fightAgain"));
    }

    /// <summary>A match has a number as soon as the service has found an opponent.</summary>
    [Fact]
    public void A_search_that_has_found_an_opponent_cannot_be_cancelled()
    {
        const int NumberOfMatch = 7;
        using var scenario = new Scenario();
        var player = scenario.StartInTown(level: 30).OpenArena().SearchForOpponent();

        // An opponent has just been found, but the menu still shows the search.
        player.HeroRecord.a_iArenaSerialNo = NumberOfMatch;
        player.Tap("cancelMatch");
        player.Wait(0.5f);

        // The search goes on, because the game has not asked the service to cancel it.
        Assert.True(player.Shows(Searching));
        Assert.Equal(0, CountRequests(scenario, KQ_API.kq_1vs1arena_cancel));
    }

    /// <summary>The arena menu loads the heroes of its ranking one after the other, which can take a while.</summary>
    [Fact]
    public void A_search_does_not_wait_until_the_menu_has_loaded_all_heroes_of_the_ranking()
    {
        using var scenario = new Scenario(setup: WithSimulatedPlayers);
        var player = scenario.StartInTown(level: 30);

        player.BeginToOpenArena();
        player.WaitFor(() => CountLoadedHeroes() == 2);
        KQ_ArenaPrepareSubCtrl.Current!.OnClickStart();
        player.WaitForText(Searching);

        // The search has begun at once. At most, the menu has loaded one more hero before it.
        Assert.InRange(CountLoadedHeroes(), 2, 3);

        // After the search, the menu loads the others. There are more than seven.
        player.WaitAndTap("cancelMatch");
        player.WaitFor(() => CountLoadedHeroes() > 7);

        int CountLoadedHeroes() => CountRequests(scenario, KQ_API.kq_arena_load_charbase);
    }

    /// <summary>
    /// The service sends the class, gear and skills of an opponent as IDs. A newer service could send some that this
    /// game does not know.
    /// </summary>
    [Fact]
    public void Opponents_of_an_unknown_class_are_rejected_and_unknown_gear_and_skills_ignored()
    {
        using var scenario = new Scenario(setup: WithSimulatedPlayers);
        var player = scenario.StartInTown(level: 30).OpenArena();

        // The game can't draw this opponent, so it says that it has found none.
        SearchAndReceiveOpponent(scenario, player, classId: UnknownClass);
        player.AnswerMessageBox("text_key_arena_mismatch", "text_key_ui_ok");

        // The next opponent has a known class. The match begins, although the game doesn't know any of their gear.
        SearchAndReceiveOpponent(scenario, player, classId: KnownClass);
        Assert.Equal("Stranger", player.WaitForDuel().Opponent.a_strNickName);
        player.Wait(1);
        Assert.True(player.SeesBothFighters);

        // This opponent has an unknown skill and a known one. With the known one, they hit the hero.
        var hero = player.HeroInStage;
        player.WaitFor(() => hero.a_iHP < hero.a_iMaxHP, frames: 900, Player.FightFrameSeconds);
    }

    [Fact]
    public void Rankings_profiles_and_the_hall_of_honour_cope_with_unknown_ids()
    {
        using var scenario = new Scenario(setup: WithSimulatedPlayers);
        var player = scenario.StartInTown(level: 30);

        // The ranking shows a player with an unknown class and item.
        OpenRankingOfItems(player);
        ReceiveRanking(player, nickname: "Stranger", UnknownClass, UnknownId);
        player.WaitForText("Stranger");

        // A profile only opens if the game can draw the class. It leaves out unknown items and skills.
        ReceiveProfile(player, UnknownClass, UnknownId);
        Assert.False(player.Town.ShowsProfile);
        ReceiveProfile(player, KnownClass, UnknownId);
        Assert.True(player.Town.ShowsProfile);

        // In the hall of honour, a champion with an unknown class has no class icon.
        var champion = ReceiveChampion(UnknownClass, rank: 4);
        Assert.Equal(4, champion.a_iRanking);
        Assert.Null(champion.a_strIconName);
    }

    /// <summary>Returns how often the service has received this request.</summary>
    private static int CountRequests(Scenario scenario, KQ_API request) => scenario.Faults.CountOf(request);

    /// <summary>
    /// Starts a search, and simulates a reply with an opponent named "Stranger". The opponent has unknown gear, an
    /// unknown skill and a known one.
    /// </summary>
    private static void SearchAndReceiveOpponent(Scenario scenario, Player player, int classId)
    {
        var account = player.Account;
        var hero = player.HeroRecord;
        int knownSkill = hero
            .a_dicSKILLs.Values.First(skill => skill.GetSkillGROUP() == KQ_SkillGroup.Basic)
            .a_vCharSkillData!.a_iID;

        // Create the match that the simulated reply refers to.
        player.Run(account.DoAPI_1VS1ARENA_BOT(account.a_lSerialNO, hero.a_lSerialNO, onFinish: null));
        int match = scenario.InService(service => service.Db.QueryScalar<int>($"SELECT serial FROM arena_entry"));
        player.WaitAndTap("arenaStart");
        player.WaitFor(() => player.Shows(Searching) && !account.m_bAPIProcess);

        // The tables contain the match, the hero, the gear, the skills, the costumes and the ancient set.
        var reply = new Reply(new ReplyRow { ["Serial No"] = match, ["NickName"] = "Stranger" })
            .AddTable(new ReplyRow { ["EXP"] = 5000, ["CLASS ID"] = classId })
            .AddTable(new ReplyRow { ["ITEM ID"] = UnknownId })
            .AddTable(
                new ReplyRow { ["SKILL ID"] = UnknownId },
                new ReplyRow { ["SKILL ID"] = knownSkill, ["SKILL LEVEL 0"] = 1 }
            )
            .AddTable(new ReplyRow { ["ITEM ID"] = UnknownId })
            .AddTable(
                new ReplyRow
                {
                    ["SetGroupID"] = UnknownId,
                    ["Applying"] = 1,
                    ["Liberate"] = 1,
                }
            );
        Receive(reply, account, API_1VS1ARENA_BOT, account.OnAPI_ARENA_RESULT);
    }

    private static void OpenRankingOfItems(Player player)
    {
        player.Town.SelectOpenTotalRanking(KQ_TotalRankMainCategory.Equipment, iIndex: 0);
        player.WaitFor(() => player.Find("ownRank") != null && !player.Account.m_bAPIProcess);
    }

    private static void ReceiveRanking(Player player, string nickname, int classId, int itemId)
    {
        var rankedPlayer = new ReplyRow
        {
            ["iRank"] = 1,
            ["strNickName"] = nickname,
            ["btClassID"] = classId,
            ["iItemID"] = itemId,
        };

        // The two empty tables would contain the player's own rank and the time of the next update.
        var ranking = new Reply().AddTable(rankedPlayer).AddTable();
        Receive(ranking, player.Account, API_RANKING_EQUIPMENT, player.Account.OnAPI_RANKING_EQUIPMENT);
    }

    /// <summary>Reads a champion for whom the service has sent no experience, which means level 1.</summary>
    private static KQ_HallOfHonorData ReceiveChampion(int classId, int rank)
    {
        var champion = new KQ_HallOfHonorData();
        var reply = new ReplyRow { ["Class"] = classId, ["RankS"] = rank };
        champion.FromJSON(reply.Node, KQ_HallOfHonorCategoryType.accumulate);
        Assert.Equal(1, champion.a_iLevel);
        return champion;
    }

    private static void ReceiveProfile(Player player, int classId, int itemAndSkillId)
    {
        var profile = new Reply(new ReplyRow { ["CLASS ID"] = classId })
            .AddTable(new ReplyRow { ["ITEM ID"] = itemAndSkillId })
            .AddTable(new ReplyRow { ["SKILL ID"] = itemAndSkillId });

        // The game reads profiles with the same method as all replies of the arena.
        Receive(profile, player.Account, API_RANK_LOAD_CHARPOWERINFO, player.Account.OnAPI_ARENA_RESULT);
        player.Wait(0.5f);
    }

    // Passes a simulated reply to the account, because the local service never sends IDs that its own tables lack.
    private static void Receive(
        Reply reply,
        KQ_AccountCtrl account,
        KQ_AccountCtrl.STEP step,
        Action<JsonNode?, bool, string?> handler
    )
    {
        account.m_eSTEP = step;
        handler(JsonNode.Parse(reply.ToString()), false, null);
        account.ResetStepSkip();
    }
}
