using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests guild wars that are interrupted by a closed game, a lost reply or the end of the opening hours. In the
/// plunder, which ends every day at 22:00, guilds attack the cores of others. In battles for territories, which have
/// three waves, members win points for their guild. At the end of the week, the guild with the most points in a
/// territory gets it.
/// </summary>
public sealed class GuildWarInterruptionScenarios : IDisposable
{
    private const int FirstTerritory = 1;

    private readonly Scenario scenario = new(setup: new() { Residents = true, Timetable = true });

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void A_player_who_closes_the_target_list_before_the_service_replies_stays_in_town()
    {
        var ada = scenario.StartGuildMember("Ada", "Iron Crown");
        scenario.AdvanceClockTo(18);
        ada.OpenPlunderTargets();
        var town = ada.Town;

        // Ada chooses a target, but closes the list before the reply, which names the room of the battle.
        scenario.Faults.Delay = TimeSpan.FromSeconds(2);
        ada.TapInRow("Stormwatch", "attack");
        ada.PressEscape();
        ada.Wait(4);
        scenario.Faults.Delay = TimeSpan.Zero;
        ada.Wait(1);
        Assert.True(town.Exists());

        // If the game had remembered that room, a new connection would lead there.
        scenario.Disconnect(ada);
        ada.WaitFor(() => !ada.IsConnectedTo(GROUP_TYPE.GAME_ROOM));
        ada.WaitFor(() => ada.IsConnectedTo(GROUP_TYPE.GAME_ROOM));
        Assert.True(town.Exists());
    }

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

    /// <summary>The list of targets also shows how the plunder has ended.</summary>
    [Fact]
    public void The_town_opens_the_list_of_plunder_targets_once_for_a_player_who_comes_back_after_the_plunder()
    {
        const string TargetList = "popup_guild_plunder";
        var ada = scenario.StartGuildMember("Ada", "Iron Crown");
        ada.EnterStage(StageIds.Adventure);

        // Ada comes from a normal stage, but the game believes that she comes from a battle. There is no plunder now.
        ada.InGame(() => KQ_TerritoryConfig.Held).a_bPlunderEndCheck = true;
        ada.GoTo(KQ_Constant.m_strSceneTown);

        // Nobody can be attacked any more. The town goes on when Ada closes the list.
        ada.WaitForText("Stormwatch");
        Assert.False(ada.WaitUntilIdle().CanTap("attack"));
        Assert.False(ada.Town.HasStartedUp);
        ada.PressEscape();
        ada.WaitFor(() => ada.Town.HasStartedUp);

        // The next time, the list stays closed.
        ada.GoTo(KQ_Constant.m_strSceneGuild).GoTo(KQ_Constant.m_strSceneTown);
        ada.WaitFor(() => ada.Town.HasStartedUp);
        Assert.Null(ada.Find(TargetList));
    }

    [Fact]
    public void A_player_who_fails_to_switch_to_another_core_returns_to_town()
    {
        var ada = HitCoreInPlunder();

        // Before the next battle, the game must report the result of this one. The service refuses the report twice,
        // because the game repeats it by itself.
        scenario.Faults.Fail(KQ_API.kq_guild_plunder_result, Fault.Refused, times: 2);

        // Ada chooses the next core, and closes the error message.
        ada.OpenPlunderTargets().TapInRow("Ember Pact", "attack");
        ada.WaitAndTap("Ignore");

        // The game has already left the room of the old battle, so it connects Ada to the town.
        ada.WaitForTown().ArriveInTown().WaitFor(() => ada.IsConnectedTo(GROUP_TYPE.GAME_ROOM));
    }

    [Fact]
    public void Leaving_a_plunder_again_after_a_lost_reply_keeps_all_its_rewards()
    {
        var ada = HitCoreInPlunder();

        LeaveTwice(ada, KQ_API.kq_guild_plunder_result);

        ada.WaitForTown().WaitUntilIdle().AssertSameDataAsService();
    }

    [Fact]
    public void Leaving_a_territory_battle_again_after_a_lost_reply_keeps_all_its_rewards()
    {
        var ada = WinFirstWaveInTerritory();

        LeaveTwice(ada, KQ_API.kq_guild_territory_result);

        ada.WaitForScene(KQ_Constant.m_strSceneGuild).WaitUntilIdle().AssertSameDataAsService();
    }

    [Fact]
    public void A_won_wave_is_rewarded_even_if_the_game_crashes_before_the_battle_ends()
    {
        const int ItemsForFirstWave = 3;
        const int PointsForFirstWave = 100;
        var ada = WinFirstWaveInTerritory();
        int oldItemCount = ada.Account.GetCharacterDB()!.a_vITEMs.Count;

        // The game needs two frames to report the first wave, and then crashes.
        ada.Step(2);
        ada = scenario.RestartGame(ada, afterCrash: true).ReturnToTown();

        Assert.Equal(oldItemCount + ItemsForFirstWave, ada.Account.GetCharacterDB()!.a_vITEMs.Count);
        Assert.Equal(PointsForFirstWave, GetTerritoryPoints(ada));
    }

