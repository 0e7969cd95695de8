using Orvane.Game;
using Orvane.Peer;
using static Orvane.Wire.KQ_API;
using static Orvane.Wire.KQ_JSONCtrl;

namespace Orvane.Service.Tests;

public sealed class MissionCallTests : RunningService
{
    private readonly Caller caller;

    public MissionCallTests() => caller = new Caller(Service, "Ada");

    private long Today => Service.Now.Date.Ticks;

    [Theory]
    [InlineData(101, 999999)]
    [InlineData(106, 102)]
    [InlineData(201, 102)]
    [InlineData(2002, 2001)]
    [InlineData(102003, 10001)]
    [InlineData(999990, 10001)]
    public void A_mission_whose_id_and_guid_do_not_match_is_refused(long guid, int id) =>
        Assert.Equal(ResultCode.Refused, ResultOf(Update(new(guid, id, true, false, 0, 9))));

    [Fact]
    public void A_mission_pays_once_per_period_whatever_the_client_sends()
    {
        var kills = new StoredMission(102, 102, true, false, Today, 99);
        Assert.False(Send(kills).Complete);
        Assert.Equal(-1, Claim(102));
        Assert.Equal(kills with { Progress = 100 }, Send(kills with { Progress = 500 }));
        Assert.Equal([-1, 0, -1], [Claim(102, element: 1), Claim(102), Claim(102)]);

        var paid = kills with { Progress = 100, Rewarded = true };
        Assert.Equal(paid, Send(kills with { Progress = 100 }));
        Assert.Equal(paid, Send(new(102, 103, true, false, Today + TimeSpan.TicksPerDay, 5)));
        Update(kills with { Guid = 103, Progress = 100 });
        Assert.Equal(ResultCode.Refused, ResultOf(caller.Send(kq_commit_update_mission)));

        Service.Advance(TimeSpan.FromDays(1));
        Assert.Equal(new(102, 103, true, false, Today, 5), Send(new(102, 103, true, false, Today, 5)));
    }

    [Fact]
    public void Completed_but_unclaimed_missions_are_mailed_when_their_time_is_up()
    {
        Hold(
            new(101, 104, true, false, Today, 9),
            new(102, 111, true, false, Today, 9),
            new(103, 102, true, true, Today, 100),
            new(104, 103, false, false, Today, 0)
        );
        Service.Advance(TimeSpan.FromDays(1));
        foreach (int place in (int[])[1, 2, 3, 4, 1, 2])
            Send(new(100 + place, 112 + place, false, false, Today, 0));

        var mails = InService(() => Mailbox.GetMails(Service, caller.Account))
            .Where(mail => mail.Heading == "text_key_mail_mission");
        Assert.Equal(
            [(KQ_ResourceType.hp_potion, 5, 0), (KQ_ResourceType.item, 1, 201006)],
            mails.Select(mail => (mail.Resource, mail.Count, mail.ShopId))
        );
    }

    [Fact]
    public void A_late_claim_is_not_mailed_again_and_a_mailed_reward_cannot_be_claimed()
    {
        Hold(new(101, 104, true, false, Today, 9), new(102, 111, true, false, Today, 9));
        Service.Advance(TimeSpan.FromDays(3));
        Assert.Equal(0, Claim(101));
        foreach (int place in (int[])[1, 2])
            Send(new(100 + place, 112 + place, false, false, Today, 0));

        Assert.Equal([-1, -1], [Claim(101), Claim(102)]);
        Assert.Single(InService(() => Mailbox.GetMails(Service, caller.Account)), mail =>
            mail.Heading == "text_key_mail_mission"
        );
    }

    [Fact]
    public void Claiming_a_mission_needs_its_previous_mission_class_and_level()
    {
        Send(new(2002, 2002, true, false, 0, 1000));
        Send(new(1101, 1101, true, false, 0, 30));
        Send(new(1009, 1009, true, true, 0, 30));
        Send(new(1010, 1010, true, false, 0, 35));
        Assert.Equal([-1, -1, -1, -1], [Claim(2002), Claim(1101), Claim(1009), Claim(1010)]);
    }

