using System.Reflection;
using Orvane.Service;
using static Orvane.Game.KQ_ResultCtrl;
using static Orvane.Game.KQ_StageType;
using static Orvane.Wire.KQ_API;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the result window and its calls: a run is paid once, exactly as the window showed, or not at all.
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
    public void Rewards_shown_in_the_result_window_are_saved_whichever_button_closes_it(
        string button,
        string expectedScene,
        int expectedStage
    )
    {
        EnterStage();
        var shown = Win();
        player.Picture("won", afterSeconds: 2);
        Assert.True(player.Shows("Perfect clear"));

        player.Tap($"result_window/{button}");

        // Another button that is clicked while the window closes does nothing.
        ResultWindow.DoPrev(vLoader: null);
        player.RunTo(expectedScene);

        Assert.Equal(expectedStage, KQ_ResMGR.a_inst.a_iCurrentStageID);
        Assert.Equal(shown, SavedWealth);
        player.AssertInSync();

        player = scenario.Restart(player).SignIn();
        Assert.Equal(shown.Gold, player.Account.a_lGold);
        Assert.Equal(shown.Experience, Hero.a_lEXP);
        Assert.Equal(shown.Items, Hero.a_vITEMs.Count);
    }

    [Fact]
    public void Only_guild_members_see_how_much_guild_honour_a_victory_brings()
    {
        EnterStage();
        Win();

        // Without a guild, the window has no line "Guild honour".
        Assert.True(player.Hides("text_key_ui_result_merit"));

        // The player joins a guild, and sees the window of a victory again.
        player.Account.a_vGuild = new();
        OpenResultWindow(hasWon: true);

        player.WaitForText("Guild honour");
    }

    [Fact]
    public void Play_again_starts_the_same_stage_without_another_press()
    {
        EnterStage();
        var shown = Win();
        var oldStage = player.Stage;

        player.Tap("result_window/retry");

        player.WaitFor(
            () =>
            {
                // The map suggests better gear before it starts the next run. Decline that.
                KQ_ShiftItemMGR.a_inst.a_vCtrl.OrNull()?.DoNextStep(bEquip: false);
                return KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true } stage && stage != oldStage;
            },
            Player.FramesToAScene
        );

        // The rewards of the first run are saved, and the second run has been paid.
        long price = StageRow.a_lUseAdventurePoint;
        Assert.Equal(shown with { AdventurePoints = shown.AdventurePoints - price }, SavedWealth);
    }

    [Fact]
    public void A_hint_in_the_result_window_leads_to_the_right_tab_of_the_shop_after_the_run_is_saved()
    {
        // The game already knows what the shop sells.
        player.Run(player.Account.LoadShopDataFromAPI(vWaitUI: null));
        EnterStage();
        var shown = Win();

        // The hint is random, so show hints until one suggests potions.
        WaitForHint(() => player.Find("hintShop") != null && player.Shows("Potions"));
        player.Picture("hint");

        player.Tap("hintShop");
        player.WaitAndTap(Localization.Get("text_key_ui_ok"));

        const int Potions = 3004;
        Assert.NotNull(player.SettleInShop().Card(Potions));
        Assert.Equal(NextStageId, KQ_ResMGR.a_inst.a_iCurrentStageID);
        Assert.Equal(shown, SavedWealth);

        void WaitForHint(Func<bool> isWanted)
        {
            for (int hint = 0; hint < 200 && !isWanted(); hint++)
                ResultWindow.ShowGuideCtrl(bPause: false);
            Assert.True(isWanted());
        }
    }

    [Fact]
    public void Hints_in_the_pause_window_do_not_lead_to_the_shop()
    {
        // The game already knows what the shop sells.
        player.Run(player.Account.LoadShopDataFromAPI(vWaitUI: null));
        EnterStage();
        player.PauseStage();

        // Hints are random, so look at many of them.
        for (int hint = 0; hint < 40; hint++)
        {
            ResultWindow.ShowGuideCtrl(bPause: true);
            Assert.Null(player.Find("hintShop"));
        }
    }

    [Fact]
    public void In_the_intro_a_dead_hero_cannot_give_up_but_revives_for_free()
    {
        player = scenario.StartHero(nickname: "newcomer").WaitForMovementTutorial();

        // Close the message of the tutorial, and let the hero die.
        player.Stage.CloseMsgCTRL();
        Die();
        player.Picture("intro_fallen", afterSeconds: 1);

        // Escape would give up in other stages.
        player.Back();
        player.WaitForBox("text_key_cannot_cancel_tutorial");
        player.Back();

        player.TapButton("text_key_ui_result_revive_free");
        player.WaitFor(() => !player.HasResultWindow);
    }

    [Theory]
    [InlineData(Key.Enter)]
    [InlineData(Key.Escape)]
    public void The_intro_pays_its_rewards_and_its_result_window_has_only_one_way_on(Key key)
    {
        player = scenario.StartHero(nickname: "newcomer").WaitForMovementTutorial();

        // Close the message of the tutorial.
        player.Stage.CloseMsgCTRL();

        // Stop the fight, so that the hero earns only what the test gives them: one item.
        player.Stage.Enabled = false;
        var intro = player.Stage.a_vStageDB!.a_vStageData!;
        int oldItemCount = Hero.a_vITEMs.Count;
        Hero.AddDropITEM(intro.a_vDropGroup, btSuppressTime: 0);

        OpenResultWindow(hasWon: true);
        player.Picture("intro", afterSeconds: 2);
        Assert.Null(player.Find("result_window/retry"));
        Assert.Null(player.Find("result_window/next"));

        // The key leaves the stage. No message says that a tutorial can't be left.
        player.Press(key);
        Assert.True(player.Hides("text_key_cannot_cancel_tutorial"));
        player.WaitUntilOutOfStage();

        // A perfect victory doubles gold and experience, and brings three stars.
        player = scenario.Restart(player).SignIn();
        Assert.Equal(2 * intro.a_lGold, player.Account.a_lGold);
        Assert.Equal(2 * intro.a_lEXP, Hero.a_lEXP);
        Assert.Equal(oldItemCount + 1, Hero.a_vITEMs.Count);
        Assert.Equal(3, Hero.GetStageDB(intro.a_iID)!.a_iStarCnt);
    }

    [Theory]
    [InlineData(Fault.Refused, 2)]
    [InlineData(Fault.Lost, 2)]
    [InlineData(Fault.Cut, 1)]
    public void Failed_requests_during_a_run_cost_the_player_nothing(Fault fault, int times)
    {
        // A run sends four requests: to start, to revive the hero, to save the items, and to save the result.
        foreach (var call in CallsOfARun)
            scenario.Faults.Fail(call, fault, times);

        EnterStage();
        Die();
        player.Tap("result_window/revive");

        // After two failures, the game asks whether to retry. Wait longer than the time to revive the hero, which must
        // stop meanwhile.
        if (times == 2)
            player.WaitForBox("text_key_error_connect").Step(frames: 30, seconds: 0.5f);

        AssertRevivedHeroWinsAndIsPaid();
    }

    [Fact]
    public void Restarts_of_the_service_during_a_run_cost_the_player_nothing()
    {
        // A run sends four requests: to start, to revive the hero, to save the items, and to save the result.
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
        var ears = new Ears();
        Sounds.Output = ears;

        // The hero lacks one point of experience to level 20.
        SetExperience(KQ_LevelData.GetLevelData(19)!.a_lTotalEXP - 1);

        Win();

        player.Picture("level_up");
        Assert.True(player.Shows("Level up!"));
        Assert.Single(ears.Heard, sound => sound.Name == "ui_levelup");
    }

    [Fact]
    public void A_level_up_before_the_victory_is_not_shown_again_in_the_result_window()
    {
        EnterStage();

        // The hero reaches level 20 during the fight.
        SetExperience(KQ_LevelData.GetLevelData(19)!.a_lTotalEXP);
        var ears = new Ears();
        Sounds.Output = ears;

        Win();

        Assert.True(player.Hides("text_key_fight_level_up"));
        Assert.DoesNotContain(ears.Heard, sound => sound.Name == "ui_levelup");
    }

    [Fact]
    public void The_first_victory_in_a_stage_always_brings_an_item()
    {
        EnterStage();

        // No monster has dropped an item.
        Hero.a_vStageITEMs.Clear();

        // The result window shows an item all the same.
        var shown = Win(expectedItems: 1);

        player.Tap("result_window/next");
        player.RunTo(Map);
        Assert.Equal(shown, SavedWealth);
    }

    [Fact]
    public void Later_victories_bring_no_item_if_no_monster_has_dropped_one()
    {
        EnterStage();

        // No monster has dropped an item.
        Hero.a_vStageITEMs.Clear();

        // The hero has won this stage before.
        Hero.GetStageDB(StageId)!.a_eResult = KQ_StageResult.Good;

        var shown = Win(expectedItems: 0);
        Assert.True(player.Shows("No items found."));

        player.Tap("result_window/next");
        player.RunTo(Map);
        Assert.Equal(shown, SavedWealth);
    }

    [Theory]
    [InlineData("Escape", "lobby", Town)]
    [InlineData("Enter", "next", Map)]
    [InlineData("PadStart", "lobby", Town)]
    [InlineData("PadSelect", "next", Map)]
    [InlineData("mouse", "retry", Map)]
    [InlineData("touch", "next", Map)]
    public void The_first_press_on_the_result_window_shows_all_rewards_and_the_second_closes_it(
        string keyOrPointer,
        string button,
        string expectedScene
    )
    {
        EnterStage();

        // A press counts only if the player has had time to see what it hits. So wait a little before each one.
        player.RequireReactionTime();
        player.WinStage();
        player.WaitFor(() => player.CanTap("result_window/next"));
        player.Wait(0.4f);
        var window = ResultWindow;
        var middleOfButton = player.Widget($"result_window/{button}").Get<Widget>()!.ScreenBounds.Centre;
        var hand = new Hand(player, keyOrPointer, middleOfButton);

        // The window is still counting the rewards up.
        hand.Press();
        player.Picture("hurried", afterSeconds: 0);
        Assert.False(window.IsOnShow);
        Assert.False(window.IsClosing);

        player.Wait(0.4f);
        hand.Press();
        Assert.True(window.IsClosing);
        player.RunTo(expectedScene);
    }

    [Fact]
    public void Attack_presses_on_the_result_window_do_not_stop_a_repeat()
    {
        EnterStage();

        // The game is repeating this stage.
        KQ_GameMGR.a_bConsecutivelyFlag = true;
        player.RequireReactionTime();
        player.WinStage();

        // The player is still attacking when the window opens.
        new Hand(player, "PadEast").PressRepeatedly(pace: 3, seconds: 20, () => player.CanTap("result_window/next"));
        var window = ResultWindow;
        player.Wait(0.4f);
        player.Press(Key.PadEast);
        Assert.False(window.IsClosing);
        Assert.True(KQ_GameMGR.a_bConsecutivelyFlag);

        // This key leads to the town.
        player.Press(Key.PadStart);
        Assert.True(window.IsClosing);
        Assert.False(KQ_GameMGR.a_bConsecutivelyFlag);
        player.RunTo(Town);
    }

    [Fact]
    public void A_run_continues_and_is_rewarded_if_the_account_reloads_during_it()
    {
        EnterStage();
        Die();

        // Both replies to the revival are lost, and the player ignores that. So at the next attempt, the game has to
        // load the account again before the hero can revive.
        scenario.Faults.Fail(kq_character_revival, Fault.Lost, times: 2);
        player.Tap("result_window/revive");
        player.Answer("text_key_error_connect", "text_key_ui_ignore");
        player.WaitAndTap("result_window/revive");
        player.Answer("text_key_error_dbsync", "text_key_ui_continue");
        player.WaitFor(player.Account.IsSyncAPI);
        player.Tap("result_window/revive");
        player.WaitFor(() => !player.HasResultWindow);

        // The revival is paid only once. Gold that the hero finds after it counts too.
        long odinAfterRevival = wealthAtStart.Odin - StageRow.a_iRevivalCost;
        Assert.Equal(odinAfterRevival, player.Account.a_lOdin);
        Hero.AddGold(20);
        var shown = Win() with { Odin = odinAfterRevival };
        Assert.True(shown.Gold >= wealthAtStart.Gold + FoundGold + 20);

        player.Tap("result_window/next");
        player.RunTo(Map);
        Assert.Equal(shown, SavedWealth);
        player.AssertInSync();
    }

    [Fact]
    public void A_run_is_rewarded_even_if_the_account_has_to_be_loaded_again_after_an_earlier_error()
    {
        EnterStage();

        // The player has ignored an error, so the game no longer knows what the service has saved.
        player.Account.a_bDBSync = false;

        var shown = Win();
        player.Tap("result_window/next");
        player.RunTo(Map);

        Assert.Equal(shown, SavedWealth);
        player.AssertInSync();
    }

    [Theory]
    [InlineData(kq_stage_result_item)]
    [InlineData(kq_stage_result)]
    public void Quitting_before_the_service_replies_still_rewards_the_run_in_full(KQ_API call)
    {
        EnterStage();

        // The service saves the result, but no reply to it arrives.
        scenario.Faults.Fail(call, Fault.Lost, times: 4);
        var shown = Win();
        player.Tap("result_window/next");
        player.WaitForBox("text_key_error_connect");

        // The player quits instead of answering the question whether to retry.
        player = scenario.Restart(player).SignIn();

        Assert.Equal(shown, SavedWealth);
        Assert.Equal(shown.Experience, Hero.a_lEXP);
    }

    [Fact]
    public void Items_sold_automatically_in_a_repeat_are_shown_with_their_price()
    {
        EnterStage();

        // The game is repeating this stage. It shall sell all items up to the legendary grade.
        KQ_GameMGR.a_bConsecutivelyFlag = true;
        KQ_ResMGR.a_inst.a_iSuppressionAutoSellCode = (int)KQ_ItemGradeType.legend;
        var drops = Hero.m_vStageITEMs.Values.SelectMany(items => items).ToList();

        var shown = Win();

        player.Picture("repeat_sold", afterSeconds: 1);
        // The window shows the price of each item. The player has got this gold instead of the items.
        Assert.All(drops, drop => Assert.True(player.Shows($"{drop.SalePrice:N0}")));
        long goldForItems = drops.Sum(drop => drop.SalePrice);
        Assert.Equal(shown with { Gold = shown.Gold + goldForItems, Items = wealthAtStart.Items }, SavedWealth);
    }

    [Fact]
    public void A_repeat_reports_its_run_once_even_if_an_error_delays_it_and_the_result_window_opens_again()
    {
        EnterStage();

        // The game is repeating this stage.
        KQ_GameMGR.a_bConsecutivelyFlag = true;

        // The found items can't be saved, so the game asks whether to retry. The player needs 15 seconds to answer.
        scenario.Faults.Fail(kq_stage_result_item, Fault.Refused, times: 100);
        var shown = Win();
        player.Picture("repeat");
        player.WaitForBox("text_key_error_connect").Step(frames: 30, seconds: 0.5f);
        scenario.Faults.ClearFaults();

        // Meanwhile the game replaces the result window, as it does when the connection to the room is lost for good.
        player.Stage.ReShowDisableResultWindow();

        // The player agrees to retry. Then the run is reported, and the game goes on to the map.
        player.AcceptQuestionsUntil(() => !player.Account.m_bAPI_STAGE_RESULT);
        player.AcceptQuestionsUntil(() => Scenes.Current == Map);

        // Only one of the two windows has reported the run.
        Assert.Equal(shown, SavedWealth);
        Assert.Equal(1, scenario.Faults.CountOf(kq_stage_result));
    }

    [Fact]
    public void A_run_that_the_player_quits_keeps_its_gold_and_loses_its_items()
    {
        EnterStage();

        // The exit button of the pause window asks first. The player says no, and then exits after all.
        player.Back();
        player.WaitAndTap("result_window/exit");
        player.Answer("text_key_pause_exit", "text_key_ui_cancel").Picture("pause");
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
        player.WaitFor(() => player.CanTap("result_window/previous"), frames: 30);
        player.Picture("failed");
        Assert.NotEmpty(player.TextOf("hintText"));
        player.Tap("result_window/previous");

        AssertKeepsGoldButNoItems();
    }

    [Fact]
    public void A_run_is_given_up_if_the_player_does_not_revive_the_hero_in_time()
    {
        EnterStage();
        Die();
        player.Picture("fallen", afterSeconds: 1.5f);

        // A countdown shows that nine seconds are left.
        Assert.Equal("9", player.TextOf("deathCounter"));

        // The player only watches it. This button appears after its end, and leaves the stage.
        player.WaitAndTap("result_window/previous");

        AssertKeepsGoldButNoItems();
    }

    [Fact]
    public void After_a_defeat_with_weak_gear_the_game_advises_better_gear()
    {
        EnterStage();
        SetGearRating(WeakGear);

        // Gear is more important than potions, whether the player has drunk some or has none.
        AssertAdvice("Your gear is too weak", potions: 5, potionsDrunk: 0);
        AssertAdvice("Your gear is too weak", potions: 5, potionsDrunk: 1);
        AssertAdvice("Your gear is too weak", potions: 0, potionsDrunk: 1);
    }

    [Fact]
    public void After_a_defeat_with_good_gear_the_game_advises_potions_and_then_to_avoid_attacks()
    {
        EnterStage();
        SetGearRating(GoodGear);

        AssertAdvice("Drink a potion", potions: 5, potionsDrunk: 0);
        AssertAdvice("Stay out of the red zones", potions: 5, potionsDrunk: 1);
    }

    [Fact]
    public void After_a_defeat_without_potions_the_game_advises_what_the_player_can_pay()
    {
        const int PriceOfPotions = 2000;
        EnterStage();

        SetGearRating(GoodGear);
        player.Account.a_lGold = PriceOfPotions;
        AssertAdvice("You're low on potions. Buy", potions: 0, potionsDrunk: 1);

        SetGearRating(WeakGear);
        player.Account.a_lGold = PriceOfPotions - 1;
        AssertAdvice("You're low on potions and gold", potions: 0, potionsDrunk: 1);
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

        // A message says that the hero can't revive any more. Then the window of a defeat opens.
        player.WaitForBox("text_key_ui_revival_limit_warning");
        player.WaitFor(() => player.CanTap("result_window/retry"));
    }

    [Fact]
    public void Each_mode_has_its_own_buttons_in_the_result_window()
    {
        EnterStage();
        player.Stage.Enabled = false;

        // Show every kind of reward, because long lists of rewards leave less room for the buttons.
        Hero.a_vStageAddRewards[KQ_ShopGoodsType.UpgradeStone_ice] = [10];
        Hero.m_lBattlePoint = 10;
        Hero.m_lTerritoryPoint = 10;

        // A "mission" is an adventure here, "subjugate" is a trial, and "kaya" the tower.
        AssertButtons(mission, afterVictory: "lobby retry next", afterDefeat: "lobby previous retry");
        AssertButtons(subjugate, afterVictory: "exit next", afterDefeat: "lobby");
        AssertButtons(battlefield, afterVictory: "lobby retry next", afterDefeat: "lobby retry");
        AssertButtons(daily, afterVictory: "lobby next", afterDefeat: "lobby");
        AssertButtons(kaya, afterVictory: "lobby nextFloor", afterDefeat: "lobby");
        AssertButtons(raid, afterVictory: "lobby next", afterDefeat: "lobby");
        AssertButtons(territory, afterVictory: "lobby next", afterDefeat: "lobby");
        AssertButtons(plunder, afterVictory: "lobby next", afterDefeat: "lobby");
        AssertButtons(melee, afterVictory: "lobby retry next", afterDefeat: "lobby");
        AssertButtons(realtimeraid, afterVictory: "exit next", afterDefeat: "lobby");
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
        Assert.Matches(mode == mission ? @"^\d\d:\d\d$" : @"^\d\d:\d\d:\d\d$", time);

        // The question whether to revive the hero must not cover the rewards.
        OpenResultWindow(hasWon: false);
        Assert.Equal("giveUp revive", ShownButtons);
        Assert.False(player.Find("result_window/death") != null && player.Find("result_window/itemView") != null);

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
        var door = player.Ask(() => new SceneObject("door"));
        var gate = door.Add(new KQ_StageCtrl { a_vLoader = door.Add<KQ_SceneLoader>(), a_iStageID = StageId });
        var enter = new Callback(gate, nameof(gate.LoadScene));
        gate.Start(
            player.Account.DoAPI_STAGE_START(
                StageId,
                bGoldBoost: false,
                bEXPBoost: false,
                bItemBoost: false,
                iSuppBoost: 0,
                iHPCost: 0,
                iAPCost: 0,
                iDPCost: 0,
                bTutorial: false,
                enter
            )
        );
        player.AcceptQuestionsUntil(() =>
            KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true } && player.CanTap("pause")
        );
        player.WaitFor(player.Account.IsSyncAPI);
        Hero.AddGold(FoundGold);
        for (int i = 0; i < StageRow.a_iDropMAX; i++)
            Hero.AddDropITEM(StageRow.a_vDropGroup, btSuppressTime: 0);
    }

    private void Die()
    {
        player.Die();
        player.WaitFor(() => player.CanTap("result_window/giveUp"));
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
        var shown = Win() with { Odin = wealthAtStart.Odin - StageRow.a_iRevivalCost };
        player.Tap("result_window/next");
        player.AcceptQuestionsUntil(() => Scenes.Current == Map);

        Assert.Equal(shown, SavedWealth);
        player.AssertInSync();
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

    private void AssertAdvice(string advice, int potions, int potionsDrunk)
    {
        player.Account.a_iHPPotion = potions;
        player.Account.a_iUsePotionCount = potionsDrunk;

        OpenResultWindow(hasWon: false);
        ResultWindow.DeathToFail();

        player.WaitForText(advice);
        player.Picture($"defeat_{potions}_{potionsDrunk}");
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
        var transport = player.Ask(() => Web.Transport);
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
