using static Orvane.Game.Tests.TestTables;

namespace Orvane.Game.Tests;

/// <summary>Tests how rows of tables are read, and how the game finds the right one.</summary>
public sealed class RowTests : IDisposable
{
    private readonly TestClient client = new();

    public void Dispose() => client.Dispose();

    [Fact]
    public void A_row_is_read_from_columns_with_the_names_of_its_members()
    {
        var wolf = CreateRow<KQ_UnitData>(
            "iID=7 strNameKey=wolf fScale=2.5 btCanPushed=1 btElementType=3 lDropGold=5000000000"
        );

        Assert.Equal(7, wolf.a_iID);
        Assert.Equal("wolf", wolf.a_strNameKey);
        Assert.Equal(2.5f, wolf.a_fScale);
        Assert.True(wolf.a_bCanPushed);
        Assert.Equal(KQ_ElementType.Poison, wolf.a_eElementType);
        Assert.Equal(5_000_000_000, wolf.a_lDropGold);
    }

    [Fact]
    public void A_column_can_have_another_name_than_its_member() =>
        Assert.Equal(9, CreateRow<KQ_UnitData>("fReturn=9").a_fReturnRange);

    [Fact]
    public void Missing_and_invalid_columns_have_defaults()
    {
        // The scale is no number, and the other columns are missing.
        var unit = CreateRow<KQ_UnitData>("iID=8 fScale=tall");

        Assert.Equal(1, unit.a_fScale);
        Assert.Null(unit.a_strNameKey);
        Assert.False(unit.a_bCanPushed);
        Assert.Equal(KQ_ElementType.None, unit.a_eElementType);
    }

    /// <summary>A missing column counts as 0.</summary>
    [Fact]
    public void A_position_is_read_from_three_columns() =>
        Assert.Equal(new Vector3(1, 0, 3), CreateRow<KQ_SpawnData>("fPosX=1 fPosZ=3").a_vSpawnPOS);

    [Theory]
    [InlineData(99, 1)]
    [InlineData(100, 3)] // There is no level 2.
    [InlineData(299, 3)]
    [InlineData(300, 4)]
    [InlineData(10_000, 4)] // Level 4 is the last one.
    public void Experience_decides_the_level_even_in_an_unsorted_table_that_lacks_a_level(long experience, int level)
    {
        // Heroes need 100 experience to complete level 1, and 200 more to complete level 3.
        Load((KQ_ChartType.Level, ["iID=4 lEXP=300", "iID=1 lEXP=100", "iID=3 lEXP=200"]));

        Assert.Equal(level, KQ_LevelData.ExpToLevelData(experience)!.a_iLevel);
    }

    [Theory]
    [InlineData(-5, 1)]
    [InlineData(2, 3)]
    [InlineData(99, 4)] // Instead of a level after the last one, the last one is used.
    public void Instead_of_a_missing_level_the_next_one_is_used(int level, int foundLevel)
    {
        Load((KQ_ChartType.Level, ["iID=4 lEXP=300", "iID=1 lEXP=100", "iID=3 lEXP=200"]));

        Assert.Equal(foundLevel, KQ_LevelData.GetLevelData(level)!.a_iLevel);
    }

    [Fact]
    public void Without_a_table_there_is_no_level() => Assert.Null(KQ_LevelData.ExpToLevelData(lEXP: 0));

    /// <summary>The core level says how strong somebody is.</summary>
    [Theory]
    [InlineData(0, 0, 0, 1)] // There is no lower core level.
    [InlineData(20, 20, 20, 2)]
    [InlineData(99, 20, 29, 2)] // The average of 4, 2 and 2 is rounded down.
    [InlineData(99, 30, 20, 3)] // This is the average of 4, 3 and 2.
    [InlineData(99, 99, 99, 4)]
    public void The_core_level_is_the_average_of_those_of_attack_defence_and_health(
        long attack,
        long defence,
        long health,
        int expectedLevel
    )
    {
        // Each stat reaches core level 1 with 10, core level 2 with 20, and so on, up to 4.
        ReplaceTable(
            KQ_ChartType.CoreLevel,
            "iID=1 lSearchAP=10 lSearchDP=10 lSearchHP=10",
            "iID=2 lSearchAP=20 lSearchDP=20 lSearchHP=20",
            "iID=3 lSearchAP=30 lSearchDP=30 lSearchHP=30",
            "iID=4 lSearchAP=40 lSearchDP=40 lSearchHP=40"
        );

        Assert.Equal(expectedLevel, KQ_CoreLevelData.GetStatAverage(attack, defence, health)!.a_iID);
    }

