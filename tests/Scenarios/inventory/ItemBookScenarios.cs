using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the item book, which shows a set of gear on each page, the window with all materials, and the settings of the
/// automatic sale.
/// </summary>
public sealed class ItemBookScenarios : IDisposable
{
    private const int SetsOfEachClass = 40;

    private readonly Scenario scenario = new();
    private Player player = null!;

    private KQ_ItemAtlasUI Book => player.Ask(() => (KQ_ItemAtlasUI)KQ_UIBase.a_vCurrentUI!);

    /// <summary>The weapon on the open page.</summary>
    private KQ_ItemBase Weapon => Book.m_vItemCtrl[0].a_vItem!;

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void All_item_sets_of_all_classes_can_be_browsed_without_leaking_objects()
    {
        OpenBook();
        player.Picture("opened");

        // The book opens at the first class, so there is none before it.
        Assert.False(player.CanTap("previousClass"));

        // The page before the first one is the last one.
        player.Tap("previousSet");
        AssertPage(KQ_InfluenceType.FiveLegend, group: 4, variant: 1);

        HashSet<int> weapons = [.. BrowseAllSets()];
        player.Tap("nextClass");
        weapons.UnionWith(BrowseAllSets());
        player.Tap("nextClass");
        weapons.UnionWith(BrowseAllSets());
        Assert.Equal(3 * SetsOfEachClass, weapons.Count);

        // Browse two classes again. That must create no further objects.
        int oldObjectCount = CountObjects();
        player.Tap("previousClass");
        BrowseAllSets();
        player.Tap("nextClass");
        BrowseAllSets();
        player.Picture("blade");
        Assert.Equal(oldObjectCount, CountObjects());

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
        AssertPage(KQ_InfluenceType.Deva, group: 0, variant: 1);

        // Look at the weapon in a preview, which also lists the weapons of all other sets.
        player.WaitAndTap("gear/weapon");
        player.Picture("preview");
        Assert.Equal(SetsOfEachClass, Book.m_vKindList.Count);

        // Choose the weapon of another set, and another level and grade.
        var otherWeapon = Book
            .m_vKindList.Owner.FindAll<KQ_ItemCtrl>()
            .Where(slot => slot.a_vItem!.a_vItemData != Weapon.a_vItemData)
            .ElementAt(2);
        var otherWeaponData = otherWeapon.a_vItem!.a_vItemData;
        otherWeapon.OnItemClick();

        Pick("sampleLevel", "Lv. 18");
        Pick("gradeChoice", Localization.Get("text_key_rarity8"));
        Assert.Equal(otherWeaponData, PreviewedItem().a_vItemData);
        Assert.Equal(KQ_ItemGradeType.imperishability, PreviewedItem().a_eGrade);
        Assert.Equal(18, PreviewedItem().a_iUpgrade);

        // Legendary items have no level above 20. The page behind the preview changes as well.
        Pick("sampleLevel", "Lv. 33");
        Pick("gradeChoice", Localization.Get("text_key_rarity6"));
        Assert.Equal(20, PreviewedItem().a_iUpgrade);
        Assert.Equal(KQ_ItemGradeType.legend, Weapon.a_eGrade);
        Assert.Equal(20, Weapon.a_iUpgrade);

        player.WaitAndTap("size");
        player.Picture("small");
        player.Back();
        player.WaitFor(() => player.CanTap("nextSet"));

        KQ_ItemBase PreviewedItem() => Book.m_vUserItemInfoCtrl.m_vItemIconCtrl.a_vItem!;

        void Pick(string button, string text)
        {
            player.WaitAndTap(button);
            player.Wait(0.5f);
            player.TapInRow(text);
            player.Picture(button);
            player.Back();
        }
    }

    [Fact]
    public void A_link_from_an_advertisement_opens_the_advertised_set()
    {
        FollowLinkToSet(category: 2, group: 3, variant: 1);
        player.Picture("package");

        // The link is for a package of the shop, so the book shows the items as the package contains them.
        AssertPage((KQ_InfluenceType)2, group: 3, variant: 1);
        AssertShowsPackage();
    }

