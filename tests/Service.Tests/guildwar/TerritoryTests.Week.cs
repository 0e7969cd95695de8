using Orvane.Game;
using Orvane.Peer;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service.Tests;

/// <summary>
/// Guilds and their members earn points in six territories, and are ranked in each. At the end of a week, a territory
/// belongs to the guild with the most points there, and guilds and members are rewarded for their ranks. The owner of a
/// guild can choose two territories as its targets.
/// </summary>
public partial class TerritoryTests
{
    // The game sends these instead of a territory to load the members' points in all territories.
    private const int AllTerritoriesThisWeek = 0;
    private const int AllTerritoriesLastWeek = 255;

    /// <summary>The game sends this instead of the number of a page.</summary>
    private const int FromThreeAboveOwnGuild = -1;

    [Fact]
    public void The_ranking_of_a_territory_has_pages_of_twenty_guilds()
    {
        var ada = LogInMember("Ada");
        AddPoints(ada, territory: 1, 50);
        AddOtherGuilds(count: 20, territory: 1, points: 900);

        // Ada's guild is the last of 21, and alone on the second page.
        var firstTwentyRanks = Enumerable.Range(1, 20);
        Assert.Equal(firstTwentyRanks, LoadRanks(ada, page: 0));
        Assert.Equal([21], LoadRanks(ada, page: 1));
    }

    [Fact]
    public void The_highest_possible_page_of_a_ranking_is_empty()
    {
        var ada = LogInMember("Ada");
        AddPoints(ada, territory: 1, 50);

        // The service must not fail because the first rank of this page would be too large for an int.
        Assert.Empty(LoadRanks(ada, page: int.MaxValue));
    }

    [Fact]
    public void Players_can_load_the_ranking_from_three_ranks_above_their_own_guild()
    {
        var ada = LogInMember("Ada");
        AddOtherGuilds(count: 10, territory: 1, points: 900);
        AddPoints(ada, territory: 1, 50);

        // Ada's guild has the rank 11.
        Assert.Equal([8, 9, 10, 11], LoadRanks(ada, FromThreeAboveOwnGuild));
    }

    [Fact]
    public void A_guild_without_points_sees_the_last_three_guilds_of_the_ranking()
    {
        var ada = LogInMember("Ada");
        AddOtherGuilds(count: 10, territory: 1, points: 900);

        // Ada's guild is not in the ranking, and counts as if it had the rank 11.
        Assert.Equal([8, 9, 10], LoadRanks(ada, FromThreeAboveOwnGuild));
    }

    [Fact]
    public void A_guild_sees_its_rank_and_the_points_of_the_guild_above_it()
    {
        var ada = LogInMember("Ada");
        AddOtherGuilds(count: 10, territory: 1, points: 900);
        AddPoints(ada, territory: 1, 50);

        var territories = LoadTerritories(ada);

        // Ten other guilds have more points. The first row is about territory 1.
        Assert.Equal(11, Numbers(territories, "table1", "Rank")[0]);
        Assert.Equal(900, Numbers(territories, "table1", "UpperPoint")[0]);
    }

    [Fact]
    public void Players_without_a_guild_can_also_load_the_territories()
    {
        var withoutGuild = LogInWithHero("Di", level: 20);

        var territories = LoadTerritories(withoutGuild).Rows("table3");

        Assert.Equal(6, territories.Count);
    }

    [Fact]
    public void Only_the_guild_owner_can_choose_the_targets()
    {
        // The first member of a guild is its owner.
        var owner = LogInMember("Ada");
        var member = LogInMember("Bo");

        Assert.Equal(ResultCode.Refused, ChooseTargets(member, first: 1, second: 2));
        Assert.Equal(ResultCode.Success, ChooseTargets(owner, first: 1, second: 2));
    }

