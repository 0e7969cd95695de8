using System.Text.Json;
using Orvane.Game;
using Orvane.Peer;
using static Orvane.Game.KQ_ResourceType;
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

/// <summary>The guilds are founded in order, so that Red, Blue and Green are the bronze teams 0, 1 and 2.</summary>
public class PlunderTests : RunningService
{
    private const int Red = int.MaxValue,
        Blue = int.MaxValue - 1;
    private const long Core = 10101;
    private const byte Character = (byte)KQ_UnitType.Char;

    private readonly Warrior ada,
        bo;

    public PlunderTests()
        : base(new ServiceSetup { Timetable = true })
    {
        Service.FaultInjection.TrustsReportedHealth = true;
        (ada, bo) = (Enlist("Ada", "Red"), Enlist("Bo", "Blue"));
    }

    private int Today => InService(() => PlunderDays.StageOfToday(Service));

    [Fact]
    public void A_plunder_room_needs_opening_hours_a_grant_and_a_start_and_only_attacks_cost_a_key()
    {
        Assert.Equal(1, Ask(ada, Blue).btResult);
        AdvanceTo(18);
        Assert.All([Ask(ada, Blue, Today + 1), Ask(ada, Blue - 1), Ask(ada, bo.Guild)], answer =>
            Assert.Equal(1, answer.btResult)
        );
        Assert.Equal(-1, Start(ada, attacks: true));

        int room = Ask(ada, Blue).nGroup;
        Assert.Equal(4, Enter(ada, room).Login.nResult);
        Assert.Equal(
            [-1, 0, -1],
            new[] { Start(ada, attacks: false), Start(ada, attacks: true), Start(ada, attacks: true) }
        );
        var (attacker, defender) = (Enter(ada, room + 1).Login, Join(bo, Blue).Login);
        Assert.Equal(room, attacker.nGroupID);
        Assert.Equal(1, attacker.btTeam);
        Assert.Equal(room, defender.nGroupID);
        Assert.Equal(0, defender.btTeam);
        Assert.Equal((2, 3), (Held(ada, Plunder_key), Held(bo, Plunder_key)));

        InService(() => new Ledger(Service, ada.Id, "").TryCharge(Plunder_key, 2));
        Ask(ada, Blue);
        Assert.Equal(-102, Start(ada, attacks: true));
    }

    [Fact]
    public void An_attack_whose_reply_was_lost_costs_one_key_until_the_stage_has_opened()
    {
        AdvanceTo(18);
        Ask(ada, Blue);
        Start(ada, attacks: true);
        Join(ada, Blue);
        Assert.Equal(2, Held(ada, Plunder_key));

        Join(ada, Blue);
        Assert.Equal(1, Held(ada, Plunder_key));
    }

    [Fact]
    public void Saved_plunder_data_keeps_the_property_names_of_earlier_versions()
    {
        AdvanceTo(18);
        Ask(ada, Blue);
        Start(ada, attacks: true);
        string terms = InService(() => Service.Db.QueryScalar<string>($"SELECT terms FROM stage_run"))!;
        using var stored = JsonDocument.Parse(terms);
        Assert.Equal(
            ["Guild", "Side", "Attacks", "Day", "Halcon", "Count", "Team"],
            stored.RootElement.EnumerateObject().Select(member => member.Name)
        );
    }

    /// <summary>If the attacker is the only player, the service ends with their game and restarts with it.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_crashed_attacker_can_return_with_the_same_key_unless_the_hero_was_killed(bool isAlone)
    {
        AdvanceTo(18);
        Crash(Join(ada, Blue));
        if (isAlone)
            Service.Restart();
        var (attacker, defender) = (Return(ada), Return(bo));
        Assert.Equal((Join(attacker, Blue).Login.btTeam, 2), ((byte)1, Held(ada, Plunder_key)));

        Hit(Join(defender, Blue), bo.Id, ada.Id, 1000, onHero: true);
        var again = Join(attacker, Blue);
        Assert.Equal((0, 1), (again.Login.nResult, Held(ada, Plunder_key)));

        Crash(again);
        Service.Advance(TimeSpan.FromMinutes(2));
        Assert.Equal((0, 0), (Join(attacker, Blue).Login.nResult, Held(ada, Plunder_key)));
    }

