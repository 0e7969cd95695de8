namespace Orvane.Game.Tests;

/// <summary>
/// Tests gauges, such as health bars. Their value is between 0 and 1, and moves smoothly if it changes. A gauge can
/// have several bars, which empty one after another.
/// </summary>
public sealed class GaugeTests : IDisposable
{
    private readonly ScreenClient game = new();

    public void Dispose() => game.Dispose();

    /// <summary>The first bar is the last to be emptied.</summary>
    [Theory]
    [InlineData(0, 1, 0)]
    [InlineData(0.8f, 1, 0.8f)]
    [InlineData(1, 1, 1)] // Exactly between two bars, the lower one is full.
    [InlineData(1.04f, 2, 0.04f)] // The first bar is full but hidden, and 4 % of the second one are left.
    [InlineData(6, 4, 1)] // This is more than the gauge can show.
    public void Of_four_bars_only_the_one_that_is_being_emptied_is_visible(float barsLeft, int bar, float filledPart)
    {
        var gauge = CreateGaugeWithFourBars();

        gauge.InitValue(Bars(barsLeft));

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
        // Of its four bars, 3.5 are full. It loses two bars, one per second.
        var gauge = CreateGaugeWithFourBars(fullBars: 3.5f);
        gauge.ResetValue(Bars(1.5f));
        Assert.Equal(["falls"], game.CallbacksThatRan);

        // On the way to 1.5 bars, it has emptied the fourth bar, and then the third one.
        game.Wait(1.9f);
        Assert.Equal(["falls", "bar emptied", "bar emptied"], game.CallbacksThatRan);

        game.Wait(0.2f);
        Assert.Equal(["falls", "bar emptied", "bar emptied", "has fallen"], game.CallbacksThatRan);
        Assert.Equal(Bars(1.5f), gauge.a_fAmount);
    }

    [Fact]
    public void A_gauge_that_gets_the_same_value_again_runs_no_callbacks()
    {
        var gauge = CreateGaugeWithFourBars(fullBars: 3.5f);
        gauge.ResetValue(Bars(1.5f));
        game.CallbacksThatRan.Clear();

        gauge.ResetValue(Bars(1.5f));

        Assert.Empty(game.CallbacksThatRan);
    }

    [Fact]
    public void A_rising_gauge_runs_callbacks_when_it_begins_when_it_fills_a_bar_and_when_it_ends()
    {
        // The gauge fills the rest of its second bar, and half of the third one.
        var gauge = CreateGaugeWithFourBars(fullBars: 1.5f);
        gauge.ResetValue(Bars(2.5f));
        game.Wait(2);

        Assert.Equal(["rises", "bar filled", "has risen"], game.CallbacksThatRan);
    }

    /// <summary>
    /// InitValue shows a value at once, which runs the callback "set". ResetValue lets the gauge move to a value, which
    /// runs "falls" at its beginning.
    /// </summary>
    [Fact]
    public void A_gauge_runs_callbacks_when_its_new_value_is_full_or_empty_and_when_it_no_longer_is()
    {
        var gauge = CreateGaugeWithFourBars(fullBars: 2);

        gauge.InitValue(0);
        Assert.Equal(["set", "empty"], game.CallbacksThatRan);

        game.CallbacksThatRan.Clear();
        gauge.InitValue(1);
        Assert.Equal(["set", "full", "not empty"], game.CallbacksThatRan);

        game.CallbacksThatRan.Clear();
        gauge.ResetValue(0.6f);
        Assert.Equal(["falls", "not full"], game.CallbacksThatRan);
    }

    [Fact]
    public void A_gauge_keeps_a_value_that_it_got_before_it_was_first_visible()
    {
        var gauge = game.CreateFromLayout("""<object active="false"><KQ_GaugeCtrl m_fAmount="1" /></object>""")
            .Get<KQ_GaugeCtrl>()!;

        // The gauge is still hidden. When it appears, it must not go back to the value 1 of its layout.
        gauge.ResetValue(0.5f);
        gauge.Owner.SetActive(true);
        game.Wait(1);

        Assert.Equal(0.5f, gauge.a_fAmount);
    }

    /// <summary>The names of monsters are text keys. The keys of this test could be such names.</summary>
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

    /// <summary>The names of monsters are text keys. A player could call themselves like such a key.</summary>
    [Fact]
    public void A_gauge_for_players_never_translates_their_names()
    {
        // The first name is no text key, so the gauge is for players from now on.
        var gauge = OpenGauge<KQ_GaugeCtrl>("ui_gauge_boss");
        gauge.ResetNameKEY("Aldric");

        gauge.ResetNameKEY("text_key_ui_raid_title");
        game.Step();

        Assert.Equal("text_key_ui_raid_title", gauge.m_vNameUI!.Text);
    }

