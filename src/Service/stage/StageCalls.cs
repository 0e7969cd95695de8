using static Orvane.Game.KQ_ResourceType;
using static Orvane.Game.KQ_StageType;

namespace Orvane.Service;

/// <summary>
/// Raised before a start is charged, when the stage is unlocked for the hero. Modes with opening hours or rules of
/// their own can refuse the start.
/// </summary>
public sealed record StageStarting(WebCall Call, Hero Hero, KQ_StageData Stage);

/// <summary>Raised when a player has paid for the revival of their hero.</summary>
public sealed record RevivalPaid(LocalService Service, long Account, KQ_StageData Stage);

/// <summary>
/// Web calls of adventures and shared fields: start, earnings, result, revival, and the extra reward that each stage
/// gives once.
/// </summary>
internal static class StageCalls
{
    private const int MaxSweeps = 100;
    private const int PotionsForIntro = 3;

    // The buffs that a player can buy for one run, by the parameter of the start call that has the price.
    private static readonly Dictionary<string, int> Consumables = new()
    {
        ["iHPCost"] = KQ_StageConsumables.m_iHealthBuff,
        ["iAPCost"] = KQ_StageConsumables.m_iAttackBuff,
        ["iDPCost"] = KQ_StageConsumables.m_iDefenceBuff,
    };

    /// <summary>
    /// Starts a run of an adventure or a field. Fields are free. An adventure costs adventure points. The player can
    /// add boosts, and also consumables or a sweep: a sweep clears the stage several times without a fight.
    /// </summary>
    [Answers(KQ_API.kq_stage_start)]
    public static Reply Start(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        var stage = StageOf(call);

        // The number of sweeps, or 0 for a fight.
        int sweeps = call.Int("iSuppressionBoost");
        var consumables = ReadConsumables(call);
        CheckStart(hero, stage, sweeps, consumables.Count);

        // Listeners refuse the start of a stage that is closed now.
        Events.Raise(new StageStarting(call, hero, stage));

        var ledger = call.LedgerOf(hero.Account);
        bool isAdventure = stage.a_eType == mission;
        var boosts = isAdventure ? ReadBoosts(call, ledger, runs: Math.Max(1, sweeps)) : default;
        var request = new RunRequest(ledger, hero, stage, Sweeps: sweeps, Boosts: boosts);

        // The fight of the tutorial costs no adventure points until the player has finished it.
        bool isFreeTutorial = BeginTutorialAndCheckIfFree(call, hero, stage, sweeps);
        var run = StageRun.Start(request, GetPrices(request, consumables.Count, isFreeTutorial));
        foreach (int buff in consumables)
            Buffs.Start(hero, buff);
        return CreateStartReply(run, ledger, boosts);
    }

    /// <summary>Refuses the call if the hero cannot enter the stage, or not with a sweep or consumables.</summary>
    private static void CheckStart(Hero hero, KQ_StageData stage, int sweeps, int consumableCount)
    {
        bool isAdventure = stage.a_eType == mission;
        bool canEnter = (isAdventure || RoomRules.IsOpenField(stage)) && StageRecords.IsUnlocked(hero, stage);
        Refusal.ThrowUnless(canEnter);

        bool isSweep = sweeps != 0;
        if (isSweep)
            Refusal.ThrowUnless(isAdventure && CanSweep(hero, stage, sweeps));
        if (consumableCount > 0)
            Refusal.ThrowUnless(isAdventure && !isSweep);
    }

    /// <summary>Returns true if this is a tutorial that the player has not finished. Then it is free.</summary>
    private static bool BeginTutorialAndCheckIfFree(WebCall call, Hero hero, KQ_StageData stage, int sweeps)
    {
        // The tutorial is a fight, so a sweep is never a part of it.
        bool canBeTutorial = stage.a_eType == mission && sweeps == 0;
        return canBeTutorial && TutorialProgress.BeginAndCheckIfFree(call, hero, TutorialProgress.Stage);
    }

