using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

public sealed class ItemBookScenarios : IDisposable
{
    private readonly Scenario scenario = new();
    private Player player = null!;

    private KQ_ItemAtlasUI Book => player.Ask(() => (KQ_ItemAtlasUI)KQ_UIBase.a_vCurrentUI!);

    private KQ_ItemBase Weapon => Book.m_vItemCtrl[0].a_vItem!;

    private (KQ_InfluenceType, int, int) Place =>
        (Book.a_eCurrentSelectCategory, Book.a_iCurrentSelectGroup, Book.a_iCurrentSelectSet);

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void All_item_sets_of_all_classes_can_be_browsed_without_leaking_objects()
    {
        OpenBook();
        player.Picture("opened");
        Assert.False(player.CanTap("previousClass"));
        player.Tap("previousSet");
        Assert.Equal((KQ_InfluenceType.FiveLegend, 4, 1), Place);

        var weapons = new HashSet<int>();
        int objects = 0;
        foreach (string? arrow in (string?[])[null, "nextClass", "nextClass", "previousClass", "nextClass"])
        {
            if (arrow != null)
                player.Tap(arrow);
            for (int page = 0; page < 40; page++)
            {
                player.Press(Key.PadRightShoulder);
                weapons.Add(Weapon.a_vItemData!.a_iID);
            }

            // The displayed gain contains only the items' values, whatever class the book was opened with.
            var gains = Book.m_vEquipState.Owner.FindAll<SheetRow>().First();
            int attack = Book.m_vItemCtrl.Sum(slot => slot.a_vItem!.GetSTAT(KQ_StatType.AP));
            Assert.Equal($"{attack:N0}", gains.m_vValue.PlainText);
            if (weapons.Count == 120 && objects == 0)
                objects = CountObjects();
        }

        player.Picture("blade");
        Assert.Equal((120, objects), (weapons.Count, CountObjects()));
        player.AssertInSync();
        player.Back();
        player.WaitFor(() => !Scenes.Current.Contains("atlas"), Player.FramesToAScene);

        int CountObjects() =>
            Book.m_vRootUI!.FindAll<Component>(alsoInactive: true).Count()
            + Book.m_vCharSLOTs.Sum(stand => stand.FindAll<Component>(alsoInactive: true).Count());
    }

    [Fact]
    public void Sets_can_be_picked_from_lists_and_previews_use_the_chosen_grade_and_level()
    {
        OpenBook();
        player.Tap("category");
        player.Picture("picker");
        player.TapInRow("Deva");
        player.WaitAndTap("variant");
        player.Wait(0.5f);
        player.TapInRow("Guard set");
        Assert.Equal((KQ_InfluenceType.Deva, 0, 1), Place);

        player.WaitAndTap("gear/weapon");
        player.Picture("preview");
        var list = Book.m_vKindList;
        Assert.Equal(40, list.Count);
        var other = list
            .Owner.FindAll<KQ_ItemCtrl>()
            .Where(slot => slot.a_vItem!.a_vItemData != Weapon.a_vItemData)
            .ElementAt(2);
        var row = other.a_vItem!.a_vItemData;
        other.OnItemClick();

        Pick("sampleLevel", "Lv. 18");
        Pick("gradeChoice", Localization.Get("text_key_rarity8"));
        Assert.Equal(
            (row, KQ_ItemGradeType.imperishability, 18),
            (Previewed().a_vItemData, Previewed().a_eGrade, Previewed().a_iUpgrade)
        );
        Pick("sampleLevel", "Lv. 33");
        Pick("gradeChoice", Localization.Get("text_key_rarity6"));
        Assert.Equal((KQ_ItemGradeType.legend, 20, 20), (Weapon.a_eGrade, Weapon.a_iUpgrade, Previewed().a_iUpgrade));
        player.WaitAndTap("size");
        player.Picture("small");
        player.Back();
        player.WaitFor(() => player.CanTap("nextSet"));

        KQ_ItemBase Previewed() => Book.m_vUserItemInfoCtrl.m_vItemIconCtrl.a_vItem!;

        void Pick(string button, string text)
        {
            player.WaitAndTap(button);
            player.Wait(0.5f);
            var choices = player.Widget("popup_screen").Find<ListView>()!;
            for (int i = 0; choices.FindRow<KQ_StatusButtonCtrl>(i - 1)?.m_vLabel.PlainText != text; i++)
                choices.ScrollIntoView(i < choices.Count ? i : throw new TestFailure($"No row says {text}."));
            player.Step();
            player.Tap(
                choices.Owner.FindAll<KQ_StatusButtonCtrl>().Single(entry => entry.m_vLabel.PlainText == text).Owner
            );
            player.Picture(button);
            player.Back();
        }
    }

