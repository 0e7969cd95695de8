using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests guild wars that are interrupted by a closed game, a lost reply or the end of the opening hours.
/// </summary>
public sealed class GuildWarInterruptionScenarios : IDisposable
{
    private const int FirstTerritory = 1;

    private readonly Scenario scenario = new(setup: new() { Residents = true, Timetable = true });

    public void Dispose() => scenario.Dispose();

    /// <summary>In a plunder, guilds attack each other. Players choose their target in a list.</summary>
    [Fact]
    public void Closing_the_target_list_before_the_battle_is_ready_keeps_the_player_in_town()
    {
        var ada = scenario.StartGuildMember("Ada", "Iron Crown");
        scenario.AdvanceClockTo(18);
        ada.OpenPlunderTargets();
        var town = ada.Town;

        // Ada chooses a target, but closes the list before the service has replied.
        scenario.Faults.Delay = TimeSpan.FromSeconds(2);
        ada.TapInRow("Stormwatch", "attack");
        ada.PressEscape();
        ada.Wait(4);
        scenario.Faults.Delay = TimeSpan.Zero;
        ada.Wait(1);
        Assert.True(town.Exists());

        // Even when the game connects again, it returns to the town, and not to the battle.
        scenario.Disconnect(ada);
        ada.WaitFor(() => !ada.IsConnectedTo(GROUP_TYPE.GAME_ROOM));
        ada.WaitFor(() => ada.IsConnectedTo(GROUP_TYPE.GAME_ROOM));
        Assert.True(town.Exists());
    }

    /// <summary>In a plunder, guilds attack each other. It ends every day at 22:00.</summary>
    [Fact]
    public void A_player_who_leaves_a_stage_for_a_plunder_comes_to_town_if_the_plunder_ends_meanwhile()
    {
        var ada = scenario.StartGuildMember("Ada", "Iron Crown");
        scenario.AdvanceClockTo(21, 59);
        ada.Wait(1);
        ada.EnterStage(StageIds.Adventure);

        // Ada chooses a target. The plunder ends while her request is on its way.
        ada.OpenPlunderTargets().TapInRow("Stormwatch", "attack");
        ada.WaitFor(() => !ada.Account.IsIdle);
        scenario.AdvanceClockTo(22);

        ada.WaitForTown();
    }

    /// <summary>
    /// In a plunder, guilds attack each other. When a player comes back from such a battle, the town opens the list of
    /// targets, but only as long as the plunder goes on.
    /// </summary>
    [Fact]
    public void The_town_does_not_open_the_list_of_plunder_targets_after_the_plunder_has_ended()
    {
        var ada = scenario.StartGuildMember("Ada", "Iron Crown");
        ada.EnterStage(StageIds.Adventure);

        // A battle sets this when the player leaves it, so that the town opens the list. There is no plunder now.
        ada.InGame(() => KQ_TerritoryConfig.Held).a_bPlunderEndCheck = true;
        ada.GoTo(KQ_Constant.m_strSceneTown);

        // The town would wait until the player has closed the list.
        ada.WaitFor(() => ada.Town.HasStartedUp);
        Assert.True(ada.IsTextAbsent("text_key_ui_format_plunder_member_count"));
    }

    [Fact]
    public void A_failed_switch_to_another_plunder_returns_the_player_to_town()
    {
        // Ada attacks another guild in a plunder, and has hit its core, which she has to destroy.
        var ada = HitCoreInPlunder();

        // The game first has to report the result of the present battle, but the service refuses that, and the
        // automatic retry too.
        scenario.Faults.Fail(KQ_API.kq_guild_plunder_result, Fault.Refused, times: 2);

        ada.OpenPlunderTargets().TapInRow("Ember Pact", "attack");
        ada.WaitAndTap("Ignore");

        ada.WaitForTown().ArriveInTown().WaitFor(() => ada.IsConnectedTo(GROUP_TYPE.GAME_ROOM));
    }

    [Fact]
    public void Leaving_a_plunder_again_after_a_lost_reply_keeps_all_its_rewards()
    {
        // Ada attacks another guild in a plunder, and has hit its core, which she has to destroy. So there is a reward.
        var ada = HitCoreInPlunder();

        // The service has paid the rewards at the first attempt, but its reply is lost. So Ada has to leave again.
        LeaveTwice(ada, KQ_API.kq_guild_plunder_result);

        // Her game shows everything that the service has paid.
        ada.WaitForTown().WaitUntilIdle().AssertSameDataAsService();
    }

