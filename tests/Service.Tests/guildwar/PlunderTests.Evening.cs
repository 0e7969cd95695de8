using Orvane.Game;
using Orvane.Peer;
using static Orvane.Game.KQ_ResourceType;
using static Orvane.Service.Tests.RoomSteps;
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

/// <summary>
/// Every evening, guilds attack each other's cores. Ada of the guild "Red" attacks the core of "Blue", and Bo defends
/// it. A core earns its guild 10 points every ten minutes. Destroying one brings 100 points and costs its guild 30, and
/// after a minute it returns. A successful fight brings the player 20 halcons, which are stones, and the guild 3 points
/// of honour. When the evening ends, the guilds are rewarded by their points.
/// </summary>
public partial class PlunderTests
{
    // Why a player gets a reward by mail. These are parts of text keys.
    private const string ForFight = "spoils";
    private const string ForRank = "rank";
    private const string ForBestGuild = "first";

    [Fact]
    public void Only_the_attackers_themselves_can_hit_the_core()
    {
        AdvanceClockTo(PlunderBegins);
        var attacker = Join(ada);
        var defender = Join(bo);
        SpawnCore(attacker);

        // Bo cannot hit the core of his own guild.
        Assert.False(defender.HitMonster(Core, damage: 10));

        // His game cannot claim that Ada has hit it, either.
        Assert.False(defender.TryReport(HitOnMonster(ada.Account, Core, damage: 10)));

        Assert.True(attacker.HitMonster(Core, damage: 10));
    }

    [Fact]
    public void Destroying_a_core_brings_100_points_and_costs_the_defending_guild_30()
    {
        // Each core has earned its guild 10 points every ten minutes.
        AdvanceClockTo(PlunderBegins, minute: 40);
        Assert.Equal(new Score(Points: 40, CoresTaken: 0, CoresLost: 0), ScoreOf("Red"));
        Assert.Equal(new Score(Points: 40, CoresTaken: 0, CoresLost: 0), ScoreOf("Blue"));

        DestroyCore(Join(ada));

        Assert.Equal(new Score(Points: 40 + 100, CoresTaken: 1, CoresLost: 0), ScoreOf("Red"));
        Assert.Equal(new Score(Points: 40 - 30, CoresTaken: 0, CoresLost: 1), ScoreOf("Blue"));
    }

    [Fact]
    public void A_core_that_monsters_destroy_brings_nobody_points()
    {
        AdvanceClockTo(PlunderBegins);
        var defender = Join(bo);
        SpawnCore(defender);

        Assert.True(defender.TryReport(HitByMonster(Core, CoreHealth)));

        Assert.Equal(new Score(Points: 0, CoresTaken: 0, CoresLost: 0), ScoreOf("Red"));
        Assert.Equal(new Score(Points: 0, CoresTaken: 0, CoresLost: 1), ScoreOf("Blue"));
    }

    [Fact]
    public void A_game_cannot_claim_to_have_destroyed_a_core_that_is_still_standing()
    {
        AdvanceClockTo(PlunderBegins);
        var attacker = Join(ada);
        var defender = Join(bo);
        defender.ReadWaitingMessages();

        // Ada's game claims that the core is destroyed, and that this has brought thousands of points.
        ReportDestroyedCore(attacker);
        new CS_PLUNDERPOINT_REQ
        {
            iPoint = 9999,
            iBattlePoint = 9999,
            btWin = 1,
        }.Send(attacker);
        attacker.ReadWaitingMessages();

        // Bo is not told anything, and Ada's guild gets nothing.
        Assert.Empty(defender.ReadWaitingMessages());
        Assert.Equal(new Score(Points: 0, CoresTaken: 0, CoresLost: 0), ScoreOf("Red"));
    }

    /// <summary>When a core is destroyed, the game of each player in the room reports it.</summary>
    [Fact]
    public void A_destroyed_core_is_announced_and_counted_once_although_all_games_report_it()
    {
        const CS_PROTOCOL Announcement = CS_PROTOCOL.CS_TERRITORYEND_ACK;
        AdvanceClockTo(PlunderBegins);
        var attacker = Join(ada);
        var defender = Join(bo);
        DestroyCore(attacker);

        ReportDestroyedCore(attacker);
        ReportDestroyedCore(attacker);

        // This waits until the service has handled the reports of Ada's game. Then Bo's game reports the same.
        attacker.ReadWaitingMessages();
        ReportDestroyedCore(defender);

        Assert.Single(defender.ReadWaitingMessages(), message => message == Announcement);
        Assert.Equal(1, ScoreOf("Red").CoresTaken);
    }

