using System.Text.Json;
using static Orvane.Game.KQ_ResourceType;
using static Orvane.Game.KQ_StageType;

namespace Orvane.Service;

/// <summary>Daily dungeon, tower and party raid: the start draws the reward, and a successful result pays it.</summary>
internal static class DungeonCalls
{
    private const int KeyShort = -30;
    private const int OdinShort = -50;
    private const int RevivalOdinShort = -10;
    private const int RevivalPrice = 100;

    private static readonly TimeSpan LongestWay = TimeSpan.FromSeconds(10);

    [Answers(KQ_API.kq_pve_stage_start)]
    public static Reply Start(WebCall call)
    {
        var (hero, rate) = (Hero.HeldBy(call), call.Int("iRate"));
        var stage = StageRun.RowOf(call.Int("iStageID"));
        Refusal.Unless(stage is { a_eType: daily or kaya or raid } && StageRecords.HasCleared(hero, stage.a_vRequired)
            && StageRecords.HasCleared(hero, stage.a_vPrev));

        // Whoever was never told that he has paid asks again.
        var promised = StageRun.JustPromised<Spoils>(hero, stage);
        bool isRepeat = promised?.Rate == rate;
        var spoils = isRepeat ? promised! : Draw(hero, stage, rate) with { Rate = rate };
        var ledger = call.LedgerOf(hero.Account);
        if (isRepeat)
            ledger.Charge(KeyOf(stage), 0);
        else
        {
            Charge(call, hero, stage, rate, ledger);
            StageRun.Open(hero, stage, terms: JsonSerializer.Serialize(spoils));
            Missions.Count(call.Db, hero.Account, TryOf(stage));
        }

        return new Reply(new Row { ["lEXP"] = hero.Experience, ["Repeat"] = isRepeat ? 1 : 0 })
            .Table(ledger.ChangedResources)
            .Table(spoils.Pieces.Select(piece => new Row(JsonNode.Parse(piece)!)))
            .Table(spoils.Goods.Select(share => new Row { ["GoodsType"] = share.Kind, ["Count"] = share.Count }));
    }

    /// <summary>Without a run it is no error: the window reports again after a retry that was refused.</summary>
    [Answers(KQ_API.kq_pve_stage_result)]
    public static Reply Finish(WebCall call)
    {
        var hero = Hero.HeldBy(call);
        if (StageRun.Of(hero, call.Int("iStageID")) is not { Stage.a_eType: daily or kaya or raid } run)
            return new Reply().Table().Table().Table();

        var (ledger, won) = (call.LedgerOf(hero.Account), call.Byte("btSuccess") != 0);
        run.TakePotions(ledger, call.Int("iUsePotionCount"));
        if (won)
        {
            Pay(run, ledger);
            CountClear(call.Db, run);
        }

        var record = run.End(ledger, won ? KQ_StageResult.Perfect : KQ_StageResult.Failed);
        return new Reply().Table(ledger.ChangedResources).Table(record).Table(ledger.GrantedItems);
    }

    [Answers(KQ_API.kq_bot_rivival)]
    public static Reply ReviveCompanion(WebCall call)
    {
        long account = Account.HeldBy(call).Serial;
        Refusal.Unless(StageRun.Of(call.Service, account) is { Stage.a_eType: raid });
        var ledger = call.LedgerOf(account);
        ledger.Charge(odin, RevivalPrice, RevivalOdinShort);
        return new Reply().Table(ledger.ChangedResources);
    }

    private static void Charge(WebCall call, Hero hero, KQ_StageData stage, int rate, Ledger ledger)
    {
        bool isFree = stage is { a_eType: daily, a_eDifficulty: KQ_Difficulty.easy }
            && TutorialForms.IsFree(call, hero, TutorialForms.Daily);
        if (isFree || stage.a_eType != daily)
            ledger.Charge(KeyOf(stage), isFree ? 0 : 1, KeyShort);
        else if (!IsOfToday(hero, stage, call.Now) || !ledger.TryCharge(daily_key, 1))
            ledger.Charge(odin, OfferOf(hero, stage).Price, OdinShort);
        if (stage.a_eType == daily)
            ledger.Charge(odin, FeeOf(hero, stage, rate).Price, OdinShort);
    }

    private static KQ_ResourceType KeyOf(KQ_StageData stage) =>
        stage.a_eType == daily ? daily_key : stage.a_eType == kaya ? kaya_key : raid_key;

    private static KQ_MissionConditionType TryOf(KQ_StageData stage) =>
        stage.a_eType == daily ? KQ_MissionConditionType.daydungeon_try
        : stage.a_eType == kaya ? KQ_MissionConditionType.kaya_try
        : KQ_MissionConditionType.raid_try;

    private static void CountClear(Database db, StageRun run)
    {
        if (run.Stage.a_eType == daily)
            Missions.Count(db, run.Hero.Account, KQ_MissionConditionType.daydungeon_complete);
        else if (run.Stage.a_eType == kaya)
        {
            Missions.Count(db, run.Hero.Account, KQ_MissionConditionType.kaya_complete);
            Missions.Count(db, run.Hero.Account, KQ_MissionConditionType.kaya_floor, run.Stage.a_iMission);
        }
    }

