using Orvane.Service;
using PanelLabel = Orvane.Game.KQ_GamePanelCtrl.KQ_PlunderLabel;

namespace Orvane.Scenarios;

/// <summary>
/// Tests plunder battles, in which guilds attack the cores of others. There is a plunder every day from 18:00 to 22:00.
/// An attack costs a key, and defending costs nothing. Each guild of the master league has a core, among them Iron
/// Crown and Stormwatch. In the bronze league, several guilds form a team and share one: Little Paws belongs to team 1,
/// and Dawn Patrol to team 3.
/// </summary>
public sealed class PlunderScenarios : IDisposable
{
    /// <summary>What a guild gets for a destroyed core.</summary>
    private const int PointsForCore = 100;

    // Teams in a battle.
    private const int Defenders = 0;
    private const int Attackers = 1;
    private readonly Scenario scenario = new(setup: new() { Residents = true, Timetable = true });

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Maintenance_announced_during_a_plunder_restarts_the_game_only_after_the_plunder()
    {
        var ada = scenario.StartGuildMember("Ada", "Iron Crown");
        scenario.AdvanceClockTo(21, 58);
        ada.AttackCoreOf("Stormwatch");
        scenario.Service.RoomServer.AnnounceMaintenance();
        ada.WaitForText("will restart when this stage ends");

        scenario.AdvanceClockTo(22);
        ada.WaitForText("Plunder is over.");

        // The game goes back to its start screen, and not to the town.
        ada.WaitForScene(KQ_ResMGR.StartScene);
    }

    [Fact]
    public void A_destroyed_core_brings_the_attackers_guild_100_points_and_respawns_after_a_minute()
    {
        var ada = scenario.StartGuildMember("Ada", "Dawn Patrol");
        scenario.AdvanceClockTo(18);
        ada.AttackCoreOf("Team 1").WaitForText("Attack!");
        WoundAndDestroyCore(ada);

        // These are the first points of the day, so Ada's guild has the first rank now.
        ada.WaitFor(() => TextOf(ada, PanelLabel.guild_plunder_point) == "100" && ada.PlunderCore == null);
        Assert.Equal("1", TextOf(ada, PanelLabel.guild_plunder_rank));

        // The core comes back with its full health.
        ada.WaitForText("Core respawns in");
        ada.StopAutoPlay();
        scenario.AdvanceClock(TimeSpan.FromSeconds(60));
        ada.WaitFor(() =>
            ada.PlunderCore is { a_fHPpercentage: 100 } && ada.ChatContains("Team 1's core has respawned.")
        );
    }

    [Fact]
    public void An_attacker_can_go_directly_from_one_core_to_another_for_a_second_key()
    {
        var ada = scenario.StartGuildMember("Ada", "Dawn Patrol");
        long oldKeys = ada.AmountOf(KQ_ResourceType.Plunder_key);
        scenario.AdvanceClockTo(18);
        ada.AttackCoreOf("Team 1");
        Assert.Equal(oldKeys - 1, ada.AmountOf(KQ_ResourceType.Plunder_key));
        PauseAndResume(ada);

        // Open the list of targets during the battle, and choose another team.
        ada.OpenPlunderTargets().WaitForText("You are here");
        ada.Picture("popup_in_stage");
        ada.EnterPlunder(() => ada.TapInRow("Team 2", "attack"));
        Assert.Equal("Team 2", TextOf(ada, PanelLabel.plunder_guild_name));
        ada.WaitFor(() => ada.PlunderCore != null);
        Assert.Equal(oldKeys - 2, ada.AmountOf(KQ_ResourceType.Plunder_key));

        LeaveBattleForTargetList(ada);
    }

    /// <summary>Players open these lists to attack, and the first target is already selected.</summary>
    [Fact]
    public void The_keyboard_focus_starts_on_the_button_that_attacks()
    {
        var ada = scenario.StartGuildMember("Ada", "Stormwatch").SkipGuildHelp();
        scenario.AdvanceClockTo(18);
        ada.WaitFor(() => ada.CanTap("plunder"));

        ada.FocusAndPress(ada.Widget("plunder"));
        ada.WaitForText("Iron Crown");
        ada.WaitUntilIdle();
        Assert.Equal("attack", ada.FocusedControl?.Name);
        ada.PressEscape();

        ada.FocusAndPress(ada.WaitUntilIdle().Widget("side/territory"));
        ada.WaitForScene(KQ_Constant.m_strSceneGuild).WaitForText("Iron Crown");
        ada.WaitUntilIdle();
        Assert.Equal("attack", ada.FocusedControl?.Name);
    }

