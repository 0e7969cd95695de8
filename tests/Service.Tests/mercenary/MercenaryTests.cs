using Orvane.Game;
using Orvane.Peer;
using static Orvane.Game.KQ_MercenaryKindType;
using static Orvane.Peer.BarePlayer;
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

public sealed class MercenaryTests : RunningService
{
    private const int Trial = StageIds.Trial;
    private const long Boss = 10301;

    private readonly BarePlayer ada,
        bo;

    public MercenaryTests()
    {
        ada = LogInWithHero("Ada", level: 20);
        bo = LogInWithHero("Bo", level: 20, slot: 2);
    }

    [Fact]
    public void Mercenary_registration_is_possible_only_in_town_and_lasts_until_the_next_login()
    {
        var town = Enter(bo, 0);
        Assert.Equal([0, 7, 7, 3], ((byte[])[4, 7, 255, 3]).Select(scope => Register(town, scope)));
        Assert.Equal(3, Register(Enter(bo, Trial), 0));

        town = Enter(bo.LogIn(), 0);
        Assert.Equal(0, Register(town, 1));
        new CS_CHARINFO_REQ { btMercenaryType = 7 }.Send(town);
        Assert.Equal(7, Register(town, 1));
    }

    [Theory]
    [InlineData(true, "", 5, 3)]
    [InlineData(false, "", 0, 0)]
    [InlineData(true, "takes his hero back", 0, 0)]
    [InlineData(true, "comes again on his own", 0, 0)]
    public void Mercenary_points_are_granted_once_and_only_for_boss_hits_while_invited_and_serving(
        bool invited,
        string then,
        int selection,
        int command
    )
    {
        var (host, town) = (Enter(ada, Trial), Enter(bo, 0));
        Register(town, 7);
        if (invited)
            new CS_FRIENDINVITE_REQ { lTargetID = bo.Account }.Send(host);
        host.Drain();
        var hired = Enter(bo, Trial);
        hired.Broadcast(
            new CC_ENTER
            {
                m_lUnitID = bo.Account,
                m_lHostID = ada.Account,
                m_strMercenaryTitle = "text_key_mercenary_command_1",
            }
        );
        var seen = hired.NextBroadcast<CC_ENTER>();
        Assert.Equal((invited ? ada.Account : 0, ""), (seen.m_lHostID, seen.m_strMercenaryTitle));

        host.Act(
            KQ_NetOBJType.Unit,
            Boss,
            new CC_UNIT(new() { m_iHP = 1000, m_lHostID = ada.Account }) { m_iSpawnID = 301 }
        );
        host.Drain();
        if (then == "comes again on his own")
            hired.Broadcast(new CC_ENTER { m_lUnitID = bo.Account });
        else if (then != "")
            hired.Broadcast(new CC_MERCENARYSTATE { lUnitID = bo.Account, bComeBackPlayer = true }, ada.Account);
        for (int hit = 0; hit < 3; hit++)
        {
            new CS_DEFEND_REQ
            {
                m_btAttackTYPE = 2,
                m_lAttackHost = bo.Account,
                m_lTargetID = Boss,
                m_iDamage = 10,
            }.Send(hired);
        }
        hired.Drain();

        Assert.Equal(0, Save(ada, ada.Hero, Selection));
        Assert.Equal([selection, command], new[] { Save(bo, bo.Hero, Selection), Save(ada, ada.Hero, Command) });
        Assert.Equal(
            selection,
            Number(bo.Call(kq_save_mercenary_point, 1, bo.Hero, 0, 500, 1, 0, Trial), 1, "Mercenary Point")
        );
        Assert.Equal([0, 0], new[] { Save(bo, bo.Hero, Selection), Save(ada, ada.Hero, Command) });

        int Save(BarePlayer player, long hero, KQ_MercenaryKindType kind) =>
            Number(Change(player, kq_save_mercenary_point, hero, (int)kind, 500, 1, 0, Trial), 2, "Current Point");
    }

