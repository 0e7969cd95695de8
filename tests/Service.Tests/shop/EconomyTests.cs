using Orvane.Game;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service.Tests;

/// <summary>
/// Checks all tables together: every useful resource can be obtained, and no cycle of trades makes a profit.
/// </summary>
public sealed class EconomyTests : RunningService
{
    private static readonly KQ_ResourceType[] Useless =
    [
        magicstone,
        ori_ingot,
        mithril_ingot,
        thorium_ingot,
        supp_point,
        RealTimeRaid_key,
    ];

    /// <summary>
    /// No table pays these resources. The first two are earned from friends and free fights, and the others only
    /// represent a choice.
    /// </summary>
    private static readonly KQ_ResourceType[] InNoTable =
    [
        friendship,
        free_fight_buff_ticket,
        upgradestone_bundle,
        tribute_choice,
    ];

    /// <summary>All rows that players see in the shop.</summary>
    private IEnumerable<ShopRow> Offers => Catalogue.Rows(Service).Where(row => row.Tab < KQ_ShopTabType.count);

    /// <summary>
    /// Players own some resources from the start. They get others from the shop, from missions, or for the first
    /// victory in a stage.
    /// </summary>
    [Fact]
    public void Every_useful_resource_can_be_obtained()
    {
        var obtainable = FindObtainable();

        Assert.Empty(LoadUsefulResources().Except(obtainable));
    }

    /// <summary>The tables list some resources that players could not spend anywhere.</summary>
    [Fact]
    public void Players_never_get_useless_resources()
    {
        var obtainable = FindObtainable();

        Assert.Empty(Useless.Intersect(obtainable));
    }

    [Fact]
    public void Every_useful_resource_can_be_spent()
    {
        var spendable = InService(() => FindUses().Select(use => use.Type).ToList());

        Assert.Empty(LoadUsefulResources().Except(spendable));
    }

    /// <summary>The adventure has several chapters. Most of them open new ways to spend resources.</summary>
    [Fact]
    public void Every_resource_can_be_obtained_in_the_chapter_in_which_players_first_need_it()
    {
        var ownedFromStart = FindOwnedFromStart();
        InService(() =>
        {
            foreach (var (resource, chapter) in FindChaptersOfFirstUse())
                Assert.Contains(resource, FindObtainableBy(chapter, ownedFromStart));
        });
    }

    /// <summary>
    /// In a cycle, players buy something, pay with it for the next purchase, and so on, until they get the first
    /// currency back. This test assumes the lowest prices and the highest bonuses.
    /// </summary>
    [Fact]
    public void No_cycle_of_purchases_makes_a_profit()
    {
        var trades = FindRepeatableTrades();

        foreach (var currency in trades.Select(trade => trade.Currency).Distinct())
        {
            // Players who pay one unit of the currency must get less than one back.
            var (amount, firstRow) = FindBestCycle(currency, trades);
            Assert.True(amount < 1, $"A cycle that begins with row {firstRow} turns one {currency} into {amount:0.00}");
        }
    }

    /// <summary>Without this rule, players could earn any amount of gold in the smithy.</summary>
    [Fact]
    public void Levelling_up_an_item_costs_more_than_it_adds_to_the_sale_price()
    {
        ForEachCoreLevelAndGrade(item =>
        {
            // The material is an equal item, which could have been sold, too.
            var material = item;
            var levelledUp = item.Copy(copy => Growth.AddExperience(copy, Growth.GetMaterialExperience(material)));
            int gain = levelledUp.SalePrice - item.SalePrice;

            int costs = material.SalePrice + Growth.GetPrice(item, material, bOdin: false);
            Assert.True(gain < costs, $"{item.a_eGrade}");
        });
    }

    [Fact]
    public void Raising_the_grade_of_an_item_costs_more_than_it_adds_to_the_sale_price()
    {
        ForEachCoreLevelAndGrade(item =>
        {
            // Only items of the highest level can get the next grade.
            var before = item.Copy(copy => copy.a_iUpgrade = Smithing.BaseMaxLevel);
            var after = before.Copy(Smithing.Advance);
            int gain = after.SalePrice - before.SalePrice;

            // The cheapest way to the next grade is to mix two items.
            int lowestPrice = Smithing.GetMixPrice(before);
            Assert.True(gain < lowestPrice, $"{item.a_eGrade}");
        });
    }

