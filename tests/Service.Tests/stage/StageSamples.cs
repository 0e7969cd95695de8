using Orvane.Game;
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

internal static class StageSamples
{
    private const int Stage = 10400;

    // Reviving is free in the first eight stages.
    private const int StageWithRevivalPrice = 10900;

    [Sample(kq_stage_start)]
    public static object Start(Caller caller) =>
        new
        {
            iStageID = Stage,
            btGoldBoost = 1,
            iAPCost = KQ_StageConsumables.m_iPrice,
        };

    [Sample(kq_stage_result_item)]
    public static object ReportDrop(Caller caller)
    {
        caller.Send(kq_stage_start, Start(caller));
        int item = caller.ChangeAccount(
            (hero, _) =>
                StageRun
                    .FindStageData(Stage)!
                    .a_vDropGroup!.a_vItemExtData!.First(entry =>
                        hero.Record.CheckClassCode(entry.a_vItemData!.a_iClassCode)
                    )
                    .a_iItemID
        );
        var row = Enumerable.Range(3, 12).ToDictionary(column => $"v{column}", _ => "0");
        row["v3"] = $"{caller.Account}";
        row["v5"] = $"{Stage}";
        row["v7"] = $"{item}";
        return new { DATA = Caller.Rows([row]) };
    }

    [Sample(kq_stage_result)]
    public static object Finish(Caller caller)
    {
        caller.Send(kq_stage_result_item, ReportDrop(caller));
        return new
        {
            iStageID = Stage,
            btSuccess = 1,
            iSecond = 30,
            lGold = 900,
            lEXP = 700,
            iRepeatCount = 1,
            iUsePotionCount = 1,
        };
    }

    [Sample(kq_character_revival)]
    public static object Revive(Caller caller) => new { iStageID = StageWithRevivalPrice };

    [Sample(kq_get_additional_rewards)]
    public static object ClaimExtraReward(Caller caller)
    {
        caller.ChangeAccount(
            (hero, _) => hero.Record.GetStageDB(Stage)!.a_eExtraRewardSTATE = KQ_ExtraRewardSTATE.waiting
        );
        return new { iStageID = Stage };
    }

    [Sample(kq_save_buffs)]
    public static object StartAncientSoulBuff(Caller caller) => new { iBuffID = KQ_BuffID.AncientSoul };
}
