using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests guild wars that are interrupted by a closed game, a lost reply or the end of the opening hours.
/// </summary>
public sealed class GuildWarInterruptionScenarios : IDisposable
{
    private const int Core = 10101;
    private const string Town = KQ_Constant.m_strSceneTown;

    private readonly Scenario scenario = new(setup: new() { Residents = true, Timetable = true });

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Closing_the_target_list_before_the_room_is_ready_keeps_the_player_in_town()
    {
        var ada = Member("Iron Crown");
        scenario.AdvanceTo(18);
        OpenList(ada);
        scenario.Faults.Delay = TimeSpan.FromSeconds(2);
        ada.TapInRow("Stormwatch", "attack");
        ada.Back();
        ada.Wait(4);
        scenario.Faults.Delay = TimeSpan.Zero;
        ada.Wait(1);

        var town = ada.Town;
        scenario.Service.RoomServer.Disconnect(ada.Account.a_lSerialNO, GROUP_TYPE.GAME_ROOM);
        ada.WaitFor(() => !ada.IsOnline(GROUP_TYPE.GAME_ROOM));
        ada.WaitFor(() => ada.IsOnline(GROUP_TYPE.GAME_ROOM));
        Assert.True(town.Exists());
    }

    [Fact]
    public void An_adventure_left_for_a_plunder_leads_to_town_if_the_plunder_ends_meanwhile()
    {
        var ada = Member("Iron Crown");
        scenario.AdvanceTo(21, 59);
        ada.Wait(1);
        ada.EnterStage(StageIds.Adventure);
        OpenList(ada).TapInRow("Stormwatch", "attack");
        ada.WaitFor(() => !ada.Account.IsIdle);
        scenario.AdvanceTo(22);
        ada.RunTo(Town);
    }

    [Fact]
    public void The_target_list_does_not_open_on_return_to_town_after_the_plunder_has_ended()
    {
        var ada = Member("Iron Crown");
        ada.Ask(() => KQ_TerritoryConfig.Held).a_bPlunderEndCheck = true;
        ada.EnterStage(StageIds.Adventure);
        ada.GoTo(Town).WaitFor(() => ada.Town.HasStartedUp);
    }

    [Fact]
    public void A_failed_switch_to_another_plunder_returns_the_player_to_town()
    {
        var ada = Plunder();
        scenario.Faults.Fail(KQ_API.kq_guild_plunder_result, Fault.Refused, 2);
        OpenList(ada).TapInRow("Ember Pact", "attack");
        ada.WaitAndTap("Ignore");
        ada.RunTo(Town).SettleInTown().WaitFor(() => ada.IsOnline(GROUP_TYPE.GAME_ROOM));
    }

    [Theory]
    [InlineData(KQ_API.kq_guild_plunder_result, Town)]
    [InlineData(KQ_API.kq_guild_territory_result, KQ_Constant.m_strSceneGuild)]
    public void Leaving_a_battle_again_after_a_lost_reply_keeps_all_its_rewards(KQ_API call, string home)
    {
        var ada = home == Town ? Plunder() : FightForLand();
        scenario.Faults.Fail(call, Fault.Lost, 2);
        ada.Back();
        ada.WaitAndTap("exit");
        ada.WaitAndTap("Ignore");
        ada.Wait(1);
        ada.Tap("exit");
        ada.RunTo(home).Idle().AssertInSync();
    }

    [Fact]
    public void A_won_wave_is_rewarded_even_if_the_game_crashes_before_the_battle_ends()
    {
        var ada = FightForLand();
        var (account, items) = (ada.Account.a_lSerialNO, ada.Account.GetCharacterDB()!.a_vITEMs.Count);
        ada.Step(2);
        ada = scenario.Restart(ada, afterCrash: true).ReturnToTown();
        Assert.Equal(items + 3, ada.Account.GetCharacterDB()!.a_vITEMs.Count);
        Assert.Equal(
            100,
            scenario.InService(service =>
                service.Db.QueryScalar<int>($"SELECT sum(points) FROM war_fighter WHERE account = {account}")
            )
        );
    }

    [Fact]
    public void Retrying_a_territory_battle_after_a_lost_reply_costs_nothing_and_keeps_the_party()
    {
        var ada = Member("Dawn Patrol");
        long account = ada.Account.a_lSerialNO;
        scenario.InService(service => new Ledger(service, account, "test").TryCharge(KQ_ResourceType.Territory_key, 2));
        EnterHall(ada).Tap("ready");
        ada.Idle().Tap("byLevel");
        ada.Idle();
        scenario.Faults.Fail(KQ_API.kq_guild_territory_join, Fault.Lost, 2);
        ada.Tap("startBattle");
        ada.WaitAndTap("Ignore");
        ada.Wait(1);

        // After the lost reply the account may be outdated, so the game asks the player to reload it.
        ada.Tap("startBattle");
        ada.WaitAndTap("confirm");
        ada.Idle();
        long odin = ada.Account.a_lOdin;
        ada.Tap("startBattle");
        ada.RunTo("stage_keep_1").Wait(1);
        Assert.Equal(odin, ada.Account.a_lOdin);
        Assert.True(ada.Stage.GetBotChar(3).Exists());
    }

