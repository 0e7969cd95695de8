namespace Orvane.Game;

/// <summary>Loads a scene. Layouts set the scene here, and call the methods from buttons and the "Back" key.</summary>
public class KQ_SceneLoader : KQ_SimpleComp
{
    /// <summary>The scene that is shown while the target scene is being loaded, or an empty text.</summary>
    public string m_strLoadingScene = "";

    public string m_strTargetScene = "";

    /// <summary>For a stage: the file with the tables of its level. Otherwise an empty text.</summary>
    public string m_strChartData = "";

    /// <summary>For a stage: the position of the hero at the beginning.</summary>
    public Vector3 m_vStartPOS;

    /// <summary>For a stage: the rotation of the hero at the beginning, in degrees.</summary>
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

    /// <summary>Makes a stage the target.</summary>
    public void SetTargetStage(KQ_StageData vStage)
    {
        m_strTargetScene = vStage.a_strScenePath ?? "";
        m_strChartData = vStage.a_strChartPath ?? "";
        m_vStartPOS = vStage.a_vStartPOS;
        m_vStartDIR = vStage.a_vStartROT;
    }

    public virtual void SaveAccountAndLoadScene() => CurrentScreen?.SaveAccountAndLoadScene(this);

    public virtual void LoadScene() => SwitchTo(m_strTargetScene);

    /// <summary>Returns to the last main screen, such as the town.</summary>
    public virtual void GoBACK() => ReturnTo(KQ_ResMGR.a_inst.a_strLastScene);

    /// <summary>Returns to the screen from which the player has come.</summary>
    public virtual void GoPREV() => ReturnTo(KQ_ResMGR.a_inst.a_strPrevScene);

    /// <summary>
    /// Called by the "Back" button of the ancient force screen. Closes an open view of this screen, or returns to the
    /// last main screen.
    /// </summary>
    public virtual void GoAncientBACK()
    {
        if (CurrentScreen is KQ_AncientForceUI { a_bShowsInnerView: true } vScreen)
            vScreen.CheckBackButton();
        else
            GoBACK();
    }

    /// <summary>
    /// Returns to an earlier scene. After the start of the game there is none yet. Then it opens the town, or the first
    /// stage for a player who has not finished it.
    /// </summary>
    private void ReturnTo(string? strScene)
    {
        bool isStartUp = strScene is KQ_ResMGR.StartScene or KQ_ResMGR.PatchScene or KQ_ResMGR.LoginScene;
        if (!string.IsNullOrEmpty(strScene) && !isStartUp)
        {
            SwitchTo(strScene, bReturns: true);
        }
        else if (!KQ_TutorialMGR.a_inst.NeedToPlayINTRO())
        {
            SwitchTo(KQ_Constant.m_strSceneTown);
        }
        else
        {
            // A stage takes longer to load than the town, so a picture is shown meanwhile.
            m_strLoadingScene = KQ_ResMGR.LoadingScene;
            KQ_StageCtrl.ForIntro(Owner, this).LoadScene();
        }
    }

    private void SwitchTo(string? strScene, bool bReturns = false) =>
        KQ_ResMGR.a_inst.LoadScene(strScene, m_strLoadingScene, m_strChartData, m_vStartPOS, m_vStartDIR, bReturns);
}
