using static Orvane.Game.KQ_ResourceType;
using static Orvane.Game.KQ_StageType;

namespace Orvane.Service;

/// <summary>
/// The stage is open to the hero and nothing has been charged yet. A mode that has hours or rules of its own may
/// refuse.
/// </summary>
public sealed record StageStarting(WebCall Call, Hero Hero, KQ_StageData Stage);

public sealed record RevivalPaid(LocalService Service, long Account, KQ_StageData Stage);

/// <summary>A stage from its start to its result, the revival in between, and the reward that it gives once.</summary>
internal static class StageCalls
{
    private const int OdinShort = -18;
    private const int PointsShort = -30;
    private const int GoldShort = -40;
    private const int TicketsShort = -60;

    private const int MostSweeps = 100;
    private const int IntroPotions = 3;

    // The buff of each, by the parameter that names its price.
    private static readonly Dictionary<string, int> Supplies = new()
    {
        ["iHPCost"] = KQ_StageConsumables.m_iEvasionBuff,
        ["iAPCost"] = KQ_StageConsumables.m_iAttackBuff,
        ["iDPCost"] = KQ_StageConsumables.m_iDefenceBuff,
    };

    [Answers(KQ_API.kq_stage_start)]
    public static Reply Start(WebCall call)
    {
        var (hero, stage, sweeps) = (Hero.GetForUpdate(call), StageOf(call), call.Int("iSuppressionBoost"));
        bool isAdventure = stage.a_eType == mission;
        var wanted = Supplies.Keys.Where(one => call.Int(one) != 0).ToList();
        Refusal.ThrowUnless((isAdventure || RoomRules.IsOpenField(stage)) && StageRecords.IsOpen(hero, stage));
        bool maySweep = isAdventure && hero.Record.GetStageDB(stage.a_iID)!.GetBestRank() == KQ_StageResult.Perfect;
        Refusal.ThrowUnless(sweeps == 0 || (maySweep && sweeps is > 0 and <= MostSweeps));
        Refusal.ThrowUnless(
            wanted.All(one => call.Int(one) == KQ_StageConsumables.m_iPrice && isAdventure && sweeps == 0)
        );
        Events.Raise(new StageStarting(call, hero, stage));

        var ledger = call.LedgerOf(hero.Account);
        bool free = isAdventure && sweeps == 0 && TutorialProgress.IsFree(call, hero, TutorialProgress.Stage);
        var run = StageRun.Start(new(ledger, hero, stage, Sweeps: sweeps, IsFree: free), () =>
            isAdventure
                ?
                [
                    new(suppress_boost, sweeps, TicketsShort),
                    new(adv_point, free ? 0 : stage.a_lUseAdventurePoint * Math.Max(1, sweeps), PointsShort),
                    new(gold, wanted.Count * KQ_StageConsumables.m_iPrice, GoldShort),
                ]
                : []
        );
        wanted.ForEach(one => Buffs.Grant(hero, Supplies[one]));
        run.Equip(new(Use("btGoldBoost", gold_boost), Use("btEXPBoost", exp_boost), Use("btItemBoost", item_boost)));
        return new Reply(new ReplyRow { ["lEXP"] = hero.Experience })
            .AddTable(ledger.ChangedResources)
            .AddTable(run.Plan.Select(drop => new ReplyRow { ["Time Index"] = drop.Run, ["Item Grade"] = drop.Grade }))
            .AddTable(
                new ReplyRow
                {
                    ["Used Gold Boost"] = run.Boosts.Gold,
                    ["Used Exp Boost"] = run.Boosts.Experience,
                    ["Used Item Boost"] = run.Boosts.Items,
                }
            );

        int Use(string parameter, KQ_ResourceType boost)
        {
            int used = isAdventure && call.Byte(parameter) != 0 ? (int)Math.Min(run.Runs, ledger.Amount(boost)) : 0;
            run.Charge(ledger, new(boost, used));
            return used;
        }
    }

    /// <summary>The reply has no way to refuse: what does not belong to a running start is left out.</summary>
    [Answers(KQ_API.kq_stage_result_item)]
    public static Reply HoldItems(WebCall call)
    {
        if (call.Rows() is not [var first, ..] rows)
            return new Reply();

        long account = Account.GetForUpdate(call, WebCall.Number(first, "v3")).Serial;
        if (
            Hero.FindInSlot(call.Service, account, (byte)WebCall.Number(first, "v4")) is { } hero
            && RunOf(hero, (int)WebCall.Number(first, "v5")) is { } run
        )
        {
            new RunDrops(run).Hold(rows.Select(DropOf));
        }
        return new Reply();
    }

    /// <summary>Totals of the whole run, of which the result then pays only the rest.</summary>
    [Answers("kq_stage_earned")]
    public static Reply Earn(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        var run = RunOf(hero, call.Int("iStageID"));
        Refusal.ThrowUnless(run is { Stage.a_eType: mission, Sweeps: 0 });
        var ledger = call.LedgerOf(hero.Account);
        run.PayUpTo(ledger, call.Long("lGold"), call.Long("lEXP"));
        var (gold, experience) = run.PaidHere;
        return new Reply().AddTable(
            new ReplyRow
            {
                ["Gold"] = gold,
                ["EXP"] = experience,
                ["Levelup Mail"] = ledger.MailNotice,
            }
        );
    }

