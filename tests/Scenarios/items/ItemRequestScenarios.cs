using System.Collections;
using Orvane.Service;
using static Orvane.Game.KQ_GearSetType;

namespace Orvane.Scenarios;

/// <summary>
/// Sends the item requests of the game to the service, also those that the screens never send, and checks the replies.
/// </summary>
public sealed class ItemRequestScenarios : IDisposable
{
    private const int Sword = 100200;
    private const int Armour = 100201;
    private const int SabresOfOtherClass = 200200;

    private const KQ_GearSetType FirstSet = set_0;
    private const KQ_GearSetType ThirdSet = set_2;

    private readonly Scenario scenario = new();
    private Player player = null!;

    private KQ_AccountCtrl Account => player.Account;

    private KQ_CharacterDB Character => Account.GetCharacterDB()!;

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void A_sale_in_several_batches_sells_all_items_or_none()
    {
        // A request holds ten items, so the sale of 23 needs three requests. The last sword is reinforced and worth
        // more, to show that each sword is paid at its own price.
        Begin([.. Enumerable.Repeat(Sword, 23)], prepare: hero => hero.Record.a_vITEMs[^1].a_iReinforce = 7);
        var swords = FindItems(Sword);
        var lastSword = swords[^1];
        Assert.True(lastSword.SalePrice > swords[0].SalePrice);

        // A single locked item prevents the whole sale, and so does an equipped one.
        ToggleLock(lastSword);
        AssertChangesNothing(Sell(swords));
        AssertChangesNothing(Sell([.. swords[..12], WeaponOf(FirstSet)!]));
        Assert.Equal(0, Account.a_lGold);

        // Unlock the sword, and sell all.
        swords = FindItems(Sword);
        ToggleLock(swords.Single(sword => sword.a_bLock));
        AssertAccepted(Sell(swords));
        Assert.Empty(FindItems(Sword));
        Assert.Equal(swords.Sum(sword => sword.SalePrice), Account.a_lGold);
        player.AssertSameDataAsService();
    }

    /// <summary>
    /// If the reply to a sale is lost, the game still shows the items, and the player can try to sell them again.
    /// </summary>
    [Fact]
    public void Selling_an_item_a_second_time_succeeds_but_pays_nothing()
    {
        Begin([Sword]);
        var sword = FindItem(Sword);
        AssertAccepted(Sell([sword]));
        Assert.Equal(sword.SalePrice, Account.a_lGold);

        AssertAccepted(Sell([sword]));

        Assert.Equal(sword.SalePrice, Account.a_lGold);
        player.AssertSameDataAsService();
    }

    [Fact]
    public void Auto_equip_rejects_gear_of_another_class()
    {
        Begin([Armour, SabresOfOtherClass]);
        long sabres = FindItem(SabresOfOtherClass).a_lGUID;
        long armour = FindItem(Armour).a_lGUID;

        // The request has a place for each part of the body. A 0 leaves it empty. The armour would fit, but it must not
        // be equipped without the sabres.
        AssertChangesNothing(Account.DoAPI_ITEM_EQUIP_AUTO($"{sabres},{armour},0,0,0,0,0,0,0,0"));
    }

    [Fact]
    public void Auto_equip_rejects_gear_for_another_part_of_the_body()
    {
        Begin([Armour]);
        long armour = FindItem(Armour).a_lGUID;

        // The first of the ten places is for weapons.
        AssertChangesNothing(Account.DoAPI_ITEM_EQUIP_AUTO($"{armour},0,0,0,0,0,0,0,0,0"));
    }

    [Fact]
    public void Auto_equip_rejects_a_list_without_all_ten_parts_of_the_body()
    {
        Begin([Sword, Armour]);
        long sword = FindItem(Sword).a_lGUID;
        long armour = FindItem(Armour).a_lGUID;
        AssertChangesNothing(Account.DoAPI_ITEM_EQUIP_AUTO($"{sword},{armour}"));
    }

    /// <summary>Otherwise, the player would be paid twice for one item.</summary>
    [Fact]
    public void A_sale_rejects_a_list_that_contains_an_item_twice()
    {
        Begin([Sword]);
        var sword = FindItem(Sword);
        AssertChangesNothing(Sell([sword, sword]));
    }

    [Fact]
    public void A_hero_cannot_equip_gear_of_another_class()
    {
        Begin([SabresOfOtherClass]);
        var sabres = FindItem(SabresOfOtherClass);
        var equippedWeapon = WeaponOf(FirstSet)!;

        AssertChangesNothing(Account.DoAPI_ITEM_EQUIP(bAllRelease: false, sabres.a_lGUID, equippedWeapon.a_lGUID));
    }