    /// <summary>The service decides when a core appears, and then asks a player's game to spawn it.</summary>
    [Fact]
    public void A_destroyed_core_returns_with_its_guards_after_a_minute()
    {
        AdvanceClockTo(PlunderBegins);
        var attacker = Join(ada);
        DestroyCore(attacker);

        Service.AdvanceClock(TimeSpan.FromSeconds(59));
        Assert.DoesNotContain(CS_PROTOCOL.CS_MONSPAWN_ACK, attacker.ReadWaitingMessages());

        // One message is for the core, and the other one for the guards.
        Service.AdvanceClock(TimeSpan.FromSeconds(1));
        Assert.Equal(2, attacker.ReadWaitingMessages().Count(message => message == CS_PROTOCOL.CS_MONSPAWN_ACK));

        // The new core can be destroyed, too.
        DestroyCore(attacker);
        Assert.Equal(2, ScoreOf("Red").CoresTaken);
    }

    /// <summary>Ada's game pretends that the core is back earlier than after a minute.</summary>
    [Fact]
    public void Destroying_a_core_again_before_it_has_returned_does_not_count()
    {
        AdvanceClockTo(PlunderBegins);
        var attacker = Join(ada);
        DestroyCore(attacker);

        Service.AdvanceClock(TimeSpan.FromSeconds(30));
        DestroyCore(attacker);

        Assert.Equal(1, ScoreOf("Red").CoresTaken);
    }

    [Fact]
    public void A_core_that_has_returned_earns_points_after_ten_minutes_even_if_the_service_restarts()
    {
        AdvanceClockTo(PlunderBegins);
        DestroyCore(Join(ada));

        // The core returns after a minute.
        Service.AdvanceClock(TimeSpan.FromMinutes(1));
        Service.Restart();

        // One second is missing until the ten minutes are over.
        Service.AdvanceClock(TimeSpan.FromMinutes(10) - TimeSpan.FromSeconds(1));
        Assert.Equal(0, ScoreOf("Blue").Points);

        Service.AdvanceClock(TimeSpan.FromSeconds(1));
        Assert.Equal(10, ScoreOf("Blue").Points);
    }

    [Fact]
    public void An_attacker_earns_5_battle_points_for_the_first_hit_on_the_core()
    {
        AdvanceClockTo(PlunderBegins);
        var attacker = Join(ada);
        SpawnCore(attacker);

        attacker.HitMonster(Core, damage: 1);
        Assert.Equal(5, BattlePointsOf(ada));

        // Further hits bring nothing.
        attacker.HitMonster(Core, damage: 1);
        Assert.Equal(5, BattlePointsOf(ada));
    }

    [Fact]
    public void The_first_hit_on_a_core_that_has_returned_earns_battle_points_again()
    {
        AdvanceClockTo(PlunderBegins);
        var attacker = Join(ada);
        DestroyCore(attacker);
        Assert.Equal(5, BattlePointsOf(ada));

        // The core returns after a minute.
        Service.AdvanceClock(TimeSpan.FromMinutes(1));
        SpawnCore(attacker);
        attacker.HitMonster(Core, damage: 1);

        Assert.Equal(5 + 5, BattlePointsOf(ada));
    }

    [Fact]
    public void A_defender_earns_2_battle_points_for_the_first_hit_on_an_attacker_and_5_for_killing_them()
    {
        AdvanceClockTo(PlunderBegins);
        Join(ada);
        var defender = Join(bo);

        defender.TryReport(HitOnHero(bo.Account, ada.Account, damage: 1));
        Assert.Equal(2, BattlePointsOf(bo));

        // A second hit brings nothing, unless it kills the attacker.
        defender.TryReport(HitOnHero(bo.Account, ada.Account, damage: 1));
        Assert.Equal(2, BattlePointsOf(bo));

        defender.TryReport(HitOnHero(bo.Account, ada.Account, HeroHealth));
        Assert.Equal(2 + 5, BattlePointsOf(bo));
    }

