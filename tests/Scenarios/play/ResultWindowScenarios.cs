using System.Reflection;
using Orvane.Service;
using static Orvane.Game.KQ_ResultCtrl;
using static Orvane.Game.KQ_StageType;
using static Orvane.Wire.KQ_API;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the result window and its calls: a run is paid once, exactly as the window showed, or not at all. The game can
/// repeat a stage again and again. Then the window reports each run by itself, and closes after three seconds. The
/// hints in the window are random.
/// </summary>
public sealed class ResultWindowScenarios : IDisposable
{
    private const int StageId = 10300;
    private const int NextStageId = 10400;
    private const int NoStage = 0;
    private const string Map = KQ_Constant.m_strSceneStage;
    private const string Town = KQ_Constant.m_strSceneTown;

    /// <summary>Gold that monsters have dropped in each fight of these tests.</summary>
    private const int FoundGold = 300;

    // Ratings of gear that is too weak for the stage, or good enough.
    private const int WeakGear = 1;
    private const int GoodGear = 3;

    // The modes whose names in the game's tables are misleading.
    private const KQ_StageType Adventure = mission;
    private const KQ_StageType Trial = subjugate;
    private const KQ_StageType Tower = kaya;
    private const KQ_StageType LiveRaid = realtimeraid;

    /// <summary>A little more than the time that must pass before a press on a new window counts.</summary>
    private const float SecondsToReact = 0.4f;

    private static readonly KQ_API[] CallsOfARun =
    [
        kq_stage_start,
        kq_character_revival,
        kq_stage_result_item,
        kq_stage_result,
    ];

    private readonly Scenario scenario = new();
    private readonly Wealth wealthAtStart;
    private Player player;

    public ResultWindowScenarios()
    {
        player = scenario.StartHero(KQ_ResMGR.CharacterScene, level: 3);
        wealthAtStart = SavedWealth;
    }

    /// <summary>True while the game repeats the stage automatically.</summary>
    private static bool RepeatsStage
    {
        get => KQ_GameMGR.a_bConsecutivelyFlag;
        set => KQ_GameMGR.a_bConsecutivelyFlag = value;
    }

    private KQ_CharacterDB Hero => player.HeroRecord;

    private KQ_StageData StageRow => Hero.GetStageDB(StageId)!.a_vStageData!;

    private KQ_ResultCtrl ResultWindow => player.Stage.a_vResultUI!;

    /// <summary>What the service has saved about the player.</summary>
    private Wealth SavedWealth =>
        scenario.InService(service =>
        {
            long account = Account.FindByNickname(service.Db, "Aldric")!.Serial;
            var hero = Service.Hero.FindCurrent(service, account)!;
            var ledger = new Ledger(service, account, reason: "");
            var record = hero.Record.GetStageDB(StageId)!;
            return new Wealth(
                Gold: ledger.AmountOf(KQ_ResourceType.gold),
                Experience: hero.Experience,
                Items: hero.Record.a_vITEMs.Count,
                AdventurePoints: ledger.AmountOf(KQ_ResourceType.adv_point),
                Odin: ledger.AmountOf(KQ_ResourceType.odin),
                Victories: record.a_iSucceeded.Sum(),
                Defeats: record.a_iFailed
            );
        });

    public void Dispose() => scenario.Dispose();

    [Theory]
    [InlineData("next", Map, NextStageId)]
    [InlineData("retry", Map, StageId)]
    [InlineData("lobby", Town, NoStage)]
    public void Each_button_of_the_result_window_leads_to_its_screen_and_saves_the_shown_rewards(
        string button,
        string expectedScene,
        int expectedStage
    )
    {
        EnterStage();
        var shownWealth = Win();
        player.Picture("won", afterSeconds: 2);
        player.Tap($"result_window/{button}");

        // The player also clicks the button for the previous stage. The window is already closing, so nothing happens.
        ResultWindow.DoPrev(vLoader: null);

        player.WaitForScene(expectedScene);
        Assert.Equal(expectedStage, KQ_ResMGR.a_inst.a_iCurrentStageID);
        Assert.Equal(shownWealth, SavedWealth);
        player.AssertSameDataAsService();
        AssertRestartedGameHas(shownWealth);
    }

