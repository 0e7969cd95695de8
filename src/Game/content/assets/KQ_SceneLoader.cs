namespace Orvane.Game;

/// <summary>Holds the values of one scene switch and offers it to buttons and the back key.</summary>
public class KQ_SceneLoader : KQ_SimpleComp
{
    /// <summary>The scene shown while the target loads; empty for none.</summary>
    public string m_strLoadingScene = "";

    public string m_strTargetScene = "";

    /// <summary>The file of a stage's level tables; empty for every other scene.</summary>
    public string m_strChartData = "";

    /// <summary>Where the hero stands when the stage begins.</summary>
    public Vector3 m_vStartPOS;

    /// <summary>Where the hero looks when the stage begins.</summary>
    public Vector3 m_vStartDIR;

    public string a_strLoadingScene
    {
        get => m_strLoadingScene;
        set => m_strLoadingScene = value;
    }

    public string a_strTargetScene
    {
        get => m_strTargetScene;
        set => m_strTargetScene = value;
    }

    public string a_strChartData
    {
        get => m_strChartData;
        set => m_strChartData = value;
    }

    public Vector3 a_vStartPOS
    {
        get => m_vStartPOS;
        set => m_vStartPOS = value;
    }

    public Vector3 a_vStartDIR
    {
        get => m_vStartDIR;
        set => m_vStartDIR = value;
    }

    /// <summary>Takes scene, level tables and start pose from a stage's row.</summary>
    public void SetTargetStage(KQ_StageData vStage) =>
        (m_strTargetScene, m_strChartData, m_vStartPOS, m_vStartDIR) = (
            vStage.a_strScenePath ?? "",
            vStage.a_strChartPath ?? "",
            vStage.a_vStartPOS,
            vStage.a_vStartROT
        );

    public virtual void SaveAccountAndLoadScene() => CurrentScreen?.SaveAccountAndLoadScene(this);

    public virtual void LoadScene() => SwitchTo(m_strTargetScene);

    public virtual void GoBACK() => ReturnTo(KQ_ResMGR.a_inst.a_strLastScene);

    public virtual void GoPREV() => ReturnTo(KQ_ResMGR.a_inst.a_strPrevScene);

    /// <summary>Back on the ancient force screen, which first closes an inner view of its own.</summary>
    public virtual void GoAncientBACK()
    {
        if (CurrentScreen is KQ_AncientForceUI { a_bShowsInnerView: true } vScreen)
            vScreen.CheckBackButton();
        else
            GoBACK();
    }

    // Whoever comes from the very first stage has no place to go back to.
    private void ReturnTo(string? strScene)
    {
        if (strScene is { Length: > 0 } and not (KQ_ResMGR.StartScene or KQ_ResMGR.PatchScene or KQ_ResMGR.LoginScene))
        {
            SwitchTo(strScene, bReturns: true);
        }
        else if (!KQ_TutorialMGR.a_inst.NeedToPlayINTRO())
        {
            SwitchTo(KQ_Constant.m_strSceneTown);
        }
        else
        {
            m_strLoadingScene = KQ_ResMGR.LoadingScene;
            KQ_StageCtrl.ForIntro(Owner, this).LoadScene();
        }
    }

    private void SwitchTo(string? strScene, bool bReturns = false) =>
        KQ_ResMGR.a_inst.LoadScene(strScene, m_strLoadingScene, m_strChartData, m_vStartPOS, m_vStartDIR, bReturns);
}
