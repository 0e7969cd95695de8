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
    private const int StageID = 10300;
    private const string Map = "ui_scene_stage";
    private const string Town = "ui_castle_town01";

    private static readonly KQ_API[] RunCalls =
    [
        kq_stage_start,
        kq_character_revival,
        kq_stage_result_item,
        kq_stage_result,
    ];

    private readonly Scenario scenario = new();
    private readonly Wealth before;
    private Player player;

    public ResultWindowScenarios()
    {
        player = scenario.StartHero(KQ_ResMGR.CharacterScene, level: 3);
        before = Kept;
    }

    private KQ_CharacterDB Hero => player.Account.GetCharacterDB()!;

    private KQ_StageData Row => Hero.GetStageDB(StageID)!.a_vStageData!;

    private Wealth Kept =>
        scenario.InService(service =>
        {
            var hero = Service.Hero.FindCurrent(service, Service.Account.FindByNickname(service.Db, "Aldric")!.Serial)!;
            var (ledger, record) = (new Ledger(service, hero.Account, ""), hero.Record.GetStageDB(StageID)!);
            return new Wealth(
                ledger.AmountOf(KQ_ResourceType.gold),
                hero.Experience,
                hero.Record.a_vITEMs.Count,
                ledger.AmountOf(KQ_ResourceType.adv_point),
                ledger.AmountOf(KQ_ResourceType.odin),
                record.a_iSucceeded.Sum(),
                record.a_iFailed
            );
        });

    public void Dispose() => scenario.Dispose();

    [Theory]
    [InlineData("next", Map, 10400)]
    [InlineData("retry", Map, StageID)]
    [InlineData("lobby", Town, 0)]
    public void Rewards_shown_in_the_result_window_are_saved_whichever_button_closes_it(
        string button,
        string scene,
        int chosen
    )
    {
        Enter();
        var promised = Win();
        player.Picture("won", 2);
        Assert.True(player.Shows("Perfect clear"));
        Assert.True(player.Hides("text_key_ui_result_merit"));

        player.Tap($"result_window/{button}");
        player.Stage.a_vResultUI!.DoPrev(null);
        player.RunTo(scene);

        Assert.Equal((promised, chosen), (Kept, KQ_ResMGR.a_inst.a_iCurrentStageID));
        player.AssertInSync();
        player = scenario.Restart(player).SignIn();
        Assert.Equal(
            (promised.Gold, promised.Experience, promised.Items),
            (player.Account.a_lGold, Hero.a_lEXP, Hero.a_vITEMs.Count)
        );
    }

    [Fact]
    public void Play_again_starts_the_same_stage_without_another_press()
    {
        Enter();
        var promised = Win();

        var fought = player.Stage;
        player.Tap("result_window/retry");
        player.WaitFor(
            () =>
            {
                // The map offers better gear first.
                KQ_ShiftItemMGR.a_inst.a_vCtrl.OrNull()?.DoNextStep(false);
                return KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true } stage && stage != fought;
            },
            Player.FramesToAScene
        );

        Assert.Equal(promised with { Points = promised.Points - Row.a_lUseAdventurePoint }, Kept);
    }

    [Fact]
    public void A_shop_hint_opens_the_right_tab_after_the_run_is_saved_and_never_appears_in_a_pause()
    {
        player.Run(player.Account.LoadShopDataFromAPI(null));
        player.Account.a_vGuild = new();
        Enter();
        var shown = Win();
        Assert.True(player.Shows("Guild honour"));
        player.Account.a_vGuild = null;
        var window = player.Stage.a_vResultUI!;
        Assert.DoesNotContain(true, Enumerable.Range(0, 40).Select(_ => OffersShop(inPause: true)));
        Assert.Contains(
            true,
            Enumerable.Range(0, 200).Select(_ => OffersShop(inPause: false) && player.Shows("Potions"))
        );
        player.Picture("hint");

        player.Tap("hintShop");
        player.WaitAndTap(Localization.Get("text_key_ui_ok"));
        Assert.NotNull(player.SettleInShop().Card(3004));
        Assert.Equal((shown, 10400), (Kept, KQ_ResMGR.a_inst.a_iCurrentStageID));

        bool OffersShop(bool inPause)
        {
            window.ShowGuideCtrl(inPause);
            return player.Find("hintShop") != null;
        }
    }

    [Theory]
    [InlineData(Key.Enter)]
    [InlineData(Key.Escape)]
    public void The_intro_pays_its_rewards_and_its_result_window_has_only_one_way_on(Key key)
    {
        player = scenario.StartHero(nickname: "newcomer");
        player.WaitForText(Localization.Get("text_key_message_move_title"), Player.FramesToAScene);
        player.Stage.CloseMsgCTRL();
        Die();
        player.Picture("intro_fallen", 1);
        player.Back();
        player.WaitForBox("text_key_cannot_cancel_tutorial");
        player.Back();
        player.TapButton("text_key_ui_result_revive_free");
        player.WaitFor(() => !player.Stage.a_vResultUI.Exists());
        player.Stage.Enabled = false;
        var intro = player.Stage.a_vStageDB!.a_vStageData!;
        int items = Hero.a_vITEMs.Count;
        Hero.AddDropITEM(intro.a_vDropGroup, 0);
        player.Stage.ResetResultWindow(false, true, false, false);
        player.Picture("intro", 2);
        Assert.Equal((null, null), (player.Find("result_window/retry"), player.Find("result_window/next")));

        player.Press(key);
        Assert.False(player.Shows(Localization.Get("text_key_cannot_cancel_tutorial")));
        player.WaitFor(() => KQ_UIBase.a_vCurrentUI is not (null or KQ_PlayUI), Player.FramesToAScene);

        player = scenario.Restart(player).SignIn();
        Assert.Equal(
            (2 * intro.a_lGold, 2 * intro.a_lEXP, items + 1),
            (player.Account.a_lGold, Hero.a_lEXP, Hero.a_vITEMs.Count)
        );
        Assert.Equal(3, Hero.GetStageDB(intro.a_iID)!.a_iStarCnt);
    }

    [Theory]
    [InlineData(Fault.Refused, 2)]
    [InlineData(Fault.Lost, 2)]
    [InlineData(Fault.Cut, 1)]
    [InlineData(null, 0)]
    public void Failed_requests_and_service_restarts_during_a_run_cost_the_player_nothing(Fault? fault, int times)
    {
        var untried = RunCalls.ToHashSet();
        foreach (var call in fault == null ? [] : RunCalls)
            scenario.Faults.Fail(call, fault!.Value, times);
        if (fault == null)
            BeforeRequests(call => untried.Remove(call), scenario.Service.Restart);

        Enter();
        Die();
        player.Tap("result_window/revive");

        // Wait longer than the revive countdown, which must pause until the reply arrives.
        if (times > 1)
            player.WaitForBox("text_key_error_connect").Step(30, 0.5f);
        player.AcceptQuestionsUntil(() => !player.Stage.a_vResultUI.Exists());
        var promised = Win() with { Odin = before.Odin - Row.a_iRevivalCost };
        player.Tap("result_window/next");
        player.AcceptQuestionsUntil(() => Scenes.Current == Map);

        Assert.Equal(promised, Kept);
        player.AssertInSync();
    }

    [Theory]
    [InlineData(1, true)]
    [InlineData(0, false)]
    public void A_level_up_by_a_victory_is_shown_and_heard(int missing, bool rises)
    {
        Enter();
        var ears = new Ears();
        Sounds.Output = ears;
        Hero.a_lEXP = KQ_LevelData.GetLevelData(19)!.a_lTotalEXP - missing;
        Hero.UpdateSTATs();
        Win();
        player.Picture($"level rises {rises}");
        Assert.Equal(rises, player.Shows("Level up!"));
        Assert.Equal(rises ? 1 : 0, ears.Heard.Count(clip => clip.Name == "ui_levelup"));
    }

    [Theory]
    [InlineData(false, 1)]
    [InlineData(true, 0)]
    public void The_first_victory_in_a_stage_always_drops_an_item(bool again, int found)
    {
        Enter();
        Hero.a_vStageITEMs.Clear();
        if (again)
            Hero.GetStageDB(StageID)!.a_eResult = KQ_StageResult.Good;
        var promised = Win(found);
        Assert.Equal(again, player.Shows("No items found."));

        player.Tap("result_window/next");
        player.RunTo(Map);
        Assert.Equal(promised, Kept);
    }

    [Theory]
    [InlineData("Escape", "lobby", Town)]
    [InlineData("Enter", "next", Map)]
    [InlineData("PadStart", "lobby", Town)]
    [InlineData("PadSelect", "next", Map)]
    [InlineData("mouse", "retry", Map)]
    [InlineData("touch", "next", Map)]
    public void The_first_press_on_the_result_window_shows_all_rewards_and_the_second_closes_it(
        string way,
        string button,
        string scene
    )
    {
        Enter();
        player.RequireReactionTime();
        player.Stage.Start(player.Stage.ExitMission(null, null));
        player.WaitFor(() => player.CanTap("result_window/next"));
        player.Wait(0.4f);
        var hand = new Hand(player, way, player.Widget($"result_window/{button}").Get<Widget>()!.ScreenBounds.Centre);
        var window = player.Stage.a_vResultUI!;
        hand.Press();
        player.Picture("hurried", afterSeconds: 0);
        Assert.Equal((false, false), (window.IsClosing, window.IsOnShow));

        player.Wait(0.4f);
        hand.Press();
        Assert.True(window.IsClosing);
        player.RunTo(scene);
    }

    [Fact]
    public void Attack_presses_on_the_result_window_do_not_stop_a_repeat()
    {
        Enter();
        KQ_GameMGR.a_bConsecutivelyFlag = true;
        player.RequireReactionTime();
        player.Stage.Start(player.Stage.ExitMission(null, null));
        new Hand(player, "PadEast").PressRepeatedly(3, 20, () => player.CanTap("result_window/next"));
        player.Wait(0.4f);
        var window = player.Stage.a_vResultUI!;
        player.Press(Key.PadEast);
        Assert.Equal((false, true), (window.IsClosing, KQ_GameMGR.a_bConsecutivelyFlag));

        player.Press(Key.PadStart);
        Assert.Equal((true, false), (window.IsClosing, KQ_GameMGR.a_bConsecutivelyFlag));
        player.RunTo(Town);
    }

    [Fact]
    public void A_run_continues_and_is_rewarded_if_the_account_reloads_during_it()
    {
        Enter();
        Die();
        scenario.Faults.Fail(kq_character_revival, Fault.Lost, 2);
        player.Tap("result_window/revive");
        player.Answer("text_key_error_connect", "text_key_ui_ignore");
        player.WaitFor(() => player.CanTap("result_window/revive"));
        player.Tap("result_window/revive");
        player.Answer("text_key_error_dbsync", "text_key_ui_continue");
        player.WaitFor(player.Account.IsSyncAPI);
        player.Tap("result_window/revive");
        player.WaitFor(() => !player.Stage.a_vResultUI.Exists());
        Hero.AddGold(20);
        int odin = (int)player.Account.a_lOdin;
        Assert.Equal(before.Odin - player.Stage.a_vStageDB!.a_vStageData!.a_iRevivalCost, odin);
        var promised = Win() with { Odin = odin };
        player.Tap("result_window/next");
        player.RunTo(Map);

        Assert.Equal(promised, Kept);
        Assert.True(promised.Gold >= before.Gold + 320);
        player.AssertInSync();
    }

    [Fact]
    public void A_run_is_rewarded_even_if_an_earlier_request_was_abandoned()
    {
        Enter();
        player.Account.a_bDBSync = false;
        var promised = Win();
        player.Tap("result_window/next");
        player.RunTo(Map);

        Assert.Equal(promised, Kept);
        player.AssertInSync();
    }

    [Fact]
    public void A_victory_counts_even_if_the_game_closes_on_the_result_window()
    {
        Enter();
        var promised = Win();
        player = scenario.Restart(player).SignIn();
        Assert.Equal(promised, Kept);
    }

    [Theory]
    [InlineData(kq_stage_result_item)]
    [InlineData(kq_stage_result)]
    public void Quitting_before_the_service_replies_still_rewards_the_run_in_full(KQ_API call)
    {
        Enter();
        scenario.Faults.Fail(call, Fault.Lost, 4);
        var promised = Win();
        player.Tap("result_window/next");
        player.WaitForBox("text_key_error_connect");

        player = scenario.Restart(player).SignIn();

        Assert.Equal(promised, Kept);
        Assert.Equal(Kept.Experience, Hero.a_lEXP);
    }

    [Fact]
    public void Items_sold_automatically_in_a_repeat_are_marked_in_the_result_window()
    {
        Enter();
        (KQ_GameMGR.a_bConsecutivelyFlag, KQ_ResMGR.a_inst.a_iSuppressionAutoSellCode) = (
            true,
            (int)KQ_ItemGradeType.legend
        );
        var drops = Hero.m_vStageITEMs.Values.SelectMany(run => run).ToList();
        var promised = Win();
        player.Picture("repeat_sold", 1);
        Assert.All(drops, drop => Assert.True(player.Shows($"{drop.SalePrice:N0}")));
        Assert.Equal(
            promised with
            {
                Gold = promised.Gold + drops.Sum(drop => drop.SalePrice),
                Items = before.Items,
            },
            Kept
        );
    }

    [Fact]
    public void A_repeat_reports_its_run_once_even_if_the_reply_is_late_and_the_window_is_replaced()
    {
        Enter();
        KQ_GameMGR.a_bConsecutivelyFlag = true;
        scenario.Faults.Fail(kq_stage_result_item, Fault.Refused, 100);
        var promised = Win();
        player.Picture("repeat");
        player.WaitForBox("text_key_error_connect").Step(30, 0.5f);
        scenario.Faults.ClearFaults();

        player.Stage.ReShowDisableResultWindow();
        player.AcceptQuestionsUntil(() => !player.Account.m_bAPI_STAGE_RESULT);
        player.AcceptQuestionsUntil(() => Scenes.Current == Map);

        Assert.Equal((promised, 1), (Kept, scenario.Faults.CountOf(kq_stage_result)));
    }

    [Theory]
    [InlineData("pause")]
    [InlineData("giveUp")]
    [InlineData("wait")]
    public void A_run_that_is_given_up_keeps_its_gold_and_loses_its_items(string how)
    {
        Enter();
        if (how == "pause")
        {
            player.Back();
            player.WaitAndTap("result_window/exit");
            player.Answer("text_key_pause_exit", "text_key_ui_cancel").Picture("pause");
            player.Tap("result_window/exit");
            player.TapButton("text_key_ui_quit");
        }
        else
        {
            Die();
            player.Picture("fallen", 1.5f);
            Assert.Equal("9", player.TextOf("deathCounter"));
            if (how == "giveUp")
                player.Tap("result_window/giveUp");
            player.WaitFor(() => player.CanTap("result_window/previous"), frames: how == "wait" ? 600 : 30);
            player.Picture("failed");
            Assert.NotEmpty(player.TextOf("hintText"));
            player.Tap("result_window/previous");
        }

        player.WaitFor(() => KQ_UIBase.a_vCurrentUI is not (null or KQ_PlayUI), Player.FramesToAScene);
        Assert.Equal(
            before with
            {
                Gold = before.Gold + 300,
                Points = before.Points - Row.a_lUseAdventurePoint,
                Failures = 1,
            },
            Kept
        );
        Assert.Equal(0, scenario.Faults.CountOf(kq_stage_result_item));
    }

    [Theory]
    [InlineData(5, 0, 3, 2000, "Drink a potion")]
    [InlineData(5, 1, 3, 2000, "Stay out of the red zones")]
    [InlineData(5, 1, 1, 2000, "Your gear is too weak")]
    [InlineData(5, 0, 1, 2000, "Your gear is too weak")]
    [InlineData(0, 1, 1, 2000, "Your gear is too weak")]
    [InlineData(0, 1, 3, 2000, "You're low on potions. Buy")]
    [InlineData(0, 1, 1, 1999, "You're low on potions and gold")]
    public void The_defeat_window_gives_advice_that_fits_the_cause(
        int potions,
        int drunk,
        int rating,
        long gold,
        string advice
    )
    {
        Enter();
        (player.Account.a_iHPPotion, player.Account.a_iUsePotionCount, player.Account.a_lGold) = (potions, drunk, gold);
        Hero.m_vAverageRating = KQ_CoreLevelData.GetCoreLevelData(rating);
        Die();
        player.Tap("result_window/giveUp");
        player.WaitForText(advice);
        player.Picture($"defeat_{potions}_{drunk}_{rating}_{gold}");
    }

    [Fact]
    public void No_revival_is_offered_without_enough_Odin_or_revivals_left()
    {
        Enter();
        player.Account.a_lOdin = Row.a_iRevivalCost - 1;
        Die();
        player.Picture("too_dear");
        Assert.Equal(
            (null, false),
            (player.Find("result_window/revive"), player.CanTap("result_window/reviveTooDear"))
        );

        player.Stage.a_iRevivalLimitCount = 0;
        player.Stage.RemoveResultWindow();

        player.WaitForBox("text_key_ui_revival_limit_warning");
        player.WaitFor(() => player.CanTap("result_window/retry"));
    }

    [Fact]
    public void Each_stage_type_has_its_own_buttons_in_the_result_window()
    {
        string[] buttons = ["lobby", "exit", "giveUp", "previous", "retry", "next", "nextFloor", "resume", "revive"];
        (KQ_StageType Type, string Won, string Failed)[] kinds =
        [
            (mission, "lobby retry next", "lobby previous retry"),
            (subjugate, "exit next", "lobby"),
            (battlefield, "lobby retry next", "lobby retry"),
            (daily, "lobby next", "lobby"),
            (kaya, "lobby nextFloor", "lobby"),
            (raid, "lobby next", "lobby"),
            (territory, "lobby next", "lobby"),
            (plunder, "lobby next", "lobby"),
            (melee, "lobby retry next", "lobby"),
            (realtimeraid, "exit next", "lobby"),
            (freefight, "lobby retry next", "lobby"),
        ];
        Enter();
        Hero.a_vStageAddRewards[KQ_ShopGoodsType.UpgradeStone_ice] = [10];
        Hero.m_lBattlePoint = Hero.m_lTerritoryPoint = 10;
        var stage = player.Stage;
        stage.Enabled = false;
        foreach (var (type, won, failed) in kinds)
        {
            // These values are close to the earnings of the best run in the last chapter, with every boost and event.
            (Hero.m_lStageEXP, Hero.m_lBoostEXP, Hero.m_lStageGold, Hero.m_lBoostGold) = (
                142_000,
                284_000,
                67_000,
                134_000
            );
            typeof(KQ_StageData)
                .GetField("m_eType", BindingFlags.Instance | BindingFlags.NonPublic)!
                .SetValue(Row, type);
            Assert.Equal((type, won), Open(success: true, pause: false));
            Assert.All([eLabelGroups.exp, eLabelGroups.gold], gain =>
                Assert.False(stage.a_vResultUI!.GetLabels(gain)!.Block.IsCut, $"{type} cuts {gain}")
            );
            Assert.Equal((type, "exit resume"), Open(success: true, pause: true));
            player.Step();
            string time = stage.a_vResultUI!.Owner.FindAll<Label>().First(label => label.Owner.Name == "time").Text;
            Assert.Equal((type, type == mission ? "00:00".Length : "00:00:00".Length), (type, time.Length));
            Assert.Equal((type, "giveUp revive"), Open(success: false, pause: false));
            Assert.False(
                player.Find("result_window/death") != null && player.Find("result_window/itemView") != null,
                $"What {type} pays lies under the question whether to rise again"
            );
            stage.a_vResultUI!.DeathToFail();
            Assert.Equal((type, failed), Offered());

            // The Enter key must not pay for another run in a dungeon.
            string defaultButton = failed.Contains("retry") ? "retry" : "lobby";
            Assert.Equal(
                (type, "primary"),
                (type, player.Widget($"result_window/{defaultButton}").Get<Button>()?.Style)
            );

            // In a dungeon, dropped items would be shown as cards that cover the buttons.
            Hero.a_vStageITEMs.Clear();
        }

        (KQ_StageType, string) Open(bool success, bool pause)
        {
            stage.RemoveResultWindow();
            player.Step();
            stage.ResetResultWindow(false, success, pause, !success);
            if (success && !pause)
                player.Picture($"kind_{Row.a_eType}", 1.5f);
            return Offered();
        }

        (KQ_StageType, string) Offered() =>
            (Row.a_eType, string.Join(' ', buttons.Where(name => player.Find($"result_window/{name}") != null)));
    }

    private void BeforeRequests(Func<KQ_API, bool> when, Action act)
    {
        var transport = player.Ask(() => Web.Transport);
        Web.Transport = (request, abort) =>
        {
            if (RunCalls.Any(call => request.Address.Contains($"/{call}.") && when(call)))
                player.Client.Post(act);
            return transport(request, abort);
        };
    }

    /// <summary>Enters the stage, and gives the hero some gold and all drops at once.</summary>
    private void Enter()
    {
        var door = player.Ask(() => new SceneObject("door"));
        var gate = door.Add(new KQ_StageCtrl { a_vLoader = door.Add<KQ_SceneLoader>(), a_iStageID = StageID });
        var enter = new Callback(gate, nameof(gate.LoadScene));
        gate.Start(player.Account.DoAPI_STAGE_START(StageID, false, false, false, 0, 0, 0, 0, false, enter));
        player.AcceptQuestionsUntil(() =>
            KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true } && player.CanTap("pause")
        );
        player.WaitFor(player.Account.IsSyncAPI);
        Hero.AddGold(300);
        for (int i = 0; i < Row.a_iDropMAX; i++)
            Hero.AddDropITEM(Row.a_vDropGroup, 0);
    }

    private void Die()
    {
        player.Stage.a_vMainChar!.SetHP(0);
        player.WaitFor(() => player.CanTap("result_window/giveUp"));
    }

    /// <summary>
    /// Ends the fight, and returns what the account must have afterwards according to the result window.
    /// </summary>
    private Wealth Win(int? drops = null)
    {
        player.Stage.Start(player.Stage.ExitMission(null, null));
        player.WaitFor(() => player.CanTap("result_window/next"));
        player.TapAt(new Vector2(300, 300));
        player.Step(2);
        int items = player.Widget("result_window/items").FindAll<KQ_ItemCtrl>().Count;
        Assert.Equal(drops ?? Row.a_iDropMAX, items);
        return new Wealth(
            before.Gold + Gain("gold"),
            before.Experience + Gain("exp"),
            before.Items + items,
            before.Points - Row.a_lUseAdventurePoint,
            before.Odin,
            before.Clears + 1,
            0
        );

        long Gain(string label) =>
            player.TextOf($"result_window/{label}").Split('+').Sum(part => long.Parse([.. part.Where(char.IsDigit)]));
    }

    private sealed record Wealth(
        long Gold,
        long Experience,
        int Items,
        long Points,
        long Odin,
        int Clears,
        int Failures
    );
}