    [Fact]
    public void The_targets_of_a_guild_are_two_different_territories_or_only_one()
    {
        const int None = 0;
        const int UnknownTerritory = 7;
        var owner = LogInMember("Ada");

        Assert.Equal(ResultCode.Refused, ChooseTargets(owner, first: 3, second: 3));
        Assert.Equal(ResultCode.Refused, ChooseTargets(owner, first: UnknownTerritory, second: None));

        Assert.Equal(ResultCode.Success, ChooseTargets(owner, first: 3, second: 6));
        Assert.Equal(ResultCode.Success, ChooseTargets(owner, first: None, second: 6));
    }

    [Fact]
    public void The_service_can_choose_the_best_territories_of_a_guild_as_its_targets()
    {
        // The game sends this instead of a territory.
        const int Best = -1;
        var owner = LogInMember("Ada");
        AddOtherGuilds(count: 2, territory: 2, points: 900);
        AddPoints(owner, territory: 2, 800);
        AddPoints(owner, territory: 5, 100);
        AddPoints(owner, territory: 4, 200);

        // In territory 2, other guilds are better. The guild is the first in the other two, and has more points in
        // territory 4.
        var reply = CallChooseTargets(owner, Best, Best);
        Assert.Equal([4], Numbers(reply, "table0", "Terri1"));
        Assert.Equal([5], Numbers(reply, "table0", "Terri2"));
    }

    [Fact]
    public void The_points_of_a_plunder_count_for_the_first_target()
    {
        var owner = LogInMember("Ada");
        ChooseTargets(owner, first: 4, second: 5);

        // The plunder is another mode, in which the guild has earned 30 points.
        InService(() => WarStandings.AddPointsToTarget(Guild.FindByMember(Service, owner.Account)!, 30));

        Assert.Equal(30, PointsOfGuild(owner, territory: 4));
        Assert.Equal(0, PointsOfGuild(owner, territory: 5));
    }

    [Fact]
    public void Members_are_ranked_by_their_points_in_one_territory_or_in_all()
    {
        var ada = LogInMember("Ada");
        var bo = LogInMember("Bo");
        AddPoints(ada, territory: 1, 400);
        AddPoints(bo, territory: 1, 200);
        AddPoints(bo, territory: 2, 300);

        // Cy has no points, so he is not in the ranking.
        LogInMember("Cy");

        Assert.Equal([400, 200], LoadMemberPoints(ada, territory: 1));
        Assert.Equal([200 + 300, 400], LoadMemberPoints(ada, AllTerritoriesThisWeek));
    }

    [Fact]
    public void After_a_week_the_members_start_without_points_but_can_still_load_the_old_ranking()
    {
        var ada = LogInMember("Ada");
        AddPoints(ada, territory: 1, 400);
        Assert.Equal([400], LoadMemberPoints(ada, AllTerritoriesThisWeek));
        Assert.Empty(LoadMemberPoints(ada, AllTerritoriesLastWeek));

        AdvanceToNextWeek();

        Assert.Empty(LoadMemberPoints(ada, AllTerritoriesThisWeek));
        Assert.Equal([400], LoadMemberPoints(ada, AllTerritoriesLastWeek));
    }

    [Fact]
    public void All_members_of_the_best_guild_in_a_territory_get_200_fame()
    {
        var fighter = LogInMember("Ada");
        var idle = LogInMember("Cy");
        AddPoints(fighter, territory: 1, 400);

        AdvanceToNextWeek();

        Assert.Equal(200, MailedReward(fighter, fame));
        Assert.Equal(200, MailedReward(idle, fame));
    }

    [Fact]
    public void In_the_best_guild_of_a_territory_members_get_gold_for_their_own_points()
    {
        var best = LogInMember("Ada");
        var halfAsGood = LogInMember("Bo");
        var idle = LogInMember("Cy");
        AddPoints(best, territory: 1, 400);
        AddPoints(halfAsGood, territory: 1, 200);

        AdvanceToNextWeek();

        // Fighters get from 5000 to 10,000 gold, so half the points of the best member bring 7500.
        Assert.Equal(10_000, MailedReward(best, gold));
        Assert.Equal(7500, MailedReward(halfAsGood, gold));
        Assert.Equal(0, MailedReward(idle, gold));
    }

