using Orvane.Game;
using Orvane.Peer;

namespace Orvane.Service.Tests;

/// <summary>
/// At the end of a week, each territory belongs to the guild with the most points there, and the best guilds are
/// rewarded.
/// </summary>
public partial class TerritoryTests
{
    /// <summary>Guilds fight for six territories, and earn points in each of them.</summary>
    [Fact]
    public void The_ranking_of_a_territory_has_pages_of_twenty_guilds()
    {
        var ada = LogInMember("Ada");
        AddPoints(ada, territory: 1, 50);
        AddOtherGuilds(count: 20, territory: 1, points: 900);

        // Ada's guild is the last of 21, and alone on the second page.
        Assert.Equal(Enumerable.Range(1, 20), LoadRanks(ada, page: 0));
        Assert.Equal([21], LoadRanks(ada, page: 1));
        Assert.Empty(LoadRanks(ada, page: int.MaxValue));
    }

    /// <summary>Guilds fight for six territories, and earn points in each of them.</summary>
    [Fact]
    public void The_ranking_can_begin_three_ranks_above_the_players_guild()
    {
        // The game sends this instead of the number of a page.
        const int Neighbours = -1;
        var ada = LogInMember("Ada");
        AddOtherGuilds(count: 10, territory: 1, points: 900);

        // A guild without points ranks below all others.
        Assert.Equal([8, 9, 10], LoadRanks(ada, Neighbours));

        AddPoints(ada, territory: 1, 50);
        Assert.Equal([8, 9, 10, 11], LoadRanks(ada, Neighbours));
    }

    /// <summary>Guilds fight for six territories, and earn points in each of them.</summary>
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
    public void Players_without_a_guild_see_all_six_territories_too()
    {
        // This table lists the territories.
        Assert.Equal(6, LoadTerritories(LogInWithHero("Di", level: 20)).Rows("table3").Count);
    }

    /// <summary>A guild can have two of the territories as its targets.</summary>
    [Fact]
    public void Only_the_guild_owner_can_choose_two_different_territories_as_targets()
    {
        const int UnknownTerritory = 7;
        var owner = LogInMember("Ada");
        var member = LogInMember("Bo");

        // The reply contains the present targets. There are none yet, which the service writes as 0.
        Assert.Equal([0, 0], ChooseTargets(member, 1, 2));

        // The owner can choose neither the same territory twice nor an unknown one.
        Assert.Equal([0, 0], ChooseTargets(owner, 3, 3));
        Assert.Equal([0, 0], ChooseTargets(owner, UnknownTerritory, 0));

        // A single target is allowed.
        Assert.Equal([0, 6], ChooseTargets(owner, 0, 6));
    }

