using static Orvane.Game.IMAGE_TYPE;

namespace Orvane.Game.Tests;

public sealed class IconTests : IDisposable
{
    private readonly ScreenClient game = new();
    private readonly SceneObject template = Assets.Find<SceneObject>("Prefabs/UI/Common/ui_icon_set")!;
    private readonly KQ_IconCtrl icon;
    private string? explanation = "untouched";

    public IconTests() => icon = KQ_IconCtrl.CreateImageCTRL(template, game.Screen.a_vRootUI)!;

    private IEnumerable<string?> Shown => icon.Owner.FindAll<Sprite>().Select(sprite => sprite.SpriteName);

    public void Dispose() => game.Dispose();

    [Fact]
    public void Every_icon_type_has_its_own_name_and_picture()
    {
        var entries = Enum.GetValues<IMAGE_TYPE>().Select(kind => icon.SetImage(kind)!).ToList();

        Assert.Equal(entries.Count, icon.m_vImageDATA!.Length);
        Assert.Distinct(entries.Select(entry => entry.m_ICON));
        Assert.All(entries, entry => Assert.True(Assets.Find<Drawing>(entry.m_ICON).Exists(), entry.m_ICON));
        Assert.All(entries, entry => Assert.True(Localization.Has(entry.m_NAME), entry.m_NAME));
    }

    [Fact]
    public void Resource_icons_are_named_as_in_the_resource_table()
    {
        TestTables.Load();
        KQ_ResourceType[] withoutPicture =
        [
            KQ_ResourceType.supp_point,
            (KQ_ResourceType)107,
            (KQ_ResourceType)108,
            (KQ_ResourceType)109,
        ];
        foreach (var row in TestTables.Charts.GetRows<KQ_ResourceData>(KQ_ChartType.Resource))
        {
            var image = icon.SetResourceImage(row.a_eType, 0, -1, ref explanation);
            Assert.Equal(withoutPicture.Contains(row.a_eType) ? null : row.a_strNameKey, image?.m_NAME);
            Assert.True(Localization.Has(explanation), $"{row.a_eType} has no explanation");
        }
    }

    [Theory]
    [InlineData(-1, gold_icon, odin_icon, Progress_1)]
    [InlineData(0, gold_4, odin_4, Progress_1)]
    [InlineData(1, gold_1, odin_1, Progress_1)]
    [InlineData(4, gold_4, odin_4, Progress_4)]
    [InlineData(6, gold_6, odin_6, Progress_1)]
    [InlineData(7, gold_4, odin_4, Progress_1)]
    public void The_sub_index_selects_the_size_of_the_gold_or_odin_icon(
        int index,
        IMAGE_TYPE gold,
        IMAGE_TYPE odin,
        IMAGE_TYPE points
    )
    {
        Assert.Same(icon.GetImageData(gold), icon.SetResourceImage(KQ_ResourceType.gold, 0, index, ref explanation));
        Assert.Same(
            icon.GetImageData(odin),
            icon.MissionRewardResource(KQ_MissionRewardType.cash, 0, index, ref explanation)
        );
        Assert.Same(
            icon.GetImageData(points),
            icon.SetResourceImage(KQ_ResourceType.adv_point, 0, index, ref explanation)
        );
        Assert.Equal("untouched", explanation);
    }

    [Theory]
    [InlineData(KQ_MiniGameIconType.losing, "empty_box")]
    [InlineData(KQ_MiniGameIconType.buster_skill_3, "skill_b_air_1_1")]
    [InlineData(KQ_MiniGameIconType.saber_basic, "btn_attack_Assasin")]
    [InlineData(KQ_MiniGameIconType.blade_skill_6, "skill_w_knock_1_2")]
    [InlineData(KQ_MiniGameIconType.count, null)]
    [InlineData(KQ_MercenaryGradeType.Selection_1, "mercenary_grade_1")]
    [InlineData(KQ_MercenaryGradeType.Selection_6, "mercenary_grade_6")]
    [InlineData(KQ_MercenaryGradeType.Command_7, "command_grade_6")]
    [InlineData(KQ_MercenaryGradeType.Command_8, "command_grade_7")]
    [InlineData(KQ_MercenaryGradeType.Selection_end, null)]
    [InlineData(KQ_StageType.freefight, "content_melee")]
    [InlineData(KQ_StageType.mercenary, null)]
    [InlineData(KQ_MissionRewardType.halcon, "halcon_thunder")]
    [InlineData(KQ_MissionRewardType.count, null)]
    public void An_icon_without_a_picture_keeps_the_previous_one(Enum thing, string? picture)
    {
        icon.SetBuffImage(KQ_BuffType.AncientForce, KQ_InfluenceType.Deva, KQ_ElementType.Fire, true);
        var image = thing switch
        {
            KQ_MiniGameIconType target => icon.SetMiniGameImage(target),
            KQ_MercenaryGradeType grade => icon.SetMercenaryImage(grade),
            KQ_StageType stage => icon.SetStageImage(stage),
            _ => icon.MissionRewardResource((KQ_MissionRewardType)thing, 2, -1, ref explanation),
        };

        Assert.Equal(picture, image?.m_ICON);
        Assert.Equal([picture ?? "sign_deva_s"], Shown);
        Assert.Equal(
            picture == null ? KQ_ResMGR.GetElementColor(KQ_ElementType.Fire) : Colour.White,
            icon.Owner.Find<Sprite>()!.Colour
        );
    }

    [Fact]
    public void An_icon_type_missing_from_the_table_clears_the_icon()
    {
        icon.SetExpImage();
        icon.m_vImageDATA = icon.m_vImageDATA![..10];

        Assert.Null(icon.SetExpImage());
        Assert.Empty(Shown);
    }

    [Theory]
    [InlineData("ID=5 Name=name Contents=contents Icon=icon_chest", "contents", "icon_chest")]
    [InlineData("ID=5 Name=name", "name", "card_silver")]
    [InlineData("ID=6 Name=name Icon=icon_chest", "", "card_silver")]
    public void Shop_data_changes_the_name_and_picture_of_this_icon_only(string entry, string name, string picture)
    {
        KQ_ShopMGR.a_inst.LoadShopData(JsonNode.Array([TestTables.Row(entry)]));
        var image = icon.MissionRewardResource(KQ_MissionRewardType.halcon_random, 5, -1, ref explanation)!;

        Assert.Equal((name, "text_key_shop_item_105007"), (image.m_NAME, explanation));
        Assert.Equal([picture], Shown);
        Assert.Equal(
            "text_key_icon_summons",
            template.Get<KQ_IconCtrl>()!.GetImageData(halcon_random_OR_item_summons)!.m_NAME
        );
    }

    [Theory]
    [InlineData(NONE, new[] { "Continue" })]
    [InlineData(odin_icon, new[] { "Continue", "20" })]
    public void An_icon_button_shows_its_count_only_beside_an_icon(IMAGE_TYPE kind, string[] texts)
    {
        var button = game.Screen.AddPopup<KQ_IconButtonCtrl>("Prefabs/UI/Common/ui_icon_button")!;
        button.InitBUTTON(
            template,
            kind,
            "text_key_ui_continue",
            "20",
            false,
            [game.Note("pay"), null, game.Note("revive")]
        );
        game.Tap("Continue");

        Assert.Equal(texts, button.m_vTRIGGER!.Face!.Owner.FindAll<Label>().Select(label => label.Text));
        Assert.Equal(kind != NONE, button.Owner.Find<KQ_IconCtrl>() != null);
        Assert.Equal(["pay", "revive"], game.Ran);
    }
}
