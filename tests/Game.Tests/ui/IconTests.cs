using static Orvane.Game.IMAGE_TYPE;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests the icon that shows pictures of resources, buffs, modes and so on. It has a table with a picture and a name
/// for each <see cref="IMAGE_TYPE"/>.
/// </summary>
public sealed class IconTests : IDisposable
{
    private const int NoSize = -1;
    private const string UsualPictureOfProducts = "card_silver";

    private readonly ScreenClient game = new();
    private readonly SceneObject template = Assets.Find<SceneObject>("Prefabs/UI/Common/ui_icon_set")!;
    private readonly KQ_IconCtrl icon;

    public IconTests() => icon = KQ_IconCtrl.CreateImageCTRL(template, game.Screen.a_vRootUI)!;

    private List<KQ_ImageData> AllIcons => [.. Enum.GetValues<IMAGE_TYPE>().Select(type => icon.SetImage(type)!)];

    private IEnumerable<string?> ShownPictures => icon.Owner.FindAll<Sprite>().Select(sprite => sprite.SpriteName);

    public void Dispose() => game.Dispose();

    [Fact]
    public void The_table_of_icons_has_one_entry_for_each_type() =>
        Assert.Equal(Enum.GetValues<IMAGE_TYPE>().Length, icon.m_vImageDATA!.Length);

    [Fact]
    public void Every_icon_type_has_its_own_picture()
    {
        Assert.Distinct(AllIcons.Select(image => image.m_ICON));
        Assert.All(AllIcons, image => Assert.True(Assets.Find<Drawing>(image.m_ICON).Exists(), image.m_ICON));
    }

    [Fact]
    public void Every_icon_type_has_a_name() =>
        Assert.All(AllIcons, image => Assert.True(Localization.Has(image.m_NAME), image.m_NAME));

    /// <summary>Players can never get these four resources, so they need no icon.</summary>
    [Fact]
    public void Only_four_resources_have_no_icon()
    {
        var withoutIcon = LoadResources().Where(resource => ShowResource(resource.a_eType) == null);

        Assert.Equal(
            [
                KQ_ResourceType.ori_ingot,
                KQ_ResourceType.mithril_ingot,
                KQ_ResourceType.thorium_ingot,
                KQ_ResourceType.supp_point,
            ],
            withoutIcon.Select(resource => resource.a_eType)
        );
    }

    [Fact]
    public void The_icon_of_a_resource_has_the_name_of_the_resource()
    {
        foreach (var resource in LoadResources())
        {
            // A few resources have no icon.
            if (ShowResource(resource.a_eType) is { } image)
                Assert.Equal(resource.a_strNameKey, image.m_NAME);
        }
    }

    [Fact]
    public void Every_resource_has_an_explanation()
    {
        foreach (var resource in LoadResources())
        {
            // Showing the icon also sets the text key of the explanation.
            string? explanation = null;
            icon.SetResourceImage(resource.a_eType, iShopID: 0, NoSize, ref explanation);

            Assert.True(Localization.Has(explanation), $"{resource.a_eType} has no explanation");
        }
    }

    [Fact]
    public void An_icon_sets_no_explanation_if_the_resources_are_not_loaded()
    {
        // This test has not loaded the table of resources, which contains the explanations.
        string? explanation = "unchanged";

        icon.SetResourceImage(KQ_ResourceType.gold, iShopID: 0, NoSize, ref explanation);
        icon.MissionRewardResource(KQ_MissionRewardType.cash, iShopID: 0, NoSize, ref explanation);

        Assert.Equal("unchanged", explanation);
    }

    [Theory]
    [InlineData(NoSize, gold_icon, odin_icon)]
    [InlineData(1, gold_1, odin_1)]
    [InlineData(4, gold_4, odin_4)]
    [InlineData(6, gold_6, odin_6)]
    [InlineData(0, gold_4, odin_4)] // There is no such size, so the icon has size 4.
    [InlineData(7, gold_4, odin_4)] // There is no such size, so the icon has size 4.
    public void Icons_of_gold_and_odin_have_six_sizes(int size, IMAGE_TYPE gold, IMAGE_TYPE odin)
    {
        Assert.Same(icon.GetImageData(gold), ShowResource(KQ_ResourceType.gold, size));
        Assert.Same(icon.GetImageData(odin), ShowResource(KQ_ResourceType.odin, size));
    }

