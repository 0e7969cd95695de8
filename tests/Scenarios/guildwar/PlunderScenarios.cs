using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests plunder battles between guilds. Dawn Patrol and Little Paws are in the bronze teams 3 and 1. Iron Crown and
/// Stormwatch are in the master league.
/// </summary>
public sealed class PlunderScenarios : IDisposable
{
    private const int Core = 10101;

    private readonly Scenario scenario = new(setup: new() { Residents = true, Timetable = true });

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Maintenance_announced_during_a_plunder_restarts_the_game_when_it_ends()
    {
        var ada = Member("Ada", "Iron Crown");
        scenario.AdvanceTo(21, 58);
        Enters(ada, () => OpenPopup(ada, "Stormwatch").TapInRow("Stormwatch", "attack"));
        scenario.Service.RoomServer.AnnounceMaintenance();
        ada.WaitForText("will restart when this stage ends");
        scenario.AdvanceTo(22);
        ada.WaitForText("Plunder is over.");
        ada.RunTo(KQ_ResMGR.StartScene);
    }

    [Fact]
    public void An_attacker_can_destroy_a_core_see_it_respawn_and_attack_another_team()
    {
        var ada = Member("Ada", "Dawn Patrol");
        Assert.False(ada.CanTap("plunder"));
        scenario.AdvanceTo(18);
        ada.WaitFor(() => ada.CanTap("plunder") && ada.HasRead("Plunder has begun"));
        OpenPopup(ada, "Team 1").Picture("popup");
        ada.TapInRow("Team 1", "details");
        ada.WaitForText("Little Paws");
        ada.Picture("team");
        ada.Back();
        ada.Idle().Tap("standings");
        ada.WaitForText("Iron Crown");
        ada.Picture("standings");
        ada.Back();

        Enters(ada, () => ada.Idle().TapInRow("Team 1", "attack")).WaitForText("Attack!");
        ada.Picture("opening");
        ada.WaitFor(() => ada.HasRead("is plundering Team 1. Join in!"));
        Assert.Equal(2, ada.Account.GetResources(KQ_ResourceType.Plunder_key));
        ada.Fight(() => CoreOf(ada) is { a_fHPpercentage: < 97 }).Picture("fight");
        scenario.Service.RoomServer.Disconnect(ada.Account.a_lSerialNO, GROUP_TYPE.GAME_ROOM);
        ada.WaitFor(() => !ada.IsOnline(GROUP_TYPE.GAME_ROOM));
        ada.WaitFor(() =>
            ada.IsOnline(GROUP_TYPE.GAME_ROOM) && ada.Stage.a_bOBJReady && CoreOf(ada) is { a_fHPpercentage: < 97 }
        );
        Strike(ada, CoreOf(ada)!);
        ada.WaitForText("Core destroyed!");
        ada.Picture("victory");
        ada.Picture("shattered");
        ada.WaitForText("Core respawns in");
        ada.WaitFor(() =>
            Board(ada, KQ_GamePanelCtrl.KQ_PlunderLabel.guild_plunder_point) == "100" && CoreOf(ada) == null
        );
        Assert.Equal("1", Board(ada, KQ_GamePanelCtrl.KQ_PlunderLabel.guild_plunder_rank));
        ada.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.none;
        scenario.Advance(TimeSpan.FromSeconds(60));
        ada.WaitFor(() => CoreOf(ada) is { a_fHPpercentage: 100 } && ada.HasRead("Team 1's core has respawned."));
        ada.Back();
        ada.WaitForText("Your battle points");
        ada.Picture("pause");
        ada.Tap("resume");

        OpenPopup(ada, "You are here").Picture("popup_in_stage");
        Enters(ada, () => ada.TapInRow("Team 2", "attack"));
        Assert.Equal("Team 2", Board(ada, KQ_GamePanelCtrl.KQ_PlunderLabel.plunder_guild_name));
        ada.WaitFor(() => CoreOf(ada) != null);
        ada.Back();
        ada.WaitAndTap("exit");
        ada.RunTo("ui_castle_town01").WaitForText("Team 3");
        ada.Idle().AssertInSync();
        Assert.Equal(1, ada.Account.GetResources(KQ_ResourceType.Plunder_key));
    }

