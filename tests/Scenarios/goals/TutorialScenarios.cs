using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the tutorials. Each starts when the player opens what it explains. Its texts are read with Enter, and then it
/// lets the player click only one highlighted spot ("tutorialHole") at a time.
/// </summary>
public sealed class TutorialScenarios : IDisposable
{
    private const string Town = KQ_Constant.m_strSceneTown;
    private const string Map = KQ_Constant.m_strSceneStage;

    // Stages that unlock a mode with a tutorial.
    private const int StageBeforeDailyDungeon = 10600;
    private const int StageBeforeRaid = 11200;
    private const int StageBeforeTrial = 20300;

    private const int SecondStage = 10200;
    private const int ThirdStage = 10300;
    private const int FourthStage = 10400;

    // What the tutorials with misleading names explain.
    private const KQ_TutorialTYPE Smithy = KQ_TutorialTYPE.Reinforce;
    private const KQ_TutorialTYPE DailyDungeon = KQ_TutorialTYPE.LordOfElemental;
    private const KQ_TutorialTYPE Trial = KQ_TutorialTYPE.Suppression;

    // Presses per second.
    private const float Slow = 0.7f;
    private const float Fast = 6;

    private Scenario scenario = new() { AutomaticPopups = AutomaticPopups.Tutorials };

    private static KQ_TutorialMGR Tutorials => KQ_TutorialMGR.a_inst;

    public void Dispose() => scenario.Dispose();

    /// <summary>New players want to fight. Only the way to the second stage has to be explained.</summary>
    [Fact]
    public void New_players_follow_three_hints_into_the_second_stage_and_see_no_window_before_the_next_two()
    {
        var player = StartAsNewPlayer();
        Win(player);
        player.LeaveStage().GoTo(Town);
        long oldPoints = player.AmountOf(KQ_ResourceType.adv_point);

        // Liora points at the way to the map, there at the second stage, and at its start button.
        int hints = Follow(player, KQ_TutorialTYPE.Adventure);
        Assert.Equal(3, hints);
        player.WaitForStage();
        Assert.Equal(SecondStage, KQ_ResMGR.a_inst.a_iCurrentStageID);
        Assert.Equal(oldPoints, player.AmountOf(KQ_ResourceType.adv_point));

        WinAndGoOn(nextStage: ThirdStage);
        player.Press(Key.Enter);
        WinAndGoOn(nextStage: FourthStage);

        void WinAndGoOn(int nextStage)
        {
            Win(player);
            player.RequireReactionTime();
            player.Wait(3);

            // "Next stage" is the default button of the result.
            player.Press(Key.Enter);
            AssertNothingIsBeforeStage(player, nextStage);
        }

        // The town shows the check-in and a challenge, and no further tutorial.
        player.GoTo(Town).WaitForText("Welcome week");
        Assert.True(player.Shows("Claim your reward!"));
        Assert.Null(Tutorials.a_vTutorialCTRL);
    }

    /// <summary>The hero needs several tutorials. The first of them is that of the smithy.</summary>
    [Fact]
    public void The_town_says_once_what_is_new_and_other_screens_send_players_there_once()
    {
        var player = StartHeroAfter(StageBeforeRaid);
        player.WaitForText("I'm Brom, the blacksmith.", Player.FramesToAScene);
        player.Picture("news");
        player.ArriveInTown();

        // The map leads back to the town, which doesn't repeat its message. As after a run, the window of a stage is
        // open then, and another button is where the one to the town was.
        player.InGame(() => KQ_ResMGR.a_inst.a_iCurrentStageID = FourthStage);
        player.GoTo(Map).WaitForText("Something new has opened in town!");
        player.WaitFor(() => player.Find("start") != null);
        player.Press(Key.Enter);
        player.WaitFor(() => player.CanTap("tutorialHole"));
        player.Picture("way to town");
        AssertSpotIsHighlighted(player, Tutorials.a_vTutorialCTRL!.a_vSpot!);
        player.Tap("tutorialHole");
        player.WaitForScene(Town).Wait(3);
        Assert.True(player.IsTextAbsent("text_key_tutorial_growth_0"));

        // The map can be used now, although the player has not opened the bag yet.
        player.GoTo(Map).Wait(1);
        Assert.Null(Tutorials.a_vTutorialCTRL);
        Assert.True(IsUnfinished(Smithy));
    }