    [Fact]
    public void Only_guild_members_see_how_much_guild_honour_a_victory_brings()
    {
        EnterStage();
        Win();

        // Without a guild, the window has no line "Guild honour".
        Assert.True(player.IsTextAbsent("text_key_ui_result_merit"));

        // The player joins a guild, and sees the window of a victory again.
        player.Account.a_vGuild = new();
        OpenResultWindow(hasWon: true);

        player.WaitForText("Guild honour");
    }

    [Fact]
    public void The_shop_button_of_a_hint_about_potions_saves_the_victory_and_leads_to_potions_in_the_shop()
    {
        // Only a game that knows what the shop sells shows hints that lead there.
        player.Run(player.Account.LoadShopDataFromAPI(vWaitUI: null));
        EnterStage();
        var shownWealth = Win();

        for (int hint = 0; hint < 200 && !IsHintAboutPotions(); hint++)
            ResultWindow.ShowGuideCtrl(bPause: false);
        Assert.True(IsHintAboutPotions());
        player.Picture("hint");

        // The button beside the hint asks whether to leave for the shop.
        player.Tap("hintShop");
        player.WaitAndTap(Localization.Get("text_key_ui_ok"));

        const int PackOfPotions = 3004;
        Assert.NotNull(player.WaitForShop().ShopCard(PackOfPotions));
        Assert.Equal(shownWealth, SavedWealth);

        // When the player returns to the map, it will show the same stage.
        Assert.Equal(StageId, KQ_ResMGR.a_inst.a_iCurrentStageID);

        bool IsHintAboutPotions() => player.Find("hintShop") != null && player.Shows("Potions");
    }

    /// <summary>To go to the shop, the player would have to leave the unfinished run.</summary>
    [Fact]
    public void Hints_in_the_pause_window_do_not_lead_to_the_shop()
    {
        player.Run(player.Account.LoadShopDataFromAPI(vWaitUI: null));
        EnterStage();
        player.PauseStage();

        for (int hint = 0; hint < 40; hint++)
        {
            ResultWindow.ShowGuideCtrl(bPause: true);
            Assert.Null(player.Find("hintShop"));
        }
    }

    /// <summary>The intro is the first stage, and its tutorial shows players how to fight.</summary>
    [Fact]
    public void The_intro_has_to_be_played_by_hand_to_its_end_but_revives_a_dead_hero_for_free()
    {
        player = scenario.StartHero(nickname: "newcomer").WaitForMovementTutorial();
        player.Stage.CloseMsgCTRL();
        player.WaitForFight();

        // There is no button for automatic play.
        Assert.Null(player.Find("autoOff"));

        // The pause button does not offer to leave. A message says that the tutorial can't be cancelled.
        player.Tap("pause");
        player.WaitForMessageBox("text_key_cannot_cancel_tutorial");
        player.PressEscape();

        // A dead hero can't give up either. In other stages, Escape would do that.
        Die();
        player.Picture("intro_fallen", afterSeconds: 1);
        player.PressEscape();
        player.WaitForMessageBox("text_key_cannot_cancel_tutorial");
        player.PressEscape();

        // Instead, the hero revives for free, and the fight goes on.
        player.TapButton("text_key_ui_result_revive_free");
        player.WaitFor(() => !player.HasResultWindow);
    }

    [Fact]
    public void Enter_leaves_the_intro_with_all_rewards()
    {
        StartIntroWithoutEnemies();
        var intro = player.Stage.a_vStageDB!.a_vStageData!;
        int oldItemCount = Hero.a_vITEMs.Count;
        Hero.AddDropITEM(intro.a_vDropGroup, btRun: 0);
        OpenResultWindow(hasWon: true);
        player.Picture("intro", afterSeconds: 2);
        Assert.True(player.Shows("Perfect clear"));

        // In other stages, Enter leads to the next one. Here, the window has only one button.
        Assert.Null(player.Find("result_window/retry"));
        Assert.Null(player.Find("result_window/next"));

        player.Press(Key.Enter);
        player.WaitUntilOutOfStage();

        // Such a quick victory is perfect. That doubles gold and experience, and brings three stars.
        AssertRestartedGameHas(gold: 2 * intro.a_lGold, experience: 2 * intro.a_lEXP, items: oldItemCount + 1);
        Assert.Equal(3, Hero.GetStageDB(intro.a_iID)!.a_iStarCnt);
    }

