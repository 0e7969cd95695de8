using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>Tests the guild hall after the service has failed or refused a request.</summary>
public sealed class GuildHallFailureScenarios : IDisposable
{
    private readonly Scenario scenario = new(setup: new() { Residents = true, Timetable = true });

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void The_guild_hall_still_opens_for_a_member_if_loading_the_guild_fails()
    {
        var ada = scenario.StartGuildMember("Ada", "Nightjar").SkipGuildHelp();

        // The game repeats a refused request once by itself, so it has to fail twice.
        scenario.Faults.Fail(KQ_API.kq_guild_load, Fault.Refused, times: 2);

        // A message says that loading has failed, and the player ignores it.
        ada.TapSideButton("guild");
        ada.WaitAndTap("Ignore");

        // The hall has the tabs for members.
        ada.WaitFor(() => ada.CanTap("rankingTab"));
    }

    [Fact]
    public void The_guild_hall_still_opens_for_a_player_without_a_guild_if_loading_fails()
    {
        var ada = scenario.StartInTown("Ada", level: 30).SkipGuildHelp();

        scenario.Faults.Fail(KQ_API.kq_guild_load, Fault.Refused, times: 2);

        ada.TapSideButton("guild");
        ada.WaitAndTap("Ignore");

        // The hall has the tabs for players who look for a guild.
        ada.WaitFor(() => ada.CanTap("createTab"));
    }

    [Fact]
    public void If_the_reply_to_a_new_guild_is_lost_the_guild_appears_after_the_account_reloads()
    {
        var ada = scenario.StartInTown("Ada", level: 30).OpenGuildHall();
        ada.Tap("createTab");
        ada.WaitUntilIdle().Tap("guildName");
        ada.Type("Nightjar");

        // The service creates the guild, but neither its reply nor that to the automatic retry arrives. So the game
        // doesn't know the guild.
        scenario.Faults.Fail(KQ_API.kq_guild_create, Fault.Lost, times: 2);
        ada.Tap("found");
        ada.WaitAndTap("Ignore");
        ada.Wait(1);
        Assert.False(ada.IsInGuild);

        // The player tries again. The game asks to reload the account first, and then shows the guild.
        ada.Tap("found");
        ada.WaitAndTap("confirm");
        Assert.True(ada.WaitUntilIdle().IsInGuild);
        ada.WaitForText("1 / 20");
    }

    /// <summary>Players can't create a guild on the day on which they have left one.</summary>
    [Fact]
    public void The_focus_is_on_the_open_tab_after_the_service_has_refused_a_new_guild()
    {
        var ada = scenario.StartGuildMember("Ada", "Nightjar").OpenGuildHall();

        // Leave the guild, so that the service refuses a new one.
        ada.Tap("manage");
        ada.WaitUntilIdle().Tap("leave");
        ada.AnswerMessageBox("text_key_ui_delete_guild_message", "text_key_ui_ok");

        // Try to create another guild with the keyboard.
        ada.WaitAndTap("createTab");
        ada.WaitUntilIdle().Tap("guildName");
        ada.Type("Kestrel");
        var createButton = ada.Widget("found").Find<Button>()!.Owner;
        ada.FocusAndPress(createButton);

        // A message says that this is not possible. Enter closes it.
        ada.WaitFor(() => ada.CanTap("ok"));
        ada.WaitUntilIdle().Press(Key.Enter);
        ada.WaitUntilIdle().Wait(1);

        // The form has closed too, so the focus can't go back there. Now the tab with the list of guilds is open.
        Assert.Equal("searchTab", ada.FocusedControl?.Name);
    }
}