    /// <summary>A reward for a level opens a popup, which would disturb a tutorial.</summary>
    [Fact]
    public void A_level_reward_that_a_tutorial_in_town_has_held_up_comes_with_the_next_screen()
    {
        scenario.AutomaticPopups = AutomaticPopups.Tutorials | AutomaticPopups.Achievements;
        var player = StartHeroAfter(StageBeforeRaid).WaitForScene(Town);
        player.Missions.AddLevelReached(player.HeroRecord);
        player.Missions.ProgressMission();
        long oldOdin = player.AmountOf(KQ_ResourceType.odin);

        player.WaitForText("I'm Brom, the blacksmith.", Player.FramesToAScene);
        player.ArriveInTown().Wait(3);
        Assert.Equal(oldOdin, player.AmountOf(KQ_ResourceType.odin));

        player.GoTo(Map).WaitForText("Level reward");
        Assert.Equal(oldOdin + 75, player.AmountOf(KQ_ResourceType.odin));
    }

    /// <summary>The item that the smith lends, and the skill that the sage levels up, depend on the class.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(2)]
    public void The_tutorials_in_the_bag_and_in_the_skills_end_where_the_player_was(byte heroClass)
    {
        var player = scenario.StartHero(slot: heroClass, level: 3, prepare: ResetSkillLevels + RemoveSpareItems);

        // The hero has only the items that are equipped. The smith lends another one. The player chooses the cape, this
        // item, and "Level up".
        player.ArriveInTown().Press(Key.I);
        int presses = FollowAndLevelUpCape(player);
        Assert.Equal(3, presses);
        player.WaitFor(() => player.Shows("Levelled up") && player.CanTap("done"));

        // Enter closes the result, and the bag is open again.
        player.Press(Key.Enter);
        player.WaitFor(() => player.Inventory.IsEquipMode && player.CanTap("weaponTab"));
        player.Picture("after_the_lesson");

        player.GoTo(Town).ArriveInTown().Press(Key.K);
        FollowAndLevelUpSkill(player);
        player.Wait(1);
        Assert.Equal("ui_scene_skill", Scenes.Current);
        Assert.True(player.CanTap("raiseGold"));
    }

    /// <summary>Only the service still knows then that the player has done the tutorial.</summary>
    [Fact]
    public void The_smithy_tutorial_does_not_begin_again_after_its_item_was_sold()
    {
        var player = StartSmithyTutorial();
        FollowAndLevelUpCape(player);
        player.WaitAndTap("done");

        var cape = player.HeroRecord.GetGearItem(KQ_EquipPart.cape)!;
        scenario.InService(service => service.Db.Execute($"DELETE FROM item WHERE guid = {cape.a_lGUID}"));

        AssertFinishedAfterRestart(player, Smithy);
    }

    /// <summary>
    /// Players often go on pressing the attack key after a fight. The result window ignores it, so that nobody leaves
    /// the stage by mistake. But in the tutorial after that, the key confirms each text and clicks each highlighted
    /// button.
    /// </summary>
    [Theory]
    [InlineData("Space", Slow, "Enter")]
    [InlineData("PadSouth", Slow, "PadSelect")]
    [InlineData("PadSouth", Fast, "PadSelect")]
    public void The_first_tutorial_in_town_can_be_finished_by_pressing_only_the_attack_key(
        string attackKey,
        float pressesPerSecond,
        string keyToLeaveStage
    )
    {
        var player = StartAsNewPlayer();
        Win(player);
        player.RequireReactionTime();

        // The player still presses the attack key, and then closes the result window with the right key.
        var attacks = new Hand(player, attackKey);
        attacks.PressRepeatedly(pressesPerSecond, seconds: 8);
        new Hand(player, keyToLeaveStage).Press();

        // From here, the attack key is enough. The tutorial must end within a minute.
        for (int turn = 0; turn < 30 && IsUnfinished(KQ_TutorialTYPE.Adventure); turn++)
            attacks.PressRepeatedly(pressesPerSecond, seconds: 2);
        Assert.False(IsUnfinished(KQ_TutorialTYPE.Adventure));
    }

