using Orvane.Service;
using static Orvane.Game.KQ_FieldPlayerListItemCtrl;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the trials, in which all players of a channel fight the same boss. A trial opens every two hours, for example
/// at 10:00, and closes after 55 minutes. The first boss appears a minute after the first player, and the next one
/// three minutes after its death. A boss drops ancient tokens, which the players collect in town. Tests begin at 10:10.
/// </summary>
public sealed class TrialScenarios : IDisposable
{
    private const int Trial = StageIds.Trial;
    private const int SecondTrial = StageIds.Trial + 100;
    private const int BossId = 10301;
    private const int TokensOfBoss = 30;

    private static readonly TimeSpan UntilFirstBoss = TimeSpan.FromSeconds(61);
    private static readonly TimeSpan UntilBossLeaves = TimeSpan.FromMinutes(10);
    private static readonly TimeSpan UntilNextBoss = TimeSpan.FromMinutes(3);

    private readonly Scenario scenario = new(setup: new ServiceSetup { Timetable = true });

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Players_in_town_can_follow_a_trial_in_its_menu_and_in_the_chat()
    {
        scenario.AdvanceClockTo(11, 50);
        var ada = scenario.StartInTown("Ada", level: 20);
        var bo = scenario.StartInTown("Bo", level: 20, slot: 1);
        OpenMenuOfClosedTrial(ada);

        // As soon as the trial opens, Ada enters it. Bo stays in town, and sees in the menu that one player is there.
        scenario.AdvanceClockTo(12);
        StartOpenTrial(ada);
        WaitForChat(bo, "Trial of Valour is open: ");
        bo.OpenTrial().CloseHelp("suppression.html").WaitFor(() => bo.TextOf("players") == "1");

        scenario.AdvanceClock(UntilFirstBoss);
        WaitForChat(bo, "New boss in ");
        WaitForBossInMenu(bo);
        ada.KillBoss(BossId);
        WaitForChat(bo, "Boss gone from ");

        scenario.AdvanceClockTo(12, 55);
        WaitForChat(bo, "Trial of Valour is over");
    }

    /// <summary>While all players are in town, the bosses visit the maps in turn, at the easiest difficulty.</summary>
    [Fact]
    public void The_menu_of_the_trials_opens_on_the_first_map_even_if_the_boss_is_on_another()
    {
        var player = scenario.StartInTown(level: 60);
        scenario.AdvanceClock(UntilFirstBoss);
        WaitForChat(player, "New boss in Field of Valour");
        scenario.AdvanceClock(UntilBossLeaves);
        scenario.AdvanceClock(UntilNextBoss);
        WaitForChat(player, "New boss in Snows of Valour");

        player.OpenTrial().CloseHelp("suppression.html");

        var maps = player.Widget("subjugate_prepare_popup").FindAll<KQ_SubjugateMapItemCtrl>();
        Assert.Equal("text_key_stage_1010100", maps.Single(map => map.m_vButton.Chosen).a_strMapNameKey);
        Assert.True(player.Widget("level0").Get<Button>()!.Chosen);
    }

    [Fact]
    public void A_boss_leaves_after_ten_minutes_but_not_while_a_player_fights_it()
    {
        const string bossGone = "Boss gone from ";
        var player = Enter("Ada");
        HitFirstBoss(player, percent: 30);
        player.WaitForText("30%");

        scenario.AdvanceClock(UntilBossLeaves);
        player.Wait(1);
        Assert.False(player.ChatContains(bossGone));

        // The player gives up. Now nobody fights the boss.
        ReturnToTown(player);
        scenario.AdvanceClock(TimeSpan.FromMinutes(1));
        WaitForChat(player, bossGone);
    }