    [Theory]
    [InlineData(2, 3, 1, true)]
    [InlineData(5, 0, 0, false)]
    [InlineData(1, 5, 0, false)]
    [InlineData(1, 0, -1, false)]
    public void The_package_view_shows_the_linked_set_or_the_heros_own_if_the_link_is_invalid(
        int category,
        int group,
        int set,
        bool sound
    )
    {
        player = scenario.StartHero("ui_scene_skill", level: 20);
        KQ_ItemAtlasUI.a_eAtlasType = KQ_AtlasType.package;
        KQ_ItemAtlasUI.a_vWebPopupData = new()
        {
            a_iCategory = category,
            a_iGroupID = group,
            a_iSetID = set,
        };
        player.GoTo(KQ_Constant.m_strSceneItemAtlas).Picture(sound ? "package" : "own_package");
        int own = player.Account.GetCharacterDB()!.a_vAncientForce!.a_iSetGroupID;
        if (sound)
            Assert.Equal(((KQ_InfluenceType)category, group, set), Place);
        else
            Assert.Equal((own, true), (Weapon.a_vItemData!.a_iSetGroup, player.Shows("Your ancient force")));

        Assert.Equal(
            (KQ_ItemGradeType.hero, 1, null),
            (Weapon.a_eGrade, Weapon.a_iUpgrade, KQ_ItemAtlasUI.a_vWebPopupData)
        );
        player.WaitAndTap("gear/ring");
        player.WaitForText("when you buy the item");
        Assert.Equal((true, false, 0), (player.CanTap("back"), player.CanTap("gradeChoice"), Book.m_vKindList.Count));
    }

    [Fact]
    public void The_package_view_shows_both_variants_of_every_set()
    {
        player = scenario.StartHero("ui_scene_skill", level: 20);
        KQ_ItemAtlasUI.a_eAtlasType = KQ_AtlasType.package;
        player.GoTo(KQ_Constant.m_strSceneItemAtlas);
        var seen = new HashSet<int>();
        for (int page = 0; page < 40; page++)
        {
            player.Press(Key.PadRightShoulder);
            seen.Add(Weapon.a_vItemData!.a_iID);
        }

        Assert.Equal(40, seen.Count);
    }

    [Fact]
    public void The_materials_popup_lists_owned_materials_by_tab()
    {
        player = scenario.StartHero(KQ_Constant.m_strSceneInven, level: 2, prepare: (hero, ledger) =>
        {
            foreach (
                var type in Enum.GetValues<KQ_ResourceType>().Where(type => type >= fame && ledger.AmountOf(type) > 0)
            )
            {
                ledger.Charge(type, ledger.AmountOf(type));
            }
            foreach (
                var (type, count) in ((KQ_ResourceType, int)[])[(fire_halcon, 12_999), (ice_halcon, 45), (ori_ingot, 5)]
            )
            {
                ledger.Pay(type, count);
            }
            ledger.Pay(gold_boost, 3);
            ledger.Pay(ticket_B, 2);
        });
        player.SettleInInventory().WaitAndTap("materials");
        player.Picture("materials");
        var list = player.Widget("held").Get<ListView>()!;
        Assert.Equal(4, list.Count);
        Assert.True(player.Shows("12K / "));
        foreach (var (tab, count) in ((string, int)[])[("mineralShelf", 3), ("boostShelf", 1), ("ancientShelf", 0)])
        {
            player.Tap(tab);
            Assert.Equal(count, list.Count);
            Assert.Equal(tab == "mineralShelf", player.Find("progress") != null);
        }

        Assert.True(player.Shows("Nothing here yet"));
    }

    [Fact]
    public void Auto_sell_settings_are_saved_only_with_OK_and_survive_a_restart()
    {
        player = scenario.StartHero("ui_scene_skill", level: 2);
        var answered = new SceneObject("answered").Add<KQ_GameObjCtrl>();
        Open(KQ_CallLocaleType.Result);
        Assert.False(player.CanTap("sellCondition"));
        Choose("sellGrade", "Epic");
        Choose("sellCondition", "Fewer than 3");
        player.Picture("auto_sell");
        player.Tap("saveRule");
        Assert.Equal((259, false), (KQ_ResMGR.a_inst.a_iSuppressionAutoSellCode, answered.Owner.Active));

        player = scenario.Restart(player);
        player.AcceptQuestionsUntil(() => Scenes.Current == KQ_Constant.m_strSceneTown);
        player.GoTo("ui_scene_skill");
        answered = new SceneObject("answered").Add<KQ_GameObjCtrl>();
        foreach (var (button, code) in ((string, int)[])[("dismissRule", 259), ("saveRule", 255)])
        {
            Open(KQ_CallLocaleType.Prepare);
            Assert.True(player.Shows("Epic and below") && player.Shows("Fewer than 3"));
            Choose("sellGrade", "Off");
            player.Tap(button);
            Assert.Equal((code, code == 255), (KQ_ResMGR.a_inst.a_iSuppressionAutoSellCode, answered.Owner.Active));
        }

        void Open(KQ_CallLocaleType place)
        {
            answered.Disable();
            KQ_UIBase.a_vCurrentUI!.OpenSuppressionAutoSellSetPopupUI(
                place,
                new Callback(answered, nameof(answered.Enable))
            );
            player.Wait(0.5f);
        }

        void Choose(string dropDown, string text)
        {
            player.Tap(dropDown);
            player.Wait(0.5f);
            player.TapInRow(text);
            player.Wait(0.5f);
        }
    }

    private void OpenBook()
    {
        player = scenario.StartHero(KQ_Constant.m_strSceneInven, level: 20);
        player.SettleInInventory().WaitAndTap("book");
        player.RunTo(KQ_Constant.m_strSceneItemAtlas).Wait(0.5f);
    }
}
