namespace Orvane.Game;

/// <summary>Loads a stage. Also the node of a stage on the world map.</summary>
public partial class KQ_StageCtrl : KQ_SimpleComp
{
    /// <summary>Loader that opens the scene of the stage.</summary>
    public KQ_SceneLoader? a_vLoader { get; set; }

    /// <summary>Id of the stage in the stage table.</summary>
    public int a_iStageID { get; set; }

    /// <summary>
    /// Prepares the first stage of the game. Uses the component on an object or below it, or adds a new one.
    /// </summary>
    public static KQ_StageCtrl ForIntro(SceneObject vOBJ, KQ_SceneLoader vLoader)
    {
        var vCtrl = vOBJ.Find<KQ_StageCtrl>().OrNull() ?? vOBJ.Add<KQ_StageCtrl>();
        vCtrl.a_vLoader = vLoader;
        vCtrl.a_iStageID = KQ_TutorialMGR.IntroStageID;
        return vCtrl;
    }

    /// <summary>
    /// Lets the loader lead to the stage, and makes it the current one. Returns false if there is no loader or no such
    /// stage.
    /// </summary>
    public virtual bool ResetLoader()
    {
        var vStage = KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, a_iStageID);
        if (!a_vLoader.Exists() || vStage == null)
            return false;

        a_vLoader.SetTargetStage(vStage);
        KQ_ResMGR.a_inst.a_iCurrentStageID = a_iStageID;
        return true;
    }

    public void LoadStage(int iStageID)
    {
        a_iStageID = iStageID;
        LoadScene();
    }

    public virtual void LoadScene()
    {
        if (ResetLoader())
            a_vLoader!.LoadScene();
    }
}