    [Fact]
    public void A_week_without_fights_brings_no_reward()
    {
        var ada = LogInMember("Ada");
        AddPoints(ada, territory: 1, 400);
        AdvanceToNextWeek();

        // The first rank brings 200 fame.
        Assert.Equal(200, MailedReward(ada, fame));

        // Nobody fights in the second week, so Ada has got nothing more.
        AdvanceToNextWeek();
        Assert.Equal(200, MailedReward(ada, fame));
    }

    [Fact]
    public void The_best_guild_of_a_week_holds_the_territory_in_the_next_week()
    {
        var ada = LogInMember("Ada", guild: "Dawn");
        var bo = LogInMember("Bo", guild: "Dawn");
        AddPoints(ada, territory: 1, 400);
        AddPoints(bo, territory: 1, 200);

        // This table lists the territories that have a holder, with the points of that guild.
        AdvanceToNextWeek();
        Assert.Equal([400 + 200], Numbers(LoadTerritories(ada), "table0", "Point"));

        // Nobody has fought in the second week, so nobody holds the territory in the third one.
        AdvanceToNextWeek();
        Assert.Empty(Numbers(LoadTerritories(ada), "table0", "Point"));
    }

    [Fact]
    public void Guilds_below_the_tenth_rank_are_rewarded_only_from_300_points()
    {
        var withEnoughPoints = LogInMember("Ada", guild: "Dawn");
        var withTooFewPoints = LogInMember("Bo", guild: "Dusk");
        AddOtherGuilds(count: 10, territory: 1, points: 900);
        AddPoints(withEnoughPoints, territory: 1, 300);
        AddPoints(withTooFewPoints, territory: 1, 299);

        AdvanceToNextWeek();

        // Guilds with a rank below the tenth get 10 fame.
        Assert.Equal(10, MailedReward(withEnoughPoints, fame));
        Assert.Equal(0, MailedReward(withTooFewPoints, fame));
    }

    [Fact]
    public void If_nobody_plays_for_a_month_the_last_battles_are_still_rewarded_once()
    {
        var ada = LogInMember("Ada");
        AddPoints(ada, territory: 1, 400);

        Service.AdvanceClock(TimeSpan.FromDays(30));

        // This is the usual reward of the best member of the best guild for one week.
        Assert.Equal(200, MailedReward(ada, fame));
        Assert.Equal(10_000, MailedReward(ada, gold));
    }

    [Fact]
    public void The_best_member_of_last_week_gets_15_per_cent_more_experience_for_items_in_this_week()
    {
        var best = LogInMember("Ada");
        var idle = LogInMember("Cy");
        AddPoints(best, territory: 1, 400);

        AdvanceToNextWeek();
        Assert.Equal(15, ExperienceBonusOf(best));
        Assert.Equal(0, ExperienceBonusOf(idle));

        AdvanceToNextWeek();
        Assert.Equal(0, ExperienceBonusOf(best));
    }

    [Fact]
    public void Players_learn_their_rank_of_last_week_when_they_load_their_guild()
    {
        var best = LogInMember("Ada");
        AddPoints(best, territory: 1, 400);

        AdvanceToNextWeek();

        var guild = best.Call(KQ_API.kq_guild_load, 1, best.Account);
        Assert.Equal([1], Numbers(guild, "table0", "WeeklyRank"));
    }

    [Fact]
    public void Members_lose_the_bonus_for_their_rank_when_they_change_to_another_guild()
    {
        var bo = LogInMember("Bo");
        AddPoints(bo, territory: 1, 400);

        // Without another member, the guild would be deleted when Bo leaves, together with his rank.
        LogInMember("Ada");

        AdvanceToNextWeek();
        Assert.Equal(15, ExperienceBonusOf(bo));

        InService(() => Guilds.JoinOrCreate(Service, bo.Account, "Dusk"));
        Assert.Equal(0, ExperienceBonusOf(bo));
    }

