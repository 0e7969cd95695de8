using Orvane.Game;
using Orvane.Peer;
using static Orvane.Game.KQ_MercenaryKindType;
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

/// <summary>
/// Players in town can offer to serve as mercenaries. A host who invites one into a fight gets command points for the
/// mercenary's hits on the boss, and the mercenary gets selection points.
/// </summary>
public sealed class MercenaryTests : RunningService
{
    private const int Boss = 301;

    private readonly BarePlayer host;
    private readonly BarePlayer mercenary;

    public MercenaryTests()
    {
        host = LogInWithHero("Ada", level: 20);
        mercenary = LogInWithHero("Bo", level: 20, slot: 2);
    }

    /// <summary>To whom a player offers to serve.</summary>
    private enum Offer : byte
    {
        Nobody = 0,
        FriendsAndGuild = 3,
        Everybody = 7,
    }

    /// <summary>Players in town can offer to serve others as mercenaries.</summary>
    [Fact]
    public void An_offer_can_be_changed_only_in_town_and_only_to_valid_choices()
    {
        const Offer Invalid = (Offer)4;
        var town = Enter(mercenary, map: 0);

        // The reply contains the present offer, which an invalid choice does not change.
        Assert.Equal(Offer.Nobody, ChangeOffer(town, Invalid));
        Assert.Equal(Offer.Everybody, ChangeOffer(town, Offer.Everybody));
        Assert.Equal(Offer.Everybody, ChangeOffer(town, Invalid));
        Assert.Equal(Offer.FriendsAndGuild, ChangeOffer(town, Offer.FriendsAndGuild));

        // In a trial, the offer cannot be changed.
        Assert.Equal(Offer.FriendsAndGuild, ChangeOffer(Enter(mercenary, StageIds.Trial), Offer.Nobody));
    }

    /// <summary>Players in town can offer to serve others as mercenaries.</summary>
    [Fact]
    public void An_offer_ends_with_the_next_sign_in_unless_the_game_restores_it()
    {
        // The reply to each change contains the offer that counts after it. This change is invalid, so the old offer
        // remains.
        const Offer InvalidOffer = (Offer)1;
        ChangeOffer(Enter(mercenary, map: 0), Offer.Everybody);

        mercenary.LogIn();
        var town = Enter(mercenary, map: 0);
        Assert.Equal(Offer.Nobody, ChangeOffer(town, InvalidOffer));

        // A game sends this after a reconnection, because the service keeps offers only in memory.
        new CS_CHARINFO_REQ { btMercenaryType = (byte)Offer.Everybody }.Send(town);
        Assert.Equal(Offer.Everybody, ChangeOffer(town, InvalidOffer));
    }

    /// <summary>
    /// A host can invite a mercenary into a fight. The hits of the mercenary on the boss bring points to both.
    /// </summary>
    [Fact]
    public void Hits_of_an_invited_mercenary_on_a_boss_earn_both_players_points_once()
    {
        var mercenaryInFight = EnterFight(isInvited: true);

        HitBossThreeTimes(mercenaryInFight);

        // The mercenary gets five selection points for the hits, and the host three command points.
        Assert.Equal(5, ClaimPoints(mercenary, Selection));
        Assert.Equal(3, ClaimPoints(host, Command));
        Assert.Equal(0, ClaimPoints(host, Selection));

        // These points have already been paid.
        Assert.Equal(0, ClaimPoints(mercenary, Selection));
        Assert.Equal(0, ClaimPoints(host, Command));
        Assert.Equal(
            5,
            InService(() => MercenaryPoints.Load(Hero.FindById(Service, mercenary.Hero)!, Selection).Total)
        );
    }

    [Fact]
    public void A_player_who_was_not_invited_is_no_mercenary_whatever_their_game_claims()
    {
        var strangerInFight = EnterFight(isInvited: false);

        // The hits of a real mercenary would bring points to both players.
        HitBossThreeTimes(strangerInFight);

        AssertNoPoints();
    }

