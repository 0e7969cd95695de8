using Orvane.Game;
using Orvane.Peer;
using static Orvane.Game.KQ_MercenaryKindType;
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

/// <summary>
/// Players in town can offer to serve as mercenaries. A host who invites one into a fight gets command points for the
/// mercenary's hits on the boss, and the mercenary gets selection points. The hosts are ranked by their command points
/// of each week. The training is a small game, in which players reach a score. After that, they draw one of five cards
/// with prizes.
/// </summary>
public sealed class MercenaryTests : RunningService
{
    private const int Town = 0;
    private const int Boss = 301;

    // Kinds of titles for command points.
    private const byte TitleOfLastWeek = 1;
    private const byte TitleOfAllTime = 3;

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

    /// <summary>In the tests of the ranking, the other player is a host, too.</summary>
    private BarePlayer SecondHost => mercenary;

    [Fact]
    public void The_offer_of_a_mercenary_can_be_changed_only_in_town()
    {
        var town = Enter(mercenary, Town);
        ChangeOffer(town, Offer.Everybody);
        Assert.Equal(Offer.Everybody, LoadOffer(town));

        var fight = Enter(mercenary, StageIds.Trial);
        ChangeOffer(fight, Offer.Nobody);
        Assert.Equal(Offer.Everybody, LoadOffer(fight));
    }

    [Fact]
    public void An_unknown_offer_of_a_mercenary_is_ignored()
    {
        const Offer Unknown = (Offer)4;
        var town = Enter(mercenary, Town);
        ChangeOffer(town, Offer.FriendsAndGuild);

        ChangeOffer(town, Unknown);

        Assert.Equal(Offer.FriendsAndGuild, LoadOffer(town));
    }

    [Fact]
    public void The_offer_of_a_mercenary_ends_with_the_next_sign_in()
    {
        ChangeOffer(Enter(mercenary, Town), Offer.Everybody);

        mercenary.LogIn();

        Assert.Equal(Offer.Nobody, LoadOffer(Enter(mercenary, Town)));
    }

    /// <summary>
    /// The service forgets the offer when it restarts. The game then sends it again, together with other facts about
    /// the hero.
    /// </summary>
    [Fact]
    public void The_game_can_restore_the_offer_of_a_mercenary()
    {
        var town = Enter(mercenary, Town);
        Assert.Equal(Offer.Nobody, LoadOffer(town));

        new CS_CHARINFO_REQ { btMercenaryType = (byte)Offer.Everybody }.Send(town);

        Assert.Equal(Offer.Everybody, LoadOffer(town));
    }

    [Fact]
    public void Only_the_first_hit_of_a_mercenary_on_a_boss_earns_both_players_points()
    {
        var mercenaryInFight = EnterFight(isInvited: true);

        HitBossThreeTimes(mercenaryInFight);

        // The first hit is worth five selection points and three command points.
        Assert.Equal(5, ClaimPoints(mercenary, Selection));
        Assert.Equal(3, ClaimPoints(host, Command));
        Assert.Equal(0, ClaimPoints(host, Selection));
    }

    [Fact]
    public void Mercenary_points_can_be_claimed_only_once()
    {
        HitBossThreeTimes(EnterFight(isInvited: true));
        Assert.Equal(5, ClaimPoints(mercenary, Selection));
        Assert.Equal(3, ClaimPoints(host, Command));

        Assert.Equal(0, ClaimPoints(mercenary, Selection));
        Assert.Equal(0, ClaimPoints(host, Command));

        // The hero still has the points that were claimed first.
        var mercenaryHero = InService(() => Hero.FindById(Service, mercenary.Hero)!);
        Assert.Equal(5, InService(() => MercenaryPoints.Load(mercenaryHero, Selection).Total));
    }

    [Fact]
    public void A_player_who_claims_to_be_a_mercenary_without_an_invitation_earns_no_points()
    {
        var strangerInFight = EnterFight(isInvited: false);

        HitBossThreeTimes(strangerInFight);

        Assert.Equal(0, ClaimPoints(mercenary, Selection));
        Assert.Equal(0, ClaimPoints(host, Command));
    }

    [Fact]
    public void A_mercenary_who_stops_serving_the_host_earns_no_more_points()
    {
        var mercenaryInFight = EnterFight(isInvited: true);

        // Players can take their hero back during a fight. Their game then sends this to the host.
        mercenaryInFight.Broadcast(
            new CC_MERCENARYSTATE { lUnitID = mercenary.Account, bComeBackPlayer = true },
            target: host.Account
        );
        HitBossThreeTimes(mercenaryInFight);

        Assert.Equal(0, ClaimPoints(mercenary, Selection));
        Assert.Equal(0, ClaimPoints(host, Command));
    }

