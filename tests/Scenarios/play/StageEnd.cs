using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Base class of tests that interrupt a player at a certain moment of a stage. Another player earns the same, but
/// leaves the stage normally. In the end, both must have the same.
/// </summary>
public abstract class StageEnd : IDisposable
{
    protected const int Adventure = StageIds.Adventure;
    protected const int Daily = StageIds.DailyDungeon;
    protected const int Tower = StageIds.TowerFloor;
    protected const int Raid = StageIds.Raid;
    protected const int Trial = StageIds.Trial;
    protected const int Battlefield = StageIds.Battlefield;
    protected const int LiveRaid = KQ_Constant.m_iREALTIMERAIDSTAGE;

    protected const int EarnedGold = 30;
    protected const int EarnedExperience = 20;

    protected readonly Scenario scenario = new(setup: new ServiceSetup { Residents = true, Timetable = true });

    public enum Moment
    {
        /// <summary>The player is fighting.</summary>
        Fight,

        /// <summary>The pause window is open.</summary>
        Pause,

        /// <summary>The hero is dead. The player can still revive the hero or give up.</summary>
        Death,

        /// <summary>The hero is dead, and the player has given up.</summary>
        GivenUp,

        /// <summary>The last enemy has died, but the result window is not open yet.</summary>
        Victory,

        /// <summary>The result window after a victory is open.</summary>
        ResultWindow,
    }

    public void Dispose()
    {
        scenario.Dispose();
        GC.SuppressFinalize(this);
    }

    /// <summary>
    /// Two players earn the same in a stage. Ada leaves it normally, and Bo is interrupted. Fails if they don't have
    /// the same afterwards.
    /// </summary>
    protected void AssertInterruptedPlayerKeepsRewards(int stage, Moment moment, Action<Player> interrupt)
    {
        var ada = Enter("Ada", stage);
        var bo = Enter("Bo", stage);
        string beforeTheFight = DescribeAccount("Bo");
        PlayAndLeave(ada, moment);

        PlayUntil(moment, bo);
        interrupt(bo);

        Assert.Equal(DescribeAccount("Ada"), DescribeAccount("Bo"));
        Assert.NotEqual(beforeTheFight, DescribeAccount("Bo"));
    }

    /// <summary>Starts a player with a hero of level 50, who stands still in the stage.</summary>
    protected Player Enter(string nickname, int stage)
    {
        if (stage == LiveRaid)
            return EnterLiveRaid(nickname);

        // The battlefield is open only at certain hours.
        if (stage == Battlefield && scenario.Service.Now.Hour != 11)
            scenario.AdvanceClockTo(11, 10);

        var player = scenario.StartHero(level: 50, nickname: nickname).StopAutoPlay();
        if (stage is Daily or Tower or Raid)
        {
            PayForDungeon(player, stage);
            player.EnterStageForFree(stage);
        }
        else
        {
            player.EnterStage(stage);
        }

        return player.WaitForFight();
    }

    /// <summary>Earns some gold and experience, and goes on until the given moment.</summary>
    protected static Player PlayUntil(Moment moment, Player player)
    {
        Earn(player);
        switch (moment)
        {
            case Moment.Pause:
                player.PauseStage();
                break;
            case Moment.Death when player.Stage.a_bUseNET:
                player.ReportKill(player.HeroInStage);
                player.WaitFor(() => player.CanTap("leave"));
                break;
            case Moment.Death:
                player.Die();
                player.WaitFor(() => player.CanTap("giveUp"));
                break;
            case Moment.GivenUp:
                player.Die();
                player.WaitAndTap("giveUp");
                break;
            case Moment.Victory:
                player.WinStage();
                player.Step(3);
                Assert.False(player.HasResultWindow);
                break;
            case Moment.ResultWindow:
                player.WinStage();
                player.WaitFor(() => player.HasResultWindow);
                break;
        }

        return player;
    }

    protected static void PlayAndLeave(Player player, Moment moment)
    {
        PlayUntil(moment, player);
        if (moment == Moment.Fight)
            player.PauseStage();
        player.WaitFor(() => player.HasResultWindow);
        player.LeaveStage();
    }

    /// <summary>
    /// Gives the hero <see cref="EarnedGold"/> and <see cref="EarnedExperience"/>. In a live raid, the hero hits the
    /// boss instead, because only damage that the room has counted earns something there.
    /// </summary>
    protected static void Earn(Player player)
    {
        if (player.Stage.a_eStageType == KQ_StageType.realtimeraid)
        {
            const int FirstBoss = 10101;
            player.WaitFor(
                () => player.Stage.FindUnit<KQ_UnitBase>(FirstBoss).Exists(),
                frames: 1200,
                Player.FightFrameSeconds
            );
            player.ReportHit(player.Stage.FindUnit<KQ_UnitBase>(FirstBoss)!, damage: 20_000);
            player.Wait(0.3f);
            return;
        }

        player.HeroRecord.AddGold(EarnedGold);
        player.HeroRecord.AddEXP(EarnedExperience, 0);
    }

    /// <summary>
    /// Describes what the service has saved: resources, experience, items, and the result of each stage.
    /// </summary>
    protected string DescribeAccount(string nickname) =>
        scenario.InService(service =>
        {
            long account = Account.FindByNickname(service.Db, nickname)!.Serial;
            var resources = service.Db.QueryColumn<string>(
                $"SELECT type || ': ' || amount FROM resource WHERE account = {account} ORDER BY type"
            );
            var heroes = service.Db.QueryColumn<string>(
                $"""
                SELECT exp || ' exp, ' || (SELECT count(*) FROM item WHERE character = serial) || ' items'
                FROM character WHERE account = {account}
                """
            );
            var stages = service.Db.QueryColumn<string>(
                $"""
                SELECT stage_id || ' won ' || (perfect + good + not_bad) || ', lost ' || failed
                FROM stage_record JOIN character ON serial = character WHERE account = {account} ORDER BY stage_id
                """
            );
            return string.Join('\n', [.. resources, .. heroes, .. stages]);
        });

    private Player EnterLiveRaid(string nickname)
    {
        var player = scenario.StartInTown(nickname, 50).StopAutoPlay();
        player.EnterRaidHall().Tap("startRaid");
        return player.EnterStageBy(LiveRaid, () => player.ConfirmMessageBox("alone")).WaitForFight();
    }

    private void PayForDungeon(Player player, int stage)
    {
        // Use the same random seed for all players, so that they are offered the same reward.
        int raidReward = scenario.InService(service =>
        {
            LocalRandom.Seed(1);
            int difficulty = StageRun.FindStageData(Raid)!.a_iMission;
            return Catalogue
                .Rows(service)
                .First(row => row.Tab == KQ_ShopTabType.raid && row.Difficulty == difficulty)
                .Draw;
        });
        player.Run(
            player.Account.DoAPI_PVE_STAGE_START(
                stage,
                KQ_ShopGoodsType.item,
                stage == Raid ? raidReward : 1,
                bTutorial: false,
                onFinish: null
            )
        );
    }
}
