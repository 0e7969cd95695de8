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
    private static readonly TimeSpan UntilNextBoss = TimeSpan.FromMinutes(3);

    private readonly Scenario scenario = new(setup: new ServiceSetup { Timetable = true });

    public void Dispose() => scenario.Dispose();

    /// <summary>
    /// In a trial, all players fight the same boss. It drops ancient tokens, which they collect in town.
    /// </summary>
    [Fact]
    public void A_trial_opens_at_12_and_its_drops_are_collected_in_town_at_first_for_free()
    {
        scenario.AdvanceTo(11, 50);
        var ada = scenario.StartInTown("Ada", level: 20);
        var bo = scenario.StartInTown("Bo", level: 20, slot: 1);
        ada.OpenTrial().CloseHelp("suppression.html").WaitForText("Opens at 12:00");
        ada.Picture("trial_closed");

        // Ada enters as soon as the trial opens. The menu shows Bo that one player is there, and then the boss.
        scenario.AdvanceTo(12);
        ada.WaitFor(() => ada.CanTap("trialStart"));
        ada.Enters(Trial, () => ada.Tap("trialStart"));
        bo.OpenTrial().CloseHelp("suppression.html").WaitFor(() => bo.TextOf("players") == "1");
        scenario.Advance(UntilFirstBoss);
        bo.WaitFor(() => bo.Find("boss0") != null);
        bo.Picture("trial_open");
        bo.Enters(Trial, () => bo.Tap("trialStart"));

        KillBossTogether(ada, bo);
        ada.Picture("trial_stage");
        ada.Back();
        ada.Picture("trial_pause");
        ada.WaitAndTap("exit");
        ada.SettleInTown();
        long oldOdin = ada.AmountOf(odin);
        CollectDrops(ada, "free", "Collect now?");
        Assert.Equal(TokensOfBoss, ada.AmountOf(ancient_token));

        // To collect the drops of the next boss costs odin.
        ada.OpenTrial().Enters(Trial, () => ada.Tap("trialStart"));
        scenario.Advance(UntilNextBoss);
        KillBossTogether(ada, bo);
        ada.Back();
        ada.WaitAndTap("exit");
        ada.SettleInTown();
        CollectDrops(ada, "button", "Collect for 10 Odin?");
        Assert.Equal(2 * TokensOfBoss, ada.AmountOf(ancient_token));
        Assert.Equal(oldOdin - 10, ada.AmountOf(odin));

        // The trial closes while Bo is still there. He gets the drops of both bosses by mail.
        scenario.AdvanceTo(12, 55);
        bo.WaitFor(() => bo.Stage.a_vResultUI.Exists(), frames: 3000);
        bo.Picture("trial_end", afterSeconds: 1.5f);
        bo.Back();
        bo.SettleInTown().AssertInSync();
        long accountOfBo = bo.Account.a_lSerialNO;
        var mails = scenario.InService(service => Mailbox.GetMails(service, accountOfBo));
        Assert.Contains(mails, mail => mail.Resource == ancient_token && mail.Count == 2 * TokensOfBoss);

        // The chat has told Bo of everything.
        Assert.True(bo.HasRead("Trial of Valour is open!"));
        Assert.True(bo.HasRead("New boss in "));
        Assert.True(bo.HasRead("Boss gone from "));
        Assert.True(bo.HasRead("Trial of Valour is over"));
    }

    /// <summary>In a trial, a boss drops ancient tokens, which the players collect in town.</summary>
    [Fact]
    public void The_list_of_drops_and_its_question_close_when_the_trial_does()
    {
        scenario.AdvanceTo(12);
        var player = scenario.StartInTown(level: 20);

        // The player can collect what a boss has dropped.
        AddDrops(player, TokensOfBoss);
        player.WaitAndTap("valorRewards");
        player.WaitAndTap("free");
        player.WaitForText("Collect now?");

        // Now the drops arrive by mail.
        scenario.AdvanceTo(12, 55);

        // The list is empty, and nobody is asked any more.
        player.WaitFor(() => player.Shows("Defeat the boss to earn rewards.") && !player.Shows("Collect now?"));
    }

    /// <summary>In a trial, a boss drops ancient tokens, which the players collect in town.</summary>
    [Fact]
    public void Collected_drops_appear_after_the_next_load_if_the_reply_was_lost()
    {
        scenario.AdvanceTo(12);
        var player = scenario.StartInTown(level: 20);

        // The player can collect what a boss has dropped.
        AddDrops(player, TokensOfBoss);
        player.WaitAndTap("valorRewards");
        player.WaitAndTap("free");

        // The drops are collected, but the reply that would show the new amount is lost.
        player.LoseAnswer(scenario.Faults, KQ_API.kq_load_resource, () => player.Agree("Collect now?"));
        player.Agree("Drops collected.");

        Assert.Equal(TokensOfBoss, player.LoadAgain().AmountOf(ancient_token));
    }

    /// <summary>In a trial, the first boss appears after a minute.</summary>
    [Fact]
    public void A_boss_leaves_after_ten_minutes_without_drops_and_another_one_comes()
    {
        var player = scenario.StartHero(level: 30).StopAutoPlay().EnterStage(Trial);
        for (int boss = 1; boss <= 2; boss++)
        {
            scenario.Advance(boss == 1 ? UntilFirstBoss : UntilNextBoss);
            player.WaitForBoss(BossId);

            // Nobody attacks the boss, so it leaves after ten minutes.
            scenario.Advance(TimeSpan.FromMinutes(10));
            player.WaitFor(() => player.FindLiving(BossId) == null, frames: 2000);
            player.WaitLong(5);
        }

        // Neither of the two bosses has dropped anything.
        Assert.Empty(player.Stage.a_vReinforceMaterialData!.a_DicLog);
    }

    [Fact]
    public void The_menu_and_the_trial_name_the_guild_that_holds_its_territory()
    {
        const string Holder = "Dawnwatch";
        var player = scenario.StartInTown(level: 30);

        // A guild has conquered the first territory, to which this trial belongs.
        scenario.InService(service =>
        {
            long account = Veterans.CreatePlayer(service, "Owner", level: 30, device: "elsewhere").Account;
            Guilds.JoinOrCreate(service, account, Holder);

            // The numbers are the world, the territory, the guild and its points.
            service.Db.Execute($"INSERT INTO war_holder SELECT 1, 1, min(id), 1 FROM guild WHERE world = 1");
        });

        player.OpenTrial().CloseHelp("suppression.html").WaitForText(Holder);
        player.Picture("trial_held");

        player.Enters(Trial, () => player.Tap("trialStart")).WaitForText($"held by {Holder}");
        player.Picture("trial_entrance");
    }

    /// <summary>In a trial, a boss drops ancient tokens, which the players collect in town.</summary>
    [Fact]
    public void A_raid_buff_raises_the_drops_and_they_are_counted_in_every_channel()
    {
        var player = scenario.StartInTown(level: 30, prepare: (hero, _) =>
            Buffs.Start(hero, (int)KQ_BuffID.RealTimeRaid3)
        );

        // The hero has won a raid, whose buff raises the drops of trials by some percent.
        float bonusPercent = player
            .Account.GetCharacterDB()!
            .a_vBuffCMD.GetTotalBuffOptionRate(KQ_BuffOptionType.subjugate_reward, KQ_StageType.count);
        Assert.True(bonusPercent > 0);
        player.StopAutoPlay().EnterStage(Trial);

        // Change the channel.
        player.WaitAndTap("channel");
        player.WaitForText("Channel 2");
        player.TapInRow("Channel 2");
        player.Picture("trial_channels");
        player.Enters(Trial, () => player.Press(Key.Enter)).WaitForText("Channel 2");

        scenario.Advance(UntilFirstBoss);
        player.WaitForBoss(BossId);
        player.Picture("trial_boss", afterSeconds: 2);
        player.KillBoss(BossId);
        int expectedTokens = (int)MathF.Round(TokensOfBoss * (1 + bonusPercent / 100));
        player.WaitFor(() => player.DroppedAmountOf(ancient_token) == expectedTokens);
        player.Picture("trial_drops");

        // The chest shows the drops. A ticket, which bosses drop rarely, is announced in addition.
        DropTicket(player);
        player.WaitAndTap("chest");
        player.Picture("trial_chest", afterSeconds: 2.5f);
        player.Back();

        // The drops are waiting in town.
        player.Back();
        player.WaitAndTap("exit");
        player.SettleInTown().AssertInSync();
        player.WaitAndTap("valorRewards");
        player.WaitFor(() => player.CanTap("free"));
        player.Picture("trial_buff_drops");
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
        player.SettleInTown().AssertInSync();
    }

    [Fact]
    public void A_trial_that_closes_while_the_hero_is_dead_offers_only_the_way_out()
    {
        var player = scenario.StartHero(level: 30).StopAutoPlay().EnterStage(Trial);
        player.Wait(1);
        player.DieInRoom();
        player.WaitFor(() => player.CanTap("revive"));

        // At this time the trial closes, so the hero can no longer revive there.
        scenario.AdvanceTo(10, 55);

        player.WaitFor(() => !player.CanTap("revive") && player.CanTap("exit"), frames: 2000);
        player.Picture("trial_end_fallen", afterSeconds: 1.5f);
        player.Tap("exit");
        player.SettleInTown().AssertInSync();
    }

    [Fact]
    public void A_trial_that_ends_while_the_computer_sleeps_can_be_left()
    {
        var player = scenario.StartHero(level: 30).EnterStage(Trial);
        player.WaitFor(() => player.CanTap("pause"));

        // The trial has ended at 10:55. The message about that arrives while the computer sleeps.
        scenario.AdvanceTo(10, 56);
        player.Client.SetPaused(true);
        scenario.Lockstep.Deliver(seconds: 0);
        player.Client.SetPaused(false);

        // The player wakes up in the closed trial, and can return to town.
        player.WaitAndTap("exit", frames: 3000);

        player.WaitFor(() => KQ_UIBase.a_vCurrentUI is not (null or KQ_PlayUI), Player.FramesToAScene);
    }

    /// <summary>In a trial, monsters come first, and then a boss.</summary>
    [Fact]
    public void A_single_hero_of_the_trials_level_kills_its_boss_in_time()
    {
        var player = scenario.StartHero(level: 16).EnterStage(Trial);

        // First the hero kills monsters. Then the boss appears.
        player.Fight(() => player.HeroInStage.a_iMonsterKILL > 20, seconds: 120);
        scenario.Advance(TimeSpan.FromMinutes(1));

        // Either the boss drops something, or the hero is dead and a window opens.
        var drops = player.Stage.a_vReinforceMaterialData!;
        player.Fight(() => drops.a_iReceiveIndex > 0 || player.Stage.a_vResultUI.Exists(), seconds: 600);

        Assert.False(player.Stage.a_vResultUI.Exists());
    }

    /// <summary>In a trial, all players fight the same boss. The first one appears after a minute.</summary>
    [Fact]
    public void Players_asleep_when_a_boss_appears_and_dies_still_get_mission_progress()
    {
        var ada = EnterWithBossMission("Ada");
        var bo = EnterWithBossMission("Bo");

        // Bo sleeps until Ada has taken half of the boss's health. He hits it once, and sleeps again.
        bo.Client.SetPaused(true);
        scenario.Advance(UntilFirstBoss);
        HitBoss(ada, percent: 50);
        ada.Wait(1);
        bo.Client.SetPaused(false);
        bo.WaitForText("50%", frames: 1200);
        HitBoss(bo, percent: 20);
        bo.Wait(1);
        bo.Client.SetPaused(true);
        ada.Wait(1);

        // Ada kills the boss, and the trial closes before Bo is back.
        ada.KillBoss(BossId);
        ada.WaitInFight(() => CountKilledBosses(ada) == 1, seconds: 80);
        scenario.AdvanceTo(10, 55);
        ada.Wait(3);
        bo.Client.SetPaused(false);

        // Bo can only leave the closed trial. His mission has counted the boss all the same.
        bo.WaitAndTap("exit", frames: 3000);
        bo.SettleInTown();
        Assert.Equal(1, CountKilledBosses(bo));
    }

    /// <summary>One player's computer sleeps, and the game of another has crashed.</summary>
    [Fact]
    public void Players_away_when_a_boss_dies_see_the_same_damage_shares_as_the_others()
    {
        var ada = Enter("Ada");
        var bo = Enter("Bo");
        var cy = Enter("Cy");
        scenario.Advance(UntilFirstBoss);
        HitBoss(ada, percent: 10);
        HitBoss(bo, percent: 20);
        HitBoss(cy, percent: 30);

        // While the others are away, Ada kills the boss. Damage beyond its remaining health does not count.
        bo.Client.SetPaused(true);
        cy = scenario.Restart(cy, afterCrash: true);
        var boss = ada.FindLiving(BossId)!;
        ada.Strike(boss, boss.a_iHP * 2);
        ada.WaitLong(8);
        bo.Client.SetPaused(false);
        cy.ReturnToTown().StopAutoPlay().EnterStage(Trial);

        Player[] players = [ada, bo, cy];
        Array.ForEach(players, player => player.WaitInFight(() => player.Stage.a_vDicCHARs.Count == 3, seconds: 60));
        ada.Wait(1);

        // Ada has done 10 percent at first, and then the rest, which was slightly less than 40 percent.
        Assert.All(players, player => Assert.Equal("Ada 49%, Bo 20%, Cy 30%", DescribeDamageShares(player)));

        // The shares begin again with the next boss.
        scenario.Advance(UntilNextBoss);
        Array.ForEach(players, player => player.WaitForBoss(BossId));
        HitBoss(bo, percent: 10);
        bo.Wait(1);
        Assert.All(players, player => Assert.Equal("Ada 0%, Bo 10%, Cy 0%", DescribeDamageShares(player)));
    }

    /// <summary>In a trial, all players fight the same boss. The first one appears after a minute.</summary>
    [Fact]
    public void A_disconnect_as_a_boss_dies_does_not_cost_the_reward()
    {
        var bo = scenario.StartInTown("Bo", level: 20, slot: 1).EnterStage(Trial);
        scenario.Advance(UntilFirstBoss);
        bo.WaitForBoss(BossId);

        // The room has counted Bo's hit, but the reply is lost, and no other player has seen the hit.
        scenario.Faults.Delay = TimeSpan.FromSeconds(1);
        HitBoss(bo, percent: 60);
        bo.Wait(0.25f);
        scenario.Disconnect(bo);
        scenario.Faults.Delay = TimeSpan.Zero;
        bo.WaitForText("60%");

        // His connection breaks again, just when Ada kills the boss.
        var ada = scenario.StartInTown("Ada", level: 20).EnterStage(Trial);
        ada.WaitForBoss(BossId);
        scenario.Disconnect(bo);
        ada.KillBoss(BossId);

        // Bo still gets his part of what the boss has dropped.
        bo.WaitFor(() => bo.DroppedAmountOf(ancient_token) == TokensOfBoss);
    }

    /// <summary>
    /// The client disappears without notice, and is the only one that the room has asked to spawn the boss.
    /// </summary>
    [Fact]
    public void A_boss_appears_even_if_the_client_that_should_spawn_it_has_crashed()
    {
        var ada = Enter("Ada");
        var bo = Enter("Bo");
        bo.Wait(2);
        scenario.Advance(UntilFirstBoss);

        // Ada's game crashes before it has created the boss. Bo still sees one.
        scenario.Service.RoomServer.Disconnect(ada.Account.a_lSerialNO);
        scenario.Kill(ada);

        bo.WaitForBoss(BossId);
    }

    /// <summary>In a trial, monsters come first, and then a boss.</summary>
    [Fact]
    public void A_boss_appears_even_if_the_only_player_is_asleep_at_that_moment()
    {
        var player = scenario.StartHero(level: 20).EnterStage(SecondTrial);
        player.Wait(2);

        // The first boss appears a minute after the player. At that moment, the computer sleeps.
        player.Client.SetPaused(true);
        player.Wait(1);
        scenario.Advance(UntilFirstBoss);
        player.Client.SetPaused(false);

        // After waking up, the player sees a boss.
        player.WaitInFight(
            () => player.Stage.a_dicUNIT.Values.Any(unit => unit.OrNull()?.a_vSpawnData?.a_eSquad == KQ_Squad.Boss),
            seconds: 60
        );
    }

    /// <summary>Enters the trial with a player whose hero stands still.</summary>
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
        player.Strike(boss, boss.a_iMaxHP * percent / 100 + 1);
        player.Wait(0.5f);
    }

    /// <summary>
    /// Bo takes more than half of the boss's health, and Ada the rest. At half health, a boss switches to its stronger
    /// attacks.
    /// </summary>
    private static void KillBossTogether(Player ada, Player bo)
    {
        var bossSeenByAda = ada.WaitForBoss(BossId);
        var bossSeenByBo = bo.WaitForBoss(BossId);
        bo.Strike(bossSeenByBo, bossSeenByBo.a_iMaxHP * 305 / 1000);
        ada.WaitForText("30%");
        Assert.Equal(0, bossSeenByAda.a_iAI);
        Assert.Equal(0, bossSeenByBo.a_iAI);

        bo.Strike(bossSeenByBo, bossSeenByBo.a_iMaxHP / 4);
        ada.WaitFor(() => bossSeenByAda.a_iAI == 1 && bossSeenByBo.a_iAI == 1);

        ada.KillBoss(BossId);
        ada.WaitFor(() => ada.DroppedAmountOf(ancient_token) == TokensOfBoss);
    }

    private static void CollectDrops(Player player, string button, string question)
    {
        player.WaitAndTap("valorRewards");
        player.WaitFor(() => player.CanTap(button));
        player.Picture($"drops_{button}");
        player.Tap(button);
        player.Agree(question);
        player.Agree("Drops collected.");
        player.Idle().AssertInSync();
    }

    /// <summary>Adds drops to those that the player can collect in town.</summary>
    private void AddDrops(Player player, int tokens)
    {
        long account = player.Account.a_lSerialNO;
        scenario.InService(service =>
            DropStore.Add(service, account, StageRun.FindStageData(Trial)!, ancient_token, tokens)
        );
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
}