    [Fact]
    public void A_mercenary_who_enters_again_without_a_host_earns_no_more_points()
    {
        var mercenaryInFight = EnterFight(isInvited: true);

        // Mercenaries name their host when they enter. This message names none, so the player fights for themselves.
        mercenaryInFight.Broadcast(new CC_ENTER { m_lUnitID = mercenary.Account });
        HitBossThreeTimes(mercenaryInFight);

        Assert.Equal(0, ClaimPoints(mercenary, Selection));
        Assert.Equal(0, ClaimPoints(host, Command));
    }

    [Fact]
    public void Of_two_players_with_equal_points_the_first_to_have_them_ranks_higher()
    {
        const int OfThisWeek = 0;
        Assert.Empty(LoadWeeklyRanking());

        // Both end with 20 points, but the second host has them first.
        AddCommandPoints(host, 5);
        AddCommandPoints(SecondHost, 20);
        AddCommandPoints(host, 15);

        Assert.Equal([SecondHost.Name, host.Name], LoadWeeklyRanking());

        // The pages are numbered from 0, so this is the second one.
        Assert.Empty(LoadWeeklyRanking(page: 1));

        List<string> LoadWeeklyRanking(int page = 0) =>
            [
                .. host.Call(kq_ranking_mercenary, 1, host.Hero, (int)Command, page, OfThisWeek)
                    .Rows("table1")
                    .Select(row => KQ_JSONCtrl.Get(row, "strNickName", "")),
            ];
    }

    [Fact]
    public void The_three_best_hosts_of_a_week_get_odin_and_the_last_ones_get_gold()
    {
        var third = LogInWithHero("Cy", level: 20);
        var last = LogInWithHero("Di", level: 20);
        AddCommandPoints(host, 50);
        AddCommandPoints(SecondHost, 40);
        AddCommandPoints(third, 30);
        AddCommandPoints(last, 20);

        Service.AdvanceClock(TimeSpan.FromDays(7));

        // The first three ranks have rewards of their own. The last quarter of all players gets 10,000 gold.
        Assert.Equal(new MailedReward(KQ_ResourceType.odin, 500), RewardOf(host));
        Assert.Equal(new MailedReward(KQ_ResourceType.odin, 300), RewardOf(SecondHost));
        Assert.Equal(new MailedReward(KQ_ResourceType.odin, 200), RewardOf(third));
        Assert.Equal(new MailedReward(KQ_ResourceType.gold, 10_000), RewardOf(last));
    }

    [Fact]
    public void The_third_of_four_players_in_a_ranking_belongs_to_the_best_75_per_cent()
    {
        var third = LogInWithHero("Cy", level: 20);
        var last = LogInWithHero("Di", level: 20);
        AddCommandPoints(host, 50);
        AddCommandPoints(SecondHost, 40);
        AddCommandPoints(third, 30);
        AddCommandPoints(last, 20);

        Assert.Equal(75, LoadCommandRank(third, "fWeekPercent"));
    }

    [Fact]
    public void Nobody_has_a_rank_at_the_beginning_of_a_week()
    {
        const int NoRank = 0;
        AddCommandPoints(host, 50);
        Assert.Equal(1, LoadCommandRank(host, "iWeekRank"));

        Service.AdvanceClock(TimeSpan.FromDays(7));

        Assert.Equal(NoRank, LoadCommandRank(host, "iWeekRank"));
    }

    [Fact]
    public void The_best_hosts_of_a_week_have_a_title_in_the_next_week()
    {
        AddCommandPoints(host, 50);
        AddCommandPoints(SecondHost, 30);
        var firstPlayer = Enter(host, Town);
        var secondPlayer = Enter(SecondHost, Town);
        Assert.Empty(LoadTitles(firstPlayer).btType);

        Service.AdvanceClock(TimeSpan.FromDays(7));
        Assert.Equal([TitleOfLastWeek], LoadTitles(firstPlayer).btType);
        Assert.Equal([1], LoadTitles(firstPlayer).iRank);
        Assert.Equal([TitleOfLastWeek], LoadTitles(secondPlayer).btType);
        Assert.Equal([2], LoadTitles(secondPlayer).iRank);

        Service.AdvanceClock(TimeSpan.FromDays(7));
        Assert.Empty(LoadTitles(firstPlayer).btType);
        Assert.Empty(LoadTitles(secondPlayer).btType);
    }

