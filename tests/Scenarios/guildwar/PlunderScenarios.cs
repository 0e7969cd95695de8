using Orvane.Service;
using PanelLabel = Orvane.Game.KQ_GamePanelCtrl.KQ_PlunderLabel;

namespace Orvane.Scenarios;

/// <summary>
/// Tests plunder battles, in which guilds attack the cores of others. There is a plunder every day from 18:00 to 22:00.
/// Each guild of the master league has a core, among them Iron Crown and Stormwatch. In the bronze league, several
/// guilds form a team and share one: Little Paws belongs to team 1, and Dawn Patrol to team 3.
/// </summary>
public sealed class PlunderScenarios : IDisposable
{
    private readonly Scenario scenario = new(setup: new() { Residents = true, Timetable = true });

    public void Dispose() => scenario.Dispose();

    /// <summary>
    /// In a plunder, guilds attack each other. Here, the service announces that it will be restarted for maintenance.
    /// </summary>
    [Fact]
    public void Maintenance_announced_during_a_plunder_restarts_the_game_when_it_ends()
    {
        var ada = scenario.StartGuildMember("Ada", "Iron Crown");
        scenario.AdvanceTo(21, 58);
        ada.AttackCoreOf("Stormwatch");
        scenario.Service.RoomServer.AnnounceMaintenance();
        ada.WaitForText("will restart when this stage ends");

        // The plunder ends at 22:00.
        scenario.AdvanceTo(22);
        ada.WaitForText("Plunder is over.");

        // The game goes back to its start screen, and not to the town.
        ada.RunTo(KQ_ResMGR.StartScene);
    }

    /// <summary>
    /// In a plunder, guilds attack the cores of others. Small guilds form a team, which has one core.
    /// </summary>
    [Fact]
    public void An_attacker_can_destroy_a_core_see_it_respawn_and_attack_another_team()
    {
        const long KeysAtStart = 3;
        var ada = scenario.StartGuildMember("Ada", "Dawn Patrol");
        Assert.False(ada.CanTap("plunder"));
        scenario.AdvanceTo(18);
        ada.WaitFor(() => ada.CanTap("plunder") && ada.HasRead("Plunder has begun"));

        // Look at the guilds of a team, and at the standings.
        ada.OpenPlunderTargets().WaitForText("Team 1");
        ada.Picture("popup");
        ada.TapInRow("Team 1", "details");
        ada.WaitForText("Little Paws");
        ada.Picture("team");
        ada.Back();
        ada.Idle().Tap("standings");
        ada.WaitForText("Iron Crown");
        ada.Picture("standings");
        ada.Back();

        // Attack the team. This costs a key, and the guild's chat calls the other members.
        ada.Idle();
        ada.EnterPlunder(() => ada.TapInRow("Team 1", "attack")).WaitForText("Attack!");
        ada.Picture("opening");
        ada.WaitFor(() => ada.HasRead("is plundering Team 1. Join in!"));
        Assert.Equal(KeysAtStart - 1, ada.AmountOf(KQ_ResourceType.Plunder_key));

        // The core is still damaged after a reconnect.
        ada.Fight(() => ada.PlunderCore is { a_fHPpercentage: < 97 }).Picture("fight");
        scenario.Disconnect(ada);
        ada.WaitFor(() => !ada.IsOnline(GROUP_TYPE.GAME_ROOM));
        ada.WaitFor(() =>
            ada.IsOnline(GROUP_TYPE.GAME_ROOM) && ada.Stage.a_bOBJReady && ada.PlunderCore is { a_fHPpercentage: < 97 }
        );

        // Destroy the core. The team gets 100 points, and is first.
        ada.Strike(ada.PlunderCore!);
        ada.WaitForText("Core destroyed!");
        ada.Picture("victory");
        ada.Picture("shattered");
        ada.WaitForText("Core respawns in");
        ada.WaitFor(() => TextOf(ada, PanelLabel.guild_plunder_point) == "100" && ada.PlunderCore == null);
        Assert.Equal("1", TextOf(ada, PanelLabel.guild_plunder_rank));

        // The core respawns after a minute.
        ada.StopAutoPlay();
        scenario.Advance(TimeSpan.FromSeconds(60));
        ada.WaitFor(() => ada.PlunderCore is { a_fHPpercentage: 100 } && ada.HasRead("Team 1's core has respawned."));
        ada.Back();
        ada.WaitForText("Your battle points");
        ada.Picture("pause");
        ada.Tap("resume");

        // Attack another team directly from this battle, for another key.
        ada.OpenPlunderTargets().WaitForText("You are here");
        ada.Picture("popup_in_stage");
        ada.EnterPlunder(() => ada.TapInRow("Team 2", "attack"));
        Assert.Equal("Team 2", TextOf(ada, PanelLabel.plunder_guild_name));
        ada.WaitFor(() => ada.PlunderCore != null);

        // After the battle, the list of targets opens in town.
        ada.Back();
        ada.WaitAndTap("exit");
        ada.WaitForTown().WaitForText("Team 3");
        ada.Idle().AssertInSync();
        Assert.Equal(KeysAtStart - 2, ada.AmountOf(KQ_ResourceType.Plunder_key));
    }

