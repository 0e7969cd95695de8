using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

public sealed class BetterGearSuggestionScenarios : IDisposable
{
    private const int Sword = 2110100;
    private const int Armour = 2110101;
    private const int Ring = 2110109;
    private const int Bundle = 2010;

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Better_gear_is_suggested_slot_by_slot_and_other_players_see_it_once_equipped()
    {
        var watcher = scenario.StartInTown("Brenna");
        var player = scenario.StartInTown(
            prepare: (hero, ledger) =>
                Array.ForEach([Ring, Armour, Sword], id =>
                    ledger.GrantItem(hero, Items.CreateItem(KQ_ItemData.GetItemData(id)!, KQ_ItemGradeType.legend))
                )
        );
        var character = player.Account.GetCharacterDB()!;
        var (offers, ring) = (KQ_ShiftItemMGR.a_inst, character.GetGearItem(KQ_EquipPart.ring));
        character.a_vITEMs.ForEach(item => offers.AddShiftITEM(item as KQ_GearItem));
        character.RemoveITEM(character.a_vITEMs.Single(item => item.a_vItemData!.a_iID == Armour));

        offers.DoOpenShiftCtrl(null);
        player.Picture("prompt");
        player.Step(15);
        player.Press(Key.Enter);
        player.WaitFor(() => offers.a_vCtrl!.m_vGainItem!.a_vItem!.a_vItemData!.a_iID == Ring && player.CanTap("skip"));
        player.Picture("equipped");
        player.Back();
        player.WaitFor(() => !offers.a_vCtrl.Exists());
        Assert.Equal((Sword, ring), (WeaponOf(character), character.GetGearItem(KQ_EquipPart.ring)));
        offers.DoOpenShiftCtrl(null);
        Assert.Null(offers.a_vCtrl);

        long id = player.Account.a_lSerialNO;
        watcher.WaitFor(() => WeaponOf(watcher.Town.FindCHAR(id)?.a_vCharacterDB) == Sword);

        static int? WeaponOf(KQ_CharacterDB? wearer) => wearer?.GetGearItem(KQ_EquipPart.weapon)?.a_vItemData?.a_iID;
    }

    [Fact]
    public void Gear_found_before_the_game_closed_is_suggested_in_town_until_it_is_declined()
    {
        var player = scenario.StartInTown(
            prepare: (hero, ledger) =>
                Array.ForEach([Sword, Sword, Ring], id =>
                    ledger.GrantItem(hero, Items.CreateItem(KQ_ItemData.GetItemData(id)!, KQ_ItemGradeType.legend))
                )
        );
        player
            .Account.GetCharacterDB()!
            .a_vITEMs.ForEach(item => KQ_ShiftItemMGR.a_inst.AddShiftITEM(item as KQ_GearItem));
        player.Step();
        KQ_ShiftItemMGR.a_inst.ClearCache();

        player = Return(afterCrash: true);
        player.WaitFor(() => KQ_ShiftItemMGR.a_inst.a_vCtrl.Exists() && player.CanTap("skip"));
        player.Tap("skip");
        player.WaitFor(() =>
            KQ_ShiftItemMGR.a_inst.a_vCtrl!.m_vGainItem!.a_vItem!.a_vItemData!.a_iID == Ring && player.CanTap("wear")
        );

        player = Return();
        player.WaitFor(() => KQ_ShiftItemMGR.a_inst.a_vCtrl.Exists() && player.CanTap("wear"));
        player.Tap("wear");
        player.WaitFor(() => !KQ_ShiftItemMGR.a_inst.a_vCtrl.Exists());

        player = Return().SettleInTown();
        Assert.Equal((false, ""), (KQ_ShiftItemMGR.a_inst.a_vCtrl.Exists(), KQ_ShiftItemMGR.a_inst.FoundSerials));

        Player Return(bool afterCrash = false)
        {
            var back = scenario.Restart(player, afterCrash).SignIn().GoTo(KQ_Constant.m_strSceneTown);
            back.WaitAndTap("popup_ad_screen/close");
            return back;
        }
    }

    [Fact]
    public void The_suggestion_of_better_gear_waits_until_the_daily_check_in_is_closed()
    {
        scenario.Meets = Meets.Attendance;
        var player = scenario
            .StartHero(level: 10, prepare: (hero, ledger) =>
                ledger.GrantItem(hero, Items.CreateItem(KQ_ItemData.GetItemData(Sword)!, KQ_ItemGradeType.legend))
            )
            .RunTo(KQ_Constant.m_strSceneTown);
        player.WaitFor(() => player.CanTap("stampDay") && player.Find("popup_wait") == null, Player.FramesToAScene);
        player
            .Account.GetCharacterDB()!
            .a_vITEMs.ForEach(item => KQ_ShiftItemMGR.a_inst.AddShiftITEM(item as KQ_GearItem));
        player.Tap("stampDay");
        player.WaitForText("You received");
        player.WaitFor(() => !player.Shows("You received"));
        player.Wait(0.5f);
        player.Tap("stampDay");
        player.WaitFor(() => !player.Town.a_vMissionCTRL.Exists() && player.Town.a_vADScreenCTRL.Exists());
        player.Wait(1);
        player.Back();
        player.WaitFor(() => player.CanTap("wear"));
    }

