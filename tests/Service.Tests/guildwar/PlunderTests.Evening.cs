using Orvane.Game;
using Orvane.Peer;
using static Orvane.Game.KQ_ResourceType;
using static Orvane.Service.Tests.RoomSteps;
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

/// <summary>
/// A core earns its side 10 points every ten minutes. Destroying one brings 100 points and costs its side 30. When the
/// evening ends, the guilds are rewarded by their points.
/// </summary>
public partial class PlunderTests
{
    /// <summary>In the plunder, guilds attack each other's cores. Here, Ada attacks the core of Bo's guild.</summary>
    [Fact]
    public void Only_the_attackers_themselves_can_hit_the_core()
    {
        AdvanceTo(PlunderBegins, minute: 41);
        var attacker = Join(ada);
        var defender = Join(bo);
        attacker.ReportMonster(Core, CoreHealth);

        // Bo defends the core. He can neither hit it himself nor report a hit by Ada.
        Assert.False(defender.HitMonster(Core, damage: 10));
        Assert.False(defender.Report(HitOnMonster(ada.Account, Core, damage: 10)));
        Assert.True(attacker.HitMonster(Core, damage: 10));
    }

    /// <summary>
    /// In the plunder, guilds attack each other's cores. Here, Ada of the guild "Red" attacks the core of "Blue".
    /// </summary>
    [Fact]
    public void Destroying_a_core_brings_100_points_and_costs_its_side_30()
    {
        // Since 18:00, each core has earned its side 10 points four times.
        AdvanceTo(PlunderBegins, minute: 41);
        Assert.Equal(new Score(Points: 40, CoresTaken: 0, CoresLost: 0), ScoreOf("Red"));
        Assert.Equal(new Score(Points: 40, CoresTaken: 0, CoresLost: 0), ScoreOf("Blue"));

        DestroyCore(Join(ada));

        Assert.Equal(new Score(Points: 140, CoresTaken: 1, CoresLost: 0), ScoreOf("Red"));
        Assert.Equal(new Score(Points: 10, CoresTaken: 0, CoresLost: 1), ScoreOf("Blue"));
    }

    /// <summary>
    /// In the plunder, guilds attack each other's cores. Here, Bo defends the core of "Blue", his own guild.
    /// </summary>
    [Fact]
    public void A_core_that_monsters_destroy_brings_nobody_points()
    {
        AdvanceTo(PlunderBegins);
        var defender = Join(bo);
        defender.ReportMonster(Core, CoreHealth);

        // A hit without a player as the attacker comes from a monster.
        var hitByMonster = HitOnMonster(attacker: 0, Core, CoreHealth);
        hitByMonster.m_btAttackTYPE = (byte)KQ_UnitType.None;
        Assert.True(defender.Report(hitByMonster));

        Assert.Equal(new Score(Points: 0, CoresTaken: 0, CoresLost: 0), ScoreOf("Red"));
        Assert.Equal(new Score(Points: 0, CoresTaken: 0, CoresLost: 1), ScoreOf("Blue"));
    }

    /// <summary>
    /// In the plunder, guilds attack each other's cores. All games report the end when they see the core die. The room
    /// answers only once, and to everybody.
    /// </summary>
    [Fact]
    public void The_end_is_announced_once_and_only_if_the_core_is_really_destroyed()
    {
        AdvanceTo(PlunderBegins, minute: 41);
        var attacker = Join(ada);
        var defender = Join(bo);
        defender.Drain();

        // The core is still standing.
        ReportEnd(attacker);
        Assert.Empty(defender.Drain());
        Assert.Equal(0, ScoreOf("Red").CoresTaken);

        DestroyCore(attacker);
        ReportEnd(attacker);
        ReportEnd(attacker);
        Assert.Single(defender.Drain(), message => message == CS_PROTOCOL.CS_TERRITORYEND_ACK);
        Assert.Equal(1, ScoreOf("Red").CoresTaken);

        static void ReportEnd(BareSession game)
        {
            new CS_TERRITORYEND_REQ { lDefender = MonsterOf(Core) }.Send(game);

            // The room knows the points itself, and only replies with them.
            new CS_PLUNDERPOINT_REQ
            {
                iPoint = 9999,
                iBattlePoint = 9999,
                btWin = 1,
            }.Send(game);
            game.Drain();
        }
    }

