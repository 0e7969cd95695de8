namespace Orvane.Game;

public partial class KQ_GlobalChartMGR
{
    protected virtual void ArrangeStageItem()
    {
        foreach (var vStage in GetRows<KQ_StageData>(KQ_ChartType.Stage))
            vStage.ArrangeData();
    }

    protected virtual void ArrangeStageBot()
    {
        // After a file that could not be read, the rows are still those of the load before.
        foreach (var vStage in GetRows<KQ_StageData>(KQ_ChartType.Stage))
            vStage.a_vStageBotData?.Clear();

        foreach (var vBot in GetRows<KQ_StageBotData>(KQ_ChartType.BotData))
            GetData<KQ_StageData>(KQ_ChartType.Stage, vBot.a_iStageID)?.EntryBotData(vBot);
    }

    protected virtual void ArrangeStageBattleField()
    {
        foreach (var vField in GetRows<KQ_BattleFieldData>(KQ_ChartType.BattleFieldData))
            GetData<KQ_StageData>(KQ_ChartType.Stage, vField.a_iStageID)?.EntryBattleFieldData(vField);
    }
}
