using Orvane.Game;
using Orvane.Peer;
using static Orvane.Game.KQ_ResourceType;
using static Orvane.Service.Tests.RoomSteps;
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

/// <summary>
/// In the arena, players pay for duels against the heroes of other players, which are played by an AI. A win brings 20
/// points and a loss 10. The other half of the class, with duels between two players, is in ArenaTests.Live.cs.
/// </summary>
public partial class ArenaTests : RunningService
{
    private const byte OdinFee = 0;
    private const byte KeyFee = 1;
    private const int TutorialDuel = 0;
    private const int KeysAtStart = 5;
    private const int OdinAtStart = 200;
    private const int PointsForFirstWin = 20;

    private readonly BarePlayer ada;
    private readonly BarePlayer bo;
    private readonly BarePlayer cy;

    public ArenaTests()
    {
        ada = LogInWithHero("Ada", level: 30);
        bo = LogInWithHero("Bo", level: 30);
        cy = LogInWithHero("Cy", level: 30);
        SetAmount(ada, arena_key, KeysAtStart);
        SetAmount(ada, odin, OdinAtStart);
    }

    /// <summary>The last digits of the id that each class's first skill has.</summary>
    private const int FirstSkill = 11;

    private enum Result
    {
        Success = ResultCode.Success,
        Refused = ResultCode.Refused,
        NotEnoughOdin = -18,
        NotEnoughKeys = -19,
    }

    [Fact]
    public void Only_the_player_who_has_started_a_duel_can_pay_for_it_and_report_its_result()
    {
        int duel = StartAiDuel(ada);

        Assert.Equal(Result.Refused, Pay(bo, duel));
        Assert.Equal(Result.Success, Pay(ada, duel));

        Assert.Equal(Result.Refused, Report(bo, duel, hasWon: true));
        Assert.Equal(Result.Success, Report(ada, duel, hasWon: true));
    }

    [Fact]
    public void The_result_of_a_duel_is_accepted_only_after_the_payment()
    {
        int duel = StartAiDuel(ada);

        Assert.Equal(Result.Refused, Report(ada, duel, hasWon: true));

        Pay(ada, duel);
        Assert.Equal(Result.Success, Report(ada, duel, hasWon: true));
    }

    [Fact]
    public void Players_cannot_pay_for_an_unknown_duel()
    {
        int duel = StartAiDuel(ada);
        int unknownDuel = duel + 1;

        Assert.Equal(Result.Refused, Pay(ada, unknownDuel));
    }

    [Fact]
    public void A_duel_is_charged_only_once()
    {
        int duel = StartAiDuel(ada);
        Pay(ada, duel);

        // Any other call will do. Without it, the service would only repeat its reply to the first payment.
        LoadStanding(ada);
        Pay(ada, duel);

        // A duel costs one key.
        Assert.Equal(KeysAtStart - 1, AmountOf(ada.Account, arena_key));
    }

    [Fact]
    public void Only_the_first_reported_result_of_a_duel_counts()
    {
        long fameBefore = AmountOf(ada.Account, fame);
        int duel = StartAiDuel(ada);
        Pay(ada, duel);

        Report(ada, duel, hasWon: false);
        Report(ada, duel, hasWon: true);

        // A loss brings 10 points and 10 fame. A win would bring more.
        Assert.Equal(10, PointsOf(ada));
        Assert.Equal(fameBefore + 10, AmountOf(ada.Account, fame));
    }

    [Fact]
    public void A_duel_that_is_over_can_no_longer_be_paid_for()
    {
        int duel = StartAiDuel(ada);
        Pay(ada, duel);
        Report(ada, duel, hasWon: false);

        Assert.Equal(Result.Refused, Pay(ada, duel));
    }

    [Fact]
    public void Each_further_win_in_a_row_brings_five_points_more()
    {
        // The first win brings 20 points.
        WinAiDuel(ada);
        Assert.Equal(20, PointsOf(ada));

        WinAiDuel(ada);
        Assert.Equal(20 + 25, PointsOf(ada));

        WinAiDuel(ada);
        Assert.Equal(20 + 25 + 30, PointsOf(ada));
    }