    /// <summary>
    /// If no player attacks a core, monsters do. Rising damage makes sure that no core stands forever.
    /// </summary>
    [Fact]
    public void The_longer_a_core_withstands_its_attackers_the_more_damage_all_fighters_do()
    {
        var ada = scenario.StartGuildMember("Ada", "Iron Crown").SkipGuildHelp();
        scenario.AdvanceClockTo(18);
        DefendCoreFromGuildHall(ada);

        // After five minutes, "Fury" multiplies all damage by 1.5.
        AdvanceBattleTo(ada, minute: 5);
        WaitUpTo80Seconds(ada, () => ada.Shows("Fury"));
        Assert.Equal(1.5f, ada.DamageFactor);
        ada.Picture("fury");

        // The monsters reach the core, and damage it.
        WaitUpTo80Seconds(ada, () => ada.PlunderCore!.a_fHPpercentage < 100);
        ada.Picture("raiders");

        // After ten minutes, the damage is doubled. Ada's guild gets points, because its core still stands.
        AdvanceBattleTo(ada, minute: 10);
        WaitUpTo80Seconds(ada, () => ada.DamageFactor == 2 && ada.ChatContains("We held our core"));
        ada.Picture("frenzy");
    }

    /// <summary>Only attackers lose the battle when they die.</summary>
    [Fact]
    public void A_dead_defender_revives_but_an_idle_one_has_to_leave_the_battle()
    {
        var ada = scenario.StartGuildMember("Ada", "Iron Crown");
        scenario.AdvanceClockTo(18);
        ada.DefendCoreOf("Iron Crown");
        var hero = ada.HeroInStage;

        // The hero dies. Ada stays in the battle, and the hero revives.
        ada.ReportKill(hero);
        BeginToLeaveAndCancel(ada);
        WaitUpTo80Seconds(ada, () => !hero.IsDie() && !ada.Stage.a_vResultUI.Exists());
        AssertDeathDoesNotEndBattle(ada);

        // Players who do nothing for too long have to leave. Let the hero finish the last attack, and leave Ada only
        // half a second to do something.
        ada.StopAutoPlay();
        WaitUpTo80Seconds(ada, () => hero.a_vActiveSkill == null);
        hero.a_fNOTATTACKTIME = 0.5f;
        ada.WaitForText("You were removed from the battle");
        WaitUpTo80Seconds(ada, () => ada.IsInTown);
    }

    [Fact]
    public void Fighters_return_to_town_and_get_a_reward_by_mail_when_the_plunder_ends()
    {
        var ada = scenario.StartGuildMember("Ada", "Iron Crown");
        scenario.AdvanceClockTo(21, 58);
        ada.DefendCoreOf("Iron Crown");

        scenario.AdvanceClockTo(22);
        ada.WaitForText("Plunder is over.");
        ada.Picture("settled");

        // In town, there is no button for the plunder any more.
        ada.WaitForTown().ArriveInTown();
        Assert.False(ada.CanTap("plunder"));

        // The chat announces the guild's rank in its league, and the reward for it, which is in a new mail.
        Assert.True(ada.ChatContains("in the Master league"));
        Assert.True(ada.InGame(() => KQ_MailMGR.a_inst.a_bNewMail));

        // The results of the war have a page that lists the guilds with their prizes.
        ada.TapSideButton("warResults");
        ada.WaitAndTap("nextResults");
        ada.WaitFor(() => ada.Find("prize") != null);
        ada.WaitUntilIdle().Picture("ranking");
    }

    [Fact]
    public void Attackers_and_defenders_earn_battle_points_and_killed_attackers_return_to_town()
    {
        const int PointsForHittingCore = 5;
        const int PointsForHittingAttacker = 2;
        const int PointsForKillingAttacker = 5;
        var attacker = scenario.StartGuildMember("Ada", "Iron Crown");
        var defender = scenario.StartGuildMember("Bo", "Stormwatch");
        scenario.AdvanceClockTo(18);
        attacker.AttackCoreOf("Stormwatch");
        DefendStormwatchAgainst(attacker, defender);

        attacker.ReportHit(attacker.PlunderCore!, damage: 10);
        HitAndKillAttacker(attacker, defender);
        AssertDeadAttackerReturnsToTown(attacker);

        // Only the first hit on each target counts. The points for the kill are missing if a monster was faster.
        Assert.Equal(PointsForHittingCore, GetBattlePoints(attacker));
        int pointsOfDefender = GetBattlePoints(defender);
        Assert.InRange(pointsOfDefender, PointsForHittingAttacker, PointsForHittingAttacker + PointsForKillingAttacker);
        Assert.Equal(pointsOfDefender, defender.Account.GetCharacterDB()!.a_lBattlePoint);
    }

