using Orvane.Service;

namespace Orvane.Scenarios;

public sealed class CharacterScreenScenarios : IDisposable
{
    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    private static KQ_CharacterUI Screen => (KQ_CharacterUI)KQ_UIBase.a_vCurrentUI!;

    [Fact]
    public void Arrow_keys_select_another_hero_and_dragging_rotates_the_hero()
    {
        var player = scenario.Start().SignIn().Choose("burster");
        var burster = Screen.a_vCHAR!;
        player.Picture("burster");

        player.Press(Key.Left);
        Assert.False(player.CanTap("start"));
        player.Picture("walking");
        player.WaitFor(() => player.CanTap("start"));

        Assert.Equal(3, Screen.a_vCHAR!.a_vCharacterDB!.a_vClassData!.a_iID);
        Assert.Equal(0, Vector3.Distance(Screen.m_vCharSLOTs[0].Position, burster.Owner.Position), 0.001f);
        Assert.Equal(0, Vector3.Distance(Screen.a_vEnterPOS!.Position, Screen.a_vCHAR.Owner.Position), 0.001f);
        player.Picture("blade");

        // A second press counts even while the heroes are still walking.
        player.Press(Key.Right);
        player.Wait(0.3f);
        player.Press(Key.Right);
        player.WaitFor(() => player.CanTap("start") && Screen.a_vCHAR!.a_vCharacterDB!.a_vClassData!.a_iID == 2);
        player.Press(Key.Right);
        player.WaitFor(() => player.CanTap("start"));
        Assert.Equal(3, Screen.a_vCHAR!.a_vCharacterDB!.a_vClassData!.a_iID);

        player.Drag("burster", new Vector2(90, 0));
        Assert.True(Screen.a_vCHAR.Owner.Forward.Z < -0.99f);
        player.WaitFor(() => player.CanTap("start"));
        player.Choose("blade").Wait(0.5f);
        player.Drag("blade", new Vector2(90, 0));
        Assert.InRange(Screen.a_vCHAR.Owner.Forward.X, 0.9f, 1.01f);
    }

    [Theory]
    [InlineData(Key.Enter)]
    [InlineData(Key.PadSouth)]
    public void Pressing_the_arrow_button_counts_even_while_the_heroes_are_walking(Key key)
    {
        var player = scenario.Start().SignIn().Choose("burster");
        player.FocusedControl = player.Widget("next");

        player.Press(key);
        player.Wait(0.3f);
        player.Press(key);

        player.WaitFor(() => player.CanTap("start") && Screen.a_vCHAR!.a_vCharacterDB!.a_vClassData!.a_iID == 3);
    }

    [Fact]
    public void The_focus_stays_on_the_arrow_button_while_browsing_heroes()
    {
        var player = scenario.Start().SignIn().Choose("burster");
        player.FocusedControl = player.Widget("next");

        for (int heroes = 0; heroes < 2; heroes++)
        {
            player.Press(Key.PadSouth);
            player.WaitFor(() => player.CanTap("start"));
            player.Wait(0.5f);
            Assert.Equal("next", player.FocusedControl?.Name);
        }

        // Moving the focus from the arrow button to "Start" must not bring back the previous hero.
        player.Press(Key.PadSouth);
        player.Wait(0.3f);
        player.Press(Key.PadLeft);
        player.WaitFor(() => player.CanTap("start"));
        player.Wait(3);
        Assert.Equal(1, Screen.a_vCHAR!.a_vCharacterDB!.a_vClassData!.a_iID);
    }

    [Fact]
    public void Enter_creates_the_hero_with_the_last_rolled_ancient_set()
    {
        var player = scenario.Start().SignIn().Choose("saber");
        var shown = "";
        for (int draw = 0; draw < 30; draw++)
        {
            var before = player.TextOf("setName") + player.TextOf("setAttack");
            player.Tap("otherSet");
            Assert.NotEqual(before, shown = player.TextOf("setName") + player.TextOf("setAttack"));
        }

        player.Press(Key.Enter);
        player.AcceptQuestionsUntil(() => KQ_ResMGR.a_inst.a_bIsSwitching);
        player = scenario.Restart(player).SignIn();

        Assert.Equal((shown, "Play"), (player.TextOf("setName") + player.TextOf("setAttack"), player.TextOf("start")));
        Assert.False(player.CanTap("otherSet"));
    }

    [Fact]
    public void A_failed_hero_creation_selects_the_previous_hero_again()
    {
        var player = scenario.Start().SignIn().CreateHero("burster").Choose("blade");
        scenario.Faults.Fail(KQ_API.kq_create_char, Fault.Refused, 2);

        player.Tap("start");
        player.TapButton("text_key_ui_ignore");

        player.WaitFor(() => player.CanTap("start"));
        Assert.Equal(0, player.Account.a_btSlotIndex);
    }
}
