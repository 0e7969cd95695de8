using System.Collections;
using Orvane.Service;
using static Orvane.Game.KQ_GearSetType;

namespace Orvane.Scenarios;

public sealed class ItemRequestScenarios : IDisposable
{
    private const int Sword = 100200;
    private const int Armour = 100201;
    private const int Sabres = 200200;

    private readonly Scenario scenario = new();
    private Player player = null!;

    private KQ_AccountCtrl Account => player.Account;

    private KQ_CharacterDB Character => Account.GetCharacterDB()!;

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void A_sale_in_several_batches_sells_all_items_or_none()
    {
        Begin([.. Enumerable.Repeat(Sword, 23)], hero => hero.Record.a_vITEMs[^1].a_iReinforce = 7);
        var goods = Owned(Sword);
        var worn = Character.GetGearItem(KQ_EquipPart.weapon)!;
        Call(Account.DoAPI_ITEM_LOCK(null, null, goods[22]));
        Assert.True(goods[22].a_bLock);
        Refused(Sell(goods), "text_key_error_sell_locked");
        Refused(Sell([.. goods[..12], worn]), "text_key_error_sell_worn");
        Assert.Equal((23, 0), (Owned(Sword).Length, Account.a_lGold));

        Call(Account.DoAPI_ITEM_LOCK(null, null, goods[22]));
        Call(Sell(goods));
        Assert.True(goods[22].SalePrice > goods[0].SalePrice);

        // Selling items that are already sold succeeds, but pays nothing.
        Call(Sell(goods[..3]));
        Assert.Equal((0, 22L * goods[0].SalePrice + goods[22].SalePrice), (Owned(Sword).Length, Account.a_lGold));
        player.AssertInSync();
    }

    [Theory]
    [InlineData("another class")]
    [InlineData("another part")]
    [InlineData("too few parts")]
    [InlineData("sold twice")]
    public void Invalid_item_lists_are_rejected_and_change_nothing(string fault)
    {
        Begin([Sword, Armour, Sabres]);
        var (sword, armour, sabres) = (Owned(Sword)[0], Owned(Armour)[0].a_lGUID, Owned(Sabres)[0].a_lGUID);
        Account.Start(
            fault switch
            {
                "another class" => Account.DoAPI_ITEM_EQUIP_AUTO($"{sabres},{armour},0,0,0,0,0,0,0,0"),
                "another part" => Account.DoAPI_ITEM_EQUIP_AUTO($"{armour},0,0,0,0,0,0,0,0,0"),
                "too few parts" => Account.DoAPI_ITEM_EQUIP_AUTO($"{sword.a_lGUID},{armour}"),
                _ => Sell([sword, sword]),
            }
        );
        player.WaitForBox("text_key_error_connect").Back();
        player.WaitFor(() => !Account.m_bAPIProcess);
        player.Run(Account.Load(null));
        Assert.Equal((1, KQ_EquipType.none), (Owned(Sword).Length, Owned(Armour)[0].a_bEquip));
        player.AssertInSync();
    }

    [Fact]
    public void Gear_is_equipped_per_gear_set_and_only_by_its_class()
    {
        Begin([Sword, Armour, Sabres]);
        var (first, sword, armour, sabres) = (Weapon(set_0)!, Owned(Sword)[0], Owned(Armour)[0], Owned(Sabres)[0]);
        Refused(Account.DoAPI_ITEM_EQUIP(false, sabres.a_lGUID, first.a_lGUID), "text_key_error_equip_class");

        int attack = Character.GetSTAT(KQ_StatType.AP);
        Call(Account.DoAPI_ITEM_EQUIP(false, sword.a_lGUID, first.a_lGUID));
        Assert.True(Weapon(set_0) == sword && Character.GetSTAT(KQ_StatType.AP) > attack);

        Call(Account.DoAPI_GEARSET_CHANGE(2, null));
        Call(Account.DoAPI_ITEM_EQUIP_AUTO($"{sword.a_lGUID},0,0,0,0,0,0,0,0,0"));
        Call(Account.DoAPI_ITEM_EQUIP_AUTO($"0,{armour.a_lGUID},0,0,0,0,0,0,0,0"));
        Assert.Null(Weapon(set_2));
        Call(Account.DoAPI_ITEM_EQUIP_AUTO($"{sword.a_lGUID},{armour.a_lGUID},0,0,0,0,0,0,0,0"));
        Assert.Equal(
            (set_2, sword, armour),
            (Character.a_eGearSetID, Weapon(set_2), Character.GetGearItem(KQ_EquipPart.armor))
        );
        player.AssertInSync();

        Call(Account.DoAPI_ITEM_EQUIP(false, 0, armour.a_lGUID));
        Call(Account.DoAPI_ITEM_EQUIP(true, 0, sword.a_lGUID));
        Assert.Equal((null, null, null), (Weapon(set_0), Weapon(set_2), Character.GetGearItem(KQ_EquipPart.armor)));
        player.AssertInSync();
    }