    /// <summary>
    /// A host can invite a mercenary into a fight. The hits of the mercenary on the boss bring points to both.
    /// </summary>
    [Fact]
    public void A_mercenary_who_plays_their_own_hero_again_earns_no_more_points()
    {
        var mercenaryInFight = EnterFight(isInvited: true);

        // The game tells the host that the player has come back to their own hero.
        mercenaryInFight.Broadcast(
            new CC_MERCENARYSTATE { lUnitID = mercenary.Account, bComeBackPlayer = true },
            target: host.Account
        );
        HitBossThreeTimes(mercenaryInFight);

        AssertNoPoints();
    }

    /// <summary>
    /// A host can invite a mercenary into a fight. The hits of the mercenary on the boss bring points to both.
    /// </summary>
    [Fact]
    public void A_mercenary_who_enters_again_without_a_host_earns_no_more_points()
    {
        var mercenaryInFight = EnterFight(isInvited: true);

        // This time, the game names no host.
        mercenaryInFight.Broadcast(new CC_ENTER { m_lUnitID = mercenary.Account });
        HitBossThreeTimes(mercenaryInFight);

        AssertNoPoints();
    }

    /// <summary>
    /// Hosts who invite mercenaries into a fight earn command points. There is a ranking for each week.
    /// </summary>
    [Fact]
    public void Of_two_players_with_equal_points_the_first_to_have_them_ranks_higher()
    {
        Assert.Empty(LoadWeeklyRanking());

        // Both end with 20 points, but the mercenary has them first.
        AddCommandPoints(host, 5);
        AddCommandPoints(mercenary, 20);
        AddCommandPoints(host, 15);

        Assert.Equal([mercenary.Name, host.Name], LoadWeeklyRanking());
        Assert.Empty(LoadWeeklyRanking(page: 1));

        List<string> LoadWeeklyRanking(int page = 0) =>
            [
                .. host.Call(kq_ranking_mercenary, 1, host.Hero, (int)Command, page, 0)
                    .Rows("table1")
                    .Select(row => KQ_JSONCtrl.Get(row, "strNickName", "")),
            ];
    }

    /// <summary>Hosts who invite mercenaries into a fight earn command points.</summary>
    [Fact]
    public void Mercenary_points_of_a_week_are_rewarded_by_rank()
    {
        var third = LogInWithHero("Cy", level: 20);
        var last = LogInWithHero("Di", level: 20);
        AddCommandPoints(host, 50);
        AddCommandPoints(mercenary, 40);
        AddCommandPoints(third, 30);
        AddCommandPoints(last, 20);

        // The third of four players is among the best 75 percent.
        Assert.Equal(
            75,
            Read(third.Call(kq_load_mercenary_info, 1, third.Hero, (int)Command), table: 0, "fWeekPercent")
        );

        Service.Advance(TimeSpan.FromDays(7));

        Assert.Equal(500, RewardOf(host));
        Assert.Equal(300, RewardOf(mercenary));
        Assert.Equal(200, RewardOf(third));

        // The first three have got odin. The last of all players gets gold.
        Assert.Equal(10_000, RewardOf(last));

        // Nobody has a rank in the new week yet.
        Assert.Equal(0, Read(host.Call(kq_load_mercenary_info, 1, host.Hero, (int)Command), table: 0, "iWeekRank"));

        long RewardOf(BarePlayer player) =>
            InService(() =>
                Mailbox.GetMails(Service, player.Account).Single(mail => mail.Heading.Contains("mercenary")).Count
            );
    }

