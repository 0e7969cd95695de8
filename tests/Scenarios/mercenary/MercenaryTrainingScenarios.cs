using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the training game, which mercenaries can play while they wait in town. Targets appear in five lanes, each with
/// a shrinking ring. Players press the lane's key when the ring has the right size. With enough points, the training is
/// cleared, and they pick one of five reward cards.
/// </summary>
public sealed class MercenaryTrainingScenarios : IDisposable
{
    private const int PointsToClear = 20_000;

    // Result codes of the service. It is unavailable if the hero can't train at the moment.
    private const int Accepted = 0;
    private const int Unavailable = -20;
    private const int UnknownError = 1;

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    /// <summary>Plays the training twice: until it is interrupted, and until it is cleared.</summary>
    [Fact]
    public void Training_progress_survives_a_restart_and_clearing_it_pays_the_picked_card()
    {
        // Escape stops the countdown before the training, and minimising the game stops the training itself.
        var player = scenario.StartInTown().RegisterAsMercenary().OpenTraining();
        player.Picture("ready");
        player.Press(Key.Enter);
        player.Picture("countdown", afterSeconds: 0.9f);
        player.Back();
        player.Wait(3);
        Assert.False(player.Training.a_bIsPlaying);
        player.StartTraining().Client.SetMinimised(true);
        player.Wait(3);
        player.Client.SetMinimised(false);
        Assert.False(player.Training.a_bIsPlaying);
        player
            .StartTraining()
            .TrainUntil(() => player.MercenaryData.a_iMiniGameScore > 1500)
            .Picture("play", afterSeconds: 0.15f);

        // Stop just when a press would count. Now the keys score nothing.
        player.TrainUntil(() =>
            player.Training.a_vItemCtrls.Any(lane => lane is { a_bShown: true, a_vTargetScale.X: > 0.82f and < 0.9f })
        );
        player.Back();
        int score = player.MercenaryData.a_iMiniGameScore;
        float playTime = player.MercenaryData.a_fMiniGamePlayTime;
        foreach (var key in (Key[])[Key.Digit1, Key.Digit2, Key.Digit3, Key.Digit4, Key.Digit5, Key.Space])
            player.Press(key);
        player.Picture("stopped", afterSeconds: 2);

        // The progress is still there after a restart.
        player.Tap("close");
        player.WaitFor(() => !player.HasUnsavedTraining && !player.HasRunningCall);
        player = scenario.Restart(player).ReturnToTown();
        Assert.Equal(score, player.MercenaryData.a_iMiniGameScore);
        Assert.Equal(playTime, player.MercenaryData.a_fMiniGamePlayTime, 0.01f);

        // Play to the end. From time to time, there is a pause.
        player.RegisterAsMercenary().OpenTraining().StartTraining();

        // With this seed, the same targets appear each time that the test runs.
        KQ_Util.RandomSeed(7);
        player.TrainUntil(() => player.Training.m_vPauseTime.Active).Picture("lull", afterSeconds: 0.3f);
        player.TrainUntil(() => !player.Training.a_bIsPlaying).Picture("cleared", afterSeconds: 1);
        Assert.InRange(player.MercenaryData.a_fMiniGamePlayTime, 50, 120);

        // Escape does not start another training. The player claims the reward at the next visit.
        player.Back();
        Assert.False(player.CanTap("go"));
        player.Tap("done");
        player.WaitFor(() => !player.HasUnsavedTraining);
        player.OpenTraining().WaitFor(() => player.CanTap("claim") && !player.HasRunningCall);
        Assert.Null(player.Town.a_vMiniGameCtrl);
        player.Picture("clear_popup", afterSeconds: 1);

        // Pick the second card, which pays exactly what it shows.
        KQ_ResourceType[] possibleRewards =
        [
            gold,
            odin,
            hp_potion,
            .. Enumerable.Range(0, 5).Select(element => fire_halcon + element),
        ];
        var oldAmounts = possibleRewards.ToDictionary(type => type, player.AmountOf);
        player.Tap("claim");
        player.WaitForText("Training reward");
        player.Picture("cards");
        player.WaitForText("Pick a card.");
        player.Press(Key.Digit2);
        player.Picture("picked", afterSeconds: 1);
        var cards = Scenes.Find<KQ_MiniGameReward>()!;
        int pickedCard = Array.IndexOf(cards.m_vCards, cards.m_vCards.MaxBy(card => card.LocalScale.X));
        var reward = Assert.Single(possibleRewards, type => player.AmountOf(type) != oldAmounts[type]);
        string rewardName = Localization.Get(KQ_ResourceData.GetNameKeyData(reward));
        long rewardAmount = player.AmountOf(reward) - oldAmounts[reward];
        Assert.Equal(rewardName, cards.m_vNames[pickedCard].PlainText);
        Assert.Equal($"{rewardAmount:N0}", cards.m_vIconCards[pickedCard].m_vMaterialItemLabel!.PlainText);
        player.Press(Key.Enter);
        player.Wait(0.3f);
        player.AssertInSync();

        // The next training begins with 0 points. It becomes harder after three clears, and again after ten.
        Assert.Equal(1, KQ_ResMGR.a_inst.a_iMiniGameClearCount[0]);
        AssertNextTraining(clears: 1, "Easy training");
        AssertNextTraining(clears: 3, "Normal training");
        AssertNextTraining(clears: 10, "Hard training");

        void AssertNextTraining(int clears, string expectedTitle)
        {
            KQ_ResMGR.a_inst.a_iMiniGameClearCount[0] = clears;
            player.OpenTraining().WaitForText(expectedTitle);
            Assert.Equal("0", player.TextOf("score"));
            player.Tap("close");
        }
    }