    private static void Pay(StageRun run, Ledger ledger)
    {
        var spoils = JsonSerializer.Deserialize<Spoils>(run.Terms)!;
        spoils.Goods.ForEach(share => ledger.Pay(KQ_ResourceData.GetResourceType(share.Kind), share.Count));
        spoils.Pieces.ForEach(piece => ledger.Grant(run.Hero, Items.FromRow(JsonNode.Parse(piece)!)!));
        if (run.Stage is { a_eType: raid, a_iMission: >= (int)KQ_RaidStageDifficulty.hard })
            ledger.Send(new Mail("text_key_mail_raid_reward", (KQ_ResourceType)603, 1));
    }

    private static KQ_ShopGoodsType HalconOf(KQ_StageData stage) => (KQ_ShopGoodsType)stage.a_iAddRewardID;

    /// <summary>Who has started at the last moment of a day, for a key, must not be charged odin because his call came after it.</summary>
    private static bool IsOfToday(Hero hero, KQ_StageData stage, DateTime now) =>
        HalconOf(stage) == hero.Record.GetTodayReward(now) || HalconOf(stage) == hero.Record.GetTodayReward(now - LongestWay);

    private static IEnumerable<ShopRow> Tab(Hero hero, KQ_ShopTabType tab, int difficulty) =>
        Catalogue.Rows(hero.Service).Where(row => row.Tab == tab && row.Difficulty == difficulty);

    private static ShopRow OfferOf(Hero hero, KQ_StageData stage) =>
        Tab(hero, KQ_ShopTabType.daily_dungeon, (int)stage.a_eDifficulty).FirstOrDefault(row => row.Goods == HalconOf(stage))
        ?? throw new Refusal();

    private static DungeonFee FeeOf(Hero hero, KQ_StageData stage, int rate) =>
        hero.Service.Tables.Rows<DungeonFee>().FirstOrDefault(fee => fee.Difficulty == (int)stage.a_eDifficulty && fee.Rate == rate)
        ?? throw new Refusal();

    private static Spoils Draw(Hero hero, KQ_StageData stage, int rate) =>
        stage.a_eType == daily ? DrawHalcons(hero, stage, rate)
        : stage.a_eType == kaya ? DrawFloor(hero, stage)
        : DrawCard(hero, stage, rate);

    private static Spoils DrawHalcons(Hero hero, KQ_StageData stage, int rate)
    {
        int count = Catalogue.Draw(hero, OfferOf(hero, stage))[0].Count * FeeOf(hero, stage, rate).Rate;
        int hotTime = RunLimits.EventBonus(hero.Service, KQ_EventType.hottime_advancestone, hero.Service.Now);
        return new([new(HalconOf(stage), count + count * hotTime / 100)], []);
    }

    /// <summary>The reward of every clear comes last, since the result window splits the buff's share off the last one.</summary>
    private static Spoils DrawFloor(Hero hero, KQ_StageData stage)
    {
        float bonus = Buffs.RateOf(hero, KQ_BuffOptionType.kaya_reward);
        var due = Tab(hero, KQ_ShopTabType.kaya, stage.a_iMission).Where(row => row.Rank == 0 || !StageRecords.HasCleared(hero, stage));
        return new(
            [
                .. due.OrderByDescending(row => row.Rank)
                    .Select(row => new Share(row.Goods, row.Count + (row.Rank == 0 ? (int)(row.Count * bonus / 100) : 0))),
            ],
            []);
    }

    private static Spoils DrawCard(Hero hero, KQ_StageData stage, int gambleGroup)
    {
        var card = Tab(hero, KQ_ShopTabType.raid, stage.a_iMission).FirstOrDefault(row => row.Draw == gambleGroup) ?? throw new Refusal();
        var pool = KQ_GlobalChartMGR.a_inst.GetRows<KQ_ItemData>(KQ_ChartType.Item)
            .Where(row => row.a_iSetGroup > 0 && hero.Record.CheckClassCode(row.a_iClassCode))
            .Where(row => KindOf(row.a_eEquipPartID) == KQ_RaidRewardSlotCtrl.KindOf(card.Id))
            .ToList();
        var prizes = Prize.Of(hero.Service, card.Draw);
        var pieces = Enumerable.Range(0, card.Rank)
            .Select(_ => Items.Make(pool[Chance.Range(0, pool.Count)], Prize.Among(prizes).Grade!.Value));
        return new([], [.. pieces.Select(piece => Items.RowOf(piece).Node.ToString())]);
    }

    private static KQ_RaidRewardKindType KindOf(KQ_EquipPart part) => part switch
    {
        KQ_EquipPart.weapon => KQ_RaidRewardKindType.weapon,
        KQ_EquipPart.shoulder or KQ_EquipPart.gauntlet => KQ_RaidRewardKindType.subweapon,
        KQ_EquipPart.amulet or KQ_EquipPart.earring or KQ_EquipPart.ring => KQ_RaidRewardKindType.accessories,
        _ => KQ_RaidRewardKindType.armor,
    };

    private sealed record Share(KQ_ShopGoodsType Kind, int Count);

    /// <summary>What a run has been promised. A piece is the text of its row.</summary>
    /// <param name="Rate">What was chosen at the start.</param>
    private sealed record Spoils(List<Share> Goods, List<string> Pieces, int Rate = 0);
}