    [Theory]
    [InlineData(Fault.Refused)]
    [InlineData(Fault.Lost)]
    public void Requests_that_fail_twice_during_a_run_cost_the_player_nothing(Fault fault)
    {
        foreach (var request in CallsOfARun)
            scenario.Faults.Fail(request, fault, times: 2);
        EnterStage();

        Die();
        player.Tap("result_window/revive");

        // After the second failure, the game asks whether to retry. The player thinks about it for 15 seconds. That is
        // longer than the time to revive the hero, which must stop meanwhile.
        player.WaitForMessageBox("text_key_error_connect").Step(frames: 30, secondsPerFrame: 0.5f);

        AssertRevivedHeroWinsAndIsPaid();
    }

    [Fact]
    public void Incomplete_replies_during_a_run_cost_the_player_nothing()
    {
        foreach (var request in CallsOfARun)
            scenario.Faults.Fail(request, Fault.Cut, times: 1);
        EnterStage();

        Die();
        player.Tap("result_window/revive");

        AssertRevivedHeroWinsAndIsPaid();
    }

    [Fact]
    public void Restarts_of_the_service_during_a_run_cost_the_player_nothing()
    {
        RestartServiceBeforeEachCallOfARun();
        EnterStage();

        Die();
        player.Tap("result_window/revive");

        AssertRevivedHeroWinsAndIsPaid();
    }

    [Fact]
    public void A_level_up_by_a_victory_is_shown_and_heard()
    {
        EnterStage();

        // Record all sounds that the player hears.
        var ears = new RecordingSpeaker();
        Sounds.Output = ears;

        // The hero lacks one point of experience to level 20.
        SetExperience(KQ_LevelData.GetLevelData(19)!.a_lTotalEXP - 1);

        Win();

        player.Picture("level_up");
        Assert.True(player.Shows("Level up!"));
        Assert.Single(ears.PlayedSounds, sound => sound.Name == "ui_levelup");
    }

    [Fact]
    public void A_level_up_before_the_victory_is_not_shown_again_in_the_result_window()
    {
        EnterStage();

        // The hero reaches level 20 during the fight.
        SetExperience(KQ_LevelData.GetLevelData(19)!.a_lTotalEXP);
        var ears = new RecordingSpeaker();
        Sounds.Output = ears;

        Win();

        Assert.True(player.IsTextAbsent("text_key_fight_level_up"));
        Assert.DoesNotContain(ears.PlayedSounds, sound => sound.Name == "ui_levelup");
    }

    [Fact]
    public void A_victory_brings_no_item_if_no_monster_has_dropped_one()
    {
        EnterStage();
        Hero.a_vStageITEMs.Clear();

        var shownWealth = Win(expectedItems: 0);
        Assert.True(player.Shows("No items found."));

        player.Tap("result_window/next");
        player.WaitForScene(Map);
        Assert.Equal(shownWealth, SavedWealth);
    }

    /// <summary>After a victory, the result window shows one reward after the other.</summary>
    [Theory]
    [InlineData("Enter", "next", Map)]
    [InlineData("PadSelect", "next", Map)]
    [InlineData("mouse", "retry", Map)]
    [InlineData("touch", "next", Map)]
    public void Buttons_of_the_result_window_work_while_the_rewards_are_still_appearing(
        string keyOrPointer,
        string button,
        string expectedScene
    )
    {
        EnterStage();
        WinAndReactToWindow();
        var window = ResultWindow;

        new Hand(player, keyOrPointer, GetMiddleOf($"result_window/{button}")).Press();

        Assert.True(window.IsClosing);
        player.WaitForScene(expectedScene);
    }

    /// <summary>A player who is still fighting when the window opens must not stop the repeat by accident.</summary>
    [Fact]
    public void The_back_buttons_of_a_gamepad_do_not_stop_a_repeat()
    {
        EnterStage();
        RepeatsStage = true;
        player.RequireReactionTime();
        player.WinStage();

        // PadEast uses a skill in a fight. The player presses it again and again, until the window is open.
        var hand = new Hand(player, "PadEast");
        hand.PressRepeatedly(pressesPerSecond: 3, seconds: 20, until: () => player.CanTap("result_window/next"));

        // Usually, both buttons close a window. But this one leads on.
        var window = ResultWindow;
        player.Wait(SecondsToReact);
        player.Press(Key.PadEast);
        player.Press(Key.PadStart);
        Assert.False(window.IsClosing);
        Assert.True(RepeatsStage);
    }

