namespace Orvane.Game;

/// <summary>Takes parts of a stage's scene away when it is played as a field.</summary>
public class KQ_StageObjCtrl : KQ_SimpleComp
{
    public SceneObject?[]? m_vObjects;

    /// <summary>They go in a trial of valour.</summary>
    public bool m_bSubjugate;

    /// <summary>They go on a battlefield.</summary>
    public bool m_bBattle;

    protected override void OnCreate()
    {
        base.OnCreate();
        var vStage = KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(
            KQ_ChartType.Stage,
            KQ_ResMGR.a_inst.a_iCurrentStageID
        );
        if (StageMode.Get(vStage).HidesSceneParts(this))
            m_vObjects.ShowOnly(-1);
    }
}