    [Fact]
    public void A_new_weapon_replaces_the_equipped_one_and_raises_the_heros_attack()
    {
        Begin([Sword]);
        var sword = FindItem(Sword);
        int oldAttack = Character.GetSTAT(KQ_StatType.AP);

        AssertAccepted(Account.DoAPI_ITEM_EQUIP(bAllRelease: false, sword.a_lGUID, WeaponOf(FirstSet)!.a_lGUID));

        Assert.Equal(sword, WeaponOf(FirstSet));
        Assert.True(Character.GetSTAT(KQ_StatType.AP) > oldAttack);
        player.AssertSameDataAsService();
    }

    /// <summary>A hero has three gear sets, and uses one of them at a time.</summary>
    [Fact]
    public void Auto_equip_replaces_all_gear_of_the_selected_gear_set()
    {
        Begin([Sword, Armour]);
        var sword = FindItem(Sword);
        var armour = FindItem(Armour);
        var weaponOfFirstSet = WeaponOf(FirstSet);
        AssertAccepted(Account.DoAPI_GEARSET_CHANGE((byte)ThirdSet, onFinish: null));
        Assert.Equal(ThirdSet, Character.a_eGearSetID);

        // The request has a place for each part of the body, and a 0 leaves it empty. So the second request equips the
        // armour, and takes the sword off.
        AssertAccepted(Account.DoAPI_ITEM_EQUIP_AUTO($"{sword.a_lGUID},0,0,0,0,0,0,0,0,0"));
        AssertAccepted(Account.DoAPI_ITEM_EQUIP_AUTO($"0,{armour.a_lGUID},0,0,0,0,0,0,0,0"));

        Assert.Null(WeaponOf(ThirdSet));
        Assert.Equal(armour, Character.GetGearItem(KQ_EquipPart.armor));
        Assert.Equal(weaponOfFirstSet, WeaponOf(FirstSet));
        player.AssertSameDataAsService();
    }

    [Fact]
    public void An_item_can_be_taken_off_in_the_selected_gear_set_or_in_all_sets()
    {
        Begin([Sword, Armour]);
        var sword = FindItem(Sword);
        var armour = FindItem(Armour);

        // Equip both items in the first set, and then in the third set, which stays selected.
        AssertAccepted(EquipBoth());
        AssertAccepted(Account.DoAPI_GEARSET_CHANGE((byte)ThirdSet, onFinish: null));
        AssertAccepted(EquipBoth());
        Assert.Equal(sword, WeaponOf(ThirdSet));
        Assert.Equal(armour, ArmourOf(ThirdSet));

        AssertAccepted(TakeOff(armour, inAllSets: false));
        Assert.Null(ArmourOf(ThirdSet));
        Assert.Equal(armour, ArmourOf(FirstSet));

        AssertAccepted(TakeOff(sword, inAllSets: true));
        Assert.Null(WeaponOf(FirstSet));
        Assert.Null(WeaponOf(ThirdSet));
        player.AssertSameDataAsService();

        IEnumerator EquipBoth() => Account.DoAPI_ITEM_EQUIP_AUTO($"{sword.a_lGUID},{armour.a_lGUID},0,0,0,0,0,0,0,0");

        IEnumerator TakeOff(KQ_GearItem item, bool inAllSets) =>
            Account.DoAPI_ITEM_EQUIP(bAllRelease: inAllSets, lEquipSerialNo: 0, item.a_lGUID);
    }

    /// <summary>A screen that expands the bag waits for a callback.</summary>
    [Fact]
    public void The_callback_of_a_bag_expansion_runs_only_if_the_expansion_succeeds()
    {
        const int FirstPrice = 30;
        const int SecondPrice = 40;
        var callback = new Counter();

        // The player can pay the first expansion, but has one odin too little for the second.
        Begin([], prepare: hero => hero.SetAmount(KQ_ResourceType.odin, FirstPrice + SecondPrice - 1));
        AssertAccepted(ExpandBag(callback));
        Assert.Equal(1, callback.Runs);
        AssertBagIsExpandedOnce(nextPrice: SecondPrice);
        AssertRefused(ExpandBag(callback), "text_key_error_odin_shortage");
        Assert.Equal(1, callback.Runs);
        Assert.Equal(SecondPrice - 1, Account.a_lOdin);
        player.AssertSameDataAsService();

        // A bag of the highest level can't be expanded, either.
        GiveBagHighestLevel();
        AssertRefused(ExpandBag(callback), "text_key_ui_inven_levelup_error_max");
        Assert.Equal(1, callback.Runs);
    }