    [Fact]
    public void Mercenaries_with_equal_points_rank_by_time_and_are_paid_weekly_by_rank()
    {
        var cy = LogInWithHero("Cy", level: 20);
        long cyHero = cy.Hero;
        var di = LogInWithHero("Di", level: 20);
        long diHero = di.Hero;
        var town = Enter(bo, 0);
        town.Drain();
        Assert.Empty(town.Titles!.iRank);
        Assert.Empty(ada.Call(kq_load_mercenary_info, 1, ada.Hero, 1).Rows("table1"));
        foreach (
            var (hero, points) in new[]
            {
                (ada.Hero, 5),
                (bo.Hero, 20_000),
                (ada.Hero, 19_995),
                (cyHero, 30),
                (diHero, 10),
            }
        )
        {
            Service.RunInTransaction(() => MercenaryPoints.Add(Hero.FindById(Service, hero)!, Command, points));
        }

        Assert.Equal(
            ["Bo", "Ada", "Cy", "Di"],
            ada.Call(kq_ranking_mercenary, 1, ada.Hero, 1, 0, 0)
                .Rows("table1")
                .Select(row => KQ_JSONCtrl.Get(row, "strNickName", ""))
        );
        Assert.Empty(ada.Call(kq_ranking_mercenary, 1, ada.Hero, 1, 1, 0).Rows("table1"));
        Assert.Equal(75, Number(cy.Call(kq_load_mercenary_info, 1, cyHero, 1), 0, "fWeekPercent"));

        Service.Advance(TimeSpan.FromDays(7));
        town.Drain();
        Assert.Equal(
            [(3, 1, 1), (3, 3, 1)],
            town.Titles!.btClass.Zip(town.Titles.btType, town.Titles.iRank)
                .Select(title => ((int)title.First, (int)title.Second, title.Third))
        );
        var third = Enter(cy, 0);
        third.Drain();
        Assert.Equal([1], third.Titles!.btType);
        Assert.Equal(0, Number(ada.Call(kq_load_mercenary_info, 1, ada.Hero, 1), 0, "iWeekRank"));

        Service.Advance(TimeSpan.FromDays(7));
        third.Drain();
        Assert.Empty(third.Titles.btType);
        Assert.Equal(
            [500, 300, 200, 10_000],
            ((BarePlayer[])[bo, ada, cy, di]).Select(player =>
                InService(() =>
                    Mailbox.GetMails(Service, player.Account).Single(mail => mail.Heading.Contains("mercenary")).Count
                )
            )
        );
    }

    [Theory]
    [InlineData(9000, 12, 5000)]
    [InlineData(9000, 8, 1000)]
    [InlineData(400, 10, 400)]
    [InlineData(-5, -1, 0)]
    public void A_minigame_score_cannot_rise_faster_than_it_can_be_played(int score, float seconds, int kept)
    {
        Service.Advance(TimeSpan.FromSeconds(10));
        Change(ada, kq_save_mini_game, ada.Hero, 1000, 10f);

        Assert.Equal(kept, Number(Change(ada, kq_save_mini_game, ada.Hero, score, seconds), 1, "Score"));
    }

    [Fact]
    public void Only_real_elapsed_time_counts_as_minigame_training()
    {
        Change(ada, kq_save_mini_game, ada.Hero, 1000, 10f);
        Assert.Equal(ResultCode.Refused, ResultOf(Change(ada, kq_mini_game_clear, ada.Hero, 1, 20_000, 1000f)));
        Service.Advance(TimeSpan.FromSeconds(10));
        Assert.Equal(ResultCode.Success, ResultOf(Change(ada, kq_mini_game_clear, ada.Hero, 1, 20_000, 20f)));
    }

    [Fact]
    public void A_minigame_clear_needs_its_score_pays_by_grade_and_pays_little_after_five_a_day()
    {
        Assert.All([Clear(1, 19_999, 100), Clear(1, 20_000, 9), Clear(2, 20_000, 100), Clear(9, 90_000, 100)], reply =>
            Assert.Equal(ResultCode.Refused, ResultOf(reply))
        );

        Assert.Equal([2500, 2500, 2500, 5000, 5000, 200], Enumerable.Range(0, 6).Select(_ => LargestCard()));
        Service.Advance(TimeSpan.FromDays(1));
        Assert.Equal(5000, LargestCard());

        JsonNode Clear(int grade, int score, float seconds)
        {
            Service.Advance(TimeSpan.FromSeconds(100));
            return Change(ada, kq_mini_game_clear, ada.Hero, grade, score, seconds);
        }

        int LargestCard()
        {
            var reply = Clear(3, 70_000, 100);
            var cards = reply.Rows("table3");
            Assert.Equal(
                (5, 1, 0),
                (cards.Count, cards.Count(card => KQ_JSONCtrl.GetINT(card, "Fake") == 0), Number(reply, 1, "Score"))
            );
            return cards.Max(card => KQ_JSONCtrl.GetINT(card, "Count"));
        }
    }

    private static int Number(JsonNode reply, int table, string column) =>
        (int)KQ_JSONCtrl.GetFLOAT(reply.Rows($"table{table}")[0], column);

    private static BareSession Enter(BarePlayer player, int map) => player.Enter(login => login.nMapID = map);

    private static int Register(BareSession session, byte scope)
    {
        new CS_MERCENARY_REQ { btType = scope }.Send(session);
        return session.Next<CS_MERCENARY_ACK>().btType;
    }

    private static JsonNode Change(BarePlayer player, KQ_API call, params object?[] values) =>
        player.Change(call, ["01", .. values]);
}