    [Fact]
    public void The_eleventh_attacker_is_refused_while_a_defender_still_has_a_place()
    {
        AdvanceTo(18);
        for (int i = 0; i < 10; i++)
        {
            var mate = Enlist($"Mate{i}", "Red");
            _ = i < 5 ? Join(mate, Blue) : (object)Ask(mate, Blue);
        }

        Assert.Equal((1, 0), (Ask(ada, Blue).btResult, Ask(bo, Blue).btResult));
        Service.Advance(TimeSpan.FromMinutes(3));
        Assert.Equal(0, Ask(ada, Blue).btResult);
    }

    [Fact]
    public void Only_plunder_hits_seen_by_the_room_count_and_they_count_once()
    {
        AdvanceTo(18, 41);
        var (attacker, defender) = (Join(ada, Blue), Join(bo, Blue));
        SpawnCore(attacker);
        Hit(defender, bo.Id, Core, 5000);
        Hit(defender, ada.Id, Core, 5000);
        Forge(attacker);
        Assert.DoesNotContain(CS_PROTOCOL.CS_TERRITORYEND_ACK, attacker.Drain());
        Assert.Equal("Red 40 0/0, Blue 40 0/0", Standings());

        Hit(defender, bo.Id, ada.Id, 1, onHero: true);
        Hit(attacker, ada.Id, Core, 400);
        Hit(attacker, ada.Id, Core, 600);
        new CS_TERRITORYEND_REQ { lDefender = Core }.Send(defender);
        Forge(attacker);
        Forge(attacker);
        attacker.Drain();
        Assert.Single(defender.Drain(), CS_PROTOCOL.CS_TERRITORYEND_ACK);
        Assert.Equal("Red 140 1/0, Blue 10 0/1", Standings());

        // The room ignores a core that a client invents while the real core is destroyed.
        Service.Advance(TimeSpan.FromSeconds(30));
        SpawnCore(attacker);
        Hit(attacker, ada.Id, Core, 1000);
        Assert.Equal(
            ("Red 140 1/0, Blue 10 0/1", -30),
            (Standings(), InService(() => Cores.SecondsStanding(Service, 1, Blue)))
        );
        Service.Advance(TimeSpan.FromSeconds(30));
        Assert.Equal(
            [CS_PROTOCOL.CS_TERRITORY_ACK, CS_PROTOCOL.CS_MONSPAWN_ACK, CS_PROTOCOL.CS_MONSPAWN_ACK],
            attacker.Drain()
        );

        long before = Halcons(ada);
        Finish(ada);
        Finish(ada);
        Assert.Equal((20, 3), (Halcons(ada) - before, InService(() => Guild.FindByMember(Service, ada.Id)!.Honour)));
        Assert.Equal(
            [5, 2],
            InService(() => PlunderFighters.Of(Service.Db, 1).ConvertAll(fighter => fighter.BattlePoints))
        );
        Assert.Equal(4, Enter(ada, 2).Login.nResult);

        // A guild earns points when its core has stood for ten minutes since it respawned, even across a restart.
        Service.Restart();
        Service.Advance(TimeSpan.FromSeconds(599));
        Assert.Equal("Red 150 1/0, Blue 10 0/1", Standings());
        Service.Advance(TimeSpan.FromSeconds(1));
        Assert.Equal("Red 150 1/0, Blue 20 0/1", Standings());
    }

    [Fact]
    public void An_expelled_attacker_still_destroys_the_core_for_the_guild_and_is_paid_once()
    {
        var cy = Enlist("Cy", "Red");
        AdvanceTo(18, 41);
        var attacker = Join(cy, Blue);
        SpawnCore(attacker);
        Hit(attacker, cy.Id, Core, 400);
        Service.RunInTransaction(() => Guild.FindByMember(Service, cy.Id)!.RemoveMember(cy.Id));
        Hit(attacker, cy.Id, Core, 600);
        Assert.Equal("Red 140 1/0, Blue 10 0/1", Standings());
        new CS_PLUNDERPOINT_REQ().Send(attacker);
        Assert.Equal(140, attacker.Next<CS_PLUNDERPOINT_ACK>().iGuildPoint);

        long before = Halcons(cy);
        Finish(cy);
        Assert.Equal((20, 3), (Halcons(cy) - before, InService(() => Guild.FindByMember(Service, ada.Id)!.Honour)));
        Service.Advance(TimeSpan.FromHours(5));
        Assert.Empty(Mails(cy));
    }

