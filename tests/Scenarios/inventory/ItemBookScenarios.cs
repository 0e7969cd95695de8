using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the item book, which shows a set of gear on each page, the window with all materials, and the settings of the
/// automatic sale.
/// </summary>
public sealed class ItemBookScenarios : IDisposable
{
    /// <summary>Four categories with five groups, each of which has an assault set and a guard set.</summary>
    private const int SetsOfEachClass = 4 * 5 * 2;

    // The settings of the automatic sale open before a sweep and from its result.
    private const KQ_CallLocaleType BeforeSweep = KQ_CallLocaleType.Prepare;
    private const KQ_CallLocaleType AfterSweep = KQ_CallLocaleType.Result;

    private readonly Scenario scenario = new();
    private Player player = null!;

    private KQ_ItemAtlasUI Book => player.InGame(() => (KQ_ItemAtlasUI)KQ_UIBase.a_vCurrentUI!);

    /// <summary>The weapon on the open page.</summary>
    private KQ_ItemBase Weapon => Book.m_vItemCtrl[0].a_vItem!;

    /// <summary>The item in the open preview.</summary>
    private KQ_ItemBase PreviewedItem => Book.m_vUserItemInfoCtrl.m_vItemIconCtrl.a_vItem!;

    /// <summary>Both settings of the automatic sale, in one number.</summary>
    private static int SavedAutoSellSettings => KQ_ResMGR.a_inst.a_iSuppressionAutoSellCode;

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void All_sets_of_all_three_classes_can_be_browsed_and_a_second_look_creates_no_objects()
    {
        OpenBook();
        player.Picture("opened");

        // Each set has a weapon of its own, so no weapon appears twice.
        HashSet<int> weapons = [.. BrowseAllSets()];
        player.Tap("nextClass");
        weapons.UnionWith(BrowseAllSets());
        player.Tap("nextClass");
        weapons.UnionWith(BrowseAllSets());
        Assert.Equal(3 * SetsOfEachClass, weapons.Count);

        // Browse two classes again. If that created new objects, they would fill the memory in the end.
        int oldObjectCount = CountObjects();
        player.Tap("previousClass");
        BrowseAllSets();
        player.Tap("nextClass");
        BrowseAllSets();
        player.Picture("blade");
        Assert.Equal(oldObjectCount, CountObjects());
        player.AssertSameDataAsService();

        int CountObjects() =>
            Book.m_vRootUI!.FindAll<Component>(alsoInactive: true).Count()
            + Book.m_vCharSLOTs.Sum(placeOfHero => placeOfHero.FindAll<Component>(alsoInactive: true).Count());
    }

    [Fact]
    public void The_page_before_the_first_set_is_the_last_set_but_there_is_no_class_before_the_first()
    {
        OpenBook();
        Assert.False(player.CanTap("previousClass"));

        // FiveLegend is the last category. It has the groups 0 to 4, each with the variants 0 and 1.
        player.Tap("previousSet");
        AssertPage(KQ_InfluenceType.FiveLegend, group: 4, variant: 1);

        // Escape closes the book.
        player.PressEscape();
        player.WaitFor(() => !Scenes.Current.Contains("atlas"), Player.FramesToAScene);
    }

    [Fact]
    public void A_set_can_be_picked_from_lists()
    {
        OpenBook();
        player.Tap("category");
        player.Picture("picker");
        player.TapInRow("Deva");
        player.WaitAndTap("variant");
        player.Wait(0.5f);
        player.TapInRow("Guard set");

        // Variant 0 would be the assault set.
        AssertPage(KQ_InfluenceType.Deva, group: 0, variant: 1);
    }

