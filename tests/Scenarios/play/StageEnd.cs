using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Brings two players to the same moment of the same stage. One leaves the stage normally, and the other must keep the
/// same rewards.
/// </summary>
public abstract class StageEnd : IDisposable
{
    protected const int Adventure = 10200;
    protected const int Daily = StageIds.DailyDungeon;
    protected const int Tower = StageIds.TowerFloor;
    protected const int Raid = StageIds.Raid;
    protected const int Trial = StageIds.Trial;
    protected const int Battlefield = StageIds.Battlefield;
    protected const int LiveRaid = KQ_Constant.m_iREALTIMERAIDSTAGE;
    private const int RaidBoss = 10101;

    protected readonly Scenario scenario = new(setup: new ServiceSetup { Residents = true, Timetable = true });

    public enum Moment
    {
        Fight,
        Pause,
        Fall,
        LastBlow,
        Window,
        Defeat,
    }

    public void Dispose()
    {
        scenario.Dispose();
        GC.SuppressFinalize(this);
    }

    protected void LeaveByTheDoor(Player player, Moment moment)
    {
        Reach(player, moment);
        if (moment == Moment.Fight)
            Pause(player);
        player.WaitFor(() => player.Stage.a_vResultUI.Exists());
        player.LeaveStage();
    }

    protected static void Pause(Player player)
    {
        player.WaitAndTap("pause");
        player.WaitFor(() => player.CanTap("resume"));
    }

    protected static void Earn(Player player)
    {
        if (player.Stage.a_eStageType == KQ_StageType.realtimeraid)
        {
            // In a live raid, only damage that the room has counted earns rewards.
            player.WaitFor(() => player.Stage.FindUnit<KQ_UnitBase>(RaidBoss).Exists(), 1200, Player.FightFrame);
            player.Strike(player.Stage.FindUnit<KQ_UnitBase>(RaidBoss)!, 20_000);
            player.Wait(0.3f);
            return;
        }

        var hero = player.Account.GetCharacterDB()!;
        hero.AddGold(30);
        hero.AddEXP(20, 0);
    }

    protected Player Enter(string nickname, int stage)
    {
        var player =
            stage == LiveRaid ? scenario.StartInTown(nickname, 50) : scenario.StartHero(level: 50, nickname: nickname);
        player.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.none;
        if (stage is Daily or Tower or Raid)
        {
            // Use the same random seed, so that both players are offered the same reward.
            int card = scenario.InService(service =>
            {
                LocalRandom.Seed(1);
                int difficulty = StageRun.FindStageData(Raid)!.a_iMission;
                return Catalogue
                    .Rows(service)
                    .First(row => row.Tab == KQ_ShopTabType.raid && row.Difficulty == difficulty)
                    .Draw;
            });
            var door = player.Ask(() => new SceneObject("door"));
            var gate = door.Add(new KQ_StageCtrl { a_vLoader = door.Add<KQ_SceneLoader>(), a_iStageID = stage });
            player.Run(
                player.Account.DoAPI_PVE_STAGE_START(
                    stage,
                    KQ_ShopGoodsType.item,
                    stage == Raid ? card : 1,
                    false,
                    null
                )
            );
            player.Enters(stage, gate.LoadScene);
        }
        else if (stage == LiveRaid)
        {
            player.GatherForRaid().Tap("startRaid");
            player.Enters(stage, () => player.Agree("alone"));
        }
        else
        {
            player.EnterStage(stage);
        }

        player.WaitFor(() => player.CanTap("pause"));
        return player;
    }

    protected Player Reach(Player player, Moment moment)
    {
        Earn(player);
        switch (moment)
        {
            case Moment.Pause:
                Pause(player);
                break;
            case Moment.Fall when player.Stage.a_bUseNET:
                player.Strike(player.Stage.a_vMainChar!);
                player.WaitFor(() => player.CanTap("leave"));
                break;
            case Moment.Fall or Moment.Defeat:
                player.Stage.a_vMainChar!.SetHP(0);
                player.WaitFor(() => player.CanTap("giveUp"));
                if (moment == Moment.Defeat)
                    player.Tap("giveUp");
                break;
            case Moment.LastBlow or Moment.Window:
                player.Stage.Start(player.Stage.ExitMission(null, null));
                player.Step(3);
                if (moment == Moment.Window)
                    player.WaitFor(() => player.Stage.a_vResultUI.Exists());
                else
                    Assert.False(player.Stage.a_vResultUI.Exists());
                break;
        }

        return player;
    }

    /// <summary>Describes the account's resources, hero and stage records.</summary>
    protected string Kept(long account) =>
        scenario.InService(service =>
            string.Join(
                '\n',
                service
                    .Db.QueryColumn<string>(
                        $"SELECT type || ': ' || amount FROM resource WHERE account = {account} ORDER BY type"
                    )
                    .Concat(
                        service.Db.QueryColumn<string>(
                            $"""
                            SELECT exp || ' exp, ' || (SELECT count(*) FROM item WHERE character = serial) || ' items'
                            FROM character WHERE account = {account}
                            """
                        )
                    )
                    .Concat(
                        service.Db.QueryColumn<string>(
                            $"""
                            SELECT stage_id || ' won ' || (perfect + good + not_bad) || ', lost ' || failed
                            FROM stage_record JOIN character ON serial = character WHERE account = {account} ORDER BY stage_id
                            """
                        )
                    )
            )
        );
}