    /// <summary>
    /// In a plunder, guilds attack the cores of others. Here, the attackers are raiders whom the game controls.
    /// </summary>
    [Fact]
    public void A_defender_fights_raiders_under_fury_revives_and_is_rewarded_when_plunder_ends()
    {
        var ada = scenario.StartGuildMember("Ada", "Iron Crown").SkipGuildHelp();
        long oldPlunderKeys = ada.AmountOf(KQ_ResourceType.Plunder_key);
        scenario.AdvanceTo(18);

        // Defend the own core, which costs no key. The button is in the guild hall.
        ada.TapSideButton("territory");
        ada.RunTo(KQ_Constant.m_strSceneGuild).WaitForText("Stormwatch");
        ada.Idle().Picture("tab");
        ada.EnterPlunder(() => ada.Tap("defend")).WaitForText("Defend!");
        Assert.Equal(oldPlunderKeys, ada.AmountOf(KQ_ResourceType.Plunder_key));
        ada.WaitFor(() => ada.PlunderCore != null);
        Assert.Equal(KQ_RelationType.alliance, ada.Ask(() => ada.HeroInStage.GetRelationType(ada.PlunderCore)));

        // After five minutes, fury increases all damage, and raiders reach the core.
        scenario.AdvanceTo(18, 5);
        ReconnectChat();
        WaitInBattle(ada, () => ada.Shows("Fury"));
        Assert.Equal(1.5f, ada.DamageFactor);
        ada.Picture("fury");
        WaitInBattle(ada, () => ada.PlunderCore!.a_fHPpercentage < 100);
        ada.Picture("raiders");

        // The hero dies. The player wants to leave, but changes their mind, and the hero revives by itself.
        var hero = ada.HeroInStage;
        ada.Strike(hero);
        WaitInBattle(ada, () => ada.CanTap("revive"));
        ada.Picture("fallen", afterSeconds: 1.5f);
        ada.Back();
        ada.WaitForText("Leaving in");
        ada.Back();
        WaitInBattle(ada, () => !hero.IsDie() && !ada.Stage.a_vResultUI.Exists());

        // The hero dies again. This time, the game also calls what sends dead attackers home. A defender revives
        // instead.
        ada.Strike(hero);
        WaitInBattle(ada, hero.IsDie);
        ada.Stage.PlunderDeath();
        ada.WaitFor(() => !hero.IsDie(), frames: 60);

        // After ten minutes, the fury grows. The guild gets points for holding the core.
        scenario.Advance(TimeSpan.FromSeconds(330));
        ReconnectChat();
        WaitInBattle(ada, () => ada.DamageFactor == 2 && ada.HasRead("We held our core"));
        ada.Picture("frenzy");

        // Ada has earned five points for a reward, which comes by mail when the plunder ends.
        long account = ada.Account.a_lSerialNO;
        scenario.InService(service => PlunderFighters.AddPlunderPoints(service.Db, account, points: 5));
        scenario.AdvanceTo(22);
        ada.WaitForText("Plunder is over.");
        ada.Picture("settled");
        ada.WaitForTown().SettleInTown();
        Assert.True(ada.HasRead("in the Master league"));
        Assert.True(ada.Ask(() => KQ_MailMGR.a_inst.a_bNewMail));
        Assert.False(ada.CanTap("plunder"));

        // Exchange the points for keys of the mystery box.
        const int PointsForOneKey = 20;
        ada.TapSideButton("territory");
        ada.RunTo(KQ_Constant.m_strSceneGuild).WaitForText("Guild rank");
        ada.Idle().WaitAndTap("exchange");
        int points = ada.Account.a_vGuildPersonalInfo.a_iPlunderPoint;
        long oldBoxKeys = ada.AmountOf(KQ_ResourceType.mysterybox_key);
        ada.WaitForText($"After Plunder, {PointsForOneKey} plunder points buy 1");
        ada.Picture("exchange");
        ada.WaitAndTap("trade");
        ada.WaitFor(() =>
            ada.Account.a_vGuildPersonalInfo.a_iPlunderPoint == points % PointsForOneKey && ada.Find("noTrade") != null
        );
        Assert.Equal(oldBoxKeys + points / PointsForOneKey, ada.AmountOf(KQ_ResourceType.mysterybox_key));
        ada.Back();

        // The second tab of the war results has the prizes of the plunder.
        ada.Ask(() => KQ_UIBase.a_vCurrentUI)!.OnOpenGuildWarPopupCTRL();
        var results = ada.Ask(() => KQ_UIBase.a_vCurrentUI!.a_vGuildWarPopupCTRL)!;
        results.OnCategoryChange(results.m_vCategoryBUTTONs[1]);
        ada.Idle().WaitFor(() => ada.Find("prize") != null);
        ada.Picture("ranking");

        // When the player reconnects to the chat, the service sends the time for the fury timer.
        void ReconnectChat() => scenario.Disconnect(ada, GROUP_TYPE.CHAT_CHANNEL);
    }

