namespace Orvane.Game.Tests;

public sealed class GamePanelTests
{
    [Fact]
    public void The_countdown_warns_before_each_star_is_lost_and_stops_at_the_last()
    {
        using var game = new StageClient();
        (int Seconds, string Stars, string? Warning, string Left)[] moments =
        [
            (24, "three", null, "00:00:15"),
            (1, "three", "losingThird", "00:00:14"),
            (16, "two", null, "00:00:19"),
            (5, "two", "losingSecond", "00:00:14"),
            (14, "one", null, "00:00:00"),
            (70, "one", null, "00:00:00"),
        ];
        foreach (var (seconds, stars, warning, left) in moments)
        {
            game.Skip(seconds);
            Assert.Equal(
                (stars, warning, left),
                (Shown("three", "two", "one"), Shown("losingThird", "losingSecond"), game.TextOf("countdown"))
            );
        }

        string? Shown(params string[] names) => names.SingleOrDefault(name => game.Find(name) != null);
    }

    [Fact]
    public void The_game_panel_allocates_nothing_while_health_experience_gold_and_time_change()
    {
        using var game = new StageClient();
        game.Wait(3);
        var hero = ((KQ_PlayUI)KQ_UIBase.a_vCurrentUI!).a_vMainChar!;
        var labels = Array.ConvertAll(["lifeValue", "expValue", "countdown", "goldValue"], name =>
            game.Widget(name).Get<Label>()!
        );
        string[] before = Drawn();
        new SceneObject("wear").Add(new Wear(hero, labels));

        Assert.Equal(0, game.BytesOfFrames(70));
        Assert.All(before.Zip(Drawn()), pair => Assert.NotEqual(pair.First, pair.Second));
        Assert.Equal(Array.ConvertAll(labels, label => label.Text), Drawn());

        string[] Drawn() => Array.ConvertAll(labels, label => label.Block.Letters.ToString());
    }

    [Theory]
    [InlineData(KQ_StageType.mission, 999_999, "999,999")]
    [InlineData(KQ_StageType.mission, 1_000_000, "1,000K")]
    [InlineData(KQ_StageType.battlefield, 1500, "1,500 (960/min)")]
    [InlineData(KQ_StageType.subjugate, 9_000_000, "9,000K (6,000,000/min)")]
    public void The_game_panel_shows_gold_in_the_format_of_the_mode(KQ_StageType kind, long gold, string text)
    {
        using var game = new StageClient($"btType={(int)kind}");
        game.Skip(90);
        game.Hero.AddGold(gold);
        game.Hero.EventGold(gold);

        Assert.Equal(text, game.Panel.m_vCurrentGainItemLabel![0]!.Text);
        Assert.Equal(kind == KQ_StageType.mission, game.Find("gold") != null);
        Assert.Equal(kind != KQ_StageType.mission, game.CanTap("free"));
    }

    [Theory]
    [InlineData(KQ_StageType.mission, "pause countdown gold")]
    [InlineData(KQ_StageType.subjugate, "pause played free channel trialPlayers")]
    [InlineData(KQ_StageType.battlefield, "pause played free channel teams")]
    [InlineData(KQ_StageType.raid, "pause played damageBoard")]
    [InlineData(KQ_StageType.arena, "leave played")]
    [InlineData(KQ_StageType.plunder, "pause played teams plunder")]
    [InlineData(KQ_StageType.melee, "pause played field")]
    [InlineData(KQ_StageType.freefight, "pause played fighters")]
    public void Each_mode_shows_its_own_controls_and_panels(KQ_StageType kind, string shown)
    {
        string[] widgets =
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
        using var game = new StageClient($"btType={(int)kind}");
        game.Stage.DoUpdateChannelLabel();
        game.Step();

        Assert.Equal(shown, string.Join(' ', widgets.Where(name => game.Find(name) != null)));
    }

    [Fact]
    public void A_repeated_run_uses_auto_play_until_the_player_cancels_it()
    {
        using var game = new StageClient(prepare: () => KQ_GameMGR.a_bConsecutivelyFlag = true);
        Assert.True(game.Stage.a_vMainChar!.a_isAutoPlay && game.CanTap("autoSkills"));
        game.Picture("repeating");

        game.Tap("repeating");
        game.Answer("text_key_ui_ask_cancel_consecutively", "text_key_ui_ok");

        Assert.Equal((false, null), (KQ_GameMGR.a_bConsecutivelyFlag, game.Find("repeating")));
    }

    [Theory]
    [InlineData(0, 59, "58:59")]
    [InlineData(0, 125, "2h")]
    [InlineData(1000, 5, "Max")]
    public void The_game_panel_shows_the_time_until_the_next_adventure_point(long held, int minutes, string wait)
    {
        using var game = new StageClient();
        var (account, panel) = (SampleGame.Account, game.Panel);
        TestTables.Fill(KQ_ChartType.Resource, $"iID=1 iType=301 iCountMAX=60 iChargeTime={minutes}");
        (panel.m_vAdPointObj, panel.m_vAdPointChargeTimeLabel) = (panel.Owner, panel.m_vCharEXPValue);
        account.SetResources(KQ_ResourceType.adv_point, held);
        account.ChargeResource(KQ_ResourceType.adv_point);
        game.Skip(1);

        panel.UpdateADPoint();

        Assert.Equal(wait, panel.m_vCharEXPValue!.Text);
    }

    /// <summary>Changes the hero's values in every frame, and lays out their labels as rendering would.</summary>
    private sealed class Wear(KQ_CharacterCtrl hero, Label[] labels) : Component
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