    [Answers(KQ_API.kq_stage_result)]
    public static Reply Finish(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        var run = RunOf(hero, call.Int("iStageID"));
        Refusal.ThrowUnless(run is { Stage.a_eType: mission or freefight } && call.Int("iRepeatCount") == run.Runs);

        // The client grades by the whole seconds played, and sends one more.
        var result =
            call.Byte("btSuccess") == 0 ? KQ_StageResult.Failed
            : run.Sweeps > 0 ? KQ_StageResult.Perfect
            : run.Stage.CalcResult(call.Int("iSecond") - 1L);
        var (ledger, drops, won) = (call.LedgerOf(hero.Account), new RunDrops(run), result != KQ_StageResult.Failed);
        if (won && !StageRecords.HasCleared(hero, run.Stage))
            run.ForgetLosses();
        var record = run.End(ledger, result, call.Int("iUsePotionCount"), () =>
        {
            run.PayUpTo(ledger, call.Long("lGold"), call.Long("lEXP"), won ? drops.MostSoldGold() : 0);
            if (won)
                drops.GrantHeld(ledger);
        });
        return new Reply()
            .AddTable(ledger.ChangedResources)
            .AddTable(new ReplyRow { ["EXP"] = hero.Experience })
            .AddTable(record)
            .AddTable(new ReplyRow { ["Levelup Mail"] = ledger.MailNotice })
            .AddTable(ledger.GrantedItems);
    }

    /// <summary>The resource row is sent even where a revival is free: without one the client revives nobody.</summary>
    [Answers(KQ_API.kq_character_revival)]
    public static Reply Revive(WebCall call)
    {
        var ledger = call.LedgerOf(Account.GetForUpdate(call).Serial);
        ledger.Charge(odin, StageOf(call).a_iRevivalCost, OdinShort);
        Events.Raise(new RevivalPaid(call.Service, ledger.Account, StageOf(call)));
        return new Reply().AddTable(ledger.ChangedResources);
    }

    /// <summary>
    /// A reward that does not wait is answered with the record and no kind, so that the client catches up in silence.
    /// Gear waits on until there is room for it: the card that the client turns over would be empty if it went by mail.
    /// </summary>
    [Answers(KQ_API.kq_get_additional_rewards)]
    public static Reply ClaimExtraReward(WebCall call)
    {
        var (hero, stage) = (Hero.GetForUpdate(call), StageOf(call));
        var record = hero.Record.GetStageDB(stage.a_iID) ?? throw new Refusal();
        if (
            stage.a_vExtraRewardDATA is not { } reward
            || record.a_eExtraRewardSTATE != KQ_ExtraRewardSTATE.waiting
            || (
                reward.a_eRewardsTYPE == KQ_ExtraRewardTYPE.equipment
                && hero.Record.IsFullInventory(reward.a_iRewardsCount)
            )
        )
        {
            return Answer(KQ_ExtraRewardTYPE.none);
        }

        record.a_eExtraRewardSTATE = KQ_ExtraRewardSTATE.complete;
        hero.Save();
        var ledger = call.LedgerOf(hero.Account);
        if (reward.a_eRewardsTYPE == KQ_ExtraRewardTYPE.equipment)
        {
            var group = KQ_ItemGroupData.GetItemGroupData(reward.a_iRewardsID);
            for (int i = 0; i < reward.a_iRewardsCount && group?.PickITEM(hero.Record.a_vClassData) is { } item; i++)
                ledger.Grant(hero, Items.Make(item, (KQ_ItemGradeType)stage.a_iDropGradeMAX));
            return Answer(reward.a_eRewardsTYPE).AddTable(ledger.GrantedItems);
        }

        var type =
            reward.a_eRewardsTYPE == KQ_ExtraRewardTYPE.random_halcon
                ? Prize.DrawHalcon()
                : (KQ_ResourceType)reward.a_iRewardsID;
        long paid = ledger.Pay(type, reward.a_iRewardsCount);
        return Answer(reward.a_eRewardsTYPE)
            .AddTable(ledger.ChangedResources)
            .AddTable(new ReplyRow { ["Type"] = type, ["Value"] = paid });

        Reply Answer(KQ_ExtraRewardTYPE kind) =>
            new Reply().AddTable(StageRecords.RowOf(record)).AddTable(new ReplyRow { ["RewardsTYPE"] = kind });
    }

    /// <summary>The intro teaches the potion, and comes before the mail with the first gifts can be opened.</summary>
    [EventListener]
    public static void PackForIntro(AccountCreated created) => created.Ledger.Pay(hp_potion, IntroPotions);

    /// <summary>The intro is played without a start, until the account has cleared it.</summary>
    public static StageRun? OpenIntro(Hero hero) =>
        StageRun.FindStageData(KQ_TutorialMGR.IntroStageID) is { } intro
        && !StageRecords.HasCleared(hero.Service.Db, hero.Account, intro.a_iID)
            ? StageRun.StartWithoutCharging(hero, intro, grade: (KQ_ItemGradeType)intro.a_iDropGradeMAX, free: true)
            : null;

    internal static KQ_StageData StageOf(WebCall call) =>
        StageRun.FindStageData(call.Int("iStageID")) ?? throw new Refusal();

    private static StageRun? RunOf(Hero hero, int stageId) =>
        StageRun.Find(hero, stageId) ?? (stageId == KQ_TutorialMGR.IntroStageID ? OpenIntro(hero) : null);

    private static Drop DropOf(JsonNode row) =>
        new(
            (int)WebCall.Number(row, "v7"),
            (KQ_ItemGradeType)WebCall.Number(row, "v8"),
            [
                .. ((int[])[9, 11, 13]).Select(place =>
                    ((int)WebCall.Number(row, $"v{place}"), WebCall.Float(row, $"v{place + 1}"))
                ),
            ]
        );
}