    /// <summary>
    /// In the plunder, guilds attack each other's cores. Here, Ada of the guild "Red" attacks the core of "Blue".
    /// </summary>
    [Fact]
    public void A_core_returns_after_a_minute_and_an_invented_one_does_not_count()
    {
        AdvanceTo(PlunderBegins, minute: 41);
        var attacker = Join(ada);
        DestroyCore(attacker);

        // The core has not returned yet, so the game has invented the one that it destroys now.
        Service.Advance(TimeSpan.FromSeconds(30));
        DestroyCore(attacker);
        Assert.Equal(1, ScoreOf("Red").CoresTaken);
        Assert.DoesNotContain(CS_PROTOCOL.CS_MONSPAWN_ACK, attacker.Drain());

        // The game is asked to spawn the core and its guards.
        Service.Advance(TimeSpan.FromSeconds(30));
        Assert.Equal(2, attacker.Drain().Count(message => message == CS_PROTOCOL.CS_MONSPAWN_ACK));
        DestroyCore(attacker);
        Assert.Equal(2, ScoreOf("Red").CoresTaken);
    }

    /// <summary>
    /// In the plunder, guilds attack each other's cores. Here, Ada of the guild "Red" attacks the core of "Blue".
    /// </summary>
    [Fact]
    public void A_core_earns_points_for_each_ten_minutes_since_its_return_even_across_a_restart()
    {
        AdvanceTo(PlunderBegins, minute: 41);
        DestroyCore(Join(ada));
        int pointsBefore = ScoreOf("Blue").Points;

        // The core returns after a minute.
        Service.Advance(TimeSpan.FromSeconds(60));
        Service.Restart();

        // Ten minutes are over one second after this.
        Service.Advance(TimeSpan.FromSeconds(599));
        Assert.Equal(pointsBefore, ScoreOf("Blue").Points);
        Service.Advance(TimeSpan.FromSeconds(1));
        Assert.Equal(pointsBefore + 10, ScoreOf("Blue").Points);
    }

    /// <summary>In the plunder, guilds attack each other's cores. Here, Ada attacks the core of Bo's guild.</summary>
    [Fact]
    public void Players_earn_battle_points_once_for_hitting_the_core_and_for_hitting_and_killing_an_attacker()
    {
        AdvanceTo(PlunderBegins, minute: 41);
        var attacker = Join(ada);
        var defender = Join(bo);
        attacker.ReportMonster(Core, CoreHealth);

        // The first hit on the core brings 5 points, and the second one nothing.
        attacker.HitMonster(Core, damage: 1);
        attacker.HitMonster(Core, damage: 1);
        Assert.Equal(5, BattlePointsOf(ada));

        // The first hit on an attacker brings 2 points, and killing them 5 more.
        defender.Report(HitOnHero(bo.Account, ada.Account, damage: 1));
        defender.Report(HitOnHero(bo.Account, ada.Account, damage: 1));
        Assert.Equal(2, BattlePointsOf(bo));
        defender.Report(HitOnHero(bo.Account, ada.Account, HeroHealth));
        Assert.Equal(2 + 5, BattlePointsOf(bo));
    }

    /// <summary>
    /// In the plunder, guilds attack each other's cores. The reward for the player consists of halcons, which are
    /// stones.
    /// </summary>
    [Fact]
    public void A_fight_with_battle_points_brings_halcons_and_honour_once()
    {
        AdvanceTo(PlunderBegins, minute: 41);
        DestroyCore(Join(ada));
        long halconsBefore = HalconsOf(ada);

        // The game reports the end twice.
        Finish(ada);
        Finish(ada);

        // A fight brings 10 halcons. It is Wednesday, when a bonus event doubles them.
        Assert.Equal(halconsBefore + 20, HalconsOf(ada));
        Assert.Equal(3, GuildOf(ada).Honour);

        // The fight is over. To enter the room again, she would have to start another one.
        Assert.Equal(RoomLogin.NotStarted, EnterRoom(ada).LoginResult());
    }