    [Fact]
    public void Leaving_a_territory_battle_again_after_a_lost_reply_keeps_all_its_rewards()
    {
        // Ada fights for a territory, and has won the first of three waves. So there is a reward.
        var ada = WinFirstWaveInTerritory();

        // The service has paid the rewards at the first attempt, but its reply is lost. So Ada has to leave again.
        LeaveTwice(ada, KQ_API.kq_guild_territory_result);

        // Her game shows everything that the service has paid.
        ada.WaitForScene(KQ_Constant.m_strSceneGuild).WaitUntilIdle().AssertSameDataAsService();
    }

    /// <summary>A battle for a territory has three waves.</summary>
    [Fact]
    public void A_won_wave_is_rewarded_even_if_the_game_crashes_before_the_battle_ends()
    {
        const int ItemsForFirstWave = 3;
        const int PointsForFirstWave = 100;
        var ada = WinFirstWaveInTerritory();
        int oldItemCount = ada.Account.GetCharacterDB()!.a_vITEMs.Count;

        // The game crashes as soon as it has reported the first wave.
        ada.Step(2);
        ada = scenario.RestartGame(ada, afterCrash: true).ReturnToTown();

        Assert.Equal(oldItemCount + ItemsForFirstWave, ada.Account.GetCharacterDB()!.a_vITEMs.Count);
        Assert.Equal(PointsForFirstWave, GetTerritoryPoints(ada));
    }

    /// <summary>
    /// A battle for a territory costs a key. Up to four guildmates, whom the AI controls, fight beside the player.
    /// </summary>
    [Fact]
    public void A_territory_battle_started_again_after_a_lost_reply_costs_one_key_and_keeps_the_party()
    {
        // Ada has one key left, so a second payment would cost odin.
        var ada = scenario.StartGuildMember("Ada", "Dawn Patrol", prepare: (_, ledger) =>
            ledger.Charge(KQ_ResourceType.Territory_key, 2)
        );
        long oldOdin = ada.Account.a_lOdin;

        // Fill the party with the four guildmates who have the highest levels.
        ada.OpenWarTab().Tap("ready");
        ada.WaitUntilIdle().Tap("byLevel");
        ada.WaitUntilIdle();

        // The service charges the key, but neither its reply nor that to the automatic retry arrives.
        scenario.Faults.Fail(KQ_API.kq_guild_territory_join, Fault.Lost, times: 2);
        ada.Tap("startBattle");
        ada.WaitAndTap("Ignore");
        ada.Wait(1);

        // Ada tries again. The game asks to reload the account first, which gives the key back.
        ada.Tap("startBattle");
        ada.WaitAndTap("confirm");

        // Now the battle starts for the same key, and with the same party.
        ada.WaitUntilIdle().Tap("ready");
        ada.WaitUntilIdle().Tap("startBattle");
        ada.WaitForScene("stage_keep_1").Wait(1);
        Assert.Equal(oldOdin, ada.Account.a_lOdin);
        const int LastGuildmate = 3;
        Assert.True(ada.Stage.GetBotChar(LastGuildmate).Exists());
    }

    /// <summary>In the war over territories, a guild can only fight for the targets that it has chosen.</summary>
    [Fact]
    public void A_guild_master_without_war_targets_is_asked_to_choose_once_per_visit()
    {
        // The new guild has no targets yet. Its master decides to choose them later.
        var ada = scenario.StartGuildMember("Ada", "Alone").OpenWarTab();
        ada.Tap("aimByHand");

        // When the game loads the guild again, it also fills the open tab again. This doesn't repeat the question.
        scenario.ReconnectGuildChat(ada);
        Assert.False(ada.CanTap("aimByHand"));

        // The next visit to the tab does.
        ada.Tap("membersTab");
        ada.WaitUntilIdle().Tap("warTab");
        Assert.True(ada.WaitUntilIdle().CanTap("aimByHand"));
    }