    [Fact]
    public void A_defender_fights_raiders_under_fury_revives_and_is_rewarded_when_plunder_ends()
    {
        var ada = Member("Ada", "Iron Crown");
        scenario.AdvanceTo(18);
        ada.TapSideButton("territory");
        ada.RunTo(KQ_Constant.m_strSceneGuild).WaitForText("Stormwatch");
        ada.WaitAndTap("done");
        ada.Idle().Picture("tab");
        Enters(ada, () => ada.Tap("defend")).WaitForText("Defend!");
        Assert.Equal(3, ada.Account.GetResources(KQ_ResourceType.Plunder_key));
        ada.WaitFor(() => CoreOf(ada) != null);
        Assert.Equal(KQ_RelationType.alliance, ada.Ask(() => ada.Stage.a_vMainChar!.GetRelationType(CoreOf(ada))));

        // When the player reconnects to the chat, the service sends the time for the fury timer.
        scenario.AdvanceTo(18, 5);
        scenario.Service.RoomServer.Disconnect(ada.Account.a_lSerialNO, GROUP_TYPE.CHAT_CHANNEL);
        Wait(ada, () => ada.Shows("Fury"));
        Assert.Equal(1.5f, ada.Stage.a_fDR);
        ada.Picture("fury");
        Wait(ada, () => CoreOf(ada)!.a_fHPpercentage < 100);
        ada.Picture("raiders");

        var hero = ada.Stage.a_vMainChar!;
        Strike(ada, hero, byHero: false);
        Wait(ada, () => ada.CanTap("revive"));
        ada.Picture("fallen", 1.5f);
        ada.Back();
        ada.WaitForText("Leaving in");
        ada.Back();
        Wait(ada, () => !hero.IsDie() && !ada.Stage.a_vResultUI.Exists());
        Strike(ada, hero, byHero: false);
        Wait(ada, hero.IsDie);
        ada.Stage.PlunderDeath();
        ada.WaitFor(() => !hero.IsDie(), 60);

        scenario.Advance(TimeSpan.FromSeconds(330));
        scenario.Service.RoomServer.Disconnect(ada.Account.a_lSerialNO, GROUP_TYPE.CHAT_CHANNEL);
        Wait(ada, () => ada.Stage.a_fDR == 2 && ada.HasRead("We held our core"));
        ada.Picture("frenzy");

        long account = ada.Account.a_lSerialNO;
        scenario.InService(service => PlunderFighters.AddPlunderPoints(service.Db, account, 5));
        scenario.AdvanceTo(22);
        ada.WaitForText("Plunder is over.");
        ada.Picture("settled");
        ada.RunTo("ui_castle_town01").SettleInTown();
        Assert.True(ada.HasRead("in the Master league") && ada.Ask(() => KQ_MailMGR.a_inst.a_bNewMail));
        Assert.False(ada.CanTap("plunder"));

        ada.TapSideButton("territory");
        ada.RunTo(KQ_Constant.m_strSceneGuild).WaitForText("Guild rank");
        ada.Idle().WaitAndTap("exchange");
        var (points, keys) = (
            ada.Account.a_vGuildPersonalInfo.a_iPlunderPoint,
            ada.Account.GetResources(KQ_ResourceType.mysterybox_key)
        );
        ada.WaitForText("After Plunder, 20 plunder points buy 1");
        ada.Picture("exchange");
        ada.WaitAndTap("trade");
        ada.WaitFor(() =>
            ada.Account.a_vGuildPersonalInfo.a_iPlunderPoint == points % 20 && ada.Find("noTrade") != null
        );
        Assert.Equal(keys + points / 20, ada.Account.GetResources(KQ_ResourceType.mysterybox_key));
        ada.Back();
        ada.Ask(() => KQ_UIBase.a_vCurrentUI)!.OnOpenGuildWarPopupCTRL();
        ada.Ask(() => KQ_UIBase.a_vCurrentUI!.a_vGuildWarPopupCTRL)!
            .OnCategoryChange(KQ_UIBase.a_vCurrentUI!.a_vGuildWarPopupCTRL!.m_vCategoryBUTTONs[1]);
        ada.Idle().WaitFor(() => ada.Find("prize") != null);
        ada.Picture("ranking");
    }

