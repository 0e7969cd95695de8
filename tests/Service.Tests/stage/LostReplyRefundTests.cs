using Orvane.Game;
using Orvane.Peer;
using static Orvane.Game.KQ_ResourceType;
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

/// <summary>
/// Tests that players who paid for a run but never received the reply get the price back, and that nobody can profit
/// from it.
/// </summary>
public sealed class LostReplyRefundTests : RunningService
{
    private const int Adventure = 10200,
        OtherAdventure = 10100,
        Raid = StageIds.Raid,
        Tower = StageIds.TowerFloor;

    private readonly Caller caller;

    public LostReplyRefundTests() => caller = new Caller(Service, "Ada");

    public enum Sign
    {
        None,
        Opens,
        Enters,
        TakesAnItem,
        Saves,
    }

    /// <summary>These are the only signs of a started run that any release of the game sends.</summary>
    [Theory]
    [InlineData(Sign.None, false)]
    [InlineData(Sign.Opens, true)]
    [InlineData(Sign.Enters, true)]
    [InlineData(Sign.TakesAnItem, true)]
    [InlineData(Sign.Saves, true)]
    public void A_run_price_is_final_after_the_first_sign_that_the_player_knows_of_the_run(Sign sign, bool isSpent)
    {
        var stage = InService(() => StageRun.FindStageData(Adventure)!);
        int item = caller.Arrange((hero, _) => stage.a_vDropGroup!.PickITEM(hero.Record.a_vClassData)!.a_iID);
        long points = Held(adv_point);
        using var room = sign == Sign.TakesAnItem ? caller.Player.Enter(login => login.nMapID = Adventure) : null;
        Start(kq_stage_start, Adventure);
        if (sign == Sign.Opens)
        {
            caller.Send(kq_load_buffs);
        }
        else if (sign == Sign.Enters)
        {
            caller.Player.Enter(login => login.nMapID = Adventure).Dispose();
        }
        else if (sign == Sign.Saves)
        {
            caller.Send(kq_save_stageresource_result, new { lExp = long.MaxValue, lGold = Held(gold) + 1 });
        }
        else if (room != null)
        {
            new CS_SAVESTAGEITEM_REQ { iItemID = item }.Send(room);
            Assert.NotEqual(0, room.Next<CS_SAVESTAGEITEM_ACK>().lGUID);
        }

        caller.Player.LogIn();
        Assert.Equal(points - (isSpent ? stage.a_lUseAdventurePoint : 0), Held(adv_point));
        Start(kq_stage_start, OtherAdventure);
        Assert.Equal(
            isSpent,
            Held(adv_point) < points - InService(() => StageRun.FindStageData(OtherAdventure)!.a_lUseAdventurePoint)
        );
    }

    /// <summary>
    /// The reply to a start shows the prize, and missions count the start. A player who starts again with another card
    /// must not get a new random prize.
    /// </summary>
    [Fact]
    public void A_refunded_key_gives_neither_a_new_prize_nor_another_mission_count()
    {
        int mission = InService(() =>
        {
            int id = KQ_GlobalChartMGR
                .a_inst.GetRows<KQ_MissionData>(KQ_ChartType.Mission)
                .Where(row =>
                    row.a_vCondition is [var only] && only.a_eConditionType == KQ_MissionConditionType.raid_try
                )
                .MaxBy(row => row.a_iGoal)!
                .a_iID;
            Missions.Store(Service.Db, caller.Account, new StoredMission(id, id, false, false, 0, 0));
            return id;
        });
        int[] cards = InService(() =>
            Catalogue
                .Rows(Service)
                .Where(row =>
                    row.Tab == KQ_ShopTabType.raid && row.Difficulty == StageRun.FindStageData(Raid)!.a_iMission
                )
                .Select(row => row.Draw)
                .ToArray()
        );
        Assert.True(cards.Length > 2);
        HashSet<string> prizes = [],
            ratings = [];
        foreach (int card in cards.Append(cards[0]).Append(cards[0]))
        {
            var pieces = Start(kq_pve_stage_start, Raid, card).Rows("table2");
            ratings.Add(
                string.Join(
                    ' ',
                    Enumerable.Range(0, 3).Select(i => KQ_JSONCtrl.GetString(pieces[0], $"OptionRateID{i}"))
                )
            );
            if (card == cards[0])
                prizes.Add(string.Join(' ', pieces));
            Start(kq_pve_stage_start, Tower);
        }

        Assert.Matches("[1-9]", ratings.First());
        Assert.Equal((1, 1, 1), (prizes.Count, ratings.Count, Counted()));

        // A start on the next day counts again.
        Service.Advance(TimeSpan.FromDays(1));
        Start(kq_pve_stage_start, Raid, cards[0]);
        Assert.Equal(2, Counted());

        int Counted() =>
            InService(() => Missions.Load(Service.Db, caller.Account).Single(one => one.Id == mission).Progress);
    }

    [Fact]
    public void A_refunded_key_is_used_for_the_next_start_instead_of_odin()
    {
        int easy = InService(() =>
            KQ_GlobalChartMGR
                .a_inst.GetRows<KQ_StageData>(KQ_ChartType.Stage)
                .First(row =>
                    row is { a_eType: KQ_StageType.daily, a_eDifficulty: KQ_Difficulty.easy }
                    && row.a_iAddRewardID
                        == (int)Hero.FindById(Service, caller.HeroSerial)!.Record.GetTodayReward(Service.Now)
                )
                .a_iID
        );
        caller.Arrange(
            (hero, ledger) =>
            {
                foreach (var stage in hero.Record.a_dicSTAGEs.Values)
                    stage.a_iSucceeded[0]++;
                ledger.Charge(daily_key, ledger.AmountOf(daily_key) - 1);
            }
        );
        long gems = Held(odin);
        Start(kq_pve_stage_start, easy);
        Start(kq_pve_stage_start, easy + 1);
        Assert.Equal((gems, 0), (Held(odin), Held(daily_key)));
    }

    private JsonNode Start(Wire.KQ_API call, int stage, int rate = 1)
    {
        var reply = caller.Send(
            call,
            call == kq_stage_start ? new { iStageID = stage } : new { iStageID = stage, iRate = rate }
        );
        Assert.Equal(ResultCode.Success, BarePlayer.ResultOf(reply));
        return reply;
    }

    private long Held(KQ_ResourceType type) => AmountOf(caller.Account, type);
}