    /// <summary>No set has the category 5, the group 5 or the variant -1.</summary>
    [Theory]
    [InlineData(5, 0, 0)]
    [InlineData(1, 5, 0)]
    [InlineData(1, 0, -1)]
    public void An_invalid_link_from_an_advertisement_opens_the_heros_own_set(int category, int group, int variant)
    {
        FollowLinkToSet(category, group, variant);
        player.Picture("own_package");

        int ownSet = player.Account.GetCharacterDB()!.a_vAncientForce!.a_iSetGroupID;
        Assert.Equal(ownSet, Weapon.a_vItemData!.a_iSetGroup);
        Assert.True(player.Shows("Your ancient force"));
        AssertShowsPackage();
    }

    [Fact]
    public void The_package_view_shows_both_variants_of_every_set()
    {
        player = scenario.StartHero("ui_scene_skill", level: 20);

        // Open the item book as the shop does it, to show what its packages contain.
        KQ_ItemAtlasUI.a_eAtlasType = KQ_AtlasType.package;
        player.GoTo(KQ_Constant.m_strSceneItemAtlas);

        // Look at all pages. Each variant of a set has a page and a weapon of its own, so no weapon appears twice.
        var weapons = new HashSet<int>();
        for (int page = 0; page < SetsOfEachClass; page++)
        {
            player.Press(Key.PadRightShoulder);
            weapons.Add(Weapon.a_vItemData!.a_iID);
        }

        Assert.Equal(SetsOfEachClass, weapons.Count);
    }

    [Fact]
    public void The_materials_popup_lists_owned_materials_by_tab()
    {
        player = scenario.StartHero(KQ_Constant.m_strSceneInven, level: 2, prepare: (_, ledger) =>
        {
            // Take away all materials that the hero has, and give them others. Ingots have no use, so they are not
            // listed.
            foreach (var type in Enum.GetValues<KQ_ResourceType>().Where(type => type >= fame))
            {
                long amount = ledger.AmountOf(type);
                if (amount > 0)
                    ledger.Charge(type, amount);
            }

            ledger.Pay(fire_halcon, 12_999);
            ledger.Pay(ice_halcon, 45);
            ledger.Pay(ticket_B, 2);
            ledger.Pay(gold_boost, 3);
            ledger.Pay(ori_ingot, 5);
        });
        player.SettleInInventory().WaitAndTap("materials");
        player.Picture("materials");
        var list = player.Widget("held").Get<ListView>()!;

        // The first tab lists everything: two kinds of stones, a ticket and a boost.
        Assert.Equal(4, list.Count);

        // The 12,999 fire stones are shown in thousands.
        Assert.True(player.Shows("12K / "));

        // The stones and the ticket. Only this tab shows how full the store is.
        player.Tap("mineralShelf");
        Assert.Equal(3, list.Count);
        Assert.NotNull(player.Find("progress"));

        // The boost. The last tab is for tributes, of which the hero has none.
        player.Tap("boostShelf");
        Assert.Equal(1, list.Count);
        Assert.Null(player.Find("progress"));

        player.Tap("ancientShelf");
        Assert.Equal(0, list.Count);
        Assert.Null(player.Find("progress"));
        Assert.True(player.Shows("Nothing here yet"));
    }

