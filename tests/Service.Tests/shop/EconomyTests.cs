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

    [Fact]
    public void Every_useful_resource_can_be_obtained_and_useless_ones_are_never_paid()
    {
        long account = LogIn("Ada").Account;

        // New players own some resources from the start. Within two days, they also have those that recharge.
        Service.Advance(TimeSpan.FromDays(2));
        InService(() =>
        {
            var ledger = new Ledger(Service, account, "test");
            var allResources = LoadResources();

            // All others come from the shop, from missions, or from the first victory in a stage.
            HashSet<KQ_ResourceType> obtainable =
            [
                .. allResources.Where(type => ledger.AmountOf(type) > 0),
                .. Catalogue.Rows(Service).SelectMany(ContentsOf).Select(content => content.Type),
                .. Rows<KQ_MissionData>(KQ_ChartType.Mission).Select(RewardOf),
                .. ExtraRewardsOf(Rows<KQ_StageData>(KQ_ChartType.Stage)),
            ];

            Assert.Empty(obtainable.Intersect(Useless));
            Assert.Empty(allResources.Except(obtainable).Except(Useless).Except(InNoTable));
        });
    }

    [Fact]
    public void Every_currency_can_be_obtained_by_the_time_it_is_first_needed()
    {
        long account = LogIn("Ada").Account;

        // New players own some resources from the start. Within two days, they also have those that recharge.
        Service.Advance(TimeSpan.FromDays(2));
        InService(() =>
        {
            var ledger = new Ledger(Service, account, "test");

            // The adventure has several chapters. For each resource, find the first one in which players can spend it.
            var firstChapterOfUse = FindUses()
                .GroupBy(use => use.Type, use => use.Chapter)
                .ToDictionary(uses => uses.Key, uses => uses.Min());

            // Players can use everything that they get.
            Assert.Empty(LoadResources().Except(firstChapterOfUse.Keys).Except(Useless).Except(InNoTable));

            // In that chapter, players must already be able to earn or buy the resource.
            foreach (var resourcesOfChapter in firstChapterOfUse.GroupBy(use => use.Value, use => use.Key))
            {
                var obtainable = FindObtainableBy(chapter: resourcesOfChapter.Key, ledger);
                Assert.Empty(resourcesOfChapter.Except(obtainable).Except(InNoTable));
            }
        });
    }

    /// <summary>
    /// Tries all orders in which a player can buy one thing and pay with it for the next. All prices are those of a
    /// sale, the club bonus is active, and drawn items are sold again. Offers that can be bought only once are gifts,
    /// so they are left out.
    /// </summary>
    [Fact]
    public void No_cycle_of_buying_and_selling_makes_a_profit() =>
        InService(() =>
        {
            var trades = Offers
                .Where(row => row is { Currency: not null, Once: false, IsBundle: false })
                .Select(CreateTrade)
                .ToList();
            foreach (var start in trades.Select(trade => trade.Currency).Distinct())
            {
                // Begin with one unit of a currency. For each resource, this is how much of that currency one unit can
                // be turned into. Each round adds one more purchase to the cycle.
                var worth = new Dictionary<KQ_ResourceType, double> { [start] = 1 };
                for (int round = 0; round < trades.Count; round++)
                {
                    foreach (var trade in trades)
                    {
                        double worthOfContents = trade.Contents.Sum(content =>
                            content.Amount * worth.GetValueOrDefault(content.Type)
                        );
                        double worthOfCurrency = trade.Bonus * worthOfContents / trade.Price;
                        // A cycle must always lose something, so getting everything back counts as a profit, too.
                        bool isProfit = trade.Currency == start && worthOfCurrency >= 1;
                        Assert.False(
                            isProfit,
                            $"A cycle that begins with row {trade.Id} turns one {start} into {worthOfCurrency:0.00}"
                        );

                        double knownWorth = worth.GetValueOrDefault(trade.Currency);
                        worth[trade.Currency] = Math.Max(knownWorth, worthOfCurrency);
                    }
                }
            }
        });

    [Fact]
    public void No_smithy_upgrade_raises_the_sale_price_of_an_item_by_more_than_it_costs() =>
        InService(() =>
        {
            // Try one item of each core level, in each grade below the highest one.
            foreach (var row in Rows<KQ_ItemData>(KQ_ChartType.Item).DistinctBy(row => row.a_iCoreLevel))
            {
                for (var grade = KQ_ItemGradeType.normal; grade < KQ_ItemGradeType.imperishability; grade++)
                    AssertNoUpgradePaysOff(Items.CreateItem(row, grade));
            }
        });

    private static void AssertNoUpgradePaysOff(KQ_GearItem item)
    {
        // Levelling up uses up another item, which could have been sold, too.
        var levelledUp = item.Copy(copy => Growth.AddExperience(copy, Growth.GetMaterialExperience(item)));
        int costsOfLevellingUp = item.SalePrice + Growth.GetPrice(item, item, bOdin: false);
        Assert.True(levelledUp.SalePrice - item.SalePrice < costsOfLevellingUp, $"Levelling up {item.a_eGrade}");

        var ofHighestLevel = item.Copy(copy => copy.a_iUpgrade = Smithing.BaseMaxLevel);
        var upgraded = ofHighestLevel.Copy(Smithing.Advance);
        Assert.True(
            upgraded.SalePrice - ofHighestLevel.SalePrice < Smithing.GetMixPrice(ofHighestLevel),
            $"Upgrading {item.a_eGrade}"
        );

        var reinforced = ofHighestLevel.Copy(copy => copy.a_iReinforce++);
        int priceOfFirstStep = KQ_ReinforceData.GetData(1)!.a_iGoldCost;
        Assert.True(reinforced.SalePrice - ofHighestLevel.SalePrice < priceOfFirstStep, $"Reinforcing {item.a_eGrade}");
    }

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
    private HashSet<KQ_ResourceType> FindObtainableBy(int chapter, Ledger ledger)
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
            .. LoadResources().Where(type => ledger.AmountOf(type) > 0),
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

            double averageAmount = (prize.Least + Math.Max(prize.Least, prize.Most)) / 2.0;
            return new Content(prize.Resource, timesDrawn * averageAmount);
        });
    }

    private sealed record Content(KQ_ResourceType Type, double Amount);

    /// <summary>What players pay for a row of the shop, and what they get for it.</summary>
    /// <param name="Bonus">Factor by which the club raises the contents.</param>
    private sealed record Trade(int Id, KQ_ResourceType Currency, int Price, List<Content> Contents, double Bonus);
}
