using static Orvane.Game.IMAGE_TYPE;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests the icon that shows pictures of resources, buffs, modes and so on. It has a table with a picture and a name
/// for each <see cref="IMAGE_TYPE"/>.
/// </summary>
public sealed class IconTests : IDisposable
{
    private const int NoSize = -1;
    private const string Unchanged = "unchanged";

    private readonly ScreenClient game = new();
    private readonly SceneObject template = Assets.Find<SceneObject>("Prefabs/UI/Common/ui_icon_set")!;
    private readonly KQ_IconCtrl icon;

    // Some methods of the icon also set the text key of an explanation.
    private string? explanation = Unchanged;

    public IconTests() => icon = KQ_IconCtrl.CreateImageCTRL(template, game.Screen.a_vRootUI)!;

    private IEnumerable<string?> ShownPictures => icon.Owner.FindAll<Sprite>().Select(sprite => sprite.SpriteName);

    public void Dispose() => game.Dispose();

    [Fact]
    public void Every_icon_type_has_its_own_name_and_picture()
    {
        var entries = Enum.GetValues<IMAGE_TYPE>().Select(kind => icon.SetImage(kind)!).ToList();

        // The table has no other entries, all pictures are different, and all pictures and names exist.
        Assert.Equal(entries.Count, icon.m_vImageDATA!.Length);
        Assert.Distinct(entries.Select(entry => entry.m_ICON));
        Assert.All(entries, entry => Assert.True(Assets.Find<Drawing>(entry.m_ICON).Exists(), entry.m_ICON));
        Assert.All(entries, entry => Assert.True(Localization.Has(entry.m_NAME), entry.m_NAME));
    }

    [Fact]
    public void Resource_icons_have_the_names_of_the_resource_table()
    {
        TestTables.Load();
        KQ_ResourceType[] withoutPicture =
        [
            KQ_ResourceType.supp_point,
            KQ_ResourceType.ori_ingot,
            KQ_ResourceType.mithril_ingot,
            KQ_ResourceType.thorium_ingot,
        ];

        foreach (var resource in TestTables.Charts.GetRows<KQ_ResourceData>(KQ_ChartType.Resource))
        {
            var image = icon.SetResourceImage(resource.a_eType, iShopID: 0, NoSize, ref explanation);

            string? expectedName = withoutPicture.Contains(resource.a_eType) ? null : resource.a_strNameKey;
            Assert.Equal(expectedName, image?.m_NAME);
            Assert.True(Localization.Has(explanation), $"{resource.a_eType} has no explanation");
        }
    }

    [Theory]
    [InlineData(NoSize, gold_icon, odin_icon)]
    [InlineData(1, gold_1, odin_1)]
    [InlineData(4, gold_4, odin_4)]
    [InlineData(6, gold_6, odin_6)]
    [InlineData(0, gold_4, odin_4)] // There is no such size.
    [InlineData(7, gold_4, odin_4)] // There is no such size.
    public void Icons_of_gold_and_odin_have_six_sizes(int size, IMAGE_TYPE gold, IMAGE_TYPE odin)
    {
        // As a reward of a mission, odin is called cash.
        var goldImage = icon.SetResourceImage(KQ_ResourceType.gold, iShopID: 0, size, ref explanation);
        var odinImage = icon.MissionRewardResource(KQ_MissionRewardType.cash, iShopID: 0, size, ref explanation);

        Assert.Same(icon.GetImageData(gold), goldImage);
        Assert.Same(icon.GetImageData(odin), odinImage);

        // The tables are not loaded, so there is no explanation.
        Assert.Equal(Unchanged, explanation);
    }

    [Theory]
    [InlineData(NoSize, Progress_1)]
    [InlineData(1, Progress_1)]
    [InlineData(4, Progress_4)]
    [InlineData(6, Progress_1)] // There is no such size.
    public void Icons_of_adventure_points_have_fewer_sizes(int size, IMAGE_TYPE expected)
    {
        var image = icon.SetResourceImage(KQ_ResourceType.adv_point, iShopID: 0, size, ref explanation);

        Assert.Same(icon.GetImageData(expected), image);
    }

    [Theory]
    [InlineData(KQ_MiniGameIconType.losing, "empty_box")]
    [InlineData(KQ_MiniGameIconType.buster_skill_3, "skill_b_air_1_1")]
    [InlineData(KQ_MiniGameIconType.saber_basic, "btn_attack_Assasin")]
    [InlineData(KQ_MiniGameIconType.blade_skill_6, "skill_w_knock_1_2")]
    public void The_training_game_has_an_icon_for_each_skill(KQ_MiniGameIconType type, string picture)
    {
        icon.SetMiniGameImage(type);

        CheckPicture(picture);
    }