    [Fact]
    public void A_player_without_a_key_can_defend_a_core_but_not_attack_one()
    {
        // Ada has spent all three keys.
        scenario.AdvanceClockTo(18);
        var ada = scenario.StartGuildMember("Ada", "Iron Crown", prepare: (_, ledger) =>
            ledger.Charge(KQ_ResourceType.Plunder_key, 3)
        );

        // She can't attack. The game says so, and loads the town again, as always when a battle can't start.
        var oldTown = ada.Town;
        ada.OpenPlunderTargets().TapInRow("Stormwatch", "attack");
        ada.WaitForText("Not enough keys.");
        WaitUpTo80Seconds(ada, () => !oldTown.Exists());

        // But she can defend the core of her guild, even if she comes from another stage.
        ada.ArriveInTown().EnterStage(StageIds.Adventure);
        ada.DefendCoreOf("Iron Crown");
        AssertFightsForCore(ada);

        // As soon as she has a key, she can attack.
        GivePlunderKey(ada);
        ada.AttackCoreOf("Stormwatch");
        Assert.Equal(Attackers, ada.HeroInStage.a_vTeam);
    }

    [Fact]
    public void A_plunder_costs_one_key_even_if_it_starts_only_at_the_third_attempt()
    {
        var ada = scenario.StartGuildMember("Ada", "Iron Crown");
        long oldKeys = ada.AmountOf(KQ_ResourceType.Plunder_key);
        scenario.AdvanceClockTo(18);
        ada.OpenPlunderTargets();

        // The first attempt goes through the guild chat, which is disconnected before the reply arrives. At the second
        // one, the service charges the key, but its reply is lost.
        AttackAndLoseGuildChat(ada);
        AttackAndLoseReply(ada);

        // At the third attempt, the battle starts for the key that was already charged.
        ada.AttackCoreOf("Stormwatch");
        Assert.Equal(oldKeys - 1, ada.AmountOf(KQ_ResourceType.Plunder_key));
        ada.AssertSameDataAsService();
    }

    [Fact]
    public void Players_can_leave_a_territory_battle_the_tower_a_trial_or_the_battlefield_for_a_plunder()
    {
        // Ada has three keys, and gets another one, because she will attack from four stages.
        var ada = scenario.StartGuildMember("Ada", "Iron Crown", level: 45, prepare: (_, ledger) =>
            ledger.Grant(KQ_ResourceType.Plunder_key, 1)
        );

        // A territory battle can't start during a plunder, but this one has begun before.
        scenario.AdvanceClockTo(17, 10);
        EnterTerritoryBattle(ada);
        scenario.AdvanceClockTo(18);
        AssertPlayerCanLeaveForPlunder(ada);

        EnterTower(ada);
        AssertPlayerCanLeaveForPlunder(ada);

        // The trial and the battlefield are only open at certain times.
        EnterStageAt(ada, StageIds.Trial, hour: 18);
        AssertPlayerCanLeaveForPlunder(ada);
        EnterStageAt(ada, StageIds.Battlefield, hour: 19);
        AssertPlayerCanLeaveForPlunder(ada);
    }

    /// <summary>The service counts a match that the player leaves as lost, so there is no result to report.</summary>
    [Fact]
    public void Players_can_leave_an_arena_match_for_a_plunder()
    {
        var ada = scenario.StartGuildMember("Ada", "Iron Crown", level: 45);
        scenario.AdvanceClockTo(18);
        ada.OpenArena().SearchForOpponent().WaitForDuel();

        AssertPlayerCanLeaveForPlunder(ada);
    }

    [Fact]
    public void The_target_list_stays_open_and_disables_attacks_when_the_plunder_ends()
    {
        var ada = scenario.StartGuildMember("Ada", "Dawn Patrol");
        scenario.AdvanceClockTo(18);
        ada.OpenPlunderTargets();
        Assert.True(ada.CanTap("attack"));

        scenario.AdvanceClockTo(22);

        ada.WaitFor(() => !ada.CanTap("attack"));
        ada.WaitForText("defending");
    }

    /// <summary>The game can ask for these lists of destroyed cores, but shows them nowhere.</summary>
    [Fact]
    public void Plunder_requests_that_no_screen_uses_return_the_destroyed_cores()
    {
        var ada = scenario.StartGuildMember("Ada", "Dawn Patrol");
        int dawnPatrol = ada.GuildId;
        scenario.AdvanceClockTo(18);
        DestroyCore("Old Oak Inn", attacker: "Dawn Patrol");
        DestroyCore("Dawn Patrol", attacker: "Little Paws");

        // The first list contains both battles of Ada's guild, Dawn Patrol.
        var battles = LoadBattlesOfOwnGuild(ada);
        Assert.Equal(2, battles.Length);
        AssertIsWonAttack(battles[0], opponent: "Old Oak Inn");
        AssertIsLostDefence(battles[1], opponent: "Little Paws");

        // The second list contains only the guilds that have destroyed the core of Ada's guild.
        var attack = Assert.Single(LoadAttacksOn(dawnPatrol, ada));
        Assert.Equal("Little Paws", attack.a_strGuildName);
        Assert.Equal(dawnPatrol, attack.a_iDefGuildNo);
    }