    /// <summary>Targets appear in five lanes. The player presses a key at the right moment to hit them.</summary>
    [Fact]
    public void Training_can_be_played_entirely_by_keyboard()
    {
        var player = scenario.StartInTown().RegisterAsMercenary().OpenTraining();
        player.RequireReactionTime();
        player.Wait(1);

        // Each lane has a key of its own. Space hits the targets of all lanes.
        Key[] laneKeys = [Key.Digit1, Key.Digit2, Key.Digit3, Key.Digit4, Key.Digit5];

        // Enter starts the training, and Escape stops it.
        player.Press(Key.Enter);
        AssertKeysHitTargets(player, laneKeys, keyForAllLanes: Key.Space);
        player.Picture("by keys");
        player.Press(Key.Escape);
        Assert.False(player.Training.a_bIsPlaying);
        player.Wait(1);

        // The same keys work while the focus is visible.
        player.Press(Key.Tab);
        player.Press(Key.Enter);
        AssertKeysHitTargets(player, laneKeys, keyForAllLanes: Key.Space);
        player.Picture("by keys with frame");
        player.Press(Key.Escape);
        Assert.False(player.Training.a_bIsPlaying);
    }

    /// <summary>Targets appear in five lanes. The player presses a button at the right moment to hit them.</summary>
    [Fact]
    public void Training_can_be_played_entirely_by_gamepad()
    {
        var player = scenario.StartInTown().RegisterAsMercenary().OpenTraining();
        player.RequireReactionTime();
        player.Wait(1);

        // Each lane has a button of its own. The lower button (A) hits the targets of all lanes.
        Key[] laneButtons =
        [
            Key.PadLeftTrigger,
            Key.PadLeftShoulder,
            Key.PadWest,
            Key.PadRightShoulder,
            Key.PadRightTrigger,
        ];

        // The lower button also starts the training, and the right one (B) stops it.
        player.Press(Key.PadSouth);
        AssertKeysHitTargets(player, laneButtons, keyForAllLanes: Key.PadSouth);
        player.Picture("by pad");
        player.Press(Key.PadEast);
        Assert.False(player.Training.a_bIsPlaying);
        player.Wait(1);

        // The same buttons work while the focus is visible.
        player.Press(Key.PadDown);
        player.Press(Key.PadSouth);
        AssertKeysHitTargets(player, laneButtons, keyForAllLanes: Key.PadSouth);
        player.Picture("by pad with frame");
        player.Press(Key.PadEast);
        Assert.False(player.Training.a_bIsPlaying);
    }

