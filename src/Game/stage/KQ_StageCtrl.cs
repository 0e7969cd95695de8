namespace Orvane.Game;

/// <summary>Leads into one stage.</summary>
public partial class KQ_StageCtrl : KQ_SimpleComp
{
    /// <summary>The loader that the stage's row is written into.</summary>
    public KQ_SceneLoader? a_vLoader { get; set; }

    /// <summary>The id of the stage's row.</summary>
    public int a_iStageID { get; set; }

    /// <summary>The launcher on or below an object, or a new one, set to the intro stage.</summary>
    public static KQ_StageCtrl ForIntro(SceneObject vOBJ, KQ_SceneLoader vLoader)
    {
        var vCtrl = vOBJ.Find<KQ_StageCtrl>().OrNull() ?? vOBJ.Add<KQ_StageCtrl>();
        vCtrl.a_vLoader = vLoader;
        vCtrl.a_iStageID = KQ_TutorialMGR.IntroStageID;
        return vCtrl;
    }

    public virtual bool ResetLoader()
    {
        if (
            !a_vLoader.Exists()
            || KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, a_iStageID) is not { } vStage
        )
        {
            return false;
        }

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
