namespace Orvane.Game;

/// <summary>Hides parts of a scene in some modes, because several modes can use the same scene.</summary>
public class KQ_StageObjCtrl : KQ_SimpleComp
{
    /// <summary>Parts that can be hidden.</summary>
    public SceneObject?[]? m_vObjects;

    /// <summary>True if the parts are hidden in a trial.</summary>
    public bool m_bSubjugate;

    /// <summary>True if the parts are hidden on a battlefield.</summary>
    public bool m_bBattle;

    protected override void OnCreate()
    {
        base.OnCreate();
        var vStage = KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(
            KQ_ChartType.Stage,
            KQ_ResMGR.a_inst.a_iCurrentStageID
        );
        if (StageMode.Get(vStage).HidesSceneParts(this))
            m_vObjects.HideAll();
    }
}