    /// <summary>
    /// The training is a small game, in which mercenaries collect points while they wait to be hired.
    /// </summary>
    [Fact]
    public void Training_progress_is_kept_if_a_restart_interrupts_it()
    {
        // A mercenary is training, and has more than 300 points.
        var player = TrainUntilScore(300);
        int score = player.MercenaryData.a_iMiniGameScore;

        // The player closes the game in the middle of the training.
        player = scenario.Restart(player).ReturnToTown();

        Assert.Equal(score, player.MercenaryData.a_iMiniGameScore);
    }

    /// <summary>
    /// The training is a small game, in which mercenaries collect points while they wait to be hired.
    /// </summary>
    [Fact]
    public void Training_progress_is_kept_if_maintenance_interrupts_it()
    {
        // A mercenary is training, and has more than 300 points.
        var player = TrainUntilScore(300);

        // After the announcement, the game restarts by itself.
        scenario.Service.RoomServer.AnnounceMaintenance();
        player.RunTo(KQ_ResMGR.StartScene);

        // The training continued until the end of the maintenance countdown, so the score may have changed.
        int score = player.MercenaryData.a_iMiniGameScore;
        player = scenario.Restart(player).ReturnToTown();

        Assert.Equal(score, player.MercenaryData.a_iMiniGameScore);
    }

    /// <summary>
    /// The training is a small game, in which mercenaries collect points while they wait to be hired.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Training_progress_is_kept_if_another_window_takes_the_account_over(bool isFirstWindowAsleep)
    {
        // A mercenary is training, and has more than 300 points.
        var firstWindow = TrainUntilScore(300);
        firstWindow.Client.SetPaused(isFirstWindowAsleep);

        // The same player starts the game a second time.
        var secondWindow = scenario.Start("other");
        secondWindow.TapButton("text_key_ui_continue");
        secondWindow.WaitAndTap("Aldric");
        secondWindow.SignIn();

        Assert.Equal(firstWindow.MercenaryData.a_iMiniGameScore, secondWindow.MercenaryData.a_iMiniGameScore);
    }

    /// <summary>
    /// The training is a small game, in which mercenaries collect points while they wait to be hired.
    /// </summary>
    [Fact]
    public void Training_progress_is_kept_if_the_account_reloads_meanwhile()
    {
        // Targets that run out while the account loads reduce the score, so start with enough points.
        var player = TrainUntilScore(600);

        // Now the game believes that it has missed something, so it loads the account again.
        player.Account.a_bDBSync = false;
        player.LoadAgain().SettleInTown();
        int score = player.MercenaryData.a_iMiniGameScore;
        Assert.InRange(score, 300, 5000);

        player = scenario.Restart(player).ReturnToTown();

        Assert.Equal(score, player.MercenaryData.a_iMiniGameScore);
    }