    [Fact]
    public void A_revival_with_lost_replies_is_paid_once_and_the_hero_keeps_all_rewards_of_the_run()
    {
        EnterStage();
        Die();

        // The service charges the revival, but its replies are lost. So the hero revives only at a later attempt.
        PayForRevivalWithoutReply();
        LoadAccountAndRevive();

        // The player has paid once.
        long odinAfterRevival = wealthAtStart.Odin - StageRow.a_iRevivalCost;
        Assert.Equal(odinAfterRevival, player.Account.a_lOdin);

        // The gold that the hero found before the death counts too. The victory itself brings even more.
        const int GoldAfterRevival = 20;
        Hero.AddGold(GoldAfterRevival);
        var shownWealth = Win() with { Odin = odinAfterRevival };
        Assert.True(shownWealth.Gold >= wealthAtStart.Gold + FoundGold + GoldAfterRevival);

        player.Tap("result_window/next");
        player.WaitForScene(Map);
        Assert.Equal(shownWealth, SavedWealth);
        player.AssertSameDataAsService();
    }

    /// <summary>Without a payment, the player has ten seconds to revive the hero.</summary>
    [Fact]
    public void A_player_who_has_begun_to_pay_for_a_revival_can_take_longer_than_the_countdown()
    {
        EnterStage();
        Die();

        // The payment fails, and the player reads the message for longer than ten seconds.
        scenario.Faults.Fail(kq_character_revival, Fault.Refused, times: 2);
        player.Tap("result_window/revive");
        player.WaitForMessageBox("text_key_error_connect").Wait(12);
        Assert.NotNull(player.Find("result_window/giveUp"));

        // The run is not lost yet, so they try again.
        AssertRevivedHeroWinsAndIsPaid();
    }

    [Fact]
    public void A_run_is_rewarded_even_if_the_account_has_to_be_loaded_again_after_an_earlier_error()
    {
        EnterStage();

        // The player has ignored an error, so the game no longer knows what the service has saved.
        player.Account.a_bDBSync = false;

        var shownWealth = Win();
        player.Tap("result_window/next");
        player.WaitForScene(Map);

        Assert.Equal(shownWealth, SavedWealth);
        player.AssertSameDataAsService();
    }

    /// <summary>After a victory, the game sends two requests: one for the found items, and one for the rest.</summary>
    [Theory]
    [InlineData(kq_stage_result_item)]
    [InlineData(kq_stage_result)]
    public void A_player_who_quits_before_the_service_replies_still_gets_all_rewards(KQ_API requestWithoutReply)
    {
        EnterStage();

        // The service gets the request, but its reply is lost, also when the game repeats the request.
        scenario.Faults.Fail(requestWithoutReply, Fault.Lost, times: 4);
        var shownWealth = Win();
        player.Tap("result_window/next");

        // The game asks whether to retry, but the player quits. Before the game closes, it retries by itself.
        player.WaitForMessageBox("text_key_error_connect");
        player = scenario.RestartGame(player).SignIn();

        Assert.Equal(shownWealth, SavedWealth);

        // The restarted game knows this too.
        Assert.Equal(shownWealth.Experience, Hero.a_lEXP);
    }

    /// <summary>While the game repeats a stage, it can sell all found items up to a certain grade.</summary>
    [Fact]
    public void Items_sold_automatically_in_a_repeat_are_shown_with_their_price()
    {
        const KQ_ItemGradeType HighestGradeToSell = KQ_ItemGradeType.legend;
        EnterStage();
        RepeatsStage = true;
        KQ_ResMGR.a_inst.a_iSuppressionAutoSellCode = (int)HighestGradeToSell;
        var soldItems = Hero.m_vStageITEMs.Values.SelectMany(items => items).ToList();

        var shownWealth = Win();

        player.Picture("repeat_sold", afterSeconds: 1);
        Assert.All(soldItems, item => Assert.True(player.Shows($"{item.SalePrice:N0}")));

        // The window lists the sold items and their prices, but its sum of gold does not contain these yet. In the end,
        // the player gets the gold instead of the items.
        var expectedWealth = shownWealth with
        {
            Gold = shownWealth.Gold + soldItems.Sum(item => item.SalePrice),
            Items = wealthAtStart.Items,
        };
        Assert.Equal(expectedWealth, SavedWealth);
    }