    [Fact]
    public void Attacker_and_defender_earn_the_points_shown_and_a_dead_attacker_returns_to_town()
    {
        var (ada, bo) = (Member("Ada", "Iron Crown"), Member("Bo", "Stormwatch"));
        scenario.AdvanceTo(18);
        Enters(ada, () => OpenPopup(ada, "Stormwatch").TapInRow("Stormwatch", "attack"));
        bo.WaitFor(() => bo.HasRead("Iron Crown is attacking us!") && bo.Find("call") != null);
        OpenPopup(bo, "1 attacking, 0 defending").Picture("under_attack");
        Enters(bo, () => bo.TapInRow("Stormwatch", "defend"));
        bo.WaitFor(() => bo.Stage.FindCHAR(ada.Account.a_lSerialNO) != null && CoreOf(bo) != null);

        Strike(ada, CoreOf(ada)!, 10);
        var intruder = bo.Stage.FindCHAR(ada.Account.a_lSerialNO)!;
        bo.Fight(() => bo.Stage.GetBattlePoint(false) > 0).Picture("duel");
        Strike(bo, intruder, intruder.a_iHP - 1);
        bo.Fight(intruder.IsDie);
        Wait(ada, () => ada.Stage.a_vResultUI.Exists());
        ada.Picture("attacker_fallen");
        ada.RunTo("ui_castle_town01").WaitForText("Stormwatch");
        var earned = scenario.InService(service =>
            PlunderFighters.Of(service.Db, 1).ConvertAll(fighter => (long)fighter.BattlePoints)
        );
        Assert.Equal([5, bo.Account.GetCharacterDB()!.a_lBattlePoint], earned);
        Assert.InRange(earned[1], 2, 7);

        bo.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.none;
        Wait(bo, () => bo.Stage.a_vMainChar!.a_vActiveSkill == null);
        bo.Stage.a_vMainChar!.a_fNOTATTACKTIME = 0.5f;
        bo.WaitForText("You were removed from the battle");
        Wait(bo, () => bo.Ask(() => KQ_UIBase.a_vCurrentUI is KQ_SquareUI));
    }

    [Fact]
    public void A_plunder_can_start_after_a_lost_request_after_a_missing_key_and_from_another_stage()
    {
        var ada = Member("Ada", "Iron Crown");
        long id = ada.Account.a_lSerialNO;
        scenario.AdvanceTo(18);
        scenario.InService(service => new Ledger(service, id, "test").TryCharge(KQ_ResourceType.Plunder_key, 3));
        OpenPopup(ada, "Stormwatch");
        scenario.Faults.Delay = TimeSpan.FromSeconds(20);
        ada.TapInRow("Stormwatch", "attack");
        scenario.Service.RoomServer.Disconnect(id, GROUP_TYPE.CHAT_GUILD);
        ada.WaitFor(() => !ada.IsOnline(GROUP_TYPE.CHAT_GUILD));
        scenario.Faults.Delay = TimeSpan.Zero;
        Wait(ada, () => ada.IsOnline(GROUP_TYPE.CHAT_GUILD));

        var town = ada.Town;
        ada.TapInRow("Stormwatch", "attack");
        ada.WaitForText("Not enough keys.");
        Wait(ada, () => !town.Exists());
        ada.SettleInTown().EnterStage(StageIds.Adventure);
        Enters(ada, () => OpenPopup(ada, "Stormwatch").TapInRow("Iron Crown", "defend"));
        Assert.Equal((KQ_StageType.plunder, 0), (ada.Stage.a_eStageType, ada.Stage.a_vMainChar!.a_vTeam));

        scenario.InService(service => new Ledger(service, id, "test").Pay(KQ_ResourceType.Plunder_key, 1));
        Enters(ada, () => OpenPopup(ada, "You are here").TapInRow("Stormwatch", "attack")).Stage.PlunderDeath();
        ada.RunTo("ui_castle_town01");
        Assert.Null(scenario.InService(service => StageRun.Find(service, id)));
    }

