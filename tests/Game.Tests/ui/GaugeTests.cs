namespace Orvane.Game.Tests;

/// <summary>
/// Tests gauges, such as health bars. Their value is between 0 and 1, and moves smoothly if it changes. A gauge can
/// have several bars, which empty one after another.
/// </summary>
public sealed class GaugeTests : IDisposable
{
    private readonly ScreenClient game = new();

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData(0, 1, 0)]
    [InlineData(0.2f, 1, 0.8f)] // Each bar stands for 0.25.
    [InlineData(0.25f, 1, 1)] // Exactly between two bars, the lower one is full.
    [InlineData(0.26f, 2, 0.04f)] // Of the second bar, 0.01 is left.
    [InlineData(1.5f, 4, 1)]
    public void Of_four_bars_only_the_one_that_is_being_emptied_is_visible(float value, int bar, float filledPart)
    {
        var gauge = CreateGaugeWithFourBars();

        gauge.InitValue(value);

        var visibleBar = Assert.Single(gauge.Owner.FindAll<Sprite>());
        Assert.Same(gauge.m_vGaugeUI![bar - 1], visibleBar);
        Assert.Equal(filledPart, visibleBar.Fill, 0.0001f);
        // The gauge also shows the number of the bar.
        Assert.Equal($"{bar}", gauge.m_vStepUI!.Text);
    }

    [Fact]
    public void A_gauge_shows_its_value_as_a_percentage_that_is_rounded_up()
    {
        var gauge = CreateGaugeWithFourBars();
        Assert.Equal("20 %", PercentageFor(0.2f));
        Assert.Equal("21 %", PercentageFor(0.201f));

        // A unit with very little health is not dead.
        Assert.Equal("1 %", PercentageFor(0.001f));
        Assert.Equal("0 %", PercentageFor(0));

        string PercentageFor(float value)
        {
            gauge.InitValue(value);
            return gauge.m_vAmountUI!.Text;
        }
    }

    [Theory]
    [InlineData(1.5f, "100 %")]
    [InlineData(-2, "0 %")]
    [InlineData(float.NaN, "0 %")] // This is the result of 0 / 0.
    public void A_value_out_of_range_is_shown_as_full_or_empty(float value, string text)
    {
        var gauge = CreateGaugeWithFourBars();

        gauge.InitValue(value);

        Assert.Equal(text, gauge.m_vAmountUI!.Text);
    }

    [Fact]
    public void A_falling_gauge_runs_callbacks_when_it_begins_when_it_empties_a_bar_and_when_it_ends()
    {
        // The gauge falls from 0.8 to 0.3, which means from 3.2 to 1.2 of its four bars. It takes a second for each
        // bar.
        var gauge = CreateGaugeWithFourBars();
        gauge.ResetValue(0.3f);
        Assert.Equal(["falls"], game.Ran);

        // The same value again changes nothing.
        gauge.ResetValue(0.3f);
        game.Wait(1.9f);
        Assert.Equal(["falls", "bar emptied", "bar emptied"], game.Ran);

        game.Wait(0.2f);
        Assert.Equal("has fallen", game.Ran[^1]);
        Assert.Equal(0.3f, gauge.a_fAmount);
    }

    [Fact]
    public void A_rising_gauge_runs_callbacks_when_it_begins_when_it_fills_a_bar_and_when_it_ends()
    {
        // The gauge rises from 0.3 to 0.6, which means from 1.2 to 2.4 of its four bars.
        var gauge = CreateGaugeWithFourBars();
        gauge.InitValue(0.3f);
        game.Ran.Clear();

        gauge.ResetValue(0.6f);
        game.Wait(2);

        Assert.Equal(["rises", "bar filled", "has risen"], game.Ran);
    }

    [Fact]
    public void A_gauge_runs_callbacks_when_its_new_value_is_full_or_empty_and_when_it_no_longer_is()
    {
        // At first, the gauge is neither full nor empty.
        var gauge = CreateGaugeWithFourBars();

        gauge.InitValue(0);
        Assert.Equal(["set", "empty"], game.Ran);

        game.Ran.Clear();
        gauge.InitValue(1);
        Assert.Equal(["set", "full", "not empty"], game.Ran);

        // The gauge falls slowly now, but the callback for "not full" does not wait for that.
        game.Ran.Clear();
        gauge.ResetValue(0.6f);
        Assert.Equal(["falls", "not full"], game.Ran);
    }

    [Fact]
    public void A_gauge_keeps_a_value_that_it_got_before_it_was_first_visible()
    {
        var gauge = game.Make("""<object active="false"><KQ_GaugeCtrl m_fAmount="1" /></object>""")
            .Get<KQ_GaugeCtrl>()!;

        // The layout has the value 1, and the gauge is still hidden.
        gauge.ResetValue(0.5f);
        gauge.Owner.SetActive(true);
        game.Wait(1);

        Assert.Equal(0.5f, gauge.a_fAmount);
    }

    [Fact]
    public void A_gauge_for_monsters_translates_the_text_keys_of_their_names()
    {
        var gauge = OpenGauge<KQ_GaugeCtrl>("ui_gauge_boss");

        gauge.ResetNameKEY("text_key_ui_arena");
        game.Step();
        Assert.Equal("Arena", gauge.m_vNameUI!.Text);

        gauge.ResetNameKEY("text_key_ui_raid_title");
        game.Step();
        Assert.Equal("Raid", gauge.m_vNameUI.Text);
    }

    [Fact]
    public void A_gauge_for_players_shows_all_names_as_they_are()
    {
        // The first name is no text key, so the gauge belongs to a player.
        var gauge = OpenGauge<KQ_GaugeCtrl>("ui_gauge_boss");
        gauge.ResetNameKEY("{Aldric}");
        game.Step();
        Assert.Equal("{Aldric}", gauge.m_vNameUI!.Text);

        // Nobody can make the game translate their name.
        gauge.ResetNameKEY("text_key_ui_raid_title");
        game.Step();
        Assert.Equal("text_key_ui_raid_title", gauge.m_vNameUI.Text);
    }

    [Theory]
    [InlineData(0, "25%", "75%")]
    [InlineData(1, "75%", "25%")]
    public void In_a_contest_of_two_teams_the_players_own_team_is_on_the_left(
        byte ownTeam,
        string leftText,
        string rightText
    )
    {
        EnterStage(ownTeam);
        var gauge = OpenGauge<KQ_GaugeCtrl>("ui_gauge_two_way");
        gauge.InitValue(0.5f);

        // The value is the share of team 0. At first, both teams had the same share.
        gauge.InitValue(0.25f);

        Assert.Equal([leftText, rightText], PercentagesFromLeft(gauge));

        // Symbol and bar change their sides, too.
        var contest = gauge.m_vTwoWayGaugeCtrl!;
        bool isSymbolOfTeam0OnTheRight = contest.m_vSymbol![0]!.Owner.LocalPosition.X > 0;
        bool isBarTurnedRound = contest.m_vHPBar!.Owner.Right.X < 0;
        Assert.Equal(ownTeam == 1, isSymbolOfTeam0OnTheRight);
        Assert.Equal(ownTeam == 1, isBarTurnedRound);
    }

    [Theory]
    [InlineData(0, "700")] // Team 0 has to reach 1000.
    [InlineData(1, "300")] // Team 1 has to reach 0.
    public void In_a_contest_of_two_teams_players_see_what_their_team_still_has_to_do(byte ownTeam, string text)
    {
        EnterStage(ownTeam);
        var gauge = OpenGauge<KQ_GaugeCtrl>("ui_gauge_two_way");

        gauge.ResetValueUI(iValue: 300, iMAX: 1000);

        Assert.Equal(text, gauge.m_vValueUI!.Text);
    }

    [Fact]
    public void Without_a_team_of_the_player_team_0_is_on_the_left()
    {
        var gauge = OpenGauge<KQ_GaugeCtrl>("ui_gauge_two_way");
        gauge.InitValue(0.5f);

        gauge.InitValue(0);
        gauge.ResetValueUI(iValue: 300, iMAX: 1000);

        // Team 0 has nothing. The gauge leaves a zero out, so its text is only "%".
        Assert.Equal(["%", "100%"], PercentagesFromLeft(gauge));
        Assert.Equal("300", gauge.m_vValueUI!.Text);
    }

    [Fact]
    public void The_gauge_of_an_opponent_appears_with_the_opponent_and_follows_their_health()
    {
        TestTables.Load();
        var gauge = OpenGauge<KQ_RealTimeGaugeCtrl>("ui_gauge_opponent");
        var opponent = new SceneObject("opponent").Add(new KQ_CharacterCtrl { a_strNickName = "Kestrel" });
        new SceneObject("stage").Add<Stage>();

        // The opponent has no record yet, because their hero has not appeared.
        gauge.ResetTargetINFO(opponent);
        Assert.False(gauge.Owner.Active);

        var record = GiveRecord(opponent);
        gauge.ResetTargetINFO(opponent);
        opponent.a_iHP = opponent.a_iMaxHP / 4;
        game.Step();

        // The gauge shows the name, the health and the level. The computer controls this opponent.
        string[] expectedTexts = ["Kestrel", $"{opponent.a_iHP}", "Lv. 1 · AI"];
        Assert.Equal(expectedTexts, gauge.Owner.FindAll<Label>().Select(label => label.Text));
        Assert.Equal(0.25f, gauge.m_vBar!.m_vGaugeUI![0]!.Fill, 0.01f);
        Assert.Equal(record.a_strUIIcon, gauge.m_vCharFaceSprite!.SpriteName);
    }

    /// <summary>Gauges move all the time in a fight, so this would cause garbage collections.</summary>
    [Fact]
    public void Gauges_allocate_nothing_while_they_move()
    {
        TestTables.Load();
        var opponentGauge = OpenGauge<KQ_RealTimeGaugeCtrl>("ui_gauge_opponent");
        var opponent = new SceneObject("opponent").Add(new KQ_CharacterCtrl { a_strNickName = "Kestrel" });
        new SceneObject("stage").Add<Stage>();
        GiveRecord(opponent);
        opponentGauge.ResetTargetINFO(opponent);

        // This one falls very slowly.
        var bossGauge = OpenGauge<KQ_GaugeCtrl>("ui_gauge_boss");
        bossGauge.InitValue(0.99f);
        bossGauge.m_fDownSpeed = 0.01f;
        bossGauge.ResetValue(0);

        Assert.Equal(0, game.BytesOfFrames());
    }

    private static void EnterStage(byte team) =>
        new SceneObject("stage")
            .Add<Stage>()
            .Enter(new SceneObject("hero").Add(new KQ_CharacterCtrl { a_vTeam = team }));

    private static IEnumerable<string> PercentagesFromLeft(KQ_GaugeCtrl gauge) =>
        gauge.m_vTwoWayGaugeCtrl!.m_vHPPercent!.OrderBy(label => label!.Owner.Position.X).Select(label => label!.Text);

    private static KQ_CharacterDB GiveRecord(KQ_CharacterCtrl character)
    {
        var record = TestTables.Charts.a_vAccountCtrl.GetCharacterDB(btSlot: 1)!;
        record.UpdateSTATs();
        character.ResetDB(record, null, default, default, default, 0, 0);
        return record;
    }

    private T OpenGauge<T>(string template)
        where T : Component => game.Screen.AddPopup<T>("Prefabs/UI/Common/" + template)!;

    /// <summary>Creates a gauge with the value 0.8, which notes all its callbacks.</summary>
    private KQ_GaugeCtrl CreateGaugeWithFourBars()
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
        gauge.m_vOnInitValue = [game.Note("set")];

        gauge.m_vOnEnterDown = [game.Note("falls")];
        gauge.m_vOnStepDown = [game.Note("bar emptied")];
        gauge.m_vOnExitDown = [game.Note("has fallen")];

        gauge.m_vOnEnterUp = [game.Note("rises")];
        gauge.m_vOnStepUp = [game.Note("bar filled")];
        gauge.m_vOnExitUp = [game.Note("has risen")];

        gauge.m_vOnEnterHigh = [game.Note("full")];
        gauge.m_vOnExitHigh = [game.Note("not full")];
        gauge.m_vOnEnterLow = [game.Note("empty")];
        gauge.m_vOnExitLow = [game.Note("not empty")];
        return gauge;
    }

    private sealed class Stage : KQ_PlayUI
    {
        public void Enter(KQ_CharacterCtrl hero) => m_vMainChar = hero;
    }
}
