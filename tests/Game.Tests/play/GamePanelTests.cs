namespace Orvane.Game.Tests;

/// <summary>Tests what the panel at the top of a stage shows.</summary>
public sealed class GamePanelTests
{
    [Fact]
    public void The_countdown_warns_before_each_star_is_lost_and_stops_at_the_last()
    {
        // The third star is lost after 40 seconds and the second after 60. A warning begins 15 seconds before. The
        // countdown leaves out fractions of a second.
        using var game = new StageClient();

        game.Skip(24);
        AssertPanel(stars: "three", warning: null, countdown: "00:00:15");
        game.Skip(1);
        AssertPanel(stars: "three", warning: "losingThird", countdown: "00:00:14");

        // Now 41 seconds have passed, so the third star is lost.
        game.Skip(16);
        AssertPanel(stars: "two", warning: null, countdown: "00:00:19");
        game.Skip(5);
        AssertPanel(stars: "two", warning: "losingSecond", countdown: "00:00:14");

        // After 60 seconds, the second star is lost as well.
        game.Skip(14);
        AssertPanel(stars: "one", warning: null, countdown: "00:00:00");

        // The last star stays.
        game.Skip(70);
        AssertPanel(stars: "one", warning: null, countdown: "00:00:00");

        void AssertPanel(string stars, string? warning, string countdown)
        {
            Assert.Equal(stars, FindShown("three", "two", "one"));
            Assert.Equal(warning, FindShown("losingThird", "losingSecond"));
            Assert.Equal(countdown, game.TextOf("countdown"));
        }

        string? FindShown(params string[] names) => names.SingleOrDefault(name => game.Find(name) != null);
    }

    /// <summary>Allocated memory has to be cleaned up later, which interrupts the game for a moment.</summary>
    [Fact]
    public void The_game_panel_allocates_nothing_while_health_experience_gold_and_time_change()
    {
        using var game = new StageClient();
        game.Wait(3);
        string[] names = ["lifeValue", "expValue", "countdown", "goldValue"];
        var labels = Array.ConvertAll(names, name => game.Widget(name).Get<Label>()!);
        string[] textsBefore = GetDrawnTexts();

        // From now on, all these values change in every frame.
        new SceneObject("changes").Add(new ConstantChanges(game.Stage.a_vMainChar!, labels));

        Assert.Equal(0, game.BytesOfFrames(70));

        // All labels have really changed, and are drawn as they are now.
        Assert.All(textsBefore.Zip(GetDrawnTexts()), texts => Assert.NotEqual(texts.First, texts.Second));
        Assert.Equal(labels.Select(label => label.Text), GetDrawnTexts());

        string[] GetDrawnTexts() => Array.ConvertAll(labels, label => label.Block.Letters.ToString());
    }

    /// <summary>From a million on, the panel shows thousands.</summary>
    [Theory]
    [InlineData(999_999, "999,999")]
    [InlineData(1_000_000, "1,000K")]
    public void Adventures_show_the_gold_that_was_earned(long gold, string expectedText)
    {
        using var game = new StageClient(KQ_StageType.mission);

        game.EarnGold(gold);

        Assert.Equal(expectedText, game.TextOf("goldValue"));
    }

    /// <summary>
    /// Fields are the battlefield and the trials ("subjugate"). The gold of each minute is 60 times that of a second,
    /// which is rounded down: 1500 in 90 seconds are 16 a second.
    /// </summary>
    [Theory]
    [InlineData(KQ_StageType.battlefield, 1500, "1,500 (960/min)")]
    [InlineData(KQ_StageType.subjugate, 9_000_000, "9,000K (6,000,000/min)")]
    public void Fields_show_the_gold_in_total_and_for_each_minute(KQ_StageType type, long gold, string expectedText)
    {
        using var game = new StageClient(type);
        game.Skip(90);

        game.EarnGold(gold);

        Assert.Equal(expectedText, game.Panel.m_vCurrentGainItemLabel![0]!.Text);

        // In fields, the player can also choose whether auto-play stays in one place.
        Assert.True(game.CanTap("free"));
    }

    /// <summary>"Mission" is the adventure, and "subjugate" is a trial.</summary>
    [Theory]
    [InlineData(KQ_StageType.mission, "pause countdown gold")]
    [InlineData(KQ_StageType.subjugate, "pause played free channel trialPlayers")]
    [InlineData(KQ_StageType.battlefield, "pause played free channel teams")]
    [InlineData(KQ_StageType.raid, "pause played damageBoard")]
    [InlineData(KQ_StageType.arena, "leave played")]
    [InlineData(KQ_StageType.plunder, "pause played teams plunder")]
    [InlineData(KQ_StageType.melee, "pause played field")]
    [InlineData(KQ_StageType.freefight, "pause played fighters")]
    public void Each_mode_shows_its_own_controls_and_panels(KQ_StageType type, string expectedWidgets)
    {
        string[] widgetsOfSomeModes =
        [
            "pause",
            "leave",
            "countdown",
            "played",
            "gold",
            "free",
            "channel",
            "damageBoard",
            "trialPlayers",
            "teams",
            "plunder",
            "field",
            "fighters",
        ];
        using var game = new StageClient(type);
        game.Stage.DoUpdateChannelLabel();
        game.Step();

        var shownWidgets = widgetsOfSomeModes.Where(name => game.Find(name) != null);

        Assert.Equal(expectedWidgets, string.Join(' ', shownWidgets));
    }

    [Fact]
    public void A_repeated_run_uses_auto_play_until_the_player_cancels_it()
    {
        // The player has chosen to repeat the stage.
        using var game = new StageClient(prepare: () => KQ_GameMGR.a_bConsecutivelyFlag = true);
        Assert.True(game.Stage.a_vMainChar!.a_isAutoPlay);
        Assert.True(game.CanTap("autoSkills"));
        game.Picture("repeating");

        // The player cancels the repetition, and confirms that.
        game.Tap("repeating");
        game.Answer("text_key_ui_ask_cancel_consecutively", "text_key_ui_ok");

        Assert.False(KQ_GameMGR.a_bConsecutivelyFlag);
        Assert.Null(game.Find("repeating"));
    }

    /// <summary>The wait began a second ago. A player with the greatest number of points gets no more.</summary>
    [Theory]
    [InlineData(0, 59, "58:59")]
    [InlineData(0, 125, "2h")]
    [InlineData(1000, 5, "Max")]
    public void The_game_panel_shows_the_time_until_the_next_adventure_point(
        long ownedPoints,
        int minutesForEachPoint,
        string expectedText
    )
    {
        const int maxPoints = 60;
        using var game = new StageClient();
        var account = SampleGame.Account;
        var panel = game.Panel;
        TestTables.Fill(
            KQ_ChartType.Resource,
            $"iID=1 iType={(int)KQ_ResourceType.adv_point} iCountMAX={maxPoints} iChargeTime={minutesForEachPoint}"
        );

        // The current layout has no label for this, so use another one.
        panel.m_vAdPointObj = panel.Owner;
        panel.m_vAdPointChargeTimeLabel = panel.m_vCharEXPValue;
        account.SetResources(KQ_ResourceType.adv_point, ownedPoints);
        account.ChargeResource(KQ_ResourceType.adv_point);
        game.Skip(1);

        panel.UpdateADPoint();

        Assert.Equal(expectedText, panel.m_vCharEXPValue!.Text);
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