    [Fact]
    public void The_best_host_of_all_time_keeps_a_title_if_they_have_20000_points()
    {
        AddCommandPoints(host, 20_000);
        var town = Enter(host, Town);
        Assert.Equal([TitleOfAllTime], LoadTitles(town).btType);

        // In the next week, the player also has the title of the best host of last week.
        Service.AdvanceClock(TimeSpan.FromDays(7));
        Assert.Equal([TitleOfLastWeek, TitleOfAllTime], LoadTitles(town).btType);
        Assert.Equal([1, 1], LoadTitles(town).iRank);

        Service.AdvanceClock(TimeSpan.FromDays(7));
        Assert.Equal([TitleOfAllTime], LoadTitles(town).btType);
    }

    /// <summary>A player can have one hero of each class. A title belongs to the hero who has earned it.</summary>
    [Fact]
    public void The_message_about_a_title_names_the_class_of_the_hero()
    {
        const int PointsForTitle = 20_000;

        // Heroes have the number of their class from 0, and the message has it from 1.
        const byte ThirdClass = 2;
        const byte ThirdClassInMessage = 3;
        var player = LogInWithHero("Cy", level: 20, slot: ThirdClass);
        AddCommandPoints(player, PointsForTitle);

        var titles = LoadTitles(Enter(player, Town));

        Assert.Equal([ThirdClassInMessage], titles.btClass);
    }

    /// <summary>The training runs on the player's machine. So the service checks whether a score is possible.</summary>
    [Theory]
    [InlineData(0, 1000)] // This is the old score.
    [InlineData(2, 5000)] // Two seconds bring 4000 more.
    [InlineData(-2, 1000)] // The time cannot go back.
    public void A_training_score_can_rise_by_2000_for_each_second_of_play(int newSeconds, int possibleScore)
    {
        // Ten seconds pass. The service would accept up to 15 seconds of play, so it also accepts the 12 of this test.
        Service.AdvanceClock(TimeSpan.FromSeconds(10));
        SaveTraining(score: 1000, seconds: 10);

        Assert.Equal(possibleScore, SaveTraining(score: 9000, seconds: 10 + newSeconds));
    }

    [Fact]
    public void A_training_score_can_fall_but_not_below_zero()
    {
        // Without these ten seconds, the service would not believe the first score.
        Service.AdvanceClock(TimeSpan.FromSeconds(10));
        SaveTraining(score: 1000, seconds: 10);

        Assert.Equal(400, SaveTraining(score: 400, seconds: 10));

        // Only a modified game would send negative numbers.
        Assert.Equal(0, SaveTraining(score: -5, seconds: -1));
    }

    /// <summary>A second of play brings 2000 points at most.</summary>
    [Fact]
    public void Only_time_that_has_really_passed_counts_as_training()
    {
        const int ScoreOfTenSeconds = 20_000;

        // The game claims that the player has trained for 1000 seconds, but no time has passed.
        Assert.Equal(ResultCode.Refused, ClearTraining(grade: 1, ScoreOfTenSeconds, seconds: 1000));

        Service.AdvanceClock(TimeSpan.FromSeconds(10));
        Assert.Equal(ResultCode.Success, ClearTraining(grade: 1, ScoreOfTenSeconds, seconds: 10));
    }

    [Fact]
    public void Each_grade_of_the_training_has_to_be_cleared_with_its_score()
    {
        const int UnknownGrade = 9;
        Service.AdvanceClock(TimeSpan.FromSeconds(100));

        // The first grade needs 20,000 points, and the second one more.
        Assert.Equal(ResultCode.Refused, ClearTraining(grade: 1, score: 19_999, seconds: 100));
        Assert.Equal(ResultCode.Refused, ClearTraining(grade: 2, score: 20_000, seconds: 100));
        Assert.Equal(ResultCode.Refused, ClearTraining(UnknownGrade, score: 90_000, seconds: 100));

        Assert.Equal(ResultCode.Success, ClearTraining(grade: 1, score: 20_000, seconds: 100));
    }

    [Fact]
    public void Three_cleared_trainings_lead_to_the_second_grade_with_higher_prizes()
    {
        Assert.Equal(2500, ClearTrainingAndGetLargestPrize());
        Assert.Equal(2500, ClearTrainingAndGetLargestPrize());
        Assert.Equal(2500, ClearTrainingAndGetLargestPrize());

        Assert.Equal(5000, ClearTrainingAndGetLargestPrize());
    }

    [Fact]
    public void After_five_trainings_a_day_there_are_only_small_prizes()
    {
        // The largest prize is 2500 in the first grade, and 5000 in the second one.
        for (int training = 1; training <= 5; training++)
            Assert.InRange(ClearTrainingAndGetLargestPrize(), 2500, 5000);

        // Now all five cards have the same small prize.
        Assert.Equal(200, ClearTrainingAndGetLargestPrize());

        Service.AdvanceClock(TimeSpan.FromDays(1));
        Assert.Equal(5000, ClearTrainingAndGetLargestPrize());
    }