    [Fact]
    public void At_half_of_its_health_a_boss_switches_to_its_stronger_attacks_for_all_players()
    {
        const int NormalAttacks = 0;
        const int StrongerAttacks = 1;
        var ada = Enter("Ada");
        var bo = Enter("Bo");
        scenario.AdvanceClock(UntilFirstBoss);
        var bossSeenByAda = ada.WaitForBoss(BossId);
        var bossSeenByBo = bo.WaitForBoss(BossId);

        HitBoss(bo, percent: 30);
        ada.WaitForText("30%");
        Assert.Equal(NormalAttacks, bossSeenByAda.a_iAI);
        Assert.Equal(NormalAttacks, bossSeenByBo.a_iAI);

        // Now the boss has lost 55 percent.
        HitBoss(bo, percent: 25);
        ada.WaitFor(() => bossSeenByAda.a_iAI == StrongerAttacks);
        bo.WaitFor(() => bossSeenByBo.a_iAI == StrongerAttacks);
    }

    [Fact]
    public void The_first_drops_of_a_trial_are_collected_for_free_and_the_next_ones_for_odin()
    {
        const int Price = 10;
        const string FreeButton = "free";
        const string OdinButton = "button";
        var player = scenario.StartInTown(level: 20);
        long oldOdin = player.AmountOf(odin);

        AddDrops(player, TokensOfBoss);
        CollectDrops(player, FreeButton, question: "Collect now?");
        Assert.Equal(TokensOfBoss, player.AmountOf(ancient_token));
        Assert.Equal(oldOdin, player.AmountOf(odin));

        AddDrops(player, TokensOfBoss);
        CollectDrops(player, OdinButton, question: $"Collect for {Price} Odin?");
        Assert.Equal(2 * TokensOfBoss, player.AmountOf(ancient_token));
        Assert.Equal(oldOdin - Price, player.AmountOf(odin));
    }

    [Fact]
    public void Drops_that_are_not_collected_arrive_by_mail_when_the_trial_closes()
    {
        // Kill two bosses.
        var player = scenario.StartInTown(level: 20).EnterStage(Trial);
        scenario.AdvanceClock(UntilFirstBoss);
        player.KillBoss(BossId);
        scenario.AdvanceClock(UntilNextBoss);
        player.KillBoss(BossId);
        player.WaitFor(() => player.DroppedAmountOf(ancient_token) == 2 * TokensOfBoss);
        player.Picture("trial_stage");

        // The trial closes at 10:55, and the player has to return to town.
        scenario.AdvanceClockTo(10, 55);
        player.WaitFor(() => player.HasResultWindow, frames: 3000);
        player.Picture("trial_end", afterSeconds: 1.5f);
        player.Tap("exit");
        player.ArriveInTown().AssertSameDataAsService();

        long account = player.Account.a_lSerialNO;
        var mails = scenario.InService(service => Mailbox.GetMails(service, account));
        Assert.Contains(mails, mail => mail.Resource == ancient_token && mail.Count == 2 * TokensOfBoss);
    }

    [Fact]
    public void The_list_of_drops_is_emptied_and_its_open_question_closes_when_the_trial_closes()
    {
        scenario.AdvanceClockTo(12);
        var player = scenario.StartInTown(level: 20);

        // A boss has dropped something. The player taps the button to collect it, but has not confirmed that yet.
        AddDrops(player, TokensOfBoss);
        player.WaitAndTap("valorRewards");
        player.WaitAndTap("free");
        player.WaitForText("Collect now?");

        // The trial closes, and the drops are sent by mail. So there is nothing left to collect here.
        scenario.AdvanceClockTo(12, 55);

        player.WaitFor(() => player.Shows("Defeat the boss to earn rewards.") && !player.Shows("Collect now?"));
    }

    [Fact]
    public void Collected_drops_appear_after_the_next_load_if_the_reply_was_lost()
    {
        scenario.AdvanceClockTo(12);
        var player = scenario.StartInTown(level: 20);

        AddDrops(player, TokensOfBoss);
        player.WaitAndTap("valorRewards");
        player.WaitAndTap("free");

        // The drops are collected, but the reply that would show the new amount is lost.
        player.LoseReply(scenario.Faults, KQ_API.kq_load_resource, () => player.ConfirmMessageBox("Collect now?"));
        player.ConfirmMessageBox("Drops collected.");

        Assert.Equal(TokensOfBoss, player.AcceptReload().AmountOf(ancient_token));
    }

