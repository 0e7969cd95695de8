using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the screen on which players choose or create a hero. One hero of each class is there, and the selected one
/// steps forward.
/// </summary>
public sealed class CharacterScreenScenarios : IDisposable
{
    // Ids of classes.
    private const int Burster = 1;
    private const int Saber = 2;
    private const int Blade = 3;

    private readonly Scenario scenario = new();
    private Player player = null!;

    private static KQ_CharacterUI Screen => (KQ_CharacterUI)KQ_UIBase.a_vCurrentUI!;

    private static int SelectedClass => Screen.a_vCHAR!.a_vCharacterDB!.a_vClassData!.a_iID;

    /// <summary>The set of ancient gear that the new hero will follow.</summary>
    private string ShownAncientSet => player.TextOf("setName") + player.TextOf("setAttack");

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Arrow_keys_select_another_hero()
    {
        player = scenario.Start().SignIn().Choose("burster");
        var burster = Screen.a_vCHAR!;
        player.Picture("burster");

        // The heroes change places. Nobody can start before they have arrived.
        player.Press(Key.Left);
        Assert.False(player.CanTap("start"));
        player.Picture("walking");
        WaitUntilHeroesHaveArrived();

        // The blade is in front now, and the burster has the first place behind.
        Assert.Equal(Blade, SelectedClass);
        Assert.Equal(0, Vector3.Distance(Screen.m_vCharSLOTs[0].Position, burster.Owner.Position), 0.001f);
        Assert.Equal(0, Vector3.Distance(Screen.a_vEnterPOS!.Position, Screen.a_vCHAR!.Owner.Position), 0.001f);
        player.Picture("blade");

        // A second press counts even while the heroes are still walking.
        player.Press(Key.Right);
        player.Wait(0.3f);
        player.Press(Key.Right);
        player.WaitFor(() => player.CanTap("start") && SelectedClass == Saber);

        // From the saber, one more press leads to the blade.
        player.Press(Key.Right);
        WaitUntilHeroesHaveArrived();
        Assert.Equal(Blade, SelectedClass);
    }

    [Fact]
    public void Dragging_rotates_the_selected_hero()
    {
        player = scenario.Start().SignIn().Choose("blade");
        player.Wait(0.5f);
        player.Drag("blade", new Vector2(90, 0));
        // The hero has turned to the side.
        Assert.InRange(Screen.a_vCHAR!.Owner.Forward.X, 0.9f, 1.01f);
    }

    [Fact]
    public void Dragging_another_hero_does_not_rotate_the_selected_one()
    {
        player = scenario.Start().SignIn().Choose("blade");
        player.Drag("burster", new Vector2(90, 0));
        // The selected hero still looks at the player.
        Assert.InRange(Screen.a_vCHAR!.Owner.Forward.Z, -1.01f, -0.99f);
    }

    [Theory]
    [InlineData(Key.Enter)]
    [InlineData(Key.PadSouth)]
    public void Pressing_the_arrow_button_counts_even_while_the_heroes_are_walking(Key key)
    {
        player = scenario.Start().SignIn().Choose("burster");
        player.FocusedControl = player.Widget("next");

        player.Press(key);
        player.Wait(0.3f);
        player.Press(key);

        // Two presses lead from the burster to the blade.
        player.WaitFor(() => player.CanTap("start") && SelectedClass == Blade);
    }

    [Fact]
    public void The_focus_stays_on_the_arrow_button_while_browsing_heroes()
    {
        player = scenario.Start().SignIn().Choose("burster");
        player.FocusedControl = player.Widget("next");

        for (int press = 0; press < 2; press++)
        {
            player.Press(Key.PadSouth);
            WaitUntilHeroesHaveArrived();
            player.Wait(0.5f);
            Assert.Equal("next", player.FocusedControl?.Name);
        }

        // The third press leads back to the burster. Moving the focus to "Start" must not bring back the previous hero.
        player.Press(Key.PadSouth);
        player.Wait(0.3f);
        player.Press(Key.PadLeft);
        WaitUntilHeroesHaveArrived();
        player.Wait(3);
        Assert.Equal(Burster, SelectedClass);
    }

    [Fact]
    public void Enter_creates_the_hero_with_the_last_rolled_ancient_set()
    {
        player = scenario.Start().SignIn().Choose("saber");

        // Each press on this button offers another set.
        for (int roll = 0; roll < 30; roll++)
        {
            string previousSet = ShownAncientSet;
            player.Tap("otherSet");
            Assert.NotEqual(previousSet, ShownAncientSet);
        }

        string lastSet = ShownAncientSet;
        player.Press(Key.Enter);
        player.AcceptQuestionsUntil(() => KQ_ResMGR.a_inst.a_bIsSwitching);
        player = scenario.Restart(player).SignIn();

        // The hero exists now, so the set can no longer be changed here.
        Assert.Equal("Play", player.TextOf("start"));
        Assert.Equal(lastSet, ShownAncientSet);
        Assert.False(player.CanTap("otherSet"));
    }

    [Fact]
    public void A_failed_hero_creation_selects_the_previous_hero_again()
    {
        player = scenario.Start().SignIn().CreateHero("burster").Choose("blade");
        scenario.Faults.Fail(KQ_API.kq_create_char, Fault.Refused, times: 2);

        // The blade can't be created, not even when the game repeats the request by itself. The player ignores the
        // error message.
        player.Tap("start");
        player.TapButton("text_key_ui_ignore");

        player.WaitFor(() => player.CanTap("start"));
        // The burster is the hero in the first place.
        Assert.Equal(0, player.Account.a_btSlotIndex);
    }

    private void WaitUntilHeroesHaveArrived() => player.WaitFor(() => player.CanTap("start"));
}
