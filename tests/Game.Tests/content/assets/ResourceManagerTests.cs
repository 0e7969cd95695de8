using static Orvane.Game.KQ_ItemGradeType;

namespace Orvane.Game.Tests;

/// <summary>Tests settings for automatic sales, explanations that were seen, and names for display.</summary>
public sealed class ResourceManagerTests : IDisposable
{
    // The setting for automatic sales: the highest grade to sell, plus 256 times a condition for items of this grade.
    private const int HeroGrade = 3;
    private const int FewerThanThreeBonusStats = 1 * 256;
    private const int FewerThanTwoBonusStats = 2 * 256;
    private const int UnknownCondition = 3 * 256;
    private const int Off = 255;

    private readonly GameClient game = new();

    private static KQ_ResMGR Resources => KQ_ResMGR.a_inst;

    public void Dispose() => game.Dispose();

    [Fact]
    public void Items_up_to_the_selected_grade_are_sold_automatically()
    {
        // The player has selected the hero grade. Rare items have a lower grade, and ancient ones a higher one.
        Assert.True(IsSold(HeroGrade, rare, bonusStats: 3));
        Assert.True(IsSold(HeroGrade, hero, bonusStats: 3));
        Assert.False(IsSold(HeroGrade, ancient, bonusStats: 1));
    }

    [Fact]
    public void Items_of_the_selected_grade_can_be_kept_if_they_have_enough_bonus_stats()
    {
        // The player has selected the hero grade, and a condition for items of this grade.
        Assert.True(IsSold(HeroGrade + FewerThanTwoBonusStats, hero, bonusStats: 1));
        Assert.False(IsSold(HeroGrade + FewerThanTwoBonusStats, hero, bonusStats: 2));

        Assert.True(IsSold(HeroGrade + FewerThanThreeBonusStats, hero, bonusStats: 2));
        Assert.False(IsSold(HeroGrade + FewerThanThreeBonusStats, hero, bonusStats: 3));

        // This does not matter for items of a lower grade.
        Assert.True(IsSold(HeroGrade + FewerThanTwoBonusStats, rare, bonusStats: 3));
    }

    /// <summary>The grade and the condition of this setting would allow the sale.</summary>
    [Fact]
    public void Items_without_bonus_stats_are_never_sold_automatically() =>
        Assert.False(IsSold(HeroGrade + FewerThanTwoBonusStats, normal, bonusStats: 0));

    [Fact]
    public void Nothing_is_sold_automatically_if_the_setting_is_off_or_unknown()
    {
        Assert.False(IsSold(Off, normal, bonusStats: 1));
        Assert.False(IsSold(HeroGrade + UnknownCondition, normal, bonusStats: 1));
    }

    [Fact]
    public void An_explanation_counts_as_seen_after_this_was_saved()
    {
        // The explanations of this type are shown together. The game loads their rows at each start.
        const int Type = 6;
        KQ_MessageData.a_dicMessageDATA[Type] = [CreateExplanation("SeenForge")];
        Resources.SaveLocalConfig(iVersion: 1);
        // The player has seen the explanation.
        Resources.SaveMessageReuse(Type);

        // Saving all settings later must not lose that.
        Resources.SaveLocalConfig(iVersion: 2);

        KQ_MessageData.a_dicMessageDATA[Type] = [CreateExplanation("SeenForge")];
        // The next start loads the rows and the settings file again.
        Resources.LoadMessageReuse();

        // Names that belong to no explanation are ignored.
        Assert.True(Resources.CheckReuseMsgSET(["Unknown", "SeenForge"]));
    }

    [Fact]
    public void An_explanation_does_not_count_as_seen_if_there_is_no_settings_file_yet()
    {
        const int Type = 6;
        KQ_MessageData.a_dicMessageDATA[Type] = [CreateExplanation("SeenForge")];

        // There is no file in which this could be saved.
        Resources.SaveMessageReuse(Type);

        Assert.False(Resources.CheckReuseMsgSET(["SeenForge"]));
    }

