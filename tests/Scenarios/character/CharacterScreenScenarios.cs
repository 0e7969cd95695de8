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

    /// <summary>Where the selected hero looks, in degrees: 0 is towards the player, and 90 to the side.</summary>
    private static float DirectionOfSelectedHero
    {
        get
        {
            var forward = Screen.a_vCHAR!.Owner.Forward;
            return float.RadiansToDegrees(MathF.Atan2(forward.X, -forward.Z));
        }
    }

    /// <summary>The set of ancient gear that the new hero will follow.</summary>
    private string ShownAncientSet => player.TextOf("setName") + player.TextOf("setAttack");

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Arrow_keys_select_another_hero_when_the_heroes_have_arrived()
    {
        player = scenario.StartGame().SignIn().SelectHero("burster");
        var burster = Screen.a_vCHAR!;
        player.Picture("burster");

        // The heroes are in a circle: burster, saber, blade. So Left selects the blade. The heroes change places, and
        // the player can't start before they have arrived.
        player.Press(Key.Left);
        Assert.False(player.CanTap("start"));
        player.Picture("walking");
        WaitUntilHeroesHaveArrived();
        Assert.Equal(Blade, SelectedClass);

        // The blade is at the front now, and the burster is back in the first seat.
        AssertStandsAt(Screen.a_vEnterPOS!, Screen.a_vCHAR!);
        AssertStandsAt(Screen.m_vCharSLOTs[0], burster);
        player.Picture("blade");

        // Right leads back to the burster. The second press comes while they are still walking, and does nothing.
        player.Press(Key.Right);
        player.Wait(0.3f);
        player.Press(Key.Right);
        WaitUntilHeroesHaveArrived();
        player.Wait(1);
        Assert.Equal(Burster, SelectedClass);

        // The next hero on the right is the saber.
        player.Press(Key.Right);
        WaitUntilHeroesHaveArrived();
        Assert.Equal(Saber, SelectedClass);
    }

    [Fact]
    public void The_selected_hero_rotates_if_the_player_drags_them_but_not_if_they_drag_another_hero()
    {
        const int TowardsPlayer = 0;
        const int ToTheSide = 90;
        player = scenario.StartGame().SignIn().SelectHero("blade");
        player.Wait(0.5f);

        // Move the finger on the burster without lifting it, because that would select the burster.
        player.Widget("burster").Find<DragForwarder>()!.OnDrag(new Vector2(90, 0));
        Assert.Equal(TowardsPlayer, DirectionOfSelectedHero, tolerance: 1f);

        player.Drag("blade", new Vector2(90, 0));
        Assert.Equal(ToTheSide, DirectionOfSelectedHero, tolerance: 25f);
    }

    [Fact]
    public void The_arrow_button_keeps_the_focus_while_the_heroes_change_places()
    {
        player = scenario.StartGame().SignIn().SelectHero("burster");
        player.FocusedControl = player.Widget("next");

        // Select the saber, and then the blade.
        for (int press = 0; press < 2; press++)
        {
            player.Press(Key.PadSouth);
            WaitUntilHeroesHaveArrived();
            player.Wait(0.5f);
            Assert.Equal("next", player.FocusedControl?.Name);
        }

        Assert.Equal(Blade, SelectedClass);
    }

    [Fact]
    public void Enter_creates_the_hero_with_the_last_rolled_ancient_set()
    {
        player = scenario.StartGame().SignIn().SelectHero("saber");

        // This button offers a random set, but never the same one twice in a row.
        for (int roll = 0; roll < 30; roll++)
        {
            string previousSet = ShownAncientSet;
            player.Tap("otherSet");
            Assert.NotEqual(previousSet, ShownAncientSet);
        }

        // Create the hero.
        string lastSet = ShownAncientSet;
        player.Press(Key.Enter);
        player.AcceptQuestionsUntil(() => KQ_ResMGR.a_inst.a_bIsSwitching);
        player = scenario.RestartGame(player).SignIn();

        // The hero exists now, so the set can no longer be changed here.
        Assert.Equal("Play", player.TextOf("start"));
        Assert.Equal(lastSet, ShownAncientSet);
        Assert.False(player.CanTap("otherSet"));
    }

    [Fact]
    public void After_a_failed_hero_creation_the_account_still_uses_the_existing_hero()
    {
        const int SlotOfBurster = 0;
        player = scenario.StartGame().SignIn().CreateHero("burster").SelectHero("blade");
        Assert.Equal("Create", player.TextOf("start"));
        player.Picture("heroes");

        // The blade can't be created, not even when the game repeats the request by itself. The player ignores the
        // error message.
        scenario.Faults.Fail(KQ_API.kq_create_char, Fault.Refused, times: 2);
        player.Tap("start");
        player.TapButton("text_key_ui_ignore");

        player.WaitFor(() => player.CanTap("start"));
        Assert.Equal(SlotOfBurster, player.Account.a_btSlotIndex);
        player.SelectHero("burster");
        Assert.Equal("Play", player.TextOf("start"));
    }

    private static void AssertStandsAt(SceneObject place, KQ_CharacterCtrl hero) =>
        Assert.Equal(0, Vector3.Distance(place.Position, hero.Owner.Position), tolerance: 0.001f);

    private void WaitUntilHeroesHaveArrived() => player.WaitFor(() => player.CanTap("start"));
}
