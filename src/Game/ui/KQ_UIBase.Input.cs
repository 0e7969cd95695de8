namespace Orvane.Game;

// Switching the input on and off, the back key, and the popup that makes the player wait.
public partial class KQ_UIBase
{
    /// <summary>The camera that draws the widgets. While it is switched off, no widget gets a touch or a key.</summary>
    public UiCamera? m_vUICamera;

    /// <summary>Loads the scene to which the back key returns.</summary>
    public KQ_SceneLoader? m_vBackLoader;

    protected SceneObject? m_vNetworkWaitUI;

    // How often the input has been switched off on this screen.
    private int m_iTimesSwitchedOff;

    // Number of coroutines from StartWithInputLocked that are running.
    private int m_iLockedRoutines;

    public UiCamera? a_vUICamera => m_vUICamera;

    /// <summary>True while the tutorial about moving runs.</summary>
    [NotContent]
    public bool a_isMoveTutorial { get; set; }

    /// <summary>True if keys may move the hero.</summary>
    public virtual bool EnableKeyINPUT() =>
        !a_isMoveTutorial
        && m_vUICamera.OrNull() is { Enabled: true }
        && m_dicPauseCtrl.Count == 0
        && !KQ_TutorialMGR.a_inst.m_vTutorialCTRL.Exists();

    /// <summary>
    /// True while the player waits for the result of something that they have started, such as a purchase.
    /// </summary>
    internal bool IsInputLocked => m_iLockedRoutines > 0;

    /// <summary>Switches the input of this screen on or off.</summary>
    public virtual void EnableINPUT(bool bEnable)
    {
        if (!bEnable)
            m_iTimesSwitchedOff++;

        m_vUICamera.OrNull()?.Enabled = bEnable;
    }

    /// <summary>
    /// Switches the input off while a coroutine runs, for example for a web call, and on again at the end, even if the
    /// coroutine fails. The input stays off if other code has switched it off meanwhile: an animation that the web call
    /// has started switches it on itself when it ends.
    /// </summary>
    public Coroutine StartWithInputLocked(IEnumerator vRoutine)
    {
        return Start(RunWithInputLocked());

        IEnumerator RunWithInputLocked()
        {
            EnableINPUT(false);
            m_iLockedRoutines++; // For IsInputLocked.

            // Start already runs the coroutine's first step. If that step switches the input off too, it doesn't count:
            // this method switches it on again.
            var vRunning = Start(vRoutine);
            var iTimesBefore = m_iTimesSwitchedOff;
            yield return vRunning;

            m_iLockedRoutines--;
            var bSwitchedOffMeanwhile = m_iTimesSwitchedOff > iTimesBefore;
            if (!bSwitchedOffMeanwhile)
                EnableINPUT(true);
        }
    }

    public void OnEnableUICamera() => EnableINPUT(true);

    public void OnDisableUICamera() => EnableINPUT(false);

    /// <summary>Leaves the screen if the player has pressed the back key. Runs in every frame.</summary>
    /// <remarks>If a popup is open, that handles the key, and the screen does not get it.</remarks>
    public virtual void OnTouchBackButton()
    {
        if (!Input.Back || KQ_TutorialMGR.a_inst.BlocksBackButton())
            return;

        // The input is off while the screen connects to a room or the game is about to restart. The player cannot leave
        // the screen then.
        var bInputIsOff = m_vUICamera.OrNull() is { Enabled: false };
        if (!m_vQuitMsgUI.Exists() && !bInputIsOff)
            GoBack(m_vBackLoader);
    }

    public void GoBack(KQ_SceneLoader? vLoader) => vLoader.OrNull()?.GoBACK();

    /// <summary>Opens a popup that covers the screen while the player has to wait. The caller closes it.</summary>
    public virtual SceneObject? BeginWaitUI(string strPath = KQ_Constant.m_strWaitUI) =>
        AddDynamicUI(strPath, m_vPopupUIs);

    /// <summary>Makes the player wait until the screen is connected to its room.</summary>
    public virtual void BeginNetworkWaitUI()
    {
        if (m_vNetworkWaitUI.Exists() || !a_bUseNET)
            return;

        m_vNetworkWaitUI = BeginWaitUI();
        MoveQuestionsToFront();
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

    /// <summary>
    /// Moves open questions in front of the wait popup, because the player can answer them even while the input is off.
    /// </summary>
    private void MoveQuestionsToFront()
    {
        foreach (var vPopup in m_vPopupUIs.OrNull()?.Children.ToArray() ?? [])
        {
            if (vPopup.Get<AlwaysTakesInput>().Exists())
                vPopup.MoveToFront();
        }
    }

    /// <summary>Saves the account and then loads another scene, even if the save has failed.</summary>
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