    /// <summary>A territory belongs to the guild that has won the most points there in the week before.</summary>
    [Fact]
    public void The_weekly_reset_shows_new_territory_holders_even_to_members_who_did_not_fight()
    {
        var ada = scenario.StartGuildMember("Ada", "Dawn Patrol").OpenWarTab();
        int guildId = ada.GuildId;

        // The master of Ada's guild wins more points than anybody else. Ada herself does not fight.
        scenario.InService(service =>
        {
            long master = Guild.Find(service, guildId)!.Owner;
            WarStandings.AddBattle(service, guildId, master, FirstTerritory, points: 900_000);
        });
        EndWeek();

        ada.WaitFor(() => KQ_GuildTerritoryMapData.Find(FirstTerritory)!.Holder?.a_iGuildNo == guildId);
    }

    /// <summary>Guilds fight for territories. The points of their members are ranked each week.</summary>
    [Fact]
    public void The_open_list_of_last_weeks_best_fighters_updates_at_the_weekly_reset()
    {
        // Ada has won these points this week, more than anybody else.
        const string Points = "900,000";
        var ada = StartBestFighter();
        ada.OpenWarTab().Tap("membersTab");
        ada.WaitUntilIdle().Tap("nextCategory");
        ada.WaitForText("Last week's best");
        Assert.False(ada.WaitUntilIdle().Shows(Points));

        EndWeek();

        ada.WaitForText(Points);
    }

    /// <summary>
    /// Guilds fight for territories. At the end of the week, the guild with the most points gets the territory.
    /// </summary>
    [Fact]
    public void The_open_list_of_territory_holders_updates_at_the_weekly_reset()
    {
        // Ada's guild, Dawn Patrol, has the most points in a territory.
        var ada = StartBestFighter();
        ada.TapSideButton("warResults");
        ada.WaitForText("Plunder: every day from");
        int oldCount = CountTerritoriesOf("Dawn Patrol");

        EndWeek();

        ada.WaitFor(() => CountTerritoriesOf("Dawn Patrol") == oldCount + 1);

        int CountTerritoriesOf(string guild) => ada.Texts.Count(text => text.Contains(guild));
    }

    /// <summary>Leaves a battle, loses the reply to the request with the result, and leaves again.</summary>
    private void LeaveTwice(Player player, KQ_API requestWithResult)
    {
        scenario.Faults.Fail(requestWithResult, Fault.Lost, times: 2);
        player.PressEscape();
        player.WaitAndTap("exit");
        player.WaitAndTap("Ignore");
        player.Wait(1);
        player.Tap("exit");
    }

    /// <summary>Moves the clocks behind the weekly reset, which is in the night to Tuesday.</summary>
    private void EndWeek() => scenario.AdvanceClock(TimeSpan.FromDays(6));

    /// <summary>Returns the points that a player has won in battles for territories this week.</summary>
    private int GetTerritoryPoints(Player player)
    {
        long account = player.Account.a_lSerialNO;
        return scenario.InService(service =>
            service.Db.QueryScalar<int>($"SELECT sum(points) FROM war_fighter WHERE account = {account}")
        );
    }

    /// <summary>Starts a member of Dawn Patrol who has won the most points in the first territory.</summary>
    private Player StartBestFighter()
    {
        var player = scenario.StartGuildMember("Ada", "Dawn Patrol");
        int guild = player.GuildId;
        long account = player.Account.a_lSerialNO;
        scenario.InService(service => WarStandings.AddBattle(service, guild, account, FirstTerritory, points: 900_000));
        return player;
    }

    /// <summary>Starts a plunder battle, and hits the core once, so that there is a reward.</summary>
    private Player HitCoreInPlunder()
    {
        var player = scenario.StartGuildMember("Ada", "Iron Crown");
        scenario.AdvanceClockTo(18);
        player.AttackCoreOf("Stormwatch").WaitFor(() => player.PlunderCore != null);
        player.ReportHit(player.PlunderCore!, 10);
        player.Wait(1);
        return player;
    }

    /// <summary>Starts a territory battle with a strong hero, and wins the first of three waves.</summary>
    private Player WinFirstWaveInTerritory()
    {
        var player = scenario.StartGuildMember("Ada", "Alone", level: 85).OpenWarTab();
        player.Tap("aimForMe");
        player.WaitUntilIdle().Tap("ready");
        player.WaitUntilIdle().Tap("startBattle");
        return player.WaitForScene("stage_keep_1").Fight(() => player.Stage.a_iTerritoryStage == 1);
    }
}