    /// <summary>Hosts who invite mercenaries into a fight earn command points. The best players get a title.</summary>
    [Fact]
    public void The_best_mercenaries_have_a_title_for_a_week_and_with_many_points_for_longer()
    {
        const byte OfLastWeek = 1;
        const byte OfAllTime = 3;

        // The host has enough points for a title that stays.
        AddCommandPoints(host, 20_000);
        AddCommandPoints(mercenary, 30);
        var hostInTown = Enter(host, map: 0);
        var mercenaryInTown = Enter(mercenary, map: 0);
        Assert.Equal([OfAllTime], TitlesOf(hostInTown));
        Assert.Empty(TitlesOf(mercenaryInTown));

        Service.Advance(TimeSpan.FromDays(7));
        Assert.Equal([OfLastWeek, OfAllTime], TitlesOf(hostInTown));
        // The host has the first rank in both lists.
        Assert.Equal([1, 1], hostInTown.Titles!.iRank);
        Assert.Equal([OfLastWeek], TitlesOf(mercenaryInTown));
        Assert.Equal([2], mercenaryInTown.Titles!.iRank);

        // A title belongs to one hero of the player, whom the message names by class. This one is of the third class.
        Assert.Equal([3], mercenaryInTown.Titles!.btClass);

        Service.Advance(TimeSpan.FromDays(7));
        Assert.Equal([OfAllTime], TitlesOf(hostInTown));
        Assert.Empty(TitlesOf(mercenaryInTown));

        static List<byte> TitlesOf(BareSession player)
        {
            player.Drain();
            return player.Titles!.btType;
        }
    }

    /// <summary>
    /// The training game runs on the player's machine, so the service limits the score: it can rise by 2000 in each
    /// second that the player has played.
    /// </summary>
    [Theory]
    [InlineData(400, 10, 400)] // A lower score is always possible.
    [InlineData(9000, 10, 1000)] // No time has passed since the last score.
    [InlineData(9000, 12, 1000 + 2 * 2000)] // Two more seconds have passed.
    [InlineData(9000, 8, 1000)] // The time cannot go back.
    [InlineData(-5, -1, 0)] // There are no negative scores.
    public void A_training_score_cannot_rise_faster_than_it_can_be_played(int score, float seconds, int savedScore)
    {
        // After ten seconds, the player has 1000 points. Later scores are compared with that.
        Service.Advance(TimeSpan.FromSeconds(10));
        SaveTraining(score: 1000, seconds: 10);

        Assert.Equal(savedScore, SaveTraining(score, seconds));

        int SaveTraining(int score, float seconds) =>
            Read(host.Change(kq_save_mini_game, "01", host.Hero, score, seconds), 1, "Score");
    }

    /// <summary>The training is a small game, in which players reach a score.</summary>
    [Fact]
    public void Only_time_that_has_really_passed_counts_as_training()
    {
        const int ScoreOfTenSeconds = 20_000;

        // The game claims that the player has trained for 1000 seconds, but no time has passed.
        Assert.Equal(ResultCode.Refused, ClearTraining(grade: 1, ScoreOfTenSeconds, seconds: 1000));

        // Ten seconds are enough for this score, whatever the game claims.
        Service.Advance(TimeSpan.FromSeconds(10));
        Assert.Equal(ResultCode.Success, ClearTraining(grade: 1, ScoreOfTenSeconds, seconds: 20));
    }

    /// <summary>The training is a small game, in which players reach a score.</summary>
    [Fact]
    public void Each_grade_of_the_training_has_to_be_cleared_with_its_score()
    {
        const int UnknownGrade = 9;
        Service.Advance(TimeSpan.FromSeconds(100));

        // The first grade needs 20,000 points, and the second one more.
        Assert.Equal(ResultCode.Refused, ClearTraining(grade: 1, score: 19_999, seconds: 100));
        Assert.Equal(ResultCode.Refused, ClearTraining(grade: 2, score: 20_000, seconds: 100));
        Assert.Equal(ResultCode.Refused, ClearTraining(UnknownGrade, score: 90_000, seconds: 100));

        Assert.Equal(ResultCode.Success, ClearTraining(grade: 1, score: 20_000, seconds: 100));
    }