    [Fact]
    public void A_tutorial_cannot_be_left_and_starts_again_after_a_restart()
    {
        var player = scenario.StartHero(level: 2).WaitForScene(Town);
        ReadUntilSpotIsHighlighted(player);

        // Neither the shop's button nor its key works, and Escape explains why.
        Assert.False(player.CanTap("shop"));
        player.Press(Key.P);
        player.PressEscape();
        player.WaitForText("You can't leave in the middle of the tutorial.");
        Assert.Equal(Town, Scenes.Current);

        // After a restart, the tutorial begins again with its first text.
        player = scenario.RestartGame(player);
        player.AcceptQuestionsUntil(() => Scenes.Current == Town);
        player.WaitForText("Welcome to Orvane");
    }

    [Fact]
    public void The_keyboard_shortcut_of_a_button_highlighted_by_a_tutorial_works()
    {
        var player = scenario.StartHero(level: 2).WaitForScene(Town);
        ReadUntilSpotIsHighlighted(player);

        // The tutorial highlights the button for the map, whose key is M.
        player.Press(Key.M);

        player.WaitForScene(Map);
    }

    [Fact]
    public void The_key_shown_on_Level_up_works_in_the_smithy_tutorial()
    {
        var player = StartSmithyTutorial();

        // Choose the cape, and the material for it.
        ClickSpot("capeSpot", Key.Enter);
        ClickSpot("scrapSpot", Key.Enter);

        // "Level up" shows the key 3.
        ClickSpot("growSpot", Key.Digit3);
        player.WaitForText("Levelled up");

        void ClickSpot(string name, Key key)
        {
            player.WaitFor(() => Tutorials.a_vTutorialCTRL?.a_vSpot?.Owner.Name == name);
            player.Press(key);
        }
    }

    /// <summary>
    /// Other fights pause when the player leaves the game's window. The first fight is a tutorial, which can't be
    /// paused. A message says so, but only if players try to pause it themselves.
    /// </summary>
    [Fact]
    public void Leaving_the_window_during_the_first_fight_opens_neither_a_pause_nor_a_message()
    {
        var player = scenario.StartHero();
        ReadMessagesBeforeFight(player);

        // The player minimises the game, clicks another window, and lets the computer sleep.
        LeaveForTenSeconds(isAway => player.Client.SetMinimised(isAway));
        LeaveForTenSeconds(isAway => player.Client.SetFocused(!isAway));
        LeaveForTenSeconds(isAway => player.Client.SetPaused(isAway));

        void LeaveForTenSeconds(Action<bool> setAway)
        {
            setAway(true);
            player.WaitLong(10);
            setAway(false);
            player.Step(10);

            // The pause window counts as a result window.
            Assert.False(player.HasResultWindow, "The pause window has opened.");
            Assert.True(player.IsTextAbsent("text_key_cannot_cancel_tutorial"));
        }
    }

    /// <summary>A developer can raise a hero's level with a command to the service.</summary>
    [Fact]
    public void Raising_a_new_heros_level_skips_the_tutorials_of_lower_levels()
    {
        // A new player begins in the first stage, and needs all tutorials.
        var player = scenario.StartHero().WaitForStage();
        Assert.All(Tutorials.a_vCanEXEC, isNeeded => Assert.True(isNeeded));

        // Raise the hero, whose name is Aldric, to level 15.
        ServiceCommands.Send(scenario.Service.DataFolder, scenario.Service.WebPort, "raise Aldric 15");
        player = scenario.RestartGame(player).ReturnToTown();

        // Only the tutorials that come after level 15 are left.
        var unfinished = player.InGame(() =>
            Enum.GetValues<KQ_TutorialTYPE>()
                .Where(tutorial => tutorial < KQ_TutorialTYPE.Count && IsUnfinished(tutorial))
        );
        Assert.Equal([Trial, KQ_TutorialTYPE.Battlefield, KQ_TutorialTYPE.Guild], unfinished);
    }