    /// <summary>
    /// The normal training needs 40,000 points, and the hard one 70,000. The difficulty raises these numbers by a
    /// quarter, and by half.
    /// </summary>
    [Theory]
    [InlineData(3, 1, 50_000, "Normal training")]
    [InlineData(10, 2, 105_000, "Hard training")]
    public void Harder_training_has_a_higher_target_and_announces_jackpots_to_the_channel(
        int earlierClears,
        byte slot,
        int pointsToClear,
        string title
    )
    {
        var player = scenario
            .StartInTown("Ada", slot: slot, prepare: (hero, _) =>
            {
                var record = MercenaryRecord.Load(hero);
                record.Clears = earlierClears;
                record.Save();
            })
            .RegisterAsMercenary();
        KQ_ResMGR.a_inst.a_iMiniGameClearCount[slot] = earlierClears;

        // Play to the end, which takes one to four minutes.
        player.OpenTraining().WaitForText(title);
        player.StartTraining().TrainUntil(() => !player.Training.a_bIsPlaying).Picture($"cleared_{earlierClears}");
        Assert.InRange(player.MercenaryData.a_iMiniGameScore, pointsToClear, pointsToClear + 2000);
        Assert.InRange(player.MercenaryData.a_fMiniGamePlayTime, 70, 240);
        player.WaitAndTap("done");
        player.WaitFor(() => !player.HasUnsavedTraining);
        player.OpenTraining().WaitFor(() => player.CanTap("claim") && !player.HasRunningCall);

        // Win the jackpot, which grows with the difficulty. Everybody in town reads about it. The cases above use slot
        // 1 for normal training and slot 2 for hard training, so the jackpot can be calculated from the slot.
        int jackpot = 10 * (slot + 1);
        long oldOdin = player.AmountOf(odin);
        var other = scenario.StartInTown("Bo");

        // The service draws two numbers. The second one wins the jackpot if it is at least 97.
        scenario.Rig(() => LocalRandom.Range(0, 5) >= 0 && LocalRandom.Range(0, 100) >= 97);
        player.Tap("claim");
        player.WaitForText("Pick a card.");
        player.Press(Key.Digit3);
        other.WaitForText($"Ada won Odin ×{jackpot} in training!");
        player.Picture($"jackpot_card_{earlierClears}");
        Assert.Equal(oldOdin + jackpot, player.AmountOf(odin));
    }

    /// <summary>
    /// The training is a small game, in which mercenaries collect points while they wait to be hired.
    /// </summary>
    [Fact]
    public void Saving_the_training_is_repeated_if_the_service_was_unavailable()
    {
        // The player has scored 700 points, which the game saves when the training window closes.
        var player = StartWithProgress(score: 700);
        var replyCount = ChangeFirstReply(KQ_API.kq_save_mini_game, resultCode: Unavailable);

        // Closing the window saves the training. The player repeats that after the message about the connection.
        player.OpenTraining().WaitAndTap("close");
        player.Answer("text_key_error_connect", "text_key_ui_popup_retry");

        player.WaitFor(() => replyCount() == 2 && !player.HasRunningCall);
        Assert.False(player.Account.m_bAPIResultFail);
        Assert.False(player.HasUnsavedTraining);
        player.OpenTraining().WaitFor(() => player.CanTap("go"));
    }

    /// <summary>
    /// The training is a small game, in which mercenaries collect points while they wait to be hired.
    /// </summary>
    [Fact]
    public void Saving_the_training_is_not_repeated_after_an_unknown_error()
    {
        // The player has scored 700 points, which the game saves when the training window closes.
        var player = StartWithProgress(score: 700);
        var replyCount = ChangeFirstReply(KQ_API.kq_save_mini_game, resultCode: UnknownError);

        player.OpenTraining().WaitAndTap("close");

        // The game has sent one request. The player can go on with the training.
        player.WaitFor(() => replyCount() == 1 && !player.HasRunningCall);
        Assert.True(player.Account.m_bAPIResultFail);
        Assert.False(player.HasUnsavedTraining);
        player.OpenTraining().WaitFor(() => player.CanTap("go"));
    }

    /// <summary>
    /// The training is a small game, in which mercenaries collect points while they wait to be hired.
    /// </summary>
    [Fact]
    public void An_incomplete_reply_to_a_saved_training_reloads_the_account_instead_of_saving_again()
    {
        // The player has scored 700 points, which the game saves when the training window closes.
        var player = StartWithProgress(score: 700);

        // The service has saved the training, but a part of its reply is missing.
        var replyCount = ChangeFirstReply(KQ_API.kq_save_mini_game, Accepted, emptyTable: "table1");

        player.OpenTraining().WaitAndTap("close");
        player.Answer("text_key_error_connect", "text_key_ui_popup_retry");

        // There is no second request. The score comes from the loaded account.
        player.WaitFor(() => replyCount() == 1 && !player.HasRunningCall);
        player.SettleInTown().AssertInSync();
        Assert.Equal(700, player.MercenaryData.a_iMiniGameScore);
    }