    /// <summary>
    /// A battle for a territory costs a key, or odin without a key. Up to four guildmates, whom the AI controls, fight
    /// beside the player.
    /// </summary>
    [Fact]
    public void A_territory_battle_started_again_after_a_lost_reply_costs_one_key_and_keeps_the_party()
    {
        const int LastOfFourGuildmates = 3;
        var ada = StartWithOneTerritoryKey();
        long oldOdin = ada.Account.a_lOdin;
        FillParty(ada);
        StartBattleAndLoseReply(ada);

        // Ada tries again. The game asks to reload the account first. The service then gives the key back, because no
        // battle has begun for it.
        ada.Tap("startBattle");
        ada.WaitAndTap("confirm");

        // Now the battle starts. Ada pays with the returned key, and not with odin. Her party is the same.
        ada.WaitUntilIdle().Tap("ready");
        ada.WaitUntilIdle().Tap("startBattle");
        ada.WaitForScene("stage_keep_1").Wait(1);
        Assert.Equal(oldOdin, ada.Account.a_lOdin);
        Assert.True(ada.Stage.GetBotChar(LastOfFourGuildmates).Exists());
    }

    /// <summary>The master of a guild chooses two territories as targets for the members.</summary>
    [Fact]
    public void The_master_of_a_guild_without_targets_is_asked_for_them_once_per_visit_to_the_war_tab()
    {
        // The question has two buttons: "Choose for me", and this one, which closes it.
        const string ChooseLater = "aimByHand";

        // The new guild has no targets yet, so the game asks its master.
        var ada = scenario.StartGuildMember("Ada", "Alone").OpenWarTab();
        ada.Tap(ChooseLater);

        // A new connection fills the open tab again, but doesn't repeat the question.
        scenario.ReconnectGuildChat(ada);
        Assert.False(ada.CanTap(ChooseLater));

        // On the next visit to the tab, the game asks again.
        ada.Tap("membersTab");
        ada.WaitUntilIdle().Tap("warTab");
        Assert.True(ada.WaitUntilIdle().CanTap(ChooseLater));
    }

    [Fact]
    public void The_weekly_reset_shows_new_territory_holders_even_to_members_who_did_not_fight()
    {
        var ada = scenario.StartGuildMember("Ada", "Dawn Patrol").OpenWarTab();
        int guildId = ada.GuildId;

        // The master of Ada's guild wins more points than anybody else. Ada has no points, so she gets no gold for
        // them, but her game must show the new holder too.
        scenario.InService(service =>
        {
            long master = Guild.Find(service, guildId)!.Owner;
            WarStandings.AddBattle(service, guildId, master, FirstTerritory, points: 900_000);
        });
        EndWeek();

        ada.WaitFor(() => KQ_GuildTerritoryMapData.Find(FirstTerritory)!.Holder?.a_iGuildNo == guildId);
    }

    [Fact]
    public void The_open_list_of_last_weeks_best_fighters_updates_at_the_weekly_reset()
    {
        // Ada has won these points this week, more than anybody else.
        const string Points = "900,000";
        var ada = StartBestFighter();

        // Open last week's list, which doesn't contain her points.
        ada.OpenWarTab().Tap("membersTab");
        ada.WaitUntilIdle().Tap("nextCategory");
        ada.WaitForText("Last week's best");
        Assert.False(ada.WaitUntilIdle().Shows(Points));

        EndWeek();

        ada.WaitForText(Points);
    }

    [Fact]
    public void The_open_list_of_territory_holders_updates_at_the_weekly_reset()
    {
        // Ada's guild, Dawn Patrol, has the most points in a territory that nobody holds yet.
        var ada = StartBestFighter();

        // Open the list of territories, and wait until it is loaded. It does not name her guild.
        ada.TapSideButton("warResults");
        ada.WaitForText("Unclaimed");
        Assert.DoesNotContain("Dawn Patrol", ada.Texts);

        EndWeek();

        ada.WaitFor(() => ada.Texts.Contains("Dawn Patrol"));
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

    /// <summary>Starts a guild member who has spent two of three keys for battles for territories.</summary>
    private Player StartWithOneTerritoryKey() =>
        scenario.StartGuildMember("Ada", "Dawn Patrol", prepare: (_, ledger) =>
            ledger.Charge(KQ_ResourceType.Territory_key, 2)
        );

    /// <summary>Fills the party for a battle with the four guildmates who have the highest levels.</summary>
    private static void FillParty(Player player)
    {
        player.OpenWarTab().Tap("ready");
        player.WaitUntilIdle().Tap("byLevel");
        player.WaitUntilIdle();
    }

    /// <summary>
    /// Tries to start the battle. The service charges a key, but neither its reply nor that to the automatic retry
    /// arrives.
    /// </summary>
    private void StartBattleAndLoseReply(Player player)
    {
        scenario.Faults.Fail(KQ_API.kq_guild_territory_join, Fault.Lost, times: 2);
        player.Tap("startBattle");
        player.WaitAndTap("Ignore");
        player.Wait(1);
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