    /// <summary>So new players win their first duels.</summary>
    [Fact]
    public void An_AI_opponent_uses_no_skills_until_the_player_has_won_twice_in_a_row()
    {
        Assert.False(HasSkills(AskForAiOpponent(ada)));

        WinAiDuel(ada);
        Assert.False(HasSkills(AskForAiOpponent(ada)));

        WinAiDuel(ada);
        Assert.True(HasSkills(AskForAiOpponent(ada)));

        LoseAiDuel(ada);
        Assert.True(HasSkills(AskForAiOpponent(ada)));

        static bool HasSkills(JsonNode opponent) =>
            opponent.Rows("table3").Any(skill => KQ_JSONCtrl.GetINT(skill, "SKILL ID") % 100_000 == FirstSkill);
    }

    [Theory]
    [InlineData(10, 0, "Strong")]
    [InlineData(0, 10, "Weak")]
    public void Players_who_win_more_than_they_lose_meet_stronger_AI_opponents(int wins, int losses, string opponent)
    {
        // The opponent is one of the three who suit the player best.
        foreach (int number in (int[])[1, 2, 3])
        {
            LogInWithHero($"Strong{number}", level: 40);
            LogInWithHero($"Weak{number}", level: 20);
        }

        InService(() =>
            ArenaStandings.Save(Service.Db, new ArenaStanding(ada.Hero, ada.Account, Wins: wins, Losses: losses))
        );

        Assert.StartsWith(opponent, NicknameIn(AskForAiOpponent(ada)));
    }

    [Fact]
    public void Nobody_meets_the_same_AI_opponent_twice_in_a_row()
    {
        string lastOpponent = "";
        for (int search = 1; search <= 5; search++)
        {
            string opponent = NicknameIn(AskForAiOpponent(ada));
            Assert.NotEqual(lastOpponent, opponent);
            lastOpponent = opponent;

            // Any other call will do. Without it, the service would only repeat its last reply.
            LoadStanding(ada);
        }
    }

    [Fact]
    public void An_abandoned_duel_counts_as_lost_and_ends_the_streak()
    {
        // Two wins in a row are a streak.
        WinAiDuel(ada);
        WinAiDuel(ada);
        int pointsBefore = PointsOf(ada);

        // Ada leaves the third duel without a result, and looks for the next opponent.
        PayAndBeginAiDuel(ada);
        Search(ada);

        // A loss brings 10 points.
        Assert.Equal(pointsBefore + 10, PointsOf(ada));
        Assert.Equal(0, StreakOf(ada));
    }

    [Fact]
    public void The_longest_streak_is_remembered_after_a_loss()
    {
        WinAiDuel(ada);
        WinAiDuel(ada);
        LoseAiDuel(ada);

        Assert.Equal(2, LongestStreakOf(ada));
    }

    [Fact]
    public void A_streak_that_a_loss_has_ended_can_be_restored_for_100_odin()
    {
        int lostDuel = WinThreeAiDuelsAndLoseOne(ada);

        RestoreStreak(ada, lostDuel);

        Assert.Equal(3, StreakOf(ada));
        Assert.Equal(OdinAtStart - 100, AmountOf(ada.Account, odin));
    }

    [Fact]
    public void A_restored_streak_brings_the_bonus_of_its_last_win_again()
    {
        int lostDuel = WinThreeAiDuelsAndLoseOne(ada);
        int pointsBefore = PointsOf(ada);

        RestoreStreak(ada, lostDuel);

        // The third win in a row has brought 10 points more than the first one. Ada gets these 10 points again.
        Assert.Equal(pointsBefore + 10, PointsOf(ada));
    }

    [Fact]
    public void A_repeated_request_does_not_restore_a_streak_again()
    {
        int lostDuel = WinThreeAiDuelsAndLoseOne(ada);
        RestoreStreak(ada, lostDuel);
        int pointsBefore = PointsOf(ada);
        long odinBefore = AmountOf(ada.Account, odin);

        // If the first reply was lost, Ada's game asks again. She has already paid.
        Assert.Equal(Result.Success, RestoreStreak(ada, lostDuel));

        Assert.Equal(odinBefore, AmountOf(ada.Account, odin));
        Assert.Equal(pointsBefore, PointsOf(ada));
    }