    [Fact]
    public void A_boss_that_nobody_attacks_leaves_after_ten_minutes_without_drops_and_another_one_comes()
    {
        var player = scenario.StartHero(level: 30).StopAutoPlay().EnterStage(Trial);
        scenario.AdvanceClock(UntilFirstBoss);
        WaitUntilBossLeaves();

        scenario.AdvanceClock(UntilNextBoss);
        WaitUntilBossLeaves();

        // Even some seconds later, no boss has dropped anything.
        var drops = player.Stage.a_vReinforceMaterialData!.a_DicLog;
        Assert.Empty(drops);

        void WaitUntilBossLeaves()
        {
            player.WaitForBoss(BossId);
            scenario.AdvanceClock(TimeSpan.FromMinutes(10));
            player.WaitFor(() => player.FindLiving(BossId) == null, frames: 2000);
            player.WaitLong(5);
        }
    }

    /// <summary>Each trial belongs to a territory, which guilds can conquer.</summary>
    [Fact]
    public void The_menu_of_a_trial_and_the_trial_itself_name_the_guild_that_holds_the_territory()
    {
        const string Holder = "Dawnwatch";
        const int TerritoryOfTrial = 1;
        var player = scenario.StartInTown(level: 30);

        LetGuildHoldTerritory(Holder, TerritoryOfTrial);

        player.OpenTrial().CloseHelp("suppression.html").WaitForText(Holder);
        player.Picture("trial_held");

        player.EnterStageBy(Trial, () => player.Tap("trialStart")).WaitForText($"held by {Holder}");
        player.Picture("trial_entrance");
    }

    /// <summary>Players who win a live raid get a buff for some time.</summary>
    [Fact]
    public void The_buff_of_a_live_raid_raises_the_drops_of_trials_by_some_percent()
    {
        var player = scenario.StartInTown(level: 30, prepare: (hero, _) =>
            Buffs.Start(hero, (int)KQ_BuffID.RealTimeRaid3)
        );
        float bonusPercent = player.HeroRecord.a_vBuffCMD.GetTotalBuffOptionRate(
            KQ_BuffOptionType.subjugate_reward,
            KQ_StageType.count
        );
        Assert.True(bonusPercent > 0);

        player.StopAutoPlay().EnterStage(Trial);
        scenario.AdvanceClock(UntilFirstBoss);
        player.KillBoss(BossId);

        int raisedTokens = (int)MathF.Round(TokensOfBoss * (1 + bonusPercent / 100));
        player.WaitFor(() => player.DroppedAmountOf(ancient_token) == raisedTokens);
    }

    /// <summary>A trial has several channels, which are copies of the same place for different players.</summary>
    [Fact]
    public void Drops_from_another_channel_of_a_trial_can_be_collected_in_town_too()
    {
        var player = scenario.StartInTown(level: 30).StopAutoPlay().EnterStage(Trial);

        SwitchToSecondChannel(player);
        KillFirstBossAndLookAtDrops(player);
        ReturnToTown(player);

        // Here the player can collect the drops.
        player.WaitAndTap("valorRewards");
        player.WaitFor(() => player.CanTap("free"));
        player.Picture("trial_waiting_drops");
    }

    [Fact]
    public void A_dead_hero_can_revive_in_a_trial_or_else_returns_to_town()
    {
        var player = scenario.StartHero(level: 30).StopAutoPlay().EnterStage(Trial);

        // The first time, the player chooses the revival, and the trial goes on.
        player.DieInRoom();
        player.WaitFor(() => player.CanTap("revive"));
        player.Picture("trial_death");
        player.Tap("revive");
        player.WaitFor(() => !player.HeroInStage.IsDie() && !player.Stage.a_vResultUI.Exists());
        player.WaitLong(6);

        // The second time, the player lets the time for a revival run out.
        player.DieInRoom();
        player.WaitInFight(() => player.IsInTown, seconds: 50);
        player.ArriveInTown().AssertSameDataAsService();
    }

