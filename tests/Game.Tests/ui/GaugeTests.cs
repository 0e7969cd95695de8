namespace Orvane.Game.Tests;

public sealed class GaugeTests : IDisposable
{
    private readonly ScreenClient game = new();

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData(0, 0, 0, "0 %")]
    [InlineData(0.001, 0, 0.004, "1 %")]
    [InlineData(0.2, 0, 0.8, "20 %")]
    [InlineData(0.201, 0, 0.804, "21 %")]
    [InlineData(0.25, 0, 1, "25 %")]
    [InlineData(0.26, 1, 0.04, "26 %")]
    [InlineData(1.5, 3, 1, "100 %")]
    [InlineData(-2, 0, 0, "0 %")]
    [InlineData(float.NaN, 0, 0, "0 %")]
    public void A_gauge_with_several_bars_shows_one_partly_filled_bar(float share, int bar, float fill, string percent)
    {
        var gauge = FourBars();
        gauge.InitValue(share);

        var shown = Assert.Single(gauge.Owner.FindAll<Sprite>());
        Assert.Same(gauge.m_vGaugeUI![bar], shown);
        Assert.Equal(fill, shown.Fill, 0.0001);
        Assert.Equal((percent, $"{bar + 1}"), (gauge.m_vAmountUI!.Text, gauge.m_vStepUI!.Text));
    }

    [Fact]
    public void A_gauge_runs_callbacks_at_the_start_steps_and_end_of_a_change()
    {
        var gauge = FourBars();
        gauge.ResetValue(0.3f);
        gauge.ResetValue(0.3f);
        game.Wait(1.9f);
        Assert.Equal(["down", "step down", "step down"], game.Ran);
        game.Wait(0.2f);
        Assert.Equal(("fallen", 0.3f), (game.Ran[^1], gauge.a_fAmount));

        game.Ran.Clear();
        gauge.ResetValue(1);
        gauge.ResetValue(0.6f);
        game.Wait(2);
        gauge.InitValue(0);
        gauge.InitValue(1);
        Assert.Equal(
            ["up", "high", "up", "not high", "step up", "risen", "set", "low", "set", "high", "not low"],
            game.Ran
        );
    }

    [Fact]
    public void A_gauge_keeps_a_target_set_before_it_was_first_shown()
    {
        var gauge = game.Make("""<object active="false"><KQ_GaugeCtrl m_fAmount="1" /></object>""")
            .Get<KQ_GaugeCtrl>()!;
        gauge.ResetValue(0.5f);
        gauge.Owner.SetActive(true);
        game.Wait(1);

        Assert.Equal(0.5f, gauge.a_fAmount);
    }

    [Theory]
    [InlineData("text_key_ui_arena", "Arena", "Raid")]
    [InlineData("{Aldric}", "{Aldric}", "text_key_ui_raid_title")]
    public void The_first_caption_decides_whether_a_gauge_shows_text_keys_or_names(
        string first,
        string firstShown,
        string secondShown
    )
    {
        var gauge = Open<KQ_GaugeCtrl>("ui_gauge_boss");
        gauge.ResetNameKEY(first);
        game.Step();
        Assert.Equal(firstShown, gauge.m_vNameUI!.Text);
        gauge.ResetNameKEY("text_key_ui_raid_title");
        game.Step();
        Assert.Equal(secondShown, gauge.m_vNameUI.Text);
    }

    [Theory]
    [InlineData(0, 0.25, "700", "25%", "75%")]
    [InlineData(1, 0.25, "300", "75%", "25%")]
    [InlineData(null, 0, "300", "%", "100%")]
    public void A_two_way_gauge_shows_the_players_team_on_the_left(
        int? team,
        float share,
        string value,
        string left,
        string right
    )
    {
        var gauge = Open<KQ_GaugeCtrl>("ui_gauge_two_way");
        if (team != null)
        {
            new SceneObject("stage")
                .Add<Stage>()
                .Enter(new SceneObject("hero").Add(new KQ_CharacterCtrl { a_vTeam = (byte)team }));
        }
        gauge.InitValue(0.5f);
        gauge.InitValue(share);
        gauge.ResetValueUI(300, 1000);

        var sides = gauge.m_vTwoWayGaugeCtrl!;
        Assert.Equal(
            [left, right],
            sides.m_vHPPercent!.OrderBy(label => label!.Owner.Position.X).Select(label => label!.Text)
        );
        Assert.Equal(team == 1, sides.m_vSymbol![0]!.Owner.LocalPosition.X > 0);
        Assert.Equal(team == 1, sides.m_vHPBar!.Owner.Right.X < 0);
        Assert.Equal(value, gauge.m_vValueUI!.Text);
    }

    [Fact]
    public void The_opponent_gauge_follows_their_health_and_allocates_nothing()
    {
        TestTables.Load();
        var gauge = Open<KQ_RealTimeGaugeCtrl>("ui_gauge_opponent");
        var boss = Open<KQ_GaugeCtrl>("ui_gauge_boss");
        var opponent = new SceneObject("opponent").Add(new KQ_CharacterCtrl { a_strNickName = "Kestrel" });
        new SceneObject("stage").Add<Stage>();
        gauge.ResetTargetINFO(opponent);
        Assert.False(gauge.Owner.Active);

        var record = TestTables.Charts.a_vAccountCtrl.GetCharacterDB(1)!;
        record.UpdateSTATs();
        opponent.ResetDB(record, null, default, default, default, 0, 0);
        gauge.ResetTargetINFO(opponent);
        opponent.a_iHP = opponent.a_iMaxHP / 4;
        game.Step();
        Assert.Equal(
            ["Kestrel", $"{opponent.a_iHP}", "Lv. 1 · AI"],
            gauge.Owner.FindAll<Label>().Select(label => label.Text)
        );
        Assert.Equal(0.25, gauge.m_vBar!.m_vGaugeUI![0]!.Fill, 0.01);
        Assert.Equal(record.a_strUIIcon, gauge.m_vCharFaceSprite!.SpriteName);

        boss.InitValue(0.99f);
        boss.m_fDownSpeed = 0.01f;
        boss.ResetValue(0);
        Assert.Equal(0, game.BytesOfFrames());
    }

    private T Open<T>(string template)
        where T : Component => game.Screen.AddPopup<T>("Prefabs/UI/Common/" + template)!;

    private KQ_GaugeCtrl FourBars()
    {
        var gauge = game.Make(
                """
                <object>
                  <KQ_GaugeCtrl m_vGaugeUI="#a #b #c #d" m_vAmountUI="#percent" m_vStepUI="#step" m_fAmount="0.8" />
                  <sprite id="a" /><sprite id="b" active="false" /><sprite id="c" active="false" />
                  <sprite id="d" active="false" />
                  <label id="percent" /><label id="step" />
                </object>
                """
            )
            .Get<KQ_GaugeCtrl>()!;
        (gauge.m_vOnEnterDown, gauge.m_vOnStepDown, gauge.m_vOnExitDown) = (
            [game.Note("down")],
            [game.Note("step down")],
            [game.Note("fallen")]
        );
        (gauge.m_vOnEnterUp, gauge.m_vOnStepUp, gauge.m_vOnExitUp) = (
            [game.Note("up")],
            [game.Note("step up")],
            [game.Note("risen")]
        );
        (gauge.m_vOnEnterHigh, gauge.m_vOnExitHigh) = ([game.Note("high")], [game.Note("not high")]);
        (gauge.m_vOnEnterLow, gauge.m_vOnExitLow) = ([game.Note("low")], [game.Note("not low")]);
        gauge.m_vOnInitValue = [game.Note("set")];
        return gauge;
    }

    private sealed class Stage : KQ_PlayUI
    {
        public void Enter(KQ_CharacterCtrl hero) => m_vMainChar = hero;
    }
}
