namespace Orvane.Game;

public partial class KQ_AccountCtrl
{
    public virtual bool LoadSTAGEs(JsonNode? vDATA)
    {
        if (vDATA == null)
            return false;

        foreach (var vCharacter in Characters)
            vCharacter.a_dicSTAGEs.Clear();

        foreach (var vRow in vDATA)
        {
            var iID = KQ_JSONCtrl.GetINT(vRow, m_strStageIDKEY);
            var vData = KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, iID);
            if (FindOwner(vRow) is not { } vCharacter || KQ_StageDB.CreateStageDB<KQ_StageDB>(vData) is not { } vRecord)
            {
                Log.Warning(
                    $"The record of stage {iID} is passed over: the stage is unknown, or its slot holds no character."
                );
                continue;
            }

            vCharacter.a_dicSTAGEs[iID] = vRecord;
            vRecord.FromJSON(vRow);
        }

        foreach (var vCharacter in Characters)
            KQ_AccountMGR.a_inst.CalcClearStage(vCharacter);

        return true;
    }
}
