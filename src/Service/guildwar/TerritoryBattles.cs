using System.Text.Json.Serialization;
using static Orvane.Game.KQ_GuildChartDataMgr;

namespace Orvane.Service;

/// <summary>
/// Battles for a territory, which consist of several waves of monsters. The rewards of all waves are drawn when the
/// player starts the battle, and paid as the waves are won.
/// </summary>
internal static class TerritoryBattles
{
    public const int WaveCount = 3;

    private const int MaxCompanions = 5;

    /// <summary>The first wave brings this many more items than each other wave.</summary>
    private const int ExtraItemsOfFirstWave = 2;

    public static int PointsPerWave => WarValue(KQ_GuildTerritoryBasicType.OneWaveClearPoint);

    /// <summary>
    /// Starts a battle for one of the territories that guilds fight over, alone or with companions from the guild. It
    /// costs a key or odin (the paid currency). The reply says what a won battle pays.
    /// </summary>
    [Answers(KQ_API.kq_guild_territory_join)]
    public static Reply Join(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        var stage = StageRun.FindStageData(call.Int("iStageID"));
        var guild = Guild.FindByMember(call.Service, hero.Account);
        var territory = TerritoryOf(stage);

        // The territories are closed during the plunder, the other battle of the guilds.
        bool isPlunderOn = PlunderDays.Running(call.Service) != null;
        Refusal.ThrowUnless(!isPlunderOn, KQ_AccountCtrl.StageClosed);
        Refusal.ThrowUnless(guild != null && stage != null && territory != null);
        CheckCompanions(call, hero, guild);

        var ledger = call.LedgerOf(hero.Account);
        var price = GetPrice(call.Service, withOdin: call.Int("btOdin") != 0);
        var reward = DrawReward(hero, stage, guild, territory);
        StageRun.Start(new(ledger, hero, stage), [price], reward);
        return new Reply()
            .AddTable(ledger.ChangedResources)
            .AddTable(new ReplyRow { ["GoodsType"] = reward.Stone, ["Count"] = reward.StonesPerWave })
            .AddTable(reward.Items.Select(json => new ReplyRow(JsonNode.Parse(json)!)));
    }

    /// <summary>
    /// Refuses a battle unless all companions are different players, and members of the hero's guild.
    /// </summary>
    private static void CheckCompanions(WebCall call, Hero hero, Guild guild)
    {
        const int noCompanion = 0;
        var companions = Enumerable
            .Range(1, MaxCompanions)
            .Select(number => call.Long($"lTargetNo{number}"))
            .Where(account => account != noCompanion);
        long[] party = [.. companions, hero.Account];
        Refusal.ThrowUnless(party.Distinct().Count() == party.Length);
        Refusal.ThrowUnless(party.All(account => guild.PositionOf(account) != null));
    }

    private static Price GetPrice(LocalService service, bool withOdin)
    {
        var priceType = withOdin ? KQ_ShopPriceType.odin : KQ_ShopPriceType.terrikey;
        int errorCode = withOdin ? KQ_AccountCtrl.NotEnoughOdinForWar : KQ_AccountCtrl.NotEnoughWarKeys;
        var offer = Catalogue
            .Rows(service)
            .First(row => row.Tab == KQ_ShopTabType.territory && row.PriceType == priceType);
        return new Price(offer.Currency!.Value, offer.Price, errorCode);
    }

    /// <summary>
    /// Pays a wave as soon as it is won, so that the player keeps its reward if the game crashes later in the battle.
    /// </summary>
    [Answers("kq_guild_territory_wave")]
    public static Reply WinWave(WebCall call)
    {
        var run = FindBattle(call);
        PayWonWaves(run, call.LedgerOf(run.Hero.Account), totalPoints: call.Int("iPoint"), isOver: false);
        return new Reply();
    }

    /// <summary>
    /// Ends a battle and pays the waves that have not been paid yet. The reply lists the items of all waves.
    /// </summary>
    [Answers(KQ_API.kq_guild_territory_result)]
    public static Reply Finish(WebCall call)
    {
        var run = FindBattle(call);
        var ledger = call.LedgerOf(run.Hero.Account);
        var grantedItems = PayWonWaves(run, ledger, totalPoints: call.Int("iPoint"), isOver: true);
        run.End(ledger, result: null, potions: call.Int("iPotion"));
        var items = run.Hero.Record.a_vITEMs.Where(item => grantedItems.Contains(item.a_lGUID));
        return new Reply().AddTable(ledger.ChangedResources).AddTable(items.Select(run.Hero.ItemRowOf));
    }

    private static StageRun FindBattle(WebCall call)
    {
        var run = StageRun.Find(Hero.GetForUpdate(call), call.Int("iStageID"));
        if (run == null || TerritoryOf(run.Stage) == null)
            throw new Refusal(KQ_AccountCtrl.NoTerritoryRun);
        return run;
    }