    private static Reply CreateStartReply(StageRun run, Ledger ledger, Boosts boosts)
    {
        // "Time Index" is the run of a sweep in which the item drops.
        var dropRows = run.PlannedDrops.Select(drop => new ReplyRow
        {
            ["Time Index"] = drop.Run,
            ["Item Grade"] = drop.Grade,
        });
        var boostRow = new ReplyRow
        {
            ["Used Gold Boost"] = boosts.Gold,
            ["Used Exp Boost"] = boosts.Experience,
            ["Used Item Boost"] = boosts.Items,
        };
        return new Reply(new ReplyRow { ["lEXP"] = run.Hero.Experience })
            .AddTable(ledger.ChangedResources)
            .AddTable(dropRows)
            .AddTable(boostRow);
    }

    /// <summary>
    /// Returns how many boosts of each kind the start uses: one for each run, as far as the player has them.
    /// </summary>
    private static Boosts ReadBoosts(WebCall call, Ledger ledger, int runs)
    {
        return new Boosts(
            Gold: Count("btGoldBoost", gold_boost),
            Experience: Count("btEXPBoost", exp_boost),
            Items: Count("btItemBoost", item_boost)
        );

        int Count(string parameter, KQ_ResourceType boost)
        {
            bool isRequested = call.Byte(parameter) != 0;
            return isRequested ? (int)Math.Min(runs, ledger.AmountOf(boost)) : 0;
        }
    }

    /// <summary>
    /// Returns the prices of a start. Those of 0 stay in the list, because the reply has a row for each.
    /// </summary>
    private static List<Price> GetPrices(RunRequest request, int consumableCount, bool isFreeTutorial)
    {
        var (stage, boosts) = (request.Stage, request.Boosts);
        bool isFree = stage.a_eType != mission || isFreeTutorial;
        int runs = Math.Max(1, request.Sweeps);
        long adventurePoints = isFree ? 0 : SweepPrice.GetPoints(stage, runs);
        return
        [
            // suppress_boost is the sweep ticket.
            new(suppress_boost, SweepPrice.GetTickets(request.Sweeps), KQ_AccountCtrl.NotEnoughTickets),
            new(adv_point, adventurePoints, KQ_AccountCtrl.NotEnoughPoints),
            new(gold, consumableCount * KQ_StageConsumables.m_iPrice, KQ_AccountCtrl.NotEnoughGoldToStart),
            new(gold_boost, boosts.Gold),
            new(exp_boost, boosts.Experience),
            new(item_boost, boosts.Items),
        ];
    }

    /// <summary>
    /// Keeps the items that have dropped in a run, until its result grants them. This call cannot be refused: items
    /// that do not belong to a running stage are ignored.
    /// </summary>
    [Answers(KQ_API.kq_stage_result_item)]
    public static Reply KeepDrops(WebCall call)
    {
        var rows = call.Rows();
        if (rows.Count == 0)
            return new Reply();

        // The columns are only numbered. All rows name the same account (v3), slot of the hero (v4) and stage (v5).
        long account = Account.GetForUpdate(call, WebCall.ParseNumber(rows[0], "v3")).Serial;
        var hero = Hero.FindInSlot(call.Service, account, (byte)WebCall.ParseNumber(rows[0], "v4"));
        var run = hero == null ? null : FindRunOrStartIntro(hero, (int)WebCall.ParseNumber(rows[0], "v5"));
        if (run != null)
            new RunDrops(run).KeepForResult(rows.Select(ReadDrop));
        return new Reply();
    }

    /// <summary>
    /// Pays what the player has earned so far in the fight of an adventure. The result then pays only the rest. Sweeps
    /// have no fight, so they earn nothing before their result.
    /// </summary>
    [Answers("kq_stage_earned")]
    public static Reply PayEarnings(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        var run = FindRunOrStartIntro(hero, call.Int("iStageID"));
        Refusal.ThrowUnless(run is { Stage.a_eType: mission, Sweeps: 0 });

        var ledger = call.LedgerOf(hero.Account);
        run.PayNewEarnings(ledger, call.Long("lGold"), call.Long("lEXP"));
        return new Reply().AddTable(
            new ReplyRow
            {
                ["Gold"] = run.PaidGold,
                ["EXP"] = run.PaidExperience,
                ["Levelup Mail"] = ledger.MailNotice,
            }
        );
    }

