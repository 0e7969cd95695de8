using Orvane.Service;
using static Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Scenarios;

public sealed class ArenaSearchScenarios
{
    private const string Searching = "Looking for an opponent";
    private const int Unknown = 987654;

    [Fact]
    public void A_search_that_finds_no_opponent_says_so_and_costs_nothing()
    {
        using var scenario = new Scenario();
        var player = scenario.StartInTown(level: 30).OpenArena();
        player.Tap("arenaStart");
        player.WaitForText(Searching);
        player.Wait(5);
        player.Answer("text_key_arena_mismatch", "text_key_ui_ok");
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
        player.Tap("arenaStart");
        player.EndMatch(won: true).WaitFor(() => player.CanTap("fightAgain"));
        player.FocusedControl = player.Widget("fightAgain");
        player.Press(Key.Enter);
        player.WaitForText(Searching);

        player.Press(Key.Enter);
        player.Picture("search after a match", afterSeconds: 1);

        Assert.True(player.Shows(Searching));
        Assert.Equal(0, scenario.Faults.CountOf(KQ_API.kq_1vs1arena_cancel));
    }

    [Fact]
    public void A_match_that_has_been_found_cannot_be_cancelled_and_a_message_says_so()
    {
        using var scenario = new Scenario();
        var player = scenario.StartInTown(level: 30).OpenArena();
        player.Tap("arenaStart");
        player.WaitForText(Searching);

        // The reply from the room is late.
        player.Account.GetCharacterDB()!.a_iArenaSerialNo = 7;
        player.Tap("cancelMatch");
        player.WaitForText("Opponent found");
        player.Picture("too_late", 0.5f);
        Assert.True(player.Shows(Searching));
        Assert.Equal(0, scenario.Faults.CountOf(KQ_API.kq_1vs1arena_cancel));
    }

    [Fact]
    public void Starting_a_search_waits_for_at_most_one_ranked_hero_to_load()
    {
        using var scenario = new Scenario(setup: new ServiceSetup { Residents = true });
        var player = scenario.StartInTown(level: 30);
        int Loads() => scenario.Faults.CountOf(KQ_API.kq_arena_load_charbase);
        player.Ask(() => KQ_ResMGR.a_inst.a_CheckArenaExplanation = true);
        player.Town.ArenaPrepareBegin();
        player.WaitFor(() => Loads() > 1);

        KQ_ArenaPrepareSubCtrl.Current!.OnClickStart();
        int before = Loads();
        player.WaitForText(Searching);
        Assert.InRange(Loads() - before, 0, 1);

        player.WaitAndTap("cancelMatch");
        player.WaitFor(() => Loads() > before + 5);
    }

    [Fact]
    public void Opponents_of_an_unknown_class_are_rejected_and_unknown_gear_and_skills_ignored()
    {
        using var scenario = new Scenario(setup: new ServiceSetup { Residents = true });
        var player = scenario.StartInTown(level: 30).OpenArena();
        var (account, hero) = (player.Account, player.Account.GetCharacterDB()!);
        int basic = hero
            .a_dicSKILLs.Values.First(skill => skill.GetSkillGROUP() == KQ_SkillGroup.Basic)
            .a_vCharSkillData!.a_iID;
        void Offer(int classId)
        {
            // Create the match that the simulated reply refers to.
            player.Run(account.DoAPI_1VS1ARENA_BOT(account.a_lSerialNO, hero.a_lSerialNO, null));
            int serial = scenario.InService(service => service.Db.QueryScalar<int>($"SELECT serial FROM arena_entry"));
            player.WaitAndTap("arenaStart");
            player.WaitFor(() => player.Shows(Searching) && !account.m_bAPIProcess);
            var reply = new Reply(new ReplyRow { ["Serial No"] = serial, ["NickName"] = "Stranger" })
                .AddTable(new ReplyRow { ["EXP"] = 5000, ["CLASS ID"] = classId })
                .AddTable(new ReplyRow { ["ITEM ID"] = Unknown })
                .AddTable(
                    new ReplyRow { ["SKILL ID"] = Unknown },
                    new ReplyRow { ["SKILL ID"] = basic, ["SKILL LEVEL 0"] = 1 }
                )
                .AddTable(new ReplyRow { ["ITEM ID"] = Unknown })
                .AddTable(
                    new ReplyRow
                    {
                        ["SetGroupID"] = Unknown,
                        ["Applying"] = 1,
                        ["Liberate"] = 1,
                    }
                );
            Hand(reply, account, API_1VS1ARENA_BOT, account.OnAPI_ARENA_RESULT);
        }

        Offer(classId: 9);
        player.Answer("text_key_arena_mismatch", "text_key_ui_ok");
        Offer(classId: 1);
        Assert.Equal("Stranger", player.ReachTheRing().Opponent.a_strNickName);
        player.Wait(1);
        Assert.True(player.SeesBothFighters);
        var own = player.Stage.a_vMainChar!;
        player.WaitFor(() => own.a_iHP < own.a_iMaxHP, 900, Player.FightFrame);
    }

    [Fact]
    public void Rankings_profiles_and_the_hall_of_honour_cope_with_unknown_ids()
    {
        using var scenario = new Scenario(setup: new ServiceSetup { Residents = true });
        var player = scenario.StartInTown(level: 30);
        var (town, account) = (player.Town, player.Account);
        town.SelectOpenTotalRanking(KQ_TotalRankMainCategory.Equipment, 0);
        player.WaitFor(() => player.Find("ownRank") != null && !account.m_bAPIProcess);
        var row = new ReplyRow
        {
            ["iRank"] = 1,
            ["strNickName"] = "Stranger",
            ["btClassID"] = 9,
            ["iItemID"] = Unknown,
        };
        Hand(new Reply().AddTable(row).AddTable(), account, API_RANKING_EQUIPMENT, account.OnAPI_RANKING_EQUIPMENT);
        player.WaitForText("Stranger");

        foreach (int classId in (int[])[9, 1])
        {
            var detail = new Reply(new ReplyRow { ["CLASS ID"] = classId })
                .AddTable(new ReplyRow { ["ITEM ID"] = Unknown })
                .AddTable(new ReplyRow { ["SKILL ID"] = Unknown });
            Hand(detail, account, API_RANK_LOAD_CHARPOWERINFO, account.OnAPI_ARENA_RESULT);
            player.Wait(0.5f);
            Assert.Equal(classId == 1, town.ShowsProfile);
        }

        var entry = new KQ_HallOfHonorData();
        entry.FromJSON(new ReplyRow { ["Class"] = 9, ["RankS"] = 4 }.Node, KQ_HallOfHonorCategoryType.accumulate);
        Assert.Equal((4, 1, null), (entry.a_iRanking, entry.a_iLevel, entry.a_strIconName));
    }

    // Passes a simulated reply to the account, because the local service never sends IDs that its own tables lack.
    private static void Hand(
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
