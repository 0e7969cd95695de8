using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the popup that suggests gear which the hero has found, and which is better than the equipped one. Its buttons
/// are "wear" and "skip".
/// </summary>
public sealed class BetterGearSuggestionScenarios : IDisposable
{
    private const int Sword = 2110100;
    private const int Armour = 2110101;
    private const int Ring = 2110109;

    private readonly Scenario scenario = new();
    private Player player = null!;

    private KQ_CharacterDB Hero => player.Account.GetCharacterDB()!;

    private KQ_ShiftItemMGR Suggestions => player.Ask(() => KQ_ShiftItemMGR.a_inst);

    private bool IsSuggestionOpen => Suggestions.a_vCtrl.Exists();

    private int SuggestedItem => Suggestions.a_vCtrl!.m_vGainItem!.a_vItem!.a_vItemData!.a_iID;

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Better_gear_is_suggested_slot_by_slot_and_other_players_see_it_once_equipped()
    {
        var other = scenario.StartInTown("Brenna");
        StartInTownWith(Ring, Armour, Sword);
        PretendThatAllGearWasJustFound();
        var oldRing = Hero.GetGearItem(KQ_EquipPart.ring);

        // The player has sold the armour before the suggestion appears.
        Hero.RemoveITEM(FindItem(Armour));

        // Open the suggestions. The first one is the sword, and Enter equips it.
        Suggestions.DoOpenShiftCtrl(vFinish: null);
        player.Picture("prompt");
        player.Step(15);
        player.Press(Key.Enter);

        // The second one is the ring. Escape declines it.
        player.WaitFor(() => SuggestedItem == Ring && player.CanTap("skip"));
        player.Picture("equipped");
        player.Back();
        player.WaitFor(() => !IsSuggestionOpen);
        Assert.Equal(Sword, WeaponOf(Hero));
        Assert.Equal(oldRing, Hero.GetGearItem(KQ_EquipPart.ring));

        // Nothing is suggested twice.
        Suggestions.DoOpenShiftCtrl(vFinish: null);
        Assert.False(IsSuggestionOpen);

        long id = player.Account.a_lSerialNO;
        other.WaitFor(() => WeaponOf(other.Town.FindCHAR(id)?.a_vCharacterDB) == Sword);
    }

    [Fact]
    public void Gear_found_before_the_game_closed_is_suggested_in_town_until_it_is_declined()
    {
        StartInTownWith(Sword, Sword, Ring);
        PretendThatAllGearWasJustFound();

        // The game saves what the hero has found, but suggests nothing before it crashes.
        player.Step();
        Suggestions.ClearCache();

        // Now it suggests a sword. Decline it. The other sword is not better, so the ring comes next.
        RestartInTown(afterCrash: true);
        player.WaitFor(() => IsSuggestionOpen && player.CanTap("skip"));
        player.Tap("skip");
        player.WaitFor(() => SuggestedItem == Ring && player.CanTap("wear"));

        // The player has not answered, so the ring is suggested again.
        RestartInTown();
        player.WaitFor(() => IsSuggestionOpen && player.CanTap("wear"));
        player.Tap("wear");
        player.WaitFor(() => !IsSuggestionOpen);

        // Nothing is left.
        RestartInTown();
        player.SettleInTown();
        Assert.False(IsSuggestionOpen);
        Assert.Equal("", Suggestions.FoundSerials);

        void RestartInTown(bool afterCrash = false)
        {
            player = scenario.Restart(player, afterCrash).SignIn().GoTo(KQ_Constant.m_strSceneTown);
            player.WaitAndTap("popup_ad_screen/close");
        }
    }

    [Fact]
    public void The_suggestion_of_better_gear_waits_until_the_daily_check_in_is_closed()
    {
        // The daily check-in is switched off in most tests, but not in this one.
        scenario.Meets = Meets.Attendance;
        player = scenario
            .StartHero(level: 10, prepare: (hero, _) => GiveLegendaryGear(hero, Sword))
            .RunTo(KQ_Constant.m_strSceneTown);
        player.WaitFor(() => player.CanTap("stampDay") && player.Find("popup_wait") == null, Player.FramesToAScene);
        PretendThatAllGearWasJustFound();

        // Claim the reward of the day, and close the window. An advertisement follows.
        player.Tap("stampDay");
        player.WaitForText("You received");
        player.WaitFor(() => !player.Shows("You received"));
        player.Wait(0.5f);
        player.Tap("stampDay");
        player.WaitFor(() => !player.Town.a_vMissionCTRL.Exists() && player.Town.a_vADScreenCTRL.Exists());
        player.Wait(1);
        Assert.False(IsSuggestionOpen);

        // Close the advertisement. Now the game suggests the sword.
        player.Back();
        player.WaitFor(() => player.CanTap("wear"));
    }

    [Fact]
    public void The_suggestion_of_better_gear_waits_until_a_chat_line_has_been_sent()
    {
        StartInTownWith(Sword);
        PretendThatAllGearWasJustFound();
        player.Tap("chat");
        player.Wait(0.3f);
        player.Type("Hello");

        // This opens the windows that wait for the player in the town.
        player.Town.Start(player.Town.ProcessInitPOPUPs());
        player.Wait(2);
        Assert.False(IsSuggestionOpen);

        // Send the line. Now the game suggests the sword.
        player.Press(Key.Enter);
        player.WaitFor(() => player.CanTap("wear"));
    }

