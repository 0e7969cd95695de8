using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests that two guild members who fight together in modes for several players get exactly the rewards that the game
/// shows.
/// </summary>
public sealed class GroupModeRewardScenarios : IDisposable
{
    /// <summary>The boss of the trial and of the battlefield.</summary>
    private const int FieldBoss = 10301;

    private static readonly int[] RaidBosses = [10101, 10201, 10301, 10401];

    private readonly Scenario scenario = new(setup: new ServiceSetup { Timetable = true });
    private readonly Player ada;
    private readonly Player bo;

    public GroupModeRewardScenarios()
    {
        scenario.AdvanceClockTo(18, 1);
        ada = StartGuildMember("Ada", slot: 0);
        bo = StartGuildMember("Bo", slot: 1);
    }

    public void Dispose() => scenario.Dispose();

    /// <summary>In a live raid, players kill four bosses together. Here, two members of a guild do that.</summary>
    [Fact]
    public void A_live_raid_pays_both_players_the_gold_that_its_result_shows()
    {
        // Ada invites Bo, and starts the raid.
        ada.EnterRaidHall(inviteOnly: true).Tap("invitePlayers");
        ada.WaitAndTap("guild");
        ada.WaitForText("Bo");
        ada.TapInRow("Bo", "invite");
        ada.WaitForText("Invited");
        ada.PressEscape();
        bo.ConfirmMessageBox("invites you to a Live Raid");
        ada.WaitAndTap("startRaid");
        ada.ConfirmMessageBox("with 2 players");
        ada.WaitFor(() => ada.IsInLiveRaid(playerCount: 2), Player.FramesToAScene);
        bo.WaitFor(() => bo.IsInLiveRaid(playerCount: 2), Player.FramesToAScene);
        ada.StopAutoPlay();
        bo.StopAutoPlay();
        long oldGoldOfAda = CountGoldInService(ada);
        long oldGoldOfBo = CountGoldInService(bo);

        // Ada kills all bosses. The result window of each player names the gold that the service has paid.
        Array.ForEach(RaidBosses, ada.KillBoss);

        AssertGoldMatchesResult(ada, oldGoldOfAda);
        AssertGoldMatchesResult(bo, oldGoldOfBo);
    }

    /// <summary>A boss drops ancient tokens in a trial. The players have to collect them in town.</summary>
    [Fact]
    public void Trial_drops_are_paid_even_to_a_player_who_was_kicked_from_the_guild_during_the_trial()
    {
        EnterTogether(StageIds.Trial);

        // Ada, who owns the guild, kicks Bo.
        ada.RemoveFromGuild(bo);
        bo.WaitFor(() => bo.ChatContains("Bo was kicked from the guild."));
        bo.Picture("expelled");

        // Both hit the boss, so it drops tokens for both, with or without a guild. Ada takes a quarter of its health,
        // and Bo kills it.
        HitFieldBoss(ada, share: 0.25f);
        HitFieldBoss(bo, share: 1);
        int dropsForAda = WaitForDrops(ada, ancient_token);
        int dropsForBo = WaitForDrops(bo, ancient_token);

        ReturnToTown(ada);
        CollectDrops(ada, "valorRewards", ancient_token, dropsForAda);

        ReturnToTown(bo);
        CollectDrops(bo, "valorRewards", ancient_token, dropsForBo);
    }

    /// <summary>A boss drops fame on the battlefield. The players have to collect it in town.</summary>
    [Fact]
    public void Battlefield_drops_are_paid_to_both_players_in_town()
    {
        // The battlefield opens at 19:05.
        scenario.AdvanceClockTo(19, 6);
        EnterTogether(StageIds.NormalBattlefield);

        // Team 0 wins by healing the boss, and the other team by killing it. Ada and Bo are in the same team, which can
        // be either. Healing counts as negative damage.
        bool isHealingTeam = ada.HeroInStage.m_btTEAM == 0;
        float wholeHealth = isHealingTeam ? -1 : 1;
        HitFieldBoss(ada, share: wholeHealth / 4);
        HitFieldBoss(bo, share: wholeHealth);
        int dropsForAda = WaitForDrops(ada, fame);
        int dropsForBo = WaitForDrops(bo, fame);

        ReturnToTown(ada);
        CollectDrops(ada, "battlefieldRewards", fame, dropsForAda);
        ReturnToTown(bo);
        CollectDrops(bo, "battlefieldRewards", fame, dropsForBo);
    }

    private Player StartGuildMember(string name, byte slot) =>
        scenario.StartInTown(name, level: 50, slot, (hero, _) => hero.JoinGuild("Dawn"));

    private long CountGoldInService(Player player)
    {
        long account = player.Account.a_lSerialNO;
        return scenario.InService(service => new Ledger(service, account, "").AmountOf(gold));
    }

    private void AssertGoldMatchesResult(Player player, long oldGold)
    {
        player.WaitInFight(() => player.SeesVictory, seconds: 80);
        player.Wait(4);
        player.Picture("raid_won");
        Assert.Equal(player.TextOf("gold"), $"{CountGoldInService(player) - oldGold:N0}");
        player.LeaveStage().GoTo(KQ_Constant.m_strSceneTown).ArriveInTown().AssertSameDataAsService();
    }

    /// <summary>Ada enters the stage, and Bo accepts her invitation. Then they wait until the boss is due.</summary>
    private void EnterTogether(int stage)
    {
        ada.EnterStage(stage).StopAutoPlay();
        ada.InviteToFight(bo);
        bo.ConfirmMessageBox("invites you");
        bo.WaitFor(
            () => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true, a_vDicCHARs.Count: 2 },
            Player.FramesToAScene
        );
        bo.StopAutoPlay();
        Assert.Equal(ada.HeroInStage.m_btTEAM, bo.HeroInStage.m_btTEAM);
        scenario.AdvanceClock(TimeSpan.FromSeconds(61));
    }

    /// <summary>Takes a share of the boss's full health, from 0 to 1. A negative share heals the boss.</summary>
    private static void HitFieldBoss(Player player, float share)
    {
        var boss = player.WaitForBoss(FieldBoss);
        player.ReportHit(boss, (int)(share * boss.a_iMaxHP));
        player.Wait(0.5f);
    }

    /// <summary>Waits until the stage shows what the boss has dropped for the player, and returns the amount.</summary>
    private static int WaitForDrops(Player player, KQ_ResourceType type)
    {
        player.WaitInFight(() => player.DroppedAmountOf(type) > 0, seconds: 80);
        return player.DroppedAmountOf(type);
    }

    private static void ReturnToTown(Player player)
    {
        player.PressEscape();
        player.WaitAndTap("exit");
    }

    private static void CollectDrops(Player player, string townButton, KQ_ResourceType type, int expectedAmount)
    {
        long oldAmount = player.ArriveInTown().AmountOf(type);
        player.WaitAndTap(townButton);
        player.WaitAndTap("free");
        player.ConfirmMessageBox("Collect now?");
        player.ConfirmMessageBox("Drops collected.");
        player.WaitFor(() => player.AmountOf(type) == oldAmount + expectedAmount);
        player.PressEscape();
        player.ArriveInTown().AssertSameDataAsService();
    }
}