    [Theory]
    [InlineData(NoSize, Progress_1)]
    [InlineData(1, Progress_1)]
    [InlineData(4, Progress_4)]
    [InlineData(6, Progress_1)] // There is no such size, so the icon has size 1.
    public void Icons_of_adventure_points_have_four_sizes(int size, IMAGE_TYPE expected) =>
        Assert.Same(icon.GetImageData(expected), ShowResource(KQ_ResourceType.adv_point, size));

    /// <summary>A skill has the same picture as its button in a fight.</summary>
    [Theory]
    [InlineData(KQ_MiniGameIconType.losing, "empty_box")]
    [InlineData(KQ_MiniGameIconType.buster_skill_3, "skill_b_air_1_1")]
    [InlineData(KQ_MiniGameIconType.saber_basic, "btn_attack_Assasin")]
    [InlineData(KQ_MiniGameIconType.blade_skill_6, "skill_w_knock_1_2")]
    public void The_training_game_has_icons_for_a_loss_and_for_each_skill(KQ_MiniGameIconType type, string picture)
    {
        icon.SetMiniGameImage(type);

        CheckPicture(picture);
    }

    /// <summary>There are eight grades but only seven pictures, because grades 6 and 7 share one.</summary>
    [Theory]
    [InlineData(KQ_MercenaryGradeType.Selection_1, "mercenary_grade_1")]
    [InlineData(KQ_MercenaryGradeType.Selection_6, "mercenary_grade_6")]
    [InlineData(KQ_MercenaryGradeType.Command_7, "command_grade_6")] // The same picture as for grade 6.
    [InlineData(KQ_MercenaryGradeType.Command_8, "command_grade_7")]
    public void Each_grade_of_mercenaries_has_an_icon(KQ_MercenaryGradeType grade, string picture)
    {
        icon.SetMercenaryImage(grade);

        CheckPicture(picture);
    }

    [Fact]
    public void The_free_fight_has_an_icon()
    {
        icon.SetStageImage(KQ_StageType.freefight);

        CheckPicture("content_melee");
    }

    [Fact]
    public void A_reward_of_halcons_has_the_icon_of_their_element()
    {
        const int Thunder = 2;

        ShowReward(KQ_MissionRewardType.halcon, Thunder);

        CheckPicture("halcon_thunder");
    }

    /// <summary>Missions call odin "cash". Rewards can show a larger pile of it, in sizes from 1 to 6.</summary>
    [Theory]
    [InlineData(NoSize, odin_icon)]
    [InlineData(6, odin_6)]
    public void A_reward_of_odin_has_the_icon_of_odin(int size, IMAGE_TYPE expected) =>
        Assert.Same(icon.GetImageData(expected), ShowReward(KQ_MissionRewardType.cash, size: size));

    [Fact]
    public void If_there_is_no_icon_for_something_the_previous_one_stays_with_its_colour()
    {
        // The icon shows the symbol of the lineage Deva, "sign_deva_s", in the colour of fire.
        icon.SetBuffImage(KQ_BuffType.AncientForce, KQ_InfluenceType.Deva, KQ_ElementType.Fire, bApply: true);

        // There is no icon for any of these, so nothing changes.
        Assert.Null(icon.SetMiniGameImage(KQ_MiniGameIconType.count));
        Assert.Null(icon.SetMercenaryImage(KQ_MercenaryGradeType.Selection_end));
        Assert.Null(icon.SetStageImage(KQ_StageType.mercenary));
        Assert.Null(ShowReward(KQ_MissionRewardType.count));

        Assert.Equal(["sign_deva_s"], ShownPictures);
        Assert.Equal(KQ_ResMGR.GetElementColor(KQ_ElementType.Fire), icon.Owner.Find<Sprite>()!.Colour);
    }

    [Fact]
    public void An_icon_becomes_empty_if_its_entry_in_the_table_is_missing()
    {
        // At first, the icon shows the picture of experience.
        icon.SetExpImage();

        // Now the table of pictures ends before the one of experience.
        icon.m_vImageDATA = icon.m_vImageDATA![..(int)exp_image];

        Assert.Null(icon.SetExpImage());
        Assert.Empty(ShownPictures);
    }

    [Fact]
    public void A_product_of_the_shop_has_the_name_of_its_contents_and_its_own_picture()
    {
        var image = ShowProduct(id: 5, rowOfShop: "ID=5 Name=bundle Contents=halcon Icon=icon_chest");

        Assert.Equal("halcon", image.m_NAME);
        Assert.Equal(["icon_chest"], ShownPictures);
    }

    [Fact]
    public void A_product_without_contents_and_picture_has_its_own_name_and_the_usual_picture()
    {
        var image = ShowProduct(id: 5, rowOfShop: "ID=5 Name=bundle");

        Assert.Equal("bundle", image.m_NAME);
        Assert.Equal([UsualPictureOfProducts], ShownPictures);
    }