    /// <summary>
    /// Ends a run: pays the rest of the earnings, and after a victory also the items that have dropped.
    /// </summary>
    [Answers(KQ_API.kq_stage_result)]
    public static Reply Finish(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        var run = FindRunOrStartIntro(hero, call.Int("iStageID"));

        // Adventures have a result. Of the shared fields, only the free fight has one.
        Refusal.ThrowUnless(run is { Stage.a_eType: mission or freefight } && call.Int("iRepeatCount") == run.Runs);

        var result = ReadResult(call, run);
        bool isWon = result != KQ_StageResult.Failed;
        var ledger = call.LedgerOf(hero.Account);
        var drops = new RunDrops(run);
        var record = run.End(ledger, result, call.Int("iUsePotionCount"), PayRest);
        return new Reply()
            .AddTable(ledger.ChangedResources)
            .AddTable(new ReplyRow { ["EXP"] = hero.Experience })
            .AddTable(record)
            .AddTable(new ReplyRow { ["Levelup Mail"] = ledger.MailNotice })
            .AddTable(ledger.GrantedItems);

        void PayRest()
        {
            // Clients can sell dropped items at once, and count their gold too. So the reported gold may be higher.
            long maxSaleGold = isWon ? drops.GetMaxSaleGold() : 0;
            run.PayNewEarnings(ledger, totalGold: call.Long("lGold"), totalExperience: call.Long("lEXP"), maxSaleGold);
            if (isWon)
                drops.GrantKept(ledger);
        }
    }

    /// <summary>
    /// Charges the revival of a hero in a stage. The reply has the row of odin even if the revival is free, because the
    /// client revives nobody without it.
    /// </summary>
    [Answers(KQ_API.kq_character_revival)]
    public static Reply Revive(WebCall call)
    {
        var ledger = call.LedgerOf(Account.GetForUpdate(call).Serial);
        var stage = StageOf(call);
        ledger.Charge(odin, stage.a_iRevivalCost, KQ_AccountCtrl.NotEnoughOdinForRevival);
        Events.Raise(new RevivalPaid(call.Service, ledger.Account, stage));
        return new Reply().AddTable(ledger.ChangedResources);
    }

    /// <summary>
    /// Pays the extra reward that a stage gives once, after the first victory. If there is none to claim, or the bag is
    /// too full for it, the reply has only the stage's record, and the client corrects its own without a message.
    /// </summary>
    [Answers(KQ_API.kq_get_additional_rewards)]
    public static Reply ClaimExtraReward(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        var stage = StageOf(call);
        var record = hero.Record.GetStageDB(stage.a_iID) ?? throw new Refusal();
        var reward = stage.a_vExtraRewardDATA;
        if (reward == null || record.a_eExtraRewardSTATE != KQ_ExtraRewardSTATE.waiting)
            return CreateExtraRewardReply(record, KQ_ExtraRewardTYPE.none);

        // The client shows the gear on a card, which would be empty if the gear were sent by mail.
        bool isGear = reward.a_eRewardsTYPE == KQ_ExtraRewardTYPE.equipment;
        if (isGear && hero.Record.IsFullInventory(reward.a_iRewardsCount))
            return CreateExtraRewardReply(record, KQ_ExtraRewardTYPE.none);

        record.a_eExtraRewardSTATE = KQ_ExtraRewardSTATE.complete;
        hero.Save();
        var ledger = call.LedgerOf(hero.Account);
        var reply = CreateExtraRewardReply(record, reward.a_eRewardsTYPE);
        if (!isGear)
            return PayExtraResource(reply, ledger, reward);

        GrantRandomGear(ledger, hero, stage, reward);
        return reply.AddTable(ledger.GrantedItems);
    }

    /// <summary>Pays a resource as the extra reward of a stage, and adds it to the reply.</summary>
    private static Reply PayExtraResource(Reply reply, Ledger ledger, KQ_ExtraRewardDATA reward)
    {
        bool isRandomHalcon = reward.a_eRewardsTYPE == KQ_ExtraRewardTYPE.random_halcon;
        var resource = isRandomHalcon ? Prize.DrawHalcon() : (KQ_ResourceType)reward.a_iRewardsID;
        long paidAmount = ledger.Grant(resource, reward.a_iRewardsCount);
        return reply
            .AddTable(ledger.ChangedResources)
            .AddTable(new ReplyRow { ["Type"] = resource, ["Value"] = paidAmount });
    }