    [Fact]
    public void A_fight_is_rewarded_once_even_if_the_game_reports_its_end_twice()
    {
        AdvanceClockTo(PlunderBegins);
        DestroyCore(Join(ada));
        long halconsBefore = HalconsOf(ada);

        Finish(ada);
        Finish(ada);

        Assert.Equal(halconsBefore + 20, HalconsOf(ada));
        Assert.Equal(3, GuildOf(ada).Honour);
    }

    [Fact]
    public void The_ranking_of_members_counts_a_fight_for_a_core_as_a_plunder_and_not_as_a_battle()
    {
        AdvanceClockTo(PlunderBegins);
        DestroyCore(Join(ada));

        Finish(ada);

        const int ThisWeek = KQ_GuildTerriRankMemberData.ThisWeek;
        var ranking = ada.Player.Call(kq_guild_load_terrimemberrank, 1, ThisWeek, GuildOf(ada).Id)["table0"]!;
        Assert.Equal(1, KQ_JSONCtrl.GetINT(ranking[0], "PlunCnt"));
        Assert.Equal(0, KQ_JSONCtrl.GetINT(ranking[0], "TerriCnt"));
    }

    [Fact]
    public void After_the_end_of_a_fight_the_player_cannot_return_to_the_room()
    {
        AdvanceClockTo(PlunderBegins);
        Join(ada);

        Finish(ada);

        // To enter again, she has to start and pay for another fight.
        Assert.Equal(RoomLogin.NotStarted, EnterRoom(ada).LoginResult());
    }

    [Fact]
    public void An_attacker_who_is_expelled_during_the_fight_still_destroys_the_core_for_the_old_guild()
    {
        var expelled = Enlist("Cy", guild: "Red");
        AdvanceClockTo(PlunderBegins);
        var attacker = Join(expelled);
        Expel(expelled);

        DestroyCore(attacker);

        Assert.Equal(1, ScoreOf("Red").CoresTaken);

        // The player also still sees the points of that guild.
        new CS_PLUNDERPOINT_REQ().Send(attacker);
        Assert.Equal(ScoreOf("Red").Points, attacker.Receive<CS_PLUNDERPOINT_ACK>().iGuildPoint);
    }

    [Fact]
    public void A_fight_is_rewarded_even_if_the_guild_has_expelled_the_attacker()
    {
        var expelled = Enlist("Cy", guild: "Red");
        AdvanceClockTo(PlunderBegins);
        DestroyCore(Join(expelled));
        Expel(expelled);
        long halconsBefore = HalconsOf(expelled);

        Finish(expelled);

        Assert.Equal(halconsBefore + 20, HalconsOf(expelled));
        Assert.Equal(3, GuildOf(ada).Honour);
    }

    [Fact]
    public void An_attacker_whom_the_guild_has_expelled_gets_no_rewards_by_mail_at_the_end_of_the_plunder()
    {
        var expelled = Enlist("Cy", guild: "Red");
        AdvanceClockTo(PlunderBegins);
        DestroyCore(Join(expelled));
        Expel(expelled);
        Finish(expelled);

        AdvanceClockTo(PlunderEnds);

        // The reward for the fight was paid when the fight ended, so no mail brings it again.
        Assert.Equal(0, MailedReward(expelled, ForFight));
        Assert.Equal(0, MailedReward(expelled, ForRank));
        Assert.Equal(0, MailedReward(expelled, ForBestGuild));
    }

    [Fact]
    public void Only_members_who_have_fought_get_halcons_for_the_rank_of_their_guild()
    {
        var idle = Enlist("Cy", guild: "Red");
        AdvanceClockTo(PlunderBegins);
        DestroyCore(Join(ada));

        AdvanceClockTo(PlunderEnds);

        // Their guild has the first rank, which brings 20 halcons.
        Assert.Equal(20, MailedReward(ada, ForRank));
        Assert.Equal(0, MailedReward(idle, ForRank));
    }

    [Fact]
    public void All_members_of_the_best_guild_of_an_evening_get_50_odin()
    {
        var idle = Enlist("Cy", guild: "Red");
        AdvanceClockTo(PlunderBegins);
        DestroyCore(Join(ada));

        AdvanceClockTo(PlunderEnds);

        Assert.Equal(50, MailedReward(ada, ForBestGuild));
        Assert.Equal(50, MailedReward(idle, ForBestGuild));

        // Bo belongs to the guild that has lost its core.
        Assert.Equal(0, MailedReward(bo, ForBestGuild));
    }

