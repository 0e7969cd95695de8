using static Orvane.Game.Tests.TestTables;

namespace Orvane.Game.Tests;

public sealed class RowTests : IDisposable
{
    private readonly TestClient client = new();

    public void Dispose() => client.Dispose();

    [Fact]
    public void Columns_are_read_by_member_name_and_missing_or_invalid_ones_use_defaults()
    {
        var full = Make<KQ_UnitData>(
            "iID=7 strNameKey=wolf fScale=2.5 fReturn=9 btCanPushed=1 btElementType=3 lDropGold=5000000000"
        );
        var bare = Make<KQ_UnitData>("iID=8 fScale=tall");

        Assert.Equal((7, "wolf", 2.5f), (full.a_iID, full.a_strNameKey, full.a_fScale));
        Assert.Equal((9, true), (full.a_fReturnRange, full.a_bCanPushed));
        Assert.Equal((KQ_ElementType.Poison, 5_000_000_000), (full.a_eElementType, full.a_lDropGold));
        Assert.Equal((null, 1, false), (bare.a_strNameKey, bare.a_fScale, bare.a_bCanPushed));
        Assert.Equal(KQ_ElementType.None, bare.a_eElementType);
        Assert.Equal(new(1, 0, 3), Make<KQ_SpawnData>("fPosX=1 fPosZ=3").a_vSpawnPOS);
    }

    [Fact]
    public void Experience_maps_to_a_level_and_missing_levels_are_skipped()
    {
        Assert.Null(KQ_LevelData.ExpToLevelData(0));
        Load((KQ_ChartType.Level, ["iID=4 lEXP=300", "iID=1 lEXP=100", "iID=3 lEXP=200"]));

        Assert.Equal(
            [1, 3, 3, 4, 4],
            new long[] { 99, 100, 299, 300, 10000 }.Select(exp => KQ_LevelData.ExpToLevelData(exp)!.a_iLevel)
        );
        Assert.Equal([1, 3, 4], new[] { -5, 2, 99 }.Select(level => KQ_LevelData.GetLevelData(level)!.a_iLevel));
    }

    [Theory]
    [InlineData(0, 0, 0, 1)]
    [InlineData(20, 20, 20, 2)]
    [InlineData(99, 20, 29, 2)]
    [InlineData(99, 30, 20, 3)]
    [InlineData(99, 99, 99, 4)]
    public void The_core_level_is_the_average_of_attack_defence_and_health(
        long attack,
        long defence,
        long health,
        int expected
    )
    {
        Fill(
            KQ_ChartType.CoreLevel,
            [.. Enumerable.Range(1, 4).Select(k => $"iID={k} lSearchAP={k}0 lSearchDP={k}0 lSearchHP={k}0")]
        );

        Assert.Equal(expected, KQ_CoreLevelData.GetStatAverage(attack, defence, health)!.a_iID);
    }

    [Fact]
    public void A_class_matches_its_bit_in_a_class_code_and_lists_only_existing_skills()
    {
        Load(
            (
                KQ_ChartType.Class,
                ["iID=1 iSkillCount=3 iSkill0=8 iSkill1=5 iSkill2=7", "iID=2 iSkillCount=1 iSkill0=5", "iID=3"]
            ),
            (KQ_ChartType.CharSkill, ["iID=7", "iID=8"])
        );
        var classes = Charts.GetRows<KQ_ClassData>(KQ_ChartType.Class).ToList();

        Assert.Equal([false, true, true], classes.Select(row => row.CheckClassCode(6)));
        Assert.Equal([8, 7], classes[0].a_vSKILLs!.Select(skill => skill.a_iID));
        Assert.Null(classes[1].a_vSKILLs);
    }

    [Fact]
    public void Resources_are_found_by_type_and_shop_goods_map_to_resources()
    {
        Fill(KQ_ChartType.Resource, "iID=2 iType=301 iCountMAX=60", "iID=1 iType=301 iCountMAX=5 btKind=3");

        Assert.Equal(60, KQ_ResourceData.GetResourcesCountMax(KQ_ResourceType.adv_point));
        Assert.Equal(2, Assert.Single(KQ_ResourceData.GetKindData(KQ_ResourceKind.wealth)).a_iID);
        Assert.Equal("", KQ_ResourceData.GetNameKeyData(KQ_ResourceType.gold));
        int[] goods = [7, 11, 13, 16, 40, 45, 46];
        Assert.Equal(
            [101, 105, 802, 0, 701, 706, 802],
            goods.Select(kind => (int)KQ_ResourceData.GetResourceType((KQ_ShopGoodsType)kind))
        );
    }

    [Fact]
    public void Only_languages_with_texts_are_offered()
    {
        Localization.Load("key,한국어,English,Deutsch\n");
        var edition = Make<KQ_LanguageData>("btEnglish=1 btJapanese=2 btGerman=0");

        Assert.Equal(KQ_LanguageType.English | KQ_LanguageType.Japanese, edition.a_eLanguageType);
        Assert.Equal(["English"], edition.GetLanguageList());
    }
}