    /// <summary>The game can ask for this list, but shows it nowhere.</summary>
    [Fact]
    public void The_plunder_request_for_a_team_returns_the_rank_points_and_level_of_its_guilds()
    {
        const int FirstTeam = 0;
        const int UnknownTeam = 9;
        var ada = scenario.StartGuildMember("Ada", "Dawn Patrol");

        // Two guilds form the first team. Only Little Paws has points, because it has destroyed a core.
        scenario.AdvanceClockTo(18);
        DestroyCore("Dawn Patrol", attacker: "Little Paws");
        var guilds = LoadTeam(ada, FirstTeam)!;
        Assert.Equal(2, guilds.Length);
        Assert.Equal("Little Paws", guilds[0].a_strGuildName);

        // Both guilds have had these levels from the beginning.
        AssertGuild(guilds[0], rank: 1, points: PointsForCore, level: 2);
        AssertGuild(guilds[1], rank: 2, points: 0, level: 5);

        // There is no list for a team that does not exist.
        Assert.Null(LoadTeam(ada, UnknownTeam));
    }

    /// <summary>When a member attacks, the chat calls the others.</summary>
    [Fact]
    public void A_guild_call_to_plunder_highlights_the_button_until_the_popup_is_opened()
    {
        var ada = scenario.StartGuildMember("Ada", "Dawn Patrol");
        var guildmate = scenario.StartGuildMember("Bo", "Dawn Patrol");
        scenario.AdvanceClockTo(18);
        ada.WaitFor(() => ada.CanTap("plunder") && ada.ChatContains("Plunder has begun"));
        Assert.False(IsHighlighted());

        guildmate.AttackCoreOf("Team 1");
        ada.WaitFor(() => ada.ChatContains("is plundering Team 1. Join in!") && IsHighlighted());

        ada.OpenPlunderTargets().PressEscape();
        Assert.False(IsHighlighted());

        bool IsHighlighted() => ada.Widget("chatCorner").FindDescendant("call")!.Active;
    }

    /// <summary>
    /// The list of targets says how many players fight for each core. The game gets these numbers through its
    /// connection to the chat.
    /// </summary>
    [Fact]
    public void The_list_of_plunder_targets_is_complete_as_soon_as_a_disconnected_chat_is_connected_again()
    {
        var ada = scenario.StartGuildMember("Ada", "Dawn Patrol");
        scenario.AdvanceClockTo(18);
        ada.WaitFor(() => ada.CanTap("plunder") && ada.ChatContains("Plunder has begun"));
        scenario.Disconnect(ada, GROUP_TYPE.CHAT_CHANNEL);
        ada.WaitFor(() => !ada.IsConnectedTo(GROUP_TYPE.CHAT_CHANNEL));

        // The numbers appear after the game has connected again by itself, which takes some seconds.
        ada.WaitAndTap("plunder");
        ada.WaitForText("0 attacking, 0 defending", frames: 1200);
        ada.WaitUntilIdle().Picture("popup");

        // The list also leads to two other windows. The details of a team name its guilds.
        ada.TapInRow("Team 1", "details");
        ada.WaitForText("Little Paws");
        ada.Picture("team");
        ada.PressEscape();

        // The standings also contain the guilds of the higher league, which Ada's guild can't attack.
        ada.WaitUntilIdle().Tap("standings");
        ada.WaitForText("Iron Crown");
        ada.Picture("standings");
    }

    /// <summary>A key recharges in eight hours.</summary>
    [Fact]
    public void A_recharged_plunder_key_appears_in_the_guild_hall()
    {
        // At 11:00, Ada has spent one of her three keys.
        scenario.AdvanceClockTo(11);
        var ada = scenario.StartGuildMember("Ada", "Iron Crown", prepare: (_, ledger) =>
            ledger.Charge(KQ_ResourceType.Plunder_key, 1)
        );
        ada.OpenGuildHall();

        // The guild hall shows the keys for it.
        scenario.AdvanceClockTo(18);
        ada.WaitUntilIdle().Tap("warTab");
        ada.WaitFor(() => ada.Find("plunderKey") != null);
        Assert.Equal("2/3", ada.TextOf("plunderKey/value"));

        // By 19:30, the missing key has recharged.
        scenario.AdvanceClockTo(19, 30);
        ada.WaitFor(() => ada.TextOf("plunderKey/value") == "3/3");
    }

