using System.Text.Json.Serialization;

namespace Orvane.Service;

/// <summary>
/// Rules of a mode in which one hero pays for a run and fights alone: the price of a start, the reward, and what
/// missions count. This base class makes sure that a repeated start is charged once, that used potions are removed, and
/// that a victory pays its reward once.
/// </summary>
internal abstract class RunRules
{
    // Results that the client explains to the player.
    protected const int NotEnoughKeys = KQ_AccountCtrl.NotEnoughPoints;
    protected const int NotEnoughOdin = KQ_AccountCtrl.NotEnoughOdinToStart;

    /// <summary>The rules of all modes, by the type of stage that they are marked with.</summary>
    private static readonly Dictionary<object, RunRules> RulesByStageType = RulesForAttribute
        .ClassesOf<RunRules>()
        .ToDictionary(mode => mode.Key, mode => (RunRules)Activator.CreateInstance(mode.Value)!);

    /// <summary>
    /// Starts a run of any mode whose reward is fixed at the start. The reply tells the client which reward a victory
    /// will bring.
    /// </summary>
    [Answers(KQ_API.kq_pve_stage_start)]
    public static Reply Start(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        var stage = StageCalls.StageOf(call);
        bool hasRules = RulesByStageType.TryGetValue(stage.a_eType, out var rules);
        Refusal.ThrowUnless(hasRules && StageRecords.IsUnlocked(hero, stage));

        var ledger = call.LedgerOf(hero.Account);
        bool isFree = rules!.IsFree(call, hero, stage);

        // Some modes offer a choice, such as several rewards. Their rules check that it exists.
        var request = new RunRequest(ledger, hero, stage, Choice: call.Int("iRate"), IsFree: isFree);
        var reward = rules.CreateReward(request);
        StageRun.Start(request, rules.PriceOf(request), reward);
        return CreateStartReply(request, reward);
    }

    private static Reply CreateStartReply(RunRequest request, PromisedReward reward)
    {
        var itemRows = reward.ItemRows.Select(json => new ReplyRow(JsonNode.Parse(json)!));
        var goodsRows = reward.Goods.Select(goods => new ReplyRow
        {
            ["GoodsType"] = goods.Kind,
            ["Count"] = goods.Count,
        });
        return new Reply(new ReplyRow { ["lEXP"] = request.Hero.Experience })
            .AddTable(request.Ledger.ChangedResources)
            .AddTable(itemRows)
            .AddTable(goodsRows);
    }

    /// <summary>
    /// Ends a run and pays the promised reward after a victory. If there is no run, the reply is empty but no error,
    /// because the client reports a result again if the first reply was lost.
    /// </summary>
    [Answers(KQ_API.kq_pve_stage_result)]
    public static Reply Finish(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        var run = StageRun.Find(hero, call.Int("iStageID"));
        var rules = run == null ? null : RulesByStageType.GetValueOrDefault(run.Stage.a_eType);
        if (run == null || rules == null)
            return new Reply().AddTable().AddTable().AddTable();

        var ledger = call.LedgerOf(hero.Account);
        bool isWon = call.Byte("btSuccess") != 0;
        var result = isWon ? KQ_StageResult.Perfect : KQ_StageResult.Failed;
        var record = run.End(ledger, result, call.Int("iUsePotionCount"), isWon ? PayReward : null);
        return new Reply().AddTable(ledger.ChangedResources).AddTable(record).AddTable(ledger.GrantedItems);

        void PayReward()
        {
            run.ReadTerms<PromisedReward>().PayTo(hero, ledger);
            rules.OnWon(run, ledger);
        }
    }

    /// <summary>True if the run belongs to a tutorial and costs nothing.</summary>
    protected virtual bool IsFree(WebCall call, Hero hero, KQ_StageData stage) => false;

    /// <summary>Returns what the run costs. Unless the mode says otherwise, that is the price of its stage.</summary>
    protected virtual List<Price> PriceOf(RunRequest request)
    {
        var (type, amount) = request.Stage.GetPrice();
        return [new(type, amount, NotEnoughKeys)];
    }

    /// <summary>Creates the reward of a victory. It is stored when the run starts, and paid when it is won.</summary>
    protected abstract PromisedReward CreateReward(RunRequest request);

    /// <summary>Pays what a victory brings in addition to the promised reward, and counts it for missions.</summary>
    protected virtual void OnWon(StageRun run, Ledger ledger) { }

    protected static IEnumerable<ShopRow> FindShopRows(RunRequest request, KQ_ShopTabType tab, int difficulty) =>
        Catalogue.Rows(request.Hero.Service).Where(row => row.Tab == tab && row.Difficulty == difficulty);
}

/// <summary>What a run pays after a victory. It is stored as JSON, so the names there must stay.</summary>
/// <param name="ItemRows">The reply rows of the promised items, as JSON.</param>
internal sealed record PromisedReward(
    List<PromisedGoods> Goods,
    [property: JsonPropertyName("Pieces")] List<string> ItemRows
)
{
    public void PayTo(Hero hero, Ledger ledger)
    {
        foreach (var goods in Goods)
            ledger.Grant(KQ_ResourceData.GetResourceType(goods.Kind), goods.Count);
        foreach (string json in ItemRows)
            ledger.GrantItem(hero, Items.FromRow(JsonNode.Parse(json)!)!);
    }
}

internal sealed record PromisedGoods(KQ_ShopGoodsType Kind, int Count);