    /// <summary>
    /// In a plunder, guilds attack the cores of others. Both sides earn points for what they do there.
    /// </summary>
    [Fact]
    public void Attacker_and_defender_earn_the_points_shown_and_a_dead_attacker_returns_to_town()
    {
        var attacker = scenario.StartGuildMember("Ada", "Iron Crown");
        var defender = scenario.StartGuildMember("Bo", "Stormwatch");
        scenario.AdvanceTo(18);
        attacker.AttackCoreOf("Stormwatch");

        // The attacked guild is called to its core.
        defender.WaitFor(() => defender.HasRead("Iron Crown is attacking us!") && defender.Find("call") != null);
        defender.OpenPlunderTargets().WaitForText("1 attacking, 0 defending");
        defender.Picture("under_attack");
        defender.EnterPlunder(() => defender.TapInRow("Stormwatch", "defend"));
        defender.WaitFor(() => FindAttacker() != null && defender.PlunderCore != null);

        // The attacker hits the core. The defender fights until the first points appear, and then kills the attacker.
        attacker.Strike(attacker.PlunderCore!, 10);
        defender.Fight(() => defender.Stage.GetBattlePoint(isFinish: false) > 0).Picture("duel");
        var attackingHero = FindAttacker()!;
        defender.Strike(attackingHero, attackingHero.a_iHP - 1);
        defender.Fight(attackingHero.IsDie);
        WaitInBattle(attacker, () => attacker.Stage.a_vResultUI.Exists());
        attacker.Picture("attacker_fallen");
        attacker.WaitForTown().WaitForText("Stormwatch");

        // The service has counted what the players have seen. It lists first the attacker, and then the defender, whose
        // points depend on the course of the fight.
        var fighters = scenario.InService(service => PlunderFighters.Of(service.Db, world: 1));
        const int PointsForHittingCore = 5;
        Assert.Equal(PointsForHittingCore, fighters[0].BattlePoints);
        Assert.Equal(defender.Account.GetCharacterDB()!.a_lBattlePoint, fighters[1].BattlePoints);
        Assert.InRange(fighters[1].BattlePoints, 2, 7);

        // Players who do nothing for too long have to leave. Now the defender has only half a second left.
        defender.StopAutoPlay();
        WaitInBattle(defender, () => defender.HeroInStage.a_vActiveSkill == null);
        defender.HeroInStage.a_fNOTATTACKTIME = 0.5f;
        defender.WaitForText("You were removed from the battle");
        WaitInBattle(defender, () => defender.IsInTown);

        KQ_CharacterCtrl? FindAttacker() => defender.Stage.FindCHAR(attacker.Account.a_lSerialNO);
    }

