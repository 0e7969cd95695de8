using static Orvane.Game.KQ_TutorialTYPE;

namespace Orvane.Scenarios;

public sealed class TutorialScenarios : IDisposable
{
    private const string Town = KQ_Constant.m_strSceneTown,
        Map = "ui_scene_stage";
    private const string Call = "Something new has opened in town!";

    private Scenario scenario = new() { Meets = Meets.Tutorials };

    private static KQ_TutorialMGR Tutorials => KQ_TutorialMGR.a_inst;

    public void Dispose() => scenario.Dispose();

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(2)]
    public void Following_the_screen_completes_the_first_three_tutorials(byte slot)
    {
        scenario.Meets = Meets.Everything;
        var player = scenario.StartHero(slot: slot);
        var hero = player.Account.GetCharacterDB()!;
        float began = Time.UnscaledNow;
        Play(player);
        Assert.Equal(2, hero.a_iLevel);

        long points = player.Account.a_lAdventurePoint;
        Follow(player, Adventure);
        Assert.Equal((10200, points), (KQ_ResMGR.a_inst.a_iCurrentStageID, player.Account.a_lAdventurePoint));
        Play(player);

        Follow(player, Reinforce);
        player.WaitFor(() =>
            hero.GetGearItem(KQ_EquipPart.cape)!.a_lEXP > 0 || hero.GetGearItem(KQ_EquipPart.cape)!.a_iUpgrade > 1
        );
        player.WaitFor(() => player.Missions.GetMission(KQ_MissionType.loop, 2041)!.a_iProgressValue == 1);
        player.EnterStage(10300);
        Play(player);

        long gold = player.Account.a_lGold;
        Follow(player, Skill);
        player.WaitFor(() => hero.GetBySkillGroups(KQ_SkillGroup.Stun)[0].a_iSkillLevel![0] == 2);
        Assert.Equal(gold, player.Account.a_lGold);

        player.GoTo(Town).WaitForText("Welcome week");
        Assert.True(player.Shows("Claim your reward!"));
        Assert.Null(Tutorials.a_vTutorialCTRL);
        Assert.InRange(Time.UnscaledNow - began, 60, 600);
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
        scenario.Meets = Meets.Everything;
        var player = scenario.StartHero();
        Win(player);
        player.RequireReactionTime();
        var hand = new Hand(player, attackKey);

        // Go on attacking after the victory, and then leave the stage.
        hand.PressRepeatedly(pressesPerSecond, seconds: 8);
        new Hand(player, answerKey).Press();

        for (int turn = 0; Tutorials.a_vCanEXEC[(int)Adventure]; turn++)
        {
            if (turn == 30)
                player.Fail("The lesson does not end.");
            hand.PressRepeatedly(pressesPerSecond, seconds: 2);
        }
    }

    [Fact]
    public void A_tutorial_cannot_be_left_and_starts_again_after_a_restart()
    {
        var player = scenario.StartHero(level: 2);
        ReadUpToTheSpot(player.RunTo(Town));
        Assert.False(player.CanTap("shop"));
        player.Press(Key.P);
        player.Back();
        player.WaitForText("You can't leave in the middle of the tutorial.");
        Assert.Equal(Town, Scenes.Current);

        player = scenario.Restart(player);
        player.AcceptQuestionsUntil(() => Scenes.Current == Town);
        player.WaitForText("Welcome to Orvane");
    }

    [Fact]
    public void The_keyboard_shortcut_of_a_button_highlighted_by_a_tutorial_works()
    {
        var player = scenario.StartHero(level: 2);
        ReadUpToTheSpot(player.RunTo(Town));
        player.Press(Key.M);
        player.WaitFor(() => Scenes.Current == "ui_scene_stage", Player.FramesToAScene);
    }

    [Fact]
    public void Switching_windows_during_the_first_fight_shows_no_tutorial_warning()
    {
        var player = scenario.StartHero();
        player.WaitFor(() => Scenes.Find<KQ_MessageCtrl>() != null, Player.FramesToAScene);
        for (; Scenes.Find<KQ_MessageCtrl>() != null; player.Wait(0.5f))
            player.Press(Key.Enter);
        var client = player.Client;
        foreach (
            var leave in new Action<bool>[] { client.SetMinimised, away => client.SetFocused(!away), client.SetPaused }
        )
        {
            leave(true);
            player.Wait(10);
            leave(false);
            player.Step(10);
            Assert.True(player.Hides("text_key_cannot_cancel_tutorial"));
        }

        Assert.False(player.Stage.a_vResultUI.Exists());
    }

    [Fact]
    public void Raising_a_heros_level_during_the_intro_skips_the_tutorials_of_lower_levels()
    {
        var player = scenario.StartHero();
        player.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bTutorialSTAGE: true }, Player.FramesToAScene);
        Assert.All(Tutorials.a_vCanEXEC, Assert.True);
        Orvane.Service.ServiceCommands.Send(scenario.Service.DataFolder, scenario.Service.WebPort, "raise Aldric 15");

        player = scenario.Restart(player).ReturnToTown();

        Assert.Equal(
            [Suppression, KQ_TutorialTYPE.Battlefield, KQ_TutorialTYPE.Guild],
            Enum.GetValues<KQ_TutorialTYPE>().Where(lesson => Tutorials.a_vCanEXEC.ElementAtOrDefault((int)lesson))
        );
    }

    [Fact]
    public void A_tutorial_with_a_missing_message_or_an_unreachable_target_still_ends()
    {
        var player = scenario.StartInTown(level: 30);
        KQ_MessageData.a_dicMessageDATA.Remove(141);
        KQ_TutorialMGR.a_inst.ResetTutorial(LordOfElemental, 1, 1);
        player.WaitAndTap("tutorialHole");
        player.Wait(1);
        Assert.False(player.Town.EnableKeyINPUT());

        player.Wait(15);

        Assert.True(player.Town is { a_isMoveTutorial: false, a_vUICamera.Enabled: true });
    }

    [Fact]
    public void A_tutorial_starts_only_if_the_hero_can_do_what_it_asks()
    {
        var hero = scenario.StartInTown(level: 30).Account.GetCharacterDB()!;
        Array.Fill(Tutorials.a_vCanEXEC, true);
        Assert.True(Tutorials.CanEXEC(hero, Raid) && Tutorials.CanEXEC(hero, Reinforce));

        while (!hero.IsFullInventory())
            hero.a_vITEMs.Add(hero.a_vITEMs[0]);
        Assert.False(Tutorials.CanEXEC(hero, Raid));

        // These tutorials give no gear.
        Assert.True(Tutorials.CanEXEC(hero, LordOfElemental) && Tutorials.CanEXEC(hero, KQ_TutorialTYPE.Guild));

        // A player who has already been to the battlefield needs no tutorial for it.
        Assert.True(Tutorials.CanEXEC(hero, KQ_TutorialTYPE.Battlefield));
        var stages = KQ_GlobalChartMGR.a_inst.GetRows<KQ_StageData>(KQ_ChartType.Stage);
        hero.GetStageDB(stages.First(row => row.a_eType == KQ_StageType.battlefield).a_iID)!.a_eResult =
            KQ_StageResult.Failed;
        Assert.False(Tutorials.CanEXEC(hero, KQ_TutorialTYPE.Battlefield));

        var cape = hero.GetGearItem(KQ_EquipPart.cape)!;
        cape.a_iUpgrade = cape.a_iMaxUpgrade;
        Assert.False(Tutorials.CanEXEC(hero, Reinforce));
    }

    [Fact]
    public void The_map_mentions_a_tutorial_in_town_once_and_does_not_block_the_stage()
    {
        var player = StartBefore(10600);
        player.GoTo(Map).WaitForText(Call);
        var map = (KQ_StageUI)KQ_UIBase.a_vCurrentUI!;
        map.OnSTAGE(10700, true);
        player.Picture("called_to_town", 0.6f);
        player.Press(Key.Enter);
        player.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true }, Player.FramesToAScene);

        player.Win().LeaveStage().GoTo(Town);
        player.WaitFor(() => Tutorials.a_vTutorialCTRL != null);
        player.GoTo(Map).Wait(1);
        Assert.False(player.Shows(Call));
    }

    [Fact]
    public void A_town_tutorial_is_still_available_after_later_stages_are_cleared()
    {
        StartBefore(11000);
        Assert.Equal(LordOfElemental, Tutorials.FindAvailableTutorial());
    }

    [Fact]
    public void A_tutorial_waits_until_its_mode_opens_and_guild_members_skip_the_guild_tutorial()
    {
        using var world = new Scenario(setup: new() { Timetable = true });
        world.AdvanceTo(13);
        var player = world.StartInTown(level: 30, prepare: (hero, _) =>
            Orvane.Service.Guilds.JoinOrCreate(hero.Service, hero.Account, "Dawn")
        );
        (Tutorials.a_vCanEXEC[(int)Suppression], Tutorials.a_vCanEXEC[(int)KQ_TutorialTYPE.Guild]) = (true, true);
        Assert.Equal(Count, Tutorials.FindAvailableTutorial());

        world.AdvanceTo(14, 1);
        player.WaitFor(() => Tutorials.FindAvailableTutorial() == Suppression, 1200);
    }

    [Fact]
    public void The_smithy_tutorial_works_with_an_empty_bag_and_returns_to_it()
    {
        var player = StartBefore(10200, (hero, ledger) =>
        {
            var spare = hero
                .Record.a_vITEMs.OfType<KQ_GearItem>()
                .Where(item => item.IsEquipped(hero.Record) == KQ_EquipType.none);
            Array.ForEach(spare.ToArray(), item => ledger.RemoveItem(hero, item));
        });

        Follow(player, Reinforce);

        player.WaitFor(() => player.Shows("Levelled up") && player.CanTap("done"));
        player.Press(Key.Enter);
        player.WaitFor(() => player.Inventory.IsEquipMode && player.CanTap("weaponTab"));
        player.Picture("after_the_lesson");
    }

    [Fact]
    public void The_smithy_tutorial_removes_its_practice_material_if_levelling_up_fails()
    {
        var player = StartBefore(10200);
        scenario.Faults.Fail(Orvane.Wire.KQ_API.kq_item_grow, Orvane.Service.Fault.Refused, 99);
        for (int press = 0; press < 40 && Tutorials.a_vCanEXEC[(int)Reinforce]; press++)
        {
            player.Press(Key.Enter);
            player.Wait(0.6f);
        }

        Assert.False(Tutorials.a_vCanEXEC[(int)Reinforce]);
        player.WaitForText("Can't connect to the server");
        player.Back();
        player.WaitFor(() => player.Inventory.GrowPanel!.a_vGrowItemList.Count == 0);
        player.WaitAndTap("leave");
        player.WaitFor(() => player.Inventory.IsEquipMode);
    }

    /// <summary>Starts in town, where the tutorial begins that this stage unlocks.</summary>
    /// <param name="isAtOnce">
    /// True if the mode has no opening hours. Players learn of modes with opening hours only in town.
    /// </param>
    private Player StartBefore(
        int trigger,
        Action<Orvane.Service.Hero, Orvane.Service.Ledger>? prepare = null,
        bool isAtOnce = true
    )
    {
        int level = scenario.InService(_ => Orvane.Service.StageRun.FindStageData(trigger)!.a_iCoreLevel) + 1;
        var player = scenario.StartHero(level: level, prepare: prepare);
        if (!isAtOnce)
            player.SettleInTown().GoTo(Map).GoTo(Town);
        player.WaitFor(() => Tutorials.a_vTutorialCTRL != null, Player.FramesToAScene);
        return player;
    }

    private static void ReadUpToTheSpot(Player player)
    {
        while (!player.CanTap("tutorialHole"))
        {
            player.WaitFor(() => player.CanTap("next") || player.CanTap("tutorialHole"), Player.FramesToAScene);
            if (player.CanTap("next"))
                player.Tap("next");
            player.Wait(0.5f);
        }
    }

    [Theory]
    [InlineData(LordOfElemental, 10600)]
    [InlineData(Raid, 11200)]
    [InlineData(Suppression, 20300)]
    public void The_dungeon_tutorials_lead_through_the_dungeon_menus(KQ_TutorialTYPE lesson, int trigger)
    {
        if (lesson == Suppression)
        {
            scenario.Dispose();
            scenario = new(setup: new() { Timetable = true }) { Meets = Meets.Tutorials };
            scenario.AdvanceTo(14, 1);
        }

        var player = StartBefore(trigger, Owing(lesson), isAtOnce: lesson != Suppression);
        long odin = player.Account.a_lOdin;

        Follow(player, lesson);

        if (lesson == LordOfElemental)
        {
            player.WaitFor(
                () => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_eStageType: KQ_StageType.daily },
                Player.FramesToAScene
            );
            Assert.Equal((1, odin), (player.Account.GetResources(KQ_ResourceType.daily_key), player.Account.a_lOdin));
        }
        else
        {
            Assert.Equal(
                lesson == Raid ? 2 : 0,
                Scenes.Find<KQ_RaidPrepareCtrl>()?.a_vAlongFriends.Count(one => one != null) ?? 0
            );
            player = scenario.Restart(player.Idle());
            player.AcceptQuestionsUntil(() => Scenes.Current == Town);
            Assert.False(Tutorials.a_vCanEXEC[(int)lesson]);
        }
    }

    /// <summary>Prepares a hero who has finished every tutorial except this one.</summary>
    internal static Action<Orvane.Service.Hero, Orvane.Service.Ledger> Owing(KQ_TutorialTYPE lesson) =>
        (hero, _) =>
        {
            for (var other = Adventure; other < Count; other++)
            {
                if (other != lesson)
                    Orvane.Service.TutorialProgress.MarkFinished(hero, other);
            }
        };

    /// <summary>
    /// Reads the texts, clicks the highlighted spot, and confirms every other popup, until the tutorial is over.
    /// </summary>
    internal static void Follow(Player player, KQ_TutorialTYPE lesson)
    {
        for (int turn = 0; Tutorials.a_vCanEXEC[(int)lesson]; turn++)
        {
            if (turn == 200)
                player.Fail($"The lesson {lesson} does not end.");
            player.WaitFor(
                () => !player.Account.m_bAPIProcess && !KQ_ResMGR.a_inst.a_bIsSwitching,
                Player.FramesToAScene
            );
            player.Wait(0.6f);
            if (player.CanTap("tutorialHole"))
            {
                // Wait as a slow player would, because the town's buttons must not fold away meanwhile.
                player.Wait(lesson == KQ_TutorialTYPE.Guild ? 6 : 0);
                var spot = Tutorials.a_vTutorialCTRL!.a_vSpot!;
                player.Picture(spot.Owner.Name);
                Assert.True(
                    spot.Locate() is { } place
                        && player.Widget("tutorialHole").Get<Widget>()!.ScreenBounds.Contains(place.Centre),
                    $"{spot.Owner.Name} points at nothing."
                );
                string? price = spot.Owner.Name switch
                {
                    "startSpot" => "cost",
                    "raiseSpot" => "raiseGold/amount",
                    "dailyStartSpot" => "keyCost/key",
                    _ => null,
                };
                Assert.True(
                    price == null || player.TextOf(price) == "0" && player.Widget(price).FindAbove<Button>()!.Usable,
                    $"The teacher pays, and {price} still asks for something."
                );
                player.Tap("tutorialHole");
            }
            else if (
                player.CanTap("next")
                || (Tutorials.a_vTutorialCTRL == null && KQ_UIBase.a_vCurrentUI.OrNull()?.a_bShowsPopup == true)
            )
            {
                player.Press(Key.Enter);
            }
        }
    }

    private static void Play(Player player)
    {
        Win(player);
        player.LeaveStage().GoTo(Town);
    }

    private static void Win(Player player)
    {
        player.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true }, Player.FramesToAScene);
        while (
            !player
                .Fight(() => player.Stage.a_vResultUI.Exists() || Scenes.Find<KQ_MessageCtrl>() != null)
                .Stage.a_vResultUI.Exists()
        )
        {
            player.Picture($"intro_{player.TextOf("popup_Message_ctrl")}");
            player.WaitAndTap("next");
            player.Wait(0.3f);
        }
    }
}