    /// <summary>
    /// The training is a small game, in which mercenaries collect points while they wait to be hired.
    /// </summary>
    [Fact]
    public void Claiming_a_cleared_training_is_repeated_if_the_service_was_unavailable_and_counts_once()
    {
        // The player has enough points to claim a reward for the training.
        var player = StartWithClearedTraining();
        var replyCount = ChangeFirstReply(KQ_API.kq_mini_game_clear, resultCode: Unavailable);

        // After the first reply, the training is not counted, and there is no reward yet.
        player.OpenTraining().WaitAndTap("claim");
        player.WaitForBox("text_key_error_connect");
        Assert.Equal(0, KQ_ResMGR.a_inst.a_iMiniGameClearCount[0]);
        Assert.True(player.Hides("text_key_ui_mini_game_reward"));

        // The player repeats the claim, which now counts.
        player.Answer("text_key_error_connect", "text_key_ui_popup_retry");

        player.WaitFor(() => replyCount() == 2 && !player.HasRunningCall);
        Assert.False(player.Account.m_bAPIResultFail);
        Assert.Equal(1, KQ_ResMGR.a_inst.a_iMiniGameClearCount[0]);
        player.WaitForText("Pick a card.");
        player.AssertInSync();
    }

    /// <summary>
    /// The training is a small game, in which mercenaries collect points while they wait to be hired.
    /// </summary>
    [Fact]
    public void A_refused_claim_counts_nothing_and_can_be_made_again()
    {
        const int TargetNotReached = -1;

        // The player has enough points to claim a reward for the training.
        var player = StartWithClearedTraining();

        // The service is made to reply that the player has too few points.
        var replyCount = ChangeFirstReply(KQ_API.kq_mini_game_clear, resultCode: TargetNotReached);

        player.OpenTraining().WaitAndTap("claim");

        player.WaitFor(() => replyCount() == 1 && !player.HasRunningCall);
        Assert.True(player.Account.m_bAPIResultFail);
        Assert.Equal(0, KQ_ResMGR.a_inst.a_iMiniGameClearCount[0]);

        // The training still offers the reward.
        player.OpenTraining().WaitFor(() => player.CanTap("claim"));
    }

    /// <summary>
    /// The training is a small game, in which mercenaries collect points while they wait to be hired.
    /// </summary>
    [Fact]
    public void An_incomplete_reply_to_an_accepted_claim_reloads_the_account_instead_of_claiming_again()
    {
        // The player has enough points to claim a reward for the training.
        var player = StartWithClearedTraining();

        // The service has accepted the claim, but a part of its reply is missing.
        var replyCount = ChangeFirstReply(KQ_API.kq_mini_game_clear, Accepted, emptyTable: "table3");

        player.OpenTraining().WaitAndTap("claim");
        player.Answer("text_key_error_connect", "text_key_ui_popup_retry");

        // There is no second request. The loaded account has a new training, which begins with 0 points.
        player.WaitFor(() => replyCount() == 1 && !player.HasRunningCall);
        player.SettleInTown().AssertInSync();
        Assert.Equal(0, player.MercenaryData.a_iMiniGameScore);
    }

