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

    private readonly BarePlayer ada;
    private readonly BarePlayer bo;
    private readonly BarePlayer cy;

    public ArenaTests()
    {
        ada = LogInWithHero("Ada", level: 30);
        bo = LogInWithHero("Bo", level: 30);
        cy = LogInWithHero("Cy", level: 30);
        SetAmount(ada, arena_key, 5);
    }

    private enum Result
    {
        Success = ResultCode.Success,
        Refused = ResultCode.Refused,
        NotEnoughOdin = -18,
        NotEnoughKeys = -19,
    }

    [Fact]
    public void Only_the_player_who_has_started_a_duel_can_pay_and_report_it()
    {
        // In the arena, players pay for each duel. The opponent is played by an AI here.
        int duel = StartAiDuel(ada);

        // Ada has not paid yet, so there is nothing to report.
        Assert.Equal(Result.Refused, Report(ada, duel, hasWon: true));

        // Bo cannot pay for her duel, and she cannot pay for one that does not exist.
        Assert.Equal(Result.Refused, Pay(bo, duel));
        int unknownDuel = duel + 1;
        Assert.Equal(Result.Refused, Pay(ada, unknownDuel));
        Assert.Equal(Result.Success, Pay(ada, duel));

        Assert.Equal(Result.Refused, Report(bo, duel, hasWon: true));
        Assert.Equal(Result.Success, Report(ada, duel, hasWon: true));
    }

    [Fact]
    public void A_duel_is_charged_and_rewarded_only_once()
    {
        long fameBefore = AmountOf(ada.Account, fame);
        // The opponent in this duel is played by an AI.
        int duel = StartAiDuel(ada);

        // The other call keeps the service from treating the second payment as a repeated request.
        Pay(ada, duel);
        LoadStanding(ada);
        Pay(ada, duel);

        // Ada had five keys, and one duel costs one key.
        Assert.Equal(4, AmountOf(ada.Account, arena_key));

        // Only the first report counts. It is a loss, which brings 10 points and as much fame.
        Report(ada, duel, hasWon: false);
        Report(ada, duel, hasWon: true);
        Assert.Equal(10, PointsOf(ada));
        Assert.Equal(fameBefore + 10, AmountOf(ada.Account, fame));

        // The duel is over, so nobody can pay for it any more.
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

    [Fact]
    public void Nobody_meets_the_same_opponent_twice_in_a_row()
    {
        string lastOpponent = "";
        for (int duel = 0; duel < 5; duel++)
        {
            // This draws an opponent, whose hero is played by an AI.
            var opponent = ada.Call(kq_1vs1arena_bot, "01", ada.Account, ada.Hero)["table0"]![0];
            string name = KQ_JSONCtrl.Get(opponent, "NickName", "");
            Assert.NotEqual(lastOpponent, name);
            lastOpponent = name;

            // The service would take the next draw for a repeated request if there was no other call.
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
        BeginAiDuel(ada);
        Search(ada);

        // A loss brings 10 points.
        Assert.Equal(pointsBefore + 10, PointsOf(ada));
        Assert.Equal(0, StreakOf(ada));

        // Her longest streak is still remembered.
        Assert.Equal(2, Read(LoadStanding(ada), "Win MR"));
    }

    [Fact]
    public void A_streak_that_a_loss_has_ended_can_be_restored_once_for_odin()
    {
        // Three wins in a row are a streak, which ends with the next loss.
        WinAiDuel(ada);
        WinAiDuel(ada);
        WinAiDuel(ada);
        int lostDuel = BeginAiDuel(ada);
        Report(ada, lostDuel, hasWon: false);
        int pointsBefore = PointsOf(ada);
        SetAmount(ada, odin, 200);

        // This costs 100 odin.
        RestoreStreak(ada, lostDuel);
        Assert.Equal(3, StreakOf(ada));
        Assert.Equal(100, AmountOf(ada.Account, odin));

        // She also gets the bonus for a streak of three wins again: five points for each win after the first.
        Assert.Equal(pointsBefore + 10, PointsOf(ada));

        // A game that repeats its request has not received the reply.
        Assert.Equal(Result.Success, RestoreStreak(ada, lostDuel));
        Assert.Equal(100, AmountOf(ada.Account, odin));
        Assert.Equal(pointsBefore + 10, PointsOf(ada));
    }

    [Fact]
    public void Without_a_streak_there_is_nothing_to_restore()
    {
        // Ada has won no duel before this one.
        int lostDuel = BeginAiDuel(ada);
        Report(ada, lostDuel, hasWon: false);

        Assert.Equal(Result.Refused, RestoreStreak(ada, lostDuel));
    }

    [Fact]
    public void A_duel_whose_payment_reply_was_lost_is_refunded_at_the_next_search()
    {
        WinAiDuel(ada);

        // The second duel is paid for, but the game does not know that, and never begins it.
        PayWithoutBeginning(ada);

        Search(ada);

        // Ada has her key back, and the second duel does not count as lost.
        AssertRefundedWithStreak(ada);
    }

    [Fact]
    public void A_duel_whose_payment_reply_was_lost_is_refunded_at_the_next_sign_in()
    {
        WinAiDuel(ada);

        // The second duel is paid for, but the game does not know that, and never begins it.
        PayWithoutBeginning(ada);

        ada.LogIn();

        // Ada has her key back, and the second duel does not count as lost.
        AssertRefundedWithStreak(ada);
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
        // Ada has no key, and too little odin to pay with that instead.
        SetAmount(ada, arena_key, 0);
        SetAmount(ada, odin, 19);

        Assert.Equal(Result.NotEnoughKeys, Search(ada, KeyFee));
        Assert.Equal(Result.NotEnoughOdin, Search(ada, OdinFee));
    }

    [Fact]
    public void The_tutorial_duel_is_free_until_it_is_finished_and_gives_no_points()
    {
        // The player leaves the first duel and starts again, which costs and earns nothing.
        long fameBefore = AmountOf(ada.Account, fame);
        PayForTutorial();
        PayForTutorial();
        Assert.Equal(fameBefore, AmountOf(ada.Account, fame));

        Report(ada, TutorialDuel, hasWon: true);
        // Ada still has all her five keys.
        Assert.Equal(5, AmountOf(ada.Account, arena_key));
        Assert.Equal(0, PointsOf(ada));

        // The tutorial is finished, so it costs a key like any other duel.
        PayForTutorial();
        Assert.Equal(4, AmountOf(ada.Account, arena_key));

        void PayForTutorial() => Pay(ada, TutorialDuel, isTutorial: true);
    }

    [Fact]
    public void Weekly_rewards_depend_on_the_league_and_the_rank_in_it()
    {
        // Players with fewer than 200 points are in the lowest league, which has the number 0.
        var inHighestLeague = AddToRanking("Top", points: 2800);
        var idle = AddToRanking("Idle", points: 499, wins: 0);
        var secondInLeague = AddToRanking("Second", points: 200);
        var thirdInLeague = AddToRanking("Third", points: 200);
        var inLowestLeague = AddToRanking("Low", points: 199);

        // The rank is among all players, and the grade of the reward depends on the place in the league. Players who
        // have not won or lost a duel in this week have a rank, but get no reward, which is grade 0.
        AssertStanding(inHighestLeague, league: 6, rank: 1, rewardGrade: 1);
        AssertStanding(idle, league: 1, rank: 2, rewardGrade: 0);
        AssertStanding(secondInLeague, league: 1, rank: 3, rewardGrade: 2);
        AssertStanding(thirdInLeague, league: 1, rank: 4, rewardGrade: 3);
        AssertStanding(inLowestLeague, league: 0, rank: 5, rewardGrade: 1);

        // The reward for the second week would be another mail.
        Service.Advance(TimeSpan.FromDays(14));

        Assert.Equal([500], RewardsOf(inHighestLeague));
        Assert.Empty(RewardsOf(idle));
        Assert.Equal([60], RewardsOf(secondInLeague));
        Assert.Equal([45], RewardsOf(thirdInLeague));
        Assert.Equal([50], RewardsOf(inLowestLeague));
    }

    [Fact]
    public void A_new_week_halves_the_points_and_begins_without_wins()
    {
        var player = AddToRanking("Top", points: 2800);

        Service.Advance(TimeSpan.FromDays(7));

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

    /// <summary>Draws an opponent whose hero is played by an AI. Returns the number of the duel.</summary>
    private static int StartAiDuel(BarePlayer player) =>
        Read(player.Call(kq_1vs1arena_bot, "01", player.Account, player.Hero), "Serial No");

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

    /// <summary>
    /// Pays for a duel, but does not tell the service that the game has received the reply to the payment.
    /// </summary>
    private void PayWithoutBeginning(BarePlayer player)
    {
        long keysBefore = AmountOf(player.Account, arena_key);
        Pay(player, StartAiDuel(player));
        Assert.Equal(keysBefore - 1, AmountOf(player.Account, arena_key));
    }

    /// <summary>Checks that a player has paid for one duel only, and has won it.</summary>
    private void AssertRefundedWithStreak(BarePlayer player)
    {
        Assert.Equal(4, AmountOf(player.Account, arena_key));
        Assert.Equal(20, PointsOf(player));
        Assert.Equal(1, StreakOf(player));
    }

    /// <summary>Pays for a duel and begins it. From then on, it counts even if the player leaves.</summary>
    private static int BeginAiDuel(BarePlayer player)
    {
        int duel = StartAiDuel(player);
        Pay(player, duel);
        player.Call(CallTable.Find("kq_1vs1arena_begin")!.Value, "01", player.Account, duel);
        return duel;
    }

    private static void WinAiDuel(BarePlayer player) => Report(player, BeginAiDuel(player), hasWon: true);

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

    private List<long> RewardsOf(BarePlayer player) =>
        InService(() =>
            Mailbox
                .GetMails(Service, player.Account)
                .FindAll(mail => mail.Heading == "text_key_mail_arena_reward")
                .ConvertAll(mail => (long)mail.Count)
        );
}