    /// <summary>
    /// Pays the waves of a territory battle that were won since the last call, and gives the guild their points.
    /// </summary>
    /// <param name="totalPoints">The points of the whole battle so far, as reported by the client.</param>
    /// <param name="isOver">The member's number of battles only rises when the battle is over.</param>
    /// <returns>The serial numbers of all items that the battle has put into the bag so far.</returns>
    private static List<long> PayWonWaves(StageRun run, Ledger ledger, int totalPoints, bool isOver)
    {
        // What the battle can earn was drawn at its start, and is stored with the run.
        var reward = run.ReadTerms<Reward>();

        // Waves that have been paid stay paid, whatever the client reports.
        int wonWaves = Math.Clamp(totalPoints / PointsPerWave, reward.PaidWaves, WaveCount);
        int newWaves = wonWaves - reward.PaidWaves;
        ledger.Grant(KQ_ResourceData.GetResourceType(reward.Stone), reward.StonesPerWave * newWaves);

        // The items are in the order of the waves.
        var itemsOfNewWaves = reward.Items.Take(ItemCountUntil(wonWaves)).Skip(ItemCountUntil(reward.PaidWaves));
        var newItems = GrantItems(run.Hero, ledger, itemsOfNewWaves);
        List<long> grantedItems = [.. reward.GrantedItems ?? [], .. newItems];
        run.SaveTerms(reward with { PaidWaves = wonWaves, GrantedItems = grantedItems });
        AddGuildPoints(run, reward.Guild, newWaves, isOver);
        return grantedItems;
    }

    /// <summary>Grants items, and returns the serial numbers of those that fitted into the bag.</summary>
    private static List<long> GrantItems(Hero hero, Ledger ledger, IEnumerable<string> itemRows)
    {
        List<long> itemsInBag = [];
        foreach (string itemRow in itemRows)
        {
            var item = Items.FromRow(JsonNode.Parse(itemRow)!)!;
            bool isInBag = ledger.GrantItem(hero, item);
            if (isInBag)
                itemsInBag.Add(item.a_lGUID);
        }

        return itemsInBag;
    }

    /// <param name="guildId">
    /// The guild for which the player started the battle. It gets the points even if it has expelled the player since.
    /// </param>
    private static void AddGuildPoints(StageRun run, int guildId, int newWaves, bool isOver)
    {
        var service = run.Hero.Service;
        var guild = Guild.Find(service, guildId);
        if (guild == null)
            return;

        int territory = TerritoryOf(run.Stage)!.a_iID;
        WarStandings.AddBattle(service, guild.Id, run.Hero.Account, territory, newWaves * PointsPerWave, isOver);
        guild.AddHonour(run.Hero.Account, newWaves * m_dicExpMethodDATA[KQ_GuildMethodType.territory]);
    }

    /// <summary>Returns how many items all waves bring together, up to and including the given one.</summary>
    private static int ItemCountUntil(int wave) => wave == 0 ? 0 : wave + ExtraItemsOfFirstWave;

    private static KQ_GuildTerritoryMapData? TerritoryOf(KQ_StageData? stage) =>
        stage == null
            ? null
            : WarStandings.Territories.FirstOrDefault(territory => territory.a_iTerritoryStageID == stage.a_iID);

    /// <summary>
    /// Draws what a battle for a territory will pay: upgrade stones of a random element for each wave, and items.
    /// </summary>
    private static Reward DrawReward(Hero hero, KQ_StageData stage, Guild guild, KQ_GuildTerritoryMapData territory)
    {
        // The stones of all elements follow each other in the list of goods, and "fire" is the first.
        var stone = KQ_ShopGoodsType.UpgradeStone_fire + LocalRandom.Range(0, (int)KQ_ElementType.Count);
        int bonusPercent = RunLimits.GetEventBonusPercent(
            hero.Service,
            KQ_EventType.hottime_advancestone,
            hero.Service.Now
        );

        // The ids of the territories are their order, from the easiest to the hardest.
        int stonesPerWave = (1 + territory.a_iID) * (100 + bonusPercent) / 100;
        var items = DrawItems(hero, stage);
        return new(guild.Id, stone, stonesPerWave, [.. items.Select(item => Items.RowOf(item).Node.ToString())]);
    }

    /// <summary>
    /// Draws the items that a battle will pay for its waves. The best ones come last, so that players must win the last
    /// waves to get them.
    /// </summary>
    private static IEnumerable<KQ_GearItem> DrawItems(Hero hero, KQ_StageData stage)
    {
        var grades = Enumerable
            .Range(0, ItemCountUntil(WaveCount))
            .Select(_ => StageRun.DrawGrade(hero.Service, stage))
            .Order();
        return grades.Select(grade => Items.CreateItem(stage.a_vDropGroup!.PickITEM(hero.Record.a_vClassData)!, grade));
    }

    /// <summary>
    /// What a battle pays, and how much of it has been paid. It is stored with the run as JSON, which keeps the old
    /// names of its members.
    /// </summary>
    /// <param name="Guild">The guild that the player started the battle for.</param>
    /// <param name="Items">The items of all waves, each as the JSON text of its row.</param>
    /// <param name="GrantedItems">
    /// The serial numbers of the paid items that fitted into the bag. All others were sent by mail.
    /// </param>
    private sealed record Reward(
        int Guild,
        KQ_ShopGoodsType Stone,
        [property: JsonPropertyName("StonesAWave")] int StonesPerWave,
        [property: JsonPropertyName("Pieces")] List<string> Items,
        [property: JsonPropertyName("Waves")] int PaidWaves = 0,
        [property: JsonPropertyName("Granted")] List<long>? GrantedItems = null
    );
}