    [Fact]
    public void After_a_training_the_game_shows_five_cards_of_which_the_player_gets_one()
    {
        Service.AdvanceClock(TimeSpan.FromSeconds(100));

        var cards = CallClearTraining(grade: 1, score: 20_000, seconds: 100).Rows("table3");

        Assert.Equal(5, cards.Count);

        // The other cards are fakes, which only show what the player could have got.
        Assert.Single(cards, card => KQ_JSONCtrl.GetINT(card, "Fake") == 0);
    }

    [Fact]
    public void After_a_cleared_training_the_next_one_begins_without_points()
    {
        Service.AdvanceClock(TimeSpan.FromSeconds(100));

        var reply = CallClearTraining(grade: 1, score: 20_000, seconds: 100);

        Assert.Equal(0, Read(reply, table: 1, "Score"));
    }

    private static int Read(JsonNode reply, int table, string column) =>
        (int)KQ_JSONCtrl.GetFLOAT(reply.Rows($"table{table}")[0], column);

    private static BareSession Enter(BarePlayer player, int map) => player.EnterRoom(login => login.nMapID = map);

    /// <summary>Asks for another offer, and returns the offer that the player has then.</summary>
    private static Offer ChangeOffer(BareSession session, Offer offer)
    {
        new CS_MERCENARY_REQ { btType = (byte)offer }.Send(session);
        return (Offer)session.Receive<CS_MERCENARY_ACK>().btType;
    }

    /// <summary>Returns the present offer, which the service also names when it ignores a change.</summary>
    private static Offer LoadOffer(BareSession session)
    {
        const Offer Invalid = (Offer)1;
        return ChangeOffer(session, Invalid);
    }

    /// <summary>
    /// Lets both players enter a trial. The game of the second one claims to be the host's mercenary and to have a
    /// title. Returns that player's session.
    /// </summary>
    private BareSession EnterFight(bool isInvited)
    {
        var hostInFight = Enter(host, StageIds.Trial);
        var town = Enter(mercenary, Town);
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
        var introduction = mercenaryInFight.ReceiveBroadcast<CC_ENTER>();
        Assert.Equal(isInvited ? host.Account : 0, introduction.m_lHostID);
        Assert.Equal("", introduction.m_strMercenaryTitle);

        hostInFight.SpawnOrUpdateMonster(Boss, health: 1000);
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
        var reply = player.CallInUpdate(
            kq_save_mercenary_point,
            "01",
            player.Hero,
            (int)kind,
            ClaimedPoints,
            1,
            0,
            StageIds.Trial
        );
        return Read(reply, table: 2, "Current Point");
    }

    private void AddCommandPoints(BarePlayer player, int points) =>
        InService(() => MercenaryPoints.Add(Hero.FindById(Service, player.Hero)!, Command, points));

    /// <summary>Returns a column of the reply about the player's command points.</summary>
    private static int LoadCommandRank(BarePlayer player, string column) =>
        Read(player.Call(kq_load_mercenary_info, 1, player.Hero, (int)Command), table: 0, column);

    /// <summary>Returns what the player has got by mail for a rank in the last week.</summary>
    private MailedReward RewardOf(BarePlayer player) =>
        InService(() =>
        {
            var mail = Mailbox.GetMails(Service, player.Account).Single(mail => mail.Heading.Contains("mercenary"));
            return new MailedReward(mail.Resource, mail.Count);
        });

    /// <summary>Returns the latest message about the player's titles.</summary>
    private static CS_MERCENARYRANK_ACK LoadTitles(BareSession player)
    {
        player.ReadWaitingMessages();
        return player.Titles!;
    }

    /// <summary>Saves an interrupted training, and returns the score that the service accepts.</summary>
    private int SaveTraining(int score, float seconds) =>
        Read(host.CallInUpdate(kq_save_mini_game, "01", host.Hero, score, seconds), table: 1, "Score");

    /// <summary>Clears a training of the third grade, and returns the largest number on the five cards.</summary>
    private int ClearTrainingAndGetLargestPrize()
    {
        Service.AdvanceClock(TimeSpan.FromSeconds(100));
        var reply = CallClearTraining(grade: 3, score: 70_000, seconds: 100);
        return reply.Rows("table3").Max(card => KQ_JSONCtrl.GetINT(card, "Count"));
    }

    private int ClearTraining(int grade, int score, float seconds) =>
        BarePlayer.ResultOf(CallClearTraining(grade, score, seconds));

    private JsonNode CallClearTraining(int grade, int score, float seconds) =>
        host.CallInUpdate(kq_mini_game_clear, "01", host.Hero, grade, score, seconds);

    private sealed record MailedReward(KQ_ResourceType Resource, long Count);
}