    /// <summary>
    /// The first tutorial lets the hero walk to a person, who opens the map. Until then, the town ignores all input.
    /// Two faults must not lock players out for good: a text is missing, or the hero never arrives.
    /// </summary>
    [Fact]
    public void Neither_a_missing_text_nor_a_walk_that_leads_nowhere_locks_the_town_for_good()
    {
        const int TextOfFirstStep = 101;
        var player = scenario.StartInTown(level: 30);

        // The first fault is that the step has no text.
        KQ_MessageData.a_dicMessageDATA.Remove(TextOfFirstStep);
        Tutorials.ResetTutorial(KQ_TutorialTYPE.Adventure, iINDEX: 0, iPAUSE: 0);

        // Even without the text, the step highlights its target. A click on it starts the walk.
        player.WaitAndTap("tutorialHole");
        Assert.False(player.Town.EnableKeyINPUT());

        // The second fault is that the hero stops. After a while, the town accepts input again.
        player.Town.StopWalking();
        player.WaitLong(16);
        Assert.False(player.Town.a_isMoveTutorial);
        Assert.True(player.Town.a_vUICamera!.Enabled);
    }

    /// <summary>The smithy tutorial shows how to level up a cape.</summary>
    [Fact]
    public void The_smithy_tutorial_needs_a_cape_that_can_be_levelled_up()
    {
        var hero = scenario.StartInTown(level: 30).HeroRecord;
        MarkAllTutorialsUnfinished();
        Assert.True(Tutorials.CanEXEC(hero, Smithy));

        // The cape already has the highest level.
        var cape = hero.GetGearItem(KQ_EquipPart.cape)!;
        cape.a_iUpgrade = cape.a_iMaxUpgrade;

        Assert.False(Tutorials.CanEXEC(hero, Smithy));
    }

    [Fact]
    public void The_smithy_tutorial_takes_its_material_back_if_levelling_up_fails()
    {
        var player = StartSmithyTutorial();

        // The service refuses to level up the cape. Still, Enter leads through the tutorial to its end.
        scenario.Faults.Fail(KQ_API.kq_item_grow, Fault.Refused, times: 99);
        for (int press = 0; press < 40 && IsUnfinished(Smithy); press++)
        {
            player.Press(Key.Enter);
            player.Wait(0.6f);
        }

        Assert.False(IsUnfinished(Smithy));

        // Close the message about the failure.
        player.WaitForText("Can't connect to the server");
        player.PressEscape();

        // The lent material is no longer selected, and the player can leave the smithy.
        player.WaitFor(() => player.Inventory.GrowPanel!.a_vGrowItemList.Count == 0);
        player.WaitAndTap("leave");
        player.WaitFor(() => player.Inventory.IsEquipMode);
    }

    /// <summary>The arena is the first mode that opens in town.</summary>
    [Fact]
    public void The_tutorial_about_the_arena_leads_from_the_town_into_its_menu()
    {
        var player = StartHeroAfter(FourthStage).WaitForTown();

        int presses = Follow(player, KQ_TutorialTYPE.Arena);

        Assert.Equal(2, presses);
        player.WaitFor(() => player.Find("arenaStart") != null);
        AssertFinishedAfterRestart(player, KQ_TutorialTYPE.Arena);
    }

    [Fact]
    public void The_daily_dungeon_tutorial_ends_in_the_menu_which_can_be_used_at_once()
    {
        var player = StartHeroAfter(StageBeforeDailyDungeon).ArriveInTown().OpenDailyDungeon();

        int presses = Follow(player, DailyDungeon);

        Assert.Equal(1, presses);
        Assert.True(player.CanTap("dailyStart"));
    }

    [Fact]
    public void The_daily_dungeon_tutorial_can_begin_a_free_run()
    {
        var player = StartHeroAfter(StageBeforeDailyDungeon).ArriveInTown().OpenDailyDungeon();
        long oldOdin = player.AmountOf(KQ_ResourceType.odin);
        long oldKeys = player.AmountOf(KQ_ResourceType.daily_key);

        ClickUnusedSpot(player, "dailyStartSpot");
        player.WaitForStage();
        Assert.Equal(KQ_StageType.daily, player.Stage.a_eStageType);

        // The run has cost neither odin nor a key.
        Assert.Equal(oldOdin, player.AmountOf(KQ_ResourceType.odin));
        Assert.Equal(oldKeys, player.AmountOf(KQ_ResourceType.daily_key));

        // The menu has not shown its help page yet. That opens on the next visit.
        Assert.False(KQ_ResMGR.a_inst.a_CheckDailyExplanation);
    }

