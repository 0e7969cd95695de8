using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the tutorials. Each starts when the hero has cleared a certain stage. Its texts are read with Enter, and then
/// it lets the player click only one highlighted spot ("tutorialHole") at a time.
/// </summary>
public sealed class TutorialScenarios : IDisposable
{
    private const string Town = KQ_Constant.m_strSceneTown;
    private const string Map = KQ_Constant.m_strSceneStage;

    // Stages that start a tutorial when they are cleared.
    private const int StageBeforeSmithy = 10200;
    private const int StageBeforeDailyDungeon = 10600;
    private const int StageBeforeRaid = 11200;
    private const int StageBeforeTrial = 20300;

    // What the tutorials with misleading names explain.
    private const KQ_TutorialTYPE Smithy = KQ_TutorialTYPE.Reinforce;
    private const KQ_TutorialTYPE DailyDungeon = KQ_TutorialTYPE.LordOfElemental;
    private const KQ_TutorialTYPE Trial = KQ_TutorialTYPE.Suppression;

    /// <summary>The game returns this if no tutorial can start now.</summary>
    private const KQ_TutorialTYPE NoTutorial = KQ_TutorialTYPE.Count;

    private Scenario scenario = new() { Meets = Meets.Tutorials };

    private static KQ_TutorialMGR Tutorials => KQ_TutorialMGR.a_inst;