    [Fact]
    public void A_dead_attacker_neither_returns_nor_scores_and_raiders_attack_only_lone_defenders()
    {
        AdvanceTo(18);
        var (defender, attacker) = (Join(bo, Blue), Join(ada, Blue));
        SpawnCore(defender);
        Service.Advance(TimeSpan.FromSeconds(50));
        Assert.DoesNotContain(CS_PROTOCOL.CS_MONSPAWN_ACK, defender.Drain());

        Hit(defender, bo.Id, ada.Id, 1000, onHero: true);
        attacker.Drain();
        Own(attacker, KQ_DefendAction.Revival);
        Assert.Empty(attacker.Drain());
        new CS_LEAVE_REQ().Send(attacker);
        attacker.AwaitClose();
        Assert.Equal(4, Enter(ada, 2).Login.nResult);

        defender.Drain();
        Service.Advance(TimeSpan.FromSeconds(45));
        Assert.Equal(3, defender.Next<CS_MONSPAWN_ACK>().iSpawnID);
        new CS_DEFEND_REQ { m_lTargetID = Core, m_iDamage = 1000 }.Send(defender);
        defender.Drain();
        Assert.Equal("Red 0 0/0, Blue 0 0/1", Standings());
        Assert.Equal(
            [0, 7],
            InService(() => PlunderFighters.Of(Service.Db, 1).ConvertAll(fighter => fighter.BattlePoints))
        );
    }

    [Fact]
    public void A_plunder_evening_is_settled_once_and_points_buy_whole_keys_only_outside_its_hours()
    {
        var idle = Enlist("Cy", "Red");
        AdvanceTo(21, 50);
        var attacker = Join(ada, Blue);
        SpawnCore(attacker);
        Hit(attacker, ada.Id, Core, 1000);
        Service.RunInTransaction(() => PlunderFighters.AddPlunderPoints(Service.Db, ada.Id, 5));
        Service.RunInTransaction(() => PlunderFighters.AddPlunderPoints(Service.Db, bo.Id, 20));
        Assert.Equal(-1, Exchange(bo));

        Service.Advance(TimeSpan.FromHours(5));
        Assert.Equal("Red 340 1/0, Blue 200 0/1", Standings());
        Assert.Equal(["rank 20", "first 50", "spoils 20"], Mails(ada));
        Assert.Equal(["first 50"], Mails(idle));
        Assert.Empty(Mails(bo));
        Assert.Equal([300], InService(() => Service.Db.QueryColumn<int>($"SELECT points FROM war_score")));
        using var line = ada.Player.Enter(login => login.eType = GROUP_TYPE.CHAT_CHANNEL);
        Assert.Equal(
            [CS_PROTOCOL.CS_PLUNDERRESULT_ACK, CS_PROTOCOL.CS_PLUNDERREWARD_ACK],
            line.Drain().Where(id => id is CS_PROTOCOL.CS_PLUNDERRESULT_ACK or CS_PROTOCOL.CS_PLUNDERREWARD_ACK)
        );

        long keys = Held(ada, mysterybox_key);
        Assert.Equal([0, -1], new[] { Exchange(ada), Exchange(ada) });
        Assert.Equal(
            (2, 5),
            (Held(ada, mysterybox_key) - keys, InService(() => PlunderFighters.PlunderPointsOf(Service.Db, ada.Id)))
        );
    }