    /// <summary>
    /// In the plunder, guilds attack each other's cores. Here, Cy attacks for the guild "Red", to which Ada belongs,
    /// too.
    /// </summary>
    [Fact]
    public void An_expelled_attacker_still_destroys_the_core_for_the_guild_and_is_paid_once()
    {
        var expelled = Enlist("Cy", guild: "Red");
        AdvanceTo(PlunderBegins, minute: 41);
        var attacker = Join(expelled);
        attacker.ReportMonster(Core, CoreHealth);
        attacker.HitMonster(Core, damage: 1);

        // The player is expelled in the middle of the fight, and then destroys the core.
        var guild = GuildOf(expelled);
        InService(() => guild.RemoveMember(expelled.Account));
        attacker.HitMonster(Core, CoreHealth);

        Assert.Equal(1, ScoreOf("Red").CoresTaken);

        // The room still shows the player the points of the old guild.
        new CS_PLUNDERPOINT_REQ().Send(attacker);
        Assert.Equal(ScoreOf("Red").Points, attacker.Next<CS_PLUNDERPOINT_ACK>().iGuildPoint);

        // The end of the fight brings the player halcons, and the old guild honour.
        long halconsBefore = HalconsOf(expelled);
        Finish(expelled);
        Assert.Equal(halconsBefore + 20, HalconsOf(expelled));
        Assert.Equal(3, GuildOf(ada).Honour);

        // Nothing more comes by mail when the evening ends.
        Service.Advance(TimeSpan.FromHours(5));
        Assert.Empty(RewardsOf(expelled));
    }

    /// <summary>In the plunder, guilds attack each other's cores. It takes place every evening.</summary>
    [Fact]
    public void After_the_evening_fighters_are_paid_by_rank_and_the_whole_best_guild_gets_odin()
    {
        // Cy belongs to Ada's guild, but does not fight.
        var idle = Enlist("Cy", guild: "Red");
        // The plunder ends at 22:00.
        AdvanceTo(21, 50);
        DestroyCore(Join(ada));

        Service.Advance(TimeSpan.FromHours(5));

        // "rank" is the reward for fighters, and "first" is the odin for each member of the best guild.
        // "spoils" are the halcons of a fight whose end the game has not reported.
        Assert.Equal([new("rank", 20), new("first", 50), new("spoils", 20)], RewardsOf(ada));
        Assert.Equal([new("first", 50)], RewardsOf(idle));
        // Bo has not fought, and his guild is not the best one.
        Assert.Empty(RewardsOf(bo));

        // The guild also gets points in the war for the territories.
        Assert.Equal([300], InService(() => Service.Db.QueryColumn<int>($"SELECT points FROM war_score")));
    }

    /// <summary>The plunder is a fight between guilds, which takes place every evening.</summary>
    [Fact]
    public void Fighters_learn_the_result_and_the_reward_when_they_come_back()
    {
        AdvanceTo(21, 50);
        DestroyCore(Join(ada));

        // The plunder ends at 22:00. Ada gets such messages only in the chat of a channel, where she is not.
        Service.Advance(TimeSpan.FromHours(5));

        using var chat = ada.Player.Enter(login => login.eType = GROUP_TYPE.CHAT_CHANNEL);

        var messages = chat.Drain();
        Assert.Single(messages, message => message == CS_PROTOCOL.CS_PLUNDERRESULT_ACK);
        Assert.Single(messages, message => message == CS_PROTOCOL.CS_PLUNDERREWARD_ACK);
    }

    /// <summary>The plunder is a fight between guilds, which takes place every evening.</summary>
    [Theory]
    [InlineData(3)]
    [InlineData(90)]
    public void A_plunder_that_ended_while_the_player_was_away_for_days_is_paid_too(int daysAway)
    {
        // The plunder ends at 22:00.
        AdvanceTo(21, 50);
        DestroyCore(Join(ada));

        Service.Advance(TimeSpan.FromDays(daysAway));

        // "rank" is the reward for fighters, and "spoils" are the halcons of the fight.
        Assert.Contains(new Reward("rank", 20), RewardsOf(ada));
        Assert.Contains(new Reward("spoils", 20), RewardsOf(ada));
    }

    /// <summary>The plunder is a fight between guilds, which takes place every evening.</summary>
    [Fact]
    public void Twenty_plunder_points_buy_a_mystery_box_key_but_not_during_the_plunder()
    {
        SetAmount(ada.Player, mysterybox_key, 0);
        InService(() => PlunderFighters.AddPlunderPoints(Service.Db, ada.Account, 45));

        AdvanceTo(PlunderBegins);
        Assert.Equal(ResultCode.Refused, ExchangePoints());

        // After the plunder, 40 of the 45 points become two keys.
        AdvanceTo(PlunderEnds);
        Assert.Equal(ResultCode.Success, ExchangePoints());
        Assert.Equal(2, AmountOf(ada.Account, mysterybox_key));
        Assert.Equal(5, InService(() => PlunderFighters.PlunderPointsOf(Service.Db, ada.Account)));

        // The remaining five points are too few for another key.
        Assert.Equal(ResultCode.Refused, ExchangePoints());

        int ExchangePoints() => Change(ada, kq_plunderpoint_exchange, ada.Account);
    }