    [Fact]
    public void A_plunder_started_again_after_a_lost_reply_costs_one_key()
    {
        var ada = Member("Ada", "Iron Crown");
        long keys = ada.Account.GetResources(KQ_ResourceType.Plunder_key);
        scenario.AdvanceTo(18);
        scenario.Faults.Fail(KQ_API.kq_guild_plunder_start, Fault.Lost, 2);
        var town = ada.Town;
        OpenPopup(ada, "Stormwatch").TapInRow("Stormwatch", "attack");
        ada.Answer("text_key_error_connect", "text_key_ui_ignore");
        Wait(ada, () => !town.Exists());
        ada.SettleInTown().WaitAndTap("plunder");
        ada.WaitForText("Stormwatch");
        ada.Idle();
        Enters(ada, () => ada.TapInRow("Stormwatch", "attack"));
        Assert.Equal(keys - 1, ada.Account.GetResources(KQ_ResourceType.Plunder_key));
        ada.AssertInSync();
    }

    [Theory]
    [InlineData(KQ_StageType.subjugate, StageIds.Trial)]
    [InlineData(KQ_StageType.battlefield, StageIds.Battlefield)]
    [InlineData(KQ_StageType.kaya, StageIds.TowerFloor)]
    [InlineData(KQ_StageType.territory, StageIds.Territory)]
    public void Players_can_join_a_plunder_from_another_stage_and_fight_at_its_level(KQ_StageType type, int stageId)
    {
        var ada = Member("Ada", "Iron Crown", level: 45);
        var (account, hero) = (ada.Account, ada.Account.GetCharacterDB()!);
        scenario.AdvanceTo(
            type == KQ_StageType.territory ? 17
                : type == KQ_StageType.battlefield ? 19
                : 18,
            10
        );
        ada.Wait(1);
        if (type is KQ_StageType.subjugate or KQ_StageType.battlefield)
        {
            ada.EnterStage(stageId);
        }
        else
        {
            var door = new SceneObject("door");
            var gate = door.Add(new KQ_StageCtrl { a_vLoader = door.Add<KQ_SceneLoader>(), a_iStageID = stageId });
            var enter = new Callback(gate, nameof(gate.LoadScene));
            ada.Enters(stageId, () =>
                ada.Run(
                    type == KQ_StageType.kaya
                        ? account.DoAPI_PVE_STAGE_START(stageId, KQ_ShopGoodsType.item, 1, false, enter)
                        : account.DoAPI_GUILD_TERRITORY_JOIN(stageId, false, 0, 0, 0, 0, 0, enter)
                )
            );
        }

        if (type == KQ_StageType.territory)
            scenario.AdvanceTo(18);
        Wait(ada, () => ada.CanTap("plunder"));
        Enters(ada, () => OpenPopup(ada, "Stormwatch").TapInRow("Stormwatch", "attack"))
            .WaitFor(() => CoreOf(ada) != null);
        Assert.Equal((30, 1), (hero.GetCoreLevel(), ada.Stage.a_vMainChar!.a_vTeam));
        Strike(ada, CoreOf(ada)!, 10);
        ada.WaitFor(() => CoreOf(ada)!.a_iHP < CoreOf(ada)!.a_iMaxHP);
        ada.Stage.a_vMainChar!.a_isCrystalHit = true;

        long halcons = Halcons();
        ada.Back();
        ada.WaitForText("Your battle points");
        ada.Stage.a_vResultUI!.OnFinishGuildTerritory();
        Assert.Equal(5, hero.a_lBattlePoint);
        ada.RunTo("ui_castle_town01").SettleInTown();
        Assert.Equal((halcons + 20, 0), (Halcons(), hero.a_iRevCoreLevel));
        Assert.Null(scenario.InService(service => StageRun.Find(service, account.a_lSerialNO)));
        ada.AssertInSync();

        long Halcons() => Enumerable.Range(0, 5).Sum(kind => account.GetResources(KQ_ResourceType.fire_halcon + kind));
    }