    [Fact]
    public void Every_kind_of_mission_reward_can_be_paid()
    {
        var kinds = Service.RunInTransaction(() =>
            KQ_GlobalChartMGR
                .a_inst.GetRows<KQ_MissionData>(KQ_ChartType.Mission)
                .Where(row => row.a_eMissionType == KQ_MissionType.challenge && row.a_iStageID == 0)
                .DistinctBy(row => (row.a_eRewardType, row.a_iRewardGroupID))
                .ToList()
        );
        Assert.Equal((int)KQ_MissionRewardType.count, kinds.DistinctBy(row => row.a_eRewardType).Count());
        foreach (var row in kinds)
        {
            Hold(
                new(row.a_iLinkMission, row.a_iLinkMission, true, true, 0, 0),
                new(row.a_iID, row.a_iID, true, false, 0, 0)
            );
            bool isBundle = row.a_eRewardType == KQ_MissionRewardType.UpgradeStone_bundle;
            long ice = caller.Arrange((_, ledger) => ledger.AmountOf(KQ_ResourceType.ice_halcon));
            Assert.Equal(-1, Claim(row.a_iID, element: isBundle ? 255 : 2));

            var reply = caller.Send(
                kq_mission_getreward,
                new { lSerialNo = row.a_iID, btElementIndex = isBundle ? 2 : 255 }
            );

            bool isGear = row.a_eRewardType == KQ_MissionRewardType.item;
            Assert.Equal(
                (
                    isGear ? 0 : 1,
                    isGear ? row.a_iRewardValue : 0,
                    row.a_eRewardType == KQ_MissionRewardType.halcon_random ? 1 : 0
                ),
                (reply.Rows("table1").Count, reply.Rows("table3").Count, reply.Rows("table4").Count)
            );
            if (isBundle)
            {
                Assert.Equal(
                    ice + row.a_iRewardValue,
                    caller.Arrange((_, ledger) => ledger.AmountOf(KQ_ResourceType.ice_halcon))
                );
            }
        }
    }

    [Fact]
    public void The_daily_check_in_advances_one_day_at_a_time_and_restarts_after_its_last()
    {
        Hold(
            new(50001, 50001, true, true, 1, 0),
            new(50026, 50026, true, true, 1, 0),
            new(50027, 50027, true, false, 1, 0)
        );
        var (last, first) = (
            new StoredMission(50028, 50028, true, false, 1, 0),
            new StoredMission(50001, 50001, true, false, 1, 0)
        );
        Assert.False(Send(last).Complete);
        Assert.Equal(0, Claim(50027));
        Assert.False(Send(last).Complete);

        Service.Advance(TimeSpan.FromDays(1));
        Assert.True(Send(last).Complete);
        Assert.Equal(0, Claim(50028));
        Assert.True(Send(first).Rewarded);

        Service.Advance(TimeSpan.FromDays(1));
        Assert.Equal(first with { Created = Today }, Send(first));
        Assert.Equal(last with { Complete = false, Created = 0 }, Send(last));
    }

    [Fact]
    public void An_exploration_mission_restarts_with_only_the_surplus_progress()
    {
        Assert.Equal(0, Send(new(102000, 10001, true, false, 0, 4)).Progress);
        for (int run = 0; run < 4; run++)
        {
            caller.Arrange(
                (hero, ledger) =>
                    StageRun.StartWithoutCharging(hero, StageRun.FindStageData(10200)!).End(ledger, KQ_StageResult.Good)
            );
        }
        Send(new(102000, 10001, true, false, 0, 4));
        Assert.Equal(0, Claim(102000));
        var drawn = Held(102000);
        Assert.Equal(drawn with { Complete = false, Rewarded = false, Progress = 1 }, drawn);
        Assert.Equal(drawn, Send(drawn with { Complete = true }));
        Assert.Equal(-1, Claim(102000));
    }