    private static Reply CreateExtraRewardReply(KQ_StageDB record, KQ_ExtraRewardTYPE paidType) =>
        new Reply().AddTable(StageRecords.RowOf(record)).AddTable(new ReplyRow { ["RewardsTYPE"] = paidType });

    /// <summary>
    /// Gives a new account the potions that the intro explains. The mail with the first gifts can only be opened later.
    /// </summary>
    [EventListener]
    public static void GivePotionsForIntro(AccountCreated created) => created.Ledger.Grant(hp_potion, PotionsForIntro);

    /// <summary>
    /// Begins a run of the intro, which the client plays without a start call. Returns null if the account has already
    /// cleared the intro. If the game is closed during the intro, the next login deletes this run, because it is never
    /// marked as seen.
    /// </summary>
    public static StageRun? StartIntro(Hero hero)
    {
        var intro = StageRun.FindStageData(KQ_TutorialMGR.IntroStageID);
        if (intro == null || StageRecords.HasCleared(hero.Service.Db, hero.Account, intro.a_iID))
            return null;

        var grade = (KQ_ItemGradeType)intro.a_iDropGradeMAX;
        return StageRun.StartWithoutCharging(hero, intro, grade: grade);
    }

    internal static KQ_StageData StageOf(WebCall call) =>
        StageRun.FindStageData(call.Int("iStageID")) ?? throw new Refusal();

    private static StageRun? FindRunOrStartIntro(Hero hero, int stageId)
    {
        var run = StageRun.Find(hero, stageId);
        bool isIntro = stageId == KQ_TutorialMGR.IntroStageID;
        return run == null && isIntro ? StartIntro(hero) : run;
    }

    private static bool CanSweep(Hero hero, KQ_StageData stage, int sweeps)
    {
        bool hasPerfectResult = hero.Record.GetStageDB(stage.a_iID)!.GetBestRank() == KQ_StageResult.Perfect;
        return hasPerfectResult && sweeps is > 0 and <= MaxSweeps;
    }

    /// <summary>
    /// Returns the buffs that the player buys for this run. The request has the price of each one that is bought, and 0
    /// for the others. Refuses if the client has shown another price.
    /// </summary>
    private static List<int> ReadConsumables(WebCall call)
    {
        List<int> buffs = [];
        foreach (var (parameter, buff) in Consumables)
        {
            int price = call.Int(parameter);
            if (price == 0)
                continue;

            Refusal.ThrowUnless(price == KQ_StageConsumables.m_iPrice);
            buffs.Add(buff);
        }

        return buffs;
    }

    /// <summary>
    /// Returns the result of a run: failed, or a rank that depends on the time. A sweep is always perfect.
    /// </summary>
    private static KQ_StageResult ReadResult(WebCall call, StageRun run)
    {
        if (call.Byte("btSuccess") == 0)
            return KQ_StageResult.Failed;
        if (run.Sweeps > 0)
            return KQ_StageResult.Perfect;

        // The client sends one second more than the full seconds by which it ranks the run.
        return run.Stage.CalcResult(call.Int("iSecond") - 1L);
    }

    /// <summary>Gives the hero random gear of the highest grade that the stage can drop.</summary>
    private static void GrantRandomGear(Ledger ledger, Hero hero, KQ_StageData stage, KQ_ExtraRewardDATA reward)
    {
        var group = KQ_ItemGroupData.GetItemGroupData(reward.a_iRewardsID);
        for (int i = 0; i < reward.a_iRewardsCount; i++)
        {
            var row = group?.PickITEM(hero.Record.a_vClassData);
            if (row == null)
                return;

            ledger.GrantItem(hero, Items.CreateItem(row, (KQ_ItemGradeType)stage.a_iDropGradeMAX));
        }
    }

    /// <summary>Reads a dropped item from a row of the client, whose columns have numbers instead of names.</summary>
    private static Drop ReadDrop(JsonNode row)
    {
        return new Drop(
            ItemId: (int)WebCall.ParseNumber(row, "v7"),
            Grade: (KQ_ItemGradeType)WebCall.ParseNumber(row, "v8"),
            Options: [ReadOption(9), ReadOption(11), ReadOption(13)]
        );

        (int Id, float Rating) ReadOption(int column) =>
            ((int)WebCall.ParseNumber(row, $"v{column}"), WebCall.Float(row, $"v{column + 1}"));
    }
}