    /// <summary>
    /// In a plunder, guilds attack the cores of others. An attack costs a key, and defending costs nothing.
    /// </summary>
    [Fact]
    public void A_plunder_can_start_after_a_lost_request_after_a_missing_key_and_from_another_stage()
    {
        var ada = scenario.StartGuildMember("Ada", "Iron Crown");
        long account = ada.Account.a_lSerialNO;
        scenario.AdvanceTo(18);

        // Ada has spent all three keys.
        scenario.InService(service => new Ledger(service, account, "test").TryCharge(KQ_ResourceType.Plunder_key, 3));

        // The connection breaks while the request is on its way.
        ada.OpenPlunderTargets();
        scenario.Faults.Delay = TimeSpan.FromSeconds(20);
        ada.TapInRow("Stormwatch", "attack");
        scenario.Disconnect(ada, GROUP_TYPE.CHAT_GUILD);
        ada.WaitFor(() => !ada.IsOnline(GROUP_TYPE.CHAT_GUILD));
        scenario.Faults.Delay = TimeSpan.Zero;
        WaitInBattle(ada, () => ada.IsOnline(GROUP_TYPE.CHAT_GUILD));

        // The second request arrives, but the player has no key for an attack. The game goes back to town.
        var oldTown = ada.Town;
        ada.TapInRow("Stormwatch", "attack");
        ada.WaitForText("Not enough keys.");
        WaitInBattle(ada, () => !oldTown.Exists());

        // Defending the own core needs no key. This time, the player comes from a stage.
        ada.SettleInTown().EnterStage(StageIds.Adventure);
        ada.DefendCoreOf("Iron Crown");
        Assert.Equal(KQ_StageType.plunder, ada.Stage.a_eStageType);
        const int Defenders = 0;
        Assert.Equal(Defenders, ada.HeroInStage.a_vTeam);

        // With a new key, the defender becomes an attacker, and dies.
        scenario.InService(service => new Ledger(service, account, "test").Pay(KQ_ResourceType.Plunder_key, 1));
        ada.AttackCoreOf("Stormwatch").Stage.PlunderDeath();
        ada.WaitForTown();
        Assert.Null(scenario.InService(service => StageRun.Find(service, account)));
    }

    /// <summary>In a plunder, guilds attack each other. Each attack costs a key.</summary>
    [Fact]
    public void A_plunder_started_again_after_a_lost_reply_costs_one_key()
    {
        var ada = scenario.StartGuildMember("Ada", "Iron Crown");
        long oldKeys = ada.AmountOf(KQ_ResourceType.Plunder_key);
        scenario.AdvanceTo(18);

        // The service has charged the key, but neither its reply nor that to the automatic retry arrives. So the game
        // doesn't know, and loads the town again.
        scenario.Faults.Fail(KQ_API.kq_guild_plunder_start, Fault.Lost, times: 2);
        var oldTown = ada.Town;
        ada.OpenPlunderTargets().TapInRow("Stormwatch", "attack");
        ada.Answer("text_key_error_connect", "text_key_ui_ignore");
        WaitInBattle(ada, () => !oldTown.Exists());
        ada.SettleInTown();

        // The second attempt uses the key that was charged for the first one.
        ada.AttackCoreOf("Stormwatch");

        Assert.Equal(oldKeys - 1, ada.AmountOf(KQ_ResourceType.Plunder_key));
        ada.AssertInSync();
    }

    /// <summary>In a plunder, guilds attack the cores of others. It begins every day at 18:00.</summary>
    [Fact]
    public void Players_can_join_a_plunder_from_a_trial()
    {
        var ada = StartStrongMember();

        // At this time, there is both a trial and a plunder.
        scenario.AdvanceTo(18, 10);
        ada.Wait(1);
        ada.EnterStage(StageIds.Trial);

        // From there, Ada attacks another guild, and gets a reward.
        AssertPlunderFromStage(ada);
    }