    [Fact]
    public void Claiming_a_mission_advances_the_missions_that_depend_on_it()
    {
        Hold(
            new(101, 101, false, false, Today, 3),
            new(102, 102, true, false, Today, 100),
            new(202, 202, false, false, Today, 5),
            new(2001, 2001, true, false, 0, 1230),
            new(2002, 2002, false, false, 0, 0)
        );
        Assert.Equal([0, 0, 0], [Claim(102), Claim(101), Claim(2001)]);
        Assert.Equal(4, Held(101).Progress);
        Assert.Equal(7, Held(202).Progress);
        Assert.Equal(1230, Held(2002).Progress);
        Assert.True(Held(2002).Complete);
    }

    [Fact]
    public void Linked_streak_missions_pass_on_no_more_than_the_longest_streak()
    {
        caller.Arrange(
            (hero, _) =>
                ArenaStandings.Save(Service.Db, ArenaStandings.GetStanding(Service.Db, hero) with { Streak = 3 })
        );
        Hold(
            new(2111, 2111, true, false, 0, 9),
            new(2112, 2112, false, false, 0, 0),
            new(2113, 2113, false, false, 0, 0)
        );
        Assert.Equal([0, 0], [Claim(2111), Claim(2112)]);
        Assert.Equal((3, false), (Held(2113).Progress, Held(2113).Complete));
    }

    private static int ResultOf(JsonNode reply) => GetINT(reply["table0"]![0], "Result");

    [Fact]
    public void A_tutorials_stage_is_free_until_one_run_of_it_has_ended()
    {
        long Points() => caller.Arrange((_, ledger) => ledger.AmountOf(KQ_ResourceType.adv_point));
        int Lessons() => GetINT(caller.Send(kq_load_acc)["table0"]![0], "Lessons");
        void Start() =>
            Assert.Equal(
                ResultCode.Success,
                ResultOf(caller.Send(kq_stage_start, new { iStageID = 10200, btTutorial = 1 }))
            );
        long before = Points();
        Start();
        Start();
        Assert.Equal((before, 0), (Points(), Lessons()));

        caller.Send(
            kq_stage_result,
            new
            {
                iStageID = 10200,
                btSuccess = 0,
                iRepeatCount = 1,
            }
        );
        Assert.Equal(1 << (int)KQ_TutorialTYPE.Adventure, Lessons());
        Start();
        Assert.Equal(before - 3, Points());
    }

    private int Claim(long guid, int element = 255) =>
        ResultOf(caller.Send(kq_mission_getreward, new { lSerialNo = guid, btElementIndex = element }));

    private void Hold(params StoredMission[] missions) =>
        caller.Arrange((hero, _) => Array.ForEach(missions, one => Missions.Store(hero.Service.Db, hero.Account, one)));

    private StoredMission Held(long guid) =>
        caller.Arrange((hero, _) => Missions.Load(hero.Service.Db, hero.Account).Single(one => one.Guid == guid));

    private JsonNode Update(StoredMission one) =>
        caller.Send(
            kq_mission_update,
            new
            {
                DATA = Caller.Rows(
                    new
                    {
                        v3 = caller.Account,
                        v4 = one.Guid,
                        v5 = one.Id,
                        v6 = one.Complete ? 1 : 0,
                        v7 = one.Rewarded ? 1 : 0,
                        v8 = one.Created,
                        v9 = one.Progress,
                    }
                ),
            }
        );

    private StoredMission Send(StoredMission one)
    {
        Update(one);
        var row = caller.Send(kq_commit_update_mission)["table1"]![0];
        return new(
            GetLONG(row, "GUID"),
            GetINT(row, "Mission ID"),
            GetINT(row, "Complete") == 1,
            GetINT(row, "Rewarded") == 1,
            GetLONG(row, "CreateTick"),
            GetINT(row, "Progress")
        );
    }
}