    /// <summary>For a destroyed core, a guild gets points for each of its attackers.</summary>
    [Fact]
    public void A_core_stays_damaged_brings_points_and_respawns_even_if_attackers_are_disconnected()
    {
        var ada = scenario.StartGuildMember("Ada", "Iron Crown");
        var bo = scenario.StartGuildMember("Bo", "Iron Crown");
        scenario.AdvanceClockTo(18);

        // Bo takes 90 % of the core's health. It is still damaged after a reconnect.
        AttackStormwatch(bo);
        bo.ReportHit(bo.PlunderCore!, bo.PlunderCore!.a_iMaxHP * 9 / 10);
        bo.WaitFor(() => bo.PlunderCore is { a_fHPpercentage: < 11 });
        DisconnectAndReconnect(bo);
        bo.WaitFor(() => bo.PlunderCore is { a_fHPpercentage: < 11 });

        // It also stays damaged while nobody is in the battle, because Bo's computer sleeps. Then Ada destroys it.
        LetComputerSleep(bo, seconds: 40, other: ada);
        AttackStormwatch(ada);
        Assert.InRange(ada.PlunderCore!.a_fHPpercentage, 0, 11);
        DestroyCoreAndWakeUp(ada, sleeper: bo);

        // The guild has got points for both attackers, although Bo was away.
        Assert.Equal(2 * PointsForCore, GetPointsOfAllGuilds());

        // Although Ada's game crashes when it has to create the new core, Bo sees that core.
        CrashBeforeRespawn(ada);
        WaitUpTo80Seconds(bo, () => bo.PlunderCore is { a_fHPpercentage: 100 });
    }

    /// <summary>A list shows how much damage each attacker has done.</summary>
    [Fact]
    public void Defenders_see_all_damage_of_an_attacker_even_from_before_they_came_or_the_attacker_was_away()
    {
        var defender = scenario.StartGuildMember("Ada", "Stormwatch");
        var attacker = scenario.StartGuildMember("Bo", "Iron Crown");
        scenario.AdvanceClockTo(18);

        // The attacker takes 36 % of the core's health before the defender arrives.
        AttackStormwatch(attacker);
        HitCore(attacker, percentOfHealth: 36);
        attacker.Wait(1);
        defender.DefendCoreOf("Stormwatch").StopAutoPlay();
        defender.WaitForText("36%");

        // Another hit takes 9 %, which makes 45 % together.
        HitCore(attacker, percentOfHealth: 9);
        defender.WaitForText("45%");

        // The attacker's computer sleeps for a while. They disappear from the list, and come back with their 45 %.
        attacker.Client.SetPaused(true);
        defender.WaitFor(() => !defender.Shows("45%"));
        attacker.Client.SetPaused(false);
        defender.WaitForText("45%", frames: 1200);
    }

    [Fact]
    public void Plunder_points_can_be_exchanged_for_keys_except_during_a_plunder()
    {
        const int PointsForOneKey = 20;
        const int Rest = 5;
        var ada = StartWithPlunderPoints(2 * PointsForOneKey + Rest);
        long oldKeys = ada.AmountOf(KQ_ResourceType.mysterybox_key);

        // Before the plunder, the exchange is possible.
        ada.OpenWarTab().Tap("exchange");
        ada.WaitForText($"After Plunder, {PointsForOneKey} plunder points buy 1");
        ada.WaitFor(() => ada.CanTap("trade"));
        ada.Picture("exchange");

        // During the plunder, it is not.
        scenario.AdvanceClockTo(18);
        ada.WaitFor(() => ada.Find("noTrade") != null);
        Assert.False(ada.WaitUntilIdle().CanTap("trade"));

        // Afterwards, Ada gets two keys. The rest of her points is too little for a third one.
        scenario.AdvanceClockTo(22);
        ada.WaitFor(() => ada.CanTap("trade"));
        ada.WaitUntilIdle().Tap("trade");
        ada.WaitFor(() => ada.Account.a_vGuildPersonalInfo.a_iPlunderPoint == Rest && ada.Find("noTrade") != null);
        Assert.Equal(oldKeys + 2, ada.AmountOf(KQ_ResourceType.mysterybox_key));
    }

    /// <summary>Returns a text of the plunder's panel, such as the guild's points.</summary>
    private static string TextOf(Player player, PanelLabel label) =>
        player.Stage.a_vGamePanel!.GetPlunderLabel(label)!.Text;

    private static void WaitUpTo80Seconds(Player player, Func<bool> condition) =>
        player.WaitInFight(condition, seconds: 80);

    /// <summary>Attacks the core of Stormwatch with a hero who only stands there.</summary>
    private static void AttackStormwatch(Player player)
    {
        player.AttackCoreOf("Stormwatch").StopAutoPlay();
        player.WaitFor(() => player.PlunderCore != null);
    }

    private static void HitCore(Player attacker, int percentOfHealth)
    {
        var core = attacker.PlunderCore!;
        attacker.ReportHit(core, core.a_iMaxHP * percentOfHealth / 100);
    }

    /// <summary>
    /// Lets the hero fight until the core has lost some health, and destroys it with a single hit. Takes pictures of
    /// everything.
    /// </summary>
    private static void WoundAndDestroyCore(Player attacker)
    {
        attacker.Picture("opening");
        attacker.Fight(() => attacker.PlunderCore is { a_fHPpercentage: < 97 }).Picture("fight");
        attacker.ReportKill(attacker.PlunderCore!);
        attacker.WaitForText("Core destroyed!");
        attacker.Picture("victory");
        attacker.Picture("shattered");
    }

