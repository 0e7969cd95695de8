namespace Orvane.Game;

public partial class KQ_GlobalChartMGR
{
    protected virtual void ArrangeStageItem()
    {
        foreach (var vStage in GetRows<KQ_StageData>(KQ_ChartType.Stage))
            vStage.ArrangeData();
    }

    /// <summary>Gives each stage the places of its bots.</summary>
    protected virtual void ArrangeStageBot()
    {
        // If the table could not be read again, its old rows are still there. Don't add them twice.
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