    /// <summary>In the texts of the game, braces stand for a value, such as "{0}".</summary>
    [Fact]
    public void The_name_of_a_player_can_contain_braces()
    {
        var gauge = OpenGauge<KQ_GaugeCtrl>("ui_gauge_boss");

        gauge.ResetNameKEY("{Aldric}");
        game.Step();

        Assert.Equal("{Aldric}", gauge.m_vNameUI!.Text);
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

        var gauge = OpenContest(shareOfTeam0: 0.25f);

        Assert.Equal([leftText, rightText], PercentagesFromLeft(gauge));
    }

    /// <summary>Players always see their own team on the left. The layout is made for players of team 0.</summary>
    [Theory]
    [InlineData(0, false)]
    [InlineData(1, true)]
    public void In_a_contest_of_two_teams_symbols_and_bar_are_mirrored_for_team_1(byte ownTeam, bool isMirrored)
    {
        EnterStage(ownTeam);

        var contest = OpenContest(shareOfTeam0: 0.25f).m_vTwoWayGaugeCtrl!;

        bool isSymbolOfTeam0OnTheRight = contest.m_vSymbol![0]!.Owner.LocalPosition.X > 0;
        bool isBarFilledFromTheRight = contest.m_vHPBar!.Owner.Right.X < 0;
        Assert.Equal(isMirrored, isSymbolOfTeam0OnTheRight);
        Assert.Equal(isMirrored, isBarFilledFromTheRight);
    }

    /// <summary>Two teams fight over a value, which is 300 now. Team 0 wins at 1000, and team 1 at 0.</summary>
    [Theory]
    [InlineData(0, "700")]
    [InlineData(1, "300")]
    public void In_a_contest_of_two_teams_players_see_how_far_their_team_is_from_winning(byte ownTeam, string text)
    {
        EnterStage(ownTeam);
        var gauge = OpenGauge<KQ_GaugeCtrl>("ui_gauge_two_way");

        gauge.ResetValueUI(iValue: 300, iMAX: 1000);

        Assert.Equal(text, gauge.m_vValueUI!.Text);
    }

    [Fact]
    public void Players_without_a_team_see_team_0_on_the_left()
    {
        var gauge = OpenContest(shareOfTeam0: 0.25f);

        Assert.Equal(["25%", "75%"], PercentagesFromLeft(gauge));
    }

    [Fact]
    public void Players_without_a_team_see_the_value_over_which_two_teams_fight()
    {
        var gauge = OpenGauge<KQ_GaugeCtrl>("ui_gauge_two_way");

        gauge.ResetValueUI(iValue: 300, iMAX: 1000);

        Assert.Equal("300", gauge.m_vValueUI!.Text);
    }

    /// <summary>The percentages have the number format "#", which shows nothing for 0.</summary>
    [Fact]
    public void In_a_contest_of_two_teams_a_share_of_0_is_shown_as_a_percent_sign_without_a_number()
    {
        var gauge = OpenContest(shareOfTeam0: 0);

        Assert.Equal(["%", "100%"], PercentagesFromLeft(gauge));
    }

    [Fact]
    public void The_gauge_of_an_opponent_is_hidden_until_their_hero_appears()
    {
        var gauge = OpenOpponentGauge(out var opponent);

        gauge.ResetTargetINFO(opponent);
        Assert.False(gauge.Owner.Active);

        LetHeroAppear(opponent);
        gauge.ResetTargetINFO(opponent);
        Assert.True(gauge.Owner.Active);
    }

    [Fact]
    public void The_gauge_of_an_opponent_shows_their_name_health_level_and_face()
    {
        var gauge = OpenOpponentGauge(out var opponent);
        var hero = LetHeroAppear(opponent);
        gauge.ResetTargetINFO(opponent);

        // The opponent has only a quarter of their health left.
        opponent.a_iHP = opponent.a_iMaxHP / 4;
        game.Step();
        Assert.Equal(0.25f, gauge.m_vBar!.m_vGaugeUI![0]!.Fill, 0.01f);

        // The opponent is called Kestrel, and has level 1. "AI" means that the computer controls their hero.
        string[] expectedTexts = ["Kestrel", $"{opponent.a_iHP}", "Lv. 1 · AI"];
        Assert.Equal(expectedTexts, gauge.Owner.FindAll<Label>().Select(label => label.Text));
        Assert.Equal(hero.a_strUIIcon, gauge.m_vCharFaceSprite!.SpriteName);
    }