    [Fact]
    public void The_open_target_list_disables_attacks_when_the_plunder_ends()
    {
        var ada = Member("Ada", "Dawn Patrol");
        scenario.AdvanceTo(18);
        OpenPopup(ada, "Team 1");
        Assert.True(ada.CanTap("attack"));
        scenario.AdvanceTo(22);
        ada.WaitForText("Today's Plunder is over.");
        Assert.False(ada.CanTap("attack"));
    }

    [Fact]
    public void Plunder_requests_that_no_screen_uses_return_the_destroyed_cores()
    {
        var ada = Member("Ada", "Dawn Patrol");
        var (own, answer) = (ada.Account.a_vGuildPersonalInfo.a_iGuildNo, new Answer());
        scenario.AdvanceTo(18);
        scenario.InService(service =>
        {
            Cores.Destroy(service, 1, KQ_Guild.GetTeamNumber(1), [own]);
            Cores.Destroy(service, 1, KQ_Guild.GetTeamNumber(2), [Guild.FindByName(service, 1, "Little Paws")!.Id]);
        });

        ada.Run(ada.Account.DoAPI_GUILD_LOAD_PLUNDERRESULT(1, answer.Callback));
        Assert.Equal(
            ["0 Old Oak Inn 1 100", "1 Little Paws 0 100"],
            answer
                .Rows<KQ_GuildTerriPlunderResultData>()
                .Select(row => $"{row.m_btType} {row.a_strGuildName} {row.a_btResult} {row.a_iPoint}")
        );
        ada.Run(ada.Account.DoAPI_PLUNDER_BATTLE_INFO(own, answer.Callback));
        Assert.Equal(
            [("Little Paws", own)],
            answer.Rows<KQ_GuildPlunderBattleInfoData>().Select(row => (row.a_strGuildName, row.a_iDefGuildNo))
        );
        ada.Run(ada.Account.DoAPI_PLUNDER_DAILY_TEAM_INFO(0, answer.Callback));
        Assert.Equal(
            [(1, 100, 2), (2, 0, 5)],
            answer.Rows<KQ_GuildPlunderDailyTeamInfoData>().Select(row => (row.a_iTeamRank, row.a_iPoint, row.a_iLevel))
        );
        ada.Run(ada.Account.DoAPI_PLUNDER_DAILY_TEAM_INFO(9, answer.Callback));
        Assert.Null(answer.Rows<KQ_GuildPlunderDailyTeamInfoData>());
    }