    [Fact]
    public void A_trial_that_closes_while_the_hero_is_dead_offers_only_the_way_out()
    {
        var player = scenario.StartHero(level: 30).StopAutoPlay().EnterStage(Trial);
        player.Wait(1);
        player.DieInRoom();
        player.WaitFor(() => player.CanTap("revive"));

        // At this time the trial closes, so the hero can no longer revive there.
        scenario.AdvanceClockTo(10, 55);

        player.WaitFor(() => !player.CanTap("revive") && player.CanTap("exit"), frames: 2000);
        player.Picture("trial_end_fallen", afterSeconds: 1.5f);
        player.Tap("exit");
        player.ArriveInTown().AssertSameDataAsService();
    }

    [Fact]
    public void A_trial_that_closes_while_the_computer_sleeps_can_be_left()
    {
        var player = scenario.StartHero(level: 30).EnterStage(Trial).WaitForFight();

        // The trial closes at 10:55, while the computer sleeps.
        player.SuspendComputer();
        scenario.AdvanceClockTo(10, 56);

        // The message about that arrives before the computer wakes up.
        scenario.Lockstep.Deliver(seconds: 0);
        player.ResumeComputer();

        // The hero is still in the closed trial, but the player can leave it.
        player.WaitAndTap("exit", frames: 3000);
        player.WaitUntilOutOfStage();
    }

    /// <summary>The fight must not take more than ten minutes.</summary>
    [Fact]
    public void A_hero_just_above_the_recommended_level_of_a_trial_can_kill_its_boss_alone()
    {
        // This trial recommends level 15.
        var player = scenario.StartHero(level: 16).EnterStage(Trial);

        // First the hero kills monsters. Then the boss appears.
        player.Fight(() => player.HeroInStage.a_iMonsterKILL > 20, seconds: 120);
        scenario.AdvanceClock(TimeSpan.FromMinutes(1));

        // If the boss dies, it drops tokens. If the hero dies first, a window opens.
        player.Fight(() => player.DroppedAmountOf(ancient_token) > 0 || player.HasResultWindow, seconds: 600);

        Assert.False(player.HasResultWindow, "The hero has died.");
    }

    /// <summary>The death of a boss counts for the missions of all who have done enough damage.</summary>
    [Fact]
    public void A_boss_counts_for_the_mission_of_a_player_whose_computer_sleeps_when_it_appears_and_when_it_dies()
    {
        var ada = EnterWithBossMission("Ada");
        var bo = EnterWithBossMission("Bo");

        // The boss appears while Bo's computer sleeps. His game learns of it afterwards, so that he can hit it.
        bo.SuspendComputer();
        HitFirstBoss(ada, percent: 50);
        bo.ResumeComputer();
        bo.WaitForText("50%", frames: 1200);
        HitBoss(bo, percent: 20);
        bo.Wait(1);

        // The boss dies while his computer sleeps again.
        bo.SuspendComputer();
        KillBossAndWaitUntilTrialCloses(ada);
        bo.ResumeComputer();

        LeaveClosedTrial(bo);
        Assert.Equal(1, CountKilledBosses(bo));
    }

