using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the training game, which mercenaries can play while they wait in town. Targets appear in five lanes, each with
/// a growing ring. Players press the lane's key when the ring has the right size. With enough points, the training is
/// cleared, and they pick one of five reward cards. The game saves the points when the training window closes.
/// </summary>
public sealed class MercenaryTrainingScenarios : IDisposable
{
    /// <summary>Enough points to clear a training of any difficulty.</summary>
    private const int PointsToClear = 70_000;

    // The training is easy at first, and becomes harder after so many clears.
    private const int ClearsForNormalTraining = 3;
    private const int ClearsForHardTraining = 10;

    // Values of three targets in the normal training. The score also depends on how good the touch is.
    private const float EnemyValue = 110;
    private const float BonusValue = 200;
    private const float EmptyBoxValue = 150;
    private const float Good = 1;
    private const float Perfect = 1.5f;

    // What a touch adds to the combo.
    private const float ComboOfGood = 0.125f;
    private const float ComboOfPerfect = 0.25f;

    // Result codes of the service. It is unavailable if the hero can't train at the moment.
    private const int Accepted = 0;
    private const int Unavailable = -20;
    private const int UnknownError = 1;

    // Tables in the replies of the service.
    private const string ScoreTable = "table1";
    private const string RewardTable = "table3";

    private static readonly Key[] LaneKeys = [Key.Digit1, Key.Digit2, Key.Digit3, Key.Digit4, Key.Digit5];

    private static readonly Key[] LaneButtons =
    [
        Key.PadLeftTrigger,
        Key.PadLeftShoulder,
        Key.PadWest,
        Key.PadRightShoulder,
        Key.PadRightTrigger,
    ];

    /// <summary>Everything that the reward cards can show.</summary>
    private static readonly KQ_ResourceType[] PossibleRewards =
    [
        gold,
        odin,
        hp_potion,
        .. Enumerable.Range(0, 5).Select(element => fire_halcon + element),
    ];

    private readonly Scenario scenario = new();

    private static KQ_MiniGameIconData Enemy => KQ_MiniGameIconData.a_dicIconDATA[KQ_ItemIconType.normal_buster][1];

    private static KQ_MiniGameIconData Bonus => KQ_MiniGameIconData.a_dicIconDATA[KQ_ItemIconType.bonus][0];

    private static KQ_MiniGameIconData EmptyBox => KQ_MiniGameIconData.a_dicIconDATA[KQ_ItemIconType.Empty][0];

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void In_a_stopped_training_keys_score_nothing_and_the_progress_survives_a_restart()
    {
        var player = scenario.StartInTown().RegisterAsMercenary().OpenTraining();
        player.Picture("ready");
        StopTrainingByMinimising(player);

        // Go on until a target could be hit, and stop with Escape just then.
        TrainUntilTargetCanBeHit(player);
        player.PressEscape();
        int score = player.MercenaryData.a_iMiniGameScore;
        float playTime = player.MercenaryData.a_fMiniGamePlayTime;

        foreach (var key in LaneKeys.Append(Key.Space))
            player.Press(key);
        player.Picture("stopped", afterSeconds: 2);
        Assert.Equal(score, player.MercenaryData.a_iMiniGameScore);

        CloseAndSaveTraining(player);
        player = scenario.RestartGame(player).ReturnToTown();
        Assert.Equal(score, player.MercenaryData.a_iMiniGameScore);
        Assert.Equal(playTime, player.MercenaryData.a_fMiniGamePlayTime, 0.01f);
    }

    [Fact]
    public void The_reward_of_a_cleared_training_can_be_claimed_at_the_next_visit()
    {
        var player = scenario.StartInTown().RegisterAsMercenary().OpenTraining().StartTraining();

        // With this seed, the same targets appear each time that the test runs.
        KQ_Util.RandomSeed(7);

        // Hit all targets until the first break, in which no targets appear. Only take a picture of it.
        player.TrainUntil(() => player.Training.m_vPauseTime.Active).Picture("lull", afterSeconds: 0.3f);

        // Go on until the training is cleared, which takes one or two minutes.
        player.TrainUntil(() => !player.Training.a_bIsPlaying).Picture("cleared", afterSeconds: 1);
        Assert.InRange(player.MercenaryData.a_fMiniGamePlayTime, 50, 120);

        // Usually, Escape pauses the training and shows the button "go", which continues it. Now the training is over.
        player.PressEscape();
        Assert.False(player.CanTap("go"));

        CloseAndReturnForReward(player);

        // Instead of the training, a popup with the reward has opened.
        Assert.Null(player.Town.a_vMiniGameCtrl);
        player.Picture("clear_popup", afterSeconds: 1);
    }

