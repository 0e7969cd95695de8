using Orvane.Game;
using Orvane.Peer;

namespace Orvane.Service.Tests;

public class BattlefieldTests : RunningService
{
    private const int Easy = StageIds.Battlefield;
    private const int BossRow = 301;
    private const long Boss = 10301;

    public BattlefieldTests()
        : base(new ServiceSetup { Timetable = true }) => Service.FaultInjection.TrustsReportedHealth = true;

    [Fact]
    public void Each_battlefield_status_is_sent_once_and_a_clock_jump_ends_the_running_round()
    {
        var (ada, bo) = (LogIn("Ada"), LogIn("Bo"));
        BareSession[] sessions = [ada.Enter(Chat), ada.Enter(), bo.Enter(Chat)];
        AdvanceTo(11, 0);
        AdvanceTo(11, 59);
        AdvanceTo(13, 10);
        AdvanceTo(17, 10);

        Array.ForEach(sessions, session => session.Drain());
        const string changes =
            "ready 300, start 3000, addition 300, reward 180, normal 0, start 2700, normal 0, start 2700";
        Assert.Equal(
            ["", $"normal 0, {changes}", changes],
            sessions.Select(session =>
                string.Join(
                    ", ",
                    session.BattlefieldStatuses.Select(status =>
                        $"{(KQ_BattleStatusType)status.btStatus} {status.iSecond}"
                    )
                )
            )
        );

        static void Chat(CS_LOGIN_REQ login) => login.eType = GROUP_TYPE.CHAT_CHANNEL;
    }

    [Fact]
    public void A_battlefield_checks_its_hours_the_required_stage_and_four_players_per_team()
    {
        var players = Enumerable.Range(1, 9).Select(number => LogInWithHero($"Hero{number}", level: 23)).ToList();
        AdvanceTo(11, 2);
        Assert.Equal(1, Enter(players[0]).Login.nResult);
        AdvanceTo(11, 5);
        Assert.Equal(1, Enter(LogInWithHero("Novice", level: 5)).Login.nResult);

        var seats = players.Select(player => Enter(player).Login).ToList();
        Assert.Equal([4, 4, 1], seats.CountBy(seat => (seat.nGroupID, seat.btTeam)).Select(side => side.Value));
        AdvanceTo(11, 55);
        Assert.Equal((0, 1), (Enter(players[0], returns: true).Login.nResult, Enter(players[1]).Login.nResult));
        AdvanceTo(11, 58);
        Assert.Equal(2, Enter(players[0], returns: true).Login.nResult);
    }

