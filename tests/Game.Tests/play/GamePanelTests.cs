namespace Orvane.Game.Tests;

/// <summary>Tests what the panel at the top of a stage shows.</summary>
public sealed class GamePanelTests
{
    private const KQ_StageType Adventure = KQ_StageType.mission;
    private const KQ_StageType Trial = KQ_StageType.subjugate;

    /// <summary>The button with which the player chooses whether auto-play stays in one place.</summary>
    private const string AutoPlayRangeButton = "free";

    private static readonly string[] WidgetsThatDependOnMode =
    [
        "pause",
        "leave",
        "countdown",
        "played",
        "gold",
        AutoPlayRangeButton,
        "channel",
        "damageBoard",
        "trialPlayers",
        "teams",
        "plunder",
        "field",
        "fighters",
    ];

    /// <summary>The third star is lost after 40 seconds, and the second after 60. The last one stays.</summary>
    [Fact]
    public void The_panel_counts_down_to_the_loss_of_the_next_star_and_warns_in_the_last_15_seconds()
    {
        using var game = new StageClient();
        int currentSecond = 0;

        // The stage has begun a moment before second 0, so a little less than 40 - 24 = 16 seconds are left. The
        // countdown leaves out fractions of a second.
        AssertPanel(second: 24, stars: "three", countdown: "00:00:15", warning: null);
        AssertPanel(second: 25, stars: "three", countdown: "00:00:14", warning: "losingThird");

        // When the third star is lost, the countdown to the loss of the second one begins with exactly 20 seconds.
        AssertPanel(second: 41, stars: "two", countdown: "00:00:19", warning: null);
        AssertPanel(second: 46, stars: "two", countdown: "00:00:14", warning: "losingSecond");

        AssertPanel(second: 60, stars: "one", countdown: "00:00:00", warning: null);
        AssertPanel(second: 130, stars: "one", countdown: "00:00:00", warning: null);

        void AssertPanel(int second, string stars, string countdown, string? warning)
        {
            game.SkipSeconds(second - currentSecond);
            currentSecond = second;
            Assert.Equal(stars, FindShown("three", "two", "one"));
            Assert.Equal(countdown, game.TextOf("countdown"));
            Assert.Equal(warning, FindShown("losingThird", "losingSecond"));
        }

        string? FindShown(params string[] names) => names.SingleOrDefault(name => game.Find(name) != null);
    }

    /// <summary>Allocated memory has to be cleaned up later, which interrupts the game for a moment.</summary>
    [Fact]
    public void The_game_panel_allocates_no_memory_while_health_experience_gold_and_time_change()
    {
        using var game = new StageClient();

        // The start of a stage may allocate memory, so wait until it is over.
        game.Wait(3);

        string[] names = ["lifeValue", "expValue", "goldValue", "countdown"];
        var labels = Array.ConvertAll(names, name => game.Widget(name).Get<Label>()!);
        string[] textsBefore = GetDrawnTexts();

        // From now on, all four values change in every frame.
        new SceneObject("changes").Add(new ConstantChanges(game.Stage.a_vMainChar!, labels));
        long allocatedBytes = game.BytesAllocatedInFrames(70);

        Assert.Equal(0, allocatedBytes);

        // Make sure that the panel has really drawn the new values.
        string[] textsAfter = GetDrawnTexts();
        Assert.Equal(labels.Select(label => label.Text), textsAfter);
        for (int i = 0; i < labels.Length; i++)
            Assert.NotEqual(textsBefore[i], textsAfter[i]);

        string[] GetDrawnTexts() => Array.ConvertAll(labels, label => label.Block.Letters.ToString());
    }

    /// <summary>From a million on, the panel shows thousands.</summary>
    [Theory]
    [InlineData(999_999, "999,999")]
    [InlineData(1_000_000, "1,000K")]
    public void Adventures_show_the_gold_that_was_earned(long gold, string expectedText)
    {
        using var game = new StageClient(Adventure);

        game.EarnGold(gold);

        Assert.Equal(expectedText, game.TextOf("goldValue"));
    }

    /// <summary>The hero earns the gold in 100 seconds.</summary>
    [Theory]
    [InlineData(KQ_StageType.battlefield, 1_050, "1,050 (600/min)")] // 10.5 gold a second count as 10.
    [InlineData(Trial, 10_000_000, "10,000K (6,000,000/min)")] // 100,000 gold a second.
    public void Battlefields_and_trials_show_the_gold_in_total_and_for_each_minute(
        KQ_StageType type,
        long gold,
        string expectedText
    )
    {
        using var game = new StageClient(type);
        game.SkipSeconds(100);

        game.EarnGold(gold);

        var goldLabel = game.Panel.m_vCurrentGainItemLabel![0]!;
        Assert.Equal(expectedText, goldLabel.Text);
    }