    /// <summary>After a training, the player draws one of five cards. The game shows the other four too.</summary>
    [Fact]
    public void Training_prizes_grow_with_the_players_grade_and_are_small_after_five_a_day()
    {
        // Three cleared trainings lead to the second grade.
        Assert.Equal(2500, GetLargestPrize());
        Assert.Equal(2500, GetLargestPrize());
        Assert.Equal(2500, GetLargestPrize());
        Assert.Equal(5000, GetLargestPrize());
        Assert.Equal(5000, GetLargestPrize());

        // This is the sixth prize of the day.
        Assert.Equal(200, GetLargestPrize());

        Service.Advance(TimeSpan.FromDays(1));
        Assert.Equal(5000, GetLargestPrize());

        int GetLargestPrize()
        {
            Service.Advance(TimeSpan.FromSeconds(100));
            var reply = CallClearTraining(grade: 3, score: 70_000, seconds: 100);
            var cards = reply.Rows("table3");
            Assert.Equal(5, cards.Count);
            Assert.Single(cards, card => KQ_JSONCtrl.GetINT(card, "Fake") == 0);

            // The next training begins without points.
            Assert.Equal(0, Read(reply, 1, "Score"));
            return cards.Max(card => KQ_JSONCtrl.GetINT(card, "Count"));
        }
    }

    private static int Read(JsonNode reply, int table, string column) =>
        (int)KQ_JSONCtrl.GetFLOAT(reply.Rows($"table{table}")[0], column);

    private static BareSession Enter(BarePlayer player, int map) => player.Enter(login => login.nMapID = map);

    /// <summary>Asks for another offer, and returns the offer that the player has then.</summary>
    private static Offer ChangeOffer(BareSession session, Offer offer)
    {
        new CS_MERCENARY_REQ { btType = (byte)offer }.Send(session);
        return (Offer)session.Next<CS_MERCENARY_ACK>().btType;
    }

    /// <summary>
    /// Lets both players enter a trial. The game of the second one claims to be the host's mercenary and to have a
    /// title. Returns that player's session.
    /// </summary>
    private BareSession EnterFight(bool isInvited)
    {
        var hostInFight = Enter(host, StageIds.Trial);
        var town = Enter(mercenary, map: 0);
        ChangeOffer(town, Offer.Everybody);
        if (isInvited)
            hostInFight.Invite(town);

        var mercenaryInFight = Enter(mercenary, StageIds.Trial);
        mercenaryInFight.Broadcast(
            new CC_ENTER
            {
                m_lUnitID = mercenary.Account,
                m_lHostID = host.Account,
                m_strMercenaryTitle = "text_key_mercenary_command_1",
            }
        );

        // The room tells the others only what is true.
        var introduction = mercenaryInFight.NextBroadcast<CC_ENTER>();
        Assert.Equal(isInvited ? host.Account : 0, introduction.m_lHostID);
        Assert.Equal("", introduction.m_strMercenaryTitle);

        hostInFight.ReportMonster(Boss, health: 1000);
        return mercenaryInFight;
    }

    private static void HitBossThreeTimes(BareSession attacker)
    {
        for (int time = 0; time < 3; time++)
            Assert.True(attacker.HitMonster(Boss, damage: 10));
    }

    /// <summary>Asks for many points of the trial, and returns how many the player has got.</summary>
    private static int ClaimPoints(BarePlayer player, KQ_MercenaryKindType kind)
    {
        const int ClaimedPoints = 500;
        var reply = player.Change(
            kq_save_mercenary_point,
            "01",
            player.Hero,
            (int)kind,
            ClaimedPoints,
            1,
            0,
            StageIds.Trial
        );
        return Read(reply, 2, "Current Point");
    }

    private void AssertNoPoints()
    {
        Assert.Equal(0, ClaimPoints(mercenary, Selection));
        Assert.Equal(0, ClaimPoints(host, Command));
    }

    private void AddCommandPoints(BarePlayer player, int points) =>
        InService(() => MercenaryPoints.Add(Hero.FindById(Service, player.Hero)!, Command, points));

    private int ClearTraining(int grade, int score, float seconds) =>
        BarePlayer.ResultOf(CallClearTraining(grade, score, seconds));

    private JsonNode CallClearTraining(int grade, int score, float seconds) =>
        host.Change(kq_mini_game_clear, "01", host.Hero, grade, score, seconds);
}