    [Fact]
    public void The_preview_shows_any_weapon_with_the_chosen_grade_and_level()
    {
        OpenBook();

        // Look at the weapons of another class than the hero's.
        player.Tap("nextClass");
        player.WaitAndTap("gear/weapon");
        player.Picture("preview");
        var otherWeapon = ChooseOtherWeaponInPreview();
        Assert.Equal(Weapon.a_vItemData!.a_iClassCode, otherWeapon.a_iClassCode);

        // In the code, the grade "Eternal" is called imperishability.
        PickInPreview("sampleLevel", "Lv. 18");
        PickInPreview("gradeChoice", "Eternal");
        Assert.Equal(otherWeapon, PreviewedItem.a_vItemData);
        Assert.Equal(KQ_ItemGradeType.imperishability, PreviewedItem.a_eGrade);
        Assert.Equal(18, PreviewedItem.a_iUpgrade);

        // An eternal item can have level 33, but a legendary one only 20, so the level changes with the grade.
        PickInPreview("sampleLevel", "Lv. 33");
        PickInPreview("gradeChoice", "Legendary");
        Assert.Equal(20, PreviewedItem.a_iUpgrade);

        // The page behind the preview shows its own weapon with the same grade and level.
        Assert.Equal(KQ_ItemGradeType.legend, Weapon.a_eGrade);
        Assert.Equal(20, Weapon.a_iUpgrade);
        ShrinkIconsAndClosePreview();
    }

    /// <summary>The shop sells packages of items. An advertisement links to the set that a package contains.</summary>
    [Fact]
    public void A_link_from_an_advertisement_opens_the_advertised_set()
    {
        player = scenario.StartHero("ui_scene_skill", level: 20);

        FollowLinkToSet(KQ_InfluenceType.Britrah, group: 3, variant: 1);

        player.Picture("package");
        AssertPage(KQ_InfluenceType.Britrah, group: 3, variant: 1);
        AssertShowsItemsAsInPackage();
    }

    /// <summary>Each hero belongs to a set, which is called their ancient force.</summary>
    [Fact]
    public void An_invalid_link_from_an_advertisement_opens_the_heros_own_set()
    {
        const KQ_InfluenceType Valid = KQ_InfluenceType.Andarasa;
        const KQ_InfluenceType Invalid = KQ_InfluenceType.Count;
        player = scenario.StartHero("ui_scene_skill", level: 20);
        int ownSet = player.Account.GetCharacterDB()!.a_vAncientForce!.a_iSetGroupID;

        // Each category has the groups 0 to 4, and each group the variants 0 and 1. In each link, one value is invalid.
        AssertOpensOwnSet(Invalid, group: 0, variant: 0);
        AssertOpensOwnSet(Valid, group: 5, variant: 0);
        AssertOpensOwnSet(Valid, group: 0, variant: -1);

        void AssertOpensOwnSet(KQ_InfluenceType category, int group, int variant)
        {
            FollowLinkToSet(category, group, variant);
            player.Picture("own_package");
            Assert.Equal(ownSet, Weapon.a_vItemData!.a_iSetGroup);
            Assert.True(player.Shows("Your ancient force"));
            AssertShowsItemsAsInPackage();

            // The hero's ancient force is named beside all other sets, too.
            player.Press(Key.PadRightShoulder, Key.PadRightShoulder);
            Assert.NotEqual(ownSet, Weapon.a_vItemData!.a_iSetGroup);
            Assert.True(player.Shows("Your ancient force"));
            player.GoTo("ui_scene_skill");
        }
    }

    [Fact]
    public void The_package_view_shows_every_set_of_the_heros_class()
    {
        player = scenario.StartHero("ui_scene_skill", level: 20);

        // Open the item book as the shop does it, to show what its packages contain.
        KQ_ItemAtlasUI.a_eAtlasType = KQ_AtlasType.package;
        player.GoTo(KQ_Constant.m_strSceneItemAtlas);

        // Look at all pages. The button turns to the next one. Each set has a weapon of its own, so none appears twice.
        var weapons = new HashSet<int>();
        for (int page = 0; page < SetsOfEachClass; page++)
        {
            player.Press(Key.PadRightShoulder);
            weapons.Add(Weapon.a_vItemData!.a_iID);
        }

        Assert.Equal(SetsOfEachClass, weapons.Count);
    }