    /// <summary>A guild can have two of the territories as its targets.</summary>
    [Fact]
    public void The_service_can_choose_the_territories_where_the_guild_ranks_best_as_targets()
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
        Assert.Equal([4, 5], ChooseTargets(owner, Best, Best));
    }

    /// <summary>A guild can have two of the territories as its targets.</summary>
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
    public void Members_are_ranked_by_their_points_in_a_territory_in_this_week_and_in_the_last_one()
    {
        // The game sends one of these instead of a territory to get the points of all territories.
        const int ThisWeek = 0;
        const int LastWeek = 255;
        var ada = LogInMember("Ada");
        var bo = LogInMember("Bo");
        LogInMember("Idle");
        AddPoints(ada, territory: 1, 400);
        AddPoints(bo, territory: 1, 200);
        AddPoints(bo, territory: 2, 300);

        // Ada is ahead in the first territory, but Bo has more points in all territories together.
        Assert.Equal([400, 200], LoadMemberPoints(territory: 1));
        Assert.Equal([500, 400], LoadMemberPoints(ThisWeek));
        Assert.Empty(LoadMemberPoints(LastWeek));

        // A new week begins.
        Service.Advance(TimeSpan.FromDays(6));
        Service.Restart();
        Assert.Empty(LoadMemberPoints(ThisWeek));
        Assert.Equal([500, 400], LoadMemberPoints(LastWeek));

        List<int> LoadMemberPoints(int territory)
        {
            const int Dawn = 1;
            return Numbers(ada.Call(KQ_API.kq_guild_load_terrimemberrank, 1, territory, Dawn), "table0", "Point");
        }
    }

    /// <summary>
    /// Guilds earn points in six territories. At the end of a week, they are rewarded for their rank in each.
    /// </summary>
    [Fact]
    public void Members_get_fame_for_the_rank_of_their_guild_and_in_the_best_one_gold_for_their_own_points()
    {
        var best = LogInMember("Ada");
        var halfAsGood = LogInMember("Bo");
        var idle = LogInMember("Cy");
        AddPoints(best, territory: 1, 400);
        AddPoints(halfAsGood, territory: 1, 200);

        // The week ends with their guild as the first. Each member gets 200 fame, and the fighters also get gold.
        Service.Advance(TimeSpan.FromDays(6));
        Assert.Equal([new("fame", 200), new("gold", 10_000)], RewardsOf(best));
        Assert.Equal([new("fame", 200), new("gold", 7500)], RewardsOf(halfAsGood));
        Assert.Equal([new("fame", 200)], RewardsOf(idle));

        // The territory belongs to the guild now.
        Assert.Equal([600], Numbers(LoadTerritories(best), "table0", "Point"));

        // Nobody fights in the second week, so there are no further rewards.
        Service.Advance(TimeSpan.FromDays(7));
        Assert.Equal([new("fame", 200)], RewardsOf(idle));
        Assert.Empty(Numbers(LoadTerritories(best), "table0", "Point"));
    }

    /// <summary>
    /// Guilds earn points in six territories. At the end of a week, they are rewarded for their rank in each.
    /// </summary>
    [Fact]
    public void Guilds_below_the_tenth_rank_are_rewarded_only_from_300_points()
    {
        var ada = LogInMember("Ada");
        AddOtherGuilds(count: 10, territory: 2, points: 900);
        AddOtherGuilds(count: 10, territory: 3, points: 900);
        AddPoints(ada, territory: 2, 300);
        AddPoints(ada, territory: 3, 200);

        // Ten guilds are ahead in both territories, and only one of them brings a reward.
        Service.Advance(TimeSpan.FromDays(6));

        Assert.Equal([new("fame", 10)], RewardsOf(ada));
    }

    /// <summary>
    /// Guilds earn points in six territories. At the end of a week, they are rewarded for their rank in each.
    /// </summary>
    [Fact]
    public void After_a_month_without_players_the_last_week_is_rewarded_once()
    {
        var ada = LogInMember("Ada");
        AddPoints(ada, territory: 1, 400);

        Service.Advance(TimeSpan.FromDays(30));

        // This is the reward of the best member of the best guild.
        Assert.Equal([new("fame", 200), new("gold", 10_000)], RewardsOf(ada));
    }

    [Fact]
    public void The_best_members_of_last_week_level_up_items_faster_for_a_week()
    {
        var best = LogInMember("Ada");
        var idle = LogInMember("Cy");
        AddPoints(best, territory: 1, 400);

        // A new week begins.
        Service.Advance(TimeSpan.FromDays(6));
        Assert.True(ExperienceBonusOf(best) > 0);
        Assert.Equal(0, ExperienceBonusOf(idle));
        // The game also learns that she was the first.
        Assert.Equal([1], Numbers(best.Call(KQ_API.kq_guild_load, 1, best.Account), "table0", "WeeklyRank"));

        // The bonus ends with the next week.
        Service.Advance(TimeSpan.FromDays(7));
        Assert.Equal(0, ExperienceBonusOf(best));
    }

    [Fact]
    public void Members_lose_the_bonus_for_their_rank_when_they_change_to_another_guild()
    {
        LogInMember("Ada");
        var bo = LogInMember("Bo");
        AddPoints(bo, territory: 1, 400);

        // Six days later, a new week has begun. Bo was the best member of the last one.
        Service.Advance(TimeSpan.FromDays(6));
        Assert.True(ExperienceBonusOf(bo) > 0);

        InService(() => Guilds.JoinOrCreate(Service, bo.Account, "Dusk"));

        Assert.Equal(0, ExperienceBonusOf(bo));
    }

    /// <summary>
    /// Guilds earn points in six territories. At the end of a week, they are rewarded for their rank in each.
    /// </summary>
    [Fact]
    public void Players_are_told_at_the_next_sign_in_which_territories_brought_a_reward()
    {
        var ada = LogInMember("Ada");

        // Ada's guild becomes the first in territory 1, and the second in territory 2.
        AddOtherGuilds(count: 1, territory: 2, points: 900);
        AddPoints(ada, territory: 1, 400);
        AddPoints(ada, territory: 2, 400);

        Service.Advance(TimeSpan.FromDays(6));
        var notice = SignInAndReadNotice();
        Assert.Equal([1, 2], notice.lstTerritory.Select(territory => (int)territory));
        Assert.Equal([1, 2], notice.lstRank);

        // Without a reward, the notice only says that the week is over.
        Service.Advance(TimeSpan.FromDays(7));
        Assert.Empty(SignInAndReadNotice().lstTerritory);

        CS_TERRITORYREWARD_ACK SignInAndReadNotice()
        {
            // The notice survives a restart. Those about the plunders of the week do not, and would come first here.
            Service.Restart();
            var chat = ada.LogIn().Enter(login => login.eType = GROUP_TYPE.CHAT_CHANNEL);
            var notice = chat.Next<CS_TERRITORYREWARD_ACK>();
            chat.Leave();
            return notice;
        }
    }

    private static List<int> LoadRanks(BarePlayer player, int page)
    {
        const int Territory = 1;
        var ranking = player.Call(KQ_API.kq_guild_load_territoryrank, 1, player.Account, Territory, page);
        return Numbers(ranking, "table1", "Rank");
    }

    /// <summary>Asks for new targets, and returns the targets that the guild has then. 0 means none.</summary>
    private static int[] ChooseTargets(BarePlayer player, int first, int second)
    {
        var reply = player.Call(KQ_API.kq_guild_save_recommandterritory, 1, player.Account, first, second);
        return [Numbers(reply, "table0", "Terri1")[0], Numbers(reply, "table0", "Terri2")[0]];
    }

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

    private List<MailedReward> RewardsOf(BarePlayer player) =>
        InService(() =>
            Mailbox
                .GetMails(Service, player.Account)
                .FindAll(mail => mail.Heading.StartsWith("text_key_mail_territory"))
                .ConvertAll(mail => new MailedReward($"{mail.Resource}", mail.Count))
        );

    /// <summary>Returns how many per cent more experience the player gets for levelling up an item.</summary>
    private float ExperienceBonusOf(BarePlayer player) =>
        InService(() =>
        {
            var request = new GrowthBonusRequested(Hero.FindCurrent(Service, player.Account)!, default);
            Events.Raise(request);
            return request.Bonus.Territory;
        });

    private sealed record MailedReward(string Resource, long Count);
}