    [Theory]
    [InlineData(3)]
    [InlineData(90)]
    public void The_plunder_before_an_absence_is_paid_when_the_player_returns(int daysAway)
    {
        AdvanceTo(21, 50);
        var attacker = Join(ada, Blue);
        SpawnCore(attacker);
        Hit(attacker, ada.Id, Core, 1000);

        Service.Advance(TimeSpan.FromDays(daysAway));

        Assert.Contains("rank 20", Mails(ada));
        Assert.Contains("spoils 20", Mails(ada));
    }

    [Fact]
    public void The_last_master_league_guild_is_relegated_at_its_third_mark_even_while_offline()
    {
        var (cy, di) = (Enlist("Cy", "Green"), Enlist("Di", "Gold"));
        InService(() => Service.Db.Execute($"UPDATE guild SET team = 100 WHERE id IN ({cy.Guild}, {di.Guild})"));
        Service.Advance(TimeSpan.FromDays(1));
        Service.Advance(TimeSpan.FromDays(1));
        Assert.Equal("Green 100 0, Gold 100 2, Red 0 0, Blue 1 0", Teams());

        Service.Advance(TimeSpan.FromDays(1));
        Assert.Equal("Red 100 0, Green 100 0, Blue 1 0, Gold 0 0", Teams());
        Assert.Contains(CS_PROTOCOL.CS_GUILD_ACK, di.Chat.Drain());
        Assert.Equal(2, ada.Player.Call(kq_plunder_daily_rank, "01", ada.Id, 1)["table0"]!.Count);
        Assert.Equal(4, ada.Player.Call(kq_plunder_daily_rank, "01", 0, 1)["table0"]!.Count);

        string Teams() =>
            InService(() =>
                string.Join(
                    ", ",
                    Leagues.Standings(Service.Db, 1).Select(one => $"{one.Name} {one.Team} {one.DemotionMarks}")
                )
            );
    }

    private static void Forge(BareSession room)
    {
        new CS_TERRITORYEND_REQ { lDefender = Core }.Send(room);
        new CS_PLUNDERPOINT_REQ
        {
            iPoint = 9999,
            iBattlePoint = 9999,
            btWin = 1,
        }.Send(room);
    }

    private static void SpawnCore(BareSession room)
    {
        room.Act(
            KQ_NetOBJType.Unit,
            Core,
            new CC_UNIT(new() { m_iHP = 1000, m_lHostID = room.Login.lUserID }) { m_iSpawnID = 101 }
        );
        room.Drain();
    }

    private static void Hit(BareSession room, long by, long target, int damage, bool onHero = false)
    {
        new CS_DEFEND_REQ
        {
            m_btAttackTYPE = Character,
            m_lAttackHost = by,
            m_btTargetTYPE = onHero ? Character : default,
            m_lTargetID = target,
            m_iDamage = damage,
        }.Send(room);
        room.Drain();
    }

    private static void Own(BareSession room, byte action) =>
        new CS_DEFEND_REQ
        {
            m_btAction = action,
            m_btTargetTYPE = Character,
            m_lTargetID = room.Login.lUserID,
            m_iDamage = 1000,
        }.Send(room);

    private static int Change(Warrior who, KQ_API call, params object[] values) =>
        BarePlayer.ResultOf(who.Player.Change(call, ["01", .. values]));

    private static int Exchange(Warrior who) => Change(who, kq_plunderpoint_exchange, who.Id);

    private int Start(Warrior who, bool attacks) =>
        Change(who, kq_guild_plunder_start, who.Player.Name, who.Id, who.Hero, Today, 0, attacks ? 1 : 0);

    private void Finish(Warrior who) =>
        Assert.Equal(
            0,
            Change(
                who,
                kq_guild_plunder_result,
                who.Player.Name,
                who.Id,
                who.Hero,
                Today,
                Blue,
                1,
                1,
                9999,
                0,
                9999,
                9999
            )
        );

    private CS_PLUNDER_ACK Ask(Warrior who, int side, int? stage = null)
    {
        who.Chat.Drain();
        new CS_PLUNDER_REQ { iMapID = stage ?? Today, iGuildNo = side }.Send(who.Chat);
        return who.Chat.Next<CS_PLUNDER_ACK>();
    }

