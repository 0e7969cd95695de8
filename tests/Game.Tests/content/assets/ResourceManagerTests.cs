using static Orvane.Game.KQ_ItemGradeType;

namespace Orvane.Game.Tests;

/// <summary>Tests settings for automatic sales, explanations that were seen, and names for display.</summary>
public sealed class ResourceManagerTests : IDisposable
{
    // The setting for automatic sales: the highest grade to sell, plus 256 times a condition for items of this grade.
    private const int UpToHeroGrade = 3;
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
        Assert.True(IsSold(UpToHeroGrade, rare, bonusStats: 3));
        Assert.True(IsSold(UpToHeroGrade, hero, bonusStats: 3));
        Assert.False(IsSold(UpToHeroGrade, ancient, bonusStats: 1));
    }

    [Fact]
    public void The_player_can_keep_items_of_the_selected_grade_that_have_enough_bonus_stats()
    {
        // Both settings sell items up to the hero grade, but those of the hero grade only with few bonus stats.
        const int KeepTwoStats = UpToHeroGrade + FewerThanTwoBonusStats;
        const int KeepThreeStats = UpToHeroGrade + FewerThanThreeBonusStats;

        Assert.True(IsSold(KeepTwoStats, hero, bonusStats: 1));
        Assert.False(IsSold(KeepTwoStats, hero, bonusStats: 2));

        Assert.True(IsSold(KeepThreeStats, hero, bonusStats: 2));
        Assert.False(IsSold(KeepThreeStats, hero, bonusStats: 3));

        // Rare items have a lower grade, so they are sold with any number of bonus stats.
        Assert.True(IsSold(KeepTwoStats, rare, bonusStats: 3));
    }

    [Fact]
    public void Items_without_bonus_stats_are_never_sold_automatically()
    {
        // A normal item has a low grade and fewer than two bonus stats, so this setting would sell it.
        const int Setting = UpToHeroGrade + FewerThanTwoBonusStats;

        Assert.False(IsSold(Setting, normal, bonusStats: 0));
    }

    [Fact]
    public void Nothing_is_sold_automatically_if_the_setting_is_off_or_unknown()
    {
        Assert.False(IsSold(Off, normal, bonusStats: 1));
        Assert.False(IsSold(UpToHeroGrade + UnknownCondition, normal, bonusStats: 1));
    }

    [Fact]
    public void An_explanation_that_the_player_has_seen_counts_as_seen_after_a_restart()
    {
        // The settings file says under the name "SeenForge" whether the player has seen this explanation.
        const int Forge = 6;
        KQ_MessageData.a_dicMessageDATA[Forge] = [CreateExplanation("SeenForge")];
        Resources.SaveLocalConfig(iVersion: 1);

        // The player sees the explanation. Later, all settings are saved again, which must not lose that.
        Resources.SaveMessageReuse(Forge);
        Resources.SaveLocalConfig(iVersion: 2);

        // A restart loads the explanations and the settings file again.
        KQ_MessageData.a_dicMessageDATA[Forge] = [CreateExplanation("SeenForge")];
        Resources.LoadMessageReuse();

        Assert.True(Resources.CheckReuseMsgSET(["SeenForge"]));
    }

    [Fact]
    public void Without_a_settings_file_an_explanation_does_not_count_as_seen()
    {
        const int Forge = 6;
        KQ_MessageData.a_dicMessageDATA[Forge] = [CreateExplanation("SeenForge")];

        // The player has seen the explanation, but there is no file yet in which this could be saved.
        Resources.SaveMessageReuse(Forge);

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

        // The player has seen only the explanation of the forge, and the next start reads that from the file.
        Resources.SaveMessageReuse(Forge);
        Resources.LoadMessageReuse();

        Assert.True(Resources.CheckReuseMsgSET(["SeenForge"]));
        Assert.False(Resources.CheckReuseMsgSET(["SeenForge", "SeenRaid"]));
    }

    /// <summary>The player can never see such an explanation, so nothing may depend on it.</summary>
    [Fact]
    public void An_explanation_that_does_not_exist_counts_as_seen() =>
        Assert.True(Resources.CheckReuseMsgSET(["Unknown"]));

    [Fact]
    public void An_unknown_grade_has_no_name_and_a_default_colour()
    {
        const string DefaultColour = "5894A0FF";

        Assert.Equal("", KQ_ResMGR.GetGradeName(none));
        Assert.Equal(DefaultColour, KQ_ResMGR.GetRatingColorHex(none));
    }

    [Fact]
    public void The_name_of_an_elements_defence_has_the_colour_of_the_element()
    {
        const string ColourOfPoison = "65FF8C96";

        // The first tag begins the colour, and the last one ends it.
        Assert.Equal($"[{ColourOfPoison}]Poison Defence[-]", KQ_ResMGR.GetElementDP(KQ_ElementType.Poison));
    }

    [Fact]
    public void An_unknown_element_has_no_name_and_a_default_colour()
    {
        var defaultColour = Colour.FromBytes(180, 0, 0, 150);

        Assert.Equal("", KQ_ResMGR.GetElementAP(KQ_ElementType.None));
        Assert.Equal(defaultColour, KQ_ResMGR.GetElementColor(KQ_ElementType.None));
    }

    [Fact]
    public void An_unknown_condition_for_automatic_sales_has_the_same_name_as_no_condition()
    {
        // This value comes after the last condition.
        const KQ_SellCondition Unknown = KQ_SellCondition.count;

        Assert.Equal(KQ_ResMGR.GetSellConditionName(KQ_SellCondition.none), KQ_ResMGR.GetSellConditionName(Unknown));
    }

    /// <summary>Ancient items belong to lineages. Each lineage has a large and a small sign (_s).</summary>
    [Fact]
    public void Only_existing_lineages_have_a_sign()
    {
        const int Deva = 2;
        const int Missing = -1;

        Assert.Equal("sign_deva", KQ_ResMGR.GetAncientMarkICOM(Deva));
        Assert.Equal("sign_deva_s", KQ_ResMGR.GetSimpleAncientMarkICOM(Deva));

        Assert.Equal("", KQ_ResMGR.GetAncientMarkICOM(Missing));
        Assert.Equal("", KQ_ResMGR.GetSimpleAncientMarkICOM(Missing));
    }

    /// <summary>In a war of guilds, players see for how long the core of their guild has been standing.</summary>
    [Fact]
    public void The_timer_of_the_guild_core_counts_up_once_the_service_has_sent_a_value()
    {
        // Nine seconds pass, but the service has sent nothing yet.
        game.Step(1, secondsPerFrame: 9);
        Assert.Equal(0, Resources.a_iMyGuildCoreTime);

        // From now on, each full second counts.
        Resources.a_iMyGuildCoreTime = 30;
        game.Step(1, secondsPerFrame: 5.5f);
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