    /// <summary>
    /// The training is a small game, in which mercenaries collect points while they wait to be hired.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Training_progress_is_kept_after_a_failed_save_even_if_the_hero_changes(bool changesHero)
    {
        var player = TrainUntilScore(300);
        player.Back();
        int score = player.MercenaryData.a_iMiniGameScore;

        // Closing the training should save the score, but the service refuses both attempts, and the player goes on.
        scenario.Faults.Fail(KQ_API.kq_save_mini_game, Fault.Refused, times: 2);
        player.Tap("close");
        player.Answer("text_key_error_connect", "text_key_ui_ignore").LoadAgain();

        // Return to the selection of heroes, and perhaps play with another one.
        player.GoTo(KQ_ResMGR.CharacterScene).SignIn();
        if (changesHero)
            player.StartAndReturn("saber");

        player = scenario.Restart(player).SignIn();
        Assert.Equal(score, player.Account.GetCharDB(0)!.a_vMercenaryData.a_iMiniGameScore);
    }

    /// <summary>
    /// The training is a small game, in which mercenaries collect points while they wait to be hired.
    /// </summary>
    [Fact]
    public void One_heros_training_progress_is_saved_before_another_hero_trains()
    {
        const int Score = 300;
        var player = scenario.StartInTown(
            prepare: (hero, _) =>
                Characters.Create(hero.Service, hero.Account, slot: 1, KQ_InfluenceType.Deva, (int)KQ_ElementType.Fire)
        );
        player.RegisterAsMercenary();

        // The first hero has progress that is not saved yet when the player selects the second one.
        SetUnsavedProgress(player, Score, seconds: 20);
        player.Account.ResetSlotIndex(1);
        scenario.Advance(TimeSpan.FromMinutes(1));
        player.OpenTraining().StartTraining().TrainUntil(() => player.MercenaryData.a_iMiniGameScore > Score);
        player.Back();
        player.Tap("close");
        player.WaitFor(() => player.Account.IsIdle && !player.HasUnsavedTraining);

        // The service has saved the scores of both heroes.
        int savedHeroes = scenario.InService(service =>
            service.Db.QueryScalar<int>($"SELECT count(*) FROM mercenary WHERE score >= {Score}")
        );
        Assert.Equal(2, savedHeroes);
    }

    /// <summary>
    /// The training is a small game, in which mercenaries collect points while they wait to be hired.
    /// </summary>
    [Fact]
    public void A_training_is_rewarded_once_even_if_the_replies_to_its_requests_are_lost()
    {
        var player = scenario.StartInTown().RegisterAsMercenary().OpenTraining();

        // The player has enough points after a minute.
        scenario.Advance(TimeSpan.FromSeconds(60));
        SetUnsavedProgress(player, PointsToClear, seconds: 60);

        // Lose the reply to the saved score, and then the one to the claim.
        player.LoseAnswer(scenario.Faults, KQ_API.kq_save_mini_game, () => player.Tap("close")).LoadAgain();
        player.OpenTraining().WaitFor(() => player.CanTap("claim") && !player.HasRunningCall);
        player.LoseAnswer(scenario.Faults, KQ_API.kq_mini_game_clear, () => player.Tap("claim")).LoadAgain();

        // If the game still offers the reward, claim it again.
        scenario.Advance(TimeSpan.FromSeconds(10));
        player.OpenTraining().Wait(1);
        if (player.CanTap("claim"))
        {
            player.Tap("claim");
            player.WaitForText("Training reward");
        }

        // The service has counted one cleared training.
        Assert.Equal(1, scenario.InService(service => service.Db.QueryScalar<int>($"SELECT clears FROM mercenary")));
    }

    /// <summary>The training becomes harder for players who have cleared it several times.</summary>
    [Fact]
    public void A_new_players_first_training_is_easy_even_if_others_trained_on_this_computer()
    {
        // The settings of this computer say that somebody has cleared the training eleven times.
        var player = scenario.Start("Ada");
        player.Ask(() => KQ_ResMGR.a_inst).a_iMiniGameClearCount[0] = 9;

        // Each call adds one to the nine clears, and saves the number.
        player.Ask(() => KQ_ResMGR.a_inst).SaveMiniGameCount(btSlot: 0);
        player.Ask(() => KQ_ResMGR.a_inst).SaveMiniGameCount(btSlot: 0);

        // A new player starts the game on the same computer.
        player = scenario.Restart(player).SignIn("Ada").CreateHero("burster");

        Assert.Equal(0, player.Ask(() => KQ_ResMGR.a_inst.a_iMiniGameClearCount[0]));
    }