    private BareSession Enter(Warrior who, int room)
    {
        // Every stage loads the hero's buffs when it opens.
        who.Player.Call(kq_load_buffs, "01", who.Id, who.Hero);
        return who.Player.Enter(login => (login.nMapID, login.nGroupID) = (Today, room));
    }

    private BareSession Join(Warrior who, int side)
    {
        int group = Ask(who, side).nGroup;
        Assert.Equal(
            0,
            Start(who, attacks: side != InService(() => Leagues.StandingOf(Guild.FindByMember(Service, who.Id))!.Side))
        );
        var room = Enter(who, group);
        new CS_OBJACT_LIST_REQ().Send(room);
        Own(room, KQ_DefendAction.SetHP);
        room.Drain();
        return room;
    }

    private Warrior Enlist(string name, string guild)
    {
        var player = LogInWithHero(name, level: 30);
        long hero = player.Hero;
        int number = InService(() => Guilds.JoinOrCreate(Service, player.Account, guild).Id);
        return new(player, hero, number, TalkToGuild(player, number));
    }

    private static Warrior Return(Warrior who) => who with { Chat = TalkToGuild(who.Player, who.Guild) };

    private static BareSession TalkToGuild(BarePlayer player, int guild) =>
        player.Enter(login => (login.eType, login.nGroupID) = (GROUP_TYPE.CHAT_GUILD, guild));

    private long Held(Warrior who, KQ_ResourceType type) => AmountOf(who.Id, type);

    private long Halcons(Warrior who) =>
        Enumerable.Range(0, (int)KQ_ElementType.Count).Sum(element => Held(who, fire_halcon + element));

    private List<string> Mails(Warrior who) =>
        InService(() =>
            Mailbox
                .GetMails(Service, who.Id)
                .FindAll(mail => mail.Heading.Contains("plunder"))
                .ConvertAll(mail => $"{mail.Heading.Split('_')[^1]} {mail.Count}")
        );

    private string Standings() =>
        InService(() =>
            string.Join(
                ", ",
                Leagues
                    .Standings(Service.Db, 1)
                    .Select(one => $"{one.Name} {one.Points} {one.CoresTaken}/{one.CoresLost}")
            )
        );

    private sealed record Warrior(BarePlayer Player, long Hero, int Guild, BareSession Chat)
    {
        public long Id => Player.Account;
    }
}

public class ResidentPlunderTests() : RunningService(new ServiceSetup { Timetable = true, Residents = true })
{
    [Fact]
    public void Resident_guilds_take_cores_every_hour_but_none_that_a_player_is_guarding()
    {
        var player = LogInWithHero("Ada", level: 30);
        long hero = player.Hero;
        var own = InService(() => Leagues.StandingOf(Guilds.JoinOrCreate(Service, player.Account, "Iron Crown"))!);
        Assert.Equal([0, 0, 1, 2, 100, 100, 100, 100], Standings().Select(one => one.Team).Order());

        Service.Advance(new TimeOnly(18, 30) - TimeOnly.FromDateTime(Service.Now));
        int stage = InService(() =>
            PlunderCalls.TryGrantPlace(Service, player.Account, own.Side) ? PlunderDays.StageOfToday(Service) : 0
        );
        player.Call(kq_guild_plunder_start, "01", player.Name, player.Account, hero, stage, 0, 0);
        using var room = player.Enter(login => login.nMapID = stage);
        for (int hour = 0; hour < 3; hour++)
            Service.Advance(TimeSpan.FromHours(1));

        var masters = Standings().FindAll(one => one.League == KQ_GuildLeague.Master);
        Assert.Equal(0, masters.Single(one => one.Guild == own.Guild).CoresLost);
        Assert.Equal(masters.Sum(one => one.CoresLost), masters.Sum(one => one.CoresTaken));
        Assert.InRange(masters.Sum(one => one.CoresTaken), 6, 9);
        Assert.InRange(Standings().Sum(one => one.CoresTaken) - masters.Sum(one => one.CoresTaken), 6, 9);
    }

    private List<PlunderStanding> Standings() => InService(() => Leagues.Standings(Service.Db, 1));
}
