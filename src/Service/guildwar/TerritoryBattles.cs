using static Orvane.Game.KQ_GuildChartDataMgr;

namespace Orvane.Service;

/// <summary>A battle for a territory: the join draws what it can bring, and the result pays for the waves that were won.</summary>
internal static class TerritoryBattles
{
    public const int Waves = 3;

    private const int OdinShort = -101;
    private const int KeyShort = -102;
    private const int Places = 5;
    private const int ItemsBeyondWaves = 2;

    public static int PointsAWave => WarValue(KQ_GuildTerritoryBasicType.OneWaveClearPoint);

    [Answers(KQ_API.kq_guild_territory_join)]
    public static Reply Join(WebCall call)
    {
        var (hero, stage) = (Hero.HeldBy(call), StageRun.RowOf(call.Int("iStageID")));
        var (guild, land) = (Guild.Of(call.Service, hero.Account), LandOf(stage));
        Refusal.Unless(PlunderDays.Running(call.Service) == null, KQ_AccountCtrl.StageClosed);
        Refusal.Unless(guild != null && stage != null && land != null);
        long[] party = [.. Enumerable.Range(1, Places).Select(at => call.Long($"lTargetNo{at}")).Where(mate => mate != 0), hero.Account];
        Refusal.Unless(party.Distinct().Count() == party.Length && party.All(one => guild.PositionOf(one) != null));

        var ledger = call.LedgerOf(hero.Account);
        var run = StageRun.Start(new(ledger, hero, stage), Price, () => Draw(hero, stage, guild, land));
        var spoils = run.Promised<Spoils>();
        return new Reply()
            .Table(ledger.ChangedResources)
            .Table(new Row { ["GoodsType"] = spoils.Stone, ["Count"] = spoils.StonesAWave })
            .Table(spoils.Pieces.Select(piece => new Row(JsonNode.Parse(piece)!)));

        // Whoever offers odin has seen no key. But the last one, which he had paid unheard, has just come back.
        List<Price> Price()
        {
            bool withOdin = call.Int("btOdin") != 0 && ledger.Amount(KQ_ResourceType.Territory_key) == 0;
            var row = Catalogue.Rows(call.Service).First(row =>
                row.Tab == KQ_ShopTabType.territory && row.PriceType == (withOdin ? KQ_ShopPriceType.odin : KQ_ShopPriceType.terrikey));
            return [new(row.Currency!.Value, row.Price, withOdin ? OdinShort : KeyShort)];
        }
    }

    /// <summary>So that nothing which befalls the game later in the battle can take it back.</summary>
    [Answers("kq_guild_territory_wave")]
    public static Reply WinWave(WebCall call)
    {
        PayWaves(call, isOver: false);
        return new Reply();
    }

    [Answers(KQ_API.kq_guild_territory_result)]
    public static Reply Finish(WebCall call)
    {
        var (run, ledger, granted) = PayWaves(call, isOver: true);
        run.End(ledger, result: null, call.Int("iPotion"));
        return new Reply().Table(ledger.ChangedResources)
            .Table(run.Hero.Record.a_vITEMs.FindAll(item => granted.Contains(item.a_lGUID)).Select(run.Hero.RowOf));
    }

    /// <summary>Pays what has been won since the last time, and gives all pieces of the battle that are in the bag.</summary>
    private static (StageRun Run, Ledger Ledger, List<long> Granted) PayWaves(WebCall call, bool isOver)
    {
        var hero = Hero.HeldBy(call);
        var run = StageRun.Of(hero, call.Int("iStageID"));
        if (run == null || LandOf(run.Stage) is not { } land)
            throw new Refusal(KQ_AccountCtrl.NoTerritoryRun);

        var (ledger, spoils) = (call.LedgerOf(hero.Account), run.Promised<Spoils>());
        int waves = Math.Clamp(call.Int("iPoint") / PointsAWave, spoils.Waves, Waves);
        int won = waves - spoils.Waves;
        ledger.Pay(KQ_ResourceData.GetResourceType(spoils.Stone), spoils.StonesAWave * won);
        List<long> granted = [.. spoils.Granted ?? []];
        foreach (string text in spoils.Pieces.Take(PiecesOf(waves)).Skip(PiecesOf(spoils.Waves)))
        {
            var piece = Items.FromRow(JsonNode.Parse(text)!)!;
            if (ledger.Grant(hero, piece))
                granted.Add(piece.a_lGUID);
        }

        run.Note(spoils with { Waves = waves, Granted = granted });

        // Also for one who was expelled meanwhile: he has paid for the battle, and reads what it has won.
        if (Guild.Find(call.Service, spoils.Guild) is { } guild)
        {
            WarStandings.CountBattle(call.Service, guild.Id, hero.Account, land.a_iID, won * PointsAWave, isOver);
            guild.AddHonour(hero.Account, won * m_dicExpMethodDATA[KQ_GuildMethodType.territory]);
        }

        return (run, ledger, granted);

        static int PiecesOf(int waves) => waves == 0 ? 0 : waves + ItemsBeyondWaves;
    }

    private static KQ_GuildTerritoryMapData? LandOf(KQ_StageData? stage) =>
        WarStandings.Lands.FirstOrDefault(land => land.a_iTerritoryStageID == stage?.a_iID);

    /// <summary>The best pieces come last, since only the last waves pay them.</summary>
    private static Spoils Draw(Hero hero, KQ_StageData stage, Guild guild, KQ_GuildTerritoryMapData land)
    {
        int hotTime = RunLimits.EventBonus(hero.Service, KQ_EventType.hottime_advancestone, hero.Service.Now);
        var pieces = Enumerable.Range(0, Waves + ItemsBeyondWaves).Select(_ => StageRun.DrawGrade(hero.Service, stage)).Order()
            .Select(grade => Items.Make(stage.a_vDropGroup!.PickITEM(hero.Record.a_vClassData)!, grade));
        return new(
            guild.Id, KQ_ShopGoodsType.UpgradeStone_fire + Chance.Range(0, (int)KQ_ElementType.Count),
            (1 + land.a_iID) * (100 + hotTime) / 100,
            [.. pieces.Select(piece => Items.RowOf(piece).Node.ToString())]);
    }

    /// <summary>What a run has been promised. A piece is the text of its row.</summary>
    /// <param name="Waves">Those that have been paid.</param>
    /// <param name="Granted">What they have put into the bag. The game takes it in when the battle is over.</param>
    private sealed record Spoils(
        int Guild, KQ_ShopGoodsType Stone, int StonesAWave, List<string> Pieces, int Waves = 0, List<long>? Granted = null);
}
