using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;
using static Orvane.Scenarios.MissionIds;

namespace Orvane.Scenarios;

/// <summary>
/// Checks that players who claim several rewards need one press for each, with every input device and at any speed.
/// </summary>
public sealed class ClaimScenarios : IDisposable
{
    /// <summary>Seconds between two presses of a player who looks at the screen.</summary>
    private const float LongPause = 1.2f;

    /// <summary>Seconds between two presses of a player in a hurry.</summary>
    private const float ShortPause = 0.4f;

    private const string AchievementTab = "loopTab";
    private const string DailyTab = "dailyTab";

    private const int Sword = 2110100;

    private static readonly int[] Achievements = [2001, 2011, 2021, 2041, 2051, 2061, 2071, 2091, 2101, 2111];

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    /// <summary>
    /// When the message about a reward closes, the game suggests new gear that is better than the hero's own.
    /// </summary>
    [Fact]
    public void Better_gear_is_suggested_only_after_the_player_has_seen_its_card()
    {
        // The message about the gold closes by itself after a moment. The sword appears on a card, face down.
        var player = StartWithGoldAndBetterSwordInMail();
        ClaimGoldFromMail(player);
        ClaimSwordFromMail(player);

        // The message has closed, but the player has not seen the sword yet.
        player.Wait(3);
        Assert.False(IsGearSuggested());

        // The player turns the card, and closes it.
        player.PressEscape();
        player.Wait(2);
        player.PressEscape();
        player.WaitFor(() => player.CanTap("wear"));

        // The player declines, and is not asked again.
        player.Tap("skip");
        player.Wait(3);
        Assert.False(IsGearSuggested());
    }

    [Fact]
    public void Better_gear_is_suggested_as_soon_as_the_player_leaves_the_window_of_the_reward()
    {
        var player = scenario.StartInTown(
            prepare: (hero, ledger) =>
            {
                hero.Give(KQ_ItemData.GetItemData(Sword)!, KQ_ItemGradeType.legend);
                ledger.SendMail(new Mail("text_key_mail_gift", gold, 100));
            }
        );
        player.HeroRecord.a_vITEMs.ForEach(item => KQ_ShiftItemMGR.a_inst.AddShiftITEM(item as KQ_GearItem));
        player.Tap("mail");
        player.WaitAndTap("collect");
        player.WaitForText("You received");

        // The message is still there. Soon after this key, the player will press something in the town.
        player.PressEscape();
        player.Step(3);
        Assert.True(IsGearSuggested());
    }

    /// <summary>
    /// Each claim moves the rows of the list. Then a button "Go", which leaves the list, can be where the player has
    /// just pressed.
    /// </summary>
    /// <param name="input">"mouse", "touch" or the name of a key.</param>
    [Theory]
    [InlineData("mouse", AchievementTab)]
    [InlineData("touch", DailyTab)]
    [InlineData("Enter", AchievementTab)]
    [InlineData("PadSouth", DailyTab)]
    public void A_double_click_on_a_reward_does_not_leave_the_mission_list(string input, string tab)
    {
        var player = OpenListWithThreeRewards(tab);

        while (FindClaimButtons(player) is [.., var lowestButton] buttons)
        {
            var hand = HandOn(player, input, lowestButton);
            hand.Press();
            player.Wait(0.1f);
            hand.Press();
            player.Wait(LongPause);

            Assert.True(player.Town.a_vMissionCTRL.Exists(), "The list has closed.");
            Assert.True(FindClaimButtons(player).Count < buttons.Count, "No reward was claimed.");
        }

        // A single click on "Go" leaves the list.
        player.Picture($"{tab} claimed", afterSeconds: 0);
        HandOn(player, "mouse", player.Widget("go")).Press();
        player.WaitFor(() => HasLeftMissionList(player), frames: 30);
    }