    [Fact]
    public void A_product_that_the_shop_no_longer_sells_has_no_name()
    {
        // The shop sells only product 6.
        var image = ShowProduct(id: 5, rowOfShop: "ID=6 Name=bundle Icon=icon_chest");

        Assert.Equal("", image.m_NAME);
        Assert.Equal([UsualPictureOfProducts], ShownPictures);
    }

    /// <summary>
    /// An icon writes the name of its product into its table, always into the same entry. If icons shared a table, all
    /// of them would get this name.
    /// </summary>
    [Fact]
    public void The_name_of_a_product_does_not_change_other_icons()
    {
        const IMAGE_TYPE EntryOfProducts = halcon_random_OR_item_summons;
        const string UnchangedName = "text_key_icon_summons";

        // This writes "bundle" into the entry of one icon.
        ShowProduct(id: 5, rowOfShop: "ID=5 Name=bundle");

        var otherIcon = template.Get<KQ_IconCtrl>()!;
        Assert.Equal(UnchangedName, otherIcon.GetImageData(EntryOfProducts)!.m_NAME);
    }

    [Fact]
    public void A_reward_of_a_random_halcon_has_an_explanation()
    {
        const string HalconsOfRandomElement = "text_key_shop_item_105007";

        string? explanation = null;
        icon.MissionRewardResource(KQ_MissionRewardType.halcon_random, iShopID: 5, NoSize, ref explanation);

        Assert.Equal(HalconsOfRandomElement, explanation);
    }

    [Fact]
    public void A_button_with_an_icon_also_shows_the_price()
    {
        // The button has the price 20, and the icon of odin.
        var button = OpenIconButton(odin_icon);

        Assert.Equal(["Continue", "20"], TextsOf(button));
        Assert.NotNull(button.Owner.Find<KQ_IconCtrl>());
    }

    [Fact]
    public void A_button_without_an_icon_shows_no_price()
    {
        // This button also has the price 20, but no icon that says of what.
        var button = OpenIconButton(NONE);

        Assert.Equal(["Continue"], TextsOf(button));
        Assert.Null(button.Owner.Find<KQ_IconCtrl>());
    }

    [Fact]
    public void A_button_with_an_icon_runs_all_its_callbacks()
    {
        // The button has one callback that pays, and one that revives the hero.
        OpenIconButton(odin_icon);

        game.Tap("Continue");

        Assert.Equal(["pay", "revive"], game.CallbacksThatRan);
    }

    private static IEnumerable<string> TextsOf(KQ_IconButtonCtrl button) =>
        button.m_vTRIGGER!.Face!.Owner.FindAll<Label>().Select(label => label.Text);

    private void CheckPicture(string expected)
    {
        Assert.Equal([expected], ShownPictures);
        Assert.Equal(Colour.White, icon.Owner.Find<Sprite>()!.Colour);
    }

    private List<KQ_ResourceData> LoadResources()
    {
        TestTables.Load();
        return [.. TestTables.Charts.GetRows<KQ_ResourceData>(KQ_ChartType.Resource)];
    }

    private KQ_ImageData? ShowResource(KQ_ResourceType type, int size = NoSize)
    {
        string? explanation = null;
        return icon.SetResourceImage(type, iShopID: 0, size, ref explanation);
    }

    /// <param name="id">The element of a halcon, or the product of the shop.</param>
    private KQ_ImageData? ShowReward(KQ_MissionRewardType type, int id = 0, int size = NoSize)
    {
        string? explanation = null;
        return icon.MissionRewardResource(type, id, size, ref explanation);
    }

    /// <summary>Fills the shop with this row, and shows the icon of a reward that consists of the product.</summary>
    private KQ_ImageData ShowProduct(int id, string rowOfShop)
    {
        KQ_ShopMGR.a_inst.LoadShopData(JsonNode.Array([TestTables.Row(rowOfShop)]));
        return ShowReward(KQ_MissionRewardType.halcon_random, id)!;
    }

    private KQ_IconButtonCtrl OpenIconButton(IMAGE_TYPE image)
    {
        var button = game.Screen.AddPopup<KQ_IconButtonCtrl>("Prefabs/UI/Common/ui_icon_button")!;
        Callback?[] callbacks = [game.CallbackNamed("pay"), null, game.CallbackNamed("revive")];
        button.InitBUTTON(template, image, "text_key_ui_continue", strCOUNT: "20", bFX: false, callbacks);
        game.Step();
        return button;
    }
}