    [Fact]
    public void A_class_code_has_a_bit_for_each_class()
    {
        Load((KQ_ChartType.Class, ["iID=1", "iID=2", "iID=3"]));

        var classes = Charts.GetRows<KQ_ClassData>(KQ_ChartType.Class).ToList();

        const int SecondAndThird = 0b110;
        Assert.False(classes[0].CheckClassCode(SecondAndThird));
        Assert.True(classes[1].CheckClassCode(SecondAndThird));
        Assert.True(classes[2].CheckClassCode(SecondAndThird));
    }

    [Fact]
    public void A_class_has_only_skills_that_exist()
    {
        const int Slash = 8;
        const int Block = 7;
        const int Missing = 5;
        Load(
            (KQ_ChartType.CharSkill, [$"iID={Slash}", $"iID={Block}"]),
            (
                KQ_ChartType.Class,
                [
                    $"iID=1 iSkillCount=3 iSkill0={Slash} iSkill1={Missing} iSkill2={Block}",
                    $"iID=2 iSkillCount=1 iSkill0={Missing}",
                ]
            )
        );

        var classes = Charts.GetRows<KQ_ClassData>(KQ_ChartType.Class).ToList();

        Assert.Equal([Slash, Block], classes[0].a_vSKILLs!.Select(skill => skill.a_iID));
        Assert.Null(classes[1].a_vSKILLs);
    }

    [Fact]
    public void If_a_resource_has_two_rows_the_first_one_counts()
    {
        const int AdventurePoints = (int)KQ_ResourceType.adv_point;
        ReplaceTable(
            KQ_ChartType.Resource,
            $"iID=2 iType={AdventurePoints} iCountMAX=60",
            $"iID=1 iType={AdventurePoints} iCountMAX=5"
        );

        Assert.Equal(60, KQ_ResourceData.GetResourcesCountMax(KQ_ResourceType.adv_point));
    }

    [Fact]
    public void A_resource_without_a_kind_counts_as_wealth()
    {
        const int WithoutKind = 2;
        const int WithKind = 1;
        const int AdventurePoints = (int)KQ_ResourceType.adv_point;
        const int Keys = (int)KQ_ResourceKind.key;
        ReplaceTable(
            KQ_ChartType.Resource,
            $"iID={WithoutKind} iType={AdventurePoints}",
            $"iID={WithKind} iType={AdventurePoints} btKind={Keys}"
        );

        var wealth = KQ_ResourceData.GetKindData(KQ_ResourceKind.wealth);

        Assert.Equal(WithoutKind, Assert.Single(wealth).a_iID);
    }

    [Fact]
    public void A_resource_without_a_row_has_no_name() =>
        Assert.Equal("", KQ_ResourceData.GetNameKeyData(KQ_ResourceType.gold));

    /// <summary>Upgrade stones are called halcons in the list of resources.</summary>
    [Theory]
    [InlineData(KQ_ShopGoodsType.UpgradeStone_fire, KQ_ResourceType.fire_halcon)]
    [InlineData(KQ_ShopGoodsType.UpgradeStone_dark, KQ_ResourceType.dark_halcon)]
    [InlineData(KQ_ShopGoodsType.ancient_bless, KQ_ResourceType.ancient_bless)]
    [InlineData(KQ_ShopGoodsType.ancient_crystal, KQ_ResourceType.ancient_crystal)]
    [InlineData(KQ_ShopGoodsType.random_halcon, KQ_ResourceType.item)] // The kind of halcon is not known yet.
    [InlineData(KQ_ShopGoodsType.ArenaPoint, KQ_ResourceType.count)] // There is no such resource.
    [InlineData(KQ_ShopGoodsType.ancient_soul_buff, KQ_ResourceType.count)] // A buff is no resource.
    public void Goods_of_the_shop_belong_to_a_resource(KQ_ShopGoodsType goods, KQ_ResourceType resource) =>
        Assert.Equal(resource, KQ_ResourceData.GetResourceType(goods));

    [Fact]
    public void An_edition_allows_the_languages_whose_column_is_not_0()
    {
        var edition = CreateRow<KQ_LanguageData>("btEnglish=1 btJapanese=2 btGerman=0");

        Assert.Equal(KQ_LanguageType.English | KQ_LanguageType.Japanese, edition.a_eLanguageType);
    }

    [Fact]
    public void Players_can_choose_only_allowed_languages_for_which_there_are_texts()
    {
        // There are texts in German, but this edition does not allow it. For Japanese, it is the other way round.
        Localization.Load("key,한국어,English,Deutsch\n");
        var edition = CreateRow<KQ_LanguageData>("btEnglish=1 btJapanese=1 btGerman=0");

        Assert.Equal(["English"], edition.GetLanguageList());
    }
}