    [Fact]
    public void The_materials_window_lists_owned_materials_in_tabs()
    {
        player = scenario.StartHero(KQ_Constant.m_strSceneInven, level: 2, prepare: (_, ledger) =>
        {
            TakeAllMaterials(ledger);
            ledger.Grant(fire_halcon, 12_999);
            ledger.Grant(ice_halcon, 45);
            ledger.Grant(ticket_B, 2);
            ledger.Grant(gold_boost, 3);

            // Ingots have no use, so the window does not list them.
            ledger.Grant(ori_ingot, 5);
        });

        // The first tab lists everything. The 12,999 fire stones (halcons) are shown in thousands.
        var list = OpenMaterials();
        Assert.Equal(4, list.Count);
        Assert.True(player.Shows("12K / "));

        // The other tabs list the stones and the ticket, the boost, and tributes, of which the player has none.
        AssertTabLists(list, "mineralShelf", count: 3, hasStorageBar: true);
        AssertTabLists(list, "boostShelf", count: 1);
        AssertTabLists(list, "ancientShelf", count: 0);
        Assert.True(player.Shows("Nothing here yet"));
    }

    /// <summary>Players can choose which items are sold as soon as they drop.</summary>
    [Fact]
    public void Auto_sell_settings_survive_a_restart_and_a_change_that_is_not_saved()
    {
        const int Off = 255;

        // The game saves both settings in one number. "Fewer than 3" adds 256.
        const int EpicWithFewerThan3Stats = (int)KQ_ItemGradeType.hero + 256;
        player = scenario.StartHero("ui_scene_skill", level: 2);

        SellEpicItemsWithFewerThan3Stats();
        Assert.Equal(EpicWithFewerThan3Stats, SavedAutoSellSettings);

        player = scenario.RestartGame(player);
        player.AcceptQuestionsUntil(() => Scenes.Current == KQ_Constant.m_strSceneTown);
        player.GoTo("ui_scene_skill");

        // The settings are still the same. The player switches the automatic sale off, but cancels at first.
        SwitchOffAutoSell(lastButton: "dismissRule");
        Assert.Equal(EpicWithFewerThan3Stats, SavedAutoSellSettings);
        SwitchOffAutoSell(lastButton: "saveRule");
        Assert.Equal(Off, SavedAutoSellSettings);
    }

    /// <summary>A sweep finishes a stage at once, without a fight.</summary>
    [Fact]
    public void Saving_the_auto_sell_settings_starts_a_sweep_only_if_they_were_opened_before_one()
    {
        player = scenario.StartHero("ui_scene_skill", level: 2);

        // The sweep is over, and saving the settings must not start another one.
        var hasSweepStarted = OpenAutoSellSettings(AfterSweep);
        player.Tap("saveRule");
        Assert.False(hasSweepStarted());

        // Before a sweep, the player can still cancel.
        hasSweepStarted = OpenAutoSellSettings(BeforeSweep);
        player.Tap("dismissRule");
        Assert.False(hasSweepStarted());

        hasSweepStarted = OpenAutoSellSettings(BeforeSweep);
        player.Tap("saveRule");
        Assert.True(hasSweepStarted());
    }

    /// <summary>Takes away everything that the materials window could list.</summary>
    private static void TakeAllMaterials(Ledger ledger)
    {
        foreach (var type in Enum.GetValues<KQ_ResourceType>().Where(type => type >= fame))
        {
            long amount = ledger.AmountOf(type);
            if (amount > 0)
                ledger.Charge(type, amount);
        }
    }

    private void OpenBook()
    {
        player = scenario.StartHero(KQ_Constant.m_strSceneInven, level: 20);
        player.WaitForInventory().WaitAndTap("book");
        player.WaitForScene(KQ_Constant.m_strSceneItemAtlas).Wait(0.5f);
    }