    [Fact]
    public void A_guild_master_without_war_targets_is_asked_to_choose_once_per_visit()
    {
        var ada = Member("Alone");
        long account = ada.Account.a_lSerialNO;
        scenario.InService(service => PlunderFighters.AddPlunderPoints(service.Db, account, 45));
        EnterHall(ada).Tap("aimByHand");
        ada.Idle().Tap("exchange");
        ada.Idle().Tap("trade");
        ada.WaitFor(() => ada.Account.a_vGuildPersonalInfo.a_iPlunderPoint == 5);
        ada.Idle().Back();
        Assert.False(ada.Idle().CanTap("aimByHand"));
        ada.Tap("membersTab");
        ada.Idle().Tap("warTab");
        Assert.True(ada.Idle().CanTap("aimByHand"));
    }

    [Fact]
    public void The_weekly_reset_shows_new_territory_holders_even_to_members_who_did_not_fight()
    {
        var ada = EnterHall(Member("Dawn Patrol"));
        var (own, guild) = (ada.Account.a_lSerialNO, ada.Account.a_vGuildPersonalInfo.a_iGuildNo);
        scenario.InService(service =>
        {
            long mate = service.Db.QueryColumn<long>(
                $"SELECT account FROM guild_member WHERE guild = {guild} AND account <> {own}"
            )[0];
            WarStandings.AddBattle(service, guild, mate, 1, 9000);
        });
        scenario.Advance(TimeSpan.FromDays(6));
        ada.WaitFor(() => KQ_GuildTerritoryMapData.Find(1)!.Holder?.a_iGuildNo == guild);
    }

    [Theory]
    [InlineData("the hall")]
    [InlineData("the town's window")]
    public void Open_war_results_update_at_the_weekly_reset(string view)
    {
        var ada = Member("Dawn Patrol");
        var (own, guild) = (ada.Account.a_lSerialNO, ada.Account.a_vGuildPersonalInfo.a_iGuildNo);
        scenario.InService(service => WarStandings.AddBattle(service, guild, own, 1, 900000));
        if (view == "the hall")
        {
            EnterHall(ada).Tap("membersTab");
            ada.Idle().Tap("nextCategory");
            ada.WaitForText("Last week's best");
        }
        else
        {
            ada.TapSideButton("warResults");
        }
        string told = view == "the hall" ? "900,000" : "Dawn Patrol";
        int before = ada.Idle().Texts.Count(text => text.Contains(told));
        scenario.Advance(TimeSpan.FromDays(6));
        ada.WaitFor(() => ada.Texts.Count(text => text.Contains(told)) > before);
    }

    private static Player OpenList(Player player)
    {
        player.WaitAndTap("plunder");
        player.WaitForText("defending");
        return player.Idle();
    }

    private static Player EnterHall(Player player)
    {
        KQ_ResMGR.a_inst.a_CheckGuildExplanation = true;
        player.TapSideButton("territory");
        player.RunTo(KQ_Constant.m_strSceneGuild).WaitForText("Snows of Valour");
        return player.Idle();
    }

    private Player Plunder()
    {
        var player = Member("Iron Crown");
        scenario.AdvanceTo(18);
        OpenList(player).TapInRow("Stormwatch", "attack");
        player.WaitFor(
            () =>
                KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true } stage
                && stage.FindUnit<KQ_UnitBase>(Core).Exists(),
            Player.FramesToAScene
        );
        player
            .Stage.FindUnit<KQ_UnitBase>(Core)!
            .SendCS_DEFEND_REQ(
                KQ_DefendAction.Damage,
                (byte)KQ_UnitType.Char,
                player.Perform(10),
                10,
                0,
                null,
                null,
                1,
                true
            );
        player.Wait(1);
        return player;
    }

    private Player FightForLand()
    {
        var player = EnterHall(Member("Alone", level: 85));
        player.Tap("aimForMe");
        player.Idle().Tap("ready");
        player.Idle().Tap("startBattle");
        return player.RunTo("stage_keep_1").Fight(() => player.Stage.a_iTerritoryStage == 1);
    }

    private Player Member(string guild, int level = 30)
    {
        var player = scenario.StartInTown("Ada", level, prepare: (hero, _) =>
            Guilds.JoinOrCreate(hero.Service, hero.Account, guild)
        );
        player.WaitFor(() => player.IsOnline(GROUP_TYPE.CHAT_GUILD));
        return player;
    }
}