    /// <summary>Rankings and profiles show the gear of other players.</summary>
    [Fact]
    public void The_details_of_another_players_item_are_shown_unless_it_no_longer_exists()
    {
        Begin([]);
        var weapon = scenario.InService(service =>
            Veterans
                .CreatePlayer(service, "Oriana", level: 90, device: "another device")
                .Record.GetGearItem(KQ_EquipPart.weapon)!
        );
        long unknownItem = weapon.a_lGUID + 1000;

        // The window shows the names of the weapon and of its skill.
        AssertAccepted(Account.DoAPI_ITEM_INFO(Account.a_strGameDB!, weapon.a_lGUID));
        player.WaitForText(Localization.Get(weapon.a_vItemData!.a_strNameKey!));
        player.WaitForText(Localization.Get(weapon.a_vItemSkill!.a_vCharSkillData!.a_strNameKey));
        player.Picture("item");
        player.PressEscape();
        player.WaitFor(() => KQ_UIBase.a_vCurrentUI!.a_vUserItemInfoCTRL == null);

        AssertRefused(
            Account.DoAPI_ITEM_INFO(Account.a_strGameDB!, unknownItem),
            "text_key_ui_rank_item_cant_get_info"
        );
    }

    private void Begin(int[] items, Action<Hero>? prepare = null) =>
        player = scenario.StartHero("ui_scene_skill", level: 2, gold: 0, items: items, prepare: (hero, _) =>
            prepare?.Invoke(hero)
        );

    private KQ_GearItem[] FindItems(int id) =>
        [.. Character.a_vITEMs.OfType<KQ_GearItem>().Where(item => item.a_vItemData!.a_iID == id)];

    private KQ_GearItem FindItem(int id) => FindItems(id).Single();

    private KQ_GearItem? WeaponOf(KQ_GearSetType set) => Character.GetGearItem(KQ_EquipPart.weapon, set);

    private KQ_GearItem? ArmourOf(KQ_GearSetType set) => Character.GetGearItem(KQ_EquipPart.armor, set);

    private void ToggleLock(KQ_GearItem item) =>
        AssertAccepted(Account.DoAPI_ITEM_LOCK(vPanel: null, vOBJ: null, item));

    /// <summary>Returns the call that expands the bag. It runs the callback if that succeeds.</summary>
    private IEnumerator ExpandBag(Counter callback) =>
        Account.DoAPI_INVEN_LEVELUP(new Callback(callback, nameof(callback.Count)));

    /// <summary>Checks the size of the bag, and what the game knows about its next expansion.</summary>
    private void AssertBagIsExpandedOnce(int nextPrice)
    {
        // Every new bag has 200 slots.
        Assert.Equal(200 + 10, Character.a_iInvenCountMAX);
        Assert.Equal(10, Character.a_iInvenNextCount);
        Assert.Equal(nextPrice, Character.a_iInvenNeedOdin);
    }

    /// <summary>Changes the bag in the service only.</summary>
    private void GiveBagHighestLevel()
    {
        const int HighestLevel = 15;
        scenario.InService(service => service.Db.Execute($"UPDATE character SET inventory_level = {HighestLevel}"));
    }

    /// <summary>Returns the call that sells the items. Zeros fill the last request, which has ten places.</summary>
    private IEnumerator Sell(KQ_GearItem[] items)
    {
        int emptyPlaces = (10 - items.Length % 10) % 10;
        long[] serials = [.. items.Select(item => item.a_lGUID), .. new long[emptyPlaces]];
        return Account.DoAPI_ITEM_SELL(items.Length, serials);
    }

    private void AssertAccepted(IEnumerator call)
    {
        player.Run(call);
        Assert.False(Account.m_bAPIResultFail);
    }

    /// <summary>Checks that the service refuses the request, and that the player reads why.</summary>
    private void AssertRefused(IEnumerator call, string reasonKey)
    {
        player.Run(call);
        player.AnswerMessageBox(reasonKey, "text_key_ui_ok");
        Assert.True(Account.IsSyncAPI());
    }

    /// <summary>
    /// Checks that a request that no screen sends is refused, and that the hero keeps all items and equips none.
    /// </summary>
    private void AssertChangesNothing(IEnumerator call)
    {
        long[] oldSpareItems = GetSpareItems();
        Account.Start(call);
        player.WaitForMessageBox("text_key_error_connect").PressEscape();
        player.WaitFor(() => !Account.m_bAPIProcess);
        player.Run(Account.Load(onFinish: null));

        Assert.Equal(oldSpareItems, GetSpareItems());
        player.AssertSameDataAsService();
    }

    /// <summary>Returns the serial numbers of all items that are not equipped.</summary>
    private long[] GetSpareItems()
    {
        var spareItems = Character.a_vITEMs.OfType<KQ_GearItem>().Where(item => item.a_bEquip == KQ_EquipType.none);
        return [.. spareItems.Select(item => item.a_lGUID).Order()];
    }

    private sealed class Counter
    {
        public int Runs { get; private set; }

        public void Count() => Runs++;
    }
}
