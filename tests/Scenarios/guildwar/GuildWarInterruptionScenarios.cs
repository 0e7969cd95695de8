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
    public void Closing_the_target_list_before_the_room_is_ready_keeps_the_player_in_town()
    {
        var ada = scenario.StartGuildMember("Ada", "Iron Crown");
        scenario.AdvanceTo(18);
        ada.OpenPlunderTargets();

        // The player chooses a target, but then closes the list before the service has replied.
        scenario.Faults.Delay = TimeSpan.FromSeconds(2);
        ada.TapInRow("Stormwatch", "attack");
        ada.Back();
        ada.Wait(4);
        scenario.Faults.Delay = TimeSpan.Zero;
        ada.Wait(1);

        // The game connects to the room of the town again, not to that of the battle.
        var town = ada.Town;
        scenario.Disconnect(ada);
        ada.WaitFor(() => !ada.IsOnline(GROUP_TYPE.GAME_ROOM));
        ada.WaitFor(() => ada.IsOnline(GROUP_TYPE.GAME_ROOM));
        Assert.True(town.Exists());
    }

    /// <summary>In a plunder, guilds attack each other. It ends every day at 22:00.</summary>
    [Fact]
    public void An_adventure_left_for_a_plunder_leads_to_town_if_the_plunder_ends_meanwhile()
    {
        var ada = scenario.StartGuildMember("Ada", "Iron Crown");
        scenario.AdvanceTo(21, 59);
        ada.Wait(1);
        ada.EnterStage(StageIds.Adventure);

        // Leave the stage for a plunder, a minute before all plunders end.
        ada.OpenPlunderTargets().TapInRow("Stormwatch", "attack");
        ada.WaitFor(() => !ada.Account.IsIdle);

        // All plunders end while the request for this one is on its way.
        scenario.AdvanceTo(22);

        ada.WaitForTown();
    }

    /// <summary>In a plunder, guilds attack each other. Players choose their target in a list.</summary>
    [Fact]
    public void The_target_list_does_not_open_on_return_to_town_after_the_plunder_has_ended()
    {
        // While the player is in a stage, the game notices that the plunder has ended. This flag lets the town open the
        // list of targets, but only as long as there is a plunder.
        var ada = scenario.StartGuildMember("Ada", "Iron Crown");
        ada.EnterStage(StageIds.Adventure);
        ada.Ask(() => KQ_TerritoryConfig.Held).a_bPlunderEndCheck = true;

        ada.GoTo(KQ_Constant.m_strSceneTown);

        // While the list is open, the town does not finish its start.
        ada.WaitFor(() => ada.Town.HasStartedUp);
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

        ada.WaitForTown().SettleInTown().WaitFor(() => ada.IsOnline(GROUP_TYPE.GAME_ROOM));
    }

    [Fact]
    public void Leaving_a_plunder_again_after_a_lost_reply_keeps_all_its_rewards()
    {
        // Ada attacks another guild in a plunder, and has hit its core, which she has to destroy. So there is a reward.
        var ada = HitCoreInPlunder();

        // The service has paid the rewards at the first attempt, but its reply is lost. So Ada has to leave again.
        LeaveTwice(ada, KQ_API.kq_guild_plunder_result);

        // Her game shows everything that the service has paid.
        ada.WaitForTown().Idle().AssertInSync();
    }

    [Fact]
    public void Leaving_a_territory_battle_again_after_a_lost_reply_keeps_all_its_rewards()
    {
        // Ada fights for a territory, and has won the first of three waves. So there is a reward.
        var ada = WinFirstWaveInTerritory();

        // The service has paid the rewards at the first attempt, but its reply is lost. So Ada has to leave again.
        LeaveTwice(ada, KQ_API.kq_guild_territory_result);

        // Her game shows everything that the service has paid.
        ada.RunTo(KQ_Constant.m_strSceneGuild).Idle().AssertInSync();
    }

    /// <summary>A battle for a territory has three waves.</summary>
    [Fact]
    public void A_won_wave_is_rewarded_even_if_the_game_crashes_before_the_battle_ends()
    {
        const int ItemsForFirstWave = 3;
        const int PointsForFirstWave = 100;
        var ada = WinFirstWaveInTerritory();
        long account = ada.Account.a_lSerialNO;
        int oldItemCount = ada.Account.GetCharacterDB()!.a_vITEMs.Count;
        ada.Step(2);

        // Two of the three waves are left when the game crashes.
        ada = scenario.Restart(ada, afterCrash: true).ReturnToTown();

        Assert.Equal(oldItemCount + ItemsForFirstWave, ada.Account.GetCharacterDB()!.a_vITEMs.Count);
        int points = scenario.InService(service =>
            service.Db.QueryScalar<int>($"SELECT sum(points) FROM war_fighter WHERE account = {account}")
        );
        Assert.Equal(PointsForFirstWave, points);
    }

    /// <summary>
    /// A battle for a territory costs a key. Up to four guildmates, whom the AI controls, fight beside the player.
    /// </summary>
    [Fact]
    public void Retrying_a_territory_battle_after_a_lost_reply_costs_nothing_and_keeps_the_party()
    {
        // Ada has one key left, so a second payment would cost odin.
        var ada = scenario.StartGuildMember("Ada", "Dawn Patrol", prepare: (_, ledger) =>
            ledger.Charge(KQ_ResourceType.Territory_key, 2)
        );
        ada.OpenWarTab().Tap("ready");

        // Fill the party with the guildmates who have the highest levels.
        ada.Idle().Tap("byLevel");
        ada.Idle();

        // The service has charged the key, but neither its reply nor that to the automatic retry arrives.
        scenario.Faults.Fail(KQ_API.kq_guild_territory_join, Fault.Lost, times: 2);
        ada.Tap("startBattle");
        ada.WaitAndTap("Ignore");
        ada.Wait(1);

        // After the lost reply the account may be outdated, so the game asks the player to reload it. This closes the
        // panel, and gives the key back because the battle has not begun.
        ada.Tap("startBattle");
        ada.WaitAndTap("confirm");
        ada.Idle().Tap("ready");
        ada.Idle();

        long oldOdin = ada.Account.a_lOdin;
        ada.Tap("startBattle");
        ada.RunTo("stage_keep_1").Wait(1);
        Assert.Equal(oldOdin, ada.Account.a_lOdin);

        // All four guildmates are there. The last one has the index 3.
        Assert.True(ada.Stage.GetBotChar(iIndex: 3).Exists());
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
        ada.Idle().Tap("warTab");
        Assert.True(ada.Idle().CanTap("aimByHand"));
    }

    /// <summary>A territory belongs to the guild that has won the most points there in the week before.</summary>
    [Fact]
    public void The_weekly_reset_shows_new_territory_holders_even_to_members_who_did_not_fight()
    {
        var ada = scenario.StartGuildMember("Ada", "Dawn Patrol").OpenWarTab();
        int guild = ada.GuildId;
        long account = ada.Account.a_lSerialNO;

        // A guildmate wins enough points for the territory. Ada herself does not fight.
        scenario.InService(service =>
        {
            long guildmate = service.Db.QueryColumn<long>(
                $"SELECT account FROM guild_member WHERE guild = {guild} AND account <> {account}"
            )[0];
            WarStandings.AddBattle(service, guild, guildmate, FirstTerritory, points: 9000);
        });

        // The week ends, and Ada's game shows that the guild holds the territory.
        scenario.Advance(TimeSpan.FromDays(6));

        ada.WaitFor(() => KQ_GuildTerritoryMapData.Find(FirstTerritory)!.Holder?.a_iGuildNo == guild);
    }

    /// <summary>
    /// Guilds fight for territories. At the end of the week, the guild with the most points gets the territory.
    /// </summary>
    [Fact]
    public void War_results_that_are_open_in_the_guild_hall_update_at_the_weekly_reset()
    {
        // Ada has won 900,000 points for her guild this week, more than anybody else.
        var ada = StartBestFighter();
        ada.OpenWarTab().Tap("membersTab");
        ada.Idle().Tap("nextCategory");
        ada.WaitForText("Last week's best");

        // This week's points replace those of last week's best fighters, so Ada's points appear when the week ends.
        AssertTextAppearsAtWeeklyReset(ada, "900,000");
    }

    /// <summary>
    /// Guilds fight for territories. At the end of the week, the guild with the most points gets the territory.
    /// </summary>
    [Fact]
    public void War_results_that_are_open_in_town_update_at_the_weekly_reset()
    {
        // Ada has won 900,000 points for her guild this week, more than anybody else.
        var ada = StartBestFighter();
        ada.TapSideButton("warResults");

        // Ada's guild, Dawn Patrol, appears as the new holder of a territory.
        AssertTextAppearsAtWeeklyReset(ada, "Dawn Patrol");
    }

    /// <summary>Leaves a battle, loses the reply to the request with the result, and leaves again.</summary>
    private void LeaveTwice(Player player, KQ_API requestWithResult)
    {
        scenario.Faults.Fail(requestWithResult, Fault.Lost, times: 2);
        player.Back();
        player.WaitAndTap("exit");
        player.WaitAndTap("Ignore");
        player.Wait(1);
        player.Tap("exit");
    }

    /// <summary>Checks that the open window shows a text once more after the end of the week.</summary>
    private void AssertTextAppearsAtWeeklyReset(Player player, string text)
    {
        int oldCount = CountText();

        scenario.Advance(TimeSpan.FromDays(6));

        player.WaitFor(() => CountText() > oldCount);

        int CountText() => player.Texts.Count(shown => shown.Contains(text));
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
        scenario.AdvanceTo(18);
        player.AttackCoreOf("Stormwatch").WaitFor(() => player.PlunderCore != null);
        player.Strike(player.PlunderCore!, 10);
        player.Wait(1);
        return player;
    }

    /// <summary>Starts a territory battle with a strong hero, and wins the first of three waves.</summary>
    private Player WinFirstWaveInTerritory()
    {
        var player = scenario.StartGuildMember("Ada", "Alone", level: 85).OpenWarTab();
        player.Tap("aimForMe");
        player.Idle().Tap("ready");
        player.Idle().Tap("startBattle");
        return player.RunTo("stage_keep_1").Fight(() => player.Stage.a_iTerritoryStage == 1);
    }
}