    [Fact]
    public void An_invited_player_joins_the_team_of_the_host_while_it_has_a_place()
    {
        AdvanceTo(11, 10);
        var host = Enter(LogInWithHero("Host", level: 23));
        var guests = Enumerable.Range(1, 4).Select(number => LogInWithHero($"Guest{number}", level: 23)).ToList();
        var sides = guests.Select(guest =>
        {
            using var town = guest.Enter();
            new CS_FRIENDINVITE_REQ { lTargetID = guest.Account }.Send(host);
            town.Next<CS_FRIENDINVITE_ACK>();
            return Enter(guest).Login.btTeam == host.Login.btTeam;
        });
        Assert.Equal([true, true, true, false], sides);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_player_who_returns_after_minutes_finds_the_boss_unchanged_in_an_empty_room(bool foughtAlone)
    {
        AdvanceTo(11, 10);
        var player = LogInWithHero("Ada", level: 23);
        var session = Enter(player);
        Raise(session);
        Hit(session, 100);
        var other = foughtAlone ? null : Play("Bo");
        session.Dispose();
        if (other != null)
        {
            other.Next<CS_LEAVE_ACK>();
            new CS_LEAVE_REQ().Send(other);
            other.AwaitClose();
        }

        Service.Advance(TimeSpan.FromMinutes(5));

        var again = Enter(player, returns: true);
        new CS_OBJACT_LIST_REQ().Send(again);
        Assert.Contains(again.Next<CS_DEFENDLIST_ACK>().lstDefend, state =>
            state is { m_btTargetTYPE: 0, m_iDamage: 900 }
        );
        Assert.Equal(900, ((CC_UNIT)again.NextActions().Single().Record).m_vDATA.m_iHP);
    }

    [Fact]
    public void Clients_are_asked_one_after_another_to_spawn_a_boss_until_one_does()
    {
        AdvanceTo(11, 10);
        var (ada, bo) = (Play("Ada"), Play("Bo"));
        Assert.Equal((1, 0), (Spawns(ada), Spawns(bo)));
        Service.Advance(TimeSpan.FromSeconds(5));
        Assert.Equal((0, 1), (Spawns(ada), Spawns(bo)));
        new CS_LEAVE_REQ().Send(bo);
        bo.AwaitClose();
        Assert.Equal(1, Spawns(ada));
        Raise(ada);
        Service.Advance(TimeSpan.FromSeconds(5));
        Assert.Equal(0, Spawns(ada));
    }

    [Fact]
    public void A_boss_pays_the_winning_team_once_and_new_ones_spawn_until_the_extra_time()
    {
        AdvanceTo(11, 47);
        var (red, blue, idler) = (Play("Ada"), Play("Bo"), Play("Cy"));
        Assert.Equal([1, 0, 0], ((BareSession[])[red, blue, idler]).Select(Spawns));

        Raise(red);
        Hit(blue, -600);
        Hit(red, 1600);
        Hit(blue, -5000);
        Assert.Equal([1, 0, 0], ((BareSession[])[red, blue, idler]).Select(Wins));

        Service.Advance(TimeSpan.FromSeconds(60));
        Assert.Equal(1, Spawns(red));
        Raise(red);
        Hit(red, 100);
        Hit(blue, -1100);
        AdvanceTo(11, 49);
        Assert.Equal((1, 1, 1), (Spawns(red), Wins(red), Wins(blue)));

        Raise(red);
        Service.Advance(TimeSpan.FromSeconds(10));
        Hit(red, 1000);
        AdvanceTo(11, 54);
        Assert.Equal(0, Spawns(red));

        // A boss that a client invents after the last spawn brings no win.
        int wins = Wins(red);
        Raise(red);
        Hit(red, 1000);
        Assert.Equal(wins, Wins(red));
    }

    [Theory]
    [InlineData(-300, 40)]
    [InlineData(0, 0)]
    public void A_clock_jump_past_the_end_settles_the_current_boss_and_closes_the_old_room(int lead, int fame)
    {
        AdvanceTo(11, 10);
        var (red, blue) = (Play("Ada"), Play("Bo"));
        Raise(red);
        Hit(red, 200);
        Hit(blue, lead - 200);
        AdvanceTo(15, 10);

        blue.AwaitClose();
        Assert.Equal(1, Spawns(Play("Cy")));
        Assert.Equal(
            [0, fame],
            ((BareSession[])[red, blue]).Select(player =>
                InService(() =>
                    (int)
                        Mailbox
                            .GetMails(Service, player.Login.lUserID)
                            .Where(mail => mail is { Resource: KQ_ResourceType.fame, Count: 40 or 80 })
                            .Sum(mail => mail.Count)
                )
            )
        );
    }

    [Theory]
    [InlineData("no yes", "no", false)]
    [InlineData("no yes", "", false)]
    [InlineData("yes no", "", true)]
    public void Kick_votes_count_only_first_votes_treat_silence_as_yes_and_need_a_majority(
        string first,
        string second,
        bool expels
    )
    {
        AdvanceTo(11, 10);
        var all = Enumerable.Range(1, 5).Select(number => Play($"Hero{number}")).ToList();
        var (ada, foe, bo, idler) = (all[0], all[1], all[2], all[4]);
        Assert.Equal(1, Propose(ada, idler));
        Service.Advance(TimeSpan.FromSeconds(60));
        Raise(ada);
        Hit(bo, 10);
        Assert.Equal(
            [1, 1, 1, 0, 1],
            (int[])[Propose(foe, idler), Propose(ada, bo), Propose(ada, ada), Propose(ada, idler), Propose(bo, ada)]
        );

        foreach (var (voter, ballots) in new[] { (idler, "no"), (foe, "no"), (ada, first), (bo, second) })
        {
            foreach (string ballot in ballots.Split(' ', StringSplitOptions.RemoveEmptyEntries))
                new CS_KICKVOTE_REQ { bAgree = ballot == "yes" }.Send(voter);
            if (voter != bo)
                voter.Drain();
        }

        if (second == "")
            Service.Advance(TimeSpan.FromSeconds(10));
        Assert.Equal((expels, expels), (ada.Next<CS_KICKVOTE_ACK>().bAgree, idler.Next<CS_KICKVOTE_ACK>().bAgree));
        Assert.DoesNotContain(CS_PROTOCOL.CS_KICKVOTE_ACK, foe.Drain());
    }

    private static BareSession Enter(BarePlayer player, bool returns = false) =>
        player.Enter(login => (login.nMapID, login.nGroupID, login.bGameStarted) = (Easy, returns ? 1 : 0, returns));

    private static int Spawns(BareSession player)
    {
        new CS_OBJACT_LIST_REQ().Send(player);
        return player.Drain().Count(id => id == CS_PROTOCOL.CS_MONSPAWN_ACK);
    }

    private static void Raise(BareSession driver)
    {
        driver.Act(
            KQ_NetOBJType.Unit,
            Boss,
            new CC_UNIT(new() { m_iHP = 1000, m_lHostID = driver.Login.lUserID }) { m_iSpawnID = BossRow }
        );
        driver.Drain();
    }

    private static void Hit(BareSession attacker, int damage)
    {
        new CS_DEFEND_REQ
        {
            m_btAttackTYPE = 2,
            m_lAttackHost = attacker.Login.lUserID,
            m_lTargetID = Boss,
            m_iDamage = damage,
        }.Send(attacker);
        attacker.Drain();
    }

    private static int Wins(BareSession player)
    {
        player.Drain();
        new CS_MONITEMDROP_REQ { iSpawnID = BossRow, lstUserID = [player.Login.lUserID] }.Send(player);
        return player.Next<CS_MONITEMDROP_ACK>().lstType.Count(type => type == (int)KQ_ResourceType.fame);
    }

    private static int Propose(BareSession player, BareSession target)
    {
        player.Drain();
        new CS_KICKVOTESTART_REQ { lTargetID = target.Login.lUserID }.Send(player);
        return player.Next<CS_KICKVOTESTART_ACK>().btResult;
    }

    private BareSession Play(string name) => Enter(LogInWithHero(name, level: 23));
}
