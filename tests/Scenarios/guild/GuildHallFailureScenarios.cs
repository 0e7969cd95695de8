using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>Tests the guild hall after the service has failed or refused a request.</summary>
public sealed class GuildHallFailureScenarios : IDisposable
{
    private readonly Scenario scenario = new(setup: new() { Residents = true, Timetable = true });

    public void Dispose() => scenario.Dispose();

    [Theory]
    [InlineData("Nightjar", "rankingTab")]
    [InlineData(null, "createTab")]
    public void The_guild_hall_still_opens_if_loading_the_guild_fails(string? guild, string tab)
    {
        var ada = Enter("Ada", guild);
        ada.GoTo(KQ_Constant.m_strSceneTown).SettleInTown();
        scenario.Faults.Fail(KQ_API.kq_guild_load, Fault.Refused, 2);
        ada.TapSideButton("guild");
        ada.WaitAndTap("Ignore");
        ada.WaitFor(() => ada.CanTap(tab));
    }

    [Fact]
    public void A_guild_created_with_a_lost_reply_appears_after_the_account_reloads()
    {
        var ada = Enter("Ada");
        scenario.Faults.Fail(KQ_API.kq_guild_create, Fault.Lost, 2);
        ada.Tap("createTab");
        ada.Idle().Tap("guildName");
        ada.Type("Nightjar");
        ada.Tap("found");
        ada.WaitAndTap("Ignore");
        ada.Wait(1);
        ada.Tap("found");
        ada.WaitAndTap("confirm");
        Assert.NotNull(ada.Idle().Account.a_vGuild);
        ada.WaitForText("1 / 20");
    }

    [Fact]
    public void The_focus_is_on_the_open_tab_after_the_service_has_refused_a_new_guild()
    {
        var ada = Enter("Ada", "Nightjar");
        ada.Tap("manage");
        ada.Idle().Tap("leave");
        ada.Answer("text_key_ui_delete_guild_message", "text_key_ui_ok");

        // Players can't create a guild on the day on which they have left one.
        ada.WaitAndTap("createTab");
        ada.Idle().Tap("guildName");
        ada.Type("Kestrel");
        ada.PressByKeys(ada.Widget("found").Find<Button>()!.Owner);
        ada.WaitFor(() => ada.CanTap("ok"));
        ada.Idle().Press(Key.Enter);
        ada.Idle().Wait(1);
        Assert.Equal("searchTab", ada.FocusedControl?.Name);
    }

    private Player Enter(string name, string? guild = null)
    {
        var player = scenario.StartInTown(name, 60, prepare: (hero, _) =>
        {
            if (guild != null)
                Guilds.JoinOrCreate(hero.Service, hero.Account, guild);
        });
        player.GoTo(KQ_Constant.m_strSceneGuild).WaitFor(() => guild == null || player.IsOnline(GROUP_TYPE.CHAT_GUILD));
        player.Idle().Back();
        return player.Idle();
    }
}