    [Fact]
    public void Without_a_streak_there_is_nothing_to_restore()
    {
        // Ada has won no duel before this one.
        int lostDuel = LoseAiDuel(ada);

        Assert.Equal(Result.Refused, RestoreStreak(ada, lostDuel));
    }

    [Fact]
    public void A_duel_whose_payment_reply_was_lost_is_refunded_at_the_next_search()
    {
        // Ada now has a streak, which a lost duel would end.
        WinAiDuel(ada);

        // The second duel is paid for, but the game does not know that, and never begins it.
        PayWithoutBeginning(ada);

        Search(ada);

        // Only the first duel has cost a key. The second one does not count as lost, so Ada still has her streak.
        Assert.Equal(KeysAtStart - 1, AmountOf(ada.Account, arena_key));
        Assert.Equal(PointsForFirstWin, PointsOf(ada));
        Assert.Equal(1, StreakOf(ada));
    }

    [Fact]
    public void A_duel_whose_payment_reply_was_lost_is_refunded_at_the_next_sign_in()
    {
        WinAiDuel(ada);

        PayWithoutBeginning(ada);

        ada.LogIn();

        Assert.Equal(KeysAtStart - 1, AmountOf(ada.Account, arena_key));
        Assert.Equal(PointsForFirstWin, PointsOf(ada));
        Assert.Equal(1, StreakOf(ada));
    }

    [Fact]
    public void The_arena_has_to_be_unlocked()
    {
        // At level 2, a hero has not cleared the stage that unlocks the arena.
        var newcomer = LogInWithHero("New", level: 2);

        Assert.Equal(Result.Refused, Search(newcomer));
    }

    [Fact]
    public void A_search_needs_enough_keys_or_odin()
    {
        // A search costs a key or 20 odin.
        SetAmount(ada, arena_key, 0);
        SetAmount(ada, odin, 19);

        Assert.Equal(Result.NotEnoughKeys, Search(ada, KeyFee));
        Assert.Equal(Result.NotEnoughOdin, Search(ada, OdinFee));
    }

    [Fact]
    public void The_tutorial_duel_is_free_until_it_is_finished()
    {
        StartTutorialDuel(ada);
        Report(ada, TutorialDuel, hasWon: true);
        Assert.Equal(KeysAtStart, AmountOf(ada.Account, arena_key));

        // The tutorial is finished, so the duel now costs a key like any other.
        StartTutorialDuel(ada);
        Assert.Equal(KeysAtStart - 1, AmountOf(ada.Account, arena_key));
    }

    [Fact]
    public void Players_who_have_fought_another_duel_get_no_free_tutorial_duel()
    {
        LoseAiDuel(ada);

        StartTutorialDuel(ada);

        Assert.Equal(KeysAtStart - 2, AmountOf(ada.Account, arena_key));
    }

    [Fact]
    public void The_tutorial_duel_gives_no_points()
    {
        StartTutorialDuel(ada);

        Report(ada, TutorialDuel, hasWon: true);

        Assert.Equal(0, PointsOf(ada));
    }

    [Fact]
    public void Leaving_the_tutorial_duel_and_starting_it_again_costs_and_earns_nothing()
    {
        long fameBefore = AmountOf(ada.Account, fame);

        // Ada leaves the first duel without a result.
        StartTutorialDuel(ada);

        // Any other call will do. Without it, the service would only repeat its reply to the first start.
        LoadStanding(ada);
        StartTutorialDuel(ada);

        Assert.Equal(0, PointsOf(ada));
        Assert.Equal(KeysAtStart, AmountOf(ada.Account, arena_key));
        Assert.Equal(fameBefore, AmountOf(ada.Account, fame));
    }