    [Fact]
    public void Players_whose_game_never_reports_the_end_of_a_fight_get_its_halcons_by_mail()
    {
        AdvanceClockTo(PlunderBegins);
        DestroyCore(Join(ada));

        AdvanceClockTo(PlunderEnds);

        Assert.Equal(20, MailedReward(ada, ForFight));
    }

    /// <summary>Guilds also fight a war for territories. The plunder is a part of it.</summary>
    [Fact]
    public void Only_guilds_that_have_fought_in_the_plunder_get_points_in_the_war_for_the_territories()
    {
        AdvanceClockTo(PlunderBegins);
        DestroyCore(Join(ada));

        AdvanceClockTo(PlunderEnds);

        // Ada's guild has the first rank, which brings 300 points. Nobody has fought for Bo's guild.
        Assert.Equal(300, TerritoryPointsOf(ada));
        Assert.Equal(0, TerritoryPointsOf(bo));
    }

    [Fact]
    public void Fighters_who_were_away_at_the_end_of_the_plunder_learn_the_result_when_they_come_back()
    {
        AdvanceClockTo(PlunderBegins);
        DestroyCore(Join(ada));
        AdvanceClockTo(PlunderEnds);
        Service.AdvanceClock(TimeSpan.FromHours(5));

        // The game enters this chat when the player comes back.
        using var chat = ada.Player.EnterRoom(login => login.eType = GROUP_TYPE.CHAT_CHANNEL);

        var messages = chat.ReadWaitingMessages();
        Assert.Single(messages, message => message == CS_PROTOCOL.CS_PLUNDERRESULT_ACK);
        Assert.Single(messages, message => message == CS_PROTOCOL.CS_PLUNDERREWARD_ACK);
    }

    [Theory]
    [InlineData(3)]
    [InlineData(90)] // Mails from that evening would have expired, so they are sent at the return.
    public void Players_who_come_back_after_days_are_still_rewarded_for_their_last_plunder(int daysAway)
    {
        AdvanceClockTo(PlunderBegins);
        DestroyCore(Join(ada));

        Service.AdvanceClock(TimeSpan.FromDays(daysAway));

        // The fight brings 20 halcons, and the first rank of the guild another 20.
        Assert.Equal(20, MailedReward(ada, ForFight));
        Assert.Equal(20, MailedReward(ada, ForRank));
    }

    [Fact]
    public void Twenty_plunder_points_buy_a_mystery_box_key_but_not_during_the_plunder()
    {
        SetAmount(ada.Player, mysterybox_key, 0);
        InService(() => PlunderFighters.AddPlunderPoints(Service.Db, ada.Account, 45));

        AdvanceClockTo(PlunderBegins);
        Assert.Equal(ResultCode.Refused, ExchangePoints());

        // After the plunder, 40 of the 45 points become two keys.
        AdvanceClockTo(PlunderEnds);
        Assert.Equal(ResultCode.Success, ExchangePoints());
        Assert.Equal(2, AmountOf(ada.Account, mysterybox_key));
        Assert.Equal(5, InService(() => PlunderFighters.PlunderPointsOf(Service.Db, ada.Account)));

        // The remaining five points are too few for another key.
        Assert.Equal(ResultCode.Refused, ExchangePoints());

        int ExchangePoints() => Change(ada, kq_plunderpoint_exchange, ada.Account);
    }

    /// <summary>
    /// A few guilds are in the master league, and all others in the bronze league. The plunder of each evening decides
    /// their ranks.
    /// </summary>
    [Fact]
    public void After_three_evenings_the_last_master_guild_changes_places_with_the_best_bronze_guild()
    {
        // Nobody fights here, so older guilds have better ranks. Ada's is the oldest.
        string bestBronzeGuild = ada.Guild;
        Enlist("Cy", guild: "FirstMaster");
        Enlist("Di", guild: "LastMaster");
        MoveToMasterLeague("FirstMaster");
        MoveToMasterLeague("LastMaster");

        Service.AdvanceClock(TimeSpan.FromDays(1));
        Service.AdvanceClock(TimeSpan.FromDays(1));
        Assert.Equal(["FirstMaster", "LastMaster"], MasterGuilds());

        // After the third evening, Ada's guild comes first, because it is the oldest.
        Service.AdvanceClock(TimeSpan.FromDays(1));
        Assert.Equal([bestBronzeGuild, "FirstMaster"], MasterGuilds());
    }