    [Fact]
    public void A_repeat_reports_its_run_only_once_even_if_the_result_window_opens_twice()
    {
        EnterStage();
        RepeatsStage = true;

        // The service refuses the found items, so the game asks whether to retry. The player is away for 15 seconds.
        scenario.Faults.Fail(kq_stage_result_item, Fault.Refused, times: 100);
        var shownWealth = Win();
        player.Picture("repeat");
        player.WaitForMessageBox("text_key_error_connect").Step(frames: 30, secondsPerFrame: 0.5f);
        scenario.Faults.ClearFaults();

        // Meanwhile, a second result window replaces the first, as it does after a lost connection.
        player.Stage.ReShowDisableResultWindow();

        // The player agrees to retry. Then the run is reported, and the game goes on to the map.
        player.AcceptQuestionsUntil(() => !player.Account.m_bAPI_STAGE_RESULT);
        player.AcceptQuestionsUntil(() => Scenes.Current == Map);

        Assert.Equal(1, scenario.Faults.CountOf(kq_stage_result));
        Assert.Equal(shownWealth, SavedWealth);
    }

    [Fact]
    public void Quitting_a_run_asks_first_and_then_keeps_the_gold_but_not_the_items()
    {
        EnterStage();

        // The pause window asks whether to quit. At first, the player says no.
        player.PressEscape();
        player.WaitAndTap("result_window/exit");
        player.AnswerMessageBox("text_key_pause_exit", "text_key_ui_cancel").Picture("pause");

        // Then the player quits after all.
        player.Tap("result_window/exit");
        player.TapButton("text_key_ui_quit");

        AssertKeepsGoldButNoItems();
    }

    [Fact]
    public void A_run_that_is_given_up_after_a_death_keeps_its_gold_and_loses_its_items()
    {
        EnterStage();
        Die();

        player.Tap("result_window/giveUp");

        // The window of the defeat opens. Leave it for the previous stage.
        player.WaitFor(() => player.CanTap("result_window/previous"), frames: 30);
        player.Picture("failed");
        player.Tap("result_window/previous");

        AssertKeepsGoldButNoItems();
    }

    [Fact]
    public void A_run_is_given_up_when_the_countdown_to_revive_the_hero_has_ended()
    {
        EnterStage();
        Die();
        player.Picture("fallen", afterSeconds: 1.5f);

        // The countdown began with ten seconds. Between eight and nine are left, which is rounded up.
        Assert.Equal("9", player.TextOf("deathCounter"));

        // The player does nothing. At the end of the countdown, the window of the defeat opens, which has this button.
        player.WaitAndTap("result_window/previous");

        AssertKeepsGoldButNoItems();
    }

    [Fact]
    public void After_a_defeat_the_game_gives_the_advice_that_would_have_helped_most()
    {
        const int PriceOfPotions = 2000;
        EnterStage();
        player.Account.a_lGold = PriceOfPotions;

        // If the gear is too weak, potions don't matter.
        SetGearRating(WeakGear);
        AssertAdvice("Your gear is too weak", potionsLeft: 5, potionsDrunk: 0);
        AssertAdvice("Your gear is too weak", potionsLeft: 5, potionsDrunk: 1);
        AssertAdvice("Your gear is too weak", potionsLeft: 0, potionsDrunk: 1);

        // With good gear, potions come first.
        SetGearRating(GoodGear);
        AssertAdvice("Drink a potion", potionsLeft: 5, potionsDrunk: 0);
        AssertAdvice("You're low on potions. Buy", potionsLeft: 0, potionsDrunk: 1);

        // A player who has used potions and still has some can only avoid attacks.
        AssertAdvice("Stay out of the red zones", potionsLeft: 5, potionsDrunk: 1);

        // Without potions and gold, the player must earn gold first, even if the gear is weak.
        SetGearRating(WeakGear);
        player.Account.a_lGold = PriceOfPotions - 1;
        AssertAdvice("You're low on potions and gold", potionsLeft: 0, potionsDrunk: 1);
    }