    /// <summary>
    /// A touch is worth most if the ring has exactly the size of the goal, which is 1. Each good touch raises the combo
    /// by which the next ones are multiplied.
    /// </summary>
    [Fact]
    public void Training_scores_follow_the_tables_for_grades_combos_and_penalties()
    {
        var player = scenario.StartInTown(slot: 1).RegisterAsMercenary();
        const int ClearsForNormalTraining = 3;
        KQ_ResMGR.a_inst.a_iMiniGameClearCount[1] = ClearsForNormalTraining;
        player.OpenTraining().StartTraining();

        // In the normal training, these targets are worth 137.5, 250 and -187 points.
        var targets = KQ_MiniGameIconData.a_dicIconDATA;
        var enemy = targets[KQ_ItemIconType.normal_saber][1];
        var bonus = targets[KQ_ItemIconType.bonus][0];
        var emptyBox = targets[KQ_ItemIconType.Empty][0];

        // The score can't fall below 0.
        Touch(enemy, ringSize: 0.5f, points: 0, combo: "X1.0");

        // A touch within 0.2 of the goal is good. One within 0.07 is perfect, and worth half as much again. The result
        // is multiplied by the combo, of which the game shows only one decimal place.
        Touch(enemy, ringSize: 0.85f, points: 154, combo: "X1.1");
        Touch(enemy, ringSize: 1.06f, points: 283, combo: "X1.3");

        // A missed bonus costs nothing, and an empty box must not be touched.
        Touch(bonus, ringSize: 1.25f, points: 0, combo: "X1.3");
        Miss(bonus, points: 0, combo: "X1.3");
        Miss(emptyBox, points: 0, combo: "X1.3");

        // The combo counts the last five good touches.
        Touch(bonus, ringSize: 1, points: 609, combo: "X1.6");
        Touch(enemy, ringSize: 1, points: 386, combo: "X1.8");
        Touch(enemy, ringSize: 1, points: 438, combo: "X2.1");
        Touch(enemy, ringSize: 1, points: 464, combo: "X2.2");

        // These mistakes cost points, and the first one ends the combo.
        Touch(emptyBox, ringSize: 1, points: -187, combo: "X1.0");
        Miss(enemy, points: -137, combo: "X1.0");
        Touch(enemy, ringSize: 0.79f, points: -137, combo: "X1.0");

        void Touch(KQ_MiniGameIconData target, float ringSize, int points, string combo)
        {
            var lane = ShowTarget(target);
            lane.m_vFallFlange.Owner.LocalScale = new Vector3(ringSize);
            AssertScore(player.Training.DoTouch, points, combo);
        }

        // The ring disappears before the player has touched the target.
        void Miss(KQ_MiniGameIconData target, int points, string combo) =>
            AssertScore(ShowTarget(target).DoMiss, points, combo);

        KQ_MiniGameItemCtrl ShowTarget(KQ_MiniGameIconData target)
        {
            var lane = player.Training.a_vItemCtrls[2];
            lane.ResetCTRL([target]);
            return lane;
        }

        void AssertScore(Action act, int expectedPoints, string expectedCombo)
        {
            int oldScore = player.MercenaryData.a_iMiniGameScore;
            act();
            Assert.Equal(expectedPoints, player.MercenaryData.a_iMiniGameScore - oldScore);
            Assert.Equal(expectedCombo, player.Training.m_vComboRate.PlainText);
        }
    }