    [Fact]
    public void If_the_attack_is_equal_a_suggestion_shows_the_better_bonus_stats()
    {
        StartInTownWith(Sword);
        var foundSword = FindItem(Sword);
        var equippedWeapon = EquipSameSwordWithWorstBonuses(foundSword);

        // The game suggests only gear that the hero has just found. Pretend that this is true for the sword.
        Suggestions.AddShiftITEM(foundSword);
        Suggestions.DoOpenShiftCtrl(vFinish: null);
        player.Picture("tie");

        // Both weapons show the same attack, and nothing says that one is higher.
        Assert.True(player.Shows("Better bonuses"));
        Assert.Null(player.Find("higher"));
        Assert.All(Suggestions.a_vCtrl!.m_vMainStats, label =>
            Assert.Equal($"{foundSword.a_iPureMainSTAT:N0}", label.PlainText)
        );

        // Instead, the window lists the bonus stats.
        var (stat, bonus) = foundSword.a_dicItemOptions.GetAt(0);
        Assert.Equal($"{bonus.GetSTAT(stat):N0}", player.TextOf("newOptions/value0"));

        // After a level-up, the equipped weapon is better. So the found one is not suggested any more.
        equippedWeapon.a_iUpgrade++;
        equippedWeapon.UpdateSTATs();
        Suggestions.DoOpenShiftCtrl(vFinish: null);
        Assert.Null(Suggestions.a_vCtrl);
    }

    [Fact]
    public void A_suggestion_of_better_gear_does_not_cover_an_open_retry_message()
    {
        StartInTownWith(Sword);

        // The player changes the gear set. The service refuses that, also when the game repeats the request by itself.
        // Then a message offers to retry.
        scenario.Faults.Fail(KQ_API.kq_gearset_change, Fault.Refused, times: 2);
        player.Town.Start(player.Account.DoAPI_GEARSET_CHANGE(btSetID: 1, onFinish: null));
        player.WaitFor(() => player.CanTap("Retry"));

        PretendThatAllGearWasJustFound();
        Suggestions.DoOpenShiftCtrl(vFinish: null);
        player.Step(20);

        // The message can still be answered. The suggestion appears after that.
        player.Tap("Retry");
        player.WaitFor(() => !player.Account.m_bAPIProcess);
        player.WaitAndTap("wear");
        player.WaitFor(() => WeaponOf(Hero) == Sword);
    }

    [Fact]
    public void The_stone_selector_can_be_used_again_after_a_failed_purchase()
    {
        const int stonesOfChoice = 2010;
        const int oldStones = 7;
        player = scenario.StartInShop((odin, 5000), (gold, 5_000_000), (thunder_halcon, oldStones));
        Assert.True(player.Shop.OpenUpgradeStoneSelector(stonesOfChoice, vMission: null));
        player.Picture("selector_empty");
        player.Step(20);

        // Change the choice from fire to thunder. The window tells how many thunder stones the player will have.
        player.Tap("fireChoice/pick");
        player.Tap("thunderChoice/pick");
        player.Wait(0.5f);
        player.Picture("selector");
        long promisedStones = long.Parse(player.TextOf("thunder/held"), null);
        Assert.True(promisedStones > oldStones);

        // The purchase fails, and the player closes the error message.
        scenario.Faults.Fail(KQ_API.kq_begin_update, Fault.Refused, times: 99);
        Buy();
        player.WaitForText("Can't connect to the server");
        player.Step(15);
        player.Back();

        // The next attempt succeeds.
        scenario.Faults.ClearFaults();
        Buy();
        player.WaitFor(() =>
            player.Shop.a_vUpgradeStoneSelectorCTRL == null || player.Account.GetResources(thunder_halcon) > oldStones
        );
        Assert.Equal(promisedStones, player.Account.GetResources(thunder_halcon));

        void Buy()
        {
            player.WaitAndTap("take");
            player.Step(15);
            player.Press(Key.Enter);
        }
    }

    private static int? WeaponOf(KQ_CharacterDB? hero) => hero?.GetGearItem(KQ_EquipPart.weapon)?.a_vItemData?.a_iID;

    private static void GiveLegendaryGear(Hero hero, params int[] ids)
    {
        foreach (int id in ids)
            hero.Give(KQ_ItemData.GetItemData(id)!, KQ_ItemGradeType.legend);
    }

    private void StartInTownWith(params int[] legendaryGear) =>
        player = scenario.StartInTown(prepare: (hero, _) => GiveLegendaryGear(hero, legendaryGear));

    /// <summary>Lets the game think that the hero has just found everything in the bag.</summary>
    private void PretendThatAllGearWasJustFound()
    {
        foreach (var item in Hero.a_vITEMs)
            Suggestions.AddShiftITEM(item as KQ_GearItem);
    }

    private KQ_GearItem FindItem(int id) => (KQ_GearItem)Hero.a_vITEMs.Single(item => item.a_vItemData!.a_iID == id);

    /// <summary>
    /// Turns the equipped weapon into a copy of the sword, with the lowest rating of all bonus stats.
    /// </summary>
    private KQ_GearItem EquipSameSwordWithWorstBonuses(KQ_GearItem sword)
    {
        var weapon = Hero.GetGearItem(KQ_EquipPart.weapon)!;
        weapon.m_vItemData = sword.a_vItemData;
        weapon.a_eGrade = sword.a_eGrade;
        weapon.a_iUpgrade = 1;
        weapon.a_iReinforce = 0;
        foreach (var option in weapon.a_dicItemOptions.Values)
            option.a_fOptionRating = 0;
        weapon.UpdateSTATs();
        return weapon;
    }
}