    [Fact]
    public void The_suggestion_of_better_gear_waits_until_a_chat_line_has_been_sent()
    {
        var player = StartWithFinds(Sword);
        player.Tap("chat");
        player.Wait(0.3f);
        player.Type("Hello");
        player.Town.Start(player.Town.ProcessInitPOPUPs());
        player.Wait(2);
        Assert.False(KQ_ShiftItemMGR.a_inst.a_vCtrl.Exists());
        player.Press(Key.Enter);
        player.WaitFor(() => player.CanTap("wear"));
    }

    private Player StartWithFinds(params int[] items)
    {
        var player = scenario.StartInTown(
            prepare: (hero, ledger) =>
                Array.ForEach(items, id =>
                    ledger.GrantItem(hero, Items.CreateItem(KQ_ItemData.GetItemData(id)!, KQ_ItemGradeType.legend))
                )
        );
        player
            .Account.GetCharacterDB()!
            .a_vITEMs.ForEach(item => KQ_ShiftItemMGR.a_inst.AddShiftITEM(item as KQ_GearItem));
        return player;
    }

    [Fact]
    public void A_suggestion_shows_the_bonus_stats_that_break_a_tie_and_skips_gear_no_longer_better()
    {
        var player = scenario.StartInTown(
            prepare: (hero, ledger) =>
                ledger.GrantItem(hero, Items.CreateItem(KQ_ItemData.GetItemData(Sword)!, KQ_ItemGradeType.legend))
        );
        var (offers, character) = (KQ_ShiftItemMGR.a_inst, player.Account.GetCharacterDB()!);
        var worn = character.GetGearItem(KQ_EquipPart.weapon)!;
        var found = (KQ_GearItem)character.a_vITEMs.Single(item => item.a_vItemData!.a_iID == Sword);
        (worn.m_vItemData, worn.a_eGrade, worn.a_iUpgrade, worn.a_iReinforce) = (
            found.a_vItemData,
            found.a_eGrade,
            1,
            0
        );
        foreach (var option in worn.a_dicItemOptions.Values)
            option.a_fOptionRating = 0;
        worn.UpdateSTATs();
        offers.AddShiftITEM(found);
        offers.DoOpenShiftCtrl(null);
        player.Picture("tie");
        Assert.True(player.Shows("Better bonuses"));
        var (stat, first) = found.a_dicItemOptions.GetAt(0);
        Assert.Equal(
            [$"{found.a_iPureMainSTAT:N0}"],
            offers.a_vCtrl!.m_vMainStats.Select(label => label.PlainText).Distinct()
        );
        Assert.Equal(($"{first.GetSTAT(stat):N0}", null), (player.TextOf("newOptions/value0"), player.Find("higher")));

        worn.a_iUpgrade++;
        worn.UpdateSTATs();
        offers.DoOpenShiftCtrl(null);
        Assert.Null(offers.a_vCtrl);
    }

    [Fact]
    public void A_suggestion_of_better_gear_does_not_cover_an_open_retry_message()
    {
        var player = scenario.StartInTown(
            prepare: (hero, ledger) =>
                ledger.GrantItem(hero, Items.CreateItem(KQ_ItemData.GetItemData(Sword)!, KQ_ItemGradeType.legend))
        );
        var (offers, character) = (KQ_ShiftItemMGR.a_inst, player.Account.GetCharacterDB()!);
        scenario.Faults.Fail(KQ_API.kq_gearset_change, Fault.Refused, 2);
        player.Town.Start(player.Account.DoAPI_GEARSET_CHANGE(1, null));
        player.WaitFor(() => player.CanTap("Retry"));
        character.a_vITEMs.ForEach(item => offers.AddShiftITEM(item as KQ_GearItem));
        offers.DoOpenShiftCtrl(null);
        player.Step(20);
        player.Tap("Retry");
        player.WaitFor(() => !player.Account.m_bAPIProcess);
        player.WaitAndTap("wear");
        player.WaitFor(() => character.GetGearItem(KQ_EquipPart.weapon)?.a_vItemData!.a_iID == Sword);
    }

    [Fact]
    public void The_stone_selector_can_be_used_again_after_a_failed_purchase()
    {
        var player = scenario.StartInShop((odin, 5000), (gold, 5_000_000), (thunder_halcon, 7));
        Assert.True(player.Shop.OpenUpgradeStoneSelector(Bundle, null));
        player.Picture("selector_empty");
        player.Step(20);
        player.Tap("fireChoice/pick");
        player.Tap("thunderChoice/pick");
        player.Wait(0.5f);
        player.Picture("selector");
        long promised = long.Parse(player.TextOf("thunder/held"), null);

        scenario.Faults.Fail(KQ_API.kq_begin_update, Fault.Refused, 99);
        Buy();
        player.WaitForText("Can't connect to the server");
        player.Step(15);
        player.Back();
        scenario.Faults.ClearFaults();
        Buy();
        player.WaitFor(() =>
            player.Shop.a_vUpgradeStoneSelectorCTRL == null || player.Account.GetResources(thunder_halcon) > 7
        );
        Assert.True(promised > 7 && promised == player.Account.GetResources(thunder_halcon));

        void Buy()
        {
            player.WaitAndTap("take");
            player.Step(15);
            player.Press(Key.Enter);
        }
    }
}