    /// <summary>Each target has a ring that shrinks. Players hit the target when the ring has the right size.</summary>
    [Fact]
    public void Training_rings_move_equally_at_any_frame_rate()
    {
        var player = scenario.StartInTown().RegisterAsMercenary();
        var sizesAt30 = MeasureRings(framesPerSecond: 30);
        var sizesAt60 = MeasureRings(framesPerSecond: 60);
        var sizesAt144 = MeasureRings(framesPerSecond: 144);

        // Compare the rings that a player could touch. They may differ by what the fastest ring shrinks in one frame.
        // That ring shrinks from the size 1.3 to 0 in 1.1 seconds.
        const float ShrinkageInOneFrame = 1.3f / 1.1f / 30;
        var comparedRings = sizesAt144.Index().Where(ring => ring.Item is > 0.5f and < 1.22f).ToList();
        Assert.InRange(comparedRings.Count, 10, 100);
        foreach (var (index, size) in comparedRings)
        {
            Assert.Equal(size, sizesAt30[index], ShrinkageInOneFrame);
            Assert.Equal(size, sizesAt60[index], ShrinkageInOneFrame);
        }

        // Plays for 20 seconds, and returns the sizes of all five rings in each half second. Empty lanes have 0.
        List<float> MeasureRings(int framesPerSecond)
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

            player.Tap("close");
            player.WaitFor(() => !player.HasUnsavedTraining && !player.HasRunningCall);
            return sizes;
        }
    }

    /// <summary>Each target has a ring that shrinks, until the player hits it or time runs out.</summary>
    [Fact]
    public void The_training_allocates_nothing_while_rings_shrink_and_when_a_target_runs_out()
    {
        var player = TrainUntilScore(500);

        // Measure short frames in which a ring shrinks, but no target appears or disappears and the clock stays.
        player.WaitFor(() =>
            player.Training.a_vItemCtrls.Any(lane => lane is { a_bShown: true, a_vTargetScale.X: > 0.1f and < 0.2f })
            && player.MercenaryData.a_fMiniGamePlayTime % 1 < 0.7f
        );
        Assert.Equal(0, player.BytesOfFrames(30, seconds: 0.001f));

        // Let a target run out within two milliseconds. The first times allocate, so only the lowest value counts.
        const int OldScore = 1000;
        var lane = player.Training.a_vItemCtrls[0];
        var target = KQ_MiniGameIconData.a_dicIconDATA[KQ_ItemIconType.normal_buster][0];
        Assert.Equal(0, Enumerable.Range(0, 4).Min(_ => MeasureMissedTarget()));

        // The missed target has cost 100 points.
        Assert.Equal($"{OldScore - 100}", player.TextOf("score"));

        long MeasureMissedTarget()
        {
            player.MercenaryData.a_iMiniGameScore = OldScore;
            lane.ResetCTRL([target]);
            lane.m_vItemFlangeScale.Delay = 0;
            lane.m_vItemFlangeScale.Duration = 0.002f;
            return Garbage.Of(() => player.TakeFrames(5, 0.001f), rounds: 1);
        }
    }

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
        Player.Forge(call, reply =>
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

    private Player TrainUntilScore(int score)
    {
        var player = scenario.StartInTown().RegisterAsMercenary().OpenTraining().StartTraining();
        return player.TrainUntil(() => player.MercenaryData.a_iMiniGameScore > score);
    }

    /// <summary>Starts a mercenary with a score that the game saves when the training window closes.</summary>
    private Player StartWithProgress(int score)
    {
        var player = scenario.StartInTown().RegisterAsMercenary();
        scenario.Advance(TimeSpan.FromSeconds(60));
        SetUnsavedProgress(player, score, seconds: 60);
        return player;
    }

    /// <summary>Starts a mercenary who has only to claim the reward for the training.</summary>
    private Player StartWithClearedTraining()
    {
        var player = scenario.StartInTown().RegisterAsMercenary();
        scenario.Advance(TimeSpan.FromSeconds(60));
        player.MercenaryData.a_iMiniGameScore = PointsToClear;
        player.MercenaryData.a_fMiniGamePlayTime = 60;
        return player;
    }
}
