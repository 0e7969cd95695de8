using Orvane.Game;
using Orvane.Peer;
using static Orvane.Game.KQ_ResourceType;
using static Orvane.Peer.BarePlayer;
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

public sealed class DungeonTests : RunningService
{
    private const int Raid = StageIds.Raid;

    private readonly BarePlayer player;

    public DungeonTests() => player = LogInWithHero("Ada", level: 20);

    [Theory]
    [InlineData(10100, 1, item, -1)]
    [InlineData(3010101, 1, item, -1)]
    [InlineData(StageIds.DailyDungeon, 11, item, -1)]
    [InlineData(StageIds.DailyDungeon, 0, item, -1)]
    [InlineData(StageIds.DailyDungeon, 2, odin, -50)]
    [InlineData(4000002, 1, item, -1)]
    [InlineData(StageIds.TowerFloor, 1, kaya_key, -30)]
    [InlineData(Raid, 103004, item, -1)]
    [InlineData(Raid + 1, 103001, item, -1)]
    [InlineData(Raid, 103000, raid_key, -30)]
    public void A_refused_dungeon_start_costs_nothing_and_leaves_no_reward(
        int stage,
        int rate,
        KQ_ResourceType lacking,
        int code
    )
    {
        if (lacking != item)
            InService(() => Books().TryCharge(lacking, Books().AmountOf(lacking)));
        string before = Holdings();

        Assert.Equal(code, ResultOf(Start(stage, rate)));
        Assert.Equal(ResultCode.Success, ResultOf(Finish(stage)));
        Assert.Equal(before, Holdings());
    }

    [Fact]
    public void A_run_pays_the_reward_shown_at_its_start_once_and_only_after_a_success()
    {
        Assert.Equal(
            ResultCode.Refused,
            ResultOf(player.Change(kq_bot_rivival, "01", player.Name, player.Account, 0L))
        );
        Start(Raid, 103100);
        Assert.Empty(Finish(Raid, success: 0).Rows("table3"));
        var shown = Assert.Single(Start(Raid, 103100).Rows("table2"));

        var paid = Assert.Single(Finish(Raid).Rows("table3"));

        Assert.All((string[])["Item ID", "Grade"], key =>
            Assert.Equal(KQ_JSONCtrl.GetINT(shown, key), KQ_JSONCtrl.GetINT(paid, key))
        );
        Assert.Empty(Finish(Raid).Rows("table3"));
    }

    [Fact]
    public void A_hard_raid_and_uncollected_drops_survive_restarts_and_pay_once()
    {
        const int hard = Raid + 3;
        InService(() =>
        {
            var raider = Hero.FindById(Service, player.Hero)!;
            StageRun.StartWithoutCharging(raider, StageRun.FindStageData(hard - 1)!);
            StageRun.Find(raider, hard - 1)!.End(Books(), KQ_StageResult.Perfect);
            return DropStore.Add(Service, player.Account, StageRun.FindStageData(StageIds.Trial)!, ancient_token, 7);
        });
        Assert.Equal(2, Start(hard, 103003).Rows("table2").Count());

        foreach (var (pieces, collection) in ((int, int)[])[(2, 0), (0, 1)])
        {
            Service.Restart();
            Assert.Equal(pieces, Finish(hard).Rows("table3").Count());
            var session = player.LogIn().Enter(login => login.nMapID = 0);
            new CS_TAKEITEM_REQ { bOdin = true, btStageType = (byte)KQ_StageType.subjugate }.Send(session);
            Assert.Equal(collection, session.Next<CS_TAKEITEM_ACK>().btResult);
        }

        Service.Advance(TimeSpan.FromHours(2));
        var mails = InService(() => Mailbox.GetMails(Service, player.Account));
        Assert.Equal(7, InService(() => Books().AmountOf(ancient_token)));
        Assert.Single(mails, mail => mail.Resource == (KQ_ResourceType)603);
        Assert.DoesNotContain(mails, mail => mail.Resource == ancient_token);
    }

    [Fact]
    public void The_dungeon_tutorial_is_free_until_completed_and_a_raid_buff_needs_a_raid()
    {
        string before = Holdings();
        Start(StageIds.DailyDungeon, 1, tutorial: 1);
        Start(StageIds.DailyDungeon, 1, tutorial: 1);
        Assert.Equal(before, Holdings());
        Finish(StageIds.DailyDungeon, success: 0);
        Assert.Equal(ResultCode.Success, ResultOf(Start(StageIds.DailyDungeon, 1, tutorial: 1)));
        Assert.NotEqual(before, Holdings());

        var asked = InService(() =>
        {
            var one = new BuffRequested(Hero.FindById(Service, player.Hero)!, (int)KQ_BuffID.RealTimeRaid1);
            Events.Raise(one);
            return one;
        });
        Assert.Equal((false, true), (asked.IsAllowed, asked.IsSpent));
    }