    /// <summary>Gauges move all the time in a fight. Garbage in each frame would make the game stutter.</summary>
    [Fact]
    public void Gauges_allocate_nothing_while_they_move()
    {
        var opponentGauge = OpenOpponentGauge(out var opponent);
        LetHeroAppear(opponent);
        opponentGauge.ResetTargetINFO(opponent);

        // This one falls very slowly.
        var bossGauge = OpenGauge<KQ_GaugeCtrl>("ui_gauge_boss");
        bossGauge.InitValue(0.99f);
        bossGauge.m_fDownSpeed = 0.01f;
        bossGauge.ResetValue(0);

        Assert.Equal(0, game.BytesAllocatedInFrames());
    }

    /// <summary>Returns the value of a gauge with four bars if this number of them is full.</summary>
    private static float Bars(float count) => count / 4;

    private static void EnterStage(byte team) =>
        new SceneObject("stage")
            .Add<Stage>()
            .Enter(new SceneObject("hero").Add(new KQ_CharacterCtrl { a_vTeam = team }));

    private static IEnumerable<string> PercentagesFromLeft(KQ_GaugeCtrl gauge) =>
        gauge.m_vTwoWayGaugeCtrl!.m_vHPPercent!.OrderBy(label => label!.Owner.Position.X).Select(label => label!.Text);

    private static KQ_CharacterDB LetHeroAppear(KQ_CharacterCtrl opponent)
    {
        var hero = TestTables.Charts.a_vAccountCtrl.GetCharacterDB(btSlot: 1)!;
        hero.UpdateSTATs();
        opponent.ResetDB(hero, vSpawn: null, default, default, default, 0, 0);
        return hero;
    }

    private T OpenGauge<T>(string template)
        where T : Component => game.Screen.AddPopup<T>("Prefabs/UI/Common/" + template)!;

    /// <summary>Opens the gauge for a contest of two teams.</summary>
    private KQ_GaugeCtrl OpenContest(float shareOfTeam0)
    {
        var gauge = OpenGauge<KQ_GaugeCtrl>("ui_gauge_two_way");
        gauge.InitValue(0.5f);

        // A second value must not exchange the sides again.
        gauge.InitValue(shareOfTeam0);
        return gauge;
    }

    /// <summary>Opens the gauge of the opponent "Kestrel" in a stage. Their hero has not appeared there yet.</summary>
    private KQ_RealTimeGaugeCtrl OpenOpponentGauge(out KQ_CharacterCtrl opponent)
    {
        TestTables.Load();
        var gauge = OpenGauge<KQ_RealTimeGaugeCtrl>("ui_gauge_opponent");
        opponent = new SceneObject("opponent").Add(new KQ_CharacterCtrl { a_strNickName = "Kestrel" });
        new SceneObject("stage").Add<Stage>();
        return gauge;
    }

    /// <summary>Creates a gauge that notes all its callbacks.</summary>
    private KQ_GaugeCtrl CreateGaugeWithFourBars(float fullBars = 3.5f)
    {
        var gauge = game.CreateFromLayout(
                $"""
                <object>
                  <KQ_GaugeCtrl m_vGaugeUI="#a #b #c #d" m_vAmountUI="#percent" m_vStepUI="#step"
                                m_fAmount="{Bars(fullBars)}" />
                  <sprite id="a" /><sprite id="b" active="false" /><sprite id="c" active="false" />
                  <sprite id="d" active="false" />
                  <label id="percent" /><label id="step" />
                </object>
                """
            )
            .Get<KQ_GaugeCtrl>()!;
        gauge.m_vOnInitValue = [game.CallbackNamed("set")];

        gauge.m_vOnEnterDown = [game.CallbackNamed("falls")];
        gauge.m_vOnStepDown = [game.CallbackNamed("bar emptied")];
        gauge.m_vOnExitDown = [game.CallbackNamed("has fallen")];

        gauge.m_vOnEnterUp = [game.CallbackNamed("rises")];
        gauge.m_vOnStepUp = [game.CallbackNamed("bar filled")];
        gauge.m_vOnExitUp = [game.CallbackNamed("has risen")];

        gauge.m_vOnEnterHigh = [game.CallbackNamed("full")];
        gauge.m_vOnExitHigh = [game.CallbackNamed("not full")];
        gauge.m_vOnEnterLow = [game.CallbackNamed("empty")];
        gauge.m_vOnExitLow = [game.CallbackNamed("not empty")];
        return gauge;
    }

    private sealed class Stage : KQ_PlayUI
    {
        public void Enter(KQ_CharacterCtrl hero) => m_vMainChar = hero;
    }
}
