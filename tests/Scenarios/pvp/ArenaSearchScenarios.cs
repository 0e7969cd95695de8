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

    [Fact]
    public void A_search_that_finds_no_opponent_says_so_and_costs_nothing()
    {
        // Without residents, who are simulated players, there is nobody against whom the player could fight.
        using var scenario = new Scenario();
        var player = scenario.StartInTown(level: 30).OpenArena().SearchForOpponent();
        player.Wait(5);

        player.Answer("text_key_arena_mismatch", "text_key_ui_ok");

        // The player can search again, and has not paid for a match.
        player.WaitFor(() => player.CanTap("arenaStart"));
        Assert.Equal(0, scenario.Faults.CountOf(KQ_API.kq_1vs1arena_start_payment));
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
        Assert.Equal(0, scenario.Faults.CountOf(KQ_API.kq_1vs1arena_cancel));
    }

    [Fact]
    public void A_second_press_does_not_cancel_the_search_for_another_match()
    {
        using var scenario = new Scenario(setup: new ServiceSetup { Residents = true });
        var player = scenario.StartInTown(level: 30).OpenArena();

        // Win a match, and search for another opponent.
        player.Tap("arenaStart");
        player.EndMatch(won: true).WaitFor(() => player.CanTap("fightAgain"));
        player.FocusedControl = player.Widget("fightAgain");
        player.Press(Key.Enter);
        player.WaitForText(Searching);

        // Another press must not cancel this search.
        player.Press(Key.Enter);
        player.Picture("search after a match", afterSeconds: 1);

        Assert.True(player.Shows(Searching));
        Assert.Equal(0, scenario.Faults.CountOf(KQ_API.kq_1vs1arena_cancel));
    }

    [Fact]
    public void A_match_that_has_been_found_cannot_be_cancelled_and_a_message_says_so()
    {
        const int AnyMatch = 7;
        using var scenario = new Scenario();
        var player = scenario.StartInTown(level: 30).OpenArena().SearchForOpponent();

        // The match has a number, but the room has not yet told the player about the opponent.
        player.Account.GetCharacterDB()!.a_iArenaSerialNo = AnyMatch;
        player.Tap("cancelMatch");

        // A message refuses that, and the game does not ask the service to cancel the search.
        player.WaitForText("Opponent found");
        player.Picture("too_late", afterSeconds: 0.5f);
        Assert.True(player.Shows(Searching));
        Assert.Equal(0, scenario.Faults.CountOf(KQ_API.kq_1vs1arena_cancel));
    }

    /// <summary>The menu loads the heroes of its ranking one after the other. A search must not wait for all.</summary>
    [Fact]
    public void Starting_a_search_waits_for_at_most_one_ranked_hero_to_load()
    {
        using var scenario = new Scenario(setup: new ServiceSetup { Residents = true });
        var player = scenario.StartInTown(level: 30);

        // The player starts a search while the menu is still loading heroes.
        player.BeginToOpenArena();
        player.WaitFor(() => LoadedHeroes() > 1);

        int heroesBeforeSearch = LoadedHeroes();
        KQ_ArenaPrepareSubCtrl.Current!.OnClickStart();
        player.WaitForText(Searching);
        Assert.InRange(LoadedHeroes() - heroesBeforeSearch, 0, 1);

        // The other heroes follow when the search has ended.
        player.WaitAndTap("cancelMatch");
        player.WaitFor(() => LoadedHeroes() > heroesBeforeSearch + 5);

        int LoadedHeroes() => scenario.Faults.CountOf(KQ_API.kq_arena_load_charbase);
    }

    /// <summary>
    /// The opponents are copies of other heroes, whose class, gear and skills the service sends as IDs.
    /// </summary>
    [Fact]
    public void Opponents_of_an_unknown_class_are_rejected_and_unknown_gear_and_skills_ignored()
    {
        using var scenario = new Scenario(setup: new ServiceSetup { Residents = true });
        var player = scenario.StartInTown(level: 30).OpenArena();
        var account = player.Account;
        var hero = account.GetCharacterDB()!;
        int knownSkill = hero
            .a_dicSKILLs.Values.First(skill => skill.GetSkillGROUP() == KQ_SkillGroup.Basic)
            .a_vCharSkillData!.a_iID;

        // The game can't draw this opponent, so it says that it has found none.
        SearchAndFindOpponent(UnknownClass);
        player.Answer("text_key_arena_mismatch", "text_key_ui_ok");

        // The next opponent only has unknown gear and one unknown skill, so the match begins without these.
        SearchAndFindOpponent(KnownClass);
        Assert.Equal("Stranger", player.WaitForDuel().Opponent.a_strNickName);
        player.Wait(1);
        Assert.True(player.SeesBothFighters);

        // The opponent can use the skill that the game knows.
        var ownHero = player.HeroInStage;
        player.WaitFor(() => ownHero.a_iHP < ownHero.a_iMaxHP, frames: 900, Player.FightFrame);

        void SearchAndFindOpponent(int classId)
        {
            // Create the match that the simulated reply refers to.
            player.Run(account.DoAPI_1VS1ARENA_BOT(account.a_lSerialNO, hero.a_lSerialNO, onFinish: null));
            int match = scenario.InService(service => service.Db.QueryScalar<int>($"SELECT serial FROM arena_entry"));
            player.WaitAndTap("arenaStart");
            player.WaitFor(() => player.Shows(Searching) && !account.m_bAPIProcess);

            // The service would never send unknown IDs, so this reply is simulated. Its tables contain the match, the
            // hero, the gear, the skills, the costumes and the ancient set.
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
    }

    /// <summary>The service would never send unknown IDs, so the replies are simulated.</summary>
    [Fact]
    public void Rankings_profiles_and_the_hall_of_honour_cope_with_unknown_ids()
    {
        using var scenario = new Scenario(setup: new ServiceSetup { Residents = true });
        var player = scenario.StartInTown(level: 30);
        var account = player.Account;

        // The ranking shows a player with an unknown class and item. The empty tables of this reply would contain the
        // own rank and the time of the next update.
        player.Town.SelectOpenTotalRanking(KQ_TotalRankMainCategory.Equipment, iIndex: 0);
        player.WaitFor(() => player.Find("ownRank") != null && !account.m_bAPIProcess);
        var rankedPlayer = new ReplyRow
        {
            ["iRank"] = 1,
            ["strNickName"] = "Stranger",
            ["btClassID"] = UnknownClass,
            ["iItemID"] = UnknownId,
        };
        var ranking = new Reply().AddTable(rankedPlayer).AddTable();
        Receive(ranking, account, API_RANKING_EQUIPMENT, account.OnAPI_RANKING_EQUIPMENT);
        player.WaitForText("Stranger");

        // A profile needs a class that the game can draw. Unknown items and skills are left out.
        ReceiveProfile(UnknownClass);
        Assert.False(player.Town.ShowsProfile);
        ReceiveProfile(KnownClass);
        Assert.True(player.Town.ShowsProfile);

        // The hall of honour leaves the class icon out.
        const int Rank = 4;
        var champion = new KQ_HallOfHonorData();
        champion.FromJSON(
            new ReplyRow { ["Class"] = UnknownClass, ["RankS"] = Rank }.Node,
            KQ_HallOfHonorCategoryType.accumulate
        );
        Assert.Equal(Rank, champion.a_iRanking);

        // Without any experience, the champion has level 1.
        Assert.Equal(1, champion.a_iLevel);
        Assert.Null(champion.a_strIconName);

        void ReceiveProfile(int classId)
        {
            var profile = new Reply(new ReplyRow { ["CLASS ID"] = classId })
                .AddTable(new ReplyRow { ["ITEM ID"] = UnknownId })
                .AddTable(new ReplyRow { ["SKILL ID"] = UnknownId });

            // The game reads profiles with the same method as all replies of the arena.
            Receive(profile, account, API_RANK_LOAD_CHARPOWERINFO, account.OnAPI_ARENA_RESULT);
            player.Wait(0.5f);
        }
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