    /// <summary>In a plunder, guilds attack the cores of others. It begins every day at 18:00.</summary>
    [Fact]
    public void Players_can_join_a_plunder_from_the_battlefield()
    {
        var ada = StartStrongMember();

        // At this time, there is both a battlefield and a plunder.
        scenario.AdvanceTo(19, 10);
        ada.Wait(1);
        ada.EnterStage(StageIds.Battlefield);

        // From there, Ada attacks another guild, and gets a reward.
        AssertPlunderFromStage(ada);
    }

    /// <summary>In a plunder, guilds attack the cores of others. It begins every day at 18:00.</summary>
    [Fact]
    public void Players_can_join_a_plunder_from_the_tower()
    {
        var ada = StartStrongMember();
        scenario.AdvanceTo(18, 10);
        ada.Wait(1);
        PayAndEnter(ada, StageIds.TowerFloor, onPaid =>
            ada.Account.DoAPI_PVE_STAGE_START(
                StageIds.TowerFloor,
                KQ_ShopGoodsType.item,
                iRate: 1,
                bTutorial: false,
                onPaid
            )
        );

        // From there, Ada attacks another guild, and gets a reward.
        AssertPlunderFromStage(ada);
    }

    /// <summary>In a plunder, guilds attack the cores of others. It begins every day at 18:00.</summary>
    [Fact]
    public void Players_can_join_a_plunder_from_a_territory_battle_that_began_before()
    {
        var ada = StartStrongMember();
        scenario.AdvanceTo(17, 10);
        ada.Wait(1);

        // The hero fights for a territory, without any guildmates.
        PayAndEnter(ada, StageIds.Territory, onPaid =>
            ada.Account.DoAPI_GUILD_TERRITORY_JOIN(
                StageIds.Territory,
                bOdin: false,
                lMemberID1: 0,
                lMemberID2: 0,
                lMemberID3: 0,
                lMemberID4: 0,
                lMemberID5: 0,
                onPaid
            )
        );

        // Now the plunder begins.
        scenario.AdvanceTo(18);

        // From there, Ada attacks another guild, and gets a reward.
        AssertPlunderFromStage(ada);
    }

    /// <summary>In a plunder, guilds attack each other. Players choose their target in a list.</summary>
    [Fact]
    public void The_open_target_list_disables_attacks_when_the_plunder_ends()
    {
        var ada = scenario.StartGuildMember("Ada", "Dawn Patrol");
        scenario.AdvanceTo(18);
        ada.OpenPlunderTargets();
        Assert.True(ada.CanTap("attack"));

        // All plunders end at 22:00.
        scenario.AdvanceTo(22);

        ada.WaitForText("Today's Plunder is over.");
        Assert.False(ada.CanTap("attack"));
    }