    [Fact]
    public void Members_are_told_in_the_guild_chat_when_their_guild_leaves_the_master_league()
    {
        var member = Enlist("Cy", guild: "LastMaster");
        MoveToMasterLeague("LastMaster");
        Service.AdvanceClock(TimeSpan.FromDays(1));
        Service.AdvanceClock(TimeSpan.FromDays(1));

        // Skip all messages from before the end of the third evening.
        AdvanceClockTo(21, 59);
        member.Chat.ReadWaitingMessages();

        AdvanceClockTo(PlunderEnds);
        AssertNoticeArrives(member.Chat, KQ_GuildCSAction.LeagueChange);
    }

    [Fact]
    public void Players_can_load_the_ranking_of_their_own_league_or_of_all_leagues()
    {
        const string Token = "01";
        const int Today = 1;

        // The game sends this instead of the player's account.
        const long AllLeagues = 0;

        // Ada's guild is in the bronze league, together with Bo's.
        Enlist("Cy", guild: "Green");
        MoveToMasterLeague("Green");

        Assert.Equal(2, CountRankedGuilds(ada.Account));
        Assert.Equal(3, CountRankedGuilds(AllLeagues));

        int CountRankedGuilds(long account) =>
            ada.Player.Call(kq_plunder_daily_rank, Token, account, Today)["table0"]!.Count;
    }

    /// <summary>Lets a player's game spawn the core, as the service asks it to.</summary>
    private static void SpawnCore(BareSession game) => game.SpawnOrUpdateMonster(Core, CoreHealth);

    private static void DestroyCore(BareSession attacker)
    {
        SpawnCore(attacker);
        attacker.HitMonster(Core, CoreHealth);
    }

    private static void ReportDestroyedCore(BareSession game) =>
        new CS_TERRITORYEND_REQ { lDefender = MonsterIdOf(Core) }.Send(game);

    private static CS_DEFEND_REQ HitByMonster(int spawnId, int damage)
    {
        var hit = HitOnMonster(attacker: 0, spawnId, damage);
        hit.m_btAttackTYPE = (byte)KQ_UnitType.None;
        return hit;
    }

    /// <summary>
    /// Reads the notices in a guild's chat until there is one of this kind. Fails if it does not come.
    /// </summary>
    private static void AssertNoticeArrives(BareSession chat, KQ_GuildCSAction kind)
    {
        while ((KQ_GuildCSAction)chat.Receive<CS_GUILD_ACK>().btAction != kind) { }
    }

    private void Expel(Warrior warrior)
    {
        var guild = GuildOf(warrior);
        InService(() => guild.RemoveMember(warrior.Account));
    }

    private void MoveToMasterLeague(string guild) =>
        InService(() => Service.Db.Execute($"UPDATE guild SET team = {Leagues.MasterTeam} WHERE name = {guild}"));

    /// <summary>Returns the guilds of the master league, the best one first.</summary>
    private List<string> MasterGuilds() =>
        InService(() =>
            Leagues
                .Standings(Service.Db, world: 1)
                .FindAll(guild => guild.League == KQ_GuildLeague.Master)
                .ConvertAll(guild => guild.Name)
        );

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

    /// <summary>Returns the points that the player's guild has in all territories together.</summary>
    private static int TerritoryPointsOf(Warrior warrior) =>
        warrior
            .Player.Call(kq_guild_load_territoryinfo, 1, warrior.Account, 0)
            .Rows("table1")
            .Sum(row => KQ_JSONCtrl.GetINT(row, "Point"));

    /// <summary>Returns how much the player has got by mail for a certain reason, or 0.</summary>
    private long MailedReward(Warrior warrior, string reason) =>
        InService(() =>
            Mailbox
                .GetMails(Service, warrior.Account)
                .SingleOrDefault(mail => mail.Heading == $"text_key_mail_plunder_{reason}")
                ?.Count
            ?? 0
        );

    private sealed record Score(int Points, int CoresTaken, int CoresLost);
}