    [Fact]
    public void A_guild_call_to_plunder_highlights_the_button_until_the_popup_is_opened()
    {
        var (ada, bo) = (Member("Ada", "Dawn Patrol"), Member("Bo", "Dawn Patrol"));
        scenario.AdvanceTo(18);
        ada.WaitFor(() => ada.CanTap("plunder") && ada.HasRead("Plunder has begun"));
        Assert.False(IsLit());
        ada.GoTo(KQ_Constant.m_strSceneInven).SettleInInventory();
        Enters(bo, () => OpenPopup(bo, "Team 1").TapInRow("Team 1", "attack"));
        ada.WaitFor(() => ada.HasRead("is plundering Team 1. Join in!"));
        ada.GoTo(KQ_Constant.m_strSceneTown).SettleInTown();
        ada.WaitFor(IsLit);
        OpenPopup(ada, "Team 1").Back();
        Assert.False(IsLit());

        bool IsLit() => ada.Widget("chatCorner").FindDescendant("call")!.Active;
    }

    [Fact]
    public void The_plunder_popup_counts_the_fighters_even_if_the_chat_is_disconnected()
    {
        var ada = Member("Ada", "Dawn Patrol");
        scenario.AdvanceTo(18);
        ada.WaitFor(() => ada.CanTap("plunder") && ada.HasRead("Plunder has begun"));
        scenario.Service.RoomServer.Disconnect(ada.Account.a_lSerialNO, GROUP_TYPE.CHAT_CHANNEL);
        ada.WaitFor(() => !ada.IsOnline(GROUP_TYPE.CHAT_CHANNEL));
        ada.WaitAndTap("plunder");
        ada.WaitForText("0 attacking, 0 defending", 1200);
    }

    [Fact]
    public void A_recharged_plunder_key_appears_in_the_guild_hall()
    {
        scenario.AdvanceTo(11);
        var ada = scenario.StartInTown("Ada", 30, prepare: (hero, ledger) =>
        {
            Guilds.JoinOrCreate(hero.Service, hero.Account, "Iron Crown");
            ledger.Charge(KQ_ResourceType.Plunder_key, 1);
        });
        ada.GoTo(KQ_Constant.m_strSceneGuild).Idle().Back();
        scenario.AdvanceTo(18, 5);
        ada.Idle().Tap("warTab");
        ada.WaitFor(() => ada.Find("plunderKey") != null);
        Assert.Equal("2/3", ada.TextOf("plunderKey/value"));
        scenario.AdvanceTo(19, 30);
        ada.WaitFor(() => ada.TextOf("plunderKey/value") == "3/3");
    }

    [Fact]
    public void A_core_keeps_its_damage_rewards_all_attackers_and_respawns_despite_disconnects()
    {
        var (ada, bo) = (Member("Ada", "Iron Crown"), Member("Bo", "Iron Crown"));
        scenario.AdvanceTo(18);
        Attack(bo);
        Strike(bo, CoreOf(bo)!, CoreOf(bo)!.a_iMaxHP * 9 / 10);
        bo.WaitFor(() => CoreOf(bo) is { a_fHPpercentage: < 11 });
        bo.Client.SetPaused(true);
        ada.Wait(1);
        scenario.Advance(TimeSpan.FromSeconds(40));
        Attack(ada);
        Assert.InRange(CoreOf(ada)!.a_fHPpercentage, 0, 11);

        Strike(ada, CoreOf(ada)!);
        ada.WaitForText("Core respawns in");
        bo.Client.SetPaused(false);
        bo.WaitForText("Core respawns in", 1200);
        Assert.Equal(
            200,
            scenario.InService(service => service.Db.QueryScalar<int>($"SELECT sum(points) FROM plunder_feat"))
        );

        scenario.Advance(TimeSpan.FromSeconds(70));
        scenario.Service.RoomServer.Disconnect(ada.Account.a_lSerialNO);
        scenario.Kill(ada);
        bo.WaitFor(() => CoreOf(bo) is { a_fHPpercentage: 100 }, 900, Player.FightFrame, "the core");

        void Attack(Player player)
        {
            Enters(player, () => OpenPopup(player, "Stormwatch").TapInRow("Stormwatch", "attack"));
            player.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.none;
            player.WaitFor(() => CoreOf(player) != null);
        }
    }

