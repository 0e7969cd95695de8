namespace Orvane.Game.Tests;

public sealed class ResourceManagerTests : IDisposable
{
    private const int HeroUnder2 = 3 + 2 * 256;

    private readonly GameClient game = new();

    private static KQ_ResMGR Resources => KQ_ResMGR.a_inst;

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData(255, KQ_ItemGradeType.normal, 1, false)]
    [InlineData(HeroUnder2, KQ_ItemGradeType.hero, 1, true)]
    [InlineData(HeroUnder2, KQ_ItemGradeType.hero, 2, false)]
    [InlineData(HeroUnder2, KQ_ItemGradeType.rare, 3, true)]
    [InlineData(HeroUnder2, KQ_ItemGradeType.ancient, 1, false)]
    [InlineData(HeroUnder2, KQ_ItemGradeType.normal, 0, false)]
    [InlineData(3 + 256, KQ_ItemGradeType.hero, 2, true)]
    [InlineData(3 + 256, KQ_ItemGradeType.hero, 3, false)]
    [InlineData(3, KQ_ItemGradeType.hero, 3, true)]
    [InlineData(3 + 3 * 256, KQ_ItemGradeType.normal, 1, false)]
    public void Drops_are_auto_sold_by_grade_and_number_of_bonus_stats(
        int code,
        KQ_ItemGradeType grade,
        int options,
        bool sold
    )
    {
        var item = new KQ_GearItem { m_vItemData = new KQ_ItemData(), a_eGrade = grade };
        for (int stat = 0; stat < options; stat++)
            item.a_dicItemOptions[(KQ_StatType)stat] = new KQ_ItemOptionBase();
        Resources.a_iSuppressionAutoSellCode = code;

        Assert.Equal(sold, Resources.IsAutoSellItem(item));
    }

    [Fact]
    public void An_explanation_counts_as_seen_only_after_that_is_saved()
    {
        KQ_MessageData.a_dicMessageDATA[6] = [Row("SeenForge")];
        KQ_MessageData.a_dicMessageDATA[7] = [Row("SeenRaid")];
        Resources.SaveMessageReuse(6);
        Assert.False(Resources.CheckReuseMsgSET(["SeenForge"]));

        Resources.SaveLocalConfig(1);
        Resources.SaveMessageReuse(6);
        Resources.SaveLocalConfig(2);
        KQ_MessageData.a_dicMessageDATA[6] = [Row("SeenForge")];
        Resources.LoadMessageReuse();
        Assert.True(Resources.CheckReuseMsgSET(["Unknown", "SeenForge"]));
        Assert.False(Resources.CheckReuseMsgSET(["SeenForge", "SeenRaid"]));

        static KQ_MessageData Row(string key)
        {
            var (json, row) = (JsonNode.Object(), new KQ_MessageData());
            KQ_JSONCtrl.Set(json, "strConfigKEY", key);
            row.Load(json);
            return row;
        }
    }

    [Fact]
    public void Display_names_and_colours_have_fallbacks_for_unknown_values()
    {
        Assert.Equal(
            ("", "5894A0FF"),
            (KQ_ResMGR.GetGradeName(KQ_ItemGradeType.none), KQ_ResMGR.GetRatingColorHex(KQ_ItemGradeType.none))
        );
        Assert.Equal(
            (Colour.FromBytes(180, 0, 0, 150), ""),
            (KQ_ResMGR.GetElementColor(KQ_ElementType.None), KQ_ResMGR.GetElementAP(KQ_ElementType.None))
        );
        Assert.Equal("[65FF8C96]Poison Defence[-]", KQ_ResMGR.GetElementDP(KQ_ElementType.Poison));
        Assert.Equal(
            KQ_ResMGR.GetSellConditionName(KQ_SellCondition.none),
            KQ_ResMGR.GetSellConditionName(KQ_SellCondition.count)
        );
        Assert.Equal(("sign_deva_s", ""), (KQ_ResMGR.GetSimpleAncientMarkICOM(2), KQ_ResMGR.GetAncientMarkICOM(-1)));
    }

    [Fact]
    public void The_guild_core_timer_counts_up_from_the_reported_value()
    {
        game.Step(1, 9);
        Assert.Equal(0, Resources.a_iMyGuildCoreTime);

        Resources.a_iMyGuildCoreTime = 30;
        game.Step(1, 5.5f);
        Assert.Equal(35, Resources.a_iMyGuildCoreTime);
    }
}