    [Fact]
    public void A_daily_dungeon_that_was_offered_for_a_key_at_midnight_costs_no_odin()
    {
        int stage = InService(() =>
            KQ_GlobalChartMGR
                .a_inst.GetRows<KQ_StageData>(KQ_ChartType.Stage)
                .First(row =>
                    row is { a_eType: KQ_StageType.daily, a_eDifficulty: KQ_Difficulty.easy }
                    && row.a_iAddRewardID
                        == (int)Hero.FindById(Service, player.Hero)!.Record.GetTodayReward(Service.Now)
                )
                .a_iID
        );
        long before = InService(() => Books().AmountOf(odin));
        Service.Advance(Service.Now.Date.AddDays(1).AddSeconds(2) - Service.Now);
        Assert.Equal((0, before), (ResultOf(Start(stage, 1)), InService(() => Books().AmountOf(odin))));

        Finish(stage, success: 0);
        Service.Advance(TimeSpan.FromSeconds(10));
        Start(stage, 1);
        Assert.True(InService(() => Books().AmountOf(odin)) < before);
    }

    [Fact]
    public void A_trial_pays_even_if_the_clock_has_gone_back()
    {
        var (held, experience) = InService(() =>
            (Books().AmountOf(gold), Hero.FindById(Service, player.Hero)!.Experience)
        );
        player.Change(
            kq_stage_start,
            "01",
            player.Name,
            player.Account,
            player.Hero,
            StageIds.Trial,
            0,
            0,
            0,
            0,
            0,
            0,
            0,
            0
        );
        InService(() => Service.Db.Execute($"UPDATE stage_run SET started = {Service.Now.AddHours(1)}"));

        player.Change(kq_save_stageresource_result, "01", player.Account, player.Hero, experience, held + 500, 0);

        Assert.Equal(held + 500, InService(() => Books().AmountOf(gold)));
    }

    [Fact]
    public void An_invite_room_admits_only_guests_starts_only_for_its_host_and_keeps_lost_places()
    {
        var (guest, stranger) = (LogInWithHero("Bo", level: 20), LogInWithHero("Cy", level: 20));
        var (host, inTown) = (Enter(player, 2), guest.Enter(login => login.nMapID = 0));
        Assert.NotEqual(host.Login.nGroupID, Enter(stranger, 2, host.Login.nGroupID).Login.nGroupID);
        new CS_FRIENDINVITE_REQ { lTargetID = guest.Account }.Send(host);
        var second = Enter(guest, 2, inTown.Next<CS_FRIENDINVITE_ACK>().nGroupID);
        Assert.Equal(
            (host.Login.nGroupID, 1, 0),
            (second.Login.nGroupID, (int)second.Login.btTeam, (int)second.Next<CS_RAIDHOST_ACK>().btSlot)
        );

        new CS_RAIDSTART_REQ().Send(second);
        Assert.Equal(1, second.Next<CS_RAIDSTART_ACK>().btResult);
        new CS_RAIDSTART_REQ().Send(host);
        var grant = second.Next<CS_RAIDSTART_ACK>();
        new CS_RAIDSTART_REQ().Send(host);
        host.Drain();

        Assert.Empty(second.Drain());
        var raider = Enter(guest, grant.nMapID, grant.nGroup);
        Assert.Equal(1, raider.Login.btTeam);

        // The only player who has entered the raid loses the connection for minutes.
        raider.Dispose();
        Service.Advance(TimeSpan.FromMinutes(5));
        var again = guest.Enter(login =>
            (login.nMapID, login.nGroupID, login.bGameStarted) = (grant.nMapID, grant.nGroup, true)
        );
        Assert.Equal((0, 1), (again.Login.nResult, again.Login.btTeam));
    }

    [Fact]
    public void Boss_drops_are_collected_free_once_per_opening_and_never_twice()
    {
        var session = player.Enter(login => login.nMapID = 0);
        long held = InService(() => Books().AmountOf(odin));
        Assert.Equal(1, Take(pays: false));
        Drop();
        Assert.Equal([0, 1], new[] { Take(pays: true), Take(pays: true) });
        Drop();
        Assert.Equal([2, 0], new[] { Take(pays: false), Take(pays: true) });
        Drop();
        Service.Advance(TimeSpan.FromHours(1));
        Assert.True(session.Next<CS_TAKEITEM_ACK>().bUseMail);
        Drop();

        Assert.Equal(0, Take(pays: false));
        Assert.Equal((21, held - 10), InService(() => (Books().AmountOf(ancient_token), Books().AmountOf(odin))));
        Assert.Single(InService(() => Mailbox.GetMails(Service, player.Account)), mail =>
            mail is { Resource: ancient_token, Count: 7 }
        );

        void Drop() =>
            InService(() =>
                DropStore.Add(Service, player.Account, StageRun.FindStageData(StageIds.Trial)!, ancient_token, 7)
            );

        int Take(bool pays)
        {
            new CS_TAKEITEM_REQ { bOdin = pays, btStageType = (byte)KQ_StageType.subjugate }.Send(session);
            return session.Next<CS_TAKEITEM_ACK>().btResult;
        }
    }

    private static BareSession Enter(BarePlayer who, int map, int group = 0) =>
        who.Enter(login => (login.nMapID, login.nGroupID) = (map, group));

    private Ledger Books() => new(Service, player.Account, "test");

    private string Holdings() => InService(() => string.Join(' ', Books().AllResources.Select(row => row.Node)));

    private JsonNode Start(int stage, int rate, int tutorial = 0) =>
        player.Change(kq_pve_stage_start, "01", player.Name, player.Account, player.Hero, stage, 0, rate, tutorial);

    private JsonNode Finish(int stage, int success = 1) =>
        player.Change(kq_pve_stage_result, "01", player.Name, player.Account, player.Hero, stage, success, 0, 0L);
}