    /// <summary>
    /// Each evening, guilds fight against the others of their league. The master league is the highest one.
    /// </summary>
    [Fact]
    public void The_last_guild_of_the_master_league_changes_places_with_the_best_other_one_after_three_evenings()
    {
        Enlist("Cy", guild: "Green");
        var last = Enlist("Di", guild: "Gold");

        // Team 100 is the master league. "Red" and "Blue" are in a lower one.
        InService(() => Service.Db.Execute($"UPDATE guild SET team = 100 WHERE name IN ('Green', 'Gold')"));

        Service.Advance(TimeSpan.FromDays(1));
        Service.Advance(TimeSpan.FromDays(1));
        Assert.Equal(["Green", "Gold"], MasterGuilds());

        Service.Advance(TimeSpan.FromDays(1));
        Assert.Equal(["Red", "Green"], MasterGuilds());

        // The members of the guild that has left the league are told.
        Assert.Contains(CS_PROTOCOL.CS_GUILD_ACK, last.Chat.Drain());

        List<string> MasterGuilds() =>
            InService(() =>
                Leagues
                    .Standings(Service.Db, world: 1)
                    .FindAll(guild => guild.League == KQ_GuildLeague.Master)
                    .ConvertAll(guild => guild.Name)
            );
    }

    [Fact]
    public void Players_can_load_the_ranking_of_their_league_or_of_all()
    {
        const long Everybody = 0;
        Enlist("Cy", guild: "Green");

        // Team 100 is the master league. Ada's guild "Red" is in a lower one, together with "Blue".
        InService(() => Service.Db.Execute($"UPDATE guild SET team = 100 WHERE name = 'Green'"));

        Assert.Equal(2, CountRankedGuilds(ada.Account));
        Assert.Equal(3, CountRankedGuilds(Everybody));

        int CountRankedGuilds(long account) =>
            ada.Player.Call(kq_plunder_daily_rank, "01", account, 1)["table0"]!.Count;
    }

    private static void DestroyCore(BareSession attacker)
    {
        attacker.ReportMonster(Core, CoreHealth);
        attacker.HitMonster(Core, CoreHealth);
    }

    private Score ScoreOf(string guild) =>
        InService(() =>
        {
            var standing = Leagues.Standings(Service.Db, world: 1).Single(standing => standing.Name == guild);
            return new Score(standing.Points, standing.CoresTaken, standing.CoresLost);
        });

    private int BattlePointsOf(Warrior warrior) =>
        InService(() =>
            PlunderFighters.Of(Service.Db, world: 1).Single(fighter => fighter.Account == warrior.Account).BattlePoints
        );

    /// <summary>Reports the end of the fight, with far too many points.</summary>
    private void Finish(Warrior warrior)
    {
        const int Territory = 1;
        const int HasWon = 1;
        const int Potions = 0;
        int result = Change(
            warrior,
            kq_guild_plunder_result,
            warrior.Player.Name,
            warrior.Account,
            warrior.Player.Hero,
            StageOfToday,
            SideOfBlue,
            Territory,
            HasWon,
            9999,
            Potions,
            9999,
            9999
        );
        Assert.Equal(ResultCode.Success, result);
    }

    /// <summary>Returns how many halcons of all elements the player has.</summary>
    private long HalconsOf(Warrior warrior) =>
        Enumerable.Range(0, (int)KQ_ElementType.Count).Sum(element => AmountOf(warrior.Account, fire_halcon + element));

    /// <summary>Returns the mails of the plunder. Their kind is the last word of the heading's text key.</summary>
    private List<Reward> RewardsOf(Warrior warrior) =>
        InService(() =>
            Mailbox
                .GetMails(Service, warrior.Account)
                .FindAll(mail => mail.Heading.Contains("plunder"))
                .ConvertAll(mail => new Reward(mail.Heading.Split('_')[^1], mail.Count))
        );

    private sealed record Score(int Points, int CoresTaken, int CoresLost);

    private sealed record Reward(string Kind, long Count);
}