    /// <summary>
    /// Players who draw gear press four buttons: the price, the confirmation, and those that turn and close the cards.
    /// The game must not ignore any of these presses, even if they follow each other quickly.
    /// </summary>
    [Theory]
    [InlineData("mouse", ShortPause)]
    [InlineData("touch", ShortPause)]
    [InlineData("mouse", LongPause)]
    [InlineData("Enter", ShortPause)]
    [InlineData("PadSouth", ShortPause)]
    [InlineData("Enter", LongPause)]
    public void Drawing_gear_three_times_takes_one_press_per_button(string input, float secondsBetweenPresses)
    {
        const int PriceOfTenCards = 900;
        var player = OpenGearShop(wealth: 3 * PriceOfTenCards);

        // Keys press the button that has the focus. After this, the game itself has to move it to the next button.
        player.FocusedControl = player.ShopCard(ShopItems.TenDraws);

        for (int draw = 0; draw < 3; draw++)
        {
            long oldOdin = player.AmountOf(odin);
            player.Wait(secondsBetweenPresses);
            PressOnce(player.ShopCard(ShopItems.TenDraws), leadsTo: "confirm");
            PressOnce(player.Widget("confirm"), leadsTo: "open");
            PressOnce(player.Widget("open"), leadsTo: "close");
            PressOnce(player.Widget("close"));
            player.WaitFor(() => !player.CanTap("close"));
            Assert.Equal(oldOdin - PriceOfTenCards, player.AmountOf(odin));
            SkipSuggestedGear(player, PressOnce);
        }

        void PressOnce(SceneObject button, string? leadsTo = null) =>
            PressAndWait(player, input, button, leadsTo, secondsBetweenPresses);
    }

    [Theory]
    [InlineData("mouse")]
    [InlineData("touch")]
    [InlineData("Enter")]
    [InlineData("PadSouth")]
    public void Ten_missions_and_ten_mails_can_be_claimed_with_one_press_each(string input)
    {
        var player = StartWithTenCompleteMissionsAndTenMails();

        // Claim the missions from top to bottom.
        OpenAchievements(player);
        var firstButton = FindClaimButtons(player)[0];
        AssertTenPressesClaimTenRewards(player, input, firstButton, CountClaimedMissions);
        player.PressEscape();
        player.Wait(LongPause);

        // Claim the mails, beginning with the last visible one, which Widget() finds. After each claim, the focus goes
        // on to the next mail, and at the end of the list to the one above.
        player.Tap("mail");
        player.WaitFor(() => player.CanTap("collect"));
        AssertTenPressesClaimTenRewards(player, input, player.Widget("collect"), CountClaimedMails);

        int CountClaimedMissions() => player.Missions.Missions.Count(mission => mission.a_bRewarded);
        int CountClaimedMails() => 10 - KQ_MailMGR.a_inst.a_vMail.Count;
    }

    [Fact]
    public void Repeated_Enter_presses_claim_the_rewards_of_all_tabs()
    {
        scenario.AutomaticPopups = AutomaticPopups.Achievements;
        var player = scenario.StartInTown(level: 30, prepare: (hero, _) =>
        {
            // Two daily missions, which have begun today, and two achievements.
            hero.StoreMission(place: 102, KillMonstersToday, isComplete: true, begin: hero.Service.Now.Date);
            hero.StoreMission(place: 103, ClearStagesToday, isComplete: true, begin: hero.Service.Now.Date);
            hero.AddMission(KillMonsters, isComplete: true);
            hero.AddMission(ClearStages, isComplete: true);
        });

        // L opens a menu, which has a button for the missions.
        player.Press(Key.L);
        player.Wait(LongPause);
        player.FocusAndPress(player.Widget("missions"));
        player.Wait(LongPause);

        // The five presses claim two daily missions, open the tab of the achievements, and claim two achievements.
        for (int press = 0; press < 5; press++)
        {
            player.Press(Key.Enter);
            player.Wait(LongPause);
        }

        Assert.Equal(4, player.Missions.Missions.Count(mission => mission.a_bRewarded));
    }