    /// <summary>
    /// The game can ask for these results, but shows them nowhere. Before, Dawn Patrol has destroyed the core of team
    /// 2, and Little Paws that of Dawn Patrol's team.
    /// </summary>
    [Fact]
    public void Plunder_requests_that_no_screen_uses_return_the_destroyed_cores()
    {
        const int PointsForCore = 100;
        var ada = scenario.StartGuildMember("Ada", "Dawn Patrol");
        int dawnPatrol = ada.GuildId;
        var reply = new ReceivedRows();
        scenario.AdvanceTo(18);
        scenario.InService(service =>
        {
            int littlePaws = Guild.FindByName(service, world: 1, "Little Paws")!.Id;

            // The program counts teams from 0. So these are the cores of team 2 and of team 3, to which Dawn Patrol
            // belongs.
            Cores.Destroy(service, world: 1, KQ_Guild.GetTeamNumber(1), attackerGuilds: [dawnPatrol]);
            Cores.Destroy(service, world: 1, KQ_Guild.GetTeamNumber(2), attackerGuilds: [littlePaws]);
        });

        // The results of the own guild: first its attack, then the attack on it.
        const byte Attack = 0;
        const byte Defence = 1;
        const int Won = 1;
        const int Lost = 0;
        ada.Run(ada.Account.DoAPI_GUILD_LOAD_PLUNDERRESULT(btTerritoryID: 1, reply.Callback));
        var results = reply.Get<KQ_GuildTerriPlunderResultData>()!;
        Assert.Equal(2, results.Length);

        // The attacked team appears under the name of one of its guilds.
        Assert.Equal(Attack, results[0].m_btType);
        Assert.Equal("Old Oak Inn", results[0].a_strGuildName);
        Assert.Equal(Won, results[0].a_btResult);
        Assert.Equal(PointsForCore, results[0].a_iPoint);
        Assert.Equal(Defence, results[1].m_btType);
        Assert.Equal("Little Paws", results[1].a_strGuildName);
        Assert.Equal(Lost, results[1].a_btResult);
        Assert.Equal(PointsForCore, results[1].a_iPoint);

        // The attacks on a guild.
        ada.Run(ada.Account.DoAPI_PLUNDER_BATTLE_INFO(dawnPatrol, reply.Callback));
        var attack = Assert.Single(reply.Get<KQ_GuildPlunderBattleInfoData>()!);
        Assert.Equal("Little Paws", attack.a_strGuildName);
        Assert.Equal(dawnPatrol, attack.a_iDefGuildNo);

        // The guilds of the first bronze team, with their ranks in it, their points and their levels.
        ada.Run(ada.Account.DoAPI_PLUNDER_DAILY_TEAM_INFO(iTeam: 0, reply.Callback));
        var team = reply.Get<KQ_GuildPlunderDailyTeamInfoData>()!;
        Assert.Equal([1, 2], team.Select(guild => guild.a_iTeamRank));
        Assert.Equal([PointsForCore, 0], team.Select(guild => guild.a_iPoint));
        Assert.Equal([2, 5], team.Select(guild => guild.a_iLevel));

        // There is no reply about a team that does not exist.
        const int NoTeam = 9;
        ada.Run(ada.Account.DoAPI_PLUNDER_DAILY_TEAM_INFO(NoTeam, reply.Callback));
        Assert.Null(reply.Get<KQ_GuildPlunderDailyTeamInfoData>());
    }

    /// <summary>In a plunder, guilds attack each other. When a member attacks, the chat calls the others.</summary>
    [Fact]
    public void A_guild_call_to_plunder_highlights_the_button_until_the_popup_is_opened()
    {
        var ada = scenario.StartGuildMember("Ada", "Dawn Patrol");
        var guildmate = scenario.StartGuildMember("Bo", "Dawn Patrol");
        scenario.AdvanceTo(18);
        ada.WaitFor(() => ada.CanTap("plunder") && ada.HasRead("Plunder has begun"));
        Assert.False(IsHighlighted());

        // The call comes while Ada is in her inventory. The button is highlighted when she returns.
        ada.GoTo(KQ_Constant.m_strSceneInven).SettleInInventory();
        guildmate.AttackCoreOf("Team 1");
        ada.WaitFor(() => ada.HasRead("is plundering Team 1. Join in!"));
        ada.GoTo(KQ_Constant.m_strSceneTown).SettleInTown();
        ada.WaitFor(IsHighlighted);

        ada.OpenPlunderTargets().Back();
        Assert.False(IsHighlighted());

        bool IsHighlighted() => ada.Widget("chatCorner").FindDescendant("call")!.Active;
    }

    /// <summary>In a plunder, guilds attack the cores of others. Players choose their target in a popup.</summary>
    [Fact]
    public void The_plunder_popup_counts_the_fighters_even_if_the_chat_is_disconnected()
    {
        var ada = scenario.StartGuildMember("Ada", "Dawn Patrol");
        scenario.AdvanceTo(18);
        ada.WaitFor(() => ada.CanTap("plunder") && ada.HasRead("Plunder has begun"));
        scenario.Disconnect(ada, GROUP_TYPE.CHAT_CHANNEL);
        ada.WaitFor(() => !ada.IsOnline(GROUP_TYPE.CHAT_CHANNEL));

        ada.WaitAndTap("plunder");

        // The list still says how many players are fighting for each core.
        ada.WaitForText("0 attacking, 0 defending", frames: 1200);
    }