    [Fact]
    public void The_revive_button_is_disabled_without_enough_odin()
    {
        EnterStage();
        player.Account.a_lOdin = StageRow.a_iRevivalCost - 1;

        Die();

        player.Picture("too_dear");

        // Another button takes the place of the usual one, and can't be pressed.
        Assert.Null(player.Find("result_window/revive"));
        Assert.NotNull(player.Find("result_window/reviveTooDear"));
        Assert.False(player.CanTap("result_window/reviveTooDear"));
    }

    [Fact]
    public void A_death_is_a_defeat_if_no_revival_is_left()
    {
        EnterStage();
        player.Stage.a_iRevivalLimitCount = 0;

        player.Die();

        // Instead of the button to revive the hero, there is a message, and then the button to play the stage again.
        player.WaitForMessageBox("text_key_ui_revival_limit_warning");
        player.WaitFor(() => player.CanTap("result_window/retry"));
        Assert.Null(player.Find("result_window/revive"));
    }

    /// <summary>
    /// After a victory, every mode offers the next stage if there is one. Only some also offer to play again, and two
    /// have "exit" in place of "lobby". After a defeat, adventures offer the previous stage, because it is easier.
    /// </summary>
    [Fact]
    public void Each_mode_has_its_own_buttons_in_the_result_window()
    {
        EnterStage();

        // Stop the fight, because the test opens the windows itself.
        player.Stage.Enabled = false;

        // Show every kind of reward, because long lists of rewards leave less room for the buttons.
        Hero.a_vStageAddRewards[KQ_ShopGoodsType.UpgradeStone_ice] = [10];
        Hero.m_lBattlePoint = 10;
        Hero.m_lTerritoryPoint = 10;

        // The test changes the mode of the same stage again and again. This stage has a next one.
        AssertButtons(Adventure, afterVictory: "lobby retry next", afterDefeat: "lobby previous retry");
        AssertButtons(Trial, afterVictory: "exit next", afterDefeat: "lobby");
        AssertButtons(Tower, afterVictory: "lobby nextFloor", afterDefeat: "lobby");
        AssertButtons(LiveRaid, afterVictory: "exit next", afterDefeat: "lobby");
        AssertButtons(battlefield, afterVictory: "lobby retry next", afterDefeat: "lobby retry");
        AssertButtons(daily, afterVictory: "lobby next", afterDefeat: "lobby");
        AssertButtons(raid, afterVictory: "lobby next", afterDefeat: "lobby");
        AssertButtons(territory, afterVictory: "lobby next", afterDefeat: "lobby");
        AssertButtons(plunder, afterVictory: "lobby next", afterDefeat: "lobby");
        AssertButtons(melee, afterVictory: "lobby retry next", afterDefeat: "lobby");
        AssertButtons(freefight, afterVictory: "lobby retry next", afterDefeat: "lobby");
    }

    private string ShownButtons
    {
        get
        {
            string[] all = ["lobby", "exit", "giveUp", "previous", "retry", "next", "nextFloor", "resume", "revive"];
            return string.Join(' ', all.Where(name => player.Find($"result_window/{name}") != null));
        }
    }

    /// <summary>Opens the windows of a victory, a pause, a death and a defeat, as they are in this mode.</summary>
    private void AssertButtons(KQ_StageType mode, string afterVictory, string afterDefeat)
    {
        typeof(KQ_StageData)
            .GetField("m_eType", BindingFlags.Instance | BindingFlags.NonPublic)!
            .SetValue(StageRow, mode);

        // These are about the highest possible earnings: the best run in the last chapter, with all boosts and events.
        // They must fit into the window.
        Hero.m_lStageEXP = 142_000;
        Hero.m_lBoostEXP = 284_000;
        Hero.m_lStageGold = 67_000;
        Hero.m_lBoostGold = 134_000;
        OpenResultWindow(hasWon: true);
        player.Picture($"kind_{mode}", afterSeconds: 1.5f);
        Assert.Equal(afterVictory, ShownButtons);
        Assert.False(ResultWindow.GetLabels(eLabelGroups.exp)!.Block.IsCut);
        Assert.False(ResultWindow.GetLabels(eLabelGroups.gold)!.Block.IsCut);

        OpenResultWindow(hasWon: true, isPause: true);
        Assert.Equal("exit resume", ShownButtons);
        player.Step();
        string time = ResultWindow.Owner.FindAll<Label>().First(label => label.Owner.Name == "time").Text;
        Assert.Matches(mode == Adventure ? @"^\d\d:\d\d$" : @"^\d\d:\d\d:\d\d$", time);

        // The question whether to revive the hero must not cover the rewards.
        OpenResultWindow(hasWon: false);
        Assert.Equal("giveUp revive", ShownButtons);
        Assert.False(player.Find("result_window/death") != null && player.Find("result_window/itemView") != null);

        // This window says nothing about the next reward for a level.
        Assert.Null(player.Find("levelReward"));

        // Enter clicks the default button. It repeats an adventure, but must not pay for another run in a dungeon.
        ResultWindow.DeathToFail();
        Assert.Equal(afterDefeat, ShownButtons);
        string defaultButton = afterDefeat.Contains("retry") ? "retry" : "lobby";
        Assert.Equal("primary", player.Widget($"result_window/{defaultButton}").Get<Button>()?.Style);

        // In the dungeons that follow, dropped items would be shown as cards that cover the buttons.
        Hero.a_vStageITEMs.Clear();
    }