    private static void PauseAndResume(Player player)
    {
        player.PressEscape();
        player.WaitForText("Your battle points");
        player.Picture("pause");
        player.Tap("resume");
    }

    /// <summary>
    /// Leaves the battle. In town, the list of targets opens again. It also contains the player's own team, which is
    /// team 3.
    /// </summary>
    private static void LeaveBattleForTargetList(Player player)
    {
        player.PressEscape();
        player.WaitAndTap("exit");
        player.WaitForTown().WaitForText("Team 3");
        player.WaitUntilIdle().AssertSameDataAsService();
    }

    /// <summary>Defends the core of the player's own guild, with the button in the guild hall.</summary>
    private static void DefendCoreFromGuildHall(Player player)
    {
        player.TapSideButton("territory");
        player.WaitForScene(KQ_Constant.m_strSceneGuild).WaitForText("Stormwatch");
        player.WaitUntilIdle().Picture("tab");
        player.EnterPlunder(() => player.Tap("defend")).WaitForText("Defend!");
    }

    /// <summary>Moves the clocks to this minute after 18:00, when the battle has begun.</summary>
    private void AdvanceBattleTo(Player player, int minute)
    {
        scenario.AdvanceClockTo(18, minute);

        // The battle learns the new time from the service when the game connects to the chat again.
        scenario.Disconnect(player, GROUP_TYPE.CHAT_CHANNEL);
    }

    /// <summary>Starts the countdown to leave while the hero is dead, and cancels it.</summary>
    private static void BeginToLeaveAndCancel(Player player)
    {
        WaitUpTo80Seconds(player, () => player.CanTap("revive"));
        player.Picture("fallen", afterSeconds: 1.5f);
        player.Tap("leave");
        player.WaitForText("Leaving in");
        player.PressEscape();
    }

    /// <summary>
    /// Lets a defender die. This doesn't wait for the revival, but calls PlunderDeath. It would end the battle of an
    /// attacker, but revives a defender at once.
    /// </summary>
    private static void AssertDeathDoesNotEndBattle(Player defender)
    {
        var hero = defender.HeroInStage;
        defender.ReportKill(hero);
        WaitUpTo80Seconds(defender, hero.IsDie);
        defender.Stage.PlunderDeath();
        defender.WaitFor(() => !hero.IsDie(), frames: 60);
    }

    /// <summary>The chat calls the guild of the defender, who then enters the attacker's battle.</summary>
    private static void DefendStormwatchAgainst(Player attacker, Player defender)
    {
        long attackerAccount = attacker.Account.a_lSerialNO;
        defender.WaitFor(() => defender.ChatContains("Iron Crown is attacking us!") && defender.Find("call") != null);
        defender.OpenPlunderTargets().WaitForText("1 attacking, 0 defending");
        defender.Picture("under_attack");
        defender.EnterPlunder(() => defender.TapInRow("Stormwatch", "defend"));
        defender.WaitFor(() => defender.Stage.FindCHAR(attackerAccount) != null && defender.PlunderCore != null);
    }

    private static void HitAndKillAttacker(Player attacker, Player defender)
    {
        long attackerAccount = attacker.Account.a_lSerialNO;
        defender.Fight(() => defender.Stage.GetBattlePoint(isFinish: false) > 0).Picture("duel");

        // Leave the attacker one point of health, and fight until they are dead.
        var attackingHero = defender.Stage.FindCHAR(attackerAccount)!;
        defender.ReportHit(attackingHero, attackingHero.a_iHP - 1);
        defender.Fight(attackingHero.IsDie);
    }

    private void AssertDeadAttackerReturnsToTown(Player attacker)
    {
        long account = attacker.Account.a_lSerialNO;
        WaitUpTo80Seconds(attacker, () => attacker.Stage.a_vResultUI.Exists());
        attacker.Picture("attacker_fallen");
        attacker.WaitForTown().WaitForText("Stormwatch");

        // For the service, the run has ended too.
        Assert.Null(scenario.InService(service => StageRun.Find(service, account)));
    }

    /// <summary>Returns the battle points that the service has counted.</summary>
    private int GetBattlePoints(Player player)
    {
        long account = player.Account.a_lSerialNO;
        return scenario.InService(service =>
            PlunderFighters.Of(service.Db, world: 1).Find(fighter => fighter.Account == account)!.BattlePoints
        );
    }

    /// <summary>Checks that the player is in a plunder battle, and that the core there belongs to their team.</summary>
    private static void AssertFightsForCore(Player player)
    {
        player.WaitFor(() => player.PlunderCore != null);
        Assert.Equal(KQ_StageType.plunder, player.Stage.a_eStageType);
        Assert.Equal(Defenders, player.HeroInStage.a_vTeam);
        Assert.Equal(
            KQ_RelationType.alliance,
            player.InGame(() => player.HeroInStage.GetRelationType(player.PlunderCore))
        );
    }