    /// <summary>
    /// The preview lists the weapons of all sets. This chooses another one than that on the open page, and returns its
    /// row of the item table.
    /// </summary>
    private KQ_ItemData ChooseOtherWeaponInPreview()
    {
        Assert.Equal(SetsOfEachClass, Book.m_vKindList.Count);
        var otherWeapon = Book
            .m_vKindList.Owner.FindAll<KQ_ItemCtrl>()
            .First(slot => slot.a_vItem!.a_vItemData != Weapon.a_vItemData);
        var row = otherWeapon.a_vItem!.a_vItemData!;
        otherWeapon.OnItemClick();
        return row;
    }

    /// <summary>Chooses a level or a grade from its list.</summary>
    private void PickInPreview(string button, string text)
    {
        player.WaitAndTap(button);
        player.Wait(0.5f);
        player.TapInRow(text);
        player.Picture(button);

        // The list stays open, and marks the new choice.
        Assert.True(player.ScrollToRow(text).Get<Button>()!.Chosen);
        player.PressEscape();
    }

    private void ShrinkIconsAndClosePreview()
    {
        player.WaitAndTap("size");
        player.Picture("small");
        player.PressEscape();
        player.WaitFor(() => player.CanTap("nextSet"));
    }

    /// <summary>Opens the materials window from the inventory, and returns its list.</summary>
    private ListView OpenMaterials()
    {
        player.WaitForInventory().WaitAndTap("materials");
        player.Picture("materials");
        return player.Widget("held").Get<ListView>()!;
    }

    /// <summary>Opens a tab of the materials window, and checks how many materials it lists.</summary>
    /// <param name="hasStorageBar">True if a bar shows how full the store for stones is.</param>
    private void AssertTabLists(ListView list, string tab, int count, bool hasStorageBar = false)
    {
        player.Tap(tab);
        Assert.Equal(count, list.Count);
        Assert.Equal(hasStorageBar, player.Find("progress") != null);
    }

    private void FollowLinkToSet(KQ_InfluenceType category, int group, int variant)
    {
        KQ_ItemAtlasUI.a_eAtlasType = KQ_AtlasType.package;
        KQ_ItemAtlasUI.a_vWebPopupData = new()
        {
            a_iCategory = (int)category,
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
    private void AssertShowsItemsAsInPackage()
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
    /// Opens the settings of the automatic sale. The returned function tells whether they have started a sweep.
    /// </summary>
    private Func<bool> OpenAutoSellSettings(KQ_CallLocaleType place = AfterSweep)
    {
        // To start the sweep, the settings run a callback. This one activates an object instead.
        var sweep = new SceneObject("sweep").Add<KQ_GameObjCtrl>();
        sweep.Disable();
        KQ_UIBase.a_vCurrentUI!.OpenSuppressionAutoSellSetPopupUI(place, new Callback(sweep, nameof(sweep.Enable)));
        player.Wait(0.5f);
        return () => sweep.Owner.Active;
    }

    /// <summary>Switches the automatic sale on for epic items and worse ones, but only those with few stats.</summary>
    private void SellEpicItemsWithFewerThan3Stats()
    {
        // While the automatic sale is off, there is no condition to choose.
        OpenAutoSellSettings();
        Assert.False(player.CanTap("sellCondition"));

        ChooseAutoSellSetting("sellGrade", "Epic");
        ChooseAutoSellSetting("sellCondition", "Fewer than 3");
        player.Picture("auto_sell");
        player.Tap("saveRule");
    }

    /// <summary>Opens the settings, checks that they are those from above, and chooses "Off".</summary>
    /// <param name="lastButton">The button that saves or cancels.</param>
    private void SwitchOffAutoSell(string lastButton)
    {
        OpenAutoSellSettings();
        Assert.True(player.Shows("Epic and below"));
        Assert.True(player.Shows("Fewer than 3"));
        ChooseAutoSellSetting("sellGrade", "Off");
        player.Tap(lastButton);
    }

    private void ChooseAutoSellSetting(string dropDown, string text)
    {
        player.Tap(dropDown);
        player.Wait(0.5f);
        player.TapInRow(text);
        player.Wait(0.5f);
    }
}