    /// <summary>Each row has a mode, and the parts of the panel that it shows.</summary>
    [Theory]
    [InlineData(Adventure, "pause", "countdown", "gold")]
    [InlineData(Trial, "pause", "played", AutoPlayRangeButton, "channel", "trialPlayers")]
    [InlineData(KQ_StageType.battlefield, "pause", "played", AutoPlayRangeButton, "channel", "teams")]
    [InlineData(KQ_StageType.raid, "pause", "played", "damageBoard")]
    [InlineData(KQ_StageType.arena, "leave", "played")]
    [InlineData(KQ_StageType.plunder, "pause", "played", "teams", "plunder")]
    [InlineData(KQ_StageType.melee, "pause", "played", "field")]
    [InlineData(KQ_StageType.freefight, "pause", "played", "fighters")]
    public void Each_mode_shows_its_own_controls_and_panels(KQ_StageType type, params string[] expectedWidgets)
    {
        using var game = new StageClient(type);

        // The game does this when the player enters a room. Some modes then show the number of the room, the channel.
        game.Stage.DoUpdateChannelLabel();
        game.Step();

        var shownWidgets = WidgetsThatDependOnMode.Where(name => game.Find(name) != null);
        Assert.Equal(expectedWidgets, shownWidgets);

        // Where this button is shown, it can also be used.
        Assert.Equal(expectedWidgets.Contains(AutoPlayRangeButton), game.CanTap(AutoPlayRangeButton));
    }

    [Fact]
    public void Auto_play_is_on_during_a_repeated_run_and_the_player_can_cancel_the_repetition()
    {
        // The player has chosen to repeat the stage.
        using var game = new StageClient(prepare: () => KQ_GameMGR.a_bConsecutivelyFlag = true);
        Assert.True(game.Stage.a_vMainChar!.a_isAutoPlay);
        Assert.True(game.CanTap("autoSkills"));
        game.Picture("repeating");

        // The game asks whether the player really wants to cancel the repetition.
        game.Tap("repeating");
        game.AnswerMessageBox("text_key_ui_ask_cancel_consecutively", "text_key_ui_ok");

        Assert.False(KQ_GameMGR.a_bConsecutivelyFlag);
        Assert.Null(game.Find("repeating"));
    }

    [Fact]
    public void The_game_panel_shows_the_time_until_the_next_adventure_point()
    {
        const int maxPoints = 60;
        using var game = new StageClient();

        // The current layout does not show this time, so let the panel write it to the label for experience.
        game.Panel.m_vAdPointObj = game.Panel.Owner;
        game.Panel.m_vAdPointChargeTimeLabel = game.Panel.m_vCharEXPValue!;

        // One second after the wait for the next point has begun, almost 59 minutes are left.
        Assert.Equal("58:59", TimeAfterOneSecond(game, ownedPoints: 0, maxPoints, minutesForEachPoint: 59));

        // If more than an hour is left, the panel shows only whole hours.
        Assert.Equal("2h", TimeAfterOneSecond(game, ownedPoints: 0, maxPoints, minutesForEachPoint: 125));

        // A player with the greatest number of points gets no more.
        Assert.Equal("Max", TimeAfterOneSecond(game, ownedPoints: maxPoints, maxPoints, minutesForEachPoint: 59));
    }

    /// <summary>
    /// Lets the wait for the next adventure point begin, and returns what the panel shows after a second.
    /// </summary>
    private static string TimeAfterOneSecond(StageClient game, int ownedPoints, int maxPoints, int minutesForEachPoint)
    {
        TestTables.ReplaceTable(
            KQ_ChartType.Resource,
            $"iID=1 iType={(int)KQ_ResourceType.adv_point} iCountMAX={maxPoints} iChargeTime={minutesForEachPoint}"
        );
        SampleGame.Account.SetResources(KQ_ResourceType.adv_point, ownedPoints);
        SampleGame.Account.ChargeResource(KQ_ResourceType.adv_point);
        game.SkipSeconds(1);
        game.Panel.UpdateADPoint();
        return game.Panel.m_vAdPointChargeTimeLabel!.Text;
    }

    /// <summary>Changes the hero's values in every frame, and lays out their labels as rendering would.</summary>
    private sealed class ConstantChanges(KQ_CharacterCtrl hero, Label[] labels) : Component
    {
        protected override void OnFrame()
        {
            hero.SetHP(hero.a_iHP - 1);
            hero.a_vUnitBaseDB!.a_lEXP = 1 + Time.Frame % 20;
            ((KQ_PlayUI)KQ_UIBase.a_vCurrentUI!).a_vGamePanel!.UpdateExpValue();
            hero.AddGold(7);
            foreach (var label in labels)
                _ = label.Block;
        }
    }
}