    [Fact]
    public void Auto_sell_settings_are_saved_only_with_OK_and_survive_a_restart()
    {
        const int Off = 255;

        // The game saves both settings in one number, in which 256 stands for "Fewer than 3".
        const int EpicWithFewerThan3Stats = (int)KQ_ItemGradeType.hero + 256;
        player = scenario.StartHero("ui_scene_skill", level: 2);

        // While the automatic sale is off, there is no condition to choose. These settings belong to the result of a
        // sweep, which brings the rewards of a stage without a fight. There, saving them does not start another run, so
        // the callback must not run.
        var callback = OpenAutoSellSettings(KQ_CallLocaleType.Result);
        Assert.False(player.CanTap("sellCondition"));
        Choose("sellGrade", "Epic");
        Choose("sellCondition", "Fewer than 3");
        player.Picture("auto_sell");
        player.Tap("saveRule");
        Assert.Equal(EpicWithFewerThan3Stats, KQ_ResMGR.a_inst.a_iSuppressionAutoSellCode);
        Assert.False(callback.Owner.Active);

        player = scenario.Restart(player);
        player.AcceptQuestionsUntil(() => Scenes.Current == KQ_Constant.m_strSceneTown);
        player.GoTo("ui_scene_skill");

        // Switch it off, but cancel.
        callback = OpenAutoSellSettings(KQ_CallLocaleType.Prepare);
        AssertShowsSavedSettings();
        Choose("sellGrade", "Off");
        player.Tap("dismissRule");
        Assert.Equal(EpicWithFewerThan3Stats, KQ_ResMGR.a_inst.a_iSuppressionAutoSellCode);
        Assert.False(callback.Owner.Active);

        // Switch it off and save. Before a sweep, the same button also starts it, so the callback runs.
        callback = OpenAutoSellSettings(KQ_CallLocaleType.Prepare);
        AssertShowsSavedSettings();
        Choose("sellGrade", "Off");
        player.Tap("saveRule");
        Assert.Equal(Off, KQ_ResMGR.a_inst.a_iSuppressionAutoSellCode);
        Assert.True(callback.Owner.Active);

        void AssertShowsSavedSettings()
        {
            Assert.True(player.Shows("Epic and below"));
            Assert.True(player.Shows("Fewer than 3"));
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

    private void FollowLinkToSet(int category, int group, int variant)
    {
        player = scenario.StartHero("ui_scene_skill", level: 20);
        KQ_ItemAtlasUI.a_eAtlasType = KQ_AtlasType.package;
        KQ_ItemAtlasUI.a_vWebPopupData = new()
        {
            a_iCategory = category,
            a_iGroupID = group,
            a_iSetID = variant,
        };
        player.GoTo(KQ_Constant.m_strSceneItemAtlas);
    }

    private void AssertPage(KQ_InfluenceType category, int group, int variant)
    {
        Assert.Equal(category, Book.a_eCurrentSelectCategory);
        Assert.Equal(group, Book.a_iCurrentSelectGroup);
        Assert.Equal(variant, Book.a_iCurrentSelectSet);
    }

    /// <summary>
    /// Checks that the book shows the items as the package in the shop contains them, so that the player can't choose
    /// another grade or look at other items.
    /// </summary>
    private void AssertShowsPackage()
    {
        Assert.Equal(KQ_ItemGradeType.hero, Weapon.a_eGrade);
        Assert.Equal(1, Weapon.a_iUpgrade);
        player.WaitAndTap("gear/ring");
        player.WaitForText("when you buy the item");
        Assert.True(player.CanTap("back"));
        Assert.False(player.CanTap("gradeChoice"));
        Assert.Equal(0, Book.m_vKindList.Count);

        // The next visit must not follow the link again.
        Assert.Null(KQ_ItemAtlasUI.a_vWebPopupData);
    }

    /// <summary>Looks at all sets of the selected class, and returns the ids of their weapons.</summary>
    private HashSet<int> BrowseAllSets()
    {
        var weapons = new HashSet<int>();
        for (int page = 0; page < SetsOfEachClass; page++)
        {
            player.Press(Key.PadRightShoulder);
            weapons.Add(Weapon.a_vItemData!.a_iID);
        }

        // The displayed stats contain only the items' values, whatever class the book was opened with.
        var attackRow = Book.m_vEquipState.Owner.FindAll<SheetRow>().First();
        int attack = Book.m_vItemCtrl.Sum(slot => slot.a_vItem!.GetSTAT(KQ_StatType.AP));
        Assert.Equal($"{attack:N0}", attackRow.m_vValue.PlainText);
        return weapons;
    }

    /// <summary>
    /// Opens the settings. Returns a component that the window's callback switches on. Before that, its object is not
    /// active.
    /// </summary>
    private KQ_GameObjCtrl OpenAutoSellSettings(KQ_CallLocaleType place)
    {
        var callback = new SceneObject("callback").Add<KQ_GameObjCtrl>();
        callback.Disable();
        KQ_UIBase.a_vCurrentUI!.OpenSuppressionAutoSellSetPopupUI(
            place,
            new Callback(callback, nameof(callback.Enable))
        );
        player.Wait(0.5f);
        return callback;
    }
}