    /// <summary>Each class of heroes has its own targets.</summary>
    [Theory]
    [InlineData(ClearsForNormalTraining, "Normal training", 40_000, 1)]
    [InlineData(ClearsForHardTraining, "Hard training", 70_000, 2)]
    public void Later_trainings_are_harder_and_need_more_points(
        int earlierClears,
        string title,
        int pointsToClear,
        byte heroClass
    )
    {
        var player = scenario.StartInTown(slot: heroClass).RegisterAsMercenary();
        SetClears(player, earlierClears);
        player.OpenTraining().WaitForText(title);
        Assert.Equal("0", player.TextOf("score"));
        Assert.True(player.Shows($"/ {pointsToClear:N0}"));

        // Hit all targets until the training is cleared, which takes one to four minutes.
        player.StartTraining().TrainUntil(() => !player.Training.a_bIsPlaying).Picture($"cleared_{earlierClears}");

        // The last hit can exceed the necessary points a little.
        Assert.InRange(player.MercenaryData.a_iMiniGameScore, pointsToClear, pointsToClear + 2000);
        Assert.InRange(player.MercenaryData.a_fMiniGamePlayTime, 70, 240);

        // The service accepts these points, so the player can claim the reward.
        CloseAndReturnForReward(player);
    }

    [Fact]
    public void A_cleared_training_pays_what_the_picked_card_shows_and_the_next_one_begins_with_zero_points()
    {
        var player = StartWithClearedTraining();
        var oldAmounts = PossibleRewards.ToDictionary(type => type, player.AmountOf);

        PickCardForReward(player);

        // The player has got more of exactly one resource. The card shows its name and amount.
        var reward = Assert.Single(PossibleRewards, type => player.AmountOf(type) != oldAmounts[type]);
        var (shownName, shownAmount) = ReadPickedCard();
        Assert.Equal(Localization.Get(KQ_ResourceData.GetNameKeyData(reward)), shownName);
        Assert.Equal($"{player.AmountOf(reward) - oldAmounts[reward]:N0}", shownAmount);

        // Close the cards, and begin the next training.
        CloseCards(player);
        player.AssertSameDataAsService();
        Assert.Equal(1, GetClears(player));
        player.OpenTraining().WaitForText("Easy training");
        Assert.Equal("0", player.TextOf("score"));
    }

    /// <summary>The best reward card is a jackpot of odin.</summary>
    [Fact]
    public void A_jackpot_grows_with_the_difficulty_of_the_training_and_is_announced_to_everybody_in_town()
    {
        var ada = scenario.StartInTown("Ada").RegisterAsMercenary();
        var bo = scenario.StartInTown("Bo");

        WinJackpot(ClearsForNormalTraining, expectedOdin: 20);
        WinJackpot(ClearsForHardTraining, expectedOdin: 30);

        void WinJackpot(int earlierClears, int expectedOdin)
        {
            ClearTrainingAfterOthers(ada, earlierClears);
            long oldOdin = ada.AmountOf(odin);
            PickJackpotCard(ada);

            bo.WaitForText($"Ada won Odin ×{expectedOdin} in training!");
            Assert.Equal(oldOdin + expectedOdin, ada.AmountOf(odin));
            ada.Picture($"jackpot_card_{earlierClears}");
            CloseCards(ada);
        }
    }

    [Fact]
    public void Training_can_be_played_entirely_by_keyboard()
    {
        var player = OpenTrainingAndReactToIt();

        StartCountdownAndStopIt(player);

        // Each lane has a key of its own. Space hits the targets of all lanes.
        player.Press(Key.Enter);
        AssertKeysHitTargets(player, LaneKeys, keyForAllLanes: Key.Space);
        AssertKeyStopsTraining(player, Key.Escape, picture: "by keys");
        player.Wait(1);

        // Tab shows the keyboard focus. Elsewhere, Space then clicks the focused button, but here it must still hit
        // targets.
        player.Press(Key.Tab);
        player.Press(Key.Enter);
        AssertKeysHitTargets(player, LaneKeys, keyForAllLanes: Key.Space);
        AssertKeyStopsTraining(player, Key.Escape, picture: "by keys with focus");
    }

    [Fact]
    public void Training_can_be_played_entirely_by_gamepad()
    {
        var player = OpenTrainingAndReactToIt();

        // The lower button (A) starts the training, and hits the targets of all lanes. The right button (B) stops it.
        player.Press(Key.PadSouth);
        AssertKeysHitTargets(player, LaneButtons, keyForAllLanes: Key.PadSouth);
        AssertKeyStopsTraining(player, Key.PadEast, picture: "by pad");
        player.Wait(1);

        // The directional pad shows the focus. Elsewhere, the lower button then clicks what has the focus, but here it
        // must still hit targets.
        player.Press(Key.PadDown);
        player.Press(Key.PadSouth);
        AssertKeysHitTargets(player, LaneButtons, keyForAllLanes: Key.PadSouth);
        AssertKeyStopsTraining(player, Key.PadEast, picture: "by pad with focus");
    }