    [Fact]
    public void Three_complete_challenges_are_claimed_with_three_presses()
    {
        int[] firstThreeChallenges = [20001, 20002, 20003];
        var player = scenario.StartInTown(level: 30, prepare: (hero, _) =>
            Array.ForEach(firstThreeChallenges, id => hero.AddMission(id, isComplete: true))
        );
        player.InGame(() => player.Town).OpenChallengeMissionPopup();
        player.WaitFor(() => player.CanTap("claim"));
        player.FocusedControl = player.Widget("claim");

        // After each reward, the focus moves on to the next one.
        foreach (int _ in firstThreeChallenges)
        {
            player.Press(Key.PadSouth);
            player.Wait(LongPause);
        }

        Assert.Equal(3, player.Missions.Missions.Count(mission => mission.a_bRewarded));
    }

    [Fact]
    public void After_the_card_of_a_reward_has_closed_the_focus_is_on_the_next_reward()
    {
        scenario.AutomaticPopups = AutomaticPopups.Achievements;
        var player = scenario.StartInTown(level: 30, prepare: (hero, _) =>
        {
            hero.AddMission(FindGear, isComplete: true);
            hero.AddMission(KillMonsters, isComplete: true);
        });
        OpenAchievements(player);

        // The reward of this mission is a piece of gear, which appears on a card.
        var missions = player.Town.a_vMissionCTRL!.Owner.FindAll<KQ_MissionCtrl>();
        var missionWithCard = missions.Single(row => row.a_vMission!.a_vMissionData.a_iID == FindGear);
        player.FocusedControl = missionWithCard.m_vReceiveBTN!;

        // Enter claims the reward. Then it turns the card, and closes it.
        player.Press(Key.Enter);
        player.WaitFor(() => player.CanTap("popup_shop_result/open"));
        player.Press(Key.Enter);
        player.WaitFor(() => player.CanTap("popup_shop_result/close"));
        player.Press(Key.Enter);

        // Now the focus is on the button of the other reward.
        player.WaitFor(() => player.FocusedControl?.Name == "claim");
    }

    /// <summary>Starts in town with several missions in this tab, of which the first ones are complete.</summary>
    private Player StartWithMissions(string tab, int completeMissions)
    {
        scenario.AutomaticPopups = AutomaticPopups.Achievements;
        int[] missions = tab == AchievementTab ? Achievements : [102, 103, 104, 105, 106, 107];
        return scenario.StartInTown(level: 30, prepare: (hero, _) =>
        {
            foreach (var (index, id) in missions.Index())
                hero.StoreMission(place: id, id, isComplete: index < completeMissions, hero.Service.Now.Date);
        });
    }

    private Player StartWithGoldAndBetterSwordInMail()
    {
        return scenario.StartInTown(level: 30, prepare: (hero, ledger) =>
        {
            var betterWeapon = Items.CreateItem(KQ_ItemData.GetItemData(Sword)!, KQ_ItemGradeType.legend);
            hero.ReplaceMailWith(betterWeapon);
            ledger.SendMail(new Mail("text_key_mail_gift", gold, 100));
        });
    }

    private static void ClaimGoldFromMail(Player player)
    {
        player.Tap("mail");
        player.WaitAndTap("collect");
        player.WaitFor(() => KQ_MailMGR.a_inst.a_vMail.Count == 1);
    }

    /// <summary>Claims the sword on another tab of the open mailbox.</summary>
    private static void ClaimSwordFromMail(Player player)
    {
        player.WaitAndTap("goods");
        player.WaitAndTap("collect");
        player.WaitFor(() => player.Town.a_vShopResultCTRL.Exists());
    }

    private static bool IsGearSuggested() => KQ_ShiftItemMGR.a_inst.a_vCtrl.Exists();

    /// <summary>Opens a tab of the mission list with three rewards.</summary>
    private Player OpenListWithThreeRewards(string tab)
    {
        var player = StartWithMissions(tab, completeMissions: 3);
        player.InGame(() => player.Town).OpenMissionPopup();
        player.WaitAndTap(tab);
        player.WaitFor(() => FindClaimButtons(player).Count == 3);
        player.Wait(LongPause);
        player.RequireReactionTime();
        return player;
    }