    [Fact]
    public void Reinforcing_an_item_costs_more_than_it_adds_to_the_sale_price()
    {
        ForEachCoreLevelAndGrade(item =>
        {
            // Reinforcement adds the most to the price of an item that has the highest level.
            var before = item.Copy(copy => copy.a_iUpgrade = Smithing.BaseMaxLevel);
            var after = before.Copy(copy => copy.a_iReinforce++);
            int gain = after.SalePrice - before.SalePrice;

            // An item is reinforced in steps. The first one is the cheapest.
            var pricesOfFirstStep = Reinforcement.GetPrice(KQ_ReinforceCostType.normal, KQ_ReinforceData.GetData(1)!);
            int goldPrice = pricesOfFirstStep.Single(price => price.Type == gold).Amount;
            Assert.True(gain < goldPrice, $"{item.a_eGrade}");
        });
    }

    /// <summary>Checks one item of each core level, in each grade below the highest one.</summary>
    private void ForEachCoreLevelAndGrade(Action<KQ_GearItem> check) =>
        InService(() =>
        {
            foreach (var row in Rows<KQ_ItemData>(KQ_ChartType.Item).DistinctBy(row => row.a_iCoreLevel))
            {
                for (var grade = KQ_ItemGradeType.normal; grade < KQ_ItemGradeType.imperishability; grade++)
                    check(Items.CreateItem(row, grade));
            }
        });

    /// <summary>
    /// Returns what players can buy again and again. Offers that can be bought only once are gifts, and may be worth
    /// more than their price.
    /// </summary>
    private List<Trade> FindRepeatableTrades() =>
        InService(() =>
            Offers
                .Where(row => row is { Currency: not null, Once: false, IsBundle: false })
                .Select(CreateTrade)
                .ToList()
        );

    /// <summary>
    /// Finds the purchases that turn one unit of a currency into the most of the same currency. Returns this amount,
    /// and the row of the shop with which they begin.
    /// </summary>
    private static (double Amount, int FirstRow) FindBestCycle(KQ_ResourceType currency, List<Trade> trades)
    {
        // For each resource, this is how much of the currency one unit can be turned into. Each round adds one more
        // purchase to the cycle.
        var worth = new Dictionary<KQ_ResourceType, double> { [currency] = 1 };
        var best = (Amount: 0.0, FirstRow: 0);
        for (int round = 0; round < trades.Count; round++)
        {
            foreach (var trade in trades)
            {
                double worthOfContents = trade.Contents.Sum(content =>
                    content.Amount * worth.GetValueOrDefault(content.Type)
                );
                double worthOfPaidUnit = trade.Bonus * worthOfContents / trade.Price;
                if (trade.Currency != currency)
                    worth[trade.Currency] = Math.Max(worth.GetValueOrDefault(trade.Currency), worthOfPaidUnit);
                else if (worthOfPaidUnit > best.Amount)
                    best = (worthOfPaidUnit, trade.Id);
            }
        }

        return best;
    }

    /// <summary>
    /// Returns what players own without doing anything: the resources from the start, and those that recharge within
    /// two days.
    /// </summary>
    private HashSet<KQ_ResourceType> FindOwnedFromStart()
    {
        long account = LogIn("Ada").Account;
        Service.AdvanceClock(TimeSpan.FromDays(2));
        return InService(() =>
        {
            var ledger = new Ledger(Service, account, "test");
            return LoadResources().Where(type => ledger.AmountOf(type) > 0).ToHashSet();
        });
    }

    /// <summary>
    /// Returns all resources that players can get: from the start, from the shop, from missions, or for the first
    /// victory in a stage.
    /// </summary>
    private HashSet<KQ_ResourceType> FindObtainable()
    {
        var ownedFromStart = FindOwnedFromStart();
        return InService(() =>
            (HashSet<KQ_ResourceType>)
                [
                    .. ownedFromStart,
                    .. Catalogue.Rows(Service).SelectMany(ContentsOf).Select(content => content.Type),
                    .. Rows<KQ_MissionData>(KQ_ChartType.Mission).Select(RewardOf),
                    .. ExtraRewardsOf(Rows<KQ_StageData>(KQ_ChartType.Stage)),
                ]
        );
    }