    [Fact]
    public void Weekly_rewards_depend_on_the_league_and_the_rank_in_it()
    {
        // The highest league begins at 2800 points, and the silver league at 200.
        var firstInHighestLeague = AddToRanking("Top", points: 2800);
        var firstInSilverLeague = AddToRanking("First", points: 499);

        // Of two heroes with the same points, the one who was created first has the better rank.
        var secondInSilverLeague = AddToRanking("Second", points: 200);
        var thirdInSilverLeague = AddToRanking("Third", points: 200);
        var firstInLowestLeague = AddToRanking("Low", points: 199);

        Service.AdvanceClock(TimeSpan.FromDays(7));

        // The table of rewards has these amounts of odin.
        Assert.Equal([500], WeeklyRewardsOf(firstInHighestLeague));
        Assert.Equal([80], WeeklyRewardsOf(firstInSilverLeague));
        Assert.Equal([60], WeeklyRewardsOf(secondInSilverLeague));
        Assert.Equal([45], WeeklyRewardsOf(thirdInSilverLeague));
        Assert.Equal([50], WeeklyRewardsOf(firstInLowestLeague));
    }

    [Fact]
    public void Players_get_a_weekly_reward_only_for_weeks_in_which_they_have_fought()
    {
        var fighter = AddToRanking("Fighter", points: 200, wins: 1);
        var idle = AddToRanking("Idle", points: 200, wins: 0);

        // Nobody fights in the second week.
        Service.AdvanceClock(TimeSpan.FromDays(14));

        Assert.Single(WeeklyRewardsOf(fighter));
        Assert.Empty(WeeklyRewardsOf(idle));
    }

    /// <summary>
    /// The arena has leagues from 0 to 6, and ranks all players together. The reward has grade 1 for the best player of
    /// each league, grade 2 for the next one, and so on.
    /// </summary>
    [Fact]
    public void The_arena_shows_the_league_rank_and_next_reward_of_a_player()
    {
        // The players are added in the order of their ranks, from 1 to 5. League 6 begins at 2800 points, and league 1
        // at 200.
        var inHighestLeague = AddToRanking("Top", points: 2800);
        var idle = AddToRanking("Idle", points: 499, wins: 0);
        var secondInLeague = AddToRanking("Second", points: 200);
        var thirdInLeague = AddToRanking("Third", points: 200);
        var inLowestLeague = AddToRanking("Low", points: 199);

        AssertStanding(inHighestLeague, league: 6, rank: 1, rewardGrade: 1);
        AssertStanding(secondInLeague, league: 1, rank: 3, rewardGrade: 2);
        AssertStanding(thirdInLeague, league: 1, rank: 4, rewardGrade: 3);
        AssertStanding(inLowestLeague, league: 0, rank: 5, rewardGrade: 1);

        // A player who has not fought this week has a rank, but gets no reward.
        const int NoReward = 0;
        AssertStanding(idle, league: 1, rank: 2, rewardGrade: NoReward);
    }

    [Fact]
    public void A_new_week_halves_the_points_and_begins_without_wins()
    {
        var player = AddToRanking("Top", points: 2800);

        Service.AdvanceClock(TimeSpan.FromDays(7));

        Assert.Equal(1400, PointsOf(player));
        Assert.Equal(0, Read(LoadStanding(player), "Win"));
    }

    private static int Read(JsonNode reply, string column, int table = 0) =>
        KQ_JSONCtrl.GetINT(reply[$"table{table}"]![0], column, int.MinValue);

    private static JsonNode LoadStanding(BarePlayer player) =>
        player.Call(kq_1vs1arena_info, "01", player.Account, player.Hero);

    private static int PointsOf(BarePlayer player) => Read(LoadStanding(player), "Point");

    /// <summary>Returns how many duels the player has won since the last loss.</summary>
    private static int StreakOf(BarePlayer player) => Read(LoadStanding(player), "Win CR");

    private static int LongestStreakOf(BarePlayer player) => Read(LoadStanding(player), "Win MR");

    private static void AssertStanding(BarePlayer player, int league, int rank, int rewardGrade)
    {
        var standing = LoadStanding(player);
        Assert.Equal(league, Read(standing, "League"));
        Assert.Equal(rank, Read(standing, "Rank"));
        Assert.Equal(rewardGrade, Read(standing, "Reward Grade"));
    }

