using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the guild hall after a reload of the account. If the player ignores a lost reply, the next guild call fails
/// and the game offers a reload. Afterwards the open windows must show the same as freshly opened ones.
/// </summary>
public sealed class GuildHallReloadScenarios : IDisposable
{
    private readonly Scenario scenario = new(setup: new() { Residents = true, Timetable = true });

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void The_guild_hall_shows_its_members_after_the_account_reloads()
    {
        var ada = LoseAnAnswer(Enter("Ada", "Nightjar"));
        ada.GoTo(KQ_Constant.m_strSceneTown).SettleInTown().TapSideButton("guild");
        ada.RunTo(KQ_Constant.m_strSceneGuild).WaitAndTap("confirm");
        ada.Idle().WaitForText("1 / 20");
    }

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
    public void The_ranking_tab_fills_after_the_account_reloads()
    {
        var ada = LoseAnAnswer(Enter("Ada", "Nightjar"));
        ada.Tap("rankingTab");
        ada.WaitAndTap("confirm");
        Assert.True(ada.Idle().Hides("text_key_guild_no_more_guilds"));
    }

    [Theory]
    [InlineData("warResults", "No territories are open.")]
    [InlineData("valor", "Unclaimed")]
    public void The_town_popups_show_the_territory_holders_after_the_account_reloads(string button, string untrue)
    {
        var ada = LoseAnAnswer(Enter("Ada", "Nightjar"));
        scenario.InService(service =>
            service.Db.Execute(
                $"""
                INSERT OR REPLACE INTO war_holder SELECT world, territory, (SELECT id FROM guild WHERE name = 'Stormwatch'), 1
                FROM (SELECT 1 AS world), (SELECT 1 AS territory UNION SELECT 2 UNION SELECT 3)
                """
            )
        );
        ada.GoTo(KQ_Constant.m_strSceneTown).SettleInTown();
        if (button == "valor")
            ada.Tap(button);
        else
            ada.TapSideButton(button);
        ada.WaitAndTap("confirm");
        Assert.False(ada.Idle().Shows(untrue));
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

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_guild_hall_updates_after_a_guild_is_created_or_left_with_a_lost_reply(bool founds)
    {
        var ada = Enter("Ada", founds ? null : "Nightjar");
        if (founds)
        {
            ada.Tap("createTab");
            ada.Idle().Tap("guildName");
            ada.Type("Nightjar");
            ada.LoseAnswer(ada.Faults, KQ_API.kq_guild_create, () => ada.Tap("found"));
        }
        else
        {
            ada.Tap("manage");
            ada.Idle().Tap("leave");
            ada.LoseAnswer(ada.Faults, KQ_API.kq_guild_save_member, () =>
                ada.Answer("text_key_ui_delete_guild_message", "text_key_ui_ok")
            );
        }

        ada.LoadAgain().Wait(5);
        Assert.Equal(founds, ada.Account.a_vGuild != null);
        if (ada.Idle().CanTap("leave"))
            ada.Back();
        Assert.Equal(!founds, ada.Idle().CanTap("createTab"));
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

    private static Player LoseAnAnswer(Player player)
    {
        player.Faults.Fail(KQ_API.kq_guild_save_member, Fault.Lost, 2);
        player.Tap("guildSkills");
        player.Idle().Tap("raiseArmor");
        player.WaitAndTap("Yes");
        player.WaitAndTap("Ignore");
        player.Wait(4);
        player.Back();
        player.Wait(1);
        return player;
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