    [Fact]
    public void Training_progress_is_kept_if_a_restart_interrupts_it()
    {
        var player = TrainUntilScore(300);
        int score = player.MercenaryData.a_iMiniGameScore;

        // The player closes the game in the middle of the training.
        player = scenario.RestartGame(player).ReturnToTown();

        Assert.Equal(score, player.MercenaryData.a_iMiniGameScore);
    }

    [Fact]
    public void Training_progress_is_kept_if_maintenance_interrupts_it()
    {
        var player = TrainUntilScore(300);

        // After the announcement, the game returns to its first screen by itself.
        scenario.Service.RoomServer.AnnounceMaintenance();
        player.WaitForScene(KQ_ResMGR.StartScene);

        // The training continued until the end of the maintenance countdown, so the score may have changed.
        int score = player.MercenaryData.a_iMiniGameScore;

        // Start the game again, to load what the service has saved.
        player = scenario.RestartGame(player).ReturnToTown();

        Assert.Equal(score, player.MercenaryData.a_iMiniGameScore);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Training_progress_is_kept_if_another_window_takes_the_account_over(bool isFirstWindowAsleep)
    {
        var firstWindow = TrainUntilScore(300);
        firstWindow.Client.SetPaused(isFirstWindowAsleep);

        // The player starts the game a second time, and continues with the same account there.
        var secondWindow = scenario.StartGame("other");
        secondWindow.TapButton("text_key_ui_continue");
        secondWindow.WaitAndTap(firstWindow.Account.a_strNickName);
        secondWindow.SignIn();

        Assert.Equal(firstWindow.MercenaryData.a_iMiniGameScore, secondWindow.MercenaryData.a_iMiniGameScore);
    }

    [Fact]
    public void Training_progress_is_kept_if_the_account_reloads_meanwhile()
    {
        var player = TrainUntilScore(600);
        int scoreBeforeReload = player.MercenaryData.a_iMiniGameScore;

        // The game believes that it has missed a change of the account, so it loads the account again.
        player.Account.a_bDBSync = false;
        player.AcceptReload().ArriveInTown();

        // Nobody pressed a key during that time, and each target that was not hit has cost some points.
        int score = player.MercenaryData.a_iMiniGameScore;
        Assert.InRange(score, scoreBeforeReload / 2, scoreBeforeReload);

        // The service has the same score.
        player = scenario.RestartGame(player).ReturnToTown();
        Assert.Equal(score, player.MercenaryData.a_iMiniGameScore);
    }

    [Fact]
    public void Saving_the_training_is_repeated_if_the_service_was_unavailable()
    {
        var player = StartWithProgress(score: 700);
        var replyCount = ChangeFirstReply(KQ_API.kq_save_mini_game, resultCode: Unavailable);
        player.OpenTraining().WaitAndTap("close");
        player.AnswerMessageBox("text_key_error_connect", "text_key_ui_popup_retry");

        // The second request has saved the training, and the player can continue it.
        player.WaitFor(() => replyCount() == 2 && !player.HasRunningCall);
        Assert.False(HasLastCallFailed(player));
        Assert.False(player.HasUnsavedTraining);
        player.OpenTraining().WaitFor(() => player.CanTap("go"));
    }

    [Fact]
    public void Saving_the_training_is_not_repeated_after_an_unknown_error()
    {
        var player = StartWithProgress(score: 700);
        var replyCount = ChangeFirstReply(KQ_API.kq_save_mini_game, resultCode: UnknownError);

        player.OpenTraining().WaitAndTap("close");

        // After one failed request, the game gives up. The training counts as saved, so that it isn't sent again later.
        player.WaitFor(() => replyCount() == 1 && !player.HasRunningCall);
        Assert.True(HasLastCallFailed(player));
        Assert.False(player.HasUnsavedTraining);

        // The player can still continue the training.
        player.OpenTraining().WaitFor(() => player.CanTap("go"));
    }

    [Fact]
    public void An_incomplete_reply_to_a_saved_training_reloads_the_account_instead_of_saving_again()
    {
        var player = StartWithProgress(score: 700);

        // The service saves the training, but its reply does not contain the score.
        var replyCount = ChangeFirstReply(KQ_API.kq_save_mini_game, Accepted, emptyTable: ScoreTable);
        player.OpenTraining().WaitAndTap("close");
        player.AnswerMessageBox("text_key_error_connect", "text_key_ui_popup_retry");

        // There is no second request. The score comes from the loaded account.
        player.WaitFor(() => replyCount() == 1 && !player.HasRunningCall);
        player.ArriveInTown().AssertSameDataAsService();
        Assert.Equal(700, player.MercenaryData.a_iMiniGameScore);
    }

    [Fact]
    public void Claiming_a_cleared_training_is_repeated_if_the_service_was_unavailable_and_counts_once()
    {
        var player = StartWithClearedTraining();
        var replyCount = ChangeFirstReply(KQ_API.kq_mini_game_clear, resultCode: Unavailable);

        // The first claim fails. It does not count as a cleared training, and the player sees no reward.
        player.OpenTraining().WaitAndTap("claim");
        player.WaitForMessageBox("text_key_error_connect");
        Assert.Equal(0, GetClears(player));
        Assert.True(player.IsTextAbsent("text_key_ui_mini_game_reward"));

        // The second claim succeeds.
        player.AnswerMessageBox("text_key_error_connect", "text_key_ui_popup_retry");
        player.WaitFor(() => replyCount() == 2 && !player.HasRunningCall);
        Assert.False(HasLastCallFailed(player));
        Assert.Equal(1, GetClears(player));
        player.WaitForText("Pick a card.");
        player.AssertSameDataAsService();
    }

    [Fact]
    public void A_refused_claim_counts_nothing_and_can_be_made_again()
    {
        const int TargetNotReached = -1;

        var player = StartWithClearedTraining();

        // The service is made to reply that the player has too few points.
        var replyCount = ChangeFirstReply(KQ_API.kq_mini_game_clear, resultCode: TargetNotReached);

        player.OpenTraining().WaitAndTap("claim");

        player.WaitFor(() => replyCount() == 1 && !player.HasRunningCall);
        Assert.True(HasLastCallFailed(player));
        Assert.Equal(0, GetClears(player));

        // The training still offers the reward.
        player.OpenTraining().WaitFor(() => player.CanTap("claim"));
    }

    [Fact]
    public void An_incomplete_reply_to_an_accepted_claim_reloads_the_account_instead_of_claiming_again()
    {
        var player = StartWithClearedTraining();

        // The service accepts the claim, but its reply does not contain the reward.
        var replyCount = ChangeFirstReply(KQ_API.kq_mini_game_clear, Accepted, emptyTable: RewardTable);
        player.OpenTraining().WaitAndTap("claim");
        player.AnswerMessageBox("text_key_error_connect", "text_key_ui_popup_retry");

        // There is no second request. The loaded account has a new training, which begins with 0 points.
        player.WaitFor(() => replyCount() == 1 && !player.HasRunningCall);
        player.ArriveInTown().AssertSameDataAsService();
        Assert.Equal(0, player.MercenaryData.a_iMiniGameScore);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Training_progress_is_kept_after_a_failed_save_even_if_the_hero_changes(bool changesHero)
    {
        const byte FirstHero = 0;
        var player = TrainUntilScore(300);
        player.PressEscape();
        int score = player.MercenaryData.a_iMiniGameScore;

        // Closing the training should save the score. The service refuses this, also when the game repeats the request
        // by itself. The player ignores the error message, and the game loads the account again.
        scenario.Faults.Fail(KQ_API.kq_save_mini_game, Fault.Refused, times: 2);
        player.Tap("close");
        player.AnswerMessageBox("text_key_error_connect", "text_key_ui_ignore").AcceptReload();

        // The game has kept the unsaved score, and tries again when the player returns to the selection of heroes.
        player.GoTo(KQ_ResMGR.CharacterScene).SignIn();
        if (changesHero)
            player.StartAndReturn("saber");

        // This time, the service has saved the score.
        player = scenario.RestartGame(player).SignIn();
        Assert.Equal(score, player.Account.GetCharDB(FirstHero)!.a_vMercenaryData.a_iMiniGameScore);
    }

    [Fact]
    public void One_heros_training_progress_is_saved_before_another_hero_trains()
    {
        const int Score = 300;
        const byte SecondHero = 1;
        var player = scenario.StartInTown(prepare: (hero, _) => CreateOtherHero(hero, SecondHero));
        player.RegisterAsMercenary();

        // The first hero has trained for 20 seconds. This is not saved yet when the player selects the second hero. The
        // service accepts no more training than the time allows, so let a minute pass.
        scenario.AdvanceClock(TimeSpan.FromMinutes(1));
        SetUnsavedProgress(player, Score, seconds: 20);
        player.Account.ResetSlotIndex(SecondHero);

        // The second hero begins with no points, trains, too, and closes the training.
        player.OpenTraining().WaitUntilIdle();
        Assert.Equal(0, player.MercenaryData.a_iMiniGameScore);
        player.StartTraining().TrainUntil(() => player.MercenaryData.a_iMiniGameScore > Score);
        player.PressEscape();
        player.Tap("close");
        player.WaitFor(() => player.Account.IsIdle && !player.HasUnsavedTraining);

        // The service has saved the scores of both heroes.
        int savedHeroes = scenario.InService(service =>
            service.Db.QueryScalar<int>($"SELECT count(*) FROM mercenary WHERE score >= {Score}")
        );
        Assert.Equal(2, savedHeroes);
    }

    [Fact]
    public void A_training_is_rewarded_once_even_if_the_replies_to_its_requests_are_lost()
    {
        var player = scenario.StartInTown().RegisterAsMercenary().OpenTraining();

        // After a minute, the player has enough points for a reward. The game saves them when the window closes.
        scenario.AdvanceClock(TimeSpan.FromMinutes(1));
        SetUnsavedProgress(player, PointsToClear, seconds: 60);

        // The service saves the points, but its reply is lost. The game loads the account again.
        player.LoseReply(scenario.Faults, KQ_API.kq_save_mini_game, () => player.Tap("close")).AcceptReload();

        // The same happens when the player claims the reward.
        player.OpenTraining().WaitFor(() => player.CanTap("claim") && !player.HasRunningCall);
        player.LoseReply(scenario.Faults, KQ_API.kq_mini_game_clear, () => player.Tap("claim")).AcceptReload();

        // The service has counted one cleared training, and the player can't claim the reward again.
        Assert.Equal(1, scenario.InService(service => service.Db.QueryScalar<int>($"SELECT clears FROM mercenary")));
        player.OpenTraining().Wait(1);
        Assert.False(player.CanTap("claim"));
    }

    [Fact]
    public void A_new_players_first_training_is_easy_even_if_others_trained_on_this_computer()
    {
        // Somebody has cleared so many trainings that the next one is hard. The computer stores their number.
        var player = scenario.StartGame("Ada");
        var settings = player.InGame(() => KQ_ResMGR.a_inst);
        settings.a_iMiniGameClearCount[0] = ClearsForHardTraining;
        settings.SaveMiniGameCount(btSlot: 0);

        // A new player starts the game on the same computer.
        player = scenario.RestartGame(player).SignIn("Ada").CreateHero("burster");

        // Without any cleared training, the next one is easy.
        Assert.Equal(0, GetClears(player));
    }

    /// <summary>
    /// Players touch a target when its growing ring has reached the goal, which is at size 1. A touch scores the value
    /// of the target, times its accuracy, times the combo. Each good touch raises the combo first.
    /// </summary>
    [Fact]
    public void Training_scores_depend_on_the_accuracy_of_a_touch_and_on_the_combo()
    {
        var lane = StartNormalTrainingWithOneLane();

        // A touch far from the goal is a mistake, but the score can't fall below 0.
        lane.Touch(Enemy, ringSize: 0.5f, score: 0, combo: 1);

        // A touch within 0.2 of the goal is good, and a touch within 0.07 is perfect. Both raise the combo.
        const float ComboOfTwoHits = 1 + ComboOfGood + ComboOfPerfect;
        lane.Hit(Enemy, ringSize: 0.85f, EnemyValue * Good, combo: 1 + ComboOfGood);
        lane.Hit(Enemy, ringSize: 1.06f, EnemyValue * Perfect, ComboOfTwoHits);
        AssertHarmlessMistakesKeepCombo(lane, ComboOfTwoHits);

        // Only the last five hits count for the combo. So the sixth, which is perfect, replaces the good one.
        lane.Hit(Bonus, ringSize: 1, BonusValue * Perfect, combo: 1 + ComboOfGood + 2 * ComboOfPerfect);
        lane.Hit(Enemy, ringSize: 1, EnemyValue * Perfect, combo: 1 + ComboOfGood + 3 * ComboOfPerfect);
        lane.Hit(Enemy, ringSize: 1, EnemyValue * Perfect, combo: 1 + ComboOfGood + 4 * ComboOfPerfect);
        lane.Hit(Enemy, ringSize: 1, EnemyValue * Perfect, combo: 1 + 5 * ComboOfPerfect);

        AssertMistakesCostPointsAndEndCombo(lane);
    }

    [Fact]
    public void Training_rings_grow_equally_at_any_frame_rate()
    {
        const int SlowestRate = 30;
        var player = scenario.StartInTown().RegisterAsMercenary();
        var sizesAt30 = MeasureRings(player, SlowestRate);
        var sizesAt60 = MeasureRings(player, framesPerSecond: 60);
        var sizesAt144 = MeasureRings(player, framesPerSecond: 144);

        // Rings grow from 0 to 1.3, and disappear. Compare those in between, because one game may show a very small or
        // very large ring a little earlier or later than another. There must be enough of them for a comparison.
        var comparedRings = sizesAt144.Index().Where(ring => ring.Item is > 0.5f and < 1.22f).ToList();
        Assert.InRange(comparedRings.Count, 10, 100);

        // Two games may differ by one frame. The fastest ring grows to its full size in 1.1 seconds.
        const float GrowthInOneFrame = 1.3f / 1.1f / SlowestRate;
        foreach (var (index, size) in comparedRings)
        {
            Assert.Equal(size, sizesAt30[index], GrowthInOneFrame);
            Assert.Equal(size, sizesAt60[index], GrowthInOneFrame);
        }
    }

    /// <summary>
    /// Memory that is allocated meanwhile would have to be collected, which could make the game stutter.
    /// </summary>
    [Fact]
    public void The_training_allocates_no_memory_while_rings_grow_and_when_a_target_runs_out()
    {
        const int OldScore = 1000;
        const int CostOfMissedTarget = 100;
        var player = TrainUntilScore(500);

        // Measure short frames in which only a ring grows. It has just appeared, so its target is not due yet, and the
        // clock still shows the same second.
        player.WaitFor(() => player.Training.a_vItemCtrls.Any(HasJustAppeared) && !IsNextSecondNear(player));
        Assert.Equal(0, player.BytesAllocatedInFrames(30, secondsPerFrame: 0.001f));

        // Let four targets run out, each with the old score. Code allocates when it runs for the first time, so only
        // the lowest value counts.
        long[] bytesOfMissedTargets = [.. Enumerable.Range(0, 4).Select(_ => MeasureMissedTarget(player, OldScore))];
        Assert.Equal(0, bytesOfMissedTargets.Min());
        Assert.Equal($"{OldScore - CostOfMissedTarget}", player.TextOf("score"));
    }

    /// <summary>
    /// Returns how many trainings the player's selected hero has cleared. This decides how hard the next one is.
    /// </summary>
    private static int GetClears(Player player) =>
        player.InGame(() => KQ_ResMGR.a_inst).a_iMiniGameClearCount[player.Account.a_btSlotIndex];

    private static void SetClears(Player player, int clears) =>
        player.InGame(() => KQ_ResMGR.a_inst).a_iMiniGameClearCount[player.Account.a_btSlotIndex] = clears;

    /// <summary>
    /// Changes the number of cleared trainings also in the service, which calculates the rewards from it.
    /// </summary>
    private void SetClearsInService(Player player, int clears)
    {
        long account = player.Account.a_lSerialNO;
        scenario.InService(service =>
        {
            var record = MercenaryRecord.Load(Hero.FindCurrent(service, account)!);
            record.Clears = clears;
            record.Save();
        });
    }

    /// <summary>Gives the player enough points in the training that comes after so many cleared ones.</summary>
    private void ClearTrainingAfterOthers(Player player, int earlierClears)
    {
        // The game and the service both count the cleared trainings.
        SetClears(player, earlierClears);
        SetClearsInService(player, earlierClears);
        ClearTraining(player);
    }

    /// <summary>Creates another hero for the player who has this one.</summary>
    private static void CreateOtherHero(Hero hero, byte slot) =>
        Characters.Create(hero.Service, hero.Account, slot, KQ_InfluenceType.Deva, (int)KQ_ElementType.Fire);

    private static bool HasLastCallFailed(Player player) => player.Account.m_bAPIResultFail;

    /// <summary>Closes a cleared training, and opens it again, which now offers the reward.</summary>
    private static void CloseAndReturnForReward(Player player)
    {
        player.WaitAndTap("done");
        player.WaitFor(() => !player.HasUnsavedTraining);
        player.OpenTraining().WaitFor(() => player.CanTap("claim") && !player.HasRunningCall);
    }

    /// <summary>Waits until the reward cards have been shuffled, and picks one by its key.</summary>
    private static void PickCard(Player player, Key key)
    {
        player.WaitForText("Pick a card.");
        player.Press(key);
    }

    private void PickJackpotCard(Player player)
    {
        MakeNextCardTheJackpot();
        player.OpenTraining().WaitAndTap("claim");
        PickCard(player, Key.Digit3);
    }

    /// <summary>Opens the cards of a cleared training, and picks the second one.</summary>
    private static void PickCardForReward(Player player)
    {
        player.OpenTraining().WaitAndTap("claim");
        player.WaitForText("Training reward");
        player.Picture("cards");
        PickCard(player, Key.Digit2);
        player.Picture("picked", afterSeconds: 1);
    }

    private static void CloseCards(Player player)
    {
        player.Press(Key.Enter);
        player.Wait(0.3f);
    }

    /// <summary>Returns the texts on the picked card, which is larger than the others.</summary>
    private static (string Name, string Amount) ReadPickedCard()
    {
        var cards = Scenes.Find<KQ_MiniGameReward>()!;
        int pickedCard = Array.IndexOf(cards.m_vCards, cards.m_vCards.MaxBy(card => card.LocalScale.X));
        return (cards.m_vNames[pickedCard].PlainText, cards.m_vIconCards[pickedCard].m_vMaterialItemLabel!.PlainText);
    }

    /// <summary>Makes the service deal the jackpot as the next reward card.</summary>
    private void MakeNextCardTheJackpot() =>
        scenario.SeedRandomSoThat(() =>
        {
            // The first number only selects the element of another reward.
            LocalRandom.Range(0, 5);
            return LocalRandom.Range(0, 100) >= 97;
        });

    /// <summary>
    /// Shows a target in each lane, and checks that the lane's own key and the common key score points there.
    /// </summary>
    private static void AssertKeysHitTargets(Player player, Key[] laneKeys, Key keyForAllLanes)
    {
        player.WaitFor(() => player.Training.a_bIsPlaying);
        var target = KQ_MiniGameIconData.a_dicIconDATA[KQ_ItemIconType.normal_saber][1];
        foreach (var lane in player.Training.a_vItemCtrls)
        {
            AssertKeyScores(lane, laneKeys[lane.a_iIndex]);
            AssertKeyScores(lane, keyForAllLanes);
        }

        void AssertKeyScores(KQ_MiniGameItemCtrl lane, Key key)
        {
            foreach (var otherLane in player.Training.a_vItemCtrls)
                otherLane.Hide();
            lane.ResetCTRL([target]);
            lane.m_vFallFlange.Owner.LocalScale = Vector3.One;
            int oldScore = player.MercenaryData.a_iMiniGameScore;
            player.Press(key);
            Assert.True(
                player.MercenaryData.a_iMiniGameScore > oldScore,
                $"{key} does not hit the target in lane {lane.a_iIndex + 1}."
            );
        }
    }

    /// <summary>A bonus costs nothing if the touch comes too late or not at all. An empty box must be missed.</summary>
    private static void AssertHarmlessMistakesKeepCombo(TestedLane lane, float combo)
    {
        lane.Touch(Bonus, ringSize: 1.25f, score: 0, combo);
        lane.Miss(Bonus, score: 0, combo);
        lane.Miss(EmptyBox, score: 0, combo);
    }

    /// <summary>Each of these mistakes costs the value of the target, and ends the combo.</summary>
    private static void AssertMistakesCostPointsAndEndCombo(TestedLane lane)
    {
        lane.Touch(EmptyBox, ringSize: 1, score: -EmptyBoxValue, combo: 1);
        lane.Miss(Enemy, score: -EnemyValue, combo: 1);
        lane.Touch(Enemy, ringSize: 0.79f, score: -EnemyValue, combo: 1);
    }

    /// <summary>Enter starts a countdown of three seconds before the training, and Escape stops it.</summary>
    private static void StartCountdownAndStopIt(Player player)
    {
        player.Press(Key.Enter);
        player.Picture("countdown", afterSeconds: 0.9f);
        player.Press(Key.Escape);
        player.Wait(3);
        Assert.False(player.Training.a_bIsPlaying);
    }

    private static void AssertKeyStopsTraining(Player player, Key key, string picture)
    {
        player.Picture(picture);
        player.Press(key);
        Assert.False(player.Training.a_bIsPlaying);
    }

    private static void StopTrainingByMinimising(Player player)
    {
        player.StartTraining().Client.SetMinimised(true);
        player.Wait(3);
        player.Client.SetMinimised(false);
        Assert.False(player.Training.a_bIsPlaying);
    }

    private static void CloseAndSaveTraining(Player player)
    {
        player.Tap("close");
        player.WaitFor(() => !player.HasUnsavedTraining && !player.HasRunningCall);
    }

    private static void TrainUntilTargetCanBeHit(Player player)
    {
        player
            .StartTraining()
            .TrainUntil(() => player.MercenaryData.a_iMiniGameScore > 1500)
            .Picture("play", afterSeconds: 0.15f);
        player.TrainUntil(() => player.Training.a_vItemCtrls.Any(CanBeHit));
    }

    /// <summary>The ring of a target reaches the goal at size 1. A hit counts a little earlier, too.</summary>
    private static bool CanBeHit(KQ_MiniGameItemCtrl lane) =>
        lane is { a_bShown: true, a_vTargetScale.X: > 0.82f and < 0.9f };

    private static bool HasJustAppeared(KQ_MiniGameItemCtrl lane) =>
        lane is { a_bShown: true, a_vTargetScale.X: > 0.1f and < 0.2f };

    private static bool IsNextSecondNear(Player player) => player.MercenaryData.a_fMiniGamePlayTime % 1 >= 0.7f;

    /// <summary>
    /// Returns how many bytes the game allocates when a target runs out, which costs the player some of the score.
    /// </summary>
    private static long MeasureMissedTarget(Player player, int score)
    {
        // The target runs out after two of the five measured milliseconds.
        var lane = player.Training.a_vItemCtrls[0];
        player.MercenaryData.a_iMiniGameScore = score;
        lane.ResetCTRL([KQ_MiniGameIconData.a_dicIconDATA[KQ_ItemIconType.normal_buster][0]]);
        lane.m_vItemFlangeScale.Delay = 0;
        lane.m_vItemFlangeScale.Duration = 0.002f;
        return Garbage.BytesAllocatedBy(() => player.RunFrames(5, 0.001f), rounds: 1);
    }

    /// <summary>
    /// Plays for 20 seconds, and returns the sizes of all five rings in each half second. Empty lanes have 0.
    /// </summary>
    private static List<float> MeasureRings(Player player, int framesPerSecond)
    {
        player.OpenTraining().StartTraining();

        // With the same seed, the same targets appear each time.
        KQ_Util.RandomSeed(7);
        List<float> sizes = [];
        for (int halfSecond = 0; halfSecond < 40; halfSecond++)
        {
            player.Step(framesPerSecond / 2, 1f / framesPerSecond);
            sizes.AddRange(player.Training.a_vItemCtrls.Select(lane => lane.a_bShown ? lane.a_vTargetScale.X : 0));
        }

        CloseAndSaveTraining(player);
        return sizes;
    }

    /// <summary>Gives the selected hero a score that the game still has to save.</summary>
    private static void SetUnsavedProgress(Player player, int score, float seconds)
    {
        player.MercenaryData.a_iMiniGameScore = score;
        player.MercenaryData.a_fMiniGamePlayTime = seconds;
        player.HasUnsavedTraining = true;
    }

    /// <summary>
    /// Changes the result code of the first reply to a call. The service has done what its original reply says.
    /// </summary>
    /// <param name="emptyTable">Name of a table that the game needs, but that has no rows in the reply.</param>
    /// <returns>A function that returns how many replies have arrived.</returns>
    private static Func<int> ChangeFirstReply(KQ_API call, int resultCode, string? emptyTable = null)
    {
        int replyCount = 0;
        Player.ChangeReplies(call, reply =>
        {
            replyCount++;
            if (replyCount > 1)
                return;

            KQ_JSONCtrl.SetData(reply["table0"]![0]!, "Result", $"{resultCode}");
            if (emptyTable != null)
                reply[emptyTable] = JsonNode.Array([]);
        });
        return () => replyCount;
    }

    /// <summary>As in the real game, keys only work after the player has had time to see the window.</summary>
    private Player OpenTrainingAndReactToIt()
    {
        var player = scenario.StartInTown().RegisterAsMercenary().OpenTraining();
        player.RequireReactionTime();
        player.Wait(1);
        return player;
    }

    private TestedLane StartNormalTrainingWithOneLane()
    {
        var player = scenario.StartInTown().RegisterAsMercenary();
        SetClears(player, ClearsForNormalTraining);
        return new TestedLane(player.OpenTraining().StartTraining());
    }

    private Player TrainUntilScore(int score)
    {
        var player = scenario.StartInTown().RegisterAsMercenary().OpenTraining().StartTraining();
        return player.TrainUntil(() => player.MercenaryData.a_iMiniGameScore > score);
    }

    /// <summary>Starts a mercenary with a score that the game saves when the training window closes.</summary>
    private Player StartWithProgress(int score)
    {
        var player = scenario.StartInTown().RegisterAsMercenary();
        scenario.AdvanceClock(TimeSpan.FromSeconds(60));
        SetUnsavedProgress(player, score, seconds: 60);
        return player;
    }

    /// <summary>Starts a mercenary who has only to claim the reward for the training.</summary>
    private Player StartWithClearedTraining()
    {
        var player = scenario.StartInTown().RegisterAsMercenary();
        ClearTraining(player);
        return player;
    }

    /// <summary>Gives the player enough points for the reward, as after a minute of training.</summary>
    private void ClearTraining(Player player)
    {
        scenario.AdvanceClock(TimeSpan.FromSeconds(60));
        player.MercenaryData.a_iMiniGameScore = PointsToClear;
        player.MercenaryData.a_fMiniGamePlayTime = 60;
    }

    /// <summary>
    /// Shows targets in the middle lane of a training. Each touch must change the score as expected, and lead to the
    /// expected combo.
    /// </summary>
    private sealed class TestedLane(Player player)
    {
        /// <summary>Touches a target at the right time, which scores the value times the new combo.</summary>
        public void Hit(KQ_MiniGameIconData target, float ringSize, float scoreWithoutCombo, float combo) =>
            Touch(target, ringSize, scoreWithoutCombo * combo, combo);

        public void Touch(KQ_MiniGameIconData target, float ringSize, float score, float combo)
        {
            var lane = ShowTarget(target);
            lane.m_vFallFlange.Owner.LocalScale = new Vector3(ringSize);
            AssertScore(player.Training.DoTouch, score, combo);
        }

        /// <summary>Lets the target disappear before the player has touched it.</summary>
        public void Miss(KQ_MiniGameIconData target, float score, float combo) =>
            AssertScore(ShowTarget(target).DoMiss, score, combo);

        private KQ_MiniGameItemCtrl ShowTarget(KQ_MiniGameIconData target)
        {
            var lane = player.Training.a_vItemCtrls[2];
            lane.ResetCTRL([target]);
            return lane;
        }

        /// <summary>Scores are whole numbers, and the combo shows one decimal place. Neither is rounded up.</summary>
        private void AssertScore(Action act, float expectedScore, float expectedCombo)
        {
            int oldScore = player.MercenaryData.a_iMiniGameScore;
            act();
            Assert.Equal((int)expectedScore, player.MercenaryData.a_iMiniGameScore - oldScore);
            Assert.Equal($"X{MathF.Floor(expectedCombo * 10) / 10:F1}", player.Training.m_vComboRate.PlainText);
        }
    }
}
