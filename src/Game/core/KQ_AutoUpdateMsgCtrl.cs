namespace Orvane.Game;

/// <summary>
/// The message that the server is about to close. It either announces a restart at the end of the stage, or counts down
/// and then restarts the game.
/// </summary>
public class KQ_AutoUpdateMsgCtrl : KQ_Component
{
    private const int m_iUntilTheEndOfStage = 0;
    private const int m_iUntilTheEndOf5Sec = 5;

    private const int WithoutCountdown = 0;
    private const int WithCountdown = 1;

    // By KQ_AutoExitType. Each entry has the text without and the text with a countdown.
    private static readonly string[][] m_strMsgKEYs =
    [
        ["text_key_auto_update_01", "text_key_auto_update_02"],
        ["text_key_shutdown_exit_01", "text_key_shutdown_exit_02"],
    ];

    /// <summary>The text of the message.</summary>
    public Label? m_vMsg;

    private KQ_AutoExitType m_iType;
    private int m_iIndex;
    private float m_fTimer;
    private int m_iShownSeconds;

    /// <summary>True once the countdown is over. The game then only waits for its last save.</summary>
    public bool IsRestarting { get; private set; }

    /// <summary>
    /// Shows the message for the restart that the service has announced (<see cref="KQ_UIBase.a_eAutoUpdate"/>): with a
    /// countdown, unless the stage may be played to its end.
    /// </summary>
    public void ResetAutoUpdateMsg(KQ_AutoExitType eType)
    {
        if (CurrentScreen is not { } vScreen)
            return;

        m_iType = eType;
        if (vScreen.a_eAutoUpdate == KQ_AutoUpdateMsgType.After_Completion_Progress)
            InitMsg(WithoutCountdown, m_iUntilTheEndOfStage);
        else if (vScreen.a_eAutoUpdate != KQ_AutoUpdateMsgType.None)
            InitMsg(WithCountdown, m_iUntilTheEndOf5Sec);
    }

    /// <summary>Shows the message and starts the countdown. 0 seconds mean that there is none.</summary>
    /// <param name="iIndex">0 for the text without a countdown, 1 for the text with one.</param>
    public void InitMsg(int iIndex, float fSeconds)
    {
        m_iIndex = iIndex;
        m_fTimer = fSeconds;
        Show((int)fSeconds);
    }

    /// <summary>Counts down, and restarts the game at zero.</summary>
    public void UpdateTimer()
    {
        // Unscaled, because a paused stage must restart too: its input is off by now, so nobody could resume it.
        m_fTimer = MathF.Max(0, m_fTimer - Time.UnscaledDelta);

        // Rounded up, so that 0 never appears. For a whole number of seconds, this is one too high: 5 would become 6
        // right at the start. So only a lower number replaces the shown one.
        var iSeconds = (int)(m_fTimer + 1);
        if (iSeconds < m_iShownSeconds)
            Show(iSeconds);

        // This happens once, because OnFrame stops counting at zero.
        if (m_fTimer <= 0)
            TimeOffSafeUpdate();
    }

    /// <summary>Saves what the player has earned, and then restarts the game.</summary>
    public void TimeOffSafeUpdate()
    {
        IsRestarting = true;
        var vSaving = Client.Current.WorkBeforeQuit?.Invoke();
        if (vSaving == null)
        {
            GotoStartUI();
            return;
        }

        // The countdown has switched the input off, but the player has to answer if the save fails.
        CurrentScreen?.EnableINPUT(true);

        // This message is destroyed if another scene loads during the save, so the account runs the restart.
        Account.Start(RestartAfter(vSaving));
    }

    /// <summary>Restarts the game from its first scene.</summary>
    public void GotoStartUI() => KQ_ResMGR.a_inst.Restart();

    protected override void OnFrame()
    {
        base.OnFrame();
        if (m_fTimer > 0)
            UpdateTimer();
    }

    private IEnumerator RestartAfter(Coroutine vSaving)
    {
        yield return vSaving;
        GotoStartUI();
    }

    private void Show(int iSeconds)
    {
        m_iShownSeconds = iSeconds;
        ResetFormatKEY(m_vMsg, m_strMsgKEYs[(int)m_iType][m_iIndex], iSeconds);
    }
}