    /// <summary>A list in the trial shows how much of the boss's health each player has taken.</summary>
    [Fact]
    public void Damage_shares_begin_at_0_with_the_next_boss_also_for_players_who_were_away_when_the_last_one_died()
    {
        var ada = Enter("Ada");
        var bo = Enter("Bo");
        var cy = Enter("Cy");
        scenario.AdvanceClock(UntilFirstBoss);
        HitBoss(ada, percent: 10);
        HitBoss(bo, percent: 20);
        HitBoss(cy, percent: 30);

        // Bo's computer falls asleep, and Cy's game crashes. Then Ada kills the boss, and both return.
        bo.SuspendComputer();
        cy = scenario.RestartGame(cy, afterCrash: true);
        KillBossWithTooMuchDamage(ada);
        bo.ResumeComputer();
        cy.ReturnToTown().StopAutoPlay().EnterStage(Trial);

        WaitUntilAllAreThere(ada, bo, cy);
        WaitForNextBoss(ada, bo, cy);
        HitBoss(bo, percent: 10);
        bo.Wait(1);
        AssertAllSee("Ada 0%, Bo 10%, Cy 0%", ada, bo, cy);
    }

    /// <summary>All who have done enough damage get drops.</summary>
    [Fact]
    public void A_player_whose_connection_breaks_after_a_hit_and_as_the_boss_dies_still_gets_all_drops()
    {
        var bo = scenario.StartInTown("Bo", level: 20, slot: 1).EnterStage(Trial);
        scenario.AdvanceClock(UntilFirstBoss);
        bo.WaitForBoss(BossId);

        // First, Bo's connection breaks just after he has hit the boss, before his game hears that the service has
        // counted the hit. He sees that when he is connected again.
        scenario.Faults.Delay = TimeSpan.FromSeconds(1);
        HitBoss(bo, percent: 60);
        bo.Wait(0.25f);
        scenario.Disconnect(bo);
        scenario.Faults.Delay = TimeSpan.Zero;
        bo.WaitForText("60%");

        // Then his connection breaks again, just when Ada kills the boss.
        var ada = scenario.StartInTown("Ada", level: 20).EnterStage(Trial);
        ada.WaitForBoss(BossId);
        scenario.Disconnect(bo);
        ada.KillBoss(BossId);

        ada.WaitFor(() => ada.DroppedAmountOf(ancient_token) == TokensOfBoss);
        bo.WaitFor(() => bo.DroppedAmountOf(ancient_token) == TokensOfBoss);
    }

    /// <summary>The service asks the game of only one player to create the boss for everybody.</summary>
    [Fact]
    public void A_boss_appears_even_if_the_game_that_should_create_it_has_crashed()
    {
        var ada = Enter("Ada");
        var bo = Enter("Bo");
        bo.Wait(2);

        // It is time for the boss. Ada was there first, so the service asks her game. But that loses its connection and
        // crashes, so the service has to ask Bo's game.
        scenario.AdvanceClock(UntilFirstBoss);
        scenario.Service.RoomServer.Disconnect(ada.Account.a_lSerialNO);
        scenario.CrashGame(ada);

        bo.WaitForBoss(BossId);
    }

    [Fact]
    public void A_boss_appears_even_if_the_computer_of_the_only_player_sleeps_at_that_moment()
    {
        // The other tests use the first trial. The second one has another map.
        var player = scenario.StartHero(level: 20).EnterStage(SecondTrial);
        player.Wait(2);

        // When the service asks the game for the boss, it can't answer.
        player.SuspendComputer();
        player.Wait(1);
        scenario.AdvanceClock(UntilFirstBoss);
        player.ResumeComputer();

        player.WaitInFight(IsBossThere, seconds: 60);

        bool IsBossThere() =>
            player.Stage.a_dicUNIT.Values.Any(unit => unit.OrNull()?.a_vSpawnData?.a_eSquad == KQ_Squad.Boss);
    }

    private Player Enter(string nickname, Action<Hero, Ledger>? prepare = null) =>
        scenario.StartHero(level: 20, nickname: nickname, prepare: prepare).StopAutoPlay().EnterStage(Trial);

    private Player EnterWithBossMission(string nickname)
    {
        const int KillTwentyBosses = 20701;
        return Enter(nickname, (hero, _) =>
            Missions.Store(
                hero.Service.Db,
                hero.Account,
                new(KillTwentyBosses, KillTwentyBosses, Complete: false, Rewarded: false, Created: 0, Progress: 0)
            )
        );
    }