    /// <summary>Returns all resources that players need, without those that no table pays.</summary>
    private List<KQ_ResourceType> LoadUsefulResources() =>
        InService(() => LoadResources().Except(Useless).Except(InNoTable).ToList());

    private static IEnumerable<T> Rows<T>(KQ_ChartType table)
        where T : KQ_ChartData => KQ_GlobalChartMGR.a_inst.GetRows<T>(table);

    private static List<KQ_ResourceType> LoadResources() =>
        [.. Rows<KQ_ResourceData>(KQ_ChartType.Resource).Select(row => row.a_eType)];

    private static KQ_ResourceType RewardOf(KQ_MissionData mission) =>
        IconKinds.ResourceOfReward[mission.a_eRewardType];

    /// <summary>Returns the resources that the stages pay once, after the first victory.</summary>
    private static IEnumerable<KQ_ResourceType> ExtraRewardsOf(IEnumerable<KQ_StageData> stages) =>
        stages
            .Select(stage => stage.a_vExtraRewardDATA)
            .Where(reward => reward?.a_eRewardsTYPE == KQ_ExtraRewardTYPE.resource)
            .Select(reward => (KQ_ResourceType)reward!.a_iRewardsID);

    /// <summary>Assumes the price of a sale and the bonus of the club. Drawn items count as sold.</summary>
    private Trade CreateTrade(ShopRow row)
    {
        int salePercent = Service.Timetable.Rows.Where(phase => phase.Name == "shop").Max(phase => phase.Value);
        bool canBeOnSale = row.Sale || Catalogue.Find(Service, row.PartOf)?.Sale == true;
        double clubBonus = row.Tab == KQ_ShopTabType.jewel ? 1 + Offers.Max(offer => offer.BuffValue) / 100 : 1;
        var parts = Catalogue.PartsOf(Service, row);
        return new Trade(
            row.Id,
            row.Currency!.Value,
            Catalogue.PriceOf(row, canBeOnSale ? salePercent : 0),
            [.. ContentsOf(row), .. parts.SelectMany(ContentsOf)],
            clubBonus
        );
    }

    /// <summary>
    /// Returns the chapter in which a mode opens: the chapter of the adventure that it requires, or the chapter that
    /// players reach at the required level. They gain about one level per stage at first.
    /// </summary>
    private static int ChapterOf(KQ_StageData? stage) =>
        stage switch
        {
            null => 1,
            { a_eType: KQ_StageType.mission } => stage.a_iChapter,
            { a_vRequired: null, a_iLevelREV: > 0 } => (stage.a_iLevelREV - 1) / 12 + 1,
            _ => ChapterOf(stage.a_vRequired),
        };

    /// <summary>Returns the first chapter in which players can spend each resource.</summary>
    private Dictionary<KQ_ResourceType, int> FindChaptersOfFirstUse() =>
        FindUses().GroupBy(use => use.Type, use => use.Chapter).ToDictionary(uses => uses.Key, uses => uses.Min());