    /// <summary>
    /// In a plunder, guilds attack each other. Each attack costs a key, and keys recharge by themselves.
    /// </summary>
    [Fact]
    public void A_recharged_plunder_key_appears_in_the_guild_hall()
    {
        // One of the three keys has been spent.
        scenario.AdvanceTo(11);
        var ada = scenario.StartGuildMember("Ada", "Iron Crown", prepare: (_, ledger) =>
            ledger.Charge(KQ_ResourceType.Plunder_key, 1)
        );
        ada.OpenGuildHall();
        scenario.AdvanceTo(18, 5);
        ada.Idle().Tap("warTab");
        ada.WaitFor(() => ada.Find("plunderKey") != null);
        Assert.Equal("2/3", ada.TextOf("plunderKey/value"));

        // The missing key has recharged by now.
        scenario.AdvanceTo(19, 30);

        ada.WaitFor(() => ada.TextOf("plunderKey/value") == "3/3");
    }

    /// <summary>In a plunder, guilds attack the cores of others. A destroyed core comes back after a minute.</summary>
    [Fact]
    public void A_core_keeps_its_damage_rewards_all_attackers_and_respawns_despite_disconnects()
    {
        var ada = scenario.StartGuildMember("Ada", "Iron Crown");
        var bo = scenario.StartGuildMember("Bo", "Iron Crown");
        scenario.AdvanceTo(18);

        // Bo takes 90 % of the core's health. Then his computer sleeps, so that nobody is in the battle.
        AttackStormwatch(bo);
        bo.Strike(bo.PlunderCore!, bo.PlunderCore!.a_iMaxHP * 9 / 10);
        bo.WaitFor(() => bo.PlunderCore is { a_fHPpercentage: < 11 });
        bo.Client.SetPaused(true);
        ada.Wait(1);
        scenario.Advance(TimeSpan.FromSeconds(40));

        // Ada finds the damaged core, and destroys it. Bo returns, and both are rewarded.
        AttackStormwatch(ada);
        Assert.InRange(ada.PlunderCore!.a_fHPpercentage, 0, 11);
        ada.Strike(ada.PlunderCore!);
        ada.WaitForText("Core respawns in");
        bo.Client.SetPaused(false);
        bo.WaitForText("Core respawns in", frames: 1200);
        const int PointsForCore = 100;
        int allPoints = scenario.InService(service =>
            service.Db.QueryScalar<int>($"SELECT sum(points) FROM plunder_feat")
        );
        Assert.Equal(2 * PointsForCore, allPoints);

        // The core respawns for Bo, although Ada's game has crashed. The room had asked it to create the core.
        scenario.Advance(TimeSpan.FromSeconds(70));
        scenario.Service.RoomServer.Disconnect(ada.Account.a_lSerialNO);
        scenario.Kill(ada);
        bo.WaitFor(() => bo.PlunderCore is { a_fHPpercentage: 100 }, frames: 900, Player.FightFrame, "the core");
    }

    /// <summary>
    /// In a plunder, guilds attack the cores of others. A list shows how much damage each attacker has done.
    /// </summary>
    [Fact]
    public void A_late_defender_sees_an_attackers_damage_share_even_after_the_attacker_reconnects()
    {
        var defender = scenario.StartGuildMember("Ada", "Stormwatch");
        var attacker = scenario.StartGuildMember("Bo", "Iron Crown");
        scenario.AdvanceTo(18);

        // The defender arrives after the first hit, and also sees the second one.
        AttackStormwatch(attacker);
        HitCore(percentOfHealth: 36);
        attacker.Wait(1);
        defender.DefendCoreOf("Stormwatch").StopAutoPlay();
        defender.WaitForText("36%");
        HitCore(percentOfHealth: 9);
        defender.WaitForText("45%");

        // The attacker's share disappears with the attacker, and comes back.
        attacker.Client.SetPaused(true);
        defender.WaitFor(() => !defender.Shows("45%"));
        attacker.Client.SetPaused(false);
        defender.WaitForText("45%", frames: 1200);

        void HitCore(int percentOfHealth)
        {
            var core = attacker.PlunderCore!;
            attacker.Strike(core, core.a_iMaxHP * percentOfHealth / 100);
        }
    }

