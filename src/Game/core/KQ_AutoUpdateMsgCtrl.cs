namespace Orvane.Game;

/// <summary>
/// The server's notice of maintenance: it informs, or counts down and then runs the whole start-up again.
/// </summary>
public class KQ_AutoUpdateMsgCtrl : KQ_Component
{
    private const int m_iUntilTheEndOfStage = 0;
    private const int m_iUntilTheEndOf5Sec = 5;

    // By notice type, then without and with a countdown.
    private static readonly string[][] m_strMsgKEYs =
    [
        ["text_key_auto_update_01", "text_key_auto_update_02"],
        ["text_key_shutdown_exit_01", "text_key_shutdown_exit_02"],
    ];

    /// <summary>The notice's text.</summary>
    public Label? m_vMsg;

    private KQ_AutoExitType m_iType;
    private int m_iIndex;
    private float m_fTimer;
    private int m_iShownSeconds;

    /// <summary>The countdown is over, and the restart is on its way.</summary>
    public bool a_bLeaving { get; private set; }

    public void ResetAutoUpdateMsg(KQ_AutoExitType eType)
    {
        if (CurrentScreen is not { } vScreen)
            return;

        m_iType = eType;
        if (vScreen.a_eAutoUpdate == KQ_AutoUpdateMsgType.After_Completion_Progress)
            InitMsg(0, m_iUntilTheEndOfStage);
        else if (vScreen.a_eAutoUpdate != KQ_AutoUpdateMsgType.None)
            InitMsg(1, m_iUntilTheEndOf5Sec);
    }

    /// <summary>With 0 seconds there is no countdown.</summary>
    public void InitMsg(int iIndex, float fSeconds)
    {
        m_iIndex = iIndex;
        m_fTimer = fSeconds;
        Show((int)fSeconds);
    }

    public void UpdateTimer()
    {
        // A paused stage must restart too: its input is off by now, so nobody could resume it.
        m_fTimer = MathF.Max(0, m_fTimer - Time.UnscaledDelta);

        // Only downwards: a frame that took no time would make 5 seconds read as 6.
        if ((int)(m_fTimer + 1) < m_iShownSeconds)
            Show((int)(m_fTimer + 1));

        if (m_fTimer <= 0)
            TimeOffSafeUpdate();
    }

    public void TimeOffSafeUpdate()
    {
        a_bLeaving = true;
        if (Client.Current.WorkBeforeQuit?.Invoke() is { } vWork)
        {
            // A forced countdown has switched the input off, and a save that fails asks what to do.
            CurrentScreen?.EnableINPUT(true);

            // On the account: the restart is due even if something else replaces the scene, and this notice with it,
            // meanwhile.
            Account.Start(RestartAfter(vWork));
        }
        else
        {
            GotoStartUI();
        }
    }

    public void GotoStartUI() => KQ_ResMGR.a_inst.Restart();

    protected override void OnFrame()
    {
        base.OnFrame();
        if (m_fTimer > 0)
            UpdateTimer();
    }

    private IEnumerator RestartAfter(Coroutine vWork)
    {
        yield return vWork;
        GotoStartUI();
    }

    private void Show(int iSeconds)
    {
        m_iShownSeconds = iSeconds;
        ResetFormatKEY(m_vMsg, m_strMsgKEYs[(int)m_iType][m_iIndex], iSeconds);
    }
}