    private void GivePlunderKey(Player player)
    {
        long account = player.Account.a_lSerialNO;
        scenario.InService(service => new Ledger(service, account, "test").Grant(KQ_ResourceType.Plunder_key, 1));
    }

    /// <summary>Attacks from the open list of targets. The guild chat is disconnected before the reply.</summary>
    private void AttackAndLoseGuildChat(Player player)
    {
        scenario.Faults.Delay = TimeSpan.FromSeconds(20);
        player.TapInRow("Stormwatch", "attack");
        scenario.Disconnect(player, GROUP_TYPE.CHAT_GUILD);
        player.WaitFor(() => !player.IsConnectedTo(GROUP_TYPE.CHAT_GUILD));
        scenario.Faults.Delay = TimeSpan.Zero;
        WaitUpTo80Seconds(player, () => player.IsConnectedTo(GROUP_TYPE.CHAT_GUILD));
    }

    /// <summary>
    /// Attacks from the open list of targets. The replies to the request and to its automatic retry are lost. The game
    /// doesn't know whether the battle has begun, and loads the town again.
    /// </summary>
    private void AttackAndLoseReply(Player player)
    {
        scenario.Faults.Fail(KQ_API.kq_guild_plunder_start, Fault.Lost, times: 2);
        var oldTown = player.Town;
        player.TapInRow("Stormwatch", "attack");
        player.AnswerMessageBox("text_key_error_connect", "text_key_ui_ignore");
        WaitUpTo80Seconds(player, () => !oldTown.Exists());
        player.ArriveInTown();
    }

    private void DisconnectAndReconnect(Player player)
    {
        scenario.Disconnect(player);
        player.WaitFor(() => !player.IsConnectedTo(GROUP_TYPE.GAME_ROOM));
        player.WaitFor(() => player.IsConnectedTo(GROUP_TYPE.GAME_ROOM) && player.Stage.a_bOBJReady);
    }

    /// <summary>Lets a player's computer fall asleep, and this time pass.</summary>
    /// <param name="other">A player whose game goes on.</param>
    private void LetComputerSleep(Player sleeper, int seconds, Player other)
    {
        sleeper.Client.SetPaused(true);
        other.Wait(1);
        scenario.AdvanceClock(TimeSpan.FromSeconds(seconds));
    }

    /// <summary>Destroys the core, and lets the computer of another attacker wake up afterwards.</summary>
    private static void DestroyCoreAndWakeUp(Player attacker, Player sleeper)
    {
        attacker.ReportKill(attacker.PlunderCore!);
        attacker.WaitForText("Core respawns in");
        sleeper.Client.SetPaused(false);
        sleeper.WaitForText("Core respawns in", frames: 1200);
    }

    private int GetPointsOfAllGuilds() =>
        scenario.InService(service => service.Db.QueryScalar<int>($"SELECT sum(points) FROM plunder_feat"));

    /// <summary>
    /// After a minute, one of the games in the battle has to create the new core. The service asks that of the first
    /// player, but it crashes.
    /// </summary>
    private void CrashBeforeRespawn(Player firstPlayer)
    {
        scenario.AdvanceClock(TimeSpan.FromSeconds(70));
        scenario.Service.RoomServer.Disconnect(firstPlayer.Account.a_lSerialNO);
        scenario.CrashGame(firstPlayer);
    }

    private Player StartWithPlunderPoints(int points) =>
        scenario.StartGuildMember("Ada", "Dawn Patrol", prepare: (hero, _) =>
            PlunderFighters.AddPlunderPoints(hero.Service.Db, hero.Account, points)
        );

    /// <summary>Loads the list of battles in which the player's guild has attacked or defended a core.</summary>
    private static KQ_GuildTerriPlunderResultData[] LoadBattlesOfOwnGuild(Player player)
    {
        var reply = new ReceivedRows();
        player.Run(player.Account.DoAPI_GUILD_LOAD_PLUNDERRESULT(btTerritoryID: 1, reply.Callback));
        return reply.Get<KQ_GuildTerriPlunderResultData>()!;
    }

    private static void AssertIsWonAttack(KQ_GuildTerriPlunderResultData battle, string opponent)
    {
        const int Attack = 0;
        const int Won = 1;
        Assert.Equal(Attack, battle.m_btType);
        Assert.Equal(opponent, battle.a_strGuildName);
        Assert.Equal(Won, battle.a_btResult);
        Assert.Equal(PointsForCore, battle.a_iPoint);
    }

    private static void AssertIsLostDefence(KQ_GuildTerriPlunderResultData battle, string opponent)
    {
        const int Defence = 1;
        const int Lost = 0;
        Assert.Equal(Defence, battle.m_btType);
        Assert.Equal(opponent, battle.a_strGuildName);
        Assert.Equal(Lost, battle.a_btResult);

        // These are the points of the opponent.
        Assert.Equal(PointsForCore, battle.a_iPoint);
    }