    [Fact]
    public void Players_are_told_at_the_next_sign_in_which_territories_brought_a_reward()
    {
        var ada = LogInMember("Ada");
        AddPoints(ada, territory: 4, 400);
        AddPoints(ada, territory: 5, 400);
        AddOtherGuilds(count: 1, territory: 5, points: 900);

        AdvanceToNextWeek();

        // Ada's guild is the first in territory 4, and the second in territory 5.
        var notice = SignInAndReadNotice(ada);
        Assert.Equal<byte>([4, 5], notice.lstTerritory);
        Assert.Equal([1, 2], notice.lstRank);
    }

    [Fact]
    public void Players_without_a_reward_are_also_told_that_the_week_is_over()
    {
        var ada = LogInMember("Ada");

        AdvanceToNextWeek();

        Assert.Empty(SignInAndReadNotice(ada).lstTerritory);
    }

    /// <summary>Moves the clock to the first day of the next week.</summary>
    private void AdvanceToNextWeek() =>
        Service.AdvanceClock(ResetSchedule.StartOfWeek(Service.Now).AddDays(7) - Service.Now);

    /// <summary>
    /// Signs in after a restart of the service, and returns the notice about the rewards of the week.
    /// </summary>
    private CS_TERRITORYREWARD_ACK SignInAndReadNotice(BarePlayer player)
    {
        // The notice survives a restart. Those about the plunders of the week do not, and would come first here.
        Service.Restart();
        using var chat = player.LogIn().EnterRoom(login => login.eType = GROUP_TYPE.CHAT_CHANNEL);
        return chat.Receive<CS_TERRITORYREWARD_ACK>();
    }

    private static List<int> LoadRanks(BarePlayer player, int page)
    {
        const int Territory = 1;
        var ranking = player.Call(KQ_API.kq_guild_load_territoryrank, 1, player.Account, Territory, page);
        return Numbers(ranking, "table1", "Rank");
    }

    /// <summary>Returns the points of all members in the ranking of the guild "Dawn", the best first.</summary>
    private static List<int> LoadMemberPoints(BarePlayer player, int territory)
    {
        // "Dawn" is the first guild of the world.
        const int Dawn = 1;
        return Numbers(player.Call(KQ_API.kq_guild_load_terrimemberrank, 1, territory, Dawn), "table0", "Point");
    }

    private static int ChooseTargets(BarePlayer player, int first, int second) =>
        BarePlayer.ResultOf(CallChooseTargets(player, first, second));

    private static JsonNode CallChooseTargets(BarePlayer player, int first, int second) =>
        player.Call(KQ_API.kq_guild_save_recommandterritory, 1, player.Account, first, second);

    /// <summary>Adds the points of a battle, for the player and the guild.</summary>
    private void AddPoints(BarePlayer player, int territory, int points) =>
        InService(() =>
        {
            int guild = Guild.FindByMember(Service, player.Account)!.Id;
            WarStandings.AddBattle(Service, guild, player.Account, territory, points);
        });

    /// <summary>Creates guilds of one member each, with the same points in a territory.</summary>
    private void AddOtherGuilds(int count, int territory, int points) =>
        InService(() =>
        {
            for (int number = 1; number <= count; number++)
            {
                string name = $"Rival{territory}x{number}";
                long owner = Veterans.CreatePlayer(Service, name, level: 1, device: name).Account;
                int guild = Guilds.JoinOrCreate(Service, owner, $"Foe{territory}x{number}").Id;
                WarStandings.AddBattle(Service, guild, owner, territory, points);
            }
        });

    /// <summary>Returns how much of a resource the territories have brought the player by mail.</summary>
    private long MailedReward(BarePlayer player, KQ_ResourceType resource) =>
        InService(() =>
            Mailbox
                .GetMails(Service, player.Account)
                .FindAll(mail => mail.Heading.StartsWith("text_key_mail_territory") && mail.Resource == resource)
                .Sum(mail => mail.Count)
        );

    /// <summary>Returns how many per cent more experience the player gets for levelling up an item.</summary>
    private float ExperienceBonusOf(BarePlayer player) =>
        InService(() =>
        {
            var request = new GrowthBonusRequested(Hero.FindCurrent(Service, player.Account)!, Tab: default);
            Events.Raise(request);
            return request.Bonus.Territory;
        });
}
