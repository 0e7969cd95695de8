using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Checks that the focus highlight returns to its old place after a gamepad player has looked at another player's
/// profile.
/// </summary>
public sealed class ProfileFocusScenarios : IDisposable
{
    private const Key ButtonA = Key.PadSouth;
    private const Key ButtonB = Key.PadEast;

    private readonly Scenario scenario = new(setup: new() { Residents = true, Timetable = true });
    private readonly Player player;

    private static bool IsProfileOpen =>
        KQ_UIBase.a_vCurrentUI is KQ_SquareUI { ShowsProfile: true } or KQ_GuildUI { ShowsProfile: true };

    public ProfileFocusScenarios()
    {
        player = scenario.StartInTown(level: 60, prepare: static (hero, _) => hero.JoinGuild("Stormwatch"));
        player.RequireReactionTime();
    }

    public void Dispose() => scenario.Dispose();

    [Theory]
    [InlineData("arena", "ui_item_arena_rank")]
    [InlineData("side/rankings", "ui_item_total_ranking")]
    [InlineData("side/friends > findTab", "profile")]
    [InlineData("side/guild > membersTab", "look")]
    public void Closing_a_profile_returns_the_focus_to_the_row_that_opened_it(string place, string button)
    {
        Open(place);

        // Open the profile of a player in the middle of the list.
        var other = FindButton(button, row: 2);
        Press(other);
        Assert.True(IsProfileOpen);

        player.Press(ButtonB);
        player.Wait(0.3f);
        Assert.Same(other, player.FocusedControl);

        // The focus stays there.
        player.WaitUntilIdle().Wait(1);
        Assert.Same(other, player.FocusedControl);
    }

    [Fact]
    public void In_a_profile_Down_visits_all_gear_slots_on_the_right()
    {
        Open("arena");
        Press(player.Widget("ui_item_arena_rank"));

        // The helmet is the first slot on the right.
        player.FocusedControl = player.Widget("helmet");

        foreach (string nextSlot in (string[])["shoulder", "armor", "cape", "shoes"])
        {
            player.Press(Key.PadDown);
            Assert.Equal(nextSlot, player.FocusedControl?.Name);
        }
    }

    [Fact]
    public void The_focus_starts_on_the_weapon_in_every_profile()
    {
        Open("arena");
        Press(FindButton("ui_item_arena_rank", row: 2));
        Assert.Equal("weapon", player.FocusedControl?.Name);

        // Move the focus to another slot, and close the profile. The next profile must not begin at that slot.
        player.Press(Key.PadUp);
        player.Press(ButtonB);
        player.Wait(1);
        Press(FindButton("ui_item_arena_rank", row: 3));
        Assert.Equal("weapon", player.FocusedControl?.Name);
    }

    [Theory]
    [InlineData("side/guild > membersTab", "look")]
    [InlineData("side/rankings", "ui_item_total_ranking")]
    public void The_focus_starts_on_the_weapon_in_profiles_of_guild_members_and_of_the_rankings(
        string place,
        string button
    )
    {
        Open(place);
        Press(FindButton(button, row: 2));
        Assert.Equal("weapon", player.FocusedControl?.Name);
    }

    /// <summary>
    /// Players who come back to the town usually find the focus where it was. But players can leave from a profile, for
    /// a practice fight against its owner, and the profile is closed when they return.
    /// </summary>
    [Fact]
    public void After_leaving_the_town_from_a_profile_the_focus_starts_on_the_first_button_of_the_town()
    {
        const string FirstButton = "adventure";
        Open("side/rankings");
        Press(player.Widget("ui_item_total_ranking"));
        player.Press(Key.PadUp);

        // Leave the town, and come back. Any other scene will do instead of the fight.
        player.GoTo("ui_scene_skill").GoTo(KQ_Constant.m_strSceneTown).ArriveInTown().Wait(1);

        Assert.Equal(FirstButton, player.FocusedControl?.Name);
    }

    /// <summary>Finds a button that each row of a list has.</summary>
    private static SceneObject FindButton(string name, int row) =>
        Scenes
            .FindAll<Button>()
            .Where(button => button.Owner.Name == name && button.Owner.ActiveInTree)
            .ElementAt(row)
            .Owner;

    private void Open(string place)
    {
        foreach (string button in place.Split(" > "))
            Press(player.Widget(button).Find<Button>()!.Owner);

        // The first visit opens a help page.
        if (player.Find("popup_inapp_webview") == null)
            return;
        player.Press(ButtonB);
        player.Wait(1);
    }

    private void Press(SceneObject button)
    {
        player.FocusAndPress(button, ButtonA);
        player.Wait(0.5f);
        player.WaitUntilIdle().Wait(0.7f);
    }
}
