using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

public sealed class MercenaryTrainingScenarios : IDisposable
{
    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Training_progress_survives_a_restart_and_clearing_it_pays_the_picked_card()
    {
        var player = scenario.StartInTown().RegisterAsMercenary().OpenTraining();
        player.Picture("ready");
        player.Press(Key.Enter);
        player.Picture("countdown", 0.9f);
        player.Back();
        player.Wait(3);
        Assert.False(player.Training.a_bIsPlaying);
        player.StartTraining().Client.SetMinimised(true);
        player.Wait(3);
        player.Client.SetMinimised(false);
        Assert.False(player.Training.a_bIsPlaying);
        player.StartTraining().TrainUntil(() => player.MercenaryData.a_iMiniGameScore > 1500).Picture("play", 0.15f);

        // Key presses score nothing while the training is stopped, even if a ring is in the right place.
        player.TrainUntil(() =>
            player.Training.a_vItemCtrls.Any(lane => lane is { a_bShown: true, a_vTargetScale.X: > 0.82f and < 0.9f })
        );
        player.Back();
        var (score, seconds) = (player.MercenaryData.a_iMiniGameScore, player.MercenaryData.a_fMiniGamePlayTime);
        Array.ForEach([Key.Digit1, Key.Digit2, Key.Digit3, Key.Digit4, Key.Digit5, Key.Space], key =>
            player.Press(key)
        );
        player.Picture("stopped", 2);
        player.Tap("close");
        player.WaitFor(() => !KQ_ResMGR.a_inst.a_bMainGame && !player.Account.m_bAPIProcess);
        player = scenario.Restart(player).ReturnToTown();
        Assert.Equal(score, player.MercenaryData.a_iMiniGameScore);
        Assert.Equal(seconds, player.MercenaryData.a_fMiniGamePlayTime, 0.01f);

        player.RegisterAsMercenary().OpenTraining().StartTraining();
        KQ_Util.RandomSeed(7);
        player.TrainUntil(() => player.Training.m_vPauseTime.Active).Picture("lull", 0.3f);
        player.TrainUntil(() => !player.Training.a_bIsPlaying).Picture("cleared", 1);
        Assert.InRange(player.MercenaryData.a_fMiniGamePlayTime, 50, 120);
        player.Back();
        Assert.False(player.CanTap("go"));
        player.Tap("done");
        player.WaitFor(() => !KQ_ResMGR.a_inst.a_bMainGame);
        player.OpenTraining().WaitFor(() => player.CanTap("claim") && !player.Account.m_bAPIProcess);
        Assert.Null(player.Town.a_vMiniGameCtrl);
        player.Picture("clear_popup", 1);
        var before = (
            (KQ_ResourceType[])
                [gold, odin, hp_potion, .. Enumerable.Range(0, 5).Select(element => fire_halcon + element)]
        ).ToDictionary(type => type, type => player.Account.GetResources(type));

        player.Tap("claim");
        player.WaitForText("Training reward");
        player.Picture("cards");
        player.WaitForText("Pick a card.");
        player.Press(Key.Digit2);
        player.Picture("picked", 1);
        var view = Scenes.Find<KQ_MiniGameReward>()!;
        int picked = Array.IndexOf(view.m_vCards, view.m_vCards.MaxBy(card => card.LocalScale.X));
        var (won, held) = Assert.Single(before, one => player.Account.GetResources(one.Key) != one.Value);
        Assert.Equal(Localization.Get(KQ_ResourceData.GetNameKeyData(won)), view.m_vNames[picked].PlainText);
        Assert.Equal(
            $"{player.Account.GetResources(won) - held:N0}",
            view.m_vIconCards[picked].m_vMaterialItemLabel!.PlainText
        );
        player.Press(Key.Enter);
        player.Wait(0.3f);
        player.AssertInSync();

        foreach (var (clears, grade) in new[] { (1, "Easy training"), (3, "Normal training"), (10, "Hard training") })
        {
            Assert.True(clears > 1 || KQ_ResMGR.a_inst.a_iMiniGameClearCount[0] == 1);
            KQ_ResMGR.a_inst.a_iMiniGameClearCount[0] = clears;
            player.OpenTraining().WaitForText(grade);
            Assert.Equal("0", player.TextOf("score"));
            player.Tap("close");
        }
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Training_can_be_played_entirely_by_keyboard_or_gamepad(bool byPad)
    {
        var (start, strike, stop) = byPad
            ? (Key.PadSouth, Key.PadSouth, Key.PadEast)
            : (Key.Enter, Key.Space, Key.Escape);
        Key[] lanes = byPad
            ? [Key.PadLeftTrigger, Key.PadLeftShoulder, Key.PadWest, Key.PadRightShoulder, Key.PadRightTrigger]
            : [Key.Digit1, Key.Digit2, Key.Digit3, Key.Digit4, Key.Digit5];
        var player = scenario.StartInTown().RegisterAsMercenary().OpenTraining();
        player.RequireReactionTime();
        player.Wait(1);
        foreach (bool framed in new[] { false, true })
        {
            if (framed)
                player.Press(byPad ? Key.PadDown : Key.Tab);
            player.Press(start);
            player.WaitFor(() => player.Training.a_bIsPlaying);
            foreach (var lane in player.Training.a_vItemCtrls)
            {
                foreach (var key in (Key[])[lanes[lane.a_iIndex], strike])
                {
                    foreach (var other in player.Training.a_vItemCtrls)
                        other.Hide();
                    lane.ResetCTRL([KQ_MiniGameIconData.a_dicIconDATA[KQ_ItemIconType.normal_saber][1]]);
                    lane.m_vFallFlange.Owner.LocalScale = Vector3.One;
                    int score = player.MercenaryData.a_iMiniGameScore;
                    player.Press(key);
                    Assert.True(
                        player.MercenaryData.a_iMiniGameScore > score,
                        $"{key} does not strike lane {lane.a_iIndex + 1}"
                    );
                }
            }

            player.Picture($"by {(byPad ? "pad" : "keys")}{(framed ? " with frame" : "")}");
            player.Press(stop);
            Assert.False(player.Training.a_bIsPlaying);
            player.Wait(1);
        }
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Training_progress_is_kept_if_a_restart_or_maintenance_interrupts_it(bool byMaintenance)
    {
        var player = scenario.StartInTown().RegisterAsMercenary().OpenTraining().StartTraining();
        player.TrainUntil(() => player.MercenaryData.a_iMiniGameScore > 300);
        int score = player.MercenaryData.a_iMiniGameScore;
        if (byMaintenance)
        {
            scenario.Service.RoomServer.AnnounceMaintenance();
            player.RunTo(KQ_ResMGR.StartScene);

            // The training continued until the end of the maintenance countdown, so the score may have changed.
            score = player.MercenaryData.a_iMiniGameScore;
        }

        Assert.Equal(score, scenario.Restart(player).ReturnToTown().MercenaryData.a_iMiniGameScore);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Training_progress_is_kept_if_another_window_takes_the_account_over(bool asleep)
    {
        var player = scenario.StartInTown("Ada").RegisterAsMercenary().OpenTraining().StartTraining();
        player.TrainUntil(() => player.MercenaryData.a_iMiniGameScore > 300);
        player.Client.SetPaused(asleep);

        var other = scenario.Start("other");
        other.TapButton("text_key_ui_continue");
        other.WaitAndTap("Ada");
        other.SignIn();

        Assert.Equal(player.MercenaryData.a_iMiniGameScore, other.MercenaryData.a_iMiniGameScore);
    }

    [Fact]
    public void Training_progress_is_kept_if_the_account_reloads_meanwhile()
    {
        var player = scenario.StartInTown().RegisterAsMercenary().OpenTraining().StartTraining();

        // Targets that run out while the account loads reduce the score, so start with enough points.
        player.TrainUntil(() => player.MercenaryData.a_iMiniGameScore > 600);
        player.Account.a_bDBSync = false;
        player.LoadAgain().SettleInTown();

        int score = player.MercenaryData.a_iMiniGameScore;
        Assert.InRange(score, 300, 5000);
        Assert.Equal(score, scenario.Restart(player).ReturnToTown().MercenaryData.a_iMiniGameScore);
    }

    [Theory]
    [InlineData(3, 1, 50_000, "Normal training")]
    [InlineData(10, 2, 105_000, "Hard training")]
    public void Harder_training_has_a_higher_target_and_announces_jackpots_to_the_channel(
        int clears,
        byte slot,
        int target,
        string title
    )
    {
        var player = scenario
            .StartInTown("Ada", slot: slot, prepare: (hero, _) =>
            {
                var record = MercenaryRecord.Load(hero);
                record.Clears = clears;
                record.Save();
            })
            .RegisterAsMercenary();
        KQ_ResMGR.a_inst.a_iMiniGameClearCount[slot] = clears;
        player.OpenTraining().WaitForText(title);
        player.StartTraining().TrainUntil(() => !player.Training.a_bIsPlaying).Picture($"cleared_{clears}");
        Assert.InRange(player.MercenaryData.a_iMiniGameScore, target, target + 2000);
        Assert.InRange(player.MercenaryData.a_fMiniGamePlayTime, 70, 240);
        player.WaitAndTap("done");
        player.WaitFor(() => !KQ_ResMGR.a_inst.a_bMainGame);
        player.OpenTraining().WaitFor(() => player.CanTap("claim") && !player.Account.m_bAPIProcess);

        var (other, held, prize) = (scenario.StartInTown("Bo"), player.Account.GetResources(odin), 10 * (slot + 1));
        scenario.Rig(() => LocalRandom.Range(0, 5) >= 0 && LocalRandom.Range(0, 100) >= 97);
        player.Tap("claim");
        player.WaitForText("Pick a card.");
        player.Press(Key.Digit3);
        other.WaitForText($"Ada won Odin ×{prize} in training!");
        player.Picture($"jackpot_card_{clears}");
        Assert.Equal(held + prize, player.Account.GetResources(odin));
    }

    [Theory]
    [InlineData(KQ_API.kq_save_mini_game, -20, null, true)]
    [InlineData(KQ_API.kq_save_mini_game, 0, "table1", true)]
    [InlineData(KQ_API.kq_save_mini_game, 1, null, false)]
    [InlineData(KQ_API.kq_mini_game_clear, -20, null, true)]
    [InlineData(KQ_API.kq_mini_game_clear, 0, "table3", true)]
    [InlineData(KQ_API.kq_mini_game_clear, -1, null, false)]
    public void An_invalid_training_reply_is_retried_or_fails_and_a_clear_counts_once(
        KQ_API call,
        int code,
        string? lacking,
        bool retries
    )
    {
        var player = scenario.StartInTown().RegisterAsMercenary();
        bool clears = call == KQ_API.kq_mini_game_clear;
        int answers = 0;
        Player.Forge(call, reply =>
        {
            if (answers++ > 0)
                return;
            KQ_JSONCtrl.SetData(reply["table0"]![0]!, "Result", $"{code}");
            if (lacking != null)
                reply[lacking] = JsonNode.Array([]);
        });
        scenario.Advance(TimeSpan.FromSeconds(60));
        (player.MercenaryData.a_iMiniGameScore, player.MercenaryData.a_fMiniGamePlayTime) = (clears ? 20_000 : 700, 60);
        KQ_ResMGR.a_inst.a_bMainGame = !clears;
        player.OpenTraining().WaitAndTap(clears ? "claim" : "close");

        if (retries)
        {
            player.WaitForText(Localization.Get("text_key_error_connect"));
            Assert.Equal((0, false), (KQ_ResMGR.a_inst.a_iMiniGameClearCount[0], player.Shows("Training reward")));
            player.Answer("text_key_error_connect", "text_key_ui_popup_retry");
        }

        // If the service has accepted the change, the game does not repeat the call but reloads the account.
        player.WaitFor(() => answers == (code == -20 ? 2 : 1) && !player.Account.m_bAPIProcess);
        if (code == 0)
        {
            player.SettleInTown().AssertInSync();
            Assert.Equal(clears ? 0 : 700, player.MercenaryData.a_iMiniGameScore);
            return;
        }

        Assert.Equal((!retries, false), (player.Account.m_bAPIResultFail, KQ_ResMGR.a_inst.a_bMainGame));
        Assert.Equal(clears && retries ? 1 : 0, KQ_ResMGR.a_inst.a_iMiniGameClearCount[0]);
        if (clears && retries)
        {
            player.WaitForText("Pick a card.");
            player.AssertInSync();
        }
        else
        {
            player.OpenTraining().WaitFor(() => player.CanTap(clears ? "claim" : "go"));
        }
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Training_progress_is_kept_after_a_failed_save_even_if_the_hero_changes(bool changesHero)
    {
        var player = scenario.StartInTown().RegisterAsMercenary().OpenTraining().StartTraining();
        player.TrainUntil(() => player.MercenaryData.a_iMiniGameScore > 300);
        player.Back();
        int score = player.MercenaryData.a_iMiniGameScore;
        scenario.Faults.Fail(KQ_API.kq_save_mini_game, Fault.Refused, 2);
        player.Tap("close");
        player.Answer("text_key_error_connect", "text_key_ui_ignore").LoadAgain();
        player.GoTo(KQ_ResMGR.CharacterScene).SignIn();
        if (changesHero)
            player.StartAndReturn("saber");

        player = scenario.Restart(player).SignIn();
        Assert.Equal(score, player.Account.GetCharDB(0)!.a_vMercenaryData.a_iMiniGameScore);
    }

    [Fact]
    public void One_heros_training_progress_is_saved_before_another_hero_trains()
    {
        var player = scenario.StartInTown(
            prepare: (hero, _) =>
                Characters.Create(hero.Service, hero.Account, 1, KQ_InfluenceType.Deva, (int)KQ_ElementType.Fire)
        );
        player.RegisterAsMercenary();
        player.Ask(() =>
        {
            (player.MercenaryData.a_iMiniGameScore, player.MercenaryData.a_fMiniGamePlayTime) = (300, 20);
            KQ_ResMGR.a_inst.a_bMainGame = true;
            player.Account.ResetSlotIndex(1);
            return true;
        });
        scenario.Advance(TimeSpan.FromMinutes(1));
        player.OpenTraining().StartTraining().TrainUntil(() => player.MercenaryData.a_iMiniGameScore > 300);
        player.Back();
        player.Tap("close");
        player.WaitFor(() => player.Account.IsIdle && !KQ_ResMGR.a_inst.a_bMainGame);

        Assert.Equal(
            2,
            scenario.InService(service =>
                service.Db.QueryScalar<int>($"SELECT count(*) FROM mercenary WHERE score >= 300")
            )
        );
    }

    [Fact]
    public void A_training_is_rewarded_once_even_if_the_replies_to_its_requests_are_lost()
    {
        var player = scenario.StartInTown().RegisterAsMercenary().OpenTraining();
        scenario.Advance(TimeSpan.FromSeconds(60));
        (player.MercenaryData.a_iMiniGameScore, player.MercenaryData.a_fMiniGamePlayTime) = (20_000, 60);
        player.Ask(() => KQ_ResMGR.a_inst.a_bMainGame = true);
        player.LoseAnswer(scenario.Faults, KQ_API.kq_save_mini_game, () => player.Tap("close")).LoadAgain();
        player.OpenTraining().WaitFor(() => player.CanTap("claim") && !player.Account.m_bAPIProcess);
        player.LoseAnswer(scenario.Faults, KQ_API.kq_mini_game_clear, () => player.Tap("claim")).LoadAgain();

        scenario.Advance(TimeSpan.FromSeconds(10));
        player.OpenTraining().Wait(1);
        if (player.CanTap("claim"))
        {
            player.Tap("claim");
            player.WaitForText("Training reward");
        }

        Assert.Equal(1, scenario.InService(service => service.Db.QueryScalar<int>($"SELECT clears FROM mercenary")));
    }

    [Fact]
    public void A_new_players_first_training_is_easy_even_if_others_trained_on_this_computer()
    {
        var player = scenario.Start("Ada");
        player.Ask(() => KQ_ResMGR.a_inst.a_iMiniGameClearCount[0] = 9);
        for (int clear = 0; clear < 2; clear++)
        {
            player.Ask(() =>
            {
                KQ_ResMGR.a_inst.SaveMiniGameCount(0);
                return true;
            });
        }
        player = scenario.Restart(player).SignIn("Ada").CreateHero("burster");
        Assert.Equal(0, player.Ask(() => KQ_ResMGR.a_inst.a_iMiniGameClearCount[0]));
    }

    [Fact]
    public void Training_scores_follow_the_tables_for_grades_combos_and_penalties()
    {
        var player = scenario.StartInTown(slot: 1).RegisterAsMercenary();
        KQ_ResMGR.a_inst.a_iMiniGameClearCount[1] = 3;
        player.OpenTraining().StartTraining();
        var (game, rows) = (player.Training, KQ_MiniGameIconData.a_dicIconDATA);
        var (plain, gold, box) = (
            rows[KQ_ItemIconType.normal_saber][1],
            rows[KQ_ItemIconType.bonus][0],
            rows[KQ_ItemIconType.Empty][0]
        );

        // At the normal grade, the three targets are worth 137.5, 250 and -187 points. A ring of 0 means that the
        // target runs out without a hit.
        (KQ_MiniGameIconData Row, float Ring, int Score, string Rate)[] touches =
        [
            (plain, 0.5f, 0, "1.0"),
            (plain, 0.85f, 154, "1.1"),
            (plain, 1.06f, 437, "1.3"),
            (gold, 1.25f, 437, "1.3"),
            (gold, 0, 437, "1.3"),
            (box, 0, 437, "1.3"),
            (gold, 1, 1046, "1.6"),
            (plain, 1, 1432, "1.8"),
            (plain, 1, 1870, "2.1"),
            (plain, 1, 2334, "2.2"),
            (box, 1, 2147, "1.0"),
            (plain, 0, 2010, "1.0"),
            (plain, 0.79f, 1873, "1.0"),
        ];
        foreach (var (row, ring, score, rate) in touches)
        {
            var lane = game.a_vItemCtrls[2];
            lane.ResetCTRL([row]);
            lane.m_vFallFlange.Owner.LocalScale = new Vector3(ring);
            if (ring == 0)
                lane.DoMiss();
            else
                game.DoTouch();
            Assert.Equal((score, $"X{rate}"), (player.MercenaryData.a_iMiniGameScore, game.m_vComboRate.PlainText));
        }
    }

    [Fact]
    public void Training_rings_move_equally_at_any_frame_rate_and_idle_frames_allocate_nothing()
    {
        var player = scenario.StartInTown().RegisterAsMercenary();
        var runs = ((int[])[30, 60, 144])
            .Select(rate =>
            {
                player.OpenTraining().StartTraining();
                KQ_Util.RandomSeed(7);
                var rings = Enumerable
                    .Range(0, 40)
                    .Select(_ =>
                    {
                        player.Step(rate / 2, 1f / rate);
                        return player
                            .Training.a_vItemCtrls.Select(lane => lane.a_bShown ? lane.a_vTargetScale.X : 0)
                            .ToArray();
                    })
                    .ToList();
                player.Tap("close");
                player.WaitFor(() => !KQ_ResMGR.a_inst.a_bMainGame && !player.Account.m_bAPIProcess);
                return rings.SelectMany(ring => ring).ToList();
            })
            .ToList();

        const float frameOfFastestRing = 1.3f / 1.1f / 30;
        var inReach = runs[2].Index().Where(ring => ring.Item is > 0.5f and < 1.22f).ToList();
        Assert.InRange(inReach.Count, 10, 100);
        Assert.All(runs, run => inReach.ForEach(ring => Assert.Equal(ring.Item, run[ring.Index], frameOfFastestRing)));

        player.OpenTraining().StartTraining().TrainUntil(() => player.MercenaryData.a_iMiniGameScore > 500);
        player.WaitFor(() =>
            player.Training.a_vItemCtrls.Any(lane => lane is { a_bShown: true, a_vTargetScale.X: > 0.1f and < 0.2f })
            && player.MercenaryData.a_fMiniGamePlayTime % 1 < 0.7f
        );
        Assert.Equal(0, player.BytesOfFrames(30, seconds: 0.001f));

        var (lane, plain) = (
            player.Training.a_vItemCtrls[0],
            KQ_MiniGameIconData.a_dicIconDATA[KQ_ItemIconType.normal_buster][0]
        );
        Assert.Equal(
            0,
            Enumerable
                .Range(0, 4)
                .Min(_ =>
                {
                    player.MercenaryData.a_iMiniGameScore = 1000;
                    lane.ResetCTRL([plain]);
                    (lane.m_vItemFlangeScale.Delay, lane.m_vItemFlangeScale.Duration) = (0, 0.002f);
                    return Garbage.Of(() => player.TakeFrames(5, 0.001f), rounds: 1);
                })
        );
        Assert.Equal("900", player.TextOf("score"));
    }
}