    /// <summary>
    /// Returns each resource that players can spend, with the chapter in which its use opens. The screens in town are
    /// open from chapter 1.
    /// </summary>
    private IEnumerable<(KQ_ResourceType Type, int Chapter)> FindUses()
    {
        const int Town = 1;
        foreach (var stage in Rows<KQ_StageData>(KQ_ChartType.Stage))
        {
            int chapter = ChapterOf(stage);
            var key = KQ_ResourceData.GetResourceType(stage.a_eType);
            if (key != KQ_ResourceType.count)
                yield return (key, chapter);
            if (stage.a_btServiceablePotion > 0)
                yield return (hp_potion, chapter);
        }

        foreach (var currency in Offers.Select(row => row.Currency).OfType<KQ_ResourceType>())
            yield return (currency, Town);

        // What ancient sets need.
        var ancientCosts = Rows<KQ_AncientSkillLiberateData>(KQ_ChartType.Ancient_Skill_Liberate);
        foreach (var material in ancientCosts.SelectMany(costs => costs.a_eMaterialIDs))
            yield return (material, Town);

        // What the smithy needs.
        var grades = Rows<KQ_ItemGradeData>(KQ_ChartType.ItemGrade).ToList();
        if (grades.Exists(grade => grade.a_iGradeupItem > 0))
        {
            for (var halcon = fire_halcon; halcon <= dark_halcon; halcon++)
                yield return (halcon, Town);
        }

        if (grades.Exists(grade => grade.a_iCostumeStone > 0))
            yield return (costume_stone, Town);

        foreach (var way in Enum.GetValues<KQ_ReinforceCostType>())
        {
            var prices = KQ_ReinforceData.a_vDATA.SelectMany(step => Reinforcement.GetPrice(way, step));
            foreach (var price in prices.Where(price => price.Amount > 0))
                yield return (price.Type, Town);
        }

        foreach (var type in new[] { gold_boost, exp_boost, item_boost, suppress_boost, ancient_change_ticket })
            yield return (type, Town);
    }

    /// <summary>
    /// Returns the resources that a player in the given chapter can earn, and those that they can buy with them.
    /// </summary>
    private HashSet<KQ_ResourceType> FindObtainableBy(int chapter, HashSet<KQ_ResourceType> ownedFromStart)
    {
        var stages = Rows<KQ_StageData>(KQ_ChartType.Stage).Where(stage => ChapterOf(stage) <= chapter);
        var missions = Rows<KQ_MissionData>(KQ_ChartType.Mission)
            .Where(mission =>
                mission.a_eMissionType <= KQ_MissionType.monthly
                && ChapterOf(StageRun.FindStageData(mission.a_iStageID)) <= chapter
            );
        HashSet<KQ_ResourceType> obtainable =
        [
            gold,
            .. ownedFromStart,
            .. ExtraRewardsOf(stages),
            .. missions.Select(RewardOf),
        ];

        // What players can buy may pay for something else, so repeat this until nothing new is found.
        int countBefore;
        do
        {
            countBefore = obtainable.Count;
            var affordableOffers = Offers.Where(row =>
                row.PartOf == 0 && (row.Currency == null || obtainable.Contains(row.Currency.Value))
            );
            var contents = affordableOffers
                .SelectMany(row => Catalogue.PartsOf(Service, row).Prepend(row))
                .SelectMany(ContentsOf)
                .Select(content => content.Type)
                .ToList();
            obtainable.UnionWith(contents);
        } while (obtainable.Count > countBefore);

        obtainable.UnionWith(InNoTable);
        return obtainable;
    }

    /// <summary>
    /// Returns the average contents of a shop row. Gear counts as the gold for which the most expensive item of its
    /// grade sells.
    /// </summary>
    private IEnumerable<Content> ContentsOf(ShopRow row)
    {
        if (row.GrantedResource is { } type)
            return [new(type, row.Count + row.BonusCount)];

        var mostExpensiveItem = Rows<KQ_ItemData>(KQ_ChartType.Item)
            .MaxBy(item => item.a_iCoreLevel * item.a_fCostRate)!;
        var prizes = Prize.GetGroup(Service, row.Draw);
        double totalWeight = prizes.Sum(prize => prize.Weight);
        return prizes.Select(prize =>
        {
            double timesDrawn = row.Count * prize.Weight / totalWeight;
            if (prize.Grade != null)
                return new Content(gold, timesDrawn * Items.CreateItem(mostExpensiveItem, prize.Grade.Value).SalePrice);

            double averageAmount = (prize.Least + prize.MaxAmount) / 2.0;
            return new Content(prize.Resource, timesDrawn * averageAmount);
        });
    }

    private sealed record Content(KQ_ResourceType Type, double Amount);

    /// <summary>What players pay for a row of the shop, and what they get for it.</summary>
    /// <param name="Bonus">Factor by which the club raises the contents.</param>
    private sealed record Trade(int Id, KQ_ResourceType Currency, int Price, List<Content> Contents, double Bonus);
}
