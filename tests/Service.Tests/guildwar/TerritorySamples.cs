using Orvane.Game;

namespace Orvane.Service.Tests;

internal static class TerritorySamples
{
    private const int Stage = StageIds.Territory;

    [Sample(KQ_API.kq_guild_territory_join)]
    public static object StartBattle(Caller caller)
    {
        JoinGuild(caller);
        return new
        {
            iStageID = Stage,
            lTargetNo1 = 0,
            lTargetNo2 = 0,
            lTargetNo3 = 0,
            lTargetNo4 = 0,
            lTargetNo5 = 0,
        };
    }

    [Sample(KQ_API.kq_guild_territory_result)]
    public static object FinishBattle(Caller caller)
    {
        JoinGuild(caller);
        caller.Service.RunInTransaction(() =>
            StageRun.StartWithoutCharging(
                Hero.FindCurrent(caller.Service, caller.Account)!,
                StageRun.FindStageData(Stage)!,
                terms: """{"Stone":7,"StonesAWave":2,"Pieces":[]}"""
            )
        );
        return new { iStageID = Stage, iPoint = 200 };
    }

    [Sample(KQ_API.kq_guild_save_recommandterritory)]
    public static object ChooseTargets(Caller caller)
    {
        JoinGuild(caller);
        return new { btTerri1 = 2, btTerri2 = 3 };
    }

    private static void JoinGuild(Caller caller) =>
        caller.Service.RunInTransaction(() =>
            Guilds.JoinOrCreate(caller.Service, caller.Account, $"Own{caller.Account}")
        );
}