    /// <summary>Two companions fight beside the hero in a raid. The tutorial chooses them.</summary>
    [Fact]
    public void The_raid_tutorial_fills_both_companion_seats_and_is_not_repeated()
    {
        var player = StartHeroAfter(StageBeforeRaid).ArriveInTown().OpenTownWindow("raid", "raid_prepare_popup");

        Follow(player, KQ_TutorialTYPE.Raid);

        var seats = Scenes.Find<KQ_RaidPrepareCtrl>()!.a_vAlongFriends;
        Assert.Equal(2, seats.Count(companion => companion != null));
        AssertFinishedAfterRestart(player, KQ_TutorialTYPE.Raid);
    }

    [Fact]
    public void The_trial_tutorial_explains_the_menu_and_is_not_repeated()
    {
        var player = StartHeroAfter(StageBeforeTrial).ArriveInTown().OpenTrial();

        Follow(player, Trial);

        AssertFinishedAfterRestart(player, Trial);
    }

    /// <summary>
    /// Reads the texts, clicks the highlighted spot, and confirms every other popup, until the tutorial is over.
    /// Returns how often the player had to press something.
    /// </summary>
    internal static int Follow(Player player, KQ_TutorialTYPE tutorial)
    {
        int presses = 0;
        for (int turn = 0; IsUnfinished(tutorial); turn++)
        {
            if (turn == 200)
                player.Fail($"The tutorial {tutorial} does not end.");
            player.WaitFor(
                () => !player.Account.m_bAPIProcess && !KQ_ResMGR.a_inst.a_bIsSwitching,
                Player.FramesToAScene
            );
            player.Wait(0.6f);
            bool hasPopup = KQ_UIBase.a_vCurrentUI.OrNull()?.a_bShowsPopup == true && player.Find("popup_wait") == null;
            if (player.CanTap("tutorialHole"))
            {
                var spot = Tutorials.a_vTutorialCTRL!.a_vSpot!;
                player.Picture(spot.Owner.Name);
                AssertSpotIsHighlighted(player, spot);
                AssertSpotIsFree(player, spot);
                player.Tap("tutorialHole");
                presses++;
            }
            else if (player.CanTap("next") || (Tutorials.a_vTutorialCTRL == null && hasPopup))
            {
                player.Press(Key.Enter);
                presses++;
            }
        }

        return presses;
    }

    /// <summary>
    /// Lets the open tutorial point at a spot, and clicks it. This is for spots that no step of the table uses.
    /// </summary>
    internal static void ClickUnusedSpot(Player player, string name)
    {
        player.WaitFor(() => player.CanTap("tutorialHole"));
        var tutorial = player.InGame(() => Tutorials.a_vTutorialCTRL!);
        tutorial.SwitchExplainOBJ(tutorial.m_vTutorial.Single(spot => spot.Owner.Name == name));
        player.WaitAndTap("tutorialHole");
    }

    /// <summary>Shows everything that opens by itself for a new player. Most tests switch that off.</summary>
    private Player StartAsNewPlayer()
    {
        scenario.AutomaticPopups = AutomaticPopups.Everything;
        return scenario.StartHero();
    }

    /// <summary>Checks that the map opens with this stage, and that nothing covers its start button.</summary>
    private static void AssertNothingIsBeforeStage(Player player, int stage)
    {
        player.WaitForScene(Map).Wait(3);
        Assert.Equal(stage, KQ_ResMGR.a_inst.a_iCurrentStageID);
        Assert.True(player.CanTap("start"));
    }

    /// <summary>
    /// Follows the smithy tutorial, which levels up the hero's cape. Returns how often the player had to press
    /// something.
    /// </summary>
    private static int FollowAndLevelUpCape(Player player)
    {
        int presses = Follow(player, Smithy);
        var cape = player.HeroRecord.GetGearItem(KQ_EquipPart.cape)!;
        player.WaitFor(() => cape.a_lEXP > 0 || cape.a_iUpgrade > 1);
        return presses;
    }

    /// <summary>Follows the tutorial about skills. It levels up the stun skill for free.</summary>
    private static void FollowAndLevelUpSkill(Player player)
    {
        long oldGold = player.Account.a_lGold;
        Follow(player, KQ_TutorialTYPE.Skill);
        var skill = player.HeroRecord.GetBySkillGroups(KQ_SkillGroup.Stun)[0];
        player.WaitFor(() => skill.a_iSkillLevel![0] == 2);
        Assert.Equal(oldGold, player.Account.a_lGold);
    }