    public void Dispose() => scenario.Dispose();

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(2)]
    public void Each_class_completes_the_first_three_tutorials_by_following_the_screen(byte heroClass)
    {
        const int SecondStage = 10200;
        const int ThirdStage = 10300;
        const int LevelUpGear = 2041;

        // Show everything that opens by itself for a new player. Most tests switch that off.
        scenario.Meets = Meets.Everything;
        var player = scenario.StartHero(slot: heroClass);
        var hero = player.Account.GetCharacterDB()!;
        float startTime = Time.UnscaledNow;
        WinAndReturnToTown(player);
        Assert.Equal(2, hero.a_iLevel);

        // The first tutorial leads into the second stage, which costs no adventure points this time.
        long oldPoints = player.Account.a_lAdventurePoint;
        Follow(player, KQ_TutorialTYPE.Adventure);
        Assert.Equal(SecondStage, KQ_ResMGR.a_inst.a_iCurrentStageID);
        Assert.Equal(oldPoints, player.Account.a_lAdventurePoint);
        WinAndReturnToTown(player);

        // The second one levels up the hero's cape. This counts for a mission.
        Follow(player, Smithy);
        var cape = hero.GetGearItem(KQ_EquipPart.cape)!;
        player.WaitFor(() => cape.a_lEXP > 0 || cape.a_iUpgrade > 1);
        player.WaitFor(() => player.Missions.GetMission(KQ_MissionType.loop, LevelUpGear)!.a_iProgressValue == 1);
        player.EnterStage(ThirdStage);
        WinAndReturnToTown(player);

        // The third one levels up a skill for free.
        long oldGold = player.Account.a_lGold;
        Follow(player, KQ_TutorialTYPE.Skill);
        player.WaitFor(() => hero.GetBySkillGroups(KQ_SkillGroup.Stun)[0].a_iSkillLevel![0] == 2);
        Assert.Equal(oldGold, player.Account.a_lGold);

        // Then the town shows the check-in and a challenge, and no further tutorial.
        player.GoTo(Town).WaitForText("Welcome week");
        Assert.True(player.Shows("Claim your reward!"));
        Assert.Null(Tutorials.a_vTutorialCTRL);

        // A player needs between one and ten minutes for all this.
        Assert.InRange(Time.UnscaledNow - startTime, 60, 600);
    }

    /// <summary>The key for attacks doesn't close the result window, but the answer key does.</summary>
    [Theory]
    [InlineData("Space", 0.7f, "Enter")]
    [InlineData("PadSouth", 0.7f, "PadSelect")]
    [InlineData("PadSouth", 6, "PadSelect")]
    public void Repeated_presses_after_the_first_victory_get_through_the_next_tutorial(
        string attackKey,
        float pressesPerSecond,
        string answerKey
    )
    {
        // Show everything that opens by itself for a new player. Most tests switch that off.
        scenario.Meets = Meets.Everything;
        var player = scenario.StartHero();
        Win(player);
        player.RequireReactionTime();
        var hand = new Hand(player, attackKey);

        // Go on attacking after the victory, and then leave the stage.
        hand.PressRepeatedly(pressesPerSecond, seconds: 8);
        new Hand(player, answerKey).Press();

        // Press the key for attacks until the tutorial is finished.
        for (int turn = 0; IsUnfinished(KQ_TutorialTYPE.Adventure); turn++)
        {
            if (turn == 30)
                player.Fail("The tutorial does not end.");
            hand.PressRepeatedly(pressesPerSecond, seconds: 2);
        }
    }

    [Fact]
    public void A_tutorial_cannot_be_left_and_starts_again_after_a_restart()
    {
        var player = scenario.StartHero(level: 2).RunTo(Town);
        ReadUntilSpotIsHighlighted(player);

        // Neither the shop's button nor its key works, and Escape explains why.
        Assert.False(player.CanTap("shop"));
        player.Press(Key.P);
        player.Back();
        player.WaitForText("You can't leave in the middle of the tutorial.");
        Assert.Equal(Town, Scenes.Current);

        // After a restart, the tutorial begins again with its first text.
        player = scenario.Restart(player);
        player.AcceptQuestionsUntil(() => Scenes.Current == Town);
        player.WaitForText("Welcome to Orvane");
    }

    [Fact]
    public void The_keyboard_shortcut_of_a_button_highlighted_by_a_tutorial_works()
    {
        var player = scenario.StartHero(level: 2).RunTo(Town);
        ReadUntilSpotIsHighlighted(player);

        // The tutorial highlights the button for the map, whose key is M.
        player.Press(Key.M);

        player.RunTo(Map);
    }

    [Fact]
    public void Switching_windows_during_the_first_fight_shows_no_tutorial_warning()
    {
        var player = scenario.StartHero();

        // Read the messages at the beginning of the fight.
        player.WaitFor(() => Scenes.Find<KQ_MessageCtrl>() != null, Player.FramesToAScene);
        while (Scenes.Find<KQ_MessageCtrl>() != null)
        {
            player.Press(Key.Enter);
            player.Wait(0.5f);
        }

        // The player minimises the game, clicks another window, and lets the computer sleep.
        LeaveAndReturn(isAway => player.Client.SetMinimised(isAway));
        LeaveAndReturn(isAway => player.Client.SetFocused(!isAway));
        LeaveAndReturn(isAway => player.Client.SetPaused(isAway));

        Assert.False(player.Stage.a_vResultUI.Exists());

        void LeaveAndReturn(Action<bool> setAway)
        {
            setAway(true);
            player.WaitLong(10);
            setAway(false);
            player.Step(10);
            Assert.True(player.Hides("text_key_cannot_cancel_tutorial"));
        }
    }

    /// <summary>A developer can raise a hero's level with a command to the service.</summary>
    [Fact]
    public void Raising_a_heros_level_during_the_intro_skips_the_tutorials_of_lower_levels()
    {
        var player = scenario.StartHero();
        player.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bTutorialSTAGE: true }, Player.FramesToAScene);

        // At first, no tutorial is finished. Then a developer raises the hero to level 15.
        Assert.All(Tutorials.a_vCanEXEC, Assert.True);
        ServiceCommands.Send(scenario.Service.DataFolder, scenario.Service.WebPort, "raise Aldric 15");

        player = scenario.Restart(player).ReturnToTown();

        // Only the tutorials of higher levels are left.
        var unfinished = player.Ask(() =>
            Enum.GetValues<KQ_TutorialTYPE>()
                .Where(tutorial => tutorial < KQ_TutorialTYPE.Count && IsUnfinished(tutorial))
        );
        Assert.Equal([Trial, KQ_TutorialTYPE.Battlefield, KQ_TutorialTYPE.Guild], unfinished);
    }

    [Fact]
    public void A_tutorial_with_a_missing_message_or_an_unreachable_target_still_ends()
    {
        const int SecondMessage = 141;
        var player = scenario.StartInTown(level: 30);
        KQ_MessageData.a_dicMessageDATA.Remove(SecondMessage);

        // Start only the second step of a tutorial, whose message is missing now.
        Tutorials.ResetTutorial(DailyDungeon, iINDEX: 1, iPAUSE: 1);

        // Click the spot that the tutorial highlights.
        player.WaitAndTap("tutorialHole");
        player.Wait(1);
        Assert.False(player.Town.EnableKeyINPUT());

        // The tutorial can't go on, so it gives up after a while.
        player.WaitLong(15);

        // The player can use the town again.
        Assert.False(player.Town.a_isMoveTutorial);
        Assert.True(player.Town.a_vUICamera!.Enabled);
    }

    /// <summary>A tutorial explains a feature of the game to heroes who have cleared a certain stage.</summary>
    [Fact]
    public void Tutorials_that_lead_into_a_stage_wait_until_the_bag_has_room()
    {
        var hero = scenario.StartInTown(level: 30).Account.GetCharacterDB()!;

        // The hero has not finished any tutorial yet.
        Array.Fill(Tutorials.a_vCanEXEC, true);
        Assert.True(Tutorials.CanEXEC(hero, KQ_TutorialTYPE.Raid));

        // Fill the bag. A raid could bring an item, for which there is no room now.
        while (!hero.IsFullInventory())
            hero.a_vITEMs.Add(hero.a_vITEMs[0]);

        Assert.False(Tutorials.CanEXEC(hero, KQ_TutorialTYPE.Raid));

        // These tutorials give no gear.
        Assert.True(Tutorials.CanEXEC(hero, DailyDungeon));
        Assert.True(Tutorials.CanEXEC(hero, KQ_TutorialTYPE.Guild));
    }

    /// <summary>A tutorial explains a feature of the game to heroes who have cleared a certain stage.</summary>
    [Fact]
    public void Players_who_have_been_to_the_battlefield_need_no_tutorial_for_it()
    {
        var hero = scenario.StartInTown(level: 30).Account.GetCharacterDB()!;

        // The hero has not finished any tutorial yet.
        Array.Fill(Tutorials.a_vCanEXEC, true);
        Assert.True(Tutorials.CanEXEC(hero, KQ_TutorialTYPE.Battlefield));

        // The player has lost a fight there.
        hero.GetStageDB(StageIds.Battlefield)!.a_eResult = KQ_StageResult.Failed;

        Assert.False(Tutorials.CanEXEC(hero, KQ_TutorialTYPE.Battlefield));
    }

    /// <summary>A tutorial explains a feature of the game to heroes who have cleared a certain stage.</summary>
    [Fact]
    public void The_smithy_tutorial_needs_a_cape_that_can_be_levelled_up()
    {
        var hero = scenario.StartInTown(level: 30).Account.GetCharacterDB()!;

        // The hero has not finished any tutorial yet.
        Array.Fill(Tutorials.a_vCanEXEC, true);
        Assert.True(Tutorials.CanEXEC(hero, Smithy));

        // The cape already has the highest level.
        var cape = hero.GetGearItem(KQ_EquipPart.cape)!;
        cape.a_iUpgrade = cape.a_iMaxUpgrade;

        Assert.False(Tutorials.CanEXEC(hero, Smithy));
    }

    /// <summary>The hero has cleared a stage after which a tutorial waits in town.</summary>
    [Fact]
    public void The_map_mentions_a_tutorial_in_town_once_and_does_not_block_the_stage()
    {
        const int NextStage = 10700;
        const string Hint = "Something new has opened in town!";
        var player = StartTutorialAfter(StageBeforeDailyDungeon);
        player.GoTo(Map).WaitForText(Hint);

        // The player can still open the next stage, and play it.
        var map = (KQ_StageUI)KQ_UIBase.a_vCurrentUI!;
        map.OnSTAGE(NextStage, true);
        player.Picture("called_to_town", afterSeconds: 0.6f);
        player.Press(Key.Enter);
        player.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true }, Player.FramesToAScene);

        // The tutorial still starts in town. The map doesn't mention it again.
        player.Win().LeaveStage().GoTo(Town);
        player.WaitFor(() => Tutorials.a_vTutorialCTRL != null);
        player.GoTo(Map).Wait(1);
        Assert.True(player.Hides("text_key_tutorial_town"));
    }

    /// <summary>A tutorial explains a feature of the game to heroes who have cleared a certain stage.</summary>
    [Fact]
    public void A_town_tutorial_is_still_available_after_later_stages_are_cleared()
    {
        const int LaterStage = 11000;
        Assert.True(LaterStage > StageBeforeDailyDungeon);

        // The hero has cleared more than the stage that this tutorial requires, but has not seen the tutorial yet.
        StartTutorialAfter(LaterStage);

        Assert.Equal(DailyDungeon, Tutorials.FindAvailableTutorial());
    }

    /// <summary>Some modes, such as the trials, have opening hours.</summary>
    [Fact]
    public void A_tutorial_waits_until_its_mode_opens()
    {
        using var world = new Scenario(setup: new() { Timetable = true });
        world.AdvanceTo(13);
        var player = world.StartInTown(level: 30);

        // At 13:00, the trials are closed, so their tutorial can't start. It is the only unfinished one.
        Tutorials.a_vCanEXEC[(int)Trial] = true;
        Assert.Equal(NoTutorial, Tutorials.FindAvailableTutorial());

        // The trials open at 14:00.
        world.AdvanceTo(14, 1);

        player.WaitFor(() => Tutorials.FindAvailableTutorial() == Trial, frames: 1200);
    }

    /// <summary>A tutorial explains a feature of the game to heroes who have cleared a certain stage.</summary>
    [Fact]
    public void Guild_members_need_no_guild_tutorial()
    {
        scenario.StartInTown(level: 30, prepare: (hero, _) => hero.JoinGuild("Dawn"));

        // The hero has not finished the guild tutorial, but is already in a guild.
        Tutorials.a_vCanEXEC[(int)KQ_TutorialTYPE.Guild] = true;

        Assert.Equal(NoTutorial, Tutorials.FindAvailableTutorial());
    }

    /// <summary>A tutorial explains a feature of the game to heroes who have cleared a certain stage.</summary>
    [Fact]
    public void The_smithy_tutorial_works_with_an_empty_bag_and_returns_to_it()
    {
        // The hero has only the items that are equipped.
        var player = StartTutorialAfter(StageBeforeSmithy, (hero, ledger) =>
        {
            var spareItems = hero
                .Record.a_vITEMs.OfType<KQ_GearItem>()
                .Where(item => item.IsEquipped(hero.Record) == KQ_EquipType.none)
                .ToList();
            spareItems.ForEach(item => ledger.RemoveItem(hero, item));
        });

        // Read the texts, and click what the tutorial highlights.
        Follow(player, Smithy);

        // The tutorial has levelled up an item. Enter closes the result, and the bag is open again.
        player.WaitFor(() => player.Shows("Levelled up") && player.CanTap("done"));
        player.Press(Key.Enter);
        player.WaitFor(() => player.Inventory.IsEquipMode && player.CanTap("weaponTab"));
        player.Picture("after_the_lesson");
    }

    /// <summary>A tutorial explains a feature of the game to heroes who have cleared a certain stage.</summary>
    [Fact]
    public void The_smithy_tutorial_removes_its_practice_material_if_levelling_up_fails()
    {
        var player = StartTutorialAfter(StageBeforeSmithy);

        // The service refuses to level up the item, but the player follows the tutorial to its end.
        scenario.Faults.Fail(KQ_API.kq_item_grow, Fault.Refused, times: 99);
        for (int press = 0; press < 40 && IsUnfinished(Smithy); press++)
        {
            player.Press(Key.Enter);
            player.Wait(0.6f);
        }

        Assert.False(IsUnfinished(Smithy));
        player.WaitForText("Can't connect to the server");
        player.Back();

        // The tutorial had selected a material for practice. Now no material is selected.
        player.WaitFor(() => player.Inventory.GrowPanel!.a_vGrowItemList.Count == 0);
        player.WaitAndTap("leave");
        player.WaitFor(() => player.Inventory.IsEquipMode);
    }

    [Fact]
    public void The_daily_dungeon_tutorial_leads_into_a_free_run()
    {
        // The hero has just cleared the stage after which this tutorial starts, and has finished all others.
        var player = StartTutorialAfter(StageBeforeDailyDungeon, Owing(DailyDungeon));
        long oldOdin = player.AmountOf(KQ_ResourceType.odin);
        long oldKeys = player.AmountOf(KQ_ResourceType.daily_key);

        // Read the texts, and click what the tutorial highlights.
        Follow(player, DailyDungeon);

        player.WaitFor(
            () => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_eStageType: KQ_StageType.daily },
            Player.FramesToAScene
        );

        // The run has cost neither odin nor a key.
        Assert.Equal(oldOdin, player.AmountOf(KQ_ResourceType.odin));
        Assert.Equal(oldKeys, player.AmountOf(KQ_ResourceType.daily_key));
    }

    [Fact]
    public void The_raid_tutorial_fills_both_companion_seats_and_is_not_repeated()
    {
        // The hero has just cleared the stage after which this tutorial starts, and has finished all others.
        var player = StartTutorialAfter(StageBeforeRaid, Owing(KQ_TutorialTYPE.Raid));

        // Read the texts, and click what the tutorial highlights.
        Follow(player, KQ_TutorialTYPE.Raid);

        // Two companions are ready for the raid.
        Assert.Equal(2, Scenes.Find<KQ_RaidPrepareCtrl>()!.a_vAlongFriends.Count(companion => companion != null));
        AssertFinishedAfterRestart(player, KQ_TutorialTYPE.Raid);
    }

    [Fact]
    public void The_trial_tutorial_leads_through_the_menu_and_is_not_repeated()
    {
        // Start again with a timetable, in which the trials are open at 14:01.
        scenario.Dispose();
        scenario = new(setup: new() { Timetable = true }) { Meets = Meets.Tutorials };
        scenario.AdvanceTo(14, 1);

        // The hero has finished all other tutorials. The trials have opening hours, so their tutorial only starts in
        // town, and not on the first visit.
        var player = StartHeroAfter(StageBeforeTrial, Owing(Trial));
        player.SettleInTown().GoTo(Map).GoTo(Town);
        player.WaitFor(() => Tutorials.a_vTutorialCTRL != null, Player.FramesToAScene);

        // Read the texts, and click what the tutorial highlights.
        Follow(player, Trial);

        AssertFinishedAfterRestart(player, Trial);
    }

    /// <summary>Prepares a hero who has finished every tutorial except this one.</summary>
    internal static Action<Hero, Ledger> Owing(KQ_TutorialTYPE unfinishedTutorial) =>
        (hero, _) =>
        {
            for (var tutorial = KQ_TutorialTYPE.Adventure; tutorial < KQ_TutorialTYPE.Count; tutorial++)
            {
                if (tutorial != unfinishedTutorial)
                    TutorialProgress.MarkFinished(hero, tutorial);
            }
        };

    /// <summary>
    /// Reads the texts, clicks the highlighted spot, and confirms every other popup, until the tutorial is over.
    /// </summary>
    internal static void Follow(Player player, KQ_TutorialTYPE tutorial)
    {
        for (int turn = 0; IsUnfinished(tutorial); turn++)
        {
            if (turn == 200)
                player.Fail($"The tutorial {tutorial} does not end.");
            player.WaitFor(
                () => !player.Account.m_bAPIProcess && !KQ_ResMGR.a_inst.a_bIsSwitching,
                Player.FramesToAScene
            );
            player.Wait(0.6f);
            bool hasPopup = KQ_UIBase.a_vCurrentUI.OrNull()?.a_bShowsPopup == true;
            if (player.CanTap("tutorialHole"))
            {
                // Wait as a slow player would, because the town's buttons must not fold away meanwhile.
                if (tutorial == KQ_TutorialTYPE.Guild)
                    player.WaitLong(6);
                var spot = Tutorials.a_vTutorialCTRL!.a_vSpot!;
                player.Picture(spot.Owner.Name);
                AssertSpotIsHighlighted(player, spot);
                AssertSpotIsFree(player, spot);
                player.Tap("tutorialHole");
            }
            else if (player.CanTap("next") || (Tutorials.a_vTutorialCTRL == null && hasPopup))
            {
                player.Press(Key.Enter);
            }
        }
    }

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
        string? price = spot.Owner.Name switch
        {
            "startSpot" => "cost",
            "raiseSpot" => "raiseGold/amount",
            "dailyStartSpot" => "keyCost/key",
            _ => null,
        };
        if (price == null)
            return;

        Assert.Equal("0", player.TextOf(price));
        Assert.True(player.Widget(price).FindAbove<Button>()!.Usable);
    }

    private void AssertFinishedAfterRestart(Player player, KQ_TutorialTYPE tutorial)
    {
        player = scenario.Restart(player.Idle());
        player.AcceptQuestionsUntil(() => Scenes.Current == Town);
        Assert.False(IsUnfinished(tutorial));
    }

    /// <summary>Starts with a hero who has cleared this stage, and waits for the tutorial that begins then.</summary>
    private Player StartTutorialAfter(int stageId, Action<Hero, Ledger>? prepare = null)
    {
        var player = StartHeroAfter(stageId, prepare);
        player.WaitFor(() => Tutorials.a_vTutorialCTRL != null, Player.FramesToAScene);
        return player;
    }

    private Player StartHeroAfter(int stageId, Action<Hero, Ledger>? prepare)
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

    private static void WinAndReturnToTown(Player player)
    {
        Win(player);
        player.LeaveStage().GoTo(Town);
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