    /// <summary>Reads in the menu when the trial opens.</summary>
    private static void OpenMenuOfClosedTrial(Player player)
    {
        player.OpenTrial().CloseHelp("suppression.html").WaitForText("Open from 12:00");
        player.Picture("trial_closed");
    }

    /// <summary>Enters the trial from its open menu, as soon as that is possible.</summary>
    private static void StartOpenTrial(Player player)
    {
        player.WaitFor(() => player.CanTap("trialStart"));
        player.EnterStageBy(Trial, () => player.Tap("trialStart"));
    }

    private static void WaitForChat(Player player, string text) => player.WaitFor(() => player.ChatContains(text));

    private static void WaitForBossInMenu(Player player)
    {
        player.WaitFor(() => player.Find("boss0") != null);
        player.Picture("trial_open");
    }

    private static void SwitchToSecondChannel(Player player)
    {
        player.WaitAndTap("channel");
        player.WaitForText("Channel 2");
        player.TapInRow("Channel 2");
        player.Picture("trial_channels");
        player.EnterStageBy(Trial, () => player.Press(Key.Enter)).WaitForText("Channel 2");
    }

    /// <summary>Kills the first boss, which drops tokens. Also takes a picture of a rare drop.</summary>
    private void KillFirstBossAndLookAtDrops(Player player)
    {
        scenario.AdvanceClock(UntilFirstBoss);
        player.WaitForBoss(BossId);
        player.Picture("trial_boss", afterSeconds: 2);
        player.KillBoss(BossId);
        player.WaitFor(() => player.DroppedAmountOf(ancient_token) == TokensOfBoss);
        player.Picture("trial_drops");
        OpenChestWithTicket(player);
    }

    /// <summary>Leaves the open trial with the pause menu.</summary>
    private static void ReturnToTown(Player player)
    {
        player.PressEscape();
        player.Picture("trial_pause");
        player.WaitAndTap("exit");
        player.ArriveInTown().AssertSameDataAsService();
    }

    /// <summary>Kills the boss for the player's mission. The trial closes at 10:55.</summary>
    private void KillBossAndWaitUntilTrialCloses(Player player)
    {
        player.Wait(1);
        player.KillBoss(BossId);
        player.WaitInFight(() => CountKilledBosses(player) == 1, seconds: 80);
        scenario.AdvanceClockTo(10, 55);
        player.Wait(3);
    }

    /// <summary>Leaves the closed trial with the only button that is left.</summary>
    private static void LeaveClosedTrial(Player player)
    {
        player.WaitAndTap("exit", frames: 3000);
        player.ArriveInTown();
    }

    /// <summary>Kills the boss with twice the damage that is necessary.</summary>
    private static void KillBossWithTooMuchDamage(Player player)
    {
        var boss = player.FindLiving(BossId)!;
        player.ReportHit(boss, boss.a_iHP * 2);
        player.WaitLong(8);
    }

    /// <summary>Waits until each of the players sees all others in the trial.</summary>
    private static void WaitUntilAllAreThere(params Player[] players)
    {
        foreach (var player in players)
            player.WaitInFight(() => player.Stage.a_vDicCHARs.Count == players.Length, seconds: 60);
        players[0].Wait(1);
    }

    private void WaitForNextBoss(params Player[] players)
    {
        scenario.AdvanceClock(UntilNextBoss);
        Array.ForEach(players, player => player.WaitForBoss(BossId));
    }

    /// <summary>Returns the progress of the player's mission to kill trial bosses.</summary>
    private static int CountKilledBosses(Player player) =>
        player
            .Missions.Missions.Where(mission =>
                mission.a_vProgressCondition?.a_vConditionData.a_eConditionType
                == KQ_MissionConditionType.subjugate_complete
            )
            .Max(mission => mission.a_iProgressValue);