    /// <summary>Closes the messages at the beginning of the first fight.</summary>
    private static void ReadMessagesBeforeFight(Player player)
    {
        player.WaitFor(() => Scenes.Find<KQ_MessageCtrl>() != null, Player.FramesToAScene);
        while (Scenes.Find<KQ_MessageCtrl>() != null)
        {
            player.Press(Key.Enter);
            player.Wait(0.5f);
        }
    }

    /// <summary>Makes the game forget which tutorials the player has finished.</summary>
    private static void MarkAllTutorialsUnfinished() => Array.Fill(Tutorials.a_vCanEXEC, true);

    /// <summary>Heroes that start at a higher level have skills to match, and don't need the tutorial.</summary>
    private static Action<Hero, Ledger> ResetSkillLevels =>
        (hero, _) =>
        {
            foreach (var skill in hero.Record.a_dicSKILLs.Values)
                Array.Fill(skill.a_iSkillLevel ?? [], 1);
        };

    private static Action<Hero, Ledger> RemoveSpareItems =>
        (hero, ledger) =>
        {
            var spareItems = hero
                .Record.a_vITEMs.OfType<KQ_GearItem>()
                .Where(item => item.IsEquipped(hero.Record) == KQ_EquipType.none)
                .ToList();
            spareItems.ForEach(item => ledger.RemoveItem(hero, item));
        };

    private static bool IsUnfinished(KQ_TutorialTYPE tutorial) => Tutorials.a_vCanEXEC[(int)tutorial];

    private static void AssertSpotIsHighlighted(Player player, TutorialSpot spot)
    {
        var highlight = player.Widget("tutorialHole").Get<Widget>()!.ScreenBounds;
        Assert.True(
            spot.Locate() is { } target && highlight.Contains(target.Centre),
            $"{spot.Owner.Name} points at nothing."
        );
    }

    /// <summary>Checks that a button to which a tutorial leads costs nothing.</summary>
    private static void AssertSpotIsFree(Player player, TutorialSpot spot)
    {
        const string price = "raiseGold/amount";
        if (spot.Owner.Name != "raiseSpot")
            return;

        Assert.Equal("0", player.TextOf(price));
        Assert.True(player.Widget(price).FindAbove<Button>()!.Usable);
    }

    private void AssertFinishedAfterRestart(Player player, KQ_TutorialTYPE tutorial)
    {
        player = scenario.RestartGame(player.WaitUntilIdle());
        player.AcceptQuestionsUntil(() => Scenes.Current == Town);
        Assert.False(IsUnfinished(tutorial));
    }

    /// <summary>Opens the bag, where the smith explains how to level up gear.</summary>
    private Player StartSmithyTutorial()
    {
        var player = scenario.StartHero(level: 3).ArriveInTown();
        player.Press(Key.I);
        return player;
    }

    private Player StartHeroAfter(int stageId, Action<Hero, Ledger>? prepare = null)
    {
        int levelOfStage = scenario.InService(_ => StageRun.FindStageData(stageId)!.a_iCoreLevel);
        return scenario.StartHero(level: levelOfStage + 1, prepare: prepare);
    }

    private static void ReadUntilSpotIsHighlighted(Player player)
    {
        while (!player.CanTap("tutorialHole"))
        {
            player.WaitFor(() => player.CanTap("next") || player.CanTap("tutorialHole"), Player.FramesToAScene);
            if (player.CanTap("next"))
                player.Tap("next");
            player.Wait(0.5f);
        }
    }

    /// <summary>Wins the current stage on auto-play, and reads the messages that interrupt it.</summary>
    private static void Win(Player player)
    {
        player.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true }, Player.FramesToAScene);
        while (true)
        {
            player.Fight(() => player.Stage.a_vResultUI.Exists() || Scenes.Find<KQ_MessageCtrl>() != null);
            if (player.Stage.a_vResultUI.Exists())
                return;
            player.Picture($"intro_{player.TextOf("popup_Message_ctrl")}");
            player.WaitAndTap("next");
            player.Wait(0.3f);
        }
    }
}
