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

    private KQ_ShiftItemMGR Suggestions => player.InGame(() => KQ_ShiftItemMGR.a_inst);

    private bool IsSuggestionOpen => Suggestions.a_vCtrl.Exists();

    private bool IsAdvertisementOpen => player.Town.a_vADScreenCTRL.Exists();

    private int SuggestedItem => Suggestions.a_vCtrl!.m_vGainItem!.a_vItem!.a_vItemData!.a_iID;

    public void Dispose() => scenario.Dispose();

    /// <summary>The game suggests weapons first.</summary>
    [Fact]
    public void The_player_equips_or_declines_each_suggestion_and_others_see_the_new_weapon()
    {
        var other = scenario.StartInTown("Brenna");
        StartInTownWithBetterGear(Ring, Armour, Sword);
        PretendThatAllGearWasJustFound();
        var oldRing = Hero.GetGearItem(KQ_EquipPart.ring);

        // The player sells the armour, so it must not be suggested any more.
        Hero.RemoveITEM(FindItem(Armour));

        // The sword is suggested first, and the player equips it. The ring follows, and the player declines it.
        EquipFirstSuggestion();
        DeclineNextSuggestion(Ring);
        Assert.Equal(Sword, WeaponOf(Hero));
        Assert.Equal(oldRing, Hero.GetGearItem(KQ_EquipPart.ring));

        // Nothing is suggested twice.
        LetGameSuggestGear();
        Assert.False(IsSuggestionOpen);

        // The other player in town sees the hero with the sword.
        long id = player.Account.a_lSerialNO;
        other.WaitFor(() => WeaponOf(other.Town.FindCHAR(id)?.a_vCharacterDB) == Sword);
    }

    /// <summary>The daily check-in is a window in town with a reward for each day.</summary>
    [Fact]
    public void The_suggestion_of_better_gear_waits_until_advertisements_and_the_daily_check_in_are_closed()
    {
        scenario.AutomaticPopups = AutomaticPopups.Attendance;
        player = scenario
            .StartHero(level: 10, prepare: (hero, _) => GiveLegendaryGear(hero, Sword))
            .WaitForScene(KQ_Constant.m_strSceneTown);

        // Advertisements open in front of the check-in. The player closes them.
        player.WaitFor(() => IsAdvertisementOpen, Player.FramesToAScene);
        player.WaitAndTap("popup_ad_screen/close");
        player.WaitFor(() => player.CanTap("stampDay") && player.Find("popup_wait") == null, Player.FramesToAScene);
        PretendThatAllGearWasJustFound();

        // The first click claims the reward of the day.
        player.Tap("stampDay");
        player.WaitForText("You received");
        player.WaitFor(() => !player.Shows("You received"));
        player.Wait(0.5f);

        Assert.False(IsSuggestionOpen);

        // The second click closes the check-in. Now the game suggests the sword.
        player.Tap("stampDay");
        player.WaitFor(() => player.CanTap("wear"));
        Assert.False(IsAdvertisementOpen);
    }

    [Fact]
    public void The_suggestion_of_better_gear_waits_until_a_chat_line_has_been_sent()
    {
        StartInTownWithBetterGear(Sword);
        PretendThatAllGearWasJustFound();

        // The player is writing when the game wants to open the suggestion.
        player.Tap("chat");
        player.Wait(0.3f);
        player.Type("Hello");
        player.Town.Start(player.Town.ProcessInitPOPUPs());
        player.Wait(2);
        Assert.False(IsSuggestionOpen);

        // Enter sends the line. Now the game suggests the sword.
        player.Press(Key.Enter);
        player.WaitFor(() => player.CanTap("wear"));
    }

    /// <summary>Gear has a main stat, which is the attack of a weapon, and random bonus stats.</summary>
    [Fact]
    public void If_the_attack_is_equal_a_weapon_with_better_bonus_stats_is_suggested()
    {
        StartInTownWithBetterGear(Sword);
        var foundSword = FindItem(Sword);
        var equippedSword = EquipSameSwordWithWorstBonuses(foundSword);
        Suggestions.AddShiftITEM(foundSword);
        LetGameSuggestGear();
        player.Picture("tie");

        // Both weapons show the same attack, and nothing says that one is higher.
        string attack = $"{foundSword.a_iPureMainSTAT:N0}";
        Assert.All(Suggestions.a_vCtrl!.m_vMainStats, label => Assert.Equal(attack, label.PlainText));
        Assert.Null(player.Find("higher"));

        // Instead, the window lists the bonus stats.
        var (stat, bonus) = foundSword.a_dicItemOptions.GetAt(0);
        Assert.True(player.Shows("Better bonuses"));
        Assert.Equal($"{bonus.GetSTAT(stat):N0}", player.TextOf("newOptions/value0"));

        // A level-up raises the attack of the equipped sword. So the found one is not suggested any more.
        equippedSword.a_iUpgrade++;
        equippedSword.UpdateSTATs();
        LetGameSuggestGear();
        Assert.False(IsSuggestionOpen);
    }

    [Fact]
    public void A_suggestion_of_better_gear_does_not_cover_an_open_retry_message()
    {
        StartInTownWithBetterGear(Sword);

        // The game fails to change the gear set, and repeats the request once by itself. Then it offers to retry.
        scenario.Faults.Fail(KQ_API.kq_gearset_change, Fault.Refused, times: 2);
        player.Town.Start(player.Account.DoAPI_GEARSET_CHANGE(btSetID: 1, onFinish: null));
        player.WaitFor(() => player.CanTap("Retry"));

        // Now the game wants to suggest the sword. The player can still answer the message.
        PretendThatAllGearWasJustFound();
        LetGameSuggestGear();
        player.Step(20);
        player.Tap("Retry");
        player.WaitFor(() => !player.Account.m_bAPIProcess);

        // The suggestion appears after that.
        player.WaitAndTap("wear");
        player.WaitFor(() => WeaponOf(Hero) == Sword);
    }

    /// <summary>Otherwise, the cards of the next reward would cover the suggestion.</summary>
    [Fact]
    public void The_suggestion_of_better_gear_waits_while_the_player_claims_the_next_reward()
    {
        const string message = "Gold ×1";
        StartInTownWithBetterGear(Sword);
        PretendThatAllGearWasJustFound();
        KQ_UIBase.a_vCurrentUI!.ShowGainMessage(message);

        // The message closes before the service has answered.
        player.Account.m_bAPIProcess = true;
        player.Wait(4);
        Assert.False(player.Shows(message));
        Assert.False(IsSuggestionOpen);

        player.Account.m_bAPIProcess = false;
        player.WaitFor(() => IsSuggestionOpen);
    }

    private static int? WeaponOf(KQ_CharacterDB? hero) => hero?.GetGearItem(KQ_EquipPart.weapon)?.a_vItemData?.a_iID;

    private static void GiveLegendaryGear(Hero hero, params int[] ids)
    {
        foreach (int id in ids)
            hero.Give(KQ_ItemData.GetItemData(id)!, KQ_ItemGradeType.legend);
    }

    private void StartInTownWithBetterGear(params int[] legendaryGear) =>
        player = scenario.StartInTown(prepare: (hero, _) => GiveLegendaryGear(hero, legendaryGear));

    /// <summary>Opens the first suggestion, if there is any. The game does the same after a stage.</summary>
    private void LetGameSuggestGear() => Suggestions.DoOpenShiftCtrl(vFinish: null);

    /// <summary>Lets the game suggest gear, and equips it with Enter.</summary>
    private void EquipFirstSuggestion()
    {
        LetGameSuggestGear();
        player.Picture("prompt");
        player.Step(15);
        player.Press(Key.Enter);
    }

    /// <summary>Waits until this item is suggested, and declines it with Escape.</summary>
    private void DeclineNextSuggestion(int item)
    {
        player.WaitFor(() => SuggestedItem == item && player.CanTap("skip"));
        player.Picture("equipped");
        player.PressEscape();
        player.WaitFor(() => !IsSuggestionOpen);
    }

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