    /// <summary>
    /// Takes slightly more than this part of the boss's full health, because shown shares are rounded down.
    /// </summary>
    private static void HitBoss(Player player, int percent)
    {
        var boss = player.WaitForBoss(BossId);
        player.ReportHit(boss, boss.a_iMaxHP * percent / 100 + 1);
        player.Wait(0.5f);
    }

    /// <summary>Lets the first boss appear, and hits it.</summary>
    private void HitFirstBoss(Player player, int percent)
    {
        scenario.AdvanceClock(UntilFirstBoss);
        HitBoss(player, percent);
        player.Wait(1);
    }

    /// <summary>Collects the drops in town.</summary>
    /// <param name="button">"free", or "button" if it costs odin.</param>
    private static void CollectDrops(Player player, string button, string question)
    {
        player.WaitAndTap("valorRewards");
        player.WaitFor(() => player.CanTap(button));
        player.Picture($"drops_{button}");
        player.Tap(button);
        player.ConfirmMessageBox(question);
        player.ConfirmMessageBox("Drops collected.");
        player.WaitUntilIdle().AssertSameDataAsService();
    }

    /// <summary>Adds drops to those that the player can collect in town.</summary>
    private void AddDrops(Player player, int tokens)
    {
        long account = player.Account.a_lSerialNO;
        scenario.InService(service =>
            DropStore.Add(service, account, StageRun.FindStageData(Trial)!, ancient_token, tokens)
        );
    }

    /// <summary>Creates a guild with another player, and lets it hold a territory.</summary>
    private void LetGuildHoldTerritory(string guild, int territory) =>
        scenario.InService(service =>
        {
            long owner = Veterans.CreatePlayer(service, "Owner", level: 30, device: "elsewhere").Account;
            Guilds.JoinOrCreate(service, owner, guild);
            service.Db.Execute(
                $"""
                INSERT INTO war_holder (world, territory, guild, points)
                SELECT world, {territory}, id, 1 FROM guild WHERE name = {guild}
                """
            );
        });

    /// <summary>Looks into the chest in the stage, which lists rare drops, such as a ticket.</summary>
    private static void OpenChestWithTicket(Player player)
    {
        DropTicket(player);
        player.WaitAndTap("chest");
        player.Picture("trial_chest", afterSeconds: 2.5f);
        player.PressEscape();
    }

    /// <summary>Sends the drop list that the room would send if the boss had also dropped a ticket.</summary>
    private static void DropTicket(Player player)
    {
        const int Ticket = 601;
        int shownDrops = player.Stage.a_vReinforceMaterialData!.a_iReceiveIndex;
        player.Stage.OnCS_MONITEMDROP_ACK(
            new()
            {
                lstType = AfterShownDrops(Ticket),
                lstCount = AfterShownDrops(1),
                lstGain = AfterShownDrops(1),
                lstUIType = AfterShownDrops<byte>(1),
            }
        );

        List<T> AfterShownDrops<T>(T value) => [.. new T[shownDrops], value];
    }

    /// <summary>Describes the damage that each player has done, as this player's list shows it.</summary>
    private static string DescribeDamageShares(Player player)
    {
        var list = (KQ_SubjugatePlayerListCtrl)player.Stage.a_vGamePanel!.a_vSubjugatePlayerListCtrl!;
        var others = list.a_vPlayerListCtrl.a_vITEMs.Select(row =>
            $"{row.a_vCharCtrl!.m_strNickName} {row.m_vItemLables![(int)LabelKind.contribute]!.Text}"
        );
        string own = $"{player.Account.a_strNickName} {list.m_vOwnShare.Text}";
        return string.Join(", ", others.Append(own).Order());
    }

    private static void AssertAllSee(string damageShares, params Player[] players) =>
        Assert.All(players, player => Assert.Equal(damageShares, DescribeDamageShares(player)));
}