    [Fact]
    public void A_late_defender_sees_an_attackers_damage_share_even_after_the_attacker_reconnects()
    {
        var (ada, bo) = (Member("Ada", "Stormwatch"), Member("Bo", "Iron Crown"));
        scenario.AdvanceTo(18);
        Enters(bo, () => OpenPopup(bo, "Stormwatch").TapInRow("Stormwatch", "attack"));
        bo.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.none;
        bo.WaitFor(() => CoreOf(bo) != null);
        Strike(bo, CoreOf(bo)!, CoreOf(bo)!.a_iMaxHP * 36 / 100);
        bo.Wait(1);
        Enters(ada, () => OpenPopup(ada, "Stormwatch").TapInRow("Stormwatch", "defend"));
        ada.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.none;
        ada.WaitForText("36%");
        Strike(bo, CoreOf(bo)!, CoreOf(bo)!.a_iMaxHP * 9 / 100);
        ada.WaitForText("45%");

        bo.Client.SetPaused(true);
        ada.WaitFor(() => !ada.Shows("45%"));
        bo.Client.SetPaused(false);
        ada.WaitForText("45%", 1200);
    }

    private static KQ_UnitBase? CoreOf(Player viewer) => viewer.Stage.FindUnit<KQ_UnitBase>(Core).OrNull();

    private static string Board(Player player, KQ_GamePanelCtrl.KQ_PlunderLabel label) =>
        player.Stage.a_vGamePanel!.GetPlunderLabel(label)!.Text;

    private static void Wait(Player player, Func<bool> until) => player.WaitFor(until, 2400, Player.FightFrame);

    private static void Strike(Player player, KQ_UnitBase target, int? damage = null, bool byHero = true)
    {
        int taken = damage ?? target.a_iMaxHP;
        target.SendCS_DEFEND_REQ(
            KQ_DefendAction.Damage,
            byHero ? (byte)KQ_UnitType.Char : default,
            player.Perform(taken),
            taken,
            0,
            null,
            null,
            1,
            true
        );
    }

    private static Player OpenPopup(Player player, string shown)
    {
        player.WaitAndTap("plunder");
        player.WaitForText(shown);
        player.WaitForText("defending");
        return player.Idle();
    }

    [Fact]
    public void Plunder_points_cannot_be_exchanged_once_the_plunder_has_begun()
    {
        var ada = Member("Ada", "Dawn Patrol");
        KQ_ResMGR.a_inst.a_CheckGuildExplanation = true;
        ada.TapSideButton("territory");
        ada.RunTo(KQ_Constant.m_strSceneGuild).WaitForText("Snows of Valour");
        ada.Account.a_vGuildPersonalInfo.a_iPlunderPoint = 100;
        ada.Idle().Tap("exchange");
        ada.Idle().Wait(0.5f);
        Assert.True(ada.CanTap("trade"));

        scenario.AdvanceTo(18);
        ada.WaitFor(() => KQ_AccountCtrl.a_eWarState == KQ_GuildWarState.Plunder);
        ada.Idle().Wait(1);
        Assert.False(ada.CanTap("trade"));
    }

    private static Player Enters(Player player, Action press)
    {
        var before = player.Ask(() => KQ_UIBase.a_vCurrentUI);
        press();
        player.WaitFor(
            () => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true } stage && stage != before,
            Player.FramesToAScene
        );
        return player;
    }

    private Player Member(string nickname, string guild, int level = 30)
    {
        var player = scenario.StartInTown(nickname, level, prepare: (hero, _) =>
            Guilds.JoinOrCreate(hero.Service, hero.Account, guild)
        );
        player.WaitFor(() => player.IsOnline(GROUP_TYPE.CHAT_GUILD));
        return player;
    }

    private sealed class Answer
    {
        private object? rows;

        public Callback Callback => new(this, nameof(Take), [null]);

        public void Take(object? given) => rows = given;

        public T[] Rows<T>() => (T[])rows!;
    }
}