    /// <summary>Replaces the result window. A defeat first shows the window that offers a revival.</summary>
    private void OpenResultWindow(bool hasWon, bool isPause = false)
    {
        player.Stage.RemoveResultWindow();
        player.Step();
        player.Stage.ResetResultWindow(bNetworkFail: false, bSuccess: hasWon, bPause: isPause, bDieUI: !hasWon);
    }

    /// <summary>
    /// Enters the stage. The hero has already found <see cref="FoundGold"/> and as many items as possible.
    /// </summary>
    private void EnterStage()
    {
        var door = player.InGame(() => new SceneObject("door"));
        var gate = door.Add(new KQ_StageCtrl { a_vLoader = door.Add<KQ_SceneLoader>(), a_iStageID = StageId });
        var enter = new Callback(gate, nameof(gate.LoadScene));
        gate.Start(player.Account.DoAPI_STAGE_START(StageId, onFinish: enter));
        player.AcceptQuestionsUntil(() =>
            KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true } && player.CanTap("pause")
        );
        player.WaitFor(player.Account.IsSyncAPI);
        Hero.AddGold(FoundGold);
        for (int i = 0; i < StageRow.a_iDropMAX; i++)
            Hero.AddDropITEM(StageRow.a_vDropGroup, btRun: 0);
    }

    private void Die()
    {
        player.Die();
        player.WaitFor(() => player.CanTap("result_window/giveUp"));
    }

    /// <summary>Tries to revive the hero. The service does it, but the player sees an error, and ignores it.</summary>
    private void PayForRevivalWithoutReply()
    {
        scenario.Faults.Fail(kq_character_revival, Fault.Lost, times: 2);
        player.Tap("result_window/revive");
        player.AnswerMessageBox("text_key_error_connect", "text_key_ui_ignore");
    }

    /// <summary>
    /// Tries to revive the hero after an ignored error. The game has to load the account first, and revives the hero at
    /// the next attempt.
    /// </summary>
    private void LoadAccountAndRevive()
    {
        player.WaitAndTap("result_window/revive");
        player.AnswerMessageBox("text_key_error_dbsync", "text_key_ui_continue");
        player.WaitFor(player.Account.IsSyncAPI);
        player.Tap("result_window/revive");
        player.WaitFor(() => !player.HasResultWindow);
    }

    /// <summary>Starts a new player in the first stage, and stops the fight, so that no enemy drops anything.</summary>
    private void StartIntroWithoutEnemies()
    {
        player = scenario.StartHero(nickname: "newcomer").WaitForMovementTutorial();
        player.Stage.CloseMsgCTRL();
        player.Stage.Enabled = false;
    }

    /// <summary>
    /// Wins the stage, and waits as long as a player needs to notice the window. As in the real game, a press doesn't
    /// count before.
    /// </summary>
    private void WinAndReactToWindow()
    {
        player.RequireReactionTime();
        player.WinStage();
        player.WaitFor(() => player.CanTap("result_window/next"));
        player.Wait(SecondsToReact);
    }

    /// <summary>
    /// Wins the stage, and returns what the player has in the end according to the result window.
    /// </summary>
    /// <param name="expectedItems">Number of items in the window, or null for all that the hero has found.</param>
    private Wealth Win(int? expectedItems = null)
    {
        player.WinStage();
        player.WaitFor(() => player.CanTap("result_window/next"));

        // A click anywhere shows all rewards at once.
        player.TapAt(new Vector2(300, 300));
        player.Step(2);
        int items = player.Widget("result_window/items").FindAll<KQ_ItemCtrl>().Count;
        Assert.Equal(expectedItems ?? StageRow.a_iDropMAX, items);
        return wealthAtStart with
        {
            Gold = wealthAtStart.Gold + ReadSum("gold"),
            Experience = wealthAtStart.Experience + ReadSum("exp"),
            Items = wealthAtStart.Items + items,
            AdventurePoints = wealthAtStart.AdventurePoints - StageRow.a_lUseAdventurePoint,
            Victories = wealthAtStart.Victories + 1,
        };

        // The label shows the bonus separately, such as "1,200 + 300".
        long ReadSum(string label) =>
            player.TextOf($"result_window/{label}").Split('+').Sum(part => long.Parse([.. part.Where(char.IsDigit)]));
    }

    /// <summary>Waits for the revival, wins and leaves. The player pays for the revival and gets all rewards.</summary>
    private void AssertRevivedHeroWinsAndIsPaid()
    {
        player.AcceptQuestionsUntil(() => !player.HasResultWindow);
        var shownWealth = Win() with { Odin = wealthAtStart.Odin - StageRow.a_iRevivalCost };
        player.Tap("result_window/next");
        player.AcceptQuestionsUntil(() => Scenes.Current == Map);

        Assert.Equal(shownWealth, SavedWealth);
        player.AssertSameDataAsService();
    }

    private Vector2 GetMiddleOf(string button) => player.Widget(button).Get<Widget>()!.ScreenBounds.Centre;

    private void AssertRestartedGameHas(Wealth wealth) =>
        AssertRestartedGameHas(wealth.Gold, wealth.Experience, wealth.Items);

    /// <summary>Starts the game again, and checks what the player has there.</summary>
    private void AssertRestartedGameHas(long gold, long experience, int items)
    {
        player = scenario.RestartGame(player).SignIn();
        Assert.Equal(gold, player.Account.a_lGold);
        Assert.Equal(experience, Hero.a_lEXP);
        Assert.Equal(items, Hero.a_vITEMs.Count);
    }

    private void AssertKeepsGoldButNoItems()
    {
        player.WaitUntilOutOfStage();
        var expected = wealthAtStart with
        {
            Gold = wealthAtStart.Gold + FoundGold,
            AdventurePoints = wealthAtStart.AdventurePoints - StageRow.a_lUseAdventurePoint,
            Defeats = 1,
        };
        Assert.Equal(expected, SavedWealth);
        Assert.Equal(0, scenario.Faults.CountOf(kq_stage_result_item));
    }

    /// <summary>
    /// Loses a run, and checks the advice in the result window. Beside it, there is always a random hint.
    /// </summary>
    private void AssertAdvice(string advice, int potionsLeft, int potionsDrunk)
    {
        player.Account.a_iHPPotion = potionsLeft;
        player.Account.a_iUsePotionCount = potionsDrunk;

        OpenResultWindow(hasWon: false);
        ResultWindow.DeathToFail();

        player.WaitForText(advice);
        player.Picture($"defeat_{potionsLeft}_{potionsDrunk}");
        Assert.NotEmpty(player.TextOf("hintText"));
    }

    private void SetGearRating(int rating) => Hero.m_vAverageRating = KQ_CoreLevelData.GetCoreLevelData(rating);

    private void SetExperience(long experience)
    {
        Hero.a_lEXP = experience;
        Hero.UpdateSTATs();
    }

    private void RestartServiceBeforeEachCallOfARun()
    {
        var callsToCome = CallsOfARun.ToHashSet();
        var transport = player.InGame(() => Web.Transport);
        Web.Transport = (request, abort) =>
        {
            int restarts = callsToCome.RemoveWhere(call => request.Address.Contains($"/{call}."));
            if (restarts > 0)
                player.Client.Post(scenario.Service.Restart);
            return transport(request, abort);
        };
    }

    private sealed record Wealth(
        long Gold,
        long Experience,
        int Items,
        long AdventurePoints,
        long Odin,
        int Victories,
        int Defeats
    );
}