    private static void OpenAchievements(Player player)
    {
        player.InGame(() => player.Town).OpenMissionPopup();
        player.WaitAndTap(AchievementTab);
        player.WaitFor(() => player.CanTap("claim"));
    }

    /// <summary>True after a click on "Go", which closes the list or loads another screen.</summary>
    private static bool HasLeftMissionList(Player player) =>
        !player.InGame(() => player.Town.a_vMissionCTRL.Exists()) || KQ_ResMGR.a_inst.a_bIsSwitching;

    /// <summary>Opens the tab of the shop where players draw gear.</summary>
    private Player OpenGearShop(long wealth)
    {
        var player = scenario.StartInShop((odin, wealth));
        player.TapShopTab("gear");
        player.Wait(LongPause);
        player.RequireReactionTime();
        return player;
    }

    /// <summary>Presses the button once, and waits until the player can press the next one.</summary>
    /// <param name="leadsTo">The next button, or null if there is none.</param>
    private static void PressAndWait(
        Player player,
        string input,
        SceneObject button,
        string? leadsTo,
        float secondsBetweenPresses
    )
    {
        new Hand(player, input, CentreOf(button)).Press();
        if (leadsTo != null)
            player.WaitFor(() => player.CanTap(leadsTo));
        player.Wait(secondsBetweenPresses);
    }

    /// <summary>Skips all suggestions to equip better gear.</summary>
    private static void SkipSuggestedGear(Player player, Action<SceneObject, string?> press)
    {
        player.Wait(0.5f);
        while (player.CanTap("skip"))
        {
            press(player.Widget("skip"), null);
            player.Wait(0.5f);
        }
    }

    private Player StartWithTenCompleteMissionsAndTenMails()
    {
        scenario.AutomaticPopups = AutomaticPopups.Achievements;
        return scenario.StartInTown(level: 30, prepare: (hero, ledger) =>
        {
            hero.DeleteMail();
            for (int number = 0; number < 10; number++)
                ledger.SendMail(new Mail("text_key_mail_gift", gold, 100 + number));
            foreach (int achievement in Achievements)
                hero.AddMission(achievement, isComplete: true);
        });
    }

    /// <summary>Presses ten times, at first slowly and then fast. Each press has to claim one reward.</summary>
    private static void AssertTenPressesClaimTenRewards(
        Player player,
        string input,
        SceneObject startOfFocus,
        Func<int> countClaimedRewards
    )
    {
        string button = startOfFocus.Name;
        player.Wait(LongPause);
        player.RequireReactionTime();
        player.FocusedControl = startOfFocus;
        int claimedBefore = player.InGame(countClaimedRewards);

        for (int press = 1; press <= 10; press++)
        {
            new Hand(player, input, CentreOf(player.Widget(button))).Press();
            player.Wait(press <= 5 ? LongPause : ShortPause);
            Assert.Equal(claimedBefore + press, player.InGame(countClaimedRewards));
            if (press == 5)
                player.Picture($"{button} by {input}", afterSeconds: 0);
        }

        // The steps between the claims need no reaction time.
        player.InputQueue.ReactionSeconds = 0;
    }

    /// <summary>Returns the buttons that claim a reward in the mission list, from top to bottom.</summary>
    private static List<SceneObject> FindClaimButtons(Player player)
    {
        var list = player.InGame(() => player.Town).a_vMissionCTRL!.Owner;
        var buttons = list.FindAll<Button>().Select(button => button.Owner).Where(button => button.Name == "claim");
        return [.. buttons.OrderByDescending(button => button.Get<Widget>()!.ScreenBounds.Y)];
    }

    private static Vector2 CentreOf(SceneObject button) => button.Get<Widget>()!.ScreenBounds.Centre;

    /// <summary>Returns a hand that presses this button, with keys by moving the focus there first.</summary>
    private static Hand HandOn(Player player, string input, SceneObject button)
    {
        var hand = new Hand(player, input, CentreOf(button));
        if (!hand.IsPointer)
            player.FocusedControl = button;
        return hand;
    }
}