    [Theory]
    [InlineData(KQ_MercenaryGradeType.Selection_1, "mercenary_grade_1")]
    [InlineData(KQ_MercenaryGradeType.Selection_6, "mercenary_grade_6")]
    [InlineData(KQ_MercenaryGradeType.Command_7, "command_grade_6")]
    [InlineData(KQ_MercenaryGradeType.Command_8, "command_grade_7")]
    public void Each_grade_of_mercenaries_has_an_icon(KQ_MercenaryGradeType grade, string picture)
    {
        icon.SetMercenaryImage(grade);

        CheckPicture(picture);
    }

    [Fact]
    public void The_free_fight_and_a_reward_of_halcons_have_icons()
    {
        icon.SetStageImage(KQ_StageType.freefight);
        CheckPicture("content_melee");

        const int Thunder = 2;
        icon.MissionRewardResource(KQ_MissionRewardType.halcon, Thunder, NoSize, ref explanation);
        CheckPicture("halcon_thunder");
    }

    [Fact]
    public void Something_without_an_icon_keeps_the_previous_picture_and_its_colour()
    {
        // The icon shows a symbol in the colour of fire.
        icon.SetBuffImage(KQ_BuffType.AncientForce, KQ_InfluenceType.Deva, KQ_ElementType.Fire, bApply: true);

        // None of these has an icon.
        Assert.Null(icon.SetMiniGameImage(KQ_MiniGameIconType.count));
        Assert.Null(icon.SetMercenaryImage(KQ_MercenaryGradeType.Selection_end));
        Assert.Null(icon.SetStageImage(KQ_StageType.mercenary));
        Assert.Null(icon.MissionRewardResource(KQ_MissionRewardType.count, iShopID: 2, NoSize, ref explanation));

        Assert.Equal(["sign_deva_s"], ShownPictures);
        Assert.Equal(KQ_ResMGR.GetElementColor(KQ_ElementType.Fire), icon.Owner.Find<Sprite>()!.Colour);
    }

    [Fact]
    public void An_icon_whose_entry_is_missing_shows_nothing()
    {
        icon.SetExpImage();

        // Now the table ends before the entry for experience.
        icon.m_vImageDATA = icon.m_vImageDATA![..10];

        Assert.Null(icon.SetExpImage());
        Assert.Empty(ShownPictures);
    }

    [Fact]
    public void The_shop_can_give_its_goods_another_name_and_picture()
    {
        // The icon is for the offer 5 of the shop, which has its own name and picture.
        var image = ShowGoodsOfShop("ID=5 Name=name Contents=contents Icon=icon_chest");

        Assert.Equal("contents", image.m_NAME);
        Assert.Equal(["icon_chest"], ShownPictures);

        // This text explains a random halcon.
        Assert.Equal("text_key_shop_item_105007", explanation);

        // Other icons keep the usual name.
        var usualImage = template.Get<KQ_IconCtrl>()!.GetImageData(halcon_random_OR_item_summons)!;
        Assert.Equal("text_key_icon_summons", usualImage.m_NAME);
    }

    [Fact]
    public void Goods_without_contents_and_picture_have_the_name_of_the_offer_and_the_usual_picture()
    {
        // The icon is for the offer 5 of the shop, which names neither contents nor a picture.
        var image = ShowGoodsOfShop("ID=5 Name=name");

        Assert.Equal("name", image.m_NAME);
        Assert.Equal(["card_silver"], ShownPictures);
    }

    [Fact]
    public void Goods_that_the_shop_does_not_have_any_more_have_no_name()
    {
        // The icon is for the offer 5 of the shop, but the shop only has the offer 6.
        var image = ShowGoodsOfShop("ID=6 Name=name Icon=icon_chest");

        Assert.Equal("", image.m_NAME);
        Assert.Equal(["card_silver"], ShownPictures);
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

        Assert.Equal(["pay", "revive"], game.Ran);
    }

    private static IEnumerable<string> TextsOf(KQ_IconButtonCtrl button) =>
        button.m_vTRIGGER!.Face!.Owner.FindAll<Label>().Select(label => label.Text);

    private void CheckPicture(string expected)
    {
        Assert.Equal([expected], ShownPictures);
        Assert.Equal(Colour.White, icon.Owner.Find<Sprite>()!.Colour);
    }

    /// <summary>Loads an offer of the shop, and shows the icon of a reward with the goods number 5.</summary>
    private KQ_ImageData ShowGoodsOfShop(string offer)
    {
        KQ_ShopMGR.a_inst.LoadShopData(JsonNode.Array([TestTables.Row(offer)]));
        return icon.MissionRewardResource(KQ_MissionRewardType.halcon_random, 5, NoSize, ref explanation)!;
    }

    private KQ_IconButtonCtrl OpenIconButton(IMAGE_TYPE image)
    {
        var button = game.Screen.AddPopup<KQ_IconButtonCtrl>("Prefabs/UI/Common/ui_icon_button")!;
        Callback?[] callbacks = [game.Note("pay"), null, game.Note("revive")];
        button.InitBUTTON(template, image, "text_key_ui_continue", strCOUNT: "20", bFX: false, callbacks);
        game.Step();
        return button;
    }
}