    /// <summary>Looks for another player. If nobody else does, the player waits for the next one.</summary>
    private static Result Search(BarePlayer player, byte fee = KeyFee) =>
        (Result)BarePlayer.ResultOf(CallSearch(player, fee));

    private static JsonNode CallSearch(BarePlayer player, byte fee = KeyFee) =>
        player.Call(kq_1vs1arena_check_fee, "01", player.Name, player.Account, player.Hero, fee, (byte)0);

    /// <summary>Draws an opponent whose hero is played by an AI.</summary>
    private static JsonNode AskForAiOpponent(BarePlayer player) =>
        player.Call(kq_1vs1arena_bot, "01", player.Account, player.Hero);

    private static string NicknameIn(JsonNode reply) => KQ_JSONCtrl.Get(reply["table0"]![0], "NickName", "");

    /// <summary>Starts a duel against an AI, which is not paid for yet. Returns the number of the duel.</summary>
    private static int StartAiDuel(BarePlayer player) => Read(AskForAiOpponent(player), "Serial No");

    private static Result Pay(BarePlayer player, int duel, bool isTutorial = false) =>
        (Result)
            BarePlayer.ResultOf(
                player.Call(
                    kq_1vs1arena_start_payment,
                    "01",
                    player.Name,
                    player.Account,
                    player.Hero,
                    KeyFee,
                    duel,
                    (byte)(isTutorial ? 1 : 0)
                )
            );

    private static void StartTutorialDuel(BarePlayer player) => Pay(player, TutorialDuel, isTutorial: true);

    /// <summary>
    /// Pays for a duel, but does not tell the service that the game has received the reply to the payment.
    /// </summary>
    private void PayWithoutBeginning(BarePlayer player)
    {
        long keysBefore = AmountOf(player.Account, arena_key);
        Pay(player, StartAiDuel(player));
        Assert.Equal(keysBefore - 1, AmountOf(player.Account, arena_key));
    }

    /// <summary>
    /// Starts a duel, pays for it and begins it. From then on, it counts even if the player leaves. Returns the number
    /// of the duel.
    /// </summary>
    private static int PayAndBeginAiDuel(BarePlayer player)
    {
        int duel = StartAiDuel(player);
        Pay(player, duel);
        player.Call(CallTable.Find("kq_1vs1arena_begin")!.Value, "01", player.Account, duel);
        return duel;
    }

    private static void WinAiDuel(BarePlayer player) => Report(player, PayAndBeginAiDuel(player), hasWon: true);

    /// <summary>Loses a duel, and returns its number.</summary>
    private static int LoseAiDuel(BarePlayer player)
    {
        int duel = PayAndBeginAiDuel(player);
        Report(player, duel, hasWon: false);
        return duel;
    }

    /// <summary>Returns the number of the lost duel, which has ended a streak of three wins.</summary>
    private static int WinThreeAiDuelsAndLoseOne(BarePlayer player)
    {
        WinAiDuel(player);
        WinAiDuel(player);
        WinAiDuel(player);
        return LoseAiDuel(player);
    }

    private static Result Report(BarePlayer player, int duel, bool hasWon) =>
        (Result)BarePlayer.ResultOf(CallReport(player, duel, hasWon));

    private static JsonNode CallReport(BarePlayer player, int duel, bool hasWon) =>
        player.Call(kq_1vs1arena_result, "01", player.Account, player.Hero, duel, (byte)(hasWon ? 1 : 0));

    private static Result RestoreStreak(BarePlayer player, int duel) =>
        (Result)
            BarePlayer.ResultOf(player.Call(kq_1vs1arena_win_maintain, "01", player.Name, player.Account, duel, 1L));

    private BarePlayer AddToRanking(string name, int points, int wins = 1)
    {
        var player = LogInWithHero(name, level: 2);
        InService(() => ArenaStandings.Save(Service.Db, new ArenaStanding(player.Hero, player.Account, points, wins)));
        return player;
    }

    private List<long> WeeklyRewardsOf(BarePlayer player) =>
        InService(() =>
            Mailbox
                .GetMails(Service, player.Account)
                .FindAll(mail => mail.Heading == "text_key_mail_arena_reward")
                .ConvertAll(mail => (long)mail.Count)
        );
}
