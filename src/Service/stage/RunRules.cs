namespace Orvane.Service;

/// <summary>
/// What one kind of stage decides about the runs that a hero pays for and fights alone: what a start costs and
/// promises, and what it counts for. The rest is done for it: whoever hears no answer and asks again pays once, the
/// potions are taken, and a victory brings what was promised, once.
/// </summary>
internal abstract class RunRules
{
    protected const int NotEnoughKeys = -30;
    protected const int GoldShort = -40;
    protected const int NotEnoughOdin = -50;

    private static readonly Dictionary<object, RunRules> Modes = RulesForAttribute
        .ClassesOf<RunRules>()
        .ToDictionary(mode => mode.Key, mode => (RunRules)Activator.CreateInstance(mode.Value)!);

    /// <summary>The deed for which missions count a start.</summary>
    protected virtual KQ_MissionConditionType? StartCondition => null;

    [Answers(KQ_API.kq_pve_stage_start)]
    public static Reply Start(WebCall call)
    {
        var (hero, stage) = (Hero.GetForUpdate(call), StageCalls.StageOf(call));
        Refusal.ThrowUnless(Modes.TryGetValue(stage.a_eType, out var rules) && StageRecords.IsOpen(hero, stage));
        var ledger = call.LedgerOf(hero.Account);
        var request = new RunRequest(ledger, hero, stage, call.Int("iRate"), IsFree: rules.IsFree(call, hero, stage));
        var run = StageRun.Start(request, () => rules.PriceOf(request), () => rules.DrawReward(request));
        if (!run.IsRepeated && rules.StartCondition is { } deed)
            Missions.Count(call.Db, hero.Account, deed);

        var spoils = run.ReadTerms<PromisedReward>();
        return new Reply(new ReplyRow { ["lEXP"] = hero.Experience, ["Repeat"] = run.IsRepeated })
            .AddTable(ledger.ChangedResources)
            .AddTable(spoils.Pieces.Select(piece => new ReplyRow(JsonNode.Parse(piece)!)))
            .AddTable(
                spoils.Goods.Select(share => new ReplyRow { ["GoodsType"] = share.Kind, ["Count"] = share.Count })
            );
    }

    /// <summary>Without a run it is no error: the window reports again after a retry that was refused.</summary>
    [Answers(KQ_API.kq_pve_stage_result)]
    public static Reply Finish(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        if (
            StageRun.Find(hero, call.Int("iStageID")) is not { } run
            || !Modes.TryGetValue(run.Stage.a_eType, out var rules)
        )
        {
            return new Reply().AddTable().AddTable().AddTable();
        }

        var (ledger, won) = (call.LedgerOf(hero.Account), call.Byte("btSuccess") != 0);
        var record = run.End(
            ledger,
            won ? KQ_StageResult.Perfect : KQ_StageResult.Failed,
            call.Int("iUsePotionCount"),
            !won
                ? null
                : () =>
                {
                    run.ReadTerms<PromisedReward>().PayTo(hero, ledger);
                    rules.OnWon(run, ledger);
                }
        );
        return new Reply().AddTable(ledger.ChangedResources).AddTable(record).AddTable(ledger.GrantedItems);
    }

    protected virtual bool IsFree(WebCall call, Hero hero, KQ_StageData stage) => false;

    protected abstract List<Price> PriceOf(RunRequest request);

    protected abstract PromisedReward DrawReward(RunRequest request);

    /// <summary>For what a victory brings and counts for beyond what was promised.</summary>
    protected virtual void OnWon(StageRun run, Ledger ledger) { }

    protected static IEnumerable<ShopRow> FindShopRows(RunRequest request, KQ_ShopTabType tab, int difficulty) =>
        Catalogue.Rows(request.Hero.Service).Where(row => row.Tab == tab && row.Difficulty == difficulty);
}

/// <summary>What a run has been promised. A piece is the text of its row.</summary>
internal sealed record PromisedReward(List<PromisedGoods> Goods, List<string> Pieces)
{
    public void PayTo(Hero hero, Ledger ledger)
    {
        Goods.ForEach(share => ledger.Pay(KQ_ResourceData.GetResourceType(share.Kind), share.Count));
        Pieces.ForEach(piece => ledger.Grant(hero, Items.FromRow(JsonNode.Parse(piece)!)!));
    }
}

internal sealed record PromisedGoods(KQ_ShopGoodsType Kind, int Count);
