namespace Orvane.Game;

// The input switch, the back key and the popups that make the player wait.
public partial class KQ_UIBase
{
    /// <summary>While it is switched off, no widget gets a touch or a key.</summary>
    public UiCamera? m_vUICamera;

    /// <summary>The loader that the back key runs.</summary>
    public KQ_SceneLoader? m_vBackLoader;

    protected SceneObject? m_vNetworkWaitUI;

    private int m_iInputLocks;
    private int m_iLockedRoutines;

    public UiCamera? a_vUICamera => m_vUICamera;

    /// <summary>The movement tutorial is running.</summary>
    [NotContent]
    public bool a_isMoveTutorial { get; set; }

    /// <summary>Whether keys may steer the character.</summary>
    public virtual bool EnableKeyINPUT() =>
        !a_isMoveTutorial
        && m_vUICamera.OrNull() is { Enabled: true }
        && m_dicPauseCtrl.Count == 0
        && !KQ_TutorialMGR.a_inst.m_vTutorialCTRL.Exists();

    /// <summary>The player has done something whose outcome he awaits, such as a start.</summary>
    internal bool IsInputLocked => m_iLockedRoutines > 0;

    public virtual void EnableINPUT(bool bEnable)
    {
        m_iInputLocks += bEnable ? 0 : 1;
        m_vUICamera.OrNull()?.Enabled = bEnable;
    }

    /// <summary>
    /// Runs the routine with input off, and gives input back however it ends. Whoever switches input off again
    /// meanwhile, as a completion does that starts an effect, takes that duty over.
    /// </summary>
    public Coroutine StartWithInputLocked(IEnumerator vRoutine)
    {
        return Start(Locked());

        IEnumerator Locked()
        {
            EnableINPUT(false);
            m_iLockedRoutines++;
            var vRunning = Start(vRoutine);
            var iLocks = m_iInputLocks;
            yield return vRunning;
            m_iLockedRoutines--;
            if (iLocks == m_iInputLocks)
                EnableINPUT(true);
        }
    }

    public void OnEnableUICamera() => EnableINPUT(true);

    public void OnDisableUICamera() => EnableINPUT(false);

    /// <summary>Runs every frame. Back arrives here only when no popup on top has taken it.</summary>
    public virtual void OnTouchBackButton()
    {
        if (Input.Back && KQ_TutorialMGR.a_inst.BlocksBackButton())
            return;

        // With input off the screen waits for a session or for its restart, and leaving would escape both.
        if (Input.Back && !m_vQuitMsgUI.Exists() && m_vUICamera.OrNull() is not { Enabled: false })
            GoBack(m_vBackLoader);
    }

    public void GoBack(KQ_SceneLoader? vLoader) => vLoader.OrNull()?.GoBACK();

    public virtual SceneObject? BeginWaitUI(string strPath = KQ_Constant.m_strWaitUI) =>
        AddDynamicUI(strPath, m_vPopupUIs);

    public virtual void BeginNetworkWaitUI()
    {
        if (m_vNetworkWaitUI.Exists() || !a_bUseNET)
            return;

        m_vNetworkWaitUI = BeginWaitUI();
        KeepBoxesInReach();
        EnableINPUT(false);
    }

    public virtual void CloseNetworkWaitUI()
    {
        if (!m_vNetworkWaitUI.Exists())
            return;

        DestroyUI(m_vNetworkWaitUI);
        m_vNetworkWaitUI = null;
        EnableINPUT(true);
    }

    /// <summary>What has been asked can be answered while the screen waits, whichever came first.</summary>
    private void KeepBoxesInReach()
    {
        foreach (var vBox in m_vPopupUIs.OrNull()?.Children.ToArray() ?? [])
        {
            if (vBox.Get<AlwaysTakesInput>().Exists())
                vBox.MoveToFront();
        }
    }

    /// <summary>The scene changes whatever comes of the save.</summary>
    public virtual void SaveAccountAndLoadScene(KQ_SceneLoader? vLoader)
    {
        var vFinish = CreateEventDelegate(this, nameof(OnFinishSAVE), vLoader, BeginWaitUI());
        Start(Account.Save(vFinish));
    }

    public virtual void OnFinishSAVE(KQ_SceneLoader? vLoader, SceneObject? vWaitUI)
    {
        vLoader.OrNull()?.LoadScene();
        CloseUI(vWaitUI);
    }
}