    [Fact]
    public void The_callback_of_a_bag_expansion_runs_only_if_Odin_was_paid()
    {
        Begin([], hero =>
        {
            var ledger = new Ledger(hero.Service, hero.Account, "test");
            ledger.Charge(KQ_ResourceType.odin, ledger.AmountOf(KQ_ResourceType.odin));
            ledger.Pay(KQ_ResourceType.odin, 69);
        });
        var grown = new SceneObject("grown").Add<KQ_GameObjCtrl>();
        IEnumerator Extend()
        {
            grown.Disable();
            return Account.DoAPI_INVEN_LEVELUP(new Callback(grown, nameof(grown.Enable)));
        }

        Call(Extend());
        Assert.True(grown.Owner.Active);
        Assert.Equal(
            (70, 40, 10),
            (Character.a_iInvenCountMAX, Character.a_iInvenNeedOdin, Character.a_iInvenNextCount)
        );
        Refused(Extend(), "text_key_error_odin_shortage");
        Assert.Equal((false, 39), (grown.Owner.Active, Account.a_lOdin));
        player.AssertInSync();

        scenario.InService(service => service.Db.Execute($"UPDATE character SET inventory_level = 15"));
        Refused(Extend(), "text_key_ui_inven_levelup_error_max");
        Assert.False(grown.Owner.Active);
    }

    [Fact]
    public void Items_of_other_players_can_be_viewed_while_they_exist()
    {
        Begin([]);
        var (serial, nameKey, skill) = scenario.InService(service =>
        {
            var weapon = Veterans
                .CreatePlayer(service, "Oriana", 90, "another device", slot: 1)
                .Record.GetGearItem(KQ_EquipPart.weapon)!;
            return (
                weapon.a_lGUID,
                weapon.a_vItemData!.a_strNameKey!,
                weapon.a_vItemSkill!.a_vCharSkillData!.a_strNameKey
            );
        });

        Call(Account.DoAPI_ITEM_INFO(Account.a_strGameDB!, serial));
        player.WaitForText(Localization.Get(nameKey));
        player.WaitForText(Localization.Get(skill));
        player.Picture("item");
        player.Back();
        player.WaitFor(() => KQ_UIBase.a_vCurrentUI!.a_vUserItemInfoCTRL == null);
        Refused(Account.DoAPI_ITEM_INFO(Account.a_strGameDB!, serial + 1000), "text_key_ui_rank_item_cant_get_info");
    }

    private void Begin(int[] items, Action<Hero>? prepare = null) =>
        player = scenario.StartHero("ui_scene_skill", level: 2, gold: 0, items: items, prepare: (hero, _) =>
            prepare?.Invoke(hero)
        );

    private KQ_GearItem[] Owned(int id) =>
        [.. Character.a_vITEMs.OfType<KQ_GearItem>().Where(item => item.a_vItemData!.a_iID == id)];

    private KQ_GearItem? Weapon(KQ_GearSetType set) => Character.GetGearItem(KQ_EquipPart.weapon, set);

    private IEnumerator Sell(KQ_GearItem[] items) =>
        Account.DoAPI_ITEM_SELL(
            items.Length,
            [.. items.Select(item => item.a_lGUID), .. new long[(10 - items.Length % 10) % 10]]
        );

    private void Call(IEnumerator call)
    {
        player.Run(call);
        Assert.False(Account.m_bAPIResultFail);
    }

    private void Refused(IEnumerator call, string reasonKey)
    {
        player.Run(call);
        player.Answer(reasonKey, "text_key_ui_ok");
        Assert.True(Account.IsSyncAPI());
    }
}