    /// <summary>Loads the list of guilds that have destroyed the core of this guild.</summary>
    private static KQ_GuildPlunderBattleInfoData[] LoadAttacksOn(int guild, Player player)
    {
        var reply = new ReceivedRows();
        player.Run(player.Account.DoAPI_PLUNDER_BATTLE_INFO(guild, reply.Callback));
        return reply.Get<KQ_GuildPlunderBattleInfoData>()!;
    }

    /// <summary>Loads the guilds of a team, from the first rank to the last.</summary>
    private static KQ_GuildPlunderDailyTeamInfoData[]? LoadTeam(Player player, int team)
    {
        var reply = new ReceivedRows();
        player.Run(player.Account.DoAPI_PLUNDER_DAILY_TEAM_INFO(team, reply.Callback));
        return reply.Get<KQ_GuildPlunderDailyTeamInfoData>();
    }

    private static void AssertGuild(KQ_GuildPlunderDailyTeamInfoData guild, int rank, int points, int level)
    {
        Assert.Equal(rank, guild.a_iTeamRank);
        Assert.Equal(points, guild.a_iPoint);
        Assert.Equal(level, guild.a_iLevel);
    }

    /// <summary>Pays for a stage as its menu does, and enters it.</summary>
    /// <param name="pay">Creates the request, which runs the given callback when the stage is paid for.</param>
    private static void PayAndEnter(Player player, int stageId, Func<Callback, System.Collections.IEnumerator> pay)
    {
        player.Client.MakeCurrent();
        var door = new SceneObject("door");
        var entrance = door.Add(new KQ_StageCtrl { a_vLoader = door.Add<KQ_SceneLoader>(), a_iStageID = stageId });
        var onPaid = new Callback(entrance, nameof(entrance.LoadScene));
        player.EnterStageBy(stageId, () => player.Run(pay(onPaid)));
    }

    /// <summary>Enters a stage that opens at certain times, ten minutes after this hour.</summary>
    private void EnterStageAt(Player player, int stageId, int hour)
    {
        scenario.AdvanceClockTo(hour, minute: 10);
        player.Wait(1);
        player.EnterStage(stageId);
    }

    private static void EnterTower(Player player) =>
        PayAndEnter(player, StageIds.TowerFloor, onPaid =>
            player.Account.DoAPI_PVE_STAGE_START(
                StageIds.TowerFloor,
                KQ_ShopGoodsType.item,
                iRate: 1,
                bTutorial: false,
                onPaid
            )
        );

    /// <summary>Starts a battle for a territory, without any guildmates.</summary>
    private static void EnterTerritoryBattle(Player player) =>
        PayAndEnter(player, StageIds.Territory, onPaid =>
            player.Account.DoAPI_GUILD_TERRITORY_JOIN(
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

    /// <summary>Lets a guild destroy the core of another, without a battle.</summary>
    private void DestroyCore(string guild, string attacker) =>
        scenario.InService(service =>
        {
            int side = Leagues.StandingOf(Guild.FindByName(service, world: 1, guild))!.Side;
            int attackerId = Guild.FindByName(service, world: 1, attacker)!.Id;
            Cores.Destroy(service, world: 1, side, attackerGuilds: [attackerId]);
        });

    /// <summary>
    /// Checks that a player of level 45 can attack a core from the current stage, fights there with level 30 like
    /// everybody else, and gets a reward for it. The player is in town afterwards.
    /// </summary>
    private void AssertPlayerCanLeaveForPlunder(Player player)
    {
        const int LevelInPlunder = 30;
        var hero = player.Account.GetCharacterDB()!;
        WaitUpTo80Seconds(player, () => player.CanTap("plunder"));
        player.AttackCoreOf("Stormwatch").WaitFor(() => player.PlunderCore != null);
        Assert.Equal(LevelInPlunder, hero.GetCoreLevel());
        Assert.Equal(Attackers, player.HeroInStage.a_vTeam);

        // Hit the core. The game must also know that this hero has hit it, because that brings battle points.
        player.ReportHit(player.PlunderCore!, 10);
        player.WaitFor(() => player.PlunderCore!.a_iHP < player.PlunderCore!.a_iMaxHP);
        player.HeroInStage.a_isCrystalHit = true;

        // Leave the battle. The hero gets halcons for the hit, and has the normal level again.
        long oldHalcons = CountHalcons();
        player.PressEscape();
        player.WaitForText("Your battle points");
        player.Stage.a_vResultUI!.OnFinishGuildTerritory();
        Assert.Equal(5, hero.a_lBattlePoint);
        player.WaitForTown().ArriveInTown();
        Assert.Equal(oldHalcons + 20, CountHalcons());
        Assert.Equal(0, hero.a_iRevCoreLevel);
        long account = player.Account.a_lSerialNO;
        Assert.Null(scenario.InService(service => StageRun.Find(service, account)));
        player.AssertSameDataAsService();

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
