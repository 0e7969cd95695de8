using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

public sealed class TrainingScenarios : IDisposable
{
    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void A_training_is_kept_over_a_restart_and_its_clear_pays_the_picked_card()
    {
        var player = scenario.StartInTown().RegisterAsMercenary().OpenTraining();
        player.Picture("ready");
        player.Press(Key.Enter);
        player.Picture("countdown", 0.9f);
        player.Back();
        player.Pass(3);
        Assert.False(player.Training.a_bIsPlaying);
        player.StartTraining().TrainUntil(() => player.MercenaryData.a_iMiniGameScore > 1500).Picture("play", 0.15f);

        // A frozen ring scores nothing, however well it stands.
        player.TrainUntil(() => player.Training.a_vItemCtrls.Any(lane => lane is { a_bShown: true, a_vTargetScale.X: > 0.82f and < 0.9f }));
        player.Back();
        var (score, seconds) = (player.MercenaryData.a_iMiniGameScore, player.MercenaryData.a_fMiniGamePlayTime);
        Array.ForEach([Key.Digit1, Key.Digit2, Key.Digit3, Key.Digit4, Key.Digit5, Key.Space], key => player.Press(key));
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
        var before = ((KQ_ResourceType[])[gold, odin, hp_potion, .. Enumerable.Range(0, 5).Select(element => fire_halcon + element)])
            .ToDictionary(type => type, type => player.Account.GetResources(type));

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
        Assert.Equal($"{player.Account.GetResources(won) - held:N0}", view.m_vIconCards[picked].m_vMaterialItemLabel!.PlainText);
        player.Press(Key.Enter);
        player.Pass(0.3f);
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

    [Fact]
    public void Grades_combo_and_penalties_add_up_as_the_tables_say()
    {
        var player = scenario.StartInTown(slot: 1).RegisterAsMercenary();
        KQ_ResMGR.a_inst.a_iMiniGameClearCount[1] = 3;
        player.OpenTraining().StartTraining();
        var (game, rows) = (player.Training, KQ_MiniGameIconData.a_dicIconDATA);
        var (plain, gold, box) = (rows[KQ_ItemIconType.normal_saber][1], rows[KQ_ItemIconType.bonus][0], rows[KQ_ItemIconType.Empty][0]);

        // The normal grade makes them worth 137.5, 250 and -187. A ring of 0 is one that runs out.
        (KQ_MiniGameIconData Row, float Ring, int Score, string Rate)[] touches =
        [
            (plain, 0.5f, 0, "1.0"), (plain, 0.85f, 154, "1.1"), (plain, 1.06f, 437, "1.3"), (gold, 1.25f, 437, "1.3"),
            (gold, 0, 437, "1.3"), (box, 0, 437, "1.3"), (gold, 1, 1046, "1.6"), (plain, 1, 1432, "1.8"),
            (plain, 1, 1870, "2.1"), (plain, 1, 2334, "2.2"), (box, 1, 2147, "1.0"), (plain, 0, 2010, "1.0"), (plain, 0.79f, 1873, "1.0"),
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
            Assert.Equal((score, $"×{rate}"), (player.MercenaryData.a_iMiniGameScore, game.m_vComboRate.PlainText));
        }
    }

    [Fact]
    public void The_rings_keep_their_beat_at_any_frame_rate_and_a_calm_frame_makes_no_garbage()
    {
        var player = scenario.StartInTown().RegisterAsMercenary();
        var runs = ((int[])[30, 60, 144]).Select(rate =>
        {
            player.OpenTraining().StartTraining();
            KQ_Util.RandomSeed(7);
            var rings = Enumerable.Range(0, 40).Select(_ =>
            {
                player.Step(rate / 2, 1f / rate);
                return player.Training.a_vItemCtrls.Select(lane => lane.a_bShown ? lane.a_vTargetScale.X : 0).ToArray();
            }).ToList();
            player.Tap("close");
            player.WaitFor(() => !KQ_ResMGR.a_inst.a_bMainGame && !player.Account.m_bAPIProcess);
            return rings.SelectMany(ring => ring).ToList();
        }).ToList();

        const float frameOfFastestRing = 1.3f / 1.1f / 30;
        var inReach = runs[2].Index().Where(ring => ring.Item is > 0.5f and < 1.22f).ToList();
        Assert.InRange(inReach.Count, 10, 100);
        Assert.All(runs, run => inReach.ForEach(ring => Assert.Equal(ring.Item, run[ring.Index], frameOfFastestRing)));

        player.OpenTraining().StartTraining().TrainUntil(() => player.MercenaryData.a_iMiniGameScore > 500);
        player.WaitFor(() => player.Training.a_vItemCtrls.Any(lane => lane is { a_bShown: true, a_vTargetScale.X: > 0.1f and < 0.2f })
            && player.MercenaryData.a_fMiniGamePlayTime % 1 < 0.7f);
        Assert.Equal(0, player.BytesOfFrames(30, seconds: 0.001f));
    }
}
