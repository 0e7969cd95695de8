namespace Orvane.Game;

public partial class KQ_AccountCtrl
{
    /// <summary>
    /// Reads the records of all stages for all heroes of the account. Returns false if the reply contains none.
    /// </summary>
    public virtual bool LoadSTAGEs(JsonNode? vDATA)
    {
        if (vDATA == null)
            return false;

        foreach (var vHero in Heroes)
            vHero.a_dicSTAGEs.Clear();

        foreach (var vRow in vDATA)
        {
            var iID = KQ_JSONCtrl.GetINT(vRow, m_strStageIDKEY);
            var vStage = KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, iID);
            if (FindOwner(vRow) is not { } vHero || KQ_StageDB.CreateStageDB<KQ_StageDB>(vStage) is not { } vRecord)
            {
                Log.Warning(
                    $"The record of stage {iID} is passed over: the stage is unknown, or its slot holds no character."
                );
                continue;
            }

            vHero.a_dicSTAGEs[iID] = vRecord;
            vRecord.FromJSON(vRow);
        }

        foreach (var vHero in Heroes)
            KQ_AccountMGR.a_inst.CalcClearStage(vHero);

        return true;
    }
}