    [Fact]
    public void Several_explanations_count_as_seen_only_if_all_of_them_were_seen()
    {
        const int Forge = 6;
        const int Raid = 7;
        KQ_MessageData.a_dicMessageDATA[Forge] = [CreateExplanation("SeenForge")];
        KQ_MessageData.a_dicMessageDATA[Raid] = [CreateExplanation("SeenRaid")];
        Resources.SaveLocalConfig(iVersion: 1);

        // The player has seen only the first one.
        Resources.SaveMessageReuse(Forge);
        Resources.LoadMessageReuse();

        Assert.True(Resources.CheckReuseMsgSET(["SeenForge"]));
        Assert.False(Resources.CheckReuseMsgSET(["SeenForge", "SeenRaid"]));
    }

    [Fact]
    public void An_unknown_grade_has_no_name_and_a_default_colour()
    {
        Assert.Equal("", KQ_ResMGR.GetGradeName(none));
        Assert.Equal("5894A0FF", KQ_ResMGR.GetRatingColorHex(none));
    }

    /// <summary>The first tag contains the colour, and the last one ends it.</summary>
    [Fact]
    public void The_name_of_an_elements_defence_has_the_colour_of_the_element() =>
        Assert.Equal("[65FF8C96]Poison Defence[-]", KQ_ResMGR.GetElementDP(KQ_ElementType.Poison));

    [Fact]
    public void An_unknown_element_has_no_name_and_a_default_colour()
    {
        Assert.Equal("", KQ_ResMGR.GetElementAP(KQ_ElementType.None));
        Assert.Equal(Colour.FromBytes(180, 0, 0, 150), KQ_ResMGR.GetElementColor(KQ_ElementType.None));
    }

    [Fact]
    public void An_unknown_condition_for_automatic_sales_has_the_name_of_no_condition() =>
        Assert.Equal(
            KQ_ResMGR.GetSellConditionName(KQ_SellCondition.none),
            // This value comes after the last condition.
            KQ_ResMGR.GetSellConditionName(KQ_SellCondition.count)
        );

    [Fact]
    public void Only_existing_lineages_have_a_sign()
    {
        // Lineages are counted from 0 here.
        const int Deva = 2;
        const int Missing = -1;
        Assert.Equal("sign_deva_s", KQ_ResMGR.GetSimpleAncientMarkICOM(Deva));
        Assert.Equal("", KQ_ResMGR.GetAncientMarkICOM(Missing));
    }

    /// <summary>In a war of guilds, players see for how long the core of their guild has been standing.</summary>
    [Fact]
    public void The_timer_of_the_guild_core_counts_up_once_the_service_has_sent_a_value()
    {
        // Nine seconds pass, but the service has sent nothing yet.
        game.Step(1, seconds: 9);
        Assert.Equal(0, Resources.a_iMyGuildCoreTime);

        Resources.a_iMyGuildCoreTime = 30;
        game.Step(1, seconds: 5.5f);
        Assert.Equal(35, Resources.a_iMyGuildCoreTime);
    }

    private static bool IsSold(int setting, KQ_ItemGradeType grade, int bonusStats)
    {
        var item = new KQ_GearItem { m_vItemData = new KQ_ItemData(), a_eGrade = grade };
        for (int stat = 0; stat < bonusStats; stat++)
            item.a_dicItemOptions[(KQ_StatType)stat] = new KQ_ItemOptionBase();
        Resources.a_iSuppressionAutoSellCode = setting;
        return Resources.IsAutoSellItem(item);
    }

    /// <param name="settingName">The name under which the settings file keeps that the player has seen it.</param>
    private static KQ_MessageData CreateExplanation(string settingName)
    {
        var row = new KQ_MessageData();
        row.Load(TestTables.Row($"strConfigKEY={settingName}"));
        return row;
    }
}
