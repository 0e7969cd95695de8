namespace Orvane.Game;

/// <summary>Keeps a button out of a newcomer's town until the account has a hero who may enter the stage that it leads to.</summary>
public sealed class OpensWithStage : KQ_SimpleComp, ILiveView
{
    [Needed] public SceneObject m_vButton = null!;
    [Needed] public int m_iStageID;

    public static bool IsOpen(int iStageID) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, iStageID)?.a_vRequired is not { } vRequired
        || IsCleared(vRequired);

    public void Watch(ref Reading reading) => reading.Add(IsOpen(m_iStageID));

    public void Redraw() => m_vButton.SetActive(IsOpen(m_iStageID));

    protected override void OnCreate()
    {
        base.OnCreate();
        Redraw();
    }

    // PERF: asked in every frame, and a query with a lambda would allocate.
    private static bool IsCleared(KQ_StageData vStage)
    {
        for (byte btSlot = 0; Account.IsValidSLOT(btSlot); btSlot++)
        {
            if (Account.GetCharDB(btSlot)?.HasCleared(vStage) == true)
                return true;
        }

        return false;
    }
}
