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

    private IEnumerable<ShopRow> Offers => Catalogue.Rows(Service).Where(row => row.Tab < KQ_ShopTabType.count);

    [Fact]
    public void Every_useful_resource_can_be_obtained_and_useless_ones_are_never_paid()
    {
        long account = LogIn("Ada").Account;
        Service.Advance(TimeSpan.FromDays(2));
        Service.RunInTransaction(() =>
        {
            var (charts, ledger) = (KQ_GlobalChartMGR.a_inst, new Ledger(Service, account, "look"));
            var all = charts.GetRows<KQ_ResourceData>(KQ_ChartType.Resource).Select(row => row.a_eType).ToList();
            HashSet<KQ_ResourceType> paid =
            [
                .. all.Where(type => ledger.AmountOf(type) > 0),
                .. Catalogue.Rows(Service).SelectMany(Goods).Select(goods => goods.Type),
                .. charts
                    .GetRows<KQ_MissionData>(KQ_ChartType.Mission)
                    .Select(row => IconKinds.ResourceOfReward[row.a_eRewardType]),
                .. charts
                    .GetRows<KQ_StageData>(KQ_ChartType.Stage)
                    .Select(row => row.a_vExtraRewardDATA)
                    .Where(reward => reward?.a_eRewardsTYPE == KQ_ExtraRewardTYPE.resource)
                    .Select(reward => (KQ_ResourceType)reward!.a_iRewardsID),
            ];
            Assert.Empty(paid.Intersect(Useless));
            Assert.Empty(all.Except(paid).Except(Useless).Except(InNoTable));
        });
    }

    [Fact]
    public void Every_currency_can_be_obtained_by_the_time_it_is_first_needed()
    {
        long account = LogIn("Ada").Account;
        Service.Advance(TimeSpan.FromDays(2));
        Service.RunInTransaction(() =>
        {
            var all = KQ_GlobalChartMGR
                .a_inst.GetRows<KQ_ResourceData>(KQ_ChartType.Resource)
                .Select(row => row.a_eType);
            var openings = Uses()
                .GroupBy(use => use.Type, use => use.Chapter)
                .ToDictionary(uses => uses.Key, uses => uses.Min());
            Assert.Empty(all.Except(openings.Keys).Except(Useless).Except(InNoTable));
            foreach (var opening in openings.GroupBy(each => each.Value, each => each.Key))
            {
                Assert.Empty(
                    opening.Except(SourcesBy(opening.Key, new Ledger(Service, account, "look"))).Except(InNoTable)
                );
            }
        });
    }

    // The test uses sale prices and the club bonus, and assumes that drawn items are sold again. It leaves out offers
    // that can be bought only once, because they are gifts.
    [Fact]
    public void No_cycle_of_buying_and_selling_makes_a_profit() =>
        Service.RunInTransaction(() =>
        {
            int sale = Service.Timetable.Rows.Where(row => row.Name == "shop").Max(row => row.Value);
            double club = 1 + Offers.Max(row => row.BuffValue) / 100;
            var trades = Offers
                .Where(row => row is { Currency: not null, Once: false, IsBundle: false })
                .Select(row =>
                    (
                        row.Id,
                        Currency: row.Currency!.Value,
                        Price: Catalogue.PriceOf(
                            row,
                            row.Sale || Catalogue.Find(Service, row.PartOf)?.Sale == true ? sale : 0
                        ),
                        Goods: Goods(row).Concat(Catalogue.PartsOf(Service, row).SelectMany(Goods)).ToList(),
                        Bonus: row.Tab == KQ_ShopTabType.jewel ? club : 1
                    )
                )
                .ToList();
            foreach (var start in trades.Select(trade => trade.Currency).Distinct())
            {
                // For each resource, the largest amount of the starting currency that one unit can be turned into.
                var worth = new Dictionary<KQ_ResourceType, double> { [start] = 1 };
                for (int round = 0; round < trades.Count; round++)
                {
                    foreach (var (id, currency, price, goods, bonus) in trades)
                    {
                        double yield = bonus * goods.Sum(one => one.Amount * worth.GetValueOrDefault(one.Type)) / price;
                        Assert.False(
                            currency == start && yield >= 1,
                            $"A round that begins with row {id} makes {yield:0.00} {start} of one"
                        );
                        worth[currency] = Math.Max(worth.GetValueOrDefault(currency), yield);
                    }
                }
            }
        });

    [Fact]
    public void No_smithy_upgrade_raises_the_sale_price_of_an_item_by_more_than_it_costs() =>
        Service.RunInTransaction(() =>
        {
            foreach (
                var row in KQ_GlobalChartMGR
                    .a_inst.GetRows<KQ_ItemData>(KQ_ChartType.Item)
                    .DistinctBy(row => row.a_iCoreLevel)
            )
            {
                for (var grade = KQ_ItemGradeType.normal; grade < KQ_ItemGradeType.imperishability; grade++)
                {
                    var item = Items.CreateItem(row, grade);
                    var ripe = item.Copy(copy => copy.a_iUpgrade = Smithing.BaseMaxLevel);
                    var fed = item.Copy(copy => Growth.AddExperience(copy, Growth.GetMaterialExperience(item)));
                    Assert.True(
                        fed.SalePrice < 2 * item.SalePrice + Growth.GetPrice(item, item, false),
                        $"Growing {grade}"
                    );
                    Assert.True(
                        ripe.Copy(Smithing.Advance).SalePrice - ripe.SalePrice < Smithing.GetMixPrice(ripe),
                        $"Advancing {grade}"
                    );
                    Assert.True(
                        ripe.Copy(copy => copy.a_iReinforce++).SalePrice - ripe.SalePrice
                            < KQ_ReinforceData.GetData(1)!.a_iGoldCost
                    );
                }
            }
        });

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
    private IEnumerable<(KQ_ResourceType Type, int Chapter)> Uses()
    {
        var charts = KQ_GlobalChartMGR.a_inst;
        foreach (var stage in charts.GetRows<KQ_StageData>(KQ_ChartType.Stage))
        {
            int chapter = ChapterOf(stage);
            if (KQ_ResourceData.GetResourceType(stage.a_eType) is var key and not KQ_ResourceType.count)
                yield return (key, chapter);
            if (stage.a_btServiceablePotion > 0)
                yield return (hp_potion, chapter);
        }

        var bought = Offers.Select(row => row.Currency).OfType<KQ_ResourceType>();
        var fed = charts
            .GetRows<KQ_AncientSkillLiberateData>(KQ_ChartType.Ancient_Skill_Liberate)
            .SelectMany(row => row.a_eMaterialIDs);
        var grades = charts.GetRows<KQ_ItemGradeData>(KQ_ChartType.ItemGrade).ToList();
        var advanced = grades.Exists(grade => grade.a_iGradeupItem > 0) ? Enumerable.Range((int)fire_halcon, 5) : [];
        var grown = grades.Exists(grade => grade.a_iCostumeStone > 0)
            ? [costume_stone]
            : Array.Empty<KQ_ResourceType>();
        var reinforced = KQ_ReinforceData
            .a_vDATA.SelectMany(step =>
                Enum.GetValues<KQ_ReinforceCostType>().SelectMany(way => Reinforcement.GetPrice(way, step))
            )
            .Where(price => price.Amount > 0)
            .Select(price => price.Type);
        KQ_ResourceType[] always = [gold_boost, exp_boost, item_boost, suppress_boost, ancient_change_ticket];
        KQ_ResourceType[] inTown =
        [
            .. bought,
            .. fed,
            .. advanced.Cast<KQ_ResourceType>(),
            .. grown,
            .. reinforced,
            .. always,
        ];
        foreach (var type in inTown)
            yield return (type, 1);
    }

    /// <summary>
    /// Returns the resources that a player in the given chapter can earn, and those that they can buy with them.
    /// </summary>
    private HashSet<KQ_ResourceType> SourcesBy(int chapter, Ledger ledger)
    {
        var charts = KQ_GlobalChartMGR.a_inst;
        var stages = charts
            .GetRows<KQ_StageData>(KQ_ChartType.Stage)
            .Where(stage => ChapterOf(stage) <= chapter)
            .ToList();
        HashSet<KQ_ResourceType> had =
        [
            gold,
            .. Enum.GetValues<KQ_ResourceType>()
                .Where(type =>
                    type is not (KQ_ResourceType.item or KQ_ResourceType.count) && ledger.AmountOf(type) > 0
                ),
            .. stages
                .Select(stage => stage.a_vExtraRewardDATA)
                .Where(reward => reward?.a_eRewardsTYPE == KQ_ExtraRewardTYPE.resource)
                .Select(reward => (KQ_ResourceType)reward!.a_iRewardsID),
            .. charts
                .GetRows<KQ_MissionData>(KQ_ChartType.Mission)
                .Where(row =>
                    row.a_eMissionType <= KQ_MissionType.monthly
                    && ChapterOf(charts.GetData<KQ_StageData>(KQ_ChartType.Stage, row.a_iStageID)) <= chapter
                )
                .Select(row => IconKinds.ResourceOfReward[row.a_eRewardType]),
        ];
        for (int before = 0; before < had.Count; )
        {
            before = had.Count;
            had.UnionWith(
                Offers
                    .Where(row => row.PartOf == 0 && (row.Currency is not { } currency || had.Contains(currency)))
                    .SelectMany(row => Catalogue.PartsOf(Service, row).Prepend(row))
                    .SelectMany(Goods)
                    .Select(goods => goods.Type)
            );
        }

        return had;
    }

    /// <summary>
    /// Returns the average contents of a shop row. Gear counts as the gold for which the most expensive item of its
    /// grade sells.
    /// </summary>
    private IEnumerable<(KQ_ResourceType Type, double Amount)> Goods(ShopRow row)
    {
        if (row.GrantedResource is { } type)
            return [(type, row.Count + row.BonusCount)];
        var prizes = Prize.GetGroup(Service, row.Draw);
        var dearest = KQ_GlobalChartMGR
            .a_inst.GetRows<KQ_ItemData>(KQ_ChartType.Item)
            .MaxBy(item => item.a_iCoreLevel * item.a_fCostRate)!;
        double Times(Prize prize) => (double)row.Count * prize.Weight / prizes.Sum(each => each.Weight);
        return prizes.Select(prize =>
            prize.Grade is { } grade
                ? (gold, Times(prize) * Items.CreateItem(dearest, grade).SalePrice)
                : (prize.Resource, Times(prize) * (prize.Least + Math.Max(prize.Least, prize.Most)) / 2)
        );
    }
}