    /// <summary>
    /// Players earn points in a plunder, in which guilds attack each other. Before the next one, they can exchange them
    /// for keys.
    /// </summary>
    [Fact]
    public void Plunder_points_cannot_be_exchanged_once_the_plunder_has_begun()
    {
        var ada = scenario.StartGuildMember("Ada", "Dawn Patrol").OpenWarTab();

        // Before the plunder, the points can be exchanged.
        ada.Account.a_vGuildPersonalInfo.a_iPlunderPoint = 100;
        ada.Tap("exchange");
        ada.Idle().Wait(0.5f);
        Assert.True(ada.CanTap("trade"));

        scenario.AdvanceTo(18);
        ada.WaitFor(() => KQ_AccountCtrl.a_eWarState == KQ_GuildWarState.Plunder);
        ada.Idle().Wait(1);

        Assert.False(ada.CanTap("trade"));
    }

    /// <summary>Returns a text of the plunder's panel, such as the guild's points.</summary>
    private static string TextOf(Player player, PanelLabel label) =>
        player.Stage.a_vGamePanel!.GetPlunderLabel(label)!.Text;

    private static void WaitInBattle(Player player, Func<bool> condition) => player.WaitInFight(condition, seconds: 80);

    /// <summary>Attacks the core of Stormwatch with a hero who only stands there.</summary>
    private static void AttackStormwatch(Player player)
    {
        player.AttackCoreOf("Stormwatch").StopAutoPlay();
        player.WaitFor(() => player.PlunderCore != null);
    }

    /// <summary>Pays for a stage as its menu does, and enters it.</summary>
    /// <param name="pay">Creates the request, which runs the given callback when the stage is paid for.</param>
    private static void PayAndEnter(Player player, int stageId, Func<Callback, System.Collections.IEnumerator> pay)
    {
        player.Client.MakeCurrent();
        var door = new SceneObject("door");
        var entrance = door.Add(new KQ_StageCtrl { a_vLoader = door.Add<KQ_SceneLoader>(), a_iStageID = stageId });
        var onPaid = new Callback(entrance, nameof(entrance.LoadScene));
        player.Enters(stageId, () => player.Run(pay(onPaid)));
    }

    private Player StartStrongMember() => scenario.StartGuildMember("Ada", "Iron Crown", level: 45);

    /// <summary>
    /// Checks that a player of level 45 can attack a core from the current stage, fights there with level 30 like
    /// everybody else, and gets a reward for it.
    /// </summary>
    private void AssertPlunderFromStage(Player player)
    {
        const int LevelInPlunder = 30;
        const int Attackers = 1;
        var hero = player.Account.GetCharacterDB()!;
        WaitInBattle(player, () => player.CanTap("plunder"));
        player.AttackCoreOf("Stormwatch").WaitFor(() => player.PlunderCore != null);
        Assert.Equal(LevelInPlunder, hero.GetCoreLevel());
        Assert.Equal(Attackers, player.HeroInStage.a_vTeam);

        // Hit the core. The game must also know that this hero has hit it, because that brings battle points.
        player.Strike(player.PlunderCore!, 10);
        player.WaitFor(() => player.PlunderCore!.a_iHP < player.PlunderCore!.a_iMaxHP);
        player.HeroInStage.a_isCrystalHit = true;

        // Leave the battle. The hero gets halcons for the hit, and has the normal level again.
        long oldHalcons = CountHalcons();
        player.Back();
        player.WaitForText("Your battle points");
        player.Stage.a_vResultUI!.OnFinishGuildTerritory();
        Assert.Equal(5, hero.a_lBattlePoint);
        player.WaitForTown().SettleInTown();
        Assert.Equal(oldHalcons + 20, CountHalcons());
        Assert.Equal(0, hero.a_iRevCoreLevel);
        long account = player.Account.a_lSerialNO;
        Assert.Null(scenario.InService(service => StageRun.Find(service, account)));
        player.AssertInSync();

        // There are halcons of five elements, and the reward is random.
        long CountHalcons() =>
            Enumerable.Range(0, 5).Sum(element => player.AmountOf(KQ_ResourceType.fire_halcon + element));
    }

    /// <summary>Receives the rows that a request passes to its callback.</summary>
    private sealed class ReceivedRows
    {
        private object? rows;

        public Callback Callback => new(this, nameof(Receive), [null]);

        public void Receive(object? newRows) => rows = newRows;

        public T[]? Get<T>() => (T[]?)rows;
    }
}
