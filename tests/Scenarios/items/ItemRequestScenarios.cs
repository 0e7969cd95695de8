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

    private readonly Scenario scenario = new();
    private Player player = null!;

    private KQ_AccountCtrl Account => player.Account;

    private KQ_CharacterDB Character => Account.GetCharacterDB()!;

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void A_sale_in_several_batches_sells_all_items_or_none()
    {
        // A request holds ten items, so the sale of 23 needs three requests. The last sword is reinforced.
        Begin([.. Enumerable.Repeat(Sword, 23)], hero => hero.Record.a_vITEMs[^1].a_iReinforce = 7);
        var swords = FindItems(Sword);
        var reinforcedSword = swords[^1];
        var equippedWeapon = WeaponOf(set_0)!;

        // Two sales fail: one contains a locked item, and the other one an equipped item. Neither sells anything.
        ToggleLock(reinforcedSword);
        Assert.True(reinforcedSword.a_bLock);
        AssertRefused(Sell(swords), "text_key_error_sell_locked");
        AssertRefused(Sell([.. swords[..12], equippedWeapon]), "text_key_error_sell_worn");
        Assert.Equal(23, FindItems(Sword).Length);
        Assert.Equal(0, Account.a_lGold);

        // Unlock the item, and sell all. The reinforced item brings more gold than the others.
        ToggleLock(reinforcedSword);
        AssertAccepted(Sell(swords));
        Assert.Empty(FindItems(Sword));
        long goldForSwords = swords.Sum(sword => (long)sword.SalePrice);
        Assert.Equal(goldForSwords, Account.a_lGold);
        Assert.True(reinforcedSword.SalePrice > swords[0].SalePrice);

        // Selling items that are already sold succeeds, but pays nothing.
        AssertAccepted(Sell(swords[..3]));
        Assert.Equal(goldForSwords, Account.a_lGold);
        player.AssertInSync();
    }

    [Fact]
    public void Auto_equip_rejects_gear_of_another_class()
    {
        Begin([Sword, Armour, SabresOfOtherClass]);
        long sabres = FindItem(SabresOfOtherClass).a_lGUID;
        long armour = FindItem(Armour).a_lGUID;

        // The request has a place for each part of the body. A 0 leaves it empty.
        AssertChangesNothing(Account.DoAPI_ITEM_EQUIP_AUTO($"{sabres},{armour},0,0,0,0,0,0,0,0"));
    }

    [Fact]
    public void Auto_equip_rejects_gear_for_another_part_of_the_body()
    {
        // The first place is for weapons.
        Begin([Sword, Armour]);
        long armour = FindItem(Armour).a_lGUID;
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

    [Fact]
    public void A_sale_rejects_a_list_that_contains_an_item_twice()
    {
        Begin([Sword, Armour]);
        var sword = FindItem(Sword);
        AssertChangesNothing(Sell([sword, sword]));
    }

    [Fact]
    public void Gear_is_equipped_per_gear_set_and_only_by_its_class()
    {
        Begin([Sword, Armour, SabresOfOtherClass]);
        var oldWeapon = WeaponOf(set_0)!;
        var sword = FindItem(Sword);
        var armour = FindItem(Armour);
        var sabres = FindItem(SabresOfOtherClass);

        // The hero belongs to another class, and can't equip the sabres.
        AssertRefused(
            Account.DoAPI_ITEM_EQUIP(bAllRelease: false, sabres.a_lGUID, oldWeapon.a_lGUID),
            "text_key_error_equip_class"
        );

        // Equip the sword in the first gear set.
        int oldAttack = Character.GetSTAT(KQ_StatType.AP);
        AssertAccepted(Account.DoAPI_ITEM_EQUIP(bAllRelease: false, sword.a_lGUID, oldWeapon.a_lGUID));
        Assert.Equal(sword, WeaponOf(set_0));
        Assert.True(Character.GetSTAT(KQ_StatType.AP) > oldAttack);

        // Auto-equip replaces all gear of the third set. A 0 leaves the place empty.
        AssertAccepted(Account.DoAPI_GEARSET_CHANGE(btSetID: 2, onFinish: null));
        AssertAccepted(Account.DoAPI_ITEM_EQUIP_AUTO($"{sword.a_lGUID},0,0,0,0,0,0,0,0,0"));
        AssertAccepted(Account.DoAPI_ITEM_EQUIP_AUTO($"0,{armour.a_lGUID},0,0,0,0,0,0,0,0"));
        Assert.Null(WeaponOf(set_2));
        AssertAccepted(Account.DoAPI_ITEM_EQUIP_AUTO($"{sword.a_lGUID},{armour.a_lGUID},0,0,0,0,0,0,0,0"));
        Assert.Equal(set_2, Character.a_eGearSetID);
        Assert.Equal(sword, WeaponOf(set_2));
        Assert.Equal(armour, Character.GetGearItem(KQ_EquipPart.armor));
        player.AssertInSync();

        // Take the armour off in this set, and the sword in all sets.
        AssertAccepted(Account.DoAPI_ITEM_EQUIP(bAllRelease: false, lEquipSerialNo: 0, armour.a_lGUID));
        AssertAccepted(Account.DoAPI_ITEM_EQUIP(bAllRelease: true, lEquipSerialNo: 0, sword.a_lGUID));
        Assert.Null(Character.GetGearItem(KQ_EquipPart.armor));
        Assert.Null(WeaponOf(set_0));
        Assert.Null(WeaponOf(set_2));
        player.AssertInSync();
    }

    [Fact]
    public void The_callback_of_a_bag_expansion_runs_only_if_Odin_was_paid()
    {
        const int FirstPrice = 30;
        const int SecondPrice = 40;
        Begin([], hero => hero.SetAmount(KQ_ResourceType.odin, FirstPrice + SecondPrice - 1));

        // The first expansion adds ten places to sixty. The next one would add ten more, for the second price.
        var callback = CreateCallbackTarget();
        AssertAccepted(Expand(callback));
        Assert.True(callback.Owner.Active);
        Assert.Equal(70, Character.a_iInvenCountMAX);
        Assert.Equal(10, Character.a_iInvenNextCount);
        Assert.Equal(SecondPrice, Character.a_iInvenNeedOdin);

        // One odin is missing for the second one.
        callback = CreateCallbackTarget();
        AssertRefused(Expand(callback), "text_key_error_odin_shortage");
        Assert.False(callback.Owner.Active);
        Assert.Equal(SecondPrice - 1, Account.a_lOdin);
        player.AssertInSync();

        // A bag of the highest level can't be expanded.
        scenario.InService(service => service.Db.Execute($"UPDATE character SET inventory_level = 15"));
        AssertRefused(Expand(callback), "text_key_ui_inven_levelup_error_max");
        Assert.False(callback.Owner.Active);

        // The callback activates this object.
        static KQ_GameObjCtrl CreateCallbackTarget()
        {
            var target = new SceneObject("callback").Add<KQ_GameObjCtrl>();
            target.Disable();
            return target;
        }

        IEnumerator Expand(KQ_GameObjCtrl target) =>
            Account.DoAPI_INVEN_LEVELUP(new Callback(target, nameof(target.Enable)));
    }

    [Fact]
    public void Items_of_other_players_can_be_viewed_while_they_exist()
    {
        Begin([]);
        var weapon = scenario.InService(service =>
            Veterans
                .CreatePlayer(service, "Oriana", level: 90, device: "another device", slot: 1)
                .Record.GetGearItem(KQ_EquipPart.weapon)!
        );
        long noItem = weapon.a_lGUID + 1000;

        AssertAccepted(Account.DoAPI_ITEM_INFO(Account.a_strGameDB!, weapon.a_lGUID));
        player.WaitForText(Localization.Get(weapon.a_vItemData!.a_strNameKey!));
        player.WaitForText(Localization.Get(weapon.a_vItemSkill!.a_vCharSkillData!.a_strNameKey));
        player.Picture("item");
        player.Back();
        player.WaitFor(() => KQ_UIBase.a_vCurrentUI!.a_vUserItemInfoCTRL == null);

        AssertRefused(Account.DoAPI_ITEM_INFO(Account.a_strGameDB!, noItem), "text_key_ui_rank_item_cant_get_info");
    }

    private void Begin(int[] items, Action<Hero>? prepare = null) =>
        player = scenario.StartHero("ui_scene_skill", level: 2, gold: 0, items: items, prepare: (hero, _) =>
            prepare?.Invoke(hero)
        );

    private KQ_GearItem[] FindItems(int id) =>
        [.. Character.a_vITEMs.OfType<KQ_GearItem>().Where(item => item.a_vItemData!.a_iID == id)];

    private KQ_GearItem FindItem(int id) => FindItems(id).Single();

    private KQ_GearItem? WeaponOf(KQ_GearSetType set) => Character.GetGearItem(KQ_EquipPart.weapon, set);

    private void ToggleLock(KQ_GearItem item) => AssertAccepted(Account.DoAPI_ITEM_LOCK(null, null, item));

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
        player.Answer(reasonKey, "text_key_ui_ok");
        Assert.True(Account.IsSyncAPI());
    }

    /// <summary>
    /// Checks that a request that no screen sends is refused, and that the hero keeps and wears the same.
    /// </summary>
    private void AssertChangesNothing(IEnumerator call)
    {
        Account.Start(call);
        player.WaitForBox("text_key_error_connect").Back();
        player.WaitFor(() => !Account.m_bAPIProcess);
        player.Run(Account.Load(onFinish: null));

        Assert.Single(FindItems(Sword));
        Assert.Equal(KQ_EquipType.none, FindItem(Armour).a_bEquip);
        player.AssertInSync();
    }
}
