namespace Orvane.Game;

/// <summary>
/// Keeps its object out of a newcomer's town until the account has a hero who may enter the stage that it leads to, or that
/// comes with it.
/// </summary>
public sealed class OpensWithStage : KQ_SimpleComp
{
    [Needed] public int m_iStageID;

    protected override void OnCreate()
    {
        base.OnCreate();
        var vStage = KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, m_iStageID);
        if (vStage?.a_vRequired is { } vRequired)
            Owner.SetActive(Enumerable.Range(0, 3).Any(iSlot => Account.GetCharDB((byte)iSlot)?.HasCleared(vRequired) == true));
    }
}
